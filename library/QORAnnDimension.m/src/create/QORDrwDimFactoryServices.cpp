/*
 * Builds the measured constraint that holds a dimension to its elements, and checks that
 * constraint against the dimension as computed. CreateConstraint takes the associativity records
 * from the expert, lets GetCstElements turn the selections into elements, and hands both to
 * CreateMeasuredCst. Records and elements run in parallel with the selections, so entry i of the
 * arrays belongs to selection i + 1. The kind of elements that GetCstElements returns chooses the
 * kind of constraint, and later tells CheckDimension whether to judge by the state of the elements
 * or by recomputing the points from the constraint.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactoryServices.h"

#include <algorithm>
#include <span>

#include "host/drawing/axis_lines.h"
#include "host/drawing/generated.h"
#include "interfaces/connector.h"
#include "interfaces/dimension.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/HalfMade.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeomFromDim.h"

namespace {

// Geometry that is used as it was picked is no connector and has no place for the record, so it is
// passed over.
void Store(const QORBaseUnknown_var& element, const QORAnnAssociativity& record) {
  if (const QORIDrwConnector_var connector = element) connector->SetStoredAssociativity(record);
}

// The element that a constraint joins for one selection. Null: it can't be made.
QORBaseUnknown_var GetElement(QORDrwDimType kind, const QORIView_var& view, QORAnnSelection& selection,
                              QORAnnAssociativity& record, const QORBaseUnknown_var& given, int& elementsKind) {
  QORAnnType type;
  selection.GetType(type, 0);
  if (given) {
    QORISpecObject_var profile;
    int profileKind;
    // A chamfer passes mode 0, for which FormatSelectionForSection sets Interpretation to 3; other
    // kinds pass 1. The profile is of no use here: what counts is the change to the record, which
    // therefore has to come before Store.
    if (type == Type3D)
      QORDrwDimServices::FormatSelectionForSection(&selection, kind != DrwDimChamfer, profile, profileKind, record);
    Store(given, record);
    // This outlasts the selection. A later element may replace it with CstElementsFurtive, but
    // none sets it back to CstElementsDrawn.
    if (QORCntrUtilities::GetCntrType(given) == DrwCntrTypeConvertedGeom) elementsKind = CstElementsConverted;
    return given;
  }
  QORIDrawItem_var item;
  QORBaseUnknown_var picked;
  selection.GetDrawItem(item);
  selection.GetGeometry(picked, -1);
  // Without a draw item the picked geometry may be one itself; if not, item stays null and the
  // next test is passed by.
  if (!item) item = picked;
  if (type != Type3D && item) {
    elementsKind = CstElementsFurtive;
    return QORDftFurtiveGeomFromDim::CreateConnectorOnFurtiveGeom(item);
  }
  // Drawn geometry is returned itself, not a copy or a connector, so whoever cleans up after a
  // failure must spare it. Axis and centre lines go on to get a connector.
  if (type == Type2D && !QORIsAxisOrCentreLine(picked)) return picked;
  if (type == Type3D) {
    const QORIContainer_var container = QORISpecObject_var(view)->GetFeatContainer();
    return QORDrwDimServices::CreateConnectorFromSelection(container, selection, record, view, kind);
  }
  // Constraints know the geometry of their own sketch alone.
  const QORIConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(picked, view, nullptr);
  Store(connector, record);
  return connector;
}

// The dimension as it would be built on the elements of the constraint.
std::unique_ptr<QORAnnExpert> ComputeFromConstraint(const QORIView_var& view, const QORAnnRequest& picked,
                                                    const QORIDimCst_var& constraint,
                                                    const QORAnnDescription& expected) {
  QORDimDefinition definition;
  definition.Kind = picked.type;
  // A copy, so that the type, the measuring mode and the direction stay as requested while the
  // elements are replaced by those of the constraint.
  QORAnnRequest request = picked;
  request.viewPlane = QORAnnMathServices::GetViewPlane(view);
  request.configuration = QORAnnConfiguration::AnnGvqConfigWithZeroDim;
  request.elements.clear();
  QORAnnPlacing& placing = request.placing;
  // For these kinds the value alone doesn't tell where the line lies, so a point is needed: the
  // one from the request, or else the default place worked out from the expected points.
  if (picked.type == DrwDimAngle || IsOnCircle(picked.type)) {
    placing.mode = DimPosNone;
    if (!placing.point) {
      QORMathPoint2D place;
      QORDrwDimFactoryServices::GetDefaultPosition(expected.Pt1LDC(), expected.Pt2LDC(), expected.PtLDCC(), picked.type,
                                                   place, nullptr);
      placing.point = place;
    }
  } else {
    placing.point.reset();  // the value puts the line there again
  }
  int count = 0;
  QORAnnAnnotable* elements[3] = {};
  // A failure gives null, which MeasuresTheSame takes as a constraint that measures something
  // else.
  if (FAILED(QORAnnServices::GetAnnParents(constraint, view, &definition, request.measuring, expected.GetValue(), count,
                                           elements, request.configuration,
                                           picked.direction.value_or(QORMathVector2D()), nullptr)))
    return nullptr;
  // The elements that GetAnnParents hands out are owned here, while the request merely points to
  // them, so they have to live until Compute is done.
  std::unique_ptr<QORAnnAnnotable> held[3];
  for (int i = 0; i < count; ++i) {
    held[i].reset(elements[i]);
    request.elements.push_back(elements[i]);
  }
  return QORAnnExpert::Compute(request);
}

}  // namespace

// Fills one element for each selection and completes its record. Converted or furtive elements
// decide the result whatever the other selections are. Otherwise two picks of Type3D give
// CstElementsInPart, one of Type3D with one of Type2D gives CstElementsMixed, and so does a single
// Type2D3D, because it counts on both sides.
int QORDrwDimFactoryServices::GetCstElements(QORDrwDimType kind, QORBaseUnknown* view,
                                             const QORListPtrQORAnnSelection& selections, QORAnnAssociativity* records,
                                             QORBaseUnknown_var* elements, const QORBaseUnknown_var* connectors) {
  const int count = selections.Size();
  // The callers' arrays have room for three.
  if (AnnFails(count >= 1 && count <= 3) || AnnMissing(QORISpecObject_var(view))) return CstElementsFailed;
  int elementsKind = CstElementsDrawn;
  bool isAnyInPart = false, isAnyDrawn = false;
  for (int i = 0; i < count; ++i) {
    if (AnnMissing(selections[i + 1])) return CstElementsFailed;
    QORAnnSelection& selection = *selections[i + 1];
    records[i].DataVersion = selection.GetAnnConfig().GetVersion();
    QORAnnType type;
    selection.GetType(type, 0);
    (type == Type3D ? isAnyInPart : isAnyDrawn) = true;
    if (type == Type2D3D) isAnyInPart = true;
    elements[i] = GetElement(kind, view, selection, records[i], connectors ? connectors[i] : nullptr, elementsKind);
    if (!elements[i]) {
      // Just the first i entries were filled. The connectors that came from the caller go along as
      // the ones to spare.
      DeleteMade(std::span(elements, i), connectors ? std::span(connectors, count) : std::span(connectors, 0));
      return CstElementsFailed;
    }
  }
  if (elementsKind != CstElementsDrawn || !isAnyInPart) return elementsKind;
  return isAnyDrawn ? CstElementsMixed : CstElementsInPart;
}

// Null when the view can't make constraints, when the elements can't be prepared, or when the
// factory refuses. What was made for the elements is left to the caller to delete.
QORIDimCst_var QORDrwDimFactoryServices::CreateMeasuredCst(int constraintKind, QORDrwDimType kind, QORBaseUnknown* view,
                                                           const QORListPtrQORAnnSelection& selections,
                                                           QORAnnAssociativity* records, QORBaseUnknown_var* elements,
                                                           const QORAnnDescription& description) {
  const QORICstFactory_var factory = view;
  if (AnnMissing(factory)) return nullptr;
  const int count = selections.Size();
  const QORMathVector2D line = description.Pt1LDC() - description.Pt2LDC();
  if (FAILED(QORDrwDimServices::GetAccurateElementsForCst(count, view, elements, records, line))) return nullptr;
  QORICst_var constraint = factory->Create(constraintKind, elements[0], count > 1 ? elements[1] : QORBaseUnknown_var(),
                                           count > 2 ? elements[2] : QORBaseUnknown_var(), 0, QORCstVal_Mode_Measured);
  if (!constraint) return nullptr;
  // Two lines enclose more than one angle. Fixed values for orientation and side settle which of
  // them is measured.
  if (constraintKind == CstAngle) {
    constraint->SetAttributeValue(QORCstAttr_Orientation, QORCstVal_Orient_Same, 1);
    constraint->SetAttributeValue(QORCstAttr_Side, QORCstVal_Side_Positive, 1);
  }
  // How it hangs on its elements doesn't change what it has measured.
  const QORISpecObject_var feature = constraint;
  // Read before PutAssoToCst touches the feature. One that wasn't up to date before isn't declared
  // so afterwards.
  const bool isMeasured = feature->IsUpToDate(nullptr);
  QORAnnServices::PutAssoToCst(selections, description, constraint, records, kind);
  if (isMeasured) feature->SetUpToDate(1);
  return constraint;
}

// If connectors is given it must point to three entries, whatever the number of selections,
// because three are read when a failure is cleaned up. E_UNEXPECTED means that a selection gave no
// element, E_FAIL that the elements were there but no constraint came of them.
HRESULT QORDrwDimFactoryServices::CreateConstraint(QORDrwDimType kind, const QORIView_var& view,
                                                   const QORListPtrQORAnnSelection& selections,
                                                   const QORAnnExpert& expert, const QORAnnDescription& description,
                                                   const QORBaseUnknown_var* connectors, int& elementsKind,
                                                   QORIDimCst_var& constraint) {
  QORAnnAssociativity records[3];
  QORBaseUnknown_var elements[3];
  const int count = selections.Size();
  for (int i = 0; i < count; ++i) expert.GetAssociativity(i + 1, records[i]);
  elementsKind = GetCstElements(kind, view, selections, records, elements, connectors);
  if (AnnFails(elementsKind != CstElementsFailed, "no constraint can hold on to what is selected")) return E_UNEXPECTED;
  // Mixed elements count as not in the part here.
  constraint = CreateMeasuredCst(GetAnnConstraint(kind, count, elementsKind == CstElementsInPart), kind, view,
                                 selections, records, elements, description);
  if (constraint) return S_OK;
  std::vector<QORBaseUnknown_var> kept(connectors, connectors ? connectors + 3 : nullptr);
  // GetElement may have returned the picked geometry itself. Without these entries the user's own
  // drawing would be handed over for deletion together with the connectors.
  for (const QORAnnSelection* selection : selections) selection->GetGeometry(kept.emplace_back());
  DeleteMade(elements, kept);
  return E_FAIL;
}

bool QORDrwDimFactoryServices::MeasuresTheSame(const QORIView_var& view, const QORAnnRequest& request,
                                               const QORAnnDescription& description, const QORIDimCst_var& constraint) {
  const auto expert = ComputeFromConstraint(view, request, constraint, description);
  if (!expert) return false;
  // The same configuration as in ComputeFromConstraint, so that both sides are described alike.
  QORAnnDescription computed(DrwDimNoType, QORAnnConfiguration::AnnGvqConfigWithZeroDim);
  expert->GetDescription(computed);
  return ComparePoints(request.type, description, computed);
}

HRESULT QORDrwDimFactoryServices::CheckDimension(QORBaseUnknown* view, int elementsKind, const QORAnnRequest& request,
                                                 const QORAnnDescription& description,
                                                 const QORIDimCst_var& constraint) {
  const bool isInPart = elementsKind == CstElementsInPart || elementsKind == CstElementsMixed;
  if (!constraint || elementsKind == CstElementsFailed) return E_FAIL;
  // Drawn elements and true measures are judged by the state of their elements. The states are
  // ordered, and those from DimElementsDrawn upwards pass.
  if (!isInPart || request.measuring == DrwDimTrueDimMeasure) {
    const QORIContainer_var container = QORISpecObject_var(view)->GetFeatContainer();
    const int state = QORDrwDimServices::CheckDimElts(constraint, container, QORDrwDimServices::ConvertedAsInPart);
    return state >= DimElementsDrawn ? S_OK : E_FAIL;
  }
  if (MeasuresTheSame(view, request, description, constraint)) return S_OK;
  // A mismatch found by points deletes the constraint, unlike a failure above, so the caller must
  // not use it after that.
  LifeCycleObject_var(constraint)->remove(0);
  return E_FAIL;
}

// The ends may come in either order, but the feet must then follow the same one. Expected ends
// (0,0) and (10,0) against computed (10,0) and (0,0) fail in order 0 and match in order 1, so the
// first foot is then compared with the second computed one. On a circle the ends are enough.
int QORDrwDimFactoryServices::ComparePoints(QORDrwDimType kind, const QORAnnDescription& expected,
                                            const QORAnnDescription& computed) {
  const QORMathPoint2D ends[] = {expected.Pt1LDC(), expected.Pt2LDC()}, feet[] = {expected.Pt1LDR(), expected.Pt2LDR()};
  const QORMathPoint2D otherEnds[] = {computed.Pt1LDC(), computed.Pt2LDC()},
                       otherFeet[] = {computed.Pt1LDR(), computed.Pt2LDR()};
  const auto match = [](const QORMathPoint2D* points, const QORMathPoint2D* others, int order) {
    return points[0].DistanceTo(others[order]) <= GetDrwTolerance(DrwLength) &&
           points[1].DistanceTo(others[1 - order]) <= GetDrwTolerance(DrwLength);
  };
  for (const int order : {0, 1})
    if (match(ends, otherEnds, order)) return IsOnCircle(kind) || match(feet, otherFeet, order);
  return 0;
}

// A kind that fits no branch leaves position as the caller passed it, for instance a chamfer
// without its dimension.
void QORDrwDimFactoryServices::GetDefaultPosition(const QORMathPoint2D& pt1LDC, const QORMathPoint2D& pt2LDC,
                                                  const QORMathPoint2D& ptLDCC, QORDrwDimType kind,
                                                  QORMathPoint2D& position, QORIDrwDimDimension* dimension) {
  if (const QORIDftDimChamfer_var chamfer = dimension; kind == DrwDimChamfer && chamfer) {
    int representation = ChfRepTwo;
    chamfer->GetChamferRepType(&representation);
    // By lengths a chamfer is placed like a distance, in the middle of its line; otherwise like a
    // radius, at the second point.
    kind = representation == ChfRepByLengths ? DrwDimDistance : DrwDimRadius;
  }
  if (IsCurvedLength(kind)) {
    position = pt1LDC;
  } else if (IsOnCircle(kind)) {
    position = pt2LDC;
  } else if (kind == DrwDimAngle) {
    // The sum of both arms points along the bisector. With the centre at (0,0) and ends at (10,0)
    // and (0,10) it is (10,10), and the place is about (7.07,7.07) on the arc. Opposite arms
    // cancel out and have no bisector, so the place is then straight above the centre.
    const QORMathVector2D middle = (pt1LDC - ptLDCC) + (pt2LDC - ptLDCC);
    const QORMathDirection2D way = middle.Norm() < GetDrwTolerance(DrwLength) ? QORMathVector2D(0, 1) : middle;
    position = ptLDCC + pt1LDC.DistanceTo(ptLDCC) * way;
  } else if (AnnDimKindHas(kind, AnnKindCanBeMade) && kind != DrwDimChamfer) {
    position = pt1LDC + (pt2LDC - pt1LDC) / 2;
  }
}

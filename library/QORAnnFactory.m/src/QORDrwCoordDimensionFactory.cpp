#include "host/drawing/annotation_parts.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "host/math/finite.h"
#include "host/modeler/topology.h"
#include "host/part/part.h"
#include "interfaces/connector.h"
#include "interfaces/legacy.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnFactory.m/LocalInterfaces/DefaultInstance.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"

namespace {

bool ReadPoint(const IDMPoint2D_var& element, QORMathPoint2D& point) {
  return element && SUCCEEDED(element->GetPointData(&point.x));
}

// What a pick in the view shows as a point.
bool FindPicked(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element, QORMathPoint2D& point) {
  const QORMathPoint2D origin;
  QORAnnSelection selection(view, element, nullptr, &origin, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
  selection.Compute2DDataFor3DSelection();
  QORAnn2DGeometry geometry;
  selection.Get2DGeometry(geometry, 0);
  const std::unique_ptr<QORAnnPoint2D> found(geometry.AsPoint());
  if (found) point = found->AsPoint();
  return found != nullptr;
}

bool FindNearest(const QORIDrwMarkupable_var& element, const QORMathPoint2D& pick, QORMathPoint2D& nearest) {
  QORListPtrQORMathPoint2D points;
  element->GetPoints(-1, points);
  const QORMathPoint2D* found = nullptr;
  for (const QORMathPoint2D* point : points)
    if (!found || point->DistanceTo(pick) < found->DistanceTo(pick)) found = point;
  if (found) nearest = *found;
  for (const QORMathPoint2D* point : points) delete point;
  return found;
}

// The point of the view that shows a corner of a part, which a selection may name instead; null for other elements.
QORIDrawItem_var FindItemOfCorner(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element) {
  if (const QORIDrawItem_var item = element)
    return item->GetVertex() && QORIDrwEltInView_var(item)->GetParentView() == view ? item : QORIDrawItem_var();
  const QORIDrwResult_var shown = view;
  const QORIHlrView_var lines = shown ? shown->GetHlrView() : QORIHlrView_var();
  if (!lines) return nullptr;
  QORListValQORIDrawItem_var items;
  if (const QORVertex_var corner = element)
    lines->GetItemsOfCell(corner, nullptr, items);
  else
    lines->GetItemsOfElement(element, items);
  for (const QORIDrawItem_var& item : items)
    if (item->GetVertex() && IDMPoint2D_var(item)) return item;
  return nullptr;
}

// A plane of 3D annotations shows no corners: there the part's own one is pointed at. Null for other elements.
QORIDrwConnector_var ConnectToCorner(const QORIView_var& view, const QORBaseUnknown_var& element) {
  if (!QORIsInSpace(view)) return nullptr;
  const QORIContainer_var part = QORISpecObject_var(view)->GetFeatContainer();
  QORIBRepAccess_var access = element;
  QORListValQORBaseUnknown_var tools;
  if (!access) part->ListMembers(QORIMechanicalTool::ClassName(), tools);
  for (const QORIGeometricalElement_var tool : tools)
    if (!access) access = QORBRepDecodeCellInBody(element, tool->GetBody());
  const QORVertex_var corner = access ? access->GetCell() : nullptr;
  if (!corner) return nullptr;
  return QORDrwConnectorFactory::CreateDrwConnector(part, QORIPrtContainer_var(part)->GetPart(), corner,
                                                    access->GetBody(), view);
}

// An element of the view, and the point of it that is meant.
struct Target {
  QORBaseUnknown_var element;
  QORIDrawItem_var item;           // null: it was drawn, or it is a corner of an annotated part
  QORIDrwConnector_var connector;  // to that corner
  QORMathPoint2D point;

  bool IsCorner() const { return connector || (item && item->GetVertex()); }
};

bool FindTarget(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element, const QORMathPoint2D& pick,
                Target& target) {
  const QORI2DAssocSelection_var selection = element;
  target.element = selection ? selection->GetSelectedObject() : element;
  target.item = target.element;
  if (selection && !target.item) {
    if (!FindPicked(view, target.element, target.point)) return false;
    target.item = FindItemOfCorner(view, target.element);
    if (!target.item) target.connector = ConnectToCorner(view, target.element);
    if (!target.item) return true;
  }
  if (target.item) return ReadPoint(target.item, target.point);
  const QORIDrwMarkupable_var markupable = element;
  return markupable ? FindNearest(markupable, pick, target.point) : ReadPoint(element, target.point);
}

// Ties the leader to that end or centre of the element, which it then stays on: tied to the element alone it would end
// on the circle, or keep its distance from the start of a line that was made longer.
HRESULT TieToPoint(const QORIDrwLeader_var& leader, const Target& target) {
  // Through a connector it is known where the point lies in the part, and where the view would show it unbroken.
  QORIDrwConnector_var connector = target.connector;
  if (target.item) QORAnnServices::CreateCntrFromGenItem(target.item, &target.point, nullptr, connector);
  const QORIDrwAssociativityFactory_var factory = leader;
  QORIDrwAssociativePosition_var tie;
  const auto out = tie.ReceiveAny();
  const HRESULT result =
      factory->CreateAssociativePosition(target.point, connector ? QORBaseUnknown_var(connector) : target.element, 1,
                                         AssDefaultBehavior, AssLocalOffsets, out.iid, out.object);
  QORISpecObject_var(leader)->Build();
  return result;
}

// That a default instance has brought along.
int GetSymbolOfLeaders(const QORIDrwEltWithLeader_var& leaders) {
  for (int i = 1; i <= leaders->GetNbLeader(); ++i)
    if (const QORIDrwLeader_var leader = leaders->GetLeader(i); leader && leader->GetSymbol() != SymAutomatic)
      return leader->GetSymbol();
  return SymAutomatic;
}

}  // namespace

HRESULT QORDrwCoordDimensionFactory::CreateDrwCoordDimension(double* pickPoint, QORBaseUnknown* element,
                                                             double* position, QORIDrwCoordDimension_var& result,
                                                             unsigned char is3D) {
  if (AnnMissing(pickPoint) || AnnMissing(element) || AnnMissing(position)) return E_UNEXPECTED;
  if (!AreFinite(position[0], position[1])) return E_FAIL;
  const QORISpecObject_var context = GetContext();
  if (AnnMissing(context)) return E_UNEXPECTED;
  const QORIDrwAccessContainer_var drawing = GetContextContainer();
  if (!drawing) return E_FAIL;
  QORIAnnotationStandard_var standard;
  const auto out = standard.ReceiveAny();
  if (const HRESULT hasStandard = drawing->GetYqContainer(out.iid, out.object); FAILED(hasStandard)) return hasStandard;
  standard->SetStandardName(STDName());
  result = nullptr;

  // The point first, so that an element without one leaves nothing behind.
  Target target;
  if (!FindTarget(context, element, QORMathPoint2D(pickPoint), target)) return E_FAIL;
  if (!target.IsCorner()) is3D = 0;  // only a corner of a part has a place in space

  const QORIDrwCoordDimension_var dimension = Make<QORIDrwCoordDimension>();
  if (!dimension) return E_FAIL;
  const QORISpecObject_var feature = dimension;
  QORDrwGeneralTextFactory::Aggregate(feature);

  AddCoordinates(feature, is3D != 0);
  QORDrwAnnComponentServices::SetCurrentVersionNumber(dimension);
  if (!dimension->GetGlobalTextStyle()) dimension->SetGlobalTextStyle(CreateTextStyle());
  dimension->InitPosition(position[0], position[1], 0.0);

  const QORIDrwEltWithLeader_var leaders = dimension;
  const int symbol = GetSymbolOfLeaders(leaders);
  DeleteParts(feature->GetAttribute("LeaderList"));
  constexpr int nearestAnchor = 9;
  if (const QORIDrwLeader_var leader = CreateLeader(nearestAnchor, target.point.x, target.point.y, symbol)) {
    leaders->AddLeader(leader);
    // One that couldn't follow its element would tell the old place without a mark.
    if (const HRESULT result = TieToPoint(leader, target); FAILED(result)) {
      QORDftModelToolbox::DeleteSpec(feature);
      return result;
    }
  }

  const QORIDrwAnnFrame_var frame = CreateFrame();
  if (frame) frame->SetFrameMode(1);
  DeleteParts(feature->GetAttribute("GlobalTextFrame"));
  dimension->SetGlobalFrame(frame);
  dimension->SetJustification(JustifyLeft);
  QORDftStandardToolbox::ApplyStyle(dimension, "CoordinateDimension");
  feature->Build();
  SetInContext(feature);
  result = dimension;
  return S_OK;
}

void QORDrwCoordDimensionFactory::AddCoordinates(const QORISpecObject_var& feature, bool isInSpace) {
  constexpr const char* axes[][2] = {
      {"LitDimensionedX", "dimensionedX"}, {"LitDimensionedY", "dimensionedY"}, {"LitDimensionedZ", "dimensionedZ"}};
  const QORINzkParmFactory_var parameters = feature->GetFeatContainer();
  const QORISpecAttribute_var pieces = feature->GetAttribute("SubtextList");
  DeleteParts(pieces);
  const int count = isInSpace ? 3 : 2;
  for (int axis = 0; axis < count; ++axis) {
    const auto [attribute, name] = axes[axis];
    if (const QORISpecAttribute_var coordinate = feature->AddAttribute(attribute, tk_feature, sp_IN)) {
      DeleteParts(coordinate);
      coordinate->SetSpecObject(parameters->CreateLength(name, 0.0));
    }
    pieces->SetSpecObject(CreateSubText());
  }
  if (const QORISpecAttribute_var type = feature->AddAttribute("Type3D", tk_boolean, sp_IN)) type->SetByte(isInSpace);
}

HRESULT QORDrwCoordDimensionFactory::TieToCorner(const QORIDrwLeader_var& leader, const QORIView_var& view,
                                                 const QORBaseUnknown_var& element) {
  if (!leader || !view || !element) return E_INVALIDARG;
  Target target;
  target.element = target.item = FindItemOfCorner(view, element);
  if (!ReadPoint(target.item, target.point)) return S_FALSE;
  return TieToPoint(leader, target);
}

// What the connectors of a dimension lead to.
#include "host/drawing/axis_lines.h"
#include "host/drawing/constraints.h"
#include "host/drawing/generated.h"
#include "host/part/product.h"
#include "interfaces/connector.h"
#include "interfaces/dimension.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

// An element counts as drawn if it is 2D geometry itself or a connector with a techno link.
bool QORAnnServices::IsDrawn(const QORBaseUnknown_var& element) {
  return IsIDMxxx2DElt(element) || QORCntrUtilities::HasTechnoLink(element);
}

// Returns 1 for a connector with a techno link and refines the kind step by step: a bare link, a
// link to a found feature, then an axis or centre line that refers to the part. Both outputs are
// optional and are reset even when the answer is 0.
int QORAnnServices::IsTechnoLinkCntr(const QORBaseUnknown_var& element, int* kind, int* external) {
  // Both pointers may end up at this one variable, which is fine because neither is read back.
  int unasked;
  if (!kind) kind = &unasked;
  if (!external) external = &unasked;
  *kind = TechnoNone;
  *external = 0;
  if (!QORCntrUtilities::HasTechnoLink(element)) return 0;
  *kind = TechnoLink;
  *external = QORCntrUtilities::HasExternalLink(element);
  QORISpecObject_var linked;
  // A link whose feature can't be reached is still a link, so the answer stays 1 with the kind
  // TechnoLink.
  if (FAILED(QORCntrUtilities::GetFeatFromTechnoCntr(element, linked))) return 1;

  *kind = TechnoLinkToElement;
  QORListValQORBaseUnknown_var references;
  if (const QORIDrwAxisLine_var axis = linked) {
    axis->GetReferences(references);
    // This check doesn't stop anything: all the references are still looked at below.
    AnnFails(references.Size() <= 2, "Abnormal situation: Reference number is greater than 2 for an AxisLine");
  } else if (const QORIDrwCenterLine_var centre = linked) {
    centre->GetReferences(references);
  }
  // One reference of these three types is enough. For a feature that is neither kind of line the
  // list is empty, and the kind stays TechnoLinkToElement.
  for (const QORIDrwConnector_var reference : references) {
    const QORDrwCntrType type = reference ? QORCntrUtilities::GetCntrType(reference) : DrwCntrTypeUnknown;
    if (type == DrwCntrTypeLinked || type == DrwCntrTypeOnTechResult || type == DrwCntrTypeOnTmpGeomOnFeat)
      *kind = TechnoLinkToAxisOfPart;
  }
  return 1;
}

// Finds the 2D type of the element under a radius dimension, and accepts circles, ellipses and
// general curves.
HRESULT QORAnnServices::GetRadiusDimType(const QORIDrwDimDimension_var& dimension, QORAnn2DType& type) {
  const QORIDimCst_var constraint = dimension ? dimension->GetDimCst() : QORIDimCst_var();
  const QORIView_var view = dimension ? dimension->GetView() : QORIView_var();
  if (!constraint || !view) return E_INVALIDARG;
  if (constraint->GetCstType() != CstRadius) return E_UNEXPECTED;
  QORBaseUnknown_var element;
  constraint->GetElements(nullptr, &element, nullptr, nullptr);
  // A constraint without an element is a success that leaves the caller's type untouched, so the
  // caller should set it beforehand.
  if (!element) return S_OK;
  // The dimension's own version configures the parent, so that an older dimension is evaluated by
  // the rules it was made with.
  int version = -1;
  if (AnnFails(SUCCEEDED(QORDrwAnnComponentServices::GetVersionNumber(dimension, version)))) return E_FAIL;
  const QORAnnConfiguration configuration(version);
  const QORIDrwConnector_var connector = element;
  // A connector brings its own link to the geometry; a plain element needs the view and starts
  // with an empty record.
  QORAnnParent parent = connector ? QORAnnParent(connector, configuration)
                                  : QORAnnParent(view, element, QORAnnAssociativity(), configuration);
  // The data must be formatted before the type is asked for.
  parent.FormatData();
  parent.Get2DType(type, 0);
  return type == d2Circle || type == d2Ellipse || type == d2Curve ? S_OK : E_FAIL;
}

// Rebuilds the 2D geometry behind a connector. The caller owns the returned object and must delete
// it; null means that there is none to be had.
QORAnn2DGeometry* QORAnnServices::Get2DGeomFromConnector(const QORIDrwConnector_var& connector) {
  if (AnnMissing(connector)) return nullptr;
  QORAnnAssociativity record;
  connector->GetStoredAssociativity(record);
  // Connectors with data from before SinceKeptGeometry are refused.
  if (AnnFails(GetConnectorVersion(record.DataVersion) >= SinceKeptGeometry)) return nullptr;
  // Other connector types pass when they are in the mode that computes their geometry.
  if (QORCntrUtilities::GetCntrType(connector) != DrwCntrTypeLinked &&
      !QORCntrUtilities::IsComputeAnn2DGeomMode(connector))
    return nullptr;
  QORAnnParent parent(connector, QORAnnConfiguration(static_cast<int>(record.DataVersion)));
  QORAnn2DGeometry geometry;
  parent.FormatData();
  parent.Get2DGeometry(geometry, 0);
  // The local geometry ends with this function, so a copy on the heap is returned.
  return geometry.GetObject() ? new QORAnn2DGeometry(geometry) : nullptr;
}

// Makes a connector for a generated item of a drawing. It first tries to select an edge or a plane
// at the picked place; if that gives no 2D type, it links to the first face of the item.
HRESULT QORAnnServices::CreateCntrFromGenItem(const QORIDrawItem_var& item, const QORMathPoint2D* pick,
                                              const QORIContainer_var& container, QORIDrwConnector_var& connector) {
  const QORIView_var view = QORViewOf(item);
  if (AnnMissing(view)) return E_UNEXPECTED;
  QORIContainer_var target = container;
  // Without a container from the caller, the connector goes where the view's features are kept.
  if (!target) target = QORISpecObject_var(view)->GetFeatContainer();

  const QORAnnConfiguration& configuration = QORAnnConfiguration::AnnGvqConfig;
  const QORAnn2DGeometry drawn(item, configuration);
  QORMathPoint2D place;
  // Without a pick, the reference point of the drawn geometry stands in for it.
  if (pick)
    place = *pick;
  else if (drawn.GetObject())
    place = drawn.GetReferencePt(nullptr);
  QORAnn3D2DSelection selection(view, item, nullptr, &place, AnnPickElement, configuration);
  QORAnn2DType type;
  // An edge seen from its end says less than the face beside it.
  for (const QORAnn3DType wanted : {d3Edge, d3Plane}) {
    constexpr unsigned char followPart = 0, option = 1;
    selection.FormatReliantData(DrwDimProjectedMeasure, followPart, wanted, option, nullptr, AnnAllPieces);
    selection.Get2DType(type, 0);
    // The plane is tried just when the edge came out as a point although the item isn't drawn as
    // one. An undefined type ends the loop too, and the selection keeps the result of the last
    // try.
    if (type != d2Point || drawn.GetGeometryType() == d2Point) break;
  }

  QORAnnAssociativity record;
  if (type != d2Undef) {
    selection.GetAssociativity(record);
    record.CellIndex = selection.GetCellIndex();
  }
  // The version is set after the selection has filled the record, so that it isn't overwritten,
  // and it applies to both ways below.
  record.DataVersion = QORDrwAnnComponentServices::GetCurrentAnnVersion();
  QORIDrwConnector_var made;
  if (type != d2Undef) {
    made = QORDrwDimServices::CreateConnectorFromSelection(target, selection, record, view);
  } else {
    QORListPtrQORFace faces;
    item->GetFaces(faces);
    QORCntrCreation creation;
    creation.associativity = &record;
    // An item without faces leaves no connector, which ends in E_FAIL.
    if (faces.Size())
      made = QORDrwConnectorFactory::CreateDrwConnector(target, item->GetProduct(), QORCell_var(faces[1]),
                                                        item->GetBody(), view, creation);
  }
  if (!made) return E_FAIL;
  // The caller's connector is replaced after success alone; on failure it keeps its old value.
  connector = made;
  return S_OK;
}

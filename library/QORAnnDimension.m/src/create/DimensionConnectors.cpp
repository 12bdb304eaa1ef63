// Connectors on what is picked for a dimension.
#include <algorithm>
#include <memory>

#include "host/drawing/generated.h"
#include "host/modeler/topology.h"
#include "host/part/brep_access.h"
#include "host/part/product.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

namespace {

// The line through the picked point, square to the plane of the view. The pick is in 2D
// coordinates of that plane, so without the plane there is no sight.
std::optional<QORMathLine> FindSight(const QORAnnSelection& selection) {
  QORMathPlane plane;
  if (FAILED(selection.GetViewPlaneAfterTransfo(plane))) return {};
  const QORMathPoint2D pick = selection.GetPoint().AsPoint();
  return QORMathLine(plane.EvalPoint(pick.x, pick.y), plane.GetNormal());
}

}  // namespace

// The record is both input and output: it may be changed here, and the creation data points to it,
// so it must outlive the calls below. The result is null if the selection has neither a link nor a
// product with a body.
QORIDrwConnector_var QORDrwDimServices::CreateConnectorFromSelection(const QORIContainer_var& container,
                                                                     QORAnnSelection& selection,
                                                                     QORAnnAssociativity& record,
                                                                     const QORIView_var& view, QORDrwDimType kind) {
  QORCntrCreation creation;
  QORBody_var body;
  QORBaseUnknown_var cell;
  selection.GetBody(body);
  selection.GetGeometry(cell);
  if (IsLength(kind) && record.IsLength && record.RealA > 0 && QORFace_var(cell)) {
    // It knows its ends, and finds them on all pieces of the face, also on those that come later.
    const QORIBRepAccess_var access = body ? QORBRepDecodeCellInBody(cell, body) : nullptr;
    // If the face has three pieces and two are picked, a parameter of 0 is raised to 1, while 2.5
    // stays. Without access to the pieces, the pick counts as whole.
    const bool isWhole = !access || access->ListPieces().Size() <= selection.GetGeomListSize();
    if (!isWhole) record.Parameter = std::max(record.Parameter, 1.0);
  } else if (IsLength(kind)) {
    // Without recorded ends, the number of picked cells is handed on instead.
    creation.cellCount = selection.GetGeomListSize();
  }
  FormatSelectionForSection(&selection, kind != DrwDimChamfer, creation.sectionData, creation.sectionFlag, record);
  // The flag has a meaning only together with section data.
  if (!creation.sectionData) creation.sectionFlag = CntrNoSectionFlag;
  creation.associativity = &record;
  creation.sight = FindSight(selection);
  QORIProduct_var product;
  QORIDrawItem_var item;
  selection.GetProduct(product);
  if (SUCCEEDED(selection.GetDrawItem(item))) creation.tool = item->GetTool();

  QORILinkableObject_var link;
  QORUnicodeString* name = nullptr;
  selection.GetLinkTo3D(link, name);
  // The name comes back as a raw pointer that is ours to free, also if no branch below uses it.
  const std::unique_ptr<QORUnicodeString> owned(name);
  QORIConnector_var connector;
  // This has to be asked first, since such a feature is a link as well and would otherwise be
  // taken by the next branch, which knows nothing of the name.
  if (const QORIDrwTmpGeomOnFeat_var feature = link; feature && name) {
    QORDrwConnectorFactory::CreateCntrOnFeat4TmpGom(view, product, feature, *name, connector, creation);
  } else if (link) {
    QORDrwConnectorFactory::CreateDrwConnector(container, product, link, view, connector, creation);
  } else if (product && body) {
    connector = QORDrwConnectorFactory::CreateDrwConnector(container, product, cell, body, view, creation);
  }
  return connector;
}

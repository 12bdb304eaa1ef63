// Copies of connectors in a document that is exported, with copies of the parts in it. Each is led to the copy of its
// cell, or loses its links: nothing in that document may point out of it.
#include "host/drawing/elements_2d.h"
#include "host/features/associations.h"
#include "host/features/link_services.h"
#include "host/part/part.h"
#include "host/runtime/system.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnector.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"

namespace {

bool IsExternal(QORDrwConnectorFeat& connector, const char* link) {
  const QORISpecAttrKey_var key = connector.GetKey(link);
  return key && QORSpecLinkServices::IsLinkExternal(connector.GetAccess(), key, 0) == 0;
}

// Among the pieces of a split face, the one that was picked. The copied record counts those of the original, whose
// order may be another one.
void PickPiece(QORDrwConnectorFeat& copy, const QORCell_var& piece) {
  copy.ClearBuffer();
  if (copy.GetLocatedCells().Locate(piece) == 1) return;
  QORAnnAssociativity record;
  copy.ReadAssociativity(record);
  record.CellIndex = 1;
  copy.WriteAssociativity(record);
  record.CellIndex = copy.GetLocatedCells().Locate(piece);
  copy.WriteAssociativity(record);
}

// The cell as the copy of a connector designates it, in the way in which the original does.
HRESULT LeadTo(QORDrwConnectorFeat& copy, const QORCell_var& cell, const QORBody_var& body,
               const QORIBRepAccess_var& original) {
  const QORIBRepAccess_var decoded = QORBRepDecodeCellInBody(cell, body);
  QORIBRepAccess_var link;
  if (!decoded || FAILED(decoded->GetSupporting(original->GetSupportFlags(), MfDefault3DView, link))) return E_FAIL;
  const HRESULT result = QORDrwCtorModelToolbox::SetCtorGeometry(copy.GetAccess(), link);
  if (SUCCEEDED(result)) PickPiece(copy, cell);
  return result;
}

// What a connector on a cell points at. False for any other.
bool GetTarget(const QORIDrwConnector_var& connector, QORIBRepAccess_var& access, QORCell_var& cell) {
  if (!connector || QORCntrUtilities::GetCntrType(connector) != DrwCntrTypeLinked) return false;
  QORILinkableObject_var reference;
  connector->GetReferenceObject(reference.Receive());
  access = reference;
  return access && SUCCEEDED(connector->GetPointedCell(cell.Receive()));
}

HRESULT Finish(QORDrwConnectorFeat& copy, bool isLed, const QORAnn2DGeometry* kept) {
  if (!isLed || QORCntrUtilities::HasExternalLink(copy.GetAccess()))
    if (AnnFails(SUCCEEDED(QORCntrUtilities::Isolate(&copy, kept)))) return E_UNEXPECTED;
  return copy.InternalDataUpdate();
}

}  // namespace

// ----------------------------------------------------------------------------------------------------------------- PDF

namespace {

enum Behaviour { None, Solid, Volume, Other, Sketch };

Behaviour GetBehaviour(const QORIMf3DBehavior_var& feature) {
  if (!feature) return None;
  if (const QORIMf3DBehavior2_var volume = feature; volume && volume->IsVolume() == S_OK) return Volume;
  if (feature->IsSolid()) return Solid;
  return QORISketch_var(feature) ? Sketch : Other;
}

// What stands for the feature in the finished part.
QORISpecObject_var GetLastAbsorbing(const QORISpecObject_var& feature) {
  QORISpecObject_var absorbing;
  if (FAILED(QORMecModServices::GetLastAbsorbingFeatureForPDF(feature, absorbing))) absorbing = feature;
  const QORIShapeFeatureBody_var body = GetBehaviour(absorbing) == Solid ? absorbing : nullptr;
  const QORISpecObject_var result = body ? body->GetResult() : nullptr;
  return result ? result : absorbing;
}

// The cell that has taken the place of another one in the copy of its part: the one that is known as its copy, else the
// one that lies there.
HRESULT FindCopyOf(const QORCell_var& cell, const QORISpecObject_var& absorbing,
                   const QORBaseUnknown_Associations& associations, QORCell_var& copy, QORBody_var& body) {
  const QORIGeometricalElement_var element = associations.IsAssociatedTo(absorbing);
  const Behaviour before = GetBehaviour(absorbing), after = GetBehaviour(element);
  static const bool mayBecomeSolid = QORGetEnv("KVBMigrFromVolumToSolid");
  if (!element || (before != after && !(before == Volume && after == Solid && mayBecomeSolid))) return E_FAIL;
  body = element->GetBody();
  if (!body) return E_FAIL;
  copy = associations.IsAssociatedTo(cell);
  if (copy) return S_OK;
  QORMathPoint point;
  QORMathDirection direction;
  int code = 0;
  double distance = 0;
  constexpr int sameKindAndDirection[4] = {1, 0, 1, 0};
  if (FAILED(QORGeomRerouteServices::GetPointAndDirectionFromCell(cell, point, direction, code))) return E_FAIL;
  return QORGeomRerouteServices::GetCellAndDistanceOnBodyByMapping(
      nullptr, body, sameKindAndDirection, GetAnnTolerance(AnnLength), code, point, direction, copy, distance);
}

// The copied feature was prepared by the host, which may want its connectors cut loose, or left as they are.
enum Wish { Follow = 0, Isolate = 1, LeaveAlone = 2 };

}  // namespace

HRESULT QORDrwConnector::ExportData(const QORBaseUnknown_Associations& associations,
                                    QORIZphPDFExportContext_var context) {
  QORDrwConnectorFeat* copy = QORDrwConnectorFeat::Of(this);
  const QORIDrwConnector_var source = associations.WasAssociatedTo(this);
  QORDrwConnectorFeat* original = QORDrwConnectorFeat::Of(source);
  if (!copy || !original) return E_UNEXPECTED;
  const bool hasSameProduct = original->IsValued(DfCntrToPrd) == copy->IsValued(DfCntrToPrd) &&
                              IsExternal(*original, DfCntrToPrd) == IsExternal(*copy, DfCntrToPrd);
  if (!hasSameProduct) AnnReport("Error DatumTool on CntrToProduct");

  QORIBRepAccess_var access;
  QORCell_var cell, newCell;
  QORBody_var newBody;
  bool isLed = hasSameProduct && QORCntrUtilities::GetCntrType(source) != DrwCntrTypeLinked;
  if (hasSameProduct && GetTarget(source, access, cell)) {
    const QORISpecObject_var absorbing = GetLastAbsorbing(access->GetFeature());
    const QORBaseUnknown_var copied = associations.IsAssociatedTo(absorbing);
    int wish = context ? Isolate : Follow;
    if (copied && context && AnnFails(SUCCEEDED(context->PrepareObject(copied, wish)))) return E_UNEXPECTED;
    if (wish == LeaveAlone) return S_FALSE;
    isLed = copied && wish != Isolate && SUCCEEDED(FindCopyOf(cell, absorbing, associations, newCell, newBody)) &&
            SUCCEEDED(LeadTo(*copy, newCell, newBody, access));
  }
  if (copy->IsOnTR()) copy->UpdateTRNameIfSo();
  QORAnn2DGeometry geometry;
  const bool isKept = SUCCEEDED(QORCntrUtilities::GetReference(source, geometry)) &&
                      (geometry.GetGeometryType() == d2Line || geometry.GetGeometryType() == d2Circle);
  return Finish(*copy, isLed, isKept ? &geometry : nullptr);
}

// ------------------------------------------------------------------------------------------------------ Other exports

// The cells of the part were copied one by one, so that the table tells the right one.
template <class Itf>
class QORDrwConnectorExportDataAdapter : public QORImplements<Itf> {
 public:
  HRESULT ExportData(const QORBaseUnknown_Associations& associations, void*) override {
    QORDrwConnectorFeat* copy = QORDrwConnectorFeat::Of(this);
    if (!copy) return E_UNEXPECTED;
    const QORIDrwConnector_var source = associations.WasAssociatedTo(this->GetImpl());
    QORIBRepAccess_var access;
    QORCell_var cell;
    QORBody_var body;
    const bool isLed =
        copy->IsValued(DfCntrToPrd) && !IsExternal(*copy, DfCntrToPrd) && GetTarget(source, access, cell) &&
        SUCCEEDED(QORCntrTopoUtilities::GetBodyFromConnector(source, body)) &&
        SUCCEEDED(LeadTo(*copy, associations.IsAssociatedTo(cell), associations.IsAssociatedTo(body), access));
    return Finish(*copy, isLed, nullptr);
  }
};

class QOREDrwConnectorGlobalCopyExportData
    : public QORDrwConnectorExportDataAdapter<QORIGlobalCopyIdentifierExportData> {
  QOR_CLASS(QOREDrwConnectorGlobalCopyExportData, QORIGlobalCopyIdentifierExportData, QORInterfaceExtension,
            "DrwConnector")
};
QOR_BOA(QOREDrwConnectorGlobalCopyExportData, QORIGlobalCopyIdentifierExportData)

class QOREDrwConnectorSCHTOLExportData : public QORDrwConnectorExportDataAdapter<QORISCHTOLExportData> {
  QOR_CLASS(QOREDrwConnectorSCHTOLExportData, QORISCHTOLExportData, QORInterfaceExtension, "DrwConnector")
};
QOR_BOA(QOREDrwConnectorSCHTOLExportData, QORISCHTOLExportData)

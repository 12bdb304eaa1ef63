#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"

#include <memory>

#include "host/features/document.h"
#include "host/features/spec_object.h"
#include "host/part/product.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

// Bits of the attribute "Version" of a connector.
constexpr int OnTechResult = 0x1000;
constexpr int OnTmpGeomOnFeat = 0x2000;

constexpr IID IID_QORIDrwPointedFeature = "{0DB7D528-5C0D-4F0E-A72F-A47E0A958A16}";

bool IsPointedFeature(const QORIDrwConnector_var& connector) {
  QORILinkableObject_var object;
  connector->GetReferenceObject(object.Receive());
  QORBaseUnknown_var answer;
  return object &&
         object->QueryInterface(IID_QORIDrwPointedFeature, reinterpret_cast<void**>(answer.Receive())) == S_OK;
}

}  // namespace

QORDrwCntrType QORCntrUtilities::GetCntrType(const QORIDrwConnector_var& connector) {
  if (AnnMissing(connector)) return DrwCntrTypeUnknown;
  const QORISpecAttrAccess_var access = connector;
  if (AnnMissing(access)) return DrwCntrTypeNoLinkStack;
  if (access->GetAttrKey("YqToXqDimGeom")) return DrwCntrTypeConvertedGeom;

  const QORISpecAttrKey_var version = access->GetAttrKey("Version");
  const int flags = version ? access->GetInt(version) : 0;
  if (flags & OnTechResult) return DrwCntrTypeOnTechResult;
  if (flags & OnTmpGeomOnFeat) return DrwCntrTypeOnTmpGeomOnFeat;

  // The product link counts only beside a geometry link without value.
  const QORISpecAttrKey_var geometry = access->GetAttrKey(DfCntrToGeom);
  const QORISpecAttrKey_var product = geometry ? access->GetAttrKey(DfCntrToPrd) : QORISpecAttrKey_var();
  if (geometry && access->IsValued(geometry))
    return IsPointedFeature(connector) ? DrwCntrTypeLinkedPointedFeat : DrwCntrTypeLinked;
  if (product && access->IsValued(product)) return DrwCntrTypeLinked;
  return access->GetAttrKey("_LinkStack") ? DrwCntrTypeTechnoLink : DrwCntrTypeNoLinkStack;
}

QORMathTransformation* QORCntrUtilities::GetTransfo(const QORISpecObject_var& product, const QORIView_var& view) {
  if (!product) return nullptr;
  const QORIProduct_var shown = product;
  if (view && shown)
    if (QORMathTransformation* place = QORAnnViewContAccessTool::GetProductToViewMatrix(view, shown)) return place;
  std::unique_ptr<QORMathTransformation> place;
  for (QORISpecObject_var each = product; each; each = each->GetFather()) {
    const QORIMovable_var movable = each;
    if (!movable) continue;
    const QORMathTransformation position = movable->GetPosition();
    place = std::make_unique<QORMathTransformation>(place ? position * *place : position);
  }
  return place.release();
}

// The items of generated views.
#include "host/drawing/fields.h"
#include "host/drawing/generated.h"
#include "host/part/product.h"
#include "host/sketch/curve.h"

#define QOR_ITEM_CURVES "QORDrwItemCurve", "QORDrwItemLine", "QORDrwItemCircle", "QORDrwItemEllipse"

namespace {

// The curve of an item. It leaves the drawing's geometry with the item, or with the last undo step that knows it.
class ItemShape : public QORFeatureData {
 public:
  ItemShape() = default;
  ~ItemShape() override {
    if (const QORGeoFactory_var container = curve ? curve->GetFactory() : QORGeoFactory_var()) container->Remove(curve);
  }
  std::shared_ptr<QORFeatureData> Copy() const override {
    const auto copy = std::make_shared<ItemShape>();
    if (curve) copy->curve = QORCloneManager::Copy(curve, curve->GetFactory());
    return copy;
  }
  QORPCurve_var curve;
};

QORPCurve_var CurveOf(const QORBaseUnknown* item) {
  const ItemShape* shape = QORFields(item).Record().GetData<ItemShape>();
  return shape ? shape->curve : QORPCurve_var();
}

const char* TypeFor(const QORPCurve_var& curve) {
  return curve->IsAKindOf("QORPLine")      ? "QORDrwItemLine"
         : curve->IsAKindOf("QORPCircle")  ? "QORDrwItemCircle"
         : curve->IsAKindOf("QORPEllipse") ? "QORDrwItemEllipse"
                                           : "QORDrwItemCurve";
}

}  // namespace

class QORDrawItem : public QORCurveOperations, public QORImplements<QORIDrawItem, QORIDftGenRequest> {
  QOR_CLASS(QORDrawItem, QORBaseUnknown, QORCodeExtension, QOR_ITEM_CURVES)
 public:
  QORPCurve_var GetGeometry() override { return CurveOf(this); }
  QORIProduct_var GetProduct() override { return QORFields(this).GetObject("Product"); }

  int GetCount() override { return GetProduct() ? 1 : 0; }
  QORBaseUnknown_var GetElement(int index0) override { return index0 == 0 ? GetProduct() : QORIProduct_var(); }

 protected:
  QORPCurve_var GetShape() override { return CurveOf(this); }
};
QOR_TIE(QORDrawItem, QORIDrawItem, IDMCurve2D, QORIDftGenRequest)

class QORDrawItemLine : public QORImplements<IDMLine2D> {
  QOR_CLASS(QORDrawItemLine, QORBaseUnknown, QORCodeExtension, "QORDrwItemLine")
 public:
  HRESULT GetLineData(double* origin, double* unitDirection) override {
    QORMathPoint2D point;
    QORMathVector2D direction;
    if (!origin || !unitDirection) return E_INVALIDARG;
    if (FAILED(GetLineSupport(CurveOf(this), point, direction))) return E_FAIL;
    point.GetCoord(origin);
    direction.GetCoord(unitDirection);
    return S_OK;
  }
};
QOR_TIE(QORDrawItemLine, IDMLine2D)

class QORDrawItemCircle : public QORImplements<IDMCircle2D> {
  QOR_CLASS(QORDrawItemCircle, QORBaseUnknown, QORCodeExtension, "QORDrwItemCircle")
 public:
  HRESULT GetCircleData(double* centre, double* radius) override {
    QORMathPoint2D point;
    if (!centre || !radius) return E_INVALIDARG;
    if (FAILED(GetCircleSupport(CurveOf(this), point, *radius))) return E_FAIL;
    point.GetCoord(centre);
    return S_OK;
  }
};
QOR_TIE(QORDrawItemCircle, IDMCircle2D)

class QORDrawItemEllipse : public QORImplements<IDMEllipse2D> {
  QOR_CLASS(QORDrawItemEllipse, QORBaseUnknown, QORCodeExtension, "QORDrwItemEllipse")
};
QOR_TIE(QORDrawItemEllipse, IDMEllipse2D)

QORIDrawItem_var QORMakeDrawItem(const QORIView_var& view, const QORPCurve_var& curve, const QORIProduct_var& product) {
  const QORISpecObject_var feature = view;
  const QORIDrwAccessContainer_var drawing = feature ? feature->GetFeatContainer() : QORIContainer_var();
  if (!drawing || !curve) return nullptr;
  const QORPCurve_var own = QORCloneManager::Copy(curve, drawing->GetGeoFactory());
  if (!own) return nullptr;

  QORBaseUnknown_var result = QORFields(view).GetObject("Hlr");
  if (!result) result = QORFields(view).Make("Hlr", "HlrViewFeat");
  const QORISpecObject_var item = QORFields(result).Make("Items", TypeFor(own));
  QORFields(item).SetObject("Product", product);
  QORFeature::Of(item)->ChangeData<ItemShape>().curve = own;
  return item;
}

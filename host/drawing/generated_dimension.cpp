/*
 * Keeps on a feature what a generated dimension was made from: the constraint or parameter, the
 * product that shows it, the objects concerned and a transformation. The factory creates that
 * feature, QORGeneratedDimensionInfo writes and reads its fields, and QORGeneratedDimensionOrigin
 * brings its links up to date when it is built. To place the object in a view, the stored
 * transformation is joined with the one that the view reports for the product. Links are followed
 * and moved through the one list in GetLinks.
 */
#include "host/drawing/generated_dimension.h"

#include "host/drawing/drawing.h"
#include "host/drawing/generated.h"
#include "host/features/document.h"
#include "host/features/feature_types.h"
#include "host/features/fields.h"
#include "host/part/product_links.h"

HRESULT QORStoreTransformation(const QORBaseUnknown* feature, const QORMathTransformation* transformation) {
  // Null is stored as an empty list, which takes an earlier transformation away.
  std::vector<double> coefficients(transformation ? 12 : 0);
  if (transformation) transformation->GetCoef(coefficients.data());
  return QORFields(feature).SetReals("Transformation", coefficients);
}

std::unique_ptr<QORMathTransformation> QORReadTransformation(const QORBaseUnknown* feature) {
  const std::vector<double> c = QORFields(feature).GetReals("Transformation");
  // An empty list, or one of another length, counts as no transformation.
  if (c.size() != 12) return nullptr;
  // Nine coefficients for the matrix, then three for the translation. This has to match the order
  // in which GetCoef writes them.
  const QORMath3x3Matrix matrix({c[0], c[1], c[2]}, {c[3], c[4], c[5]}, {c[6], c[7], c[8]});
  return std::make_unique<QORMathTransformation>(matrix, QORMathVector(c[9], c[10], c[11]));
}

class QORDrawingFactory : public QORImplements<QORIDrwFactory> {
  QOR_CLASS(QORDrawingFactory, QORBaseUnknown, QORCodeExtension, "QORDrwCont", "QORZphCont", "QORPrtCont")
 public:
  HRESULT Create(const GUID& iid, void** object) override {
    if (!object) return E_INVALIDARG;
    *object = nullptr;
    const QORISpecObject_var made = QORFeatureCatalog::Create("DftGenDimInfo", GetImpl());
    if (!made) return E_FAIL;
    const HRESULT result = made->QueryInterface(iid, object);
    // Without the interface asked for, the caller gets no hold of the new feature, so it must not
    // stay behind in the document.
    if (FAILED(result)) QORDeleteFeature(made);
    return result;
  }
};
QOR_TIE(QORDrawingFactory, QORIDrwFactory)

static QORProductLinks GetLinks(const QORBaseUnknown* info) {
  // Both Build and Reroute work through this list, so a link missing from it would be neither
  // followed nor moved.
  return {info, "Product", {"CstOrParameter", "Second", "Object", "Described", "BRepAccess"}};
}

// Where an assembly shows another part, the dimension tells of that, or that it can't. It is built after this one.
class QORGeneratedDimensionOrigin : public QORSpecObjectExt {
  QOR_CLASS(QORGeneratedDimensionOrigin, QORSpecObjectExt, QORDataExtension, "DftGenDimInfo")
 public:
  int Build() override {
    // Comes first because the product is read again below for the dimension, which then gets the
    // one that is valid after following.
    GetLinks(this).Follow();
    const QORISpecObject_var dimension = GetFather();
    if (dimension)
      QORProductLinks(dimension, "", {"GenDimCstOrParameter"}).Follow(QORFields(this).GetObject("Product"));
    return 0;
  }
};
QOR_TIE(QORGeneratedDimensionOrigin, QORISpecObject, LifeCycleObject)

class QORGeneratedDimensionInfo : public QORImplements<QORIDftGenDimInfo> {
  QOR_CLASS(QORGeneratedDimensionInfo, QORBaseUnknown, QORCodeExtension, "DftGenDimInfo")
 public:
  // Only the constraint or parameter is required. The result is that of the last field; failures
  // of those before it are not reported.
  HRESULT SetFeatureData(const QORBaseUnknown_var& constraintOrParameter, const QORIProduct_var& product,
                         const QORBaseUnknown_var& object, const QORBaseUnknown_var& second) override {
    if (!constraintOrParameter) return E_INVALIDARG;
    const QORFields fields(this);
    fields.SetObject("CstOrParameter", constraintOrParameter);
    fields.SetObject("Product", product);
    fields.SetObject("Object", object);
    return fields.SetObject("Second", second);
  }
  // The second may come out null; success depends on the first alone.
  HRESULT GetFeatures(QORISpecObject_var& first, QORISpecObject_var& second) override {
    first = QORFields(this).GetObject("CstOrParameter");
    second = QORFields(this).GetObject("Second");
    return first ? S_OK : E_FAIL;
  }
  QORBaseUnknown_var GetRecordedObject() override { return QORFields(this).GetObject("Object"); }
  HRESULT GetDescribedProduct(QORIProduct_var& product) override {
    product = QORFields(this).GetObject("Product");
    return product ? S_OK : E_UNEXPECTED;
  }

  HRESULT SetIdentifier(const QORUnicodeString& identifier) override {
    return QORFields(this).SetText("Identifier", identifier);
  }
  // Fails as long as no identifier was set, and then leaves the output alone.
  HRESULT GetIdentifier(QORUnicodeString& identifier) override {
    if (!QORFields(this).IsValued("Identifier")) return E_FAIL;
    identifier = QORFields(this).GetText("Identifier");
    return S_OK;
  }

  HRESULT SetDescribedObject(const QORBaseUnknown_var& object, const QORUnicodeString& name,
                             const QORMathTransformation* transformation) override {
    const QORFields fields(this);
    // Stops before the name and the transformation are written, so that these don't change without
    // their object.
    if (const HRESULT result = fields.SetObject("Described", object); FAILED(result)) return result;
    fields.SetText("DescribedName", name);
    return QORStoreTransformation(GetImpl(), transformation);
  }
  HRESULT GetDescribedObject(QORBaseUnknown_var& object) override {
    const QORFields fields(this);
    // Until another object is described, the dimension describes its own constraint or parameter.
    object = fields.GetObject(fields.IsValued("Described") ? "Described" : "CstOrParameter");
    return object ? S_OK : E_FAIL;
  }
  // The caller owns the result. It is null when there is neither a stored transformation nor one
  // of the product; when there is only one, that one is returned alone.
  QORMathTransformation* GetTransfo(const QORIView_var& view) override {
    std::unique_ptr<QORMathTransformation> transformation = QORReadTransformation(GetImpl());
    const auto toView = GetProductTransformation(view);
    if (!toView) return transformation.release();
    // The order matters: the stored transformation stands on the right, the product's on the left.
    return new QORMathTransformation(transformation ? *toView * *transformation : *toView);
  }

  HRESULT SetBRepAccess(const QORBaseUnknown_var& access) override {
    return QORFields(this).SetObject("BRepAccess", access);
  }
  QORBaseUnknown_var GetBRepAccess() override { return QORFields(this).GetObject("BRepAccess"); }

  HRESULT Reroute(const QORIDocId_var& document) override { return GetLinks(this).MoveTo(document); }

 private:
  // Null when no product is recorded, when the view doesn't offer the analyzer or when no context
  // can be made. GetTransfo then does without the product's part.
  std::unique_ptr<QORMathTransformation> GetProductTransformation(const QORIView_var& view) const {
    const QORIProduct_var product = QORFields(this).GetObject("Product");
    const QORIDftGenViewLinksAnalyzer_var analyzer = view;
    if (!product || !analyzer) return nullptr;
    QORDftGenContext* made = nullptr;
    if (FAILED(QORDftGenContextToolbox::CreateGenContext(view, &made))) return nullptr;
    // The context comes with one reference, which is taken over here and not counted again.
    const auto context = QORVar<QORDftGenContext>::Adopt(made);
    // Must start as null, because the results of the calls below aren't looked at: if no
    // transformation is delivered, null is returned.
    QORMathTransformation* transformation = nullptr;
    // The analyzer answers only between Begin and End, so there must be no return between them.
    analyzer->Begin(context);
    analyzer->GetProductTransfo(product, 1, transformation);
    analyzer->End();
    return std::unique_ptr<QORMathTransformation>(transformation);
  }
};
QOR_TIE(QORGeneratedDimensionInfo, QORIDftGenDimInfo)

class QORStableTransformation : public QORImplements<QORIDftGen3DTransfoStable> {
  QOR_CLASS(QORStableTransformation, QORBaseUnknown, QORCodeExtension, "QOREarlyHRVStabilizer")
 public:
  // Reads the field that QORStoreTransformation writes. Without a complete transformation the
  // output is left as it was.
  HRESULT GetTransfo(QORMathTransformation& transformation) override {
    const auto stored = QORReadTransformation(GetImpl());
    if (!stored) return E_FAIL;
    transformation = *stored;
    return S_OK;
  }
};
QOR_TIE(QORStableTransformation, QORIDftGen3DTransfoStable)

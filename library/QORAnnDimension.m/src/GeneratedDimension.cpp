// Dimensions that a part or an application has already, and a view shows.
#include <memory>

#include "host/drawing/generated_dimension.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/error.h"
#include "host/sketch/dimsolver.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionDress.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimGraphicLimit.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORGenDimDescription.h"

namespace {

// What the dimension shows: a constraint of the part, or a dimension of an application.
struct Shown {
  QORBaseUnknown_var object;
  // GenStrong fits the constraint of a part. Find changes it to FeatStrong when an application's
  // dimension is found instead, and Keep and BuildDimension both go by it.
  QORDrwDimStrength strength = GenStrong;
  QORUnicodeString identifier;
  bool isTrueSize = false;
};

// The constraint of the part comes first. The extension is looked at only when the math gives no
// object, and it is deleted on every return because the unique_ptr owns it. When neither has
// anything, object stays null and CreateDimension gives up before it has made a feature.
Shown Find(const QORDimMath& math, const QORISpecObject_var& view) {
  Shown shown;
  QORBaseUnknown_var first, second;
  math.GetElements(shown.object, first, second);
  const std::unique_ptr<QORDimMathDftDim> extension(math.GetMathExtension());
  if (shown.object || !extension) return shown;
  shown.object = extension->GetAppDimension();
  shown.strength = FeatStrong;
  shown.identifier = extension->GetIdentifier();
  shown.isTrueSize = extension->IsTrueDim();
  // One that was made in the drawing for this offer goes with the offer.
  const QORISpecObject_var parameter = shown.object;
  // Only a parameter in the same container as the view is copied. If the copy cannot be made, the
  // parameter itself stays as the object.
  if (QORINzkParm_var(parameter) && parameter->GetFeatContainer() == view->GetFeatContainer())
    if (const QORISpecObject_var copy = parameter->InstanciateForCopy("", nullptr, "QORISpecObject"))
      shown.object = copy;
  return shown;
}

// Writes the link that QORDrwDimDimension::GetConstraint reads back under the same attribute name.
// A parameter in the dimension's own container is stored as tk_feature, anything else as
// tk_specobject, so a constraint (GenStrong) is tk_specobject wherever it lives. An object that is
// no feature ends in E_FAIL, and the caller then deletes the dimension.
HRESULT Keep(const QORISpecObject_var& dimension, const Shown& shown) {
  const QORISpecObject_var object = shown.object;
  const bool isOwn = shown.strength == FeatStrong && QORINzkParm_var(object) &&
                     object->GetFeatContainer() == dimension->GetFeatContainer();
  const QORISpecAttribute_var kept =
      dimension->AddAttribute("GenDimCstOrParameter", isOwn ? tk_feature : tk_specobject, sp_IN);
  return kept && object ? kept->SetSpecObject(object) : E_FAIL;
}

// Null when the container is no drawing factory or when Create hands back nothing. The caller
// counts both as a failure.
QORIDftGenDimInfo_var MakeInfo(const QORISpecObject_var& view) {
  const QORIDrwFactory_var factory = view->GetFeatContainer();
  QORIDftGenDimInfo_var info;
  if (!AnnMissing(factory)) factory->Create(IID_QORIDftGenDimInfo, reinterpret_cast<void**>(info.Receive()));
  return info;
}

}  // namespace

// Makes the feature first, then links it to what it shows, gives it its info, and builds it last.
// A failure after the feature was made deletes it again, so the caller gets either a built
// dimension or null.
QORIDrwDimDimension_var QORDrwDimFactory::CreateDimension(QORDrwDimType kind,
                                                          const QORIDimRepresentation_var& representation,
                                                          const QORBaseUnknown_var& first,
                                                          const QORBaseUnknown_var& second, QORIProduct* product,
                                                          int index, QORISpecObject* describedObject) {
  const QORIView_var view = GetContext();
  // The second element may be absent, but one that is given must be displayable like the first.
  if (AnnMissing(view) || AnnMissing(representation) || AnnMissing(QORIDimVisualization_var(first)) ||
      (second && AnnMissing(QORIDimVisualization_var(second))) || AnnFails(kind != DrwDimNoType))
    return nullptr;
  isCumulated_ = false;
  QORISpecObject_var feature;
  // The feature is declared outside the lambda so that it can still be reached, and deleted, when
  // an error cuts the lambda short.
  const bool isDone = QORTry("A dimension of a part", [&] {
    QORDimMath math;
    if (FAILED(representation->GetDimMath(index, math))) return;
    const Shown shown = Find(math, view);
    if (!shown.object) return;
    feature = MakeFeature(kind, nullptr);
    const QORIDrwDimDimensionMdl_var model = feature;
    // Each step hangs on the one before: no feature means no info, and no info means E_FAIL with
    // no link written.
    const QORIDftGenDimInfo_var info = feature ? MakeInfo(view) : QORIDftGenDimInfo_var();
    HRESULT result = info ? Keep(feature, shown) : E_FAIL;
    std::unique_ptr<QORMathTransformation> transformation;
    if (SUCCEEDED(result)) {
      info->SetFeatureData(first, product, describedObject, second);
      if (shown.identifier != "") info->SetIdentifier(shown.identifier);
      result = model->SetGenDimInfo(info);
      transformation.reset(info->GetTransfo(view));
    }
    if (SUCCEEDED(result)) {
      QORGenDimDescription description(representation, index, kind, view, transformation.get(), nullptr);
      QORDrwDimGraphicLimit(view, shown.object)(description);
      // The type stored is read back from the description once the graphic limit has been applied
      // to it, not copied from the kind that was asked for.
      DimSlots(QORDrwDimServices::GetDimensionEarly(feature))
          .Set(DimensionInstanceBlock.DimType, description.GetMode());
      result = BuildDimension(feature, shown.strength, DrwDimProjectedRep, description, std::nullopt, nullptr);
    }
    // Comes after the build, and its result does not decide whether the dimension is kept.
    if (SUCCEEDED(result) && shown.isTrueSize)
      model->SetModesAndRecompute(DrwDimTrueDimMeasure, DrwDimTrueDimRep, nullptr);
    if (FAILED(result)) {
      if (feature) QORDftModelToolbox::DeleteSpec(feature);
      feature = nullptr;
    }
  });
  // Reached with a feature only when the lambda did not run to its end, since an ordinary failure
  // has already deleted it and set it to null.
  if (!isDone && feature && !feature->IsNull()) {
    QORDftModelToolbox::DeleteSpec(feature);
    feature = nullptr;
  }
  return feature;
}

// Views show what a part offers.
class QORDrwViewAnnotationFactory : public QORImplements<QORIDrwAnnotationFactory> {
  QOR_CLASS(QORDrwViewAnnotationFactory, QORIDrwAnnotationFactory, QORInterfaceExtension, "View")
 public:
  QORIDrwDimDimension_var CreateDimension(QORDrwDimType kind, QORIDimRepresentation_var representation,
                                          QORBaseUnknown_var first, QORBaseUnknown_var second, QORIProduct* product,
                                          int, double*, int index, QORMathTransformation*,
                                          QORISpecObject* describedObject) override {
    // A new factory serves each call, so isCumulated_ does not carry over from one dimension to
    // the next. The unnamed arguments are not used.
    return QORDrwDimFactory(GetImpl()).CreateDimension(kind, representation, first, second, product, index,
                                                       describedObject);
  }
};
QOR_BOA(QORDrwViewAnnotationFactory, QORIDrwAnnotationFactory)

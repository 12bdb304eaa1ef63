// Dimensions that a part or an application has already, and a view shows.
#include <memory>

#include "host/drawing/generated_dimension.h"
#include "host/drawing/view.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/error.h"
#include "host/sketch/dimsolver.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/HalfMade.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimGraphicLimit.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORGenDimDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDirection.h"

namespace {

// What the dimension shows: a constraint of the part, or a dimension of an application.
struct Shown {
  // Null when neither the math nor its extension names an object; CreateDimension then makes
  // nothing.
  QORBaseUnknown_var object;
  // GenStrong goes with a constraint of the part, FeatStrong with a dimension of an application.
  // Keep and BuildDimension both depend on it.
  QORDrwDimStrength strength = GenStrong;
  QORUnicodeString identifier, style;
  // isCopy tells CreateDimension that the object was made here and has to go if the dimension
  // fails.
  bool isTrueSize = false, isCopy = false;
};

// Asks the math for its constraint first and turns to the extension when there is none.
// Identifier, style and true size come from the extension, so they keep their defaults for a
// constraint.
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
  if (extension->HasDimensionStyle()) extension->GetDimensionStyle(shown.style);
  // One that was made in the drawing for this offer goes with the offer.
  const QORISpecObject_var parameter = shown.object;
  // Being in the container of the view is what tells a parameter of the drawing from one of the
  // part, which is shown as it is. If copying fails, the original is used and isCopy stays false,
  // so that cleaning up does not delete it.
  if (QORINzkParm_var(parameter) && parameter->GetFeatContainer() == view->GetFeatContainer())
    if (const QORISpecObject_var copy = parameter->InstanciateForCopy("", nullptr, "QORISpecObject")) {
      shown.object = copy;
      shown.isCopy = true;
    }
  return shown;
}

// Stores the shown object on the dimension. The attribute is a tk_feature for a FeatStrong
// parameter in the dimension's own container and a tk_specobject otherwise, so the dimension must
// exist before this can be decided.
HRESULT Keep(const QORISpecObject_var& dimension, const QORISpecObject_var& object, QORDrwDimStrength strength) {
  const bool isOwn =
      strength == FeatStrong && QORINzkParm_var(object) && object->GetFeatContainer() == dimension->GetFeatContainer();
  const QORISpecAttribute_var kept =
      dimension->AddAttribute("GenDimCstOrParameter", isOwn ? tk_feature : tk_specobject, sp_IN);
  // A null object is a failure too, which makes the callers give up the dimension.
  return kept && object ? kept->SetSpecObject(object) : E_FAIL;
}

// The new record lies in the container of the view. Null comes back when that container is no
// drawing factory or when creation fails.
QORIDftGenDimInfo_var MakeInfo(const QORISpecObject_var& view) {
  const QORIDrwFactory_var factory = view->GetFeatContainer();
  QORIDftGenDimInfo_var info;
  if (!AnnMissing(factory)) factory->Create(IID_QORIDftGenDimInfo, reinterpret_cast<void**>(info.Receive()));
  return info;
}

}  // namespace

// Finds what the representation shows, makes the feature and its record, ties them together and
// builds the dimension from a description. Each step can give up by returning from the lambda: the
// result is then null, and the destructor of HalfMade deletes what had been made.
QORIDrwDimDimension_var QORDrwDimFactory::CreateDimension(QORDrwDimType kind,
                                                          const QORIDimRepresentation_var& representation,
                                                          const QORBaseUnknown_var& first,
                                                          const QORBaseUnknown_var& second, QORIProduct* product,
                                                          int index, QORISpecObject* describedObject) {
  const QORIView_var view = GetContext();
  // The second element may be missing, but if given it must be one that dimensions can be attached
  // to, like the first.
  if (AnnMissing(view) || AnnMissing(representation) || AnnMissing(QORIDimVisualization_var(first)) ||
      (second && AnnMissing(QORIDimVisualization_var(second))) || AnnFails(kind != DrwDimNoType))
    return nullptr;
  // The flag belongs to the factory and not to one call, so a value from an earlier dimension is
  // cleared.
  isCumulated_ = false;
  // Declared outside the lambda, so it still cleans up after an early return from it.
  HalfMade made;
  QORIDrwDimDimension_var result;
  QORTry("A dimension of a part", [&] {
    QORDimMath math;
    if (FAILED(representation->GetDimMath(index, math))) return;
    const Shown shown = Find(math, view);
    // Registered before anything else can fail. A constraint of the part is left out, because it
    // must outlive a failed dimension.
    if (shown.isCopy) made.constraint = shown.object;
    if (!shown.object) return;
    made.dimension = MakeFeature(kind, nullptr);
    // Without a dimension no record is made either, so the one test of info below covers both.
    const QORIDftGenDimInfo_var info = made.dimension ? MakeInfo(view) : QORIDftGenDimInfo_var();
    made.origin = info;
    if (!info || FAILED(Keep(made.dimension, shown.object, shown.strength))) return;
    info->SetFeatureData(first, product, describedObject, second);
    if (shown.identifier != "") info->SetIdentifier(shown.identifier);
    const QORIDrwDimDimensionMdl_var model = made.dimension;
    if (FAILED(model->SetGenDimInfo(info))) return;
    // GetTransfo hands over ownership; the description gets a plain pointer, so the transformation
    // has to live until the dimension is built.
    const std::unique_ptr<QORMathTransformation> transformation(info->GetTransfo(view));
    QORGenDimDescription description(representation, index, kind, view, transformation.get(), nullptr);
    // Seen from its end it would have no length to show in this view, so it is dropped along with
    // its record.
    if (description.IsSeenFromItsEnd()) return;
    QORDrwDimGraphicLimit(view, shown.object)(description);
    // The slot takes the mode of the description, not the kind asked for, and has to be set before
    // the dimension is built.
    DimSlots(QORDrwDimServices::GetDimensionEarly(made.dimension))
        .Set(DimensionInstanceBlock.DimType, description.GetMode());
    // There is no wanted place and no record from a request here, so the description alone settles
    // the position.
    if (FAILED(BuildDimension(made.dimension, shown.strength, DrwDimProjectedRep, description, std::nullopt, nullptr,
                              shown.style)))
      return;
    // Dimensions are built as projected ones; true size is switched on afterwards, and the same
    // call recomputes the value.
    if (shown.isTrueSize) model->SetModesAndRecompute(DrwDimTrueDimMeasure, DrwDimTrueDimRep, nullptr);
    result = made.dimension;
    // Comes last, since from here on the destructor deletes nothing.
    made.Finish();
  });
  return result;
}

// Writes new data into the record that the dimension already has and makes none: a dimension
// without a record gives E_FAIL. The constraint or parameter takes the place that CreateDimension
// gives to the first element, and the second is cleared.
HRESULT QORDrwDimFactory::SetGenDimInfoData(const QORISpecObject_var& dimension, QORISpecObject* constraintOrParameter,
                                            QORIProduct* product, QORISpecObject* describedObject) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  QORIDftGenDimInfo_var info;
  if (!model || !constraintOrParameter || FAILED(model->GetGenDimInfo(reinterpret_cast<void**>(info.Receive()))))
    return E_FAIL;
  return info->SetFeatureData(constraintOrParameter, product, describedObject, nullptr);
}

// Makes a dimension from a request whose representation does the computing and supplies the record
// and any offered object. The dimension argument must come in empty, because whether it is filled
// at the end decides between S_OK and E_FAIL.
HRESULT QORDrwDimFactory::CreateFeatureDimension(const Request& request,
                                                 const QORIDrwDimRepresentation_var& representation,
                                                 QORIDrwDimDimension_var& dimension) {
  // No constraint keeps an axis, or a line to follow: the direction stays as it is.
  QORMathVector2D direction(request.measuring != DrwDimYMeasure, request.measuring == DrwDimYMeasure);
  // The start value is (0, 1) for DrwDimYMeasure and (1, 0) for the other modes; a direction in
  // the request replaces it.
  if (request.direction) request.direction->GetDirection(direction);
  // Measuring along x or y is turned into measuring along a direction, with the axis as that
  // direction. A request for DrwDimYMeasure thus goes on as DrwDimDirectionMeasure with (0, 1),
  // unless it brings a direction of its own.
  const bool isAlongAxis = request.measuring == DrwDimXMeasure || request.measuring == DrwDimYMeasure;
  const auto measuring = isAlongAxis ? DrwDimDirectionMeasure : request.measuring;
  const auto lying = isAlongAxis ? DrwDimDirectionRep : request.representation;
  const bool isDirected = measuring == DrwDimDirectionMeasure;
  // The line runs through the place that the record gives, or lies as far away as it says. The request may have the
  // pick in place of one.
  std::optional<QORMathPoint2D> wanted = QORMathPoint2D();
  // An empty value means that no place was given, and the shift counts instead.
  if (FAILED(request.record->GetLocationPoint(*wanted))) wanted.reset();
  // Remains 5 if the record writes nothing, as QORDimensionDefinition does once it has a location.
  double shift = 5;
  request.record->GetDimLineShift(shift);
  isCumulated_ = false;
  HalfMade made;
  QORISpecObject_var info, offered;
  QORTry("A dimension of a part", [&] {
    const QORMathPoint2D towards(direction.x, direction.y);
    QORAnnDescription description(request.kind, QORAnnConfiguration::AnnGvqConfig);
    representation->SetCreationData(request.place ? &*request.place : nullptr, measuring, lying,
                                    isDirected ? &towards : nullptr, nullptr, shift);
    const QORDrwDimBuildOrigin origin = wanted ? DrwOriginOwnGeometry : DrwOriginFactory;
    if (FAILED(representation->ComputeDescription(description, origin)) ||
        FAILED(representation->GetSupport(info, offered)))
      return;
    // Without an offered object the record counts as made here and is deleted on failure. With one
    // it belongs to the caller and is not registered.
    if (!offered) made.origin = info;
    made.dimension = MakeFeature(request.kind, nullptr);
    const QORIDrwDimDimensionMdl_var model = made.dimension;
    // The offered object is stored before the record is attached; without an offer there is
    // nothing to store, and the record alone is attached.
    if (!model || (offered && FAILED(Keep(made.dimension, offered, GenStrong))) || FAILED(model->SetGenDimInfo(info)))
      return;
    DimSlots(QORDrwDimServices::GetDimensionEarly(made.dimension))
        .Set(DimensionInstanceBlock.DimType, description.GetMode());
    model->SetModesAndOrientation(measuring, lying, nullptr, 0);
    // The angle runs from the x axis to the direction, so (0, 1) gives a quarter turn.
    if (isDirected)
      GetLineSlots(made.dimension).Set(DimensionLineBlock.RefAngle, QORMathVector2D(1, 0).AngleTo(direction));
    // These values and the shift hold where GetPositioning leaves them alone.
    int mode = DimPosNone, domain = DimPosDomain2;
    representation->GetPositioning(mode, domain, shift);
    const QORIDrwDimDimensionLine_var line = QORIDrwDimDimension_var(made.dimension)->GetDimensionLine();
    line->SetPositioningMode(mode);
    line->SetPositioningShift(shift);
    line->SetPositioningDomain(domain);
    // An offered object makes the dimension GenStrong, its absence FeatStrong. The wanted place is
    // passed even when empty, and the request's record goes along.
    if (FAILED(BuildDimension(made.dimension, offered ? GenStrong : FeatStrong, lying, description, wanted,
                              request.record)))
      return;
    dimension = made.dimension;
    made.Finish();
  });
  if (dimension) return S_OK;
  // What the caller has given remains.
  const QORISpecAttribute_var kept = offered && made.dimension ? made.dimension->GetAttribute("GenDimInfo") : nullptr;
  // The half-made dimension still exists here, because its HalfMade is destroyed on return. Taking
  // the record out now keeps it from being deleted together with the dimension.
  if (kept) kept->Unset();
  return E_FAIL;
}

// Views show what a part offers.
class QORDrwViewAnnotationFactory : public QORImplements<QORIDrwAnnotationFactory> {
  QOR_CLASS(QORDrwViewAnnotationFactory, QORIDrwAnnotationFactory, QORInterfaceExtension, "View")
 public:
  // Gives views the general annotation interface, through which QORDftAnalyserForDim reaches the
  // factory. The unnamed arguments are ignored; the others go on unchanged.
  QORIDrwDimDimension_var CreateDimension(QORDrwDimType kind, QORIDimRepresentation_var representation,
                                          QORBaseUnknown_var first, QORBaseUnknown_var second, QORIProduct* product,
                                          int, double*, int index, QORMathTransformation*,
                                          QORISpecObject* describedObject) override {
    // A fresh factory for each call, so no mode is carried from one dimension to the next.
    return QORDrwDimFactory(GetImpl()).CreateDimension(kind, representation, first, second, product, index,
                                                       describedObject);
  }
};
QOR_BOA(QORDrwViewAnnotationFactory, QORIDrwAnnotationFactory)

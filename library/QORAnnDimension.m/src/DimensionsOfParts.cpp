// Dimensions that show what a part offers, brought in line with the part.
#include <algorithm>
#include <memory>

#include "host/drawing/generated_dimension.h"
#include "host/knowledge/parameter.h"
#include "host/part/part.h"
#include "host/sketch/constraints.h"
#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORGenDimDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

// What a generated dimension keeps of the part.
struct Origin {
  // Either may be empty: a dimension is still built when its features cannot be read.
  QORBaseUnknown_var described, second;
  std::unique_ptr<QORMathTransformation> transformation;  // into the view; may be null
  QORUnicodeString identifier;
  // Tells a missing identifier from an empty one; when false, a null pointer is passed on instead
  // of the text.
  bool hasIdentifier = false;
};

// Empty both when the attribute is missing and when it holds no object.
QORISpecObject_var GetKept(const QORISpecObject_var& dimension, const char* attribute) {
  const QORISpecAttribute_var kept = dimension->GetAttribute(attribute);
  return kept ? kept->GetSpecObject() : QORISpecObject_var();
}

// False: the part no longer shows it.
bool ReadOrigin(const QORISpecObject_var& dimension, const QORIView_var& view, Origin& origin) {
  // This info takes precedence; the separate attributes further down are read only if it is
  // absent.
  if (const QORIDftGenDimInfo_var info = GetKept(dimension, "GenDimInfo")) {
    QORIProduct_var product;
    const HRESULT result = info->GetDescribedProduct(product);
    // E_UNEXPECTED does not count as a vanished product, so reading goes on; any other failure
    // ends it.
    if (FAILED(result) && result != E_UNEXPECTED) return false;
    QORISpecObject_var first, second;
    if (SUCCEEDED(info->GetFeatures(first, second))) {
      origin.described = first;
      origin.second = second;
    }
    const QORIMechanicalProperties_var properties = origin.described;
    if (properties && properties->IsHidden()) return false;
    // The origin takes ownership of the returned transformation, which may be null.
    origin.transformation.reset(info->GetTransfo(view));
    origin.hasIdentifier = SUCCEEDED(info->GetIdentifier(origin.identifier));
    return true;
  }
  // As older drawings keep it.
  origin.described = GetKept(dimension, "GenDimDescribedObject");
  const QORISpecObject_var stable = GetKept(dimension, "3DStable");
  if (origin.described && stable) {
    // Brought up to date first, so that the transformation read next fits the present state of the
    // part.
    stable->Update(nullptr);
    QORMathTransformation place;
    const QORIDftGen3DTransfoStable_var source = stable;
    if (source && SUCCEEDED(source->GetTransfo(place)))
      origin.transformation = std::make_unique<QORMathTransformation>(place);
  }
  return true;
}

// Copies the constraint's tolerance to the dimension, doubled where a diameter is shown for a
// stored radius. An unset tolerance, or a dimension without a value or dual tolerance, leaves
// everything as it is.
void TakeTolerance(const QORIDrwDimDimension_var& dimension, const QORIDimCst_var& constraint) {
  const QORIParmTolerance_var tolerance = constraint ? constraint->GetParameter() : QORINzkParm_var();
  if (!tolerance || !tolerance->IsSet() || !dimension->GetValue() || !dimension->HasDualTolerance()) return;
  double first = 0, second = 0;
  tolerance->GetValues(first, second);
  const int kind = constraint->GetCstType();
  // Preset because the result of GetFactor is not checked. A radius with a factor of 2 or more is
  // not doubled again.
  int factor = 1;
  constexpr int shown = 0x4000;
  constraint->GetFactor(shown, factor);
  const bool isCylinder =
      (kind == CstDistance || kind == CstLength) && constraint->GetTypeText() == QORCstVal_Type_CylinderRadius;
  // The part keeps that of the radius.
  const bool showsDiameter = !constraint->IsRadius() && ((kind == CstRadius && factor < 2) || isCylinder);
  // Limits of 0.1 and -0.2 on the radius become 0.2 and -0.4 on the diameter. Taking the larger
  // one first makes the order in which they were stored irrelevant.
  const double scale = showsDiameter ? 2 : 1;
  dimension->SetNumericalTolerance(scale * std::max(first, second), scale * std::min(first, second), 1, 0);
}

}  // namespace

// Brings the representation in line with the part, then the dimension's value and tolerance, and
// describes the result. The caller owns the returned object. Null means there is no feature, the
// part no longer shows the origin, or no usable representation came out.
QORGenDimDescription* QORDrwDimServices::BuildGenDimPoints(QORDrwDimType type, const QORISpecObject_var& feature,
                                                           QORBaseUnknown_var representation, const QORIView_var& view,
                                                           const double* position) {
  Origin origin;
  if (!feature || !ReadOrigin(feature, view, origin)) return nullptr;
  const QORIDrwDimDimensionMdl_var model = feature;
  // A feature without this model interface is treated as strong.
  const auto strength = model ? static_cast<QORDrwDimStrength>(model->GetCreationType()) : GenStrong;
  int index = 1;
  QORAnnServices::UpdateDimRepresentation(view, origin.described, representation, index, type, strength,
                                          origin.hasIdentifier ? &origin.identifier : nullptr, origin.second,
                                          origin.transformation.get());
  // Done before the representation is tested, so the dimension is adjusted even when the answer is
  // null.
  if (const QORIDrwDimDimension_var dimension = feature) {
    const QORIDimCst_var constraint = dimension->GetDimCst();
    AdjustDim(origin.described, dimension, type, constraint);
    TakeTolerance(dimension, constraint);
  }
  if (!QORIDimRepresentation_var(representation)) return nullptr;
  auto description =
      std::make_unique<QORGenDimDescription>(representation, index, type, view, origin.transformation.get(), nullptr);
  // Optional: without a position the line stays where the description puts it.
  if (position) description->MoveDimensionLine(QORMathPoint2D(position));
  return description.release();
}

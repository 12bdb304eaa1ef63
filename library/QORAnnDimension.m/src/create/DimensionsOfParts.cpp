// Dimensions that show what a part offers, brought in line with the part.
#include <algorithm>
#include <memory>

#include "host/drawing/constraints.h"
#include "host/knowledge/parameter.h"
#include "host/part/part.h"
#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionOrigin.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

// Fills the origin from the record: the described feature with a second one if there is any, the
// transformation for this view and the identifier. It returns false when the product lookup fails
// with anything but E_UNEXPECTED or when the described feature is hidden. ReadOrigin hands that
// false on, and BuildGenDimPoints then gives no description. Members that were set before a false
// stay set.
bool DimensionOrigin::Read(const QORIDftGenDimInfo_var& info, const QORIView_var& view) {
  QORIProduct_var product;
  const HRESULT result = info->GetDescribedProduct(product);
  if (FAILED(result) && result != E_UNEXPECTED) return false;
  QORISpecObject_var first, other;
  if (SUCCEEDED(info->GetFeatures(first, other))) {
    described = first;
    second = other;
  }
  const QORIMechanicalProperties_var properties = described;
  if (properties && properties->IsHidden()) return false;
  // The origin takes over the transformation that GetTransfo returns and deletes it with itself.
  transformation.reset(info->GetTransfo(view));
  if (QORUnicodeString name; SUCCEEDED(info->GetIdentifier(name))) identifier = name;
  return true;
}

std::unique_ptr<QORGenDimDescription> DimensionOrigin::Describe(QORBaseUnknown_var offered, QORDrwDimType type,
                                                                QORDrwDimStrength strength,
                                                                const QORIView_var& view) const {
  int index = 1;
  // The identifier goes along as a pointer, which is null where Read found no name.
  QORAnnServices::UpdateDimRepresentation(view, described, offered, index, type, strength,
                                          identifier ? &*identifier : nullptr, second, transformation.get());
  // What is offered has to be a dimension representation once it has been updated, or there is
  // nothing to describe.
  if (!QORIDimRepresentation_var(offered)) return nullptr;
  return std::make_unique<QORGenDimDescription>(offered, index, type, view, transformation.get(), nullptr);
}

namespace {

// Gives null both when the attribute is absent and when it holds no object, so callers test the
// result alone.
QORISpecObject_var GetKept(const QORISpecObject_var& dimension, const char* attribute) {
  const QORISpecAttribute_var kept = dimension->GetAttribute(attribute);
  return kept ? kept->GetSpecObject() : QORISpecObject_var();
}

// False: the part no longer shows it.
bool ReadOrigin(const QORISpecObject_var& dimension, const QORIView_var& view, DimensionOrigin& origin) {
  // The record wins where there is one; the separate attributes below are read in its absence.
  if (const QORIDftGenDimInfo_var info = GetKept(dimension, "GenDimInfo")) return origin.Read(info, view);
  // As older drawings keep it.
  origin.described = GetKept(dimension, "GenDimDescribedObject");
  const QORISpecObject_var stable = GetKept(dimension, "3DStable");
  if (origin.described && stable) {
    // Updated first, so that the place read next matches the current state of the feature.
    stable->Update(nullptr);
    QORMathTransformation place;
    const QORIDftGen3DTransfoStable_var source = stable;
    if (source && SUCCEEDED(source->GetTransfo(place)))
      origin.transformation = std::make_unique<QORMathTransformation>(place);
  }
  // This way of keeping things cannot refuse: a missing object or place just leaves its member
  // empty.
  return true;
}

// Copies the tolerance of the constraint's parameter to the dimension, turned into the unit and
// size that the dimension shows. Nothing changes without a set tolerance, a dimension value and a
// dual tolerance on the dimension.
void TakeTolerance(const QORIDrwDimDimension_var& dimension, const QORIDimCst_var& constraint) {
  const QORIParmTolerance_var tolerance = constraint ? constraint->GetParameter() : QORINzkParm_var();
  if (!tolerance || !tolerance->IsSet() || !dimension->GetValue() || !dimension->HasDualTolerance()) return;
  double first = 0, second = 0;
  tolerance->GetValues(first, second);
  const int kind = constraint->GetCstType();
  // Stays 1 if GetFactor writes nothing, which counts as a plain radius below.
  int factor = 1;
  constexpr int shown = 0x4000;
  constraint->GetFactor(shown, factor);
  const bool isCylinder =
      (kind == CstDistance || kind == CstLength) && constraint->GetTypeText() == QORCstVal_Type_CylinderRadius;
  // The part keeps that of the radius.
  const bool showsDiameter = !constraint->IsRadius() && ((kind == CstRadius && factor < 2) || isCylinder);
  const bool isAngle = kind == CstAngle || kind == CstConeAngle;  // in degrees; dimensions keep radians
  // A radius tolerance of 0.1 and -0.1 becomes 0.2 and -0.2 on a diameter; 0.5 degrees becomes
  // about 0.0087 radians.
  const double scale = isAngle ? QORDegreeToRadian : showsDiameter ? 2 : 1;
  // The larger value goes first, whatever order the part keeps them in: -0.1 and 0.3 are passed as
  // 0.3 and -0.1.
  dimension->SetNumericalTolerance(scale * std::max(first, second), scale * std::min(first, second), 1, 0);
}

}  // namespace

// Reads the origin, brings the dimension in line with its constraint, then has the origin describe
// the representation. Null means that there is no feature, that the part no longer shows it or
// that nothing could be described.
QORGenDimDescription* QORDrwDimServices::BuildGenDimPoints(QORDrwDimType type, const QORISpecObject_var& feature,
                                                           QORBaseUnknown_var representation, const QORIView_var& view,
                                                           const double* position) {
  DimensionOrigin origin;
  if (!feature || !ReadOrigin(feature, view, origin)) return nullptr;
  if (const QORIDrwDimDimension_var dimension = feature) {
    const QORIDimCst_var constraint = dimension->GetDimCst();
    AdjustDim(origin.described, dimension, type, constraint);
    TakeTolerance(dimension, constraint);
  }
  const QORIDrwDimDimensionMdl_var model = feature;
  // A feature without the model interface counts as GenStrong.
  const auto strength = model ? static_cast<QORDrwDimStrength>(model->GetCreationType()) : GenStrong;
  auto description = origin.Describe(representation, type, strength, view);
  if (!description) return nullptr;
  if (position) description->MoveDimensionLine(QORMathPoint2D(position));
  // The caller owns the description from here on and has to delete it.
  return description.release();
}

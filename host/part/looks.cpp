// What tells the features of parts and assemblies apart where nobody has named them.
#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "host/features/revisions.h"
#include "host/part/product.h"

namespace {

std::vector<double> Join(std::vector<double> numbers, const std::vector<double>& others) {
  numbers.insert(numbers.end(), others.begin(), others.end());
  return numbers;
}

// A profile as QORBodyBuilder reads it.
void TakeProfile(const std::vector<double>& profile, QORFeatureLook& look) {
  constexpr double arc = 2, fillet = 3, spline = 4, circle = 5;
  if (profile.size() == 4 && profile[0] == circle) {
    look.place = Join(look.place, {profile[1], profile[2]});
    look.sizes.push_back(profile[3]);
    return;
  }
  std::size_t points = 1;
  for (std::size_t i = 0; i < profile.size(); points = 1) {
    if (i > 0) {
      const double item = profile[i++];
      if (item == arc || item == fillet) points = 2;
      if (item == spline && i < profile.size()) points = static_cast<std::size_t>(profile[i++]);
    }
    for (; points > 0 && i + 1 < profile.size(); --points, i += 2)
      look.outline.insert(look.outline.end(), {profile[i], profile[i + 1]});
    if (points > 0) return;  // it is cut short
  }
}

}  // namespace

class QORSweptLook : public QORImplements<QORIFeatureLook> {
  QOR_CLASS(QORSweptLook, QORBaseUnknown, QORCodeExtension, "PrtPad", "PrtShaft")
 public:
  QORFeatureLook GetLook() override {
    const QORFields fields(this);
    QORFeatureLook look{
        .sort = fields.GetInt("Remove"), .place = fields.GetReals("Plane"), .sizes = {fields.GetReal("Size")}};
    TakeProfile(fields.GetReals("Profile"), look);
    return look;
  }
};
QOR_TIE(QORSweptLook, QORIFeatureLook)

class QORHoleLook : public QORImplements<QORIFeatureLook> {
  QOR_CLASS(QORHoleLook, QORBaseUnknown, QORCodeExtension, "PrtHole", "PrtThread")
 public:
  QORFeatureLook GetLook() override {
    const QORFields fields(this);
    return {.place = Join(fields.GetReals("Origin"), fields.GetReals("Direction")),
            .sizes = {fields.GetReal("Diameter"), fields.GetReal("Depth"), fields.GetReal("Counterbore")}};
  }
};
QOR_TIE(QORHoleLook, QORIFeatureLook)

class QORResultLook : public QORImplements<QORIFeatureLook> {
  QOR_CLASS(QORResultLook, QORBaseUnknown, QORCodeExtension, "PrtTechRes")
 public:
  QORFeatureLook GetLook() override {
    const QORFields fields(this);
    return {.sort = fields.GetInt("Kind"),
            .place = fields.GetReals("Axis"),
            .sizes = {fields.GetReal("Diameter"), fields.GetReal("Depth")}};
  }
};
QOR_TIE(QORResultLook, QORIFeatureLook)

class QORConstraintLook : public QORImplements<QORIFeatureLook> {
  QOR_CLASS(QORConstraintLook, QORBaseUnknown, QORCodeExtension, "PrtConstraint")
 public:
  QORFeatureLook GetLook() override { return {.sort = QORFields(this).GetInt("CstKind")}; }
};
QOR_TIE(QORConstraintLook, QORIFeatureLook)

class QORInstanceLook : public QORImplements<QORIFeatureLook> {
  QOR_CLASS(QORInstanceLook, QORBaseUnknown, QORCodeExtension, "PrdInstance")
 public:
  QORFeatureLook GetLook() override {
    QORFeatureLook look;
    look.place = QORFields(this).GetReals("Position");
    QORUnicodeString id, file;
    if (const QORIDocId_var shown = QORDfsTessalToolbox::GetRefDocIdFromPrdInstance(this)) {
      shown->GetIdentifier(id);
      shown->GetStorage(file);
    }
    look.content = id.ConvertToChar();
    look.file = file.ConvertToChar();
    if (const int number = QORFields(this).GetInt("StandsFor")) {
      look.home = QORFields(this).GetText("StandsIn");
      look.original = QORFeature::Of(this)->GetContainer()->GetPlace(number);
    }
    return look;
  }
};
QOR_TIE(QORInstanceLook, QORIFeatureLook)

/*
 * Tells how each number of a dimension is formatted and whether it is a length or an angle, and
 * finds the parameter that drives the dimension. The base adapter asks by kind, main or dual and
 * first or second, and both overrides use HasSecondValue to turn down a second number that the
 * dimension lacks. The parameter selector goes from the dimension to its constraint and lets that
 * one answer.
 */
#include "host/drawing/constraints.h"
#include "interfaces/lifecycle.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwNumericalPropertiesAdpater.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"

// How the up to four numbers of a dimension are written.
class QORDrwDimNumericalProperties : public QORDrwNumericalPropertiesAdpater {
  QOR_CLASS(QORDrwDimNumericalProperties, QORIDrwNumericalProperties, QORInterfaceExtension, "DrwDimension")

 protected:
  HRESULT GetDimFormat(NumPropType kind, QORIDrwDimFormat_var& format) override;
  HRESULT CheckDescriptionType(NumPropType kind, int type) override;

 private:
  static bool IsSecond(NumPropType kind) { return kind == MainSecond || kind == DualSecond; }
  bool HasSecondValue();
};
QOR_BOA(QORDrwDimNumericalProperties, QORIDrwNumericalProperties)

// The parameter of the constraint that a dimension drives its geometry with.
class QORDrwDimParmSelector : public QORImplements<QORIParmSelector> {
  QOR_CLASS(QORDrwDimParmSelector, QORIParmSelector, QORInterfaceExtension, "DrwDimension")

 public:
  QORINzkParm_var GetParameter() override;
};
QOR_BOA(QORDrwDimParmSelector, QORIParmSelector)

namespace {

// A dimension that is no chamfer gets ChfLength, the format with a single value.
int GetChamferFormat(const QORIDrwDimDimension_var& dimension) {
  const QORIDftDimChamfer_var chamfer = dimension;
  int format = ChfLength;
  if (chamfer) chamfer->GetChamferValFormat(&format);
  return format;
}

}  // namespace

bool QORDrwDimNumericalProperties::HasSecondValue() {
  const QORIDrwDimDimension_var dimension = GetImpl();
  return dimension->GetDimensionType() == DrwDimChamfer && GetChamferFormat(dimension) != ChfLength;
}

HRESULT QORDrwDimNumericalProperties::GetDimFormat(NumPropType kind, QORIDrwDimFormat_var& format) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  if (AnnMissing(value)) return E_UNEXPECTED;
  const bool isDual = kind == DualFirst || kind == DualSecond;
  // A dual kind needs the dual display switched on, a second kind a chamfer with two values.
  // DualSecond on a plain distance is therefore E_INVALIDARG, which tells a wrong request from a
  // broken dimension.
  if ((isDual && !value->GetDualValueDisplay()) || (IsSecond(kind) && !HasSecondValue())) return E_INVALIDARG;
  const QORIDrwDimValueComponent_var component =
      isDual ? value->GetDualValueComponent() : value->GetMainValueComponent();
  if (AnnMissing(component)) return E_UNEXPECTED;
  format = component->GetFormat(IsSecond(kind) ? 2 : 1);
  return AnnMissing(format) ? E_UNEXPECTED : S_OK;
}

HRESULT QORDrwDimNumericalProperties::CheckDescriptionType(NumPropType kind, int type) {
  enum Type { Length = 1, Angle = 2 };
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  if (IsSecond(kind) && !HasSecondValue()) return E_INVALIDARG;
  // For ChfLengthAngle the first value is a length and the second an angle; for ChfAngleLength it
  // is the reverse. So MainSecond with type 1 gives S_FALSE on the former and S_OK on the latter.
  // Whatever is not an angle counts as a length.
  const bool isAngle =
      IsSecond(kind) ? GetChamferFormat(dimension) == ChfLengthAngle : IsLengthOrAngleDim(dimension) == DimOfAngle;
  return type == (isAngle ? Angle : Length) ? S_OK : S_FALSE;
}

QORINzkParm_var QORDrwDimParmSelector::GetParameter() {
  const QORICst_var constraint = GetImpl();
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(constraint) || AnnMissing(dimension)) return nullptr;
  // A measured dimension follows its geometry and has no driving parameter. This is a regular
  // case, so it returns null without the checks for missing objects.
  if (constraint->GetMode() == QORCstVal_Mode_Measured) return nullptr;
  QORBaseUnknown_var driving;
  if (AnnFails(SUCCEEDED(dimension->GetConstraint(driving.Receive())))) return nullptr;
  const QORIParmSelector_var selector = driving;
  return AnnMissing(selector) ? QORINzkParm_var() : selector->GetParameter();
}

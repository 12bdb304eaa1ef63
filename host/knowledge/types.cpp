// Types of values, units, and how numbers are displayed.
#include <algorithm>
#include <cmath>

#include "host/knowledge/records.h"
#include "host/math/math2d.h"
#include "host/math/units.h"

// ------------------------------------------------------------------------------------------------------------- Units

namespace {

const QORUnitOfValues* FindUnit(const QORUnicodeString& name) {
  const std::string wanted = name.ConvertToChar();
  return QORFindUnitOfValues([&](const QORUnitOfValues& unit) { return unit.name == wanted; });
}

}  // namespace

// On features of the type "Unit", whose name says which one it is.
class QORUnit : public QORImplements<QORINzkUnit> {
  QOR_CLASS(QORUnit, QORBaseUnknown, QORCodeExtension, "Unit")
 public:
  double FromValue(double knowledgeValue) override {
    const QORUnitOfValues* unit = Find();
    return unit ? knowledgeValue / unit->size : knowledgeValue;
  }
  QORUnicodeString GetSymbol() override {
    const QORUnitOfValues* unit = Find();
    return unit ? unit->symbol : "";
  }

 private:
  const QORUnitOfValues* Find() const {
    const QORFeature* record = QORFeature::Of(this);
    return record ? FindUnit(record->GetName()) : nullptr;
  }
};
QOR_TIE(QORUnit, QORINzkUnit)

// ------------------------------------------------------------------------------------------------------------- Types

class QORMagnitudeType : public QORValueType, public QORImplements<QORINzkMagnitude> {
  QOR_CLASS(QORMagnitudeType, QORValueType, QORImplementation)
 public:
  QORMagnitudeType(QORValueKind kind, const char* name, const char* unit) : QORValueType(kind, name) {
    SetDisplayUnit(unit);
  }
  QORINzkUnit_var GetDisplayUnit() override { return unit_; }
  HRESULT SetDisplayUnit(const QORUnicodeString& name) override {
    const QORUnitOfValues* unit = FindUnit(name);
    const bool isAngle = kind == QORValueKind::Angle;
    if (!unit || unit->quantity != (isAngle ? QORUnitOfValues::Angle : QORUnitOfValues::Length)) return E_INVALIDARG;
    unit_ = QORFeature::Make("Unit", name, nullptr);
    return S_OK;
  }

 private:
  QORVar<QORFeature> unit_;
};

HRESULT QOREnumeratedType::SetPossibleValues(const QORListValQORUnicodeString& newValues) {
  values = newValues;
  return S_OK;
}

namespace {

// Made at first use and never destroyed.
template <class Type, class... Arguments>
QORIType_var MakeType(Arguments... arguments) {
  return QORVar<Type>::Adopt(new Type(arguments...));
}

}  // namespace

QORIType_var QORParmDictionary::BooleanType() {
  static const auto& type = *new QORIType_var(MakeType<QORValueType>(QORValueKind::Boolean, "Boolean"));
  return type;
}
QORIType_var QORParmDictionary::IntegerType() {
  static const auto& type = *new QORIType_var(MakeType<QORValueType>(QORValueKind::Integer, "Integer"));
  return type;
}
QORIType_var QORParmDictionary::RealType() {
  static const auto& type = *new QORIType_var(MakeType<QORValueType>(QORValueKind::Real, "Real"));
  return type;
}
QORIType_var QORParmDictionary::StringType() {
  static const auto& type = *new QORIType_var(MakeType<QORValueType>(QORValueKind::String, "String"));
  return type;
}
QORIType_var QORParmDictionary::LengthType() {
  static const auto& type = *new QORIType_var(MakeType<QORMagnitudeType>(QORValueKind::Length, "Length", "MM"));
  return type;
}
QORIType_var QORParmDictionary::AngleType() {
  static const auto& type = *new QORIType_var(MakeType<QORMagnitudeType>(QORValueKind::Angle, "Angle", "DEGREE"));
  return type;
}
QORIType_var QORParmDictionary::EnumType() { return MakeType<QOREnumeratedType>(); }

// ----------------------------------------------------------------------------------------------------------- Display

namespace {

struct Display {
  int readOnly = 3;
  int readWrite = 3;
  int lowExponent = 6;
  int highExponent = 6;
  int trailingZeros = 0;
} display;

QORUnicodeString NumberText(double value, int decimals) {
  constexpr double nothing = 1e-10;  // what computing leaves of it
  const double size = std::abs(value);
  const bool isSmall = size > nothing && size < std::pow(10, -display.lowExponent);
  const bool withExponent = isSmall || size >= std::pow(10, display.highExponent);
  const std::string format = "%." + std::to_string(std::clamp(decimals, 0, 15)) + (withExponent ? "e" : "f");
  // A half goes up, as in dimensions, also where a double holds it as a little less.
  constexpr double negligible = 1e-7;  // of the last digit
  if (!withExponent) value += std::copysign(negligible * std::pow(10, -decimals), value);
  std::string text = QORNumText(format.c_str(), value);
  const std::size_t end = std::min(text.find('e'), text.size());
  std::string exponent = text.substr(end);
  text.erase(end);
  if (!display.trailingZeros && text.find('.') != std::string::npos) {
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
  }
  if (text.find_first_of("123456789") == std::string::npos && text[0] == '-') text.erase(0, 1);  // no "-0"
  return text + exponent;
}

}  // namespace

int QORNzkNumbersDisplay::GetRODecimalsNbProperty(const QORINzkMagnitude_var&) { return display.readOnly; }
int QORNzkNumbersDisplay::GetRWDecimalsNbProperty(const QORINzkMagnitude_var&) { return display.readWrite; }
int QORNzkNumbersDisplay::GetLowExposantProperty() { return display.lowExponent; }
int QORNzkNumbersDisplay::GetHighExposantProperty() { return display.highExponent; }
int QORNzkNumbersDisplay::GetShowTrailingZerosProperty() { return display.trailingZeros; }
void QORNzkNumbersDisplay::Set(int readOnly, int readWrite, int lowExponent, int highExponent, int trailingZeros) {
  display = {readOnly, readWrite, lowExponent, highExponent, trailingZeros};
}

int QORNzkValueServices::RelativeCompare(double a, double b, double tolerance) {
  constexpr double NearZero = 1e-12;
  return std::abs(a - b) <= std::max(NearZero, tolerance * std::max(std::abs(a), std::abs(b)));
}

QORUnicodeString QORParameterText(const QORFeature& record, bool withUnit) {
  const QORParameterData* data = QORReadParameter(&record);
  if (!data) return "";
  switch (data->type->kind) {
    case QORValueKind::Boolean:
      return data->number != 0 ? "true" : "false";
    case QORValueKind::Integer:
      return QORUnicodeString::FromNum(static_cast<int>(data->number));
    case QORValueKind::Real:
      return QORNumText("%.10g", data->number);
    case QORValueKind::String:
      return data->text;
    case QORValueKind::Enumerated: {
      const QORListValQORUnicodeString& values = static_cast<QOREnumeratedType&>(*data->type).values;
      const int position = static_cast<int>(data->number);
      return position <= values.Size() ? values[position] : QORUnicodeString();  // the type may have lost values
    }
    case QORValueKind::Length:
    case QORValueKind::Angle:
      break;
  }
  const QORINzkUnit_var unit = static_cast<QORMagnitudeType&>(*data->type).GetDisplayUnit();
  const int decimals = QORIsDriven(record) ? display.readOnly : display.readWrite;
  const QORUnicodeString number = NumberText(unit->FromValue(data->number), decimals);
  return withUnit ? number + unit->GetSymbol() : number;
}

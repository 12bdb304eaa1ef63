/*
 * Keeps parameters as data on feature records and hands them out through the parameter interfaces.
 * A new value set there is checked against the formula that may drive the parameter and against
 * its type, and then goes through QORWriteParameter, which stores it, tells listeners and runs
 * formulas. A parameter that a feature owns may stay a mere number with a maker until it is asked
 * for, and QOROwnParameter handles both states. Lengths and angles are held in metres and radians;
 * only the calls for stored values convert them.
 */
#include "host/knowledge/parameter.h"

#include <cmath>
#include <limits>
#include <memory>
#include <string_view>
#include <vector>

#include "host/features/document.h"
#include "host/features/revisions.h"
#include "host/knowledge/records.h"
#include "host/math/finite.h"
#include "host/math/math2d.h"
#include "interfaces/lifecycle.h"

namespace {

// Type of parameters that are in no container. Not below "Feature", so they answer nothing that features do.
constexpr const char* VolatileType = "VolatileParameter";
const bool typesDeclared = QORMetaClass::DeclareLateType(VolatileType, "QORBaseUnknown");

constexpr double MetresToMillimetres = 1000;

// Factor from the held number to the stored one: a length of 0.025 m is stored as 25, an angle of
// pi/2 as 90. Other kinds are the same in both.
double StoredPerKnowledgeValue(QORValueKind kind) {
  return kind == QORValueKind::Length ? MetresToMillimetres : kind == QORValueKind::Angle ? QORRadianToDegree : 1;
}

QORVar<QORValueType> ValueType(const QORIType_var& type) { return QORCast<QORValueType>(type); }

bool CanHold(const QORValueType& type, double number) {
  // NaN is equal to nothing, not even its own truncation, so it isn't whole. Infinity is, and
  // fails at the range checks below.
  const bool isWhole = std::trunc(number) == number;
  switch (type.kind) {
    case QORValueKind::Boolean:
      return number == 0 || number == 1;
    case QORValueKind::Integer:
      return isWhole && number >= std::numeric_limits<int>::min() && number <= std::numeric_limits<int>::max();
    case QORValueKind::Enumerated:
      // Positions count from 1: with three values, 1 to 3 pass, while 0 and 4 fail.
      return isWhole && number >= 1 && number <= static_cast<const QOREnumeratedType&>(type).values.Size();
    case QORValueKind::String:
      // A text is never set through a number. CreateString and the Valuate for texts therefore
      // don't come through this check.
      return false;
    default:
      return AreFinite(number);
  }
}

}  // namespace

// ------------------------------------------------------------------------------------------------------------ Records

const QORParameterData* QORReadParameter(const QORFeature* record) {
  // Null for whatever is no parameter, so other code here also uses this to tell parameters from
  // the remaining parts of a feature.
  if (!record || record->IsNull()) return nullptr;
  if (const auto* data = record->GetData<QORParameterData>()) return data;
  // One that came with the startup of its owner and was never written.
  const auto startValue = [](const QORIType_var& type) {
    auto* data = new QORParameterData;
    data->type = ValueType(type);
    return data;
  };
  // Shared by all lengths that have no data yet, and never deleted. Whoever wants to change what
  // this function returns has to copy it and write the copy to the record, as WriteNumber does.
  static const QORParameterData& length = *startValue(QORParmDictionary::LengthType());
  static const QORParameterData& angle = *startValue(QORParmDictionary::AngleType());
  return record->IsAKindOf("Length") ? &length : record->IsAKindOf("Angle") ? &angle : nullptr;
}

void QORWriteParameter(QORFeature& record, const QORParameterData& data) {
  // Listeners and formulas run before this returns and may drop the last other reference to the
  // record, so it is held here.
  const QORVar<QORFeature> held = &record;
  record.ChangeData<QORParameterData>() = data;
  record.Changed();
  if (!record.GetContainer()) QORFeature::MarkDependents(&record);  // held like an object that is no feature
  // Comes after the new data is in the record, so listeners read the new value. Formulas run last:
  // listeners hear of this change before any formula writes what follows from it.
  QORParmNotification notification(&record);
  QORPublish(held, QORParmNotification::ClassName(), notification);
  QORRunFormulas(record);
}

// Joins the names from the outermost owner down, such as "View\Dim\Length". With View as the
// context it gives "Dim\Length". A context that is no owner of the record is never met, and the
// path is then the whole one.
QORUnicodeString QORFeaturePath(const QORFeature& record, const QORFeature* context) {
  QORUnicodeString path = record.GetName();
  for (const QORFeature* owner = record.GetFather(); owner && owner != context; owner = owner->GetFather())
    path = owner->GetName() + "\\" + path;
  return path;
}

namespace {

bool HasPath(const QORFeature& record, std::u16string_view path) {
  // Compares from the end, owner by owner, as a name may contain the separator and the path can't
  // simply be split. For "A\B\Length" it takes off "Length", "\", "B", "\" and "A", and nothing
  // may be left. "B\Length" fails for the same record: B has an owner too, but no separator
  // remains in front of it.
  for (const QORFeature* each = &record; each; each = each->GetFather()) {
    const QORUnicodeString name = each->GetName();
    if (!path.ends_with(name.View())) return false;
    path.remove_suffix(name.View().size());
    if (!each->GetFather()) break;
    if (!path.ends_with(u'\\')) return false;
    path.remove_suffix(1);
  }
  return path.empty();
}

using Records = QORParameterNames;

// Of an owner that has no name of its own, but one with its number: a drawing has thousands of parameters called
// "Length", each in a dimension. What it has may be there only when it is asked for.
QORFeature* FindInOwner(const QORFeatureContainer& container, const QORUnicodeString& path,
                        const Records::Filter& isWanted) {
  // The nearest one first: a view has thousands of parts.
  const std::u16string_view whole = path.View();
  // Each separator, from the right, is tried as the end of the owner's path. For "Dim.12\Length"
  // it is at 6, so the owner is "Dim.12", the name "Length" and the number 12. Further left the
  // name gets longer and may have separators in it.
  for (std::size_t end = whole.rfind(u'\\'); end != whole.npos && end > 0; end = whole.rfind(u'\\', end - 1)) {
    const int length = static_cast<int>(end);
    const QORUnicodeString ownerPath = path.GetSubString(0, length), name = path.GetSubString(length + 1);
    int number = 0;
    ownerPath.GetSubString(ownerPath.SearchSubString(".", 0, 1) + 1).ConvertToNum(number);
    const QORBaseUnknown_var member = container.Find(number);
    QORFeature* const owner = QORFeature::Of(member);
    // The number only leads to a candidate. Another member may have it by chance, so the whole
    // path of the owner is compared before its parts are made and searched.
    if (!owner || !HasPath(*owner, ownerPath.View())) continue;
    owner->MakeParts();
    for (const QORVar<QORFeature>& part : owner->GetParts())
      if (part->GetName() == name && QORReadParameter(part) && isWanted(*part)) return part;
  }
  return nullptr;
}

QORFeature* FindByPath(const Records& records, const QORUnicodeString& path, const Records::Filter& isWanted) {
  // What its owners are called stands in front, and any name may have the separator in it.
  int start = 0;
  // Tries each tail of the path as the parameter's own name: for "A\B\C" first all of it, then
  // "B\C", then "C". When no separator is left the search gives -1, start becomes 0 and the loop
  // ends.
  do {
    // Many records can share a name, so a hit counts only if its owners fit the path as well.
    if (QORFeature* found = records.Find(path.GetSubString(start), [&](QORFeature& record) {
          return HasPath(record, path.View()) && isWanted(record);
        }))
      return found;
    start = path.SearchSubString("\\", start) + 1;
  } while (start > 0);
  return nullptr;
}

}  // namespace

bool QORNamedParameter::IsCalled(const QORISpecObject_var& parameter, const QORUnicodeString& name, Name which) {
  const QORFeature* const record = QORFeature::Of(parameter);
  // An object that is no parameter, or is gone, is called nothing, whichever way is asked for.
  if (!QORReadParameter(record)) return false;
  if (which == Whole) return HasPath(*record, name.View());
  const QORUnicodeString own = record->GetName();
  return which == Own ? own == name : own.SearchSubString(name) >= 0;
}

bool QORNamedParameter::HasGivenName(const QORISpecObject_var& parameter) {
  // Climbs while there is a given name. The answer is true only if the loop gets past the
  // outermost owner, so one owner without such a name is enough for false. An object that is no
  // feature gives true, as there is nothing to climb.
  const QORFeature* each = QORFeature::Of(parameter);
  while (each && !QORRevisions::GetGivenName(*each).empty()) each = each->GetFather();
  return !each;
}

QORINzkParm_var QORNamedParameter::Find(const QORIContainer_var& container, const QORUnicodeString& name, Name which,
                                        const Filter& isWanted) {
  QORFeatureContainer* const holder = QORFeatureContainer::OpenOf(container);
  if (!holder) return nullptr;
  const Records& records = holder->GetParameterNames();
  const auto isWantedRecord = [&](QORFeature& record) { return isWanted(&record); };
  if (which == Own) return records.Find(name, isWantedRecord);
  if (which == PartOfOwn) return records.FindByPart(name, isWantedRecord);
  // For a whole path the cheap ways come first: the owner by its number, then the index of names.
  // Making the parts of the entire container is the last resort, and is left out for a name
  // without a separator, which has no owner in front.
  if (QORFeature* found = FindInOwner(*holder, name, isWantedRecord)) return found;
  if (QORFeature* found = FindByPath(records, name, isWantedRecord)) return found;
  if (name.SearchSubString("\\") < 0) return nullptr;
  // What an owner with a name has may be there only when it is asked for, too.
  holder->MakeParts();
  return FindByPath(records, name, isWantedRecord);
}

// --------------------------------------------------------------------------------------------------------- Parameters

namespace {

// Null: a formula drives it, or it is gone.
const QORParameterData* Writable(const QORFeature& record) {
  return QORIsDriven(record) ? nullptr : QORReadParameter(&record);
}

HRESULT WriteNumber(QORFeature& record, double value) {
  const QORParameterData* data = Writable(record);
  // A driven parameter gives null data here and is refused, like a number that its type can't
  // hold.
  if (!data || !CanHold(*data->type, value)) return E_FAIL;
  // The same value again counts as success but isn't written, so no listener is told and no
  // formula runs. This also lets a chain of changes come to rest once the values stay the same.
  if (data->number == value) return S_OK;
  // A copy, since the data may be the start value that all lengths or angles share.
  QORParameterData changed = *data;
  changed.number = value;
  QORWriteParameter(record, changed);
  return S_OK;
}

}  // namespace

class QORParameter : public QORImplements<QORINzkParm, QORIValue, QORIParmAsStored, QORIParmTolerance, QORIParmEvents,
                                          QORIParmSelector> {
  QOR_CLASS(QORParameter, QORBaseUnknown, QORCodeExtension, "Parameter", "VolatileParameter")
 public:
  QORUnicodeString GetName() override { return QORFeaturePath(*record_); }
  QORUnicodeString GetRelativeName(const QORBaseUnknown_var& context) override {
    return QORFeaturePath(*record_, QORFeature::Of(context));
  }
  // The parameter is its own value, so whoever keeps the result reads later changes too, not a
  // snapshot.
  QORIValue_var GetValue() override { return this; }
  QORIType_var GetType() override {
    const QORParameterData* data = QORReadParameter(record_);
    return data ? QORIType_var(data->type) : QORIType_var();
  }

  // Parameters that tell a measured value are refused here, and so in SetStoredValue, which ends
  // here. The feature that owns them writes through QOROwnParameter, which calls WriteNumber
  // directly.
  HRESULT Valuate(double value) override { return QOROnlyTells(*record_) ? E_FAIL : WriteNumber(*record_, value); }
  HRESULT Valuate(int value) override { return Valuate(static_cast<double>(value)); }
  HRESULT Valuate(QORNzk::Boolean value) override { return Valuate(static_cast<double>(value)); }
  HRESULT Valuate(const QORUnicodeString& value) override {
    // For an enumerated type the text is turned into its position, and the range check refuses a
    // position outside the list. Texts aren't parsed as numbers: "25" for a length is E_FAIL.
    const QORParameterData* data = Writable(*record_);
    if (!data) return E_FAIL;
    if (data->type->kind == QORValueKind::Enumerated)
      return Valuate(static_cast<QOREnumeratedType&>(*data->type).values.Locate(value));
    if (data->type->kind != QORValueKind::String) return E_FAIL;
    if (data->text == value) return S_OK;
    QORParameterData changed = *data;
    changed.text = value;
    QORWriteParameter(*record_, changed);
    return S_OK;
  }

  QORUnicodeString GetText(bool withUnit) override { return QORParameterText(*record_, withUnit); }
  int IsReadOnly() override { return QORIsDriven(*record_); }

  double AsReal() override {
    const QORParameterData* data = QORReadParameter(record_);
    if (!data) return 0;
    double number = data->number;
    if (data->type->kind == QORValueKind::String) data->text.ConvertToNum(number);
    return number;
  }
  int AsInteger() override {
    const double number = AsReal();
    // Casting a double that int can't hold is undefined, so 3e9 gives 0, and NaN does too because
    // the comparison is false. Others are cut toward zero: 2.9 gives 2.
    const bool fits = std::abs(number) <= std::numeric_limits<int>::max();
    return fits ? static_cast<int>(number) : 0;
  }
  QORNzk::Boolean AsBoolean() override { return AsReal() != 0 ? QORNzk::True : QORNzk::False; }
  QORUnicodeString AsString() override { return GetText(true); }

  double GetStoredValue() override {
    const QORParameterData* data = QORReadParameter(record_);
    return data ? data->number * StoredPerKnowledgeValue(data->type->kind) : 0;
  }
  HRESULT SetStoredValue(double value) override {
    const QORParameterData* data = QORReadParameter(record_);
    // Dividing undoes the factor of GetStoredValue: 25 for a length becomes 0.025 m, and is then
    // checked and written like any other value.
    return data ? Valuate(value / StoredPerKnowledgeValue(data->type->kind)) : E_FAIL;
  }

  int IsSet() override {
    const QORParameterData* data = QORReadParameter(record_);
    return data && data->hasTolerance;
  }
  HRESULT GetValues(double& first, double& second) override {
    // Without a tolerance, or without data, both results keep what the caller had in them.
    if (!IsSet()) return E_FAIL;
    const QORParameterData* data = QORReadParameter(record_);
    first = data->tolerance[0];
    second = data->tolerance[1];
    return S_OK;
  }
  HRESULT SetValues(double first, double second) override {
    const QORParameterData* data = QORReadParameter(record_);
    if (!data) return E_FAIL;
    QORParameterData changed = *data;
    changed.hasTolerance = true;
    changed.tolerance[0] = first;
    changed.tolerance[1] = second;
    // Written straight to the record, not through QORWriteParameter: the value stays the same, so
    // no value change is published and no formula runs.
    record_->ChangeData<QORParameterData>() = changed;
    record_->Changed();
    return S_OK;
  }

  const char* GetChangeEvent() override { return QORParmNotification::ClassName(); }

  QORINzkParm_var GetParameter() override { return this; }

 private:
  // An object that extends no other one gets the record Nobody, so the methods can use the pointer
  // without a check. Reading that record gives null data, and the methods answer with their
  // failure values.
  QORFeature* const record_ = GetImpl() == this ? &QORFeature::Nobody() : QORFeature::Of(this);
};
QOR_TIE(QORParameter, QORINzkParm, QORIValue, QORIParmAsStored, QORIParmTolerance, QORIParmEvents, QORIParmSelector)

// ------------------------------------------------------------------------------------------------------------ Factory

namespace {

QORVar<QORFeature> MakeParameter(QORFeatureContainer* container, const QORUnicodeString& name,
                                 const QORVar<QORValueType>& type, double number, const QORUnicodeString& text) {
  if (container && container->IsNull()) return nullptr;  // its document is closed
  // Lengths and angles get types of their own, by which QORReadParameter knows them even without
  // data. The other kinds share "Parameter" and are told apart by the type in their data.
  const char* lateType = !container                           ? VolatileType
                         : type->kind == QORValueKind::Length ? "Length"
                         : type->kind == QORValueKind::Angle  ? "Angle"
                                                              : "Parameter";
  const QORVar<QORFeature> record = QORFeature::Make(lateType, name, container);
  // The number isn't checked here. Create does that for the factory, and QOROwnParameter::Add for
  // parameters that a maker makes later.
  auto& data = record->ChangeData<QORParameterData>();
  data.type = type;
  data.number = number;
  data.text = text;
  return record;
}

}  // namespace

// On containers; an object of its own makes volatile parameters.
class QORParameterFactory : public QORImplements<QORINzkParmFactory> {
  QOR_CLASS(QORParameterFactory, QORBaseUnknown, QORCodeExtension, "QORFeatureContainer")
 public:
  QORINzkParm_var CreateBoolean(const QORUnicodeString& name, QORNzk::Boolean value) override {
    return Create(name, QORParmDictionary::BooleanType(), value);
  }
  QORINzkParm_var CreateInteger(const QORUnicodeString& name, int value) override {
    return Create(name, QORParmDictionary::IntegerType(), value);
  }
  QORINzkParm_var CreateReal(const QORUnicodeString& name, double value) override {
    return Create(name, QORParmDictionary::RealType(), value);
  }
  QORINzkParm_var CreateString(const QORUnicodeString& name, const QORUnicodeString& value) override {
    return Make(name, ValueType(QORParmDictionary::StringType()), 0, value);
  }
  QORINzkParm_var CreateLength(const QORUnicodeString& name, double metres) override {
    return Create(name, QORParmDictionary::LengthType(), metres);
  }
  QORINzkParm_var CreateAngle(const QORUnicodeString& name, double radians) override {
    return Create(name, QORParmDictionary::AngleType(), radians);
  }
  QORINzkParm_var CreateEnum(const QORIType_var& type, const QORUnicodeString& name, int position) override {
    return QORCast<QOREnumeratedType>(type) ? Create(name, type, position) : nullptr;
  }
  QORINzkRelation_var CreateFormula(const QORUnicodeString& name, const QORINzkParm_var& output,
                                    const QORListValQORBaseUnknown_var& inputs, const QORUnicodeString& body) override {
    return QORMakeFormula(Container(), name, output, inputs, body);
  }

 private:
  QORFeatureContainer* Container() const { return QORFeatureContainer::Of(this); }

  QORINzkParm_var Create(const QORUnicodeString& name, const QORIType_var& type, double value) {
    const QORVar<QORValueType> valueType = ValueType(type);
    // Gives null instead of a parameter if the type is no value type or can't hold the number,
    // such as an infinite length or an enumerated position of 0.
    return valueType && CanHold(*valueType, value) ? Make(name, valueType, value, "") : nullptr;
  }
  QORINzkParm_var Make(const QORUnicodeString& name, const QORVar<QORValueType>& type, double number,
                       const QORUnicodeString& text) {
    return MakeParameter(Container(), name, type, number, text);
  }
};
QOR_TIE(QORParameterFactory, QORINzkParmFactory)

QORINzkParmFactory_var QORParmDictionary::GetVolatileFactory() {
  static const auto& factory = *new QORINzkParmFactory_var(QORVar<QORParameterFactory>::Adopt(new QORParameterFactory));
  return factory;
}

// --------------------------------------------------------------------------------------------------------- Own ones

namespace {

class ParameterMaker : public QORPartMaker {
 public:
  ParameterMaker(QOROwnParameter::Type type, const char* name) : type_(type), name_(name) {}

  static const ParameterMaker& Get(QOROwnParameter::Type type, std::string_view name) {
    // One maker for each pair of type and name, made when first asked for and never deleted.
    // Feature values refer to their maker, so its address has to stay: the vector holds pointers,
    // and may move these as it grows without moving the makers.
    static auto& makers = *new std::vector<std::unique_ptr<ParameterMaker>>;
    for (const auto& maker : makers)
      if (maker->type_ == type && maker->name_ == name) return *maker;
    return *makers.emplace_back(std::make_unique<ParameterMaker>(type, std::string(name).c_str()));
  }

  const QORVar<QORValueType>& GetType() const {
    using Types = QORParmDictionary;
    if (!valueType_)  // not yet while the library loads
      valueType_ = ValueType(type_ == QOROwnParameter::Boolean  ? Types::BooleanType()
                             : type_ == QOROwnParameter::Length ? Types::LengthType()
                                                                : Types::AngleType());
    return valueType_;
  }
  QORBaseUnknown_var Make(QORFeatureContainer* container, double value) const override {
    return MakeParameter(container, name_, GetType(), value, "");
  }
  bool Answers(const char* interfaceName) const override { return std::string_view(interfaceName) == "QORINzkParm"; }
  void SetValue(QORFeature& part, double value) const override {
    // Puts the number into a part that exists already. Unlike QORWriteParameter it publishes
    // nothing, runs no formulas and doesn't check the range.
    if (const QORParameterData* data = QORReadParameter(&part); data && data->number != value) {
      QORParameterData changed = *data;
      changed.number = value;
      part.ChangeData<QORParameterData>() = changed;
    }
  }

 private:
  const QOROwnParameter::Type type_;
  const std::string name_;
  mutable QORVar<QORValueType> valueType_;
};

// Runs while the library loads, so that features whose startup has a "Length" or "Angle" find a
// maker. These parameters have no name.
[[maybe_unused]] const bool startsDeclared = [] {
  QORPartMaker::OfStart("Length") = &ParameterMaker::Get(QOROwnParameter::Length, "");
  QORPartMaker::OfStart("Angle") = &ParameterMaker::Get(QOROwnParameter::Angle, "");
  return true;
}();

const QORFeatureValue* FindUnmade(const QORBaseUnknown* feature, const QORISpecAttrKey_var& key, int position) {
  const QORFeature* record = QORFeature::Of(feature);
  return record ? record->FindUnmade(QORAttributeKey::Of(key), position) : nullptr;
}

const QORValueType& TypeOf(const QORFeatureValue& part) {
  // The cast isn't checked: the attribute may hold only parts whose maker is a ParameterMaker.
  return *static_cast<const ParameterMaker*>(part.GetMaker())->GetType();
}

}  // namespace

HRESULT QOROwnParameter::Add(const QORBaseUnknown_var& feature, const QORISpecAttrKey_var& key, Type type,
                             const char* name, double value) {
  QORFeature* record = QORFeature::Of(feature);
  const ParameterMaker& maker = ParameterMaker::Get(type, name);
  if (!record || !CanHold(*maker.GetType(), value)) return E_INVALIDARG;
  // Stores the maker and the number only. The record of the parameter is made from them later, so
  // the value must be checked now.
  return record->ChangeValue(QORAttributeKey::Of(key), 0, QORFeatureValue(maker, value));
}

QOROwnParameter::QOROwnParameter(const QORBaseUnknown_var& feature, const QORISpecAttrKey_var& key, int position)
    : feature_(feature), key_(key), position_(position) {
  // Looks for the unmade part first, because asking for the parameter would make it. Then only the
  // type is noted and made_ stays null, which sends the other methods to the number in the
  // feature.
  if (const QORFeatureValue* unmade = FindUnmade(feature, key, position)) {
    type_ = static_cast<const ParameterMaker*>(unmade->GetMaker())->GetType();
  } else if (const QORISpecAttrAccess_var access = feature) {
    made_ = QORNzk_GetParm(access, key, position);
    if (made_) type_ = made_->GetType();
  }
}

QORINzkParm_var QOROwnParameter::Ask() const {
  return made_ ? made_ : QORNzk_GetParm(QORISpecAttrAccess_var(feature_), key_, position_);
}

double QOROwnParameter::AsReal() const {
  if (made_) return made_->GetValue()->AsReal();
  const QORFeatureValue* unmade = FindUnmade(feature_, key_, position_);
  return unmade ? unmade->GetNumber() : 0;
}

HRESULT QOROwnParameter::Valuate(double value) const {
  // A made parameter is written with all that follows: it is refused if driven, listeners are told
  // and formulas run. An unmade one has no record for this, so only the number in its feature
  // changes, after the same check of the range.
  if (made_) return WriteNumber(*QORFeature::Of(made_), value);
  const QORFeatureValue* unmade = FindUnmade(feature_, key_, position_);
  if (!unmade || !CanHold(TypeOf(*unmade), value)) return E_FAIL;
  return QORFeature::Of(feature_)->ChangeUnmade(QORAttributeKey::Of(key_), position_, value);
}

double QOROwnParameter::GetStoredValue() const {
  if (const QORIParmAsStored_var made = made_) return made->GetStoredValue();
  const QORFeatureValue* unmade = FindUnmade(feature_, key_, position_);
  return unmade ? unmade->GetNumber() * StoredPerKnowledgeValue(TypeOf(*unmade).kind) : 0;
}

HRESULT QOROwnParameter::SetStoredValue(double value) const {
  // There is no type if the attribute held neither an unmade part nor a parameter at construction,
  // and then nothing can be converted.
  return type_ ? Valuate(value / StoredPerKnowledgeValue(ValueType(type_)->kind)) : E_FAIL;
}

// ----------------------------------------------------------------------------------------------------------- Services

HRESULT QORNzk_GetSpecObject(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key,
                             QORBaseUnknown_var& object, int position) {
  // Cleared first, so that after a failure the caller doesn't go on with an object from an earlier
  // call.
  object = nullptr;
  const QORFeature* holder = QORFeature::Of(access);
  if (!holder || !key) return E_INVALIDARG;
  const QORFeatureAttribute* attribute = holder->Find(key->GetName());
  if (attribute) object = QORFeature::Target(attribute->At(position));
  return object ? S_OK : E_FAIL;
}

QORINzkParm_var QORNzk_GetParm(const QORISpecAttrAccess_var& access, const QORISpecAttrKey_var& key, int position) {
  QORBaseUnknown_var object;
  // The result code can be dropped: the object is null after a failure, and one that is no
  // parameter becomes null when it is returned.
  QORNzk_GetSpecObject(access, key, object, position);
  return object;
}

HRESULT QORNzk_SetSpecObject(const QORISpecObject_var& feature, const QORUnicodeString& attribute,
                             const QORINzkParm_var& parameter, int) {
  QORFeature* holder = QORFeature::Of(feature);
  const QORFeatureAttribute* found = holder ? holder->Find(attribute) : nullptr;
  // Only changes an attribute that the feature has already; an unknown name is E_FAIL and adds
  // none.
  return found ? holder->ChangeValue(*found->key, 0, QORFeature::LinkTo(parameter)) : E_FAIL;
}

// Volatile parameters have a type that isn't below "Feature" and so don't answer as a spec object.
// That is how they are told from those in a container.
int QORNzk_IsNewLitt(const QORINzkParm_var& parameter) { return parameter && !QORISpecObject_var(parameter); }

QORIContainer_var QORNzk_GetFeatContainer(const QORINzkParm_var& parameter) {
  const QORFeature* record = QORFeature::Of(parameter);
  if (!record) return nullptr;
  if (record->GetContainer()) return record->GetContainer();
  // A volatile parameter is in no container itself, so the first object that points to it lends
  // its own. If nothing points to it, the result is null.
  const auto pointing = QORFeature::Pointing(record);
  return pointing.empty() ? nullptr : QORIContainer_var(pointing.front().holder->GetContainer());
}

/*
 * Finds a value of a drafting standard by name and gives typed access to it, whether the older
 * parameter interface or the value tree holds it. Resolve decides whether the name means a legacy
 * parameter, a description field or a tree node, and records kind, type and counts. The getters
 * and setters branch on that record, so Resolve has to succeed before they are of use. Legacy
 * parameters are read as raw bytes and converted, while nodes are read and written through
 * values_. The cache at the end keeps one resolved parameter for each path and starts afresh when
 * the place stamp changes.
 */
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDftStdParameter.h"

#include <cstring>
#include <memory>

#include "host/standard/services.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardKeywords.h"

namespace {

constexpr const char* Separator = QORDftStdPersistence::QORDftStdNodeSeparator;

// What standards call the values that their tree holds.
int TypeOfKind(int kind) {
  switch (kind) {
    case QORStandardNode:
      return StandardNodeOnly;
    case QORStandardColor:
      return StandardColor;
    case QORStandardInteger:
      return StandardInteger;
    case QORStandardReal:
      return StandardReal;
    case QORStandardText:
      return StandardText;
    case QORStandardItem:
      return StandardItem;
    case QORStandardRecordList:
      return StandardRecords;
    default:
      return StandardNoType;
  }
}

// The row index doubles as the keyword number that GetGroupOfKeyword expects, so the rows cannot
// be filtered or reordered before this loop. Rows without a field type and rows of the
// StandardParameter group are passed over even when their alias matches.
const StandardKeyword* FindDescriptionField(const QORUnicodeString& name) {
  const std::span<const StandardKeyword> rows = GetStandardKeywords();
  const std::string_view wanted = name.ConvertToChar();
  for (std::size_t i = 0; i < rows.size(); ++i)
    if (rows[i].fieldType && wanted == rows[i].alias && GetGroupOfKeyword(static_cast<int>(i)) != StandardParameter)
      return &rows[i];
  return nullptr;
}

// The bytes come from a char buffer, so they are copied rather than read through a cast pointer,
// which would break the alignment and aliasing rules.
void FromLegacy(const char* element, int, int& value) { std::memcpy(&value, element, sizeof value); }
void FromLegacy(const char* element, int, double& value) { std::memcpy(&value, element, sizeof value); }
// A text that fills its element has no terminating zero, so the length is capped: 8 characters in
// an element of size 8 give all 8 and read no further.
void FromLegacy(const char* element, int size, QORUnicodeString& value) {
  value = std::string(element, strnlen(element, size));
}
void FromLegacy(const char* element, int size, QORUnicodeString*& value) { FromLegacy(element, size, *value); }

// GetElements fills arrays of numbers and arrays of pointers to texts with the same code. For a
// text pointer the plain overload below wins over this template and yields the text itself, which
// the caller must have allocated.
template <class Value>
Value& Target(Value& value) {
  return value;
}
QORUnicodeString& Target(QORUnicodeString* value) { return *value; }

void Clear(int& value) { value = 0; }
void Clear(double& value) { value = 0.0; }
void Clear(QORUnicodeString& value) { value = {}; }
void Clear(QORUnicodeString*& value) { *value = {}; }

}  // namespace

QORDftStdParameter::QORDftStdParameter(const QORIAnnotationStandard_var& legacy, const QORIStandardValue_var& values,
                                       const QORUnicodeString& standardName, const QORUnicodeString& name,
                                       const QORUnicodeString& styleFamily, const QORUnicodeString& style)
    : legacy_(legacy), values_(values), standardName_(standardName), name_(name), family_(styleFamily), style_(style) {}

// Without a standard both interfaces stay empty, and IsValid then answers 0 instead of the
// constructor failing.
QORDftStdParameter::QORDftStdParameter(const QORIDftStandard_var& standard, const QORUnicodeString& name,
                                       const QORUnicodeString& styleFamily, const QORUnicodeString& style)
    : name_(name), family_(styleFamily), style_(style) {
  if (!standard) return;
  QORIAnnotationStandard* legacy = nullptr;
  // The call hands over a reference that is already counted, so it is adopted and not counted
  // again.
  if (SUCCEEDED(standard->GetYqAnnotationStandard(&legacy))) legacy_ = QORIAnnotationStandard_var::Adopt(legacy);
  QORIStandardValue* values = nullptr;
  if (SUCCEEDED(standard->GetStandardValueAccess(&values))) values_ = QORIStandardValue_var::Adopt(values);
  char16_t* standardName = nullptr;
  standard->GetStandardName(&standardName);
  // Takes ownership before the copy is made, so that the array is freed even if the assignment
  // throws.
  const std::unique_ptr<char16_t[]> owner(standardName);
  if (standardName) standardName_ = standardName;
}

// The name replaces the present one and is not appended to it; family and style are kept. The
// result is a new parameter that still has to be resolved.
QORDftStdParameter QORDftStdParameter::GetBelow(const QORUnicodeString& name) const {
  return QORDftStdParameter(legacy_, values_, standardName_, name, family_, style_);
}

// ---- Finding it

int QORDftStdParameter::IsValid() const {
  // A family without a style is not enough on its own: either a name or the complete pair is
  // needed, besides both interfaces.
  return legacy_ && values_ && (!name_.IsNull() || (!family_.IsNull() && !style_.IsNull()));
}

QORUnicodeString QORDftStdParameter::GetRoot() const {
  return QORUnicodeString(QORDftStdPersistence::QORDftStdType) + ":" + standardName_;
}

// Yields the root, then the styles node with family and style if there is a family, then the name.
// With neither name nor family the path is empty, which ListRelativeValueNames takes to mean the
// whole standard.
QORUnicodeString QORDftStdParameter::BuildNodePath() const {
  if (name_.IsNull() && family_.IsNull()) return "";
  // Separators inside the root are replaced before anything is appended, since otherwise a
  // standard name that contains one would read as several nodes. The loop goes on for as long as a
  // replacement reports 0.
  QORUnicodeString path = GetRoot();
  while (path.ReplaceSubString(Separator, "|") == 0) continue;
  if (!family_.IsNull()) path = path + Separator + QORDftStdPersistence::QORDftStdNodeStyles + Separator + family_;
  if (!family_.IsNull() && !style_.IsNull()) path = path + Separator + style_;
  return name_.IsNull() ? path : path + Separator + name_;
}

// Forgets what Resolve found but keeps names and interfaces, so the next Resolve searches again.
void QORDftStdParameter::Reset() {
  kind_ = Unresolved;
  type_ = count_ = maxIndex_ = 0;
  key_ = nullptr;
  path_ = "";
}

// Tries the legacy table, then the description fields, then the tree, and the first match wins. A
// failure leaves the kind Unresolved, so a later call searches again, whereas after a success
// further calls return at once.
int QORDftStdParameter::Resolve() {
  if (kind_ != Unresolved) return 1;
  if (!IsValid()) return 0;
  // Only names outside any style can be legacy parameters or description fields. Within a style
  // the search goes straight to the tree, even if the same name is in a table.
  if (style_.IsNull() && family_.IsNull()) {
    if (const QORDrwYqStdParam* parameter = FindYqStdParam(name_.ConvertToChar())) {
      kind_ = LegacyParameter;
      key_ = parameter;
      type_ = GetStandardValueType(*parameter);
      // A row that picks out one element of a larger parameter counts as a single value: element 3
      // of a parameter with 5 gives 1, not 5.
      count_ = maxIndex_ = parameter->element >= 1 ? 1 : parameter->count;
      return 1;
    }
    if (const StandardKeyword* field = FindDescriptionField(name_)) {
      kind_ = DescriptionField;
      type_ = field->fieldType;
      count_ = maxIndex_ = 1;
      return 1;
    }
  }
  const QORStandardPath path = BuildNodePath();
  int kind = 0, count = 0;
  // Both queries must succeed before any member is set, so that a failure leaves no half-resolved
  // state.
  if (FAILED(values_->GetValueKind(path, kind)) || FAILED(values_->GetValueCount(path, count))) return 0;
  kind_ = Node;
  path_ = path;
  type_ = TypeOfKind(kind);
  count_ = maxIndex_ = count;
  // A field below a list of records is indexed by record. With a count of 1 of its own and 4
  // records in the list, count_ is 1 while maxIndex_ is 4.
  const QORUnicodeString father = QORDftStandardServices::GetFatherNode(path.GetText());
  int fatherKind = 0;
  if (SUCCEEDED(values_->GetValueKind(father, fatherKind)) && fatherKind == QORStandardRecordList)
    values_->GetValueCount(father, maxIndex_);
  return 1;
}

// ---- Reading it

HRESULT QORDftStdParameter::ReadLegacy(std::vector<char>& elements) const {
  std::vector<char> whole(key_->Size());
  int status = 0;
  if (FAILED(legacy_->GetStandardParameter(*key_, whole.data(), &status, 0))) return E_FAIL;
  const int size = key_->ElementSize();
  if (key_->element >= 1)
    elements.assign(whole.begin() + (key_->element - 1) * size, whole.begin() + key_->element * size);
  else
    elements = whole;
  return S_OK;
}

template <class Value, class GetOne>
HRESULT QORDftStdParameter::GetElement(int k, Value& value, GetOne getOne) const {
  Clear(value);
  if (kind_ == Node) return (values_->*getOne)(path_, k, value);
  std::vector<char> elements;
  if (kind_ != LegacyParameter || k < 1 || k > maxIndex_ || FAILED(ReadLegacy(elements))) return E_FAIL;
  FromLegacy(&elements[(k - 1) * key_->ElementSize()], key_->ElementSize(), value);
  return S_OK;
}

template <class Value, class GetOne>
HRESULT QORDftStdParameter::GetElements(Value* values, int* count, GetOne getOne) const {
  if (count) *count = 0;
  if (!values) return E_INVALIDARG;
  HRESULT result = E_FAIL;
  std::vector<char> elements;
  if (kind_ == Node) {
    result = count_ > 0 ? S_OK : E_FAIL;
    for (int i = 0; i < count_ && SUCCEEDED(result); ++i) result = (values_->*getOne)(path_, i + 1, Target(values[i]));
  } else if (kind_ == LegacyParameter && SUCCEEDED(ReadLegacy(elements))) {
    for (int i = 0; i < count_; ++i) FromLegacy(&elements[i * key_->ElementSize()], key_->ElementSize(), values[i]);
    result = S_OK;
  }
  if (SUCCEEDED(result) && count) *count = count_;
  for (int i = 0; i < count_ && FAILED(result); ++i) Clear(values[i]);
  return result;
}

// Integers and texts each cover a group of types, as decided by the keyword helpers, while any
// other type must match exactly.
bool QORDftStdParameter::CanRead(int type) const {
  if (type == StandardInteger) return IsStandardInteger(type_);
  return type == StandardText ? IsStandardText(type_) : type == type_;
}

HRESULT QORDftStdParameter::GetIntegerValue(int k, int* value) const {
  if (!value) return E_INVALIDARG;
  *value = 0;
  return CanRead(StandardInteger) ? GetElement(k, *value, &QORIStandardValue::GetInteger) : E_FAIL;
}
HRESULT QORDftStdParameter::GetRealValue(int k, double* value) const {
  if (!value) return E_INVALIDARG;
  *value = 0;
  return CanRead(StandardReal) ? GetElement(k, *value, &QORIStandardValue::GetReal) : E_FAIL;
}
HRESULT QORDftStdParameter::GetStringValue(int k, QORUnicodeString& value) const {
  value = {};
  return CanRead(StandardText) ? GetElement(k, value, &QORIStandardValue::GetText) : E_FAIL;
}
HRESULT QORDftStdParameter::GetIntegerValues(int* values, int* count) const {
  return CanRead(StandardInteger) ? GetElements(values, count, &QORIStandardValue::GetInteger) : E_FAIL;
}
HRESULT QORDftStdParameter::GetRealValues(double* values, int* count) const {
  return CanRead(StandardReal) ? GetElements(values, count, &QORIStandardValue::GetReal) : E_FAIL;
}
HRESULT QORDftStdParameter::GetStringValues(QORUnicodeString** values, int* count) const {
  return CanRead(StandardText) ? GetElements(values, count, &QORIStandardValue::GetText) : E_FAIL;
}

// At most one of the three readings applies to a type. If none does, the E_FAIL set at the start
// is returned with an empty text.
HRESULT QORDftStdParameter::GetValueAsText(int k, QORUnicodeString& text) const {
  text = "";
  if (kind_ == LegacyParameter) return E_NOTIMPL;
  int integer;
  double real;
  HRESULT result = E_FAIL;
  if (CanRead(StandardInteger) && SUCCEEDED(result = GetIntegerValue(k, &integer)))
    text = QORUnicodeString::FromNum(integer);
  if (CanRead(StandardReal) && SUCCEEDED(result = GetRealValue(k, &real)))
    text = QORUnicodeString::FromNum(real, "%.20g");
  return CanRead(StandardText) ? GetStringValue(k, text) : result;
}

// Maps two status conventions onto one flag. A legacy status of 1 sets the flag, 2 leaves it 0
// with S_OK, and anything else is a failure; status starts at 0, so a call that does not fill it
// fails as well.
HRESULT QORDftStdParameter::GetStateFlag(int* flag) const {
  if (!flag) return E_INVALIDARG;
  *flag = 0;
  if (kind_ == LegacyParameter) {
    std::vector<char> whole(key_->Size());
    int status = 0;
    legacy_->GetStandardParameter(*key_, whole.data(), &status, 0);
    *flag = status == 1;
    return status == 1 || status == 2 ? S_OK : E_FAIL;
  }
  if (kind_ != Node) return E_FAIL;
  const HRESULT status = values_->GetStatus(path_);
  *flag = status == S_OK;
  // S_FALSE is an answer and not an error: the flag is 0 and the caller gets S_OK. Real errors
  // pass through unchanged.
  return status == S_FALSE ? S_OK : status;
}

// ---- Writing it

HRESULT QORDftStdParameter::SetIntegerValue(int k, int value) const {
  // Setters accept tree nodes only. Legacy parameters and description fields are refused with
  // E_FAIL, although the former can be read.
  return kind_ == Node && CanRead(StandardInteger) ? values_->SetInteger(path_, k, value) : E_FAIL;
}
HRESULT QORDftStdParameter::SetRealValue(int k, double value) const {
  return kind_ == Node && CanRead(StandardReal) ? values_->SetReal(path_, k, value) : E_FAIL;
}
HRESULT QORDftStdParameter::SetStringValue(int k, const QORUnicodeString& value) const {
  return kind_ == Node && CanRead(StandardText) ? values_->SetText(path_, k, value) : E_FAIL;
}
HRESULT QORDftStdParameter::SetIntegerValues(const int* values, int count) const {
  if (!values) return E_INVALIDARG;
  return kind_ == Node && CanRead(StandardInteger) ? values_->SetIntegers(path_, values, count) : E_FAIL;
}
HRESULT QORDftStdParameter::SetRealValues(const double* values, int count) const {
  if (!values) return E_INVALIDARG;
  return kind_ == Node && CanRead(StandardReal) ? values_->SetReals(path_, values, count) : E_FAIL;
}

HRESULT QORDftStdParameter::SetStringValues(QORUnicodeString* const* values, int count) const {
  if (!values) return E_INVALIDARG;
  return kind_ == Node && CanRead(StandardText) ? values_->SetTexts(path_, values, count) : E_FAIL;
}

// ---- Lists

HRESULT QORDftStdParameter::GetNodeText(QORUnicodeString& recordType) const {
  recordType = "";
  if (kind_ == LegacyParameter) return E_NOTIMPL;
  return kind_ == Node ? values_->GetNodeText(path_, recordType) : E_FAIL;
}

// The text of a list node names its record type, whose entries are the fields. Each is prefixed
// with name_ and not with the full path, so the results are names that GetBelow accepts. They are
// added to what the list already holds.
HRESULT QORDftStdParameter::GetNodeEntryNames(QORListValQORUnicodeString& paths) const {
  QORUnicodeString recordType;
  HRESULT result = GetNodeText(recordType);
  QORListValQORUnicodeString fields;
  if (SUCCEEDED(result)) result = values_->ListEntries(recordType, fields);
  for (const QORUnicodeString& field : fields) paths.Append(name_ + Separator + field);
  return result;
}

// For a whole standard the keywords of the table come first and the tree values follow. If an
// interface is absent the list is left as it was; otherwise it is emptied first.
void QORDftStdParameter::ListRelativeValueNames(QORListValQORUnicodeString& names) const {
  if (!legacy_ || !values_) return;
  const QORUnicodeString path = BuildNodePath();
  names.RemoveAll();
  if (path.IsNull())
    for (const QORDrwYqStdKeyword& row : GetYqStdKeywords()) names.Append(row.keyword);
  const QORIStandardManager_var manager = values_;
  const QORUnicodeString start = path.IsNull() ? GetRoot() : path;
  QORIStandardObject* found = nullptr;
  if (!manager || FAILED(manager->GetNode(start, &found))) return;
  QORListValQORUnicodeString paths;
  AppendValueNames(QORIStandardObject_var::Adopt(found), paths);
  // The names found are full paths; the extra 1 skips the separator after the start, so with a
  // start of 10 characters the cut is at 11.
  for (const QORUnicodeString& each : paths) names.Append(each.GetSubString(start.GetLength() + 1));
}

// Goes depth first, with a parent before its children. Plain nodes are not listed but are still
// descended into; a child whose name cannot be read is skipped with everything below it. The node
// itself must not be null.
void QORDftStdParameter::AppendValueNames(const QORIStandardObject_var& node, QORListValQORUnicodeString& names) const {
  QORListValQORBaseUnknown_var children;
  node->ListChildren(children);
  for (const QORIStandardObject_var child : children) {
    QORUnicodeString path;
    int kind = QORStandardNode;
    if (!child || FAILED(child->GetName(path))) continue;
    if (SUCCEEDED(values_->GetValueKind(path, kind)) && kind != QORStandardNode) names.Append(path);
    AppendValueNames(child, names);
  }
}

// An empty family lists the families, since they are the children of the styles node; otherwise
// the styles of that family are listed.
HRESULT QORDftStdParameter::ListStyles(const QORUnicodeString& family, QORListValQORUnicodeString& names) const {
  const QORIStandardManager_var manager = values_;
  QORUnicodeString path = GetRoot() + Separator + QORDftStdPersistence::QORDftStdNodeStyles;
  if (!family.IsNull()) path = path + Separator + family;
  QORIStandardObject* found = nullptr;
  if (!manager || FAILED(manager->GetNode(path, &found))) return E_FAIL;
  QORListValQORBaseUnknown_var children;
  QORIStandardObject_var::Adopt(found)->ListChildren(children);
  QORUnicodeString childPath;
  for (const QORIStandardObject_var child : children)  // the name of a style may hold points
    if (child && SUCCEEDED(child->GetName(childPath))) names.Append(childPath.GetSubString(path.GetLength() + 1));
  return S_OK;
}

// Only two kinds are translated. Any other kind is passed on as an empty type, and its count then
// decides whether anything is listed.
HRESULT QORDftStdParameter::ListDescriptionNames(const char* kind, QORListValQORUnicodeString& names) const {
  if (!legacy_ || !kind) return E_INVALIDARG;
  const char* const type = !std::strcmp(kind, "NumericalDisplay") ? "NUMERICAL_DISPLAY"
                           : !std::strcmp(kind, "Tolerance")      ? "TOLERANCE"
                                                                  : "";
  QORUnicodeString name;
  for (int i = 1; i <= legacy_->GetNbDescriptions(type); ++i)
    if (legacy_->GetDescriptionName(type, i, &name)) names.Append(name);
  return S_OK;
}

// ---- The cache

namespace {
const QORDftStdParameter* Known(const QORDftStdParameter& parameter) {
  return parameter.IsResolved() ? &parameter : nullptr;
}
}  // namespace

// A stamp of 0 means that nothing has been built yet. If the stamp of the kept parameter has moved
// on, everything is dropped and make_ builds it again.
const QORDftStdParameter& QORDftParameterCache::GetWhole() {
  if (whole_.GetPlaceStamp() != placeStamp_) Clear();
  if (placeStamp_ == 0) {
    whole_ = make_();
    placeStamp_ = whole_.GetPlaceStamp();
  }
  return whole_;
}

void QORDftParameterCache::Clear() {
  parameters_.clear();
  placeStamp_ = 0;
}

const QORDftStdParameter* QORDftParameterCache::Find(const char* path) {
  // Has to come before the lookup, as it may empty the map.
  const QORDftStdParameter& whole = GetWhole();
  const std::string_view key = path ? path : "";
  if (const auto known = parameters_.find(key); known != parameters_.end()) return Known(known->second);
  QORDftStdParameter parameter = whole.GetBelow(name_ ? name_(path) : path);
  parameter.Resolve();
  // Failed searches are stored too, so a missing path costs one search until the next Clear. The
  // pointer returned leads into the map and must not be kept beyond that.
  return Known(parameters_.emplace(key, parameter).first->second);
}

#include "host/standard/values.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <unordered_map>
#include <vector>

#include "host/features/feature.h"
#include "host/features/feature_types.h"
#include "host/features/undo.h"
#include "host/math/finite.h"
#include "host/runtime/exact_cast.h"
#include "host/standard/services.h"
#include "host/standard/tree.h"
#include "interfaces/standard.h"
#include "interfaces/text.h"

namespace {

constexpr int ColorPartNames = 3;

int KindOf(const QORAnnStandardXMLValue& value) {
  if (value.GetDeclaredType().View() == u"color") return QORStandardColor;
  switch (value.GetType()) {
    case QORAnnStandardXMLValue::Integer:
      return QORStandardInteger;
    case QORAnnStandardXMLValue::Real:
      return QORStandardReal;
    case QORAnnStandardXMLValue::Enumeration:
      return QORStandardItem;
    default:
      return QORStandardText;
  }
}

// Elements of a node's own value have no name, or that of their enumeration; other values are read by theirs.
bool IsElement(const QORAnnStandardXMLValue& value) {
  const std::u16string_view name = value.GetValueName().View(), type = value.GetDeclaredType().View();
  return name.empty() || (type.starts_with(u"enum.") && type.substr(5) == name);
}

std::vector<QORUnicodeString> ColorParts(const QORUnicodeString& text) {
  std::vector<QORUnicodeString> parts;
  QORToken token(text);
  for (int i = 0; i < ColorPartNames; ++i) parts.push_back(token.GetNextToken(" "));
  return parts;
}

// The shortest text that reads back the same.
QORUnicodeString FromReal(double value) {
  char text[32];
  return QORUnicodeString(std::string(text, std::to_chars(text, text + sizeof text, value).ptr));
}

StandardValue Share(const StandardValue& value) {
  value->AddRef();
  return StandardValue(value.get());
}

bool IsRecordList(const QORAnnStandardXMLNode& node) {
  const StandardNode first(node.GetNode(0));
  return first && first->GetKind() == QORAnnStandardXMLNode::Record;
}

// What a path leads to: a node, a named value of a node, or a field of the records in a list.
struct Place {
  StandardNode node;  // the list of a field; null for a named value
  QORUnicodeString field;
  int kind = QORStandardNode, count = 0;
  // A colour stands here for each of its numbers. A field that its record lacks is that of the record type, until it is
  // written.
  std::vector<StandardValue> elements;

  QORAnnStandardXMLValue* At(int k) const {
    return k >= 1 && k <= static_cast<int>(elements.size()) ? elements[k - 1].get() : nullptr;
  }
  std::optional<double> GetNumber(int k) const {
    const QORAnnStandardXMLValue* const value = At(k);
    return value ? value->GetNumber(kind == QORStandardColor && field.IsNull() ? k - 1 : 0) : std::nullopt;
  }
};

constexpr const char* StandardBlock = "Standard";

class StandardValues : public QORTransactional, public QORImplements<QORIStandardValue, QORIStandardManager> {
  QOR_CLASS(StandardValues, QORBaseUnknown, QORImplementation)

 public:
  explicit StandardValues(QORFeatureContainer* container)
      : container_(container), anchor_(container->GetAnchor()), tree_(std::make_unique<QORAnnStandardXMLParser>()) {}
  static StandardValues* Of(QORIContainer* drawing);

  QORAnnStandardXMLParser& GetTree() const;
  void ReplaceTree(std::shared_ptr<QORAnnStandardXMLParser> tree) {
    Touch();
    SetTree(std::move(tree));
  }
  QORISpecObject_var GetFeature(QORIfMissing ifMissing) const;
  const Place* Find(const QORStandardPath& path) const;  // null: there is nothing. Valid until the next one

  HRESULT GetValueKind(const QORStandardPath& path, int& kind) override;
  HRESULT GetValueCount(const QORStandardPath& path, int& count) override;
  HRESULT GetListElementKind(const QORStandardPath& path, int& kind) override;
  HRESULT GetInteger(const QORStandardPath& path, int k, int& value) override;
  HRESULT GetReal(const QORStandardPath& path, int k, double& value) override;
  HRESULT GetText(const QORStandardPath& path, int k, QORUnicodeString& value) override;
  HRESULT GetIntegers(const QORStandardPath& path, int* values) override;
  HRESULT GetReals(const QORStandardPath& path, double* values) override;
  HRESULT GetTexts(const QORStandardPath& path, QORUnicodeString** values) override;
  HRESULT SetInteger(const QORStandardPath& path, int k, int value) override;
  HRESULT SetReal(const QORStandardPath& path, int k, double value) override;
  HRESULT SetText(const QORStandardPath& path, int k, const QORUnicodeString& value) override;
  HRESULT SetIntegers(const QORStandardPath& path, const int* values, int count) override;
  HRESULT SetReals(const QORStandardPath& path, const double* values, int count) override;
  HRESULT SetTexts(const QORStandardPath& path, QORUnicodeString* const* values, int count) override;
  HRESULT GetNodeText(const QORStandardPath& path, QORUnicodeString& recordType) override;
  HRESULT ListEntries(const QORUnicodeString& recordType, QORListValQORUnicodeString& fields) override;
  HRESULT GetStatus(const QORStandardPath& path) override { return Find(path) ? S_OK : E_FAIL; }
  int GetPlaceStamp() override;
  HRESULT GetNode(const QORUnicodeString& path, QORIStandardObject** node) override;

 private:
  void SetTree(std::shared_ptr<QORAnnStandardXMLParser> tree);
  HRESULT Read(const _SEQUENCE_octet& bytes) const;
  std::shared_ptr<void> CopyState() const override {
    GetTree();
    return tree_;
  }
  void SetState(const std::shared_ptr<void>& state) override;
  bool IsRecorded() const override { return *anchor_ && (*anchor_)->GetUse() == QORFeatureContainer::Documents; }

  std::optional<QORUnicodeString> FromRoot(const QORUnicodeString& path) const;
  std::optional<Place> Search(const QORUnicodeString& path) const;
  void ForgetPlaces() const;
  void ForgetOldPlaces() const;
  StandardValue DefaultOf(const QORAnnStandardXMLNode& record, const QORUnicodeString& field) const;
  bool Accepts(const QORAnnStandardXMLValue& value, int kind, const QORUnicodeString& text) const;
  // Writes elements from the k-th on: all, or none when one of them is refused.
  HRESULT Write(const QORStandardPath& path, int k, int kind, const std::vector<QORUnicodeString>& texts);
  HRESULT WriteAll(const QORStandardPath& path, int kind, const std::vector<QORUnicodeString>& texts);

  QORBaseUnknown_WR container_;
  const QORAnchor<QORFeatureContainer> anchor_;
  mutable QORVar<QORFeature> feature_;  // found on first need
  // Undo steps share it: it is copied before a write then. Null while the document is closed, unless somebody asks.
  mutable std::shared_ptr<QORAnnStandardXMLParser> tree_;

  // What was found once, by its path, and the state of feature and tree that it holds for.
  mutable std::unordered_map<QORUnicodeString, std::optional<Place>> places_;
  mutable int featureCount_ = 0;
  mutable unsigned shapeCount_ = 0;
  mutable int placeStamp_ = ++lastStamp_;
  static inline int lastStamp_ = 0;  // of all services: no two have the same
};

class StandardObject : public QORImplements<QORIStandardObject> {
  QOR_CLASS(StandardObject, QORBaseUnknown, QORImplementation)

 public:
  StandardObject(StandardValues* values, const QORUnicodeString& path) : values_(values), path_(path) {}
  HRESULT GetName(QORUnicodeString& path) override {
    path = path_;
    return S_OK;
  }
  HRESULT ListChildren(QORListValQORBaseUnknown_var& children) override;

 private:
  QORVar<StandardValues> values_;
  QORUnicodeString path_;
};

HRESULT StandardObject::ListChildren(QORListValQORBaseUnknown_var& children) {
  StandardValues* const values = values_;
  const Place* const place = values->Find(path_);
  if (!place) return E_FAIL;
  QORListValQORUnicodeString names;
  const auto add = [&names](const QORUnicodeString& name) {
    if (!name.IsNull() && !names.Locate(name)) names.Append(name);
  };
  const auto addValues = [&add](const QORAnnStandardXMLNode& node) {
    for (int i = 0; i < node.GetNumOfValue(); ++i)
      if (const StandardValue value(node.GetValue(i)); !IsElement(*value)) add(value->GetValueName());
  };
  if (place->kind == QORStandardRecordList) {
    QORUnicodeString recordType;
    values->GetNodeText(path_, recordType);
    values->ListEntries(recordType, names);
    addValues(*StandardNode(place->node->GetNode(0)));
  } else if (place->node && place->field.IsNull()) {
    addValues(*place->node);
    for (int i = 0; i < place->node->GetNumOfNode(); ++i) add(StandardNode(place->node->GetNode(i))->GetNodeName());
  }
  for (const QORUnicodeString& name : names)
    children.Append(QORBaseUnknown_var::Adopt(new StandardObject(values, path_ + "." + name)));
  return S_OK;
}

// ----------------------------------------------------------------------------------------------------------------
// Paths

StandardValues* StandardValues::Of(QORIContainer* drawing) {
  QORFeatureContainer* const container = QORFeatureContainer::Of(drawing);
  if (!container || container->IsNull()) return nullptr;
  if (const auto* block = container->FindBlock(StandardBlock)) return QORSwiftCast<StandardValues>(block->keeper);
  const auto made = QORVar<StandardValues>::Adopt(new StandardValues(container));
  StandardValues* const values = made;
  container->AddBlock(
      StandardBlock,
      [values] {
        const std::string text = values->GetTree().SaveInText().ConvertToChar();
        values->SetTree(nullptr);  // it takes ten times the room
        return _SEQUENCE_octet(static_cast<int>(text.size()), reinterpret_cast<const unsigned char*>(text.data()));
      },
      [values](const _SEQUENCE_octet& bytes) { return values->tree_ ? S_OK : values->Read(bytes); }, made);
  return values;
}

HRESULT StandardValues::Read(const _SEQUENCE_octet& bytes) const {
  QORUnicodeString text;
  text.BuildFromUTF8(reinterpret_cast<const char*>(bytes.GetBuffer()), bytes.length());
  tree_ = std::make_shared<QORAnnStandardXMLParser>();
  return tree_->DecodeXML(text, 0);
}

QORAnnStandardXMLParser& StandardValues::GetTree() const {
  if (!tree_) Read(*(*anchor_)->FindBlock(StandardBlock)->bytes);
  return *tree_;
}

QORISpecObject_var StandardValues::GetFeature(QORIfMissing ifMissing) const {
  if (feature_ && !feature_->IsNull()) return QORISpecObject_var(feature_);
  const QORIContainer_var container = container_.Get();
  if (!container) return nullptr;
  QORListValQORBaseUnknown_var members;
  container->ListMembers(QORISpecObject::ClassName(), members);
  for (const QORBaseUnknown_var& member : members)
    if (member->IsAKindOf("DrwStandard")) feature_ = QORFeature::Of(member);
  if (ifMissing == QORIfMissing::Make && (!feature_ || feature_->IsNull())) {
    const QORUnrecorded stays;
    const QORISpecObject_var made = QORFeatureCatalog::Create("DrwStandard", container);
    feature_ = QORFeature::Of(made);
  }
  return feature_ && !feature_->IsNull() ? QORISpecObject_var(feature_) : nullptr;
}

// -------------------------------------------------------------------------------------------------------- Undo

void StandardValues::SetTree(std::shared_ptr<QORAnnStandardXMLParser> tree) {
  tree_ = std::move(tree);
  ForgetPlaces();
}

void StandardValues::SetState(const std::shared_ptr<void>& state) {
  SetTree(std::static_pointer_cast<QORAnnStandardXMLParser>(state));
  QORForgetStandardValues(GetFeature(QORIfMissing::LeaveOut));
}

// -------------------------------------------------------------------------------------------------------- Places

// "Standard:ISO.Frames" is "Root.Frames"; nothing when the path names another standard.
std::optional<QORUnicodeString> StandardValues::FromRoot(const QORUnicodeString& path) const {
  const QORISpecObject_var feature = GetFeature(QORIfMissing::LeaveOut);
  const QORISpecAttribute_var attribute = feature ? feature->GetAttribute("StandardName") : nullptr;
  const QORUnicodeString name = attribute && attribute->IsValued() ? attribute->GetString() : "ANSI";
  const QORUnicodeString root = QORDftStdPersistence::QORDftStdType + QORUnicodeString(":") + name;
  for (int i = 0; i < root.GetLength(); ++i)
    if (path[i] != root[i] && !(root[i] == u'.' && path[i] == u'|')) return std::nullopt;
  const char16_t next = path[root.GetLength()];
  if (next != 0 && next != u'.') return std::nullopt;
  return "Root" + path.GetSubString(root.GetLength());
}

void StandardValues::ForgetPlaces() const {
  places_.clear();
  placeStamp_ = ++lastStamp_;
}

// The feature counts its changes too, of which the name is one.
void StandardValues::ForgetOldPlaces() const {
  const int featureCount = feature_ ? feature_->GetModificationCount() : 0;
  const unsigned shapeCount = QORAnnStandardXMLNode::GetShapeCount();
  if (featureCount == featureCount_ && shapeCount == shapeCount_) return;
  featureCount_ = featureCount;
  shapeCount_ = shapeCount;
  ForgetPlaces();
}

int StandardValues::GetPlaceStamp() {
  ForgetOldPlaces();
  return placeStamp_;
}

const Place* StandardValues::Find(const QORStandardPath& path) const {
  if (!*anchor_ || (*anchor_)->IsNull()) return nullptr;  // its document is closed
  ForgetOldPlaces();
  QORStandardPath::Found& found = path.GetFound();
  if (found.stamp != placeStamp_) {
    const auto [known, isNew] = places_.try_emplace(path.GetText());
    if (isNew) known->second = Search(path.GetText());
    found = {known->second ? &*known->second : nullptr, placeStamp_};
  }
  return static_cast<const Place*>(found.place);
}

std::optional<Place> StandardValues::Search(const QORUnicodeString& path) const {
  const std::optional<QORUnicodeString> fromRoot = FromRoot(path);
  if (!fromRoot) return std::nullopt;
  Place place{StandardNode(GetTree().GetNodeWithPath(*fromRoot)), {}, QORStandardNode, 0, {}};
  if (place.node) {
    if (IsRecordList(*place.node)) {
      place.kind = QORStandardRecordList;
      place.count = place.node->GetNumOfNode();
      return place;
    }
    const StandardValue first(place.node->GetValue(0));
    if (!first || !IsElement(*first)) return place;
    for (int i = 0; i < place.node->GetNumOfValue(); ++i) place.elements.emplace_back(place.node->GetValue(i));
  } else {
    const QORUnicodeString name = QORDftStandardServices::GetAttributeSingleName(*fromRoot);
    StandardNode father(GetTree().GetNodeWithPath(QORDftStandardServices::GetFatherNode(*fromRoot)));
    if (!father) return std::nullopt;
    if (IsRecordList(*father)) {
      for (int i = 0; i < father->GetNumOfNode(); ++i) {
        const StandardNode record(father->GetNode(i));
        StandardValue own(record->GetValueByName(name));
        place.elements.push_back(own ? std::move(own) : DefaultOf(*record, name));
      }
      place.node = std::move(father);
      place.field = name;
    } else {
      place.elements.emplace_back(father->GetValueByName(name));
    }
    if (!place.elements[0]) return std::nullopt;
  }
  place.kind = KindOf(*place.elements[0]);
  if (place.kind == QORStandardColor && place.field.IsNull()) {
    place.elements.resize(1);
    while (place.elements.size() < ColorPartNames) place.elements.push_back(Share(place.elements[0]));
  }
  place.count = place.field.IsNull() ? static_cast<int>(place.elements.size()) : 1;
  return place;
}

StandardValue StandardValues::DefaultOf(const QORAnnStandardXMLNode& record, const QORUnicodeString& field) const {
  const StandardNode recordType(GetTree().GetNodeWithPath("TypeDef." + record.GetNodeName()));
  return StandardValue(recordType ? recordType->GetValueByName(field) : nullptr);
}

// ----------------------------------------------------------------------------------------------------------------
// Reads

HRESULT StandardValues::GetValueKind(const QORStandardPath& path, int& kind) {
  const Place* const place = Find(path);
  if (!place) return E_FAIL;
  kind = place->kind;
  return S_OK;
}

HRESULT StandardValues::GetValueCount(const QORStandardPath& path, int& count) {
  const Place* const place = Find(path);
  if (!place) return E_FAIL;
  count = place->count;
  return S_OK;
}

HRESULT StandardValues::GetListElementKind(const QORStandardPath& path, int& kind) {
  const Place* const place = Find(path);
  if (!place || place->kind != QORStandardRecordList) return E_FAIL;
  kind = QORStandardRecord;
  return S_OK;
}

HRESULT StandardValues::GetInteger(const QORStandardPath& path, int k, int& value) {
  const Place* const place = Find(path);
  const std::optional<double> number = place ? place->GetNumber(k) : std::nullopt;
  if (!number || place->At(k)->GetType() != QORAnnStandardXMLValue::Integer) return E_FAIL;
  value = static_cast<int>(*number);
  return S_OK;
}

HRESULT StandardValues::GetReal(const QORStandardPath& path, int k, double& value) {
  const Place* const place = Find(path);
  const std::optional<double> number = place ? place->GetNumber(k) : std::nullopt;
  if (!number) return E_FAIL;
  value = *number;
  return S_OK;
}

HRESULT StandardValues::GetText(const QORStandardPath& path, int k, QORUnicodeString& value) {
  const Place* const place = Find(path);
  const QORAnnStandardXMLValue* const text = place ? place->At(k) : nullptr;
  if (!text || text->GetType() < QORAnnStandardXMLValue::Text) return E_FAIL;
  value = text->GetValue();
  return S_OK;
}

// Reads elements 1 to the last one; a plain node has none, and fails as a single read of it would.
template <class Read>
HRESULT ReadAll(StandardValues& values, const QORStandardPath& path, Read read) {
  int count = 0;
  HRESULT result = values.GetValueCount(path, count);
  if (SUCCEEDED(result) && count == 0) result = E_FAIL;
  for (int k = 1; k <= count && SUCCEEDED(result); ++k) result = read(k);
  return result;
}

HRESULT StandardValues::GetIntegers(const QORStandardPath& path, int* values) {
  return ReadAll(*this, path, [&](int k) { return GetInteger(path, k, values[k - 1]); });
}
HRESULT StandardValues::GetReals(const QORStandardPath& path, double* values) {
  return ReadAll(*this, path, [&](int k) { return GetReal(path, k, values[k - 1]); });
}
HRESULT StandardValues::GetTexts(const QORStandardPath& path, QORUnicodeString** values) {
  return ReadAll(*this, path, [&](int k) { return GetText(path, k, *values[k - 1]); });
}

HRESULT StandardValues::GetNodeText(const QORStandardPath& path, QORUnicodeString& recordType) {
  const Place* const place = Find(path);
  if (!place || place->kind != QORStandardRecordList) return E_FAIL;
  recordType = StandardNode(place->node->GetNode(0))->GetNodeName();
  return S_OK;
}

HRESULT StandardValues::ListEntries(const QORUnicodeString& recordType, QORListValQORUnicodeString& fields) {
  const StandardNode type(GetTree().GetNodeWithPath("TypeDef." + recordType));
  if (recordType.IsNull() || !type) return E_FAIL;
  for (int i = 0; i < type->GetNumOfValue(); ++i) fields.Append(StandardValue(type->GetValue(i))->GetValueName());
  return S_OK;
}

HRESULT StandardValues::GetNode(const QORUnicodeString& path, QORIStandardObject** node) {
  if (!node) return E_INVALIDARG;
  *node = Find(path) ? new StandardObject(this, path) : nullptr;
  return *node ? S_OK : E_FAIL;
}

// ---------------------------------------------------------------------------------------------------------------
// Writes

bool StandardValues::Accepts(const QORAnnStandardXMLValue& value, int kind, const QORUnicodeString& text) const {
  const int present = KindOf(value);
  if (present != QORStandardItem) return present == kind || (present == QORStandardColor && kind == QORStandardInteger);
  if (kind != QORStandardText) return false;
  if (text.IsNull()) return true;
  const QORUnicodeString enumeration = value.GetDeclaredType().GetSubString(5);  // behind "enum."
  const StandardNode items(GetTree().GetNodeWithPath("Enum." + enumeration));
  for (int i = 0; items && i < items->GetNumOfValue(); ++i)
    if (StandardValue(items->GetValue(i))->GetValue() == text) return true;
  return false;
}

HRESULT StandardValues::Write(const QORStandardPath& path, int k, int kind,
                              const std::vector<QORUnicodeString>& texts) {
  const Place* place = Find(path);
  if (!place) return E_FAIL;
  const int count = static_cast<int>(texts.size());
  for (int i = 0; i < count; ++i) {
    const QORAnnStandardXMLValue* const value = place->At(k + i);
    if (!value || !Accepts(*value, kind, texts[i])) return E_FAIL;
  }
  Touch();
  if (tree_.use_count() > 1) {  // an undo step keeps the old one
    SetTree(tree_->Clone());
    place = Find(path);
  }
  for (int i = 0; i < count; ++i) {
    QORAnnStandardXMLValue& value = *place->At(k + i);
    const StandardNode record(place->field.IsNull() ? nullptr : place->node->GetNode(k + i - 1));
    if (record && !StandardValue(record->GetValueByName(place->field))) {
      record->AddValue(
          StandardValue(QORAnnStandardXMLValue::Make(value.GetDeclaredType(), texts[i], place->field)).get(), -1);
    } else if (KindOf(value) == QORStandardColor) {
      std::vector<QORUnicodeString> parts = ColorParts(value.GetValue());
      parts[place->field.IsNull() ? k + i - 1 : 0] = texts[i];
      for (QORUnicodeString& part : parts)
        if (part.IsNull()) part = "0";
      value.SetValue(parts[0] + " " + parts[1] + " " + parts[2]);
    } else {
      value.SetValue(texts[i]);
    }
  }
  return S_OK;
}

HRESULT StandardValues::WriteAll(const QORStandardPath& path, int kind, const std::vector<QORUnicodeString>& texts) {
  int count = 0;
  const HRESULT result = GetValueCount(path, count);
  if (FAILED(result)) return result;
  if (count == 0 || count != static_cast<int>(texts.size())) return E_INVALIDARG;
  return Write(path, 1, kind, texts);
}

HRESULT StandardValues::SetInteger(const QORStandardPath& path, int k, int value) {
  return Write(path, k, QORStandardInteger, {QORUnicodeString::FromNum(value)});
}
HRESULT StandardValues::SetReal(const QORStandardPath& path, int k, double value) {
  return AreFinite(value) ? Write(path, k, QORStandardReal, {FromReal(value)}) : E_INVALIDARG;
}
HRESULT StandardValues::SetText(const QORStandardPath& path, int k, const QORUnicodeString& value) {
  return Write(path, k, QORStandardText, {value});
}

HRESULT StandardValues::SetIntegers(const QORStandardPath& path, const int* values, int count) {
  std::vector<QORUnicodeString> texts;
  for (int i = 0; i < count; ++i) texts.push_back(QORUnicodeString::FromNum(values[i]));
  return WriteAll(path, QORStandardInteger, texts);
}
HRESULT StandardValues::SetReals(const QORStandardPath& path, const double* values, int count) {
  std::vector<QORUnicodeString> texts;
  for (int i = 0; i < count; ++i) {
    if (!AreFinite(values[i])) return E_INVALIDARG;
    texts.push_back(FromReal(values[i]));
  }
  return WriteAll(path, QORStandardReal, texts);
}
HRESULT StandardValues::SetTexts(const QORStandardPath& path, QORUnicodeString* const* values, int count) {
  std::vector<QORUnicodeString> texts;
  for (int i = 0; i < count; ++i) texts.push_back(*values[i]);
  return WriteAll(path, QORStandardText, texts);
}

}  // namespace

HRESULT QORGetStandardValueService(QORIContainer* drawing, QORBaseUnknown** service) {
  if (!service) return E_INVALIDARG;
  StandardValues* const values = StandardValues::Of(drawing);
  *service = values;
  if (!values) return E_FAIL;
  values->AddRef();
  return S_OK;
}

QORAnnStandardXMLParser* QORGetStandardTree(QORIContainer* drawing) {
  StandardValues* const values = StandardValues::Of(drawing);
  return values ? &values->GetTree() : nullptr;
}

HRESULT QORSetStandardTree(QORIContainer* drawing, std::unique_ptr<QORAnnStandardXMLParser> tree) {
  StandardValues* const values = StandardValues::Of(drawing);
  if (!values || !tree) return E_INVALIDARG;
  values->ReplaceTree(std::move(tree));
  return S_OK;
}

QORISpecObject_var QORGetStandardFeature(QORIContainer* drawing, QORIfMissing ifMissing) {
  StandardValues* const values = StandardValues::Of(drawing);
  return values ? values->GetFeature(ifMissing) : nullptr;
}

void QORForgetStandardValues(const QORISpecObject_var& feature) {
  if (const QORIDrwStandard_var values = feature) values->ResetCache();
  if (const QORIDftStyleManager_var styles = feature) styles->ResetStyles();  // fails for content older than styles
  if (const QORIDftAnnDataFromStd_var symbols = feature) symbols->ResetCache();
}

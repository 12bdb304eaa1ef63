#include "host/standard/tree.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <optional>
#include <pugixml.hpp>

namespace {

using Node = QORAnnStandardXMLNode;
using Value = QORAnnStandardXMLValue;
using View = std::u16string_view;

QORUnicodeString Text(View view) { return QORUnicodeString(view.data(), static_cast<int>(view.size())); }

std::optional<Value::Type> TypeOf(View declared) {
  if (declared == u"int" || declared == u"color") return Value::Integer;
  if (declared == u"float" || declared.starts_with(u"float.")) return Value::Real;
  if (declared == u"string") return Value::Text;
  if (declared.starts_with(u"enum.")) return Value::Enumeration;
  return std::nullopt;
}

// Positions from 0; any other than that of an element appends.
template <class Items, class Item>
void Insert(Items& items, Item* item, int position) {
  item->AddRef();
  const bool inside = position >= 0 && position < static_cast<int>(items.size());
  items.emplace(inside ? items.begin() + position : items.end(), item);
}

template <class Counted>
Counted* HandOut(Counted* object) {
  if (object) object->AddRef();
  return object;
}

template <class Items>
auto* ItemAt(const Items& items, int i) {
  return HandOut(i >= 0 && i < static_cast<int>(items.size()) ? items[i].get() : nullptr);
}

// "Root.Styles.Text" is "Root.Styles" and "Text"; a single name has no path before it.
std::pair<View, View> SplitLastName(View path) {
  const std::size_t point = path.rfind(u'.');
  if (point == View::npos) return {View(), path};
  return {path.substr(0, point), path.substr(point + 1)};
}

// -------------------------------------------------------------------------------------------------------------------
// Edit lines

// Cuts off what stands before the first colon; nothing when there is no colon.
std::optional<View> TakeField(View& line) {
  const std::size_t colon = line.find(u':');
  if (colon == View::npos) return std::nullopt;
  const View field = line.substr(0, colon);
  line.remove_prefix(colon + 1);
  return field;
}

// Cuts off the last colon and the number behind it.
std::optional<int> TakePosition(View& line) {
  if (line.ends_with(u',')) line.remove_suffix(1);
  const std::size_t colon = line.rfind(u':');
  if (colon == View::npos) return std::nullopt;
  const View digits = line.substr(colon + 1);
  if (digits.empty() || digits.size() > 9) return std::nullopt;
  int position = 0;
  for (char16_t digit : digits) {
    if (digit < u'0' || digit > u'9') return std::nullopt;
    position = position * 10 + (digit - u'0');
  }
  line = line.substr(0, colon);
  return position;
}

// -------------------------------------------------------------------------------------------------------------------
// Standard files

// No real standard comes near it.
constexpr int DeepestNode = 64;

constexpr const char* NodeElements[] = {"", "std:node", "std:typeval", "std:typedef", "std:enumdef"};     // by kind
constexpr const char* ValueElements[] = {"", "std:intval", "std:floatval", "std:strval", "std:enumval"};  // by type
constexpr const char* PlainTypes[] = {"", "int", "float", "string", ""};  // what an element without "type" declares

template <std::size_t size>
int FindElement(const char* const (&elements)[size], std::string_view name) {
  return static_cast<int>(std::find(elements + 1, elements + size, name) - elements) % size;
}

bool IsBlank(std::string_view text) { return text.find_first_not_of(" \t\r\n") == std::string_view::npos; }

bool ReadValue(const pugi::xml_node& element, int type, Node& holder) {
  std::string text;
  for (const pugi::xml_node& part : element.children()) {
    if (part.type() == pugi::node_element) return false;
    if (part.type() == pugi::node_pcdata || part.type() == pugi::node_cdata) text += part.value();
  }
  const StandardValue value(
      Value::Make(element.attribute("type").as_string(PlainTypes[type]), text, element.attribute("name").as_string()));
  return value && value->GetType() == type && SUCCEEDED(holder.AddValue(value.get(), -1));
}

// Enumerations and record types stand in the outermost element, beside the content.
struct Roots {
  Node *content, *enumerations, *recordTypes;
};

bool ReadContent(const pugi::xml_node& element, const Roots& holders, int depth) {
  if (depth > DeepestNode) return false;
  for (const pugi::xml_node& child : element.children()) {
    if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata) {
      if (!IsBlank(child.value())) return false;
    } else if (child.type() != pugi::node_element) {
      continue;
    } else if (const int type = FindElement(ValueElements, child.name())) {
      if (!ReadValue(child, type, *holders.content)) return false;
    } else if (const int kind = FindElement(NodeElements, child.name())) {
      if (!child.attribute("name")) return false;
      const StandardNode node(new Node(kind, child.attribute("name").value()));
      Node* holder = kind == Node::RecordType        ? holders.recordTypes
                     : kind == Node::EnumerationType ? holders.enumerations
                                                     : holders.content;
      if (!holder || FAILED(holder->AddNode(node.get(), -1))) return false;
      if (!ReadContent(child, {node.get(), nullptr, nullptr}, depth + 1)) return false;
    } else {
      return false;
    }
  }
  return true;
}

void WriteContent(const Node& node, pugi::xml_node element) {
  for (int i = 0; i < node.GetNumOfValue(); ++i) {
    const StandardValue value(node.GetValue(i));
    const QORUnicodeString name = value->GetValueName(), declaredType = value->GetDeclaredType();
    pugi::xml_node child = element.append_child(ValueElements[value->GetType()]);
    if (!name.IsNull()) child.append_attribute("name") = name.ConvertToChar();
    if (!(declaredType == PlainTypes[value->GetType()])) child.append_attribute("type") = declaredType.ConvertToChar();
    if (!value->GetValue().IsNull()) child.text() = value->GetValue().ConvertToChar();
  }
  for (int i = 0; i < node.GetNumOfNode(); ++i) {
    const StandardNode subNode(node.GetNode(i));
    pugi::xml_node child = element.append_child(NodeElements[subNode->GetKind()]);
    child.append_attribute("name") = subNode->GetNodeName().ConvertToChar();
    WriteContent(*subNode, child);
  }
}

// Writes beside the target, then takes its place: whoever reads the path finds the old file or the whole new one.
HRESULT ReplaceFile(const std::string& path, const std::string& content) {
  namespace fs = std::filesystem;
  std::error_code error;
  const fs::path target = fs::is_symlink(path, error) ? fs::weakly_canonical(path, error) : fs::path(path);
  const fs::file_status status = fs::status(target, error);
  if (fs::exists(status) && !fs::is_regular_file(status)) return E_FAIL;

  std::string temporary;
  std::FILE* file = nullptr;
  for (int i = 0; !file && i < 100; ++i) {
    temporary = target.string() + ".new" + std::to_string(i);
    file = std::fopen(temporary.c_str(), "wbx");
  }
  if (!file) return E_FAIL;
  const bool written = std::fwrite(content.data(), 1, content.size(), file) == content.size();
  bool done = std::fclose(file) == 0 && written;
  if (done && fs::exists(status)) fs::permissions(temporary, status.permissions(), error);
  if (done) {
    fs::rename(temporary, target, error);
    done = !error;
  }
  if (!done) fs::remove(temporary, error);
  return done ? S_OK : E_FAIL;
}

}  // namespace

// -------------------------------------------------------------------------------------------------------------------
// Values

Value::QORAnnStandardXMLValue(Type type, const QORUnicodeString& text, const QORUnicodeString& name, int)
    : name_(name),
      text_(text),
      declaredType_(type == Enumeration ? "enum." + name : QORUnicodeString(PlainTypes[type])),
      type_(type) {}

Value* Value::Make(const QORUnicodeString& declaredType, const QORUnicodeString& text, const QORUnicodeString& name) {
  const std::optional<Type> type = TypeOf(declaredType.View());
  if (!type) return nullptr;
  auto* value = new Value(*type, text, name);
  value->declaredType_ = declaredType;
  return value;
}

unsigned Value::Release() {
  const unsigned left = --references_;
  if (!left) delete this;
  return left;
}

// -------------------------------------------------------------------------------------------------------------------
// Nodes

Node::QORAnnStandardXMLNode(int kind, const QORUnicodeString& name) : name_(name), kind_(static_cast<Kind>(kind)) {}

unsigned Node::Release() {
  const unsigned left = --references_;
  if (!left) delete this;
  return left;
}

Node* Node::Find(View name, bool last) const {
  const auto isNamed = [name](const StandardNode& node) { return node->name_.View() == name; };
  if (last) {
    const auto found = std::find_if(nodes_.rbegin(), nodes_.rend(), isNamed);
    return found == nodes_.rend() ? nullptr : found->get();
  }
  const auto found = std::find_if(nodes_.begin(), nodes_.end(), isNamed);
  return found == nodes_.end() ? nullptr : found->get();
}

Node* Node::FindPath(View path, bool last) const {
  const Node* node = this;
  for (std::size_t point; node && (point = path.find(u'.')) != View::npos; path.remove_prefix(point + 1)) {
    node = node->Find(path.substr(0, point));
  }
  return node ? node->Find(path, last) : nullptr;
}

Value* Node::FindValue(View name) const {
  const auto found = std::find_if(values_.begin(), values_.end(),
                                  [name](const StandardValue& value) { return value->GetValueName().View() == name; });
  return found == values_.end() ? nullptr : found->get();
}

bool Node::Contains(const Node* node) const {
  return node == this ||
         std::any_of(nodes_.begin(), nodes_.end(), [node](const StandardNode& sub) { return sub->Contains(node); });
}

Node* Node::GetNode(int i) const { return ItemAt(nodes_, i); }
Node* Node::GetNodeByName(const QORUnicodeString& name) const { return HandOut(Find(name.View())); }
Node* Node::GetNodeWithPath(const QORUnicodeString& path, int mode) const {
  return HandOut(FindPath(path.View(), mode != 1));
}
Node* Node::GetDefaultNode() const {
  Node* named = Find(u"Default");
  return named ? HandOut(named) : GetNode(0);
}
Value* Node::GetValue(int i) const { return ItemAt(values_, i); }
Value* Node::GetValueByName(const QORUnicodeString& name) const { return HandOut(FindValue(name.View())); }

Node* Node::Clone() const {
  Node* copy = new Node(kind_, name_);
  for (const StandardValue& value : values_) {
    copy->values_.emplace_back(Value::Make(value->GetDeclaredType(), value->GetValue(), value->GetValueName()));
  }
  for (const StandardNode& node : nodes_) copy->nodes_.emplace_back(node->Clone());
  return copy;
}

HRESULT Node::AddNode(Node* node, int position) {
  if (!node || node->Contains(this)) return E_INVALIDARG;
  Insert(nodes_, node, position);
  return S_OK;
}

HRESULT Node::AddValue(Value* value, int position) {
  if (!value) return E_INVALIDARG;
  Insert(values_, value, position);
  return S_OK;
}

int Node::AddNodeWithValue(const QORUnicodeString& name, Value::Type type, const QORUnicodeString& text,
                           const QORUnicodeString& enumeration, int position) {
  const StandardNode node(new Node(Plain, name));
  const StandardValue value(new Value(type, text, enumeration));
  return SUCCEEDED(node->AddValue(value.get(), -1)) && SUCCEEDED(AddNode(node.get(), position));
}

HRESULT Node::DeleteSubNode(int i) {
  if (i < 0 || i >= GetNumOfNode()) return E_INVALIDARG;
  nodes_.erase(nodes_.begin() + i);
  return S_OK;
}

// -------------------------------------------------------------------------------------------------------------------
// The tree

QORAnnStandardXMLParser::QORAnnStandardXMLParser()
    : root_(new Node(Node::Plain, "Root")),
      enumerations_(new Node(Node::Plain, "Enum")),
      recordTypes_(new Node(Node::Plain, "TypeDef")) {}

HRESULT QORAnnStandardXMLParser::DecodeXML(const QORUnicodeString& textOrPath, int mode) {
  constexpr unsigned options = pugi::parse_default | pugi::parse_ws_pcdata_single;
  pugi::xml_document document;
  pugi::xml_parse_result result;
  if (mode == 0) {
    const View text = textOrPath.View();
    const std::size_t size = text.size() * sizeof(char16_t);
    if (size > 2 * LargestStandardFile) return E_FAIL;
    result = document.load_buffer(text.data(), size, options, pugi::encoding_utf16);
  } else {
    const char* path = textOrPath.ConvertToChar();
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error)) return E_FAIL;
    if (std::filesystem::file_size(path, error) > LargestStandardFile) return E_FAIL;  // also the answer for a failure
    result = document.load_file(path, options);
  }
  const pugi::xml_node element = document.document_element();
  if (!result || element.name() != std::string_view(NodeElements[Node::Plain])) return E_FAIL;

  QORAnnStandardXMLParser read;
  if (!ReadContent(element, {read.root_.get(), read.enumerations_.get(), read.recordTypes_.get()}, 1)) return E_FAIL;
  root_ = std::move(read.root_);
  enumerations_ = std::move(read.enumerations_);
  recordTypes_ = std::move(read.recordTypes_);
  return S_OK;
}

QORUnicodeString QORAnnStandardXMLParser::SaveInText() const { return Write(); }

HRESULT QORAnnStandardXMLParser::SaveInFile(const QORUnicodeString& path) const {
  if (path.IsNull()) return E_INVALIDARG;
  return ReplaceFile(path.ConvertToChar(), Write());
}

std::string QORAnnStandardXMLParser::Write() const {
  pugi::xml_document document;
  pugi::xml_node element = document.append_child(NodeElements[Node::Plain]);
  element.append_attribute("name") = "drafting";
  element.append_attribute("xmlns:std") = StandardNamespace;
  for (const StandardNode* root : {&enumerations_, &recordTypes_, &root_}) WriteContent(**root, element);

  struct Writer : pugi::xml_writer {
    std::string text;
    void write(const void* data, std::size_t size) override { text.append(static_cast<const char*>(data), size); }
  } writer;
  document.save(writer, "  ");
  return std::move(writer.text);
}

int QORAnnStandardXMLParser::GetVersion() const {
  int version = 0;
  if (GetValueWithPath("Root.Version").ConvertToNum(version) && version > 0) return version;

  // What came with each release.
  constexpr struct {
    View path;
    int version;
  } marks[] = {
      {u"Enum.BlankProp", 100},  {u"Root.EngineeringSymbols", 90}, {u"Enum.DimSysAlign", 80},    {u"Root.ViewsSet", 70},
      {u"Root.SheetFormat", 60}, {u"Enum.GenViewsPosMode", 50},    {u"Enum.AuthorizedMode", 40}, {u"Root.Styles", 30},
      {u"Root.Frames", 2},
  };
  for (const auto& mark : marks) {
    if (FindNode(mark.path)) return mark.version;
  }
  return 1;
}

Node* QORAnnStandardXMLParser::FindNode(View path, bool last) const {
  const std::size_t point = path.find(u'.');
  for (const StandardNode* root : {&root_, &enumerations_, &recordTypes_}) {
    if ((*root)->name_.View() != path.substr(0, point)) continue;
    return point == View::npos ? root->get() : (*root)->FindPath(path.substr(point + 1), last);
  }
  return nullptr;
}

Value* QORAnnStandardXMLParser::FindValue(View path) const {
  const auto [parentPath, name] = SplitLastName(path);
  return FindValue(parentPath, name);
}

// A value of the parent, or the one value of a plain node below it.
Value* QORAnnStandardXMLParser::FindValue(View parentPath, View name) const {
  const Node* parent = FindNode(parentPath);
  if (!parent) return nullptr;
  if (Value* value = parent->FindValue(name)) return value;
  const Node* node = parent->Find(name);
  return node && node->kind_ == Node::Plain && node->values_.size() == 1 ? node->values_.front().get() : nullptr;
}

Node* QORAnnStandardXMLParser::GetNodeWithPath(const QORUnicodeString& path) const {
  return HandOut(FindNode(path.View()));
}

QORUnicodeString QORAnnStandardXMLParser::GetValueWithPath(const QORUnicodeString& path) const {
  const Value* value = FindValue(path.View());
  return value ? value->GetValue() : QORUnicodeString();
}

HRESULT QORAnnStandardXMLParser::AddNodeWithPath(const QORUnicodeString& line, int mode) {
  View rest = line.View();
  const std::optional<View> path = TakeField(rest);
  const std::optional<int> position = TakePosition(rest);
  if (!path || !position || rest.empty() || rest.find_first_of(u".:") != View::npos) return E_INVALIDARG;
  Node* parent = FindNode(*path);
  if (!parent) return E_FAIL;

  const Node::Kind kind = parent == enumerations_.get()  ? Node::EnumerationType
                          : parent == recordTypes_.get() ? Node::RecordType
                          : mode == 1                    ? Node::Record
                                                         : Node::Plain;
  if (kind != Node::Record && parent->Find(rest)) return S_FALSE;
  return parent->AddNode(StandardNode(new Node(kind, Text(rest))).get(), *position - 1);
}

HRESULT QORAnnStandardXMLParser::AddValueWithPath(const QORUnicodeString& line, int mode) {
  View rest = line.View();
  const std::optional<View> path = TakeField(rest), name = TakeField(rest), type = TakeField(rest);
  const std::optional<int> position = TakePosition(rest);
  if (!path || !name || !type || !position || name->find(u'.') != View::npos) return E_INVALIDARG;
  const bool isItem = name->empty();
  Node* node = FindNode(*path, mode != 1);
  if (!node) return E_FAIL;
  if (!isItem && (node->FindValue(*name) || node->Find(*name))) return S_FALSE;

  const bool hasOwnNode = !isItem && node->kind_ == Node::Plain;
  const View valueName = !hasOwnNode ? *name : type->starts_with(u"enum.") ? type->substr(5) : View();
  const StandardValue value(Value::Make(Text(*type), Text(rest), Text(valueName)));
  if (!value) return E_INVALIDARG;
  if (!hasOwnNode) return node->AddValue(value.get(), *position - 1);
  const StandardNode holder(new Node(Node::Plain, Text(*name)));
  holder->AddValue(value.get(), -1);
  return node->AddNode(holder.get(), *position - 1);
}

HRESULT QORAnnStandardXMLParser::ChangeValueWithPath(const QORUnicodeString& line) {
  View rest = line.View();
  const std::optional<View> path = TakeField(rest);
  if (!path) return E_INVALIDARG;
  Value* value = FindValue(*path);
  if (!value) {
    const std::optional<View> name = TakeField(rest);
    value = name ? FindValue(*path, *name) : nullptr;
  }
  if (!value) return E_FAIL;
  value->SetValue(Text(rest));
  return S_OK;
}

HRESULT QORAnnStandardXMLParser::DeleteNodeWithPath(const QORUnicodeString& path) {
  const auto [parentPath, name] = SplitLastName(path.View());
  Node* parent = FindNode(parentPath);
  if (!parent) return E_FAIL;
  const auto isFound = [](const void* wanted) { return [wanted](const auto& item) { return item.get() == wanted; }; };
  if (const Node* node = parent->Find(name)) {
    std::erase_if(parent->nodes_, isFound(node));
    return S_OK;
  }
  if (const Value* value = parent->FindValue(name)) {
    std::erase_if(parent->values_, isFound(value));
    return S_OK;
  }
  return E_FAIL;
}

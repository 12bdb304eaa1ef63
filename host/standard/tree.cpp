#include "host/standard/tree.h"

#include <fcntl.h>
#include <iconv.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <limits>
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

// Colours may be written unsigned: 4294967295 is -1.
std::optional<int> ReadInteger(const QORUnicodeString& text) {
  const char* const begin = text.ConvertToChar();
  char* end;
  errno = 0;
  const long long number = std::strtoll(begin, &end, 10);
  if (end == begin || errno || number < std::numeric_limits<int>::min() ||
      number > std::numeric_limits<unsigned>::max())
    return std::nullopt;
  return static_cast<int>(static_cast<unsigned>(number));
}

// Also a fraction: a minute is 1/60 of a degree.
std::optional<double> ReadReal(const QORUnicodeString& text) {
  double number, divisor;
  if (!text.ConvertToNum(number)) return std::nullopt;
  const int slash = text.SearchSubString("/");
  const bool isFraction = slash > 0 && text.GetSubString(slash + 1).ConvertToNum(divisor) && divisor != 0;
  return isFraction ? number / divisor : number;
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

constexpr std::string_view Blanks = " \t\r\n";
bool IsBlank(std::string_view text) { return text.find_first_not_of(Blanks) == text.npos; }

// Without the line ends and indentation that programs put around a value which they write on a line of its own.
std::string_view WithoutLayout(std::string_view text) {
  const std::size_t start = text.find_first_not_of(Blanks), end = text.find_last_not_of(Blanks) + 1;
  const bool hasOwnLine =
      start != text.npos && text.substr(0, start).find('\n') != text.npos && text.substr(end).find('\n') != text.npos;
  return hasOwnLine ? text.substr(start, end - start) : text;
}

bool ReadValue(const pugi::xml_node& element, int type, Node& holder) {
  std::string text;
  for (const pugi::xml_node& part : element.children()) {
    if (part.type() == pugi::node_element) return false;
    if (part.type() == pugi::node_pcdata || part.type() == pugi::node_cdata) text += part.value();
  }
  const StandardValue value(Value::Make(element.attribute("type").as_string(PlainTypes[type]),
                                        std::string(WithoutLayout(text)), element.attribute("name").as_string()));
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

// -------------------------------------------------------------------------------------------------------------------
// Bytes

enum Problem : std::size_t { NoProblem, NotReadable, UnknownEncoding, OwnEntities, NoStandard };
constexpr const char* Problems[] = {"", "There is no such file, or it is larger than any standard",
                                    "The standard file has an encoding that can't be read",
                                    "The standard file has entities of its own", "This is no standard file"};

std::optional<std::string> ToUTF8(std::string_view bytes, const std::string& encoding) {
  const iconv_t converter = ::iconv_open("UTF-8", encoding.c_str());
  if (converter == reinterpret_cast<iconv_t>(-1)) return std::nullopt;
  std::string text(4 * bytes.size(), '\0');  // no character takes more
  char *from = const_cast<char*>(bytes.data()), *to = text.data();
  std::size_t left = bytes.size(), room = text.size();
  const bool isWhole = ::iconv(converter, &from, &left, &to, &room) != static_cast<std::size_t>(-1);
  ::iconv_close(converter);
  text.resize(text.size() - room);
  return isWhole ? std::optional(std::move(text)) : std::nullopt;
}

// As the first bytes or the XML declaration say.
std::optional<std::string> Decode(std::string bytes) {
  constexpr std::pair<std::string_view, const char*> marks[] = {
      {{"\xFF\xFE\0\0", 4}, "UTF-32LE"}, {{"\0\0\xFE\xFF", 4}, "UTF-32BE"}, {"\xFF\xFE", "UTF-16LE"},
      {"\xFE\xFF", "UTF-16BE"},          {{"<\0", 2}, "UTF-16LE"},          {{"\0<", 2}, "UTF-16BE"}};
  for (const auto& [mark, encoding] : marks)
    if (bytes.starts_with(mark)) return ToUTF8(bytes, encoding);
  const std::string_view declaration = std::string_view(bytes).substr(0, bytes.find("?>"));
  constexpr std::string_view attribute = "encoding";
  const std::size_t declared =
      declaration.find("<?xml") == declaration.npos ? declaration.npos : declaration.find(attribute);
  const std::size_t start = declared == declaration.npos ? declared : declaration.find_first_of("\"'", declared);
  if (start == declaration.npos) return bytes;
  std::string encoding(declaration.substr(start + 1, declaration.find(declaration[start], start + 1) - start - 1));
  for (char& c : encoding) c = static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
  return encoding == "UTF-8" ? std::optional(std::move(bytes)) : ToUTF8(bytes, encoding);
}

// Whether it refers to text that its document type, or another file, would have to give.
bool HasOwnEntities(std::string_view text) {
  constexpr std::pair<std::string_view, std::string_view> literal[] = {
      {"<!--", "-->"}, {"<![CDATA[", "]]>"}, {"<?", "?>"}};
  constexpr std::string_view known[] = {"amp", "lt", "gt", "quot", "apos"};
  for (std::size_t at = text.find_first_of("<&"); at < text.size(); at = text.find_first_of("<&", at + 1)) {
    const std::string_view rest = text.substr(at);
    for (const auto& [start, end] : literal)
      if (rest.starts_with(start)) at = std::min(text.find(end, at), text.size());
    if (rest.front() != '&') continue;
    const std::size_t length = rest.find_first_of(" \t\r\n<&;", 1);
    if (length == rest.npos || length == 1 || rest[length] != ';' || rest[1] == '#') continue;
    if (std::ranges::find(known, rest.substr(1, length - 1)) == std::end(known)) return true;
  }
  return false;
}

std::optional<std::string> ReadFile(const std::string& path) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error) ||
      std::filesystem::file_size(path, error) > LargestStandardFile)  // also the answer for a failure
    return std::nullopt;
  std::ifstream file(path, std::ios::binary);
  std::string bytes{std::istreambuf_iterator<char>(file), {}};
  return file.bad() || !file.is_open() ? std::nullopt : std::optional(std::move(bytes));
}

// The one element of a document, with nothing but comments around it. Empty: it has another form.
pugi::xml_node GetOutermostElement(const pugi::xml_document& document) {
  pugi::xml_node found;
  for (const pugi::xml_node& part : document.children()) {
    const bool isText = part.type() == pugi::node_pcdata || part.type() == pugi::node_cdata;
    if ((isText && !IsBlank(part.value())) || (part.type() == pugi::node_element && found)) return {};
    if (part.type() == pugi::node_element) found = part;
  }
  return found;
}

// Without the control characters that no XML reader takes, not even escaped.
std::string ToXML(const QORUnicodeString& text) {
  std::string written = text.ConvertToChar();
  std::erase_if(written, [](unsigned char c) { return c < ' ' && c != '\t' && c != '\n' && c != '\r'; });
  return written;
}

void WriteContent(const Node& node, pugi::xml_node element) {
  for (int i = 0; i < node.GetNumOfValue(); ++i) {
    const StandardValue value(node.GetValue(i));
    const QORUnicodeString name = value->GetValueName(), declaredType = value->GetDeclaredType();
    pugi::xml_node child = element.append_child(ValueElements[value->GetType()]);
    if (!name.IsNull()) child.append_attribute("name") = ToXML(name).c_str();
    if (!(declaredType == PlainTypes[value->GetType()])) child.append_attribute("type") = ToXML(declaredType).c_str();
    if (!value->GetValue().IsNull()) child.text() = ToXML(value->GetValue()).c_str();
  }
  for (int i = 0; i < node.GetNumOfNode(); ++i) {
    const StandardNode subNode(node.GetNode(i));
    pugi::xml_node child = element.append_child(NodeElements[subNode->GetKind()]);
    child.append_attribute("name") = ToXML(subNode->GetNodeName()).c_str();
    WriteContent(*subNode, child);
  }
}

class File {
 public:
  explicit File(const std::string& path) : descriptor_(::open(path.c_str(), O_CREAT | O_RDWR | O_NOFOLLOW, 0666)) {}
  File(const File&) = delete;
  ~File() {
    if (descriptor_ >= 0) ::close(descriptor_);
  }

  // Waits until nobody else writes. False when the path leads to another file by then.
  bool Lock(const std::string& path) const {
    struct stat own, present;
    return ::flock(descriptor_, LOCK_EX) == 0 && ::fstat(descriptor_, &own) == 0 &&
           ::lstat(path.c_str(), &present) == 0 && own.st_ino == present.st_ino && own.st_dev == present.st_dev;
  }
  bool IsOpen() const { return descriptor_ >= 0; }
  // True when all of it has reached the disk.
  bool Write(std::string_view content) const {
    if (::ftruncate(descriptor_, 0) != 0) return false;
    while (!content.empty()) {
      const ssize_t written = ::write(descriptor_, content.data(), content.size());
      if (written <= 0) return false;
      content.remove_prefix(static_cast<std::size_t>(written));
    }
    return ::fsync(descriptor_) == 0;
  }

 private:
  int descriptor_;
};

// Writes beside the target, then takes its place: whoever reads the path finds the old file or the whole new one. The
// name beside it is always the same, so that a run that is killed leaves nothing that the next one doesn't take over.
HRESULT ReplaceFile(const std::string& path, const std::string& content) {
  namespace fs = std::filesystem;
  std::error_code error;
  const fs::path target = fs::is_symlink(path, error) ? fs::weakly_canonical(path, error) : fs::path(path);
  const fs::file_status status = fs::status(target, error);
  if (fs::exists(status) && !fs::is_regular_file(status)) return E_FAIL;

  const std::string name = target.filename(), temporary = target.parent_path() / ("." + name + ".saving");
  for (;;) {
    const File file(temporary);
    if (!file.IsOpen()) return E_FAIL;
    if (!file.Lock(temporary)) continue;
    bool done = file.Write(content);
    if (done && fs::exists(status)) fs::permissions(temporary, status.permissions(), error);
    if (done) {
      fs::rename(temporary, target, error);
      done = !error;
    }
    if (!done) fs::remove(temporary, error);
    return done ? S_OK : E_FAIL;
  }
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
  // Numbers and items of enumerations may have blanks around them.
  constexpr View blanks = u" \t\r\n";
  View content = text.View();
  if (*type != Text) {
    content.remove_prefix(std::min(content.find_first_not_of(blanks), content.size()));
    content = content.substr(0, content.find_last_not_of(blanks) + 1);
  }
  auto* value = new Value(*type, ::Text(content), name);
  value->declaredType_ = declaredType;
  return value;
}

void Value::SetValue(const QORUnicodeString& text) {
  text_ = text;
  numbers_.reset();
}

std::optional<double> Value::GetNumber(int k) const {
  if (!numbers_) {
    Numbers& numbers = numbers_.emplace();
    QORToken parts(text_);
    if (declaredType_.View() == u"color")
      for (auto& number : numbers) number = ReadInteger(parts.GetNextToken(" "));
    else if (type_ == Integer)
      numbers[0] = ReadInteger(text_);
    else if (type_ == Real)
      numbers[0] = ReadReal(text_);
  }
  return k >= 0 && k < static_cast<int>(numbers_->size()) ? (*numbers_)[k] : std::nullopt;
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

// "Styles.Ra 3.2" is the node "Ra 3.2" where there is no "Ra 3" with a "2" in it.
template <class Search>
auto Node::FindByPath(View path, const Search& find) const -> decltype(find(*this, path)) {
  for (std::size_t point = path.find(u'.'); point != View::npos; point = path.find(u'.', point + 1)) {
    const Node* sub = Find(path.substr(0, point));
    if (!sub) continue;
    if (const auto found = sub->FindByPath(path.substr(point + 1), find)) return found;
  }
  return find(*this, path);
}

Node* Node::FindPath(View path, bool last) const {
  return FindByPath(path, [last](const Node& parent, View name) { return parent.Find(name, last); });
}

Value* Node::FindValue(View name) const {
  const auto found = std::find_if(values_.begin(), values_.end(),
                                  [name](const StandardValue& value) { return value->GetValueName().View() == name; });
  return found == values_.end() ? nullptr : found->get();
}

// A value of the parent, or the one value of a plain node below it.
Value* Node::FindValuePath(View path) const {
  return FindByPath(path, [](const Node& parent, View name) {
    if (Value* value = parent.FindValue(name)) return value;
    const Node* node = parent.Find(name);
    return node && node->kind_ == Plain && node->values_.size() == 1 ? node->values_.front().get() : nullptr;
  });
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

void Node::SetNodeName(const QORUnicodeString& name) {
  name_ = name;
  ++shapeCount_;
}

QORUnicodeString Node::GetValueWithPath(const QORUnicodeString& path) const {
  const Value* value = FindValuePath(path.View());
  return value ? value->GetValue() : QORUnicodeString();
}

HRESULT Node::ChangeValueWithPath(const QORUnicodeString& path, const QORUnicodeString& text) {
  Value* value = FindValuePath(path.View());
  if (!value) return E_FAIL;
  value->SetValue(text);
  return S_OK;
}

HRESULT Node::AddValueOfType(const QORUnicodeString& name, const QORUnicodeString& declaredType,
                             const QORUnicodeString& text, int position) {
  const bool isItem = name.IsNull(), hasOwnNode = !isItem && kind_ == Plain;
  if (!isItem && (FindValue(name.View()) || Find(name.View()))) return S_FALSE;
  const View type = declaredType.View();
  const View valueName = !hasOwnNode ? name.View() : type.starts_with(u"enum.") ? type.substr(5) : View();
  const StandardValue value(Value::Make(declaredType, text, Text(valueName)));
  if (!value) return E_INVALIDARG;
  if (!hasOwnNode) return AddValue(value.get(), position);
  const StandardNode holder(new Node(Plain, name));
  holder->AddValue(value.get(), -1);
  return AddNode(holder.get(), position);
}

HRESULT Node::DeleteNodeWithPath(const QORUnicodeString& path) {
  const auto erase = [](auto& items, const auto* found) {
    if (found) std::erase_if(items, [found](const auto& item) { return item.get() == found; });
    return found != nullptr;
  };
  const bool isDeleted = FindByPath(path.View(), [&erase](const Node& parent, View name) {
    Node& owner = const_cast<Node&>(parent);  // a part of this one, which may change
    return erase(owner.nodes_, owner.Find(name)) || erase(owner.values_, owner.FindValue(name));
  });
  ++shapeCount_;
  return isDeleted ? S_OK : E_FAIL;
}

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
  ++shapeCount_;
  return S_OK;
}

HRESULT Node::AddValue(Value* value, int position) {
  if (!value) return E_INVALIDARG;
  Insert(values_, value, position);
  ++shapeCount_;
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
  ++shapeCount_;
  return S_OK;
}

// -------------------------------------------------------------------------------------------------------------------
// The tree

QORAnnStandardXMLParser::QORAnnStandardXMLParser()
    : root_(new Node(Node::Plain, "Root")),
      enumerations_(new Node(Node::Plain, "Enum")),
      recordTypes_(new Node(Node::Plain, "TypeDef")) {}

std::unique_ptr<QORAnnStandardXMLParser> QORAnnStandardXMLParser::Clone() const {
  auto copy = std::make_unique<QORAnnStandardXMLParser>();
  copy->root_.reset(root_->Clone());
  copy->enumerations_.reset(enumerations_->Clone());
  copy->recordTypes_.reset(recordTypes_->Clone());
  return copy;
}

HRESULT QORAnnStandardXMLParser::DecodeXML(const QORUnicodeString& textOrPath, int mode) {
  const auto refuse = [this](Problem problem) {
    problem_ = Problems[problem];
    return E_FAIL;
  };
  std::optional<std::string> text;
  if (mode == 0) {
    if (textOrPath.View().size() <= LargestStandardFile) text = textOrPath.ConvertToChar();
    if (!text || textOrPath.View().find(u'\0') != View::npos) return refuse(NoStandard);
  } else {
    text = ReadFile(textOrPath.ConvertToChar());
    if (!text) return refuse(NotReadable);
    text = Decode(std::move(*text));
    if (!text) return refuse(UnknownEncoding);
  }
  if (HasOwnEntities(*text)) return refuse(OwnEntities);

  constexpr unsigned options = pugi::parse_default | pugi::parse_ws_pcdata_single | pugi::parse_fragment;
  pugi::xml_document document;
  const bool isRead = text->find('\0') == text->npos &&
                      document.load_buffer_inplace(text->data(), text->size(), options, pugi::encoding_utf8);
  const pugi::xml_node element = isRead ? GetOutermostElement(document) : pugi::xml_node();
  if (element.name() != std::string_view(NodeElements[Node::Plain])) return refuse(NoStandard);

  QORAnnStandardXMLParser read;
  if (!ReadContent(element, {read.root_.get(), read.enumerations_.get(), read.recordTypes_.get()}, 1))
    return refuse(NoStandard);
  problem_ = "";
  root_ = std::move(read.root_);
  enumerations_ = std::move(read.enumerations_);
  recordTypes_ = std::move(read.recordTypes_);
  ++Node::shapeCount_;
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

Node* QORAnnStandardXMLParser::FindRoot(View& path) const {
  const View name = path.substr(0, path.find(u'.'));
  path.remove_prefix(std::min(path.size(), name.size() + 1));
  for (const StandardNode* root : {&root_, &enumerations_, &recordTypes_})
    if ((*root)->name_.View() == name) return root->get();
  return nullptr;
}

Node* QORAnnStandardXMLParser::FindNode(View path, bool last) const {
  const bool isRoot = path.find(u'.') == View::npos;
  Node* root = FindRoot(path);
  return root && !isRoot ? root->FindPath(path, last) : root;
}

Value* QORAnnStandardXMLParser::FindValue(View path) const {
  const Node* root = FindRoot(path);
  return root && !path.empty() ? root->FindValuePath(path) : nullptr;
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
  Node* node = FindNode(*path, mode != 1);
  return node ? node->AddValueOfType(Text(*name), Text(*type), Text(rest), *position - 1) : E_FAIL;
}

HRESULT QORAnnStandardXMLParser::ChangeValueWithPath(const QORUnicodeString& line) {
  View rest = line.View();
  const std::optional<View> path = TakeField(rest);
  if (!path) return E_INVALIDARG;
  Value* value = FindValue(*path);
  if (!value) {
    const std::optional<View> name = TakeField(rest);
    const Node* node = name ? FindNode(*path) : nullptr;
    value = node ? node->FindValuePath(*name) : nullptr;
  }
  if (!value) return E_FAIL;
  value->SetValue(Text(rest));
  return S_OK;
}

HRESULT QORAnnStandardXMLParser::DeleteNodeWithPath(const QORUnicodeString& path) {
  View rest = path.View();
  Node* root = FindRoot(rest);
  return root && !rest.empty() ? root->DeleteNodeWithPath(Text(rest)) : E_FAIL;
}

/*
 * Holds a drafting standard as a tree of reference-counted nodes and values under three roots: the
 * content, the enumerations and the record types. The first name of a dotted path picks the root,
 * and the nodes follow the rest. Edit lines, whose fields are parted by colons, are cut up here
 * and turned into calls on the nodes. The Find functions answer with borrowed pointers, while the
 * Get functions that return a node or a value add a reference for the caller. Changes of the
 * structure raise a count shared by all nodes; a new text in a value doesn't.
 */
#include "host/standard/tree.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <limits>

#include "host/standard/file.h"

namespace {

using Node = QORAnnStandardXMLNode;
using Value = QORAnnStandardXMLValue;
using View = std::u16string_view;

QORUnicodeString Text(View view) { return QORUnicodeString(view.data(), static_cast<int>(view.size())); }

// A colour counts as an integer, and a float may carry a suffix after its point. An undeclared
// type gives nothing, which makes Value::Make answer null.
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
  // The range runs from the lowest int to the highest unsigned, so both spellings pass: 2147483648
  // becomes -2147483648. Text without a number leaves end at begin and gives nothing; what follows
  // the digits is ignored.
  if (end == begin || errno || number < std::numeric_limits<int>::min() ||
      number > std::numeric_limits<unsigned>::max())
    return std::nullopt;
  return static_cast<int>(static_cast<unsigned>(number));
}

// Also a fraction: a minute is 1/60 of a degree.
std::optional<double> ReadReal(const QORUnicodeString& text) {
  double number, divisor;
  // For "1/60" this conversion has to stop at the slash and give 1; the divisor 60 then makes it
  // 0.01667. With a divisor that is zero or no number, the first number stands alone.
  if (!text.ConvertToNum(number)) return std::nullopt;
  const int slash = text.SearchSubString("/");
  const bool isFraction = slash > 0 && text.GetSubString(slash + 1).ConvertToNum(divisor) && divisor != 0;
  return isFraction ? number / divisor : number;
}

// Positions from 0; any other than that of an element appends.
template <class Items, class Item>
void Insert(Items& items, Item* item, int position) {
  // The smart pointer made below takes over a reference without adding one, so the list's own is
  // added first. The caller keeps its reference.
  item->AddRef();
  const bool inside = position >= 0 && position < static_cast<int>(items.size());
  items.emplace(inside ? items.begin() + position : items.end(), item);
}

// Turns a borrowed pointer into one that the caller must release; null stays null.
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
  // "Root.Styles:Text:2" gives "Root.Styles" and leaves "Text:2". Without a colon the line stays
  // whole, so a later field can't be found either.
  const std::size_t colon = line.find(u':');
  if (colon == View::npos) return std::nullopt;
  const View field = line.substr(0, colon);
  line.remove_prefix(colon + 1);
  return field;
}

// Cuts off the last colon and the number behind it.
std::optional<int> TakePosition(View& line) {
  // One comma may end an edit line. "Text:2," gives 2 and leaves "Text".
  if (line.ends_with(u',')) line.remove_suffix(1);
  const std::size_t colon = line.rfind(u':');
  if (colon == View::npos) return std::nullopt;
  const View digits = line.substr(colon + 1);
  // Nine digits at most, so the sum below can't overflow an int: 999999999 still fits.
  if (digits.empty() || digits.size() > 9) return std::nullopt;
  int position = 0;
  for (char16_t digit : digits) {
    if (digit < u'0' || digit > u'9') return std::nullopt;
    position = position * 10 + (digit - u'0');
  }
  line = line.substr(0, colon);
  return position;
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
    // In a text of blanks alone both searches find nothing: the first is capped at the size, and
    // the second wraps from npos to 0. The content is then empty.
    content.remove_prefix(std::min(content.find_first_not_of(blanks), content.size()));
    content = content.substr(0, content.find_last_not_of(blanks) + 1);
  }
  auto* value = new Value(*type, ::Text(content), name);
  // The constructor knows just the plain type. The declared one is put back so that a colour is
  // still read as one and Clone can make the same value again.
  value->declaredType_ = declaredType;
  return value;
}

void Value::SetValue(const QORUnicodeString& text) {
  text_ = text;
  // Without this, GetNumber would go on answering from the former text.
  numbers_.reset();
}

std::optional<double> Value::GetNumber(int k) const {
  // The text is read at the first question and the outcome kept, even when it holds no number.
  // Texts and enumerations keep empty places.
  if (!numbers_) {
    Numbers& numbers = numbers_.emplace();
    QORToken parts(text_);
    // Tested before the integers, because a colour is of that type too but has several numbers,
    // parted by blanks. Other values have just number 0.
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
  // Kept in a local, since the member is gone once the object has deleted itself.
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

// Names may repeat within a node, as records do, so the caller chooses the first or the last one.
// The answer is borrowed.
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
  // Each point in turn is tried as the end of the first name, the shortest name first, and the
  // rest is searched in that node. If this fails, a longer name is tried, and at last the whole
  // path as one name. For "Ra 3.2", "Ra 3" is tried before "Ra 3.2". What `find` returns must test
  // as false when it finds nothing.
  for (std::size_t point = path.find(u'.'); point != View::npos; point = path.find(u'.', point + 1)) {
    const Node* sub = Find(path.substr(0, point));
    if (!sub) continue;
    if (const auto found = sub->FindByPath(path.substr(point + 1), find)) return found;
  }
  return find(*this, path);
}

Node* Node::FindPath(View path, bool last) const {
  // The choice of first or last holds for the final name alone; on the way there, FindByPath calls
  // Find without it.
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
    // A value of this node goes before a node of the same name. A record, or a plain node with no
    // value or several, gives null, since it has no single value to stand for it.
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
  // Mode 1 takes the first of several nodes with the same name, other modes the last.
  return HandOut(FindPath(path.View(), mode != 1));
}
Node* Node::GetDefaultNode() const {
  Node* named = Find(u"Default");
  // GetNode adds its own reference, so HandOut is needed for the named node alone. Without any
  // nodes the answer is null.
  return named ? HandOut(named) : GetNode(0);
}
Value* Node::GetValue(int i) const { return ItemAt(values_, i); }
Value* Node::GetValueByName(const QORUnicodeString& name) const { return HandOut(FindValue(name.View())); }

void Node::SetNodeName(const QORUnicodeString& name) {
  name_ = name;
  // A new name changes where paths lead, so it counts as a change of structure.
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
  // A value without a name is an item and goes straight into this node. A named one gets a plain
  // node of its own if this node is plain; other kinds keep it as a direct value under its name.
  const bool isItem = name.IsNull(), hasOwnNode = !isItem && kind_ == Plain;
  // Comes before the type is looked at: a name already in use gives S_FALSE even with an unknown
  // type.
  if (!isItem && (FindValue(name.View()) || Find(name.View()))) return S_FALSE;
  const View type = declaredType.View();
  // In a node of its own the value doesn't repeat the name: "enum.Align" names it "Align", and
  // other types leave it unnamed.
  const View valueName = !hasOwnNode ? name.View() : type.starts_with(u"enum.") ? type.substr(5) : View();
  const StandardValue value(Value::Make(declaredType, text, Text(valueName)));
  if (!value) return E_INVALIDARG;
  if (!hasOwnNode) return AddValue(value.get(), position);
  const StandardNode holder(new Node(Plain, name));
  // The holder has this one value, which is what lets FindValuePath reach it by the holder's name.
  // The position is used for the holder among the nodes.
  holder->AddValue(value.get(), -1);
  return AddNode(holder.get(), position);
}

HRESULT Node::DeleteNodeWithPath(const QORUnicodeString& path) {
  const auto erase = [](auto& items, const auto* found) {
    // Compared by address and not by name, so that others of the same name stay.
    if (found) std::erase_if(items, [found](const auto& item) { return item.get() == found; });
    return found != nullptr;
  };
  const bool isDeleted = FindByPath(path.View(), [&erase](const Node& parent, View name) {
    Node& owner = const_cast<Node&>(parent);  // a part of this one, which may change
    // A node goes first; a value of that name is deleted just when there is no such node.
    // Returning true ends the search, so one path deletes one part.
    return erase(owner.nodes_, owner.Find(name)) || erase(owner.values_, owner.FindValue(name));
  });
  ++shapeCount_;
  return isDeleted ? S_OK : E_FAIL;
}

Node* Node::Clone() const {
  Node* copy = new Node(kind_, name_);
  for (const StandardValue& value : values_) {
    // Made anew from the declared type and the text, so the copy shares nothing with the source
    // and reads its numbers itself.
    copy->values_.emplace_back(Value::Make(value->GetDeclaredType(), value->GetValue(), value->GetValueName()));
  }
  for (const StandardNode& node : nodes_) copy->nodes_.emplace_back(node->Clone());
  return copy;
}

HRESULT Node::AddNode(Node* node, int position) {
  // Adding a node to itself or to a part of itself would close a loop: Contains and Clone would
  // never end, and the references would never fall to zero.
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

// Gives 1 when both additions succeed, otherwise 0. Unlike AddValueOfType it doesn't look for a
// node of the same name.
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

StandardRoots QORAnnStandardXMLParser::GetRoots() const {
  return {root_.get(), enumerations_.get(), recordTypes_.get()};
}

HRESULT QORAnnStandardXMLParser::DecodeXML(const QORUnicodeString& textOrPath, int mode) {
  // Reads into a separate parser, so a failure halfway leaves this tree untouched. An empty
  // problem text means success.
  QORAnnStandardXMLParser read;
  problem_ = mode == 0 ? ReadStandardText(textOrPath, read.GetRoots())
                       : ReadStandardFile(textOrPath.ConvertToChar(), read.GetRoots());
  if (*problem_) return E_FAIL;
  // This releases the old roots: borrowed pointers into the former tree don't hold beyond it, and
  // the count below tells of the change.
  root_ = std::move(read.root_);
  enumerations_ = std::move(read.enumerations_);
  recordTypes_ = std::move(read.recordTypes_);
  ++Node::shapeCount_;
  return S_OK;
}

QORUnicodeString QORAnnStandardXMLParser::SaveInText() const { return WriteStandard(GetRoots()); }

HRESULT QORAnnStandardXMLParser::SaveInFile(const QORUnicodeString& path) const {
  if (path.IsNull()) return E_INVALIDARG;
  return ReplaceFile(path.ConvertToChar(), WriteStandard(GetRoots()));
}

int QORAnnStandardXMLParser::GetVersion() const {
  int version = 0;
  // A positive number written in the standard decides; otherwise the marks do.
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
  // The marks must stand from the newest to the oldest, as the first one found decides. A tree
  // with both Root.Styles and Root.Frames, and none of the higher marks, is 30 and not 2.
  for (const auto& mark : marks) {
    if (FindNode(mark.path)) return mark.version;
  }
  return 1;
}

Node* QORAnnStandardXMLParser::FindRoot(View& path) const {
  const View name = path.substr(0, path.find(u'.'));
  // Cuts the root's name and its point off the caller's path: "Root.Styles.Text" leaves
  // "Styles.Text". A lone "Root" has no point to cut, hence the minimum.
  path.remove_prefix(std::min(path.size(), name.size() + 1));
  for (const StandardNode* root : {&root_, &enumerations_, &recordTypes_})
    if ((*root)->name_.View() == name) return root->get();
  return nullptr;
}

Node* QORAnnStandardXMLParser::FindNode(View path, bool last) const {
  // Must be found out before FindRoot shortens the path. Afterwards "Root.Styles" has no point
  // left either and would pass for a root.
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
  // A point or a colon in the name would be taken for a separator in later paths and edit lines.
  if (!path || !position || rest.empty() || rest.find_first_of(u".:") != View::npos) return E_INVALIDARG;
  Node* parent = FindNode(*path);
  if (!parent) return E_FAIL;

  // The parent decides first: right below the enumerations and the record types the mode has no
  // say.
  const Node::Kind kind = parent == enumerations_.get()  ? Node::EnumerationType
                          : parent == recordTypes_.get() ? Node::RecordType
                          : mode == 1                    ? Node::Record
                                                         : Node::Plain;
  // Records may share a name; for the other kinds a second one is refused without an error.
  if (kind != Node::Record && parent->Find(rest)) return S_FALSE;
  // Positions in edit lines count from 1, so 2 becomes 1 here, and 0 becomes -1, which appends.
  // The temporary keeps the new node alive until AddNode has its own reference.
  return parent->AddNode(StandardNode(new Node(kind, Text(rest))).get(), *position - 1);
}

HRESULT QORAnnStandardXMLParser::AddValueWithPath(const QORUnicodeString& line, int mode) {
  View rest = line.View();
  const std::optional<View> path = TakeField(rest), name = TakeField(rest), type = TakeField(rest);
  // Taken from the end, so the text may hold colons itself: "Root.Styles:Note:string:a:b:1" has
  // the text "a:b" and the position 1.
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
  // Two forms are understood: "Root.Styles.Ratio:1.5", and "Root.Styles:Ratio:1.5" when the first
  // field leads to no value. What remains is the new text, with any colons in it.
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
  // A root can't be deleted: its name alone leaves an empty rest and gives E_FAIL.
  return root && !rest.empty() ? root->DeleteNodeWithPath(Text(rest)) : E_FAIL;
}

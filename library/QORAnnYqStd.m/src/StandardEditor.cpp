/*
 * Edits the XML tree of a drafting standard through the parser that holds it: adds styles,
 * enumerations, record types and records, and changes, copies or deletes what is there. The
 * content to add comes as lines, each with a condition that Holds checks against conditions_, so
 * one list can serve several standards. The constructor sets conditions_ from the parent standard,
 * the update mode and the font, and AddStyle adds the kind of style for a while. Lines end up in
 * Add for a node, which reads their text and calls itself for nested lines.
 */
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"

namespace {

// Within a group one matching bit is enough, but every group that a condition mentions must match.
// A new condition bit has to be put in a group here, or Holds ignores it.
constexpr unsigned Groups[] = {
    ForAllFour | ForUnknown,
    WhenUpdating | WhenKeeping,
    WithDraftingFont | WithOtherFont,
    InDistance | InAngle | InRadius | InDiameter | InChamfer | InProjection | InSection,
};

unsigned ParentStandardCondition(const QORUnicodeString& name) {
  if (name == DftStandardName_ANSI) return ForANSI;
  if (name == DftStandardName_ASME) return ForASME;
  if (name == DftStandardName_ISO) return ForISO;
  if (name == DftStandardName_JIS) return ForJIS;
  return ForUnknown;
}

QORUnicodeString ToText(std::string_view text) { return std::string(text); }

// Adds a reference because StandardNode takes over the one it is given, as it does with the nodes
// returned by the getters.
StandardNode Share(QORAnnStandardXMLNode& node) {
  node.AddRef();
  return StandardNode(&node);
}

// Returns the existing child where it stands, without moving it; position matters only for a new
// one. Positions are passed on less one: 1 becomes 0, and the default 0 becomes -1.
StandardNode FindOrAdd(QORAnnStandardXMLNode& parent, std::string_view name, int position = 0) {
  StandardNode node(parent.GetNodeByName(ToText(name)));
  if (!node) {
    node.reset(new QORAnnStandardXMLNode(QORAnnStandardXMLNode::Plain, ToText(name)));
    parent.AddNode(node.get(), position - 1);
  }
  return node;
}

}  // namespace

StandardEditor::StandardEditor(QORAnnStandardXMLParser& parser, const QORUnicodeString& parentStandard,
                               bool updateDefaults)
    : parser_(parser),
      conditions_(ParentStandardCondition(parentStandard) | (updateDefaults ? WhenUpdating : WhenKeeping)) {
  // Needs the standard in conditions_ already, since Holds looks at it; the font is read only for
  // the standards in ForISOAndJIS. Exactly one of the two font bits is then set.
  const bool draftingFont = Holds(ForISOAndJIS) && Text("Root.Styles.Text.Default.Font.Name") == "KW ISO 1 (OpenType)";
  conditions_ |= draftingFont ? WithDraftingFont : WithOtherFont;
}

// For example, ForISO | ForJIS | WhenUpdating holds for an ISO standard being updated, but neither
// for ANSI nor when defaults are kept. A condition without bits from any group holds.
bool StandardEditor::Holds(unsigned condition) const {
  for (unsigned group : Groups) {
    if ((condition & group) && !(condition & group & conditions_)) return false;
  }
  return true;
}

void StandardEditor::Add(const std::string& node, StandardLines lines) {
  // Does nothing if the path does not exist.
  if (const StandardNode found = Node(node)) Add(*found, lines);
}

void StandardEditor::Add(QORAnnStandardXMLNode& node, StandardLines lines) {
  for (const StandardLine& line : lines) {
    if (!Holds(line.condition)) continue;
    // The text is either a name, which makes a node, or name:type:value. "Font.Size:double:3.5"
    // splits at 9 and 16 into Size, double and 3.5 under the node Font. The name is cut off before
    // dots are searched, so the dot in 3.5 does no harm, and further colons belong to the value.
    const size_t nameEnd = line.text.find(':');
    std::string_view name = line.text.substr(0, nameEnd);
    StandardNode parent = Share(node);
    for (size_t point; (point = name.find('.')) != name.npos; name.remove_prefix(point + 1))
      parent = FindOrAdd(*parent, name.substr(0, point));
    if (nameEnd == line.text.npos) {
      // The lines below go into the node just found or added, with their own conditions.
      Add(*FindOrAdd(*parent, name, line.position), line.below);
      continue;
    }
    const size_t typeEnd = line.text.find(':', nameEnd + 1);
    parent->AddValueOfType(ToText(name), ToText(line.text.substr(nameEnd + 1, typeEnd - nameEnd - 1)),
                           ToText(line.text.substr(typeEnd + 1)), line.position - 1);
  }
}

void StandardEditor::AddStyle(const std::string& kind, StandardLines lines, unsigned kindCondition, int position) {
  // Order matters: Add by path needs the kind before Default can go in, and Default before the
  // lines.
  Add("Root.Styles", {{kind, Always, position}});
  Add("Root.Styles." + kind, {{"Default", Always, 1}});
  // Set only while the lines are added, so that lines for, say, InRadius hold for this kind and
  // not for the next one.
  conditions_ |= kindCondition;
  Add("Root.Styles." + kind + ".Default", lines);
  conditions_ &= ~kindCondition;
}

void StandardEditor::AddToStyles(std::initializer_list<const char*> kinds, const std::string& node,
                                 StandardLines lines) {
  for (const char* kind : kinds)
    ForEachStyle(kind, [&](QORAnnStandardXMLNode& style) {
      // An empty path means the style itself; a style that lacks the given place is skipped.
      if (const StandardNode place = node.empty() ? Share(style) : StandardNode(style.GetNodeWithPath(node)))
        Add(*place, lines);
    });
}

void StandardEditor::AddEnumerations(StandardLines lines) {
  for (const StandardLine& line : lines) {
    if (!Holds(line.condition)) continue;
    const std::string text(line.text), name = text.substr(0, text.find(':'));
    parser_.AddNodeWithPath("Enum:" + name + ":" + std::to_string(line.position), 0);
    // Adds one value for each part between bars. "Side:Left|Right" has 15 characters: start 5 and
    // end 9 give Left, start 10 and end 15 give Right, and start 16 stops the loop. A line without
    // a colon adds only the node.
    for (size_t start = name.size() + 1, end; start <= text.size(); start = end + 1) {
      end = std::min(text.find('|', start), text.size());
      parser_.AddValueWithPath("Enum." + name + "::string:" + text.substr(start, end - start) + ":0", 1);
    }
  }
}

void StandardEditor::AddRecordType(const std::string& type, StandardLines fields) {
  parser_.AddNodeWithPath("TypeDef:" + type + ":0", 0);
  Add("TypeDef." + type, fields);
}

void StandardEditor::AddRecord(const std::string& list, const std::string& type, StandardLines values) {
  // The record must exist before ExtendRecord looks it up by type and fills it.
  parser_.AddNodeWithPath(list + ":" + type + ":0", 1);
  ExtendRecord(list, type, values);
}

void StandardEditor::ExtendRecord(const std::string& list, const std::string& type, StandardLines values) {
  const StandardNode records = Node(list);
  if (const StandardNode last(records ? records->GetNodeWithPath(type, 0) : nullptr); last) Add(*last, values);
}

bool StandardEditor::Copy(const std::string& from, const std::string& to, const std::string& name, int position) {
  const StandardNode source = Node(from), parent = Node(to), copy(source ? source->Clone() : nullptr);
  // Refuses to copy over an existing child of that name. The clone gets its new name before it
  // joins the parent, so it never stands there under the old one.
  if (!copy || !parent || StandardNode(parent->GetNodeByName(name))) return false;
  copy->SetNodeName(name);
  return SUCCEEDED(parent->AddNode(copy.get(), position - 1));
}

void StandardEditor::Change(StandardLines lines) {
  for (const StandardLine& line : lines) {
    if (Holds(line.condition)) parser_.ChangeValueWithPath(std::string(line.text));
  }
}

void StandardEditor::Set(const std::string& path, const std::string& text) {
  // An empty text leaves the present value alone, so this cannot be used to clear one.
  if (!text.empty()) parser_.ChangeValueWithPath(path + ":" + text);
}

void StandardEditor::Replace(const std::string& path, const std::string& old, const std::string& text) {
  // Only a value that still equals old is replaced; one that was set to something else is kept.
  if (Text(path) == old) Set(path, text);
}

void StandardEditor::Delete(std::initializer_list<std::string> paths) {
  for (const std::string& path : paths) parser_.DeleteNodeWithPath(path);
}

bool StandardEditor::ChangeStyleValue(const std::string& kind, const std::string& value, unsigned standards,
                                      QORAnnStandardXMLValue::Type type, const std::string& old,
                                      const std::string& text) {
  if (AnnFails(standards != 0) || AnnFails(!Holds(ForUnknown))) return false;
  // A standard that the change does not concern counts as success.
  if (!Holds(standards)) return true;
  const StandardNode styles = Node(kind);
  if (AnnMissing(styles) || AnnFails(styles->GetNumOfNode() > 0)) return false;
  for (int i = 0; i < styles->GetNumOfNode(); ++i) {
    const StandardNode holder(StandardNode(styles->GetNode(i))->GetNodeWithPath(value));
    const bool isValue = holder && holder->GetNumOfNode() == 0 && holder->GetNumOfValue() == 1;
    const StandardValue present(isValue ? holder->GetValue(0) : nullptr);
    // Every style must have the value as a node with no children and a single value, of the given
    // type and old text. The first that does not match ends the run with false; styles handled
    // before it keep the new text.
    if (AnnFails(present && present->GetType() == type && present->GetValue() == old, value.c_str())) return false;
    present->SetValue(text);
  }
  return true;
}

std::string StandardEditor::Text(const std::string& path) const {
  return parser_.GetValueWithPath(path).ConvertToChar();
}

StandardNode StandardEditor::Node(const std::string& path) const { return StandardNode(parser_.GetNodeWithPath(path)); }

void StandardEditor::ForEachStyle(const std::string& kind,
                                  const std::function<void(QORAnnStandardXMLNode&)>& action) const {
  const StandardNode node = Node("Root.Styles." + kind);
  for (int i = 0; node && i < node->GetNumOfNode(); ++i) action(*StandardNode(node->GetNode(i)));
}

void StandardEditor::ForEachRecord(const std::string& list, const std::string& type,
                                   const std::function<void(QORAnnStandardXMLNode&, int)>& action) const {
  const StandardNode node = Node(list);
  if (AnnMissing(node)) return;
  for (int i = 0; i < node->GetNumOfNode(); ++i) {
    const StandardNode record(node->GetNode(i));
    // The number passed on is the place among all nodes of the list, not among those of this type:
    // for types A, B, B a search for B gives 1 and 2.
    if (record->GetNodeName() == type) action(*record, i);
  }
}

std::string RecordValue(QORAnnStandardXMLNode& record, const std::string& name) {
  const StandardValue value(record.GetValueByName(name));
  // A missing value reads as an empty text, which the caller cannot tell from a value that is
  // empty.
  return AnnMissing(value) ? "" : value->GetValue().ConvertToChar();
}

void SetRecordValue(QORAnnStandardXMLNode& record, const std::string& name, const std::string& text) {
  const StandardValue value(record.GetValueByName(name));
  if (!AnnMissing(value)) value->SetValue(text);
}

void AddRecordValue(QORAnnStandardXMLNode& record, QORAnnStandardXMLValue::Type type, const std::string& name,
                    const std::string& text) {
  // A value that is already there keeps its text and type, so a repeated call changes nothing.
  if (StandardValue(record.GetValueByName(name))) return;
  const StandardValue value(new QORAnnStandardXMLValue(type, text, name));
  record.AddValue(value.get(), -1);
}

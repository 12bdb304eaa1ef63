#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"

namespace {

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

}  // namespace

StandardEditor::StandardEditor(QORAnnStandardXMLParser& parser, const QORUnicodeString& parentStandard,
                               bool updateDefaults)
    : parser_(parser),
      conditions_(ParentStandardCondition(parentStandard) | (updateDefaults ? WhenUpdating : WhenKeeping)) {
  const bool draftingFont = Holds(ForISOAndJIS) && Text("Root.Styles.Text.Default.Font.Name") == "KW ISO 1 (OpenType)";
  conditions_ |= draftingFont ? WithDraftingFont : WithOtherFont;
}

bool StandardEditor::Holds(unsigned condition) const {
  for (unsigned group : Groups) {
    if ((condition & group) && !(condition & group & conditions_)) return false;
  }
  return true;
}

void StandardEditor::Add(const std::string& node, StandardLines lines) { AddLines(node, lines, 1); }

void StandardEditor::AddLines(const std::string& node, StandardLines lines, int valueMode) {
  for (const StandardLine& line : lines) {
    if (!Holds(line.condition)) continue;
    const std::string text(line.text), position = ":" + std::to_string(line.position);
    const size_t colon = text.find(':');
    std::string parent = node;
    size_t start = 0;
    for (size_t point; (point = text.find('.', start)) < colon; start = point + 1) {
      const std::string name = text.substr(start, point - start);
      parser_.AddNodeWithPath(parent + ":" + name + ":0", 0);
      parent += "." + name;
    }
    const std::string rest = text.substr(start);
    if (colon != std::string::npos) {
      parser_.AddValueWithPath(parent + ":" + rest + position, valueMode);
    } else {
      parser_.AddNodeWithPath(parent + ":" + rest + position, 0);
      AddLines(parent + "." + rest, line.below, valueMode);
    }
  }
}

void StandardEditor::AddStyle(const std::string& kind, StandardLines lines, unsigned kindCondition, int position) {
  Add("Root.Styles", {{kind, Always, position}});
  Add("Root.Styles." + kind, {"Default"});
  conditions_ |= kindCondition;
  Add("Root.Styles." + kind + ".Default", lines);
  conditions_ &= ~kindCondition;
}

void StandardEditor::AddToStyles(std::initializer_list<const char*> kinds, const std::string& node,
                                 StandardLines lines) {
  for (const char* kind : kinds) {
    for (const std::string& style : Styles(kind)) Add(node.empty() ? style : style + "." + node, lines);
  }
}

void StandardEditor::AddEnumerations(StandardLines lines) {
  for (const StandardLine& line : lines) {
    if (!Holds(line.condition)) continue;
    const std::string text(line.text), name = text.substr(0, text.find(':'));
    parser_.AddNodeWithPath("Enum:" + name + ":" + std::to_string(line.position), 0);
    for (size_t start = name.size() + 1, end; start <= text.size(); start = end + 1) {
      end = std::min(text.find('|', start), text.size());
      parser_.AddValueWithPath("Enum." + name + "::string:" + text.substr(start, end - start) + ":0", 1);
    }
  }
}

void StandardEditor::AddRecordType(const std::string& type, StandardLines fields) {
  parser_.AddNodeWithPath("TypeDef:" + type + ":0", 0);
  AddLines("TypeDef." + type, fields, -1);
}

void StandardEditor::AddRecord(const std::string& list, const std::string& type, StandardLines values) {
  parser_.AddNodeWithPath(list + ":" + type + ":0", 1);
  ExtendRecord(list, type, values);
}

void StandardEditor::ExtendRecord(const std::string& list, const std::string& type, StandardLines values) {
  AddLines(list + "." + type, values, -1);
}

bool StandardEditor::Copy(const std::string& from, const std::string& to, const std::string& name, int position) {
  const StandardNode source = Node(from), parent = Node(to), copy(source ? source->Clone() : nullptr);
  if (!copy || !parent) return false;
  copy->SetNodeName(name);
  return SUCCEEDED(parent->AddNode(copy.get(), position - 1));
}

void StandardEditor::Change(StandardLines lines) {
  for (const StandardLine& line : lines) {
    if (Holds(line.condition)) parser_.ChangeValueWithPath(std::string(line.text));
  }
}

void StandardEditor::Set(const std::string& path, const std::string& text) {
  if (!text.empty()) parser_.ChangeValueWithPath(path + ":" + text);
}

void StandardEditor::Replace(const std::string& path, const std::string& old, const std::string& text) {
  if (Text(path) == old) Set(path, text);
}

void StandardEditor::Delete(std::initializer_list<std::string> paths) {
  for (const std::string& path : paths) parser_.DeleteNodeWithPath(path);
}

std::string StandardEditor::Text(const std::string& path) const {
  return parser_.GetValueWithPath(path).ConvertToChar();
}

StandardNode StandardEditor::Node(const std::string& path) const { return StandardNode(parser_.GetNodeWithPath(path)); }

std::vector<std::string> StandardEditor::Styles(const std::string& kind) const {
  const std::string path = "Root.Styles." + kind;
  std::vector<std::string> styles;
  const StandardNode node = Node(path);
  for (int i = 0; node && i < node->GetNumOfNode(); ++i) {
    styles.push_back(path + "." + StandardNode(node->GetNode(i))->GetNodeName().ConvertToChar());
  }
  return styles;
}

void StandardEditor::ForEachRecord(const std::string& list, const std::string& type,
                                   const std::function<void(QORAnnStandardXMLNode&, int)>& action) const {
  const StandardNode node = Node(list);
  if (AnnMissing(node)) return;
  for (int i = 0; i < node->GetNumOfNode(); ++i) {
    const StandardNode record(node->GetNode(i));
    if (record->GetNodeName() == type) action(*record, i);
  }
}

std::string RecordValue(QORAnnStandardXMLNode& record, const std::string& name) {
  const StandardValue value(record.GetValueByName(name));
  return AnnMissing(value) ? "" : value->GetValue().ConvertToChar();
}

void SetRecordValue(QORAnnStandardXMLNode& record, const std::string& name, const std::string& text) {
  const StandardValue value(record.GetValueByName(name));
  if (!AnnMissing(value)) value->SetValue(text);
}

void AddRecordValue(QORAnnStandardXMLNode& record, QORAnnStandardXMLValue::Type type, const std::string& name,
                    const std::string& text) {
  if (StandardValue(record.GetValueByName(name))) return;
  const StandardValue value(new QORAnnStandardXMLValue(type, text, name));
  record.AddValue(value.get(), -1);
}

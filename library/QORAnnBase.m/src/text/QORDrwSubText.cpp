#include "library/QORAnnBase.m/LocalInterfaces/QORDrwSubText.h"

#include <optional>
#include <unordered_map>
#include <vector>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/constraints.h"
#include "host/features/document.h"
#include "host/knowledge/parameter.h"
#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnSymbols.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

QOR_BOA(QORDrwSubText, QORIDrwSubText)

namespace {

// As a term of a formula: in quotes.
std::u16string Quote(std::u16string_view text) {
  std::u16string quoted = u"\"";
  for (const char16_t c : text) {
    if (c == u'"' || c == u'\\') quoted += u'\\';
    quoted += c;
  }
  return quoted + u'"';
}

// The text whose formula this is: `names` become <names>. Two backquotes in a name stand for one.
QORUnicodeString FromFormula(std::u16string_view body) {
  std::u16string text;
  bool isLiteral = false, isName = false;
  for (std::size_t i = 0; i < body.size(); ++i) {
    const char16_t c = body[i];
    if (isLiteral && c == u'\\' && i + 1 < body.size())
      text += body[++i];
    else if (!isName && c == u'"')
      isLiteral = !isLiteral;
    else if (isName && body.substr(i, 2) == u"``")
      text += body[i++];
    else if (!isLiteral && c == u'`')
      text += (isName = !isName) ? u'<' : u'>';
    else if (isLiteral || isName)
      text += c;
  }
  return QORUnicodeString(text.c_str());
}

// With the symbols that its tags stand for.
QORUnicodeString ShowSymbols(QORUnicodeString text) {
  for (const QORDrwCstTxt& symbol : SymbolList)
    while (text.ReplaceSubString(symbol.tag, symbol.character) == 0) continue;
  return text;
}

bool IsSymbol(const QORUnicodeString& name) {
  for (const QORDrwCstTxt& symbol : SymbolList)
    if (symbol.tag == "<" + name + ">") return true;
  return false;
}

// What a text says, what a dimension measures, whether an annotation is active: all that lies in parameters that no
// user made.
bool IsHeld(const QORISpecObject_var& parameter) {
  const QORISpecObject_var father = parameter->GetFather();
  return father && (QORIDrwAnnotationComponent_var(father) || QORIDrwSubText_var(father) || QORIDimCst_var(father));
}

// The parameters that a text may name. It never names itself. Names tell the whole way to a parameter, which takes long
// to write, so they are asked only where they matter.
class Variables {
 public:
  // The inputs of the text's formula come first, then the candidates.
  Variables(QORIDrwSubText& text, const QORListValQORISpecObject_var& candidates) {
    const QORINzkRelation_var formula = text.GetLitteralFormula();
    const QORINzkParm_var own = text.GetLitteralText();
    QORListValQORBaseUnknown_var inputs;
    if (formula) formula->GetParameters(inputs);
    for (const QORINzkParm_var input : inputs)
      if (input) byName_.emplace(input->GetName(), input);
    for (const QORISpecObject_var& candidate : candidates) {
      const QORINzkParm_var parameter = candidate;
      if (!parameter || parameter == own) continue;
      if (IsHeld(candidate)) {
        held_.push_back(candidate);
        continue;
      }
      byName_.emplace(parameter->GetName(), parameter);
      byName_.emplace(candidate->GetName(), parameter);
      ofUsers_.emplace_back(candidate->GetName(), parameter);
    }
  }

  // The parameter of that very name, else the first one made by a user that has it in its own name.
  QORINzkParm_var Find(const QORUnicodeString& name) const {
    if (const auto exact = byName_.find(name); exact != byName_.end()) return exact->second;
    for (const QORISpecObject_var& candidate : held_)
      if (name.View().ends_with(candidate->GetName().View()))
        if (const QORINzkParm_var parameter = candidate; parameter->GetName() == name) return parameter;
    if (name.View().find_first_not_of(u' ') == name.View().npos || IsSymbol(name)) return nullptr;
    for (const auto& [longer, parameter] : ofUsers_)
      if (longer.SearchSubString(name) >= 0) return parameter;
    return nullptr;
  }

 private:
  std::unordered_map<QORUnicodeString, QORINzkParm_var> byName_;
  std::vector<std::pair<QORUnicodeString, QORINzkParm_var>> ofUsers_;
  std::vector<QORISpecObject_var> held_;  // meant only by their whole name
};

}  // namespace

// ---- What it says

QORUnicodeString QORDrwSubText::GetText(int mode) {
  enum { Displayed = 0, Edited = 1, Formula = 2 };
  const QORINzkParm_var literal = GetLitteralText();
  if (!literal) return "";
  const QORINzkRelation_var formula = GetLitteralFormula();
  const QORUnicodeString value = literal->GetText();
  switch (mode) {
    case Displayed:
      return ShowSymbols(value);
    case Edited:
      return formula ? FromFormula(formula->GetBody(true).View()) : value;
    case Formula:
      return formula ? formula->GetBody(true) : "\"" + value + "\"";
    default:
      return "";
  }
}

void QORDrwSubText::SetText(const QORUnicodeString& text) {
  QORListValQORISpecObject_var candidates;
  SetTextWithVar(text, candidates);
}

void QORDrwSubText::SetTextWithVar(const QORUnicodeString& text, QORListValQORISpecObject_var& candidates) {
  const std::u16string_view characters = text.View();
  std::u16string body;
  QORListValQORBaseUnknown_var inputs;
  const auto addTerm = [&](const std::u16string& term) { body += body.empty() ? term : u"+" + term; };
  std::optional<Variables> variables;  // made for the first bracket: most texts have none
  std::size_t start = 0;               // of the piece that is not in the body yet
  std::size_t unread = 0;              // behind the last bracket
  for (std::size_t close = characters.find(u'>'); close != characters.npos; close = characters.find(u'>', close + 1)) {
    const std::size_t open = characters.substr(unread, close - unread).rfind(u'<');
    const std::size_t nameStart = unread + open + 1;
    unread = close + 1;
    if (open == characters.npos) continue;
    if (!variables) variables.emplace(*this, ListCandidates(candidates));
    const std::u16string name(characters.substr(nameStart, close - nameStart));
    const QORINzkParm_var variable = variables->Find(name.c_str());
    if (!variable) continue;  // it stays as it is written
    if (nameStart - 1 > start) addTerm(Quote(characters.substr(start, nameStart - 1 - start)));
    inputs.Append(variable);
    addTerm(std::u16string(u"a").append(QORUnicodeString::FromNum(inputs.Size()).View()));
    start = close + 1;
  }
  if (start < characters.size()) addTerm(Quote(characters.substr(start)));

  const QORINzkParm_var literal = GetLitteralText();
  const QORINzkRelation_var formula = GetLitteralFormula();
  const QORUnicodeString built = body.c_str();
  // One that names itself stays as it is written.
  if (inputs.Size() && formula && formula->Modify(inputs, "\"\"+" + built) != E_INVALIDARG) return;
  if (formula) {
    SetPart("TextFormula", nullptr);
    QORDeleteFeature(formula);
  }
  if (!literal) return;
  const QORINzkParmFactory_var factory = QORAnnViewContAccessTool::GetDrwCont(GetImpl());
  QORINzkRelation_var made;
  if (inputs.Size() && factory) made = factory->CreateFormula("LittFormula", literal, inputs, built);
  if (made) {
    SetLitteralFormula(made);
    made->SetUpdateMode(2);
  } else {
    literal->Valuate(text);
  }
}

QORINzkParm_var QORDrwSubText::FindVariable(const QORUnicodeString& name, QORListValQORISpecObject_var& candidates) {
  return Variables(*this, ListCandidates(candidates)).Find(name);
}

const QORListValQORISpecObject_var& QORDrwSubText::ListCandidates(QORListValQORISpecObject_var& candidates) {
  if (candidates.Size()) return candidates;
  const QORIContainer_var container = QORISpecObject_var(GetImpl())->GetFeatContainer();
  QORListValQORBaseUnknown_var members;
  if (container) container->ListMembers("QORINzkParm", members);
  for (const QORBaseUnknown_var& member : members) candidates.Append(member);
  return candidates;
}

// ---- Its parts

QORISpecObject_var QORDrwSubText::GetPart(const char* attribute) {
  const QORISpecAttribute_var part = QORISpecObject_var(GetImpl())->GetAttribute(attribute);
  return part ? part->GetSpecObject() : QORISpecObject_var();
}

void QORDrwSubText::SetPart(const char* attribute, const QORISpecObject_var& part) {
  const QORISpecAttribute_var stored = QORISpecObject_var(GetImpl())->GetAttribute(attribute);
  if (!stored) return;
  if (part)
    stored->SetSpecObject(part);
  else
    stored->Unset();
}

QORINzkParm_var QORDrwSubText::GetLitteralText() { return GetPart("TextString"); }
void QORDrwSubText::SetLitteralText(QORINzkParm_var text) { SetPart("TextString", text); }
QORINzkRelation_var QORDrwSubText::GetLitteralFormula() { return GetPart("TextFormula"); }
void QORDrwSubText::SetLitteralFormula(QORINzkRelation_var formula) { SetPart("TextFormula", formula); }
QORIDrwAnnFrame_var QORDrwSubText::GetFrame() { return GetPart("SubTextFrame"); }
void QORDrwSubText::SetFrame(QORIDrwAnnFrame_var frame) { SetPart("SubTextFrame", frame); }
void QORDrwSubText::SetTextStyle(QORIDrwTextStyle_var style) { SetPart("TextStyle", style); }

QORIDrwTextStyle_var QORDrwSubText::GetTextStyle() {
  if (const QORISpecObject_var style = GetPart("TextStyle")) return style;
  const QORIDrwAnnotationComponent_var annotation = QORISpecObject_var(GetImpl())->GetFather();
  return annotation ? annotation->GetGlobalTextStyle() : QORIDrwTextStyle_var();
}

int QORDrwSubText::GetScoring() {
  const QORISpecAttribute_var scoring = QORISpecObject_var(GetImpl())->GetAttribute("SubTextScoring");
  return scoring ? scoring->GetInt() : 0;
}

void QORDrwSubText::SetScoring(int scoring) {
  if (const QORISpecAttribute_var stored = QORISpecObject_var(GetImpl())->GetAttribute("SubTextScoring"))
    stored->SetInt(scoring);
}

#include "library/QORAnnBase.m/LocalInterfaces/QORDrwSubText.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/constraints.h"
#include "host/features/closed_documents.h"
#include "host/knowledge/formulas.h"
#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnSymbols.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

QOR_BOA(QORDrwSubText, QORIDrwSubText)

namespace {

enum TextMode { Displayed = 0, Edited = 1, Formula = 2 };  // of QORIDrwSubText::GetText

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

int Count(std::u16string_view part, std::u16string_view text) {
  int count = 0;
  for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at + part.size())) ++count;
  return count;
}

// The terms of a formula that says what a text does.
struct TextTerms {
  void AddLiteral(std::u16string_view piece) {
    literals += piece;
    Add(Quote(piece));
  }
  void AddVariable(const QORINzkParm_var& variable) {
    inputs.Append(variable);
    Add(std::u16string(u"a").append(QORUnicodeString::FromNum(inputs.Size()).View()));
  }

  std::u16string body, literals;
  QORListValQORBaseUnknown_var inputs;

 private:
  void Add(const std::u16string& term) { body += body.empty() ? term : u"+" + term; }
};

// What a text says before it is edited.
struct FormerText {
  // What it goes on showing between these brackets; null: nothing that it has shown. Several parts may each have a
  // parameter of that name: in front of the edit they are counted from the start, and behind it from the end.
  const QORReadByFormula* FindShown(std::u16string_view edited, std::size_t open, std::size_t close) const {
    const std::u16string_view mention = edited.substr(open, close + 1 - open);
    std::vector<const QORReadByFormula*> ofThatName;
    for (const QORReadByFormula& each : shown)
      if (each.name.View() == mention.substr(1, mention.size() - 2)) ofThatName.push_back(&each);
    if (ofThatName.empty()) return nullptr;
    const int last = static_cast<int>(ofThatName.size()) - 1;
    const bool isBehindEdit =
        !written.View().starts_with(edited.substr(0, close + 1)) && written.View().ends_with(edited.substr(open));
    const int place =
        isBehindEdit ? last - Count(mention, edited.substr(close + 1)) : Count(mention, edited.substr(0, open));
    return ofThatName[std::clamp(place, 0, last)];
  }

  QORUnicodeString written;
  std::vector<QORReadByFormula> shown;
};

// The parameter that a text means by a name, where search(which, isWanted) looks for one that is called so: the one of
// that whole or own name, else the oldest that has it in its own. What annotations hold is meant only by its whole
// name, and a text never names itself.
template <class Search>
QORINzkParm_var FindMeant(const QORUnicodeString& name, QORIDrwSubText& text, const Search& search) {
  // What the text has shown is gone. In another document it may have had a name that is another one's here.
  const bool isElsewhere = text.GetLitteralFormula() && text.GetText(Edited).SearchSubString("<" + name + ">") >= 0;
  const QORINzkParm_var itself = text.GetLitteralText();
  const auto isOther = [&](const QORISpecObject_var& parameter) {
    return parameter != itself && (!isElsewhere || QORNamedParameter::HasGivenName(parameter));
  };
  const auto isOfUser = [&](const QORISpecObject_var& parameter) { return parameter != itself && !IsHeld(parameter); };
  if (const QORINzkParm_var found = search(QORNamedParameter::Whole, isOther)) return found;
  if (const QORINzkParm_var found = search(QORNamedParameter::Own, isOfUser)) return found;
  const bool isEmpty = name.View().find_first_not_of(u' ') == name.View().npos;
  return isEmpty || IsSymbol(name) ? QORINzkParm_var() : search(QORNamedParameter::PartOfOwn, isOfUser);
}

QORINzkParm_var FindMeant(const QORUnicodeString& name, QORIDrwSubText& text,
                          const QORListValQORISpecObject_var& parameters) {
  return FindMeant(name, text, [&](QORNamedParameter::Name which, const auto& isWanted) -> QORINzkParm_var {
    for (const QORISpecObject_var& parameter : parameters)
      if (QORNamedParameter::IsCalled(parameter, name, which) && isWanted(parameter)) return parameter;
    return nullptr;
  });
}

}  // namespace

// ---- What it says

QORUnicodeString QORDrwSubText::GetText(int mode) {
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

void QORDrwSubText::SetText(const QORUnicodeString& text) { SetTextWithVar(text, {}); }

void QORDrwSubText::SetTextWithVar(const QORUnicodeString& text, const QORListValQORISpecObject_var& parameters) {
  // What it quotes of a closed document stands in the file of that.
  std::optional<QORReadingClosedDocuments> reading;
  if (GetLitteralFormula()) reading.emplace();
  const FormerText former{GetText(Edited), QORListRead(GetLitteralFormula())};
  const std::u16string_view characters = text.View();
  TextTerms terms;
  std::size_t start = 0;   // of the piece that is not in the terms yet
  std::size_t unread = 0;  // behind the last bracket
  for (std::size_t close = characters.find(u'>'); close != characters.npos; close = characters.find(u'>', close + 1)) {
    const std::size_t open = characters.substr(unread, close - unread).rfind(u'<');
    const std::size_t nameStart = unread + open + 1;
    unread = close + 1;
    if (open == characters.npos) continue;
    const std::u16string name(characters.substr(nameStart, close - nameStart));
    const QORReadByFormula* const shown = former.FindShown(characters, nameStart - 1, close);
    QORINzkParm_var variable = shown ? shown->parameter : QORINzkParm_var();
    if (!variable)
      variable = parameters.Size() ? FindMeant(name.c_str(), *this, parameters) : FindVariable(name.c_str());
    if (!variable && !shown) continue;  // it stays as it is written
    if (nameStart - 1 > start) terms.AddLiteral(characters.substr(start, nameStart - 1 - start));
    if (variable)
      terms.AddVariable(variable);
    else
      terms.AddLiteral(shown->text.View());  // it is gone: the text goes on saying the same
    start = close + 1;
  }
  if (start < characters.size()) terms.AddLiteral(characters.substr(start));
  Say(terms.inputs, terms.body.c_str(), terms.inputs.Size() ? text : QORUnicodeString(terms.literals.c_str()));
}

void QORDrwSubText::Say(const QORListValQORBaseUnknown_var& inputs, const QORUnicodeString& body,
                        const QORUnicodeString& text) {
  const QORINzkParm_var literal = GetLitteralText();
  const QORINzkRelation_var formula = GetLitteralFormula();
  // One that names itself stays as it is written.
  if (inputs.Size() && formula && formula->Modify(inputs, "\"\"+" + body) != E_INVALIDARG) return;
  if (formula) {
    SetPart("TextFormula", nullptr);
    QORDeleteFeature(formula);
  }
  if (!literal) return;
  const QORINzkParmFactory_var factory = QORAnnViewContAccessTool::GetDrwCont(GetImpl());
  QORINzkRelation_var made;
  if (inputs.Size() && factory) made = factory->CreateFormula("LittFormula", literal, inputs, body);
  if (made) {
    SetLitteralFormula(made);
    made->SetUpdateMode(2);
  } else {
    literal->Valuate(text);
  }
}

QORINzkParm_var QORDrwSubText::FindVariable(const QORUnicodeString& name) {
  const QORIContainer_var container = QORISpecObject_var(GetImpl())->GetFeatContainer();
  return FindMeant(name, *this, [&](QORNamedParameter::Name which, const auto& isWanted) {
    return QORNamedParameter::Find(container, name, which, isWanted);
  });
}

QORINzkParm_var QORDrwSubText::FindVariable(const QORUnicodeString& name, QORListValQORISpecObject_var& candidates) {
  if (!candidates.Size()) {
    const QORIContainer_var container = QORISpecObject_var(GetImpl())->GetFeatContainer();
    QORListValQORBaseUnknown_var members;
    if (container) container->ListMembers("QORINzkParm", members);
    for (const QORBaseUnknown_var& member : members) candidates.Append(member);
  }
  for (const QORReadByFormula& shown : QORListRead(GetLitteralFormula()))
    if (shown.parameter && shown.name == name) return shown.parameter;
  return FindMeant(name, *this, candidates);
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

#include "library/QORAnnBase.m/LocalInterfaces/QORDrwSubText.h"

#include <unordered_map>
#include <vector>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/constraints.h"
#include "host/features/new_members.h"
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

// Parameters by their names, in the order in which they were made.
class Parameters {
 public:
  explicit Parameters(const QORListValQORISpecObject_var& parameters) {
    for (const QORISpecObject_var& parameter : parameters) Add(parameter);
  }

  // Those of a drawing stay known until another one is asked for: each text looks only at what was made since the last.
  static const Parameters& Of(QORFeatureContainer& drawing) {
    static auto& known = *new Parameters;
    if (!known.drawing_.PointsAt(&drawing) || known.nameRevision_ != QORNewMembers::GetNameRevision()) {
      known = Parameters();
      known.drawing_ = QORBaseUnknown_WR(&drawing);
      known.nameRevision_ = QORNewMembers::GetNameRevision();
    }
    QORListValQORBaseUnknown_var made;
    QORNewMembers::List(drawing, "QORINzkParm", known.lastNumber_, made);
    for (const QORISpecObject_var parameter : made) known.Add(parameter);
    return known;
  }

  // The parameter of that very name, else the first one made by a user that has it in its own name. What annotations
  // hold is meant only by its whole name, and a text never names itself.
  QORINzkParm_var Find(const QORUnicodeString& name, const QORINzkParm_var& text) const {
    if (const auto named = byName_.find(name); named != byName_.end())
      for (const std::size_t place : named->second)
        if (const QORINzkParm_var parameter = Get(place);
            parameter && parameter != text && (parameter->GetName() == name || !IsHeld(parameter)))
          return parameter;
    if (name.View().find_first_not_of(u' ') == name.View().npos || IsSymbol(name)) return nullptr;
    for (std::size_t place = 0; place < all_.size(); ++place)
      if (all_[place].ownName.SearchSubString(name) >= 0)
        if (const QORINzkParm_var parameter = Get(place); parameter && parameter != text && !IsHeld(parameter))
          return parameter;
    return nullptr;
  }

 private:
  struct Entry {
    QORUnicodeString ownName;
    QORBaseUnknown_WR parameter;
  };

  Parameters() = default;
  void Add(const QORISpecObject_var& feature) {
    const QORINzkParm_var parameter = feature;
    if (!parameter) return;
    const QORUnicodeString ownName = feature->GetName(), wholeName = parameter->GetName();
    byName_[ownName].push_back(all_.size());
    if (!(wholeName == ownName)) byName_[wholeName].push_back(all_.size());
    all_.push_back({ownName, QORBaseUnknown_WR(feature)});
  }
  // Null: it is gone.
  QORINzkParm_var Get(std::size_t place) const {
    const QORBaseUnknown_var parameter = all_[place].parameter.Get();
    return parameter && !parameter->IsNull() ? parameter : QORBaseUnknown_var();
  }

  std::vector<Entry> all_;
  std::unordered_map<QORUnicodeString, std::vector<std::size_t>> byName_;
  QORBaseUnknown_WR drawing_;
  int nameRevision_ = 0, lastNumber_ = 0;
};

// What the text already shows comes first.
QORINzkParm_var Find(const Parameters& parameters, const QORUnicodeString& name, QORIDrwSubText& text) {
  QORListValQORBaseUnknown_var shown;
  if (const QORINzkRelation_var formula = text.GetLitteralFormula()) formula->GetParameters(shown);
  for (const QORINzkParm_var parameter : shown)
    if (parameter && parameter->GetName() == name) return parameter;
  return parameters.Find(name, text.GetLitteralText());
}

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

void QORDrwSubText::SetText(const QORUnicodeString& text) { SetTextWithVar(text, {}); }

void QORDrwSubText::SetTextWithVar(const QORUnicodeString& text, const QORListValQORISpecObject_var& parameters) {
  const Parameters given(parameters);
  const std::u16string_view characters = text.View();
  std::u16string body;
  QORListValQORBaseUnknown_var inputs;
  const auto addTerm = [&](const std::u16string& term) { body += body.empty() ? term : u"+" + term; };
  std::size_t start = 0;   // of the piece that is not in the body yet
  std::size_t unread = 0;  // behind the last bracket
  for (std::size_t close = characters.find(u'>'); close != characters.npos; close = characters.find(u'>', close + 1)) {
    const std::size_t open = characters.substr(unread, close - unread).rfind(u'<');
    const std::size_t nameStart = unread + open + 1;
    unread = close + 1;
    if (open == characters.npos) continue;
    const std::u16string name(characters.substr(nameStart, close - nameStart));
    const QORINzkParm_var variable = parameters.Size() ? Find(given, name.c_str(), *this) : FindVariable(name.c_str());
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

QORINzkParm_var QORDrwSubText::FindVariable(const QORUnicodeString& name) {
  const QORIContainer_var container = QORISpecObject_var(GetImpl())->GetFeatContainer();
  QORFeatureContainer* const drawing = QORFeatureContainer::OpenOf(container);
  if (!drawing) return nullptr;
  if (const QORINzkParm_var found = Find(Parameters::Of(*drawing), name, *this)) return found;
  // Parameters that became known before their owners were have longer names by now.
  QORListValQORISpecObject_var all;
  return name.SearchSubString("\\") >= 0 ? FindVariable(name, all) : QORINzkParm_var();
}

QORINzkParm_var QORDrwSubText::FindVariable(const QORUnicodeString& name, QORListValQORISpecObject_var& candidates) {
  if (!candidates.Size()) {
    const QORIContainer_var container = QORISpecObject_var(GetImpl())->GetFeatContainer();
    QORListValQORBaseUnknown_var members;
    if (container) container->ListMembers("QORINzkParm", members);
    for (const QORBaseUnknown_var& member : members) candidates.Append(member);
  }
  return Find(Parameters(candidates), name, *this);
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

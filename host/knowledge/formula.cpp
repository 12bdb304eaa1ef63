// Formulas: relations that compute a parameter from others.
//
// A relation is a feature whose attributes hold everything, so that links, copies and undo work as for any other. Its
// inputs don't mark it: it is run when they change.
#include <algorithm>
#include <optional>
#include <utility>

#include "host/features/closed_documents.h"
#include "host/features/companion.h"
#include "host/features/copy_paste.h"
#include "host/features/document.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "host/knowledge/formula_body.h"
#include "host/knowledge/formulas.h"
#include "host/knowledge/records.h"

namespace {

// Links are matched to these keys by address, as in RelationsOf. List positions start at 1;
// position 0 means the value of a plain attribute, and when ChangeValue gets it for a list, the
// value is appended.
struct Keys {
  QORAttributeKey& output = *QORAttributeKey::Get("Output", tk_specobject);
  QORAttributeKey& inputs = *QORAttributeKey::Get("Inputs", tk_list, tk_specobject);
  QORAttributeKey& names = *QORAttributeKey::Get("InputNames", tk_list, tk_string);  // to find lost inputs again
  QORAttributeKey& texts = *QORAttributeKey::Get("InputTexts", tk_list, tk_string);  // what they said last
  QORAttributeKey& body = *QORAttributeKey::Get("Body", tk_string);                  // inputs as a1, a2, ...
  QORAttributeKey& updateMode = *QORAttributeKey::Get("UpdateMode", tk_integer);

  static const Keys& Get() {
    // Created at the first call and never destroyed, so that the references stay good while other
    // static objects are torn down at the end of the process.
    static const Keys& keys = *new Keys;
    return keys;
  }
};
// With another mode a relation still computes when Evaluate is called on it, but Follow passes it
// by.
constexpr int FollowsInputs = 2;

// What the original reads, by the positions of the inputs: of a copy, which may lose what was copied along.
struct ReadByOriginal final : QORFeatureData {
  // Entry i - 1 belongs to the input at position i. An empty entry keeps the place of an input for
  // which no original is known.
  std::vector<QORBaseUnknown_WR> inputs;
  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<ReadByOriginal>(*this); }
};

// ---------------------------------------------------------------------------------------------------------- Relations

// The relations whose attribute of this key points at the parameter, each once.
std::vector<QORVar<QORFeature>> RelationsOf(const QORFeature& parameter, const QORAttributeKey& key) {
  // A relation that reads the parameter at two positions has two pointers to it, hence the search
  // before adding. The result is a separate list that holds the relations, so callers can change
  // links while they go through it.
  std::vector<QORVar<QORFeature>> relations;
  for (const QORFeature::Pointer& pointer : QORFeature::Pointing(&parameter))
    if (pointer.key == &key && pointer.holder->IsAKindOf("Relation") &&
        std::find(relations.begin(), relations.end(), pointer.holder) == relations.end())
      relations.emplace_back(pointer.holder);
  return relations;
}

// The attributes of a relation, read in one place.
class Relation {
 public:
  // The view keeps no copy of the attributes: answers are read from the record at each call. The
  // record has to outlive the view.
  explicit Relation(QORFeature& record) : record_(record) {}

  // The linked object, whether or not it can be read as a parameter. Output gives null where it
  // can't, and Compute and DrivesOneOf start from Output, so a resting relation computes nothing
  // and drives nothing.
  QORVar<QORFeature> Served() const { return Target(Keys::Get().output, 0); }
  QORVar<QORFeature> Output() const {
    const QORVar<QORFeature> output = Served();
    return QORReadParameter(output) ? output : nullptr;  // else it rests
  }
  bool FollowsItsInputs() const { return QORValueAs<int>(Value(Keys::Get().updateMode, 0)) == FollowsInputs; }

  // Null entries for inputs that are gone.
  std::vector<QORVar<QORFeature>> Inputs() const {
    // The index is the position less one, and InputNames keeps the same order. Dropping a null
    // entry would make a3 read what belongs to a2.
    std::vector<QORVar<QORFeature>> inputs;
    const QORFeatureAttribute* attribute = record_.Find(Keys::Get().inputs);
    for (int i = 1; attribute && i <= static_cast<int>(attribute->values.size()); ++i)
      inputs.push_back(Target(Keys::Get().inputs, i));
    return inputs;
  }

  // Of inputs that are gone, the last known ones.
  std::vector<QORUnicodeString> InputNames() const {
    std::vector<QORUnicodeString> names;
    for (const QORVar<QORFeature>& input : Inputs()) {
      // Taken before the push: with two names in the list, the third input is being read, at
      // position 3.
      const int position = static_cast<int>(names.size()) + 1;
      names.push_back(input ? QORFeaturePath(*input) : QORUnicodeString(Known(Keys::Get().names, position).c_str()));
    }
    return names;
  }

  // What the input at that position says, or said last.
  QORUnicodeString InputText(const QORVar<QORFeature>& input, int position) const {
    return QORReadParameter(input) ? QORParameterText(*input, true) : Known(Keys::Get().texts, position).c_str();
  }

  std::vector<QORFormulaTerm> Terms() const {
    std::vector<QORFormulaTerm> terms;
    const QORUnicodeString body = QORValueAs<std::u16string>(Value(Keys::Get().body, 0)).c_str();
    // The answer of the reader is not looked at here. If no terms come out, Compute refuses the
    // formula.
    QORReadFormulaBody(body, InputNames(), terms);
    return terms;
  }

  // Stores nothing unless the result can be computed.
  HRESULT Modify(const QORListValQORBaseUnknown_var& inputs, const QORUnicodeString& body) {
    // All checks come before the first write, so a refused change leaves the old formula as it
    // was. E_INVALIDARG stands for an input that can't be read, a bad body or a circle; E_FAIL for
    // a result that can't be computed.
    std::vector<QORVar<QORFeature>> parameters;
    std::vector<QORUnicodeString> names;
    for (const QORBaseUnknown_var& input : inputs) {
      const QORVar<QORFeature> parameter = QORFeature::Of(input);
      if (!QORReadParameter(parameter)) return E_INVALIDARG;
      parameters.push_back(parameter);
      names.push_back(QORFeaturePath(*parameter));
    }
    std::vector<QORFormulaTerm> terms;
    // The circle is looked for with the new inputs, because the record still holds the old ones.
    if (!QORReadFormulaBody(body, names, terms) || DrivesOneOf(parameters)) return E_INVALIDARG;
    QORParameterData result;
    if (!Compute(terms, parameters, result)) return E_FAIL;

    const Keys& keys = Keys::Get();
    // The old links must go first, since the new ones are appended. With two old inputs and one
    // new one the list would otherwise hold three, and a1 would still mean the first old one.
    record_.Unset(keys.inputs);
    for (const QORBaseUnknown_var& input : inputs) record_.ChangeValue(keys.inputs, 0, QORFeature::LinkTo(input));
    KeepWhatInputsSay();
    // Without names the inputs are written by position, as a1, a2, so the stored body doesn't
    // depend on what the parameters are called.
    return record_.ChangeValue(keys.body, 0, std::u16string(QORWriteFormulaBody(terms, nullptr).View()));
  }

  enum Sources { OpenDocuments, AlsoClosedOnes };
  // S_OK also when the output already has the result, S_FALSE when this relation is being
  // evaluated further up the call stack, E_FAIL when there is no result. With AlsoClosedOnes a
  // second attempt is made before giving up.
  HRESULT Evaluate(Sources sources = OpenDocuments) {
    // Relations under evaluation, innermost last. A write to an output can lead to further
    // formulas; finding the record here ends a chain that comes back to its start.
    static std::vector<const QORFeature*> running;
    if (std::find(running.begin(), running.end(), &record_) != running.end()) return S_FALSE;
    struct Mark {
      explicit Mark(const QORFeature* record) { running.push_back(record); }
      // Evaluations nest, so the last entry is this one. The destructor removes it at each return
      // below and when something throws.
      ~Mark() { running.pop_back(); }
    };
    const Mark mark(&record_);
    // The relation is kept alive until the end, even if a consequence of the write deletes it;
    // record_ is a mere reference.
    const QORVar<QORFeature> held = &record_;

    const QORVar<QORFeature> output = Output();
    QORParameterData result;
    std::optional<QORReadingClosedDocuments> reading;
    if (!Compute(Terms(), Inputs(), result)) {
      // The second attempt needs an output to write to. Past this block the output is present, so
      // `present` below can't be null.
      if (!output || sources == OpenDocuments) return E_FAIL;
      reading.emplace();
      // Terms and inputs are read anew within the scope of `reading`, not taken over from the
      // first attempt. A text output may now use the stored texts of inputs that are still out of
      // reach.
      if (!Compute(Terms(), Inputs(), result, KeepTheirText)) return E_FAIL;
    }
    const QORParameterData* present = QORReadParameter(output);
    // Undo asks, too, and leaves everything else as it was.
    if (result.number == present->number && result.text == present->text) return S_OK;
    // Has to come before `reading` ends, so that texts which could be read only within it are
    // stored. For an input that is gone, its last known name and text are written back.
    KeepWhatInputsSay();
    // Ended before the write, so that the write and whatever it sets off run outside of that
    // scope.
    reading.reset();
    QORWriteParameter(*output, result);
    return S_OK;
  }

  void KeepWhatOriginalReads(const QORBaseUnknown_Associations& copies) {
    std::vector<QORBaseUnknown_WR>& kept = record_.ChangeData<ReadByOriginal>().inputs;
    // A repeated call starts afresh; otherwise new entries would stand behind old ones and the
    // positions would no longer fit.
    kept.clear();
    for (const QORVar<QORFeature>& input : Inputs()) {
      const QORBaseUnknown_var original = input ? copies.WasAssociatedTo(input) : nullptr;
      kept.emplace_back(original);
    }
  }

  // In place of what was copied along, and could not live there. That is known once all of it has come to its place;
  // what is deleted later is lost.
  void ReadOriginals() {
    if (!record_.GetData<ReadByOriginal>()) return;
    // The list is taken out before use, so a later arrival finds it empty and does not lead the
    // inputs back to the originals once more.
    const std::vector<QORBaseUnknown_WR> originals = std::exchange(record_.ChangeData<ReadByOriginal>().inputs, {});
    for (int i = 1; i <= static_cast<int>(originals.size()); ++i) {
      const QORBaseUnknown_var parameter = originals[i - 1].Get();
      const QORVar<QORFeature> original = QORFeature::Of(parameter);
      // An original is used only where the position has no target, where it can still be read, and
      // where following it would not close a circle.
      if (Target(Keys::Get().inputs, i) || !QORReadParameter(original) || DrivesOneOf({original})) continue;
      record_.ChangeValue(Keys::Get().inputs, i, QORFeature::LinkTo(original));
    }
  }

  // S_OK when each input is in place or was found again, S_FALSE when one stays as it was. The
  // result of the evaluation is not reported.
  HRESULT Restore() {
    const QORFeatureContainer* container = record_.GetContainer();
    // Both lists are taken before links change, so the search goes by the names from the start of
    // the call.
    const std::vector<QORVar<QORFeature>> inputs = Inputs();
    const std::vector<QORUnicodeString> names = InputNames();
    HRESULT result = S_OK;
    bool isChanged = false;
    for (int i = 1; i <= static_cast<int>(inputs.size()); ++i) {
      const QORVar<QORFeature>& input = inputs[i - 1];
      // Left alone are inputs in the relation's own container and those of a document of another
      // kind. Others, lost or in another container, are looked up by name.
      if (input && (input->GetContainer() == container || IsOfOtherKind(*input))) continue;
      const QORINzkParm_var namesake =
          QORNamedParameter::Find(record_.GetContainer(), names[i - 1], QORNamedParameter::Whole);
      const QORVar<QORFeature> found = QORFeature::Of(namesake);
      // For an external link a namesake counts only if its name was given to it. For a link that
      // isn't external, being found is enough.
      const bool isMeant = found && (!IsExternal({&Keys::Get().inputs, i}) || QORNamedParameter::HasGivenName(found));
      if (isMeant && !DrivesOneOf({found})) {
        record_.ChangeValue(Keys::Get().inputs, i, QORFeature::LinkTo(found));
        isChanged = true;
      } else {
        result = S_FALSE;
      }
    }
    // Changed links may lead to other paths and texts, so what is stored about the inputs is
    // renewed before the formula runs.
    KeepWhatInputsSay();
    if (isChanged || FollowsItsInputs()) Evaluate();
    return result;
  }

  bool HasLostParameter() const {
    return std::ranges::any_of(Links(), [this](const Link& link) {
      const QORVar<QORFeature> parameter = Target(*link.first, link.second);
      if (QORReadParameter(parameter)) return false;
      // A parameter that can't be read counts as lost at once if the link is local. An external
      // one counts only if QORFindDocId finds a document for the name in the link; otherwise it is
      // merely out of reach.
      _SEQUENCE_octet name;
      GetSpecObjectName(name, &record_, link.first, link.second);
      QORIDocId_var openDocument;
      return !IsExternal(link) || SUCCEEDED(QORFindDocId(openDocument, name));
    });
  }

  // Whether the output is one of the parameters, or drives one: then the formula would never come to rest.
  bool DrivesOneOf(const std::vector<QORVar<QORFeature>>& parameters) const {
    // Starts with the output and grows by what depends on it. If the output is A and another
    // relation reads A and writes B, the list becomes A, B, and a question about B is answered
    // with true. The update mode of the relations on the way doesn't matter.
    std::vector<QORVar<QORFeature>> driven;
    const auto add = [&driven](const QORVar<QORFeature>& parameter) {
      // Adding nothing twice is what ends the walk when the relations already form a circle.
      if (parameter && std::ranges::find(driven, parameter) == driven.end()) driven.push_back(parameter);
    };
    add(Output());
    // Goes by index because add appends to the same vector, which would invalidate iterators.
    for (std::size_t i = 0; i < driven.size(); ++i) {
      for (const QORVar<QORFeature>& follower : RelationsOf(*driven[i], Keys::Get().inputs))
        add(Relation(*follower).Output());
      // Dependence also runs through owners that move by value: such an owner names those of the
      // given parameters that follow this one.
      if (const QORIMovingByValue_var owner = driven[i]->GetFather())
        for (const QORVar<QORFeature>& follower : owner->ListFollowing(parameters)) add(follower);
    }
    return std::ranges::find_first_of(driven, parameters) != driven.end();
  }

  // Inputs of other documents become those that are called so in the target. E_FAIL: it lacks one, which stays, or is
  // closed, and can't be searched.
  HRESULT LeadTo(const QORIDocId_var& target) {
    const QORISpecAttrAccess_var access = &record_;
    const QORISpecAttrKey_var inputs = &Keys::Get().inputs;
    QORDocument* document = nullptr;
    // A target that isn't open fails the call only if there is an external input to reroute.
    const bool isOpen = SUCCEEDED(QORDocumentServices::GetDocumentInSession(target, document));
    const int count = access->GetListSize(inputs);
    HRESULT result = S_OK;
    // A failure doesn't end the loop: the remaining inputs are still rerouted, and the formula
    // runs with what was reached.
    for (int i = 1; i <= count; ++i)
      if (IsExternal({&Keys::Get().inputs, i}) &&
          (!isOpen || FAILED(QORDfsTessalToolbox::RerouteRefLink(target, access, inputs, i))))
        result = E_FAIL;
    if (FollowsItsInputs()) Evaluate();
    return result;
  }

 private:
  using Link = std::pair<QORAttributeKey*, int>;  // with its position
  std::vector<Link> Links() const {
    std::vector<Link> links{{&Keys::Get().output, 0}};
    for (int i = 1; i <= static_cast<int>(Inputs().size()); ++i) links.emplace_back(&Keys::Get().inputs, i);
    return links;
  }
  // What a drawing quotes of a part goes on being that, whatever the drawing itself calls the same.
  bool IsOfOtherKind(const QORFeature& input) const {
    const QORDocument* const source = input.GetContainer()->GetDocument();
    const QORDocument* const own = record_.GetContainer()->GetDocument();
    // If either document is unknown, the input counts as being of the same kind, and Restore may
    // replace it by a namesake.
    return source && own && source->GetMetaObject() != own->GetMetaObject();
  }
  bool IsExternal(const Link& link) const {
    // The service answers 0 for an external link, so the comparison is not to be turned round.
    return QORSpecLinkServices::IsLinkExternal(&record_, link.first, link.second) == 0;
  }

  // What the output would become. False when it or an input is gone, or when it can't hold the result. A text may go on
  // saying what lost inputs said last.
  enum LostInputs { AreMissed, KeepTheirText };
  // A text joins its terms: input 1 saying 12 and the text " mm" give "12 mm". If input 1 is gone
  // and last said 12, KeepTheirText gives the same, while AreMissed gives false. The result counts
  // only when the answer is true, as it may have been written to before a refusal.
  bool Compute(const std::vector<QORFormulaTerm>& terms, const std::vector<QORVar<QORFeature>>& inputs,
               QORParameterData& result, LostInputs lost = AreMissed) const {
    const QORVar<QORFeature> output = Output();
    const QORParameterData* present = QORReadParameter(output);
    const auto isThere = [](const QORVar<QORFeature>& input) { return QORReadParameter(input) != nullptr; };
    if (!present || terms.empty()) return false;
    const bool isText = present->type->kind == QORValueKind::String;
    // Inputs that no term uses must be there as well. A number needs them in either mode, which is
    // why the source below can be read without a check for null.
    if (!(isText && lost == KeepTheirText) && !std::ranges::all_of(inputs, isThere)) return false;
    // Starts from the present value, so that the type and whatever else it carries stay; only the
    // text or the number is replaced.
    result = *present;
    if (isText) {
      result.text = "";
      for (const QORFormulaTerm& term : terms)
        result.text += term.input ? InputText(inputs[term.input - 1], term.input) : term.text;
      return true;
    }
    // A number follows one other number of its kind.
    if (terms.size() != 1 || !terms[0].input) return false;
    const QORParameterData* source = QORReadParameter(inputs[terms[0].input - 1]);
    result.number = source->number;
    return source->type->kind == present->type->kind;
  }

  // Null both when the attribute is missing and when the list has no such position; Target and
  // Known hand that null on.
  const QORFeatureValue* Value(const QORAttributeKey& key, int position) const {
    const QORFeatureAttribute* attribute = record_.Find(key);
    return attribute ? attribute->At(position) : nullptr;
  }
  QORVar<QORFeature> Target(const QORAttributeKey& key, int position) const {
    const QORBaseUnknown_var target = QORFeature::Target(Value(key, position));
    return QORFeature::Of(target);
  }
  std::u16string Known(const QORAttributeKey& key, int position) const {
    return QORValueAs<std::u16string>(Value(key, position));
  }

  // Names and texts are kept in step with the inputs by position. Entries behind the last input
  // are not read, since readers go by the number of inputs.
  void KeepWhatInputsSay() {
    const std::vector<QORVar<QORFeature>> inputs = Inputs();
    const std::vector<QORUnicodeString> names = InputNames();
    const auto keep = [this](QORAttributeKey& key, int position, const QORUnicodeString& text) {
      // Positions are filled in rising order, so an appended value lands at its own one: with one
      // entry stored, position 2 has no value yet, and appending makes it the second.
      const bool isNew = !Value(key, position);
      record_.ChangeValue(key, isNew ? 0 : position, std::u16string(text.View()));
    };
    for (int i = 1; i <= static_cast<int>(names.size()); ++i) {
      keep(Keys::Get().names, i, names[i - 1]);
      keep(Keys::Get().texts, i, InputText(inputs[i - 1], i));
    }
  }

  QORFeature& record_;
};

}  // namespace

// True also for a relation whose output rests, since the link alone decides.
bool QORIsDriven(const QORFeature& parameter) { return !RelationsOf(parameter, Keys::Get().output).empty(); }

bool QOROnlyTells(QORFeature& parameter) {
  const QORITellingValues_var owner = parameter.GetFather();
  return owner && owner->Tells(&parameter);
}

bool QORIsRead(const QORFeature& parameter) { return !RelationsOf(parameter, Keys::Get().inputs).empty(); }

// Takes the first formula that writes the parameter; QORMakeFormula refuses a second one. Entries
// are null for inputs that are gone, and the list is empty when nothing drives the parameter.
std::vector<QORVar<QORFeature>> QORListInputs(const QORFeature& parameter) {
  const std::vector<QORVar<QORFeature>> formulas = RelationsOf(parameter, Keys::Get().output);
  return formulas.empty() ? formulas : Relation(*formulas.front()).Inputs();
}

bool QORFollowsItself(const QORFeature& parameter) {
  return std::ranges::any_of(RelationsOf(parameter, Keys::Get().output), [](const QORVar<QORFeature>& formula) {
    // Asked about its own inputs, DrivesOneOf walks from the output and answers whether it comes
    // back to one of them.
    const Relation relation(*formula);
    return relation.FollowsItsInputs() && relation.DrivesOneOf(relation.Inputs());
  });
}

namespace {

void Follow(QORFeature& formula, Relation::Sources sources = Relation::OpenDocuments) {
  if (Relation relation(formula); relation.FollowsItsInputs()) relation.Evaluate(sources);
}

// Runs what a feature ties together that came back without being written: a formula, or those that write or read a
// parameter.
void FollowAnew(QORFeature& feature) {
  if (feature.IsAKindOf("Relation")) Follow(feature);
  if (!QORReadParameter(&feature)) return;
  // The value that came back may not fit the inputs of its formula, so what writes it runs first,
  // then what reads it.
  for (const QORVar<QORFeature>& formula : RelationsOf(feature, Keys::Get().output)) Follow(*formula);
  QORRunFormulas(feature);
}

}  // namespace

// What they also read of closed documents stands in the files of those: a text would keep the old value of this one,
// too.
void QORRunFormulas(QORFeature& parameter) {
  for (const QORVar<QORFeature>& formula : RelationsOf(parameter, Keys::Get().inputs))
    Follow(*formula, Relation::AlsoClosedOnes);
}

int QORNzk_HasLostParameter(const QORINzkRelation_var& formula) {
  QORFeature* const record = QORFeature::Of(formula);
  return record && Relation(*record).HasLostParameter();
}

// One entry for each use in the body, in its order: an input that occurs twice is listed twice,
// one that doesn't occur is left out. The parameter is null if the input is gone.
std::vector<QORReadByFormula> QORListRead(const QORINzkRelation_var& formula) {
  std::vector<QORReadByFormula> read;
  QORFeature* const record = QORFeature::Of(formula);
  if (!record) return read;
  const Relation relation(*record);
  const std::vector<QORVar<QORFeature>> inputs = relation.Inputs();
  const std::vector<QORUnicodeString> names = relation.InputNames();
  for (const QORFormulaTerm& term : relation.Terms())
    if (const int i = term.input) read.push_back({names[i - 1], relation.InputText(inputs[i - 1], i), inputs[i - 1]});
  return read;
}

// The links are noted while the parameters can still be found among the parts of the feature.
// LeadTo uses them once the parameters are gone.
QORFormulasOf::QORFormulasOf(const QORISpecObject_var& feature) {
  const QORFeature* const owner = QORFeature::Of(feature);
  if (!owner) return;
  const Keys& keys = Keys::Get();
  for (const QORVar<QORFeature>& parameter : owner->GetParts()) {
    if (!QORReadParameter(parameter)) continue;
    for (const QORVar<QORFeature>& formula : RelationsOf(*parameter, keys.output))
      links_.push_back({parameter, formula, &keys.output, 0});
    for (const QORVar<QORFeature>& formula : RelationsOf(*parameter, keys.inputs)) {
      const std::vector<QORVar<QORFeature>> inputs = Relation(*formula).Inputs();
      // RelationsOf names a relation once, so the positions are searched here: a parameter read as
      // a1 and a3 gives two links, with positions 1 and 3.
      for (std::size_t i = 0; i < inputs.size(); ++i)
        if (inputs[i] == parameter) links_.push_back({parameter, formula, &keys.inputs, static_cast<int>(i) + 1});
    }
  }
}

static QORINzkParm_var GetParameter(const QORIParmSelector_var& owner) {
  return owner ? owner->GetParameter() : QORINzkParm_var();
}

void QORFormulasOf::LeadTo(const QORIParmSelector_var& written, const QORIParmSelector_var& read) const {
  for (const auto& [lost, formula, key, position] : links_) {
    // Links whose parameter still lives, or whose formula is gone too, are left alone.
    if (!lost->IsNull() || formula->IsNull()) continue;
    const bool writes = key == &Keys::Get().output;
    // A lost output is first linked to the selector itself, not to its parameter. The second half
    // of this method moves the link on as soon as there is a parameter, which may be in a later
    // call.
    const QORBaseUnknown_var target = writes ? QORBaseUnknown_var(written) : QORBaseUnknown_var(GetParameter(read));
    if (!target) continue;
    QORFeature& record = *QORFeature::Of(formula);
    record.ChangeValue(*key, position, QORFeature::LinkTo(target));
    if (!writes) Follow(record);
  }
  const QORFeature* const owner = QORFeature::Of(written);
  if (!owner) return;
  for (const QORVar<QORFeature>& formula : RelationsOf(*owner, Keys::Get().output)) {
    const QORINzkParm_var parameter = GetParameter(written);
    // Asked again in each round: once the first formula has been linked, the parameter is driven,
    // and further ones stay with the selector.
    if (!parameter || QORIsDriven(*QORFeature::Of(parameter))) return;
    formula->ChangeValue(Keys::Get().output, 0, QORFeature::LinkTo(parameter));
    Follow(*formula);
  }
}

class QORFormula : public QORImplements<QORINzkRelation, QORIParmRestore, QORIExternalLinkValuate, QORICompanion> {
  QOR_CLASS(QORFormula, QORBaseUnknown, QORCodeExtension, "Relation")
 public:
  // Inputs that are gone are skipped, so places in this list need not agree with the numbers in
  // the body.
  void GetParameters(QORListValQORBaseUnknown_var& inputs) override {
    for (const QORVar<QORFeature>& input : relation_.Inputs())
      if (input) inputs.Append(input);
  }
  QORBaseUnknown_var GetOutput() override { return relation_.Output(); }
  QORBaseUnknown_var GetContext() override { return record_->GetContainer(); }
  QORUnicodeString GetBody(bool byName) override {
    const std::vector<QORUnicodeString> names = relation_.InputNames();
    return QORWriteFormulaBody(relation_.Terms(), byName ? &names : nullptr);
  }
  HRESULT Modify(const QORListValQORBaseUnknown_var& inputs, const QORUnicodeString& body) override {
    if (record_->IsNull()) return E_FAIL;
    const HRESULT result = relation_.Modify(inputs, body);
    // Relation::Modify stores the formula without writing the output, so it is run here.
    return FAILED(result) ? result : relation_.Evaluate();
  }
  HRESULT Evaluate() override { return relation_.Evaluate(); }
  HRESULT SetUpdateMode(int mode) override { return record_->ChangeValue(Keys::Get().updateMode, 0, mode); }
  HRESULT Restore() override { return relation_.Restore(); }
  QORISpecObject_var GetServed() override { return relation_.Served(); }
  bool Arrive() override {
    // The originals come first because they fill only positions without a target; a namesake found
    // by Restore would already have taken the place.
    relation_.ReadOriginals();
    relation_.Restore();
    return relation_.Served() != nullptr;
  }
  HRESULT AcceptText(QORUnicodeString&) override { return S_OK; }
  HRESULT CheckTargetDocument(QORIDocId* target, QORUnicodeString&) override { return target ? S_OK : E_INVALIDARG; }
  HRESULT ValuateLinks(QORIDocId* target) override { return target ? relation_.LeadTo(target) : E_INVALIDARG; }

 private:
  // An object that is its own implementation gets Nobody in place of a feature, so that relation_
  // has a record to refer to. This member must stay above relation_, which is initialised from it.
  QORFeature* const record_ = GetImpl() == this ? &QORFeature::Nobody() : QORFeature::Of(this);
  Relation relation_{*record_};
};
QOR_TIE(QORFormula, QORINzkRelation, QORIParmRestore, QORIExternalLinkValuate, QORICompanion)

// Undo puts parameters back without writing them, and formulas without running them. What a formula ties together may
// not have changed in that step.
class QORUndoneKnowledge : public QORRichUndoVisitor {
  QOR_CLASS(QORUndoneKnowledge, QORRichUndoVisitor, QORImplementation)
 public:
  using QORRichUndoVisitor::QORRichUndoVisitor;
  HRESULT VisitSynthesis() override {
    const QORBaseUnknown_var object = GetAppUndo();
    FollowAnew(*QORFeature::Of(object));
    return S_OK;
  }
};
class QORKnowledgeAppUndo : public QORRichAppUndoExt {
  // Attached to both kinds, since one undo step may bring back a parameter without its formula or
  // a formula without its parameters.
  QOR_CLASS(QORKnowledgeAppUndo, QORRichAppUndoExt, QORDataExtension, "Parameter", "Relation")
 public:
  QORRichUndoVisitor* CreateVisitor(QORTransSynthesis* synthesis, int mode) override {
    return new QORUndoneKnowledge(synthesis, GetImpl(), mode);
  }
};
QOR_TIE(QORKnowledgeAppUndo, QORIDftCacheCompAppUndo)

// Its inputs may have changed since it was copied: the clipboard hears nothing of that. One without an owner is run
// when what it drives has come to its place.
class QORFormulaCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORFormulaCCP, ObjectCCP_SPEC, QORCodeExtension, "Relation")
 public:
  int Update(QORBaseUnknown_Associations& copies, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    QORFeature& record = *QORFeature::Of(this);
    Relation relation(record);
    const QORISpecObject_var source = copies.WasAssociatedTo(&record);
    // Noted only when copying from somewhere other than the clipboard, where the sources of the
    // inputs are the originals themselves. When pasting, the sources would be the copies on the
    // clipboard.
    if (source && !QORSpecIsClipSource(source->GetFeatContainer())) relation.KeepWhatOriginalReads(copies);
    // One without an owner is left to Arrive, which restores it later.
    if (record.GetFather() && !QORSpecIsClipSource(copies.GetTargetContainer())) relation.Restore();
    return ObjectCCP_SPEC::Update(copies, format, targets);
  }
};
QOR_TIE(QORFormulaCCP, QORICutAndPastable)

// What a formula reads may have changed while its own document, or that of its output, was closed.
class QORFormulasOfLoaded : public QOREventSubscriber {
  QOR_CLASS(QORFormulasOfLoaded, QOREventSubscriber, QORImplementation)
 public:
  static int Listen() {
    auto* const listener = new QORFormulasOfLoaded;  // as long as the session
    return listener->AddCallback(QORSession::GetSession(), QORLoadContainerNotification::ClassName(),
                                 &QORFormulasOfLoaded::OnLoaded);
  }

 private:
  void OnLoaded(const char*, void*, QORNotification* notification, void*, int) {
    const QORDocument& loaded = *static_cast<QORLoadContainerNotification*>(notification)->GetDocument();
    QORListValQORBaseUnknown_var members;
    // The members of all containers are gathered before any formula runs, so that writes don't
    // disturb a listing in progress.
    for (const auto& container : loaded.GetContainers()) container->ListMembers("", members);
    for (const QORBaseUnknown_var& member : members)
      if (const QORVar<QORFeature> feature = QORFeature::Of(member)) FollowAnew(*feature);
  }
};

QORINzkRelation_var QORMakeFormula(QORFeatureContainer* container, const QORUnicodeString& name,
                                   const QORINzkParm_var& output, const QORListValQORBaseUnknown_var& inputs,
                                   const QORUnicodeString& body) {
  QORFeature* const driven = QORFeature::Of(output);
  // A parameter takes one formula at most, and none if its owner says that it only tells a value.
  // Null is returned before anything has been created.
  if (!QORReadParameter(driven) || QORIsDriven(*driven) || QOROnlyTells(*driven)) return nullptr;
  // The initialiser of a static runs once, so there is a single listener however many formulas are
  // made.
  [[maybe_unused]] static const int listening = QORFormulasOfLoaded::Listen();
  const QORVar<QORFeature> record = QORFeature::Make("Relation", name, container);
  const Keys& keys = Keys::Get();
  for (QORAttributeKey* key : {&keys.output, &keys.inputs, &keys.names, &keys.texts, &keys.body, &keys.updateMode})
    record->AddAttribute(*key, sp_NEUTRAL);
  // The output has to be linked before Modify, which takes the type of the result from it and
  // starts the search for circles there.
  record->ChangeValue(keys.output, 0, QORFeature::LinkTo(output));
  record->ChangeValue(keys.updateMode, 0, FollowsInputs);
  Relation relation(*record);
  if (SUCCEEDED(relation.Modify(inputs, body)) && SUCCEEDED(relation.Evaluate())) return record;
  // A formula that can't be stored or run is removed again, so the caller gets either a working
  // relation or null.
  QORDeleteFeature(record);
  return nullptr;
}

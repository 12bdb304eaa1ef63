// Features hold what a plain model of them holds, whatever is done to them: their records share what they have in
// common, keep single values elsewhere than lists, and numbers elsewhere than links.
#include <cmath>
#include <map>
#include <random>
#include <set>

#include "host/features/associations.h"
#include "host/features/undo.h"
#include "scene.h"

namespace {

// Does random things to real features and to a plain model of them, and compares what both say
// afterwards. A feature is known by its index, which is the same in the model and in the fixture's
// list of handles; the negative constants cannot collide with one. Learn and Copy extend both
// sides together, Change applies one operation to both, and Read and GetExpected turn them into
// texts of the same form. The model is a plain value, so undo and redo are modelled by putting
// back whole saved copies.
constexpr int none = -1, drawing = -2, nameless = -3;  // targets that are no features

struct Value {
  QORFeatureValue::Type type = QORFeatureValue::Nothing;
  double number = 0;
  std::u16string text = {};
  int target = none;
  // Tells apart several entries that point at the same feature: the one whose number equals the
  // target's `fatherLink` is the owning one.
  int link = 0;  // 0: none

  // Leaves out `link`, so writing the same target again counts as no change and cannot disturb
  // ownership.
  bool IsSameAs(const Value& other) const {
    return type == other.type && number == other.number && text == other.text && target == other.target;
  }
};

struct Attribute {
  std::string name;
  int kind, elementKind;
  // Kept apart from `values` because a list that loses its last element through RemoveAt is still
  // valued, while Unset makes it unvalued.
  bool isValued = false;
  std::vector<Value> values = {};

  bool IsList() const { return kind == tk_list; }
  int GetElementKind() const { return IsList() ? elementKind : kind; }
  bool Owns() const { return GetElementKind() == tk_feature; }
};

// `father` and `fatherLink` are set and cleared together. A deleted feature keeps its place and is
// just marked, so that the indices of the others stay valid.
struct Feature {
  std::vector<Attribute> attributes = {};
  int father = none, fatherLink = 0;
  bool isRemoved = false;
};

class Model {
 public:
  std::vector<Feature> features;

  // The pointer leads into a vector and is good only until attributes are added to or removed from
  // the feature.
  Attribute* Find(int feature, const std::string& name) {
    const auto found = std::ranges::find(features[feature].attributes, name, &Attribute::name);
    return found == features[feature].attributes.end() ? nullptr : &*found;
  }

  // In a list, position 0 appends and the others count from 1: with two values, 0 to 2 are
  // accepted and 3 gives E_INVALIDARG. For a single value the position is ignored.
  HRESULT Write(int feature, const std::string& name, int position, Value value) {
    Attribute* const attribute = Find(feature, name);
    if (!attribute) return E_FAIL;
    std::vector<Value>& values = attribute->values;
    const bool appends = attribute->IsList() ? position == 0 : values.empty();
    const int place = attribute->IsList() ? position - 1 : 0;
    if (!appends && (place < 0 || place >= static_cast<int>(values.size()))) return E_INVALIDARG;
    // Conversion comes before any change, so a refused value leaves both the old value and its
    // ownership as they were.
    if (!Convert(value, attribute->GetElementKind(), appends ? QORFeatureValue::Nothing : values[place].type))
      return E_FAIL;
    // Compared after conversion: a Real 7 written over an Integer 7 has become the same value and
    // changes nothing.
    if (!appends && values[place].IsSameAs(value)) return S_OK;
    if (!appends) Leave(values[place]);
    // Enter puts the new link number into `value`, so it has to run before the value is stored.
    if (value.target != none) Enter(feature, value, attribute->Owns());
    if (appends)
      values.push_back(value);
    else
      values[place] = value;
    attribute->isValued = true;
    return S_OK;
  }
  HRESULT Unset(int feature, const std::string& name) {
    Attribute* const attribute = Find(feature, name);
    if (!attribute) return E_FAIL;
    // Owned features lose their father here but live on.
    for (const Value& value : attribute->values) Leave(value);
    attribute->values.clear();
    attribute->isValued = false;
    return S_OK;
  }
  HRESULT RemoveAt(int feature, const std::string& name, int position) {
    Attribute* const attribute = Find(feature, name);
    if (!attribute || !attribute->IsList()) return E_FAIL;
    if (position < 1 || position > static_cast<int>(attribute->values.size())) return E_INVALIDARG;
    Leave(attribute->values[position - 1]);
    attribute->values.erase(attribute->values.begin() + position - 1);
    return S_OK;
  }
  HRESULT RemoveAttribute(int feature, const std::string& name) {
    // Unset goes first so that owned features give up their father while the entries that own them
    // can still be found.
    if (FAILED(Unset(feature, name))) return E_FAIL;
    std::erase_if(features[feature].attributes, [&](const Attribute& each) { return each.name == name; });
    return S_OK;
  }
  HRESULT Move(int feature, int newFather, const std::string& list) {
    const Attribute* const target = Find(newFather, list);
    const int father = features[feature].father;
    // The list must be able to own, and the present father must have the attribute "Value", which
    // is the name that Change passes to ChangeFather as the place to leave.
    if (!target || !target->IsList() || !target->Owns() || father == none || !Find(father, "Value")) return E_FAIL;
    // Also true when both are the same feature, so nothing can be moved into itself or into one of
    // its own parts.
    if (IsInside(newFather, feature)) return E_INVALIDARG;
    // The old link must go first, because Enter gives a father only to a feature that has none.
    // Within the same list this moves the feature to the end.
    Detach(feature);
    return Write(newFather, list, 0, {.type = QORFeatureValue::Feature, .target = feature});
  }
  // Parts go before their owner. They are gathered first because deleting a part detaches it,
  // which erases it from the very list that would be walked. References from elsewhere keep the
  // old index, and GetExpected tells them as none.
  void Delete(int feature) {
    std::vector<int> parts;
    for (const Attribute& attribute : features[feature].attributes)
      for (const Value& value : attribute.values)
        if (IsPartAt(value)) parts.push_back(value.target);
    for (const int part : parts) Delete(part);
    Detach(feature);
    features[feature].isRemoved = true;
  }
  // By their sources: what has been copied with it.
  void Copy(const std::map<int, int>& copies) {
    // The copies must have the indices right behind the present end, which is how the fixture's
    // Copy numbers them.
    features.resize(features.size() + copies.size());
    for (const auto& [source, copy] : copies) features[copy].attributes = features[source].attributes;
    for (const auto& [source, copy] : copies)
      for (Attribute& attribute : features[copy].attributes)
        for (Value& value : attribute.values) {
          if (value.target == none) continue;
          // Must be asked before target and link are rewritten, since the answer comes from
          // comparing the old link with the source part.
          const bool isPart = IsPartAt(value);
          // Links among the copied features lead to the copies, while links to features outside
          // the copied set still lead to the originals.
          if (const auto found = copies.find(value.target); found != copies.end() && !features[value.target].isRemoved)
            value.target = found->second;
          value.link = ++lastLink_;
          if (!isPart) continue;
          // The top feature of the copy gets no father, as no copied entry owns it.
          features[value.target].father = copy;
          features[value.target].fatherLink = value.link;
        }
  }
  // Climbs from father to father, which ends because neither Enter nor Move lets a circle of
  // owners arise.
  bool IsInside(int feature, int owner) const {  // or is it
    for (; feature != none; feature = features[feature].father)
      if (feature == owner) return true;
    return false;
  }
  int CountInside(int feature) const {
    int count = 0;
    for (std::size_t i = 0; i < features.size(); ++i)
      count += !features[i].isRemoved && IsInside(static_cast<int>(i), feature);
    return count;
  }

 private:
  // `present` is the type of the value to be replaced, or Nothing when appending. An attribute of
  // kind tk_octet takes any number at first and then holds its place to that type: over an
  // Integer, a Real 255 becomes Integer 255 and 0.5 is refused.
  static bool Convert(Value& value, int kind, QORFeatureValue::Type present) {
    using enum QORFeatureValue::Type;
    const bool isNumber = value.type == Integer || value.type == Real || value.type == Byte;
    const auto become = [&](QORFeatureValue::Type type, double lowest, double highest) {
      const double number = value.number;
      // Real takes any number, so its bounds are not looked at. The others need a whole number
      // within theirs: 256 is refused as Byte but accepted as Integer, and 3e9 is refused as both.
      if (!isNumber || (type != Real && (number != std::floor(number) || number < lowest || number > highest)))
        return false;
      value.type = type;
      return true;
    };
    if (kind == tk_octet && present == Nothing) return isNumber;
    if (kind == tk_integer || (kind == tk_octet && present == Integer))
      return become(Integer, -2147483648., 2147483647);
    if (kind == tk_double || (kind == tk_octet && present == Real)) return become(Real, 0, 0);
    // A boolean accepts the whole range from 0 to 255, not just 0 and 1.
    if (kind == tk_boolean || kind == tk_octet) return become(Byte, 0, 255);
    if (kind == tk_string) return value.type == Text;
    // What remains are the kinds for links. They also take Nothing, so a list of links can hold an
    // empty place.
    return value.type == Nothing || value.target != none;
  }
  // True just for the entry that owns its target. Negative targets are sorted out first, as they
  // are no indices.
  bool IsPartAt(const Value& value) const {
    return value.target >= 0 && !features[value.target].isRemoved && features[value.target].fatherLink == value.link;
  }
  void Enter(int feature, Value& value, bool owns) {
    value.link = ++lastLink_;
    // An owning attribute still makes a plain link if the target is no feature, already has a
    // father, or contains the feature that wants to own it.
    if (!owns || value.target < 0 || features[value.target].father != none || IsInside(feature, value.target)) return;
    features[value.target].father = feature;
    features[value.target].fatherLink = value.link;
  }
  void Leave(const Value& value) {
    // Dropping a mere reference must not take the father away, so the link numbers have to agree.
    if (value.target < 0 || features[value.target].fatherLink != value.link) return;
    features[value.target].father = none;
    features[value.target].fatherLink = 0;
  }
  void Detach(int feature) {
    // Copied out, because removing the entry resets both fields of the feature through Leave.
    const auto [father, link] = std::pair(features[feature].father, features[feature].fatherLink);
    if (father == none) return;
    for (const Attribute& attribute : features[father].attributes) {
      const auto found = std::ranges::find(attribute.values, link, &Value::link);
      if (found == attribute.values.end()) continue;
      if (attribute.IsList())
        RemoveAt(father, attribute.name, static_cast<int>(found - attribute.values.begin()) + 1);
      else
        Unset(father, attribute.name);
      // One entry at most carries this link number, and the values just walked have changed, so
      // the search ends here.
      return;
    }
  }

  // Raised before it is used, so the first link is 1 and 0 stays free for "none".
  int lastLink_ = 0;
};

// A link target that is neither a feature nor the container.
class NamelessTarget : public QORImplements<> {
  QOR_CLASS(NamelessTarget, QORBaseUnknown, QORImplementation)
};

}  // namespace

class RecordTest : public FeatureTest, public testing::WithParamInterface<unsigned> {
 protected:
  RecordTest() {
    // The part type is registered first, as the start value of `Part` in the next type names it.
    QORFeatureCatalog::AddType("TestRecordPart", "Feature", "Value:i=7, Parts:c[]");
    QORFeatureCatalog::AddType("TestRecord", "Feature",
                               "Step:i=0, Value:i=5, Text:s=start, Empty:s=, Real:d, Flag:b=1, Part:c=TestRecordPart,"
                               "Parts:c[], Targets:r[]*, Target:x, Reals:d[], Texts:s[]*");
    // Empties the undo history, so that it starts level with the empty `done` of the test.
    while (QORUndoManager::Undo() == S_OK) {
    }
  }

  // `count` must not be zero.
  std::size_t Pick(std::size_t count) { return random_() % count; }
  // Ends because the first feature is never deleted: Change refuses to delete it or anything that
  // contains it.
  int PickFeature() {  // a live one
    while (true)
      if (const int feature = static_cast<int>(Pick(actual_.size())); !model_.features[feature].isRemoved)
        return feature;
  }

  QORBaseUnknown_var ObjectOf(int target) const {
    if (target == drawing) return container;
    if (target == nameless) return nameless_;
    return target == none ? QORBaseUnknown_var() : QORBaseUnknown_var(actual_[target]);
  }
  // The reverse of ObjectOf. Handles may be different interfaces of one object, so features are
  // compared by GetImpl. An object that was never learned gives 999, beyond the numbers that the
  // limits in Change allow, and so shows up as a difference.
  int NumberOf(const QORBaseUnknown_var& object) const {
    if (!object) return none;
    if (object == container) return drawing;
    if (object == nameless_) return nameless;
    const auto found = std::ranges::find(actual_, object->GetImpl(), [](const auto& each) { return each->GetImpl(); });
    return found == actual_.end() ? 999 : static_cast<int>(found - actual_.begin());
  }

  // A feature that the catalog or a copy has made, with what it has at its start.
  void Learn(const QORISpecObject_var& made) {
    actual_.push_back(made);
    model_.features.emplace_back();
    // The index is kept rather than a reference, since learning a part below lets `features` grow
    // and may move it.
    const int feature = static_cast<int>(actual_.size()) - 1;
    const QORFeature& record = *QORFeature::Of(made);
    for (const QORFeatureAttribute& each : record.GetAttributes()) {
      const QORAttributeKey* const key = each.key;
      model_.features[feature].attributes.push_back({key->name->ConvertToChar(), key->kind, key->elementKind});
      const std::string name = key->name->ConvertToChar();
      if (each.values.empty()) continue;
      const QORFeatureValue start = each.values[0];
      if (const QORISpecObject_var part = QORFeature::Target(&start)) {
        // The part must have its number before the link is written, as NumberOf would not find it
        // otherwise. An owner therefore stands before its parts.
        Learn(part);
        model_.Write(feature, name, 0, {.type = start.GetType(), .target = NumberOf(part)});
      } else {
        const std::u16string* const text = start.GetText();
        model_.Write(feature, name, 0, {start.GetType(), start.GetNumber(), text ? *text : u""});
      }
    }
  }

  Value MakeValue() {
    using enum QORFeatureValue::Type;
    // Lies around the limits in Convert: 255 and 256 for Byte, both ends of Integer and 3e9 beyond
    // them, and 0.5 as no whole number.
    constexpr double numbers[] = {0, 1, 7, 255, 256, -1, 0.5, 2147483647, -2147483648., 3e9, 1e300, -9007199254740993.};
    switch (Pick(8)) {
      case 0:
        return {};
      case 1:
        return {.type = Integer, .number = static_cast<double>(static_cast<int>(random_()))};
      case 2:
      case 3:
        return {.type = Real, .number = numbers[Pick(std::size(numbers))]};
      case 4:
        return {.type = Byte, .number = static_cast<double>(Pick(256))};
      case 5:
        // Zero to three characters outside ASCII.
        return {.type = Text, .text = std::u16string(Pick(4), u'\u00e9')};
      case 6:
        return {.type = Foreign, .target = Pick(2) ? drawing : nameless};
      default:
        return {.type = QORFeatureValue::Feature, .target = PickFeature()};
    }
  }
  QORFeatureValue Make(const Value& value) const {
    const QORBaseUnknown_var target = ObjectOf(value.target);
    if (target) return QORFeature::LinkTo(target);
    if (value.type == QORFeatureValue::Text) return value.text;
    return value.type ? QORFeatureValue(value.type, value.number) : QORFeatureValue();
  }

  // Applies one random operation to a live feature and to its model, and compares the results
  // where the call returns one.
  void Change() {
    static constexpr int kinds[] = {tk_integer, tk_double,     tk_boolean,  tk_octet,
                                    tk_string,  tk_specobject, tk_external, tk_feature};
    const int feature = PickFeature();
    const QORISpecObject_var object = actual_[feature];
    QORFeature& record = *QORFeature::Of(object);
    const std::vector<Attribute>& attributes = model_.features[feature].attributes;
    // Seven times in eight an attribute that exists, but not the one at index 0. Otherwise A0 to
    // A5, which may not exist yet, so that calls on unknown names are tried too.
    const std::string name = Pick(8) && attributes.size() > 1 ? attributes[1 + Pick(attributes.size() - 1)].name
                                                              : "A" + std::to_string(Pick(6));
    const QORFeatureAttribute* const attribute = record.Find(name.c_str());
    // Where the feature has no such attribute, an integer key of that name stands in, and both
    // sides must refuse it.
    const QORAttributeKey& key = attribute ? *attribute->key : *QORAttributeKey::Get(name, tk_integer);
    // Reaches from 0 to one past the end: with three values, 0 to 4.
    const int position = static_cast<int>(Pick(attribute ? attribute->values.size() + 2 : 2));
    // Ten of the twenty numbers have a case of their own; the other ten write a value.
    switch (Pick(20)) {
      case 0:
        if (actual_.size() < 40) Learn(Create("TestRecord"));
        break;
      case 1:
        // A copy brings as many features as are inside the source, so the limit is checked against
        // that sum beforehand.
        if (actual_.size() + model_.CountInside(feature) <= 60) Copy(feature);
        break;
      case 2:
        if (!model_.IsInside(0, feature)) {  // the first one counts the steps
          QORDeleteFeature(object);
          model_.Delete(feature);
        }
        break;
      case 3: {
        const int father = PickFeature();
        EXPECT_EQ(object->ChangeFather("Value", actual_[father], name.c_str()), model_.Move(feature, father, name));
        break;
      }
      case 4:
        EXPECT_EQ(object->RemoveAttribute(name.c_str()), model_.RemoveAttribute(feature, name));
        break;
      case 5:
      case 6: {
        const int kind = kinds[Pick(std::size(kinds))];
        const bool isList = Pick(2);
        // A name that is already there keeps its kind and values, whatever kind the call below
        // asks for.
        if (!attribute)
          model_.features[feature].attributes.push_back({name, isList ? tk_list : kind, isList ? kind : 0});
        if (isList)
          object->AddAttribute(name.c_str(), tk_list, kind, sp_NEUTRAL);
        else
          object->AddAttribute(name.c_str(), kind, sp_IN);
        break;
      }
      case 7:
        EXPECT_EQ(record.Unset(key), model_.Unset(feature, name));
        break;
      case 8:
      case 9:
        EXPECT_EQ(record.RemoveAt(key, position), model_.RemoveAt(feature, name, position));
        break;
      default: {
        const Value value = MakeValue();
        EXPECT_EQ(record.ChangeValue(key, position, Make(value)), model_.Write(feature, name, position, value));
      }
    }
  }
  void Copy(int feature) {
    QORBaseUnknown_Associations pairs(container);
    ASSERT_TRUE(actual_[feature]->InstanciateForCopy("", nullptr, nullptr, &pairs));
    std::map<int, int> copies;
    for (const auto& [source, copy] : pairs.GetPairs()) {
      // Takes the index before the handle is appended, so the numbers follow the order of the
      // pairs without a gap.
      copies[NumberOf(source)] = static_cast<int>(actual_.size());
      actual_.emplace_back(copy);
    }
    // Live parts at any depth are copied, and nothing else.
    EXPECT_EQ(static_cast<int>(copies.size()), model_.CountInside(feature));
    model_.Copy(copies);
  }

  // What a user of the features can read, and what the model says to that.
  using Texts = std::vector<std::string>;
  // Seventeen digits tell any two different doubles apart. The number 7 without text or target
  // becomes 7""-1 and a space.
  static std::string Tell(double number, const QORUnicodeString& text, int target) {
    return QORUnicodeString::FromNum(number, "%.17g").ConvertToChar() + std::string("\"") + text.ConvertToChar() + '"' +
           std::to_string(target) + ' ';
  }
  Texts Read() const {
    Texts texts;
    for (const QORISpecObject_var& feature : actual_) {
      std::string text;
      QORListValQORISpecAttrKey_var keys;
      const QORISpecAttrAccess_var access = feature;
      access->ListAttrKeys(keys);
      for (const QORISpecAttrKey_var& key : keys) {
        text += key->GetName().ConvertToChar() + std::string(access->IsValued(key) ? "=" : ":");
        const QORFeatureAttribute* const attribute = QORFeature::Of(feature)->Find(*QORCast<QORAttributeKey>(key));
        // A list is read from 1 to its size, a single value once at 0.
        for (int i = attribute->IsList(); i <= access->GetListSize(key); ++i)
          text += Tell(access->GetDouble(key, i), access->GetString(key, i),
                       NumberOf(QORFeature::Target(attribute->At(i))));
      }
      // Sorted, so the order of the links does not count here, but two links from the same
      // attribute do count twice.
      std::multiset<std::string> pointing;
      QORListValQORISpecAttribute_var links;
      if (!feature->IsNull()) feature->ListPointing(links);
      for (const QORISpecAttribute_var& link : links)
        pointing.insert(std::to_string(NumberOf(link->GetOwner())) + link->GetKey()->GetName().ConvertToChar());
      text += "in " + std::to_string(feature->IsNull() ? none : NumberOf(feature->GetFather())) + " of";
      for (const std::string& link : pointing) text += ' ' + link;
      texts.push_back(text);
    }
    return texts;
  }
  Texts GetExpected() const {
    std::vector<std::multiset<std::string>> pointing(model_.features.size());
    Texts texts;
    for (std::size_t i = 0; i < model_.features.size(); ++i) {
      std::string& text = texts.emplace_back();
      // Leaves the text empty, so a removed feature ends up as "in -1 of", just like the handle of
      // a deleted one in Read.
      if (model_.features[i].isRemoved) continue;
      for (const Attribute& attribute : model_.features[i].attributes) {
        text += attribute.name + (attribute.isValued ? "=" : ":");
        std::vector<Value> values = attribute.values;
        // A single attribute without a value still reads as one default value, while an empty list
        // adds nothing.
        if (!attribute.IsList()) values.resize(1);
        for (const Value& value : values) {
          const bool isGone = value.target >= 0 && model_.features[value.target].isRemoved;
          text += Tell(value.number, {value.text.data(), static_cast<int>(value.text.size())},
                       isGone ? none : value.target);
          if (value.target >= 0) pointing[value.target].insert(std::to_string(i) + attribute.name);
        }
      }
    }
    // A second pass is needed because a feature can be pointed at by one that comes after it.
    for (std::size_t i = 0; i < model_.features.size(); ++i) {
      const bool isRemoved = model_.features[i].isRemoved;
      texts[i] += "in " + std::to_string(isRemoved ? none : model_.features[i].father) + " of";
      if (!isRemoved)
        for (const std::string& link : pointing[i]) texts[i] += ' ' + link;
    }
    return texts;
  }

  // Seeded with the test parameter, so a failing run can be repeated.
  std::mt19937 random_{GetParam()};
  std::vector<QORISpecObject_var> actual_;
  Model model_;
  const QORBaseUnknown_var nameless_ = QORBaseUnknown_var::Adopt(new NamelessTarget);
};

TEST_P(RecordTest, HoldsWhatAPlainModelHolds) {
  for (int i = 0; i < 3; ++i) Learn(Create("TestRecord"));
  // Models to return to with undo and redo. They must grow and shrink in step with the history of
  // QORUndoManager.
  std::vector<Model> done, undone;
  QORDocument* const document = QORILinkableObject_var(actual_[0])->GetDocument();
  // Starts at 1 because `Step` starts at 0, so that the first step already changes it.
  for (int step = 1; step < 200; ++step) {
    const Model before = model_;
    // 0 redoes, 1 undoes, 2 closes and loads the document, and 3 to 7 make a new undo step.
    const std::size_t action = Pick(8);
    if (action < 2) {
      auto& from = action ? done : undone;
      if (from.empty()) continue;
      // The model as it was before goes to the opposite side, so that the move can itself be
      // reversed.
      ASSERT_EQ(action ? QORUndoManager::Undo() : QORUndoManager::Redo(), S_OK);
      (action ? undone : done).push_back(before);
      model_ = from.back();
      from.pop_back();
      // Those that are not made yet stay removed ones.
      model_.features.resize(actual_.size(), {.isRemoved = true});
    } else if (action == 2) {
      document->Close();
      // While the document is closed the handles read as empty; after loading, the same handles
      // must tell everything again.
      for (const std::string& text : Read()) ASSERT_EQ(text, "in -1 of");
      document->Load();
    } else {
      QORUndoManager::Begin();
      // Makes sure that the step holds a change even if the random ones are all refused. Otherwise
      // `done` could get ahead of the real history.
      actual_[0]->GetAttribute("Step")->SetInt(step);
      model_.Write(0, "Step", 0, {.type = QORFeatureValue::Integer, .number = static_cast<double>(step)});
      for (std::size_t i = Pick(4) + 1; i > 0; --i) Change();
      QORUndoManager::Commit();
      done.push_back(before);
      undone.clear();
    }
    ASSERT_EQ(Read(), GetExpected()) << "step " << step << ", action " << action;
    // The expectations in Change do not end the test by themselves, so it stops here before later
    // steps bury the first failure.
    ASSERT_FALSE(HasFailure()) << "step " << step;
  }
}

// The end is not included: the seeds are 1 to 10.
INSTANTIATE_TEST_SUITE_P(, RecordTest, testing::Range(1u, 11u));

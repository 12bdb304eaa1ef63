// What a feature keeps in its attributes, and how it tells absent, unvalued and valued apart.
#include <algorithm>
#include <random>

#include "host/features/undo.h"
#include "interfaces/annotation.h"
#include "scene.h"

// Puts the attributes of features to the test through their two ways in: keys with
// QORISpecAttrAccess, and the attribute object that a feature gives for a name. The short tests
// write, read back and compare result codes, and some of them also watch whether a write puts the
// feature out of date. Two longer tests run seeded random steps on the real thing and on a plain
// model beside it, then compare the two after each step. Because the real things there are copies
// of one another, a change that leaks from one into another shows up as a difference from the
// model.
class AttributeTest : public FeatureTest {};

TEST_F(AttributeTest, TellsAbsentUnvaluedAndValuedApart) {
  const QORISpecObject_var text = Create("DrwSimpleText");
  const QORISpecAttrAccess_var access = text;
  EXPECT_FALSE(access->GetAttrKey("Nothing"));
  // The cast gives the null the type of a name. Like an unknown name, it yields an empty key, and
  // writing with a null key fails.
  EXPECT_FALSE(access->GetAttrKey(static_cast<const char*>(nullptr)));
  EXPECT_EQ(access->SetInt(nullptr, 1), E_FAIL);

  const QORISpecAttrKey_var anchor = access->GetAttrKey("HorzAnchor");
  ASSERT_TRUE(anchor);
  EXPECT_FALSE(access->IsValued(anchor));
  // An unvalued integer reads as 0, just as a stored 0 does, so only IsValued can tell the two
  // apart.
  EXPECT_EQ(access->GetInt(anchor), 0);
  EXPECT_EQ(access->SetInt(anchor, 0), S_OK);
  EXPECT_TRUE(access->IsValued(anchor)) << "zero is a value";
  EXPECT_EQ(access->Unset(anchor), S_OK);
  EXPECT_FALSE(access->IsValued(anchor));

  EXPECT_EQ(text->RemoveAttribute("HorzAnchor"), S_OK);
  // The key is still held after its attribute is gone. It must then count as absent, and a write
  // through it must fail rather than bring the attribute back.
  EXPECT_FALSE(access->HasAttribute(anchor));
  EXPECT_EQ(access->SetInt(anchor, 3), E_FAIL);
}

// One value stands elsewhere than several, and a null reference is one too.
TEST_F(AttributeTest, KeepsAnyNumberOfValues) {
  // The fixed seed repeats the same steps on each run with one standard library. Another library
  // may map the numbers differently in uniform_int_distribution.
  std::mt19937 random(3);
  // Gives 0 to count - 1. The count must not be 0, as the unsigned subtraction would wrap around
  // to the largest number; hence the test of size before a place is picked.
  const auto pick = [&random](std::size_t count) {
    return std::uniform_int_distribution<std::size_t>(0, count - 1)(random);
  };
  const auto make = [&](int step) -> QORFeatureValue {
    const QORFeatureValue kinds[] = {{}, step, 0.5 * step, std::u16string(pick(20), u'x'), std::u16string()};
    return kinds[pick(std::size(kinds))];
  };
  struct Version {
    QORFeatureValues values;
    std::vector<QORFeatureValue> plain;
  };
  std::vector<Version> versions(1);
  for (int step = 0; step < 3000; ++step) {
    // Works on a copy while its source stays in the list. If the two share storage, a change to
    // the copy must not reach the source.
    Version next = versions[pick(versions.size())];
    const std::size_t size = next.plain.size(), place = size ? pick(size) : 0;
    const QORFeatureValue value = make(step);
    // An empty list can only grow. Otherwise 2 of 5 steps append and the other 3 are split evenly
    // between Set and Remove, so lists tend to get longer slowly.
    if (!size || pick(5) < 2) {
      next.values.Append(value);
      next.plain.push_back(value);
    } else if (pick(2)) {
      next.values.Set(place, value);
      next.plain[place] = value;
    } else {
      next.values.Remove(place);
      next.plain.erase(next.plain.begin() + static_cast<std::ptrdiff_t>(place));
    }
    // Once 20 versions are there, a random one is overwritten, which also drops versions while
    // others copied from them live on.
    if (versions.size() < 20)
      versions.push_back(std::move(next));
    else
      versions[pick(versions.size())] = std::move(next);
    for (const Version& each : versions) {
      // The sizes must be compared first and end the test if they differ: std::equal with three
      // iterators trusts the second range to be as long as the first.
      ASSERT_EQ(each.values.size(), each.plain.size());
      ASSERT_TRUE(std::equal(each.values.begin(), each.values.end(), each.plain.begin()));
      // Walks backwards as well, since the reverse iterators could go wrong where the forward ones
      // do not.
      ASSERT_TRUE(std::equal(each.values.rbegin(), each.values.rend(), each.plain.rbegin()));
    }
  }
}

TEST_F(AttributeTest, StartsWithTheValuesOfItsType) {
  const QORISpecObject_var dimension = Create("DrwDimension");
  const QORISpecAttrAccess_var access = dimension;
  EXPECT_EQ(access->GetInt(access->GetAttrKey("Version")), 0);
  EXPECT_TRUE(access->IsValued(access->GetAttrKey("StringValue")));
  EXPECT_FALSE(access->IsValued(access->GetAttrKey("AngleSector")));
  const QORISpecObject_var length = access->GetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionValueAsLength());
  ASSERT_TRUE(length) << "each dimension has a length parameter of its own";
  EXPECT_EQ(length->GetFather(), dimension);
  // The length lives in another container than the startup, so it is made along with the dimension
  // and is not the startup's own.
  EXPECT_NE(length->GetFeatContainer(), dimension->GetReference()->GetFeatContainer());
}

TEST_F(AttributeTest, ConvertsNumbersOnlyWithoutLoss) {
  const QORISpecObject_var feature = Create("DrwAnnotation");
  // Each case holds the kind, the number written and the expected result. An integer refuses 7.5
  // for its fraction and 3e9 for being above 2147483647, but takes its lowest value. A boolean
  // takes 255 and refuses 256 and -1. A string takes no number, not even a whole one.
  const struct {
    int kind;
    double written;
    HRESULT result;
  } cases[] = {
      {tk_integer, 7, S_OK},    {tk_integer, 7.5, E_FAIL}, {tk_boolean, 255, S_OK},           {tk_boolean, 256, E_FAIL},
      {tk_boolean, -1, E_FAIL}, {tk_integer, 3e9, E_FAIL}, {tk_integer, -2147483648.0, S_OK}, {tk_double, 7.5, S_OK},
      {tk_string, 7, E_FAIL}};
  for (const auto& each : cases) {
    const QORISpecAttribute_var attribute = feature->AddAttribute("Number", each.kind, sp_IN);
    EXPECT_EQ(attribute->SetDouble(each.written), each.result) << each.kind << " " << each.written;
    // The attribute is new in each round, so after a refused write it still reads as 0.
    EXPECT_EQ(attribute->GetDouble(), each.result == S_OK ? each.written : 0);
    feature->RemoveAttribute("Number");
  }
}

TEST_F(AttributeTest, KeepsListsInOrder) {
  const QORISpecObject_var leader = Create("DrwLeader");
  const QORISpecAttribute_var list = leader->GetAttribute("XList");
  // Without a position, a write to a list appends.
  for (const double x : {1.0, 2.0, 3.0}) EXPECT_EQ(list->SetDouble(x), S_OK);
  // Positions count from 1, so {1, 2, 3} becomes {1, 5, 3}. Position 4, one past the end, is
  // refused and does not append.
  EXPECT_EQ(list->SetDouble(5, 2), S_OK);
  EXPECT_EQ(list->SetDouble(5, 4), E_INVALIDARG);
  EXPECT_EQ(list->GetDouble(2), 5);
  EXPECT_EQ(list->GetDouble(4), 0) << "outside is neutral";
  // Removal closes the gap: {1, 5, 3} becomes {5, 3}, so the 5 moves from position 2 to 1.
  EXPECT_EQ(list->RemoveAt(1), S_OK);
  EXPECT_EQ(list->GetListSize(), 2);
  EXPECT_EQ(list->GetDouble(1), 5);
  list->RemoveAt(1);
  list->RemoveAt(1);
  EXPECT_TRUE(list->IsValued()) << "emptied, but not unset";
  list->Unset();
  EXPECT_FALSE(list->IsValued());
}

TEST_F(AttributeTest, DoesNotCountAWriteOfTheSameValue) {
  const QORISpecObject_var text = Create("DrwSimpleText");
  text->SetUpToDate(1);
  const int before = QORFeatureProbe::GetModificationCount(text);
  // Relies on the type starting Justification at 1. With another start this write would be a
  // change, and the count would move.
  text->GetAttribute("Justification")->SetInt(1);
  EXPECT_EQ(QORFeatureProbe::GetModificationCount(text), before);
  EXPECT_TRUE(UpToDate(text));
  text->GetAttribute("Justification")->SetInt(2);
  EXPECT_GT(QORFeatureProbe::GetModificationCount(text), before);
  EXPECT_FALSE(UpToDate(text));
}

TEST_F(AttributeTest, RefusesAStartupThatItsCatalogLacks) {
  QORISpecObject_var feature;
  EXPECT_LT(QOROsmSUHandler("DrwNothing", "", "").IsValid(), 0);
  // The type exists, but in the other catalog, as the S_OK below shows. A refusal must leave the
  // handle empty.
  EXPECT_LT(QOROsmSUHandler("Ann3DLeader", "", "DraftCatalog.feat").Instanciate(feature, container, ""), 0);
  EXPECT_FALSE(feature);
  EXPECT_LT(QOROsmSUHandler("View", "", "").IsValid(), 0) << "a type without startup";

  EXPECT_EQ(QOROsmSUHandler("Ann3DLeader", "", "AnnCatalog.feat").Instanciate(feature, container, "Leader"), S_OK);
  ASSERT_TRUE(feature);
  EXPECT_EQ(feature->GetName(), "Leader");
  QORISpecObject_var startup;
  EXPECT_EQ(QOROsmSUHandler("Ann3DLeader", "", "").RetrieveSU(startup), S_OK);
  // The instance refers to the very startup that RetrieveSU hands out, not to a copy of it.
  EXPECT_EQ(feature->GetReference(), startup);
}

TEST_F(AttributeTest, GivesTheKeyOnlyWhereTheFeatureHasTheAttribute) {
  const QORISpecAttrAccess_var text = Create("DrwSimpleText");
  const QORISpecAttrAccess_var style = Create("DrwTextStyle");
  EXPECT_TRUE(QORKeySetDraftCatalog::GetKeyDrwSimpleTextJustification());
  // Given a feature, the same function answers only if that feature has the attribute; without one
  // it gives the key of the type.
  EXPECT_TRUE(QORKeySetDraftCatalog::GetKeyDrwSimpleTextJustification(text));
  EXPECT_FALSE(QORKeySetDraftCatalog::GetKeyDrwSimpleTextJustification(style));
  EXPECT_TRUE(QORKeySetAnnCatalog::GetKeyAnn3DLeaderLeadAngletype());
}

TEST_F(AttributeTest, CarriesPropertiesAndTagsWithoutGettingOutOfDate) {
  const QORISpecObject_var text = Create("DrwSubText", "name");
  // Marked before the writes, so that the last check shows that neither the property nor the tag
  // cleared the mark.
  text->SetUpToDate(1);
  const QORIProperty_var properties = text;
  CORBAAny value, read;
  EXPECT_EQ(properties->GetProperty("Absent", read), E_FAIL);
  value.Set(2.5);
  EXPECT_EQ(properties->SetProperty("Shift", value), S_OK);
  EXPECT_EQ(properties->GetProperty("Shift", read), S_OK);
  EXPECT_EQ(read, value);
  EXPECT_EQ(properties->RemoveProperty("Shift"), S_OK);
  EXPECT_FALSE(properties->HasProperty("Shift"));

  const QORIOwner_var tag = text;
  QORUnicodeString owner = "unchanged";
  EXPECT_LT(tag->GetOwner(owner), 0);
  EXPECT_EQ(tag->SetOwner(QORUnicodeString("AnnotFromQVDView")), S_OK);
  EXPECT_EQ(tag->GetOwner(owner), S_OK);
  EXPECT_EQ(owner, "AnnotFromQVDView");
  EXPECT_TRUE(UpToDate(text));
}

// Features of a type share what they have not changed: nobody must see the changes of another one.
TEST_F(AttributeTest, CopiesKeepWhatIsTheirsThroughChangesAndUndo) {
  QORFeatureCatalog::AddType("TestShared", "Feature", "A0:i=0, A1:i=1, A2:i, A3:i=3, A4:i, A5:i=5, A6:i=6, A7:i");
  // Takes back whatever is still in the history, so that the undo steps below meet only entries
  // made here.
  while (QORUndoManager::Undo() == S_OK) {
  }
  struct Value {
    std::string name;
    int number;  // -1: unvalued
    bool operator==(const Value&) const = default;
  };
  using Values = std::vector<Value>;
  // Lists the attributes in the order of their keys, so comparing two results checks order as well
  // as values. -1 can stand for unvalued because the values written here are never negative.
  const auto read = [](const QORISpecObject_var& feature) {
    Values values;
    QORListValQORISpecAttrKey_var keys;
    const QORISpecAttrAccess_var access = feature;
    access->ListAttrKeys(keys);
    for (const QORISpecAttrKey_var& key : keys)
      values.push_back({key->GetName().ConvertToChar(), access->IsValued(key) ? access->GetInt(key) : -1});
    return values;
  };
  const Values start = {{"A0", 0}, {"A1", 1}, {"A2", -1}, {"A3", 3}, {"A4", -1}, {"A5", 5}, {"A6", 6}, {"A7", -1}};

  std::mt19937 random(3);
  const auto pick = [&random](std::size_t count) { return random() % count; };
  std::vector<QORISpecObject_var> features = {Create("TestShared")};
  std::vector<Values> expected = {start};
  for (int step = 1; step < 500; ++step) {
    const std::size_t which = pick(features.size());
    const QORISpecObject_var feature = features[which];
    Values& values = expected[which];
    // Picks A0 to A9. The type has no A8 or A9, so these come in only through AddAttribute, and
    // the other cases also meet names that are absent.
    const std::string name = "A" + std::to_string(pick(10));
    const auto value = std::ranges::find(values, name, &Value::name);
    const Values before = values;
    QORUndoManager::Begin();
    switch (pick(6)) {
      case 0:
        if (features.size() < 20) {
          const bool isCopy = pick(2);
          // Growing expected may move its elements and leave the reference values dangling. That
          // is why the copy named before is pushed, and why nothing after the switch uses values.
          expected.push_back(isCopy ? before : start);
          features.push_back(isCopy ? feature->InstanciateForCopy("", nullptr, nullptr) : Create("TestShared"));
        }
        break;
      case 1:
        EXPECT_EQ(feature->RemoveAttribute(name.c_str()), value == values.end() ? E_FAIL : S_OK);
        if (value != values.end()) values.erase(value);
        break;
      case 2:
        // A new attribute goes to the end without a value. Adding one that is already there must
        // leave its value and place alone.
        if (value == values.end()) values.push_back({name, -1});
        feature->AddAttribute(name.c_str(), tk_integer, sp_IN);
        break;
      case 3:
        if (value == values.end()) break;
        feature->GetAttribute(name.c_str())->Unset();
        value->number = -1;
        break;
      default:
        if (value == values.end()) break;
        // The step number is unique, so a value that turns up in the wrong feature tells which
        // step wrote it.
        feature->GetAttribute(name.c_str())->SetInt(step);
        value->number = step;
    }
    QORUndoManager::Commit();
    const std::size_t count = features.size();
    // Looks only at steps that changed this feature. Redo brings the step back, so the comparison
    // with expected below still holds.
    if (pick(3) == 0 && read(feature) != before) {
      const Values after = read(feature);
      EXPECT_EQ(QORUndoManager::Undo(), S_OK);
      EXPECT_EQ(read(feature), before) << "undo of step " << step;
      EXPECT_EQ(QORUndoManager::Redo(), S_OK);
      EXPECT_EQ(read(feature), after) << "redo of step " << step;
    }
    // Reads all features, not just the changed one: a write that went through shared storage would
    // show in another.
    for (std::size_t i = 0; i < count; ++i)
      ASSERT_EQ(read(features[i]), expected[i]) << "feature " << i << ", " << step;
  }
}

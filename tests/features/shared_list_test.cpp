// Long lists that undo steps, copies and features share: against a plain list, and against features that are made anew.
#include "host/features/shared_list.h"

#include <map>
#include <random>
#include <set>

#include "host/features/undo.h"
#include "scene.h"

namespace {

// Does the same random changes to sharing containers and to plain standard ones, and expects them
// to agree. Element counts its living instances, which shows both leaks and how much a change
// really copies. Version pairs a shared list with its plain twin, and new versions grow out of old
// ones, so that a change leaking into shared storage is noticed. The last test carries this over
// to features: it notes a readable state after each commit and expects it back after undo and
// redo.
struct Element {
  explicit Element(int value) : value(value) { ++alive; }
  Element(const Element& other) : Element(other.value) {}
  // Leaves -1 in the source, so an element that is read after it was moved away stands out. The
  // source counts as alive until it is destroyed.
  Element(Element&& other) noexcept : Element(std::exchange(other.value, -1)) {}
  Element& operator=(const Element&) = default;
  ~Element() { --alive; }
  int value;
  inline static int alive = 0;
};

struct Version {
  QORSharedList<Element> list;
  std::vector<int> plain;
};

std::vector<int> ValuesOf(const QORSharedList<Element>& list) {
  std::vector<int> values;
  for (const Element& each : list) values.push_back(each.value);
  return values;
}

// What changes between two versions comes on one of the sides.
void ExpectDifferenceIsComplete(const Version& first, const Version& second) {
  // Taking `left` out of the first version and adding `right` must give the second. From 1, 2, 3
  // to 1, 3, 4 that is 2 against 4; an unchanged 3 may be reported too if it comes on both sides.
  // Order is not checked.
  std::multiset<int> left, right, all(first.plain.begin(), first.plain.end());
  const std::multiset<int> wanted(second.plain.begin(), second.plain.end());
  QORSharedList<Element>::Compare(first.list, second.list, [&](auto own, auto others) {
    for (const Element& each : own) left.insert(each.value);
    for (const Element& each : others) right.insert(each.value);
  });
  for (const int value : left) {
    ASSERT_TRUE(all.contains(value));
    all.erase(all.find(value));
  }
  all.insert(right.begin(), right.end());
  EXPECT_EQ(all, wanted);
}

}  // namespace

TEST(SharedListTest, VersionsStayAsTheyAreWhateverHappensToOthers) {
  std::mt19937 random(7);
  const auto pick = [&random](std::size_t count) {
    // Both bounds are included, hence the minus one; `count` must not be zero.
    return std::uniform_int_distribution<std::size_t>(0, count - 1)(random);
  };
  {
    // The versions live in an inner block so that all of them are gone when the living elements
    // are counted at the end.
    std::vector<Version> versions(1);
    for (int step = 0; step < 200; ++step) {
      // Starts from any kept version, not just the latest, so that several versions grow from the
      // same list.
      Version next = versions[pick(versions.size())];
      // Long ones come up, are emptied, and are changed at one place like the lists of a drawing.
      const std::size_t changes = std::size_t{1} << pick(11);
      // Chosen once for all changes of the step: 0 to 2 append, 3 inserts, 4 removes the last, 5
      // and 6 remove anywhere, 7 edits. An empty list is appended to instead.
      const std::size_t kind = pick(8);
      for (std::size_t i = 0; i < changes; ++i) {
        // There are at most 1024 changes in a step, so no value comes twice and a mixed-up element
        // cannot go unnoticed.
        const int value = static_cast<int>(step * 10'000 + i);
        if (kind < 3 || next.plain.empty()) {
          next.list.Append(Element(value));
          next.plain.push_back(value);
          continue;
        }
        if (kind == 3) {
          // One more than the size, so that inserting at the very end is tried as well.
          const std::size_t place = pick(next.plain.size() + 1);
          next.list.Insert(place, Element(value));
          next.plain.insert(next.plain.begin() + static_cast<std::ptrdiff_t>(place), value);
          continue;
        }
        const std::size_t place = kind == 4 ? next.plain.size() - 1 : pick(next.plain.size());
        if (kind == 7) {
          next.list.Edit(place).value = next.plain[place] = value;
        } else {
          next.list.Remove(place);
          next.plain.erase(next.plain.begin() + static_cast<std::ptrdiff_t>(place));
        }
      }
      ASSERT_EQ(next.list.size(), next.plain.size());
      if (!next.plain.empty()) {
        const std::size_t place = pick(next.plain.size());
        ASSERT_EQ(next.list[place].value, next.plain[place]);
        ASSERT_EQ(next.list.rbegin()->value, next.plain.back());
      }
      ExpectDifferenceIsComplete(versions[pick(versions.size())], next);
      // From 30 versions on, a new one replaces an old one, which also tests letting go of a list
      // while others may still share its elements.
      if (versions.size() < 30)
        versions.push_back(std::move(next));
      else
        versions[pick(versions.size())] = std::move(next);
    }
    for (const Version& version : versions) EXPECT_EQ(ValuesOf(version.list), version.plain);
  }
  EXPECT_EQ(Element::alive, 0);
}

TEST(SharedListTest, AChangeOfALongListTouchesFewElements) {
  QORSharedList<Element> list;
  for (int i = 0; i < 100'000; ++i) list.Append(Element(i));
  // Counted before the copy, so the limit below covers copying the list as well as the three
  // changes. A full copy would add 100,000 elements.
  const int before = Element::alive;
  QORSharedList<Element> copy = list;
  copy.Append(Element(-1));
  copy.Remove(50'000);
  copy.Edit(7).value = -2;
  EXPECT_LT(Element::alive, before + 200);
  std::size_t visited = 0;
  QORSharedList<Element>::Compare(list, copy, [&](auto own, auto others) { visited += own.size() + others.size(); });
  // Comparing must pass over what both lists share instead of visiting it.
  EXPECT_LT(visited, 400u);
}

TEST(SharedListTest, AnArrayStaysInOnePieceHoweverLong) {
  QORSharedArray<char> array;
  for (int i = 0; i < 70'000; ++i) array.Append(static_cast<char>(i));
  ASSERT_EQ(array.GetNode().size(), 70'000u);
  for (int i = 0; i < 70'000; ++i) ASSERT_EQ(array.GetNode()[i], static_cast<char>(i));
}

TEST(SharedListTest, AMapFindsItsKeysInWhateverOrderTheyCome) {
  std::mt19937 random(5);
  QORSharedMap<int, int> map;
  std::map<int, int> plain;
  for (int step = 0; step < 20'000; ++step) {
    // With 3000 keys in 20,000 steps, keys are often replaced, removed and put back.
    const int key = static_cast<int>(random() % 3000);
    if (random() % 3) {
      map.Put({key, step});
      plain[key] = step;
    } else {
      EXPECT_EQ(map.Remove(key), plain.erase(key) == 1);
    }
    // Looks at the neighbour of the key just handled, which may or may not be there. Keys and
    // values are never negative, so -1 can stand for "not found".
    const auto found = plain.find(key + 1);
    const auto* value = map.Find(key + 1);
    ASSERT_EQ(value ? value->second : -1, found == plain.end() ? -1 : found->second);
    const auto next = plain.upper_bound(key);
    // Must give the first key that is strictly greater, like upper_bound, whether or not `key`
    // itself is there.
    const auto* behind = map.FindBehind(key);
    ASSERT_EQ(behind ? behind->first : -1, next == plain.end() ? -1 : next->first);
  }
  EXPECT_TRUE(std::equal(map.begin(), map.end(), plain.begin(), plain.end(),
                         [](const auto& a, const auto& b) { return a.first == b.first && a.second == b.second; }));
}

// Owners that hold many parts and point at many features: whatever is undone and redone, each link is found from both
// of its ends, and parts have the father that lists them.
TEST_F(FeatureTest, LinksOfLongListsAreTrueAfterAnyUndo) {
  QORFeatureCatalog::AddType("TestOwner", "Feature", "Parts:c[]^, Targets:r[], One:c, Value:i=0");
  while (QORUndoManager::Undo() == S_OK) {
  }
  std::mt19937 random(11);
  const auto pick = [&random](int count) { return std::uniform_int_distribution<int>(0, count - 1)(random); };
  const QORISpecObject_var owners[] = {Create("TestOwner"), Create("TestOwner")};
  std::vector<QORISpecObject_var> parts;
  for (int i = 0; i < 150; ++i) {
    parts.push_back(Create("TestOwner"));
    owners[i % 2]->GetAttribute("Parts")->SetSpecObject(parts.back());
    // The index is 1 for every third part and 0 otherwise. Part 0 is thus owned by the first owner
    // and a target of the second, while part 2 has the first for both.
    owners[i % 3 == 0]->GetAttribute("Targets")->SetSpecObject(parts.back());
  }

  using State = std::vector<std::string>;
  // Returns the lists as text and on the way checks both directions: what is gathered from the
  // owners' lists must match what the parts say of their links and father.
  const auto read = [&] {
    State state;
    std::map<const QORBaseUnknown*, std::multiset<const QORBaseUnknown*>> pointing;
    std::map<const QORBaseUnknown*, const QORBaseUnknown*> fathers;
    for (const QORISpecObject_var& owner : owners)
      for (const char* name : {"Parts", "Targets", "One"}) {
        std::string text = name;
        const QORISpecAttribute_var list = owner->GetAttribute(name);
        // `One` is no list, so being valued or not serves as its size of 1 or 0.
        const int size = *name == 'O' ? list->IsValued() : list->GetListSize();
        for (int i = 1; i <= size; ++i) {
          const QORISpecObject_var target = list->GetSpecObject(i);
          // An entry whose target is deleted reads as 0 and still takes up its place in the text.
          text += ' ' + std::to_string(target ? QORFeature::Of(target)->GetNumber() : 0);
          if (!target) continue;
          pointing[target->GetImpl()].insert(owner->GetImpl());
          // A father is noted only when the owning entry is really found, so a part that names a
          // father which does not list it fails below.
          if (*name != 'T' && target->GetFather() == owner) fathers[target->GetImpl()] = owner->GetImpl();
        }
        state.push_back(text);
      }
    for (const QORISpecObject_var& part : parts) {
      if (part->IsNull()) continue;
      QORListValQORISpecAttribute_var links;
      part->ListPointing(links);
      std::multiset<const QORBaseUnknown*> holders;
      for (const QORISpecAttribute_var& link : links) {
        const QORISpecObject_var holder = link->GetOwner();
        holders.insert(holder->GetImpl());
      }
      EXPECT_EQ(holders, pointing[part->GetImpl()]);
      const QORISpecObject_var father = part->GetFather();
      EXPECT_EQ(father ? father->GetImpl() : nullptr, fathers[part->GetImpl()]);
    }
    return state;
  };

  // `states[at]` is the present state; those before it can be undone to, those behind it redone
  // to.
  std::vector<State> states = {read()};
  std::size_t at = 0;
  for (int step = 0; step < 300 && !HasFailure(); ++step) {
    if (pick(2)) {
      QORUndoManager::Begin();
      for (int change = pick(4); change >= 0; --change) {
        const QORISpecObject_var& owner = owners[pick(2)];
        const QORISpecAttribute_var targets = owner->GetAttribute("Targets");
        const QORISpecObject_var part = parts[pick(static_cast<int>(parts.size()))];
        switch (pick(6)) {
          case 0:
            parts.push_back(Create("TestOwner"));
            owner->GetAttribute("Parts")->SetSpecObject(parts.back());
            break;
          case 1:
            if (!part->IsNull()) targets->SetSpecObject(part);
            break;
          case 2:
            if (targets->GetListSize()) targets->RemoveAt(1 + pick(targets->GetListSize()));
            break;
          case 3:
            if (!part->IsNull()) QORDeleteFeature(part);
            break;
          case 4:
            // `owner` may already be the father, in which case the part moves within the same
            // list.
            if (!part->IsNull() && part->GetFather()) part->ChangeFather("Parts", owner, "Parts");
            break;
          default:
            if (targets->GetListSize() && !part->IsNull())
              targets->SetSpecObject(part, 1 + pick(targets->GetListSize()));
        }
      }
      owners[0]->GetAttribute("Value")->SetInt(step + 1);  // each step has something to undo
      QORUndoManager::Commit();
      // A new commit ends what could be redone. With `at` 3 and six states, four are kept and the
      // new one becomes number 4.
      states.resize(at + 1);
      states.push_back(read());
      ++at;
    } else if (pick(3) && at) {
      EXPECT_EQ(QORUndoManager::Undo(), S_OK);
      EXPECT_EQ(read(), states[--at]) << "undo in step " << step;
    } else if (at + 1 < states.size()) {
      EXPECT_EQ(QORUndoManager::Redo(), S_OK);
      EXPECT_EQ(read(), states[++at]) << "redo in step " << step;
    }
  }
}

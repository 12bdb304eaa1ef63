// What undo and redo bring back, and whom they tell.
#include "host/features/undo.h"

#include <unistd.h>

#include <fstream>
#include <random>

#include "host/features/early_spec.h"
#include "host/runtime/error.h"
#include "host/runtime/system.h"
#include "host/runtime/value.h"
#include "interfaces/annotation.h"
#include "scene.h"

namespace {

// Filled in call order by AfterUndoRedo, by the cache visitor and by Record below, so a test can
// compare who was told, how often and in which order. It outlives each test, hence the clear() in
// the fixture.
std::vector<std::string> told;

}  // namespace

class TestUndoRedo : public QORImplements<QORIDrwUndoRedo> {
  QOR_CLASS(TestUndoRedo, QORIDrwUndoRedo, QORInterfaceExtension, "TestUndone")
 public:
  void AfterUndoRedo() override {
    const QORUnicodeString name = QORISpecObject_var(this)->GetName();
    // Throws before the name is noted, so a feature of this name never shows up in told by itself;
    // only its "cache" entry does.
    if (name == "failing") QORError::Throw(new QORError("can't follow"), __FILE__, __LINE__);
    told.push_back(name.ConvertToChar());
    QORISpecObject_var(this)->GetAttribute("Value")->SetInt(-1);  // overwritten by the next step
  }
};
QOR_BOA(TestUndoRedo, QORIDrwUndoRedo)

class TestCaches : public QORRichAppUndoExt {
  QOR_CLASS(TestCaches, QORRichAppUndoExt, QORDataExtension, "TestUndone")
 public:
  class Visitor : public QORRichUndoVisitor {
   public:
    using QORRichUndoVisitor::QORRichUndoVisitor;
    // Notes one entry for each state that the transaction hands to this visitor. An object other
    // than the feature that the extension sits on would show as "stranger", and each comparison
    // with told would then fail.
    HRESULT VisitSynthesis() override {
      QORTransSynthIterator states(GetTransactionSynthesis());
      // Next answers a negative number when there are no more states.
      for (QORSpecState state; states.Next(state) >= 0;)
        told.push_back(QORISpecObject_var(state.object) == GetAppUndo() ? "cache" : "stranger");
      return S_OK;
    }
  };
  QORRichUndoVisitor* CreateVisitor(QORTransSynthesis* synthesis, int mode) override {
    return new Visitor(synthesis, GetImpl(), mode);
  }
};
QOR_TIE(TestCaches, QORIDftCacheCompAppUndo)

// Remembers the highest value that it has seen.
class TestHighest : public QORSpecObjectExt {
  QOR_CLASS(TestHighest, QORSpecObjectExt, QORDataExtension, "TestHighest")
 public:
  int Build() override {
    const int seen = GetAttribute("Seen")->GetSpecObject()->GetAttribute("Value")->GetInt();
    const QORISpecAttribute_var highest = GetAttribute("Highest");
    // Highest only rises here: with 8 stored and 5 seen nothing is written and the answer is 0. So
    // a lower Highest after an undo can't come from Build. The answer is 1 only if the write
    // fails.
    return highest->GetInt() < seen && FAILED(highest->SetInt(seen));
  }
};
QOR_TIE(TestHighest, QORISpecObject, LifeCycleObject)

class UndoTest : public FeatureTest {
 protected:
  UndoTest() {
    QORFeatureCatalog::AddType("TestHighest", "Feature", "Seen:r, Highest:i*=0");
    QORFeatureCatalog::AddType("TestUndone", "Feature", "Value:i=0, Parts:c[], Others:c[], One:c, Target:r");
    // Undo answers S_OK as long as it finds a step and S_FALSE at the end. The loop has to run
    // before told is cleared, since undoing tells the features that are left from earlier tests.
    while (QORUndoManager::Undo() == S_OK) {
    }  // what other tests have left
    told.clear();
  }
  // Runs change between Begin and Commit, which makes one step for Undo. What a test writes
  // outside of this helper belongs to no step, and many tests below depend on that difference.
  template <class F>
  static void Transact(F change) {
    QORUndoManager::Begin();
    change();
    QORUndoManager::Commit();
  }
  static int Value(const QORISpecObject_var& feature) { return feature->GetAttribute("Value")->GetInt(); }
};

TEST_F(UndoTest, TakesBackCreationChangeAndDeletion) {
  const QORISpecObject_var owner = Create("TestUndone", "owner");
  QORISpecObject_var part;
  Transact([&] {
    // The handle is kept outside of the lambda, because the test goes on asking the same handle
    // while the part is deleted, brought back and deleted again.
    part = Create("TestUndone", "part");
    owner->GetAttribute("Parts")->SetSpecObject(part);
  });
  Transact([&] { part->GetAttribute("Value")->SetInt(5); });
  // The part goes with its owner, though only the owner is named here.
  Transact([&] { QORDeleteFeature(owner); });
  EXPECT_TRUE(part->IsNull());

  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  EXPECT_FALSE(owner->IsNull());
  EXPECT_EQ(part->GetFather(), owner);
  // Lists count from 1.
  EXPECT_EQ(owner->GetAttribute("Parts")->GetSpecObject(1), part);

  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  // The three steps are undone in reverse: the deletion above, then the value, then the creation.
  // The owner was created outside of a step, so it survives them all, with an empty list.
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  EXPECT_TRUE(part->IsNull()) << "not created yet";
  EXPECT_EQ(owner->GetAttribute("Parts")->GetListSize(), 0);
  EXPECT_EQ(QORUndoManager::Undo(), S_FALSE);

  EXPECT_EQ(QORUndoManager::Redo(), S_OK);
  EXPECT_EQ(part->GetFather(), owner);
  EXPECT_EQ(QORUndoManager::Redo(), S_OK);
  // Only the last redo, which deletes the owner and its part, is to be heard in told.
  told.clear();
  EXPECT_EQ(QORUndoManager::Redo(), S_OK);
  EXPECT_TRUE(owner->IsNull());
  EXPECT_TRUE(told.empty()) << "nobody is left to be told";
  EXPECT_EQ(QORUndoManager::Redo(), S_FALSE);
}

TEST_F(UndoTest, TellsEachLiveFeatureOnceAndItsCachesBefore) {
  const QORISpecObject_var owner = Create("TestUndone", "owner");
  const QORISpecObject_var plain = Create("DrwSubText");
  owner->GetAttribute("Parts")->SetSpecObject(plain);
  Transact([&] {
    owner->GetAttribute("Value")->SetInt(5);
    plain->GetAttribute("SubTextScoring")->SetInt(1);  // speaks for its owner
  });
  // Declared up to date by hand, so that the false below can only come from the undo.
  owner->SetUpToDate(1);
  QORUndoManager::Undo();
  // Two features were changed, yet there is one pair of entries: the change in the part is
  // reported through the owner, and the owner is not told a second time for its own.
  EXPECT_EQ(told, (std::vector<std::string>{"cache", "owner"}));
  EXPECT_FALSE(UpToDate(owner));
  // The undo brings back 0 and AfterUndoRedo then writes -1. That this is still there shows that
  // the features are told after their values are restored.
  EXPECT_EQ(Value(owner), -1);
  QORUndoManager::Redo();
  EXPECT_EQ(plain->GetAttribute("SubTextScoring")->GetInt(), 1);
}

TEST_F(UndoTest, KeepsLinksAndMarksTrueAcrossSteps) {
  const QORISpecObject_var a = Create("TestUndone"), b = Create("TestUndone"), c = Create("TestUndone");
  const QORISpecAttribute_var target = c->GetAttribute("Target");
  target->SetSpecObject(a);
  Transact([&] { target->SetSpecObject(b); });
  QORUndoManager::Undo();
  EXPECT_EQ(target->GetSpecObject(), a);
  QORListValQORISpecAttribute_var links;
  // The links have to be right from the other end too: the undo must take the link off b and put
  // it back on a, or later changes would mark the wrong features.
  b->ListPointing(links);
  EXPECT_EQ(links.Size(), 0);
  a->ListPointing(links);
  ASSERT_EQ(links.Size(), 1);
  EXPECT_EQ(links[1]->GetOwner(), c);
  // With c up to date, a change in b must leave it so, and a change in a must mark it. This shows
  // that marking follows the restored link.
  c->Update(nullptr);
  b->GetAttribute("Value")->SetInt(8);
  EXPECT_TRUE(UpToDate(c));
  a->GetAttribute("Value")->SetInt(8);
  EXPECT_FALSE(UpToDate(c));
}

TEST_F(UndoTest, APartThatLosesItsOwnerAgainIsStillBroughtUpToDate) {
  const QORISpecObject_var owner = Create("TestUndone"), part = Create("TestUndone");
  owner->GetAttribute("Parts")->SetSpecObject(part);
  Transact([&] { owner->GetAttribute("Parts")->RemoveAt(1); });
  QORUndoManager::Undo();
  // Brings everything up to date first, so that the change in the next line is the one thing left
  // to do.
  QORUpdateContainer(container);
  part->GetAttribute("Value")->SetInt(8);
  ASSERT_EQ(part->GetFather(), owner);
  // The redo takes the part out of its owner while it is out of date. An update that still looked
  // for it only by way of the owner would miss it.
  QORUndoManager::Redo();
  ASSERT_FALSE(part->GetFather());
  EXPECT_FALSE(UpToDate(part));
  QORUpdateContainer(container);
  EXPECT_TRUE(UpToDate(part));
}

TEST_F(UndoTest, AbortLeavesNothingBehind) {
  // Stands for a modification that isn't a change of an attribute; it only notes when the
  // transaction calls it.
  class Record : public QORSpecModification {
   public:
    void OnRestore() override { told.push_back("restore"); }
    void OnForget() override { told.push_back("forget"); }
  };
  const QORISpecObject_var feature = Create("TestUndone", "f");
  Transact([&] { feature->GetAttribute("Value")->SetInt(1); });
  QORUndoManager::Begin();
  feature->GetAttribute("Value")->SetInt(2);
  const QORISpecObject_var made = Create("TestUndone");
  const auto record = QORVar<QORSpecModification>::Adopt(new Record);
  // Needs an open transaction: GetCurrentTransaction answers null once Abort is through, as is
  // checked below.
  QORSpecObjServices::GetCurrentTransaction(feature)->Register(record);
  EXPECT_EQ(QORUndoManager::Undo(), E_FAIL) << "inside a transaction";
  QORUndoManager::Abort();
  EXPECT_TRUE(made->IsNull());
  // The order matters: the record is restored before any feature hears of it, and forgotten after
  // the last one has. Nothing comes from the feature that was made inside, since it is gone by
  // then, nor from the refused Undo.
  EXPECT_EQ(told, (std::vector<std::string>{"restore", "cache", "f", "forget"}));
  EXPECT_FALSE(QORSpecObjServices::GetCurrentTransaction(feature));
  // An aborted transaction is not kept for Redo, unlike one that was undone.
  EXPECT_EQ(QORUndoManager::Redo(), S_FALSE);
}

TEST_F(UndoTest, ANewChangeEndsRedoOnlyInsideATransaction) {
  const QORISpecObject_var feature = Create("TestUndone");
  Transact([&] { feature->GetAttribute("Value")->SetInt(1); });
  QORUndoManager::Undo();
  // Written outside of a transaction, so the undone step stays available. The same kind of write
  // inside Transact further down drops it.
  feature->GetAttribute("Value")->SetInt(7);
  EXPECT_EQ(QORUndoManager::Redo(), S_OK) << "updates and getters write outside transactions";
  QORUndoManager::Undo();
  Transact([&] { feature->GetAttribute("Value")->SetInt(3); });
  EXPECT_EQ(QORUndoManager::Redo(), S_FALSE);
}

// As a paste does that is refused. Nor is one that is given up.
TEST_F(UndoTest, AStepThatTakesBackAllThatItHasMadeIsNone) {
  const QORISpecObject_var feature = Create("TestUndone", "f");
  Transact([&] { feature->GetAttribute("Value")->SetInt(1); });
  // One step is walked back, forth and back again, so the empty transactions are tried both with
  // something to undo and with something to redo.
  for (const auto step : {QORUndoManager::Undo, QORUndoManager::Redo, QORUndoManager::Undo}) {
    // Created and deleted in the same transaction, which leaves nothing to take back. If it
    // counted as a step, the Redo in the second round would find nothing.
    Transact([&] { QORDeleteFeature(Create("TestUndone")); });
    QORUndoManager::Begin();
    feature->GetAttribute("Value")->SetInt(2);
    QORUndoManager::Abort();
    // Abort tells the feature as well, so told is emptied before the step that counts.
    told.clear();
    EXPECT_EQ(step(), S_OK);
    EXPECT_EQ(told, (std::vector<std::string>{"cache", "f"}));
  }
}

// Each update here runs after Commit, outside of the step that caused it. What it writes on
// Highest must still go and come back with that step.
TEST_F(UndoTest, TakesBackWhatTheUpdateAfterAStepHasFoundOut) {
  const QORISpecObject_var seen = Create("TestUndone"), highest = Create("TestHighest");
  highest->GetAttribute("Seen")->SetSpecObject(seen);
  // Updates first and then compares, so that Build has had its chance to write a wrong value.
  const auto updateTo = [&](int expected) {
    EXPECT_EQ(QORUpdateContainer(highest->GetFeatContainer()), S_OK);
    EXPECT_EQ(highest->GetAttribute("Highest")->GetInt(), expected);
  };
  updateTo(0);
  const auto change = [&](int value) { seen->GetAttribute("Value")->SetInt(value); };
  for (const int value : {5, 8}) {
    Transact([&] { change(value); });
    updateTo(value);
  }
  QORUndoManager::Undo();
  // AfterUndoRedo has left -1 in the seen feature, so Build has nothing to raise. The 5 must have
  // been restored by the undo itself, just as the 8 below must come from the redo.
  updateTo(5);
  QORUndoManager::Redo();
  updateTo(8);
  QORUndoManager::Undo();
  QORUndoManager::Undo();
  updateTo(0);
  QORUndoManager::Redo();
  updateTo(5);
  // This step doesn't touch the seen feature, and the 9 is written after it. Undoing the step must
  // therefore leave both the 9 and what the update made of it.
  Transact([&] { Create("TestUndone"); });
  change(9);
  updateTo(9);
  QORUndoManager::Undo();
  updateTo(9);  // it was changed outside of the step
}

TEST_F(UndoTest, OneThatFailsToFollowStopsNobodyElse) {
  const QORISpecObject_var failing = Create("TestUndone", "failing"), other = Create("TestUndone", "other");
  Transact([&] {
    failing->GetAttribute("Value")->SetInt(5);
    other->GetAttribute("Value")->SetInt(5);
  });
  // Empties the log, so that the one line counted below belongs to this undo.
  QORLog::Clear();
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  // Both caches are visited before the first feature is told, and the throw of the failing one
  // keeps neither the other feature from its turn nor Undo from answering S_OK.
  EXPECT_EQ(told, (std::vector<std::string>{"cache", "cache", "other"}));
  EXPECT_EQ(QORLog::Lines("error").size(), 1u);
}

TEST_F(UndoTest, APartAddedOutsideATransactionStaysWithItsOwner) {
  const QORISpecObject_var owner = Create("TestUndone"), part = Create("TestUndone"), own = Create("TestUndone");
  Transact([&] { owner->GetAttribute("Value")->SetInt(5); });
  // The step knows the owner only as it was without these parts. Restoring its lists as they were
  // then would drop both parts, though no step has added them.
  owner->GetAttribute("Parts")->SetSpecObject(part);
  owner->GetAttribute("One")->SetSpecObject(own);
  for (const auto step : {QORUndoManager::Undo, QORUndoManager::Redo, QORUndoManager::Undo}) {
    ASSERT_EQ(step(), S_OK);
    EXPECT_EQ(owner->GetAttribute("Parts")->GetListSize(), 1);
    EXPECT_EQ(owner->GetAttribute("Parts")->GetSpecObject(1), part);
    EXPECT_EQ(owner->GetAttribute("One")->GetSpecObject(), own);
    EXPECT_EQ(part->GetFather(), owner);
  }
  // The parts are still truly owned, not just listed: they go when the owner goes.
  QORDeleteFeature(owner);
  EXPECT_TRUE(part->IsNull() && own->IsNull());
}

TEST_F(UndoTest, APartAddedOutsideATransactionGoesAndComesBackWithItsOwner) {
  QORISpecObject_var owner;
  Transact([&] { owner = Create("TestUndone"); });
  const QORISpecObject_var part = Create("TestUndone"), inner = Create("TestUndone");
  owner->GetAttribute("Parts")->SetSpecObject(part);
  part->GetAttribute("Parts")->SetSpecObject(inner);
  // The second round starts from what Redo has rebuilt, not from what the test has set up, and
  // must end the same.
  for (int i = 0; i < 2; ++i) {
    QORUndoManager::Undo();
    EXPECT_TRUE(owner->IsNull() && part->IsNull() && inner->IsNull());
    QORUndoManager::Redo();
    EXPECT_EQ(owner->GetAttribute("Parts")->GetSpecObject(1), part);
    EXPECT_EQ(inner->GetFather(), part);
  }
}

TEST_F(UndoTest, APartMovedOutsideATransactionStandsInOneListOfItsOwner) {
  const QORISpecObject_var owner = Create("TestUndone"), part = Create("TestUndone");
  const QORISpecAttribute_var parts = owner->GetAttribute("Parts"), others = owner->GetAttribute("Others");
  parts->SetSpecObject(part);
  Transact([&] { owner->GetAttribute("Value")->SetInt(5); });
  // The step has changed only Value, yet the move after it is followed: undo shows the part in the
  // list where it stood during the step, redo where it was moved. It must never stand in both.
  ASSERT_EQ(QORFeature::Of(part)->MoveTo("Parts", *QORFeature::Of(owner), "Others"), S_OK);
  for (int i = 0; i < 2; ++i) {
    QORUndoManager::Undo();
    EXPECT_EQ(parts->GetSpecObject(1), part);
    EXPECT_EQ(others->GetListSize(), 0);
    QORUndoManager::Redo();
    EXPECT_EQ(parts->GetListSize(), 0);
    EXPECT_EQ(others->GetSpecObject(1), part);
  }
  QORUndoManager::Undo();
  ASSERT_EQ(QORFeature::Of(part)->MoveTo("Parts", *QORFeature::Of(owner), "Others"), S_OK) << "it is really there";
  EXPECT_EQ(parts->GetListSize(), 0);
}

// To an owner that the step knows nothing of, that it has changed, and that it has made.
TEST_F(UndoTest, APartMovedOutsideATransactionStandsWithOneOwner) {
  for (const char* other : {"untouched", "changed", "made"}) {
    const QORISpecObject_var owner = Create("TestUndone"), part = Create("TestUndone");
    // Only in the case "made" is the next owner left empty here, to be created inside the step.
    QORISpecObject_var next = *other == 'm' ? nullptr : Create("TestUndone");
    // The owner that was made in the step is gone after Undo, so a null feature counts as having
    // no parts.
    const auto count = [](const QORISpecObject_var& feature) {
      return feature->IsNull() ? 0 : feature->GetAttribute("Parts")->GetListSize();
    };
    owner->GetAttribute("Parts")->SetSpecObject(part);
    Transact([&] {
      owner->GetAttribute("Value")->SetInt(5);
      if (!next) next = Create("TestUndone");
      if (*other == 'c') next->GetAttribute("Value")->SetInt(5);
    });
    ASSERT_EQ(part->ChangeFather("Parts", next, "Parts"), S_OK);
    for (int i = 0; i < 2; ++i) {
      QORUndoManager::Undo();
      // The step has no record of an untouched owner, so the part stays there through Undo. In the
      // other two cases it goes back: owner then counts 1 and next 0, and Redo turns this round.
      const bool stays = *other == 'u';
      EXPECT_EQ(part->GetFather(), stays ? next : owner) << other;
      EXPECT_EQ(count(owner), !stays) << other;
      EXPECT_EQ(count(next), stays) << other;
      QORUndoManager::Redo();
      EXPECT_EQ(part->GetFather(), next) << other;
      EXPECT_EQ(count(owner), 0) << other;
      EXPECT_EQ(count(next), 1) << other;
    }
  }
}

TEST_F(UndoTest, EachPartStandsOnceWhateverWasRecorded) {
  constexpr const char* lists[] = {"Parts", "Others"};
  // Stops at the first seed that fails; the messages name the seed and step to look at.
  for (unsigned seed = 1; seed <= 200 && !HasFailure(); ++seed) {
    // Steps of the seed before would otherwise be undone in this run, on features that its checks
    // know nothing of.
    while (QORUndoManager::Undo() == S_OK) {
    }
    std::mt19937 random(seed);
    const auto pick = [&random](std::size_t count) { return random() % count; };
    // Created outside of a transaction, so no undo takes an owner away and the checks can ask them
    // at any time.
    const QORISpecObject_var owners[] = {Create("TestUndone"), Create("TestUndone"), Create("TestUndone")};
    std::vector<QORISpecObject_var> parts;
    const auto add = [&] {
      parts.push_back(Create("TestUndone"));
      owners[pick(3)]->GetAttribute(lists[pick(2)])->SetSpecObject(parts.back());
    };
    // Gives one entry for each place where the part stands, so a part that is twice in one list is
    // found twice. Asked for null, it finds places that hold nothing.
    const auto listsOf = [&](const QORISpecObject_var& part) {
      std::vector<std::pair<QORISpecObject_var, const char*>> found;
      for (const QORISpecObject_var& owner : owners)
        for (const char* name : lists)
          for (int i = owner->GetAttribute(name)->GetListSize(); i > 0; --i)
            if (owner->GetAttribute(name)->GetSpecObject(i) == part) found.emplace_back(owner, name);
      return found;
    };
    const auto change = [&] {
      // May pick a part that is gone. Those stay in the vector, because an undo or redo can bring
      // them back.
      const QORISpecObject_var part = parts[pick(parts.size())];
      const std::size_t kind = pick(5);
      if (kind == 0)
        add();
      else if (kind == 1)
        owners[pick(3)]->GetAttribute("Value")->SetInt(static_cast<int>(pick(1000)));
      else if (part->IsNull())
        return;
      else if (kind == 2)
        QORDeleteFeature(part);
      else
        part->ChangeFather(listsOf(part).at(0).second, owners[pick(3)], lists[pick(2)]);
    };
    for (int i = 0; i < 4; ++i) add();
    for (int step = 0; step < 25 && !HasFailure(); ++step) {
      // Out of six, one is an undo, one a redo, two are transactions of two changes each, and two
      // are changes outside of any step.
      switch (pick(6)) {
        case 0:
          QORUndoManager::Undo();
          break;
        case 1:
          QORUndoManager::Redo();
          break;
        case 2:
        case 3:
          Transact([&] {
            change();
            change();
          });
          break;
        default:
          change();
      }
      ASSERT_TRUE(listsOf(nullptr).empty()) << "an empty place, seed " << seed << ", step " << step;
      for (const QORISpecObject_var& part : parts) {
        const auto found = listsOf(part);
        // A dead part must be in no list and a living one in exactly one, whose owner it also
        // names as its father.
        ASSERT_EQ(found.size(), part->IsNull() ? 0u : 1u) << "seed " << seed << ", step " << step;
        for (const auto& [owner, name] : found) ASSERT_EQ(part->GetFather(), owner) << "seed " << seed;
      }
    }
  }
}

TEST_F(UndoTest, OfTwoPartsForOnePlaceOneGoes) {
  const QORISpecObject_var owner = Create("TestUndone"), first = Create("TestUndone"), later = Create("TestUndone");
  const QORISpecAttribute_var place = owner->GetAttribute("One");
  place->SetSpecObject(first);
  // The place is emptied inside the step and filled again outside. Undo has to bring the first
  // part back into a place that can hold only one.
  Transact([&] { QORDeleteFeature(first); });
  place->SetSpecObject(later);
  QORUndoManager::Undo();
  EXPECT_EQ(place->GetSpecObject(), first);
  EXPECT_TRUE(later->IsNull()) << "nobody holds it";
  QORUndoManager::Redo();
  EXPECT_EQ(place->GetSpecObject(), later);
  EXPECT_TRUE(first->IsNull());
}

// A part that was changed in a step, and replaced outside one.
TEST_F(UndoTest, BringsNoPartBackThatItsOwnerHasGivenUp) {
  const QORISpecObject_var owner = Create("TestUndone"), first = Create("TestUndone"), later = Create("TestUndone");
  owner->GetAttribute("One")->SetSpecObject(first);
  Transact([&] { first->GetAttribute("Value")->SetInt(5); });
  // Deleted outside of the step that has changed its value. Undo has a record of this part, but
  // must not revive it from that.
  QORDeleteFeature(first);
  owner->GetAttribute("One")->SetSpecObject(later);
  QORUndoManager::Undo();
  EXPECT_TRUE(first->IsNull());
  QORUndoManager::Redo();
  EXPECT_TRUE(first->IsNull());
  EXPECT_EQ(owner->GetAttribute("One")->GetSpecObject(), later);
}

TEST_F(UndoTest, KeepsALargeValueOnceWhateverElseChanges) {
  // Reads the resident pages, the second number in statm, and turns them into MiB: 2560 pages of
  // 4096 bytes give 10. The product is formed before the shift.
  const auto megabytes = [] {
    long size = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> size >> resident;
    return resident * sysconf(_SC_PAGESIZE) >> 20;
  };
  const QORISpecObject_var feature = Create("TestUndone");
  const QORIProperty_var properties = feature;
  CORBAAny picture, crop;
  _SEQUENCE_octet bytes;
  // 4 MiB. A copy kept for each of the 100 steps would add 400 MiB, well over the limit of 100
  // below.
  bytes.length(4 << 20);
  picture.Set(bytes);
  properties->SetProperty("Picture", picture);
  const long before = megabytes();
  for (int i = 0; i < 100; ++i)
    Transact([&] {
      crop.Set(i);
      properties->SetProperty("Crop", crop);
    });
  EXPECT_LT(megabytes() - before, 100);
}

// What a change puts out of date, and in which order an update builds.
#include <random>
#include <stdexcept>

#include "host/features/undo.h"
#include "host/features/unmarked.h"
#include "host/runtime/error.h"
#include "scene.h"

namespace {

// Build adds the name before it can fail or throw, so tries that fail are listed too.
std::vector<std::string> built;
std::string failing;   // Build of the feature of this name answers 1
std::string throwing;  // and of this one throws
bool throwsForeign;    // an error of another library
bool comparesSums;     // whether a step tells that its sum is as it was
int asked;             // how often whether one is up to date
int outside;           // what nobody marks

}  // namespace

// A feature that notes when it is built, and then writes the sum of its inputs and its own value.
class TestStep : public QORSpecObjectExt {
  QOR_CLASS(TestStep, QORSpecObjectExt, QORDataExtension, "TestStep")
 public:
  int Build() override {
    const std::string name = GetName().ConvertToChar();
    built.push_back(name);
    // Leaves Build with an exception that isn't a QORError, to see that the update handles this
    // kind too.
    if (name == throwing && throwsForeign) throw std::runtime_error("no room");
    if (name == throwing) QORError::Throw(new QORError("no way"), __FILE__, __LINE__);
    if (name == failing) return 1;
    const QORISpecAttribute_var inputs = GetAttribute("Inputs");
    // Its own Value plus the Sum of each input that still leads to a feature. With a at 1 and b =
    // 1 + 1, a step that takes both gives 1 + 2 + 1 = 4. Sum is written last, so a build that
    // fails leaves the old one standing.
    int sum = GetAttribute("Value")->GetInt();
    for (int i = 1; i <= inputs->GetListSize(); ++i)
      if (const QORISpecObject_var input = inputs->GetSpecObject(i)) sum += input->GetAttribute("Sum")->GetInt();
    GetAttribute("Sum")->SetInt(sum);
    return 0;
  }
  bool HasChanged() override {
    const int sum = GetAttribute("Sum")->GetInt();
    // The exchange stands first, so the sum is remembered even while comparesSums is off; then the
    // answer is true in any case. The sums in these tests are not negative, so the initial -1
    // makes the first answer true.
    return std::exchange(told_, sum) != sum || !comparesSums;
  }
  unsigned char IsUpToDate(QORBaseUnknown_var domain) override {
    ++asked;
    return QORSpecObjectExt::IsUpToDate(domain);
  }

 private:
  int told_ = -1;
};
QOR_TIE(TestStep, QORISpecObject, LifeCycleObject)

// One that follows something that is no feature.
class TestOnlooker : public QORSpecObjectExt, public QORImplements<QORIUnmarked> {
  QOR_CLASS(TestOnlooker, QORSpecObjectExt, QORDataExtension, "TestOnlooker")
 public:
  int Build() override {
    GetAttribute("Sum")->SetInt(outside);
    return 0;
  }
  unsigned char IsUpToDate(QORBaseUnknown_var domain) override {
    // No mark tells that the outside number has moved, so the stored Sum is compared with it as
    // well.
    return QORSpecObjectExt::IsUpToDate(domain) && GetAttribute("Sum")->GetInt() == outside;
  }
  bool IsAskedAtEachUpdate() override { return true; }
};
QOR_TIE(TestOnlooker, QORISpecObject, LifeCycleObject, QORIUnmarked)

// One that writes its value on another feature, which doesn't know of it.
class TestTeller : public QORSpecObjectExt {
  QOR_CLASS(TestTeller, QORSpecObjectExt, QORDataExtension, "TestTeller")
 public:
  int Build() override {
    const int value = GetAttribute("Value")->GetInt() + GetAttribute("Growth")->GetInt();
    // Makes another feature out of date during an update, perhaps one that was already built. The
    // answer is 1 if the write fails, else 0.
    return FAILED(GetAttribute("Told")->GetSpecObject()->GetAttribute("Value")->SetInt(value));
  }
};
QOR_TIE(TestTeller, QORISpecObject, LifeCycleObject)

class UpdateTest : public FeatureTest {
 protected:
  UpdateTest() {
    QORFeatureCatalog::AddType("TestStep", "Feature",
                               "Inputs:r[], Value:i=1, Sum:i, Note:i*, Parts:c[]^, Own:c, Uses:r");
    QORFeatureCatalog::AddType("TestOnlooker", "Feature", "Sum:i");
    QORFeatureCatalog::AddType("TestTeller", "Feature", "Told:r*, Value:i=1, Growth:i=0");
    // The variables above outlive a test, so what the last one has left is reset here.
    built.clear();
    failing = throwing = "";
    comparesSums = false;
  }

  QORISpecObject_var Step(const char* name, std::initializer_list<QORISpecObject_var> inputs = {}) {
    const QORISpecObject_var step = Create("TestStep", name);
    // Each call adds one more entry to the list, so the inputs keep the order given.
    for (const QORISpecObject_var& input : inputs) step->GetAttribute("Inputs")->SetSpecObject(input);
    return step;
  }
  // Answers what this one update has built, in order, since the list is emptied first.
  static std::vector<std::string> Update(const QORISpecObject_var& step) {
    built.clear();
    step->Update(nullptr);
    return built;
  }
  static int Sum(const QORISpecObject_var& step) { return step->GetAttribute("Sum")->GetInt(); }
  using Names = std::vector<std::string>;
};

TEST_F(UpdateTest, BuildsInputsFirstAndEachOnce) {
  // d names a as its last input and also reaches it through b and c, yet a has to come first and
  // only once. The sums are a = 1, b = c = 2 and d = 1 + 2 + 2 + 1 = 6.
  const QORISpecObject_var a = Step("a"), b = Step("b", {a}), c = Step("c", {a}), d = Step("d", {b, c, a});
  EXPECT_EQ(Update(d), (Names{"a", "b", "c", "d"}));
  EXPECT_EQ(Sum(d), 6);
  EXPECT_TRUE(UpToDate(d)) << "what Build writes does not put the feature out of date";
  EXPECT_EQ(Update(d), Names{});

  c->GetAttribute("Note")->SetInt(1);
  EXPECT_TRUE(UpToDate(d)) << "a neutral attribute";
  // Reaches d, which takes c as input, but not b, which stands beside it.
  c->GetAttribute("Value")->SetInt(5);
  EXPECT_FALSE(UpToDate(d));
  EXPECT_TRUE(UpToDate(b));
  const int stamp = d->GetUpdateStamp();
  EXPECT_EQ(Update(d), (Names{"c", "d"}));
  // c is now 5 + 1 = 6, so d is 1 + 2 + 6 + 1 = 10, with the sums of a and b kept from before.
  EXPECT_EQ(Sum(d), 10);
  EXPECT_NE(d->GetUpdateStamp(), stamp);
}

TEST_F(UpdateTest, MarksAgainWhatWasBuiltMeanwhile) {
  const QORISpecObject_var a = Step("a"), b = Step("b", {a}), c = Step("c", {b}), d = Step("d", {c});
  Update(d);
  a->GetAttribute("Value")->SetInt(2);
  // Updates only a and b. The marks further down, on c and d, have to survive this.
  Update(b);
  EXPECT_FALSE(UpToDate(d));
  Update(d);
  a->GetAttribute("Value")->SetInt(3);
  EXPECT_FALSE(UpToDate(d));
  c->SetUpToDate(1);  // declared good although b is not
  d->SetUpToDate(1);
  // b is still out of date from the change before. Marking that stopped at a feature already
  // marked would end there and never reach c and d, which claim to be good.
  a->GetAttribute("Value")->SetInt(4);
  EXPECT_FALSE(UpToDate(c));
  EXPECT_FALSE(UpToDate(d));
}

TEST_F(UpdateTest, AFailureStaysOutOfDateAndStopsNobodyElse) {
  const QORISpecObject_var a = Step("a"), b = Step("b", {a}), c = Step("c", {b});
  failing = "b";
  // c is built all the same, after the input that failed, and counts as up to date.
  EXPECT_EQ(Update(c), (Names{"a", "b", "c"})) << "b is tried once";
  EXPECT_FALSE(UpToDate(b));
  EXPECT_TRUE(UpToDate(c));
  a->GetAttribute("Value")->SetInt(7);
  EXPECT_FALSE(UpToDate(c)) << "changes come through a feature that failed";

  failing = "";
  throwing = "c";
  // Asked for directly, the exception of Build comes through to the caller. The update of the
  // container below turns it into E_FAIL instead.
  EXPECT_THROW(c->Update(nullptr), QORError::ThrowSmartPtr);
  EXPECT_TRUE(UpToDate(b));
  EXPECT_FALSE(UpToDate(c));
  EXPECT_EQ(QORUpdateContainer(container), E_FAIL);
  throwing = "";
  EXPECT_EQ(QORUpdateContainer(container), S_OK);
  EXPECT_TRUE(UpToDate(c));
}

TEST_F(UpdateTest, RestsWhenItsInputsAreAsTheyWere) {
  comparesSums = true;
  const QORISpecObject_var a = Step("a"), b = Step("b", {a}), c = Step("c", {b}), d = Step("d", {c, a});
  Update(d);
  a->GetAttribute("Value")->SetInt(2);
  // b was 1 + 1 and is now 0 + 2, so its sum stays 2. It must be built to find this out, but c
  // then has no reason to be.
  b->GetAttribute("Value")->SetInt(0);  // together they come to the same
  EXPECT_FALSE(UpToDate(c));
  EXPECT_EQ(Update(c), (Names{"a", "b"}));
  EXPECT_TRUE(UpToDate(c));
  EXPECT_FALSE(UpToDate(d));
  // The sum of a has gone from 1 to 2, and d takes a directly, so d is built although c rests.
  EXPECT_EQ(Update(d), Names{"d"});

  // Writes the value that is already there, which doesn't make b build again, as the list below
  // shows.
  b->GetAttribute("Value")->SetInt(0);
  // c itself was changed here, so it can't rest on its inputs being unchanged. Building gives 1 +
  // 2 = 3 again in place of the 100.
  c->GetAttribute("Sum")->SetInt(100);  // written by somebody else
  a->SetUpToDate(0);
  EXPECT_EQ(Update(c), (Names{"a", "c"}));
  EXPECT_EQ(Sum(c), 3);
}

TEST_F(UpdateTest, AnUpdateTellsWhatFailedHoweverDeep) {
  // The failing step lies two levels down, in view in sheet. It is also an input of user beside
  // it, and other depends on the view around it, so a failure could spread both ways.
  const QORISpecObject_var sheet = Step("sheet"), view = Step("view"), before = Step("before"), bad = Step("bad"),
                           user = Step("user", {bad}), other = Step("other", {view});
  sheet->GetAttribute("Parts")->SetSpecObject(view);
  for (const QORISpecObject_var& part : {before, bad, user}) view->GetAttribute("Parts")->SetSpecObject(part);
  // The three ways to fail: Build answers 1, throws a QORError, or throws a standard exception.
  // The text is what the last error must say in each case.
  const struct {
    bool throws, isForeign;
    const char* told;
  } ways[] = {{false, false, "bad can't be updated"}, {true, false, "no way"}, {true, true, "no room"}};
  int value = 3;
  for (const auto& [throws, isForeign, told] : ways) {
    (throws ? throwing : failing) = "bad";
    throwsForeign = isForeign;
    sheet->SetUpToDate(0);
    // Counts up, so that this is a real change in each round and there is work beside the failing
    // step.
    before->GetAttribute("Value")->SetInt(++value);
    // Without this the text checked below could come from the round before.
    QORError::QORClearLastError();
    EXPECT_EQ(QORUpdateContainer(container), E_FAIL);
    ASSERT_TRUE(QORError::QORGetLastError());
    EXPECT_EQ(QORError::QORGetLastError()->GetText(), told);
    EXPECT_FALSE(UpToDate(bad));
    for (const QORISpecObject_var& step : {sheet, view, before, user, other})
      EXPECT_TRUE(UpToDate(step)) << step->GetName().ConvertToChar();
    failing = throwing = "";
    EXPECT_EQ(QORUpdateContainer(container), S_OK);
    EXPECT_TRUE(UpToDate(bad));
    // The update above has just made it good again; the next round needs it built anew.
    bad->SetUpToDate(0);
  }
}

TEST_F(UpdateTest, GoesOnUntilNothingIsOutOfDate) {
  const QORISpecObject_var first = Step("first"), second = Create("TestTeller"), third = Create("TestTeller");
  // Told is the only link, and it runs against the order needed: third writes on second, and
  // second on first. The first can be built before its value arrives, so one pass over the
  // features may not be enough.
  second->GetAttribute("Told")->SetSpecObject(first);
  third->GetAttribute("Told")->SetSpecObject(second);
  ASSERT_EQ(QORUpdateContainer(container), S_OK);
  third->GetAttribute("Value")->SetInt(7);
  ASSERT_EQ(QORUpdateContainer(container), S_OK);
  // The 7 has gone from third over second to first within one update.
  EXPECT_EQ(Sum(first), 7);

  // Two that never agree end it all the same.
  second->GetAttribute("Told")->SetSpecObject(third);
  // Now each writes on the other, and one of them adds 1 on the way, so the values rise with each
  // round. The update must give up at some point and still answer S_OK.
  second->GetAttribute("Growth")->SetInt(1);
  EXPECT_EQ(QORUpdateContainer(container), S_OK);
}

TEST_F(UpdateTest, UpdatesPartsAfterTheirOwner) {
  // The part takes its own owner as input, so it can only be built once the owner is.
  const QORISpecObject_var owner = Step("owner"), part = Step("part", {owner}), other = Step("other");
  owner->GetAttribute("Parts")->SetSpecObject(part);
  owner->GetAttribute("Parts")->SetSpecObject(other);
  EXPECT_EQ(Update(owner), (Names{"owner", "part", "other"}));
  other->GetAttribute("Value")->SetInt(9);
  EXPECT_TRUE(UpToDate(owner));
  // The owner stays up to date when a part changes, but an update that starts at the owner still
  // has to find the part below it.
  EXPECT_EQ(Update(owner), Names{"other"});
}

TEST_F(UpdateTest, UpdatesThePartsOfACopy) {
  const QORISpecObject_var owner = Step("owner"), part = Step("part");
  owner->GetAttribute("Parts")->SetSpecObject(part);
  part->GetAttribute("Value")->SetInt(9);
  // The copy brings its own part, which the update of the container must reach as well. Its Sum is
  // then 9, the copied Value without inputs.
  const QORISpecObject_var copy = owner->InstanciateForCopy("copy", container, nullptr);
  QORUpdateContainer(container);
  EXPECT_TRUE(UpToDate(copy->GetAttribute("Parts")->GetSpecObject(1)));
  EXPECT_EQ(Sum(copy->GetAttribute("Parts")->GetSpecObject(1)), 9);
}

TEST_F(UpdateTest, AParameterMarksItsOwnerAndItsUsers) {
  const QORISpecObject_var owner = Step("owner"), user = Step("user"), next = Step("next", {user});
  const QORISpecObject_var parameter = QORFeatureCatalog::Create("Length", container, "p");
  owner->GetAttribute("Own")->SetSpecObject(parameter);
  user->GetAttribute("Uses")->SetSpecObject(parameter);
  Update(owner);
  Update(next);
  EXPECT_TRUE(UpToDate(owner) && UpToDate(next));
  // The attribute is asked for as neutral, and still a change of the parameter marks the owner
  // that holds it, the step that uses it and, through that one, the next.
  parameter->AddAttribute("Value", tk_double, sp_NEUTRAL)->SetDouble(3);
  EXPECT_FALSE(UpToDate(owner));
  EXPECT_FALSE(UpToDate(next));
}

// Each is built once, the one that the update came to first as the last.
TEST_F(UpdateTest, BringsARingUpToDate) {
  const QORISpecObject_var source = Step("source"), a = Step("a", {source}), b = Step("b", {a}), c = Step("c", {b}),
                           user = Step("user", {b});
  // Closes the ring: a takes c, c takes b and b takes a. The source feeds it from outside, and
  // user only reads from it.
  a->GetAttribute("Inputs")->SetSpecObject(c);
  EXPECT_EQ(Update(c), (Names{"source", "a", "b", "c"}));
  for (const QORISpecObject_var& step : {a, b, c}) EXPECT_TRUE(UpToDate(step)) << step->GetName().ConvertToChar();
  // The update of c has built b, which user takes, but user itself was not asked for.
  EXPECT_FALSE(UpToDate(user));
  EXPECT_EQ(Update(user), Names{"user"});
  EXPECT_EQ(QORUpdateContainer(container), S_OK);
  // Entered at another feature, the ring is found settled; otherwise it would keep rebuilding
  // itself.
  EXPECT_EQ(Update(a), Names{});

  source->GetAttribute("Value")->SetInt(2);
  for (const QORISpecObject_var& step : {a, b, c, user}) EXPECT_FALSE(UpToDate(step));
  // The source, the three of the ring and user make five, so none is built twice.
  EXPECT_EQ(Update(user).size(), 5u);
  for (const QORISpecObject_var& step : {a, b, c, user}) EXPECT_TRUE(UpToDate(step));
}

// Two rings that share a feature, entered from each side.
TEST_F(UpdateTest, BringsRingsThatMeetUpToDate) {
  for (const int first : {0, 1, 2, 3}) {
    // Together with the two inputs added below, a and b form one ring, and a, c and d another. As
    // d takes b too, a third path runs through a, b and d.
    const QORISpecObject_var a = Step("a"), b = Step("b", {a}), c = Step("c", {a}), d = Step("d", {c, b});
    a->GetAttribute("Inputs")->SetSpecObject(b);
    a->GetAttribute("Inputs")->SetSpecObject(d);
    const std::vector<QORISpecObject_var> all = {a, b, c, d};
    // Whichever is asked for first, all four are built, each once: a second build would make the
    // list longer.
    EXPECT_EQ(Update(all[first]).size(), all.size());
    for (const QORISpecObject_var& step : all) EXPECT_TRUE(UpToDate(step)) << first << step->GetName().ConvertToChar();
  }
}

TEST_F(UpdateTest, UpdatesALongChainWithoutRecursion) {
  std::vector<QORISpecObject_var> chain = {Step("")};
  // Each step takes the one before, so the last lies 19999 links from the first. A call for each
  // link could run out of stack.
  for (int i = 1; i < 20000; ++i) chain.push_back(Step("", {chain.back()}));
  EXPECT_EQ(Update(chain.back()).size(), chain.size());
  EXPECT_EQ(Sum(chain.back()), 20000);
  // The mark has to travel the whole chain too, not only the update.
  chain.front()->GetAttribute("Value")->SetInt(2);
  EXPECT_FALSE(UpToDate(chain.back()));
  EXPECT_EQ(Update(chain.back()).size(), chain.size());
}

TEST_F(UpdateTest, GoesOnlyWhereSomethingIsOutOfDate) {
  const QORISpecObject_var sheet = Step("sheet"), source = Step("source");
  std::vector<QORISpecObject_var> views, steps;
  for (int i = 0; i < 10; ++i) {
    views.push_back(Step("view"));
    sheet->GetAttribute("Parts")->SetSpecObject(views.back());
  }
  // Spreads the steps over the ten views, a hundred in each; with the sheet and the source that
  // makes 1012 features.
  for (int i = 0; i < 1000; ++i) {
    steps.push_back(Step("step", {source}));
    views[i % 10]->GetAttribute("Parts")->SetSpecObject(steps.back());
  }
  QORUpdateContainer(container);
  // First with no change, where nobody may be asked at all, then with one changed step, where up
  // to ten questions are allowed for the way down to it.
  for (const auto& [changed, most] : std::vector<std::pair<QORISpecObject_var, int>>{{nullptr, 0}, {steps[5], 10}}) {
    if (changed) changed->GetAttribute("Value")->SetInt(7);
    // Set to 0 only after the change, so that just the questions of the update are counted.
    asked = 0;
    QORUpdateContainer(container);
    EXPECT_LE(asked, most);
  }
  EXPECT_EQ(Sum(steps[5]), 8);
}

TEST_F(UpdateTest, AsksWhoeverNobodyMarks) {
  // One onlooker is an input of a step, the other a part of an owner that stays up to date. The
  // update has to ask both, wherever they stand.
  const QORISpecObject_var owner = Step("owner"), follower = Create("TestOnlooker"), user = Step("user", {follower}),
                           part = Create("TestOnlooker");
  owner->GetAttribute("Parts")->SetSpecObject(part);
  // Nothing but this counter changes between the rounds, so no feature is marked. The user adds
  // its own 1 to the number.
  for (outside = 1; outside < 4; ++outside) {
    QORUpdateContainer(container);
    EXPECT_EQ(Sum(part), outside);
    EXPECT_EQ(Sum(user), outside + 1);
  }
}

// Features of two documents that depend on each other and own each other in ever new ways: an update of the one
// document misses nothing there, and leaves nothing for a second one.
class RandomUpdate : public UpdateTest, public testing::WithParamInterface<int> {
 protected:
  RandomUpdate() {
    const QORIContainer_var other = AddDocument("QORPart", "part");
    for (int i = 0; i < 25; ++i)
      steps_.push_back(QORFeatureCatalog::Create("TestStep", i % 5 ? container : other, std::to_string(i).c_str()));
    // Has to come after the base class has set it to false. Odd parameters let steps rest on equal
    // sums, even ones build all that is marked.
    comparesSums = GetParam() % 2;
  }
  // Gives 0 to count - 1, so count must be at least 1.
  int Choose(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
  bool IsHere(const QORISpecObject_var& step) const { return step->GetFeatContainer() == container; }
  void Change() {
    const int index = Choose(static_cast<int>(steps_.size()));
    // Taken from the same index or below, so inputs and parts only point to lower numbers and the
    // inputs can't form a ring.
    const QORISpecObject_var step = steps_[index], earlier = steps_[Choose(index + 1)];
    // An undo or a closed document can leave the chosen step without a feature behind it; the
    // round then just goes without this change.
    if (QORFeature::Of(step)->IsNull()) return;
    const QORISpecAttribute_var inputs = step->GetAttribute("Inputs"), parts = step->GetAttribute("Parts");
    switch (Choose(6)) {
      case 0:
      case 1:
        step->GetAttribute("Value")->SetInt(Choose(4));
        return;
      case 2:
        if (earlier != step) inputs->SetSpecObject(earlier);
        return;
      case 3:
        if (inputs->GetListSize()) inputs->RemoveAt(1);
        return;
      case 4:
        // Ownership stays within the updated container, and a step that already has a father is
        // left alone, since it can have only one.
        if (earlier != step && IsHere(step) && IsHere(earlier) && !earlier->GetFather()) parts->SetSpecObject(earlier);
        return;
      case 5:
        if (parts->GetListSize()) parts->RemoveAt(1);
        return;
    }
  }

  std::vector<QORISpecObject_var> steps_;
  std::mt19937 random_{static_cast<unsigned>(GetParam())};
};

TEST_P(RandomUpdate, MissesNothing) {
  QORDocument* const document = QORILinkableObject_var(steps_[1])->GetDocument();
  for (int round = 0; round < 300 && !HasFailure(); ++round) {
    SCOPED_TRACE(testing::Message() << "round " << round);
    // One round in ten each undoes, redoes, or changes something while the document is closed; the
    // other seven commit a transaction.
    const int action = Choose(10);
    if (action == 0) {
      QORUndoManager::Undo();
    } else if (action == 1) {
      QORUndoManager::Redo();
    } else if (action == 2) {
      document->Close();
      // Made between Close and Load, so the update below has to take this change into account once
      // the document is back.
      Change();
      document->Load();
    } else {
      QORUndoManager::Begin();
      // Choose gives 0 to 3 and the loop runs down to 0, so there are one to four changes in a
      // step.
      for (int i = Choose(4); i >= 0; --i) Change();
      QORUndoManager::Commit();
    }
    QORUpdateContainer(container);
    for (const QORISpecObject_var& step : steps_) {
      if (!IsHere(step)) continue;
      const QORISpecAttribute_var inputs = step->GetAttribute("Inputs");
      // Works out the sum again from the value and the stored sums of the inputs. A step that the
      // update has missed after a change would still hold the old one.
      int sum = step->GetAttribute("Value")->GetInt();
      for (int i = 1; i <= inputs->GetListSize(); ++i) sum += Sum(inputs->GetSpecObject(i));
      EXPECT_EQ(Sum(step), sum) << step->GetName().ConvertToChar();
      EXPECT_TRUE(UpToDate(step)) << step->GetName().ConvertToChar();
    }
    // A second update right after the first must find nothing to build, or the first has left work
    // behind.
    built.clear();
    QORUpdateContainer(container);
    EXPECT_EQ(built, Names{});
  }
}

// Range leaves out its end, so the parameters are 1 to 10. Each is the seed of its run, and
// whether it is odd decides if sums are compared.
INSTANTIATE_TEST_SUITE_P(, RandomUpdate, testing::Range(1, 11));

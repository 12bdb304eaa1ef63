/*
 * Checks services that belong to the whole process: deferred calls, settings, reading lines,
 * traces, timers and functions run at exit. Subscriptions, settings, the log and the environment
 * outlive a single call, so the tests use names of their own, clear the log or undo what they set.
 * Deferred calls are watched through Subscriber, which registers itself and counts its calls,
 * while QORApplication::RunPending makes them. The test of exit functions ends its process and
 * therefore runs as a death test in a child.
 */
#include "host/runtime/system.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <memory>

#include "host/runtime/error.h"

namespace {

// ------------------------------------------------------------------------------------------------------ Deferred calls

class Subscriber : public QORImplements<> {
  QOR_CLASS(Subscriber, QORBaseUnknown, QORImplementation)
 public:
  explicit Subscriber(std::function<void()> work = nullptr) : work(std::move(work)) {}
  // A subscription doesn't keep its subscriber alive, so it has to be withdrawn here, with the
  // same number and pointer as in Subscribe.
  ~Subscriber() override { QORApplication::RemoveSubscribe(2, this); }
  void Subscribe() {
    QORApplication::Subscribe(2, this, nullptr, [](QORBaseUnknown* subscriber) {
      auto* self = QORCast<Subscriber>(subscriber);
      // Counted before the work, so a call whose work throws is counted too.
      ++self->calls;
      if (self->work) self->work();
    });
  }

  std::function<void()> work;
  int calls = 0;
};
using Subscriber_var = QORVar<Subscriber>;
Subscriber_var Make(std::function<void()> work = nullptr) {
  auto made = Subscriber_var::Adopt(new Subscriber(std::move(work)));
  made->Subscribe();
  return made;
}

TEST(DeferredCalls, RunOnceEachUntilRemoved) {
  const Subscriber_var steady = Make();
  const Subscriber_var once = Make();
  // Holds a plain pointer. A Subscriber_var in the object's own work would be a reference to
  // itself, and the object would never die.
  once->work = [subscriber = static_cast<Subscriber*>(once)] {
    subscriber->Subscribe();  // again, as a reconnection does
    QORApplication::RemoveSubscribe(2, subscriber);
  };
  steady->Subscribe();  // twice is once
  QORApplication::RunPending();
  QORApplication::RunPending();
  // Two subscriptions and two runs make 2 calls, not 4. The other one renews its subscription and
  // then removes it, which must cancel the renewal too.
  EXPECT_EQ(steady->calls, 2);
  EXPECT_EQ(once->calls, 1);
}

TEST(DeferredCalls, SurviveSubscribersThatDieOrFail) {
  // Declared before killer, whose work refers to both. In the run, killer comes first and frees
  // dying before its turn.
  Subscriber_var dying, late;
  const Subscriber_var killer = Make([&] {
    dying = nullptr;
    late = Make();
  });
  bool reached = false;
  dying = Make([&] { reached = true; });
  const Subscriber_var failing =
      Make([] { QORError::Throw(new QORErrorGeometry("no such line"), __FILE__, __LINE__); });
  const Subscriber_var last = Make();
  QORLog::Clear();
  QORApplication::RunPending();
  EXPECT_FALSE(reached);
  EXPECT_EQ(last->calls, 1);
  EXPECT_EQ(QORLog::Lines("error"), std::vector<std::string>{"deferred call: no such line"});
  EXPECT_EQ(late->calls, 0) << "what is subscribed meanwhile waits for the next run";
}

// ------------------------------------------------------------------------------------------------- Settings and files

TEST(Settings, LeaveTheDefaultWhereNothingIsSet) {
  // Asking for a repository doesn't create it; the first Write does.
  EXPECT_EQ(QORSettingRepository::GetRepository("TestOptions"), nullptr);
  QORSettingRepository::Write("TestOptions", "Approximate", 1);
  QORSettingRepository::Write("TestOptions", "Huge", 1e300);
  const QORSettingRepository* options = QORSettingRepository::GetRepository("TestOptions");
  ASSERT_TRUE(options);
  int number = 7;
  double real = 7;
  EXPECT_EQ(options->ReadSetting("Other", &number), 0);
  // 1e300 doesn't fit an int, so number keeps its 7, while the same setting can be read as a
  // double below.
  EXPECT_EQ(options->ReadSetting("Huge", &number), 0) << "no whole number";
  EXPECT_EQ(number, 7);
  EXPECT_EQ(options->ReadSetting("Approximate", &number), 1);
  EXPECT_EQ(number, 1);
  EXPECT_EQ(options->ReadSetting("Huge", &real), 1);
}

TEST(TextLines, AreReadWhateverEndsThem) {
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::tmpfile(), std::fclose);
  ASSERT_TRUE(file);
  std::fputs("dos\r\na\rb\n\nlonger\r\nlast\r", file.get());
  std::rewind(file.get());
  std::vector<std::string> lines;
  // Six bytes hold five characters and the terminating zero, so "longer" is split after "longe". A
  // \r goes only where \n follows it: the one inside "a\rb" and the one at the end of the file
  // stay.
  for (char buffer[6]; QORReadTextLine(file.get(), buffer, sizeof buffer);) lines.push_back(buffer);
  EXPECT_EQ(lines, (std::vector<std::string>{"dos\n", "a\rb\n", "\n", "longe", "r\n", "last\r"}));
}

// ----------------------------------------------------------------------------------------------- Traces, timers, exit

TEST(Traces, WriteLinesWhenTheyAreOn) {
  ::setenv("QOR_TRACE", "Other,TestNamed", 1);
  // A name must match a whole item of the list: "Test" is merely a part of "TestNamed" and stays
  // off. "TestOn" isn't listed and is on by its mode.
  const struct {
    const char* name;
    QORTraMode mode;
    int active;
  } cases[] = {{"TestNamed", QORTraceNamed, 1}, {"Test", QORTraceNamed, 0}, {"TestOn", QORTraceOn, 1}};
  for (const auto& each : cases) {
    QORTrace trace(each.name, "", each.mode, "LOG", 8);
    EXPECT_EQ(trace.IsActive(), each.active) << each.name;
    trace.TraPut("x", 3);
    trace.TraPutFLN("=", 0.5F);
    // Nine characters are one more than the width of 8 given above, so they make two lines.
    trace.TraPutLN("123456789");
    trace.SetActive(0);
    trace.TraPut("never");
    trace.SetActive(1);
    // No line end follows, yet the text must be in the log once the trace is gone.
    trace.TraPut("open");
  }
  ::unsetenv("QOR_TRACE");
  const std::vector<std::string> lines{"x3=0.5", "12345678", "9", "open"};
  EXPECT_EQ(QORLog::Lines("TestNamed"), lines);
  EXPECT_EQ(QORLog::Lines("TestOn"), lines);
  EXPECT_EQ(QORLog::Lines("Test"), std::vector<std::string>{"open"});
}

TEST(Timers, MeasureSinceTheirRestart) {
  const int timer = QORResetTimes(-1);
  EXPECT_NE(QORResetTimes(-1), timer);
  // The loop below is busy instead of sleeping, so that processor time passes as well.
  int cpu = 0, elapsed = 0;
  while (elapsed < 100) QORGetTimes(timer, cpu, elapsed);
  EXPECT_GT(cpu, 0);
  EXPECT_EQ(QORResetTimes(timer), timer);
  QORGetTimes(timer, cpu, elapsed);
  EXPECT_LT(elapsed, 100);
  // Only QORResetTimes takes -1, as a request for a new timer.
  EXPECT_THROW(QORGetTimes(-1, cpu, elapsed), QORErrorRange::ThrowSmartPtr);
}

TEST(ExitFunctions, RunBeforeStaticObjectsDie) {
  const auto leave = [] {
    static const struct Object {
      ~Object() { std::fputs("object", stderr); }
    } object;
    // Functions run in the reverse order of their registration, and both before the destructor of
    // the object. They write to stderr because that is where EXPECT_EXIT looks.
    QORCGAMEM_BeforeExit([] { return std::fputs("first,", stderr); });
    QORCGAMEM_BeforeExit([] { return std::fputs("second,", stderr); });
    std::exit(0);
  };
  EXPECT_EXIT(leave(), testing::ExitedWithCode(0), "second,first,object");
}

}  // namespace

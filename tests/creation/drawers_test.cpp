// A tool cabinet is built from the floor. When it gets another drawer at the bottom, or loses that one, all above it
// stand elsewhere, and some runners and handles where others of them stood.
#include <string>
#include <vector>

#include "tests/creation/unnamed.h"

namespace {

class Drawers : public testing::Test {
 protected:
  // Heights from above, and where hooks are on its side. Answers the front, the handle and both runners of each drawer,
  // then the lock and the hooks.
  Made Build(const std::vector<double>& heights, const std::vector<double>& hooks = {}) const {
    constexpr double width = 600, gap = 4;
    const QORIProduct_var cabinet = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Cabinet"));
    Made made;
    const auto put = [&](QORDocument* part, double x, double z) {
      made.push_back(QORProductBuilder::AddInstance(cabinet, part, {{}, {x, 0, z}}));
    };
    double top = 60;
    for (const double height : heights) top += height + gap;
    double z = top;
    for (const double height : heights) {
      z -= height + gap;
      put(fronts_[static_cast<std::size_t>(height) / 25], 0, z);
      put(handle_, width / 2, z + height - 30);
      for (const double x : {0.0, width}) put(runner_, x, z + 8);
    }
    put(lock_, 30, top);
    for (const double each : hooks) put(hook_, width + 20, each);
    return made;
  }

 private:
  static QORDocument* Make(const std::string& name, double width, double height) {
    QORDocument* const part = QORPartBuilder::CreatePart(name.c_str());
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {}, {0, 0, 1, width, 0, 1, width, 18, 1, 0, 18}, height);
    return part;
  }
  static std::vector<QORDocument*> MakeFronts() {
    std::vector<QORDocument*> fronts;
    for (int height = 0; height <= 300; height += 25)
      fronts.push_back(height ? Make("Front " + std::to_string(height), 600, height) : nullptr);
    return fronts;
  }

  const std::vector<QORDocument*> fronts_ = MakeFronts();
  QORDocument *const handle_ = Make("Handle", 160, 12), *const runner_ = Make("Runner", 13, 45),
                     *const lock_ = Make("Lock", 18, 18), *const hook_ = Make("Hook", 5, 30);
};

}  // namespace

TEST_F(Drawers, KeepTheirRunnersAndHandlesAboveAnotherOne) {
  const std::vector<double> rows[] = {
      {100, 100, 100, 300}, {75, 100, 125, 150, 200, 100}, {100, 100, 100, 100, 75}, {75, 100, 125, 150, 200, 300}};
  for (const std::vector<double>& heights : rows) {
    const Made more = Build(heights), fewer = Build({heights.begin(), heights.end() - 1});
    const std::size_t kept = fewer.size() - 1;
    for (std::size_t i = 0; i < kept; ++i) {
      SCOPED_TRACE(testing::Message() << "component " << i << " above a drawer of " << heights.back());
      EXPECT_EQ(FindCounterpart(fewer[i], more), QORFeature::Of(more[i]));
      EXPECT_EQ(FindCounterpart(more[i], fewer), QORFeature::Of(fewer[i]));
    }
    for (std::size_t i = kept; i + 1 < more.size(); ++i) EXPECT_FALSE(FindCounterpart(more[i], fewer));
  }
}

// A drawer of 100 takes 104 mm, as far as the hooks are apart.
TEST_F(Drawers, LeaveHooksBesideThemInTheirPlaces) {
  const std::vector<double> five{75, 100, 125, 150, 200}, six{75, 100, 125, 150, 200, 100};
  const std::vector<double> three{100, 204, 308}, upToTheCeiling{100, 204, 308, 412, 516, 620, 724, 828};
  const struct {
    const char* what;
    std::vector<double> hooks, there;
    std::size_t gone = 0;  // of the lowest ones
  } rows[] = {{"one more", three, {100, 204, 308, 412}},
              {"one higher", three, {100, 204, 360}},
              {"one fewer", three, {100, 204}},
              {"the lowest one gone", upToTheCeiling, {upToTheCeiling.begin() + 1, upToTheCeiling.end()}, 1}};
  for (const auto& [what, hooks, there, gone] : rows) {
    const Made cabinet = Build(five, hooks), next = Build(six, there);
    const std::size_t first = cabinet.size() - hooks.size() + gone, firstThere = next.size() - there.size();
    for (std::size_t i = 0; i < 2; ++i)
      EXPECT_EQ(FindCounterpart(cabinet[first + i], next), QORFeature::Of(next[firstThere + i])) << i << ", " << what;
  }
}

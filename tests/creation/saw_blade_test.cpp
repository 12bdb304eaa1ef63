// A part with hundreds of sides: what concerns many of its cells is worked out once for all.
#include <cmath>
#include <ctime>

#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

// The corners alternate between both radii, half a tooth apart: 120 teeth make 240 corners in
// steps of 1.5 degrees, and one more would fall on the first again.
QORRawColldouble DrawTeeth(int count) {
  constexpr double tip = 125, root = 118;
  constexpr int line = 1;
  std::vector<double> profile;
  for (int i = 0; i < 2 * count; ++i) {
    // The kind of a side stands between the points that it joins, so none comes before the first
    // point.
    if (i > 0) profile.push_back(line);
    const double radius = i % 2 ? root : tip, angle = QORPI * i / count;
    profile.insert(profile.end(), {radius * std::cos(angle), radius * std::sin(angle)});
  }
  return ToProfile(profile);
}

struct Blade {
  explicit Blade(int teeth) {
    pad = QORPartBuilder::AddPad(tool, {}, DrawTeeth(teeth), 2);
    QORPartBuilder::AddPad(tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 40}, 4);
  }
  // Members are initialised in the order of their declaration, and the tool is taken from the
  // document, which must therefore stand first.
  QORDocument* document = QORPartBuilder::CreatePart("Blade");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document), pad;
};

double TimeOf(const auto& work) {
  const std::clock_t start = std::clock();
  work();
  return static_cast<double>(std::clock() - start);
}

TEST(SawBlade, LosesTeethInTheTimeThatItTookToDrawIt) {
  const Sheet sheet;
  const Blade blade(120);
  const double drawing = TimeOf([&] { sheet.Show(QORPartBuilder::GetRoot(blade.document), Sheet::Top()); });
  const double losing = TimeOf([&] {
    const QORRawColldouble fewer = DrawTeeth(90);
    QORFields(blade.pad).SetReals("Profile", {fewer.begin(), fewer.end()});
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  });
  // Both are ticks of processor time, so their ratio is what counts, not the speed of the machine.
  EXPECT_LT(losing, 10 * drawing);
}

}  // namespace

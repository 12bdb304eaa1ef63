// Ordinary next revisions, in which an edge gets or loses a chamfer, a rounding or a groove: whatever is measured from
// the faces beside it stays.
#include <optional>

#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

using Outline = std::vector<double>;

class TreatedEnds : public PartDimension, public testing::WithParamInterface<bool> {
 protected:
  struct Measured {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    double value;
    std::optional<double> after = {};  // else the same
  };
  enum Making { Turned, Extruded };
  struct Part {
    Part(const Outline& outline, Making making) {
      const QORRawColldouble profile = ToProfile(outline);
      const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
      feature = making == Turned ? QORPartBuilder::AddShaft(tool, Sheet::Front(), profile, QOR2PI)
                                 : QORPartBuilder::AddPad(tool, {{0, 15, 0}, {1, 0, 0}, {0, 0, 1}}, profile, 30);
    }
    QORDocument* document = QORPartBuilder::CreatePart("Part");
    QORISpecObject_var feature;
  };

  // From the one to the other, in the next revision and in place, and back.
  void Revise(const Outline& before, const Outline& after, Making making, const std::vector<Measured>& all) {
    const Part part(before, making), next(after, making);
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    if (GetParam()) Sheet::Cut(view, {-200, 0, 200, 0});
    std::vector<QORIDrwDimDimension_var> dimensions;
    for (const Measured& each : all) dimensions.push_back(Create(each.kind, each.picks, {50, 50}));
    enum Shown { Former, Next };
    const auto expect = [&](const char* when, Shown shown) {
      SCOPED_TRACE(when);
      for (std::size_t i = 0; i < all.size(); ++i) {
        SCOPED_TRACE(all[i].what);
        Expect(dimensions[i], shown == Next ? all[i].after.value_or(all[i].value) : all[i].value);
      }
    };
    const auto leadTo = [&](const Part& shown) {
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), shown.document->GetDocId()), S_OK);
    };
    leadTo(next);
    expect("in the next revision", Next);
    leadTo(part);
    expect("in the former one again", Former);
    QORFields(part.feature).SetReals("Profile", after);
    expect("edited", Next);
    leadTo(Part(before, making));
    expect("in a revision of the edited one", Former);
    QORDeleteFeature(view);
  }
  void ReviseBothWays(const Outline& plain, const Outline& treated, Making making, const std::vector<Measured>& all) {
    {
      SCOPED_TRACE("added");
      Revise(plain, treated, making, all);
    }
    SCOPED_TRACE("removed");
    Revise(treated, plain, making, all);
  }
};

// 40 wide up to the shoulder at 60, and 24 wide from there to 100.
TEST_P(TreatedEnds, KeepTheLengthsAndWidthsOfAShaft) {
  const Outline plain{0, 0, 1, 20, 0, 1, 20, 60, 1, 12, 60, 1, 12, 100, 1, 0, 100};
  const std::pair<const char*, Outline> treated[] = {
      {"a rounding at its start", {0, 0, 1, 17.5, 0, 2, 19, 0.5, 20, 2.5, 1, 20, 60, 1, 12, 60, 1, 12, 100, 1, 0, 100}},
      {"chamfers on all edges",
       {0, 0, 1, 18, 0, 1, 20, 2, 1, 20, 58, 1, 18, 60, 1, 12, 60, 1, 12, 98, 1, 10, 100, 1, 0, 100}},
      {"a groove near its end",
       {0, 0, 1, 20, 0, 1, 20, 60, 1, 12, 60, 1, 12, 90, 1, 10, 90, 1, 10, 93, 1, 12, 93, 1, 12, 100, 1, 0, 100}}};
  for (const auto& [what, outline] : treated) {
    SCOPED_TRACE(what);
    ReviseBothWays(plain, outline, Turned,
                   {{"overall", DrwDimDistance, {{{1, 0}}, {{1, 100}}}, 100},
                    {"up to the shoulder", DrwDimDistance, {{{1, 0}}, {{16, 60}}}, 60},
                    {"from the shoulder on", DrwDimDistance, {{{-16, 60}}, {{-1, 100}}}, 40},
                    {"the diameter", DrwDimDiameterCylinder, {{{12, 80}}}, 24}});
  }
}

// The ring of a bearing gets chamfers and other diameters in one step.
TEST_P(TreatedEnds, KeepTheDiametersThatChangeWithThem) {
  Revise({15, 0, 1, 22, 0, 1, 22, 14, 1, 15, 14},
         {14.5, 0, 1, 23.5, 0, 1, 24, 0.5, 1, 24, 13.5, 1, 23.5, 14, 1, 14.5, 14, 1, 14, 13.5, 1, 14, 0.5}, Turned,
         {{"bore", DrwDimDiameterCylinder, {{{15, 6}}}, 30, 28},
          {"outside", DrwDimDiameterCylinder, {{{22, 6}}}, 44, 48}});
}

TEST_P(TreatedEnds, KeepTheSizesOfAPlateThatIsRoundedOff) {
  ReviseBothWays({0, 0, 1, 80, 0, 1, 80, 50, 1, 0, 50}, {5,  0, 1, 75, 0, 2, 79, 2, 80, 5, 1, 80, 45, 2, 79, 48, 75,
                                                         50, 1, 5, 50, 2, 1, 48, 0, 45, 1, 0, 5,  2,  1, 2,  5,  0},
                 Extruded,
                 {{"the width", DrwDimDistance, {{{0, 20}}, {{80, 20}}}, 80},
                  {"the height", DrwDimDistance, {{{30, 50}}, {{30, 0}}}, 50},
                  {"between its sides", DrwDimAngle, {{{0, 20}}, {{30, 50}}}, QORPI / 2}});
}

// As many sides as before, but one of them is another kind of line.
TEST_P(TreatedEnds, KeepTheWidthOfAPlateWhenALineTakesThePlaceOfAnArc) {
  const struct {
    const char* what;
    Outline arc, line;
  } cases[] = {{"a rounded corner that is cut off",
                {0, 0, 1, 60, 0, 2, 74, 6, 80, 20, 1, 80, 50, 1, 0, 50},
                {0, 0, 1, 60, 0, 1, 80, 20, 1, 80, 50, 1, 0, 50}},
               {"a flat arch", {0, 0, 1, 80, 0, 1, 80, 50, 2, 40, 54, 0, 50}, {0, 0, 1, 80, 0, 1, 80, 50, 1, 0, 50}}};
  for (const auto& [what, arc, line] : cases) {
    SCOPED_TRACE(what);
    ReviseBothWays(arc, line, Extruded, {{"the width", DrwDimDistance, {{{0, 30}}, {{80, 30}}}, 80}});
  }
}

INSTANTIATE_TEST_SUITE_P(All, TreatedEnds, testing::Bool(),
                         [](const auto& info) { return info.param ? "InASection" : "InAView"; });

}  // namespace

// Shafts of random steps, in their next size, in their left hand, and edited in place: each dimension says what the
// steps say, or is marked.
#include <array>
#include <cmath>
#include <random>

#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

// Checks that dimensions and notes stay with their geometry when a part is revised. Tests describe
// a part as Steps or as corners, turn these into a profile, build a Part from it and place
// dimensions in a view. Then they lead the drawing's links to the document of another Part, or
// write a new profile into the same shaft, and compare what is shown with numbers worked out from
// the new description. Show fills the lists that Expect reads by index, so Show has to come first,
// with at least as many steps.
struct Step {
  double radius, length;
  bool isGrooved = false;
};
using Steps = std::vector<Step>;

// The left hand lies the other way along the axis. Whoever draws it may begin at the same end as before.
struct Drawn {
  bool isLeftHand = false, isFromOtherEnd = false;
};

// Corners are (radius, place along the axis), from the axis outwards, along the steps and back to
// the axis: {12, 30}, {18, 20} gives (0, 0), (12, 0), (12, 30), (18, 30), (18, 50), (0, 50). Two
// corners per step make the shoulders between them; neighbours of the same radius would give none.
std::vector<double> Draw(const Steps& steps, const Drawn& drawn = {}) {
  std::vector<QORMathPoint2D> corners = {{0, 0}};
  double place = 0;
  for (const auto& [radius, length, isGrooved] : steps) {
    corners.emplace_back(radius, place);
    // The groove is 2 deep and runs from 4 to 7 behind the beginning of its step, which must
    // therefore be longer than 7. The step then shows as two lands, the first of them 4 long.
    if (isGrooved)
      for (const auto& [depth, along] : {std::pair{0, 4}, {2, 4}, {2, 7}, {0, 7}})
        corners.emplace_back(radius - depth, place + along);
    corners.emplace_back(radius, place += length);
  }
  corners.emplace_back(0, place);
  // Turning the order round changes where the profile begins and not its shape; the change of sign
  // after it makes the mirror image. The two are independent, so a left hand can be drawn from
  // either end.
  if (drawn.isFromOtherEnd) std::ranges::reverse(corners);
  if (drawn.isLeftHand)
    for (QORMathPoint2D& corner : corners) corner.y *= -1;
  return JoinCorners(corners);
}

class ShaftRevisions : public PartDimension {
 protected:
  struct Part {
    // The members are set before this body runs, so the document is there already. Nothing here
    // closes it: a temporary Part may go out of scope while the drawing's links lead to its
    // document.
    explicit Part(const std::vector<double>& profile) {
      shaft = QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(), ToProfile(profile), QOR2PI);
    }
    QORDocument* document = QORPartBuilder::CreatePart("Shaft");
    QORISpecObject_var shaft;
  };

  // For each step, one diameter that is picked 1 before its end, and one distance from the first
  // end face to the shoulder behind it. The shoulder is picked halfway between both radii, as at
  // (15, 30) between radii 12 and 18; after the last step the next radius counts as 0, which gives
  // the middle between the axis and the rim of the end face.
  void Show(const Part& part, const Steps& steps) {
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    diameters.clear();
    lengths.clear();
    double place = 0;
    for (std::size_t i = 0; i < steps.size(); ++i) {
      const double radius = steps[i].radius, next = i + 1 < steps.size() ? steps[i + 1].radius : 0;
      place += steps[i].length;
      diameters.push_back(Create(DrwDimDiameterCylinder, {{{radius, place - 1}}}, {0, place - 1}));
      lengths.push_back(Create(DrwDimDistance, {{{1, 0}}, {{(radius + next) / 2, place}}}, {80, place / 2}));
    }
  }
  // Answers how many are marked.
  int Expect(const Steps& steps) const {
    // Marked dimensions are counted rather than failed, and the others have to be right. So the
    // caller decides how many may be lost, while a wrong number that isn't marked fails here.
    QORUpdateContainer(sheet.GetContainer());
    int marked = 0;
    double place = 0;
    for (std::size_t i = 0; i < steps.size(); ++i) {
      place += steps[i].length;
      // Lengths are compared with the sum of the steps so far, since they start at the first end.
      // The same positive numbers are expected of a left hand, though its places are negative.
      for (const auto& [dimension, value] : {std::pair{diameters[i], 2 * steps[i].radius}, {lengths[i], place}})
        if (IsMarked(dimension))
          ++marked;
        else
          EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6) << "step " << i;
    }
    return marked;
  }
  using PartDimension::Expect;
  void LeadTo(const Part& part) const {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), part.document->GetDocId()), S_OK);
  }

  // In its place, or as another part.
  void Redraw(const Part& part, const std::vector<double>& profile, bool isEdited) const {
    if (isEdited)
      QORFields(part.shaft).SetReals("Profile", profile);
    else
      LeadTo(Part(profile));
  }

  std::vector<QORIDrwDimDimension_var> diameters, lengths;  // from the first end to that of each step
};

struct RandomShaft : ShaftRevisions, testing::WithParamInterface<unsigned> {};

class RandomSteps {
 public:
  explicit RandomSteps(unsigned seed) : random_(seed) {}

  Steps Make() {
    Steps steps;
    for (int count = Pick(3, 8); count > 0; --count)
      steps.push_back({steps.empty() ? Pick(12, 30) : GetOther(steps.back().radius), 1. * Pick(10, 60)});
    // One step is chosen and grooved in half of the cases, so there is at most one groove; Change
    // keeps to that.
    steps[Pick(0, static_cast<int>(steps.size()) - 1)].isGrooved = Pick(0, 1);
    return steps;
  }
  // One to three of its sizes, or its groove moves.
  Steps Change(const Steps& steps) {
    // Tries again from the given steps until no two neighbours are equally wide. Such a pair would
    // have no shoulder between them, and Show and Expect count on one behind each step.
    for (;;) {
      Steps changed = steps;
      for (int count = Pick(1, 3); count > 0; --count) {
        Step& step = changed[Pick(0, static_cast<int>(steps.size()) - 1)];
        // Of five choices two alter the radius, two the length and one the groove. That one clears
        // the others first, so that the groove moves to this step, or is gone in half of the
        // cases.
        const int what = Pick(0, 4);
        if (what < 2) step.radius = GetOther(step.radius);
        if (what == 2 || what == 3) step.length = Pick(10, 60);
        if (what < 4) continue;
        for (Step& each : changed) each.isGrooved = false;
        step.isGrooved = Pick(0, 1);
      }
      const auto areAsWide = [](const Step& a, const Step& b) { return a.radius == b.radius; };
      if (std::ranges::adjacent_find(changed, areAsWide) == changed.end()) return changed;
    }
  }

 private:
  int Pick(int from, int to) { return from + static_cast<int>(random_() % (to - from + 1)); }
  double GetOther(double radius) { return std::max(8., radius + (Pick(0, 1) ? 1 : -1) * Pick(2, 8)); }

  std::mt19937 random_;
};

}  // namespace

TEST_P(RandomShaft, SaysWhatItsStepsSay) {
  RandomSteps random(GetParam());
  const Steps steps = random.Make();
  const Part part(Draw(steps));
  Show(part, steps);
  int marked = 0;
  // Each round starts from the first size and goes back to it, where nothing may be left marked: a
  // dimension that lost its geometry in one version has to find it again.
  for (const Drawn& drawn : {Drawn{}, Drawn{true, false}, Drawn{true, true}}) {
    SCOPED_TRACE(testing::Message() << (drawn.isLeftHand ? "left hand" : "next size")
                                    << (drawn.isFromOtherEnd ? " from the other end" : ""));
    const Steps next = random.Change(steps);
    LeadTo(Part(Draw(next, drawn)));
    marked += Expect(next);
    LeadTo(part);
    EXPECT_EQ(Expect(steps), 0);
  }
  // Here the changes add up instead, since each edit starts from the result of the one before.
  Steps present = steps;
  for (const char* const edit : {"edited once", "edited again", "edited a third time"}) {
    SCOPED_TRACE(edit);
    present = random.Change(present);
    QORFields(part.shaft).SetReals("Profile", Draw(present));
    marked += Expect(present);
  }
  // Six rounds, three versions and three edits, with two dimensions per step: a shaft of 5 steps
  // gives 60, of which at most 29 may be marked over the whole run.
  const int all = 6 * 2 * static_cast<int>(steps.size());
  EXPECT_LT(2 * marked, all);
}
INSTANTIATE_TEST_SUITE_P(All, RandomShaft, testing::Range(1u, 9u));

// With all sizes at once. Its collar is a neck then, or its groove lies elsewhere.
TEST_F(ShaftRevisions, AreKnownInOneStep) {
  const Steps collar = {{12, 30}, {18, 20}, {14, 45}, {10, 25}, {7, 15}},
              neck = {{15, 35}, {11, 24}, {17, 50}, {12, 30}, {9, 18}},
              grooved = {{12, 30}, {18, 20}, {14, 45, true}, {10, 25}, {7, 15}},
              thicker = {{15, 35, true}, {21, 24}, {17, 50}, {12, 30}, {9, 18}};
  for (const auto& [before, after] : {std::pair{collar, neck}, {neck, collar}, {grooved, thicker}}) {
    const Part part(Draw(before));
    Show(part, before);
    for (const Drawn& drawn : {Drawn{}, Drawn{true, false}, Drawn{true, true}}) {
      LeadTo(Part(Draw(after, drawn)));
      // Two dimensions per step make ten. Without a groove none may be lost, and where the groove
      // has moved to the first step, up to six may be marked, though none of the others may be
      // wrong.
      EXPECT_LE(Expect(after), after[0].isGrooved ? 6 : 0);
      LeadTo(part);
    }
    QORFields(part.shaft).SetReals("Profile", Draw(after));
    EXPECT_LE(Expect(after), after[0].isGrooved ? 6 : 0);
  }
}

// Both at once wouldn't tell which step is which.
TEST_F(ShaftRevisions, KeepTheDiameterOfAStepThatIsGroovedFirstAndMadeThickerLater) {
  const Steps plain = {{25, 120}, {30, 45}, {90, 300}, {32, 45}, {22, 50}};
  for (std::size_t i = 0; i < plain.size(); ++i) {
    SCOPED_TRACE(i);
    // Thicker keeps the groove, so the first two versions bring one difference each. The way back
    // to plain takes both away at once, but that is the state for which the dimensions were made.
    Steps grooved = plain;
    grooved[i].isGrooved = true;
    Steps thicker = grooved;
    thicker[i].radius += 3;
    const Part part(Draw(plain));
    Show(part, plain);
    for (const Steps& next : {grooved, thicker, plain}) {
      LeadTo(Part(Draw(next)));
      EXPECT_EQ(Expect(next), 0);
    }
  }
}

// A groove for a retaining ring leaves little of its step at the end.
TEST_F(ShaftRevisions, KeepTheDiameterBesideAGrooveThatIsLeftOut) {
  const Part part(Draw({{20, 50}, {30, 300, true}, {25, 60}}));
  view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
  // The step begins at 50 and its groove at 54, so the pick at 52 meets the narrow land between
  // the shoulder and the groove. It has to become the whole step when the groove is gone, also
  // when the radius is then 33.
  const QORIDrwDimDimension_var beside = Create(DrwDimDiameterCylinder, {{{30, 52}}}, {0, 52});
  PartDimension::Expect(beside, 60);
  for (const double radius : {30, 33}) {
    LeadTo(Part(Draw({{20, 50}, {radius, 300}, {25, 60}})));
    PartDimension::Expect(beside, 2 * radius);
  }
}

// Its walls face each other, so that only one of them can be the shoulder. Something else has changed before.
TEST_F(ShaftRevisions, KeepTheirShouldersWhenANeckBetweenThemComesAndGoes) {
  const Steps plain = {{33, 49}, {23, 11}, {29, 40}, {16, 17}};
  for (const std::size_t place : {1, 2, 3}) {
    SCOPED_TRACE(place);
    // The neck, of radius 12, goes between two steps in turn: behind the first, the second and the
    // third. In another version the first step grows from 49 to 50, which is the change that comes
    // before the neck.
    Steps longer = plain, necked = plain;
    longer[0].length += 1;
    necked.insert(necked.begin() + place, {12, 18});
    const Part part(Draw(plain));
    Show(part, plain);
    for (const Steps& next : {longer, necked, plain, longer}) {
      LeadTo(Part(Draw(next)));
      // With the neck there is one step more than there are dimensions, so Expect can't be used.
      // The update alone makes the drawing go through this version, and the next one is checked.
      if (next.size() > plain.size())
        QORUpdateContainer(sheet.GetContainer());
      else
        EXPECT_EQ(Expect(next), 0);
    }
  }
}

// Between its ends, the next size has nothing else than its cylinder.
TEST_F(ShaftRevisions, KeepTheDiameterOfAPinThatIsThickerAndLacksABevel) {
  struct Bevels {
    double low, high;
  };
  // A bevel of 0 would make two equal corners: at the low end the second is taken off again, at
  // the high end it isn't added. With a bore of 3 the profile stays off the axis, with 0 it
  // touches it.
  const auto draw = [](double bore, double radius, double length, const Bevels& bevels) {
    std::vector<QORMathPoint2D> corners = {{bore, 0}, {radius - bevels.low, 0}, {radius, bevels.low}};
    if (bevels.low == 0) corners.pop_back();
    corners.emplace_back(radius, length - bevels.high);
    if (bevels.high > 0) corners.emplace_back(radius - bevels.high, length);
    corners.emplace_back(bore, length);
    return JoinCorners(corners);
  };
  const std::pair<Bevels, Bevels> sizes[] = {
      {{0, 1}, {0, 0}}, {{1, 1}, {1, 0}}, {{1, 1}, {0, 1}}, {{1, 1}, {0, 0}}, {{0, 0}, {0, 1}}};
  for (const double bore : {0, 3})
    for (const auto& [bevels, next] : sizes)
      for (const bool isEdited : {true, false}) {
        SCOPED_TRACE(testing::Message() << bore << ": " << bevels.low << ' ' << bevels.high << " to " << next.low << ' '
                                        << next.high << (isEdited ? ", edited" : ""));
        const Part pin(draw(bore, 8, 12, bevels));
        view = sheet.Show(QORPartBuilder::GetRoot(pin.document), Sheet::Front());
        // The same cylinder is dimensioned twice: from the front, halfway along its length of 12,
        // and from above by its rim. Radius 12 and length 30 then have to give 24 in both.
        const QORIDrwDimDimension_var across = Create(DrwDimDiameterCylinder, {{{8, 6}}}, {0, -10});
        view = sheet.Show(QORPartBuilder::GetRoot(pin.document), Sheet::Top());
        const QORIDrwDimDimension_var rim = Create(DrwDimDiameter, {{{0, 8}}}, {20, 20});
        Redraw(pin, draw(bore, 12, 30, next), isEdited);
        for (const QORIDrwDimDimension_var& diameter : {across, rim}) PartDimension::Expect(diameter, 24);
      }
}

TEST_F(ShaftRevisions, KeepTheBoreOfASleeveThatIsWiderAndLacksItsCountersink) {
  const auto draw = [](double bore, double sink) {
    std::vector<QORMathPoint2D> corners = {{bore, 0}, {20, 0}, {20, 10}, {bore + sink, 10}, {bore, 10 - sink}};
    if (sink == 0) corners.pop_back();
    return JoinCorners(corners);
  };
  for (const auto& [sink, next] : {std::pair(1, 0), {0, 1}})
    for (const bool isEdited : {true, false}) {
      SCOPED_TRACE(testing::Message() << sink << " to " << next << (isEdited ? ", edited" : ""));
      const Part sleeve(draw(6, sink));
      view = sheet.Show(QORPartBuilder::GetRoot(sleeve.document), Sheet::Top());
      const QORIDrwDimDimension_var bore = Create(DrwDimDiameter, {{{0, 6}}}, {30, 30});
      Redraw(sleeve, draw(8, next), isEdited);
      PartDimension::Expect(bore, 16);
    }
}

TEST_F(ShaftRevisions, KnowTheirStepsAgainAfterQuiteAnotherShaft) {
  const Steps steps = {{15, 62}, {23, 31}, {12, 48}, {32, 38}, {31, 59}, {15, 10}, {13, 80}},
              others = {{21, 51}, {12, 47}, {15, 23}, {26, 52, true}};
  const Part part(Draw(steps));
  Show(part, steps);
  LeadTo(Part(Draw(others)));
  QORUpdateContainer(sheet.GetContainer());
  Steps next = steps;
  // The fifth step changes and another one goes in behind it, so from there on the indices no
  // longer match those of the dimensions. The first three steps are untouched, and just those are
  // compared.
  next[4] = {33, 47};
  next.insert(next.begin() + 5, {13, 54});
  LeadTo(Part(Draw(next)));
  EXPECT_EQ(Expect({next.begin(), next.begin() + 3}), 0);
}

// Whatever else has changed, no diameter goes to the step beside its own.
TEST_F(ShaftRevisions, KnowTheirStepsWhenOthersComeAndGo) {
  constexpr int gone = -1;
  struct Case {
    const char* change;
    Steps before, after;
    // For each step before, the index of the same step after, or gone. In the first case {13, 27}
    // is left out and {17, 18} put in before {19, 42}, which moves on from 2 to 3.
    std::vector<int> became;  // of the steps before
  };
  // In the second case the last step {19, 37} has to become {27, 52}, in proportion with the
  // others, and not the new {21, 37}, which has its length and nearly its width.
  const Case cases[] = {
      {"one more, and another one less",
       {{18, 8}, {23, 23}, {19, 42}, {13, 27}, {18, 23}, {23, 43}},
       {{18, 8}, {23, 23}, {17, 18}, {19, 42}, {18, 23}, {23, 43}},
       {0, 1, 3, gone, 4, 5}},
      {"one more in the next size",
       {{30, 13}, {36, 11}, {33, 32}, {38, 51}, {32, 36}, {25, 36}, {19, 37}},
       {{42, 18}, {50, 15}, {46, 45}, {53, 71}, {45, 50}, {35, 50}, {21, 37}, {27, 52}},
       {0, 1, 2, 3, 4, 5, 7}},
      {"one less in the next size",
       {{24, 10}, {26, 8}, {28, 24}, {32, 9}, {38, 44}, {31, 28}, {28, 23}, {20, 30}},
       {{18, 8}, {20, 6}, {22, 18}, {25, 7}, {24, 22}, {22, 18}, {15, 23}},
       {0, 1, 2, 3, gone, 4, 5, 6}},
      {"the groove of a step", {{18, 20}, {25, 40, true}, {21, 30}}, {{18, 20}, {25, 40}, {21, 30}}, {0, 1, 2}},
  };
  for (const auto& [change, before, after, became] : cases) {
    SCOPED_TRACE(change);
    const Part part(Draw(before));
    Show(part, before);
    LeadTo(Part(Draw(after)));
    QORUpdateContainer(sheet.GetContainer());
    for (std::size_t i = 0; i < became.size(); ++i) {
      const bool isMarked = IsMarked(diameters[i]);
      EXPECT_EQ(isMarked, became[i] == gone) << "step " << i;
      if (!isMarked && became[i] != gone) {
        EXPECT_NEAR(diameters[i]->GetValue()->GetValue(), 2 * after[became[i]].radius, 1e-6) << "step " << i;
      }
    }
  }
}

// There are as many as at first then, but others.
TEST_F(ShaftRevisions, KeepTheirStepsWhenOneIsLeftOutAndThenAnotherPutIn) {
  // Index of the third step. It's taken out, then putIn goes behind the first one, so the shaft
  // has four steps again, with {12, 9} as its second and {9, 5} missing.
  constexpr int leftOut = 2;
  const struct {
    bool isTurned;  // else a plate
    Steps steps;
    Step putIn;  // after the first one
  } cases[] = {{true, {{15, 7}, {7, 9}, {9, 5}, {17, 8}}, {12, 9}},
               {false, {{15, 19}, {9, 9}, {16, 20}, {7, 18}, {9, 9}, {14, 20}}, {7, 8}},
               {false, {{15, 19}, {9, 9}, {16, 20}, {7, 18}, {9, 9}, {14, 20, true}}, {7, 8}}};
  for (const auto& [isTurned, steps, putIn] : cases) {
    SCOPED_TRACE(isTurned ? "shaft" : "plate");
    const Part part(Draw(steps));
    QORFields(plate.pad).SetReals("Profile", Draw(steps));
    view = isTurned ? sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front())
                    : sheet.Show(plate.GetRoot(), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> widths;
    double place = 0;
    for (const Step& step : steps) {
      place += step.length;
      // A shaft shows its outline on both sides of the axis, so its width goes from -radius to
      // radius. The plate begins at x = 0 and its width is the radius alone, which is why the
      // expected value below has a factor of 2 or 1.
      const double side = isTurned ? -step.radius : 0;
      widths.push_back(Create(DrwDimDistance, {{{side, place - 1}}, {{step.radius, place - 1}}}, {0, place - 1}));
    }
    Steps fewer = steps;
    fewer.erase(fewer.begin() + leftOut);
    Steps others = fewer;
    others.insert(others.begin() + 1, putIn);
    for (const Steps& each : {fewer, others}) {
      QORFields(isTurned ? part.shaft : plate.pad).SetReals("Profile", Draw(each));
      QORUpdateContainer(sheet.GetContainer());
      for (int i = 0; i < std::ssize(steps); ++i) {
        SCOPED_TRACE(testing::Message() << "step " << i << " of " << each.size());
        // The dimension of the step that was left out stays marked in the second round too,
        // although the number of steps is that of the beginning again.
        if (i == leftOut)
          EXPECT_TRUE(IsMarked(widths[i]));
        else
          PartDimension::Expect(widths[i], (isTurned ? 2 : 1) * steps[i].radius);
      }
    }
  }
}

// A bottle gets a second bead on its conical neck, or a groove in its bottom, and loses it again.
TEST_F(ShaftRevisions, KeepAConeOrFaceThatACollarOrGrooveParts) {
  constexpr double bead = 200, height = 220;
  // The bead's corners lie on the cone, which narrows by 0.2 per unit: 34 - 50 * 0.2 = 24 at 150
  // and 34 - 55 * 0.2 = 23 at 155. So the pieces on both sides of it are still parts of the former
  // cone.
  const auto draw = [](const std::vector<QORMathPoint2D>& inBottom, const std::vector<QORMathPoint2D>& onNeck) {
    std::vector<QORMathPoint2D> corners = {{0, 0}};
    corners.insert(corners.end(), inBottom.begin(), inBottom.end());
    corners.insert(corners.end(), {{34, 0}, {34, 100}});
    corners.insert(corners.end(), onNeck.begin(), onNeck.end());
    corners.insert(corners.end(), {{14, bead}, {16, bead}, {16, 204}, {14, 204}, {14, height}, {0, height}});
    return JoinCorners(corners);
  };
  const std::vector<double> plain = draw({}, {}), beaded = draw({}, {{24, 150}, {27, 150}, {27, 155}, {23, 155}}),
                            grooved = draw({{20, 0}, {20, 2}, {24, 2}, {24, 0}}, {});
  for (const std::vector<double>& next : {beaded, grooved}) {
    const Part part(plain);
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    // The neck is measured between the cone at (32, 110) and the straight wall below it. The angle
    // on the inside is 180 degrees less atan(0.2), about 168.7.
    const QORIDrwDimDimension_var toBead = Create(DrwDimDistance, {{{1, 0}}, {{15, bead}}}, {60, 100}),
                                  whole = Create(DrwDimDistance, {{{1, 0}}, {{1, height}}}, {80, 100}),
                                  neck = Create(DrwDimAngle, {{{32, 110}}, {{34, 50}}}, {50, 150});
    const auto expectAll = [&](const char* when) {
      SCOPED_TRACE(when);
      PartDimension::Expect(toBead, bead);
      PartDimension::Expect(whole, height);
      PartDimension::Expect(neck, QORPI - std::atan(0.2));
    };
    LeadTo(Part(next));
    expectAll("next size");
    LeadTo(part);
    for (const std::vector<double>& profile : {next, plain}) {
      QORFields(part.shaft).SetReals("Profile", profile);
      expectAll(profile == next ? "edited" : "edited back");
    }
  }
}

// The turned column of a lamp gets a round bead or a V, on its shaft, its taper or its foot, and loses it again.
TEST_F(ShaftRevisions, KeepAStepConeOrFaceThatABeadOrVParts) {
  using Profile = std::vector<double>;
  struct Column {
    const char* what;
    Profile inFoot, onShaft, onTaper;
    // Puts the three optional pieces between fixed points of the outline. In these numbers, 1 is
    // followed by the end of a straight line and 2 by a point on an arc and its end, so a piece
    // has to begin and end on the line it goes into.
    Profile Draw() const {
      Profile profile;
      for (const Profile& each : {Profile{0, 0, 1, 80, 0, 1, 80, 20},
                                  inFoot,
                                  {1, 15, 20},
                                  onShaft,
                                  {1, 15, 60},
                                  onTaper,
                                  {1, 8, 95, 1, 0, 95}})
        profile.insert(profile.end(), each.begin(), each.end());
      return profile;
    }
  };
  // The pieces lie on the lines they part: the taper loses 7 of radius over 35, or 0.2 per unit,
  // so it has 15 - 14 * 0.2 = 12.2 at 74 and 15 - 21 * 0.2 = 10.8 at 81.
  const Column cases[] = {{"a groove in the shaft", {}, {1, 15, 40, 1, 13, 40, 1, 13, 46, 1, 15, 46}, {}},
                          {"a bead on the shaft", {}, {1, 15, 40, 2, 18, 43, 15, 46}, {}},
                          {"a V in the shaft", {}, {1, 15, 40, 1, 13, 43, 1, 15, 46}, {}},
                          {"a bead on the taper", {}, {}, {1, 12.2, 74, 2, 14, 78, 10.8, 81}},
                          {"a V in the taper", {}, {}, {1, 12.2, 74, 1, 9.5, 77, 1, 10.8, 81}},
                          {"a round groove in the foot", {1, 50, 20, 2, 45, 17, 40, 20}, {}, {}},
                          {"a V in the foot", {1, 50, 20, 1, 45, 16, 1, 40, 20}, {}, {}}};
  const Profile plain = Column().Draw();
  for (const Column& column : cases)
    for (const bool isFirstPlain : {true, false}) {
      SCOPED_TRACE(testing::Message() << column.what << (isFirstPlain ? " comes" : " goes"));
      const Profile parted = column.Draw(), &first = isFirstPlain ? plain : parted,
                    &next = isFirstPlain ? parted : plain;
      const Part part(first);
      view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
      // The picks keep clear of the cuts: 25 on the shaft, below 40; 62 on the taper, below 74;
      // and radii 70 and 78 on the foot, outside 50. So the same picks serve for a plain and a
      // parted column.
      const QORIDrwDimDimension_var shaft = Create(DrwDimDiameterCylinder, {{{15, 25}}}, {0, 110}),
                                    taper = Create(DrwDimAngle, {{{15 - 0.2 * 2, 62}}, {{15, 25}}}, {40, 80}),
                                    height = Create(DrwDimDistance, {{{1, 0}}, {{78, 20}}}, {100, 10}),
                                    upper = Create(DrwDimDistance, {{{70, 20}}, {{1, 95}}}, {110, 50}),
                                    joint = Create(DrwDimDistance, {{{70, 20}}, {{0, 60}}}, {120, 40});
      const auto expectAll = [&](const char* when) {
        SCOPED_TRACE(when);
        PartDimension::Expect(shaft, 30);
        PartDimension::Expect(taper, QORPI - std::atan(0.2));
        PartDimension::Expect(height, 20);
        PartDimension::Expect(upper, 75);
        PartDimension::Expect(joint, 40);
      };
      expectAll("first");
      LeadTo(Part(next));
      expectAll("next version");
      LeadTo(part);
      for (const Profile& profile : {next, first}) {
        QORFields(part.shaft).SetReals("Profile", profile);
        expectAll(profile == next ? "edited" : "edited back");
      }
    }
}

// A pulley that grows, while its chamfers and its groove for the belt stay as they are, and that is drawn from another
// corner: it isn't turned over.
TEST_F(ShaftRevisions, KeepTheGrooveOfAPulleyWhereItIsInTheNextSize) {
  constexpr double groove = 7.5;
  const auto draw = [](double times, int first) {
    // These sizes grow with times, while the chamfers of 1 and the groove, 2 deep and 2 wide, are
    // written as plain numbers. At twice the size the groove begins at 15 of 50. The last
    // parameter tells with which corner the outline begins.
    const double radius = 46 * times, length = 25 * times, low = groove * times, bore = 6 * times, seat = 7 * times,
                 shoulder = 8 * times;
    std::vector<QORMathPoint2D> corners = {
        {radius - 1, 0},         {radius, 1},       {radius, low},        {radius - 2, low + 0.7},
        {radius - 2, low + 1.3}, {radius, low + 2}, {radius, length - 1}, {radius - 1, length},
        {bore, length},          {bore, shoulder},  {seat, shoulder},     {seat, 0}};
    std::ranges::rotate(corners, corners.begin() + first);
    return JoinCorners(corners);
  };
  const Part part(draw(1, 0));
  view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
  const QORIDrwDimDimension_var toGroove = Create(DrwDimDistance, {{{30, 0}}, {{30, groove}}}, {80, 4});
  PartDimension::Expect(toGroove, groove);
  // Size and first corner change in the same version. Measured from the other end, the groove
  // would begin at 33, so the expected 15 also shows that the part wasn't turned over.
  LeadTo(Part(draw(2, 3)));
  PartDimension::Expect(toGroove, 2 * groove);
}

// The next smaller shaft is as thick as the neck of this one, and has a groove. Its neck stays at the end where its
// hole or its flat is.
TEST_F(ShaftRevisions, StayWithWhatIsCutIntoThemWhenASmallerOneGetsAGroove) {
  const Steps steps = {{3.6, 40}, {4, 110}};
  for (const bool hasFlat : {false, true}) {
    // Cuts the same hole at 8, or flat from 8 to 20, into whichever shaft it gets, near the first
    // end, where the neck is. The hole starts at x = -5 and is 10 deep, so it goes right through
    // the shaft, whose radius is at most 4.
    const auto make = [hasFlat](const Steps& of) {
      const Part part(Draw(of));
      const QORISpecObject_var tool = QORPartBuilder::GetTool(part.document);
      if (hasFlat)
        QORPartBuilder::AddPad(tool, Sheet::Front(), ToProfile({3, 8, 1, 5, 8, 1, 5, 20, 1, 3, 20}), 5, 1);
      else
        QORPartBuilder::AddHole(tool, Sheet::Front().EvalPoint(-5, 8), {1, 0, 0}, 2, 10);
      return part;
    };
    const Part part = make(steps);
    Show(part, steps);
    // The first step of the old shaft and the second of the new one both have radius 3.6, so a
    // match by thickness would take the wrong one. One version changes the lengths too, the other
    // keeps them.
    for (const Steps& next : {Steps{{3.2, 44}, {3.6, 96, true}}, {{3.2, 40}, {3.6, 110, true}}}) {
      LeadTo(make(next));
      EXPECT_LE(Expect(next), 1);  // a groove leaves two sides of one
      LeadTo(part);
      EXPECT_EQ(Expect(steps), 0);
    }
  }
}

// Its seats get a relief at the foot of each shoulder, and lose it again.
TEST_F(ShaftRevisions, KeepTheirShouldersWhenReliefsAreCutBesideThem) {
  constexpr double first = 40, last = 220;
  // The relief takes 4 from its seat, 36 + 4 = 40, so both shoulders stay at 40 and 220. What
  // changes is the inner edge of their faces, from radius 30 to 29.5.
  const std::vector<double> plain = Draw({{30, 40}, {37.5, 180}, {30, 40}}),
                            reliefs = Draw({{30, 36}, {29.5, 4}, {37.5, 180}, {29.5, 4}, {30, 36}});
  const Part part(plain);
  view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
  const QORIDrwDimDimension_var toFirst = Create(DrwDimDistance, {{{1, 0}}, {{35, first}}}, {60, 20}),
                                between = Create(DrwDimDistance, {{{35, first}}, {{35, last}}}, {60, 100});
  const auto expectBoth = [&](const char* when) {
    SCOPED_TRACE(when);
    PartDimension::Expect(toFirst, first);
    PartDimension::Expect(between, last - first);
  };
  LeadTo(Part(reliefs));
  expectBoth("next revision");
  LeadTo(part);
  for (const std::vector<double>& profile : {reliefs, plain}) {
    QORFields(part.shaft).SetReals("Profile", profile);
    expectBoth(profile == reliefs ? "edited" : "edited back");
  }
}

// The end of a valve spindle. Each of its flats is cut as deep and wide as the others, which meet it in a corner. At
// last it lacks one.
TEST_F(ShaftRevisions, KeepTheirSquareWhenItsFlatsAreCutInAnotherOrder) {
  constexpr double across = 11, far = 16, near = across / 2;
  enum Flat { Upper, Lower, Left, Right };
  // In the order of the enumeration, which serves as index. The four outlines begin 5.5 from the
  // middle and reach out to 16, and neighbouring flats meet at 5.5 * sqrt(2), about 7.8 from the
  // axis.
  const std::vector<double> outlines[] = {{-far, near, 1, far, near, 1, far, far, 1, -far, far},
                                          {-far, -far, 1, far, -far, 1, far, -near, 1, -far, -near},
                                          {-far, -far, 1, -near, -far, 1, -near, far, 1, -far, far},
                                          {near, -far, 1, far, -far, 1, far, far, 1, near, far}};
  const auto makeSpindle = [&](double length, const std::vector<Flat>& order) {
    QORDocument* const document = QORPartBuilder::CreatePart("Spindle");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, Sheet::Top(), {5, 0, 0, 8}, length);
    for (const Flat each : order) QORPartBuilder::AddPad(tool, Sheet::Top(), ToProfile(outlines[each]), 18, 1);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(makeSpindle(96, {Upper, Lower, Left, Right})), Sheet::Top());
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{-near, 1}}, {{near, 1}}}, {0, 30}),
                                height = Create(DrwDimDistance, {{{1, -near}}, {{1, near}}}, {30, 0});
  // The first three orders have four flats. The last one has no Right, so the width has lost a
  // side and has to be marked, while the height still has Upper and Lower.
  for (const std::vector<Flat>& order : {std::vector{Left, Right, Upper, Lower},
                                         {Left, Lower, Right, Upper},
                                         {Right, Upper, Lower, Left},
                                         {Left, Lower, Upper}}) {
    SCOPED_TRACE(testing::PrintToString(order));
    QORMoveLinksToDocument(sheet.GetContainer(), makeSpindle(116, order)->GetDocId());
    Expect(height, across);
    EXPECT_EQ(IsMarked(width), order.size() < 4);
    // Marked or not, the width still has to say 11: a dimension that lost a side keeps its last
    // value.
    EXPECT_NEAR(width->GetValue()->GetValue(), across, 1e-6);
  }
}

// Each of the slots of a crown nut goes through its middle, so that they differ by their directions alone.
TEST_F(ShaftRevisions, KeepTheirCrossingSlotsWhenTheseAreCutInAnotherOrder) {
  constexpr double far = 40, half = 3;
  // A point that lies way along the given direction and aside to the left of it. With aside = 3
  // and -3 it gives both walls of a slot.
  const auto along = [](double degrees, double way, double aside) {
    const double x = std::cos(degrees * QORDegreeToRadian), y = std::sin(degrees * QORDegreeToRadian);
    return QORMathPoint2D(way * x - aside * y, way * y + aside * x);
  };
  const auto makeNut = [&](double height, const std::array<double, 3>& order) {
    QORDocument* const document = QORPartBuilder::CreatePart("Nut");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, Sheet::Top(), {5, 0, 0, 30}, height);
    for (const double each : order)
      QORPartBuilder::AddPad(tool, {{0, 0, height - 6}, {1, 0, 0}, {0, 1, 0}},
                             ToProfile(JoinCorners({along(each, -far, -half), along(each, far, -half),
                                                    along(each, far, half), along(each, -far, half)})),
                             6, 1);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(makeNut(20, {10, 50, 110})), Sheet::Top());
  // The walls that face each other across a tooth: the left one of the slot at 10 degrees and the
  // right one of that at 50. They enclose 50 - 10 = 40 degrees, and the other pair 110 - 50 = 60.
  const Pick first{along(10, 20, half)}, second{along(50, 20, -half)}, third{along(110, 20, -half)};
  const QORIDrwDimDimension_var narrow = Create(DrwDimAngle, {first, second}, along(30, 50, 0)),
                                wide = Create(DrwDimAngle, {second, third}, along(80, 50, 0));
  // If the slots were known by their number, the first order would make the wide angle 110 - 10 =
  // 100 instead of 60.
  for (const std::array<double, 3>& order : {std::array{50.0, 10.0, 110.0}, {110.0, 10.0, 50.0}, {110.0, 50.0, 10.0}}) {
    SCOPED_TRACE(testing::PrintToString(order));
    QORMoveLinksToDocument(sheet.GetContainer(), makeNut(26, order)->GetDocId());
    Expect(narrow, 40 * QORDegreeToRadian);
    Expect(wide, 60 * QORDegreeToRadian);
  }
}

// The roof of a silo, and the dished end of a tank.
TEST_F(ShaftRevisions, KeepAnEndThatGetsFlatterOrSteeper) {
  constexpr double radius = 50, opening = 10, wall = 100;
  // The roof goes from the wall at radius 50 to the opening at radius 10. A bulge shifts the
  // middle of that line by as much in both directions, and the arc goes through that point: with
  // rise 24 and bulge 3 it's (33, 115).
  const auto draw = [](double rise, double bulge) -> std::vector<double> {
    const double top = wall + rise, x = (radius + opening) / 2 + bulge, y = wall + rise / 2 + bulge;
    if (bulge == 0) return {0, 0, 1, radius, 0, 1, radius, wall, 1, opening, top, 1, 0, top};
    return {0, 0, 1, radius, 0, 1, radius, wall, 2, x, y, opening, top, 1, 0, top};
  };
  const std::vector<double> steep = draw(24, 0), flat = draw(8, 0), deep = draw(24, 3), shallow = draw(8, 2);
  for (const auto& [before, after] : {std::pair{steep, flat}, {flat, steep}, {deep, shallow}, {shallow, deep}}) {
    const Part part(before);
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{1, 0}}, {{0, wall}}}, {-80, 50});
    const auto expectHeight = [&](const char* when) {
      QORUpdateContainer(sheet.GetContainer());
      EXPECT_FALSE(IsMarked(height)) << when;
      EXPECT_NEAR(height->GetValue()->GetValue(), wall, 1e-6) << when;
    };
    LeadTo(Part(after));
    expectHeight("next size");
    // The test asks for no update between the return to the first part and the edit; the next one
    // is in expectHeight, after both.
    LeadTo(part);
    QORFields(part.shaft).SetReals("Profile", after);
    expectHeight("edited");
  }
}

// Its profile begins with the roof: how steep that is doesn't tell which way the axis runs.
TEST_F(ShaftRevisions, KeepTheAngleOfARoofThatGetsFlatter) {
  constexpr double eaves = 100, radius = 50, opening = 10;
  // Rise of the roof between the eaves and radius x. At 30 degrees it's 20 * tan(30) = 11.5 at x =
  // 30, where the pick lies.
  const auto getRise = [](double degrees, double x) { return (radius - x) * std::tan(degrees * QORDegreeToRadian); };
  const auto draw = [&](double degrees) -> std::vector<double> {
    const double top = eaves + getRise(degrees, opening);
    return {radius, eaves, 1, opening, top, 1, 0, top, 1, 0, 0, 1, radius, 0};
  };
  const Part part(draw(30));
  view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{30, eaves + getRise(30, 30)}}, {{30, 0}}}, {90, 30});
  for (const double degrees : {30.0, 25.0, 15.0, 30.0}) {
    QORFields(part.shaft).SetReals("Profile", draw(degrees));
    PartDimension::Expect(angle, degrees * QORDegreeToRadian);
  }
}

// A pulley, or the flange of a tool holder. Its flanks go by the sizes of both.
TEST_F(ShaftRevisions, KeepAGrooveWithSlopingFlanksInAnotherFlange) {
  struct Flange {
    double radius, bottom, width;
  };
  const auto draw = [](const Flange& flange) {
    // The bottom of the groove is 8 wide, in the middle of the flange, and its flanks lean by 30
    // degrees. So the place where they meet the rim depends on radius and bottom: for {32, 28, 20}
    // it's 6 - 4 * tan(30) = 3.7, and with a radius of 35 about 2.
    const auto& [radius, bottom, width] = flange;
    const double flank = (radius - bottom) * std::tan(30 * QORDegreeToRadian), low = width / 2 - 4,
                 high = width / 2 + 4;
    return JoinCorners({{0, 0},
                        {radius, 0},
                        {radius, low - flank},
                        {bottom, low},
                        {bottom, high},
                        {radius, high + flank},
                        {radius, width},
                        {20, width},
                        {20, 60},
                        {0, 60}});
  };
  const Flange first = {32, 28, 20};
  for (const Flange& next : {Flange{30, 28, 20}, {35, 28, 20}, {32, 26, 24}}) {
    SCOPED_TRACE(testing::Message() << next.radius << ' ' << next.bottom << ' ' << next.width);
    const Part part(draw(first));
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    const QORIDrwDimDimension_var flange = Create(DrwDimDiameterCylinder, {{{first.radius, 1}}}, {0, -10}),
                                  groove = Create(DrwDimDiameterCylinder, {{{first.bottom, 10}}}, {0, 10});
    const auto expect = [&](const Flange& shown) {
      PartDimension::Expect(flange, 2 * shown.radius);
      PartDimension::Expect(groove, 2 * shown.bottom);
    };
    LeadTo(Part(draw(next)));
    expect(next);
    LeadTo(part);
    expect(first);
    QORFields(part.shaft).SetReals("Profile", draw(next));
    expect(next);
  }
}

// Its widest part is the hub or the tyre. Without a web between them, the wall where they meet turns round.
TEST_F(ShaftRevisions, KeepTheWidthsOfAWheelWhoseHubBecomesNarrowerThanItsTyre) {
  constexpr double boss = 22, rim = 60, tread = 80, web = 12, tyre = 40, proud = 58, flush = tyre, narrow = 34;
  struct Wheel {
    double bore;
    bool hasWeb;
  };
  for (const Wheel& wheel : {Wheel{10, true}, {10, false}, {0, false}})
    for (const double first : {proud, narrow}) {
      SCOPED_TRACE(testing::Message() << "bore " << wheel.bore << (wheel.hasWeb ? ", web" : "") << ", hub " << first);
      // Draws the lower half and then its mirror image, as the wheel is symmetrical about y = 0.
      // The second parameter turns the list so that the outline begins elsewhere.
      const auto draw = [&](double hub, int firstCorner = 0) {
        std::vector<QORMathPoint2D> corners = {{wheel.bore, -hub / 2}, {boss, -hub / 2}};
        if (wheel.hasWeb) corners.insert(corners.end(), {{boss, -web / 2}, {rim, -web / 2}});
        corners.insert(corners.end(), {{wheel.hasWeb ? rim : boss, -tyre / 2}, {tread, -tyre / 2}});
        // The index starts with the number of corners before the loop and counts down, so the
        // corners added here aren't mirrored again, and the outline goes back from the tread to
        // the bore.
        for (std::size_t i = corners.size(); i > 0; --i) corners.emplace_back(corners[i - 1].x, -corners[i - 1].y);
        std::ranges::rotate(corners, corners.begin() + firstCorner);
        return JoinCorners(corners);
      };
      const Part part(draw(first));
      view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
      const auto measure = [&](double radius, double width) {
        return Create(DrwDimDistance, {{{radius, -width / 2}}, {{radius, width / 2}}}, {radius, 100});
      };
      // Where the wall of radius 22 can be met. With a web it's free from 6 to the hub's end at 17
      // or 29, so 10 will do. Without one it lies between the ends of hub and tyre, and its middle
      // is (58 + 40) / 4 = 24.5 or (34 + 40) / 4 = 18.5.
      const double besideBoss = wheel.hasWeb ? 10 : (first + tyre) / 4;
      const QORIDrwDimDimension_var ofHub = measure(15, first), ofTyre = measure(70, tyre),
                                    ofBoss = Create(DrwDimDiameterCylinder, {{{boss, besideBoss}}}, {0, 50});
      const auto expect = [&](double hub) {
        SCOPED_TRACE(testing::Message() << "becomes " << hub);
        Expect(ofHub, hub);
        Expect(ofTyre, tyre);
        Expect(ofBoss, 2 * boss);
      };
      // Each version is left again before the next comes, while the edits below follow one another
      // in the same shaft. There a wheel with a web also goes through flush, where the hub's faces
      // lie in the plane of the tyre's.
      for (const int firstCorner : {0, 5})
        for (const double hub : {narrow, proud}) {
          LeadTo(Part(draw(hub, firstCorner)));
          expect(hub);
          LeadTo(part);
          expect(first);
        }
      for (const double hub : {flush, narrow, proud, narrow, first}) {
        if (hub == flush && !wheel.hasWeb) continue;  // they would have one face
        QORFields(part.shaft).SetReals("Profile", draw(hub));
        expect(hub);
      }
    }
}

// The faces of the roller end at the hub, or go on to its bore where that is as wide.
TEST_F(ShaftRevisions, KeepTheWidthOfARollerWhoseHubComesAndGoes) {
  constexpr double width = 56, radius = 40, boss = 22, plain = width, proud = 60, recessed = 52;
  for (const double bore : {10, 0})
    for (const double first : {plain, proud, recessed}) {
      const auto draw = [&](double hub) {
        std::vector<QORMathPoint2D> corners = {{bore, -hub / 2}};
        // For a plain hub both corners would lie on the face, so they are left out, and the face
        // goes from the rim to the bore in one piece.
        if (hub != plain) corners.insert(corners.end(), {{boss, -hub / 2}, {boss, -width / 2}});
        corners.insert(corners.end(), {{radius, -width / 2}, {radius, width / 2}});
        if (hub != plain) corners.insert(corners.end(), {{boss, width / 2}, {boss, hub / 2}});
        corners.emplace_back(bore, hub / 2);
        return JoinCorners(corners);
      };
      const Part part(draw(first));
      view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
      // Picked at radius 35, outside the hub of 22, where the faces are the same for the three
      // kinds. So the width stays 56 whatever the hub does.
      const QORIDrwDimDimension_var ofRoller =
          Create(DrwDimDistance, {{{35, -width / 2}}, {{35, width / 2}}}, {radius + 20, 0});
      for (const double hub : {proud, plain, recessed}) {
        SCOPED_TRACE(testing::Message() << "bore " << bore << ", hub " << hub << " for " << first);
        LeadTo(Part(draw(hub)));
        Expect(ofRoller, width);
        LeadTo(part);
        Expect(ofRoller, width);
      }
      for (const double hub : {proud, plain, recessed, plain, proud}) {
        SCOPED_TRACE(testing::Message() << "bore " << bore << ", " << first << " at first, hub " << hub);
        QORFields(part.shaft).SetReals("Profile", draw(hub));
        Expect(ofRoller, width);
      }
    }
}

// A parallel that is engraved into a ball. Whichever of its sides is the lowest, each stays what it is.
TEST_F(ShaftRevisions, KeepASlantingGrooveInAnotherSizeOrAtAnotherPlace) {
  struct Groove {
    double degrees, width, depth;
  };
  constexpr double radius = 150;
  // A point at the distance out from the centre along the groove's direction, moved by half the
  // width to the given side, -1 or 1.
  const auto findCorner = [](const Groove& groove, double out, int side) {
    const double slope = groove.degrees * QORDegreeToRadian, across = side * groove.width / 2;
    return QORMathPoint2D(out * std::cos(slope) - across * std::sin(slope),
                          out * std::sin(slope) + across * std::cos(slope));
  };
  const auto engrave = [&](const Groove& groove) {
    const double bottom = radius - groove.depth, outside = radius + 2;
    return JoinCorners({findCorner(groove, bottom, -1), findCorner(groove, outside, -1), findCorner(groove, outside, 1),
                        findCorner(groove, bottom, 1)});
  };
  // Where a side of the groove meets the ball. By Pythagoras, a width of 1.6 puts it at sqrt(150 *
  // 150 - 0.8 * 0.8) along the groove, just under 150.
  const auto findRim = [&](const Groove& groove, int side) {
    return findCorner(groove, std::sqrt(radius * radius - groove.width * groove.width / 4), side);
  };
  const auto cut = [&](const Part& part, const Groove& groove) {
    return QORPartBuilder::AddShaft(QORPartBuilder::GetTool(part.document), Sheet::Front(), ToProfile(engrave(groove)),
                                    QOR2PI, 1);
  };
  const std::vector<double> ball = {0, -radius, 2, radius, 0, 0, radius},
                            fromOtherPole = {0, radius, 2, radius, 0, 0, -radius};
  const Groove first = {23.5, 1.6, 1};
  for (const Groove& next : {Groove{28.6, 1.6, 1}, {23.5, 1.5, 1.7}, {21, 2.4, 1.3}}) {
    SCOPED_TRACE(testing::Message() << next.degrees << ' ' << next.width << ' ' << next.depth);
    const Part part(ball), revision(fromOtherPole);
    const QORISpecObject_var groove = cut(part, first);
    cut(revision, next);
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    std::vector<QORIDrwDimDimension_var> rims;
    for (const int side : {-1, 1}) {
      const QORMathPoint2D rim = findRim(first, side);
      // Turned about the axis, each rim is a circle that shows as a level line from -x to x. It's
      // picked close to its right end, and its length has to be twice the x of the rim.
      rims.push_back(Create(DrwDimLength, {{{0.999 * rim.x, rim.y}}}, {200, rim.y}));
    }
    const auto expect = [&](const Groove& shown) {
      for (const int i : {0, 1}) PartDimension::Expect(rims[i], 2 * findRim(shown, 2 * i - 1).x);
    };
    LeadTo(revision);
    expect(next);
    LeadTo(part);
    expect(first);
    QORFields(groove).SetReals("Profile", engrave(next));
    expect(next);
  }
}

// A sheave for another rope, and a shaft for a thicker ring.
TEST_F(ShaftRevisions, KeepAGrooveThatGetsWiderAndDeeperInOneStep) {
  constexpr double rim = 250, middle = 25, flank = QORPI / 8;
  const auto drawSheave = [&](double rope) {
    // The flanks touch the arc of the bottom without a corner: touch and half give the point where
    // the arc's radius stands square to a flank of 22.5 degrees. A rope of 24 opens the groove to
    // 24.4 on either side of the middle, still within the 25 that the rim has.
    const double radius = 0.53 * rope, bottom = rim - 1.6 * rope, touch = bottom + radius * (1 - std::sin(flank)),
                 half = radius * std::cos(flank), opening = half + (rim - touch) * std::tan(flank);
    std::vector<double> profile = JoinCorners({{0, 0}, {rim, 0}, {rim, middle - opening}, {touch, middle - half}});
    // The 2 and one point begin an arc. Its end is the first corner of the list copied behind it,
    // because such a list starts with a bare point, without the 1 of a line.
    profile.insert(profile.end(), {2, bottom, middle});
    std::ranges::copy(
        JoinCorners({{touch, middle + half}, {rim, middle + opening}, {rim, 2 * middle}, {0, 2 * middle}}),
        std::back_inserter(profile));
    return profile;
  };
  const auto drawShaft = [](double ring) {
    const double bottom = 30 - ring / 2;
    return JoinCorners(
        {{0, 0}, {30, 0}, {30, 40}, {bottom, 40}, {bottom, 40 + ring}, {30, 40 + ring}, {30, 100}, {0, 100}});
  };
  const auto expect = [&](const Part& part, const std::vector<double>& next, const QORIDrwDimDimension_var& dimension,
                          double before, double after) {
    PartDimension::Expect(dimension, before);
    LeadTo(Part(next));
    PartDimension::Expect(dimension, after);
    LeadTo(part);
    PartDimension::Expect(dimension, before);
    QORFields(part.shaft).SetReals("Profile", next);
    PartDimension::Expect(dimension, after);
  };
  for (const double rope : {18, 22, 24}) {
    SCOPED_TRACE(testing::Message() << "a rope of " << rope);
    const Part part(drawSheave(20));
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    expect(part, drawSheave(rope), Create(DrwDimRadius, {{{rim - 1.6 * 20, middle}}}, {300, 40}), 10.6, 0.53 * rope);
  }
  const Part part(drawShaft(8));
  view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
  expect(part, drawShaft(10), Create(DrwDimDistance, {{{28, 40}}, {{28, 48}}}, {60, 44}), 8, 10);
}

// All grooves of a drum are alike, so that nothing but their places tells which of them is new, or gone. Where the drum
// has got longer or shorter by it, that might as well be one at its other end.
TEST_F(ShaftRevisions, KeepTheGroovesOfADrumThatGetsMoreOrFewer) {
  constexpr double radius = 30, bottom = 27, width = 4;
  using Grooves = std::vector<double>;
  struct Drum {
    double length;
    Grooves grooves;
  };
  const auto draw = [](const Drum& drum) {
    std::vector<QORMathPoint2D> corners = {{0, 0}, {radius, 0}};
    for (const double at : drum.grooves)
      corners.insert(corners.end(), {{radius, at}, {bottom, at}, {bottom, at + width}, {radius, at + width}});
    corners.insert(corners.end(), {{radius, drum.length}, {0, drum.length}});
    return JoinCorners(corners);
  };
  // The third case loses the groove at 24, the nearest to the end the dimensions start from. In
  // the last five the length changes by 24, just the distance between two grooves, so seen from
  // the far end the others have moved by one place.
  const std::pair<Drum, Drum> cases[] = {{{130, {24, 48, 72}}, {130, {24, 48, 72, 96}}},
                                         {{130, {24, 48, 72}}, {130, {24, 72}}},
                                         {{130, {24, 48, 72, 96}}, {130, {48, 72, 96}}},
                                         {{100, {24, 48, 72}}, {124, {24, 48, 72, 96}}},
                                         {{52, {24}}, {76, {24, 48}}},
                                         {{76, {24, 48}}, {100, {24, 48, 72}}},
                                         {{76, {24, 48}}, {52, {24}}},
                                         {{100, {24, 48, 72}}, {76, {24, 48}}}};
  for (const auto& [before, after] : cases)
    for (const bool isEdited : {false, true}) {
      SCOPED_TRACE(testing::Message() << before.grooves.size() << " of " << before.length << ", then "
                                      << after.grooves.size() << " of " << after.length
                                      << (isEdited ? ", edited" : ""));
      const Part part(draw(before));
      view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
      std::vector<std::pair<double, QORIDrwDimDimension_var>> sides;
      for (const double at : before.grooves)
        for (const double side : {at, at + width})
          sides.emplace_back(side, Create(DrwDimDistance, {{{1, 0}}, {{(radius + bottom) / 2, side}}}, {80, side / 2}));
      if (isEdited)
        QORFields(part.shaft).SetReals("Profile", draw(after));
      else
        LeadTo(Part(draw(after)));
      QORUpdateContainer(sheet.GetContainer());
      for (std::size_t i = 0; i < sides.size(); ++i) {
        const auto& [place, dimension] = sides[i];
        // Grooves that stay keep their exact place, so the same number has to be found in the new
        // list. The others must be marked and still say their former value.
        const bool isThere = std::ranges::find(after.grooves, before.grooves[i / 2]) != after.grooves.end();
        EXPECT_EQ(IsMarked(dimension), !isThere) << place;
        EXPECT_NEAR(dimension->GetValue()->GetValue(), place, 1e-6);
      }
    }
}

// Of a belt pulley, whose next size is thicker, too.
TEST_F(ShaftRevisions, KeepTheGroovesOfAPulleyThatHasTwoInOneSizeAndMoreInOthers) {
  struct Pulley {
    int grooves;
    double radius, pitch;
  };
  constexpr double edge = 4, top = 16, floor = 6, depth = 17, bore = 20;
  const auto draw = [&](const Pulley& pulley) {
    const auto& [grooves, radius, pitch] = pulley;
    std::vector<QORMathPoint2D> corners = {{bore, 0}, {radius, 0}};
    for (int i = 0; i < grooves; ++i) {
      // Each groove is 16 wide at the rim and 6 at its floor, so a flank takes 5 on the way down.
      // Grooves begin at 4 and follow by the pitch: with two and a pitch of 19 the pulley ends at
      // 8 + 16 + 19 = 43.
      const double low = edge + i * pitch, slope = (top - floor) / 2;
      corners.insert(
          corners.end(),
          {{radius, low}, {radius - depth, low + slope}, {radius - depth, low + slope + floor}, {radius, low + top}});
    }
    const double end = 2 * edge + top + (grooves - 1) * pitch;
    corners.insert(corners.end(), {{radius, end}, {bore, end}});
    return JoinCorners(corners);
  };
  const Pulley two = {2, 80, 19};
  const Part part(draw(two));
  for (const Pulley& next : {Pulley{3, 90, 19}, {4, 130, 19}, {4, 160, 25}}) {
    SCOPED_TRACE(testing::Message() << next.grooves << " grooves");
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    const double rim = two.radius;
    const QORIDrwDimDimension_var bottom = Create(DrwDimDiameterCylinder, {{{rim - depth, edge + top / 2}}}, {0, -10}),
                                  pitch = Create(DrwDimDistance, {{{rim - 1, edge}}, {{rim - 1, edge + two.pitch}}},
                                                 {100, 10}),
                                  angle =
                                      Create(DrwDimAngle,
                                             {{{rim - depth / 2, edge + 2.5}}, {{rim - depth / 2, edge + top - 2.5}}},
                                             {100, 12});
    for (const Pulley* pulley : {&next, &two}) {
      LeadTo(pulley == &two ? part : Part(draw(*pulley)));
      PartDimension::Expect(bottom, 2 * (pulley->radius - depth));
      // With another pitch this dimension may be marked, but if it isn't, it must say the new
      // pitch. With the same pitch it has to be right without such a choice.
      if (pulley->pitch == two.pitch || !IsMarked(pitch)) PartDimension::Expect(pitch, pulley->pitch);
      PartDimension::Expect(angle, 2 * std::atan((top - floor) / 2 / depth));
    }
  }
}

// The last tread ends the part before or after that. Where the front row went and another one was built behind, there
// are as many as before, but they stay where they stood.
TEST_F(ShaftRevisions, KeepTheTreadsOfAStandThatGetsOtherRows) {
  // Rows from first up to but not including end, counted from where the stand began. With the
  // defaults, row 0 starts at 100 and is 2 high, and row 7 starts at 156 and is 16 high.
  struct Rows {
    double GetStart(int row) const { return front + row * depth; }
    double GetHeight(int row) const { return (row + 1) * rise; }
    int first, end;
    double front = 100, depth = 8, rise = 2;
  };
  const auto draw = [&](const Rows& rows) {
    std::vector<QORMathPoint2D> corners = {{rows.GetStart(rows.first), 0}};
    for (int i = rows.first; i < rows.end; ++i)
      corners.insert(corners.end(), {{rows.GetStart(i), rows.GetHeight(i)}, {rows.GetStart(i + 1), rows.GetHeight(i)}});
    corners.emplace_back(rows.GetStart(rows.end), 0);
    return JoinCorners(corners);
  };
  // Seven rows that become {1, 8} are seven again: row 0 is gone and row 7 new. The last three
  // cases have another depth, another rise or a front at 111, and there the rows go by their
  // number.
  for (const auto& [before, after] : {std::pair<Rows, Rows>{{0, 4}, {0, 5}},
                                      {{0, 4}, {0, 3}},
                                      {{0, 5}, {0, 8}},
                                      {{0, 7}, {0, 5}},
                                      {{0, 7}, {1, 8}},
                                      {{0, 7}, {0, 8, 100, 7}},
                                      {{0, 7}, {0, 6, 100, 8, 2.2}},
                                      {{0, 7}, {0, 8, 111}}})
    for (const bool isEdited : {true, false}) {
      SCOPED_TRACE(testing::Message() << before.end << " rows, then from " << after.first << " to " << after.end << ", "
                                      << after.depth << " deep and " << after.rise << " high"
                                      << (isEdited ? ", edited" : ""));
      const Part part(draw(before));
      view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
      Sheet::Cut(view, {0, 0, 200, 0});
      std::vector<QORIDrwDimDimension_var> heights;
      for (int i = 0; i < before.end; ++i) {
        const QORMathPoint2D tread(before.GetStart(i) + 3, before.GetHeight(i));
        heights.push_back(Create(DrwDimDistance, {{{before.front + 3, 0}}, {tread}}, {90, tread.y / 2}));
      }
      if (isEdited)
        QORFields(part.shaft).SetReals("Profile", draw(after));
      else
        LeadTo(Part(draw(after)));
      QORUpdateContainer(sheet.GetContainer());
      for (int i = 0; i < before.end; ++i) {
        // A row outside the new range has to be marked. One within it must follow its own number
        // to its new height, such as 2.2 * 3 = 6.6 for row 2.
        EXPECT_EQ(IsMarked(heights[i]), i < after.first || i >= after.end) << i;
        if (!IsMarked(heights[i])) {
          EXPECT_NEAR(heights[i]->GetValue()->GetValue(), after.GetHeight(i), 1e-6) << i;
        }
      }
    }
}

// As those of a screw that leads bottles to a star wheel, faster and faster.
TEST_F(ShaftRevisions, KeepTheRoundGroovesOfAScrewThatGetsMoreOrFewer) {
  constexpr double radius = 30, groove = 8, depth = 5, length = 200;
  struct Screw {
    double pitch, growth;
    int count;

    // Each distance is longer than the one before by growth: with 24 and 3 the places are 20, 44,
    // 71, 101 and 134.
    double GetPlace(int i) const { return 20 + pitch * i + growth * i * (i - 1) / 2; }
    std::vector<double> Draw() const {
      const double half = std::sqrt(groove * groove - (groove - depth) * (groove - depth));
      std::vector<double> profile = {0, 0, 1, radius, 0};
      for (int i = 0; i < count; ++i)
        for (const double number :
             {1.0, radius, GetPlace(i) - half, 2.0, radius - depth, GetPlace(i), radius, GetPlace(i) + half})
          profile.push_back(number);
      for (const double number : {1.0, radius, length, 1.0, 0.0, length}) profile.push_back(number);
      return profile;
    }
  };
  for (const double growth : {0, 3}) {
    const Screw first{24, growth, 5};
    const Part part(first.Draw());
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    sheet.Cut(view, {-100, 0, 100, 0});
    std::vector<QORIDrwDimDimension_var> radii, places;
    for (int i = 0; i < first.count; ++i) {
      const QORMathPoint2D bottom(radius - depth, first.GetPlace(i));
      radii.push_back(Create(DrwDimRadius, {{bottom}}, {60, bottom.y}));
      places.push_back(Create(DrwDimDistance, {{{10, 0}}, {bottom, AnnPickAxis}}, {60, 10}));
    }
    // The versions with six, five and four grooves follow each other without a return. With four,
    // the last groove is gone and its place has to be marked, while its radius isn't looked at.
    for (const int count : {6, 5, 4}) {
      SCOPED_TRACE(testing::Message() << count << " grooves, the pitch grows by " << growth);
      LeadTo(Part(Screw{24, growth, count}.Draw()));
      for (int i = 0; i < first.count; ++i)
        if (i < count) {
          PartDimension::Expect(radii[i], groove);
          PartDimension::Expect(places[i], first.GetPlace(i));
        } else {
          EXPECT_TRUE(IsMarked(places[i]));
        }
    }
    // For another bottle: the last one is still that, and the one before it nowhere.
    LeadTo(part);
    // Pitch and growth change along with the count, so no groove but the first keeps its place.
    // The last of five becomes the last of six: with no growth it goes from 116 to 20 + 21 * 5 =
    // 125.
    const Screw next{21, growth / 2, 6};
    LeadTo(Part(next.Draw()));
    for (const int i : {0, 1, 2}) PartDimension::Expect(places[i], next.GetPlace(i));
    EXPECT_TRUE(IsMarked(places[3]));
    PartDimension::Expect(places[4], next.GetPlace(5));
  }
}

// The whole part has got longer or shorter by the pitch of its collars, so that one of them stands where another one
// did, as far from that end.
TEST_F(ShaftRevisions, KeepTheCollarsOfARowThatHasMovedByItsPitch) {
  // A collar of 5 and the neck of 9 behind it repeat every 14. The step put in is 14 long as well,
  // so the first collar, at 69, comes to stand at 83, where the second one was.
  const Steps collars = {{23, 8}, {19, 42}, {24, 19}, {37, 5},  {24, 9}, {37, 5},
                         {24, 9}, {37, 5},  {24, 22}, {18, 22}, {25, 5}, {18, 8}};
  Steps longer = collars;
  longer[5].radius = 38;
  longer.insert(longer.begin() + 1, {25, 14});
  const Part part(Draw(collars));
  Show(part, collars);
  LeadTo(Part(Draw(longer)));
  QORUpdateContainer(sheet.GetContainer());
  // The new step has no dimensions yet. These are put in at its index after the update, so that
  // the lists match longer again and Expect can go through it.
  diameters.insert(diameters.begin() + 1, Create(DrwDimDiameterCylinder, {{{25, 15}}}, {0, 15}));
  lengths.insert(lengths.begin() + 1, Create(DrwDimDistance, {{{1, 0}}, {{22, 22}}}, {80, 11}));
  EXPECT_EQ(Expect(longer), 0);
}

// Seen from its end, a shaft shows nothing but rims. Which of them is which, the former size still has to tell.
TEST_F(ShaftRevisions, KeepTheRimsOfAFormerSizeThatIsClosed) {
  // The next size has rims of radius 30 and 24 too, but one step further on. By size alone the
  // widest rim, 30, would be taken for the second step, while it has to become 34.
  const Part part(Draw({{30, 20}, {24, 15}, {18, 40}})), next(Draw({{34, 20}, {30, 25}, {24, 40}}));
  view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Top());
  const QORIDrwDimDimension_var wide = Create(DrwDimDiameter, {{{-30, 0}}}, {40, 40}),
                                middle = Create(DrwDimRadius, {{{0, 24}}}, {40, 0}),
                                thin = Create(DrwDimDiameter, {{{0, -18}}}, {-40, 40});
  LeadTo(next);
  part.document->Close();
  Expect(wide, 68);
  Expect(middle, 30);
  Expect(thin, 48);
}

// Each outline of a wall is known as the other one then.
TEST_F(ShaftRevisions, KeepNotesAsFarFromTheirEndOfAWallThatWasDrawnFromTheOtherEnd) {
  const Part part(Draw({{23, 10}, {18, 20}})), next(Draw({{30, 13}, {24, 26}}, {.isFromOtherEnd = true}));
  view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
  std::vector<std::pair<QORIDrwLeader_var, QORMathPoint2D>> leaders;  // with their places in the next size
  // Each row has the place of a note and where it has to be then. Notes keep their distance from
  // the nearer end of their wall: 28 is 2 below the top at 30, and 37 is 2 below the new top at 13
  // + 26 = 39.
  for (const int side : {-1, 1})
    for (const auto& [radius, height, nextRadius, nextHeight] :
         {std::array{18, 28, 24, 37}, {18, 12, 24, 15}, {23, 8, 30, 11}, {23, 2, 30, 2}}) {
      const QORMathPoint2D place(side * radius, height);
      leaders.emplace_back(WriteNote(view, place, FindItem(place)), QORMathPoint2D(side * nextRadius, nextHeight));
    }
  LeadTo(next);
  QORUpdateContainer(sheet.GetContainer());
  for (const auto& [leader, place] : leaders)
    EXPECT_LT(leader->GetPoint(1).DistanceTo(place), 1e-6) << place.x << ' ' << place.y;
}

// A section shows it on both sides, as two lines of one face.
TEST_F(ShaftRevisions, KeepNotesAsFarFromTheirEndOfAShoulderThatWasDrawnFromTheOtherEnd) {
  for (const double larger : {1.1, 1.3})
    for (const bool isFromOtherEnd : {false, true}) {
      const Part part(Draw({{23, 10}, {18, 20}})),
          next(Draw({{23 * larger, 10 * larger}, {18 * larger, 20 * larger}}, {.isFromOtherEnd = isFromOtherEnd}));
      view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
      Sheet::Cut(view, {-50, 0, 50, 0});
      std::vector<std::pair<QORIDrwLeader_var, QORMathPoint2D>> leaders;  // with their places in the next size
      // The shoulder goes from radius 18 to 23. One note is 0.5 from its inner edge and the other
      // 1 from its outer edge, and both keep that: 20.3 and 24.3 in the size 1.1.
      for (const int side : {-1, 1})
        for (const auto& [radius, nextRadius] : {std::pair(18.5, 18 * larger + 0.5), {22.0, 23 * larger - 1}}) {
          const QORMathPoint2D place(side * radius, 10);
          leaders.emplace_back(WriteNote(view, place, FindItem(place)), QORMathPoint2D(side * nextRadius, 10 * larger));
        }
      LeadTo(next);
      QORUpdateContainer(sheet.GetContainer());
      for (const auto& [leader, place] : leaders)
        EXPECT_LT(leader->GetPoint(1).DistanceTo(place), 1e-6)
            << leader->GetPoint(1).x << " for " << place.x << ' ' << larger << isFromOtherEnd;
    }
}

// However near to an end of their step that is, and whether the profile was drawn anew, another feature has cut it, or
// the next version has it. The step is 1000 long, then 1100, and the groove is filled again.
TEST_F(ShaftRevisions, KeepNotesInPlaceWhenAGrooveIsCutBesideThem) {
  constexpr double radius = 60, depth = 5, width = 12, places[] = {40, 400, 750, 950};
  enum Way { Redrawn, CutOut, NextVersion };
  const auto draw = [&](double length, double groove) {
    std::vector<QORMathPoint2D> corners = {{0, -200}, {30, -200}, {30, 0}, {radius, 0}};
    if (groove > 0)
      for (const auto& [in, along] : {std::pair(0., 0.), {depth, 0}, {depth, width}, {0, width}})
        corners.emplace_back(radius - in, groove + along);
    for (const auto& [x, y] : {std::pair(radius, 0.), {35, 0}, {35, 150}, {0, 150}})
      corners.emplace_back(x, length + y);
    return JoinCorners(corners);
  };
  // With the groove at 700, the pieces are 0 to 700 and 712 to 1000. The note at 400 is nearer to
  // 700 and moves with that end to 500; the one at 750 is 38 behind the groove, and stays so at
  // 812 + 38 = 850. With the groove at 20 or 960, the note at 400 is nearer to the lower end of
  // its piece and stays.
  const struct {
    double groove, whenLonger, placesWhenLonger[4];  // notes count from the nearer end of their piece
  } cases[] = {{20, 20, {40, 400, 850, 1050}}, {700, 800, {40, 500, 850, 1050}}, {960, 1060, {40, 400, 850, 1050}}};
  for (const bool isSection : {false, true})
    for (const Way way : {Redrawn, CutOut, NextVersion})
      for (const auto& [groove, whenLonger, placesWhenLonger] : cases) {
        SCOPED_TRACE(testing::Message() << (isSection ? "section" : "view") << ", way " << way << ", at " << groove);
        const Part part(draw(1000, 0));
        view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
        if (isSection) Sheet::Cut(view, {-100, 0, 100, 0});
        std::vector<QORIDrwLeader_var> leaders;
        for (const double place : places)
          leaders.push_back(WriteNote(view, {radius, place}, FindItem({radius, place})));
        QORISpecObject_var cut;
        // A new version gets a part of its own and leaves the first as it is. Otherwise the
        // profile is written again, with the groove in it or without, and a former cut is deleted
        // before the next is made, so that there is at most one groove.
        const auto change = [&](double length, double at) {
          if (way == NextVersion) return LeadTo(Part(draw(length, at)));
          QORFields(part.shaft).SetReals("Profile", draw(length, way == Redrawn ? at : 0));
          if (cut) QORDeleteFeature(cut);
          cut = nullptr;
          if (way == CutOut && at > 0)
            cut = QORPartBuilder::AddShaft(
                QORPartBuilder::GetTool(part.document), Sheet::Front(),
                ToProfile(JoinCorners(
                    {{radius - depth, at}, {radius + 1, at}, {radius + 1, at + width}, {radius - depth, at + width}})),
                QOR2PI, 1);
        };
        const auto expect = [&](const double(&expected)[4], const char* when) {
          QORUpdateContainer(sheet.GetContainer());
          for (int i = 0; i < 4; ++i)
            EXPECT_LT(leaders[i]->GetPoint(1).DistanceTo({radius, expected[i]}), 1e-6)
                << leaders[i]->GetPoint(1).y << " for " << expected[i] << ' ' << when;
        };
        change(1000, groove);
        expect(places, "with the groove");
        change(1100, whenLonger);
        expect(placesWhenLonger, "when longer");
        change(1100, 0);
        expect(placesWhenLonger, "when filled");
      }
}

// Its holes part each face in the section, and in a larger size the inner land reaches to where the outer one was.
TEST_F(ShaftRevisions, KeepNotesOnTheirLandOfAFlangeInAnotherSize) {
  struct Flange {
    double bore, circle, hole, rim, thickness;  // radii but for the last one
  };
  struct Drilled : Part {
    explicit Drilled(const Flange& flange) : Part(Draw(flange)) {
      for (const int side : {-1, 1})
        holes.push_back(QORPartBuilder::AddHole(QORPartBuilder::GetTool(document),
                                                {side * flange.circle, 0, flange.thickness}, {0, 0, -1},
                                                2 * flange.hole, flange.thickness));
    }
    // The constructor passes this profile to the base before the object is complete, which a
    // static function allows. Inside this struct it hides the Draw that takes Steps.
    static std::vector<double> Draw(const Flange& flange) {
      const auto& [bore, circle, hole, rim, thickness] = flange;
      return JoinCorners({{bore, 0}, {rim, 0}, {rim, thickness}, {bore, thickness}});
    }
    void Resize(const Flange& flange) const {
      QORFields(shaft).SetReals("Profile", Draw(flange));
      for (const int i : {0, 1}) {
        const QORFields hole(holes[i]);
        hole.SetReals("Origin", {(2 * i - 1) * flange.circle, 0, flange.thickness});
        hole.SetReal("Diameter", 2 * flange.hole);
        hole.SetReal("Depth", flange.thickness);
      }
    }
    std::vector<QORISpecObject_var> holes;
  };
  // At first the hole leaves lands from 15 to 35.5 and from 44.5 to 50. In {20, 55, 5.5, 70, 16}
  // the inner one goes from 20 to 49.5, so by their place alone the outer notes at 45.5 and 48.5
  // would come to lie on it.
  const Flange first{15, 40, 4.5, 50, 12}, sizes[] = {{20, 55, 5.5, 70, 16}, {8, 31, 3, 38, 9}, {26, 61, 4.5, 75, 20}};
  const auto listPlaces = [](const Flange& flange) {
    const auto& [bore, circle, hole, rim, thickness] = flange;
    std::vector<QORMathPoint2D> places;
    // Two places on each land, near its ends, on both sides and both faces, which makes sixteen.
    // The order must be the same for every size, because leaders and places are compared by index.
    for (const double x : {bore + 2, circle - hole - 1, circle + hole + 1, rim - 1.5})
      for (const int side : {-1, 1})
        for (const double y : {0., thickness}) places.emplace_back(side * x, y);
    return places;
  };
  for (const bool isEdited : {false, true}) {
    const Drilled part(first);
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    Sheet::Cut(view, {-100, 0, 100, 0});
    std::vector<QORIDrwLeader_var> leaders;
    for (const QORMathPoint2D& place : listPlaces(first)) leaders.push_back(WriteNote(view, place, FindItem(place)));
    for (const Flange& size : sizes) {
      if (isEdited)
        part.Resize(size);
      else
        LeadTo(Drilled(size));
      QORUpdateContainer(sheet.GetContainer());
      const std::vector<QORMathPoint2D> places = listPlaces(size);
      for (std::size_t i = 0; i < places.size(); ++i)
        EXPECT_LT(leaders[i]->GetPoint(1).DistanceTo(places[i]), 1e-6)
            << leaders[i]->GetPoint(1).x << " for " << places[i].x << ", rim " << size.rim << ", edited " << isEdited;
    }
  }
}

// In the next size it has a groove for a ring, which parts it on both sides of the axis.
TEST_F(ShaftRevisions, KeepNotesOnTheirSideOfASealingFaceThatLosesItsGroove) {
  struct Flange {
    double bore, rim, groove;  // radii; 0: there is none
  };
  const auto draw = [](const Flange& flange) {
    std::vector<QORMathPoint2D> corners = {{flange.bore, 0}};
    if (flange.groove > 0)
      for (const auto& [x, y] : {std::pair(-3, 0), {-3, 2}, {3, 2}, {3, 0}}) corners.emplace_back(flange.groove + x, y);
    for (const QORMathPoint2D& corner : {QORMathPoint2D(flange.rim, 0), {flange.rim, 20}, {flange.bore, 20}})
      corners.push_back(corner);
    return JoinCorners(corners);
  };
  const Flange small{24.5, 51, 0}, large{32, 61, 43.5};
  // In the large size 26 lies inside the bore of 32, and 41.75 in the groove, which takes 40.5 to
  // 46.5. These notes can't stay where they are, while 34 and 49 still have a face.
  for (const double place : {26.0, 34.0, 41.75, 49.0}) {
    const Part part(draw(small));
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    Sheet::Cut(view, {-100, 0, 100, 0});
    std::vector<QORIDrwLeader_var> leaders;
    for (const int side : {-1, 1}) leaders.push_back(WriteNote(view, {side * place, 0}, FindItem({side * place, 0})));
    for (const Flange& size : {large, small, large, small}) {
      LeadTo(Part(draw(size)));
      QORUpdateContainer(sheet.GetContainer());
      for (const int i : {0, 1}) {
        SCOPED_TRACE(testing::Message() << (2 * i - 1) * place << ", bore " << size.bore);
        const QORMathPoint2D tip = leaders[i]->GetPoint(1);
        // A note may shift along the face, but it has to stay on its level and on its own side, no
        // nearer to the axis than the bore. The factor makes both sides positive.
        EXPECT_NEAR(tip.y, 0, 1e-6);
        EXPECT_GT((2 * i - 1) * tip.x, size.bore - 1e-6);
      }
    }
  }
}

TEST_F(ShaftRevisions, KeepNotesOnTheirSideOfAShoulderWhoseOtherHalfIsDrawn) {
  // A full turn of either half gives the same body: radius 36 up to 30 and 45 above it. Thus the
  // notes at 42, on the shoulder between, have to stay exactly where they are when the other half
  // is drawn.
  const auto draw = [](int side) {
    return JoinCorners({{0, 0}, {side * 36.0, 0}, {side * 36.0, 30}, {side * 45.0, 30}, {side * 45.0, 60}, {0, 60}});
  };
  for (const int first : {1, -1}) {
    const Part part(draw(first));
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    Sheet::Cut(view, {-100, 0, 100, 0});
    const QORMathPoint2D places[] = {{-42, 30}, {42, 30}};
    std::vector<QORIDrwLeader_var> leaders;
    for (const QORMathPoint2D& place : places) leaders.push_back(WriteNote(view, place, FindItem(place)));
    for (const int side : {-first, first}) {
      QORFields(part.shaft).SetReals("Profile", draw(side));
      EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      for (const int i : {0, 1}) EXPECT_LT(leaders[i]->GetPoint(1).DistanceTo(places[i]), 1e-6) << side;
    }
  }
}

// On either side of the groove, and of a narrow land.
TEST_F(ShaftRevisions, KeepTheDiameterOfASectionWhenTheNextVersionHasAGrooveThere) {
  // The step is cut at 20 or 80, and none of the grooves, at 3 to 7, 40 to 44 and 90 to 94, is
  // there. The first leaves a land of 3 before it, the last one of 6 behind it.
  for (const double height : {20, 80})
    for (const double groove : {3, 40, 90}) {
      const Part part(Draw({{20, 100}, {40, 100}}));
      view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Top());
      Sheet::Cut(view, {-50, -height, 50, -height});
      const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{0, 20}}}, {40, 40});
      LeadTo(Part(JoinCorners({{0, 0},
                               {20, 0},
                               {20, groove},
                               {17, groove},
                               {17, groove + 4},
                               {20, groove + 4},
                               {20, 100},
                               {40, 100},
                               {40, 200},
                               {0, 200}})));
      SCOPED_TRACE(testing::Message() << "cut at " << height << ", groove at " << groove);
      Expect(diameter, 40);
    }
}

// Its end with the last groove was cut off. In the next size that hasn't become the other groove.
TEST_F(ShaftRevisions, KeepTheLandBesideAGrooveThatWasLost) {
  // The second list is the spindle without its last groove. The third has one step of radius 10.5
  // too, but the step before it is thinner still, so that it's no groove there.
  const Steps spindle = {{13.5, 19.5}, {10.5, 3}, {13.5, 7.5}, {10.5, 3}}, cut(spindle.begin(), spindle.end() - 1),
              next = {{9, 25}, {10.5, 3}, {13.5, 7.5}};
  const Part part(Draw(spindle));
  Show(part, spindle);
  const QORIDrwDimDimension_var land = Create(DrwDimDistance, {{{12, 22.5}}, {{12, 30}}}, {60, 25});
  for (const Steps& steps : {cut, next}) {
    LeadTo(Part(Draw(steps, {false, true})));
    QORUpdateContainer(sheet.GetContainer());
    // The land now ends the part, so the dimension may be marked or say 7.5, but no other width.
    // The groove that was cut off has nothing left, and its diameter has to be marked.
    if (!IsMarked(land)) {
      EXPECT_NEAR(land->GetValue()->GetValue(), 7.5, 1e-6);
    }
    EXPECT_TRUE(IsMarked(diameters.back()));
  }
}

// A labyrinth gets one more groove behind its last one, and in later revisions the seat before it gets longer, or the
// grooves get another pitch.
TEST_F(ShaftRevisions, KeepTheWidthOfAGrooveBehindWhichOneMoreIsCut) {
  constexpr double width = 3;
  const auto draw = [](int grooves, double seat, double pitch) {
    Steps steps = {{12.5, seat}, {18, 6}};
    for (int i = 0; i < grooves; ++i) steps.insert(steps.end(), {{16, width}, {18, pitch - width}});
    steps.back().length = 7;
    steps.insert(steps.end(), {{15, 26}, {22, 8}});
    return Draw(steps);
  };
  const Part part(draw(5, 70, 7));
  view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
  // Start of the fifth groove, the last one at first: 70 + 6 + 4 * 7 = 104. With a sixth behind
  // it, it's the last but one.
  const double last = 70 + 6 + 4 * 7;
  const QORIDrwDimDimension_var groove = Create(DrwDimDistance, {{{17, last}}, {{17, last + width}}}, {60, last});
  // One thing changes at a time: the sixth groove comes, then the longer seat moves the grooves by
  // 6, then the pitch of 7.5 moves the fifth by 4 * 0.5 = 2 more.
  for (const auto& [grooves, seat, pitch] : {std::tuple(6, 70, 7.0), {6, 76, 7.0}, {6, 76, 7.5}}) {
    SCOPED_TRACE(testing::Message() << grooves << " grooves of pitch " << pitch << " behind a seat of " << seat);
    LeadTo(Part(draw(grooves, seat, pitch)));
    Expect(groove, width);
  }
}

// Whichever of its lands the new groove parts, they are all what is left of one step.
TEST_F(ShaftRevisions, KeepTheDiametersBetweenTheirGroovesWhenOneMoreIsCut) {
  constexpr double radius = 24, length = 84;
  struct Row {
    int count;
    double first, width, pitch;

    double GetLand(int i) const { return first + i * pitch + width; }  // where it begins
    Steps ListSteps() const {
      Steps steps = {{radius, first}};
      for (int i = 0; i < count; ++i) steps.insert(steps.end(), {{radius - 2, width}, {radius, pitch - width}});
      steps.back().length = length - GetLand(count - 1);
      return steps;
    }
  };
  for (const auto& [made, next] : {std::pair(Row{3, 8, 4, 10}, Row{4, 10, 5, 10}), {{5, 6, 2, 6}, {6, 6, 3, 7}}})
    for (const bool isEdited : {false, true}) {
      SCOPED_TRACE(testing::Message() << next.count << " grooves" << (isEdited ? ", edited" : ""));
      const Part part(Draw(made.ListSteps()));
      view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
      std::vector<QORIDrwDimDimension_var> lands;
      for (int i = 0; i < made.count; ++i)
        lands.push_back(Create(DrwDimDiameterCylinder, {{{radius, made.GetLand(i) + 1}}}, {0, made.GetLand(i) + 1}));
      if (isEdited)
        QORFields(part.shaft).SetReals("Profile", Draw(next.ListSteps()));
      else
        LeadTo(Part(Draw(next.ListSteps())));
      for (const QORIDrwDimDimension_var& land : lands) Expect(land, 2 * radius);
    }
}

// It looks the same from either end, but for one groove. Its next size is no other hand of it.
TEST_F(ShaftRevisions, KeepTheGroovesOfANearlySymmetricalTyreInAnotherSize) {
  struct Groove {
    double middle, width;
  };
  constexpr double rim = 200, tread = 316, depth = 8, width = 205;
  // The grooves at -18 and 18 mirror each other. Those at -52 and 50 differ by 2 in place and in
  // width, which is what tells one end from the other.
  const std::vector<Groove> grooves = {{-52, 9}, {-18, 11}, {18, 11}, {50, 7}};
  // The middles go with the new width while the grooves keep theirs: the last one goes to 50 * 195
  // / 205 = 47.6 in the smaller size. The radius shrinks or grows by 0.55 of the change, to 310.5
  // or 321.5.
  const auto draw = [&](double newWidth) {
    const double radius = tread + 0.55 * (newWidth - width), shoulder = 0.4 * newWidth;
    std::vector<QORMathPoint2D> corners = {{rim, -shoulder}, {radius - 12, -newWidth / 2}, {radius, -shoulder}};
    // Both walls lean in by 1, so the bottom is 2 narrower than the opening, and 7 - 2 = 5 is
    // expected for the last one.
    for (const auto& [middle, gap] : grooves)
      for (const auto& [down, along] :
           {std::pair(0.0, -gap / 2), {depth, 1 - gap / 2}, {depth, gap / 2 - 1}, {0, gap / 2}})
        corners.emplace_back(radius - down, middle * newWidth / width + along);
    corners.insert(corners.end(), {{radius, shoulder}, {radius - 12, newWidth / 2}, {rim, shoulder}});
    corners.insert(corners.end(), {{rim, shoulder - 14}, {radius - 22, shoulder - 6}});
    corners.insert(corners.end(), {{radius - 22, 6 - shoulder}, {rim, 14 - shoulder}});
    return JoinCorners(corners);
  };
  for (const double newWidth : {195, 215}) {
    SCOPED_TRACE(newWidth);
    const Part part(draw(width));
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    std::vector<QORIDrwDimDimension_var> bottoms;
    for (const Groove& groove : grooves)
      bottoms.push_back(Create(DrwDimLength, {{{tread - depth, groove.middle}}}, {tread + 20, groove.middle}));
    LeadTo(Part(draw(newWidth)));
    for (std::size_t i = 0; i < grooves.size(); ++i) {
      Expect(bottoms[i], grooves[i].width - 2);
      // The lengths alone don't tell the two middle grooves apart, as both are 9 at the bottom. So
      // the place of the measured line is compared as well.
      const auto [start, end] = GetLineEnds(bottoms[i]);
      EXPECT_NEAR((start.y + end.y) / 2, grooves[i].middle * newWidth / width, 1e-6);
    }
    QORDeleteFeature(view);
  }
}

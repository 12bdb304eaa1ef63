// Which dimensions what is picked allows, and which one comes first.
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDecisionExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDirection.h"
#include "tests/experts/scene.h"

namespace {

// Checks which kinds of dimension are offered for a set of picks, which is preferred, and how that
// one would be made. Ask turns the picks into selections, creates a decision expert for them, sets
// its modes and returns the offered kinds with the preferred one. The expert and the selections
// stay in the fixture after Ask, so a test can go on to query the description, associativity,
// sector or status of that same decision. The next Ask replaces both.
class DecisionTest : public ExpertTest {
 protected:
  struct Offer {
    std::vector<int> kinds;
    // Position in kinds, counted from 1, not a kind itself: for an arc, 2 picks DrwDimRadius out
    // of diameter, radius and circular length. It is negative when nothing is offered.
    int preferred;
    friend bool operator==(const Offer&, const Offer&) = default;
    // GoogleTest finds this by its name and prints a failed comparison with it, instead of raw
    // bytes.
    friend void PrintTo(const Offer& offer, std::ostream* out) {
      for (int kind : offer.kinds) *out << kind << ' ';
      *out << "preferred " << offer.preferred;
    }
  };

  Offer Ask(const std::vector<Pick>& picks, QORDrwDimMeasuringMode measuring = DrwDimProjectedMeasure,
            QORDrwDimMode mode = DrwDimClassical, QORDrwDimType typeToCheck = DrwDimNoType) {
    selections_.clear();
    QORListPtrQORAnnSelection list;
    for (const Pick& pick : picks) {
      selections_.push_back(Select(pick));
      list.Append(selections_.back().get());
    }
    decision_.reset(QORAnnDecisionExpert::sCreateInstance(scene.view, list, now));
    // The modes have to be set before GetTypeList, whose answer depends on them.
    EXPECT_EQ(decision_->SetMeasuringMode(measuring, nullptr), S_OK);
    decision_->SetMode(mode);
    decision_->SetDimTypeToCheck(typeToCheck);
    Offer offer;
    QORRawCollint kinds;
    const HRESULT result = decision_->GetTypeList(offer.preferred, kinds);
    // An empty offer may come with any result, but kinds must come with S_OK.
    EXPECT_TRUE(kinds.Size() == 0 || result == S_OK);
    // This collection counts from 1, the vector from 0.
    for (int i = 1; i <= kinds.Size(); ++i) offer.kinds.push_back(kinds[i]);
    return offer;
  }

  std::vector<std::unique_ptr<QORAnnSelection>> selections_;
  // Declared after the selections and therefore destroyed before them, since it was created from
  // plain pointers to them.
  std::unique_ptr<QORAnnDecisionExpert> decision_;
};

TEST_F(DecisionTest, OffersWhatTheGeometryAllows) {
  const Pick line{scene.Line({0, 0}, {100, 0}), {90, 0}}, parallel{scene.Line({0, 40}, {100, 40}), {90, 40}},
      slanted{scene.Line({0, 50}, {30, 90}), {25, 85}}, circle{scene.Circle({50, 60}, 10), {50, 51}},
      concentric{scene.Circle({50, 60}, 15), {50, 45}}, arc{Arc({50, 60}, 15, 0, 2), {65, 60}},
      point{Point({200, 10}), {200, 10}};
  EXPECT_EQ(Ask({line}), (Offer{{DrwDimLength, DrwDimDiameterEdge, DrwDimRadiusEdge}, 1}));
  EXPECT_EQ(Ask({circle}), (Offer{{DrwDimDiameter, DrwDimRadius, DrwDimLengthCircular}, 1}));
  // An arc gets the same kinds as a full circle, but its radius comes first instead of its
  // diameter.
  EXPECT_EQ(Ask({arc}), (Offer{{DrwDimDiameter, DrwDimRadius, DrwDimLengthCircular}, 2}));
  EXPECT_EQ(Ask({point}), (Offer{{}, -1}));
  EXPECT_EQ(Ask({line, parallel}),
            (Offer{{DrwDimDistance, DrwDimDiameterCylinder, DrwDimRadiusCylinder, DrwDimDistanceMin}, 1}));
  // The same two lines as before; the cumulated mode leaves only the plain distance.
  EXPECT_EQ(Ask({line, parallel}, DrwDimProjectedMeasure, DrwDimCumulate), (Offer{{DrwDimDistance}, 1}));
  EXPECT_EQ(Ask({line, slanted}, DrwDimXMeasure), (Offer{{DrwDimDistance, DrwDimAngle}, 2}));
  EXPECT_EQ(Ask({circle, concentric}), (Offer{{DrwDimDistanceOffset}, 1}));
  EXPECT_EQ(Ask({line, point}), (Offer{{DrwDimDistance, DrwDimDistanceMin}, 1}));
  const Pick left{scene.Line({0, 90}, {40, 90}), {20, 90}}, right{scene.Line({60, 90}, {100, 90}), {80, 90}};
  EXPECT_EQ(Ask({left, right}), (Offer{{DrwDimAngle, DrwDimDistanceMin}, 1})) << "in one line";
  EXPECT_EQ(Ask({line, point, point}), (Offer{{}, -2}));  // a part without extent

  const auto factory = QORI2DWFFactory_var(scene.view);
  // The picks are each centre plus its axis: (30, 200) and (0, 220). The bends are x and y in
  // turn, three points from (0, 300) to (40, 290).
  const double centre[] = {0, 200}, along[] = {30, 0}, across[] = {0, 20}, bends[] = {0, 300, 20, 310, 40, 290};
  const Pick ellipse{factory->CreateEllipse(centre, along, 0.9), {30, 200}},
      within{factory->CreateEllipse(centre, across, 0.5), {0, 220}};
  EXPECT_EQ(Ask({ellipse, within}), (Offer{{DrwDimDistanceMin}, 1}));
  const QORISpecObject_var curve = factory->CreateSpline(3, bends);
  EXPECT_EQ(Ask({{curve, {0, 300}}, {curve, {40, 290}}}), (Offer{{}, -1})) << "from a curve to itself";
}

TEST_F(DecisionTest, TellsHowThePreferredKindIsMade) {
  const Pick arc{Arc({0, 0}, 15, 0, 2), {15, 0}};
  Ask({arc});
  QORAnnDescription description(DrwDimNoType, now);
  EXPECT_EQ(decision_->GetDescriptionOfPreferencial(description), S_OK);
  // The second kind offered for an arc, in agreement with the preferred position 2.
  EXPECT_EQ(description.GetMode(), DrwDimRadius);
  EXPECT_EQ(description.GetValue(), 15);

  Ask({arc}, DrwDimProjectedMeasure, DrwDimClassical, DrwDimLengthCurvilinear);  // which is a circular one here
  EXPECT_EQ(decision_->GetDescriptionOfPreferencial(description), S_OK);
  EXPECT_EQ(description.GetMode(), DrwDimLengthCircular);

  Ask({arc}, DrwDimProjectedMeasure, DrwDimClassical, DrwDimChamfer);
  // An arc can't have a chamfer dimension, so there is nothing preferred to describe or to hang on
  // elements.
  EXPECT_EQ(decision_->GetDescriptionOfPreferencial(description), E_FAIL);
  QORAnnAssociativity record;
  EXPECT_EQ(decision_->GetAssociativityOfPreferencial(record, 1), E_FAIL);

  // An angle of more than half a turn is told the other way round.
  Ask({{scene.Line({0, 0}, {50, 0}), {40, 0}}, {scene.Line({0, 0}, {30, -30}), {20, -20}}});
  // Counterclockwise from the first line to the second it is 315 degrees; sector 4 stands for the
  // remaining 45.
  EXPECT_EQ(decision_->GetAngleSector(), DrwDimSector4);
}

TEST_F(DecisionTest, TakesAPickOnACentreForTheCircleWhenOnlyThatCanBeMeasured) {
  const QORISpecObject_var inner = scene.Circle({0, 0}, 10), same = scene.Circle({0, 0}, 10);
  const Pick centre{inner, {10, 0}, AnnPickAxis}, other{same, {-10, 0}, AnnPickAxis};
  // The centres coincide and leave nothing to measure between them. Taken as picks on the circles,
  // (10, 0) and (-10, 0) are 20 apart along x.
  EXPECT_EQ(Ask({centre, other}), (Offer{{DrwDimDistance}, 1}));
  EXPECT_EQ(decision_->GetStatus(), 1);
  // Along y those two points are level, so the circles don't help either and nothing is offered.
  EXPECT_EQ(Ask({centre, other}, DrwDimYMeasure), (Offer{{}, -2}));
  QORAnnInfo info;
  // Ask has replaced the selections, so this is the one from the failed attempt; it must still say
  // that the axis was picked.
  selections_[0]->GetInfo(info);
  EXPECT_EQ(info, AnnPickAxis);  // nothing was gained by it
}

TEST_F(DecisionTest, MeasuresAlongADirection) {
  const QORISpecObject_var slope = scene.Line({0, 0}, {30, 40});
  const QORAnnSelection picked(scene.view, slope, nullptr, nullptr, AnnPickElement, now);
  QORMathVector2D found;

  QORAnnDirection fixed(30, 1, now);
  EXPECT_EQ(fixed.IsDirectionAssociative(), 0);
  EXPECT_NEAR(fixed.GetRefAngle(), 30, 1e-9);
  // The angle is in degrees: at 90 the direction points along y.
  fixed.SetRefAngle(90);
  EXPECT_EQ(fixed.GetDirection(found), S_OK);
  EXPECT_NEAR(found.y, 1, 1e-9);

  QORAnnDirection along(slope, 90, 0, now), alongPicked(&picked, 90, 0);
  for (QORAnnDirection* direction : {&along, &alongPicked}) {
    EXPECT_EQ(direction->IsDirectionAssociative(), 1);
    EXPECT_EQ(direction->GetRefAngle(), 90);
    EXPECT_EQ(direction->GetDirection(found), S_OK);
    // The line runs along (0.6, 0.8); turned by 90 degrees that is (-0.8, 0.6).
    EXPECT_NEAR(found.x, -0.8, 1e-9);
    QORIView_var view = scene.view;
    QORBaseUnknown_var element;
    EXPECT_EQ(direction->GetConstraintElt(view, element, nullptr), S_OK);
    // A direction taken from a line names that line as its element, whether it was given directly
    // or as a selection.
    EXPECT_EQ(element, slope);
  }
  const QORISpecObject_var circle = scene.Circle({0, 0}, 5);
  QORAnnDirection round(circle, 0, 0, now);
  // A circle has no direction of its own, so the failure shows when the direction is asked for.
  EXPECT_EQ(round.GetDirection(found), E_FAIL);

  Ask({{slope, {}}, {Point({30, 0}), {}}});
  // Measuring along a direction needs one that can be worked out: none at all and that of a circle
  // are refused, that of the line is taken.
  EXPECT_EQ(decision_->SetMeasuringMode(DrwDimDirectionMeasure, nullptr), E_FAIL);
  EXPECT_EQ(decision_->SetMeasuringMode(DrwDimDirectionMeasure, &round), E_FAIL);
  EXPECT_EQ(decision_->SetMeasuringMode(DrwDimDirectionMeasure, &along), S_OK);
}

TEST_F(DecisionTest, MeasuresAnewWhenItIsAskedForAnotherDirection) {
  const std::unique_ptr<QORAnnSelection> slope = Select({scene.Line({0, 0}, {30, 40}), {15, 20}});
  QORListPtrQORAnnSelection picked;
  picked.Append(slope.get());
  const std::unique_ptr<QORAnnDecisionExpert> decision(QORAnnDecisionExpert::sCreateInstance(scene.view, picked, now));
  // One decision is asked four times. The line spans 30 by 40, so its length is 50; the first mode
  // comes back at the end to show that nothing is left over from the modes in between.
  for (const auto& [mode, expected] : {std::pair(DrwDimProjectedMeasure, 50),
                                       {DrwDimXMeasure, 30},
                                       {DrwDimYMeasure, 40},
                                       {DrwDimProjectedMeasure, 50}}) {
    ASSERT_EQ(decision->SetMeasuringMode(mode, nullptr), S_OK);
    int preferred = 0;
    QORRawCollint kinds;
    ASSERT_EQ(decision->GetTypeList(preferred, kinds), S_OK);
    QORAnnDescription preview(DrwDimLength, now);
    ASSERT_EQ(decision->GetDescriptionOfPreferencial(preview), S_OK);
    EXPECT_NEAR(preview.GetValue(), expected, 1e-9) << "mode " << mode;
  }
}

}  // namespace

// What a drawing shows of parts that are very large, very small or stand far away is what it shows of any other.
#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension_line.h"
#include "interfaces/public.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/part_scene.h"
#include "tests/standard_scene.h"

namespace {

struct AnySize : PartDimension {
  QORISpecObject_var ShowPlate(const QORMathPlane& plane, const QORRawColldouble& profile, double height,
                               const QORMathPlane& seen, double scale) {
    QORDocument* const document = QORPartBuilder::CreatePart("Part");
    const QORISpecObject_var pad = QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), plane, profile, height);
    view = sheet.Show(QORPartBuilder::GetRoot(document), seen);
    QORIDftViewMakeUp_var(view)->SetScale(scale);
    Sheet::Update(view);
    return pad;
  }
};

}  // namespace

TEST_F(AnySize, ASectionShowsWhatItCutsHoweverFarAwayThePartIs) {
  for (const double away : {0.0, 2e6, 1e7, 5e7}) {
    const QORMathPoint corner(away, away, away);
    ShowPlate({corner, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60}, 10,
              {corner, {1, 0, 0}, {0, 0, 1}}, 1);
    Sheet::Cut(view, {-5, 30, 105, 30});
    EXPECT_EQ(Sheet::ItemsOf(view).Size(), 4) << away;
  }
}

TEST_F(AnySize, AnAngleStandsWhereItWasPutIfItCanBeDrawnThere) {
  const struct {
    double size, place, radius;
  } cases[] = {{100, 20, 20}, {1, 0.02, 0.02}, {1, 0.005, 0.7071068}, {100, 0.005, 70.71068}, {100, 0, 70.71068}};
  for (const auto& [size, place, radius] : cases) {
    SCOPED_TRACE(testing::Message() << size << " mm, at " << place);
    ShowPlate({}, {0, 0, 1, size, 0, 1, 0, size}, size / 10, Sheet::Top(), 100 / size);
    const QORMathPoint2D at(0.6 * place, 0.8 * place);
    const auto angle = Create(DrwDimAngle, {{{size / 2, 0}}, {{0, size / 2}}}, at);
    Expect(angle, QORPIBY2);
    const auto getRadius = [&] {
      QORMathPoint2D start, end, vertex;
      angle->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, &vertex.x);
      return vertex.DistanceTo(start);
    };
    EXPECT_NEAR(getRadius(), radius, 1e-5);
    angle->MoveDimensionLine({size, size}, DimSectorKept);
    angle->MoveDimensionLine(at, DimSectorKept);
    EXPECT_LE(getRadius(), std::max(size, radius + 1e-6));
  }
}

// Both ends of each line are equally near to the middle.
TEST_F(AnySize, ADistanceCanStandInTheMiddleOfABarThatIsSeenAslant) {
  const QORMathVector2D along(std::cos(0.7), std::sin(0.7)), across = Turned(along);
  for (const double length : {40.0, 4000.0, 40000.0}) {
    const double width = length / 40;
    const auto at = [&](double x, double y) { return QORMathPoint2D(137, 0) + x * along + y * across; };
    ShowPlate({{137, 0, 0}, {along.x, along.y, 0}, {across.x, across.y, 0}},
              {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, width, Sheet::Top(), 100 / length);
    Expect(Create(DrwDimDistance, {{at(length / 4, 0)}, {at(length / 3, width)}}, at(length / 2, 3 * width)), width);
  }
}

// There one end of each line is nearer, but hardly more than can be told.
TEST_F(AnySize, ADimensionCanStandNextToTheMiddleOfWhatItMeasures) {
  const QORMathPlane fromFront{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}};
  QORDocument* const document = QORPartBuilder::CreatePart("Pin");
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), fromFront, {0, 0, 1, 4, 0, 1, 4, 10, 1, 0, 10},
                           2 * QORPI);
  view = sheet.Show(QORPartBuilder::GetRoot(document), fromFront);
  for (const double beside : {-0.01, -0.001, -0.0006, 0.0004, 0.0006, 0.0008, 0.0015}) {
    SCOPED_TRACE(beside);
    Expect(Create(DrwDimDiameterCylinder, {{{4, 3}}}, {0.5, 5 + beside}), 8);
    Expect(Create(DrwDimDistance, {{{1, 0}}, {{2, 10}}}, {beside, 3}), 10);
  }
}

TEST_F(AnySize, TheArcOfAnAngleCanEndInTheMiddleOfItsLines) {
  for (const double slope : {0.15, 0.25, 0.35, 0.45, 0.55, 0.65, 0.75, 0.85}) {
    constexpr double length = 17, side = 3;
    const double vertex = length + side / slope, radians = std::atan(slope),
                 radius = std::hypot(vertex - length / 2, slope * (vertex - length / 2));
    const auto getTop = [&](double x) { return QORMathPoint2D(x, slope * (vertex - x)); };
    ShowPlate({}, {0, 0, 1, length, 0, 1, length, side, 1, 0, getTop(0).y}, 1, Sheet::Top(), 5);
    const QORMathPoint2D place(vertex - radius * std::cos(radians / 2), radius * std::sin(radians / 2));
    Expect(Create(DrwDimAngle, {{getTop(5)}, {{5, 0}}}, place), radians);
  }
}

// A small slope turns by a tenth of a degree while its foot moves by less than can be drawn.
TEST_F(AnySize, AnAngleOfASectionFollowsTheSmallestChange) {
  constexpr double width = 0.7, top = 0.3, height = 0.5;
  const QORMathPlane fromFront{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}};
  const QORISpecObject_var pad = ShowPlate({{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},
                                           {0, 0, 1, width, 0, 1, top, height, 1, 0, height}, 1, fromFront, 100);
  Sheet::Cut(view, {-1, 0.5, 2, 0.5});
  const auto angle = Create(DrwDimAngle, {{{(width + top) / 2, height / 2}}, {{0.1, 0}}}, {0.4, 0.1});
  for (const double longer : {0.0, 0.0005, 0.0009, 0.0002, 0.1}) {
    const double now = width + longer;
    QORFields(pad).SetReals("Profile", {0, 0, 1, now, 0, 1, top, height, 1, 0, height});
    Expect(angle, std::atan2(height, now - top));
  }
}

TEST_F(AnySize, ALeaderBelowItsTextIsHiddenAtAnyScale) {
  for (const double scale : {1.0, 1.0 / 500, 1.0 / 1000, 1.0 / 2000}) {
    const double f = 5 / scale;
    ShowPlate({}, {0, 0, 1, 100 * f, 0, 1, 100 * f, 60 * f, 1, 0, 60 * f}, 10 * f, Sheet::Top(), scale);
    const QORMathPoint2D end(70.5 * f, 60 * f);
    QORUnicodeString words = "Deburr all edges";
    const QORIDrwEltWithLeader_var text =
        QORDrwSimpleTextFactory(view).CreateFeatText(70 * f, 60 * f, JustifyLeft, 3.5, 1, &words, nullptr);
    QORIDftLeader_var leader;
    QORIDftElementWithLeader_var(text)->AddLeader(AnchorMiddleLeft, &end.x, leader.Receive(), SymFilledArrow);
    const QORIDrawItem_var edge = FindItem(end);
    text->GetLeader(1)->SetPointedElement(edge);
    QORIDrwAnnotation_var(text)->SetAssociativePosition(edge, 0.0, 1, AssDefaultBehavior, AssNearestPoint);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_EQ(text->GetLeadersVisualization(), 0) << scale;
  }
}

TEST_F(PartDimension, FollowsASlopingFaceThatIsTurnedHoweverLargeItIs) {
  for (const double size : {1.0, 1000.0}) {
    SCOPED_TRACE(size);
    double foot = 270;
    const auto getProfile = [&] {
      return std::vector<double>{300 * size, 0, 1, 300 * size, 47 * size, 1, 292 * size, 47 * size, 1, foot * size, 0};
    };
    QORDocument* const document = QORPartBuilder::CreatePart("Block");
    QORRawColldouble profile;
    for (const double each : getProfile()) profile.Append(each);
    const QORISpecObject_var block = QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document),
                                                              {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, profile, QORPIBY2);
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
    const auto at = [&](double radius) { return QORMathPoint2D(0.6 * radius * size, 0.8 * radius * size); };
    const QORIDrwDimDimension_var crest = Create(DrwDimRadius, {{at(292)}}, at(280)),
                                  heel = Create(DrwDimRadius, {{at(270)}}, at(250));
    foot = 269;
    QORFields(block).SetReals("Profile", getProfile());
    Expect(crest, 292 * size);
    Expect(heel, 269 * size);
  }
}

// Dimensions of turned parts: each says what the view shows under its pick.
#include <cmath>

#include "host/drawing/heirs.h"
#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

class TurnedPart : public PartDimension {
 protected:
  QORIView_var ShowTurned(const QORRawColldouble& profile, const QORMathPlane& plane, double radians = QOR2PI) {
    QORDocument* document = QORPartBuilder::CreatePart("Turned");
    turned = QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(), profile, radians);
    return sheet.Show(QORPartBuilder::GetRoot(document), plane);
  }
  void ChangeTurned(const QORRawColldouble& profile) const {
    QORFields(turned).SetReals("Profile", {profile.begin(), profile.end()});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  }
  void Cut(double y) const { Sheet::Cut(view, {-200, y, 200, y}); }
  // Of radius 10 up to the shoulder at 20, from there narrowing to 6 at 28.
  const QORRawColldouble shaft{0, 0, 1, 10, 0, 1, 10, 20, 1, 6, 28, 1, 0, 28};
  QORISpecObject_var turned;
};

// 40 wide and 50 long, with a chamfer at its end and a bore of 10. It lies along the x axis.
class Sleeve : public PartDimension {
 protected:
  Sleeve() {
    SetChamfer(5);
    QORPartBuilder::AddHole(tool, {50, 0, 0}, {-1, 0, 0}, 10, 30);
    view = sheet.Show(QORPartBuilder::GetRoot(document), QORMathPlane());
  }
  void SetChamfer(double size) const {
    QORFields(shaft).SetReals("Profile", {0, 0, 1, 20, 0, 1, 20, 50 - size, 1, 20 - size, 50, 1, 0, 50});
  }

  QORDocument* const document = QORPartBuilder::CreatePart("Sleeve");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  const QORISpecObject_var shaft = QORPartBuilder::AddShaft(tool, QORMathPlane({0, 0, 0}, {0, 1, 0}, {1, 0, 0}),
                                                            {0, 0, 1, 20, 0, 1, 20, 50, 1, 0, 50}, QOR2PI);
};

double ValueOf(const QORIDrwDimDimension_var& dimension) { return dimension ? dimension->GetValue()->GetValue() : 0; }

}  // namespace

TEST_F(TurnedPart, HasTheSameDiametersAndAnglesWhereASectionCutsIt) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Cut(30);  // through the axes of both holes
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameterCylinder, {{{19, 4}}}, {25, 20}),
                                radius = Create(DrwDimRadiusCylinder, {{{19, 4}}}, {25, 20});
  EXPECT_NEAR(ValueOf(diameter), 12, 1e-6);
  EXPECT_NEAR(ValueOf(radius), 6, 1e-6);
  Plate::SetDiameter(plate.left, 16);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(ValueOf(diameter), 16, 1e-6);
  EXPECT_NEAR(ValueOf(radius), 8, 1e-6);

  view = ShowTurned(shaft, Sheet::Front());
  Cut(0);
  EXPECT_NEAR(ValueOf(Create(DrwDimAngle, {{{8, 24}}}, {0, 10})), 2 * std::atan(0.5), 1e-6);
}

TEST_F(TurnedPart, IsMeasuredToItsAxisInASectionToo) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Cut(30);
  const Pick left{{19, 4}, AnnPickAxis}, right{{60, 4}, AnnPickAxis};
  const QORIDrwDimDimension_var offset = Create(DrwDimDistance, {{{0, 4}}, left}, {12, -20}),
                                pitch = Create(DrwDimDistance, {left, right}, {40, -20});
  EXPECT_NEAR(ValueOf(offset), 25, 1e-6);
  EXPECT_NEAR(ValueOf(pitch), 45, 1e-6);
  Plate::MoveHole(plate.left, 35, 30);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(ValueOf(offset), 35, 1e-6);
  EXPECT_NEAR(ValueOf(pitch), 35, 1e-6);
}

// Where a shoulder meets the axis or an outline of the shaft, the pick lies on both.
TEST_F(TurnedPart, IsMeasuredToAShoulderWhereverThatIsPicked) {
  view = ShowTurned(shaft, Sheet::Front());
  for (const double x : {-10, -4, 0, 10}) {
    SCOPED_TRACE(x);
    const QORIDrawItem_var shoulder = FindItem({3, 20}), bottom = FindItem({3, 0});
    const QORMathPoint2D picks[] = {{x, 20}, {x, 0}}, place(20, 10);
    QORAnn3D2DSelection first(view, shoulder, nullptr, &picks[0], AnnPickElement, QORAnnConfiguration::AnnGvqConfig),
        second(view, bottom, nullptr, &picks[1], AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
    QORAnn2DType type;
    EXPECT_EQ(first.Compute2DType(type), S_OK);
    EXPECT_EQ(second.Compute2DType(type), S_OK);
    EXPECT_NEAR(ValueOf(QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, {&first, &second}, &place.x,
                                                                  DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
                                                                  QORDrwDimFactory::Associative, 0, false)),
                20, 1e-6);
  }
}

TEST_F(TurnedPart, ShowsTheDiameterOfEveryBulge) {
  const QORRawColldouble knob{0, 0, 1, 6, 0, 4, 7, 10, 5, 7, 10, 5, 15, 7, 20, 5, 25, 4, 28, 3, 30, 1, 0, 30};
  view = ShowTurned(knob, Sheet::Top());
  int bulges = 0;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const std::unique_ptr<QORAnnCircle2D> circle(QORAnn2DGeometry(item, QORAnnConfiguration::AnnGvqConfig).AsCircle());
    if (!circle) continue;
    ++bulges;
    const double radius = circle->GetRadius();
    EXPECT_NEAR(ValueOf(Create(DrwDimDiameter, {{{radius, 0}}}, {20, 20})), 2 * radius, 1e-3);
  }
  EXPECT_EQ(bulges, 5);
}

// Seen from its end, a part of a turn has arcs and straight borders, which meet at the corners.
TEST_F(TurnedPart, HasLinesAsLongAsItsTurnMakesThem) {
  constexpr double turn = 2;
  view =
      ShowTurned({0, 0, 1, 6, 0, 4, 7, 10, 5, 7, 10, 5, 15, 7, 20, 5, 25, 4, 28, 3, 30, 1, 0, 30}, Sheet::Top(), turn);
  int arcs = 0;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
    const std::unique_ptr<QORAnnCircle2D> arc(drawn.AsCircle());
    if (!arc && drawn.GetGeometryType() != d2Line) continue;
    arcs += arc != nullptr;
    const QORMathPoint2D start = drawn.GetStartPoint(), end = drawn.GetEndPoint(), place(20, 20);
    const double length = arc ? turn * arc->GetRadius() : start.DistanceTo(end);
    for (const QORMathPoint2D& corner : {start, end}) {
      QORAnn3D2DSelection pick(view, item, nullptr, &corner, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
      QORAnn2DType type;
      EXPECT_EQ(pick.Compute2DType(type), S_OK);
      EXPECT_NEAR(ValueOf(QORDrwDimFactory(view).CreateDrwDimension(
                      arc ? DrwDimLengthCircular : DrwDimLength, {&pick}, &place.x, DrwDimProjectedMeasure,
                      DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false)),
                  length, 1e-3)
          << corner.x << ' ' << corner.y;
    }
  }
  EXPECT_EQ(arcs, 5);
}

// The shaft lies along x, and is shown on end meanwhile, where its view turns and it gets another size.
TEST_F(TurnedPart, IsAsWideAsItWasBeforeItWasShownOnEnd) {
  const QORRawColldouble thick{0, 0, 1, 10, 0, 1, 10, 60, 1, 0, 60}, thin{0, 0, 1, 9, 0, 1, 9, 60, 1, 0, 60};
  view = ShowTurned(thick, Sheet::Front());
  const auto lay = [&](const QORMathVector& across, const QORMathVector& along) {
    Lay(turned, QORMathPlane({}, across, along));
    QORUpdateContainer(sheet.GetContainer());
  };
  lay({0, 1, 0}, {1, 0, 0});
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{5, -10}}, {{50, 10}}}, {30, 20});
  for (const double radians : {0.0, 2.5, 3.5}) {
    SCOPED_TRACE(radians);
    lay({-1, 0, 0}, {0, 1, 0});
    const double c = std::cos(radians), s = std::sin(radians);
    view->GetGenerationData()->SetPlane({{}, {c, 0, s}, {-s, 0, c}});
    for (const QORRawColldouble& profile : {thin, thick}) ChangeTurned(profile);
    lay({0, 1, 0}, {1, 0, 0});
    Expect(width, 20);
  }
}

// Shown on end, two steps of a pin have the gap between their circles, which is no width across the pin.
TEST_F(TurnedPart, HasNoWidthOverTwoStepsOnEnd) {
  view = ShowTurned({0, 0, 1, 10, 0, 1, 10, 20, 1, 6, 20, 1, 6, 30, 1, 0, 30}, Sheet::Front());
  const QORIDrwDimDimension_var across = Create(DrwDimDistance, {{{-10, 5}}, {{6, 25}}}, {0, 40}),
                                step = Create(DrwDimDistance, {{{10, 5}}, {{6, 25}}}, {0, 50});
  for (const bool isOnEnd : {false, true, false}) {
    ASSERT_EQ(view->GetGenerationData()->SetPlane(isOnEnd ? Sheet::Top() : Sheet::Front()), S_OK);
    Expect(step, 4);
    EXPECT_EQ(IsMarked(across), isOnEnd);
    EXPECT_NEAR(ValueOf(across), 16, 1e-6);
  }
}

// The step below the cone gets wider than that, and the view looks from further round.
TEST_F(TurnedPart, HasTheAngleToItsShoulderWhicheverWayThatLeads) {
  view = ShowTurned({0, 0, 1, 8, 0, 1, 8, 20, 1, 15, 20, 1, 12, 40, 1, 0, 40}, Sheet::Front());
  const double flank = std::atan2(20, 3);
  const QORIDrwDimDimension_var inside = Create(DrwDimAngle, {{{13.5, 30}}, {{11, 20}}}, {10, 25}),
                                across = Create(DrwDimAngle, {{{13.5, 30}}, {{-11, 20}}}, {10, 25});
  ASSERT_TRUE(inside && across);
  for (const auto& [radius, degrees] :
       {std::pair(8, 0), {25, 0}, {8, 158}, {25, 0}, {25, 158}, {8, 88}, {25, 2}, {8, 0}}) {
    SCOPED_TRACE(testing::Message() << radius << " wide, seen from " << degrees);
    const double radians = degrees * QORDegreeToRadian;
    view->GetGenerationData()->SetPlane({{0, 0, 0}, {std::cos(radians), std::sin(radians), 0}, {0, 0, 1}});
    ChangeTurned({0, 0, 1, double(radius), 0, 1, double(radius), 20, 1, 15, 20, 1, 12, 40, 1, 0, 40});
    EXPECT_NEAR(ValueOf(inside), flank, 1e-6);
    EXPECT_NEAR(ValueOf(across), flank, 1e-6);
  }
}

// Its shoulders are circles there, one in the other or beside it.
TEST_F(TurnedPart, HasNoLengthOnEnd) {
  view = ShowTurned(shaft, Sheet::Front());
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORILinkableObject_var(turned)->GetDocument());
  QORPartBuilder::AddPad(tool, {{0, 0, 28}, {1, 0, 0}, {0, 1, 0}}, {5, 2, 0, 3}, 10);
  Sheet::Update(view);
  const QORIDrwDimDimension_var length = Create(DrwDimDistance, {{{8, 0}}, {{5, 28}}}, {-20, 10}),
                                toPin = Create(DrwDimDistance, {{{8, 0}}, {{4, 38}}}, {-30, 10});
  ASSERT_TRUE(length && toPin);
  for (const bool isOnEnd : {false, true, false}) {
    ASSERT_EQ(view->GetGenerationData()->SetPlane(isOnEnd ? Sheet::Top() : Sheet::Front()), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [dimension, value] : {std::pair(length, 28), {toPin, 38}}) {
      EXPECT_EQ(IsMarked(dimension), isOnEnd);
      EXPECT_NEAR(ValueOf(dimension), value, 1e-6);
    }
  }
}

TEST_F(TurnedPart, LooksTheSameFromAllAround) {
  const double bend = 3 * (1 - std::sqrt(0.5));
  const QORRawColldouble flange{0, 0,         1,        20, 0,  1, 20, 8,  1, 13, 8,
                                2, 10 + bend, 8 + bend, 10, 11, 1, 10, 20, 1, 0,  20};
  for (const double degrees : {0, 30, 45, 90, 200}) {
    SCOPED_TRACE(degrees);
    const double radians = degrees * QORPI / 180;
    view = ShowTurned(flange, {{0, 0, 0}, QORMathVector(std::cos(radians), std::sin(radians), 0), {0, 0, 1}});
    for (const double side : {-1, 1}) {
      const QORMathPoint2D middle(side * (10 + bend), 8 + bend);
      EXPECT_TRUE(FindItem(middle)) << "the outline of the fillet";
      EXPECT_NEAR(ValueOf(Create(DrwDimRadius, {{middle}}, {side * 30, 20})), 3, 1e-6);
    }
  }
}

// A round pin that stands on the plate: its outline is two lines that no edge of the part shows.
TEST_F(TurnedPart, OfAnOutlineSeenAslantFollowsThePartOrIsMarked) {
  const QORISpecObject_var pin =
      QORPartBuilder::AddPad(plate.tool, QORMathPlane({0, 0, 10}, {1, 0, 0}, {0, 1, 0}), {5, 50, 50, 4}, 40);
  view = sheet.Show(plate.GetRoot(), {{0, 0, 0}, {1, 0, 0}, {0, 0.6, 0.8}});
  const double middle = 0.6 * 50 + 0.8 * 30;
  const Pick side{{0, 0.6 * 20}}, left{{46, middle}}, right{{54, middle}};
  const struct {
    const char* what;
    QORIDrwDimDimension_var dimension;
    double before, after;
  } cases[] = {{"from side to side", Create(DrwDimDistance, {left, right}, {50, 100}), 8, 14},
               {"from the plate's side", Create(DrwDimDistance, {side, left}, {20, 100}), 46, 43},
               {"to the axis", Create(DrwDimDistance, {side, {{46, middle}, AnnPickAxis}}, {20, 100}), 50, 50}};
  for (const auto& [what, dimension, before, after] : cases) {
    ASSERT_TRUE(dimension) << what;
    EXPECT_NEAR(dimension->GetValue()->GetValue(), before, 1e-6) << what;
  }
  QORFields(pin).SetReals("Profile", {5, 50, 50, 7});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (const auto& [what, dimension, before, after] : cases) {
    if (IsMarked(dimension)) continue;
    EXPECT_NEAR(dimension->GetValue()->GetValue(), after, 1e-6) << what << ", after the pin became 14 wide";
  }
}

// Aslant the sides of a cone don't lie opposite each other: it turns away from the viewer before or behind its middle.
TEST_F(TurnedPart, OfAConeSeenAslantFollowsItsSides) {
  constexpr double up = 0.8, away = 0.6;  // how much of the height is seen, and of the depth
  struct Cone {
    double bottom, top, height;
    QORMathPoint2D GetSide(double radius, double z) const {
      const double behind = (bottom - top) / height * away / up;
      return {std::sqrt(1 - behind * behind) * radius, away * behind * radius + up * z};
    }
    QORMathPoint2D GetLower() const { return GetSide(bottom, 0); }
    QORMathPoint2D GetUpper() const { return GetSide(top, height); }
    double GetHalfAngle() const {
      const QORMathVector2D side = GetUpper() - GetLower();
      return std::atan(-side.x / side.y);
    }
    QORRawColldouble GetProfile() const { return {0, 0, 1, bottom, 0, 1, top, height, 1, 0, height}; }
  };
  const Cone before{20, 10, 30}, after{25, 8, 40};
  view = ShowTurned(before.GetProfile(), {{0, 0, 0}, {1, 0, 0}, {0, away, up}});
  const QORMathPoint2D middle = before.GetLower() + (before.GetUpper() - before.GetLower()) / 2;
  const Pick right{middle}, left{{-middle.x, middle.y}}, axis{middle, AnnPickAxis};
  const QORIDrwDimDimension_var length = Create(DrwDimLength, {left}, {-40, 20}),
                                angle = Create(DrwDimAngle, {left, right}, {0, 5}),
                                half = Create(DrwDimAngle, {axis, right}, {5, 5});
  const auto expect = [&](const Cone& cone) {
    EXPECT_NEAR(ValueOf(length), cone.GetLower().DistanceTo(cone.GetUpper()), 1e-6);
    EXPECT_NEAR(ValueOf(angle), 2 * cone.GetHalfAngle(), 1e-6);
    EXPECT_NEAR(ValueOf(half), cone.GetHalfAngle(), 1e-6);
  };
  expect(before);
  ChangeTurned(after.GetProfile());
  expect(after);
}

// A section in the flat sides of half a shaft shows their six outer borders, which meet at the corners.
TEST_F(TurnedPart, IsMeasuredOnTheLineThatWasPickedAtACorner) {
  view = ShowTurned(shaft, Sheet::Front(), QORPI);
  Cut(0);
  std::vector<std::pair<QORIDrwDimDimension_var, double>> lengths;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
    const QORMathPoint2D start = drawn.GetStartPoint(), end = drawn.GetEndPoint(), place(40, 40);
    for (const QORMathPoint2D& corner : {start, end}) {
      QORAnn3D2DSelection pick(view, item, nullptr, &corner, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
      QORAnn2DType type;
      EXPECT_EQ(pick.Compute2DType(type), S_OK);
      lengths.emplace_back(QORDrwDimFactory(view).CreateDrwDimension(DrwDimLength, {&pick}, &place.x,
                                                                     DrwDimProjectedMeasure, DrwDimProjectedRep,
                                                                     nullptr, QORDrwDimFactory::Associative, 0, false),
                           start.DistanceTo(end));
      ASSERT_TRUE(lengths.back().first);
      EXPECT_NEAR(ValueOf(lengths.back().first), lengths.back().second, 1e-6) << start.x << ' ' << start.y;
    }
  }
  EXPECT_EQ(lengths.size(), 12u);

  constexpr double growth = 1.5;
  ChangeTurned({0, 0, 1, growth * 10, 0, 1, growth * 10, growth * 20, 1, growth * 6, growth * 28, 1, 0, growth * 28});
  for (const auto& [dimension, before] : lengths)
    if (!IsMarked(dimension)) {
      EXPECT_NEAR(ValueOf(dimension), growth * before, 1e-6);
    }
}

// A taper that widens in place of narrowing: its side meets the axis at the other end.
TEST_F(TurnedPart, HasTheAngleOfItsTaperWhicheverWayThatLeads) {
  view = ShowTurned({0, 0, 1, 20, 0, 1, 20, 20, 1, 18, 40, 1, 0, 40}, Sheet::Front());
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{19, 30}, AnnPickAxis}, {{19, 30}}}, {10, 60});
  for (const double top : {18, 23, 16, 24, 18}) {
    ChangeTurned({0, 0, 1, 20, 0, 1, 20, 20, 1, top, 40, 1, 0, 40});
    EXPECT_NEAR(ValueOf(angle), std::atan(std::abs(top - 20) / 20), 1e-6) << top;
  }
}

// The borders of a step, from the axis of a part of a turn: they run inwards where the step leads inwards.
TEST_F(TurnedPart, HasTheAngleOfItsTurnWhicheverWayAStepLeads) {
  const auto getProfile = [](double step) -> QORRawColldouble {
    return {0, 0, 1, 10, 0, 1, 10, 10, 1, step, 10, 1, step, 20, 1, 0, 20};
  };
  constexpr double turn = 2;
  view = ShowTurned(getProfile(16), Sheet::Top(), turn);
  std::vector<std::unique_ptr<QORAnn3D2DSelection>> borders;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const std::unique_ptr<QORAnnLine2D> line(QORAnn2DGeometry(item, QORAnnConfiguration::AnnGvqConfig).AsLine());
    if (!line || line->IsPoint()) continue;
    const QORMathPoint2D start = line->GetStartPoint().AsPoint(), end = line->GetEndPoint().AsPoint();
    if (std::abs(std::min(start.DistanceTo({}), end.DistanceTo({})) - 10) > 1e-6) continue;
    const QORMathPoint2D middle = start + 0.5 * (end - start);
    borders.push_back(std::make_unique<QORAnn3D2DSelection>(view, item, nullptr, &middle, AnnPickElement,
                                                            QORAnnConfiguration::AnnGvqConfig));
    QORAnn2DType type;
    EXPECT_EQ(borders.back()->Compute2DType(type), S_OK);
  }
  ASSERT_EQ(borders.size(), 2u);
  const QORMathPoint2D first = borders[0]->GetPoint().AsPoint(), second = borders[1]->GetPoint().AsPoint(),
                       place = QORMathPoint2D() + ((first - QORMathPoint2D()) + (second - QORMathPoint2D()));
  const QORIDrwDimDimension_var angle = QORDrwDimFactory(view).CreateDrwDimension(
      DrwDimAngle, {borders[0].get(), borders[1].get()}, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
      QORDrwDimFactory::Associative, 0, false);
  for (const double step : {16, 6, 14}) {
    ChangeTurned(getProfile(step));
    EXPECT_NEAR(ValueOf(angle), turn, 1e-6) << step;
  }
}

// On a slim leg the circle of a bead reaches over the axis.
TEST_F(TurnedPart, HasTheMiddleOfABeadHoweverSlimItsLegIs) {
  constexpr double start = 30, width = 12, height = 3, crest = start + width / 2;
  const auto draw = [](double radius) {
    return QORRawColldouble{
        0, 0,      1,  radius, 0, 1, radius, start, 2, radius + height, crest, radius, start + width,
        1, radius, 60, 1,      0, 60};
  };
  for (const auto& [before, after] : {std::pair{20., 8.}, {8., 20.}, {8., 7.}}) {
    SCOPED_TRACE(testing::Message() << "radius " << before << ", then " << after);
    view = ShowTurned(draw(before), Sheet::Front());
    const QORMathPoint2D top(before + height, crest);
    const QORIDrwDimDimension_var place = Create(DrwDimDistance, {{{1, 0}}, {top, AnnPickAxis}}, {40, 10}),
                                  bend = Create(DrwDimRadius, {{top}}, {40, 50});
    const QORIDrwLeader_var note = WriteNote(view, top, FindItem(top));
    Expect(place, crest);
    ChangeTurned(draw(after));
    Expect(place, crest);
    Expect(bend, (width * width / 4 + height * height) / (2 * height));
    EXPECT_NEAR(note->GetPoint(1).DistanceTo({after + height, crest}), 0, 1e-6);
  }
}

// Where a half-round bead meets its shoulder, their edge is smooth, and rounding must not decide whether there is a
// line.
TEST_F(TurnedPart, ShowsTheShoulderOfAHalfRoundBeadAndKeepsItsNotes) {
  constexpr double start = 208.9, width = 9.4, bead = 24.9, neck = 22.8, shoulder = start + width;
  const auto draw = [](double times, bool isFromOtherEnd) {
    const double r = times * bead, n = times * neck, low = times * start, high = times * shoulder,
                 crest = r + times * width / 2, middle = (low + high) / 2, end = high + 50;
    return isFromOtherEnd
               ? QORRawColldouble{0, end, 1, n, end, 1, n, high, 1, r, high, 2, crest, middle, r, low, 1, r, 0, 1, 0, 0}
               : QORRawColldouble{0, 0,    1, r, 0,    1, r, low, 2, crest, middle,
                                  r, high, 1, n, high, 1, n, end, 1, 0,     end};
  };
  const QORMathPoint2D tip((bead + neck) / 2, shoulder);
  for (const double times : {0.9, 1.2})
    for (const bool isFromOtherEnd : {false, true})
      for (const bool isExchanged : {false, true}) {
        SCOPED_TRACE(testing::Message() << times << (isFromOtherEnd ? " the other way" : "")
                                        << (isExchanged ? ", exchanged" : ""));
        view = ShowTurned(draw(1, false), Sheet::Front());
        QORIDrawItem_var line;
        for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
          if (item->GetShowMode() == 'v' && QORGetDistance(item, tip) < 1e-6) line = item;
        ASSERT_TRUE(line);
        const QORIDrwLeader_var note = WriteNote(view, tip, line);
        const QORRawColldouble next = draw(times, isFromOtherEnd);
        if (isExchanged) {
          QORDocument* const document = QORPartBuilder::CreatePart("Next");
          QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(), next, QOR2PI);
          ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), document->GetDocId()), S_OK);
          QORUpdateContainer(sheet.GetContainer());
        } else {
          ChangeTurned(next);
        }
        EXPECT_NEAR(note->GetPoint(1).y, times * shoulder, 1e-6);
        EXPECT_LT(note->GetPoint(1).x, times * bead + 1e-6);
      }
}

// Where the profile turns back along its axis, the view from the side shows a line from one side to the other.
TEST_F(TurnedPart, IsMeasuredAcrossItsCrest) {
  const auto getProfile = [](double radius, double height) -> QORRawColldouble {
    return {radius - 10, 0,      4,          6,          radius - 8, height / 2, radius - 4,  height - 2,
            radius,      height, radius + 4, height - 2, radius + 8, height / 2, radius + 10, 0};
  };
  const QORRawColldouble profile = getProfile(30, 12);
  view = ShowTurned(profile, Sheet::Front());
  for (const double x : {-29.0, 0.0, 15.0}) {
    SCOPED_TRACE(x);
    ChangeTurned(profile);
    const QORIDrwDimDimension_var width = Create(DrwDimLength, {{{x, 12}}}, {0, 40}),
                                  height = Create(DrwDimDistance, {{{x, 0}}, {{x, 12}}}, {60, 5});
    EXPECT_NEAR(ValueOf(width), 60, 1e-6);
    EXPECT_NEAR(ValueOf(height), 12, 1e-6);
    ChangeTurned(getProfile(35, 16));
    EXPECT_NEAR(ValueOf(width), 70, 1e-6);
    EXPECT_NEAR(ValueOf(height), 16, 1e-6);
  }
  // Cut there, each side is one curve from rim to rim, whichever is picked.
  ChangeTurned(profile);
  Cut(0);
  for (const double side : {-1, 1}) EXPECT_NEAR(ValueOf(Create(DrwDimLength, {{{side * 30, 12}}}, {0, 40})), 20, 1e-6);
}

// Only the flat tells one side of a disc from the other. It may be cut on the other one as well.
TEST_F(TurnedPart, IsMeasuredAtTheSameSideOfAHoleWhereverItsFlatIsCut) {
  view = ShowTurned({0, 0, 1, 40, 0, 1, 40, 10, 1, 0, 10}, Sheet::Front());
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORILinkableObject_var(turned)->GetDocument());
  for (const double x : {-15, 15}) QORPartBuilder::AddHole(tool, {x, 0, 10}, {0, 0, -1}, 10, 10);
  const QORISpecObject_var flat = QORPartBuilder::AddPad(tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}},
                                                         {30, -50, 1, 50, -50, 1, 50, 50, 1, 30, 50}, 12, 1);
  Sheet::Update(view);
  const QORIDrwDimDimension_var distance = Create(DrwDimDistance, {{{-10, 5}, AnnPickAxis}, {{20, 5}}}, {0, 30});
  Expect(distance, 35);
  for (const auto& [way, height] : {std::pair(-1., 11.), {1., -1.}}) {
    Lay(flat, QORMathPlane({0, 0, height}, {way, 0, 0}, {0, 1, 0}));
    Expect(distance, 35);
  }
}

TEST_F(Sleeve, HasItsDiametersWhereASectionCutsIt) {
  for (const bool isCut : {false, true}) {
    SCOPED_TRACE(isCut ? "section" : "view");
    if (isCut) {
      view = sheet.Show(QORPartBuilder::GetRoot(document), QORMathPlane({0, 0, 0}, {1, 0, 0}, {0, 0, 1}));
      Sheet::Cut(view, {-5, 0, 55, 0});
    }
    EXPECT_NEAR(ValueOf(Create(DrwDimDiameterCylinder, {{{35, 5}}}, {60, 0})), 10, 1e-6) << "one side of the bore";
    EXPECT_NEAR(ValueOf(Create(DrwDimDiameterCylinder, {{{35, 5}}, {{35, -5}}}, {60, 0})), 10, 1e-6) << "both sides";
    EXPECT_NEAR(ValueOf(Create(DrwDimDiameterCylinder, {{{10, 20}}}, {-10, 0})), 40, 1e-6) << "outside";
  }
}

TEST_F(Sleeve, HasADimensionOfItsChamfer) {
  for (const double side : {1, -1}) {
    SCOPED_TRACE(side);
    const QORIDrwDimDimension_var chamfer =
        Create(DrwDimChamfer, {{{47, 18 * side}}, {{35, 20 * side}}, {{50, 12 * side}}}, {60, 30 * side});
    ASSERT_TRUE(chamfer);
    EXPECT_NEAR(chamfer->GetValue()->GetValue(), 5, 1e-6);
    SetChamfer(7);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(chamfer->GetValue()->GetValue(), 7, 1e-6);
    SetChamfer(5);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  }
}

// The second line of the profile leaves the axis at another angle: its half is turned into the plane of the first one.
TEST_F(Sleeve, HasTheSameChamferOnBothSidesOfAnAlignedSection) {
  view = sheet.Show(QORPartBuilder::GetRoot(document), {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}});
  const double start[] = {60, 0}, axis[] = {0, 0}, ends[][2] = {{-30, -50}, {-50, -30}};
  const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
  profile->CreateLine(start, axis);
  const QORISpecObject_var second = profile->CreateLine(axis, ends[0]);
  Sheet::Update(view);
  std::vector<QORIDrwDimDimension_var> chamfers;
  for (const double side : {1, -1})
    chamfers.push_back(
        Create(DrwDimChamfer, {{{18 * side, 47}}, {{20 * side, 35}}, {{12 * side, 50}}}, {30 * side, 60}));
  for (const double* end : ends) {
    QORSketchServices::SetLine(second, axis, end);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const QORIDftDimChamfer_var chamfer : chamfers) {
      ASSERT_TRUE(chamfer);
      double lengths[2] = {};
      EXPECT_EQ(chamfer->GetChamferValues(&lengths[0], &lengths[1]), S_OK);
      EXPECT_NEAR(lengths[0], 5, 1e-6);
      EXPECT_NEAR(lengths[1], 5, 1e-6);
    }
  }
}

TEST_F(Sleeve, ShowsTheRoundEndOfAKeywayAsAnArc) {
  QORPartBuilder::AddPad(tool, QORMathPlane({0, 0, 15}, {1, 0, 0}, {0, 1, 0}),
                         {10, -4, 1, 30, -4, 2, 34, 0, 30, 4, 1, 10, 4, 2, 6, 0, 10, -4}, 10, 1);
  Sheet::Update(view);
  EXPECT_NEAR(ValueOf(Create(DrwDimRadius, {{{34, 0}}}, {45, 30})), 4, 1e-6);
  EXPECT_NEAR(ValueOf(Create(DrwDimDistance, {{{34, 0}, AnnPickAxis}, {{6, 0}, AnnPickAxis}}, {20, 30})), 20, 1e-6);
}

// The line of a section may end inside the part: the view shows all of it, and so do its dimensions.
TEST_F(Sleeve, IsMeasuredBeyondTheEndsOfItsSection) {
  const struct {
    const char* what;
    std::vector<double> joints;  // along the axis
  } cases[] = {{"one line", {10, 30}}, {"one line backwards", {30, 10}}, {"two lines", {10, 20, 30}}};
  for (const auto& [what, joints] : cases) {
    SCOPED_TRACE(what);
    SetChamfer(5);
    view = sheet.Show(QORPartBuilder::GetRoot(document), QORMathPlane());
    const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
    for (std::size_t i = 1; i < joints.size(); ++i) {
      const double start[] = {joints[i - 1], 0}, end[] = {joints[i], 0};
      profile->CreateLine(start, end);
    }
    Sheet::Update(view);
    const QORIDrwDimDimension_var length = Create(DrwDimDistance, {{{0, 7}}, {{50, 7}}}, {25, -30}),
                                  bore = Create(DrwDimDistance, {{{50, 7}}, {{20, 2}}}, {25, -40}),
                                  end = Create(DrwDimLength, {{{40, 20}}}, {25, 30});
    const double start = joints.size() == 2 ? 0 : joints[1];  // each line of a profile cuts its own share
    EXPECT_NEAR(ValueOf(length), 50, 1e-6);
    EXPECT_NEAR(ValueOf(bore), 30, 1e-6);
    EXPECT_NEAR(ValueOf(end), 45 - start, 1e-6);
    QORFields(shaft).SetReals("Profile", {0, 0, 1, 20, 0, 1, 20, 56, 1, 16, 60, 1, 0, 60});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(ValueOf(length), 60, 1e-6);
    EXPECT_NEAR(ValueOf(bore), 40, 1e-6);
    EXPECT_NEAR(ValueOf(end), 56 - start, 1e-6);
  }
}

// Measured up to the shoulder that its edge was, the chamfer of the pin would be 13.
TEST_F(Sleeve, HasAnotherChamferOnceAPinIsAddedToItsEnd) {
  for (const bool isCut : {false, true}) {
    SCOPED_TRACE(isCut ? "section" : "view");
    SetChamfer(5);
    view = sheet.Show(QORPartBuilder::GetRoot(document), QORMathPlane());
    if (isCut) Sheet::Cut(view, {-5, 0, 75, 0});
    const Pick bevel{{47.5, 17.5}}, end{{50, 10}}, side{{20, 20}};
    std::vector<QORIDrwDimDimension_var> chamfers;
    for (const std::vector<Pick>& picks : {std::vector{bevel, side, end}, {bevel, end, side}, {bevel, side}})
      chamfers.push_back(Create(DrwDimChamfer, picks, {60, 30}));
    QORFields(shaft).SetReals("Profile", {0, 0, 1, 20, 0, 1, 20, 50, 1, 12, 50, 1, 12, 65, 1, 7, 70, 1, 0, 70});
    QORUpdateContainer(sheet.GetContainer());
    for (const QORIDrwDimDimension_var& chamfer : chamfers) {
      EXPECT_TRUE(IsMarked(chamfer));
      EXPECT_NEAR(ValueOf(chamfer), 5, 1e-6) << "as it was";
    }
    SetChamfer(4);
    for (const QORIDrwDimDimension_var& chamfer : chamfers) Expect(chamfer, 4);
  }
}

// Holes and bosses that end aslant, in a step, or at a slot: what is measured to their walls lies on what is left of
// them.
#include <algorithm>
#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/features/link_services.h"
#include "host/runtime/system.h"
#include "interfaces/dimension_line.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

constexpr double tolerance = 1e-6, thickness = 10;

class CutRoundFace : public PartDimension {
 protected:
  // From the left side of the plate, or from its lower face, to the end of the wall that is nearer to the pick.
  QORIDrwDimDimension_var MeasureTo(const QORMathPoint2D& pick, QORDrwDimMeasuringMode mode) const {
    const Pick from{mode == DrwDimXMeasure ? QORMathPoint2D(0, 5) : QORMathPoint2D(10, 0)};
    const QORIDrwDimDimension_var made = Create(DrwDimDistance, {from, {pick}}, {-20, -20});
    if (made) made->GetDimensionLine()->SetLineMode(mode, nullptr);
    return made;
  }
};

}  // namespace

TEST_F(CutRoundFace, IsMeasuredToTheEndOfASlantedHole) {
  constexpr double diameter = 6, top = 45;
  const QORISpecObject_var hole = QORPartBuilder::AddHole(plate.tool, {}, {0, 0, -1}, diameter, 45);
  const auto slant = [&](double radians) {
    const QORMathVector down(std::sin(radians), 0, -std::cos(radians));
    const QORMathPoint start = QORMathPoint(top, 30, thickness) - 10 * down;
    QORFields(hole).SetReals("Origin", {start.x, start.y, start.z});
    QORFields(hole).SetReals("Direction", {down.x, down.y, down.z});
  };
  const auto getWall = [](double radians, int side, double height) {
    return top + side * diameter / 2 / std::cos(radians) + (thickness - height) * std::tan(radians);
  };
  slant(0.2);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  std::vector<QORIDrwDimDimension_var> made;
  for (const int side : {-1, 1}) made.push_back(MeasureTo({getWall(0.2, side, 1), 1}, DrwDimXMeasure));
  for (const double radians : {0.2, 0.5, 0.35}) {
    slant(radians);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const int side : {0, 1}) Expect(made[side], getWall(radians, side ? 1 : -1, 0));
  }
}

// The bore ends askew: beyond the end of one wall, that of the other one is nearer.
TEST_F(CutRoundFace, KeepsItsNotesOnTheirWallWhenASlantingBoreGetsSteeper) {
  constexpr double radius = 1.5, start = 10;
  const auto getWay = [](double degrees) {
    return QORMathVector2D(std::cos(degrees * QORDegreeToRadian), std::sin(degrees * QORDegreeToRadian));
  };
  const QORMathVector2D shallow = getWay(12);
  const QORISpecObject_var bore =
      QORPartBuilder::AddHole(plate.tool, {start, 45, 0}, {shallow.x, 0, shallow.y}, 2 * radius, 100);
  const QORIView_var whole = sheet.Show(plate.GetRoot(), Sheet::Front()),
                     section = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(section, {-20, 45, 120, 45});
  std::vector<std::pair<QORIDrwLeader_var, double>> notes;  // with their way from the axis
  for (const QORIView_var& shown : {whole, section})
    for (const double side : {-radius, radius}) {
      view = shown;
      const QORMathPoint2D tip = QORMathPoint2D(start, 0) + 35 * shallow + side * Turned(shallow);
      notes.emplace_back(WriteNote(view, tip, FindItem(tip)), side);
    }
  for (const double degrees : {25, 60, 12}) {
    const QORMathVector2D way = getWay(degrees);
    QORFields(bore).SetReals("Direction", {way.x, 0, way.y});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [note, side] : notes)
      EXPECT_NEAR((note->GetPoint(1) - QORMathPoint2D(start, 0)) * Turned(way), side, tolerance) << degrees;
  }
}

// Beside its axis that is one curve, which lies on both sides.
TEST_F(CutRoundFace, IsMeasuredToEitherEndOfACountersinkInASection) {
  constexpr double middle = 48, beside = 4;
  const auto getProfile = [](double radius) {
    return std::vector<double>{0, 2, 1, 3, 2, 1, radius, thickness, 1, radius, 20, 1, 0, 20};
  };
  const QORISpecObject_var sink = QORPartBuilder::AddShaft(plate.tool, {{middle, 30, 0}, {1, 0, 0}, {0, 0, 1}},
                                                           {0, 0, 1, 1, 0, 1, 1, 1}, QOR2PI, 1);
  QORFields(sink).SetReals("Profile", getProfile(9));
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-10, 30 + beside, 110, 30 + beside});
  const auto getPlace = [](int side, double radius) {
    return middle + side * std::sqrt(radius * radius - beside * beside);
  };
  std::vector<QORIDrwDimDimension_var> made;
  for (const int side : {-1, 1}) made.push_back(MeasureTo({getPlace(side, 8.25), 9}, DrwDimXMeasure));
  for (const double radius : {9, 10, 8}) {
    QORFields(sink).SetReals("Profile", getProfile(radius));
    for (const int side : {0, 1}) Expect(made[side], getPlace(side ? 1 : -1, radius));
  }
}

TEST_F(CutRoundFace, IsMeasuredToTheStepOfABoss) {
  constexpr double middle = 48, radius = 8, height = 20;
  QORPartBuilder::AddPad(plate.tool, {{middle, 45, thickness}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, radius}, height);
  const QORISpecObject_var step = QORPartBuilder::AddPad(plate.tool, {{middle, 30, 22}, {1, 0, 0}, {0, 1, 0}},
                                                         {0, 0, 1, 12, 0, 1, 12, 28, 1, 0, 28}, 20, 1);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORMathPoint2D left(middle - radius, 29), right(middle + radius, 21);
  const QORIDrwDimDimension_var toTop = MeasureTo(left, DrwDimYMeasure), toStep = MeasureTo(right, DrwDimYMeasure),
                                whole = Create(DrwDimLength, {{left}}, {-20, 20}),
                                stepped = Create(DrwDimLength, {{right}}, {80, 20});
  for (const double level : {22, 26, 15}) {
    QORFields(step).SetReals("Plane", {middle, 30, level, 1, 0, 0, 0, 1, 0});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(toTop, thickness + height);
    Expect(toStep, level);
    Expect(whole, height);
    Expect(stepped, level - thickness);
  }
}

// No circle bounds it there, but the section shows how long it is.
TEST_F(CutRoundFace, IsAsLongAsANozzleThatEndsOnARoundShell) {
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Vessel"));
  const QORISpecObject_var shell = QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 100}, 300);
  const QORMathPlane across({0, 0, 150}, {0, 1, 0}, {0, 0, 1});
  QORPartBuilder::AddPad(tool, across, {5, 0, 0, 30}, 180);
  const QORISpecObject_var cavity = QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 90}, 300, 1);
  QORPartBuilder::AddPad(tool, across, {5, 0, 0, 26}, 180, 1);
  view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(tool)->GetDocument()), Sheet::Front());
  Sheet::Cut(view, {-200, 0, 200, 0});
  const QORIDrwDimDimension_var outside = Create(DrwDimLength, {{{140, 180}}}, {140, 200}),
                                inside = Create(DrwDimLength, {{{140, 124}}}, {140, 100});
  for (const double radius : {100, 110, 95}) {
    QORFields(shell).SetReals("Profile", {5, 0, 0, radius});
    QORFields(cavity).SetReals("Profile", {5, 0, 0, radius - 8});
    Expect(outside, 180 - radius);
    Expect(inside, 188 - radius);
  }
}

TEST_F(CutRoundFace, IsMeasuredToTheSameWallOfAHoleThatASlotCrosses) {
  const QORIDrwDimDimension_var toUpper = Create(DrwDimDistance, {{{20, 0}}, {{70, 40}}}, {-20, 20}),
                                toLower = Create(DrwDimDistance, {{{20, 0}}, {{70, 20}}}, {-30, 10});
  QORPartBuilder::AddPad(plate.tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}}, {55, 27, 1, 85, 27, 1, 85, 31, 1, 55, 31}, 15,
                         1);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  Expect(toUpper, 40);
  Expect(toLower, 20);
}

// The slot leaves an arc that ends just at its side.
TEST_F(CutRoundFace, IsMeasuredToItsSideWhereverAnArcEnds) {
  const QORISpecObject_var slot = AddBox({-5, -5}, {50, 30}, -5, 15, 1);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORIDrwDimDimension_var wall = Create(DrwDimDistance, {{{100, 50}}, {{31, 30}}}, {50, 80});
  ASSERT_TRUE(wall);
  const struct {
    double upTo;
    bool isThere;
  } cases[] = {{30, true}, {27, true}, {33, false}, {28, true}};
  for (const auto& [upTo, isThere] : cases) {
    SCOPED_TRACE(upTo);
    QORFields(slot).SetReals("Profile", {-5, -5, 1, 50, -5, 1, 50, upTo, 1, -5, upTo});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_EQ(!IsMarked(wall), isThere);
    EXPECT_NEAR(wall->GetValue()->GetValue(), 69, tolerance);
  }
}

TEST_F(CutRoundFace, ShowsOfARingWhatIsLeftOfIt) {
  constexpr double middle = 48, major = 8, minor = 2, outer = major + minor;
  const double slant = minor * std::sqrt(0.5);
  constexpr int line = 1, arc = 2;
  QORPartBuilder::AddShaft(
      plate.tool, {{middle, 30, thickness}, {1, 0, 0}, {0, 0, 1}},
      {0, -2, line, major, -2, line, major, 0, arc, major + slant, minor - slant, major, 2 * minor, line, 0, 2 * minor},
      QOR2PI);
  const QORISpecObject_var cut = QORPartBuilder::AddPad(plate.tool, {{middle, 10, 10.5}, {1, 0, 0}, {0, 1, 0}},
                                                        {2, 0, 1, 14, 0, 1, 14, 40, 1, 2, 40}, 20, 1);
  for (const double turn : {0.0, 0.3, 0.9}) {  // the edge of the cut is bent in space, but drawn as a line
    const QORMathPlane turned({}, {std::cos(turn), std::sin(turn), 0}, {-std::sin(turn), std::cos(turn), 0});
    view = sheet.Show(plate.GetRoot(), turned);
    QORMathPoint2D onEdge;
    turned.Project({middle + 2, 21.5, thickness}, onEdge.x, onEdge.y);
    ASSERT_TRUE(FindItem(onEdge));
    EXPECT_FALSE(Create(DrwDimRadius, {{onEdge}}, {90, 90})) << turn;
    const QORIDrwDimDimension_var length = Create(DrwDimLength, {{onEdge}}, {90, 90});
    Expect(length, std::sqrt(outer * outer - 4) - std::sqrt(major * major - 4));
    QORDeleteFeature(length);
  }
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrwDimDimension_var around = Create(DrwDimLengthCircular, {{{middle - outer, 30}}}, {20, 90});
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const auto getTurn = [](double height) { return std::acos(1 - height / minor); };
  const QORMathPoint2D atFoot(middle + major + minor * std::sin(getTurn(0.2)), thickness + 0.2);
  const QORIDrwDimDimension_var foot = Create(DrwDimLengthCircular, {{atFoot}}, {90, 40});
  for (const auto& [from, height] : {std::pair(2.0, 0.5), {4.0, 0.5}, {4.0, 1.5}}) {
    QORFields(cut).SetReals("Profile", {from, 0, 1, 14, 0, 1, 14, 40, 1, from, 40});
    QORFields(cut).SetReals("Plane", {middle, 10, thickness + height, 1, 0, 0, 0, 1, 0});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(around, 2 * outer * (QORPI - std::acos(from / outer)));
    Expect(foot, minor * getTurn(height));
  }
}

// Of the rim of a bore that runs through the shoulder of a shaft, each face of that has an arc.
TEST_F(CutRoundFace, HasTheRadiusOfItsBoreHoweverShortItsRimIs) {
  constexpr double radius = 4, fillet = 3;
  const double slant = fillet * (1 - std::sqrt(0.5));
  QORDocument* document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddShaft(
      tool, {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}},
      {0, 0, 1, 15, 0, 1, 15, 40 - fillet, 3, 15 + slant, 40 - slant, 15 + fillet, 40, 1, 25, 40, 1, 25, 80, 1, 0, 80},
      QOR2PI);
  const QORISpecObject_var bore = QORPartBuilder::AddHole(tool, {39, -60, 0}, {0, 1, 0}, 2 * radius, 120);
  const auto listRims = [&] {
    std::vector<QORMathPoint2D> middles;
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORPCurve_var rim = item->GetGeometry();
      QORListPtrQORFace faces;
      item->GetFaces(faces);
      const auto isOfBore = [&](QORFace* face) {
        const QORCylinder_var cylinder = face->GetSurface();
        return cylinder && std::abs(cylinder->GetRadius() - radius) < tolerance;
      };
      if (rim && !QORPLine_var(rim) && std::any_of(faces.begin(), faces.end(), isOfBore))
        middles.push_back(rim->EvalUV(0.5 * (rim->GetLimits().low + rim->GetLimits().high)));
    }
    return middles;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  const std::vector<QORMathPoint2D> arcs = listRims();
  EXPECT_GE(arcs.size(), 6u);
  for (const QORMathPoint2D& arc : arcs) Expect(Create(DrwDimRadius, {{arc}}, {60, 40}), radius);

  // From aslant, short ones lie near other circles.
  QORFields(bore).SetReals("Origin", {42, -60, 4});
  view = sheet.Show(QORPartBuilder::GetRoot(document), {{}, {1, 0, 0}, {0, 0.988, 0.156}});
  const std::vector<QORMathPoint2D> aslant = listRims();
  EXPECT_GE(aslant.size(), 6u);
  for (const QORMathPoint2D& arc : aslant)
    for (const QORDrwDimType kind : {DrwDimRadius, DrwDimDiameter}) EXPECT_FALSE(Create(kind, {{arc}}, {60, 40}));
}

// From the side, the end of a keyway is a flat bend near some circle, which has another centre.
TEST_F(CutRoundFace, HasNoSizesOfAKeywayThatIsSeenFromTheSideByNow) {
  constexpr double radius = 30, depth = 5;
  constexpr int line = 1, arc = 2;
  QORDocument* document = QORPartBuilder::CreatePart("Spindle");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}},
                           {0, 0, line, radius, 0, line, radius, 120, line, 0, 120}, QOR2PI);
  const QORISpecObject_var keyway = QORPartBuilder::AddPad(
      tool, {{60, 0, radius - depth}, {1, 0, 0}, {0, 1, 0}},
      {-25, -5, line, 25, -5, arc, 30, 0, 25, 5, line, -25, 5, arc, -30, 0, -25, -5}, 2 * depth, 1);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const QORIDrwDimDimension_var centres =
                                    Create(DrwDimDistance, {{{30, 0}, AnnPickAxis}, {{90, 0}, AnnPickAxis}}, {60, 50}),
                                width = Create(DrwDimDistance, {{{60, -5}}, {{60, 5}}}, {60, 20});
  Expect(centres, 50);
  Expect(width, 10);
  Lay(keyway, {{60, radius - depth, 0}, {1, 0, 0}, {0, 0, -1}});
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(centres)) << centres->GetValue()->GetValue();
  EXPECT_TRUE(IsMarked(width)) << width->GetValue()->GetValue();
}

TEST_F(CutRoundFace, HasNoHeightOfADomeWhoseTopIsGone) {
  constexpr double middle = 48, radius = 8, slant = 5.65685424949238;
  constexpr int line = 1, arc = 2;
  QORPartBuilder::AddShaft(plate.tool, {{middle, 30, thickness}, {1, 0, 0}, {0, 0, 1}},
                           {0, -2, line, radius, -2, line, radius, 0, arc, slant, slant, 0, radius}, QOR2PI);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORMathPoint2D onDome(middle + 4.8, thickness + 6.4);
  const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{10, 0}}, {onDome}}, {-20, 5}),
                                size = Create(DrwDimRadius, {{onDome}}, {90, 40});
  Expect(height, thickness + radius);
  const QORISpecObject_var cut = QORPartBuilder::AddPad(plate.tool, {{middle, 30, thickness + 5}, {1, 0, 0}, {0, 1, 0}},
                                                        {5, 0, 0, 2 * radius}, 20, 1);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_TRUE(IsMarked(height));
  Expect(size, radius);
  QORDeleteFeature(cut);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  Expect(height, thickness + radius);
}

// A slot takes the left side of a hole; the distance to what is left of its rim would be another one.
TEST_F(CutRoundFace, HasNoDistanceToASideThatIsCutAway) {
  constexpr double middle = 70, radius = 10, slot = 6;
  const QORIDrwDimDimension_var left = MeasureTo({middle - radius, 30}, DrwDimXMeasure),
                                right = MeasureTo({middle + radius, 30}, DrwDimXMeasure);
  const auto mill = [&](double from, double to) {
    const double low = 30 - slot / 2, high = 30 + slot / 2;
    return QORPartBuilder::AddPad(plate.tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}},
                                  {from, low, 1, to, low, 1, to, high, 1, from, high}, 15, 1);
  };
  const QORISpecObject_var cut = mill(45, middle);
  const double end = middle - std::sqrt(radius * radius - slot * slot / 4);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORIDrwDimDimension_var toEnd = MeasureTo({end, 30 + slot / 2}, DrwDimXMeasure);
  for (const double size : {radius, radius + 1}) {
    SCOPED_TRACE(size);
    Plate::SetDiameter(plate.right, 2 * size);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_TRUE(IsMarked(left));
    EXPECT_NEAR(left->GetValue()->GetValue(), middle - radius, tolerance);
    Expect(right, middle + size);
    Expect(toEnd, middle - std::sqrt(size * size - slot * slot / 4));
  }
  const QORMathPlane turned({}, {-1, 0, 0}, {0, -1, 0});
  for (const QORMathPlane& plane : {turned, Sheet::Top()}) {
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_TRUE(IsMarked(left));
    Expect(right, middle + radius + 1);
  }
  QORDeleteFeature(cut);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  Expect(left, middle - radius - 1);
  Expect(right, middle + radius + 1);
}

// A cross hole leaves a short arc of a shaft, which lies on one side of the middle alone.
TEST_F(CutRoundFace, HasTheWidthOfTheRingBesideItWhereverThatIsWritten) {
  constexpr double flange = 12, neck = 8, hole = 3;
  constexpr int line = 1;
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  const auto getProfile = [](double radius) {
    return std::vector<double>{0, 0, line, flange, 0, line, flange, 5, line, radius, 5, line, radius, 20, line, 0, 20};
  };
  const QORISpecObject_var shaft = QORPartBuilder::AddShaft(tool, Sheet::Front(), {0, 0, 1, 1, 0, 1, 1, 1}, QOR2PI);
  QORFields(shaft).SetReals("Profile", getProfile(neck));
  QORPartBuilder::AddHole(tool, {30, 0, 12}, {-1, 0, 0}, hole, 60);
  view = sheet.Show(QORPartBuilder::GetRoot(document), {{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}});
  const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;
  const QORMathPoint2D onFlange(0, flange);
  QORMathPoint2D onArc;
  QORIDrawItem_var arc;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
    const QORPCurve_var curve = edges ? item->GetGeometry() : QORGeometry_var();
    if (!curve || curve->IsClosed()) continue;
    const QORCrvLimits limits = curve->GetLimits();
    const QORMathPoint2D middle = curve->EvalUV(0.5 * (limits.low + limits.high));
    if (middle.x > 0 || std::abs(middle.DistanceTo({0, 0}) - neck) > 1e-2) continue;
    arc = item;
    onArc = middle;
  }
  ASSERT_TRUE(arc);
  QORAnn3D2DSelection first(view, FindItem(onFlange), nullptr, &onFlange, AnnPickElement, now),
      second(view, arc, nullptr, &onArc, AnnPickElement, now);
  QORAnn2DType type;
  for (QORAnn3D2DSelection* selection : {&first, &second}) ASSERT_EQ(selection->Compute2DType(type), S_OK);
  std::vector<QORIDrwDimDimension_var> made;
  for (const QORMathPoint2D& place : {QORMathPoint2D(30, -4), {-30, 6}, {0, 30}})
    made.push_back(QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistanceOffset, {&first, &second}, &place.x,
                                                             DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
                                                             QORDrwDimFactory::Associative, 0, false));
  for (const double radius : {neck, 7.0, 8.5}) {
    QORFields(shaft).SetReals("Profile", getProfile(radius));
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const QORIDrwDimDimension_var& width : made) {
      ASSERT_TRUE(width) << QORLog::Lines("error").back();
      EXPECT_NEAR(width->GetValue()->GetValue(), flange - radius, 1e-3);  // the arc is drawn as finely as that
    }
  }
}

// On the rim of a step in a boss, which others are drawn over.
struct StepDimension : CutRoundFace {
  static constexpr double level = 22;
  QORIDrawItem_var FindItem(const QORMathPoint2D& point) const override {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
      const QORCircle_var circle = edges && edges->Size() ? (*edges)[1]->GetCurve() : QORCurve_var();
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (circle && circle->GetCenter().z == level && drawn.GetObject()->DistanceWithPoint(point) < 1e-6) return item;
    }
    return PartDimension::FindItem(point);
  }
};

TEST_F(StepDimension, StaysAtItsSideWhenARibCrossesTheRim) {
  constexpr double radius = 8;
  const QORMathPoint2D middle(48, 30);
  const auto at = [&](double height) { return QORMathPlane({middle.x, middle.y, height}, {1, 0, 0}, {0, 1, 0}); };
  QORPartBuilder::AddPad(plate.tool, at(thickness), {5, 0, 0, radius}, 20);
  QORPartBuilder::AddPad(plate.tool, at(level), {-2, -14, 1, 12, -14, 1, 12, 14, 1, -2, 14}, 20, 1);
  Sheet::Update(view);
  const double slant = radius * std::sqrt(0.5);
  const QORIDrwDimDimension_var toFront = Create(DrwDimDistance, {{{20, 0}}, {middle + QORMathVector2D(slant, -slant)}},
                                                 {80, 10}),
                                toBack = Create(DrwDimDistance, {{{20, 0}}, {middle + QORMathVector2D(slant, slant)}},
                                                {90, 10});
  QORPartBuilder::AddPad(plate.tool, at(thickness), {5, -4, 1, 29, -4, 1, 29, 3, 1, 5, 3}, 15);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  Expect(toFront, middle.y - radius);
  Expect(toBack, middle.y + radius);
}

// The slot runs across the end of the bore, so that each of its walls meets that of the bore in several edges.
TEST_F(CutRoundFace, KeepsItsAngleHoweverOftenThatIsBuilt) {
  constexpr double c = 0.8, s = 0.6;  // of the turned view
  AddBox({0, 0}, {100, 60}, thickness, 35);
  const QORMathPlane pocket({0, 55, 0}, {1, 0, 0}, {0, 0, 1}), slot({85, -30, 23}, {1, 0, 0}, {0, 0, 1});
  QORPartBuilder::AddPad(plate.tool, pocket, {7, 5, 1, 93, 5, 1, 95, 36, 1, 7, 36}, 50, 1);
  QORPartBuilder::AddHole(plate.tool, {101, 23, 20}, {-1, 0, 0}, 10, 12);
  QORPartBuilder::AddPad(plate.tool, slot, {0, -2, 1, 20, -2, 1, 20, 2, 1, 0, 2}, -60, 1);
  view = sheet.Show(plate.GetRoot(), {{0, 0, 0}, {c, s, 0}, {0, 0, 1}});
  const double lean = 2. / 31;
  const Pick wall{{c * (93 + 5 * lean) + s * 55, 10}}, bore{{c * 97 + s * 23, 15}};
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {wall, bore}, {85, 9});
  ASSERT_TRUE(angle);
  for (int i = 0; i < 3; ++i) {
    ASSERT_EQ(QORIDrwDimDimensionMdl_var(angle)->Build(DrwOriginUpdate), 0);
    EXPECT_NEAR(angle->GetValue()->GetValue(), QORPIBY2 - std::atan(c * lean), tolerance);
  }
}

// The back of the plate leans, so that the two walls of a hole are not as long.
TEST_F(CutRoundFace, IsTheSameWallWhenAHoleIsDrilledFromItsOtherEnd) {
  QORFields(plate.pad).SetReals("Plane", {0, 0, 0, 0, 1, 0, 0, 0, 1});
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 60, 0, 1, 50, 10, 1, 0, 10});
  QORFields(plate.pad).SetReal("Size", 100);
  const QORISpecObject_var hole = QORPartBuilder::AddHole(plate.tool, {50, -5, 5}, {0, 1, 0}, 6, 70);
  view = sheet.Show(plate.GetRoot(), Sheet::Side());
  const QORIDrwDimDimension_var upper = Create(DrwDimLength, {{{10, 8}}}, {20, 20}),
                                lower = Create(DrwDimLength, {{{10, 2}}}, {20, -20});
  Expect(upper, 52);
  Expect(lower, 58);
  for (const bool isFromBehind : {true, false}) {
    QORFields(hole).SetReals("Origin", {50, isFromBehind ? 65.0 : -5.0, 5});
    QORFields(hole).SetReals("Direction", {0, isFromBehind ? -1.0 : 1.0, 0});
    Expect(upper, 52);
    Expect(lower, 58);
  }
}

// A nut is bevelled, which ends its flats in hyperbolas.
TEST_F(CutRoundFace, IsMeasuredAlongTheBevelOfAFlat) {
  const QORMathPlane upright({50, 30, thickness}, {1, 0, 0}, {0, 0, 1});
  QORPartBuilder::AddShaft(plate.tool, upright, {0, 0, 1, 12, 0, 1, 12, 8, 1, 6, 14, 1, 0, 14}, QOR2PI);
  const QORISpecObject_var beside = AddBox({30, 0}, {70, 20}, thickness, 30, 1);
  view = sheet.Show(plate.GetRoot(), Sheet::Side());
  const Pick bevel{{20, 19}};
  const QORIDrwDimDimension_var height = Create(DrwDimLength, {bevel}, {0, 19}),
                                corner = Create(DrwDimAngle, {bevel, {{55, thickness}}}, {30, 20});
  Expect(height, 2);
  Expect(corner, QORPIBY2);
  QORFields(beside).SetReals("Profile", {30, 0, 1, 70, 0, 1, 70, 22, 1, 30, 22});
  Expect(height, 4);
  Expect(corner, QORPIBY2);
}

// A flat leaves one wall of a round part in its section. What is measured there goes along as the part is turned over,
// and what was measured at the other wall stays lost.
TEST_F(PartDimension, KeepsToTheOneWallBesideAFlatAsThePartIsTurnedOver) {
  QORDocument* const document = QORPartBuilder::CreatePart("Cell");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddShaft(tool, Sheet::Front(), {0, 0, 1, 30, 0, 1, 30, 10, 1, 0, 10}, QOR2PI);
  QORPartBuilder::AddPad(tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {-5, -5, 1, 5, -5, 1, 5, 5, 1, -5, 5}, 10);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Rig")),
                        cell = QORProductBuilder::AddInstance(root, document);
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-50, 0, 50, 0});
  std::vector<QORIDrwDimDimension_var> kept, lost;
  for (const QORDrwDimType kind : {DrwDimDistance, DrwDimDistanceOffset, DrwDimDistanceMin}) {
    kept.push_back(Create(kind, {{{5, 15}}, {{-30, 3}}}, {0, 30}));
    lost.push_back(Create(kind, {{{5, 15}}, {{30, 3}}}, {0, 40}));
  }
  const QORIDrwDimDimension_var height = Create(DrwDimLength, {{{-30, 3}}}, {-40, 5});
  lost.push_back(Create(DrwDimLength, {{{30, 3}}}, {40, 5}));

  QORPartBuilder::AddPad(tool, {}, {25, -50, 1, 60, -50, 1, 60, 50, 1, 25, 50}, 10, 1);
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{-30, 3}}, {{5, 15}}}, {0, 50});
  for (const QORMathVector& axis : {QORMathVector(0, 1, 0), {1, 0, 0}, {0, 0, 1}})
    for (const double angle : {QORPI, 0.0}) {
      SCOPED_TRACE(testing::Message() << axis.x << axis.y << axis.z << " by " << angle);
      QORProductBuilder::Move(cell, QORMathTransformation::Rotation({QORMathPoint(), axis}, angle));
      for (const QORIDrwDimDimension_var& distance : kept) Expect(distance, 35);
      Expect(width, 35);
      Expect(height, 10);
      for (const QORIDrwDimDimensionMdl_var dimension : lost) {
        ASSERT_TRUE(dimension);
        EXPECT_TRUE(dimension->IsImpossibleUpdateColor(nullptr));
      }
    }
}

// A half section shows one wall of each bore and journal. Drawn the other way round, it is known as the other one.
TEST_F(PartDimension, StaysOnTheWallsOfAHalfSectionWhoseRingIsDrawnTheOtherWayRound) {
  QORDocument* const document = QORPartBuilder::CreatePart("Ring");
  const QORISpecObject_var ring = QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(),
                                                           {15, 0, 1, 22, 0, 1, 22, 14, 1, 15, 14}, QOR2PI);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  Sheet::Cut(view, {-50, 0, 50, 0});
  const QORIView_var frame = QORDrawingServices::NewView(sheet.sheet, ViewSketched, "Frame");
  const QORMathPoint2D corners[] = {{0, -5}, {50, -5}, {50, 20}, {0, 20}};
  QORListValQORBaseUnknown_var half;
  for (int i = 0; i < 4; ++i)
    half.Append(QORI2DWFFactory_var(frame)->CreateLine(&corners[i].x, &corners[(i + 1) % 4].x));
  QORDrawingServices::MakeDetail(view, half);
  Sheet::Update(view);
  const QORIDrwDimDimension_var bore = Create(DrwDimDiameterCylinder, {{{15, 6}}}, {0, -10}),
                                outside = Create(DrwDimDiameterCylinder, {{{22, 6}}}, {0, 30});
  const QORIDrwEltWithLeader_var runout = QORDrwGDTFactory(view).CreateGDT(22, 6);
  ASSERT_EQ(runout->GetLeader(1)->SetPointedElement(FindItem({22, 6})), S_OK);
  QORFields(ring).SetReals("Profile", {14, 14, 1, 24, 14, 1, 24, 0, 1, 14, 0});
  Expect(bore, 28);
  Expect(outside, 48);
  EXPECT_LT(runout->GetLeader(1)->GetPoint(1).DistanceTo({24, 6}), 1e-6);

  // The other half has the other wall of each cylinder.
  for (const QORBaseUnknown_var& line : half)
    QORSketchServices::Transform(line, QORMathTransformation2D({{1, 0}, {0, 1}}, {-50, 0}));
  Expect(bore, 28);
  Expect(outside, 48);
}

// The waist of a bell lies between arcs about one centre. Its thickness is the same everywhere, and stays where it was
// put.
TEST_F(PartDimension, HasTheThicknessOfAWallWhateverPartsIt) {
  constexpr double radius = 820, low = 160, middle = 430, high = 700;
  double thickness = 40;
  const auto getPlace = [&](double to, double height) {
    return QORMathPoint2D(1100 - std::sqrt(to * to - (height - high) * (height - high)), height);
  };
  const auto getWaist = [&] {
    constexpr int line = 1, arc = 2;
    std::vector<double> profile;
    const auto add = [&](int item, double to, std::initializer_list<double> heights) {
      if (item) profile.push_back(item);
      for (const double height : heights) profile.insert(profile.end(), {getPlace(to, height).x, height});
    };
    add(0, radius, {low});
    add(arc, radius, {middle, high});
    add(line, radius + thickness, {high});
    add(arc, radius + thickness, {middle, low});
    return profile;
  };
  QORDocument* const document = QORPartBuilder::CreatePart("Bell");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  const QORISpecObject_var waist = QORPartBuilder::AddShaft(tool, Sheet::Front(), {0, 0, 1, 9, 0, 1, 9, 9}, QOR2PI);
  QORFields(waist).SetReals("Profile", getWaist());
  const auto addMoulding = [&](double height) {
    const double x = getPlace(radius, height).x, from = height - 6, to = height + 6;
    return QORPartBuilder::AddShaft(tool, Sheet::Front(), {x - 15, from, 1, x + 6, from, 1, x + 6, to, 1, x - 15, to},
                                    QOR2PI);
  };
  std::vector<std::pair<QORIDrwDimDimension_var, QORMathPoint2D>> made;
  const auto measure = [&] {
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
    Sheet::Cut(view, {-600, 0, 600, 0});
    for (const double height : {220, 450, 650}) {
      const QORMathPoint2D outside = getPlace(radius, height), inside = getPlace(radius + thickness, height);
      made.emplace_back(Create(DrwDimDistance, {{outside}, {inside}}, outside), outside);
    }
  };
  const auto expectAll = [&] {
    for (const auto& [wall, place] : made) {
      Expect(wall, thickness);
      QORMathPoint2D value;
      wall->GetYqValuePosition(&value.x, DimValueAsDrawn);
      EXPECT_LT(value.DistanceTo(place), thickness) << place.y;
    }
  };
  measure();
  for (const double height : {600, 250, 400}) {
    SCOPED_TRACE(height);
    addMoulding(height);
    expectAll();
    measure();
    expectAll();
  }
  QORPartBuilder::AddHole(tool, {900, 0, 330}, {-1, 0, 0}, 20, 900);
  for (const double next : {40, 46}) {
    thickness = next;
    QORFields(waist).SetReals("Profile", getWaist());
    expectAll();
  }
}

namespace {

// The upper board of a wind chest, whose holes get smaller from one side to the other.
struct Board {
  double GetLength() const { return 60 + 5 * pitch; }
  double GetPlace(int hole, int wall) const {
    const double x = 30 + pitch * hole + wall * GetRadius(hole);
    return isLeft ? GetLength() - x : x;
  }
  static double GetRadius(int hole) { return 8 - 0.5 * hole; }
  QORDocument* Make() const {
    QORDocument* const document = QORPartBuilder::CreatePart("Upper board");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, GetLength(), 0, 1, GetLength(), 80, 1, 0, 80}, 20);
    for (int i = 0; i < 6; ++i)
      QORPartBuilder::AddHole(tool, {GetPlace(i, 0), 40, 20}, {0, 0, -1}, 2 * GetRadius(i), 20);
    return document;
  }

  bool isLeft;
  double pitch;
};

}  // namespace

// A left hand with another pitch also looks like a board that was turned over. From there, the drawing comes back.
TEST_F(PartDimension, KeepsNotesOnTheWallsOfHolesInTheLeftHandOfAnotherSize) {
  const std::vector<Board> boards{{false, 30}, {true, 30}, {true, 33}};
  for (const std::vector<int>& way : {std::vector{2, 0}, {1, 2, 0}}) {
    std::vector<QORDocument*> documents;
    for (const Board& each : boards) documents.push_back(each.Make());
    view = sheet.Show(QORPartBuilder::GetRoot(documents[0]), Sheet::Front());
    Sheet::Cut(view, {-50, 40, 500, 40});
    const auto write = [&](int hole, int wall) {
      const QORMathPoint2D tip(boards[0].GetPlace(hole, wall), 6);
      return WriteNote(view, tip, FindItem(tip));
    };
    const QORIDrwLeader_var left = write(1, -1), right = write(4, 1);
    for (const int next : way) {
      SCOPED_TRACE(testing::Message() << "board " << next << " on a way of " << way.size());
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), documents[next]->GetDocId()), S_OK);
      QORUpdateContainer(sheet.GetContainer());
      EXPECT_NEAR(left->GetPoint(1).x, boards[next].GetPlace(1, -1), tolerance);
      EXPECT_NEAR(right->GetPoint(1).x, boards[next].GetPlace(4, 1), tolerance);
    }
    QORDeleteFeature(view);
  }
}

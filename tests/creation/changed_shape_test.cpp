// What a dimension measures changes its shape: the sketch of the part is turned round, or an arc, a curve or the side
// of a pin becomes another kind of line.
#include <cmath>
#include <functional>

#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

// Sketches on this plane start at z = 10, the upper face of the plate, so what is padded from them
// stands on it.
const QORMathPlane above({0, 0, 10}, {1, 0, 0}, {0, 1, 0});  // on the plate

// A round bar with two flats, seen along its axis, shows two arcs of one circle. Neither lies left or right of the
// other by its middle, and rounding must not decide it.
std::vector<double> GetFlattenedCircle(double radius) {
  constexpr double half = 8;  // between the flats and the axis
  constexpr int line = 1, arc = 2;
  // Half the length of a flat, about 12.7 for radius 15. The radius has to be greater than 8, or
  // there would be no flats.
  const double end = std::sqrt(radius * radius - half * half);
  // In a profile, 1 is followed by the next corner and 2 by a point on the arc and then its end.
  // The last corner is joined to the first by a straight line, here the lower flat.
  return {end, -half, arc, radius, 0, end, half, line, -end, half, arc, -radius, 0, -end, -half};
}

TEST_F(PartDimension, KeepsTheWidthOfABarAcrossItsRoundSides) {
  QORDocument* const document = QORPartBuilder::CreatePart("Bar");
  const QORISpecObject_var bar =
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(), {5, 0, 0, 15}, 20);
  // The circle it was padded from only served to make the feature; from here on its outline is the
  // flattened one.
  QORFields(bar).SetReals("Profile", GetFlattenedCircle(15));
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());

  // Both points lie at about (±14.7, 3), on the arcs, as these reach up to y = 8. They have the
  // same height, so nothing but the side tells them apart.
  const QORMathPoint2D right(15 * std::cos(0.2), 15 * std::sin(0.2)), left(-right.x, right.y);
  std::vector<std::unique_ptr<QORAnn3D2DSelection>> picked;
  // The selections are given pointers to the two points, which are declared outside the loop and
  // outlive them.
  for (const QORMathPoint2D* point : {&right, &left}) {
    picked.push_back(std::make_unique<QORAnn3D2DSelection>(view, FindItem(*point), nullptr, point, AnnPickElement,
                                                           QORAnnConfiguration::AnnGvqConfig));
    // The type itself isn't used; the test only goes on if it can be told for each selection.
    QORAnn2DType type;
    ASSERT_EQ(picked.back()->Compute2DType(type), S_OK);
  }
  const double place[] = {0, -30};
  // Made by the factory itself so that it is asked for the measure along x. The selections still
  // belong to the vector; the factory gets plain pointers.
  const QORIDrwDimDimension_var width = QORDrwDimFactory(view).CreateDrwDimension(
      DrwDimDistance, {picked[0].get(), picked[1].get()}, place, DrwDimXMeasure, DrwDimXRep, nullptr,
      QORDrwDimFactory::Associative, 0, false);
  ASSERT_TRUE(width);
  // The first radius changes nothing, then the bar grows and shrinks. Each is above 8, so there
  // are flats, and the width is the whole diameter: 36 for 18, 24 for 12.
  for (const double radius : {15.0, 18.0, 13.5, 12.0, 15.75}) {
    QORFields(bar).SetReals("Profile", GetFlattenedCircle(radius));
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(width->GetValue()->GetValue(), 2 * radius, 1e-6) << "radius " << radius;
  }
}

// The next size of a plate has round corners. Little of its ends is still straight.
TEST_F(PartDimension, KeepsTheLengthOfAPlateThatGetsRoundCornersInAnotherSize) {
  // Gives the outline of a rectangle with four quarter circles, starting behind the first corner
  // and ending where it began.
  const auto round = [](double length, double width, double radius) -> std::vector<double> {
    constexpr int line = 1, arc = 2;
    // How far the middle of a rounding stays off the two sides it joins: about 1.76 for radius 6.
    // Each arc needs that point besides its end.
    const double low = radius * (1 - std::sqrt(0.5)), right = length - radius, top = width - radius;
    return {radius, 0,           line, right,        0,           arc,   length - low, low,  length, radius, line,
            length, top,         arc,  length - low, width - low, right, width,        line, radius, width,  arc,
            low,    width - low, 0,    top,          line,        0,     radius,       arc,  low,    low,    radius,
            0};
  };
  // The plate becomes longer in the first case and shorter in the others. Of its ends 20 - 2 * 6 =
  // 8, 6 and 9 remain straight.
  const struct {
    double length, width, newLength, newWidth, radius;
  } cases[] = {{110, 30, 140, 20, 6}, {150, 30, 140, 20, 7}, {100, 35, 70, 25, 8}};
  for (const auto& [length, width, newLength, newWidth, radius] : cases) {
    SCOPED_TRACE(length);
    QORDocument* const document = QORPartBuilder::CreatePart("Plate");
    const QORISpecObject_var pad = QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {},
                                                          {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, 10);
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
    // Picked in the middle of both ends, where they are still straight after the change.
    const QORIDrwDimDimension_var whole =
        Create(DrwDimDistance, {{{0, width / 2}}, {{length, width / 2}}}, {length / 2, -20});
    Expect(whole, length);
    // The length has to reach from end to end, 140 in the first case, and not just to where the
    // roundings begin.
    QORFields(pad).SetReals("Profile", round(newLength, newWidth, radius));
    Expect(whole, newLength);
    QORFields(pad).SetReals("Profile", {0, 0, 1, length, 0, 1, length, width, 1, 0, width});
    Expect(whole, length);
  }
}

// A pin that leans shows its sides as lines, and a circle as soon as it stands upright.
TEST_F(PartDimension, StaysAtTheSideOfAPinThatIsSetUpright) {
  constexpr double radius = 5;
  // The nine numbers of a plane: its origin, its first and its second direction. The pin leans
  // towards smaller x, by the sine of the angle for each unit of its length, while its sides stay
  // at y = 40 and 50.
  const auto lean = [](double radians) -> std::vector<double> {
    return {50, 45, 10, std::cos(radians), 0, std::sin(radians), 0, 1, 0};
  };
  const QORISpecObject_var pin = QORPartBuilder::AddPad(plate.tool, QORMathPlane(), {5, 0, 0, radius}, 30);
  QORFields(pin).SetReals("Plane", lean(0.3));
  Sheet::Update(view);
  // The second pick is on the upper side of the pin, 20 up its length. The first is on the upper
  // edge of the plate at y = 60.
  const QORIDrwDimDimension_var gap =
      Create(DrwDimDistance, {{{20, 60}}, {{50 - 20 * std::sin(0.3), 45 + radius}}}, {-20, 50});
  ASSERT_TRUE(gap);
  for (const double radians : {0.3, 0.1, 0.0, 0.1}) {
    SCOPED_TRACE(radians);
    QORFields(pin).SetReals("Plane", lean(radians));
    QORUpdateContainer(sheet.GetContainer());
    // Upright, the pin has no such line any more, so the dimension may be marked. If it isn't, it
    // must still say 10, and not the 20 up to the other side of the pin.
    if (!IsMarked(gap)) {
      EXPECT_NEAR(gap->GetValue()->GetValue(), 60 - 45 - radius, 1e-6);
    }
  }
}

// A free edge may become straight: what is measured upwards doesn't turn into a width.
TEST_F(PartDimension, KeepsItsDirectionWhenACurvedEdgeBecomesStraight) {
  constexpr int line = 1, spline = 4, pointCount = 3;
  // After the code of the curve and the number of its points come the points themselves. With 0
  // they all have x = 100, and the curve is as good as a straight edge.
  const auto bulge = [&](double by) {
    QORFields(plate.pad).SetReals(
        "Profile", {0, 0, line, 100, 0, spline, pointCount, 100 - by, 20, 100 + by, 40, 100, 60, line, 0, 60});
    Sheet::Update(view);
  };
  bulge(6);
  // The first pick is on the curve where it comes farthest into the plate at its given points, the
  // second on the lower edge.
  const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{94, 20}}, {{50, 0}}}, {130, 10});
  ASSERT_TRUE(height);
  const double before = height->GetValue()->GetValue();
  EXPECT_LT(before, 60);
  bulge(0);
  QORUpdateContainer(sheet.GetContainer());
  // Being marked is allowed here too. The plate is 60 high and 100 wide, so a value above 60 would
  // show that the direction had changed.
  if (!IsMarked(height)) {
    EXPECT_LE(height->GetValue()->GetValue(), 60) << "it was " << before;
  }
}

// So much longer, the outline of the curved rail seems to have its inner arc where its straight end is.
TEST_F(PartDimension, OfARimIsNeverTheWayToAStraightEnd) {
  constexpr double inner = 90, outer = 130, groove = 97;
  const auto at = [](double radius, double degrees) {
    const double radians = degrees * QORDegreeToRadian;
    return QORMathPoint2D(radius * std::cos(radians), radius * std::sin(radians));
  };
  // Gives a piece of a ring: a straight end, the outer arc, the other end and the inner arc back.
  // Each arc needs a point between its ends, taken at the middle angle.
  const auto draw = [&](double low, double high, double start, double end) -> std::vector<double> {
    constexpr int line = 1, arc = 2;
    const double middle = (start + end) / 2;
    const QORMathPoint2D a = at(low, start), b = at(high, start), c = at(high, middle), d = at(high, end),
                         e = at(low, end), f = at(low, middle);
    return {a.x, a.y, line, b.x, b.y, arc, c.x, c.y, d.x, d.y, line, e.x, e.y, arc, f.x, f.y, a.x, a.y};
  };
  QORDocument* const document = QORPartBuilder::CreatePart("Rail");
  // Both features start from a small circle that only holds their place until bend draws them.
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document),
                           rail = QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 1}, 12),
                           cut = QORPartBuilder::AddPad(tool, above, {5, 0, 0, 1}, 3, 1);
  const auto bend = [&](double degrees) {
    QORFields(rail).SetReals("Profile", draw(inner, outer, 0, degrees));
    // The groove is drawn 5 degrees past either end of the rail, so that it runs out through both.
    // Starting at 10 in a rail 12 high, it is 2 deep.
    QORFields(cut).SetReals("Profile", draw(groove, groove + 6, -5, degrees + 5));
  };
  // Has to come before the view is made, as the picks need the real rail.
  bend(30);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  // Both picks are at 8 degrees, which is on the rail in either length. The value is the way from
  // the inner rim to the near wall of the groove, 97 - 90 = 7.
  const QORIDrwDimDimension_var rim = Create(DrwDimDistance, {{at(inner, 8)}, {at(groove, 8)}}, at(inner, 8));
  Expect(rim, groove - inner);
  // The rail gets three times as long in one step, with nothing in between to follow it by.
  bend(90);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_NEAR(rim->GetValue()->GetValue(), groove - inner, 1e-6);
}

// Two boxes beside each other, of which one turns until their sides line up: they enclose no half turn there.
TEST_F(PartDimension, HasNoArmOnTheOtherSideWhenItsLinesLineUp) {
  AddBox({10, 10}, {20, 15}, 10, 20);
  const QORMathPoint2D corner(10, 10);
  // A point at some distance from the corner of the first box, turned about that. Lines through
  // such points at one angle meet in the corner, so the angle between the boxes is the one given
  // here.
  const auto at = [&](double reach, double degrees) {
    return QORMathPoint2D(corner.x + reach, corner.y).Rotated(corner, degrees * QORDegreeToRadian);
  };
  const QORISpecObject_var box = AddBox({}, {1, 1}, 10, 15);
  // Draws a triangle whose first side lies on the ray from the corner. Its third point is 10
  // degrees further, so the body stays on the same side of that ray.
  const auto turn = [&](double degrees) {
    const QORMathPoint2D start = at(30, degrees), end = at(40, degrees), top = at(40, degrees + 10);
    QORFields(box).SetReals("Profile", {start.x, start.y, 1, end.x, end.y, 1, top.x, top.y});
    QORUpdateContainer(sheet.GetContainer());
  };
  turn(8);
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{12, 10}}, {at(38, 8)}}, {60, 14});
  ASSERT_TRUE(angle);
  // Goes through 0 from either side, and back to an angle that is half the first one.
  for (const double degrees : {8, 0, -8, 0, 4}) {
    SCOPED_TRACE(degrees);
    turn(degrees);
    // At 0 both sides are on one line and there is no angle to show. The dimension is marked then,
    // and has to recover at the next step.
    EXPECT_EQ(IsMarked(angle), degrees == 0);
    if (degrees == 0) continue;
    // The same size is expected on both sides: at -8 it is 8 degrees, not the 172 that complete
    // them to a half turn.
    EXPECT_NEAR(angle->GetValue()->GetValue(), std::abs(degrees) * QORDegreeToRadian, 1e-6);
  }
}

// From the front, a plate that was turned round in its sketch shows its holes just as if they had been moved. So does
// an eccentric bore in its ring, from all sides.
TEST_F(PartDimension, StaysAtItsWallWhenThePartIsDrawnTheOtherWayRound) {
  // The ring reaches from x = 42 to 58 and the bore from 49 to 55. Since the bore is off the
  // centre by 2, the walls are 7 and 3 thick, and a mix-up of sides shows in the value.
  const QORISpecObject_var ring = QORPartBuilder::AddPad(plate.tool, above, {5, 50, 30, 8}, 20),
                           bore = QORPartBuilder::AddHole(plate.tool, {52, 30, 40}, {0, 0, -1}, 6, 30);
  using Walls = std::vector<std::pair<QORIDrwDimDimension_var, double>>;
  // Seen from the front, the holes lie between x = 19 and 31 and between 60 and 80. The dimensions
  // take each of these walls once or more, from the edge at 0 and from one hole to the other.
  const auto measurePlate = [&](double y) -> Walls {
    return {{Create(DrwDimDistance, {{{0, y}}, {{19, y}}}, {10, 20}), 19},
            {Create(DrwDimDistance, {{{0, y}}, {{31, y}}}, {10, 30}), 31},
            {Create(DrwDimDistance, {{{31, y}}, {{60, y}}}, {45, 20}), 29},
            {Create(DrwDimDistance, {{{80, y}}, {{19, y}}}, {45, -20}), 61}};
  };
  const auto measureRing = [&](double y) -> Walls {
    return {{Create(DrwDimDistance, {{{42, y}}, {{49, y}}}, {45, 70}), 7},
            {Create(DrwDimDistance, {{{58, y}}, {{55, y}}}, {45, 80}), 3},
            {Create(DrwDimDistance, {{{42, y}}, {{55, y}}}, {45, 90}), 13}};
  };
  // How to measure is kept as a function, since the picks can only be made after the loop has
  // shown the view and cut it.
  const struct {
    const char* from;
    QORMathPlane plane;
    bool isCut;
    std::function<Walls()> measure;
  } cases[] = {{"the plate, from the front", Sheet::Front(), false, [&] { return measurePlate(5); }},
               {"the plate, in a section", Sheet::Front(), true, [&] { return measurePlate(5); }},
               {"the ring, in a section", Sheet::Front(), true, [&] { return measureRing(20); }},
               {"the ring, from above", Sheet::Top(), false, [&] { return measureRing(30); }}};
  for (const auto& [from, plane, isCut, measure] : cases) {
    SCOPED_TRACE(from);
    view = sheet.Show(plate.GetRoot(), plane);
    // The line at y = 30 goes through the axes of both holes, the ring and the bore, so the
    // section shows their walls.
    if (isCut) Sheet::Cut(view, {-50, 30, 150, 30});
    const Walls walls = measure();
    // The dimensions are made on the part as it is, first meet the turned one and then the
    // original again.
    for (const bool isTurned : {true, false}) {
      // A half turn about the middle of the plate. Only x has to be changed for the holes and the
      // ring, as they lie at y = 30, halfway up its 60.
      const auto place = [isTurned](double x) { return isTurned ? 100 - x : x; };
      // Multiplying by 0.6 gives the matching y: the first corner moves from (0, 0) to (100, 60),
      // the third from (100, 60) to (0, 0). The outline covers the same area, but each side has
      // changed places with the opposite one.
      QORFields(plate.pad).SetReals("Profile", {place(0), place(0) * 0.6, 1, place(100), place(0) * 0.6, 1, place(100),
                                                place(100) * 0.6, 1, place(0), place(100) * 0.6});
      Plate::MoveHole(plate.left, place(25), 30);
      Plate::MoveHole(plate.right, place(70), 30);
      QORFields(ring).SetReals("Profile", {5, place(50), 30, 8});
      QORFields(bore).SetReals("Origin", {place(52), 30, 40});
      // The wall at 19 is now at 81 and the edge at 100, so it still says 19.
      for (const auto& [wall, value] : walls) Expect(wall, value);
    }
  }
}

// It has slopes beside its end, so that another side runs nearly as each one did.
TEST_F(PartDimension, StaysAtItsSidesOfAJawThatLeansTheOtherWayInAnotherLength) {
  // Turns a point of the jaw about the middle of its end, which therefore stays at (50, 45) for
  // any angle.
  constexpr auto lean = [](double degrees, double x, double y) {
    return QORMathTransformation2D::Rotation({50, 45}, degrees * QORDegreeToRadian) * QORMathPoint2D(50 + x, 45 + y);
  };
  const auto cut = [&](const QORISpecObject_var& jaw, double degrees, double length) {
    std::vector<QORMathPoint2D> corners;
    // The jaw is open at the top: its sides run out through the edge of the plate at y = 60 at
    // either angle. Its end is 8 wide, and a slope of 4 by 4 leads from there to each side.
    for (const auto& [x, y] : {std::pair(8, length), {8, 4}, {4, 0}, {-4, 0}, {-8, 4}, {-8, length}})
      corners.push_back(lean(degrees, x, y));
    QORFields(jaw).SetReals("Profile", JoinCorners(corners));
    Sheet::Update(view);
  };
  const QORISpecObject_var jaw = AddBox({40, 45}, {60, 60}, 0, 10, 1);
  cut(jaw, -15, 24);
  // Picked in the middle of the end, and in the middle of the slope at its right.
  const QORIDrwDimDimension_var end = Create(DrwDimLength, {{lean(-15, 0, 0)}}, {50, 30}),
                                slope = Create(DrwDimLength, {{lean(-15, 6, 2)}}, {60, 30});
  // From -15 to 15 degrees the end turns by 30, while the left slope now runs at -30 degrees, only
  // 15 from where the end was. The right slope turns from 30 to 60 degrees, and the end at 15 is
  // nearer to its former direction. Going by the direction alone would thus choose another side
  // for both.
  for (const auto& [degrees, length] : {std::pair(15, 22), {-15, 24}}) {
    cut(jaw, degrees, length);
    Expect(end, 8);
    Expect(slope, 4 * std::sqrt(2));
  }
}

// The edge of a block looks away from a pin once the block has turned, and still lies on the same side of that.
TEST_F(PartDimension, StaysAtItsSideOfAPinWhenAnEdgeTurnsEndForEnd) {
  constexpr double toEdge = 8, toPin = 35, radius = 5;
  const QORISpecObject_var block = QORPartBuilder::AddPad(plate.tool, above, {-8, -4, 1, 8, -4, 1, 8, 4, 1, -8, 4}, 20);
  QORPartBuilder::AddPad(plate.tool, above, {5, 25 + toPin, 30, radius}, 20);
  const auto turn = [&](double degrees) {
    const double cosine = std::cos(degrees * QORDegreeToRadian), sine = std::sin(degrees * QORDegreeToRadian);
    // The block is sketched about the origin of its own plane, so moving that plane to (25, 30)
    // and turning it turns the block about its middle.
    const QORMathPlane plane(above.EvalPoint(25, 30), {cosine, sine, 0}, {-sine, cosine, 0});
    Lay(block, plane);
  };
  turn(0);
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const Pick edge{{25 + toEdge, 30}};
  // Both start at the edge at x = 33 and end at opposite sides of the pin, which reaches from 55
  // to 65.
  const QORIDrwDimDimension_var near = Create(DrwDimDistance, {edge, {{55, 30}}}, {45, 50}),
                                far = Create(DrwDimDistance, {edge, {{65, 30}}}, {45, 60});
  for (const double degrees : {0, 170, 0, 200, 20}) {
    SCOPED_TRACE(degrees);
    turn(degrees);
    // The centre of the pin as seen across the edge: 35 - 8 = 27 at first. At 170 degrees the edge
    // looks away, and 35 * cos(170°) - 8 is about -42.5, hence the absolute value.
    const double toCentre = std::abs(toPin * std::cos(degrees * QORDegreeToRadian) - toEdge);
    // The near side has to stay the near one even so: 22 at first, and about 37.5 at 170 degrees,
    // with the far one a diameter of 10 beyond.
    Expect(near, toCentre - radius);
    Expect(far, toCentre + radius);
  }
}

// The plate turns under a pin, and the view is another one when it turns back: the pin itself has never turned.
TEST_F(PartDimension, StaysAtItsSideOfAPinWhenThePlateHasTurnedMeanwhile) {
  constexpr double radius = 7;
  QORFields(plate.pad).SetReals("Profile", {-60, -28, 1, 60, -28, 1, 60, 28, 1, -60, 28});
  QORPartBuilder::AddPad(plate.tool, above, {5, 7, 2, radius}, 40);
  // Looks down on the plate aslant from the given direction. The two axes are at right angles and
  // of length one, as 0.6² + 0.8² is 1, and the first is level, so heights don't change the x of
  // what is seen.
  const auto lookFrom = [](double degrees) {
    const double x = std::cos(degrees * QORDegreeToRadian), y = std::sin(degrees * QORDegreeToRadian);
    return QORMathPlane({}, {x, y, 0}, {-0.6 * y, 0.6 * x, 0.8});
  };
  const QORMathPlane first = lookFrom(-28);
  view = sheet.Show(plate.GetRoot(), first);
  // Picks are made in the coordinates of the view. This projects a point of the part onto the
  // first view plane, and is of no use for the second one.
  const auto see = [&](double x, double y, double z) {
    QORMathPoint2D seen;
    first.Project({x, y, z}, seen.x, seen.y);
    return seen;
  };
  // The way in x from the corner edge of the plate to the axis of the pin, about 45.1. Any height
  // would do here, so both are taken at 0.
  const double apart = see(7, 2, 0).x - see(-60, -28, 0).x;
  // The corner is picked at the upper face, and the pin at its top, one radius to the left of its
  // axis.
  const QORIDrwDimDimension_var near =
      Create(DrwDimDistance, {{see(-60, -28, 10)}, {see(7, 2, 50) - QORMathVector2D(radius, 0)}}, {20, 100});
  Expect(near, apart - radius);
  // Only the plane of the plate is changed; the pin has its own and stays.
  const auto turn = [&](const std::vector<double>& plane) {
    QORFields(plate.pad).SetReals("Plane", plane);
    QORUpdateContainer(sheet.GetContainer());
  };
  // The order matters: the plate turns, then the view changes, then the plate turns back while
  // still seen from 225 degrees. Only after that does the first view return. The updates in
  // between let the dimension live through each state, though no value is asked there.
  turn({0, 0, 0, 0, 1, 0, -1, 0, 0});
  view->GetGenerationData()->SetPlane(lookFrom(225));
  QORUpdateContainer(sheet.GetContainer());
  turn({0, 0, 0, 1, 0, 0, 0, 1, 0});
  view->GetGenerationData()->SetPlane(first);
  Expect(near, apart - radius);
}

// From the front a block shows its corners, whose sides may look left or right.
TEST_F(PartDimension, StaysAtItsSideOfAPinWhateverTurnsBesideIt) {
  const auto getProfile = [](double degrees) {
    std::vector<QORMathPoint2D> corners = {{33, 26}, {33, 34}, {17, 34}, {17, 26}};
    // Turned about the middle of the block. The first corner remains the first number pair of the
    // profile, which is what the picks and expected values go by.
    for (QORMathPoint2D& corner : corners) corner = corner.Rotated({25, 30}, degrees * QORDegreeToRadian);
    return ToProfile(JoinCorners(corners));
  };
  const QORISpecObject_var block = QORPartBuilder::AddPad(plate.tool, above, getProfile(70), 20);
  QORPartBuilder::AddPad(plate.tool, above, {5, 60, 30, 5}, 30);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // From the front the upright edge through the first corner shows as a line. At 70 degrees its x
  // is 25 + 8 * cos(70°) + 4 * sin(70°), about 31.5, and 20 is halfway up the block.
  const Pick corner{{*getProfile(70).begin(), 20}};
  const QORIDrwDimDimension_var near = Create(DrwDimDistance, {corner, {{55, 35}}}, {40, 50}),
                                far = Create(DrwDimDistance, {corner, {{65, 35}}}, {40, 60});
  // At 70 degrees this corner is the one farthest right, at -70 another one is, and it lies at
  // about 24, inside the outline of the block.
  for (const double degrees : {70, -70, 20, -60}) {
    SCOPED_TRACE(degrees);
    const QORRawColldouble profile = getProfile(degrees);
    QORFields(block).SetReals("Profile", {profile.begin(), profile.end()});
    // The sides of the pin never move, so the expected values change with the corner alone: about
    // 23.5 at 70 degrees and 31 at -70.
    Expect(near, 55 - *profile.begin());
    Expect(far, 65 - *profile.begin());
  }
}

// Lengths below a journal, which grows beside its collar and shrinks back.
class BelowAJournal : public PartDimension {
 protected:
  // The diameter for which the dimension lines get their places.
  static constexpr double usual = 25;
  // Pairs of radius and place along the axis: the collar has radius 22 up to 60, the journal half
  // its diameter from there to 100.
  static std::vector<double> ShaftWith(double journal) {
    return {0, 0, 1, 22, 0, 1, 22, 60, 1, journal / 2, 60, 1, journal / 2, 100, 1, 0, 100};
  }
  BelowAJournal() {
    // The shaft was made from a small square to have a feature at all, so it needs its real
    // profile before the view is shown.
    SetJournal(usual);
    // Crosses the journal at x = 86 with a diameter of 6. From the front it is a circle whose
    // right side is at 89, where both kinds of lengths pick it.
    QORPartBuilder::AddHole(tool, {86, -30, 0}, {0, 1, 0}, 6, 60);
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  }
  // Changes the feature only. The drawing follows when its container is updated, which the tests
  // do themselves.
  void SetJournal(double diameter) const { QORFields(turned).SetReals("Profile", ShaftWith(diameter)); }
  // The same pick as for the rim, but asked for the axis: it measures from the end at 100 to 86,
  // where the other one stops at the circle.
  QORIDrwDimDimension_var MeasureToTheAxis(double height) const {
    return Create(DrwDimDistance, {{{100, 5}}, {{89, 0}, AnnPickAxis}}, {93, height});
  }
  QORIDrwDimDimension_var MeasureToTheRim(double height) const {
    return Create(DrwDimDistance, {{{100, 5}}, {{89, 0}}}, {93, height});
  }
  // These lines are level, so the height of one end is that of the whole line.
  static double HeightOf(const QORIDrwDimDimension_var& dimension) { return GetLineEnds(dimension).first.y; }

  // The order of these three matters: members are initialised as they are declared, and each needs
  // the one before it, while the body of the constructor uses them all.
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  const QORISpecObject_var turned =
      QORPartBuilder::AddShaft(tool, QORMathPlane({0, 0, 0}, {0, 1, 0}, {1, 0, 0}), {0, 0, 1, 1, 0, 1, 1, 1}, QOR2PI);
};

// The journal pushes the line out beyond the collar, and takes it back when it is as before.
TEST_F(BelowAJournal, ComesBackWithItsElement) {
  const QORIDrwDimDimension_var length = MeasureToTheAxis(-20);
  ASSERT_TRUE(length);
  // A large step, a small one on top of it and the way back. Were the places taken from the last
  // one instead of the first, the steps would add up.
  for (const double journal : {40.0, 40.5, usual}) {
    SetJournal(journal);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    // The line keeps its distance from the surface of the journal. For 40 the radius grows by 7.5,
    // and the line goes from -20 to -27.5.
    EXPECT_NEAR(HeightOf(length), -20 - (journal - usual) / 2, 1e-6);
  }
}

// What the hand has put outside gives way to it, and comes back too.
TEST_F(BelowAJournal, KeepsLinesApart) {
  // The three lines start 7 apart, at -20, -27 and -34. At a journal of 40 the first would come to
  // -27.5 and so run into the second, which has to make way for it, and the third in turn.
  const QORIDrwDimDimension_var toTheAxis = MeasureToTheAxis(-20), toTheRim = MeasureToTheRim(-27),
                                whole = Create(DrwDimDistance, {{{0, 5}}, {{100, 5}}}, {50, -34});
  ASSERT_TRUE(toTheAxis && toTheRim && whole);
  // Two lines closer than this would leave no room for a value between them.
  constexpr double heightOfValues = 3.5;
  for (const double journal : {40.0, 42.0, 30.0, usual}) {
    SetJournal(journal);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_GT(HeightOf(toTheAxis) - HeightOf(toTheRim), heightOfValues) << "journal " << journal;
    // The outer two keep the distance they were given, also while both are pushed outwards.
    EXPECT_NEAR(HeightOf(toTheRim) - HeightOf(whole), 7, 1e-6) << "journal " << journal;
  }
  EXPECT_NEAR(HeightOf(toTheAxis), -20, 1e-6) << "as it was made";
  EXPECT_NEAR(HeightOf(toTheRim), -27, 1e-6) << "as it was made";

  // Pushes the rim's line out once more, to see it return for another reason: the journal stays at
  // 40, but the dimension above is deleted.
  SetJournal(40);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_LT(HeightOf(toTheRim), -28);
  QORDeleteFeature(toTheAxis);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(HeightOf(toTheRim), -27, 1e-6) << "nothing is in the way any more";
}

// A line that is dragged while it is pushed out has a new place of its own. When the journal
// shrinks again, the untouched one returns to -20, but the dragged one stays at -33 and not at its
// first -27.
TEST_F(BelowAJournal, LeavesLinesWhereTheyAreDragged) {
  const QORIDrwDimDimension_var toTheAxis = MeasureToTheAxis(-20), toTheRim = MeasureToTheRim(-27);
  ASSERT_TRUE(toTheAxis && toTheRim);
  SetJournal(40);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  toTheRim->MoveDimensionLine({93, -33}, DimSectorKept);
  SetJournal(usual);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(HeightOf(toTheAxis), -20, 1e-6);
  EXPECT_NEAR(HeightOf(toTheRim), -33, 1e-6);
}

}  // namespace

// The foot of a stand grows over the width of its post, which was put below it, and shrinks back.
TEST_F(PartDimension, StandsWhereItStoodOnceItsPartHasGrownOverIt) {
  constexpr double usual = 20;
  QORDocument* const document = QORPartBuilder::CreatePart("Stand");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  // The foot keeps its width of 60 and grows in y, to the same extent on both sides.
  const auto getFoot = [](double half) {
    return std::vector<double>{-30, -half, 1, 30, -half, 1, 30, half, 1, -30, half};
  };
  QORRawColldouble profile;
  // AddPad takes the numbers in another kind of list than SetReals, so the first profile is copied
  // over.
  for (const double each : getFoot(usual)) profile.Append(each);
  const QORISpecObject_var foot = QORPartBuilder::AddPad(tool, {}, profile, 10);
  QORPartBuilder::AddPad(tool, {}, {-10, 0, 1, 10, 0, 1, 10, 80, 1, -10, 80}, 10);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  // Each line comes with the height it was placed at. The foot starts with its lower edge at -20,
  // so they are 10, 20 and 30 below it.
  const struct {
    QORIDrwDimDimension_var dimension;
    double height;
  } lines[] = {{Create(DrwDimDistance, {{{-30, 5}}, {{30, 5}}}, {0, -30}), -30},
               {Create(DrwDimDistance, {{{-10, 50}}, {{10, 50}}}, {0, -40}), -40},
               {Create(DrwDimDistance, {{{-30, 5}}, {{10, 50}}}, {0, -50}), -50}};
  // At 35 the foot covers the first line and comes within 5 of the second, at 28 it nearly touches
  // the first. Where the lines go meanwhile is left open; only their places after the last step
  // count.
  for (const double half : {35.0, 28.0, usual}) {
    QORFields(foot).SetReals("Profile", getFoot(half));
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  }
  for (const auto& [dimension, height] : lines) {
    EXPECT_NEAR(GetLineEnds(dimension).first.y, height, 1e-6);
  }
}

// A stepped block gets the sizes of the next ones in a series, and its own again.
TEST_F(PartDimension, StandsWhereItStoodOnceItsPartHasItsSizesAgain) {
  struct Block {
    double length, height, upperLength, step;
  };
  // The first block is 90 long up to a height of 25 and 35 long from there to 60. The others
  // differ in all or some of these sizes; the first of them grows to within 5 of the line that is
  // placed at 75.
  constexpr Block first{90, 60, 35, 25}, others[] = {{100, 70, 40, 30}, {80, 45, 20, 15}, {60, 60, 45, 50}};
  const auto draw = [this](const Block& block) {
    const auto& [length, height, upperLength, step] = block;
    QORFields(plate.pad).SetReals(
        "Profile", {0, 0, 1, length, 0, 1, length, step, 1, upperLength, step, 1, upperLength, height, 1, 0, height});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  };
  // The holes would break into the step: one lies at (70, 30), where the block is only 25 high.
  QORDeleteFeature(plate.left);
  QORDeleteFeature(plate.right);
  draw(first);
  // One is the tread, 90 - 35 = 55, placed above the block; the other the riser above it, 60 - 25
  // = 35, placed to the right.
  const QORIDrwDimDimension_var tread = Create(DrwDimDistance, {{{90, 10}}, {{35, 50}}}, {80, 75}),
                                rise = Create(DrwDimLength, {{{35, 50}}}, {110, 45});
  // Three rounds let a small error show itself, as it would grow with each return to the first
  // block.
  for (int i = 0; i < 3; ++i) {
    for (const Block& other : others) draw(other);
    draw(first);
    Expect(tread, 55);
    Expect(rise, 35);
    EXPECT_NEAR(GetLineEnds(tread).first.y, 75, 1e-4);
    EXPECT_NEAR(GetLineEnds(rise).first.x, 110, 1e-4);
  }
}

// Seen so, the part seems to reach farther towards the line.
TEST_F(PartDimension, StandsAsFarFromAPartThatHasChangedWhileItWasSeenAslant) {
  // Unlike look, this updates the drawing, so a new direction of view takes effect together with
  // the next change of the plate.
  const auto edit = [this](double length, double width) {
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, length, 0, 1, length, width, 1, 0, width});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  };
  // Turns the axes of the view within its own plane: it still looks from above, but the plate
  // appears turned on the sheet.
  const auto look = [this](double radians) {
    const double c = std::cos(radians), s = std::sin(radians);
    ASSERT_EQ(view->GetGenerationData()->SetPlane({{}, {c, s, 0}, {-s, c, 0}}), S_OK);
  };
  edit(100, 70);
  // Placed 50 to the right of the side that it measures.
  const QORIDrwDimDimension_var side = Create(DrwDimLength, {{{100, 50}}}, {150, 30});
  look(0.3);
  // The plate is now 70 long, but turned by 0.3 its corner at (70, 50) is seen at 70 * cos(0.3) +
  // 50 * sin(0.3), about 81.6. If the distance were taken from there, the line would end up
  // elsewhere once the view is straight again.
  edit(70, 50);
  look(0);
  edit(100, 50);
  // The right side is back at 100, so the line should be 50 from it as before. The width has
  // stayed at 50 instead of 70, which is no matter for this distance.
  EXPECT_NEAR(GetLineEnds(side).first.x, 150, 1e-4);
}

// The curve in which it leaves the shaft then has neither a centre nor sides, and an end of it is something else.
TEST_F(PartDimension, IsMarkedWhileABossLeansOutOfItsShaft) {
  QORDocument* document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  // The shaft lies along x with its axis at y = 30 and its surface at 40.
  QORPartBuilder::AddShaft(tool, {{0, 30, 15}, {0, 1, 0}, {1, 0, 0}}, {0, 0, 1, 10, 0, 1, 10, 80, 1, 0, 80}, QOR2PI);
  // The boss stands upright beside it, with its centre at y = 48 and a radius of 10. It reaches 2
  // into the outline of the shaft and is seen as a circle.
  const QORISpecObject_var boss = QORPartBuilder::AddPad(tool, {{22, 48, 0}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 10}, 27);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const Pick axis{{70, 40}, AnnPickAxis};
  // Both start at the axis of the shaft and pick the same point of the boss. Asked for the axis,
  // that means its centre, 48 - 30 = 18 away; otherwise its near side, 38 - 30 = 8.
  const QORIDrwDimDimension_var toCentre = Create(DrwDimDistance, {axis, {{22, 38}, AnnPickAxis}}, {100, 35}),
                                toSide = Create(DrwDimDistance, {axis, {{22, 38}}}, {110, 35});
  Expect(toCentre, 18);
  Expect(toSide, 8);
  // Already 3 degrees are enough to lose the circle, so there must be no value that is only nearly
  // right.
  for (const double degrees : {3.0, 30.0}) {
    const double c = std::cos(degrees * QORDegreeToRadian), s = std::sin(degrees * QORDegreeToRadian);
    // The boss leans along the shaft, towards greater x, about the second axis of its plane.
    QORFields(boss).SetReals("Plane", {22, 48, 0, c, 0, -s, 0, 1, 0});
    QORUpdateContainer(sheet.GetContainer());
    for (const QORIDrwDimDimension_var& each : {toCentre, toSide}) EXPECT_TRUE(IsMarked(each)) << degrees;
  }
  // Upright again, both find the circle and their former values.
  QORFields(boss).SetReals("Plane", {22, 48, 0, 1, 0, 0, 0, 1, 0});
  Expect(toCentre, 18);
  Expect(toSide, 8);
}

// A hole has a direction, and doesn't tell how it has turned about that.
TEST_F(PartDimension, SaysTheSameWhenTheWholePartTurns) {
  // Both holes are blind and lie in the middle of the plate's thickness: one along y = 50 up to x
  // = 40, the other along x = 48 up to y = 25.
  const QORISpecObject_var along = QORPartBuilder::AddHole(plate.tool, {0, 50, 5}, {1, 0, 0}, 6, 40),
                           across = QORPartBuilder::AddHole(plate.tool, {48, 0, 5}, {0, 1, 0}, 5, 25);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 40, 1, 80, 60, 1, 0, 60});
  const Pick low{{25, 24}}, high{{25, 36}}, axis{{10, 47}, AnnPickAxis}, wall{{10, 47}}, left{{45.5, 10}},
      right{{50.5, 10}}, bevel{{90, 50}}, bottom{{40, 50}}, bottomAcross{{48, 25}};
  // The values tell the two sides of each hole apart. From the low and the high side of the hole
  // at (25, 30), with radius 6, it is 26 and 14 to the axis at 50, but 23 and 11 to its wall at
  // 47. The bevel runs at 45 degrees to the bottoms of both blind holes.
  const struct {
    QORDrwDimType kind;
    std::vector<Pick> picks;
    double value;
  } cases[] = {{DrwDimDistance, {low, axis}, 26},
               {DrwDimDistance, {high, axis}, 14},
               {DrwDimDistance, {low, wall}, 23},
               {DrwDimDistance, {high, wall}, 11},
               {DrwDimDistance, {right, {{60, 30}}}, 9.5},
               {DrwDimDistance, {left, {{80, 30}}}, 34.5},
               {DrwDimAngle, {bevel, bottom}, QORPI / 4},
               {DrwDimAngle, {bottom, bevel}, QORPI / 4},
               {DrwDimAngle, {bevel, bottomAcross}, QORPI / 4}};
  // Once lying flat and once set upright. The view leans with the part, so the same picks fit
  // both.
  for (const double lean : {0.0, QORPIBY2}) {
    const auto lie = QORMathTransformation::Rotation({QORMathPoint(), QORMathVector(1, 0, 0)}, lean);
    const auto turn = [&](double degrees) {
      // Applied from right to left: the part turns about z first and leans afterwards, so that it
      // turns within the plane of the view.
      const auto place = lie * TurnAboutZ(degrees * QORDegreeToRadian);
      Lay(plate.pad, place * Sheet::Top());
      // The holes have a place and a direction of their own and don't follow the plate, so each
      // has to be moved with it. The numbers are those of the part before it turns.
      const std::tuple<QORISpecObject_var, QORMathPoint, QORMathVector> holes[] = {
          {plate.left, {25, 30, 10}, {0, 0, -1}},
          {plate.right, {70, 30, 10}, {0, 0, -1}},
          {along, {0, 50, 5}, {1, 0, 0}},
          {across, {48, 0, 5}, {0, 1, 0}}};
      for (const auto& [hole, start, way] : holes) {
        const QORMathPoint origin = place * start;
        // A direction is only turned, while the origin above is moved as well.
        const QORMathVector direction = place * way;
        QORFields(hole).SetReals("Origin", {origin.x, origin.y, origin.z});
        QORFields(hole).SetReals("Direction", {direction.x, direction.y, direction.z});
      }
    };
    // Brings the part into the lean of this pass before the view is made and picked in.
    turn(0);
    view = sheet.Show(plate.GetRoot(), lie * Sheet::Top());
    std::vector<QORIDrwDimDimension_var> made;
    for (const auto& [kind, picks, value] : cases)
      made.push_back(
          Create(kind, picks, picks[0].point + (picks[1].point - picks[0].point) / 2 + QORMathVector2D(4, 3)));
    // The angles are measured from the start, not from the step before, and end where they began.
    for (const double degrees : {0, 90, 201, 345, 170, 0}) {
      SCOPED_TRACE(testing::Message() << degrees << ", leaning by " << lean);
      turn(degrees);
      for (std::size_t i = 0; i < made.size(); ++i) Expect(made[i], cases[i].value);
    }
  }
}

// It has nearly the same places in its left hand, but nothing was drawn anew.
TEST_F(PartDimension, KeepsTheSidesOfASlottedPlateThatTurns) {
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 50, 1, 0, 50});
  QORDeleteFeature(plate.right);
  for (const double low : {26, 36}) {
    const double high = low + 8, middle = low + 4;
    // A slot 8 wide with round ends: lines along low and high, and arcs through x = 79 and 56
    // halfway between them.
    const QORISpecObject_var slot = QORPartBuilder::AddPad(
        plate.tool, {}, {60, low, 1, 75, low, 2, 79, middle, 75, high, 1, 60, high, 2, 56, middle, 60, low}, 10, 1);
    const auto turn = [&](double degrees) {
      // Everything turns about the upright axis through (50, 30). Plate, slot and hole are
      // features of their own, so all three are moved.
      const auto place = QORMathTransformation::Rotation({QORMathPoint(50, 30, 0), QORMathVector(0, 0, 1)},
                                                         degrees * QORDegreeToRadian);
      for (const QORISpecObject_var& each : {plate.pad, slot}) Lay(each, place * Sheet::Top());
      // The hole sits at half the plate's width of 50, so it can't tell one long side from the
      // other; only the slot is off the middle.
      const QORMathPoint hole = place * QORMathPoint(30, 25, 10);
      Plate::MoveHole(plate.left, hole.x, hole.y);
    };
    turn(0);
    Sheet::Update(view);
    // Both go to the same side of the slot, from opposite edges. For 26 they are 26 and 24; had
    // they changed to its other side at 34, they would say 34 and 16. The name used for the second
    // hides the plane above within this loop.
    const QORIDrwDimDimension_var below = Create(DrwDimDistance, {{{5, 0}}, {{65, low}}}, {-10, 10}),
                                  above = Create(DrwDimDistance, {{{5, 50}}, {{65, low}}}, {-10, 40});
    for (const double degrees : {90, 0, 180, 0, 270}) {
      SCOPED_TRACE(testing::Message() << "slot from " << low << ", turned by " << degrees);
      turn(degrees);
      Expect(below, low);
      Expect(above, 50 - low);
    }
    // The next pass makes a slot in another place and would otherwise find this one beside it.
    QORDeleteFeature(slot);
  }
}

// The plate tells how the part lies, but the slot across it still runs as it did.
TEST_F(PartDimension, SaysTheSameWhenThePlateIsDrawnFromItsOppositeCorner) {
  // Its sketch lies at y = -1, just outside the plate, and its plane looks away from it. The
  // negative length thus cuts into the plate, up to y = 19. The slot has round ends of radius 3
  // about x = 48 and 60.
  QORPartBuilder::AddPad(plate.tool, {{48, -1, 5}, {1, 0, 0}, {0, 0, 1}},
                         {0, -3, 1, 12, -3, 2, 15, 0, 12, 3, 1, 0, 3, 2, -3, 0, 0, -3}, -20, 1);
  const double s = std::sqrt(0.5), t = std::sqrt(1.0 / 6);
  // Both directions have length one, as 1/6 + 1/6 + 4/6 is 1. Seen so, z points straight up and y
  // rises at 30 degrees, which gives the 60 degrees between the hole and the slot.
  const QORMathPlane isometric({0, 0, 0}, {s, s, 0}, {-t, t, 2 * t});
  view = sheet.Show(plate.GetRoot(), isometric);
  const auto see = [&](const QORMathPoint& place, QORAnnInfo info) {
    Pick pick{{}, info};
    isometric.Project(place, pick.point.x, pick.point.y);
    return pick;
  };
  const auto create = [&](QORAnnInfo info) {
    // Round walls show as lines only where they turn away from the eye. These points are on such
    // lines: on the hole 6 from its axis towards (1, 1, 0), on the slot 3 from the middle of its
    // left end towards (-1, 0, 1).
    const Pick hole = see({25 + 6 * s, 30 + 6 * s, 5}, info), slot = see({48 - 3 * s, 12, 5 + 3 * s}, info);
    return Create(DrwDimAngle, {hole, slot}, {40, 0});
  };
  const QORIDrwDimDimension_var ofOutlines = create(AnnPickElement), ofAxes = create(AnnPickAxis);
  // The second plane starts at the opposite corner and runs backwards, so the plate covers the
  // same area with its sides exchanged. The holes and the slot stay where they are.
  for (const QORMathPlane& plane : {Sheet::Top(), QORMathPlane({100, 60, 0}, {-1, 0, 0}, {0, -1, 0}), Sheet::Top()}) {
    Lay(plate.pad, plane);
    // The two dimensions show different angles between the same directions, 120 degrees for the
    // outlines and 60 for the axes. Each must stay with its own, since the other would fit the
    // lines just as well.
    Expect(ofOutlines, 2 * QORPI / 3);
    Expect(ofAxes, QORPI / 3);
  }
}

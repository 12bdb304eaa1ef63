// Bent tubes, rails and rods in their next size. Cut along the middle of a tube, each bend shows two arcs that end at
// the same edges.
#include <array>
#include <cmath>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"

namespace {

constexpr double width = 600, diameter = 40;

// Used as a sign: it mirrors the positions and the axis of the tube's features.
enum Start : int { FromTheLeft = 1, FromTheRight = -1 };

// Makes an arch out of a bend, a straight piece and a second bend. The middle lines of its feet
// are 600 apart whatever the radius is, since the straight piece takes up the rest: 400 for a
// radius of 100. Both starts give the same shape; only the order and the directions of the
// features differ.
QORDocument* BendTube(double radius, Start start) {
  QORDocument* const document = QORPartBuilder::CreatePart("Tube");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  const double side = start, middle = side * (width / 2 - radius);
  const QORMathVector axis(0, side, 0);
  const auto bend = [&](double x, const QORMathVector& out) {
    // The axis changes its sign together with the side, so that a quarter turn leads from the foot
    // up to the straight piece from either start. With only one of them mirrored, the bend would
    // go down.
    QORPartBuilder::AddShaft(tool, {{x, 0, 0}, out, axis}, {5, radius, 0, diameter / 2}, QORPIBY2);
  };
  bend(-middle, {-side, 0, 0});
  QORPartBuilder::AddPad(tool, {{-middle, 0, radius}, axis, {0, 0, 1}}, {5, 0, 0, diameter / 2}, 2 * std::abs(middle));
  bend(middle, {0, 0, 1});
  return document;
}

// Two legs with a bend between them. On the first one stands a row of brackets, and one on the second.
struct Rail {
  enum Hand : int { Right = 1, Left = -1 };
  static constexpr double height = 180, thickness = 8, bracket = 74.2;
  // The starts are distances along the legs: the first from the free end of the first leg, the
  // second from the end of the bend.
  double radius, legs[2], starts[2], pitch;
  Hand hand;

  // The first leg runs along x and ends at the origin, where the bend begins. The second leg runs
  // along y, to the side that the hand gives.
  QORDocument* Make() const {
    QORDocument* const document = QORPartBuilder::CreatePart("Rail");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const double side = hand;
    // Both y and z take the sign of the hand. Their product with x or with each other thus keeps
    // its direction where it must: the quarter turn ends along x, and the second leg leads away
    // from the bend.
    const QORMathVector x(1, 0, 0), y(0, side, 0), z(0, 0, side);
    const QORRawColldouble round = {5, 0, 0, diameter / 2};
    QORPartBuilder::AddPad(tool, {{-legs[0], 0, 0}, {0, 1, 0}, {0, 0, 1}}, round, legs[0]);
    QORPartBuilder::AddShaft(tool, {{0, side * radius, 0}, -1 * y, z}, {5, radius, 0, diameter / 2}, QORPIBY2);
    QORPartBuilder::AddPad(tool, {{radius, side * radius, 0}, z, x}, round, legs[1]);
    const auto add = [&](const QORMathPlane& plane, double from, double down) {
      const double to = from + bracket;
      QORPartBuilder::AddPad(tool, plane, {from, down, 1, to, down, 1, to, 0, 1, from, 0}, thickness);
    };
    constexpr int count = 5;
    for (int i = 0; i < count; ++i)
      add({{0, thickness / 2, 0}, x, {0, 0, 1}}, starts[0] - legs[0] + i * pitch, -height);
    // The plane's own z points down for a left rail, so the height gets the sign as well. The two
    // cancel out, and the bracket hangs down for both hands.
    add({{radius - thickness / 2, 0, 0}, y, z}, radius + starts[1], -side * height);
    return document;
  }
};

}  // namespace

TEST_F(PartDimension, KnowsBothWallsOfABendFromWhicheverEndItsTubeWasDrawn) {
  constexpr double first = 100;
  view = sheet.Show(QORPartBuilder::GetRoot(BendTube(first, FromTheLeft)), Sheet::Front());
  Sheet::Cut(view, {-width, 0, width, 0});
  // A place on the bisector of the left bend, whose centre is at x = -200 in the section. Both
  // walls are arcs about it, with radii of 120 and 80.
  const auto getPlace = [&](double radius) {
    return QORMathPoint2D(first - width / 2, 0) + std::sqrt(0.5) * radius * QORMathVector2D(-1, 1);
  };
  const auto measure = [&](double radius, double place) {
    return Create(DrwDimRadius, {Pick{getPlace(radius)}}, getPlace(place));
  };
  const QORIDrwDimDimension_var outer = measure(first + diameter / 2, 150), inner = measure(first - diameter / 2, 50);
  // First the same tube in another document, then the same shape drawn from its other end, then a
  // larger one. The dimensions are made once and led from each tube to the next, so in the end
  // they must show 140 and 100.
  for (const auto& [radius, start] : {std::pair(first, FromTheLeft), {first, FromTheRight}, {120.0, FromTheRight}}) {
    SCOPED_TRACE(radius);
    QORDocument* const next = BendTube(radius, start);
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next->GetDocId()), S_OK);
    Expect(outer, radius + diameter / 2);
    Expect(inner, radius - diameter / 2);
  }
}

// Behind a bend with another angle, the end of a flat rail may run as its side did.
TEST_F(PartDimension, KeepsTheLengthOfARailBehindABendWithAnotherAngle) {
  constexpr double radius = 80, length = 50, half = 5;
  for (const auto& [degrees, next] : {std::pair(30.0, 120.0), {120.0, 30.0}, {60.0, 135.0}, {90.0, 22.5}}) {
    SCOPED_TRACE(testing::Message() << degrees << " degrees, then " << next);
    // A place on the leg behind the bend, given along it and aside from its middle line. The
    // centre of the bend is at (0, 80): for 30 degrees, the leg begins at about (40, 10.7).
    const auto getPlace = [&](double bend, double along, double aside) {
      return QORMathPoint2D(along, aside - radius).Rotated({}, bend * QORDegreeToRadian) + QORMathVector2D(0, radius);
    };
    const auto make = [&](double bend) {
      QORDocument* const document = QORPartBuilder::CreatePart("Rail");
      const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
      QORPartBuilder::AddPad(tool, {}, {-60, -half, 1, 0, -half, 1, 0, half, 1, -60, half}, half);
      const QORMathPoint2D a = getPlace(bend, 0, -half), b = getPlace(bend, length, -half),
                           c = getPlace(bend, length, half), d = getPlace(bend, 0, half);
      QORPartBuilder::AddPad(tool, {}, {a.x, a.y, 1, b.x, b.y, 1, c.x, c.y, 1, d.x, d.y}, half);
      return document;
    };
    view = sheet.Show(QORPartBuilder::GetRoot(make(degrees)), Sheet::Top());
    const auto measure = [&](const QORMathPoint2D& from, const QORMathPoint2D& to) {
      return Create(DrwDimDistance, {{from}, {to}}, from + QORMathVector2D(20, 20));
    };
    const QORIDrwDimDimension_var between = measure(getPlace(degrees, 0, 1), getPlace(degrees, length, 1)),
                                  across = measure(getPlace(degrees, 9, -half), getPlace(degrees, 9, half));
    // From 30 to 120 degrees the leg turns by 90, so its ends now have the direction that its
    // sides had. Edges matched by direction would exchange the length of 50 and the width of 10.
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(next)->GetDocId()), S_OK);
    Expect(between, length);
    Expect(across, 2 * half);
  }
}

// The row of brackets alone looks rather like one in another size.
TEST_F(PartDimension, GoesToTheSameSideOfABracketOnTheOtherHandOfARail) {
  const Rail first{258.5, {2033, 274}, {84.6, 89.7}, 445.6, Rail::Right},
      next{349.3, {1969.2, 407.1}, {130.3, 123.9}, 382.1, Rail::Left};
  view = sheet.Show(QORPartBuilder::GetRoot(first.Make()), Sheet::Side());
  const double end = first.radius + first.legs[1], side = first.radius + first.starts[1];
  // From the end of the second leg to the farther side of its bracket: 274 - 89.7 = 184.3.
  const QORIDrwDimDimension_var toBracket = Create(DrwDimDistance, {{{end, 10}}, {{side, -120}}}, {side, 90});
  Expect(toBracket, first.legs[1] - first.starts[1]);
  ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.Make()->GetDocId()), S_OK);
  // This is to be 407.1 - 123.9 = 283.2. The other side of the bracket would give 74.2 less, and
  // the changed hand has exchanged the two in the view.
  Expect(toBracket, next.legs[1] - next.starts[1]);
}

// Six eyes around the crown of a bell. From above, each of them shows two lines square to its axis.
TEST_F(PartDimension, KeepsTheAngleBetweenEyesThatGetWiderAndStandFartherOut) {
  constexpr int count = 6, opposite = 3;
  constexpr double step = QOR2PI / count, place = 120;
  QORDocument* const document = QORPartBuilder::CreatePart("Crown");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 250}, 40);
  const auto getWay = [](int eye) { return QORMathVector2D(std::cos(eye * step), std::sin(eye * step)); };
  // The first direction leads outward and the second, about which the wire is turned, lies square
  // to it in the horizontal. Half a turn thus makes an arch that stands along the radius.
  const auto getPlane = [&](int eye, double out) {
    const QORMathVector2D way = getWay(eye);
    return QORMathPlane({out * way.x, out * way.y, 37}, {way.x, way.y, 0}, {way.y, -way.x, 0});
  };
  std::vector<QORISpecObject_var> eyes;
  for (int i = 0; i < count; ++i)
    eyes.push_back(QORPartBuilder::AddShaft(tool, getPlane(i, place), {5, 35, 0, 12}, QORPI));
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const auto getSide = [&](int eye, int side) {
    return Pick{QORMathPoint2D() + place * getWay(eye) + 12 * side * Turned(getWay(eye))};
  };
  std::vector<std::pair<QORIDrwDimDimension_var, double>> angles;
  // The eye opposite to the first one is left out, as its sides are parallel to those of the first
  // and make no angle. Each pair is measured between all four combinations of sides, eight
  // dimensions in all.
  for (int i = 1; i < opposite; ++i)
    for (const int side : {-1, 1})
      for (const int other : {-1, 1})
        angles.emplace_back(Create(DrwDimAngle, {getSide(0, side), getSide(i, other)},
                                   QORMathPoint2D(220, 0).Rotated({}, i * step / 2)),
                            i * step);
  // The same eyes are changed in place, one size after the other. Their directions stay, so the
  // angles must stay at 60 and 120 degrees while each line moves outward and aside.
  for (const auto& [radius, wire, out] : {std::array{42., 14., 150.}, {30., 10., 100.}, {52., 18., 180.}}) {
    SCOPED_TRACE(out);
    for (int i = 0; i < count; ++i) {
      Lay(eyes[i], getPlane(i, out));
      QORFields(eyes[i]).SetReals("Profile", {5, radius, 0, wire});
    }
    for (const auto& [angle, radians] : angles) Expect(angle, radians);
  }
}

// Plans from the workshop, typed into in any order and compared with plain arithmetic.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numeric>
#include <random>
#include <tuple>

#include "host/features/undo.h"
#include "tests/sketch/plan_scene.h"

namespace {

// Draws workshop parts, types sizes into their constraints, and checks that the drawn points land
// where plain arithmetic puts them. A test keeps its sizes in local variables; Drive ties a
// constraint to such a variable, and Expect stores a function that works out a point's place from
// the same variables. TypeThirty or TypeOne then changes the model and the variable together, and
// Compare asks those functions again and measures how far the model is off. So the variables have
// to outlive the typing, and the drawing, Drive and Expect come before it. A few tests skip this
// record and check their points directly after SetValue.
constexpr double Near = 1e-6;

using Element = PlanScene::Element;
using Place = std::function<QORMathPoint2D()>;

// A drawn plan, its sizes, and where its points should be.
class WorkshopPlan : public testing::Test, protected PlanScene {
 protected:
  // The values are indices into the axes array in Drive, so their order matters there: entry 0 is
  // left as constructed and gives no direction, 1 and 2 are filled with the sketch's axes.
  enum Way { Straight, Across, Upwards };
  // The model holds the value that is typed.
  QORICst_var Drive(const char* name, int kind, const Element& first, const Element& second, double& value, double low,
                    double high, Way way = Straight) {
    QORBaseUnknown_var origin, axes[3];
    // Fills the entries for Across and Upwards, so the two directions are those of the sketch
    // itself.
    view->GetSketch()->GetAxisSystem(origin, axes[Across], axes[Upwards]);
    const QORICst_var made = PlanScene::Drive(kind, first, second, axes[way]);
    // Keeps the address of the caller's variable, not its value. That variable must be the one
    // that the expected places read, and it must live until the typing is over.
    sizes_.push_back({name, made, &value, low, high});
    EXPECT_NEAR(Get(made), value, Near) << name;
    return made;
  }
  // The place is a function and not a point because it is asked again at each comparison, after
  // the sizes have changed. What it captures by reference must still exist then; loop counters
  // have to be captured by copy.
  void Expect(const char* name, const Element& point, Place place) {
    places_.push_back({name, point, std::move(place)});
  }
  // Used by the two bushes in section, which are both drawn 60 long on this line.
  void DrawAxis() const {
    const Element axis = Add("DrwAxisLine");
    QORFields(axis).SetReals("Data", {-5, 0, 65, 0});
  }
  // The place is called for drawing first and moved into the record afterwards; the other way
  // round there might be no function left to call.
  Element DrawPoint(const char* name, Place place) {  // where it should be
    const Element point = Point(place());
    Expect(name, point, std::move(place));
    return point;
  }

  // The arcs get their ends counter-clockwise: from the top over the left to the bottom, then from
  // the bottom over the right to the top. No place is recorded for the outline, so Compare doesn't
  // look at it.
  void DrawSlot(const Element& centre, double radius, double length) const {  // to the right of it
    const QORMathPoint2D left = At(centre), right = left + QORMathVector2D(length, 0);
    const QORMathVector2D up(0, radius);
    const Element a = Point(left + up), b = Point(left - up), c = Point(right - up), d = Point(right + up);
    Arc(a, b, centre);
    Join(b, c);
    Arc(c, d, right);
    Join(d, a);
  }
  // Line i runs from point i to the next one, and the last line returns to the first point. For a
  // rectangle listed counter-clockwise from its lower left corner, 0 is the bottom, 1 the right, 2
  // the top and 3 the left side. The indices in the tests rely on this.
  std::vector<Element> Close(const std::vector<Element>& points) const {  // the first line begins at the first point
    std::vector<Element> lines;
    for (std::size_t i = 0; i < points.size(); ++i) lines.push_back(Join(points[i], points[(i + 1) % points.size()]));
    return lines;
  }

  // Thirty values in random order. Those that the model finds impossible have to be refused, with nothing moved.
  void TypeThirty(
      unsigned seed, const std::function<bool()>& isPossible = [] { return true; }) {
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    // The generator's numbers are laid down by the standard, those of the distribution are not. A
    // seed therefore repeats its run with the same library, but may give other values with another
    // one.
    std::mt19937 random(seed);
    // If the drawing itself is off, the thirty steps would only repeat the same failure. The
    // assertion leaves this function, not the test that called it.
    ASSERT_TRUE(Compare("drawn"));
    for (int step = 0; step < 30; ++step) {
      // At least one size must have been driven before, or this divides by zero.
      const Size& size = sizes_[random() % sizes_.size()];
      // Rounded to one decimal: 52.3478 is multiplied to 523.478, rounded to 523 and typed as
      // 52.3. As the bounds in this file are whole numbers, rounding can reach them but not pass
      // them.
      const double before = *size.value,
                   typed = std::round(10 * std::uniform_real_distribution(size.low, size.high)(random)) / 10;
      SCOPED_TRACE(testing::Message() << "step " << step << ": " << size.name << " " << before << " becomes " << typed);
      *size.value = typed;
      // Asked after the new value has been stored, since the predicates read the test's variables
      // by reference and have to judge the plan as it would become.
      const bool isTaken = isPossible();
      // The typing and the update stand between Begin and Commit, so that the single Undo below is
      // expected to take back both.
      QORUndoManager::Begin();
      size.constraint->SetValue(typed);
      QORUpdateContainer(GetContainer());
      QORUndoManager::Commit();
      // After a refusal the variable returns to its old value before anything is compared, so the
      // places that are asked for below are those from before the typing.
      if (!isTaken) *size.value = before;
      // The message tells what the model did against expectation: "refused" where the value should
      // have been taken, "taken" where it should have been refused.
      EXPECT_NEAR(Get(size.constraint), *size.value, Near) << (isTaken ? "refused" : "taken");
      ASSERT_TRUE(Compare("typed"));
      // Undo is tried after about half of the changes that were taken. The random number is drawn
      // only if the first two conditions don't hold, so a change in what is possible also shifts
      // the rest of the sequence.
      if (!isTaken || typed == before || random() % 2) continue;
      QORUndoManager::Undo();
      *size.value = before;
      ASSERT_TRUE(Compare("undone"));
      // About half of the undone changes stay undone. The next value is then typed on top of an
      // undone state.
      if (random() % 2) continue;
      // The variable has to follow Undo and Redo by hand, because the record knows nothing of the
      // undo manager.
      QORUndoManager::Redo();
      *size.value = typed;
      ASSERT_TRUE(Compare("done again"));
    }
  }

  // Finds the size by the address of its variable, as names such as "length" occur more than once.
  // There is no undo and no refusal here: the typed value must be one that the plan can take.
  void TypeOne(const double* value, double typed) {
    for (const Size& size : sizes_) {
      if (size.value != value) continue;
      SCOPED_TRACE(testing::Message() << size.name << " becomes " << typed);
      size.constraint->SetValue(typed);
      EXPECT_NEAR(Get(size.constraint), typed, Near);
      *size.value = typed;
      // Compared only after the variable has the new value, since the places are worked out from
      // it.
      EXPECT_TRUE(Compare("typed"));
    }
  }

 private:
  // One typed size: its constraint, the test's variable that mirrors it, and the range to draw
  // from.
  struct Size {
    const char* name;
    QORICst_var constraint;
    double *value, low, high;
  };
  // One watched point and the function that tells where it belongs for the present sizes.
  struct Expected {
    const char* name;
    Element point;
    Place place;
  };

  // Goes through all the points even after one has failed, so that a failure shows which part of
  // the plan moved and which stayed. The result lets the caller stop before it types into a broken
  // plan.
  bool Compare(const char* when) const {
    bool isSame = true;
    for (const auto& [name, point, getPlace] : places_) {
      const QORMathPoint2D is = At(point), wanted = getPlace();
      if (is.DistanceTo(wanted) < Near) continue;
      isSame = false;
      ADD_FAILURE() << when << ": " << name << " is at " << is.x << ", " << is.y << " instead of " << wanted.x << ", "
                    << wanted.y;
    }
    return isSame;
  }

  // In the order of the Drive calls. Random steps pick by index, so adding or reordering those
  // calls changes what a seed types.
  std::vector<Size> sizes_;
  std::vector<Expected> places_;
};

// The parameter is the seed and also picks the variant, by its remainder or its size: which point
// is fixed, which side is measured, which of two lines comes first.
class AnyOrder : public WorkshopPlan, public testing::WithParamInterface<int> {};

// Where the line that touches both circles on their right side, seen from the first to the second, touches the first.
QORMathPoint2D Touch(const QORMathPoint2D& first, double radius, const QORMathPoint2D& second, double otherRadius) {
  const QORMathVector2D way = second - first;
  // The radii towards both touching points are parallel, and along the way they differ by the
  // difference of the radii. With 30 and 12 at a distance of 80 the sine is 18 / 80 = 0.225 and
  // the cosine 0.974. The distance must be greater than the difference of the radii, or there is
  // no such line and the root is not a number.
  const double distance = way.Norm(), sine = (radius - otherRadius) / distance, cosine = std::sqrt(1 - sine * sine);
  // The way turned by a quarter clockwise: for a way of (1, 0) this is (0, -1).
  const QORMathVector2D along = way / distance, right(along.y, -along.x);
  // The vector in brackets has length one. With the numbers above and the first circle at the
  // origin the result is about (6.75, -29.23).
  return first + radius * (sine * along + cosine * right);
}

// Around three wheels, whose places are measured from the first one.
TEST_P(AnyOrder, ChainCover) {
  // The wheels are listed counter-clockwise, so the right side of the way from one to the next is
  // the outer side, where the chain cover runs.
  double r[] = {60, 35, 20}, x[] = {0, 220, 90}, y[] = {0, 40, 150};
  // The remainder lets callers ask for the wheel after the last one, which is the first again.
  const auto centre = [&](int i) { return QORMathPoint2D(x[i % 3], y[i % 3]); };
  Element centres[3], leaving[3], arriving[3], arcs[3];
  const auto getLeaving = [&](int i) { return Touch(centre(i), r[i], centre(i + 1), r[(i + 1) % 3]); };
  const auto getArriving = [&](int i) {  // the same line, from its other end
    const int last = (i + 2) % 3;
    // The line stands at a right angle to the radius at both of its ends, so the unit vector found
    // at the wheel before serves for this wheel too and only has to be scaled by its radius.
    const QORMathVector2D normal = (Touch(centre(last), r[last], centre(i), r[i]) - centre(last)) / r[last];
    return centre(i) + r[i] * normal;
  };
  // All points are drawn before any line, as the line from wheel i ends at a point of the next
  // wheel.
  for (int i = 0; i < 3; ++i) {
    centres[i] = Point(centre(i));
    leaving[i] = Point(getLeaving(i));
    arriving[i] = Point(getArriving(i));
  }
  for (int i = 0; i < 3; ++i) {
    Join(leaving[i], arriving[(i + 1) % 3]);
    // Counter-clockwise from where the line before arrives to where the next one leaves.
    arcs[i] = Arc(arriving[i], leaving[i], centres[i]);
    // The counter is captured by copy because it is gone when the place is asked for. The arrays
    // are captured by reference so that typed values are seen.
    Expect("centre", centres[i], [&, i] { return centre(i); });
    Expect("line's start", leaving[i], [&, i] { return getLeaving(i); });
    Expect("line's end", arriving[i], [&, i] { return getArriving(i); });
  }
  // With an even parameter nothing is fixed, and yet the first wheel is expected to stay at the
  // origin.
  if (GetParam() % 2) Fix(centres[0]);
  // The ranges leave a touching line for each pair of wheels, so nothing has to be refused. For
  // the first and the last wheel the radii differ by at most 80 - 10 = 70, while their centres are
  // at least 130 apart.
  Drive("driver's radius", CstRadius, arcs[0], {}, r[0], 40, 80);
  Drive("driven radius", CstRadius, arcs[1], {}, r[1], 20, 60);
  Drive("idler's radius", CstRadius, arcs[2], {}, r[2], 10, 40);
  Drive("driven across", CstDistance, centres[0], centres[1], x[1], 180, 300, Across);
  Drive("driven upwards", CstDistance, centres[0], centres[1], y[1], 5, 60, Upwards);
  Drive("idler across", CstDistance, centres[0], centres[2], x[2], 40, 140, Across);
  Drive("idler upwards", CstDistance, centres[0], centres[2], y[2], 130, 220, Upwards);
  TypeThirty(GetParam());
}

// It turns left and then right, with a piece between that is much shorter than wide. Only the first one has a width.
TEST_P(AnyOrder, ConveyorWithTwoCurves) {
  // The middle piece is 100 long and 600 wide; typing can shrink it to 50 or stretch it to 5000.
  double start = 1000, aisle = 3000, width = 600, lengths[] = {3000, 100, 2000}, radii[] = {800, 900},
         turns[] = {GetParam() % 2 ? 90.0 : 45.0, 30};
  const auto getAxis = [&](int curve) {  // as seen from the start of the piece before it, on its right side
    // The left turn has its centre on the left, beyond the width: (3000, 600 + 800 = 1400). The
    // right turn has it below the right side: (100, -900). So each radius belongs to the inner
    // side of its curve.
    return QORMathPoint2D(lengths[curve], curve == 0 ? width + radii[0] : -radii[1]);
  };
  const auto getStart = [&](int piece) {
    // The start of the first piece on its right side, at (1000, -3000): as far from both walls as
    // start and aisle say.
    QORMathTransformation2D place({}, {start, -aisle});
    for (int i = 0; i < piece; ++i) {
      const double radians = (i == 0 ? turns[i] : -turns[i]) * QORDegreeToRadian;
      // Read from the right: go along the piece, then turn about the curve's centre, then place
      // the result. With a first turn of 90 degrees, (3000, 0) turns about (3000, 1400) into
      // (4400, 1400), and the second piece starts at (5400, -1600).
      place =
          place * QORMathTransformation2D::Rotation(getAxis(i), radians) * QORMathTransformation2D({}, {lengths[i], 0});
    }
    return place;
  };
  // From 5 on, lines are drawn across the belt at each joint too, and a table is added. Below that
  // it is one outline with a line at its beginning and one at its end.
  const bool isDrawnInPieces = GetParam() > 4;
  Element corners[3][2][2], sides[3][2], starts[3], arcs[2][2];  // of each piece its right side and its left one
  for (int i = 0; i < 3; ++i) {
    for (const int side : {0, 1}) {
      for (const int end : {0, 1}) {
        // Piece, side and end are copied, since they belong to the loops; the sizes are reached by
        // reference through getStart.
        const Place getCorner = [&, i, side, end] {
          return getStart(i) * QORMathPoint2D(end * lengths[i], side * width);
        };
        corners[i][side][end] = DrawPoint("corner", getCorner);
      }
      sides[i][side] = Join(corners[i][side][0], corners[i][side][1]);
    }
    // In the single outline the entries for the second and third piece stay empty. The third is
    // used only below, for the table, which exists only when the pieces are drawn separately.
    if (i == 0 || isDrawnInPieces) starts[i] = Join(corners[i][0][0], corners[i][1][0]);
    if (i == 2 || isDrawnInPieces) Join(corners[i][0][1], corners[i][1][1]);
  }
  for (const int i : {0, 1}) {
    Element centre;
    for (const int side : {0, 1}) {
      if (side == 0 || GetParam() % 3) centre = Point(getStart(i) * getAxis(i));  // else both sides share it
      const Element &before = corners[i][side][1], &behind = corners[i + 1][side][0];
      // The left turn runs counter-clockwise from the piece before to the one behind. The right
      // turn runs clockwise, so its ends are swapped to keep the same sense.
      arcs[i][side] = i == 0 ? Arc(before, behind, centre) : Arc(behind, before, centre);
    }
  }
  // Two fixed lines along the axes of the drawing. Start is measured from the upright one, aisle
  // from the level one.
  const Element wall = Line({0, -9000}, {0, 0}), otherWall = Line({0, 0}, {9000, 0});
  Fix(wall);
  Fix(otherWall);
  Drive("start", CstDistance, wall, starts[0], start, 500, 3000);
  Drive("aisle", CstDistance, otherWall, sides[0][0], aisle, 2500, 4000);
  Drive("width", CstDistance, sides[0][0], sides[0][1], width, 400, 900);
  for (const int i : {0, 1, 2}) Drive("length", CstLength, sides[i][0], {}, lengths[i], 50, 5000);
  for (const int i : {0, 1}) {
    // Picks the inner arc: the left side, 1, for the first curve and the right side, 0, for the
    // second. The outer arcs have no size of their own and must follow by the width.
    Drive("radius", CstRadius, arcs[i][1 - i], {}, radii[i], 500, 1500);
    Drive("turn", CstAngle, sides[i][0], sides[i + 1][0], turns[i], 20, 90);
  }
  // Declared outside the block although only the table uses them: Drive keeps their addresses, and
  // TypeThirty runs after the block has ended.
  double gap = 100, offset = 300, tableLength = 700, depth = 500;
  if (isDrawnInPieces) {  // with a table beside the last one
    const auto getTable = [&](int x, int y) {
      return getStart(2) * QORMathPoint2D(offset + x * tableLength, width + gap + y * depth);
    };
    const std::vector<Element> table =
        Close({Point(getTable(0, 0)), Point(getTable(1, 0)), Point(getTable(1, 1)), Point(getTable(0, 1))});
    Drive("gap", CstDistance, sides[2][1], table[0], gap, 50, 300);
    Drive("offset", CstDistance, starts[2], table[3], offset, 50, 500);
    Drive("table's length", CstDistance, table[3], table[1], tableLength, 400, 900);
    Drive("table's depth", CstDistance, table[0], table[2], depth, 300, 800);
    // Copies getTable, which belongs to this block. The copy still refers to the sizes outside,
    // which live on.
    Expect("table", table[0], [=] { return getTable(0, 0); });
    Expect("table's far side", table[2], [=] { return getTable(1, 1); });
  }
  TypeThirty(GetParam());
}

// It stands at the side of the other one, and no distance says so.
TEST_P(AnyOrder, ConveyorThatJoinsAnother) {
  // The two flags are independent: for 1 to 4 they give each combination once, and for 5 to 8 once
  // more with other seeds.
  const bool isRightFirst = GetParam() % 2, isRightMeasured = GetParam() % 4 < 2;
  double width = 600, length = 8000, place = 4000, own = 500, ownLength = 2500, angle = 135;
  const auto getAcross = [&] { return QORMathPoint2D(0, width); };
  const auto getFoot = [&](bool isRight) {
    // A belt cut at a slant covers more of the side it meets: 500 / sin 135 = 707.1.
    const double foot = own / std::sin(angle * QORDegreeToRadian);
    // The measured foot gets a factor of 0 and lies at the place itself. The other one is shifted
    // by +1 or -1 times the slanted width: with the right foot at 4000 the left one is at 3292.9.
    return getAcross() + QORMathVector2D(place + (isRight - isRightMeasured) * foot, 0);
  };
  const auto getEnd = [&](bool isRight) {
    // The angle is measured against the upper side of the main belt, which runs leftwards, so 135
    // there is 45 degrees against the x axis.
    const double radians = (180 - angle) * QORDegreeToRadian;
    const QORMathVector2D along = Towards(radians);
    // The far end is cut square, unlike the feet. At 135 degrees the right side is 2500 long as
    // given, while the left one comes to 3000.
    return getFoot(true) + ownLength * along + (isRight ? 0 : own) * Turned(along);
  };
  const Element start = Point({0, 0});
  const std::vector<Element> main = Close({start, Point({length, 0}), Point({length, width}), Point(getAcross())});
  // Indexed by isRight: entry 0 is the left one and entry 1 the right one.
  const Element feet[] = {Point(getFoot(false)), Point(getFoot(true))},
                ends[] = {Point(getEnd(false)), Point(getEnd(true))};
  const std::vector<Element> branch = Close({feet[0], feet[1], ends[1], ends[0]});
  Fix(start);
  for (const bool isRight : {false, true}) {
    Expect("foot", feet[isRight], [=] { return getFoot(isRight); });
    Expect("end", ends[isRight], [=] { return getEnd(isRight); });
  }
  Drive("width", CstDistance, main[0], main[2], width, 400, 1000);
  Drive("length", CstDistance, main[3], main[1], length, 7000, 12000);
  Drive("place", CstDistance, main[3], feet[isRightMeasured], place, 2500, 5000);
  Drive("branch's width", CstDistance, branch[isRightFirst ? 1 : 3], branch[isRightFirst ? 3 : 1], own, 300, 900);
  Drive("branch's length", CstLength, branch[1], {}, ownLength, 1500, 5000);
  Drive("angle", CstAngle, main[2], branch[1], angle, 105, 150);
  TypeThirty(GetParam());
}

// The socket of a spanner, with six or eight sides, level or askew. One corner is measured from the lower edge.
TEST_P(AnyOrder, RegularSocket) {
  const int count = GetParam() % 4 < 2 ? 6 : 8;
  // An even parameter puts corner 0 half a side above the x axis, so that a side stands upright
  // there; 0.2 radians is askew for both counts.
  const double turn = GetParam() % 2 ? 0.2 : QORPI / count;
  double flats = 13, height = 20, width = 60;
  const auto fromMiddle = [&](int i) {
    // Half the width across flats reaches the middle of a side; a corner is farther out by the
    // cosine of half a side's angle. For six sides and 13 this gives 6.5 / 0.866 = 7.51.
    const double radius = flats / 2 / std::cos(QORPI / count), radians = turn + QOR2PI * i / count;
    return QORMathVector2D(radius * std::cos(radians), radius * std::sin(radians));
  };
  // The height belongs to corner 0, so when the flats grow the middle moves up or down by the
  // change of that corner, while it stays at x = 30.
  const auto getCorner = [&](int i) { return QORMathPoint2D(30, height - fromMiddle(0).y) + fromMiddle(i); };
  const std::vector<Element> plate = Close({Point({0, 0}), Point({width, 0}), Point({width, 50}), Point({0, 50})});
  std::vector<Element> corners;
  for (int i = 0; i < count; ++i) corners.push_back(DrawPoint("corner", [&, i] { return getCorner(i); }));
  const std::vector<Element> sides = Close(corners);
  // Half the count further on lies the opposite, parallel side. None of the others is given a
  // size.
  Drive("across flats", CstDistance, sides[1], sides[1 + count / 2], flats, 6, 32);
  Drive("height", CstDistance, plate[0], corners[0], height, 15, 35);
  Drive("plate's width", CstDistance, plate[3], plate[1], width, 50, 80);
  TypeThirty(GetParam());
}

// Nobody has given its size. One corner is measured from the edge of its plate.
TEST_F(WorkshopPlan, AnOctagonStaysAsLargeWhenItTurns) {
  // Joins one pair at a time, with the same numbering as Close.
  const auto join = [this](const std::vector<Element>& points, int i) {
    return Join(points[i], points[(i + 1) % points.size()]);
  };
  std::vector<Element> corners;
  for (int i = 0; i < 8; ++i) {
    const double radians = 0.3 + QORPI / 8 * (2 * i + 1);
    corners.push_back(Point({100 + 32 * std::cos(radians), 100 + 32 * std::sin(radians)}));
  }
  const std::vector<Element> plate = {Point({0, 0}), Point({200, 0}), Point({200, 200}), Point({0, 200})};
  std::vector<Element> sides, edges;
  for (int i = 0; i < 8; ++i) sides.push_back(join(corners, i));
  for (int i = 0; i < 4; ++i) edges.push_back(join(plate, i));
  // Calls the base class directly, so the size isn't recorded; this test types its values itself
  // and doesn't use the random steps.
  PlanScene::Drive(CstDistance, edges[3], corners[0]);
  // As drawn, the first side runs at 17.2 + 135 = 152.2 degrees and the plate's edge at 90, which
  // makes 62.2 between them. The values below lie on both sides of that, so the octagon turns to
  // and fro.
  const QORICst_var angle = PlanScene::Drive(CstAngle, sides[0], edges[1]);
  for (const double degrees : {69, 60, 68, 55}) {
    angle->SetValue(degrees);
    EXPECT_NEAR(Get(angle), degrees, Near);
    // A side of a regular octagon with corner radius 32 is 2 * 32 * sin 22.5 = 24.49 long. Since
    // no constraint says so, it shows whether the shape was kept.
    for (int i = 0; i < 8; ++i)
      EXPECT_NEAR(At(corners[i]).DistanceTo(At(corners[(i + 1) % 8])), 64 * std::sin(QORPI / 8), Near) << degrees;
  }
}

// Its seams lead from the corners to the top. One size tells all others.
TEST(RoundTent, StaysRegularAboutItsTop) {
  for (const int count : {6, 8, 12})
    for (const int typed : {0, 1, 2, 3}) {
      // A new plan for each case, so that one size is given in it and nothing from the case before
      // remains.
      const PlanScene plan;
      const auto getCorner = [count](int i, double radius) {
        // The corners sit at odd multiples of half a side's angle: 30, 90, 150 degrees and so on
        // for six.
        return QORMathPoint2D(radius, 0).Rotated({}, QORPI / count * (2 * i + 1));
      };
      const Element top = plan.Point({0, 0});
      std::vector<Element> corners, edges, seams;
      for (int i = 0; i < count; ++i) corners.push_back(plan.Point(getCorner(i, 2500)));
      for (int i = 0; i < count; ++i) {
        edges.push_back(plan.Join(corners[i], corners[(i + 1) % count]));
        seams.push_back(plan.Join(top, corners[i]));
      }
      // Four ways to give the same tent its size. Opposite parts are half the count apart.
      const struct {
        const char* name;
        int kind;
        Element first, second;
      } sizes[] = {{"edge", CstLength, edges[0], {}},
                   {"seam", CstLength, seams[0], {}},
                   {"across flats", CstDistance, edges[0], edges[count / 2]},
                   {"across corners", CstDistance, corners[0], corners[count / 2]}};
      const auto& [name, kind, first, second] = sizes[typed];
      SCOPED_TRACE(testing::Message() << name << " of " << count);
      const QORICst_var size = plan.Drive(kind, first, second);
      // All four sizes grow in proportion to the corner radius, so a tenth more in any of them
      // takes it from 2500 to 2750.
      size->SetValue(1.1 * plan.Get(size));
      EXPECT_NEAR(plan.At(top).DistanceTo({0, 0}), 0, Near);
      for (int i = 0; i < count; ++i) EXPECT_NEAR(plan.At(corners[i]).DistanceTo(getCorner(i, 2750)), 0, Near) << i;
    }
}

// Its seams lead from the corners of a crown to those of the roof. Each stays as large as it is, unless it is typed:
// with longer seams the roof grows.
TEST(RoundTent, StaysAboutItsCrown) {
  // The seams are drawn 2500 - 300 = 2200 long; more is what is added to or taken from a radius.
  constexpr double roof = 2500, crown = 300, more = 200;
  for (const int count : {6, 8, 12})
    for (const int typed : {0, 1, 2, 3}) {
      const PlanScene plan;
      const auto getCorner = [count](int i, double radius) {
        return QORMathPoint2D(radius, 0).Rotated({}, QORPI / count * (2 * i + 1));
      };
      std::vector<Element> outer, inner, edges, rims, seams;
      for (int i = 0; i < count; ++i) {
        outer.push_back(plan.Point(getCorner(i, roof)));
        inner.push_back(plan.Point(getCorner(i, crown)));
      }
      // A separate loop, since each edge needs the corner after it to be drawn already.
      for (int i = 0; i < count; ++i) {
        edges.push_back(plan.Join(outer[i], outer[(i + 1) % count]));
        rims.push_back(plan.Join(inner[i], inner[(i + 1) % count]));
        seams.push_back(plan.Join(inner[i], outer[i]));
      }
      // The side of a regular polygon is 2 * sin(half its angle) times the corner radius. For six
      // sides the factor is 1.
      const double chord = 2 * std::sin(QORPI / count);  // of a radius
      // Beside the typed length stand the two radii that must come out. An edge or a seam changes
      // the roof and leaves the crown at 300; a rim changes the crown to 500 and leaves the roof
      // at 2500, so there the seams get shorter.
      const struct {
        const char* name;
        Element line;
        double length, roof, crown;
      } sizes[] = {{"edge", edges[0], chord * (roof + more), roof + more, crown},
                   {"seam", seams[0], roof + more - crown, roof + more, crown},
                   {"rim", rims[0], chord * (crown + more), roof, crown + more},
                   {"shorter seam", seams[0], roof - more - crown, roof - more, crown}};
      const auto& [name, line, length, newRoof, newCrown] = sizes[typed];
      SCOPED_TRACE(testing::Message() << name << " of " << count);
      plan.Drive(CstLength, line)->SetValue(length);
      // The shift of the first crown corner is allowed for at all the others. So the tent may move
      // as a whole, but a turn or a change of shape still fails.
      const QORMathVector2D aside = plan.At(inner[0]) - getCorner(0, newCrown);  // a seam moves the tent by one end
      for (int i = 0; i < count; ++i) {
        EXPECT_NEAR(plan.At(outer[i]).DistanceTo(getCorner(i, newRoof) + aside), 0, Near) << i;
        EXPECT_NEAR(plan.At(inner[i]).DistanceTo(getCorner(i, newCrown) + aside), 0, Near) << i;
      }
    }
}

// From a corner of the crown to the eaves. Neither of them turns against the other one to give it.
TEST(RoundTent, GetsLongerPanelsHoweverItLies) {
  constexpr int count = 8;
  for (const double radians : {0.0, 0.3})
    for (const double more : {150, -300}) {
      SCOPED_TRACE(testing::Message() << more << " more, turned by " << radians);
      const PlanScene plan;
      const auto getCorner = [radians](int i, double radius) {
        // Corner 0 lies on the given direction itself, so the middle of the first edge is half a
        // side's angle away from it.
        return QORMathPoint2D(radius, 0).Rotated({}, radians + i * QOR2PI / count);
      };
      std::vector<Element> outer, inner, edges;
      for (int i = 0; i < count; ++i) {
        outer.push_back(plan.Point(getCorner(i, 5000)));
        inner.push_back(plan.Point(getCorner(i, 2000)));
        plan.Join(outer[i], inner[i]);
      }
      for (int i = 0; i < count; ++i) {
        edges.push_back(plan.Join(outer[i], outer[(i + 1) % count]));
        plan.Join(inner[i], inner[(i + 1) % count]);
      }
      // The distance is taken at a right angle to the edge, which is 22.5 degrees off the seam:
      // 3000 * cos 22.5 = 2771.6 as drawn and 2910.2 with 150 more. So a change of the radius
      // appears in it times that cosine.
      plan.Drive(CstDistance, inner[0], edges[0])->SetValue((3000 + more) * std::cos(QORPI / count));
      for (int i = 0; i < count; ++i) {
        // The whole difference has to go into the outer radius. The crown stays where it was
        // drawn.
        EXPECT_NEAR(plan.At(outer[i]).DistanceTo(getCorner(i, 5000 + more)), 0, Near) << i;
        EXPECT_NEAR(plan.At(inner[i]).DistanceTo(getCorner(i, 2000)), 0, Near) << i;
      }
    }
}

// An oval gasket for two bolts: a wide middle, two round ends, and four lines that touch them.
TEST_P(AnyOrder, OvalGasket) {
  double upper = 45, lower = 45, right = 15, left = 15, toRight = 70, toLeft = 70, bore = 30, hole = 6;
  const QORMathPoint2D middle(0, 0);
  const auto atRight = [&] { return QORMathPoint2D(toRight, 0); };
  const auto atLeft = [&] { return QORMathPoint2D(-toLeft, 0); };
  const auto both = [](const QORMathPoint2D& from, double r, const QORMathPoint2D& to, double s) {
    const QORMathPoint2D start = Touch(from, r, to, s);
    // The end has the same direction from its centre as the start, scaled by the ratio of the
    // radii.
    return std::pair(start, to + s / r * (start - from));
  };
  // Listed counter-clockwise from the left end along the bottom and back over the top, with the
  // touching side on the right of each way. They are functions, since each line moves with the
  // radii and distances.
  const std::function<std::pair<QORMathPoint2D, QORMathPoint2D>()> lines[] = {
      [&] { return both(atLeft(), left, middle, lower); }, [&] { return both(middle, lower, atRight(), right); },
      [&] { return both(atRight(), right, middle, upper); }, [&] { return both(middle, upper, atLeft(), left); }};
  Element starts[4], ends[4];
  const Element centre = Point(middle), rightCentre = Point(atRight()), leftCentre = Point(atLeft());
  for (int i = 0; i < 4; ++i) {
    starts[i] = Point(lines[i]().first);
    ends[i] = Point(lines[i]().second);
    Join(starts[i], ends[i]);
    Expect("line's start", starts[i], [&, i] { return lines[i]().first; });
    Expect("line's end", ends[i], [&, i] { return lines[i]().second; });
  }
  // Each arc begins where one line ends and stops where the next one starts. The middle has two
  // arcs about one centre, whose radii are typed independently.
  const Element lowerArc = Arc(ends[0], starts[1], centre), rightArc = Arc(ends[1], starts[2], rightCentre),
                upperArc = Arc(ends[2], starts[3], centre), leftArc = Arc(ends[3], starts[0], leftCentre),
                boreCircle = Hole(centre, bore), boltHole = Hole(rightCentre, hole);
  Expect("bore", boreCircle, [&] { return middle; });
  Expect("bolt hole", boltHole, atRight);
  Expect("left centre", leftCentre, atLeft);
  if (GetParam() % 2) Fix(centre);
  Drive("upper radius", CstRadius, upperArc, {}, upper, 35, 60);
  Drive("lower radius", CstRadius, lowerArc, {}, lower, 35, 60);
  Drive("right end", CstRadius, rightArc, {}, right, 8, 30);
  Drive("left end", CstRadius, leftArc, {}, left, 8, 30);
  Drive("bore", CstRadius, boreCircle, {}, bore, 10, 34);
  Drive("bolt hole", CstRadius, boltHole, {}, hole, 2, 7);
  Drive("right bolt", CstDistance, centre, rightCentre, toRight, 20, 120);
  Drive("left bolt", CstDistance, centre, leftCentre, toLeft, 20, 120);
  // A touching line exists only while the radii differ by less than the centres are apart. With 60
  // in the middle and 8 at the end they differ by 52, so a bolt at 20 must be refused.
  TypeThirty(GetParam(),
             [&] { return std::max(upper, lower) - right < toRight && std::max(upper, lower) - left < toLeft; });
}

// Steps up to a landing, the slab below them, and a post on each step.
TEST_P(AnyOrder, Staircase) {
  constexpr int Count = 5;
  double treads[Count], risers[Count], posts[Count], floor = 400, landing = 200;
  std::fill_n(treads, Count, 280);
  std::fill_n(risers, Count, 175);
  std::fill_n(posts, Count, 60);
  // Sums the steps before and adds the step's own riser: step 1 gives (280, 175 + 175 = 350). The
  // index after the last step has no riser and gives the back of the landing, (1400, 875).
  const auto getNosing = [&](int i) {  // at the front of step i
    QORMathPoint2D place(0, 0);
    for (int k = 0; k < i; ++k) place = place + QORMathVector2D(treads[k], risers[k]);
    return place + QORMathVector2D(0, i < Count ? risers[i] : 0);
  };
  const auto getTop = [&] { return getNosing(Count); };
  const Element foot = Point({0, 0});
  // Holds the back of the step before, from which the next riser goes up. After the loop it is the
  // top.
  Element last = foot;
  for (int i = 0; i < Count; ++i) {
    const Element nosing = Point(getNosing(i)), back = Point(getNosing(i) + QORMathVector2D(treads[i], 0)),
                  riser = Join(last, nosing), tread = Join(nosing, back);
    Drive("riser", CstLength, riser, {}, risers[i], 120, 220);
    Drive("tread", CstLength, tread, {}, treads[i], 200, 350);
    const auto getPost = [&, i] { return getNosing(i) + QORMathVector2D(posts[i], 0); };
    // The post shares no point with its step; only its distance to the riser ties it to the
    // stairs.
    const Element post = Line(getPost(), getPost() + QORMathVector2D(0, 900));
    Drive("post", CstDistance, riser, post, posts[i], 20, 150);
    Expect("nosing", nosing, [&, i] { return getNosing(i); });
    // The post follows sideways only. Its height is copied as drawn, because the distance to an
    // upright riser says nothing about it. getPost is copied too, as it ends with the loop's
    // round.
    Expect("post", post, [&, i, getPost, y = getPost().y] { return QORMathPoint2D(getPost().x, y); });
    last = back;
  }
  // The slab's underside runs from below the landing to the heel, so risers and treads must move
  // its upper end as well.
  const Element below = Point(getTop() - QORMathVector2D(0, landing)), heel = Point({floor, 0}),
                edge = Join(last, below);
  Join(below, heel);
  const Element ground = Join(foot, heel);
  if (GetParam() % 2) Fix(foot);
  Drive("landing", CstLength, edge, {}, landing, 120, 300);
  Drive("floor", CstLength, ground, {}, floor, 200, 600);
  Expect("foot", foot, [] { return QORMathPoint2D(0, 0); });
  Expect("top", last, getTop);
  Expect("slab", below, [&] { return getTop() - QORMathVector2D(0, landing); });
  Expect("heel", heel, [&] { return QORMathPoint2D(floor, 0); });
  TypeThirty(GetParam());
}

// The pipe of a cooler runs to and fro. Its rows are as far apart as the bends between them are wide.
TEST_P(AnyOrder, CoolingCoil) {
  constexpr int Rows = 5;
  constexpr double Width = 200;
  // A bend's radius is half of the pitch: 20 there and 40 here draw the same coil.
  const bool areBendsTyped = GetParam() % 2;
  double sizes[Rows - 1] = {20, 20, 20, 20};  // of the bends
  if (!areBendsTyped) std::fill_n(sizes, Rows - 1, 40);
  const auto getPlace = [&](int row, bool isRight) {
    // For row 2 the sum is 20 + 20 doubled, or 40 + 40 as it is: 80 in both variants. The sum
    // starts at 0.0 so that fractions aren't cut off.
    return QORMathPoint2D(isRight ? Width : 0, std::accumulate(sizes, sizes + row, 0.0) * (areBendsTyped ? 2 : 1));
  };
  Element ends[Rows][2], pipes[Rows];
  for (int i = 0; i < Rows; ++i) {
    for (const int side : {0, 1}) {
      ends[i][side] = DrawPoint("end", [&, i, side] { return getPlace(i, side); });
    }
    pipes[i] = Join(ends[i][0], ends[i][1]);
  }
  Fix(pipes[0]);
  for (int i = 0; i < Rows - 1; ++i) {
    // Bends alternate: at the right after even rows, at the left after odd ones.
    const int side = i % 2 == 0;
    const QORMathPoint2D centre = getPlace(i, side) + 0.5 * (getPlace(i + 1, side) - getPlace(i, side));
    // The index sums swap the two rows at the left, so that both kinds of bend run
    // counter-clockwise: upwards at the right, downwards at the left.
    const Element bend = Arc(ends[i + 1 - side][side], ends[i + side][side], centre);
    if (areBendsTyped)
      Drive("bend", CstRadius, bend, {}, sizes[i], 8, 40);
    else
      Drive("pitch", CstDistance, pipes[i], pipes[i + 1], sizes[i], 16, 80);
  }
  TypeThirty(GetParam());
}

// The same with both walls. The pipe stays as thick as it is when its rows are moved, and they stay when it gets
// thicker.
TEST_P(AnyOrder, WallsOfACoil) {
  constexpr int Rows = 4;
  // The narrow coil is as wide as the clear space between its rows is high: 30 - 10 = 20.
  const double width = GetParam() % 4 < 2 ? 200 : 20;
  double thickness = 10, pitches[Rows - 1] = {30, 30, 30};
  const auto getPlace = [&](int row, bool isUpper, bool isRight) {
    // The pitches place the lower walls and the thickness is added on top, so thicker rows grow
    // upwards and stay at their pitch.
    return QORMathPoint2D(isRight ? width : 0, std::accumulate(pitches, pitches + row, 0.0) + isUpper * thickness);
  };
  Element ends[Rows][2][2], walls[Rows][2];
  for (int i = 0; i < Rows; ++i)
    for (const int upper : {0, 1}) {
      for (const int right : {0, 1}) {
        ends[i][upper][right] = DrawPoint("end", [&, i, upper, right] { return getPlace(i, upper, right); });
      }
      walls[i][upper] = Join(ends[i][upper][0], ends[i][upper][1]);
    }
  // With four rows both open ends of the pipe are at the left, on the first and the last row.
  // Another count may put one of them at the right.
  for (const int row : {0, Rows - 1}) Join(ends[row][0][0], ends[row][1][0]);
  Fix(walls[0][0]);
  for (int i = 0; i < Rows - 1; ++i) {
    const int right = i % 2 == 0;
    // Halfway between the upper wall of this row and the lower wall of the next: (10 + 30) / 2 =
    // 20 for the first bend. Both arcs share it.
    const QORMathPoint2D centre(right * width, (getPlace(i, true, right).y + getPlace(i + 1, false, right).y) / 2);
    for (const int outer : {0, 1}) {
      // The inner arc joins the walls that face each other, the outer one those that face away. As
      // drawn their radii are 10 and 20, which differ by the thickness.
      const Element &lower = ends[i][!outer][right], &upper = ends[i + 1][outer][right];
      right ? Arc(lower, upper, centre) : Arc(upper, lower, centre);
    }
  }
  // Only one kind of size exists in a plan. The other is unknown to the model, and the comparison
  // shows whether it was kept.
  if (GetParam() % 2)
    Drive("thickness", CstDistance, walls[0][0], walls[0][1], thickness, 6, 14);
  else
    for (int i = 0; i < Rows - 1; ++i) Drive("pitch", CstDistance, walls[i][0], walls[i + 1][0], pitches[i], 20, 50);
  TypeThirty(GetParam());
}

// The sheets of a foamed cabinet, bent about common centres: thicker foam takes its room from the inside all round.
TEST_P(AnyOrder, FoamedWalls) {
  constexpr double Width = 600, Depth = 500, Outer = 70;
  double foam = 50;
  const auto getPlace = [&](int i, bool isInside) {
    // Nothing for the outside and the foam's thickness for the liner, which moves each straight
    // part inwards. The ends of the bends stay level with their centres, so the bend gets a radius
    // of 70 - 50 = 20.
    const double in = isInside * foam;
    const QORMathPoint2D places[] = {{in, 0},
                                     {in, Depth - Outer},
                                     {Outer, Depth - in},
                                     {Width - Outer, Depth - in},
                                     {Width - in, Depth - Outer},
                                     {Width - in, 0}};
    return places[i];
  };
  Element points[2][6], sides[2][3];
  const Element centres[] = {Point({Outer, Depth - Outer}), Point({Width - Outer, Depth - Outer})};
  for (const int inside : {0, 1}) {
    for (int i = 0; i < 6; ++i) {
      points[inside][i] = DrawPoint(inside ? "liner" : "outside", [&, i, inside] { return getPlace(i, inside); });
    }
    for (int i = 0; i < 3; ++i) sides[inside][i] = Join(points[inside][2 * i], points[inside][2 * i + 1]);
    // Passed backwards, since the outline runs clockwise from the lower left end over the top.
    for (const int i : {0, 1}) Arc(points[inside][2 * i + 2], points[inside][2 * i + 1], centres[i]);
  }
  for (const int i : {0, 5}) Join(points[0][i], points[1][i]);
  Fix(points[0][0]);
  const int side = GetParam() % 3;
  // One side is measured and the other two have to follow. At 65 the liner's bends still have a
  // radius of 5.
  Drive("foam", CstDistance, sides[0][side], sides[1][side], foam, 30, 65);
  TypeThirty(GetParam());
}

// A support of bent sheet, whose web is hardly straight between its bends. It stays as thick as its flanges.
TEST_P(AnyOrder, BentSupport) {
  constexpr double Thickness = 3, Height = 20, Inner = 4, Outer = Inner + Thickness, Length = 90;
  double flange = 50;
  // A corner as if it were sharp, the radius of its bend, with 0 for none, and whether it goes
  // along when the flange gets longer.
  struct Corner {
    double x, y, radius;
    bool moves;
  };
  constexpr Corner corners[] = {{0, 0, 0, false},
                                {50, 0, Outer, true},
                                {50, Height, Inner, true},
                                {Length, Height, 0, true},
                                {Length, Height + Thickness, 0, true},
                                {50 - Thickness, Height + Thickness, Outer, true},
                                {50 - Thickness, Thickness, Inner, true},
                                {0, Thickness, 0, false}};
  constexpr int Count = std::size(corners);
  const auto getPlace = [&](int i) {
    return QORMathPoint2D(corners[i].x + (corners[i].moves ? flange - 50 : 0), corners[i].y);
  };
  const auto getEnd = [&](int i, int next) {  // of the edge that leads there
    // In a square corner the bend begins as far from the corner as its radius is long, so the
    // radius can be laid off along the edge.
    return getPlace(i) + corners[i].radius * Unit(getPlace(next) - getPlace(i));
  };
  Element ends[Count][2], edges[Count];
  for (int i = 0; i < Count; ++i) {
    const int neighbours[] = {(i + Count - 1) % Count, (i + 1) % Count};
    for (const int k : {0, 1}) {
      // A sharp corner has one point for both of its edges, a bent one has two, at 0 towards the
      // corner before and at 1 towards the next.
      ends[i][k] = k && corners[i].radius == 0 ? ends[i][0] : Point(getEnd(i, neighbours[k]));
      Expect("end", ends[i][k], [=] { return getEnd(i, neighbours[k]); });
    }
    if (corners[i].radius == 0) continue;
    const QORMathPoint2D place = getPlace(i), start = At(ends[i][0]), end = At(ends[i][1]);
    const bool isLeftTurn = Cross(place - start, end - place) > 0;
    // The centre completes the square over the corner: for the corner at (50, 0) with radius 7 the
    // ends are (43, 0) and (50, 7), which gives (43, 7). At a right turn the ends are swapped, to
    // keep the arc counter-clockwise.
    Arc(ends[i][!isLeftTurn], ends[i][isLeftTurn], start + (end - place));
  }
  // Needs the ends of all corners, so it comes after the loop. Between its bends the web is
  // straight for 20 - 7 - 4 = 9.
  for (int i = 0; i < Count; ++i) edges[i] = Join(ends[i][1], ends[(i + 1) % Count][0]);
  Fix(edges[7]);
  Drive("flange", CstDistance, edges[7], edges[1], flange, 30, 80);
  TypeThirty(GetParam());
}

// The seal of a door: a bulb on a thin base, whose wings stay as thick as each other.
TEST_P(AnyOrder, DoorSeal) {
  double base = 24, thickness = 2, height = 10, right = 5, left = 5;
  // The outline counter-clockwise from the lower left. The bulb's width has no size of its own: it
  // is what the wings leave of the base, 24 - 5 - 5 = 14, and at least 18 - 8 - 8 = 2 with the
  // ranges below.
  const Place places[] = {[&] { return QORMathPoint2D(0, 0); },
                          [&] { return QORMathPoint2D(base, 0); },
                          [&] { return QORMathPoint2D(base, thickness); },
                          [&] { return QORMathPoint2D(base - right, thickness); },
                          [&] { return QORMathPoint2D(base - right, thickness + height); },
                          [&] { return QORMathPoint2D(left, thickness + height); },
                          [&] { return QORMathPoint2D(left, thickness); },
                          [&] { return QORMathPoint2D(0, thickness); }};
  constexpr int Count = std::size(places);
  Element corners[Count], edges[Count];
  for (int i = 0; i < Count; ++i) corners[i] = DrawPoint("corner", places[i]);
  for (int i = 0; i < Count; ++i) edges[i] = Join(corners[i], corners[(i + 1) % Count]);
  Fix(corners[0]);
  Drive("base", CstDistance, edges[7], edges[1], base, 18, 40);
  Drive("thickness", CstDistance, edges[0], edges[2], thickness, 1, 4);
  Drive("bulb", CstDistance, edges[2], edges[4], height, 5, 16);
  Drive("right wing", CstLength, edges[2], {}, right, 2, 8);
  Drive("left wing", CstLength, edges[6], {}, left, 2, 8);
  TypeThirty(GetParam());
}

// Four equal arms. The screw between the joints at its sides lifts the head, which stays above the foot.
TEST_P(AnyOrder, ScissorJack) {
  constexpr double Arm = 150;
  double width = 200, none = 0, arms[] = {Arm, Arm, Arm, Arm};
  // Half the height by Pythagoras: with a screw of 200 it is the root of 150 * 150 - 100 * 100,
  // which is 111.8, and the head is at 223.6.
  const auto getHalf = [&] { return std::sqrt(Arm * Arm - width * width / 4); };
  const Element foot = Point({0, 0}), left = Point({-width / 2, getHalf()}), right = Point({width / 2, getHalf()}),
                head = Point({0, 2 * getHalf()});
  Fix(foot);
  Drive("screw", CstDistance, left, right, width, 20, 320);
  // A distance of zero along x keeps the head above the foot. Its equal bounds, like those of the
  // arms, only have the same value typed again.
  const QORICst_var upright = Drive("head", CstDistance, foot, head, none, 0, 0, Across);
  const Element bars[] = {Join(foot, left), Join(foot, right), Join(left, head), Join(right, head)};
  for (int i = 0; i < 4; ++i) Drive("arm", CstLength, bars[i], {}, arms[i], Arm, Arm);
  Expect("foot", foot, [] { return QORMathPoint2D(0, 0); });
  Expect("left", left, [&] { return QORMathPoint2D(-width / 2, getHalf()); });
  Expect("right", right, [&] { return QORMathPoint2D(width / 2, getHalf()); });
  Expect("head", head, [&] { return QORMathPoint2D(0, 2 * getHalf()); });
  // At 300 the arms would lie flat, and beyond that they can't reach. The screw's range goes up to
  // 320, so some values have to be refused.
  TypeThirty(GetParam(), [&] { return width < 2 * Arm; });
}

// A shaft with its keyway.
TEST_P(AnyOrder, KeyedShaft) {
  double radius = 25, toWall = 4, width = 8, floor = 20;
  // The point of the outline above x. It needs x within the radius.
  const auto rim = [&](double x) { return QORMathPoint2D(x, std::sqrt(radius * radius - x * x)); };
  const auto getLeft = [&] { return -toWall; };
  // The width is measured from the left wall, so typing the left wall's distance moves both walls
  // and keeps the keyway's width.
  const auto getRight = [&] { return width - toWall; };
  const Element centre = Point({0, 0}), a = Point(rim(getLeft())), b = Point({getLeft(), floor}),
                c = Point({getRight(), floor}), d = Point(rim(getRight())), left = Join(a, b), bottom = Join(b, c),
                right = Join(c, d), outline = Arc(a, d, centre);
  if (GetParam() % 2) Fix(centre);
  Drive("radius", CstRadius, outline, {}, radius, 15, 40);
  Drive("left wall", CstDistance, centre, left, toWall, 1, 8);
  Drive("width", CstDistance, left, right, width, 4, 20);
  Drive("floor", CstDistance, centre, bottom, floor, 8, 36);
  Expect("centre", centre, [] { return QORMathPoint2D(0, 0); });
  Expect("rim at the left", a, [&] { return rim(getLeft()); });
  Expect("corner at the left", b, [&] { return QORMathPoint2D(getLeft(), floor); });
  Expect("corner at the right", c, [&] { return QORMathPoint2D(getRight(), floor); });
  Expect("rim at the right", d, [&] { return rim(getRight()); });
  // The wall that is farther out must still meet the rim, and above the floor. The first condition
  // also protects the second, which would take the root of a negative number: a radius of 15 with
  // walls at -1 and 19 stops there.
  TypeThirty(GetParam(), [&] {
    const double far = std::max(std::abs(getLeft()), std::abs(getRight()));
    return far < radius && rim(far).y > floor;
  });
}

// Each step stays on the drawn centre line, also once the shaft has outgrown that, and the keyway as deep as it is
// measured from the other side. Of the first step, half the diameter is given.
TEST_P(AnyOrder, SteppedShaft) {
  double half = 15, collar = 50, end = 40, key = 35, length = 160;
  // Draws the same shaft level or turned by 60 or 120 degrees. Copies of the turn are kept in it,
  // so it doesn't change with the sizes.
  const auto inView = [turn = GetParam() % 3 * 60 * QORDegreeToRadian](const QORMathPoint2D& place) {
    return place.Rotated({}, turn);
  };
  const auto getCorners = [&] {
    // The keyway is measured from the opposite side of the last step, so its floor lies at 35 - 20
    // = 15 above the axis. When the step's diameter grows, the floor comes closer to the axis by
    // half of that.
    const double a = half, b = collar / 2, c = end / 2, floor = key - c;
    return std::vector<QORMathPoint2D>{{0, a},       {40, a},      {40, b},  {90, b},     {90, c},      {100, c},
                                       {100, floor}, {140, floor}, {140, c}, {length, c}, {length, -c}, {90, -c},
                                       {90, -b},     {40, -b},     {40, -a}, {0, -a}};
  };
  std::vector<Element> corners;
  for (std::size_t i = 0; i < getCorners().size(); ++i)
    corners.push_back(DrawPoint("corner", [&, i] { return inView(getCorners()[i]); }));
  const std::vector<Element> lines = Close(corners);
  // Either the centre line begins before the shaft, or exactly at its end face.
  const double start = GetParam() % 2 ? -5 : 0;
  const Element axis = Line(inView({start, 0}), inView({165, 0}));
  Expect("centre line", axis, [=] { return inView({start, 0}); });
  // The upper and the lower line of a step swap their roles, so the result may not depend on which
  // was picked first. For the first step it is the measured half that changes.
  const bool isLowerFirst = GetParam() % 2;
  Drive("half of the first step", CstDistance, axis, lines[isLowerFirst ? 14 : 0], half, 8, 20);
  Drive("collar", CstDistance, lines[isLowerFirst ? 12 : 2], lines[isLowerFirst ? 2 : 12], collar, 50, 70);
  Drive("last step", CstDistance, lines[isLowerFirst ? 10 : 8], lines[isLowerFirst ? 8 : 10], end, 42, 48);
  Drive("keyway", CstDistance, lines[10], lines[6], key, 30, 39);
  // The centre line ends at 165. Only where it also begins before the shaft is a length beyond it
  // typed, up to 320.
  Drive("length", CstDistance, lines[15], lines[9], length, 145, start < 0 ? 320 : 160);
  TypeThirty(GetParam());
}

// Nobody has given its length: that stays, and so does the land behind a groove whose second face moves.
TEST_P(AnyOrder, GrooveOfAShaft) {
  double width = 15;
  const bool isInLength = GetParam() % 2;  // picked by its floor or by its faces
  std::vector<Element> corners;
  for (const int side : {1, -1}) {
    const auto getCorners = [&, side] {
      std::vector<QORMathPoint2D> places = {{0, 15}, {20, 15}, {20, 12}, {20 + width, 12}, {20 + width, 15}, {100, 15}};
      for (QORMathPoint2D& place : places) place.y *= side;
      // The lower half is listed backwards, so that both halves make one closed outline.
      if (side < 0) std::ranges::reverse(places);
      return places;
    };
    // Takes a copy of getCorners, which ends with this round of the loop. The copy holds the side
    // by value and still refers to the width.
    for (int i = 0; i < 6; ++i) corners.push_back(DrawPoint("corner", [=] { return getCorners()[i]; }));
  }
  const std::vector<Element> lines = Close(corners);
  Line({-5, 0}, {105, 0});
  // The size is given at the upper half only. The lower half of the groove has to widen with it,
  // and the end at 100 must not move, as 20 + 60 = 80 still leaves land behind the groove.
  if (isInLength)
    Drive("groove", CstLength, lines[2], {}, width, 5, 60);
  else
    Drive("groove", CstDistance, lines[1], lines[3], width, 5, 60);
  TypeThirty(GetParam());
}

// All diameters but one are given. Half of the first one can't get smaller than half of the next: then neither side of
// the shaft moves alone, nor does its centre line.
TEST_F(WorkshopPlan, AShaftStaysOnItsCentreLineWhereHalfADiameterIsRefused) {
  std::vector<Element> corners;
  double half = 20;
  // A null pointer stands for the fixed radius of 18; the others follow the variable.
  const std::pair<double, const double*> places[] = {{0, &half}, {30, &half}, {30, nullptr}, {50, nullptr}};
  for (const int side : {1, -1})
    for (int i = 0; i < 4; ++i) {
      const auto& [x, radius] = places[side > 0 ? i : 3 - i];
      corners.push_back(DrawPoint("corner", [=] { return QORMathPoint2D(x, side * (radius ? *radius : 18)); }));
    }
  const std::vector<Element> lines = Close(corners);
  const Element axis = Line({-10, 0}, {60, 0});
  Expect("centre line", axis, [] { return QORMathPoint2D(-10, 0); });
  // Holds the second step at a diameter of 36. It is made by the base class and thus not recorded,
  // so the random steps don't type into it.
  PlanScene::Drive(CstDistance, lines[2], lines[4]);
  Drive("half", CstDistance, axis, lines[0], half, 15, 25);
  // At 18 the shoulder between the two steps would vanish, so only greater values are possible.
  TypeThirty(1, [&] { return half > 18; });
}

// The legs of a pipe lie alike on both sides of the one between them, but that is no centre line: they stay.
TEST_F(WorkshopPlan, OneLegOfABentPipeGetsLongerAlone) {
  double length = 70;
  std::vector<Element> starts, ends;
  for (const double y : {0, 6, 14, 20, 28, 34}) {  // both sides of three legs
    // The first two lines, at 0 and 6, belong to the leg that is typed. It grows at its free end,
    // to the left: with 120 that end is at -50.
    starts.push_back(DrawPoint("start", [&, y] { return QORMathPoint2D(y < 10 ? 70 - length : 0, y); }));
    ends.push_back(DrawPoint("end", [y] { return QORMathPoint2D(70, y); }));
  }
  std::vector<Element> sides;
  for (int i = 0; i < 6; ++i) sides.push_back(Join(starts[i], ends[i]));
  const Element bend = Point({70, 10}), otherBend = Point({0, 24});
  // The bend at the right joins the first two legs about (70, 10) with radii of 10 and 4, the one
  // at the left joins the last two about (0, 24) alike.
  Arc(ends[0], ends[3], bend);
  Arc(ends[1], ends[2], bend);
  Arc(starts[5], starts[2], otherBend);
  Arc(starts[4], starts[3], otherBend);
  Join(starts[0], starts[1]);
  Join(ends[4], ends[5]);
  // Given on one side of the leg. The other side has to follow, through the line that closes the
  // end.
  Drive("leg", CstLength, sides[0], {}, length, 40, 120);
  TypeThirty(1);
}

// Stands above the floor. Its shell is as high on both sides, whichever of them is measured, and both sides of its cone
// get another slope. That or the whole height is given.
TEST_P(AnyOrder, Hopper) {
  double clearance = 500, width = 2000, outlet = 400, shell = 3000, height = 4000;
  // The angle between the two slopes in the directions they are drawn, one down and one up: 102.7
  // degrees. Each slope then stands at half of it, 51.3, above the level.
  double sides = 2 * std::atan(1.25) * QORRadianToDegree;  // at which angle those of the cone run
  const bool isSloped = GetParam() > 4;
  const auto getCorners = [&] {
    // From the shell's radius to the outlet's, 1000 - 200 = 800, the cone rises by 800 * 1.25 =
    // 1000.
    const double a = width / 2, b = outlet / 2, cone = (a - b) * std::tan(sides / 2 * QORDegreeToRadian);
    // Both variants start from the same drawing: 500 + 3000 + 1000 and 500 + 4000 are 4500. With
    // the whole height given, a longer shell lowers the shoulder; with the slope given, it raises
    // the top.
    const double top = clearance + (isSloped ? shell + cone : height), shoulder = top - shell;
    return std::vector<QORMathPoint2D>{{-a, shoulder}, {-a, top},      {a, top},
                                       {a, shoulder},  {b, clearance}, {-b, clearance}};
  };
  std::vector<Element> corners;
  for (std::size_t i = 0; i < getCorners().size(); ++i)
    corners.push_back(DrawPoint("corner", [&, i] { return getCorners()[i]; }));
  const std::vector<Element> lines = Close(corners);
  Line({0, -100}, {0, 6000});
  const Element floor = Line({-3000, 0}, {3000, 0});
  Fix(floor);
  Drive("clearance", CstDistance, floor, lines[4], clearance, 300, 900);
  Drive("width", CstDistance, lines[0], lines[2], width, 1500, 2600);
  Drive("outlet", CstLength, lines[4], {}, outlet, 200, 800);
  Drive("shell", CstLength, lines[GetParam() % 2 ? 0 : 2], {}, shell, 2000, 3500);
  if (isSloped)
    Drive("sides", CstAngle, lines[3], lines[5], sides, 80, 130);
  else
    Drive("height", CstDistance, lines[1], lines[4], height, 3800, 5000);
  TypeThirty(GetParam());
}

// Each seat begins at the shoulder before, and is measured above or below the axis: both halves of a shoulder go along.
TEST_P(AnyOrder, SeatsOfAShaft) {
  double lengths[] = {40, 18, 52, 21}, radii[] = {12.5, 15, 22, 15};
  // For seat -1 the range is empty and the sum 0, which is the shaft's front face.
  const auto getEnd = [&](int seat) { return std::accumulate(lengths, lengths + seat + 1, 0.0); };
  std::vector<Element> corners;
  const auto add = [&](Place get) { corners.push_back(DrawPoint("corner", std::move(get))); };
  for (int i = 0; i < 4; ++i) {
    add([&, i] { return QORMathPoint2D(getEnd(i - 1), radii[i]); });
    add([&, i] { return QORMathPoint2D(getEnd(i), radii[i]); });
  }
  for (int i = 3; i >= 0; --i) {
    add([&, i] { return QORMathPoint2D(getEnd(i), -radii[i]); });
    // Going back below the axis puts the corners of seat i at 14 - 2 * i and 15 - 2 * i.
    add([&, i] { return QORMathPoint2D(getEnd(i - 1), -radii[i]); });
  }
  const std::vector<Element> lines = Close(corners);
  Line({-5, 0}, {200, 0});
  // The two corners of the front face, so that the seats can only move along the shaft behind it.
  for (const Element& corner : {corners.front(), corners.back()}) Fix(corner);
  for (int i = 0; i < 4; ++i) {
    // One bit of the parameter per seat: 5 measures seats 0 and 2 below the axis and the others
    // above. Neighbours may thus refer to different halves of the shoulder between them.
    const auto getFace = [&, isBelow = GetParam() >> i & 1](int seat) {  // at its end
      return lines[seat < 0 ? 15 : isBelow ? 13 - 2 * seat : 2 * seat + 1];
    };
    Drive("seat", CstDistance, getFace(i - 1), getFace(i), lengths[i], 10, 60);
  }
  TypeThirty(GetParam());
}

// Drawn as two outlines on both sides of its axis. Its length is given on one of them.
TEST_P(AnyOrder, BushInSection) {
  double bore = 20, outside = 30, length = 60;
  DrawAxis();
  std::vector<Element> walls[2];
  for (const int side : {0, 1}) {
    std::vector<Element> corners;
    for (const auto& [isEnd, radius] : {std::pair(false, &bore), {true, &bore}, {true, &outside}, {false, &outside}}) {
      // The pointer and the flags are copied, as they belong to the loops. The length is captured
      // by reference, and the diameter is read through its pointer.
      const Place get = [=, &length] { return QORMathPoint2D(isEnd * length, side ? -*radius / 2 : *radius / 2); };
      corners.push_back(DrawPoint(side ? "lower wall" : "upper wall", get));
    }
    walls[side] = Close(corners);
  }
  Drive("bore", CstDistance, walls[0][0], walls[1][0], bore, 12, 24);
  Drive("outside", CstDistance, walls[1][2], walls[0][2], outside, 26, 40);
  Drive("length", CstDistance, walls[GetParam() % 2][3], walls[GetParam() % 2][1], length, 40, 80);
  TypeThirty(GetParam());
}

// Only the diameter of its flange is given.
TEST_P(AnyOrder, FlangedBushInSection) {
  double flange = 50;
  DrawAxis();
  std::vector<Element> walls[2];
  for (const int side : {1, -1}) {
    std::vector<Element> corners;
    const auto add = [&](double x, const std::function<double()>& getRadius) {
      // The radius is a function, copied into the place, so that the fixed radii and the typed
      // flange can be handled alike.
      corners.push_back(DrawPoint("corner", [=] { return QORMathPoint2D(x, side * getRadius()); }));
    };
    for (const double x : {0, 60}) add(x, [] { return 10; });
    for (const double x : {60, 8}) add(x, [] { return 15; });
    for (const double x : {8, 0}) add(x, [&] { return flange / 2; });
    walls[side < 0] = Close(corners);
  }
  const bool isLowerFirst = GetParam() % 2;
  Drive("flange", CstDistance, walls[isLowerFirst][4], walls[!isLowerFirst][4], flange, 34, 80);
  TypeThirty(GetParam());
}

// Its rail is at half the height of the posts, and runs past them.
TEST_P(AnyOrder, FenceOnTheGround) {
  double height = 1200, above = 600;
  const bool isRailLong = GetParam() % 2;
  Line({-300, 0}, {3000, 0});
  // The long rail runs far past the post, the short one sticks out by 20 on both sides.
  const Element rail = Line({-20, height - above}, {isRailLong ? 2500.0 : 120.0, height - above});
  std::vector<Element> corners;
  for (const auto& [x, isTop] : {std::pair(0, false), {100, false}, {100, true}, {0, true}})
    corners.push_back(DrawPoint("post", [=, &height] { return QORMathPoint2D(x, isTop ? height : 0); }));
  const std::vector<Element> post = Close(corners);
  // Either the post's top is fixed and the rail is typed below it, or the post's height is typed.
  // In the second variant the rail must stay at 600 although it was drawn at half the height.
  if (isRailLong) {
    Fix(post[2]);
    Drive("rail", CstDistance, post[2], rail, above, 300, 900);
    Expect("rail", rail, [&] { return QORMathPoint2D(-20, height - above); });
  } else {
    Drive("height", CstDistance, post[0], post[2], height, 900, 1500);
    Expect("rail", rail, [] { return QORMathPoint2D(-20, 600); });
  }
  TypeThirty(GetParam());
}

// A bore that opens into a slot for the neck of a bolt.
TEST_P(AnyOrder, Keyhole) {
  double bore = 20, slot = 6, length = 60;
  // The slot's walls are as far from the middle as the radius of its round end, so they meet the
  // bore at the root of 20 * 20 - 6 * 6, which is 19.08.
  const auto getRim = [&](int side) { return QORMathPoint2D(side * slot, std::sqrt(bore * bore - slot * slot)); };
  const auto getEnd = [&](int side) { return QORMathPoint2D(side * slot, length); };
  // Counter-clockwise: the bore's arc goes from the left wall round the bottom to the right one,
  // and the slot's end from the right wall over the top to the left one.
  const Element centre = Point({0, 0}), top = Point({0, length}), a = Point(getRim(1)), b = Point(getEnd(1)),
                c = Point(getEnd(-1)), d = Point(getRim(-1)), rim = Arc(d, a, centre), end = Arc(b, c, top);
  Join(a, b);
  Join(c, d);
  if (GetParam() % 2) Fix(centre);
  Drive("bore", CstRadius, rim, {}, bore, 8, 30);
  Drive("slot", CstRadius, end, {}, slot, 3, 12);
  Drive("length", CstDistance, centre, top, length, 35, 90);
  Expect("centre", centre, [] { return QORMathPoint2D(0, 0); });
  Expect("slot's centre", top, [&] { return QORMathPoint2D(0, length); });
  for (const auto& [side, rimEnd, slotEnd] : {std::tuple(1, a, b), std::tuple(-1, d, c)}) {
    Expect("rim", rimEnd, [&, side = side] { return getRim(side); });
    Expect("slot", slotEnd, [&, side = side] { return getEnd(side); });
  }
  // A slot as wide as the bore would have no rim to open from. A length of at least 35 keeps the
  // slot's end clear of the greatest bore, 30.
  TypeThirty(GetParam(), [&] { return slot < bore; });
}

// Rafters by their pitch, and a post from the ridge down to the tie beam.
TEST_P(AnyOrder, Roof) {
  double span = 8000, pitch = 35, otherPitch = 40, post = 500;
  const auto getRidge = [&] {
    const double a = std::tan(pitch * QORDegreeToRadian), b = std::tan(otherPitch * QORDegreeToRadian);
    // Where both rafters are equally high: a * x = b * (span - x). With 35 and 40 degrees the
    // ridge is at about (4361, 3054).
    const double x = span * b / (a + b);
    return QORMathPoint2D(x, a * x);
  };
  const Element left = Point({0, 0}), right = Point({span, 0}), ridge = Point(getRidge()),
                foot = Point(getRidge() - QORMathVector2D(0, post)), tie = Join(left, right),
                rafter = Join(left, ridge), otherRafter = Join(ridge, right), king = Join(ridge, foot);
  if (GetParam() % 2) Fix(left);
  Drive("span", CstLength, tie, {}, span, 4000, 12000);
  Drive("pitch", CstAngle, tie, rafter, pitch, 15, 60);
  // This rafter was joined from the ridge down to the right, so its direction makes 40 degrees
  // with the tie. Drawn the other way, it would make 140.
  Drive("other pitch", CstAngle, tie, otherRafter, otherPitch, 15, 60);
  Drive("post", CstLength, king, {}, post, 300, 900);
  Expect("left", left, [] { return QORMathPoint2D(0, 0); });
  Expect("right", right, [&] { return QORMathPoint2D(span, 0); });
  Expect("ridge", ridge, getRidge);
  Expect("post", foot, [&] { return getRidge() - QORMathVector2D(0, post); });
  TypeThirty(GetParam());
}

// From the side wall on, whichever way each front was drawn, and with their backs to the wall that their depth is
// measured from, be it picked first or second. Behind them stands a fridge with more sizes than the side wall has.
TEST_P(AnyOrder, RowOfCabinets) {
  constexpr double FridgeDepth = 650;
  double depth = 600, filler = 50, widths[] = {600, 450, 800, 600}, gap = 20, fridge = 700, door = 30;
  // The sum starts with the filler, so 0 gives the first cabinet's left side at 50, 1 gives 650
  // and 4 gives 2500.
  const auto getX = [&](std::size_t count) { return std::accumulate(widths, widths + count, filler); };
  const Element wall = Line({0, -3000}, {0, 500}), backWall = Line({0, 0}, {6000, 0});
  // These three hold the latest side wall of the row and are replaced by the next one in each
  // round of the loop.
  Element front = Point({filler, -depth}), back = Point({filler, 0}), side = Join(front, back);
  Drive("filler", CstDistance, wall, side, filler, 10, 100);
  // A line is compared by the point it was begun at, here its lower end.
  Expect("wall", wall, [] { return QORMathPoint2D(0, -3000); });
  Expect("back wall", backWall, [] { return QORMathPoint2D(0, 0); });
  Expect("first cabinet", front, [&] { return QORMathPoint2D(filler, -depth); });
  for (std::size_t i = 0; i < std::size(widths); ++i) {
    const Element nextFront = Point({getX(i + 1), -depth}), nextBack = Point({getX(i + 1), 0});
    const Element edge = (GetParam() + i) % 2 ? Join(front, nextFront) : Join(nextFront, front);
    Drive("width", CstLength, edge, {}, widths[i], 300, 1200);
    // Only the first cabinet has a depth. The fronts and backs that are joined to it must carry
    // that along the whole row.
    if (i == 0) {
      const bool isWallFirst = GetParam() % 3 != 0;
      Drive("depth", CstDistance, isWallFirst ? backWall : edge, isWallFirst ? edge : backWall, depth, 300, 900);
    }
    Join(back, nextBack);
    side = Join(nextFront, nextBack);
    std::tie(front, back) = std::tie(nextFront, nextBack);
    Expect("front", front, [&, i] { return QORMathPoint2D(getX(i + 1), -depth); });
    Expect("back", back, [&, i] { return QORMathPoint2D(getX(i + 1), 0); });
  }
  // Everything of the fridge is placed from its left side, at 2520 as drawn. A wider cabinet or
  // filler must push all three lines.
  const auto getFridge = [&] { return getX(std::size(widths)) + gap; };
  const Element left = Line({getFridge(), -FridgeDepth}, {getFridge(), 0}),
                right = Line({getFridge() + fridge, -FridgeDepth}, {getFridge() + fridge, 0}),
                handle = Line({getFridge() + door, -FridgeDepth}, {getFridge() + door, -FridgeDepth - 40});
  // By now side is the last cabinet's right wall.
  Drive("gap", CstDistance, side, left, gap, 5, 50);
  Drive("fridge", CstDistance, left, right, fridge, 500, 900);
  Drive("handle", CstDistance, left, handle, door, 20, 60);
  Expect("fridge", right, [&] { return QORMathPoint2D(getFridge() + fridge, -FridgeDepth); });
  TypeThirty(GetParam());
}

// Nobody has given its width or height. Only the corner changes.
TEST_F(WorkshopPlan, ACornerRadiusLeavesThePlateStraight) {
  constexpr double Width = 100, Height = 60;
  double radius = 10;
  const auto getCorner = [&](int i) {  // counter-clockwise; the third one is at the top right
    // Points 2 and 3 belong to the corner that is typed; the other six keep their radius of 10.
    const double r = i / 2 == 1 ? radius : 10;
    const QORMathPoint2D places[] = {
        {Width - 10, 0}, {Width, 10}, {Width, Height - r}, {Width - r, Height}, {10, Height}, {0, Height - 10},
        {0, 10},         {10, 0}};
    return places[i];
  };
  const QORMathPoint2D centres[] = {{90, 10}, {90, 50}, {10, 50}, {10, 10}};
  Element ends[8], arcs[4];
  for (int i = 0; i < 8; ++i) ends[i] = DrawPoint("corner", [=] { return getCorner(i); });
  for (int i = 0; i < 4; ++i) {
    arcs[i] = Arc(ends[2 * i], ends[2 * i + 1], Point(centres[i]));
    Join(ends[2 * i + 1], ends[(2 * i + 2) % 8]);
  }
  // The arc's centre has to move with it: drawn at (90, 50), it belongs at (60, 20) for 40. The
  // right edge then still runs from 10 to 20, so even the greatest radius leaves it some length.
  Drive("corner", CstRadius, arcs[1], {}, radius, 4, 40);
  TypeThirty(1);
}

// Two round ends, the lines that touch both, and a hole in each.
class Lever : public WorkshopPlan {
 protected:
  // Call it once, before typing. The member sizes are what Drive refers to, so a test reads and
  // types the same values that the places are worked out from.
  void Draw(bool isMeasuredBetweenHoles) {
    const Element hub = Point({0, 0}), tip = Point(GetTip()), start = Point(GetStart()), end = Point(GetEnd()),
                  otherEnd = Point(Mirror(GetEnd())), otherStart = Point(Mirror(GetStart())),
                  wide = Arc(otherStart, start, hub);
    bore = Hole(hub, 10);
    hole = Hole(tip, 5);
    narrow = Arc(end, otherEnd, tip);
    lower = Join(start, end);
    upper = Join(otherEnd, otherStart);
    Expect("hub", bore, [] { return QORMathPoint2D(0, 0); });
    Expect("hole", hole, [this] { return GetTip(); });
    Expect("line's start", start, [this] { return GetStart(); });
    Expect("line's end", end, [this] { return GetEnd(); });
    Expect("other line's end", otherEnd, [this] { return Mirror(GetEnd()); });
    Drive("hub's radius", CstRadius, wide, {}, radius_, 25, 35);
    Drive("end's radius", CstRadius, narrow, {}, small_, 8, 20);
    // The two ways of measuring give the same number, as each hole shares its centre with the arc
    // around it.
    length = Drive("length", CstDistance, isMeasuredBetweenHoles ? bore : wide, isMeasuredBetweenHoles ? hole : narrow,
                   length_, 60, 140);
  }

  Element bore, hole, narrow, lower, upper;
  QORICst_var length;
  double radius_ = 30, small_ = 12, length_ = 80;

 private:
  QORMathPoint2D GetTip() const { return {length_, 0}; }
  QORMathPoint2D GetStart() const { return Touch({0, 0}, radius_, GetTip(), small_); }
  // The end touches in the same direction as the start, scaled from 30 to 12: from (6.75, -29.23)
  // to (82.7, -11.69).
  QORMathPoint2D GetEnd() const { return GetTip() + small_ / radius_ * (GetStart() - QORMathPoint2D(0, 0)); }
  // Enough for the upper half, because the lever lies along the x axis.
  static QORMathPoint2D Mirror(const QORMathPoint2D& place) { return {place.x, -place.y}; }
};
TEST_F(Lever, IsMeasuredBetweenItsHoles) {
  Draw(true);
  TypeThirty(1);
}
TEST_F(Lever, IsMeasuredBetweenItsEnds) {
  Draw(false);
  TypeThirty(1);
}
// The window's sides turn with those that they are measured from. The holes stay on their centre line.
TEST_F(Lever, TakesAWindowAlong) {
  Draw(true);
  double margin = 6, otherMargin = 5, fromHub = 20, fromTip = 15;
  const auto getCorner = [&](bool isRight, double side) {
    // How much the edge comes nearer to the centre line for each unit along it: 18 / 80 = 0.225 as
    // drawn.
    const double sine = (radius_ - small_) / length_, x = isRight ? length_ - fromTip : fromHub,
                 height = radius_ - (side < 0 ? margin : otherMargin) - sine * x;
    // A margin is measured at a right angle to the slanted edge, hence the division by the cosine.
    // Below at x = 20 this is 30 - 6 - 4.5 = 19.5, divided by 0.974: about 20.01 under the axis.
    return QORMathPoint2D(x, side * height / std::sqrt(1 - sine * sine));
  };
  Element corners[4], sides[4];
  for (int i = 0; i < 4; ++i)  // counter-clockwise from below at the left
    corners[i] = DrawPoint("window", [&getCorner, i] { return getCorner(i == 1 || i == 2, i < 2 ? -1 : 1); });
  for (int i = 0; i < 4; ++i) sides[i] = Join(corners[i], corners[(i + 1) % 4]);
  Drive("margin", CstDistance, lower, sides[0], margin, 3, 8);
  Drive("other margin", CstDistance, upper, sides[2], otherMargin, 3, 8);
  // Measured from the hole, so this side moves with the length. At the shortest length, 60, and
  // the greatest distances, 25 from both, the window is still 10 long.
  Drive("from tip", CstDistance, hole, sides[1], fromTip, 12, 25);
  Drive("from hub", CstDistance, bore, sides[3], fromHub, 15, 25);
  // Each run goes on from the sizes that the one before has left, so ninety values are typed into
  // one drawing.
  for (const unsigned seed : {1, 2, 3}) TypeThirty(seed);
}
// The end's arc would lie apart from the lines that touch it.
TEST_F(Lever, StaysInOnePieceWhenItGetsLonger) {
  Draw(true);
  length->SetValue(120);
  QORMathPoint2D ends[4];
  // Reads the ends from the curves themselves rather than from the points between them. The arc
  // was drawn beginning at the lower line's end, so its first end and the line's second one must
  // be the same place.
  IDMCurve2D_var(narrow)->GetEndPoints(&ends[0].x, &ends[1].x);
  IDMCurve2D_var(lower)->GetEndPoints(&ends[2].x, &ends[3].x);
  EXPECT_NEAR(ends[0].DistanceTo(ends[3]), 0, Near);
}

// Its pitch is such that the rafter would also reach the other one if it turned as one piece with the post.
TEST_F(WorkshopPlan, APostHangsUprightFromTheRidge) {
  // With a pitch of 45 degrees on the left the ridge is as high as it is far from the left end, so
  // one expression serves for both: about 4350.
  const QORMathPoint2D top(8000 * std::tan(50 * QORDegreeToRadian) / (1 + std::tan(50 * QORDegreeToRadian)),
                           8000 * std::tan(50 * QORDegreeToRadian) / (1 + std::tan(50 * QORDegreeToRadian)));
  const Element left = Point({0, 0}), right = Point({8000, 0}), ridge = Point(top),
                foot = Point(top - QORMathVector2D(0, 500)), tie = Join(left, right), rafter = Join(left, ridge),
                other = Join(ridge, right);
  Join(ridge, foot);
  double pitch = 45, otherPitch = 50;
  // Equal bounds, as nothing is drawn at random here. Going through Drive still checks the drawn
  // angles.
  Drive("pitch", CstAngle, tie, rafter, pitch, 45, 45);
  const QORICst_var angle = Drive("other pitch", CstAngle, tie, other, otherPitch, 50, 50);
  // The way leads to one side, back to the drawn angle and further to the first side again. After
  // each step the post has to hang straight below the moved ridge.
  for (const double typed : {41.0, 50.0, 40.0}) {
    SCOPED_TRACE(typed);
    angle->SetValue(typed);
    EXPECT_NEAR(Get(angle), typed, Near);
    EXPECT_NEAR(At(foot).x, At(ridge).x, Near);
  }
}

// The line between them is no axis of both.
TEST_F(WorkshopPlan, ARoomGetsLongerWithoutTheOneAcrossTheCorridor) {
  double length = 40, corridor = 20;
  std::vector<Element> walls[2];
  for (const int side : {0, 1}) {
    const int y = side ? -1 : 1;
    std::vector<Element> corners;
    for (const auto& [x, aside] : {std::pair(0, 0), {1, 0}, {1, 25}, {0, 25}}) {
      const Place get = [=, &length, &corridor] {
        // The upper room follows the typed length and the lower one stays 40 long. Both keep half
        // the corridor's width from the line between them.
        return QORMathPoint2D(x * (side ? 40 : length), y * (corridor / 2 + aside));
      };
      corners.push_back(DrawPoint(side ? "lower room" : "upper room", get));
    }
    walls[side] = Close(corners);
  }
  Line({-5, 0}, {45, 0});
  Drive("corridor", CstDistance, walls[0][0], walls[1][0], corridor, 10, 30);
  Drive("length", CstDistance, walls[0][3], walls[0][1], length, 30, 60);
  TypeOne(&length, 50);
}

// Drawn squarely, but only its lengths are known: it takes any three that make a triangle.
TEST_F(WorkshopPlan, ARightTriangleTakesOtherSides) {
  double base = 40, post = 30, brace = 50;
  const auto getTop = [&] {
    // From the law of cosines. As drawn, 1600 + 900 - 2500 is 0 and the top stands straight above
    // the left end; with a brace of 55 it moves to x = -525 / 80 = -6.56.
    const double x = (base * base + post * post - brace * brace) / (2 * base);
    return QORMathPoint2D(x, std::sqrt(post * post - x * x));
  };
  const Element left = Point({0, 0}), right = Point({base, 0}), top = Point(getTop());
  Drive("base", CstLength, Join(left, right), {}, base, 15, 60);
  Drive("post", CstLength, Join(left, top), {}, post, 15, 60);
  Drive("brace", CstLength, Join(right, top), {}, brace, 30, 70);
  Fix(left);
  Expect("left", left, [] { return QORMathPoint2D(0, 0); });
  Expect("right", right, [&] { return QORMathPoint2D(base, 0); });
  Expect("top", top, getTop);
  // The order keeps a triangle at each step: 40 + 30 is more than 55, then 45 + 30, then 45 + 25.
  for (const auto& [typed, value] : std::vector<std::pair<double*, double>>{{&brace, 55}, {&base, 45}, {&post, 25}})
    TypeOne(typed, value);
}
// A rectangle would become a crooked one.
TEST_F(WorkshopPlan, ARectangleStaysOneWhenAllItsSidesAreGiven) {
  double width = 90, height = 30;
  const Element corners[] = {Point({0, 0}), Point({width, 0}), Point({width, height}), Point({0, height})};
  for (int i = 0; i < 4; ++i) {
    // Opposite sides share one variable, but each has a constraint of its own, so one of them is
    // typed while the other still holds the old length.
    Drive("side", CstLength, Join(corners[i], corners[(i + 1) % 4]), {}, i % 2 ? height : width, 10, 120);
    Expect("corner", corners[i], [place = At(corners[i])] { return place; });
  }
  // Possible only if the rounded value happens to be the drawn one. The drawn pair is copied when
  // the predicate is made, before anything is typed.
  TypeThirty(1, [&, drawn = std::pair(width, height)] { return std::pair(width, height) == drawn; });
}

// At the top of its way the hole moves across, and downwards only later. What is measured upwards from it follows too.
TEST_F(WorkshopPlan, AHoleSwingsAboutTheBore) {
  double reach = 75, across = 100, up = 20;
  const auto getHole = [&] {
    // The edge is at x = -100, so a distance of 100 puts the hole straight above the bore. At 160
    // it is at x = 60 and has come down from 75 to 45.
    return QORMathPoint2D(across - 100, std::sqrt(reach * reach - std::pow(across - 100, 2)));
  };
  const Element edge = Line({-100, -50}, {-100, 100}), bore = Circle({0, 0}, 10), hole = Circle(getHole(), 3),
                next = Circle({40, 95}, 3);
  for (const Element& fixed : {edge, bore}) Fix(fixed);
  Drive("reach", CstDistance, bore, hole, reach, 75, 75);
  Drive("across", CstDistance, edge, hole, across, 40, 160);
  // Measured along the upright direction only, so the next hole goes up and down with this one and
  // keeps its x of 40.
  Drive("up", CstDistance, hole, next, up, 20, 20, Upwards);
  Expect("hole", hole, getHole);
  Expect("next", next, [&] { return QORMathPoint2D(40, getHole().y + up); });
  TypeThirty(1);
}

// Three bushings in a row and three bolts in a column, of which only the first is measured from the edge beside it. So
// the others keep their row, also where their pitch is measured along that.
TEST_P(AnyOrder, CoverWithARowAndAColumn) {
  double length = 1300, width = 600, first = 320, pitches[] = {330, 300}, beside = 180, low = 60, gaps[] = {90, 110},
         edge = 25;
  // Starting the sum with the first distance gives 320, 650 and 950 for the three bushings.
  const auto getX = [&](int i) { return std::accumulate(pitches, pitches + i, first); };
  const auto getY = [&](int i) { return std::accumulate(gaps, gaps + i, low); };
  std::vector<Element> corners;
  for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 1}})
    corners.push_back(DrawPoint("corner", [&, x = x, y = y] { return QORMathPoint2D(x * length, y * width); }));
  const std::vector<Element> sides = Close(corners);
  // The lowest bit picks how the pitch is measured and the second one what is drawn, so four
  // parameters in a row cover all the pairs.
  const bool isAlong = GetParam() % 2, areSlots = GetParam() % 4 > 1;
  std::vector<Element> row, column;
  for (int i = 0; i < 3; ++i) {
    // All three places use the one distance from the upper edge, though only the first bushing
    // gets a constraint for it.
    row.push_back(DrawPoint("bushing", [&, i] { return QORMathPoint2D(getX(i), width - beside); }));
    column.push_back(DrawPoint("bolt", [&, i] { return QORMathPoint2D(length - edge, getY(i)); }));
    if (areSlots)
      DrawSlot(row[i], 57.5, 40);
    else
      for (const double radius : {57.5, 82.5}) Hole(row[i], radius);
    Hole(column[i], 7);
  }
  Drive("length", CstDistance, sides[3], sides[1], length, 1250, 1500);
  Drive("width", CstDistance, sides[0], sides[2], width, 500, 700);
  Drive("first", CstDistance, sides[3], row[0], first, 200, 350);
  Drive("beside", CstDistance, sides[2], row[0], beside, 100, 250);
  Drive("low", CstDistance, sides[0], column[0], low, 40, 90);
  Drive("edge", CstDistance, sides[1], column[0], edge, 20, 40);
  for (int i = 0; i < 2; ++i) {
    // Straight or along the row, the number is the same while the bushings are level. With a
    // direction the constraint leaves the other one open, and the row must be kept all the same.
    Drive("pitch", CstDistance, row[i], row[i + 1], pitches[i], 250, 350, isAlong ? Across : Straight);
    Drive("gap", CstDistance, column[i], column[i + 1], gaps[i], 60, 120, isAlong ? Upwards : Straight);
  }
  TypeThirty(GetParam());
}

// What isn't drilled may part from what it is measured from along a direction.
TEST_F(WorkshopPlan, ACabinetStaysBesideOneThatGetsHigher) {
  double height = 720, gap = 50;
  std::vector<Element> cabinets[2];
  for (const int k : {0, 1})
    for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 1}})
      cabinets[k].push_back(DrawPoint(k ? "other cabinet" : "cabinet", [=, &height, &gap] {
        // The second cabinet starts at 600 + 50 = 650 and keeps its height of 720, whatever the
        // first one gets.
        return QORMathPoint2D(600 * (x + k) + k * gap, y * (k ? 720 : height));
      }));
  const std::vector<Element> sides = Close(cabinets[0]);
  Close(cabinets[1]);
  // Between the two upper corners, but only along x, so a difference in height doesn't break it.
  Drive("gap", CstDistance, cabinets[0][2], cabinets[1][3], gap, 20, 80, Across);
  Drive("height", CstDistance, sides[0], sides[2], height, 600, 900);
  for (const double typed : {800, 650}) TypeOne(&height, typed);
}

// It leaves a row whose pitch is given, and swings about the one before it.
TEST(FlapWithARowOfHoles, StaysAsItIsWhenOneOfThemIsMoved) {
  constexpr double pitch = 15, fromTop = 10;
  for (const double turn : {0.0, 0.3})
    for (const int moved : {1, 2}) {
      const PlanScene flap;
      const auto at = [turn](double x, double y) { return QORMathPoint2D(x, y).Rotated({0, 0}, turn); };
      const QORMathPoint2D places[] = {at(0, 0), at(60, 0), at(60, 40), at(0, 40)};
      PlanScene::Element corners[4], sides[4], holes[3];
      // Turned plans are drawn with turned coordinates, so what is expected below needs no other
      // arithmetic.
      for (int i = 0; i < 4; ++i) corners[i] = flap.Point(places[i]);
      for (int i = 0; i < 4; ++i) sides[i] = flap.Join(corners[i], corners[(i + 1) % 4]);
      for (int i = 0; i < 3; ++i) holes[i] = flap.Hole(flap.Point(at(pitch * (i + 1), 40 - fromTop)), 1.5);
      flap.Drive(CstDistance, sides[3], holes[0]);
      for (int i : {0, 1}) flap.Drive(CstDistance, holes[i], holes[i + 1]);
      QORICst_var heights[3];
      // All three holes have a distance from the top edge, though one alone is typed in each case.
      for (int i = 0; i < 3; ++i) heights[i] = flap.Drive(CstDistance, sides[2], holes[i]);
      // Ends with the drawn distance, so the hole must also find its way back.
      for (const double typed : {14.0, 16.0, 8.0, fromTop}) {
        SCOPED_TRACE(testing::Message() << "hole " << moved << " at " << typed << ", turned by " << turn);
        heights[moved]->SetValue(typed);
        for (int i = 0; i < 4; ++i) EXPECT_NEAR(flap.At(corners[i]).DistanceTo(places[i]), 0, Near) << "corner " << i;
        // The pitch to the hole before stays 15 while the height differs by typed - 10. For 14
        // that leaves the root of 225 - 16, about 14.46, along the row.
        const double across = std::sqrt(pitch * pitch - std::pow(typed - fromTop, 2));
        EXPECT_NEAR(flap.At(holes[moved]).DistanceTo(at(pitch * moved + across, 40 - typed)), 0, 1e-6);
      }
    }
}

// Gives the parameters 1 to 8. The variants above depend on remainders by 2, 3 and 4, on values
// beyond 4 and on the lowest four bits, so a shorter range would leave some of them out.
INSTANTIATE_TEST_SUITE_P(, AnyOrder, testing::Range(1, 9));

}  // namespace

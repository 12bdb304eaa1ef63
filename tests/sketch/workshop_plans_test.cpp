// Plans from the workshop and the building site, typed into in any order and compared with plain arithmetic.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numeric>
#include <random>
#include <ranges>
#include <set>
#include <tuple>

#include "host/features/undo.h"
#include "tests/sketch/plan_profile.h"

namespace {

constexpr double Near = 1e-6;

using Element = PlanScene::Element;
using Place = std::function<QORMathPoint2D()>;

// A drawn plan, its sizes, and where its points should be.
class WorkshopPlan : public testing::Test, protected PlanScene {
 protected:
  enum Way { Straight, Across, Upwards };
  // The model holds the value that is typed.
  QORICst_var Drive(const char* name, int kind, const Element& first, const Element& second, double& value, double low,
                    double high, Way way = Straight) {
    QORBaseUnknown_var origin, axes[3];
    view->GetSketch()->GetAxisSystem(origin, axes[Across], axes[Upwards]);
    const QORICst_var made = PlanScene::Drive(kind, first, second, axes[way]);
    sizes_.push_back({name, made, &value, low, high});
    EXPECT_NEAR(Get(made), value, Near) << name;
    return made;
  }
  void Expect(const char* name, const Element& point, Place place) {
    places_.push_back({name, point, std::move(place)});
  }
  void DrawAxis() const {
    const Element axis = Add("DrwAxisLine");
    QORFields(axis).SetReals("Data", {-5, 0, 65, 0});
  }
  Element DrawPoint(const char* name, Place place) {  // where it should be
    const Element point = Point(place());
    Expect(name, point, std::move(place));
    return point;
  }

  std::vector<Element> Close(const std::vector<Element>& points) const {  // the first line begins at the first point
    std::vector<Element> lines;
    for (std::size_t i = 0; i < points.size(); ++i) lines.push_back(Join(points[i], points[(i + 1) % points.size()]));
    return lines;
  }

  // Thirty values in random order. Those that the model finds impossible have to be refused, with nothing moved.
  void TypeThirty(
      unsigned seed, const std::function<bool()>& isPossible = [] { return true; }) {
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    std::mt19937 random(seed);
    ASSERT_TRUE(Compare("drawn"));
    for (int step = 0; step < 30; ++step) {
      const Size& size = sizes_[random() % sizes_.size()];
      const double before = *size.value,
                   typed = std::round(10 * std::uniform_real_distribution(size.low, size.high)(random)) / 10;
      SCOPED_TRACE(testing::Message() << "step " << step << ": " << size.name << " " << before << " becomes " << typed);
      *size.value = typed;
      const bool isTaken = isPossible();
      QORUndoManager::Begin();
      size.constraint->SetValue(typed);
      QORUpdateContainer(GetContainer());
      QORUndoManager::Commit();
      if (!isTaken) *size.value = before;
      EXPECT_NEAR(Get(size.constraint), *size.value, Near) << (isTaken ? "refused" : "taken");
      ASSERT_TRUE(Compare("typed"));
      if (!isTaken || typed == before || random() % 2) continue;
      QORUndoManager::Undo();
      *size.value = before;
      ASSERT_TRUE(Compare("undone"));
      if (random() % 2) continue;
      QORUndoManager::Redo();
      *size.value = typed;
      ASSERT_TRUE(Compare("done again"));
    }
  }

  void TypeOne(const double* value, double typed) {
    for (const Size& size : sizes_) {
      if (size.value != value) continue;
      SCOPED_TRACE(testing::Message() << size.name << " becomes " << typed);
      size.constraint->SetValue(typed);
      EXPECT_NEAR(Get(size.constraint), typed, Near);
      *size.value = typed;
      EXPECT_TRUE(Compare("typed"));
    }
  }

 private:
  struct Size {
    const char* name;
    QORICst_var constraint;
    double *value, low, high;
  };
  struct Expected {
    const char* name;
    Element point;
    Place place;
  };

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

  std::vector<Size> sizes_;
  std::vector<Expected> places_;
};

class AnyOrder : public WorkshopPlan, public testing::WithParamInterface<int> {};

// Where the line that touches both circles on their right side, seen from the first to the second, touches the first.
QORMathPoint2D Touch(const QORMathPoint2D& first, double radius, const QORMathPoint2D& second, double otherRadius) {
  const QORMathVector2D way = second - first;
  const double distance = way.Norm(), sine = (radius - otherRadius) / distance, cosine = std::sqrt(1 - sine * sine);
  const QORMathVector2D along = way / distance, right(along.y, -along.x);
  return first + radius * (sine * along + cosine * right);
}

// Around three wheels, whose places are measured from the first one.
TEST_P(AnyOrder, ChainCover) {
  double r[] = {60, 35, 20}, x[] = {0, 220, 90}, y[] = {0, 40, 150};
  const auto centre = [&](int i) { return QORMathPoint2D(x[i % 3], y[i % 3]); };
  Element centres[3], leaving[3], arriving[3], arcs[3];
  const auto getLeaving = [&](int i) { return Touch(centre(i), r[i], centre(i + 1), r[(i + 1) % 3]); };
  const auto getArriving = [&](int i) {  // the same line, from its other end
    const int last = (i + 2) % 3;
    const QORMathVector2D normal = (Touch(centre(last), r[last], centre(i), r[i]) - centre(last)) / r[last];
    return centre(i) + r[i] * normal;
  };
  for (int i = 0; i < 3; ++i) {
    centres[i] = Point(centre(i));
    leaving[i] = Point(getLeaving(i));
    arriving[i] = Point(getArriving(i));
  }
  for (int i = 0; i < 3; ++i) {
    Join(leaving[i], arriving[(i + 1) % 3]);
    arcs[i] = Arc(arriving[i], leaving[i], centres[i]);
    Expect("centre", centres[i], [&, i] { return centre(i); });
    Expect("line's start", leaving[i], [&, i] { return getLeaving(i); });
    Expect("line's end", arriving[i], [&, i] { return getArriving(i); });
  }
  if (GetParam() % 2) Fix(centres[0]);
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
  double start = 1000, aisle = 3000, width = 600, lengths[] = {3000, 100, 2000}, radii[] = {800, 900},
         turns[] = {GetParam() % 2 ? 90.0 : 45.0, 30};
  const auto getAxis = [&](int curve) {  // as seen from the start of the piece before it, on its right side
    return QORMathPoint2D(lengths[curve], curve == 0 ? width + radii[0] : -radii[1]);
  };
  const auto getStart = [&](int piece) {
    QORMathTransformation2D place({}, {start, -aisle});
    for (int i = 0; i < piece; ++i) {
      const double radians = (i == 0 ? turns[i] : -turns[i]) * QORDegreeToRadian;
      place =
          place * QORMathTransformation2D::Rotation(getAxis(i), radians) * QORMathTransformation2D({}, {lengths[i], 0});
    }
    return place;
  };
  const bool isDrawnInPieces = GetParam() > 4;
  Element corners[3][2][2], sides[3][2], starts[3], arcs[2][2];  // of each piece its right side and its left one
  for (int i = 0; i < 3; ++i) {
    for (const int side : {0, 1}) {
      for (const int end : {0, 1}) {
        const Place getCorner = [&, i, side, end] {
          return getStart(i) * QORMathPoint2D(end * lengths[i], side * width);
        };
        corners[i][side][end] = DrawPoint("corner", getCorner);
      }
      sides[i][side] = Join(corners[i][side][0], corners[i][side][1]);
    }
    if (i == 0 || isDrawnInPieces) starts[i] = Join(corners[i][0][0], corners[i][1][0]);
    if (i == 2 || isDrawnInPieces) Join(corners[i][0][1], corners[i][1][1]);
  }
  for (const int i : {0, 1}) {
    Element centre;
    for (const int side : {0, 1}) {
      if (side == 0 || GetParam() % 3) centre = Point(getStart(i) * getAxis(i));  // else both sides share it
      const Element &before = corners[i][side][1], &behind = corners[i + 1][side][0];
      arcs[i][side] = i == 0 ? Arc(before, behind, centre) : Arc(behind, before, centre);
    }
  }
  const Element wall = Line({0, -9000}, {0, 0}), otherWall = Line({0, 0}, {9000, 0});
  Fix(wall);
  Fix(otherWall);
  Drive("start", CstDistance, wall, starts[0], start, 500, 3000);
  Drive("aisle", CstDistance, otherWall, sides[0][0], aisle, 2500, 4000);
  Drive("width", CstDistance, sides[0][0], sides[0][1], width, 400, 900);
  for (const int i : {0, 1, 2}) Drive("length", CstLength, sides[i][0], {}, lengths[i], 50, 5000);
  for (const int i : {0, 1}) {
    Drive("radius", CstRadius, arcs[i][1 - i], {}, radii[i], 500, 1500);
    Drive("turn", CstAngle, sides[i][0], sides[i + 1][0], turns[i], 20, 90);
  }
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
    Expect("table", table[0], [=] { return getTable(0, 0); });
    Expect("table's far side", table[2], [=] { return getTable(1, 1); });
  }
  TypeThirty(GetParam());
}

// It stands at the side of the other one, and no distance says so.
TEST_P(AnyOrder, ConveyorThatJoinsAnother) {
  const bool isRightFirst = GetParam() % 2, isRightMeasured = GetParam() % 4 < 2;
  double width = 600, length = 8000, place = 4000, own = 500, ownLength = 2500, angle = 135;
  const auto getAcross = [&] { return QORMathPoint2D(0, width); };
  const auto getFoot = [&](bool isRight) {
    const double foot = own / std::sin(angle * QORDegreeToRadian);
    return getAcross() + QORMathVector2D(place + (isRight - isRightMeasured) * foot, 0);
  };
  const auto getEnd = [&](bool isRight) {
    const double radians = (180 - angle) * QORDegreeToRadian;
    const QORMathVector2D along(std::cos(radians), std::sin(radians));
    return getFoot(true) + ownLength * along + (isRight ? 0 : own) * Turned(along);
  };
  const Element start = Point({0, 0});
  const std::vector<Element> main = Close({start, Point({length, 0}), Point({length, width}), Point(getAcross())});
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
  const double turn = GetParam() % 2 ? 0.2 : QORPI / count;
  double flats = 13, height = 20, width = 60;
  const auto fromMiddle = [&](int i) {
    const double radius = flats / 2 / std::cos(QORPI / count), radians = turn + QOR2PI * i / count;
    return QORMathVector2D(radius * std::cos(radians), radius * std::sin(radians));
  };
  const auto getCorner = [&](int i) { return QORMathPoint2D(30, height - fromMiddle(0).y) + fromMiddle(i); };
  const std::vector<Element> plate = Close({Point({0, 0}), Point({width, 0}), Point({width, 50}), Point({0, 50})});
  std::vector<Element> corners;
  for (int i = 0; i < count; ++i) corners.push_back(DrawPoint("corner", [&, i] { return getCorner(i); }));
  const std::vector<Element> sides = Close(corners);
  Drive("across flats", CstDistance, sides[1], sides[1 + count / 2], flats, 6, 32);
  Drive("height", CstDistance, plate[0], corners[0], height, 15, 35);
  Drive("plate's width", CstDistance, plate[3], plate[1], width, 50, 80);
  TypeThirty(GetParam());
}

// Nobody has given its size. One corner is measured from the edge of its plate.
TEST_F(WorkshopPlan, AnOctagonStaysAsLargeWhenItTurns) {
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
  PlanScene::Drive(CstDistance, edges[3], corners[0]);
  const QORICst_var angle = PlanScene::Drive(CstAngle, sides[0], edges[1]);
  for (const double degrees : {69, 60, 68, 55}) {
    angle->SetValue(degrees);
    EXPECT_NEAR(Get(angle), degrees, Near);
    for (int i = 0; i < 8; ++i)
      EXPECT_NEAR(At(corners[i]).DistanceTo(At(corners[(i + 1) % 8])), 64 * std::sin(QORPI / 8), Near) << degrees;
  }
}

// Its seams lead from the corners to the top. One size tells all others.
TEST(RoundTent, StaysRegularAboutItsTop) {
  for (const int count : {6, 8, 12})
    for (const int typed : {0, 1, 2, 3}) {
      const PlanScene plan;
      const auto getCorner = [count](int i, double radius) {
        return QORMathPoint2D(radius, 0).Rotated({}, QORPI / count * (2 * i + 1));
      };
      const Element top = plan.Point({0, 0});
      std::vector<Element> corners, edges, seams;
      for (int i = 0; i < count; ++i) corners.push_back(plan.Point(getCorner(i, 2500)));
      for (int i = 0; i < count; ++i) {
        edges.push_back(plan.Join(corners[i], corners[(i + 1) % count]));
        seams.push_back(plan.Join(top, corners[i]));
      }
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
      size->SetValue(1.1 * plan.Get(size));
      EXPECT_NEAR(plan.At(top).DistanceTo({0, 0}), 0, Near);
      for (int i = 0; i < count; ++i) EXPECT_NEAR(plan.At(corners[i]).DistanceTo(getCorner(i, 2750)), 0, Near) << i;
    }
}

// Its seams lead from the corners of a crown to those of the roof. Each stays as large as it is, unless it is typed:
// with longer seams the roof grows.
TEST(RoundTent, StaysAboutItsCrown) {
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
      for (int i = 0; i < count; ++i) {
        edges.push_back(plan.Join(outer[i], outer[(i + 1) % count]));
        rims.push_back(plan.Join(inner[i], inner[(i + 1) % count]));
        seams.push_back(plan.Join(inner[i], outer[i]));
      }
      const double chord = 2 * std::sin(QORPI / count);  // of a radius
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
      plan.Drive(CstDistance, inner[0], edges[0])->SetValue((3000 + more) * std::cos(QORPI / count));
      for (int i = 0; i < count; ++i) {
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
    return std::pair(start, to + s / r * (start - from));
  };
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
  const auto getNosing = [&](int i) {  // at the front of step i
    QORMathPoint2D place(0, 0);
    for (int k = 0; k < i; ++k) place = place + QORMathVector2D(treads[k], risers[k]);
    return place + QORMathVector2D(0, i < Count ? risers[i] : 0);
  };
  const auto getTop = [&] { return getNosing(Count); };
  const Element foot = Point({0, 0});
  Element last = foot;
  for (int i = 0; i < Count; ++i) {
    const Element nosing = Point(getNosing(i)), back = Point(getNosing(i) + QORMathVector2D(treads[i], 0)),
                  riser = Join(last, nosing), tread = Join(nosing, back);
    Drive("riser", CstLength, riser, {}, risers[i], 120, 220);
    Drive("tread", CstLength, tread, {}, treads[i], 200, 350);
    const auto getPost = [&, i] { return getNosing(i) + QORMathVector2D(posts[i], 0); };
    const Element post = Line(getPost(), getPost() + QORMathVector2D(0, 900));
    Drive("post", CstDistance, riser, post, posts[i], 20, 150);
    Expect("nosing", nosing, [&, i] { return getNosing(i); });
    Expect("post", post, [&, i, getPost, y = getPost().y] { return QORMathPoint2D(getPost().x, y); });
    last = back;
  }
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
  const bool areBendsTyped = GetParam() % 2;
  double sizes[Rows - 1] = {20, 20, 20, 20};  // of the bends
  if (!areBendsTyped) std::fill_n(sizes, Rows - 1, 40);
  const auto getPlace = [&](int row, bool isRight) {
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
    const int side = i % 2 == 0;
    const QORMathPoint2D centre = getPlace(i, side) + 0.5 * (getPlace(i + 1, side) - getPlace(i, side));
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
  const double width = GetParam() % 4 < 2 ? 200 : 20;
  double thickness = 10, pitches[Rows - 1] = {30, 30, 30};
  const auto getPlace = [&](int row, bool isUpper, bool isRight) {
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
  for (const int row : {0, Rows - 1}) Join(ends[row][0][0], ends[row][1][0]);
  Fix(walls[0][0]);
  for (int i = 0; i < Rows - 1; ++i) {
    const int right = i % 2 == 0;
    const QORMathPoint2D centre(right * width, (getPlace(i, true, right).y + getPlace(i + 1, false, right).y) / 2);
    for (const int outer : {0, 1}) {
      const Element &lower = ends[i][!outer][right], &upper = ends[i + 1][outer][right];
      right ? Arc(lower, upper, centre) : Arc(upper, lower, centre);
    }
  }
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
    for (const int i : {0, 1}) Arc(points[inside][2 * i + 2], points[inside][2 * i + 1], centres[i]);
  }
  for (const int i : {0, 5}) Join(points[0][i], points[1][i]);
  Fix(points[0][0]);
  const int side = GetParam() % 3;
  Drive("foam", CstDistance, sides[0][side], sides[1][side], foam, 30, 65);
  TypeThirty(GetParam());
}

// A support of bent sheet, whose web is hardly straight between its bends. It stays as thick as its flanges.
TEST_P(AnyOrder, BentSupport) {
  constexpr double Thickness = 3, Height = 20, Inner = 4, Outer = Inner + Thickness, Length = 90;
  double flange = 50;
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
    return getPlace(i) + corners[i].radius * Unit(getPlace(next) - getPlace(i));
  };
  Element ends[Count][2], edges[Count];
  for (int i = 0; i < Count; ++i) {
    const int neighbours[] = {(i + Count - 1) % Count, (i + 1) % Count};
    for (const int k : {0, 1}) {
      ends[i][k] = k && corners[i].radius == 0 ? ends[i][0] : Point(getEnd(i, neighbours[k]));
      Expect("end", ends[i][k], [=] { return getEnd(i, neighbours[k]); });
    }
    if (corners[i].radius == 0) continue;
    const QORMathPoint2D place = getPlace(i), start = At(ends[i][0]), end = At(ends[i][1]);
    const bool isLeftTurn = Cross(place - start, end - place) > 0;
    Arc(ends[i][!isLeftTurn], ends[i][isLeftTurn], start + (end - place));
  }
  for (int i = 0; i < Count; ++i) edges[i] = Join(ends[i][1], ends[(i + 1) % Count][0]);
  Fix(edges[7]);
  Drive("flange", CstDistance, edges[7], edges[1], flange, 30, 80);
  TypeThirty(GetParam());
}

// The seal of a door: a bulb on a thin base, whose wings stay as thick as each other.
TEST_P(AnyOrder, DoorSeal) {
  double base = 24, thickness = 2, height = 10, right = 5, left = 5;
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
  const auto getHalf = [&] { return std::sqrt(Arm * Arm - width * width / 4); };
  const Element foot = Point({0, 0}), left = Point({-width / 2, getHalf()}), right = Point({width / 2, getHalf()}),
                head = Point({0, 2 * getHalf()});
  Fix(foot);
  Drive("screw", CstDistance, left, right, width, 20, 320);
  const QORICst_var upright = Drive("head", CstDistance, foot, head, none, 0, 0, Across);
  const Element bars[] = {Join(foot, left), Join(foot, right), Join(left, head), Join(right, head)};
  for (int i = 0; i < 4; ++i) Drive("arm", CstLength, bars[i], {}, arms[i], Arm, Arm);
  Expect("foot", foot, [] { return QORMathPoint2D(0, 0); });
  Expect("left", left, [&] { return QORMathPoint2D(-width / 2, getHalf()); });
  Expect("right", right, [&] { return QORMathPoint2D(width / 2, getHalf()); });
  Expect("head", head, [&] { return QORMathPoint2D(0, 2 * getHalf()); });
  TypeThirty(GetParam(), [&] { return width < 2 * Arm; });
}

// A shaft with its keyway.
TEST_P(AnyOrder, KeyedShaft) {
  double radius = 25, toWall = 4, width = 8, floor = 20;
  const auto rim = [&](double x) { return QORMathPoint2D(x, std::sqrt(radius * radius - x * x)); };
  const auto getLeft = [&] { return -toWall; };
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
  TypeThirty(GetParam(), [&] {
    const double far = std::max(std::abs(getLeft()), std::abs(getRight()));
    return far < radius && rim(far).y > floor;
  });
}

// Each step stays on the drawn centre line, also once the shaft has outgrown that, and the keyway as deep as it is
// measured from the other side. Of the first step, half the diameter is given.
TEST_P(AnyOrder, SteppedShaft) {
  double half = 15, collar = 50, end = 40, key = 35, length = 160;
  const auto inView = [turn = GetParam() % 3 * 60 * QORDegreeToRadian](const QORMathPoint2D& place) {
    return place.Rotated({}, turn);
  };
  const auto getCorners = [&] {
    const double a = half, b = collar / 2, c = end / 2, floor = key - c;
    return std::vector<QORMathPoint2D>{{0, a},       {40, a},      {40, b},  {90, b},     {90, c},      {100, c},
                                       {100, floor}, {140, floor}, {140, c}, {length, c}, {length, -c}, {90, -c},
                                       {90, -b},     {40, -b},     {40, -a}, {0, -a}};
  };
  std::vector<Element> corners;
  for (std::size_t i = 0; i < getCorners().size(); ++i)
    corners.push_back(DrawPoint("corner", [&, i] { return inView(getCorners()[i]); }));
  const std::vector<Element> lines = Close(corners);
  const double start = GetParam() % 2 ? -5 : 0;
  const Element axis = Line(inView({start, 0}), inView({165, 0}));
  Expect("centre line", axis, [=] { return inView({start, 0}); });
  const bool isLowerFirst = GetParam() % 2;
  Drive("half of the first step", CstDistance, axis, lines[isLowerFirst ? 14 : 0], half, 8, 20);
  Drive("collar", CstDistance, lines[isLowerFirst ? 12 : 2], lines[isLowerFirst ? 2 : 12], collar, 50, 70);
  Drive("last step", CstDistance, lines[isLowerFirst ? 10 : 8], lines[isLowerFirst ? 8 : 10], end, 42, 48);
  Drive("keyway", CstDistance, lines[10], lines[6], key, 30, 39);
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
      if (side < 0) std::ranges::reverse(places);
      return places;
    };
    for (int i = 0; i < 6; ++i) corners.push_back(DrawPoint("corner", [=] { return getCorners()[i]; }));
  }
  const std::vector<Element> lines = Close(corners);
  Line({-5, 0}, {105, 0});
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
  const std::pair<double, const double*> places[] = {{0, &half}, {30, &half}, {30, nullptr}, {50, nullptr}};
  for (const int side : {1, -1})
    for (int i = 0; i < 4; ++i) {
      const auto& [x, radius] = places[side > 0 ? i : 3 - i];
      corners.push_back(DrawPoint("corner", [=] { return QORMathPoint2D(x, side * (radius ? *radius : 18)); }));
    }
  const std::vector<Element> lines = Close(corners);
  const Element axis = Line({-10, 0}, {60, 0});
  Expect("centre line", axis, [] { return QORMathPoint2D(-10, 0); });
  PlanScene::Drive(CstDistance, lines[2], lines[4]);
  Drive("half", CstDistance, axis, lines[0], half, 15, 25);
  TypeThirty(1, [&] { return half > 18; });
}

// The legs of a pipe lie alike on both sides of the one between them, but that is no centre line: they stay.
TEST_F(WorkshopPlan, OneLegOfABentPipeGetsLongerAlone) {
  double length = 70;
  std::vector<Element> starts, ends;
  for (const double y : {0, 6, 14, 20, 28, 34}) {  // both sides of three legs
    starts.push_back(DrawPoint("start", [&, y] { return QORMathPoint2D(y < 10 ? 70 - length : 0, y); }));
    ends.push_back(DrawPoint("end", [y] { return QORMathPoint2D(70, y); }));
  }
  std::vector<Element> sides;
  for (int i = 0; i < 6; ++i) sides.push_back(Join(starts[i], ends[i]));
  const Element bend = Point({70, 10}), otherBend = Point({0, 24});
  Arc(ends[0], ends[3], bend);
  Arc(ends[1], ends[2], bend);
  Arc(starts[5], starts[2], otherBend);
  Arc(starts[4], starts[3], otherBend);
  Join(starts[0], starts[1]);
  Join(ends[4], ends[5]);
  Drive("leg", CstLength, sides[0], {}, length, 40, 120);
  TypeThirty(1);
}

// Stands above the floor. Its shell is as high on both sides, whichever of them is measured, and both sides of its cone
// get another slope. That or the whole height is given.
TEST_P(AnyOrder, Hopper) {
  double clearance = 500, width = 2000, outlet = 400, shell = 3000, height = 4000;
  double sides = 2 * std::atan(1.25) * QORRadianToDegree;  // at which angle those of the cone run
  const bool isSloped = GetParam() > 4;
  const auto getCorners = [&] {
    const double a = width / 2, b = outlet / 2, cone = (a - b) * std::tan(sides / 2 * QORDegreeToRadian);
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
  const auto getEnd = [&](int seat) { return std::accumulate(lengths, lengths + seat + 1, 0.0); };
  std::vector<Element> corners;
  const auto add = [&](Place get) { corners.push_back(DrawPoint("corner", std::move(get))); };
  for (int i = 0; i < 4; ++i) {
    add([&, i] { return QORMathPoint2D(getEnd(i - 1), radii[i]); });
    add([&, i] { return QORMathPoint2D(getEnd(i), radii[i]); });
  }
  for (int i = 3; i >= 0; --i) {
    add([&, i] { return QORMathPoint2D(getEnd(i), -radii[i]); });
    add([&, i] { return QORMathPoint2D(getEnd(i - 1), -radii[i]); });
  }
  const std::vector<Element> lines = Close(corners);
  Line({-5, 0}, {200, 0});
  for (const Element& corner : {corners.front(), corners.back()}) Fix(corner);
  for (int i = 0; i < 4; ++i) {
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

// With a countersink at its end. Both outlines hang together by the bore.
TEST_F(WorkshopPlan, ABushInSectionGetsAnotherCountersinkOnBothSides) {
  DrawAxis();
  std::vector<Element> corners[2], lines[2];
  for (const int side : {0, 1}) {
    for (const auto& [x, radius] : {std::pair(0, 10), {40, 10}, {45, 15}, {45, 25}, {0, 25}})
      corners[side].push_back(Point({x + 0.0, side ? -radius : radius + 0.0}));
    lines[side] = Close(corners[side]);
  }
  PlanScene::Drive(CstDistance, lines[0][0], lines[1][0]);
  const QORICst_var angle = PlanScene::Drive(CstAngle, lines[0][0], lines[0][1]);
  const double typed = Get(angle) + 5;
  angle->SetValue(typed);
  EXPECT_NEAR(Get(angle), typed, Near);
  for (int i = 0; i < 5; ++i) {
    const QORMathPoint2D above = At(corners[0][i]), below = At(corners[1][i]);
    EXPECT_LT(above.DistanceTo({below.x, -below.y}), Near) << i;
  }
}

// The wider one begins behind a cone, as a drill leaves it.
TEST_F(WorkshopPlan, ABushInSectionKeepsItsOtherBore) {
  DrawAxis();
  std::vector<Element> corners[2], bores;
  for (const int side : {0, 1}) {
    for (const auto& [x, radius] : {std::pair(0, 10), {20, 10}, {25, 16}, {50, 16}, {50, 25}, {0, 25}})
      corners[side].push_back(Point({x + 0.0, side ? -radius : radius + 0.0}));
    bores.push_back(Close(corners[side])[0]);
  }
  PlanScene::Drive(CstDistance, bores[0], bores[1])->SetValue(22);
  for (const int side : {0, 1})
    for (int i = 0; const double radius : {11, 11, 16, 16, 25, 25})
      EXPECT_NEAR(std::abs(At(corners[side][i++]).y), radius, Near) << side << ", " << i;
}

// Only the diameter of its flange is given.
TEST_P(AnyOrder, FlangedBushInSection) {
  double flange = 50;
  DrawAxis();
  std::vector<Element> walls[2];
  for (const int side : {1, -1}) {
    std::vector<Element> corners;
    const auto add = [&](double x, const std::function<double()>& getRadius) {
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
  const Element rail = Line({-20, height - above}, {isRailLong ? 2500.0 : 120.0, height - above});
  std::vector<Element> corners;
  for (const auto& [x, isTop] : {std::pair(0, false), {100, false}, {100, true}, {0, true}})
    corners.push_back(DrawPoint("post", [=, &height] { return QORMathPoint2D(x, isTop ? height : 0); }));
  const std::vector<Element> post = Close(corners);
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
  const auto getRim = [&](int side) { return QORMathPoint2D(side * slot, std::sqrt(bore * bore - slot * slot)); };
  const auto getEnd = [&](int side) { return QORMathPoint2D(side * slot, length); };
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
  TypeThirty(GetParam(), [&] { return slot < bore; });
}

// Rafters by their pitch, and a post from the ridge down to the tie beam.
TEST_P(AnyOrder, Roof) {
  double span = 8000, pitch = 35, otherPitch = 40, post = 500;
  const auto getRidge = [&] {
    const double a = std::tan(pitch * QORDegreeToRadian), b = std::tan(otherPitch * QORDegreeToRadian);
    const double x = span * b / (a + b);
    return QORMathPoint2D(x, a * x);
  };
  const Element left = Point({0, 0}), right = Point({span, 0}), ridge = Point(getRidge()),
                foot = Point(getRidge() - QORMathVector2D(0, post)), tie = Join(left, right),
                rafter = Join(left, ridge), otherRafter = Join(ridge, right), king = Join(ridge, foot);
  if (GetParam() % 2) Fix(left);
  Drive("span", CstLength, tie, {}, span, 4000, 12000);
  Drive("pitch", CstAngle, tie, rafter, pitch, 15, 60);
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
  const auto getX = [&](std::size_t count) { return std::accumulate(widths, widths + count, filler); };
  const Element wall = Line({0, -3000}, {0, 500}), backWall = Line({0, 0}, {6000, 0});
  Element front = Point({filler, -depth}), back = Point({filler, 0}), side = Join(front, back);
  Drive("filler", CstDistance, wall, side, filler, 10, 100);
  Expect("wall", wall, [] { return QORMathPoint2D(0, -3000); });
  Expect("back wall", backWall, [] { return QORMathPoint2D(0, 0); });
  Expect("first cabinet", front, [&] { return QORMathPoint2D(filler, -depth); });
  for (std::size_t i = 0; i < std::size(widths); ++i) {
    const Element nextFront = Point({getX(i + 1), -depth}), nextBack = Point({getX(i + 1), 0});
    const Element edge = (GetParam() + i) % 2 ? Join(front, nextFront) : Join(nextFront, front);
    Drive("width", CstLength, edge, {}, widths[i], 300, 1200);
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
  const auto getFridge = [&] { return getX(std::size(widths)) + gap; };
  const Element left = Line({getFridge(), -FridgeDepth}, {getFridge(), 0}),
                right = Line({getFridge() + fridge, -FridgeDepth}, {getFridge() + fridge, 0}),
                handle = Line({getFridge() + door, -FridgeDepth}, {getFridge() + door, -FridgeDepth - 40});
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
  Drive("corner", CstRadius, arcs[1], {}, radius, 4, 40);
  TypeThirty(1);
}

// Two round ends, the lines that touch both, and a hole in each.
class Lever : public WorkshopPlan {
 protected:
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
    length = Drive("length", CstDistance, isMeasuredBetweenHoles ? bore : wide, isMeasuredBetweenHoles ? hole : narrow,
                   length_, 60, 140);
  }

  Element bore, hole, narrow, lower, upper;
  QORICst_var length;
  double radius_ = 30, small_ = 12, length_ = 80;

 private:
  QORMathPoint2D GetTip() const { return {length_, 0}; }
  QORMathPoint2D GetStart() const { return Touch({0, 0}, radius_, GetTip(), small_); }
  QORMathPoint2D GetEnd() const { return GetTip() + small_ / radius_ * (GetStart() - QORMathPoint2D(0, 0)); }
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
    const double sine = (radius_ - small_) / length_, x = isRight ? length_ - fromTip : fromHub,
                 height = radius_ - (side < 0 ? margin : otherMargin) - sine * x;
    return QORMathPoint2D(x, side * height / std::sqrt(1 - sine * sine));
  };
  Element corners[4], sides[4];
  for (int i = 0; i < 4; ++i)  // counter-clockwise from below at the left
    corners[i] = DrawPoint("window", [&getCorner, i] { return getCorner(i == 1 || i == 2, i < 2 ? -1 : 1); });
  for (int i = 0; i < 4; ++i) sides[i] = Join(corners[i], corners[(i + 1) % 4]);
  Drive("margin", CstDistance, lower, sides[0], margin, 3, 8);
  Drive("other margin", CstDistance, upper, sides[2], otherMargin, 3, 8);
  Drive("from tip", CstDistance, hole, sides[1], fromTip, 12, 25);
  Drive("from hub", CstDistance, bore, sides[3], fromHub, 15, 25);
  for (const unsigned seed : {1, 2, 3}) TypeThirty(seed);
}
// The end's arc would lie apart from the lines that touch it.
TEST_F(Lever, StaysInOnePieceWhenItGetsLonger) {
  Draw(true);
  length->SetValue(120);
  QORMathPoint2D ends[4];
  IDMCurve2D_var(narrow)->GetEndPoints(&ends[0].x, &ends[1].x);
  IDMCurve2D_var(lower)->GetEndPoints(&ends[2].x, &ends[3].x);
  EXPECT_NEAR(ends[0].DistanceTo(ends[3]), 0, Near);
}

// Its pitch is such that the rafter would also reach the other one if it turned as one piece with the post.
TEST_F(WorkshopPlan, APostHangsUprightFromTheRidge) {
  const QORMathPoint2D top(8000 * std::tan(50 * QORDegreeToRadian) / (1 + std::tan(50 * QORDegreeToRadian)),
                           8000 * std::tan(50 * QORDegreeToRadian) / (1 + std::tan(50 * QORDegreeToRadian)));
  const Element left = Point({0, 0}), right = Point({8000, 0}), ridge = Point(top),
                foot = Point(top - QORMathVector2D(0, 500)), tie = Join(left, right), rafter = Join(left, ridge),
                other = Join(ridge, right);
  Join(ridge, foot);
  double pitch = 45, otherPitch = 50;
  Drive("pitch", CstAngle, tie, rafter, pitch, 45, 45);
  const QORICst_var angle = Drive("other pitch", CstAngle, tie, other, otherPitch, 50, 50);
  for (const double typed : {41.0, 50.0, 40.0}) {
    SCOPED_TRACE(typed);
    angle->SetValue(typed);
    EXPECT_NEAR(Get(angle), typed, Near);
    EXPECT_NEAR(At(foot).x, At(ridge).x, Near);
  }
}

// Other lines leave its lower edge where it is. So does a centre line if a hole is measured from there.
TEST(PlateWithALine, GrowsAboutItWhereItIsItsCentreLine) {
  const struct {
    const char* name;
    QORMathPoint2D start, end;
    std::vector<QORMathPoint2D> holes;  // each measured from the one before it, the first from the lower edge
    double lower;
    bool isBetweenPosts = false;
  } cases[] = {{"centre line", {-5, 30}, {105, 30}, {}, -10},
               {"the plate has got longer", {-5, 30}, {90, 30}, {}, -10},
               {"the same at both ends", {10, 30}, {90, 30}, {}, -10},
               {"shelf between posts", {10, 30}, {90, 30}, {}, 0, true},
               {"hole on the line", {-5, 30}, {105, 30}, {{20, 30}}, 0},
               {"hole beside the line", {-5, 30}, {105, 30}, {{20, 10}}, 0},
               {"holes on both sides", {-5, 30}, {105, 30}, {{20, 10}, {20, 50}}, 0},
               {"shelf", {0, 30}, {100, 30}, {}, 0},
               {"pipe", {-80, 30}, {10, 30}, {}, 0},
               {"not in the middle", {-5, 28}, {105, 28}, {}, 0},
               {"across", {50, -5}, {50, 65}, {}, 0}};
  for (const auto& [name, start, end, holes, lower, isBetweenPosts] : cases) {
    SCOPED_TRACE(name);
    const PlanScene plan;
    const Element corners[] = {plan.Point({0, 0}), plan.Point({100, 0}), plan.Point({100, 60}), plan.Point({0, 60})};
    Element edges[4];
    for (int i = 0; i < 4; ++i) edges[i] = plan.Join(corners[i], corners[(i + 1) % 4]);
    plan.Line(start, end);
    if (isBetweenPosts)
      for (const double x : {start.x, end.x}) plan.Line({x, 0}, {x, 60});
    Element last = edges[0];
    for (const QORMathPoint2D& hole : holes) {
      const Element next = plan.Hole(plan.Point(hole), 5);
      plan.Drive(CstDistance, last, next);
      last = next;
    }
    const QORICst_var height = plan.Drive(CstDistance, edges[0], edges[2]);
    QORDocument* const document = QORILinkableObject_var(plan.GetContainer())->GetDocument();
    document->Close();
    document->Load();
    height->SetValue(80);
    EXPECT_NEAR(plan.At(corners[0]).y, lower, Near);
    EXPECT_NEAR(plan.At(corners[2]).y, lower + 80, Near);
  }
}

// Whichever of them was drawn first.
TEST(PlateWithALine, GrowsAboutBothOfItsCentreLines) {
  const PlanScene plan;
  const Element corners[] = {plan.Point({0, 0}), plan.Point({100, 0}), plan.Point({100, 60}), plan.Point({0, 60})};
  Element edges[4];
  for (int i = 0; i < 4; ++i) edges[i] = plan.Join(corners[i], corners[(i + 1) % 4]);
  plan.Line({-5, 30}, {105, 30});
  plan.Line({50, -5}, {50, 65});
  plan.Drive(CstDistance, edges[0], edges[2])->SetValue(80);
  plan.Drive(CstDistance, edges[1], edges[3])->SetValue(110);
  EXPECT_NEAR(plan.At(corners[0]).DistanceTo({-5, -10}), 0, Near);
  EXPECT_NEAR(plan.At(corners[2]).DistanceTo({105, 70}), 0, Near);
}

// It is hardly longer than the arrows of the axes.
TEST(TinyPlate, TakesTheAxisOfItsViewForNoCentreLine) {
  const PlanScene plan;
  const Element corners[] = {plan.Point({-0.2, -0.5}), plan.Point({1.3, -0.5}), plan.Point({1.3, 0.5}),
                             plan.Point({-0.2, 0.5})};
  Element edges[4];
  for (int i = 0; i < 4; ++i) edges[i] = plan.Join(corners[i], corners[(i + 1) % 4]);
  plan.Drive(CstDistance, edges[0], edges[2])->SetValue(2);
  EXPECT_NEAR(plan.At(corners[0]).y, -0.5, Near);
  EXPECT_NEAR(plan.At(corners[2]).y, 1.5, Near);
}

// A groove about its middle gets wider to both ends, above and below its axis.
TEST(ShaftWithLines, KeepsItsGrooveAlikeAboutBoth) {
  const PlanScene plan;
  std::vector<Element> corners, lines;
  for (const QORMathPoint2D& place : {QORMathPoint2D(0, 20), {40, 20}, {40, 12}, {60, 12}, {60, 20}, {100, 20}})
    corners.push_back(plan.Point(place));
  for (int i = 5; i >= 0; --i) corners.push_back(plan.Point({plan.At(corners[i]).x, -plan.At(corners[i]).y}));
  for (int i = 0; i < 12; ++i) lines.push_back(plan.Join(corners[i], corners[(i + 1) % 12]));
  plan.Line({-5, 0}, {105, 0});
  plan.Line({50, -25}, {50, 25});
  plan.Drive(CstLength, lines[2])->SetValue(30);
  const double ends[] = {0, 35, 35, 65, 65, 100};
  for (int i = 0; i < 12; ++i) EXPECT_NEAR(plan.At(corners[i]).x, ends[i < 6 ? i : 11 - i], Near) << i;
}

TEST(ShaftWithALine, KeepsItsChamferWhenItGetsThicker) {
  for (const bool isByFace : {false, true}) {
    SCOPED_TRACE(isByFace);
    const PlanScene plan;
    std::vector<Element> corners, lines;
    for (const QORMathPoint2D& place : {QORMathPoint2D(0, -10), {97, -10}, {100, -7}, {100, 7}, {97, 10}, {0, 10}})
      corners.push_back(plan.Point(place));
    for (int i = 0; i < 6; ++i) lines.push_back(plan.Join(corners[i], corners[(i + 1) % 6]));
    plan.Line({-5, 0}, {105, 0});
    (isByFace ? plan.Drive(CstLength, lines[5]) : plan.Drive(CstDistance, lines[0], lines[4]))->SetValue(22);
    EXPECT_LT(plan.At(corners[3]).DistanceTo({100, 8}), Near);
    EXPECT_LT(plan.At(corners[4]).DistanceTo({97, 11}), Near);
  }
}

// The one in the end that moves goes along.
TEST(ShaftWithALine, KeepsItsBoresAsDeepWhenItGetsLonger) {
  const QORMathPoint2D places[] = {{0, 20},    {100, 20}, {100, 8}, {70, 8},  {70, -8}, {100, -8},
                                   {100, -20}, {0, -20},  {0, -8},  {30, -8}, {30, 8},  {0, 8}};
  for (const bool isByEdge : {false, true}) {
    SCOPED_TRACE(isByEdge);
    const PlanScene plan;
    std::vector<Element> corners, lines;
    for (const QORMathPoint2D& place : places) corners.push_back(plan.Point(place));
    for (int i = 0; i < 12; ++i) lines.push_back(plan.Join(corners[i], corners[(i + 1) % 12]));
    plan.Line({-10, 0}, {110, 0});
    (isByEdge ? plan.Drive(CstLength, lines[0]) : plan.Drive(CstDistance, lines[11], lines[1]))->SetValue(110);
    EXPECT_NEAR(plan.At(corners[1]).x - plan.At(corners[0]).x, 110, Near);
    EXPECT_NEAR(plan.At(corners[2]).x - plan.At(corners[3]).x, 30, Near);
    EXPECT_NEAR(plan.At(corners[9]).x - plan.At(corners[8]).x, 30, Near);
  }
}

// Only the cone beside what gets wider has another slope then. A chamfer goes along with its step, and so do the floor
// and the other land of a groove.
TEST(ShaftWithALine, KeepsItsOtherDiametersBehindACone) {
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> half;
    int typed;  // a step, or the face at the end
    std::set<int> wider;
  } cases[] = {
      {"larger seat", {{0, 10}, {30, 10}, {50, 20}, {80, 20}}, 2, {2, 3}},
      {"smaller seat with chamfers", {{0, 8}, {2, 10}, {30, 10}, {50, 20}, {78, 20}, {80, 18}}, 1, {0, 1, 2}},
      {"middle between equal seats", {{0, 10}, {30, 10}, {40, 20}, {60, 20}, {70, 10}, {99, 10}}, 2, {2, 3}},
      {"head of a screw", {{0, 10}, {1, 10}, {6, 5}, {40, 5}, {41, 4}}, 0, {0, 1}},
      {"its shank", {{0, 10}, {1, 10}, {6, 5}, {40, 5}, {41, 4}}, 2, {2, 3, 4}},
      {"mouth of a horn", {{0, 11}, {30, 11}, {140, 45}}, 2, {2}},
      {"its throat", {{0, 11}, {30, 11}, {140, 45}}, 0, {0, 1}},
      {"shank with a sharp head", {{0, 4}, {1, 5}, {36, 5}, {41, 10}}, 1, {0, 1, 2}},
      {"sharp head", {{0, 4}, {1, 5}, {36, 5}, {41, 10}}, 3, {3}},
      {"seat with a relief groove", {{0, 10}, {28, 10}, {29, 9}, {30, 9}, {30, 40}, {60, 40}}, 0, {0, 1, 2, 3}},
      {"step with a chamfer", {{0, 10}, {30, 10}, {30, 18}, {32, 20}, {60, 20}}, 3, {2, 3, 4}},
      {"pulley", {{0, 50}, {5, 50}, {8, 40}, {16, 40}, {19, 50}, {24, 50}}, 0, {0, 1, 2, 3, 4, 5}}};
  for (const auto& [name, half, typed, wider] : cases) {
    SCOPED_TRACE(name);
    const PlanScene plan;
    const int count = static_cast<int>(half.size());
    std::vector<Element> corners, lines;
    for (const QORMathPoint2D& place : half) corners.push_back(plan.Point(place));
    for (int i = count - 1; i >= 0; --i) corners.push_back(plan.Point({half[i].x, -half[i].y}));
    for (int i = 0; i < 2 * count; ++i) lines.push_back(plan.Join(corners[i], corners[(i + 1) % (2 * count)]));
    plan.Line({-5, 0}, {half.back().x + 5, 0});
    const QORICst_var width = typed == count - 1 ? plan.Drive(CstLength, lines[typed])
                                                 : plan.Drive(CstDistance, lines[typed], lines[2 * count - 2 - typed]);
    width->SetValue(plan.Get(width) + 4);
    for (int i = 0; i < 2 * count; ++i) {
      const int side = i < count ? 1 : -1, corner = i < count ? i : 2 * count - 1 - i;
      const QORMathPoint2D wanted(half[corner].x, side * (half[corner].y + (wider.contains(corner) ? 2 : 0)));
      EXPECT_LT(plan.At(corners[i]).DistanceTo(wanted), Near) << i;
    }
  }
}

// Its floor has round corners.
TEST(ShaftWithALine, KeepsTheGrooveOfItsPulley) {
  const QORMathPoint2D half[] = {{0, 50}, {12, 50}, {19.2, 40.4}, {20, 40}, {22, 40}, {22.8, 40.4}, {30, 50}, {42, 50}};
  constexpr int Count = std::size(half);
  const PlanScene plan;
  std::vector<Element> corners[2], lands;
  for (const int side : {1, -1}) {
    std::vector<Element>& points = corners[side < 0];
    for (const QORMathPoint2D& place : half) points.push_back(plan.Point({place.x, side * place.y}));
    const auto round = [&](int first, int second, double x) {
      const QORMathPoint2D centre(x, side * 41);
      side > 0 ? plan.Arc(points[first], points[second], centre) : plan.Arc(points[second], points[first], centre);
    };
    round(2, 3, 20);
    round(4, 5, 22);
    lands.push_back(plan.Join(points[0], points[1]));
    for (const int i : {1, 3, 5, 6}) plan.Join(points[i], points[i + 1]);
  }
  for (const int end : {0, Count - 1}) plan.Join(corners[0][end], corners[1][end]);
  plan.Line({-5, 0}, {47, 0});
  plan.Drive(CstDistance, lands[0], lands[1])->SetValue(106);
  for (int i = 0; i < Count; ++i) {
    EXPECT_LT(plan.At(corners[0][i]).DistanceTo({half[i].x, half[i].y + 3}), Near) << i;
    EXPECT_LT(plan.At(corners[1][i]).DistanceTo({half[i].x, -half[i].y - 3}), Near) << i;
  }
}

// From the seat beside it, from the centre line, or from side to side. Its ends slide, far where it is slender.
TEST(ShaftWithALine, TurnsBothSidesOfItsCone) {
  for (const double radius : {20, 12})
    for (const int start : {0, 1, 2}) {
      SCOPED_TRACE(testing::Message() << radius << ", " << start);
      const QORMathPoint2D half[] = {{0, 10}, {30, 10}, {50, radius}, {80, radius}};
      const PlanScene plan;
      std::vector<Element> corners, lines;
      for (const QORMathPoint2D& place : half) corners.push_back(plan.Point(place));
      for (int i = 3; i >= 0; --i) corners.push_back(plan.Point({half[i].x, -half[i].y}));
      for (int i = 0; i < 8; ++i) lines.push_back(plan.Join(corners[i], corners[(i + 1) % 8]));
      const Element axis = plan.Line({-5, 0}, {85, 0});
      const Element starts[] = {lines[0], axis, lines[5]};
      const QORICst_var angle = plan.Drive(CstAngle, starts[start], lines[1]);
      const double typed = plan.Get(angle) + 4;
      angle->SetValue(typed);
      EXPECT_NEAR(plan.Get(angle), typed, Near);
      for (int i = 0; i < 4; ++i) {
        const QORMathPoint2D above = plan.At(corners[i]), below = plan.At(corners[7 - i]);
        EXPECT_LT(above.DistanceTo({below.x, -below.y}), Near) << i;
        EXPECT_NEAR(above.y, half[i].y, Near) << i;
      }
      for (const int end : {0, 3}) EXPECT_NEAR(plan.At(corners[end]).x, half[end].x, Near);
    }
}

// A lid in section is thinner than its centre line is long. By its whole width, or from that line.
TEST(PlateWithALine, GrowsAboutItWhereItIsThin) {
  for (const bool isHalf : {false, true}) {
    SCOPED_TRACE(isHalf);
    const Profile lid({{-100, 0}, {100, 0}, {100, 2}, {-100, 2}});
    const Element axis = lid.Line({0, -5}, {0, 7});
    lid.Type(lid.Drive(CstDistance, isHalf ? axis : lid.edges[3], lid.edges[1]), isHalf ? 10 : 20);
    EXPECT_NEAR(lid.At(lid.corners[0]).x, -110, Near);
    EXPECT_NEAR(lid.At(lid.corners[1]).x, 110, Near);
    EXPECT_NEAR(lid.At(axis).x, 0, Near);
  }
}

// Given on one side of the line, as the wall of a pot in section is: the other wall gets as thick.
TEST(PartWithALine, StaysAlikeOnBothSidesWhenAWallGetsThicker) {
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> half;  // on the right of the line
    std::set<int> moved;               // its corners that go along with the second edge
    int first, second;                 // edges
    double shift;
  } cases[] = {{"wall of a pot, outwards", {{100, 0}, {100, 60}, {98, 60}, {98, 5}}, {0, 1}, 2, 0, 1},
               {"wall of a pot, inwards", {{100, 0}, {100, 60}, {98, 60}, {98, 5}}, {2, 3}, 0, 2, -1},
               {"groove", {{15, 0}, {15, 40}, {12, 40}, {12, 44}, {15, 44}, {15, 80}}, {2, 3}, 0, 2, -1},
               {"flange", {{50, 0}, {50, 10}, {4, 10}, {4, 80}}, {0, 1}, 2, 0, 1}};
  for (const auto& [name, half, moved, first, second, shift] : cases) {
    std::vector<QORMathPoint2D> places = half;
    for (const QORMathPoint2D& place : half | std::views::reverse) places.emplace_back(-place.x, place.y);
    const Profile part(places);
    part.Line({0, -5}, {0, 85});
    SCOPED_TRACE(name);
    part.Type(part.Drive(CstDistance, part.edges[first], part.edges[second]), 1);
    for (int i = 0; i < std::ssize(half); ++i) {
      const double x = half[i].x + (moved.contains(i) ? shift : 0);
      EXPECT_NEAR(part.At(part.corners[i]).DistanceTo({x, half[i].y}), 0, Near) << i;
      EXPECT_NEAR(part.At(part.corners[std::ssize(places) - 1 - i]).DistanceTo({-x, half[i].y}), 0, Near) << i;
    }
  }
}

// By the length of a slanting wall, or its angle against the floor or the line: on one side or the other.
TEST(PartWithALine, StaysAlikeWhenAWallOfAConeChanges) {
  constexpr int floor = 7;
  for (const int wall : {0, 2, 4, 6})
    for (int base = 0; base < 3; ++base) {
      SCOPED_TRACE(testing::Message() << "edge " << wall << " against " << base);
      const Profile pan({{75, 0}, {102, 45}, {100, 45}, {73, 3}, {-73, 3}, {-100, 45}, {-102, 45}, {-75, 0}});
      const Element line = pan.Line({0, -5}, {0, 50}), bases[] = {nullptr, pan.edges[floor], line};
      const Element& typed = pan.edges[wall];
      pan.Type(base == 0 ? pan.Drive(CstLength, typed) : pan.Drive(CstAngle, bases[base], typed), 4);
      for (int i = 0; i < 4; ++i) {
        const QORMathPoint2D right = pan.At(pan.corners[i]), left = pan.At(pan.corners[7 - i]);
        EXPECT_NEAR(left.DistanceTo({-right.x, right.y}), 0, Near) << i;
      }
      EXPECT_NEAR(pan.GetSpan(line).x, 0, Near);
    }
}

// Like the handle of a fork: splines lead from there to what lies on both sides of the same line.
TEST(PartWithALine, GrowsAboutItBetweenSplines) {
  const PlanScene plan;
  std::vector<Element> corners;
  for (const QORMathPoint2D& place :
       {QORMathPoint2D(0, 8), {100, 8}, {130, 12}, {190, 12}, {190, -12}, {130, -12}, {100, -8}, {0, -8}})
    corners.push_back(plan.Point(place));
  const auto join = [&](int i) { return plan.Join(corners[i], corners[(i + 1) % 8]); };
  const Element upper = join(0), lower = join(6);
  for (const int i : {2, 3, 4, 7}) join(i);
  const Element splines[] = {plan.Spline(corners[1], {115, 9}, corners[2]),
                             plan.Spline(corners[6], {115, -9}, corners[5])};
  plan.Line({-15, 0}, {210, 0});
  plan.Drive(CstDistance, lower, upper)->SetValue(18);
  const double asides[] = {9, 9, 12, 12, -12, -12, -9, -9};
  for (int i = 0; i < 8; ++i) EXPECT_NEAR(plan.At(corners[i]).y, asides[i], Near) << i;
  constexpr int through = 2;  // its second point
  EXPECT_NEAR(plan.Read(splines[0], through), plan.Read(splines[1], through), Near);
  EXPECT_NEAR(plan.Read(splines[0], through + 1), -plan.Read(splines[1], through + 1), Near);
}

// Unless each of them has a radius of its own.
TEST(PlateWithALine, GetsRounderCornersOnBothSidesOfIt) {
  const struct {
    const char* name;
    bool isLevel, isUpright, areAllGiven;
    std::array<double, 4> radii;  // from the lower right corner on, which is typed
  } cases[] = {{"no line", false, false, false, {15, 10, 10, 10}},
               {"level line", true, false, false, {15, 15, 10, 10}},
               {"upright line", false, true, false, {15, 10, 10, 15}},
               {"both lines", true, true, false, {15, 15, 15, 15}},
               {"each given", true, true, true, {15, 10, 10, 10}}};
  for (const auto& [name, isLevel, isUpright, areAllGiven, radii] : cases) {
    SCOPED_TRACE(name);
    const PlanScene plan;
    const QORMathPoint2D centres[] = {{40, -20}, {40, 20}, {-40, 20}, {-40, -20}};
    std::vector<Element> corners, arcs;
    for (int i = 0; i < 4; ++i)
      for (const int turn : {i - 1, i})
        corners.push_back(plan.Point((centres[i] + QORMathVector2D(10, 0)).Rotated(centres[i], turn * QORPI / 2)));
    for (int i = 0; i < 4; ++i) {
      arcs.push_back(plan.Arc(corners[2 * i], corners[2 * i + 1], centres[i]));
      plan.Join(corners[2 * i + 1], corners[(2 * i + 2) % 8]);
    }
    if (isLevel) plan.Line({-60, 0}, {60, 0});
    if (isUpright) plan.Line({0, -40}, {0, 40});
    const QORICst_var typed = plan.Drive(CstRadius, arcs[0]);
    for (int i = 1; i < 4 && areAllGiven; ++i) plan.Drive(CstRadius, arcs[i]);
    typed->SetValue(15);
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(plan.Read(arcs[i], 2), radii[i], Near) << i;
  }
}

// Beside a centre line both flanks of a slot turn, or two chamfers. All else stays, and no corner leaves its edge.
TEST(PlateWithALine, StaysWhenItsSlopesGetAnotherAngle) {
  const struct {
    const char* name;
    std::vector<QORMathPoint2D> corners;
    int typed, beside;
    std::set<int> sliding;
  } cases[] = {
      {"dovetail", {{-40, 0}, {40, 0}, {40, 30}, {15, 30}, {20, 20}, {-20, 20}, {-15, 30}, {-40, 30}}, 3, 4, {3, 6}},
      {"chamfers", {{-40, 0}, {40, 0}, {40, 25}, {35, 30}, {-35, 30}, {-40, 25}}, 2, 3, {2, 5}}};
  for (const auto& [name, places, typed, beside, sliding] : cases)
    for (const double more : {-5, 4}) {
      SCOPED_TRACE(testing::Message() << name << ", by " << more);
      const PlanScene plan;
      const int count = static_cast<int>(places.size());
      std::vector<Element> corners, edges;
      for (const QORMathPoint2D& place : places) corners.push_back(plan.Point(place));
      for (int i = 0; i < count; ++i) edges.push_back(plan.Join(corners[i], corners[(i + 1) % count]));
      plan.Line({0, -5}, {0, 35});
      const QORICst_var angle = plan.Drive(CstAngle, edges[typed], edges[beside]);
      const double wanted = plan.Get(angle) + more;
      angle->SetValue(wanted);
      EXPECT_NEAR(plan.Get(angle), wanted, Near);
      for (int i = 0; i < count; ++i) {
        const QORMathVector2D way = plan.At(corners[i]) - places[i];
        EXPECT_LT(std::min(std::abs(way.x), std::abs(way.y)), Near) << i;
        EXPECT_EQ(way.Norm() > Near, sliding.contains(i)) << i;
      }
    }
}

// Whether it is the centre line of what gets wider, or only happens to lie halfway between two edges.
TEST(PlansWithALine, KeepTheWidthsThatNobodyTyped) {
  struct Size {  // between edges, each with its outline
    int outline, edge, otherOutline, otherEdge;
  };
  using Corners = std::vector<QORMathPoint2D>;
  const auto rectangle = [](double left, double right, double top) -> Corners {
    return {{left, 0}, {right, 0}, {right, top}, {left, top}};
  };
  const struct {
    const char* name;
    std::vector<Corners> outlines;
    QORMathPoint2D start, end;
    std::vector<Size> sizes;   // the last one is typed
    std::vector<int> corners;  // of the first outline, that stay or go along together
    QORMathVector2D shift;
  } cases[] = {{"plates",
                {rectangle(0, 100, 60), rectangle(140, 200, 60)},
                {70, -20},
                {70, 80},
                {{0, 3, 1, 3}},
                {0, 1, 2, 3},
                {}},
               {"door",
                {rectangle(0, 1000, 600), rectangle(300, 500, 40)},
                {-50, 300},
                {1050, 300},
                {{1, 0, 0, 2}},
                {0, 1, 2, 3},
                {0, 5}},
               {"door in the middle",
                {rectangle(400, 600, 400), rectangle(0, 1000, 600)},
                {500, -50},
                {500, 650},
                {{1, 3, 0, 3}},
                {0, 1, 2, 3},
                {5, 0}},
               {"tee on its centre line",
                {{{60, 60}, {100, 60}, {100, 80}, {0, 80}, {0, 60}, {40, 60}, {40, 0}, {60, 0}}},
                {50, -20},
                {50, 100},
                {{0, 3, 0, 1}},
                {0, 5, 6, 7},
                {}},
               {"notch measured from the far side",
                {{{0, 0}, {100, 0}, {100, 80}, {70, 80}, {70, 60}, {30, 60}, {30, 80}, {0, 80}}},
                {50, -20},
                {50, 100},
                {{0, 5, 0, 1}, {0, 5, 0, 3}},
                {0, 1, 2, 7},
                {}}};
  for (const auto& [name, outlines, start, end, sizes, resting, shift] : cases) {
    SCOPED_TRACE(name);
    const PlanScene plan;
    std::vector<std::vector<Element>> corners, edges;
    for (const Corners& outline : outlines) {
      std::vector<Element>&points = corners.emplace_back(), &lines = edges.emplace_back();
      for (const QORMathPoint2D& corner : outline) points.push_back(plan.Point(corner));
      for (std::size_t i = 0; i < points.size(); ++i)
        lines.push_back(plan.Join(points[i], points[(i + 1) % points.size()]));
    }
    plan.Line(start, end);
    QORICst_var typed;
    for (const auto& [outline, edge, otherOutline, otherEdge] : sizes)
      typed = plan.Drive(CstDistance, edges[outline][edge], edges[otherOutline][otherEdge]);
    typed->SetValue(plan.Get(typed) + 5);
    for (const int corner : resting)
      EXPECT_LT(plan.At(corners[0][corner]).DistanceTo(outlines[0][corner] + shift), Near) << corner;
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
  for (const auto& [typed, value] : std::vector<std::pair<double*, double>>{{&brace, 55}, {&base, 45}, {&post, 25}})
    TypeOne(typed, value);
}
// A rectangle would become a crooked one.
TEST_F(WorkshopPlan, ARectangleStaysOneWhenAllItsSidesAreGiven) {
  double width = 90, height = 30;
  const Element corners[] = {Point({0, 0}), Point({width, 0}), Point({width, height}), Point({0, height})};
  for (int i = 0; i < 4; ++i) {
    Drive("side", CstLength, Join(corners[i], corners[(i + 1) % 4]), {}, i % 2 ? height : width, 10, 120);
    Expect("corner", corners[i], [place = At(corners[i])] { return place; });
  }
  TypeThirty(1, [&, drawn = std::pair(width, height)] { return std::pair(width, height) == drawn; });
}

// At the top of its way the hole moves across, and downwards only later. What is measured upwards from it follows too.
TEST_F(WorkshopPlan, AHoleSwingsAboutTheBore) {
  double reach = 75, across = 100, up = 20;
  const auto getHole = [&] {
    return QORMathPoint2D(across - 100, std::sqrt(reach * reach - std::pow(across - 100, 2)));
  };
  const Element edge = Line({-100, -50}, {-100, 100}), bore = Circle({0, 0}, 10), hole = Circle(getHole(), 3),
                next = Circle({40, 95}, 3);
  for (const Element& fixed : {edge, bore}) Fix(fixed);
  Drive("reach", CstDistance, bore, hole, reach, 75, 75);
  Drive("across", CstDistance, edge, hole, across, 40, 160);
  Drive("up", CstDistance, hole, next, up, 20, 20, Upwards);
  Expect("hole", hole, getHole);
  Expect("next", next, [&] { return QORMathPoint2D(40, getHole().y + up); });
  TypeThirty(1);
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
      for (int i = 0; i < 4; ++i) corners[i] = flap.Point(places[i]);
      for (int i = 0; i < 4; ++i) sides[i] = flap.Join(corners[i], corners[(i + 1) % 4]);
      for (int i = 0; i < 3; ++i) holes[i] = flap.Hole(flap.Point(at(pitch * (i + 1), 40 - fromTop)), 1.5);
      flap.Drive(CstDistance, sides[3], holes[0]);
      for (int i : {0, 1}) flap.Drive(CstDistance, holes[i], holes[i + 1]);
      QORICst_var heights[3];
      for (int i = 0; i < 3; ++i) heights[i] = flap.Drive(CstDistance, sides[2], holes[i]);
      for (const double typed : {14.0, 16.0, 8.0, fromTop}) {
        SCOPED_TRACE(testing::Message() << "hole " << moved << " at " << typed << ", turned by " << turn);
        heights[moved]->SetValue(typed);
        for (int i = 0; i < 4; ++i) EXPECT_NEAR(flap.At(corners[i]).DistanceTo(places[i]), 0, Near) << "corner " << i;
        const double across = std::sqrt(pitch * pitch - std::pow(typed - fromTop, 2));
        EXPECT_NEAR(flap.At(holes[moved]).DistanceTo(at(pitch * moved + across, 40 - typed)), 0, 1e-6);
      }
    }
}

INSTANTIATE_TEST_SUITE_P(, AnyOrder, testing::Range(1, 9));

// The plot of 60 by 40 m lies on a slant, and its kerb has round corners.
TEST(SitePlan, AKerbGetsAnyRadiusFarFromTheOrigin) {
  constexpr double Width = 60000, Depth = 40000, Drawn = 3000;
  for (const double far : {0.0, 9e7}) {
    const PlanScene plan;
    const QORMathPoint2D corner(far, -far);
    const auto at = [&](double x, double y) { return (corner + QORMathVector2D(x, y)).Rotated(corner, 0.3); };
    const double right = Width - Drawn, top = Depth - Drawn;
    const QORMathPoint2D centres[] = {at(right, Drawn), at(right, top), at(Drawn, top), at(Drawn, Drawn)};
    const Element ends[] = {plan.Point(at(Drawn, 0)),   plan.Point(at(right, 0)),     plan.Point(at(Width, Drawn)),
                            plan.Point(at(Width, top)), plan.Point(at(right, Depth)), plan.Point(at(Drawn, Depth)),
                            plan.Point(at(0, top)),     plan.Point(at(0, Drawn))};
    Element arcs[4];
    for (int i = 0; i < 4; ++i) {
      plan.Join(ends[2 * i], ends[2 * i + 1]);
      arcs[i] = plan.Arc(ends[2 * i + 1], ends[(2 * i + 2) % 8], centres[i]);
    }
    const QORICst_var radius = plan.Drive(CstRadius, arcs[0]);
    for (const double typed : {2500, 3400, 5200}) {
      SCOPED_TRACE(testing::Message() << typed << " at " << far);
      radius->SetValue(typed);
      EXPECT_EQ(PlanScene::Get(radius), typed);
      constexpr double Visible = 1e-4;
      EXPECT_LT(PlanScene::At(arcs[0]).DistanceTo(at(Width - typed, typed)), Visible);
      EXPECT_LT(PlanScene::At(ends[1]).DistanceTo(at(Width - typed, 0)), Visible);
      EXPECT_LT(PlanScene::At(ends[2]).DistanceTo(at(Width, typed)), Visible);
    }
  }
}

// One with a radius of 700 goes over into one of 420, between two straight tracks.
TEST(SitePlan, ACurveOfATrackTakesAnotherRadiusBesideTheNextCurve) {
  constexpr double Flat = 700, Sharp = 420, Meeting = 0.3, End = 1;  // radians from the first track on
  const auto onCurve = [](const QORMathPoint2D& centre, double radius, double turn) {
    return centre + radius * QORMathVector2D(std::sin(turn), -std::cos(turn));
  };
  const QORMathPoint2D flatCentre(0, Flat), meeting = onCurve(flatCentre, Flat, Meeting),
                                            sharpCentre = onCurve(flatCentre, Flat - Sharp, Meeting),
                                            end = onCurve(sharpCentre, Sharp, End);
  for (const double turn : {0.0, 0.3})
    for (const bool hasLength : {false, true})
      for (const double typed : {380, 440, 600}) {
        SCOPED_TRACE(testing::Message() << typed << " at " << turn << (hasLength ? ", a length is given" : ""));
        const PlanScene plan;
        const auto add = [&](const QORMathPoint2D& place) { return plan.Point(place.Rotated({}, turn)); };
        const Element joints[] = {add({-200, 0}), add({0, 0}), add(meeting), add(end),
                                  add(end + 200 * QORMathVector2D(std::cos(End), std::sin(End)))};
        plan.Join(joints[0], joints[1]);
        const Element flat = plan.Arc(joints[1], joints[2], flatCentre.Rotated({}, turn)),
                      sharp = plan.Arc(joints[2], joints[3], sharpCentre.Rotated({}, turn)),
                      last = plan.Join(joints[3], joints[4]);
        const QORICst_var radius = plan.Drive(CstRadius, sharp),
                          length = hasLength ? plan.Drive(CstLength, last) : QORICst_var();
        radius->SetValue(typed);
        EXPECT_EQ(PlanScene::Get(radius), typed);
        QORMathPoint2D at[5];
        for (const int i : {0, 1, 2, 3, 4}) at[i] = PlanScene::At(joints[i]);
        const QORMathPoint2D centres[] = {PlanScene::At(flat), PlanScene::At(sharp)};
        EXPECT_NEAR(at[3].DistanceTo(centres[1]), typed, Near);
        EXPECT_NEAR(Unit(at[1] - at[0]) * (at[1] - centres[0]), 0, Near);
        EXPECT_NEAR(Cross(Unit(at[2] - centres[0]), at[2] - centres[1]), 0, Near);
        EXPECT_NEAR(Unit(at[4] - at[3]) * (at[3] - centres[1]), 0, Near);
        if (length) {
          EXPECT_NEAR(at[4].DistanceTo(at[3]), 200, Near);
        }
      }
}

// Its kerbs are bent about one centre, and the length of one leg is given.
TEST(SitePlan, ABentPathGetsWiderOnBothLegsAndStaysLevel) {
  constexpr double Drawn = 2000, Radius = 5000, Leg = 10000;
  struct Path : PlanScene {
    // Each leg from its end to the bend: the inner kerb, then the outer one. The first leg is level.
    Element centre = Point({Leg, Drawn + Radius}),
            ends[2][2][2] = {{{Point({0, Drawn}), Point({Leg, Drawn})}, {Point({0, 0}), Point({Leg, 0})}},
                             {{Point({Leg + Radius, 2 * Leg}), Point({Leg + Radius, Drawn + Radius})},
                              {Point({Leg + Radius + Drawn, 2 * Leg}), Point({Leg + Radius + Drawn, Drawn + Radius})}}},
            kerbs[2][2], arcs[2];
    Path() {
      for (const int side : {0, 1}) {
        for (const int leg : {0, 1}) kerbs[leg][side] = Join(ends[leg][side][0], ends[leg][side][1]);
        arcs[side] = Arc(ends[0][side][1], ends[1][side][1], centre);
      }
      for (const int leg : {0, 1}) Join(ends[leg][0][0], ends[leg][1][0]);
    }
    double GetWidth(int leg) const { return At(ends[leg][0][0]).DistanceTo(At(ends[leg][1][0])); }
  };
  for (const int leg : {0, 1})
    for (const double typed : {1700.0, 2400.0}) {
      SCOPED_TRACE(testing::Message() << "leg " << leg << " gets " << typed);
      const Path path;
      const QORICst_var width = path.Drive(CstDistance, path.kerbs[leg][0], path.kerbs[leg][1]);
      const QORICst_var length = path.Drive(CstLength, path.kerbs[1 - leg][1]);
      const double before = PlanScene::Get(length);
      width->SetValue(typed);
      EXPECT_NEAR(path.GetWidth(0), typed, Near);
      EXPECT_NEAR(path.GetWidth(1), typed, Near);
      EXPECT_NEAR(PlanScene::At(path.ends[1 - leg][1][0]).DistanceTo(PlanScene::At(path.ends[1 - leg][1][1])), before,
                  Near);
      for (const int side : {0, 1})
        for (const int of : {0, 1}) {
          const QORMathVector2D kerb = PlanScene::At(path.ends[of][side][1]) - PlanScene::At(path.ends[of][side][0]);
          EXPECT_NEAR(of == 0 ? kerb.y : kerb.x, 0, Near) << "kerb " << side << " of leg " << of;
        }
    }
}

// Each piece of its kerb goes over into those of two paths, which lead on beyond the sheet.
TEST(SitePlan, ARoundPlaceStaysOneWhenItGetsAnotherRadius) {
  constexpr double Radius = 3000, Half = 750, End = 8000;
  for (const int paths : {2, 3, 4})
    for (const double typed : {2600.0, 3500.0}) {
      SCOPED_TRACE(testing::Message() << paths << " paths, radius " << typed);
      const PlanScene plan;
      const Element centre = plan.Point({0, 0});
      const auto at = [paths](int path, double along, double aside) {
        return QORMathPoint2D(along, aside).Rotated({}, 2 * QORPI * path / paths);
      };
      std::vector<Element> kerbs, pieces;
      for (int i = 0; i < paths; ++i) {
        const double mouth = std::sqrt(Radius * Radius - Half * Half);
        const Element start = plan.Point(at(i, mouth, Half)), end = plan.Point(at(i + 1, mouth, -Half));
        kerbs.push_back(plan.Join(start, plan.Point(at(i, End, Half))));
        kerbs.push_back(plan.Join(end, plan.Point(at(i + 1, End, -Half))));
        pieces.push_back(plan.Arc(start, end, centre));
      }
      plan.Drive(CstRadius, pieces[0])->SetValue(typed);
      EXPECT_NEAR(plan.At(centre).DistanceTo({}), 0, Near);
      for (const Element& piece : pieces) EXPECT_NEAR(plan.Read(piece, 2), typed, Near);
      for (const Element& kerb : kerbs) {
        const QORMathVector2D way = Unit(plan.GetSpan(kerb));
        EXPECT_NEAR(std::abs(Cross(way, plan.At(kerb) - QORMathPoint2D())), Half, Near) << "a path got another width";
        EXPECT_NEAR(plan.At(kerb).DistanceTo({}), typed, Near);
      }
    }
}

// Its kerbs are open at both ends, and bent about common centres: first to the left, then to the right, with or without
// a straight between.
struct Road : PlanScene {
  static constexpr double Width = 6500, Lengths[] = {80000, 50000, 30000}, Radii[] = {60000, 100000},
                          Turns[] = {40, -25};
  Element kerbs[3][2], arcs[2][2];  // the right one, then the left one
  Road(double degrees, bool hasMiddle) {
    QORMathPoint2D axis(3.5e7, 5.8e7);
    Element centre, bends[2];  // where each kerb begins to bend
    for (const int leg : {0, 1, 2}) {
      const QORMathVector2D along = QORMath2x2Matrix::Rotation(degrees * QORDegreeToRadian) * QORMathVector2D(1, 0);
      const bool isStraight = leg != 1 || hasMiddle;
      const QORMathPoint2D end = isStraight ? axis + Lengths[leg] * along : axis;
      for (const int side : {0, 1}) {
        const QORMathVector2D aside = (side - 0.5) * Width * Turned(along);
        const Element first = Point(axis + aside), last = isStraight ? Point(end + aside) : first;
        if (isStraight) kerbs[leg][side] = Join(first, last);
        if (leg > 0)
          arcs[leg - 1][side] = Turns[leg - 1] > 0 ? Arc(bends[side], first, centre) : Arc(first, bends[side], centre);
        bends[side] = last;
      }
      if (leg == 2) break;
      const QORMathPoint2D middle = end + std::copysign(Radii[leg], Turns[leg]) * Turned(along);
      centre = Point(middle);
      axis = end.Rotated(middle, Turns[leg] * QORDegreeToRadian);
      degrees += Turns[leg];
    }
  }
  QORMathLine2D GetLine(int leg, int side) const {
    const Element& kerb = kerbs[leg][side];
    return {At(kerb), QORMathDirection2D(GetSpan(kerb))};
  }
};

TEST(SitePlan, ARoadStaysOneStripInItsBends) {
  const struct {
    const char* what;
    int kind, leg;
    double typed, width;
  } cases[] = {{"first width", CstDistance, 0, 7500, 7500},        {"last width", CstDistance, 2, 5800, 5800},
               {"length", CstLength, 1, 57000, Road::Width},       {"first length", CstLength, 0, 92000, Road::Width},
               {"last length", CstLength, 2, 40000, Road::Width},  {"radius", CstRadius, 0, 50000, Road::Width},
               {"next radius", CstRadius, 1, 115000, Road::Width}, {"angle", CstAngle, 0, 46, Road::Width},
               {"next angle", CstAngle, 1, 20, Road::Width}};
  for (const auto& [degrees, hasMiddle] : {std::pair(0.0, true), std::pair(20.0, true), std::pair(20.0, false)})
    for (const auto& [what, kind, leg, typed, width] : cases) {
      if (!hasMiddle && (leg == 1 || kind == CstAngle)) continue;
      SCOPED_TRACE(testing::Message() << what << " at " << degrees << " degrees" << (hasMiddle ? "" : ", one S"));
      const Road road(degrees, hasMiddle);
      const Element& first = kind == CstRadius ? road.arcs[leg][0] : road.kerbs[leg][0];
      const Element second = kind == CstDistance ? road.kerbs[leg][1]
                             : kind == CstAngle  ? road.kerbs[leg + 1][0]
                                                 : Element();
      const QORICst_var value = road.Drive(kind, first, second);
      const QORMathLine2D before[] = {road.GetLine(0, 0), road.GetLine(2, 0)};
      value->SetValue(typed);
      constexpr double Visible = 1e-4;
      EXPECT_NEAR(PlanScene::Get(value), typed, Visible);
      double way = degrees;
      for (const int each : {0, 1, 2}) {
        const double drawn = way;
        if (each < 2) way += Road::Turns[each];
        if (!road.kerbs[each][0]) continue;
        const QORMathLine2D right = road.GetLine(each, 0), left = road.GetLine(each, 1);
        EXPECT_NEAR(Cross(right.GetDirection(), left.GetDirection()), 0, 1e-8) << "leg " << each;
        EXPECT_NEAR(right.DistanceTo(left.GetOrigin()), width, Visible) << "leg " << each;
        if (kind != CstAngle) {
          EXPECT_NEAR(QORMathVector2D(1, 0).AngleTo(right.GetDirection()), drawn, 1e-6) << "leg " << each;
        }
        if (kind != CstAngle && each == 0 && hasMiddle) {
          EXPECT_NEAR((left.GetOrigin() - right.GetOrigin()) * right.GetDirection(), 0, Visible) << "one begins later";
        }
        if (kind == CstRadius && hasMiddle && each != 1) {
          EXPECT_NEAR(before[each / 2].DistanceTo(right.GetOrigin()), 0, Visible) << "leg " << each;
        }
      }
    }
}

// A straight lies aslant, and goes over into a curve that ends there, or into a sharper one and another straight.
TEST(SitePlan, AStraightGetsLongerAndTurnsNothingBehindItsCurves) {
  constexpr double Before = 60000, Behind = 40000, Flat = 50000, Sharp = 25000, FlatEnd = 1, SharpEnd = 1.5;  // radians
  const auto at = [](double radians) { return QORMathVector2D(std::cos(radians), std::sin(radians)); };
  constexpr double Start = 0.2;
  const QORMathPoint2D joint = QORMathPoint2D() + Before * at(Start), centre = joint + Flat * Turned(at(Start)),
                       meeting = centre - Flat * Turned(at(FlatEnd)),
                       sharpCentre = meeting + Sharp * Turned(at(FlatEnd)),
                       end = sharpCentre - Sharp * Turned(at(SharpEnd));
  for (const bool goesOn : {false, true})
    for (const bool isLast : {false, true})
      for (const double typed : {35000, 70000}) {
        if (isLast && !goesOn) continue;
        SCOPED_TRACE(testing::Message() << (isLast ? "last" : "first") << " of " << 1 + goesOn << " gets " << typed);
        const PlanScene plan;
        const Element points[] = {plan.Point({}), plan.Point(joint), plan.Point(meeting)};
        std::vector<Element> straights = {plan.Join(points[0], points[1])};
        plan.Arc(points[1], points[2], centre);
        if (goesOn) {
          const Element last = plan.Point(end);
          plan.Arc(points[2], last, sharpCentre);
          straights.push_back(plan.Join(last, plan.Point(end + Behind * at(SharpEnd))));
        }
        plan.Drive(CstLength, straights[isLast])->SetValue(typed);
        const double lengths[] = {isLast ? Before : typed, isLast ? typed : Behind}, ways[] = {Start, SharpEnd};
        for (std::size_t i = 0; i < straights.size(); ++i) {
          EXPECT_LT((PlanScene::GetSpan(straights[i]) - lengths[i] * at(ways[i])).Norm(), 1e-4) << "straight " << i;
        }
      }
}

// The inner corner of a worktop gets rounder, and so does the line that is drawn 20 mm behind its front. Where that
// line has a radius of its own, it stays as it is, and the front comes nearer.
TEST(SitePlan, ALineBehindARoundFrontFollowsItAndSlidesNowhere) {
  for (const bool isHeld : {false, true}) {
    SCOPED_TRACE(isHeld);
    const PlanScene plan;
    const Element corners[] = {plan.Point({1200, 0}), plan.Point({0, 0}), plan.Point({0, 1400})},
                  centre = plan.Point({650, 650});
    plan.Join(corners[0], corners[1]);
    plan.Join(corners[1], corners[2]);
    Element arcs[2], ends[2][2];
    for (const int i : {0, 1}) {
      const double front = 600 - 20 * i;
      const Element starts[] = {plan.Point({650, front}), plan.Point({front, 650})};
      ends[i][0] = plan.Point({1200, front});
      ends[i][1] = plan.Point({front, 1400});
      for (const int side : {0, 1}) plan.Join(starts[side], ends[i][side]);
      arcs[i] = plan.Arc(starts[1], starts[0], centre);
    }
    for (const int side : {0, 1}) plan.Join(corners[2 * side], ends[0][side]);
    if (isHeld) plan.Drive(CstRadius, arcs[1]);
    plan.Drive(CstRadius, arcs[0])->SetValue(60);
    const double front = isHeld ? 590 : 600, radius = isHeld ? 70 : 80;
    constexpr double Visible = 1e-4;
    EXPECT_NEAR(PlanScene::Read(arcs[1], 2), radius, Visible);
    EXPECT_LT(PlanScene::At(ends[0][0]).DistanceTo({1200, front}), Visible);
    EXPECT_LT(PlanScene::At(ends[0][1]).DistanceTo({front, 1400}), Visible);
    EXPECT_LT(PlanScene::At(ends[1][0]).DistanceTo({1200, 580}), Visible);
    EXPECT_LT(PlanScene::At(ends[1][1]).DistanceTo({580, 1400}), Visible);
  }
}

// Between places before its first bend and behind the second one.
TEST(SitePlan, AWireGetsLongerBetweenItsBendsAndTurnsNowhere) {
  constexpr double Lengths[] = {75, 74, 51}, Radii[] = {22, 11};
  const PlanScene plan;
  std::vector<Element> points = {plan.Point({})};
  const QORMathVector2D ways[] = {{0.6, 0.8}, {0.96, -0.28}, {0.8, 0.6}};
  for (const int i : {0, 1, 2}) {
    points.push_back(plan.Point(PlanScene::At(points.back()) + Lengths[i] * ways[i]));
    plan.Join(points.end()[-2], points.back());
    if (i == 2) break;
    const bool isLeft = Cross(ways[i], ways[i + 1]) > 0;
    const double side = isLeft ? Radii[i] : -Radii[i];
    const Element joint = points.back(), centre = plan.Point(PlanScene::At(joint) + side * Turned(ways[i]));
    points.push_back(plan.Point(PlanScene::At(centre) - side * Turned(ways[i + 1])));
    plan.Arc(isLeft ? joint : points.back(), isLeft ? points.back() : joint, centre);
  }
  plan.Drive(CstDistance, points[3], points[1])->SetValue(120);
  for (const int i : {0, 1, 2}) {
    const QORMathVector2D span = PlanScene::At(points[2 * i + 1]) - PlanScene::At(points[2 * i]);
    EXPECT_NEAR(Cross(ways[i], span), 0, 1e-6) << "straight " << i;
  }
}

// Beside a boundary of its plot, below another one that runs aslant, in a street that bends. What is typed is given,
// and nothing else changes the house, wherever the plot lies.
TEST(SitePlan, AHouseSlidesAlongItsBoundaryAsItIs) {
  constexpr double Turns = 12;
  for (const double far : {0.0, 9e7})
    for (int turn = 0; turn < Turns; ++turn) {
      const double radians = QOR2PI * (turn + 0.3) / Turns;
      SCOPED_TRACE(testing::Message() << "turned by " << radians << " at " << far);
      const PlanScene plan;
      const QORMathPoint2D origin(far, -far);
      const auto at = [&](double x, double y) { return (origin + QORMathVector2D(x, y)).Rotated(origin, radians); };
      const Element side = plan.Line(at(0, 0), at(0, 41615)), back = plan.Line(at(0, 41615), at(29400, 37300));
      for (const Element& boundary : {side, back}) PlanScene::Fix(boundary);
      constexpr double Bend = 150000;
      const Element middle = plan.Point(at(0, -Bend));
      std::vector<Element> stones;
      for (const double along : {-0.2, 0.0, 0.17, 0.35})
        stones.push_back(plan.Point(at(Bend * std::sin(along), Bend * (std::cos(along) - 1))));
      for (const Element& stone : stones) PlanScene::Fix(stone);
      for (int i = 0; i < 3; ++i) plan.Arc(stones[i + 1], stones[i], middle);
      QORFields(side).SetObject("StartPoint", stones[1]);
      const QORMathPoint2D places[] = {at(3000, 6000),   at(15000, 6000),  at(15000, 13000),
                                       at(11000, 13000), at(11000, 20000), at(3000, 20000)};
      std::vector<Element> corners, walls;
      for (const QORMathPoint2D& place : places) corners.push_back(plan.Point(place));
      for (int i = 0; i < 6; ++i) walls.push_back(plan.Join(corners[i], corners[(i + 1) % 6]));
      const auto type = [](const QORICst_var& value, double typed) {
        value->SetValue(typed);
        EXPECT_EQ(PlanScene::Get(value), typed);
      };
      type(plan.Drive(CstDistance, side, walls[5]), 4000);
      type(plan.Drive(CstLength, walls[0]), 13000);
      type(plan.Drive(CstLength, walls[1]), 8000);
      const bool isCornerFirst = turn % 2 == 0;
      type(isCornerFirst ? plan.Drive(CstDistance, corners[4], back) : plan.Drive(CstDistance, back, corners[4]),
           18000);
      const double lengths[] = {13000, 8000, 5000, 6000, 8000, 14000};
      constexpr double Visible = 1e-4;
      for (int i = 0; i < 6; ++i)
        EXPECT_NEAR(PlanScene::At(corners[i]).DistanceTo(PlanScene::At(corners[(i + 1) % 6])), lengths[i], Visible);
    }
}

// The front is as wide as both walls behind it, one of which may begin at a slanting one or at an oriel. No wall leans
// over to give a width that contradicts the others.
TEST(SitePlan, AHouseThatLiesAskewKeepsItsRightAngles) {
  enum Corner { Square, Slanting, Round };
  for (const double radians : {0.0, 0.0454, 0.4727, 1.2})
    for (const Corner corner : {Square, Slanting, Round}) {
      SCOPED_TRACE(testing::Message() << "corner " << corner << ", turned by " << radians);
      const PlanScene plan;
      const auto point = [&](double x, double y) { return plan.Point(QORMathPoint2D(x, y).Rotated({0, 0}, radians)); };
      const Element start = point(0, 0), right = point(12000, 0), back = point(12000, 7000), inner = point(8000, 7000),
                    top = point(8000, 14000), last = point(0, corner == Square ? 14000 : 12000);
      const Element front = plan.Join(start, right), side = plan.Join(right, back), step = plan.Join(back, inner),
                    wall = plan.Join(inner, top), left = plan.Join(last, start);
      if (corner == Square) {
        plan.Join(top, last);
      } else {
        const Element before = point(2000, 14000);
        plan.Join(top, before);
        if (corner == Slanting)
          plan.Join(before, last);
        else
          plan.Arc(before, last, QORMathPoint2D(2000, 12000).Rotated({0, 0}, radians));
      }
      const auto type = [](const QORICst_var& value, double typed, double expected) {
        value->SetValue(typed);
        EXPECT_NEAR(PlanScene::Get(value), expected, 1e-6) << "typed " << typed;
      };
      type(plan.Drive(CstLength, front), 13000, 13000);
      type(plan.Drive(CstDistance, left, wall), 8100, 8100);
      type(plan.Drive(CstLength, step), 3300, 4900);
      const auto getWay = [](const Element& line) {
        return Unit(QORMathVector2D(PlanScene::Read(line, 2) - PlanScene::Read(line, 0),
                                    PlanScene::Read(line, 3) - PlanScene::Read(line, 1)));
      };
      for (const Element& across : {side, wall, left})
        for (const Element& along : {front, step}) EXPECT_NEAR(getWay(across) * getWay(along), 0, 1e-9);
    }
}

}  // namespace

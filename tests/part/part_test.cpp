/*
 * Builds small parts and products, changes fields of their features, and checks the bodies that
 * result and the cells that were named before the change. A typical test takes an access to a cell
 * at a known place, rewrites a field through QORFields and asks the same access where the cell is
 * now. Nothing has to be rebuilt by hand in between: asking for the body or the cell is enough.
 * Plate carries the common part and the helpers, which shafts and discs borrow with a document of
 * their own. The last tests deal with dimensions, instances in products and thread data.
 */
#include "host/part/part.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <map>

#include "host/features/fields.h"
#include "host/features/undo.h"
#include "host/modeler/places.h"
#include "host/part/tech_results.h"
#include "host/runtime/error.h"
#include "host/runtime/system.h"
#include "host/sketch/dimsolver.h"
#include "host/standard/enums.h"

namespace {

// The members are initialized in this order, and each needs the one before. By default it is a box
// of 100 by 60 by 10 that stands on z 0. A test that gives its own document and tool, with null
// for the pad, gets the helpers for another part.
struct Plate {
  QORDocument* document = QORPartBuilder::CreatePart("Plate");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORISpecObject_var pad = AddBox(0, 100, 0);

  // Reaches from y 0 to 60 and from z up to z + 10, so a cut at z 5 leaves 5 of the plate's 10.
  QORISpecObject_var AddBox(double from, double to, double z, int remove = 0) const {
    const QORMathPlane plane({0, 0, z}, {1, 0, 0}, {0, 1, 0});
    return QORPartBuilder::AddPad(tool, plane, {from, 0, 1, to, 0, 1, to, 60, 1, from, 60, 1, from, 0}, 10, remove);
  }
  // From the top of the plate down to its bottom. The diameter is 8, so the rim passes through x +
  // 4.
  QORISpecObject_var AddHole(double x, double y = 30) const {
    return QORPartBuilder::AddHole(tool, {x, y, 10}, {0, 0, -1}, 8, 10);
  }
  QORBody_var GetBody() const { return QORIGeometricalElement_var(tool)->GetBody(); }
  int Count(int dimension) const {
    QORListValQORBaseUnknown_var cells;
    GetBody()->ListCells(dimension, cells);
    return cells.Size();
  }
  // The edge or face at that place.
  QORIBRepAccess_var Name(int dimension, const QORMathPoint& place) const {
    // Cells and access must come from the same body, so it is asked for once. The place should lie
    // on one cell of that dimension, as the first within reach is taken; if there is none, the
    // result is null.
    const QORBody_var body = GetBody();
    QORListValQORBaseUnknown_var cells;
    body->ListCells(dimension, cells);
    for (const QORCell_var cell : cells)
      if (QORCellPlace::GetDistance(place, cell) < 1e-6) return QORBRepDecodeCellInBody(cell, body);
    return nullptr;
  }
  // The edges and corners of the feature that share their labels with others.
  std::vector<QORIBRepAccess_var> ListNamesakesOf(const QORISpecObject_var& feature) const {
    const QORBody_var body = GetBody();
    std::vector<QORIBRepAccess_var> found;
    for (const int dimension : {0, 1}) {
      QORListValQORBaseUnknown_var cells;
      body->ListCells(dimension, cells);
      for (const QORCell_var cell : cells) {
        QORListValQORBaseUnknown_var alike, features;
        // A label may stand for several cells, such as the two edges that a flat has with a shaft.
        // Those are the ones that could be mistaken for each other.
        body->FindCells(cell->GetLabel(), alike);
        const QORIBRepAccess_var access = QORBRepDecodeCellInBody(cell, body);
        access->ListFeatures(features);
        if (alike.Size() > 1 && features.Locate(feature)) found.push_back(access);
      }
    }
    return found;
  }
};

// For a lost cell this is (0, 0, -1), an ordinary point to the caller. A comparison with it has to
// be one that this point fails.
QORMathPoint MiddleOf(const QORIBRepAccess_var& access) {
  QORCellPlace place;
  const QORCell_var cell = access->GetCell();
  return cell && QORCellPlace::Find(cell, place) ? place.point : QORMathPoint(0, 0, -1);
}

}  // namespace

TEST(Part, HasTheBodyThatItsFeaturesMake) {
  const Plate plate;
  QORISpecObject_var hole = plate.AddHole(20);
  // Six of the box and the wall of the hole.
  EXPECT_EQ(plate.Count(2), 7);
  const QORBody_var first = plate.GetBody();
  EXPECT_EQ(plate.GetBody(), first);  // the same one as long as nothing changes
  EXPECT_EQ(first->GetOwner(), plate.tool);
  // Adds a floor and two walls and parts the top in two, which makes four more than 7.
  plate.AddBox(50, 60, 5, 1);
  EXPECT_EQ(plate.Count(2), 11);  // a slot across the top
  // Whoever still holds the body from before the change is left with an empty one.
  EXPECT_TRUE(first->IsNull());
  QORDeleteFeature(hole);
  EXPECT_EQ(plate.Count(2), 10);

  hole = plate.AddHole(20);
  // One more wall and the ledge between the two diameters: 11 with the plain hole, 13 now.
  QORFields(hole).SetReal("Counterbore", 3);
  EXPECT_EQ(plate.Count(2), 13);
}

TEST(Part, HasNoBodyWhenAFeatureCannotBeMade) {
  const Plate plate;
  // Named while there is a body. The access outlives the time without one and answers again once
  // the pad can be made.
  const QORIBRepAccess_var top = plate.Name(2, {50, 30, 10});
  QORFields(plate.pad).SetReal("Size", 0);
  EXPECT_FALSE(plate.GetBody());
  EXPECT_FALSE(top->GetCell());
  EXPECT_NE(plate.tool->Build(), 0);
  // Clears what the builds before have logged, so the single line below is from the next one. A
  // repeated failure has to be reported again, with the name of the feature at fault.
  QORLog::Clear();
  EXPECT_NE(plate.tool->Build(), 0);
  const std::vector<std::string> lines = QORLog::Lines("error");
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_NE(lines[0].find(QORFeature::Of(plate.pad)->GetName().ConvertToChar()), std::string::npos) << lines[0];
  QORFields(plate.pad).SetReal("Size", 12);
  EXPECT_EQ(plate.tool->Build(), 0);
  EXPECT_EQ(MiddleOf(top).z, 12);
}

// A round pocket, a bore beside it, and a cone that is sunk into the pocket's floor, its axis in the floor.
TEST(Part, IsBuiltWithAConeInAPocket) {
  // The alarm ends the test program: a part that is never built can't tell.
  alarm(120);
  for (const double side : {1, -1})  // that the pocket's plane looks to
    // Of the cone. The tip of the longest one lies on the pocket's wall.
    for (const double length : {20, 24, 25}) {
      SCOPED_TRACE(testing::Message() << side << " " << length);
      const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
      QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 80, 0, 1, 80, 50, 1, 0, 50}, 20);
      // The second direction and the sign of the size turn together, so the pocket goes from z 10
      // upwards both times. Only the way its plane looks differs.
      QORPartBuilder::AddPad(tool, {{55, 10, 10}, {1, 0, 0}, {0, side, 0}}, {5, 0, 0, 20}, side * 30, 1);
      QORPartBuilder::AddPad(tool, {{40, 15, 0}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 5}, 15, 1);
      // The triangle turns about the y direction: a cone with its base of radius 20 at y 5 and its
      // tip at 5 + length. At 25 that is y 30, where the pocket around (55, 10) has its wall.
      QORPartBuilder::AddShaft(tool, {{55, 5, 10}, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1, 20, 0, 1, 0, length}, QOR2PI, 1);
      const QORBody_var body = QORIGeometricalElement_var(tool)->GetBody();
      ASSERT_TRUE(body);
      const QORListValQORBaseUnknown_var faces = body->ListFaces();
      // Six of the plate, four of the pocket (its floor is in three pieces), two of the bore, two of the cone.
      EXPECT_EQ(faces.Size(), 14);
      // Counts rather than asks whether there is one, so a face that was made twice shows too.
      const auto countAt = [&](const QORMathPoint& place) {
        int count = 0;
        for (const QORCell_var face : faces) count += QORCellPlace::GetDistance(place, face) < 1e-5;
        return count;
      };
      // At three quarters of the length a quarter of the radius is left, 5 of 20, so this is the
      // lowest line of the cone.
      EXPECT_EQ(countAt({55, 5 + 0.75 * length, 10 - 0.25 * 20}), 1) << "the cone";
      EXPECT_EQ(countAt({55, 2, 10}), 1) << "the pocket's floor";
      // 12 and 16 from the pocket's axis make 20, its radius.
      EXPECT_EQ(countAt({55 + 12, 10 + 16, 15}), 1) << "the pocket's wall";
      EXPECT_EQ(countAt({55, 8, 10}), 0) << "where the cone has opened the floor";
    }
  // Otherwise the alarm would go off in the middle of a later test.
  alarm(0);
}

// At some places the kernel can't join all legs of a pipe at once.
TEST(Part, IsBuiltAsAPipeWithABend) {
  const QORMathPoint start(460.54, 609.57, 167.94);
  const QORMathVector x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
  constexpr double leg = 83.96, radius = 10, bend = 15;
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Pipe"));
  QORPartBuilder::AddPad(tool, {start, -x, -y}, {5, 0, 0, radius}, leg);
  // The centre of the circle lies 15 from the axis of the turn, just at the end of the first leg.
  // A quarter turn brings it 15 up and 15 along x, where the second leg begins.
  QORPartBuilder::AddShaft(tool, {start + leg * z + bend * x, -x, y}, {5, bend, 0, radius}, QORPI / 2);
  QORPartBuilder::AddPad(tool, {start + (leg + bend) * z + bend * x, -y, -z}, {5, 0, 0, radius}, 49.2);
  const QORBody_var body = QORIGeometricalElement_var(tool)->GetBody();
  ASSERT_TRUE(body);
  const QORListValQORBaseUnknown_var faces = body->ListFaces();
  // The discs where the legs touch the bend must have vanished inside the body.
  EXPECT_EQ(faces.Size(), 5) << "two ends, two legs and the bend";
}

struct Tube {
  QORMathPoint start, end;
  double radius;
};
// All of them are there.
void ExpectBuiltOf(const std::vector<Tube>& tubes) {
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Frame"));
  std::vector<QORMathPoint> onWalls;
  for (const auto& [start, end, radius] : tubes) {
    // Needs a tube that doesn't run along y: the cross product would be zero and its length a
    // divisor.
    const QORMathVector way = end - start, along = (1 / way.Norm()) * way, level = Cross(along, QORMathVector(0, 1, 0)),
                        across = (1 / level.Norm()) * level;
    QORPartBuilder::AddPad(tool, {start, across, Cross(along, across)}, {5, 0, 0, radius}, way.Norm());
    // Halfway along the tube, on its surface. No other tube may cover this point, or the wall is
    // rightly missing there.
    onWalls.push_back(start + 0.5 * way + radius * across);
  }
  const QORBody_var body = QORIGeometricalElement_var(tool)->GetBody();
  ASSERT_TRUE(body);
  QORListValQORBaseUnknown_var faces;
  body->ListCells(2, faces);
  for (const QORMathPoint& place : onWalls)
    EXPECT_TRUE(std::ranges::any_of(
        faces, [&](const QORCell_var& face) { return QORCellPlace::GetDistance(place, face) < 1e-6; }))
        << place.x << ' ' << place.y << ' ' << place.z;
}

// Two legs of a swing meet its bar in one point.
TEST(Part, IsBuiltWithThreeEqualTubesThatMeet) {
  // On the axis of the bar, 60 before its end, so all three axes meet here.
  const QORMathPoint joint(1200, 0, 2000);
  ExpectBuiltOf(
      {{{-1260, 0, 2000}, {1260, 0, 2000}, 24.15}, {{1400, 700, 0}, joint, 24.15}, {{1400, -700, 0}, joint, 24.15}});
}

// In whatever order its tubes were drawn.
TEST(Part, IsBuiltAsABicycleFrame) {
  constexpr double lean = 73 * QORDegreeToRadian;  // of the seat tube and the head tube
  // A unit vector, so a factor before it is a length along the leaning tube: 580 of them end near
  // (-170, 0, 555).
  const QORMathVector up(-std::cos(lean), 0, std::sin(lean));
  const QORMathPoint bracket, seat = bracket + 580 * up, head(395, 0, 530), axle(-424.264, 0, 70);
  std::vector<Tube> tubes = {{bracket, seat, 12.7},
                             {bracket, head - 120 * up, 15.9},
                             {seat - 30 * up, head - 25 * up, 12.7},
                             {head, head - 160 * up, 18}};
  // A mirrored pair for each of the two lines, one on either side of the plane in which the other
  // tubes lie.
  for (const double side : {-1, 1}) {
    const QORMathVector aside(0, side, 0);
    tubes.push_back({bracket + 20 * aside, axle + 64 * aside, 9.5});
    tubes.push_back({seat - 40 * up + 8 * aside, axle + 64 * aside, 8});
  }
  // The first tube goes to the end of the list. Reversed below, it leads again and the others
  // follow backwards.
  std::ranges::rotate(tubes, tubes.begin() + 1);
  ExpectBuiltOf(tubes);
  std::ranges::reverse(tubes);
  ExpectBuiltOf(tubes);
}

TEST(Part, StaysWhenAnItemOfAProfileVanishes) {
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Shaft"));
  const auto profile = [](double shoulder, double radius, double bulge) {
    // The arc of the rounded edge is given by a point halfway on it, at 45 degrees. With radius 2
    // that is 0.586 from both sides.
    const double middle = radius * (1 - std::sqrt(0.5));
    return std::vector<double>{0,        0,  1, 15 - radius, 0,  3, 15 - middle, middle, 15, radius, 1, 15, 30, 1,
                               shoulder, 30, 1, 10,          40, 2, 10 + bulge,  50,     10, 60,     1, 0,  60};
  };
  QORRawColldouble start;
  for (const double each : profile(12, 2, 1)) start.Append(each);
  const QORISpecObject_var shaft = QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, start, QOR2PI);
  const auto countFaces = [&](double shoulder, double radius, double bulge) {
    // Shoulder, radius and bulge each make one item shrink to nothing or go straight, while the
    // number of items in the profile stays the same.
    QORFields(shaft).SetReals("Profile", profile(shoulder, radius, bulge));
    const QORBody_var body = QORIGeometricalElement_var(tool)->GetBody();
    const QORListValQORBaseUnknown_var faces = body ? body->ListFaces() : QORListValQORBaseUnknown_var();
    // The top is the seventh item of the profile. Its label has to count the items as they are
    // given, not those that leave a face, or links to the top would break when an earlier one
    // vanishes.
    const auto isTop = [](const QORFace_var& face) { return face->GetLabel().ends_with(".7"); };
    EXPECT_EQ(std::ranges::count_if(faces, isTop), 1);  // whatever vanishes before it
    return faces.Size();
  };
  // The eighth item runs along the axis and makes no face when it turns.
  EXPECT_EQ(countFaces(12, 2, 1), 7);
  EXPECT_EQ(countFaces(15, 2, 1), 6);  // the shoulder is level
  EXPECT_EQ(countFaces(12, 0, 1), 6);  // the edge is sharp
  // Three points in a line still make an item with a length, so its face stays.
  EXPECT_EQ(countFaces(12, 2, 0), 7);  // the arc is straight
}

TEST(Part, HasNoBodyWhileTheGapOfItsRingIsClosed) {
  const auto profile = [](double gap) {
    // The ends of the two arcs, on circles of radius 20 and 15. A gap of 4 puts them at x 19.90
    // and 14.87; at 0 both sides of the gap are the same line.
    const double side = gap / 2, outer = std::sqrt(400 - side * side), inner = std::sqrt(225 - side * side);
    return std::vector<double>{outer, side, 2, -20, 0, outer, -side, 1, inner, -side, 2, -15, 0, inner, side};
  };
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Ring"));
  QORRawColldouble closed;
  for (const double each : profile(0)) closed.Append(each);
  // Starts with the closed ring: the feature has to exist and take new values although it can't be
  // made yet.
  const QORISpecObject_var ring = QORPartBuilder::AddPad(tool, {}, closed, 2);
  const auto hasBody = [&] { return static_cast<bool>(QORIGeometricalElement_var(tool)->GetBody()); };
  EXPECT_FALSE(hasBody());
  // The closed one comes between two open ones, so the body must go and come back.
  for (const double gap : {4, 0, 3}) {
    QORFields(ring).SetReals("Profile", profile(gap));
    EXPECT_EQ(hasBody(), gap > 0) << gap;
  }
}

// Two holes break through the side of a plate, which the kernel doesn't see everywhere.
TEST(Part, HasTheSameCellsHoweverFarAwayItStands) {
  const auto listCells = [](double away) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
    const QORMathPoint corner(away, -0.3 * away, 0.7 * away);
    QORPartBuilder::AddPad(tool, {corner, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1, 101.24, 0, 1, 101.24, 54.36, 1, 0, 54.36},
                           37.66);
    // The axis is 0.68 from the side at y 54.36 and the radius is 3.7, so the hole is open there.
    // It reaches past the top and the bottom.
    for (const double x : {41.21, 73.3})
      QORPartBuilder::AddHole(tool, corner + QORMathVector(x, 53.68, 80), {0, 0, -1}, 7.4, 160);
    const QORBody_var body = QORIGeometricalElement_var(tool)->GetBody();
    std::map<std::string, QORMathPoint> places;
    for (int dimension = 0; dimension < 3; ++dimension) {
      QORListValQORBaseUnknown_var cells;
      body->ListCells(dimension, cells);
      for (const QORCell_var cell : cells) {
        QORCellPlace place;
        EXPECT_TRUE(QORCellPlace::Find(cell, place));
        // Measured from the corner, so the places can be compared however far away the plate is.
        // Cells with the same designation would fall together here and make the count too small.
        places[cell->GetDesignation()] = QORMathPoint() + (place.point - corner);
      }
    }
    return places;
  };
  const auto expected = listCells(0);
  // A box has 8 corners, 12 edges and 6 faces. Each hole adds 4 corners, 6 edges and 2 faces, as
  // it also splits two edges and the side: 26 + 2 * 12.
  EXPECT_EQ(expected.size(), 50u);
  // At 5e7 neighbouring doubles are about 7e-9 apart, which still leaves room for the tolerance of
  // 1e-6.
  for (const double away : {1e5, 1e6, 1e7, 5e7}) {
    const auto found = listCells(away);
    EXPECT_EQ(found.size(), expected.size()) << away;
    for (const auto& [name, place] : expected)
      EXPECT_TRUE(found.contains(name) && found.at(name).DistanceTo(place) < 1e-6) << away << ' ' << name;
  }
}

TEST(Part, TellsItsInstancesThatItChanged) {
  const Plate plate;
  QORDocument* assembly = QORProductBuilder::CreateProduct("Assembly");
  const QORISpecObject_var instance =
      QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(assembly), plate.document);
  // Brings the instance up to date first. The second update finds nothing to do and must leave the
  // stamp alone, or whoever compares stamps would work for nothing.
  instance->Update(nullptr);
  const int stamp = instance->GetUpdateStamp();
  instance->Update(nullptr);
  EXPECT_EQ(instance->GetUpdateStamp(), stamp);
  // The change is in the document of the part; the instance in the assembly has to learn of it
  // without being touched.
  QORFields(plate.pad).SetReal("Size", 12);
  EXPECT_FALSE(instance->IsUpToDate(nullptr));
  instance->Update(nullptr);
  EXPECT_GT(instance->GetUpdateStamp(), stamp);
}

// A groove that leaves the plate on one side has only one edge with the top; on the other side that is the other edge.
TEST(Access, NeverTakesTheOtherEdgeOfTheSameFaces) {
  const Plate plate;
  const QORMathPlane front({0, 0, 10}, {1, 0, 0}, {0, 0, 1});  // a horizontal cylinder along -y, half in the top
  const QORISpecObject_var groove = QORPartBuilder::AddPad(plate.tool, front, {5, 0, 0, 5}, -60, 1);
  const QORIBRepAccess_var right = plate.Name(1, {5, 30, 10});
  ASSERT_TRUE(right);
  // The nine numbers are the origin and the two directions of the plane, here and in the tests
  // below.
  const auto moveTo = [&](double x) { QORFields(groove).SetReals("Plane", {x, 0, 10, 1, 0, 0, 0, 0, 1}); };
  // Now there are two edges, at 45 and 55, between the same two faces. The right one was named,
  // when the left one didn't exist.
  moveTo(50);
  EXPECT_NEAR(MiddleOf(right).x, 55, 1e-6);
  // The right edge would be at 105, beyond the plate. The one at 95 lies on the same faces but is
  // the other one, so nothing is the answer.
  moveTo(100);
  EXPECT_FALSE(right->GetCell());
  moveTo(0);
  EXPECT_NEAR(MiddleOf(right).x, 5, 1e-6);
}

// A round pocket that breaks through the end of the plate has two edges with it.
TEST(Access, KeepsItsEdgeWhenAPocketIsMadeFromItsOtherEnd) {
  const Plate plate;
  const QORISpecObject_var pocket =
      QORPartBuilder::AddPad(plate.tool, {{95, 30, 4}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 10}, 9, 1);
  // The axis is 5 from the end of the plate and the radius is 10, so the edges are the root of 100
  // - 25, or 8.66, to either side.
  const double half = std::sqrt(75);
  const QORMathPoint places[] = {{100, 30 - half, 7}, {100, 30 + half, 7}};
  const QORIBRepAccess_var edges[] = {plate.Name(1, places[0]), plate.Name(1, places[1])};
  // All three planes give the same pocket between z 4 and 13: the first two look down from its
  // upper end, the last is turned by a quarter. The edges therefore must not move at all.
  for (const std::vector<double>& plane : {std::vector<double>{95, 30, 13, 0, 1, 0, 1, 0, 0},
                                           {95, 30, 13, 1, 0, 0, 0, -1, 0},
                                           {95, 30, 4, 0, 1, 0, -1, 0, 0}}) {
    QORFields(pocket).SetReals("Plane", plane);
    for (const int i : {0, 1}) EXPECT_NEAR(MiddleOf(edges[i]).DistanceTo(places[i]), 0, 1e-6);
  }
}

// A flat on a disc has two edges with its rim. Turned over to the other side of the disc, it takes them along.
TEST(Access, KeepsItsEdgeWhenAFlatIsTurnedOver) {
  QORDocument* const document = QORPartBuilder::CreatePart("Disc");
  const Plate disc{document, QORPartBuilder::GetTool(document), nullptr};
  QORPartBuilder::AddShaft(disc.tool, {{}, {1, 0, 0}, {0, 0, 1}}, {0, 0, 1, 50, 0, 1, 50, 10, 1, 0, 10}, QOR2PI, 0);
  const QORISpecObject_var flat = QORPartBuilder::AddPad(disc.tool, {{0, 0, -5}, {1, 0, 0}, {0, 1, 0}},
                                                         {40, -70, 1, 80, -70, 1, 80, 70, 1, 40, 70}, 20, 1);
  // 40 and 30 make 50, the radius of the disc, so the flat at x 40 meets the rim at y -30 and 30.
  const QORIBRepAccess_var front = disc.Name(1, {40, -30, 5}), back = disc.Name(1, {40, 30, 5});
  ASSERT_TRUE(front && back);
  // In the flat's own coordinates the front edge stays at (40, -30), whatever the plane. The first
  // case turns x round and gives (-40, -30). The back edge is its mirror image in y each time.
  const struct {
    std::vector<double> plane;
    QORMathPoint front;
  } cases[] = {{{0, 0, 15, -1, 0, 0, 0, 1, 0}, {-40, -30, 5}},  // about the y axis
               {{0, 0, -5, -1, 0, 0, 0, -1, 0}, {-40, 30, 5}},  // about the axis of the disc
               {{0, 0, 15, 1, 0, 0, 0, -1, 0}, {40, 30, 5}}};   // about the x axis
  for (const auto& [plane, place] : cases) {
    QORFields(flat).SetReals("Plane", plane);
    EXPECT_NEAR(MiddleOf(front).DistanceTo(place), 0, 1e-6);
    EXPECT_NEAR(MiddleOf(back).DistanceTo({place.x, -place.y, place.z}), 0, 1e-6);
  }
}

// What a flat has in common with a shaft it has on both sides of the axis: edges and corners, also curved ones where
// the end of the shaft is bevelled. Turned over, it takes them along, however it was made. So does a square hole.
TEST(Access, KeepsItsSideOfWhatIsCutIntoAShaft) {
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const Plate shaft{document, QORPartBuilder::GetTool(document), nullptr};
  // The second direction of the plane is x, so the shaft lies along x from 0 to 60, with a bevel
  // of 3 at both ends.
  QORPartBuilder::AddShaft(shaft.tool, {{}, {0, 1, 0}, {1, 0, 0}},
                           {0, 0, 1, 17, 0, 1, 20, 3, 1, 20, 57, 1, 17, 60, 1, 0, 60}, QOR2PI);
  const struct {
    const char* made;
    QORMathPlane plane;
    QORRawColldouble profile;
    // The first four make the same box, x 20 to 40, y -30 to 30 and z 12 to 30, from different
    // planes and directions. The flat then meets the shaft at y -16 and 16. The fifth runs over
    // both ends and so cuts the bevels too.
    double size;
  } cuts[] = {{"from above", {{20, -30, 30}, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1, 20, 0, 1, 20, 60, 1, 0, 60}, -18},
              {"from below", {{20, -30, 12}, {0, 1, 0}, {1, 0, 0}}, {0, 0, 1, 60, 0, 1, 60, 20, 1, 0, 20}, -18},
              {"from the side", {{20, -30, 12}, {1, 0, 0}, {0, 0, 1}}, {0, 0, 1, 20, 0, 1, 20, 18, 1, 0, 18}, -60},
              {"along the shaft", {{20, -30, 12}, {0, 1, 0}, {0, 0, 1}}, {0, 0, 1, 60, 0, 1, 60, 18, 1, 0, 18}, 20},
              {"from end to end", {{-5, -30, 12}, {0, 1, 0}, {0, 0, 1}}, {0, 0, 1, 60, 0, 1, 60, 18, 1, 0, 18}, 70},
              {"as a hole", {{25, -5, 30}, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1, 10, 0, 1, 10, 10, 1, 0, 10}, -60},
              {"half round", {{30, 0, 30}, {1, 0, 0}, {0, 1, 0}}, {0, -4, 1, 6, -4, 2, 10, 0, 6, 4, 1, 0, 4}, -60}};
  const struct {
    QORMathVector axis;
    double degrees;
  } turns[] = {{{1, 0, 0}, 100}, {{1, 0, 0}, 180}, {{0, 1, 0}, 5}, {{0, 1, 0}, 180}, {{0, 0, 1}, 180}};
  for (const auto& [made, plane, profile, size] : cuts) {
    const QORISpecObject_var cut = QORPartBuilder::AddPad(shaft.tool, plane, profile, size, 1);
    std::vector<std::pair<QORIBRepAccess_var, QORMathPoint>> cells;
    // The places are taken before the first turn and serve for all of them.
    for (const QORIBRepAccess_var& access : shaft.ListNamesakesOf(cut)) cells.emplace_back(access, MiddleOf(access));
    EXPECT_GE(cells.size(), 6u);
    for (const auto& [axis, degrees] : turns) {
      // About a line through the middle of the shaft. Each turn starts from the first plane, not
      // from the last position, and so fits the places noted above.
      const auto turn = QORMathTransformation::Rotation({{30, 0, 0}, axis}, degrees * QORDegreeToRadian);
      const QORMathPlane::Coordinates turned = (turn * plane).GetCoordinates();
      QORFields(cut).SetReals("Plane", {turned.begin(), turned.end()});
      for (const auto& [access, before] : cells) {
        // x, along the shaft, is left out of the comparison. Across it the edges of the flat lie
        // 32 apart, so 5 is enough to tell one side from the other.
        const QORMathPoint wanted = turn * before, found = MiddleOf(access);
        // The one on the other side lies far away. An end of the shaft stays where it is when the flat runs over it.
        EXPECT_LT(std::hypot(found.y - wanted.y, found.z - wanted.z), 5)
            << made << ", " << degrees << " about " << axis.x << axis.y << axis.z << ": " << before.x << ' '
            << before.y;
      }
    }
    // The next cut has to begin with the bare shaft, or its cells would be mixed with these.
    QORDeleteFeature(cut);
  }
}

// The end of a slot cuts the bevel of a shaft on both sides of the axis. Once it leans, it cuts it on one.
TEST(Access, NeverTakesTheArcOnTheOtherSideOfABevel) {
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const Plate shaft{document, QORPartBuilder::GetTool(document), nullptr};
  QORPartBuilder::AddShaft(shaft.tool, {{}, {0, 1, 0}, {1, 0, 0}}, {0, 0, 1, 20, 0, 1, 20, 54, 1, 14, 60, 1, 0, 60},
                           QOR2PI);
  const QORMathPlane plane({55, -4, -30}, {1, 0, 0}, {0, 1, 0});
  const QORISpecObject_var slot = QORPartBuilder::AddPad(shaft.tool, plane, {0, 0, 1, 10, 0, 1, 10, 8, 1, 0, 8}, 60, 1);
  // The bevel falls from radius 20 at x 54 to 14 at 60, so at x 55, where the slot ends, it has
  // 19.
  const QORIBRepAccess_var above = shaft.Name(1, {55, 0, 19}), below = shaft.Name(1, {55, 0, -19});
  ASSERT_TRUE(above && below);
  // At 4 degrees the end of the slot is near x 56.3 above and 53.7 below, short of the bevel. The
  // lower arc is then gone, though the upper one still has the same two faces. At 0 both are back.
  for (const double degrees : {4, -4, 0}) {
    const auto lean =
        QORMathTransformation::Rotation({{30, 0, 0}, QORMathVector(0, 1, 0)}, degrees * QORDegreeToRadian);
    const QORMathPlane::Coordinates leaning = (lean * plane).GetCoordinates();
    QORFields(slot).SetReals("Plane", {leaning.begin(), leaning.end()});
    EXPECT_EQ(static_cast<bool>(above->GetCell()), degrees >= 0) << degrees;
    EXPECT_EQ(static_cast<bool>(below->GetCell()), degrees <= 0) << degrees;
  }
}

// A keyway has its round ends once each, whichever way it is turned.
TEST(Access, KeepsTheRoundEndsOfAKeywayThatIsTurnedOver) {
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const Plate shaft{document, QORPartBuilder::GetTool(document), nullptr};
  QORPartBuilder::AddShaft(shaft.tool, {{}, {0, 1, 0}, {1, 0, 0}}, {0, 0, 1, 20, 0, 1, 20, 60, 1, 0, 60}, QOR2PI);
  const QORMathPlane plane({20, 0, 14}, {1, 0, 0}, {0, 1, 0});
  const QORISpecObject_var keyway =
      QORPartBuilder::AddPad(shaft.tool, plane, {-6, -4, 1, 6, -4, 2, 10, 0, 6, 4, 1, -6, 4, 2, -10, 0, -6, -4}, 9, 1);
  const QORMathPoint places[] = {{10, 0, 20}, {30, 0, 20}};
  // Half circles of radius 4 at either end of the keyway, named by their outermost points.
  const QORIBRepAccess_var ends[] = {shaft.Name(1, places[0]), shaft.Name(1, places[1])};
  // Half a turn about z takes the end at x 10 to 50, while the one at 30 stays at 30. An end that
  // is taken for the other would be about 20 off.
  for (const QORMathVector& axis : {QORMathVector(0, 0, 1), {0, 1, 0}, {1, 0, 0}}) {
    const auto turn = QORMathTransformation::Rotation({{30, 0, 0}, axis}, QORPI);
    const QORMathPlane::Coordinates turned = (turn * plane).GetCoordinates();
    QORFields(keyway).SetReals("Plane", {turned.begin(), turned.end()});
    for (const int i : {0, 1}) EXPECT_LT(MiddleOf(ends[i]).DistanceTo(turn * places[i]), 1) << axis.x << axis.y;
  }
}

// Without its first corner the profile has other items in the places of the later ones.
TEST(Access, NeverTakesTheNextFaceOfAProfile) {
  const Plate plate;
  const QORIBRepAccess_var back = plate.Name(2, {50, 60, 5});
  ASSERT_TRUE(back && back->GetCell());
  const std::vector<double> profile = QORFields(plate.pad).GetReals("Profile");
  // The side at y 60 was the third item and is the second now. The third is the side at x 0, whose
  // middle has y 30.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 60, 1, 0, 60, 1, 0, 0});
  EXPECT_NEAR(MiddleOf(back).y, 60, 1e-6);
  QORFields(plate.pad).SetReals("Profile", profile);
  EXPECT_NEAR(MiddleOf(back).y, 60, 1e-6);
}

TEST(Access, IsFoundAgainByLinks) {
  const Plate plate;
  const QORISpecObject_var hole = plate.AddHole(20);
  const QORIBRepAccess_var rim = plate.Name(1, {24, 30, 10});
  ASSERT_TRUE(rim);
  // Equal pointers: naming a cell again gives the access that is already there, so links and
  // holders can be compared by identity.
  EXPECT_EQ(plate.Name(1, {24, 30, 10}), rim);  // one object for one cell
  EXPECT_STREQ(rim->IsA(), "QORREdgeImpl");
  QORListValQORBaseUnknown_var features;
  rim->ListFeatures(features);
  EXPECT_EQ(features.Size(), 2);
  EXPECT_TRUE(features.Locate(hole) && features.Locate(plate.pad));

  const QORISpecObject_var constraint = QORPartBuilder::AddConstraint(hole, 1, rim);
  const auto linked = [&] { return QORIBRepAccess_var(QORFields(constraint).GetObjects("elts").at(0)); };
  EXPECT_EQ(linked(), rim);
  // The object in hand goes empty with its document and comes to life again with it, so the link
  // leads to the very same one.
  plate.document->Close();
  EXPECT_TRUE(rim->IsNull());
  plate.document->Load();
  EXPECT_EQ(linked(), rim);
  QORFields(hole).SetReals("Origin", {40, 30, 10});
  // The middle of the rim may be any point of the circle, at most 4 from the centre. A lost cell
  // gives 0 and fails.
  EXPECT_NEAR(linked()->GetCell() ? MiddleOf(linked()).y : 0, 30, 4.1);
  QORUndoManager::Begin();
  // Takes the whole body away and with it the access; one step of undo has to bring back both.
  QORDeleteFeature(plate.tool);
  QORUndoManager::Commit();
  EXPECT_TRUE(rim->IsNull());
  QORUndoManager::Undo();
  EXPECT_TRUE(rim->GetCell());
}

TEST(Access, IsFoundByLinksWhenNobodyHeldIt) {
  const Plate plate, other;
  const QORISpecObject_var hole = plate.AddHole(20);
  // The constraint is in the other part, so the link itself stays loaded when the plate is closed.
  // The access is a temporary here, and the link alone has to lead to it.
  const QORISpecObject_var constraint =
      QORPartBuilder::AddConstraint(other.AddHole(20), 1, plate.Name(1, {24, 30, 10}));
  const auto linked = [&] {
    const auto objects = QORFields(constraint).GetObjects("elts");
    return objects.empty() ? QORIBRepAccess_var() : QORIBRepAccess_var(objects[0]);
  };
  const QORIBRepAccess_var rim = linked();
  ASSERT_TRUE(rim);
  plate.document->Close();
  // The link may come back empty or with an access that is null; both count as not found.
  EXPECT_FALSE(linked());
  plate.document->Load();
  EXPECT_EQ(linked(), rim);
  QORUndoManager::Begin();
  QORDeleteFeature(plate.tool);
  QORUndoManager::Commit();
  EXPECT_FALSE(linked());
  QORUndoManager::Undo();
  EXPECT_EQ(linked(), rim);
  QORFields(hole).SetReals("Origin", {40, 30, 10});
  EXPECT_NEAR(MiddleOf(linked()).x, 40, 4.1);
}

TEST(Access, OfALostCellIsReplacedByPlace) {
  const Plate old, renewed;
  const QORCell_var top = old.Name(2, {50, 30, 10})->GetCell();
  QORMathPoint point;
  QORMathDirection direction;
  int code = 0;
  // Point, direction and code are all that is carried over from the old plate; the search in the
  // new one gets nothing else of the cell.
  ASSERT_EQ(QORGeomRerouteServices::GetPointAndDirectionFromCell(top, point, direction, code), S_OK);
  const int filter[] = {1, 0, 1, 0};
  QORCell_var found;
  // No distance is negative, so the check below also shows that the value was written.
  double distance = -1;
  const auto find = [&] {
    return QORGeomRerouteServices::GetCellAndDistanceOnBodyByMapping(nullptr, renewed.GetBody(), filter, 0.01, code,
                                                                     point, direction, found, distance);
  };
  ASSERT_EQ(find(), S_OK);
  EXPECT_EQ(found, renewed.Name(2, {50, 30, 10})->GetCell());
  EXPECT_NEAR(distance, 0, 1e-9);
  // Raises the top by 1, far more than the 0.01 that the search allows, so it must fail rather
  // than take the nearest face.
  QORFields(renewed.pad).SetReal("Size", 11);
  EXPECT_EQ(find(), E_FAIL);
}

TEST(Part, OffersTheDimensionsOfItsConstraints) {
  const Plate plate;
  const QORIBRepAccess_var left = plate.Name(1, {0, 30, 10}), right = plate.Name(1, {100, 30, 10});
  // Asks for a dimension between the two edges in the way a drawing would: the wanted kind and the
  // two selections go in with the context. -1 stands for a refusal.
  const auto solve = [&](int kind) {
    const auto context = QORDimContext_var::Adopt(new QORDimContext);
    QORDimContextDftDim wanted(kind, nullptr);
    wanted.SetSelection(1, left, nullptr, left->GetCell());
    wanted.SetSelection(2, right, nullptr, right->GetCell());
    context->SetCtxExtension(&wanted);
    QORDimSolution solution(context, nullptr);
    return SUCCEEDED(QORIDimVisualization_var(plate.pad)->Fill(solution)) ? solution.GetDimMath(0)->GetValue(kind) : -1;
  };
  EXPECT_NEAR(solve(CstDistance), 100, 1e-6);  // from the selection alone
  const QORISpecObject_var constraint = QORPartBuilder::AddConstraint(plate.pad, CstDistance, left, right);
  EXPECT_NEAR(solve(CstDistance), 100, 1e-6);
  // The right edge moves to x 80. Its access has to follow, as the selection is made anew from it
  // in each call.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 80, 0, 1, 80, 60, 1, 0, 60, 1, 0, 0});
  EXPECT_NEAR(solve(CstDistance), 80, 1e-6);
}

TEST(Product, StandsWhereItsInstancesPutIt) {
  const Plate plate;
  QORDocument* assembly = QORProductBuilder::CreateProduct("Assembly");
  const QORIProduct_var root = QORProductBuilder::GetRoot(assembly);
  const QORMathTransformation shifted({}, {10, 20, 30});
  const QORIProduct_var instance = QORProductBuilder::AddInstance(root, plate.document, shifted);
  ASSERT_TRUE(instance);
  EXPECT_EQ(instance->GetFather(), root);
  EXPECT_EQ(instance->GetOccurrence(root), instance);
  EXPECT_EQ(instance->GetRepresentation(), QORPartBuilder::GetRoot(plate.document));
  // The origin of the part lands where the shift puts it.
  EXPECT_EQ(QORIMovable_var(instance)->GetPosition() * QORMathPoint(), QORMathPoint(10, 20, 30));
  EXPECT_FALSE(root->GetRepresentation());

  // The instance stays in the assembly but has lost its part. Changing the work mode has to load
  // the document again and lead to the same root.
  plate.document->Close();
  EXPECT_FALSE(instance->GetReferenceProduct());
  EXPECT_EQ(QORPrdWorkModeServices::ChangeWorkMode(instance, "ProdMode"), S_OK);
  EXPECT_EQ(instance->GetRepresentation(), QORPartBuilder::GetRoot(plate.document));
}

// Where it is to be used in another size, as a section of a mast, that is another part.
TEST(Product, IsNotScaledByItsPosition) {
  const Plate plate;
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Mast"));
  const QORMathTransformation upright({}, {0, 300, 0}), smaller({{0.8, 0, 0}, {0, 0.8, 0}, {0, 0, 0.8}}, {0, 300, 0}),
      mirrored({{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {0, 300, 0});
  // A factor of 0.8 changes lengths, which a position must not do.
  EXPECT_THROW(QORProductBuilder::AddInstance(root, plate.document, smaller), QORErrorGeometry::ThrowSmartPtr);
  QORListValQORBaseUnknown_var products;
  QORISpecObject_var(root)->GetFeatContainer()->ListMembers("QORIProduct", products);
  // Just the root: the refused instance must not leave a half-made product behind.
  EXPECT_EQ(products.Size(), 1);

  const QORIProduct_var section = QORProductBuilder::AddInstance(root, plate.document, upright);
  EXPECT_THROW(QORProductBuilder::Move(section, smaller), QORErrorGeometry::ThrowSmartPtr);
  // The refused move has left the position as it was.
  EXPECT_EQ(QORIMovable_var(section)->GetPosition() * QORMathPoint(10, 0, 0), QORMathPoint(10, 300, 0));
  // A mirror image keeps all lengths and so is allowed: x 10 becomes -10.
  QORProductBuilder::Move(section, mirrored);
  EXPECT_EQ(QORIMovable_var(section)->GetPosition() * QORMathPoint(10, 0, 0), QORMathPoint(-10, 300, 0));
}

TEST(TechnologicalResults, AreFoundByLabelAndKind) {
  const Plate plate;
  const QORISpecObject_var result = QORFields(plate.tool).Make("Results", "PrtTechRes");
  QORFields(result).SetText("Label", "Thread.1");
  // The kind decides which interface the result answers to: with 1 it is a thread and not a hole.
  QORFields(result).SetInt("Kind", 1);
  QORFields(result).SetReal("Diameter", 10);
  double diameter = 0;
  ASSERT_TRUE(QORIPrtTechResThread_var(result));
  EXPECT_FALSE(QORIPrtTechResHole_var(result));
  EXPECT_EQ(QORIPrtTechResThread_var(result)->GetDiameter(diameter), S_OK);
  EXPECT_EQ(diameter, 10);

  QORISpecObject_var found;
  const QORIProduct_var part = QORPartBuilder::GetRoot(plate.document);
  EXPECT_EQ(QORCreateQORIDrwTechnoResultServices()->FindByName("Thread.1", part, found), S_OK);
  EXPECT_EQ(found, result);
  EXPECT_EQ(QORCreateQORIDrwTechnoResultServices()->FindByName("Thread.2", part, found), E_FAIL);

  const QORISpecObject_var hole = plate.AddHole(20);
  EXPECT_FALSE(QORIPrtThreadStandard_var(hole));
  // A plain hole has no thread standard. It gets one as soon as the key is set, so the interface
  // has to be asked for again after a change.
  QORFields(hole).SetText("ThreadKey", "M10");
  QORUnicodeString key;
  EXPECT_EQ(QORIPrtThreadStandard_var(hole)->GetKeyText(key), S_OK);
  EXPECT_EQ(key, "M10");
}

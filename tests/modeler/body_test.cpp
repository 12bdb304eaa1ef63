// Bodies as views and annotations see them: their surfaces, sections, silhouettes and lasting labels.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <ctime>

#include "host/modeler/body_builder.h"
#include "host/modeler/operators.h"
#include "host/modeler/places.h"
#include "tests/profile.h"

namespace {

using Cells = QORListValQORBaseUnknown_var;

// Holds the container that the bodies of a test are made in, and helpers that ask about cells by
// dimension: 0 for vertices, 1 for edges, 2 for faces. Lists of cells count from 1, so faces[1] is
// the first.
class BodyTest : public testing::Test {
 protected:
  // gtest destroys the fixture after the test body has returned, so the bodies that a test holds
  // in local variables are released before their container is closed.
  ~BodyTest() override { QORClosePXMContainer(container); }

  // Operators can return null when nothing is left, as for a plane that misses a body. Such a
  // result has no cells here, so Kinds gives an empty string and Length gives 0.
  static Cells CellsOf(const QORBody_var& body, int dimension) {
    Cells cells;
    if (body) body->ListCells(dimension, cells);
    return cells;
  }
  // The first three letters of the class name, QOR, are cut off. Sorting makes the text
  // independent of the order in which the kernel lists its cells.
  static std::string Kinds(const QORBody_var& body, int dimension) {  // sorted classes of the cells' geometry
    std::vector<std::string> kinds;
    for (const QORCell_var cell : CellsOf(body, dimension)) {
      const QORGeometry_var geometry = cell->GetGeometry();
      kinds.push_back(std::string(geometry->IsA()).substr(3));
    }
    std::sort(kinds.begin(), kinds.end());
    std::string text;
    for (const std::string& kind : kinds) text += (text.empty() ? "" : " ") + kind;
    return text;
  }
  static double Length(const QORBody_var& edges) {
    double length = 0;
    for (const QOREdge_var edge : CellsOf(edges, 1)) {
      QORCrvParam start, end;
      edge->GetEnds(start, end);
      length += QORDynCreateMassProperties1D(edge->GetCurve(), start, end);
    }
    return length;
  }
  // A profile is a start point and then coded steps: 1 is a line to a point, 2 and 3 an arc
  // through one point to another, 4 a spline with a count and its points. A 5 in front stands for
  // a circle with centre and radius. {0, 0, 1, 5, 0, 1, 5, 10, 1, 0, 10} turns into a cylinder of
  // radius 5 and height 10 about the second axis of the plane; the last side closes by itself.
  QORBody_var Shaft(const QORRawColldouble& profile, double angle = QOR2PI) {
    return QORBodyBuilder::MakeShaft(container, QORMathPlane(), profile, angle, "shaft");
  }
  QORFace_var FaceOf(const QORBody_var& body, const char* label) {
    Cells faces;
    body->FindCells(label, faces);
    return faces.Size() ? QORFace_var(faces[1]) : QORFace_var();
  }

  const QORGeoFactory_var container = QORCreatePXMContainer(0.001);
  const QORMathPlane front;
};

}  // namespace

TEST_F(BodyTest, SectionsAndSilhouettesComeWholeAndExact) {
  const auto plane = [](const QORMathPoint& origin, const QORMathVector& second) {
    return QORMathPlane(origin, QORMathVector(1, 0, 0), second);
  };
  // The plane across lies at y = 1, square to the axis about which the shafts turn; the plane
  // along lies at z = 1, parallel to that axis and 1 beside it.
  const QORMathPlane across = plane({0, 1, 0}, {0, 0, 1}), along = plane({0, 0, 1}, {0, 1, 0}),
                     oblique = plane({0, 1, 1}, {0, 1, 0.4});
  const QORMathDirection x(1, 0, 0), y(0, 1, 0), slanted(1, 1, 0.5);
  struct Outline {
    const char* kinds;
    double length;  // 0: not known in closed form
  };
  // Sections go in the order across, along, oblique and silhouettes in the order x, y, slanted, as
  // the arrays in the loop do.
  struct Case {
    const char* what;
    QORBody_var body;
    const char* faces;
    Outline sections[3], silhouettes[3];
  };
  // A cut at 1 from the middle of a radius of 5 has the half width sqrt(25 - 1). The cylinder's
  // lengthwise section is thus a rectangle of 2 * r24 by 10, with 20 + 4 * r24 around it.
  const double r24 = std::sqrt(24.0);
  // Silhouettes hold the lines where a curved face turns away from the view, not the sharp edges,
  // so a box has none. Seen along x, the torus shows two circles of its tube, 4 pi each, and the
  // two of radius 10 on its top and bottom, 20 pi each: 48 pi.
  const Case cases[] = {
      {"box",
       QORBodyBuilder::MakeBox(container, {0, 0, 0}, 10, 20, 30),
       "Plane Plane Plane Plane Plane Plane",
       {{"Line Line Line Line", 80}, {"Line Line Line Line", 60}, {"Line Line Line Line", 0}},
       {{"", 0}, {"", 0}, {"", 0}}},
      {"cylinder",
       Shaft({0, 0, 1, 5, 0, 1, 5, 10, 1, 0, 10}),
       "Cylinder Plane Plane",
       {{"Circle", 10 * QORPI}, {"Line Line Line Line", 20 + 4 * r24}, {"Ellipse Ellipse Line Line", 0}},
       {{"Line Line", 20}, {"", 0}, {"Line Line", 20}}},
      {"cone",
       Shaft({0, 0, 1, 5, 0, 1, 2, 10, 1, 0, 10}),
       "Cone Plane Plane",
       {{"Circle", 9.4 * QORPI}, {"Curve Curve Line Line", 0}, {"Ellipse Line", 0}},
       {{"Line Line", 2 * std::sqrt(109.0)}, {"", 0}, {"Line Line", 2 * std::sqrt(109.0)}}},
      {"sphere",
       Shaft({0, -5, 2, 5, 0, 0, 5}),
       "Sphere",
       {{"Circle", QOR2PI * r24}, {"Circle", QOR2PI * r24}, {"Circle", 0}},
       {{"Circle", 10 * QORPI}, {"Circle", 10 * QORPI}, {"Circle", 10 * QORPI}}},
      {"torus",
       Shaft({5, 10, 0, 2}),
       "Torus",
       {{"Circle Circle", 40 * QORPI}, {"Curve Curve", 0}, {"Curve Curve", 0}},
       {{"Circle Circle Circle Circle", 48 * QORPI}, {"Circle Circle", 40 * QORPI}, {"Curve Curve", 0}}},
      {"vase",
       Shaft({0, 0, 1, 5, 0, 4, 3, 7, 4, 3, 8, 6, 12, 1, 0, 12}),
       "Plane Plane RevolutionSurface",
       {{"Circle", 0}, {"Curve Curve Line Line", 0}, {"Curve Curve Line Line", 0}},
       {{"Curve Curve", 0}, {"Circle Circle", 0}, {"Curve Curve", 0}}},
      {"extruded spline",
       QORBodyBuilder::MakePad(container, front, {0, 0, 4, 3, 5, 4, 10, 2, 15, 0}, 5),
       "Plane Plane Plane Surface",
       {{"Line Line Line Line", 0}, {"Curve Line", 0}, {"Curve Line", 0}},
       {{"Line", 5}, {"", 0}, {"Line", 5}}},
  };
  const auto check = [&](const QORBody_var& edges, const Outline& expected, const std::string& what) {
    EXPECT_EQ(Kinds(edges, 1), expected.kinds) << what;
    if (expected.length > 0) {
      EXPECT_NEAR(Length(edges), expected.length, 1e-9) << what;
    }
  };
  for (const Case& each : cases) {
    ASSERT_TRUE(each.body) << each.what;
    EXPECT_EQ(Kinds(each.body, 2), each.faces) << each.what;
    const QORMathPlane* planes[] = {&across, &along, &oblique};
    const QORMathDirection* views[] = {&x, &y, &slanted};
    for (int i = 0; i < 3; ++i) {
      const std::string rank = std::to_string(i);
      const QORBody_var section = QORDynCreateIntersectionSurBody(container, *planes[i], each.body);
      check(section, each.sections[i], each.what + (" section " + rank));
      check(QORCreateTopReflectLine(container, each.body, *views[i]), each.silhouettes[i],
            each.what + (" silhouette " + rank));
      for (const QOREdge_var edge : CellsOf(section, 1)) {
        const QORCurve_var curve = edge->GetTrimmedCurve();
        const QORCrvLimits limits = curve->GetLimits();
        // Kinds and lengths don't tell where a section lies, so three points of each edge are
        // measured against the plane as well.
        for (const double share : {0.0, 0.3, 0.7}) {
          const QORMathPoint point = curve->EvalPoint(limits.GetLow() * (1 - share) + limits.GetHigh() * share);
          EXPECT_NEAR(Distance(point, *planes[i]), 0, 1e-6) << each.what << rank;
        }
      }
    }
  }
  EXPECT_FALSE(QORDynCreateIntersectionSurBody(container, plane({0, 99, 0}, {0, 0, 1}), cases[0].body));

  // A side that was made in two halves: whole sections, and no line twice where the halves meet.
  const QORBody_var halves = QORBodyBuilder::MakePad(container, front, {5, 0, 2, 0, 5, -5, 0, 2, 0, -5, 5, 0}, 10);
  EXPECT_EQ(Kinds(halves, 2), "Cylinder Cylinder Plane Plane");
  // Seen along y the outlines lie at x = 5 and x = -5, just where the two arcs of the profile
  // meet; each must come once and not once per half.
  EXPECT_EQ(Kinds(QORCreateTopReflectLine(container, halves, y), 1), "Line Line");
  EXPECT_EQ(Kinds(QORDynCreateIntersectionSurBody(container, along, halves), 1), "Circle");
}

// A tunnel has a section every ten metres. Square to its axis they are circles, which are found at once; a metre aside
// the kernel has to follow the curve step by step.
TEST_F(BodyTest, APipeInABendIsCutQuicklySquareToItsAxis) {
  constexpr double bend = 300000, radius = 2750, turn = 0.3;
  const QORMathVector upright(0, 1, 0);
  // The second round lies far from the origin, where neighbouring doubles are about 7e-9 apart and
  // a square cut still has to be known as one.
  for (const double away : {0.0, 4e7}) {
    const QORMathPoint centre(away, away / 2, 0);
    const QORBody_var pipe = QORBodyBuilder::MakeShaft(container, {centre, {1, 0, 0}, upright},
                                                       ToProfile({5, bend, 0, radius}), turn, "pipe");
    std::clock_t square = 0, aside = 0;
    for (const double radians : {0.07, 0.13, 0.17, 0.22}) {
      // The pipe bends about the y axis: across points from the centre of the bend to the middle
      // of the pipe at this angle, and along is the direction in which the pipe runs there.
      const QORMathVector across(std::cos(radians), 0, -std::sin(radians)), along = Cross(across, upright);
      // Cuts square to along. With a way of 0 the plane holds the axis of the bend and the section
      // is a circle; with 1000, the metre aside, it isn't.
      const auto cut = [&](double way, std::clock_t& time) {
        const std::clock_t start = std::clock();
        const QORBody_var section =
            QORDynCreateIntersectionSurBody(container, {centre + bend * across + way * along, across, upright}, pipe);
        time += std::clock() - start;
        return section;
      };
      // One circle and not two, since a turn of 0.3 has no other side for the plane to meet.
      EXPECT_NEAR(Length(cut(0, square)), QOR2PI * radius, 1e-6) << radians << ", " << away << " away";
      EXPECT_TRUE(cut(1000, aside));
    }
    // The two sums are compared with each other rather than with a fixed time, so the speed of the
    // machine matters little.
    EXPECT_LT(square, aside / 2) << away << " away";
  }
}

TEST_F(BodyTest, AnEdgeMeetsAPlaneInAVertexOrLiesInIt) {
  const QORBody_var plane = QORCreateTopSkin(container, front);
  const auto bodyOf = [&](const QORMathPoint& start, const QORMathPoint& end) {
    const QORBody_var body = container->CreateBody();
    body->CreateDomain(1)->AddCell(QORBodyBuilder::MakeEdge(container, container->CreateLine(start, end)));
    return body;
  };
  const QORBody_var crossing = QORCreateTopIntersect(container, bodyOf({1, 2, -5}, {1, 2, 5}), plane);
  // An edge through the plane leaves a vertex, one within the plane an edge, here 5 long for a
  // step of (3, 4), and one beside it nothing.
  ASSERT_EQ(CellsOf(crossing, 0).Size(), 1);
  EXPECT_EQ(CellsOf(crossing, 1).Size(), 0);
  EXPECT_NEAR(QORVertex_var(CellsOf(crossing, 0)[1])->GetPoint()->GetPoint().DistanceTo({1, 2, 0}), 0, 1e-9);
  EXPECT_NEAR(Length(QORCreateTopIntersect(container, bodyOf({1, 2, 0}, {4, 6, 0}), plane)), 5, 1e-9);
  EXPECT_FALSE(QORCreateTopIntersect(container, bodyOf({1, 2, 1}, {4, 6, 1}), plane));

  // A bounded cutting face cuts only between its corners.
  const QORMathPoint2D corners[] = {{-99, 5}, {99, 5}, {99, 99}, {-99, 99}};
  const QORBody_var box = QORBodyBuilder::MakeBox(container, {0, 0, -10}, 10, 20, 30);
  // The cutting face starts at y = 5, so of the outline of 10 by 20 it gives two sides of 15 and
  // one end of 10. Its own border inside the box adds nothing.
  EXPECT_NEAR(Length(QORCreateTopIntersect(container, box, QORCreateTopSkin(container, front, corners))), 40, 1e-9);
  EXPECT_NEAR(Length(QORCreateTopIntersect(container, box, plane)), 60, 1e-9);
  // A plane that holds a face cuts the body along its border.
  const QORMathPlane top({0, 0, 20}, QORMathVector(1, 0, 0), QORMathVector(0, 1, 0));
  EXPECT_NEAR(Length(QORDynCreateIntersectionSurBody(container, top, box)), 60, 1e-9);
}

TEST_F(BodyTest, LabelsOutliveRebuildsJoinsAndCuts) {
  const auto build = [&] {
    const QORBody_var plate = QORBodyBuilder::MakeBox(container, {0, 0, 0}, 100, 40, 10, "plate");
    const QORBody_var more = QORBodyBuilder::MakeBox(container, {100, 0, 0}, 50, 40, 10, "more");
    const QORBody_var hole =
        QORBodyBuilder::MakeCylinder(container, {{20, 20, -5}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, 5, 50, "hole");
    const QORBody_var slot = QORBodyBuilder::MakeBox(container, {60, -5, 5}, 10, 50, 50, "slot");
    // The last argument says what Combine does: 0 joins the bodies, 1 takes the second away from
    // the first.
    QORBody_var part = QORBodyBuilder::Combine(container, plate, more, 0);
    part = QORBodyBuilder::Combine(container, part, hole, 1);
    return QORBodyBuilder::Combine(container, part, slot, 1);
  };
  const QORBody_var part = build();
  ASSERT_TRUE(part);
  struct Case {
    const char* label;
    int cells;
  };
  // A label is the name of a body with the number of a face; two of them with a bar between name
  // an edge. Of a box 0 is the bottom, 2 the end towards x and 5 the top. plate.2 is gone because
  // the two boxes met there, and hole.0 because the ends of that cylinder lay outside the plate.
  const Case cases[] = {
      {"plate.5", 2},                                              // the slot parts the top
      {"more.5", 1},                                               // it was joined with that, and lies in the one piece
      {"hole.1", 1},         {"hole.0", 0},        {"slot.0", 1},  // the bottom of the slot
      {"hole.1|plate.5", 1}, {"hole.1|more.5", 0}, {"more.2|more.5", 1}, {"plate.4|plate.5", 1},
      {"more.2", 1},         {"plate.2", 0},       {"plate", 0},         {"", 0},
  };
  for (const Case& each : cases) {
    Cells found;
    part->FindCells(each.label, found);
    EXPECT_EQ(found.Size(), each.cells) << each.label;
  }
  // The joined face goes by the label of the first body, though it is found by either. The piece
  // beyond the slot reaches to x = 150.
  EXPECT_EQ(FaceOf(part, "more.5")->GetLabel(), "plate.5");
  EXPECT_GT(FaceOf(part, "more.5")->GetBox().GetHigh().x, 149);
}

namespace {

// A plate with a bore along it, a cross hole through both, half a hole in its side and a slot that parts its top.
struct Plate {
  // Bore and hole are radii; slot is where the slot starts in x.
  double bore = 8, hole = 4, slot = 20;
  double depth = 100;      // of the cross hole, from below
  bool isDrilled = false;  // before anything else, beside the slot
  bool isStepped = false;  // last, along one edge of the top
  bool isSlotted = true;

  // The order of the cuts matters to the tests: the drilling comes first and the step last, so
  // names are tried against changes made before and after the cuts that they stem from.
  QORBody_var Build(const QORGeoFactory_var& container) const {
    const QORMathDirection x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
    QORBody_var body = QORBodyBuilder::MakeBox(container, {0, 0, 0}, 100, 60, 40, "plate");
    const auto cut = [&](const QORBody_var& tool) { body = QORBodyBuilder::Combine(container, body, tool, 1); };
    if (isDrilled) cut(QORBodyBuilder::MakeCylinder(container, {{10, 50, -5}, x, y, z}, 2, 100, "first"));
    cut(QORBodyBuilder::MakeCylinder(container, {{-5, 30, 20}, y, z, x}, bore, 200, "bore"));
    cut(QORBodyBuilder::MakeCylinder(container, {{50, 30, -5}, x, y, z}, hole, depth, "hole"));
    cut(QORBodyBuilder::MakeCylinder(container, {{80, 0, -5}, x, y, z}, 4, 100, "half"));
    // Its bottom at z = 30 stays 2 above the bore, which reaches up to 20 + 8, so the two don't
    // meet.
    if (isSlotted) cut(QORBodyBuilder::MakeBox(container, {slot, -5, 30}, 10, 100, 100, "slot"));
    if (isStepped) cut(QORBodyBuilder::MakeBox(container, {-5, -5, 38}, 7, 100, 100, "step"));
    return body;
  }
};

// One point to compare a cell by: the vertex itself, the middle of a face's box, which need not
// lie on the face, or the middle of an edge's parameters. The conversions give null for cells of
// another kind, so what is left has to be an edge.
QORMathPoint PlaceOf(const QORCell_var& cell) {
  if (const QORVertex_var vertex = cell) return vertex->GetPoint()->GetPoint();
  if (const QORFace_var face = cell) {
    const QORMathBox box = face->GetBox();
    return box.GetLowLimit() + 0.5 * (box.GetHigh() - box.GetLowLimit());
  }
  const QOREdge_var edge = cell;
  QORCrvParam start, end;
  edge->GetEnds(start, end);
  return edge->GetCurve()->EvalPoint(0.5 * (start + end));
}

}  // namespace

TEST_F(BodyTest, ACellKeepsItsNameWhateverChangesAroundIt) {
  const QORBody_var before = Plate().Build(container);
  const Plate changes[] = {{},
                           {.bore = 6},
                           {.hole = 5.5},
                           {.hole = 2.9},
                           {.slot = 22},
                           {.isDrilled = true},
                           {.isStepped = true},
                           {.bore = 7, .hole = 3, .slot = 18, .isDrilled = true, .isStepped = true}};
  for (const Plate& change : changes) {
    const QORBody_var after = change.Build(container);
    for (int dimension = 0; dimension < 3; ++dimension)
      for (const QORCell_var cell : CellsOf(before, dimension)) {
        // The label lists the candidates, the designation picks one of them. A cell has to be
        // found whenever there are candidates, and none otherwise.
        Cells ofLabel;
        after->FindCells(cell->GetLabel(), ofLabel);
        const QORCell_var found = after->FindCell(cell->GetDesignation());
        ASSERT_EQ(static_cast<bool>(found), ofLabel.Size() > 0) << cell->GetDesignation();
        if (!found) continue;  // the step took it away
        EXPECT_EQ(found->GetDesignation(), cell->GetDesignation());
        // The sizes change by 2 at most, while the two rims where the hole meets the bore are
        // about 14 apart or more, so 4 tells a cell that moved from one that was mistaken.
        EXPECT_LT(PlaceOf(found).DistanceTo(PlaceOf(cell)), 4) << cell->GetDesignation();
      }
  }
}

// Round pads alone: none of them has corners that tell how it lies. They may be drawn towards either side, too.
TEST_F(BodyTest, ATubeKeepsTheNamesOfItsEdgesInItsMirrorImage) {
  struct Leg {
    QORMathVector start, way;
    double radius;
  };
  // The three legs are 100 long and follow on from one another: (100, 0, 0) + 100 * (0.28, 0.96,
  // 0) = (128, 96, 0). The fourth of the longer tube branches off from the middle of the first.
  const std::vector<Leg> legs = {{{0, 0, 0}, {1, 0, 0}, 6},
                                 {{100, 0, 0}, {0.28, 0.96, 0}, 5},
                                 {{128, 96, 0}, {0.6, 0, 0.8}, 6}},
                         longer = {legs[0], legs[1], legs[2], {{50, 0, 0}, {0, 0, -1}, 3}};
  const QORMath3x3Matrix same,
      mirrors[] = {
          {{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {{1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, {{1, 0, 0}, {0, 1, 0}, {0, 0, -1}}};
  const auto build = [&](const std::vector<Leg>& all, const QORMath3x3Matrix& image, int side) {
    std::vector<QORBody_var> pads;
    for (const auto& [start, way, radius] : all) {
      // The vector (0.1, 0.2, 1) is not mirrored with the leg, so the circles start elsewhere in
      // the image and the round faces are cut open at other places.
      const QORMathDirection along = image * way, across = Cross(along, {0.1, 0.2, 1});
      // With side -1 both the normal of the plane and the length of the pad change sign, so the
      // pad fills the same space but is drawn from its plane against the normal.
      const QORMathPlane plane(QORMathPoint() + image * start, across, side * Cross(along, across));
      const std::string label = "leg" + std::to_string(pads.size());
      pads.push_back(QORBodyBuilder::MakePad(container, plane, {5, 0, 0, radius}, side * 100, label));
    }
    return QORBodyBuilder::Combine(container, pads[0], {pads.begin() + 1, pads.end()}, 0);
  };
  const auto expectTheSame = [&](const std::vector<Leg>& all, const QORMath3x3Matrix& image, int side) {
    const QORBody_var before = build(legs, same, 1), after = build(all, image, side);
    for (const int dimension : {0, 1})
      for (const QORCell_var cell : CellsOf(before, dimension)) {
        // Where a round face is cut open is no edge of the part, and no corner.
        const std::string label = cell->GetLabel();
        // An edge within one round face has a label with nothing after the bar, like c.1| for the
        // cylinder further down.
        if (label.ends_with('|') || (dimension == 0 && std::ranges::count(label, '+') < 2)) continue;
        QORCellPlace place;
        // Takes a point of the cell, carries it into the image and looks for it on a cell with the
        // same designation there. More than one cell may answer to a designation, so it is enough
        // that one of them is there.
        ASSERT_TRUE(QORCellPlace::Find(cell, place));
        const QORMathPoint wanted = QORMathPoint() + image * (place.point - QORMathPoint());
        Cells found;
        after->FindCells(cell->GetDesignation(), found);
        const auto isThere = [&](const QORCell_var& each) { return QORCellPlace::GetDistance(wanted, each) < 1e-3; };
        EXPECT_TRUE(std::any_of(found.begin(), found.end(), isThere)) << cell->GetDesignation();
      }
  };
  for (int axis = 0; axis < 3; ++axis)
    for (const int side : {1, -1}) {
      SCOPED_TRACE(testing::Message() << "mirrored along "
                                      << "xyz"[axis] << ", drawn towards side " << side);
      expectTheSame(legs, mirrors[axis], side);
    }
  expectTheSame(legs, same, -1);
  expectTheSame(longer, same, 1);
}

TEST_F(BodyTest, ACellThatIsGoneIsNotMistakenForAnother) {
  const QORBody_var before = Plate().Build(container);
  Cells rims, top;
  before->FindCells("bore.1|hole.1", rims);
  before->FindCells("plate.5", top);
  ASSERT_EQ(rims.Size(), 2);
  ASSERT_EQ(top.Size(), 2);

  // The hole ends inside the bore: one rim is left, the lower one.
  const QORBody_var blind = Plate{.depth = 25}.Build(container);
  for (const QORCell_var rim : rims) {
    const QORCell_var found = blind->FindCell(rim->GetDesignation());
    // The cylinder starts at z = -5, so a depth of 25 takes it to z = 20, the axis of the bore,
    // and the rim below that is the one to remain.
    EXPECT_EQ(static_cast<bool>(found), PlaceOf(rim).z < 20);
  }
  // Without the slot both pieces of the top are the whole; the whole is found in its pieces.
  const QORBody_var whole = Plate{.isSlotted = false}.Build(container);
  for (const QORCell_var piece : top) EXPECT_TRUE(whole->FindCell(piece->GetDesignation()) == FaceOf(whole, "plate.5"));
  Cells pieces;
  before->FindCells(FaceOf(whole, "plate.5")->GetDesignation(), pieces);
  EXPECT_EQ(pieces.Size(), 2);
  EXPECT_FALSE(before->FindCell("other.1"));

  // Copies and shells go by the same names.
  const QORBody_var copy = QORCloneManager::Copy(before, container);
  const QORBody_var shell = QORDynCreateShellBody(container, {top[2]});
  EXPECT_EQ(QORCell_var(CellsOf(shell, 2)[1])->GetDesignation(), QORCell_var(top[2])->GetDesignation());
  EXPECT_TRUE(copy->FindCell(QORCell_var(rims[1])->GetDesignation()));
}

TEST_F(BodyTest, ARingOfRoundSectionIsCutOrJoinedAtAnyHeight) {
  const QORBody_var plate = QORBodyBuilder::MakeBox(container, {0, 0, 0}, 80, 60, 20, "plate");
  for (const double height : {18.5, 19.0, 20.0, 21.0})
    for (const int remove : {0, 1}) {
      // The ring lies flat, with its axis upright. Its tube reaches 2 above and below the height,
      // so it spans 16.5 to 20.5 at 18.5 and 19 to 23 at 21: it crosses the top of the plate, at
      // 20, in the four cases.
      const QORMathPlane upright({40, 30, height}, QORMathVector(1, 0, 0), QORMathVector(0, 0, 1));
      const QORBody_var ring = QORBodyBuilder::MakeShaft(container, upright, {5, 10, 0, 2}, QOR2PI, "ring");
      // A circle as profile gives one side, number 1. Without it the ring would have been lost in
      // the join, or would have left no groove.
      EXPECT_TRUE(FaceOf(QORBodyBuilder::Combine(container, plate, ring, remove), "ring.1")) << height << remove;
    }
}

// Whatever is welded to it or drilled into it, the ring is as round as before elsewhere.
TEST_F(BodyTest, ARingStaysWholeBesideItsBarsLegsAndHoles) {
  constexpr double radius = 100, bar = 3;
  // One bar starts in the ring at z = -100 and points at its centre; the other stands at z = 100
  // and passes through the ring from y = 20 down to y = -30. The slanting plane holds the axis and
  // cuts the ring at 45 degrees, well away from both.
  const QORMathPlane inwards{{0, 0, -radius}, {1, 0, 0}, {0, 1, 0}}, down{{0, 20, radius}, {1, 0, 0}, {0, 0, 1}},
      aslant{{}, {1, 0, 1}, {0, 1, 0}};
  // The tube is drawn as one circle, as two arcs and as a spline with four points; its section has
  // to come out as two whole outlines, not in pieces.
  const struct {
    const char* section;
    QORRawColldouble profile;
  } rings[] = {{"Circle Circle", {5, radius, 0, 5}},
               {"Circle Circle", {radius + 5, 0, 2, radius, 5, radius - 5, 0, 2, radius, -5, radius + 5, 0}},
               {"Curve Curve", {radius + 6, 0, 4, 4, radius, 4, radius - 6, 0, radius, -4, radius + 6, 0}}};
  for (const auto& [section, profile] : rings)
    for (const QORMathPlane& plane : {inwards, down})
      for (const int remove : {0, 1}) {
        const QORBody_var tool = QORBodyBuilder::MakePad(container, plane, {5, 0, 0, bar}, radius / 2, "bar"),
                          body = QORBodyBuilder::Combine(container, Shaft(profile), tool, remove);
        EXPECT_EQ(Kinds(QORDynCreateIntersectionSurBody(container, aslant, body), 1), section)
            << plane.GetOrigin().z << ' ' << remove;
      }
}

// A neck, the tube that is welded to it and a branch, all equally wide: whatever comes first, each has one line along
// it, where its surface starts. Others are seen in all views once the tube is bored.
TEST_F(BodyTest, ATubeStaysClosedWhereAnEqualBranchTouchesItsSeam) {
  constexpr double radius = 17, length = 45, beyond = 20;
  // The tube runs from x = -45 to 45 and the neck from 40 to 65, so they share 5. The branch goes
  // up in z from the middle of the tube.
  const QORMathPlane across{{-length, 0, 0}, {0, 1, 0}, {0, 0, 1}}, up{{}, {0, -1, 0}, {1, 0, 0}},
      alongNeck{{length + beyond, 0, 0}, {0, 1, 0}, {1, 0, 0}};
  const QORBody_var neck = QORBodyBuilder::MakeShaft(container, alongNeck,
                                                     {0, -25, 1, radius, -25, 1, radius, 0, 1, 0, 0}, QOR2PI),
                    tube = QORBodyBuilder::MakePad(container, across, {5, 0, 0, radius}, 2 * length),
                    branch = QORBodyBuilder::MakePad(container, up, {5, 0, 0, radius}, length);
  const QORBody_var orders[][3] = {{neck, tube, branch}, {tube, neck, branch}, {tube, branch, neck}};
  for (const auto& [first, second, third] : orders) {
    const QORBody_var body = QORBodyBuilder::Combine(container, first, std::vector{second, third}, 0);
    double straight = 0;
    for (const QOREdge_var edge : CellsOf(body, 1)) {
      QORCrvParam start, end;
      edge->GetEnds(start, end);
      if (QORLine_var(edge->GetCurve())) straight += end.GetParam() - start.GetParam();
    }
    // 110 from the end of the tube to the end of the neck, and 45 - 17 = 28 for the part of the
    // branch outside the tube.
    EXPECT_NEAR(straight, (2 * length + beyond) + (length - radius), 1e-6);
  }
}

// Its halves meet in the plane of its rims.
TEST_F(BodyTest, ABallDrawnInTwoArcsIsCutOrJoinedAsItIs) {
  constexpr double radius = 18, width = 50, thickness = 20, height = 15;
  // The top of the plate is 5 above the centre of the ball and its underside 15 below. The circle
  // passes them at the angles asin(5 / 18) and asin(15 / 18). What flat holds is the outline of
  // the plate, 140, less the two chords inside the ball.
  const double bend = radius * std::sqrt(0.5), above = std::asin((thickness - height) / radius),
               below = std::asin(height / radius),
               flat = 2 * (width + thickness) - 2 * radius * (std::cos(above) + std::cos(below));
  const QORBody_var plate = QORBodyBuilder::MakeBox(container, {0, 0, 0}, 80, width, thickness, "plate");
  const QORMathPoint centre(40, width / 2, height);
  const QORMathVector x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
  // The first plane turns the ball about y, the second about x. In the second case the rim where
  // the arcs meet lies in the very plane of the section.
  for (const QORMathPlane& upright : {QORMathPlane(centre, x, y), QORMathPlane(centre, y, x)}) {
    const QORBody_var ball = QORBodyBuilder::MakeShaft(
        container, upright, {0, -radius, 3, bend, -bend, radius, 0, 3, bend, bend, 0, radius}, QOR2PI, "ball");
    const QORMathPlane across(centre, y, z);
    const auto measure = [&](int remove) {
      return Length(
          QORDynCreateIntersectionSurBody(container, across, QORBodyBuilder::Combine(container, plate, ball, remove)));
    };
    // After the cut the arcs inside the plate take the place of the chords, above + below on each
    // of the two sides; after the join the rest of the circle does.
    EXPECT_NEAR(measure(1), flat + 2 * radius * (above + below), 1e-6);
    EXPECT_NEAR(measure(0), flat + 2 * radius * (QORPI - above - below), 1e-6);
  }
}

// On both sides of the ring. Where the kernel misses one of them, a later cut may leave nothing of the body.
TEST_F(BodyTest, ABarThatCrossesARingIsWeldedToItOrLeavesItsGroove) {
  constexpr double radius = 141, reach = 203, radians = QORPI * 11 / 24;
  const QORMathVector along(std::cos(radians), std::sin(radians), 0), across(-along.y, along.x, 0), up(0, 0, 1);
  // The bar has radius 4 and its axis at z = 6, so it reaches down to 2, while the tube of the
  // ring reaches up to 2.5. They overlap by just 0.5 in height, and at two places, since the bar
  // is longer than the ring is wide.
  const QORMathPlane start({-reach * along.x, -reach * along.y, 6}, across, up);
  const QORBody_var ring = QORBodyBuilder::MakeShaft(container, {{}, {1, 0, 0}, up}, {5, radius, 0, 2.5}, QOR2PI),
                    bar = QORBodyBuilder::MakePad(container, start, {5, 0, 0, 4}, 2 * reach);
  const auto section = [&](int remove) {
    const QORBody_var body = QORBodyBuilder::Combine(container, ring, bar, remove);
    return Kinds(QORDynCreateIntersectionSurBody(container, {{}, along, up}, body), 1);
  };
  // Joined, the section has the top and the two ends of the bar, and its underside in three
  // pieces, parted by the ring.
  EXPECT_EQ(section(0), "Circle Circle Line Line Line Line Line Line");
  // Cut, each of the two circles has a flat spot, the floor of the groove.
  EXPECT_EQ(section(1), "Circle Circle Line Line");
}

// Whatever its size, and wherever the parallel lies.
TEST_F(BodyTest, AParallelIsEngravedIntoAHalfShell) {
  constexpr double depth = 1, width = 1.3, wall = 5;
  for (const double radius : {71.63, 74.78, 84.13, 109.08, 141.75})
    for (const double degrees : {23.4, 45.0, 66.6}) {
      SCOPED_TRACE(testing::Message() << radius << ' ' << degrees);
      const double inside = radius - wall, half = std::sqrt(0.5), slope = degrees * QORDegreeToRadian;
      // The wall is a quarter of a ring, drawn between two arcs through their points at 45
      // degrees; the full turn makes a half shell of it.
      const QORBody_var shell = Shaft({inside, 0, 1, radius, 0, 2, half * radius, half * radius, 0, radius, 1, 0,
                                       inside, 2, half * inside, half * inside, inside, 0});
      std::vector<double> corners;
      // The corners of a small rectangle at the given slope: out is measured from the outer
      // surface, from 1 inside to 2 outside, and side goes across it. A 1 in front of each corner
      // but the first makes them a profile of lines.
      for (const auto& [out, side] : {std::pair{-depth, -1}, {2, -1}, {2, 1}, {-depth, 1}}) {
        const double across = side * width / 2;
        if (!corners.empty()) corners.push_back(1);
        corners.push_back((radius + out) * std::cos(slope) - across * std::sin(slope));
        corners.push_back((radius + out) * std::sin(slope) + across * std::cos(slope));
      }
      const QORBody_var groove = QORBodyBuilder::MakeShaft(container, front, ToProfile(corners), QOR2PI, "groove");
      constexpr int ofShell = 3, piece = 1, ofGroove = 3;
      // The shell has an outer, an inner and a flat ring-shaped face. The groove parts the outer
      // one in two and adds its floor and two flanks: 3 + 1 + 3 = 7.
      EXPECT_EQ(CellsOf(QORBodyBuilder::Combine(container, shell, groove, 1), 2).Size(), ofShell + piece + ofGroove);
    }
}

// Their sides have many pieces that run around a common axis, and start to count their turns at different places.
TEST_F(BodyTest, PinsMadeFromEitherEndGrowTogether) {
  for (const double sense : {1.0, -1.0})
    for (double turn = -3; turn <= 3; turn += 0.75) {
      SCOPED_TRACE(std::to_string(sense) + " " + std::to_string(turn));
      const QORMathVector across(std::cos(turn), std::sin(turn), 0);
      // The upper pin starts at z = 10 and grows up, or at z = 20 and grows down, and fills the
      // same space. The direction across, where its circle starts, moves with turn.
      const QORMathPlane base({0, 0, sense > 0 ? 10.0 : 20.0}, across, Cross(QORMathVector(0, 0, sense), across));
      const QORBody_var lower = QORBodyBuilder::MakePad(container, {}, {5, 0, 0, 5}, 10, "lower"),
                        upper = QORBodyBuilder::MakePad(container, base, {5, 0, 0, 5}, 10, "upper"),
                        slot = QORBodyBuilder::MakeBox(container, {-1, -9, -1}, 2.3, 18, 30, "slot");
      EXPECT_EQ(CellsOf(QORBodyBuilder::Combine(container, lower, upper, 0), 2).Size(), 3);

      // The slot parts the lower one, which the upper one holds together, until the slot goes through that, too.
      const QORBody_var held = QORBodyBuilder::Combine(container, QORBodyBuilder::Combine(container, lower, slot, 1),
                                                       upper, 0),
                        parted = QORBodyBuilder::Combine(container, held, slot, 1);
      double low, high;
      QORCreateDirBodyExtremum(parted, QORMathVector(1, 0, 0), {}, low, high);
      // Still 10 wide, so neither half was lost. Each half has a round side, a flat one, a top and
      // a bottom, which makes 8 faces.
      EXPECT_NEAR(high - low, 10, 1e-6);
      EXPECT_EQ(CellsOf(parted, 2).Size(), 8);
    }
}

// A slanting pocket and a bore part the side of a pin: one piece of it has others at both ends of its turn.
TEST_F(BodyTest, ASideThatRunsRoundMoreThanOnceKeepsItsSeams) {
  // The directions in which the tools run. Each pad takes the cross product with its first axis as
  // the second, so that the normal of its plane points the way of the tool.
  const QORMathVector intoPocket(0.4, -0.9, -0.1), alongPocket(-0.9, -0.4, 0);
  const QORMathVector intoBore(-0.5, 0.7, 0.5), acrossBore(0, -0.5, 0.7);
  const QORBody_var pin = QORBodyBuilder::MakePad(container, {}, {5, 0, 0, 10}, 30, "pin"),
                    pocket = QORBodyBuilder::MakePad(container,
                                                     {{10, -0.2, 7.8}, alongPocket, Cross(intoPocket, alongPocket)},
                                                     {0, 0, 1, 11.5, 0, 1, 11.5, 18.1, 1, 0, 18.1}, 9.5, "pocket"),
                    bore = QORBodyBuilder::MakePad(container,
                                                   {{30.6, -31.2, -6.9}, acrossBore, Cross(intoBore, acrossBore)},
                                                   {5, 0, 0, 6.7}, 80, "bore");
  const QORBody_var body =
      QORBodyBuilder::Combine(container, QORBodyBuilder::Combine(container, pin, pocket, 1), bore, 1);
  Cells side;
  body->FindCells("pin.1", side);
  EXPECT_EQ(side.Size(), 3);
  for (const QOREdge_var edge : CellsOf(body, 1)) {
    Cells faces;
    edge->ListBoundedCells(nullptr, faces);
    // Locate gives 0 for a face that isn't in the list. An edge between two pieces of the pin's
    // side has to be a seam, and no other edge may be one.
    const bool isWithinSide = faces.Size() == 2 && side.Locate(faces[1]) && side.Locate(faces[2]);
    EXPECT_EQ(edge->GetSmoothness() == QOREdge::Seam, isWithinSide) << edge->GetLabel();
  }
}

TEST_F(BodyTest, ARingHasTwoOutlinesFromEverySide) {
  const QORBody_var ring = Shaft({5, 10, 0, 2});
  // Neither edge-on nor straight along the axis: at a tilt of 0 the torus shows four outlines, as
  // the table of the first test has it.
  for (const double tilt : {0.1, 0.3, 0.5, 0.8, 1.2})
    for (double turn = 0; turn < QOR2PI; turn += 0.5) {
      const QORMathVector view(std::cos(tilt) * std::cos(turn), std::sin(tilt), std::cos(tilt) * std::sin(turn));
      EXPECT_EQ(CellsOf(QORCreateTopReflectLine(container, ring, view), 1).Size(), 2) << tilt << " " << turn;
    }
}

TEST_F(BodyTest, PartOfATurnHasTheOutlinesOfTheWholeThatLieOnIt) {
  for (const double top : {5.0, 2.0, 0.0}) {  // a cylinder, and cones with and without an end
    // The wall is the second step of the profile, hence shaft.2. A cone that ends in a point is on
    // the axis already and needs no line across its top.
    QORRawColldouble profile{0, 0, 1, 5, 0, 1, top, 10};
    if (top > 0) profile.Append(QORRawColldouble{1, 0, 10});
    const QORBody_var whole = Shaft(profile);
    for (const double part : {0.7, QORPI, 5.0}) {
      const QORFace_var wall = FaceOf(Shaft(profile, part), "shaft.2");
      ASSERT_TRUE(wall);
      const QORBody_var alone = QORDynCreateShellBody(container, {wall});
      const QORSurParam start = wall->GetLimits().GetLow(), end = wall->GetLimits().GetHigh();
      // Drops the part along y, the axis of the shafts, so that comparing two such vectors
      // compares places around the axis.
      const auto fromAxis = [](const QORMathPoint& point) { return QORMathVector(point.x, 0, point.z); };
      const QORMathVector middle = fromAxis(wall->GetSurface()->EvalPoint({(start.u + end.u) / 2, start.v}));
      int found = 0;
      for (const double tilt : {0.0, 0.2})
        for (double turn = 0.1; turn < QOR2PI; turn += 0.4) {
          const QORMathVector view(std::cos(tilt) * std::cos(turn), std::sin(tilt), std::cos(tilt) * std::sin(turn));
          int expected = 0;
          double length = 0;
          for (const QOREdge_var side : CellsOf(QORCreateTopReflectLine(container, whole, view), 1)) {
            const QORCurve_var curve = side->GetTrimmedCurve();
            const QORCrvLimits ends = curve->GetLimits();
            const QORMathVector there = fromAxis(curve->EvalPoint(0.5 * (ends.GetLow() + ends.GetHigh())));
            // The wall covers part / 2 to either side of its middle. Outlines of the whole shaft
            // beyond that don't lie on it.
            if (there.GetAngleTo(middle) > part / 2) continue;
            ++expected;
            length += ends.GetHigh().GetParam() - ends.GetLow().GetParam();
          }
          const QORBody_var sides = QORCreateTopReflectLine(container, alone, view);
          EXPECT_EQ(CellsOf(sides, 1).Size(), expected) << top << " " << part << " " << turn;
          EXPECT_NEAR(Length(sides), length, 1e-6) << top << " " << part << " " << turn;
          found += expected;
        }
      // A view that meets no outline compares 0 with 0, so at least one of them has to find
      // something.
      EXPECT_GT(found, 0);
    }
  }
}

// A bore across a shaft, from which a box takes a corner away.
TEST_F(BodyTest, OutlinesOfACutBoreEndWhereItsWallEnds) {
  const QORMathPlane upright({0, 0, 0}, QORMathVector(1, 0, 0), QORMathVector(0, 0, 1));
  const QORBody_var shaft =
      QORBodyBuilder::MakeShaft(container, upright, {0, 17, 1, 4, 17, 4, 2, 5, 21, 4, 25, 1, 0, 25}, QOR2PI, "shaft");
  const QORMathVector along(std::cos(0.6826), std::sin(0.6826), 0), up(0, 0, 1);
  const double radius = 2.5972;
  const QORMathPoint start(0, 0, 21.006);
  const QORBody_var bore =
      QORBodyBuilder::MakeCylinder(container, {start, Cross(up, along), up, along}, radius, 20, "bore");
  const QORBody_var bored = QORBodyBuilder::Combine(container, shaft, bore, 1);
  const QORBody_var box = QORBodyBuilder::MakeBox(container, {-7.52, -0.02, 15.9}, 10.754, 8.167, 8.07, "box");
  const QORFace_var wall = FaceOf(QORBodyBuilder::Combine(container, bored, box, 1), "bore.1");
  ASSERT_TRUE(wall);
  // The expected length comes without the outline operator. Seen sideways, the bore has one line
  // at its top and one at its bottom; both are walked in steps of 0.05, and what lies on the wall
  // is added up.
  double wanted = 0;
  constexpr double step = 0.05;
  // The box ends at x = -7.52 + 10.754 = 3.234, which along the bore is 3.234 / cos(0.6826), or
  // about 4.17.
  for (double place = 4 + step / 2; place < 5; place += step)  // the box takes what is nearer
    for (const double way : {radius, -radius})
      if (QORCellPlace::GetDistance(start + place * along + way * up, wall) < 1e-4) wanted += step;
  EXPECT_GT(wanted, 0);
  const QORBody_var alone = QORDynCreateShellBody(container, {wall});
  // Each of the two lines may be off by one step.
  EXPECT_NEAR(Length(QORCreateTopReflectLine(container, alone, Cross(along, up))), wanted, 2 * step);
}

TEST_F(BodyTest, SectionEdgesTellTheFaceThatTheyCut) {
  const QORBody_var plate = Plate().Build(container);
  const QORMathPlane along({0, 0, 20}, QORMathVector(1, 0, 0), QORMathVector(0, 1, 0));
  std::string cut;
  for (const QOREdge_var edge : CellsOf(QORDynCreateIntersectionSurBody(container, along, plate), 1)) {
    const QORFace_var face = edge->GetCutFace();
    ASSERT_TRUE(face);
    const QORMathPoint point = PlaceOf(edge);
    const QORBody_var alone = QORDynCreateShellBody(container, {face});
    // The middle of the edge must fall on the face that it names, and this body holds nothing but
    // that face.
    EXPECT_EQ(QORCreateTopProject(point, alone, nullptr), 1) << face->GetDesignation();
    cut += face->GetLabel() + " ";
  }
  EXPECT_NE(cut.find("half.1"), std::string::npos) << cut;
  EXPECT_FALSE(QOREdge_var(CellsOf(plate, 1)[1])->GetCutFace());
}

TEST_F(BodyTest, PiecesOfOneSurfaceOrCurveKnowTheWhole) {
  // A slot cuts the cylinder's side in two.
  const QORBody_var cylinder = QORBodyBuilder::MakeCylinder(container, QORMathAxis(), 5, 40, "side");
  const QORBody_var wall = QORBodyBuilder::MakeBox(container, {-10, -1, -5}, 20, 2, 50, "slot");
  const QORBody_var halves = QORBodyBuilder::Combine(container, cylinder, wall, 1);
  Cells sides;
  halves->FindCells("side.1", sides);
  ASSERT_EQ(sides.Size(), 2);
  QORSurLimits whole;
  for (const QORFace_var side : sides) {
    const QORSurface_var surface = side->GetSurface();
    EXPECT_TRUE(surface->GetLimits().Contains(side->GetLimits(), 1e-9));
    whole.SetToUnion(side->GetLimits());
  }
  // Half the slot is 1 thick, so at radius 5 it takes asin(1 / 5) to either side.
  const double gap = 2 * std::asin(0.2);  // what the slot takes away
  const QORSurLimits limits = QORFace_var(sides[1])->GetSurface()->GetLimits();
  // The surface spans both halves and the gap between them, but leaves the other gap out: 2 pi
  // less one gap.
  EXPECT_NEAR(limits.GetHigh().GetU() - limits.GetLow().GetU(), QOR2PI - gap, 1e-9);
  EXPECT_NEAR(limits.GetHigh().GetV() - limits.GetLow().GetV(), 40, 1e-9);

  // So does the copy of one of them.
  const QORFace_var copy = QORCloneManager::Copy(sides[1], container);
  EXPECT_TRUE(copy->GetSurface()->GetLimits().Contains(whole, 1e-9));

  // A free-form edge that is cut stays on one curve, whose limits cover its pieces.
  const QORBody_var wave =
      QORBodyBuilder::MakePad(container, front, {0, 0, 4, 3, 10, 4, 20, 2, 30, 0, 1, 30, -9, 1, 0, -9}, 5, "wave");
  // Cuts from x = 14 to 16 and from z = 2 upwards, through the edge at z = 5 between the spline
  // and the end of the pad, which is wave.1|wave.5.
  const QORBody_var notch = QORBodyBuilder::MakeBox(container, {14, -3, 2}, 2, 20, 20, "notch");
  Cells edges;
  QORBodyBuilder::Combine(container, wave, notch, 1)->FindCells("wave.1|wave.5", edges);
  ASSERT_EQ(edges.Size(), 2);
  const QOREdge_var first = edges[1], second = edges[2];
  EXPECT_TRUE(first->GetCurve() == second->GetCurve());
  for (const QOREdge_var edge : edges) {
    QORCrvParam start, end;
    edge->GetEnds(start, end);
    EXPECT_GE(start.GetParam(), edge->GetCurve()->GetLimits().GetLow().GetParam());
    EXPECT_LE(end.GetParam(), edge->GetCurve()->GetLimits().GetHigh().GetParam());
    EXPECT_LT(end.GetParam() - start.GetParam(), QORCrvParam(first->GetCurve()->GetLimits().GetHigh()).GetParam());
  }
}

TEST_F(BodyTest, FacesTellWhereTheMaterialIs) {
  const QORMathTransformation mirror({{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {0, 0, 0});
  const QORBody_var box = QORBodyBuilder::MakeBox(container, {0, 0, 0}, 10, 20, 30, "box");
  struct Case {
    const char* what;
    QORBody_var body;
    QORMathPoint inside;
  };
  // These bodies are convex, so an outward normal points away from a point inside at each face.
  // The clockwise profile, the pad downwards and the mirror image are the cases where faces could
  // come out turned round.
  const Case convex[] = {
      {"box", box, {5, 10, 15}},
      {"mirrored box", QORTransfoManager::Copy(box, mirror, container), {-5, 10, 15}},
      {"pad downwards", QORBodyBuilder::MakePad(container, front, {5, 0, 0, 4}, -6), {0, 0, -3}},
      {"clockwise profile", QORBodyBuilder::MakePad(container, front, {0, 0, 1, 0, 9, 1, 9, 0}, 6), {2, 2, 3}},
      {"cone", Shaft({0, 0, 1, 5, 0, 1, 2, 10, 1, 0, 10}), {0, 5, 0}},
      {"half a cylinder", Shaft({0, 0, 1, 5, 0, 1, 5, 10, 1, 0, 10}, QORPI), {0, 5, -1}},
      {"ball", Shaft({0, -5, 2, 5, 0, 0, 5}), {0, 0, 0}},
      {"cut box",
       QORBodyBuilder::Combine(container, box, QORBodyBuilder::MakeBox(container, {5, -1, -1}, 99, 99, 99), 1),
       {2, 10, 15}},
  };
  for (const Case& each : convex) {
    EXPECT_GE(CellsOf(each.body, 2).Size(), 1) << each.what;
    for (const QORFace_var face : CellsOf(each.body, 2)) {
      int orientation;
      const QORSurface_var surface = face->GetSurface(&orientation);
      const QORSurLimits limits = face->GetLimits();
      const double u = (limits.GetLow().GetU() + limits.GetHigh().GetU()) / 2 + 0.01,
                   v = (limits.GetLow().GetV() + limits.GetHigh().GetV()) / 2 + 0.01, step = 1e-4;
      const QORMathPoint at = surface->EvalPoint({u, v});
      // Made from two short chords along u and v. Its sense depends on how the surface is
      // parametrized, which is why orientation has to come in below.
      const QORMathVector normal =
          Cross(surface->EvalPoint({u + step, v}) - at, surface->EvalPoint({u, v + step}) - at);
      EXPECT_GT(normal * (at - each.inside) * orientation, 0) << each.what << " " << face->GetLabel();
    }
  }
  // A part of a turn has caps.
  EXPECT_TRUE(FaceOf(convex[5].body, "shaft.0") && FaceOf(convex[5].body, "shaft.5"));
}

TEST_F(BodyTest, TheSameSurfaceIsFoundWhateverItsParameters) {
  // Its first two axes are exchanged and the third points down from z = 7: the point (u, 3) of
  // this cylinder is (pi/2 - u, 4) on the plain one, and map has to lead there.
  const QORMathAxis turned({0, 0, 7}, {0, 1, 0}, {1, 0, 0}, {0, 0, -1});
  const QORSurface_var one = container->CreateCylinder(QORMathAxis(), 5, 0, 10, 0, QOR2PI);
  const QORSurface_var other = container->CreateCylinder(turned, 5, 0, 10, 0, QOR2PI);
  QORMathTransformation2D map;
  ASSERT_EQ(IsSameSurface(one, other, map), 1);
  for (const double u : {0.0, 1.0, 4.0}) {
    const QORMathPoint2D there = map * QORMathPoint2D(u, 3);
    EXPECT_NEAR(one->EvalPoint({there.x, there.y}).DistanceTo(other->EvalPoint({u, 3})), 0, 1e-9);
  }
  EXPECT_EQ(IsSameSurface(one, container->CreateCylinder(turned, 6, 0, 10, 0, QOR2PI), map), 0);
  EXPECT_EQ(IsSameSurface(one, container->CreatePlane(front), map), 0);
}

TEST_F(BodyTest, FilletsOfAShaftHaveTheRadiusOfTheirArc) {
  constexpr double radius = 6, foot = 5;
  // The points at 30 and 60 degrees on a circle about (centre, foot). The arc starts at 0 degrees
  // and goes through the first to the second; it is step 3 of the profile, hence shaft.3.
  const double x = radius * std::sqrt(0.75), y = radius / 2;
  for (const double centre : {10, 0, 2}) {  // a torus, a ball, and an arc whose circle reaches over the axis
    const QORBody_var shaft = QORBodyBuilder::MakeShaft(container, front,
                                                        {0, 0, 1, centre + radius, 0, 1, centre + radius, foot, 3,
                                                         centre + x, foot + y, centre + y, foot + x, 1, 0, foot + x},
                                                        QOR2PI, "shaft");
    const QORFilletSurface_var fillet = FaceOf(shaft, "shaft.3")->GetSurface();
    ASSERT_TRUE(fillet) << centre;
    EXPECT_NEAR(fillet->GetRadius(), radius, 1e-9) << centre;
  }
}

TEST_F(BodyTest, CellsKnowTheirNeighbours) {
  // A plate with one rounded corner.
  const double c = 5 * (1 - std::sqrt(0.5));
  // The corner is an arc about (15, 5) with radius 5; its middle is at 45 degrees, about 1.46 from
  // either side.
  const QORBody_var plate = QORBodyBuilder::MakePad(
      container, front, {0, 0, 1, 20, 0, 1, 20, 5, 3, 20 - c, 10 - c, 15, 10, 1, 0, 10}, 4, "plate");
  const QORFilletSurface_var fillet = FaceOf(plate, "plate.3")->GetSurface();
  ASSERT_TRUE(fillet);
  EXPECT_NEAR(fillet->GetRadius(), 5, 1e-9);
  EXPECT_STREQ(fillet->GetReferenceSurface()->IsA(), "QORCylinder");

  // -1 stands for an edge that wasn't found. Of the answers expected below, 0 is a sharp edge, 1 a
  // smooth one and 2 a seam.
  const auto smoothness = [&](const QORBody_var& body, const char* label) {
    Cells edges;
    body->FindCells(label, edges);
    return edges.Size() ? QOREdge_var(edges[1])->GetSmoothness() : -1;
  };
  const QORBody_var cylinder = QORBodyBuilder::MakeCylinder(container, QORMathAxis(), 5, 10, "c");
  EXPECT_EQ(smoothness(plate, "plate.1|plate.2"), 0);
  EXPECT_EQ(smoothness(plate, "plate.2|plate.3"), 1);
  EXPECT_EQ(smoothness(cylinder, "c.1|"), 2);

  // The border of faces that adjoin runs around them all; a seam is no border.
  Cells border, common;
  QORMfTopoServices::GetBoundaryCells({FaceOf(plate, "plate.2"), FaceOf(plate, "plate.3")}, border);
  // Each face has four edges, and the one that they share drops out on both sides: 8 - 2 = 6.
  EXPECT_EQ(border.Size(), 6);
  QORMfTopoServices::GetCommonNeighbors(FaceOf(plate, "plate.2"), FaceOf(plate, "plate.3"), common);
  ASSERT_EQ(common.Size(), 1);
  Cells faces, ofCylinder, loop;
  QOREdge_var(common[1])->ListBoundedCells(nullptr, faces);
  EXPECT_EQ(faces.Size(), 2);
  QORMfTopoServices::GetBoundaryCells({FaceOf(cylinder, "c.1")}, ofCylinder);
  EXPECT_EQ(ofCylinder.Size(), 2);

  const QORBody_var pierced = QORBodyBuilder::Combine(
      container, plate, QORBodyBuilder::MakeCylinder(container, {{5, 5, -1}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, 2, 9),
      1);
  FaceOf(pierced, "plate.0")->ListLoopEdges(1, loop);
  EXPECT_EQ(loop.Size(), 5);
  // ListLoopEdges adds to the list that it gets: five edges around the outside, then the circle of
  // the hole. There is no third loop, so the last call adds nothing.
  FaceOf(pierced, "plate.0")->ListLoopEdges(2, loop);
  EXPECT_EQ(loop.Size(), 6);
  FaceOf(pierced, "plate.0")->ListLoopEdges(3, loop);
  EXPECT_EQ(loop.Size(), 6);
}

TEST_F(BodyTest, PointsFallOnFacesAndBodiesEndWhereTheyEnd) {
  const QORBody_var body = QORBodyBuilder::MakeCylinder(container, QORMathAxis(), 5, 10, "c");
  const QORBody_var side = QORDynCreateShellBody(container, {FaceOf(body, "c.1")});
  const QORBody_var top = QORDynCreateShellBody(container, {FaceOf(body, "c.2")});
  const QORMathDirection z(0, 0, 1);
  // The answer is 1 when the point falls on the body and 0 when it doesn't. With a direction it
  // moves along that line in either sense; with null it drops square to the face, so a point above
  // the height of 10 misses the side.
  EXPECT_EQ(QORCreateTopProject({1, 1, 99}, top, &z), 1);
  EXPECT_EQ(QORCreateTopProject({5, 0, -9}, top, &z), 1);  // on its border, against the direction
  EXPECT_EQ(QORCreateTopProject({5.1, 0, 0}, top, &z), 0);
  EXPECT_EQ(QORCreateTopProject({9, 9, 5}, side, nullptr), 1);
  EXPECT_EQ(QORCreateTopProject({9, 9, 11}, side, nullptr), 0);

  double low, high;
  const QORMathDirection slanted(1, 0, 1);
  ASSERT_EQ(QORCreateDirBodyExtremum(body, slanted, {1, 0, 0}, low, high), 1);
  // Measured from (1, 0, 0) along (1, 0, 1) / sqrt(2): the point (-5, 0, 0) gives -6 and (5, 0,
  // 10) gives 4 + 10 = 14 before the division.
  EXPECT_NEAR(low, -6 / std::sqrt(2.0), 1e-7);
  EXPECT_NEAR(high, 14 / std::sqrt(2.0), 1e-7);
}

TEST_F(BodyTest, LooseEdgesBecomeWires) {
  // Given in disorder, one of them against the others' sense.
  const QORMathPoint corners[] = {{0, 0, 0}, {10, 0, 0}, {10, 5, 0}, {3, 9, 0}};
  const auto edge = [&](int from, int to) {
    return QORBodyBuilder::MakeEdge(container, container->CreateLine(corners[from], corners[to]));
  };
  const QOREdge_var first = edge(0, 1), second = edge(2, 1), third = edge(2, 3);
  const QORBody_var body = container->CreateBody();
  QORPGMCreateTopCreateDomains(body, {third, first, second});
  ASSERT_EQ(body->GetDomainCount(), 1);
  const QORDomain_var wire = body->GetDomain(1);
  EXPECT_EQ(wire->GetDimension(), 1);
  ASSERT_EQ(wire->GetCellCount(), 3);
  // The edge that touches both others has to be in the middle, whatever the order they were given
  // in.
  EXPECT_TRUE(wire->GetCell(2) == second);
  EXPECT_EQ(wire->GetOrientation(second), 1);
  EXPECT_EQ(CellsOf(body, 1).Size(), 3);

  const QORCurve_var one = QORPGMCreateTopCleanCrvOperator(container, body);
  ASSERT_TRUE(one);
  // 10 and 5 for the first two edges and, from (10, 5) to (3, 9), sqrt(49 + 16).
  const double length = QORDynCreateMassProperties1D(one, one->GetLimits().GetLow(), one->GetLimits().GetHigh());
  EXPECT_NEAR(length, 15 + std::sqrt(65.0), 1e-6);

  // Two arcs become one free-form curve, which still knows its circle.
  const QORBody_var round = container->CreateBody();
  // The arcs run from 0 to 1 and from 1 to 3 on one circle, so they meet at 1.
  QORPGMCreateTopCreateDomains(round, {QORBodyBuilder::MakeEdge(container, container->CreateCircle(5, front, 0, 1)),
                                       QORBodyBuilder::MakeEdge(container, container->CreateCircle(5, front, 1, 3))});
  const QORCurve_var arc = QORPGMCreateTopCleanCrvOperator(container, round);
  EXPECT_STREQ(arc->IsA(), "QORCurve");
  const auto form = arc->GetMathForm();
  const auto* circle = dynamic_cast<const QORMathCircle*>(form.get());
  ASSERT_TRUE(circle);
  EXPECT_NEAR(circle->GetRadius(), 5, 1e-9);
  EXPECT_NEAR(circle->GetCenter().DistanceTo({0, 0, 0}), 0, 1e-9);

  body->CreateDomain(1)->AddCell(
      QORBodyBuilder::MakeEdge(container, container->CreateLine(QORMathPoint(50, 0, 0), QORMathPoint(60, 0, 0))));
  EXPECT_FALSE(QORPGMCreateTopCleanCrvOperator(container, body));
}

// Dimensions between drawn elements, while a draughtsman deletes, mirrors and copies those.
#include <cmath>
#include <random>

#include "host/drawing/axis_lines.h"
#include "host/features/copy_paste.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn_scene.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/sketch/plan_scene.h"

namespace {

// Makes dimensions between drawn elements, edits those elements, and checks that the values follow
// or that the dimensions are marked. DrawnEdits holds two lines and a mirror for single edits with
// known results. MeasuredEnds plays random edits and keeps a model of its own beside the drawings,
// against which it compares after each step. CopiedCentreLines pastes lines that are tied to a
// plate into other views and sheets. Values are read after an update of the container, so an edit
// needs none of its own.
class DrawnEdits : public DimensionCreation {
 protected:
  // A failed ASSERT leaves this function only, so the calling test goes on with its next
  // expectation.
  static void Expect(const QORIDrwDimDimension_var& dimension, double value, const char* when) {
    ASSERT_TRUE(dimension) << when;
    QORUpdateContainer(QORISpecObject_var(dimension)->GetFeatContainer());
    EXPECT_FALSE(IsMarked(dimension)) << when;
    EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6) << when;
  }
  // From the level line up to the end of the upright one.
  Dimension MeasureHeight() const {
    // The level line lies at 40 and the upright one is picked right at its end, at 50, so the
    // value is 10.
    const double place[] = {120, 45};
    return Create(DrwDimDistance, {{level, {30, 40}}, {upright, {100, 50}}}, place);
  }

  const QORISpecObject_var level = scene.Line({10, 40}, {80, 40}), upright = scene.Line({100, 0}, {100, 50});
  // Takes x to -x about the origin: what stood at 60 stands at -60, and a distance keeps its
  // value.
  const QORMathTransformation2D mirror{{{-1, 0}, {0, 1}}, {}};
};

// Copies both lines with their dimension, moves just the copied upright line, and expects the
// copied dimension to follow while the original stays.
TEST_F(DrawnEdits, ACopyFollowsTheLineWhoseEndWasCopiedWithIt) {
  const Dimension height = MeasureHeight();
  const Scene other;
  for (const auto& [where, target] : {std::pair("the same view", scene.view), {"another drawing", other.view}}) {
    ASSERT_EQ(QORClipboard::Copy({level, upright, height.feature}), S_OK);
    // The list counts from 1 and keeps the order of the copied objects: the level line, the
    // upright one, then the dimension.
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(target);
    ASSERT_GE(pasted.Size(), 3);
    Expect(pasted[3], 10, where);
    // The end of the copied line goes from 50 to 55, over a level line that stays at 40: 15. A
    // copy that still held the original line would stay at 10.
    QORSketchServices::Transform(pasted[2], QORMathTransformation2D({}, {0, 5}));
    Expect(pasted[3], 15, where);
    Expect(height.dimension, 10, "the original");
  }
}

// Its ends have changed places, and nothing else.
TEST_F(DrawnEdits, StayAsTheyAreWhenALineIsDrawnAnewFromItsOtherEnd) {
  // Rises 40 over a length of 40 from the left end of the level line, hence the angle of a quarter
  // of pi below.
  const QORISpecObject_var slanting = scene.Line({10, 40}, {50, 80});
  const double place[] = {60, 50}, foot[] = {100, 0}, top[] = {100, 50}, higher[] = {100, 55}, left[] = {10, 40},
               right[] = {80, 40};
  const Dimension height = MeasureHeight(),
                  angle = Create(DrwDimAngle, {{level, {60, 40}}, {slanting, {40, 70}}}, place);
  const QORIDrwLeader_var leader = WriteNote(scene.view, {100, 45}, upright);
  const auto expect = [&](double value, double tip, const char* when) {
    Expect(height.dimension, value, when);
    Expect(angle.dimension, QORPI / 4, when);
    EXPECT_LT(leader->GetPoint(1).DistanceTo({100, tip}), 1e-6) << when;
  };
  expect(10, 45, "made");
  // The same two points in the opposite order. Whoever remembers the second end by its number
  // would now measure from the foot at 0.
  QORSketchServices::SetLine(upright, top, foot);
  QORSketchServices::SetLine(level, right, left);
  expect(10, 45, "drawn anew");
  // The upper end goes to 55: the height becomes 55 - 40 = 15, and the tip of the leader 55 - 5 =
  // 50. From the foot, the tip would have stayed at 45.
  QORSketchServices::SetLine(upright, higher, foot);
  expect(15, 50, "and longer");
}

// A row is chained from end to end.
TEST_F(DrawnEdits, ARowIsMarkedWhereOneOfItsLinesIsDeleted) {
  std::vector<QORISpecObject_var> lines;
  // The upper ends, which are measured, stand at 5, 35, 65 and 95, so each member of the row has
  // the value 30.
  for (const double x : {0, 30, 60, 90}) lines.push_back(scene.Line({x, 100}, {x + 5, 150}));
  QORIDrwDimSystem_var row;
  std::vector<Dimension> members;
  for (int i : {0, 1, 2}) {
    const double x = 30 * i + 5, place[] = {x + 15, 170};
    members.push_back(
        Create(DrwDimDistance, {{lines[i], {x, 150}}, {lines[i + 1], {x + 30, 150}}}, place, DrwDimXMeasure));
    QORDimSystemDefinition definition;
    definition.SystemType = DimSystemChained;
    QORIDrwDimDimension_var member;
    // The first member founds the system, and the later ones are added to it.
    if (row)
      EXPECT_EQ(row->AddDimension(members[i].dimension, member.Receive(), nullptr, 0, 1), S_OK);
    else
      row = QORDrwDimSystemFactory(scene.view).CreateDimSystem(members[i].dimension, definition);
  }
  QORIDrwDimSystemMdl_var(row)->ReleaseMembersUpdate();
  const auto expect = [&](bool isLost, const char* when) {
    QORUpdateContainer(scene.GetContainer());
    for (int i : {0, 1, 2}) {
      // The deleted line is measured by members 1 and 2, while member 0 lies between the first two
      // lines. The marked ones go on showing their last value, 30.
      EXPECT_EQ(members[i].IsMarked(), isLost && i > 0) << when << ", member " << i;
      EXPECT_NEAR(members[i].GetValue(), 30, 1e-6) << when << ", member " << i;
    }
  };
  expect(false, "made");
  {
    // The braces end the step before anything is undone, so that the deletion is complete as one
    // step.
    const Step step;
    QORDeleteFeature(lines[2]);
  }
  expect(true, "deleted");
  QORUndoManager::Undo();
  expect(false, "undone");
}

// An arc has its side also where it just ends there: the rounded end of a slot, and a rounded corner.
TEST_F(DrawnEdits, ReachTheSideOfAnArcThatEndsThere) {
  constexpr double centre[] = {0, 0}, radius = 30, gap = 10, nearEnd = 0.1;
  for (const auto& [start, end] : {std::pair(-90, 90), {0, 180}, {90, 270}, {0, 90}, {30, 210}})
    for (const bool isAtStart : {true, false}) {
      // The pick lies 0.1 radians inside the arc, 3 along a radius of 30. It is near the end but
      // not on it, so that the side of the arc is meant.
      const double from = start * QORDegreeToRadian, to = end * QORDegreeToRadian, at = isAtStart ? from : to,
                   picked = isAtStart ? from + nearEnd : to - nearEnd;
      const auto getPoint = [](double radians, double distance) {
        return QORMathPoint2D(distance * std::cos(radians), distance * std::sin(radians));
      };
      const QORMathPoint2D beside = getPoint(at, radius + gap), place(100, 100);
      // At a right angle to the radius, so that the line only comes close to the circle at the end
      // of the arc. For the end at 90 degrees the line is level at 40, 10 above the top at 30.
      const QORMathVector2D along(-20 * std::sin(at), 20 * std::cos(at));
      const QORISpecObject_var arc = QORI2DWFFactory_var(scene.view)->CreateCircle(centre, radius, from, to),
                               line = scene.Line(beside - along, beside + along);
      SCOPED_TRACE(testing::Message() << "arc from " << start << " to " << end << " degrees");
      Expect(Create(DrwDimDistance, {{arc, getPoint(picked, radius)}, {line, beside}}, &place.x).dimension, gap,
             isAtStart ? "at its start" : "at its end");
    }
}

// The arc is moved and cut at once, so that it ends before the side that was measured: the circle keeps its own.
TEST_F(DrawnEdits, StayOnTheSideOfACircleWhenAnArcLosesIts) {
  constexpr double radius = 100, reach = 0.5, cut = 0.35, rim = 20, centre[] = {0, 0};
  const QORMathPoint2D place(0, 150), side(radius, 0);
  for (const double shift : {40, -40})
    for (const double picked : {-rim, rim})
      for (const bool isArcFirst : {true, false}) {
        SCOPED_TRACE(testing::Message() << "moved by " << shift << ", picked at " << picked << ", arc "
                                        << (isArcFirst ? "first" : "last"));
        const QORISpecObject_var arc = QORI2DWFFactory_var(scene.view)->CreateCircle(centre, radius, -reach, reach),
                                 circle = scene.Circle({-50, 0}, rim);
        std::vector<Pick> picks{{arc, side}, {circle, {picked - 50, 0}}};
        // Either element may be the first of the dimension, and the result must not depend on
        // that.
        if (!isArcFirst) std::swap(picks[0], picks[1]);
        const Dimension width = Create(DrwDimDistance, picks, &place.x, DrwDimXMeasure);
        // The side of the arc is at 100, and that of the circle at -50 + 20 = -30 or -50 - 20 =
        // -70: 130 or 170.
        Expect(width.dimension, 150 - picked, "made");
        // Centre, radius, start and end are set in one go, so no update sees the arc moved but
        // still whole. It runs from 0.35 to 1 now, and its side at angle 0 is gone.
        QORFields(arc).SetReals("Data", {shift, 0, radius, cut, 2 * reach});
        // The start of the arc is its rightmost point now, 100 * cos(0.35) = 93.94 from its
        // centre. Moved by 40 and picked at 20, that makes 40 + 93.94 + 50 - 20 = 163.94. Jumping
        // to the other side of the circle would change this by 40.
        Expect(width.dimension, shift + radius * std::cos(cut) + 50 - picked, "moved and cut");
      }
}

// It still has the other one.
TEST_F(DrawnEdits, GoToTheEndBesideTheSideThatAnArcHasLost) {
  constexpr double end = 5, centre[] = {0, 0}, major[] = {30, 0}, place[] = {90, 50};
  const QORMathPoint2D above(20, 100);
  const QORI2DWFFactory_var factory = scene.view;
  const QORISpecObject_var point = factory->CreatePoint(&above.x), arc = factory->CreateCircle(centre, 30, 1, end),
                           ofEllipse = factory->CreateEllipse(centre, major, 0.5);
  // The centre, the major half axis, the ratio of the axes, and the angles of start and end. The
  // half axes are 30 and 15, so the top is at 15.
  QORFields(ofEllipse).SetReals("Data", {0, 0, 30, 0, 0.5, 1, end});
  for (const auto& [curve, top] : {std::pair(arc, 30), {ofEllipse, 15}}) {
    const Dimension gap =
        Create(DrwDimDistance, {{curve, QORMathPoint2D(0, top)}, {point, above}}, place, DrwDimYMeasure);
    Expect(gap.dimension, 100 - top, "made");
    std::vector<double> data = QORFields(curve).GetReals("Data");
    // The top lies at pi / 2, about 1.571. The first two starts cut it off, and the last one
    // brings it back, so the dimension must return to it too.
    for (const double start : {1.6, 2.0, 1.0}) {
      // The start is the last but one number for the circle as well as for the ellipse, although
      // their lists differ in length.
      data[data.size() - 2] = start;
      QORFields(curve).SetReals("Data", data);
      // With a start at 2.0 the circle reaches 30 * sin(2.0) = 27.28, so the gap is 72.72. With
      // 1.0 the larger of the two angles is pi / 2, and the gap is 70 again.
      Expect(gap.dimension, 100 - top * std::sin(std::max(start, QORPI / 2)), "trimmed");
    }
  }
}

// On an ellipse that leans this need not be the one nearer to that side.
TEST_F(DrawnEdits, GoToTheHigherEndOfAnArcThatHasLostItsTop) {
  constexpr double centre[] = {0, 0}, major[] = {24, 18}, place[] = {90, 50};
  const QORMathPoint2D above(20, 100);
  const auto getPoint = [](double angle) {
    // The half axes are (24, 18) and (-9, 12): the second is the first turned by a right angle and
    // halved.
    return QORMathPoint2D(24 * std::cos(angle) - 9 * std::sin(angle), 18 * std::cos(angle) + 12 * std::sin(angle));
  };
  // The height 18 cos + 12 sin is greatest where the tangent is 12 / 18, at 0.588. The arc ends
  // 0.6 short of a full turn from there, so that just a small piece before the top is missing.
  const double top = std::atan2(12, 18), end = top - 0.6 + QOR2PI;
  const QORI2DWFFactory_var factory = scene.view;
  const QORISpecObject_var point = factory->CreatePoint(&above.x), arc = factory->CreateEllipse(centre, major, 0.5);
  QORFields(arc).SetReals("Data", {0, 0, 24, 18, 0.5, top - 0.1, end});
  const Dimension gap = Create(DrwDimDistance, {{arc, getPoint(top)}, {point, above}}, place, DrwDimYMeasure);
  Expect(gap.dimension, 100 - getPoint(top).y, "made");
  QORFields(arc).SetReals("Data", {0, 0, 24, 18, 0.5, top + 0.5, end});
  // The ends are now 0.5 after the top and 0.6 before it, at heights of 18.98 and 17.85, where the
  // top was at 21.63. The first is the higher one, though it lies 12.1 from the old top and the
  // other just 9.9. The gap is 100 - 18.98 = 81.02.
  Expect(gap.dimension, 100 - getPoint(top + 0.5).y, "trimmed");
}

// Measures from a line to the start of an arc and mirrors both. A point drawn on the same arc has
// to go along.
TEST_F(DrawnEdits, StayAtTheEndOfAnArcThatIsMirrored) {
  constexpr double centre[] = {0, 0}, radius = 30;
  const double half = radius * std::sqrt(0.5);
  const QORI2DWFFactory_var factory = scene.view;
  const QORISpecObject_var arc = factory->CreateCircle(centre, radius, QORPI / 4, 3 * QORPI / 4),
                           line = scene.Line({60, -20}, {60, 40});
  const double place[] = {40, 60}, spot[] = {radius * std::cos(1), radius * std::sin(1)};
  const QORISpecObject_var drawn = factory->CreatePointOnCurve(arc, spot);
  const Dimension gap = Create(DrwDimDistance, {{line, {60, 0}}, {arc, {half, half}}}, place);
  Expect(gap.dimension, 60 - half, "made");
  // The mirrored arc spans 45 to 135 degrees again, but the measured end has changed from the one
  // at 45 to the one at 135. A dimension that kept to the former angle would find 60 + 21.2 = 81.2
  // in place of 38.8.
  for (const QORISpecObject_var& element : {line, arc}) QORSketchServices::Transform(element, mirror);
  Expect(gap.dimension, 60 - half, "mirrored");
  QORMathPoint2D found;
  IDMPoint2D_var(drawn)->GetPointData(&found.x);
  EXPECT_NEAR(found.x, -spot[0], 1e-6) << "a point that was drawn on the arc";
}

// Its straight edge runs through the middle of the arc, from where either side of that would be as far away.
TEST_F(DrawnEdits, KeepTheHeightOfAHalfRoundFormThatIsTurnedOver) {
  constexpr double centre[] = {0, 0}, major[] = {30, 0}, place[] = {60, 20};
  const QORI2DWFFactory_var factory = scene.view;
  const QORISpecObject_var ofCircle = factory->CreateCircle(centre, 30, 0, QORPI),
                           ofEllipse = factory->CreateEllipse(centre, major, 0.5), edge = scene.Line({-30, 0}, {30, 0});
  QORFields(ofEllipse).SetReals("Data", {0, 0, 30, 0, 0.5, 0, QORPI});
  // The second one mirrors, shrinks to 0.8 and shifts at once, so a height of 30 becomes 24 and
  // one of 15 becomes 12.
  const QORMathTransformation2D upsideDown({{1, 0}, {0, -1}}, {}), smallerMirror({{-0.8, 0}, {0, 0.8}}, {200, 50});
  for (const auto& [arc, top] : {std::pair(ofCircle, 30.0), {ofEllipse, 15.0}}) {
    // Once from the arc and once from the edge, since the order of the elements must not matter.
    const Dimension height = Create(DrwDimDistance, {{arc, {0, top}}, {edge, {10, 0}}}, place),
                    fromEdge = Create(DrwDimDistance, {{edge, {10, 0}}, {arc, {0, top}}}, place);
    const struct {
      const char* what;
      std::vector<QORISpecObject_var> elements;
      QORMathTransformation2D motion;
      double factor;
    } edits[] = {{"both are turned over", {arc, edge}, upsideDown, 1},
                 {"the arc is turned over", {arc}, upsideDown, 1},
                 {"the smaller mirror image", {arc, edge}, smallerMirror, 0.8}};
    for (const auto& [what, elements, motion, factor] : edits) {
      const auto move = [&elements](const QORMathTransformation2D& by) {
        for (const QORISpecObject_var& element : elements) QORSketchServices::Transform(element, by);
      };
      move(motion);
      for (const Dimension& each : {height, fromEdge}) Expect(each.dimension, factor * top, what);
      // Takes the elements back to where they were, as the next edit counts on the original form.
      move(motion.Inverse());
      for (const Dimension& each : {height, fromEdge}) Expect(each.dimension, top, "and back");
    }
  }
}

// A line that runs into a rounded corner.
TEST_F(DrawnEdits, KeepTheirValueWhenARoundedCornerIsMirrored) {
  PlanScene plan;
  plan.view = scene.view;
  // The start point is shared by the line and the arc, as in a contour with a rounded corner. The
  // line is 20 long, from -20 to 0.
  const QORISpecObject_var foot = plan.Point({30, -20}), start = plan.Point({30, 0}), end = plan.Point({0, 30}),
                           side = plan.Join(foot, start), corner = plan.Arc(start, end, QORMathPoint2D(0, 0));
  const double place[] = {60, -10};
  const Dimension length = Create(DrwDimDistance, {{foot, {30, -20}}, {start, {30, 0}}}, place);
  Expect(length.dimension, 20, "made");
  // Line and arc are moved one after the other, though they meet in a point. The length must come
  // out as 20 again, from (-30, -20) to (-30, 0).
  for (const QORISpecObject_var& element : {side, corner}) QORSketchServices::Transform(element, mirror);
  Expect(length.dimension, 20, "mirrored");
}

// ------------------------------------------------------------------------------------------------------ Random edits

// The ends of lines, arcs and splines are dimensioned, from each other and from lines, in three views of two drawings.
class MeasuredEnds : public DimensionCreation {
 protected:
  struct Curve {
    QORISpecObject_var feature;
    QORMathPoint2D ends[2];  // where plain arithmetic has them
    // Deleted curves stay in the list, because sizes refer to them by index.
    bool isThere = true;
  };
  static constexpr int Whole = 2;  // a line that is measured square to itself, in place of one of its ends
  // What a dimension should measure: for each side the index of a curve and the number of its end,
  // or Whole.
  struct Size {
    Dimension dimension;
    std::size_t curves[2] = {};
    int ends[2] = {};
    double value = 0;
    bool isFree = false;  // it came without a curve into another view, and only keeps its value
    bool isThere = true;
  };
  // What the test believes to be in the drawings. It links by index and not by pointer, so a plain
  // copy is a complete snapshot for undo and redo.
  struct State {
    std::vector<Curve> curves;
    std::vector<Size> sizes;
  };

  // From 0 to count - 1. The count must not be 0.
  int Next(std::size_t count) { return static_cast<int>(random_() % count); }
  double Number() { return std::uniform_real_distribution(-100.0, 100.0)(random_); }
  template <class T>
  T& Any(std::vector<T>& list) {
    return list[Next(list.size())];
  }
  // A dimension needs both of its curves, unless it is free, which has none to lose.
  bool IsLost(const Size& size) const {
    return !size.isFree && !(state_.curves[size.curves[0]].isThere && state_.curves[size.curves[1]].isThere);
  }
  // From end to end, or from an end square to a whole line, which counts as endless. For a line
  // from (0, 0) to (10, 0) and an end at (3, 4) the cross product with the direction gives 4.
  double GetDistance(const Size& size) const {
    const auto at = [&](int i, int end) { return state_.curves[size.curves[i]].ends[end]; };
    for (int i : {0, 1})
      if (size.ends[i] == Whole)
        return std::abs(Cross(at(1 - i, size.ends[1 - i]) - at(i, 0), QORMathDirection2D(at(i, 1) - at(i, 0))));
    return at(0, size.ends[0]).DistanceTo(at(1, size.ends[1]));
  }

  void Draw() {
    const QORI2DWFFactory_var factory = scene.view;
    const QORMathPoint2D points[] = {{Number(), Number()}, {Number(), Number()}, {Number(), Number()}};
    // The angle lies between 0.1 and 5.1, less than a full turn, so an arc has two separate ends.
    // The radius lies between 10 and 110.
    const double start = Number(), angle = 0.1 + std::abs(Number()) / 20, radius = 10 + std::abs(Number());
    const int kind = Next(3);
    Curve curve{kind == 0   ? factory->CreateLine(&points[0].x, &points[1].x)
                : kind == 1 ? factory->CreateCircle(&points[0].x, radius, start, start + angle)
                            : factory->CreateSpline(3, &points[0].x),
                {}};
    // Only here are the ends read from the curve. From then on Move calculates them, which keeps
    // the model independent of what it checks.
    IDMCurve2D_var(curve.feature)->GetEndPoints(&curve.ends[0].x, &curve.ends[1].x);
    state_.curves.push_back(curve);
  }
  // Nothing happens where the dimension wouldn't measure the picked ends, but the side of an arc.
  void Measure() {
    Size size;
    std::vector<Pick> picks;
    for (int i : {0, 1}) {
      size.curves[i] = Next(state_.curves.size());
      const Curve& curve = state_.curves[size.curves[i]];
      // Dimensions are made in the first view, so curves that were pasted elsewhere are left out.
      if (!curve.isThere || !IsIn(curve.feature, scene.view)) return;
      size.ends[i] = Next(2);
      picks.push_back({curve.feature, curve.ends[size.ends[i]]});
    }
    if (size.curves[0] == size.curves[1]) return;
    const double place[] = {Number(), Number()};
    size.dimension = Create(DrwDimDistance, picks, place);
    if (!size.dimension.feature) return;
    const QORICst_var constraint = size.dimension.dimension->GetDimCst();
    bool isKnown = true;
    for (int i : {0, 1}) {
      // The dimension may have taken the whole line though its end was picked, and the model
      // follows that choice. Anything but a line or a point makes the dimension unknown to
      // GetDistance, and it is deleted below.
      const QORBaseUnknown_var element = constraint->GetElement(i + 1);
      if (IDMLine2D_var(element)) size.ends[i] = Whole;
      isKnown = isKnown && (IDMLine2D_var(element) || IDMPoint2D_var(element));
    }
    size.value = GetDistance(size);
    if (isKnown && size.ends[0] + size.ends[1] < 2 * Whole && std::abs(size.dimension.GetValue() - size.value) < 1e-6)
      state_.sizes.push_back(size);
    else
      QORDeleteFeature(size.dimension.feature);
  }
  void Move() {
    Curve& curve = Any(state_.curves);
    if (!curve.isThere) return;
    const QORMath2x2Matrix turn = QORMath2x2Matrix::Rotation(Number()), mirror({-1, 0}, {0, 1});
    // Half of the moves also mirror, which turns the direction of an arc round and so tests
    // whether its ends are mixed up.
    const QORMathTransformation2D way(Next(2) ? turn : turn * mirror, {Number(), Number()});
    QORSketchServices::Transform(curve.feature, way);
    // The same motion for the model as for the feature, or the next Check would fail.
    for (QORMathPoint2D& end : curve.ends) end = way * end;
  }
  void Delete() {
    // Two times out of three a dimension is deleted, otherwise a curve. Dimensions of a deleted
    // curve keep their entries, and IsLost tells that they should be marked.
    if (Next(3) && !state_.sizes.empty()) {
      Size& size = Any(state_.sizes);
      // Clears the flag and deletes only if it was set, so an entry that is chosen again isn't
      // deleted twice.
      if (std::exchange(size.isThere, false)) QORDeleteFeature(size.dimension.feature);
    } else {
      Curve& curve = Any(state_.curves);
      if (std::exchange(curve.isThere, false)) QORDeleteFeature(curve.feature);
    }
  }

  static bool IsIn(const QORBaseUnknown_var& element, const QORIView_var& view) {
    return QORIDrwEltInView_var(element)->GetParentView() == view;
  }
  // About half of what a view has, into any view.
  void Copy() {
    // Mostly from the first view, where new things are drawn: in 2/3 + 1/9 = 7/9 of the cases. The
    // target may be the same view.
    const QORIView_var from = views_[Next(3) ? 0 : Next(3)], to = views_[Next(3)];
    // A copy, because state_ grows below while the old entries are still being read.
    const State before = state_;
    std::vector<std::size_t> curves, sizes;
    QORListValQORBaseUnknown_var objects;
    const auto choose = [&](const QORISpecObject_var& feature, std::size_t i, std::vector<std::size_t>& chosen) {
      if (!Next(2) || !IsIn(feature, from)) return;
      chosen.push_back(i);
      objects.Append(feature);
    };
    // Curves are appended before sizes, each in the order of their indices. The pasted objects are
    // matched with them by that order.
    for (std::size_t i = 0; i < before.curves.size(); ++i)
      if (before.curves[i].isThere) choose(before.curves[i].feature, i, curves);
    // Dimensions that are marked already aren't copied.
    for (std::size_t i = 0; i < before.sizes.size(); ++i)
      if (before.sizes[i].isThere && !IsLost(before.sizes[i])) choose(before.sizes[i].dimension.feature, i, sizes);
    if (!objects.Size()) return;
    ASSERT_EQ(QORClipboard::Copy(objects), S_OK);

    // For each old curve the index of its copy, or nothing if it wasn't chosen.
    std::vector<std::optional<std::size_t>> copies(before.curves.size());
    std::size_t curve = 0, size = 0;
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(to);
    for (const QORBaseUnknown_var& copy : pasted)
      if (IDMCurve2D_var(copy) && curve < curves.size()) {
        copies[curves[curve]] = state_.curves.size();
        state_.curves.push_back(before.curves[curves[curve++]]);
        state_.curves.back().feature = copy;
      }
    for (const QORBaseUnknown_var& copy : pasted)
      if (QORIDrwDimDimension_var(copy) && size < sizes.size()) {
        Size made = before.sizes[sizes[size++]];
        made.dimension = {copy, copy, copy};
        for (std::size_t& measured : made.curves) {
          // In the same view the copy goes on measuring a curve that wasn't copied, and keeps its
          // index. In another view it can't, so it becomes free, even if the other one of its
          // curves came along.
          if (!copies[measured] && !(to == from)) made.isFree = true;
          measured = copies[measured].value_or(measured);
        }
        state_.sizes.push_back(made);
      }
    // Whatever was chosen must have arrived. Otherwise the pairs of entries and features would be
    // shifted, and later checks would mean nothing.
    ASSERT_TRUE(curve == curves.size() && size == sizes.size());
  }

  void Check() {
    for (const Scene* each : {static_cast<const Scene*>(&scene), &other_}) {
      QORUpdateContainer(each->GetContainer());
      // After a paste, neither drawing may depend on another document.
      ASSERT_TRUE(QORFeature::DependentsOnOthers(*QORILinkableObject_var(each->drawing)->GetDocument()).empty());
    }
    for (Size& size : state_.sizes) {
      if (!size.isThere) continue;
      // Marked if and only if a curve is gone: a mark too many fails as well as a missing one. The
      // value of a lost one isn't checked.
      ASSERT_EQ(size.dimension.IsMarked(), IsLost(size));
      if (IsLost(size)) continue;
      // A free one isn't calculated anew, so it is compared with the value it had when it was
      // copied.
      if (!size.isFree) size.value = GetDistance(size);
      ASSERT_NEAR(size.dimension.GetValue(), size.value, 1e-6);
    }
  }

  // Declared before views_, whose initializer already uses its view.
  const Scene other_;
  const std::vector<QORIView_var> views_ = {
      scene.view, QORDrawingServices::NewView(scene.sheet, ViewSketched, "Second view"), other_.view};
  State state_;
  // The seed is fixed, so the edits repeat from run to run, and a failure can be found again by
  // its series and step.
  std::mt19937 random_{9};
};

TEST_F(MeasuredEnds, HaveARightValueOrAreMarked) {
  for (int series = 0; series < 6; ++series) {
    // Forgets the entries of the last series, not the features, which stay in the views. The lists
    // for undo and redo start empty too, so a series doesn't go back beyond its own steps.
    state_ = {};
    for (int i = 0; i < 6; ++i) Draw();
    for (int i = 0; i < 12; ++i) Measure();
    std::vector<State> undo, redo;
    // Does to the model what the undo manager does to the drawings: the current state goes onto
    // one list, and the last of the other one takes its place.
    const auto exchange = [&](std::vector<State>& from, std::vector<State>& to) {
      to.push_back(std::exchange(state_, from.back()));
      from.pop_back();
    };
    for (int step = 0; step < 30; ++step) {
      // 0 and 1 undo, 2 redoes, 3 closes and loads a document, 4 and 5 delete, 6 to 8 move, 9
      // measures, 10 and 11 copy. With nothing to undo or redo, 0 to 2 fall through to a deletion.
      const int way = Next(12);
      SCOPED_TRACE(testing::Message() << "series " << series << ", step " << step << ", way " << way);
      if (way < 2 && !undo.empty()) {
        ASSERT_EQ(QORUndoManager::Undo(), S_OK);
        exchange(undo, redo);
      } else if (way == 2 && !redo.empty()) {
        ASSERT_EQ(QORUndoManager::Redo(), S_OK);
        exchange(redo, undo);
      } else if (way == 3) {
        // The model stays as it is here, since closing and loading must change nothing.
        QORDocument* const document = QORILinkableObject_var(Any(state_.curves).feature)->GetDocument();
        document->Close();
        document->Load();
      } else {
        // The state before the step is what an undo has to bring back. A new step also ends the
        // chance to redo.
        undo.push_back(state_);
        redo.clear();
        const Step one;
        Draw();  // so that there is something to undo
        if (way < 6)
          Delete();
        else if (way < 9)
          Move();
        else if (way < 10)
          Measure();
        else
          Copy();
      }
      Check();
      // An ASSERT that fails in Check or in a step only leaves that function, so the loop has to
      // stop by itself.
      if (HasFatalFailure()) return;
    }
  }
}

// Two centre lines of the plate, on both sides of a break.
class CopiedCentreLines : public PartDimension {
 protected:
  static void Break(const QORIView_var& view) {
    QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10);
    Sheet::Update(view);
  }
  // Draws an upright line of the given type at x and ties it to the plate: the edge that is found
  // at the rim of a hole gets a connector, which is stored under the given attribute.
  QORISpecObject_var Draw(const char* type, const char* link, double x, const QORMathPoint2D& rim) const {
    const QORISpecObject_var line = QORFeatureCatalog::Create(type, sheet.GetContainer());
    view->AddElement(line);
    QORFields(line).SetReals("Data", {x, 15, x, 45});
    const auto hole = Select(view, {FindItem(rim), rim});
    QORAnnAssociativity record;
    hole->GetAssociativity(record);
    const QORISpecObject_var connector =
        QORDrwDimServices::CreateConnectorFromSelection(sheet.GetContainer(), *hole, record, view);
    line->GetAttribute(link)->SetSpecObject(connector);
    return line;
  }
  // The elements are given, and the points only tell where they were picked. So the same 60 also
  // serves for a line that has been moved to 62.
  static QORIDrwDimDimension_var Measure(const QORIView_var& in, const QORBaseUnknown_var& left,
                                         const QORBaseUnknown_var& right) {
    QORDimensionDefinition definition(DrwDimDistance);
    definition.SetDimElement(0, left, {25, 40}, AnnPickElement);
    definition.SetDimElement(1, right, {60, 40}, AnnPickElement);
    definition.SetLocationPoint({45, 80});
    QORIDrwDimDimension_var made;
    QORDrwDimFactory(in).CreateDimension(&definition, made.Receive());
    return made;
  }
};

// Measures pasted lines while the drawing of their originals is open, closed and loaded again,
// with a dimension that came along and with new ones.
TEST_F(CopiedCentreLines, KeepTheirDistanceWhateverBecomesOfTheOtherDrawing) {
  // Comes first, since the places of the lines and rims below are those in the shortened view.
  Break(view);
  const QORISpecObject_var left = Draw("DrwAxisLine", "References", 25, {19, 30}),
                           right = Draw("DrwCenterLine", "References", 60, {50, 30});
  const QORIDrwDimDimension_var original = Measure(view, left, right);
  // On the sheet the lines are 60 - 25 = 35 apart. The break between them takes away 10, which the
  // dimension has to add: 45.
  Expect(original, 45);
  QORDocument* const document = QORILinkableObject_var(sheet.drawing)->GetDocument();
  for (const bool withSize : {false, true}) {
    SCOPED_TRACE(withSize ? "copied with their dimension" : "copied alone");
    const Sheet other;
    const QORIView_var target = other.Show(plate.GetRoot(), Sheet::Top());
    // The target shows the same plate with the same break, so the pasted lines should measure 45
    // there as well.
    Break(target);
    QORListValQORBaseUnknown_var objects{left, right};
    if (withSize) objects.Append(original);
    ASSERT_EQ(QORClipboard::Copy(objects), S_OK);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(target);
    ASSERT_GE(pasted.Size(), objects.Size());
    std::vector<QORIDrwDimDimension_var> sizes{Measure(target, pasted[1], pasted[2])};
    if (withSize) sizes.emplace_back(pasted[3]);
    const auto expect = [&](const char* when, double value) {
      SCOPED_TRACE(when);
      QORUpdateContainer(other.GetContainer());
      for (const QORIDrwDimDimension_var& size : sizes) Expect(size, value);
      // A new dimension each time, beside those that have lived through the changes: both ways
      // must give the same value. It is deleted so that the next call starts with the same sheet.
      const QORIDrwDimDimension_var anew = Measure(target, pasted[1], pasted[2]);
      Expect(anew, value);
      QORDeleteFeature(anew);
    };
    expect("pasted", 45);
    // From here on the copies have to do without their originals.
    document->Close();
    expect("the drawing of the originals is closed", 45);
    // 62 - 25 = 37 on the sheet, and 10 for the break: 47.
    QORFields(pasted[2]).SetReals("Data", {62, 15, 62, 45});
    expect("one is moved", 47);
    // The next pass copies the original lines again, so their document has to be loaded.
    document->Load();
  }
}

// A connector to the part comes along. A drawn line that wasn't copied is still theirs in the same drawing only.
TEST_F(CopiedCentreLines, AreBasedOnNothingInTheOtherDrawing) {
  // This line has its connector under ExtraReference, which leaves References free for the drawn
  // line alone.
  const QORISpecObject_var drawn = sheet.Line({-25, 15}, {-25, 45}),
                           line = Draw("DrwCenterLine", "ExtraReference", 25, {19, 30});
  QORFields(line).Append("References", drawn);
  const Sheet other;
  const QORIView_var target = other.Show(plate.GetRoot(), Sheet::Top());
  for (const QORIView_var& into : {view, target}) {
    ASSERT_EQ(QORClipboard::Copy({line}), S_OK);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(into);
    ASSERT_EQ(pasted.Size(), 1);
    const QORIDrwCenterLine_var copy = pasted[1];
    QORListValQORBaseUnknown_var references;
    copy->GetReferences(references);
    // Within the view the copy still refers to the drawn line. In the other drawing that reference
    // would lead back to the first, so it is dropped.
    EXPECT_EQ(references.Size(), into == view ? 1 : 0);
    const QORISpecObject_var own = copy->GetExtraReference();
    ASSERT_TRUE(own);
    // The copy has a connector of its own, which belongs to the view it was pasted into. Sharing
    // the original one would tie the two drawings together.
    EXPECT_FALSE(own == QORFields(line).GetObject("ExtraReference"));
    EXPECT_EQ(own->GetFather(), QORISpecObject_var(into));
    QORILinkableObject_var before, after;
    QORIDrwConnector_var(QORFields(line).GetObject("ExtraReference"))->GetReferenceObject(before.Receive());
    QORIDrwConnector_var(own)->GetReferenceObject(after.Receive());
    EXPECT_TRUE(after);
    // Two connectors, but the same object of the part behind them.
    EXPECT_EQ(after, before);
  }
}

}  // namespace

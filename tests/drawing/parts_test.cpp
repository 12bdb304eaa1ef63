// Associative parts and leaders on real geometry.
#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/features/fields.h"
#include "tests/scene.h"

namespace {

// Checks that leaders and annotations follow the geometry they are tied to, and that references,
// frames and views answer consistently. The tests of ties run alike: make an element, tie a point
// to it, change the element, bring the tie up to date by Update or Reevaluate, and compare the
// point with a place worked out by hand. The frame and view tests set one value and read it back
// in other forms.
constexpr double Near = 1e-9;

// Does not check the answer of SetPointedElement: a tie that failed shows as an empty handle,
// which the caller has to test.
QORIDrwAssociativePosition_var Tie(const QORISpecObject_var& leader, const QORBaseUnknown_var& element) {
  const QORIDrwLeader_var line = leader;
  line->SetPointedElement(element);
  return line->GetAssociativePosition();
}

TEST(Leader, StaysOnTheElementThatItPointsAt) {
  const Scene scene;
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  const QORISpecObject_var feature = scene.Add("DrwLeader");
  const QORIDrwLeader_var leader = feature;
  leader->SetPoint(0, 4, 3);
  // SetPoint counts from 0 and GetPoint from 1. Setting 0 and 2 leaves a gap at 1, which is read
  // as GetPoint(2) and takes over (4, 3).
  leader->SetPoint(2, 9, 9);
  EXPECT_EQ(leader->GetNbPoint(), 3);
  EXPECT_EQ(leader->GetPoint(2), QORMathPoint2D(4, 3)) << "a gap takes the point before";

  ASSERT_TRUE(Tie(feature, line));
  // Tying alone brings the tip from (4, 3) down to the nearest point of the line, before any
  // update.
  EXPECT_EQ(leader->GetPoint(1), QORMathPoint2D(4, 0));

  const double from[] = {0, 5}, to[] = {10, 5};
  QORSketchServices::SetLine(line, from, to);
  // The line has gone up by 5, and the tip goes from (4, 0) to (4, 5) with it.
  EXPECT_EQ(feature->Update(nullptr), 0);
  EXPECT_NEAR(leader->GetPoint(1).DistanceTo({4, 5}), 0, Near);

  QORDeleteFeature(line);
  feature->Update(nullptr);
  EXPECT_FALSE(leader->GetAssociativePosition()) << "a tie without element is taken away";
  // Without its element the tip stays where it was last, and doesn't return to the (4, 3) that was
  // first set.
  EXPECT_NEAR(leader->GetPoint(1).DistanceTo({4, 5}), 0, Near);
}

TEST(AssociativePosition, MeetsTheWishedPointExactlyAndFollows) {
  const Scene scene;
  const QORISpecObject_var axis = scene.Add("DrwAxisLine");
  QORFields(axis).SetReals("Data", {0, 0, 0, 10});
  // None of the wished points lies on the geometry, so the tie has to keep the distance as well as
  // the nearest point. The second one lies 20 beyond the end of its line.
  const struct {
    const char* name;
    QORISpecObject_var element;
    QORMathPoint2D wish;
  } cases[] = {
      {"beside a line", scene.Line({0, 0}, {10, 0}), {3, 2}},
      {"beyond the end of a line", scene.Line({0, 0}, {10, 0}), {30, -2}},
      {"inside a circle", scene.Circle({5, 5}, 4), {6, 5}},
      {"beside an axis line", axis, {2, 5}},
      {"on the view", scene.view, {7, -1}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    const QORISpecObject_var annotation = scene.Add("DrwAnnotation");
    const QORIDrwAssociativityFactory_var factory = annotation;
    QORIDrwAssociativePosition_var position;
    // Gives the interface identifier and the address to write to, so that the factory can fill the
    // typed handle.
    const auto out = position.ReceiveAny();
    ASSERT_EQ(factory->CreateAssociativePosition(each.wish, each.element, 1, AssDefaultBehavior, AssNearestPoint,
                                                 out.iid, out.object),
              S_OK);
    EXPECT_NEAR(position->GetPoint().DistanceTo(each.wish), 0, Near);
    // The view is what the others are placed in and is not moved here, so its case ends with the
    // exact position.
    if (each.element == scene.view) continue;
    // The axis line is moved by writing its numbers, from (0, 0, 0, 10) to (100, 50, 100, 60).
    // That is the same shift as in the other branch, so one expectation serves both.
    if (each.element == axis)
      QORFields(axis).SetReals("Data", {100, 50, 100, 60});
    else
      QORSketchServices::Transform(each.element, {QORMath2x2Matrix(), {100, 50}});
    EXPECT_EQ(position->Reevaluate(), S_OK);
    // For the first case (3, 2) becomes (103, 52).
    EXPECT_NEAR(position->GetPoint().DistanceTo(each.wish + QORMathVector2D(100, 50)), 0, Near);
  }
}

TEST(AssociativePosition, KeepsItsOffsetsFromTheSameEndOfALine) {
  const Scene scene;
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  QORIDrwAssociativePosition_var position;
  const auto out = position.ReceiveAny();
  ASSERT_EQ(QORIDrwAssociativityFactory_var(scene.Add("DrwAnnotation"))
                ->CreateAssociativePosition({1, 2}, line, 1, AssDefaultBehavior, AssLocalOffsets, out.iid, out.object),
            S_OK);
  // The other end comes to stand where this one was.
  const double start[] = {0, 10}, end[] = {0, 0};
  // The line now runs from (0, 10) down to (0, 0). A tie that looked for the end nearest to its
  // old place would take the wrong one.
  QORSketchServices::SetLine(line, start, end);
  EXPECT_EQ(position->Reevaluate(), S_OK);
  EXPECT_EQ(position->GetBasePoint(), QORMathPoint2D(0, 10));
  // The offsets are 1 along the line and 2 to its left. From (0, 10) downwards this is 1 down and
  // 2 to the right, hence (2, 9).
  EXPECT_NEAR(position->GetPoint().DistanceTo({2, 9}), 0, Near) << "turned with the line";
}

TEST(Reference, OfAWholeCircleIsItsCentreHoweverItIsTurned) {
  const Scene scene;
  const QORISpecObject_var circle = scene.Circle({100, 50}, 10);
  // Turns by 0.3 about the origin after each look, up to 5.7 in the last one, so that rounding
  // gets many chances to make the circle look like an open arc.
  for (int turns = 0; turns < 20; ++turns) {
    QORListPtrQORMathPoint2D points;
    QORIDrwMarkupable_var(circle)->GetPoints(-1, points);
    EXPECT_EQ(points.Size(), 1) << turns;
    // The points in the list belong to the caller.
    for (const QORMathPoint2D* point : points) delete point;
    QORSketchServices::Transform(circle, QORMathTransformation2D(QORMath2x2Matrix::Rotation(0.3), {}));
  }
}

TEST(Frame, HasTypeNameAndCodeInStep) {
  const Scene scene;
  const QORIDrwAnnFrame_var frame = scene.Add("DrwAnnFrame");
  QORUnicodeString name;
  EXPECT_EQ(frame->SetFrameType(FrameCircle), S_OK);
  EXPECT_EQ(frame->GetFrameName(name), S_OK);
  EXPECT_EQ(name, "Variable_Circle");
  // Remembered and not written as a number: the test needs only that it differs between frames and
  // leads back to the circle.
  const int code = frame->GetFrameCode();
  EXPECT_EQ(frame->SetFrameName("Variable_Rectangle"), S_OK);
  EXPECT_EQ(frame->GetFrameType(), FrameRectangle);
  EXPECT_NE(frame->GetFrameCode(), code);
  EXPECT_EQ(frame->SetFrameCode(code), S_OK);
  EXPECT_EQ(frame->GetFrameType(), FrameCircle);

  EXPECT_EQ(frame->SetFrameName("A frame of our own"), S_OK);
  // A name that isn't known has no type, but must itself be kept, as the next lines check.
  EXPECT_EQ(frame->GetFrameType(), FrameUnknown);
  frame->GetFrameName(name);
  EXPECT_EQ(name, "A frame of our own");
  EXPECT_EQ(frame->SetFrameCode(8), E_INVALIDARG);
}

TEST(View, TellsItsPlaceAndHoldsAnnotationsInOrder) {
  const Scene scene;
  const QORIDftViewMakeUp_var place = scene.view;
  ASSERT_TRUE(place);
  EXPECT_EQ(place->SetScale(0), E_INVALIDARG);
  EXPECT_EQ(place->SetScale(0.5), S_OK);

  const QORISpecObject_var text = scene.Add("DrwSimpleText");
  const QORISpecObject_var dimension = scene.Add("DrwDimension");
  const QORISpecObject_var last = scene.Add("DrwSimpleText");
  QORListValQORBaseUnknown_var members;
  scene.view->GetAnnotationHolder()->ListMembers("", members);
  // Must hold before the members are read by number, which counts from 1.
  ASSERT_EQ(members.Size(), 3);
  EXPECT_TRUE(members[1] == text && members[2] == dimension && members[3] == last);
  EXPECT_TRUE(QORIDrwEltInView_var(dimension)->GetParentView() == scene.view);
  EXPECT_TRUE(QORDftModelToolbox::FindDrawing(text) == scene.drawing);

  const QORIView_var free3D = QORDrawingServices::New3DView(QORIContainer_var(), QORMathPlane());
  // A view needs a container to live in. Without one the answer is an empty handle.
  EXPECT_FALSE(free3D);
}

}  // namespace

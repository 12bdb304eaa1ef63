// Dimensions of the threads of a part, and of what a part offers by its constraints.
#include "host/drawing/thread.h"

#include <gtest/gtest.h>

#include <cmath>

#include "host/drawing/constraints.h"
#include "host/features/path_object.h"
#include "host/features/undo.h"
#include "host/modeler/factory.h"
#include "host/modeler/topology.h"
#include "host/part/tech_results.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionRep.m/PublicInterfaces/QORDftVolatileFeatureDimRep.h"
#include "tests/views/plate.h"

namespace {

// Threads are drawn on views of a plate and then measured. Unless a test changes it, the left hole
// stands at (25, 30) with diameter 12 and is 10 deep, which is where the expected numbers come
// from.
class ThreadDimension : public testing::Test {
 protected:
  // Only the left hole gets a key. Its diameter dimensions show that text, and the right hole
  // stays plain, which LeavesNothingBehind needs for a refusal.
  ThreadDimension() { QORFields(plate.left).SetText("ThreadKey", "M12"); }

  // Null: the factory refuses.
  QORIDrwDimDimension_var Create(const QORIView_var& view, QORDrwDimType kind,
                                 std::initializer_list<QORBaseUnknown_var> elements, const QORMathPoint2D& place,
                                 unsigned char isAssociative = 1) const {
    // Elements are numbered in the order of the list, which matters where two of different kinds
    // are given, and none gets a place where it was picked.
    QORDimensionDefinition record(kind);
    int i = 0;
    for (const QORBaseUnknown_var& element : elements) record.SetDimElement(i++, element, {}, AnnPickElement);
    record.SetLocationPoint(place);
    record.SetAssociativityMode(isAssociative);
    // A raw pointer, so that each creation, also a refused one, is checked for a result that
    // agrees with what was handed out.
    QORIDrwDimDimension* made = nullptr;
    const HRESULT result = QORDrwDimFactory(view).CreateDimension(&record, &made);
    EXPECT_EQ(SUCCEEDED(result), made != nullptr);
    return QORIDrwDimDimension_var::Adopt(made);
  }
  static double GetValue(const QORIDrwDimDimension_var& dimension) { return dimension->GetValue()->GetValue(); }
  static bool IsMarked(const QORIDrwDimDimension_var& dimension) {
    return QORIDrwDimDimensionMdl_var(dimension)->IsImpossibleUpdateColor(nullptr);
  }
  // These are the points where the extension lines start, so they tell which place of the thread
  // is measured and not just how much.
  static std::pair<QORMathPoint2D, QORMathPoint2D> GetFeet(const QORIDrwDimDimension_var& dimension) {
    QORMathPoint2D first, second;
    dimension->GetExtensionLine()->GetExtLinePoints(&first.x, &second.x, nullptr);
    return {first, second};
  }
  // Compared before and after an action, to find features that a refusal or an undo has left in
  // the drawing.
  int CountFeatures() const {
    QORListValQORBaseUnknown_var features;
    sheet.GetContainer()->ListMembers("QORISpecObject", features);
    return features.Size();
  }

  // Declared before the sheet, so that the part exists before a view can show it and is destroyed
  // after the drawing.
  const Plate plate;
  const Sheet sheet;
};

// Around another hole it would tell of a thread that isn't there.
TEST_F(ThreadDimension, StandsAtAThreadThatIsDrawnAroundItsHole) {
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrwThread_var thread = QORDrawnThreads::Add(top, {25, 30}, 6, 0, 1.5 * QORPI, plate.left);
  // A failed ASSERT_EQ leaves only this lambda, and the rest of the test still runs.
  const auto expectArc = [&](const QORMathPoint2D& centre, double radius) {
    Sheet::Update(top);
    // These three points give a circle of radius 1 around the origin. It matches none of the
    // expected arcs, so a call that didn't write its result would be noticed.
    QORMathCircleArc2D arc({1, 0}, {0, 1}, {-1, 0});
    int option = 0;
    ASSERT_EQ(thread->GetArc(arc, option), S_OK);
    EXPECT_NEAR(arc.GetCenter().DistanceTo(centre), 0, 1e-6);
    EXPECT_NEAR(arc.GetRadius(), radius, 1e-6);
  };
  expectArc({25, 30}, 6);
  Plate::MoveHole(plate.left, 30, 40);
  // Only the hole is changed, never the drawn thread. Diameter 16 has to arrive as radius 8.
  Plate::SetDiameter(plate.left, 16);
  expectArc({30, 40}, 8);
  // The view's axes now run along the part's y and against its x, so a hole at (30, 40) appears at
  // (40, -30).
  top->GetGenerationData()->SetPlane({{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}});
  expectArc({40, -30}, 8);
}

TEST_F(ThreadDimension, FollowsTheThread) {
  // Two views are needed: a thread shows its diameter from above, and its length only from the
  // side.
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top()),
                     front = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORISpecObject_var fromAbove = QORDrawnThreads::Add(top, {25, 30}, 6, 0, 1.5 * QORPI, plate.left),
                           fromFront = QORDrawnThreads::Add(front, {25, 5}, 6, 0, 0, plate.left);
  const struct {
    const char* what;
    QORIView_var view;
    QORISpecObject_var thread;
    QORDrwDimType kind;
    const char* text;  // in place of the value
    // The values belong to diameter 12 and depth 10, then to 16 and 8. The foot follows from the
    // new radius of 8: 30 - 8 = 22 from above, and from the side 25 - 8 = 17 for the diameter and
    // 25 + 8 = 33 for the length.
    double before, after;
    QORMathPoint2D footAfter;
  } cases[] = {{"diameter", top, fromAbove, DrwDimDiameter, "M12", 12, 16, {25, 22}},
               {"diameter from the side", front, fromFront, DrwDimDiameterCylinder, "M12", 12, 16, {17, 10}},
               {"length", front, fromFront, DrwDimLength, "", 10, 8, {33, 10}}};
  // Filled in the order of the cases, so made[i] belongs to cases[i]. The assertion in the loop
  // ends the test before the two can get out of step.
  std::vector<QORIDrwDimDimension_var> made;
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    made.push_back(Create(each.view, each.kind, {each.thread}, {45, 30}));
    ASSERT_TRUE(made.back());
    EXPECT_NEAR(GetValue(made.back()), each.before, 1e-9);
    QORUnicodeString text;
    // An empty text means that nothing stands in for the value, as for the length.
    QORIDrwDimDimensionMdl_var(made.back())->GetStringValue(text);
    EXPECT_EQ(text, each.text);
  }
  // The drawn thread shows where the extension lines of its diameter start.
  EXPECT_LT(GetFeet(made[0]).first.DistanceTo({25, 24}), 1e-6);

  Plate::SetDiameter(plate.left, 16);
  QORFields(plate.left).SetReal("Depth", 8);
  // The container is updated and no dimension by itself: they have to be reached through what they
  // depend on.
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (std::size_t i = 0; i < made.size(); ++i) {
    SCOPED_TRACE(cases[i].what);
    EXPECT_NEAR(GetValue(made[i]), cases[i].after, 1e-9);
    EXPECT_FALSE(IsMarked(made[i]));
    EXPECT_LT(GetFeet(made[i]).first.DistanceTo(cases[i].footAfter), 1e-6);
  }

  // On its own, it keeps its look.
  EXPECT_EQ(QORIIsolate_var(made[2])->Isolate(0), S_OK);
  QORFields(plate.left).SetReal("Depth", 5);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // 8 is the depth from before it was isolated. A dimension that still followed would show 5.
  EXPECT_NEAR(GetValue(made[2]), 8, 1e-9);
  EXPECT_FALSE(IsMarked(made[2]));
}

TEST_F(ThreadDimension, StandsWhereItIsPlaced) {
  const QORIView_var front = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORISpecObject_var thread = QORDrawnThreads::Add(front, {25, 5}, 6, 0, 0, plate.left);
  // One place above the thread and one below it. The diameter runs across the view, so both ends
  // of its line must be at the height of the place.
  for (const QORMathPoint2D place : {QORMathPoint2D(25, 30), {25, -20}}) {
    const QORIDrwDimDimension_var diameter = Create(front, DrwDimDiameterCylinder, {thread}, place);
    ASSERT_TRUE(diameter);
    QORMathPoint2D start, end;
    diameter->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
    EXPECT_NEAR(start.y, place.y, 1e-6);
    EXPECT_NEAR(end.y, place.y, 1e-6);
  }
  // Built without Create, which always sets a location point.
  QORDimensionDefinition record(DrwDimDiameterCylinder);
  record.SetDimElement(0, thread, {25, 5}, AnnPickElement);
  QORIDrwDimDimension_var beside;
  ASSERT_EQ(QORDrwDimFactory(front).CreateDimension(&record, beside.Receive()), S_OK);
  QORMathPoint2D start, end;
  beside->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
  // The thread reaches from 0 to 10 in this view, so 5 mm beside it is 15.
  EXPECT_NEAR(start.y, 15, 1e-6) << "with no place, 5 mm beside the thread";
}

// Wherever the drawing has a thread from: a boss with a thread of its own, that a view shows as a curve.
TEST_F(ThreadDimension, IsFoundBehindWhatIsDrawn) {
  // One thread is reached in four ways: by an item of the view, by a drawn thread, by a path that
  // leads to it and by a pattern that contains it. The expected dimension is the same for each.
  const QORISpecObject_var boss =
      QORPartBuilder::AddPad(plate.tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 50, 15, 5}, 20);
  QORIBRepAccess_var side;
  QORFace_var round;
  const QORListValQORBaseUnknown_var faces = plate.GetBody()->ListFaces();
  // The boss is told from the threaded hole by its radius, 5 against 6. The loop doesn't stop at a
  // match, so a second face with that radius would replace the first one.
  for (const QORFace_var face : faces)
    if (const QORCylinder_var cylinder = face->GetSurface(); cylinder && cylinder->GetRadius() == 5) round = face;
  side = QORBRepDecodeCellInBody(round, plate.GetBody());
  // Without a matching face there is nothing to put the thread on, so the test ends here.
  ASSERT_TRUE(boss && side);
  // The axis starts on top of the boss at height 30 and runs 15 downwards, so the thread ends at
  // height 15.
  const QORISpecObject_var thread = QORPartBuilder::AddThread(plate.tool, side, {50, 15, 30}, {0, 0, -1}, 10, 15);
  const QORGeoFactory_var factory = QORCreatePXMContainer(1e-3);
  QORIDrwTmpGeomOnFeat_var(thread)->SetCurve("Thread",
                                             factory->CreateLine(QORMathPoint(46, 15, 30), QORMathPoint(46, 15, 15)));
  const QORIView_var front = sheet.Show(plate.GetRoot(), Sheet::Front());
  QORBaseUnknown_var item;
  // The last item that describes a feature is taken. It exists because the thread was given a
  // curve before the view was made.
  for (const QORIDrawItem_var& each : Sheet::ItemsOf(front))
    if (SUCCEEDED(each->GetDescribedFeature(nullptr))) item = each;
  const QORISpecObject_var pattern = QORFields(plate.tool).Make("Features", "PrtPattern");
  QORFields(pattern).SetInt("Key", 200);
  // The thread is the only member of the pattern, so what is drawn for the pattern can stand for
  // nothing else.
  QORFields(pattern).Append("Members", thread);
  const QORISpecObject_var drawn =
                               QORDrawnThreads::Add(front, {50, 20}, 5, 0, 0, thread, nullptr, round, plate.GetBody()),
                           repeated = QORDrawnThreads::Add(front, {50, 20}, 5, 0, 0, pattern);
  QORListValQORBaseUnknown_var elements;
  elements.Append(sheet.drawing);
  elements.Append(drawn);
  // The path starts at the drawing and ends at the drawn thread: its last element is the one to be
  // measured.
  const QORBaseUnknown_var path = QORVar<QORPathElement>::Adopt(new QORPathElement(elements));
  const struct {
    const char* what;
    QORBaseUnknown_var element;
  } cases[] = {{"an item", item}, {"a thread", drawn}, {"a path", path}, {"a pattern", repeated}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const QORIDrwDimDimension_var length = Create(front, DrwDimLength, {each.element}, {80, 20});
    ASSERT_TRUE(length);
    // From 30 down to 15. The feet stand at 50 + 5 = 55, the side of the thread that faces the
    // place of the dimension.
    EXPECT_NEAR(GetValue(length), 15, 1e-9);
    EXPECT_LT(GetFeet(length).first.DistanceTo({55, 30}), 1e-6);
    EXPECT_LT(GetFeet(length).second.DistanceTo({55, 15}), 1e-6);
    EXPECT_FALSE(IsMarked(length));
  }
}

TEST_F(ThreadDimension, StandsWhereThePartStands) {
  // The part isn't shown directly but as an instance in an assembly, shifted by 100 along x and 50
  // along z.
  const QORIProduct_var assembly = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        instance = QORProductBuilder::AddInstance(assembly, plate.document, {{}, {100, 0, 50}});
  const QORIView_var front = sheet.Show(assembly, Sheet::Front());
  // The instance is handed over with the feature, as the hole alone doesn't tell where the part
  // stands in the assembly.
  const QORISpecObject_var thread = QORDrawnThreads::Add(front, {125, 55}, 6, 0, 0, plate.left, instance);
  const QORIDrwDimDimension_var length = Create(front, DrwDimLength, {thread}, {160, 55});
  ASSERT_TRUE(length);
  // 100 + 25 + 6 = 131 for the right side of the thread, and 50 + 10 = 60 for its upper end.
  EXPECT_LT(GetFeet(length).first.DistanceTo({131, 60}), 1e-6);
  QORProductBuilder::Move(instance, {{}, {200, 0, 50}});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // The dimension is also updated by itself before its feet are read. They must have moved by the
  // same 100 as the instance, from 131 to 231.
  QORISpecObject_var(length)->Update(nullptr);
  EXPECT_LT(GetFeet(length).first.DistanceTo({231, 60}), 1e-6);
}

TEST_F(ThreadDimension, IsMeasuredAlongADirection) {
  const QORIView_var front = sheet.Show(plate.GetRoot(), Sheet::Front());
  // A line at 45 degrees. Turned by the 15 that SetDimLineOrientation gets, the direction is 60
  // degrees, and a thread that runs upwards has the share sin(60°) of its length along it.
  const double start[] = {0, 0}, end[] = {10, 10};
  const QORISpecObject_var line = QORI2DWFFactory_var(front)->CreateLine(start, end),
                           thread = QORDrawnThreads::Add(front, {25, 5}, 6, 0, 0, plate.left);
  const struct {
    const char* what;
    QORDrwDimMeasuringMode mode;
    double share;  // of the thread, which runs upwards
  } cases[] = {{"along an axis", DrwDimYMeasure, 1},
               {"along a line that is turned", DrwDimDirectionMeasure, std::sin(QORPI / 3)}};
  std::vector<QORVar<QORIDrwDimDimension>> made;
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    QORDimensionDefinition record(DrwDimLength);
    record.SetDimElement(0, thread, {}, AnnPickElement);
    // The line and the angle are handed over for the axis as well, where they must have no
    // influence: its share stays 1.
    record.SetDimLineOrientation(each.mode, DrwDimNoRep, line, 15);
    ASSERT_EQ(QORDrwDimFactory(front).CreateDimension(&record, made.emplace_back().Receive()), S_OK);
    EXPECT_NEAR(GetValue(made.back()), 10 * each.share, 1e-9);
  }
  QORFields(plate.left).SetReal("Depth", 8);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // The direction has to survive the change: 8 along the axis, and about 6.93 along the turned
  // line.
  for (std::size_t i = 0; i < made.size(); ++i) EXPECT_NEAR(GetValue(made[i]), 8 * cases[i].share, 1e-9);
}

TEST_F(ThreadDimension, TakesItsShapeFromTheFeature) {
  // The counterbore takes the upper 4 of the 10 mm, so the thread starts at height 6 and is 6
  // deep.
  QORFields(plate.left).SetReal("Counterbore", 4);
  // A result holds the numbers of a thread by itself, without a hole to take them from.
  const auto makeResult = [&](const std::vector<double>& axis, double depth) {
    const QORISpecObject_var result = QORFields(plate.tool).Make("Results", "PrtTechRes");
    const QORFields fields(result);
    fields.SetText("Label", "Thread.1");
    fields.SetInt("Kind", 1);
    fields.SetReal("Diameter", 8);
    fields.SetReal("Depth", depth);
    fields.SetReals("Axis", axis);
    return result;
  };
  // Three directions and then the origin. The third direction, (1, 1, 1), is the axis of the
  // thread, and the origin is (1, 2, 3). The directions aren't of length 1, so they have to be
  // normalised on the way.
  const QORISpecObject_var slanting = makeResult({1, -1, 0, 1, 1, -2, 1, 1, 1, 1, 2, 3}, 20);
  const QORISpecObject_var group = QORFields(plate.tool).Make("Features", "PrtUserFeature");
  QORFields(group).SetInt("Key", 100);
  // The group has no thread data of its own: the shape has to come from its member.
  QORFields(group).Append("Members", plate.left);
  const struct {
    const char* what;
    QORISpecObject_var feature;
    double radius, depth;
    QORMathPoint origin;
    QORMathDirection direction;
  } cases[] = {{"a counterbored hole", plate.left, 6, 6, {25, 30, 6}, {0, 0, -1}},
               {"the only member of a user feature", group, 6, 6, {25, 30, 6}, {0, 0, -1}},
               {"a result along (1, 1, 1)", slanting, 4, 20, {1, 2, 3}, {1, 1, 1}}};
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    QORDftVolatileFeatureDimRep thread(QORDrawnThreads::Add(top, {25, 30}, 6, 0, 0, each.feature), -1);
    QORGeometry_var geometry, again;
    ASSERT_EQ(thread.GetThreadGeometry(geometry), S_OK);
    const QORCylinder_var cylinder = geometry;
    EXPECT_NEAR(cylinder->GetRadius(), each.radius, 1e-9);
    // The cylinder counts V along its axis, so the upper limit is the depth of the thread.
    EXPECT_NEAR(cylinder->GetLimits().GetHigh().GetV(), each.depth, 1e-9);
    EXPECT_LT(cylinder->GetAxis().GetOrigin().DistanceTo(each.origin), 1e-9);
    // The product of two unit directions is 1 only if they point the same way. An axis that ran
    // upwards would give -1.
    EXPECT_NEAR(cylinder->GetAxis().GetThirdDirection() * each.direction, 1, 1e-9);
    EXPECT_EQ(thread.GetThreadGeometry(again), S_OK);
    // The second call has to hand out the same geometry again and not an equal copy.
    EXPECT_EQ(again, geometry);
  }
  QORGeometry_var none;
  // With an empty axis and no depth there is nothing to build a cylinder from, and that has to be
  // reported as a failure.
  const QORISpecObject_var flat = QORDrawnThreads::Add(top, {25, 30}, 6, 0, 0, makeResult({}, 0));
  EXPECT_EQ(QORDftVolatileFeatureDimRep(flat, -1).GetThreadGeometry(none), E_FAIL);
}

TEST_F(ThreadDimension, LeavesNothingBehind) {
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORISpecObject_var thread = QORDrawnThreads::Add(top, {25, 30}, 6, 0, 0, plate.left),
                           plain = QORDrawnThreads::Add(top, {70, 30}, 10, 0, 0, plate.right);
  Create(top, DrwDimDiameter, {thread}, {45, 30});  // with the first one the drawing gets its standard, which stays
  const int before = CountFeatures();
  // Each refusal has its own reason, and all of them share one count: whatever the factory has
  // begun by then has to be gone again.
  EXPECT_FALSE(Create(top, DrwDimDiameter, {plain}, {45, 30})) << "no thread";
  EXPECT_FALSE(Create(top, DrwDimAngle, {thread}, {45, 30}));
  EXPECT_FALSE(Create(top, DrwDimLength, {thread}, {45, 30})) << "it is seen from its end";
  EXPECT_FALSE(Create(top, DrwDimDiameter, {thread}, {45, 30}, 0)) << "it can't but follow";
  EXPECT_EQ(CountFeatures(), before);

  // The step holds the creation alone, so one undo must lead back to exactly the count from
  // before.
  QORUndoManager::Begin();
  const QORIDrwDimDimension_var made = Create(top, DrwDimDiameter, {thread}, {45, 30});
  QORUndoManager::Commit();
  ASSERT_TRUE(made);
  QORUndoManager::Undo();
  EXPECT_EQ(CountFeatures(), before);
  QORUndoManager::Redo();
  // The hole changes only after the redo. A dimension that came back with its value but without
  // its link would still show 12.
  Plate::SetDiameter(plate.left, 14);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(GetValue(made), 14, 1e-9) << "it follows again";
}

// A constraint of the part, and where it comes from.
TEST_F(ThreadDimension, ShowsWhatAPartOffers) {
  const QORISpecObject_var constraint = plate.MeasureWidth();
  ASSERT_TRUE(constraint);
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top()), side = sheet.Show(plate.GetRoot(), Sheet::Side());
  // Each call makes a new info object that names the pad and its part. The constraint to be shown
  // is handed over beside it.
  const auto offer = [&] {
    QORIDftGenDimInfo_var info;
    // The factory takes an interface id and an untyped pointer. ReceiveAny supplies both for the
    // type of the handle, so the two can't disagree.
    const auto out = info.ReceiveAny();
    QORIDrwFactory_var(sheet.GetContainer())->Create(out.iid, out.object);
    info->SetFeatureData(plate.pad, plate.GetRoot(), nullptr, nullptr);
    return info;
  };
  const QORIDrwDimDimension_var width = Create(top, DrwDimDistance, {offer(), constraint}, {50, -15});
  ASSERT_TRUE(width);
  EXPECT_NEAR(GetValue(width), 100, 1e-6);
  QORMathPoint2D start, end;
  width->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
  EXPECT_NEAR(start.y, -15, 1e-6);
  EXPECT_EQ(QORIDrwDimDimensionMdl_var(width)->GetCreationType(), GenStrong);

  // The right corners move from x = 100 to x = 90, so the constraint of the part changes and the
  // dimension has to show 90.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORISpecObject_var(width)->Update(nullptr);
  EXPECT_NEAR(GetValue(width), 90, 1e-6);
  EXPECT_FALSE(IsMarked(width));

  // Made before the features are counted, so that it is part of both counts.
  const QORISpecObject_var refused = offer();
  const int before = CountFeatures();
  EXPECT_FALSE(Create(side, DrwDimAngle, {refused, constraint}, {50, -15}));
  // A refusal mustn't use up what was offered: the info object still belongs to the caller.
  EXPECT_FALSE(refused->IsNull());
  EXPECT_EQ(CountFeatures(), before);
}

}  // namespace

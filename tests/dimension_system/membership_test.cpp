// How dimensions come into a system and leave it: made from what is picked, or made before.
#include "host/drawing/commands.h"
#include "host/knowledge/parameter.h"
#include "interfaces/view_context.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "tests/dimension_system/scene.h"

namespace {

// Takes dimensions into systems along several paths, from a picked element, as an existing
// dimension or several at once through a command, and lets them go again. Successful joins are
// checked by value, height and father, since a member's father is its system and after leaving it
// is the system's own father or the component. Refusals are checked by what must stay the same:
// the number of features, the members, the candidate's slant, value and father. After AddDimension
// the tests call ReleaseMembersUpdate before they read the new member.
int CountFeatures(const QORIContainer_var& container) {
  QORListValQORBaseUnknown_var features;
  container->ListMembers("QORISpecObject", features);
  return features.Size();
}

class NewMember : public DimensionSystemScene {
 protected:
  // Gives the features in the order of the members, so that a comparison with a vector checks both
  // who is in the system and in which order.
  static std::vector<QORISpecObject_var> ListFeatures(const QORIDrwDimSystem_var& system) {
    std::vector<QORISpecObject_var> members;
    for (const Dimension& member : ListMembers(system)) members.push_back(member.feature);
    return members;
  }
  // Picks at a height of 10, the upper end of the post in this scene's use of it, and expects
  // success. The members' updates are released before returning, so callers can read the value and
  // the height at once. The one handle fills all three fields of the result.
  static Dimension Pick(const QORIDrwDimSystem_var& system, const Post& post) {
    QORMathPoint2D top(post.x, 10);
    QORIDrwDimDimension_var member;
    const HRESULT result = system->AddDimension(post.line, member.Receive(), &top, 0, 1);
    EXPECT_EQ(result, S_OK);
    QORIDrwDimSystemMdl_var(system)->ReleaseMembersUpdate();
    return {member, member, member};
  }
};

TEST_F(NewMember, IsMeasuredFromWhereItsSystemStarts) {
  const struct {
    QORDrwDimSystemType type;
    // The system holds 0 to 20 at a height of 25. A chain goes on from 20, so 50 - 20 = 30 at the
    // same height. A stack measures from 0, thus 50, one step of 8 higher at 33. Cumulated ones
    // also measure 50 but stay at 25.
    double value, height;
  } cases[] = {{DimSystemChained, 30, 25}, {DimSystemStacked, 50, 33}, {DimSystemCumulated, 50, 25}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.type);
    const Post first = Stand(0), second = Stand(20), third = Stand(50);
    const QORIDrwDimSystem_var system = MakeSystem(each.type, {Measure(first, second, 25)});
    const Dimension made = Pick(system, third);
    ASSERT_TRUE(made.feature);
    EXPECT_EQ(made.feature->GetFather(), system);
    EXPECT_NEAR(made.GetValue(), each.value, 1e-6);
    EXPECT_NEAR(GetHeight(made), each.height, 1e-6);

    // It follows its post, as any dimension does.
    const QORMathPoint2D foot(60, 0), top(60, 10);
    // Moves the post from 50 to 60. The start of the new member stays where it was, so its value
    // grows by 10 whichever type the system has.
    ASSERT_EQ(QORSketchServices::SetLine(third.line, &foot.x, &top.x), S_OK);
    made.feature->Update(nullptr);
    EXPECT_NEAR(made.GetValue(), each.value + 10, 1e-6);
  }
}

TEST_F(NewMember, IsMeasuredFromTheNearestEndOfAChain) {
  const Post first = Stand(0), second = Stand(20), left = Stand(-15), right = Stand(50);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {Measure(first, second, 25)});
  // The chain spans 0 to 20. A post at -15 is nearest to 0 and gives 15, one at 50 is nearest to
  // 20 and gives 30. The first pick lengthens the chain on the left and must not change where the
  // second one starts.
  EXPECT_NEAR(Pick(system, left).GetValue(), 15, 1e-6);
  EXPECT_NEAR(Pick(system, right).GetValue(), 30, 1e-6);
}

// Between lines that leave one vertex. The new ones run to either side of those that are there.
TEST_F(NewMember, MeasuresAnAngleWhereTheOthersDo) {
  // Turns a point on the x axis about the origin, which is the vertex shared by the lines here.
  const auto at = [](double degrees, double distance) {
    return QORMathPoint2D(distance, 0).Rotated({}, degrees * QORDegreeToRadian);
  };
  const struct {
    QORDrwDimSystemType type;
    // One angle from 0 to 30 degrees at a radius of 40 is there. At 75, a stack measures from 0
    // and steps out to 48, while a chain goes on from 30 and gets 45. At -20 the new angle lies on
    // the other side of 0, overlaps nothing and stays at 40 in a stack too.
    double pick, value, radius;
  } cases[] = {{DimSystemStacked, 75, 75, 48},    {DimSystemStacked, -20, 20, 40}, {DimSystemCumulated, 75, 75, 40},
               {DimSystemCumulated, -20, 20, 40}, {DimSystemChained, 75, 45, 40},  {DimSystemChained, -20, 20, 40}};
  for (const auto& each : cases) {
    SCOPED_TRACE(testing::Message() << "system of type " << each.type << ", pick at " << each.pick);
    const QORIDrwDimSystem_var system = MakeSystem(each.type, {MeasureAngle(0, 30, 40)});
    QORMathPoint2D pick = at(each.pick, 70);
    QORIDrwDimDimension_var member;
    const QORISpecObject_var ray = scene.Line({0, 0}, at(each.pick, 100));
    ASSERT_EQ(system->AddDimension(ray, member.Receive(), &pick, 0, 1), S_OK);
    QORIDrwDimSystemMdl_var(system)->ReleaseMembersUpdate();
    const Dimension made{member, member, member};
    // The value of an angle is in radians and is converted for the comparison with the table.
    EXPECT_NEAR(made.GetValue() * QORRadianToDegree, each.value, 1e-6);
    // The vertex is at the origin, so the distance of an end from there is the radius of the
    // dimension line.
    EXPECT_NEAR(made.GetEnds().first.DistanceTo({}), each.radius, 1e-6);
  }
}

TEST_F(NewMember, LeavesNothingBehindWhenItIsRefused) {
  const Post first = Stand(0), second = Stand(20);
  const QORISpecObject_var circle = scene.Circle({50, 5}, 3), text = scene.Add("DrwSimpleText");
  const Dimension member = Measure(first, second, 25);
  const QORIDrwDimSystem_var basic = MakeSystem(DimSystemBasic, {member}),
                             stacked = MakeSystem(DimSystemStacked, {Measure(first, second, 40)}),
                             empty = scene.Add("DrwDimSystem");
  // The empty system gets a type that has an order, so that the refusal below comes from the lack
  // of members and not from the type.
  QORIDrwDimSystemMdl_var(empty)->SetSystemType(DimSystemStacked);
  QORMathPoint2D pick(0, 5);
  const struct {
    const char* what;
    QORIDrwDimSystem_var system;
    QORBaseUnknown_var element;
    QORMathPoint2D* position;
    // A missing element is reported as E_INVALIDARG, the other refusals as E_FAIL. The distance of
    // 0 comes from picking the very post at which the stack starts.
    HRESULT result;
  } cases[] = {{"no element", stacked, nullptr, &pick, E_INVALIDARG},
               {"no place", stacked, second.line, nullptr, E_FAIL},
               {"nothing to measure from", empty, second.line, &pick, E_FAIL},
               {"a system without order", basic, second.line, &pick, E_FAIL},
               {"a distance of 0", stacked, first.line, &pick, E_FAIL},
               {"nothing that can be measured", stacked, text, &pick, E_FAIL},
               {"a member of another system", stacked, member.feature, nullptr, E_FAIL}};
  for (const auto& [what, system, element, position, expected] : cases) {
    SCOPED_TRACE(what);
    // Counted afresh in each case, just before the call. A dimension that was created and then
    // left in the container after a refusal would show as a higher count.
    const int features = CountFeatures(scene.GetContainer());
    const std::size_t members = ListMembers(system).size();
    QORIDrwDimDimension_var made;
    EXPECT_EQ(system->AddDimension(element, made.Receive(), position, 0, 1), expected);
    EXPECT_FALSE(made);
    EXPECT_EQ(CountFeatures(scene.GetContainer()), features);
    EXPECT_EQ(ListMembers(system).size(), members);
  }
}

// It would be drawn in the wrong view, or as one that can't be measured.
TEST_F(NewMember, StaysAsItWasWhenItIsRefused) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50);
  // Such as between parallel curves: it has no direction but its own.
  const Dimension offset = Measure(first, second, 25, DrwDimDistanceOffset),
                  wider = Measure(first, third, 25, DrwDimDistanceOffset), alone = Measure(first, third, 40);
  constexpr double slant = 15;
  // The slant is a trace: a candidate that was adapted to the system before being refused, and not
  // set back, would no longer have these 15 degrees.
  for (const Dimension& each : {wider, alone})
    ASSERT_EQ(QORIDrwDimExtensionLineLinear_var(each.dimension->GetExtensionLine())->SetSlant(slant), S_OK);
  const QORIDrwDimSystem_var stacked = MakeSystem(DimSystemStacked, {offset});
  const auto expectUntouched = [&](const Dimension& candidate) {
    double degrees = 0;
    QORIDrwDimExtensionLineLinear_var(candidate.dimension->GetExtensionLine())->GetSlant(&degrees);
    EXPECT_EQ(degrees, slant);
    // The candidate must lie beside the system, under the same father, and not inside it.
    EXPECT_EQ(candidate.feature->GetFather(), QORISpecObject_var(stacked)->GetFather());
    EXPECT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
    EXPECT_FALSE(candidate.IsMarked());
    // Both candidates measure from the post at 0 to the one at 50, so one expected value serves
    // for both.
    EXPECT_NEAR(candidate.GetValue(), 50, 1e-6);
  };
  EXPECT_EQ(Add(stacked, wider), E_FAIL);
  expectUntouched(wider);

  const QORIView_var elsewhere = QORDrawingServices::NewView(scene.sheet, ViewPrimary, u"Elsewhere");
  QORDimSystemDefinition definition;
  definition.SystemType = DimSystemStacked;
  // The dimension belongs to the scene's view while the factory works on another one. The refusal
  // shows as a null result, and the dimension must not have been moved over.
  EXPECT_FALSE(QORDrwDimSystemFactory(elsewhere).CreateDimSystem(alone.dimension, definition));
  expectUntouched(alone);
}

// A user takes all dimensions of a hole and puts them in a row. Where nothing lay apart before, nothing is lost.
TEST_F(NewMember, IsNotWhatLiesSquareToTheRow) {
  const auto point = [&](double x, double y) {
    const double place[] = {x, y};
    return QORI2DWFFactory_var(scene.view)->CreatePoint(place);
  };
  // The row will run along x. Between the corner and the point above it the distance is 80 upwards
  // but 0 along the row, so taking that dimension in would turn 80 into 0.
  const QORISpecObject_var corner = point(0, 0), right = point(150, 0), above = point(0, 80);
  const std::pair<QORDrwDimSystemType, bool> cases[] = {{DimSystemChained, false},   {DimSystemChained, true},
                                                        {DimSystemStacked, false},   {DimSystemStacked, true},
                                                        {DimSystemCumulated, false}, {DimSystemCumulated, true}};
  for (const auto& [type, isHidden] : cases) {
    SCOPED_TRACE(testing::Message() << type << (isHidden ? ", hidden" : ""));
    const Dimension width = scene.Measure(DrwDimDistance, CstDistance, {corner, right}, {75, -20}),
                    height = scene.Measure(DrwDimDistance, CstDistance, {corner, above}, {-20, 40}),
                    level = scene.Measure(DrwDimDistance, CstDistance, {corner, above}, {-20, 40});
    // Uses the same two points as the one before it but is set to measure along x. Its value is 0
    // already, so it loses nothing by joining, and it is accepted at the end.
    level.model->SetModesAndRecompute(DrwDimXMeasure, DrwDimXRep, nullptr);
    level.feature->Update(nullptr);
    // Kept from before the attempt, so that the dimension line can be compared end by end
    // afterwards.
    const auto ends = height.GetEnds();
    const QORIDrwDimSystem_var row = MakeSystem(type, {width});
    const QORISpecAttrKey_var activity = QORKeySetDraftCatalog::GetKeyDrwAnnotationComponentInactivationFlag();
    // Hides the dimension by setting its activity to false. The refusal has to be the same when it
    // isn't shown.
    QOROwnParameter::Add(height.feature, activity, QOROwnParameter::Boolean, "Activity", !isHidden);
    EXPECT_EQ(QORDrawingCommands::Join(row, {height.feature}), E_FAIL);
    // Made active again before the update, so that the value, the mark and the ends below are
    // those of a dimension that takes part in it.
    QORIActivate_var(height.feature)->Activate();
    EXPECT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
    EXPECT_EQ(ListFeatures(row), std::vector{width.feature});
    EXPECT_NEAR(height.GetValue(), 80, 1e-6);
    EXPECT_FALSE(height.IsMarked());
    EXPECT_EQ(height.GetEnds(), ends);
    EXPECT_EQ(Add(row, level), S_OK);
  }
}

// A point that the user has drawn on the post that the system starts at.
TEST_F(NewMember, LeavesWhatWasPickedWhenItIsRefused) {
  const Post first = Stand(0), second = Stand(20);
  const QORIDrwDimSystemMdl_var system = MakeSystem(DimSystemStacked, {Measure(first, second, 25)});
  const QORMathPoint2D place(0, 4);
  const QORISpecObject_var point = QORI2DWFFactory_var(scene.view)->CreatePointOnCurve(first.line, &place.x);
  QORI2DPointOnCurve_var(point)->SetOffset(0.0);
  QORAnn3D2DSelection pick(scene.view, point, nullptr, &place, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
  QORIDrwDimDimension_var member;
  // The point lies on the post at 0, where the stack starts, so there is no distance to measure.
  // The call fails, and cleaning up after it must spare the point, which was there before.
  EXPECT_EQ(system->AddDimensionFromSelection(&pick, member.Receive(), 0, 1), E_FAIL);
  EXPECT_FALSE(point->IsNull());
}

TEST_F(NewMember, IsTheOneThatWasThere) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50);
  const Dimension left = Measure(first, second, 25), right = Measure(second, third, 40);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {left, right});
  // Adding a member a second time succeeds without a second entry: the list still holds two, in
  // the same order.
  EXPECT_EQ(Add(system, right), S_OK) << "again";
  EXPECT_EQ(ListFeatures(system), (std::vector{left.feature, right.feature}));

  const QORISpecObject_var father = QORISpecObject_var(system)->GetFather();
  EXPECT_EQ(system->RemoveDimension(left.dimension), S_OK);
  // A member that leaves goes to the father of the system, which was read before the removal.
  EXPECT_EQ(left.feature->GetFather(), father);
  EXPECT_EQ(ListFeatures(system), std::vector{right.feature});
  EXPECT_EQ(system->RemoveDimension(left.dimension), E_UNEXPECTED) << "it has left";

  // Empties the system but leaves the dimension alive under the former father. With no member
  // left, the same call gives E_FAIL.
  EXPECT_EQ(QORIDrwDimSystemMdl_var(system)->RemoveAllDimensions(0), S_OK);
  EXPECT_EQ(right.feature->GetFather(), father);
  EXPECT_EQ(ListMembers(system).size(), 0u);
  EXPECT_EQ(QORIDrwDimSystemMdl_var(system)->RemoveAllDimensions(0), E_FAIL) << "nobody is left";
}

// Where no command runs, an application may draw it at once.
TEST_F(NewMember, HasItsPlaceWhenTheCallReturns) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50), fourth = Stand(90);
  const Dimension base = Measure(first, second, 25), longest = Measure(first, fourth, 15),
                  middle = Measure(first, third, 70);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {base});
  ASSERT_EQ(Add(system, longest), S_OK);
  // The height of 15 it had before is dropped. As the longer of two it lies one step above the
  // base, at 25 + 8 = 33.
  EXPECT_NEAR(GetHeight(longest), 33, 1e-6);
  ASSERT_EQ(Add(system, middle), S_OK);
  EXPECT_NEAR(GetHeight(base), 25, 1e-6);
  // With a value of 50 it belongs between 20 and 90. It takes the place at 33, and the longest is
  // pushed on to 41. No update is asked for between the call and these checks.
  EXPECT_NEAR(GetHeight(middle), 33, 1e-6);
  EXPECT_NEAR(GetHeight(longest), 41, 1e-6);
}

// As a command does with what the user has selected.
TEST_F(NewMember, ComesWithOthers) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50), fourth = Stand(90);
  const Dimension base = Measure(first, second, 25), middle = Measure(first, third, 70),
                  longest = Measure(first, fourth, 15);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {base});
  // The longest is named first on purpose of the check: the heights must follow the values, 50
  // below 90, and not the order of the selection.
  EXPECT_EQ(QORDrawingCommands::Join(system, {longest.feature, middle.feature}), S_OK);
  EXPECT_NEAR(GetHeight(middle), 33, 1e-6);
  EXPECT_NEAR(GetHeight(longest), 41, 1e-6);

  // Their updates no longer wait.
  const QORMathPoint2D foot(100, 0), top(100, 10);
  ASSERT_EQ(QORSketchServices::SetLine(fourth.line, &foot.x, &top.x), S_OK);
  // Read without any update in between: moving the post from 90 to 100 must reach the member by
  // itself.
  EXPECT_NEAR(longest.GetValue(), 100, 1e-6);
}

// However many come, from the longest to the shortest: a stack of 600 took half a minute.
TEST_F(NewMember, PushesOthersAsideOnceWhenManyComeTogether) {
  // Tells how often the dimension line of the longest member is changed while the given number of
  // dimensions joins a stack at once.
  const auto countMoves = [this](int count) {
    const Post origin = Stand(0);
    std::vector<Dimension> members;
    QORListValQORBaseUnknown_var joining;
    // Runs downwards, so the longest comes first and each later one belongs below it. Joining them
    // singly would push the longest outwards again and again. The base at 10 is shorter than the
    // shortest of them, at 20.
    for (int i = count; i > 0; --i) members.push_back(Measure(origin, Stand(20 * i), 25));
    for (const Dimension& member : members) joining.Append(member.feature);
    const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {Measure(origin, Stand(10), 25)});
    const auto longest = members.front().dimension->GetDimensionLine();
    // Taken after everything is built, so that the changes made while creating the dimension don't
    // count.
    const int before = QORFeatureProbe::GetModificationCount(longest);
    EXPECT_EQ(QORDrawingCommands::Join(system, joining), S_OK);
    // The longest ends above the base and all the others: 25 + 8 * 4 = 57 for four, 25 + 8 * 20 =
    // 185 for twenty.
    EXPECT_NEAR(GetHeight(members.front()), 25 + 8 * count, 1e-6);
    return QORFeatureProbe::GetModificationCount(longest) - before;
  };
  // The counts are compared with each other instead of with a fixed number: the work on one member
  // must not grow with how many come.
  EXPECT_EQ(countMoves(20), countMoves(4));
}

TEST_F(NewMember, StaysAnAnnotationOfItsView) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50);
  const Dimension left = Measure(first, second, 25), right = Measure(second, third, 40),
                  alone = Measure(first, third, 60);
  MakeSystem(DimSystemChained, {left, right});
  const QORIAnnAnnotationSet_var annotations = scene.view;
  // Both members count as well as the one outside, and the system itself adds nothing to the
  // number.
  EXPECT_EQ(annotations->GetAnnotationCount(), 3);
  for (const Dimension& each : {left, right, alone}) EXPECT_EQ(annotations->ContainsAnnotation(each.feature), S_OK);
  EXPECT_EQ(annotations->RemoveAll(), S_OK);
  EXPECT_TRUE(annotations->IsEmpty());
}

// Which holds its annotations itself, where views have an object for that.
TEST_F(NewMember, OfA2DComponentGoesBackToIt) {
  DimensionScene component;
  // The view is replaced before anything is drawn, so the posts, the dimensions and the system all
  // belong to the component.
  component.view = QORDrawingServices::NewDetail2D(component.sheet, "Component");
  std::vector<QORISpecObject_var> posts;
  for (const double x : {0, 20, 50}) posts.push_back(component.Line({x, 0}, {x, 10}));
  const Dimension first = component.Measure(DrwDimDistance, CstDistance, {posts[0], posts[1]}, {10, 25}),
                  second = component.Measure(DrwDimDistance, CstDistance, {posts[1], posts[2]}, {35, 40});
  QORDimSystemDefinition definition;
  definition.SystemType = DimSystemChained;
  const QORIDrwDimSystem_var system =
      QORDrwDimSystemFactory(component.view).CreateDimSystem(first.dimension, definition);
  ASSERT_TRUE(system);
  ASSERT_EQ(Add(system, second), S_OK);
  // Releases the updates of the members before the height is read. The second one has then come
  // from 40 to the height of the first.
  QORIDrwDimSystemMdl_var(system)->ReleaseMembersUpdate();
  EXPECT_EQ(second.feature->GetFather(), system);
  EXPECT_NEAR(GetHeight(second), GetHeight(first), 1e-6);
  EXPECT_EQ(system->RemoveDimension(second.dimension), S_OK);
  // Outside a system the father is the component's view itself. The value of 50 - 20 = 30 must
  // outlast both joining and leaving.
  EXPECT_EQ(second.feature->GetFather(), component.view);
  EXPECT_EQ(ListMembers(system).size(), 1u);
  EXPECT_NEAR(second.GetValue(), 30, 1e-6);
}

}  // namespace

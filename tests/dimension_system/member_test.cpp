// What changes for a dimension when it is a member of a system.
#include "host/drawing/commands.h"
#include "host/features/document.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "tests/dimension_system/scene.h"

namespace {

// Puts dimensions into systems with MakeSystem and checks what membership does to their direction,
// height and possible modes when they are moved, turned, rerooted, undone, reloaded or removed.
// Most checks change something, update the container or the single feature, and then compare
// values and heights within 1e-6. Where a height differs between types, it is because stacked
// members lie 8 apart while the others share one height.
class SystemMemberTest : public DimensionSystemScene {
 protected:
  // The difference of the ends becomes a direction of length 1, so that a cross product of two
  // results is the sine of the angle between them.
  static QORMathVector2D GetDirection(const Dimension& dimension) {
    const auto [start, end] = dimension.GetEnds();
    return QORMathDirection2D(end - start);
  }
};

// The first one measures along the x axis, between points that lie in a zigzag.
TEST_F(SystemMemberTest, MeasuresInTheDirectionOfTheFirstOne) {
  const auto point = [&](double x, double y) {
    const double place[] = {x, y};
    return QORI2DWFFactory_var(scene.view)->CreatePoint(place);
  };
  const QORISpecObject_var left = point(0, 0), middle = point(30, 40), right = point(60, 0);
  // Each pair of points is 30 apart in x and 40 in y, thus 50 apart in a straight line. A value of
  // 30 shows measuring along x, a value of 50 measuring from point to point.
  const Dimension first = scene.Measure(DrwDimDistance, CstDistance, {left, middle}, {15, 60}),
                  second = scene.Measure(DrwDimDistance, CstDistance, {middle, right}, {60, 60});
  first.model->SetModesAndRecompute(DrwDimXMeasure, DrwDimXRep, nullptr);
  first.feature->Update(nullptr);
  EXPECT_NEAR(first.GetValue(), 30, 1e-6);
  EXPECT_NEAR(second.GetValue(), 50, 1e-6);

  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {first, second});
  // The second one still has its own mode here. Its value falls from 50 to 30 because it now takes
  // the x direction from the first member.
  second.feature->Update(nullptr);
  EXPECT_NEAR(second.GetValue(), 30, 1e-6);
  EXPECT_NEAR(GetHeight(second), GetHeight(first), 1e-6);

  QORRawCollint measuring, representations;
  using Services = QORDrwDimServices;
  // A member has no free choice of modes, which the call reports as S_FALSE. Once it has left the
  // system, the same call gives S_OK and lists the y measure again.
  EXPECT_EQ(Services::GetListOfPossibleMeasureModesAndRepModes(second.dimension, measuring, representations), S_FALSE);
  ASSERT_EQ(system->RemoveDimension(second.dimension), S_OK);
  EXPECT_EQ(Services::GetListOfPossibleMeasureModesAndRepModes(second.dimension, measuring, representations), S_OK);
  EXPECT_TRUE(measuring.Locate(DrwDimYMeasure));
}

TEST_F(SystemMemberTest, TurnsWithTheFirstOne) {
  const std::vector<Post> posts = {Stand(0), Stand(20), Stand(50)};
  const Dimension first = Measure(posts[0], posts[1], 25), second = Measure(posts[1], posts[2], 25);
  MakeSystem(DimSystemChained, {first, second});
  const QORMathTransformation2D turn(QORMath2x2Matrix::Rotation(QORPI / 6), {0, 0});
  // The posts are turned by 30 degrees about the origin, which keeps the distances of 20 and 30
  // but changes the direction along which they are measured.
  for (const Post& post : posts) QORSketchServices::Transform(post.line, turn);
  ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
  EXPECT_NEAR(first.GetValue(), 20, 1e-6);
  EXPECT_NEAR(second.GetValue(), 30, 1e-6);
  const QORMathVector2D along = GetDirection(first);
  // The sine of 30 degrees is 0.5. The absolute value is taken since the ends may run either way
  // along the line.
  EXPECT_NEAR(std::abs(Cross(along, {1, 0})), 0.5, 1e-6);
  EXPECT_NEAR(Cross(along, GetDirection(second)), 0, 1e-6);
  // Parallel lines could still lie side by side. The vector from one start to the other must also
  // run along the common direction, so its cross product with it is 0.
  EXPECT_NEAR(Cross(along, second.GetEnds().first - first.GetEnds().first), 0, 1e-6) << "they are on one line";
}

// Like the notches of a seam on a piece that lies otherwise: whichever of them is led there first.
TEST_F(SystemMemberTest, TurnsWithTheFirstOneThatIsLedToOtherElements) {
  const auto point = [&](const QORMathPoint2D& place) {
    return QORI2DWFFactory_var(scene.view)->CreatePoint(&place.x);
  };
  // The last point lies 10 off the line of the other two. From (20, 0) to (50, 10) it is about
  // 31.6 straight, but 30 along the first member, so the value tells which direction is used.
  const QORMathPoint2D places[] = {{0, 0}, {20, 0}, {50, 10}};
  for (const bool isFirstOneLast : {false, true}) {
    SCOPED_TRACE(isFirstOneLast);
    std::vector<QORISpecObject_var> notches, others;
    for (const QORMathPoint2D& place : places) {
      notches.push_back(point(place));
      // The same places turned by 30 degrees about the origin. Distances along the turned row are
      // therefore still 20 and 30.
      others.push_back(point(place.Rotated({0, 0}, QORPI / 6)));
    }
    const auto measure = [&](int i) {
      return scene.Measure(DrwDimDistance, CstDistance, {notches[i], notches[i + 1]}, {10, 25});
    };
    const Dimension members[] = {measure(0), measure(1)};
    MakeSystem(DimSystemChained, {members[0], members[1]});
    // Gives the order 0, 1 or 1, 0. Between the two calls one member refers to the turned points
    // and the other to the old ones, and the outcome after the update must not depend on which
    // came first.
    for (const int i : {isFirstOneLast ? 1 : 0, isFirstOneLast ? 0 : 1})
      EXPECT_EQ(members[i].model->Reroot({}, {others[i], others[i + 1]}, nullptr), S_OK);
    ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
    EXPECT_NEAR(members[0].GetValue(), 20, 1e-6);
    EXPECT_NEAR(members[1].GetValue(), 30, 1e-6);
  }
}

TEST_F(SystemMemberTest, StaysWhereTheHandHasPutItUnlessItIsTheFirstOne) {
  using Put = void (*)(const Dimension& member, double height);
  // Each way takes the height to reach, not the distance to go: the first two subtract the present
  // height to get the shift. From 20 to 30 they move by 10.
  constexpr std::pair<const char*, Put> ways[] = {
      {"moved",
       [](const Dimension& member, double height) {
         const QORMathVector2D up(0, height - GetHeight(member));
         EXPECT_EQ(QORDrawingCommands::Move({member.dimension}, QORMathTransformation2D({}, up)), S_OK);
       }},
      {"moved aslant",
       [](const Dimension& member, double height) {
         // The 5 along the row must not matter: the checks below expect the same heights as for a
         // straight move.
         const QORMathVector2D aslant(5, height - GetHeight(member));
         EXPECT_EQ(QORDrawingCommands::Move({member.dimension}, QORMathTransformation2D({}, aslant)), S_OK);
       }},
      {"dragged", [](const Dimension& member, double height) {
         // A drag has three calls in this order: the position is set between the begin and the end
         // of the move.
         member.dimension->BeginMove();
         member.dimension->PositionFromPoint({20, height}, DimMovesLine, DimSectorKept);
         member.dimension->EndMove();
       }}};
  const Post posts[] = {Stand(0), Stand(40), Stand(80)};
  // They are laid out from the shortest one. In a chain, that is the first one.
  const struct {
    QORDrwDimSystemType type;
    bool isShortestFirst;
  } systems[] = {{DimSystemChained, true},
                 {DimSystemStacked, true},
                 {DimSystemStacked, false},
                 {DimSystemCumulated, true},
                 {DimSystemCumulated, false}};
  for (const auto& [way, put] : ways)
    for (const auto& [type, isShortestFirst] : systems) {
      SCOPED_TRACE(testing::Message() << "in a system of type " << type << ", " << way << ", " << isShortestFirst);
      // The shortest spans 0 to 40. In a chain the other spans 40 to 80 and is just as long,
      // otherwise 0 to 80. The references then name them by their order in the system, so the same
      // steps serve for both orders.
      const Dimension shortest = Measure(posts[0], posts[1], 20),
                      longest = Measure(posts[type == DimSystemChained ? 1 : 0], posts[2], 20),
                      &first = isShortestFirst ? shortest : longest, &second = isShortestFirst ? longest : shortest;
      MakeSystem(type, {first, second});
      const auto expectInLine = [&](double height) {
        QORUpdateContainer(scene.GetContainer());
        EXPECT_NEAR(GetHeight(shortest), height, 1e-6);
        // Written for the shortest as the base: at a height of 20 the longest lies at 28 in a
        // stack and at 20 in the other types.
        EXPECT_NEAR(GetHeight(longest), type == DimSystemStacked ? height + 8 : height, 1e-6);
      };
      expectInLine(20);
      put(first, 30);
      // If the first member is also the shortest, the row goes with it to 30. If it is the
      // longest, the update takes it back into line with the shortest, which is still at 20.
      expectInLine(isShortestFirst ? 30 : 20);

      const double place = GetHeight(first);
      put(second, 60);
      // The body checks before it updates, so the first pass sees the heights right after the move
      // and the second pass those after an update.
      for (const char* when : {"put there", "updated"}) {
        EXPECT_NEAR(GetHeight(second), 60, 1e-6) << when;
        EXPECT_NEAR(GetHeight(first), place, 1e-6) << when;
        QORUpdateContainer(scene.GetContainer());
      }
      put(first, 40);
      // Putting the first one anywhere brings the row into line again, at the height of the
      // shortest: 40 if that is the one just moved, otherwise the 60 it was given before.
      expectInLine(isShortestFirst ? 40 : 60);
    }
}

TEST_F(SystemMemberTest, IsStillThereWhenTheStepIsDoneAgainOrTheDrawingIsLoaded) {
  const Post posts[] = {Stand(0), Stand(40), Stand(80), Stand(120)};
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    std::vector<Dimension> members;
    // In a chain the members run 0 to 40, 40 to 80 and 80 to 120. Otherwise they all start at 0
    // and measure 40, 80 and 120.
    for (const int end : {1, 2, 3})
      members.push_back(Measure(posts[type == DimSystemChained ? end - 1 : 0], posts[end], 20));
    MakeSystem(type, members);
    const auto expectAt = [&](double height, const char* when) {
      // Checked on both sides of an update, because the restored height could be right at first
      // and then be overwritten when the row is laid out again.
      EXPECT_NEAR(GetHeight(members[1]), height, 1e-6) << when;
      QORUpdateContainer(scene.GetContainer());
      EXPECT_NEAR(GetHeight(members[1]), height, 1e-6) << when << ", and updated";
    };
    QORUpdateContainer(scene.GetContainer());
    const double inLine = GetHeight(members[1]), aside = inLine + 30;
    {
      // The block ends the life of the step before Undo() is called, with the move inside it.
      const Step step;
      QORDrawingCommands::Move({members[1].dimension}, QORMathTransformation2D({}, {0, 30}));
    }
    QORUndoManager::Undo();
    expectAt(inLine, "undone");
    QORUndoManager::Redo();
    expectAt(aside, "done again");
    QORDocument* const document = QORILinkableObject_var(scene.GetContainer())->GetDocument();
    document->Close();
    document->Load();
    expectAt(aside, "loaded");

    const double place = GetHeight(members[2]);
    // The shortest member goes. In a stack the last one comes down by one distance of 8, even
    // though the middle one was put aside by hand. In the other types it keeps its height.
    QORDeleteFeature(members[0].feature);
    EXPECT_NEAR(GetHeight(members[2]), type == DimSystemStacked ? place - 8 : place, 1e-6)
        << "the others don't follow it";
  }
}

TEST_F(SystemMemberTest, IsMovedWithTheFirstOneAndNotAlone) {
  const Post origin = Stand(0), near = Stand(20), far = Stand(50);
  const Dimension first = Measure(origin, near, 25), second = Measure(origin, far, 25);
  MakeSystem(DimSystemStacked, {first, second});
  const double up[] = {0, 5};
  // The first pass lifts both by 5, from 25 to 30 and from 33 to 38. The second pass moves the
  // other member alone, and after the update the same heights are expected, so that move has no
  // effect.
  for (const Dimension& moved : {first, second}) {
    moved.dimension->Move(up);
    ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
    EXPECT_NEAR(GetHeight(first), 30, 1e-6);
    EXPECT_NEAR(GetHeight(second), 38, 1e-6);
  }
}

}  // namespace

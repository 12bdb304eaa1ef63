// Where the lines of a system's members stand, whatever order they came in and however they were measured.
#include <algorithm>
#include <cmath>

#include "interfaces/text.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngine.h"
#include "tests/dimension_system/scene.h"
#include "tests/standard_scene.h"

namespace {

// These tests make dimensions at chosen heights, join them in a system, run a layout and compare
// where the lines then stand with numbers worked out by hand. Most members are listed out of order
// or measured at heights that do not fit together, so a right result can come only from the
// layout. Update, LineUp, or the end of a command triggers that layout, and the ends of the lines
// are read straight from the members afterwards. Heights are in units of the view, so a distance
// on paper has to be divided by the scale of the view.
class SystemLayoutTest : public DimensionSystemScene {
 protected:
  // The distance from the point of origin to the start of the arc is the radius only because the
  // angles here have their vertex at the origin.
  static double GetRadius(const Dimension& angle) { return angle.GetEnds().first.DistanceTo({}); }
};

// The height of the stack comes from the member that is listed first, 25 from the longest,
// although the shortest takes that place in the end. Each side of the origin counts its own steps:
// 20 and -30 share the first level, 50 and -70 the second. The 20, 90 and 60 at which the others
// were measured leave no trace.
TEST_F(SystemLayoutTest, StacksMembersOneStepApartOnPaperOnBothSidesOfTheOrigin) {
  for (const double scale : {1.0, 0.5, 4.0}) {
    SCOPED_TRACE(scale);
    QORIDftViewMakeUp_var(scene.view)->SetScale(scale);
    const Post origin = Stand(0), left = Stand(-30), farLeft = Stand(-70), right = Stand(20), farRight = Stand(50);
    const Dimension longest = Measure(origin, farLeft, 25), shortest = Measure(right, origin, 20),
                    onLeft = Measure(left, origin, 90), onRight = Measure(origin, farRight, 60);
    const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {longest, shortest, onLeft, onRight});
    ASSERT_EQ(system->Update(3), S_OK);
    // Adding a member again succeeds and changes nothing: the heights below still have one level
    // for it.
    EXPECT_EQ(QORIDrwDimLineUp_var(system)->AddDimension(shortest.dimension, 0), S_OK) << "it is a member already";
    // The step is 8 on paper whatever the scale, so in the view it is 8 at scale 1, 16 at 0.5 and
    // 2 at 4.
    const double step = 8 / scale;
    EXPECT_NEAR(GetHeight(shortest), 25, 1e-6);
    EXPECT_NEAR(GetHeight(onRight), 25 + step, 1e-6);
    EXPECT_NEAR(GetHeight(onLeft), 25, 1e-6);
    EXPECT_NEAR(GetHeight(longest), 25 + step, 1e-6);
  }
}

// Everything is built level and then turned about the origin, so the numbers stay those of a level
// stack: the first listed member gives 30, and the longer line goes one step of 8 further, to 38.
TEST_F(SystemLayoutTest, StacksObliqueMembers) {
  for (const double degrees : {30.0, 90.0, 200.0}) {
    SCOPED_TRACE(degrees);
    // The angles are in degrees while Rotated takes radians, hence the factor.
    const auto turned = [&](double x, double y) {
      return QORMathPoint2D(x, y).Rotated({}, degrees * QORDegreeToRadian);
    };
    const auto stand = [&](double x) { return scene.Line(turned(x, 0), turned(x, 10)); };
    const QORISpecObject_var origin = stand(0);
    const Dimension longest = scene.Measure(DrwDimDistance, CstDistance, {origin, stand(50)}, turned(25, 30)),
                    shortest = scene.Measure(DrwDimDistance, CstDistance, {stand(20), origin}, turned(10, 90));
    const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {longest, shortest});
    ASSERT_EQ(system->Update(3), S_OK);
    // The turned y axis has length 1, so the product with it gives the height of a point above the
    // turned base line. How far the point lies along the line drops out, and either end would do.
    const QORMathVector2D up = turned(0, 1) - QORMathPoint2D();
    EXPECT_NEAR((shortest.GetEnds().first - QORMathPoint2D()) * up, 30, 1e-6);
    EXPECT_NEAR((longest.GetEnds().first - QORMathPoint2D()) * up, 38, 1e-6);
  }
}

// A slanted first line would make a chain overlap, and lay the lines of a stack on each other.
TEST_F(SystemLayoutTest, SetsSlantingLinesUpright) {
  for (const QORDrwDimSystemType type : {DimSystemStacked, DimSystemCumulated, DimSystemChained}) {
    SCOPED_TRACE(type);
    const Post first = Stand(0), second = Stand(30), third = Stand(70);
    // A chain goes on from the second post, the other types measure again from the first. The same
    // choice gives the x at which the second line has to start: 30 in a chain, 0 otherwise.
    const Post& start = type == DimSystemChained ? second : first;
    const Dimension members[] = {Measure(first, second, 25), Measure(start, third, 25)};
    for (const Dimension& each : members) {
      const QORIDrwDimExtensionLineLinear_var lines = each.dimension->GetExtensionLine();
      ASSERT_EQ(lines->SetSlant(15), S_OK);
      // The slant is only a setting until the model is built again. The ends that are read next
      // would otherwise still be the old ones.
      each.model->Build(DrwOriginUpdate);
    }
    // Makes sure that the slant has really shifted the line sideways. Without this the checks
    // below would also pass if nothing had been slanted.
    ASSERT_GT(std::abs(members[0].GetEnds().first.x), 1);
    const QORIDrwDimSystem_var system = MakeSystem(type, {members[0], members[1]});
    EXPECT_EQ(system->Update(3), S_OK);
    EXPECT_NEAR(members[0].GetEnds().first.x, 0, 1e-6);
    EXPECT_NEAR(members[0].GetEnds().second.x, 30, 1e-6);
    EXPECT_NEAR(members[1].GetEnds().first.x, start.x, 1e-6);
    EXPECT_NEAR(members[1].GetEnds().second.x, 70, 1e-6);
    // Both members were measured at 25, so a stack has to part them by one step of 8, while a
    // chain and a cumulated system leave them level.
    EXPECT_NEAR(GetHeight(members[1]) - GetHeight(members[0]), type == DimSystemStacked ? 8 : 0, 1e-6);
  }
}

TEST_F(SystemLayoutTest, LeavesTheFirstAngleWhereItStandsAlsoBeyondItsVertex) {
  // Both lines point at the origin without reaching it: the second has the slope 12/16 = 36/48.
  // That puts the vertex of the angle at (0, 0), as GetRadius needs it.
  const QORISpecObject_var level = scene.Line({10, 0}, {60, 0}), rising = scene.Line({16, 12}, {48, 36});
  for (const bool isBeyond : {false, true}) {
    SCOPED_TRACE(isBeyond);
    const Dimension angle = scene.Measure(DrwDimAngle, CstAngle, {level, rising}, {40, 12});
    angle.dimension->SetAngleSector(isBeyond ? DrwDimSector2 : DrwDimSector0);
    // The sector is set first, then the line is moved into it and told to keep it. The opposite
    // sector gets the mirrored place, so both cases have a radius of the same size, on different
    // sides of the vertex.
    angle.dimension->MoveDimensionLine(isBeyond ? QORMathPoint2D(-40, -12) : QORMathPoint2D(40, 12), DimSectorKept);
    const double radius = GetRadius(angle);
    ASSERT_EQ(angle.GetEnds().first.x < 0, isBeyond);
    const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {angle});
    // The layout runs three times without a place to go to. A radius read with the wrong sign, or
    // one that shifts a little each time, would show by the second or third run.
    for (int i = 0; i < 3; ++i) {
      ASSERT_EQ(QORIDrwDimLineUp_var(system)->LineUp(nullptr), S_OK);
      EXPECT_NEAR(GetRadius(angle), radius, 1e-6);
    }
  }
}

// The two members, from 0 to 20 and from 30 to 70, share no post. The engine is made directly,
// without a system, and has to refuse both the lines and the values before it has moved anything:
// a failure leaves 25 and 60 as they were.
TEST_F(SystemLayoutTest, NothingMovesWithoutACommonOrigin) {
  const Dimension one = Measure(Stand(0), Stand(20), 25), other = Measure(Stand(30), Stand(70), 60);
  const auto engine = QORDrwSystemEngine::Create({one.dimension, other.dimension}, DimSystemStacked, {});
  EXPECT_EQ(engine->LineUp(), E_FAIL);
  EXPECT_EQ(engine->AlignValues(), E_FAIL);
  EXPECT_NEAR(GetHeight(one), 25, 1e-6);
  EXPECT_NEAR(GetHeight(other), 60, 1e-6);
}

TEST_F(SystemLayoutTest, PutsMembersOfAChainOrOfACumulatedSystemOnOneLine) {
  const Post posts[] = {Stand(0), Stand(20), Stand(50)};
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    // The second member shares the end of the first in a chain, and its start in a cumulated
    // system. It is measured at 40 and has to come down to 25, the height of the first.
    const Dimension first = Measure(posts[0], posts[1], 25),
                    second = Measure(posts[type == DimSystemChained ? 1 : 0], posts[2], 40);
    const QORIDrwDimSystem_var system = MakeSystem(type, {first, second});
    ASSERT_EQ(system->Update(3), S_OK);
    EXPECT_NEAR(GetHeight(first), 25, 1e-6);
    EXPECT_NEAR(GetHeight(second), 25, 1e-6);
  }
}

// A place given to LineUp becomes the height of the innermost line, and the rest keep their order
// and distance from it. Below the posts the steps turn round, so the lines move away from what
// they measure: -15, -23, -31, -39. Going back to 40 afterwards shows that the side is found anew
// each time.
TEST_F(SystemLayoutTest, TheWholeSystemFollowsTheLineThatIsDragged) {
  const Post origin = Stand(0), left = Stand(-30);
  const Dimension onLeft = Measure(origin, left, 25);
  std::vector<Dimension> onRight;
  for (const double x : {20, 50, 80, 110}) onRight.push_back(Measure(origin, Stand(x), 25));
  std::vector<Dimension> members = onRight;
  members.push_back(onLeft);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, members);
  // Above the posts, and below them.
  for (const double height : {40.0, -15.0, 40.0}) {
    SCOPED_TRACE(height);
    const QORMathPoint2D place(10, height);
    ASSERT_EQ(QORIDrwDimLineUp_var(system)->LineUp(&place), S_OK);
    const double step = height > 0 ? 8 : -8;
    // The member on the left is listed last, but it is alone on its side and so stands on the
    // first level.
    EXPECT_NEAR(GetHeight(onLeft), height, 1e-6);
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(GetHeight(onRight[i]), height + i * step, 1e-6);
  }
}

// The steps of a staircase have anchors at different heights, and the line of the first one runs between them.
TEST_F(SystemLayoutTest, ALineBetweenItsAnchorsKeepsItsPlace) {
  // The low post is the origin of both members. The first line, at 25, runs above the top of that
  // post at 10 and below the foot of the high one at 40, so it is not outside of both anchors. A
  // layout that wanted it there would push it away from 25.
  const Post high = {0, scene.Line({0, 40}, {0, 50})}, low = {20, scene.Line({20, 0}, {20, 10})},
             far = {60, scene.Line({60, 0}, {60, 10})};
  const auto measure = [&](const Post& from, const Post& to, double height) {
    return scene.Measure(DrwDimDistance, CstDistance, {from.line, to.line}, {(from.x + to.x) / 2, height});
  };
  const Dimension first = measure(high, low, 25), second = measure(far, low, 25);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {first, second});
  ASSERT_EQ(system->Update(3), S_OK);
  EXPECT_NEAR(GetHeight(first), 25, 1e-6);
}

TEST_F(SystemLayoutTest, ADamagedMemberCostsNoOtherItsPlace) {
  const Post origin = Stand(0), near = Stand(20), middle = Stand(40), far = Stand(60);
  // Empties one slot of the dimension behind the member, which leaves the feature itself in the
  // system without its value or without its lines.
  const auto clear = [](const Dimension& member, const auto& part) {
    DimSlots(QORISpecAttrAccess_var(member.feature)
                 ->GetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly()))
        .Set(part, QORBaseUnknown_var());
  };
  // Both kinds of damage are tried with the damaged member at the end of the list and at its head,
  // where a layout would look first for its origin and its height.
  for (const auto& [hasLines, isFirst] : {std::pair(true, false), {false, false}, {true, true}, {false, true}}) {
    SCOPED_TRACE(testing::Message() << (hasLines ? "no value" : "no lines") << ", first: " << isFirst);
    const Dimension shortest = Measure(origin, near, 25), damaged = Measure(origin, middle, 90),
                    longest = Measure(origin, far, 60);
    const QORIDrwDimSystem_var system =
        MakeSystem(DimSystemStacked, {isFirst ? damaged : shortest, longest, isFirst ? shortest : damaged});
    // The damage is done after the system was made, so the member has joined it whole.
    clear(damaged, hasLines ? DimensionInstanceBlock.DimensionValue : DimensionInstanceBlock.DimensionLines);
    const QORMathPoint2D place(10, 30);
    EXPECT_EQ(QORIDrwDimLineUp_var(system)->LineUp(&place), S_OK);
    EXPECT_EQ(QORIDrwDimLineUp_var(system)->AlignValues(), S_OK);
    EXPECT_NEAR(GetHeight(shortest), 30, 1e-6);
    // A member without a value still has a line and keeps its level: 30, 38 for the damaged one,
    // 46 for the longest. Without lines it takes up no level, and the longest moves in to 38.
    EXPECT_NEAR(GetHeight(longest), hasLines ? 46 : 38, 1e-6);
  }
}

// Arcs are stacked by radius as lines are by height. At scale 0.5 one step is 16, so from the 40
// of the first listed angle the wider arc goes to 56, while the narrow one takes 40. The angle on
// the other side of the common leg counts for itself and stands at 40 as well.
TEST_F(SystemLayoutTest, StacksArcsOneStepApart) {
  QORIDftViewMakeUp_var(scene.view)->SetScale(0.5);
  const Dimension widest = MeasureAngle(0, 80, 40), narrowest = MeasureAngle(0, 20, 60),
                  onOtherSide = MeasureAngle(-30, 0, 50);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {widest, narrowest, onOtherSide});
  ASSERT_EQ(system->Update(3), S_OK);
  EXPECT_NEAR(GetRadius(narrowest), 40, 1e-6);
  EXPECT_NEAR(GetRadius(widest), 56, 1e-6);
  EXPECT_NEAR(GetRadius(onOtherSide), 40, 1e-6);
}

// The same two legs enclose 30 degrees on one side and 360 - 30 = 330 on the other. The flag
// passed while adding decides which of them the member tells from then on.
TEST_F(SystemLayoutTest, TurnsANewMemberToTheSideThatIsAskedFor) {
  for (const unsigned char isAboveHalfTurn : {0, 1}) {
    SCOPED_TRACE(int(isAboveHalfTurn));
    const Dimension angle = MeasureAngle(0, 30, 40);
    const QORIDrwDimSystem_var system = scene.Add("DrwDimSystem");
    QORIDrwDimSystemMdl_var(system)->SetSystemType(DimSystemStacked);
    QORIDrwDimDimension_var member;
    ASSERT_EQ(system->AddDimension(angle.dimension, member.Receive(), nullptr, isAboveHalfTurn, 1), S_OK);
    QORIDrwDimSystemMdl_var(system)->ReleaseMembersUpdate();
    EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, isAboveHalfTurn ? 330 : 30, 1e-6);
  }
}

// Two values, each with its limits, are taller than the distance between two lines.
TEST_F(SystemLayoutTest, MakesRoomForTallValues) {
  struct Extent {
    double left, right, bottom, top;
    // Strictly less on every side, so boxes that only touch do not meet. An extent without height,
    // such as that of a level line, still meets a box it runs through.
    bool Meets(const Extent& other) const {
      return left < other.right && other.left < right && bottom < other.top && other.bottom < top;
    }
  };
  const auto look = [](const Dimension& member) {
    // The corners of the box may come in any order, so the smallest and largest x and y are looked
    // up among them.
    const std::vector<QORMathPoint2D> box = GetValueBox(member.dimension);
    const auto [left, right] = std::ranges::minmax(box, {}, &QORMathPoint2D::x);
    const auto [bottom, top] = std::ranges::minmax(box, {}, &QORMathPoint2D::y);
    return Extent{left.x, right.x, bottom.y, top.y};
  };
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    // The gaps between the posts are 20, 12, 9 and 29. The narrow ones in the middle bring the
    // values of a chain close to each other.
    const Post posts[] = {Stand(0), Stand(20), Stand(32), Stand(41), Stand(70)};
    std::vector<Dimension> members;
    for (int i = 1; i < 5; ++i) members.push_back(Measure(posts[type == DimSystemChained ? i - 1 : 0], posts[i], 25));
    const QORIDrwDimSystem_var system = MakeSystem(type, members);
    QORIDrwDimSystemPro_var(system)->SetAddFunnel(type == DimSystemCumulated);
    const auto getHeights = [&] {
      std::vector<double> heights;
      for (const Dimension& member : members) heights.push_back(GetHeight(member));
      return heights;
    };
    const std::vector<double> usual = getHeights();
    {
      // Holds all changes and the update in one command, so that a single undo takes them back
      // together.
      const Step change;
      constexpr int below = 1;
      for (const Dimension& member : members) {
        member.dimension->GetValue()->SetDualValueDisplay(below);
        member.dimension->SetNumericalTolerance(0.1, 0, 0, 0);
        // Marks the member as out of date, so that the update that follows works on it.
        member.feature->SetUpToDate(0);
      }
      QORUpdateContainer(scene.GetContainer());
    }
    for (const Dimension& member : members)
      for (const Dimension& other : members) {
        if (other.feature == member.feature) continue;
        const auto [start, end] = other.GetEnds();
        // Start and end serve as left and right only because a stacked member is measured from the
        // post at 0 to one on its right. With the ends exchanged the extent would be inside out
        // and meet nothing. For the other types this extent is not looked at.
        const Extent value = look(member), line{start.x, end.x, start.y, end.y};
        EXPECT_FALSE(value.Meets(look(other))) << member.GetValue() << " and " << other.GetValue();
        if (type == DimSystemStacked) {
          EXPECT_FALSE(value.Meets(line)) << "another line runs through " << member.GetValue();
        }
      }
    QORUndoManager::Undo();
    QORUpdateContainer(scene.GetContainer());
    // The heights are compared exactly: undo has to bring back the very numbers, and the update
    // after it may not lay the lines out differently.
    EXPECT_EQ(getHeights(), usual);
  }
}

// The two values stand almost above each other, near 10 and 12. The texts put above and below them
// need height alone, so a layout that only looked at whether values have become wider would leave
// the lines where they are.
TEST_F(SystemLayoutTest, MakesRoomForValuesThatGetTallerButNoWider) {
  const Post posts[] = {Stand(0), Stand(20), Stand(24)};
  const Dimension lower = Measure(posts[0], posts[1], 25), upper = Measure(posts[0], posts[2], 25);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, {lower, upper});
  QORUpdateContainer(scene.GetContainer());
  // Read after an update, so that the usual height is that of a settled layout and the 8 below
  // come from the texts alone. Room is made by a whole step, not by just as much as is missing.
  const double usual = GetHeight(upper);
  for (const Dimension& member : {lower, upper})
    member.dimension->GetValue()->GetMainValueComponent()->GetText()->SetTexts("", "", "1", "1");
  QORUpdateContainer(scene.GetContainer());
  EXPECT_NEAR(GetHeight(upper), usual + 8, 1e-6) << "the text above one value lies on that below the other";
}

// A stack keeps its distance from what it measures, whichever of its members is the shortest.
class StackHeight : public DimensionSystemScene {
 protected:
  // Above the x axis, which is turned by that much.
  static std::vector<double> GetHeights(const std::vector<Dimension>& members, double degrees = 0) {
    // Turning the ends back by the same angle makes y the height above the turned axis. Rounding
    // to a millionth removes what the turning leaves behind, so 27.9999999996 becomes 28 and the
    // vectors can be compared with ==. The heights come in the order of the members given.
    std::vector<double> heights;
    for (const Dimension& member : members)
      heights.push_back(std::round(1e6 * member.GetEnds().first.Rotated({}, -degrees * QORDegreeToRadian).y) / 1e6);
    return heights;
  }
};

// Moving the near post from 20 to 60 makes its member longer than the one of 50, and the two
// change places: {20, 28} becomes {28, 20}. The stack as a whole stays at 20. The way back has to
// give the first heights again, both with and without a remembered layout.
TEST_F(StackHeight, StaysWhenAMemberOutgrowsTheNext) {
  const Post origin = Stand(0), near = Stand(20), far = Stand(50);
  const std::vector<Dimension> members = {Measure(origin, near, 20), Measure(origin, far, 40)};
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, members);
  const auto moveTo = [&](double x) {
    const QORMathPoint2D foot(x, 0), top(x, 10);
    EXPECT_EQ(QORSketchServices::SetLine(near.line, &foot.x, &top.x), S_OK);
    QORUpdateContainer(scene.GetContainer());
  };
  ASSERT_EQ(GetHeights(members), (std::vector<double>{20, 28}));
  for (const bool isLoaded : {false, true}) {  // then nobody remembers how the lines were laid out
    SCOPED_TRACE(isLoaded ? "loaded" : "open");
    // After Reset only the lines themselves tell the height of the stack. The member that is the
    // shortest after the move still stands at 28 then, and starting from it would lift the stack
    // to 28 and 36.
    if (isLoaded) QORIDrwDimLineUp_var(system)->Reset();
    moveTo(60);
    EXPECT_EQ(GetHeights(members), (std::vector<double>{28, 20}));
    if (isLoaded) QORIDrwDimLineUp_var(system)->Reset();
    moveTo(20);
    EXPECT_EQ(GetHeights(members), (std::vector<double>{20, 28}));
  }
  // The user still puts it where it is wanted, also a whole step away.
  const QORMathPoint2D place(10, 28);
  EXPECT_EQ(QORIDrwDimLineUp_var(system)->LineUp(&place), S_OK);
  // The new place is the height at which the second line stood, so the stack has to take 28 as its
  // lowest level now, not as a second level that is right already.
  EXPECT_EQ(GetHeights(members), (std::vector<double>{28, 36}));
}

// The member of 20 is listed second but has the lowest line. When it leaves, the other comes down
// from 48 to 40, and when it returns it gets 40 back and the other goes up again. The second round
// shows that nothing adds up.
TEST_F(StackHeight, StaysWhenItsFirstMemberLeavesAndComesBack) {
  const Post origin = Stand(0), near = Stand(20), far = Stand(50);
  const std::vector<Dimension> members = {Measure(origin, far, 40), Measure(origin, near, 20)};
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, members);
  ASSERT_EQ(GetHeights(members), (std::vector<double>{48, 40}));
  for (int time = 0; time < 2; ++time) {
    EXPECT_EQ(system->RemoveDimension(members[1].dimension), S_OK);
    EXPECT_EQ(GetHeights({members[0]}), std::vector<double>{40});
    EXPECT_EQ(Add(system, members[1]), S_OK);
    QORIDrwDimSystemMdl_var(system)->ReleaseMembersUpdate();
    EXPECT_EQ(GetHeights(members), (std::vector<double>{48, 40}));
  }
}

// The lines may lie between the posts and an origin that begins further out.
TEST_F(StackHeight, StaysOnTheNearSideOfItsOrigin) {
  // The origin begins at 40, and the posts are measured at 15 from below it. All three lines lie
  // under the origin and still have to step upwards, away from the posts. Judged by the origin
  // alone, the stack would seem to be on the lower side and go down to 7 and -1.
  const QORISpecObject_var origin = scene.Line({0, 40}, {0, 50});
  std::vector<Dimension> members;
  for (const double length : {20, 50, 80})
    members.push_back(scene.Measure(DrwDimDistance, CstDistance, {origin, Stand(length).line}, {length / 2, 15}));
  const QORIDrwDimLineUp_var layout = MakeSystem(DimSystemStacked, members);
  EXPECT_EQ(GetHeights(members), (std::vector<double>{15, 23, 31}));
  layout->Reset();  // as after an undo: nobody remembers how they were laid out
  EXPECT_EQ(layout->LineUp(nullptr), S_OK);
  EXPECT_EQ(GetHeights(members), (std::vector<double>{15, 23, 31}));
}

// Several go in one command, of which the user sees the end.
TEST_F(StackHeight, StaysWhenMembersAreDeletedTogether) {
  for (const bool isUpdated : {false, true}) {
    const Post origin = Stand(0);
    std::vector<Dimension> members;
    for (const double length : {20, 35, 50, 65}) members.push_back(Measure(origin, Stand(length), 20));
    MakeSystem(DimSystemStacked, members);
    const std::vector<Dimension> left = {members[1], members[3]};
    {
      const Step deletion;
      for (const int i : {0, 2}) QORDeleteFeature(members[i].feature);
      // Inside the command the remaining lines stand where they were, with gaps. Laying out waits
      // for the update or the end of the command, whichever comes first, which is why both ways
      // are tried.
      EXPECT_EQ(GetHeights(left), (std::vector<double>{28, 44})) << "laid out for each that leaves, not once";
      if (isUpdated) QORUpdateContainer(scene.GetContainer());
    }
    EXPECT_EQ(GetHeights(left), (std::vector<double>{20, 28}));
    QORUndoManager::Undo();
    // No update follows undo or redo here, so the heights have to be part of what they restore.
    EXPECT_EQ(GetHeights(members), (std::vector<double>{20, 28, 36, 44}));
    QORUndoManager::Redo();
    EXPECT_EQ(GetHeights(left), (std::vector<double>{20, 28}));
  }
}

TEST_F(StackHeight, StaysWithoutStepsBetweenItsLines) {
  const Post origin = Stand(0);
  // With steps of almost or exactly nothing, the level of a line cannot be told by dividing its
  // height by the step.
  for (const double offset : {7.0, 1e-6, 0.0}) {
    SCOPED_TRACE(testing::Message() << offset << " mm between the lines");
    const std::vector<Dimension> members = {Measure(origin, Stand(30), 30), Measure(origin, Stand(32), 31),
                                            Measure(origin, Stand(34), 40)};
    const QORIDrwStackedDimSystem_var system = MakeSystem(DimSystemStacked, members);
    ASSERT_EQ(system->SetOffsetMode(SystOffsetFree), S_OK);
    // While the offset is free, one line can be put by itself at 21, below the first at 30. The
    // stack then may not start from its lowest line: it has to take up 30, the height of its
    // shortest member.
    members[1].dimension->MoveDimensionLine({30, 21}, DimSectorKept);
    QORIDrwDimSystemMdl_var(system)->SetOffset(offset);
    QORIDrwDimSystemMdl_var(system)->SetOffsetMode(SystOffsetConstant);
    QORIDrwDimLineUp_var(system)->Reset();  // as after loading
    ASSERT_EQ(QORIDrwDimLineUp_var(system)->LineUp(nullptr), S_OK);
    // An offset of 7 gives 30, 37 and 44. The tolerance is far above 1e-6, so for the two small
    // offsets all three lines count as lying at 30.
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(GetHeight(members[i]), 30 + i * offset, 0.001) << i;
  }
}

TEST_F(StackHeight, KeepsItsStepsWhereLinesPassAboveTheValues) {
  ASSERT_EQ(ImportStandard(scene, "ParentStandard,ISO\n"), S_OK);
  const Post origin = Stand(0);
  const std::vector<Dimension> members = {Measure(origin, Stand(40), 20), Measure(origin, Stand(80), 20)};
  const QORIDrwStackedDimSystem_var system = MakeSystem(DimSystemStacked, members);
  // The upper edge of the shorter member's value. The line of the longer one passes over that
  // value, so this edge decides whether one step is enough.
  const double top = std::ranges::max(GetValueBox(members[0].dimension), {}, &QORMathPoint2D::y).y;
  for (const double step : {top - 20 + 0.1, top - 20 - 0.1}) {
    ASSERT_EQ(system->SetOffset(step), S_OK);
    EXPECT_NEAR(GetHeight(members[1]), 20 + (20 + step > top ? step : 2 * step), 1e-6);
  }
}

// American values are level: on slanting lines they pass each other.
TEST_F(StackHeight, StaysWhereLevelValuesAreClearOfEachOther) {
  ASSERT_EQ(ImportStandard(scene, "ParentStandard,ASME\n"), S_OK);
  for (const int degrees : {0, 30, 45, 60, 135, 150}) {
    const auto turn = [&](double x, double y) { return QORMathPoint2D(x, y).Rotated({}, degrees * QORDegreeToRadian); };
    const QORISpecObject_var origin = scene.Line(turn(0, 0), turn(0, 10));
    std::vector<Dimension> members;
    // The lengths differ by 1 only, so the middles of the lines differ by half of that and the
    // values stand almost straight above each other, the closest case for them.
    for (const double length : {120, 121, 122}) {
      const QORMathPoint2D picks[] = {turn(0, 10), turn(length, 10)}, place = turn(length / 2, 20);
      const auto& configuration = QORAnnConfiguration::AnnGvqConfig;
      QORAnnSelection first(scene.view, origin, nullptr, &picks[0], AnnPickElement, configuration),
          second(scene.view, scene.Line(turn(length, 0), picks[1]), nullptr, &picks[1], AnnPickElement, configuration);
      const QORIDrwDimDimension_var made =
          QORDrwDimFactory(scene.view)
              .CreateDrwDimension(DrwDimDistance, {&first, &second}, &place.x, DrwDimProjectedMeasure,
                                  DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false);
      members.push_back({made, made, made});
    }
    MakeSystem(DimSystemStacked, members);
    QORUpdateContainer(scene.GetContainer());
    EXPECT_EQ(GetHeights(members, degrees), (std::vector<double>{20, 28, 36})) << "turned by " << degrees;
  }
}

// Such as the distances to two holes that stand above each other, in a view that was turned.
TEST_F(StackHeight, StaysWhenMembersMeasureTheSame) {
  for (const int degrees : {15, 60, 105, 240, 315}) {
    const auto turn = [&](double x, double y) { return QORMathPoint2D(x, y).Rotated({}, degrees * QORDegreeToRadian); };
    std::vector<QORISpecObject_var> lines;
    // The second and the third line are the same, so two members have equal lengths. In turned
    // coordinates rounding may make either longer by a hair, and that may not decide their order.
    for (const double x : {0.0, 20.3, 20.3, 50.0}) lines.push_back(scene.Line(turn(x, 0), turn(x, 10)));
    std::vector<Dimension> members;
    for (const int end : {1, 2, 3})
      members.push_back(scene.Measure(DrwDimDistance, CstDistance, {lines[0], lines[end]}, turn(10, 20)));
    constexpr double small = 2;  // level values fit between the lines, too
    for (const Dimension& member : members) QORIDrwTextProperties_var(member.feature)->SetFontSize(small);
    MakeSystem(DimSystemStacked, members);
    const QORMathTransformation2D outwards({}, turn(1, 0) - QORMathPoint2D());
    for (int time = 0; time < 5; ++time) {
      // Only the outermost line moves, by 1 each time and from 50 to 55 in all. Each update gives
      // the layout a reason to run, and the two equal members may not change places in any of
      // them.
      QORSketchServices::Transform(lines[3], outwards);
      QORUpdateContainer(scene.GetContainer());
    }
    EXPECT_EQ(GetHeights(members, degrees), (std::vector<double>{20, 28, 36})) << "turned by " << degrees;
  }
}

}  // namespace

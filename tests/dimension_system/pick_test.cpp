// Systems that grow by one pick after the other in a view of a part.
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDirection.h"
#include "tests/creation/part_scene.h"
#include "tests/dimension_system/scene.h"

namespace {

// Builds dimension systems by picking edges and holes in a view of a plate, and checks that the
// members go on measuring the right thing when the plate changes. A test makes a first dimension
// from two picks, turns it into a system, and joins further members through Add, which wraps each
// pick in a selection. It then moves holes or deletes features, updates the sheet and compares
// values. Add leaves its status in a shared field, so a test that expects a refusal must read it
// before the next call. Loops that go through several kinds of system use one plate, and put back
// what the next round relies on.
class PickedSystem : public PartDimension {
 protected:
  QORIDrwDimSystem_var MakeSystem(QORDrwDimSystemType type, const Pick& first, const Pick& second) const {
    const QORIDrwDimDimension_var base = Create(DrwDimDistance, {first, second}, {10, -20});
    QORDimSystemDefinition definition;
    definition.SystemType = type;
    return QORDrwDimSystemFactory(view).CreateDimSystem(base, definition);
  }
  QORAnn3D2DSelection Select(const Pick& pick) const {
    QORAnn3D2DSelection selection(view, FindItem(pick.point), nullptr, &pick.point, pick.info,
                                  QORAnnConfiguration::AnnGvqConfig);
    QORAnn2DType unused;
    // The type itself isn't needed. The call shows that the pick has hit something that can be
    // measured, before the selection is handed on.
    EXPECT_EQ(selection.Compute2DType(unused), S_OK);
    return selection;
  }
  // Joins what was picked to the system. If that is refused, the member stays null, and callers
  // notice it by the empty feature of the answer, with the reason left in result.
  Dimension Add(const QORIDrwDimSystem_var& system, const Pick& pick, int associative = 1) const {
    QORAnn3D2DSelection selection = Select(pick);
    QORIDrwDimDimension_var member;
    const QORIDrwDimSystemMdl_var model = system;
    result = model->AddDimensionFromSelection(&selection, member.Receive(), 0, associative);
    model->ReleaseMembersUpdate();
    // The three fields are views of the same object through different interfaces.
    return {member, member, member};
  }
  int CountFeatures() const {
    QORListValQORBaseUnknown_var features;
    sheet.GetContainer()->ListMembers("QORISpecObject", features);
    return features.Size();
  }

  // The holes are picked on their rims but count from their axes: 31 is 6 beyond the axis at 25,
  // and 80 is 10 beyond the axis at 70. So the distance between them is 45, not 49.
  const Pick leftSide{{0, 20}}, rightSide{{100, 20}}, leftHole{{31, 30}, AnnPickAxis}, rightHole{{80, 30}, AnnPickAxis};
  // Mutable because Add is const. It starts as a failure, so it can't pass for success before Add
  // has run.
  mutable HRESULT result = E_FAIL;
};

TEST_F(PickedSystem, FollowsThePart) {
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    const QORIDrwDimSystem_var system = MakeSystem(type, leftSide, leftHole);
    ASSERT_TRUE(system);
    const Dimension second = Add(system, rightHole), third = Add(system, rightSide);
    ASSERT_TRUE(second.feature && third.feature);
    const bool isChain = type == DimSystemChained;
    // A chain measures from the hole before, 70 - 25 = 45, and the other kinds from the left side,
    // 70.
    EXPECT_NEAR(second.GetValue(), isChain ? 45 : 70, 1e-6);
    EXPECT_NEAR(third.GetValue(), isChain ? 30 : 100, 1e-6);

    // The axis goes from 70 to 60. A chain then has 60 - 25 = 35 and 100 - 60 = 40, while the
    // others have 60 and an unchanged 100. The new height of the hole must not disturb the row.
    Plate::MoveHole(plate.right, 60, 25);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(second.GetValue(), isChain ? 35 : 60, 1e-6);
    EXPECT_NEAR(third.GetValue(), isChain ? 40 : 100, 1e-6);
    const double rise = std::abs(third.GetEnds().first.y - second.GetEnds().first.y);
    EXPECT_NEAR(rise, type == DimSystemStacked ? 10 : 0, 1e-6) << "they are in line again";
    // Puts the hole back, as the next kind of system is built on the same plate.
    Plate::MoveHole(plate.right, 70, 30);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  }
}

// The first member may still stand where the hole was: nobody has updated the drawing, or it has lost its other end.
TEST_F(PickedSystem, StartsWhereTheOriginIsNow) {
  // The left hole moves to an axis at 10 before the right side at 100 is joined. From the axis
  // that gives 90, from its left rim at 4 it gives 96, and from its right rim at 16 it gives 84.
  const struct {
    Pick origin;
    bool losesOtherEnd;
    double value;
  } cases[] = {{leftHole, false, 90},
               {leftHole, true, 90},
               {{{19, 30}, AnnPickSide}, false, 96},
               {{{19, 30}, AnnPickSide}, true, 96},
               {{{31, 30}, AnnPickSide}, true, 84}};
  for (const QORDrwDimSystemType type : {DimSystemStacked, DimSystemCumulated})
    for (const auto& [origin, losesOtherEnd, value] : cases) {
      SCOPED_TRACE(testing::Message() << "type " << type << ", " << value << (losesOtherEnd ? ", lost" : ""));
      // A hole for the other end of the first member, so that this end can be lost without
      // touching the origin.
      const QORISpecObject_var hole = plate.AddHole(50, 30, 6);
      // The new hole has to be in the view before it can be picked there.
      Sheet::Update(view);
      const QORIDrwDimSystem_var system = MakeSystem(type, origin, {{53, 30}, AnnPickAxis});
      ASSERT_TRUE(system);
      if (losesOtherEnd) QORDeleteFeature(hole);
      QORUpdateContainer(sheet.GetContainer());
      // The sheet isn't updated between this move and the new member. A system that read its
      // origin from the first member's old lines would measure from 25 and get 75 instead of 90.
      Plate::MoveHole(plate.left, 10, 30);
      const Dimension joined = Add(system, rightSide);
      QORUpdateContainer(sheet.GetContainer());
      ASSERT_TRUE(joined.feature);
      EXPECT_NEAR(joined.GetValue(), value, 1e-6);
      // Restores the plate for the next case. The extra hole is deleted only if the case hasn't
      // done so already.
      Plate::MoveHole(plate.left, 25, 30);
      if (!losesOtherEnd) QORDeleteFeature(hole);
      QORDeleteFeature(system);
      Sheet::Update(view);
    }
}

// There the first member's lines may start at the rim of a hole.
TEST_F(PickedSystem, StartsAtTheCentreOfAHoleThatIsSeenAslant) {
  constexpr double foreshortening = 0.96;
  // The view's upward direction is (0, 0.96, 0.28), a unit vector, as 0.9216 + 0.0784 = 1. Lengths
  // along x keep their size, and lengths along y shrink to 0.96 of it.
  view = sheet.Show(plate.GetRoot(), {{}, {1, 0, 0}, {0, foreshortening, 0.28}});
  Plate::MoveHole(plate.right, 70, 40);
  plate.AddHole(50, 50, 6);
  Sheet::Update(view);
  const auto pickRim = [](double x, double y) {
    constexpr double heightOfPlate = 10;
    // The height in the view of a point on the upper face, which lies 10 above the base: for y =
    // 30 it is 28.8 + 2.8 = 31.6.
    return Pick{{x, foreshortening * y + 0.28 * heightOfPlate}, AnnPickAxis};
  };
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    const QORIDrwDimDimension_var base = Create(DrwDimDistance, {pickRim(31, 30), pickRim(80, 40)}, {-20, 30});
    // The two axes differ in x as well as in y, so the line is told to measure along y.
    base->GetDimensionLine()->SetLineMode(DrwDimYRep, nullptr);
    QORDimSystemDefinition definition;
    definition.SystemType = type;
    const Dimension next = Add(QORDrwDimSystemFactory(view).CreateDimSystem(base, definition), pickRim(53, 50));
    ASSERT_TRUE(next.feature);
    // The holes lie at y = 30, 40 and 50. A chain goes on from the second, 10 * 0.96 = 9.6, and
    // the other kinds start at the first, 20 * 0.96 = 19.2.
    EXPECT_NEAR(next.GetValue(), foreshortening * (type == DimSystemChained ? 10 : 20), 1e-6);
  }
}

// What a member measures is its own, so that it goes with that member alone.
TEST_F(PickedSystem, MembersDieAlone) {
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, leftSide, leftHole);
  // Counted once the system stands, so that only what the next member brings with it is compared.
  const int features = CountFeatures();
  const Dimension second = Add(system, rightHole);
  ASSERT_TRUE(second.feature);
  EXPECT_EQ(QORDeleteFeature(second.feature), S_OK);
  EXPECT_EQ(CountFeatures(), features);

  const Dimension third = Add(system, rightSide);
  QORIDrwDimDimension_var base;
  ASSERT_EQ(system->GetBaseDimension(base.Receive()), S_OK);
  // The third member measures from the left side, which the first one measured too. Deleting the
  // first may not take that origin away.
  EXPECT_EQ(QORDeleteFeature(base), S_OK);
  Plate::MoveHole(plate.left, 30, 30);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(third.GetValue(), 100, 1e-6);
  EXPECT_FALSE(third.IsMarked());
}

// The first member follows the lower side of the plate; each other one has a hold of its own on it.
TEST_F(PickedSystem, SharesADirectionThatFollowsThePart) {
  const QORMathPoint2D place(50, -20), onSide(50, 0);
  const QORAnn3D2DSelection side = Select({onSide});
  QORAnnDirection along(&side, 0, 1);
  // Measures along the given direction, or straight between the two picks if there is none.
  const auto measure = [&](const Pick& from, const Pick& to, QORAnnDirection* direction) {
    QORAnn3D2DSelection first = Select(from), second = Select(to);
    return QORDrwDimFactory(view).CreateDrwDimension(
        DrwDimDistance, {&first, &second}, &place.x, direction ? DrwDimDirectionMeasure : DrwDimProjectedMeasure,
        direction ? DrwDimDirectionRep : DrwDimProjectedRep, direction, QORDrwDimFactory::Associative, 0, false);
  };
  const QORIDrwDimDimension_var base = measure(leftSide, leftHole, &along),
                                other = measure(leftHole, rightHole, nullptr);
  ASSERT_TRUE(base && other);
  QORDimSystemDefinition definition;
  definition.SystemType = DimSystemChained;
  const QORIDrwDimSystem_var system = QORDrwDimSystemFactory(view).CreateDimSystem(base, definition);
  QORIDrwDimDimension_var joined;
  // The joined dimension was made without a direction, and has to take on the one that the system
  // follows.
  ASSERT_EQ(system->AddDimension(other, joined.Receive(), nullptr, 0, 1), S_OK);
  const Dimension picked = Add(system, rightSide);
  ASSERT_TRUE(picked.feature);

  EXPECT_EQ(QORDeleteFeature(base), S_OK);
  // Takes the right axis to (60, 20) while the left stays at (25, 30), so that straight and along
  // the side now differ: about 36.4 against 35.
  Plate::MoveHole(plate.right, 60, 20);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const Dimension left{other, other, other};
  EXPECT_NEAR(left.GetValue(), 35, 1e-6) << "along the side";
  EXPECT_NEAR(picked.GetValue(), 40, 1e-6);
  EXPECT_FALSE(left.IsMarked() || picked.IsMarked());
  EXPECT_EQ(QORDeleteFeature(system), S_OK);
  // Once the system is deleted, no connector may remain of those that tied its members to the
  // part.
  QORListValQORBaseUnknown_var connectors;
  sheet.GetContainer()->ListMembers("QORIDrwConnector", connectors);
  EXPECT_EQ(connectors.Size(), 0);
}

TEST_F(PickedSystem, LeavesNothingBehindWhereNothingCanBeMeasured) {
  const QORIDrwDimSystem_var stacked = MakeSystem(DimSystemStacked, leftSide, leftHole),
                             basic = MakeSystem(DimSystemBasic, leftSide, rightHole);
  for (const int associative : {0, 1}) {
    SCOPED_TRACE(associative);
    const int features = CountFeatures();
    // The pick is the line from which the system measures, so there would be no distance to show.
    EXPECT_FALSE(Add(stacked, leftSide, associative).feature) << "its own origin";
    EXPECT_EQ(result, E_FAIL);
    EXPECT_FALSE(Add(basic, rightSide, associative).feature);
    EXPECT_EQ(result, E_FAIL);
    // Both refusals have to clear away whatever they had made before they failed.
    EXPECT_EQ(CountFeatures(), features);
  }
  // A selection of the general kind, without the view's data that the picks above carry, is
  // refused as an argument.
  QORAnnSelection plain(view, nullptr, nullptr, nullptr, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
  QORIDrwDimDimension_var member;
  EXPECT_EQ(QORIDrwDimSystemMdl_var(stacked)->AddDimensionFromSelection(&plain, member.Receive(), 0, 1), E_INVALIDARG);
}

TEST_F(PickedSystem, KeepsLinesAsTheyAreDrawn) {
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, leftSide, leftHole);
  const Dimension drawn = Add(system, rightSide, 0);
  ASSERT_TRUE(drawn.feature);
  EXPECT_NEAR(drawn.GetValue(), 100, 1e-6);
  // Without association the value is right at first, and the creation type records that the tie to
  // the part is a weak one.
  EXPECT_EQ(drawn.model->GetCreationType(), Furtive3DGeomWeak);
}

}  // namespace

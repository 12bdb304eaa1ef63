// Where the values of a system's members stand, and the funnels that make room for them.
#include <algorithm>
#include <optional>

#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "tests/dimension_system/scene.h"

namespace {

// What a value covers of its dimension line, which runs from left to right.
struct Extent {
  // Takes the outermost corners by x alone, so their order and a turned box do not matter. The box
  // must have at least one corner, since both iterators are read unchecked.
  explicit Extent(const Dimension& dimension) {
    const std::vector<QORMathPoint2D> box = GetValueBox(dimension.dimension);
    const auto [low, high] =
        std::minmax_element(box.begin(), box.end(), [](const auto& a, const auto& b) { return a.x < b.x; });
    left = low->x;
    right = high->x;
  }
  double GetMiddle() const { return (left + right) / 2; }
  double GetWidth() const { return right - left; }
  double left, right;
};

// A test that depends on the standard's reference calls SetReference before MakeSystem, because
// the choice is read while the system is being made.
class ValueAlignmentTest : public DimensionSystemScene {
 protected:
  // Creates the system, then sets the reference, offset, alignment and funnels, and updates last
  // so that the checks see the effect of them all. A failed EXPECT in here is recorded, but the
  // system is still returned.
  QORIDrwDimSystem_var MakeSystem(QORDrwDimSystemType type, QORDrwSystValueAlignment alignment, bool hasFunnels,
                                  const std::vector<Dimension>& members) const {
    const QORIDrwDimSystem_var system = MakeForeignSystem(type, members);
    ApplyReference();
    const QORIDrwDimSystemPro_var settings = system;
    EXPECT_EQ(settings->SetValueOffset(valueOffset), S_OK);
    EXPECT_EQ(settings->SetValueAlignment(alignment), S_OK);
    settings->SetAddFunnel(hasFunnels);
    EXPECT_EQ(system->Update(3), S_OK);
    return system;
  }
  // Whether the standard wants the values of cumulated systems between the ends, or at them.
  enum ValueReference { InStretch = 1, AtEnd = 2 };
  void SetReference(ValueReference reference) { reference_ = reference; }
  static DimSlots GetSlots(const Dimension& dimension) {
    return DimSlots(QORISpecAttrAccess_var(dimension.feature)
                        ->GetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly()));
  }
  // The dimension line with its funnels, from left to right.
  static std::pair<double, double> GetDrawnLine(const Dimension& dimension) {
    int type, subType;
    QORMathPoint2D start, end, unused;
    QORIDftGraphicDimension_var(dimension.feature)->GetComponent(1, type, &start.x, &end.x, &unused.x, subType);
    // A dimension may run from right to left, so its ends are sorted. std::minmax gives references
    // to the locals; the declared return type copies them into doubles before the locals are gone,
    // which a deduced type would not do.
    return std::minmax(start.x, end.x);
  }
  static void ExpectLine(const Dimension& dimension, double left, double right) {
    const auto [drawnLeft, drawnRight] = GetDrawnLine(dimension);
    EXPECT_NEAR(drawnLeft, left, 1e-6);
    EXPECT_NEAR(drawnRight, right, 1e-6);
  }

  // A length on paper, divided by the scale to get a length in the view: 1.5 at scale 1, 3 at
  // scale 0.5.
  static constexpr double valueOffset = 1.5;
  static constexpr double close = 0.005;  // a value in the middle of its line is put a little beside it

 private:
  // Once the factory has made the drawing's standard the current one.
  void ApplyReference() const {
    // Without a choice the standard keeps its own value.
    if (!reference_) return;
    const int reference = *reference_;
    const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqAnnStandard(scene.view);
    // A failed ASSERT leaves only this function; MakeSystem goes on, though the test counts as
    // failed.
    ASSERT_TRUE(SUCCEEDED(standard->SetStandardParameter(GetYqStdParam("SREFDI"), &reference, 0)));
  }

  std::optional<ValueReference> reference_;
};

TEST_F(ValueAlignmentTest, AlignsStackedValuesToTheOriginOrToTheOtherEnd) {
  for (const double scale : {1.0, 0.5}) {
    QORIDftViewMakeUp_var(scene.view)->SetScale(scale);
    const double offset = valueOffset / scale;
    const Post origin = Stand(0), left = Stand(-70), near = Stand(40), far = Stand(90);
    // The posts are given in mixed order, but post 0 is the common end of all three. One member
    // lies alone on the left, two share the right side.
    const Dimension onLeft = Measure(left, origin, 25), shortest = Measure(origin, near, 25),
                    longest = Measure(far, origin, 25);
    const QORIDrwDimSystem_var system =
        MakeSystem(DimSystemStacked, SystAlignReferenceEnd, false, {onLeft, shortest, longest});
    SCOPED_TRACE(testing::Message() << "scale " << scale);
    // For the member on the left the origin is the right end, so its text ends at -1.5 at scale 1
    // and at -3 at scale 0.5.
    EXPECT_NEAR(Extent(onLeft).right, -offset, 1e-6);
    EXPECT_NEAR(Extent(shortest).left, offset, 1e-6);
    EXPECT_NEAR(Extent(longest).left, offset, 1e-6);

    const QORIDrwDimSystemPro_var settings = system;
    // Setting the alignment moves the values by itself; no update comes before the checks.
    ASSERT_EQ(settings->SetValueAlignment(SystAlignOtherEnd), S_OK);
    EXPECT_NEAR(Extent(onLeft).left, -70 + offset, 1e-6);
    EXPECT_NEAR(Extent(shortest).right, 40 - offset, 1e-6);
    EXPECT_NEAR(Extent(longest).right, 90 - offset, 1e-6);

    ASSERT_EQ(settings->SetValueAlignment(SystAlignBaseValue), S_OK);
    // The longest value takes the middle of the shortest one on its side, not its own 45. The left
    // member has no other beside it and keeps the place of the previous alignment.
    EXPECT_NEAR(Extent(longest).GetMiddle(), Extent(shortest).GetMiddle(), close);
    EXPECT_NEAR(Extent(onLeft).left, -70 + offset, 1e-6);

    ASSERT_EQ(settings->SetValueAlignment(SystAlignCenter), S_OK);
    // Halves of -70, 40 and 90 at both scales, as the offset plays no part in centring.
    EXPECT_NEAR(Extent(onLeft).GetMiddle(), -35, close);
    EXPECT_NEAR(Extent(shortest).GetMiddle(), 20, close);
    EXPECT_NEAR(Extent(longest).GetMiddle(), 45, close);
  }
}

// The refusal is looked for in the result of AlignValues; the setter of the model is called
// without checking its result.
TEST_F(ValueAlignmentTest, AKindRefusesAlignmentsThatItLacks) {
  const Post origin = Stand(0), near = Stand(40), far = Stand(90);
  struct Case {
    QORDrwDimSystemType type;
    int alignment;
    HRESULT result;
  };
  // The first row names Case so that the type of the list can be deduced; the others are plain
  // braces that rely on it.
  for (const Case& c : {Case{DimSystemChained, SystAlignOtherEnd, E_FAIL},
                        {DimSystemChained, SystAlignBaseValue, E_FAIL},
                        {DimSystemStacked, SystAlignStandard, E_FAIL},
                        {DimSystemCumulated, SystAlignBaseValue, E_FAIL},
                        {DimSystemSymmetric, SystAlignReferenceEnd, E_FAIL},
                        {DimSystemSymmetric, 7, S_OK},
                        {DimSystemStacked, 6, S_OK},
                        {DimSystemStacked, SystAlignNone, S_OK}}) {
    SCOPED_TRACE(testing::Message() << "type " << c.type << ", alignment " << c.alignment);
    const Dimension shortest = Measure(origin, near, 25), longest = Measure(origin, far, 25);
    const QORIDrwDimSystem_var system = MakeForeignSystem(c.type, {shortest, longest});
    longest.dimension->MoveValue(7, 0);
    QORIDrwDimSystemMdl_var(system)->SetValueAlignment(c.alignment);
    QORIDrwDimLineUp_var(system)->Reset();
    EXPECT_EQ(QORIDrwDimLineUp_var(system)->AlignValues(), c.result);
    // In each row 90 / 2 + 7 = 52: a refused alignment leaves the value where it was moved, and so
    // do the accepted ones listed here.
    EXPECT_NEAR(Extent(longest).GetMiddle(), 52, close);
  }
}

TEST_F(ValueAlignmentTest, ShortStackedLinesGetFunnelsAtTheirFarEnds) {
  for (const double scale : {1.0, 0.5}) {
    SCOPED_TRACE(testing::Message() << "scale " << scale);
    QORIDftViewMakeUp_var(scene.view)->SetScale(scale);
    const Post origin = Stand(0), left = Stand(-6), near = Stand(3), middle = Stand(7), far = Stand(90);
    const Dimension onLeft = Measure(left, origin, 25), shortest = Measure(near, origin, 25),
                    second = Measure(origin, middle, 25), longest = Measure(origin, far, 25);
    for (const Dimension& member : {onLeft, shortest, second, longest}) member.GetLine()->SetSymbols(0, 0);
    const QORIDrwDimSystem_var system =
        MakeSystem(DimSystemStacked, SystAlignCenter, true, {onLeft, shortest, second, longest});
    // 5 mm more than the text, and each line at least 2 mm beyond the one below.
    const double width = Extent(shortest).GetWidth(), needed = width + 5 / scale;
    // The end at the origin stays at 0 and the far end moves outwards, here to the left.
    ExpectLine(onLeft, -needed, 0);
    ExpectLine(shortest, 0, needed);
    // The measured 7 gives way to the line below plus 2 on paper: if 17 is needed at scale 1 it
    // ends at 19, if 34 at scale 0.5 at 38.
    ExpectLine(second, 0, needed + 2 / scale);
    ExpectLine(longest, 0, 90);
    // Values are centred on the widened lines. If 17 is needed, this one stands at -8.5 and not at
    // -3, the middle of what was measured.
    EXPECT_NEAR(Extent(onLeft).GetMiddle(), -needed / 2, close);
    EXPECT_NEAR(Extent(shortest).GetMiddle(), needed / 2, close);
    EXPECT_NEAR(Extent(second).GetMiddle(), needed / 2 + 1 / scale, close);
    const QORIDrwDimFunnel_var funnel =
        QORIDrwDimExtensionLineLinear_var(second.dimension->GetExtensionLine())->GetFunnel();
    // A height on paper, so it is the same at both scales. The step is the 8 between stacked lines
    // that the angle test below counts too: 2 + 8 = 10.
    EXPECT_DOUBLE_EQ(funnel->GetHeight(), 10);  // 2 mm and one step
    EXPECT_DOUBLE_EQ(funnel->GetAngle(), 15);

    // Those that are there stay when no more are wanted.
    ASSERT_EQ(QORIDrwDimSystemPro_var(system)->SetAddFunnel(0), S_OK);
    ExpectLine(shortest, 0, needed);
    EXPECT_NEAR(Extent(shortest).GetMiddle(), needed / 2, close);
    EXPECT_NEAR(Extent(onLeft).GetMiddle(), -needed / 2, close);

    // Values at one end need none.
    ASSERT_EQ(QORIDrwDimSystemPro_var(system)->SetAddFunnel(1), S_OK);
    ASSERT_EQ(QORIDrwDimSystemPro_var(system)->SetValueAlignment(SystAlignReferenceEnd), S_OK);
    ExpectLine(second, 0, 7);
  }
}

TEST_F(ValueAlignmentTest, CumulatedValuesStandBetweenTheEnds) {
  for (const double scale : {1.0, 0.5}) {
    SCOPED_TRACE(testing::Message() << "scale " << scale);
    QORIDftViewMakeUp_var(scene.view)->SetScale(scale);
    const Post origin = Stand(0), left = Stand(-40), near = Stand(30), middle = Stand(70), far = Stand(150);
    const Dimension onLeft = Measure(origin, left, 25), first = Measure(near, origin, 25),
                    second = Measure(origin, middle, 25), third = Measure(far, origin, 25);
    SetReference(InStretch);
    // The members are handed over out of order and measured in both directions; the stretches
    // follow from where the posts stand.
    const QORIDrwDimSystem_var system =
        MakeSystem(DimSystemCumulated, SystAlignCenter, false, {third, second, onLeft, first});
    // Each value belongs to the stretch from the previous end on its side to its own. These are 0
    // to -40, 0 to 30, 30 to 70 and 70 to 150, which gives the middles -20, 15, 50 and 110.
    EXPECT_NEAR(Extent(onLeft).GetMiddle(), -20, close);
    EXPECT_NEAR(Extent(first).GetMiddle(), 15, close);
    EXPECT_NEAR(Extent(second).GetMiddle(), 50, close);
    EXPECT_NEAR(Extent(third).GetMiddle(), 110, close);

    ASSERT_EQ(QORIDrwDimSystemPro_var(system)->SetValueAlignment(SystAlignOtherEnd), S_OK);
    EXPECT_NEAR(Extent(onLeft).left, -40 + valueOffset / scale, 1e-6);
    EXPECT_NEAR(Extent(third).right, 150 - valueOffset / scale, 1e-6);
    ASSERT_EQ(QORIDrwDimSystemPro_var(system)->SetValueAlignment(SystAlignReferenceEnd), S_OK);
    // The reference end of the third value is the end of the second at 70, not the origin: its
    // text starts at 71.5, or at 73 at scale 0.5.
    EXPECT_NEAR(Extent(third).left, 70 + valueOffset / scale, 1e-6);
  }
}

TEST_F(ValueAlignmentTest, AShortStretchPushesTheFollowingCumulatedValues) {
  for (const double scale : {1.0, 0.5}) {
    SCOPED_TRACE(testing::Message() << "scale " << scale);
    QORIDftViewMakeUp_var(scene.view)->SetScale(scale);
    const Post origin = Stand(0), near = Stand(3), far = Stand(100);
    const Dimension first = Measure(near, origin, 25), last = Measure(origin, far, 25);
    first.GetLine()->SetSymbols(0, 0);
    SetReference(InStretch);
    MakeSystem(DimSystemCumulated, SystAlignReferenceEnd, true, {first, last});
    // A text 12 wide at scale 1 makes the first stretch end at 19 instead of 3.
    const double end = Extent(first).GetWidth() + 7 / scale;
    EXPECT_NEAR(GetDrawnLine(first).second, end, 1e-6);
    // A widened stretch has its value in the middle although the reference end was asked for: at
    // 9.5 for a text of 12, where the offset alone would give 1.5 + 6 = 7.5.
    EXPECT_NEAR(Extent(first).GetMiddle(), end / 2, close);
    // The next stretch begins at the widened end, so with 19 this text starts at 20.5; from the
    // post at 3 it would start at 4.5.
    EXPECT_NEAR(Extent(last).left, end + valueOffset / scale, 1e-6);
    const QORIDrwDimExtensionLineLinear_var lines = first.dimension->GetExtensionLine();
    EXPECT_DOUBLE_EQ(lines->GetFunnel()->GetHeight(), 2) << "on paper";
  }
}

TEST_F(ValueAlignmentTest, CumulatedValuesStandAtTheEndsWhereTheStandardSaysSo) {
  for (const double scale : {1.0, 0.5}) {
    SCOPED_TRACE(testing::Message() << "scale " << scale);
    QORIDftViewMakeUp_var(scene.view)->SetScale(scale);
    const Post origin = Stand(0), near = Stand(30), next = Stand(33), far = Stand(100), left = Stand(-40);
    const Dimension first = Measure(origin, near, 25), second = Measure(origin, next, 25),
                    third = Measure(origin, far, 25), onLeft = Measure(origin, left, 25);
    // Gives each member the slots of the cumulate group and updates it with them before the system
    // is made.
    for (const Dimension& member : {first, second, third, onLeft}) {
      GetSlots(member).DeclareFacet(DimCumulateBlock.group.facet);
      member.feature->Update(nullptr);
    }
    SetReference(AtEnd);
    const QORIDrwDimSystem_var system =
        MakeSystem(DimSystemCumulated, SystAlignCenter, true, {first, second, third, onLeft});
    // 5 mm of room before the text of the second one, which stands on the widened end.
    const double widenedEnd = 30 + 5 / scale + GetValueTextExtent(second.dimension) / 2;
    // The values stand at the ends although centring was asked for, because the standard's
    // reference decides here. The third stays at its post, as the widened end lies before it.
    for (const auto& [member, place] : {std::pair(first, 30.0), {second, widenedEnd}, {third, 100.0}, {onLeft, -40.0}})
      EXPECT_NEAR(Extent(member).GetMiddle(), place, close);
    // The lines of all others start at the origin too.
    EXPECT_NEAR(GetDrawnLine(second).first, 0, 1e-6);

    // An explicit alignment brings a moved value back, whereas adding a member, as in the next
    // test, can leave it moved.
    second.dimension->MoveValue(9, 0);
    ASSERT_EQ(QORIDrwDimLineUp_var(system)->AlignValues(), S_OK);
    EXPECT_NEAR(Extent(second).GetMiddle(), widenedEnd, close);
    second.dimension->MoveValue(9, 0);
    // A cumulated system takes this alignment, which a stacked one refuses above. Here it leads to
    // the same place as centring.
    ASSERT_EQ(QORIDrwDimSystemPro_var(system)->SetValueAlignment(SystAlignStandard), S_OK);
    EXPECT_NEAR(Extent(second).GetMiddle(), widenedEnd, close);
  }
}

TEST_F(ValueAlignmentTest, ANewMemberLeavesValuesWhereTheUserPutThem) {
  for (const QORDrwDimSystemType type : {DimSystemStacked, DimSystemCumulated, DimSystemSymmetric}) {
    SCOPED_TRACE(type);
    const Post origin = Stand(0), near = Stand(40), middle = Stand(60), far = Stand(90);
    const Dimension shortest = Measure(origin, near, 25), added = Measure(origin, middle, 25),
                    longest = Measure(origin, far, 25);
    SetReference(InStretch);
    const QORIDrwDimSystem_var system = MakeSystem(type, SystAlignCenter, false, {shortest, longest});
    // Both shifts are made before the new member comes, so the checks can tell a value that was
    // kept from one that was placed anew.
    shortest.dimension->MoveValue(7, 0);
    longest.dimension->MoveValue(7, 0);
    ASSERT_EQ(Add(system, added), S_OK);
    QORIDrwDimSystemMdl_var(system)->ReleaseMembersUpdate();
    EXPECT_NEAR(Extent(shortest).GetMiddle(), 27, close);
    // It takes a part of the stretch that the last one had on a common line.
    const bool isCumulated = type == DimSystemCumulated;
    // On a common line the new value fills 40 to 60 and stands at 50; otherwise it is centred on
    // its whole length of 60.
    EXPECT_NEAR(Extent(added).GetMiddle(), isCumulated ? 50 : 30, close);
    // On a common line the last stretch shrinks from 40..90 to 60..90, and its value goes to the
    // new middle without the shift of 7. In the other kinds its line is unchanged and 45 + 7 = 52
    // remains.
    EXPECT_NEAR(Extent(longest).GetMiddle(), isCumulated ? 75 : 52, close);
  }
}

// Angles from the x axis, with values that stand square to it.
class AngleValueTest : public ValueAlignmentTest {
 protected:
  // The smaller angle is passed first, so -60 gives the arc from -60 to 0 and 40 the one from 0 to
  // 40. The call names the base class because this method hides its namesake there.
  Dimension MeasureAngle(double degrees, double radius) const {
    const Dimension angle = DimensionSystemScene::MeasureAngle(std::min(0.0, degrees), std::max(0.0, degrees), radius);
    angle.dimension->GetValue()->SetValueReference(2);
    angle.dimension->GetValue()->SetValueOrientation(0);
    return angle;
  }
  // Of the value's middle, seen from the vertex.
  static double GetDegrees(const Dimension& angle) {
    // The angle is signed, so values below the x axis give negative degrees. The vertex has to be
    // at the origin, as the vector is taken from there.
    return QORMathVector2D(1, 0).AngleTo(GetValuePosition(angle.dimension) - QORMathPoint2D());
  }
};

TEST_F(AngleValueTest, AlignsThemAlongTheirArcs) {
  for (const double scale : {1.0, 0.5}) {
    QORIDftViewMakeUp_var(scene.view)->SetScale(scale);
    const Dimension below = MeasureAngle(-60, 100), narrow = MeasureAngle(40, 100), wide = MeasureAngle(120, 100);
    const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, SystAlignCenter, false, {below, narrow, wide});
    SCOPED_TRACE(testing::Message() << "scale " << scale);
    EXPECT_NEAR(GetDegrees(below), -30, 0.01);
    EXPECT_NEAR(GetDegrees(narrow), 20, 0.01);
    EXPECT_NEAR(GetDegrees(wide), 60, 0.01);

    // The offset and half the text, on the radius of the arc.
    const auto room = [&](const Dimension& angle, double radius) {
      // An arc length over its radius is an angle in radians. A text of 10 at scale 1 takes (1.5 +
      // 5) / 100 = 0.065, about 3.72 degrees.
      return (valueOffset / scale + GetValueTextExtent(angle.dimension) / 2) / radius * QORRadianToDegree;
    };
    const QORIDrwDimSystemPro_var settings = system;
    ASSERT_EQ(settings->SetValueAlignment(SystAlignReferenceEnd), S_OK);
    EXPECT_NEAR(GetDegrees(below), -room(below, 100), 0.01);
    // The wide angle is the second on its side and stands one step further out, at radius 108, or
    // 116 at scale 0.5, where the same length covers a smaller angle. The one below the axis is
    // alone and stays at 100.
    EXPECT_NEAR(GetDegrees(wide), room(wide, 100 + 8 / scale), 0.01);
    ASSERT_EQ(settings->SetValueAlignment(SystAlignOtherEnd), S_OK);
    EXPECT_NEAR(GetDegrees(below), -60 + room(below, 100), 0.01);
    EXPECT_NEAR(GetDegrees(wide), 120 - room(wide, 100 + 8 / scale), 0.01);
    ASSERT_EQ(settings->SetValueAlignment(SystAlignBaseValue), S_OK);
    // The values share an angle, not a distance along the arc, since their radii differ.
    EXPECT_NEAR(GetDegrees(wide), GetDegrees(narrow), 0.01);
  }
}

TEST_F(AngleValueTest, PutsThemBetweenTheEndsOfCumulatedOnes) {
  const Dimension narrow = MeasureAngle(40, 100), wide = MeasureAngle(120, 100), widest = MeasureAngle(-170, 100),
                  below = MeasureAngle(-50, 100);
  SetReference(InStretch);
  MakeSystem(DimSystemCumulated, SystAlignCenter, false, {wide, narrow, below, widest});
  // The stretches are 0 to 40, 40 to 120, 0 to -50 and -50 to -170 degrees, so the last one is
  // centred at -110.
  EXPECT_NEAR(GetDegrees(narrow), 20, 0.01);
  EXPECT_NEAR(GetDegrees(wide), 80, 0.01);
  EXPECT_NEAR(GetDegrees(below), -25, 0.01);
  EXPECT_NEAR(GetDegrees(widest), -110, 0.01);
}

// Also when it was once chosen to stand outside, and whether the system aligns its values or not.
TEST_F(DimensionSystemScene, AutomaticValuesStayInsideTheirStretch) {
  constexpr double width = 30;
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked})
    for (const bool isAligned : {true, false}) {
      SCOPED_TRACE(testing::Message() << "system of type " << type << (isAligned ? ", aligned" : ""));
      const Dimension alone = Measure(Stand(0), Stand(width), 40);
      // The outside is chosen first and automatic placing switched on after it, so that the
      // automatic mode has to overrule an earlier choice.
      alone.dimension->SetValueSide(DimValueOutside);
      alone.dimension->SetAutoMode(DimPlacedAutomatically);
      alone.model->Build(DrwOriginProperty);
      // Checked before there is a system, so that a failure further down can be put down to the
      // system.
      EXPECT_LT(Extent(alone).right, width);
      QORDimSystemDefinition definition;
      definition.SystemType = type;
      if (isAligned) definition.SetValueAlignmentMode(SystAlignCenter);
      QORDrwDimSystemFactory(scene.view).CreateDimSystem(alone.dimension, definition);
      QORUpdateContainer(scene.GetContainer());
      EXPECT_LT(Extent(alone).right, width) << "in a system";
    }
}

}  // namespace

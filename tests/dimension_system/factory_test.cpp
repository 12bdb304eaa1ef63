// Systems as the factory makes them around a first dimension.
#include "host/runtime/system.h"
#include "tests/dimension_system/scene.h"
#include "tests/standard_scene.h"

namespace {

// Makes systems through the factory from a base dimension and a definition, and checks what comes
// out: either a system with its settings, or null with a reason in the log. One test goes through
// the bases and types that are accepted or refused, the other through where a setting comes from.
class SystemFactory : public DimensionSystemScene {
 protected:
  QORIDrwDimSystem_var Make(const QORIDrwDimDimension_var& base, QORDimSystemDefinition& definition) const {
    return QORDrwDimSystemFactory(scene.view).CreateDimSystem(base, definition);
  }
  // Counted before and after a call, to see whether a refused system has left anything behind.
  int CountFeatures() const {
    QORListValQORBaseUnknown_var features;
    scene.GetContainer()->ListMembers("QORISpecObject", features);
    return features.Size();
  }
};

TEST_F(SystemFactory, StartsFromDistancesAndAngles) {
  const QORISpecObject_var level = scene.Line({0, 0}, {100, 0}), slanting = scene.Line({0, 0}, {50, 50}),
                           circle = scene.Circle({0, 0}, 5);
  const Dimension distance = Measure(Stand(0), Stand(20), 30),
                  angle = scene.Measure(DrwDimAngle, CstAngle, {level, slanting}, {60, 20}),
                  length = scene.Measure(DrwDimLength, CstLength, {level}, {50, -10}),
                  radius = scene.Measure(DrwDimRadius, CstRadius, {circle}, {9, 9}),
                  member = Measure(Stand(0), Stand(20), 30);
  // Puts this dimension into a chain, so that the case further down has a base which already
  // belongs to a system.
  MakeSystem(DimSystemChained, {member});
  const struct {
    const char* what;
    QORIDrwDimDimension_var base;
    QORDrwDimSystemType type;
    const char* refusal;  // null: it is made
  } cases[] = {{"nothing", nullptr, DimSystemChained, "it begins with a distance or an angle"},
               {"a length", length.dimension, DimSystemChained, "it begins with a distance or an angle"},
               {"a radius", radius.dimension, DimSystemStacked, "it begins with a distance or an angle"},
               {"a member of another system", member.dimension, DimSystemStacked,
                "the first dimension stands in another view, or belongs to a system"},
               {"a symmetric system", distance.dimension, DimSystemSymmetric, "there are no symmetric ones"},
               {"a distance", distance.dimension, DimSystemStacked, nullptr},
               {"an angle", angle.dimension, DimSystemCumulated, nullptr}};
  for (const auto& [what, base, type, refusal] : cases) {
    SCOPED_TRACE(what);
    const bool isMade = !refusal;
    const int features = CountFeatures();
    // The log has to hold the errors of this case alone, as its last line is compared with the
    // refusal, or it is expected to be empty.
    QORLog::Clear();
    QORDimSystemDefinition definition;
    definition.SystemType = type;
    const QORIDrwDimSystem_var system = Make(base, definition);
    ASSERT_EQ(static_cast<bool>(system), isMade);
    // The flag adds 1 for a system that was made and 0 for a refusal, so a refused one must leave
    // no feature in the container.
    EXPECT_EQ(CountFeatures(), features + isMade);
    const std::vector<std::string> told = QORLog::Lines("error");
    if (!isMade) {
      ASSERT_FALSE(told.empty());
      EXPECT_EQ(told.back(), std::string("No dimension system can be made: ") + refusal);
      continue;
    }
    EXPECT_TRUE(told.empty());
    QORDrwDimSystemType made;
    EXPECT_EQ(system->GetSystemType(&made), S_OK);
    EXPECT_EQ(made, type);
    // The system has come between: it is now the father of its base, and has the annotation holder
    // of the view as its own father.
    EXPECT_EQ(QORISpecObject_var(base)->GetFather(), system);
    EXPECT_EQ(QORISpecObject_var(system)->GetFather(), scene.view->GetAnnotationHolder());
  }
}

// What the definition leaves open is as the standard has it: lines 12 mm apart, values at the right end, with
// funnels.
TEST_F(SystemFactory, TakesSettingsFromTheDefinitionAndElseFromTheStandard) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50);
  using Settings = std::tuple<double, int, bool>;
  // The lambda reads this by reference, so a new value set between two calls counts from the next
  // call on.
  bool areFunnelsGiven = true;
  const auto getSettings = [&](QORDrwDimSystemType type, bool areGiven) {
    QORDimSystemDefinition definition;
    definition.SystemType = type;
    // Left alone, the definition has nothing but its type, and the three settings must come from
    // elsewhere.
    if (areGiven) {
      definition.SetValueOffset(8);
      definition.SetValueAlignmentMode(SystAlignReferenceEnd);
      definition.SetAutoFunnelMode(areFunnelsGiven);
    }
    const QORIDrwDimSystem_var system = Make(Measure(first, second, 30).dimension, definition);
    double offset;
    QORDrwSystValueAlignment alignment;
    QORIDrwStackedDimSystem_var(system)->GetOffset(offset);
    QORIDrwDimSystemPro_var(system)->GetValueAlignment(alignment);
    unsigned char hasFunnels = 0;
    QORIDrwDimSystemPro_var(system)->GetAddFunnel(hasFunnels);
    // Checks that the offset is used and not just stored: the base lies at 30, so an offset of 8
    // brings the second dimension to 38, although it was placed at 90.
    if (type == DimSystemStacked) {
      const Dimension other = Measure(first, third, 90);
      EXPECT_EQ(Add(system, other), S_OK);
      QORIDrwDimSystemMdl_var(system)->ReleaseMembersUpdate();
      EXPECT_NEAR(GetHeight(other), 30 + offset, 1e-6) << "it is laid out that way";
    }
    // The flag read as an unsigned char becomes a bool here, so the three settings can be compared
    // in one go.
    return Settings(offset, static_cast<int>(alignment), hasFunnels);
  };
  EXPECT_EQ(getSettings(DimSystemStacked, false), Settings(10, SystAlignNone, false)) << "there is no standard";
  EXPECT_EQ(getSettings(DimSystemStacked, true), Settings(8, SystAlignReferenceEnd, true));

  ASSERT_EQ(ImportStandard(scene), S_OK);
  const QORIDftStyle_var style = GetStyle(GetStandard(scene), u"DimensionsSystem");
  // Both values differ from what came out without a standard, 12 against 10 and the other end
  // against none, so the results show that they were read.
  ASSERT_EQ(style->SetStringValue("AlignStacked", 1, "Right"), S_OK);
  ASSERT_EQ(style->SetRealValue("OffsetLinear", 1, 12), S_OK);
  // The standard turns funnels on, so the definition now asks for none; otherwise the two sources
  // would give the same answer.
  areFunnelsGiven = false;
  EXPECT_EQ(getSettings(DimSystemStacked, false), Settings(12, SystAlignOtherEnd, true));
  EXPECT_EQ(getSettings(DimSystemStacked, true), Settings(8, SystAlignReferenceEnd, false));
  // The definition asks for 8, the reference end and no funnels, and the chain takes none of the
  // three.
  EXPECT_EQ(getSettings(DimSystemChained, true), Settings(0, SystAlignCenter, true)) << "a chain has but one way";
}

}  // namespace

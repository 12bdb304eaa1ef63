// The tolerances of a dimension, and which description of the standard draws them.
#include <gtest/gtest.h>

#include "host/drawing/constraints.h"
#include "host/standard/values.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "tests/creation/drawn.h"
#include "tests/dimension_model/scene.h"
#include "tests/standard_scene.h"

namespace {

// Checks how a tolerance gets its kind, its layout and its limits, and what is finally written in
// the drawing. Tests set it through the dimension, which can reach both values, or through the
// tolerance of one value. The kinds below are what SetToleranceType takes and GetToleranceType
// answers. Fits such as H7 are looked up by the size of the dimension, so most of those tests
// import a standard first. Where the written text matters, the dimension is updated before
// ReadTexts reads its model.
enum ToleranceType { None = 0, Numbers = 1, Texts = 2, Combined = 4 };

// The tolerance in main belongs to the main value of made. The dual value has no lasting member
// here because it may not exist yet; tests fetch it when they need it.
struct ToleranceTest : testing::Test {
  static QORUnicodeString NameOf(const QORIDrwDimTolerance_var& tolerance) {
    QORUnicodeString name;
    // A false answer means that there is no name, which the tables write as "none". Otherwise the
    // name is stripped before it is compared.
    if (!tolerance->GetToleranceName(name)) return "none";
    name.Strip();
    return name;
  }
  const DimensionScene scene;
  const Dimension made = scene.Make(DrwDimDistance);
  const QORIDrwDimTolerance_var main = made.dimension->GetValue()->GetMainValueComponent()->GetTolerance();
};

TEST_F(ToleranceTest, IsDrawnAsItsKindSaysUntilItIsGivenAName) {
  const struct {
    int type, mode;
    const char *second, *name;
  } rows[] = {{None, 0, "", "none"},      {Numbers, 0, "", "ANS_NUM2"}, {Numbers, 1, "", "TOL_RES2"},
              {Texts, 1, "", "TOL_ALP1"}, {Texts, 0, "g6", "TOL_ALP3"}, {Texts, 1, "g6", "TOL_ALP2"}};
  // Each row gets its own dimension, so no name or text of an earlier row can decide the result.
  for (const auto& row : rows) {
    const Dimension other = scene.Make(DrwDimDistance);
    DimSlots(other.dimension->GetValue()).Set(DimToleranceBlock.NoDescr, 0);  // as in every new dimension
    const QORIDrwDimTolerance_var tolerance = other.dimension->GetValue()->GetMainValueComponent()->GetTolerance();
    tolerance->SetToleranceType(row.type);
    tolerance->SetDisplayMode(row.mode);
    // The second text matters for the layout: with Texts and mode 0, "g6" leads to TOL_ALP3, and
    // mode 1 to TOL_ALP2. Without it, Texts is drawn with TOL_ALP1.
    QORIDrwDimToleranceAlphaNum_var(tolerance)->SetSecondAlphaTol(row.second);
    EXPECT_EQ(NameOf(tolerance), row.name);
    EXPECT_EQ(tolerance->GetToleranceType(), row.type) << row.name;
  }
}

TEST_F(ToleranceTest, FollowsTheDescriptionThatItIsGiven) {
  const struct {
    const char* name;
    int type, mode;
  } rows[] = {{"TOL_NUM2", Numbers, 0}, {"ISOCOMB", Combined, 0}, {"TOL_ALP1", Texts, 0}};
  for (const auto& row : rows) {
    // The name alone brings both kind and mode: ISOCOMB turns the tolerance into Combined with
    // mode 0, though nobody called SetToleranceType.
    main->SetToleranceName(row.name);
    EXPECT_EQ(main->GetToleranceType(), row.type) << row.name;
    EXPECT_EQ(main->GetDisplayMode(), row.mode) << row.name;
  }
  // An unknown name changes nothing, so the name of the last row is still there.
  main->SetToleranceName("no such tolerance");
  EXPECT_EQ(NameOf(main), "TOL_ALP1");
}

TEST_F(ToleranceTest, GoesWhenItIsTakenAway) {
  for (const char* name : {"", "TOL_NUM2", "ISOCOMB"}) {
    main->SetToleranceType(Numbers);
    // The empty entry leaves the tolerance with its kind alone, so taking it away is tried with
    // and without a name.
    if (*name) main->SetToleranceName(name);
    EXPECT_NE(main->GetToleranceType(), None) << name;
    main->SetToleranceName("");
    EXPECT_EQ(main->GetToleranceType(), None) << name;
  }
}

TEST_F(ToleranceTest, SetsBothValuesOrTheMainOneAlone) {
  // Fetched anew for each check, as the dual value can appear while the rows run. It may be null,
  // so the checks below test it first.
  const auto getDual = [&] { return made.dimension->GetValue()->GetDualValueComponent(); };
  const struct {
    int mainMode, dualMode;
    bool main, dual;
  } rows[] = {{2, 0, false, false}, {4, 0, false, false}, {0, 3, false, false},
              {3, 3, true, false},  {3, 2, true, true},   {0, 1, true, true}};
  double limit = 0.1;
  for (const auto& row : rows) {
    // Each row has a limit of its own, from 0.2 to 0.7, so a value left by an earlier row can't
    // pass for a new one.
    limit += 0.1;
    // Modes 2 and 4 for the main value are refused, and then nothing is written. Dual mode 3 goes
    // only with main mode 3, which writes the main value alone: {3, 3} sets it, {0, 3} sets
    // neither.
    made.dimension->SetNumericalTolerance(limit, -limit, row.mainMode, row.dualMode);
    EXPECT_EQ(main->GetUpperValue() == limit, row.main) << row.mainMode << row.dualMode;
    EXPECT_EQ(getDual() && getDual()->GetTolerance()->GetUpperValue() == limit, row.dual)
        << row.mainMode << row.dualMode;
    EXPECT_EQ(made.dimension->HasDualTolerance(), getDual() ? 1 : 0);
  }
  EXPECT_EQ(getDual()->GetTolerance()->GetLowerValue(), -limit);
}

TEST_F(ToleranceTest, ADescriptionOfTheOtherKindGivesWay) {
  main->SetToleranceName("TOL_ALP1");
  // TOL_ALP1 draws letters, so numbers can't keep it and the kind becomes Numbers. TOL_NUM2 draws
  // numbers and survives the next numerical tolerance.
  made.dimension->SetNumericalTolerance(0.1, -0.2, 0, 0);
  EXPECT_EQ(main->GetToleranceType(), Numbers);
  main->SetToleranceName("TOL_NUM2");
  made.dimension->SetNumericalTolerance(0.2, -0.2, 0, 0);
  EXPECT_EQ(NameOf(main), "TOL_NUM2") << "it suits";
  made.dimension->SetAlphanumericTolerance("H7", "g6", 0, 0);
  EXPECT_EQ(main->GetToleranceType(), Texts);
  // Both texts reach the dual value as well, so its second one is "g6" too.
  const QORIDrwDimToleranceAlphaNum_var dual = made.dimension->GetValue()->GetDualValueComponent()->GetTolerance();
  EXPECT_EQ(dual->GetSecondAlphaTol(), "g6");
}

TEST_F(ToleranceTest, TurnsAFitIntoItsLimitsWhereTheStandardWantsThat) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  made.dimension->GetValue()->SetValue(20);
  made.dimension->SetAlphanumericTolerance("H7", "g6", 0, 0);
  EXPECT_EQ(NameOf(main), "TOL_ALP3") << "for both texts";
  EXPECT_NEAR(main->GetUpperValue(), 0.021, 1e-9);
  // Only the size changes here. The limits are looked up again for it: H7 has 0.021 at 20 and
  // 0.035 at 100.
  made.dimension->GetValue()->SetValue(100);
  EXPECT_NEAR(main->GetUpperValue(), 0.035, 1e-9);
}

TEST_F(ToleranceTest, AFitWithoutKnownLimitsAnswersNoneOfAnother) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  const auto expectLimits = [this](double upper, double lower) {
    EXPECT_NEAR(main->GetUpperValue(), upper, 1e-9);
    EXPECT_NEAR(main->GetLowerValue(), lower, 1e-9);
  };
  made.dimension->GetValue()->SetValue(40);
  made.dimension->SetAlphanumericTolerance("P9", "", 0, 0);
  expectLimits(-0.026, -0.088);
  // Fits with limits and fits without take turns, so limits left over from the one before would
  // show. J9 has to answer 0 and 0 here, not the -0.026 and -0.088 of P9.
  made.dimension->SetAlphanumericTolerance("J9", "", 0, 0);
  expectLimits(0, 0);
  made.dimension->SetAlphanumericTolerance("N9", "", 0, 0);
  expectLimits(0, -0.062);
  made.dimension->SetAlphanumericTolerance("MAX", "", 0, 0);
  expectLimits(0, 0);
  made.dimension->SetAlphanumericTolerance("H7", "g6", 0, 0);
  expectLimits(0.025, 0);
  made.dimension->SetAlphanumericTolerance("N9", "", 0, 0);
  // The letters stay and only the size leaves the table: N9 had -0.062 as its lower limit at 40
  // and has none at 600.
  made.dimension->GetValue()->SetValue(600);
  expectLimits(0, 0);
}

// g6 at 50 mm is -0.009 to -0.025, in whatever order it is entered.
TEST_F(ToleranceTest, AFitStandsForItsLimitsOnceItIsShown) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  const QORIDrwDimToleranceAlphaNum_var texts = main;
  const auto expectLimits = [this](double upper, double lower) {
    EXPECT_NEAR(main->GetUpperValue(), upper, 1e-9);
    EXPECT_NEAR(main->GetLowerValue(), lower, 1e-9);
  };
  made.dimension->GetValue()->SetValue(50);
  for (const int shown : {Texts, Combined}) {
    SCOPED_TRACE(shown);
    // Each round starts with typed limits of 0.1 and -0.1, shown as numbers. Otherwise the second
    // round would find the limits that the first one took from the fit.
    made.dimension->SetNumericalTolerance(0.1, -0.1, 3, 3);
    // Entering the fit while numbers are shown leaves the typed limits alone. They give way when a
    // kind that shows the letters is chosen, and going back to Numbers keeps the limits of the
    // fit.
    texts->SetFirstAlphaTol("g6");
    expectLimits(0.1, -0.1);
    main->SetToleranceType(shown);
    expectLimits(-0.009, -0.025);
    main->SetToleranceType(Numbers);
    expectLimits(-0.009, -0.025);
    // The next round must set its typed limits without a fit beside them.
    texts->SetFirstAlphaTol("");
  }
}

TEST_F(ToleranceTest, LimitsThatWereTypedStayWhenTheSizeOrTheStandardChanges) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  const struct {
    const char* fit;
    double size, upper, lower;
  } rows[] = {{"J9", 40, 0.014, -0.011}, {"H7", 600, 0.07, 0}, {"H7", 40, 0.03, 0}};  // the table lacks the first two
  for (const auto& row : rows) {
    SCOPED_TRACE(row.fit);
    const QORISpecObject_var line = scene.Line({0, 0}, {row.size, 0});
    const Dimension length = scene.Measure(DrwDimLength, CstLength, {line}, {20, 20});
    const QORIDrwDimTolerance_var tolerance = length.dimension->GetValue()->GetMainValueComponent()->GetTolerance();
    length.dimension->SetAlphanumericTolerance(row.fit, "", 0, 0);
    // The limits are typed after the fit, as they are meant to replace whatever it brought.
    tolerance->SetUpperValue(row.upper);
    tolerance->SetLowerValue(row.lower);
    const auto expectThem = [&](const char* when) {
      // The update lets the dimension take in the changed line or standard first; without it the
      // limits would be read before anything could overwrite them.
      QORUpdateContainer(scene.GetContainer());
      EXPECT_EQ(tolerance->GetUpperValue(), row.upper) << when;
      EXPECT_EQ(tolerance->GetLowerValue(), row.lower) << when;
    };
    const double start[] = {0, 0}, end[] = {row.size + 1, 0};
    QORSketchServices::SetLine(line, start, end);
    expectThem("longer");
    length.dimension->SetSymmetryMode(1);
    expectThem("half");
    ASSERT_EQ(ImportStandard(scene, "ParentStandard,ISO\n"), S_OK);
    expectThem("with another standard");
  }
}

TEST_F(ToleranceTest, AFitIsShownWholeBesideASizeThatIsAsFine) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {50, 0})}, {25, 20});
  const QORIDrwDimValueComponent_var value = length.dimension->GetValue()->GetMainValueComponent();
  const struct {
    // The texts are strung together without gaps: "50H70+0.025" is 50, H7, the lower limit 0 and
    // the upper +0.025. In inches, 50 / 25.4 is written as 1.9685. J9 has no known limits, so
    // ISOCOMB writes ### for them, while TOL_ALP1 needs none. The equal limits of js7 become a
    // single ±0.0125.
    const char *display, *layout, *fit, *text;
  } rows[] = {{"NUM.DIMM", "TOL_ALP1", "H7", "50H7"},
              {"NUM.DINC", "TOL_ALP1", "H7", "1.9685H7"},
              {"NUM.DIMM", "ISOCOMB", "H7", "50H70+0.025"},
              {"NUM.DINC", "TOL_ALP1", "P9", "1.9685P9"},
              {"NUM.DINC", "TOL_ALP1", "J9", "1.9685J9"},
              {"NUM.DIMM", "ISOCOMB", "J9", "50J9 / ###"},
              {"NUM.DIMM", "ISOCOMB", "js7", "50js7\u00B10.0125"}};
  for (const auto& row : rows) {
    value->GetFormat(1)->SetFormatName(row.display);
    length.dimension->SetAlphanumericTolerance(row.fit, "", 0, 0);
    // The layout is named last, because setting a fit can replace a layout of another kind.
    value->GetTolerance()->SetToleranceName(row.layout);
    // Marked as out of date so that the update builds the texts again with the new layout.
    length.feature->SetUpToDate(0);
    length.feature->Update(nullptr);
    EXPECT_EQ(ReadTexts(length.model), row.text);
  }
}

// Rounded, it would lose a tenth of its tolerance: what computing adds to a length mustn't decide whether that counts.
TEST_F(ToleranceTest, ASizeHasTheSameDecimalsWhereverItIsMeasured) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  // The length is the difference of two coordinates, so its last bits depend on the start. As
  // 48.22 it would be off by 0.002, a tenth of the whole range of 0.02; all three decimals have to
  // be written from each start.
  for (const double start : {0.0, 0.1, 7.3, 33.3, 120.7, 400.9}) {
    const Dimension length =
        scene.Measure(DrwDimLength, CstLength, {scene.Line({start, 0}, {start + 48.218, 0})}, {start + 20, 20});
    length.dimension->SetNumericalTolerance(0.01, -0.01, 0, 0);
    length.feature->SetUpToDate(0);
    length.feature->Update(nullptr);
    EXPECT_EQ(ReadTexts(length.model), "48.218\u00B10.01") << "from " << start;
  }
}

// Two per cent of a length may come near to a number with five decimals. Nobody has typed these.
TEST_F(ToleranceTest, APartOfTheSizeIsRoundedAsTheSizeIs) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  // Two per cent of 49.45149703 is 0.98902994, close to 0.98903, while its neighbours give
  // 0.989028 and 0.989034. All three have to come out as 0.99 beside 49.45.
  for (const double size : {49.4514, 49.45149703, 49.4517}) {
    const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {size, 0})}, {20, 20});
    length.dimension->SetNumericalTolerance(0.02 * size, -0.02 * size, 0, 0);
    length.feature->SetUpToDate(0);
    length.feature->Update(nullptr);
    EXPECT_EQ(ReadTexts(length.model), "49.45\u00B10.99") << size;
  }
}

// Nobody typed the zeros that would be written behind them: they would forbid every thread.
TEST_F(ToleranceTest, LettersThatAreNoFitHaveNoLimitsButThoseThatWereTyped) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {50, 0})}, {25, 20});
  const QORIDrwDimTolerance_var tolerance = length.dimension->GetValue()->GetMainValueComponent()->GetTolerance();
  const auto read = [&] {
    length.feature->SetUpToDate(0);
    length.feature->Update(nullptr);
    return ReadTexts(length.model);
  };
  // None of these is a single fit: one is for a thread, one is a pair and one has an addition.
  // Even ISOCOMB, which has room for limits, writes the letters alone.
  for (const std::string letters : {"6H", "H7/g6", "H7 (E)"}) {
    length.dimension->SetAlphanumericTolerance(letters.c_str(), "", 0, 0);
    tolerance->SetToleranceName("ISOCOMB");
    EXPECT_EQ(read(), "50" + letters);
  }
  // One typed limit is enough for both to be written: the lower one then appears as 0 before +0.1.
  tolerance->SetUpperValue(0.1);
  EXPECT_EQ(read(), "50H7 (E)0+0.1");
}

// The table is for millimetres: 2 radians are no hole of 2 mm.
TEST_F(ToleranceTest, AnAngleHasNoFit) {
  ASSERT_EQ(ImportStandard(scene), S_OK);
  const Dimension angle = scene.Make(DrwDimAngle);
  angle.dimension->GetValue()->SetValue(2);
  const QORIDrwDimTolerance_var tolerance = angle.dimension->GetValue()->GetMainValueComponent()->GetTolerance();
  // Both layouts are tried, the one with letters alone and the one that would write limits beside
  // them.
  for (const char* layout : {"TOL_ALP1", "ISOCOMB"}) {
    angle.dimension->SetAlphanumericTolerance("H7", "", 0, 0);
    tolerance->SetToleranceName(layout);
    EXPECT_EQ(tolerance->GetUpperValue(), 0) << layout;
  }
}

TEST_F(ToleranceTest, AFitHasItsLimitsBesideItOrInItsPlaceAlsoWhereNoStandardAsksForThem) {
  const QORISpecObject_var line = scene.Line({0, 0}, {50, 0});
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {line}, {25, 20});
  const QORIDrwDimTolerance_var tolerance = length.dimension->GetValue()->GetMainValueComponent()->GetTolerance();
  // Names the layout, gives the line its size and updates the container, so that the line and its
  // dimension are both current when the text is read.
  const auto expect = [&](const char* layout, double size, const char* text) {
    tolerance->SetToleranceName(layout);
    const double start[] = {0, 0}, end[] = {size, 0};
    QORSketchServices::SetLine(line, start, end);
    length.feature->SetUpToDate(0);
    QORUpdateContainer(scene.GetContainer());
    EXPECT_EQ(ReadTexts(length.model), text);
  };
  for (const bool hasStandard : {false, true}) {
    SCOPED_TRACE(hasStandard ? "a standard that leaves fits alone" : "no standard");
    if (hasStandard) {
      ASSERT_EQ(ImportStandard(scene), S_OK);
      QORIStandardValue_var values;
      ASSERT_EQ(GetStandard(scene)->GetStandardValueAccess(values.Receive()), S_OK);
      // Switched off before the fit is set, so the second round has a standard but must give the
      // same texts as the first.
      ASSERT_EQ(values->SetInteger("Standard:Workshop.Dimension.DIMTolMultiAuto", 1, 0), S_OK);
    }
    length.dimension->SetAlphanumericTolerance("H7", "", 0, 0);
    expect("TOL_ALP1", 50, "50H7");
    EXPECT_EQ(tolerance->GetUpperValue(), 0) << "nobody sees them";
    expect("ANS_NUM2", 50, "500+0.025");
    // Going back to the letters between two layouts of numbers shows that the fit isn't lost while
    // only its limits are written.
    expect("TOL_ALP1", 50, "50H7");
    // TOL_RES2 adds the limits to the size: 50 + 0 and 50 + 0.025, read together as "5050.025".
    expect("TOL_RES2", 50, "5050.025");
    expect("TOL_ALP1", 50, "50H7");
    expect("ISOCOMB", 50, "50H70+0.025");
    expect("ISOCOMB", 100, "100H70+0.035");
    length.dimension->SetAlphanumericTolerance("g6", "", 0, 0);
    expect("ISOCOMB", 50, "50g6-0.025-0.009");
    length.dimension->SetAlphanumericTolerance("J9", "", 0, 0);
    expect("ISOCOMB", 50, "50J9 / ###");
    // J9 has no limits of its own, so the typed ones take the place of ### and stay when the size
    // goes from 50 to 40.
    tolerance->SetUpperValue(0.014);
    tolerance->SetLowerValue(-0.011);
    QORUpdateContainer(scene.GetContainer());
    EXPECT_EQ(ReadTexts(length.model), "50J9-0.011+0.014");
    expect("ISOCOMB", 40, "40J9-0.011+0.014");
    // Typed limits outlast a change of size, so they are cleared before the second round.
    tolerance->SetUpperValue(0);
    tolerance->SetLowerValue(0);
  }
}

TEST_F(ToleranceTest, ACopyNeedsTheStylesThatItNames) {
  const DimSlots value(made.dimension->GetValue());
  const auto check = [&] { return QORDrwDimCCPServices::CheckStylesInStandard(made.dimension, nullptr); };
  EXPECT_EQ(check(), S_OK);
  // The number is written straight into the slot, since SetToleranceName would not take a
  // description that doesn't exist. 0 stands for no description and passes; 23 is the first one
  // too many.
  value.Set(DimToleranceBlock.NoDescr, 22);
  EXPECT_EQ(check(), S_OK) << "the last one";
  value.Set(DimToleranceBlock.NoDescr, 23);
  EXPECT_EQ(check(), E_FAIL);
  value.Set(DimToleranceBlock.NoDescr, 0);
  // The dual value is created without being displayed. Its format 99 counts only once the display
  // is switched on.
  made.dimension->GetValue()->CreateDualValueComponent(nullptr);
  DimSlots(made.dimension->GetValue(), "DimValCompDual").Set(DimValueComponentBlock.NumDescrFmt, 99);
  EXPECT_EQ(check(), S_OK) << "it isn't shown";
  made.dimension->GetValue()->SetDualValueDisplay(1);
  EXPECT_EQ(check(), E_FAIL);
}

TEST_F(ToleranceTest, CopiesWhatEachValueIsCalled) {
  const Dimension target = scene.Make(DrwDimDistance);
  main->SetToleranceName("TOL_RES2");
  made.dimension->GetValue()->GetMainValueComponent()->GetFormat(1)->SetLabel("NUM.DINC");
  QORDrwDimCCPServices::CopyValueStyles(made.dimension, target.dimension);
  const QORIDrwDimValueComponent_var copy = target.dimension->GetValue()->GetMainValueComponent();
  EXPECT_EQ(NameOf(copy->GetTolerance()), "TOL_RES2");
  // The label "NUM.DINC" was set on the source; the copy has to arrive with its unit, 1, and not
  // only with its name.
  EXPECT_EQ(copy->GetFormat(1)->GetUnit(), 1);
}

}  // namespace

// A size can be told as a radius or as a diameter, from side to side or from the axis. The sheet says the same size
// each time, and takes it from the user in the same way.
#include <cstdlib>

#include "host/drawing/constraints.h"
#include "host/features/undo.h"
#include "host/knowledge/instance.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension_line.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"

namespace {

// Makes dimensions of drawn lines and circles, or of a hole in a plate, and compares the text they
// show with the one expected. Line and Circle supply an element together with the point where it
// is picked, Measure fills a definition record with these and has the factory make the dimension,
// and Swap turns a radius into a diameter or back and reads the new text. Several tests then
// change the symmetry, format, tolerance or driving value of a dimension, and those have to update
// it before they read it again.
class ShownSize : public PartDimension {
 protected:
  struct Drawn {
    QORBaseUnknown_var element;
    QORMathPoint2D point;
  };
  // The elements enter the record in the order given, which matters for kinds that tell them
  // apart, such as an axis and a side. A failure is reported here but doesn't end the test, so a
  // caller that can't go on without the dimension has to check it.
  QORIDrwDimDimension_var Measure(QORDrwDimType kind, const std::vector<Drawn>& elements, const QORMathPoint2D& place,
                                  bool isHalf) const {
    QORDimensionDefinition record(kind);
    int index = 0;
    for (const auto& [element, point] : elements) record.SetDimElement(index++, element, point, AnnPickElement);
    if (isHalf) record.SetHalfDimMode(1);
    record.SetLocationPoint(place);
    QORIDrwDimDimension_var made;
    EXPECT_EQ(QORDrwDimFactory(view).CreateDimension(&record, made.Receive()), S_OK);
    return made;
  }
  static std::string Swap(const QORIDrwDimDimension_var& dimension) {
    EXPECT_EQ(QORIDrwDimDimensionMdl_var(dimension)->SwapRadiusDiameter(), S_OK);
    return ReadTexts(dimension);
  }
  Drawn Line(QORMathPoint2D start, QORMathPoint2D end) const {
    // The factory reads two coordinates from each address, so y has to follow x in the point. The
    // pick is the middle of the line: (50, 200) for one from (0, 200) to (100, 200).
    return {QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x), start + (end - start) / 2};
  }
  Drawn Circle(QORMathPoint2D centre, double radius) const {
    return {QORI2DWFFactory_var(view)->CreateCircle(&centre.x, radius), centre + QORMathVector2D(radius, 0)};
  }
};

TEST_F(ShownSize, StaysWhileNothingCanBeMeasured) {
  const QORMathPoint2D rim(31, 30), place(35, 50);
  std::vector<QORIDrwDimDimension_var> diameters, radii;
  // Swaps the two lists at its end, because what was a diameter is a radius by then. So the next
  // call finds the dimensions under the right name again, and an even number of calls brings each
  // back to what it was made as.
  const auto swapAll = [&](const char* when) {
    SCOPED_TRACE(when);
    for (const QORIDrwDimDimension_var& each : diameters) EXPECT_EQ(Swap(each), "R6");
    for (const QORIDrwDimDimension_var& each : radii) EXPECT_EQ(Swap(each), "\u230012");
    diameters.swap(radii);
  };
  // Two of each kind: the first is isolated below, the second stays tied to the hole.
  for (int i = 0; i < 2; ++i) {
    diameters.push_back(Create(DrwDimDiameter, {{rim}}, place));
    radii.push_back(Create(DrwDimRadius, {{rim}}, place));
  }
  for (const QORIDrwDimDimension_var& isolated : {diameters[0], radii[0]}) {
    EXPECT_EQ(QORIIsolate_var(isolated)->Isolate(0), S_OK);
    // Being isolated is thus a different state from having no geometry, which the other tests set
    // by hand.
    EXPECT_NE(QORIDrwDimDimensionMdl_var(isolated)->GetCreationType(), DimStrengthNoGeom) << "it can be measured";
  }
  swapAll("isolated, and beside it as ever");
  plate.document->Close();
  swapAll("the part is closed");
  plate.document->Load();
  // The part is loaded and the sheet updated before the hole goes, so that the dimensions meet its
  // loss in an open part and not in a closed one.
  QORUpdateContainer(sheet.GetContainer());
  QORDeleteFeature(plate.left);
  QORUpdateContainer(sheet.GetContainer());
  swapAll("the hole is gone");
  swapAll("and back");
}

TEST_F(ShownSize, OfAHoleFromTheSideIsItsOwnInHalfDimensionsToo) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // One side of the hole is the sole element, so its size has to come from the hole itself.
  const Drawn side{FindItem({31, 4}), {31, 4}};
  // Half mode must not double this one: 12 is the full diameter already, and 24 would be wrong.
  // Between an axis and a side, as in the next test, half mode does double what is measured.
  EXPECT_EQ(ReadTexts(Measure(DrwDimDiameterCylinder, {side}, {25, 20}, true)), "\u230012");
  EXPECT_EQ(ReadTexts(Measure(DrwDimRadiusCylinder, {side}, {25, 20}, true)), "R6");
}

// A line runs from the axis to one side, or from side to side: what can't be measured any more is drawn as what can.
TEST_F(ShownSize, IsTheSameAsRadiusAndDiameter) {
  const Drawn axis = Line({0, 200}, {100, 200}), side = Line({0, 230}, {100, 230}), rim = Circle({200, 200}, 30);
  // The lines are 30 apart. Taken whole, that is the diameter from side to side, 30, with a radius
  // of 15; taken by half, it runs from the axis to one side, so the radius is 30 and the diameter
  // 60. For DrwDimDiameterEdge the length of the one line, 100, is the diameter, and half mode
  // changes nothing.
  const struct {
    QORDrwDimType kind;
    std::vector<Drawn> elements;
    bool isHalf;
    const char *shown, *swapped;
  } rows[] = {{DrwDimDiameter, {rim}, false, "\u230060", "R30"},
              {DrwDimRadius, {rim}, false, "R30", "\u230060"},
              {DrwDimDiameterEdge, {side}, false, "\u2300100", "R50"},
              {DrwDimDiameterEdge, {side}, true, "\u2300100", "R50"},
              {DrwDimDiameterCylinder, {axis, side}, false, "\u230030", "R15"},
              {DrwDimDiameterCylinder, {axis, side}, true, "\u230060", "R30"},
              {DrwDimRadiusCylinder, {axis, side}, true, "R30", "\u230060"}};
  for (const auto& row : rows) {
    SCOPED_TRACE(testing::Message() << row.shown << (row.isHalf ? " by half" : ""));
    // Twins made of the same input, so that any difference between them comes from the creation
    // type set on the second one.
    const QORIDrwDimDimension_var measured = Measure(row.kind, row.elements, {240, 260}, row.isHalf),
                                  kept = Measure(row.kind, row.elements, {240, 260}, row.isHalf);
    QORIDrwDimDimensionMdl_var(kept)->SetCreationType(DimStrengthNoGeom);
    EXPECT_EQ(ReadTexts(measured), row.shown);
    // Two swaps, there and back: an error of a factor of two that came with each swap would show
    // in the second text.
    for (const char* shown : {row.swapped, row.shown}) {
      EXPECT_EQ(Swap(measured), shown);
      EXPECT_EQ(Swap(kept), shown);
    }
    // After the second swap both are as they were made, so the comparison covers the drawing in
    // that state and not just the text.
    EXPECT_EQ(Describe(kept), Describe(measured));
  }
}

// From tangent to tangent along an axis, or on the circle itself.
TEST_F(ShownSize, IsTheSameWhicheverWayTheLineRuns) {
  const Drawn rim = Circle({200, 200}, 30);
  // The first pair has to be written out, as the type of the list is deduced from it; the second
  // one in plain braces is converted to that.
  for (const auto& [kind, shown] : {std::pair(DrwDimDiameter, "\u230060"), {DrwDimRadius, "R30"}})
    for (const bool isHalf : {false, true})
      for (const bool isMeasured : {true, false}) {
        SCOPED_TRACE(testing::Message() << shown << (isHalf ? " by half" : "") << (isMeasured ? "" : ", kept"));
        const QORIDrwDimDimension_var dimension = Measure(kind, {rim}, {240, 260}, false);
        // Half mode is switched on here after the dimension was made, not through the record, and
        // has to give the same text for a circle: its radius is known without a second side.
        if (isHalf) dimension->SetSymmetryMode(1);
        if (!isMeasured) QORIDrwDimDimensionMdl_var(dimension)->SetCreationType(DimStrengthNoGeom);
        for (const int mode : {DrwDimXMeasure, DrwDimProjectedMeasure, DrwDimYMeasure}) {
          // The distance between two tangents of a circle is 60 in any direction, so the mode may
          // turn the line but not change the number.
          dimension->GetDimensionLine()->SetLineMode(mode, nullptr);
          QORISpecObject_var(dimension)->Update(nullptr);
          EXPECT_EQ(ReadTexts(dimension), shown) << "in mode " << mode;
        }
      }
}

TEST_F(ShownSize, IsWhatIsTypedToDriveIt) {
  // A row without a value of its own is driven to 70. The angle has one, in radians: pi / 6 is
  // shown as 30 degrees, while the lengths are given as the number that is shown.
  const struct {
    QORDrwDimType kind;
    int elementCount;
    const char *whole, *half, *typed;
    double value = 70;
  } rows[] = {{DrwDimDistance, 2, "30", "60", "70"},
              {DrwDimAngle, 2, "45\u00B0", "90\u00B0", "30\u00B0", QORPI / 6},
              {DrwDimRadiusCylinder, 2, "R15", "R30", "R70"},
              {DrwDimDiameterCylinder, 2, "\u230030", "\u230060", "\u230070"},
              {DrwDimDiameterEdge, 1, "\u2300100", "\u2300100", "\u230070"}};
  for (const auto& row : rows)
    for (const bool isHalf : {false, true}) {
      SCOPED_TRACE(testing::Message() << row.typed << (isHalf ? " by half" : ""));
      // The first line is the axis or the one side. A second one is added 30 above it, or at 45
      // degrees for the angle; DrwDimDiameterEdge does with the first alone.
      std::vector<Drawn> elements{Line({0, 200}, {100, 200})};
      if (row.kind == DrwDimAngle)
        elements.push_back(Line({0, 200}, {100, 300}));
      else if (row.elementCount == 2)
        elements.push_back(Line({0, 230}, {100, 230}));
      const QORIDrwDimDimension_var dimension = Measure(row.kind, elements, {120, 215}, isHalf);
      QORICst_var(dimension)->SetMode(QORCstVal_Mode_Constrained);
      QORISpecObject_var(dimension)->Update(nullptr);
      // Constraining it must keep the size that was measured. Otherwise the drawing would jump
      // before anyone typed a number.
      EXPECT_EQ(ReadTexts(dimension), isHalf ? row.half : row.whole) << "nothing moves yet";
      // The number means what the text says, whole or half. For a distance by half the lines would
      // have to be 35 apart to show 70, as 30 apart shows 60.
      QORAnnDrivingDimServices::SetDrivingValue(dimension, row.value);
      QORISpecObject_var(dimension)->Update(nullptr);
      EXPECT_EQ(ReadTexts(dimension), row.typed);
      // Read back in the same terms as it was typed, so a caller can hand the value on without
      // knowing of half mode.
      EXPECT_NEAR(QORAnnDrivingDimServices::GetDrivingValue(dimension), row.value, 1e-9);
    }
}

// A note may name the parameter of a dimension, and a rule asks for its value.
TEST_F(ShownSize, IsWhatNotesAndRulesRead) {
  const QORIDrwDimDimension_var distance =
      Measure(DrwDimDistance, {Line({0, 200}, {100, 200}), Line({0, 230}, {100, 230})}, {120, 215}, false);
  QORListValQORISpecObject_var parameters;
  QORIParmPublisher_var(distance)->GetDirectChildren("Length", parameters);
  // Has to end the test, as the next line takes the first entry of the list, which counts from 1.
  ASSERT_EQ(parameters.Size(), 1);
  const QORINzkParm_var parameter = parameters[1];
  const QORIDrwSubText_var note = QORTextFactory::CreateSubText(sheet.GetContainer());
  note->SetText("<" + parameter->GetName() + "> wide");
  // Asks three readers at once: the dimension itself, the note that names its parameter, and the
  // attribute a rule would read. The last gives metres, hence the 1000: 0.03 is shown as 30. The
  // note adds the unit, the dimension doesn't.
  const auto expect = [&](const char* shown, const char* when) {
    SCOPED_TRACE(when);
    EXPECT_EQ(ReadTexts(distance), shown);
    EXPECT_EQ(note->GetText(0), QORUnicodeString(shown) + "mm wide");
    const auto value = QORIValue_var::Adopt(QORIInstanceAttributes_var(distance)->GetValue("DimensionValue"));
    EXPECT_NEAR(value->AsReal() * 1000, std::stod(shown), 1e-9);
  };
  const auto update = [&] { QORISpecObject_var(distance)->Update(nullptr); };
  expect("30", "whole");
  distance->SetSymmetryMode(1);
  // Marked as out of date by hand, so that the update computes the dimension anew.
  QORISpecObject_var(distance)->SetUpToDate(0);
  update();
  expect("60", "half");
  // Puts the 30 of one side back into the parameter while the dimension is still in half mode. The
  // update has to replace it by 60, and the note and the rule have to see that too.
  QOROwnParameter(distance, QORKeySetDraftCatalog::GetKeyDrwDimensionValueAsLength()).Valuate(0.03);
  QORISpecObject_var(distance)->SetUpToDate(0);
  update();
  expect("60", "of an older drawing, where the parameter had one side");
  QORICst_var(distance)->SetMode(QORCstVal_Mode_Constrained);
  QORAnnDrivingDimServices::SetDrivingValue(distance, 70);
  update();
  expect("70", "driven");
}

// Anything else would move nothing, and whoever reads what was measured would be told its number.
TEST_F(ShownSize, IsWrittenByOthersOnlyWhereThatDrives) {
  const Drawn left = Line({0, 200}, {0, 300}), right = Line({30, 200}, {30, 300});
  const QORIDrwDimDimension_var distance = Measure(DrwDimDistance, {left, right}, {15, 250}, false);
  double corner[] = {30, 300}, place[] = {50, 320};
  QORIDrwCoordDimension_var coordinates;
  QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(corner, right.element, place, coordinates, 0);
  ASSERT_TRUE(distance && coordinates);
  const QORINzkParmFactory_var factory = sheet.GetContainer();
  const QORINzkParm_var width = factory->CreateLength("Width", 0.09);
  // Tries three ways to write a parameter: by value, by stored value and by a formula. They must
  // agree, either all accepted or all refused, and the result says which it was.
  const auto drive = [&](const QORINzkParm_var& parameter) {
    EXPECT_TRUE(parameter);
    // Read before the attempt, since a refused one has to leave exactly this value behind.
    const double told = parameter->GetValue()->AsReal();
    const HRESULT written = parameter->Valuate(0.08);
    EXPECT_EQ(parameter->GetValue()->AsReal(), written == S_OK ? 0.08 : told);
    EXPECT_EQ(QORIParmAsStored_var(parameter)->SetStoredValue(80), written);
    const bool isDriven = static_cast<bool>(factory->CreateFormula("Drives", parameter, {width}, "a1"));
    EXPECT_EQ(isDriven, written == S_OK);
    return isDriven;
  };
  QORListValQORISpecObject_var told;
  QORIParmPublisher_var(distance)->GetDirectChildren("Length", told);
  EXPECT_FALSE(drive(QORISpecObject_var(coordinates)->GetAttribute("LitDimensionedX")->GetSpecObject()));
  // Asked before the constraint is switched on below, while the dimension still just measures.
  EXPECT_FALSE(drive(distance->GetDimCst()->GetParameter()));
  QORICst_var(distance)->SetMode(QORCstVal_Mode_Constrained);
  // Refused even though the dimension drives by now: what it publishes is the result, and writing
  // that would move nothing. The parameter from the selector in the next line is the one that
  // drives.
  EXPECT_FALSE(drive(told[1]));
  EXPECT_TRUE(drive(QORIParmSelector_var(distance)->GetParameter()));
  QORUpdateContainer(sheet.GetContainer());
  // The formula took effect: Width is 0.09, so it reads 90, and the 0.08 written directly before
  // is gone. The published parameter follows, though it could not be written itself.
  EXPECT_EQ(ReadTexts(distance), "90");
  EXPECT_EQ(QORINzkParm_var(told[1])->GetText(), "90mm");
}

TEST_F(ShownSize, LeavesWhatItCannotMakeSmaller) {
  const struct {
    QORDrwDimType kind;
    Drawn element;
    double before;
  } rows[] = {{DrwDimLength, Line({200, 100}, {250, 100}), 50}, {DrwDimDiameter, Circle({300, 100}, 20), 40}};
  for (const auto& row : rows) {
    const QORIDrwDimDimension_var dimension = Measure(row.kind, {row.element}, {270, 140}, false);
    QORICst_var(dimension)->SetMode(QORCstVal_Mode_Constrained);
    // Gives the size after the update, which is the old one if the number was refused. A refusal
    // must not leave the dimension marked either.
    const auto type = [&](double value) {
      QORAnnDrivingDimServices::SetDrivingValue(dimension, value);
      QORUpdateContainer(sheet.GetContainer());
      EXPECT_FALSE(IsMarked(dimension)) << value;
      return dimension->GetValue()->GetValue();
    };
    // Neither 0 nor 0.0005 can be made of the line or the circle, so they keep 50 and 40, the
    // latter being twice the radius of 20.
    for (const double tooSmall : {0.0, 0.0005}) EXPECT_NEAR(type(tooSmall), row.before, 1e-9) << tooSmall;
    EXPECT_NEAR(type(30), 30, 1e-9) << "it can still be driven";
  }
}

// The workshop works to hundredths and thousandths where the size itself is a whole number.
TEST_F(ShownSize, KeepsItsToleranceToTheLastDigit) {
  const QORIDrwDimDimension_var dimension = Measure(DrwDimLength, {Line({0, 100}, {30, 100})}, {15, 110}, false);
  // The texts are the pieces run together, the size first, then the lower limit, then the upper
  // one: "30-0.0130" is 30, -0.013 and 0. Equal limits of opposite sign are joined to one with a
  // plus-minus sign, and a zero has no sign.
  const struct {
    double upper, lower;
    const char* text;
  } cases[] = {{0.015, 0.002, "30+0.002+0.015"}, {0.2, -0.1, "30-0.1+0.2"},  {0, -0.013, "30-0.0130"},
               {0.005, -0.005, "30\u00B10.005"}, {0.1, -0.1, "30\u00B10.1"}, {0.0125, -0.3, "30-0.3+0.0125"}};
  for (const auto& [upper, lower, text] : cases) {
    // The same dimension serves all the cases, so digits needed for one tolerance must not stay
    // for the next: 0.1 comes after 0.005 and is shown with one decimal.
    dimension->SetNumericalTolerance(upper, lower, 0, 0);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_EQ(ReadTexts(dimension), text);
  }
}

// Or a 0 under the sign of +1 would be taken for its first digit.
TEST_F(ShownSize, HasUnitsUnderUnits) {
  constexpr double inch = 25.4;
  // TOL_1.0 shows the deviations, so "1000+1" is 100, 0 and +1. TOL_RES2 shows the two limits
  // instead of the size: 1 inch with 0.01 and -0.005 gives .995 and 1.010.
  const struct {
    const char* display;
    double length, upper, lower;
    const char *layout, *text;
  } cases[] = {{"NUM.DIMM", 100, 1, 0, "TOL_1.0", "1000+1"},
               {"NUM.DIMM", 100, 0.2, -0.2, "TOL_RES2", "99.8100.2"},
               {"NUM.DINC", inch, 0.01 * inch, -0.005 * inch, "TOL_RES2", ".9951.010"}};
  for (const auto& each : cases) {
    const QORIDrwDimDimension_var dimension =
        Measure(DrwDimLength, {Line({0, 100}, {each.length, 100})}, {each.length / 2, 110}, false);
    const QORIDrwDimValueComponent_var value = dimension->GetValue()->GetMainValueComponent();
    value->GetFormat(1)->SetFormatName(each.display);
    dimension->SetNumericalTolerance(each.upper, each.lower, 0, 0);
    value->GetTolerance()->SetToleranceName(each.layout);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    // The last two texts are taken as the limits below, which holds just for the text expected
    // here.
    ASSERT_EQ(ReadTexts(dimension), each.text);
    const std::vector<LegacyTextPiece>& texts = GetLayout(dimension).texts;
    // The lower limit is written before the upper one, so the upper is the last piece.
    const LegacyTextPiece &upper = texts.back(), &lower = texts[texts.size() - 2];
    // Start plus width is the right end of a text. With as many decimals in both, equal right ends
    // put units under units: the 0 stands under the 1 of +1, not under its sign.
    EXPECT_NEAR(upper.start.x + upper.width, lower.start.x + lower.width, 1e-6) << each.layout;
  }
}

TEST_F(ShownSize, OfAChamferHasItsToleranceBesideWhatItIsFor) {
  // The slanting line comes first, then the two edges it joins. It runs 5 along and 3 down, and
  // the angle is atan(3 / 5), or 30.96 degrees.
  const QORIDrwDimDimension_var chamfer =
      Measure(DrwDimChamfer, {Line({25, 203}, {30, 200}), Line({0, 203}, {25, 203}), Line({30, 200}, {30, 180})},
              {40, 215}, false);
  // The tolerance belongs to lengths: it stays beside the 5 whether the angle comes before or
  // after it. As a deviation it is written once after both lengths, but as limits each length has
  // its own pair, 4.95 and 5.05 for the 5, 2.95 and 3.05 for the 3.
  const struct {
    QORDrwDimChfValFormat format;
    const char *layout, *text;
  } cases[] = {{ChfLengthAngle, "TOL_1.0", "5\u00B10.05x30.96\u00B0"},
               {ChfLengthAngle, "TOL_RES2", "4.955.05x30.96\u00B0"},
               {ChfLength, "TOL_1.0", "5\u00B10.05"},
               {ChfLengthLength, "TOL_1.0", "5x3\u00B10.05"},
               {ChfLengthLength, "TOL_RES2", "4.955.05x2.953.05"},
               {ChfAngleLength, "TOL_1.0", "30.96\u00B0x5\u00B10.05"},
               {ChfAngleLength, "TOL_RES2", "30.96\u00B0x4.955.05"}};
  for (const auto& each : cases) {
    QORIDftDimChamfer_var(chamfer)->SetChamferValFormat(each.format);
    chamfer->SetNumericalTolerance(0.05, -0.05, 0, 0);
    chamfer->GetValue()->GetMainValueComponent()->GetTolerance()->SetToleranceName(each.layout);
    QORISpecObject_var(chamfer)->SetUpToDate(0);
    QORISpecObject_var(chamfer)->Update(nullptr);
    EXPECT_EQ(ReadTexts(chamfer), each.text) << each.layout;
  }
}

// 1/4" along the upper edge and 3/16" down the side: neither may be off by more than a part of what is allowed.
TEST_F(ShownSize, OfAChamferIsAsFineAsItsTolerance) {
  constexpr double inch = 25.4;
  const QORMathPoint2D upper(100 - inch / 4, 60), lower(100, 60 - 3 * inch / 16);
  const QORIDrwDimDimension_var chamfer =
      Measure(DrwDimChamfer, {Line(upper, lower), Line({0, 60}, upper), Line(lower, {100, 0})}, {115, 75}, false);
  QORIDftDimChamfer_var(chamfer)->SetChamferValFormat(ChfLengthLength);
  // A chamfer of two lengths has a format for each; with just the first one set, the second would
  // not be told in inches by this test.
  for (const int value : {1, 2})
    chamfer->GetValue()->GetMainValueComponent()->GetFormat(value)->SetFormatName("NUM.DINC");
  // A fifth of 0.005 is 0.001, which .188 for 0.1875 still meets, being off by 0.0005. With 0.001
  // allowed it may be off by 0.0002, so the fourth decimal has to appear.
  for (const double allowed : {0.005, 0.001}) {
    chamfer->SetNumericalTolerance(allowed * inch, -allowed * inch, 0, 0);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    const std::string shown = ReadTexts(chamfer);
    const std::string sign = "x";
    const std::size_t cross = shown.find(sign);
    ASSERT_NE(cross, shown.npos) << shown;
    // Reading stops at the first character that is no part of the number, so the cross and
    // whatever follows don't disturb it; the second number is read from just behind the cross.
    EXPECT_NEAR(std::atof(shown.c_str()), 0.25, allowed / 5) << shown;
    EXPECT_NEAR(std::atof(shown.c_str() + cross + sign.size()), 0.1875, allowed / 5) << shown;
  }
}

TEST_F(ShownSize, OfAnAngleIsNeverALength) {
  const QORIDrwDimDimension_var angle =
      Measure(DrwDimAngle, {Line({0, 200}, {100, 200}), Line({0, 200}, {100, 300})}, {120, 215}, false);
  const QORIDrwDimFormat_var format = angle->GetValue()->GetMainValueComponent()->GetFormat(1);
  for (const char* display : {"NUM.DINC", "NUM.DIMM"}) {
    // These are formats for lengths. Put on an angle, they must neither convert its number nor
    // take its degree sign.
    format->SetFormatName(display);
    QORISpecObject_var(angle)->SetUpToDate(0);
    QORISpecObject_var(angle)->Update(nullptr);
    EXPECT_EQ(ReadTexts(angle), "45\u00B0") << display;
  }
}

// 1.97 inches are 0.04 mm more than 50 mm.
TEST_F(ShownSize, IsNotToldMoreCoarselyThanItsTolerance) {
  constexpr double inch = 25.4;
  // The values are passed on as the type of the format, so they can't be renumbered freely.
  enum { Decimals = 1, Fractions = 2 };
  // The precision is a step for decimals, 0.01 or 1, and a denominator for fractions, 32 or 16. It
  // is the coarsest that may be shown: 49.7 with a step of 1 would read 50, but a tolerance of 0.1
  // calls for 49.7. Fractions remain as long as the tolerance is one itself, such as 1/32; with
  // 0.005 the size turns into decimals, 1.969 for 1 31/32.
  const struct {
    const char* display;
    double length, precision;
    int type;
    double upper, lower;
    const char* text;
  } cases[] = {{"NUM.DINC", 50, 0.01, Decimals, 0.015, -0.015, "1.9685\u00B1.0006"},
               {"NUM.DINC", 50, 0.01, Decimals, 0.2 * inch, -0.2 * inch, "1.97\u00B1.20"},
               {"NUM.DIMM", 50 + 1 / 3.0, 0.01, Decimals, 0.005, -0.005, "50.333\u00B10.005"},
               {"NUM.DIMM", 49.7, 1, Decimals, 0.2, -0.1, "49.7-0.1+0.2"},
               {"NUM.DINC", 1.96875 * inch, 32, Fractions, inch / 32, -inch / 32, "1 31/32\u00B11/32"},
               {"NUM.DINC", 12.5 * inch, 16, Fractions, inch / 32, -inch / 32, "12 1/2\u00B11/32"},
               {"NUM.DINC", 1.96875 * inch, 32, Fractions, 0.005 * inch, -0.005 * inch, "1.969\u00B1.005"}};
  for (const auto& each : cases) {
    const QORIDrwDimDimension_var dimension =
        Measure(DrwDimLength, {Line({0, 100}, {each.length, 100})}, {15, 110}, false);
    const QORIDrwDimFormat_var format = dimension->GetValue()->GetMainValueComponent()->GetFormat(1);
    format->SetFormatName(each.display);
    format->SetFormatType(each.type);
    format->SetFormatPrecision(each.precision);
    dimension->SetNumericalTolerance(each.upper, each.lower, 0, 0);
    QORISpecObject_var(dimension)->SetUpToDate(0);
    QORISpecObject_var(dimension)->Update(nullptr);
    EXPECT_EQ(ReadTexts(dimension), each.text);
  }
}

}  // namespace

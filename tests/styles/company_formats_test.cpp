// A company may have as many formats as it likes, and names them, its tolerances and its units in its own language.
#include <gtest/gtest.h>

#include "host/drawing/commands.h"
#include "host/features/copy_paste.h"
#include "host/standard/tree.h"
#include "interfaces/text.h"
#include "tests/creation/drawn.h"
#include "tests/creation/drawn_scene.h"
#include "tests/standard_scene.h"
#include "tests/styles/formats.h"

namespace {

using Names = std::pair<std::string, std::string>;

// A test describes formats in keywords, imports them as the standard of a drawing and reads what a
// dimension writes. The route is Describe, Import, then Write, which draws a new dimension through
// MeasureIn and returns its texts.
class CompanyFormats : public DimensionCreation {
 protected:
  static std::string Describe(const std::string& name, FormatUnit unit, const std::string& textBehind = "") {
    return DescribeNumbers(name, unit, textBehind.empty() ? "" : "NDSepar_1," + textBehind + "\n");
  }
  // Without a second argument the standard goes into the test's own scene. A failed ASSERT leaves
  // only this method, and the calling test runs on.
  void Import(const std::string& descriptions, const Scene* into = nullptr) const {
    ASSERT_EQ(ImportStandard(into ? *into : scene, ("ParentStandard,ISO\n" + descriptions).c_str()), S_OK);
  }
  // 101.6 mm are 4 inches. Whoever reads 4 where millimetres were wanted builds the wrong part.
  Dimension MeasureIn(const std::string& format) const {
    // The format is chosen by name in the style, before the dimension is made. The style keeps it,
    // so the next dimension needs its own call.
    const QORIDftStyle_var style = GetStyle(GetStandard(scene), u"DistanceLengthDimension");
    EXPECT_EQ(style->SetStringValue("ValueDisplayFormat.MainValue.Name", 1, format.c_str()), S_OK);
    const QORMathPoint2D place(50, 20);
    return Create(DrwDimLength, {{scene.Line({0, 0}, {101.6, 0}), {30, 0}}}, &place.x);
  }
  std::string Write(const std::string& format) const { return ReadTexts(MeasureIn(format).model); }
};

TEST_F(CompanyFormats, AreKnownByTheirWholeName) {
  // Two names of 301 characters that differ in the last one alone: cutting them off at a fixed
  // length would make them the same format.
  const std::string start(300, 'x');
  // In each pair one format is in millimetres and the other in inches, so a mix-up shows as 4
  // instead of 101.6. "Werk mm" and "Werkmm" differ by a blank only, others by what follows a long
  // common beginning.
  for (const auto& [millimetres, inches] :
       {Names{"WERKMM", "WERKZOLL"}, Names{"Länge", "Zölle"}, Names{"Werk mm", "Werkmm"}, Names{"長さ", "英寸"},
        Names{"Werkstattzeichnung_mm", "Werkstattzeichnung_Zoll"}, Names{"Чертёж \"А\"", "Чертёж \"Б\""},
        Names{start + "1", start + "2"}, Names{"a\tmm", "a\tin"}}) {
    Import(Describe(millimetres, Millimetres) + Describe(inches, Inches));
    EXPECT_EQ(Write(millimetres), "101.6") << millimetres;
    EXPECT_EQ(Write(inches), "4") << inches;
    QORUnicodeString name;
    MeasureIn(inches).dimension->GetValue()->GetMainValueComponent()->GetFormat(1)->GetFormatName(name);
    // Blanks around the name don't count here, those within it do.
    name.Strip();
    EXPECT_EQ(name, inches);
  }
}

TEST_F(CompanyFormats, AreAllUsedHoweverManyThereAre) {
  constexpr int count = 500;
  std::string descriptions;
  // Odd numbers are in inches, even ones in millimetres. The formats checked below are all odd, so
  // being off by one place would show 101.6 instead of 4.
  for (int i = 0; i < count; ++i) descriptions += Describe("F" + std::to_string(i), i % 2 ? Inches : Millimetres);
  Import(descriptions);
  for (const int i : {1, 101, 231, 233, count - 1}) EXPECT_EQ(Write("F" + std::to_string(i)), "4") << "format " << i;

  // Another drawing has the last one elsewhere, or not at all.
  const Dimension last = MeasureIn("F" + std::to_string(count - 1));
  // F499 is the last of 500 here and the only one described there, so its place can't be what is
  // copied. Where the name is unknown, no text may appear at all, rather than a value in another
  // format.
  for (const auto& [theirs, shown] : {std::pair("F499", "4"), {"THEIRS", ""}}) {
    const DimensionScene other;
    Import(Describe(theirs, Inches), &other);
    ASSERT_EQ(QORClipboard::Copy({last.feature}), S_OK);
    std::string pasted;
    for (const QORBaseUnknown_var& each : QORClipboard::Paste(other.view))
      if (QORIDrwDimDimension_var(each)) pasted += ReadTexts(each);
    EXPECT_EQ(pasted, shown) << theirs;
  }
}

// A supplier has other formats in the same places, and the usual ones: none of ours may change a unit or a fit.
TEST_F(CompanyFormats, GiveWayToUsualOnesInTheDrawingOfASupplier) {
  constexpr int fit = 5;
  Import(Describe("OURMM", Millimetres) + Describe("OURINCH", Inches) + DescribeTolerance("OURFITS", fit));
  // The first dimension also gets a second value in inches, the third a fit, so that each kind of
  // reference to our standard is taken along.
  const Dimension dimensions[] = {MeasureIn("OURMM"), MeasureIn("OURINCH"), MeasureIn("OURMM")};
  const QORIDrwDimValue_var both = dimensions[0].dimension->GetValue();
  both->SetDualValueDisplay(1);
  both->GetDualValueComponent()->GetFormat(1)->SetFormatName("OURINCH");
  dimensions[2].dimension->SetAlphanumericTolerance("H7", "", 0, 0);
  dimensions[2].dimension->GetValue()->GetMainValueComponent()->GetTolerance()->SetToleranceName("OURFITS");
  QORListValQORBaseUnknown_var originals;
  for (const Dimension& each : dimensions) originals.Append(each.feature);
  QORUpdateContainer(scene.GetContainer());

  for (const bool isExported : {false, true}) {
    SCOPED_TRACE(isExported ? "exported" : "pasted with its view");
    const DimensionScene theirs;
    // Their formats stand in the opposite order, inches first. If a copy kept the place instead of
    // the name, 101.6 mm would turn into 4.
    Import(Describe("THEIRINCH", Inches) + Describe("THEIRMM", Millimetres), &theirs);
    QORListValQORBaseUnknown_var copies;
    if (isExported) {
      QORDrawingCommands::Export(originals, theirs.GetContainer(), QORDrawingCommands::ForPDF, nullptr, copies);
    } else {
      ASSERT_EQ(QORClipboard::Copy({scene.view}), S_OK);
      QORClipboard::Paste(theirs.sheet);
      theirs.GetContainer()->ListMembers("QORIDrwDimDimension", copies);
    }
    std::vector<std::string> shown;
    for (const QORBaseUnknown_var& copy : copies) shown.push_back(ReadTexts(copy));
    // Main and second value are read without a gap: "101.6" and "4.00". The two decimals show that
    // a usual inch format has taken over, since OURINCH writes a plain "4". The fit is still H7
    // without OURFITS.
    EXPECT_EQ(shown, (std::vector<std::string>{"101.64.00", "4.00", "101.6H7"}));
    // The same dimension that goes over along with its view is turned down when it is to be made
    // local by itself.
    EXPECT_FALSE(QORDrawingCommands::MakeLocal(dimensions[1].feature, theirs.view, {})) << "one alone is refused";
  }
}

// The unit is free text from the description and must come out unchanged, including the blank
// within "кв. мм" and the no-break space at the start of the last one.
TEST_F(CompanyFormats, WriteAnyUnitBehindAValue) {
  for (const std::string unit : {"mm", "millimetres", "мм", "ミリ", "кв. мм", "\u00A0мм"}) {
    Import(Describe("OURS", Millimetres, unit));
    EXPECT_EQ(Write("OURS"), "101.6" + unit);
  }
}

// A minute is 1/60 of a degree, as the company writes it.
TEST_F(CompanyFormats, TellAnglesInPartsOfADegree) {
  // The parts run from the smallest to the largest, each with its share of a degree and the sign
  // written behind it. The shares are fractions, once with blanks around the stroke, and both
  // spellings must be understood.
  Import(
      "BEGIN_NUMERICAL_DISPLAY\nNDName,度分秒\nNDType,2\nNDUnit,4\nNDFact,3\nNDGlobFact,1\nNDFact_1,1/3600\n"
      "NDSepar_1,秒\nNDFact_2,1 / 60\nNDSepar_2,分\nNDFact_3,1\nNDSepar_3,度\nEND_NUMERICAL_DISPLAY\n");
  // 35 degrees, 30 minutes and 45 seconds are 35.5125 degrees.
  const double radians = (35 + 30 / 60.0 + 45 / 3600.0) * QORDegreeToRadian;
  const QORMathPoint2D end(100 * std::cos(radians), 100 * std::sin(radians)), place(60, 15);
  const Dimension angle =
      Create(DrwDimAngle, {{scene.Line({0, 0}, {100, 0}), {50, 0}}, {scene.Line({0, 0}, end), end}}, &place.x);
  const QORIDrwDimFormat_var format = angle.dimension->GetValue()->GetMainValueComponent()->GetFormat(1);
  ASSERT_EQ(format->SetFormatName("度分秒"), S_OK);
  // The smallest part shown is rounded: 35.5125 degrees alone give 36, with minutes 30.75 becomes
  // 31, and with seconds nothing is left to round.
  for (const auto& [parts, shown] : {std::pair(1, "36度"), {2, "35度31分"}, {3, "35度30分45秒"}}) {
    format->SetFormatDisplayFactor(parts);
    format->SetFormatPrecision(1);
    // The text is made when the model is built, so a change of the format shows only after this.
    angle.model->Build(DrwOriginProperty);
    EXPECT_EQ(ReadTexts(angle.model), shown);
  }
}

// Written into a file of today, changed there, converted once more and read.
TEST_F(CompanyFormats, AreFoundByTheStylesOfAFileThatNameThem) {
  // Names and units with characters that mean something on the way: dots and colons as in paths,
  // commas as in keyword lines, quotes, "&" and "<" as in XML, a tab and blanks.
  const struct {
    std::string name, unit;
  } all[] = {{"工場標準", "ミリ"}, {"工場標準 2", "粍"}, {"Чертёж цеха № 5", "мм"}, {"Werk \"A\"", "mm"},
             {"a\tb", "m m"},      {"x.y.z", "mm."},     {"A & <B>", "mm & more"},  {std::string(300, 'x'), ","},
             {"F:1,2", "a:1, b"}};
  std::string keywords = "ParentStandard,ISO\n";
  for (const auto& [name, unit] : all) keywords += Describe(name, Millimetres, unit);
  const std::string file = ConvertStandard(keywords.c_str());
  QORAnnStandardXMLParser tree;
  ASSERT_EQ(tree.DecodeXML(file, 1), S_OK);
  const StandardNode family(tree.GetNodeWithPath("Root.Styles.DistanceLengthDimension"));
  for (const auto& [name, unit] : all) {
    // Each new style is a copy of the family's default one. It bears the name of a format and
    // refers to that same format, so one name has to survive as a node's name and as a value.
    const StandardNode style(StandardNode(family->GetDefaultNode())->Clone());
    style->SetNodeName(name);
    style->ChangeValueWithPath("ValueDisplayFormat.MainValue.Name", name);
    family->AddNode(style.get(), -1);
  }
  ASSERT_EQ(tree.SaveInFile(file), S_OK);
  // The changed file goes through the converter a second time, from XML to XML, because names that
  // were right after the first pass could still be damaged by the next.
  QORDrwParseStandard converter(file);
  converter.Decode(QORDftStdXML);
  QORString converted;
  QORDrwParseStandardUpgradeOptions options;
  converter.Encode(QORDftStdXML, std::filesystem::path(file).parent_path().c_str(), converted, options);
  const QORIContainer_var drawing = scene.GetContainer();
  ASSERT_EQ(QORImportStandard(drawing, converted, "会社の標準 1.0", "ISO", 0), S_OK);
  // The import has taken over the content, so the folder with both files can go before the styles
  // are used.
  std::filesystem::remove_all(std::filesystem::path(file).parent_path());

  for (const auto& [name, unit] : all) {
    const QORIDftStyle_var style =
        GetStyle(GetStandard(scene), u"DistanceLengthDimension", QORUnicodeString(name).View().data());
    ASSERT_TRUE(style) << name;
    const QORMathPoint2D place(50, 20);
    const Dimension bar = Create(DrwDimLength, {{scene.Line({0, 0}, {101.6, 0}), {30, 0}}}, &place.x);
    // The dimension was made with another style, so it must be built again before its text shows
    // the format of this one.
    QORIDftElementWithStyle_var(bar.feature)->SetStyle(style, 0, 0);
    bar.model->Build(DrwOriginProperty);
    EXPECT_EQ(ReadTexts(bar.model), "101.6" + unit) << name;
  }
}

// Deviations beside the value, or limits in its place.
TEST_F(CompanyFormats, OfTolerancesAreKnownByTheirWholeName) {
  // Both tolerances of a pair differ in name and layout only, so the text tells which one was
  // found.
  const auto describe = [](const std::string& name, int layout) {
    return DescribeTolerance(name, layout, "TolShowNull,2\n");
  };
  constexpr int besideValue = 1, inPlaceOfValue = 3;
  for (const auto& [beside, instead] :
       {Names{"OURDEV", "OURLIM"}, Names{"Workshop_tolerance_A", "Workshop_tolerance_B"}, Names{"公差甲", "公差乙"}}) {
    Import(describe(beside, besideValue) + describe(instead, inPlaceOfValue));
    // The same deviations written in two ways: 100 with +0.2 and -0.1 beside it, or the limits 100
    // - 0.1 = 99.9 and 100 + 0.2 = 100.2, the lower one first.
    for (const auto& [name, shown] : {std::pair(beside, "100+0.2/-0.1"), {instead, "99.9/100.2"}}) {
      const QORMathPoint2D place(50, 20);
      const Dimension bar = Create(DrwDimLength, {{scene.Line({0, 0}, {100, 0}), {30, 0}}}, &place.x);
      bar.dimension->SetNumericalTolerance(0.2, -0.1, 0, 0);
      bar.dimension->GetValue()->GetMainValueComponent()->GetTolerance()->SetToleranceName(name);
      QORUpdateContainer(scene.GetContainer());
      EXPECT_EQ(ReadTexts(bar.model), shown) << name;
    }
  }
}

}  // namespace

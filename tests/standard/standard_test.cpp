// The standard of a drawing: its name, its values, the parameters of its legacy standard.
#include <gtest/gtest.h>

#include <filesystem>
#include <memory>

#include "host/drawing/toolboxes.h"
#include "host/standard/manager.h"
#include "interfaces/legacy.h"
#include "interfaces/text.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwTolerDescr.h"
#include "tests/scene.h"

namespace {

std::string Text(HRESULT (QORIDftStandard::*getter)(char16_t**), const QORIDftStandard_var& standard) {
  char16_t* text = nullptr;
  if (FAILED((standard->*getter)(&text))) return "(failed)";
  const std::unique_ptr<char16_t[]> owner(text);
  return QORUnicodeString(text).ConvertToChar();
}

class DrawingStandard : public testing::Test {
 protected:
  // A file of today, made from a legacy one that says little.
  static std::string ConvertedFile() {
    const std::filesystem::path directory =
        std::filesystem::temp_directory_path() / ("drawing_standard_" + std::to_string(::getpid()));
    std::filesystem::create_directories(directory);
    const std::string legacy = directory / "Workshop.QORDrwStandard";
    std::FILE* file = std::fopen(legacy.c_str(), "w");
    std::fputs("ParentStandard,JIS\nCUMLTxtReference,1\n", file);
    std::fclose(file);
    QORDrwParseStandard converter(legacy);
    converter.Decode(QORDftStdKeyword);
    QORString output;
    QORDrwParseStandardUpgradeOptions options;
    converter.Encode(QORDftStdXML, directory.c_str(), output, options);
    return output;
  }
  void Import() {
    const QORIContainer_var drawing = scene.GetContainer();
    const std::string file = ConvertedFile();
    ASSERT_EQ(QORImportStandard(drawing, file, "Workshop", "JIS", 0), S_OK);
    std::filesystem::remove_all(std::filesystem::path(file).parent_path());
  }
  QORIAnnotationStandard_var Legacy() const {
    QORIAnnotationStandard* legacy = nullptr;
    EXPECT_EQ(standard->GetYqAnnotationStandard(&legacy), S_OK);
    return QORIAnnotationStandard_var::Adopt(legacy);
  }

  Scene scene;
  QORIDftStandard_var standard = [this] {
    QORIDftStandard* current = nullptr;
    QORIDftStandardManager_var(scene.GetContainer())->GetCurrentStandard(&current);
    return QORIDftStandard_var::Adopt(current);
  }();
};

TEST_F(DrawingStandard, KnowsItsNameAndItsParent) {
  ASSERT_TRUE(standard);
  EXPECT_EQ(Text(&QORIDftStandard::GetStandardName, standard), "ANSI") << "a new drawing";
  EXPECT_EQ(standard->SetStandardName(u"ISO"), S_OK);
  EXPECT_EQ(Text(&QORIDftStandard::GetParentName, standard), "ISO");
  EXPECT_EQ(standard->SetParentName(u"GB"), E_FAIL);
  EXPECT_EQ(standard->SetParentName(u"JIS"), S_OK);
  EXPECT_EQ(Text(&QORIDftStandard::GetParentName, standard), "JIS");
}

TEST_F(DrawingStandard, AnswersTheValuesOfItsContent) {
  Import();
  EXPECT_EQ(Text(&QORIDftStandard::GetStandardName, standard), "Workshop");
  EXPECT_EQ(standard->GetVersion(), 280);

  int type = 0, count = 0;
  EXPECT_EQ(standard->GetParameterType("EngineeringSymbols", &type, &count), S_OK);
  EXPECT_EQ(type, 8);
  QORUnicodeString text;
  EXPECT_EQ(standard->GetStringValue("EngineeringSymbols.Name", count, text), S_OK) << "a field of the last record";
  EXPECT_EQ(standard->GetStringValue("EngineeringSymbols.Name", count + 1, text), E_FAIL);
  EXPECT_EQ(text, "XXX");
  QORListValQORUnicodeString fields;
  EXPECT_EQ(standard->GetRecordFieldPaths("Frames", fields), S_OK);
  EXPECT_GT(fields.Locate("Frames.Height"), 0);

  constexpr const char* Sizes = "General.AllowedTextFontSizes";
  ASSERT_EQ(standard->GetParameterType(Sizes, &type, &count), S_OK);
  EXPECT_EQ(type, 4);
  std::vector<double> sizes(count);
  EXPECT_EQ(standard->GetDoubleValues(Sizes, sizes.data(), &count), S_OK);
  EXPECT_EQ(sizes[0], 2.24);
  EXPECT_EQ(standard->GetValueAsText(Sizes, 2, text), S_OK);
  EXPECT_EQ(text, "2.5");
  int number;
  EXPECT_EQ(standard->GetIntegerValue(Sizes, 1, &number), E_FAIL) << "reals are no integers";
  EXPECT_EQ(standard->GetParameterType("No.Such.Value", &type, &count), E_FAIL);

  QORListValQORUnicodeString names;
  EXPECT_EQ(standard->ListParameterNames(names), S_OK);
  EXPECT_EQ(names[1], "STDTxJustif");
  EXPECT_GT(names.Locate("Styles.Text.Default.Font.Size"), 223);
}

TEST_F(DrawingStandard, FindsTheNearestThickness) {
  int index = 0;
  EXPECT_EQ(standard->GetThicknessIndex(0.4, &index), S_OK);
  EXPECT_EQ(index, 2) << "the pens of a drawing without content";
  EXPECT_EQ(standard->GetThicknessIndex(-1, &index), E_INVALIDARG);
  Import();
  standard->GetThicknessIndex(5, &index);
  EXPECT_EQ(index, 8);
  double thickness;
  EXPECT_EQ(standard->GetDoubleValue("LineThickness.mm", 8, &thickness), S_OK);
  EXPECT_EQ(thickness, 2.6);
}

TEST_F(DrawingStandard, OffersItsSymbolsToAnnotations) {
  Import();
  const QORIDftAnnDataFromStd_var symbols = standard;
  ASSERT_TRUE(symbols);
  EXPECT_EQ(symbols->GetStandardName(), "JIS");
  QORUnicodeString font, character;
  EXPECT_EQ(standard->GetSymbolFontAndChar("<DIAMETER>", font, character), S_OK);
  EXPECT_EQ(character.GetLength(), 1);
  QORListValQORUnicodeString frames;
  EXPECT_EQ(symbols->GetFrameNameList(frames), S_OK);
  EXPECT_GT(frames.Size(), 20);
}

TEST_F(DrawingStandard, ReadsKeywordsOfTheLegacyStandardUntilItIsConverted) {
  const int reference = 1;
  ASSERT_EQ(Legacy()->SetStandardParameter(GetYqStdParam("SREFDI"), &reference, 0), S_OK);
  int value = 0;
  EXPECT_EQ(standard->GetIntegerValue("Dimension.CUMLTxtReference", 1, &value), S_OK);
  EXPECT_EQ(value, 1);
  EXPECT_EQ(standard->GetIntegerValue("TolType", 1, &value), E_FAIL) << "a field of descriptions";
}

TEST_F(DrawingStandard, WritesElementsOfLegacyParameters) {
  const QORIAnnotationStandard_var legacy = Legacy();
  const QORDrwYqStdParam& whole = GetYqStdParam("SPROLO");
  int values[4] = {}, status = 0;
  const int all = 7, third = 3;
  QORDrwYqStdParam every = whole;
  every.element = 0;
  EXPECT_EQ(legacy->SetStandardParameter(every, &all, 0), S_OK);
  EXPECT_EQ(legacy->SetStandardParameter(GetYqStdParam("SPROLO", 3), &third, 0), S_OK);
  EXPECT_EQ(legacy->SetStandardParameter(GetYqStdParam("SPROLO", 3), &third, 0), S_FALSE) << "no change";
  legacy->GetStandardParameter(whole, values, &status, 0);
  EXPECT_EQ(status, 2);
  EXPECT_EQ(std::vector<int>(values, values + 4), (std::vector<int>{7, 7, 3, 7}));

  const QORDrwYqStdParam unknown("NOTHING", 4);
  EXPECT_EQ(legacy->SetStandardParameter(unknown, &all, 0), S_FALSE);
}

TEST_F(DrawingStandard, SelectsTheLegacyStandardByItsShortName) {
  const QORIAnnotationStandard_var legacy = Legacy();
  for (const char* name : {"ISO", "JIS", "DIN", "ANSI"}) {
    legacy->SetStandardName(name);
    EXPECT_EQ(legacy->GetStandardName(), name);
  }
  legacy->InitializeStandard();
  EXPECT_EQ(legacy->GetStandardName(), "ANSI");
}

TEST_F(DrawingStandard, KeepsDescriptionsByName) {
  const QORIAnnotationStandard_var legacy = Legacy();
  const int before = legacy->GetNbDescriptions("TOLERANCE");
  QORDrwTolerDescr tolerance;
  EXPECT_EQ(legacy->WriteDescription(&tolerance), 0) << "nothing is set";
  for (const char* field :
       {"TolName", "TolType", "TolSepar_1", "TolSepar_2", "TolSymbolH", "TolTrailing", "TolFractLine", "TolPtOnValue",
        "TolAnchorPt", "TolIntX", "TolIntY", "TolExtX", "TolExtY", "TolMergeSame", "TolShowNull", "TolScale"})
    EXPECT_EQ(tolerance.Valuate(field, "2"), 1) << field;
  EXPECT_EQ(legacy->WriteDescription(&tolerance), 1) << "a tolerance of type 2 needs no separators";
  EXPECT_EQ(legacy->GetNbDescriptions("TOLERANCE"), before + 1);

  const std::unique_ptr<QORDrwStdDescription> read(legacy->GetDescriptionFromName("TOLERANCE", "2"));
  ASSERT_TRUE(read);
  EXPECT_EQ(static_cast<QORDrwTolerDescr*>(read.get())->TolScale.GetDouble(), 2);
  EXPECT_EQ(static_cast<QORDrwTolerDescr*>(read.get())->TolDispFact.GetDouble(), 1);
  EXPECT_FALSE(legacy->GetDescriptionFromName("TOLERANCE", "missing"));
  EXPECT_FALSE(legacy->GetDescriptionFromName("OTHER", "2"));
  EXPECT_TRUE(QORDrwNumDispDescr::Find(legacy, "NUM.DIMM"));

  QORListValQORUnicodeString names;
  EXPECT_EQ(standard->GetDescriptionNames("Tolerance", names), S_OK);
  EXPECT_EQ(names.Size(), before + 1);
}

}  // namespace

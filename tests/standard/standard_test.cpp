// The standard of a drawing: its name, its values, the parameters of its legacy standard.
#include <gtest/gtest.h>

#include <memory>

#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/features/undo.h"
#include "host/runtime/autosave.h"
#include "host/standard/manager.h"
#include "host/standard/tree.h"
#include "host/standard/values.h"
#include "interfaces/legacy.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORAnnotationStandardToolbox.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDftStdParameter.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwTolerDescr.h"
#include "tests/standard_scene.h"

namespace {

std::string Text(HRESULT (QORIDftStandard::*getter)(char16_t**), const QORIDftStandard_var& standard) {
  char16_t* text = nullptr;
  if (FAILED((standard->*getter)(&text))) return "(failed)";
  const std::unique_ptr<char16_t[]> owner(text);
  return QORUnicodeString(text).ConvertToChar();
}

class DrawingStandard : public testing::Test {
 protected:
  void Import(int resetLegacy = 0, const char* keywords = "ParentStandard,JIS\nCUMLTxtReference,1\n") {
    ASSERT_EQ(ImportStandard(scene, keywords, resetLegacy), S_OK);
  }
  QORIAnnotationStandard_var Legacy() const {
    QORIAnnotationStandard* legacy = nullptr;
    EXPECT_EQ(standard->GetYqAnnotationStandard(&legacy), S_OK);
    return QORIAnnotationStandard_var::Adopt(legacy);
  }

  Scene scene;
  QORIDftStandard_var standard = ::GetStandard(scene);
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

// ---- The legacy standard follows

using Toolbox = QORAnnotationStandardToolbox;

TEST_F(DrawingStandard, BringsTheLegacyStandardInLineWhenItIsImported) {
  const QORIAnnotationStandard_var legacy = Legacy();
  const int formats = legacy->GetNbDescriptions("NUMERICAL_DISPLAY");
  EXPECT_FALSE(legacy->IsUpgraded());
  Import();
  EXPECT_TRUE(legacy->IsUpgraded());
  EXPECT_EQ(legacy->GetStandardName(), "JIS");
  EXPECT_GT(legacy->GetNbDescriptions("NUMERICAL_DISPLAY"), formats);
  for (const char* name : {"SREFDI", "SRFPOC"}) {
    int value = 0;
    legacy->GetStandardParameter(GetYqStdParam(name), &value, nullptr, 0);
    EXPECT_EQ(value, 1) << name;
  }
  EXPECT_EQ(Toolbox::CheckAnnotationStandard(legacy, standard), S_OK);
  legacy->SetStandardName("ISO");
  EXPECT_EQ(Toolbox::CheckAnnotationStandard(legacy, standard), E_FAIL) << "it follows another parent";
  EXPECT_EQ(Toolbox::UpgradeYqAnnotationStandard(scene.view), S_OK);
  EXPECT_EQ(Toolbox::CheckAnnotationStandard(legacy, standard), S_OK);

  const int underline = 7;
  const double height = 99;
  legacy->SetStandardParameter(GetYqStdParam("STLARC"), &underline, 0);
  EXPECT_EQ(Toolbox::CheckAnnotationStandard(legacy, standard), S_OK) << "of no importance";
  legacy->SetStandardParameter(GetYqStdParam("SHTARC"), &height, 0);
  EXPECT_EQ(Toolbox::CheckAnnotationStandard(legacy, standard), E_FAIL);
  EXPECT_EQ(Toolbox::CheckAnnotationStandard(legacy, nullptr), E_INVALIDARG);
}

// Dimensions know their format by its place: one in millimetres could show inches otherwise.
TEST_F(DrawingStandard, KeepsThePlacesOfFormatsWhenTheLegacyStandardIsReset) {
  const QORIAnnotationStandard_var legacy = Legacy();
  Import(0, "ParentStandard,ISO\nBEGIN_TOLERANCE\nTolName,MINE\nTolType,2\nEND_TOLERANCE\n");
  const auto list = [&](const char* type) {
    std::vector<std::string> names(legacy->GetNbDescriptions(type));
    QORUnicodeString name;
    for (std::size_t i = 0; i < names.size(); ++i)
      if (legacy->GetDescriptionName(type, static_cast<int>(i) + 1, &name)) names[i] = name.ConvertToChar();
    return names;
  };
  const auto formats = list("NUMERICAL_DISPLAY"), tolerances = list("TOLERANCE");
  Import(1);
  for (const auto& [type, before] : {std::pair("NUMERICAL_DISPLAY", formats), std::pair("TOLERANCE", tolerances)}) {
    auto after = list(type);
    ASSERT_GE(after.size(), before.size()) << type;
    after.resize(before.size());
    EXPECT_EQ(after, before);
  }
}

TEST_F(DrawingStandard, GivesItsLegacyStandardTheArcLengthSymbolOfALegacyFile) {
  Import(0, "ParentStandard,ISO\nDIMLTail,2.5\nSTDDimHeightArcSymbol,4.5\nSTDDimLengthArcSymbol,7.5\n");
  const QORIAnnotationStandard_var legacy = Legacy();
  for (const auto& [name, expected] :
       {std::pair("DIMLTail", 2.5), std::pair("STDDimHeightArcSymbol", 4.5), std::pair("STDDimLengthArcSymbol", 7.5)}) {
    double value = 0;
    legacy->GetStandardParameter(*FindYqStdParam(name), &value, nullptr, 0);
    EXPECT_EQ(value, expected) << name;
  }
  EXPECT_EQ(Toolbox::CheckAnnotationStandard(legacy, standard), S_OK);
}

TEST_F(DrawingStandard, FollowsUndoAndRedoOfAnImport) {
  const auto state = [&] {
    QORIDftStandard_var current;  // as any annotation asks for it that is drawn now
    QORIDftStandardManager_var(scene.GetContainer())->GetCurrentStandard(current.Receive());
    double size = 0;
    current->GetDoubleValue("Styles.Text.Default.Font.Size", 1, &size);
    return Text(&QORIDftStandard::GetStandardName, current) + " " + Legacy()->GetStandardName().ConvertToChar() + " " +
           std::to_string(size);
  };
  QORUndoManager::Begin();
  Import(1);
  QORUndoManager::Commit();
  const std::string imported = state();
  EXPECT_EQ(imported, "Workshop JIS 3.500000");
  QORUndoManager::Begin();
  EXPECT_EQ(QORIDftStyleManager_var(standard)->ResetStyles(), S_OK);
  QORIDftStyle_var style;
  QORIDftStyleManager_var(standard)->GetStyle(u"Default", u"Text", style.Receive());
  EXPECT_EQ(style->SetRealValue("Font.Size", 1, 7), S_OK);
  QORUndoManager::Commit();
  EXPECT_EQ(state(), "Workshop JIS 7.000000");
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(QORUndoManager::Undo(), S_OK);
    EXPECT_EQ(state(), imported);
    EXPECT_EQ(QORUndoManager::Undo(), S_OK);
    EXPECT_EQ(state(), "ANSI ANSI 0.000000");
    EXPECT_EQ(QORUndoManager::Redo(), S_OK);
    EXPECT_EQ(state(), imported);
    EXPECT_EQ(QORUndoManager::Redo(), S_OK);
    EXPECT_EQ(state(), "Workshop JIS 7.000000");
  }

  const QORIContainer_var drawing = scene.GetContainer();
  QORListValQORBaseUnknown_var members;
  drawing->ListMembers("", members);
  int standards = 0;
  for (const QORBaseUnknown_var& member : members) standards += member->IsAKindOf("DrwStandard");
  EXPECT_EQ(standards, 1);
}

TEST_F(DrawingStandard, RepeatsAnImportIntoTheLegacyStandardAfterACrash) {
  const QORIAnnotationStandard_var legacy = Legacy();
  QORILinkableObject_var(scene.sheet)->GetDocument()->SaveAs("Drawing that crashes after an import");
  QOROmbAutoSaveManager::Start();
  Import(1);
  EXPECT_EQ(QOROmbAutoSaveManager::GetRecordCount(), 2) << "the reset, and what the new standard brought";
  legacy->SetStandardName("DIN");
  EXPECT_EQ(QOROmbAutoSaveManager::ReplayLog(), S_OK);
  EXPECT_EQ(legacy->GetStandardName(), "JIS");
  EXPECT_EQ(Toolbox::CheckAnnotationStandard(legacy, standard), S_OK);
  QOROmbAutoSaveManager::DesactivateAutoSave("", 0);
}

TEST_F(DrawingStandard, TellsWhereTheLinesOfAnElementAreDescribed) {
  const std::unique_ptr<QORDrwGraphicStandardAccess> access(
      static_cast<QORDrwGraphicStandardAccess*>(QORNamedCreator::Create("QORDrwGraphicStandardAccessInst")));
  ASSERT_TRUE(access);
  QORIStandardValue_var values;
  char *thickness = nullptr, *linetype = nullptr;
  const QORBaseUnknown_var sheet = scene.sheet;
  EXPECT_EQ(access->GetAccess(sheet, values.Receive(), &thickness, nullptr), E_INVALIDARG);
  EXPECT_EQ(access->GetAccess(nullptr, values.Receive(), &thickness, &linetype), E_FAIL);
  EXPECT_EQ(access->GetAccess(sheet, values.Receive(), &thickness, &linetype), S_FALSE) << "no content yet";
  EXPECT_FALSE(values || thickness || linetype);
  Import();
  EXPECT_EQ(access->GetAccess(sheet, values.Receive(), &thickness, &linetype), S_OK);
  const std::unique_ptr<char[]> owners[] = {std::unique_ptr<char[]>(thickness), std::unique_ptr<char[]>(linetype)};
  ASSERT_TRUE(values && thickness && linetype);
  EXPECT_STREQ(thickness, "Standard:Workshop");
  EXPECT_EQ(values->GetStatus(std::string(linetype) + ".LineTypes"), S_OK);
}

TEST_F(DrawingStandard, CopiesTheLegacyStandardWithItsFonts) {
  const QORIAnnotationStandard_var legacy = Legacy();
  const QORIDrwMappingTable_var fonts = legacy;
  QORUnicodeString font = "Qor Sans";
  const int number = fonts->GetYqFontNumber(font, 0, 0, 2.0, 0.2, false), zeros = 2;
  legacy->SetStandardName("DIN");
  legacy->SetStandardParameter(GetYqStdParam("SCUSIG"), &zeros, 0);

  const Scene other;
  const QORIAnnotationStandard_var target = QORTextBasicServices::GetYqStandardOf(other.GetContainer());
  ASSERT_EQ(legacy->CopyStandard(target, other.sheet), S_OK);
  EXPECT_EQ(target->GetStandardName(), "DIN");
  int copied = 0;
  target->GetStandardParameter(GetYqStdParam("SCUSIG"), &copied, nullptr, 0);
  EXPECT_EQ(copied, zeros);
  EXPECT_EQ(QORIDrwMappingTable_var(target)->GetYqFontNumber(font, 0, 0, 2.0, 0.2, false), number);
  EXPECT_EQ(legacy->CopyStandard(nullptr, other.sheet), E_UNEXPECTED);
}

TEST_F(DrawingStandard, RepeatsAResetOfTheLegacyStandardAfterACrash) {
  const QORIAnnotationStandard_var legacy = Legacy();
  const int changed = 7;
  int value = 0;
  QORDocument* document = QORILinkableObject_var(scene.sheet)->GetDocument();
  document->SaveAs("Crashing drawing");
  QOROmbAutoSaveManager::Start();
  legacy->InitializeStandard();
  EXPECT_EQ(QOROmbAutoSaveManager::GetRecordCount(), 1);

  legacy->SetStandardParameter(GetYqStdParam("SCUSIG"), &changed, 0);
  EXPECT_EQ(QOROmbAutoSaveManager::ReplayLog(), S_OK);
  legacy->GetStandardParameter(GetYqStdParam("SCUSIG"), &value, nullptr, 0);
  EXPECT_EQ(value, 1);
  document->Close();
  EXPECT_TRUE(FAILED(QOROmbAutoSaveManager::ReplayLog()));
  QOROmbAutoSaveManager::DesactivateAutoSave("", 0);
}

// The containers of new drawings have the same number.
TEST_F(DrawingStandard, IsNotResetAfterACrashForAnotherDrawingWithoutName) {
  const Scene other;
  const QORIAnnotationStandard_var present = Legacy();
  for (const QORBaseUnknown_var element : {scene.sheet, other.sheet})
    QORILinkableObject_var(element)->GetDocument()->SaveAs("");
  QOROmbAutoSaveManager::Start();
  QORTextBasicServices::GetYqStandardOf(other.GetContainer())->InitializeStandard();
  const int changed = 7;
  int value = 0;
  present->SetStandardParameter(GetYqStdParam("SCUSIG"), &changed, 0);
  EXPECT_TRUE(FAILED(QOROmbAutoSaveManager::ReplayLog()));
  present->GetStandardParameter(GetYqStdParam("SCUSIG"), &value, nullptr, 0);
  EXPECT_EQ(value, changed);
  QOROmbAutoSaveManager::DesactivateAutoSave("", 0);
}

// ---- Styles

class DrawingStyles : public DrawingStandard {
 protected:
  QORIDftStyle_var GetStyle(const char16_t* family, const char16_t* name = u"Default") const {
    return ::GetStyle(standard, family, name);
  }
};

TEST_F(DrawingStyles, ComeWithTheContentOfTheStandard) {
  int isSupported = 1;
  EXPECT_EQ(QORIDftStyleManager_var(standard)->IsStyleSupported(&isSupported), S_OK);
  EXPECT_EQ(isSupported, 0) << "a standard without content";
  EXPECT_FALSE(GetStyle(u"Text"));

  Import();
  const QORIDftStyle_var text = GetStyle(u"Text");
  ASSERT_TRUE(text);
  EXPECT_EQ(GetStyle(u"Text"), text) << "one object for each style";
  EXPECT_FALSE(GetStyle(u"Text", u"Missing"));
  double size = 0;
  EXPECT_EQ(text->GetRealValue("Font.Size", 1, &size), S_OK);
  EXPECT_EQ(size, 3.5);
  EXPECT_EQ(text->SetRealValue("Font.Size", 1, 5.0), S_OK);
  EXPECT_EQ(standard->GetDoubleValue("Styles.Text.Default.Font.Size", 1, &size), S_OK);
  EXPECT_EQ(size, 5.0);
  int color[3] = {-1, -1, -1}, count = 0, number = 0;
  EXPECT_EQ(text->GetIntegerValue("Font.Color", 1, &number), E_FAIL) << "a colour is read whole";
  EXPECT_EQ(text->GetIntegerValues("Font.Color", color, &count), S_OK);
  EXPECT_EQ(count, 3);
  EXPECT_EQ(color[2], 0);
  QORListValQORUnicodeString paths;
  text->ListParameters(paths);
  EXPECT_GT(paths.Locate("Font.Size"), 0);
}

TEST_F(DrawingStyles, OutliveAnotherNameOfTheirStandard) {
  Import();
  const QORIDftStyle_var text = GetStyle(u"Text");
  double size = 0;
  EXPECT_EQ(text->GetRealValue("Font.Size", 1, &size), S_OK);
  for (const char16_t* name : {u"Works.2", u""}) {
    SCOPED_TRACE(QORUnicodeString(name).ConvertToChar());
    EXPECT_EQ(standard->SetStandardName(name), S_OK);
    EXPECT_EQ(text->GetRealValue("Font.Size", 1, &size), S_OK);
    EXPECT_EQ(standard->GetDoubleValue("Styles.Text.Default.Font.Size", 1, &size), S_OK);
    EXPECT_EQ(size, 3.5);
  }
}

TEST_F(DrawingStyles, MayHaveAPointInTheirName) {
  Import();
  const QORIContainer_var drawing = scene.GetContainer();
  const StandardNode styles(QORGetStandardTree(drawing)->GetNodeWithPath("Root.Styles.Text"));
  const StandardNode copy(StandardNode(styles->GetDefaultNode())->Clone());
  copy->SetNodeName("Size 3.5");
  styles->AddNode(copy.get(), -1);
  const QORIDftStyle_var style = GetStyle(u"Text", u"Size 3.5");
  ASSERT_TRUE(style);
  double size = 0;
  EXPECT_EQ(style->GetRealValue("Font.Size", 1, &size), S_OK);
  QORIUnknownList_var all;
  EXPECT_EQ(QORIDftStyleManager_var(standard)->GetStyles(u"Text", all.Receive(), nullptr), S_OK);
}

TEST_F(DrawingStyles, WriteWholeLists) {
  Import();
  const QORIDftStyle_var text = GetStyle(u"Text");
  EXPECT_EQ(text->SetIntegerValue("Font.Color", 1, 255), E_FAIL) << "a colour is written whole";
  QORUnicodeString mine = "Mine", read;
  QORUnicodeString* const texts[] = {&mine};
  EXPECT_EQ(text->SetStringValues("Font.Name", const_cast<QORUnicodeString**>(texts), 1), E_NOTIMPL);
  EXPECT_EQ(text->GetStringValue("Font.Name", 1, read), S_OK);
  EXPECT_EQ(read, "Mine");
  for (const char* path : {"Font.Size", "Font.Missing"})
    EXPECT_EQ(text->SetStringValues(path, const_cast<QORUnicodeString**>(texts), 1), E_FAIL) << path;
}

// What a file calls a colour may hold any count of numbers.
TEST_F(DrawingStyles, NeverGiveMoreNumbersThanAColorHas) {
  const auto setColors = [&](int count) {
    const QORIContainer_var drawing = scene.GetContainer();
    auto content = std::unique_ptr<QORAnnStandardXMLParser>(QORGetStandardTree(drawing)->Clone());
    content->DeleteNodeWithPath("Root.Styles.Curve.Default.Color");
    content->AddNodeWithPath("Root.Styles.Curve.Default:Color:0", 0);
    for (int i = 0; i < count; ++i) content->AddValueWithPath("Root.Styles.Curve.Default.Color::int:7:0", 1);
    EXPECT_EQ(QORSetStandardTree(drawing, std::move(content)), S_OK);
  };
  Import();
  setColors(3);
  const QORIDftStyle_var curve = GetStyle(u"Curve");
  const QORISpecObject_var line = scene.Line({0, 0}, {1, 0});
  const QORIVisProperties_var look = line, lines = curve;
  EXPECT_EQ(QORDftStyleApplicationToolbox::SetGraphicProperties(curve, "", look), S_OK);
  QORDftStdParameter color(standard, "Color", "Curve", "Default");
  ASSERT_TRUE(color.Resolve());

  setColors(64);
  int numbers[3], count = 0;
  EXPECT_EQ(color.GetIntegerValues(numbers, &count), S_OK);
  EXPECT_EQ(count, 3) << "as it was when the value was found";
  QORDftStyleApplicationToolbox::SetGraphicProperties(curve, "", look);
  QORVisPropertiesValues values;
  EXPECT_TRUE(FAILED(lines->GetPropertiesAtt(values, VisColor, VisGeomLines)));
}

TEST_F(DrawingStyles, HaveADefaultForEachFamily) {
  Import();
  const QORIDftStyleManager_var styles = standard;
  const auto getDefault = [&](const char16_t* family) {
    char16_t* name = nullptr;
    if (FAILED(styles->GetDefaultStyle(family, &name, nullptr))) return std::string("(none)");
    const std::unique_ptr<char16_t[]> owner(name);
    return std::string(QORUnicodeString(name).ConvertToChar());
  };
  EXPECT_EQ(getDefault(u"Text"), "Default");
  EXPECT_EQ(getDefault(u"Missing"), "(none)");
  EXPECT_EQ(getDefault(u""), "(none)");
  const std::string firstSheet = getDefault(u"Sheet");
  QORIUnknownList* sheets = nullptr;
  ASSERT_EQ(styles->GetStyles(u"Sheet", &sheets, nullptr), S_OK);
  const auto owner = QORIUnknownList_var::Adopt(sheets);
  int count = 0;
  sheets->Count(&count);
  EXPECT_GT(count, 1);
  EXPECT_EQ(styles->SetDefaultStyle(u"Sheet", u"No such sheet", nullptr), E_FAIL);
  EXPECT_EQ(getDefault(u"Sheet"), firstSheet);
}

TEST_F(DrawingStyles, AreNarrowedByTheFiltersOfTheirStandard) {
  Import();
  const QORIContainer_var drawing = scene.GetContainer();
  auto content = QORGetStandardTree(drawing)->Clone();
  for (const char* node :
       {"Root.Styles.Text:Small:0", "Root.Styles.Text:Large:0", "Root:StyleFilters:0", "Root.StyleFilters:Workshop:0"})
    EXPECT_EQ(content->AddNodeWithPath(node, 0), S_OK) << node;
  for (const char* style : {"Missing", "Large", "Small"})
    content->AddValueWithPath(QORUnicodeString("Root.StyleFilters.Workshop::string:") + style + ":0", 1);
  ASSERT_EQ(QORSetStandardTree(drawing, std::move(content)), S_OK);

  const QORIDftStyleManager_var styles = standard;
  const auto getDefault = [&](const char16_t* family, const char16_t* filter) {
    char16_t* name = nullptr;
    styles->GetDefaultStyle(family, &name, filter);
    const std::unique_ptr<char16_t[]> owner(name);
    return QORUnicodeString(name);
  };
  const auto count = [&](const char16_t* family, const char16_t* filter) {
    QORIUnknownList_var list;
    int number = 0;
    EXPECT_EQ(styles->GetStyles(family, list.Receive(), filter), S_OK);
    if (list) list->Count(&number);
    return number;
  };
  EXPECT_EQ(count(u"Text", u"Workshop"), 2);
  EXPECT_EQ(count(u"Text", u"No such filter"), 3);
  EXPECT_EQ(count(u"Balloon", u"Workshop"), 0);
  EXPECT_EQ(getDefault(u"Text", u"Workshop"), "Large") << "the first that there is";
  EXPECT_EQ(getDefault(u"Balloon", u"Workshop"), "Default");
  EXPECT_EQ(styles->SetDefaultStyle(u"Text", u"Default", u"Workshop"), E_FAIL);
  EXPECT_EQ(styles->SetDefaultStyle(u"Text", u"Small", u"Workshop"), S_OK);
  EXPECT_EQ(getDefault(u"Text", u"Workshop"), "Small");
  EXPECT_EQ(getDefault(u"Text", nullptr), "Default");
}

TEST_F(DrawingStyles, DressTexts) {
  const QORISpecObject_var note = scene.Add("DrwSimpleText");
  QORIDrwAnnotationComponent_var(note)->SetGlobalTextStyle(QORTextFactory::CreateTextStyle(scene.GetContainer()));
  EXPECT_TRUE(FAILED(QORDftStandardToolbox::ApplyStyle(note, "Text"))) << "a standard without content";
  Import();
  ASSERT_EQ(GetStyle(u"Text")->SetRealValue("Font.Size", 1, 7.0), S_OK);
  EXPECT_EQ(QORDftStandardToolbox::ApplyStyle(note, "Text"), S_OK);
  double size = 0;
  EXPECT_EQ(QORIDrwTextProperties_var(note)->GetFontSize(size), S_OK);
  EXPECT_EQ(size, 7.0);

  EXPECT_TRUE(FAILED(QORDftStandardToolbox::ApplyStyle(note, "Text", "Missing")));
  EXPECT_TRUE(FAILED(QORDftStandardToolbox::ApplyStyle(note, "Balloon"))) << "of another family";
  EXPECT_TRUE(FAILED(QORDftStandardToolbox::ApplyStyle(scene.view, "Text")));
  EXPECT_TRUE(FAILED(QORDftStandardToolbox::ApplyStyle(NULL_var, "Text")));
}

TEST_F(DrawingStyles, GiveAndTakeGraphicProperties) {
  Import();
  const QORIDftStyle_var style = GetStyle(u"DatumFeature");
  const QORISpecObject_var line = scene.Line({0, 0}, {1, 0});
  const QORIVisProperties_var look = line;
  QORVisPropertiesValues wanted, found;
  wanted.SetColor(10, 20, 30);
  wanted.SetLineType(4);
  wanted.SetWidth(2);
  using Toolbox = QORDftStyleApplicationToolbox;
  EXPECT_EQ(Toolbox::UpdateStyleWithGraphicProperties("Graphic", wanted, VisGeomLines, style), S_OK);
  EXPECT_EQ(Toolbox::SetGraphicProperties(style, "Graphic", look), S_OK);
  unsigned r = 0, g = 0, b = 0;
  int type = 0, width = 0;
  ASSERT_EQ(look->GetPropertiesAtt(found, VisAll, VisGeomLines), S_OK);
  EXPECT_EQ(found.GetColor(r, g, b), S_OK);
  EXPECT_TRUE(r == 10 && g == 20 && b == 30);
  EXPECT_TRUE(SUCCEEDED(found.GetLineType(type)) && type == 4);
  EXPECT_TRUE(SUCCEEDED(found.GetWidth(width)) && width == 2);

  EXPECT_EQ(Toolbox::SetGraphicProperties(style, "Missing", look), E_FAIL);
  EXPECT_TRUE(FAILED(Toolbox::UpdateStyleWithGraphicProperties("Missing", wanted, VisGeomLines, style)));
  EXPECT_EQ(Toolbox::SetGraphicProperties(nullptr, "Graphic", look), E_INVALIDARG);
}

TEST_F(DrawingStandard, GivesTheFormatsOfSheets) {
  const QORIDftSheetFormat_var sheet = scene.sheet;
  const auto getName = [&sheet] {
    QORIDftFormat_var format;
    EXPECT_EQ(sheet->GetFormat(IID_QORIDftFormat, format.Receive()), S_OK);
    return std::string(format->GetName().ConvertToChar());
  };
  EXPECT_EQ(getName(), "A0 ISO");
  EXPECT_EQ(sheet->SetFormat("A4 ISO"), S_OK) << "a standard without content";
  EXPECT_EQ(sheet->SetFormat("B JIS"), E_FAIL);
  Import();
  const std::string own = "B4 JIS";
  EXPECT_EQ(sheet->SetFormat(own), S_OK);
  EXPECT_EQ(sheet->SetFormat("Napkin"), E_FAIL);
  EXPECT_EQ(getName(), own);

  QORDftSheetOrientation orientation = SheetLandscape;
  QORUnicodeString name;
  using Conversions = QORDftSheetOrientConversions;
  EXPECT_EQ(Conversions::GetEnumFromName("Portrait", orientation), S_OK);
  EXPECT_EQ(sheet->SetFormatOrientation(orientation), S_OK);
  EXPECT_EQ(sheet->GetFormatOrientation(), SheetPortrait);
  EXPECT_TRUE(SUCCEEDED(Conversions::GetNameFromEnum(SheetLandscape, name)) && name == "Landscape");
  EXPECT_EQ(Conversions::GetEnumFromName("Askew", orientation), E_FAIL);
}

TEST_F(DrawingStyles, AnswerAsTheDimensionsThatTheyDress) {
  Import();
  const QORIDftStyle_var style = GetStyle(u"DistanceLengthDimension");
  const QORIDrwDimensionProperties_var lengths = style;
  ASSERT_TRUE(lengths);
  ASSERT_EQ(style->SetStringValue("ValueDisplayFormat.DualValue.Name", 1, "NUM.DINC"), S_OK);
  QORUnicodeString main, dual;
  EXPECT_EQ(lengths->GetNumericalDisplayFormat(main, dual), S_OK);
  EXPECT_EQ(main, "NUM.DIMM");
  EXPECT_EQ(dual, "NUM.DINC");
  QORDrwDimLineRep line = DimLineTwoParts;
  EXPECT_EQ(lengths->GetDimensionLineRepresentation(line), S_OK);
  EXPECT_EQ(line, DimLineRegular);
  EXPECT_EQ(lengths->SetPrecision(1, 1), E_NOTIMPL);
  EXPECT_EQ(lengths->SetValue(lengths), E_FAIL) << "a style is no target";

  const QORIDrwDimensionProperties_var coordinates = GetStyle(u"CoordinateDimension");
  double precision = 0, dualPrecision = 1;
  EXPECT_EQ(coordinates->GetPrecision(precision, dualPrecision), S_OK);
  EXPECT_EQ(precision, dualPrecision);
  EXPECT_EQ(coordinates->GetToleranceFormat(main, dual), E_FAIL);
  EXPECT_EQ(QORIDrwDimensionProperties_var(GetStyle(u"Text"))->GetPrecision(precision, dualPrecision), E_FAIL);
}

TEST_F(DrawingStyles, AnswerAsTheTextsThatTheyDress) {
  Import();
  const QORIDrwTextProperties_var text = GetStyle(u"Text");
  ASSERT_TRUE(text);
  double size = 0;
  unsigned char flag = 7;
  EXPECT_EQ(text->GetFontSize(size), S_OK);
  EXPECT_EQ(size, 3.5);
  EXPECT_EQ(text->GetBold(flag), S_OK);
  EXPECT_EQ(flag, 0);
  EXPECT_EQ(text->SetBold(1), E_NOTIMPL);
  QORDrwJustification justification;
  EXPECT_EQ(text->GetJustification(justification), S_OK);
  QORDrwFrameType frame = FrameCircle;
  QORUnicodeString name;
  EXPECT_EQ(text->GetFrameType(frame), S_OK);
  EXPECT_EQ(frame, FrameNone);
  EXPECT_EQ(text->GetFrameName(name), S_OK);
  EXPECT_EQ(name, "NoFrame");
  for (const auto& [given, code] : {std::pair("Fixed support", 16), std::pair("Circle (fixed)", 53)}) {
    EXPECT_EQ(GetStyle(u"Text")->SetStringValue("Text.Frame", 1, given), S_OK) << given;
    EXPECT_EQ(text->GetFrameType(frame), S_OK);
    EXPECT_EQ(frame, code);
  }

  const QORIDrwTextProperties_var table = GetStyle(u"Table");
  EXPECT_EQ(table->GetFontSize(size), S_OK);
  const QORIContainer_var drawing = scene.GetContainer();
  QORAnnStandardXMLParser* tree = QORGetStandardTree(drawing);
  tree->AddNodeWithPath("Root.Styles.Table.Default.CellStyles:TopRows:0", 0);
  tree->AddNodeWithPath("Root.Styles.Table.Default.CellStyles.TopRows:Font:0", 0);
  tree->AddValueWithPath("Root.Styles.Table.Default.CellStyles.TopRows.Font:Size:float:9.0:0", 1);
  double mixed = 0;
  EXPECT_EQ(table->GetFontSize(mixed), S_DEFAULTED);
  EXPECT_EQ(mixed, size) << "that of the whole table";

  QORDrwSymbol symbol = DrwSymbolDiameter;
  EXPECT_EQ(QORIDrwTextProperties_var(GetStyle(u"RadiusDimension"))->GetSymbol(symbol), S_OK);
  EXPECT_EQ(QORIDrwTextProperties_var(GetStyle(u"Curve"))->GetFontSize(size), E_FAIL);
}

TEST_F(DrawingStyles, TellHowTheyDrawLinesAndPoints) {
  Import();
  QORVisPropertiesValues values;
  unsigned red = 9, green = 9, blue = 9;
  int number = 0;
  const QORIVisProperties_var curve = GetStyle(u"Curve");
  EXPECT_EQ(curve->GetPropertiesAtt(values, VisAll, VisGeomLines), S_OK);
  EXPECT_EQ(values.GetWidth(number), S_OK);
  EXPECT_EQ(curve->GetPropertiesAtt(values, VisSymbol, VisGeomPoints), S_OK);
  EXPECT_EQ(values.GetSymbolType(number), S_OK);

  const QORIDftStyle_var dimension = GetStyle(u"DistanceLengthDimension");
  const QORIVisProperties_var lines = dimension;
  EXPECT_EQ(lines->GetPropertiesAtt(values, VisColor, VisGeomLines), S_OK);
  constexpr int redColor[] = {255, 0, 0};
  EXPECT_EQ(dimension->SetIntegerValues("ExtensionLine.Color", redColor, 3), S_OK);
  EXPECT_EQ(lines->GetPropertiesAtt(values, VisColor, VisGeomLines), S_DEFAULTED);
  values.GetColor(red, green, blue);
  EXPECT_EQ(red, 0u) << "the colour of the text";
  EXPECT_EQ(lines->GetPropertiesAtt(values, VisLineType, VisGeomLines), E_FAIL) << "dimensions have none";
  EXPECT_EQ(lines->GetPropertiesAtt(values, VisColor, VisGeomWhole), E_FAIL);
  EXPECT_EQ(QORIVisProperties_var(GetStyle(u"Table"))->GetPropertiesAtt(values, VisColor, VisGeomLines), S_OK);
}

}  // namespace

// What becomes of the annotations of a drawing when another drafting standard replaces its own.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <functional>
#include <optional>
#include <random>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/axis_lines.h"
#include "host/features/copy_paste.h"
#include "host/features/undo.h"
#include "host/legacy/dimension.h"
#include "host/legacy/text.h"
#include "interfaces/annotation.h"
#include "interfaces/kinds.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnStyle.m/LocalInterfaces/QORDftLegacyStdImportOp.h"
#include "tests/dimension_model/scene.h"
#include "tests/standard_scene.h"
#include "tests/styles/formats.h"

namespace {

class StandardImportTest : public testing::Test {
 protected:
  void Import(const std::string& parent, const char* descriptions = "", int resetLegacy = 0) const {
    ImportInto(scene, parent, descriptions, resetLegacy);
  }
  static void ImportInto(const Scene& target, const std::string& parent, const char* descriptions,
                         int resetLegacy = 0) {
    EXPECT_EQ(ImportStandard(target, ("ParentStandard," + parent + "\n" + descriptions).c_str(), resetLegacy), S_OK);
  }

  const DimensionScene scene;
};

struct DimensionLook {
  int reference, symbol, representation;
  bool operator==(const DimensionLook&) const = default;
};
std::ostream& operator<<(std::ostream& out, const DimensionLook& look) {
  return out << "reference " << look.reference << ", symbol " << look.symbol << ", line " << look.representation;
}
DimensionLook LookOf(const Dimension& dimension) {
  int first = 0, second = 0;
  dimension.GetLine()->GetSymbols(first, second);
  EXPECT_EQ(first, second);
  return {dimension.dimension->GetValue()->GetValueReference(), first, dimension.GetLine()->GetRepresentation()};
}

TEST_F(StandardImportTest, PutsValuesAsFarFromTheirLinesAsTheCompanyWants) {
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20});
  for (const double distance : {1.0, 5.0}) {
    Import("ISO", QORNumText("DIMTYPos,%.1f\n", distance).c_str());
    length.feature->SetUpToDate(0);
    length.feature->Update(nullptr);
    QORMathPoint2D box[4];
    ElementOf(length).Box(box);
    EXPECT_NEAR(std::min(box[0].y, box[2].y) - 20, distance, 1e-6);
  }
}

// Whether the company has its own distance for all values, or leaves it free: then that of the style counts, to the
// middle of the value.
TEST_F(StandardImportTest, PutsFormerValuesAsFarFromTheirLinesAsNewOnes) {
  const auto measureBar = [this] {
    QORDimensionDefinition definition(DrwDimLength);
    const QORISpecObject_var bar = scene.Line({0, 0}, {100, 0});
    definition.SetDimElement(0, bar, {50, 0}, AnnPickElement);
    definition.SetLocationPoint({50, 20});
    QORIDrwDimDimension_var made;
    EXPECT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&definition, made.Receive()), S_OK);
    return Dimension{made, made, made};
  };
  const auto getDistance = [](const Dimension& dimension) {
    QORMathPoint2D box[4];
    ElementOf(dimension).Box(box);
    return std::min(box[0].y, box[2].y) - 20;
  };
  struct Row {
    const char *parent, *keywords;
    std::optional<double> ofStyle;
    double distance;
  };
  for (const Row& row : {Row{"ISO", "", {}, 2},
                         {"JIS", "", {}, 0.5},
                         {"ISO", "DIMTYPos,3.0\n", {}, 3},
                         {"ISO", "", 5, 2},
                         {"ISO", "DIMTYPos,0\n", {}, 2 - 3.5 / 2},
                         {"ISO", "DIMTYPos,0\n", 5, 5 - 3.5 / 2}}) {
    SCOPED_TRACE(testing::Message() << row.parent << ' ' << row.keywords << row.distance);
    Import("ANSI", "", 1);
    const Dimension old = measureBar();
    const std::string file =
        ConvertStandard(("ParentStandard," + std::string(row.parent) + "\n" + row.keywords).c_str());
    if (row.ofStyle) {
      QORAnnStandardXMLParser standard;
      ASSERT_EQ(standard.DecodeXML(file, 1), S_OK);
      standard.ChangeValueWithPath(
          QORNumText("Root.Styles.DistanceLengthDimension.Default.Value.OffsetY:%.1f", *row.ofStyle));
      ASSERT_EQ(standard.SaveInFile(file), S_OK);
    }
    const QORIContainer_var drawing = scene.GetContainer();
    EXPECT_EQ(QORImportStandard(drawing, file, "Workshop", row.parent, 0), S_OK);
    EXPECT_NEAR(getDistance(old), row.distance, 1e-6);
    EXPECT_NEAR(getDistance(measureBar()), row.distance, 1e-6) << "new";
  }
}

TEST_F(StandardImportTest, ChangesDimensionsWithTheFamilyOfTheStandard) {
  Import("ISO");
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20}),
                  radius = scene.Measure(DrwDimRadius, CstRadius, {scene.Circle({200, 0}, 30)}, {240, 40});
  enum Reference { Screen = 0, DimensionLine = 2 };
  enum Arrow { Simple = 1, Filled = 3 };
  for (const Dimension& each : {length, radius}) {
    each.dimension->GetValue()->SetValueReference(DimensionLine);
    each.GetLine()->SetSymbols(Simple, Simple);
    each.GetLine()->SetRepresentation(DimLineRegular);
  }
  const DimensionLook european{DimensionLine, Simple, DimLineRegular};
  const DimensionLook american{Screen, Filled, DimLineRegular}, americanRadius{Screen, Filled, DimLineTwoParts},
      europeanRadius{DimensionLine, Simple, DimLineTwoParts};
  const struct {
    const char* parent;
    DimensionLook length, radius;
  } steps[] = {{"JIS", european, european},        {"DIN", european, european},
               {"ISO", european, european},        {"ANSI", american, americanRadius},
               {"ANSI", american, americanRadius}, {"ASME", american, americanRadius},
               {"ISO", european, europeanRadius},  {"ISO", european, europeanRadius}};
  for (const auto& step : steps) {
    SCOPED_TRACE(step.parent);
    Import(step.parent);
    EXPECT_EQ(LookOf(length), step.length);
    EXPECT_EQ(LookOf(radius), step.radius);
    EXPECT_NEAR(length.GetValue(), 100, 1e-9);
    EXPECT_NEAR(radius.GetValue(), 30, 1e-9);
    EXPECT_FALSE(length.IsMarked() || radius.IsMarked());
  }
}

// Of a circle, and of a fillet whose value stands in the free corner, behind the centre of its arc.
TEST_F(StandardImportTest, LeavesTheValueOfARadiusWhereItWasPut) {
  Import("ISO");
  const double centre[] = {200, 0};
  const QORISpecObject_var fillet = QORI2DWFFactory_var(scene.view)->CreateCircle(centre, 10, QORPI, 1.5 * QORPI),
                           circle = scene.Circle({200, 0}, 10);
  const std::pair<QORISpecObject_var, QORMathPoint2D> rows[] = {
      {circle, {260, 60}}, {circle, {140, -60}}, {fillet, {220, 20}}, {fillet, {229, 8}}, {fillet, {180, -20}}};
  for (const auto& [element, place] : rows) {
    const Dimension radius = scene.Measure(DrwDimRadius, CstRadius, {element}, place);
    radius.dimension->PositionFromPoint(place, DimMovesValue, DimSectorKept);
    for (const char* parent : {"ANSI", "ISO"}) {
      Import(parent);
      QORMathPoint2D box[4];
      ElementOf(radius).Box(box);
      EXPECT_LT((box[0] + (box[2] - box[0]) / 2).DistanceTo(place), 10) << parent << ' ' << place.x << ' ' << place.y;
      EXPECT_EQ(radius.GetLine()->GetRepresentation(), DimLineTwoParts) << "since the American standard";
    }
  }
}

// New annotations select the standard that they are made for, which must not bring back its defaults.
TEST_F(StandardImportTest, KeepsTheSizesOfACompanyStandardWhenAnnotationsAreMade) {
  constexpr std::pair<const char*, double> sizes[] = {
      {"SYMBArrowSide", 9}, {"DIMLTextGap", 4}, {"TXTLeaderGap", 3}, {"STDDimLengthArcSymbol", 6}};
  std::string file;
  for (const auto& [name, size] : sizes) file += std::string(name) + "," + std::to_string(size) + "\n";
  for (const char* parent : {"ISO", "ANSI", "ASME", "JIS", "DIN"}) {
    SCOPED_TRACE(parent);
    Import(parent, file.c_str());
    const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20});
    QORUnicodeString words = "deburr", number = "12";
    QORDrwSimpleTextFactory(scene.view).CreateFeatText(0, 0, JustifyLeft, 5, 1, &words, nullptr);
    QORDrwBalloonFactory(scene.view).CreateBalloon(0, 0, 10, 10, number);
    QORDrwGDTFactory(scene.view).CreateGDT(0, 0);
    for (const auto& [name, size] : sizes) {
      double kept = 0;
      EXPECT_EQ(GetStandard(scene)->GetDoubleValue(name, 1, &kept), S_OK);
      EXPECT_EQ(kept, size) << name;
    }
  }
}

// 100 mm are "X = 100" or "X = 3.94\"", but not "X = .33'", which any point within 3 mm would have.
TEST_F(StandardImportTest, TellsCoordinatesToAFractionOfAMillimetre) {
  for (const char* parent : {"ISO", "ANSI", "ASME", "JIS", "DIN"}) {
    SCOPED_TRACE(parent);
    const DimensionScene other;
    ImportInto(other, parent, "");
    const QORISpecObject_var line = other.Line({0, 0}, {100, 0});
    double corner[] = {100, 0}, place[] = {120, -10};
    QORIDrwCoordDimension_var made;
    QORDrwCoordDimensionFactory(other.view).CreateDrwCoordDimension(corner, line, place, made, 0);
    QORILinkableObject_var element;
    QORDrwAnnComponentServices::GetYqObject(made, element);
    ASSERT_TRUE(element);
    std::string shown;
    for (const LegacySegment& segment : GetTrivexEntity(element)->AsText()->Segments()) shown += segment.bytes;
    ASSERT_EQ(shown.rfind("X = ", 0), 0u) << shown;
    char* unit = nullptr;
    const double number = std::strtod(shown.c_str() + 4, &unit);
    const double millimetres = *unit == '\'' ? 304.8 : *unit == '"' ? 25.4 : 1;
    EXPECT_NEAR(number * millimetres, 100, 0.13) << shown;
  }
}

TEST_F(StandardImportTest, PutsValuesAtTheDistanceOfTheirStyleWhereItIsFree) {
  for (const auto& [keywords, isFree] : {std::pair("DIMTYPos,0\n", true), {"DIMTYPos,2.0\n", false}}) {
    Import("ISO", keywords);
    const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20});
    const QORIDftStyle_var style = GetStyle(GetStandard(scene), u"DistanceLengthDimension");
    const auto heightWith = [&](double offset) {
      EXPECT_EQ(style->SetRealValue("Value.OffsetY", 1, offset), S_OK);
      EXPECT_EQ(QORIDftElementWithStyle_var(length.feature)->SetStyle(style, 0, 0), S_OK);
      length.model->Build(DrwOriginProperty);
      QORMathPoint2D box[4];
      ElementOf(length).Box(box);
      return (box[0].y + box[2].y) / 2;
    };
    const double two = heightWith(2), four = heightWith(4);
    EXPECT_NEAR(four - two, isFree ? 2 : 0, 1e-6) << keywords;
  }
}

// The number that a dimension shows, in its unit.
std::string GetShownNumber(const Dimension& dimension) {
  QORIYqDimension_var element;
  EXPECT_EQ(dimension.model->GetLegacyDimension(element), S_OK);
  TrivexEntity* entity = element ? GetTrivexEntity(element) : nullptr;
  const LegacyDimension* drawn = entity ? entity->AsDimension() : nullptr;
  return drawn ? drawn->ValueText(1).ConvertToChar() : "(not drawn)";
}

// The other drawing has the same formats in another order, and lacks one.
TEST_F(StandardImportTest, LeavesPastedDimensionsTheirUnit) {
  const DimensionScene other;
  const std::string metric = DescribeNumbers("METRIC", Millimetres), imperial = DescribeNumbers("IMPERIAL", Inches);
  Import("ISO", (metric + imperial + DescribeNumbers("OURS", Inches)).c_str());
  ImportInto(other, "ISO", (imperial + metric + DescribeNumbers("THEIRS", Millimetres)).c_str());
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {101.6, 0})}, {50, 20});
  for (const auto& [name, number] : {std::pair{"METRIC", "101.6"}, {"IMPERIAL", "4"}, {"OURS", ""}}) {
    const QORIDrwDimFormat_var shown = length.dimension->GetValue()->GetMainValueComponent()->GetFormat(1);
    ASSERT_EQ(shown->SetFormatName(name), S_OK);
    length.model->Build(DrwOriginProperty);
    ASSERT_EQ(QORClipboard::Copy({length.feature}), S_OK);
    std::string pasted;
    for (const QORBaseUnknown_var& each : QORClipboard::Paste(other.view))
      if (QORIDrwDimDimension_var(each)) pasted += GetShownNumber({each, each, each});
    EXPECT_EQ(pasted, number) << name;
  }
}

TEST_F(StandardImportTest, KeepsUnitsAndFormatsThroughEditsUndoAndRedo) {
  constexpr double inch = 25.4;
  constexpr struct {
    const char* name;
    double unit;
    char point;
  } formats[] = {{"NUM.DIMM", 1, '.'}, {"NUM,DIMM", 1, ','}, {"NUM.DINC", inch, '.'}, {"DISTINCH", inch, '.'}};
  constexpr const char* parents[] = {"ISO", "ANSI", "JIS", "DIN", "ASME"};
  constexpr const char* descriptions[] = {
      "", "BEGIN_NUMERICAL_DISPLAY\nNDName,MINE\nNDType,1\nNDUnit,2\nNDFact,1\nEND_NUMERICAL_DISPLAY\n",
      "BEGIN_NUMERICAL_DISPLAY\nNDName,OURS\nNDType,1\nNDUnit,1\nNDFact,1\nEND_NUMERICAL_DISPLAY\n"};
  std::mt19937 random(18);
  const auto upTo = [&](std::size_t count) { return random() % count; };

  Import("ISO");
  const Dimension all[] = {scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {101.6, 0})}, {50, 20}),
                           scene.Measure(DrwDimRadius, CstRadius, {scene.Circle({200, 0}, 31.75)}, {240, 40})};
  const auto setFormat = [&](std::size_t i, std::size_t format) {
    const QORIDrwDimFormat_var shown = all[i].dimension->GetValue()->GetMainValueComponent()->GetFormat(1);
    EXPECT_EQ(shown->SetFormatName(formats[format].name), S_OK);
    EXPECT_EQ(shown->SetFormatPrecision(0.001), S_OK);
    all[i].model->Build(DrwOriginProperty);
  };
  for (const std::size_t i : {0, 1}) setFormat(i, 0);

  std::vector<std::array<std::size_t, 2>> history = {{0, 0}};  // the formats after each step
  std::size_t now = 0;
  for (int round = 0; round < 60; ++round) {
    const std::size_t action = upTo(4);
    SCOPED_TRACE("round " + std::to_string(round) + ", action " + std::to_string(action));
    if (action < 2) {
      auto next = history[now];
      QORUndoManager::Begin();
      if (action == 0) {
        const std::size_t changed = upTo(2);
        next[changed] = (next[changed] + 1 + upTo(std::size(formats) - 1)) % std::size(formats);
        setFormat(changed, next[changed]);
      } else {
        Import(parents[upTo(std::size(parents))], descriptions[upTo(std::size(descriptions))],
               static_cast<int>(upTo(2)));
      }
      QORUndoManager::Commit();
      history.resize(++now);
      history.push_back(next);
    } else if (action == 2 && now > 0) {
      ASSERT_EQ(QORUndoManager::Undo(), S_OK);
      --now;
    } else if (action == 3 && now + 1 < history.size()) {
      ASSERT_EQ(QORUndoManager::Redo(), S_OK);
      ++now;
    }
    for (const std::size_t i : {0, 1}) {
      const auto& format = formats[history[now][i]];
      std::string number = GetShownNumber(all[i]);
      const std::size_t point = number.find_first_of(".,");
      if (point != std::string::npos) {
        EXPECT_EQ(number[point], format.point) << number << " in " << format.name;
        number[point] = '.';
      }
      EXPECT_NEAR(std::atof(number.c_str()) * format.unit, all[i].GetValue(), 0.001 * format.unit)
          << number << " in " << format.name;
    }
    if (HasFailure()) return;
  }
}

// Nobody has begun a step for the import. Undo takes back the standard and the looks that it gave, or neither.
TEST_F(StandardImportTest, IsUndoneBeforeWhatTheUserHasDoneEarlier) {
  Import("ANSI", "", 1);
  const QORISpecObject_var bar = scene.Line({0, 0}, {100, 0});
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {bar}, {50, 20});
  const DimensionLook former = LookOf(length);
  QORUndoManager::Begin();
  const double start[] = {0, 0}, end[] = {120, 0};
  QORSketchServices::SetLine(bar, start, end);
  QORUpdateContainer(scene.GetContainer());
  QORUndoManager::Commit();
  Import("JIS");
  const DimensionLook wanted = LookOf(length);
  ASSERT_FALSE(wanted == former);
  const auto expect = [&](const char* when, const char* parent, const DimensionLook& look, double millimetres) {
    QORUpdateContainer(scene.GetContainer());
    const QORISpecObject_var standard = GetStandard(scene);
    EXPECT_STREQ(standard->GetAttribute("ParentName")->GetString().ConvertToChar(), parent) << when;
    EXPECT_EQ(LookOf(length), look) << when;
    EXPECT_NEAR(length.GetValue(), millimetres, 1e-9) << when;
  };
  const Scene other;
  QORDocument* const document = QORILinkableObject_var(length.feature)->GetDocument();
  document->Close();
  document->Load();
  expect("imported", "JIS", wanted, 120);
  QORUndoManager::Undo();
  expect("without the import", "ANSI", former, 120);
  QORUndoManager::Undo();
  expect("without the edit", "ANSI", former, 100);  // a drawing starts with its standard
  for (int i = 0; i < 2; ++i) QORUndoManager::Redo();
  expect("done again", "JIS", wanted, 120);
}

TEST_F(StandardImportTest, ExchangesTheSidesOfWeldingsOnce) {
  Import("ISO");
  const QORIDftWelding_var welding = scene.Add("DrwWelding");
  QORISpecObject_var(welding)->GetAttribute("WeldKind")->SetInt(1);
  welding->SetSymbol(1, 1, "Fillet");
  const auto arrowSide = [&] {
    QORUnicodeString symbol;
    welding->GetSymbol(1, 1, symbol);
    return std::string(symbol.ConvertToChar());
  };
  for (const auto& [parent, expected] :
       {std::pair{"DIN", "Fillet"}, {"DIN", "Fillet"}, {"ANSI", ""}, {"ANSI", ""}, {"ISO", "Fillet"}}) {
    Import(parent);
    EXPECT_EQ(arrowSide(), expected) << parent;
  }
}

// A weld on the wrong side of the plate would be built.
TEST_F(StandardImportTest, TellsTheSameOfAWeldThatIsCopiedUnderAnotherStandard) {
  const QORIDftWelding_var welding = scene.Add("DrwWelding");
  QORISpecObject_var(welding)->GetAttribute("WeldKind")->SetInt(1);
  const auto describe = [](const QORIDftWelding_var& each) {
    std::string all;
    for (const int side : {1, 2}) {
      QORUnicodeString symbol;
      each->GetSymbol(side, 1, symbol);
      all += symbol.ConvertToChar() + std::string(" ");
    }
    for (const int number : {1, 4, 12}) {
      QORIDrwPrivateText_var text;
      each->GetText(number, text.Receive());
      all += text->GetString().ConvertToChar() + std::string(" ");
    }
    return all;
  };
  const std::pair<const char*, const char*> changes[] = {{"ISO", "ANSI"}, {"JIS", "ISO"}, {"ANSI", "JIS"}};
  for (const auto& [from, to] : changes) {
    SCOPED_TRACE(std::string(from) + " to " + to);
    Import(from);
    welding->SetSymbol(1, 1, "EFlange");
    welding->SetSymbol(2, 1, "Fillet");
    for (const int number : {1, 4, 12}) {
      QORIDrwPrivateText_var text;
      welding->GetText(number, text.Receive());
      text->SetString(QORUnicodeString::FromNum(number));
    }
    const Scene other;
    ImportInto(other, to, "");
    ASSERT_EQ(QORClipboard::Copy({welding}), S_OK);
    Import(to);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(other.view),
                                       beside = QORClipboard::Paste(scene.view);
    ASSERT_EQ(pasted.Size() + beside.Size(), 2);
    EXPECT_EQ(describe(pasted[1]), describe(welding));
    EXPECT_EQ(describe(beside[1]), describe(welding)) << "the standard changed after it was copied";

    ASSERT_EQ(QORClipboard::Copy({scene.view}), S_OK);
    const Scene third;
    ImportInto(third, from, "");
    Import(from);
    ASSERT_EQ(QORClipboard::Paste(third.sheet).Size(), 1);
    QORListValQORBaseUnknown_var copies;
    third.GetContainer()->ListMembers("QORIDftWelding", copies);
    ASSERT_GT(copies.Size(), 0);
    EXPECT_EQ(describe(copies[1]), describe(welding)) << "with its view";
  }
}

TEST_F(StandardImportTest, NeedsToHaveSeenTheOldStandard) {
  Import("ISO");
  const QORIContainer_var drawing = scene.GetContainer();
  QORDftLegacyStdImportOp operation(drawing);
  EXPECT_EQ(operation.AfterImport(), E_UNEXPECTED);
  EXPECT_EQ(operation.BeforeImport(), S_OK);
  EXPECT_EQ(operation.AfterImport(), S_OK);
  EXPECT_EQ(operation.AfterImport(), E_UNEXPECTED);
}

// Frames are known again by their type and the sizes that make their shape.
TEST(StandardFrames, TakeTheNameOfTheSameShape) {
  constexpr auto Own = [](QORDrwFrameType type) { return static_cast<QORDrwFrameType>(50 + type); };
  const auto rectangle = [&](const char* name, double length, double height, double margin = 0) {
    return StandardFrame{name,
                         {.Length = length, .Height = height, .VerticalMargin = margin, .Type = Own(FrameRectangle)}};
  };
  const auto circle = [&](const char* name, double radius) {
    return StandardFrame{name, {.Radius = radius, .Type = Own(FrameCircle)}};
  };
  const StandardFrame triangle{"triangle", {.Length = 20, .Height = 10, .Type = Own(FrameTriangle)}};
  const FrameNames names =
      MatchFrames({rectangle("none like it", 1, 1), rectangle("A", 20, 10), circle("B", 5), triangle},
                  {rectangle("C", 20, 11), rectangle("D", 20, 10, 3), rectangle("E", 20, 10), circle("F", 6)});
  ASSERT_EQ(names.size(), 1u);
  EXPECT_EQ(names.begin()->first, Own(FrameRectangle));
  EXPECT_EQ(names.begin()->second, "D");
}

TEST_F(StandardImportTest, RenamesTheFramesOfTheStandardOnly) {
  Import("ISO");
  const QORIDftAnnDataFromStd_var data = GetStandard(scene);
  const std::vector<StandardFrame> frames = ListStandardFrames(*data);
  const auto nameOf = [&](int type) {
    const auto found = std::ranges::find(frames, type, [](const StandardFrame& each) { return each.data.Type; });
    return found == frames.end() ? QORUnicodeString() : found->name;
  };
  enum { Square = 52, Diamond = 55 };
  const QORIDrwTextProperties_var square = scene.Make(DrwDimDistance).feature, circle = scene.Make(DrwDimAngle).feature;
  ASSERT_EQ(square->SetFrameName(nameOf(Square)), S_OK);
  ASSERT_EQ(circle->SetFrameType(FrameCircle), S_OK);
  for (const auto& each : {square, circle}) RenameFrame(each, {{Square, nameOf(Diamond)}});
  QORDrwFrameType type = FrameNone;
  EXPECT_EQ(square->GetFrameType(type), S_OK);
  EXPECT_EQ(type, Diamond);
  EXPECT_EQ(circle->GetFrameType(type), S_OK);
  EXPECT_EQ(type, FrameCircle);
}

TEST_F(StandardImportTest, KeepsUprightTextsAlongWhatTheyFollow) {
  for (const auto& [end, mode] : {std::pair{-50.0, AssMode1}, {50.0, AssNearestPoint}}) {
    const QORIDrwAnnotation_var text = scene.Add("DrwSimpleText");
    const QORISpecObject_var line = scene.Line({0, 0}, {0, end});
    ASSERT_EQ(text->SetAssociativeOrientation(line, AssNearestPoint), S_OK);
    text->SetOrientation(90);
    QORIDrwAssociativeOrientation_var orientation;
    ASSERT_EQ(text->GetAssociativeOrientation(orientation), S_OK);
    for (int i = 0; i < 2; ++i) {
      AlignUprightOrientation(text);
      EXPECT_EQ(orientation->GetProjectingMode(), mode) << "along a line to " << end;
    }
  }
}

// They run against their line where they can only be read so.
TEST_F(StandardImportTest, LeavesAnnotationsOnTheirSideOfUprightLines) {
  const QORUnicodeString texts[] = {"", "6.3", "", "", "", ""};
  QORUnicodeString words = "Crack";
  const std::function<QORIDrwAnnotation_var(double, double)> kinds[] = {
      [&](double x, double y) {
        return QORDrwRoughnessFactory(scene.view).CreateDrwRoughness(x, y, 3.5, texts, 2, 1, 0);
      },
      [&](double x, double y) {
        return QORDrwSimpleTextFactory(scene.view).CreateFeatText(x, y, JustifyLeft, 3.5, 1, &words, nullptr);
      },
      [&](double x, double y) { return QORDrwBalloonFactory(scene.view).CreateBalloon(0, 0, x, y, words); }};
  Import("ISO");
  for (const double viewAngle : {0.0, 3.5}) {
    ASSERT_EQ(QORIDftViewMakeUp_var(scene.view)->SetAngle(viewAngle), S_OK);
    for (const double end : {-50.0, 50.0})
      for (const auto& create : kinds) {
        const QORISpecObject_var line = scene.Line({0, 0}, {0, end}), annotation = create(3, end / 2);
        const QORIDrwAnnotationComponent_var placed = annotation;
        ASSERT_EQ(placed->SetAssociativePosition(line, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
        ASSERT_EQ(placed->SetAssociativeOrientation(line, AssNearestPoint), S_OK);
        annotation->Update(nullptr);
        QORMathPoint2D before[4], after[4];
        placed->GetTextBox(before[0], before[1], before[2], before[3]);
        Import("ISO");
        annotation->Update(nullptr);
        placed->GetTextBox(after[0], after[1], after[2], after[3]);
        EXPECT_LT(after[0].DistanceTo(before[0]), 1e-6)
            << annotation->GetType().ConvertToChar() << " along a line to " << end << ", view turned by " << viewAngle;
      }
  }
}

}  // namespace

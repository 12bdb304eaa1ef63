// Lines that continue an edge up to the symbol beside it, the way from a representation to the sheet, and lines that
// are the same.
#include "host/drawing/toolboxes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/representation.h"
#include "host/standard/manager.h"
#include "host/standard/services.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnMathToolbox.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDftAnnotationToolBox.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnToolbox.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"
#include "tests/scene.h"

namespace {

// What the toolbox reports for one symbol. A single extension line gives two points and one
// thickness, and both lists count from 1.
struct Lines {
  QORListValQORMathPoint2D points;
  QORRawCollint thicknesses;
};

// Each test gets a drawing of its own. Import changes its standard, Add places a symbol tied to an
// edge, and LinesOf asks the toolbox for the lines between the two. Tests that do not call Import
// work with the standard the scene already has.
class ExtensionLines : public testing::Test {
 protected:
  // A standard whose roughness symbols have these values for their extension lines.
  void Import(const char* behavior, const char* lengthSymbol) {
    // The process number keeps test programs that run at the same time out of each other's folder.
    const auto folder = std::filesystem::temp_directory_path() / ("extension_lines_" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    // A minimal keyword file is enough, because the parser turns it into the complete XML file
    // that is edited below. The temporary stream closes at the end of the statement, so the text
    // is on disk before the parser opens it.
    std::ofstream(folder / "Mine.QORDrwStandard") << "ParentStandard,ISO\nCUMLTxtReference,1\n";
    QORDrwParseStandard converter((folder / "Mine.QORDrwStandard").string());
    converter.Decode(QORDftStdKeyword);
    QORString path;
    QORDrwParseStandardUpgradeOptions options;
    converter.Encode(QORDftStdXML, folder.string().c_str(), path, options);

    std::stringstream content;
    content << std::ifstream(path).rdbuf();
    std::string text = content.str();
    // Several nodes share these names, so the search goes from "GapToSurf" back to the nearest
    // "ExtensionLine" before it, then forward to the node and to its old value. If one of the last
    // two is not found, replace gets npos and throws std::out_of_range, so a changed default does
    // not pass unnoticed.
    const auto replace = [&text](const char* node, const std::string& old, const std::string& now) {
      const std::size_t lines = text.rfind("\"ExtensionLine\"", text.find("\"GapToSurf\""));
      text.replace(text.find(old, text.find(node, lines)), old.size(), now);
    };
    replace("\"Overrun\"", ">1<", ">2<");
    replace("\"LineThickness\"", ">1<", ">2<");
    replace("\"Behavior\"", ">Fixed<", std::string(">") + behavior + "<");
    replace("\"LengthSymbol\"", ">No<", std::string(">") + lengthSymbol + "<");
    // Closed again at the end of the statement, so the import below reads the whole file.
    std::ofstream(path) << text;
    const QORIContainer_var drawing = scene.GetContainer();
    // A failed ASSERT leaves only this helper, not the test that called it.
    ASSERT_EQ(QORImportStandard(drawing, path, "Mine", "ISO", 0), S_OK);
    std::filesystem::remove_all(folder);
  }

  QORISpecObject_var Add(const char* type, const QORBaseUnknown_var& edge, const QORMathPoint2D& at) {
    const QORISpecObject_var symbol = scene.Add(type);
    const QORIDrwAnnotation_var annotation = symbol;
    annotation->SetPosition(at.x, at.y);
    // The place is set first, then the direction is tied to the edge; the edge is what an
    // extension line continues.
    annotation->SetAssociativeOrientation(edge, AssNearestPoint);
    return symbol;
  }
  Lines LinesOf(const QORISpecObject_var& symbol) {
    Lines lines;
    // EXPECT rather than ASSERT, because a function that returns a value cannot be left by an
    // ASSERT.
    EXPECT_EQ(QORDrwAnnToolbox::GetExtensionLinePropOnObj(symbol, lines.points, lines.thicknesses,
                                                          QORDrwAnnToolbox::AllLeaders),
              S_OK);
    return lines;
  }

  Scene scene;
};

// The standard gives lengths on paper, and in a view of scale 2 they count half. The symbol stands
// at 20 and the edge ends at 10, so the overrun of 2 gives 20 + 1 = 21 and the gap of 1 gives 10 +
// 0.5 = 10.5. The first point is the one beyond the symbol, the second the one near the edge.
TEST_F(ExtensionLines, FollowTheStandardAndTheScaleOfTheView) {
  for (const char* behavior : {"Fixed", "Variable with Symbol"}) {
    Import(behavior, "No");
    QORDftModelToolbox::FindMakeup(scene.view)->SetScale(2);
    const Lines lines = LinesOf(Add("DrwRough", scene.Line({0, 0}, {10, 0}), {20, 0}));
    ASSERT_EQ(lines.points.Size(), 2);
    EXPECT_NEAR(lines.points[1].x, 21, 1e-9) << "an overrun of 2 mm";
    EXPECT_NEAR(lines.points[2].x, 10.5, 1e-9) << "a gap of 1 mm";
    // Only "Fixed" takes the thickness 2 from the standard; the other behavior reports -1. The
    // conversion to std::string compares the characters instead of the pointers.
    EXPECT_EQ(lines.thicknesses[1], std::string(behavior) == "Fixed" ? 2 : -1);
  }
}

// Many of these coordinates have no exact binary form, so the ends are hit only within rounding.
// For i = 3 the edge runs from about (0.3, 3.3) to (50.7, 2.1). The sum counts unwanted lines over
// all edges and reports them once.
TEST_F(ExtensionLines, AreNotNeededAtTheEndsOfAnEdge) {
  int wrong = 0;
  for (int i = 0; i < 100; ++i) {
    const QORMathPoint2D start(0.1 * i, 3.3), end(50.7, 0.7 * i);
    const QORISpecObject_var edge = scene.Line(start, end);
    for (const QORMathPoint2D& at : {start, end}) wrong += LinesOf(Add("DrwRough", edge, at)).thicknesses.Size();
  }
  EXPECT_EQ(wrong, 0) << "of 200 symbols";
}

TEST_F(ExtensionLines, AreNotNeededOnAnArc) {
  const QORMathPoint2D centre;
  // A quarter circle of radius 10 around the origin. The address of x stands for both coordinates
  // of the centre.
  const QORISpecObject_var arc = QORI2DWFFactory_var(scene.view)->CreateCircle(&centre.x, 10, 0, QORPIBY2);
  // About 7.07, the point of the arc at 45 degrees. The second symbol, at (10, -5), lies off the
  // arc on the tangent x = 10 through its start (10, 0), and there one line is needed.
  const double side = 10 * std::sqrt(0.5);
  EXPECT_EQ(LinesOf(Add("DrwRough", arc, {side, side})).thicknesses.Size(), 0);
  EXPECT_EQ(LinesOf(Add("DrwRough", arc, {10, -5})).thicknesses.Size(), 1) << "on its tangent";
}

// With the edge from 0 to 10 the line comes from the left and ends 2 beyond the right side of the
// text; with the edge from 40 to 50 it comes from the right and ends 2 beyond the left side. The 2
// is the overrun written by Import.
TEST_F(ExtensionLines, RunPastTheWholeTextOnEitherSide) {
  Import("Fixed", "Yes");
  for (const bool isOnTheLeft : {true, false}) {
    const double start = isOnTheLeft ? 0 : 40;
    const QORISpecObject_var symbol = Add("DrwRough", scene.Line({start, 0}, {start + 10, 0}), {20, 0});
    const QORIContainer_var drawing = scene.GetContainer();
    QORIDrwAnnotationComponent_var(symbol)->SetGlobalTextStyle(QORTextFactory::CreateTextStyle(drawing));
    const QORIDrwSubText_var text = QORTextFactory::CreateSubText(drawing);
    text->SetText("1.6 or so");
    symbol->GetAttribute("SubtextList")->SetSpecObject(text);
    // The text has to be in the list before the build, and the build has to run before the text
    // box is read.
    ASSERT_EQ(symbol->Build(), 0);
    QORMathPoint2D left, right, upperLeft, upperRight;
    QORIDrwAnnotationComponent_var(symbol)->GetTextBox(left, right, upperLeft, upperRight);
    // An empty box would let the expectation below pass without a text to run past.
    ASSERT_LT(left.x, right.x);
    EXPECT_NEAR(LinesOf(symbol).points[1].x, isOnTheLeft ? right.x + 2 : left.x - 2, 1e-9);
  }
}

TEST(ParentMatrix, LeadsFromTheRepresentationToTheSheet) {
  const Scene scene;
  const QORIDftViewMakeUp_var makeUp = scene.view;
  makeUp->SetScale(2);
  makeUp->SetPosition(100, 0);
  // Adopt takes over the reference that comes with new, so the representations are released with
  // these variables.
  const auto ofView = QORVar<QOR2DBagRep>::Adopt(new QOR2DBagRep), bag = QORVar<QOR2DBagRep>::Adopt(new QOR2DBagRep);
  const auto text = QORVar<QOR2DRep>::Adopt(new QOR2DRep);
  // Ties the outer bag to the view; the scale and position set above enter the matrix through it.
  ofView->SetModel(scene.view);
  ofView->AddChild(bag);
  // Two axes and then the shift, here 10 along x.
  bag->SetMatrix({{1, 0}, {0, 1}, {10, 0}});
  bag->AddChild(text);
  QOR3x3Matrix matrix;
  ASSERT_EQ(QORDftAnnotationToolBox::GetParentMatrix(text, &matrix, 1, nullptr), S_OK);
  EXPECT_FLOAT_EQ(matrix.coefficients[4], 100 + 2 * 10) << "it stands at x = 10 of the view";
}

// The place of the origin and the sense of the direction do not matter: (5, 0) with (-1, 0) is
// still the x axis. A shift of 0.1 or a tilt of 0.1 over 10 makes another line. So do an origin
// 2e8 away on the same axis and a direction without length.
TEST(MathToolbox, KnowsTheSameLine) {
  const QORMathLine2D line({0, 0}, QORMathVector2D(10, 0));
  const struct {
    QORMathLine2D other;
    HRESULT result;
  } cases[] = {{line, S_OK},
               {{{5, 0}, QORMathVector2D(-1, 0)}, S_OK},
               {{{0, 0.1}, QORMathVector2D(10, 0)}, S_FALSE},
               {{{0, 0}, QORMathVector2D(10, 0.1)}, S_FALSE},
               {{{2e8, 0}, QORMathVector2D(10, 0)}, S_FALSE},
               {{{0, 0}, QORMathVector2D()}, S_FALSE}};
  for (const auto& [other, result] : cases) {
    // Asked in both orders, since the answer must not depend on which line comes first.
    EXPECT_EQ(QORAnnMathToolbox::AreIdenticalLines(line, other, QORAnnConfiguration(62110)), result);
    EXPECT_EQ(QORAnnMathToolbox::AreIdenticalLines(other, line, QORAnnConfiguration(62110)), result);
  }
  // Below level 62110 the comparison fails even for a line and itself.
  EXPECT_EQ(QORAnnMathToolbox::AreIdenticalLines(line, line, QORAnnConfiguration(62109)), E_FAIL);
}

// Opposite vectors of different length count as parallel. A deviation of 0.5e-6 on a unit vector
// is still accepted and one of 1e-5 is not, so the tolerance lies between them in both modes.
TEST(MathToolbox, FindsParallelVectorsInEitherSense) {
  for (const int mode : {QORAnnMathToolbox::ByCosine, QORAnnMathToolbox::ByAngle}) {
    EXPECT_TRUE(QORAnnMathToolbox::AreVectorsParallel({1, 2}, {-100, -200}, mode));
    EXPECT_TRUE(QORAnnMathToolbox::AreVectorsParallel({1, 0}, {1, 0.5e-6}, mode));
    EXPECT_FALSE(QORAnnMathToolbox::AreVectorsParallel({1, 0}, {1, 1e-5}, mode));
  }
}

}  // namespace

// Frames and rules are drawn around, under and over words, and never through them.
#include <algorithm>
#include <cmath>

#include "host/legacy/text_drawing.h"
#include "interfaces/text.h"
#include "tests/kinds/annotation.h"

namespace {

// Checks the geometry of frames, underlines and symbol lines against the words they belong to.
// Text is placed at the origin with angle 0 and built, and its element is drawn into lists of
// lines and text pieces whose coordinates are compared. ListStruckOut does this for level lines,
// while the oblong and the roughness symbol are measured in their own tests. The unturned
// placement matters, since the comparisons use plain x and y and not the direction of the text.
class FramedWords : public KindsTest {
 protected:
  QORISpecObject_var Write(std::initializer_list<const char*> lines) const {
    const QORISpecObject_var text = Make("DrwSimpleText", lines);
    QORIDrwAnnotation_var(text)->InitPosition(0, 0, 0);
    return text;
  }
  void SetHeight(const QORISpecObject_var& text, int line, double height) const {
    const QORIDrwTextStyle_var style = QORTextFactory::CreateTextStyle(scene.GetContainer());
    style->SetCharParameters(height, height, 0, 0, 0);
    QORIDrwSimpleText_var(text)->GetSubText(line)->SetTextStyle(style);
  }
  // The words that a level line of the drawing runs through.
  static std::string ListStruckOut(const QORISpecObject_var& text) {
    EXPECT_EQ(text->Build(), 0);
    const LegacyTextDrawing drawing = GetElement(text)->Draw();
    std::string struck;
    for (const LegacyTextPiece& piece : drawing.texts)
      for (const std::vector<QORMathPoint2D>& line : drawing.lines) {
        if (line.size() != 2 || std::abs(line[0].y - line[1].y) > 1e-9) continue;
        const double above = line[0].y - piece.start.y;
        const bool meets = std::min(line[0].x, line[1].x) < piece.start.x + piece.width &&
                           std::max(line[0].x, line[1].x) > piece.start.x;
        if (meets && above > 1e-6 && above < piece.height - 1e-6)
          struck += std::string(piece.text.ConvertToChar()) + "|";
      }
    return struck;
  }
};

TEST_F(FramedWords, AreNotStruckOutByTheLineOfAScoredCircle) {
  for (const auto& lines : {std::initializer_list<const char*>{"1234"}, {"Drill", "8"}, {"Drill", "and", "ream"}}) {
    const QORISpecObject_var text = Write(lines);
    ASSERT_EQ(QORIDrwTextProperties_var(text)->SetFrameType(FrameScoredCircle), S_OK);
    EXPECT_EQ(ListStruckOut(text), "") << lines.size() << " lines";
  }
}

TEST_F(FramedWords, AreNotStruckOutByTheScoreUnderALargerLine) {
  const QORISpecObject_var text = Write({"General notes", "Deburr all edges"});
  ASSERT_EQ(QORIDrwTextProperties_var(text)->SetFontSize(3.5), S_OK);
  ASSERT_EQ(QORIDrwTextProperties_var(text)->SetUnderline(1), S_OK);
  for (const double height : {3.5, 7.0, 10.0}) {
    // Only the heading gets a style of its own; the line below keeps 3.5, and ListStruckOut builds
    // the text anew for each height.
    SetHeight(text, 1, height);
    EXPECT_EQ(ListStruckOut(text), "") << "below a heading of " << height << " mm";
  }
}

// Its ends are half circles, and the straight sides between them run from one to the other.
TEST_F(FramedWords, StandInAnOblongThatDoesNotCrossItself) {
  for (const auto& lines : {std::initializer_list<const char*>{"1234"}, {"I"}, {"12", "13"}, {"A", "B", "C"}}) {
    const QORISpecObject_var text = Write(lines);
    ASSERT_EQ(QORIDrwTextProperties_var(text)->SetFrameType(FrameOblong), S_OK);
    ASSERT_EQ(text->Build(), 0);
    // Infinite starting values make the check below fail if either half circle is missing.
    double right = -HUGE_VAL, left = HUGE_VAL;  // where the half circles begin
    for (const std::vector<QORMathPoint2D>& line : GetElement(text)->Draw().lines) {
      if (line.size() == 2) continue;
      // A half circle that bulges to the right of its first point is the right one: starting at x
      // = 10 with its middle at 13, it sets right to 10.
      const bool isRight = line[line.size() / 2].x > line[0].x;
      (isRight ? right : left) = line[0].x;
    }
    // Equality is allowed: the straight sides then have no length and the frame is a circle.
    EXPECT_GE(right, left - 1e-9) << *lines.begin() << ", " << lines.size() << " lines";
  }
}

// The treatment stands on the line of a roughness symbol, further requirements below it.
TEST_F(FramedWords, StandOnALineAsLongAsTheyAre) {
  const QORISpecObject_var symbol = Make("DrwRough", {"", "1.6", "", "ground and lapped", "2.5", ""});
  QORIDrwAnnotation_var(symbol)->InitPosition(0, 0, 0);
  ASSERT_EQ(symbol->Build(), 0);
  const LegacyTextDrawing drawing = GetElement(symbol)->Draw();
  const std::vector<QORMathPoint2D>& sign = drawing.lines.front();
  // Only the treatment is longer than five characters; 1.6 and 2.5 have three.
  const auto words = std::ranges::find_if(drawing.texts, [](const auto& piece) { return piece.text.GetLength() > 5; });
  ASSERT_TRUE(words != drawing.texts.end());
  EXPECT_GE(sign.back().x, words->start.x + words->width);
}

}  // namespace

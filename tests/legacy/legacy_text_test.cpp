// How large legacy texts stand in their view, and where leaders may start on them.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstring>

#include "host/legacy/frame.h"
#include "host/legacy/text.h"

namespace {

const bool tablesAreFilled = [] {
  for (const char* name : {"UNBWHO", "SPTACT", "SJUSTE", "UVISUA", "USCWHO"})
    LegacyTables::AddParameter(name, LegacyInteger, 1, -1);
  for (const char* name : {"IAFHAU", "UPACLN", "IAFLAR", "UVUWVP"}) LegacyTables::AddParameter(name, LegacyReal, 1, -1);
  LegacyTables::AddParameter("UNMENC2", LegacyInteger, 3, -1);
  LegacyTables::AddParameter("UGRPRG", LegacyInteger, 1, 193);
  LegacyTables::AddParameter("UVUTLF", LegacyInteger, 1, 376);
  LegacyTables::AddParameter("SNMSC2", LegacyInteger, 1, 256);
  return true;
}();

// Characters 2 high in the font of fixed pitch: "AB" is 2 * (0.6 + 0.2 + 0.6) = 2.8 wide, lines are 3 apart.
class LegacyTexts : public testing::Test {
 protected:
  LegacyTexts() {
    Write("UGRPRG  ", 5);
    Write("IAFHAU  ", 2.0);
    Write("UPACLN  ", 3.0);
  }
  ~LegacyTexts() override { LegacyDisplay::Current() = {}; }

  // The type of the argument picks the overload and with it the type to write: a real such as
  // IAFHAU needs 2.0, not 2.
  void Write(const char* name, int value) { legacy->Standard()->Write(name, LegacyInteger, 1, &value); }
  void Write(const char* name, double value) { legacy->Standard()->Write(name, LegacyReal, 1, &value); }
  void WriteFrame(int type) {
    const int frame[3] = {type, 0, 0};
    legacy->Standard()->Write("UNMENC2 ", LegacyInteger, 3, frame);
    Write("UNBWHO  ", type ? 2 : 1);
  }
  // A text takes its parameters from the standard when it is made, so tests must write them before
  // they call this. Its anchor point is (10, 20).
  LegacyText* NewText(int kind, const char* text = "AB") {
    LegacyText* const made = legacy->AddText(kind);
    made->Place(10, 20, 0);
    made->AddText(text, static_cast<int>(std::strlen(text)));
    return made;
  }
  // The corners run from the top left to the right, down and back, with y pointing up. A negative
  // width stands for a mirrored text, whose corners run to the left.
  static void ExpectBox(const LegacyText& text, double left, double top, double width, double height) {
    QORMathPoint2D q[4];
    text.Box(q);
    const QORMathPoint2D expected[] = {
        {left, top}, {left + width, top}, {left + width, top - height}, {left, top - height}};
    for (const int i : {0, 1, 2, 3}) {
      EXPECT_NEAR(expected[i].x, q[i].x, 1e-9) << "corner " << i;
      EXPECT_NEAR(expected[i].y, q[i].y, 1e-9) << "corner " << i;
    }
  }

  const QORIContainer_var container = QORIContainer_var::Adopt(LegacyContainer::Make(nullptr));
  // Found through container, which therefore has to be declared, and so initialised, before it.
  LegacyContainer* const legacy = QORExtensionOf<LegacyContainer>(container);
};

TEST_F(LegacyTexts, StandOnTheirAnchorPointWithTheirFrame) {
  // The circle is the diagonal of the bare text, about 3.44, and 0.5 on each side, while a
  // rectangle leaves 1: 2.8 + 2 = 4.8 by 2 + 2 = 4. Anchors count down the columns, so 1, 5 and 9
  // are top left, middle and bottom right. They refer to the frame, not the text: the oblong, 5.8
  // wide, starts at 10 - 2.9 = 7.1. Balloon and datum feature have a frame even with type 0.
  const double diagonal = std::hypot(2.8, 2.0) + 1;
  const struct {
    const char* what;
    int kind, frame, anchor;
    double left, top, width, height;
  } cases[] = {
      {"top left", 9, 0, 1, 10, 20, 2.8, 2},
      {"bottom left", 9, 0, 3, 10, 22, 2.8, 2},
      {"middle", 9, 0, 5, 8.6, 21, 2.8, 2},
      {"middle right", 15, 0, 8, 7.2, 21, 2.8, 2},
      {"bottom right", 9, 0, 9, 7.2, 22, 2.8, 2},
      {"rectangle", 9, 1, 1, 10, 20, 4.8, 4},
      {"square", 15, 2, 1, 10, 20, 4.8, 4.8},
      {"circle", 9, 3, 1, 10, 20, diagonal, diagonal},
      {"oblong", 9, 10, 5, 7.1, 22, 5.8, 4},
      {"balloon", 14, 0, 5, 10 - diagonal / 2, 20 + diagonal / 2, diagonal, diagonal},
      {"datum feature", 13, 0, 5, 7.6, 22.4, 4.8, 4.8},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WriteFrame(expected.frame);
    Write("SPTACT  ", expected.anchor);
    ExpectBox(*NewText(expected.kind), expected.left, expected.top, expected.width, expected.height);
  }
}

TEST_F(LegacyTexts, GrowByLinesAndSegments) {
  LegacyText* const text = NewText(9);
  text->AddText(1, 1, 1, false, "C", 1);
  ExpectBox(*text, 10, 20, 2.8 + 0.4 + 1.2, 2);
  // A new line. Its 7.6 exceed the 4.4 of the first and set the width; the height is one character
  // and one line distance, 2 + 3 = 5.
  text->AddText(1, 2, 1, true, "ABCDE", 5);
  ExpectBox(*text, 10, 20, 2 * (5 * 0.6 + 4 * 0.2), 5);
  text->AddText(1, 1, 1, true, "between", 7);  // the line below moves down
  text->AddNumber(3, 1, 3, false, 12.5);
  const std::vector<LegacySegment>& segments = text->Segments();
  ASSERT_EQ(5u, segments.size());
  const struct {
    int line;
    const char* bytes;
  } expected[] = {{1, "AB"}, {1, "C"}, {2, "between"}, {3, "12.5"}, {3, "ABCDE"}};
  for (std::size_t i = 0; i < segments.size(); ++i) {
    EXPECT_EQ(expected[i].line, segments[i].line);
    EXPECT_EQ(expected[i].bytes, segments[i].bytes);
  }
  EXPECT_EQ(12, text->IntegerValue(3, 1));
  EXPECT_EQ(0, text->IntegerValue(3, 2));
  EXPECT_EQ(S_OK, text->ReplaceText(3, 1, "x", 1));
  EXPECT_EQ(0, text->IntegerValue(3, 1));
  EXPECT_EQ(E_FAIL, text->ReplaceText(4, 1, "x", 1));
}

TEST_F(LegacyTexts, TakeTheWidthOfTheirGraphismOrOfTheStandard) {
  LegacyGraphism narrow;
  legacy->Standard()->ReadGraphism(5, narrow);
  std::memcpy(narrow.Name, "NARROW          ", 16);
  narrow.GCHASS = 2;
  narrow.GTAUHO = 0.5;
  narrow.GSPICA = 0.1;
  Write("UGRPRG  ", legacy->Standard()->AddGraphism(narrow));
  ExpectBox(*NewText(9), 10, 20, 2 * (0.3 + 0.1 + 0.3), 2);
  Write("UVUTLF  ", 2);
  // The standard now overrules the narrow graphism, which is still selected. The normal width is 3
  // / 3.5 of the height; twice that makes a letter 1.2 instead of 0.6 of the height, and without a
  // gap two of them take 2 * 2.4 = 4.8.
  Write("IAFLAR  ", 3.0 / 3.5 * 2.0 * 2);  // twice the normal width
  Write("UVUWVP  ", 0.0);
  ExpectBox(*NewText(9), 10, 20, 2 * (1.2 + 1.2), 2);
}

TEST_F(LegacyTexts, FollowTheDisplay) {
  LegacyText* const text = NewText(9);
  // The text is not made anew: its box follows the display at each call. At scale 2 its size on
  // the sheet takes half as much in the view, 2.8 / 2 = 1.4.
  LegacyDisplay::Current().scale = 2;
  ExpectBox(*text, 10, 20, 1.4, 1);
  LegacyDisplay::Current().diagonal[0] = -1;
  ExpectBox(*text, 10, 20, -1.4, 1);
  LegacyDisplay::Current() = {0.0, 0.5, {1, 1, 1}};  // no scale counts as 1, the view's angle turns nothing
  ExpectBox(*text, 10, 20, 2.8, 2);
  text->SetAngle(QORPIBY2);
  QORMathPoint2D q[4];
  text->Box(q);
  EXPECT_NEAR(10, q[1].x, 1e-9);
  EXPECT_NEAR(22.8, q[1].y, 1e-9);
  EXPECT_NEAR(12, q[3].x, 1e-9);
  EXPECT_NEAR(20, q[3].y, 1e-9);
}

TEST_F(LegacyTexts, StackTheBoxesOfAToleranceFrame) {
  LegacyText* const frame = legacy->AddText(LegacyText::ToleranceFrame);
  frame->Place(10, 20, 0);
  ExpectBox(*frame, 10, 20, 0, 0);
  frame->AddBox(1, 1, 1, 1, 12, "", 0);    // characteristic: 4
  frame->AddBox(2, 1, 2, 2, 3, "0.1", 3);  // 4.4, and 2 each for margin, diameter sign and modifier
  frame->AddBox(3, 2, 1, 1, 0, "A", 1);    // 1.2 and the margin
  // The rows are 4 high. The first is 14.4 wide, the second only 1.2 + 2 = 3.2, so it adds height
  // but no width.
  ExpectBox(*frame, 10, 20, 4 + 4.4 + 6, 8);
}

TEST_F(LegacyTexts, PlaceTheTextsOfARoughnessSymbolFreely) {
  LegacyText* const symbol = NewText(9, " ");
  symbol->SetVariant(17);
  // The offsets place the lower left corner and count from the anchor point, not from the text
  // before. AB fills x 15 to 17.8 and y 23 to 25; A starts at x = 6 and reaches down to 19.
  // Together that is 11.8 by 6 with the top left at (6, 25).
  symbol->PlaceNext(5, 3);
  symbol->AddText(1, 1, 1, false, "AB", 2);
  symbol->PlaceNext(-4, -1);
  symbol->AddText(1, 2, 1, false, "A", 1);
  ExpectBox(*symbol, 6, 25, 4 + 5 + 2.8, 6);
}

TEST_F(LegacyTexts, OfferLeadersThePointsOfTheirFrame) {
  // Frames offer their corners and the middles between them, a bare text just the middles of its
  // left and right side. The flag has one tip at (15.8, 18) where the rectangle has three points.
  // Codes count the points from 1 in this order.
  const struct {
    const char* what;
    int frame;
    std::vector<QORMathPoint2D> points;
  } cases[] = {
      {"none", 0, {{10, 19}, {12.8, 19}}},
      {"rectangle", 1, {{10, 20}, {12.4, 20}, {14.8, 20}, {10, 18}, {14.8, 18}, {10, 16}, {12.4, 16}, {14.8, 16}}},
      {"triangle", 6, {{10, 14}, {11.9, 17}, {13.8, 20}, {15.7, 17}, {17.6, 14}, {13.8, 14}}},
      {"right flag", 7, {{10, 20}, {11.9, 20}, {13.8, 20}, {10, 18}, {15.8, 18}, {10, 16}, {11.9, 16}, {13.8, 16}}},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WriteFrame(expected.frame);
    const LegacyText* const text = NewText(9);
    QORMathPoint2D points[92];
    int codes[92];
    ASSERT_EQ(static_cast<int>(expected.points.size()), text->AnchorPoints(points, codes, 92));
    for (std::size_t i = 0; i < expected.points.size(); ++i) {
      EXPECT_NEAR(expected.points[i].x, points[i].x, 1e-9) << i;
      EXPECT_NEAR(expected.points[i].y, points[i].y, 1e-9) << i;
      EXPECT_EQ(static_cast<int>(i) + 1, codes[i]);
    }
    EXPECT_EQ(1, text->AnchorPoints(points, codes, 1));
  }
}

TEST_F(LegacyTexts, KeepTheParametersOfTheirKind) {
  Write("SNMSC2  ", 12);
  Write("SJUSTE  ", 3);
  WriteFrame(5);
  LegacyText* const text = NewText(9);
  LegacyText* const datum = NewText(LegacyText::DatumFeature);
  // Comes after both texts are made and must not reach them: the plain one keeps its 3. A datum
  // feature answers 0 for this parameter.
  Write("SJUSTE  ", 1);
  EXPECT_EQ(3, text->ParameterValue("SJUSTE  "));
  EXPECT_EQ(5, text->ParameterValue("UNMENC2 "));
  EXPECT_EQ(0, datum->ParameterValue("SJUSTE  "));
  text->SetParameter("SPTACT  ", 6);
  text->SetParameter("UNMENC2 ", 1);  // only anchor and justification change
  EXPECT_EQ(6, text->ParameterValue("SPTACT  "));
  EXPECT_EQ(5, text->ParameterValue("UNMENC2 "));

  // Setting the second leader first makes the list two long. A leader of the datum feature takes
  // its symbol from SNMSC2, 12 here, while that of the plain text gets 0.
  for (LegacyText* leading : {text, datum}) leading->SetLeader(2, 1, {{0, 0}, {5, 5}}, 4, {1, 2}, {3, 4});
  ASSERT_EQ(2u, datum->Leaders().size());
  EXPECT_EQ(0, text->Leaders()[1].symbol);
  EXPECT_EQ(12, datum->Leaders()[1].symbol);
  datum->SetLeaderSymbol(2, 8);
  EXPECT_EQ(8, datum->Leaders()[1].symbol);
}

TEST(LegacyFrames, StandFreeOfTextsOfAnySize) {
  for (const int type :
       {LegacyRectangle, LegacySquare, LegacyCircle, LegacyDiamond, LegacyTriangle, LegacyRightFlag, LegacyOblong})
    for (const double width : {3.0, 10.0, 30.0})
      for (const double height : {3.5, 8.0, 13.0, 30.0}) {  // of one line, and of several
        const LegacyFrame frame(type, width, height, 1.75);
        double nearest = HUGE_VAL;
        for (const std::vector<QORMathPoint2D>& line : frame.Lines())
          for (std::size_t i = 1; i < line.size(); ++i)
            for (double part = 0; part <= 1; part += 1.0 / 64) {
              const QORMathPoint2D point = line[i - 1] + part * (line[i] - line[i - 1]);
              // Measured from the corner of the text area. The largest of the four differences
              // tells how far the point lies outside, negative within: for a text of 3 by 3.5 the
              // point (-0.5, 1) gives 0.5. The smallest over the points tried must stay above 0,
              // so that the frame does not touch the text.
              const double x = point.x - frame.content.x, y = point.y - frame.content.y;
              nearest = std::min(nearest, std::max({-x, x - width, -y, y - height}));
            }
        EXPECT_GT(nearest, 0) << "type " << type << " around " << width << " x " << height;
      }
}

}  // namespace

// Sizes of symbols and frames in the standard, where leaders start on a frame, and line thicknesses.
#include <gtest/gtest.h>

#include <cmath>

#include "host/drawing/records.h"
#include "host/drawing/visualization.h"
#include "host/math/math2d.h"
#include "host/standard/services.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwDimThicknessConverter.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"
#include "tests/annotation_symbols/filled_standard.h"

namespace {

using Services = QORTextBasicServices;

TEST(SymbolNames, AreThoseOfStandards) {
  // Goes from each symbol to its name and back. Symbols without a name of their own are called
  // "Automatic", so they come back as SymAutomatic.
  for (int symbol = SymNone; symbol <= SymDoubleFilledArrow; ++symbol) {
    QORUnicodeString name;
    int found = 0;
    EXPECT_EQ(Services::GetEnumFromSymbolType(symbol, name), S_OK);
    EXPECT_EQ(Services::GetSymbolTypeFromStandard(name, found), S_OK);
    EXPECT_EQ(found, name == "Automatic" ? SymAutomatic : symbol) << name.ConvertToChar();
  }
  QORUnicodeString name;
  // The name is spelled with one m, and a lookup in the standard depends on that spelling.
  Services::GetEnumFromSymbolType(SymSymmetricArrow, name);
  EXPECT_EQ(name, "SymetricArrow");
}

using StandardSizes = StandardTest;

TEST_F(StandardSizes, OfSymbolsAreReadFromTheirPlaces) {
  // Angles are stored as the full opening and returned as half of it: 30 gives 15 and 40 gives 20.
  // The two zeros stand for sizes that can't be used, for which the defaults 2 and 15 are
  // expected.
  Add({"DressUp.Symbols.SimpleArrow.Length:float:3", "DressUp.Symbols.SimpleArrow.Angle:float:30",
       "DressUp.Symbols.Triangle.Length:float:4", "DressUp.Symbols.Cross.Length:float:0",
       "DressUp.Symbols.ClosedArrow.Angle:float:0", "Dimension.SYMBArrowSide:float:5",
       "Dimension.SYMBArrowAngle:float:40"});
  constexpr bool DressUp = true, Dimension = false;
  const float cos15 = std::cos(15 * QORDegreeToRadian), cos30 = std::cos(30 * QORDegreeToRadian);
  // In mode 1 the dress-up arrow's length is measured along its axis, 3 * cos 15°, in mode 2 along
  // its side, 3. The dimension's side of 5 is returned as it is in mode 1. A triangle gives its
  // height, 4 * cos 30°. The double arrow takes the dimension's sizes in version 180, but not yet
  // in 170.
  const struct {
    int version, symbol;
    bool isDressUp;
    int mode;
    float length, angle;
  } cases[] = {{280, SymSimpleArrow, DressUp, 1, 3 * cos15, 15},
               {280, SymSimpleArrow, DressUp, 2, 3, 15},
               {280, SymSimpleArrow, Dimension, 1, 5, 20},
               {280, SymTriangle, DressUp, 0, 4 * cos30, 15},
               {280, SymCross, DressUp, 0, 2, 15},
               {280, SymClosedArrow, DressUp, 2, 2, 15},
               {180, SymDoubleArrow, Dimension, 0, 5, 20},
               {170, SymDoubleArrow, Dimension, 0, 2, 15},
               {280, SymSlash, Dimension, 0, 2, 15},
               {280, SymAutomatic, DressUp, 0, 2, 15}};
  for (const auto& expected : cases) {
    SCOPED_TRACE(testing::Message() << expected.symbol << (expected.isDressUp ? " dress-up " : " ") << expected.mode);
    Fill("ISO", expected.version);
    float length = 0, angle = 0;
    Services::GetSymbolStandard(note, expected.symbol, length, angle, expected.isDressUp, expected.mode);
    EXPECT_FLOAT_EQ(length, expected.length);
    EXPECT_FLOAT_EQ(angle, expected.angle);
  }
  float length = 0, angle = 0;
  // Without an element there is no standard to ask, so the default 2 comes back and not the 3 from
  // above.
  Services::GetSymbolStandard(nullptr, SymSimpleArrow, length, angle, DressUp, 1);
  EXPECT_EQ(length, 2);
}

TEST_F(StandardSizes, AreThoseOfTheStandardWithThisName) {
  QORIDftStandard_var(standard)->SetStandardName(u"Workshop");
  EXPECT_EQ(QORAnnViewContAccessTool::GetDrwStandardName(note), "Workshop");
  EXPECT_EQ(QORAnnViewContAccessTool::GetDrwStandardName(nullptr), "");
}

TEST_F(StandardSizes, OfFramesAreFoundByTheirType) {
  Add({"Frames"});
  // The wanted record is the second one, so a search that took the first record or counted places
  // would find the wrong radius.
  AddRecord("Frames", {"Name:string:A", "Type:int:9", "Radius:float:20", "Behavior:int:1"});
  AddRecord("Frames", {"Name:string:B", "Type:int:4", "Radius:float:7", "Behavior:int:2"});
  QORDrwFrameData frame;
  frame.Length = 99;
  // 54 is the standard's own type 4, as these types are shifted by 50. The 51 below would need a
  // record with type 1, and a built-in type such as FrameCircle has no record here.
  EXPECT_EQ(Services::GetFrameStandard(note, static_cast<QORDrwFrameType>(54), frame), S_OK);
  EXPECT_EQ(frame.Type, 54);
  EXPECT_EQ(frame.Radius, 7);
  EXPECT_EQ(frame.Behavior, 2);
  EXPECT_EQ(frame.Length, 99) << "which the standard doesn't say";
  EXPECT_EQ(Services::GetFrameStandard(note, static_cast<QORDrwFrameType>(51), frame), E_FAIL);
  EXPECT_EQ(Services::GetFrameStandard(note, FrameCircle, frame), E_FAIL);
}

TEST_F(StandardSizes, OfLinesTurnIntoPens) {
  const float second = QORGetMMThickness(2, 1), fifth = QORGetMMThickness(5, 1);
  QORDrwDimThicknessConverter converter;
  EXPECT_EQ(converter.ConvertThickness(fifth), 5);
  EXPECT_EQ(converter.ConvertThickness(QORGetMMThickness(1, 1)), 1) << "the first of the pens of this width";
  // No pen comes near this width; 0 says so, since pens count from 1.
  EXPECT_EQ(converter.ConvertThickness(3e8f), 0);

  converter.RefreshDatas(note, nullptr);
  EXPECT_EQ(converter.ConvertThickness(second), 2) << "the standard defines none";
  Add({"LineThickness.mm"});
  for (const char* width : {"0.5", "1.5", "2.6"})
    tree.AddValueWithPath(QORUnicodeString("Root.LineThickness.mm::float:") + width + ":0", -1);
  converter.RefreshDatas(note, nullptr);
  // 2.5 isn't in the list. The third width, 2.6, is only 0.1 away, the second a whole 1.0.
  EXPECT_EQ(converter.ConvertThickness(2.5f), 3) << "as the standard says";
}

// Works on a frame around a box from (0, 0) to (40, 20). The lists hold plain pointers, so whoever
// fills one has to delete its points.
class FrameAnchors : public testing::Test {
 protected:
  ~FrameAnchors() override { DeleteAll(box); }
  static void DeleteAll(const QORListPtrQORMathPoint2D& points) {
    // One test appends a null pointer to the box, which delete accepts.
    for (const QORMathPoint2D* point : points) delete point;
  }
  // Copies the points before deleting them, so that a test can stop at a failed assertion without
  // leaking.
  static std::vector<QORMathPoint2D> Of(int frameType, int sideFlag = 0) {
    QORListPtrQORMathPoint2D points;
    Services::GetListOfLAP(0, 40, 0, 20, points, frameType, sideFlag);
    std::vector<QORMathPoint2D> copies;
    for (const QORMathPoint2D* point : points) copies.push_back(*point);
    DeleteAll(points);
    return copies;
  }
  // The number goes in and out: 0 asks for the nearest point, a valid number for that very point,
  // and the returned one tells which was taken. Anchor and other stay in the fixture, also between
  // calls.
  int Nearest(QORMathPoint2D position, int frameType, int number = 0, int sideFlag = 0, int oppositeFlag = 0) {
    Services::GetNearestAnchorPoint(anchor, other, number, position, box, frameType, directions, distances, sideFlag,
                                    oppositeFlag);
    return number;
  }

  QORListPtrQORMathPoint2D box = {new QORMathPoint2D(0, 0), new QORMathPoint2D(40, 20)};
  QORListPtrQORMathDirection2D* directions = nullptr;
  QORRawColldouble* distances = nullptr;
  QORMathPoint2D anchor, other;
};

TEST_F(FrameAnchors, LieOnTheFrame) {
  const double diagonal = 20 * std::sqrt(0.5);
  // The points follow from the box. The right flag takes 8 of the width, so its top edge runs from
  // 0 to 32 with the middle at 16. The circle has radius 20 around (20, 10). The ellipse has half
  // axes 20 and 10, so at x = 10 it is 10 * sqrt(1 - 0.25) = sqrt(75) above the centre.
  const struct {
    int frameType, sideFlag;
    std::size_t count;
    QORMathPoint2D first, second;
  } cases[] = {{FrameRectangle, 0, 8, {0, 20}, {20, 20}},
               {FrameRightFlag, 0, 8, {0, 20}, {16, 20}},
               {FrameLeftOblong, 0, 8, {10, 20}, {25, 20}},
               {FrameBothFlag, 0, 8, {8, 20}, {20, 20}},
               {FrameOblong, 0, 8, {10, 20}, {20, 20}},
               {FrameCircle, 0, 8, {0, 10}, {20 - diagonal, 10 + diagonal}},
               {FrameNota, 0, 8, {0, 10}, {10, 15}},
               {FrameEllipse, 0, 8, {0, 10}, {10, 10 + std::sqrt(75)}},
               {FrameTriangle, 0, 6, {0, 0}, {10, 10}},
               {FrameSticking, 0, 2, {20 / 2.228575 * 0.30357, 20 / 2.228575}, {40, 20 / 2.228575}},
               {FrameNone, 0, 2, {0, 0}, {40, 0}},
               {FrameNone, 1, 2, {-2, 10}, {42, 10}},
               {FrameParallelogram, 1, 2, {-2, 10}, {42, 10}},
               {-FrameDiamond, 0, 2, {0, 10}, {40, 10}},
               {-FrameSquare, 1, 2, {0, 0}, {40, 0}},
               {-FrameScoredRectangle, 1, 2, {0, 10}, {40, 10}}};
  for (const auto& [frameType, sideFlag, count, first, second] : cases) {
    SCOPED_TRACE(frameType);
    const std::vector<QORMathPoint2D> points = Of(frameType, sideFlag);
    // Has to stop here on failure, because the next lines read two points.
    ASSERT_EQ(points.size(), count);
    EXPECT_LT(points[0].DistanceTo(first), 1e-5);
    EXPECT_LT(points[1].DistanceTo(second), 1e-5);
  }
}

TEST_F(FrameAnchors, AreChosenByNumberOrDistance) {
  EXPECT_EQ(Nearest({50, 21}, FrameRectangle), 3);
  EXPECT_EQ(anchor, QORMathPoint2D(40, 20));
  EXPECT_EQ(other, anchor);
  EXPECT_EQ(Nearest({50, 21}, FrameRectangle, 6), 6);
  EXPECT_EQ(anchor, QORMathPoint2D(0, 0));
  EXPECT_EQ(Nearest({50, 21}, FrameRectangle, 9), 3) << "there are eight";
  // (20, 20) and (20, 0) are both 10 away, and they are numbers 2 and 7.
  EXPECT_EQ(Nearest({20, 10}, FrameRectangle), 7) << "the later one of two equally near";

  EXPECT_EQ(Nearest({-5, 0}, FrameNone), 1);
  EXPECT_EQ(other, QORMathPoint2D(40, 0)) << "the opposite one";
  // With the side flag the other point is no longer the opposite end but the anchor itself.
  Nearest({-5, 0}, FrameNone, 0, 1);
  EXPECT_EQ(other, anchor);
  Nearest({-5, 0}, -FrameCircle, 0, 0, 1);
  EXPECT_EQ(other, QORMathPoint2D(40, 10));

  const QORMathDirection2D up(0, 1);
  // The list wants pointers to non-const. The direction is a local variable, which the fixture
  // doesn't delete.
  QORListPtrQORMathDirection2D ups = {const_cast<QORMathDirection2D*>(&up)};
  QORRawColldouble offsets = {3};
  directions = &ups;
  distances = &offsets;
  // The first point, (0, 20), is pushed 3 along its direction. The lists have one entry, so point
  // 2 stays in place.
  Nearest({0, 0}, FrameRectangle, 1);
  EXPECT_EQ(anchor, QORMathPoint2D(0, 23));
  Nearest({0, 0}, FrameRectangle, 2);
  EXPECT_EQ(anchor, QORMathPoint2D(20, 20)) << "without a distance of its own";

  box.Append(nullptr);
  // Nothing is computed: the number comes back as it went in, and the anchor is still that of the
  // call before.
  EXPECT_EQ(Nearest({0, 0}, FrameRectangle, 5), 5);
  EXPECT_EQ(anchor, QORMathPoint2D(20, 20)) << "a box of three points is none";
}

}  // namespace

// Sections, details and breaks of generated views, and products in them.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "host/drawing/visualization.h"
#include "host/features/copy_paste.h"
#include "host/features/link_services.h"
#include "host/modeler/geometry.h"
#include "tests/views/plate.h"

namespace {

// The ends of all lines of a view, sorted: "x y - x y", the lower end first.
std::vector<std::string> LinesOf(const QORIView_var& view) {
  std::vector<std::string> lines;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    // Points have no curve and are left out. The address of x stands for both coordinates, as y
    // follows it.
    const IDMCurve2D_var curve = item;
    QORMathPoint2D start, end;
    if (!curve || FAILED(curve->GetEndPoints(&start.x, &end.x))) continue;
    // Makes the text independent of the direction in which a curve runs. A full circle has the
    // same point twice: with radius 6 around (25, 30) it reads "31 30 - 31 30".
    if (std::pair(end.x, end.y) < std::pair(start.x, start.y)) std::swap(start, end);
    char text[80];
    // Adding 0.0 turns a negative zero into a plain one, which would otherwise be printed as "-0"
    // and not match.
    const auto round = [](double value) { return std::round(value * 100) / 100 + 0.0; };
    std::snprintf(text, sizeof text, "%g %g - %g %g", round(start.x), round(start.y), round(end.x), round(end.y));
    lines.emplace_back(text);
  }
  // Sorted as text, not by number: "100 0" comes before "19 0", and a minus sign before any digit.
  // Expected lists have to be written in this order.
  std::sort(lines.begin(), lines.end());
  return lines;
}

using Lines = std::vector<std::string>;

}  // namespace

TEST(SectionView, ShowsWhereTheProfileCutsTheFaces) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
  // Two points, x and y each: a straight cut at y = 30 through the middle of both holes. The left
  // one, with radius 6 around x = 25, gives walls at 19 and 31; the right one, with radius 10
  // around 70, gives walls at 60 and 80.
  const double ends[] = {-5, 30, 105, 30};
  const QORISpecObject_var cut = profile->CreateLine(ends, ends + 2);
  EXPECT_EQ(Sheet::Update(view), 0);
  const Lines expected{"0 0 - 0 10",   "0 0 - 19 0",   "0 10 - 19 10", "100 0 - 100 10",
                       "19 0 - 19 10", "31 0 - 31 10", "31 0 - 60 0",  "31 10 - 60 10",
                       "60 0 - 60 10", "80 0 - 100 0", "80 0 - 80 10", "80 10 - 100 10"};
  EXPECT_EQ(LinesOf(view), expected);

  QORIDrawItem_var wall;  // of the left hole, on its left
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    QORISpecObject_var element;
    int flag = 1;
    // Each line of a section has to lead back to the profile line that made it, and to the one
    // face that was cut there.
    EXPECT_EQ(item->GetGeneratingElement(element, flag), S_OK);
    EXPECT_EQ(element, cut);
    EXPECT_EQ(flag, 1);
    QORListPtrQORFace faces;
    item->GetFaces(faces);
    ASSERT_EQ(faces.Size(), 1);
    const QORPCurve_var line = item->GetGeometry();
    if (line->EvalUV(line->GetLimits().GetLow()).x == 19 && line->EvalUV(line->GetLimits().GetHigh()).x == 19) {
      wall = item;
      EXPECT_EQ(item->GetFeature(), plate.left);
    }
  }
  ASSERT_TRUE(wall);

  // The cut moves off the middle of the hole, and the hole grows: each wall stays on its side.
  Plate::SetDiameter(plate.left, 20);
  // The cut is now 6 off the middle of a hole with radius 10, so half the chord is the root of 10²
  // - 6², which is 8, and the left wall belongs at 25 - 8 = 17. It is read from the item found
  // before the change: had the two walls swapped their items, it would give 33.
  const double newEnds[] = {-5, 36, 105, 36};
  QORSketchServices::SetLine(cut, newEnds, newEnds + 2);
  EXPECT_EQ(Sheet::Update(view), 0);
  const QORPCurve_var line = wall->GetGeometry();
  EXPECT_NEAR(line->EvalUV(line->GetLimits().GetLow()).x, 17, 1e-6);
}

// Along the way in which it leans, which is another one for each hole of a row that follows a curve.
TEST(SectionView, ShowsBothWallsOfALeaningHole) {
  for (const int degrees : {0, 40, 124, 152, 188, 212, 216, 224, 232}) {
    const double angle = degrees * QORDegreeToRadian, lean = 10 * QORDegreeToRadian, below = 10;
    const QORMathVector out(std::cos(angle), std::sin(angle), 0), up(0, 0, 1);
    QORDocument* part = QORPartBuilder::CreatePart("Disc");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
    QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 40}, 10);
    // The hole starts 10 below the disc, and so far back that its axis passes the lower side at
    // exactly 20 from the centre. At the upper side, 10 higher, it has moved on by 10 * tan(10°) =
    // 1.76. Along the cut, half the diameter of 5 becomes 2.5 / cos(10°) = 2.54, hence the walls
    // from 17.46 to 19.22 and from 22.54 to 24.3.
    QORPartBuilder::AddHole(tool, QORMathPoint() + (20 - below * std::tan(lean)) * out - below * up,
                            out * std::sin(lean) + up * std::cos(lean), 5, 40);
    const Sheet sheet;
    // The plane turns along with the hole, so the expected lines are the same for every angle.
    const QORIView_var view = sheet.Show(QORPartBuilder::GetRoot(part), QORMathPlane({0, 0, 0}, out, up));
    const double ends[] = {-50, 0, 50, 0};
    QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(ends, ends + 2);
    EXPECT_EQ(Sheet::Update(view), 0);
    const Lines expected{"-40 0 - -40 10",    "-40 0 - 17.46 0", "-40 10 - 19.22 10", "17.46 0 - 19.22 10",
                         "22.54 0 - 24.3 10", "22.54 0 - 40 0",  "24.3 10 - 40 10",   "40 0 - 40 10"};
    EXPECT_EQ(LinesOf(view), expected) << degrees;
  }
}

TEST(SectionView, UnfoldsAProfileWithSeveralLines) {
  const Plate plate;
  const Sheet sheet;
  // The first line is parallel to the view and keeps its place from -5 to 50. The second goes
  // straight away from the viewer and is turned into the sheet at 50: the plate ends at y = 60, 30
  // further on, and so at 80 in the view. The bend itself leaves no line.
  constexpr double corners[] = {-5, 30, 50, 30, 50, 70};  // through the left hole, then to the far side
  const Lines expected{"0 0 - 0 10",  "0 0 - 19 0",    "0 10 - 19 10", "19 0 - 19 10",  "31 0 - 31 10",
                       "31 0 - 50 0", "31 10 - 50 10", "50 0 - 80 0",  "50 10 - 80 10", "80 0 - 80 10"};
  // The line that is parallel to the view has to stay in place whether it is drawn first or
  // second. The far side is also drawn towards the bend in one case and away from it in the other.
  for (const bool isFarSideFirst : {false, true}) {
    SCOPED_TRACE(isFarSideFirst);
    const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Front());
    const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
    if (isFarSideFirst) profile->CreateLine(corners + 4, corners + 2);
    profile->CreateLine(corners, corners + 2);
    if (!isFarSideFirst) profile->CreateLine(corners + 2, corners + 4);
    EXPECT_EQ(Sheet::Update(view), 0);
    EXPECT_EQ(LinesOf(view), expected);
  }
}

TEST(SectionView, ShowsTrueLengthsWhereAllLinesOfItsProfileLean) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
  // No line is parallel to the view here, so none can keep its place. The section is laid out from
  // the left end of the profile instead: x = 10 becomes 0, the bend is at 50 and the right end at
  // 100. The lines pass the holes at distances of 15 and 12, more than the radii of 6 and 10, so
  // there are no walls.
  constexpr double corners[] = {10, 0, 50, 30, 90, 0};  // both 50 long
  profile->CreateLine(corners + 4, corners + 2);
  profile->CreateLine(corners, corners + 2);
  EXPECT_EQ(Sheet::Update(view), 0);
  EXPECT_EQ(LinesOf(view),
            (Lines{"0 0 - 0 10", "0 0 - 50 0", "0 10 - 50 10", "100 0 - 100 10", "50 0 - 100 0", "50 10 - 100 10"}));
}

TEST(SectionView, StaysUprightWhereAStepIsTakenOutOfItsProfile) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
  // Nothing connects the two lines: between x = 40 and 50 the view stays empty, and the right part
  // isn't moved up to the left one. At y = 36 the right hole is cut 6 off its middle, from 70 - 8
  // = 62 to 78. The right line is drawn from right to left, which must not mirror its part.
  constexpr double left[] = {-5, 30, 40, 30}, right[] = {105, 36, 50, 36};
  profile->CreateLine(left, left + 2);
  profile->CreateLine(right, right + 2);
  EXPECT_EQ(Sheet::Update(view), 0);
  const Lines expected{"0 0 - 0 10",   "0 0 - 19 0",   "0 10 - 19 10",  "100 0 - 100 10", "19 0 - 19 10",
                       "31 0 - 31 10", "31 0 - 40 0",  "31 10 - 40 10", "50 0 - 62 0",    "50 10 - 62 10",
                       "62 0 - 62 10", "78 0 - 100 0", "78 0 - 78 10",  "78 10 - 100 10"};
  EXPECT_EQ(LinesOf(view), expected);
}

TEST(SectionView, CutsTheSameInWhateverOrderAndDirectionItsProfileIsDrawn) {
  const Plate plate;
  const Sheet sheet;
  using Line = std::array<double, 4>;
  // Two lines with a step from y = 30 to 36 at x = 50, and the same two drawn backwards. The step
  // itself isn't drawn, yet the outline is divided there, so that "31 0 - 50 0" and "50 0 - 62 0"
  // remain two lines.
  constexpr Line left{-5, 30, 50, 30}, right{50, 36, 105, 36}, fromMiddle{50, 30, -5, 30}, fromRight{105, 36, 50, 36};
  const Lines expected{"0 0 - 0 10",   "0 0 - 19 0",   "0 10 - 19 10",  "100 0 - 100 10", "19 0 - 19 10",
                       "31 0 - 31 10", "31 0 - 50 0",  "31 10 - 50 10", "50 0 - 62 0",    "50 10 - 62 10",
                       "62 0 - 62 10", "78 0 - 100 0", "78 0 - 78 10",  "78 10 - 100 10"};
  for (const auto& [first, second] : {std::pair(left, right), std::pair(right, left), std::pair(left, fromRight),
                                      std::pair(fromRight, fromMiddle), std::pair(fromMiddle, right)}) {
    SCOPED_TRACE(testing::Message() << "from " << first[0] << " to " << first[2] << ", then from " << second[0]);
    const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Front());
    const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
    // Start and end are the two halves of the array, which holds x and y of each point in a row.
    for (const Line& line : {first, second}) profile->CreateLine(&line[0], &line[2]);
    EXPECT_EQ(Sheet::Update(view), 0);
    EXPECT_EQ(LinesOf(view), expected);
  }
}

TEST(DetailView, KeepsWhatLiesInsideItsProfile) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORI2DWFFactory_var draw = top;
  // The circle reaches from 10 to 40 and from 15 to 45, so it holds the left hole and no outer
  // edge of the plate. The two lines aren't closed; what counts is the rectangle that they span,
  // from (0, 0) to (50, 30).
  const QORMathPoint2D centre(25, 30), corner, below(50, 0), right(50, 30);
  for (const auto& profile :
       {QORListValQORBaseUnknown_var{draw->CreateCircle(&centre.x, 15)},
        QORListValQORBaseUnknown_var{draw->CreateLine(&corner.x, &below.x), draw->CreateLine(&below.x, &right.x)}}) {
    const QORIView_var detail = sheet.Show(plate.GetRoot(), Sheet::Top());
    QORDrawingServices::MakeDetail(detail, profile);
    EXPECT_EQ(Sheet::Update(detail), 0);
    const bool isRound = profile.Size() == 1;
    // Everything appears twice, for the upper and the lower side of the plate. The rectangle ends
    // at y = 30, right through the middle of the hole, so that half of each rim is left, from 19
    // to 31.
    const Lines whole{"31 30 - 31 30", "31 30 - 31 30"};
    const Lines cut{"0 0 - 0 30", "0 0 - 0 30", "0 0 - 50 0", "0 0 - 50 0", "19 30 - 31 30", "19 30 - 31 30"};
    EXPECT_EQ(LinesOf(detail), isRound ? whole : cut);
  }
}

// The view that its profile is drawn in stays behind.
TEST(DetailView, KeepsItsProfileWhereItIsCopied) {
  const Plate plate;
  const Sheet sheet, other;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top()),
                     detail = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORMathPoint2D centre(25, 30);
  const QORISpecObject_var circle = QORI2DWFFactory_var(top)->CreateCircle(&centre.x, 15);
  QORSketchServices::AddPoints(circle);
  QORDrawingServices::MakeDetail(detail, {circle});
  std::vector<QORIView_var> copies;
  // One copy goes to the sheet of the original, one to another sheet. Only the detail is copied,
  // so each copy has to bring a profile element of its own.
  for (const Sheet* each : {&sheet, &other}) {
    ASSERT_EQ(QORClipboard::Copy({detail}), S_OK);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(each->sheet);
    ASSERT_EQ(pasted.Size(), 1);
    copies.emplace_back(pasted[1]);
    QORListValQORBaseUnknown_var profile;
    copies.back()->GetGenerationData()->GetDetail()->GetProfile(profile);
    ASSERT_EQ(profile.Size(), 1);
    EXPECT_EQ(QORIGraphicProperties_var(profile[1])->GetShowMode(), 0) << "nobody drew it there";
  }
  const auto expect = [&](const Lines& lines, const char* when) {
    for (const QORIView_var& copy : copies) {
      // A copy that went away with its closed drawing can't be updated and is passed over.
      if (copy->IsNull()) continue;
      EXPECT_EQ(Sheet::Update(copy), 0) << when;
      EXPECT_EQ(LinesOf(copy), lines) << when;
    }
  };
  const Lines rims{"31 30 - 31 30", "31 30 - 31 30"};
  expect(rims, "copied");
  // Moves the original circle far away from the plate. A copy that still referred to it would now
  // be empty.
  QORSketchServices::Transform(circle, QORMathTransformation2D({}, {200, 0}));
  expect(rims, "when the circle of the original was moved");
  QORILinkableObject_var(sheet.drawing)->GetDocument()->Close();
  // With the hole at 26, its rims start at 26 + 6 = 32. So the remaining copy still follows the
  // part, and not just the lines that it was pasted with.
  Plate::MoveHole(plate.left, 26, 30);
  expect({"32 30 - 32 30", "32 30 - 32 30"}, "when the drawing of the original is closed");
}

TEST(DetailView, ShowsNoMoreWhenItsProfileIsGone) {
  const Plate plate;
  const Sheet sheet;
  // A single line spans a rectangle as its diagonal, here from (-5, -5) to (50, 40). Like the
  // circle, it holds the whole left hole and leaves out the right one.
  const QORMathPoint2D centre(25, 30), corner(-5, -5), opposite(50, 40);
  for (const bool isRound : {true, false}) {
    const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top()),
                       detail = sheet.Show(plate.GetRoot(), Sheet::Top());
    const QORI2DWFFactory_var draw = top;
    QORDrawingServices::MakeDetail(
        detail, {isRound ? draw->CreateCircle(&centre.x, 15) : draw->CreateLine(&corner.x, &opposite.x)});
    EXPECT_EQ(Sheet::Update(detail), 0);
    const Lines lines = LinesOf(detail);
    // The profile was drawn in this view and goes with it. The detail must keep its limits all the
    // same, rather than grow to the whole plate.
    QORDeleteFeature(top);
    EXPECT_EQ(Sheet::Update(detail), 0);
    EXPECT_EQ(LinesOf(detail), lines);
    // Equal lines alone could also mean that the detail is frozen. Moving the hole away and back
    // shows that it is still computed from the part.
    Plate::MoveHole(plate.left, 26, 30);
    EXPECT_EQ(Sheet::Update(detail), 0);
    EXPECT_NE(LinesOf(detail), lines) << "it follows the part";
    Plate::MoveHole(plate.left, 25, 30);
    EXPECT_EQ(Sheet::Update(detail), 0);
    EXPECT_EQ(LinesOf(detail), lines);
  }
}

TEST(BrokenView, TakesOutStripsAndMovesTheRestTogether) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // The strip from 35 to 55 is 20 wide. Moving what lies right of it by -18 leaves a gap of 2: the
  // cut end at 55 comes to 37, the wall at 60 to 42 and the end of the plate at 100 to 82.
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {35, 0}, {55, 0}, 0, -18), S_OK);
  EXPECT_EQ(Sheet::Update(view), 0);
  const Lines lines = LinesOf(view);
  const auto has = [&lines](const char* line) { return std::count(lines.begin(), lines.end(), line) > 0; };
  EXPECT_TRUE(has("0 0 - 35 0"));
  EXPECT_TRUE(has("37 0 - 82 0"));
  EXPECT_TRUE(has("19 0 - 19 10"));  // the left hole stays, the right one comes nearer
  EXPECT_TRUE(has("42 0 - 42 10"));
  EXPECT_FALSE(has("0 0 - 100 0"));
}

// Of a roller for paper, 0.5 mm thicker in the middle than at its ends: over its whole length its outline turns by less
// than a tenth of a degree.
TEST(BrokenView, ShowsTheSlightlyCurvedOutlineOfARoller) {
  QORDocument* const document = QORPartBuilder::CreatePart("Roller");
  // The profile is given as radius and length: 300 at both ends, 300.5 in the middle at 1600. An
  // outline taken for a straight line would show 300 everywhere.
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}},
                           {0, 0, 1, 300, 0, 2, 300.5, 1600, 300, 3200, 1, 0, 3200}, QOR2PI);
  const Sheet sheet;
  const QORIProduct_var root = QORPartBuilder::GetRoot(document);
  const QORIView_var broken = sheet.Show(root, Sheet::Front()), detail = sheet.Show(root, Sheet::Front());
  // The strip is 1600 wide and the rest moves by -1500, so a gap of 100 stays: 2400 comes to 900,
  // and the end at 3200 to 1700. The two cuts lie at equal distances from the middle, 800, and
  // there the radius is 300.5 - 0.125, rounded to 300.38.
  ASSERT_EQ(QORDrawingServices::AddBreak(broken, {800, 0}, {2400, 0}, 0, -1500), S_OK);
  const QORMathPoint2D end(0, 300);
  // The circle around the upper corner keeps 100 of the end face, from 200 to 300, and 100 of the
  // outline, which has risen by 0.06 there.
  QORDrawingServices::MakeDetail(detail, {QORI2DWFFactory_var(broken)->CreateCircle(&end.x, 100)});
  EXPECT_EQ(Sheet::Update(broken), 0);
  EXPECT_EQ(Sheet::Update(detail), 0);
  EXPECT_EQ(LinesOf(broken), (Lines{"0 -300 - 0 300", "0 -300 - 800 -300.38", "0 300 - 800 300.38",
                                    "1700 -300 - 1700 300", "900 -300.38 - 1700 -300", "900 300.38 - 1700 300"}));
  EXPECT_EQ(LinesOf(detail), (Lines{"0 200 - 0 300", "0 300 - 100 300.06"}));
}

// A shaft of 45 along the x axis, with a hole of 8 across it at 60. Seen from the front, the rims of the hole run from
// 56 to 64 and stand on the sheet at their ends, right where a view may end or be broken.
TEST(CrossHole, KeepsItsRimsInViewsThatEndThere) {
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}}, {0, 0, 1, 22.5, 0, 1, 22.5, 100, 1, 0, 100},
                           QOR2PI);
  QORPartBuilder::AddHole(tool, {60, 0, 30}, {0, 0, -1}, 8, 60);
  const Sheet sheet;
  const auto show = [&] { return sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front()); };
  const auto listRims = [](const QORIView_var& view) {  // by their middles
    std::vector<std::string> rims;
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORPCurve_var curve = item->GetGeometry();
      // Leaves out points and straight outlines, so that only the curved rims of the hole are
      // listed.
      if (!curve || QORPLine_var(curve)) continue;
      const QORCrvLimits limits = curve->GetLimits();
      const QORMathPoint2D middle = curve->EvalUV(0.5 * (limits.GetLow() + limits.GetHigh()));
      rims.push_back(QORNumText("%.2f ", middle.x) + QORNumText("%.2f", middle.y));
    }
    // Sorted as text, so the rim below, with its minus sign, comes before the one above.
    std::ranges::sort(rims);
    return rims;
  };
  const std::string above = "60.00 22.14", below = "60.00 -22.14";  // the root of 22.5² - 4²
  // A view of its own that only holds the profile lines of the details.
  const QORI2DWFFactory_var draw = show();
  // At 64.5 the limit is just beyond the rims, at 64.0 exactly on their ends, where rounding could
  // drop them.
  for (const double end : {64.5, 64.0}) {
    SCOPED_TRACE(end);
    const QORIView_var detail = show(), broken = show();
    // Spans the rectangle from y = 0 to 40, so the detail shows the upper rim only. The break has
    // no limit in height and keeps both.
    const QORMathPoint2D corner(50, 0), foot(end, 0), top(end, 40);
    QORDrawingServices::MakeDetail(detail, {draw->CreateLine(&corner.x, &foot.x), draw->CreateLine(&foot.x, &top.x)});
    EXPECT_EQ(Sheet::Update(detail), 0);
    EXPECT_EQ(listRims(detail), Lines{above});
    QORDrawingServices::AddBreak(broken, {end, 0}, {90, 0}, 0, 0);
    EXPECT_EQ(Sheet::Update(broken), 0);
    EXPECT_EQ(listRims(broken), (Lines{below, above}));
  }
}

TEST(ProductView, ShowsEachInstanceWhereItStands) {
  const Plate plate;
  const Sheet sheet;
  QORDocument* assembly = QORProductBuilder::CreateProduct("Assembly");
  const QORIProduct_var root = QORProductBuilder::GetRoot(assembly);
  const auto at = [](double x) { return QORMathTransformation({}, {x, 0, 0}); };
  const QORIProduct_var first = QORProductBuilder::AddInstance(root, plate.document, at(0));
  const QORIProduct_var second = QORProductBuilder::AddInstance(root, plate.document, at(200));
  const QORIView_var view = sheet.Show(root, Sheet::Front());
  // Reads the lines anew with each call, since the view changes between the checks.
  const auto contains = [&view](const char* line) {
    const Lines lines = LinesOf(view);
    return std::find(lines.begin(), lines.end(), line) != lines.end();
  };
  EXPECT_TRUE(contains("19 0 - 19 10"));
  EXPECT_TRUE(contains("219 0 - 219 10"));
  // Both instances show the same part, so half of all items belong to each. The list is kept to
  // the end, to check that its items outlive the changes below.
  const std::unique_ptr<QORListValQORIDrawItem_var> ofSecond(Sheet::HlrOf(view)->GetItemsOfProduct(second));
  const int all = Sheet::ItemsOf(view).Size();
  EXPECT_EQ(2 * ofSecond->Size(), all);
  QORRawCollint path;
  (*ofSecond)[1]->GetPath(path);
  EXPECT_EQ(path.Size(), 2);
  int stamp;
  EXPECT_EQ(view->GetGenerationData()->GetProductStamp(second, &stamp), S_OK);

  // With the part closed the instances are still there, and their lines too.
  plate.document->Close();
  // While the part is closed, an update leaves the lines at 219 although the instance has moved.
  // They come to 319 with the first update after the part is loaded, and in the same items.
  QORProductBuilder::Move(second, at(300));
  EXPECT_EQ(Sheet::Update(view), 0);
  EXPECT_TRUE(contains("219 0 - 219 10"));
  plate.document->Load();
  EXPECT_EQ(Sheet::Update(view), 0);
  EXPECT_TRUE(contains("319 0 - 319 10"));
  EXPECT_FALSE(contains("219 0 - 219 10"));
  EXPECT_FALSE((*ofSecond)[1]->IsNull());

  QORProductBuilder::RemoveInstance(first);
  EXPECT_EQ(Sheet::Update(view), 0);
  EXPECT_EQ(2 * Sheet::ItemsOf(view).Size(), all);
  EXPECT_FALSE((*ofSecond)[1]->IsNull());
}

TEST(ProductView, ShowsTheLinesOfOnePartWhileAnotherIsClosed) {
  const Plate open, closed;
  const Sheet sheet;
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var shown = QORProductBuilder::AddInstance(root, open.document);
  QORProductBuilder::AddInstance(root, closed.document, {{}, {0, 0, 10}});
  const QORIView_var view = sheet.Show(root, Sheet::Top());
  // No update follows, so the items of the part that stays open have to be found in the view as it
  // was made.
  closed.document->Close();
  const QORListValQORBaseUnknown_var faces = open.GetBody()->ListFaces();
  for (const QORBaseUnknown_var& face : faces)
    for (int time = 0; time < 2; ++time) {
      QORListValQORIDrawItem_var lines;
      Sheet::HlrOf(view)->GetItemsOfCell(face, shown, lines);
      EXPECT_GT(lines.Size(), 0);
    }
}

TEST(HiddenCells, LeaveTheViewWithTheNextUpdate) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIHlrView_var hlr = Sheet::HlrOf(view);
  const int all = Sheet::ItemsOf(view).Size();
  const QORIDrawItem_var item = Sheet::ItemsOf(view)[3];
  const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
  ASSERT_TRUE(edges);
  // Held apart from its item, which is gone after the update while the edge is still needed to
  // show it again.
  const QORCell_var edge = (*edges)[1];
  hlr->SetCellHidden(edge, plate.GetRoot(), 1);
  // Hiding only takes a note; the items change with the update.
  EXPECT_EQ(Sheet::ItemsOf(view).Size(), all);
  Sheet::Update(view);
  EXPECT_EQ(Sheet::ItemsOf(view).Size(), all - 1);
  EXPECT_TRUE(Sheet::IsGone(item));
  hlr->SetCellHidden(edge, plate.GetRoot(), 0);
  Sheet::Update(view);
  EXPECT_EQ(Sheet::ItemsOf(view).Size(), all);
}

// A drawing that was loaded without its assembly can't tell yet which component an item belongs to.
TEST(ProductView, KnowsTheItemsOfEachComponentOnceItsAssemblyIsLoaded) {
  const Plate plate;
  const Sheet sheet;
  QORDocument* const assembly = QORProductBuilder::CreateProduct("Assembly");
  const QORIProduct_var root = QORProductBuilder::GetRoot(assembly);
  const QORIProduct_var components[] = {QORProductBuilder::AddInstance(root, plate.document),
                                        QORProductBuilder::AddInstance(root, plate.document, {{}, {200, 0, 0}})};
  const QORIView_var view = sheet.Show(root, Sheet::Top());
  const auto count = [&view](const QORIProduct_var& product) {
    return std::unique_ptr<QORListValQORIDrawItem_var>(Sheet::HlrOf(view)->GetItemsOfProduct(product))->Size();
  };
  const int each = count(components[0]);
  EXPECT_GT(each, 0);
  QORDocument* const drawing = QORILinkableObject_var(sheet.GetContainer())->GetDocument();
  drawing->Close();
  assembly->Close();
  drawing->Load();
  // The assembly is loaded after this without any update of the view, so the items must find their
  // components when they are asked for, and the empty answer given here must not stick.
  EXPECT_EQ(count(components[0]), 0);
  assembly->Load();
  for (const QORIProduct_var& component : components) EXPECT_EQ(count(component), each);
}

TEST(HiddenCells, StayHiddenWhenAnotherComponentIsGoneOrTheirPartWasClosed) {
  const Plate plate;
  const Sheet sheet;
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  std::vector<QORIProduct_var> components;
  for (const double x : {0, 200, 400})
    components.push_back(QORProductBuilder::AddInstance(root, plate.document, {{}, {x, 0, 0}}));
  const QORIView_var view = sheet.Show(root, Sheet::Top());
  const QORIHlrView_var hlr = Sheet::HlrOf(view);
  const auto count = [&](const QORIProduct_var& component) {
    return std::unique_ptr<QORListValQORIDrawItem_var>(hlr->GetItemsOfProduct(component))->Size();
  };
  const int all = count(components[2]);
  const QORListValQORBaseUnknown_var edges = plate.GetBody()->ListEdges();
  // The third component stays whole. It shows whether the notes move on to a wrong component once
  // the first is removed.
  for (int i : {0, 1})
    for (int edge : {1, 2}) hlr->SetCellHidden(edges[edge], components[i], 1);
  Sheet::Update(view);
  EXPECT_EQ(count(components[1]), all - 2);
  QORProductBuilder::RemoveInstance(components[0]);
  Sheet::Update(view);
  EXPECT_EQ(count(components[1]), all - 2);
  EXPECT_EQ(count(components[2]), all);
  plate.document->Close();
  plate.document->Load();
  Sheet::Update(view);
  EXPECT_EQ(count(components[1]), all - 2);
  // The edges are listed again, as those from before belong to the body that was closed. One of
  // two is shown again, hence one less than all.
  hlr->SetCellHidden(plate.GetBody()->ListEdges()[1], components[1], 0);
  Sheet::Update(view);
  EXPECT_EQ(count(components[1]), all - 1);
}

TEST(HiddenCells, StayHiddenInEachRevisionOfTheirPart) {
  for (const bool isInAssembly : {true, false}) {
    SCOPED_TRACE(isInAssembly ? "in an assembly" : "alone");
    const Plate plate, lacking, next;
    QORDeleteFeature(lacking.left);
    Plate::SetDiameter(next.left, 16);
    const Sheet sheet;
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                          instance = QORProductBuilder::AddInstance(root, plate.document);
    const QORIView_var view = sheet.Show(isInAssembly ? root : plate.GetRoot(), Sheet::Top());
    const int all = Sheet::ItemsOf(view).Size();
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORPCircle_var circle = item->GetGeometry();
      // Only the left hole has a radius of 6, so this finds its upper and its lower rim.
      if (!circle || circle->GetRadius() != 6) continue;
      const std::unique_ptr<QORListPtrQOREdge> rims(item->GetEdges());
      Sheet::HlrOf(view)->SetCellHidden((*rims)[1], item->GetProduct(), 1);
    }
    // With a diameter of 16 the rims are other circles but have to stay hidden. The part without
    // the hole has two lines less anyway; what matters is that the next revision, where the hole
    // is back, still hides them.
    for (const Plate* part : {&plate, &next, &lacking, &next, &plate}) {
      const QORIProduct_var shown = part->GetRoot();
      // In an assembly the instance gets another part; alone, the links of the drawing are moved
      // to the document of the other part.
      if (isInAssembly)
        QORFields(instance).SetObject("Reference", shown);
      else
        QORMoveLinksToDocument(sheet.GetContainer(), part->document->GetDocId());
      Sheet::Update(view);
      EXPECT_EQ(Sheet::ItemsOf(view).Size(), all - 2) << "without both rims of the hole";
    }
  }
}

TEST(HiddenCells, AreShownAgainWhenTheirPartOrTheDrawingWasClosedMeanwhile) {
  const Plate first, second;
  const Sheet sheet;
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        a = QORProductBuilder::AddInstance(root, first.document),
                        b = QORProductBuilder::AddInstance(root, second.document, {{}, {200, 0, 0}});
  const QORIView_var view = sheet.Show(root, Sheet::Top());
  const QORIHlrView_var hlr = Sheet::HlrOf(view);
  const auto hide = [&](const Plate& plate, const QORIProduct_var& component, int hidden) {
    // Fetched with each call, because the edges of a part that was closed and loaded again have to
    // be taken from its new body.
    const QORListValQORBaseUnknown_var edges = plate.GetBody()->ListEdges();
    hlr->SetCellHidden(edges[1], component, hidden);
  };
  // Updates first, since a change of what is hidden shows only then. Both plates are alike, so the
  // number for one holds for the other.
  const auto count = [&](const QORIProduct_var& component) {
    Sheet::Update(view);
    return std::unique_ptr<QORListValQORIDrawItem_var>(hlr->GetItemsOfProduct(component))->Size();
  };
  const int all = count(a);
  hide(first, a, 1);
  EXPECT_EQ(count(a), all - 1);
  first.document->Close();
  // Takes a note while the other part is closed. The note on that part must survive this in a form
  // that can still be taken back after loading.
  hide(second, b, 1);
  first.document->Load();
  hide(first, a, 0);
  EXPECT_EQ(count(a), all);
  EXPECT_EQ(count(b), all - 1);

  QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
  drawing->Close();
  hide(second, b, 0);  // does nothing, and is no hindrance later
  drawing->Load();
  EXPECT_EQ(count(b), all - 1);
  hide(second, b, 0);
  EXPECT_EQ(count(b), all);
}

// Dimensions of a part's chamfers.
#include <array>
#include <cmath>

#include "host/drawing/records.h"
#include "host/features/feature.h"
#include "host/features/undo.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"
#include "tests/standard_scene.h"

namespace {

// Places from which both ends of the bevel are as near, or one lies straight ahead.
TEST_F(PartDimension, OfAChamferMayStandAnywhere) {
  // The bevel runs from (100, 60 - height) to (90, 60). Its leg along the upper edge stays 10
  // while the other is 10, 6 or 17, so it is tried at 45 degrees, flatter and steeper.
  for (const double height : {10, 6, 17}) {
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 60 - height, 1, 90, 60, 1, 0, 60});
    Sheet::Update(view);
    // Both are kept as points. The square one is the bevel turned by a quarter, as -10 * height +
    // height * 10 is 0, and it leads away from the plate.
    const QORMathPoint2D start(100, 60 - height), bevel(-10, height), square(height, 10);
    for (const double along : {0.0, 0.5, 1.0})
      for (const double beside : {-5, 0, 5}) {
        // Subtracting the origin turns a point into a vector that can be scaled. The place lies at
        // an end or the middle of the bevel, on it or five bevel lengths to either side: at height
        // 10, half along and 5 beside is (95, 55) + 5 * (10, 10) = (145, 105).
        const QORMathPoint2D place = start + along * (bevel - QORMathPoint2D()) + beside * (square - QORMathPoint2D());
        SCOPED_TRACE(testing::Message() << height << " high, at " << place.x << ' ' << place.y);
        const QORMathPoint2D middle = start + 0.5 * (bevel - QORMathPoint2D());
        // Only that a dimension comes about is asked here, for one edge and then for both; the
        // values are left to the other tests.
        EXPECT_TRUE(Create(DrwDimChamfer, {{middle}, {{100, 20}}}, place));
        EXPECT_TRUE(Create(DrwDimChamfer, {{middle}, {{50, 60}}, {{100, 20}}}, place));
      }
  }
}

// Placed beside the normal of the bevel, its arrow stands where the bevel would go on: a line leads there.
TEST_F(PartDimension, OfAChamferIsLedToFromTheBevel) {
  ASSERT_EQ(ImportStandard(sheet), S_OK);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 50, 1, 90, 60, 1, 0, 60});
  Sheet::Update(view);
  // The lower end of the bevel is the origin for what follows: a negative distance onwards lies on
  // the bevel, a positive one beyond its end.
  const QORMathPoint2D corner(100, 50);
  const QORMathDirection2D onwards(1, -1), outwards(1, 1);
  for (const double beside : {-7.0, 0.5, 1.5, 2.5, 10.0}) {
    SCOPED_TRACE(beside);
    // The place is 12 off the line of the bevel, so that its foot on that line is the corner moved
    // by beside alone. That foot is where the tip is expected.
    const QORIDrwDimDimensionMdl_var made =
        Create(DrwDimChamfer, {{{95, 55}}, {{50, 60}}, {{100, 20}}}, corner + beside * onwards + 12 * outwards);
    ASSERT_TRUE(made);
    const LegacyDimensionLayout& layout = GetLayout(made);
    ASSERT_EQ(layout.symbols.size(), 1u);
    EXPECT_NEAR(layout.symbols[0].tip.DistanceTo(corner + beside * onwards), 0, 1e-6);
    // This must stop the test when it fails, since the lines below read the first extension line.
    // At -7 the tip is on the bevel itself and needs none.
    ASSERT_EQ(layout.extensionLines.size(), beside > 0 ? 1u : 0u);
    if (beside < 0) continue;
    constexpr double gap = 2;
    // The line may begin up to 2 past the corner, but not past the tip: for 0.5 it has to begin
    // within 0.5, for 10 within 2.
    EXPECT_LE((layout.extensionLines[0].p1 - corner) * onwards, std::min(gap, beside) + 1e-6);
    // Its far end has to reach the tip at least; going farther is allowed.
    EXPECT_GE((layout.extensionLines[0].p2 - corner) * onwards, beside - 1e-6);
  }
}

// The bevel from (100, 40) to (70, 60) has unequal legs, 30 and 20, so that the value tells which
// edge it was taken along. The edge picked right after the bevel decides: the upper one gives 30,
// the right one 20.
TEST_F(PartDimension, MeasuresAChamferFromItsEdge) {
  QORDocument* const document = QORPartBuilder::CreatePart("Wedge");
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(),
                         {0, 0, 1, 100, 0, 1, 100, 40, 1, 70, 60, 1, 0, 60}, 10);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const Pick bevel{{85, 50}}, upper{{30, 60}}, right{{100, 20}};
  const QORIDrwDimDimension_var alongUpper = Create(DrwDimChamfer, {bevel, upper, right}, {110, 80}),
                                alongRight = Create(DrwDimChamfer, {bevel, right, upper}, {110, 80});
  ASSERT_TRUE(alongUpper && alongRight);
  EXPECT_NEAR(alongUpper->GetValue()->GetValue(), 30, 1e-9);
  EXPECT_NEAR(alongRight->GetValue()->GetValue(), 20, 1e-9);
}

// The very same one, made anew, and its left hand.
TEST_F(PartDimension, OfAChamferIsInEachPartOfItsShape) {
  // Each call makes a new document, so the dimensions can't rely on meeting the same elements
  // again. With side -1 the x values change sign, which mirrors the wedge and also reverses the
  // sense in which its outline runs.
  const auto makeWedge = [](int side) {
    QORDocument* const document = QORPartBuilder::CreatePart("Wedge");
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(),
                           {0, 0, 1, side * 100.0, 0, 1, side * 100.0, 40, 1, side * 70.0, 60, 1, 0, 60}, 10);
    return document;
  };
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Frame")),
                        instance = QORProductBuilder::AddInstance(root, makeWedge(1));
  view = sheet.Show(root, Sheet::Top());
  const Pick bevel{{85, 50}}, upper{{30, 60}}, right{{100, 20}};
  const QORIDrwDimDimension_var alongUpper = Create(DrwDimChamfer, {bevel, upper, right}, {110, 80}),
                                alongRight = Create(DrwDimChamfer, {bevel, right, upper}, {110, 80});
  // First comes an equal wedge from another document, then the mirrored one, then the right hand
  // again. The legs are 30 and 20 in each of them.
  for (const int side : {1, -1, 1}) {
    const QORIProduct_var wedge = QORPartBuilder::GetRoot(makeWedge(side));
    // The instance stays and only what it refers to is exchanged, so the view and its dimensions
    // live on.
    QORFields(instance).SetObject("Reference", wedge);
    Expect(alongUpper, 30);
    Expect(alongRight, 20);
  }
}

// From above, the edges of the lower face lie behind those of the upper one. The block parts only the latter.
TEST_F(PartDimension, OfAChamferIsOfOneCornerWhicheverLinesWerePicked) {
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 50, 1, 90, 60, 1, 0, 60});
  AddBox({10, 0}, {20, 60}, 10, 15);
  Sheet::Update(view);
  // Gathers every line of the view that passes through the point, not just the one that a single
  // pick would find. The type is asked first because only lines are to be measured for their
  // distance.
  const auto listPicks = [this](const QORMathPoint2D& point) {
    std::vector<ItemPick> picks;
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (drawn.GetGeometryType() == d2Line && drawn.GetObject()->DistanceWithPoint(point) < 1e-6)
        picks.push_back({item, point});
    }
    return picks;
  };
  const std::vector<ItemPick> bevels = listPicks({95, 55}), uppers = listPicks({50, 60}), rights = listPicks({100, 20});
  // Two lines at each of the three places give 2 * 2 * 2 combinations. With fewer, the loops below
  // would try less than the test is about.
  ASSERT_EQ(bevels.size() * uppers.size() * rights.size(), 8u);
  std::vector<QORIDrwDimDimension_var> made;
  for (const ItemPick& bevel : bevels)
    for (const ItemPick& upper : uppers)
      for (const ItemPick& right : rights)
        made.push_back(CreateDimension(view, DrwDimChamfer, {bevel, upper, right}, {110, 80}));
  const double tilt = 0.5;
  // Tilting the view moves the two faces apart in the drawing, so lines that lay on each other no
  // longer do. The measured leg runs along x: about x it is seen in full, about y it shrinks to 10
  // * cos(0.5), about 8.78.
  const QORMathPlane aboutX({}, {1, 0, 0}, {0, std::cos(tilt), std::sin(tilt)}),
      aboutY({}, {std::cos(tilt), 0, std::sin(tilt)}, {0, 1, 0});
  for (const auto& [plane, length] : {std::pair(Sheet::Top(), 10.0), {aboutX, 10.0}, {aboutY, 10 * std::cos(tilt)}}) {
    view->GetGenerationData()->SetPlane(plane);
    // All eight must agree, whether their lines came from one face or from both.
    for (const QORIDrwDimDimension_var& each : made) Expect(each, length);
  }
}

// A side view shows the bevel level with the edge that its angle is measured to.
TEST_F(PartDimension, OfAChamferTellsItsSizeWhileThatIsSeenFromTheSide) {
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 50, 1, 90, 60, 1, 0, 60});
  Sheet::Update(view);
  const QORIDrwDimDimension_var made = Create(DrwDimChamfer, {{{95, 55}}, {{50, 60}}, {{100, 20}}}, {110, 80});
  const QORIDftDimChamfer_var chamfer = made;
  ASSERT_TRUE(chamfer);
  // A lost chamfer is marked but goes on telling the sizes it had last, both through its own
  // interface and as the value of the dimension.
  const auto expectLost = [&](const std::pair<double, double>& expected) {
    EXPECT_TRUE(IsMarked(made));
    std::pair<double, double> values;
    chamfer->GetChamferValues(&values.first, &values.second);
    EXPECT_NEAR(values.first, expected.first, 1e-6);
    EXPECT_NEAR(values.second, expected.second, 1e-6);
    EXPECT_NEAR(made->GetValue()->GetValue(), expected.first, 1e-6);
  };
  // The update belongs to the same transaction as the new plane, so that undoing takes back what
  // the update did to the dimension as well.
  QORUndoManager::Begin();
  view->GetGenerationData()->SetPlane(Sheet::Front());
  Sheet::Update(view);
  QORUndoManager::Commit();
  expectLost({10, 10});
  ASSERT_EQ(QORUndoManager::Undo(), S_OK);
  Expect(made, 10);
  ASSERT_EQ(QORUndoManager::Redo(), S_OK);
  expectLost({10, 10});
  // The format is changed while the chamfer is lost. The kept sizes must be told in the new one:
  // legs of 10 and 10 give an angle of QORPI / 4, beside the length 10.
  chamfer->SetChamferValFormat(ChfAngleLength);
  Sheet::Update(view);
  expectLost({QORPI / 4, 10});
}

// Inside it would be taken for something of the plate.
TEST_F(PartDimension, OfAChamferKeepsItsDraggedValueOutsideAsItsPartTurns) {
  ASSERT_EQ(ImportStandard(sheet), S_OK);
  const QORMathPoint2D middle(50, 30), bevel(95, 55);
  const QORMath2x2Matrix mirror({-1, 0}, {0, 1});
  QORIDrwDimDimension_var chamfer;
  // Each turn starts from the original corners, so they don't add up. The half turn takes the
  // middle of the bevel from (95, 55) to (5, 5), the mirror takes it to (5, 55).
  for (const QORMath2x2Matrix& turn : {QORMath2x2Matrix(), QORMath2x2Matrix::Rotation(QORPI), mirror}) {
    std::vector<QORMathPoint2D> corners = {{0, 0}, {100, 0}, {100, 50}, {90, 60}, {0, 60}};
    for (QORMathPoint2D& corner : corners) corner = middle + turn * (corner - middle);
    QORFields(plate.pad).SetReals("Profile", JoinCorners(corners));
    Sheet::Update(view);
    // Made in the first pass only, while the outline still fits the picked points. The offset set
    // here has to last through the later passes.
    if (!chamfer) {
      chamfer = Create(DrwDimChamfer, {{bevel}, {{50, 60}}, {{100, 20}}}, {110, 70});
      ASSERT_TRUE(chamfer);
      chamfer->GetValue()->SetOffset(8, 0);
    }
    QORUpdateContainer(sheet.GetContainer());
    const LegacyTextPiece& value = GetLayout(chamfer).texts.at(0);
    // The middle of the text, half its width on from where it starts.
    const QORMathPoint2D place = value.start + value.width / 2 * value.direction;
    // The direction out of the plate is turned along with the bevel, so a positive product means
    // outside in each pass.
    EXPECT_GT((place - (middle + turn * (bevel - middle))) * (turn * QORMathVector2D(1, 1)), 0);
  }
}

// Its outline gets another side beside the bevel, up to which that is smaller than up to the former one.
TEST_F(PartDimension, OfAChamferIsMarkedOnceItsEdgeIsAnotherOne) {
  const std::vector<double> outline{0, 0, 1, 100, 0, 1, 100, 50, 1, 90, 60, 1, 0, 60};
  QORFields(plate.pad).SetReals("Profile", outline);
  Sheet::Update(view);
  const Pick bevel{{95, 55}}, upper{{50, 60}}, right{{100, 20}};
  const QORIDrwDimDimension_var fromBoth = Create(DrwDimChamfer, {bevel, upper, right}, {110, 80}),
                                fromUpper = Create(DrwDimChamfer, {bevel, upper}, {110, 80}),
                                fromRight = Create(DrwDimChamfer, {bevel, right}, {110, 80});
  // In the first case the bevel ends at (98, 52), beside a new side at x = 98, while the right one
  // has moved to 110. From the upper edge it measures 98 - 90 = 8. In the second the new side is
  // at y = 55, and from the right edge it measures 55 - 47 = 8.
  const struct {
    const char* what;
    std::vector<double> outline;
    QORIDrwDimDimension_var kept, lost;
  } cases[] = {
      {"below", {0, 0, 1, 110, 0, 1, 110, 48, 1, 98, 48, 1, 98, 52, 1, 90, 60, 1, 0, 60}, fromUpper, fromRight},
      {"above", {0, 0, 1, 100, 0, 1, 100, 47, 1, 92, 55, 1, 70, 55, 1, 70, 60, 1, 0, 60}, fromRight, fromUpper}};
  for (const auto& [what, changed, kept, lost] : cases) {
    SCOPED_TRACE(what);
    QORFields(plate.pad).SetReals("Profile", changed);
    Expect(kept, 8);
    // The one from both edges is lost in either case, as it needs the edge that was replaced.
    for (const QORIDrwDimDimension_var& each : {fromBoth, lost}) EXPECT_TRUE(IsMarked(each));
    // Being marked is not final: with the former outline all three find their edges again. This
    // also sets up the next case.
    QORFields(plate.pad).SetReals("Profile", outline);
    for (const QORIDrwDimDimension_var& each : {fromBoth, fromUpper, fromRight}) Expect(each, 10);
  }
}

// Cut by a feature of its own. The next revision has a pin there, and the chamfer at the end of that.
TEST_F(PartDimension, OfAChamferIsBackWithTheRevisionThatHasItsEdge) {
  // In this plane the first number of a profile is the radius and the second the place along x.
  // The second feature takes off a triangle whose slope crosses the given radius 5 before the end:
  // for 20 and 50 it runs from (15, 50) to (25, 40) and meets radius 20 at 45.
  const auto makeShaft = [](const QORRawColldouble& profile, double radius, double length) {
    QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const QORMathPlane plane({0, 0, 0}, {0, 1, 0}, {1, 0, 0});
    QORPartBuilder::AddShaft(tool, plane, profile, QOR2PI);
    QORPartBuilder::AddShaft(tool, plane, {radius - 5, length, 1, radius + 5, length - 10, 1, radius + 5, length},
                             QOR2PI, 1);
    return document;
  };
  // With the pin, the shoulder at 50 has no bevel, and one of the same size sits at 65 instead.
  QORDocument *const plain = makeShaft({0, 0, 1, 20, 0, 1, 20, 50, 1, 0, 50}, 20, 50),
                     *const withPin = makeShaft({0, 0, 1, 20, 0, 1, 20, 50, 1, 12, 50, 1, 12, 65, 1, 0, 65}, 12, 65);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Frame")),
                        instance = QORProductBuilder::AddInstance(root, plain);
  view = sheet.Show(root, QORMathPlane());
  const QORIDrwDimDimension_var chamfer = Create(DrwDimChamfer, {{{47.5, 17.5}}, {{20, 20}}, {{50, 10}}}, {60, 30});
  Expect(chamfer, 5);
  const auto show = [&](QORDocument* revision) {
    const QORIProduct_var part = QORPartBuilder::GetRoot(revision);
    QORFields(instance).SetObject("Reference", part);
    QORUpdateContainer(sheet.GetContainer());
  };
  show(withPin);
  // The equal chamfer on the pin must not be taken for the lost one.
  EXPECT_TRUE(IsMarked(chamfer));
  show(plain);
  Expect(chamfer, 5);
}

// From both edges, and from either alone: what is left of the bevel is smaller, and may have got another edge beside
// it.
class ChamferOfACorner : public PartDimension {
 protected:
  // Stands in a list of sizes for a dimension that should be marked, since no real size there is
  // 0.
  static constexpr double Marked = 0;
  using Sizes = std::array<double, 3>;

  // The order in which these are made, from both edges, the first, the second, is the order of the
  // sizes in ExpectWith. It has to run once before that.
  void Measure(const Pick& bevel, const Pick& first, const Pick& second) {
    for (const std::vector<Pick>& picks : {std::vector{bevel, first, second}, {bevel, first}, {bevel, second}})
      chamfers_.push_back(Create(DrwDimChamfer, picks, {110, 80}));
  }
  // The cut already exists when this is called. It is deleted at the end and the whole size
  // expected again, so that cuts don't add up from one call to the next.
  void ExpectWith(const QORISpecObject_var& cut, const char* what, const Sizes& sizes, double whole) const {
    SCOPED_TRACE(what);
    QORUpdateContainer(sheet.GetContainer());
    for (std::size_t i = 0; i < sizes.size(); ++i) {
      const bool isMarked = IsMarked(chamfers_[i]);
      EXPECT_EQ(isMarked, sizes[i] == Marked) << i;
      // A marked one keeps the value of the uncut bevel.
      EXPECT_NEAR(chamfers_[i]->GetValue()->GetValue(), isMarked ? whole : sizes[i], 1e-6) << i;
    }
    QORDeleteFeature(cut);
    for (const QORIDrwDimDimension_var& each : chamfers_) Expect(each, whole);
  }

 private:
  std::vector<QORIDrwDimDimension_var> chamfers_;
};

TEST_F(ChamferOfACorner, IsThatOfAPlateUnlessItIsCutAway) {
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 50, 1, 90, 60, 1, 0, 60});
  Sheet::Update(view);
  Measure({{95, 55}}, {{50, 60}}, {{100, 20}});
  // The box starts at half the thickness, so the bevel stays whole in the lower half.
  ExpectWith(AddBox({95, 40}, {105, 65}, 5, 11, 1), "half as deep", {10, 10, 10}, 10);
  ExpectWith(AddBox({94, 54}, {96, 65}, -1, 11, 1), "a notch in the bevel", {10, 10, 10}, 10);
  // What is left runs from (90, 60) to (95, 55): 5 along the upper edge. The side at x = 95 is the
  // cut's, not the picked one.
  ExpectWith(AddBox({95, 40}, {105, 65}, -1, 11, 1), "its lower end", {Marked, 5, Marked}, 10);
  // Here it runs from (92, 58) to (100, 50), which is 8 along the right edge, and the upper edge
  // beside it is the cut's.
  ExpectWith(AddBox({80, 58}, {105, 65}, -1, 11, 1), "its upper end", {Marked, Marked, 8}, 10);
  // The box also takes the tip of the bevel, down to (91, 59). The upper edge still goes on left
  // of x = 60, and up to its line the size remains 10.
  ExpectWith(AddBox({60, 58}, {91, 65}, -1, 11, 1), "a notch in its upper edge", {10, 10, 10}, 10);
}

TEST_F(ChamferOfACorner, IsThatOfAShaftUnlessItIsTurnedOff) {
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  const auto turn = [&tool](const QORRawColldouble& profile, int remove) {
    return QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}}, profile, QOR2PI, remove);
  };
  turn({0, 0, 1, 20, 0, 1, 20, 45, 1, 15, 50, 1, 0, 50}, 0);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  Measure({{47.5, 17.5}}, {{20, 20}}, {{50, 10}});
  ExpectWith(turn({0, 30, 1, 12, 30, 1, 12, 51, 1, 0, 51}, 1), "a bore", {5, 5, 5}, 5);
  // The bevel is left between radius 20 and 18, 2 along the side. Its end face is now the shoulder
  // at 47.
  ExpectWith(turn({12, 47, 1, 30, 47, 1, 30, 51, 1, 12, 51}, 1), "a pin", {Marked, 2, Marked}, 5);
  // The groove takes the bevel up to 46, where its radius is 19. From the end alone 19 - 15 = 4 is
  // left, while the side before the groove still gives 5.
  ExpectWith(turn({18, 40, 1, 30, 40, 1, 30, 46, 1, 18, 46}, 1), "a groove", {5, 5, 4}, 5);
}

}  // namespace

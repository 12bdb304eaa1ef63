// What a view no longer shows has no size there, and what it shows isn't hidden.
#include <algorithm>
#include <cmath>

#include "host/features/fields.h"
#include "host/features/undo.h"
#include "host/runtime/system.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "tests/creation/part_scene.h"

namespace {

// The name is returned as a std::string so that it can be searched for in the lines of the log.
std::string NameOf(const QORISpecObject_var& feature) { return feature->GetName().ConvertToChar(); }

class ShownHole : public PartDimension {
 protected:
  // The cut runs along y = 30 from x = -10 to 110, past both sides of the plate. It acts on the
  // current view, so view has to be set before this is called.
  void CutThroughHoles() { Sheet::Cut(view, {-10, 30, 110, 30}); }
  // Each pick gives a point on the wall of a hole but asks for its axis. The left hole has its
  // centre at x = 25 and a radius of 6, which puts its wall at 19.
  const Pick leftAxis{{19, 4}, AnnPickAxis}, rightAxis{{60, 4}, AnnPickAxis};
};

TEST_F(ShownHole, HasNoMeasuresInASectionThatDoesNotCutItAnyMore) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  CutThroughHoles();
  const struct {
    const char* what;
    QORIDrwDimDimension_var dimension;
  } dimensions[] = {{"from the side to its axis", Create(DrwDimDistance, {{{0, 4}}, leftAxis}, {12, -20})},
                    {"from axis to axis", Create(DrwDimDistance, {leftAxis, rightAxis}, {40, -20})},
                    {"from the side to its wall", Create(DrwDimDistance, {{{0, 4}}, {{19, 4}}}, {12, -30})},
                    {"its diameter", Create(DrwDimDiameterCylinder, {{{19, 4}}}, {25, 20})}};
  // A null dimension ends the test here, because the loops below dereference each of them.
  for (const auto& [what, dimension] : dimensions) ASSERT_TRUE(dimension) << what;

  // With a radius of 6 around y = 50 the hole spans 44 to 56, so the cut at y = 30 misses it.
  Plate::MoveHole(plate.left, 15, 50);  // the section runs through solid material there
  // Clearing comes before the updates, so the lines read afterwards can only stem from them.
  QORLog::Clear();
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), E_FAIL);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), E_FAIL) << "nothing is better the second time";
  const std::vector<std::string> told = QORLog::Lines("error");
  for (const auto& [what, dimension] : dimensions)
    EXPECT_TRUE(IsMarked(dimension)) << what << " says " << dimension->GetValue()->GetValue();
  // Being marked isn't enough: each dimension must also be named in at least one error line, from
  // either of the two updates.
  for (const auto& [what, dimension] : dimensions)
    EXPECT_TRUE(std::ranges::any_of(told, [name = NameOf(dimension)](const std::string& line) {
      return line.find(name) != std::string::npos;
    })) << what;

  // Back in the path of the cut, the same dimensions have to recover without being created anew.
  Plate::MoveHole(plate.left, 25, 30);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (const auto& [what, dimension] : dimensions) EXPECT_FALSE(IsMarked(dimension)) << what << ", cut again";
}

TEST_F(ShownHole, HasNoMeasuresInADetailThatItHasLeft) {
  const QORMathPoint2D centre(20, 30);
  constexpr double reach = 12;
  // The circle is made through the view held up to now, before the next line replaces it. The
  // address of x is passed for the whole point, so y has to follow x directly in memory.
  const QORBaseUnknown_var frame = QORI2DWFFactory_var(view)->CreateCircle(&centre.x, reach);
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORDrawingServices::MakeDetail(view, {frame});
  QORUpdateContainer(sheet.GetContainer());
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{25, 36}}}, {40, 40});
  // The frame has a radius of 12 around (20, 30). At (27, 33) the hole's centre is 7.6 away, so
  // with its radius of 6 it crosses the frame and still counts as shown. At (50, 50) it is 36 away
  // and wholly outside. At (25, 30) it reaches 11 and lies wholly inside.
  const struct {
    double x, y;
    bool isShown;
  } places[] = {{27, 33, true}, {50, 50, false}, {25, 30, true}};
  for (const auto& [x, y, isShown] : places) {
    Plate::MoveHole(plate.left, x, y);
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), isShown ? S_OK : E_FAIL);
    EXPECT_EQ(IsMarked(diameter), !isShown) << "at " << x << ' ' << y;
  }
}

// What the frame of a detail cuts off grows unseen. The end that it shows takes the line along.
TEST_F(PartDimension, HasItsLineBesideTheEndThatADetailShows) {
  // Moves the two ends of the plate along x and updates the sheet at once, so callers can read the
  // dimensions right after it.
  const auto setEnds = [&](double left, double right) {
    QORFields(plate.pad).SetReals("Profile", {left, 0, 1, right, 0, 1, right, 60, 1, left, 60});
    QORUpdateContainer(sheet.GetContainer());
  };
  const QORIView_var whole = sheet.Show(plate.GetRoot(), Sheet::Front());
  // With a radius of 30, the first frame covers x from -25 to 35 and shows only the left end of a
  // plate from 0 to 100. The second covers 65 to 125 and shows only the right end.
  const struct {
    double centre, place;
    bool isAtRight;
  } details[] = {{5, 20, false}, {95, 78, true}};
  std::vector<QORIDrwDimDimension_var> thicknesses;
  for (const auto& [x, place, isAtRight] : details) {
    const QORMathPoint2D centre(x, 5);
    const QORBaseUnknown_var frame = QORI2DWFFactory_var(whole)->CreateCircle(&centre.x, 30);
    view = sheet.Show(plate.GetRoot(), Sheet::Front());
    QORDrawingServices::MakeDetail(view, {frame});
    Sheet::Update(view);
    thicknesses.push_back(Create(DrwDimDistance, {{{x, 0}}, {{x, 10}}}, {place, 5}));
  }
  // A line keeps its distance from the end that its detail shows, while the thickness stays 10.
  // With ends at 5 and 95 the lines belong at 20 + 5 = 25 and 78 - 5 = 73.
  const auto expectPlaces = [&](double left, double right) {
    for (int i : {0, 1}) {
      Expect(thicknesses[i], 10);
      EXPECT_NEAR(GetLineEnds(thicknesses[i]).first.x, details[i].place + (details[i].isAtRight ? right - 100 : left),
                  1e-6)
          << "from " << left << " to " << right;
    }
  };
  // Each step starts from the ends of the one before. The first two move one end at a time, so the
  // line at the other end must not follow.
  for (const auto& [left, right] : {std::pair(0, 110), {-10, 100}, {5, 95}, {0, 100}}) {
    setEnds(left, right);
    expectPlaces(left, right);
  }
  // The next change is the first after loading, and it still has to move the right line by 15,
  // from 78 to 93.
  plate.document->Close();
  plate.document->Load();
  // The update inside setEnds falls between Begin and Commit, so a single undo has to bring back
  // both the profile and the places of the lines.
  QORUndoManager::Begin();
  setEnds(0, 115);
  QORUndoManager::Commit();
  expectPlaces(0, 115);
  QORUndoManager::Undo();
  expectPlaces(0, 100);
  // Both ends are out of the frames for a while. Nothing that is shown takes the lines along from then on.
  const auto getPlace = [&](int i) { return GetLineEnds(thicknesses[i]).first.x; };
  // The ends now lie beyond -25 and 125, the outer limits of the frames. The places reached here
  // are only recorded, and the steps below are compared with them.
  setEnds(-40, 140);
  const double places[] = {getPlace(0), getPlace(1)};
  for (const auto& [left, right] : {std::pair(-60, 150), {-40, 170}}) {
    setEnds(left, right);
    for (int i : {0, 1}) EXPECT_NEAR(getPlace(i), places[i], 1e-6) << "from " << left << " to " << right;
  }
  // Once the ends are in the frames again, the lines must return to 20 and 78, with no offset left
  // from the time out of sight.
  setEnds(0, 100);
  expectPlaces(0, 100);
}

// Each test runs twice, in the plain front view and in a detail of it. Picks use the same
// coordinates in both, so the frame passed to Show has to contain them.
class FramedPart : public PartDimension, public testing::WithParamInterface<bool> {
 protected:
  // From the front, or a detail of that around the point.
  void Show(const QORIProduct_var& product, const QORMathPoint2D& centre, double reach) {
    view = sheet.Show(product, Sheet::Front());
    if (!GetParam()) return;
    const QORBaseUnknown_var frame = QORI2DWFFactory_var(view)->CreateCircle(&centre.x, reach);
    view = sheet.Show(product, Sheet::Front());
    QORDrawingServices::MakeDetail(view, {frame});
    // The detail is brought up to date here, before the tests pick in it.
    QORUpdateContainer(sheet.GetContainer());
  }
};

// Both of its faces show as lines, whichever of their edges these are.
TEST_P(FramedPart, HasTheThicknessOfAWebThatTurns) {
  QORDocument* const document = QORPartBuilder::CreatePart("Web");
  const QORISpecObject_var web = QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), Sheet::Side(),
                                                        {-40, -20, 1, 40, -20, 1, 40, 20, 1, -40, 20}, 15);
  Show(QORPartBuilder::GetRoot(document), {7.5, 0}, 12);
  const auto measure = [this] { return Create(DrwDimDistance, {{{0, 3}}, {{15, 3}}}, {7, -30}); };
  const QORIDrwDimDimension_var thickness = measure();
  Expect(thickness, 15);
  // This is the same 80 by 40 rectangle after a quarter turn, with its corners in the same order:
  // (-40, -20) becomes (20, -40). Other edges now form the outline seen from the front.
  QORFields(web).SetReals("Profile", {20, -40, 1, 20, 40, 1, -20, 40, 1, -20, -40});
  Expect(thickness, 15);
  // The old dimension has to follow the turn, and a new one from the same picks has to find the
  // faces too.
  Expect(measure(), 15);
}

// The view draws a curve there, which is so flat that it is measured as a line.
TEST_P(FramedPart, HasTheRimOfASmallHoleInALargeDrum) {
  constexpr double radius = 1000;
  QORDocument* const document = QORPartBuilder::CreatePart("Drum");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddPad(tool, Sheet::Side(), {5, 0, 0, radius}, 100);
  const QORISpecObject_var hole = QORPartBuilder::AddHole(tool, {50, 0, radius}, {0, 0, -1}, 2, 10);
  Show(QORPartBuilder::GetRoot(document), {50, radius}, 10);
  // The rim of the hole, 2 wide, dips from a height of 1000 to the root of 1000² - 1, about
  // 999.9995. The pick lies at that lowest point, and the curve sags by just 0.0005.
  const QORIDrwDimDimension_var width = Create(DrwDimLength, {{{50, std::sqrt(radius * radius - 1)}}}, {50, 1005});
  Expect(width, 2);
  // E_FAIL is the wanted answer here: the width isn't on hidden geometry.
  EXPECT_EQ(QORAnnServices::IsDimOnHideGeometry(width, nullptr, nullptr, nullptr, 0), E_FAIL);
  Plate::SetDiameter(hole, 2.5);
  Expect(width, 2.5);
}

TEST_P(FramedPart, HasTheEdgeWhereAWallRunsIntoARoundOne) {
  QORDeleteFeature(plate.left);
  QORDeleteFeature(plate.right);
  QORFields(plate.pad).SetReals("Profile", {5, 0, 1, 76.25, 0, 1, 50, 35, 3, 30, 45, 5, 20});
  // The edge at x = 50 runs from 0 to 10 in height, so a radius of 15 around its middle shows all
  // of it.
  Show(plate.GetRoot(), {50, 5}, 15);
  Expect(Create(DrwDimLength, {{{50, 4}}}, {57, 9}), 10);
}
INSTANTIATE_TEST_SUITE_P(All, FramedPart, testing::Bool(),
                         [](const auto& info) { return info.param ? "InADetail" : "InAView"; });

class AxisInAView : public ShownHole, public testing::WithParamInterface<bool> {};

TEST_P(AxisInAView, IsNotHiddenWhileItsHoleIsShown) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // Without the cut the holes lie inside the plate, behind its front face. Even then neither wall
  // nor axis may be reported as hidden.
  if (GetParam()) CutThroughHoles();
  const struct {
    const char* what;
    QORIDrwDimDimension_var dimension;
  } dimensions[] = {{"from the side to the wall", Create(DrwDimDistance, {{{0, 4}}, {{19, 4}}}, {12, -20})},
                    {"from the side to the axis", Create(DrwDimDistance, {{{0, 4}}, leftAxis}, {12, -30})},
                    {"from axis to axis", Create(DrwDimDistance, {leftAxis, rightAxis}, {40, -20})}};
  for (const auto& [what, dimension] : dimensions) {
    ASSERT_TRUE(dimension) << what;
    QORRawCollint types;
    EXPECT_EQ(dimension->GetAnalysisTypes(types), S_OK);
    // Other analysis types may be in the list; only the one for hidden geometry must be absent.
    EXPECT_EQ(std::ranges::count(types, datDimOnHideGeom), 0) << what;
  }
}
INSTANTIATE_TEST_SUITE_P(All, AxisInAView, testing::Bool(),
                         [](const auto& info) { return info.param ? "InASection" : "InAView"; });

}  // namespace

// What is tied to a section goes on when its profile gets a step, is led another way, or is drawn anew: another line of
// it cuts the same then.
#include <cmath>
#include <map>

#include "host/drawing/view.h"
#include "host/features/undo.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// Keeps hold of the section profile of the current view and of its lines, so that a test can
// change the same lines or replace them. Draw makes the section when there is none yet, Erase
// drops the lines but keeps the profile, and Delete removes the whole section. The profile belongs
// to the view it was made for: a test that draws in a second view has to call Delete or Forget
// before.
class SteppedSection : public PartDimension {
 protected:
  using Lines = std::vector<std::pair<QORMathPoint2D, QORMathPoint2D>>;

  // Changes the lines of the profile that are there, and adds or deletes others.
  void Draw(const Lines& lines) {
    if (!profile_) profile_ = QORDrawingServices::MakeSection(view);
    // Lines are matched by index. From stepped_ to straight_ the second line is deleted and the
    // first, being kept, is stretched from x = 50 to x = 105.
    while (lines_.size() > lines.size()) {
      QORDeleteFeature(lines_.back());
      lines_.pop_back();
    }
    for (std::size_t i = 0; i < lines.size(); ++i) {
      // The calls below get the address of x for a whole point, so y has to follow it directly in
      // memory.
      const auto& [from, to] = lines[i];
      if (i < lines_.size())
        QORSketchServices::SetLine(lines_[i], &from.x, &to.x);
      else
        lines_.push_back(profile_->CreateLine(&from.x, &to.x));
    }
    QORUpdateContainer(sheet.GetContainer());
  }
  void Delete() {
    QORDeleteFeature(view->GetGenerationData()->GetSection());
    // The profile and its lines went with the section, so the next Draw has to make new ones
    // instead of changing these.
    Forget();
    QORUpdateContainer(sheet.GetContainer());
  }
  void Forget() {  // a new view has a profile of its own
    profile_ = nullptr;
    lines_.clear();
  }
  // Leaves the drawing as it is until the next Draw, which then creates all its lines anew, even
  // where they lie as before.
  void Erase() {
    for (const QORISpecObject_var& line : lines_) QORDeleteFeature(line);
    lines_.clear();
  }

  // Seen from above. Both reach 5 beyond the plate, which goes from x = 0 to 100; the step at x =
  // 50 lies between the two holes.
  const Lines straight_{{{-5, 30}, {105, 30}}}, stepped_{{{-5, 30}, {50, 30}}, {{50, 36}, {105, 36}}};

 private:
  QORI2DWFFactory_var profile_;
  std::vector<QORISpecObject_var> lines_;
};

}  // namespace

TEST_F(SteppedSection, KeepsItsDimensions) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Draw(straight_);
  // The right hole has its centre at (70, 30) and a radius of 10. At y = 30 it is cut from 60 to
  // 80, at y = 36 from 62 to 78, as sqrt(100 - 36) = 8. So the land that starts at 31 grows from
  // 29 to 31, and the one up to the side at 100 from 20 to 22.
  const struct {
    const char* what;
    QORIDrwDimDimension_var dimension;
    double straight, stepped;
  } cases[] = {
      {"width", Create(DrwDimDistance, {{{0, 5}}, {{100, 5}}}, {50, 30}), 100, 100},
      {"from a hole to the side behind the step", Create(DrwDimDistance, {{{31, 5}}, {{100, 5}}}, {70, 20}), 69, 69},
      {"thickness at that side", Create(DrwDimLength, {{{100, 5}}}, {120, 5}), 10, 10},
      {"land before the step", Create(DrwDimLength, {{{10, 10}}}, {10, 20}), 19, 19},
      {"land through which it steps", Create(DrwDimLength, {{{40, 10}}}, {40, 20}), 29, 31},
      {"land behind the step", Create(DrwDimLength, {{{90, 10}}}, {90, 20}), 20, 22}};
  // The first round checks the values as created. Afterwards the second line of the profile comes,
  // goes and comes back as a new one.
  for (const bool isStepped : {false, true, false, true}) {
    Draw(isStepped ? stepped_ : straight_);
    for (const auto& [what, dimension, straight, stepped] : cases) {
      SCOPED_TRACE(testing::Message() << what << (isStepped ? ", with the step" : ""));
      Expect(dimension, isStepped ? stepped : straight);
    }
  }
}

// Neither what is left before the step, nor the land on the other side of a hole there.
TEST_F(SteppedSection, MarksALandThatAHoleTakesAwayAtTheStep) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Draw(stepped_);
  // Created with the step in place, this covers just the part behind it, from the step at 50 to
  // the hole at 62.
  const QORIDrwDimDimension_var land = Create(DrwDimLength, {{{55, 10}}}, {55, 20});
  Expect(land, 12);
  // At y = 36 the hole now reaches from 47 to 63, then from 37 to 53. Both cover the step at 50,
  // so no land starts there any more. The dimension must not jump to the land before the step or
  // to the one from 63 or 53 up to the side.
  for (const double x : {55, 45}) {
    Plate::MoveHole(plate.right, x, 30);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_TRUE(IsMarked(land)) << land->GetValue()->GetValue();
  }
  // The mark is not final: once the land is there again, so is its value.
  Plate::MoveHole(plate.right, 70, 30);
  Expect(land, 12);
}

// What leans to the section is cut elsewhere there, and nothing tells which of the two is meant.
TEST_F(SteppedSection, MarksWhatItCutsOtherwiseBehindTheStep) {
  // The right side now runs from x = 100 at y = 0 to x = 90 at y = 60. It is cut at 95 where y =
  // 30, but at 94 where y = 36.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 90, 60, 1, 0, 60});
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Draw(straight_);
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 5}}, {{95, 5}}}, {50, 30});
  Expect(width, 95);
  Draw(stepped_);
  EXPECT_TRUE(IsMarked(width)) << width->GetValue()->GetValue();
  Draw(straight_);
  Expect(width, 95);
}

// Both sides of a flange are cut by lines of their own then.
TEST_F(SteppedSection, KeepsItsDimensionsWhenItIsLedThroughAHoleAtAnAngle) {
  QORDocument* const document = QORPartBuilder::CreatePart("Flange");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document),
                           disc = QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 50}, 10);
  QORPartBuilder::AddHole(tool, {0, 0, 10}, {0, 0, -1}, 20, 10);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  Draw({{{-60, 0}, {60, 0}}});
  const QORIDrwDimDimension_var outside = Create(DrwDimDistance, {{{-50, 5}}, {{50, 5}}}, {0, 40}),
                                bore = Create(DrwDimDistance, {{{-10, 5}}, {{10, 5}}}, {0, 30}),
                                wall = Create(DrwDimDistance, {{{10, 5}}, {{50, 5}}}, {30, 20}),
                                land = Create(DrwDimLength, {{{30, 10}}}, {30, 20});
  // Both legs of the profile start at the centre of the disc, and the view shows lengths along
  // them. So the expected values depend on the radius alone, whatever the angle.
  const auto expect = [&](const char* when, double radius) {
    SCOPED_TRACE(testing::Message() << when << ", with a radius of " << radius);
    QORFields(disc).SetReals("Profile", {5, 0, 0, radius});
    Expect(outside, 2 * radius);
    Expect(bore, 20);
    Expect(wall, radius - 10);
    Expect(land, radius - 10);
  };
  double radius = 50;
  expect("straight", radius);
  for (const QORMathPoint2D& end : {QORMathPoint2D(40, 40), {30, -50}}) {
    Draw({{{-60, 0}, {0, 0}}, {{0, 0}, end}});
    expect("at an angle", radius);
    // The larger radius stays for the rest of the test: the second direction starts at 55 and ends
    // at 60.
    expect("at an angle", radius += 5);
    // New lines in the same places: the dimensions cannot rely on the old line objects.
    Erase();
    Draw({{{-60, 0}, {0, 0}}, {{0, 0}, end}});
    expect("drawn anew", radius);
  }
}

// Each cut shows one side of the cone. Which of them is left goes by its axis, and that of a profile drawn from below
// up runs the other way.
TEST_F(SteppedSection, KeepsTheAngleOfASeatWhoseProfileIsDrawnBackwards) {
  const auto makeSeat = [](const QORRawColldouble& profile) {
    QORDocument* const document = QORPartBuilder::CreatePart("Seat");
    QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(), profile, QOR2PI);
    return QORPartBuilder::GetRoot(document);
  };
  // Both profiles have the same four corners and so give the same solid; only the order of the
  // corners is reversed. The cone narrows from a radius of 30 at height 20 to 15 at height 40.
  const QORISpecObject_var upwards = makeSeat({0, 20, 1, 30, 20, 1, 15, 40, 1, 0, 40}),
                           downwards = makeSeat({0, 40, 1, 15, 40, 1, 30, 20, 1, 0, 20});
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Valve"));
  // Puts the middle of the plate, which is 100 by 60, at the origin, below the seat.
  QORProductBuilder::AddInstance(root, plate.document, {{}, {-50, -30, 0}});
  const QORIProduct_var seat = QORProductBuilder::AddInstance(root, QORILinkableObject_var(upwards)->GetDocument());
  view = sheet.Show(root, Sheet::Front());
  // Bends on the axis of the seat: left of 0 the view shows the cut along the first leg, right of
  // it the one along the second.
  Draw({{{-60, 0}, {0, 0}}, {{0, 0}, {0, -50}}});
  const double slope = std::atan2(20, 15);
  // The side of the cone rises 20 over 15, which is 53.13 degrees. Against the upper face of the
  // plate this is the angle on the right, and its supplement of 126.87 degrees on the left. Taking
  // the wrong side of the cone would swap them.
  const std::pair<QORIDrwDimDimension_var, double> angles[] = {
      {Create(DrwDimAngle, {{{-22.5, 30}}, {{-40, 10}}}, {-25, 15}), QORPI - slope},
      {Create(DrwDimAngle, {{{22.5, 30}}, {{-40, 10}}}, {25, 15}), slope}};
  for (const QORISpecObject_var& shown : {upwards, downwards, upwards}) {
    // Exchanges the part behind the instance while the instance itself, and its place in the
    // product, remain.
    QORFields(seat).SetObject("Reference", shown);
    for (const auto& [angle, radians] : angles) Expect(angle, radians);
  }
}

// Its walls are cut elsewhere then. The axis is seen half way between them.
TEST_F(SteppedSection, MeasuresToTheAxisOfAHoleWhereverThatIsCut) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Draw(straight_);
  const QORIDrwDimDimension_var axis = Create(DrwDimDistance, {{{0, 5}}, {{80, 5}, AnnPickAxis}}, {50, 40});
  Expect(axis, 70);
  for (const double aside : {10, -15}) {
    Draw({{{-5, 30}, {50, 30}}, {{50, 30}, {105, 30 + aside}}});
    // The axis is 20 behind the bend and is seen at right angles to the leg, so its distance
    // shrinks with the cosine: 69.68 for 10 aside and 69.29 for -15. The middle between the cut
    // walls lies there too.
    Expect(axis, 50 + 20 * std::cos(std::atan(aside / 55)));
  }
  Draw(straight_);
  Expect(axis, 70);
}

TEST_F(SteppedSection, KeepsItsNotes) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Draw(straight_);
  const struct {
    const char* what;
    QORMathPoint2D straight, stepped;
  } cases[] = {{"side before the step", {0, 5}, {0, 5}},
               {"side behind it", {100, 5}, {100, 5}},
               {"upper face before it", {40, 10}, {40, 10}},
               {"upper face behind it", {90, 10}, {90, 10}},
               {"wall of a hole behind it", {80, 5}, {78, 5}}};
  std::vector<QORIDrwLeader_var> leaders;
  for (const auto& each : cases) leaders.push_back(WriteNote(view, each.straight, FindItem(each.straight)));
  // Leaders and cases share their index, so both have to stay in the same order.
  const auto expect = [&](const char* when, bool isStepped) {
    for (std::size_t i = 0; i < leaders.size(); ++i)
      EXPECT_LT(leaders[i]->GetPoint(1).DistanceTo(isStepped ? cases[i].stepped : cases[i].straight), 1e-6)
          << cases[i].what << ", " << when;
  };
  Draw(stepped_);
  expect("with a step", true);
  // The lines are replaced while the shape stays, so the notes have to find their places without
  // the old lines.
  Erase();
  Draw(stepped_);
  expect("drawn anew", true);
  Draw(straight_);
  expect("without the step", false);
}

// A view shows the edges of a side that a section cuts.
TEST_F(SteppedSection, LeavesNotesAtTheirSideWhenItIsMadeOrDeleted) {
  for (const bool isCutAtFirst : {false, true}) {
    SCOPED_TRACE(isCutAtFirst ? "written in the section" : "written in the view");
    view = sheet.Show(plate.GetRoot(), Sheet::Front());
    if (isCutAtFirst) Draw(straight_);
    const QORIDrawItem_var side = FindItem({100, 5});
    const QORIBRepAccess_var access = QORFields(side).GetObject("Cell");
    // A second way to tie a note to the same side: by a connector to its cell and body instead of
    // the item in the view. Both have to behave alike.
    const QORIDrwConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
        sheet.GetContainer(), side->GetProduct(), access->GetCell(), access->GetBody(), view);
    const QORIDrwLeader_var atSide[] = {WriteNote(view, {100, 5}, side), WriteNote(view, {100, 5}, connector)},
                            atFace = WriteNote(view, {90, 10}, FindItem({90, 10}));
    // Moves the right side of the plate to this length. The note on the upper face was written 10
    // before the side and has to keep that distance. An ASSERT in here leaves just the lambda, so
    // the rounds after it still run.
    const auto expect = [&](double length) {
      QORFields(plate.pad).SetReals("Profile", {0, 0, 1, length, 0, 1, length, 60, 1, 0, 60});
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      for (const QORIDrwLeader_var& leader : atSide)
        EXPECT_LT(leader->GetPoint(1).DistanceTo({length, 5}), 1e-6) << leader->GetPoint(1).x;
      EXPECT_LT(atFace->GetPoint(1).DistanceTo({length - 10, 10}), 1e-6) << atFace->GetPoint(1).x;
    };
    expect(120);
    // Each round makes or deletes the section and then changes the plate, so a note that merely
    // stayed where it was would be noticed. The last length is the original 100, where the next
    // pass looks for the side.
    for (bool isCut = isCutAtFirst; const double length : {110, 130, 100}) {
      QORUndoManager::Begin();
      isCut ? Delete() : Draw(straight_);
      isCut = !isCut;
      QORUndoManager::Commit();
      expect(length);
    }
    // After three changes a section is left only if there was none at first. Deleting it also
    // clears the profile, which the next pass needs for its new view.
    if (!isCutAtFirst) Delete();
  }
}

// There it cuts the side of the plate aslant.
TEST_F(SteppedSection, GetsItsNotesBackWhenItIsMadeAgainAtAnAngle) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const Lines angled{{{-5, 30}, {50, 30}}, {{50, 30}, {105, 40}}};
  Draw(angled);
  // The side is 50 behind the bend, and a leg that goes 10 aside over 55 stretches this to 50.82.
  // The cut is thus seen at 100.82, but at 100 in the view without a section.
  const QORMathPoint2D cut(50 + 50 * std::hypot(1, 10 / 55.0), 5);
  const QORIDrwLeader_var leader = WriteNote(view, cut, FindItem(cut));
  Delete();
  EXPECT_LT(leader->GetPoint(1).DistanceTo({100, 5}), 1e-6) << leader->GetPoint(1).x;
  Draw(angled);
  EXPECT_LT(leader->GetPoint(1).DistanceTo(cut), 1e-6) << leader->GetPoint(1).x;
}

TEST_F(SteppedSection, LeavesNotesInTheMiddleOfABevelThatItCutsAtAnAngle) {
  QORDocument* const document = QORPartBuilder::CreatePart("Wedge");
  // The outline stands upright and is drawn out over the 60 of the depth. Its bevel goes from
  // (100, 10) to (90, 20), with its middle at (95, 15).
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {{0, 60, 0}, {1, 0, 0}, {0, 0, 1}},
                         {0, 0, 1, 100, 0, 1, 100, 10, 1, 90, 20, 1, 0, 20}, 60);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  Draw(straight_);
  const QORIDrwLeader_var leader = WriteNote(view, {95, 15}, FindItem({95, 15}));
  for (const double aside : {10, -15}) {
    Draw({{{-5, 30}, {50, 30}}, {{50, 30}, {105, 30 + aside}}});
    // A slanting cut stretches the bevel sideways but leaves its heights alone, so just the height
    // is compared here.
    EXPECT_NEAR(leader->GetPoint(1).y, 15, 0.1);
    Draw(straight_);
    EXPECT_LT(leader->GetPoint(1).DistanceTo({95, 15}), 1e-6) << leader->GetPoint(1).y;
  }
}

// From the edges in front or behind, along the sight of the view, to the cut. A boss has a rim that is seen as a line.
TEST_F(SteppedSection, TakesNotesAlongToWhatItCutsAtAnAngle) {
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 45, 30, 5}, 20);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // The bend lies behind the boss, which ends at x = 50, and before the side at 100. So the rim
  // must stay where it is while the rest is stretched.
  constexpr double bend = 55, lean = 0.2;
  const Lines atAnAngle{{{-5, 30}, {bend, 30}}, {{bend, 30}, {155, 30 + lean * (155 - bend)}}};
  const QORIDrawItem_var rim = FindItem({42, 30}), side = FindItem({100, 2});
  const QORIBRepAccess_var access = QORFields(rim).GetObject("Cell");
  const QORIDrwConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
      sheet.GetContainer(), rim->GetProduct(), access->GetCell(), access->GetBody(), view);
  const QORIDrwLeader_var onFace = WriteNote(view, {96, 10}, FindItem({96, 10})),
                          onRim = WriteNote(view, {42, 30}, connector);
  const QORIDrwAnnotation_var beside = sheet.Add("DrwSimpleText");
  view->AddElement(beside);
  beside->SetPosition(104, 2);
  // The text stands 4 to the right of the side when it is tied to it.
  ASSERT_EQ(beside->SetAssociativePosition(side, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  const auto expect = [&](const char* when, double stretch) {
    SCOPED_TRACE(when);
    QORMathPoint2D place;
    beside->GetPosition(place.x, place.y);
    // Where a place of the plain view is seen in the cut: its distance from the bend grows by the
    // stretch. With a lean of 0.2 that is 1.0198, so 96 becomes 96.81.
    const auto see = [&](double x) { return bend + (x - bend) * stretch; };
    EXPECT_LT(onFace->GetPoint(1).DistanceTo({see(96), 10}), 1e-6) << onFace->GetPoint(1).x;
    EXPECT_LT(onRim->GetPoint(1).DistanceTo({42, 30}), 1e-6) << onRim->GetPoint(1).x;
    // Stretched as a whole, 104 becomes 104.97. If the 4 to the side were kept, it would be
    // 104.89, which the tolerance allows as well.
    EXPECT_LT(place.DistanceTo({see(104), 2}), 0.1) << place.x;  // its distance was stretched, too
  };
  QORUpdateContainer(sheet.GetContainer());
  expect("in the view", 1);
  // The second time starts after a deletion, so the notes go from the plain view to a section that
  // is new again.
  for (int time = 0; time < 2; ++time) {
    Draw(atAnAngle);
    expect("at an angle", std::hypot(1, lean));
    Draw(straight_);
    expect("straight", 1);
    Draw(atAnAngle);
    expect("at an angle again", std::hypot(1, lean));
    Delete();
    expect("in the view again", 1);
  }
}

// The land beside a bore reaches to the bend of the profile while the section misses the bore, on either side of that.
TEST_F(SteppedSection, LeavesNotesOnTheirSideOfABoreThatItHasMissedForAWhile) {
  constexpr double radius = 51, bore = 36, height = 20;
  const QORMathPoint2D bend(40, 140), first(150, 100), next(158, 62);
  for (const bool isLedFirst : {false, true}) {
    SCOPED_TRACE(isLedFirst ? "led elsewhere before the bore has moved" : "led through the bore once that has moved");
    QORDocument* const document = QORPartBuilder::CreatePart("Housing");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 300, 0, 1, 300, 200, 1, 0, 200}, 10);
    const QORISpecObject_var boss = QORPartBuilder::AddPad(tool, {}, {5, first.x, first.y, radius}, height),
                             hole = QORPartBuilder::AddHole(tool, {first.x, first.y, height}, {0, 0, -1}, 2 * bore,
                                                            height);
    // Boss and bore go together, so the land between them stays 15 wide.
    const auto move = [&](const QORMathPoint2D& to) {
      QORFields(boss).SetReals("Profile", {5, to.x, to.y, radius});
      QORFields(hole).SetReals("Origin", {to.x, to.y, height});
      QORUpdateContainer(sheet.GetContainer());
    };
    const auto lead = [&](const QORMathPoint2D& through) {
      Draw({{{-10, bend.y}, bend}, {bend, through}, {through, {310, through.y}}});
    };
    // The view shows the profile unfolded: the centre lies as far behind the bend as the leg to it
    // is long. For the first centre that is 40 + 117.05, and the middles of the land are 43.5 to
    // either side, at 113.55 and 200.55.
    const auto getMiddle = [&](const QORMathPoint2D& centre, int side) {  // of the land
      return QORMathPoint2D(bend.x + bend.DistanceTo(centre) + side * (bore + radius) / 2, height);
    };
    // The profile of the pass before belongs to another view; without this, lead would change the
    // lines there.
    Forget();
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
    lead(first);
    std::map<int, QORIDrwLeader_var> leaders;
    for (const int side : {-1, 1}) {
      // Puts the note off the middle, 4 from the bore and 11 from the outer edge.
      constexpr double towardsBore = 3.5;
      const QORMathPoint2D place = getMiddle(first, side) - QORMathVector2D(side * towardsBore, 0);
      leaders[side] = WriteNote(view, place, FindItem(place));
    }
    // If the bore moves first, the profile still turns at (150, 100). That is 38.8 from the new
    // centre, more than the bore's radius of 36, so the bore is not cut until the profile is led
    // there.
    isLedFirst ? lead(next) : move(next);
    isLedFirst ? move(next) : lead(next);
    for (const auto& [side, leader] : leaders) {
      const QORMathVector2D aside = leader->GetPoint(1) - getMiddle(next, side);
      // The note may slide along its land, by up to half of the 15, but must not end on the land
      // across the bore.
      EXPECT_LT(std::abs(aside.x), (radius - bore) / 2 + 1e-6) << "beside " << side;
      EXPECT_NEAR(aside.y, 0, 1e-6) << "beside " << side;
    }
  }
}

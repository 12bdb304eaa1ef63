// Dimensions that have a hard time following their part: of rings and fillets, of parts that stand in groups of an
// assembly, and across several breaks. Their numbers outlive a change, undo and redo, closing and loading.
#include <cmath>
#include <functional>

#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "interfaces/dimension_line.h"
#include "tests/creation/part_scene.h"

namespace {

// Follow creates one dimension from each of these. The picks and the place are in coordinates of
// the view, and the two numbers are what the dimension has to measure in the two states of the
// part.
struct Measured {
  const char* what;
  QORDrwDimType kind;
  std::vector<Pick> picks;
  QORMathPoint2D place;
  double before, after;
};

class LastingDimension : public PartDimension {
 protected:
  // The pointer to member chooses the column, before or after, so one loop serves both states. It
  // relies on made_ and measured_ having the same order, which Follow sees to by filling made_
  // from the same list.
  void Expect(const char* when, double Measured::*value) const {
    for (std::size_t i = 0; i < made_.size(); ++i) {
      SCOPED_TRACE(testing::Message() << measured_[i].what << ' ' << when);
      EXPECT_NEAR(made_[i]->GetValue()->GetValue(), measured_[i].*value, 1e-6);
      EXPECT_FALSE(IsMarked(made_[i]));
    }
  }
  // A failed assertion leaves this function but not its caller, so the comparison that follows an
  // update still runs.
  void Update() const { ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK); }

  // The change can be made again with the same result.
  void Follow(const std::vector<Measured>& measured, const std::vector<QORDocument*>& shown,
              const std::function<void()>& change) {
    measured_ = measured;
    // A test may call Follow more than once, as those of the ring do. Dimensions of an earlier
    // call would shift the indices against measured_.
    made_.clear();
    for (const Measured& each : measured) {
      made_.push_back(Create(each.kind, each.picks, each.place));
      // Follow ends here if a dimension is refused, because Expect would go on to read a value
      // through a null pointer.
      ASSERT_TRUE(made_.back()) << each.what;
    }
    Expect("at first", &Measured::before);
    // The change and the update after it stand between Begin and Commit, so that the single Undo
    // below has to bring back both the part and the numbers.
    QORUndoManager::Begin();
    change();
    Update();
    QORUndoManager::Commit();
    Expect("after the change", &Measured::after);
    EXPECT_EQ(QORUndoManager::Undo(), S_OK);
    Update();
    Expect("after undo", &Measured::before);
    QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
    // The part now changes while the drawing is closed, so the dimensions cannot follow step by
    // step. They have to find their sides again in the update after loading.
    drawing->Close();
    change();
    drawing->Load();
    Update();
    Expect("after a change while the drawing was closed", &Measured::after);
    // One document at a time is missing during an update. Nothing is compared in that state, but
    // the update has to succeed, and the numbers must be the same once the document is back.
    for (QORDocument* document : shown) {
      document->Close();
      Update();
      document->Load();
      Update();
      Expect("after closing and loading what it shows", &Measured::after);
    }
  }

 private:
  std::vector<Measured> measured_;
  std::vector<QORIDrwDimDimension_var> made_;
};

// Of radius 30 to the middle of its bead, which has a radius of 8; then of 35 and 6.
class Ring : public LastingDimension {
 protected:
  void Show(const QORMathPlane& plane) { view = sheet.Show(QORPartBuilder::GetRoot(document_), plane); }
  // The change writes whole values instead of adding to the old ones: the middle of the bead goes
  // to 35 and its radius to 6, however often it runs.
  void FollowRing(const std::vector<Measured>& measured) {
    Follow(measured, {document_}, [this] { QORFields(ring_).SetReals("Profile", {5, 35, 0, 6}); });
  }
  // Each call starts a new document with the first measures. A test that has already followed a
  // ring needs this, because Follow leaves that ring changed.
  void Make(double radians) {
    document_ = QORPartBuilder::CreatePart("Ring");
    ring_ = QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document_), Sheet::Front(), {5, 30, 0, 8}, radians);
  }

 private:
  QORDocument* document_ = nullptr;
  QORISpecObject_var ring_;
};

}  // namespace

TEST_F(Ring, HasItsDiametersFromAbove) {
  Make(QOR2PI);
  Show(Sheet::Top());
  // The outside lies at 30 + 8 = 38, then at 35 + 6 = 41, which doubled gives 76 and 82. The
  // inside lies at 30 - 8 = 22, then at 35 - 6 = 29.
  FollowRing({{"outside", DrwDimDiameter, {{{38, 0}}}, {60, 20}, 76, 82},
              {"inside", DrwDimRadius, {{{0, 22}}}, {60, 30}, 22, 29}});
}

TEST_F(Ring, HasTheSizeOfItsBeadFromTheSideAndInASection) {
  for (const bool isCut : {false, true}) {
    SCOPED_TRACE(isCut ? "section" : "view");
    Make(QOR2PI);
    Show(Sheet::Front());
    if (isCut) Sheet::Cut(view, {-200, 0, 200, 0});
    // The same two points serve twice: as picks of the bead's circle they give 8 or 16, as picks
    // of its axis they lead to its middle. The middles are 2 * 30 = 60 apart, then 2 * 35 = 70.
    const Pick right{{38, 0}}, left{{-38, 0}}, axes[] = {{right.point, AnnPickAxis}, {left.point, AnnPickAxis}};
    FollowRing({{"right", DrwDimRadius, {right}, {60, 20}, 8, 6},
                {"left", DrwDimDiameter, {left}, {-60, 20}, 16, 12},
                {"between the middles", DrwDimDistance, {axes[0], axes[1]}, {0, 30}, 60, 70}});
  }
}

// In the middle of that, its axis ends, which is as long as the ring is high.
TEST_F(Ring, IsAsWideWhereverItsOutlineIsPicked) {
  Make(QOR2PI);
  Show(Sheet::Front());
  // The straight outline at height 8 runs from -30 to 30. If the pick at 0, 8 took the axis that
  // ends there, the length would be 16 and then 12, so 60 and 70 tell the two apart.
  FollowRing({{"beside the middle", DrwDimLength, {{{10, 8}}}, {0, 30}, 60, 70},
              {"in the middle", DrwDimLength, {{{0, 8}}}, {0, 40}, 60, 70},
              {"in the middle of the lower line", DrwDimLength, {{{0, -8}}}, {0, -30}, 60, 70}});
}

TEST_F(Ring, IsMeasuredAlongAQuarterOfIt) {
  Make(QORPIBY2);
  Show(Sheet::Top());
  // The quarter may show above or below the horizontal axis of the view. Its outer edge at 45
  // degrees is at 26.87, 26.87 or mirrored below, so a trial pick decides, and the other picks and
  // places take their sign from it.
  const double diagonal = 38 * std::sqrt(0.5), side = FindItem({diagonal, diagonal}) ? 1 : -1;
  const Pick outside{{diagonal, side * diagonal}};
  // The outer edge has the radius 38, then 41, and a quarter of its circle is about 59.7 long,
  // then 64.4. The end of the quarter is seen as a line across the bead, 2 * 8 = 16 long, then 12.
  FollowRing({{"radius", DrwDimRadius, {outside}, {60, side * 20}, 38, 41},
              {"arc", DrwDimLengthCurvilinear, {outside}, {60, side * 30}, 38 * QORPIBY2, 41 * QORPIBY2},
              {"end", DrwDimLength, {{{30, 0}}}, {30, side * -30}, 16, 12}});
  // A second ring is needed because the first one now has the radii 35 and 6.
  Make(QORPIBY2);
  Show(Sheet::Front());
  const Pick top{{10, 8}};  // an outline from 0 to 30, which is a quarter of a circle
  // Both dimensions pick the same straight line. Its length and the radius of the circle that it
  // shows from the side are the same number, 30 and then 35.
  FollowRing({{"outline", DrwDimLength, {top}, {10, 30}, 30, 35},
              {"radius of the outline", DrwDimRadiusEdge, {top}, {10, 40}, 30, 35}});
}

namespace {

// Two groups of two plates each. The second plate of a group is turned by 90 degrees: its x is the group's y.
class Groups : public LastingDimension {
 protected:
  static QORMathTransformation At(double x, double y) { return {{}, {x, y, 0}}; }
  // A point x, y of the plate comes to TurnedAt's x minus y, and to x in the other direction. With
  // 300, the hole at 25, 30 lands at 270, 25.
  static QORMathTransformation TurnedAt(double x) {
    return {{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, QORMathVector(x, 0, 0)};
  }
  // The plates are put into each of these products.
  void FollowPlates(const std::vector<QORIProduct_var>& products) {
    // The turned plates are kept because the change has to move them. There is one for each
    // product given, so either two or one.
    std::vector<QORIProduct_var> turned;
    for (const QORIProduct_var& each : products) {
      QORProductBuilder::AddInstance(each, plate.document, At(10, 0));
      turned.push_back(QORProductBuilder::AddInstance(each, plate.document, TurnedAt(300)));
    }
    // The view is made once the plates are in place, and the picks below need plates in both
    // groups. If the plates went into the group's own root, that one pair has to appear in both.
    view = sheet.Show(root, Sheet::Top());
    // The left holes: at 35, 30 in the first plate, and at 270, 25 in the turned one, 200 higher in the upper group.
    const Pick first{{41, 30}, AnnPickAxis}, second{{276, 25}, AnnPickAxis}, above{{276, 225}, AnnPickAxis};
    // The first plate ends at 10 + 100 = 110 and the turned one begins at 300 - 60 = 240, which is
    // 130 apart. Afterwards they are at 10 + 90 = 100 and 307 - 60 = 247, so 147 apart.
    Follow({{"of a plate", DrwDimDistance, {{{10, 20}}, {{110, 20}}}, {50, -10}, 100, 90},
            {"between the plates", DrwDimDistance, {{{110, 20}}, {{240, 20}}}, {150, -10}, 130, 147},
            {"between the groups", DrwDimDistance, {{{50, 60}}, {{50, 200}}}, {-50, 150}, 140, 150},
            {"in a group", DrwDimDistance, {first, second}, {150, -30}, std::hypot(235, 5), std::hypot(232, 5)},
            {"across", DrwDimDistance, {first, above}, {150, -50}, std::hypot(235, 195), std::hypot(232, 215)},
            {"hole", DrwDimDiameter, {{above.point}}, {150, 300}, 12, 16}},
           {plate.document, group, assembly}, [&] {
             Plate::SetDiameter(plate.left, 16);
             // The hole moves by 10 along its plate's x. In the first plate it comes to 45, 30, in
             // the turned one to 307 - 30 = 277 and 35, so the middles are 232 and 5 apart. In the
             // upper group, 210 higher, that is 232 and 215.
             Plate::MoveHole(plate.left, 35, 30);
             QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
             for (const QORIProduct_var& each : turned) QORProductBuilder::Move(each, TurnedAt(307));
             QORProductBuilder::Move(upper, At(0, 210));
           });
  }

  // The members are initialised in the order in which they stand, and each needs those before it:
  // the instances need the root, and that needs the assembly. Both instances refer to the same
  // group document.
  QORDocument* const group = QORProductBuilder::CreateProduct("Group");
  QORDocument* const assembly = QORProductBuilder::CreateProduct("Assembly");
  const QORIProduct_var root = QORProductBuilder::GetRoot(assembly);
  const QORIProduct_var lower = QORProductBuilder::AddInstance(root, group, At(0, 0)),
                        upper = QORProductBuilder::AddInstance(root, group, At(0, 200));
};

}  // namespace

TEST_F(Groups, HaveThePartsThatArePutIntoThem) { FollowPlates({lower, upper}); }
// Here the plates are added once, to the document that lower and upper both stand for.
TEST_F(Groups, HaveThePartsOfTheirAssembly) { FollowPlates({QORProductBuilder::GetRoot(group)}); }

// What is done to a component in one group, is done in the assembly that both stand for.
TEST_F(Groups, ChangeWithTheirAssembly) {
  const QORIProduct_var own = QORProductBuilder::GetRoot(group);
  const QORIProduct_var component = QORProductBuilder::AddInstance(own, plate.document, At(10, 0));
  view = sheet.Show(root, Sheet::Top());
  // The plates are 60 high and the groups 200 apart, so the gap is 200 - 60 = 140. The hole is
  // picked in the upper group at its rim: 10 + 25 + 6 = 41 and 200 + 30 = 230.
  const QORIDrwDimDimension_var gap = Create(DrwDimDistance, {{{50, 60}}, {{50, 200}}}, {-50, 150}),
                                hole = Create(DrwDimDiameter, {{{41, 230}}}, {150, 300});
  ASSERT_TRUE(gap && hole);
  // A value of 0 stands for a dimension that has lost what it measures. It must then be marked,
  // and its number is not read.
  const auto expect = [&](const char* when, double distance, double diameter) {
    QORUpdateContainer(sheet.GetContainer());
    SCOPED_TRACE(when);
    for (const auto& [dimension, value] : {std::pair(gap, distance), std::pair(hole, diameter)}) {
      EXPECT_EQ(IsMarked(dimension), value == 0);
      if (value != 0) {
        EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6);
      }
    }
  };
  // Each edit is a step of its own, so the calls of Undo below take them back one by one, the last
  // one first.
  const auto change = [&](const std::function<void()>& edit) {
    QORUndoManager::Begin();
    edit();
    QORUndoManager::Commit();
  };
  // This is the component as it is seen in the upper group, not the one in the group's own
  // document. The move is made on it and checked on the other.
  const QORIProduct_var seen = FindItem({50, 200})->GetProduct();
  ASSERT_TRUE(seen->GetFather() == upper);
  change([&] { QORProductBuilder::Move(seen, At(40, 0)); });
  EXPECT_NEAR(QORIMovable_var(component)->GetPosition().GetVector().x, 40, 1e-9);
  expect("after a move", 140, 12);
  // The rim of the hole is now at 40 + 25 + 6 = 71 in both groups. The gap stays 140 because the
  // plates moved only sideways.
  EXPECT_TRUE(FindItem({71, 30}) && FindItem({71, 230}));

  const Plate other;
  const QORIProduct_var replacement = other.GetRoot();
  Plate::SetDiameter(other.left, 18);
  // This plate is 65 high instead of 60, so the gap shrinks to 200 - 65 = 135, and its hole of 18
  // shows which part is measured.
  QORFields(other.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 65, 1, 0, 65});
  change([&] { QORFields(component).SetObject("Reference", replacement); });
  expect("after a component was replaced", 135, 18);
  change([&] { QORProductBuilder::RemoveInstance(seen); });
  expect("after it was removed", 0, 0);
  EXPECT_EQ(Sheet::ItemsOf(view).Size(), 0);
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  expect("when it is back", 135, 18);
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  expect("with the first part", 140, 12);

  const QORIProduct_var version = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Group"));
  QORProductBuilder::AddInstance(version, other.document, At(10, 0));
  // Only the upper instance gets the other group. The gap still starts at the first plate's top at
  // 60 and stays 140, while the hole, which is in the upper one, becomes 18.
  change([&] { QORFields(upper).SetObject("Reference", version); });
  expect("after the whole group was replaced", 140, 18);
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  expect("with the first group", 140, 12);

  // Those that contain themselves or each other show nothing more.
  QORDocument* const ring = QORProductBuilder::CreateProduct("Ring");
  QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(ring), group, At(0, 0));
  // The group already stands in both documents, so adding each to the group closes a circle. The
  // second pass runs with both circles present, and the update still has to come to an end with
  // the old numbers.
  for (QORDocument* document : {ring, assembly}) {
    QORProductBuilder::AddInstance(own, document, At(0, 0));
    expect("in a ring", 140, 12);
  }
}

TEST_F(Groups, AreFoundInAnotherAssembly) {
  QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(group), plate.document, At(10, 0));
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwDimDimension_var hole = Create(DrwDimDiameter, {{{41, 230}}}, {150, 300});
  ASSERT_TRUE(hole);

  const Plate other;
  Plate::SetDiameter(other.left, 18);
  // The other assembly is built like the first, with the same names and places two levels deep.
  // The hole of 18 instead of 12 tells that the dimension really reads the new part.
  QORDocument *const otherGroup = QORProductBuilder::CreateProduct("Group"), *const otherAssembly =
                                                                                 QORProductBuilder::CreateProduct(
                                                                                     "Assembly");
  for (const double y : {0, 200})
    QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(otherAssembly), otherGroup, At(0, y));
  QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(otherGroup), other.document, At(10, 0));
  QORUpdateContainer(QORISpecObject_var(QORProductBuilder::GetRoot(otherAssembly))->GetFeatContainer());
  QORMoveLinksToDocument(sheet.GetContainer(), otherAssembly->GetDocId());
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_FALSE(IsMarked(hole));
  EXPECT_NEAR(hole->GetValue()->GetValue(), 18, 1e-6);
}

TEST_F(Groups, SayWhenNothingIsLedToAnotherPart) {
  QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(group), plate.document, At(10, 0));
  const Plate other;
  const QORIDocId_var next = other.document->GetDocId();
  const QORIContainer_var components = QORISpecObject_var(QORProductBuilder::GetRoot(group))->GetFeatContainer();
  EXPECT_EQ(QORMoveLinksToDocument(components, next), E_FAIL) << "each component would become the same part";
  QORDocument* const drawing = QORILinkableObject_var(view)->GetDocument();
  // The same call is made with the drawing closed and then loaded, and succeeds only the second
  // time.
  drawing->Close();
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next), E_FAIL);
  drawing->Load();
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next), S_OK);
}

// Shown are 0 to 35, 45 to 82 and 92 to 100, close together.
TEST_F(LastingDimension, MeasuresAcrossTwoBreaks) {
  // The last two numbers shift what is shown before and after a break. The middle piece is drawn 8
  // to the left and the last one 15, so the rim at 80 is picked at 72 and the side at 100 is
  // picked at 85.
  QORDrawingServices::AddBreak(view, {35, 0}, {45, 0}, 0, -8);
  QORDrawingServices::AddBreak(view, {82, 0}, {92, 0}, -8, -15);
  Sheet::Update(view);
  const Pick right{{85, 20}}, leftAxis{{31, 30}, AnnPickAxis}, rightAxis{{72, 30}, AnnPickAxis};
  const QORIDrwDimDimension_var offset = Create(DrwDimDistance, {leftAxis, right}, {50, -20});
  ASSERT_TRUE(offset);
  QORMathPoint2D ends[2];
  offset->GetDimensionLine()->GetDimLinePoints(&ends[0].x, &ends[1].x, nullptr);
  // The line is drawn from 25 to 85, which is 60 long, although the dimension measures the 75 from
  // 25 to 100.
  EXPECT_LT(ends[0].DistanceTo({25, -20}), 1e-6) << "where the view shows the hole";
  EXPECT_LT(ends[1].DistanceTo({85, -20}), 1e-6) << "where the view shows the side";
  // The holes are at 25 and 70 and the side at 100. The first hole goes to 26 and the side to 97,
  // so that 75 becomes 97 - 26 = 71, 45 becomes 44 and 30 becomes 27.
  Follow({{"width", DrwDimDistance, {{{0, 20}}, right}, {50, -10}, 100, 97},
          {"over both", DrwDimDistance, {leftAxis, right}, {50, -20}, 75, 71},
          {"over the first", DrwDimDistance, {leftAxis, rightAxis}, {50, -30}, 45, 44},
          {"over the second", DrwDimDistance, {rightAxis, right}, {70, -40}, 30, 27},
          {"lower edge", DrwDimLength, {{{55, 0}}}, {50, -50}, 100, 97},
          {"hole", DrwDimDiameter, {{{72, 30}}}, {50, 80}, 20, 18}},
         {plate.document}, [this] {
           Plate::SetDiameter(plate.right, 18);
           Plate::MoveHole(plate.left, 26, 30);
           QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 97, 0, 1, 97, 60, 1, 0, 60});
         });
}

// A slot crosses the plate, its rounded side and its straight one, in a component that lies askew and in a view from
// behind.
TEST_F(LastingDimension, ReachesOverWhatPartsItsLine) {
  constexpr double radius = 30;
  // The upper side bulges out in a half circle of radius 30 about 70, 60, from 100, 60 over 70, 90
  // to 40, 60.
  QORFields(plate.pad).SetReals("Profile",
                                {0, 0, 1, 100, 0, 1, 100, 60, 2, 100 - radius, 60 + radius, 40, 60, 1, 0, 60});
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORMathTransformation place({{0.8, 0.6, 0}, {-0.6, 0.8, 0}, {0, 0, 1}}, QORMathVector(20, -10, 0));
  QORProductBuilder::AddInstance(root, plate.document, place);
  for (const QORMathPlane& plane : {QORMathPlane(), QORMathPlane({0, 0, 0}, {-1, 0, 0}, {0, 1, 0})}) {
    view = sheet.Show(root, plane);
    // Points are given in the plate and go through the component's place into the view. The point
    // 20, 0 comes to 36, 2 in the assembly, and the view from behind shows it at -36, 2.
    const auto see = [&](double x, double y) {
      QORMathPoint2D seen;
      plane.Project(place * QORMathPoint(x, y, 0), seen.x, seen.y);
      return seen;
    };
    // Since 0.6 and 0.8 are the sides of a triangle with the hypotenuse 1, the point 88, 84 is on
    // the half circle, to the right of the slot.
    const QORMathPoint2D rounded = see(70 + radius * 0.6, 60 + radius * 0.8);
    QORISpecObject_var slot;
    Follow({{"straight side", DrwDimLength, {{see(20, 0)}}, see(50, -20), 100, 100},
            {"rounded side", DrwDimLengthCurvilinear, {{rounded}}, see(110, 110), radius * QORPI, radius * QORPI}},
           {plate.document}, [&] {
             // The slot runs from 65 to 72 and beyond both sides of the plate, so each picked line
             // falls into two pieces. The numbers must still be those of the whole line.
             slot = AddBox({65, -5}, {72, 95}, -1, 20, 1);
           });
    // Follow makes its change twice, and slot holds the box of the second time, as the first was
    // undone. Without deleting it, the next view would start with lines that are already parted.
    QORDeleteFeature(slot);
  }
}

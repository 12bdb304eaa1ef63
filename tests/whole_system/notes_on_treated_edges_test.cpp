// An edge gets a chamfer or a rounding, or loses it: what was tied to it goes on at what has come in its place.
#include <cmath>
#include <functional>
#include <utility>

#include "host/drawing/heirs.h"
#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

// Ties notes and other annotations to a drawn edge, alters the part so that this edge is cut,
// replaced or removed, and checks where they are after an update. The part is either edited in
// place, or the links of the sheet are moved to another document that has the altered shape. For
// the turned shafts Annotate must run before ExpectAt, since it sets the view, both annotations
// and the angle to compare with. Where the edge has an heir the update must return S_OK and the
// tip must lie on the new line; elsewhere the update must fail and the tip must stay put.
class NotesOnTreatedEdges : public PartDimension {
 protected:
  using Outline = std::vector<double>;
  // Half of a shaft, 40 thick.
  static Outline Plain(double length) { return {0, 0, 1, 20, 0, 1, 20, length, 1, 0, length}; }
  // For a length of 100 the corner (20, 100) gives way to (20, 98) and (18, 100). The last number
  // is still the length, as in the other outlines of this fixture, and the first test reads it
  // from there.
  static Outline Bevelled(double length) { return {0, 0, 1, 20, 0, 1, 20, length - 2, 1, 18, length, 1, 0, length}; }
  // The point between the two ends lies on the rounding: seen from its centre (15, length - 5) it
  // is 4 out and 3 along, which makes a radius of 5.
  static Outline Rounded(double length) {
    return {0, 0, 1, 20, 0, 1, 20, length - 5, 2, 19, length - 2, 15, length, 1, 0, length};
  }
  // It goes over into its end, and shows that line as its own.
  static Outline Blended(double length) {
    // This is how far the middle of a quarter circle of radius 5 stays away from both sides of the
    // corner, about 1.464. For a length of 100 the middle point is (18.536, 98.536), which is 5
    // from the centre (15, 95).
    const double bend = 5 * (1 - std::sqrt(0.5));
    return {0, 0, 1, 20, 0, 1, 20, length - 5, 3, 20 - bend, length - bend, 15, length, 1, 0, length};
  }
  struct Shaft {
    // The document already exists here, because its member initializer runs before this body.
    // Nothing in Shaft closes it, so links can still lead to it when the Shaft itself is gone.
    explicit Shaft(const Outline& outline) {
      feature = QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), alongX, ToProfile(outline), QOR2PI);
    }
    QORDocument* document = QORPartBuilder::CreatePart("Shaft");
    QORISpecObject_var feature;
  };
  // The first number of a point in an outline goes along Y and is the radius, the second goes
  // along X, the axis of the shaft. So (20, 100) is the point x = 100, y = 20.
  static inline const QORMathPlane alongX{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};

  // At its end, 100 from its start.
  void Annotate(const Shaft& shaft) {
    view = sheet.Show(QORPartBuilder::GetRoot(shaft.document), Sheet::Top());
    const QORMathPoint2D tip(100, 5), place(100, -10);
    // Both annotations are tied to this one line, at y = 5 and at y = -10. The end of the shaft is
    // seen there from the side, as a straight line across the axis.
    const QORBaseUnknown_var edge = FindShownLine(tip);
    leader_ = WriteNote(view, tip, edge);
    const QORUnicodeString texts[] = {"", "1.6", "", "", "", ""};
    roughness_ = QORDrwRoughnessFactory(view).CreateDrwRoughness(place.x, place.y, 3.5, texts, 1, 1, 1);
    EXPECT_EQ(roughness_->SetAssociativePosition(edge, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    EXPECT_EQ(roughness_->SetAssociativeOrientation(edge, AssNearestPoint), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    // The angle is read after the update and not taken from the call that created the symbol, so
    // that ExpectAt compares two angles that both come out of an update.
    degrees_ = roughness_->GetOrientation();
  }
  // Several items can lie on top of each other at a place, such as the end of a shaft and the
  // mouth of its bore. Those in another show mode are passed over, and the first match wins.
  // Without a match the result is null.
  QORIDrawItem_var FindShownLine(const QORMathPoint2D& place) const {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
      if (item->GetShowMode() == 'v' && QORGetDistance(item, place) < 1e-6) return item;
    return nullptr;
  }
  // Updates the sheet itself, so callers only change the model before it. Several changes made
  // between two calls therefore reach the annotations as one. The tip and the symbol must move
  // along the axis only, keeping their y of 5 and -10, and the symbol must not turn.
  void ExpectAt(double end) const {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_LT(leader_->GetPoint(1).DistanceTo({end, 5}), 1e-6) << leader_->GetPoint(1).x;
    QORMathPoint2D place;
    roughness_->GetPosition(place.x, place.y);
    EXPECT_LT(place.DistanceTo({end, -10}), 1e-6) << place.x;
    EXPECT_NEAR(roughness_->GetOrientation(), degrees_, 1e-6);
  }

 private:
  QORIDrwLeader_var leader_;
  QORIDrwAnnotation_var roughness_;
  double degrees_ = 0;
};

TEST_F(NotesOnTreatedEdges, GoOnAtWhatTheyHaveBecome) {
  const std::pair<const char*, Outline (*)(double)> treatments[] = {
      {"bevelled", Bevelled}, {"rounded", Rounded}, {"blended", Blended}};
  for (const auto& [what, treat] : treatments)
    for (const bool isAdded : {true, false}) {
      SCOPED_TRACE(testing::Message() << what << (isAdded ? " later" : " at first"));
      // Both directions are run with the same code: the edge is either plain when the notes are
      // tied to it and treated later, or treated at first and plain later.
      const auto before = isAdded ? Plain : treat, after = isAdded ? treat : Plain;
      const Shaft shaft(before(100)), revision(after(100));
      Annotate(shaft);
      // The steps change the treatment alone (110 to 110), the length alone (110 to 100) and both
      // at once (100 to 103 and back). The last one restores the first outline, so that the shaft
      // can stand for the old version in the loop below.
      for (const auto& outline : {after(100), after(110), before(110), before(100), after(103), before(100)}) {
        QORFields(shaft.feature).SetReals("Profile", outline);
        ExpectAt(outline.back());
      }
      // Here the links go over to the other document and then return. Both shafts are 100 long at
      // this point, so the annotations must not move at all.
      for (const Shaft* const shown : {&revision, &shaft}) {
        ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), shown->document->GetDocId()), S_OK);
        ExpectAt(100);
      }
      // The sheet is used again by the next case, which shows its own view and must not have this
      // one in its updates.
      QORDeleteFeature(view);
    }
}

// A casting is 3 longer than the finished part, its rim has a draft in place of the bevel, and its core another form.
TEST_F(NotesOnTreatedEdges, GoOnAtAMachinedFaceOfItsCasting) {
  // Both cores start 1 beyond the end of their shaft, at 101 and 104, so that they open its end
  // face. The mouth of the finished one has a radius of 8 and so covers the tip at y = 5 in the
  // view, while that of the casting stays just short of it.
  const Outline finished[] = {Bevelled(100), {0, 101, 1, 8, 101, 1, 8, 90, 1, 6, 90, 1, 6, 60, 1, 0, 60}},
                casting[] = {{0, 0, 1, 19, 0, 1, 18, 103, 1, 0, 103}, {0, 104, 1, 5, 104, 1, 4, 60, 1, 0, 60}};
  const auto addCore = [](const Shaft& shaft, const Outline& core) {
    return QORPartBuilder::AddShaft(QORPartBuilder::GetTool(shaft.document), alongX, ToProfile(core), QOR2PI, 1);
  };
  const Shaft part(finished[0]), other(casting[0]);
  const QORISpecObject_var core = addCore(part, finished[1]);
  addCore(other, casting[1]);
  Annotate(part);
  // std::pair turns each array into a pointer to its first outline, which gives both pairs the
  // same type, as the braced list requires. The finished state comes last, so the part is back at
  // 100 for the loop after this one.
  for (const auto& [outline, end] : {std::pair(casting, 103), std::pair(finished, 100)}) {
    QORFields(part.feature).SetReals("Profile", outline[0]);
    QORFields(core).SetReals("Profile", outline[1]);
    ExpectAt(end);
  }
  for (const auto& [shown, end] : {std::pair(&other, 103), std::pair(&part, 100)}) {
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), shown->document->GetDocId()), S_OK);
    ExpectAt(end);
  }
}

TEST_F(NotesOnTreatedEdges, StayOnTheHeadOfAScrewWhenThatLosesItsBevel) {
  // The head is added to this outline after (6.5, 0), so each head begins with the number that
  // leads to its next point and not with a point of its own.
  const Outline shank{0, -20, 1, 4, -20, 1, 4, 0, 1, 6.5, 0};
  const auto draw = [&shank](const Outline& head) {
    Outline outline = shank;
    outline.insert(outline.end(), head.begin(), head.end());
    return outline;
  };
  const Shaft bevelled(draw({1, 6.5, 7, 1, 5.5, 8, 1, 0, 8})), plain(draw({1, 6.5, 8, 1, 0, 8}));
  view = sheet.Show(QORPartBuilder::GetRoot(bevelled.document), Sheet::Top());
  // One is on the underside of the head and one on its top, 8 apart. Without the bevel both
  // circles have a radius of 6.5, so their size does not tell which of them replaces the top one
  // of 5.5.
  const QORMathPoint2D below(0, 5), above(8, 5);
  const QORIDrwLeader_var leaders[] = {WriteNote(view, below, FindItem(below)),
                                       WriteNote(view, above, FindItem(above))};
  for (const Shaft* const shown : {&plain, &bevelled}) {
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), shown->document->GetDocId()), S_OK);
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_LT(leaders[0]->GetPoint(1).DistanceTo(below), 1e-6) << leaders[0]->GetPoint(1).x;
    EXPECT_LT(leaders[1]->GetPoint(1).DistanceTo(above), 1e-6) << leaders[1]->GetPoint(1).x;
  }
}

// Its cylinder is seen as a circle, and the other edge of the bevel just inside of that.
TEST_F(NotesOnTreatedEdges, StayOnTheRimOfADiscSeenAlongItsAxis) {
  struct Disc {
    double radius, bevel;
    Outline Draw() const {
      // Without this case the corner would be given twice, as (radius, 10) and again (radius, 10),
      // with a side of no length between them.
      if (bevel == 0) return {0, 0, 1, radius, 0, 1, radius, 10, 1, 0, 10};
      return {0, 0, 1, radius, 0, 1, radius, 10 - bevel, 1, radius - bevel, 10, 1, 0, 10};
    }
  };
  // The rows take the bevel away and then change the size too, change both at once, or add the
  // bevel together with a new size. The first disc of a row is also the first step, where nothing
  // may move.
  const std::vector<Disc> revisions[] = {{{20, 2}, {20, 0}, {30, 2}}, {{20, 2}, {30, 0}, {40, 2}}, {{20, 0}, {30, 2}}};
  for (const std::vector<Disc>& discs : revisions)
    for (const bool isEdited : {true, false}) {
      const Shaft first(discs[0].Draw());
      view = sheet.Show(QORPartBuilder::GetRoot(first.document), {{0, 0, 0}, {0, 1, 0}, {0, 0, 1}});
      std::vector<std::pair<QORIDrwLeader_var, QORIDrwAnnotation_var>> annotations;  // on the rims of both ends
      for (const QORIDrawItem_var& rim : Sheet::ItemsOf(view)) {
        // This is 20 from the centre, since 144 + 256 = 400, and so on the rim of every first
        // disc. The inner edge of a bevel has a radius of 18 there, is 2 away and gets no note.
        const QORMathPoint2D tip(12, 16);
        if (QORGetDistance(rim, tip) > 1e-6) continue;
        QORUnicodeString number = "7";
        const QORIDrwAnnotation_var balloon = QORDrwBalloonFactory(view).CreateBalloon(0, 0, 15, 20, number);
        EXPECT_EQ(balloon->SetAssociativePosition(rim, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
        annotations.emplace_back(WriteNote(view, tip, rim), balloon);
      }
      EXPECT_EQ(annotations.size(), 2);
      for (const Disc& disc : discs) {
        SCOPED_TRACE(testing::Message() << disc.radius << " x " << disc.bevel << (isEdited ? ", edited" : ""));
        if (isEdited)
          QORFields(first.feature).SetReals("Profile", disc.Draw());
        else
          ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), Shaft(disc.Draw()).document->GetDocId()), S_OK);
        EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
        for (const auto& [leader, balloon] : annotations) {
          QORMathPoint2D place;
          balloon->GetPosition(place.x, place.y);
          // Only the distance from the centre is checked, not the direction. A tie to the wrong
          // edge of the bevel would show up as 28 instead of 30. The balloon began at (15, 20), 25
          // from the centre, and has to keep its 5 beyond the rim.
          EXPECT_NEAR(leader->GetPoint(1).DistanceTo({}), disc.radius, 1e-6);
          EXPECT_NEAR(place.DistanceTo({}), disc.radius + 5, 1e-6);
        }
      }
      QORDeleteFeature(view);
    }
}

TEST_F(NotesOnTreatedEdges, GoOnAtABevelThatIsCutOff) {
  const Shaft shaft(Plain(100));
  Annotate(shaft);
  // Its slanted side runs from (18, 100) through (20, 98) to (22, 96), so the shaft gets the shape
  // of Bevelled(100). Here the bevel is a feature of its own, and the outline of the shaft does
  // not change.
  const QORISpecObject_var bevel = QORPartBuilder::AddShaft(QORPartBuilder::GetTool(shaft.document), alongX,
                                                            {18, 100, 1, 22, 100, 1, 22, 96, 1, 20, 98}, QOR2PI, 1);
  ExpectAt(100);
  QORDeleteFeature(bevel);
  ExpectAt(100);
}

TEST_F(NotesOnTreatedEdges, StayWithTheirHole) {
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORMathPoint2D onRim(31, 30);
  const QORIDrwLeader_var leader = WriteNote(view, onRim, FindItem(onRim));
  QORFields(plate.left).SetReal("Counterbore", 4);
  Plate::SetDiameter(plate.left, 14);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  Plate::SetDiameter(plate.left, 16);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // The hole is centred at (25, 30), and a diameter of 16 puts the rim at 25 + 8 = 33. The tip
  // began at 31, on a radius of 6.
  EXPECT_LT(leader->GetPoint(1).DistanceTo({33, 30}), 1e-6) << leader->GetPoint(1).x;

  QORDeleteFeature(plate.left);
  // The rim of the new hole passes (30, 30), only 3 from the tip. Being near is not enough to take
  // over the note.
  plate.AddHole(35, 30, 10);
  EXPECT_NE(QORUpdateContainer(sheet.GetContainer()), S_OK) << "another one is no heir";
  EXPECT_FALSE(leader->GetAssociativePosition());
}

// At its floor, on the other side of the plate, or in a rebate around it: any line that runs there may be the one that
// is meant.
TEST_F(NotesOnTreatedEdges, GoOnAtTheRimOfTheirHoleWhereverThatEnds) {
  using Step = std::function<void(const Plate&)>;
  const auto drill = [](double depth) -> Step {
    return [depth](const Plate& board) { QORFields(board.left).SetReal("Depth", depth); };
  };
  const auto plane = [](double thickness) -> Step {
    return [thickness](const Plate& board) { QORFields(board.pad).SetReal("Size", thickness); };
  };
  // Shared by the next two steps through references, even when they are copied into the cases.
  // Filling therefore works only after cutting.
  QORISpecObject_var rebate;
  const Step cutRebate = [&rebate](const Plate& board) {
    rebate = board.AddHole(25, 30, 20);
    QORFields(rebate).SetReal("Depth", 4);
  };
  const Step fillRebate = [&rebate](const Plate&) { QORDeleteFeature(rebate); };
  const struct {
    const char* what;
    Step first;
    std::vector<Step> next;
  } cases[] = {{"a blind hole goes through", drill(6), {drill(10)}},
               {"a hole is blind for a while", drill(10), {drill(6), drill(10)}},
               {"it lies in a thicker plate for a while", drill(6), {plane(12), plane(10)}},
               {"it loses its rebate", cutRebate, {fillRebate}},
               {"it has a rebate for a while", drill(10), {cutRebate, fillRebate}}};
  for (const auto& [what, first, next] : cases)
    for (const bool isDetail : {false, true}) {
      SCOPED_TRACE(testing::Message() << what << (isDetail ? ", in a detail" : ""));
      const Plate board;
      first(board);
      view = sheet.Show(board.GetRoot(), Sheet::Top());
      if (isDetail) {  // which shows no other line of the plate
        // The circle reaches 15 around (25, 30), which takes in the rebate with its radius of 10
        // and also the rim at (36, 30) once the hole has been moved.
        QORDrawingServices::MakeDetail(view, {sheet.Circle({25, 30}, 15)});
        Sheet::Update(view);
      }
      const QORMathPoint2D onRim(31, 30), onRebate(35, 30);
      std::vector<QORIDrwLeader_var> leaders, ofRebate;
      for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
        if (QORGetDistance(item, onRim) < 1e-6) leaders.push_back(WriteNote(view, onRim, item));
        if (QORGetDistance(item, onRebate) < 1e-6) ofRebate.push_back(WriteNote(view, onRebate, item));
      }
      // One line for each end of the hole, both seen as the same circle. The notes on both have to
      // follow.
      ASSERT_EQ(leaders.size(), 2);
      const auto expectAt = [&](const QORMathPoint2D& tip) {
        // Only the case that starts with the rebate has notes on it. The update that loses them
        // fails once; the list is emptied below, so the next call expects S_OK although those
        // notes are still untied.
        EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), ofRebate.empty() ? S_OK : E_FAIL);
        for (const QORIDrwLeader_var& leader : leaders)
          EXPECT_LT(leader->GetPoint(1).DistanceTo(tip), 1e-6) << leader->GetPoint(1).x;
        for (const QORIDrwLeader_var& leader : std::exchange(ofRebate, {})) {
          EXPECT_FALSE(leader->GetAssociativePosition()) << "the hole is no heir of its rebate";
          EXPECT_LT(leader->GetPoint(1).DistanceTo(onRebate), 1e-6) << leader->GetPoint(1).x;
        }
      };
      for (const Step& change : next) {
        change(board);
        expectAt(onRim);
      }
      Plate::MoveHole(board.left, 30, 30);
      expectAt({36, 30});
    }
}

// The next version of a baffle has another number of screws, drilled before the rebate in which they sit.
TEST_F(NotesOnTreatedEdges, ComeBackToTheirScrewAfterAVersionWithoutIt) {
  constexpr double onCircle = 25;
  const auto findScrew = [](double pitchRadius, int i, int count) {
    // With 3 and with 4 screws the first one is at the angle 0.5. The others differ, at thirds of
    // a turn and at quarters, so screws 1 and 2 of the first version have no counterpart among the
    // four.
    return QORMathPoint2D(50 + pitchRadius, 50).Rotated({50, 50}, 0.5 + i * QOR2PI / count);
  };
  const auto makeBaffle = [&](double pitchRadius, int count, bool hasRebateFirst) {
    QORDocument* const baffle = QORPartBuilder::CreatePart("Baffle");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(baffle);
    const auto drill = [&tool](const QORMathPoint2D& at, double diameter, double depth) {
      QORPartBuilder::AddHole(tool, {at.x, at.y, 20}, {0, 0, -1}, diameter, depth);
    };
    QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 100, 0, 1, 100, 100, 1, 0, 100}, 20);
    // Either order leaves the same solid, as the screws at a radius of 25 are well inside the
    // rebate of 30. Only the order of the features differs, so a screw cannot be known by its
    // number among the holes.
    if (hasRebateFirst) drill({50, 50}, 60, 5);
    for (int i = 0; i < count; ++i) drill(findScrew(pitchRadius, i, count), 4, 15);
    if (!hasRebateFirst) drill({50, 50}, 60, 5);
    return baffle;
  };
  QORDocument *const baffle = makeBaffle(onCircle, 3, true), *const next = makeBaffle(onCircle, 4, false),
                     *const last = makeBaffle(onCircle - 2, 3, false);
  view = sheet.Show(QORPartBuilder::GetRoot(baffle), Sheet::Top());
  const QORMathVector2D toRim(2, 0);
  std::vector<QORIDrwLeader_var> leaders;
  for (int i = 0; i < 3; ++i) {
    const QORMathPoint2D onRim = findScrew(onCircle, i, 3) + toRim;
    leaders.push_back(WriteNote(view, onRim, FindItem(onRim)));
  }
  const auto expectAt = [&](double pitchRadius, QORDocument* shown, HRESULT result) {
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), shown->GetDocId()), S_OK);
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), result);
    for (int i = 0; i < 3; ++i) {
      const QORMathPoint2D tip = leaders[i]->GetPoint(1);
      EXPECT_LT(tip.DistanceTo(findScrew(pitchRadius, i, 3) + toRim), 1e-6) << i << ": " << tip.x << ' ' << tip.y;
    }
  };
  // Two notes lose their screw here, but all three tips must stay where the first version had
  // them. The next call shows that the old ties are taken up again, and the last that they also
  // follow screws that are 2 nearer to the centre.
  expectAt(onCircle, next, E_FAIL);
  expectAt(onCircle, baffle, S_OK);
  expectAt(onCircle - 2, last, S_OK);
}

// Numbers are engraved beside the cutouts of a panel, which move in the same update.
TEST_F(NotesOnTreatedEdges, GoAlongWithWhatMovesAtOnce) {
  struct Panel : Plate {
    static std::vector<double> Outline(double x, double y) {
      return {x, y, 1, x + 20, y, 1, x + 20, y + 10, 1, x, y + 10};
    }
    void Move(const QORMathVector2D& way) const {
      MoveHole(left, 25 + way.x, 30 + way.y);
      QORFields(window).SetReals("Profile", Outline(47 + way.x, 5 + way.y));
    }
    // The tool comes from the base class, which is complete before this initializer runs.
    QORISpecObject_var window =
        QORPartBuilder::AddPad(tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, ToProfile(Outline(47, 5)), -10, 1);
  };
  const std::pair<const char*, void (*)(const Panel&)> treatments[] = {
      {"a counterbore", [](const Panel& panel) { QORFields(panel.left).SetReal("Counterbore", 4); }},
      {"a sheet that is thicker than they are deep",
       [](const Panel& panel) { QORFields(panel.pad).SetReal("Size", 12); }},
      {"a step around the window", [](const Panel& panel) {
         // The step is drawn 1 around the window where Move has put it, from (55, 7) to (75, 17).
         // That is why the treatment has to come after the move.
         QORPartBuilder::AddPad(panel.tool, {{0, 0, 8}, {1, 0, 0}, {0, 1, 0}}, {54, 6, 1, 76, 6, 1, 76, 18, 1, 54, 18},
                                2, 1);
       }}};
  // First the point on the edge, then the place of the number beside it. The first two belong to
  // the hole, the other three to sides of the window. All must move by the same (8, 2), so (25,
  // 39) becomes (33, 41).
  const std::pair<QORMathPoint2D, QORMathPoint2D> places[] = {
      {{25, 36}, {25, 39}}, {{19, 30}, {17, 30}}, {{52, 15}, {52, 17}}, {{67, 8}, {70, 8}}, {{47, 12}, {44, 12}}};
  const QORMathVector2D way(8, 2);
  for (const auto& [what, treat] : treatments)
    for (const bool isEdited : {true, false}) {
      SCOPED_TRACE(testing::Message() << what << (isEdited ? "" : " in the next version"));
      const Panel panel, next;
      view = sheet.Show(panel.GetRoot(), Sheet::Top());
      std::vector<QORIDrwAnnotation_var> numbers;
      for (const auto& [onEdge, place] : places) {
        QORUnicodeString number = "1";
        const QORIDrawItem_var edge = FindItem(onEdge);
        numbers.push_back(
            QORDrwSimpleTextFactory(view).CreateFeatText(place.x, place.y, JustifyLeft, 2, 1, &number, nullptr));
        ASSERT_EQ(numbers.back()->SetAssociativePosition(edge, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
      }
      QORUpdateContainer(sheet.GetContainer());

      const Panel& changed = isEdited ? panel : next;
      changed.Move(way);
      treat(changed);
      ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), changed.document->GetDocId()), S_OK);
      EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      for (std::size_t i = 0; i < numbers.size(); ++i) {
        QORMathPoint2D now;
        numbers[i]->GetPosition(now.x, now.y);
        EXPECT_LT(now.DistanceTo(places[i].second + way), 1e-6) << i << ": " << now.x << ' ' << now.y;
      }
      QORDeleteFeature(view);
    }
}

// Bolt holes of a flange cut the foot of its neck. This was no step between the two.
TEST_F(NotesOnTreatedEdges, LeaveTheFootAloneThatTheirHoleHasCut) {
  QORDocument* const flange = QORPartBuilder::CreatePart("Flange");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(flange);
  QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}},
                           {0, 0, 1, 50, 0, 1, 50, 10, 1, 20, 10, 1, 20, 60, 1, 0, 60}, QOR2PI);
  QORISpecObject_var hole;
  // The holes reach from 18 to 30 on either side and so cut into the foot, which has a radius of
  // 20. The variable keeps the last one, at 24; the other stays in the part with a rim of the same
  // size.
  for (const double x : {-24, 24}) hole = QORPartBuilder::AddHole(tool, {x, 0, 10}, {0, 0, -1}, 12, 10);
  view = sheet.Show(QORPartBuilder::GetRoot(flange), QORMathPlane());
  const QORMathPoint2D onRim(24, 6);
  std::vector<QORIDrwLeader_var> leaders;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
    if (QORGetDistance(item, onRim) < 1e-6) leaders.push_back(WriteNote(view, onRim, item));
  ASSERT_EQ(leaders.size(), 2) << "above and below";
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // The foot gets back the piece that the hole had taken, about 4.7 from the tip. It is a new line
  // near the old one, yet no heir of the rim.
  QORDeleteFeature(hole);
  EXPECT_NE(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (const QORIDrwLeader_var& leader : leaders) {
    EXPECT_FALSE(leader->GetAssociativePosition());
    EXPECT_LT(leader->GetPoint(1).DistanceTo(onRim), 1e-6) << leader->GetPoint(1).x;
  }
}

// The neck was built on the flange, and a hole with room for the head of its bolt has cut both.
TEST_F(NotesOnTreatedEdges, LeaveTheFootAloneOfANeckThatTheirHoleHasCut) {
  QORDocument* const flange = QORPartBuilder::CreatePart("Flange");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(flange);
  const QORMathPlane upright{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}};
  QORPartBuilder::AddShaft(tool, upright, {0, 0, 1, 50, 0, 1, 50, 10, 1, 0, 10}, QOR2PI);
  QORPartBuilder::AddShaft(tool, upright, {0, 10, 1, 20, 10, 1, 20, 60, 1, 0, 60}, QOR2PI);
  const QORISpecObject_var hole = QORPartBuilder::AddHole(tool, {24, 0, 20}, {0, 0, -1}, 12, 20);
  view = sheet.Show(QORPartBuilder::GetRoot(flange), Sheet::Front());
  // The edge stands where the circles of neck and hole cross: x * x + y * y = 400 and (x - 24) *
  // (x - 24) + y * y = 36 give x = 940 / 48, about 19.58. With 48 in place of 48.0 the division
  // would drop the fraction. The height of 13 is 3 above the foot.
  const QORMathPoint2D onWall((20 * 20 + 24 * 24 - 6 * 6) / 48.0, 13);
  const QORIDrwLeader_var leader = WriteNote(view, onWall, FindItem(onWall));
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORDeleteFeature(hole);
  EXPECT_NE(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_LT(leader->GetPoint(1).DistanceTo(onWall), 1e-6) << leader->GetPoint(1).y;
}

// Two others that overlapped have parted, and leave a piece of the edge between them.
TEST_F(NotesOnTreatedEdges, StayInTheirNotchWhileThatIsFilled) {
  const auto cut = [](double left, double floor) {
    return Outline{left, floor, 1, left + 8, floor, 1, left + 8, 80, 1, left, 80};
  };
  std::vector<QORISpecObject_var> notches;
  for (const double left : {10, 40, 46}) notches.push_back(AddBox({left, 50}, {left + 8, 80}, 0, 10, 1));
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORMathPoint2D onFloor(13, 50);
  const QORIDrwLeader_var leader = WriteNote(view, onFloor, FindItem(onFloor));
  QORUpdateContainer(sheet.GetContainer());

  // A floor at 70 lies beyond the edge of the plate at 60, so nothing of this notch is left in it.
  // In the same update the other two part, to 40 to 48 and 52 to 60, and the edge between them
  // appears as a new line that must not get the note.
  QORFields(notches[0]).SetReals("Profile", cut(10, 70));
  QORFields(notches[2]).SetReals("Profile", cut(52, 50));
  EXPECT_NE(QORUpdateContainer(sheet.GetContainer()), S_OK) << "it has lost its edge";
  EXPECT_LT(leader->GetPoint(1).DistanceTo(onFloor), 1e-6) << leader->GetPoint(1).x;
  // The notch is back with a lower floor, and the note has to find it again although the update
  // before had failed.
  QORFields(notches[0]).SetReals("Profile", cut(10, 45));
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_LT(leader->GetPoint(1).DistanceTo({13, 45}), 1e-6) << leader->GetPoint(1).x;
}

TEST_F(NotesOnTreatedEdges, GoOnAtOneOfSeveralPiecesThatLosesItsBevel) {
  for (const double left : {30, 60}) AddBox({left, 50}, {left + 8, 80}, 0, 10, 1);
  // It runs from 36 to 62 and so ends inside both notches, at 30 to 38 and 60 to 68. Only the
  // piece between them, from 38 to 60, has the bevel, which goes from y = 57 on top to y = 60 at a
  // height of 7. Without it the tip has to move on by 3, from 57 to 60.
  const QORISpecObject_var bevel = QORPartBuilder::AddPad(plate.tool, {{36, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                                                          {57, 10, 1, 60, 7, 1, 70, 7, 1, 70, 20, 1, 57, 20}, 26, 1);
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORMathPoint2D onBevel(50, 57);
  const QORIDrwLeader_var leader = WriteNote(view, onBevel, FindItem(onBevel));
  QORUpdateContainer(sheet.GetContainer());
  QORDeleteFeature(bevel);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_LT(leader->GetPoint(1).DistanceTo({50, 60}), 1e-6) << leader->GetPoint(1).x;
}

}  // namespace

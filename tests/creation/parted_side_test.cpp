// Sides that lie flush are one line of the view, and one face of the part. Once they are apart again, everybody goes
// with the one that was picked.
#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

class PartedSide : public PartDimension {
 protected:
  PartedSide() { Plate::MoveHole(plate.left, 0, 25); }
  // A tooth between x = -foot and foot at its lower end, and between -head and head at its upper end.
  void Draw(double foot, double head) const {
    QORFields(plate.pad).SetReals("Profile", {-foot, 0,  1, foot,  0,  1, foot,  20, 1, head,  30, 1,
                                              head,  50, 1, -head, 50, 1, -head, 30, 1, -foot, 20});
  }
};

TEST_F(PartedSide, IsMeasuredWhereItWasPicked) {
  for (const auto& [y, width] : {std::pair(10.0, 44), std::pair(40.0, 24)}) {
    SCOPED_TRACE(y);
    Draw(20, 20);
    Sheet::Update(view);
    const QORIDrwDimDimension_var across = Create(DrwDimDistance, {{{-20, y}}, {{20, y}}}, {0, -10}),
                                  toHole = Create(DrwDimDistance, {{{-20, y}}, {{0, 31}, AnnPickAxis}}, {0, 60});
    Expect(across, 40);
    Draw(22, 12);
    Expect(across, width);
    Expect(toHole, width / 2);
    Draw(21, 21);
    Expect(across, 42);
  }
}

TEST_F(PartedSide, OfSeveralBoxesBelongsToTheOneThatWasPicked) {
  for (const auto& [isLowerFirst, isCut] : {std::pair(true, false), {false, false}, {true, true}, {false, true}}) {
    SCOPED_TRACE(testing::Message() << (isLowerFirst ? "lower" : "upper") << " one first" << (isCut ? ", cut" : ""));
    QORISpecObject_var lower, upper;
    const auto add = [&](QORISpecObject_var& box, double z) { box = AddBox({200, 0}, {300, 60}, z, z + 25); };
    if (isLowerFirst) add(lower, 0);
    add(upper, 25);
    if (!isLowerFirst) add(lower, 0);
    view = sheet.Show(plate.GetRoot(), Sheet::Front());
    if (isCut) {
      const double ends[] = {-5, 30, 305, 30};
      QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(ends, ends + 2);
      Sheet::Update(view);
    }
    const QORIDrwDimDimension_var ofLower = Create(DrwDimDistance, {{{200, 10}}, {{300, 10}}}, {250, -10}),
                                  ofUpper = Create(DrwDimDistance, {{{200, 40}}, {{300, 40}}}, {250, 70});
    QORFields(upper).SetReals("Profile", {210, 0, 1, 285, 0, 1, 285, 60, 1, 210, 60});
    Expect(ofLower, 100);
    Expect(ofUpper, 75);
    QORDeleteFeature(upper);
    QORDeleteFeature(lower);
  }
}

TEST_F(PartedSide, KeepsItsNotes) {
  Draw(20, 20);
  Sheet::Update(view);
  const QORMathPoint2D tips[] = {{-20, 10}, {20, 10}, {-20, 40}, {20, 40}};
  std::vector<QORIDrwLeader_var> leaders;
  for (const QORMathPoint2D& tip : tips) leaders.push_back(WriteNote(view, tip, FindItem(tip)));
  Draw(22, 12);
  QORUpdateContainer(sheet.GetContainer());
  for (std::size_t i = 0; i < leaders.size(); ++i) {
    SCOPED_TRACE(i);
    const QORMathPoint2D tip = leaders[i]->GetPoint(1);
    EXPECT_NEAR(std::abs(tip.x), tips[i].y < 20 ? 22 : 12, 1e-6);
    EXPECT_NEAR(tip.y, tips[i].y, 1e-6);
  }
}

// The bow of a karabiner, whose two radii are equal in one revision.
TEST_F(PartedSide, OfABowHasItsRadiusWhileThatIsTheOtherOneToo) {
  constexpr double top = 60;
  const auto draw = [](const Plate& part, double right, double left, int hand) {
    const double r = hand * right, l = -hand * left, rightEnd = top - right, leftEnd = top - left;
    const QORMathPoint2D onRight(0.6 * r, top - 0.2 * right), onLeft(0.6 * l, top - 0.2 * left);
    QORFields(part.pad).SetReals("Profile",
                                 {l, -10,      1, 0,         -10,       1, 0,   0, 1,        r,        0, 1,
                                  r, rightEnd, 2, onRight.x, onRight.y, 0, top, 2, onLeft.x, onLeft.y, l, leftEnd});
    Plate::MoveHole(part.left, 0, 25);
  };
  const struct {
    const char* name;
    int hand;
    bool isExchanged;
  } rows[] = {{"edited", 1, false}, {"next revision", 1, true}, {"other hand", -1, true}};
  for (const auto& [name, hand, isExchanged] : rows) {
    SCOPED_TRACE(name);
    draw(plate, 30, 25, 1);
    const Sheet own;
    view = own.Show(plate.GetRoot(), Sheet::Top());
    const QORMathPoint2D onRight(24, 48), onLeft(-20, 50);
    const auto annotate = [&](const QORMathPoint2D& pick) {
      return [&, radius = Create(DrwDimRadius, {{pick}}, {pick.x, 70}), side = pick.x,
              height = Create(DrwDimDistance, {{{10, 0}}, {pick, AnnPickAxis}}, {pick.x, 10}),
              note = WriteNote(view, pick, FindItem(pick))](double wanted, int shownHand) {
        Expect(radius, wanted);
        Expect(height, top - wanted);
        const QORMathPoint2D tip = note->GetPoint(1);
        EXPECT_NEAR(tip.DistanceTo({0, top - wanted}), wanted, 1e-6);
        EXPECT_GT(tip.x * side * shownHand, 0);
      };
    };
    const auto expectRight = annotate(onRight), expectLeft = annotate(onLeft);
    const auto expect = [&](double right, double left, int shownHand = 1) {
      QORUpdateContainer(own.GetContainer());
      expectRight(right, shownHand);
      expectLeft(left, shownHand);
    };
    expect(30, 25);
    draw(plate, 28, 28, 1);
    expect(28, 28);
    const Plate next;
    const Plate& shown = isExchanged ? next : plate;
    draw(shown, 28, 28, hand);
    if (isExchanged) QORMoveLinksToDocument(own.GetContainer(), next.document->GetDocId());
    expect(28, 28, hand);
    draw(shown, 32, 26, hand);
    expect(32, 26, hand);
  }
}

}  // namespace

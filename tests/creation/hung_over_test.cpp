// Some components of an assembly are exchanged for their other hand and take up the same room, as doors that are hung
// on their other side. All others stay, and with them whatever is measured from there.
#include <array>
#include <functional>

#include "host/features/fields.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

// Two doors between walls, one above the other, with their locks at one side. There, the upper one has a notch, and its
// other hand another lock.
class HungOver : public PartDimension {
 protected:
  // A wall is 20 wide and leaves a gap of 1.5, so a door runs from x = 21.5 to 368.5. The upper
  // one has its foot at 610, 10 above the top of the lower one.
  static constexpr double wall = 20, gap = 1.5, width = 347, height = 600, above = 610, thick = 12, fromEdge = 30,
                          step = 15;
  static constexpr double left = wall + gap, right = left + width;  // of the door

  static QORDocument* Make(const char* name, const std::vector<QORMathPoint2D>& corners) {
    QORDocument* const part = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), Sheet::Front(), ToProfile(JoinCorners(corners)), thick);
    return part;
  }
  static QORDocument* MakeDoor(bool isLockLeft, bool hasNotch) {
    std::vector<QORMathPoint2D> corners = {{0, 0}, {width, 0}, {width, height}, {0, height}};
    if (hasNotch)
      corners = {{0, 0}, {width, 0}, {width, 400}, {width - step, 400}, {width - step, height}, {0, height}};
    // The mirror image stays within 0 to 347: the notch at 332 to 347 comes to lie at 0 to 15. The
    // corners then run the other way round.
    if (isLockLeft)
      for (QORMathPoint2D& corner : corners) corner.x = width - corner.x;
    QORDocument* const part = Make(isLockLeft ? "Left door" : "Right door", corners);
    // Only the upper door with its lock at the left gets a hole of 25, the others have one of 19.
    // The centre lies 30 from the edge on the lock side, at x = 30 or 317.
    QORPartBuilder::AddHole(QORPartBuilder::GetTool(part), {isLockLeft ? fromEdge : width - fromEdge, -thick, 300},
                            {0, 1, 0}, isLockLeft && hasNotch ? 25 : 19, thick);
    return part;
  }
  using Doors = std::array<QORDocument*, 2>;
  static Doors MakeDoors(bool areLocksLeft) { return {MakeDoor(areLocksLeft, false), MakeDoor(areLocksLeft, true)}; }
  static QORIProduct_var Build(QORDocument* side, const Doors& doors) {
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Lockers"));
    // The doors have to be added before the walls, as they are looked up later under the numbers 0
    // and 1 among the instances.
    for (int i : {0, 1}) QORProductBuilder::AddInstance(root, doors[i], {{}, {left, 0, i * above}});
    for (const double x : {0.0, right + gap, right + 500}) QORProductBuilder::AddInstance(root, side, {{}, {x, 0, 0}});
    return root;
  }

  // From one side of the door to something that was drawn.
  QORIDrwDimDimension_var MeasureToLine(const QORMathPoint2D& picked, double x) const {
    // The line is drawn into the view and belongs to no component, so it stays when the doors
    // change.
    const QORMathPoint2D start(x, -100), end(x, 700);
    const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
    const QORIDrawItem_var side = FindItem(picked);
    QORDimensionDefinition definition(DrwDimDistance);
    definition.SetDimElement(0, side, picked, AnnPickElement);
    definition.SetDimElement(1, line, start, AnnPickElement);
    definition.SetDimLineOrientation(DrwDimProjectedMeasure, DrwDimNoRep, nullptr, 0);
    QORIDrwDimDimension_var distance;
    EXPECT_EQ(QORDrwDimFactory(view).CreateDimension(&definition, distance.Receive()), S_OK);
    return distance;
  }
  void Draw() {
    dimensions.clear();
    notes.clear();
    for (const double foot : {0.0, above}) {
      // Takes the value for the doors as drawn and the one for their other hand. Where both are
      // equal, the dimension must not change.
      const auto measure = [&](const Pick& from, const Pick& to, double value, double inOtherHand) {
        dimensions.push_back({Create(DrwDimDistance, {from, to}, {from.point.x, 800}), value, inOtherHand});
      };
      const auto at = [&](double x) { return Pick{{x, foot + 90}}; };
      constexpr double lock = right - fromEdge;
      // The hole has its centre 300 above the foot and a radius of 9.5, so this is the top of its
      // rim. Picked as an axis, it stands for x = 338.5.
      const Pick atLock{{lock, foot + 309.5}, AnnPickAxis};
      measure(at(wall), at(left), gap, gap);
      measure(at(0), at(right), right, right);
      measure(at(right), at(right + gap), gap, gap);
      // Both ends lie on the door and change sides together: the lock at 51.5 is then 30 from the
      // edge at 21.5, not from the one at 368.5.
      measure(atLock, at(right), fromEdge, fromEdge);
      measure(at(left), at(right), width, width);
      // Here just the lock belongs to the door, so the value changes from 338.5 - 20 = 318.5 to
      // 51.5 - 20 = 31.5.
      measure(at(wall), atLock, lock - wall, left + fromEdge - wall);
      dimensions.push_back({MeasureToLine(at(left).point, -60), left + 60, left + 60});
      const auto point = [&](const QORMathPoint2D& tip, double xInOtherHand) {
        notes.push_back({WriteNote(view, tip, FindItem(tip)), tip.x, xInOtherHand});
      };
      point({left + 100, foot}, left + 100);
      // The note follows the lock from x = 338.5 to 51.5. Its height is not compared, as the other
      // hand of the upper door has a larger hole.
      point(atLock.point, left + fromEdge);
    }
  }
  void ExpectAll(bool areInOtherHand) const {
    for (const auto& [dimension, value, inOtherHand] : dimensions)
      Expect(dimension, areInOtherHand ? inOtherHand : value);
    for (const auto& [note, x, inOtherHand] : notes)
      EXPECT_NEAR(note->GetPoint(1).x, areInOtherHand ? inOtherHand : x, 1e-6);
  }

  // The drawing is closed and opened again after each step.
  void ExpectThereAndBack(const std::function<void(bool areInOtherHand)>& change) const {
    ExpectAll(false);
    QORDocument* const drawing = QORILinkableObject_var(sheet.GetContainer())->GetDocument();
    // What was loaded is checked after the next change. The last step leaves the other hand in
    // place, so the caller has to change back.
    for (const bool areInOtherHand : {true, false, true}) {
      change(areInOtherHand);
      ExpectAll(areInOtherHand);
      drawing->Close();
      drawing->Load();
    }
  }

  struct Measured {
    QORIDrwDimDimension_var dimension;
    double value, inOtherHand;
  };
  struct Noted {
    QORIDrwLeader_var note;
    double x, inOtherHand;
  };
  std::vector<Measured> dimensions;
  std::vector<Noted> notes;
};

}  // namespace

TEST_F(HungOver, LeavesWhatIsMeasuredToOthersAtItsPlace) {
  QORDocument* const side = Make("Wall", {{0, 0}, {wall, 0}, {wall, above + height}, {0, above + height}});
  const Doors doors = MakeDoors(false), others = MakeDoors(true);
  // The third assembly is one of its own because doors are exchanged within it, while the first
  // two must keep theirs for the other ways.
  const QORIProduct_var first = Build(side, doors), next = Build(side, others), edited = Build(side, doors);
  const QORIProduct_var shown = PutIntoAssembly(first);
  const struct {
    const char* what;
    QORIProduct_var root;
    std::function<void(bool areInOtherHand)> change;
  } ways[] = {{"led to the other assembly", first, [&](bool areInOtherHand) { LeadTo(areInOtherHand ? next : first); }},
              {"exchanged with their assembly", shown->GetFather(),
               [&](bool areInOtherHand) { Exchange(shown, areInOtherHand ? next : first); }},
              {"exchanged in place", edited, [&](bool areInOtherHand) {
                 for (const int i : {0, 1}) {
                   const QORBaseUnknown_var door = QORFields(edited).GetObjects("Instances")[i];
                   const QORIProduct_var part = QORProductBuilder::GetRoot((areInOtherHand ? others : doors)[i]);
                   Exchange(door, part);
                 }
               }}};
  for (const auto& [what, root, change] : ways)
    for (const bool isCut : {false, true}) {
      SCOPED_TRACE(testing::Message() << what << (isCut ? ", in section" : ""));
      view = sheet.Show(root, Sheet::Front());
      // The holes run from y = -12 to 0, so this cuts through the middle of the thickness, from
      // left of the first wall to beyond the last.
      if (isCut) Sheet::Cut(view, {-100, -thick / 2, 2000, -thick / 2});
      Draw();
      ExpectThereAndBack(change);
      // The next round draws its dimensions on the doors as they were at first, so they have to be
      // back by then.
      change(false);
      QORDeleteFeature(view);
    }
}

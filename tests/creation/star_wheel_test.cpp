// A star wheel, whose next sizes have other numbers of pockets.
#include <cmath>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// The pockets are round about the rim.
struct StarWheel {
  // Sets the unit in which places are counted: one place is a full turn divided by this, so place
  // 0 and place pockets are the same spot, and 0.5 is halfway between two pockets.
  int pockets;
  double rim, pocket;  // their radii

  QORMathPoint2D At(double radius, double place) const {
    return QORMathPoint2D(radius, 0).Rotated({}, place * 2 * QORPI / pockets);
  }
  QORMathPoint2D GetBottom(int place) const { return At(rim - pocket, place); }
  // The straight distance between the centres of neighbouring pockets, not the way along the rim:
  // six pockets on a rim of 100 give 200 * sin(30°) = 100.
  double GetPitch() const { return rim * 2 * std::sin(QORPI / pockets); }

  // Gives a start point and then five numbers per arc: a 2, a point on the way and the end. An arc
  // starts where the one before ended, so their order matters.
  QORRawColldouble Draw() const {
    // Half the opening of a pocket, in places. The rim is met where the chord from the pocket's
    // centre is as long as its radius: asin(30 / 200) / pi * 6 = 0.288 for the first wheel.
    // Neighbours would overlap from 0.5 on.
    const double half = std::asin(pocket / 2 / rim) / QORPI * pockets;
    const QORMathPoint2D start = At(rim, half);
    QORRawColldouble outline = {start.x, start.y};
    const auto addArc = [&outline](const QORMathPoint2D& middle, const QORMathPoint2D& end) {
      for (const double number : {2.0, middle.x, middle.y, end.x, end.y}) outline.Append(number);
    };
    // A piece of rim, then the pocket after it. The last pocket ends at pockets + half, which is
    // the start point again, so the outline closes.
    for (int next = 1; next <= pockets; ++next) {
      addArc(At(rim, next - 0.5), At(rim, next - half));
      addArc(GetBottom(next), At(rim, next + half));
    }
    return outline;
  }
  static constexpr double thickness = 10;
  // Makes a new part on each call, so wheels with equal numbers still differ in their document
  // ids.
  QORISpecObject_var Build(double height) const {
    QORDocument* const document = QORPartBuilder::CreatePart("Star wheel");
    return QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {{0, 0, height}, {1, 0, 0}, {0, 1, 0}}, Draw(),
                                  thickness);
  }
  QORDocument* Make() const { return QORILinkableObject_var(Build(0))->GetDocument(); }
};

}  // namespace

TEST_F(PartDimension, IsNeverMeasuredOverAPocketThatAStarWheelHasMore) {
  const StarWheel first{6, 100, 30};
  QORDocument* const made = first.Make();
  view = sheet.Show(QORPartBuilder::GetRoot(made), Sheet::Top());
  const QORIDrwDimDimension_var radius = Create(DrwDimRadius, {{first.GetBottom(0)}}, {140, 0});
  std::vector<QORIDrwDimDimension_var> pitches;
  // The last pitch goes from place 5 to place 6, which is place 0 again, so the pitches close the
  // circle.
  for (int place = 0; place < first.pockets; ++place)
    pitches.push_back(Create(
        DrwDimDistance, {{first.GetBottom(place), AnnPickAxis}, {first.GetBottom(place + 1), AnnPickAxis}}, {140, 0}));

  for (const StarWheel& next : {StarWheel{8, 110, 33}, {5, 120, 40}, {7, 90, 26}}) {
    SCOPED_TRACE(next.pockets);
    QORMoveLinksToDocument(sheet.GetContainer(), next.Make()->GetDocId());
    Expect(radius, next.pocket);
    for (const QORIDrwDimDimension_var& pitch : pitches) {
      const bool isMarked = IsMarked(pitch);
      // A pitch may lose its pocket and be marked, but an unmarked one has to span neighbours.
      // With eight pockets on 110 that is 84.2, while 155.6 would reach over a pocket in between.
      EXPECT_TRUE(isMarked || std::abs(pitch->GetValue()->GetValue() - next.GetPitch()) < 1e-6);
    }
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), made->GetDocId()), S_OK);
    for (const QORIDrwDimDimension_var& pitch : pitches) Expect(pitch, first.GetPitch());
  }
}

// The pins that bear its other half have gone round, and were made before the holes between them.
TEST_F(PartDimension, LeavesNotesAtTheirPocketsWhenTheRestOfAStarWheelGoesRound) {
  const StarWheel wheel{6, 100, 30};
  const auto make = [&wheel](double turn, bool startsWithPins) {
    QORDocument* const document = wheel.Make();
    // The order of this list is the order in which the features are made.
    for (const bool arePins : {startsWithPins, !startsWithPins})
      for (int i = 0; i < (arePins ? 3 : 4); ++i) {
        // Only the pins follow the turn; the holes and the pockets stay where they are.
        const QORMathPoint2D place = arePins ? QORMathPoint2D(60, 0).Rotated({}, turn + i * QOR2PI / 3)
                                             : QORMathPoint2D(30, 0).Rotated({}, i * QOR2PI / 4);
        QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {5, place.x, place.y, 4}, arePins ? 40 : 10,
                               !arePins);
      }
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(0.2, false)), Sheet::Top());
  std::vector<std::pair<QORIDrwLeader_var, QORMathPoint2D>> notes;
  for (int place = 0; place < wheel.pockets; ++place) {
    const QORMathPoint2D bottom = wheel.GetBottom(place);
    notes.emplace_back(WriteNote(view, bottom, FindItem(bottom)), bottom);
  }
  // From 0.2 to 1.0 the pins go round by 0.8, which is nearer to a whole pocket step of 1.047 than
  // to none. The last turn restores the first shape, but with the features in the other order.
  for (const double turn : {0.6, 1.0, 0.2}) {
    SCOPED_TRACE(turn);
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(turn, true)->GetDocId()), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [leader, bottom] : notes) EXPECT_LT(leader->GetPoint(1).DistanceTo(bottom), 1e-6);
  }
}

// Seen from the front, that is still the same line, however many pockets there are.
TEST_F(PartDimension, LeavesNotesAtTheUpperFaceOfAStarWheelWithOtherPockets) {
  constexpr double bottom = 100, higher = 140;
  const QORMathPoint2D tip(-60, bottom + StarWheel::thickness), foot(-50, tip.y + 4);
  const QORMathVector2D way(0, higher - bottom);
  for (const bool isExchanged : {false, true})
    for (const int pockets : {6, 10, 12}) {
      SCOPED_TRACE(testing::Message() << pockets << (isExchanged ? " in the next wheel" : " in place"));
      // Made anew for each case, as the branch below that works in place changes the wheel itself.
      const QORISpecObject_var wheel = StarWheel{8, 160, 30}.Build(bottom);
      const StarWheel next{pockets, 160, 30};
      const Sheet drawing;
      view = drawing.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(wheel)->GetDocument()), Sheet::Front());
      const QORIDrawItem_var face = FindItem(tip);
      const QORIDrwLeader_var leader = WriteNote(view, tip, face);
      const QORIDrwAnnotation_var note = QORISpecObject_var(leader)->GetFather();
      note->SetPosition(foot.x, foot.y);
      // Ties the text to the face from where it stands now, 10 beside the tip and 4 above it. This
      // offset has to survive.
      note->SetAssociativePosition(face, 0, 1, AssDefaultBehavior, AssNearestPoint);
      if (isExchanged) {
        const QORILinkableObject_var other = next.Build(higher);
        QORMoveLinksToDocument(drawing.GetContainer(), other->GetDocument()->GetDocId());
      } else {
        const QORRawColldouble outline = next.Draw();
        // The pad stays the same object and gets another outline and height, so no link has to be
        // moved here.
        QORFields(wheel).SetReals("Profile", {outline.begin(), outline.end()});
        Lay(wheel, {{0, 0, higher}, {1, 0, 0}, {0, 1, 0}});
      }
      EXPECT_EQ(QORUpdateContainer(drawing.GetContainer()), S_OK);
      EXPECT_LT(leader->GetPoint(1).DistanceTo(tip + way), 1e-6);
      QORMathPoint2D beside;
      note->GetPosition(beside.x, beside.y);
      EXPECT_LT(beside.DistanceTo(foot + way), 1e-6) << beside.x << ' ' << beside.y;
    }
}

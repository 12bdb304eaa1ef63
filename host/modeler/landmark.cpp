/*
 * Keeps a direction attached to a face by storing it twice: in the axes of the part, and in those
 * of the feature. For something round, the second record is the feature's axis as the part sees
 * it. Find answers from the feature's record and FindInPart from the part's, while both TakeOver
 * overloads rewrite the stored numbers once the axes they refer to have been replaced.
 */
#include "host/modeler/landmark.h"

#include "host/modeler/shape.h"

QORMathVector QORTurnWithAxis(const QORMathVector& from, const QORMathVector& to, const QORMathVector& way) {
  constexpr double nearlyOpposite = -0.99;
  // The formula further down divides by 1 + from * to, which nears zero for opposite unit vectors.
  // The reflection used instead also takes from to to, and keeps a way that is square to both.
  if (from * to < nearlyOpposite) {
    const QORMathDirection across = from - to;
    return way - 2 * (way * across) * across;
  }
  // The smallest turn between two unit vectors. From (0,0,1) to (1,0,0), the way (0,0,1) gives
  // turn (0,1,0) and aside (1,0,0), and the sum is (1,0,0).
  const QORMathVector turn = Cross(from, to), aside = Cross(turn, way);
  return way + aside + Cross(turn, aside) / (1 + from * to);
}

static constexpr QORMath3x3Matrix turnOver({1, 0, 0}, {0, 1, 0}, {0, 0, -1});

QORMath3x3Matrix QORFindTurnOfAxes(const QORMath3x3Matrix& before, const QORMath3x3Matrix& now) {
  const QORMath3x3Matrix turn = now * before.Inverse();
  // A negative determinant means a mirror image; reversing the third axis of now makes a pure turn
  // of it.
  return turn.GetDeterminant() < 0 ? now * turnOver * before.Inverse() : turn;
}
bool QORHasRatherTurned(const QORMath3x3Matrix& before, const QORMath3x3Matrix& now) {
  const QORMath3x3Matrix mirror = now * before.Inverse();
  // The larger trace belongs to the smaller movement. If only the third of three unit axes is
  // reversed, the turn has 3 and the mirror 1: true. If only the first is, it is -1 against 1:
  // false.
  return mirror.GetDeterminant() < 0 && QORFindTurnOfAxes(before, now).GetTrace() > mirror.GetTrace();
}

QORPartAxes QORPartAxes::Find(const QORFace_var& face) {
  const kernel::Topology::Frame& frame = face->GetTopology()->GetFrame();
  return {frame.tellers, {frame.axes.GetColumn(0), frame.axes.GetColumn(1), frame.axes.GetColumn(2)}};
}

QORLandmark::QORLandmark(const QORFace_var& face, const QORMathVector& way)
    : inPart(face->GetAxesOfPart().Inverse() * way), hand(face->GetHand()) {
  const QORMath3x3Matrix axes = face->GetAxes();
  inFeature = face->IsRound() ? face->GetAxesOfPart().Inverse() * axes.GetColumn(2) : axes.Inverse() * way;
}

bool QORLandmark::WasMirrored(const QORFace_var& face) const { return face->GetHand() * hand < 0; }

QORMathVector QORLandmark::Find(const QORFace_var& face) const {
  const QORMath3x3Matrix axes = face->GetAxes();
  return face->IsRound() ? QORTurnWithAxis(face->GetAxesOfPart() * inFeature, axes.GetColumn(2), FindInPart(face))
                         : axes * inFeature;
}

void QORLandmark::TakeOver(const QORSeenFace& fromThere, const QORFace_var& face) {
  const auto& [seen, axesOfPart] = fromThere;
  // Leads from the other part's axes through space into those of this part.
  const QORMath3x3Matrix part = face->GetAxesOfPart().Inverse() * axesOfPart;
  inPart = part * inPart;
  const QORMath3x3Matrix axes = face->GetAxes(), axesThere = seen->GetAxes();
  if (!face->IsRound())
    inFeature = axes.Inverse() * axesThere * inFeature;
  else  // it may have been begun at its other end
    inFeature = (axes.GetColumn(2) * axesThere.GetColumn(2) < 0 ? -1 : 1) * (part * inFeature);
  if (face->GetHand() * seen->GetHand() < 0) hand = -hand;
}

void QORLandmark::TakeOver(const QORPartAxes& former, const QORFace_var& face) {
  const auto& [x, y, z] = former.columns;
  const QORMath3x3Matrix before(x, y, z), now = face->GetAxesOfPart();
  // Its feature tells where it runs in space.
  const QORMath3x3Matrix axes = face->GetAxes();
  const QORMathVector known = face->IsRound() ? inFeature : inPart,
                      runs = face->IsRound() ? axes.GetColumn(2) : axes * inFeature;
  const auto runsAsIn = [&](const QORMath3x3Matrix& part) { return (part * known - runs).Norm() < kernelConfusion; };
  const bool areToldByOthers = QORPartAxes::Find(face).tellers != former.tellers;
  // The former axes still explain where the feature runs and the present ones don't, so the axes
  // moved without it.
  const bool hasTurnedAlone = runsAsIn(before) && !runsAsIn(now);
  const bool hasOnlyTurned =
      !areToldByOthers && face->GetTopology()->GetFrame().isThirdGuessed && QORHasRatherTurned(before, now);
  if (!areToldByOthers && !hasTurnedAlone && !hasOnlyTurned) return;
  // After a mere turn, reversing the third coordinate makes the way follow it; otherwise the new
  // coordinates give the same way in space as the former ones did.
  const QORMath3x3Matrix part = hasOnlyTurned ? turnOver : now.Inverse() * before;
  inPart = part * inPart;
  if (!face->IsRound()) return;
  inFeature = part * inFeature;
  // Something round takes its hand from its part, so the change of axes must not count as
  // mirroring in WasMirrored.
  hand = face->GetHand();
}

QORMathVector QORLandmark::FindInPart(const QORFace_var& face) const { return face->GetAxesOfPart() * inPart; }

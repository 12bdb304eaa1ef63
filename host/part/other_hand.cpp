/*
 * Finds the motion that takes places of a part to the matching ones once its component stands in
 * another hand, and moves links along such a motion. There are two ways to it: one climbs both
 * product trees and relies on the turns that the revisions know between assemblies, the other
 * compares two bodies that fill the same room. For two components, the second gives way where the
 * first has an answer. Motions lead from part coordinates to part coordinates, so positions are
 * applied on the way out and undone on the way in. A link keeps its target unless a new one is
 * found.
 */
#include "host/part/other_hand.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "host/features/closed_documents.h"
#include "host/features/revisions.h"
#include "host/modeler/places.h"
#include "host/modeler/same_shape.h"
#include "host/part/part.h"
#include "host/part/same_part.h"
#include "host/part/tool.h"
#include "host/part/translation.h"

// Both bodies must exist, which FindWayBack checks first. The diagonal of the former room is
// turned into the axes of the next part, so the sizes only agree where the two lie at right angles
// to each other.
static bool TakeUpSameRoom(const QORPlacedBody& before, const QORPlacedBody& now) {
  constexpr double near = 1e-4;
  const QORMathBox room = QORFindRoom(before.body), there = QORFindRoom(now.body);
  const QORMathVector size = now.position.Inverse() * before.position * (room.GetHigh() - room.GetLowLimit()),
                      sizeThere = there.GetHigh() - there.GetLowLimit();
  // Turning may make lengths negative: a diagonal of (10, 20, 30) turned by 90 degrees about z
  // becomes (-20, 10, 30), which still fits a room of 20 by 10 by 30.
  return (QORMathVector(std::abs(size.x), std::abs(size.y), std::abs(size.z)) - sizeThere).Norm() < near &&
         before.FindMiddleOfRoom().DistanceTo(now.FindMiddleOfRoom()) < near;
}

// A plate with a bore at half its height looks alike if it is mirrored or turned over.
static bool MayBeMirrored(const QORPlacedBody& before, const QORPlacedBody& now) {
  const QORMathTransformation asItStands = now.position.Inverse() * before.position;
  // If the body already covers the next one as it stands, nothing tells that it was mirrored.
  if (QORIsTakenTo(before.body, asItStands, now.body)) return false;
  const QORMathPoint middle = QORFindMiddleOfRoom(before.body);
  return std::ranges::any_of(QORMirrors, [&](const QORMath3x3Matrix& mirror) {
    // The shift keeps the middle where it is. With the middle at x = 5 and a mirror that flips x,
    // it is 5 - (-5) = 10, so that x = 2 goes to 8 and 5 stays 5.
    const QORMathTransformation inPlace(mirror, middle - QORMathTransformation(mirror, {}) * middle);
    return QORIsTakenTo(before.body, asItStands * inPlace, now.body);
  });
}

// What takes each place of the one part to that of the next one, if this is its other hand. Where something else has
// changed as well, such as its lock, the revisions tell how it lies.
static std::optional<QORMathTransformation> FindMirrorInRoom(const QORFeature& tool, const QORPlacedBody& before,
                                                             const QORFeature& next, const QORPlacedBody& now) {
  if (const auto same = QORSamePart::Find(tool, next)) {
    // Each place already lies on its counterpart, so there is nothing to exchange.
    if ((same->motion.Inverse() * now.position.Inverse() * before.position).IsIdentity()) return {};
    const bool isMirrored = same->motion.GetMatrix().GetDeterminant() < 0;
    // A negative determinant means a reflection. A mere turn only counts if a mirror would explain
    // the next body just as well.
    return isMirrored || MayBeMirrored(before, now) ? std::optional(same->motion) : std::nullopt;
  }
  const auto turn = QORRevisions::FindTurn(tool, *next.GetContainer()->GetDocument());
  if (!turn || turn->GetDeterminant() > 0) return {};
  // The revisions give a turn without a shift, so the middles of both rooms are laid on each
  // other.
  return QORMathTransformation(
      *turn, QORFindMiddleOfRoom(now.body) - QORMathTransformation(*turn, {}) * QORFindMiddleOfRoom(before.body));
}

static std::optional<QORMathTransformation> FindWayBack(const QORFeature* tool, const QORPlacedBody& before,
                                                        const QORFeature* next, const QORPlacedBody& now) {
  if (!before.body || !now.body || before.body->GetTopology() == now.body->GetTopology()) return {};
  if (!TakeUpSameRoom(before, now)) return {};
  const auto toNext = FindMirrorInRoom(*tool, before, *next, now);
  if (!toNext) return {};
  // Read from the right: out of the former part into the common space, into the next part, and
  // from there back to the place of the former part that has become this one. The result therefore
  // stays in the coordinates of the former part.
  const QORMathTransformation motion = toNext->Inverse() * now.position.Inverse() * before.position;
  return motion.IsIdentity() ? std::nullopt : std::optional(motion);
}

std::optional<QORMathTransformation> QORFindWayBackInPlace(const QORIBRepAccess_var& former,
                                                           const QORPlacedBody& before,
                                                           const QORIProduct_var& component, const QORPlacedBody& now) {
  const QORBaseUnknown_var next = QORFindTool(component);
  return FindWayBack(part::GetToolOf(former), before, QORFeature::Of(next), now);
}

std::optional<QORMathTransformation> QORFindWayBackInPlace(const QORIProduct_var& component,
                                                           const QORIProduct_var& other) {
  if (!component || !other || component == other) return {};
  const QORReadingClosedDocuments reading;
  const auto place = [](const QORIProduct_var& product) {
    QORPlacedBody placed{{}, QORFindBody(product)};
    // Each father's position is multiplied from the left, up to the root, whose own position is
    // left out. Both components thus have to be under the same root for their places to compare.
    for (QORIProduct_var each = product; each->GetFather(); each = each->GetFather())
      placed.position = QORIMovable_var(each)->GetPosition() * placed.position;
    return placed;
  };
  // Roots have no place to compare. Where the assemblies themselves are mirrored, QORFindOtherHand
  // already answers for the component.
  if (!component->GetFather() || !other->GetFather() || QORFindOtherHand(component, other)) return {};
  const QORBaseUnknown_var tool = QORFindTool(component), next = QORFindTool(other);
  return FindWayBack(QORFeature::Of(tool), place(component), QORFeature::Of(next), place(other));
}

std::optional<QORMathTransformation> QORFindOtherHand(const QORIProduct_var& component, const QORIProduct_var& other) {
  std::optional<QORMathTransformation> motion;
  QORPlacedBody own{{}, QORFindBody(component)}, there{{}, QORFindBody(other)};
  // Both trees are climbed in step until one of them is at its root. At each level the positions
  // lead into the father of that level, and a turn found higher up replaces the motion from below.
  for (QORIProduct_var one = component, next = other; one->GetFather() && next->GetFather();
       one = one->GetFather(), next = next->GetFather()) {
    own.position = QORIMovable_var(one)->GetPosition() * own.position;
    there.position = QORIMovable_var(next)->GetPosition() * there.position;
    const QORMath3x3Matrix turn = QORRevisions::FindTurn(*QORFeature::Of(one), *QORFeature::Of(next));
    if (!turn.IsIdentity() && own.body && there.body) motion = own.FindMotionOfMiddle(turn, there);
  }
  return motion;
}

bool QORComparedHands::Add(const QORIProduct_var& component, const QORIProduct_var& other) {
  const bool isMirrored = QORFindOtherHand(component, other).has_value();
  isMirrored_ = isMirrored_ || isMirrored;
  // Only the position within the direct father counts here, not that of the assemblies above it.
  const bool hasStayed =
      (QORIMovable_var(component)->GetPosition().Inverse() * QORIMovable_var(other)->GetPosition()).IsIdentity();
  ++(hasStayed ? stayed_ : moved_);
  return isMirrored;
}

// Of a part that is its own mirror image: what takes each of its places to the one that has become that place of the
// other component's part, as far as this part tells.
static std::optional<QORMathTransformation> FindMirrorInPart(const QORIProduct_var& component,
                                                             const QORIProduct_var& other) {
  const std::optional<QORMathTransformation> toOther = QORFindOtherHand(component, other);
  if (!toOther) return {};
  QORMath3x3Matrix turn = toOther->GetMatrix();
  const QORBaseUnknown_var tool = QORFindTool(component);
  // With another part in the other component, the turn also holds what lies between the two parts.
  // That is taken out again, so that the rest is a turn within this component's own part.
  if (const QORILinkableObject_var next = other->GetRepresentation(); !(next == component->GetRepresentation()))
    turn = QORRevisions::FindTurn(*QORFeature::Of(tool), *next->GetDocument()).value_or(QORMath3x3Matrix()).Inverse() *
           turn;
  if (turn.IsIdentity()) return {};
  const QORBody_var body = QORFindBody(component);
  const QORMathPoint middle = QORSpread::Find(body).middle;
  const QORMathTransformation motion(turn, middle - QORMathTransformation(turn, {}) * middle);
  // Sides can only be exchanged if the whole body comes to lie on itself. Otherwise its shape
  // tells them apart.
  return QORIsTakenTo(body, motion, body) ? std::optional(motion) : std::nullopt;
}

QORExchangedSides QORExchangedSides::Find(const QORIProduct_var& component, const QORIProduct_var& other) {
  if (!component || !other || component == other) return {};
  const QORReadingClosedDocuments reading;
  const auto back = FindMirrorInPart(other, component);
  // The second search runs from the other component to this one, so its motion is inverted to
  // point the same way as the first.
  return {FindMirrorInPart(component, other), back ? std::optional(back->Inverse()) : std::nullopt};
}

bool QORFollowMotion(const QORFields& holder, const char* link, const QORMathTransformation& motion) {
  const QORReadingClosedDocuments reading;
  const QORIBRepAccess_var access = holder.GetObject(link);
  const QORIBRepAccess_var there = access ? part::FindAfterMotion(access, motion) : nullptr;
  return there && SUCCEEDED(holder.SetObject(link, there));
}

// Of what is straight or flat: the nearest one in line with the place to which the motion takes the cell. A turned part
// has no other hand, but was put in the other way round, and its ends are what they were.
static QORCell_var FindInLine(const QORCell_var& cell, const QORMathTransformation& motion, const QORBody_var& body) {
  const auto isStraight = [](const QORCell_var& each) {
    const QORGeometry_var geometry = each->GetGeometry();
    const QORFace_var face = each;
    // The face is only asked once the geometry has proved to be a plane, as a straight edge has
    // none to ask.
    return QORLine_var(geometry) || (QORPlane_var(geometry) && !face->IsRound());
  };
  QORCellPlace own;
  if (!isStraight(cell) || !QORCellPlace::Find(cell, own)) return nullptr;
  const QORMathPoint place = motion * own.point;
  const QORMathVector direction = motion * QORMathVector(own.direction);
  QORListValQORBaseUnknown_var cells;
  // Only cells of the same dimension are candidates, an edge for an edge and a face for a face.
  // The cell itself is among them, so the link may end up where it was.
  body->ListCells(cell->GetDimension(), cells);
  QORCell_var nearest;
  double least = std::numeric_limits<double>::max();
  for (const QORCell_var each : cells) {
    constexpr double near = 1e-6;
    QORCellPlace there;
    if (!isStraight(each) || !QORCellPlace::FindNear(place, each, there) || there.point.DistanceTo(place) > near ||
        !there.direction.IsParallel(direction))
      continue;
    // Several cells can be in line with the place, such as two faces in one plane on either side
    // of a notch. The distance to the cell itself decides, and of equally near ones the first in
    // the list stays.
    const double distance = QORCellPlace::GetDistance(place, each);
    if (distance >= least) continue;
    least = distance;
    nearest = each;
  }
  return nearest;
}

bool QORFollowInLine(const QORFields& holder, const char* link, const QORMathTransformation& motion) {
  const QORReadingClosedDocuments reading;
  const QORIBRepAccess_var access = holder.GetObject(link);
  const QORCell_var cell = access ? access->GetCell() : nullptr;
  const QORCell_var inLine = cell ? FindInLine(cell, motion, access->GetBody()) : nullptr;
  const QORIBRepAccess_var there = inLine ? QORBRepDecodeCellInBody(inLine, access->GetBody()) : nullptr;
  return there && SUCCEEDED(holder.SetObject(link, there));
}

#include "host/drawing/heirs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <limits>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/items.h"
#include "host/drawing/records.h"
#include "host/drawing/support.h"
#include "host/drawing/tie_record.h"
#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "host/part/brep_access.h"
#include "interfaces/annotation.h"
namespace {

// It keeps its way from an end of its element, also where that leads past another piece of the same line.
bool KeepsWayFromEnd(const QORIDrwAssociativePosition_var& position) {
  if (position->GetProjectingMode() == AssLocalOffsets) return true;
  return QORTieRecord(position).GetWayFromEnd() < -GetDrwTolerance(DrwLength);
}

// Whether a tie beside an end of its line counts from an end of the piece. What a break has parted has the same ends.
bool HasEndOf(const QORBaseUnknown_var& piece, const QORTieRecord& tie) {
  const auto* const known = std::get_if<QORKnownLine>(&tie.known);
  const IDMCurve2D_var line = piece;
  std::array<QORMathPoint2D, 2> ends;
  if (!known || !tie.IsBesidePoint() || !line || FAILED(line->GetEndPoints(&ends[0].x, &ends[1].x))) return false;
  ends = QORFindWholeEnds(piece).value_or(ends);
  const QORMathVector way = tie.local.x * known->along + tie.local.y * known->left;
  const QORMathPoint2D middle = QORSupport(piece).GetMiddle();
  const QORMathVector toEnd = tie.seen->place - way - QORPlaceInPart(piece, middle);
  const QORMathPoint2D end = middle + QORFindViewInPart(piece).See(toEnd);
  return std::ranges::any_of(ends,
                             [&end](const auto& each) { return each.DistanceTo(end) < GetDrwTolerance(DrwLength); });
}

// Whether a free curve still has all of its pieces, but bends otherwise: none of them leads past the place any more.
bool IsBentAnew(const QORBaseUnknown_var& piece, const QORTieRecord& tie,
                const std::vector<QORBaseUnknown_var>& present, const QORMathPoint2D& place) {
  if (!tie.seen || tie.seen->kind != QORSupport::Curve || !tie.seen->LooksAsBefore(piece)) return false;
  return std::ranges::none_of(present, [&](const QORBaseUnknown_var& each) {
    return std::abs(QORGetDistance(each, place) - std::abs(tie.offset)) < GetDrwTolerance(DrwLength);
  });
}

QORIDrwAssociativeOrientation_var FindOrientation(const QORISpecObject_var& owner) {
  if (const QORIDrwLeader_var leader = owner) return leader->GetAssociativeOrientation();
  QORIDrwAssociativeOrientation_var orientation;
  if (const QORIDrwAnnotation_var annotation = owner) annotation->GetAssociativeOrientation(orientation);
  return orientation;
}

// Where the tie stands on one of its pieces, if it has come to count on another one while it was seen from elsewhere.
// None: it stands right, or its edge has changed.
std::optional<QORMathPoint2D> FindPlaceOnOtherPiece(const QORTieRecord& tie, const QORBaseUnknown_var& piece) {
  const QORSupport line(piece);
  if (!tie.isOnElement || !line || !tie.seen || !tie.seen->HasItsSize(piece)) return {};
  const QORMathPoint2D place = tie.SeePlace(piece);
  const bool isThere = line.GetNearestOnElement(place).DistanceTo(place) < GetDrwTolerance(DrwLength);
  return isThere ? std::nullopt : std::optional(place);
}

}  // namespace

QORMathPoint2D QORCarryPlace(QORTieRecord tie, const QORBaseUnknown_var& element) {
  if (!tie.seen) return tie.point;
  if (tie.IsBesidePoint()) return tie.SeePlace(element);
  tie.FollowMotion(element);
  const QORSupport now(element);
  const auto getPlace = [&now](double foot, double offset) {
    return now.GetPoint(foot) + offset * now.GetLeftNormal(foot);
  };
  if (now.GetKind() == QORSupport::Round && tie.seen->kind == QORSupport::Round) {
    const auto* const known = std::get_if<QORKnownArc>(&tie.known);
    const auto turned = known ? QORTurnAngle(known->view, element, tie.parameter) : std::nullopt;
    return QORShowBeside(element, getPlace(turned.value_or(tie.parameter), tie.offset));
  }
  // Perhaps another piece of the line, which has moved with the component.
  const QORMathPoint2D place = tie.SeePlace(element);
  if (now.GetKind() != QORSupport::Line || tie.seen->kind != QORSupport::Line) return place;
  const auto* const known = std::get_if<QORKnownLine>(&tie.known);
  const bool isTurnedOver = known && known->left * QORKnownLine::Find(element).left < 0;
  const double foot = now.GetParam(QORGoAlongWith(element, place));
  return QORShowBeside(element, getPlace(foot, isTurnedOver ? -tie.offset : tie.offset));
}

bool QORGoesAlongWithEnd(const QORTieRecord& tie, const QORBaseUnknown_var& piece,
                         const std::vector<QORBaseUnknown_var>& present) {
  const double near = GetDrwTolerance(DrwLength);
  const bool isAtEnd = tie.isOnElement && tie.countsFrom != QORTieRecord::Origin && std::abs(tie.parameter) < near;
  if (!isAtEnd || !tie.seen || !tie.seen->LooksAsBefore(piece)) return false;
  const QORMathPoint2D place = QORCarryPlace(tie, piece);
  return std::ranges::none_of(present, [&](const IDMCurve2D_var& line) {
    QORMathPoint2D ends[2];
    return line && SUCCEEDED(line->GetEndPoints(&ends[0].x, &ends[1].x)) &&
           std::min(ends[0].DistanceTo(place), ends[1].DistanceTo(place)) < near;
  });
}

std::optional<QORMathPoint2D> QORFindNearest(const QORBaseUnknown_var& element, const QORMathPoint2D& point) {
  if (const QORSupport line(element); line) return line.GetNearestOnElement(point);
  const IDMPoint2D_var corner = element;
  QORMathPoint2D place;
  return corner && SUCCEEDED(corner->GetPointData(&place.x)) ? std::optional(place) : std::nullopt;
}

double QORGetDistance(const QORBaseUnknown_var& element, const QORMathPoint2D& point) {
  const std::optional<QORMathPoint2D> nearest = QORFindNearest(element, point);
  return nearest ? point.DistanceTo(*nearest) : std::numeric_limits<double>::infinity();
}

void QORTieToHeir(const QORIDrwAssociativePosition_var& tie, const QORBaseUnknown_var& heir,
                  const QORMathPoint2D& place) {
  QORTieRecord record(tie);
  const bool wasOnElement = record.isOnElement;
  record.point = place;
  record.Store();
  tie->SetReferenceElement(heir, tie->GetProjectingMode(), tie->GetPositioningBehavior());
  QORBaseUnknown_var element, unused;  // that shows the heir if it is a connector
  if (!wasOnElement || FAILED(tie->GetAssociatedElement(element, unused))) return;
  if (const std::optional<QORMathPoint2D> there = QORFindNearest(element, place))
    tie->SetPoint(*there, tie->GetPlacementFlag());
}

QORMathPoint2D QORPlaceOfOwner(const QORISpecObject_var& tie) {
  const QORISpecObject_var owner = tie->GetFather();
  if (const QORIDrwLeader_var leader = owner) return leader->GetPoint(1);
  QORMathPoint2D place;
  if (const QORIDrwAnnotation_var annotation = owner) annotation->GetPosition(place.x, place.y);
  return place;
}

namespace {

QORBaseUnknown_var FindNearest(const std::vector<QORBaseUnknown_var>& elements, const QORMathPoint2D& place) {
  return *std::ranges::min_element(elements, {}, [&](const auto& each) { return QORGetDistance(each, place); });
}

// Those that have the place beside them, and not beyond their ends.
std::vector<QORBaseUnknown_var> ListAtPlace(const std::vector<QORBaseUnknown_var>& elements,
                                            const QORMathPoint2D& place) {
  std::vector<QORBaseUnknown_var> found;
  std::ranges::copy_if(elements, std::back_inserter(found), [&place](const QORBaseUnknown_var& each) {
    const QORSupport line(each);
    const double foot = line ? line.GetParam(place) : 0;
    return line && line.GetPoint(foot).DistanceTo(line.GetPointOnElement(foot)) < GetDrwTolerance(DrwLength);
  });
  return found;
}

// What lies along the piece turns with the heir, which may lean.
void MoveOn(const QORIDrwAssociativePosition_var& position, const QORISpecObject_var& piece,
            const QORBaseUnknown_var& heir, const QORMathPoint2D& place) {
  const QORIDrwAssociativeOrientation_var orientation = FindOrientation(QORISpecObject_var(position)->GetFather());
  if (orientation && orientation->GetReferenceElement() == piece)
    orientation->SetReferenceElement(heir, orientation->GetProjectingMode());
  QORTieToHeir(position, heir, place);
}

}  // namespace

void QORHandOver(const QORISpecObject_var& piece, const std::vector<QORBaseUnknown_var>& present, QORHeirs heirs) {
  if (present.empty()) return;
  const bool isGone = std::ranges::find(present, QORBaseUnknown_var(piece)) == present.end();
  QORListValQORISpecAttribute_var links;
  piece->ListPointing(links);
  for (const QORISpecAttribute_var& link : links) {
    const QORIDrwAssociativePosition_var position = link->GetOwner();
    const QORIDrwAssociativeOrientation_var orientation = link->GetOwner();
    if (orientation && isGone)
      orientation->SetReferenceElement(FindNearest(present, QORPlaceOfOwner(orientation)),
                                       orientation->GetProjectingMode());
    if (!position) continue;
    const QORTieRecord tie(position);
    // Where the view leaves its place out it stays at the border, and forgets nothing.
    if (tie.seen && (tie.seen->IsSeenFromElsewhere(present[0]) || tie.IsLeftOut(present[0]))) {
      if (heirs == QORHeirs::AtPlace) continue;  // until it can be told which of them reach there
      const bool isOfPiece = QORFields(position).GetObject("Reference") == piece;  // a connector finds its lines itself
      if (isOfPiece) QORGoOnAt(position, FindNearest(present, tie.SeePlace(present[0])));
      continue;
    }
    // What only a break had parted goes on as one line, from the same end.
    if (isGone && present.size() == 1 && QORFindWholeEnds(piece)) {
      const QORFields fields(position);
      const bool isOfPiece = fields.GetObject("Reference") == piece;
      if (!isOfPiece) fields.SetObject("Piece", present[0]);
      QORGoOnAt(position, isOfPiece ? present[0] : fields.GetObject("Reference"));
      continue;
    }
    if (!isGone && QORGoesAlongWithEnd(tie, piece, present)) continue;
    if (const auto place = isGone ? std::nullopt : FindPlaceOnOtherPiece(tie, piece)) {
      const QORBaseUnknown_var heir = FindNearest(present, *place);
      if (QORGetDistance(heir, *place) < GetDrwTolerance(DrwLength)) {
        MoveOn(position, piece, heir, *place);
        continue;
      }
    }
    if (!isGone && KeepsWayFromEnd(position)) {
      std::vector<QORBaseUnknown_var> withItsEnd;
      std::ranges::copy_if(present, std::back_inserter(withItsEnd),
                           [&tie](const QORBaseUnknown_var& each) { return HasEndOf(each, tie); });
      if (withItsEnd.empty()) continue;
      const QORMathPoint2D place = QORCarryPlace(tie, withItsEnd[0]);
      const QORBaseUnknown_var heir = FindNearest(withItsEnd, place);
      if (!(heir == piece)) MoveOn(position, piece, heir, place);
      continue;
    }
    const QORMathPoint2D place = QORCarryPlace(tie, isGone ? present[0] : QORBaseUnknown_var(piece));
    if (!isGone && (!ListAtPlace({piece}, place).empty() || IsBentAnew(piece, tie, present, place))) continue;
    // The outlines of a shaft reach as far on both sides of it.
    const std::vector<QORBaseUnknown_var> there = ListAtPlace(present, place);
    if (there.empty() && heirs == QORHeirs::AtPlace) continue;
    const QORBaseUnknown_var heir = FindNearest(there.empty() ? present : there, place);
    if (!there.empty() || isGone ||
        QORGetDistance(heir, place) < QORGetDistance(piece, place) - GetDrwTolerance(DrwLength))
      MoveOn(position, piece, heir, place);
  }
}

void QORStayInPlace(const QORISpecObject_var& piece) {
  QORListValQORISpecAttribute_var links;
  piece->ListPointing(links);
  for (const QORISpecAttribute_var& link : links) {
    const QORIDrwAssociativePosition_var position = link->GetOwner();
    if (!position) continue;
    const QORTieRecord tie(position);
    if (!tie.seen || tie.seen->IsSeenFromElsewhere(piece) || tie.IsLeftOut(piece)) continue;
    const QORMathPoint2D place = QORCarryPlace(tie, piece);
    position->SetPoint(tie.isOnElement ? QORFindNearest(piece, place).value_or(place) : place,
                       position->GetPlacementFlag());
  }
}

void QORHandToNeighbours(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& present) {
  if (present.empty()) return;
  QORListValQORISpecAttribute_var links;
  gone->ListPointing(links);
  for (const QORISpecAttribute_var& link : links) {
    const QORIDrwAssociativePosition_var position = link->GetOwner();
    if (!position || !(position->GetReferenceElement() == gone)) continue;
    const QORTieRecord tie(position);
    if (tie.IsLeftOut(gone)) continue;
    const QORMathPoint2D place = tie.SeePlaceOn(present[0], gone);
    const QORBaseUnknown_var heir = FindNearest(present, place);
    const double beside = std::abs(tie.offset) + tie.local.Norm();
    if (QORGetDistance(heir, place) < beside + GetDrwTolerance(DrwLength)) MoveOn(position, gone, heir, place);
  }
}

namespace {

// Everything that is tied to the item itself: a connector finds its lines on its own.
template <class MoveOn>
void HandTiesOver(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& present,
                  const MoveOn& moveOn) {
  if (present.empty()) return;
  QORListValQORISpecAttribute_var links;
  gone->ListPointing(links);
  for (const QORISpecAttribute_var& link : links) {
    const QORISpecObject_var tie = link->GetOwner();
    if (!(QORFields(tie).GetObject("Reference") == gone)) continue;
    const QORIDrwAssociativePosition_var position = tie;
    const QORIDrwAssociativeOrientation_var orientation = tie;
    if (position) moveOn(position);
    if (orientation)
      orientation->SetReferenceElement(FindNearest(present, QORPlaceOfOwner(tie)), orientation->GetProjectingMode());
  }
}

}  // namespace

void QORHandToOtherKind(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& present) {
  if (present.empty()) return;
  const auto findHeir = [&present](const QORIDrwAssociativePosition_var& position) {
    return FindNearest(present, QORTieRecord(position).SeePlace(present[0]));
  };
  HandTiesOver(gone, present,
               [&](const QORIDrwAssociativePosition_var& position) { QORGoOnAt(position, findHeir(position)); });
  // Of several lines that show what a connector leads to, a tie knows its own.
  QORListValQORISpecAttribute_var links;
  gone->ListPointing(links);
  for (const QORISpecAttribute_var& link : links) {
    const QORIDrwAssociativePosition_var position = link->GetOwner();
    if (!position || !(QORFields(position).GetObject("Piece") == gone)) continue;
    const QORBaseUnknown_var heir = findHeir(position);
    QORFields(position).SetObject("Piece", heir);
  }
}

void QORHandToNearest(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& present) {
  HandTiesOver(gone, present, [&present](const QORIDrwAssociativePosition_var& position) {
    const QORMathPoint2D place = position->GetPoint();
    QORTieToHeir(position, FindNearest(present, place), place);
  });
}

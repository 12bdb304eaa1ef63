#include "host/drawing/heirs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/item_places.h"
#include "host/drawing/items.h"
#include "host/drawing/records.h"
#include "host/drawing/shown_cell.h"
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

QORIDrwAssociativeOrientation_var FindOrientation(const QORISpecObject_var& owner) {
  if (const QORIDrwLeader_var leader = owner) return leader->GetAssociativeOrientation();
  QORIDrwAssociativeOrientation_var orientation;
  if (const QORIDrwAnnotation_var annotation = owner) annotation->GetAssociativeOrientation(orientation);
  return orientation;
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

// Whether the element leads past the place, which isn't beyond its ends.
bool LeadsPast(const QORBaseUnknown_var& element, const QORMathPoint2D& place) {
  const QORSupport line(element);
  const double foot = line ? line.GetParam(place) : 0;
  return line && line.GetPoint(foot).DistanceTo(line.GetPointOnElement(foot)) < GetDrwTolerance(DrwLength);
}

struct Heir {
  QORBaseUnknown_var element;
  std::optional<QORMathPoint2D> place;  // none: as far from the same end
};

// Several elements that may show a place. A section that is led at an angle turns what it cuts there, so that each line
// of its profile shows it elsewhere.
class Candidates {
 public:
  using See = std::function<QORMathPoint2D(const QORBaseUnknown_var&)>;

  explicit Candidates(const std::vector<QORBaseUnknown_var>& elements) : elements_(elements) {
    std::vector<QORISpecObject_var> lines;
    for (const QORBaseUnknown_var& each : elements) {
      QORISpecObject_var line;
      int unused;
      if (const QORIDrawItem_var item = each) item->GetGeneratingElement(line, unused);
      const auto known = std::ranges::find(lines, line);
      cutBy_.push_back(known - lines.begin());
      if (known == lines.end()) lines.push_back(line);
    }
  }
  // In the order of the elements. One of them may tell for all that are cut by its line, else the first does.
  std::vector<QORMathPoint2D> ListPlaces(const See& see, const QORBaseUnknown_var& teller = {}) const {
    std::vector<std::optional<QORMathPoint2D>> ofLine(elements_.size());
    if (const auto found = std::ranges::find(elements_, teller); teller && found != elements_.end())
      ofLine[cutBy_[found - elements_.begin()]] = see(teller);
    std::vector<QORMathPoint2D> places;
    for (std::size_t i = 0; i < elements_.size(); ++i) {
      std::optional<QORMathPoint2D>& place = ofLine[cutBy_[i]];
      if (!place) place = see(elements_[i]);
      places.push_back(*place);
    }
    return places;
  }
  bool AreOfOneCut(std::size_t first, std::size_t second) const { return cutBy_[first] == cutBy_[second]; }

  Heir FindNearest(const See& see) const {
    const std::vector<QORMathPoint2D> places = ListPlaces(see);
    std::vector<double> distances;
    for (std::size_t i = 0; i < elements_.size(); ++i) distances.push_back(QORGetDistance(elements_[i], places[i]));
    const std::size_t nearest = std::ranges::min_element(distances) - distances.begin();
    return {elements_[nearest], places[nearest]};
  }

 private:
  const std::vector<QORBaseUnknown_var>& elements_;
  std::vector<std::size_t> cutBy_;
};

// What lies along the piece turns with the heir, which may lean.
void MoveOn(const QORIDrwAssociativePosition_var& position, const QORISpecObject_var& piece,
            const QORBaseUnknown_var& heir, const QORMathPoint2D& place) {
  const QORIDrwAssociativeOrientation_var orientation = FindOrientation(QORISpecObject_var(position)->GetFather());
  if (orientation && orientation->GetReferenceElement() == piece)
    orientation->SetReferenceElement(heir, orientation->GetProjectingMode());
  QORTieToHeir(position, heir, place);
}

bool EndsAt(const IDMCurve2D_var& line, const QORMathPoint2D& place) {
  QORMathPoint2D ends[2];
  return line && SUCCEEDED(line->GetEndPoints(&ends[0].x, &ends[1].x)) &&
         std::min(ends[0].DistanceTo(place), ends[1].DistanceTo(place)) < GetDrwTolerance(DrwLength);
}

// For what keeps its way from an end of its line. None: its piece still has that.
std::optional<Heir> FindPieceWithItsEnd(const QORTieRecord& tie, const QORISpecObject_var& piece,
                                        std::vector<QORBaseUnknown_var> present) {
  std::erase_if(present, [&tie](const QORBaseUnknown_var& each) { return !HasEndOf(each, tie); });
  if (present.empty()) return {};
  const QORMathPoint2D place = QORCarryPlace(tie, present[0]);
  const QORBaseUnknown_var heir = FindNearest(present, place);
  return heir == piece ? std::nullopt : std::optional(Heir{heir, place});
}

enum Fit { AsBefore, LeadingPast, Elsewhere };  // the best one first

// How an element leads past the place of what is tied, and how far from it.
std::pair<Fit, double> FindFit(const QORTieRecord& tie, const QORBaseUnknown_var& element,
                               const QORMathPoint2D& place) {
  const double distance = QORGetDistance(element, place);
  if (!LeadsPast(element, place)) return {Elsewhere, distance};
  const bool isAsBefore =
      tie.IsAtEnd() ? EndsAt(element, place) : std::abs(distance - std::abs(tie.offset)) < GetDrwTolerance(DrwLength);
  return {isAsBefore ? AsBefore : LeadingPast, distance};
}

// For everything else that is tied to a piece which is still there. None: no other one leads past its place better.
std::optional<Heir> FindPieceAtItsPlace(const QORTieRecord& tie, const QORISpecObject_var& piece,
                                        const std::vector<QORBaseUnknown_var>& present, const Candidates& candidates) {
  const bool isLine = QORSupport(piece).GetKind() == QORSupport::Line;
  const std::vector<QORMathPoint2D> places = candidates.ListPlaces(
      [&](const auto& each) { return tie.isOnElement && isLine ? tie.SeePlace(each) : QORCarryPlace(tie, each); },
      piece);
  std::vector<std::pair<Fit, double>> fits;
  for (std::size_t i = 0; i < present.size(); ++i) fits.push_back(FindFit(tie, present[i], places[i]));
  const std::size_t best = std::ranges::min_element(fits) - fits.begin(),
                    own = std::ranges::find(present, QORBaseUnknown_var(piece)) - present.begin();
  const auto [fit, distance] = fits[best];
  const auto [ownFit, ownDistance] = fits[own];
  if (fit == ownFit && distance > ownDistance - GetDrwTolerance(DrwLength)) return {};
  const bool looksAsBefore = tie.seen && tie.seen->LooksAsBefore(piece);
  // An end goes along with what it is the end of, and a curve may have been bent, unless it has come apart.
  const bool mayBeBent = !isLine && !tie.hasOtherEnds;
  if (fit != AsBefore && looksAsBefore && (tie.IsAtEnd() || mayBeBent)) return {};
  // A piece with a cell of its own is known by what it ends at, such as a rib. That may have moved past the place, and
  // takes along what stands beside it, unless the piece has become too short for that.
  const QORSupport line(piece);
  if (looksAsBefore && !tie.hasOtherEnds && !(QORGetCellOf(present[best]) == QORGetCellOf(piece)) &&
      LeadsPast(piece, line.GetPoint(tie.GetParameterOn(line))))
    return {};
  const bool isLarger = tie.isOnElement && !tie.hasOtherEnds && looksAsBefore && !tie.seen->HasItsSize(piece);
  if (fit != Elsewhere && !isLarger) return Heir{present[best], places[best]};
  // It stays as far from an end: of its own piece, unless only the view has parted them.
  const bool arePartedByView =
      QORFindWholeEnds(piece) && QORGetPieceNumber(piece).count == 0 && candidates.AreOfOneCut(best, own);
  if (!looksAsBefore || tie.hasOtherEnds || arePartedByView) return Heir{present[best], {}};
  // In the mirror image of their part, the first one may have become the last. None lies where another did, so that
  // they are in their order along the line.
  const std::size_t opposite = present.size() - 1 - own;
  if (fits[opposite] >= fits[own] || !tie.seen->FindMotion(piece)) return {};
  return Heir{present[opposite], {}};
}

std::vector<QORIDrwAssociativePosition_var> ListPositions(const QORISpecObject_var& item) {
  QORListValQORISpecAttribute_var links;
  item->ListPointing(links);
  std::vector<QORIDrwAssociativePosition_var> positions;
  for (const QORISpecAttribute_var& link : links)
    if (const QORIDrwAssociativePosition_var position = link->GetOwner()) positions.push_back(position);
  return positions;
}

// Of several lines that show what a connector leads to, a tie knows its own.
bool IsOfConnector(const QORIDrwAssociativePosition_var& position, const QORISpecObject_var& piece) {
  return !(position->GetReferenceElement() == piece);
}

// What has no place of its own, or was left behind by that.
void TurnDirections(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& present) {
  QORListValQORISpecAttribute_var links;
  gone->ListPointing(links);
  for (const QORISpecAttribute_var& link : links)
    if (const QORIDrwAssociativeOrientation_var orientation = link->GetOwner())
      orientation->SetReferenceElement(FindNearest(present, QORPlaceOfOwner(orientation)),
                                       orientation->GetProjectingMode());
}

// The tie goes on at the one that is nearest to its place, and forgets nothing.
void GoOnAtNearest(const QORIDrwAssociativePosition_var& position, const QORISpecObject_var& piece,
                   const std::vector<QORBaseUnknown_var>& present) {
  const QORTieRecord tie(position);
  const QORBaseUnknown_var heir =
      Candidates(present).FindNearest([&tie](const auto& each) { return tie.SeePlace(each); }).element;
  if (!IsOfConnector(position, piece)) return QORGoOnAt(position, heir);
  QORFields(position).SetObject("Piece", heir);
  position->Reevaluate();
}

// How far the heirs of an element lie from where it was, at least: a bevel has two edges, and one of them may lie
// there.
QORMathVector2D FindLeastWay(const QORTieRecord& tie, const std::vector<QORBaseUnknown_var>& heirs) {
  if (heirs.empty()) return {};
  const auto getLess = [](double a, double b) { return std::abs(b) < std::abs(a) ? b : a; };
  QORMathVector2D least(HUGE_VAL, HUGE_VAL);
  for (const QORBaseUnknown_var& heir : heirs) {
    const QORSupport now(heir);
    if (!tie.seen || tie.seen->kind != now.GetKind()) return {};
    QORMathVector2D way = now.GetMiddle() - tie.seen->middle;
    if (now.GetKind() == QORSupport::Line && !tie.seen->HasItsSize(heir)) {
      const QORMathVector2D across = now.GetLeftNormal(0);  // other ends move nothing along it
      way = way * across * across;
    }
    least = {getLess(least.x, way.x), getLess(least.y, way.y)};
  }
  return least;
}

// Both before and now. It stays as far from the rim, which may have got another radius.
bool StandsBesideRim(const QORTieRecord& tie, const QORBaseUnknown_var& heir) {
  const bool stoodBesideRim = tie.seen && tie.seen->kind == QORSupport::Round && !tie.IsBesidePoint();
  return stoodBesideRim && QORSupport(heir).GetKind() == QORSupport::Round;
}

bool IsWaiting(const QORTieRecord& tie, const QORBaseUnknown_var& piece) {
  return tie.seen && (tie.seen->IsSeenFromElsewhere(piece) || tie.IsLeftOut(piece));
}

}  // namespace

QORMathPoint2D QORSeeNearest(const QORTieRecord& tie, const std::vector<QORBaseUnknown_var>& elements) {
  return *Candidates(elements).FindNearest([&tie](const auto& each) { return tie.SeePlace(each); }).place;
}

void QORHandOver(const QORISpecObject_var& piece, const std::vector<QORBaseUnknown_var>& present, QOREnds ends,
                 QORHeirs heirs) {
  if (present.empty()) return;
  const bool isGone = std::ranges::find(present, QORBaseUnknown_var(piece)) == present.end();
  const bool wasPartedByBreak = isGone && present.size() == 1 && QORFindWholeEnds(piece);
  const std::vector<QORIDrwAssociativePosition_var> positions = ListPositions(piece);
  const auto candidates = positions.empty() ? std::nullopt : std::optional<Candidates>(present);
  for (const QORIDrwAssociativePosition_var& position : positions) {
    QORTieRecord tie(position);
    tie.hasOtherEnds = ends == QOREnds::Others;
    const bool isWaiting = IsWaiting(tie, present[0]);
    if (isWaiting && heirs == QORHeirs::AtPlace) continue;  // until it can be told which of them reach there
    if (isWaiting || wasPartedByBreak) {
      GoOnAtNearest(position, piece, present);
    } else if (!isGone) {
      const std::optional<Heir> heir = KeepsWayFromEnd(position)
                                           ? FindPieceWithItsEnd(tie, piece, present)
                                           : FindPieceAtItsPlace(tie, piece, present, *candidates);
      if (heir && heir->place)
        MoveOn(position, piece, heir->element, *heir->place);
      else if (heir)
        GoOnAtNearest(position, piece, {heir->element});
    } else {
      // The outlines of a shaft reach as far on both sides of it.
      const Heir heir = candidates->FindNearest([&tie](const auto& each) { return QORCarryPlace(tie, each); });
      if (heirs != QORHeirs::AtPlace || LeadsPast(heir.element, *heir.place))
        MoveOn(position, piece, heir.element, *heir.place);
    }
  }
  if (isGone) TurnDirections(piece, present);
}

void QORStayInPlace(const QORISpecObject_var& piece, QOREnds ends) {
  for (const QORIDrwAssociativePosition_var& position : ListPositions(piece)) {
    QORTieRecord tie(position);
    tie.hasOtherEnds = ends == QOREnds::Others;
    if (!tie.seen || IsWaiting(tie, piece)) continue;
    const QORMathPoint2D place = QORCarryPlace(tie, piece);
    if (LeadsPast(piece, place)) position->SetPoint(place, position->GetPlacementFlag());
  }
}

void QORGoAlongWithPiece(const QORISpecObject_var& piece) {
  for (const QORIDrwAssociativePosition_var& position : ListPositions(piece)) {
    QORTieRecord tie(position);
    if (!tie.seen) continue;
    constexpr int anyNumber = 0;
    tie.seen->pieces = anyNumber;
    tie.Store();
  }
}

void QORHandOverAsItIs(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& present) {
  if (present.empty()) return;
  for (const QORIDrwAssociativePosition_var& position : ListPositions(gone)) GoOnAtNearest(position, gone, present);
  TurnDirections(gone, present);
}

void QORHandToNeighbours(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& present) {
  if (present.empty()) return;
  const Candidates candidates(present);
  for (const QORIDrwAssociativePosition_var& position : ListPositions(gone)) {
    const QORTieRecord tie(position);
    if (IsOfConnector(position, gone) || !tie.seen || tie.IsLeftOut(gone)) continue;
    const QORMathPoint inPart = tie.FindPlaceInPart(gone);
    const auto [heir, seen] = candidates.FindNearest([&](const auto& each) { return QORPlaceInView(each, inPart); });
    const QORMathPoint2D place = *seen;
    // As it is seen now, or was before: where a section is led at an angle, it cuts the side of an edge elsewhere.
    const QORMathPoint2D there = QORFindNearest(heir, place).value_or(place);
    const QORMathVector2D seenBefore = tie.seen->view.See(QORPlaceInPart(heir, there) - inPart);
    const double distance = std::min(place.DistanceTo(there), seenBefore.Norm());
    const double beside = std::abs(tie.offset) + tie.local.Norm();
    if (distance < beside + GetDrwTolerance(DrwLength)) MoveOn(position, gone, heir, place);
  }
}

void QORHandToNearest(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& present,
                      const std::vector<QORBaseUnknown_var>& sure) {
  if (present.empty()) return;
  for (const QORIDrwAssociativePosition_var& position : ListPositions(gone)) {
    if (IsOfConnector(position, gone)) continue;
    const QORTieRecord tie(position);
    const QORMathPoint2D place = position->GetPoint() + FindLeastWay(tie, sure);
    const QORBaseUnknown_var heir = FindNearest(present, place);
    const bool isSure = std::ranges::find(sure, heir) != sure.end();
    QORTieToHeir(position, heir, isSure && StandsBesideRim(tie, heir) ? QORCarryPlace(tie, heir) : place);
  }
  TurnDirections(gone, present);
}

void QORHandAlong(const QORISpecObject_var& gone, const std::vector<QORBaseUnknown_var>& inLine) {
  if (inLine.empty()) return;
  const QORSupport now(inLine[0]);
  const QORMathVector2D across = now.GetLeftNormal(0);
  for (const QORIDrwAssociativePosition_var& position : ListPositions(gone)) {
    const QORTieRecord tie(position);
    if (IsOfConnector(position, gone) || !tie.seen || !(tie.seen->view == QORFindViewInPart(inLine[0]))) continue;
    const QORMathPoint2D place = position->GetPoint() + (now.GetMiddle() - tie.seen->middle) * across * across;
    const QORBaseUnknown_var heir = FindNearest(inLine, place);
    if (LeadsPast(heir, place)) MoveOn(position, gone, heir, place);
  }
}

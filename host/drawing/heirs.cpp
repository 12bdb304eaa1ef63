#include "host/drawing/heirs.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/items.h"
#include "host/drawing/records.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/support.h"
#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "interfaces/annotation.h"
namespace {

// Of an edge in its part. None where it has become longer or shorter: then its places stay.
QORMathVector FindShift(const std::vector<double>& before, const std::vector<double>& now) {
  if (before.size() != 6 || now.size() != 6) return {};
  const auto getShift = [&](int i) {
    return QORMathVector(now[i] - before[i], now[i + 1] - before[i + 1], now[i + 2] - before[i + 2]);
  };
  return (getShift(0) - getShift(3)).Norm() < QORGetDefaultTolerance().length ? getShift(0) : QORMathVector();
}

// It keeps its way from an end of its element, also where that leads past another piece of the same line.
bool KeepsWayFromEnd(const QORIDrwAssociativePosition_var& tie) {
  if (tie->GetProjectingMode() == AssLocalOffsets) return true;
  const QORFields fields(tie);
  const double inwards = fields.GetReal("Parameter") * (fields.GetInt("BasePoint") == QORTieFromLastEnd ? -1 : 1);
  return fields.GetInt("BasePoint") != QORTieFromOrigin && inwards < -GetDrwTolerance(DrwLength);
}

QORIDrwAssociativeOrientation_var FindOrientation(const QORISpecObject_var& owner) {
  if (const QORIDrwLeader_var leader = owner) return leader->GetAssociativeOrientation();
  QORIDrwAssociativeOrientation_var orientation;
  if (const QORIDrwAnnotation_var annotation = owner) annotation->GetAssociativeOrientation(orientation);
  return orientation;
}

}  // namespace

std::optional<QORMathVector2D> QORTurnAlong(const QORIDrwAssociativePosition_var& tie, const QORBaseUnknown_var& curve,
                                            const QORMathVector2D& way) {
  const std::vector<double> before = QORFields(tie).GetReals("Sense"), now = QORFindTurn(curve);
  if (before.size() < 6 || now.empty()) return {};
  const auto getRight = [](const std::vector<double>& turn) { return QORMathVector(turn[0], turn[1], turn[2]); };
  const auto getUp = [](const std::vector<double>& turn) { return QORMathVector(turn[3], turn[4], turn[5]); };
  const double likeness = Cross(getRight(before), getUp(before)) * Cross(getRight(now), getUp(now));
  if (std::abs(likeness) < 1 - GetDrwTolerance(DrwAngular)) return {};
  if (IDMCircle2D_var(curve) && QORIsWhole(curve)) return way;
  const QORMathVector inPart = way.x * getRight(before) + way.y * getUp(before);
  return QORMathVector2D(inPart * getRight(now), inPart * getUp(now));
}

QORMathPoint2D QORCarryPlace(const QORIDrwAssociativePosition_var& tie, const QORBaseUnknown_var& element) {
  const QORFields fields(tie);
  if (!fields.IsValued("SeenAs")) return tie->GetPoint();
  const QORSupport now(element);
  if (fields.GetInt("SeenAs") != now.GetKind())
    return tie->GetPoint() + (now.GetMiddle() - QORMathPoint2D(fields.GetReal("SeenX"), fields.GetReal("SeenY")));
  double foot = tie->GetParameter(), offset = tie->GetOffset();
  if (now.GetKind() == QORSupport::Round) {
    const QORMathPoint2D centre = now.GetCentre();
    if (const auto turned = QORTurnAlong(tie, element, now.GetPoint(foot) - centre))
      foot = now.GetParam(centre + *turned);
  } else {  // perhaps another piece of the line, which has moved with the component
    const std::vector<double> inPart = fields.GetReals("InPart"), sense = fields.GetReals("Sense");
    const QORMathVector shift = FindShift(fields.GetReals("Extent"), QORFindExtent(element));
    const QORMathPoint2D place = QORPlaceInView(element, QORMathPoint(inPart[0], inPart[1], inPart[2]) + shift);
    if (now.GetKind() != QORSupport::Line) return place;
    foot = now.GetParam(place);
    const QORMathVector left = QORCarryToPart(element, now.GetLeftNormal(foot));
    if (sense.size() == 6 && left * QORMathVector(sense[3], sense[4], sense[5]) < 0) offset = -offset;
  }
  return now.GetPoint(foot) + offset * now.GetLeftNormal(foot);
}

double QORGetDistance(const QORBaseUnknown_var& element, const QORMathPoint2D& point) {
  if (const QORSupport line(element); line) return point.DistanceTo(line.GetNearestOnElement(point));
  const IDMPoint2D_var corner = element;
  QORMathPoint2D place;
  return corner && SUCCEEDED(corner->GetPointData(&place.x)) ? point.DistanceTo(place)
                                                             : std::numeric_limits<double>::infinity();
}

void QORTieToHeir(const QORIDrwAssociativePosition_var& tie, const QORBaseUnknown_var& heir,
                  const QORMathPoint2D& place) {
  const QORFields fields(tie);
  const bool wasOnElement = fields.GetInt("IsOnElement") != 0;
  fields.SetReal("X", place.x);
  fields.SetReal("Y", place.y);
  tie->SetReferenceElement(heir, tie->GetProjectingMode(), tie->GetPositioningBehavior());
  QORBaseUnknown_var element, unused;  // that shows the heir if it is a connector
  if (!wasOnElement || FAILED(tie->GetAssociatedElement(element, unused))) return;
  if (const QORSupport line(element); line) tie->SetPoint(line.GetNearestOnElement(place), tie->GetPlacementFlag());
}

QORMathPoint2D QORPlaceOfOwner(const QORISpecObject_var& tie) {
  const QORISpecObject_var owner = tie->GetFather();
  if (const QORIDrwLeader_var leader = owner) return leader->GetPoint(1);
  QORMathPoint2D place;
  if (const QORIDrwAnnotation_var annotation = owner) annotation->GetPosition(place.x, place.y);
  return place;
}

void QORHandOver(const QORISpecObject_var& piece, const std::vector<QORBaseUnknown_var>& present) {
  if (present.empty()) return;
  const bool isGone = std::ranges::find(present, QORBaseUnknown_var(piece)) == present.end();
  const auto findNearest = [&present](const QORMathPoint2D& place) {
    return *std::ranges::min_element(present, {}, [&](const auto& each) { return QORGetDistance(each, place); });
  };
  // What lies along the piece turns with the heir, which may lean.
  const auto moveOn = [&piece](const QORIDrwAssociativePosition_var& position, const QORBaseUnknown_var& heir,
                               const QORMathPoint2D& place) {
    const QORIDrwAssociativeOrientation_var orientation = FindOrientation(QORISpecObject_var(position)->GetFather());
    if (orientation && orientation->GetReferenceElement() == piece)
      orientation->SetReferenceElement(heir, orientation->GetProjectingMode());
    QORTieToHeir(position, heir, place);
  };
  QORListValQORISpecAttribute_var links;
  piece->ListPointing(links);
  for (const QORISpecAttribute_var& link : links) {
    const QORIDrwAssociativePosition_var position = link->GetOwner();
    const QORIDrwAssociativeOrientation_var orientation = link->GetOwner();
    if (orientation && isGone)
      orientation->SetReferenceElement(findNearest(QORPlaceOfOwner(orientation)), orientation->GetProjectingMode());
    if (!position || (!isGone && KeepsWayFromEnd(position))) continue;
    const QORMathPoint2D place = QORCarryPlace(position, isGone ? present[0] : QORBaseUnknown_var(piece));
    const auto reachesPlace = [&place](const QORBaseUnknown_var& each) {
      const QORSupport line(each);
      const double foot = line ? line.GetParam(place) : 0;
      return line && line.GetPoint(foot).DistanceTo(line.GetPointOnElement(foot)) < GetDrwTolerance(DrwLength);
    };
    if (!isGone && reachesPlace(piece)) continue;
    const auto heir = std::ranges::find_if(present, reachesPlace);
    if (heir != present.end())
      moveOn(position, *heir, place);
    else if (const QORBaseUnknown_var nearest = findNearest(place); !(nearest == piece))
      moveOn(position, nearest, place);
  }
}

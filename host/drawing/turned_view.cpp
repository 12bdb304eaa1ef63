#include "host/drawing/turned_view.h"

#include <algorithm>
#include <limits>
#include <set>

#include "host/drawing/generated.h"
#include "host/drawing/records.h"
#include "host/drawing/support.h"
#include "host/features/fields.h"
#include "host/sketch/constraints.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"
#include "interfaces/dimension.h"

namespace {

QORIHlrView_var LinesOf(const QORIView_var& view) {
  const QORIDrwResult_var shown = view;
  return shown ? shown->GetHlrView() : QORIHlrView_var();
}

// What shows the same of the part as the reference does: its item among them, or those of a connector.
QORListValQORIDrawItem_var ListItems(const QORIView_var& view, const QORBaseUnknown_var& reference) {
  QORListValQORIDrawItem_var items;
  const QORIHlrView_var lines = LinesOf(view);
  if (!lines || !reference) return items;
  if (!QORIDrawItem_var(reference)) {
    lines->GetItemsOfElement(reference, items);
    return items;
  }
  items.Append(reference);
  if (const QORBaseUnknown_var cell = QORFields(reference).GetObject("Cell")) lines->GetItemsOfElement(cell, items);
  return items;
}

using Visited = std::set<const QORBaseUnknown*>;

bool IsTiedToPart(const QORIView_var& view, const QORISpecObject_var& annotation, Visited& visited);

// An annotation that points at a dimension of the part belongs there as well.
bool IsOfPart(const QORIView_var& view, const QORBaseUnknown_var& element, Visited& visited) {
  if (!element) return false;
  if (const QORIDrwDimDimension_var dimension = element) {
    const QORICst_var constraint = dimension->GetDimCst();
    const auto isOfPart = [&](int i) { return IsOfPart(view, constraint->GetElement(i), visited); };
    return constraint && (isOfPart(1) || isOfPart(2));
  }
  if (QORIDrwAnnotation_var(element)) return IsTiedToPart(view, element, visited);
  return QORIDrawItem_var(element) || (QORIDrwConnector_var(element) && ListItems(view, element).Size());
}

bool IsTiedToPart(const QORIView_var& view, const QORISpecObject_var& annotation, Visited& visited) {
  if (!annotation || !visited.insert(annotation->GetImpl()).second) return false;
  const QORFields fields(annotation);
  for (const char* tie : {"AssocPos", "PointAssoc"}) {
    const QORBaseUnknown_var position = fields.GetObject(tie);
    if (position && IsOfPart(view, QORFields(position).GetObject("Reference"), visited)) return true;
  }
  return std::ranges::any_of(fields.GetObjects("LeaderList"),
                             [&](const QORBaseUnknown_var& leader) { return IsTiedToPart(view, leader, visited); });
}

// Of equally near ones the first.
QORBaseUnknown_var FindNearest(const QORListValQORIDrawItem_var& items, const QORMathPoint2D& point) {
  QORBaseUnknown_var nearest;
  double least = std::numeric_limits<double>::infinity();
  for (const QORBaseUnknown_var item : items) {
    const QORSupport line(item);
    if (!line) continue;
    const double distance = point.DistanceTo(line.GetPointOnElement(line.GetParam(point)));
    if (distance > least - GetDrwTolerance(DrwLength)) continue;
    least = distance;
    nearest = item;
  }
  return nearest;
}

}  // namespace

// The drawn text. It is written the same way in a turned view, around a middle that turns with the part.
struct QORTurnedAnnotations::Box {
  QORMathPoint2D middle, turned;
  std::vector<std::pair<QORMathPoint2D, int>> anchors;  // where leaders may start, with their codes
};

QORTurnedAnnotations::QORTurnedAnnotations(const QORIView_var& view, const QORMathPlane& before,
                                           const QORMathPlane& now)
    : view_(view), before_(before), now_(now) {
  QORListValQORBaseUnknown_var annotations;
  view->GetAnnotationHolder()->ListMembers("QORIDrwAnnotation", annotations);
  for (const QORBaseUnknown_var& each : annotations) {
    Visited visited;
    if (!QORIDrwDimDimension_var(each) && IsTiedToPart(view, each, visited)) Carry(each);
  }
}

QORMathPoint2D QORTurnedAnnotations::Turn(const QORMathPoint2D& point) const {
  QORMathPoint2D turned;
  now_.Project(before_.EvalPoint(point.x, point.y), turned.x, turned.y);
  return turned;
}

QORMathVector2D QORTurnedAnnotations::Turn(const QORMathVector2D& vector) const {
  return Turn(QORMathPoint2D() + vector) - Turn(QORMathPoint2D());
}

void QORTurnedAnnotations::Carry(const QORISpecObject_var& feature) {
  const QORIDrwAnnotation_var annotation = feature;
  QORMathPoint2D position;
  annotation->GetPosition(position.x, position.y);
  Box text{position, Turn(position), {}};
  if (const QORIDrwAnnotationComponent_var component = feature) {
    QORMathPoint2D corners[4];
    component->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
    if (corners[0].DistanceTo(corners[3]) > GetDrwTolerance(DrwLength)) {
      text.middle = corners[0] + (corners[3] - corners[0]) / 2;
      text.turned = Turn(text.middle);
    }
  }
  if (const QORIDrwEltWithLeader_var start = feature) {
    QORListPtrQORMathPoint2D points;
    QORRawCollint codes;
    start->GetLeaderAnchorPoints(points, codes);
    for (int i = 1; i <= std::min(points.Size(), codes.Size()); ++i) text.anchors.emplace_back(*points[i], codes[i]);
    for (QORMathPoint2D* point : points) delete point;
  }

  QORIDrwAssociativePosition_var tie;
  annotation->GetAssociativePosition(tie);
  const bool stands = tie && tie->GetPoint().DistanceTo(tie->GetBasePoint()) < GetDrwTolerance(DrwLength);
  const QORMathPoint2D turned = stands ? Turn(position) : text.turned + (position - text.middle);
  if (tie)
    CarryTie(tie, turned);
  else
    annotation->InitPosition(turned.x, turned.y, annotation->GetOrientation());
  CarryLeaders(feature, text);
}

void QORTurnedAnnotations::CarryTie(const QORIDrwAssociativePosition_var& position, const QORMathPoint2D& point) {
  const QORBaseUnknown_var reference = position->GetReferenceElement();
  if (ListItems(view_, reference).Size()) ties_.push_back({position, point});  // others follow what they are tied to
}

void QORTurnedAnnotations::CarryLeaders(const QORISpecObject_var& owner, const Box& text) {
  for (const QORBaseUnknown_var& each : QORFields(owner).GetObjects("LeaderList")) {
    const QORIDrwLeader_var leader = each;
    if (!leader) continue;
    for (int i = 1; i <= leader->GetNbPoint(); ++i) leader->ReplacePoint(i, Turn(leader->GetPoint(i)));
    if (const QORIDrwAssociativePosition_var end = leader->GetAssociativePosition())
      CarryTie(end, Turn(end->GetPoint()));

    int code = 0, second = 0;
    leader->GetAnchor(code, second);
    const auto start = std::ranges::find(text.anchors, code, &std::pair<QORMathPoint2D, int>::second);
    if (start != text.anchors.end()) {
      const QORMathPoint2D wanted = text.middle + Turn(start->first - text.middle);
      const auto distance = [&wanted](const auto& anchor) { return anchor.first.DistanceTo(wanted); };
      leader->SetAnchorPoint(std::ranges::min_element(text.anchors, {}, distance)->second);
    }
    CarryLeaders(leader, {});
  }
}

void QORTurnedAnnotations::TieAgain() {
  for (const auto& [position, point] : ties_) {
    const QORFields fields(position);
    fields.SetReal("X", point.x);
    fields.SetReal("Y", point.y);
    const QORBaseUnknown_var reference = position->GetReferenceElement();
    const QORBaseUnknown_var nearest =
        QORIDrawItem_var(reference) ? FindNearest(ListItems(view_, reference), point) : reference;
    if (!nearest || nearest == reference)
      position->SetPoint(point, position->GetPlacementFlag());
    else
      position->SetReferenceElement(nearest, position->GetProjectingMode(), position->GetPositioningBehavior());
  }
}

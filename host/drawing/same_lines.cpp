#include "host/drawing/same_lines.h"

#include <algorithm>
#include <limits>
#include <set>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/constraints.h"
#include "host/drawing/heirs.h"
#include "host/drawing/items.h"
#include "host/drawing/records.h"
#include "host/drawing/shown_cell.h"
#include "host/drawing/support.h"
#include "host/drawing/tie_record.h"
#include "host/drawing/told_part.h"
#include "host/part/brep_access.h"
#include "host/part/product.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"
#include "interfaces/dimension.h"

namespace {

QORIHlrView_var LinesOf(const QORIView_var& view) {
  const QORIDrwResult_var shown = view;
  return shown ? shown->GetHlrView() : QORIHlrView_var();
}

// A copied annotation may still follow an element of the view that it comes from.
bool IsIn(const QORIView_var& view, const QORIDrwEltInView_var& element) {
  return element && element->GetParentView() == view;
}

// Of several instances of the part, those of the same one.
void AddLinesOf(const QORBaseUnknown_var& element, const QORIProduct_var& component, const QORIView_var& view,
                QORListValQORIDrawItem_var& items) {
  const std::vector<QORIProduct_var> showing = QORListProductsShowing(view, component);
  for (const QORIProduct_var& each : showing) items.Append(QORListItemsIn(each, element, LinesOf(view)));
  if (showing.empty()) LinesOf(view)->GetItemsOfElement(element, items);  // the part is closed
}

}  // namespace

QORListValQORIDrawItem_var QORListSameLines(const QORIView_var& view, const QORBaseUnknown_var& reference) {
  QORListValQORIDrawItem_var items;
  const QORIHlrView_var lines = LinesOf(view);
  if (!lines || !reference) return items;
  const QORIProduct_var product = QORFindComponent(reference);
  if (!QORIDrawItem_var(reference)) {
    lines->GetItemsOfElement(reference, items);
    const QORIConnector_var connector = reference;
    if (!connector || IsIn(view, reference) || QORIsBelowSource(view, product) || items.Size()) return items;
    AddLinesOf(connector->GiveReferenceObject(), product, view, items);
    return items;
  }
  if (IsIn(view, reference)) items.Append(reference);
  if (const QORBaseUnknown_var cell = QORFields(reference).GetObject("Cell")) AddLinesOf(cell, product, view, items);
  return items;
}

// A plane of a part keeps no lines, but what is tied to its connectors is placed on what they would show.
bool QORShowsSame(const QORIView_var& view, const QORBaseUnknown_var& reference) {
  return QORIsInSpace(view) ? QORIDrwConnector_var(reference) && IsIn(view, reference)
                            : QORListSameLines(view, reference).Size() > 0;
}

namespace {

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
  return QORShowsSame(view, element);
}

bool IsTiedToPart(const QORIView_var& view, const QORISpecObject_var& annotation, Visited& visited) {
  if (!annotation || !visited.insert(annotation->GetImpl()).second) return false;
  return std::ranges::any_of(QORListTies(annotation), [&](const QORBaseUnknown_var& tie) {
    return IsOfPart(view, QORFields(tie).GetObject("Reference"), visited);
  });
}

}  // namespace

bool QORIsTiedToPart(const QORIView_var& view, const QORISpecObject_var& annotation) {
  Visited visited;
  return IsTiedToPart(view, annotation, visited);
}

QORBaseUnknown_var QORFindLineBehind(const QORIView_var& view, QORBaseUnknown_var element) {
  for (Visited visited; element && visited.insert(element->GetImpl()).second;) {
    if (const QORIDrwDimDimension_var dimension = element) {
      const QORICst_var constraint = dimension->GetDimCst();
      if (!constraint) return nullptr;
      element = constraint->GetElement(1);
      if (QORListSameLines(view, element).Size() == 0) element = constraint->GetElement(2);
    } else if (const QORIDrwEltWithLeader_var text = element) {
      const QORIDrwLeader_var leader = text->GetLeader(1);
      QORIDrwAssociativePosition_var tie = leader ? leader->GetAssociativePosition() : nullptr;
      if (!tie) QORIDrwAnnotation_var(element)->GetAssociativePosition(tie);
      element = tie ? tie->GetReferenceElement() : nullptr;
    } else {
      if (QORIsInSpace(view)) return QORShowsSame(view, element) ? QORFindShown(element) : QORBaseUnknown_var();
      const QORListValQORIDrawItem_var items = QORListSameLines(view, element);
      return items.Size() && items[1]->GetGeometry() ? items[1] : QORIDrawItem_var();
    }
  }
  return nullptr;
}

namespace {

// Whether an outline of a round face runs across its axis, as the circle does where a half-round bead meets its
// shoulder.
bool RunsAcrossAxis(const QORBaseUnknown_var& outline) {
  const std::optional<QORMathAxis> axis = QORFindAxisOf(outline);
  const QORMathVector way = axis ? QORFindSense(outline) : QORMathVector();
  return way.Norm() > 0 && std::abs(way * axis->GetThirdDirection()) < GetDrwTolerance(DrwAngular) * way.Norm();
}

// Whether a straight line, however short it is, runs nearer to the point than the other one does.
bool LeadsNearer(const QORBaseUnknown_var& element, const QORBaseUnknown_var& other, const QORMathPoint2D& point) {
  const QORSupport line(element), otherLine(other);
  if (line.GetKind() != QORSupport::Line || otherLine.GetKind() != QORSupport::Line) return false;
  const auto getDistance = [&point](const QORSupport& each) {
    return each.GetPoint(each.GetParam(point)).DistanceTo(point);
  };
  return getDistance(line) < getDistance(otherLine) - GetDrwTolerance(DrwLength);
}

}  // namespace

QORBaseUnknown_var QORFindSameLine(const QORIView_var& view, const QORBaseUnknown_var& reference,
                                   const QORMathPoint2D& point) {
  if (QORIDrwConnector_var(reference) && IsIn(view, reference)) return reference;  // it finds its lines itself
  if (const QORIDrawItem_var item = reference; item && !item->GetGeometry() && IsIn(view, item))
    return item;  // it waits
  QORBaseUnknown_var nearest = reference;
  double least = std::numeric_limits<double>::infinity();
  const bool runsAcross = RunsAcrossAxis(reference);
  for (const QORBaseUnknown_var item : QORListSameLines(view, reference)) {
    if (RunsAcrossAxis(item) != runsAcross) continue;
    const double distance = QORGetDistance(item, point);
    if (!(distance < least - GetDrwTolerance(DrwLength))) continue;
    least = distance;
    nearest = item;
  }
  // A slanting bore ends askew: beyond one of its outlines, the end of the other one may be nearer.
  return IsIn(view, reference) && LeadsNearer(reference, nearest, point) ? reference : nearest;
}

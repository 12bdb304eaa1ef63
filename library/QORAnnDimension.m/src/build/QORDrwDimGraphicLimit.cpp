/*
 * Cuts the extension lines of a dimension to what the view shows of the measured elements. With a
 * constraint, the drawn curves of its elements are collected and handed to RelimitExtensionLines;
 * without one, a diameter is matched against the thread arcs of the view. Both ways change the
 * description in place and need its points, value and order to be set before. When a condition
 * isn't met the description is left as it came.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimGraphicLimit.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "host/drawing/generated.h"
#include "host/drawing/records.h"
#include "host/drawing/thread.h"
#include "host/drawing/view.h"
#include "host/modeler/geometry.h"
#include "host/modeler/topology.h"
#include "host/runtime/error.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/PublicInterfaces/ExtensionLineLimits.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"

namespace {

using Curves = std::vector<QORPCurve_var>;

// A null connector gives an empty list, so its size can be compared without asking first.
QORListValQORBaseUnknown_var GetCells(const QORIDrwConnector_var& connector) {
  QORListValQORBaseUnknown_var cells;
  if (connector) QORCntrTopoUtilities::GetCellsFromConnector(connector, cells);
  return cells;
}

// Whether they can be pieces of one line or circle. A break moves the two sides of a circle apart.
bool BelongTogether(const QORPCurve_var& a, const QORPCurve_var& b, bool isBroken) {
  constexpr double tolerance = GetDrwTolerance(DrwLength);
  if (const QORPCircle_var circle = a, other = b; circle && other)
    return (isBroken || circle->GetCenter().DistanceTo(other->GetCenter()) < tolerance) &&
           std::abs(circle->GetRadius() - other->GetRadius()) < tolerance;
  QORMathPoint2D start, end, otherStart, otherEnd;
  if (!QORPLine_var(a) || !QORPLine_var(b) || FAILED(QORAnnCurvesServices::GetEndPoints(a, start, end, 0)) ||
      FAILED(QORAnnCurvesServices::GetEndPoints(b, otherStart, otherEnd, 0)))
    return false;
  // The line is taken as endless, so a gap between the pieces doesn't matter: (0, 0) to (10, 0)
  // and (20, 0) to (30, 0) belong together. Both ends of the other piece must lie on it, or a line
  // that merely crosses would pass.
  const QORMathLine2D line(start, end);
  return line.DistanceTo(otherStart) < tolerance && line.DistanceTo(otherEnd) < tolerance;
}

bool IsInBrokenView(const QORIDrwConnector_var& connector) {
  const QORIDrwEltInView_var element = connector;
  // A connector that isn't an element in a view counts as unbroken.
  return element && QORDrwBrokenViewServices::IsViewBroken(element->GetParentView());
}

Curves GetAllDrawn(const QORIDrwConnector_var& connector) {
  Curves curves;
  QORListValQORIDrawItem_var items;
  // Takes the matching restriction out of the usual choice and adds the items that aren't smooth,
  // so that pieces the connector doesn't name are found too.
  constexpr int all = (CntrItemsUsual & ~CntrItemsMatching) | CntrItemsNotSmooth;
  if (SUCCEEDED(QORCntrUtilities::GetGenItems(connector, items, all)))
    for (const QORIDrawItem_var& item : items)
      if (const QORPCurve_var curve = item->GetGeometry()) curves.push_back(curve);
  return curves;
}

Curves GetShownCurves(const QORIDrwConnector_var& connector) {
  const QORListValQORBaseUnknown_var cells = GetCells(connector);
  // The list counts from 1, so this is the first cell. A face has no single edge to name, and all
  // that is drawn of it counts.
  if (cells.Size() && QORFace_var(cells[1])) return GetAllDrawn(connector);
  Curves curves;
  QORListPtrQORGeometry shown;
  if (!connector || FAILED(QORCntrUtilities::GetCurvesFromConnector(connector, shown))) return curves;
  for (QORGeometry* geometry : shown)
    if (const QORPCurve_var curve = geometry) curves.push_back(curve);
  // A connector names one piece of an edge that a notch in the part or a break of the view has cut.
  const bool isBroken = IsInBrokenView(connector);
  // Other pieces are sought only if the edge has several cells or the view is broken. With no
  // named curve there is nothing to compare them with.
  if (curves.empty() || (cells.Size() < 2 && !isBroken)) return curves;
  // The comparison needs a copy: curves grows while the pieces are added, which would invalidate
  // an iteration over it.
  const Curves named = curves;
  std::ranges::copy_if(GetAllDrawn(connector), std::back_inserter(curves), [&](const QORPCurve_var& piece) {
    return std::ranges::any_of(named,
                               [&](const QORPCurve_var& curve) { return BelongTogether(curve, piece, isBroken); });
  });
  return curves;
}

// Relies on the order of the enumeration: up to DrwDimChamfer all kinds but two are limited,
// beyond it just the range from DrwDimFillet to DrwDimDiameterTorus. A new kind has to be placed
// with that in mind.
bool IsLimited(QORDrwDimType kind) {
  return kind <= DrwDimChamfer ? kind != DrwDimLengthCurvilinear && kind != DrwDimDiameterCone
                               : kind >= DrwDimFillet && kind <= DrwDimDiameterTorus;
}

}  // namespace

void QORDrwDimGraphicLimit::operator()(QORAnnDescription& description) const {
  const QORIDrwResult_var result = view_;
  // Without a hidden line result there are no drawn edges to measure against.
  if (!result || !result->GetHlrView() || !IsLimited(description.GetMode())) return;
  QORTry("What a view shows of a dimension's elements", [&] {
    if (constraint_)
      LimitOnElements(description);
    else if (description.GetMode() == DrwDimDiameter)
      LimitOnThread(description);
  });
}

void QORDrwDimGraphicLimit::LimitOnElements(QORAnnDescription& description) const {
  QORBaseUnknown_var elements[2];
  constraint_->GetElements(QORISpecObject_var(view_)->GetFeatContainer(), &elements[0], &elements[1], nullptr);
  const QORIDrwConnector_var first = elements[0], second = elements[1];
  // One connector is enough, since the other line can borrow its curves below.
  if (!first && !second) return;
  // What is cut into so many pieces would take longer to search than it is worth.
  constexpr int TooMany = 500;
  // The larger count decides: 500 and 3 stop here, 499 and 3 go on. Older configurations search
  // whatever the number, so their drawings don't change.
  if (description.GetConfiguration().IsEffective(SinceCountedPieces) &&
      std::max(GetCells(first).Size(), GetCells(second).Size()) >= TooMany)
    return;
  // When one is gone, the dimension is computed from its own old lines: it would be placed from where they start.
  for (const QORBaseUnknown_var& element : elements)
    if (element && QORDrwDimServices::IsParentAvailable(element) == DimParentGone) return;
  // The first list is meant for the first extension line, the second for the other.
  Curves limits[2] = {GetShownCurves(first), GetShownCurves(second)};
  // Both lines start at a single element, but not where a drawn one lies at the other end.
  constexpr int OnOneEdge = 1;
  // The first matching case wins. An element that is there but is no connector keeps its empty
  // list and doesn't borrow from the other. Two real elements change places when the description
  // doesn't keep their order, so that each list meets its own line.
  if (description.GetMode() == DrwDimChamfer && description.representation == OnOneEdge)
    limits[1] = limits[0];
  else if (!elements[1])
    limits[1] = limits[0];
  else if (!elements[0])
    limits[0] = limits[1];
  else if (!description.keepsOrder)
    std::swap(limits[0], limits[1]);
  RelimitExtensionLines(description, limits);
}

void QORDrwDimGraphicLimit::LimitOnThread(QORAnnDescription& description) const {
  // Compared with plain distances, not with squared ones.
  constexpr double exact = GetDrwTolerance(DrwLength) * GetDrwTolerance(DrwLength);
  QORListValQORBaseUnknown_var threads;
  view_->GetAnnotationHolder()->ListMembers("QORIDrwThread", threads);
  for (const QORIDrwThread_var thread : threads) {
    QORMathCircleArc2D arc({1, 0}, {0, 1}, {-1, 0});
    int option = 1;
    const QORIGenDrwDelete_var life = thread;
    // Skips threads whose status isn't 0 and those that can't tell their arc.
    if ((life && life->GetStatus() != 0) || FAILED(thread->GetArc(arc, option))) continue;
    const QORAnnCircle2D circle(arc, description.GetConfiguration());
    // The thread belongs to the dimension when the centres coincide and half the value is its
    // radius: a diameter of 12 needs a radius of 6.
    if (circle.GetCenter().AsPoint().DistanceTo(description.Pt1LRC()) >= exact ||
        std::abs(description.GetValue() / 2 - circle.GetRadius()) >= exact)
      continue;
    // A full circle is drawn all round, so the lines need no change, and no other thread is tried.
    if (circle.IsClosed()) return;
    QORMathPoint2D start = circle.GetStartPoint().AsPoint(), end = circle.GetEndPoint().AsPoint();
    // Gives the first extension line the nearer end of the arc. With the dimension line starting
    // at (-6, 0), an arc from (6, 0) to (0, 6) is taken the other way round, as 12 is more than
    // about 8.5.
    if (description.Pt1LDC().DistanceTo(start) > description.Pt1LDC().DistanceTo(end)) std::swap(start, end);
    description.Pt1LDR() = start;
    description.Pt2LDR() = end;
    constexpr unsigned char withinArc = 1;
    // Where the dimension line ends on the drawn arc it needs no extension line; in the gap of the
    // arc it does.
    description.extLine1 = circle.IsIncluded(description.Pt1LDC(), withinArc) ? LegacyHidden : LegacyShown;
    description.extLine2 = circle.IsIncluded(description.Pt2LDC(), withinArc) ? LegacyHidden : LegacyShown;
    return;
  }
}

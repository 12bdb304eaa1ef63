#include "host/drawing/item_places.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/items.h"
#include "host/drawing/profile_lines.h"
#include "host/drawing/records.h"
#include "host/drawing/shown_cell.h"
#include "host/drawing/support.h"
#include "host/drawing/view_data.h"
#include "host/features/link_services.h"
#include "host/part/brep_access.h"
#include "host/part/product.h"
#include "interfaces/connector.h"
#include "interfaces/view_context.h"

namespace {

// Which its lines show. It may have turned since they were drawn.
QORMathPlane FindDrawnPlane(const QORIView_var& view) {
  const QORIDrwResult_var shown = view;
  const QORBaseUnknown_var lines = shown ? shown->GetHlrView() : QORIHlrView_var();
  const std::vector<double> drawn = lines ? QORFields(lines).GetReals("Plane") : std::vector<double>();
  QORMathPlane::Coordinates coordinates;
  if (drawn.size() != coordinates.size()) return QORPlaneOfView(view);
  std::ranges::copy(drawn, coordinates.begin());
  return QORMathPlane(coordinates);
}

// None: no section has cut what the item shows.
std::optional<QORSectionCut> FindCut(const QORIDrawItem_var& item) {
  QORISpecObject_var line;
  int unused;
  if (!item || FAILED(item->GetGeneratingElement(line, unused))) return {};
  const std::vector<QORSectionCut> cuts = QORListCutsBeside(line);
  const auto found = std::ranges::find(cuts, QORBaseUnknown_var(line), &QORSectionCut::line);
  return found == cuts.end() ? std::nullopt : std::optional(*found);
}

// In which the part is seen there. A section cuts along a plane for each line of its profile, and turns them all into
// that of the view.
QORMathPlane FindSeenPlane(const QORIDrawItem_var& item, const QORIView_var& view) {
  const QORMathPlane plane = FindDrawnPlane(view);
  const std::optional<QORSectionCut> cut = FindCut(item);
  return !cut || cut->unfolding.IsIdentity() ? plane : cut->unfolding.Inverse() * plane;
}

// Of the component that it belongs to. A closed assembly tells it, too.
QORMathTransformation FindPositionOf(const QORIDrawItem_var& item) {
  if (const QORIProduct_var product = item->GetProduct()) return QORPositionOf(product);
  const QORISpecAttrAccess_var access = item;
  QORIDocId_var id;
  QORUnicodeString identifier;
  if (FAILED(QORSpecLinkServices::GetPointedDocId(access, access->GetAttrKey("Product"), id)) ||
      FAILED(id->GetIdentifier(identifier)))
    return {};
  QORDocument* const assembly = QORDocument::Find(identifier);
  if (!assembly) return {};
  const QORDocument::Reading reading(*assembly);
  return QORPositionOf(item->GetProduct());
}

}  // namespace

std::optional<QORMathPlane> QORFindPlaneInPart(const QORBaseUnknown_var& item) {
  if (const QORMathPlane* const plane = QORGetPlaneOfLooseItem(item)) return *plane;
  const QORIDrawItem_var shown = item;
  const QORIDrwEltInView_var element = item;
  if (!shown || !element) return {};
  return FindPositionOf(shown).Inverse() * FindSeenPlane(shown, element->GetParentView());
}

namespace {

QORMathVector CarryBy(const std::optional<QORMathPlane>& plane, const QORMathVector2D& seen) {
  return plane ? plane->EvalPoint(seen.x, seen.y) - plane->GetOrigin() : QORMathVector();
}

}  // namespace

QORMathVector QORCarryToPart(const QORBaseUnknown_var& item, const QORMathVector2D& seen) {
  return CarryBy(QORFindPlaneInPart(item), seen);
}

namespace {

// Where the first line passes the second one. Parallel ones: no further than they are.
QORMathPoint FindPassing(const QORMathLine& line, const QORMathLine& other) {
  const QORMathVector a = line.GetDirection(), b = other.GetDirection(), between = other.GetOrigin() - line.GetOrigin();
  const double across = Cross(a, b).SquareNorm();
  if (across < GetDrwTolerance(DrwAngular)) return line.Project(other.GetOrigin());
  return line.EvalPoint((between * a - (between * b) * (a * b)) / across);
}

// Of the view that shows the item. Null for other elements: dimensions, texts and drawn lines stand in the view as it
// is, and neither breaks nor the border of a detail move or hide them.
QORIDftGenData_var FindGeneration(const QORBaseUnknown_var& item) {
  const bool showsPart = QORIDrawItem_var(item) || QORIDrwConnector_var(item);
  const QORIView_var view = showsPart ? QORViewOf(item) : QORIView_var();
  return view ? view->GetGenerationData() : QORIDftGenData_var();
}

// Null: the view of the item is whole, or this is another element.
QORIAnnViewSpec_var FindBrokenView(const QORBaseUnknown_var& item) {
  const QORIDftGenData_var generation = FindGeneration(item);
  return generation && generation->GetBreak() ? QORIAnnViewSpec_var(QORViewOf(item)) : QORIAnnViewSpec_var();
}

// Against the shift that the breaks of its view have given the item.
QORMathVector2D FindWayBack(const QORBaseUnknown_var& item, const QORIAnnViewSpec_var& view) {
  QORMathPoint2D place, unbroken;
  double low = 0, high = 0;
  if (const IDMCurve2D_var curve = item; curve && SUCCEEDED(curve->GetParamExtents(&low, &high))) {
    double middle = (low + high) / 2;
    curve->GetPointAtParam(1, &middle, &place.x);
  } else if (const IDMPoint2D_var point = item; !point || FAILED(point->GetPointData(&place.x))) {
    return {};
  }
  return SUCCEEDED(view->BrokenToUnbroken(place, unbroken)) ? unbroken - place : QORMathVector2D();
}

// Where the line of sight meets the plane along which a section has cut the part. Beside other items: where it starts.
QORMathPoint FindInCut(const QORIDrawItem_var& item, const QORMathLine& sight) {
  const std::optional<QORSectionCut> cut = FindCut(item);
  if (!cut) return sight.GetOrigin();
  const QORMathTransformation toPart = FindPositionOf(item).Inverse();
  const QORMathDirection normal = Cross(toPart * (cut->to - cut->from), QORCarryToPart(item, {0, 1}));
  const double steepness = sight.GetDirection() * normal;
  if (std::abs(steepness) < GetDrwTolerance(DrwAngular)) return sight.GetOrigin();
  return sight.EvalPoint((toPart * cut->from - sight.GetOrigin()) * normal / steepness);
}

// A point on the line of sight, beside what the item shows there.
QORMathPoint FindBeside(const QORBaseUnknown_var& item, const QORMathLine& sight) {
  const QORCell_var cell = QORGetCellOf(item);
  if (const QORVertex_var vertex = cell) return sight.Project(vertex->GetPoint()->GetPoint());
  if (const std::optional<QORMathAxis> axis = QORFindAxisOf(item))
    return FindPassing(sight, {axis->GetOrigin(), QORMathVector(axis->GetThirdDirection())});
  const QOREdge_var edge = cell;
  const QORCurve_var curve = edge ? edge->GetTrimmedCurve() : QORCurve_var();
  if (!curve) return FindInCut(item, sight);
  const QORCrvLimits limits = curve->GetLimits();
  const QORMathPoint middle = curve->EvalPoint((limits.GetLow().GetParam() + limits.GetHigh().GetParam()) / 2);
  if (const QORLine_var line = curve) return FindPassing(sight, {middle, QORMathVector(line->GetDirection())});
  const QORConic_var rim = curve;
  if (!rim) return sight.Project(middle);
  const QORMathVector normal = rim->GetPlane().GetNormal();
  const double steepness = normal * sight.GetDirection();
  if (std::abs(steepness) < GetDrwTolerance(DrwAngular)) return sight.Project(rim->GetCenter());
  return sight.EvalPoint((rim->GetCenter() - sight.GetOrigin()) * normal / steepness);
}

}  // namespace

QORMathPoint2D QORGoAlongWith(const QORBaseUnknown_var& item, const QORMathPoint2D& shown) {
  const QORIAnnViewSpec_var view = FindBrokenView(item);
  QORMathPoint2D unbroken, ownPlace;
  // In the gap that a break has left, nothing of the part is shown.
  if (!view || view->BrokenToUnbroken(shown, unbroken) != S_OK) return shown;
  const QORMathVector2D wayBack = FindWayBack(item, view);
  // Without a gap both borders of a break are shown at one place, which belongs to either piece.
  const bool isBesideItself = SUCCEEDED(view->UnbrokenToBroken(shown + wayBack, ownPlace)) &&
                              ownPlace.DistanceTo(shown) < GetDrwTolerance(DrwLength);
  return isBesideItself ? shown : unbroken - wayBack;
}

QORMathPoint2D QORShowBeside(const QORBaseUnknown_var& item, const QORMathPoint2D& place) {
  const QORIAnnViewSpec_var view = FindBrokenView(item);
  QORMathPoint2D unbroken, shown;
  if (!view || view->BrokenToUnbroken(place, unbroken) != S_OK) return place;
  return SUCCEEDED(view->UnbrokenToBroken(place + FindWayBack(item, view), shown)) ? shown : place;
}

QORMathPoint QORPlaceInPart(const QORBaseUnknown_var& item, const QORMathPoint2D& seen) {
  const std::optional<QORMathPlane> plane = QORFindPlaneInPart(item);
  if (!plane) return {seen.x, seen.y, 0};
  const QORIAnnViewSpec_var view = FindBrokenView(item);
  const QORMathPoint2D unbroken = view ? seen + FindWayBack(item, view) : seen;
  return FindBeside(item, {plane->EvalPoint(unbroken.x, unbroken.y), QORMathVector(plane->GetNormal())});
}

namespace {

// A section that is led at an angle turns what it cuts there into the plane of the view. Its places lie in the cut:
// those before and behind it are the same to the reader.
QORMathPoint FindInTurnedCut(const QORBaseUnknown_var& item, const QORMathPoint& inPart) {
  const std::optional<QORSectionCut> cut = FindCut(item);
  if (!cut || cut->unfolding.IsIdentity()) return inPart;
  const QORMathVector sight =
      FindPositionOf(item).Inverse() * QORMathVector(FindDrawnPlane(QORViewOf(item)).GetNormal());
  return FindInCut(item, {inPart, sight});
}

QORMathPoint2D PutInUnbrokenView(const QORBaseUnknown_var& item, const QORMathPoint& inPart) {
  QORMathPoint2D unbroken;
  const QORMathPlane plane = QORFindPlaneInPart(item).value_or(QORMathPlane());
  plane.Project(FindInTurnedCut(item, inPart), unbroken.x, unbroken.y);
  return unbroken;
}

// As UnbrokenToBroken answers; of a view that is whole S_OK.
HRESULT PutInView(const QORBaseUnknown_var& item, const QORMathPoint& inPart, QORMathPoint2D& seen) {
  const QORMathPoint2D unbroken = PutInUnbrokenView(item, inPart);
  const QORIAnnViewSpec_var view = FindBrokenView(item);
  const HRESULT result = view ? view->UnbrokenToBroken(unbroken, seen) : E_FAIL;
  if (SUCCEEDED(result)) return result;
  seen = unbroken;
  return S_OK;
}

}  // namespace

QORMathPoint2D QORPlaceInView(const QORBaseUnknown_var& item, const QORMathPoint& inPart) {
  QORMathPoint2D seen;
  PutInView(item, inPart, seen);
  return seen;
}

namespace {

// As the last update has drawn it, a circle or a box. Empty: the item is in no detail.
std::vector<double> FindBorderOfDetail(const QORBaseUnknown_var& item) {
  const QORIDftGenData_var generation = FindGeneration(item);
  const QORIDetail_var detail = generation ? generation->GetDetail() : QORIDetail_var();
  return detail ? QORFields(detail).GetReals("Border") : std::vector<double>();
}

// What stands beside a line is left out with the place of the line there. The place is that of the unbroken view.
bool IsOutsideDetail(const QORBaseUnknown_var& item, const QORMathPoint2D& place) {
  const std::vector<double> border = FindBorderOfDetail(item);
  if (border.empty()) return false;
  const QORSupport line(item);
  const QORIAnnViewSpec_var broken = FindBrokenView(item);
  const QORMathVector2D wayBack = broken ? FindWayBack(item, broken) : QORMathVector2D();
  const QORMathPoint2D at = line ? line.GetPoint(line.GetParam(place - wayBack)) + wayBack : place;
  const double near = GetDrwTolerance(DrwLength);
  if (border.size() == 3) return at.DistanceTo({border[0], border[1]}) > border[2] + near;
  return at.x < border[0] - near || at.y < border[1] - near || at.x > border[2] + near || at.y > border[3] + near;
}

}  // namespace

bool QORIsInRestrictedView(const QORBaseUnknown_var& item) {
  return FindBrokenView(item) || !FindBorderOfDetail(item).empty();
}

bool QORIsLeftOut(const QORBaseUnknown_var& item, const QORMathPoint& inPart) {
  QORMathPoint2D seen;
  return PutInView(item, inPart, seen) == S_FALSE || IsOutsideDetail(item, PutInUnbrokenView(item, inPart));
}

QORViewInPart QORFindViewInPart(const QORBaseUnknown_var& item) {
  const std::optional<QORMathPlane> plane = QORFindPlaneInPart(item);
  return {CarryBy(plane, {1, 0}), CarryBy(plane, {0, 1})};
}

#include "host/drawing/tie_to_element.h"

#include <algorithm>
#include <functional>
#include <limits>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/heirs.h"
#include "host/drawing/item_places.h"
#include "host/drawing/items.h"
#include "host/drawing/project.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/shown_cell.h"
#include "host/drawing/support.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/features/link_services.h"
#include "host/modeler/geometry.h"
#include "host/part/brep_access.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"

namespace {

// What the view of a connector shows of its part; null in a sketched view, and for other elements.
QORIHlrView_var LinesFor(const QORIDrwConnector_var& connector) {
  const QORIDrwResult_var shown = QORViewOf(connector);
  return shown ? shown->GetHlrView() : nullptr;
}

// What shows the cell of a connector: several lines where the view is broken, and around a flat face.
QORListValQORIDrawItem_var ListItems(const QORIDrwConnector_var& connector) {
  QORListValQORIDrawItem_var items;
  if (const QORIHlrView_var lines = LinesFor(connector)) lines->GetItemsOfElement(connector, items);
  return items;
}

// Those that something can be put on. Edges around a face that are seen end-on are no more than ends of others.
QORListValQORIDrawItem_var ListCurves(const QORIDrwConnector_var& connector) {
  const QORListValQORIDrawItem_var items = ListItems(connector);
  QORListValQORIDrawItem_var curves;
  for (const QORIDrawItem_var& item : items)
    if (!IDMPoint2D_var(item)) curves.Append(item);
  return curves.Size() ? curves : items;
}

// What an annotation plane would show of a connector. It keeps no lines of its part.
struct SeenInPlane {
  QORProjectedLines lines;
  QORMathPlane plane;  // in the axes of the part
  QORIBRepAccess_var access;
};
SeenInPlane SeeInPlane(const QORIDrwConnector_var& connector) {
  const QORIView_var view = QORViewOf(connector);
  if (!QORIsInSpace(view)) return {};
  const QORIConnector_var source = connector;
  const QORIBRepAccess_var access = source->GiveReferenceObject();
  if (!access) return {};
  const std::unique_ptr<QORMathTransformation> place(source->GiveContext());
  SeenInPlane seen{{}, place ? place->Inverse() * QORPlaneOfView(view) : QORPlaneOfView(view), access};
  for (const QORCell_var cell : access->ListCells())
    std::ranges::move(QORProjectCell(cell, seen.plane), std::back_inserter(seen.lines));
  return seen;
}

// The line of an annotation plane that is nearest to the point. A side is kept to while there are lines on it: else a
// tie would change over to the other outline when its shaft moves. 0: not known yet.
QORBaseUnknown_var FindInPlane(const QORIDrwConnector_var& connector, const QORMathPoint2D& point, int& side) {
  auto [lines, plane, access] = SeeInPlane(connector);
  const auto isOnSide = [&side](const QORProjectedLine& line) { return line.side == side; };
  if (std::ranges::any_of(lines, isOnSide)) std::erase_if(lines, std::not_fn(isOnSide));
  QORBaseUnknown_var nearest;
  double least = std::numeric_limits<double>::infinity();
  for (const QORProjectedLine& line : lines) {
    // A face may show in its borders, which lie as their edges do.
    const QORIBRepAccess_var border =
        QOREdge_var(line.cell) ? QORBRepDecodeCellInBody(line.cell, access->GetBody()) : access;
    const QORBaseUnknown_var item = QORMakeLooseItem(line, plane, border);
    const QORSupport support(item);
    const double distance = point.DistanceTo(support ? support.GetNearestOnElement(point) : line.point);
    if (nearest && distance > least - QORGetDefaultTolerance().length) continue;
    nearest = item;
    least = distance;
    side = line.side;
  }
  return nearest;
}

// Whether the part goes on having what the view leaves out whole.
bool IsOnlyLeftOut(const QORBaseUnknown_var& reference) {
  const QORIConnector_var connector = reference;
  const QORIBRepAccess_var access =
      connector ? QORIBRepAccess_var(connector->GiveReferenceObject()) : QORGetAccessOf(reference);
  return access && access->GetCell() && QORIsInRestrictedView(reference);
}

// The new points and directions that a markupable hands out, owned here.
struct Tangents {
  ~Tangents() {
    for (QORMathPoint2D* point : points) delete point;
    for (QORMathDirection2D* direction : directions) delete direction;
  }
  QORListPtrQORMathPoint2D points;
  QORListPtrQORMathDirection2D directions;
};

}  // namespace

// ---- What it refers to

QORITelling::Telling QORTieToElement::TellsFailure() {
  return IsOnlyLeftOut(GetReference()) ? Telling::Never : Telling::Once;
}

void QORTieToElement::remove(int mode) {
  const QORIDrwConnector_var connector = GetReference();
  QORSpecObjectExt::remove(mode);
  if (connector && !QORDftModelToolbox::IsUsed(connector)) QORDftModelToolbox::DeleteSpec(connector);
}

bool QORTieToElement::IsLost(const QORBaseUnknown_var& reference) {
  return !reference || reference->IsNull() || IsGoneFromView(reference) ||
         (!QORIDrwConnector_var(reference) && !QORIDrwMarkupable_var(reference));
}

// A view keeps items whose cell is gone, in case that it comes back; until then they show nothing.
bool QORTieToElement::IsGoneFromView(const QORBaseUnknown_var& element) {
  const QORIDrawItem_var item = element;
  return item && !item->GetGeometry();
}

void QORTieToElement::Refer(const QORFields& tie, const QORBaseUnknown_var& element) {
  if (element)
    tie.SetObject("Reference", element);
  else
    tie.Unset("Reference");
  QORBaseUnknown_var shown = LinesFor(element);
  if (const QORIView_var view = QORIDrwConnector_var(element) ? QORViewOf(element) : QORIView_var(); view && !shown)
    shown = view->GetGenerationData();
  tie.SetObject("Lines", shown);
}

bool QORTieToElement::HasLostReference() const {
  if (const QORBaseUnknown_var reference = GetReference()) return IsLost(reference);
  const QORISpecAttrAccess_var access = GetImpl();
  QORBaseUnknown_var element;
  const HRESULT result = QORSpecDUAServices::GetExternalObject(access, access->GetAttrKey("Reference"), element);
  return result != QORExternalObjectNotLoaded;
}

// ---- What the view shows of it

QORBaseUnknown_var QORTieToElement::FindShown(const QORBaseUnknown_var& reference, const QORBaseUnknown_var& piece,
                                              const QORMathPoint2D& point, int side) {
  if (piece && ListItems(reference).Locate(piece)) return piece;
  if (const QORListValQORIDrawItem_var pieces = ListCurves(reference); pieces.Size()) return pieces[1];
  if (const QORBaseUnknown_var line = FindInPlane(reference, point, side)) return line;
  const QORBaseUnknown_var element = QORResolveElement(reference);
  const bool isShown = !IsGoneFromView(element) && (QORIDrwMarkupable_var(element) || QORSupport(element));
  return isShown ? element : nullptr;
}

QORBaseUnknown_var QORFindShown(const QORBaseUnknown_var& reference) { return QORTieToElement::FindShown(reference); }

QORListValQORIDrawItem_var QORTieToElement::ListPieces() const { return ListCurves(GetReference()); }

QORBaseUnknown_var QORTieToElement::FindPiece(const QORMathPoint2D& point) const {
  const QORListValQORIDrawItem_var pieces = ListPieces();
  if (pieces.Size() < 2) return nullptr;
  const double near = QORGetDefaultTolerance().length;
  QORBaseUnknown_var nearest;
  double least = std::numeric_limits<double>::infinity(), most = 0;
  for (const QORBaseUnknown_var piece : pieces) {
    const QORSupport support(piece);
    if (!support) continue;
    const double distance = point.DistanceTo(support.GetNearestOnElement(point));
    most = std::max(most, distance);
    if (distance > least - near) continue;
    nearest = piece;
    least = distance;
  }
  return most > least + near ? nearest : QORBaseUnknown_var();
}

int QORTieToElement::FindSide(const QORMathPoint2D& point) const {
  int side = 0;
  FindInPlane(GetReference(), point, side);
  return side;
}

QORMathDirection2D QORTieToElement::FindDirection(const QORBaseUnknown_var& element, const QORMathPoint2D& point,
                                                  QORAssProjectingMode mode) {
  const QORIDrwMarkupable_var markupable = element;
  const QORSupport support(element);
  Tangents tangents;
  int orientation = 0;
  if (markupable &&
      markupable->GetTangentDirections(point, support ? support.GetParam(point) : 0, mode, orientation, tangents.points,
                                       tangents.directions) &&
      tangents.directions.Size())
    return *tangents.directions[1];
  return {};
}

std::vector<QORMathPoint2D> QORTieToElement::ListPoints(const QORBaseUnknown_var& element) {
  Tangents all;
  if (const QORIDrwMarkupable_var markupable = element) markupable->GetPoints(-1, all.points);
  std::vector<QORMathPoint2D> points;
  for (const QORMathPoint2D* point : all.points) points.push_back(*point);
  if (points.empty()) points.emplace_back();
  return points;
}

int QORTieToElement::FindNearest(const std::vector<QORMathPoint2D>& points, const QORMathPoint2D& to) {
  const auto nearest =
      std::ranges::min_element(points, {}, [&](const QORMathPoint2D& each) { return each.DistanceTo(to); });
  return static_cast<int>(nearest - points.begin());
}

// ---- Connectors that have lost their cell

// Ties tell themselves that they have lost it, and one that nothing uses is missed by nobody.
class QORLostConnector : public QORImplements<QORITelling> {
  QOR_CLASS(QORLostConnector, QORBaseUnknown, QORCodeExtension, "LIGHTCONNECTOR")
 public:
  Telling TellsFailure() override {
    QORListValQORISpecAttribute_var links;
    QORISpecObject_var(GetImpl())->ListPointing(links);
    const bool isNeeded = std::ranges::any_of(links, [](const QORISpecAttribute_var& link) {
      const QORISpecObject_var user = link->GetOwner();
      return !QORIView_var(user) && !QORIDrwAssociativePosition_var(user) && !QORIDrwAssociativeOrientation_var(user);
    });
    return isNeeded ? Telling::Always : Telling::Never;
  }
};
QOR_TIE(QORLostConnector, QORITelling)

// The parts that tie annotations and leaders to elements.
#include <algorithm>
#include <cmath>
#include <limits>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/generated.h"
#include "host/drawing/heirs.h"
#include "host/drawing/item_places.h"
#include "host/drawing/items.h"
#include "host/drawing/project.h"
#include "host/drawing/records.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/shown_cell.h"
#include "host/drawing/support.h"
#include "host/drawing/text_box.h"
#include "host/drawing/tie_on_curve.h"
#include "host/drawing/tie_record.h"
#include "host/drawing/told_part.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "host/features/telling.h"
#include "host/legacy/dimension_layout.h"
#include "host/math/finite.h"
#include "host/modeler/geometry.h"
#include "host/part/brep_access.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"
#include "interfaces/dimension.h"

namespace {

// A view keeps items whose cell is gone, in case that it comes back; until then they show nothing.
bool IsGoneFromView(const QORBaseUnknown_var& element) {
  const QORIDrawItem_var item = element;
  return item && !item->GetGeometry();
}

// What the view of a connector shows of its part; null in a sketched view, and for other elements.
QORIHlrView_var LinesFor(const QORIDrwConnector_var& connector) {
  const QORIDrwResult_var shown = QORViewOf(connector);
  return shown ? shown->GetHlrView() : nullptr;
}

// The lines come with it, since nothing can be placed on them before they are up to date, or else the plane in which
// the part is seen. A part that is detached doesn't miss what it referred to.
void ReferTo(const QORFields& part, const QORBaseUnknown_var& element) {
  if (element)
    part.SetObject("Reference", element);
  else
    part.Unset("Reference");
  QORBaseUnknown_var shown = LinesFor(element);
  if (const QORIView_var view = QORIDrwConnector_var(element) ? QORViewOf(element) : QORIView_var(); view && !shown)
    shown = view->GetGenerationData();
  part.SetObject("Lines", shown);
}

// What shows the cell of a connector: several lines where the view is broken, and around a flat face.
QORListValQORIDrawItem_var ListItems(const QORIDrwConnector_var& connector) {
  QORListValQORIDrawItem_var items;
  if (const QORIHlrView_var lines = LinesFor(connector)) lines->GetItemsOfElement(connector, items);
  return items;
}

// Those that something can be put on. Edges around a face that are seen end-on are no more than ends of others.
QORListValQORIDrawItem_var ListPieces(const QORIDrwConnector_var& connector) {
  const QORListValQORIDrawItem_var items = ListItems(connector);
  QORListValQORIDrawItem_var curves;
  for (const QORIDrawItem_var& item : items)
    if (!IDMPoint2D_var(item)) curves.Append(item);
  return curves.Size() ? curves : items;
}

// The one that a point belongs to; null where all lie on each other.
QORBaseUnknown_var FindPiece(const QORListValQORIDrawItem_var& pieces, const QORMathPoint2D& point) {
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

// Where on its reference something stands.
struct Place {
  QORBaseUnknown_var piece;  // of several that a view shows
  QORMathPoint2D point;      // in an annotation plane
  int side = 0;
};

// The 2D element that a reference stands for: the item that shows the cell of a connector, of several the given one, or
// a drawn element that a connector points at; else the reference itself. Null while the view doesn't show it, as inside
// of a break.
QORBaseUnknown_var ElementBehind(const QORBaseUnknown_var& reference, Place place = {}) {
  if (place.piece && ListItems(reference).Locate(place.piece)) return place.piece;
  if (const QORListValQORIDrawItem_var pieces = ListPieces(reference); pieces.Size()) return pieces[1];
  if (const QORBaseUnknown_var line = FindInPlane(reference, place.point, place.side)) return line;
  const QORBaseUnknown_var element = QORResolveElement(reference);
  const bool isShown = !IsGoneFromView(element) && (QORIDrwMarkupable_var(element) || QORSupport(element));
  return isShown ? element : nullptr;
}

// A round face has no outline where it is seen along its axis: there it shows in its rims.
bool ShowsInRims(const QORIDrawItem_var& outline) {
  const QORFace_var face = QORGetCellOf(outline);
  const QORIDrwResult_var view = QORViewOf(outline);
  if (!face || !view || QORPlane_var(face->GetSurface())) return false;
  QORListValQORIDrawItem_var rims;
  for (const QOREdge_var edge : face->ListEdges())
    if (QORCircle_var(edge->GetCurve())) view->GetHlrView()->GetItemsOfCell(edge, outline->GetProduct(), rims);
  return std::ranges::any_of(rims, [](const QORIDrawItem_var& rim) { return IDMCircle2D_var(rim) != nullptr; });
}

int IsLost(const QORBaseUnknown_var& reference) {
  return !reference || IsGoneFromView(reference) ||
         (!QORIDrwConnector_var(reference) && !QORIDrwMarkupable_var(reference));
}

// Whether the part goes on having what the view leaves out whole.
bool IsOnlyLeftOut(const QORBaseUnknown_var& reference) {
  const QORIConnector_var connector = reference;
  const QORIBRepAccess_var access =
      connector ? QORIBRepAccess_var(connector->GiveReferenceObject()) : QORGetAccessOf(reference);
  return access && access->GetCell() && QORIsInRestrictedView(reference);
}

// Whether a part has to go with its reference. An element in a closed document is only away.
int HasLostReference(const QORBaseUnknown* part, const QORBaseUnknown_var& reference) {
  if (reference) return IsLost(reference);
  const QORISpecAttrAccess_var access = part->GetImpl();
  QORBaseUnknown_var element;
  const HRESULT result = QORSpecDUAServices::GetExternalObject(access, access->GetAttrKey("Reference"), element);
  return result != QORExternalObjectNotLoaded;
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

// The direction of an element at a point: its tangent, or the view's x axis for one without directions.
QORMathDirection2D DirectionAt(const QORBaseUnknown_var& element, const QORMathPoint2D& point,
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

// The characteristic points of an element; the origin of the view when it has none.
std::vector<QORMathPoint2D> PointsOf(const QORBaseUnknown_var& element) {
  Tangents all;
  if (const QORIDrwMarkupable_var markupable = element) markupable->GetPoints(-1, all.points);
  std::vector<QORMathPoint2D> points;
  for (const QORMathPoint2D* point : all.points) points.push_back(*point);
  if (points.empty()) points.emplace_back();
  return points;
}

bool HasFrame(const QORIDrwAnnotationComponent_var& annotation) {
  if (QORIDrwDimDimension_var(annotation)) return false;
  const QORIDrwAnnFrame_var chosen = annotation->GetGlobalFrame();  // other kinds always have theirs
  return !chosen || chosen->GetFrameType() != FrameNone;
}

// Under a value or text, nobody would see the end of a leader. It stops in the middle of the side that faces where it
// comes from: at a frame, as the letter of a datum does below its tolerance, else without touching.
QORMathPoint2D FindEndBeside(const QORTextBox& box, bool hasFrame, const QORMathPoint2D& from) {
  const double gap = hasFrame ? 0 : 0.5;  // in halves of the height
  const double beside = 1 + gap * box.up.Norm() / box.right.Norm();
  const QORMathPoint2D ends[] = {box.middle + beside * box.right, box.middle - beside * box.right,
                                 box.middle + (1 + gap) * box.up, box.middle - (1 + gap) * box.up};
  return *std::ranges::min_element(ends, {}, [&](const QORMathPoint2D& end) {
    const bool isBehind = (from - end) * (end - box.middle) < 0;  // the leader would cross the frame or text
    return std::pair(isBehind, end.DistanceTo(from));
  });
}

int FindNearest(const std::vector<QORMathPoint2D>& points, const QORMathPoint2D& to) {
  const auto isNearer = [&to](const auto& a, const auto& b) { return a.DistanceTo(to) < b.DistanceTo(to); };
  return static_cast<int>(std::min_element(points.begin(), points.end(), isNearer) - points.begin());
}

// What both have in common.
class Tie : public QORSpecObjectExt, public QORImplements<QORITelling> {
 public:
  // Whatever has lost its element stays where it is, until the element comes back.
  Telling TellsFailure() override {
    return IsOnlyLeftOut(Fields().GetObject("Reference")) ? Telling::Never : Telling::Once;
  }
  // Takes a connector along that was made for it alone.
  void remove(int mode) override {
    const QORIDrwConnector_var connector = Fields().GetObject("Reference");
    QORSpecObjectExt::remove(mode);
    if (connector && !QORDftModelToolbox::IsUsed(connector)) QORDftModelToolbox::DeleteSpec(connector);
  }

 protected:
  QORFields Fields() const { return QORFields(this); }
};

}  // namespace

// ---- Position

class QORAssociativePosition : public Tie, public QORImplements<QORIDrwAssociativePosition> {
  QOR_CLASS(QORAssociativePosition, QORBaseUnknown, QORCodeExtension, "DrwAssociativePosition")
 public:
  // A copy whose element stayed behind has nothing to follow, and its place.
  int Build() override { return SUCCEEDED(Reevaluate()) || !Fields().IsValued("Reference") ? 0 : 1; }

  QORBaseUnknown_var GetReferenceElement() override { return Fields().GetObject("Reference"); }
  HRESULT GetAssociatedElement(QORBaseUnknown_var& owned, QORBaseUnknown_var& second) override {
    owned = GetElement();
    second = Fields().GetObject("Second");
    return owned ? S_OK : E_FAIL;
  }
  HRESULT GetLinkedObjects(QORBaseUnknown_var& first, QORBaseUnknown_var& second) override {
    first = GetReferenceElement();
    second = Fields().GetObject("Second");
    return first ? S_OK : E_FAIL;
  }
  QORAssProjectingMode GetProjectingMode() override {
    return static_cast<QORAssProjectingMode>(Fields().GetInt("ProjectingMode"));
  }
  QORAssPositioningBehavior GetPositioningBehavior() override {
    return static_cast<QORAssPositioningBehavior>(Fields().GetInt("Behavior"));
  }
  int MustBeDeleted() override { return HasLostReference(this, GetReferenceElement()) && !IsSeenAlongAxis(); }

  HRESULT Reevaluate() override {
    const QORBaseUnknown_var element = GetElement();
    QORTieRecord tie(this);
    if (!element) {
      const QORBaseUnknown_var reference = GetReferenceElement();
      TellOfNextPart(tie, reference);
      const bool isSeen = tie.seen && IsSeenAlongAxis();
      if (isSeen) {
        tie.FollowMotion(reference);
        tie.point = tie.SeePlace(reference);
      }
      tie.Store();
      return isSeen ? S_OK : E_FAIL;
    }
    if (!QORIsDrawnAsItIs(element)) return S_OK;  // it would be taken for a line that has turned
    if (tie.isWaiting) return SetPoint(tie.point, GetPlacementFlag());
    if (tie.seen && tie.seen->IsPartClosed(element)) return S_OK;
    TellOfNextPart(tie, element);
    tie.FollowMotion(element);
    const bool isFromElsewhere = tie.seen && !KeepsLocalOffsets() && tie.seen->IsSeenFromElsewhere(element);
    if (isFromElsewhere || tie.IsLeftOut(element)) {
      // Until it is seen as before, the tie only shows its place in the part, and forgets nothing.
      tie.point = FindPlaceInPart(tie, element);
      tie.Store();
      return S_OK;
    }
    if (HasToGoOnElsewhere(tie, element)) {
      const bool isOnItsPiece = element == Fields().GetObject("Piece");
      const QORBaseUnknown_var there = isOnItsPiece ? element : FindPieceAtPlace(tie);
      QORMathPoint2D place = QORCarryPlace(tie, there ? there : element);
      // Each piece that a break leaves knows the ends of the line, which may have moved as well.
      if (QORFindWholeEnds(element) && tie.seen && tie.seen->LooksAsBefore(element)) {
        const QORBaseUnknown_var piece = FindPiece(ListPieces(GetReferenceElement()), place);
        Follow(tie, piece ? piece : element);
        place = tie.point;
      }
      return GoOnAtNearestPiece(place);
    }
    Follow(tie, element);
    tie.Store();
    return S_OK;
  }

  QORMathPoint2D GetPoint() override { return {Fields().GetReal("X"), Fields().GetReal("Y")}; }
  int GetPlacementFlag() override { return Fields().GetInt("PlacementFlag"); }
  HRESULT SetPoint(const QORMathPoint2D& point, int flag) override {
    if (!AreFinite(point)) return E_INVALIDARG;
    Fields().SetInt("PlacementFlag", flag);
    if (const QORBaseUnknown_var piece = FindPiece(ListPieces(GetReferenceElement()), point))
      Fields().SetObject("Piece", piece);
    else
      Fields().Unset("Piece");
    QORTieRecord tie(this);
    tie.point = point;
    tie.side = 0;
    FindInPlane(GetReferenceElement(), point, tie.side);
    tie.isWaiting = true;
    tie.Store();
    const QORBaseUnknown_var element = GetElement();
    if (!element) return E_FAIL;
    tie.isWaiting = false;
    tie.seen.reset();
    tie.point = QORGoAlongWith(element, point);
    Place(tie, element);
    Follow(tie, element);
    tie.Store();
    return S_OK;
  }
  double GetOffset() override { return QORTieRecord(this).offset; }
  HRESULT SetOffset(double offset) override { return Fields().SetReal("Offset", offset); }
  QORMathPoint2D GetBasePoint() override {
    const QORBaseUnknown_var element = GetElement();
    const QORTieRecord tie(this);
    return element ? FindBasePoint(tie, element) : tie.point;
  }
  double GetParameter() override {
    const QORTieRecord tie(this);
    return KeepsLocalOffsets() ? tie.parameter : tie.GetParameterOn(QORSupport(GetElement()));
  }

  HRESULT SetReferenceElement(const QORBaseUnknown_var& element, QORAssProjectingMode mode,
                              QORAssPositioningBehavior behavior) override {
    if (element && IsLost(element)) return E_INVALIDARG;
    if (element && !ElementBehind(element)) return E_FAIL;  // nothing to stand on
    const QORMathPoint2D point = GetPoint();
    ReferTo(Fields(), element);
    Fields().SetInt("ProjectingMode", mode);
    Fields().SetInt("Behavior", behavior);
    return element ? SetPoint(point, GetPlacementFlag()) : S_OK;
  }

 private:
  QORBaseUnknown_var GetElement() {
    const QORTieRecord tie(this);
    return ElementBehind(GetReferenceElement(), {Fields().GetObject("Piece"), tie.point, tie.side});
  }
  // What keeps its way from a point of the outline has none there.
  bool IsSeenAlongAxis() {
    const QORBaseUnknown_var reference = GetReferenceElement();
    return !KeepsLocalOffsets() && IsGoneFromView(reference) && ShowsInRims(reference);
  }
  bool IsOfLeader() {
    const QORISpecObject_var father = GetFather();
    return father && QORIDrwLeader_var(father);
  }
  void TellOfNextPart(QORTieRecord& tie, const QORBaseUnknown_var& element) {
    const QORISpecObject_var father = GetFather();
    if (!father || !tie.seen) return;
    for (const auto& [former, next] : tie.seen->ListExchanged(element))
      QORTellOfNextPart(IsOfLeader() ? father->GetFather() : father, *former, *next);
    tie.seen->RememberTold(element);
  }
  bool KeepsLocalOffsets() { return GetProjectingMode() == AssLocalOffsets || GetProjectingMode() == AssOnDimension; }

  // ---- Going on at another line that shows the same

  QORMathPoint2D FindPlaceInPart(const QORTieRecord& tie, const QORBaseUnknown_var& element) {
    const QORMathPoint2D place = tie.SeePlace(element);
    if (!tie.isOnElement && !IsOfLeader()) return place;
    const QORBaseUnknown_var piece = FindPiece(ListPieces(GetReferenceElement()), place);
    return QORFindNearest(piece ? piece : element, place).value_or(place);
  }
  // Of several that show what a connector leads to.
  QORBaseUnknown_var FindPieceAtPlace(const QORTieRecord& tie) {
    const QORListValQORIDrawItem_var pieces = ListPieces(GetReferenceElement());
    if (pieces.Size() < 2) return nullptr;
    return FindPiece(pieces, QORSeeNearest(tie, {pieces.begin(), pieces.end()}));
  }
  bool HasToGoOnElsewhere(const QORTieRecord& tie, const QORBaseUnknown_var& element) {
    // The one that it stood on is gone, or the line has come to pieces.
    const bool wasOnPiece = Fields().IsValued("Piece");
    const QORBaseUnknown_var piece = wasOnPiece ? Fields().GetObject("Piece") : FindPieceAtPlace(tie);
    if (piece ? !(element == piece) : wasOnPiece) return true;
    if (!tie.seen || KeepsLocalOffsets()) return false;
    // Another end may be the nearer one since the edge was cut.
    return !tie.seen->LooksAsBefore(element);
  }
  HRESULT GoOnAtNearestPiece(QORMathPoint2D point) {
    const QORBaseUnknown_var piece = FindPiece(ListPieces(GetReferenceElement()), point);
    if (const QORSupport support(piece ? piece : GetElement()); support && QORTieRecord(this).isOnElement)
      point = support.GetNearestOnElement(point);
    return SetPoint(point, GetPlacementFlag());
  }

  // ---- Finding the place on an element that belongs to the point

  void Place(QORTieRecord& tie, const QORBaseUnknown_var& element) {
    const QORSupport support(element);
    if (support && !KeepsLocalOffsets())
      PlaceOnCurve(tie, support);
    else if (const LegacyDimension* dimension = GetCarryingDimension(element))
      PlaceOnLine(tie, *dimension);
    else
      PlaceBesidePoint(tie, element);
  }
  void PlaceOnCurve(QORTieRecord& tie, const QORSupport& support) {
    const double parameter = support.GetParam(tie.point);
    const QORMathPoint2D foot = support.GetPoint(parameter);
    // The end of a leader stays on the element.
    tie.offset = IsOfLeader() ? 0 : (tie.point - foot) * support.GetLeftNormal(parameter);
    const bool isBeyond = foot.DistanceTo(support.GetPointOnElement(parameter)) > GetDrwTolerance(DrwLength);
    tie.isOnElement = !isBeyond && std::abs(tie.offset) < GetDrwTolerance(DrwLength);
    tie.SetParameterOn(support, parameter);
    tie.foreshortening = 0;
    tie.local = {};
    tie.known = {};
  }
  void PlaceBesidePoint(QORTieRecord& tie, const QORBaseUnknown_var& element) {
    tie.pointNumber = FindNearest(ListBases(element), tie.point);
    if (const QORSupport line(element); line.GetKind() == QORSupport::Line) {
      QORTieRecord onLine = tie;
      onLine.SetParameterOn(line, line.GetParam(tie.point));
      tie.pointNumber = onLine.countsFrom == QORTieRecord::LastEnd;
    }
    tie.known = {};
    const Axes axes = FindAxes(tie, element);
    const QORMathVector2D local = IsOfLeader() ? QORMathVector2D() : tie.point - axes.base;
    tie.local = {local * axes.x, local * axes.y};
    tie.isOnElement = !KeepsLocalOffsets() && local.Norm() < GetDrwTolerance(DrwLength);
  }

  // ---- Finding the point that belongs to the place on its element

  void Follow(QORTieRecord& tie, const QORBaseUnknown_var& element) {
    const QORSupport support(element);
    if (support && !KeepsLocalOffsets()) {
      QORFollowTurn(tie, element, support);
      const double parameter = tie.GetParameterOn(support);
      tie.point = support.GetPoint(parameter) + tie.offset * support.GetLeftNormal(parameter);
      // What was put onto the element stays there, however short the element has become.
      if (tie.isOnElement && !QORGoesOnHidden(parameter, support, element))
        tie.point = support.GetPointOnElement(parameter);
    } else if (const LegacyDimension* dimension = GetCarryingDimension(element)) {
      tie.point = GetPlaceOnLine(tie, *dimension);
      return;
    } else {
      const Axes axes = FindAxes(tie, element);
      tie.point = axes.base + tie.local.x * axes.x + tie.local.y * axes.y;
      if (std::holds_alternative<std::monostate>(tie.known) && QORIDrawItem_var(element))
        tie.known = FindInPart(axes, element);
      if (const QORIDrwAnnotationComponent_var annotation = element; annotation && IsOfLeader())
        if (const QORTextBox box(annotation); box.IsDrawn())
          tie.point = FindEndBeside(box, HasFrame(annotation), GetNextPoint(tie.point));
    }
    tie.seen = QORSeenElement::Find(element, tie.point);
    const std::optional<QORMathPoint2D> end = tie.isOnElement ? QORFindNearest(element, tie.point) : std::nullopt;
    tie.point = end ? *end : QORShowBeside(element, tie.point);
  }
  QORMathPoint2D FindBasePoint(const QORTieRecord& tie, const QORBaseUnknown_var& element) {
    if (const QORSupport support(element); support && !KeepsLocalOffsets())
      return support.GetPoint(tie.GetParameterOn(support));
    return FindAxes(tie, element).base;
  }

  // ---- Beside one of the points of the element

  // Local offsets are kept in the element's own axes there, or in those of the view.
  struct Axes {
    QORMathPoint2D base;
    QORMathVector2D x, y;
  };
  Axes GetAxesAt(const std::vector<QORMathPoint2D>& points, int number, const QORBaseUnknown_var& element) {
    const QORMathPoint2D base = points[std::clamp(number, 0, static_cast<int>(points.size()) - 1)];
    const QORMathDirection2D x =
        KeepsLocalOffsets() ? DirectionAt(element, base, AssNearestPoint) : QORMathDirection2D();
    return {base, x, Turned(x)};
  }
  // What stands beside a line goes along with its ends, also where the view hides them. Leaders point at what it shows.
  std::vector<QORMathPoint2D> ListBases(const QORBaseUnknown_var& element) {
    std::vector<QORMathPoint2D> points = PointsOf(element);
    const auto ends = QORFindWholeEnds(element);
    if (IsOfLeader() || points.size() < 2 || !ends) return points;
    const bool isCircle = points.size() > 2 && (*ends)[0].DistanceTo((*ends)[1]) < GetDrwTolerance(DrwLength);
    if (isCircle) return {points.back()};
    std::ranges::copy(*ends, points.begin());
    return points;
  }
  // They go along with a part that has turned in the view, or over, since the tie came to know them.
  Axes FindAxes(const QORTieRecord& tie, const QORBaseUnknown_var& element) {
    const std::vector<QORMathPoint2D> points = ListBases(element);
    const Axes axes = GetAxesAt(points, tie.pointNumber, element);
    const auto* const known = std::get_if<QORKnownLine>(&tie.known);
    const QORViewInPart view = QORFindViewInPart(element);
    if (!known || view == QORViewInPart()) return axes;
    const bool isTurnedOver = Cross(known->along, known->left) * view.GetNormal() < 0;
    if (points.size() == 1) return CarryAxes(axes.base, view.See(known->along), view.See(known->left), isTurnedOver);

    const int otherEnd = tie.pointNumber < 2 ? 1 - tie.pointNumber : tie.pointNumber;
    const Axes fromThere = GetAxesAt(points, otherEnd, element);
    switch (QORSupport(element).GetKind()) {
      case QORSupport::Line: {
        const QORKnownLine now = QORKnownLine::Find(element);
        const QORMathVector2D y = now.left * known->left < 0 ? -axes.y : axes.y;
        return now.along * known->along < 0 ? Axes{fromThere.base, -fromThere.x, y} : Axes{axes.base, axes.x, y};
      }
      case QORSupport::Round:  // it runs counter-clockwise in the view: its ends change places
        return isTurnedOver ? Axes{fromThere.base, -fromThere.x, fromThere.y} : axes;
      default:
        return {axes.base, axes.x, isTurnedOver ? -axes.y : axes.y};
    }
  }
  // A corner and a whole circle have no direction of their own. Seen aslant, what stands beside them keeps its
  // distance.
  static Axes CarryAxes(const QORMathPoint2D& base, QORMathVector2D x, QORMathVector2D y, bool isTurnedOver) {
    const double side = isTurnedOver ? -1 : 1;
    if (x.Norm() < y.Norm())
      x = -side * Turned(Unit(y));
    else
      x.Normalize();
    return {base, x, side * Turned(x)};
  }
  static QORKnownLine FindInPart(const Axes& axes, const QORBaseUnknown_var& element) {
    if (QORSupport(element).GetKind() == QORSupport::Line) return QORKnownLine::Find(element);
    return {QORCarryToPart(element, axes.x), QORCarryToPart(element, axes.y)};
  }

  // ---- The line of a dimension that a leader stands on

  // Null where there is none.
  const LegacyDimension* GetCarryingDimension(const QORBaseUnknown_var& element) {
    if (GetProjectingMode() != AssOnDimension || !IsOfLeader() || !QORIDrwDimDimension_var(element)) return nullptr;
    const QORBaseUnknown_var legacy = QORFields(element).GetObject("JeleYqElt");
    TrivexEntity* const drawn = GetTrivexEntity(legacy);
    return drawn ? drawn->AsDimension() : nullptr;
  }
  // By its distance from the nearer end.
  static void PlaceOnLine(QORTieRecord& tie, const LegacyDimension& dimension) {
    const LegacyCarrier& line = dimension.Layout().carrier;
    const double place = line.Project(tie.point);
    QORMathPoint2D ends[2], centre;
    dimension.LineGeometry(ends[0], ends[1], centre);
    const bool isAtLast = (line.Project(ends[1]) < 0) == (place < 0);
    tie.countsFrom = isAtLast ? QORTieRecord::LastEnd : QORTieRecord::FirstEnd;
    tie.parameter = std::max(line.Length() / 2 - std::abs(place), 0.0);
  }
  static QORMathPoint2D GetPlaceOnLine(const QORTieRecord& tie, const LegacyDimension& dimension) {
    const LegacyCarrier& line = dimension.Layout().carrier;
    QORMathPoint2D ends[2], centre;
    dimension.LineGeometry(ends[0], ends[1], centre);
    const double end = line.Project(ends[tie.countsFrom == QORTieRecord::LastEnd]);
    const double inwards = std::min(tie.parameter, line.Length());
    return line.At(end < 0 ? end + inwards : end - inwards).point;
  }

  // Where the leader that ends at the point comes from.
  QORMathPoint2D GetNextPoint(QORMathPoint2D end) {
    const QORIDrwLeader_var leader = GetFather();
    if (leader->GetNbPoint() > 1) return leader->GetPoint(2);
    const QORIDrwAnnotationComponent_var annotation = QORISpecObject_var(leader)->GetFather();
    if (!annotation) return end;
    if (const QORTextBox box(annotation); box.IsDrawn()) return box.middle;
    annotation->GetPosition(end.x, end.y);
    return end;
  }
};
QOR_TIE(QORAssociativePosition, QORIDrwAssociativePosition, QORISpecObject, LifeCycleObject, QORITelling)

QORBaseUnknown_var QORFindShown(const QORBaseUnknown_var& reference) { return ElementBehind(reference); }

void QORGoOnAt(const QORIDrwAssociativePosition_var& tie, const QORBaseUnknown_var& heir) {
  ReferTo(QORFields(tie), heir);
  tie->Reevaluate();
}

void QORFollowPart(const QORISpecObject_var& item) {
  QORListValQORISpecAttribute_var links;
  item->ListPointing(links);
  for (const QORISpecAttribute_var& link : links) {
    const QORISpecObject_var tie = link->GetOwner();
    if (!QORIDrwAssociativePosition_var(tie)) continue;
    if (const QORTieRecord record(tie); record.seen && !record.seen->LiesAsBefore(item)) tie->SetUpToDate(0);
  }
}

// ---- Orientation

class QORAssociativeOrientation : public Tie, public QORImplements<QORIDrwAssociativeOrientation> {
  QOR_CLASS(QORAssociativeOrientation, QORBaseUnknown, QORCodeExtension, "DrwAssociativeOrientation")
 public:
  int Build() override { return SUCCEEDED(Reevaluate()) || !Fields().IsValued("Reference") ? 0 : 1; }

  QORBaseUnknown_var GetReferenceElement() override { return Fields().GetObject("Reference"); }
  HRESULT GetAssociatedElement(QORBaseUnknown_var& owned, QORBaseUnknown_var& second) override {
    second = nullptr;
    owned = GetElement();
    return owned ? S_OK : E_FAIL;
  }
  QORAssProjectingMode GetProjectingMode() override {
    return static_cast<QORAssProjectingMode>(Fields().GetInt("ProjectingMode"));
  }
  int MustBeDeleted() override { return HasLostReference(this, GetReferenceElement()); }
  // The direction is asked of the reference when it is needed: only the reference must be there.
  HRESULT Reevaluate() override { return GetElement() ? S_OK : E_FAIL; }
  HRESULT GetPointAndParameter(const QORMathPoint2D& near, QORMathPoint2D& point, double& parameter) override {
    const QORBaseUnknown_var element = GetElement();
    if (!element) return E_FAIL;
    const QORSupport support(element);
    if (support) {
      parameter = support.GetParam(near);
      point = support.GetPoint(parameter);
    } else {
      const std::vector<QORMathPoint2D> points = PointsOf(element);
      parameter = 0;
      point = points[FindNearest(points, near)];
    }
    return S_OK;
  }
  int GetOrientationMode() override { return Fields().GetInt("OrientationMode"); }
  QORIDrwMarkupable_var GetReferenceGeometry() override { return GetElement(); }
  int IsKeepVertical() override { return Fields().GetInt("KeepVertical"); }
  HRESULT GetEndPoints(QORMathPoint2D& start, QORMathPoint2D& end) override {
    const QORBaseUnknown_var element = GetElement();
    const IDMCurve2D_var curve = element;
    double first[2], last[2];
    if (!curve || FAILED(curve->GetEndPoints(first, last))) return E_FAIL;
    start = QORMathPoint2D(first), end = QORMathPoint2D(last);
    return IDMLine2D_var(element) ? S_OK : S_FALSE;
  }
  void OrientationChanged() override {}
  HRESULT Invert() override {
    return Fields().SetInt("ProjectingMode", GetProjectingMode() == AssMode1 ? AssNearestPoint : AssMode1);
  }
  HRESULT SetReferenceElement(const QORBaseUnknown_var& element, QORAssProjectingMode mode) override {
    if (element && IsLost(element)) return E_INVALIDARG;
    ReferTo(Fields(), element);
    return Fields().SetInt("ProjectingMode", mode);
  }

  HRESULT SetReference(const QORMathPoint2D& point, double degrees) override {
    if (!AreFinite(point, degrees)) return E_INVALIDARG;
    Fields().SetReal("PointX", point.x);
    Fields().SetReal("PointY", point.y);
    return Fields().SetReal("Angle", degrees);
  }
  // The foot of the reference point on the element, and the element's direction there, turned by the angle.
  int GetPointsAndDirections(QORListPtrQORMathPoint2D& points, QORListPtrQORMathDirection2D& directions) override {
    const QORBaseUnknown_var element = GetElement();
    QORMathPoint2D foot(Fields().GetReal("PointX"), Fields().GetReal("PointY"));
    double parameter;
    if (element) GetPointAndParameter(foot, foot, parameter);
    const QORMathVector2D along = element ? DirectionAt(element, foot, GetProjectingMode()) : QORMathDirection2D();
    points.Append(new QORMathPoint2D(foot));
    directions.Append(
        new QORMathDirection2D(QORMath2x2Matrix::Rotation(Fields().GetReal("Angle") * QORDegreeToRadian) * along));
    return 0;
  }
  HRESULT SetLength(double length) override { return Fields().SetReal("Length", length); }

 private:
  // Of the lines that show a face, the one that the annotation stands on, or that its leader ends on.
  QORBaseUnknown_var GetElement() {
    const QORBaseUnknown_var reference = GetReferenceElement();
    const QORListValQORIDrawItem_var pieces = ListPieces(reference);
    const QORMathPoint2D place = QORPlaceOfOwner(this);
    return ElementBehind(reference, {pieces.Size() > 1 ? FindPiece(pieces, place) : QORBaseUnknown_var(), place});
  }
};
QOR_TIE(QORAssociativeOrientation, QORIDrwAssociativeOrientation, QORISpecObject, LifeCycleObject, QORITelling)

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

// ---- Making them

class QORAssociativityFactory : public QORImplements<QORIDrwAssociativityFactory> {
  QOR_CLASS(QORAssociativityFactory, QORBaseUnknown, QORCodeExtension, "DrwAnnotation", "DrwLeader")
 public:
  HRESULT CreateAssociativePosition(const QORMathPoint2D& start, const QORBaseUnknown_var& element, unsigned char flag,
                                    QORAssPositioningBehavior behavior, QORAssProjectingMode mode, const GUID& iid,
                                    void** out) override {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    if (!AreFinite(start)) return E_INVALIDARG;
    if (IsLost(element) || !ElementBehind(element)) return E_FAIL;
    const QORISpecObject_var part = Replace("AssocPos", "PointAssoc", "DrwAssociativePosition", element);
    const QORIDrwAssociativePosition_var position = part;
    if (!position) return E_FAIL;
    QORFields(part).SetReal("X", start.x);
    QORFields(part).SetReal("Y", start.y);
    QORFields(part).SetInt("PlacementFlag", flag);
    const HRESULT result = position->SetReferenceElement(element, mode, behavior);
    return FAILED(result) ? result : part->QueryInterface(iid, out);
  }
  HRESULT CreateAssociativeOrientation(const QORMathPoint2D& start, const QORBaseUnknown_var& element,
                                       QORAssProjectingMode mode, const GUID& iid, void** out) override {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    if (!AreFinite(start)) return E_INVALIDARG;
    if (IsLost(element)) return E_FAIL;
    const QORISpecObject_var part = Replace("AssocOri", "OrientAssoc", "DrwAssociativeOrientation", element);
    const QORIDrwAssociativeOrientation_var orientation = part;
    if (!orientation) return E_FAIL;
    const QORIDrwLeader_var leader = GetImpl();
    orientation->SetReference(start, leader ? 90.0 : 0.0);  // a leader stands square on its element
    const HRESULT result = orientation->SetReferenceElement(element, mode);
    return FAILED(result) ? result : part->QueryInterface(iid, out);
  }

 private:
  // A new part in the owner's attribute, whose name differs between annotations and leaders. The old one is deleted,
  // but not the element that the new one is for.
  QORISpecObject_var Replace(const char* ofAnnotation, const char* ofLeader, const char* type,
                             const QORBaseUnknown_var& element) {
    const QORFields owner(this);
    const char* attribute = owner.Record().Find(ofAnnotation) ? ofAnnotation : ofLeader;
    const QORBaseUnknown_var old = owner.GetObject(attribute);
    if (QORFields(old).GetObject("Reference") == element) QORFields(old).Unset("Reference");
    return owner.Make(attribute, type);
  }
};
QOR_TIE(QORAssociativityFactory, QORIDrwAssociativityFactory)

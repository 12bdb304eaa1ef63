// The tie of a place to an element: of an annotation, or of the end of a leader.
#include <algorithm>
#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/heirs.h"
#include "host/drawing/item_places.h"
#include "host/drawing/items.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/shown_cell.h"
#include "host/drawing/support.h"
#include "host/drawing/text_box.h"
#include "host/drawing/tie_on_curve.h"
#include "host/drawing/tie_record.h"
#include "host/drawing/tie_to_element.h"
#include "host/drawing/told_part.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/legacy/dimension_layout.h"
#include "host/math/finite.h"
#include "host/modeler/geometry.h"
#include "host/part/product.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"

namespace {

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

bool HasFrame(const QORIDrwAnnotationComponent_var& annotation) {
  if (QORIDrwDimDimension_var(annotation)) return false;
  const QORIDrwAnnFrame_var chosen = annotation->GetGlobalFrame();  // other kinds always have theirs
  return !chosen || chosen->GetFrameType() != FrameNone;
}

// Just before a text, however many lines it has; frames are touched, as by the letter of a datum below its tolerance.
double GetGapBeside(const QORIDrwAnnotationComponent_var& annotation, const QORTextBox& box) {
  if (HasFrame(annotation)) return 0;
  constexpr double millimetresOnPaper = 1;
  double scale = 1;
  QORDftModelToolbox::GetScaleOfAnnotation(annotation, scale, nullptr);
  return std::min(box.up.Norm() / 2, millimetresOnPaper / scale);
}

// Under a value or text, nobody would see the end of a leader. It stops at the middle of the side that faces where it
// comes from.
QORMathPoint2D FindEndBeside(const QORTextBox& box, double gap, const QORMathPoint2D& from) {
  const QORMathVector2D right = box.right + gap * QORMathDirection2D(box.right),
                        up = box.up + gap * QORMathDirection2D(box.up);
  const QORMathPoint2D ends[] = {box.middle + right, box.middle - right, box.middle + up, box.middle - up};
  return *std::ranges::min_element(ends, {}, [&](const QORMathPoint2D& end) {
    const bool isBehind = (from - end) * (end - box.middle) < 0;  // the leader would cross the frame or text
    return std::pair(isBehind, end.DistanceTo(from));
  });
}

}  // namespace

class QORAssociativePosition : public QORTieToElement, public QORImplements<QORIDrwAssociativePosition> {
  QOR_CLASS(QORAssociativePosition, QORBaseUnknown, QORCodeExtension, "DrwAssociativePosition")
 public:
  // A copy whose element stayed behind has nothing to follow, and its place.
  int Build() override { return SUCCEEDED(Reevaluate()) || !Fields().IsValued("Reference") ? 0 : 1; }

  QORBaseUnknown_var GetReferenceElement() override { return GetReference(); }
  HRESULT GetAssociatedElement(QORBaseUnknown_var& owned, QORBaseUnknown_var& second) override {
    owned = GetElement();
    second = Fields().GetObject("Second");
    return owned ? S_OK : E_FAIL;
  }
  HRESULT GetLinkedObjects(QORBaseUnknown_var& first, QORBaseUnknown_var& second) override {
    first = GetReference();
    second = Fields().GetObject("Second");
    return first ? S_OK : E_FAIL;
  }
  QORAssProjectingMode GetProjectingMode() override {
    return static_cast<QORAssProjectingMode>(Fields().GetInt("ProjectingMode"));
  }
  QORAssPositioningBehavior GetPositioningBehavior() override {
    return static_cast<QORAssPositioningBehavior>(Fields().GetInt("Behavior"));
  }
  int MustBeDeleted() override { return HasLostReference() && !IsSeenAlongAxis(); }

  HRESULT Reevaluate() override {
    const QORBaseUnknown_var element = GetElement();
    QORTieRecord tie(this);
    if (!element) {
      const QORBaseUnknown_var reference = GetReference();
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
    if (isFromElsewhere || (tie.IsLeftOut(element) && !CountsFromKnownEnd(tie, element))) {
      // Until it is seen as before, the tie only shows its place in the part, and forgets nothing.
      tie.point = FindPlaceInPart(tie, element);
      tie.Store();
      return S_OK;
    }
    if (IsPieceLeftOut(tie, element)) return S_OK;
    if (HasToGoOnElsewhere(tie, element)) return GoOnElsewhere(tie, element);
    Follow(tie, element);
    tie.Store();
    return S_OK;
  }

  QORMathPoint2D GetPoint() override { return {Fields().GetReal("X"), Fields().GetReal("Y")}; }
  int GetPlacementFlag() override { return Fields().GetInt("PlacementFlag"); }
  HRESULT SetPoint(const QORMathPoint2D& point, int flag) override {
    if (!AreFinite(point)) return E_INVALIDARG;
    Fields().SetInt("PlacementFlag", flag);
    if (const QORBaseUnknown_var piece = FindPiece(point))
      Fields().SetObject("Piece", piece);
    else
      Fields().Unset("Piece");
    QORTieRecord tie(this);
    tie.point = point;
    tie.side = FindSide(point);
    tie.isWaiting = true;
    tie.Store();
    const QORBaseUnknown_var element = GetElement();
    if (!element) return E_FAIL;
    tie.isWaiting = false;
    TellOfNextPart(tie, element);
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
    if (element && !FindShown(element)) return E_FAIL;  // nothing to stand on
    const QORMathPoint2D point = GetPoint();
    // Another component hasn't taken the place of the former one.
    if (element && !(QORFindComponent(element) == QORFindComponent(GetReference()))) {
      QORTieRecord tie(this);
      tie.seen.reset();
      tie.Store();
    }
    Refer(Fields(), element);
    Fields().SetInt("ProjectingMode", mode);
    Fields().SetInt("Behavior", behavior);
    return element ? SetPoint(point, GetPlacementFlag()) : S_OK;
  }

 private:
  QORBaseUnknown_var GetElement() {
    const QORTieRecord tie(this);
    return FindShown(GetReference(), Fields().GetObject("Piece"), tie.point, tie.side);
  }
  // What keeps its way from a point of the outline has none there.
  bool IsSeenAlongAxis() {
    const QORBaseUnknown_var reference = GetReference();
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
    if (!tie.isOnElement && !IsOfLeader()) {
      // A text beside a ball or ring would stand on it.
      const QORSupport outline(element);
      if (outline.GetKind() != QORSupport::Round || tie.seen->kind != QORSupport::Round || !QORFindAxisOf(element))
        return place;
      const double foot = outline.GetParam(place);
      return outline.GetPoint(foot) + tie.offset * outline.GetLeftNormal(foot);
    }
    const QORBaseUnknown_var piece = FindPiece(place);
    return QORFindNearest(piece ? piece : element, place).value_or(place);
  }
  // Of several that show what a connector leads to.
  QORBaseUnknown_var FindPieceAtPlace(const QORTieRecord& tie) {
    const QORListValQORIDrawItem_var pieces = ListPieces();
    if (pieces.Size() < 2) return nullptr;
    return FindPiece(QORSeeNearest(tie, {pieces.begin(), pieces.end()}));
  }
  // The view leaves out its place, but still shows something of its own piece, and knows the ends of that: the tie goes
  // along with its end.
  bool CountsFromKnownEnd(const QORTieRecord& tie, const QORBaseUnknown_var& element) {
    if (tie.countsFrom == QORTieRecord::Origin || !QORFindWholeEnds(element) || !tie.seen->LooksAsBefore(element))
      return false;
    if (const auto [number, count] = QORGetPieceNumber(element); count > 0) return tie.seen->number == number;
    const QORSupport line(element);  // others may have parted it, and nobody has numbered its pieces
    return QORGoesOnHidden(line.GetParam(tie.SeePlace(element)), line, element);
  }
  // The view shows others of the same line, but will show this one again.
  bool IsPieceLeftOut(const QORTieRecord& tie, const QORBaseUnknown_var& element) {
    const QORBaseUnknown_var piece = Fields().GetObject("Piece");
    return piece && IsGoneFromView(piece) && tie.seen && tie.seen->LooksAsBefore(element);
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
  HRESULT GoOnElsewhere(QORTieRecord& tie, const QORBaseUnknown_var& element) {
    const bool isOnItsPiece = element == Fields().GetObject("Piece");
    const QORBaseUnknown_var there = isOnItsPiece ? element : FindPieceAtPlace(tie);
    QORMathPoint2D place = QORCarryPlace(tie, there ? there : element);
    // Each piece that a break leaves knows the ends of the line, which may have moved as well.
    if (QORFindWholeEnds(element) && tie.seen && tie.seen->LooksAsBefore(element)) {
      const QORBaseUnknown_var piece = FindPiece(place);
      Follow(tie, piece ? piece : element);
      place = tie.point;
    }
    return GoOnAtNearestPiece(place);
  }
  HRESULT GoOnAtNearestPiece(QORMathPoint2D point) {
    const QORBaseUnknown_var piece = FindPiece(point);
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
          tie.point = FindEndBeside(box, GetGapBeside(annotation, box), GetNextPoint(tie.point));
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
        KeepsLocalOffsets() ? FindDirection(element, base, AssNearestPoint) : QORMathDirection2D();
    return {base, x, Turned(x)};
  }
  // What stands beside a line goes along with its ends, also where the view hides them. Leaders point at what it shows.
  std::vector<QORMathPoint2D> ListBases(const QORBaseUnknown_var& element) {
    std::vector<QORMathPoint2D> points = ListPoints(element);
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
  // Where it is cut off before that place, at the end that is left.
  static QORMathPoint2D GetPlaceOnLine(const QORTieRecord& tie, const LegacyDimension& dimension) {
    const LegacyDimensionLayout& layout = dimension.Layout();
    const LegacyCarrier& line = layout.carrier;
    QORMathPoint2D ends[2], centre;
    dimension.LineGeometry(ends[0], ends[1], centre);
    const double end = line.Project(ends[tie.countsFrom == QORTieRecord::LastEnd]);
    const double inwards = std::min(tie.parameter, line.Length());
    const double place = end < 0 ? end + inwards : end - inwards;
    return line.At(std::max(layout.shownFrom, std::min(place, layout.shownTo))).point;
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

void QORGoOnAt(const QORIDrwAssociativePosition_var& tie, const QORBaseUnknown_var& heir) {
  QORTieToElement::Refer(QORFields(tie), heir);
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

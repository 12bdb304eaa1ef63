#include "host/drawing/turned_view.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "host/drawing/elements_2d.h"
#include "host/drawing/heirs.h"
#include "host/drawing/leader_surface.h"
#include "host/drawing/records.h"
#include "host/drawing/same_lines.h"
#include "host/drawing/shown_cell.h"
#include "host/drawing/support.h"
#include "host/drawing/text_box.h"
#include "host/drawing/tie_record.h"
#include "host/drawing/view_data.h"
#include "host/features/fields.h"
#include "host/part/brep_access.h"
#include "host/sketch/solve.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/kinds.h"
#include "interfaces/view_context.h"

namespace {

// And not beside it, as the text of a note may.
bool StandsOnElement(const QORISpecObject_var& position) {
  return QORTieRecord(position).isOnElement || QORIDrwLeader_var(position->GetFather());
}

// It waits at the border then.
bool IsLeftOut(const QORIDrwAssociativePosition_var& position) {
  QORBaseUnknown_var element, unused;
  return SUCCEEDED(position->GetAssociatedElement(element, unused)) && QORTieRecord(position).IsLeftOut(element);
}

// The element that a tie stands on: of several that show its reference, its piece.
const char* NameElement(const QORFields& tie) { return tie.IsValued("Piece") ? "Piece" : "Reference"; }
QORBaseUnknown_var GetElement(const QORFields& tie) { return tie.GetObject(NameElement(tie)); }

// On the same side of the axis, where the face was made from its other end on, here or in another part, so that each
// outline is known as the other one. None: it has no middle.
std::optional<QORMathPoint2D> FindPlaceBesideAxis(const QORTieRecord& tie, const QORIDrawItem_var& outline) {
  const QORSeenElement& before = *tie.seen;
  const std::optional<QORMathTransformation> frame = QORFindFrame(outline);
  if (!before.frame || !frame) return {};
  QORMathVector shift = frame->GetVector() - before.frame->GetVector();
  const std::optional<QORMathAxis> axis = QORFindAxisOf(outline);
  if (axis && !before.HasItsSize(outline)) {
    const bool isWhole = before.pieces == 1 && before.LooksAsBefore(outline);  // else its places stay
    const QORMathVector along = axis->GetThirdDirection(),
                        ofEnd = isWhole ? tie.FindShiftOfPlace(outline) : QORMathVector();
    shift += (ofEnd - shift) * along * along;
  }
  return QORPlaceInView(outline, before.place + shift);
}

// Where a tie on an outline of a round face belongs once its part has turned over, or become its mirror image. The
// outlines are told apart by the side of the axis on which they are seen: from behind, with the axis the other way,
// each is known as the other one. None: it is tied to something else, or its outline is still the same.
std::optional<QORMathPoint2D> FindPlaceTurnedOver(const QORIDrwAssociativePosition_var& tie) {
  QORTieRecord record(tie);
  if (!record.seen) return {};
  // Seen end-on in the meantime, the face had no outline that could be asked for.
  const QORIDrawItem_var element = GetElement(QORFields(tie));
  const std::optional<QORMathAxis> found = element ? QORFindAxisOf(element) : std::nullopt;
  if (!found) return {};
  if (record.FollowMotion(element) || record.seen->hasOtherOutline) return QORPlaceInView(element, record.seen->place);
  // Along its axis, a ring is seen between an inner and an outer outline, whichever way that runs.
  const QORMathDirection sight = QORFindViewInPart(element).GetNormal();
  if (sight.IsParallel(found->GetThirdDirection()) && sight.IsParallel(record.seen->view.GetNormal())) return {};
  if (record.seen->IsPartExchanged(element) ||
      (record.seen->ofFeature && QORRunsOtherWay(element, *record.seen->ofFeature)))
    return FindPlaceBesideAxis(record, element);
  // Which outline of a bend runs nearest to a place of it depends on where it is seen from.
  if (QORIsOutlineOfBend(element))
    return record.seen->HasItsSize(element) ? std::optional(record.SeePlace(element)) : std::nullopt;

  const QORViewInPart before = record.seen->view, now = QORFindViewInPart(element);
  const QORMathVector axis = found->GetThirdDirection();
  const bool isAxisReversed = before.See(axis) * now.See(axis) < -GetDrwTolerance(DrwAngular);
  const bool isSeenFromBehind = Cross(axis, before.GetNormal()) * Cross(axis, now.GetNormal()) < 0;
  if (!isAxisReversed || !isSeenFromBehind) return {};
  return QORPlaceInView(element, record.seen->place);
}

// How far its element has moved in the part since the tie was placed, as the view shows it now.
QORMathVector2D FindShiftInPart(const QORIDrwAssociativePosition_var& tie) {
  const QORTieRecord record(tie);
  QORBaseUnknown_var element, unused;
  if (!record.seen || FAILED(tie->GetAssociatedElement(element, unused)) || !QORGetAccessOf(element)) return {};
  return record.SeePlace(element) - QORPlaceInView(element, record.seen->place);
}

// Whether the view looks from where it did when the tie was placed, or from behind: then nothing is foreshortened.
bool IsSeenSquarely(const QORIDrwAssociativePosition_var& tie) {
  const QORViewInPart now = QORFindViewInPart(GetElement(QORFields(tie)));
  const std::optional<QORSeenElement> before = QORTieRecord(tie).seen;
  return before && before->view.GetNormal().IsParallel(now.GetNormal());
}

// Whether the heir is only another piece of the same outline.
bool IsInLine(const QORBaseUnknown_var& piece, const QORBaseUnknown_var& heir) {
  const QORSupport line(piece), other(heir);
  if (line.GetKind() != QORSupport::Line || !other) return false;
  const QORMathPoint2D middle = other.GetMiddle();
  return line.GetPoint(line.GetParam(middle)).DistanceTo(middle) < GetDrwTolerance(DrwLength);
}

// Ties to the outline that is seen at the point now. Where that is foreshortened, the way from its end stays.
void GoOverToOutline(const QORIView_var& view, const QORIDrwAssociativePosition_var& tie, const QORMathPoint2D& point,
                     bool isSeenSquarely) {
  const QORFields fields(tie);
  const char* name = NameElement(fields);
  const QORBaseUnknown_var outline = fields.GetObject(name);
  const QORIDrawItem_var heir = QORFindSameLine(view, outline, point);
  if (heir == outline || IsInLine(outline, heir)) return;  // the tie follows it by itself
  const QORIBRepAccess_var access = heir && heir->GetGeometry() ? QORGetAccessOf(heir) : QORIBRepAccess_var();
  // Seen end-on, the face shows nothing but its borders: then the tie waits for its outline.
  if (!access || !QORFace_var(access->GetCell())) return;
  fields.SetObject(name, heir);
  const bool isOnOutline = QORTieRecord(tie).isOnElement;  // which may end before that place
  if (isSeenSquarely)
    tie->SetPoint(isOnOutline ? QORSupport(heir).GetNearestOnElement(point) : point, tie->GetPlacementFlag());
  else
    tie->Reevaluate();
}

bool IsTiedToAny(const QORISpecObject_var& annotation, const std::vector<QORBaseUnknown_var>& elements) {
  return std::ranges::any_of(QORListTies(annotation), [&elements](const QORBaseUnknown_var& tie) {
    return std::ranges::find(elements, QORFields(tie).GetObject("Reference")) != elements.end();
  });
}

}  // namespace

// The drawn text. It is written the same way in a turned view, around a middle that turns with the part.
struct QORTurnedAnnotations::Box {
  QORMathPoint2D place;  // of the part that it belongs to
  QORMathPoint2D middle;
  std::vector<std::pair<QORMathPoint2D, int>> anchors;  // where leaders may start, with their codes
};

std::unique_ptr<QORTurnedAnnotations> QORTurnedAnnotations::Turn(const QORIView_var& view, const QORMathPlane& before,
                                                                 const QORMathPlane& now) {
  if (!before.GetNormal().IsParallel(now.GetNormal()))
    return std::make_unique<QORTurnedAnnotations>(view, Sight::FromElsewhere);
  return std::make_unique<QORTurnedAnnotations>(view, before, now);
}

QORTurnedAnnotations::QORTurnedAnnotations(const QORIView_var& view, const QORMathPlane& before,
                                           const QORMathPlane& now)
    : from_(view), view_(view), before_(before), now_(now) {
  QORListValQORBaseUnknown_var annotations;
  view->GetAnnotationHolder()->ListMembers("QORIDrwAnnotation", annotations);
  const std::vector<QORBaseUnknown_var> held = QORListHeldByPart(view);
  for (const QORBaseUnknown_var& each : annotations)
    if (!QORIDrwDimDimension_var(each) && (QORIsTiedToPart(view, each) || IsTiedToAny(each, held))) Carry(each);
  if (!held.empty()) TakeAlong(held);
}

QORTurnedAnnotations::QORTurnedAnnotations(const QORIView_var& view, Sight sight) : from_(view), view_(view) {
  QORListValQORBaseUnknown_var annotations;
  view->GetAnnotationHolder()->ListMembers("QORIDrwAnnotation", annotations);
  for (const QORBaseUnknown_var& each : annotations) {
    if (sight == Sight::AsBefore) StayOnRoundParts(each);
    FollowOutlines(each);
    if (sight == Sight::FromElsewhere && !QORIDrwDimDimension_var(each)) StayBeside(each);
  }
}

QORTurnedAnnotations::QORTurnedAnnotations(const QORIView_var& from, const QORIView_var& to,
                                           const QORPlanesOfPart& planes)
    : from_(from), view_(to), isAtPlace_(from == to), before_(planes.before), now_(planes.now) {}

void QORTurnedAnnotations::CarryCopy(const QORISpecObject_var& annotation, const QORIView_var& from,
                                     const QORPlanesOfPart& planes) {
  QORTurnedAnnotations turned(from, QORViewOf(annotation), planes);
  if (planes.AreParallel())
    turned.Carry(annotation);
  else
    turned.LeaveInPlace(annotation);
  turned.TieAgain();
  annotation->Build();
}

void QORTurnedAnnotations::TakeAlong(const std::vector<QORBaseUnknown_var>& drawn) const {
  QORMathVector2D shift;
  now_.Project(before_.GetOrigin(), shift.x, shift.y);
  const QORMathTransformation2D motion({Turn(QORMathVector2D(1, 0)), Turn(QORMathVector2D(0, 1))}, shift);
  const QORISketchEditor_var editor = view_;
  if (editor) editor->BeginEvaluate();
  for (const QORBaseUnknown_var& element : drawn) QORSketchServices::Transform(element, motion);
  if (editor) editor->EndEvaluate();
}

void QORTurnedAnnotations::StayOnRoundParts(const QORISpecObject_var& annotation) {
  for (const QORIDrwAssociativePosition_var tie : QORListTies(annotation)) {
    QORBaseUnknown_var element, unused;
    if (!tie || FAILED(tie->GetAssociatedElement(element, unused))) continue;
    if (QORTieRecord record(tie); record.StayOnRoundPart(element)) record.Store();
  }
}

void QORTurnedAnnotations::FollowOutlines(const QORISpecObject_var& owner) {
  const QORFields fields(owner);
  std::optional<QORMathPoint2D> place;
  for (const char* name : QORAttributesOfTies) {
    const QORBaseUnknown_var tie = fields.GetObject(name);
    if (const QORIDrwAssociativePosition_var position = tie) {
      if (QORIsInSpace(view_)) inSpace_.push_back(position);
      place = FindPlaceTurnedOver(position);
      if (place) outlines_.push_back({position, *place, IsSeenSquarely(position)});
    }
    if (const QORIDrwAssociativeOrientation_var orientation = tie; orientation && place)
      orientations_.push_back({orientation, *place});
  }
  for (const QORBaseUnknown_var& leader : fields.GetObjects("LeaderList")) FollowOutlines(leader);
}

void QORTurnedAnnotations::StayBeside(const QORISpecObject_var& annotation) {
  const QORIDrwEltWithLeader_var start = annotation;
  const QORIDrwLeader_var leader = start ? start->GetLeader(1) : QORIDrwLeader_var();
  const QORIDrwAssociativePosition_var end = leader ? leader->GetAssociativePosition() : nullptr;
  if (!end || QORFields(annotation).GetObject("AssocPos")) return;
  if (const QORBaseUnknown_var line = QORFindLineBehind(view_, GetElement(QORFields(end))))
    beside_.push_back({annotation, end, leader->GetPoint(1), QORSupport(line).GetMiddle()});
}

void QORTurnedAnnotations::LeaveInPlace(const QORISpecObject_var& owner) {
  const QORFields fields(owner);
  const QORIDrwAnnotation_var annotation = owner;
  const QORIDrwLeader_var leader = owner;
  QORMathPoint2D place;
  if (annotation) annotation->GetPosition(place.x, place.y);
  if (leader) place = leader->GetPoint(1);
  for (const char* name : QORAttributesOfTies) {
    const QORBaseUnknown_var tie = fields.GetObject(name);
    if (const QORIDrwAssociativePosition_var position = tie) {
      // What stands on the part itself does so here, too.
      const QORBaseUnknown_var element = GetElement(QORFields(position));
      const QORListValQORIDrawItem_var items = QORListSameLines(view_, element);
      if (const QORTieRecord record(position); items.Size() && record.seen && StandsOnElement(position))
        place = QORPlaceInView(items[1], record.FindPlaceInPart(element));
      CarryTie(position, place);
    }
    if (const QORIDrwAssociativeOrientation_var orientation = tie) orientations_.push_back({orientation, place});
  }
  for (const QORBaseUnknown_var& each : fields.GetObjects("LeaderList")) LeaveInPlace(each);
}

// Breaks stay where they are in the view, so that they take out something else of the part now.
QORMathPoint2D QORTurnedAnnotations::Turn(const QORMathPoint2D& point) const {
  if (isAtPlace_) return point;
  const QORIAnnViewSpec_var oldBreaks = from_, breaks = view_;
  QORMathPoint2D unbroken = point, turned, shown;
  if (!oldBreaks || FAILED(oldBreaks->BrokenToUnbroken(point, unbroken))) unbroken = point;
  now_.Project(before_.EvalPoint(unbroken.x, unbroken.y), turned.x, turned.y);
  return breaks && SUCCEEDED(breaks->UnbrokenToBroken(turned, shown)) ? shown : turned;
}

QORMathPoint2D QORTurnedAnnotations::TurnBeside(const QORMathPoint2D& place, const QORMathPoint2D& point) const {
  return Turn(place) + Turn(point - place);
}

QORMathVector2D QORTurnedAnnotations::Turn(const QORMathVector2D& vector) const {
  return CarryVector(vector, before_, now_);
}

bool QORTurnedAnnotations::IsOnlyShifted() const {
  const auto stays = [this](const QORMathVector2D& way) {
    return (Turn(way) - way).Norm() < GetDrwTolerance(DrwAngular);
  };
  return from_ == view_ && !isAtPlace_ && stays({1, 0}) && stays({0, 1});
}

QORMathVector2D QORTurnedAnnotations::FindShift(const QORIDrwAssociativePosition_var& tie) const {
  QORBaseUnknown_var element, unused;
  const std::optional<QORSeenElement> seen = tie ? QORTieRecord(tie).seen : std::nullopt;
  const bool isShown = !isAtPlace_ && seen && SUCCEEDED(tie->GetAssociatedElement(element, unused));
  if (!isShown || !QORIDrawItem_var(element) || !(QORViewOf(element) == view_)) return {};
  return QORPlaceInView(element, seen->place) - Turn(tie->GetPoint());
}

void QORTurnedAnnotations::Carry(const QORISpecObject_var& feature) {
  const QORIDrwAnnotation_var annotation = feature;
  QORMathPoint2D position;
  annotation->GetPosition(position.x, position.y);
  QORIDrwAssociativePosition_var tie;
  QORIDrwAssociativeOrientation_var direction;
  annotation->GetAssociativePosition(tie);
  annotation->GetAssociativeOrientation(direction);
  const QORIDrwEltWithLeader_var start = feature;
  const QORIDrwLeader_var leader = start ? start->GetLeader(1) : QORIDrwLeader_var();
  Box text{tie      ? tie->GetBasePoint()
           : leader ? leader->GetPoint(1)
                    : position,
           QORFindMiddleOfText(feature).value_or(position),
           {}};
  if (start) {
    QORListPtrQORMathPoint2D points;
    QORRawCollint codes;
    start->GetLeaderAnchorPoints(points, codes);
    for (int i = 1; i <= std::min(points.Size(), codes.Size()); ++i) text.anchors.emplace_back(*points[i], codes[i]);
    for (QORMathPoint2D* point : points) delete point;
  }

  const bool isSymbolOnSurface = QORIDrwRough_var(feature) && start && !leader;
  const bool isOnElement = isSymbolOnSurface || (tie && position.DistanceTo(text.place) < GetDrwTolerance(DrwLength));
  const QORMathVector2D shift = FindShift(tie);
  const QORMathPoint2D middle = TurnBeside(text.place, text.middle) + shift,
                       turned = isOnElement ? Turn(position) + shift : middle + (position - text.middle);
  double degrees = annotation->GetOrientation();
  Rebuilt rebuilt{feature, {}};
  if (isSymbolOnSurface) {
    const QORMathVector2D up = Turn(QORMath2x2Matrix::Rotation(degrees * QORDegreeToRadian) * QORMathVector2D(0, 1));
    degrees = QORMathVector2D(1, 0).GetOrientedAngleTo({up.y, -up.x}) * QORRadianToDegree;
  } else if (!isOnElement) {
    rebuilt.middle = middle;
  }
  annotation->InitPosition(turned.x, turned.y, degrees);
  if (tie) CarryTie(tie, turned);
  if (direction) orientations_.push_back({direction, turned});
  if (!direction && !QORIDrwCoordDimension_var(feature)) rebuilt.middle.reset();  // it keeps its size
  rebuilt_.push_back(rebuilt);
  CarryLeaders(feature, text);
}

void QORTurnedAnnotations::CarryTie(const QORIDrwAssociativePosition_var& position, const QORMathPoint2D& point) {
  const QORBaseUnknown_var reference = position->GetReferenceElement();
  if (QORShowsSame(view_, reference)) positions_.push_back({position, point});  // others follow what they are tied to
}

// None: the leader starts wherever it is nearest. A long text stays level, so sides and corners count, not distances.
std::optional<int> QORTurnedAnnotations::TurnAnchor(const Box& text, int code) const {
  const auto start = std::ranges::find(text.anchors, code, &std::pair<QORMathPoint2D, int>::second);
  if (start == text.anchors.end()) return {};
  QORMathVector2D half;
  for (const auto& [point, unused] : text.anchors) {
    half.x = std::max(half.x, std::abs(point.x - text.middle.x));
    half.y = std::max(half.y, std::abs(point.y - text.middle.y));
  }
  if (half.x < GetDrwTolerance(DrwLength) || half.y < GetDrwTolerance(DrwLength)) return {};
  const auto getSide = [&](const QORMathPoint2D& point) {
    return QORMathVector2D((point.x - text.middle.x) / half.x, (point.y - text.middle.y) / half.y);
  };
  const QORMathVector2D wanted = Turn(getSide(start->first));
  const auto distance = [&](const auto& anchor) { return (getSide(anchor.first) - wanted).Norm(); };
  return std::ranges::min_element(text.anchors, {}, distance)->second;
}

void QORTurnedAnnotations::CarryLeaders(const QORISpecObject_var& owner, const Box& text) {
  for (const QORBaseUnknown_var& each : QORFields(owner).GetObjects("LeaderList")) {
    const QORIDrwLeader_var leader = each;
    if (!leader) continue;
    const QORIDrwAssociativePosition_var end = leader->GetAssociativePosition();
    const QORMathPoint2D place = end ? end->GetPoint() : text.place;
    if (end) CarryTie(end, Turn(place) + FindShift(end));
    for (int i = 0; i < leader->GetNbPoint(); ++i) {
      const QORMathPoint2D turned = TurnBeside(place, leader->GetPoint(i + 1));
      leader->SetPoint(i, turned.x, turned.y);
    }
    QORSetSurface(leader, Turn(QORGetSurface(leader)));
    if (const QORIDrwAssociativeOrientation_var direction = leader->GetAssociativeOrientation()) {
      const QORFields fields(direction);
      const QORMathPoint2D bend = TurnBeside(place, {fields.GetReal("PointX"), fields.GetReal("PointY")});
      direction->SetReference(bend, fields.GetReal("Angle"));
      orientations_.push_back({direction, leader->GetPoint(1)});
    }

    int code = 0, second = 0;
    leader->GetAnchor(code, second);
    if (const std::optional<int> turned = TurnAnchor(text, code)) leader->SetAnchorPoint(*turned);
    CarryLeaders(leader, {place, {}, {}});
  }
}

void QORTurnedAnnotations::TieAgain() {
  for (Rebuilt& each : rebuilt_) {
    QORIDrwAssociativePosition_var tie;
    QORIDrwAnnotation_var(each.annotation)->GetAssociativePosition(tie);
    if (tie && each.middle) each.middle = *each.middle + FindShiftInPart(tie);
  }
  for (const auto& [position, placeBefore] : positions_) {
    const QORMathPoint2D point = placeBefore + FindShiftInPart(position);
    const QORBaseUnknown_var reference = position->GetReferenceElement(),
                             heir = QORFindSameLine(view_, reference, point);
    // The part may have changed as well. A tie knows how its element has, if a single line shows that.
    const bool followsElement = StandsOnElement(position) && !QORFields(position).IsValued("Piece");
    if (IsOnlyShifted() || (heir == reference && (followsElement || IsLeftOut(position))))
      position->Reevaluate();
    else
      QORTieToHeir(position, heir, point);
  }
  for (const OutlineTie& each : outlines_) GoOverToOutline(view_, each.position, each.point, each.isSeenSquarely);
  for (const OrientationTie& each : orientations_) TieAgain(each);
  for (const Rebuilt& each : rebuilt_) PutRight(each);
  for (const Beside& each : beside_) {
    const QORBaseUnknown_var line = QORFindLineBehind(view_, GetElement(QORFields(each.end)));
    if (!line) continue;  // it doesn't show any more
    const bool isOnPart = QORTieRecord(each.end).seen && !QORIDrwAnnotation_var(each.end->GetReferenceElement());
    if (isOnPart) each.end->Reevaluate();
    const QORMathVector2D shift =
        isOnPart ? each.end->GetPoint() - each.tip : QORSupport(line).GetMiddle() - each.middle;
    if (shift.Norm() > GetDrwTolerance(DrwLength)) each.text->Move({QORMath2x2Matrix(), shift});  // with its leaders
  }
  for (const QORIDrwAssociativePosition_var& tie : inSpace_) {
    tie->Reevaluate();
    QORISpecObject_var owner = QORISpecObject_var(tie)->GetFather();
    if (QORIDrwLeader_var(owner)) owner = owner->GetFather();
    owner->Build();
  }
}

void QORTurnedAnnotations::TieAgain(const OrientationTie& tie) const {
  const QORIDrwAssociativeOrientation_var& orientation = tie.orientation;
  const QORBaseUnknown_var reference = orientation->GetReferenceElement(),
                           heir = QORFindSameLine(view_, reference, tie.point);
  if (!(heir == reference)) orientation->SetReferenceElement(heir, orientation->GetProjectingMode());

  // The element may run the other way now, and a length is counted along it.
  const QORIDrwLeader_var leader = QORISpecObject_var(orientation)->GetFather();
  const int last = leader ? leader->GetNbPoint() : 0;
  if (last < 2 || !QORFields(orientation).IsValued("Length")) return;
  QORListPtrQORMathPoint2D points;
  QORListPtrQORMathDirection2D directions;
  if (orientation->GetPointsAndDirections(points, directions) == 0 && directions.Size())
    orientation->SetLength((leader->GetPoint(last) - leader->GetPoint(last - 1)) * *directions[1]);
  for (QORMathPoint2D* point : points) delete point;
  for (QORMathDirection2D* direction : directions) delete direction;
}

// Which way an element runs in the turned view, and how long coordinates are, shows only when the annotation is built.
// The others are drawn at their new places too: the view may turn again before its next update.
void QORTurnedAnnotations::PutRight(const Rebuilt& each) {
  const QORIDrwAnnotation_var annotation = each.annotation;
  each.annotation->Build();
  if (const std::optional<QORMathPoint2D> middle = QORFindMiddleOfText(each.annotation); middle && each.middle) {
    QORMathPoint2D position;
    annotation->GetPosition(position.x, position.y);
    position = position + (*each.middle - *middle);
    annotation->SetPosition(position.x, position.y);
  }
}

#include "host/drawing/tie_record.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <string>

#include "host/drawing/elements_2d.h"
#include "host/drawing/records.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/shown_cell.h"
#include "host/drawing/told_part.h"
#include "host/features/document.h"
#include "host/modeler/landmark.h"
#include "host/part/brep_access.h"
#include "host/part/same_part.h"

namespace {

// Of the edge that an item shows, or of the outline of a face on its side, or its cut: others may have parted it.
int CountPieces(const QORBaseUnknown_var& item) {
  const QORIBRepAccess_var access = QORGetAccessOf(item);
  const QORFace_var face = access ? access->GetCell() : QORCell_var();
  const QORIDrwResult_var view = face ? QORViewOf(item) : QORIView_var();
  if (!view) return access ? access->ListCells().Size() : 0;
  QORListValQORIDrawItem_var lines;
  view->GetHlrView()->GetItemsOfElement(access, lines);
  const int side = QORFields(item).GetInt("Side");
  const QORListValQORBaseUnknown_var cells = access->ListCells();
  const auto showsFace = [&](const QORIDrawItem_var& line) {
    const QORIBRepAccess_var shown = QORGetAccessOf(line);
    return shown == access || (cells.Size() > 1 && shown && cells.Locate(shown->GetCell()));
  };
  return static_cast<int>(std::ranges::count_if(
      lines, [&](const QORIDrawItem_var& line) { return QORFields(line).GetInt("Side") == side && showsFace(line); }));
}

// Of an edge in its part. None where it has become longer or shorter: then its places stay.
std::optional<QORMathVector> FindShift(const std::vector<double>& before, const std::vector<double>& now) {
  if (before.size() != 6 || now.size() != 6) return {};
  const QORMathVector ofLowest = QORMathPoint(&now[0]) - QORMathPoint(&before[0]),
                      ofHighest = QORMathPoint(&now[3]) - QORMathPoint(&before[3]);
  return (ofLowest - ofHighest).Norm() < QORGetDefaultTolerance().length ? std::optional(ofLowest) : std::nullopt;
}

// The same of what may have got another size or shape as well. What was added at one end of it moves nothing.
QORMathVector FindLeastShift(const std::vector<double>& before, const std::vector<double>& now) {
  QORMathVector shift;
  if (before.size() != 6 || now.size() != 6) return shift;
  double* const coordinates[] = {&shift.x, &shift.y, &shift.z};
  for (const int i : {0, 1, 2}) {
    const double ofLowest = now[i] - before[i], ofHighest = now[3 + i] - before[3 + i];
    if (ofLowest * ofHighest > 0) *coordinates[i] = std::abs(ofLowest) < std::abs(ofHighest) ? ofLowest : ofHighest;
  }
  return shift;
}

// What a way in the view was on the plane of the rim, in the axes of the part. None: the view looked along that plane.
std::optional<QORMathVector> FindWayOnRim(const QORViewInPart& view, const QOREllipse_var& rim,
                                          const QORMathVector2D& way) {
  if (!rim) return {};
  const QORMathVector sight = view.GetNormal(), normal = rim->GetPlane().GetNormal(),
                      seen = way.x * view.right + way.y * view.up;
  const double steepness = normal * sight;
  if (std::abs(steepness) < GetDrwTolerance(DrwAngular)) return {};
  return seen - seen * normal / steepness * sight;
}

// Towards there from the centre.
QORMathPoint FindOnRim(const QOREllipse_var& rim, const QORMathDirection& way) {
  const QORMathPlane plane = rim->GetPlane();
  QORMathDirection major, minor;
  plane.GetDirections(major, minor);
  const double radius = 1 / std::hypot(way * major / rim->GetMajorRadius(), way * minor / rim->GetMinorRadius());
  return plane.GetOrigin() + radius * way;
}

// Whether it ends at other places of its edge or face from each side: a bend, and an arc that is seen from its edge.
bool EndsElsewhereFromEachSide(const QORBaseUnknown_var& element) {
  if (QORIsOutlineOfBend(element)) return true;
  if (QORSupport(element).GetKind() != QORSupport::Line || !QORFindRim(element)) return false;
  const std::vector<double> ends = QORFindExtent(element);
  return !ends.empty() && QORMathPoint(&ends[0]).DistanceTo(QORMathPoint(&ends[3])) > GetDrwTolerance(DrwLength);
}

QORUnicodeString FindDocument(const QORBaseUnknown_var& element) {
  const QORILinkableObject_var cell = QORGetAccessOf(element);
  QORDocument* const document = cell ? cell->GetDocument() : nullptr;
  return document ? document->GetIdentifier() : QORUnicodeString();
}

std::optional<QORSpread> FindSpread(const QORBaseUnknown_var& element) {
  const QORIBRepAccess_var access = QORGetAccessOf(element);
  const QORBody_var body = access ? access->GetBody() : nullptr;
  return body ? std::optional(QORSpread::Find(body)) : std::nullopt;
}

bool IsLike(const std::optional<QORSpread>& before, const std::optional<QORSpread>& now) {
  return before && now ? before->IsLike(*now) : before.has_value() == now.has_value();
}

// Whether the part has made that motion since. Where it lies as it did, it was only drawn the other way round: nobody
// can tell the mirror image of a symmetrical part from that.
bool HasMoved(const QORSeenElement& before, const QORBaseUnknown_var& element, const QORMathTransformation& motion) {
  const std::optional<QORSpread> now = FindSpread(element);
  return before.spread && !IsLike(before.spread, now) && IsLike(before.spread->Move(motion), now);
}

bool IsMirror(const QORMathTransformation& motion) { return motion.GetMatrix().GetDeterminant() < 0; }

// How the part has turned, as its frames tell it.
QORMathTransformation FindTurn(const QORMathTransformation& before, const QORMathTransformation& now) {
  const QORMath3x3Matrix turn = QORFindTurnOfAxes(before.GetMatrix(), now.GetMatrix());
  return {turn, now.GetVector() - turn * before.GetVector()};
}

// That has made the one part of the other, or the part its own mirror image, by its frame now. None: they are of the
// same hand.
std::optional<QORMathTransformation> FindMirror(const QORSeenElement& before, const QORBaseUnknown_var& element,
                                                const QORMathTransformation& now) {
  const QORMathTransformation mirror = now * before.frame->Inverse();
  if (!IsMirror(mirror)) return {};
  if (before.IsPartExchanged(element)) return mirror;
  const bool mayHaveTurned = QORHasRatherTurned(before.frame->GetMatrix(), now.GetMatrix());
  if (!HasMoved(before, element, mirror) || (mayHaveTurned && HasMoved(before, element, FindTurn(*before.frame, now))))
    return {};
  return mirror;
}

// The turn that the feature has made with its part, which may have got other sizes, too. None where what the element
// shows lies there about as it did.
QORMath3x3Matrix FindTurnOfPart(const QORSeenElement& before, const QORBaseUnknown_var& element,
                                const QORMathTransformation& now) {
  const QORMath3x3Matrix turn = QORFindTurnOfAxes(before.frame->GetMatrix(), now.GetMatrix());
  if (turn.IsIdentity() || !before.spread || before.IsPartExchanged(element)) return {};
  const std::optional<QORSpread> spread = FindSpread(element);
  if (!spread) return {};
  const QORMathVector was = QORMathPoint() + before.frame->GetVector() - before.spread->middle,
                      is = QORMathPoint() + now.GetVector() - spread->middle;
  return (is - turn * was).Norm() < (is - was).Norm() ? turn : QORMath3x3Matrix();
}

QORMathVector GetSpan(const std::vector<double>& extent) {
  return extent.size() == 6 ? QORMathPoint(&extent[3]) - QORMathPoint(&extent[0]) : QORMathVector();
}

// The axes of a feature turn, too, when one side of its outline leans otherwise. Whether a line contradicts that: it is
// a free curve, which leans otherwise when it gets longer; or an edge that lies as it did, and would not after that
// motion.
bool Contradicts(const QORSeenElement& before, const QORBaseUnknown_var& element, const QORMathTransformation& motion) {
  const std::vector<double> extent = QORFindExtent(element);
  const QORMathVector was = GetSpan(before.extent), now = GetSpan(extent);
  if (before.kind == QORSupport::Curve && !QORFindAxisOf(element) &&
      std::abs(was.Norm() - now.Norm()) > GetDrwTolerance(DrwLength))
    return true;
  const QORIBRepAccess_var access = QORGetAccessOf(element);
  const QORListValQORBaseUnknown_var cells = access ? access->ListCells() : QORListValQORBaseUnknown_var();
  if (!cells.Size() || !QOREdge_var(cells[1]) || !FindShift(before.extent, extent)) return false;
  // Nothing tells on which of the diagonals its ends lay.
  for (const double y : {was.y, -was.y})
    for (const double z : {was.z, -was.z}) {
      const QORMathVector turned = motion * QORMathVector(was.x, y, z);
      const QORMathVector size(std::abs(turned.x), std::abs(turned.y), std::abs(turned.z));
      if ((size - now).Norm() < GetDrwTolerance(DrwLength)) return false;
    }
  return true;
}

std::optional<QORMathTransformation> FindMotion(const QORSeenElement& before, const QORBaseUnknown_var& element) {
  QORDocument* const former = before.FindFormerPart(element);
  const std::optional<QORMathTransformation> now = before.frame ? QORFindFrame(element, former) : std::nullopt;
  if (!now) return {};
  // Where both parts have one shape, that tells it: one of their outlines may only have been drawn the other way round.
  if (const auto same = former ? QORSamePart::FindFrom(*former, QORGetAccessOf(element)) : std::nullopt)
    return same->motion.GetMatrix().IsIdentity() ? std::nullopt : std::optional(same->motion);
  if (const auto mirror = FindMirror(before, element, *now)) return mirror;
  if (!before.ofFeature || (!former && before.IsPartExchanged(element))) return {};
  const auto motion = QORFindMotionOfFeature(element, *before.ofFeature, FindTurnOfPart(before, element, *now), former);
  if (!motion || Contradicts(before, element, *motion)) return {};
  // What is round and was only made from its other end lies as it did.
  return IsMirror(*motion) && (former || !HasMoved(before, element, *motion)) ? std::nullopt : motion;
}

QORMathVector2D FindChord(const QORBaseUnknown_var& curve) {
  QORMathPoint2D start, end;
  const IDMCurve2D_var shape = curve;
  const bool isOpen =
      shape && SUCCEEDED(shape->GetEndPoints(&start.x, &end.x)) && start.DistanceTo(end) > GetDrwTolerance(DrwLength);
  return isOpen ? end - start : QORMathVector2D();
}

// ---- Vectors are stored as numbers

using Numbers = std::vector<double>;

Numbers Write(const QORMathVector& first, const QORMathVector& second) {
  return {first.x, first.y, first.z, second.x, second.y, second.z};
}
Numbers Write(const QORViewInPart& view) { return Write(view.right, view.up); }
QORViewInPart ReadView(const Numbers& kept) {
  if (kept.size() < 6) return {};
  return {QORMathVector(&kept[0]), QORMathVector(&kept[3])};
}

Numbers Write(const std::optional<QORMathTransformation>& frame) {
  Numbers columns(frame ? 12 : 0);
  if (frame) frame->GetCoef(columns.data());
  return columns;
}
std::optional<QORMathTransformation> ReadFrame(const Numbers& columns) {
  if (columns.size() != 12) return {};
  const auto getColumn = [&columns](int i) { return QORMathVector(&columns[3 * i]); };
  return QORMathTransformation({getColumn(0), getColumn(1), getColumn(2)}, getColumn(3));
}

Numbers Write(const std::optional<QORSpread>& spread) {
  return Write(spread ? std::optional(QORMathTransformation(spread->reach, spread->middle - QORMathPoint()))
                      : std::nullopt);
}
std::optional<QORSpread> ReadSpread(const Numbers& columns) {
  const std::optional<QORMathTransformation> kept = ReadFrame(columns);
  return kept ? std::optional(QORSpread{kept->GetMatrix(), QORMathPoint() + kept->GetVector()}) : std::nullopt;
}

// What is known of an element comes behind two vectors, and the number of values tells its kind.
constexpr std::size_t OfLine = 6, OfArc = 10, OfCurve = 15;

decltype(QORTieRecord::known) ReadKnown(const Numbers& kept) {
  const QORViewInPart view = ReadView(kept);
  switch (kept.size()) {
    case OfLine:
      return QORKnownLine{view.right, view.up};
    case OfArc:
      return QORKnownArc{view, kept[6] != 0, {kept[7], kept[8], kept[9]}};
    case OfCurve:
      return QORKnownCurve{view, {kept[6], kept[7]}, {kept[8], kept[9], {kept[10], kept[11]}, QORMathPoint(&kept[12])}};
    default:
      return {};
  }
}
Numbers Write(std::monostate) { return {}; }
Numbers Write(const QORKnownLine& line) { return Write(line.along, line.left); }
Numbers Write(const QORKnownArc& arc) {
  Numbers kept = Write(arc.view);
  kept.insert(kept.end(), {double(arc.isBeside), arc.sweep.start, arc.sweep.radians, arc.sweep.radius});
  return kept;
}
Numbers Write(const QORKnownCurve& curve) {
  Numbers kept = Write(curve.view);
  const auto& [share, offset, chord, foot] = curve.place;
  kept.insert(kept.end(),
              {curve.ends.first, curve.ends.second, share, offset, chord.x, chord.y, foot.x, foot.y, foot.z});
  return kept;
}

}  // namespace

QORKnownLine QORKnownLine::Find(const QORBaseUnknown_var& line) {
  const std::optional<QORViewInPart> view = QORFindViewOfCurve(line);
  const QORMathVector2D left = QORSupport(line).GetLeftNormal(0);
  return {QORFindSense(line), view ? left.x * view->right + left.y * view->up : QORMathVector()};
}

QORKnownSweep QORKnownSweep::Find(const QORBaseUnknown_var& curve) {
  const IDMCurve2D_var arc = curve;
  QORMathPoint2D centre, start, middle, end;
  double radius = 0, low = 0, high = 0;
  if (const IDMCircle2D_var circle = curve) {
    if (FAILED(circle->GetCircleData(&centre.x, &radius))) return {};
  } else {
    QORMathVector2D majorAxis;
    double ratio;
    if (QORFindRim(curve) || !QORGetEllipse(curve, centre, majorAxis, ratio)) return {};
    radius = majorAxis.Norm();
  }
  if (!arc || FAILED(arc->GetEndPoints(&start.x, &end.x)) || start.DistanceTo(end) < GetDrwTolerance(DrwLength) ||
      FAILED(arc->GetParamExtents(&low, &high)))
    return {};
  double halfWay = (low + high) / 2;
  arc->GetPointAtParam(1, &halfWay, &middle.x);
  const auto getWay = [&](const QORMathPoint2D& to) { return (start - centre).GetOrientedAngleTo(to - centre); };
  if (getWay(middle) > getWay(end)) std::swap(start, end);  // it runs clockwise
  return {QORMathVector2D(1, 0).GetOrientedAngleTo(start - centre), getWay(end), radius};
}

bool QORKnownSweep::BulgesElsewhere(const QORKnownSweep& now) const {
  if (radius == 0 || now.radius == 0) return false;
  const double turn = std::abs(std::remainder(now.start + now.radians / 2 - start - radians / 2, QOR2PI));
  // One that was only cut off, or has grown, still has a place in common with itself.
  return turn > QORPIBY2 && turn > (radians + now.radians) / 2;
}

void QORKnownSweep::TurnOver(double& radiansOfPlace) {
  radiansOfPlace = std::fmod(2 * start + radians + QORPI - radiansOfPlace + 2 * QOR2PI, QOR2PI);
  start = std::fmod(start + QORPI, QOR2PI);
}

QORPlaceAlong QORPlaceAlong::Find(const QORBaseUnknown_var& curve, double parameter, double offset) {
  const IDMCurve2D_var shape = curve;
  double low, high, before, all;
  shape->GetParamExtents(&low, &high);
  const double inside = std::clamp(parameter, low, high);
  shape->GetLengthAtParam(low, inside, &before);
  shape->GetLengthAtParam(low, high, &all);
  const QORMathPoint foot = QORPlaceInPart(curve, QORSupport(curve).GetPoint(parameter));
  return {(before + parameter - inside) / all, offset, FindChord(curve), foot};
}

void QORPlaceAlong::Turn(const QORMathVector2D& right, const QORMathVector2D& up) {
  chord = chord.x * right + chord.y * up;
  if (Cross(right, up) < 0) offset = -offset;
}

bool QORPlaceAlong::IsAtEnd() const {
  constexpr double near = 1e-6;
  return chord != QORMathVector2D() && std::min(std::abs(share), std::abs(1 - share)) < near;
}

bool QORPlaceAlong::RunsBack(const QORBaseUnknown_var& curve) const { return FindChord(curve) * chord < 0; }

bool QORPlaceAlong::FindOn(const QORBaseUnknown_var& curve, double& parameterNow, double& offsetNow) const {
  const QORMathVector2D now = FindChord(curve);
  if (now * chord == 0) return false;
  const bool runsAsBefore = now * chord > 0;
  offsetNow = runsAsBefore ? offset : -offset;

  // What is added at an end bends the rest of it a little.
  constexpr double little = 1e-3;
  const double change = std::min((now - chord).Norm(), (now + chord).Norm());
  const QORMathPoint2D place = QORPlaceInView(curve, foot);
  const QORSupport support(curve);
  parameterNow = support.GetParam(place);
  const double distance = place.DistanceTo(support.GetPoint(parameterNow));
  if (!IsAtEnd() && distance < std::max(little * change, GetDrwTolerance(DrwLength))) return true;

  const IDMCurve2D_var shape = curve;
  double low, high, all;
  shape->GetParamExtents(&low, &high);
  shape->GetLengthAtParam(low, high, &all);
  const double way = all * (runsAsBefore ? share : 1 - share), inside = std::clamp(way, 0.0, all);
  shape->GetParamAtLength(low, inside, &parameterNow);
  parameterNow += way - inside;
  return true;
}

std::optional<QORMathVector2D> QORTurnAlong(const QORViewInPart& before, const QORBaseUnknown_var& curve,
                                            const QORMathVector2D& way) {
  const std::optional<QORViewInPart> now = QORFindViewOfCurve(curve);
  if (!now) return {};
  const bool isSeenSquarely = std::abs(before.GetNormal() * now->GetNormal()) >= 1 - GetDrwTolerance(DrwAngular);
  if (isSeenSquarely) return now->See(way.x * before.right + way.y * before.up);
  const std::optional<QORMathVector> onRim = FindWayOnRim(before, QORFindRim(curve), way);
  return onRim ? std::optional(now->See(*onRim)) : std::nullopt;
}

std::optional<double> QORTurnAngle(const QORViewInPart& before, const QORBaseUnknown_var& curve, double radians) {
  const QORMathVector2D right(1, 0);
  const auto way = QORTurnAlong(before, curve, QORMath2x2Matrix::Rotation(radians) * right);
  return way ? std::optional(right.GetOrientedAngleTo(*way)) : std::nullopt;
}

QORSeenElement QORSeenElement::Find(const QORBaseUnknown_var& element, const QORMathPoint2D& place) {
  const QORSupport support(element);
  QORSeenElement seen{support.GetKind(),          support.GetMiddle(),
                      CountPieces(element),       QORFindExtent(element),
                      QORFindViewInPart(element), QORPlaceInPart(element, place),
                      QORFindFrame(element),      QORFindFrameOfFeature(element),
                      FindDocument(element),      FindSpread(element)};
  seen.RememberTold(element);
  return seen;
}

bool QORSeenElement::IsSeenFromElsewhere(const QORBaseUnknown_var& element) const {
  const bool isOther = kind != QORSupport(element).GetKind() || EndsElsewhereFromEachSide(element);
  return isOther && !view.GetNormal().IsParallel(QORFindViewInPart(element).GetNormal());
}
bool QORSeenElement::LooksAsBefore(const QORBaseUnknown_var& element) const {
  return kind == QORSupport(element).GetKind() && (pieces == 0 || pieces == CountPieces(element));
}
bool QORSeenElement::IsPartClosed(const QORBaseUnknown_var& element) const {
  return !document.IsNull() && FindDocument(element).IsNull();
}
bool QORSeenElement::IsPartExchanged(const QORBaseUnknown_var& element) const {
  return document != FindDocument(element);
}
QORDocument* QORSeenElement::FindFormerPart(const QORBaseUnknown_var& element) const {
  return IsPartExchanged(element) ? QORDocument::Find(document) : nullptr;
}
std::vector<std::pair<QORDocument*, QORDocument*>> QORSeenElement::ListExchanged(
    const QORBaseUnknown_var& element) const {
  std::vector<QORDocument*> former{QORDocument::Find(told)};
  std::istringstream identifiers(assemblies.ConvertToChar());
  for (std::string each; identifiers >> each;) former.push_back(QORDocument::Find(each));
  const std::vector<QORDocument*> now = QORListDocumentsShown(element);
  std::vector<std::pair<QORDocument*, QORDocument*>> exchanged;
  for (std::size_t i = 0; i < now.size(); ++i)
    if ((i == 0 || now.size() == former.size()) && former[i] && now[i] && former[i] != now[i])
      exchanged.emplace_back(former[i], now[i]);
  return exchanged;
}
void QORSeenElement::RememberTold(const QORBaseUnknown_var& element) {
  const std::vector<QORDocument*> now = QORListDocumentsShown(element);
  if (now.empty() || !now[0]) return;
  told = now[0]->GetIdentifier();
  assemblies = QORNameAssembliesAround(QORFindComponent(element));
}
bool QORSeenElement::HasItsSize(const QORBaseUnknown_var& element) const {
  return FindShift(extent, QORFindExtent(element)).has_value();
}
bool QORSeenElement::LiesAsBefore(const QORBaseUnknown_var& element) const {
  return !IsPartExchanged(element) && !FindMotion(*this, element) && view == QORFindViewInPart(element) &&
         pieces == CountPieces(element) && extent == QORFindExtent(element) && IsLike(spread, FindSpread(element));
}

QORTieRecord::QORTieRecord(const QORBaseUnknown* tie) : fields_(tie) {
  point = {fields_.GetReal("X"), fields_.GetReal("Y")};
  isOnElement = fields_.GetInt("IsOnElement") != 0;
  isWaiting = fields_.GetInt("IsWaiting") != 0;
  side = fields_.GetInt("Side");
  pointNumber = fields_.GetInt("BasePoint");
  local = {fields_.GetReal("XLocal"), fields_.GetReal("YLocal")};
  // Older ties kept the one or the other in the same place.
  countsFrom = static_cast<Base>(fields_.GetInt(fields_.IsValued("CountsFrom") ? "CountsFrom" : "BasePoint"));
  parameter = fields_.GetReal("Parameter");
  offset = fields_.GetReal("Offset");
  foreshortening = fields_.GetReal("Foreshortening");
  known = ReadKnown(fields_.GetReals("Sense"));
  if (!fields_.IsValued("SeenAs")) return;
  const Numbers inPart = fields_.GetReals("InPart");
  seen = {static_cast<QORSupport::Kind>(fields_.GetInt("SeenAs")),
          {fields_.GetReal("SeenX"), fields_.GetReal("SeenY")},
          fields_.GetInt("Pieces"),
          fields_.GetReals("Extent"),
          ReadView(fields_.GetReals("ViewInPart")),
          inPart.size() == 3 ? QORMathPoint(inPart.data()) : QORMathPoint(),
          ReadFrame(fields_.GetReals("Frame")),
          ReadFrame(fields_.GetReals("FrameOfFeature")),
          fields_.GetText("Document"),
          ReadSpread(fields_.GetReals("Spread")),
          fields_.GetText(fields_.IsValued("Told") ? "Told" : "Document"),  // which was the same in older drawings
          fields_.GetText("Assemblies")};
}

void QORTieRecord::Store() const {
  fields_.SetReal("X", point.x);
  fields_.SetReal("Y", point.y);
  fields_.SetInt("IsOnElement", isOnElement);
  fields_.SetInt("IsWaiting", isWaiting);
  fields_.SetInt("Side", side);
  fields_.SetInt("BasePoint", pointNumber);
  fields_.SetReal("XLocal", local.x);
  fields_.SetReal("YLocal", local.y);
  fields_.SetInt("CountsFrom", countsFrom);
  fields_.SetReal("Parameter", parameter);
  fields_.SetReal("Offset", offset);
  fields_.SetReal("Foreshortening", foreshortening);
  fields_.SetReals("Sense", std::visit([](const auto& element) { return Write(element); }, known));
  if (!seen) {
    fields_.Unset("SeenAs");
    return;
  }
  fields_.SetInt("SeenAs", seen->kind);
  fields_.SetReal("SeenX", seen->middle.x);
  fields_.SetReal("SeenY", seen->middle.y);
  fields_.SetInt("Pieces", seen->pieces);
  fields_.SetReals("Extent", seen->extent);
  fields_.SetReals("ViewInPart", Write(seen->view));
  fields_.SetReals("Frame", Write(seen->frame));
  fields_.SetReals("FrameOfFeature", Write(seen->ofFeature));
  fields_.SetText("Document", seen->document);
  fields_.SetText("Told", seen->told);
  fields_.SetText("Assemblies", seen->assemblies);
  fields_.SetReals("Spread", Write(seen->spread));
  fields_.SetReals("InPart", {seen->place.x, seen->place.y, seen->place.z});
}

double QORTieRecord::GetParameterOn(const QORSupport& curve) const {
  double ends[2];
  return countsFrom != Origin && curve.GetEnds(ends) ? ends[countsFrom == LastEnd] + parameter : parameter;
}

void QORTieRecord::SetParameterOn(const QORSupport& curve, double whole) {
  double ends[2] = {};
  countsFrom = Origin;
  parameter = whole;
  if (!curve.GetEnds(ends)) return;
  const auto getWay = [&](double end) { return curve.GetPoint(whole).DistanceTo(curve.GetPoint(end)); };
  const double further = getWay(ends[1]) - getWay(ends[0]);
  const Base nearer = further < -GetDrwTolerance(DrwLength) ? LastEnd : FirstEnd;
  const double end = ends[nearer == LastEnd];
  if (curve.GetKind() != QORSupport::Line && getWay(end) > GetDrwTolerance(DrwLength)) return;
  countsFrom = nearer;
  parameter = whole - end;
}

bool QORTieRecord::FollowMotion(const QORBaseUnknown_var& element) {
  const std::optional<QORMathTransformation> motion = seen ? FindMotion(*seen, element) : std::nullopt;
  if (!motion) return false;
  const auto carry = [&motion](QORMathVector& way) { way = *motion * way; };
  seen->place = *motion * seen->place;
  seen->extent = QORFindExtent(element);
  seen->frame = QORFindFrame(element);
  seen->ofFeature = QORFindFrameOfFeature(element);
  seen->document = FindDocument(element);
  seen->spread = FindSpread(element);
  carry(seen->view.right);
  carry(seen->view.up);
  if (auto* const line = std::get_if<QORKnownLine>(&known)) carry(line->along);
  if (QORFindAxisOf(element)) return true;  // an outline has its own axes
  if (auto* const line = std::get_if<QORKnownLine>(&known)) carry(line->left);
  QORViewInPart* view = nullptr;
  if (auto* const arc = std::get_if<QORKnownArc>(&known)) view = &arc->view;
  if (auto* const curve = std::get_if<QORKnownCurve>(&known)) {
    view = &curve->view;
    curve->place.foot = *motion * curve->place.foot;
  }
  if (!view) return true;
  carry(view->right);
  carry(view->up);
  return true;
}

QORMathPoint QORTieRecord::FindPlaceInPart(const QORBaseUnknown_var& element) const {
  if (QORTieRecord moved = *this; moved.FollowMotion(element)) return moved.FindPlaceInPart(element);
  // On a rim that may have become larger, or gone elsewhere.
  const QOREllipse_var rim = QORFindRim(element);
  const auto* const arc = std::get_if<QORKnownArc>(&known);
  const QORMathVector2D ray = QORMath2x2Matrix::Rotation(parameter) * QORMathVector2D(1, 0);
  if (const auto way = arc ? FindWayOnRim(arc->view, rim, ray) : std::nullopt) {
    const QORMathDirection outwards = *way;
    return FindOnRim(rim, outwards) - offset * outwards;
  }
  return seen->place + FindShiftOfPlace(element);
}

QORMathVector QORTieRecord::FindShiftOfPlace(const QORBaseUnknown_var& element) const {
  const std::vector<double>&before = seen->extent, now = QORFindExtent(element);
  const QORMathVector least = FindLeastShift(before, now);
  const auto* const line = std::get_if<QORKnownLine>(&known);
  if (!line || countsFrom == Origin || hasOtherEnds || before.size() != 6 || now.size() != 6) return least;
  QORMathVector along = QORFindSense(element);
  if (along == QORMathVector()) along = line->along;  // it isn't seen as a line now
  double end[3], wayBefore[3], wayNow[3], shift[3];
  FindFormerEnd().GetCoord(end);
  line->along.GetCoord(wayBefore);
  (along * line->along < 0 ? -along : along).GetCoord(wayNow);
  least.GetCoord(shift);
  for (const int i : {0, 1, 2}) {
    const auto getEnd = [&](const std::vector<double>& extent, const double* way) {
      return extent[(way[i] > 0) == (countsFrom == LastEnd) ? i + 3 : i];
    };
    // It may end before the edge or face does, at a hole or a slot. And what reaches farther at both ends has become
    // one with others.
    constexpr double near = GetDrwTolerance(DrwLength);
    const double below = before[i] - now[i], above = now[i + 3] - before[i + 3];
    const bool isEndOfAll = std::abs(end[i] - getEnd(before, wayBefore)) < near;
    const bool hasGrownTogether = std::min(below, above) > near;
    if (isEndOfAll && !hasGrownTogether) shift[i] = getEnd(now, wayNow) - getEnd(before, wayBefore);
  }
  return QORMathVector(shift);
}

QORMathPoint QORTieRecord::FindFormerEnd() const {
  const QORMathVector way = std::get<QORKnownLine>(known).along;
  const QORMathVector2D along = seen->view.See(way);
  if (along.Norm() < GetDrwTolerance(DrwAngular)) return seen->place;
  const QORMathVector2D left = Turned(Unit(along));
  return seen->place - parameter / along.Norm() * way - offset * (left.x * seen->view.right + left.y * seen->view.up);
}

QORMathPoint2D QORTieRecord::SeePlace(const QORBaseUnknown_var& element) const {
  return seen ? QORPlaceInView(element, FindPlaceInPart(element)) : point;
}

bool QORTieRecord::IsLeftOut(const QORBaseUnknown_var& element) const {
  return seen && QORIsInRestrictedView(element) && QORIsLeftOut(element, FindPlaceInPart(element));
}

bool QORTieRecord::IsAtEnd() const {
  return isOnElement && countsFrom != Origin && std::abs(parameter) < GetDrwTolerance(DrwLength);
}

double QORTieRecord::GetWayFromEnd() const {
  if (countsFrom == Origin) return 0;
  return countsFrom == LastEnd ? -parameter : parameter;
}

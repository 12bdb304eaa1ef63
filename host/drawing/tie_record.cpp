/*
 * Stores the record of a tie as plain numbers and texts in the fields of its object, and finds
 * from it where the same place of the part lies once that has changed. The constructor and Store
 * mirror each other, so names, order and number of values have to agree on both sides. To find a
 * place, a copy of the record first goes along with a motion of the part; then an arc is asked for
 * its rim, and for the rest the shift is read from the old and new extents. The geometric methods
 * build on what was seen the last time: without it only the last point in the view is known.
 */
#include "host/drawing/tie_record.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/records.h"
#include "host/drawing/shown_cell.h"

namespace {

// The same of what may have got another size or shape as well. What was added at one end of it moves nothing.
QORMathVector FindLeastShift(const std::vector<double>& before, const std::vector<double>& now) {
  // An extent holds the three lowest coordinates and then the three highest. An axis counts only
  // if both its ends have moved the same way, and then by the smaller step: from 0..10 to 2..15
  // gives 2, from 0..10 to 0..15 gives 0.
  QORMathVector shift;
  if (before.size() != 6 || now.size() != 6) return shift;
  double* const coordinates[] = {&shift.x, &shift.y, &shift.z};
  for (const int i : {0, 1, 2}) {
    const double ofLowest = now[i] - before[i], ofHighest = now[3 + i] - before[3 + i];
    if (ofLowest * ofHighest > 0) *coordinates[i] = std::abs(ofLowest) < std::abs(ofHighest) ? ofLowest : ofHighest;
  }
  return shift;
}

// ---- Vectors are stored as numbers

using Numbers = std::vector<double>;

Numbers Write(const QORMathVector& first, const QORMathVector& second) {
  return {first.x, first.y, first.z, second.x, second.y, second.z};
}
Numbers Write(const QORViewInPart& view) { return Write(view.right, view.up); }
// Longer lists are welcome: ReadKnown passes everything it has, and only the two leading vectors
// are taken here.
QORViewInPart ReadView(const Numbers& kept) {
  if (kept.size() < 6) return {};
  return {QORMathVector(&kept[0]), QORMathVector(&kept[3])};
}

// No frame becomes an empty list, which ReadFrame turns back into none. Otherwise there are twelve
// numbers: three columns of the matrix, then the shift.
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

// A spread borrows the form of a frame: its reach takes the place of the matrix, and the way from
// the origin to its middle that of the shift.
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

// The lengths must stay different from each other, as nothing else tells the kinds apart: 6 for
// two vectors, 10 with four more values for an arc, 15 with nine more for a curve. Any other
// length, also an empty list, reads as nothing known.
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
  // The same order as ReadKnown takes from index 6 on. A value added here changes the length, and
  // with it OfArc.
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

// It calls itself for each leader, so the ties of leaders that have leaders of their own are
// listed too. Attributes without an object are skipped.
QORListValQORBaseUnknown_var QORListTies(const QORISpecObject_var& annotation) {
  const QORFields fields(annotation);
  QORListValQORBaseUnknown_var ties;
  for (const char* name : QORAttributesOfTies)
    if (const QORBaseUnknown_var tie = fields.GetObject(name)) ties.Append(tie);
  for (const QORBaseUnknown_var& leader : fields.GetObjects("LeaderList"))
    for (const QORBaseUnknown_var& tie : QORListTies(leader)) ties.Append(tie);
  return ties;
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
  // This one field decides whether anything was seen. Store removes it alone, so values of the
  // others may linger and must not be read without it.
  if (!fields_.IsValued("SeenAs")) return;
  const Numbers inPart = fields_.GetReals("InPart");
  // The values go in by position, in the order in which QORSeenElement declares its members.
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
          fields_.GetText("Assemblies"),
          fields_.GetInt("PieceNumber"),
          fields_.GetInt("HasOtherOutline") != 0};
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
  // The variant picks the Write for its kind; an empty one writes an empty list, which clears what
  // an earlier kind has left.
  fields_.SetReals("Sense", std::visit([](const auto& element) { return Write(element); }, known));
  if (!seen) {
    fields_.Unset("SeenAs");
    return;
  }
  fields_.SetInt("SeenAs", seen->kind);
  fields_.SetReal("SeenX", seen->middle.x);
  fields_.SetReal("SeenY", seen->middle.y);
  fields_.SetInt("Pieces", seen->pieces);
  fields_.SetInt("PieceNumber", seen->number);
  fields_.SetReals("Extent", seen->extent);
  fields_.SetReals("ViewInPart", Write(seen->view));
  fields_.SetReals("Frame", Write(seen->frame));
  fields_.SetReals("FrameOfFeature", Write(seen->ofFeature));
  fields_.SetInt("HasOtherOutline", seen->hasOtherOutline);
  fields_.SetText("Document", seen->document);
  fields_.SetText("Told", seen->told);
  fields_.SetText("Assemblies", seen->assemblies);
  fields_.SetReals("Spread", Write(seen->spread));
  fields_.SetReals("InPart", {seen->place.x, seen->place.y, seen->place.z});
}

// From the last end the parameter is usually negative: with ends at 0 and 50, -10 means 40, and
// once the line reaches to 80 it means 70. Where the curve has no ends, the stored number is
// returned as it is.
double QORTieRecord::GetParameterOn(const QORSupport& curve) const {
  double ends[2];
  return countsFrom != Origin && curve.GetEnds(ends) ? ends[countsFrom == LastEnd] + parameter : parameter;
}

void QORTieRecord::SetParameterOn(const QORSupport& curve, double whole) {
  double ends[2] = {};
  // Set before the ends are asked for, so that a curve without ends is left with a whole parameter
  // that counts from the origin.
  countsFrom = Origin;
  parameter = whole;
  if (!curve.GetEnds(ends)) return;
  // Measured between points and not between parameters, because the parameter of an arc is an
  // angle and can't be compared with a length.
  const auto getWay = [&](double end) { return curve.GetPoint(whole).DistanceTo(curve.GetPoint(end)); };
  const double further = getWay(ends[1]) - getWay(ends[0]);
  // A place in the middle, within the tolerance, goes to the first end, so that rounding doesn't
  // make it change over. On a line from 0 to 50, 40 is nearer to the last end and is kept as -10.
  const Base nearer = further < -GetDrwTolerance(DrwLength) ? LastEnd : FirstEnd;
  const double end = ends[nearer == LastEnd];
  if (curve.GetKind() != QORSupport::Line && getWay(end) > GetDrwTolerance(DrwLength)) return;
  countsFrom = nearer;
  parameter = whole - end;
}

// Changes the record only if a motion is found. Whoever just wants to know a place must call it on
// a copy.
bool QORTieRecord::FollowMotion(const QORBaseUnknown_var& element) {
  const std::optional<QORMathTransformation> motion = seen ? seen->FindMotion(element) : std::nullopt;
  if (motion) Carry(*motion, element);
  return motion.has_value();
}

void QORTieRecord::Carry(const QORMathTransformation& motion, const QORBaseUnknown_var& element) {
  seen->Move(motion, element);
  CarryKnown(motion, !QORFindAxisOf(element));  // an outline has its own axes
}

void QORTieRecord::GoOver(const QORMathTransformation& motion, const QORBaseUnknown_var& element) {
  Carry(motion, element);
  // Has to come after Carry, so that the view as the element shows it now is what remains.
  seen->view = QORFindViewInPart(element);  // the reader has stayed
  seen->hasOtherOutline = QORFindAxisOf(element).has_value();
}

bool QORTieRecord::StayOnRoundPart(const QORBaseUnknown_var& element) {
  if (!seen || QORFindAxisOf(element)) return false;  // an outline stays by itself
  const std::optional<QORMathTransformation> turn = seen->FindTurnAboutItself(element);
  if (!turn) return false;
  seen->place = *turn * seen->place;
  seen->view = QORFindViewInPart(element);
  CarryKnown(*turn, true);
  return true;
}

// The direction of a line always goes along, since it belongs to the part. Its left side, the
// views and the foot of a curve do so only with the axes.
void QORTieRecord::CarryKnown(const QORMathTransformation& motion, bool withAxes) {
  const auto carry = [&motion](QORMathVector& way) { way = motion * way; };
  if (auto* const line = std::get_if<QORKnownLine>(&known)) carry(line->along);
  if (!withAxes) return;
  if (auto* const line = std::get_if<QORKnownLine>(&known)) carry(line->left);
  QORViewInPart* view = nullptr;
  if (auto* const arc = std::get_if<QORKnownArc>(&known)) view = &arc->view;
  if (auto* const curve = std::get_if<QORKnownCurve>(&known)) {
    view = &curve->view;
    curve->place.foot = motion * curve->place.foot;
  }
  if (!view) return;
  carry(view->right);
  carry(view->up);
}

QORMathPoint QORTieRecord::FindPlaceInPart(const QORBaseUnknown_var& element) const {
  // The copy follows the motion and is asked again, until it finds no further one; the record
  // itself stays as it was. Something must have been seen, which SeePlace and IsLeftOut check
  // before they call this.
  if (QORTieRecord moved = *this; moved.FollowMotion(element)) return moved.FindPlaceInPart(element);
  const auto* const arc = std::get_if<QORKnownArc>(&known);
  if (const auto onRim = arc ? arc->FindOnRim(element, parameter, offset) : std::nullopt) return *onRim;
  return seen->place + FindShiftOfPlace(element);
}

QORMathVector QORTieRecord::FindShiftOfPlace(const QORBaseUnknown_var& element) const {
  // Nothing has got another end there, though its face may go on behind a slot that is a feature of its own now.
  const std::optional<QORMathTransformation> same = seen->FindMotionToSameShape(element);
  // The same shape, merely shifted: the shift holds for every place of it, and the extents needn't
  // be compared.
  if (same && same->GetMatrix().IsIdentity()) return same->GetVector();
  const std::vector<double>&before = seen->extent, now = QORFindExtent(element);
  const QORMathVector least = FindLeastShift(before, now);
  const auto* const line = std::get_if<QORKnownLine>(&known);
  // Its ends tell nothing, unless both have moved alike.
  if (line && hasOtherEnds && !seen->HasItsSize(element)) return least - least * line->along * line->along;
  // Only a line that counts from one of its ends can go along with that end. For the rest the
  // least shift has to do.
  if (!line || countsFrom == Origin || hasOtherEnds || before.size() != 6 || now.size() != 6) return least;
  // The line may run the other way now. It is turned to agree with the former direction below, so
  // that the same end of the part is compared and not the opposite one.
  QORMathVector along = QORFindSense(element);
  if (along == QORMathVector()) along = line->along;  // it isn't seen as a line now
  double end[3], wayBefore[3], wayNow[3], shift[3];
  FindFormerEnd().GetCoord(end);
  line->along.GetCoord(wayBefore);
  (along * line->along < 0 ? -along : along).GetCoord(wayNow);
  least.GetCoord(shift);
  for (const int i : {0, 1, 2}) {
    // Picks the side of the extent where the end lies: the last end is at the highest coordinate
    // if the line runs upwards on this axis, and at the lowest if it runs downwards; for the first
    // end it is the other way round.
    const auto getEnd = [&](const std::vector<double>& extent, const double* way) {
      return extent[(way[i] > 0) == (countsFrom == LastEnd) ? i + 3 : i];
    };
    // It may end before the edge or face does, at a hole or a slot. And what reaches farther at both ends has become
    // one with others.
    constexpr double near = GetDrwTolerance(DrwLength);
    const double below = before[i] - now[i], above = now[i + 3] - before[i + 3];
    const bool isEndOfAll = std::abs(end[i] - getEnd(before, wayBefore)) < near;
    const bool hasGrownTogether = std::min(below, above) > near;
    // For a tie at the last end of an edge from 0 to 100 that now reaches to 120, the least shift
    // is 0, but the end has moved by 20, and so does the place. Had the edge become -10..120, it
    // would have grown at both ends, and the place would stay.
    if (isEndOfAll && !hasGrownTogether) shift[i] = getEnd(now, wayNow) - getEnd(before, wayBefore);
  }
  return QORMathVector(shift);
}

// Needs a known line and something seen; std::get throws for any other kind.
QORMathPoint QORTieRecord::FindFormerEnd() const {
  const QORMathVector way = std::get<QORKnownLine>(known).along;
  const QORMathVector2D along = seen->view.See(way);
  // Seen end-on, the line has no length in the view to divide by, so the place itself stands for
  // its end.
  if (along.Norm() < GetDrwTolerance(DrwAngular)) return seen->place;
  const QORMathVector2D left = Turned(Unit(along));
  // The parameter is a length in the view, and dividing by the foreshortening gives the one in the
  // part: -10 on a line seen at half its length puts the end 20 further along it. The offset is
  // taken back in the plane of the view.
  return seen->place - parameter / along.Norm() * way - offset * (left.x * seen->view.right + left.y * seen->view.up);
}

QORMathPoint2D QORTieRecord::SeePlace(const QORBaseUnknown_var& element) const {
  return seen ? QORPlaceInView(element, FindPlaceInPart(element)) : point;
}

bool QORTieRecord::IsLeftOut(const QORBaseUnknown_var& element) const {
  // The order matters: without anything seen there is no place to look for, and a view that isn't
  // restricted spares the search.
  return seen && QORIsInRestrictedView(element) && QORIsLeftOut(element, FindPlaceInPart(element));
}

bool QORTieRecord::IsAtEnd() const {
  return isOnElement && countsFrom != Origin && std::abs(parameter) < GetDrwTolerance(DrwLength);
}

double QORTieRecord::GetWayFromEnd() const {
  if (countsFrom == Origin) return 0;
  // From the last end the sign is turned, so that both ends count inwards: -10 there gives 10, and
  // 3 gives -3, which lies beyond the end.
  return countsFrom == LastEnd ? -parameter : parameter;
}

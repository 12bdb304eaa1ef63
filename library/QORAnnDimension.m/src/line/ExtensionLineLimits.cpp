/*
 * Moves the anchor of each extension line of a dimension to where the given limiting curves make
 * it start, and sets whether the line is shown. RelimitExtensionLines gathers references into the
 * description, works out one direction per line, and runs a StraightSearch, or an ArcSearch for
 * dimensions on a circle. FindLimit feeds the curves to the search in their given order until one
 * ends it. Each search carries its best candidate from curve to curve, so the order of the curves
 * can change the result. Anchor and visibility are written back together, and only when a finite
 * anchor was found.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/ExtensionLineLimits.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/drawing/curve_operations.h"
#include "host/modeler/operators.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnMathToolbox.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"

namespace {

constexpr double Length = GetDrwTolerance(DrwLength), Coarse = 100 * Length, Exact = Length * Length;
constexpr double Infinite = GetDrwTolerance(DrwInfinity);

// Abandon stops the lines still to come, but an anchor found before it is still written back.
enum class Outcome { Continue, Done, Abandon };  // with this line, or with the whole dimension

struct LimitingCurve {
  enum Kind { Line, Circle, Other };

  // Evaluates the curve at once, so the handle must not be null; FindLimit checks that first.
  explicit LimitingCurve(const QORPCurve_var& curve)
      : curve(curve),
        kind(QORPLine_var(curve)     ? Line
             : QORPCircle_var(curve) ? Circle
                                     : Other),
        start(curve->EvalUV(curve->GetLimits().GetLow())),
        end(curve->EvalUV(curve->GetLimits().GetHigh())) {}
  bool EndsAt(const QORMathPoint2D& point, double tolerance) const {
    return std::min(point.DistanceTo(start), point.DistanceTo(end)) < tolerance;
  }
  const QORMathPoint2D& GetNearerEnd(const QORMathPoint2D& point) const {
    return point.DistanceTo(start) < point.DistanceTo(end) ? start : end;
  }

  QORPCurve_var curve;
  Kind kind;
  QORMathPoint2D start, end;
};

// What is found for one extension line.
struct Limit {
  // Left empty, the extension line keeps both its anchor and its visibility.
  std::optional<QORMathPoint2D> anchor;
  int visibility = LegacyShown;  // hidden where it would fall on the limiting curve
};

// ----------------------------------------------------------------------------------------------------- Straight lines

class StraightSearch {
 public:
  // The direction must have unit length, since Along uses a plain dot product as distance. Places
  // are signed distances from the dimension line, which is at 0.
  StraightSearch(const QORMathPoint2D& onDimensionLine, const QORMathVector2D& direction, const QORMathPoint2D& anchor,
                 const QORAnnConfiguration& configuration)
      : origin_(onDimensionLine), direction_(direction), anchor_(anchor), configuration_(configuration) {}

  Outcome Visit(const LimitingCurve& limit) {
    // The present anchor already sits on an end of this curve, so it only snaps to that end and no
    // later curve is looked at.
    if (limit.kind != LimitingCurve::Line && limit.EndsAt(anchor_, Exact)) {
      found.anchor = limit.GetNearerEnd(anchor_);
      return Outcome::Done;
    }
    if (const QORPCircle_var circle = limit.curve) {
      const double near = configuration_.IsEffective(SinceNearCentres) ? Length : Exact;
      // An anchor at the centre of a circle ends the search without a new anchor; one found on an
      // earlier curve stays in force.
      if (circle->GetCenter().DistanceTo(anchor_) < near) return Outcome::Done;
    }
    const QORPCurve_var line = QORLooseCurves::Axis(origin_, direction_);
    line->SetSupport(limit.curve->GetSupport());
    const QORIntersection meetings = QORCreateIntersection(
        line, limit.curve, configuration_.IsEffective(SinceExactMeetings) ? Length : GetDrwTolerance(DrwCoarse));
    if (!meetings.segments.empty()) return FollowOverlap(limit);
    // A line that the extension line runs along counts more than any circle.
    if (limit.kind == LimitingCurve::Circle && runsAlongLine_) return Outcome::Continue;
    if (const std::optional<double> touch = FindTouch(limit)) {
      Accept(*touch);
    } else {
      // A crossing counts only at an end of the curve. A line along x that meets a segment from
      // (5, -1) to (5, 1) crosses it at place 5, but both ends are 1 away, so the place is
      // ignored.
      for (const QORCrvParam& place : meetings.params)
        if (limit.EndsAt(At(place.GetParam()), Length)) Accept(place.GetParam());
    }
    // Only an earlier overlap can have hidden the line; the first later curve to get this far ends
    // the search.
    return found.visibility == LegacyHidden ? Outcome::Done : Outcome::Continue;
  }

  Limit found;

 private:
  QORMathPoint2D At(double place) const { return origin_ + place * direction_; }
  double Along(const QORMathPoint2D& point) const { return (point - origin_) * direction_; }
  void Accept(double place) {
    // Distance counts on either side of the dimension line: with 8 as the nearest so far, -5
    // replaces it. At equal distance the later place wins.
    if (std::abs(place) > std::abs(nearest_)) return;
    nearest_ = place;
    found.anchor = At(place);
  }

  // Where a round curve runs beside the line without crossing it.
  std::optional<double> FindTouch(const LimitingCurve& limit) const {
    if (limit.kind == LimitingCurve::Line) return std::nullopt;
    const QORMathPlane plane = limit.curve->GetSupport()->GetPlane();
    // The tangent search works in space, so the flat direction is carried into the plane of the
    // curve and each point found is projected back.
    const QORMathVector direction = plane.EvalPoint(direction_.x, direction_.y) - plane.GetOrigin();
    for (const QORMathPoint& point : QORDynCreateExtractSameTangent(limit.curve, direction)) {
      QORMathPoint2D flat;
      plane.Project(point, flat.x, flat.y);
      // With a unit direction the cross product is the distance from the line: for direction (1,
      // 0) and offset (7, 0.5) it is 0.5.
      if (std::abs(Cross(direction_, flat - origin_)) < Length) return Along(flat);
    }
    return std::nullopt;
  }

  Outcome FollowOverlap(const LimitingCurve& limit) {
    if (limit.kind == LimitingCurve::Circle) return Outcome::Continue;
    if (limit.kind == LimitingCurve::Other) return Outcome::Abandon;
    runsAlongLine_ = true;
    const double start = Along(limit.start), end = Along(limit.end);
    const double nearer = std::abs(end) < std::abs(start) ? end : start;
    // Ends at -3 and 12 give a negative product, so the piece lies across the dimension line. An
    // end exactly at 0 does not count as spanning.
    const bool spansDimensionLine = start * end < 0;
    // A piece further off than the best place is dropped, unless it spans the dimension line; that
    // case is handled below whatever was found before.
    if (!spansDimensionLine && std::abs(nearer) > std::abs(nearest_)) return Outcome::Continue;
    if (std::abs(nearer) <= std::abs(nearest_)) nearest_ = nearer;

    if (limit.EndsAt(origin_, configuration_.IsEffective(SinceExactEnds) ? Length : Coarse)) {
      found.anchor = limit.GetNearerEnd(origin_);
      if (!configuration_.IsEffective(SinceLinesAtEnds) || configuration_.IsEffective(SinceExactEnds))
        found.visibility = LegacyHidden;
      return Outcome::Continue;
    }
    if (spansDimensionLine) {
      constexpr double Stub = 10.0;
      found.visibility = LegacyHidden;
      // The anchor goes a fixed 10 units along the direction, regardless of how long the
      // overlapping piece is.
      found.anchor = At(Stub);
      return Outcome::Done;
    }
    found.anchor = At(nearer);
    return Outcome::Continue;
  }

  QORMathPoint2D origin_;
  QORMathVector2D direction_;
  QORMathPoint2D anchor_;
  const QORAnnConfiguration& configuration_;
  double nearest_ = Infinite;
  bool runsAlongLine_ = false;
};

// --------------------------------------------------------------------------------------------------------------- Arcs

double TurnTo(const QORMathVector2D& from, const QORMathVector2D& to) {  // degrees, counter-clockwise
  return from.GetOrientedAngleTo(to) * QORRadianToDegree;
}

class ArcSearch {
 public:
  ArcSearch(const QORMathPoint2D& onDimensionLine, const QORMathPoint2D& centre,
            const QORAnnConfiguration& configuration)
      : point_(onDimensionLine),
        centre_(centre),
        ray_(onDimensionLine - centre),
        configuration_(configuration),
        nearestTurn_(HalfTurn()) {}

  Outcome Visit(const LimitingCurve& limit) {
    return limit.kind == LimitingCurve::Circle ? VisitArc(limit) : VisitChord(limit);
  }

  Limit found;

 private:
  // Older dimensions compare degrees with radians, and keep what they found that way.
  double HalfTurn() const { return configuration_.IsEffective(SinceDegrees) ? 180.0 : QORPI; }
  Outcome Finish(const QORMathPoint2D& anchor) {
    found = {anchor, LegacyHidden};
    return Outcome::Done;
  }

  // A curve between two points of the arc. A closed one has no ends where an extension line could start.
  Outcome VisitChord(const LimitingCurve& limit) {
    if (limit.start.DistanceTo(limit.end) < Length) return Outcome::Continue;
    const double radius = ray_.Norm();
    QORMathVector2D from = limit.start - centre_, to = limit.end - centre_;
    // Both ends must lie near the radius of the dimension arc. They are then scaled onto it, so
    // the anchor falls exactly on the arc; the length test also prevents a division by zero.
    for (QORMathVector2D* each : {&from, &to}) {
      const double length = each->Norm();
      if (length < Exact || std::abs(length - radius) > Coarse) return Outcome::Continue;
      *each *= radius / length;
    }
    // Orders the ends so that the piece runs counter-clockwise from one to the other by the
    // shorter way: with a half turn of 180, a turn of 270 swaps them.
    if (TurnTo(from, to) > HalfTurn()) std::swap(from, to);
    // The dimension line meets the arc inside this piece, so the extension line is hidden and the
    // search ends.
    if (TurnTo(from, ray_) > 0 && TurnTo(from, ray_) < TurnTo(from, to)) return Finish(centre_ + from);
    // Gaps on both sides of the piece: with the ray at 0 degrees and the piece from 30 to 60, the
    // start is 30 away and the end 300, so the start becomes the anchor.
    const double toStart = TurnTo(ray_, from), toEnd = TurnTo(to, ray_);
    if (toStart < Length && toEnd < Length && configuration_.IsEffective(SinceEqualTurns)) return Outcome::Continue;
    const double nearer = std::min(toStart, toEnd);
    if (nearer >= nearestTurn_) return Outcome::Continue;
    nearestTurn_ = nearer;
    found.anchor = centre_ + (toStart < toEnd ? from : to);
    return Outcome::Continue;
  }

  // A piece of the same circle.
  Outcome VisitArc(const LimitingCurve& limit) {
    const QORPCircle_var circle = limit.curve;
    if (circle->GetCenter().DistanceTo(centre_) > Length || std::abs(circle->GetRadius() - ray_.Norm()) > Coarse)
      return Outcome::Continue;
    // A full circle hides the line without ending the search. Later curves may still move the
    // anchor, but nothing shows the line again.
    if (std::abs(circle->GetEndAngle() - circle->GetStartAngle() - QOR2PI) < GetDrwTolerance(DrwAngular))
      found = {limit.start, LegacyHidden};
    for (const QORMathPoint2D& end : {limit.start, limit.end})
      if (end.DistanceTo(point_) < 10 * Length) return Finish(end);
    // Negative when the point lies on the arc between its ends. On a unit circle with ends (1, 0)
    // and (-1, 0), the point (0, 1) gives a negative product and (0, -1) a positive one.
    if (Cross(QORMathDirection2D(limit.start - point_), QORMathDirection2D(limit.end - point_)) < 0)
      return Finish(limit.start);
    const QORMathPoint2D& nearer = limit.GetNearerEnd(point_);
    // The first arc replaces an anchor taken from a chord, whatever its distance; after that the
    // nearer end wins. The anchor is set before hasArc_, so reading it here is valid.
    if (!hasArc_ || nearer.DistanceTo(point_) < found.anchor->DistanceTo(point_)) found.anchor = nearer;
    hasArc_ = true;
    return Outcome::Continue;
  }

  QORMathPoint2D point_, centre_;
  QORMathVector2D ray_;
  const QORAnnConfiguration& configuration_;
  // Must be declared after configuration_, because its initial value comes from HalfTurn, which
  // reads that member.
  double nearestTurn_;
  bool hasArc_ = false;
};

// ------------------------------------------------------------------------------------------------------ The dimension

template <class Search>
Outcome FindLimit(Search search, const std::vector<QORPCurve_var>& limits, Limit& found) {
  Outcome outcome = Outcome::Continue;
  for (const QORPCurve_var& curve : limits) {
    // A null curve abandons the whole dimension. An empty list leaves the line as it was.
    outcome = curve ? search.Visit(LimitingCurve(curve)) : Outcome::Abandon;
    if (outcome != Outcome::Continue) break;
  }
  found = search.found;
  return outcome;
}

bool HasOneLine(QORAnnDescription& description) {
  constexpr int ChamferInOnePart = 2;
  switch (description.GetMode()) {
    case DrwDimRadius:
    case DrwDimRadiusTangent:
    case DrwDimRadiusCylinder:
    case DrwDimRadiusEdge:
    case DrwDimRadiusTorus:
    case DrwDimFillet:
      return true;
    case DrwDimChamfer:
      return description.representation == ChamferInOnePart;
    default:
      return false;
  }
}

// Holds references, so assigning through it changes the description itself.
struct ExtensionLine {
  QORMathPoint2D &onDimensionLine, &anchor, &centre;
  int& visibility;
};

}  // namespace

void RelimitExtensionLines(QORAnnDescription& description, const std::vector<QORPCurve_var> (&limits)[2]) {
  const QORAnnConfiguration& configuration = description.GetConfiguration();
  std::vector<ExtensionLine> lines;
  if (!HasOneLine(description))
    lines.push_back({description.Pt1LDC(), description.Pt1LDR(), description.Pt1LRC(), description.extLine1});
  // A dimension with one line uses the second set of points. It is then entry 0 and is searched
  // against limits[0].
  lines.push_back({description.Pt2LDC(), description.Pt2LDR(), description.Pt2LRC(), description.extLine2});

  const QORDrwDimType type = description.GetMode();
  const bool isOnArc = IsOnCircle(type);
  // A line without length runs as the other one does, but for an angle.
  std::vector<QORMathVector2D> directions;
  // All directions are taken before any anchor is moved, so relimiting the first line cannot turn
  // the second.
  for (const ExtensionLine& line : lines) directions.push_back(line.anchor - line.onDimensionLine);
  const auto isPoint = [](const QORMathVector2D& direction) { return direction.Norm() <= Length; };
  if (!isOnArc) {
    const auto usable = std::find_if_not(directions.begin(), directions.end(), isPoint);
    if (usable == directions.end()) return;
    if (type == DrwDimAngle && std::any_of(directions.begin(), directions.end(), isPoint)) return;
    // Directions (0, 0) and (0, 20) both become (0, 20); normalising a zero vector would give no
    // usable direction.
    std::replace_if(directions.begin(), directions.end(), isPoint, QORMathVector2D(*usable));
  }

  for (std::size_t k = 0; k < lines.size(); ++k) {
    const ExtensionLine& line = lines[k];
    // Without a distance to the centre there is no radius to compare curves with, so just this
    // line is skipped.
    if (isOnArc && line.onDimensionLine.DistanceTo(line.centre) <= Length) continue;
    Limit found;
    const Outcome outcome =
        isOnArc ? FindLimit(ArcSearch(line.onDimensionLine, line.centre, configuration), limits[k], found)
                : FindLimit(StraightSearch(line.onDimensionLine, QORMathDirection2D(directions[k]), line.anchor,
                                           configuration),
                            limits[k], found);
    if (found.anchor && std::isfinite(found.anchor->x) && std::isfinite(found.anchor->y)) {
      line.anchor = *found.anchor;
      line.visibility = found.visibility;
    }
    if (outcome == Outcome::Abandon) return;
  }
}

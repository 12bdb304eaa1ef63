/*
 * Lays out the angle dimension between two lines: its vertex, its two arms and the arc with its
 * extension lines. SetSector comes first, because it finds the vertex and gives both arms an
 * anchor, the point that tells to which side of the vertex the arm leads. The other methods work
 * from these to find a radius, to store it relative to a line end and restore it, and to fill in
 * the description. Arms may be exchanged to suit a sector, while lines_ keeps the order in which
 * the lines were given.
 */
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnAngLineLine.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnMathToolbox.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"

namespace {

// A radius below leastRadius counts as not given.
constexpr double tolerance = GetAnnTolerance(AnnLength), leastRadius = 10 * tolerance;

}  // namespace

// Keeps pointers to both lines, which therefore have to outlive this object.
QORAnnAngLineLine::QORAnnAngLineLine(const QORAnnLine2D& first, const std::optional<QORMathPoint2D>& firstPick,
                                     const QORAnnLine2D& second, const std::optional<QORMathPoint2D>& secondPick,
                                     const QORAnnConfiguration& configuration)
    : lines_{&first, &second},
      arms_{{&first, firstPick, {}}, {&second, secondPick, {}}},
      configuration_(configuration) {}

HRESULT QORAnnAngLineLine::SetSector(QORDrwDimAngleSector sector) {
  if (arms_[0].line->IsPoint() || arms_[1].line->IsPoint() || !FindVertex()) return E_FAIL;
  if (sector == DrwDimNoSector)
    ChooseArms();
  else
    TakeArms(sector);
  return S_OK;
}

// ChooseArms sets none of these sectors; they come from a given sector, for which TakeArms swaps
// the arms.
bool QORAnnAngLineLine::AreLinesExchanged() const {
  return sector_ == DrwDimSector1 || sector_ == DrwDimSector3 || sector_ == DrwDimSector4 || sector_ == DrwDimSector6;
}

bool QORAnnAngLineLine::FindVertex() {
  const QORMathLine2D first = arms_[0].line->AsLine(), second = arms_[1].line->AsLine();
  double onFirst, onSecond;
  const int count = first.Intersect(second, onFirst, onSecond);
  // Lines that are nearly the same can still yield one crossing, but its position would be
  // arbitrary. They are treated as one straight below.
  if (count == 1 && QORAnnMathToolbox::AreIdenticalLines(first, second, configuration_) != S_OK) {
    vertex_ = first.EvalPoint(onFirst);
    return true;
  }
  const auto isOn = [](const QORMathLine2D& line, const QORMathPoint2D& point) {
    return line.DistanceTo(point) < tolerance;
  };
  // Parallel lines have no vertex unless one of the tested ends lies on the other line.
  if (count == 0 && !isOn(first, arms_[1].Start()) && !isOn(first, arms_[1].End()) && !isOn(second, arms_[0].Start()))
    return false;
  isOneStraight_ = true;
  FindNearestEnds();
  return true;
}

// Lines on one straight have their vertex halfway between the ends that face each other.
void QORAnnAngLineLine::FindNearestEnds() {
  // With ends at 0 and 10 on one line and 16 and 30 on the other, 10 and 16 are nearest and the
  // vertex is 13. The gap of 6 means that the lines do not touch.
  double best = GetAnnTolerance(AnnInfinity);
  for (const QORMathPoint2D& end : {arms_[0].Start(), arms_[0].End()})
    for (const QORMathPoint2D& other : {arms_[1].Start(), arms_[1].End()})
      if (const double distance = end.DistanceTo(other); distance < best) {
        best = distance;
        vertex_ = end + (other - end) / 2;
      }
  areTouching_ = best < tolerance;
}

void QORAnnAngLineLine::ChooseArms() {
  for (Arm& arm : arms_) {
    const QORMathLine2D line = arm.line->AsLine();
    arm.anchor = arm.pick ? line.EvalPoint(line.Project(*arm.pick)) : arm.line->GetCenter().AsPoint();
    // A pick at the corner means the side on which the line is.
    if (arm.anchor.DistanceTo(vertex_) < tolerance) arm.anchor = arm.line->GetCenter().AsPoint();
    // The centre is at the vertex too, so the line's own sense has to decide the side.
    if (arm.anchor.DistanceTo(vertex_) < tolerance) arm.anchor = vertex_ + (arm.End() - arm.Start());
  }
  KeepArmsApart(arms_[0], arms_[1]);
  const auto isForward = [this](const Arm& arm) { return (arm.anchor - vertex_) * arm.line->GetDirection() >= 0; };
  // Uses the same numbering as TakeArms: 0 follows both lines, 2 runs against both, 5 against the
  // second and 7 against the first.
  if (isForward(arms_[0]))
    sector_ = isForward(arms_[1]) ? DrwDimSector0 : DrwDimSector5;
  else
    sector_ = isForward(arms_[1]) ? DrwDimSector7 : DrwDimSector2;
}

void QORAnnAngLineLine::TakeArms(QORDrwDimAngleSector sector) {
  constexpr double reach = 10;  // any length will do
  sector_ = sector;
  // Odd sectors run against the second line. Sector 3, for example, starts with the first line
  // forward and the second backward, swaps them, and then turns both: the arms are the second line
  // forward and the first backward.
  const double secondSense = sector % 2 == 0 ? reach : -reach;
  arms_[0].anchor = vertex_ + reach * arms_[0].line->GetDirection();
  arms_[1].anchor = vertex_ + secondSense * arms_[1].line->GetDirection();
  if (configuration_.IsEffective(SinceArmsApart)) KeepArmsApart(arms_[1], arms_[0]);
  if (AreLinesExchanged()) std::swap(arms_[0], arms_[1]);
  const bool isOpposite =
      sector == DrwDimSector2 || sector == DrwDimSector3 || sector == DrwDimSector6 || sector == DrwDimSector7;
  // Has to follow the swap and KeepArmsApart; mirroring both anchors at the vertex keeps their
  // relation.
  if (isOpposite)
    for (Arm& arm : arms_) arm.anchor = vertex_ - (arm.anchor - vertex_);
}

// The arms of two lines on one straight lie to both sides of the gap between them.
void QORAnnAngLineLine::KeepArmsApart(Arm& arm, const Arm& other) {
  const QORMathVector2D way = arm.anchor - vertex_;
  // A positive product means that both anchors lie on the same side, so this one is mirrored at
  // the vertex.
  if (isOneStraight_ && !areTouching_ && way * (other.anchor - vertex_) > 0) arm.anchor = vertex_ - way;
}

QORMathDirection2D QORAnnAngLineLine::GetArmDirection(int arm) const {
  const QORMathVector2D way = arms_[arm].anchor - vertex_;
  return way.Norm() < tolerance ? arms_[arm].line->GetDirection() : QORMathDirection2D(way);
}

// Takes the line end that is nearest to its arm's anchor and goes on from there by the distance,
// away from the vertex. At the vertex itself the line's direction is used instead.
double QORAnnAngLineLine::GetRadiusBeyondEnds(double distance) const {
  double best = GetAnnTolerance(AnnInfinity);
  QORMathPoint2D place = vertex_;
  for (int i : {0, 1})
    for (const QORMathPoint2D& end : {arms_[i].Start(), arms_[i].End()})
      if (const double toEnd = arms_[i].anchor.DistanceTo(end); toEnd < best) {
        best = toEnd;
        const bool isVertex = end.DistanceTo(vertex_) < tolerance;
        place = end + distance * (isVertex ? arms_[i].line->GetDirection() : GetArmDirection(i));
      }
  return GetRadiusThrough(place);
}

// The product is negative with the vertex between the ends and zero with the vertex at one: ends
// at -2 and 8 give -16, while ends at 2 and 8 give 16 and do not reach it.
bool QORAnnAngLineLine::IsVertexReached() const {
  return std::ranges::any_of(
      arms_, [this](const Arm& arm) { return (arm.Start() - vertex_) * (arm.End() - vertex_) < tolerance; });
}

// The reverse of GetPlace. Ends 1 and 2 are the start and end of the first given line, 3 and 4
// those of the second, so end 3 leads to index 1 and, being odd, to the start.
double QORAnnAngLineLine::GetRadiusAt(const QORAnnArcPlace& place) const {
  if (place.radius > 0 && IsVertexReached()) return place.radius;
  const QORAnnLine2D& line = *lines_[(place.end - 1) / 2];
  const QORMathPoint2D end = (place.end % 2 ? line.GetStartPoint() : line.GetEndPoint()).AsPoint();
  return GetRadiusThrough(end + place.distance * line.GetDirection());
}

// From the nearest end.
QORAnnArcPlace QORAnnAngLineLine::GetPlace(double radius) const {
  QORAnnArcPlace place{IsVertexReached() ? radius : 0, 0, GetAnnTolerance(AnnInfinity)};
  for (int i : {0, 1}) {
    const QORMathPoint2D crossing = vertex_ + radius * GetArmDirection(i);
    // Numbered by the given order, so a stored place stays valid when the arms are exchanged.
    const int first = arms_[i].line == lines_[0] ? 1 : 3;
    const QORMathPoint2D ends[] = {arms_[i].Start(), arms_[i].End()};
    for (int end : {0, 1})
      if (const double distance = (crossing - ends[end]) * arms_[i].line->GetDirection();
          std::abs(distance) < std::abs(place.distance)) {
        place.end = first + end;
        place.distance = distance;
      }
  }
  return place;
}

double QORAnnAngLineLine::GetRadiusOffVertex() const {
  const double toFirst = arms_[0].anchor.DistanceTo(vertex_), toSecond = arms_[1].anchor.DistanceTo(vertex_);
  // The length of the sum of both anchor vectors: 3 and 4 at a right angle give 5. Opposite arms
  // of equal length cancel out, hence the next step.
  double radius = (toFirst * GetArmDirection(0) + toSecond * GetArmDirection(1)).Norm(), reach = 0;
  if (radius < leastRadius) radius = std::max(toFirst, toSecond);  // they point away from each other
  for (const Arm& arm : arms_)
    reach = std::max({reach, arm.Start().DistanceTo(vertex_), arm.End().DistanceTo(vertex_)});
  return std::min(radius, reach);  // a given sector has its anchors beyond the ends of short lines
}

double QORAnnAngLineLine::Compute(double radius, QORAnnDescription& description) const {
  const QORMathDirection2D directions[] = {GetArmDirection(0), GetArmDirection(1)};
  // The radius that was really used is returned, so the caller can keep it.
  if (radius < leastRadius) radius = GetRadiusOffVertex();
  description.PtLDCC() = vertex_;
  description.Pt1LDC() = vertex_ + radius * directions[0];
  description.Pt2LDC() = vertex_ + radius * directions[1];
  GetFoot(0, description.Pt1LDC(), description.Pt1LDR(), description.extLine1);
  GetFoot(1, description.Pt2LDC(), description.Pt2LDR(), description.extLine2);
  return radius;
}

// An extension line leads from the nearer end of the line to that of the arc. There is none where the arc ends on the
// line itself.
void QORAnnAngLineLine::GetFoot(int arm, const QORMathPoint2D& end, QORMathPoint2D& foot, int& visibility) const {
  const QORAnnLine2D& line = *arms_[arm].line;
  QORAnnLineCharacteristics endsAtInfinity;
  line.GetCharacteristics(endsAtInfinity);
  if (AnnIsExactly<QORAnnAxis2D>(&line) || endsAtInfinity == AnnLineUnbounded) {
    foot = endsAtInfinity == AnnLineUnbounded ? line.GetCenter().AsPoint() : arms_[arm].Start();
    return;
  }
  QORMathPoint2D nearer = arms_[arm].Start(), farther = arms_[arm].End();
  // With line ends at 2 and 8, an arc end at 5 gives -9 and lies on the line, while one at 10
  // gives 16 and lies beyond.
  const bool isOnLine = (end - nearer) * (end - farther) <= 0;
  if (IsNearer(end, farther, nearer)) std::swap(nearer, farther);
  const bool isAtEnd = nearer.DistanceTo(end) < tolerance;
  // An arc end on the nearer line end would leave an extension line without length, so the foot
  // moves to the farther end.
  foot = isAtEnd ? farther : nearer;
  // Written only to hide the line; otherwise the value that came in stands.
  if (isOnLine || isAtEnd) visibility = LegacyHidden;
}

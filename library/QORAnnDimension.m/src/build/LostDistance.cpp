// What a distance has lost: the view still shows its elements, but no longer what was measured between them.
#include <algorithm>
#include <cmath>

#include "host/drawing/elements_2d.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/GivenDirection.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredEnds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// Of the straight edges of a hole that lies half in a side, the middle of one would be measured in place of its centre.
bool HasLostCentre(const MeasuredElement& end, const QORAnnConfiguration& configuration) {
  if (end.record.CurvePoint != apCenter || end.flat.GetGeometryType() != d2Line) return false;
  const FacesBeside beside(end.connector, configuration);
  return beside.edge && QORLine_var(beside.edge->GetCurve());
}

// Whether any member of its row is measured from a line that tells that the row still runs this way.
bool DoLinesHoldRow(const QORIDrwDimDimension_var& dimension, const QORMathVector2D& along) {
  QORListValQORBaseUnknown_var members;
  QORDrwDimServices::DimensionInASystem(dimension)->GetDimensions(members);
  return std::ranges::any_of(members, [&](const QORIDrwDimDimension_var& member) {
    const QORICst_var constraint = member->GetDimCst();
    const auto isRound = [&](int end) { return !!IDMCircle2D_var(constraint->GetElement(end)); };
    if (constraint && isRound(1) && isRound(2)) return false;  // as most are in a long row
    return LeadsSquarelyToEdge(DimensionParts(*QORExtensionOf<QORDrwDimDimensionMdl>(member->GetImpl())), along);
  });
}

}  // namespace

bool MeasuredEnds::IsAnotherDistance() const {
  if (parts_.type != DrwDimDistance) return parts_.type == DrwDimDistanceOffset && HasLostGap();
  if (ShowOnlyGap() || HaveLeftRow() || HasLostLeader() || IsOutOfSight()) return true;
  for (int i : {0, 1}) {
    // No curve shows as a point: that is a straight edge by now, seen on end.
    const bool hasLostCurve = before_.isCurved[i] && ends_[i].flat.GetGeometryType() == d2Point;
    if (hasLostCurve || HasLostCentre(ends_[i], parts_.GetConfiguration()) || HasLostSide(i) || HasLostLine(i) ||
        HasLostPoint(i) || HasLostTangency(i) || HasLostStart(i) || HasLostEnd(i) || NeedsLostEdge(i))
      return true;
  }
  return false;
}

bool MeasuredEnds::HasLostGap() const {
  const auto hasLostArc = [this](int i) { return before_.isCurved[i] && ends_[i].inSpace.GetGeometryType() == d3Line; };
  if (hasLostArc(0) || hasLostArc(1)) return true;
  QORMathPoint2D onCurve;
  double distance = 0;
  QORMathVector2D along;
  const QORMathVector2D gap = ends_[1].foot - ends_[0].foot;
  return IsMeasuredAsItLies() &&
         SUCCEEDED(ends_[0].flat.ProjectPoint(ends_[0].foot, nullptr, onCurve, distance, &along, nullptr)) &&
         std::abs(gap * QORMathDirection2D(along)) > LengthTolerance;
}

bool MeasuredEnds::ShowOnlyGap() const {
  const auto isRim = [](const End& end) {
    return end.flat.GetGeometryType() == d2Circle && !end.IsRound() && !end.record.IsOnAxis();
  };
  if (before_.squareTo == bothLines && std::ranges::all_of(ends_, isRim)) return true;
  const bool areConcentric = ends_[0].IsRound() && ends_[1].IsRound() && !ends_[0].line && !ends_[1].line &&
                             ends_[0].middle.DistanceTo(ends_[1].middle) < LengthTolerance;
  return areConcentric && before_.sides[0] && before_.sides[0] == before_.sides[1] && GetSide(0) != GetSide(1);
}

bool MeasuredEnds::HaveLeftRow() const {
  const bool isInRow = !!GetLeaderInSystem(parts_.dimension);
  if (!isInRow && IsMeasuredAsItLies()) return false;
  const bool isAslant = isInRow && !FindSquareLines();
  const auto hasLeft = [&](int i) {
    const std::optional<QORMathVector2D>& line = ends_[i].line;
    return line && (isAslant || ((before_.squareTo & (i + 1)) && line->IsParallel(along_)));
  };
  return before_.squareTo && along_.Norm() > LengthTolerance && (hasLeft(0) || hasLeft(1));
}

bool MeasuredEnds::HasLostLeader() const {
  if (!HasLostRow(GetLeaderInSystem(parts_.dimension))) return false;
  // Seen from elsewhere, it may have shown as straight alone.
  if (seen_ && !seen_->view.GetNormal().IsParallel(planes_.view.GetNormal())) return false;
  const StoredPoints last = parts_.GetPoints();
  const auto& [start, end, centre, from, to, otherCentre] = last.points;
  const QORMathVector2D line = end - start;  // without length, it doesn't tell along what it was measured
  if (line.Norm() <= LengthTolerance) return false;
  const QORMathVector2D before = to - from, now = ends_[1].foot - ends_[0].foot;
  const auto mayHaveTurned = [&] {
    if (before.IsParallel(line)) return !now.IsParallel(along_);
    // Staggered, and as far apart as they were: both have turned. One that has moved alone still has its pitch.
    if (ends_[0].line || ends_[1].line || std::abs(now.Norm() - before.Norm()) >= LengthTolerance) return false;
    const double stagger = std::abs(Cross(Unit(along_), now)), oldStagger = std::abs(Cross(Unit(line), before));
    return std::abs(stagger - oldStagger) > LengthTolerance;
  };
  return mayHaveTurned() && !DoLinesHoldRow(parts_.dimension, Unit(along_));
}

bool MeasuredEnds::IsOutOfSight() const {
  const bool isFree = !QORDrwDimServices::DimensionInASystem(parts_.dimension);
  if (isFree && (parts_.hasNullFlag || along_.Norm() > LengthTolerance)) return false;
  if (isFree && LooksAtReader(0) && LooksAtReader(1)) return true;
  const std::optional<QORMathVector> was = FindFormerWay();
  const bool isAsLong = was && std::abs(was->Norm() - along_.Norm()) < LengthTolerance;
  return was && !isAsLong && was->Norm() > LengthTolerance && Show(*was, planes_.ends[0]).Norm() < LengthTolerance;
}

bool MeasuredEnds::LooksAtReader(int i) const {
  const FacesBeside beside(ends_[i].connector, parts_.GetConfiguration());
  return before_.walls[i] && std::ranges::any_of(beside.faces, [&](const QORFace_var& face) {
           const QORPlane_var plane = face->GetSurface();
           return plane && GetNumber(face) == before_.walls[i] &&
                  plane->GetPlane().GetNormal().IsParallel(beside.view.GetNormal());
         });
}

bool MeasuredEnds::HasLostSide(int i) const {
  const End& end = ends_[i];
  const std::optional<QORMathPoint2D> centre = end.flat.GetCentre();
  const bool hasOnlyCentre = end.IsOutline() || before_.isAtEnd[i];
  if (centre && hasOnlyCentre && centre->DistanceTo(end.foot) < LengthTolerance) return true;
  return before_.sides[i] && !before_.isAtEnd[i] && IsAtEnd(i) == true;
}

bool MeasuredEnds::HasLostLine(int i) const {
  const End& end = ends_[i];
  if (!(before_.squareTo & (i + 1)) || end.line || before_.isCurved[i]) return false;
  if (!end.connector) return false;  // a drawn line is still there: its end drives along an axis
  // Of a whole circle there is the centre then, also where the line was an axis. Any other curve only has ends.
  const bool hasCentre =
      end.record.CurvePoint == apCenter || (end.inSpace.GetGeometryType() == d3Circle && end.flat.IsClosed());
  const QORAnn2DType shown = end.flat.GetGeometryType();
  if (shown > d2Line && !hasCentre) return true;
  // Axes that are seen on end have a distance from their centres, as outlines have from the circles that they became.
  if (end.record.IsOnAxis() && before_.squareTo == bothLines && !ends_[1 - i].line) return false;
  const bool isAlone = shown == d2Point || before_.squareTo == i + 1;
  return isAlone && (along_.Norm() < LengthTolerance || !RunsAsBefore());
}

bool MeasuredEnds::HasLostPoint(int i) const {
  const bool wasPoint = before_.isAtEnd[i] && !before_.isCurved[i];
  if (!ends_[i].line || !wasPoint || before_.squareTo || GetLeaderInSystem(parts_.dimension)) return false;
  return IsMeasuredAsItLies() && !(ends_[1].foot - ends_[0].foot).IsParallel(along_);
}

bool MeasuredEnds::HasLostEnd(int i) const {
  const End& end = ends_[i];
  const QORAnn3DGeoObject* const curve = end.inSpace.GetObject();
  const bool isOnCurve = end.IsAtExtremity() && end.flat.GetGeometryType() > d2Line;
  if (!seen_ || !curve || !isOnCurve || (before_.squareTo & (i + 1))) return false;
  const QORMathPlane &then = seen_->ends[i], &now = planes_.ends[i];
  if (then.GetNormal().IsParallel(now.GetNormal())) return false;
  QORAnn2DGeometry before;
  end.inSpace.ProjectOnPlane(then, before);
  if (!before.GetObject() || before.IsClosed()) return false;
  if (end.flat.IsClosed()) return true;
  const auto isAt = [](const QORMathPoint& point, const QORMathPlane& plane, const QORMathPoint2D& shown) {
    QORMathPoint2D seen;
    plane.Project(point, seen.x, seen.y);
    return seen.DistanceTo(shown) < LengthTolerance;
  };
  const bool isAtStart = end.record.CurvePoint == apExtremity1;
  const QORMathPoint2D shown = isAtStart ? end.flat.GetStartPoint() : end.flat.GetEndPoint();
  const QORMathPoint start = curve->GetStartPoint();
  const QORMathPoint measured = isAt(start, now, shown) ? start : curve->GetEndPoint();
  return !isAt(measured, then, before.GetStartPoint()) && !isAt(measured, then, before.GetEndPoint());
}

bool MeasuredEnds::HasLostTangency(int i) const {
  if (!IsAtTangency(i)) return false;
  const MeasuredSides::Belly now = FindBelly(i), before = CarryBelly(i);
  const bool isAlong = !now.away || !before.away, bendsOtherwise = now.away != before.away;
  // Their number doesn't tell which of them are gone. One that bends alike lies twice as far away as the next.
  const bool isFarAway = std::abs(now.place - before.place) * (std::max(now.count, before.count) + 1) > 1;
  const bool isNext =
      before.count && ((bendsOtherwise && isAlong) || (now.count != before.count && (bendsOtherwise || isFarAway)));
  if (!now.count || isNext) return true;
  const bool doEndsTell = RunsBack(i).has_value();
  return !doEndsTell && FacesBeside(ends_[i].connector, parts_.GetConfiguration()).WereMirrored(before_.towardsEnd[i]);
}

bool MeasuredEnds::HasLostStart(int i) const {
  const End& end = ends_[i];
  const MeasuredLine& before = before_.outlines[i];
  const bool isOnCurve = end.IsAtExtremity() && end.flat.GetGeometryType() > d2Line;
  if (!isOnCurve || before.along.Norm() == 0 || ReturnToOutline(parts_, i + 1, {}).along.Norm() > 0) return false;
  const MeasuredLine now = FindStart(i);
  const FacesBeside beside(end.connector, parts_.GetConfiguration());
  constexpr double clearly = 0.01;  // the kernel is less exact where surfaces graze
  return now.along.Norm() == 0 || (beside.CarryLine(before, now) - now.along).Norm() > clearly;
}

bool MeasuredEnds::NeedsLostEdge(int i) const {
  const End& end = ends_[i];
  if (!end.connector || !QORCntrTopoUtilities::IsShownByOther(end.connector)) return false;
  const bool isAtPlace = end.line ? std::abs(*end.line * along_) > LengthTolerance : end.IsAtExtremity();
  const bool isOtherWall = !end.IsRound() && before_.walls[i] != FindWall(i);
  return isAtPlace || before_.isAtEnd[i] || !RunsAsBefore() || isOtherWall;
}

std::optional<QORMathVector> MeasuredEnds::FindFormerWay(int end) const {
  if (!seen_) return {};
  const StoredPoints old = parts_.GetPoints();
  return Lift(old.points[1] - old.points[0], seen_->ends[end]);
}

bool MeasuredEnds::RunsAsBefore() const {
  const std::optional<QORMathVector> was = FindFormerWay();
  if (!was) return true;
  const bool wasZero = was->Norm() < LengthTolerance, isZero = along_.Norm() < LengthTolerance;
  return wasZero == isZero && was->IsParallel(Lift(along_, planes_.ends[0]));
}

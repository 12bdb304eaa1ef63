/*
 * Keeps a segment as its two end points and derives length, line and projection from them on
 * request. Its sense runs from start_ to end_, and trimming keeps that sense. Ends that coincide
 * within the length tolerance are reported but not refused, so callers can still meet a segment
 * without a usable direction.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine.h"

#include "host/drawing/view.h"
#include "host/modeler/factory.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"

static void ReportPoint(const QORAnnLine& line) {
  if (line.IsPoint()) AnnReport("Line avec points identiques : erreur");
}

QORAnnLine::QORAnnLine(const QORMathPoint& start, const QORMathPoint& end, const QORAnnConfiguration& configuration)
    : QORAnn3DGeoObject(configuration), start_(start), end_(end) {
  ReportPoint(*this);
}

QORAnnLine::QORAnnLine(const QORLine_var& line, const QORAnnConfiguration& configuration)
    : QORAnn3DGeoObject(configuration) {
  // A null line leaves both ends as they were default-constructed.
  if (line) {
    start_ = line->EvalPoint(line->GetLimits().GetLow());
    end_ = line->EvalPoint(line->GetLimits().GetHigh());
  }
  ReportPoint(*this);
}

QORAnnLine::QORAnnLine(const QORAnnLine2D& line, const QORIView_var& view, const QORAnnConfiguration& configuration)
    : QORAnn3DGeoObject(configuration) {
  if (!view) return;
  const QORDrwCoordConverter converter(view);
  converter.ViewToSpace(line.GetStartPoint(0).AsPoint(), start_);
  converter.ViewToSpace(line.GetEndPoint(0).AsPoint(), end_);
  ReportPoint(*this);
}

unsigned char QORAnnLine::IsPoint() const { return start_.DistanceTo(end_) <= GetAnnTolerance(AnnLength); }

QORMathLine QORAnnLine::AsLine() const {
  ReportPoint(*this);
  return {start_, end_};
}

HRESULT QORAnnLine::ApplyTransformation(const QORMathTransformation& t) {
  start_ = t * start_;
  end_ = t * end_;
  return S_OK;
}

// Only -1 swaps the ends; any other value leaves the line as it is and still succeeds.
HRESULT QORAnnLine::SetOrientation(short orientation) {
  if (orientation == -1) std::swap(start_, end_);
  return S_OK;
}

unsigned char QORAnnLine::IsIncluded(const QORMathPlane& plane) const { return AreIncluded({start_, end_}, plane); }

// The result is allocated here and handed over as a raw pointer. A line that shrinks to a point in
// the plane comes out as a point, at the projection of its start.
HRESULT QORAnnLine::ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeoObject*& projection) const {
  QORMathPoint2D start, end;
  plane.Project(start_, start.x, start.y);
  plane.Project(end_, end.x, end.y);
  // The norm of the cross product is the sine of the angle to the normal, near 0 when the view
  // looks along the line.
  const bool isSeenAlong = Cross(GetDirection(), plane.GetNormal()).Norm() < GetAnnTolerance(AnnAngular);
  if (isSeenAlong || start.DistanceTo(end) < GetAnnTolerance(AnnLength))
    projection = new QORAnnPoint2D(start, Configuration());
  else
    projection = new QORAnnLine2D(start, end, Configuration());
  return S_OK;
}

HRESULT QORAnnLine::GetLength(double& length) const {
  length = start_.DistanceTo(end_);
  return S_OK;
}

// Trims the segment to the part between two points on it, given in either order. Both points must
// lie on the line, and within the segment or close to one of its ends, or it fails with nothing
// changed.
HRESULT QORAnnLine::InnerRelimitation(const QORMathPoint& first, const QORMathPoint& second, int) {
  const double tolerance = GetAnnTolerance(AnnLength);
  if (start_ == end_) return E_FAIL;
  const QORMathLine line = AsLine();
  // The product is positive when both ends lie on the same side of the foot. On a line from 0 to
  // 10, a foot at 12 gives (-12) * (-2) = 24, outside; one at 4 gives (-4) * 6 = -24, inside.
  const auto isOutside = [this](const QORMathPoint& foot) { return (start_ - foot) * (end_ - foot) > 0; };

  const QORMathPoint feet[] = {line.Project(first), line.Project(second)};
  if (feet[0].DistanceTo(first) > tolerance || feet[1].DistanceTo(second) > tolerance) return E_FAIL;
  for (const QORMathPoint& foot : feet)
    if (isOutside(foot) && foot.DistanceTo(start_) > tolerance && foot.DistanceTo(end_) > tolerance) return E_FAIL;

  // The line keeps its sense, and an end that a point barely misses.
  const bool isForward = (end_ - start_) * (feet[1] - feet[0]) > 0;
  // On a line from 0 to 10, points at 8 and 3 run backwards, so the start becomes 3 and the end 8.
  const QORMathPoint start = feet[isForward ? 0 : 1], end = feet[isForward ? 1 : 0];
  // Both tests come before either end moves, because isOutside reads start_ and end_.
  const bool movesStart = !isOutside(start), movesEnd = !isOutside(end);
  if (movesStart) start_ = start;
  if (movesEnd) end_ = end;
  return S_OK;
}

HRESULT QORAnnLine::CreateGeometry(const QORGeoFactory_var& factory, QORGeometry_var& geometry) const {
  geometry = factory->CreateLine(start_, end_);
  return S_OK;
}

/*
 * Holds a 3D segment as two end points and moves, reorients, cuts, measures and projects it for
 * dimensioning. The ends are the whole geometric state, so methods that change the segment rewrite
 * start_ and end_ in place. Coinciding ends are reported, not refused, so callers must test
 * IsPoint() where a direction matters. ProjectOnPlane() leads to the 2D classes, and the
 * constructor taking a QORAnnLine2D with a view leads back.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine.h"

#include "host/drawing/view.h"
#include "host/modeler/factory.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/Segment.h"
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
  if (line) {
    start_ = line->EvalPoint(line->GetLimits().GetLow());
    end_ = line->EvalPoint(line->GetLimits().GetHigh());
  }
  ReportPoint(*this);
}

QORAnnLine::QORAnnLine(const QORAnnLine2D& line, const QORIView_var& view, const QORAnnConfiguration& configuration)
    : QORAnn3DGeoObject(configuration) {
  // Without a view nothing can be converted to space, so the ends keep their default values and no
  // report is made.
  if (!view) return;
  const QORDrwCoordConverter converter(view);
  converter.ViewToSpace(line.GetStartPoint().AsPoint(), start_);
  converter.ViewToSpace(line.GetEndPoint().AsPoint(), end_);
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

HRESULT QORAnnLine::SetOrientation(short orientation) {
  if (orientation == -1) std::swap(start_, end_);
  return S_OK;
}

unsigned char QORAnnLine::IsIncluded(const QORMathPlane& plane) const { return AreIncluded({start_, end_}, plane); }

HRESULT QORAnnLine::ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeoObject*& projection) const {
  const QORMathPoint2D start = ToView(start_, plane), end = ToView(end_, plane);
  // The cross product shrinks towards zero as the segment lines up with the plane normal. Such a
  // segment is seen end-on and becomes a 2D point, as does one whose projected ends nearly meet.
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

HRESULT QORAnnLine::InnerRelimitation(const QORMathPoint& first, const QORMathPoint& second, int) {
  if (start_ == end_) return E_FAIL;
  const QORMathLine line = AsLine();
  // Both points must lie on the carrier line within tolerance; projecting them alone would accept
  // a point however far off.
  if (std::max(line.DistanceTo(first), line.DistanceTo(second)) > GetAnnTolerance(AnnLength)) return E_FAIL;
  return AnnCutSegment(start_, end_, line.Project(first), line.Project(second)) ? S_OK : E_FAIL;
}

HRESULT QORAnnLine::CreateGeometry(const QORGeoFactory_var& factory, QORGeometry_var& geometry) const {
  geometry = factory->CreateLine(start_, end_);
  return S_OK;
}

/*
 * Reads the axis of a cylindrical or conical face as a 3D line, and tests whether such an axis
 * lies in the plane of a section drawn as a profile in a sketch. The test takes its axis from the
 * first function, so a face that is neither cylinder nor cone answers 0 in both.
 */
#include <cmath>

#include "host/drawing/elements_2d.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

int QORAnnMathServices::GetAxisLine(const QORCell_var& face, QORAnnLine& axis,
                                    const QORAnnConfiguration& configuration) {
  const QORAnnSurfEval surface(face, QORAnnSurfEval::Recognised, configuration);
  const auto setAxis = [&](const QORElementarySurface_var& round, double share) {
    const QORMathAxis own = round->GetAxis();
    const QORSurLimits limits = round->GetLimits();
    // V is scaled by the cosine of a cone's angle to get the way along the axis: at 60 degrees, V
    // = 10 lands 5 from the origin. A cylinder takes V as it is.
    const auto at = [&](double v) { return own.GetOrigin() + v * share * own.GetThirdDirection(); };
    axis = QORAnnLine(at(limits.GetLow().GetV()), at(limits.GetHigh().GetV()), configuration);
    return 1;
  };
  if (const QORCylinder_var cylinder = surface.AsCylinder()) return setAxis(cylinder, 1);
  if (const QORCone_var cone = surface.AsCone()) return setAxis(cone, std::cos(cone->GetAngle()));
  return 0;
}

int QORAnnMathServices::IsAxisInSectionPlane(const QORCell_var& face, const QORI2DCurve_var& profile,
                                             const QORAnnConfiguration& configuration,
                                             const QORMathTransformation* transformation) {
  const IDMCurve2D_var curve = profile;
  const QORISketchElement_var element = profile;
  const QORISketch_var sketch = element ? element->GetSketch() : QORISketch_var();
  QORAnnLine axis(configuration);
  double start[2], end[2];
  if (!face || !curve || !sketch || FAILED(curve->GetEndPoints(start, end)) || !GetAxisLine(face, axis, configuration))
    return 0;

  QORMathPlane drawn;
  sketch->GetAbsolutePlane(drawn);
  const QORMathPoint first = drawn.EvalPoint(start[0], start[1]), second = drawn.EvalPoint(end[0], end[1]);
  // The plane stands upright on the sketch through the chord of the profile, so a curved profile
  // counts by its two ends alone.
  QORMathPlane section(first, second - first, drawn.GetNormal());
  // The axis is in the face's own coordinates, so the plane is brought there by the inverse.
  if (transformation) section = transformation->Inverse() * section;
  // Once the axis runs parallel to the plane, the distance of one of its points decides for the
  // whole line.
  return std::abs(axis.GetDirection() * section.GetNormal()) < 100 * GetAnnTolerance(AnnAngular) &&
         Distance(axis.GetStartPoint(), section) < GetAnnTolerance(AnnLength);
}

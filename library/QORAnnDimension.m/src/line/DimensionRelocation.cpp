// Moves the line of a dimension by a motion: its position becomes a point of the moved line, and a build does the rest.
#include "host/math/finite.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimLineMover.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

namespace {

// Curved lengths, slopes and angles of cones stay where they are.
bool IsMovable(int type) {
  return (type >= DrwDimDistance && type <= DrwDimLength) || (type >= DrwDimAngle && type <= DrwDimDiameterEdge) ||
         type == DrwDimChamfer || (type >= DrwDimFillet && type <= DrwDimDistanceMin);
}

}  // namespace

void KeepOverrunOfDiameter(const QORIDrwDimDimensionLine_var& line, QORMathVector2D before, QORMathVector2D after) {
  const int side = line->GetOverrunSide();
  QORAnnMathServices::AnnOrientVector(before);
  if (side != 2) before = -before;
  if (before * after < 0) after = -after;
  if (QORAnnMathServices::AnnOrientVector(after) != QORAnnMathServices::AnnOrientVector(before))
    line->SetOverrunSide(GetOtherEnd(side));
}

void QORDrwDimDimensionMdl::RelocateDimensionLine(const double* motion, int rebuild) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimDimensionLine_var line = dimension ? dimension->GetDimensionLine() : QORIDrwDimDimensionLine_var();
  const QORIDrwDimExtensionLine_var extension =
      dimension ? dimension->GetExtensionLine() : QORIDrwDimExtensionLine_var();
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  const int type = dimension ? dimension->GetDimensionType() : static_cast<int>(DrwDimNoType);
  if (line && extension && value && IsMovable(type)) {
    QORMathPoint2D start, end, centre, unused;
    line->GetDimLinePoints(&start.x, &end.x, &centre.x);
    if (IsOnCircle(type)) extension->GetExtLinePoints(&unused.x, &unused.x, &centre.x);
    QORDrwDimLineMover mover(start, end, centre);
    if (motion) {
      if (IsOnCircle(type))
        mover.Rotate(motion[0]);
      else if (type == DrwDimAngle)
        mover.MoveCircular(QORMathVector2D(motion));
      else
        mover.MoveLinear(QORMathVector2D(motion));
      if (!AreFinite(mover.GetFirstPoint(), mover.GetSecondPoint())) return;
    }
    // Around a circle it stays as far from the centre as it was, or the line would turn when the circle moves.
    QORMathPoint2D position = mover.GetFirstPoint();
    if (IsOnCircle(type)) {
      QORIDrwAnnotation_var(dimension)->GetPosition(position.x, position.y);
      if (motion) position = position.Rotated(centre, motion[0] * QORDegreeToRadian);
    }
    if (type == DrwDimDiameter)
      KeepOverrunOfDiameter(line, end - start, mover.GetSecondPoint() - mover.GetFirstPoint());
    value->SetPosition(&position.x);
  }
  if (rebuild) Build(DrwOriginOwnGeometry);
}

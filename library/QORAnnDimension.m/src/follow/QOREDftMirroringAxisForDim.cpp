/*
 * Moves the centre about which a dimension's value is mirrored onto its dimension line, leaving
 * the two axes as the base class gives them. On a straight line the centre is projected; for an
 * angle it is shifted along the ray from the vertex.
 */
#include "host/drawing/records.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/QOREDftMirroringAxis.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"

// The value of a dimension is mirrored about the place on the dimension line where it belongs.
class QOREDftMirroringAxisForDim : public QOREDftMirroringAxis {
  QOR_CLASS(QOREDftMirroringAxisForDim, QOREDftMirroringAxis, QORCodeExtension, "DrwDimension")

 public:
  HRESULT GetMirroringAxes(double axis1[4], double axis2[4], QORMathPoint2D& centre) override {
    const HRESULT result = QOREDftMirroringAxis::GetMirroringAxes(axis1, axis2, centre);
    if (FAILED(result)) return result;
    const QORIDrwDimDimension_var dimension = GetImpl();
    const QORIDrwDimDimensionLine_var line = dimension ? dimension->GetDimensionLine() : QORIDrwDimDimensionLine_var();
    if (!line) return E_FAIL;
    QORMathPoint2D start, end, vertex;
    line->GetDimLinePoints(&start.x, &end.x, &vertex.x);
    const bool isAngle = dimension->GetDimensionType() == DrwDimAngle;
    const QORMathPoint2D &from = isAngle ? vertex : start, &to = isAngle ? centre : end;
    // Points this close give no direction for a line, so the base class's centre stands.
    if (from.DistanceTo(to) < GetDrwTolerance(DrwLength)) return result;
    const QORMathLine2D support(from, to);
    // With the vertex at (0, 0), the start at (5, 0) and the centre at (6, 8), the radius is 5 and
    // the centre becomes (3, 4).
    centre = support.EvalPoint(isAngle ? vertex.DistanceTo(start) : support.Project(centre));
    return result;
  }
};
QOR_TIE(QOREDftMirroringAxisForDim, QORIDftMirroringAxis)

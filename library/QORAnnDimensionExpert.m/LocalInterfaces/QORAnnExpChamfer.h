// Chamfers: a bevel and one or both of the edges beside it.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"

// ChfRepByLengths (unless set otherwise): the length of the bevel along the first edge, between extension lines.
// ChfRepTwo: a line that ends on the bevel; its values are those of the constraint.
class QORAnnExpChamfer : public QORAnnExpert {
 public:
  explicit QORAnnExpChamfer(const QORAnnRequest& request);
  HRESULT SetChamferRepType(QORDrwDimChfRepType type) override;

 protected:
  HRESULT CheckLocalRules() override;
  HRESULT DispatchOperator3D2D() override;
  HRESULT CheckLocal2DRules() override;
  HRESULT DispatchDimCase() override;
  HRESULT ComputeValue() override { return S_OK; }

 private:
  void TellPicksWhereTheyMeet();
  std::optional<QORMathPoint2D> FindBevelEnd(int edge) const;
  HRESULT MeasureBevel(const QORMathPoint2D ends[2], const QORMathDirection2D& along,
                       const QORMathDirection2D& extension);
  HRESULT PointAtBevel(const QORMathPoint2D ends[2], const QORMathLine2D& otherEdge);

  QORDrwDimChfRepType representation_ = ChfRepByLengths;
};

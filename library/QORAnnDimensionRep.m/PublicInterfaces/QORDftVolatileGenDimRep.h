// A dimension that a part offers by one of its constraints, for a view that is to show it.
#pragma once

#include <optional>

#include "host/drawing/constraints.h"
#include "host/drawing/generated_dimension.h"
#include "interfaces/dimension.h"

// The solver of the part computes it, so nothing can be said about how it measures or in which sector it lies.
class QORDftVolatileGenDimRep : public QORImplements<QORIDrwDimRepresentation> {
  QOR_CLASS(QORDftVolatileGenDimRep, QORIDrwDimRepresentation, QORImplementation)

 public:
  // The element tells where the dimension comes from (QORIDftGenDimInfo). Without a view it is the one that the element
  // stands in. E_FAIL: they are no such pair.
  static HRESULT CreateRepresentation(const QORBaseUnknown_var& element, const QORBaseUnknown_var& constraint,
                                      QORIDrwDimRepresentation_var& representation, const QORIView_var& view);

  HRESULT SetCreationData(const QORMathPoint2D* position, int measuring, int representation,
                          const QORMathPoint2D* direction, QORAnnLimitingPoints* limits, double offset) override;
  HRESULT SetPositioning(int mode, int domain, double offset) override;
  HRESULT GetPositioning(int& mode, int& domain, double& offset) override;
  HRESULT ComputeDescription(QORAnnDescription& description, QORDrwDimBuildOrigin origin) override;
  HRESULT GetViewPlane(QORMathPlane& plane) override;
  HRESULT GetSupport(QORISpecObject_var& support, QORISpecObject_var& second) override;

  // E_UNEXPECTED, all of them.
  HRESULT SetAngleCreationMode(int) override { return Refuse(); }
  HRESULT SetAngle(double) override { return Refuse(); }
  HRESULT SetMeasuringParameter(double) override { return Refuse(); }

 private:
  QORDftVolatileGenDimRep(const QORIDftGenDimInfo_var& info, const QORIDimCst_var& constraint, const QORIView_var& view)
      : info_(info), constraint_(constraint), view_(view) {}
  static HRESULT Refuse();

  QORIDftGenDimInfo_var info_;
  QORIDimCst_var constraint_;
  QORIView_var view_;
  std::optional<QORMathPoint2D> position_;  // through which the dimension line passes
  int mode_ = DimPosNone, domain_ = DimPosDomain2;
  double offset_ = 5;
  bool isPositioned_ = false;
};

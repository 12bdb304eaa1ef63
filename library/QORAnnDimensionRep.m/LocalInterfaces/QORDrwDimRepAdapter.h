// What dimensions are computed from that nobody picked: the elements that something else joins. A representation knows
// its view and its elements; this base has an expert compute the dimension on them.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "interfaces/dimension.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"

class QORDrwDimRepAdapter : public QORImplements<QORIDrwDimRepresentation> {
 public:
  HRESULT SetCreationData(const QORMathPoint2D* position, int measuring, int representation,
                          const QORMathPoint2D* direction, QORAnnLimitingPoints* limits, double offset) override;
  HRESULT SetPositioning(int mode, int domain, double offset) override;
  HRESULT GetPositioning(int& mode, int& domain, double& offset) override;
  HRESULT SetAngleCreationMode(int sector) override;
  HRESULT SetAngle(double degrees) override;
  HRESULT ComputeDescription(QORAnnDescription& description, QORDrwDimBuildOrigin origin) override;
  HRESULT SetMeasuringParameter(double value) override;
  HRESULT GetViewPlane(QORMathPlane& plane) override;

 protected:
  using Elements = std::vector<std::unique_ptr<QORAnnAnnotable>>;

  // How the dimension is to be measured.
  struct Wanted {
    QORDrwDimMeasuringMode measuring = DrwDimNoMeasure;
    QORDrwDimRepresentationMode representation = DrwDimNoRep;
    QORMathVector2D direction;
    double value = 0;
  };

  virtual QORIView_var GetView() = 0;  // null: it is in none
  virtual HRESULT GetParents(const QORAnnDescription& description, const Wanted& wanted, Elements& elements) = 0;
  virtual HRESULT ComputePositioning(QORDrwDimType kind, QORAnnPlacing& placing) = 0;  // where nobody has told one
  virtual HRESULT CompleteDescription(QORAnnDescription& description) = 0;
  virtual bool HasUnavailableParent() = 0;
  virtual void AfterCompute(const QORAnnExpert& expert, QORDrwDimType kind, const Wanted& wanted) = 0;

 private:
  void Position();

  Wanted wanted_;
  QORDrwDimType kind_ = DrwDimNoType;       // of the dimension that was computed last
  std::optional<QORMathPoint2D> position_;  // through which the dimension line passes
  std::optional<QORAnnLimitingPoints> limits_;
  int sector_ = DrwDimNoSector;
  double degrees_ = 0;
  QORAnnPlacing placing_{{}, 5.0, DimPosDomain2, DimPosNone};
  bool isPositioned_ = false;
};

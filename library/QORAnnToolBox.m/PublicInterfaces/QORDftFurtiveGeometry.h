// Lines and circles of a view that live in memory only. They answer the interfaces of 2D curves like the elements of a
// drawing, so whatever expects such an element can be handed one. Coordinates of the view, angles in radians.
#pragma once

#include <optional>

#include "host/drawing/elements_2d.h"
#include "host/runtime/text.h"

class QORDftFurtiveGeometry : public QORImplements<IDMCurve2D> {
  QOR_CLASS(QORDftFurtiveGeometry, QORBaseUnknown, QORImplementation)
 public:
  // Two graphic properties, 1 to 63 and 1 to 55. Others are refused with E_UNEXPECTED.
  HRESULT GetGraphProp(unsigned& first, unsigned& second) const;
  HRESULT SetGraphProp(unsigned first, unsigned second);
  HRESULT GetName(char16_t** name) const;  // new[], released by the caller; E_FAIL and null: it has none
  HRESULT SetName(const char16_t* name);

 protected:
  QORDftFurtiveGeometry() = default;

 private:
  unsigned first_ = 1, second_ = 1;
  std::optional<QORUnicodeString> name_;
};

// A segment. Its parameter runs from 0 at the start to 1 at the end, and lengths don't go beyond them. Its box is the
// two ends as they are. Without a length it has no places: questions about them leave the outputs untouched.
class QORDftFurtiveLine : public QORDftFurtiveGeometry, public QORImplements<IDMLine2D> {
  QOR_CLASS(QORDftFurtiveLine, QORDftFurtiveGeometry, QORImplementation)
 public:
  // The delegate shows the line: it answers QORI2DGeoVisu for it. The line keeps a reference on it.
  QORDftFurtiveLine(const QORMathPoint2D& start, const QORMathPoint2D& end, QORBaseUnknown* delegate = nullptr);
  QORDftFurtiveLine(const double* start, const double* end, QORBaseUnknown* delegate = nullptr)
      : QORDftFurtiveLine(QORMathPoint2D(start), QORMathPoint2D(end), delegate) {}
  ~QORDftFurtiveLine() override;

  HRESULT GetLinePoints(double* start, double* end) const;
  HRESULT SetLinePoints(const QORMathPoint2D& start, const QORMathPoint2D& end);

  HRESULT GetLineData(double* origin, double* unitDirection) override;

  QOR_CURVE_OVERRIDES

 private:
  QORMathVector2D Direction() const;  // of length 1

  QORMathPoint2D start_, end_;
  QORBaseUnknown_var delegate_;
};

// A circle, or an arc that runs counter-clockwise from one angle to the other. Equal angles stand for a whole circle,
// though its box and its lengths are those of an empty arc.
//
// The parameter is the angle. An arc that starts below 0 has its limits a turn later, while the parameter at a point
// always lies in [0, 2π). The derivatives are those of the graph y(x), each as the direction (1, derivative), and not
// finite where the circle runs upwards. Continuity and form: E_NOTIMPL.
class QORDftFurtiveCircle : public QORDftFurtiveGeometry, public QORImplements<IDMCircle2D> {
  QOR_CLASS(QORDftFurtiveCircle, QORDftFurtiveGeometry, QORImplementation)
 public:
  QORDftFurtiveCircle(const double* centre, double radius, double startAngle, double endAngle)
      : centre_(centre), radius_(radius), startAngle_(startAngle), endAngle_(endAngle) {}

  HRESULT GetCirclePoints(double* centre, double& radius, double& startAngle, double& endAngle) const;  // as given

  HRESULT GetCircleData(double* centre, double* radius) override;

  QOR_CURVE_OVERRIDES

 private:
  QORMathPoint2D At(double radians) const;
  double Clamp(double radians) const;  // to the arc

  QORMathPoint2D centre_;
  double radius_, startAngle_, endAngle_;
};

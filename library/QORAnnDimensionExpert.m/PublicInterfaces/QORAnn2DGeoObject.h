// The common base of the wrappers of 2D geometry, in view coordinates (millimetres).
#pragma once

#include "host/math/math2d.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnGeoObject.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSharedContainer.h"

class QORAnnCircle2D;
class QORAnnPoint2D;
class QORPCurve;
using QORPCurve_var = QORVar<QORPCurve>;

// Points and directions behind pointers are two doubles, several points follow each other. A direction may have any
// length unless an operation says otherwise.
class QORAnn2DGeoObject : public QORAnnGeoObject {
  QOR_PLAIN_CLASS(QORAnn2DGeoObject, QORAnnGeoObject)
 public:
  explicit QORAnn2DGeoObject(const QORAnnConfiguration& configuration);
  QORAnn2DGeoObject(const QORAnn2DGeoObject& other);
  QORAnn2DGeoObject& operator=(const QORAnn2DGeoObject&) = default;
  ~QORAnn2DGeoObject() override;

  virtual HRESULT GetLength(double& length) const;  // 0 unless the kind has one

  // Cuts the element back to what lies between two of its points. Of a complete circle or ellipse mode 1 keeps the
  // shorter side, mode 2 the longer one. E_FAIL, and nothing changes, when that can't be done.
  virtual HRESULT InnerRelimitation(const QORMathPoint2D& first, const QORMathPoint2D& second, int mode);

  // The element as a curve of the modeler, for reading: it belongs to the wrapper.
  virtual HRESULT GetProjectedPCurve(QORPCurve_var& curve) const;

  // With inside, a closed curve answers two distinct points right beside its joint.
  virtual QORAnnPoint2D GetStartPoint(unsigned char inside = 0) const = 0;
  virtual QORAnnPoint2D GetEndPoint(unsigned char inside = 0) const = 0;
  virtual unsigned char IsClosed() const;  // the ends are the same point

  // The next four do not apply to points, the last two not to lines, the last one not to circles either. To ask all the
  // same is reported as a mistake of the caller, and answers 0, E_FAIL or null.
  virtual unsigned char IsOffsetable() const;
  virtual HRESULT GetExtremitiesNormals(QORMathVector2D& atStart, QORMathVector2D& atEnd) const;
  // The two points that lie farthest apart along the direction, the one with the smaller x first (the smaller y for a
  // vertical direction). Of an arc on one side of its centre, either may be the first.
  virtual HRESULT GetTheTwoExtremums(const QORMathDirection2D& direction, QORMathPoint2D& first,
                                     QORMathPoint2D& second) const;
  // The circle that fits the element best where it is nearest to the point. New, the caller deletes it; null where the
  // element is straight.
  virtual QORAnnCircle2D* GetLocalCircle(const QORMathPoint2D& at) const;

  // Where a dimension that measures along the direction hangs on the element. The first form finds the place for a pick
  // and notes it in the record, the second finds it again from the record. The kinds with a line of their own
  // (DrwDimLength, radius and diameter of edges, tangents and tori) get two points; DrwDimDistanceMin gets none. The
  // pick may be null.
  virtual HRESULT GetAnchorPoint(QORDrwDimType type, const double* pick, const double* direction, double* anchor,
                                 QORAnnAssociativity& record) const = 0;
  virtual HRESULT GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction,
                                 double* anchor) const = 0;
  // All such places with their records. Both arrays are new[], the caller releases them; null when there is none.
  virtual HRESULT GetListOfAnchorPoint(QORDrwDimType type, const double* direction, int& count, double*& points,
                                       QORAnnAssociativity*& records) const = 0;

  // The characteristic point that the record names, or that lies at the given place: the centre of a conic, the end of
  // an arc or curve.
  virtual HRESULT GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const = 0;
  virtual HRESULT GetCarPoint(const QORMathPoint2D& near, QORMathPoint2D& point) const = 0;

  // How a dimension keeps its place while the element changes. GetPositioningData turns a place into a value: in domain
  // 0 it lies over the element, from -1 at one end to 1 at the other; in domain 1 it is a distance along the direction
  // from an anchor point or from the outline. GetRefPoint turns the value back into a place on the line through the
  // point along the vector.
  virtual HRESULT GetRefPoint(QORDrwDimType type, const double* point, const double* vector, double value,
                              QORDimPositioningDomain domain, QORAnnAssociativity& record, double* place) const = 0;
  virtual HRESULT GetPositioningData(QORDrwDimType type, const double* point, const double* direction,
                                     QORAnnAssociativity& record, double& value,
                                     QORDimPositioningDomain& domain) const = 0;

  virtual double DistanceWithPoint(const QORMathPoint2D& point) const = 0;
  // S_OK: the foot lies on the element; S_FALSE: an end is the nearest place. The derivatives may be null.
  virtual HRESULT ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction, QORMathPoint2D& projected,
                               double& distance, QORMathVector2D* firstDerivative,
                               QORMathVector2D* secondDerivative) const = 0;
  virtual HRESULT ReverseDirection();  // E_NOTIMPL unless the kind can

 protected:
  static QORAnnSharedContainer _GeoFactory;  // of the modeler curves that the wrappers own

 private:
  static int AtExit();
};

// Declares what each kind answers in its own way: where dimensions hang on it and how they keep their place.
#define QOR_PLACING_OVERRIDES                                                                                      \
  HRESULT GetAnchorPoint(QORDrwDimType type, const double* pick, const double* direction, double* anchor,          \
                         QORAnnAssociativity& record) const override;                                              \
  HRESULT GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction, double* anchor) \
      const override;                                                                                              \
  HRESULT GetListOfAnchorPoint(QORDrwDimType type, const double* direction, int& count, double*& points,           \
                               QORAnnAssociativity*& records) const override;                                      \
  HRESULT GetRefPoint(QORDrwDimType type, const double* point, const double* vector, double value,                 \
                      QORDimPositioningDomain domain, QORAnnAssociativity& record, double* place) const override;  \
  HRESULT GetPositioningData(QORDrwDimType type, const double* point, const double* direction,                     \
                             QORAnnAssociativity& record, double& value, QORDimPositioningDomain& domain)          \
      const override;

// A computed dimension, as experts hand it over: what it measures, and where its lines run. Points are view
// coordinates, angles radians.
#pragma once

#include <optional>
#include <vector>

#include "host/legacy/dimension_records.h"
#include "host/math/math3d.h"
#include "host/runtime/text.h"
#include "host/standard/enums.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"

// Where the arc of an angle was put. It stays at its distance from a vertex that one of the lines reaches. But lines
// that are almost parallel meet far away, and somewhere else as soon as one of them turns a little: then the arc stays
// where it crosses the line.
struct QORAnnArcPlace {
  double radius = 0;  // 0: no line reached the vertex
  int end = 0;        // 1 and 2: start and end of the first line, 3 and 4: of the second one. 0: it wasn't put anywhere
  double distance = 0;  // of the crossing from there, in the direction of the line
};

// How the dimension is drawn. Who computes or changes a dimension writes these directly; a new type sets them anew.
struct QORAnnDescriptionCodes {
  QORMathVector2D measuringDirection;           // of measuring mode 4
  int representationMode = DrwDimProjectedRep;  // QORDrwDimRepresentationMode
  int representation = -1;                      // how radii, chamfers and slopes are drawn
  int lineMode = LegacyWholeLine;               // LegacyLineMode
  int valueKind = 2;                            // 3 for radius, diameter and fillet
  int lineCode1 = 5, lineCode2 = 6;
  int extLine1 = LegacyShown, extLine2 = LegacyShown;  // an expert hides one that would fall on the measured line
  double geometryReals[3] = {};
  int slope = 0;
  int extLineSide = 2;
  int keepsOrder = 1;  // 0: the second selection is the first element of the drawn dimension
  int chamferValue = 3;
  int dimensionMode = DrwDimClassical;  // QORDrwDimMode
  int oneSymbol = 0;                    // of a diameter
  int lineSideMode = -1;                // 1: lengths take extLineSide
  QORAnnArcPlace arcPlace;              // of an angle
};

class QORAnnDescription : public QORAnnDescriptionCodes {
 public:
  QORAnnDescription(QORDrwDimType type, const QORAnnConfiguration& configuration);
  // Old points are taken over only when there are some. A copy starts without having been turned round.
  QORAnnDescription(const QORAnnDescription& other);
  QORAnnDescription& operator=(const QORAnnDescription& other);
  virtual ~QORAnnDescription() = default;

  // Everything as in a new description of that type, but for old points, text value and configuration.
  void SetMode(QORDrwDimType type);
  QORDrwDimType GetMode() const { return type_; }
  const QORAnnConfiguration& GetConfiguration() const { return configuration_; }
  void SetConfiguration(const QORAnnConfiguration& configuration) { configuration_ = configuration; }

  // The ends and the centre of the dimension line, the feet of the extension lines, and the centres of extension lines
  // that are arcs; the second of these is the centre of a measured circle.
  void SetPoints(const QORMathPoint2D& pt1LDC, const QORMathPoint2D& pt2LDC, const QORMathPoint2D& ptLDCC,
                 const QORMathPoint2D& pt1LDR, const QORMathPoint2D& pt2LDR, const QORMathPoint2D& pt1LRC,
                 const QORMathPoint2D& pt2LRC);
  void GetPoints(QORMathPoint2D& pt1LDC, QORMathPoint2D& pt2LDC, QORMathPoint2D& ptLDCC, QORMathPoint2D& pt1LDR,
                 QORMathPoint2D& pt2LDR, QORMathPoint2D& pt1LRC, QORMathPoint2D& pt2LRC) const;
  // The same in that order, as 14 numbers or as seven pairs. A null array is a fatal error.
  void SetPoints(double* points);
  void GetPoints(double* points) const;
  void GetPoints(double* pt1LDC, double* pt2LDC, double* ptLDCC, double* pt1LDR, double* pt2LDR, double* pt1LRC,
                 double* pt2LRC) const;
  QORMathPoint2D& Pt1LDC() { return points_[0]; }
  QORMathPoint2D& Pt2LDC() { return points_[1]; }
  QORMathPoint2D& PtLDCC() { return points_[2]; }
  QORMathPoint2D& Pt1LDR() { return points_[3]; }
  QORMathPoint2D& Pt2LDR() { return points_[4]; }
  QORMathPoint2D& Pt1LRC() { return points_[5]; }
  QORMathPoint2D& Pt2LRC() { return points_[6]; }
  const QORMathPoint2D& Pt1LDC() const { return points_[0]; }
  const QORMathPoint2D& Pt2LDC() const { return points_[1]; }
  const QORMathPoint2D& PtLDCC() const { return points_[2]; }
  const QORMathPoint2D& Pt1LDR() const { return points_[3]; }
  const QORMathPoint2D& Pt2LDR() const { return points_[4]; }
  const QORMathPoint2D& Pt1LRC() const { return points_[5]; }
  const QORMathPoint2D& Pt2LRC() const { return points_[6]; }
  // Where the dimension was before it is computed anew: six points, 12 numbers.
  void SetOldPoints(const double* points);
  void GetOldPoints(double* points) const;

  // A chamfer has two values.
  virtual void SetValue(double* const values);
  virtual void SetValue(double value) { values_[0] = value; }
  virtual void GetValue(double* const values) const;
  virtual double GetValue() const { return values_[0]; }
  HRESULT SetStringValue(const QORUnicodeString& text);
  HRESULT GetStringValue(QORUnicodeString& text) const;  // S_FALSE, and the text untouched: the value is a number

  void SetChamferRepType(QORDrwDimChfRepType type);
  // The measured curve, as the legacy engine draws it; copied. No points: none.
  void SetInfoYqCurve(const double* points, int count, const double* parameters3);
  void GetInfoYqCurve(double*& points, int& count, double*& parameters3);  // borrowed; null when there are none

  // Moves the dimension line so that it passes through the point: straight lines along their extension lines, angles by
  // their radius, radii and diameters by turning about the centre. E_FAIL, and nothing moves: a curved length, or a
  // line without direction.
  HRESULT MoveDimensionLine(const QORMathPoint2D& point);

  // The dimension as the legacy engine wants it. Half an angle may be turned round for it. Throws QORAnnError when the
  // points or the value can't be drawn.
  void GetYqDescriptions(YqDimActions&, YqDimHead&, YqDimSel&, YqDimVal&, YqDimGeo&, YqDimVisu&);

 private:
  HRESULT MoveArc(const QORMathPoint2D& point);
  void TurnAboutCircle(const QORMathPoint2D& point);
  HRESULT MoveStraightLine(const QORMathPoint2D& point);
  void TurnHalfAngle(YqDimSel& sel);
  void SetKind(YqDimHead& head, YqDimVal& val, YqDimGeo& geo) const;
  void CheckValues(const YqDimVal& val) const;
  void OrientDimLine(const YqDimHead& head, YqDimSel& sel, YqDimGeo& geo);
  void OrientExtLines(const YqDimHead& head, YqDimGeo& geo) const;
  int GetExtLineSide(const YqDimSel& sel, const YqDimGeo& geo) const;

  QORMathPoint2D points_[7];
  double oldPoints_[12] = {};
  double values_[2] = {};
  int isTurned_ = 0;  // the reading direction of the line was reversed for the legacy engine
  QORDrwDimType type_;
  std::optional<QORUnicodeString> text_;
  std::vector<double> curve_, curveParameters_;
  QORAnnConfiguration configuration_;
};

// The places between which a partial dimension measures: one or two, in the view and, when it is known, in the model.
class QORAnnLimitingPoints {
 public:
  QORAnnLimitingPoints() = default;
  QORAnnLimitingPoints(const std::optional<QORMathPoint2D>& first, const std::optional<QORMathPoint2D>& second,
                       const std::optional<QORMathPoint>& firstInModel,
                       const std::optional<QORMathPoint>& secondInModel)
      : places_{first, second}, placesInModel_{firstInModel, secondInModel} {}
  virtual ~QORAnnLimitingPoints() = default;

  // E_FAIL when there is none.
  virtual HRESULT GetFirst2DPoint(QORMathPoint2D& point) const { return Read(places_[0], point); }
  virtual HRESULT GetFirst3DPoint(QORMathPoint& point) const { return Read(placesInModel_[0], point); }
  virtual HRESULT GetSecond2DPoint(QORMathPoint2D& point) const { return Read(places_[1], point); }
  virtual HRESULT GetSecond3DPoint(QORMathPoint& point) const { return Read(placesInModel_[1], point); }
  virtual int GetNbPoints() const { return places_[1] ? 2 : 1; }
  virtual int GetPointsDimension() const;  // 3 when all of them are known in the model, else 2

 private:
  template <class P>
  static HRESULT Read(const std::optional<P>& from, P& point) {
    if (!from) return E_FAIL;
    point = *from;
    return S_OK;
  }

  std::optional<QORMathPoint2D> places_[2];
  std::optional<QORMathPoint> placesInModel_[2];
};

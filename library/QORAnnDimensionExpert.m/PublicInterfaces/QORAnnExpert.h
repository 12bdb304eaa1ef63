// Computes a dimension of one kind: from up to three elements of a view and a place for its line to what it measures
// and where its lines run.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"

class QORAnnSelection;

// Where the dimension line shall pass: through a point, or where a value puts it that was found for such a point before
// (QORAnn2DGeoObject tells how). The mode names the element that the value belongs to: DimPosSecond, or else the first.
struct QORAnnPlacing {
  std::optional<QORMathPoint2D> point;
  double value = 5;
  QORDimPositioningDomain domain = DimPosDomain2;
  QORDimPositioningMode mode = DimPosFirst;
};

// A dimension to be computed: of what, where its line shall lie, and how it is measured.
struct QORAnnRequest {
  QORDrwDimType type = DrwDimNoType;
  QORMathPlane viewPlane = {};
  std::vector<QORAnnAnnotable*> elements = {};  // one to three, each a QORAnnSelection or a QORAnnParent; borrowed
  QORAnnPlacing placing{{}, 5, DimPosDomain1, DimPosFirst};
  QORAnnConfiguration configuration = QORAnnConfiguration::AnnGvqConfig;

  // What each means, the setters of QORAnnExpert tell.
  QORDrwDimMeasuringMode measuring = DrwDimProjectedMeasure;
  QORDrwDimRepresentationMode representation = DrwDimProjectedRep;
  std::optional<QORMathVector2D> direction = {};
  std::optional<QORMathPlane> trueSizePlane = {};
  std::optional<QORAnnLimitingPoints> limits = {};
  QORDrwDimAngleSector sector = DrwDimNoSector;
  QORDrwDimChfRepType chamferRepType = ChfRepByLengths;
  double slantDegrees = 0;
  bool isHalf = false, isQuick = false;
  QORDrwDimBuildOrigin origin = DrwOriginNone;
  std::optional<QORUnicodeString> constraintMode = {};
  QORAnnArcPlace arcPlace = {};  // where the arc of an update stands; else its radius counts
};

// Why there is no such dimension.
struct QORAnnRefusal {
  std::string GetText() const;  // "element 2 shows as a point in this view"

  const char* step = "";    // that ended the run
  const char* reason = "";  // in words that help the person who has asked
  int element = 0;          // that it is about, from 1; 0: all of them
};

// An element as the expert sees it.
struct QORAnnMeasured {
  // Null: it shows as something else.
  const QORAnnLine2D* GetLine() const { return geometry.Get<QORAnnLine2D>(); }
  const QORAnnCircle2D* GetCircle() const { return geometry.Get<QORAnnCircle2D>(); }
  int CountEndsAtInfinity() const;  // of a line (QORAnnLineCharacteristics); else 0
  QORAnnSurfType GetSurfType() const;
  // Picked on an arc that the view shows of a sphere. What is known of it is the whole circle.
  bool IsArcOfSphere() const;

  std::unique_ptr<QORAnnAnnotable> annotable;
  std::optional<QORMathPoint2D> pick;  // of a QORAnnSelection; none for a QORAnnParent, whose record tells all
  QORAnnAssociativity record;          // where the dimension hangs on the element
  std::unique_ptr<QORAnnOperator3D2D> analysis;
  QORAnn3DGeometry geometry3D;  // of an element of a part
  QORAnn2DGeometry geometry;    // in the plane that the dimension is measured in
};

// Whoever needs a dimension fills in a request, and asks the expert that has computed it:
//
//   QORAnnRequest request{DrwDimDistance, plane, {&first, &second}};
//   request.placing.point = place;
//   if (const auto expert = QORAnnExpert::Compute(request)) expert->GetDescription(description);
class QORAnnExpert {
 public:
  // Null: there is no such dimension, and the refusal, which may be null, tells why. Errors of the platform pass
  // through.
  static std::unique_ptr<QORAnnExpert> Compute(const QORAnnRequest& request, QORAnnRefusal* refusal = nullptr);

  // The same step by step: made, told how to measure, run once, asked, and deleted by the caller.
  //
  // Works on copies of the elements, each a QORAnnSelection or a QORAnnParent. Null: there is no such dimension of that
  // many elements.
  static QORAnnExpert* Create(QORDrwDimType type, const QORMathPlane& viewPlane, int count, QORAnnAnnotable** elements,
                              const double& positioningValue, QORDimPositioningDomain domain,
                              QORDimPositioningMode mode, const QORAnnConfiguration& configuration);
  static QORAnnExpert* Create(QORDrwDimType type, const QORMathPlane& viewPlane, int count, QORAnnAnnotable** elements,
                              const QORMathPoint2D& positioningPoint, QORDimPositioningMode mode,
                              const QORAnnConfiguration& configuration);
  virtual ~QORAnnExpert() = default;

  // ---- Before the run

  // Both modes are the same, but for curved lengths, which are measured projected or in true size only. The direction,
  // two doubles, belongs to DrwDimDirectionMeasure. The plane is that of the true size; null: the elements tell it.
  // E_FAIL: it can't be measured that way, and both modes are back to projected.
  virtual HRESULT SetLineDirection(QORDrwDimMeasuringMode measuringMode, QORDrwDimRepresentationMode representationMode,
                                   double* direction, QORMathPlane* plane);
  HRESULT SetLimitingPoints(QORAnnLimitingPoints* points);  // of a partial length; copied, null changes nothing
  HRESULT SetAngle(double degrees);                         // by which the extension lines are slanted
  HRESULT SetHalfDimMode(unsigned char half);               // from the axis to one side only
  HRESULT SetOriginBuild(QORDrwDimBuildOrigin origin);
  HRESULT SetCstMode(QORUnicodeString mode);    // QORCstVal_Mode_Constrained: it may measure 0
  void SetPerfoMode() { isQuick_ = true; }      // only whether it can be done matters
  HRESULT SetExtLineDirection(double* vector);  // of the extension lines. E_FAIL for null
  virtual HRESULT SetAngleCreationMode(QORDrwDimAngleSector) { return S_OK; }
  virtual HRESULT SetChamferRepType(QORDrwDimChfRepType) { return E_FAIL; }

  // 1 = done. 0: the elements don't allow it, and the description means nothing. Errors of the platform pass through.
  int Run();
  const QORAnnRefusal& GetRefusal() const { return refusal_; }  // of a run that answered 0

  // ---- After the run

  HRESULT GetDescription(QORAnnDescription& description) const;
  // How the dimension hangs on the element, from 1. E_INVALIDARG for any other number.
  HRESULT GetAssociativity(int element, QORAnnAssociativity& record) const;
  HRESULT GetPositioningPoint(QORMathPoint2D& point) const;  // through which the line was laid
  // The value that puts the line there again. E_FAIL: the kind has none.
  virtual HRESULT GetPositioningData(double& value, QORDimPositioningDomain& domain) const;
  virtual QORDrwDimAngleSector GetComputedAngleSector() const { return DrwDimNoSector; }

  // Finds on the part what the picks mean to such a dimension, whatever they were asked for before. E_FAIL: they have
  // no common plane for the true size.
  static HRESULT FormatPicks(QORDrwDimType type, QORDrwDimMeasuringMode mode,
                             const std::vector<QORAnnSelection*>& picks);

  // The plane in which one or two elements of a part have their true size. S_FALSE: a free-form edge lies in none.
  static HRESULT FindTrueSizePlane(const QORMathPlane& viewPlane, const std::vector<QORAnnAnnotable*>& elements,
                                   const QORAnnConfiguration& configuration, QORMathPlane& plane);

 protected:
  explicit QORAnnExpert(const QORAnnRequest& request);
  template <class Expert>
  static QORAnnExpert* Make(const QORAnnRequest& request) {
    return new Expert(request);
  }

  // ---- The steps of a run. A negative answer ends it. Who knows the reason tells it.

  // E_FAIL. The reason is a clause, as "the lines are parallel".
  HRESULT Refuse(const char* reason);
  // Of the element, from 0, it only says the rest: "shows as a point in this view".
  HRESULT RefuseElement(int element, const char* reason);

  virtual HRESULT CheckLocalRules() { return S_OK; }  // whether the kind takes these elements at all
  // The geometry of elements that are measured already, as they know it. Any failure: the three below find it.
  virtual HRESULT Generate3D2DPerfoMode();
  virtual HRESULT DispatchOperator3D2D();
  virtual HRESULT Generate3D();
  virtual HRESULT Generate2D();
  virtual HRESULT CheckLocal2DRules();
  virtual HRESULT DispatchDimCase() = 0;  // lays out the dimension: points, records, extension lines
  virtual HRESULT ApplyGraphics() { return S_OK; }
  virtual HRESULT ComputeValue();

  // ---- What the kinds share

  // The direction that the measuring mode prescribes; none when the elements give it.
  std::optional<QORMathDirection2D> GetPrescribedDirection() const;
  QORMathDirection2D Orient(const QORMathVector2D& vector) const;     // as the sheet is read
  QORMathDirection2D GetNormal(const QORMathVector2D& vector) const;  // square to it, and oriented

  // Where the dimension hangs on the element: for a pick, which the record then tells, else from the record. Lengths,
  // and radii and diameters with a line of their own, get two points.
  void GetAnchors(QORAnnMeasured& element, const std::optional<QORMathPoint2D>& pick, const QORMathVector2D* direction,
                  QORMathPoint2D anchors[2]) const;

  // The element that the line is placed by; null: the mode is none.
  QORAnnMeasured* GetPlacingElement();
  // Finds the place of the line and its value: from the point that was given, or else from the value, counted from the
  // anchor along the normal.
  void Place(QORDrwDimType type, const QORAnn2DGeometry& geometry, QORAnnAssociativity& record,
             const QORMathPoint2D& anchor, const QORMathVector2D& normal);
  // Lays the dimension line there, between extension lines that start in the feet and run along the normal.
  void SetLines(const QORMathPoint2D& firstFoot, const QORMathPoint2D& secondFoot, const QORMathVector2D& normal);
  // Both, for the dimension line of a single element that runs between the anchors. E_FAIL: it can't be slanted like
  // that.
  HRESULT LayLine(QORAnnMeasured& element, const QORMathPoint2D anchors[2], const QORMathDirection2D& normal);
  HRESULT HalveLines();  // the first end moves to the middle, and the second takes its place. E_FAIL: it has no halves

  // Turns extension lines of that direction by the slant, and the ends of the dimension line go with them. S_FALSE, and
  // nothing changes: the feet don't lie along the dimension line.
  HRESULT ComputeSlantedPoints(const QORMathDirection2D& extensionDirection);
  HRESULT IsSlantable(unsigned char* slantable) const;  // 1 when the feet lie along the dimension line
  // The ends are where extension lines of that direction meet the line. False: they never do.
  bool SetLineEnds(const QORMathLine2D& line, const QORMathVector2D& extensionDirection);

  // Cuts the first element back to the stretch that a partial length measures. Does nothing for any other.
  HRESULT Relimit2D();
  HRESULT Relimit3D();

  bool IsTrueSize() const { return measuringMode_ == DrwDimTrueDimMeasure; }

  int count_;
  std::vector<QORAnnMeasured> elements_;  // always three
  QORAnnPlacing placing_;
  QORMathPoint2D place_;  // through which the dimension line runs
  QORMathPlane plane_;    // that the dimension is measured in
  QORMathPlane viewPlane_;
  QORDrwDimMeasuringMode measuringMode_ = DrwDimProjectedMeasure;
  QORDrwDimRepresentationMode representationMode_ = DrwDimProjectedRep;
  QORMathVector2D measuringDirection_;
  std::optional<QORMathVector2D> extensionDirection_;
  std::optional<QORAnnLimitingPoints> limits_;
  double slantDegrees_ = 0;
  bool isHalf_ = false, isQuick_ = false, isDriving_ = false;
  QORDrwDimBuildOrigin origin_ = DrwOriginNone;
  const QORAnnConfiguration configuration_;
  QORAnnDescription description_;

 private:
  static QORAnnExpert* Create(const QORAnnRequest& request);
  HRESULT Follow(const QORAnnRequest& request);
  bool EndsIn(const char* step, HRESULT result, const char* reason);
  HRESULT CheckRules();
  HRESULT CheckDimension();
  HRESULT Project();
  HRESULT SetTrueSizePlane(const QORMathPlane* plane);
  void MovePickOntoLine(QORAnnMeasured& element) const;
  void SetTorusCircle(QORAnnSelection& selection, const QORMathPlane& plane) const;
  std::optional<QORAnnLimitingPoints> GetLimits() const;

  QORAnnRefusal refusal_;
};

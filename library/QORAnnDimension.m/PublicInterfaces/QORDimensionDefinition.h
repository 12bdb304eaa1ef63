// Everything that it takes to create a dimension without asking anybody: what it measures, how, and where it lies.
#pragma once

#include <optional>

#include "host/math/math2d.h"
#include "host/runtime/object.h"
#include "host/standard/enums.h"

// What depends on the kind is checked when it is set: E_INVALIDARG, and nothing changes, for what the kind can't do. So
// it is for numbers that are none. A kind that is set later doesn't check again what is there. Elements count from 0 to
// 2. Who asks for an element gets a reference, in a pointer that must be null before.
class QORDimensionDefinition {
 public:
  explicit QORDimensionDefinition(QORDrwDimType kind);  // DrwDimNoType when there is no such dimension
  QORDimensionDefinition(const QORDimensionDefinition& other);
  // Takes over what the other one has and the kind allows. Everything else stays.
  QORDimensionDefinition& operator=(const QORDimensionDefinition& other);

  HRESULT GetDimensionType(QORDrwDimType& kind) const;
  HRESULT SetDimensionType(QORDrwDimType kind);

  // The pick is a point of the view.
  HRESULT SetDimElement(int index, IUnknown* element, QORMathPoint2D pick, QORAnnInfo info);
  HRESULT GetDimElement(int index, IUnknown*& element, QORMathPoint2D& pick, QORAnnInfo& info) const;  // E_FAIL: none

  // The line passes through the location, or else by the shift (5 mm unless set) beside what is measured. The getter of
  // the one that doesn't count answers E_FAIL.
  HRESULT SetLocationPoint(QORMathPoint2D point);
  HRESULT GetLocationPoint(QORMathPoint2D& point) const;  // the origin when there is none
  HRESULT SetDimLineShift(double shift);
  HRESULT GetDimLineShift(double& shift) const;

  // Half of a symmetric dimension is measured from the axis, which is the first element, and says the whole: twice
  // that.
  HRESULT SetHalfDimMode(unsigned char half);
  HRESULT GetHalfDimMode(unsigned char& half) const;
  HRESULT SetCumulateMode(unsigned char cumulate);
  HRESULT GetCumulateMode(unsigned char& cumulate) const;
  HRESULT SetAssociativityMode(unsigned char associative);  // 1 unless set: it follows its elements
  HRESULT GetAssociativityMode(unsigned char& associative) const;
  // Whether it may measure 0. Unless set: what the environment switch QOR_ZERODIM says.
  HRESULT SetDimNullActivation(bool active);
  HRESULT GetDimNullActivation(bool& active) const;

  // How it measures, and how its line lies: both the same (or DrwDimNoRep), but for curved lengths. The element gives
  // the direction; it may be null. Degrees.
  HRESULT SetDimLineOrientation(QORDrwDimMeasuringMode measuring, QORDrwDimRepresentationMode representation,
                                IUnknown* element, double degrees);
  HRESULT GetDimLineOrientation(QORDrwDimMeasuringMode& measuring, QORDrwDimRepresentationMode& representation,
                                IUnknown*& element, double& degrees) const;
  HRESULT GetMeasuringMode(QORDrwDimMeasuringMode& measuring, QORDrwDimRepresentationMode& representation) const;

  // The getters answer S_FALSE while the value is the one that it starts with.
  HRESULT SetValueOrientation(QORDrwDimDimValueOrientationMode mode, double degrees);
  HRESULT GetValueOrientation(QORDrwDimDimValueOrientationMode& mode, double& degrees) const;
  HRESULT SetDimLineRepresentation(int representation);  // QORDrwDimLineRep
  HRESULT GetDimLineRepresentation(int& representation) const;
  HRESULT SetChamferParameters(QORDrwDimChfRepType type, QORDrwDimChfValFormat format);  // not checked
  HRESULT GetChamferParameters(QORDrwDimChfRepType& type, QORDrwDimChfValFormat& format) const;
  HRESULT GetChamferRepMode(QORDrwDimChfRepType& type) const;

 private:
  struct Element {
    QORBaseUnknown_var element;
    QORMathPoint2D pick;
    QORAnnInfo info = 2;
  };
  struct Orientation {
    QORDrwDimMeasuringMode measuring = DrwDimProjectedMeasure;
    QORDrwDimRepresentationMode representation = DrwDimProjectedRep;
    QORBaseUnknown_var element;
    double degrees = 0;
  };
  struct Presentation {  // of no concern to the kind
    QORDrwDimDimValueOrientationMode valueMode = 3;
    double valueDegrees = 0;
    int line = DimLineRegular;
    QORDrwDimChfRepType chamferType = ChfRepTwo;
    QORDrwDimChfValFormat chamferFormat = ChfLengthAngle;
    bool isValueSet = false, isLineSet = false, isChamferSet = false;
    bool mayBeNothing = false;
    unsigned char isAssociative = 1;
    double shift = 5;
  };

  QORDrwDimType kind_ = DrwDimNoType;
  Element elements_[3];
  std::optional<QORMathPoint2D> location_;
  unsigned char isHalf_ = 0, isCumulated_ = 0;
  Orientation orientation_;
  Presentation presentation_;
};

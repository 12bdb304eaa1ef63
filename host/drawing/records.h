// Tolerances of drawings, and the records that the drafting framework hands to annotations and dimensions.
#pragma once

#include <array>
#include <optional>

#include "host/runtime/base.h"
#include "host/standard/enums.h"

enum QORDrwToleranceType : int {
  DrwInfinity = 0,  // limits of unbounded lines and planes lie beyond it
  DrwLength = 1,    // points closer than this are the same
  DrwCoarse = 2,    // for intersections of old data, and the start value of symbols
  DrwNumeric = 3,   // of numbers without a unit
  DrwAngular = 4,   // radians
  DrwSmallestScale = 6,
  DrwLargestScale = 7
};
// Lengths in millimetres. Usable in static initialisers; any other kind gives 0.
constexpr double GetDrwTolerance(int kind) {
  constexpr double tolerances[] = {1e8, 1e-3, 1e-2, 1e-9, 1e-6, 1e-3, 1e-4, 1e4};
  return kind >= 0 && kind < 8 ? tolerances[kind] : 0.0;
}

struct QORDrawingTolerances {
  static double GetSessionScaleFactor() { return 1.0; }
};

// Which point or line of an element an annotation is tied to. A new one is undefined.
class QORAnnAssociativity {
 public:
  virtual ~QORAnnAssociativity() = default;

  // Left or right of a circle or another curve, and not at its centre or an end.
  bool IsOnSide() const { return Side == siLeft || Side == siRight; }
  // The axis of a round face, or the centre of a circle.
  bool IsOnAxis() const { return Contour == ctAxis || CurvePoint == apCenter; }

  int Contour = ctUndefined;     // QORAnnContour
  int SubElement = 0;            // which circle of a round surface, as tori count them
  int Side = siUndefined;        // QORAnnSide
  int CurvePoint = apUndefined;  // QORAnnCurPoint
  double Parameter = 0.0;        // place on the curve, or number of the piece of a cut or trace; 0: that was whole
  int DrawItem = 0;              // 1: picked through a generated item
  int Interpretation = 0;        // 0 plain, 1 and 2 by angle, 3 raw or chamfer
  int CellIndex = 1;             // 1: not stored
  double DataVersion = 0.0;
  double RealA = 0.0;     // the borders at which such a piece ends; 0: not known
  double RealB = 0.0;     // radians on a sphere; of a flat face, whether its border gave the line
  bool IsLength = false;  // of such a piece: it goes on from end to end, also when a hole or groove parts it
};

// A dimension that the drafting framework asks for.
class QORDimDefinition {
 public:
  int Kind = 0;  // QORDrwDimType
  unsigned char HalfDimension = 0;
  unsigned char Cumulate = 0;
  int LineMode = 0;  // a measuring mode; above 5 a representation mode
  int ValueOrientationMode = 3;
  double ValueOrientationAngle = 0.0;
  double LineAngle = 0.0;
  short LineRepresentation = 0;
  int ChamferParentCount = 2;  // 2 or 3
  int ChamferRepType = ChfRepTwo;
  int ChamferValFormat = ChfLength;
  int ElementInfo = 0;  // QORAnnInfo

  // In view coordinates; null takes it away.
  void SetLocationPoint(const double* xy) {
    if (xy)
      location_ = {xy[0], xy[1]};
    else
      location_.reset();
  }
  HRESULT GetLocationPoint(double& x, double& y) const {  // E_FAIL when there is none
    if (!location_) return E_FAIL;
    x = (*location_)[0];
    y = (*location_)[1];
    return S_OK;
  }

 private:
  std::optional<std::array<double, 2>> location_;
};

// A dimension system that the drafting framework asks for. A getter answers S_OK for a value that was set, else S_FALSE
// with the default.
class QORDimSystemDefinition {
 public:
  QORDrwDimSystemType SystemType = DimSystemBasic;

  HRESULT GetOffsetMode(QORDrwSystOffsetMode& mode) const { return offsetMode_.Get(mode); }
  HRESULT GetValueOffset(double& offset) const { return valueOffset_.Get(offset); }  // mm
  HRESULT GetValueAlignmentMode(QORDrwSystValueAlignment& mode) const { return alignmentMode_.Get(mode); }
  HRESULT GetValueAlignmentOffset(double& offset) const { return alignmentOffset_.Get(offset); }  // mm
  HRESULT GetAutoFunnelMode(unsigned char& mode) const { return autoFunnelMode_.Get(mode); }

  void SetOffsetMode(QORDrwSystOffsetMode mode) { offsetMode_.Set(mode); }
  void SetValueOffset(double offset) { valueOffset_.Set(offset); }
  void SetValueAlignmentMode(QORDrwSystValueAlignment mode) { alignmentMode_.Set(mode); }
  void SetValueAlignmentOffset(double offset) { alignmentOffset_.Set(offset); }
  void SetAutoFunnelMode(unsigned char mode) { autoFunnelMode_.Set(mode); }

 private:
  template <class T>
  struct Setting {
    T value;
    bool isSet = false;
    HRESULT Get(T& out) const {
      out = value;
      return isSet ? S_OK : S_FALSE;
    }
    void Set(T newValue) { *this = {newValue, true}; }
  };
  Setting<QORDrwSystOffsetMode> offsetMode_{SystOffsetConstant};
  Setting<double> valueOffset_{10.0};
  Setting<QORDrwSystValueAlignment> alignmentMode_{SystAlignCenter};
  Setting<double> alignmentOffset_{0.0};
  Setting<unsigned char> autoFunnelMode_{0};
};

// The size of a frame, in millimetres.
struct QORDrwFrameData {
  double Length = 0.0;
  double Height = 0.0;
  double Radius = 0.0;
  double Offset = 0.0;
  double VerticalMargin = 0.0;
  double HorizontalMargin = 0.0;
  int Behavior = 0;
  QORDrwFrameType Type = FrameNone;
};

// Why properties are refreshed; 1 because one of them changed.
class QORDrwRefreshContext {
 public:
  QORDrwRefreshContext(int value = 0) : Value(value) {}
  int Value;
};

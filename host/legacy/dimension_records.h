// The records in which the legacy engine is given a dimension. Points are view coordinates, angles radians.
#pragma once

#include "host/math/math2d.h"

// What the engine calls the families of dimensions.
enum LegacyDimensionKind : int {
  LegacyNoKind = -1,
  LegacyDistance = 1,
  LegacyCurveLength = 2,
  LegacyAngle = 3,
  LegacyRadius = 4,
  LegacyDiameter = 5,
  LegacyChamfer = 6,
  LegacySlope = 7
};
enum LegacyLineKind : int { LegacyStraightLine = 1, LegacyArcLine = 2, LegacyCurveLine = 3, LegacyShortenedRadius = 4 };
enum LegacyLineMode : int { LegacyWholeLine = 1, LegacyHalfLine = 2, LegacyCumulatedLine = 3 };
enum LegacyExtensionKind : int { LegacyStraightExtensions = 1, LegacyArcExtensions = 2 };
enum LegacyVisibility : int { LegacyShown = 1, LegacyHidden = 2 };

struct YqDimActions {
  int unused = 0;
};

struct YqDimHead {
  int kind = LegacyNoKind;
  int subKind = -1;
  int representation = -1;
  int lineMode = LegacyWholeLine;  // of half a dimension the value is that of the whole
  int reserved = -1;
  int lineKind = LegacyStraightLine;
  int extensionKind = LegacyStraightExtensions;
  int sides = 1;  // elements that are measured

  friend bool operator==(const YqDimHead&, const YqDimHead&) = default;
};

struct YqDimSel {
  int first = 1, second = 2;  // order of the elements
  int reserved2 = 0;
  int lineStart = 1, lineEnd = 2;  // the ends of the line in reading order
  int reserved5 = 0;
  int turned = 0;  // 1: that order is not the one in which they were given

  friend bool operator==(const YqDimSel&, const YqDimSel&) = default;
};

struct YqDimValKind {
  int kind = 2;
  int format = 1;
  int reserved2 = 1;
  int chamfer = 0;

  friend bool operator==(const YqDimValKind&, const YqDimValKind&) = default;
};
struct YqDimVal : YqDimValKind {
  double value = 0, second = 0;
};

struct YqDimGeoPoints {
  QORMathPoint2D Pt1LDC, Pt2LDC, PtLDCC;  // ends of the dimension line, its centre
  QORMathPoint2D Pt1LDR, Pt2LDR;          // feet of the extension lines
};
struct YqDimGeoArcs {  // of extension lines: first end, second end, centre
  QORMathPoint2D circle1[3], circle2[3];

  friend bool operator==(const YqDimGeoArcs&, const YqDimGeoArcs&) = default;
};
struct YqDimGeoKind {
  int lineCode1 = 5, lineCode2 = 6;
  double real1 = 0;
  int codeA = 5, codeB = 6;
  double reals[7] = {};      // the first: angle of the extension lines
  int lineCount = 2;         // of extension lines
  int swap1 = 1, swap2 = 1;  // 2: the ends of that arc were exchanged, so that it runs counter-clockwise
  int side = 2;
  double real2 = 0, real3 = 0, real4 = 0;
  int four = 4, three = 3;
  double zeros[2] = {};
  int slope = 0, last = 0;

  friend bool operator==(const YqDimGeoKind&, const YqDimGeoKind&) = default;
};
struct YqDimGeo : YqDimGeoPoints, YqDimGeoArcs, YqDimGeoKind {};

struct YqDimVisu {
  int firstLine = LegacyShown, secondLine = LegacyShown;
  int ones[4] = {1, 1, 1, 1};
  double zeros[6] = {};
};

// How the value stands on its carrier: the dimension line, a second part, or a leader.
//   straight or curved:  origin + along / scale * alongAxis + across / scale * acrossAxis
//   on an arc:           the same, but `along` is the length of an arc from the origin
struct YqDimensionData {
  enum Mode : int { OnArc = 1, Straight = 2 };
  int mode = Straight;
  int orientation = 1;           // angles run from the origin to the point
  double along = 0, across = 0;  // paper lengths
  double evasion = 0;            // the part of `across` that makes way for other values
  QORMathPoint2D origin;
  QORMathVector2D alongAxis, acrossAxis;
};

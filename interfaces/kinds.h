// The kinds of annotations, each on top of what all of them answer.
#pragma once

#include "interfaces/annotation.h"
#include "interfaces/text.h"

// The QORDrwAnchorPoint that lies there: from left, 0, to right, 2, and from below, 0, to above, 2.
constexpr int AnchorPointAt(int horizontal, int vertical) { return 3 * (horizontal + 1) - vertical; }

// A text of several pieces. Balloons, coordinates, datum features, datum targets and roughness symbols are texts too,
// but take no other pieces than their own; datums and roughness symbols aren't scored.
QOR_INTERFACE(QORIDrwSimpleText)
class QORIDrwSimpleText : public QORInterface<QORIDrwSimpleText, QORIDrwAnnotationComponent> {
 public:
  // Which point of the text stands at its position: see AnchorPointAt.
  virtual void GetAnchor(int& horizontal, int& vertical) = 0;
  virtual void SetAnchor(int horizontal, int vertical) = 0;  // others are ignored
  virtual int GetReservedValue1() { return 0; }
  virtual void SetReservedValue1(int) {}
  virtual int GetReservedValue2() { return 0; }
  virtual void SetReservedValue2(int) {}
  virtual int GetJustification() = 0;  // QORDrwJustification
  virtual void SetJustification(int justification) = 0;
  virtual double GetLineSpacing() = 0;
  virtual void SetLineSpacing(double spacing) = 0;       // only stored: lines are as far apart as the font has them
  virtual QORISpecAttribute_var GetSubTextList() = 0;    // the attribute that holds the pieces; null = none
  virtual QORIDrwSubText_var GetSubText(int index) = 0;  // null when there is none at this place
  virtual void AddSubText(int unused1, int unused2, QORIDrwSubText_var text) = 0;  // at the end
  virtual void SetSubText(int index, int unused, QORIDrwSubText_var text) = 0;
  // A text that has lost its last piece stays drawn as it was: delete it, or give that piece an empty text.
  virtual void RemoveSubText(int index, int unused) = 0;
  virtual int GetGlobalTextScoring() = 0;  // 0 none, 1 under, 2 through, 3 over the text
  virtual void SetGlobalTextScoring(int scoring) = 0;
};

QOR_INTERFACE(QORIDrwBalloon)
class QORIDrwBalloon : public QORInterface<QORIDrwBalloon, QORIDrwSimpleText> {
 public:
  virtual void SetText(const QORUnicodeString& text) = 0;
  virtual HRESULT SetPartNumber(QORINzkParm* parameter) = 0;  // null takes it away
  virtual HRESULT GetPartNumber(QORINzkParm** parameter) = 0;
};

QOR_INTERFACE(QORIDrwCoordDimension)
class QORIDrwCoordDimension : public QORInterface<QORIDrwCoordDimension, QORIDrwSimpleText> {
 public:
  virtual void GetCoordinates3D(double& x, double& y, double& z) = 0;
  virtual void GetCoordinates2D(double& x, double& y) = 0;
  virtual HRESULT GetType3D(int& is3D) = 0;
};

QOR_INTERFACE(QORIDrwDatumFeature)
class QORIDrwDatumFeature : public QORInterface<QORIDrwDatumFeature, QORIDrwSimpleText> {
 public:
  virtual void SetFirstText(const QORUnicodeString& text) = 0;
};

QOR_INTERFACE(QORIDrwDatumTarget)
class QORIDrwDatumTarget : public QORInterface<QORIDrwDatumTarget, QORIDrwSimpleText> {
 public:
  virtual void SetFirstText(const QORUnicodeString& text) = 0;   // upper half: the size of the target
  virtual void SetSecondText(const QORUnicodeString& text) = 0;  // lower half: the datum and its number
  virtual void SetDiameterFlag(int flag) = 0;                    // not 0: the size is a diameter
  virtual QORUnicodeString GetFirstText() = 0;
  virtual QORUnicodeString GetSecondText() = 0;
  virtual int GetDiameterFlag() = 0;
};

QOR_INTERFACE(QORIDrwRough)
class QORIDrwRough : public QORInterface<QORIDrwRough, QORIDrwSimpleText> {
 public:
  virtual void SetFirstText(const QORUnicodeString& text) = 0;
  virtual void SetRoughType(int type) = 0;  // basic, machining required or prohibited
  virtual int GetRoughType() = 0;
  // Only stored: 1 with and 3 without specification line; 2 and 4: the same, all around.
  virtual void SetRoughContactArea(int contact) = 0;
  virtual int GetRoughContactArea() = 0;
  virtual void SetRoughMode(int mode) = 0;  // direction of lay
  virtual int GetRoughMode() = 0;
  // Turns it to the other side of the surface that its orientation is tied to, or back. SetOrientation(180) turns one
  // that stands free.
  virtual HRESULT InvertRough() = 0;
  virtual HRESULT GetRoughInvert(int* inverted) = 0;
};

// The frame of a geometric tolerance. Its rows have a characteristic, a value and datum references, all from 1.
QOR_INTERFACE(QORIDrwGDT)
class QORIDrwGDT : public QORInterface<QORIDrwGDT, QORIDrwAnnotationComponent> {
 public:
  virtual int GetNbRow() = 0;
  virtual int GetNbDatumReference(int row) = 0;
  // 1 straightness, 2 flatness, 3 roundness, 4 cylindricity, 5 profile of a line, 6 of a surface, 7 angularity,
  // 8 perpendicularity, 9 parallelism, 10 position, 11 concentricity, 12 symmetry, 13 runout, 14 total runout. A row
  // that the frame lacks is added after the last one.
  virtual void SetToleranceType(int row, int type) = 0;
  // Value type 1: a cylindrical zone. A row that the frame lacks is only reported: it needs its characteristic first.
  virtual void SetTolerance(int row, int valueType, QORUnicodeString value, int modifier) = 0;
  virtual void AddDatumReference(int row, QORUnicodeString datum, int modifier) = 0;
  virtual void SetDatumReference(int row, int index, const QORUnicodeString& datum, const int& modifier) = 0;
  virtual void RemoveDatumReference(int row, int index) = 0;
  virtual int GetToleranceType(int row) = 0;
  virtual void GetTolerance(int row, int& valueType, QORUnicodeString& value, int& modifier) = 0;
  virtual void GetDatumReference(int row, int index, QORUnicodeString& datum, int& modifier) = 0;
  virtual void GetAnchor(int& horizontal, int& vertical) = 0;
  virtual void SetAnchor(int horizontal, int vertical) = 0;
};

// An annotation or dimension that lost what it was made of and keeps only its drawing. Its angle is in radians.
// QORIDrwAnnotation::Move leaves it where it is, QORIMove2D moves it.
QOR_INTERFACE(QORIDrwAnnBroken)
class QORIDrwAnnBroken : public QORInterface<QORIDrwAnnBroken, QORIDrwAnnotationComponent> {
 public:
  enum UseContext { FromEntity = 0, FromDimension = 1 };
  virtual HRESULT DuplicateYqObjectInContainer() = 0;  // gives it a copy of the drawing of its own
  virtual HRESULT GetAnnBrokenType(int& kind) = 0;     // 1 dimension, 2 text, 3 dimension system
  virtual HRESULT GetVisualScale(double& scale) = 0;
  virtual HRESULT IsMirrored(unsigned char& mirrored) = 0;
  virtual HRESULT GetUseContext(UseContext& context) = 0;
};

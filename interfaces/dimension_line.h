// The lines of a dimension: its dimension line and its extension lines. A foreshortened line begins at a point of its
// own instead of the centre of its circle, and a symbol in it says so.
//
// Colours are red << 24 | green << 16 | blue << 8 | alpha, lengths mm, points view coordinates, angles DEGREES.
#pragma once

#include "interfaces/types.h"

QOR_INTERFACE(QORIDrwDimDimensionLineForshortened)
QOR_INTERFACE(QORIDrwDimFunnel)

// ---------------------------------------------------------------------------------------------------------------
// The dimension line

// The second part of a line, or its leader, carries the value beside the line.
QOR_INTERFACE(QORIDrwDimDimensionLine)
class QORIDrwDimDimensionLine : public QORInterface<QORIDrwDimDimensionLine> {
 public:
  virtual void GetColorAndThickness(int& color, double& thickness) = 0;
  virtual void GetSymbolsColorAndThickness(int& color1, double& thickness1, int& color2, double& thickness2) = 0;
  virtual unsigned char GetRepresentation() = 0;  // QORDrwDimLineRep
  virtual unsigned char GetReference() = 0;       // of the second part: 0 screen, 1 view, 2 the line
  // As styles number them, from 0 none, 1 a simple arrow, to 14.
  virtual void GetSymbols(int& symbol1, int& symbol2) = 0;
  // 0 automatic, 1 both inside, 2 both outside, 3 the first inside, 4 the second inside.
  virtual unsigned char GetSymbolMode() = 0;
  virtual HRESULT Reserved7() { return S_OK; }
  virtual unsigned char GetOrientation() = 0;  // of the second part
  virtual double GetAngle() = 0;               // of the second part, against its reference
  virtual HRESULT GetLineOrientation(int& mode, QORBaseUnknown_var& element, double& degrees) = 0;
  virtual HRESULT GetLineOrientationDirection(int& mode, double direction[2]) = 0;

  virtual void SetColorAndThickness(int color, double thickness) = 0;
  virtual void SetSymbolsColorAndThickness(int color1, double thickness1, int color2, double thickness2) = 0;
  virtual void Reserved14() {}
  virtual void SetRepresentation(unsigned char representation) = 0;  // one that does not fit the dimension is refused
  virtual void SetReference(unsigned char reference) = 0;
  virtual void SetSymbols(int symbol1, int symbol2) = 0;
  virtual void SetSymbolMode(int mode) = 0;
  virtual void Reserved19() {}
  virtual void SetOrientation(unsigned char orientation) = 0;
  virtual void SetAngle(double degrees) = 0;

  // How the line lies (QORDrwDimRepresentationMode), relative to an element or along a direction. Both may be null.
  virtual HRESULT SetLineModeAndOrientation(int lineMode, QORBaseUnknown_var element, double degrees) = 0;
  virtual void SetLineMode(int lineMode, const double* direction) = 0;  // and computes the line anew
  virtual void GetOverrun(double& length, int& side) = 0;
  virtual void SetOverrun(double length, int side) = 0;
  // The ends; the centre of a circular line may be null.
  virtual void SetDimLinePoints(const double p1[2], const double p2[2], const double* centre) = 0;
  virtual void GetDimLinePoints(double p1[2], double p2[2], double* centre) = 0;
  virtual HRESULT GetEndPointOfValueComponent(double point[2]) = 0;
  virtual HRESULT GetDimLineMiddlePoint(double point[2]) = 0;
  virtual HRESULT GetStartPointOfSecondaryPart(double point[2]) = 0;

  virtual HRESULT GetDiameterOneSymbol(int& mode) = 0;  // diameters only: 1 one symbol, 2 two
  virtual HRESULT SetDiameterOneSymbol(int mode) = 0;
  // Whether the line of a radius or diameter reaches the centre.
  virtual HRESULT GetTillCenterMode(int& mode, bool fromStandard) = 0;
  virtual HRESULT SetTillCenterMode(int mode) = 0;
  virtual int GetOverrunSide() = 0;
  virtual void SetOverrunSide(int side) = 0;
  // E_FAIL with the default value when none was set; so for the next two.
  virtual HRESULT GetLeaderAngle(double& degrees) = 0;
  virtual HRESULT SetLeaderAngle(double degrees) = 0;
  virtual HRESULT GetLeaderLength(double& length) = 0;
  virtual HRESULT SetLeaderLength(double length) = 0;
  virtual HRESULT GetLeaderSymbolMode(int& mode) = 0;
  virtual HRESULT SetLeaderSymbolMode(int mode) = 0;

  // Where the line stands: the result is the mode (QORDimPositioningMode).
  virtual int GetPositioning(double& shift, int& domain) = 0;
  virtual void SetPositioningMode(int mode) = 0;
  virtual void SetPositioningShift(double shift) = 0;
  virtual void SetPositioningDomain(int domain) = 0;
};

QOR_INTERFACE(QORIDrwDimDimensionLineCircular)
class QORIDrwDimDimensionLineCircular : public QORInterface<QORIDrwDimDimensionLineCircular, QORIDrwDimDimensionLine> {
};
QOR_INTERFACE(QORIDrwDimDimensionLineCurvilinear)
class QORIDrwDimDimensionLineCurvilinear
    : public QORInterface<QORIDrwDimDimensionLineCurvilinear, QORIDrwDimDimensionLine> {};
QOR_INTERFACE(QORIDrwDimDimensionLineLinear)
class QORIDrwDimDimensionLineLinear : public QORInterface<QORIDrwDimDimensionLineLinear, QORIDrwDimDimensionLine> {
 public:
  virtual QORIDrwDimDimensionLineForshortened_var GetForshortenedLine() = 0;  // null for a line that never was
  virtual int IsForshortened() = 0;                                           // 1, 0, or -1 on failure
  virtual void SetForshortened(int flag) = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// Foreshortened lines

// How a line is foreshortened.
// Move behaviour 1 computes the begin point, 2 keeps the one that was set.
template <class Itf>
class QORForeshortenedLineSettings : public QORInterface<Itf> {
 public:
  virtual HRESULT GetValueLocationMode(int& mode) = 0;       // 0 or 1
  virtual HRESULT GetSegmentOrientationMode(int& mode) = 0;  // 0 or 1
  virtual HRESULT GetForeShortenAngle(double& degrees) = 0;
  virtual HRESULT GetForeShortenSymbolScale(double& scale) = 0;
  virtual HRESULT GetForeShortenSymbolRatio(double& ratio) = 0;
  virtual HRESULT SetValueLocationMode(int mode) = 0;
  virtual HRESULT SetSegmentOrientationMode(int mode) = 0;
  virtual HRESULT SetForeShortenAngle(double degrees) = 0;  // E_INVALIDARG: 0
  virtual HRESULT SetForeShortenSymbolScale(double scale) = 0;
  virtual HRESULT SetForeShortenSymbolRatio(double ratio) = 0;  // E_INVALIDARG: not above 0
  virtual HRESULT GetCenterPoint(QORMathPoint2D& centre) = 0;   // E_FAIL: none was set
  virtual HRESULT SetMoveBehavior(int behavior) = 0;  // 1: the begin point is computed, 2: it stays where it was put
  virtual HRESULT GetMoveBehavior(int& behavior) = 0;
  // A connector, a path or a 2D element that the begin point follows, unless it is computed. It runs through the
  // centre.
  virtual HRESULT SetBeginingPointReference(const QORBaseUnknown_var& element) = 0;
};

QOR_INTERFACE(QORIAnnDimensionLineForeshortened, "{9E7A094B-F9F8-43E0-ADB8-3420B9C689BA}")
class QORIAnnDimensionLineForeshortened : public QORForeshortenedLineSettings<QORIAnnDimensionLineForeshortened> {
 public:
  virtual HRESULT SetCenterPoint(const double centre[2]) = 0;
  virtual HRESULT GetBeginingPointReferenceGeometry(QORAnn2DGeometry*& geometry) = 0;  // new
  virtual HRESULT SetBeginingPoint(const QORMathPoint2D& point) = 0;
  virtual HRESULT GetBeginingPoint(QORMathPoint2D& point) = 0;
  virtual HRESULT IsForeshortened(unsigned char& flag) = 0;
  virtual HRESULT SetForeshortened(unsigned char flag) = 0;
  virtual HRESULT HasBeginingPointReference(bool& has) = 0;
  virtual HRESULT RemoveBeginingPointReference() = 0;
};

// The same on the dimension: each change rebuilds it.
QOR_INTERFACE(QORIAnnDimensionLineForeshortenedEditor, "{2B993DF6-A935-4F86-AFF9-0C789E6AC170}")
class QORIAnnDimensionLineForeshortenedEditor
    : public QORForeshortenedLineSettings<QORIAnnDimensionLineForeshortenedEditor> {
 public:
  virtual HRESULT SetBeginingPointReferencePosition(const QORMathPoint2D& point) = 0;  // unless it is computed
  virtual HRESULT GetForeshorten(unsigned char& flag) = 0;
  virtual HRESULT SetForeshorten(unsigned char flag) = 0;  // only radii are drawn so
  virtual HRESULT HasBeginingPointReference(unsigned char& has) = 0;
  virtual HRESULT Isolate() = 0;  // from the element that the begin point follows
};

// An older form of the same. The operations of the line itself are one query away.
class QORIDrwDimDimensionLineForshortened : public QORInterface<QORIDrwDimDimensionLineForshortened> {
 public:
  // -1 on failure.
  virtual int GetValueLocationMode() = 0;
  virtual int GetSegmentOrientationMode() = 0;
  // 0.0, 1.0 and 0.5 on failure.
  virtual double GetForshortenedAngle() = 0;
  virtual double GetSymbolScale() = 0;
  virtual double GetSymbolRatio() = 0;
  virtual void SetValueLocationMode(int mode) = 0;
  virtual void SetSegmentOrientationMode(int mode) = 0;
  virtual void SetForshortenedAngle(double degrees) = 0;
  virtual void SetSymbolScale(double scale) = 0;
  virtual void SetSymbolRatio(double ratio) = 0;
  virtual HRESULT GetCenterPoint(double point[2]) = 0;
  virtual HRESULT SetBeginingPoint(const double point[2]) = 0;
  virtual HRESULT SetMoveBehavior(int behavior) = 0;
  virtual HRESULT GetMoveBehavior(int* behavior) = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// Extension lines

// The first line is the left one. Gap: between the measured point and the line; overrun: beyond the dimension line.
QOR_INTERFACE(QORIDrwDimExtensionLine)
class QORIDrwDimExtensionLine : public QORInterface<QORIDrwDimExtensionLine> {
 public:
  virtual void GetColorAndThickness(int& color, double& thickness) = 0;
  virtual double GetGap() = 0;
  virtual void GetGaps(double& left, double& right) = 0;
  virtual double GetOverrun() = 0;
  virtual void GetOverruns(double& left, double& right) = 0;
  virtual int Reserved6() { return 0; }
  virtual void SetColorAndThickness(int color, double thickness) = 0;
  virtual void SetGap(double gap) = 0;
  virtual void SetGaps(double left, double right) = 0;
  virtual void SetOverrun(double overrun) = 0;  // of lines that have none of their own: those that are drawn have
  virtual void SetOverruns(double left, double right) = 0;
  virtual void Reserved12(int) {}
  virtual void SetExtLineHide(unsigned char left, unsigned char right) = 0;  // 1 SHOWN, 0 hidden
  virtual void GetExtLineHide(int& left, int& right) = 0;
  // Where the lines start; the centre of circular lines may be null.
  virtual void GetExtLinePoints(double p1[2], double p2[2], double* centre) = 0;
  virtual void SetExtLinePoints(const double p1[2], const double p2[2], const double* centre) = 0;

  // Interruptions of the lines, up to eight of each: one more is left out.
  virtual HRESULT AddGap(const double start[2], const double end[2], int side) = 0;  // side 0 to 3
  // 1 all of the left, 2 of the right line; 3 and 4 the one at the point. S_FALSE: that line had none.
  virtual HRESULT RemoveGaps(int mode, const double* point) = 0;
  virtual HRESULT GetNbGaps(int* left, int* right) = 0;
};

// Lines that reach into the space of a 3D view.
QOR_INTERFACE(QORIDrwDimExtensionLine3D)
class QORIDrwDimExtensionLine3D : public QORInterface<QORIDrwDimExtensionLine3D, QORIDrwDimExtensionLine> {
 public:
  virtual void Get3DGaps(double& left, double& right) = 0;
  virtual void Set3DGaps(double left, double right) = 0;
  virtual void Get3DExtLinePoints(double p1[3], double p2[3]) = 0;
  virtual void Set3DExtLinePoints(const double p1[3], const double p2[3]) = 0;
  virtual void GetExtLineLine3D(unsigned char& left, unsigned char& right) = 0;  // 1: the line is drawn in space
  virtual void SetExtLineLine3D(unsigned char left, unsigned char right) = 0;
};

QOR_INTERFACE(QORIDrwDimExtensionLineLinear)
class QORIDrwDimExtensionLineLinear : public QORInterface<QORIDrwDimExtensionLineLinear> {
 public:
  virtual QORIDrwDimFunnel_var GetFunnel() = 0;  // null for lines that never had one
  virtual int GetHaveFunnel() = 0;
  virtual void SetHaveFunnel(int flag) = 0;  // refused while the lines are interrupted
  virtual HRESULT GetSlant(double* slant) = 0;
  virtual HRESULT SetSlant(double slant) = 0;  // between -90 and 90
  virtual HRESULT IsSlantAllowed(unsigned char* allowed) = 0;
};

QOR_INTERFACE(QORIDrwDimExtensionLineCircular)
class QORIDrwDimExtensionLineCircular : public QORInterface<QORIDrwDimExtensionLineCircular> {
 public:
  virtual int Reserved1() { return 0; }
  virtual void Reserved2(int) {}
};

// A flared end of the extension lines.
class QORIDrwDimFunnel : public QORInterface<QORIDrwDimFunnel> {
 public:
  virtual double GetAngle() = 0;
  virtual double GetHeight() = 0;
  virtual double GetWidth() = 0;
  virtual int GetFunnelMode() = 0;  // 0 outwards, 1 inwards
  virtual int GetFunnelSide() = 0;  // 0 first, 1 second, 2 both lines
  virtual void SetAngle(double degrees) = 0;
  virtual void SetHeight(double height) = 0;
  virtual void SetWidth(double width) = 0;
  virtual void SetFunnelMode(int mode) = 0;
  virtual void SetFunnelSide(int side) = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// What the begin point of a foreshortened line may follow

// Answered by elements that can be followed.
QOR_INTERFACE(QORIAnnForeshortenedBeginingPointReference, "{97B436A0-FC4F-4ABC-9F15-790C1E8DAF51}")
class QORIAnnForeshortenedBeginingPointReference : public QORInterface<QORIAnnForeshortenedBeginingPointReference> {};

// The strategy decides what an observer does about a change: update at once, or be marked as out of date.
template <class Itf>
class QORAnnObservableElement : public QORInterface<Itf> {
 public:
  virtual HRESULT AddObserver(QORBaseUnknown* observer, QORAnnObserverUpdateStrategy* strategy) = 0;
  virtual HRESULT RemoveObserver(QORBaseUnknown* observer, QORAnnObserverUpdateStrategy* strategy) = 0;
  virtual HRESULT SetChanged() = 0;
  virtual HRESULT ClearChanged() = 0;
  virtual HRESULT NotifyObservers() = 0;  // S_FALSE: there is nobody to tell
};
QOR_INTERFACE(QORIAnnDeletionObservable, "{C7CD111C-6E54-4F73-807F-6DA83A8BEBF1}")
class QORIAnnDeletionObservable : public QORAnnObservableElement<QORIAnnDeletionObservable> {};
QOR_INTERFACE(QORIAnnModificationObservable, "{40D07D80-E6C4-4F5D-BE14-DDC40B38869A}")
class QORIAnnModificationObservable : public QORAnnObservableElement<QORIAnnModificationObservable> {};

QOR_INTERFACE(QORIAnnObserver, "{C1500CCC-BC07-4DFD-89F6-36D71E1CD7C3}")
class QORIAnnObserver : public QORInterface<QORIAnnObserver> {
 public:
  virtual HRESULT Notify(QORAnnObserverUpdateStrategy* strategy) = 0;
};

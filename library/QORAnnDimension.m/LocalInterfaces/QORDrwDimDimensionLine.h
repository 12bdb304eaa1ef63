// The dimension line: how it looks, where it stands, and along what the dimension measures. It keeps nothing itself:
// all is read from and written to the early object of the dimension's lines.
//
// The model of the dimension reaches what no interface offers by QORCast<QORDrwDimDimensionLine>(line).
#pragma once

#include "host/math/math2d.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ForeshortenedLine.h"

class QORAnnConfiguration;

class QORDrwDimDimensionLine : public QORImplements<QORIDrwDimDimensionLineLinear>,
                               public ForeshortenedLine,
                               public OlderForeshortenedLine {
  QOR_CLASS(QORDrwDimDimensionLine, QORBaseUnknown, QORCodeExtension, "QORDrwDimLinesEarly")

 public:
  // ---- Look

  void GetColorAndThickness(int& color, double& thickness) override;
  void SetColorAndThickness(int color, double thickness) override;
  void GetSymbolsColorAndThickness(int& color1, double& thickness1, int& color2, double& thickness2) override;
  void SetSymbolsColorAndThickness(int color1, double thickness1, int color2, double thickness2) override;
  // The first symbol of a cumulated dimension is always that of the standard.
  void GetSymbols(int& symbol1, int& symbol2) override;
  void SetSymbols(int symbol1, int symbol2) override;
  unsigned char GetSymbolMode() override;
  void SetSymbolMode(int mode) override;  // one that the dimension has no two ends for changes nothing
  unsigned char GetRepresentation() override;
  void SetRepresentation(unsigned char representation) override;
  unsigned char GetReference() override;
  void SetReference(unsigned char reference) override;
  unsigned char GetOrientation() override;
  void SetOrientation(unsigned char orientation) override;
  double GetAngle() override;
  void SetAngle(double degrees) override;

  void GetOverrun(double& length, int& side) override;  // 15 mm and side 2 unless both were set
  void SetOverrun(double length, int side) override;
  int GetOverrunSide() override;
  void SetOverrunSide(int side) override;
  HRESULT GetLeaderAngle(double& degrees) override;
  HRESULT SetLeaderAngle(double degrees) override;  // -360 to 360
  HRESULT GetLeaderLength(double& length) override;
  HRESULT SetLeaderLength(double length) override;  // above 0
  HRESULT GetLeaderSymbolMode(int& mode) override;
  HRESULT SetLeaderSymbolMode(int mode) override;  // 0 to 15

  // E_NOTIMPL: the dimension is of another type.
  HRESULT GetDiameterOneSymbol(int& mode) override;
  HRESULT SetDiameterOneSymbol(int mode) override;
  HRESULT GetTillCenterMode(int& mode, bool fromStandard) override;
  HRESULT SetTillCenterMode(int mode) override;  // 0 leaves it to the standard

  // ---- Place

  int GetPositioning(double& shift, int& domain) override;
  void SetPositioningMode(int mode) override;
  void SetPositioningShift(double shift) override;
  void SetPositioningDomain(int domain) override;
  void SetDimLinePoints(const double p1[2], const double p2[2], const double* centre) override;
  void GetDimLinePoints(double p1[2], double p2[2], double* centre) override;
  // As drawn. E_FAIL: there is no drawing yet, or it doesn't tell.
  HRESULT GetDimLineMiddlePoint(double point[2]) override;
  HRESULT GetEndPointOfValueComponent(double point[2]) override;
  HRESULT GetStartPointOfSecondaryPart(double point[2]) override;

  // ---- Direction

  HRESULT GetLineOrientation(int& mode, QORBaseUnknown_var& element, double& degrees) override;
  HRESULT GetLineOrientationDirection(int& mode, double direction[2]) override;
  HRESULT SetLineModeAndOrientation(int lineMode, QORBaseUnknown_var element, double degrees) override;
  void SetLineMode(int lineMode, const double* direction) override;

  // How the dimension measures (QORDrwDimMeasuringMode) and how its line lies (QORDrwDimRepresentationMode), as
  // QORIDrwDimDimensionMdl has them. A representation of 0 is that of the measuring mode.
  //
  // Later members of a system that measure along their elements take the direction from the first member: mode 4.
  HRESULT GetMeasuringRepresentationModes(int& measuring, int& representation);
  HRESULT ReadMeasuringRepresentationModes(int& measuring, int& representation);  // as stored
  HRESULT GetMeasuringModesAndOrientation(int& measuring, int& representation, QORBaseUnknown_var& element,
                                          double& degrees);
  HRESULT GetMeasuringModesAndDirection(int& measuring, int& representation, double direction[2]);
  // S_FALSE: nothing changed. E_UNEXPECTED: the dimension can't be measured like that. A change takes away its
  // clipping.
  HRESULT SetMeasuringRepresentationModes(int measuring, int representation);
  HRESULT SetModesAndRecompute(int measuring, int representation, const double* direction);
  // E_FAIL, and nothing changes: the element isn't straight.
  HRESULT SetModesAndOrientation(int measuring, int representation, const QORBaseUnknown_var& element, double degrees);

  // ---- Foreshortening

  QORIDrwDimDimensionLineForshortened_var GetForshortenedLine() override;
  int IsForshortened() override;
  void SetForshortened(int flag) override;

  // It lies along the same direction of the part, which the view shows as this one by now: an axis of the view, or
  // DrwDimDirectionRep. All that counts for a direction only stays as it is.
  void Turn(int lineMode, const QORMathVector2D& direction);

 private:
  DimSlots Slots() const { return DimSlots(QORGetEarlySpec(GetImpl())); }
  // Where the dimension is drawn.
  using PointOfDimension = HRESULT (*)(QORIDrwDimDimension* dimension, QORMathPoint2D& point);
  HRESULT AskDrawn(PointOfDimension ask, double point[2]);

  HRESULT ReadLineMode(int& lineMode);
  // E_FAIL: there is nothing to take the direction from; the line's own stands in.
  HRESULT ComputeLineOrientation(int& lineMode, QORBaseUnknown_var& element, double& degrees,
                                 QORMathVector2D& direction);
  // Makes the constraint measure that way. Changed: the modes were others before, so that elements must be adapted.
  void ApplyLineMode(int lineMode, const QORMathVector2D* direction, bool changed);
  bool CanLieAlong(const QORBaseUnknown_var& element, int lineMode);  // also when the mode needs no element
  HRESULT ApplyOrientationReference(int lineMode, const QORBaseUnknown_var& element, double degrees, bool changed);
  void SwitchType(int lineMode);
  void ForgetFormerDirection(int lineMode, const QORMathVector2D* direction);
};

// The same for lines that can't be foreshortened.
class QORDrwDimDimensionLineCircular : public QORImplements<QORIDrwDimDimensionLineCircular>,
                                       public QORDrwDimDimensionLine {
  QOR_CLASS(QORDrwDimDimensionLineCircular, QORBaseUnknown, QORCodeExtension, "CircularDimLine")
};
class QORDrwDimDimensionLineCurvilinear : public QORImplements<QORIDrwDimDimensionLineCurvilinear>,
                                          public QORDrwDimDimensionLine {
  QOR_CLASS(QORDrwDimDimensionLineCurvilinear, QORBaseUnknown, QORCodeExtension, "CurvilinearDimLine")
};

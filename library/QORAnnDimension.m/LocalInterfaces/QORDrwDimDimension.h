// The door to a dimension: what kind it is, its lines, its value and what it measures, and how it is placed. It keeps
// nothing itself; all lies in the early objects, the attributes and the model of the dimension.
#pragma once

#include "host/math/math2d.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

class QORDrwDimDimension : public QORDrwDimension {
  QOR_CLASS(QORDrwDimDimension, QORIDrwDimDimension, QORCodeExtension, "DrwDimension")

 public:
  QORIView_var GetView() override;
  int GetDimensionType() override;  // DrwDimNoType without early object
  QORIDimCst_var GetDimCst() override;
  int GetViewMode() override;
  void SetViewMode(unsigned char mode) override;
  unsigned char GetSymmetryMode() override;
  void SetSymmetryMode(unsigned char mode) override;
  void SetDimCst(QORBaseUnknown_var& constraint) override;
  void SetAngleSector(int sector) override;
  void GetAngleSector(int& sector) override;

  QORIDrwDimExtensionLine_var GetExtensionLine() override;
  QORIDrwDimDimensionLine_var GetDimensionLine() override;
  QORIDrwDimValue_var GetValue() override;
  void ShowDualValue() override;
  void HideDualValue() override;

  HRESULT GetConstraint(QORBaseUnknown** object) override;
  HRESULT GetAnalysisTypes(QORRawCollint& types) override;

  // E_UNEXPECTED without the extension that keeps it.
  HRESULT SetClipping(const double point[2], int mode) override;
  HRESULT GetClipping(double point[2], int* mode) override;
  HRESULT RemoveClipping() override;
  HRESULT GetClippingMode(int* mode) override;

  // ---- Which way the value stands

  HRESULT GetAutoMode(int* mode) override;
  HRESULT SetAutoMode(int mode) override;
  HRESULT IsAutoModeAvailable(unsigned char* available) override;
  HRESULT GetValueSide(int* side) override;
  HRESULT SetValueSide(int side) override;
  HRESULT IsValueSideAvailable(unsigned char* available) override;

  // ---- Place

  void SetPosition(const double position[2]) override;
  void MoveDimensionLine(const QORMathPoint2D& point, int sectorMode) override;
  int PositionFromPoint(const QORMathPoint2D& point, int movedPart, int sectorMode) override;
  void SetOverrunFromPoint(const QORMathPoint2D& point) override;
  HRESULT MoveValue(double dx, double dy) override;
  void MoveToView(QORIView_var view) override;
  void Move(const double vector[2]) override;
  void BeginMove() override;
  void EndMove() override;
  void RefreshYqPositioning() override;

  // As drawn. Untouched while nothing is.
  void GetYqValuePosition(double position[2], int place) override;
  void GetYqGeometry(QORMathPoint2D& p1, int& flag1, int& line1, QORMathPoint2D& p2, int& flag2, int& line2,
                     int& curveFlag, QORMathPoint2D& p3) override;
  void GetYqGeometryExtended(int& unused, int& curveFlag, QORMathPoint2D& a1, QORMathPoint2D& b1, int& type1,
                             int& state1, QORMathPoint2D& a2, QORMathPoint2D& b2, int& type2, int& state2) override;

 private:
  bool HasSidesInTwoParts();
  HRESULT SetMode(const DimByte& slot, int mode, HRESULT known, bool isAvailable);

  // Of a radius or diameter, with its line and its value.
  HRESULT PutSecondPartAt(const QORMathPoint2D& point, int sectorMode);
  HRESULT PutLeaderThrough(const QORMathPoint2D& point, const QORIDrwDimDimensionLine_var& line);
  // S_FALSE: it stands in the middle of the line.
  HRESULT PutValueAt(const QORMathPoint2D& point, int movedPart, const QORIDrwDimDimensionLine_var& line);
  bool TakeSideOfCircle(const QORMathPoint2D& point);
  HRESULT TakeSideOfLine(const QORMathPoint2D& point);
  bool PutsValueIntoShortening(const QORMathVector2D& shift);
  void TellChange();
};

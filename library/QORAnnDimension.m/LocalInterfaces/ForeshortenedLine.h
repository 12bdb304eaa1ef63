// The foreshortened form of a dimension line, in its present and its older interface. The two give operations of one
// name different results, so each has a class of its own; the dimension line derives from both.
#pragma once

#include "interfaces/dimension_line.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

// Whether the begin point is computed anew each time, or stays where it was put (SetMoveBehavior).
enum BeginPointBehavior : int { BeginPointIsComputed = 1, BeginPointStays = 2 };

// What is set for the foreshortening stays when the line becomes plain again, but for its begin point.
class ForeshortenedLine : public QORImplements<QORIAnnDimensionLineForeshortened> {
 public:
  HRESULT GetValueLocationMode(int& mode) override;
  HRESULT GetSegmentOrientationMode(int& mode) override;
  HRESULT GetForeShortenAngle(double& degrees) override;
  HRESULT GetForeShortenSymbolScale(double& scale) override;
  HRESULT GetForeShortenSymbolRatio(double& ratio) override;
  HRESULT SetValueLocationMode(int mode) override;
  HRESULT SetSegmentOrientationMode(int mode) override;
  HRESULT SetForeShortenAngle(double degrees) override;
  HRESULT SetForeShortenSymbolScale(double scale) override;
  HRESULT SetForeShortenSymbolRatio(double ratio) override;

  HRESULT GetCenterPoint(QORMathPoint2D& centre) override;
  HRESULT SetCenterPoint(const double centre[2]) override;
  HRESULT SetMoveBehavior(int behavior) override;  // a change drops the reference, and the point once it is computed
  HRESULT GetMoveBehavior(int& behavior) override;
  // The one that was set, else the centre; computed when there is neither, or when it always is.
  HRESULT GetBeginingPoint(QORMathPoint2D& point) override;
  HRESULT SetBeginingPoint(const QORMathPoint2D& point) override;

  // E_INVALIDARG: the element can't be followed, or stands in another view.
  HRESULT SetBeginingPointReference(const QORBaseUnknown_var& element) override;
  HRESULT GetBeginingPointReferenceGeometry(QORAnn2DGeometry*& geometry) override;  // S_FALSE: there is no reference
  HRESULT HasBeginingPointReference(bool& has) override;
  HRESULT RemoveBeginingPointReference() override;

  HRESULT IsForeshortened(unsigned char& flag) override;
  HRESULT SetForeshortened(unsigned char flag) override;

 private:
  DimSlots Slots() const { return DimSlots(QORGetEarlySpec(GetImpl())); }
  HRESULT ReadMode(const DimInteger& parameter, int& mode, const char* complaint) const;
  HRESULT WriteMode(const DimInteger& parameter, int mode, const char* complaint) const;
  HRESULT RemoveBeginingPoint();
};

// Leads to the other, and turns its failures into the values that the interface names.
class OlderForeshortenedLine : public QORImplements<QORIDrwDimDimensionLineForshortened> {
 public:
  int GetValueLocationMode() override;
  int GetSegmentOrientationMode() override;
  double GetForshortenedAngle() override;
  double GetSymbolScale() override;
  double GetSymbolRatio() override;
  void SetValueLocationMode(int mode) override;
  void SetSegmentOrientationMode(int mode) override;
  void SetForshortenedAngle(double degrees) override;
  void SetSymbolScale(double scale) override;
  void SetSymbolRatio(double ratio) override;
  HRESULT GetCenterPoint(double point[2]) override;
  HRESULT SetBeginingPoint(const double point[2]) override;
  HRESULT SetMoveBehavior(int behavior) override;
  HRESULT GetMoveBehavior(int* behavior) override;
};

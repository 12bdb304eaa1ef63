// Distances between two elements, and lengths of one.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"

// What both kinds of distances do with two circles: they measure from one to the other along a ray from the centre.
class QORAnnExpCirclePair : public QORAnnExpert {
 protected:
  using QORAnnExpert::QORAnnExpert;

  bool AreConcentric() const;  // two circles about one centre that differ in their radius
  // Measures on the side of the pick, or on that which the records tell (apLeft, apRight). Where the arcs end before
  // they get there, on the other one.
  HRESULT ComputeCirclePair(bool isOldData);
};

// DrwDimDistance of two elements, DrwDimLength of one. Of two more the length reaches from one to the other.
//
// A distance between concentric circles becomes a DrwDimDistanceOffset.
class QORAnnExpDistance : public QORAnnExpCirclePair {
 public:
  explicit QORAnnExpDistance(const QORAnnRequest& request);

 protected:
  HRESULT CheckLocalRules() override;
  HRESULT Generate3D() override;
  HRESULT Generate2D() override;
  HRESULT CheckLocal2DRules() override;
  HRESULT DispatchDimCase() override;

 private:
  bool IsOutlinePicked() const;
  bool EndsInCircles() const;
  bool IsLeftOfBall(const QORAnnMeasured& element, const QORMathPoint2D& side) const;
  enum class Source { Picks, Records };  // what tells a point of an element
  HRESULT CheckLength() const;
  HRESULT CheckDistance() const;
  bool HangsOnCircles() const;
  QORMathDirection2D ComputeMeasureDirection(Source source);
  void KeepOnArcs(const QORMathDirection2D& along);
  static bool GetCharacteristicPoint(QORAnnMeasured& element, Source source, QORMathPoint2D& point);
  void Settle(QORMathDirection2D& along, QORMathDirection2D& extension, QORMathPoint2D anchors[2]);
  void ComputeAnchorPoints(Source source, const QORMathDirection2D& extension, QORMathPoint2D anchors[2]);
  void AdjustLineAnchors(const QORMathPoint2D& place, const QORMathDirection2D& extension, QORMathPoint2D anchors[2]);
  void ChooseEndsSquareTo(const QORMathDirection2D& extension, QORMathPoint2D anchors[2]);
  void HideCoveredExtensionLines();
};

// The distance between two lines or curves, measured square to the first one where it was picked.
//
// Circles are also measured along a direction that is prescribed.
class QORAnnExpDistanceOffset : public QORAnnExpCirclePair {
 public:
  using QORAnnExpCirclePair::QORAnnExpCirclePair;

 protected:
  HRESULT CheckLocal2DRules() override;
  HRESULT DispatchDimCase() override;

 private:
  struct Offset {
    QORMathPoint2D onFirst, onSecond;
    bool isSquare;  // else the second element ends before
  };
  std::optional<Offset> FindOffset(const QORMathPoint2D& from) const;
  std::optional<Offset> FindStoredOffset(const std::optional<QORMathPoint2D>& from);
};

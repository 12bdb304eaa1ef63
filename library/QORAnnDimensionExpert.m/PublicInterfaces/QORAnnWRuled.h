// Base of the analyzers of cylinders and cones, whose silhouettes are straight.
#pragma once

#include <cstdint>
#include <optional>

#include "host/math/ranges.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRound.h"

class QORElementarySurface;
using QORElementarySurface_var = QORVar<QORElementarySurface>;

class QORAnnWRuled : public QORAnnWRound {
 public:
  // The sides of the silhouette as a view on that plane shows them, null for the analyzer's own. S_FALSE: the view
  // doesn't show this side, as the face is only part of a turn; a diameter needs it all the same. E_FAIL: there is no
  // face, or the plane lies across the axis; for a cone that throws a QORAnnError.
  HRESULT GetLeftEdge(QORAnnLine& line, const QORMathPlane* plane = nullptr) const { return GetEdge(line, plane, 1); }
  HRESULT GetRightEdge(QORAnnLine& line, const QORMathPlane* plane = nullptr) const { return GetEdge(line, plane, -1); }

  void TakeAsLength(QORAnn3DGeometry& side, QORAnnAssociativity& record) override;

  HRESULT Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) override;
  using QORAnnWire::Extract;

 protected:
  using QORAnnWRound::QORAnnWRound;
  // The axis line of the element, whose surface that is. Call it after SetAxis.
  void MeasureAxis(const QORElementarySurface_var& surface, double halfAngle);

  HRESULT GetShape(const Shape& shape, QORAnn3DGeometry& geometry) const override;
  virtual HRESULT GetCircle(int number, QORAnnCircle& circle) const = 0;
  virtual HRESULT RefuseSides() const { return E_FAIL; }  // the plane lies across the axis
  Shape PickSide(const QORMathPoint2D& pick) const;       // or the axis, unless only sides count

  double startRadius_ = 0, endRadius_ = 0;  // at the ends of the axis line

 private:
  // What the view shows of a side, on all faces that the element was parted into.
  std::vector<NamedRange<std::uint32_t>> ListPieces(const QORLine_var& side) const;
  // The piece of a side that is picked, once the record tells what it ends at.
  std::optional<QORAnnLine> RememberPiece(const QORLine_var& side, QORAnnAssociativity& record) const;
  HRESULT GetEdge(QORAnnLine& line, const QORMathPlane* plane, int side) const;
  std::optional<QORAnnLine> JoinPieces() const;
};

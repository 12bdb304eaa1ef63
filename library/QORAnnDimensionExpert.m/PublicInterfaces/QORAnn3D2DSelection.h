// A pick in a generated view. It becomes one of the element of the part that the picked line shows, so that the
// dimension follows the part.
#pragma once

#include "interfaces/dimension.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

//   QORAnn3D2DSelection selection(view, item, nullptr, &pick, AnnPickElement, configuration);
//   QORAnn2DType type;
//   if (SUCCEEDED(selection.Compute2DType(type))) selection.Get2DGeometry(geometry, 0);
class QORAnn3D2DSelection : public QORAnnSelection {
  QOR_PLAIN_CLASS(QORAnn3D2DSelection, QORAnnSelection)
 public:
  // The pick moves onto the item, unless it means the centre of a circle. An element that is no item gives an ordinary
  // selection.
  QORAnn3D2DSelection(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element,
                      const QORBaseUnknown_var& product, const QORMathPoint2D* pick, QORAnnInfo info,
                      const QORAnnConfiguration& configuration);

  QORAnnSelection* Copy() const override { return new QORAnn3D2DSelection(*this); }

  // Finds the element, or else takes the line as it is drawn. E_FAIL: neither can be dimensioned.
  HRESULT Compute2DType(QORAnn2DType& type);

  // Finds the element for a way of measuring. The true size needs the plane that it is measured in. Approximate: the
  // line counts as it is drawn, as it does in approximate views unless the settings say otherwise. Wanted prefers edges
  // (d3Edge) or planes (d3Plane). E_FAIL: there is none, and the line stays the element, without geometry.
  HRESULT FormatReliantData(QORDrwDimMeasuringMode mode, unsigned char approximate, QORAnn3DType wanted,
                            unsigned char option, const QORMathPlane* plane, unsigned char asItself);

 private:
  void MoveOntoItem();
  HRESULT TakeDrawnLine();
  void TakeCell(QORDrwDimMeasuringMode mode, QORAnn3DType wanted, const QORMathPlane* plane, bool asItself);
  void TakeFeatureCurve();
};

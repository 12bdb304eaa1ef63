// A pick in a generated view. It becomes one of the element of the part that the picked line shows, so that the
// dimension follows the part.
#pragma once

#include "interfaces/dimension.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

// How much of a face or edge a pick stands for that notches have cut in pieces.
enum QORAnnPieces : unsigned char {
  AnnAllPieces = 0,  // the whole, as other elements are measured from it
  AnnOnePiece = 1,
  AnnShownPiece = 2  // one piece, as long as the picked line shows it: the edge, where its face is longer
};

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
  // (d3Edge) or planes (d3Plane), the pieces are QORAnnPieces. E_FAIL: there is none, and the line stays the element,
  // without geometry.
  HRESULT FormatReliantData(QORDrwDimMeasuringMode mode, unsigned char approximate, QORAnn3DType wanted,
                            unsigned char option, const QORMathPlane* plane, unsigned char pieces);

  // The same for a dimension of that kind, whatever the pick was asked for before. A line that counts as it is drawn
  // stays one. The plane is that of the true size, or null.
  HRESULT FormatFor(QORDrwDimType kind, QORDrwDimMeasuringMode mode, const QORMathPlane* plane);

  // Of straight edges that lie behind each other in the view, takes the one that meets that of the other pick in space.
  // Any other would part from it as soon as the part is seen from another side.
  void TakeEdgeThatMeets(const QORAnnSelection& other);

 private:
  void MoveOntoItem();
  HRESULT TakeDrawnLine();
  void TakeCell(QORAnn3DType wanted, const QORMathPlane* plane, QORAnnPieces pieces);
  void TakeFeatureCurve();

  // What the element was found for.
  struct Purpose {
    QORAnn3DType wanted = d3Undef;
    std::optional<QORMathPlane> trueSizePlane;
    QORAnnPieces pieces = AnnAllPieces;
  };
  std::optional<Purpose> purpose_;
};

// From an element of a part to the geometry that a dimension is built on, and on to what the view shows of it. The one
// place that knows which analyzer is for which element.
#pragma once

#include <memory>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotable.h"

class QORAnnWire;
struct QORAnnListing;
class QORCell;
using QORCell_var = QORVar<QORCell>;

//   QORAnnOperator3D2D analysis(&selection);
//   if (SUCCEEDED(analysis.Generate3D(geometry, record))) analysis.Generate2D(shown);
class QORAnnOperator3D2D {
 public:
  // Works on a copy of the annotable. A plane that is given must be in the element's coordinates; else it is that of
  // the view.
  QORAnnOperator3D2D(const QORMathPlane& plane, const QORAnnAnnotable* annotable);
  explicit QORAnnOperator3D2D(const QORAnnAnnotable* annotable);
  virtual ~QORAnnOperator3D2D();

  QORAnnWire* CreateWire() const;  // new, the caller deletes it; null when the element can't be analysed

  // The cell is the element's, or what a section cuts out of it. An element that can't be analysed: S_OK, and the
  // geometry is empty.
  HRESULT Generate3D(QORAnn3DGeometry& geometry, QORAnnAssociativity& record, QORCell_var& cell);
  HRESULT Generate3D(QORAnn3DGeometry& geometry, QORAnnAssociativity& record);
  HRESULT Set3DGeometry(const QORAnn3DGeometry& geometry);  // instead of Generate3D
  HRESULT Generate2D(QORAnn2DGeometry& geometry) const;     // E_FAIL, and untouched: there is no 3D geometry

  // Everything of the element that can be dimensioned in this view. E_FAIL: nothing.
  HRESULT ListGeometry(QORAnnListing& listing) const;

 private:
  std::unique_ptr<QORAnnAnnotable> annotable_;
  QORMathPlane plane_;
  QORAnn3DGeometry result_;
};

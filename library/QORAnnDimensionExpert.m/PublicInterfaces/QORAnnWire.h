// Base of the analyzers. An analyzer finds the geometry that a dimension can be built on in one element of a part: an
// edge, an axis, a side of a silhouette, with the record by which it is found again.
#pragma once

#include <memory>
#include <vector>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotable.h"

class QORCell;
using QORCell_var = QORVar<QORCell>;
class QORAnnParent;
class QORAnnSelection;
class QORFace;
using QORFace_var = QORVar<QORFace>;

// What an analyzer finds to measure on an element.
struct QORAnnListing {
  struct Entry {
    QORAnn3DGeometry geometry;
    QORAnnAssociativity record;
  };
  const Entry* GetChosen() const {  // null: none was picked
    return chosen >= 1 && chosen <= static_cast<int>(entries.size()) ? &entries[chosen - 1] : nullptr;
  }

  std::vector<Entry> entries;
  int chosen = 0;       // the rank of the picked one, from 1
  double distance = 0;  // of the pick from it, in the view
};

// Made for one question, on a copy of the annotable. The plane is that of the view, in the element's coordinates.
class QORAnnWire {
 public:
  QORAnnWire(const QORMathPlane& plane, const QORAnnAnnotable* annotable);
  QORAnnWire(const QORAnnWire&) = delete;
  QORAnnWire& operator=(const QORAnnWire&) = delete;
  virtual ~QORAnnWire() = default;

  // What was picked, or for a parent what its record names. E_FAIL: the view shows nothing there that can be
  // dimensioned. The first form also tells the cell, where that isn't the element itself.
  virtual HRESULT Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record, QORCell_var& cell);
  virtual HRESULT Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) = 0;

  // All there is. Here: what Extract finds, and its answer; there is one entry even when that is nothing.
  virtual HRESULT ListGeometry(QORAnnListing& listing);

  // For the length of what Extract found: the record tells how to find that again, from end to end, whatever parts it
  // then. Takes only the piece that was picked of what is parted already.
  virtual void TakeAsLength(QORAnn3DGeometry&, QORAnnAssociativity&) {}

  virtual QORAnnViewing GetOrientation() const = 0;  // how the view looks at the element
  virtual HRESULT GetType(QORAnnType& type, QORAnnSurfType& surfaceType) const;

 protected:
  const QORAnnConfiguration& GetWireConfiguration() const;
  // The annotable is one of the two: somebody has picked it, or a dimension measures it already. Else null.
  const QORAnnSelection* GetSelection() const;
  const QORAnnParent* GetParent() const;
  QORAnnAssociativity GetStoredRecord() const;  // that the annotable came with
  // Where a selection was picked, in the coordinates of the analyzer's plane.
  HRESULT GetSelectionPointInProjectionPlane(QORMathPoint2D& point) const;
  // Sets the pick distance of a selection. For any other annotable it stays 0.
  void MeasurePick(const QORAnn3DGeometry& found);
  // The outermost points of the element's faces along the axis, on the axis.
  HRESULT GetFaceExtremumsAlongAxis(const QORMathLine& axis, QORMathPoint& low, QORMathPoint& high) const;
  // A face whose surface reaches as far as all pieces of the element together. S_FALSE: some pieces lie on another
  // surface, or outside. With completeTorus the pieces of a torus may lie anywhere on it. The face is in no container:
  // it lives as long as its handle.
  HRESULT CreateRelimitedFace(QORFace_var& face, unsigned char completeTorus) const;

  // What the element lies on as a whole: the surface of that face, else what the element was recognised as, or the
  // element itself.
  QORBaseUnknown_var GetWholeSurface() const;

  std::unique_ptr<QORAnnAnnotable> annotable_;  // null when none was given
  QORMathPlane plane_;
  double pickDistance_ = 0;  // in the plane, of the pick from what Extract found

 private:
  HRESULT FindWholeSurface(QORFace_var& main, QORSurface_var& whole, int& orientation,
                           unsigned char completeTorus) const;
};

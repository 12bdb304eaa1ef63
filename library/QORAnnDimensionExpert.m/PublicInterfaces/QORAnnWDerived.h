// Base of the analyzers that first make edges or points of an element, its silhouette or what a section cuts out of it,
// and then have the one that is meant analysed as if that had been picked.
#pragma once

#include <cstdint>
#include <optional>

#include "host/math/ranges.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"

class QORAnnWDerived : public QORAnnWire {
 public:
  // The cell is the edge or vertex that is meant, which no container holds. Nothing there: the geometry is empty.
  HRESULT Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record, QORCell_var& cell) override;
  HRESULT Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) override;
  // Of a selection; E_FAIL for anything else.
  HRESULT ListGeometry(QORAnnListing& listing) override;
  QORAnnViewing GetOrientation() const override;
  HRESULT GetType(QORAnnType& type, QORAnnSurfType& surfaceType) const override;  // S_FALSE: it stands for any

  // Where a piece of what a face shows ends at the same borders of the face as the one of the record: the more, the
  // more like that it is.
  enum SameEnds : int { NoEnd = 0, OtherEnd = 1, OwnEnd = 2, BothEnds = OwnEnd | OtherEnd };  // own: there it hangs
  static SameEnds CompareEnds(const QORFace_var& face, const QORCell_var& piece, const QORAnnAssociativity& record);
  // Where the piece lies on the whole curve, and what it ends at there. The transformation takes the piece to the
  // curve.
  static std::optional<NamedRange<std::uint32_t>> FindNamedRange(const QORFace_var& face, const QORCell_var& piece,
                                                                 const QORCurve_var& whole,
                                                                 const QORMathTransformation& place = {});
  // A number for the one edge in which a wall ends, as the record keeps it.
  static double PackBorder(const std::string& label);

 protected:
  using QORAnnWire::QORAnnWire;

  // The edges, or else the vertices, in the order by which drawings remember them. No container may hold them.
  virtual HRESULT MakeCells(const QORCell_var& element, QORListValQORBaseUnknown_var& cells) = 0;
  // What other lines of a section's profile cut of the face in the same line, and the way from there to these cells.
  struct Piece {
    QORCell_var edge;
    QORMathTransformation way;
  };
  virtual std::vector<Piece> ListPiecesBehindSteps(const QORFace_var&) { return {}; }

  HRESULT ExtractFrom(const QORCell_var& element, QORAnn3DGeometry& geometry, QORAnnAssociativity& record,
                      QORCell_var& cell);
  // Lists the cells, which are one edge or vertex together, as if they had been picked where the element was. The
  // record tells which piece of the element they are.
  HRESULT ListCells(const QORListValQORBaseUnknown_var& cells, const QORAnnAssociativity& found,
                    QORAnnListing& listing) const;

 private:
  int ChooseRank(const QORFace_var& face, const QORListValQORBaseUnknown_var& cells, QORAnnAssociativity& record) const;
  void Analyse(const QORCell_var& cell, QORAnn3DGeometry& geometry) const;
  void ReachOverGaps(const QORBaseUnknown_var& element, QORAnn3DGeometry& geometry, QORCell_var& cell);
  template <class Kind>
  void TakePlace(Kind& annotable) const;
};

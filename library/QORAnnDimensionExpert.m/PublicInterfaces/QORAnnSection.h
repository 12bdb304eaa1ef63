// Analyzer of what a section or breakout cuts: a face shows the edge where it is cut, an edge the point.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWDerived.h"

class QORAnnSection : public QORAnnWDerived {
 public:
  using QORAnnWDerived::QORAnnWDerived;

  // How far a line of a profile cuts, counted from its start.
  struct Reach {
    double length;
    bool isOpenBefore = false, isOpenBehind = false;
    bool operator==(const Reach&) const = default;
  };
  // What cuts an element, in its coordinates.
  struct Knife {
    QORMathPlane plane;
    std::optional<Reach> reach;  // none: all of the plane
    bool operator==(const Knife&) const = default;
  };

  // The edges of several faces count as one, as far as they join.
  HRESULT ListGeometry(QORAnnListing& listing) override;
  void TakeAsLength(QORAnn3DGeometry&, QORAnnAssociativity& record) override { record.IsLength = record.RealA > 0; }
  // Edges by where they lie in the part, whichever way it was cut.
  static void SortByPlace(QORListValQORBaseUnknown_var& edges);

 protected:
  HRESULT MakeCells(const QORCell_var& element, QORListValQORBaseUnknown_var& cells) override;
  std::vector<Piece> ListPiecesBehindSteps(const QORFace_var& face) override;

 private:
  HRESULT FindKnife(const QORISpecObject_var& profile, Knife& knife) const;
  HRESULT CutWith(const QORISpecObject_var& profile, const QORCell_var& element, QORListValQORBaseUnknown_var& cells);
  void KeepSide(const QORCell_var& element, QORListValQORBaseUnknown_var& edges) const;
};

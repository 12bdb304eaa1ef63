// What a dimension keeps of its last computation: the ends and the centre of its line, then the same of its extension
// lines.
#pragma once

#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"

// Takes a snapshot of six points from a dimension's two lines or from a computed description, and
// writes it back to either, so that results can be carried between them. Both directions use the
// same order of points.
struct StoredPoints {
  StoredPoints(const QORIDrwDimDimensionLine_var& line, const QORIDrwDimExtensionLine_var& extension) {
    line->GetDimLinePoints(&points[0].x, &points[1].x, &points[2].x);
    extension->GetExtLinePoints(&points[3].x, &points[4].x, &points[5].x);
  }
  explicit StoredPoints(const QORIDrwDimDimension_var& dimension)  // which has its lines
      : StoredPoints(dimension->GetDimensionLine(), dimension->GetExtensionLine()) {}
  explicit StoredPoints(QORAnnDescription& computed)
      : points{computed.Pt1LDC(), computed.Pt2LDC(), computed.PtLDCC(),
               computed.Pt1LDR(), computed.Pt2LDR(), computed.Pt1LRC()} {}

  void PutInto(const QORIDrwDimDimensionLine_var& line, const QORIDrwDimExtensionLine_var& extension) const {
    line->SetDimLinePoints(&points[0].x, &points[1].x, &points[2].x);
    extension->SetExtLinePoints(&points[3].x, &points[4].x, &points[5].x);
  }
  void PutInto(const QORIDrwDimDimension_var& dimension) const {
    PutInto(dimension->GetDimensionLine(), dimension->GetExtensionLine());
  }
  // Seven points are asked for and six are kept, so the last one fills both final places.
  void PutInto(QORAnnDescription& description) const {
    description.SetPoints(points[0], points[1], points[2], points[3], points[4], points[5], points[5]);
  }
  const double* GetCoordinates() const { return &points[0].x; }

  // Point i starts at coordinate 2i, so points[4].x is number 8. DimMathBlock has the extension
  // lines first: points[0].x belongs to its real 7, points[3].x to real 1.
  QORMathPoint2D points[6];
};
// Whoever reads GetCoordinates as twelve doubles in a row needs points without padding or further
// members.
static_assert(sizeof(StoredPoints) == 12 * sizeof(double));

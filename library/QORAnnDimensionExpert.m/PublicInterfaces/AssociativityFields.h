// The order in which connectors and constraints store what an annotation is tied to: a list of integers and one of
// reals.
#pragma once

#include "host/drawing/records.h"

// Constraints have all but the last one, which only says how an element was picked. Old lists are shorter too.
inline constexpr int QORAnnAssociativity::*AssociativityIntegers[] = {
    &QORAnnAssociativity::Contour,    &QORAnnAssociativity::CurvePoint, &QORAnnAssociativity::Interpretation,
    &QORAnnAssociativity::SubElement, &QORAnnAssociativity::Side,       &QORAnnAssociativity::CellIndex,
    &QORAnnAssociativity::DrawItem};
inline constexpr double QORAnnAssociativity::*AssociativityReals[] = {
    &QORAnnAssociativity::DataVersion, &QORAnnAssociativity::RealA, &QORAnnAssociativity::Parameter,
    &QORAnnAssociativity::RealB};

// The lists have no place for IsLength: the number of such a piece is stored below zero, and this one for a whole line.
inline constexpr double WholeLength = -0.5;
inline QORAnnAssociativity HideLength(QORAnnAssociativity record) {
  if (record.IsLength) record.Parameter = record.Parameter > 0 ? -record.Parameter : WholeLength;
  return record;
}
inline void FindLength(QORAnnAssociativity& record) {
  record.IsLength = record.Parameter < 0 && record.CurvePoint != apParam;  // places on a curve may lie there, too
  if (record.IsLength) record.Parameter = record.Parameter == WholeLength ? 0 : -record.Parameter;
}

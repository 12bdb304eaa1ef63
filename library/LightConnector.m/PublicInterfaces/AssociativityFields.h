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

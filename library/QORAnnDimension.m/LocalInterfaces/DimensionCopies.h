// What dimensions share with their copies, and what they don't.
#pragma once

#include "host/drawing/constraints.h"
#include "host/drawing/records.h"
#include "interfaces/dimension.h"

// A mark on the copy of a dimension that stands in a view of a drawing, until the copy has found its place.
inline constexpr const char* CopyOfDrawnDimension = "CopyOfDimOfQVDDim";
// The same on that of a dimension between two components: another view may show one part for both.
inline constexpr const char* MeasuredBetweenComponents = "MeasuredBetweenComponents";
// In degrees, how the system of the original measures, until the copy has found its place.
inline constexpr const char* DirectionOfOriginalSystem = "DirectionOfOriginalSystem";

// Whether a constraint serves another dimension of its drawing than that of the early object: a local copy measures as
// its original does.
bool IsMeasuredByAnother(const QORISpecObject_var& constraint, const QORISpecObject_var& early);
// With the connectors that were made for it. The geometry that it measures stays.
void DeleteMeasuredConstraint(const QORICst_var& constraint);

// While one lives, a distance may get another constraint, on lines that look the same. That still tells which of its
// ends are centres of holes: who leads it to other holes means their centres, too.
class KeptCentres {
 public:
  explicit KeptCentres(const QORIDrwDimDimension_var& dimension);
  KeptCentres(const KeptCentres&) = delete;
  ~KeptCentres();

 private:
  const QORIDrwDimDimension_var dimension_;
  QORAnnAssociativity places_[2];
};

// Tolerances and number formats are known by their place in the lists of the standard, where another drawing may have
// something else: a length in millimetres would come out in inches. So the copy in the clipboard, which has no
// standard, tells their names, and each copy in a drawing has them where they stand there.
void CarryStyles(const QORIDrwDimDimension_var& source, const QORIDrwDimDimension_var& copy);

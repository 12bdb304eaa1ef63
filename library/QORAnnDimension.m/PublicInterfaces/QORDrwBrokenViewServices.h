// Dimensions in broken views: they are drawn where the view shows their geometry, and measure what is not cut.
#pragma once

#include "host/math/math2d.h"
#include "host/runtime/object.h"

class QORAnnDescription;
class QORIDrwDimDimension;
using QORIDrwDimDimension_var = QORVar<QORIDrwDimDimension>;
class QORIView;
using QORIView_var = QORVar<QORIView>;
class QORPCurve;
using QORPCurve_var = QORVar<QORPCurve>;

// In a view without breaks every operation answers S_OK and changes nothing.
class QORDrwBrokenViewServices {
 public:
  static bool IsViewBroken(const QORIView_var& view);
  // Moves a curve, as a whole, to where the broken view shows its start. One that starts inside a break stays.
  static HRESULT TranslatePCurve(const QORIView_var& view, QORPCurve_var& curve);

  // A computed dimension: its points go where the view shows them, and its value becomes that of the whole part.
  static HRESULT AdjustDimForBrokenView(const QORIView_var& view, const QORIDrwDimDimension_var& dimension,
                                        QORAnnDescription& description);
  // The position of a dimension on generated geometry, as computations want it. Radii, diameters and fillets are
  // computed where they are shown: theirs is only ever converted into the broken view, that of all others only out of
  // it.
  static HRESULT AdjustDimPosForBrokenView(const QORIView_var& view, const QORIDrwDimDimension_var& dimension,
                                           double position[2], bool outOfBrokenView);
  // Where the view would show that place without its breaks, if the dimension measures a part: they move nothing that
  // is drawn in the view.
  static QORMathPoint2D FindUnbroken(const QORIDrwDimDimension_var& dimension, const QORMathPoint2D& shown);
  // Where the dimension keeps a place that the view shows, and where the view shows the position that it keeps. Radii,
  // diameters and fillets keep it as it is shown, all others as it would be without breaks.
  static QORMathPoint2D FindKeptPosition(const QORIDrwDimDimension_var& dimension, const QORMathPoint2D& shown);
  static QORMathPoint2D FindShownPosition(const QORIDrwDimDimension_var& dimension, const QORMathPoint2D& kept);
  // Shifts the position by as much the other way.
  static HRESULT AdjustDimPosInBrokenView(const QORIView_var& view, const QORIDrwDimDimension_var& dimension,
                                          double position[2]);
};

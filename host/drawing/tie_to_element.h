// Ties of annotations and leaders to elements. Each refers to an element, or through a connector to a cell of a part,
// and follows what the view shows of that. For the sources of this folder alone.
#pragma once

#include <vector>

#include "host/drawing/generated.h"
#include "host/drawing/records.h"
#include "host/features/fields.h"
#include "host/features/telling.h"

// What the ties of places and of directions have in common.
class QORTieToElement : public QORSpecObjectExt, public QORImplements<QORITelling> {
 public:
  // Whatever has lost its element stays where it is, until the element comes back.
  Telling TellsFailure() override;
  // Takes a connector along that was made for it alone.
  void remove(int mode) override;

  // Whether there is nothing to be tied to: it is gone, or no element of a view.
  static bool IsLost(const QORBaseUnknown_var& reference);
  static bool IsGoneFromView(const QORBaseUnknown_var& element);
  // The lines come with it, since nothing can be placed on them before they are up to date, or else the plane in which
  // the part is seen. A part that is detached doesn't miss what it referred to.
  static void Refer(const QORFields& tie, const QORBaseUnknown_var& element);

  // The 2D element that a reference stands for: the item that shows the cell of a connector, of several the given
  // piece, or in an annotation plane the outline on that side next to the point; or a drawn element that a connector
  // points at; else the reference itself. Null while the view doesn't show it, as inside of a break.
  static QORBaseUnknown_var FindShown(const QORBaseUnknown_var& reference, const QORBaseUnknown_var& piece = {},
                                      const QORMathPoint2D& point = {}, int side = 0);

 protected:
  QORFields Fields() const { return QORFields(this); }
  QORBaseUnknown_var GetReference() const { return Fields().GetObject("Reference"); }
  // Then it has to go as well. An element in a closed document is only away.
  bool HasLostReference() const;

  // The lines that show the reference, and that something can be put on: several where the view is broken, and around a
  // flat face.
  QORListValQORIDrawItem_var ListPieces() const;
  // The one that a point belongs to. Null: there is one at most, or they all lie on each other.
  QORBaseUnknown_var FindPiece(const QORMathPoint2D& point) const;
  // Of the outline that an annotation plane shows next to the point. 0: it shows none.
  int FindSide(const QORMathPoint2D& point) const;

  // The direction of an element at a point: its tangent, or the view's x axis for one without directions.
  static QORMathDirection2D FindDirection(const QORBaseUnknown_var& element, const QORMathPoint2D& point,
                                          QORAssProjectingMode mode);
  // The characteristic points of an element; the origin of the view when it has none.
  static std::vector<QORMathPoint2D> ListPoints(const QORBaseUnknown_var& element);
  static int FindNearest(const std::vector<QORMathPoint2D>& points, const QORMathPoint2D& to);  // its index
};

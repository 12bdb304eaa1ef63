// What there was to see of an element when something was tied to it last. It tells what has become of the element
// since.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "host/drawing/item_places.h"
#include "host/drawing/support.h"
#include "host/features/document.h"
#include "host/modeler/same_shape.h"

struct QORSeenElement {
  QORSupport::Kind kind = QORSupport::None;
  QORMathPoint2D middle;
  int pieces = 0;              // of its edge, or of the outline of a round face on its side. 0: its part was closed
  std::vector<double> extent;  // as QORFindExtent tells it
  QORViewInPart view;          // how the view lay in the axes of the part
  QORMathPoint place;          // of the tie, in the same axes
  std::optional<QORMathTransformation> frame;      // as QORFindFrame tells it
  std::optional<QORMathTransformation> ofFeature;  // as QORFindFrameOfFeature tells it
  QORUnicodeString document;                       // the identifier of that of the part
  std::optional<QORSpread> spread;                 // of its body
  QORUnicodeString told = {};  // the same of the part that the annotation tells of: the next one may lack the element
  QORUnicodeString assemblies = {};  // the same of those in which its component stands
  int number = 0;                    // of its piece, as QORGetPieceNumber tells it
  bool hasOtherOutline = false;      // it lies on a round part that has exchanged its sides since

  static QORSeenElement Find(const QORBaseUnknown_var& element, const QORMathPoint2D& place);  // as it is seen now
  // So that it is another curve now: an edge from its end is a point, a circle from its edge a line, a bend has another
  // outline, and that of a ring or ball runs around its axis from there.
  bool IsSeenFromElsewhere(const QORBaseUnknown_var& element) const;
  bool LooksAsBefore(const QORBaseUnknown_var& element) const;  // it is of the same kind, and in as many pieces
  // Its view stays as it is, and nothing tells how the element lies by now.
  bool IsPartClosed(const QORBaseUnknown_var& element) const;
  bool IsPartExchanged(const QORBaseUnknown_var& element) const;  // for another one, perhaps its next revision
  // Null: it wasn't exchanged, or that one is gone.
  QORDocument* FindFormerPart(const QORBaseUnknown_var& element) const;
  // What takes each place of the former part to the same one of the present part. None: it wasn't exchanged, or they
  // have other shapes.
  std::optional<QORMathTransformation> FindMotionToSameShape(const QORBaseUnknown_var& element) const;
  // The part and each assembly that was exchanged since the annotation told of them, with what there is instead.
  std::vector<std::pair<QORDocument*, QORDocument*>> ListExchanged(const QORBaseUnknown_var& element) const;
  void RememberTold(const QORBaseUnknown_var& element);      // it tells of what is shown now
  bool HasItsSize(const QORBaseUnknown_var& element) const;  // also where it has moved in its part
  // How the element has moved since with what it belongs to: the part has become its mirror image, or was exchanged for
  // one that lies otherwise, or its feature has turned. None: it hasn't.
  std::optional<QORMathTransformation> FindMotion(const QORBaseUnknown_var& element) const;
  void Move(const QORMathTransformation& motion, const QORBaseUnknown_var& element);  // all that is known goes along
  // How its round part has turned about itself since, as the view sees it: nothing has moved there. None: it hasn't.
  std::optional<QORMathTransformation> FindTurnAboutItself(const QORBaseUnknown_var& element) const;
  // Whether the element lies in the same part, and that in the view, as they did.
  bool LiesAsBefore(const QORBaseUnknown_var& element) const;
};

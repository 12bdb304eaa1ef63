// All that a tie of an annotation, or of the end of a leader, keeps beside its links: its place on the element, and how
// the element lay then. Once that lies otherwise, the tie looks for the same place again.
#pragma once

#include <optional>
#include <utility>
#include <variant>

#include "host/drawing/item_places.h"
#include "host/drawing/support.h"
#include "host/features/fields.h"
#include "host/modeler/same_shape.h"

// A straight line, or the axes in which a way from one of the points of any element is kept: their x and y.
struct QORKnownLine {
  QORMathVector along;  // which way it runs, as QORFindSense tells it
  QORMathVector left;   // what lies on its left, in the axes that QORFindViewOfCurve tells

  static QORKnownLine Find(const QORBaseUnknown_var& line);  // as it lies now
};

// From where an arc runs counter-clockwise, as its centre sees it. The radius of an ellipse is the larger one. None: it
// is whole, or an edge that is seen aslant.
struct QORKnownSweep {
  static QORKnownSweep Find(const QORBaseUnknown_var& curve);  // as it lies now
  // A bulge has become a hollow since, or the other way round: the centre lies on the other side.
  bool BulgesElsewhere(const QORKnownSweep& now) const;
  // Mirrors it over the line between its ends, and takes a place of it along.
  void TurnOver(double& radiansOfPlace);

  double start = 0, radians = 0, radius = 0;
};

// A circle or an ellipse, or an arc of one.
struct QORKnownArc {
  QORViewInPart view;  // as QORFindViewOfCurve tells it
  bool isBeside;       // the place is beside the arc, and not beyond its ends
  QORKnownSweep sweep;
};

// Where the tie was put on a free curve, or beside it. It stays there when the curve is cut off, or goes on beyond its
// former end. Once it has become another curve, its places are as far from both ends as before, in proportion.
struct QORPlaceAlong {
  static QORPlaceAlong Find(const QORBaseUnknown_var& curve, double parameter, double offset);
  // The view has turned: these are its former directions, as they are seen now.
  void Turn(const QORMathVector2D& right, const QORMathVector2D& up);
  bool IsAtEnd() const;
  bool RunsBack(const QORBaseUnknown_var& curve) const;  // it starts where it ended when the place was found
  // On the curve as it is now. False: it is closed.
  bool FindOn(const QORBaseUnknown_var& curve, double& parameterNow, double& offsetNow) const;

  double share = 0;       // of the curve's length that lies before it
  double offset = 0;      // to the left
  QORMathVector2D chord;  // from the first end to the last. Zero: the curve was closed
  QORMathPoint foot;      // in the part
};

// Any other curve.
struct QORKnownCurve {
  QORViewInPart view;
  // Its parameters, which the modeler may count anew: first where it started when the place was found.
  std::pair<double, double> ends;
  QORPlaceAlong place;
};

// What a way from the middle of a curve has become, now that the curve has turned in its view. None: it can't be told
// yet, as of a free curve that is seen aslant now.
std::optional<QORMathVector2D> QORTurnAlong(const QORViewInPart& before, const QORBaseUnknown_var& curve,
                                            const QORMathVector2D& way);

// The same for the angle at which the centre of a round curve sees a place.
std::optional<double> QORTurnAngle(const QORViewInPart& before, const QORBaseUnknown_var& curve, double radians);

// What there was to see when the tie was placed last.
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

  static QORSeenElement Find(const QORBaseUnknown_var& element, const QORMathPoint2D& place);  // as it is seen now
  // So that it is another curve now: an edge from its end is a point, a circle from its edge a line, and a bend has
  // another outline.
  bool IsSeenFromElsewhere(const QORBaseUnknown_var& element) const;
  bool LooksAsBefore(const QORBaseUnknown_var& element) const;  // it is of the same kind, and in as many pieces
  // Its view stays as it is, and nothing tells how the element lies by now.
  bool IsPartClosed(const QORBaseUnknown_var& element) const;
  bool IsPartExchanged(const QORBaseUnknown_var& element) const;  // for another one, perhaps its next revision
  // Null: it wasn't exchanged, or that one is gone.
  QORDocument* FindFormerPart(const QORBaseUnknown_var& element) const;
  // The part and each assembly that was exchanged since the annotation told of them, with what there is instead.
  std::vector<std::pair<QORDocument*, QORDocument*>> ListExchanged(const QORBaseUnknown_var& element) const;
  void RememberTold(const QORBaseUnknown_var& element);      // it tells of what is shown now
  bool HasItsSize(const QORBaseUnknown_var& element) const;  // also where it has moved in its part
  // Whether the element lies in the same part, and that in the view, as they did.
  bool LiesAsBefore(const QORBaseUnknown_var& element) const;
};

class QORTieRecord {
 public:
  explicit QORTieRecord(const QORBaseUnknown* tie);  // as it is stored
  void Store() const;

  QORMathPoint2D point;      // in the view, where it was the last time
  bool isOnElement = false;  // it stays on it, however short that gets
  bool isWaiting = false;    // it was put there while its part was closed, and finds its place once that is loaded
  int side = 0;              // of an outline that an annotation plane shows

  // On a curve. The parameter of a line counts from the nearer end, so that nothing moves with the other one. That of
  // another drawn curve does so only at its end: what stands elsewhere stays there when it is trimmed or goes on.
  enum Base : int { Origin, FirstEnd, LastEnd };
  Base countsFrom = Origin;
  double parameter = 0;
  double offset = 0;          // to the left
  double foreshortening = 0;  // of a line, as QORFindForeshortening tells it. 0: it isn't known yet
  // Nothing: it has found no place there yet.
  std::variant<std::monostate, QORKnownLine, QORKnownArc, QORKnownCurve> known;

  // Beside one of the points of its element.
  int pointNumber = 0;
  QORMathVector2D local;
  bool IsBesidePoint() const { return seen && local != QORMathVector2D(); }

  std::optional<QORSeenElement> seen;

  double GetParameterOn(const QORSupport& curve) const;  // as the curve counts it
  void SetParameterOn(const QORSupport& curve, double parameter);
  // Once the part has become its mirror image, or was exchanged for that, or the feature has turned in it, the tie
  // remembers all as it lies there. False: it hasn't.
  bool FollowMotion(const QORBaseUnknown_var& element);
  // Where its place of the part is seen now. The element shows the same of that as before, perhaps as another kind.
  QORMathPoint2D SeePlace(const QORBaseUnknown_var& element) const;
  QORMathPoint FindPlaceInPart(const QORBaseUnknown_var& element) const;  // as it is now
  bool IsLeftOut(const QORBaseUnknown_var& element) const;                // the view doesn't show that place
  // How its place has moved in the part. What is cut out of an edge or face moves nothing. Where that gets longer or
  // shorter at an end, what counts from there goes along.
  QORMathVector FindShiftOfPlace(const QORBaseUnknown_var& element) const;
  bool IsAtEnd() const;  // of a line
  // The line has grown together with others, or come apart. Where it ends now tells nothing then. It isn't stored.
  bool hasOtherEnds = false;
  double GetWayFromEnd() const;  // towards the other one. Negative: beyond it; 0: there is none

 private:
  QORMathPoint FindFormerEnd() const;  // in the part, of the line that it counts along

  QORFields fields_;
};

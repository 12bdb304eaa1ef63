// All that a tie of an annotation, or of the end of a leader, keeps beside its links: its place on the element, and how
// the element lay then. Once that lies otherwise, the tie looks for the same place again.
#pragma once

#include <optional>
#include <variant>

#include "host/drawing/known_curve.h"
#include "host/drawing/seen_element.h"
#include "host/features/fields.h"

// The attributes in which annotations and leaders keep their ties.
inline constexpr const char* QORAttributesOfTies[] = {"AssocPos", "AssocOri", "PointAssoc", "OrientAssoc"};
// All ties of an annotation, and then those of its leaders.
QORListValQORBaseUnknown_var QORListTies(const QORISpecObject_var& annotation);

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
  // The part has exchanged its sides, though nothing has moved in it, and the element shows the other one.
  void GoOver(const QORMathTransformation& motion, const QORBaseUnknown_var& element);
  // Once a round part has turned about itself, and not the view, the tie remembers all as if the part had stayed: that
  // looks the same. False: it hasn't.
  bool StayOnRoundPart(const QORBaseUnknown_var& element);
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
  void Carry(const QORMathTransformation& motion, const QORBaseUnknown_var& element);
  void CarryKnown(const QORMathTransformation& motion, bool withAxes);
  QORMathPoint FindFormerEnd() const;  // in the part, of the line that it counts along

  QORFields fields_;
};

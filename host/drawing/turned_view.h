// Annotations in a view whose axes were laid anew, in the same plane or so that it looks at the part from behind: what
// is tied to the part, and what points at it, stays at its place of the part. Texts stay readable.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/view.h"
#include "host/math/math3d.h"

// Of two views, in the axes of a part that both of them show: one may show it alone, and the other one as a component
// that lies elsewhere.
struct QORPlanesOfPart {
  QORMathPlane before, now;

  bool AreParallel() const { return before.GetNormal().IsParallel(now.GetNormal()); }
  bool AreOpposite() const { return AreParallel() && before.GetNormal() * now.GetNormal() < 0; }
};

class QORTurnedAnnotations {
 public:
  // As the view looks at the part from now on.
  static std::unique_ptr<QORTurnedAnnotations> Turn(const QORIView_var& view, const QORMathPlane& before,
                                                    const QORMathPlane& now);
  // Carries the annotations of the view over, while its items still show the part as it was, and what is drawn there
  // and held by the part.
  QORTurnedAnnotations(const QORIView_var& view, const QORMathPlane& before, const QORMathPlane& now);
  // Of a view that looks from where it did, or from where the same places can't be seen: what is tied to an outline of
  // a round face that has turned over. From elsewhere, texts stay beside what their leaders point at, too.
  enum class Sight { AsBefore, FromElsewhere };
  QORTurnedAnnotations(const QORIView_var& view, Sight sight);
  // Ties them again, each at its place, to what the view shows there now.
  void TieAgain();

  // The same for one annotation that was copied from another view of the part. It has come with its coordinates there,
  // and follows its own view from now on: where that looks from another side, the text stays where it has come to. From
  // its own view: its leaders end already where they belong.
  static void CarryCopy(const QORISpecObject_var& annotation, const QORIView_var& from, const QORPlanesOfPart& planes);

 private:
  QORTurnedAnnotations(const QORIView_var& from, const QORIView_var& to, const QORPlanesOfPart& planes);
  struct PositionTie {
    QORIDrwAssociativePosition_var position;
    QORMathPoint2D point;
  };
  struct OutlineTie {
    QORIDrwAssociativePosition_var position;
    QORMathPoint2D point;  // where its outline is seen now that both have changed places
    bool isSeenSquarely;
  };
  struct OrientationTie {
    QORIDrwAssociativeOrientation_var orientation;
    QORMathPoint2D point;  // where its element is followed
  };
  struct Rebuilt {
    QORISpecObject_var annotation;
    std::optional<QORMathPoint2D> middle;  // of a text beside its element that is drawn another way now
  };
  // A text with a leader, and where the view has shown the end of that, and the middle of the line that it belongs to.
  struct Beside {
    QORIMove2D_var text;
    QORIDrwAssociativePosition_var end;
    QORMathPoint2D tip, middle;
  };
  struct Box;

  void TakeAlong(const std::vector<QORBaseUnknown_var>& drawn) const;
  void StayBeside(const QORISpecObject_var& annotation);
  void Carry(const QORISpecObject_var& annotation);
  static void StayOnRoundParts(const QORISpecObject_var& annotation);
  void FollowOutlines(const QORISpecObject_var& owner);
  void LeaveInPlace(const QORISpecObject_var& owner);
  void CarryLeaders(const QORISpecObject_var& owner, const Box& text);
  std::optional<int> TurnAnchor(const Box& text, int code) const;
  void CarryTie(const QORIDrwAssociativePosition_var& position, const QORMathPoint2D& point);
  void TieAgain(const OrientationTie& tie) const;
  static void PutRight(const Rebuilt& each);
  bool IsOnlyShifted() const;  // the view has got another origin, and each tie knows its place
  // How far the component that the annotation is tied to has moved in the meantime.
  QORMathVector2D FindShift(const QORIDrwAssociativePosition_var& tie) const;
  // A place of the part.
  QORMathPoint2D Turn(const QORMathPoint2D& point) const;
  // What stands beside a place of the part.
  QORMathPoint2D TurnBeside(const QORMathPoint2D& place, const QORMathPoint2D& point) const;
  QORMathVector2D Turn(const QORMathVector2D& vector) const;

  QORIView_var from_, view_;
  const bool isAtPlace_ = false;  // the leaders end already where they belong in this view
  QORMathPlane before_, now_;
  std::vector<PositionTie> positions_;
  std::vector<OutlineTie> outlines_;
  std::vector<OrientationTie> orientations_;
  std::vector<Rebuilt> rebuilt_;
  std::vector<Beside> beside_;
  std::vector<QORIDrwAssociativePosition_var> inSpace_;  // whose plane may be laid anew again before its next update
};

// A direction that goes along with a face: with its feature, however that turns and whatever sizes it gets, and with
// the part, when that is exchanged for its mirror image.
//
// Who measures something at a face, or points to it, remembers on which side: left or right, near or far, towards which
// end. The numbers may be stored.
#pragma once

#include <array>
#include <cstdint>

#include "host/modeler/topology.h"

// As the axis has turned, that something round runs along. What was made from its other end looks the same from its
// sides.
QORMathVector QORTurnWithAxis(const QORMathVector& from, const QORMathVector& to, const QORMathVector& way);

// How the axes of a part have turned. Round features that lie in one plane don't tell the third one: where the part
// looks like its mirror image now, that may have changed sides instead.
QORMath3x3Matrix QORFindTurnOfAxes(const QORMath3x3Matrix& before, const QORMath3x3Matrix& now);
// Whether it looks like its mirror image, but has rather turned: that would have moved less of it.
bool QORHasRatherTurned(const QORMath3x3Matrix& before, const QORMath3x3Matrix& now);

// A face as another part sees it, which has made its features in another order, or otherwise.
struct QORSeenFace {
  QORFace_var face;               // with the axes that it would have there
  QORMath3x3Matrix axesOfPart{};  // and those of the part
};

// The axes of a part, as QORFace has them, and a number for the features that tell them. When others do, because one of
// them was removed, the axes are other ones, though the part lies as it did.
struct QORPartAxes {
  static QORPartAxes Find(const QORFace_var& face);
  friend bool operator==(const QORPartAxes&, const QORPartAxes&) = default;

  std::uint32_t tellers = 0;  // 0: they aren't known
  std::array<QORMathVector, 3> columns = {};
};

struct QORLandmark {
  QORLandmark() = default;
  QORLandmark(const QORFace_var& face, const QORMathVector& way);

  QORMathVector Find(const QORFace_var& face) const;        // where it leads now
  QORMathVector FindInPart(const QORFace_var& face) const;  // where it would, had the feature stayed in its part
  // Whether the feature is the mirror image of what it was. What is round looks the same then: it is mirrored with its
  // part. False also where nothing tells.
  bool WasMirrored(const QORFace_var& face) const;

  // It was told in the axes that the other part sees: from now on in those of the face itself.
  void TakeOver(const QORSeenFace& fromThere, const QORFace_var& face);

  // The part had other axes then. Where only what tells them has changed, the way is the same in space.
  void TakeOver(const QORPartAxes& former, const QORFace_var& face);

  // In the axes of these. What is round has no sides of its own, and lies in its part as its axis does: that takes the
  // place of the way in the feature.
  QORMathVector inFeature, inPart;
  int hand = 0;  // as QORFace has it
};

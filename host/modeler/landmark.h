// A direction that goes along with a face: with its feature, however that turns and whatever sizes it gets, and with
// the part, when that is exchanged for its mirror image.
//
// Who measures something at a face, or points to it, remembers on which side: left or right, near or far, towards which
// end. The numbers may be stored.
#pragma once

#include "host/modeler/topology.h"

struct QORLandmark {
  QORLandmark() = default;
  QORLandmark(const QORFace_var& face, const QORMathVector& way);

  QORMathVector Find(const QORFace_var& face) const;  // where it leads now
  // Whether the feature is the mirror image of what it was. What is round looks the same then: it is mirrored with its
  // part. False also where nothing tells.
  bool WasMirrored(const QORFace_var& face) const;

  QORMathVector inFeature, inPart;  // in the axes of these
  int hand = 0;                     // as QORFace has it
};

#include "host/modeler/landmark.h"

QORLandmark::QORLandmark(const QORFace_var& face, const QORMathVector& way)
    : inFeature(face->GetAxes().Inverse() * way),
      inPart(face->GetAxesOfPart().Inverse() * way),
      hand(face->GetHand()) {}

bool QORLandmark::WasMirrored(const QORFace_var& face) const { return face->GetHand() * hand < 0; }

// What is round has no sides of its own that a mirror could exchange.
QORMathVector QORLandmark::Find(const QORFace_var& face) const {
  return face->IsRound() && WasMirrored(face) ? face->GetAxesOfPart() * inPart : face->GetAxes() * inFeature;
}

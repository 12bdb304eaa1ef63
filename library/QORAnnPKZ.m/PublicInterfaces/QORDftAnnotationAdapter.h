// Base of everything that shows the place and angle of an annotation to other applications.
#pragma once

#include "interfaces/public.h"

class QORDftAnnotationAdapter : public QORImplements<QORIDftAnnotation> {
 public:
  HRESULT GetPosition(double* position) override;
  HRESULT SetPosition(const double* position, DftAssociativityMode mode) override;
  HRESULT Move(const double* offset, DftAssociativityMode mode) override;
  HRESULT GetOrientation(double* angle, DftOrientationReference unused) override;
  HRESULT SetOrientation(double angle) override;
  HRESULT Rotate(double angle) override;
  HRESULT GetOrientationReference(DftOrientationReference* reference) override;
  HRESULT SetOrientationReference(DftOrientationReference reference) override;
};

// Base of everything that shows the place and angle of an annotation to other applications.
#pragma once

#include "interfaces/public.h"

class QORDftAnnotationAdapter : public QORImplements<QORIDftAnnotation> {
 public:
  HRESULT GetPosition(double* position) override;
  HRESULT SetPosition(const double* position, DftAssociativityMode mode) override;
  HRESULT Move(const double* offset, DftAssociativityMode mode) override;
  HRESULT GetOrientation(double* degrees, DftOrientationReference unused) override;
  HRESULT SetOrientation(double degrees) override;
  HRESULT Rotate(double degrees) override;
  HRESULT GetOrientationReference(DftOrientationReference* reference) override;
  HRESULT SetOrientationReference(DftOrientationReference reference) override;
};

/*
 * Replaces one color of an annotation by another, provided that its present color is exactly the
 * old one. Color is read from the lines, or from the points if no lines are defined, and written
 * back to the same part. The fourth number of each color is ignored.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnSubstituteColorAdapter.h"

#include "host/drawing/visualization.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

class QOREAnnotationSubstituteColor : public QORAnnSubstituteColorAdapter {
  QOR_CLASS(QOREAnnotationSubstituteColor, QORI2DSubstituteColor, QORInterfaceExtension, "DrwAnnotation")
};
QOR_BOA(QOREAnnotationSubstituteColor, QORI2DSubstituteColor)

HRESULT QORAnnSubstituteColorAdapter::SubstituteColor(unsigned oldRed, unsigned oldGreen, unsigned oldBlue, unsigned,
                                                      unsigned newRed, unsigned newGreen, unsigned newBlue, unsigned) {
  const QORIVisProperties_var look = GetImpl();
  if (AnnMissing(look)) return E_UNEXPECTED;
  const QORVisGeomType part = SUCCEEDED(look->IsGeomTypeDefined(VisGeomLines)) ? VisGeomLines : VisGeomPoints;
  if (part == VisGeomPoints && AnnFails(look->IsGeomTypeDefined(part) == S_OK)) return E_UNEXPECTED;

  QORVisPropertiesValues values;
  unsigned red, green, blue;
  if (AnnFails(SUCCEEDED(look->GetPropertiesAtt(values, VisColor, part)) &&
               SUCCEEDED(values.GetColor(red, green, blue))))
    return E_UNEXPECTED;
  // All three numbers must match: 254, 0, 0 is not replaced when 255, 0, 0 is asked for. S_FALSE
  // is a success code, so callers must compare it to tell that nothing changed.
  if (red != oldRed || green != oldGreen || blue != oldBlue) return S_FALSE;

  QORVisPropertiesValues replaced;
  replaced.SetColor(newRed, newGreen, newBlue, 0);
  const HRESULT result = look->SetPropertiesAtt(replaced, VisColor, part);  // tells the display
  return AnnFails(SUCCEEDED(result)) ? E_UNEXPECTED : result;
}

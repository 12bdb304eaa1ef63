/*
 * Forwards a refresh to the drawing properties of the same object, or fails when it has none.
 */
#include "library/QORAnnPKZ.m/LocalInterfaces/QOREDftProperties.h"

#include "host/drawing/records.h"
#include "interfaces/text.h"

QOR_TIE(QOREDftProperties, QORIDftProperties)

HRESULT QOREDftProperties::Refresh(int context) {
  const QORIDrwProperties_var properties = GetImpl();
  return properties ? properties->Refresh(QORDrwRefreshContext(context)) : E_FAIL;
}

/*
 * Decides what goes along when an annotation is extracted for a copy: either its connectors and
 * other pointed elements join the boundary, or the annotation itself is taken out of it.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwElementCCP.h"

#include "interfaces/annotation.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/LocalInterfaces/CopyFormats.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

HRESULT QORDrwElementCCP::DoPostProcessBoundaryExtract(QORListValQORBaseUnknown_var& boundary,
                                                       const QORListValQORBaseUnknown_var*, const QORFormat* format,
                                                       int inClipboard) const {
  if (inClipboard || !format || CopyFormat::IsOneOf(format, {CopyFormat::LayoutToDrawing})) return S_OK;
  const QORIDrwElement_var element = this;
  if (AnnMissing(element)) return E_UNEXPECTED;
  QORListValQORBaseUnknown_var pointed, connectors, others;
  element->GetPointedElements(pointed, others);
  int linked = 0;
  for (const QORBaseUnknown_var& each : pointed) {
    const QORIDrwConnector_var connector = each;
    if (!connector) continue;
    connectors.Append(each);
    const QORDrwCntrType type = QORCntrUtilities::GetCntrType(connector);
    linked += type != DrwCntrTypeConvertedGeom && type != DrwCntrTypeTechnoLink;
  }
  // Size() also counts pointed elements that aren't connectors. Two linked connectors and one such
  // element give 2 against 3, and the annotation leaves the boundary. It stays when all are linked
  // or none is.
  if (linked && linked != pointed.Size()) {
    RemoveEltFromBoundary(GetImpl(), boundary);
    return S_OK;
  }
  boundary.Append(connectors);
  boundary.Append(others);
  return S_OK;
}

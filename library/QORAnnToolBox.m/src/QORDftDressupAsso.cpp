/*
 * Tells whether an axis or center line rests on 3D geometry alone: it gathers the line's
 * references, for a center line the extra one too, and tests each of them, a connector by the cell
 * it is on and anything else by whether it answers to QORIDftGenRequest.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftDressupAsso.h"

#include <algorithm>

#include "host/drawing/axis_lines.h"
#include "host/drawing/view.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

namespace {

bool IsOn3D(const QORBaseUnknown_var& support) {
  return QORIDrwConnector_var(support) ? QORCntrUtilities::IsOnCell(support)
                                       : QORIDftGenRequest_var(support) != nullptr;
}

}  // namespace

HRESULT QORDftDressupAsso::IsAxisCenterLineOnlyBasedOn3D(const QORBaseUnknown_var& line, unsigned char& only3D) {
  only3D = 0;
  QORListValQORBaseUnknown_var supports;
  if (const QORIDrwAxisLine_var axis = line) {
    axis->GetReferences(supports);
  } else if (const QORIDrwCenterLine_var centre = line) {
    centre->GetReferences(supports);
    if (const QORBaseUnknown_var extra = centre->GetExtraReference()) supports.Append(extra);
  } else {
    AnnFails(false, "Written only for axis and center lines");
    return E_INVALIDARG;
  }
  // The size has to be tested as well: all_of is true for an empty list, and a line without
  // references must give 0.
  only3D = supports.Size() && std::all_of(supports.begin(), supports.end(), IsOn3D);
  return S_OK;
}

/*
 * Points the texts inside a ditto that have the matching link kind at a new target and refreshes
 * them. One text that fails does not stop the others; it turns the result into S_FALSE.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTextTemplateServices.h"

#include <memory>

#include "host/drawing/axis_lines.h"

HRESULT QORAnnTextTemplateServices::SolveLinkTextsInDitto(const QORBaseUnknown_var& ditto,
                                                          const QORBaseUnknown_var& target) {
  const QORI2DDitto_var instance = ditto;
  if (!instance || !target) return E_INVALIDARG;
  QORListValQORBaseUnknown_var* found = nullptr;
  const HRESULT listed = QORDfsDittoServices::GetTrueDittoChildrenList(instance, found);
  // Takes ownership before the check, so a list from a failed call is freed too.
  const std::unique_ptr<QORListValQORBaseUnknown_var> children(found);
  if (FAILED(listed)) return listed;

  constexpr int toRelink = 2;
  HRESULT result = S_OK;
  for (const QORIDrwText_var text : *children)
    if (text && text->GetLinkKind() == toRelink && (FAILED(text->Relink(target)) || FAILED(text->Refresh())))
      result = S_FALSE;
  return result;
}

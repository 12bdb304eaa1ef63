#include "host/part/product_links.h"

#include "host/features/link_services.h"

QORIDocId_var QORProductLinks::GetDocumentBehind(const QORIProduct_var& product) {
  const QORILinkableObject_var part = product ? product->GetReferenceProduct() : QORIProduct_var();
  return part ? part->GetDocument()->GetDocId() : QORIDocId_var();
}

bool QORProductLinks::Follow(const QORIProduct_var& product) const {
  const QORIDocId_var target = GetDocumentBehind(product);
  if (!target) return false;
  const QORISpecAttrAccess_var access = &fields_.Record();
  bool hasMoved = false;
  for (const char* link : links_) {
    const QORISpecAttrKey_var key = access->GetAttrKey(link);
    QORIDocId_var before;
    if (!key || QORSpecLinkServices::IsLinkExternal(access, key, 0) != 0 ||
        FAILED(QORSpecLinkServices::GetPointedDocId(access, key, before)) ||
        QORDocIdServices::AreEqual(before, target))  // the part before may be closed
      continue;
    _SEQUENCE_octet name, moved;
    hasMoved |= SUCCEEDED(GetSpecObjectName(name, access, key, 0)) &&
                SUCCEEDED(QORReplaceDocInfo(moved, name, target)) && SUCCEEDED(access->SetLinkName(key, moved));
  }
  return hasMoved;
}

HRESULT QORProductLinks::MoveTo(const QORIDocId_var& target) const {
  if (!target) return E_INVALIDARG;
  const QORISpecAttrAccess_var access = &fields_.Record();
  std::vector<std::pair<const char*, QORBaseUnknown_var>> found;
  const auto find = [&](const char* link, const QORIDocId_var& document) {
    const QORISpecAttrKey_var key = access->GetAttrKey(link);
    _SEQUENCE_octet name;
    if (!key || QORSpecLinkServices::IsLinkExternal(access, key, 0) != 0) return true;
    QORBaseUnknown_var object;
    if (FAILED(GetSpecObjectName(name, access, key, 0)) || FAILED(QORBindInDocument(name, document, object)))
      return false;
    found.emplace_back(link, object);
    return true;
  };
  if (!find(product_, target)) return E_FAIL;
  QORIDocId_var part = found.empty() ? target : GetDocumentBehind(found[0].second);
  if (!part) return E_FAIL;
  for (const char* link : links_)
    if (!find(link, part)) return E_FAIL;
  for (const auto& [link, object] : found) fields_.SetObject(link, object);
  return found.empty() ? S_FALSE : S_OK;
}

/*
 * Implements the two lists that cross interfaces, and the throw behind the position checks of
 * QORList. The interface lists report a bad position by HRESULT instead of throwing, and Item
 * clears its result before it checks the position, so a failed call leaves null there.
 */
#include "host/runtime/list.h"

#include "host/runtime/error.h"

void QORThrowRange(int position, int size) {
  const std::string text = "position " + std::to_string(position) + " in a list of " + std::to_string(size);
  QORError::Throw(new QORErrorRange(text.c_str()), __FILE__, __LINE__);
}

HRESULT QORIUnknownListImpl::Count(int* count) {
  if (!count) return E_INVALIDARG;
  *count = static_cast<int>(objects_.size());
  return S_OK;
}

HRESULT QORIUnknownListImpl::Item(int i, const IID& iid, void** out) {
  if (!out) return E_INVALIDARG;
  *out = nullptr;
  if (i < 0 || i >= static_cast<int>(objects_.size()) || !objects_[i]) return E_FAIL;
  // Whatever code the object refuses with, the caller sees E_FAIL.
  return SUCCEEDED(objects_[i]->QueryInterface(iid, out)) ? S_OK : E_FAIL;
}

HRESULT QORIUnknownListImpl::Add(int i, QORBaseUnknown* object) {
  if (i < 0) return E_INVALIDARG;
  // Adding at 4 to a list of 2 first grows it to 4 with two null gaps, then inserts, which makes
  // 5.
  if (i > static_cast<int>(objects_.size())) objects_.resize(i);
  objects_.insert(objects_.begin() + i, object);
  return S_OK;
}

HRESULT QORIStringListImpl::Count(int* count) {
  if (!count) return E_INVALIDARG;
  *count = static_cast<int>(texts_.size());
  return S_OK;
}

HRESULT QORIStringListImpl::Item(int i, char16_t** text) {
  if (!text) return E_INVALIDARG;
  *text = nullptr;
  if (i < 0 || i >= static_cast<int>(texts_.size())) return E_FAIL;
  *text = texts_[i].ConvertToWideChar();
  return S_OK;
}

HRESULT QORIStringListImpl::Add(const char16_t* text) {
  texts_.emplace_back(text);
  return S_OK;
}

HRESULT QORIStringListImpl::Remove(int i) {
  if (i < 0 || i >= static_cast<int>(texts_.size())) return E_FAIL;
  texts_.erase(texts_.begin() + i);
  return S_OK;
}

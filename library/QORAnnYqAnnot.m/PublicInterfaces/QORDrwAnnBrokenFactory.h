// Breaks annotations off: what a legacy element draws becomes an annotation of its own, a picture of itself that can be
// moved, mirrored and copied. The context is the view that it is to stand in.
#pragma once

#include "interfaces/dimension.h"
#include "interfaces/kinds.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGenericFactory.h"

class QORDrwAnnBrokenFactory : public QORDrwGenericFactory {
 public:
  explicit QORDrwAnnBrokenFactory(QORBaseUnknown* view) : QORDrwGenericFactory(view) {}

  HRESULT ApplyStyle(QORISpecObject_var) override { return S_OK; }
  HRESULT Aggregate(QORISpecObject_var feature) override;
  void GetInitSUH(QORUnicodeString& type, QORUnicodeString& clientId, QORUnicodeString& catalog) override;

  // Of a text, dimension or dimension system, which stays; the new annotation gets a copy. E_INVALIDARG: it is none of
  // these. On any failure the result is null, and nothing is left of it.
  virtual HRESULT CreateBrokenAnnotation(TrivexEntity* element, QORIDrwAnnBroken_var& result);
  virtual HRESULT CreateBrokenAnnotationFromDimension(QORIDrwDimDimension* dimension, QORIDrwAnnBroken_var& result);

 private:
  HRESULT Create(const QORBaseUnknown_var& element, QORIDrwAnnBroken::UseContext context, QORIDrwAnnBroken_var& result);
};

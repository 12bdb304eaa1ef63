// Base of everything that makes an annotation in a drawing. The context is a view, another feature, or a container.
#pragma once

#include "interfaces/types.h"

class QORDrwGenericFactory {
 public:
  explicit QORDrwGenericFactory(QORBaseUnknown* context) : context_(context) {}
  virtual ~QORDrwGenericFactory() = default;

  virtual HRESULT ApplyStyle(QORISpecObject_var feature) = 0;
  virtual HRESULT Aggregate(QORISpecObject_var feature) = 0;  // makes it part of what holds it
  // The type of the new feature, in which catalog.
  virtual void GetInitSUH(QORUnicodeString& type, QORUnicodeString& clientId, QORUnicodeString& catalog) = 0;

 protected:
  // A new feature on the current layer, an annotation with its activity; or the default instance of its type.
  virtual HRESULT GetInstance(QORISpecObject_var& feature, unsigned char& isDefault);
  // Style, owner, display, and the position of its view. S_OK when all of it is done.
  virtual HRESULT SetInContext(QORISpecObject_var feature);
  virtual HRESULT ManageModelEvents(QORISpecObject_var feature);
  // Which of the default instances that a type may have is wanted.
  virtual QORUnicodeString GetDefaultName() const { return ""; }
  // Takes from the copy of a default instance what only the original may have. False: the copy won't do, and goes.
  virtual bool Adapt(const QORISpecObject_var& /*copy*/) const { return true; }
  QORIContainer_var GetContextContainer() const;
  const QORBaseUnknown_var& GetContext() const { return context_; }

 private:
  QORBaseUnknown_var context_;
};

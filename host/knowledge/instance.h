// How rules see an object: as an instance of a type with named attributes, and as a publisher of parameters that
// visitors walk over. Derive from the adapters below to bind this for a type of feature.
#pragma once

#include "host/knowledge/parameter.h"
#include "interfaces/lifecycle.h"

QOR_INTERFACE(QORIVisitor)
class QORIVisitor : public QORInterface<QORIVisitor> {
 public:
  virtual HRESULT Visit(const QORBaseUnknown_var& object) = 0;  // may be null
};

// Collects what it visits of one type: the type of a parameter's value ("Length", "Boolean", ...) or that of an
// instance ("DrwDimension", ...). "" and "Feature" take everything but null.
class QORStdVisitor : public QORImplements<QORIVisitor> {
  QOR_CLASS(QORStdVisitor, QORBaseUnknown, QORImplementation)
 public:
  QORStdVisitor(const char* typeName, QORListValQORBaseUnknown_var* found)
      : typeName_(typeName ? typeName : ""), found_(found) {}
  HRESULT Visit(const QORBaseUnknown_var& object) override;

 private:
  std::string typeName_;
  QORListValQORBaseUnknown_var* found_;
};

// The types of drafting instances are in the package "DrwAnnotPackage".
QOR_INTERFACE(QORITypeDictionary)
class QORITypeDictionary : public QORInterface<QORITypeDictionary> {
 public:
  // E_FAIL and null when the package lacks it.
  virtual HRESULT FindType(const QORUnicodeString& name, const QORUnicodeString& package, QORIType_var& type) = 0;
};
struct QORGlobalFunctions {
  static QORITypeDictionary_var GetTypeDictionary();
};

// Publishes the parameters that the feature owns, and refuses to have others appended.
class QORNzkBasicAdapter : public QORImplements<QORIInstance, QORIInstanceAttributes, QORIParmPublisher> {
  QOR_CLASS(QORNzkBasicAdapter, QORBaseUnknown, QORCodeExtension)
 public:
  QORIType* Type() const override { return nullptr; }
  bool IsSupporting(const char* type) const override;  // that of Type
  HRESULT SetValue(const QORUnicodeString&, QORIValue*) override { return E_NOTIMPL; }
  QORIValue* GetValue(const QORUnicodeString&) override { return nullptr; }
  QORBaseUnknown_var GetOwner() override { return nullptr; }

  HRESULT Append(QORISpecObject_var) override { return E_NOTIMPL; }
  HRESULT RemoveChild(QORISpecObject_var) override { return E_NOTIMPL; }
  void GetDirectChildren(const char* type, QORListValQORISpecObject_var& children) override;
  void GetAllChildren(const char* type, QORListValQORISpecObject_var& children) override;
  bool AllowUserAppend() const override { return false; }
  QORIContainer_var GetContainer() override { return nullptr; }
  void VisitChildren(QORIVisitor* visitor, int mode) override;  // 1: also the parameters of the features that it owns
};

// Gives the attributes that hold a parameter as values.
class QORNzkInstanceAdapter : public QORNzkBasicAdapter {
  QOR_CLASS(QORNzkInstanceAdapter, QORNzkBasicAdapter, QORCodeExtension)
 public:
  QORIValue* GetValue(const QORUnicodeString& name) override;

  // Attributes that would hold components and types: none does.
  virtual QORISpecAttrKey* CompAttrKey(unsigned char) const { return nullptr; }
  virtual QORISpecAttrKey_var CompAttrKey() { return nullptr; }
  virtual QORISpecAttrKey* SupportedTypesAttrKey(unsigned char) const { return nullptr; }
  virtual QORISpecAttrKey_var SupportedTypesAttrKey() { return nullptr; }
};

// Base of the publishers of annotations.
class QORDrwForPublisher : public QORNzkBasicAdapter {
  QOR_CLASS(QORDrwForPublisher, QORNzkBasicAdapter, QORCodeExtension)
};

// How rules see an annotation: as an instance of the knowledge type of its kind, with its activity as parameter. Each
// kind derives a class that names its type and adds its own values.
#pragma once

#include "host/knowledge/instance.h"

class QORAnnInstanceAdapter : public QORNzkInstanceAdapter {
  QOR_CLASS(QORAnnInstanceAdapter, QORNzkInstanceAdapter, QORCodeExtension)

 public:
  QORIType* Type() const override;  // one reference; null when the package of annotations lacks it
  // "HavingAssocElem" tells whether the annotation, or one of its leaders, is tied to an element.
  QORIValue* GetValue(const QORUnicodeString& name) override;
  void GetDirectChildren(const char* type, QORListValQORISpecObject_var& children) override;
  void GetAllChildren(const char* type, QORListValQORISpecObject_var& children) override;
  void VisitChildren(QORIVisitor* visitor, int mode) override;

 protected:
  virtual QORUnicodeString GetKnowledgeTypeName() const = 0;                    // "DrwDimension"
  virtual QORIValue* DoGetSpecificValue(const QORUnicodeString& name) = 0;      // one reference; null: it has none
  virtual HRESULT DoVisitSpecific(QORIVisitor*, int /*mode*/) { return S_OK; }  // parts that are visited first

 private:
  bool IsTied();
  void Collect(const char* type, int mode, QORListValQORISpecObject_var& children);
};

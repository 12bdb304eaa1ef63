// Products: the instances and root products of an assembly, and parts, as drawings see them.
#pragma once

#include "host/features/document.h"
#include "host/features/events.h"
#include "host/math/math3d.h"
#include "interfaces/connector.h"

// Also a feature and linkable.
QOR_INTERFACE(QORIProduct)
class QORIProduct : public QORInterface<QORIProduct> {
 public:
  virtual QORIProduct_var GetFather() = 0;                 // null at the root
  virtual QORIProduct_var GetReferenceProduct() = 0;       // root product of the referenced document; null: not loaded
  virtual QORILinkableObject_var GetRepresentation() = 0;  // the part behind it; null when not loaded or without one
  virtual QORIProduct_var GetOccurrence(const QORIProduct_var& root) = 0;  // itself when below that root, else null
  virtual QORBaseUnknown_var GetGeometryObject() = 0;                      // itself
};
QOR_INTERFACE(QORIMovable)
class QORIMovable : public QORInterface<QORIMovable> {
 public:
  virtual QORMathTransformation GetPosition() = 0;  // relative to the father
};
QOR_INTERFACE(QORIMove)
class QORIMove : public QORInterface<QORIMove> {
 public:
  virtual void Reserved1() {}
  virtual QORListValQORBaseUnknown_var GetMovable() = 0;  // a product: itself
};

QORMathTransformation QORReadPosition(const double coefficients[12]);  // as GetCoef gives it

// What connects products.
QOR_INTERFACE(QORIConnection)
class QORIConnection : public QORInterface<QORIConnection> {};
QOR_INTERFACE(QORIConnectable)
class QORIConnectable : public QORInterface<QORIConnectable> {};

// Base of connectors, which connects nothing.
class QORLightConnector : public QORImplements<QORIConnector> {
  QOR_CLASS(QORLightConnector, QORBaseUnknown, QORCodeExtension)
 public:
  virtual QORIConnectable_var GiveAssociatedConnectable() { return nullptr; }
  virtual void SetConnectorElement(const QORILinkableObject_var&) {}
  QORUnicodeString GiveConnectorType() { return ""; }
  virtual QORListValQORBaseUnknown_var* ListConnections() { return nullptr; }
  virtual QORListValQORUnicodeString* ListFamilies() { return nullptr; }

  QORMathTransformation* GiveContext() override { return nullptr; }
  QORListValQORBaseUnknown_var ListPointedElements(const char*, const QORMathTransformation*) override { return {}; }
  QORILinkableObject_var GiveReferenceObject() override { return nullptr; }
};

struct QORPrdWorkModeServices {
  // "ProdMode" loads the document behind the product. E_INVALIDARG: another mode; E_FAIL: nothing to load.
  static HRESULT ChangeWorkMode(const QORIProduct_var& product, const char* mode);
};

// ------------------------------------------------------------------------------------- Notifications

// Publisher of all notifications about products, under the names of their classes. Never null.
QORBaseUnknown_var QORPrdGetRootEventDispatcher();

// A product was made, deleted or modified.
class QORPrdNotification : public QORNotification {
  QOR_CLASS(QORPrdNotification, QORNotification, QORImplementation)
 public:
  explicit QORPrdNotification(const QORIProduct_var& product) : product_(product) {}
  QORIProduct_var GetProduct() { return product_; }

 private:
  QORIProduct_var product_;
};

#define QOR_PRODUCT_NOTIFICATION(Name)                     \
  class Name : public QORPrdNotification {                 \
    QOR_CLASS(Name, QORPrdNotification, QORImplementation) \
   public:                                                 \
    using QORPrdNotification::QORPrdNotification;          \
  };
QOR_PRODUCT_NOTIFICATION(QORPrdProductAddedNotification)    // also published by the father
QOR_PRODUCT_NOTIFICATION(QORPrdProductRemovedNotification)  // also published by the father
QOR_PRODUCT_NOTIFICATION(QORPrdBeginDragNotification)
QOR_PRODUCT_NOTIFICATION(QORPrdMovedNotification)
QOR_PRODUCT_NOTIFICATION(QORPrdEndDragNotification)
#undef QOR_PRODUCT_NOTIFICATION

// The commands that make and edit assemblies. A position that would scale a component throws QORErrorGeometry.
//
// An instance of an assembly has an instance of its own for each one in the assembly, so that drawings can tell them
// apart. These follow at each update, and what is done to one of them is done in the assembly.
struct QORProductBuilder {
  static QORDocument* CreateProduct(const QORUnicodeString& storageName);
  static QORIProduct_var GetRoot(QORDocument* document);  // of an assembly or a part; null for others
  static QORIProduct_var AddInstance(const QORIProduct_var& father, QORDocument* reference,
                                     const QORMathTransformation& position = {});
  static void RemoveInstance(const QORIProduct_var& instance);
  // With drag, as a user drags it: begin, moved, end. Else moved alone.
  static void Move(const QORIProduct_var& instance, const QORMathTransformation& position, int drag = 0);
};

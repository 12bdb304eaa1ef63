// Products: the instances and root products of an assembly, and parts, as drawings see them.
#pragma once

#include "host/features/document.h"
#include "host/math/math3d.h"

// Also a feature and linkable.
QOR_INTERFACE(QORIProduct)
class QORIProduct : public QORInterface<QORIProduct> {
 public:
  virtual QORIProduct_var GetFather() = 0;                 // null at the root
  virtual QORIProduct_var GetReferenceProduct() = 0;       // root product of the referenced document; null: not loaded
  virtual QORILinkableObject_var GetRepresentation() = 0;  // the part behind it; null when not loaded or without one
  virtual QORIProduct_var GetOccurrence(const QORIProduct_var& root) = 0;  // itself when below that root, else null
  virtual QORBaseUnknown_var GetGeometryObject() = 0;
};

QOR_INTERFACE(QORIMovable)
class QORIMovable : public QORInterface<QORIMovable> {
 public:
  virtual QORMathTransformation GetPosition() = 0;  // relative to the father
};

// Marks a cell of a section whose orientation in the section body is reversed, so that its sense is still known when
// the cell is handled alone.
//
//   const QORPXMAttribute_var mark = QORPXMAttribute_var::Adopt(new QORPXMOrientAttr(-1));
//   edge->SetAttribute(mark);
//   ...
//   if (QORPXMOrientAttr::IsReversed(edge)) ...
#pragma once

#include "host/modeler/geometry.h"

class QORPXMOrientAttr : public QORPXMAttribute {
  QOR_CLASS(QORPXMOrientAttr, QORPXMAttribute, QORImplementation)
 public:
  explicit QORPXMOrientAttr(short orientation = 2) : orientation_(orientation) {}  // 2: not set

  HRESULT GetTopoOrientation(short& orientation) const;
  HRESULT SetTopoOrientation(short orientation);  // -1: the cell is reversed; no other value means anything

  static bool IsReversed(const QORPXMObject_var& object);

  static QORPXMAttrId _UAID;
  static const QORPXMAttrId* GetId() { return &_UAID; }
  static short QORPXMAttrIdSecureInit();  // makes the attribute known to the modeler, once
  const QORPXMAttrId* GetPXMAttrId() const override { return GetId(); }

 private:
  short orientation_;
};

// Elements of a drawing beside its sketch geometry: axis and centre lines, and texts inside other annotations.
#pragma once

#include "host/math/math2d.h"
#include "host/runtime/list.h"

// Something whose line an additional line of an annotation may continue.
QOR_INTERFACE(QORIDrwExtensionLineSupport)
class QORIDrwExtensionLineSupport : public QORInterface<QORIDrwExtensionLineSupport> {
 public:
  virtual HRESULT GetEndPoints(QORMathPoint2D& start, QORMathPoint2D& end) = 0;
};

// Both are lines of the view, and appends what they were made for.
QOR_INTERFACE(QORIDrwAxisLine)
class QORIDrwAxisLine : public QORInterface<QORIDrwAxisLine> {
 public:
  virtual void GetReferences(QORListValQORBaseUnknown_var& elements) = 0;
};
QOR_INTERFACE(QORIDrwCenterLine)
class QORIDrwCenterLine : public QORInterface<QORIDrwCenterLine> {
 public:
  virtual void GetReferences(QORListValQORBaseUnknown_var& elements) = 0;
  virtual QORBaseUnknown_var GetExtraReference() = 0;  // may be null
};

// Tell what a feature is.
QOR_INTERFACE(QORIDftTable)
class QORIDftTable : public QORInterface<QORIDftTable> {};
QOR_INTERFACE(QORIDftArrow)
class QORIDftArrow : public QORInterface<QORIDftArrow> {};
QOR_INTERFACE(QORIDrwAreaFill)
class QORIDrwAreaFill : public QORInterface<QORIDrwAreaFill> {};
QOR_INTERFACE(QORIDrwPicture)
class QORIDrwPicture : public QORInterface<QORIDrwPicture> {};

// A text that belongs to another annotation, such as those of a welding symbol.
QOR_INTERFACE(QORIDrwPrivateText)
class QORIDrwPrivateText : public QORInterface<QORIDrwPrivateText> {
 public:
  virtual QORUnicodeString GetString() = 0;
  virtual HRESULT SetString(const QORUnicodeString& text) = 0;
  virtual HRESULT ApplyScale(int selector, double factor) = 0;  // 7: character heights
};

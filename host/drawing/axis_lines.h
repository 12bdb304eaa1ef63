// Elements of a drawing beside its sketch geometry: axis and centre lines, and texts inside other annotations.
#pragma once

#include "host/math/math2d.h"
#include "host/runtime/list.h"

class QORIView;
using QORIView_var = QORVar<QORIView>;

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

bool QORIsAxisOrCentreLine(const QORBaseUnknown_var& element);

// An instance of a 2D detail.
QOR_INTERFACE(QORI2DDitto)
class QORI2DDitto : public QORInterface<QORI2DDitto> {
 public:
  virtual QORIView_var GetReference() = 0;                  // the detail; null when it is gone
  virtual QORMathTransformation2D GetTransformation() = 0;  // from the detail into the view
};
struct QORDfsDittoServices {
  // A new list of what the detail consists of. E_FAIL and null: there is no detail.
  static HRESULT GetTrueDittoChildrenList(const QORI2DDitto_var& ditto, QORListValQORBaseUnknown_var*& children);
};

// A text that can show a value of another object. Answered by applications that have such texts.
QOR_INTERFACE(QORIDrwText)
class QORIDrwText : public QORInterface<QORIDrwText> {
 public:
  virtual int GetLinkKind() = 0;  // 2: to be linked anew in each ditto
  virtual HRESULT Relink(const QORBaseUnknown_var& target) = 0;
  virtual HRESULT Refresh() = 0;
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

// A welding symbol. Sides 1 (arrow side) and 2 (other side), positions 1 and 2 on each. Others: E_INVALIDARG.
QOR_INTERFACE(QORIDftWelding)
class QORIDftWelding : public QORInterface<QORIDftWelding> {
 public:
  virtual HRESULT GetSymbol(int side, int position, QORUnicodeString& symbol) = 0;  // "" for none, as below
  virtual HRESULT SetSymbol(int side, int position, const QORUnicodeString& symbol) = 0;
  virtual HRESULT GetFinish(int side, int position, QORUnicodeString& finish) = 0;
  virtual HRESULT SetFinish(int side, int position, const QORUnicodeString& finish) = 0;
  virtual HRESULT GetContour(int side, QORUnicodeString& contour) = 0;
  virtual HRESULT SetContour(int side, const QORUnicodeString& contour) = 0;
  virtual HRESULT GetKind(int* kind) = 0;
  virtual HRESULT GetText(int number, QORIDrwPrivateText** text) = 0;  // 1 to 15, with one reference
};

// Several items that stand together for one thing.
QOR_INTERFACE(QORIDrwBagOfItems)
class QORIDrwBagOfItems : public QORInterface<QORIDrwBagOfItems> {
 public:
  virtual int GetCount() = 0;
  virtual QORBaseUnknown_var GetItem(int position) = 0;  // from 1; null outside, or when it is gone
};

// Answered by elements of other makers that a new standard replaces. None of this folder does.
QOR_INTERFACE(QORIDrwMigrate)
class QORIDrwMigrate : public QORInterface<QORIDrwMigrate> {
 public:
  virtual HRESULT Migrate(const GUID& iid, void** migrated) = 0;
};

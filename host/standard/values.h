// The values of a drawing's standard, read and written by path: what the library sees of the tree in tree.h.
//
// A path is the root of the standard, a point, and the names from there: "Standard:ISO.General.AllowedTextFonts". The
// root names the standard of the drawing; where that name holds points, bars may stand for them. Values have elements,
// which count from 1. A list of records is read by field, with the record as the element: "Standard:ISO.Frames.Height"
// at 3 is the height of the third frame; a field that a record lacks has the value of its record type.
//
// Reads and writes fail with E_FAIL when the path, the element or the type of value is not there, and change nothing.
// Undo and redo bring back the whole content.
#pragma once

#include <concepts>
#include <memory>

#include "host/features/document.h"

class QORAnnStandardXMLParser;

enum QORStandardValueKind {
  QORStandardNode = 0,  // no value of its own
  QORStandardInteger = 3,
  QORStandardReal = 7,
  QORStandardColor = 8,    // three integers
  QORStandardRecord = 14,  // what a list of records holds
  QORStandardItem = 17,    // of an enumeration
  QORStandardText = 18,
  QORStandardRecordList = 25
};

// A path that remembers where it led. What is read again by the same object is found without a search.
class QORStandardPath {
 public:
  QORStandardPath() = default;
  template <std::convertible_to<QORUnicodeString> Text>
  QORStandardPath(const Text& text) : text_(text) {}
  const QORUnicodeString& GetText() const { return text_; }

  // For the service: what it found, which holds as long as its place stamp.
  struct Found {
    const void* place = nullptr;
    int stamp = 0;
  };
  Found& GetFound() const { return found_; }

 private:
  QORUnicodeString text_;
  mutable Found found_;
};

QOR_INTERFACE(QORIStandardValue)
class QORIStandardValue : public QORInterface<QORIStandardValue> {
 public:
  virtual HRESULT GetValueKind(const QORStandardPath& path, int& kind) = 0;    // a list of values: that of its elements
  virtual HRESULT GetValueCount(const QORStandardPath& path, int& count) = 0;  // of elements; a record field has 1
  virtual HRESULT GetListElementKind(const QORStandardPath& path, int& kind) = 0;  // E_FAIL: no list of records

  virtual HRESULT GetInteger(const QORStandardPath& path, int k, int& value) = 0;
  virtual HRESULT GetReal(const QORStandardPath& path, int k, double& value) = 0;  // integers too
  virtual HRESULT GetText(const QORStandardPath& path, int k, QORUnicodeString& value) = 0;
  // All elements: GetValueCount of them, into the caller's array.
  virtual HRESULT GetIntegers(const QORStandardPath& path, int* values) = 0;
  virtual HRESULT GetReals(const QORStandardPath& path, double* values) = 0;
  virtual HRESULT GetTexts(const QORStandardPath& path, QORUnicodeString** values) = 0;

  virtual HRESULT SetInteger(const QORStandardPath& path, int k, int value) = 0;
  virtual HRESULT SetReal(const QORStandardPath& path, int k, double value) = 0;
  // An enumerated value only takes the items of its enumeration, and the empty text.
  virtual HRESULT SetText(const QORStandardPath& path, int k, const QORUnicodeString& value) = 0;
  // All elements: the count must be that of GetValueCount.
  virtual HRESULT SetIntegers(const QORStandardPath& path, const int* values, int count) = 0;
  virtual HRESULT SetReals(const QORStandardPath& path, const double* values, int count) = 0;
  virtual HRESULT SetTexts(const QORStandardPath& path, QORUnicodeString* const* values, int count) = 0;

  virtual HRESULT GetNodeText(const QORStandardPath& path, QORUnicodeString& recordType) = 0;  // of a list of records
  virtual HRESULT ListEntries(const QORUnicodeString& recordType, QORListValQORUnicodeString& fields) = 0;  // appended
  virtual HRESULT GetStatus(const QORStandardPath& path) = 0;  // S_OK: there is such a node or value
  // Another number, of all that there are, each time that nodes or values may stand elsewhere, or the standard has
  // another name.
  virtual int GetPlaceStamp() = 0;
};

// A node or value, for walks over the tree.
QOR_INTERFACE(QORIStandardObject)
class QORIStandardObject : public QORInterface<QORIStandardObject> {
 public:
  virtual HRESULT ListChildren(QORListValQORBaseUnknown_var& children) = 0;  // appended, in the order of the tree
  virtual HRESULT GetName(QORUnicodeString& path) = 0;  // the whole path, with the root as it was asked for
};

// Answered by the object that answers QORIStandardValue.
QOR_INTERFACE(QORIStandardManager)
class QORIStandardManager : public QORInterface<QORIStandardManager> {
 public:
  virtual HRESULT GetNode(const QORUnicodeString& path,
                          QORIStandardObject** node) = 0;  // one reference; root alone too
};

// One reference. Each drawing container has one such object, which an import or another name of the standard leaves in
// place.
HRESULT QORGetStandardValueService(QORIContainer* drawing, QORBaseUnknown** service);

// For the import and for tests: the tree behind the service, borrowed until the next change, and another one in its
// place. What is written into the tree itself can't be undone.
QORAnnStandardXMLParser* QORGetStandardTree(QORIContainer* drawing);
HRESULT QORSetStandardTree(QORIContainer* drawing, std::unique_ptr<QORAnnStandardXMLParser> tree);

// The feature "DrwStandard" that stands for the standard in the drawing; null when there is none and none is to be
// made. Once made it stays, whatever is undone: a drawing has one standard.
enum class QORIfMissing { Make, LeaveOut };
QORISpecObject_var QORGetStandardFeature(QORIContainer* drawing, QORIfMissing ifMissing);

// Lets all that remember something of the standard read it anew.
void QORForgetStandardValues(const QORISpecObject_var& feature);

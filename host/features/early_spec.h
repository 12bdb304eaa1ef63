// Early objects: light objects without catalog attributes, which keep their values in the slots of named facets.
#pragma once

#include <span>
#include <utility>

#include "host/features/spec_object.h"

// One entry of a facet's description. May be a static object.
class StyleParameter {
 public:
  StyleParameter(const QORUnicodeString& group, const QORUnicodeString& name, int typeCode, int index, int count)
      : group(group), name(name), typeCode(typeCode), index(index), count(count) {}

  QORUnicodeString group;
  QORUnicodeString name;
  int typeCode;
  int index;
  int count;
};

// Runs the emulator of the type; null for a type that has none.
QORISpecObject_var QORCreateEarlySpec(const QORUnicodeString& lateType, const QORUnicodeString& name,
                                      const QORIContainer_var& container);

// Declares the first facets of a new early object. One static object for each type, registered while the program loads.
class QOROsmEarlyEmulator {
 public:
  virtual ~QOROsmEarlyEmulator() = default;
  unsigned char Register(const QORUnicodeString& lateType);  // 1 = registered
  virtual void OnCreate(QORBaseUnknown* early) { (void)early; }
};

// Indices count from 1 for each type of value inside the current facet. The current facet belongs to the object, not to
// the handle. Without a current facet reads are neutral and writes fail.
QOR_INTERFACE(QORIEarlySpec)
class QORIEarlySpec : public QORInterface<QORIEarlySpec> {
 public:
  virtual QORISpecObject_var GetOwnerFeature() = 0;  // the feature above the early tree; null once detached
  virtual HRESULT GetContainer(QORIContainer_var& container) = 0;
  virtual HRESULT AddFacet(const char* client, const QORUnicodeString& facet, int size, int kind, int flag) = 0;
  virtual int HasFacet(const QORUnicodeString& facet) = 0;
  virtual HRESULT SelectFacet(const QORUnicodeString& facet) = 0;  // unknown: E_FAIL, and no facet is current

  virtual int GetInt(int index) = 0;
  virtual HRESULT SetInt(int value, int index) = 0;
  virtual double GetDouble(int index) = 0;
  virtual HRESULT SetDouble(double value, int index) = 0;
  virtual unsigned char GetByte(int index) = 0;
  virtual HRESULT SetByte(unsigned char value, int index) = 0;
  virtual HRESULT GetString(QORUnicodeString& value, int index) = 0;
  virtual HRESULT SetString(const QORUnicodeString& value, int index) = 0;
  virtual QORISpecObject_var GetSpecLink(int index) = 0;
  virtual HRESULT SetSpecLink(const QORISpecObject_var& value, int index, int = 0, int = 0) = 0;
  virtual QORISpecObject_var GetSubObject(int index) = 0;
  virtual HRESULT SetSubObject(const QORISpecObject_var& value, int index, int = 0, int = 0) = 0;  // owns it
  virtual HRESULT GetSpecLinkName(_SEQUENCE_octet& name, int index) = 0;

  virtual int IsValued(int attributeKind, int index) = 0;  // 28, 7, 18, 10, 23 or 24
  virtual HRESULT Unset(int attributeKind, int index) = 0;
};
// By index, as one change: whoever follows the object is told once.
HRESULT QORSetDoubles(const QORIEarlySpec_var& early, std::span<const std::pair<int, double>> values);

// The ways between a feature and its early objects. The part may be the feature itself, one of its early objects, or an
// extension of either. A build goes them hundreds of times, so they do without the queries that lead there too.
QORBaseUnknown_var QORGetFeature(QORBaseUnknown* part);   // null for an early object that is detached
QORIEarlySpec_var QORGetEarlySpec(QORBaseUnknown* part);  // the part's own; null on the feature itself
// The early object that the feature has under an attribute; null when there is none.
QORIEarlySpec_var QORGetEarlySpec(QORBaseUnknown* part, const QORISpecAttrKey_var& key);

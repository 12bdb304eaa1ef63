// Types of features: their attributes and start values, the startups that features are instantiated from, and the keys
// of the catalog attributes.
#pragma once

#include "host/features/spec_object.h"

// Makes features from a startup. Cheap: built for each creation.
class QOROsmSUHandler {
 public:
  QOROsmSUHandler(const QORUnicodeString& type, const QORUnicodeString& clientId, const QORUnicodeString& catalog);
  HRESULT IsValid();  // negative: that catalog has no such startup
  HRESULT RetrieveSU(QORISpecObject_var& startup);
  // A new feature without father, with the startup's values.
  HRESULT Instanciate(QORISpecObject_var& feature, const QORIContainer_var& container, const QORUnicodeString& name);

 private:
  QORUnicodeString type_;
  QORUnicodeString catalog_;
};

// Named default instances of a startup, which answers it once QORFeatureCatalog::SetDefault gave it one.
QOR_INTERFACE(QORIDrwDefault)
class QORIDrwDefault : public QORInterface<QORIDrwDefault> {
 public:
  virtual QORISpecObject_var GetDefaultInstance(const QORUnicodeString& name, const QORIContainer_var& container) = 0;
};

struct QORFeatureCatalog {
  // Attributes: "Name:kind=start" separated by commas. Kinds: i integer, d real, s string, b byte, c owned feature, r
  // reference, x reference to any linkable object, followed by [] for a list; then * neutral, ^ output, else input. No
  // "=": unvalued at start. c=Length and c=Angle: a new parameter of that type with value 0.
  // A catalog makes it a startup. A type that is there already gets the further attributes.
  static void AddType(const QORUnicodeString& type, const QORUnicodeString& superType, const char* attributes,
                      const QORUnicodeString& catalog = "");
  // Also for types without startup; null for an unknown type.
  static QORISpecObject_var Create(const QORUnicodeString& type, const QORIContainer_var& container,
                                   const QORUnicodeString& name = "");
  static void SetDefault(const QORUnicodeString& type, const QORUnicodeString& name,
                         const QORISpecObject_var& instance);
};

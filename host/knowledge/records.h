// What the sources of this folder share: the types of values, and the value inside the record of a parameter.
#pragma once

#include "host/features/feature.h"
#include "host/knowledge/parameter.h"

enum class QORValueKind { Boolean, Integer, Real, String, Length, Angle, Enumerated };

class QORNamedType : public QORImplements<QORIType> {
  QOR_CLASS(QORNamedType, QORBaseUnknown, QORImplementation)
 public:
  explicit QORNamedType(const char* name) : name_(name) {}
  QORUnicodeString GetName() override { return name_; }

 private:
  const char* name_;
};

class QORValueType : public QORNamedType {
  QOR_CLASS(QORValueType, QORNamedType, QORImplementation)
 public:
  QORValueType(QORValueKind kind, const char* name) : QORNamedType(name), kind(kind) {}
  const QORValueKind kind;
};

class QOREnumeratedType : public QORValueType, public QORImplements<QORIEnumere> {
  QOR_CLASS(QOREnumeratedType, QORValueType, QORImplementation)
 public:
  QOREnumeratedType() : QORValueType(QORValueKind::Enumerated, "Enum") {}
  HRESULT SetPossibleValues(const QORListValQORUnicodeString& values) override;

  QORListValQORUnicodeString values;
};

struct QORParameterData final : QORFeatureData {
  QORVar<QORValueType> type;
  double number = 0;  // the knowledge value; also of a Boolean, an integer and the position of an enumerated value
  QORUnicodeString text;
  bool hasTolerance = false;
  double tolerance[2] = {0, 0};

  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<QORParameterData>(*this); }
};

// What the record of a parameter holds; null for other and for removed ones.
const QORParameterData* QORReadParameter(const QORFeature* record);

// Stores the value, tells the subscribers and runs the formulas that have the parameter as an input.
void QORWriteParameter(QORFeature& record, const QORParameterData& data);

// The value as users read it.
QORUnicodeString QORParameterText(const QORFeature& record, bool withUnit);

// The name of a feature with those of its owners in front, up to the given one.
QORUnicodeString QORFeaturePath(const QORFeature& record, const QORFeature* context = nullptr);

// Formulas. The container may be null.
bool QORIsDriven(const QORFeature& parameter);
bool QOROnlyTells(QORFeature& parameter);  // what its owner has measured: nobody else writes it
void QORRunFormulas(QORFeature& parameter);
QORINzkRelation_var QORMakeFormula(QORFeatureContainer* container, const QORUnicodeString& name,
                                   const QORINzkParm_var& output, const QORListValQORBaseUnknown_var& inputs,
                                   const QORUnicodeString& body);

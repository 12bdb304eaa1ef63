// How rules see a dimension system: by its kind.
#include "host/knowledge/parameter.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnInstanceAdapter.h"

// Offers rules a single attribute of its own, SystemType, as an enumerated value; for another
// name, or when the type can't be read, the answer is null.
class QOREDrwDimSystemInstance : public QORAnnInstanceAdapter {
  QOR_CLASS(QOREDrwDimSystemInstance, QORBaseUnknown, QORDataExtension, "DrwDimSystem")

 protected:
  QORUnicodeString GetKnowledgeTypeName() const override { return "DrwDimSystem"; }
  QORIValue* DoGetSpecificValue(const QORUnicodeString& name) override;
};
QOR_TIE(QOREDrwDimSystemInstance, QORIInstanceAttributes, QORIInstance, QORIParmPublisher)

QORIValue* QOREDrwDimSystemInstance::DoGetSpecificValue(const QORUnicodeString& name) {
  const QORIDrwDimSystem_var system = GetImpl();
  const QORINzkParmFactory_var factory = QORParmDictionary::GetVolatileFactory();
  QORDrwDimSystemType type;
  if (name != "SystemType" || !system || !factory || FAILED(system->GetSystemType(&type))) return nullptr;
  const QORIType_var types = QORParmDictionary::EnumType();
  const QORIEnumere_var values = types;
  if (!values) return nullptr;
  // In the order of QORDrwDimSystemType.
  values->SetPossibleValues(
      {"BasicDimSystem", "ChainedDimSystem", "StackedDimSystem", "CumulatedDimSystem", "SymmetricDimSystem"});
  // The possible values are counted from 1, the types from 0: type 1 becomes 2, the second name,
  // ChainedDimSystem.
  const QORIValue_var value = factory->CreateEnum(types, name, type + 1);
  // The local handle gives up its reference on return, so the caller needs one of its own, which
  // it has to release.
  if (value) value->AddRef();
  return value;
}

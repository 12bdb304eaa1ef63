#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemRules.h"

#include "interfaces/dimension_system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

std::unique_ptr<QORDrwSystemRules> QORDrwSystemRules::CreateRules(const QORIDrwDimSystem_var& system,
                                                                  const QORIDrwDimDimension_var& dimension) {
  if (AnnMissing(system) || AnnMissing(dimension)) return nullptr;
  auto rules = std::make_unique<QORDrwSystemRules>();
  rules->system_ = system;
  rules->dimension_ = dimension;
  return rules;
}

std::unique_ptr<QORDrwSystemRules> QORDrwSystemRules::CreateRules(const QORIDrwDimSystem_var& system,
                                                                  const QORBaseUnknown_var& element,
                                                                  const QORMathPoint2D&) {
  if (AnnMissing(system) || AnnMissing(element)) return nullptr;
  auto rules = std::make_unique<QORDrwSystemRules>();
  rules->system_ = system;
  rules->element_ = element;
  return rules;
}

HRESULT QORDrwSystemRules::CheckRules() { return dimension_ ? CheckDimension() : S_OK; }

HRESULT QORDrwSystemRules::CheckDimension() {
  const QORIDrwDimSystemMdl_var model = system_;
  QORDrwDimType type;
  if (AnnMissing(model) || FAILED(model->GetDimensionType(&type))) return E_UNEXPECTED;
  return dimension_->GetDimensionType() == type ? S_OK : E_FAIL;
}

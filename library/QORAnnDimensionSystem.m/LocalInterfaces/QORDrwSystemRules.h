// Whether something may join a dimension system that has members already.
//
//   const auto rules = QORDrwSystemRules::CreateRules(system, dimension);
//   const HRESULT admitted = rules ? rules->CheckRules() : E_FAIL;
#pragma once

#include <memory>
#include <optional>

#include "host/math/math2d.h"
#include "interfaces/dimension_system.h"

class QORDrwSystemRules {
 public:
  // For a dimension, or for an element that is to be measured from where it was picked. Null: no such system.
  static std::unique_ptr<QORDrwSystemRules> CreateRules(const QORIDrwDimSystem_var& system,
                                                        const QORIDrwDimDimension_var& dimension);
  static std::unique_ptr<QORDrwSystemRules> CreateRules(const QORIDrwDimSystem_var& system,
                                                        const QORBaseUnknown_var& element, const QORMathPoint2D& pick);
  virtual ~QORDrwSystemRules() = default;

  HRESULT CheckRules();  // E_FAIL: it doesn't fit; E_UNEXPECTED: that can't be told

 protected:
  virtual HRESULT CheckDimension();

  QORIDrwDimSystem_var system_;
  QORIDrwDimDimension_var dimension_;
  QORBaseUnknown_var element_;
};

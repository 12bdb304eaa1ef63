// Whether something may join a dimension system that has members already.
//
//   const auto rules = QORDrwSystemRules::CreateRules(system, dimension);
//   const HRESULT admitted = rules ? rules->CheckRules() : E_FAIL;
//
// Nothing changes in the drawing. A member that has lost what it measures has no say.
#pragma once

#include <memory>

#include "host/math/math2d.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

class QORDrwSystemRules {
 public:
  // For a dimension, or for an element that is to be measured: where it was picked makes no difference. Null: there is
  // no such system.
  static std::unique_ptr<QORDrwSystemRules> CreateRules(const QORIDrwDimSystem_var& system,
                                                        const QORIDrwDimDimension_var& dimension);
  static std::unique_ptr<QORDrwSystemRules> CreateRules(const QORIDrwDimSystem_var& system,
                                                        const QORBaseUnknown_var& element, const QORMathPoint2D& pick);
  virtual ~QORDrwSystemRules() = default;

  // E_FAIL: it doesn't fit. An element that misses the vertex of a system of angles leaves the user an error, too.
  // E_UNEXPECTED: it can't be told, because something is missing.
  HRESULT CheckRules();

 protected:
  virtual HRESULT CheckDimension();
  HRESULT CheckElement();

  QORIDrwDimSystem_var system_;
  QORIDrwDimDimension_var dimension_;  // either this or the element
  QORBaseUnknown_var element_;
};

// The end of the first member, 1 or 2, that the others start at too; of a member alone, that of its first element. 0:
// there is none.
int GetOriginEnd(const SystemMembers& members);
// Whether one of the members has both ends where the dimension has them.
bool IsMeasuredAlready(const SystemMembers& members, const QORIDrwDimDimension_var& dimension);

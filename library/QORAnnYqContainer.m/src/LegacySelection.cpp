/*
 * Turns a legacy selection code into an element number: kind 4 with subkind 2 and flag 0 gives 42,
 * while what the table lacks gives its kind.
 */
#include "library/QORAnnYqContainer.m/PublicInterfaces/LegacySelection.h"

#include "host/legacy/model.h"

int DecodeAnndSelection(int code) {
  int kind, subKind, flag;
  DecodeLegacySelection(code, kind, subKind, flag);
  constexpr struct {
    int kind, subKind, element;
  } elements[] = {{2, 1, 2}, {2, 2, 200}, {2, 3, 202}, {3, 1, 31}, {3, 2, 32}, {4, 1, 41}, {4, 2, 42}, {4, 3, 43}};
  for (const auto& each : elements)
    if (flag == 0 && each.kind == kind && each.subKind == subKind) return each.element;
  return kind;
}

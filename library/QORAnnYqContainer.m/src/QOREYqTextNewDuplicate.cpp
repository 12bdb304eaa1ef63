#include "library/QORAnnYqContainer.m/LocalInterfaces/QOREYqTextNewDuplicate.h"

#include "host/legacy/model.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/LegacySelection.h"

QOR_BOA(QOREYqTextNewDuplicate, QORINewDuplicate)
QOR_BOA(Extension_YqDimensionSystem, QORIYqDimensionSystem)

QORListValQORBaseUnknown_var* QOREYqTextNewDuplicate::Duplicate(QORBaseUnknown_var targetContainer, int) {
  auto* copies = new QORListValQORBaseUnknown_var;
  TrivexEntity* element = GetTrivexEntity(GetImpl());
  TrivexEntity* container = GetTrivexEntity(targetContainer);
  const TrivexEntity* copy = element && container ? element->CopyTo(container) : nullptr;
  if (copy) copies->Append(copy->GetPlug());
  return copies;
}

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

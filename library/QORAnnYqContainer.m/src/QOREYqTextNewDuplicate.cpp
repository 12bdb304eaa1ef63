/*
 * Copies the element behind this extension into a target container and returns the copy's plug in
 * a list.
 */
#include "library/QORAnnYqContainer.m/LocalInterfaces/QOREYqTextNewDuplicate.h"

#include "host/legacy/model.h"

QOR_BOA(QOREYqTextNewDuplicate, QORINewDuplicate)
QOR_BOA(Extension_YqDimensionSystem, QORIYqDimensionSystem)

QORListValQORBaseUnknown_var* QOREYqTextNewDuplicate::Duplicate(QORBaseUnknown_var targetContainer, int) {
  auto* copies = new QORListValQORBaseUnknown_var;
  TrivexEntity* element = GetTrivexEntity(GetImpl());
  TrivexEntity* container = GetTrivexEntity(targetContainer);
  // A missing element or container gives an empty list, never null.
  const TrivexEntity* copy = element && container ? element->CopyTo(container) : nullptr;
  if (copy) copies->Append(copy->GetPlug());
  return copies;
}

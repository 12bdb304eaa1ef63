/*
 * An attribute marks a feature as made for a dimension, and deletion goes ahead just for marked
 * features or connectors that are no longer reported as used.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/MadeForDimension.h"

#include "host/drawing/toolboxes.h"
#include "interfaces/connector.h"

static constexpr const char* Mark = "OfDimension";

void MarkAsMadeForDimension(const QORISpecObject_var& point) {
  point->AddAttribute(Mark, tk_integer, sp_NEUTRAL)->SetInt(1);
}

bool IsMadeForDimension(const QORBaseUnknown_var& element) {
  const QORISpecObject_var feature = element;
  if (!feature || feature->IsNull()) return false;
  // A connector counts even without the mark.
  return QORIDrwConnector_var(element) || feature->GetAttribute(Mark);
}

void DeleteMadeForDimension(const QORBaseUnknown_var& element) {
  if (IsMadeForDimension(element) && !QORDftModelToolbox::IsUsed(element)) QORDftModelToolbox::DeleteSpec(element);
}

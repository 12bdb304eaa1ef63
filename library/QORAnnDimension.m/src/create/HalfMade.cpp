/*
 * Destroying a HalfMade that was not marked as finished deletes what had been made so far;
 * elements in the given list are first taken out of the constraint, so that they survive it.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/HalfMade.h"

#include "host/drawing/constraints.h"
#include "host/drawing/toolboxes.h"

HalfMade::~HalfMade() {
  if (isFinished_) return;
  QORListValQORBaseUnknown_var made = limits;
  if (const QORICst_var ties = constraint && !constraint->IsNull() ? constraint : QORISpecObject_var()) {
    const QORListValQORBaseUnknown_var elements = ties->GetElementList();
    for (int i = 1; i <= elements.Size(); ++i) {
      if (given.Locate(elements[i])) ties->SetElement(i, nullptr);  // or it goes with the constraint
      made.Append(elements[i]);
    }
  }
  for (const QORISpecObject_var& feature : {dimension, constraint, origin})
    if (feature && !feature->IsNull()) QORDftModelToolbox::DeleteSpec(feature);
  // Comes after the dimension and constraint that use these elements.
  DeleteMade(made, given);
}

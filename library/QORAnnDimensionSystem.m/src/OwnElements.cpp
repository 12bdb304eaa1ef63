/*
 * Keeps track of elements that were made for a single dimension, so that none is shared or left
 * behind. Copy duplicates such an element in the view and notes the duplicate; Add notes one that
 * exists already. On destruction, those that the constraint of the dimension doesn't hold are
 * deleted.
 */
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/OwnElements.h"

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MadeForDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MeasuredPoint.h"

QORBaseUnknown_var OwnElements::Copy(const QORBaseUnknown_var& element) {
  // Anything else may be shared, so it is handed back itself and not noted for deletion.
  if (!IsMadeForDimension(element)) return QORISpecObject_var(element);
  QORISpecObject_var copy;
  double ratio = 0;
  if (const QORIDrwConnector_var connector = element)
    QORDrwConnectorFactory::DuplicateDrwConnector(connector, copy, view_);
  else if (const QORI2DPointOnCurve_var point = element; point && SUCCEEDED(point->GetRatio(ratio)))
    copy = MakeMeasuredPoint(QORGetCurveOf(element), ratio, view_);
  Add(copy);
  return copy;
}

void OwnElements::Add(const QORBaseUnknown_var& element) {
  if (IsMadeForDimension(element)) elements_.push_back(element);
}

OwnElements::~OwnElements() {
  const QORICst_var constraint = dimension_ ? dimension_->GetDimCst() : QORIDimCst_var();
  QORListValQORBaseUnknown_var held;
  if (constraint) held = constraint->GetElementList();
  for (const QORBaseUnknown_var& element : elements_)
    if (!held.Locate(element)) DeleteMadeForDimension(element);
}

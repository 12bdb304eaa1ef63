#include "library/QORAnnDimensionSystem.m/LocalInterfaces/OwnElements.h"

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/toolboxes.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MeasuredPoint.h"

QORBaseUnknown_var OwnElements::Copy(const QORBaseUnknown_var& element) {
  QORBaseUnknown_var copy;
  if (const QORIDrwConnector_var connector = element) {
    QORISpecObject_var made;
    if (SUCCEEDED(QORDrwConnectorFactory::DuplicateDrwConnector(connector, made, view_))) copy = made;
  } else if (const QORI2DPointOnCurve_var point = element) {
    double ratio = 0;
    if (SUCCEEDED(point->GetRatio(ratio))) copy = MakeMeasuredPoint(QORGetCurveOf(element), ratio, view_);
  } else {
    return QORISpecObject_var(element);
  }
  Add(copy);
  return copy;
}

void OwnElements::Add(const QORBaseUnknown_var& element) {
  if (QORIDrwConnector_var(element) || QORI2DPointOnCurve_var(element)) elements_.push_back(element);
}

OwnElements::~OwnElements() {
  const QORICst_var constraint = dimension_ ? dimension_->GetDimCst() : QORIDimCst_var();
  QORListValQORBaseUnknown_var held;
  if (constraint) held = constraint->GetElementList();
  for (const QORBaseUnknown_var& element : elements_)
    if (!held.Locate(element)) QORDftModelToolbox::DeleteSpec(element);
}

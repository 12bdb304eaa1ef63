#include "library/QORAnnDimensionSystem.m/LocalInterfaces/OwnElements.h"

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/toolboxes.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"

namespace {

QORBaseUnknown_var CopyPoint(const QORI2DPointOnCurve_var& point, const QORI2DWFFactory_var& factory) {
  QORBaseUnknown_var curve;
  double ratio, start, end;
  if (!factory || FAILED(point->GetCurve(curve)) || FAILED(point->GetRatio(ratio))) return nullptr;
  const IDMCurve2D_var shape = curve;
  if (!shape || FAILED(shape->GetParamExtents(&start, &end))) return nullptr;
  const QORI2DPointOnCurve_var copy = factory->CreatePointOnCurve(curve, start + ratio * (end - start));
  if (copy) copy->SetOffset(0.0);
  return copy;
}

}  // namespace

QORBaseUnknown_var OwnElements::Copy(const QORBaseUnknown_var& element) {
  QORBaseUnknown_var copy;
  if (const QORIDrwConnector_var connector = element) {
    QORISpecObject_var made;
    if (SUCCEEDED(QORDrwConnectorFactory::DuplicateDrwConnector(connector, made, view_))) copy = made;
  } else if (const QORI2DPointOnCurve_var point = element) {
    copy = CopyPoint(point, view_);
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

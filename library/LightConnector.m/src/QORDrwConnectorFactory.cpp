#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"

#include <vector>

#include "host/drawing/view.h"
#include "host/features/feature_types.h"
#include "host/sketch/elements.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

// A connector of the view that points at nothing yet.
QORISpecObject_var MakeConnector(QORIContainer* container, QORIView* view) {
  QOROsmSUHandler startup(DfDrwConnector, "", "DraftCatalog.feat");
  QORISpecObject_var connector;
  if (AnnFails(SUCCEEDED(startup.Instanciate(connector, QORAnnViewContAccessTool::GetDrwCont(container), ""))))
    return nullptr;
  const QORISpecObject_var owner = view;
  if (!owner) return connector;
  connector->AddAttribute(DfCntrView, tk_specobject, sp_NEUTRAL)->SetSpecObject(owner);
  if (const QORISpecAttribute_var members = owner->GetAttribute("_FtrList")) members->SetSpecObject(connector);
  return connector;
}

// What a connector stores of a curve: a code for its kind, then its numbers. Empty when the curve can't tell them.
std::vector<double> Describe(const IDMCurve2D_var& curve) {
  constexpr double line = 2, circle = 3;
  double numbers[4];
  if (IDMLine2D_var(curve)) {
    if (FAILED(curve->GetEndPoints(numbers, numbers + 2))) return {};
    return {line, numbers[0], numbers[1], numbers[2], numbers[3]};
  }
  const IDMCircle2D_var round = curve;
  if (FAILED(round->GetCircleData(numbers, numbers + 2))) return {};
  std::vector<double> values = {circle, numbers[0], numbers[1], numbers[2]};
  double start, end;
  if (!QORAnnCircle2D(round, QORAnnConfiguration::AnnGvqConfig).GetAngles(start, end))
    values.insert(values.end(), {start, end});
  return values;
}

}  // namespace

HRESULT QORDrwConnectorFactory::CreateDrwConnector(const QORIContainer_var& container, QORIView* view,
                                                   IDMCurve2D* curve, IUnknown** connector) {
  if (!connector || !curve || !(IDMLine2D_var(curve) || IDMCircle2D_var(curve))) return E_FAIL;
  const QORISpecObject_var made = MakeConnector(container, view);
  if (!made) return E_FAIL;
  made->RemoveAttribute(DfCntrToGeom);
  made->RemoveAttribute(DfCntrToPrd);
  const QORISpecAttribute_var geometry = made->AddAttribute("YqToXqDimGeom", tk_list, tk_double, sp_NEUTRAL);
  const std::vector<double> values = Describe(curve);
  for (const double value : values) geometry->SetDouble(value);
  *connector = made;
  made->AddRef();
  return values.empty() ? E_FAIL : S_OK;
}

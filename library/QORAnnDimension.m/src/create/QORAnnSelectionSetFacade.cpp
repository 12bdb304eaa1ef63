#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnSelectionSetFacade.h"

#include <algorithm>
#include <vector>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/HalfMade.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactoryServices.h"

QOR_BOA(QORAnnSelectionSetFacade, QORIAnnSelectionSetFacade)

namespace {

int GetConstraintKind(QORDrwDimType kind, bool isInPart, const QORListPtrQORAnnSelection& selections) {
  const int count = selections.Size();
  switch (kind) {
    case DrwDimDistance:
    case DrwDimDistanceOffset:
    case DrwDimDistanceMin:
      return CstDistance;
    case DrwDimLength:
    case DrwDimLengthCurvilinear:
    case DrwDimLengthCircular:
      return CstLength;
    case DrwDimAngle: {
      QORAnnSurfType surface;
      selections[1]->GetSurfType(surface);
      return isInPart && count == 1 && surface == stCone ? CstConeAngle : CstAngle;
    }
    case DrwDimRadius:
    case DrwDimRadiusTangent:
    case DrwDimDiameter:
    case DrwDimDiameterTangent:
      return CstRadius;
    case DrwDimRadiusCylinder:
    case DrwDimDiameterCylinder:
      return isInPart && count != 2 ? CstRadius : CstDistance;
    case DrwDimRadiusEdge:
    case DrwDimDiameterEdge:
    case DrwDimRadiusTorus:
    case DrwDimDiameterTorus:
      return isInPart ? CstRadius : CstLength;
    case DrwDimFillet:
      return isInPart ? CstRadius : 0;
    case DrwDimChamfer:
      return count == 3 ? CstChamfer3 : CstChamfer2;
    default:
      return 0;
  }
}

}  // namespace

QORIAnnSelectionSetFacade_var QORAnnSelectionSetFacade::Create(QORIView* view,
                                                               const QORListPtrQORAnnSelection& selections) {
  if (AnnMissing(view) || AnnFails(selections.Size() > 0)) return nullptr;
  const auto facade = QORVar<QORAnnSelectionSetFacade>::Adopt(new QORAnnSelectionSetFacade);
  facade->view_ = view;
  facade->selections_ = selections;
  return facade;
}

HRESULT QORAnnSelectionSetFacade::CreateDimConstraint(QORDrwDimType kind, QORAnnExpert* expert,
                                                      const QORMathPoint2D* location, QORBaseUnknown_var* givenElements,
                                                      QORAnnDescription* description, QORDrwDimMeasuringMode measuring,
                                                      QORDrwDimRepresentationMode representation, double* direction,
                                                      QORAnnLimitingPoints* limits, int chamferRepType,
                                                      int* elementCode, QORIDimCst_var* constraint) {
  if (!elementCode || !constraint) return E_INVALIDARG;
  *elementCode = CstElementsFailed;
  *constraint = nullptr;
  const int count = selections_.Size();
  if (AnnMissing(view_) || AnnMissing(expert) || AnnMissing(description) || AnnFails(count >= 1 && count <= 3) ||
      AnnFails(selections_.Locate(nullptr) == 0, "a selection is missing"))
    return E_UNEXPECTED;

  QORAnnAssociativity records[3];
  QORBaseUnknown_var elements[3];
  for (int i = 0; i < count; ++i) expert->GetAssociativity(i + 1, records[i]);
  *elementCode = QORDrwDimFactoryServices::GetCstElements(kind, view_, selections_, records, elements, givenElements);
  if (AnnFails(*elementCode != CstElementsFailed, "no constraint can hold on to what is selected")) return E_UNEXPECTED;
  *constraint = QORDrwDimFactoryServices::CreateMeasuredCst(
      GetConstraintKind(kind, *elementCode == CstElementsInPart, selections_), kind, view_, selections_, records,
      elements, *description);

  const std::vector<QORBaseUnknown_var> given(givenElements, givenElements ? givenElements + 3 : nullptr);
  std::vector<QORBaseUnknown_var> kept = given;
  for (const QORAnnSelection* selection : selections_) selection->GetGeometry(kept.emplace_back());
  if (!*constraint) DeleteMade(elements, kept);
  if (std::ranges::any_of(given, [](const auto& element) { return bool(element); })) return *constraint ? S_OK : E_FAIL;
  QORAnnRequest request{kind};
  request.measuring = measuring;
  request.representation = representation;
  if (direction) request.direction = QORMathVector2D(direction);
  if (limits) request.limits = *limits;
  request.sector = expert->GetComputedAngleSector();
  request.chamferRepType = static_cast<QORDrwDimChfRepType>(chamferRepType);
  if (location) {
    request.placing.point = *location;
    expert->GetPositioningData(request.placing.value, request.placing.domain);
  }
  const HRESULT result =
      QORDrwDimFactoryServices::CheckDimension(view_, *elementCode, request, *description, *constraint);
  if (FAILED(result)) DeleteMade(elements, kept);
  return result;
}

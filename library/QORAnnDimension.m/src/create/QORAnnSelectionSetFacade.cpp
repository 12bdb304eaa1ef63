/*
 * Turns a set of one to three picked elements in a view into a dimension constraint. Create binds
 * the view and the selections to a new facade; CreateDimConstraint then has the constraint made
 * and, unless the caller supplied elements of its own, checks it against the wishes for measuring,
 * direction, limits and placing. When that check fails, elements that were made for the constraint
 * are deleted and the picked geometry stays.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnSelectionSetFacade.h"

#include <algorithm>
#include <vector>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/HalfMade.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactoryServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"

QOR_BOA(QORAnnSelectionSetFacade, QORIAnnSelectionSetFacade)

QORIAnnSelectionSetFacade_var QORAnnSelectionSetFacade::Create(QORIView* view,
                                                               const QORListPtrQORAnnSelection& selections) {
  if (AnnMissing(view) || AnnFails(selections.Size() > 0)) return nullptr;
  const auto facade = QORVar<QORAnnSelectionSetFacade>::Adopt(new QORAnnSelectionSetFacade);
  facade->view_ = view;
  // The list holds pointers, so the selections themselves must live as long as the facade is used.
  facade->selections_ = selections;
  return facade;
}

HRESULT QORAnnSelectionSetFacade::CreateDimConstraint(QORDrwDimType kind, QORAnnExpert* expert,
                                                      const QORMathPoint2D* location, QORBaseUnknown_var* givenElements,
                                                      QORAnnDescription* description, QORDrwDimMeasuringMode measuring,
                                                      QORDrwDimRepresentationMode representation, double* direction,
                                                      QORAnnLimitingPoints* limits, int chamferRepType,
                                                      int* elementCode, QORIDimCst_var* constraint) {
  // Both results are required. They are reset right after this test, so later failures up to the
  // creation leave a failed code and no constraint.
  if (!elementCode || !constraint) return E_INVALIDARG;
  *elementCode = CstElementsFailed;
  *constraint = nullptr;
  const int count = selections_.Size();
  if (AnnMissing(view_) || AnnMissing(expert) || AnnMissing(description) || AnnFails(count >= 1 && count <= 3) ||
      AnnFails(selections_.Locate(nullptr) == 0, "a selection is missing"))
    return E_UNEXPECTED;

  const HRESULT created = QORDrwDimFactoryServices::CreateConstraint(kind, view_, selections_, *expert, *description,
                                                                     givenElements, *elementCode, *constraint);
  if (FAILED(created)) return created;
  // A non-null givenElements must point to three entries, any of which may be empty.
  const std::vector<QORBaseUnknown_var> given(givenElements, givenElements ? givenElements + 3 : nullptr);
  // One supplied element is enough to skip the check: the constraint is returned as created, and
  // measuring, direction, limits and location are not looked at.
  if (std::ranges::any_of(given, [](const auto& element) { return bool(element); })) return S_OK;
  QORAnnRequest request{kind};
  request.measuring = measuring;
  request.representation = representation;
  if (direction) request.direction = QORMathVector2D(direction);
  if (limits) request.limits = *limits;
  // Read after the creation, in which the expert has taken part.
  request.sector = expert->GetComputedAngleSector();
  request.chamferRepType = static_cast<QORDrwDimChfRepType>(chamferRepType);
  // Without a location the placing keeps the defaults of the request, and the expert is not asked
  // for it.
  if (location) {
    request.placing.point = *location;
    expert->GetPositioningData(request.placing.value, request.placing.domain);
  }
  std::vector<QORBaseUnknown_var> elements, kept;
  const QORICst_var ties = *constraint;
  // Constraint elements count from 1. They are collected before the check, so that the list does
  // not depend on what the check does to the constraint.
  for (int i = 1; i <= count; ++i) elements.push_back(ties->GetElement(i));
  // The picked geometry may itself be among the constraint's elements; this list is what protects
  // it from DeleteMade.
  for (const QORAnnSelection* selection : selections_) selection->GetGeometry(kept.emplace_back());
  const HRESULT result =
      QORDrwDimFactoryServices::CheckDimension(view_, *elementCode, request, *description, *constraint);
  if (FAILED(result)) DeleteMade(elements, kept);
  return result;
}

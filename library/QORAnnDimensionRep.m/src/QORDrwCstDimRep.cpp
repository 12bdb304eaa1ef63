// Computes the dimension that a constraint of the drawing stands for.
#include "host/drawing/constraints.h"
#include "host/drawing/view.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnDimensionRep.m/LocalInterfaces/QORDrwDimRepAdapter.h"

// What it is told counts for one computation: it need not last.
class QORDrwCstDimRep : public QORDrwDimRepAdapter {
  QOR_CLASS(QORDrwCstDimRep, QORIDrwDimRepresentation, QORCodeExtension, "ConstraintDRW", "ConstraintDYS",
            "ConstraintHYB")

 public:
  HRESULT GetSupport(QORISpecObject_var& support, QORISpecObject_var& second) override {
    support = GetImpl();
    second = nullptr;
    return S_OK;
  }

 private:
  QORIView_var GetView() override { return QORIDrwEltInView_var(GetImpl())->GetParentView(); }
  HRESULT GetParents(const QORAnnDescription& description, const Wanted& wanted, Elements& elements) override;
  HRESULT ComputePositioning(QORDrwDimType, QORAnnPlacing&) override {  // a constraint knows nothing of dimension lines
    AnnFails(false);
    return E_UNEXPECTED;
  }
  HRESULT CompleteDescription(QORAnnDescription&) override { return S_OK; }
  bool HasUnavailableParent() override;
  void AfterCompute(const QORAnnExpert& expert, QORDrwDimType kind, const Wanted& wanted) override;
};
QOR_BOA(QORDrwCstDimRep, QORIDrwDimRepresentation)

HRESULT QORDrwCstDimRep::GetParents(const QORAnnDescription& description, const Wanted& wanted, Elements& elements) {
  QORDimDefinition definition;
  definition.Kind = description.GetMode();
  double oldPoints[12];
  description.GetOldPoints(oldPoints);
  QORAnnAnnotable* parents[3] = {};
  int count = 0;
  const HRESULT result =
      QORAnnServices::GetAnnParents(GetImpl(), GetView(), &definition, wanted.measuring, wanted.value, count, parents,
                                    description.GetConfiguration(), wanted.direction, oldPoints);
  for (int i = 0; i < count; ++i) elements.emplace_back(parents[i]);
  return result;
}

bool QORDrwCstDimRep::HasUnavailableParent() {
  const QORICst_var constraint = GetImpl();
  const int count = QORAnnServices::GetExpectedNbParents(constraint->GetCstType(), DrwDimNoType);
  for (int i = 1; i <= count; ++i)
    if (QORDrwDimServices::IsParentAvailable(constraint->GetElement(i)) == DimParentGone) return true;
  return false;
}

// Where an offset is measured is kept, so that the next computation finds it. A distance is none, even where its
// circles lie about one centre for a while.
void QORDrwCstDimRep::AfterCompute(const QORAnnExpert& expert, QORDrwDimType kind, const Wanted& wanted) {
  if (kind != DrwDimDistanceOffset || wanted.measuring != DrwDimProjectedMeasure) return;
  QORAnnAssociativity first, second;
  expert.GetAssociativity(1, first);
  expert.GetAssociativity(2, second);
  QORAnnServices::AdjustCstForDistanceDim(first, second, GetImpl());
}

// Where the solver of a part puts the dimensions of its features.
#include "host/drawing/view.h"
#include "host/features/spec_object.h"
#include "host/sketch/dimsolver.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

// The result that belongs to the element; -1: none.
int FindResult(const QORDimSolution& solution, const QORBaseUnknown_var& element, bool isOwnDimension) {
  // With isOwnDimension set, the result at 0 alone is compared, through the dimension held in its
  // extension, and a mismatch gives -1 without a look at the others. Otherwise the constraint of
  // each result is compared.
  const int count = solution.GetNumberOfDimMath();
  if (isOwnDimension && count > 0) {
    // The extension is held as owned here, so it is deleted on return.
    const std::unique_ptr<QORDimMathDftDim> own(solution.GetDimMath(0)->GetMathExtension());
    return own && own->GetAppDimension() == element ? 0 : -1;
  }
  // Runs from the end, so where two results name the same constraint, the later one is returned.
  for (int i = count - 1; i >= 0; --i) {
    QORBaseUnknown_var constraint, first, second, third;
    if (SUCCEEDED(solution.GetElements(i, constraint, first, second, third)) && constraint == element) return i;
  }
  return -1;
}

}  // namespace

void QORAnnServices::UpdateDimRepresentation(const QORIView_var& view, const QORBaseUnknown_var& feature,
                                             QORBaseUnknown_var& element, int& index, QORDrwDimType type,
                                             QORDrwDimStrength strength, const QORUnicodeString* name,
                                             const QORBaseUnknown_var& secondFeature,
                                             const QORMathTransformation* transformation) {
  // The element is both input and output. It is kept here before it is cleared, so every early
  // return leaves the caller a null element and an index that hasn't been touched.
  const QORBaseUnknown_var wanted = element;
  element = nullptr;
  const QORISpecObject_var selected = feature;
  const QORIContainer_var container = selected ? selected->GetFeatContainer() : QORIContainer_var();
  const QORIDimVisualization_var visualization = feature;
  if (!wanted || !container || !visualization) return;

  const QORDimContext_var context = QORDimContext_var::Adopt(new QORDimContext);
  const bool isOwnDimension = strength == FeatStrong;
  if (isOwnDimension && view) {
    QORDimContextDftDim request(GetAnnDimKind(type).offered, view);
    request.SetAppDimension(wanted);
    request.SetSelection(1, feature);
    if (QORISpecObject_var(secondFeature)) request.SetSelection(2, secondFeature);
    if (name) request.SetIdentifier(*name);
    context->SetCtxExtension(&request);
  }
  const QORMathPlane plane = QORAnnMathServices::GetViewPlane(view);
  // The inverse takes the plane of the view back to where the transformation starts from: if that
  // shifts by 100 along z, a view plane at z = 100 is handed over as z = 0.
  context->SetSupports(1, transformation ? transformation->Inverse() * plane : plane);

  QORDimSolution solution(context, container);
  visualization->Fill(solution);
  const int found = FindResult(solution, wanted, isOwnDimension);
  if (found < 0) return;
  element = solution.GetDimRepresentation(found);
  // Set only together with the element, as its place among the results, counted from 0.
  index = found;
}

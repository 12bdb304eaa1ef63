// The dimensions that features of parts offer.
#include "host/drawing/view.h"
#include "host/features/spec_object.h"
#include "host/runtime/text.h"
#include "host/sketch/dimsolver.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

// Lets the feature fill a solution with the dimensions it offers, then looks in it for the one
// that belongs to the element passed in. On success element becomes its representation and index
// its rank from 0. Otherwise element ends up null and index is untouched.
void QORAnnServices::UpdateDimRepresentation(const QORIView_var& view, const QORBaseUnknown_var& feature,
                                             QORBaseUnknown_var& element, int& index, QORDrwDimType type,
                                             QORDrwDimStrength strength, const QORUnicodeString* identifier,
                                             const QORBaseUnknown_var& secondFeature,
                                             const QORMathTransformation* transformation) {
  // Saved first, because element is cleared at once so that every early return leaves it null.
  const QORBaseUnknown_var sought = element;
  element = nullptr;
  const QORISpecObject_var offering = feature;
  const QORIDimVisualization_var offer = feature;
  const QORIContainer_var container = offering ? offering->GetFeatContainer() : QORIContainer_var();
  if (!sought || !offer || !container) return;

  const auto context = QORDimContext_var::Adopt(new QORDimContext);
  if (strength == FeatStrong) {
    QORDimContextDftDim wanted(GetCstKind(type), view);
    wanted.SetAppDimension(sought);
    wanted.SetSelection(1, feature);
    if (secondFeature) wanted.SetSelection(2, secondFeature);
    if (identifier) wanted.SetIdentifier(*identifier);
    context->SetCtxExtension(&wanted);
  }
  const QORMathPlane plane = QORAnnMathServices::GetViewPlane(view);
  // The inverse takes the view plane back into the coordinates that the transformation starts
  // from.
  context->SetSupports(1, transformation ? transformation->Inverse() * plane : plane);
  QORDimSolution solution(context, container);
  offer->Fill(solution);

  // Runs from the last to the first, so if several match, the one with the highest index is taken.
  for (int i = solution.GetNumberOfDimMath() - 1; i >= 0; --i) {
    QORBaseUnknown_var known, first, second, third;
    if (strength == FeatStrong) {
      // The extension is owned here and deleted after each turn; known is a handle declared
      // outside this block, so it can still be compared below.
      const std::unique_ptr<QORDimMathDftDim> extension(solution.GetDimMath(i)->GetMathExtension());
      if (extension) known = extension->GetAppDimension();
    } else {
      solution.GetElements(i, known, first, second, third);
    }
    if (!known || known != sought) continue;
    element = solution.GetDimRepresentation(i);
    index = i;
    return;
  }
}

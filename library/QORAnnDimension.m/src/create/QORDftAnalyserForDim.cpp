/*
 * Asks a part's geometry which dimensions it can offer for one or two picked elements and creates
 * the one that is chosen. The constructors settle view, elements, picks and kinds to try. Run then
 * fills one solution per kind and gathers the offers of all of them in a single list, which
 * GetAvailableDimension reports and CreateDimension indexes. Both call Run themselves, so their
 * order is free. The destructor removes parameters that the solver left in the drawing.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORDftAnalyserForDim.h"

#include <algorithm>

#include "host/drawing/constraints.h"
#include "host/knowledge/parameter.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnError.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

// A kind from the list narrows the search to itself, anything else leaves the whole list. With two
// drawing items CstAngle gives just CstAngle, while CstRadius is not in their list and gives
// distance and angle.
std::vector<int> ListKinds(int asked, std::vector<int> all) {
  return std::find(all.begin(), all.end(), asked) == all.end() ? all : std::vector<int>{asked};
}

std::optional<QORMathPoint2D> ReadPick(const double* point) {
  if (!point) return {};
  return QORMathPoint2D(point);
}

void Refuse(const char* key) {
  (new QORAnnError(key, "QORAnnDimensionError", DrwErrorShow))->ThrowOrShow(__FILE__, __LINE__);
}

}  // namespace

// Takes items of the drawing and finds their view and features. A second item leaves out radius
// and length, which belong to one element.
QORDftAnalyserForDim::QORDftAnalyserForDim(int kind, QORIDrawItem_var first, double* firstPoint,
                                           QORIDrawItem_var second, double* secondPoint)
    : picks_{ReadPick(firstPoint), ReadPick(secondPoint)},
      kinds_(second ? ListKinds(kind, {CstDistance, CstAngle})
                    : ListKinds(kind, {CstRadius, CstLength, CstDistance, CstAngle})) {
  view_ = QORViewOf(first);
  // Two items must share a view. Leaving here keeps the elements empty, so Run has nothing to ask.
  if (second && view_ && QORViewOf(second) && QORViewOf(second) != view_) {
    Refuse("Error_CreationGeom2");
    return;
  }
  if (view_) elements_[0] = first->GetFeature();
  if (second && QORViewOf(second)) elements_[1] = second->GetFeature();
  // A second item that was given but has no feature is refused just like a missing first one.
  if (!elements_[0] || (second && !elements_[1])) Refuse("Error_CreationGeom1");
}

QORDftAnalyserForDim::QORDftAnalyserForDim(QORIView_var view, int kind, QORISpecObject* first, double* firstPoint,
                                           QORISpecObject* second, double* secondPoint)
    : QORDftAnalyserForDim(view, kind, nullptr, nullptr, first, firstPoint, nullptr, second, secondPoint) {}

// Takes features of the part with the view they are seen in. Nothing is refused here; Run checks
// the first element and the product. The four kinds can be tried with two elements as well.
QORDftAnalyserForDim::QORDftAnalyserForDim(QORIView_var view, int kind, QORIContainer_var container,
                                           QORIProduct_var product, QORISpecObject* first, double* firstPoint,
                                           QORISpecObject* context, QORISpecObject* second, double* secondPoint)
    : view_(view),
      container_(container),
      product_(product),
      elements_{first, second},
      context_(context),
      picks_{ReadPick(firstPoint), ReadPick(secondPoint)},
      kinds_(ListKinds(kind, {CstRadius, CstLength, CstDistance, CstAngle})) {}

// The solver makes parameters in the drawing for what it offers, which nobody needs any more.
QORDftAnalyserForDim::~QORDftAnalyserForDim() {
  const QORISpecObject_var view = view_;
  for (const Offer& offer : offers_) {
    const std::unique_ptr<QORDimMathDftDim> extension(offer.math->GetMathExtension());
    const QORINzkParm_var parameter = extension ? extension->GetAppDimension() : QORBaseUnknown_var();
    // A parameter in another container, such as that of the part, is left alone.
    if (parameter && view && QORNzk_GetFeatContainer(parameter) == view->GetFeatContainer())
      LifeCycleObject_var(parameter)->remove(0);
  }
}

// Asks the solver once and keeps the answer; later calls return at the first test. True means that
// it was asked, not that it offered anything, so the list of offers may still be empty.
bool QORDftAnalyserForDim::Run() {
  const QORIDimVisualization_var offering = elements_[0];
  // isDone_ stays false when something is missing, because nothing has been tried.
  if (isDone_ || !offering || !product_) return !solutions_.empty();
  isDone_ = true;
  for (const int kind : kinds_) {
    QORDimContextDftDim wanted(kind, view_);
    for (const int i : {0, 1})
      if (elements_[i]) {
        const double point[] = {picks_[i] ? picks_[i]->x : 0, picks_[i] ? picks_[i]->y : 0, 0};
        // The solver counts selections from 1. A missing pick is passed as null, so it is not
        // mistaken for a pick at the origin.
        wanted.SetSelection(i + 1, elements_[i], picks_[i] ? point : nullptr);
      }
    const auto context = QORDimContext_var::Adopt(new QORDimContext);
    context->SetCtxExtension(&wanted);
    auto solution = std::make_unique<QORDimSolution>(context, container_);
    offering->Fill(*solution);
    for (int i = 0; i < solution->GetNumberOfDimMath(); ++i) {
      QORDimMath* const math = solution->GetDimMath(i);
      const std::unique_ptr<QORDimMathDftDim> extension(math->GetMathExtension());
      const QORIDimCst_var constraint = extension ? extension->GetAppDimension() : QORBaseUnknown_var();
      // The solver has no separate kind for diameters: they are asked for as CstRadius and
      // recognised by the constraint.
      const bool isDiameter = kind == CstRadius && constraint && constraint->IsDiameter();
      offers_.push_back(
          {math, solution->GetDimRepresentation(i), isDiameter ? DrwDimDiameter : QORAnnServices::GetDimType(kind)});
    }
    // Kept as long as the analyser, because the offers point to math that came from the solution.
    solutions_.push_back(std::move(solution));
  }
  return !solutions_.empty();
}

// The kinds follow the order of the offers, so position n, counted from 1, is the index that
// CreateDimension expects.
HRESULT QORDftAnalyserForDim::GetAvailableDimension(QORRawCollint* kinds, QORListValQORUnicodeString* descriptions) {
  if (!kinds || !descriptions) return E_FAIL;
  *kinds = {};
  *descriptions = {};
  if (!Run()) return E_FAIL;
  for (const Offer& offer : offers_) {
    kinds->Append(offer.type);
    if (const std::unique_ptr<QORDimMathDftDim> extension{offer.math->GetMathExtension()})
      descriptions->Append(extension->GetDescription());
  }
  return S_OK;
}

// The index counts from 1: 1 takes offers_[0], and 0 or anything beyond the last offer fails. The
// dimension is made by the annotation factory of the view.
HRESULT QORDftAnalyserForDim::CreateDimension(int index, QORIDrwDimDimension*& dimension) {
  dimension = nullptr;
  const QORIDrwAnnotationFactory_var factory = view_;
  if (index < 1 || !Run() || index > static_cast<int>(offers_.size()) || !factory) return E_FAIL;
  const Offer& offer = offers_[index - 1];
  const QORIDrwDimDimension_var made = factory->CreateDimension(
      offer.type, offer.representation, elements_[0], elements_[1], product_, 1, nullptr, 1, nullptr, context_);
  if (!made) return E_FAIL;
  // This reference is the caller's; the local variable gives up its own on return.
  made->AddRef();
  dimension = made;
  return S_OK;
}

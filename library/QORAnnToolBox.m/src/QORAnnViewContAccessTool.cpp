/*
 * Converts points between the broken and unbroken coordinates of a drawing view, and fetches
 * transformations, containers and the standard's name for drawing objects. Both conversions run
 * through CrossBreaks and differ only in the coordinates they start from; the test for a common
 * section compares the shifts they yield. GetASMTransfo builds on GetProductToViewMatrix and takes
 * over the matrix it returns. Objects are reached by casting from one interface to another, and a
 * cast that gives null mostly ends in a failure code.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

#include <cmath>
#include <memory>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/modeler/factory.h"
#include "host/part/product.h"
#include "interfaces/public.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/ViewBreaks.h"

namespace {

enum Coordinates { Broken, Unbroken };

HRESULT CrossBreaks(QORIView* view, const QORMathPoint2D& point, Coordinates from, QORMathPoint2D& result) {
  const ViewBreaks breaks(view);
  // Without breaks the result stays as the caller left it; past this point it is overwritten.
  if (!breaks.isBroken) return E_FAIL;
  const QORMathVector2D along = breaks.along, border = Turned(along);
  // The strips store shifts from unbroken to broken coordinates, so the way back subtracts them.
  const double sense = from == Unbroken ? 1 : -1;

  const QORMathPoint2D given = point;  // the result may be the same object
  result = {};
  HRESULT code = E_FAIL;
  // Strips must come in order along the view, because a point behind one is only settled by the
  // next. Take a strip from 10 to 30 with before 0 and after -15: 5 stays 5, and 40 becomes 25. On
  // the way back its borders stand at 10 and 15, so 25 lies behind it and becomes 40 again. The
  // strip is a copy, so moving its borders leaves the list alone.
  for (ViewBreak strip : breaks.strips) {
    if (from == Broken) {  // the borders have moved with what they bound
      strip.first += strip.before * along;
      strip.second += strip.after * along;
    }
    // A strip that is closed completely has no width that could tell its sides.
    const QORMathVector2D gap = strip.second - strip.first;
    const double near = GetDrwTolerance(DrwLength);
    const QORMathVector2D across = Unit(std::abs(gap * along) < near ? along : gap);
    const double behindFirst = (given - strip.first) * across, beforeSecond = (strip.second - given) * across;
    if (behindFirst <= near) {  // what lies on a border is still shown
      result = given + sense * strip.before * along;
      return S_OK;
    }
    // The point is hidden inside the break, so it is moved to the nearer border, a tie going to
    // the second, and S_FALSE tells the caller.
    if (beforeSecond > near) {
      const bool isNearSecond = beforeSecond <= behindFirst;
      const QORMathPoint2D on = isNearSecond ? strip.second : strip.first;
      const double shift = isNearSecond ? strip.after : strip.before;
      // Only the part parallel to the border survives. With the strip above, (25, 7) is nearer to
      // 30, goes to (30, 7) and is then shifted to (15, 7).
      result = on + ((given - on) * border) * border + sense * shift * along;
      return S_FALSE;
    }
    result = given + sense * strip.after * along;  // unless it lies behind the next break too
    code = S_OK;
  }
  return code;
}

}  // namespace

HRESULT QORAnnViewContAccessTool::ComputeCoordsInBrokenView(QORIView* view, const QORMathPoint2D& point,
                                                            QORMathPoint2D& result) {
  return view ? CrossBreaks(view, point, Unbroken, result) : E_FAIL;
}

HRESULT QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(QORIView* view, const QORMathPoint2D& point,
                                                             QORMathPoint2D& result) {
  return AnnMissing(view) ? E_FAIL : CrossBreaks(view, point, Broken, result);
}

HRESULT QORAnnViewContAccessTool::ArePointsInSameBreakSection(QORIView* view, const QORMathPoint2D& first,
                                                              const QORMathPoint2D& second) {
  if (AnnMissing(view)) return E_INVALIDARG;
  const auto shiftOf = [view](const QORMathPoint2D& point) {
    QORMathPoint2D unbroken;
    // Each section has its own shift, so equal shifts mean the same section. With the strip from
    // 10 to 30 above, broken 5 has shift 0 and broken 25 has -15, which gives S_FALSE. Whatever
    // does not convert with S_OK counts as shift 0, so in a view without breaks all pairs give
    // S_OK.
    return ComputeCoordsInUnbreakView(view, point, unbroken) == S_OK ? point - unbroken : QORMathVector2D();
  };
  return (shiftOf(first) - shiftOf(second)).Norm() < GetDrwTolerance(DrwLength) ? S_OK : S_FALSE;
}

unsigned char QORAnnViewContAccessTool::IsAnApproximateView(QORIView* view) {
  const QORIDftGenData_var generation = AnnMissing(view) ? QORIDftGenData_var() : view->GetGenerationData();
  int mode = 0, option = 0;
  return generation && SUCCEEDED(generation->GetGenerationMode(mode)) && mode == 2 &&
         SUCCEEDED(generation->GetGenerationOption(option)) && option == 0;
}

QORMathTransformation* QORAnnViewContAccessTool::GetProductToViewMatrix(QORIView* view, QORIProduct* product) {
  if (!view || AnnMissing(QORIDftView_var(view))) return nullptr;
  const QORIDftGenViewLinksAnalyzer_var analyzer = view;
  QORVar<QORDftGenContext> context;
  if (!analyzer || FAILED(QORDftGenContextToolbox::CreateGenContext(view, context.Receive())) ||
      FAILED(analyzer->Begin(context)))
    return nullptr;
  QORMathTransformation* found = nullptr;
  const HRESULT result = analyzer->GetProductTransfo(product, 1, found);
  // Closes the successful Begin whatever the result was, so it must stay ahead of the return.
  analyzer->End();
  // Frees a matrix that arrived together with a failure code; on success the caller owns it.
  std::unique_ptr<QORMathTransformation> transformation(found);
  return SUCCEEDED(result) ? transformation.release() : nullptr;
}

HRESULT QORAnnViewContAccessTool::GetUnfoldTransform(QORBaseUnknown* element, QORMathTransformation** transformation) {
  if (!element) return E_FAIL;
  // The caller must pass the address of a null pointer, so that no matrix it already holds is
  // overwritten.
  if (AnnFails(transformation && !*transformation)) return E_INVALIDARG;
  const QORISketchElement_var line = element;
  if (!line) return E_FAIL;
  const QORISpecObject_var profile = line->GetSketch();
  if (AnnMissing(profile)) return E_UNEXPECTED;
  // The section is found as the father of the sketch that holds the element.
  const QORISection_var section = profile->GetFather();
  if (!section) return E_FAIL;
  return AnnFails(SUCCEEDED(section->GetElementData(element, transformation))) ? E_UNEXPECTED : S_OK;
}

HRESULT QORAnnViewContAccessTool::GetASMTransfo(QORIDrawItem* item, QORMathTransformation& transformation) {
  if (AnnMissing(item)) return E_FAIL;
  const QORIDrwEltInView_var element = item;
  if (AnnMissing(element)) return E_UNEXPECTED;
  const QORIView_var view = element->GetParentView();
  const QORIProduct_var product = item->GetProduct();
  const std::unique_ptr<QORMathTransformation> found(GetProductToViewMatrix(view, product));
  // An identity also gives E_FAIL, so this code can simply mean that there is nothing to apply.
  if (!found || SUCCEEDED(QORAnnServices::IsTransfoIdentity(found.get()))) return E_FAIL;
  transformation = *found;
  return S_OK;
}

HRESULT QORAnnViewContAccessTool::GetPXMOrYqContFromFeature(QORBaseUnknown* feature, QORBaseUnknown* element,
                                                            QORGeoFactory_var& factory) {
  // Cleared first, so a call that fails early does not leave an old factory behind.
  factory = nullptr;
  const QORISpecObject_var object = feature;
  if (AnnMissing(object)) return E_UNEXPECTED;
  const QORIDrwAccessContainer_var access = object->GetFeatContainer();
  if (AnnMissing(access)) return E_UNEXPECTED;
  if (element && element->GetImpl()->IsAKindOf("QORElement")) {
    // The code returned by GetYqContainer is not read; the check of factory at the end covers both
    // branches.
    const auto out = factory.ReceiveAny();
    access->GetYqContainer(out.iid, out.object);
  } else {
    factory = access->GetGeoFactory();
  }
  return AnnMissing(factory) ? E_UNEXPECTED : S_OK;
}

QORIContainer_var QORAnnViewContAccessTool::GetDrwCont(QORBaseUnknown* object) {
  if (const QORISpecObject_var feature = object) return feature->GetFeatContainer();
  const QORIContainer_var container = object;
  // A null container leaves here too, so the search for the drawing starts from a real one.
  if (!container || container->IsAKindOf("QORDrwCont") || container->IsAKindOf("QORZphCont")) return container;
  const QORISpecObject_var drawing = QORDftModelToolbox::FindDrawing(container);
  return drawing ? drawing->GetFeatContainer() : QORIContainer_var();
}

QORUnicodeString QORAnnViewContAccessTool::GetDrwStandardName(QORBaseUnknown* object) {
  if (AnnMissing(QORIDftElementWithStandard_var(object))) return {};
  const QORIDftStandard_var standard = QORTextBasicServices::GetStandard(object);
  char16_t* name = nullptr;
  if (standard) standard->GetStandardName(&name);
  // Takes over the name's buffer. The returned string is built before owned releases it.
  const std::unique_ptr<char16_t[]> owned(name);
  return name;
}

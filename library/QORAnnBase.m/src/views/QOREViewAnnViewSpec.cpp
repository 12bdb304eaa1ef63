/*
 * Answers questions about a view, or about a section, detail or break-out itself, by querying the
 * object anew at each call. Most answers for views go through their generation data, which tells
 * the plane, the modes and the detail, section or break that the view came from. GetViewSpecKind
 * sorts the object into a kind and hands out that origin, and the break direction and the detail
 * profile build on it. Hidden-line data takes a separate way, through the drawing result.
 */
#include <algorithm>
#include <memory>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/features/feature_types.h"
#include "interfaces/view_context.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/ViewBreaks.h"

// Gathers what views, details, sections and break-outs know about themselves. Keeps nothing: all of it may change.
class QOREViewAnnViewSpec : public QORImplements<QORIAnnViewSpec> {
  QOR_CLASS(QOREViewAnnViewSpec, QORIAnnViewSpec, QORInterfaceExtension, "View", "ViewZph", "DrwDetail", "Section",
            "Detail", "DrwBreakOut")
 public:
  void GetViewSpecKind(QORISpecObject_var& spec, int& kind) override;
  QORMathPlane GetProjectionPlane() override;
  HRESULT GetViewModes(int& mode, int& option) override;
  QORISpecObject_var GetHlrViewSpec() override { return Hlr(); }
  HRESULT GetHlrData(void** data) override;
  HRESULT GetViewUpdateStatus(int& status) override {
    return View() ? QORDbiUpdateToolbox::GetViewUpdateStatus(GetImpl(), status) : E_FAIL;
  }
  // Without a hidden-line view the flag counts as on.
  bool GetHlrFlag() override { return !Hlr() || Hlr()->IsHlrOn(); }
  HRESULT GetSectionElementData(QORBaseUnknown* element, QORMathTransformation** data) override;

  QORMathVector2D GetBreakDirection() override;
  HRESULT BrokenToUnbroken(QORMathPoint2D point, QORMathPoint2D& result) override {
    const QORIView_var view = View();
    return AnnMissing(view) ? E_UNEXPECTED : QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(view, point, result);
  }
  HRESULT UnbrokenToBroken(QORMathPoint2D point, QORMathPoint2D& result) override {
    const QORIView_var view = View();
    return AnnMissing(view) ? E_UNEXPECTED : QORAnnViewContAccessTool::ComputeCoordsInBrokenView(view, point, result);
  }
  HRESULT IsSegmentClearOfBreaks(QORMathPoint2D a, QORMathPoint2D b, bool& clear) override;

  QORISpecObject_var GetDetailReference() override {
    const QORIDetail_var detail = GetImpl();
    return detail ? detail->GetReferencedSpec() : QORISpecObject_var();
  }
  HRESULT GetDetailProfile(int& kind, double& radius, QORMathPoint2D& centre, QORMathBox2D& box) override;
  HRESULT GetAxisSystem(QORMathTransformation& toAxis, QORMathTransformation& toView) override;

 private:
  // These numbers leave the class as plain integers through GetViewSpecKind, so callers depend on
  // their values. A section and a view generated from one both give 7, whereas a detail gives 19
  // and a view generated from it 9.
  enum Kind {
    None = 0,
    Plain = 1,
    Broken = 5,
    Section = 7,
    DetailView = 9,
    BreakOut = 15,
    KeptBreakOut = 16,
    Detail = 19
  };

  QORIView_var View() const { return GetImpl(); }
  QORIDftGenData_var Generation() const {  // null for sketched views and what isn't a view
    const QORIView_var view = View();
    return view ? view->GetGenerationData() : QORIDftGenData_var();
  }
  QORIHlrView_var Hlr() const {
    const QORIDrwResult_var result = GetImpl();
    return result ? result->GetHlrView() : QORIHlrView_var();
  }
};
QOR_BOA(QOREViewAnnViewSpec, QORIAnnViewSpec)

void QOREViewAnnViewSpec::GetViewSpecKind(QORISpecObject_var& spec, int& kind) {
  spec = nullptr;
  kind = None;
  // What is itself a section, detail or break-out is recognised before views are, and leaves spec
  // null. Only a view generated from something fills it.
  if (QORISection_var(GetImpl())) {
    kind = Section;
  } else if (QORIDetail_var(GetImpl())) {
    kind = Detail;
  } else if (QORIDftGenBreakOut_var(GetImpl())) {
    const QORISpecAttrAccess_var access = GetImpl();
    const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwBreakOutReCompute(access);
    // Only a stored 0 makes it a kept one; any other number, or a missing key, gives the ordinary
    // kind.
    kind = key && access->GetInt(key) == 0 ? KeptBreakOut : BreakOut;
  } else if (View()) {
    kind = Plain;
    const QORIDftGenData_var generation = Generation();
    if (!generation) return;
    // The assignments in these conditions are meant: the first origin found stays in spec. Detail
    // goes before section and section before break, so a view that has both a detail and a break
    // counts as a detail view. When none is found, spec ends up null and the kind stays Plain.
    if ((spec = generation->GetDetail()))
      kind = DetailView;
    else if ((spec = generation->GetSection()))
      kind = Section;
    else if ((spec = generation->GetBreak()))
      kind = Broken;
  }
}

QORMathPlane QOREViewAnnViewSpec::GetProjectionPlane() {
  QORMathPlane plane, second;
  // The sources are tried in order: the planes of a break-out, the plane of the generation data
  // unless the view is in space, then the axes of a sketch. One that fails passes on to the next.
  if (const QORIDftGenBreakOut_var breakOut = GetImpl(); breakOut && SUCCEEDED(breakOut->GetPlanes(plane, second)))
    return plane;
  const QORIView_var view = View();
  const QORIDftGenData_var generation = Generation();
  if (generation && !QORIsInSpace(view) && SUCCEEDED(generation->GetPlane(plane))) return plane;
  // What isn't a view may be a sketch itself. Without any sketch the plane keeps the origin and
  // axes set below.
  const QORISketch_var sketch = view ? view->GetSketch() : QORISketch_var(GetImpl());
  QORMathPoint origin;
  QORMathVector u(1, 0, 0), v(0, 1, 0);
  if (sketch) sketch->GetAxis(origin, u, v);
  // A sketch may hand back an axis without length, which spans no plane. Each is replaced on its
  // own, so a good one stays.
  if (u.SquareNorm() == 0) u = {1, 0, 0};
  if (v.SquareNorm() == 0) v = {0, 1, 0};
  return {origin, u, v};
}

HRESULT QOREViewAnnViewSpec::GetViewModes(int& mode, int& option) {
  if (!View()) return E_FAIL;
  mode = option = 0;
  const QORIDftGenData_var generation = Generation();
  if (!generation) return S_OK;
  // A mode outside 0 to 2 is reported as 0: a stored 4 gives 0, a stored 2 gives 2. The result of
  // the method is that of reading the option alone.
  if (int stored; SUCCEEDED(generation->GetGenerationMode(stored)) && stored >= 0 && stored <= 2) mode = stored;
  return generation->GetGenerationOption(option);
}

HRESULT QOREViewAnnViewSpec::GetHlrData(void** data) {
  if (!data) return E_INVALIDARG;
  const QORIHlrView_var hlr = Hlr();
  if (!hlr) return S_FALSE;
  hlr->GetData(*data);
  return *data ? S_OK : E_FAIL;
}

HRESULT QOREViewAnnViewSpec::GetSectionElementData(QORBaseUnknown* element, QORMathTransformation** data) {
  const QORISection_var section = GetImpl();
  if (!section || !QORISketchElement_var(element)) return E_FAIL;
  return AnnFails(data && SUCCEEDED(section->GetElementData(element, data))) ? E_UNEXPECTED : S_OK;
}

QORMathVector2D QOREViewAnnViewSpec::GetBreakDirection() {
  QORISpecObject_var spec;
  int kind;
  GetViewSpecKind(spec, kind);
  QORMathVector2D direction;
  if (const QORIDrwBreakView_var breaks = spec) breaks->GetBreakDirection(direction);
  return direction;
}

HRESULT QOREViewAnnViewSpec::IsSegmentClearOfBreaks(QORMathPoint2D a, QORMathPoint2D b, bool& clear) {
  const QORIView_var view = View();
  if (!view) return E_INVALIDARG;
  const QORIDftGenData_var generation = Generation();
  if (!generation) return E_FAIL;
  // Asks the generation data directly instead of GetViewSpecKind, which would hide the break
  // behind a detail or section.
  if (!QORIDrwBreakView_var(generation->GetBreak())) return E_NOINTERFACE;
  const ViewBreaks breaks(view);
  if (!breaks.isBroken) return E_FAIL;
  for (const ViewBreak& strip : breaks.strips) {
    // Breaks reach across the whole view, so only places along their direction count.
    const auto [nearest, farthest] = std::minmax({(a - strip.first) * breaks.along, (b - strip.first) * breaks.along});
    // Places are measured from the strip's first point, and its second may lie on either side of
    // that, hence the sorting. With a unit direction along x and a strip from 10 to 14, this is 0
    // to 4. A segment from 2 to 8 becomes -8 to -2 and is clear; one from 8 to 12 becomes -2 to 2
    // and isn't. Touching the edge still counts as clear.
    const auto [low, high] = std::minmax({0.0, (strip.second - strip.first) * breaks.along});
    clear = farthest <= low || nearest >= high;
    // One strip in the way settles it; going on would let a later strip overwrite the answer.
    if (!clear) break;
  }
  return S_OK;
}

HRESULT QOREViewAnnViewSpec::GetDetailProfile(int& kind, double& radius, QORMathPoint2D& centre, QORMathBox2D& box) {
  kind = -1;
  QORISpecObject_var spec;
  int specKind;
  GetViewSpecKind(spec, specKind);
  const QORIDetail_var detail = spec;
  if (specKind != DetailView || !detail) return E_FAIL;
  // Any status but 0 becomes the result as it is, with kind still -1.
  if (const int status = detail->GetStatus()) return status;
  QORListValQORBaseUnknown_var profile;
  detail->GetProfile(profile);
  // A circle anywhere in the profile wins over lines, which is why the list is gone through twice.
  // It fills centre and radius and leaves the box alone; lines do the reverse.
  for (const QORI2DCircle_var circle : profile)
    if (circle) {
      kind = 1;
      // Writes two numbers from this address on, so y has to follow x directly in the point.
      circle->GetCenter(&centre.x);
      radius = circle->GetRadius();
      return S_OK;
    }
  for (const QORI2DLine_var line : profile)
    if (line) {
      kind = 2;
      QORMathPoint2D start, end;
      line->GetStartPoint(&start.x);
      line->GetEndPoint(&end.x);
      // Extends the box that the caller passed in, which isn't emptied here. Starting from an
      // empty one, lines from (0, 0) to (4, 0) and on to (4, 3) give 4 by 3.
      box.AddInside({start, end});
    }
  return S_OK;
}

HRESULT QOREViewAnnViewSpec::GetAxisSystem(QORMathTransformation& toAxis, QORMathTransformation& toView) {
  const QORIView_var view = View();
  if (AnnMissing(view)) return E_UNEXPECTED;
  const QORIDftGenData_var generation = Generation();
  if (!generation) return E_FAIL;
  const QORIDftAxisSysteme_var owner = generation;
  QORIMf3DAxisSystem_var system;
  QORIProduct_var product;
  QORMathAxis axis;
  // Having no axis system is no failure: both transformations keep what the caller put there, so
  // they must be set before the call.
  if (!owner || FAILED(owner->Get3DAxisSystem(system, product)) || !system || FAILED(system->GetMathAxis(axis)))
    return S_OK;
  toAxis.SetFromOIJKToAxis(axis);
  // The matrix is handed over to be deleted here. When it is null, toView stays as it was.
  const std::unique_ptr<QORMathTransformation> position(
      QORAnnViewContAccessTool::GetProductToViewMatrix(view, product));
  if (position) toView = *position;
  return S_OK;
}

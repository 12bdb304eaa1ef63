/*
 * Answers for scale, angle, position and kind of a view by querying the object itself for other
 * interfaces. Scale, angle and position come from the make-up, which is looked up anew at each
 * call; neutral values are set beforehand, for views that have none. The kind depends on the sheet
 * and on whether the object is a detail.
 */
#include "host/drawing/toolboxes.h"
#include "interfaces/view_context.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// How a view presents its annotations: as large, turned and placed as it stands on its sheet.
class QOREView2DPresentationContext : public QORImplements<QORIAnn2DPresentationContext> {
  QOR_CLASS(QOREView2DPresentationContext, QORIAnn2DPresentationContext, QORInterfaceExtension, "View", "ViewZph",
            "DrwDetail")
 public:
  HRESULT GetScales(double& scale1, double& scale2) override {
    scale1 = scale2 = 1.0;
    if (const QORIDftViewMakeUp_var makeUp = MakeUp()) {
      makeUp->GetScale(scale1);
      scale2 = scale1;
      return S_OK;
    }
    // Without a make-up the scale is the inverse of the context's factor: 2 gives 0.5, and 0
    // leaves 1. S_FALSE marks this source and still passes SUCCEEDED.
    const QORIDft3DViewContext_var context = GetImpl();
    if (!context) return S_OK;
    if (const double factor = context->GetFactor(); factor != 0) scale1 = scale2 = 1 / factor;
    return S_FALSE;
  }
  HRESULT GetViewAngle(double& radians) override {
    radians = 0;
    if (const QORIDftViewMakeUp_var makeUp = MakeUp()) makeUp->GetAngle(radians);
    return S_OK;
  }
  HRESULT GetMakeUpPosition(double position[2]) override {
    if (!position) return E_INVALIDARG;
    position[0] = position[1] = 0;
    if (const QORIDftViewMakeUp_var makeUp = MakeUp()) makeUp->GetPosition(position[0], position[1]);
    return S_OK;
  }
  HRESULT IsViewModeTwo(unsigned char& flag) override {
    int mode = 0, option = 0;
    const QORIAnnViewSpec_var spec = GetImpl();
    flag = spec && SUCCEEDED(spec->GetViewModes(mode, option)) && mode == 2 && option == 0;
    return S_OK;
  }
  HRESULT GetPresentationKind(int& kind) override {
    const QORIView_var view = GetImpl();
    if (AnnMissing(view)) return E_UNEXPECTED;
    const QORISheet_var sheet = view->GetSheet();
    // Queried from the sheet, so it is null without one: off a sheet, a detail gets 6 and a
    // free-standing view 2.
    const QORIZphSheet_var layout = sheet;
    const QORI2DDetail_var detail = view;
    if (!sheet && !detail && view->GetViewType() != ViewFreeStanding)
      kind = 3;
    else if (detail)
      kind = layout ? 7 : 6;
    else
      kind = layout ? 4 : 2;
    return S_OK;
  }

 private:
  QORIDftViewMakeUp_var MakeUp() const { return QORDftModelToolbox::FindMakeup(GetImpl()); }
};
QOR_BOA(QOREView2DPresentationContext, QORIAnn2DPresentationContext)

/*
 * Answers which standard governs an element of a drawing by asking the model toolbox at each call,
 * and refuses to change it.
 */
#include "host/drawing/toolboxes.h"
#include "interfaces/public.h"

// Whatever lives in a drawing is governed by the standard of that drawing.
class QOREDftElementWithStandard : public QORImplements<QORIDftElementWithStandard> {
  QOR_CLASS(QOREDftElementWithStandard, QORBaseUnknown, QORCodeExtension, "DrwAnnotation", "DrwAreaFill", "DrwArrow",
            "DrwAxisLine", "DrwDetail", "DrwCenterLine", "ConstraintDYS", "DrwLeader", "Ann3DLeader", "SketchElement",
            "Sheet", "View", "QORDrwCont", "QORZphCont", "QORPrtCont", "DrwAnnFrame", "DrwDrawing",
            "DrwProjectionCallout", "DrwSectionCallout", "DrwDetailCallout", "DrwDimSystem", "SheetZph", "ViewZph",
            "LayoutZph", "AnnBOM", "AnnCallout", "SectionZph", "AnnIndicator")
 public:
  HRESULT GetStandard(QORIDftStandard** standard) override {
    if (!standard) return E_INVALIDARG;
    *standard = nullptr;
    // Looked up from the element itself; when no standard is found, the caller gets null and
    // E_FAIL.
    const QORIDrwStandard_var found = QORAnnModelToolbox::GetStandard(GetImpl());
    // The pointer handed out carries its own reference, which the caller releases.
    return found ? found->QueryInterface(IID_QORIDftStandard, reinterpret_cast<void**>(standard)) : E_FAIL;
  }
  // Never succeeds: null gives E_FAIL, any other standard E_NOTIMPL.
  HRESULT SetStandard(QORIDftStandard* standard) override { return standard ? E_NOTIMPL : E_FAIL; }
};
QOR_TIE(QOREDftElementWithStandard, QORIDftElementWithStandard)

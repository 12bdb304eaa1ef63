/*
 * Static helpers that lead from an object to its view, drawing, scale, standard or style, and that
 * pass on events of creation, change and deletion. Much of the annotation toolbox only forwards to
 * the model and event toolboxes, while its way to the standard also serves the applying of styles.
 * The helpers keep no state of their own. Handles are converted from one interface to another
 * throughout, and a null result means that the object is of another kind, which is why the tests
 * follow the conversions.
 */
#include "host/drawing/toolboxes.h"

#include <algorithm>

#include "host/drawing/view_data.h"
#include "host/drawing/visualization.h"
#include "host/features/fields.h"
#include "host/standard/manager.h"
#include "interfaces/kinds.h"
#include "interfaces/text.h"

namespace {

// An object that is a container stands for itself; otherwise its feature's container is taken.
// Null for anything that is neither.
QORIContainer_var ContainerOf(const QORBaseUnknown_var& object) {
  if (const QORIContainer_var container = object) return container;
  const QORISpecObject_var feature = object;
  return feature ? feature->GetFeatContainer() : QORIContainer_var();
}

}  // namespace

// The event goes out before the deletion, while listeners can still ask the object. Annotations
// are left out here, or their event would come twice.
HRESULT QORDftModelToolbox::DeleteSpec(const QORBaseUnknown_var& object) {
  if (!object || object->GetImpl()->IsNull()) return S_OK;
  if (!QORIDrwAnnotation_var(object)) QORDfsVisuEventsToolbox::DispatchDelete(object);
  return QORDeleteFeature(object);
}

bool QORDftModelToolbox::IsUsed(const QORISpecObject_var& feature) {
  const QORFeature* const record = QORFeature::Of(feature);
  return record && record->IsUsed();
}

QORIDftViewMakeUp_var QORDftModelToolbox::FindMakeup(const QORIView_var& view) { return view; }

// The result is cleared first, so that it is null on failure too. On success the caller owns the
// reference and has to release it.
HRESULT QORDftModelToolbox::FindMakeup(const QORIView_var& view, QORIDftViewMakeUp** makeUp) {
  if (!makeUp) return E_INVALIDARG;
  *makeUp = nullptr;
  return view ? view->QueryInterface(IID_QORIDftViewMakeUp, reinterpret_cast<void**>(makeUp)) : E_FAIL;
}

double QORDftModelToolbox::GetScaleOfView(const QORIView_var& view) {
  const QORIDftViewMakeUp_var makeUp = FindMakeup(view);
  double scale = 1.0;
  // A scale of 0 is answered as 1, so that callers can divide by the result.
  if (!makeUp || FAILED(makeUp->GetScale(scale)) || scale == 0.0) return 1.0;
  return scale;
}

// Both results get their defaults before anything can fail. Views of 3D annotations take their
// scale from the context, others from the make-up.
HRESULT QORDftModelToolbox::GetScaleOfAnnotation(const QORBaseUnknown_var& annotation, double& scale, double* radians) {
  scale = 1.0;
  if (radians) *radians = 0.0;
  const QORIView_var view = QORViewOf(annotation);
  if (!view) return S_FALSE;
  const QORIDft3DViewContext_var context = view;
  if (context && QORDfsPrivateSpecToolbox::IsItAViewForKVB(view) == S_OK) {
    const double factor = context->GetFactor();
    if (factor == 0) return E_FAIL;
    // The scale is the inverse of the factor: a factor of 2 gives 0.5. It is rounded to single
    // precision, so 3 gives about 0.33333334; compare it with a tolerance. The angle stays 0 on
    // this path.
    scale = static_cast<float>(1.0 / factor);
    return S_OK;
  }
  const QORIDftViewMakeUp_var makeUp = FindMakeup(view);
  if (!makeUp) return E_FAIL;
  QORDrwScaleMode mode = ScaledWithView;
  const QORIDrwTextProperties_var text = annotation;
  // The mode starts as scaled with the view, so a text whose mode can't be read is scaled like the
  // rest.
  const bool keepsSize = text && SUCCEEDED(text->GetScaleMode(mode)) && mode != ScaledWithView;
  const HRESULT result = keepsSize ? S_OK : makeUp->GetScale(scale);
  // A text that keeps its size still turns with the view, so the angle is asked for in that case
  // as well. If the scale failed, its error is returned and the angle stays 0.
  return radians && SUCCEEDED(result) ? makeUp->GetAngle(*radians) : result;
}

QORIDrawing_var QORDftModelToolbox::FindDrawing(const QORBaseUnknown_var& object) {
  return QORDrawingOfContainer(ContainerOf(object));
}

// The order matters: the object's own view comes before the current one, which is only the choice
// for sheets and drawings.
QORIView_var QORDftModelToolbox::FindView(const QORBaseUnknown_var& object) {
  if (const QORIView_var view = object) return view;
  if (const QORIView_var view = QORViewOf(object)) return view;
  const QORIDrawing_var drawing = object;
  // What is no drawing is tried as a sheet itself.
  const QORISheet_var sheet = drawing ? drawing->GetCurrentSheet() : QORISheet_var(object);
  return sheet ? sheet->GetCurrentView() : QORIView_var();
}

HRESULT QORAnnModelToolbox::DispatchCreate(const QORBaseUnknown_var& object) {
  const QORISpecObject_var feature = object;
  return QORDfsVisuEventsToolbox::DispatchCreate(object, feature ? feature->GetFather() : QORISpecObject_var());
}
HRESULT QORAnnModelToolbox::DispatchModify(const QORBaseUnknown_var& object) {
  return QORDfsVisuEventsToolbox::DispatchModify(object);
}
HRESULT QORAnnModelToolbox::DispatchDelete(const QORBaseUnknown_var& object) {
  return QORDfsVisuEventsToolbox::DispatchDelete(object);
}
HRESULT QORAnnModelToolbox::DeleteSpec(const QORBaseUnknown_var& object) {
  return QORDftModelToolbox::DeleteSpec(object);
}

// The result tells only whether there was an annotation, not whether a view was found to connect
// it to.
HRESULT QORAnnModelToolbox::ConnectViewPositioning(const QORBaseUnknown_var& annotation) {
  if (const QORIView_var view = QORViewOf(annotation)) QORConnectToPlacing(view, annotation);
  return annotation ? S_OK : E_INVALIDARG;
}
HRESULT QORAnnModelToolbox::DisconnectViewPositioning(const QORBaseUnknown_var& annotation) {
  if (const QORIView_var view = QORViewOf(annotation)) QORDisconnectFromPlacing(view, annotation);
  return annotation ? S_OK : E_INVALIDARG;
}
// It is the view that is connected with the sheet, not the element.
HRESULT QORAnnModelToolbox::ConnectToSheet(const QORBaseUnknown_var& element) {
  const QORIView_var view = QORViewOf(element);
  const QORISheet_var sheet = view ? view->GetSheet() : QORISheet_var();
  return sheet ? QORDfsVisuEventsToolbox::Connect(sheet, view) : E_FAIL;
}

// The legacy element stays linked and alive while an annotation is switched off.
HRESULT QORAnnModelToolbox::ActivateComponent(const QORBaseUnknown_var&) { return S_OK; }
HRESULT QORAnnModelToolbox::DeactivateComponent(const QORBaseUnknown_var&) { return S_OK; }

QORIDrwStandard_var QORAnnModelToolbox::GetStandard(const QORBaseUnknown_var& object) {
  const QORIDrwAccessContainer_var access = ContainerOf(object);
  const QORIDftStandardManager_var manager = access ? access->GetStandardManager() : QORIDftStandardManager_var();
  QORIDftStandard_var standard;
  if (!manager || FAILED(manager->GetCurrentStandard(standard.Receive()))) return nullptr;
  return standard;
}

// Multiply an angle of the annotation by this to get degrees, and divide to go back: 0.5 of a
// broken one is about 28.65 degrees.
double QORAnnModelToolbox::GetDegreesInUnit(const QORBaseUnknown_var& annotation) {
  return QORIDrwAnnBroken_var(annotation) ? QORRadianToDegree : 1.0;
}

// S_FALSE passes SUCCEEDED as well, so compare the result with S_OK, as the scale of annotations
// does.
HRESULT QORDfsPrivateSpecToolbox::IsItAViewForKVB(const QORIView_var& view) {
  return QORIsInSpace(view) ? S_OK : S_FALSE;
}

int QORDfsPrivateSpecToolbox::IsADftKVBContainer(const QORIContainer_var& container) {
  // Null and containers of these two kinds are answered before their members are listed.
  if (!container || container->IsAKindOf("QORDrwCont") || container->IsAKindOf("QORZphCont")) return 0;
  QORListValQORBaseUnknown_var views;
  container->ListMembers("QORIView", views);
  return views.Size() > 0;
}

// The style is looked up by name and family in the standard of the object's own drawing, so the
// same name may give another style elsewhere.
HRESULT QORDftStandardToolbox::ApplyStyle(const QORBaseUnknown_var& object, const char* styleKind,
                                          const QORUnicodeString& styleName, int applyMode, int context, const char*) {
  const QORIDftElementWithStyle_var element = object;
  const QORIDftStyleManager_var styles = QORAnnModelToolbox::GetStandard(object);
  if (!element || !styles) return E_FAIL;
  const std::u16string family(QORUnicodeString(styleKind).View());
  std::u16string name(styleName.View());
  if (name.empty()) {
    char16_t* found = nullptr;
    if (FAILED(styles->GetDefaultStyle(family.c_str(), &found, nullptr)) || !found) return E_FAIL;
    name = found;
    // The name has been copied by now, and the array belongs to this function.
    delete[] found;
  }
  QORIDftStyle_var style;
  const HRESULT result = styles->GetStyle(name.c_str(), family.c_str(), style.Receive());
  // A lookup that succeeds but hands out no style counts as a failure, so nothing null reaches the
  // element.
  if (FAILED(result) || !style) return FAILED(result) ? result : E_FAIL;
  return element->SetStyle(style, applyMode, context);
}

char16_t* QORDftStandardToolbox::AllocateWChar(const QORUnicodeString& text) { return text.ConvertToWideChar(); }

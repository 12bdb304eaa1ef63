/*
 * Lists what a drawing annotation points at, and fits a pasted copy into the view it lands in.
 * AdjustForPaste drives the paste: it finds the view, has the copy checked against it, gives the
 * copy to the view's annotation holder, reconnects it and only then runs the step of the concrete
 * type. For annotations with text, that step either moves the ties to the element pasted on or
 * leaves the copy free, and then builds it. The order matters, because reconnecting needs the
 * father and the last step needs the parent view.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwElementAdapter.h"

#include "host/drawing/annotation_parts.h"
#include "host/drawing/copied_annotation.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/drawing/visualization.h"
#include "host/features/feature_types.h"
#include "interfaces/dimension.h"
#include "library/QORAnnBase.m/LocalInterfaces/Leaders.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnError.h"

// ---- Every element

HRESULT QORDrwElementAdapter::SetPointedElements(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var&) {
  // The pointed elements can't be replaced through this base: neither list is read or changed.
  AnnReport("SetPointedElements is not autorize");
  return E_NOTIMPL;
}

// The target's own view comes first. Any other target except a sheet falls back to the current
// view of the current sheet. The result can be null either way, so callers must test it.
QORIView_var QORDrwElementAdapter::GetViewFromTarget(const QORISpecObject_var& target) {
  const QORIView_var found = QORDftModelToolbox::FindView(target);
  if (found || QORISheet_var(target)) return found;  // a sheet without views receives nothing
  const QORIDrawing_var drawing = QORDftModelToolbox::FindDrawing(GetImpl());
  if (AnnMissing(drawing)) return nullptr;
  const QORISheet_var sheet = drawing->GetCurrentSheet();
  return AnnMissing(sheet) ? QORIView_var() : sheet->GetCurrentView();
}

// Works only once the element has a father, so it comes after the holder has taken the element.
// The steps are chained with &&: the first that fails keeps the later ones from running.
HRESULT QORDrwElementAdapter::ReconnectForPaste() {
  const QORIDrwSubscriber_var subscriber = GetImpl();
  const QORISpecObject_var element = GetImpl();
  if (AnnMissing(subscriber) || AnnMissing(element)) return E_UNEXPECTED;
  const QORISpecObject_var father = element->GetFather();
  if (AnnMissing(father)) return E_UNEXPECTED;
  // Any answer but S_OK counts as on the sheet, a failure code included, and then ConnectToSheet
  // has to succeed as well.
  const bool isOnSheet = QORDfsPrivateSpecToolbox::IsItAViewForKVB(QORViewOf(element)) != S_OK;
  const bool isConnected = SUCCEEDED(QORDfsVisuEventsToolbox::Connect(father, element)) &&
                           SUCCEEDED(QORDfsVisuEventsToolbox::DispatchCreate(element, father)) &&
                           SUCCEEDED(subscriber->DoConnection()) &&
                           (!isOnSheet || SUCCEEDED(QORAnnModelToolbox::ConnectToSheet(element)));
  return AnnFails(isConnected) ? E_UNEXPECTED : S_OK;
}

// Gathers into lists of its own first, so an element that fails leaves the caller's lists as they
// were. It appends, so calls for several elements add up.
HRESULT QORDrwElementAdapter::AddPointedElements(const QORIDrwElement_var& element,
                                                 QORListValQORBaseUnknown_var& elements,
                                                 QORListValQORBaseUnknown_var& others) {
  if (AnnMissing(element)) return E_UNEXPECTED;
  QORListValQORBaseUnknown_var itsElements, itsOthers;
  if (AnnFails(SUCCEEDED(element->GetPointedElements(itsElements, itsOthers)))) return E_UNEXPECTED;
  elements.Append(itsElements);
  others.Append(itsOthers);
  return S_OK;
}

// ---- Annotations

void QORAnnDrwElementAdapter::AdjustForPaste(QORISpecObject_var& target) {
  const QORISpecObject_var annotation = GetImpl();
  if (AnnMissing(annotation)) return;
  // Only a copy without a father may go on; one that has a father already belongs somewhere and
  // would be added twice.
  if (annotation->GetFather()) return AnnReport("Element already aggregated");
  const QORIView_var view = GetViewFromTarget(target);

  const auto refuse = [] { (new QORAnnError("Unpastable Dimension"))->ThrowOrShow(__FILE__, __LINE__); };
  // Only S_OK lets the copy in. S_FALSE refuses it just as a failure does, before the holder is
  // touched.
  if (!view || DoCheckValidityInNewContext(view) != S_OK) return refuse();
  const QORIDrwAnnotationHolder_var holder = view->GetAnnotationHolder();
  // The || chain fixes the order: the holder takes the annotation before ReconnectForPaste asks
  // for its father.
  if (AnnMissing(holder) || AnnFails(holder->Add(annotation) == S_OK) || AnnFails(ReconnectForPaste() == S_OK)) return;
  if (DoSpecificAfterActivation(target) != S_OK) refuse();
}

// ---- Annotations with text

HRESULT QORDrwExtIAnnotationComponentDrwElement::GetPointedElements(QORListValQORBaseUnknown_var& elements,
                                                                    QORListValQORBaseUnknown_var& others) {
  // The position tie, the orientation tie and each leader are asked in turn for what they point
  // at. With a position tie, no orientation tie and two leaders, that makes three sources.
  const QORIDrwAnnotation_var annotation = GetImpl();
  const QORIDrwEltWithLeader_var leaders = GetImpl();
  if (AnnMissing(annotation) || AnnMissing(leaders)) return E_UNEXPECTED;
  QORListValQORBaseUnknown_var sources;
  const AnnotationTies ties(annotation);
  if (ties.position) sources.Append(ties.position);
  if (ties.orientation) sources.Append(ties.orientation);
  // Leaders are numbered from 1, so the last one is GetNbLeader() itself.
  for (int i = 1; i <= leaders->GetNbLeader(); ++i) sources.Append(leaders->GetLeader(i));
  // One source that fails ends the listing. What earlier sources gave is in the caller's lists by
  // then, so the lists count only when the result is a success.
  for (const QORBaseUnknown_var& source : sources)
    if (AnnFails(SUCCEEDED(AddPointedElements(source, elements, others)))) return E_UNEXPECTED;
  return S_OK;
}

// Expects the annotation to be in its view already, and fails with E_UNEXPECTED where there is no
// parent view.
HRESULT QORDrwExtIAnnotationComponentDrwElement::DoSpecificAfterActivation(QORBaseUnknown* target) {
  const QORISpecObject_var annotation = GetImpl();
  const QORIDrwEltInView_var element = GetImpl();
  if (AnnMissing(annotation) || AnnMissing(element)) return E_UNEXPECTED;
  const QORIView_var view = element->GetParentView();
  if (AnnMissing(view)) return E_UNEXPECTED;
  // A null target, one that can't be marked up and the view itself all mean a free copy. A
  // dimension in the view, if it can be marked up, gets the copy tied to it.
  const bool isTiedToTarget = QORIDrwMarkupable_var(target) && !(view == target);
  if (!isTiedToTarget)
    QORLetGoOfOtherViews(annotation);
  else if (const HRESULT result = TieTo(target); FAILED(result))
    return result;
  // Only a failure code stops here; S_FALSE goes on, unlike in the S_OK tests of AdjustForPaste.
  if (FAILED(DoPrivateAjustForPaste())) return E_FAIL;
  // The ties must be settled before this, so that the annotation is built with those it keeps.
  annotation->Build();
  if (!isTiedToTarget) QORCarryCopy(annotation);
  return S_OK;
}

namespace {

using Keys = QORKeySetDraftCatalog;

// A tie of an annotation or a leader, also one that counts as none because its element stayed behind in another
// drawing.
QORBaseUnknown_var FindTie(const QORBaseUnknown_var& owner, const QORISpecAttrKey_var& key) {
  // An owner that is null or has no attribute access gives a null tie, so callers need to test
  // only the result.
  const QORISpecAttrAccess_var access = owner;
  return access ? access->GetSpecObject(key) : QORISpecObject_var();
}

}  // namespace

// Leads the ties the copy already has to the target and makes a new one only if there is none to
// lead. At most one leader stays.
HRESULT QORDrwExtIAnnotationComponentDrwElement::TieTo(const QORBaseUnknown_var& target) {
  const QORIDrwEltWithLeader_var leaders = GetImpl();
  const QORIDrwAnnotation_var annotation = GetImpl();
  if (AnnMissing(leaders) || AnnMissing(annotation)) return E_UNEXPECTED;
  const int count = leaders->GetNbLeader();
  const bool isTied = count > 0 && TieLeaderTo(target);
  // Goes from the last leader down, so that a removal doesn't renumber those still to be removed:
  // of three, 3 goes and then 2.
  for (int i = count; i > 1; --i) leaders->RemoveLeader(i);

  const QORIDrwAssociativePosition_var position = FindTie(annotation, Keys::GetKeyDrwAnnotationAssocPos());
  const QORIDrwAssociativeOrientation_var orientation = FindTie(annotation, Keys::GetKeyDrwAnnotationAssocOri());
  if (position) position->SetReferenceElement(target);
  if (orientation) orientation->SetReferenceElement(target);
  // A tied leader, a position tie or an orientation tie is each enough to hold the copy. Without
  // any, it gets a position tie, which on a dimension uses a mode of its own.
  if (!isTied && !position && !orientation)
    annotation->SetAssociativePosition(target, 0.0, 1, AssDefaultBehavior,
                                       QORIDrwDimDimension_var(target) ? AssOnDimension : AssNearestPoint);
  return S_OK;
}

// The one leader that stays: the first of its ties that exists goes to the target.
bool QORDrwExtIAnnotationComponentDrwElement::TieLeaderTo(const QORBaseUnknown_var& target) {
  // Relies on TieTo having checked that the annotation has the leader interface and at least one
  // leader.
  const QORIDrwLeader_var leader = QORIDrwEltWithLeader_var(GetImpl())->GetLeader(1);
  if (AnnMissing(leader)) return false;
  if (const QORIDrwAssociativePosition_var position = FindTie(leader, Keys::GetKeyDrwLeaderPointAssoc())) {
    // One that stood on an end or centre, as those of coordinates do, goes to such a point again.
    const bool isOnPoint = position->GetProjectingMode() == AssLocalOffsets;
    return SUCCEEDED(position->SetReferenceElement(target, isOnPoint ? AssLocalOffsets : AssNearestPoint));
  }
  // Reached only when the leader has no position tie. A position tie that couldn't be moved
  // returns false above and doesn't fall back to this one.
  const QORIDrwAssociativeOrientation_var orientation = FindTie(leader, Keys::GetKeyDrwLeaderOrientAssoc());
  return orientation && SUCCEEDED(orientation->SetReferenceElement(target));
}

class QORDrwAnnotationComponentDrwElement : public QORDrwExtIAnnotationComponentDrwElement {
  QOR_CLASS(QORDrwAnnotationComponentDrwElement, QORIDrwElement, QORInterfaceExtension, "DrwAnnotationComponent")
};
QOR_BOA(QORDrwAnnotationComponentDrwElement, QORIDrwElement)

/*
 * Looks after the link between an annotation component and its legacy element, and settles
 * annotations after a paste. Reading, setting, unsetting, destroying and duplicating all go
 * through a short-lived ElementLink, which finds the attribute once and then works on it.
 * Duplication builds on destruction: it copies the source's element, may remove the target's old
 * one and then links the copy. The paste check deals with dimensions, which are redrawn and
 * connected to the display or else deleted.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"

#include <memory>

#include "host/drawing/axis_lines.h"
#include "host/drawing/drawing.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/features/copy_paste.h"
#include "host/features/feature_types.h"
#include "host/legacy/model.h"
#include "interfaces/dimension.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

// The attribute that holds the link to the legacy element.
class ElementLink {
 public:
  explicit ElementLink(const QORIDrwAnnotationComponent_var& component) : access_(component) {
    if (access_) key_ = QORKeySetDraftCatalog::GetKeyDrwAnnotationComponentJeleYqElt(access_);
  }
  const QORISpecAttrAccess_var& Access() const { return access_; }
  bool CanHold() const { return key_; }
  bool IsSet() const { return key_ && access_->IsValued(key_); }
  QORILinkableObject_var Get() const {  // null when the element is gone
    QORILinkableObject_var element;
    if (IsSet()) access_->GetLinkable(key_, QORFlavorParam(), element);
    return element && !element->IsNull() ? element : QORILinkableObject_var();
  }
  HRESULT Set(const QORILinkableObject_var& element) const { return access_->SetLinkable(key_, element); }
  HRESULT Unset() const { return access_->Unset(key_); }

 private:
  QORISpecAttrAccess_var access_;
  QORISpecAttrKey_var key_;
};

bool IsTextOrDimension(const QORILinkableObject_var& element) {
  return QORIYqDimension_var(element) || QORIYqText_var(element);
}
// Dimension systems may be linked and read, but the functions that destroy or duplicate accept
// just texts and dimensions.
bool IsSupported(const QORILinkableObject_var& element) {
  return IsTextOrDimension(element) || QORIYqDimensionSystem_var(element);
}

}  // namespace

// The output is assigned on success alone. A link whose element is gone gives E_FAIL, the same as
// no link.
HRESULT QORDrwAnnComponentServices::GetYqObject(QORIDrwAnnotationComponent_var component,
                                                QORILinkableObject_var& element) {
  const ElementLink link(component);
  if (AnnMissing(link.Access())) return E_UNEXPECTED;
  const QORILinkableObject_var linked = link.Get();
  if (!linked) return E_FAIL;
  if (AnnFails(IsSupported(linked), "Read Yq element is not supported")) return E_UNEXPECTED;
  element = linked;
  return S_OK;
}

HRESULT QORDrwAnnComponentServices::SetYqObject(QORIDrwAnnotationComponent_var component,
                                                QORILinkableObject_var element) {
  if (AnnMissing(element) || AnnFails(IsSupported(element), "Input Yq element is not supported")) return E_UNEXPECTED;
  const ElementLink link(component);
  if (AnnMissing(link.Access())) return E_UNEXPECTED;
  return link.CanHold() ? link.Set(element) : E_FAIL;
}

HRESULT QORDrwAnnComponentServices::UnsetLinkToYqObject(QORIDrwAnnotationComponent_var component) {
  const ElementLink link(component);
  if (AnnMissing(link.Access())) return E_UNEXPECTED;
  // IsSet looks at the attribute and not at the element, so a link to an element that is gone is
  // cleared too. S_FALSE says there was nothing to clear.
  return link.IsSet() ? link.Unset() : S_FALSE;
}

// S_OK comes back just for a non-zero removeFlag, and then the link attribute is left as it is,
// for the caller to overwrite or unset. With zero, the link is unset here and the result is
// E_FAIL. An element of an unsupported kind loses its link but is not removed.
HRESULT QORDrwAnnComponentServices::DestroyYqObject(QORIDrwAnnotationComponent_var component, int removeFlag) {
  const ElementLink link(component);
  if (AnnMissing(link.Access())) return E_UNEXPECTED;
  const QORILinkableObject_var element = link.Get();
  if (!element) return E_FAIL;
  if (AnnFails(IsTextOrDimension(element), "Referenced Yq element is not supported")) {
    link.Unset();
    return E_FAIL;
  }
  const LifeCycleObject_var life = element;
  if (AnnMissing(life)) return E_UNEXPECTED;
  life->remove(removeFlag);
  if (removeFlag) return S_OK;
  link.Unset();
  return E_FAIL;
}

HRESULT QORDrwAnnComponentServices::DuplicateYqObject(QORIDrwAnnotationComponent_var source,
                                                      QORIDrwAnnotationComponent_var target,
                                                      unsigned char destroyPrevious, unsigned char unlinkOnFailure,
                                                      unsigned char rebuildDimension, unsigned char buildFeature) {
  // Without a target, the source gets a copy of its own element in place of the old one.
  if (!target) target = source;
  const ElementLink from(source);
  const ElementLink to(target);
  const QORISpecObject_var feature = target;
  if (AnnMissing(from.Access()) || AnnMissing(to.Access()) || AnnMissing(feature)) return E_UNEXPECTED;
  if (AnnFails(from.CanHold() && to.CanHold())) return E_UNEXPECTED;
  const QORIContainer_var drawing = feature->GetFeatContainer();
  // Inside a clipboard container, nothing is copied and the links stay as they are.
  if (QORSpecIsClipSource(drawing) || QORSpecIsLightClipSource(drawing)) return S_FALSE;
  const QORIDrwAccessContainer_var access = drawing;
  if (AnnMissing(access)) return E_UNEXPECTED;

  if (!from.IsSet()) return S_OK;
  const QORILinkableObject_var element = from.Get();
  // A set link without an element is dead, so it is cleared and counts as nothing to copy.
  if (!element) {
    from.Unset();
    return S_OK;
  }
  if (AnnFails(IsTextOrDimension(element), "Reference Yq element is not supported")) return E_UNEXPECTED;
  const QORINewDuplicate_var duplication = element;
  void* container = nullptr;
  if (AnnMissing(duplication) || FAILED(access->GetYqContainer(IID_QORIContainer, &container)) || AnnMissing(container))
    return E_UNEXPECTED;
  const QORIContainer_var legacy = QORIContainer_var::Adopt(static_cast<QORIContainer*>(container));

  // The list returned is owned here and counts from 1. A null or empty list leaves copy null,
  // which is handled as a failure.
  const std::unique_ptr<QORListValQORBaseUnknown_var> copies(duplication->Duplicate(legacy, 0));
  const QORILinkableObject_var copy = copies && copies->Size() ? (*copies)[1] : QORBaseUnknown_var();
  if (!copy) {
    if (unlinkOnFailure) to.Unset();
    return E_FAIL;
  }
  // This has to wait until the copy exists, because source and target may share one element, which
  // would otherwise be gone before it was copied. The result is ignored, since the next step
  // overwrites the link anyway.
  if (destroyPrevious) DestroyYqObject(target, 1);
  if (AnnFails(SUCCEEDED(to.Set(copy)))) return E_UNEXPECTED;

  const QORIDrwDimDimensionMdl_var dimension = target;
  // The last two flags exclude each other in effect: buildFeature counts for texts and
  // rebuildDimension for dimensions.
  if (!dimension) {
    if (buildFeature) feature->Build();
    return S_OK;
  }
  if (FAILED(QORDrwDimCCPServices::CheckStylesInStandard(target, nullptr))) {
    // A dimension whose styles fail the check must not stay, so the new copy is removed. With flag
    // 1 the link survives that, hence the separate Unset.
    DestroyYqObject(target, 1);
    to.Unset();
    return E_FAIL;
  }
  if (rebuildDimension) dimension->Build(DrwOriginProperty);
  return S_OK;
}

namespace {

// Draws a pasted dimension anew, cut off from geometry that did not come along.
HRESULT CheckPastedDimension(const QORBaseUnknown_var& object) {
  const QORIDrwDimDimension_var dimension = object;
  const QORIDrwDimDimensionMdl_var model = object;
  const QORIIsolate_var isolate = object;
  if (AnnMissing(dimension) || AnnMissing(model) || AnnMissing(isolate)) return E_UNEXPECTED;
  if (FAILED(QORDrwDimCCPServices::CheckStylesInStandard(object, nullptr))) return E_FAIL;
  QORDrwDimBuildOrigin origin = DrwOriginProperty;
  // A dimension in the impossible update colour is built with the property origin and keeps its
  // ties. Otherwise, if its elements are gone, it is isolated before the build, so that Build does
  // not look for them; if they are there, it is built as pasted.
  if (!model->IsImpossibleUpdateColor(nullptr)) {
    if (QORDrwDimServices::IsDimAvailableForBuild(dimension) <= DimElementsGone)
      isolate->Isolate(0);
    else
      origin = DrwOriginPaste;
  }
  model->Build(origin);
  return S_OK;
}

}  // namespace

// A dimension that fails its check is deleted and the result is still S_OK, so the caller can't
// take S_OK as a sign that the object exists. Other kinds are left alone, and those not listed
// below give E_INVALIDARG.
HRESULT QORDrwAnnDynServices_AfterCCPCheck(const QORBaseUnknown_var& object, QORBaseUnknown* visuOwner) {
  if (AnnMissing(object)) return E_INVALIDARG;
  if (QORIDrwDimDimension_var(object)) {
    if (FAILED(CheckPastedDimension(object)))
      QORDftModelToolbox::DeleteSpec(object);
    else if (visuOwner)
      QORDfsVisuEventsToolbox::Connect(visuOwner, object);
    else
      QORDoVisuConnections(object);
    return S_OK;
  }
  const bool needsNothing = QORIsAxisOrCentreLine(object) || QORIDrwAreaFill_var(object) || QORIDrwPicture_var(object);
  return needsNothing ? S_OK : E_INVALIDARG;
}

#include "library/LightConnector.m/PublicInterfaces/QOREAnnotationReroute.h"

#include <algorithm>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/constraints.h"
#include "host/drawing/generated_dimension.h"
#include "host/drawing/told_part.h"
#include "host/features/early_spec.h"
#include "host/features/link_services.h"
#include "host/part/product_links.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

HRESULT QOREAnnotationReroute::CheckTargetDocument(QORIDocId* target, QORUnicodeString& text) {
  if (const HRESULT result = AcceptText(text); FAILED(result)) return result;
  QORUnicodeString type;
  if (!target || FAILED(target->GetType(type))) return E_FAIL;
  for (const char* accepted : {"QORPart", "QORShape", "QORProduct", "model"})
    if (type == accepted) return S_OK;
  return E_FAIL;
}

namespace {

// What is led elsewhere before the annotation itself.
QORListValQORBaseUnknown_var ListPointed(const QORBaseUnknown_var& object) {
  QORListValQORBaseUnknown_var elements;
  const auto add = [&elements](const QORBaseUnknown_var& element) {
    if (element) elements.Append(element);
  };
  if (const QORIDrwAnnotation_var annotation = object) {
    QORIDrwAssociativePosition_var position;
    QORIDrwAssociativeOrientation_var orientation;
    annotation->GetAssociativePosition(position);
    annotation->GetAssociativeOrientation(orientation);
    QORBaseUnknown_var first, second;
    if (position) position->GetLinkedObjects(first, second);
    add(first);
    add(second);
    if (orientation) add(orientation->GetReferenceElement());
  }
  // A constraint with connectors is asked itself.
  const QORIDrwDimDimension_var dimension = object;
  QORIDimCst_var constraint = dimension ? dimension->GetDimCst() : nullptr;
  if (constraint && constraint->GetImpl()->IsAKindOf("ConstraintHYB")) constraint = nullptr;
  if (object->IsAKindOf("ConstraintHYB")) constraint = object;
  if (constraint) {
    QORBaseUnknown_var first, second, third;
    constraint->GetElements(nullptr, &first, &second, &third);
    for (const QORBaseUnknown_var& element : {first, second, third}) add(element);
  }
  return elements;
}

// What tells where a generated dimension comes from. Older drawings have the last two.
constexpr const char* OriginAttributes[] = {"GenDimInfo", "GenDimDescribedObject", "GenDimCstOrParameter"};

// The oldest drawings hold what a part offers where other dimensions have their own constraint.
void LinkOlderOffer(const QORIDrwDimDimension_var& dimension) {
  if (!dimension) return;
  const DimSlots slots(QORDrwDimServices::GetDimensionEarly(dimension));
  const QORISpecObject_var feature = dimension, offer = slots.Get(DimensionInstanceBlock.Constraint);
  if (!offer || offer->GetFeatContainer() == feature->GetFeatContainer()) return;
  const QORISpecAttribute_var link = feature->AddAttribute("GenDimCstOrParameter", tk_specobject, sp_IN);
  if (!link->IsValued()) link->SetSpecObject(offer);
  slots.Unset(DimensionInstanceBlock.Constraint);
}

// In older drawings an early object tells where the part lies. Where the target has nothing of that name, it stays.
void ReroutePlaceOfPart(const QORISpecAttrAccess_var& access, const QORIDocId_var& target) {
  const QORISpecAttrKey_var key = access->GetAttrKey("3DStable");
  const QORIEarlySpec_var place = key ? access->GetSpecObject(key) : QORISpecObject_var();
  constexpr int link = 1;
  _SEQUENCE_octet name;
  QORBaseUnknown_var found;
  if (place && place->IsValued(tk_external, link) && SUCCEEDED(place->GetSpecLinkName(name, link)) &&
      SUCCEEDED(QORBindInDocument(name, target, found)) && QORISpecObject_var(found))
    place->SetSpecLink(found, link);
}

// The number that a balloon shows is the one that its part has there. Who points at a component sees by itself what
// that becomes: an assembly lacks the numbers of its parts, or has one of its own that is called the same.
HRESULT RerouteNumber(const QORISpecAttrAccess_var& annotation, const QORIDocId_var& target) {
  const QORISpecAttrKey_var number = annotation ? annotation->GetAttrKey("PartNumber") : nullptr;
  QORIDocId_var former;
  if (!number || FAILED(QORSpecLinkServices::GetPointedDocId(annotation, number, former)) ||
      QORTellsOfWhatItPointsAt(annotation, former))
    return S_OK;
  return QORDfsTessalToolbox::RerouteRefLink(target, annotation, number, 0);
}

}  // namespace

HRESULT QOREAnnotationReroute::ValuateLinks(QORIDocId* target) {
  QORUnicodeString text;
  if (const HRESULT result = CheckTargetDocument(target, text); FAILED(result)) return result;
  const QORBaseUnknown_var object = GetImpl();
  for (const QORBaseUnknown_var& element : ListPointed(object))
    if (const QORIExternalLinkValuate_var links = element) links->ValuateLinks(target);
  if (const HRESULT result = RerouteNumber(object, target); FAILED(result)) return result;
  const QORISpecObject_var feature = object;
  LinkOlderOffer(object);
  const bool isGenerated =
      std::any_of(std::begin(OriginAttributes), std::end(OriginAttributes), [&feature](const char* name) {
        const QORISpecAttribute_var origin = feature->GetAttribute(name);
        return origin && origin->IsValued();
      });
  return isGenerated ? RerouteLinks(target) : S_OK;
}

HRESULT QOREAnnotationReroute::RerouteLinks(QORIDocId* target) {
  if (!target) return E_INVALIDARG;
  const QORISpecAttrAccess_var access = GetImpl();
  ReroutePlaceOfPart(access, target);
  bool hasOrigin = false, isComplete = true;
  QORIDocId_var part = target;  // in an assembly, the one that its product stands for
  for (const char* name : OriginAttributes) {
    const QORISpecAttrKey_var key = access->GetAttrKey(name);
    if (!key || !access->IsValued(key)) continue;
    const QORIDftGenDimInfo_var info = access->GetSpecObject(key);
    isComplete &= SUCCEEDED(info ? info->Reroute(target) : QORProductLinks(GetImpl(), "", {name}).MoveTo(part));
    QORIProduct_var product;
    if (info && SUCCEEDED(info->GetDescribedProduct(product))) part = QORProductLinks::GetDocumentBehind(product);
    hasOrigin = true;
  }
  return hasOrigin && isComplete ? S_OK : E_FAIL;
}

QOR_BOA(QOREAnnotationReroute, QORIExternalLinkValuate)

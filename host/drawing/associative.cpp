// Ties annotations and leaders to elements.
#include "host/drawing/annotation_parts.h"
#include "host/drawing/tie_to_element.h"
#include "host/math/finite.h"

// Extends annotations and leaders alike. Both methods go the same way: refuse bad input, replace
// the old part, store the start in the new one, point it at the element, and hand it out through
// the interface that the caller asked for.
class QORAssociativityFactory : public QORImplements<QORIDrwAssociativityFactory> {
  QOR_CLASS(QORAssociativityFactory, QORBaseUnknown, QORCodeExtension, "DrwAnnotation", "DrwLeader")
 public:
  HRESULT CreateAssociativePosition(const QORMathPoint2D& start, const QORBaseUnknown_var& element, unsigned char flag,
                                    QORAssPositioningBehavior behavior, QORAssProjectingMode mode, const GUID& iid,
                                    void** out) override {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    if (!AreFinite(start)) return E_INVALIDARG;
    // Tested before Replace, so that a refused element leaves the existing tie as it was.
    if (QORTieToElement::IsLost(element) || !QORTieToElement::FindShown(element)) return E_FAIL;
    const QORISpecObject_var part = Replace("AssocPos", "PointAssoc", "DrwAssociativePosition", element);
    const QORIDrwAssociativePosition_var position = part;
    if (!position) return E_FAIL;
    // The start must be stored before the reference is set: SetReferenceElement keeps the part's
    // point and computes parameter and offset from it.
    QORFields(part).SetReal("X", start.x);
    QORFields(part).SetReal("Y", start.y);
    QORFields(part).SetInt("PlacementFlag", flag);
    const HRESULT result = position->SetReferenceElement(element, mode, behavior);
    return FAILED(result) ? result : part->QueryInterface(iid, out);
  }
  HRESULT CreateAssociativeOrientation(const QORMathPoint2D& start, const QORBaseUnknown_var& element,
                                       QORAssProjectingMode mode, const GUID& iid, void** out) override {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    if (!AreFinite(start)) return E_INVALIDARG;
    // Unlike a position, a direction doesn't ask here whether the element can be shown, only
    // whether it's lost.
    if (QORTieToElement::IsLost(element)) return E_FAIL;
    const QORISpecObject_var part = Replace("AssocOri", "OrientAssoc", "DrwAssociativeOrientation", element);
    const QORIDrwAssociativeOrientation_var orientation = part;
    if (!orientation) return E_FAIL;
    // Null when the owner is an annotation, which then gets 0 degrees and runs along its element.
    const QORIDrwLeader_var leader = GetImpl();
    orientation->SetReference(start, leader ? 90.0 : 0.0);  // a leader stands square on its element
    const HRESULT result = orientation->SetReferenceElement(element, mode);
    return FAILED(result) ? result : part->QueryInterface(iid, out);
  }

 private:
  // A new part in the owner's attribute, whose name differs between annotations and leaders. The old one is deleted,
  // but not the element that the new one is for.
  QORISpecObject_var Replace(const char* ofAnnotation, const char* ofLeader, const char* type,
                             const QORBaseUnknown_var& element) {
    const QORFields owner(this);
    // The record tells which owner this is: if it lacks the annotation's attribute, the leader's
    // name is taken.
    const char* attribute = owner.Record().Find(ofAnnotation) ? ofAnnotation : ofLeader;
    const QORBaseUnknown_var old = owner.GetObject(attribute);
    // Make deletes the old part, so the link has to be cut before it. This matters when a tie is
    // renewed on the element that it already has; a different old reference stays linked and isn't
    // spared.
    if (QORFields(old).GetObject("Reference") == element) QORFields(old).Unset("Reference");
    return owner.Make(attribute, type);
  }
};
QOR_TIE(QORAssociativityFactory, QORIDrwAssociativityFactory)

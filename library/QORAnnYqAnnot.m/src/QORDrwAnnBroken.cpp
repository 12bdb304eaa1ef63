/*
 * Places an annotation that shows a legacy element, and gives it an element of its own. Position,
 * angle, scale and mirroring are stored separately: GetPlacement combines them into one
 * transformation, and EquivMove applies a move to it and splits the product back into the same
 * values, so the two must change together. Kind and mirroring share one integer attribute.
 * CopyLegacyElement duplicates an element and links the annotation to the duplicate; pasting and
 * local references use it through DuplicateYqObjectInContainer.
 */
#include "library/QORAnnYqAnnot.m/LocalInterfaces/QORDrwAnnBroken.h"

#include <cmath>
#include <memory>

#include "host/drawing/drawing.h"
#include "host/drawing/visualization.h"
#include "host/features/fields.h"
#include "host/legacy/model.h"
#include "host/runtime/value.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationCCPAdapter.h"

QOR_TIE(QORDrwAnnBroken, QORIDrwAnnBroken, QORIDrwAnnotationComponent, QORIDrwEltWithLeader, QORIDrwAnnotation,
        QORIAnnEltWith3DLeader, QORIMove2D, QORIDftEquivMatrixForExplode, QORISpecObject, LifeCycleObject)

int GetBrokenKind(const QORBaseUnknown_var& element) {
  constexpr std::pair<const char*, int> kinds[] = {
      {"QOR_98_1", BrokenText}, {"QOR_98_2", BrokenDimension}, {"QOR_98_3", BrokenSystem}};
  // The first matching entry wins. A null element or an unlisted type falls through to 0, which
  // the factory treats as not supported.
  for (const auto& [type, kind] : kinds)
    if (element && element->IsAKindOf(type)) return kind;
  return 0;
}

// The annotation's own container supplies the target container for the entity, so the duplicate is
// made where the annotation lives. The link is set last: on any earlier failure the annotation
// still has its old link.
HRESULT CopyLegacyElement(const QORBaseUnknown_var& element, const QORBaseUnknown_var& annotation) {
  const QORISpecObject_var feature = annotation;
  const QORIContainer_var container = feature ? feature->GetFeatContainer() : QORIContainer_var();
  const QORIDrwAccessContainer_var access = container;
  const QORINewDuplicate_var source = element;
  TrivexEntity* entity = element ? GetTrivexEntity(element) : nullptr;
  QORIContainer_var target;
  if (!access || !source || !entity || FAILED(access->GetYqContainerForEntity(entity, target.Receive())) || !target)
    return E_FAIL;
  const std::unique_ptr<QORListValQORBaseUnknown_var> copies(source->Duplicate(target, 0));
  // The list counts from 1, and only its first entry is linked. A null or empty list gives a null
  // copy and so a failure.
  const QORILinkableObject_var copy = copies && copies->Size() ? (*copies)[1] : QORBaseUnknown_var();
  return copy ? QORDrwAnnComponentServices::SetYqObject(annotation, copy) : E_FAIL;
}

// ------------------------------------------------------------------------------------------------------ The placement

QORMathTransformation2D QORDrwAnnBroken::GetPlacement() {
  QORMathVector2D translation;
  // These starting values stand in when a getter fails: GetVisualScale leaves its argument
  // untouched if the attribute is missing.
  double scale = 1;
  unsigned char isMirrored = 0;
  GetPosition(translation.x, translation.y);
  GetVisualScale(scale);
  IsMirrored(isMirrored);
  const double radians = GetOrientation();
  // The second axis is derived before mirroring, so mirroring reverses only the first one. At a
  // quarter turn and scale 2, right is (0, 2), and mirrored it becomes (0, -2).
  const QORMathVector2D right(scale * std::cos(radians), scale * std::sin(radians)), up = Turned(right);
  return {QORMath2x2Matrix(isMirrored ? -right : right, up), translation};
}

void QORDrwAnnBroken::Move(const QORMathTransformation2D& transformation) {
  int version = 0;
  if (AnnFails(SUCCEEDED(QORDrwAnnComponentServices::GetVersionNumber(GetImpl(), version)))) return;
  // Annotations with an earlier version number ignore Move. EquivMove has no such test and moves
  // them all the same.
  if (version >= SinceMovedBroken) EquivMove(transformation);
}

HRESULT QORDrwAnnBroken::EquivMove(const QORMathTransformation2D& transformation) {
  double c[6];
  (transformation * GetPlacement()).GetCoef(c);
  // A negative determinant means the axes are mirrored. Coefficients 0, -2, -2, 0 give 0 * 0 -
  // (-2) * (-2) = -4; negating the first axis gives back (0, 2), so scale 2 and a quarter turn are
  // stored beside the mirror mark.
  const bool isMirror = c[0] * c[3] - c[1] * c[2] < 0;
  if (isMirror) {
    c[0] = -c[0];
    c[1] = -c[1];
  }
  // Only the first axis is measured, so a stretch or skew along the second one is not kept.
  const double scale = std::hypot(c[0], c[1]);
  // The negated comparison also catches NaN. It stands before the first write, so a collapsed or
  // infinite result leaves the annotation as it was and still returns S_OK.
  if (!(scale > 0) || !std::isfinite(scale)) return S_OK;

  SetPosition(c[4], c[5]);
  QORFields fields(GetImpl());
  int type = 0;
  // GetAnnBrokenType returns the kind without its mirror mark, so the mark is added at most once
  // however often the annotation is mirrored.
  if (SUCCEEDED(GetAnnBrokenType(type))) fields.SetInt("DrwAnnBrokenType", type + (isMirror ? BrokenMirrored : 0));
  fields.SetReal("VisualScale", scale);
  const double radians = std::atan2(c[1], c[0]);
  // atan2 can return a negative angle, and a full turn is added to it: -QORPI / 2 is stored as 3 *
  // QORPI / 2.
  SetOrientation(radians < 0 ? radians + 2 * QORPI : radians);
  // Sent after the last field is stored, so that whoever reacts reads the finished placement.
  QORDfsVisuEventsToolbox::DispatchModify(GetImpl(), QORBaseUnknown::ClassId());
  return S_OK;
}

HRESULT QORDrwAnnBroken::RefuseTie() {
  AnnFails(false, "Associative Position not supported by DrwAnnBroken");
  return E_NOTIMPL;
}

HRESULT QORDrwAnnBroken::GetAnnBrokenType(int& kind) {
  const QORISpecAttribute_var type = GetAttribute("DrwAnnBrokenType");
  if (AnnMissing(type)) return E_UNEXPECTED;
  if (!type->IsValued()) return E_FAIL;
  // The attribute holds the kind, plus BrokenMirrored if mirrored. The remainder gives the kind
  // back only as long as every kind is smaller than BrokenMirrored.
  kind = type->GetInt() % BrokenMirrored;
  return S_OK;
}

HRESULT QORDrwAnnBroken::IsMirrored(unsigned char& mirrored) {
  mirrored = 0;
  const QORISpecAttribute_var type = GetAttribute("DrwAnnBrokenType");
  if (AnnMissing(type)) return E_UNEXPECTED;
  if (!type->IsValued()) return E_FAIL;
  mirrored = type->GetInt() >= BrokenMirrored;
  return S_OK;
}

HRESULT QORDrwAnnBroken::GetVisualScale(double& scale) {
  const QORISpecAttribute_var stored = GetAttribute("VisualScale");
  if (AnnMissing(stored)) return E_UNEXPECTED;
  scale = stored->IsValued() ? stored->GetDouble() : 1.0;
  // S_FALSE tells the caller that 1.0 is a default and not a stored scale; it still counts as
  // success.
  return stored->IsValued() ? S_OK : S_FALSE;
}

HRESULT QORDrwAnnBroken::GetUseContext(UseContext& context) {
  context = FromEntity;
  const QORIProperty_var properties = GetImpl();
  CORBAAny stored;
  unsigned short value = 0;
  if (AnnMissing(properties)) return E_UNEXPECTED;
  // A property that is absent or holds another type is no error: the context stays FromEntity.
  if (FAILED(properties->GetProperty("Context", stored)) || !stored.Get(value)) return S_OK;
  // Checked before the cast, so a number beyond the last context never becomes a UseContext.
  if (AnnFails(value <= FromDimension)) return E_UNEXPECTED;
  context = static_cast<UseContext>(value);
  return S_OK;
}

HRESULT QORDrwAnnBroken::DuplicateYqObjectInContainer() {
  QORILinkableObject_var element;
  QORDrwAnnComponentServices::GetYqObject(GetImpl(), element);
  return element ? CopyLegacyElement(element, GetImpl()) : E_FAIL;
}

// -------------------------------------------------------------------------------------------------------------- Copies

namespace {

// A copy never shares its element with the original: without one of its own it shows nothing.
void TakeOwnElement(const QORIDrwAnnBroken_var& annotation) {
  const bool isDone = SUCCEEDED(annotation->DuplicateYqObjectInContainer());
  // A failed copy can leave the old link in place, and for a copied annotation that is the element
  // of the original, so the link is removed.
  if (AnnFails(isDone, "Duplication de l'element Yq de l'annbroken a echoue"))
    QORDrwAnnComponentServices::UnsetLinkToYqObject(annotation);
}

}  // namespace

class QORDrwAnnBrokenCCP : public QORDrwAnnotationCCPAdapter {
  QOR_CLASS(QORDrwAnnBrokenCCP, QORICutAndPastable, QORInterfaceExtension, "DrwAnnBroken")
 public:
  HRESULT DoPostProcessUpdate(QORBaseUnknown_Associations&, const QORFormat*, QORListValQORBaseUnknown_var*,
                              int inClipboard) override {
    const QORIDrwAnnBroken_var annotation = GetImpl();
    // Nothing is duplicated while the copy lies in the clipboard. The element is copied once the
    // annotation is outside it, and a failure there does not fail the paste.
    if (!inClipboard && annotation) TakeOwnElement(annotation);
    return S_OK;
  }
  HRESULT DoIsolate() override { return S_OK; }  // it is tied to nothing
};
QOR_BOA(QORDrwAnnBrokenCCP, QORICutAndPastable)

class QORDrwAnnBrokenForLocalRef : public QORImplements<QORIDrwForLocalRef> {
  QOR_CLASS(QORDrwAnnBrokenForLocalRef, QORIDrwForLocalRef, QORInterfaceExtension, "DrwAnnBroken")
 public:
  HRESULT UpdateForLocalRef(const double*, QORBaseUnknown*) override {
    const QORIDrwAnnBroken_var annotation = GetImpl();
    if (AnnMissing(annotation)) return E_UNEXPECTED;
    TakeOwnElement(annotation);
    return S_OK;
  }
};
QOR_BOA(QORDrwAnnBrokenForLocalRef, QORIDrwForLocalRef)

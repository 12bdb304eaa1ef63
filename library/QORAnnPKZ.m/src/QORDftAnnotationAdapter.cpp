/*
 * Translates calls on an annotation's place and angle into calls on its inner interfaces. Each
 * method checks its arguments first and then lets With find the interface and run the operation.
 * Angles are degrees on the outside and are converted to and from the unit of the annotation.
 */
#include "library/QORAnnPKZ.m/PublicInterfaces/QORDftAnnotationAdapter.h"

#include "host/drawing/toolboxes.h"
#include "host/math/finite.h"
#include "host/math/math2d.h"
#include "interfaces/annotation.h"

namespace {

// Runs the operation on the object's interface; E_FAIL when it has none, was deleted, or its drawing is closed.
template <class Interface, class Operation>
HRESULT With(QORBaseUnknown* object, Operation operation) {
  const QORVar<Interface> answered = object;
  if (!answered || object->GetImpl()->IsNull()) return E_FAIL;
  // The operation returns nothing, so S_OK means that it was run, not that it changed anything.
  operation(*answered);
  return S_OK;
}

}  // namespace

HRESULT QORDftAnnotationAdapter::GetPosition(double* position) {
  if (!position) return E_INVALIDARG;
  return With<QORIDrwAnnotation>(this, [&](auto& annotation) { annotation.GetPosition(position[0], position[1]); });
}

HRESULT QORDftAnnotationAdapter::SetPosition(const double* position, DftAssociativityMode mode) {
  // The mode is checked before the position, so an unsupported mode answers E_NOTIMPL even if the
  // position is null.
  if (mode != DftNoAssociativity) return E_NOTIMPL;
  // The null check has to come first, as the numbers are read through the pointer.
  if (!position || !AreFinite(position[0], position[1])) return E_INVALIDARG;
  return With<QORIDrwAnnotation>(this, [&](auto& annotation) { annotation.SetPosition(position[0], position[1]); });
}

HRESULT QORDftAnnotationAdapter::Move(const double* offset, DftAssociativityMode mode) {
  if (mode != DftNoAssociativity) return E_NOTIMPL;
  if (!offset || !AreFinite(offset[0], offset[1])) return E_INVALIDARG;
  // The move is relative: a text at (10, 5) with the offset (2, -1) ends at (12, 4). Reading and
  // writing happen in one operation on the same interface.
  return With<QORIDrwAnnotation>(this, [&](auto& annotation) {
    double x = 0, y = 0;
    annotation.GetPosition(x, y);
    annotation.SetPosition(x + offset[0], y + offset[1]);
  });
}

// Multiplies by the degrees in one unit, where the setters divide. If a unit had 90 degrees, a
// stored 0.5 would be read as 45, and setting 45 would store 0.5 again.
HRESULT QORDftAnnotationAdapter::GetOrientation(double* degrees, DftOrientationReference) {
  if (!degrees) return E_INVALIDARG;
  return With<QORIDrwAnnotation>(this, [&](auto& annotation) {
    *degrees = annotation.GetOrientation() * QORAnnModelToolbox::GetDegreesInUnit(GetImpl());
  });
}

HRESULT QORDftAnnotationAdapter::SetOrientation(double degrees) {
  if (!AreFinite(degrees)) return E_INVALIDARG;
  return With<QORIDrwAnnotation>(this, [&](auto& annotation) {
    annotation.SetOrientation(degrees / QORAnnModelToolbox::GetDegreesInUnit(GetImpl()));
  });
}

// The angle is a difference that is added to the present one, but it needs the same conversion as
// an absolute angle.
HRESULT QORDftAnnotationAdapter::Rotate(double degrees) {
  if (!AreFinite(degrees)) return E_INVALIDARG;
  return With<QORIDrwAnnotation>(
      this, [&](auto& annotation) { annotation.Rotate(degrees / QORAnnModelToolbox::GetDegreesInUnit(GetImpl())); });
}

// The reference is kept by the component interface, not by the annotation interface that the other
// methods use. An object with only one of the two answers E_FAIL for the methods that need the
// other.
HRESULT QORDftAnnotationAdapter::GetOrientationReference(DftOrientationReference* reference) {
  if (!reference) return E_INVALIDARG;
  return With<QORIDrwAnnotationComponent>(this, [&](auto& component) {
    *reference = static_cast<DftOrientationReference>(component.GetOrientationReference());
  });
}

HRESULT QORDftAnnotationAdapter::SetOrientationReference(DftOrientationReference reference) {
  return With<QORIDrwAnnotationComponent>(this, [&](auto& component) { component.SetOrientationReference(reference); });
}

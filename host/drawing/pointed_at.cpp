// What leaders and ties can point at beside lines: annotations and whole views, and who hears that they have moved.
#include <algorithm>
#include <array>
#include <vector>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/text_box.h"
#include "host/drawing/toolboxes.h"
#include "host/features/fields.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"

// Where an annotation is, and that of a dimension is where it says its value: its line goes on to the elements.
class QORAnnotationAsReference : public QORImplements<QORIDrwMarkupable> {
  QOR_CLASS(QORAnnotationAsReference, QORBaseUnknown, QORCodeExtension, "DrwAnnotation")
 public:
  HRESULT GetPoints(int index, QORListPtrQORMathPoint2D& points) override {
    const QORIDrwAnnotation_var annotation = GetImpl();
    if (!annotation || index > 0) return E_FAIL;
    QORMathPoint2D position;
    annotation->GetPosition(position.x, position.y);
    if (QORIDrwDimDimension_var(annotation)) position = QORTextBox(annotation).middle;
    points.Append(new QORMathPoint2D(position));
    return S_OK;
  }
  HRESULT LocalToDrawing(double x, double y, const QORMathPoint2D& base, double, double, QORAssPositioningBehavior,
                         QORAssProjectingMode, QORMathPoint2D& point) override {
    const QORMathDirection2D along = GetDirection();
    point = base + x * along + y * Turned(along);
    return S_OK;
  }
  int GetTangentDirections(const QORMathPoint2D& point, double, QORAssProjectingMode, int&,
                           QORListPtrQORMathPoint2D& points, QORListPtrQORMathDirection2D& directions) override {
    points.Append(new QORMathPoint2D(point));
    directions.Append(new QORMathDirection2D(GetDirection()));
    return 1;
  }

 private:
  // Of its text as the view shows that: it may be level on the sheet, however the view is turned. What stands beside
  // one that is shown mirrored isn't mirrored with it.
  QORMathDirection2D GetDirection() {
    const QORIDrwAnnotation_var annotation = GetImpl();
    if (const QORIDrwAnnotationComponent_var component = annotation)
      if (const QORTextBox box(component); Cross(box.right, box.up) > 0) return box.right;
    const double degrees =
        annotation ? annotation->GetOrientation() * QORAnnModelToolbox::GetDegreesInUnit(annotation) : 0;
    return QORMath2x2Matrix::Rotation(degrees * QORDegreeToRadian) * QORMathVector2D(1, 0);
  }
};
QOR_TIE(QORAnnotationAsReference, QORIDrwMarkupable)

class QORViewAsReference : public QORImplements<QORIDrwMarkupable> {
  QOR_CLASS(QORViewAsReference, QORBaseUnknown, QORCodeExtension, "View", "ViewZph", "DrwDetail")
 public:
  HRESULT GetPoints(int index, QORListPtrQORMathPoint2D& points) override {
    if (index > 0) return E_FAIL;
    points.Append(new QORMathPoint2D);
    return S_OK;
  }
  HRESULT LocalToDrawing(double x, double y, const QORMathPoint2D& base, double, double, QORAssPositioningBehavior,
                         QORAssProjectingMode, QORMathPoint2D& point) override {
    point = base + QORMathVector2D(x, y);
    return S_OK;
  }
  int GetTangentDirections(const QORMathPoint2D&, double, QORAssProjectingMode, int&, QORListPtrQORMathPoint2D&,
                           QORListPtrQORMathDirection2D&) override {
    return 0;
  }
};
QOR_TIE(QORViewAsReference, QORIDrwMarkupable)

class QORReferenceObservable : public QORImplements<QORIDrwAssociativeObservable> {
  QOR_CLASS(QORReferenceObservable, QORBaseUnknown, QORCodeExtension, "SketchElement", "DrwAxisLine", "DrwCenterLine",
            "DrwAnnotation")
 public:
  // From the part that refers to this object up to the annotation: each is built on what the one below has computed.
  // Others may stand on an annotation that has moved by that.
  HRESULT NotifyObservers() override {
    QORListValQORISpecAttribute_var links;
    const QORISpecObject_var self = GetImpl();
    self->ListPointing(links);
    for (const QORISpecAttribute_var& link : links) {
      const QORISpecObject_var part = link->GetOwner();
      if (!part || (!QORIDrwAssociativePosition_var(part) && !QORIDrwAssociativeOrientation_var(part))) continue;
      std::vector<QORISpecObject_var> chain;
      for (QORISpecObject_var each = part; each; each = each->GetFather()) {
        chain.push_back(each);
        if (each->GetImpl()->IsAKindOf("DrwAnnotation")) break;
      }
      const QORBaseUnknown_var annotation = chain.back();
      const std::array<double, 3> before = GetPlace(annotation);
      for (const QORISpecObject_var& each : chain) each->Build();
      const QORIDrwAssociativeObservable_var moved = annotation;
      if (moved && GetPlace(annotation) != before) moved->NotifyObservers();
    }
    return S_OK;
  }

 private:
  static std::array<double, 3> GetPlace(const QORIDrwAnnotation_var& annotation) {
    std::array<double, 3> place{};
    if (!annotation) return place;
    annotation->GetPosition(place[0], place[1]);
    place[2] = annotation->GetOrientation();
    return place;
  }
};
QOR_TIE(QORReferenceObservable, QORIDrwAssociativeObservable)

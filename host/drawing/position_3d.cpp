/*
 * Keeps the plane and the offset of an annotation in space as data of its feature and offers them
 * through QORIAnn3DPosition. Set writes the record that GetPlane and GetOffset read back. IsIn3D
 * decides which annotations have the interface. QORFindPlaneInSpace takes the recorded plane
 * first, and that of a 3D view only without one.
 */
#include "host/drawing/annotation_parts.h"
#include "host/drawing/view.h"
#include "host/features/feature.h"

namespace {

class Position3D final : public QORFeatureData {
 public:
  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<Position3D>(*this); }
  QORMathPlane plane;
  double offset = 0;
};

const Position3D* PositionOf(const QORBaseUnknown* object) {
  const QORFeature* feature = QORFeature::Of(object);
  // Null means either no feature or a feature without a record; the callers treat both alike.
  return feature ? feature->GetData<Position3D>() : nullptr;
}

// In a 3D view. A copy in the clipboard has no view, but remembers where its original stood.
int IsIn3D(QORBaseUnknown* annotation) {
  const QORIView_var view = QORViewOf(annotation);
  return view ? QORIsInSpace(view) : PositionOf(annotation) != nullptr;
}

}  // namespace

class QORAnnotationPosition3D : public QORImplements<QORIAnn3DPosition> {
  QOR_CLASS(QORAnnotationPosition3D, QORBaseUnknown, QORCodeExtension, {"DrwAnnotation", IsIn3D})
 public:
  HRESULT GetPlane(QORMathPlane& plane) override {
    const Position3D* position = PositionOf(this);
    if (!position) return E_FAIL;
    plane = position->plane;
    return S_OK;
  }
  double GetOffset() override {
    const Position3D* position = PositionOf(this);
    return position ? position->offset : 0;
  }
  HRESULT Set(const QORMathPlane& plane, double offset) override {
    QORFeature* feature = QORFeature::Of(this);
    if (!feature) return E_FAIL;
    const Position3D* stored = PositionOf(this);
    // Equal values end here, before ChangeData and Changed, so repeating a call marks no change.
    // Without a record, even a default plane with offset 0 is stored.
    if (stored && stored->plane == plane && stored->offset == offset) return S_OK;
    auto& position = feature->ChangeData<Position3D>();
    position.plane = plane;
    position.offset = offset;
    feature->Changed();
    return S_OK;
  }
};
QOR_TIE(QORAnnotationPosition3D, QORIAnn3DPosition)

std::optional<QORMathPlane> QORFindPlaneInSpace(const QORBaseUnknown_var& annotation) {
  if (const Position3D* own = PositionOf(annotation)) return own->plane;
  const QORIView_var view = QORViewOf(annotation);
  return QORIsInSpace(view) ? std::optional(QORPlaneOfView(view)) : std::nullopt;
}

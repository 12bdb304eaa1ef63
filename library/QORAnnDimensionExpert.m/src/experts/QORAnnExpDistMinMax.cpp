/*
 * Finds the shortest distance in the view between two elements and lays the dimension along it. A
 * face counts with the curves that bound it, another element with its own geometry; the two
 * outlines are compared pair by pair, and bounding boxes spare distant pairs the exact
 * computation. CheckLocalRules has to run first, because it sets isOnItem_, which decides through
 * IsFace what Generate2D and DispatchDimCase take for a face.
 */
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpDistMinMax.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/generated.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

}  // namespace

HRESULT QORAnnExpDistMinMax::CheckLocalRules() {
  if (count_ != 2) return E_FAIL;
  constexpr int asPlane = 1;
  for (int i = 0; i < 2 && elements_[i].GetSurfType() == stPlane; ++i)
    elements_[i].annotable->SetCompute3DType(asPlane);
  for (int i : {0, 1}) {
    const auto selection = dynamic_cast<const QORAnnSelection*>(elements_[i].annotable.get());
    if (QORIDrawItem_var item; selection && SUCCEEDED(selection->GetDrawItem(item))) elements_[i].record.DrawItem = 1;
    // One element on a drawing item is enough for neither to be treated as a face. A flag that is
    // already in the record counts as well, even without a selection.
    isOnItem_ |= elements_[i].record.DrawItem != 0;
  }
  return S_OK;
}

// A face that the view doesn't show as a line has its outline all the same.
HRESULT QORAnnExpDistMinMax::Generate2D() {
  // A failure here isn't final, since a face may have no geometry of its own in the view; the test
  // below decides for both elements.
  QORAnnExpert::Generate2D();
  const auto isKnown = [this](int element) { return IsFace(element) || elements_[element].geometry.GetObject(); };
  return isKnown(0) && isKnown(1) ? S_OK : E_FAIL;
}

bool QORAnnExpDistMinMax::IsFace(int element) const {
  QORAnn3DType type;
  elements_[element].annotable->Get3DType(type);
  return !isOnItem_ && type == d3Face;
}

namespace {

QORMathBox2D GetBox(const QORAnn2DGeometry& geometry) {
  QORPCurve_var curve;
  if (geometry.GetGeometryType() == d2Point || FAILED(geometry.GetObject()->GetProjectedPCurve(curve)))
    return {geometry.GetStartPoint(), geometry.GetEndPoint()};
  const QORSurLimits limits = curve->GetUVBox();
  return {{limits.low.u, limits.low.v}, {limits.high.u, limits.high.v}};
}

// What they hold can't be nearer to each other.
double GetGap(const QORMathBox2D& box, const QORMathBox2D& other) {
  const QORMathVector2D before = other.GetLow() - box.GetHigh(), behind = box.GetLow() - other.GetHigh();
  // Overlapping sides give negative differences, hence the 0.0. Boxes that are 3 apart in x and 4
  // apart in y have a gap of 5.
  return std::hypot(std::max({before.x, behind.x, 0.0}), std::max({before.y, behind.y, 0.0}));
}

}  // namespace

// Everything that bounds the element in the view.
QORAnnExpDistMinMax::Outline QORAnnExpDistMinMax::ListOutline(int element) const {
  Outline outline;
  const auto add = [&outline](std::unique_ptr<QORAnn2DGeometry> geometry) {
    if (geometry->GetGeometryType() == d2Undef) return;
    const QORMathBox2D box = GetBox(*geometry);
    outline.push_back({std::move(geometry), box});
  };
  if (!IsFace(element)) {
    add(std::make_unique<QORAnn2DGeometry>(elements_[element].geometry));
    return outline;
  }
  QORListPtrQORAnn2DGeometry list;
  elements_[element].annotable->GetLimiting2DGeometries(list, isQuick_);
  // The list counts from 1, and its pointers belong to the outline from here on; an undefined
  // geometry is freed in add.
  for (int i = 1; i <= list.Size(); ++i) add(std::unique_ptr<QORAnn2DGeometry>(list[i]));
  // Points are ends of the curves, if there are any.
  const auto isPoint = [](const Bound& each) { return each.geometry->GetGeometryType() == d2Point; };
  if (!std::ranges::all_of(outline, isPoint)) std::erase_if(outline, isPoint);
  return outline;
}

bool QORAnnExpDistMinMax::IsOverFace(int element, const QORMathPoint2D& point) const {
  if (!IsFace(element)) return false;
  const QORAnnAnnotable& face = *elements_[element].annotable;
  const QORMathPlane plane = face.IntoElement(plane_);
  const QORMathDirection along = plane.GetNormal();
  // The point is lifted onto the plane and projected along its normal. Any result but S_FALSE
  // counts as over the face.
  return QORAnnPXMServices::ProjectPointOnFaces(plane.EvalPoint(point.x, point.y), face.ListElements(), &along) !=
         S_FALSE;
}

HRESULT QORAnnExpDistMinMax::DispatchDimCase() {
  if (measuringMode_ != DrwDimProjectedMeasure) return E_FAIL;
  const Outline outline = ListOutline(0), otherOutline = ListOutline(1);
  QORMathPoint2D nearest[2];
  // Elements at least this far apart count as not found.
  double best = GetAnnTolerance(AnnInfinity);
  for (const Bound& own : outline)
    for (const Bound& other : otherOutline) {
      if (GetGap(own.box, other.box) >= best) continue;  // a toothed wheel has hundreds of edges
      QORMathPoint2D points[2];
      double distance = 0;
      if (FAILED(own.geometry->GetMinDistance(*other.geometry, points[0], points[1], distance)) || distance >= best)
        continue;
      best = distance;
      std::copy(points, points + 2, nearest);
    }
  // Touching or crossing elements leave no direction to measure along. A point inside the other
  // face is at no distance from it, though it may lie far from the outline that was compared.
  if (best < tolerance || best >= GetAnnTolerance(AnnInfinity) || IsOverFace(0, nearest[1]) ||
      IsOverFace(1, nearest[0]))
    return E_FAIL;
  const QORMathDirection2D normal = GetNormal(nearest[1] - nearest[0]);
  const int placing = placing_.mode == DimPosSecond;
  Place(DrwDimNoType, QORAnnPoint2D(nearest[placing], configuration_), elements_[placing].record, nearest[placing],
        normal);
  SetLines(nearest[0], nearest[1], normal);
  ComputeSlantedPoints(normal);
  return S_OK;
}

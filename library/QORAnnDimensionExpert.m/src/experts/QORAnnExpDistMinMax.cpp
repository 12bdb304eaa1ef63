#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpDistMinMax.h"

#include <algorithm>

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
    isOnItem_ |= elements_[i].record.DrawItem != 0;
  }
  return S_OK;
}

// A face that the view doesn't show as a line has its outline all the same.
HRESULT QORAnnExpDistMinMax::Generate2D() {
  QORAnnExpert::Generate2D();
  const auto isKnown = [this](int element) { return IsFace(element) || elements_[element].geometry.GetObject(); };
  return isKnown(0) && isKnown(1) ? S_OK : E_FAIL;
}

bool QORAnnExpDistMinMax::IsFace(int element) const {
  QORAnn3DType type;
  elements_[element].annotable->Get3DType(type);
  return !isOnItem_ && type == d3Face;
}

// Everything that bounds the element in the view.
QORAnnExpDistMinMax::Outline QORAnnExpDistMinMax::ListOutline(int element) const {
  Outline outline;
  if (!IsFace(element)) {
    outline.push_back(std::make_unique<QORAnn2DGeometry>(elements_[element].geometry));
    return outline;
  }
  QORListPtrQORAnn2DGeometry list;
  elements_[element].annotable->GetLimiting2DGeometries(list, isQuick_);
  for (int i = 1; i <= list.Size(); ++i) outline.emplace_back(list[i]);
  std::erase_if(outline, [](const auto& each) { return each->GetGeometryType() == d2Undef; });
  constexpr std::size_t most = 30;  // every pair is measured
  if (outline.size() > most) outline.resize(most);
  // Points are ends of the curves, if there are any.
  const auto isPoint = [](const auto& each) { return each->GetGeometryType() == d2Point; };
  if (!std::all_of(outline.begin(), outline.end(), isPoint)) std::erase_if(outline, isPoint);
  return outline;
}

bool QORAnnExpDistMinMax::IsOverFace(int element, const QORMathPoint2D& point) const {
  if (!IsFace(element)) return false;
  const QORAnnAnnotable& face = *elements_[element].annotable;
  QORListValQORBaseUnknown_var pieces;
  for (int i = 1; i <= face.GetGeomListSize(); ++i) {
    QORBaseUnknown_var piece;
    face.GetGeometry(piece, i);
    pieces.Append(piece);
  }
  const QORMathPlane plane = face.IntoElement(plane_);
  const QORMathDirection along = plane.GetNormal();
  return QORAnnPXMServices::ProjectPointOnFaces(plane.EvalPoint(point.x, point.y), pieces, &along) != S_FALSE;
}

HRESULT QORAnnExpDistMinMax::DispatchDimCase() {
  if (measuringMode_ != DrwDimProjectedMeasure) return E_FAIL;
  const Outline outline = ListOutline(0), otherOutline = ListOutline(1);
  QORMathPoint2D nearest[2];
  double best = GetAnnTolerance(AnnInfinity);
  for (const auto& own : outline)
    for (const auto& other : otherOutline) {
      QORMathPoint2D points[2];
      double distance = 0;
      if (FAILED(own->GetMinDistance(*other, points[0], points[1], distance)) || distance >= best) continue;
      best = distance;
      std::copy(points, points + 2, nearest);
    }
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

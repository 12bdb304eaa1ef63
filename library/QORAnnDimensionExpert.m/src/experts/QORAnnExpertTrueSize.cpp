// Measuring in true size: the plane in which the elements have it, and how a view shows what was measured there.
#include <cmath>

#include "host/drawing/generated.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnGeomServices.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

// The point of the other plane that lies over or under it, for an eye on the first plane's normal.
std::optional<QORMathPoint2D> Carry(const QORMathPoint2D& point, const QORMathPlane& from, const QORMathPlane& to) {
  QORMathPoint2D carried;
  double along;
  const QORMathLine sight(from.EvalPoint(point.x, point.y), from.GetNormal());
  if (!to.Intersect(sight, carried.x, carried.y, along, QORGetDefaultTolerance().intersection)) return {};
  return carried;
}

QORMathPoint2D Show(const QORMathPoint2D& point, const QORMathPlane& from, const QORMathPlane& view) {
  QORMathPoint2D projected;
  view.Project(from.EvalPoint(point.x, point.y), projected.x, projected.y);
  return projected;
}

}  // namespace

HRESULT QORAnnExpert::FormatPicks(QORDrwDimType type, QORDrwDimMeasuringMode mode,
                                  const std::vector<QORAnnSelection*>& picks) {
  std::optional<QORMathPlane> trueSizePlane;
  if (mode == DrwDimTrueDimMeasure) {
    QORMathPlane view, plane;
    picks[0]->GetViewPlane(view);
    const HRESULT result = FindTrueSizePlane(view, {picks.begin(), picks.end()}, picks[0]->GetAnnConfig(), plane);
    if (FAILED(result)) return result;
    trueSizePlane = result == S_OK ? plane : view;
  }
  for (QORAnnSelection* const pick : picks)
    if (const auto onItem = dynamic_cast<QORAnn3D2DSelection*>(pick))
      onItem->FormatFor(type, mode, trueSizePlane ? &*trueSizePlane : nullptr);
  if (type != DrwDimChamfer) return S_OK;
  for (std::size_t i = 1; i < picks.size(); ++i)
    if (const auto edge = dynamic_cast<QORAnn3D2DSelection*>(picks[i])) edge->TakeEdgeThatMeets(*picks[0]);
  return S_OK;
}

HRESULT QORAnnExpert::FindTrueSizePlane(const QORMathPlane& viewPlane, const std::vector<QORAnnAnnotable*>& elements,
                                        const QORAnnConfiguration& configuration, QORMathPlane& plane) {
  const std::size_t count = elements.size();
  if (count < 1 || count > 2) return E_FAIL;
  QORBaseUnknown_var measured[2];
  QORMathTransformation places[2];
  bool isAnyItem = false;
  for (std::size_t i = 0; i < count; ++i) {
    const auto selection = dynamic_cast<const QORAnnSelection*>(elements[i]);
    if (QORIDrawItem_var item; selection && SUCCEEDED(selection->GetDrawItem(item))) {
      measured[i] = item;
      isAnyItem = true;
    } else {
      elements[i]->GetGeometry(measured[i]);
      elements[i]->GetAssemblyTransfo(places[i]);
      if (QORMathTransformation unfolding; SUCCEEDED(elements[i]->GetAlignedTransfo(unfolding)))
        places[i] = unfolding * places[i];
    }
  }
  if (count == 1) return QORAnnGeomServices::GetRefPlane(viewPlane, measured[0], &places[0], configuration, plane);
  return isAnyItem ? QORAnnGeomServices::GetRefPlane(viewPlane, measured[0], measured[1], configuration, plane)
                   : QORAnnGeomServices::GetRefPlane(viewPlane, measured[0], &places[0], measured[1], &places[1],
                                                     configuration, plane);
}

// From here on everything that was given as the view shows it counts in the plane of the true size.
HRESULT QORAnnExpert::SetTrueSizePlane(const QORMathPlane* plane) {
  for (int i = 0; i < count_; ++i) {
    if (AnnMissing(elements_[i].annotable)) return E_UNEXPECTED;
    QORAnnType type;
    elements_[i].annotable->GetType(type, 1);
    if (type != Type3D) return RefuseElement(i, "is drawn: only what a part shows has another size than that");
  }
  QORMathPlane found;
  if (!plane) {
    std::vector<QORAnnAnnotable*> elements;
    for (int i = 0; i < count_; ++i) elements.push_back(elements_[i].annotable.get());
    const HRESULT result = FindTrueSizePlane(viewPlane_, elements, configuration_, found);
    const bool isFlattened = result == S_FALSE && description_.GetMode() == DrwDimLengthCurvilinear;
    if (result != S_OK && !isFlattened) return E_FAIL;
    plane = isFlattened ? &viewPlane_ : &found;
  }
  if (placing_.point) {
    const auto carried = Carry(*placing_.point, viewPlane_, *plane);
    if (!carried) return E_FAIL;
    placing_.point = carried;
  }
  for (QORAnnMeasured& element : elements_) {
    if (!element.annotable) continue;
    element.annotable->SetTrueDimPlane(*plane);
    if (element.pick) element.pick = Carry(*element.pick, viewPlane_, *plane).value_or(*element.pick);
  }
  plane_ = *plane;
  return S_OK;
}

// Who picks an axis picks an outline beside it. Where the plane is seen aslant, that carries the pick far along the
// line, even beyond its ends: what counts is the place on the line that the view shows next to the pick.
void QORAnnExpert::MovePickOntoLine(QORAnnMeasured& element) const {
  if (!element.pick || !element.GetLine()) return;
  const QORMathLine2D line = element.GetLine()->AsLine();
  const QORMathPoint2D start = Show(line.EvalPoint(0), plane_, viewPlane_);
  const QORMathVector2D way = Show(line.EvalPoint(1), plane_, viewPlane_) - start;
  if (way.Norm() >= tolerance)
    element.pick = line.EvalPoint((Show(*element.pick, plane_, viewPlane_) - start) * way / (way * way));
}

// A dimension that was measured in true size is drawn as the view shows it. Its value stays.
HRESULT QORAnnExpert::Project() {
  if (!IsTrueSize() || representationMode_ != DrwDimTrueDimRep) return S_OK;
  const QORDrwDimType type = description_.GetMode();
  const QORMathVector normal = plane_.GetNormal(), viewNormal = viewPlane_.GetNormal();
  if (std::abs(normal * viewNormal) < tolerance && type != DrwDimLengthCurvilinear) return E_FAIL;

  const auto project = [this](const QORMathPoint2D& point) { return Show(point, plane_, viewPlane_); };
  // The arc of an angle would become an ellipse. The circle that is drawn instead passes through the place that was
  // given, or else through what shows of the arc's middle.
  double radius = 0;
  if (type == DrwDimAngle) {
    const QORMathPoint2D centre = description_.PtLDCC(), start = description_.Pt1LDC();
    const QORMathPoint2D shownStart = project(start), shownEnd = project(description_.Pt2LDC());
    QORMathPoint2D place = start;
    if (placing_.point)
      place = *placing_.point;
    else if (const auto middle = Carry(shownStart + (shownEnd - shownStart) / 2, viewPlane_, plane_))
      place = centre + start.DistanceTo(centre) * QORMathDirection2D(*middle - centre);
    radius = project(centre).DistanceTo(project(place));
  }

  QORMathPoint2D points[7];
  description_.GetPoints(points[0], points[1], points[2], points[3], points[4], points[5], points[6]);
  for (QORMathPoint2D& point : points) point = project(point);
  if (type == DrwDimAngle)
    for (int end : {0, 1}) points[end] = points[2] + radius * QORMathDirection2D(points[end] - points[2]);
  description_.SetPoints(points[0], points[1], points[2], points[3], points[4], points[5], points[6]);

  const bool isTilted = Cross(normal, viewNormal).Norm() > 10 * tolerance;
  if (isTilted && (type == DrwDimRadius || type == DrwDimDiameter))
    description_.extLine1 = description_.extLine2 = LegacyHidden;
  return S_OK;
}

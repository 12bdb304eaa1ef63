// The edit commands of a sketch, and what goes along with an element that moves.
#include "host/drawing/edit.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/records.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/tie_on_curve.h"
#include "host/drawing/visualization.h"
#include "host/sketch/mirrored_angles.h"
#include "interfaces/connector.h"

namespace {

// Takes the point elements along.
HRESULT Store(const QORBaseUnknown_var& element, const std::vector<double>& data) {
  const QORFields fields(element);
  if (const HRESULT result = fields.SetReals("Data", data); FAILED(result)) return result;
  const auto carry = [&fields](const char* name, const double* xy) {
    if (const QORBaseUnknown_var point = fields.GetObject(name)) QORFields(point).SetReals("Data", {xy[0], xy[1]});
  };
  double ends[4];
  const IDMCurve2D_var curve = element;
  if (curve && SUCCEEDED(curve->GetEndPoints(ends, ends + 2))) {
    carry("StartPoint", ends);
    carry("EndPoint", ends + 2);
  }
  if (data.size() >= 2) carry("Center", data.data());
  return S_OK;
}

HRESULT Edit(const QORBaseUnknown_var& element, const std::vector<double>& data) {
  const HRESULT result = Store(element, data);
  return FAILED(result) ? result : QORDfsVisuEventsToolbox::DispatchModify(element);
}

// Whether a line from start to end is drawn anew from its other end. Its end that stays tells it from one that has
// turned.
bool RunsBack(const QORMathPoint2D& start, const QORMathPoint2D& end, const QORMathPoint2D& first,
              const QORMathPoint2D& last) {
  const double tolerance = GetDrwTolerance(DrwLength);
  return (first.DistanceTo(end) < tolerance && last.DistanceTo(start) < last.DistanceTo(end)) ||
         (last.DistanceTo(start) < tolerance && first.DistanceTo(end) < first.DistanceTo(start));
}

}  // namespace

HRESULT QORSketchServices::SetLine(const QORBaseUnknown_var& line, const double p1[2], const double p2[2]) {
  if (!line || !line->IsAKindOf("2DLine") || !p1 || !p2) return E_INVALIDARG;
  const QORMathPoint2D first(p1), last(p2);
  if (first == last) return E_INVALIDARG;
  const std::vector<double> data = QORDataOf(line);
  if (RunsBack(QORPointOf(data, 0), QORPointOf(data, 1), first, last)) std::swap(p1, p2);
  return Edit(line, {p1[0], p1[1], p2[0], p2[1]});
}

std::vector<double> QORTransformElementData(const QORBaseUnknown& element, std::vector<double> data,
                                            const QORMathTransformation2D& t) {
  const auto movePoint = [&](std::size_t i) { (t * QORPointOf(data, i)).GetCoord(&data[2 * i]); };
  const auto turn = [&](std::size_t i) { (t * QORMathVector2D(&data[2 * i])).GetCoord(&data[2 * i]); };
  // Mirrored, an arc begins where it has ended.
  const auto turnArc = [&data, isMirrored = t.GetMatrix().GetDeterminant() < 0](std::size_t i, double radians) {
    const double start = data[i], end = data[i + 1];
    data[i] = radians + (isMirrored ? -end : start);
    data[i + 1] = radians + (isMirrored ? -start : end);
  };
  if (element.IsAKindOf("2DCircle") && data.size() >= 5) {
    const QORMathVector2D axis = t * QORMathVector2D(1, 0);
    movePoint(0);
    data[2] *= axis.Norm();
    turnArc(3, QORMathVector2D(1, 0).GetAngleTo(axis));
  } else if ((element.IsAKindOf("2DEllipse") || element.IsAKindOf("2DAxis_HDirection") ||
              element.IsAKindOf("2DAxis_VDirection")) &&
             data.size() >= 4) {
    movePoint(0);
    turn(1);
    if (data.size() >= 7) turnArc(5, 0);  // counted from its axis
  } else {
    for (std::size_t i = 0; 2 * i + 1 < data.size(); ++i) movePoint(i);
  }
  return data;
}

bool QORIsDrawnElement(const QORBaseUnknown_var& element) {
  const auto is = [&element](const char* type) { return element->IsAKindOf(type); };
  return element && is("SketchElement") && !is("2DAxis_Origin") && !is("2DAxis_HDirection") && !is("2DAxis_VDirection");
}
bool QORIsFreeElement(const QORBaseUnknown_var& element) {
  return QORIsDrawnElement(element) && !QORFields(element).GetInt("Fixed");
}

namespace {

bool IsRound(const QORBaseUnknown_var& element) {
  return element->IsAKindOf("2DCircle") || element->IsAKindOf("2DEllipse");
}

// All directions grow alike, so that circles stay circles.
bool KeepsShapes(const QORMath2x2Matrix& matrix) {
  const QORMathVector2D right = matrix * QORMathVector2D(1, 0), up = matrix * QORMathVector2D(0, 1);
  const double turned = matrix.GetDeterminant() < 0 ? -1 : 1;
  return right.Norm() > 0 && (up - turned * Turned(right)).Norm() <= GetDrwTolerance(DrwAngular) * right.Norm();
}

// Mirrored, a circle or an ellipse begins where it has ended. What is joined to them stays at its place.
void ExchangeEnds(const QORBaseUnknown_var& curve) {
  const QORFields fields(curve);
  const QORBaseUnknown_var start = fields.GetObject("StartPoint"), end = fields.GetObject("EndPoint");
  if (start || end) {
    fields.SetObject("StartPoint", end);
    fields.SetObject("EndPoint", start);
  }
}

// The points that stand on a curve. They go along with it, also where that has another course now, as a spline has once
// it was stretched, or begins elsewhere.
class PointsOn {
 public:
  explicit PointsOn(const QORBaseUnknown_var& curve) : curve_(curve) {
    for (const QORFeature::Pointer& pointer : QORFeature::Pointing(curve))
      if (QORMathPoint2D place; QORI2DPointOnCurve_var(pointer.holder) && GetPlace(pointer.holder, place))
        points_.emplace_back(pointer.holder, place);
  }
  void Carry(const QORMathTransformation2D& motion) const {
    for (const auto& [point, before] : points_) {
      QORMathPoint2D place, wanted = motion * before;
      double param, start, end;
      if (GetPlace(point, place) && place.DistanceTo(wanted) > GetDrwTolerance(DrwLength) &&
          SUCCEEDED(curve_->GetParamAtPoint(1, &wanted.x, nullptr, nullptr, &param, nullptr)) &&
          SUCCEEDED(curve_->GetParamExtents(&start, &end)))
        QORFields(point).SetReal("Ratio", (param - start) / (end - start));
    }
  }

 private:
  static bool GetPlace(const IDMPoint2D_var& point, QORMathPoint2D& place) {
    return SUCCEEDED(point->GetPointData(&place.x));
  }

  const IDMCurve2D_var curve_;
  std::vector<std::pair<QORBaseUnknown_var, QORMathPoint2D>> points_;
};

// Also through connectors that lead to it. One in a section only knows the line of the profile that cuts there.
std::vector<QORIDrwAssociativePosition_var> ListTies(const QORBaseUnknown_var& curve) {
  std::vector<QORIDrwAssociativePosition_var> ties;
  std::vector<QORFeature::Pointer> pointing = QORFeature::Pointing(curve);
  for (std::size_t i = 0; i < pointing.size(); ++i) {
    const QORBaseUnknown_var holder = pointing[i].holder;
    if (QORIDrwConnector_var(holder) && QORResolveElement(holder) == curve)
      std::ranges::copy(QORFeature::Pointing(holder), std::back_inserter(pointing));
    if (const QORIDrwAssociativePosition_var tie = holder) ties.push_back(tie);
  }
  return ties;
}

// The point elements of a curve that is moved. Who measures from them hears of it, but nobody solves the sketch: the
// next curve may still have to move. Of several that share a point, the first one takes it along. One that was torn off
// from the others only fetches it.
class CarriedPoints {
 public:
  explicit CarriedPoints(const QORBaseUnknown_var& curve) : sketch_(QORISketchElement_var(curve)->GetSketch()) {
    for (const char* name : {"StartPoint", "EndPoint", "Center"})
      if (const QORBaseUnknown_var point = QORFields(curve).GetObject(name))
        points_.emplace_back(point, QORPointOf(QORDataOf(point), 0));
  }
  void Tell(const QORMathTransformation2D& motion) const {
    const bool isOurs = sketch_ && !sketch_->IsEvaluating();
    if (isOurs) sketch_->BeginEvaluate();
    for (const auto& [point, before] : points_) {
      const QORMathPoint2D now = QORPointOf(QORDataOf(point), 0);
      const bool hasMoved = now.DistanceTo(before) > GetDrwTolerance(DrwLength),
                 isItsMotion = now.DistanceTo(motion * before) < GetDrwTolerance(DrwLength);
      if (hasMoved && isItsMotion) QORDfsVisuEventsToolbox::DispatchMotion(point, motion);
    }
    if (isOurs) sketch_->EndEvaluate();
  }

 private:
  const QORISketchEditor_var sketch_;
  std::vector<std::pair<QORBaseUnknown_var, QORMathPoint2D>> points_;
};

// The end of a curve, or its centre.
bool IsPointOfCurve(const QORBaseUnknown_var& element) {
  const auto isCurve = [](const QORFeature::Pointer& pointer) { return bool(IDMCurve2D_var(pointer.holder)); };
  return IDMPoint2D_var(element) && std::ranges::any_of(QORFeature::Pointing(element), isCurve);
}

}  // namespace

bool QORRunsAgainstItsImage(const QORBaseUnknown_var& element) {
  return element && IsRound(element) && QORFields(element).GetInt("IsMirrored");
}

void QORFollowBend(const QORBaseUnknown_var& curve, const std::vector<double>& before) {
  const std::vector<double> now = QORDataOf(curve);
  const bool isArc = IsRound(curve);
  if (isArc && (now[3] == before[3] || now[4] == before[4])) return;  // it only gets longer or shorter
  // From point to point: a closed one has both ends at one place.
  const auto getLength = [](const std::vector<double>& spline) {
    double length = 0;
    for (std::size_t i = 1; i < spline.size() / 2; ++i)
      length += QORPointOf(spline, i - 1).DistanceTo(QORPointOf(spline, i));
    return length;
  };
  for (const QORIDrwAssociativePosition_var& each : ListTies(curve)) {
    QORTieRecord tie(each);
    if (tie.countsFrom != QORTieRecord::Origin) continue;  // it goes along with the end
    if (isArc) {
      tie.parameter = QORFindOnDrawnArc(tie.parameter, before, now);
    } else {
      tie.parameter *= getLength(now) / getLength(before);
      tie.known = {};  // it wasn't trimmed
    }
    tie.Store();
  }
}

HRESULT QORSketchServices::Transform(const QORBaseUnknown_var& element, const QORMathTransformation2D& t) {
  if (!element || !element->IsAKindOf("SketchElement")) return E_INVALIDARG;
  if (IsRound(element) && !KeepsShapes(t.GetMatrix())) return E_INVALIDARG;
  // Of a selection that has both, the curve has taken it along, or will.
  if (IsPointOfCurve(element)) return S_FALSE;
  // What is tied to a curve stays at its place of it, and on its side. A point has neither.
  std::vector<std::pair<QORIDrwAssociativePosition_var, QORMathPoint2D>> places;
  if (IDMCurve2D_var(element))
    for (const QORIDrwAssociativePosition_var& tie : ListTies(element))
      if (SUCCEEDED(tie->Reevaluate())) places.emplace_back(tie, tie->GetPoint());

  const CarriedPoints points(element);
  const PointsOn pointsOn(element);
  const bool isMirror = t.GetMatrix().GetDeterminant() < 0;
  if (isMirror && IsRound(element)) ExchangeEnds(element);
  const HRESULT result = Store(element, QORTransformElementData(*element, QORDataOf(element), t));
  if (FAILED(result)) return result;
  if (const QORFields fields(element); isMirror) fields.SetInt("IsMirrored", !fields.GetInt("IsMirrored"));
  pointsOn.Carry(t);
  for (const auto& [tie, place] : places) tie->SetPoint(t * place, tie->GetPlacementFlag());
  if (isMirror) QORMirrorAngles(element);  // before anybody measures them anew
  points.Tell(t);
  return QORDfsVisuEventsToolbox::DispatchMotion(element, t);
}

HRESULT QORSketchServices::SetFixed(const QORBaseUnknown_var& element, int fixed) {
  if (!element || !element->IsAKindOf("SketchElement")) return E_INVALIDARG;
  QORFields(element).SetInt("Fixed", fixed);
  return QORDfsVisuEventsToolbox::DispatchModify(element);
}

HRESULT QORSketchServices::AddPoints(const QORBaseUnknown_var& curve) {
  const IDMCurve2D_var shape = curve;
  const QORISketchElement_var member = curve;
  const QORI2DWFFactory_var sketch = member ? member->GetSketch() : QORISketch_var();
  if (!shape || !sketch) return E_INVALIDARG;
  const QORFields fields(curve);
  const auto add = [&](const char* name, const QORMathPoint2D& place) {
    if (fields.GetObject(name)) return;
    const QORISpecObject_var point = sketch->CreatePoint(&place.x);
    fields.SetObject(name, point);
  };
  QORMathPoint2D ends[2];
  if (SUCCEEDED(shape->GetEndPoints(&ends[0].x, &ends[1].x)) &&
      ends[0].DistanceTo(ends[1]) > GetDrwTolerance(DrwLength)) {
    add("StartPoint", ends[0]);
    add("EndPoint", ends[1]);
  }
  if (IsRound(curve)) add("Center", QORPointOf(QORDataOf(curve), 0));
  return S_OK;
}

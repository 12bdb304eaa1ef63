// The 2D elements of a sketch. All values sit in the attribute "Data":
//   point          x, y
//   line           start, end
//   axis           point, direction
//   circle         centre, radius, start and end angle
//   ellipse        centre, major axis, ratio, start and end angle
//   spline         its points
#include "host/drawing/elements_2d.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/curve_operations.h"
#include "host/drawing/drawing.h"
#include "host/drawing/edit.h"
#include "host/drawing/records.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/support.h"
#include "host/drawing/tie_record.h"
#include "host/drawing/view.h"
#include "host/drawing/view_data.h"
#include "host/drawing/visualization.h"
#include "host/features/fields.h"
#include "host/math/finite.h"
#include "host/sketch/mirrored_angles.h"
#include "host/sketch/solve.h"
#include "interfaces/connector.h"

namespace {

using Data = std::vector<double>;

Data GetData(const QORBaseUnknown* element) { return QORFields(element).GetReals("Data"); }

QORMathPoint2D PointOf(const Data& data, std::size_t i) {  // the i-th pair of numbers
  return data.size() >= 2 * i + 2 ? QORMathPoint2D(&data[2 * i]) : QORMathPoint2D();
}

QORPCurve_var MakeShape(const QORBaseUnknown& element, const Data& data) {
  const auto is = [&element, &data](const char* type, std::size_t size) {
    return data.size() >= size && element.IsAKindOf(type);
  };
  if (is("2DLine", 4) || is("DrwAxisLine", 4) || is("DrwCenterLine", 4))
    return QORLooseCurves::Line(PointOf(data, 0), PointOf(data, 1));
  if (is("2DAxis_HDirection", 4) || is("2DAxis_VDirection", 4))
    return QORLooseCurves::Axis(PointOf(data, 0), QORMathVector2D(&data[2]));
  if (is("2DCircle", 5)) return QORLooseCurves::Circle(PointOf(data, 0), data[2], data[3], data[4]);
  if (is("2DEllipse", 7))
    return QORLooseCurves::Ellipse(PointOf(data, 0), QORMathVector2D(&data[2]), data[4], data[5], data[6]);
  if (is("QORDys2DSpline", 4)) {
    std::vector<QORMathPoint2D> points;
    for (std::size_t i = 0; 2 * i + 1 < data.size(); ++i) points.push_back(PointOf(data, i));
    return QORLooseCurves::Spline(points);
  }
  return nullptr;
}

QORISketch_var SketchOf(const QORBaseUnknown* element) {
  const QORFeature* record = QORFeature::Of(element);
  while ((record = record ? record->GetFather() : nullptr))
    if (const QORISketch_var sketch = record) return sketch;
  return nullptr;
}

}  // namespace

// ---- What all elements answer

class QORSketchElementExt : public QORImplements<QORISketchElement> {
  QOR_CLASS(QORSketchElementExt, QORBaseUnknown, QORCodeExtension, "SketchElement")
 public:
  QORISketch_var GetSketch() override { return SketchOf(this); }
};
QOR_TIE(QORSketchElementExt, QORISketchElement)

#define QOR_DRAWN_LINES "DrwAxisLine", "DrwCenterLine"

class QORElementInSpace : public QORImplements<QORI2DEquivalentGeometry> {
  QOR_CLASS(QORElementInSpace, QORBaseUnknown, QORDataExtension, "SketchElement", QOR_DRAWN_LINES)
 public:
  HRESULT BuildGeometry(const QORGeoFactory_var& factory, QORGeometry_var& geometry, unsigned char& created) override {
    if (!factory) return E_INVALIDARG;
    const QORISpecObject_var feature = GetImpl();
    const QORIDrwAccessContainer_var drawing = feature->GetFeatContainer();
    const bool isOwn = drawing && drawing->GetGeoFactory() == factory;
    const QORMathPlane plane = isOwn ? QORPlaneOfView(QORIDrwEltInView_var(feature)->GetParentView()) : QORMathPlane();
    Data data = GetData(this);
    const IDMPoint2D_var point = feature;
    if (point) {  // one on a curve has its place from there
      data.resize(2);
      if (FAILED(point->GetPointData(data.data()))) return E_FAIL;
    }
    created = !built_ || built_->IsNull() || built_->GetFactory() != factory || builtFrom_ != data || builtOn_ != plane;
    if (created) {
      const QORGeometry_var made = point ? QORGeometry_var(factory->CreatePoint(plane.EvalPoint(data[0], data[1])))
                                         : MakeCurve(factory, plane, data);
      if (!made) return E_FAIL;
      if (isOwn && built_ && built_->GetFactory() == factory) {  // else the drawing collects more with each edit
        if (const QORPCurve_var curve = built_) factory->Remove(curve->GetSupport());
        factory->Remove(built_);
      }
      built_ = made;
      builtFrom_ = data;
      builtOn_ = plane;
    }
    geometry = built_;
    return S_OK;
  }

 private:
  QORGeometry_var MakeCurve(const QORGeoFactory_var& factory, const QORMathPlane& plane, const Data& data) const {
    const QORPCurve_var shape = MakeShape(*GetImpl(), data);
    const QORPCurve_var curve = shape ? QORCloneManager::Copy(shape, factory) : QORGeometry_var();
    if (curve) curve->SetSupport(factory->CreatePlane(plane));
    return curve;
  }

  QORGeometry_var built_;
  Data builtFrom_;
  QORMathPlane builtOn_;
};
QOR_TIE(QORElementInSpace, QORI2DEquivalentGeometry)

class QORElementAsReference : public QORImplements<QORIDrwMarkupable> {
  QOR_CLASS(QORElementAsReference, QORBaseUnknown, QORCodeExtension, "SketchElement", QOR_DRAWN_LINES, "QORDrwItem",
            "LooseItemCurve", "LooseItemPoint")
 public:
  // Ends, centre or position.
  HRESULT GetPoints(int index, QORListPtrQORMathPoint2D& points) override {
    std::vector<QORMathPoint2D> all;
    double ends[4];
    if (const IDMPoint2D_var point = GetImpl(); point && SUCCEEDED(point->GetPointData(ends))) all.emplace_back(ends);
    const IDMCurve2D_var curve = GetImpl();
    if (curve && SUCCEEDED(curve->GetEndPoints(ends, ends + 2)) &&
        QORMathPoint2D(ends).DistanceTo(QORMathPoint2D(ends + 2)) > GetDrwTolerance(DrwLength))
      all.insert(all.end(), {QORMathPoint2D(ends), QORMathPoint2D(ends + 2)});
    double radius;
    if (const IDMCircle2D_var circle = GetImpl(); circle && SUCCEEDED(circle->GetCircleData(ends, &radius)))
      all.emplace_back(ends);
    QORMathPoint2D centre;
    QORMathVector2D majorAxis;
    if (QORGetEllipse(GetImpl(), centre, majorAxis, radius)) all.push_back(centre);
    for (std::size_t i = 0; i < all.size(); ++i)
      if (index == -1 || index == static_cast<int>(i)) points.Append(new QORMathPoint2D(all[i]));
    return S_OK;
  }
  HRESULT LocalToDrawing(double x, double y, const QORMathPoint2D& base, double, double, QORAssPositioningBehavior,
                         QORAssProjectingMode, QORMathPoint2D& point) override {
    const QORSupport support(GetImpl());
    const QORMathDirection2D along = support ? support.GetTangent(support.GetParam(base)) : QORMathDirection2D();
    point = base + x * along + y * Turned(along);
    return S_OK;
  }
  int GetTangentDirections(const QORMathPoint2D& point, double parameter, QORAssProjectingMode mode, int&,
                           QORListPtrQORMathPoint2D& points, QORListPtrQORMathDirection2D& directions) override {
    const QORSupport support(GetImpl());
    if (!support) return 0;
    const QORMathDirection2D tangent = support.GetTangent(parameter);
    points.Append(new QORMathPoint2D(point));
    directions.Append(new QORMathDirection2D(mode == AssMode1 ? -tangent : QORMathVector2D(tangent)));
    return 1;
  }
};
QOR_TIE(QORElementAsReference, QORIDrwMarkupable)

#define QOR_SKETCH_CURVES "2DLine", "2DCircle", "2DEllipse", "QORDys2DSpline"
#define QOR_SKETCH_AXES "2DAxis_HDirection", "2DAxis_VDirection"

class QORSketchGeometryExt : public QORImplements<QORI2DWFGeometry> {
  QOR_CLASS(QORSketchGeometryExt, QORBaseUnknown, QORCodeExtension, QOR_SKETCH_CURVES, QOR_SKETCH_AXES, "2DPoint",
            "2DAxis_Origin")
 public:
  QORISketch_var GetSketch() override { return SketchOf(this); }
};
QOR_TIE(QORSketchGeometryExt, QORI2DWFGeometry)

// ---- Points

class QORSketchPoint : public QORImplements<IDMPoint2D, QORI2DPoint> {
  QOR_CLASS(QORSketchPoint, QORBaseUnknown, QORCodeExtension, "2DPoint", "2DAxis_Origin")
 public:
  HRESULT GetPointData(double* xy) override {
    const Data data = GetData(this);
    if (!xy) return E_INVALIDARG;
    if (data.size() < 2) return E_FAIL;
    PointOf(data, 0).GetCoord(xy);
    return S_OK;
  }
};
QOR_TIE(QORSketchPoint, IDMPoint2D, QORI2DPoint)

class QORSketchPointOnCurve : public QORImplements<IDMPoint2D, QORI2DPointOnCurve> {
  QOR_CLASS(QORSketchPointOnCurve, QORBaseUnknown, QORCodeExtension, "2DPointOnCurve")
 public:
  HRESULT GetCurve(QORBaseUnknown_var& curve) override {
    curve = QORFields(this).GetObject("Curve");
    return curve ? S_OK : E_FAIL;
  }
  HRESULT GetRatio(double& ratio) override {
    if (!QORFields(this).GetObject("Curve") || !QORFields(this).IsValued("Ratio")) return E_FAIL;
    ratio = QORFields(this).GetReal("Ratio");
    return S_OK;
  }
  HRESULT SetOffset(double offset) override { return offset == 0 ? S_OK : E_NOTIMPL; }
  HRESULT GetPointData(double* xy) override {
    if (!xy) return E_INVALIDARG;
    const IDMCurve2D_var curve = QORFields(this).GetObject("Curve");
    double ratio, start, end;
    if (!curve || FAILED(GetRatio(ratio)) || FAILED(curve->GetParamExtents(&start, &end))) return E_FAIL;
    double param = start + ratio * (end - start);
    return curve->GetPointAtParam(1, &param, xy);
  }
};
QOR_TIE(QORSketchPointOnCurve, IDMPoint2D, QORI2DPointOnCurve)

QORBaseUnknown_var QORGetCurveOf(const QORBaseUnknown_var& element) {
  const QORI2DPointOnCurve_var point = element;
  QORBaseUnknown_var curve;
  if (!point) return element;
  point->GetCurve(curve);
  return curve;
}

// ---- Curves

// Keeps the shape for as long as the data stay the same.
class QORSketchCurveBase : public QORCurveOperations {
 protected:
  QORPCurve_var GetShape() override {
    Data data = GetData(this);
    if (!shape_ || data != madeFrom_) {
      shape_ = MakeShape(*GetImpl(), data);
      madeFrom_ = std::move(data);
    }
    return shape_;
  }

 private:
  QORPCurve_var shape_;
  Data madeFrom_;
};

class QORSketchCurve : public QORSketchCurveBase, public QORImplements<QORI2DCurve> {
  QOR_CLASS(QORSketchCurve, QORBaseUnknown, QORDataExtension, QOR_SKETCH_CURVES, QOR_DRAWN_LINES)
 public:
  int IsClosed() override {
    const QORPCurve_var shape = GetShape();
    return shape && shape->IsClosed();
  }
  int GetOrientation() override { return 0; }
  void GetStartPoint(double xy[2]) override { GetEnd(xy, 0); }
  void GetEndPoint(double xy[2]) override { GetEnd(xy, 1); }
  QORBaseUnknown_var GetStartElement() override { return QORFields(this).GetObject("StartPoint"); }
  QORBaseUnknown_var GetEndElement() override { return QORFields(this).GetObject("EndPoint"); }

 private:
  void GetEnd(double xy[2], int i) {
    double ends[4] = {};
    GetEndPoints(ends, ends + 2);
    QORMathPoint2D(ends + 2 * i).GetCoord(xy);
  }
};
QOR_TIE(QORSketchCurve, IDMCurve2D, QORI2DCurve)

class QORSketchLine : public QORImplements<IDMLine2D, QORI2DLine> {
  QOR_CLASS(QORSketchLine, QORBaseUnknown, QORCodeExtension, "2DLine", QOR_DRAWN_LINES)
 public:
  HRESULT GetLineData(double* origin, double* unitDirection) override {
    const Data data = GetData(this);
    if (!origin || !unitDirection) return E_INVALIDARG;
    if (data.size() < 4) return E_FAIL;
    PointOf(data, 0).GetCoord(origin);
    QORMathDirection2D(PointOf(data, 1) - PointOf(data, 0)).GetCoord(unitDirection);
    return S_OK;
  }
  void GetStartPoint(double xy[2]) override { PointOf(GetData(this), 0).GetCoord(xy); }
  void GetEndPoint(double xy[2]) override { PointOf(GetData(this), 1).GetCoord(xy); }
};
QOR_TIE(QORSketchLine, IDMLine2D, QORI2DLine)

class QORSketchAxis : public QORSketchCurveBase, public QORImplements<IDMLine2D, QORI2DDirection> {
  QOR_CLASS(QORSketchAxis, QORBaseUnknown, QORDataExtension, QOR_SKETCH_AXES)
 public:
  HRESULT GetLineData(double* origin, double* unitDirection) override {
    return origin && unitDirection ? GetPointAndDirection(origin, unitDirection) : E_INVALIDARG;
  }
  HRESULT GetPointAndDirection(double point[2], double direction[2]) override {
    const Data data = GetData(this);
    if (data.size() < 4) return E_FAIL;
    PointOf(data, 0).GetCoord(point);
    QORMathDirection2D(data[2], data[3]).GetCoord(direction);
    return S_OK;
  }
};
QOR_TIE(QORSketchAxis, IDMCurve2D, IDMLine2D, QORI2DDirection)

class QORSketchCircle : public QORImplements<IDMCircle2D, QORI2DCircle> {
  QOR_CLASS(QORSketchCircle, QORBaseUnknown, QORCodeExtension, "2DCircle")
 public:
  HRESULT GetCircleData(double* centre, double* radius) override {
    const Data data = GetData(this);
    if (!centre || !radius) return E_INVALIDARG;
    if (data.size() < 5) return E_FAIL;
    PointOf(data, 0).GetCoord(centre);
    *radius = data[2];
    return S_OK;
  }
  void GetCenter(double xy[2]) override { PointOf(GetData(this), 0).GetCoord(xy); }
  double GetRadius() override { return Value(2); }
  double GetStartAngle() override { return Value(3); }
  double GetEndAngle() override { return Value(4); }
  QORBaseUnknown_var GetCenterElement(int) override { return QORFields(this).GetObject("Center"); }

 private:
  double Value(std::size_t i) const {
    const Data data = GetData(this);
    return i < data.size() ? data[i] : 0;
  }
};
QOR_TIE(QORSketchCircle, IDMCircle2D, QORI2DCircle)

class QORSketchEllipse : public QORImplements<IDMEllipse2D, QORI2DEllipse> {
  QOR_CLASS(QORSketchEllipse, QORBaseUnknown, QORCodeExtension, "2DEllipse")
 public:
  HRESULT GetDefinition(double centre[2], double majorAxis[2], double* ratio) override {
    const Data data = GetData(this);
    if (data.size() < 5) return E_FAIL;
    PointOf(data, 0).GetCoord(centre);
    PointOf(data, 1).GetCoord(majorAxis);
    if (ratio) *ratio = data[4];
    return S_OK;
  }
  QORBaseUnknown_var GetCenterElement(int) override { return QORFields(this).GetObject("Center"); }
};
QOR_TIE(QORSketchEllipse, IDMEllipse2D, QORI2DEllipse)

// ---- The sketch

#define QOR_SKETCH_TYPES "View", "ViewZph", "DrwDetail", "DrwSectionProfile"

class QORSketchExt : public QORImplements<QORISketch> {
  QOR_CLASS(QORSketchExt, QORBaseUnknown, QORCodeExtension, QOR_SKETCH_TYPES)
 public:
  int GetState() override { return QORFields(this).GetInt("SketchState"); }
  HRESULT Open(int) override { return QORFields(this).SetInt("SketchState", 1); }
  HRESULT Close(int, int) override { return QORFields(this).SetInt("SketchState", 0); }
  HRESULT Recompute() override { return QORDriveConstraints(GetImpl()); }
  void GetAxis(QORMathPoint& origin, QORMathVector& h, QORMathVector& v) override {
    QORMathPlane plane;
    GetAbsolutePlane(plane);
    QORMathDirection first, second;
    plane.GetDirections(first, second);
    origin = plane.GetOrigin(), h = first, v = second;
  }
  void GetAbsolutePlane(QORMathPlane& plane) override {
    const QORIView_var view = GetImpl();
    plane = view ? QORPlaneOfView(view) : QORPlaneOfProfile(QORIDrwEltInView_var(GetImpl())->GetParentView());
  }
  void GetAxisSystem(QORBaseUnknown_var& origin, QORBaseUnknown_var& h, QORBaseUnknown_var& v) override {
    for (const QORBaseUnknown_var& child : QORFields(this).GetObjects("_FtrList")) {
      if (child->IsAKindOf("2DAxis_Origin")) origin = child;
      if (child->IsAKindOf("2DAxis_HDirection")) h = child;
      if (child->IsAKindOf("2DAxis_VDirection")) v = child;
    }
  }
};
QOR_TIE(QORSketchExt, QORISketch)

class QORSketchEditorExt : public QORImplements<QORISketchEditor> {
  QOR_CLASS(QORSketchEditorExt, QORBaseUnknown, QORDataExtension, "View", "ViewZph", "DrwDetail")
 public:
  int IsEvaluating() override { return isEvaluating_; }
  HRESULT BeginEvaluate(int) override {
    isEvaluating_ = true;
    return S_OK;
  }
  HRESULT Evaluate() override { return QORISketch_var(GetImpl())->Recompute(); }
  HRESULT EndEvaluate(int, int) override {
    isEvaluating_ = false;
    return S_OK;
  }
  HRESULT Update() override { return Evaluate(); }

 private:
  bool isEvaluating_ = false;
};
QOR_TIE(QORSketchEditorExt, QORISketchEditor)

class QORSketchReferencesExt : public QORImplements<QORISketchExternalReferences> {
  QOR_CLASS(QORSketchReferencesExt, QORBaseUnknown, QORCodeExtension, "View", "ViewZph", "DrwDetail")
 public:
  HRESULT Update() override { return S_OK; }
};
QOR_TIE(QORSketchReferencesExt, QORISketchExternalReferences)

class QORSketchFactory : public QORImplements<QORI2DWFFactory> {
  QOR_CLASS(QORSketchFactory, QORBaseUnknown, QORCodeExtension, QOR_SKETCH_TYPES)
 public:
  QORISpecObject_var CreateLine(const double p1[2], const double p2[2]) override {
    if (!p1 || !p2 || QORMathPoint2D(p1) == QORMathPoint2D(p2)) return nullptr;
    return Create("2DLine", {p1[0], p1[1], p2[0], p2[1]});
  }
  QORISpecObject_var CreateCircle(const double centre[2], double radius, double start, double end) override {
    if (!centre || radius <= 0) return nullptr;
    return Create("2DCircle", {centre[0], centre[1], radius, start, end});
  }
  QORISpecObject_var CreatePoint(const double xy[2]) override {
    return xy ? Create("2DPoint", {xy[0], xy[1]}) : QORISpecObject_var();
  }
  QORISpecObject_var CreateEllipse(const double centre[2], const double majorAxis[2], double ratio) override {
    if (!centre || !majorAxis || QORMathVector2D(majorAxis).Norm() == 0 || ratio <= 0) return nullptr;
    return Create("2DEllipse", {centre[0], centre[1], majorAxis[0], majorAxis[1], ratio, 0, 0});
  }
  QORISpecObject_var CreateSpline(int count, const double* xy) override {
    return xy && count >= 2 ? Create("QORDys2DSpline", Data(xy, xy + 2 * count)) : QORISpecObject_var();
  }
  QORISpecObject_var CreatePointOnCurve(const QORBaseUnknown_var& curve, const double xy[2]) override {
    if (!xy || !AreFinite(xy[0], xy[1])) return nullptr;
    const IDMCurve2D_var shape = curve;
    double point[2] = {xy[0], xy[1]};
    double param;
    if (!shape || FAILED(shape->GetParamAtPoint(1, point, nullptr, nullptr, &param, nullptr))) return nullptr;
    return CreatePointOnCurve(curve, param);
  }
  QORISpecObject_var CreatePointOnCurve(const QORBaseUnknown_var& curve, double param) override {
    const IDMCurve2D_var shape = curve;
    double start, end;
    if (!AreFinite(param) || !shape || FAILED(shape->GetParamExtents(&start, &end)) || start == end) return nullptr;
    const QORISpecObject_var point = Create("2DPointOnCurve", {});
    QORFields(point).SetObject("Curve", curve);
    QORFields(point).SetReal("Ratio", (param - start) / (end - start));
    return point;
  }

 private:
  QORISpecObject_var Create(const char* type, const Data& data) const {
    if (!std::ranges::all_of(data, [](double value) { return AreFinite(value); })) return nullptr;
    const QORISpecObject_var element = QORFields(this).Make("_FtrList", type);
    if (element) QORFields(element).SetReals("Data", data);
    return element;
  }
};
QOR_TIE(QORSketchFactory, QORI2DWFFactory)

void QORMakeSketchAxes(const QORISpecObject_var& sketch) {
  const struct {
    const char* type;
    Data data;
  } axes[] = {{"2DAxis_Origin", {0, 0}}, {"2DAxis_HDirection", {0, 0, 1, 0}}, {"2DAxis_VDirection", {0, 0, 0, 1}}};
  for (const auto& axis : axes)
    if (const QORISpecObject_var element = QORFields(sketch).Make("_FtrList", axis.type)) {
      QORFields(element).SetReals("Data", axis.data);
      QORFields(element).SetInt("Fixed", 1);
    }
}

// ---- Edit commands

namespace {

// Takes the point elements along.
HRESULT Store(const QORBaseUnknown_var& element, const Data& data) {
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

HRESULT Edit(const QORBaseUnknown_var& element, const Data& data) {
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
  const Data data = GetData(line);
  if (RunsBack(PointOf(data, 0), PointOf(data, 1), first, last)) std::swap(p1, p2);
  return Edit(line, {p1[0], p1[1], p2[0], p2[1]});
}

Data QORTransformElementData(const QORBaseUnknown& element, Data data, const QORMathTransformation2D& t) {
  const auto movePoint = [&](std::size_t i) { (t * PointOf(data, i)).GetCoord(&data[2 * i]); };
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

// Mirrored, a circle or an ellipse begins where it has ended. What stands on them or is
// joined to them stays at its place.
void ExchangeEnds(const QORBaseUnknown_var& curve) {
  const QORFields fields(curve);
  const QORBaseUnknown_var start = fields.GetObject("StartPoint"), end = fields.GetObject("EndPoint");
  if (start || end) {
    fields.SetObject("StartPoint", end);
    fields.SetObject("EndPoint", start);
  }
  for (const QORFeature::Pointer& pointer : QORFeature::Pointing(curve)) {
    double ratio = 0;
    if (const QORI2DPointOnCurve_var point = pointer.holder; point && SUCCEEDED(point->GetRatio(ratio)))
      QORFields(point).SetReal("Ratio", 1 - ratio);
  }
}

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
  explicit CarriedPoints(const QORBaseUnknown_var& curve) : sketch_(SketchOf(curve)) {
    for (const char* name : {"StartPoint", "EndPoint", "Center"})
      if (const QORBaseUnknown_var point = QORFields(curve).GetObject(name))
        points_.emplace_back(point, PointOf(GetData(point), 0));
  }
  void Tell(const QORMathTransformation2D& motion) const {
    const bool isOurs = sketch_ && !sketch_->IsEvaluating();
    if (isOurs) sketch_->BeginEvaluate();
    for (const auto& [point, before] : points_) {
      const QORMathPoint2D now = PointOf(GetData(point), 0);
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

void QORTurnTies(const QORBaseUnknown_var& curve, double radians) {
  if (radians == 0) return;
  const QORMathVector2D right(1, 0);
  for (const QORIDrwAssociativePosition_var& each : ListTies(curve)) {
    QORTieRecord tie(each);
    if (tie.countsFrom != QORTieRecord::Origin) continue;  // the end has turned already
    tie.parameter = right.GetOrientedAngleTo(QORMath2x2Matrix::Rotation(radians + tie.parameter) * right);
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
  const bool isMirror = t.GetMatrix().GetDeterminant() < 0;
  if (isMirror && IsRound(element)) ExchangeEnds(element);
  const HRESULT result = Store(element, QORTransformElementData(*element, GetData(element), t));
  if (FAILED(result)) return result;
  if (const QORFields fields(element); isMirror) fields.SetInt("IsMirrored", !fields.GetInt("IsMirrored"));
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
  const QORI2DWFFactory_var sketch = SketchOf(curve);
  if (!shape || !sketch || !curve->IsAKindOf("SketchElement")) return E_INVALIDARG;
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
  if (IsRound(curve)) add("Center", PointOf(GetData(curve), 0));
  return S_OK;
}

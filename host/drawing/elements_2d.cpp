/*
 * Answers the interfaces of sketch elements from the numbers in their attribute "Data", which are
 * read again at each request, so that a changed attribute shows at the next call. MakeShape turns
 * those numbers into a loose curve; sketch curves and axes keep it beside the data it was made
 * from, and BuildGeometry copies it into a factory for use in space. A point on a curve stores a
 * curve and a ratio instead of coordinates, and asks that curve for its place. The factory at the
 * end writes the layouts that the readers expect, so a change to one layout has to be made on both
 * sides.
 */
#include "host/drawing/elements_2d.h"

#include <algorithm>
#include <utility>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/curve_operations.h"
#include "host/drawing/drawing.h"
#include "host/drawing/edit.h"
#include "host/drawing/records.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/support.h"
#include "host/drawing/view.h"
#include "host/drawing/view_data.h"
#include "host/features/fields.h"
#include "host/math/finite.h"
#include "host/sketch/solve.h"

namespace {

using Data = std::vector<double>;

// Null for a type without a curve, such as a point, and for data too short for their type; callers
// have to test for it.
QORPCurve_var MakeShape(const QORBaseUnknown& element, const Data& data) {
  // The sizes are minimums, tested before the calls below read data[2] and beyond. Longer data
  // pass.
  const auto is = [&element, &data](const char* type, std::size_t size) {
    return data.size() >= size && element.IsAKindOf(type);
  };
  if (is("2DLine", 4) || is("DrwAxisLine", 4) || is("DrwCenterLine", 4))
    return QORLooseCurves::Line(QORPointOf(data, 0), QORPointOf(data, 1));
  // Unlike a line, an axis has a direction as its second pair: 0, 0, 1, 0 runs through (0, 0)
  // along x and doesn't end at (1, 0).
  if (is("2DAxis_HDirection", 4) || is("2DAxis_VDirection", 4))
    return QORLooseCurves::Axis(QORPointOf(data, 0), QORMathVector2D(&data[2]));
  if (is("2DCircle", 5)) return QORLooseCurves::Circle(QORPointOf(data, 0), data[2], data[3], data[4]);
  // Uses all seven numbers. GetDefinition is content with five, so an ellipse without its angles
  // still has a definition but no shape.
  if (is("2DEllipse", 7))
    return QORLooseCurves::Ellipse(QORPointOf(data, 0), QORMathVector2D(&data[2]), data[4], data[5], data[6]);
  if (is("QORDys2DSpline", 4)) {
    std::vector<QORMathPoint2D> points;
    // Takes whole pairs only: of five numbers, i = 0 and i = 1 pass and 5 < 5 ends the loop, which
    // gives two points and leaves the fifth number out.
    for (std::size_t i = 0; 2 * i + 1 < data.size(); ++i) points.push_back(QORPointOf(data, i));
    return QORLooseCurves::Spline(points);
  }
  return nullptr;
}

// Climbs from father to father until one answers QORISketch. The search starts above the element,
// so an element that is a sketch itself gets the one that holds it. Null when the chain ends
// first.
QORISketch_var SketchOf(const QORBaseUnknown* element) {
  const QORFeature* record = QORFeature::Of(element);
  // The inner choice covers an element without a record as well as the top of the chain: both make
  // the record null and end the loop.
  while ((record = record ? record->GetFather() : nullptr))
    if (const QORISketch_var sketch = record) return sketch;
  return nullptr;
}

}  // namespace

// ---- What all elements answer

class QORSketchElementExt : public QORImplements<QORISketchElement> {
  // Classes here that keep fields between calls are declared with QORDataExtension, those without
  // fields with QORCodeExtension. Mind this when adding a field.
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
    // Decides two things: which plane the geometry lies on, and whether older geometry may be
    // removed from the factory further down.
    const bool isOwn = drawing && drawing->GetGeoFactory() == factory;
    const QORMathPlane plane = isOwn ? QORPlaneOfView(QORIDrwEltInView_var(feature)->GetParentView()) : QORMathPlane();
    Data data = QORDataOf(this);
    const IDMPoint2D_var point = feature;
    if (point) {  // one on a curve has its place from there
      // The data of a point on a curve are empty, so room for two numbers is made first. The place
      // found goes into builtFrom_ later, and so the point is built anew when its curve has moved,
      // though its own attributes are unchanged.
      data.resize(2);
      if (FAILED(point->GetPointData(data.data()))) return E_FAIL;
    }
    // The tests run from left to right, so built_ is known to be set before it is asked for
    // anything. The plane is compared too, because a view can move while the data of its elements
    // stay the same.
    created = !built_ || built_->IsNull() || built_->GetFactory() != factory || builtFrom_ != data || builtOn_ != plane;
    if (created) {
      const QORGeometry_var made = point ? QORGeometry_var(factory->CreatePoint(plane.EvalPoint(data[0], data[1])))
                                         : MakeCurve(factory, plane, data);
      if (!made) return E_FAIL;
      // Comes after the new geometry has been made: a failure above leaves the former one in
      // place, along with the data it belongs to. The plane is reached through the curve, so it
      // has to go before the curve does.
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
  // Copies the loose shape into the factory and lays it on the plane. Null when the data give no
  // shape, which BuildGeometry reports as E_FAIL.
  QORGeometry_var MakeCurve(const QORGeoFactory_var& factory, const QORMathPlane& plane, const Data& data) const {
    const QORPCurve_var shape = MakeShape(*GetImpl(), data);
    const QORPCurve_var curve = shape ? QORCloneManager::Copy(shape, factory) : QORGeometry_var();
    // Each curve gets a plane of its own. BuildGeometry relies on this when it removes the support
    // together with the curve; a shared plane would be taken from under the others.
    if (curve) curve->SetSupport(factory->CreatePlane(plane));
    return curve;
  }

  // Room for one result and what it was made from. Asking for two factories in turn therefore
  // builds anew at each call.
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
    // The index counts what was found, in this order. An arc has its ends at 0 and 1 and its
    // centre at 2; a full circle, whose ends coincide, has its centre at 0. With -1 all are given,
    // and an index beyond the last adds nothing but still returns S_OK.
    std::vector<QORMathPoint2D> all;
    double ends[4];
    if (const IDMPoint2D_var point = GetImpl(); point && SUCCEEDED(point->GetPointData(ends))) all.emplace_back(ends);
    const IDMCurve2D_var curve = GetImpl();
    // Ends closer together than the drawing's length tolerance are left out, so a closed curve
    // doesn't offer its seam as two points.
    if (curve && SUCCEEDED(curve->GetEndPoints(ends, ends + 2)) &&
        QORMathPoint2D(ends).DistanceTo(QORMathPoint2D(ends + 2)) > GetDrwTolerance(DrwLength))
      all.insert(all.end(), {QORMathPoint2D(ends), QORMathPoint2D(ends + 2)});
    double radius;
    if (const IDMCircle2D_var circle = GetImpl(); circle && SUCCEEDED(circle->GetCircleData(ends, &radius)))
      all.emplace_back(ends);
    QORMathPoint2D centre;
    QORMathVector2D majorAxis;
    // Here radius merely takes the last output, which isn't used.
    if (QORGetEllipse(GetImpl(), centre, majorAxis, radius)) all.push_back(centre);
    for (std::size_t i = 0; i < all.size(); ++i)
      if (index == -1 || index == static_cast<int>(i)) points.Append(new QORMathPoint2D(all[i]));
    return S_OK;
  }
  HRESULT LocalToDrawing(double x, double y, const QORMathPoint2D& base, double, double, QORAssPositioningBehavior,
                         QORAssProjectingMode, QORMathPoint2D& point) override {
    // x counts along the tangent at the place that belongs to base, y along that tangent as turned
    // by Turned. With a tangent of (0, 1), base (10, 10), x = 2 and y = 0 the result is (10, 12).
    // The offset starts at base itself, even if base lies beside the curve.
    const QORSupport support(GetImpl());
    const QORMathDirection2D along = support ? support.GetTangent(support.GetParam(base)) : QORMathDirection2D();
    point = base + x * along + y * Turned(along);
    return S_OK;
  }
  int GetTangentDirections(const QORMathPoint2D& point, double parameter, QORAssProjectingMode mode, int&,
                           QORListPtrQORMathPoint2D& points, QORListPtrQORMathDirection2D& directions) override {
    // Without a support both lists stay as they were and the count is 0. Otherwise one point and
    // one direction are added, the point just as it was given.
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
    const Data data = QORDataOf(this);
    if (!xy) return E_INVALIDARG;
    if (data.size() < 2) return E_FAIL;
    QORPointOf(data, 0).GetCoord(xy);
    return S_OK;
  }
};
QOR_TIE(QORSketchPoint, IDMPoint2D, QORI2DPoint)

class QORSketchPointOnCurve : public QORImplements<IDMPoint2D, QORI2DPointOnCurve> {
  QOR_CLASS(QORSketchPointOnCurve, QORBaseUnknown, QORCodeExtension, "2DPointOnCurve")
 public:
  // Writes the output in either case: a lost curve gives null along with E_FAIL. QORGetCurveOf
  // builds on that.
  HRESULT GetCurve(QORBaseUnknown_var& curve) override {
    curve = QORFields(this).GetObject("Curve");
    return curve ? S_OK : E_FAIL;
  }
  HRESULT GetRatio(double& ratio) override {
    // A stored ratio says nothing without its curve, so it is withheld once the curve is gone.
    if (!QORFields(this).GetObject("Curve") || !QORFields(this).IsValued("Ratio")) return E_FAIL;
    ratio = QORFields(this).GetReal("Ratio");
    return S_OK;
  }
  // The place is kept as a ratio alone, with no field for an offset; hence 0 is accepted without
  // any effect and other values are refused.
  HRESULT SetOffset(double offset) override { return offset == 0 ? S_OK : E_NOTIMPL; }
  HRESULT GetPointData(double* xy) override {
    if (!xy) return E_INVALIDARG;
    const IDMCurve2D_var curve = QORFields(this).GetObject("Curve");
    double ratio, start, end;
    if (!curve || FAILED(GetRatio(ratio)) || FAILED(curve->GetParamExtents(&start, &end))) return E_FAIL;
    // The ratio keeps the point in proportion when the curve changes. On a line of length 10 a
    // ratio of 0.25 gives the parameter 2.5; once the line is 20 long, it gives 5.
    double param = start + ratio * (end - start);
    return curve->GetPointAtParam(1, &param, xy);
  }
};
QOR_TIE(QORSketchPointOnCurve, IDMPoint2D, QORI2DPointOnCurve)

QORBaseUnknown_var QORGetCurveOf(const QORBaseUnknown_var& element) {
  const QORI2DPointOnCurve_var point = element;
  QORBaseUnknown_var curve;
  if (!point) return element;
  // The result needs no test, as the output is null when the curve is gone.
  point->GetCurve(curve);
  return curve;
}

// ---- Curves

// Keeps the shape for as long as the data stay the same.
class QORSketchCurveBase : public QORCurveOperations {
 protected:
  // Compares the numbers themselves, so nobody has to announce a change. Data without a shape are
  // tried again at each call, since a null shape never counts as kept.
  QORPCurve_var GetShape() override {
    Data data = QORDataOf(this);
    if (!shape_ || data != madeFrom_) {
      shape_ = MakeShape(*GetImpl(), data);
      // The data may be moved only now, after MakeShape has read them.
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
    // Data without a shape count as not closed.
    return shape && shape->IsClosed();
  }
  int GetOrientation() override { return 0; }
  void GetStartPoint(double xy[2]) override { GetEnd(xy, 0); }
  void GetEndPoint(double xy[2]) override { GetEnd(xy, 1); }
  QORBaseUnknown_var GetStartElement() override { return QORFields(this).GetObject("StartPoint"); }
  QORBaseUnknown_var GetEndElement() override { return QORFields(this).GetObject("EndPoint"); }

 private:
  void GetEnd(double xy[2], int i) {
    // Zeros first: GetEndPoints leaves its outputs alone when it fails, and since this method
    // can't report that, the caller then gets (0, 0).
    double ends[4] = {};
    GetEndPoints(ends, ends + 2);
    QORMathPoint2D(ends + 2 * i).GetCoord(xy);
  }
};
// IDMCurve2D comes from QORCurveOperations by way of the base class, which is why it is tied here
// without standing in QORImplements.
QOR_TIE(QORSketchCurve, IDMCurve2D, QORI2DCurve)

class QORSketchLine : public QORImplements<IDMLine2D, QORI2DLine> {
  QOR_CLASS(QORSketchLine, QORBaseUnknown, QORCodeExtension, "2DLine", QOR_DRAWN_LINES)
 public:
  HRESULT GetLineData(double* origin, double* unitDirection) override {
    const Data data = QORDataOf(this);
    if (!origin || !unitDirection) return E_INVALIDARG;
    if (data.size() < 4) return E_FAIL;
    QORPointOf(data, 0).GetCoord(origin);
    // The direction has length 1, whatever the length of the line: from (0, 0) to (3, 4) it is
    // (0.6, 0.8).
    QORMathDirection2D(QORPointOf(data, 1) - QORPointOf(data, 0)).GetCoord(unitDirection);
    return S_OK;
  }
  // Can't report an error: data that are too short give (0, 0), where GetLineData returns E_FAIL.
  void GetStartPoint(double xy[2]) override { QORPointOf(QORDataOf(this), 0).GetCoord(xy); }
  void GetEndPoint(double xy[2]) override { QORPointOf(QORDataOf(this), 1).GetCoord(xy); }
};
QOR_TIE(QORSketchLine, IDMLine2D, QORI2DLine)

class QORSketchAxis : public QORSketchCurveBase, public QORImplements<IDMLine2D, QORI2DDirection> {
  QOR_CLASS(QORSketchAxis, QORBaseUnknown, QORDataExtension, QOR_SKETCH_AXES)
 public:
  HRESULT GetLineData(double* origin, double* unitDirection) override {
    return origin && unitDirection ? GetPointAndDirection(origin, unitDirection) : E_INVALIDARG;
  }
  HRESULT GetPointAndDirection(double point[2], double direction[2]) override {
    const Data data = QORDataOf(this);
    if (data.size() < 4) return E_FAIL;
    QORPointOf(data, 0).GetCoord(point);
    QORMathDirection2D(data[2], data[3]).GetCoord(direction);
    return S_OK;
  }
};
QOR_TIE(QORSketchAxis, IDMCurve2D, IDMLine2D, QORI2DDirection)

class QORSketchCircle : public QORImplements<IDMCircle2D, QORI2DCircle> {
  QOR_CLASS(QORSketchCircle, QORBaseUnknown, QORCodeExtension, "2DCircle")
 public:
  HRESULT GetCircleData(double* centre, double* radius) override {
    const Data data = QORDataOf(this);
    if (!centre || !radius) return E_INVALIDARG;
    // Only three numbers are read, but five are asked for as in MakeShape, so a circle without a
    // shape has no circle data either.
    if (data.size() < 5) return E_FAIL;
    QORPointOf(data, 0).GetCoord(centre);
    *radius = data[2];
    return S_OK;
  }
  void GetCenter(double xy[2]) override { QORPointOf(QORDataOf(this), 0).GetCoord(xy); }
  double GetRadius() override { return Value(2); }
  double GetStartAngle() override { return Value(3); }
  double GetEndAngle() override { return Value(4); }
  QORBaseUnknown_var GetCenterElement(int) override { return QORFields(this).GetObject("Center"); }

 private:
  // A missing number reads as 0. Both angles missing are thus equal, which stands for a full
  // circle.
  double Value(std::size_t i) const {
    const Data data = QORDataOf(this);
    return i < data.size() ? data[i] : 0;
  }
};
QOR_TIE(QORSketchCircle, IDMCircle2D, QORI2DCircle)

class QORSketchEllipse : public QORImplements<IDMEllipse2D, QORI2DEllipse> {
  QOR_CLASS(QORSketchEllipse, QORBaseUnknown, QORCodeExtension, "2DEllipse")
 public:
  HRESULT GetDefinition(double centre[2], double majorAxis[2], double* ratio) override {
    const Data data = QORDataOf(this);
    if (data.size() < 5) return E_FAIL;
    QORPointOf(data, 0).GetCoord(centre);
    // This pair is a vector from the centre, not a place in the view; QORPointOf serves only to
    // read two numbers.
    QORPointOf(data, 1).GetCoord(majorAxis);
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
    // The profile of a section is a sketch but no view, so its plane is derived from the view it
    // belongs to.
    plane = view ? QORPlaneOfView(view) : QORPlaneOfProfile(QORIDrwEltInView_var(GetImpl())->GetParentView());
  }
  void GetAxisSystem(QORBaseUnknown_var& origin, QORBaseUnknown_var& h, QORBaseUnknown_var& v) override {
    // An output whose axis isn't found stays as the caller passed it. Of several children of one
    // type, the last one counts.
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
  // A plain flag, not a count: brackets don't nest, and the first EndEvaluate ends them all.
  // Evaluate neither reads nor sets it.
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
    // A radius that is not a number passes this comparison, as any comparison with it is false;
    // Create refuses it afterwards. The same goes for the ratio of an ellipse.
    if (!centre || radius <= 0) return nullptr;
    return Create("2DCircle", {centre[0], centre[1], radius, start, end});
  }
  QORISpecObject_var CreatePoint(const double xy[2]) override {
    return xy ? Create("2DPoint", {xy[0], xy[1]}) : QORISpecObject_var();
  }
  QORISpecObject_var CreateEllipse(const double centre[2], const double majorAxis[2], double ratio) override {
    if (!centre || !majorAxis || QORMathVector2D(majorAxis).Norm() == 0 || ratio <= 0) return nullptr;
    // The two zeros are the angles. They make up the seven numbers without which MakeShape gives
    // no shape.
    return Create("2DEllipse", {centre[0], centre[1], majorAxis[0], majorAxis[1], ratio, 0, 0});
  }
  QORISpecObject_var CreateSpline(int count, const double* xy) override {
    // The count is of points, so twice as many numbers are read from xy. Two points make the four
    // numbers that MakeShape asks for at least.
    return xy && count >= 2 ? Create("QORDys2DSpline", Data(xy, xy + 2 * count)) : QORISpecObject_var();
  }
  QORISpecObject_var CreatePointOnCurve(const QORBaseUnknown_var& curve, const double xy[2]) override {
    // Tested here because the coordinates go to the curve and not into the data, so Create never
    // sees them.
    if (!xy || !AreFinite(xy[0], xy[1])) return nullptr;
    const IDMCurve2D_var shape = curve;
    double point[2] = {xy[0], xy[1]};
    double param;
    // The place given needn't lie on the curve: the parameter of the nearest point is taken, and
    // the overload below stores it.
    if (!shape || FAILED(shape->GetParamAtPoint(1, point, nullptr, nullptr, &param, nullptr))) return nullptr;
    return CreatePointOnCurve(curve, param);
  }
  QORISpecObject_var CreatePointOnCurve(const QORBaseUnknown_var& curve, double param) override {
    const IDMCurve2D_var shape = curve;
    double start, end;
    // Equal extents would make the ratio below a division by zero.
    if (!AreFinite(param) || !shape || FAILED(shape->GetParamExtents(&start, &end)) || start == end) return nullptr;
    const QORISpecObject_var point = Create("2DPointOnCurve", {});
    QORFields(point).SetObject("Curve", curve);
    // The reverse of GetPointData: the parameter 2.5 on a line from 0 to 10 is stored as 0.25.
    QORFields(point).SetReal("Ratio", (param - start) / (end - start));
    return point;
  }

 private:
  QORISpecObject_var Create(const char* type, const Data& data) const {
    // Tested before the element is made, so refused data leave nothing behind in the sketch. Empty
    // data, as for a point on a curve, pass.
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
  // Doesn't look for axes that the sketch already has: a second call adds a second set, and
  // GetAxisSystem would then return that one if it stands later in the list.
  for (const auto& axis : axes)
    if (const QORISpecObject_var element = QORFields(sketch).Make("_FtrList", axis.type)) {
      QORFields(element).SetReals("Data", axis.data);
      QORFields(element).SetInt("Fixed", 1);
    }
}

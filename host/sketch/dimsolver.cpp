/*
 * Works out where a dimension lies in space from one or two elements: each is reduced to a point,
 * line or plane, and the kind of dimension decides how the points are set between them. Selected
 * cells come in through QORFillDimSolution, the elements of a stored constraint through
 * QORCstDimType::GetCstDimType, and both end in FindMath, so they give the same points for the
 * same geometry. A solution can be filled only once its context has an extension, since kind and
 * selections are read from there. What is filled in is copied, with that extension, into the
 * solution and into the representation made for it.
 */
#include "host/sketch/dimsolver.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/drawing/view.h"
#include "host/modeler/topology.h"
#include "host/runtime/error.h"
#include "host/sketch/constraint.h"
#include "host/standard/enums.h"

// ---------------------------------------------------------------------------------------------------- Contexts

QORDimContextDftDim::QORDimContextDftDim(int kind, const QORIView_var& view) : kind_(kind), view_(view) {}

QORIView_var QORDimContextDftDim::GetView() const { return view_; }

HRESULT QORDimContextDftDim::SetAppDimension(const QORBaseUnknown_var& dimension) {
  appDimension_ = dimension;
  return S_OK;
}

HRESULT QORDimContextDftDim::SetIdentifier(const QORUnicodeString& identifier) {
  identifier_ = identifier;
  return S_OK;
}

HRESULT QORDimContextDftDim::SetTrueDim(bool isTrueDim) {
  isTrueDim_ = isTrueDim;
  return S_OK;
}

HRESULT QORDimContextDftDim::SetDimensionStyle(const QORUnicodeString& name) {
  dimensionStyle_ = name;
  return S_OK;
}

HRESULT QORDimContextDftDim::SetSelection(int number, const QORBaseUnknown_var& element, const double* point,
                                          const QORCell_var& cell) {
  // GetSelection takes whatever is not 2 for the first one, so wrong numbers have to be refused
  // here.
  if (number != 1 && number != 2) return E_INVALIDARG;
  // The coordinates are copied, so the caller's array need not outlive the call.
  const auto pick = point ? std::make_shared<QORMathPoint>(point[0], point[1], point[2]) : nullptr;
  selections_[number - 1] = {element, pick, cell};
  return S_OK;
}

HRESULT QORDimContext::SetCtxExtension(const QORDimContextDftDim* extension) {
  extension_ = extension ? std::make_unique<QORDimContextDftDim>(*extension) : nullptr;
  return S_OK;
}

HRESULT QORDimContext::SetSupports(int count, const QORMathPlane& plane) {
  if (count != 1) return E_INVALIDARG;
  support_ = plane;
  return S_OK;
}

// ---------------------------------------------------------------------------------------------------- Geometry

namespace {

const QORTolerance& Tolerance = QORGetDefaultTolerance();

// What a cell is to a dimension.
struct Located {
  // The order counts: FindDistance compares kinds to tell the smaller element from the larger one,
  // with Point < Line < Plane.
  enum Kind { Nothing, Point, Line, Plane };
  Kind kind = Nothing;      // an axis is a line, a centre a point
  QORMathPoint place;       // in its middle
  QORMathVector direction;  // of a line, or the normal of a plane
  // Set for curves only. It lets a single edge be measured by its length, which the axis of a face
  // does not have.
  bool isBounded = false;
  QORMathPoint ends[2];  // of an edge, or of the arc around a centre or axis
  double radius = 0;     // of that arc; 0: there is none
  QORMathPoint centre;
  QORMathVector axis;
};

QORMathPoint Middle(const QORMathPoint& a, const QORMathPoint& b) { return a + 0.5 * (b - a); }

// A curve that is neither straight nor circular keeps the kind Nothing, so it gets no distance or
// angle. The ends of a full circle coincide, which QORDimMath reads as a whole circle.
Located LocateCurve(const QORCurve_var& curve) {
  const QORCrvLimits limits = curve->GetLimits();
  Located found;
  found.isBounded = true;
  found.ends[0] = curve->EvalPoint(limits.GetLow());
  found.ends[1] = curve->EvalPoint(limits.GetHigh());
  const std::unique_ptr<QORMathCurve> form = curve->GetMathForm();
  if (dynamic_cast<const QORMathLine*>(form.get())) {
    found.kind = Located::Line;
    found.place = Middle(found.ends[0], found.ends[1]);
    found.direction = QORMathDirection(found.ends[1] - found.ends[0]);
  } else if (const auto* circle = dynamic_cast<const QORMathCircle*>(form.get())) {
    QORMathDirection u, v;
    circle->GetDirections(u, v);
    found.kind = Located::Point;
    found.place = found.centre = circle->GetCenter();
    found.axis = Cross(u, v);
    found.radius = circle->GetRadius();
  }
  return found;
}

// A fillet around an axis has the arc of its section. It has no place for distances.
Located LocateSection(const QORTorus_var& fillet, const QORSurLimits& limits) {
  // The kind stays Nothing, which is what makes FindDistance and FindAngle refuse it, while
  // FindMath needs no more than the radius for a CstRadius. Both ends are taken at the same u,
  // halfway around, so that they lie in one section.
  const QORMathAxis axis = fillet->GetAxis();
  const double u = 0.5 * (limits.GetLow().GetU() + limits.GetHigh().GetU());
  Located found;
  found.ends[0] = fillet->EvalPoint({u, limits.GetLow().GetV()});
  found.ends[1] = fillet->EvalPoint({u, limits.GetHigh().GetV()});
  const QORMathVector along = axis.GetThirdDirection(), way = fillet->EvalPoint({u, 0}) - axis.GetOrigin();
  // Without its part along the axis the way is purely radial. From (3, 0, 4) with the axis along z
  // comes (1, 0, 0), and with a major radius of 10 the centre of the section lies 10 mm from the
  // origin that way.
  const QORMathDirection outwards = way - (way * along) * along;
  found.centre = axis.GetOrigin() + fillet->GetMajorRadius() * outwards;
  found.axis = Cross(outwards, along);
  found.radius = fillet->GetMinorRadius();
  return found;
}

Located LocateFace(const QORFace_var& face) {
  const QORSurface_var shape = face->GetSurface();
  const bool isFillet = static_cast<bool>(QORFilletSurface_var(shape));
  const QORElementarySurface_var surface = isFillet ? shape->GetReferenceSurface() : shape;
  // Only elementary surfaces have an axis to measure from. A free-form face is Nothing to a
  // dimension.
  if (!surface) return {};
  const QORSurLimits limits = face->GetLimits();
  if (const QORTorus_var torus = surface; torus && isFillet) return LocateSection(torus, limits);
  // On a cylinder this is a height along its axis: limits of 0 and 40 put place, centre and both
  // ends at 20. They have to share that height, as the radius is later taken as the distance from
  // an end to the centre.
  const double middle = 0.5 * (limits.GetLow().GetV() + limits.GetHigh().GetV());
  const auto at = [&](double u) { return surface->EvalPoint({u, middle}); };
  Located found;
  found.direction = surface->GetAxis().GetThirdDirection();
  found.place = surface->GetAxis().GetOrigin();
  if (QORPlane_var(surface)) {
    found.kind = Located::Plane;
    // The middle of the limits, not of the area: in a face with a hole or a notch it may lie
    // outside the material.
    found.place = at(0.5 * (limits.GetLow().GetU() + limits.GetHigh().GetU()));
    return found;
  }
  // Surfaces other than planes and spheres are measured from their axis. Of these only the
  // cylinder also gets a radius.
  found.kind = QORSphere_var(surface) ? Located::Point : Located::Line;
  if (const QORCylinder_var cylinder = surface) {
    found.place = found.centre = found.place + middle * found.direction;
    found.axis = found.direction;
    found.radius = cylinder->GetRadius();
    found.ends[0] = at(limits.GetLow().GetU());
    found.ends[1] = at(limits.GetHigh().GetU());
  }
  return found;
}

Located Locate(const QORBaseUnknown_var& given) {
  const QORBaseUnknown_var element = QORResolveElement(given);
  Located found;
  if (const QORFace_var face = element) return LocateFace(face);
  if (const QOREdge_var edge = element) return LocateCurve(edge->GetTrimmedCurve());
  if (const QORCurve_var curve = element) return LocateCurve(curve);
  const QORVertex_var vertex = element;
  if (const QORPoint_var point = vertex ? vertex->GetPoint() : QORPoint_var(element)) {
    found.kind = Located::Point;
    found.place = point->GetPoint();
  }
  return found;
}

// The length of the product is the sine of the angle, so opposite directions are parallel too.
// Points have no direction and would pass as parallel to everything, hence the callers look at the
// kinds first.
bool AreParallel(const Located& a, const Located& b) {
  return Cross(a.direction, b.direction).Norm() < Tolerance.angular;
}

// The place on the unbounded element that is nearest to the point.
QORMathPoint Foot(const QORMathPoint& point, const Located& on) {
  // From (5, 7, 3) the foot is (5, 0, 0) on the x axis and (5, 7, 0) on the plane z = 0. On a
  // point it is that point itself.
  const QORMathVector along = ((point - on.place) * on.direction) * on.direction;
  if (on.kind == Located::Plane) return point - along;
  return on.kind == Located::Line ? on.place + along : on.place;
}

bool FindDistance(const Located& a, const Located& b, QORDimMath& math) {
  if (a.kind == Located::Nothing || b.kind == Located::Nothing) return false;
  const bool areExtended = a.kind != Located::Point && b.kind != Located::Point;
  // A line runs along a plane when it is square to the normal, so here the product of the
  // directions must vanish, whereas two lines or two planes need parallel directions. Skew lines
  // therefore have no distance.
  const bool isMixed = areExtended && a.kind != b.kind;  // a line along a plane
  if (isMixed && std::abs(a.direction * b.direction) > Tolerance.angular) return false;
  if (areExtended && !isMixed && !AreParallel(a, b)) return false;
  // From the smaller element to the larger one.
  const bool isFromFirst = a.kind <= b.kind;
  // The middle of the smaller element is kept and its foot on the larger one is looked for, but P1
  // stays on the first element either way. With the plane z = 0 first and the point (5, 7, 3)
  // second, P1 is (5, 7, 0) and P2 is (5, 7, 3).
  math.P1 = isFromFirst ? a.place : Foot(b.place, a);
  math.P2 = isFromFirst ? Foot(a.place, b) : b.place;
  math.V = QORMathDirection(math.P2 - math.P1);
  return true;
}

// The way from the axis of the angle to the element.
QORMathVector Away(const Located& element, const QORMathPoint& from, const QORMathVector& axis) {
  // A plane is seen as its trace across the axis. The arm is turned towards the middle of the
  // element, so the angle is the one between the sides where the elements really lie and not its
  // supplement.
  const QORMathVector arm =
      element.kind == Located::Plane ? QORMathVector(Cross(axis, element.direction)) : element.direction;
  return (element.place - from) * arm < 0 ? -arm : arm;
}

bool FindAngle(const Located& a, const Located& b, QORDimMath& math) {
  const bool areLines = a.kind == Located::Line && b.kind == Located::Line;
  const bool arePlanes = a.kind == Located::Plane && b.kind == Located::Plane;
  // Parallel elements have no common axis, and the division below would be by zero.
  if ((!areLines && !arePlanes) || AreParallel(a, b)) return false;
  math.V = QORMathDirection(Cross(a.direction, b.direction));
  // Both elements as lines in the plane across the axis.
  const QORMathVector first = areLines ? a.direction : QORMathVector(Cross(math.V, a.direction));
  const QORMathVector second = areLines ? b.direction : QORMathVector(Cross(math.V, b.direction));
  const QORMathVector between = b.place - a.place;
  // Solves for the point of the first line that also lies on the second, seen along the axis. With
  // first (1, 0), second (0, 1) and b.place at (4, 3) from a.place, t is 4 / 1. An offset along
  // the axis drops out, so for skew lines C lies on the first.
  const double t = Cross(between, second) * math.V / (Cross(first, second) * math.V);
  math.C = a.place + t * first;
  constexpr double ShortestArm = 1;  // mm
  // Both points get the same distance from C, the larger of the two: 30 and 50 give 50. The
  // minimum keeps them apart from C when both middles lie on it.
  const double arm = std::max({math.C.DistanceTo(a.place), math.C.DistanceTo(b.place), ShortestArm});
  math.P1 = math.C + arm * QORMathDirection(Away(a, math.C, math.V));
  math.P2 = math.C + arm * QORMathDirection(Away(b, math.C, math.V));
  return true;
}

bool FindMath(int kind, const QORBaseUnknown_var& first, const QORBaseUnknown_var& second, QORDimMath& math) {
  const Located a = Locate(first), b = Locate(second);
  bool isFound = false;
  if (kind == CstRadius && a.radius > 0) {
    // Only the first element is looked at. A second one makes no difference to a radius.
    math.C = a.centre;
    math.V = a.axis;
    math.P1 = a.ends[0];
    math.P2 = a.ends[1];
    isFound = true;
  } else if (kind == CstAngle) {
    isFound = FindAngle(a, b, math);
  } else if ((kind == CstLength || kind == CstDistance) && !second && a.kind == Located::Line && a.isBounded) {
    // Without a second element the edge itself is measured from end to end.
    math.P1 = a.ends[0];
    math.P2 = a.ends[1];
    math.V = a.direction;
    isFound = true;
  } else if (kind == CstDistance || kind == CstLength) {
    isFound = FindDistance(a, b, math);
  }
  // The dimension line starts out on the measured points. After a failure they mean nothing, and
  // both callers drop them.
  math.L1 = math.P1;
  math.L2 = math.P2;
  return isFound;
}

}  // namespace

// ---------------------------------------------------------------------------------------------------- Dimensions

QORUnicodeString QORDimMathDftDim::GetDescription() const {
  return QORConstraintRecord::GetKindText(context_.GetKind());
}

HRESULT QORDimMathDftDim::GetDimensionStyle(QORUnicodeString& name, int) const {
  if (!HasDimensionStyle()) return E_FAIL;
  name = context_.GetDimensionStyle();
  return S_OK;
}

HRESULT QORDimMath::GetElements(QORBaseUnknown_var& constraint, QORBaseUnknown_var& first,
                                QORBaseUnknown_var& second) const {
  // A null element is allowed, such as the second one of a radius. One that is there but answers
  // IsNull has been lost. All are checked before the first output is written, so these are
  // untouched when it throws.
  for (const QORBaseUnknown_var& element : {constraint_, elements_[0], elements_[1]})
    if (element && element->IsNull()) QORError::Throw(new QORReportConnexityError("lost element"), __FILE__, __LINE__);
  constraint = constraint_;
  first = elements_[0];
  second = elements_[1];
  return S_OK;
}

QORDimMathDftDim* QORDimMath::GetMathExtension() const {
  return context_ && context_->GetAppDimension() ? new QORDimMathDftDim(*context_) : nullptr;
}

double QORDimMath::GetValue(int kind) const {
  // The kind is not kept here, so it has to be the one the points were found for. For another kind
  // the result is a distance between unrelated points.
  if (kind == CstRadius) return P1.DistanceTo(C);
  if (kind != CstAngle) return P1.DistanceTo(P2);
  const QORMathVector first = P1 - C, second = P2 - C;
  // Gives 0 to 180 degrees without a sign, and stays exact near both ends, where an arc cosine
  // would not. Arms (50, 0, 0) and (0, 50, 0) give atan2(2500, 0), which is 90.
  return std::atan2(Cross(first, second).Norm(), first * second) * QORRadianToDegree;
}

void QORDimMath::SetElements(const QORBaseUnknown_var& constraint, const QORBaseUnknown_var& first,
                             const QORBaseUnknown_var& second) {
  constraint_ = constraint;
  elements_[0] = first;
  elements_[1] = second;
}

void QORDimMath::SetMathExtension(const QORDimContextDftDim& context) {
  context_ = std::make_shared<QORDimContextDftDim>(context);
}

// ---------------------------------------------------------------------------------------------------- Solutions

namespace {

// Keeps a copy of its own, so changes made through the pointer from QORDimSolution::GetDimMath do
// not show in it.
class SolvedDimension : public QORImplements<QORIDimRepresentation> {
 public:
  explicit SolvedDimension(const QORDimMath& math) : math_(math) {}
  HRESULT GetDimMath(int, QORDimMath& math) override {
    math = math_;
    return S_OK;
  }

 private:
  QORDimMath math_;
};

}  // namespace

QORDimSolution::QORDimSolution(QORDimContext* context, const QORIContainer_var&, int) : context_(context) {}

QORDimMath* QORDimSolution::GetDimMath(int i) const {
  // The dimensions are held by pointer, so what is handed out stays valid when more are added,
  // until the solution goes.
  return i >= 0 && i < GetNumberOfDimMath() ? dimensions_[i].math.get() : nullptr;
}

QORIDimRepresentation_var QORDimSolution::GetDimRepresentation(int i) const {
  return i >= 0 && i < GetNumberOfDimMath() ? dimensions_[i].representation : QORIDimRepresentation_var();
}

HRESULT QORDimSolution::GetElements(int i, QORBaseUnknown_var& constraint, QORBaseUnknown_var& first,
                                    QORBaseUnknown_var& second, QORBaseUnknown_var& third) const {
  const QORDimMath* math = GetDimMath(i);
  if (!math) return E_INVALIDARG;
  third = nullptr;
  return math->GetElements(constraint, first, second);
}

HRESULT QORDimSolution::Add(const QORDimMath& math, const QORIDimRepresentation_var& representation) {
  auto owned = std::make_unique<QORDimMath>(math);
  // Has to come before the representation is made, since that copies the dimension together with
  // its extension. A representation that was passed in is taken as it is.
  if (context_ && context_->GetCtxExtension()) owned->SetMathExtension(*context_->GetCtxExtension());
  const auto solved = representation ? representation : QORIDimRepresentation_var::Adopt(new SolvedDimension(*owned));
  dimensions_.push_back({std::move(owned), solved});
  return S_OK;
}

HRESULT QORFillDimSolution(QORDimSolution& solution) {
  const QORDimContextDftDim* context = solution.GetContext() ? solution.GetContext()->GetCtxExtension() : nullptr;
  if (!context) return E_INVALIDARG;
  QORBaseUnknown_var cells[2];
  for (int i = 0; i < 2; ++i) {
    const QORDimContextDftDim::Selection& selection = context->GetSelection(i + 1);
    // The cell is the more precise choice where there is one. When the second selection has
    // neither, its entry stays null and FindMath measures the first alone.
    cells[i] = selection.cell ? selection.cell : selection.element;
  }
  QORDimMath math;
  if (!FindMath(context->GetKind(), cells[0], cells[1], math)) return E_FAIL;
  math.SetElements(nullptr, cells[0], cells[1]);
  return solution.Add(math, nullptr);
}

HRESULT QORCstDimType::GetCstDimType(int kind, const QORBaseUnknown_var& constraint, QORDimMath& math) {
  const QORConstraintRecord record(constraint);
  const QORBaseUnknown_var first = record.GetElement(1), second = record.GetElement(2);
  QORDimMath found;
  // Completeness is asked first because a lost element reads as null, just like one that was not
  // set: a distance whose second line is gone would otherwise pass as the length of the first. The
  // output is written only on success.
  if (!record.IsComplete() || !FindMath(kind, first, second, found)) return E_FAIL;
  found.SetElements(constraint, first, second);
  math = found;
  return S_OK;
}

// Nothing is kept between calls: each works the points out again from the elements as they are
// then.
class QORConstraintRepresentation : public QORImplements<QORIDimRepresentation> {
  QOR_CLASS(QORConstraintRepresentation, QORBaseUnknown, QORCodeExtension, QOR_CONSTRAINT_TYPES)
 public:
  HRESULT GetDimMath(int, QORDimMath& math) override {
    return QORCstDimType::GetCstDimType(QORConstraintRecord(this).GetKind(), GetImpl(), math);
  }
};
QOR_TIE(QORConstraintRepresentation, QORIDimRepresentation)

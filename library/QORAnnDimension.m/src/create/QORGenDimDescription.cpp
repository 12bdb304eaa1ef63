/*
 * Describes a dimension that already exists in a view: its kind, its points in view coordinates,
 * its value, and whether the drawing still shows that value truly. The constructors differ in
 * where the solver's numbers come from; most of them lead to Init, which sets the points, then the
 * value, then the status, each step relying on the one before. The kind follows from the
 * constraint unless a constructor has fixed it. Elements that were lost show up as exceptions from
 * the solver, and the description then keeps what could still be found out.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORGenDimDescription.h"

#include <cmath>
#include <memory>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/representation.h"
#include "host/knowledge/parameter.h"
#include "host/part/brep_access.h"
#include "host/part/product.h"
#include "host/runtime/error.h"
#include "interfaces/view_context.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

// One number serves for lengths, for angles in degrees and for products of unit directions.
constexpr double tolerance = GetAnnTolerance(AnnLength);
constexpr int sphere = 32, cone = 34;  // QORFGetType

// Without its sign, and in degrees for an angle. What is no constraint is tried as a parameter
// itself. Empty: there is no number to compare with.
std::optional<double> GetStoredValue(const QORBaseUnknown_var& described) {
  const QORIDimCst_var constraint = described;
  const QORIParmAsStored_var parameter = constraint ? constraint->GetParameter() : QORINzkParm_var(described);
  if (!parameter) return {};
  return std::abs(parameter->GetStoredValue());
}

// Of a constraint that was lost in part, there are none.
QORBaseUnknown_var GetOnlyElement(const QORIDimCst_var& constraint) {
  QORBaseUnknown_var first, second, third;
  try {
    if (constraint) constraint->GetElements(nullptr, &first, &second, &third);
  } catch (const QORError::ThrowSmartPtr&) {
    return nullptr;
  }
  // With a second element there is no single surface whose type could be asked for.
  return second ? QORBaseUnknown_var() : first;
}

// GetMathExtension hands over an object that the caller has to delete, even when the question is
// just whether there is one.
bool IsOfApplication(const QORDimMath& math) {
  return std::unique_ptr<QORDimMathDftDim>(math.GetMathExtension()) != nullptr;
}

// What the solver offers: a dimension of an application, or a constraint of the part. Null: it was lost.
QORBaseUnknown_var GetDescribed(const QORDimMath& math) {
  if (const std::unique_ptr<QORDimMathDftDim> extension{math.GetMathExtension()}) return extension->GetAppDimension();
  QORBaseUnknown_var described, first, second;
  try {
    math.GetElements(described, first, second);
  } catch (const QORError::ThrowSmartPtr&) {
  }
  return described;
}

// The radius of a whole circle is measured, but its diameter is shown. An application has the number that it shows.
bool ShowsTwice(const QORIDimCst_var& constraint) {
  // Stays 1 if GetFactor doesn't set it, which counts as shown twice. From 2 on, the stored number
  // is taken as it stands. Without a constraint the answer is false.
  int factor = 1;
  constexpr int shown = 0x4000;
  if (constraint) constraint->GetFactor(shown, factor);
  return constraint && factor < 2;
}

}  // namespace

// What the solver gave, projected into the view. The radius is the exception: it is measured in
// space before projection, so it can be held against the projected distances. The axis is
// projected too and shrinks to nothing when seen from its end.
struct QORGenDimDescription::Seen {
  QORMathPoint2D start, end, centre, lineStart, lineEnd;
  QORMathVector2D axis;
  QORMathVector normal;  // of the view
  double radius;
};

// -------------------------------------------------------------------------------------------------------- Construction

QORGenDimDescription::QORGenDimDescription() : QORAnnDescription(DrwDimNoType, QORAnnConfiguration::AnnGvqConfig) {}

QORGenDimDescription::QORGenDimDescription(QORBaseUnknown_var described, QORIView_var view) : QORGenDimDescription() {
  Init(described, view, nullptr, nullptr);
}

QORGenDimDescription::QORGenDimDescription(QORDimMath* math, QORIView_var view, QORISpecObject_var feature,
                                           int* constraintKind, QORMathTransformation* transformation)
    : QORGenDimDescription() {
  Take(transformation, constraintKind);
  // Without math the description stays empty except for what Take has stored.
  if (math) Init(GetDescribed(*math), view, math, feature);
}

QORGenDimDescription::QORGenDimDescription(QORIDimRepresentation_var representation, int index, QORDrwDimType kind,
                                           QORIView_var view, QORMathTransformation* transformation,
                                           int* constraintKind)
    : QORGenDimDescription() {
  SetMode(kind);
  Take(transformation, constraintKind);
  QORDimMath math;
  if (!representation || FAILED(representation->GetDimMath(index, math))) return;
  // A dimension of an application has no constraint to tell its kind. The caller's kind is
  // therefore fixed, and the matching constraint kind is noted so that SetPointsFrom finds its
  // branch. A constraint kind given by the caller goes first.
  if (!constraintKind && IsOfApplication(math)) {
    isKindFixed_ = true;
    constraintKind_ = GetAnnDimKind(kind).offered;
  }
  Init(GetDescribed(math), view, &math, nullptr);
}

// The caller's numbers are taken as they stand: nothing is projected, no radius is doubled, no
// degrees are converted and no status is judged. The constraint and the view have no influence.
QORGenDimDescription::QORGenDimDescription(QORIDimCst_var, QORIView_var, QORDrwDimType kind, double value, double* p1,
                                           double* p2, double* p3, double* p4, double* p5, double* p6, double* p7,
                                           QORMathTransformation* transformation)
    : QORGenDimDescription() {
  SetMode(kind);
  isKindFixed_ = true;
  Take(transformation, nullptr);
  SetValue(value);
  SetPoints(QORMathPoint2D(p1), QORMathPoint2D(p2), QORMathPoint2D(p3), QORMathPoint2D(p4), QORMathPoint2D(p5),
            QORMathPoint2D(p6), QORMathPoint2D(p7));
}

void QORGenDimDescription::Take(const QORMathTransformation* transformation, const int* constraintKind) {
  if (transformation) transformation_ = *transformation;
  if (constraintKind) constraintKind_ = *constraintKind;
}

// Without a view or something to describe, nothing is touched. If the caller has no math, a
// constraint is asked for its own.
void QORGenDimDescription::Init(const QORBaseUnknown_var& described, const QORIView_var& view, const QORDimMath* math,
                                const QORBaseUnknown_var& feature) {
  if (!described || !view) return;
  try {
    QORDimMath own;
    const QORIDimCst_var constraint = described;
    if (!math && constraint && SUCCEEDED(QORCstDimType::GetCstDimType(GetConstraintKind(constraint), constraint, own)))
      math = &own;
    if (math) SetPointsFrom(*math, described, view, feature);
  } catch (const QORError::ThrowSmartPtr&) {
    // A lost element leaves the value, which is all that can be told then.
  }
  // Comes after the points, because SetPointsFrom sets the mode that decides whether a distance is
  // doubled.
  SetValueOf(described);
  ComputeStatus(described, view);
}

// The constraint itself goes before the kind that was noted, which serves where there is no
// constraint.
int QORGenDimDescription::GetConstraintKind(const QORIDimCst_var& constraint) const {
  return constraint ? constraint->GetCstType() : constraintKind_.value_or(0);
}

void QORGenDimDescription::SetKind(QORDrwDimType kind) {
  if (!isKindFixed_) SetMode(kind);
}

void QORGenDimDescription::SetValueOf(const QORBaseUnknown_var& described) {
  const std::optional<double> stored = GetStoredValue(described);
  if (!stored) return;
  const QORIDimCst_var constraint = described;
  const int kind = GetConstraintKind(constraint);
  // A whole circle stored as 5 gets the value 10, as does a cylinder distance of 5 in diameter
  // mode, while an angle stored as 90 becomes about 1.571. ShowsTwice has to be asked before
  // IsRadius, since it is false for a null constraint.
  const bool isDiameter = (kind == CstRadius && ShowsTwice(constraint) && !constraint->IsRadius()) ||
                          (kind == CstDistance && GetMode() == DrwDimDiameterCylinder);
  SetValue(kind == CstAngle ? *stored * QORDegreeToRadian : isDiameter ? 2 * *stored : *stored);
}

// -------------------------------------------------------------------------------------------------------------- Points

void QORGenDimDescription::ComputePoints(QORDimMath* math, QORBaseUnknown_var described, QORIView_var view,
                                         QORISpecObject_var feature) {
  if (math && described && view) SetPointsFrom(*math, described, view, feature);
}

// False: the view has no generation data or no plane, and the points were left alone. A constraint
// of a kind not handled here still gives true, with DrwDimNoType as its kind.
bool QORGenDimDescription::SetPointsFrom(const QORDimMath& math, const QORBaseUnknown_var& described,
                                         const QORIView_var& view, const QORBaseUnknown_var& feature) {
  const QORIDftGenData_var data = view->GetGenerationData();
  QORMathPlane plane;
  if (!data || FAILED(data->GetPlane(plane))) return false;
  QORMathTransformation place = transformation_.value_or(QORMathTransformation());
  // A point inside a product is first brought to the view by the matrix of the product, then moved
  // by the caller's transformation.
  if (const QORIProduct_var product = feature)
    if (const std::unique_ptr<QORMathTransformation> toView{
            QORAnnViewContAccessTool::GetProductToViewMatrix(view, product)})
      place = place * *toView;

  const QORIDimCst_var constraint = described;
  const int kind = GetConstraintKind(constraint);
  const auto show = [&](const QORMathPoint& point) {
    QORMathPoint2D shown;
    plane.Project(place * point, shown.x, shown.y);
    return shown;
  };
  // If both ends of the line coincide, there is no dimension line to show, and the measured points
  // stand in for its ends.
  const bool hasLine = math.L1.DistanceTo(math.L2) >= tolerance;
  // Kept beyond this call: SetRadius and JudgeByType tell from it how the view looks at the
  // geometry.
  axis_ = QORMathDirection(place * math.V);
  const Seen seen{show(math.P1),
                  show(math.P2),
                  show(math.C),
                  show(hasLine ? math.L1 : math.P1),
                  show(hasLine ? math.L2 : math.P2),
                  show(math.C + math.V) - show(math.C),
                  plane.GetNormal(),
                  math.P1.DistanceTo(math.C)};
  if (kind == CstDistance || kind == CstLength) {
    // The radius or diameter of a cylinder comes as a distance, and just the type text tells it
    // from a real one.
    const bool isCylinder = constraint && constraint->GetTypeText() == QORCstVal_Type_CylinderRadius;
    SetKind(!isCylinder              ? QORAnnServices::GetDimType(kind)
            : constraint->IsRadius() ? DrwDimRadiusCylinder
                                     : DrwDimDiameterCylinder);
    QORAnnDescription::SetPoints(seen.lineStart, seen.lineEnd, {}, seen.start, seen.end, {}, {});
  } else if (kind == CstAngle) {
    SetAngle(seen, described);
  } else if (kind == CstRadius) {
    SetRadius(seen, constraint);
  } else {
    SetKind(DrwDimNoType);
  }
  return true;
}

// The arc may show the other way round what the constraint measures.
void QORGenDimDescription::SetAngle(const Seen& seen, const QORBaseUnknown_var& described) {
  SetKind(DrwDimAngle);
  const double shown =
      (seen.lineStart - seen.centre).GetOrientedAngleTo(seen.lineEnd - seen.centre) * QORRadianToDegree;
  const double stored = GetStoredValue(described).value_or(0);
  bool isOpposite = false;
  // If 270 degrees are shown and 90 stored, they add up to 360: the arc is the other side of the
  // same angle, and swapping its ends puts it right. With 100 shown and 90 stored neither fits,
  // agrees_ becomes false, and ComputeStatus reports a false dimension.
  if (std::abs(shown - stored) > tolerance) {
    isOpposite = std::abs(360 - (shown + stored)) < tolerance;
    agrees_ = isOpposite;
  }
  if (isOpposite)
    SetPoints(seen.lineEnd, seen.lineStart, seen.centre, seen.end, seen.start, {}, {});
  else
    SetPoints(seen.lineStart, seen.lineEnd, seen.centre, seen.start, seen.end, {}, {});
}

void QORGenDimDescription::SetRadius(const Seen& seen, const QORIDimCst_var& constraint) {
  // Without a constraint the mode set by the constructor decides.
  const bool isRadius = constraint ? constraint->IsRadius() : !IsOfDiameterFamily(GetMode());
  // Close to 1 or -1 when the circle is seen from its end, and 0 when it is seen from the side.
  // The sign tells which way its axis points.
  const double facing = axis_ * seen.normal;
  const bool isSphere = constraint && QORFGetType(GetOnlyElement(constraint)) == sphere;
  QORMathPoint2D onCircle = seen.start, foot = seen.end;
  if (isSphere && Cross(axis_, seen.normal).Norm() > tolerance) {
    onCircle = foot = seen.centre + QORMathVector2D(seen.radius, 0);  // it looks the same from everywhere
  } else if (std::abs(facing) < tolerance) {
    // Seen from the side, the circle is a line across its axis.
    SetKind(isRadius ? DrwDimRadiusCylinder : DrwDimDiameterCylinder);
    QORMathPoint2D first = seen.start, second = seen.end;
    // The projected points are good if they lie a radius apart, or two for a diameter. If not, the
    // line is built anew across the axis: with radius 5 it starts 5 away from the centre and ends
    // at the centre, or 5 beyond it for a diameter.
    if (std::abs(first.DistanceTo(second) - (isRadius ? 1 : 2) * seen.radius) > tolerance) {
      const QORMathDirection2D along = seen.axis;
      const QORMathVector2D across = seen.radius * Turned(along);
      first = seen.centre + across;
      second = isRadius ? seen.centre : seen.centre - across;
    }
    SetPoints(first, second, {}, first, second, {}, {});
    return;
  } else if (constraint) {
    // The line meets the middle of the arc, which runs counter-clockwise about its axis.
    const double radians = (seen.start - seen.centre).GetAngleTo(seen.end - seen.centre);
    // Seen from behind, the arc runs clockwise, so the sign of the angle means the opposite. For a
    // start at 0 and an end at 90 degrees the middle is at 45 from the front. From behind the arc
    // takes the other 270 degrees, and its middle is at 45 + 180 = 225.
    const bool isBehind = facing < 0;
    const bool isLongArc = isBehind ? radians >= 0 : radians < 0;
    onCircle = seen.start.Rotated(seen.centre, radians / 2 + (isLongArc ? QORPI : 0));
  }
  SetKind(isRadius ? DrwDimRadius : DrwDimDiameter);
  // Mirrored at the centre: with the centre at (2,0), a point at (5,0) gives (-1,0).
  const QORMathPoint2D opposite = seen.centre + (seen.centre - onCircle);
  if (isRadius)
    SetPoints(seen.centre, onCircle, {}, {}, foot, seen.centre, seen.centre);
  else
    SetPoints(onCircle, opposite, {}, onCircle, opposite, seen.centre, seen.centre);
}

// -------------------------------------------------------------------------------------------------------------- Status

void QORGenDimDescription::ComputeStatus(const QORBaseUnknown_var& described, const QORIView_var& view) {
  // Cleared by SetAngle when the drawn arc fits neither the stored angle nor its counterpart.
  if (!agrees_) {
    status_ = DrwDimFalse;
    return;
  }
  const QORIDftGenData_var data = view->GetGenerationData();
  const std::optional<double> stored = GetStoredValue(described);
  QORMathPlane plane;
  if (!data || !stored || FAILED(data->GetPlane(plane))) return;

  // A view that shows a part of the part only may leave out what is measured.
  const bool isBroken = QORIDrwBreakView_var(data->GetBreak()) != nullptr;
  const QORIDrwResult_var result = view;
  const QORIHlrView_var lines = result ? result->GetHlrView() : QORIHlrView_var();
  if ((isBroken || data->GetDetail() || data->GetSection()) && lines) {
    const std::unique_ptr<QOR2DBoundingBox> box(lines->GetBox());
    const QORMathPoint2D first = Pt1LDR(), second = Pt2LDR();
    bool isShown = false;
    // Breaks are asked about the whole segment between the feet. Otherwise one foot inside the box
    // of the visible lines is enough; the box is widened by 2.5 percent of its diagonal, so one of
    // 300 by 400 grows by 12.5. Without a box the dimension counts as not shown.
    if (isBroken) {
      QORIAnnViewSpec_var(view)->IsSegmentClearOfBreaks(first, second, isShown);
    } else if (box) {
      QORMathBox2D shown({box->xmin, box->ymin}, {box->xmax, box->ymax});
      shown.Inflate(0.025 * shown.GetLow().DistanceTo(shown.GetHigh()));
      isShown = shown.IsContaining(first) || shown.IsContaining(second);
    }
    if (!isShown) {
      status_ = DrwDimFalse;
      return;
    }
  }
  status_ = JudgeByType(*stored, described, plane.GetNormal());
}

// It has a length, but its line is drawn as a point.
bool QORGenDimDescription::IsSeenFromItsEnd() {
  return GetValue() > tolerance && Pt1LDC().DistanceTo(Pt2LDC()) < tolerance;
}

// A line drawn as a point makes a dimension impossible rather than false, since there is nothing
// to compare. The constraint may be null, as for a dimension of an application, and the stored
// number is then not doubled.
QORDrwDimStatus QORGenDimDescription::JudgeByType(double stored, const QORIDimCst_var& constraint,
                                                  const QORMathVector& normal) {
  const double drawn = Pt1LDC().DistanceTo(Pt2LDC());
  // The axis is parallel to the normal, in either direction.
  const bool isFacing = Cross(axis_, normal).Norm() <= tolerance;
  const auto compare = [&](double expected) {
    if (drawn < tolerance) return DrwDimImpossible;
    return std::abs(drawn - expected) <= tolerance ? DrwDimTrue : DrwDimFalse;
  };
  switch (GetMode()) {
    case DrwDimDistance:
    case DrwDimLength:
      return compare(stored);
    case DrwDimAngle: {
      // The opening angle of a cone shows truly in a view across its axis, although the axis
      // doesn't face the viewer. In other cases the plane of the angle has to lie in the view. The
      // size isn't compared here, because SetAngle has done that.
      const bool isConeFromTheSide =
          QORFGetType(GetOnlyElement(constraint)) == cone && std::abs(axis_ * normal) < tolerance;
      return isConeFromTheSide || (isFacing && drawn >= tolerance) ? DrwDimTrue : DrwDimImpossible;
    }
    case DrwDimRadius:
      if (!isFacing) return DrwDimImpossible;
      // The foot lies on the same circle.
      if (drawn >= tolerance && std::abs(Pt1LDC().DistanceTo(Pt2LDR()) - stored) > tolerance) return DrwDimFalse;
      return compare(stored);
    case DrwDimDiameter:
      // For a stored radius of 5 that is shown twice, the line has to be 10 long.
      return isFacing ? compare(ShowsTwice(constraint) ? 2 * stored : stored) : DrwDimImpossible;
    case DrwDimRadiusCylinder:
      return compare(stored);
    case DrwDimDiameterCylinder:
      return compare(ShowsTwice(constraint) ? 2 * stored : stored);
    default:
      return status_;
  }
}

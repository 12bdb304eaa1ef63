// A dimension that a view shows of a constraint or parameter of a part, computed from the points that the dimension
// solver gives in space.
#pragma once

#include <optional>

#include "host/sketch/dimsolver.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"

// Its type follows from the kind of the constraint (QORCstKind) and from how the view looks at it, unless the type is
// given. The status tells whether the view shows it in its true size (DrwDimTrue).
class QORGenDimDescription : public QORAnnDescription {
 public:
  QORGenDimDescription();
  QORGenDimDescription(const QORGenDimDescription& other) = default;
  QORGenDimDescription(QORBaseUnknown_var described, QORIView_var view);
  // For the next two, the transformation, which may be null, takes the points into the space of the view, and the kind
  // (or null) is used when there is no constraint to tell it. The feature may be the product that shows the part.
  QORGenDimDescription(QORDimMath* math, QORIView_var view, QORISpecObject_var feature, int* constraintKind,
                       QORMathTransformation* transformation);
  QORGenDimDescription(QORIDimRepresentation_var representation, int index, QORDrwDimType kind, QORIView_var view,
                       QORMathTransformation* transformation, int* constraintKind);
  // From seven points of the view (QORAnnDescription tells which), as they are: no status is found.
  QORGenDimDescription(QORIDimCst_var constraint, QORIView_var view, QORDrwDimType kind, double value, double* p1,
                       double* p2, double* p3, double* p4, double* p5, double* p6, double* p7,
                       QORMathTransformation* transformation);

  QORDrwDimStatus GetStatus() const { return status_; }
  bool IsSeenFromItsEnd();  // its line is but a point, which would tell the whole size
  void ComputePoints(QORDimMath* math, QORBaseUnknown_var described, QORIView_var view, QORISpecObject_var feature);

 private:
  struct Seen;  // the points of the solver, as the view shows them
  void Take(const QORMathTransformation* transformation, const int* constraintKind);
  void Init(const QORBaseUnknown_var& described, const QORIView_var& view, const QORDimMath* math,
            const QORBaseUnknown_var& feature);
  bool SetPointsFrom(const QORDimMath& math, const QORBaseUnknown_var& described, const QORIView_var& view,
                     const QORBaseUnknown_var& feature);
  void SetAngle(const Seen& seen, const QORBaseUnknown_var& described);
  void SetRadius(const Seen& seen, const QORIDimCst_var& constraint);
  void SetValueOf(const QORBaseUnknown_var& described);
  void ComputeStatus(const QORBaseUnknown_var& described, const QORIView_var& view);
  QORDrwDimStatus JudgeByType(double stored, const QORIDimCst_var& constraint, const QORMathVector& normal);
  int GetConstraintKind(const QORIDimCst_var& constraint) const;
  void SetKind(QORDrwDimType kind);

  QORMathVector axis_{1, 0, 0};  // of the measured circle or angle, in the space of the view
  QORDrwDimStatus status_ = DrwDimImpossible;
  bool agrees_ = true;  // the points have the value of the constraint
  bool isKindFixed_ = false;
  std::optional<QORMathTransformation> transformation_;
  std::optional<int> constraintKind_;
};

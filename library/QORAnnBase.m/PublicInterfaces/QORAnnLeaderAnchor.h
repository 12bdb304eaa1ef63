// Where one leader starts on its annotation: how far along the side of the text, and in which direction.
#pragma once

#include "host/math/math2d.h"
#include "host/runtime/object.h"

class QORAnnLeaderAnchor : public QORImplements<> {
  QOR_CLASS(QORAnnLeaderAnchor, QORBaseUnknown, QORImplementation)
 public:
  enum DeltaValueModeName : int { WithViewScale = 0, WithoutViewScale = 1 };

  QORAnnLeaderAnchor(const double& delta, const DeltaValueModeName& mode, const QORMathDirection2D& vector)
      : delta_(delta), vector_(vector), mode_(mode) {}

  double GetDelta() const { return delta_; }
  void SetDelta(const double& delta) { delta_ = delta; }
  DeltaValueModeName GetDeltaValueMode() const { return mode_; }
  void SetDeltaValueMode(const DeltaValueModeName& mode) { mode_ = mode; }
  QORMathDirection2D* GetVector() const { return new QORMathDirection2D(vector_); }  // the caller deletes it
  void SetVector(const QORMathDirection2D& vector) { vector_ = vector; }
  void InitDefaultData() { *this = QORAnnLeaderAnchor(0.0, WithoutViewScale, QORMathDirection2D()); }

 private:
  double delta_;
  QORMathDirection2D vector_;
  DeltaValueModeName mode_;
};

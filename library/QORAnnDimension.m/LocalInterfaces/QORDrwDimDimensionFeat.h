// The dimension as a feature and annotation. It is built by its model, stands where the last build put it, is tied to
// nothing but what it measures, and moves with that.
#pragma once

#include <optional>
#include <vector>

#include "host/features/unmarked.h"
#include "host/math/math2d.h"
#include "interfaces/dimension.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationComponent.h"

class QORDrwDimDimensionFeat : public QORDrwAnnotationComponent, public QORImplements<QORIUnmarked> {
  QOR_CLASS(QORDrwDimDimensionFeat, QORSpecObjectExt, QORDataExtension, "DrwDimension")

 public:
  int Update(QORBaseUnknown_var domain) override;
  int Build() override;  // a failure marks the dimension, and is no error of the feature
  unsigned char IsUpToDate(QORBaseUnknown_var domain) override;
  // What a part offers, or was hidden when it had to be built: nothing marks it.
  bool IsAskedAtEachUpdate() override;
  // Through its father only: a dimension that still has one stays, without its system and limits.
  void remove(int mode) override;

  void GetPosition(double& x, double& y) override;
  void SetPosition(double x, double y) override;

  // E_NOTIMPL, all of them.
  HRESULT GetAssociativePosition(QORBaseUnknown*&, QORAssProjectingMode&) override { return E_NOTIMPL; }
  HRESULT GetAssociativePosition(QORIDrwAssociativePosition_var&) override { return E_NOTIMPL; }
  HRESULT SetAssociativePosition(QORBaseUnknown*, double, unsigned char, QORAssPositioningBehavior,
                                 QORAssProjectingMode) override {
    return E_NOTIMPL;
  }
  HRESULT SetAssociativePosition(QORIDrwAssociativePosition_var&) override { return E_NOTIMPL; }
  HRESULT GetAssociativeOrientation(QORIDrwAssociativeOrientation_var&) override { return E_NOTIMPL; }
  HRESULT GetAssociativeOrientation(QORBaseUnknown*&, QORAssProjectingMode&) override { return E_NOTIMPL; }
  HRESULT SetAssociativeOrientation(QORIDrwAssociativeOrientation_var&) override { return E_NOTIMPL; }
  HRESULT SetAssociativeOrientation(QORBaseUnknown*, QORAssProjectingMode) override { return E_NOTIMPL; }

  // To be called before it follows an element that was changed by itself. Whoever moves the dimension, too, before the
  // next update, moves it from here.
  QORMathPoint2D KeepStart();
  void KeepStart(const QORMathPoint2D& start);
  // Once an element has moved, or a limit. They are counted from 1, limits from there. None: it has changed otherwise.
  static constexpr int FirstLimit = 4;
  void KeepMotion(int element, const std::optional<QORMathTransformation2D>& motion);
  // Of all its elements and limits, since the last update. None: they have moved apart, have got another shape,
  // or haven't changed at all.
  std::optional<QORMathTransformation2D> FindCommonMotion();

  // To as far from what it measures as it was. A line that stays as it lies in the view has come nearer when that
  // turns.
  QORMathVector2D FindWayBack(const QORMathTransformation2D& motion);

  // Between these two, the dimension doesn't hear what becomes of its elements.
  HRESULT BeforeMove() override;
  HRESULT AfterMove() override;
  bool IsMoving() const override { return isMoving_; }
  using QORDrwAnnotationComponent::Move;
  void Move(const QORMathTransformation2D& transformation) override { MoveAll(transformation, false); }
  HRESULT EquivMove(const QORMathTransformation2D& transformation) override {
    MoveAll(transformation, true);
    return S_OK;
  }

 private:
  void MoveAll(const QORMathTransformation2D& transformation, bool isEquivalent);
  // Also where its lines are cut off, or at the end of the move. Tells whether it had followed its elements.
  bool MovePlace(const QORMathTransformation2D& transformation, bool takesCuts);
  QORMathPoint2D FindPlace();

  bool isMoving_ = false, isPlacedAnew_ = false, isOnlyShifted_ = false, isLineBehind_ = false;
  std::vector<QORMathPoint2D> marks_;  // on what is measured, before the move
  // Where its lines are cut off, they only go along if what is measured has, at the end of the move.
  std::optional<QORMathTransformation2D> motionOfCuts_;
};

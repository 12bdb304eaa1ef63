// The base behaviour of every 2D annotation: where it stands in its view, and how it follows the geometry that it is
// tied to.
//
// The position and angle are stored. An associative position or orientation, where there is one, decides: each build
// takes over what it makes of its element. While the element is gone, there counts as none. All operations reach each
// other through their virtual forms, so that a kind of annotation may replace any of them.
#pragma once

#include <optional>

#include "host/features/spec_object.h"
#include "host/math/math2d.h"
#include "interfaces/annotation.h"

class QORDrwAnnotation : public QORSpecObjectExt,
                         public QORImplements<QORIDrwAnnotation, QORIMove2D, QORIDftEquivMatrixForExplode> {
  QOR_CLASS(QORDrwAnnotation, QORBaseUnknown, QORDataExtension, "DrwAnnotation")

 public:
  // A kind that replaces it calls this one first and keeps its result.
  int Build() override;
  void remove(int mode) override;  // tells the display before, unless the mode is 1

  void InitPosition(double x, double y, double degrees) override;
  void GetPosition(double& x, double& y) override;
  void SetPosition(double x, double y) override;
  void Move(double dx, double dy) override;
  double GetOrientation() override;  // degrees, as stored
  void SetOrientation(double degrees) override;
  void Rotate(double degrees) override;

  HRESULT GetAssociativePosition(QORBaseUnknown*& element, QORAssProjectingMode& mode) override;
  HRESULT GetAssociativePosition(QORIDrwAssociativePosition_var& position) override;
  HRESULT SetAssociativePosition(QORBaseUnknown* element, double value, unsigned char flag,
                                 QORAssPositioningBehavior behavior, QORAssProjectingMode mode) override;
  HRESULT SetAssociativePosition(QORIDrwAssociativePosition_var& position) override;
  HRESULT GetAssociativeOrientation(QORIDrwAssociativeOrientation_var& orientation) override;
  HRESULT GetAssociativeOrientation(QORBaseUnknown*& element, QORAssProjectingMode& mode) override;
  HRESULT SetAssociativeOrientation(QORIDrwAssociativeOrientation_var& orientation) override;
  HRESULT SetAssociativeOrientation(QORBaseUnknown* element, QORAssProjectingMode mode) override;

  // Moves: the association is undone before and made again at the new place. One with local offsets stays, and the
  // annotation goes where its element does.
  QORListValQORBaseUnknown_var GetMovable() override { return {}; }
  HRESULT BeforeMove() override;
  void Move(const QORMathTransformation2D& transformation) override;
  HRESULT AfterMove() override;
  HRESULT BeforeEquivMove() override { return BeforeMove(); }
  HRESULT EquivMove(const QORMathTransformation2D& transformation) override;
  HRESULT AfterEquivMove() override { return AfterMove(); }
  virtual bool IsMoving() const { return move_.isMoving; }  // between the beginning and the end of a move

 protected:
  // Folds the direction of an element, in radians, to the angle of a text that can be read along it.
  virtual void DoGetAngleForOrientableImpact(int mode, double& radians);
  // Scales text and leader anchors with the annotation.
  virtual HRESULT ApplySpecificScale(double scale, unsigned char equivalent);

  void ManageOrientableImpact(const QORIDrwAssociativeOrientation_var& orientation, const QORMathPoint2D& point,
                              double parameter);
  void MoveLeaders(const QORMathTransformation2D& transformation);
  // Of leaders that end on an element, when the annotation has followed its own. Free ones stay where they were put.
  void TakeBendsAlong(const QORMathVector2D& offset);
  // Hides the leaders of a text that sits on what they point at, and shows them again. By the box of the text as drawn.
  void ShowAndHideLeader();
  // Whether a move by an offset builds the annotation at its new place.
  virtual bool IsBuiltByMove() { return false; }
  // The angle that it has in the view.
  virtual double GetRadiansInView() { return GetOrientation() * QORDegreeToRadian; }
  // A mirror has moved it. Its text, which isn't mirrored, belongs where the image lies: that is read backwards, or
  // else stands on its head.
  virtual void StayInImage(bool isImageReadBackwards) { (void)isImageReadBackwards; }

 private:
  HRESULT ValuatePosition(const QORMathPoint2D& point);
  void FollowPosition();
  void FollowOrientation();
  double GetLeaderSymbolSize(const QORIDrwLeader_var& leader);
  HRESULT ScaleLeaderAnchors();
  void PrivateMove(const QORMathTransformation2D& transformation, unsigned char equivalent);

  // What a move needs to make the association again; not stored.
  struct MoveState {
    QORBaseUnknown_var reference;
    QORAssPositioningBehavior behavior = AssDefaultBehavior;
    QORAssProjectingMode mode = AssNearestPoint;
    bool isMoving = false;
    // Of another annotation that it stands beside: where that was, and how both are moved. None: that one stays. It may
    // have followed its own element to the new place already, so what stands beside it goes by where it ends.
    QORMathPoint2D place;
    std::optional<QORMathTransformation2D> commonMotion;
  } move_;
};

// The direction of what the orientation follows, at a point on it; zero when it has none there. The mode is that of the
// orientation, and may be changed.
QORMathVector2D GetReferenceDirection(const QORIDrwAssociativeOrientation_var& orientation, const QORMathPoint2D& point,
                                      double parameter, int& mode);

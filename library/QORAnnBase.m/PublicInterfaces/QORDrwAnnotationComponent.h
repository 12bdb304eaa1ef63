// An annotation that carries text: simple texts, balloons, datum and tolerance symbols, roughness symbols. It adds a
// text style, a frame, leaders and a legacy element that draws it. All of it lives in the feature's attributes.
#pragma once

#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotation.h"

class QORDrwAnnotationComponent
    : public QORDrwAnnotation,
      public QORImplements<QORIDrwAnnotationComponent, QORIDrwEltWithLeader, QORIAnnEltWith3DLeader> {
  QOR_CLASS(QORDrwAnnotationComponent, QORBaseUnknown, QORDataExtension, "DrwAnnotationComponent")

 public:
  int Build() override { return QORDrwAnnotation::Build(); }

  int UpdateLeader() override { return 0; }
  void SetOrientationReference(int code) override;
  int GetOrientationReference() override;
  void SetGlobalTextStyle(QORIDrwTextStyle_var style) override;
  QORIDrwTextStyle_var GetGlobalTextStyle() override;
  void SetGlobalFrame(QORIDrwAnnFrame_var frame) override;
  QORIDrwAnnFrame_var GetGlobalFrame() override;
  void GetTextBox(QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight, QORMathPoint2D& upperLeft,
                  QORMathPoint2D& upperRight) override;
  HRESULT SetTextBoxDisplay(QORDftTextBoxDisplay display) override;
  HRESULT GetTextBoxDisplay(QORDftTextBoxDisplay& display) override;

  QORIDrwLeader_var GetLeader(int index) override;
  int GetNbLeader() override;
  void AddLeader(QORIDrwLeader_var leader) override;
  void RemoveLeader(int index) override;
  void RemoveLeader(QORIDrwLeader_var leader) override;
  void GetLeaderAnchorPoints(QORListPtrQORMathPoint2D& points, QORRawCollint& codes) override;
  QORMathPoint2D GetLeaderAnchorPoint(int index) override;
  HRESULT GetAnchorDeltas(QORRawColldouble& deltas) override;
  HRESULT GetAnchorDeltasAndVectors(QORRawColldouble& deltas, QORListPtrQORMathDirection2D& directions) override;
  void SetLeadersVisualization(int mode) override;
  int GetLeadersVisualization() override;
  HRESULT IsBlankingLeaderOnBBoxActive(unsigned char& active) override;
  HRESULT SetBlankingLeaderOnBBoxMode(unsigned char mode) override;

  QORIAnn3DLeader_var Get3DLeader(int index) override;
  int GetNb3DLeader() override;
  HRESULT Add3DLeader(int anchorPoint, double x, double y, double z, QORIAnn3DLeader_var& leader,
                      QORSymbolType symbol) override;
  void Remove3DLeader(int index) override;

 protected:
  // Hands the leaders to the legacy text, which draws them. For the Build of the kinds that it draws.
  virtual int BuildYqLeader();
  // A text that is meant for the sheet stays the same there, however the view is turned.
  double GetRadiansInView() override;
  double GetRadiansOfView();  // on the sheet
};

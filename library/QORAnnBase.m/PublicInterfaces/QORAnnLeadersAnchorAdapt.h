// Base of what annotations answer about the places where their leaders start: a kind tells how many it has.
#pragma once

#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnLeaderAnchor.h"

class QORAnnLeadersAnchorAdapt : public QORImplements<QORIAnnLeadersAnchor> {
 public:
  HRESULT SetLeaderAnchor(int, const QORAnnLeaderAnchor*) override { return E_NOTIMPL; }
  HRESULT GetLeaderAnchor(int index, QORAnnLeaderAnchor*& anchor) override;
  HRESULT GetLeaderAnchorList(QORListValQORBaseUnknown_var& anchors) override;
  HRESULT GetNbAnchorPoint(int& count) override;
  HRESULT GetAnnVersion(int&) override { return E_NOTIMPL; }

 protected:
  static QORBaseUnknown_var LeadAnchCastToQORBaseUnknown_var(const double& delta,
                                                             const QORAnnLeaderAnchor::DeltaValueModeName& mode,
                                                             const QORMathDirection2D& vector);
};

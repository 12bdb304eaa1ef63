// How far leaders are shifted along the text of their annotation. Up to version 5 annotations may have stored that with
// the scale of the view in it, and say so leader by leader.
#pragma once

#include "host/features/spec_object.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnLeaderAnchor.h"

class QORDrwAnnotDeltaValueModesToolbox {
 public:
  using DeltaValueModeName = QORAnnLeaderAnchor::DeltaValueModeName;

  static bool IsDeltaValueModesPropDefine(const QORIProperty_var& properties);
  static HRESULT GetDeltaValueModesProp(const QORIProperty_var& properties, CORBAAny& value);
  // Leaders count from 1. E_FAIL: nothing is stored for that one.
  static HRESULT GetDeltaValueModesProp(const QORIProperty_var& properties, const int& version, const int& leader,
                                        DeltaValueModeName& mode);
  // In millimetres on paper.
  static HRESULT GetDeltaWithoutViewScale(QORBaseUnknown_var element, const int& version,
                                          const QORAnnLeaderAnchor* anchor, double& delta);
  static HRESULT GetDeltaWithoutViewScale(QORBaseUnknown_var element, const QORAnnLeaderAnchor* anchor, double& delta);
};

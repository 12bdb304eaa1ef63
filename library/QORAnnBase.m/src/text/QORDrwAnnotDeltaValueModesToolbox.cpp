/*
 * Works out whether the delta of a leader's anchor contains the scale of the view, and takes that
 * scale out. Before version 6 this was a matter of a mode for each leader, kept in a property as a
 * sequence; from version 6 on a delta never counts as scaled. The last method finds the version of
 * the element itself and hands over to the one above it.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotDeltaValueModesToolbox.h"

#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/runtime/value.h"
#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

using Toolbox = QORDrwAnnotDeltaValueModesToolbox;

namespace {

constexpr const char* Property = "DeltaValueModes";
constexpr int FirstVersionWithoutScale = 6;

// A damaged scale counts as 1.
double Sound(double scale) {
  // The limits themselves are accepted. NaN fails both comparisons and so counts as 1 too, which
  // keeps the division by this value defined.
  return scale >= GetDrwTolerance(DrwSmallestScale) && scale <= GetDrwTolerance(DrwLargestScale) ? scale : 1.0;
}

}  // namespace

bool Toolbox::IsDeltaValueModesPropDefine(const QORIProperty_var& properties) {
  return !AnnMissing(properties) && properties->HasProperty(Property);
}

HRESULT Toolbox::GetDeltaValueModesProp(const QORIProperty_var& properties, CORBAAny& value) {
  return AnnMissing(properties) ? E_UNEXPECTED : properties->GetProperty(Property, value);
}

HRESULT Toolbox::GetDeltaValueModesProp(const QORIProperty_var& properties, const int& version, const int& leader,
                                        DeltaValueModeName& mode) {
  if (AnnMissing(properties)) return E_UNEXPECTED;
  mode = version >= FirstVersionWithoutScale ? QORAnnLeaderAnchor::WithoutViewScale : QORAnnLeaderAnchor::WithViewScale;
  // The property matters only below version 6. Version 5 without it gives WithViewScale, version 6
  // gives WithoutViewScale even if the property is there.
  if (version >= FirstVersionWithoutScale || !IsDeltaValueModesPropDefine(properties)) return S_OK;
  CORBAAny value;
  _SEQUENCE_CORBAAny modes;
  if (AnnFails(SUCCEEDED(GetDeltaValueModesProp(properties, value)) && value.Get(modes))) return E_UNEXPECTED;
  short stored = 0;
  // Leaders count from 1, so leader 1 reads modes[0]. A leader without an entry gives E_FAIL, and
  // mode keeps the default for the version.
  if (leader < 1 || leader > modes.length() || !modes[leader - 1].Get(stored)) return E_FAIL;
  mode = static_cast<DeltaValueModeName>(stored);
  return S_OK;
}

HRESULT Toolbox::GetDeltaWithoutViewScale(QORBaseUnknown_var element, const int& version,
                                          const QORAnnLeaderAnchor* anchor, double& delta) {
  const QORIDrwEltInView_var inView = element;
  if (AnnMissing(anchor) || AnnMissing(inView)) return E_UNEXPECTED;
  const bool isOld = version < FirstVersionWithoutScale;
  // Each mode other than WithoutViewScale is treated as scaled.
  const bool hasScale = anchor->GetDeltaValueMode() != QORAnnLeaderAnchor::WithoutViewScale;
  const QORIView_var view = inView->GetParentView();
  double scale = 1.0;
  // A view with a make-up has a scale of its own; otherwise a 3D context may supply one. With
  // neither, the delta is returned undivided.
  if (QORDftModelToolbox::FindMakeup(view)) {
    if (isOld && hasScale) scale = QORDftModelToolbox::GetScaleOfView(view);
  } else if (const QORIDft3DViewContext_var context = view; context && !isOld && hasScale) {
    // The context holds the inverse of a scale: a factor of 0.5 gives the scale 2, and a delta of
    // 10 becomes 5.
    scale = static_cast<float>(1.0 / Sound(context->GetFactor()));
  }
  delta = anchor->GetDelta() / scale;
  return S_OK;
}

HRESULT Toolbox::GetDeltaWithoutViewScale(QORBaseUnknown_var element, const QORAnnLeaderAnchor* anchor, double& delta) {
  const QORIAnnLeadersAnchor_var anchors = element;
  if (AnnMissing(anchor) || AnnMissing(anchors)) return E_UNEXPECTED;
  // If GetAnnVersion sets nothing, the element is treated as new and no scale is taken out.
  int version = FirstVersionWithoutScale;
  anchors->GetAnnVersion(version);
  return GetDeltaWithoutViewScale(element, version, anchor, delta);
}

/*
 * Supplies default anchors for leaders: no distance, no view scale and a default direction,
 * answered with S_NOTAPPLIED. The list takes its length from GetNbAnchorPoint, whose version here
 * fails, so without an override of that the list stays empty and the answer is E_UNEXPECTED.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnLeadersAnchorAdapt.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QORBaseUnknown_var QORAnnLeadersAnchorAdapt::LeadAnchCastToQORBaseUnknown_var(
    const double& delta, const QORAnnLeaderAnchor::DeltaValueModeName& mode, const QORMathDirection2D& vector) {
  return QORBaseUnknown_var::Adopt(new QORAnnLeaderAnchor(delta, mode, vector));
}

HRESULT QORAnnLeadersAnchorAdapt::GetLeaderAnchor(int, QORAnnLeaderAnchor*& anchor) {
  // A new object at each call, which passes to the caller.
  anchor = new QORAnnLeaderAnchor(0.0, QORAnnLeaderAnchor::WithoutViewScale, QORMathDirection2D());
  return S_NOTAPPLIED;
}

HRESULT QORAnnLeadersAnchorAdapt::GetLeaderAnchorList(QORListValQORBaseUnknown_var& anchors) {
  anchors.RemoveAll();
  int count = 0;
  if (AnnFails(SUCCEEDED(GetNbAnchorPoint(count)))) return E_UNEXPECTED;
  for (int i = 0; i < count; ++i)
    anchors.Append(LeadAnchCastToQORBaseUnknown_var(0.0, QORAnnLeaderAnchor::WithoutViewScale, QORMathDirection2D()));
  return S_NOTAPPLIED;
}

HRESULT QORAnnLeadersAnchorAdapt::GetNbAnchorPoint(int& count) {
  count = -1;
  return E_NOTIMPL;
}

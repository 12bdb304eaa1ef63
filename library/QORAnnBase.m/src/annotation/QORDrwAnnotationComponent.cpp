/*
 * Keeps what belongs to an annotation's appearance: text style, frame, display of the text box and
 * leaders, both in the drawing and in space. Each call fetches the attributes anew, so the object
 * holds no state of its own here. The two kinds of leaders are kept in separate lists that are
 * worked on in the same way, with the index checks in one place. A new leader takes over the
 * annotation's look before it joins its list.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationComponent.h"

#include "host/drawing/annotation_parts.h"
#include "host/drawing/visualization.h"
#include "host/features/document.h"
#include "host/features/feature_types.h"
#include "interfaces/public.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnLeaderAnchor.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnLeaderFactory.h"

QOR_TIE(QORDrwAnnotationComponent, QORIDftEquivMatrixForExplode, QORIDrwAnnotation, QORIDrwAnnotationComponent,
        QORIDrwEltWithLeader, QORIMove2D, QORISpecObject, LifeCycleObject, QORIAnnEltWith3DLeader)

using Keys = QORKeySetDraftCatalog;

namespace {

constexpr const char* TextBoxDisplay = "DisplayModeTextBox";

// Applied when a display is set and again when it is read, because the attribute holds a bare
// integer.
bool IsTextBoxDisplay(int display) {
  return display == TextBoxValue || display == TextBoxBox || display == TextBoxHide;
}

// A list attribute of leaders, counted from 1.
class LeaderList {
 public:
  // The default argument is evaluated where the list is made, so a missing access is reported for
  // the calling method and not for this constructor. The list can still be used then: it is empty
  // and refuses to append.
  LeaderList(QORBaseUnknown* component, const QORISpecAttrKey_var& key,
             std::source_location where = std::source_location::current())
      : access_(component), key_(key) {
    AnnMissing(access_, where);
  }
  int Size() const { return access_ ? access_->GetListSize(key_) : 0; }
  QORISpecObject_var Get(int index) const {
    // Size is 0 without access, so the range test also keeps the null pointer from being used.
    return index >= 1 && index <= Size() ? access_->GetSpecObject(key_, index) : QORISpecObject_var();
  }
  HRESULT Append(const QORISpecObject_var& leader) const {
    return access_ ? access_->SetSpecObject(key_, leader) : E_UNEXPECTED;
  }
  void Remove(int index) const {  // 0: all
    // Without access any index but 0 ends here, which is why only the branch for 0 has to test
    // access_ again.
    if (index < 0 || index > Size()) return;
    if (index > 0)
      access_->RemoveAt(key_, index);
    else if (access_)
      access_->Unset(key_);
  }
  void Remove(const QORISpecObject_var& leader) const {
    if (access_ && leader) access_->RemoveObject(key_, leader);
  }

 private:
  QORISpecAttrAccess_var access_;
  QORISpecAttrKey_var key_;
};

// A new leader looks like its annotation.
void CopyLook(const QORBaseUnknown_var& annotation, const QORBaseUnknown_var& leader) {
  // If either side has no visual properties, the leader keeps the look it was made with. Whole and
  // lines are copied separately, so failing to read one does not hold up the other.
  const QORIVisProperties_var from = annotation;
  const QORIVisProperties_var to = leader;
  if (!from || !to) return;
  for (const QORVisGeomType part : {VisGeomWhole, VisGeomLines}) {
    QORVisPropertiesValues values;
    if (SUCCEEDED(from->GetPropertiesAtt(values, VisAll, part, 0, 1))) to->SetPropertiesAtt(values, VisAll, part, 0, 0);
  }
}

}  // namespace

// ---- Style, frame, text box

int QORDrwAnnotationComponent::GetOrientationReference() {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return 0;
  QORIDrwAssociativeOrientation_var orientation;
  GetAssociativeOrientation(orientation);
  // A live orientation link always counts as 1, whatever code is stored. The stored one matters
  // only without such a link.
  return orientation ? 1 : access->GetInt(Keys::GetKeyDrwAnnotationComponentOrientationReference());
}

void QORDrwAnnotationComponent::SetOrientationReference(int code) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (!AnnMissing(access)) access->SetInt(Keys::GetKeyDrwAnnotationComponentOrientationReference(), code);
}

void QORDrwAnnotationComponent::SetGlobalTextStyle(QORIDrwTextStyle_var style) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (!AnnMissing(access)) access->SetSpecObject(Keys::GetKeyDrwAnnotationComponentTextStyle(), style);
}

QORIDrwTextStyle_var QORDrwAnnotationComponent::GetGlobalTextStyle() {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return nullptr;
  return access->GetSpecObject(Keys::GetKeyDrwAnnotationComponentTextStyle());
}

void QORDrwAnnotationComponent::SetGlobalFrame(QORIDrwAnnFrame_var frame) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return;
  const QORISpecAttrKey_var key = Keys::GetKeyDrwAnnotationComponentGlobalTextFrame();
  // Null takes the value away from the attribute, whereas SetGlobalTextStyle hands a null style on
  // to be stored.
  if (frame)
    access->SetSpecObject(key, frame);
  else
    access->Unset(key);
}

QORIDrwAnnFrame_var QORDrwAnnotationComponent::GetGlobalFrame() {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return nullptr;
  return access->GetSpecObject(Keys::GetKeyDrwAnnotationComponentGlobalTextFrame());
}

HRESULT QORDrwAnnotationComponent::SetTextBoxDisplay(QORDftTextBoxDisplay display) {
  if (!IsTextBoxDisplay(display)) return E_FAIL;
  const QORISpecAttribute_var attribute = AddAttribute(TextBoxDisplay, tk_integer, sp_IN);
  return attribute ? attribute->SetInt(display) : E_FAIL;
}

HRESULT QORDrwAnnotationComponent::GetTextBoxDisplay(QORDftTextBoxDisplay& display) {
  const QORISpecAttribute_var attribute = GetAttribute(TextBoxDisplay);
  // A missing attribute counts as 0. Any number that is not one of the known displays is given out
  // as TextBoxValue, so the cast is never applied to an unknown one.
  const int stored = attribute ? attribute->GetInt() : 0;
  display = IsTextBoxDisplay(stored) ? static_cast<QORDftTextBoxDisplay>(stored) : TextBoxValue;
  return S_OK;
}

// ---- Leaders

QORIDrwLeader_var QORDrwAnnotationComponent::GetLeader(int index) {
  return LeaderList(GetImpl(), Keys::GetKeyDrwAnnotationComponentLeaderList()).Get(index);
}

int QORDrwAnnotationComponent::GetNbLeader() {
  return LeaderList(GetImpl(), Keys::GetKeyDrwAnnotationComponentLeaderList()).Size();
}

void QORDrwAnnotationComponent::AddLeader(QORIDrwLeader_var leader) {
  if (!leader) return;
  CopyLook(GetImpl(), leader);
  LeaderList(GetImpl(), Keys::GetKeyDrwAnnotationComponentLeaderList()).Append(leader);
}

// Index 0 removes all leaders, not the first one; the first has index 1. An index out of range
// does nothing.
void QORDrwAnnotationComponent::RemoveLeader(int index) {
  LeaderList(GetImpl(), Keys::GetKeyDrwAnnotationComponentLeaderList()).Remove(index);
}

void QORDrwAnnotationComponent::RemoveLeader(QORIDrwLeader_var leader) {
  LeaderList(GetImpl(), Keys::GetKeyDrwAnnotationComponentLeaderList()).Remove(QORISpecObject_var(leader));
}

QORMathPoint2D QORDrwAnnotationComponent::GetLeaderAnchorPoint(int index) {
  QORListPtrQORMathPoint2D points;
  QORRawCollint codes;
  GetLeaderAnchorPoints(points, codes);
  // Copied before the loop below frees the points. An index out of range gives a default point, so
  // a caller that must tell the two apart has to check the index itself.
  const QORMathPoint2D wanted = index >= 1 && index <= points.Size() ? *points[index] : QORMathPoint2D();
  for (QORMathPoint2D* point : points) delete point;
  return wanted;
}

HRESULT QORDrwAnnotationComponent::GetAnchorDeltas(QORRawColldouble& deltas) {
  const QORIAnnLeadersAnchor_var anchors = GetImpl();
  if (AnnMissing(anchors)) return E_UNEXPECTED;
  QORListValQORBaseUnknown_var list;
  const HRESULT result = anchors->GetLeaderAnchorList(list);
  if (AnnFails(SUCCEEDED(result))) return E_UNEXPECTED;
  // Values are appended to whatever deltas already holds. An anchor of another class is passed
  // over, so the place of a value need not be the index of its leader.
  for (const QORBaseUnknown_var& each : list)
    if (const QORAnnLeaderAnchor* anchor = QORCast<QORAnnLeaderAnchor>(each)) deltas.Append(anchor->GetDelta());
  return result;
}

HRESULT QORDrwAnnotationComponent::GetAnchorDeltasAndVectors(QORRawColldouble&, QORListPtrQORMathDirection2D&) {
  return E_NOTIMPL;
}

void QORDrwAnnotationComponent::SetLeadersVisualization(int mode) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (!AnnMissing(access)) access->SetInt(Keys::GetKeyDrwAnnotationComponentShowLeaders(), mode);
}

int QORDrwAnnotationComponent::GetLeadersVisualization() {
  const QORISpecAttrAccess_var access = GetImpl();
  const QORISpecAttrKey_var key = Keys::GetKeyDrwAnnotationComponentShowLeaders();
  // Leaders are visible as long as nobody has stored a mode, the same default from which
  // ShowAndHideLeader starts.
  return !AnnMissing(access) && access->IsValued(key) ? access->GetInt(key) : 1;
}

HRESULT QORDrwAnnotationComponent::IsBlankingLeaderOnBBoxActive(unsigned char& active) {
  const QORISpecAttrAccess_var access = GetImpl();
  const QORISpecAttrKey_var key = Keys::GetKeyDrwAnnotationComponentLeaderBlankingBBx();
  // Blanking is on unless a zero was stored explicitly; a missing access or an unset attribute
  // also means on.
  active = !access || !access->IsValued(key) || access->GetInt(key) != 0;
  return S_OK;
}

HRESULT QORDrwAnnotationComponent::SetBlankingLeaderOnBBoxMode(unsigned char mode) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  // The key is asked of the object by name, and an object that knows no such attribute answers
  // S_NOTAPPLIED without a write. Any non-zero mode is stored as 1.
  const QORISpecAttrKey_var key = access->GetAttrKey("LeaderBlankingBBx");
  return key ? access->SetInt(key, mode != 0) : S_NOTAPPLIED;
}

// ---- Leaders in space

QORIAnn3DLeader_var QORDrwAnnotationComponent::Get3DLeader(int index) {
  return LeaderList(GetImpl(), Keys::GetKeyDrwAnnotationComponent3DLeaderList()).Get(index);
}

int QORDrwAnnotationComponent::GetNb3DLeader() {
  return LeaderList(GetImpl(), Keys::GetKeyDrwAnnotationComponent3DLeaderList()).Size();
}

// Makes the leader in the annotation's own container and appends it to the list of those in space.
// leader is set as soon as it exists, so only the returned result tells whether it also got into
// the list.
HRESULT QORDrwAnnotationComponent::Add3DLeader(int anchorPoint, double x, double y, double z,
                                               QORIAnn3DLeader_var& leader, QORSymbolType symbol) {
  const QORISpecObject_var feature = GetImpl();
  if (AnnMissing(feature)) return E_UNEXPECTED;
  const QORIContainer_var container = feature->GetFeatContainer();
  if (AnnMissing(container)) return E_UNEXPECTED;
  // The standard behaviour places the anchor itself.
  unsigned char isStandard = 0;
  const QORIDftElementWithLeader_var element = GetImpl();
  // The caller's anchor point is kept if the element has no such behaviour or fails to tell.
  if (element && SUCCEEDED(element->GetStandardBehavior(&isStandard)) && isStandard) anchorPoint = 0;

  leader = QORAnnLeaderFactory::Create3DLeader(container, anchorPoint, x, y, z, symbol);
  if (!leader) return E_FAIL;
  CopyLook(GetImpl(), leader);
  return LeaderList(GetImpl(), Keys::GetKeyDrwAnnotationComponent3DLeaderList()).Append(leader);
}

// As for the leaders in the drawing, index 0 clears the whole list.
void QORDrwAnnotationComponent::Remove3DLeader(int index) {
  LeaderList(GetImpl(), Keys::GetKeyDrwAnnotationComponent3DLeaderList()).Remove(index);
}

// What happens to a dimension system when it, or one of its members, is removed or put back.
#include <algorithm>
#include <cmath>

#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/features/postponed.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/ChainedValues.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MovedTogether.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/FirstMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMembership.h"
#include "library/QORAnnDimensionSystem.m/PublicInterfaces/QORModifySystemChild.h"

class QORDrwDimSystemFeat : public QORSpecObjectExt {
  QOR_CLASS(QORDrwDimSystemFeat, QORSpecObjectExt, QORDataExtension, "DrwDimSystem")

 public:
  int Update(QORBaseUnknown_var domain) override;
  void Remove(const QORBaseUnknown_var& component, int flag) override;
  void remove(int mode) override;

 private:
  bool isBeingRemoved_ = false;
};
QOR_TIE(QORDrwDimSystemFeat, QORISpecObject, LifeCycleObject)

namespace {

// How a member stands, and how much room its value takes.
struct Stand {
  explicit Stand(const QORIDrwDimDimension_var& of)
      : member(of), lines(of), extent(GetValueTextExtent(of)), isMarked(IsMarked(of)) {
    QORMathPoint2D corner, opposite;
    if (SUCCEEDED(GetFarthestPair(GetValueBox(of), corner, opposite))) diagonal = corner.DistanceTo(opposite);
  }
  bool IsKept() const {
    const Stand now(member);
    constexpr double tolerance = GetDrwTolerance(DrwLength);
    const auto isNear = [](const QORMathPoint2D& a, const QORMathPoint2D& b) { return a.DistanceTo(b) < tolerance; };
    return now.isMarked <= isMarked && std::abs(now.extent - extent) < tolerance &&
           std::abs(now.diagonal - diagonal) < tolerance && std::ranges::equal(now.lines.ends, lines.ends, isNear) &&
           std::ranges::equal(now.lines.anchors, lines.anchors, isNear);
  }

  QORIDrwDimDimension_var member;
  MemberLines lines;
  double extent;        // of the value, along the line
  double diagonal = 0;  // which tells when it gets another line
  bool isMarked;
};

}  // namespace

// Members that have followed what they measure fall in line again. What undo has put back stands right.
int QORDrwDimSystemFeat::Update(QORBaseUnknown_var domain) {
  const SystemMembers members = GetMembers(GetImpl());
  if (const QORIDrwDimDimension_var first = GetFirstMember(GetImpl())) FollowTogether(first);
  const bool isDue = !IsUpToDate(domain);
  std::vector<Stand> waiting;
  for (const QORIDrwDimDimension_var& member : members)
    if (!QORISpecObject_var(member)->IsUpToDate(domain)) waiting.emplace_back(member);
  const int result = QORSpecObjectExt::Update(domain);
  const QORIDrwDimLineUp_var layout = GetImpl();
  // Others may have been marked only because the first one, which leads them, wasn't back yet.
  const auto isBack = [](const Stand& each) { return each.isMarked && !IsMarked(each.member); };
  const bool mayOthersBeBack = std::ranges::any_of(waiting, isBack) && std::ranges::any_of(members, IsMarked);
  if (!layout || (!isDue && !mayOthersBeBack && std::ranges::all_of(waiting, &Stand::IsKept))) return result;
  for (const QORIDrwDimDimension_var& member : members)
    if (IsMarked(member)) QORISpecObject_var(member)->Build();
  layout->LineUp(nullptr);
  SetUpToDate(1);
  return result;
}

// A member goes while it still has its place: the others close ranks, unless they go too. What only waits for that
// needs no update before, or each of many that leave together would have all others laid out anew.
void QORDrwDimSystemFeat::Remove(const QORBaseUnknown_var& component, int flag) {
  const QORPostponed::Scope untilItHasLeft;  // values go back to their places when it makes room
  bool wasFirst = false;
  if (const QORIDrwDimDimension_var member = component) {
    const auto hasFollowed = [](const QORISpecObject_var& each) { return each->IsUpToDate(nullptr); };
    if (!isBeingRemoved_ && !std::ranges::all_of(GetMembers(GetImpl()), hasFollowed)) CatchUp(GetImpl());
    wasFirst = GetFirstMember(GetImpl()) == member;
    QORDelete deletion(member);
    if (const QORIModelEvents_var events = GetImpl()) events->Dispatch(QORModifySystemChild(GetImpl(), &deletion));
    const QORIDrwDimLineUp_var layout = GetImpl();
    if (layout && !isBeingRemoved_) layout->RemoveDimension(member);
  }
  QORSpecObjectExt::Remove(component, flag);
  if (wasFirst && !isBeingRemoved_) LeadAnew(GetImpl());
}

void QORDrwDimSystemFeat::remove(int mode) {
  if (isBeingRemoved_) return;
  isBeingRemoved_ = true;
  QORSpecObjectExt::remove(mode);
  isBeingRemoved_ = false;
}

// Distances between lines, and the room for values, are those on paper. A view that is only moved changes none of them.
class QORDrwDimSystemViewObserver : public QORImplements<QORIDftViewPositioningObserver> {
  QOR_CLASS(QORDrwDimSystemViewObserver, QORIDftViewPositioningObserver, QORInterfaceExtension, "DrwDimSystem")

 public:
  void AfterViewPositioned() override { LineUpForScale(GetImpl()); }
};
QOR_BOA(QORDrwDimSystemViewObserver, QORIDftViewPositioningObserver)

// The layout starts anew from the members that were put back. They stand right for the settings that came back with
// them, also one that was put aside.
class QORDrwDimSystemUndoRedo : public QORImplements<QORIDrwUndoRedo> {
  QOR_CLASS(QORDrwDimSystemUndoRedo, QORIDrwUndoRedo, QORInterfaceExtension, "DrwDimSystem")

 public:
  void AfterUndoRedo() override {
    const QORIDrwDimLineUp_var layout = GetImpl();
    if (!AnnMissing(layout)) layout->Reset();
    QORISpecObject_var(GetImpl())->SetUpToDate(1);
    ArrangeMembersSoon(GetImpl());
    QORAnnModelToolbox::DispatchModify(GetImpl());  // nothing of it is drawn, but lists of what a view holds show it
  }
};
QOR_BOA(QORDrwDimSystemUndoRedo, QORIDrwUndoRedo)

// What happens to a dimension and its early objects when they are undone, copied and removed.
#include <algorithm>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/features/document.h"
#include "host/runtime/error.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionCopies.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MadeForDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/SuspendedSubscription.h"

// ---------------------------------------------------------------------------------------------------------------- Undo

// The legacy element is made anew: it takes no part in undo.
class QORDrwDimUndoRedo : public QORImplements<QORIDrwUndoRedo> {
  QOR_CLASS(QORDrwDimUndoRedo, QORIDrwUndoRedo, QORInterfaceExtension, "DrwDimension")

 public:
  void AfterUndoRedo() override {
    const QORIDrwDimDimensionMdl_var model = GetImpl();
    if (AnnMissing(model) || AnnFails(!model->IsNull())) return;
    // Whoever began to move it, as a system that it was to join, is past or gone.
    model->SetBuildInactiveFlag(NoMove);
    QORAnnModelToolbox::DeactivateComponent(GetImpl());
    QORAnnModelToolbox::ActivateComponent(GetImpl());
    QORDrwAnnComponentServices::UnsetLinkToYqObject(GetImpl());
    constexpr int Unknown = -1;
    model->SetMultiTolStatus(Unknown);
    // It may measure other elements than before the step, or none.
    if (const QORIDrwDimDimension_var dimension = GetImpl())
      const SuspendedSubscription renewed(QORDrwDimServices::GetDimensionEarly(dimension));
    // What a foreshortened line begins at may have come back, and nobody listens to it.
    QORBaseUnknown_var beginPoint;
    if (QORDrwForshortenServices::GetBeginingPointReference(GetImpl(), beginPoint) == S_OK) {
      const SuspendedSubscription renewed(GetImpl());
    }
    // The step may have moved members only, and its system remembers where they stood.
    const QORIDrwDimLineUp_var layout = QORDrwDimServices::DimensionInASystem(GetImpl());
    if (layout) layout->Reset();
    model->Build(DrwOriginUpdate);
    // What can't be measured any more is shown as it was.
    QORIYqDimension_var drawn;
    if (FAILED(model->GetLegacyDimension(drawn))) model->Build(DrwOriginBuild);
  }
};
QOR_BOA(QORDrwDimUndoRedo, QORIDrwUndoRedo)

// An early object hands it on to its dimension.
class QORDrwDimEarlysUndoRedo : public QORImplements<QORIDrwUndoRedo> {
  QOR_CLASS(QORDrwDimEarlysUndoRedo, QORIDrwUndoRedo, QORInterfaceExtension, "QORDrwDimLinesEarly",
            "QORDrwDimValueEarly")

 public:
  void AfterUndoRedo() override {
    const QORIDrwUndoRedo_var dimension = GetDimensionOf(GetImpl());
    if (!AnnMissing(dimension)) dimension->AfterUndoRedo();
  }
};
QOR_BOA(QORDrwDimEarlysUndoRedo, QORIDrwUndoRedo)

class QORDrwYqEarlyUndoRedo : public QORDrwDimEarlysUndoRedo {
  QOR_CLASS(QORDrwYqEarlyUndoRedo, QORIDrwUndoRedo, QORInterfaceExtension, "QORDrwDimensionEarly")
};
QOR_BOA(QORDrwYqEarlyUndoRedo, QORIDrwUndoRedo)

// ---------------------------------------------------------------------------------------------------------------- Copy

// A copy lets go of a constraint that stayed behind.
class QOREDrwDimEarlyCCP : public ObjectCCP_EARLYSPEC {
  QOR_CLASS(QOREDrwDimEarlyCCP, ObjectCCP_EARLYSPEC, QORCodeExtension, "QORDrwDimensionEarly")

 public:
  int Update(QORBaseUnknown_Associations& associations, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const QORISpecObject_var early = GetImpl();
    const QORIContainer_var container = early ? early->GetFeatContainer() : QORIContainer_var();
    if (AnnMissing(format) || AnnMissing(container)) return 0;
    const int result = ObjectCCP_EARLYSPEC::Update(associations, format, targets);
    if (QORSpecIsClipSource(container)) return result;
    const DimSlots slots(early);
    const QORISpecObject_var constraint = slots.Get(DimensionInstanceBlock.Constraint);
    if (!constraint) return result;
    const QORIContainer_var other = constraint->GetFeatContainer();
    if (AnnMissing(other)) return 0;
    if (!(other == container)) slots.Unset(DimensionInstanceBlock.Constraint);
    return result;
  }
};
QOR_BOA(QOREDrwDimEarlyCCP, QORICutAndPastable)

// ------------------------------------------------------------------------------------------------------------- Removal

// Takes the measured constraint with it, and what was made for that alone. An early object that still has its dimension
// stays.
class QOREDrwDimensionEarlyLifeCycleObject : public QORSpecLifeCycleObjectExt {
  QOR_CLASS(QOREDrwDimensionEarlyLifeCycleObject, QORSpecLifeCycleObjectExt, QORInterfaceExtension,
            "QORDrwDimensionEarly")

 public:
  void remove(int mode) override;
};
QOR_BOA(QOREDrwDimensionEarlyLifeCycleObject, LifeCycleObject)

bool IsMeasuredByAnother(const QORISpecObject_var& constraint, const QORISpecObject_var& early) {
  QORListValQORISpecAttribute_var links;
  constraint->ListPointing(links);
  return std::ranges::any_of(links, [&](const QORISpecAttribute_var& link) {
    const QORISpecObject_var owner = link->GetOwner();
    return !(owner == early) && owner->GetImpl()->IsAKindOf("QORDrwDimensionEarly") &&
           owner->GetFeatContainer() == constraint->GetFeatContainer();
  });
}

void DeleteMeasuredConstraint(const QORICst_var& constraint) {
  const QORListValQORBaseUnknown_var elements = constraint->GetElementList();
  QORDeleteFeature(constraint);
  for (const QORBaseUnknown_var& element : elements) DeleteMadeForDimension(element);
}

void QOREDrwDimensionEarlyLifeCycleObject::remove(int mode) {
  const QORIEarlySpec_var earlySpec = GetImpl();
  ANN_CHECK(earlySpec);
  if (earlySpec->GetOwnerFeature()) return;
  const QORICst_var constraint = DimSlots(earlySpec).Get(DimensionInstanceBlock.Constraint);
  if (constraint) {
    if (const QORIDrwSubscriber_var subscriber = GetImpl()) subscriber->RemoveConnection();
    QORIContainer_var container;
    earlySpec->GetContainer(container);
    if (container && container == QORISpecObject_var(constraint)->GetFeatContainer() &&
        !IsMeasuredByAnother(constraint, earlySpec))
      DeleteMeasuredConstraint(constraint);
  }
  QORSpecLifeCycleObjectExt::remove(mode);
}

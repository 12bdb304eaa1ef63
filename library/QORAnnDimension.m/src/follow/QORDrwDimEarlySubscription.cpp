// How a dimension follows what it measures while nobody updates the drawing: it listens to its constraint, to the drawn
// elements behind it and to the points that limit it. What lies in a part puts it out of date instead.
#include <algorithm>
#include <optional>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated_dimension.h"
#include "host/features/document.h"
#include "host/features/events.h"
#include "host/features/link_services.h"
#include "host/runtime/system.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionFeat.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

// A dimension is connected in one of two ways. If its constraint ties drawn elements, it holds
// callbacks on them, listed in followed_. Otherwise it is linked to the object that it describes
// outside, or waits for the part that contains it. Limiting points are followed in both cases.
class QORDrwDimEarlySubscription : public QOREventSubscriber, public QORImplements<QORIDrwSubscriber> {
  QOR_CLASS(QORDrwDimEarlySubscription, QOREventSubscriber, QORDataExtension, "QORDrwDimensionEarly")

 public:
  // The application holds a bare pointer to this subscriber while a retry is pending, so it has to
  // be withdrawn before the object goes.
  ~QORDrwDimEarlySubscription() override { QORApplication::RemoveSubscribe(Later, this); }

  HRESULT DoConnection() override;
  HRESULT RemoveConnection() override;
  int IsConnected() override { return !followed_.empty() || isLinkedOutside_ || awaitedPart_.Get(); }
  void OnEventCalled(const char* event, void* publisher, QORNotification* notification, void* data, int id) override;
  HRESULT ChangeComponentState(int from, int to, void* context) override;

 private:
  enum Role { Constraint, Element, Limit };
  // Role and index together name a place that holds one entry at a time. The constraint has index
  // 0, a limit its position in the list of limits from 1. The id is that of the callback, by which
  // OnEventCalled finds the entry.
  struct Followed {
    int id;
    Role role;
    int index;  // of the element, from 1
    QORBaseUnknown_WR object;
  };
  // Subscribe and RemoveSubscribe must be given the same number, or the pending retry isn't found
  // again.
  static constexpr int Later = 2;

  void Follow(const QORBaseUnknown_var& object, Role role, int index);
  bool FollowConstraint(const QORICst_var& constraint);
  void FollowLimits();
  bool AwaitPart(const QORISpecObject_var& feature);  // true: what the dimension describes isn't loaded yet
  void LinkDescribedObject();
  void UnlinkDescribedObject();

  void OnModified(const Followed& changed, const std::optional<QORMathTransformation2D>& motion);
  void OnDeleted(const Followed& gone);
  bool IsDirectionAlone(const Followed& gone);
  void TryLater();
  void TryAgain();

  QORISpecObject_var GetFeature() { return QORGetFeature(this); }

  std::vector<Followed> followed_;
  QORBaseUnknown_WR describedObject_, awaitedPart_;
  bool isLinkedOutside_ = false, isTriedLater_ = false;
};
QOR_TIE(QORDrwDimEarlySubscription, QORIDrwSubscriber)

// A part that is loaded brings what it offers to the dimension.
class QORDrwDimEarlyListener : public QORLoadModeListenerAdapter {
  QOR_CLASS(QORDrwDimEarlyListener, QORLoadModeListenerAdapter, QORCodeExtension, "QORDrwDimensionEarly")

 public:
  using QORLoadModeListenerAdapter::ContainerLoaded;
  HRESULT ContainerLoaded(QORDocument*, QORIContainer*) override {
    if (const QORIDrwSubscriber_var subscriber = GetImpl()) {
      // The wait must be ended first, as this takes the listener off the part and forgets it.
      // DoConnection then looks afresh and can link the described object.
      subscriber->RemoveConnection();
      subscriber->DoConnection();
    }
    return S_OK;
  }
};
QOR_TIE(QORDrwDimEarlyListener, QORILoadModeListener)

namespace {

// If the feature has the first attribute, its answer is final, even a null one; the second is
// asked only where the first is absent.
QORBaseUnknown_var GetDescribedObject(const QORISpecObject_var& feature) {
  if (const QORISpecAttribute_var attribute = feature->GetAttribute("GenDimInfo")) {
    QORBaseUnknown_var object;
    if (const QORIDftGenDimInfo_var info = attribute->GetSpecObject()) info->GetDescribedObject(object);
    return object;
  }
  const QORISpecAttribute_var attribute = feature->GetAttribute("GenDimDescribedObject");
  return attribute ? QORBaseUnknown_var(attribute->GetSpecObject()) : QORBaseUnknown_var();
}

}  // namespace

// --------------------------------------------------------------------------------------------------------- Connections

// In place of what stood there before: that is none of the dimension's business any longer.
void QORDrwDimEarlySubscription::Follow(const QORBaseUnknown_var& object, Role role, int index) {
  const QORIModelEvents_var events = object;
  if (!events) return;
  const auto former = std::find_if(followed_.begin(), followed_.end(),
                                   [&](const Followed& each) { return each.role == role && each.index == index; });
  if (former != followed_.end()) {
    // The same object in the same place keeps its callback, so DoConnection may run again without
    // hearing each event twice.
    if (former->object.PointsAt(object->GetImpl())) return;
    if (const QORIModelEvents_var left = former->object.Get()) RemoveCallback(left->GetDispatcher(), former->id);
    followed_.erase(former);
  }
  QORNotificationDispatcher* dispatcher = events->GetDispatcher();
  const int id = AddCallback(dispatcher, dispatcher->GetConnexion(), &QORDrwDimEarlySubscription::OnEventCalled);
  // An id of 0 means that no callback was made, and nothing is recorded.
  if (!id) return;
  followed_.reserve(followed_.size() + 1);  // three at most, for each of many dimensions
  followed_.push_back({id, role, index, QORBaseUnknown_WR(object)});
}

// True tells DoConnection that the dimension measures in the drawing and needs no link to an
// outside object. False comes from a missing constraint or one that ties no drawn element, which
// includes an empty list.
bool QORDrwDimEarlySubscription::FollowConstraint(const QORICst_var& constraint) {
  if (!constraint) return false;
  const QORListValQORBaseUnknown_var elements = constraint->GetElementList();
  if (std::none_of(elements.begin(), elements.end(), QORAnnServices::IsDrawn)) return false;
  // One that has lost an element doesn't follow the others: whoever moves them moves it, too.
  for (int i = QORDrwDimServices::GetParentsNbr(GetFeature()); i >= 1; --i)
    if (!constraint->GetElement(i)) return true;
  // Elements keep their position in the constraint even when others are passed over: if the first
  // and third are drawn, they are followed as 1 and 3. OnModified and IsDirectionAlone rely on
  // these numbers. What is listened to is the curve of the element.
  Follow(constraint, Constraint, 0);
  for (int i = 1; i <= elements.Size(); ++i)
    if (QORAnnServices::IsDrawn(elements[i])) Follow(QORGetCurveOf(elements[i]), Element, i);
  return true;
}

// Limits that aren't 2D points are passed over, and the others keep their position in the list as
// index.
void QORDrwDimEarlySubscription::FollowLimits() {
  const QORIDrwDimDimensionMdl_var model = GetFeature();
  QORListValQORBaseUnknown_var limits;
  if (model) model->GetLimitingElements(limits);
  for (int i = 1; i <= limits.Size(); ++i)
    if (QORI2DPoint_var(limits[i])) Follow(limits[i], Limit, i);
}

// False covers all cases in which there is nothing to wait for, from a missing attribute to a
// listener that can't be added. LinkDescribedObject then tries the link at once.
bool QORDrwDimEarlySubscription::AwaitPart(const QORISpecObject_var& feature) {
  const QORISpecAttribute_var attribute = feature->GetAttribute("GenDimInfo");
  const QORIDftGenDimInfo_var info = attribute ? attribute->GetSpecObject() : QORISpecObject_var();
  QORIProduct_var product;
  if (!info || FAILED(info->GetDescribedProduct(product)) || !product) return false;
  // An instance in an assembly tells the document of its part; the part on its own lies in it.
  QORIDocId_var id;
  QORDocument* document = nullptr;
  if (SUCCEEDED(QORCntrUtilities::GetRefDocIdFromPrdInstance(product, id)))
    QORDocumentServices::GetDocumentInSession(id, document);
  else
    document = QORILinkableObject_var(product)->GetDocument();
  if (!document || document->GetType() != "QORPart" || !document->IsInLoadMode("QORPrtCont")) return false;
  const QORILoadModeListener_var listener = GetImpl();
  if (!listener || FAILED(document->AddListener(listener))) return false;
  // Kept so that RemoveConnection can take the listener off the same document; it also makes
  // IsConnected answer true during the wait.
  awaitedPart_ = QORBaseUnknown_WR(document);
  return true;
}

void QORDrwDimEarlySubscription::LinkDescribedObject() {
  const QORISpecObject_var feature = GetFeature();
  // A link that exists isn't added twice. The part is asked about before the described object,
  // which may not be there until the part is loaded.
  if (isLinkedOutside_ || AwaitPart(feature)) return;
  const QORBaseUnknown_var object = GetDescribedObject(feature);
  if (!object || FAILED(QORSpecAddINExternal(feature, object))) return;
  // UnlinkDescribedObject must remove the link from this very object, even if the feature
  // describes another one by then.
  describedObject_ = QORBaseUnknown_WR(object);
  isLinkedOutside_ = true;
}
void QORDrwDimEarlySubscription::UnlinkDescribedObject() {
  const QORISpecObject_var feature = GetFeature();
  const QORBaseUnknown_var object = describedObject_.Get();
  if (isLinkedOutside_ && feature && object) QORSpecRemoveINExternal(feature, object);
  // Cleared even when the feature or the object has gone and there is nothing left to remove, so
  // that a new link can be made.
  isLinkedOutside_ = false;
}

// Fails only if the feature isn't there. Finding nothing to follow or to link is still S_OK, so
// callers who need to know must ask IsConnected.
HRESULT QORDrwDimEarlySubscription::DoConnection() {
  const QORIEarlySpec_var early = GetImpl();
  if (AnnMissing(early)) return E_UNEXPECTED;
  if (early->IsNull() || !GetFeature()) return E_FAIL;
  if (!FollowConstraint(GetDimensionSlots(this).Get(DimensionInstanceBlock.Constraint))) LinkDescribedObject();
  FollowLimits();
  return S_OK;
}

HRESULT QORDrwDimEarlySubscription::RemoveConnection() {
  const QORILoadModeListener_var listener = GetImpl();
  // The listener has to come off while awaitedPart_ still names the document.
  if (const QORILoadMode_var part = awaitedPart_.Get(); part && listener) part->RemoveListener(listener);
  awaitedPart_ = {};
  UnlinkDescribedObject();
  // Takes off the callbacks of all entries together, after which the list can be emptied without
  // going through it. A pending retry is withdrawn as well, so whoever wants one must call
  // TryLater after this.
  QORSysRemoveAllRemainingCallbacks(this);
  QORApplication::RemoveSubscribe(Later, this);
  followed_.clear();
  return S_OK;
}

HRESULT QORDrwDimEarlySubscription::ChangeComponentState(int from, int to, void* context) {
  // Lets go of everything before the base class handles the change of state.
  if (from == 0 && to == 1 && IsConnected()) RemoveConnection();
  return QOREventSubscriber::ChangeComponentState(from, to, context);
}

// -------------------------------------------------------------------------------------------------------------- Events

void QORDrwDimEarlySubscription::OnEventCalled(const char*, void*, QORNotification* notification, void*, int id) {
  if (AnnMissing(notification)) return;
  const auto found =
      std::find_if(followed_.begin(), followed_.end(), [id](const Followed& each) { return each.id == id; });
  // An event whose entry has been dropped in the meantime is ignored.
  if (found == followed_.end() || !GetFeature()) return;
  // A copy, because the handlers erase entries or clear the whole list, and a reference into it
  // would then dangle.
  const Followed source = *found;
  if (notification->GetMetaObject() == QORModify::MetaObject()) {
    const QORVar<QORModify> change = notification;
    const GUID changed = change->GetInterfaceId();
    // Changes to diagnostics or display properties don't alter what is measured, so they cause no
    // rebuild.
    if (changed != IID_QORI2DCstDiagnostic && changed != IID_QORI2DProperties) OnModified(source, change->GetMotion());
  } else if (notification->IsAKindOf("QORDelete") || notification->IsAKindOf("QORDeleteNotification")) {
    OnDeleted(source);
  }
}

namespace {

// Moves the elements back to the value of a driving dimension at once.
void KeepDrivenValue(const QORIDrwDimDimension_var& dimension, const QORISketchEditor_var& sketch) {
  const QORICst_var constraint = dimension->GetDimCst();
  // Other modes only measure, so the elements stay where they were moved.
  if (!constraint || constraint->GetMode() != QORCstVal_Mode_Constrained || !sketch) return;
  sketch->BeginEvaluate();
  sketch->Evaluate();
  sketch->EndEvaluate();
}

// While one lives, members follow the first one of their system, maybe before their own elements change. That is no
// place that somebody has chosen for them.
class KeptStarts {
 public:
  // Notes the start that each member had, as KeepStart returns it, for the destructor to put back.
  // Members without the dimension extension are left out.
  explicit KeptStarts(const QORListValQORBaseUnknown_var& members) {
    for (const QORISpecObject_var member : members)
      if (auto* const followed = QORExtensionOf<QORDrwDimDimensionFeat>(member))
        starts_.emplace_back(member, followed->KeepStart());
  }
  // A copy would put the starts back a second time, possibly over newer ones.
  KeptStarts(const KeptStarts&) = delete;
  ~KeptStarts() {
    for (const auto& [member, start] : starts_) {
      QORExtensionOf<QORDrwDimDimensionFeat>(member)->KeepStart(start);
      member->SetUpToDate(0);  // the next update forgets it
    }
  }

 private:
  std::vector<std::pair<QORISpecObject_var, QORMathPoint2D>> starts_;
};

}  // namespace

// Records how the element moved, then either leaves the rest to the next update or rebuilds at
// once: first the dimension itself, then the members of its system if it leads them.
void QORDrwDimEarlySubscription::OnModified(const Followed& changed,
                                            const std::optional<QORMathTransformation2D>& motion) {
  const QORISpecObject_var feature = GetFeature();
  const QORIDrwDimDimension_var dimension = feature;
  // The next update puts it in line again.
  const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(dimension);
  const QORISketchEditor_var sketch = dimension->GetView();
  if (auto* const moved = QORExtensionOf<QORDrwDimDimensionFeat>(feature)) {
    moved->KeepStart();
    // Elements and limits share one numbering for motions: element 2 is kept under 2, limit 1
    // under FirstLimit and limit 2 under FirstLimit + 1. The constraint itself has no motion to
    // keep.
    if (changed.role != Constraint)
      moved->KeepMotion(changed.index + (changed.role == Limit ? QORDrwDimDimensionFeat::FirstLimit - 1 : 0), motion);
  }
  if (sketch && sketch->IsEvaluating()) {  // many elements move at one stroke: the next update draws it once
    feature->SetUpToDate(0);
    if (system) QORISpecObject_var(system)->SetUpToDate(0);
    return;
  }
  // Must come before Build, so that the dimension is drawn at the elements' restored positions and
  // not at those they were dragged to.
  KeepDrivenValue(dimension, sketch);
  feature->Build();

  // The first member of a system leads the others at once.
  if (system) QORISpecObject_var(system)->SetUpToDate(0);
  const QORIDrwDimDimensionMdl_var model = feature;
  QORListValQORBaseUnknown_var members;
  const int measuring = DimensionModes(model).measuring;
  // A member that has a leader doesn't move the others; they wait for the update of the system.
  // The same holds for members that measure in other ways than these two.
  if (!system || GetLeaderInSystem(feature) || FAILED(system->GetDimensions(members)) ||
      (measuring != DrwDimNoMeasure && measuring != DrwDimProjectedMeasure))
    return;
  // Has to be made before the members are built and to outlive the line-up, since both may shift
  // them; the starts return when the function ends.
  const KeptStarts starts(members);
  for (const QORIDrwDimDimensionMdl_var member : members)
    if (member && !(member == model)) member->Build(DrwOriginUpdate);
  if (const QORIDrwDimLineUp_var lineUp = system) lineUp->LineUp(nullptr);
}

// The element that only gives the direction stands behind the measured ones.
bool QORDrwDimEarlySubscription::IsDirectionAlone(const Followed& gone) {
  const QORIDrwDimDimension_var dimension = GetFeature();
  // With two measured parents, for example, the direction is element 3. Losing element 1 or 2 is a
  // real loss and goes the other way in OnDeleted.
  return gone.role == Element && gone.index == QORDrwDimServices::GetParentsNbr(dimension) + 1 &&
         DimensionModes(dimension).representation == DrwDimDirectionRep;
}

// What is lost decides the outcome. Without its direction a dimension goes on with a fixed angle,
// and without a limit it goes on but is marked. A lost constraint or measured element ends the
// connection, and only the element leads to a retry.
void QORDrwDimEarlySubscription::OnDeleted(const Followed& gone) {
  const QORISpecObject_var feature = GetFeature();
  const QORIDrwDimDimension_var dimension = feature;
  const QORIDrwDimDimensionMdl_var model = feature;
  if (AnnMissing(dimension) || AnnMissing(model)) return;

  if (IsDirectionAlone(gone)) {
    // The line keeps the direction that it has.
    QORMathPoint2D start, end;
    dimension->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
    // The angle is taken from the x axis to the drawn line: from (0, 0) to (0, 5) it is a quarter
    // turn. It must be stored before the update, which no longer finds the element.
    GetLineSlots(feature).Set(DimensionLineBlock.RefAngle, QORMathVector2D(1, 0).AngleTo(end - start));
    if (const QORICst_var constraint = dimension->GetDimCst()) constraint->SetElement(gone.index, nullptr);
    // Only this entry goes; the measured elements are still followed.
    std::erase_if(followed_, [&](const Followed& each) { return each.id == gone.id; });
    feature->Update(nullptr);
  } else if (gone.role == Constraint) {
    RemoveConnection();
    feature->Update(nullptr);
    // It is still there while it says goodbye, and the dimension may have another one by now.
    const QORIDimCst_var measured = dimension->GetDimCst();
    // A different constraint in its place means that the dimension measures again and isn't
    // marked.
    const bool isLost = !measured || gone.object.PointsAt(measured->GetImpl());
    if (isLost && model->GetCreationType() != DimStrengthNoGeom)
      model->SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
  } else if (gone.role == Element) {
    RemoveConnection();
    model->SetImpossibleUpdateColor(DimMarkQuietly, DimMarked);
    // After RemoveConnection, which would withdraw the retry again.
    TryLater();
  } else {
    QORListValQORBaseUnknown_var limits;
    constexpr unsigned char KeepCount = 0;
    model->GetLimitingElements(limits);
    // Backwards, because removing one shifts those behind it. If limits 2 and 3 are both the
    // deleted point, going forwards would remove 2 and then step over the other.
    for (int i = limits.Size(); i >= 1; --i)
      if (gone.object.PointsAt(limits[i]->GetImpl())) limits.RemovePosition(i);
    std::erase_if(followed_, [&](const Followed& each) { return each.id == gone.id; });
    model->SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
    model->SetLimitingElements(limits, KeepCount);
    feature->Update(nullptr);
  }
}

// Whoever deletes an element may put another one in its place.
void QORDrwDimEarlySubscription::TryLater() {
  // Several elements deleted together lead to one retry.
  if (isTriedLater_) return;
  isTriedLater_ = true;
  QORApplication::Subscribe(Later, this, nullptr, [](QORBaseUnknown* subscriber) {
    if (auto* subscription = QORCast<QORDrwDimEarlySubscription>(subscriber)) subscription->TryAgain();
  });
}
void QORDrwDimEarlySubscription::TryAgain() {
  // Withdrawn first, so that it runs once; clearing the flag lets a later deletion ask for
  // another.
  QORApplication::RemoveSubscribe(Later, this);
  isTriedLater_ = false;
  const QORISpecObject_var feature = GetFeature();
  if (!feature) return;
  DoConnection();
  const QORIDrwDimDimensionMdl_var model = feature;
  // The mark set by OnDeleted is still there unless something else has cleared it since. Then the
  // dimension is updated, now that a replacement may have been connected.
  if (model && model->IsImpossibleUpdateColor(nullptr)) feature->Update(nullptr);
}

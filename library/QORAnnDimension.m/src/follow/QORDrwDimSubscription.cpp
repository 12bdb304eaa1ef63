// What a dimension hears as an annotation: of its activity, its view, the connectors that it measures at, and what its
// foreshortened line begins at.
#include "host/drawing/constraints.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwActivitySubscription.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionComputation.h"
#include "library/QORAnnDimension.m/LocalInterfaces/Observables.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

// Connecting and disconnecting run through the same Follow, so that whatever is added in one
// direction is taken off in the other. The exception is the view positioning of a system, which is
// only ever connected here.
class QORDrwDimSubscription : public QORDrwActivitySubscription {
  QOR_CLASS(QORDrwDimSubscription, QOREventSubscriber, QORDataExtension, "DrwDimension")

 public:
  HRESULT DoConnection() override { return Follow(true); }
  HRESULT RemoveConnection() override { return Follow(false); }
  int IsConnected() override { return isConnected_; }

 protected:
  void OnActivityChanged() override {
    // Activity changes how the dimension is drawn, so it is built at once instead of waiting for
    // an update.
    if (const QORIDrwDimDimensionMdl_var model = GetImpl()) model->Build(DrwOriginUpdate);
  }

 private:
  std::vector<QORIDrwSubscriber_var> ListConnectors();
  HRESULT Follow(bool follow);  // all that it hears of, or no longer
  HRESULT FollowReference(bool follow);
  void RememberOlder();
  void OnLoaded(const char*, void*, QORNotification*, void*, int) { RememberOlder(); }

  bool isConnected_ = false;
  // 0 while nothing is awaited; RememberOlder sets and clears it.
  int awaitingPart_ = 0;  // a callback of the session
};
QOR_TIE(QORDrwDimSubscription, QORIDrwSubscriber)

// What a part offers has no connectors of the dimension's own.
std::vector<QORIDrwSubscriber_var> QORDrwDimSubscription::ListConnectors() {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (AnnMissing(dimension) || AnnMissing(model)) return {};
  const int strength = model->GetCreationType();
  // For an offered dimension the constraint is left null, and the list comes out empty.
  const QORICst_var constraint = IsOffered(strength) ? QORIDimCst_var() : dimension->GetDimCst();
  std::vector<QORIDrwSubscriber_var> connectors;
  if (constraint)
    for (const QORIDrwConnector_var connector : constraint->GetElementList())
      if (const QORIDrwSubscriber_var subscriber = connector) connectors.push_back(subscriber);
  return connectors;
}

namespace {

// Removal gets the same observer and strategy as adding, so that it names the same registration.
template <class Observable, class Observer, class... Strategy>
HRESULT Observe(Observable& observed, bool follow, const Observer& observer, Strategy... strategy) {
  return follow ? observed.AddObserver(observer, strategy...) : observed.RemoveObserver(observer, strategy...);
}

}  // namespace

// A connector on a cell is built by the next update, and the dimension after it.
HRESULT QORDrwDimSubscription::FollowReference(bool follow) {
  QORBaseUnknown_var reference;
  QORDrwForshortenServices::GetBeginingPointReference(GetImpl(), reference);
  // A dimension without such a reference has nothing to follow, which is no failure.
  if (!reference) return S_OK;
  const QORIAnnObserver_var observer = GetImpl();
  const QORIAnnModificationObservable_var changes = reference;
  if (AnnMissing(observer) || AnnMissing(changes)) return E_UNEXPECTED;
  const bool isConnector = static_cast<bool>(QORIDrwConnector_var(reference));
  // Connectors with a techno link are the exception to the deferral: they are observed
  // immediately, as plain geometry is.
  QORAnnObserverUpdateStrategy* strategy = isConnector && !QORAnnServices::IsTechnoLinkCntr(reference)
                                               ? QORAnnObserverUpdateStrategy::GetDeferred()
                                               : QORAnnObserverUpdateStrategy::GetImmediate();
  const HRESULT result = Observe(*changes, follow, observer, strategy);
  // The deletion of a connector isn't observed here. For other references it is, but a failure to
  // do so doesn't count in the result.
  const QORIAnnDeletionObservable_var deletion = isConnector ? QORBaseUnknown_var() : reference;
  if (deletion) Observe(*deletion, follow, observer, QORAnnObserverUpdateStrategy::GetParting());
  return AnnFails(SUCCEEDED(result)) ? E_UNEXPECTED : S_OK;
}

HRESULT QORDrwDimSubscription::Follow(bool follow) {
  using Activity = QORDrwActivitySubscription;
  bool isDone = true;
  for (const QORIDrwSubscriber_var& connector : ListConnectors()) {
    // Made a bool before the comparison, as IsConnected returns an int and any value but 0 means
    // yes.
    const bool isConnected = connector->IsConnected();
    if (isConnected == follow) continue;
    // The call stands before isDone in the conjunction, so one failure doesn't keep the remaining
    // connectors from being tried. The steps below are written the same way.
    isDone = SUCCEEDED(follow ? connector->DoConnection() : connector->RemoveConnection()) && isDone;
  }
  isDone = SUCCEEDED(follow ? Activity::DoConnection() : Activity::RemoveConnection()) && isDone;

  // Its system follows the view as long as any member does; it has no subscription of its own.
  if (const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(GetImpl()); system && follow)
    QORAnnModelToolbox::ConnectViewPositioning(system);

  const QORIView_var view = GetViewOf(this);
  const QORIViewPlaneObserver_var planeObserver = GetImpl();
  const QORIViewOperatorsObserver_var operatorsObserver = GetImpl();
  // Without a view both observables are null and are passed over.
  if (const QORIViewPlaneObservable_var plane = view) Observe(*plane, follow, planeObserver);
  if (const QORIViewOperatorsObservable_var operators = view) Observe(*operators, follow, operatorsObserver);
  isDone = SUCCEEDED(FollowReference(follow)) && isDone;
  if (AnnFails(isDone)) return E_UNEXPECTED;
  // Changed only after success: if a step fails, IsConnected keeps its former answer, although
  // some of the steps may have been carried out.
  isConnected_ = follow;
  // Must follow the flag, which it reads. On disconnection this is what takes off the callback of
  // the session.
  RememberOlder();
  return S_OK;
}

// Its drawing may be loaded before the part.
void QORDrwDimSubscription::RememberOlder() {
  // The older dimension is looked for only while connected. If it can't be remembered yet, the
  // dimension waits for a container to be loaded and OnLoaded tries again.
  const bool isWaiting = isConnected_ && !RememberOlderDimension(*QORExtensionOf<QORDrwDimDimensionMdl>(GetImpl()));
  // The callback already matches what is wanted, so at most one exists at a time.
  if (isWaiting == (awaitingPart_ != 0)) return;
  const QORBaseUnknown_var session = QORSession::GetSession();
  if (isWaiting)
    awaitingPart_ = AddCallback(session, QORLoadContainerNotification::ClassName(), &QORDrwDimSubscription::OnLoaded);
  else
    RemoveCallback(session, std::exchange(awaitingPart_, 0));
}

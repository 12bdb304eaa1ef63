/*
 * Keeps an annotation listening to its activity parameter and following its view, and announces a
 * modification when the activity changes. DoConnection sets up both ties and RemoveConnection
 * undoes them, with the subscription number, the view flag and the parameter as shared state.
 * Events in between are filtered by parameter name before they are passed on.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwActivitySubscription.h"

#include "host/drawing/toolboxes.h"
#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QOR_TIE(QORDrwActivitySubscription, QORIDrwSubscriber)

namespace {
constexpr const char* ThisInterface = "QORIDrwSubscriber";
// In place of a subscription, while nobody has asked for the parameter, which can't change before. The host connects
// the annotation again when it makes it.
constexpr int UntilItIsMade = -1;
}  // namespace

HRESULT QORDrwActivitySubscription::DoConnection() {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  // The placeholder does not count as connected, so a later call can replace it with a real
  // subscription once the parameter exists.
  if (subscription_ && subscription_ != UntilItIsMade) return S_FALSE;
  const QORIDrwAnnotationComponent_var drwComp = GetImpl();
  ANN_CHECK(drwComp);

  const QOROwnParameter activity(access, QORKeySetDraftCatalog::GetKeyDrwAnnotationComponentInactivationFlag());
  if (activity && !activity.IsMade()) {
    subscription_ = UntilItIsMade;
  } else if (const QORIParmEvents_var events = activity.GetMade()) {
    subscription_ = AddSubscription(events, events->GetChangeEvent(), &QORDrwActivitySubscription::OnEventCalled,
                                    ThisInterface, nullptr);
    parameter_ = QORBaseUnknown_WR(events);
  }
  if (AnnFails(SUCCEEDED(QORAnnModelToolbox::ConnectViewPositioning(GetImpl())))) return E_UNEXPECTED;
  followsView_ = true;
  return S_OK;
}

HRESULT QORDrwActivitySubscription::RemoveConnection() {
  if (!subscription_ && !followsView_) return S_FALSE;
  // The view goes first: if this fails, the subscription and its number are untouched and the call
  // can be repeated.
  if (AnnFails(SUCCEEDED(QORAnnModelToolbox::DisconnectViewPositioning(GetImpl())))) return E_UNEXPECTED;
  followsView_ = false;
  const QORIParmEvents_var events = parameter_.Get();
  // Without a parameter, as after UntilItIsMade, there is nothing to unsubscribe and just the
  // number is reset.
  if (events) RemoveSubscriptionsOn(events, events->GetChangeEvent(), ThisInterface, nullptr);
  subscription_ = 0;
  return S_OK;
}

void QORDrwActivitySubscription::OnEventCalled(const char*, void*, QORNotification* notification, void*, int) {
  const QORVar<QORParmNotification> change = notification;
  if (!change || !IsConnected()) return;
  const QORINzkParm_var parameter = change->GetInterfaceObject();
  if (!parameter) return;
  const QORUnicodeString path = parameter->GetName();
  // The name is what follows the backslash: in "Text\Activity" it is found at 4, so the name
  // starts at 5 and reads "Activity".
  const QORUnicodeString name = path.GetSubString(path.SearchSubString("\\", 0, 1) + 1);
  if (name == "Activity" || name == "InactivationFlag") OnActivityChanged();
}

void QORDrwActivitySubscription::OnActivityChanged() {
  if (const QORIModelEvents_var events = GetImpl()) events->Dispatch(QORModify(GetImpl(), 1));
}

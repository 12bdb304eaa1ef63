/*
 * Carries events from publishers to subscribers. One Registry for the whole process, keyed by
 * object address, holds the callbacks of each publisher and its parent; as addresses get reused,
 * weak links tell whether an entry still belongs to the object. QORPublish runs the callbacks of
 * one event, and FeatureEvents feeds it with what happens to features. Model events enter through
 * Dispatch and climb from parent to parent in TellUpwards. QORDbiObservable stands apart, with its
 * own numbered list of weakly held observers.
 */
#include "host/features/events.h"

#include <algorithm>
#include <set>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "host/features/feature.h"
#include "host/runtime/error.h"
#include "host/runtime/system.h"

// --------------------------------------------------------------------------------------------------------- Registry

namespace {

constexpr const char* ModelEvent = "QORModelNotification";

// Few events and interfaces, of which every dimension names some: one text for each.
const std::string& OneOf(const char* name) {
  // Elements of an unordered_set stay in place when it grows, so the references that callbacks
  // keep to these texts remain valid. Null becomes the empty text.
  static auto& names = *new std::unordered_set<std::string>;
  return *names.emplace(name ? name : "").first;
}

struct Callback {
  int id;
  QORBaseUnknown* subscriber;  // compared only: the link tells whether it still lives
  QORSubscriber_WR subscriberLink;
  const std::string& event;
  // Handed back to the method as the same pointer, so the caller's text has to outlive the
  // registration; comparisons use the copy in event.
  const char* registeredEvent;
  const std::string& interfaceName;
  QORCallbackFunction function;
  void* clientData;
  bool isRemoved = false;

  bool IsDead() const { return isRemoved || !subscriberLink.PointsAt(subscriber); }
};
using Callbacks = std::vector<std::shared_ptr<Callback>>;

// What the registry knows of an object that publishes events or has a parent to pass them on to. Both outlast the
// closing of its document and undone deletions.
struct Publisher {
  QORBaseUnknown_WR object;
  QORBaseUnknown* parent = nullptr;
  QORBaseUnknown_WR parentLink;
  Callbacks callbacks;
};

struct Registry {
  std::unordered_map<const QORBaseUnknown*, Publisher> publishers;
  // Where each subscriber has callbacks, so that one that leaves needs no search through all publishers.
  std::unordered_map<const QORBaseUnknown*, std::set<const QORBaseUnknown*>> publishersOf;
  // Raised before use, so the first id is 1 and 0 is free to mean failure. One count serves all
  // publishers.
  int lastId = 0;
  std::size_t sweepAt = 64;

  static Registry& Get() {
    static Registry& registry = *new Registry;
    return registry;
  }

  // Null when there is none. An entry left by a destroyed object is not that of a new one at the same address.
  Publisher* Find(const QORBaseUnknown* object) {
    const auto found = publishers.find(object);
    return found != publishers.end() && found->second.object.PointsAt(object) ? &found->second : nullptr;
  }

  Publisher& FindOrMake(QORBaseUnknown* object) {
    if (Publisher* found = Find(object)) return *found;
    if (publishers.size() >= sweepAt) Sweep();
    // Overwrites what a destroyed object left at this address, so its callbacks and parent do not
    // pass to the new one.
    return publishers[object] = {object, nullptr, {}, {}};
  }

  // Forgets what destroyed objects have left behind.
  void Sweep() {
    // RemoveIf does not touch this index, so it may name publishers where the subscriber has
    // nothing left. Rebuilding it from the surviving callbacks clears those out.
    publishersOf.clear();
    for (auto entry = publishers.begin(); entry != publishers.end();) {
      Callbacks& callbacks = entry->second.callbacks;
      std::erase_if(callbacks, [](const auto& callback) { return callback->IsDead(); });
      for (const auto& callback : callbacks) publishersOf[callback->subscriber].insert(entry->first);
      entry = entry->second.object.PointsAt(entry->first) ? std::next(entry) : publishers.erase(entry);
    }
    // Waiting for twice the survivors keeps the cost for each new entry small: with 50 left the
    // next sweep comes at 100, with 20 left at 64.
    sweepAt = std::max<std::size_t>(64, 2 * publishers.size());
  }

  // How many of the publisher's callbacks were removed.
  template <class F>
  int RemoveIf(const QORBaseUnknown* object, F isWanted) {
    // Does not ask whether the object still lives, so a leaving subscriber is also taken out of
    // the entries of destroyed publishers.
    const auto publisher = publishers.find(object);
    if (publisher == publishers.end()) return 0;
    return static_cast<int>(std::erase_if(publisher->second.callbacks, [isWanted](const auto& callback) {
      if (!isWanted(*callback)) return false;
      return callback->isRemoved = true;  // tells a delivery that is under way
    }));
  }
};

}  // namespace

int QORRegisterCallback(QORBaseUnknown* subscriber, const QORBaseUnknown_var& publisher, const char* event,
                        QORCallbackFunction function, void* clientData, const char* interfaceName) {
  if (!subscriber || !publisher || !event || !*event) return 0;
  Registry& registry = Registry::Get();
  // Goes to the implementation, so callbacks hooked through different extensions of an object
  // share one entry. Publishing and removal do the same.
  QORBaseUnknown* object = publisher->GetImpl();
  Callbacks& callbacks = registry.FindOrMake(object).callbacks;
  callbacks.push_back(
      std::make_shared<Callback>(Callback{++registry.lastId, subscriber, QORSubscriber_WR(subscriber), OneOf(event),
                                          event, OneOf(interfaceName), std::move(function), clientData}));
  registry.publishersOf[subscriber].insert(object);
  return registry.lastId;
}

HRESULT RemoveCallback(QORBaseUnknown* subscriber, const QORBaseUnknown_var& publisher, int id) {
  if (!subscriber || !publisher) return E_INVALIDARG;
  const auto isIt = [=](const Callback& callback) { return callback.id == id && callback.subscriber == subscriber; };
  return Registry::Get().RemoveIf(publisher->GetImpl(), isIt) ? S_OK : E_FAIL;
}

void QORSysRemoveAllRemainingCallbacks(QORBaseUnknown* subscriber) {
  Registry& registry = Registry::Get();
  const auto found = registry.publishersOf.find(subscriber);
  if (found == registry.publishersOf.end()) return;
  // RemoveIf changes the publishers' lists but not this set, so the loop may run over it; the set
  // is erased last.
  for (const QORBaseUnknown* publisher : found->second)
    registry.RemoveIf(publisher, [subscriber](const Callback& callback) { return callback.subscriber == subscriber; });
  registry.publishersOf.erase(found);
}

bool QORHasSubscribers(QORBaseUnknown* publisher, const char* event) {
  // A callback whose subscriber is gone still counts until it is removed, so true means that
  // publishing is worth trying, not that somebody will hear.
  const Publisher* found = publisher ? Registry::Get().Find(publisher->GetImpl()) : nullptr;
  return found && std::any_of(found->callbacks.begin(), found->callbacks.end(),
                              [event](const auto& callback) { return callback->event == event; });
}

void QORPublish(const QORBaseUnknown_var& publisher, const char* event, QORNotification& notification) {
  if (!publisher || !QORHasSubscribers(publisher, event)) return;
  // Held for the whole delivery, as a subscriber may delete the publisher while later ones still
  // get its pointer.
  const QORBaseUnknown_var object = publisher->GetImpl();
  QORBaseUnknown* const passed = object;
  // A copy, since subscribers may hook and unhook meanwhile. If callback 1 of 1, 2 and 3 unhooks 3
  // and hooks 4, then 2 still runs, 3 is skipped by its isRemoved flag and 4 waits for the next
  // publication. The test above ensures that Find has an entry to return.
  const Callbacks callbacks = Registry::Get().Find(passed)->callbacks;
  for (const auto& callback : callbacks) {
    if (callback->event != event || callback->IsDead()) continue;
    const QORBaseUnknown_var subscriber = callback->subscriberLink.Get();  // it may end itself
    if (!subscriber) continue;
    try {
      callback->function(callback->registeredEvent, passed, &notification, callback->clientData, callback->id);
    } catch (const std::exception& e) {
      QORSysLogError((std::string(subscriber->IsA()) + " failed on " + event + ": " + e.what()).c_str());
    } catch (...) {  // an application may throw anything
      QORSysLogError((std::string(subscriber->IsA()) + " failed on " + event).c_str());
    }
  }
}

HRESULT QOREventSubscriber::RemoveSubscriptionsOn(const QORBaseUnknown_var& publisher, const char* event,
                                                  const char* interfaceName, void* clientData) {
  if (!publisher || !event || !interfaceName) return E_INVALIDARG;
  const int removed = Registry::Get().RemoveIf(publisher->GetImpl(), [=, this](const Callback& callback) {
    return callback.subscriber == this && callback.event == event && callback.interfaceName == interfaceName &&
           (!clientData || callback.clientData == clientData);
  });
  return removed ? S_OK : S_FALSE;
}

HRESULT QOREventSubscriber::RemoveInterfaceSubscriptions(const QORBaseUnknown_var& publisher,
                                                         const char* interfaceName) {
  if (!publisher || !interfaceName) return E_INVALIDARG;
  const int removed = Registry::Get().RemoveIf(publisher->GetImpl(), [=, this](const Callback& callback) {
    return callback.subscriber == this && callback.interfaceName == interfaceName;
  });
  return removed ? S_OK : S_FALSE;
}

// ------------------------------------------------------------------------------------------------ Events of features

namespace {

// Publishes what happens to features.
class FeatureEvents : public QORFeatureListener {
  void ValueChanged(QORFeature& feature, QORAttributeKey& key) override {
    // The feature itself hears of the new value before any subscriber reacts to it.
    if (const QORIOwnValues_var own = &feature) QORTry("changed value", [&] { own->ValueChanged(&key); });
    Publish<QORAttrValNotification>(feature, QORAttrValNotification::ClassName(), &key);
  }
  void AttributeChanged(QORFeature& feature, QORAttributeKey& key) override {
    Publish<QORAttrNotification>(feature, QORAttrNotification::ClassName(), &key);
  }
  void Deleting(QORFeature& feature) override {
    Publish<QORDeleteNotification>(feature, QORDeleteNotification::ClassName(), &feature);
    Publish<QORDelete>(feature, ModelEvent, &feature);
  }
  void Updated(QORFeature& feature) override {
    Publish<QORModify>(feature, QORSpecNewEvents::UpdateEvent, &feature, 1);
    Publish<QORModify>(feature, QORSpecNewEvents::UpdateStampEvent, &feature, 1);
  }

  template <class Notification, class... Arguments>
  static void Publish(QORFeature& feature, const char* event, Arguments... arguments) {
    if (!QORHasSubscribers(&feature, event)) return;  // most features have none
    // Lives only until the delivery ends, so a subscriber must not keep the pointer; a model
    // notification can be cloned.
    Notification notification(arguments...);
    QORPublish(&feature, event, notification);
  }
} featureEvents;

// Classes are known by name from their first use on, which the binding below may come before.
const bool eventSourcesDeclared = QORMetaClass::DeclareLateType("QORAttributeKey", "QORBaseUnknown") &&
                                  QORMetaClass::DeclareLateType("QORFeatureAttributeObject", "QORBaseUnknown");

}  // namespace

class QORSpecEvents : public QORImplements<QORISpecEvents> {
  QOR_CLASS(QORSpecEvents, QORBaseUnknown, QORCodeExtension, "Feature", "QORAttributeKey", "QORFeatureAttributeObject")
 public:
  const char* GetNotificationName() override { return QORDeleteNotification::ClassName(); }
  const char* GetAttrValNotificationName() override { return QORAttrValNotification::ClassName(); }
  HRESULT LinkEvents(const QORISpecEvents_var&) override { return S_OK; }
};
QOR_TIE(QORSpecEvents, QORISpecEvents)

// ----------------------------------------------------------------------------------------------------- Model events

QOR_TIE(QORModelEvents, QORIModelEvents, QORNotificationDispatcher)

namespace {

struct LoggedEvent {
  const char* className;
  const QORBaseUnknown* object;
  QORBaseUnknown_WR link;  // tells it from a later one at the same address
};
// Nothing is recorded until the first Clear sets isKept, so a normal run does not pile up events.
struct EventLog {
  bool isKept = false;
  std::vector<LoggedEvent> events;
  static EventLog& Get() {
    static EventLog& log = *new EventLog;
    return log;
  }
};

// Who listens to a parent that went with the object by undo or redo, or above it, has to know of both. An object that
// is still there has none that was deleted.
QORBaseUnknown_var GetParent(QORBaseUnknown* object) {
  const Publisher* publisher = Registry::Get().Find(object);
  if (!publisher || !publisher->parentLink.PointsAt(publisher->parent)) return nullptr;
  // A deleted object gets its parent whether or not that is deleted too; a present one gets it
  // only while the parent is present.
  return object->IsNull() || !publisher->parent->IsNull() ? publisher->parent : nullptr;
}

void TellUpwards(QORBaseUnknown_var object, QORModelNotification& notification) {
  std::vector<QORBaseUnknown_var> told;  // against parents that lead in a circle
  // With A under B and B under A, both are told once, then A is found again and the walk ends. The
  // parent is looked up after the delivery, so a ConnectChild made by a subscriber already counts.
  for (; object && std::find(told.begin(), told.end(), object) == told.end(); object = GetParent(object)) {
    told.push_back(object);
    QORPublish(object, ModelEvent, notification);
  }
}

}  // namespace

const char* QORModelEvents::GetConnexion() { return ModelEvent; }

HRESULT QORModelEvents::Dispatch(const QORModelNotification& constNotification) {
  auto& notification = const_cast<QORModelNotification&>(constNotification);
  if (EventLog& log = EventLog::Get(); log.isKept) {
    auto* ofEntity = QORCast<QORModelEntityNotification>(&notification);
    const QORBaseUnknown_var object = ofEntity ? ofEntity->GetObject() : QORBaseUnknown_var();
    log.events.push_back({notification.IsA(), object, static_cast<QORBaseUnknown*>(object)});
  }
  TellUpwards(GetImpl(), notification);
  return S_OK;
}

void QORTellParentsOfLoss(const QORBaseUnknown_var& object) {
  QORDelete loss(object);
  // Starts at the parent, so the object's own subscribers are not told here.
  TellUpwards(GetParent(object), loss);
}

HRESULT QORModelEvents::ConnectChild(const QORBaseUnknown_var& child) {
  if (!child || child == GetImpl()) return E_INVALIDARG;
  Publisher& publisher = Registry::Get().FindOrMake(child->GetImpl());
  publisher.parent = GetImpl();
  publisher.parentLink = publisher.parent;
  return S_OK;
}

void QORModelEventLog::Clear() {
  EventLog::Get().isKept = true;
  EventLog::Get().events.clear();
}

int QORModelEventLog::Count(const char* className, const QORBaseUnknown_var& object) {
  const std::string_view wanted = className ? className : "";
  const QORBaseUnknown* about = object ? object->GetImpl() : nullptr;
  const auto& events = EventLog::Get().events;
  return static_cast<int>(std::count_if(events.begin(), events.end(), [=](const LoggedEvent& event) {
    // Class names are compared whole: a logged QORDelete does not count as a
    // QORModelEntityNotification.
    return event.className == wanted && (!about || (event.object == about && event.link.PointsAt(about)));
  }));
}

// ------------------------------------------------------------------------------------------------------ Observables

// Held by the object behind them, which answers again after an undone deletion or the reloading of its document.
HRESULT QORDbiObservable::AddObserver(QORBaseUnknown* observer) {
  if (!observer) return E_INVALIDARG;
  QORBaseUnknown* object = observer->GetImpl();
  // A new object gets 0 here, which is never given out, so the search fails and it is numbered.
  // One known under 1 is found and answered with S_FALSE; if it is gone and another stands at its
  // address, 1 is erased and the newcomer joins at the end.
  long& number = numbers_[object];
  if (const auto known = observers_.find(number); known != observers_.end()) {
    if (known->second.PointsAt(object)) return S_FALSE;
    observers_.erase(known);  // one that is gone stood at the same address
  }
  number = ++last_;
  observers_.emplace(number, object);
  return S_OK;
}

HRESULT QORDbiObservable::RemoveObserver(QORBaseUnknown* observer) {
  if (!observer) return E_INVALIDARG;
  const auto number = numbers_.find(observer->GetImpl());
  if (number == numbers_.end()) return S_FALSE;
  // Needs no test for the end: both maps are filled and emptied together, so each number has its
  // entry.
  const auto known = observers_.find(number->second);
  // Read before the erasures, which destroy the link and the key. An entry whose object is gone is
  // cleared too, but reported as S_FALSE.
  const bool wasThere = known->second.PointsAt(number->first);
  observers_.erase(known);
  numbers_.erase(number);
  return wasThere ? S_OK : S_FALSE;
}

int QORDbiObservable::HasObservers() const {
  return std::any_of(observers_.begin(), observers_.end(),
                     [](const auto& each) { return static_cast<bool>(each.second.Get()); });
}

HRESULT QORDbiObservable::Notify(QORDbiInvokeOperation& operation) {
  HRESULT result = S_OK;
  // Runs over a copy, so observers may come and go meanwhile: one added waits for the next call,
  // one removed still gets its turn if it lives.
  for (const auto& [number, each] : std::map(observers_)) {
    const QORBaseUnknown_var observer = each.Get();
    if (!observer) continue;
    const HRESULT answer = operation.Run(observer);
    // Answers of S_FALSE, E_FAIL and E_INVALIDARG give E_FAIL: the first failure stays, and a
    // success code other than S_OK is not passed on.
    if (FAILED(answer) && SUCCEEDED(result)) result = answer;
  }
  return result;
}

// Events: what objects tell each other, and the registry that carries it.
//
// A subscriber hooks one of its methods to an event of a publisher and gets an id, which it needs to unhook it:
//
//   id_ = AddCallback(this, parameter, events->GetChangeEvent(), &QORDrwText::OnEventCalled);
//
// Events are names: the class name of the notification that they bring, or a constant of QORSpecNewEvents. Delivery is
// synchronous, in the order in which the methods were hooked. A subscriber may delete anything meanwhile, itself too;
// its callbacks end with it. What it throws goes to the log "error" and stops nobody else.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "host/features/spec_object.h"
#include "host/math/math2d.h"

class QORDocument;

// ---------------------------------------------------------------------------------------------------- Notifications

// IsA tells the exact class, IsAKindOf the derived ones too. May live on the stack.
class QORNotification : public QORImplements<> {
  QOR_CLASS(QORNotification, QORBaseUnknown, QORImplementation)
};

// What the display hears of. The caller owns a clone, which outlives the notification.
class QORModelNotification : public QORNotification {
  QOR_CLASS(QORModelNotification, QORNotification, QORImplementation)
 public:
  virtual QORModelNotification* Clone() { return new QORModelNotification(*this); }
};

class QORModelEntityNotification : public QORModelNotification {
  QOR_CLASS(QORModelEntityNotification, QORModelNotification, QORImplementation)
 public:
  explicit QORModelEntityNotification(QORBaseUnknown* object) : object_(object ? object->GetImpl() : nullptr) {}
  QORBaseUnknown_var GetObject() { return object_; }
  QORModelNotification* Clone() override { return new QORModelEntityNotification(*this); }

 private:
  QORBaseUnknown_var object_;
};

class QORModify : public QORModelEntityNotification {
  QOR_CLASS(QORModify, QORModelEntityNotification, QORImplementation)
 public:
  // The identifier names the interface through which the object changed.
  QORModify(QORBaseUnknown* object, const GUID& interfaceId, int flag)
      : QORModelEntityNotification(object), interfaceId_(interfaceId), flag_(flag) {}
  QORModify(QORBaseUnknown* object, int flag) : QORModify(object, IID_QORBaseUnknown, flag) {}
  QORModify(QORBaseUnknown* object, const QORMathTransformation2D& motion) : QORModify(object, 0) { motion_ = motion; }
  GUID GetInterfaceId() { return interfaceId_; }
  int GetFlag() { return flag_; }
  // That has taken all of the object along. None: it has changed otherwise.
  const std::optional<QORMathTransformation2D>& GetMotion() const { return motion_; }
  QORModelNotification* Clone() override { return new QORModify(*this); }

 private:
  GUID interfaceId_;
  int flag_;
  std::optional<QORMathTransformation2D> motion_;
};

class QORDelete : public QORModelEntityNotification {
  QOR_CLASS(QORDelete, QORModelEntityNotification, QORImplementation)
 public:
  using QORModelEntityNotification::QORModelEntityNotification;
  QORModelNotification* Clone() override { return new QORDelete(*this); }
};

class QORCreate : public QORModelEntityNotification {
  QOR_CLASS(QORCreate, QORModelEntityNotification, QORImplementation)
 public:
  QORCreate(QORBaseUnknown* object, QORBaseUnknown* owner, int mode)
      : QORModelEntityNotification(object), owner_(owner), mode_(mode) {}
  QORBaseUnknown_var GetOwner() { return owner_; }
  int GetMode() { return mode_; }
  QORModelNotification* Clone() override { return new QORCreate(*this); }

 private:
  QORBaseUnknown_var owner_;
  int mode_;
};

// The publisher is being deleted and still whole.
class QORDeleteNotification : public QORNotification {
  QOR_CLASS(QORDeleteNotification, QORNotification, QORImplementation)
 public:
  explicit QORDeleteNotification(QORBaseUnknown* object) : object_(object) {}
  QORBaseUnknown_var GetObject() { return object_; }

 private:
  QORBaseUnknown_var object_;
};

// An attribute was added to the publisher or removed from it.
class QORAttrNotification : public QORNotification {
  QOR_CLASS(QORAttrNotification, QORNotification, QORImplementation)
 public:
  explicit QORAttrNotification(const QORISpecAttrKey_var& key) : key_(key) {}
  QORISpecAttrKey_var GetKey() { return key_; }

 private:
  QORISpecAttrKey_var key_;
};

// The value of an attribute changed.
class QORAttrValNotification : public QORNotification {
  QOR_CLASS(QORAttrValNotification, QORNotification, QORImplementation)
 public:
  explicit QORAttrValNotification(const QORISpecAttrKey_var& key) : key_(key) {}
  QORISpecAttrKey_var GetKey() { return key_; }

 private:
  QORISpecAttrKey_var key_;
};

class QORLoadContainerNotification : public QORNotification {
  QOR_CLASS(QORLoadContainerNotification, QORNotification, QORImplementation)
 public:
  explicit QORLoadContainerNotification(QORDocument* document) : document_(document) {}
  QORDocument* GetDocument() { return document_; }

 private:
  QORDocument* document_;
};

// Events of a feature whose Build has succeeded in an update. They bring a QORModify.
struct QORSpecNewEvents {
  static constexpr const char* UpdateEvent = "QORUpdateEvent";
  static constexpr const char* UpdateStampEvent = "QORUpdateStampEvent";
};

// --------------------------------------------------------------------------------------------------------- Registry

// `event` is the very pointer that was registered, `publisher` the object as QORBaseUnknown*.
template <class Class>
using QORCallbackMethod = void (Class::*)(const char* event, void* publisher, QORNotification* notification,
                                          void* clientData, int id);
using QORCallbackFunction = std::function<void(const char*, void*, QORNotification*, void*, int)>;

// The subscriber is held weakly. 0 without subscriber, publisher or event. For the templates below.
int QORRegisterCallback(QORBaseUnknown* subscriber, const QORBaseUnknown_var& publisher, const char* event,
                        QORCallbackFunction function, void* clientData, const char* interfaceName);

// The method may be one of the subscriber's class, or of any base or interface of the object that it is.
template <class Subscriber, class Class>
int AddCallback(Subscriber* subscriber, const QORBaseUnknown_var& publisher, const char* event,
                QORCallbackMethod<Class> method, void* clientData = nullptr, const char* interfaceName = "") {
  Class* target = dynamic_cast<Class*>(subscriber);
  if (!target) return 0;
  const auto call = [target, method](const char* event, void* publisher, QORNotification* notification,
                                     void* clientData,
                                     int id) { (target->*method)(event, publisher, notification, clientData, id); };
  return QORRegisterCallback(subscriber, publisher, event, call, clientData, interfaceName);
}
HRESULT RemoveCallback(QORBaseUnknown* subscriber, const QORBaseUnknown_var& publisher, int id);  // unknown: E_FAIL
void QORSysRemoveAllRemainingCallbacks(QORBaseUnknown* subscriber);

// Host side: brings the notification to everyone who hooked a method to this event of the publisher.
void QORPublish(const QORBaseUnknown_var& publisher, const char* event, QORNotification& notification);
bool QORHasSubscribers(QORBaseUnknown* publisher, const char* event);

// Base of classes that subscribe. Subscriptions carry the name of the interface that asked for them, so that it can end
// its own.
class QOREventSubscriber : public QORImplements<> {
  QOR_CLASS(QOREventSubscriber, QORBaseUnknown, QORCodeExtension)
 public:
  template <class Class>
  int AddCallback(const QORBaseUnknown_var& publisher, const char* event, QORCallbackMethod<Class> method,
                  void* clientData = nullptr) {
    return ::AddCallback(this, publisher, event, method, clientData);
  }
  HRESULT RemoveCallback(const QORBaseUnknown_var& publisher, int id) { return ::RemoveCallback(this, publisher, id); }

  template <class Class>
  int AddSubscription(const QORBaseUnknown_var& publisher, const char* event, QORCallbackMethod<Class> method,
                      const char* interfaceName, void* clientData) {
    return ::AddCallback(this, publisher, event, method, clientData, interfaceName);
  }
  // With null client data, whatever they were subscribed with. S_FALSE when there was none.
  HRESULT RemoveSubscriptionsOn(const QORBaseUnknown_var& publisher, const char* event, const char* interfaceName,
                                void* clientData);
  HRESULT RemoveInterfaceSubscriptions(const QORBaseUnknown_var& publisher, const char* interfaceName);

  QORBaseUnknown* GetCallbackManager() { return nullptr; }
};

// ----------------------------------------------------------------------------------------- Events of features

// The feature itself is the publisher. Attributes and their keys answer this too, for LinkEvents.
QOR_INTERFACE(QORISpecEvents)
class QORISpecEvents : public QORInterface<QORISpecEvents> {
 public:
  virtual const char* GetNotificationName() = 0;         // the object is being deleted
  virtual const char* GetAttrValNotificationName() = 0;  // one of its values changed
  // Accepted without effect: every feature publishes its events whether or not they are linked.
  virtual HRESULT LinkEvents(const QORISpecEvents_var& other) = 0;
};

// Answered by features that hear of each change of their own values without a subscription, as a drawing has many.
QOR_INTERFACE(QORIOwnValues)
class QORIOwnValues : public QORInterface<QORIOwnValues> {
 public:
  virtual void ValueChanged(const QORISpecAttrKey_var& key) = 0;
};

// Publisher of the model events of one object, under the event that GetConnexion names.
QOR_INTERFACE(QORNotificationDispatcher)
class QORNotificationDispatcher : public QORInterface<QORNotificationDispatcher> {
 public:
  virtual const char* GetConnexion() = 0;
};

// Model events go to the subscribers of the object's dispatcher, then to those of its parent, and so on up. All that
// annotations tell of a view passes the feature that holds them, QORIView::GetVisuFather. Undo and redo tell QORDelete
// of what is gone, which is null by then, and QORModify of what has changed or is back.
QOR_INTERFACE(QORIModelEvents)
class QORIModelEvents : public QORInterface<QORIModelEvents> {
 public:
  virtual HRESULT Dispatch(const QORModelNotification& notification) = 0;
  // From now on this object is the parent; a former one hears no more of the child.
  virtual HRESULT ConnectChild(const QORBaseUnknown_var& child) = 0;
  virtual QORNotificationDispatcher* GetDispatcher() = 0;  // not counted, never null
};

// Host side: the object went by undo or redo, which deletes nothing. Who hears of it through its parent is told.
void QORTellParentsOfLoss(const QORBaseUnknown_var& object);

// Answers both for features. Derive from it to bind them on objects that are none.
class QORModelEvents : public QORImplements<QORIModelEvents, QORNotificationDispatcher> {
  QOR_CLASS(QORModelEvents, QORBaseUnknown, QORCodeExtension, "Feature")
 public:
  HRESULT Dispatch(const QORModelNotification& notification) override;
  HRESULT ConnectChild(const QORBaseUnknown_var& child) override;
  QORNotificationDispatcher* GetDispatcher() override { return this; }
  const char* GetConnexion() override;
};

// What was dispatched since the first Clear, for tests.
struct QORModelEventLog {
  static void Clear();
  static int Count(const char* className, const QORBaseUnknown_var& object);  // of exactly this class; null: any object
};

// ------------------------------------------------------------------------------------------------------ Observables

// What an observable does with each of its observers.
class QORDbiInvokeOperation {
 public:
  virtual ~QORDbiInvokeOperation() = default;
  virtual HRESULT Run(QORBaseUnknown* observer) = 0;
};

// Observers in the order in which they came, held weakly.
class QORDbiObservable {
 public:
  explicit QORDbiObservable(const char* name) : name_(name ? name : "") {}
  const char* GetName() const { return name_.c_str(); }

  HRESULT AddObserver(QORBaseUnknown* observer);     // S_FALSE: it is there already
  HRESULT RemoveObserver(QORBaseUnknown* observer);  // S_FALSE: it is not
  int HasObservers() const;
  // Runs the operation on everyone who is there now. The first failure is the result, after all have had their turn.
  HRESULT Notify(QORDbiInvokeOperation& operation);

 private:
  std::string name_;
  std::map<long, QORBaseUnknown_WR> observers_;              // by the number under which each came
  std::unordered_map<const QORBaseUnknown*, long> numbers_;  // a view may have a hundred thousand observers
  long last_ = 0;
};

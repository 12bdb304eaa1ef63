// Who hears of what, and what happens when subscribers and publishers change or die while events are delivered.
#include "host/features/events.h"

#include <cmath>
#include <stdexcept>

#include "host/features/number_list.h"
#include "host/runtime/error.h"
#include "host/runtime/system.h"
#include "tests/features/scene.h"

// Checks how notifications travel from a publisher to its subscribers while either side changes,
// fails or ends. A test hooks recording subscribers to a feature, publishes or alters something,
// and compares the class names noted in their heard lists, which grow through the whole test
// unless it clears them. The first tests hang callbacks directly on a feature; the model event
// tests go through an object's dispatcher and let notifications climb from a child to its
// connected parents. The last test runs an operation over the observers of an observable instead.
QOR_INTERFACE(TestIListener)
class TestIListener : public QORInterface<TestIListener> {
 public:
  // One signature serves both ways of subscribing: AddSubscription takes this interface method,
  // AddCallback the override in TestSubscriber.
  virtual void OnEvent(const char* event, void* publisher, QORNotification* notification, void* data, int id) = 0;
};

// Notes what it hears; may do something on top.
class TestSubscriber : public QOREventSubscriber, public QORImplements<TestIListener> {
  QOR_CLASS(TestSubscriber, QOREventSubscriber, QORImplementation)
 public:
  void OnEvent(const char* event, void*, QORNotification* notification, void* data, int id) override {
    // Noted before the action runs, because the action may throw or give up the last handle to
    // this object; no member may be touched after it.
    heard.push_back(notification->IsA());
    lastEvent = event;
    lastData = data;
    lastId = id;
    if (const auto doNow = action) doNow();  // a copy: the action may end this subscriber
  }
  // Class names of the notifications in order of arrival, not the event names that were subscribed
  // to.
  std::vector<std::string> heard;
  std::function<void()> action;
  // Keeps the pointer and not the text, so that a test can compare addresses; it is good only as
  // long as the string of the subscription.
  const char* lastEvent = nullptr;
  void* lastData = nullptr;
  int lastId = 0;
};

class TestPing : public QORNotification {
  QOR_CLASS(TestPing, QORNotification, QORImplementation)
};

// Can't follow the changes of its own values.
class TestFailing : public QORImplements<QORIOwnValues> {
  QOR_CLASS(TestFailing, QORBaseUnknown, QORDataExtension, "TestFailingFeature")
 public:
  // Throws on any change, so whoever sets a value of such a feature has to cope with an error in
  // the middle of it.
  void ValueChanged(const QORISpecAttrKey_var&) override {
    QORError::Throw(new QORError("no view"), __FILE__, __LINE__);
  }
};
QOR_TIE(TestFailing, QORIOwnValues)

class EventTest : public FeatureTest {
 protected:
  using Subscriber = QORVar<TestSubscriber>;
  // Adopt takes over the reference that comes with new, so the returned handle is the sole owner
  // and setting it to null ends the subscriber.
  static Subscriber MakeSubscriber() { return Subscriber::Adopt(new TestSubscriber); }

  // Returns the id that RemoveCallback needs, or 0 when the publisher or the event is null. The
  // default event is the one Ping publishes.
  static int Hook(const Subscriber& subscriber, const QORBaseUnknown_var& publisher, const char* event = "TestPing") {
    return subscriber->AddCallback(publisher, event, &TestSubscriber::OnEvent);
  }
  static void Ping(const QORBaseUnknown_var& publisher) {
    // Lives on the stack for this one delivery, so a subscriber must not keep a pointer to it.
    TestPing ping;
    QORPublish(publisher, "TestPing", ping);
  }

  const QORISpecObject_var feature = Create("DrwText");
  const Subscriber first = MakeSubscriber();
  const Subscriber second = MakeSubscriber();
};

TEST_F(EventTest, AMethodOfAnInterfaceIsCalledWithWhatWasRegistered) {
  // A named static array gives the event an address of its own, which the pointer comparison below
  // relies on.
  static const char event[] = "TestPing";
  int data = 0;
  const int id = first->AddSubscription(feature, event, &TestIListener::OnEvent, "TestIListener", &data);
  ASSERT_NE(id, 0);
  Ping(QORISpecAttrAccess_var(feature));  // any handle to the object will do
  EXPECT_EQ(first->heard, std::vector<std::string>{"TestPing"});
  EXPECT_EQ(first->lastEvent, event) << "the very pointer";
  EXPECT_EQ(first->lastData, &data);
  EXPECT_EQ(first->lastId, id);

  EXPECT_EQ(Hook(first, nullptr), 0);
  EXPECT_EQ(Hook(first, feature, nullptr), 0);
}

// Gives one subscriber two subscriptions to the same event, one known by its id and one by its
// interface, and ends them one after the other. The ping in between must arrive once, through the
// one that is left.
TEST_F(EventTest, SubscriptionsEndAsTheyWereMade) {
  const int id = Hook(first, feature);
  first->AddSubscription(feature, "TestPing", &TestIListener::OnEvent, "TestIListener", first);
  Hook(second, feature);
  EXPECT_EQ(second->RemoveCallback(feature, id), E_FAIL) << "that of another subscriber";
  EXPECT_EQ(first->RemoveCallback(feature, id), S_OK);
  EXPECT_EQ(first->RemoveCallback(feature, id), E_FAIL);
  Ping(feature);
  EXPECT_EQ(first->heard.size(), 1u);
  EXPECT_EQ(first->RemoveSubscriptionsOn(feature, "TestPing", "OtherInterface", nullptr), S_FALSE);
  // This subscription was made with first as its data, yet null data finds it: null does not
  // narrow the search, while a wrong interface name finds nothing and gives S_FALSE.
  EXPECT_EQ(first->RemoveSubscriptionsOn(feature, "TestPing", "TestIListener", nullptr), S_OK);
  Ping(feature);
  EXPECT_EQ(first->heard.size(), 1u);

  const QORISpecObject_var other = Create("DrwText");
  Hook(second, other);
  QORSysRemoveAllRemainingCallbacks(second);
  Ping(feature);
  Ping(other);
  // The two are the pings on feature before the removal. The later ones, on feature and on other,
  // add nothing, so the removal reached both publishers.
  EXPECT_EQ(second->heard.size(), 2u) << "from before";
}

// The first subscriber changes the list of callbacks while it is being walked: it unhooks the
// second, hooks a new one and destroys the third, whose turn is still to come.
TEST_F(EventTest, DeliveryGoesOnWhateverACallbackDoes) {
  Subscriber third = MakeSubscriber();
  Subscriber late = MakeSubscriber();
  Hook(first, feature);
  Hook(second, feature);
  Hook(third, feature);
  first->action = [&] {
    QORSysRemoveAllRemainingCallbacks(second);
    Hook(late, feature);
    third = nullptr;  // its last handle
  };
  Ping(feature);
  EXPECT_TRUE(second->heard.empty()) << "unsubscribed before its turn";
  EXPECT_TRUE(late->heard.empty()) << "hears the next one";
  // Otherwise the next ping would run the action again and hook late a second time.
  first->action = nullptr;
  Ping(feature);
  EXPECT_EQ(late->heard.size(), 1u);
}

// The handle own is the only one to its subscriber, so the object goes while its OnEvent is still
// running. The lambda goes on to delete the feature because OnEvent runs it from a local copy.
// Delivery must then still reach second, although the publisher is deleted by that time.
TEST_F(EventTest, ASubscriberMayEndItselfAndItsPublisher) {
  Subscriber own = MakeSubscriber();
  Hook(own, feature);
  Hook(second, feature);
  own->action = [&] {
    own = nullptr;
    QORDeleteFeature(feature);
  };
  Ping(feature);
  // The handle itself stays usable after the deletion and reports that its object is gone.
  EXPECT_TRUE(feature->IsNull());
  EXPECT_EQ(second->heard.size(), 1u);
}

TEST_F(EventTest, AFailingSubscriberStopsNobody) {
  Hook(first, feature);
  Hook(second, feature);
  EXPECT_EQ(feature->GetAttribute("OrientationReference")->SetInt(2), S_OK);
  // One of each sort that can be thrown: the runtime's own error, a standard exception, and a
  // plain string that no handler for std::exception would catch.
  const std::function<void()> failures[] = {[] { QORError::Throw(new QORError("no view"), __FILE__, __LINE__); },
                                            [] { throw std::runtime_error("the disk is full"); },
                                            [] { throw "no exception at all"; }};
  for (const auto& fail : failures) {
    // Log and list are emptied in each round, so that one error line and one delivery are counted
    // per failure.
    QORLog::Clear();
    second->heard.clear();
    first->action = fail;
    Ping(feature);
    EXPECT_EQ(second->heard.size(), 1u);
    EXPECT_EQ(QORLog::Lines("error").size(), 1u);
  }
}

TEST_F(EventTest, AFeatureThatFailsToFollowItselfStopsNobody) {
  // The type has to be in the catalog before Create can make a feature of it. Value starts at 0,
  // so setting 2 below is a real change.
  QORFeatureCatalog::AddType("TestFailingFeature", "Feature", "Value:i=0");
  const QORISpecObject_var failing = Create("TestFailingFeature");
  // Emptied after the creation, so that only lines written from here on count.
  QORLog::Clear();
  Hook(first, failing, QORAttrValNotification::ClassName());
  // The error from ValueChanged must not show here: the value is set, the subscriber is told, and
  // the log gets one line.
  EXPECT_EQ(failing->GetAttribute("Value")->SetInt(2), S_OK);
  EXPECT_EQ(first->heard.size(), 1u);
  EXPECT_EQ(QORLog::Lines("error").size(), 1u);
}

// Hooks one subscriber to four events of a feature. After the idle SetInt(0), the four steps must
// give exactly four notifications in this order; the update stamp event shows up under the class
// name QORModify.
TEST_F(EventTest, FeaturesTellOfTheirChanges) {
  const QORISpecEvents_var events = feature;
  ASSERT_TRUE(events);
  Hook(first, feature, events->GetAttrValNotificationName());
  Hook(first, feature, "QORAttrNotification");
  Hook(first, feature, QORSpecNewEvents::UpdateStampEvent);
  Hook(first, events, events->GetNotificationName());

  feature->GetAttribute("OrientationReference")->SetInt(0);
  EXPECT_TRUE(first->heard.empty()) << "the value that was there";
  feature->GetAttribute("OrientationReference")->SetInt(2);
  feature->AddAttribute("Extra", tk_integer, sp_NEUTRAL);
  feature->Update(nullptr);
  QORDeleteFeature(feature);
  EXPECT_EQ(first->heard, (std::vector<std::string>{"QORAttrValNotification", "QORAttrNotification", "QORModify",
                                                    "QORDeleteNotification"}));
}

// The rows build on each other: each starts from the list the row before has left. Setting {4,
// 2.5} fails because 2.5 is no integer, and the 4 before it must not be kept either, so the list
// stays {1, 2, 3}.
TEST_F(EventTest, AListOfNumbersChangesAsOneOrNotAtAll) {
  const QORISpecAttribute_var list = feature->AddAttribute("Numbers", tk_list, tk_integer, sp_IN);
  Hook(first, feature, "QORAttrValNotification");
  const struct {
    std::vector<double> numbers;
    HRESULT result;
    std::vector<int> kept;
    // Running total of notifications, as heard is not cleared between rows. Three numbers set at
    // once count as one, the same three again as none.
    std::size_t told;
  } cases[] = {
      {{1, 2, 3}, S_OK, {1, 2, 3}, 1},
      {{1, 2, 3}, S_OK, {1, 2, 3}, 1},
      {{4, 2.5}, E_FAIL, {1, 2, 3}, 1},
      {{4, std::nan("")}, E_INVALIDARG, {1, 2, 3}, 1},
      {{1, 5}, S_OK, {1, 5}, 2},
      {{1, 5, 6, 7}, S_OK, {1, 5, 6, 7}, 3},
      {{}, S_OK, {}, 4},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(QORSetNumbers(feature, list->GetKey(), each.numbers), each.result);
    std::vector<int> kept;
    // List positions count from 1.
    for (int i = 1; i <= list->GetListSize(); ++i) kept.push_back(list->GetInt(i));
    EXPECT_EQ(kept, each.kept);
    EXPECT_EQ(first->heard.size(), each.told);
  }
  EXPECT_EQ(QORSetNumbers(feature, nullptr, {}), E_FAIL);
}

// Closing and loading the document must neither tell the subscriber anything nor lose its
// callback; the old handle to the target still works afterwards.
TEST_F(EventTest, CallbacksOutlastTheClosingOfTheirPublishersDocument) {
  const QORIContainer_var other = AddDocument("QORPart", "part");
  const QORISpecObject_var target = QORFeatureCatalog::Create("DrwSimpleText", other);
  Hook(first, target, "QORAttrValNotification");
  QORDocument* document = QORILinkableObject_var(other)->GetDocument();
  document->Close();
  document->Load();
  EXPECT_TRUE(first->heard.empty());
  target->GetAttribute("OrientationReference")->SetInt(2);
  EXPECT_EQ(first->heard.size(), 1u);
}

class ModelEventTest : public EventTest {
 protected:
  // The publisher here is the object's dispatcher, not the object, and the event name is the
  // connexion the dispatcher supplies. Hooking to the object itself would be a different
  // subscription.
  static int Watch(const Subscriber& subscriber, const QORISpecObject_var& object) {
    const QORIModelEvents_var events = object;
    QORNotificationDispatcher* dispatcher = events->GetDispatcher();
    return subscriber->AddCallback(dispatcher, dispatcher->GetConnexion(), &TestSubscriber::OnEvent);
  }
  static void Connect(const QORISpecObject_var& parent, const QORISpecObject_var& child) {
    EXPECT_EQ(QORIModelEvents_var(parent)->ConnectChild(child), S_OK);
  }
  // The object is named twice: its events dispatch the notification, and the notification carries
  // it as its origin, by which the log counts.
  static void Modify(const QORISpecObject_var& object) { QORIModelEvents_var(object)->Dispatch(QORModify(object, 1)); }
  const QORISpecObject_var view = Create("View");
  // Also of type View; only its place at the top of the tree sets it apart.
  const QORISpecObject_var sheet = Create("View");
};

// Builds feature below view below sheet. A change of feature reaches both watchers, a change of
// view only the one on sheet.
TEST_F(ModelEventTest, NotificationsGoUpThroughConnectedParents) {
  Watch(first, sheet);
  Watch(second, feature);
  Connect(view, feature);
  Connect(view, feature);
  Connect(sheet, view);
  QORModelEventLog::Clear();
  Modify(feature);
  EXPECT_EQ(first->heard, std::vector<std::string>{"QORModify"}) << "once, however often connected";
  EXPECT_EQ(second->heard.size(), 1u);
  EXPECT_EQ(QORModelEventLog::Count("QORModify", feature), 1);
  EXPECT_EQ(QORModelEventLog::Count("QORModify", view), 0) << "what was dispatched, not where it arrived";
  EXPECT_EQ(QORModelEventLog::Count("QORDelete", nullptr), 0);

  Modify(view);
  EXPECT_EQ(first->heard.size(), 2u);
  EXPECT_EQ(second->heard.size(), 1u) << "never down";

  const QORISpecObject_var otherView = Create("View");
  // A child has one parent at a time: connecting it here takes it away from view, so sheet stays
  // at 2.
  Connect(otherView, feature);
  Modify(feature);
  EXPECT_EQ(first->heard.size(), 2u) << "the former parent hears no more of it";
}

TEST_F(ModelEventTest, ParentsInACircleAndDeletedParentsAreHarmless) {
  Watch(first, sheet);
  Connect(view, feature);
  Connect(sheet, view);
  // Closes the circle from feature through view and sheet back to feature. Dispatching must come
  // to an end and pass sheet once.
  Connect(feature, sheet);
  Modify(feature);
  EXPECT_EQ(first->heard.size(), 1u);
  QORDeleteFeature(view);
  Modify(feature);
  // Still 1: the path from feature to sheet led through the deleted view, and the deletion of view
  // was not passed up either.
  EXPECT_EQ(first->heard.size(), 1u);
}

TEST_F(ModelEventTest, DeletionTellsOnlyTheSubscribersOfTheObjectItself) {
  const QORISpecObject_var style = Create("DrwTextStyle");  // annotations send an event of their own
  Watch(first, view);
  Watch(second, style);
  Connect(view, style);
  QORModelEventLog::Clear();
  QORDeleteFeature(style);
  EXPECT_EQ(second->heard, std::vector<std::string>{"QORDelete"});
  EXPECT_TRUE(first->heard.empty());
  // Second did hear of the deletion, but it is not in the log of dispatched model events.
  EXPECT_EQ(QORModelEventLog::Count("QORDelete", style), 0);
}

TEST_F(ModelEventTest, AClonedNotificationKeepsClassAndContent) {
  QORModify modify(feature, IID_QORISpecEvents, 3);
  // Cloning through the base shows that the copy gets the class of the real object and not that of
  // the reference.
  QORModelNotification& base = modify;
  const auto clone = QORVar<QORModelNotification>::Adopt(base.Clone());
  auto* cloned = QORCast<QORModify>(clone);
  ASSERT_TRUE(cloned);
  EXPECT_EQ(cloned->GetObject(), feature);
  EXPECT_TRUE(cloned->GetInterfaceId() == IID_QORISpecEvents);
  EXPECT_EQ(cloned->GetFlag(), 3);
  EXPECT_TRUE(cloned->IsAKindOf("QORModelEntityNotification"));
}

class TestOperation : public QORDbiInvokeOperation {
 public:
  HRESULT Run(QORBaseUnknown* observer) override {
    run.push_back(observer);
    // The result depends on how many have run, this one included: E_FAIL, then E_UNEXPECTED, then
    // S_OK. So Notify can be seen to return the first failure, not the last one and not the last
    // result.
    return run.size() == 1 ? E_FAIL : run.size() == 2 ? E_UNEXPECTED : S_OK;
  }
  std::vector<QORBaseUnknown_var> run;
};

TEST_F(EventTest, AnObservableRunsAllLiveObserversInOrder) {
  QORDbiObservable observable("plane");
  EXPECT_FALSE(observable.HasObservers());
  Subscriber gone = MakeSubscriber();
  // The braces hold copies of the handles that end with the loop; after it, gone is again the last
  // handle to its subscriber.
  for (const Subscriber& each : {first, gone, second}) EXPECT_EQ(observable.AddObserver(each), S_OK);
  EXPECT_EQ(observable.AddObserver(feature), S_OK);
  EXPECT_EQ(observable.AddObserver(QORISpecAttrAccess_var(feature).operator->()), S_FALSE) << "the same object";
  // The observable does not keep its observers alive, so this one drops out and three of four are
  // run.
  gone = nullptr;
  TestOperation operation;
  EXPECT_EQ(observable.Notify(operation), E_FAIL) << "the first failure";
  ASSERT_EQ(operation.run.size(), 3u);
  EXPECT_EQ(operation.run[0], first);
  EXPECT_EQ(operation.run[1], second);
  EXPECT_EQ(operation.run[2], feature);

  EXPECT_EQ(observable.RemoveObserver(first), S_OK);
  EXPECT_EQ(observable.RemoveObserver(first), S_FALSE);
  observable.RemoveObserver(second);
  EXPECT_TRUE(observable.HasObservers());
  QORDeleteFeature(feature);
  // Nobody removed feature from the observable; its deletion is enough.
  EXPECT_FALSE(observable.HasObservers());
}

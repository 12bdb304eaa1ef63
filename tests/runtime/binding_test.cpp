// How a type of object gets its interfaces: the nearest binding wins, conditions are asked each time, extensions live
// and die with their object.
#include <gtest/gtest.h>

#include "host/runtime/error.h"
#include "host/runtime/object.h"
#include "host/runtime/system.h"

namespace {

int liveExtensions = 0;
std::vector<std::string> stateChanges;
bool steep = false;
int IsSteep(QORBaseUnknown*) { return steep; }

}  // namespace

QOR_INTERFACE(TestIShape)
class TestIShape : public QORInterface<TestIShape> {
 public:
  virtual std::string Describe() = 0;
};
QOR_INTERFACE(TestIRoundShape, "{0DB7D528-5C0D-4F0E-A72F-A47E0A958A16}")
class TestIRoundShape : public QORInterface<TestIRoundShape, TestIShape> {
 public:
  virtual double GetRadius() = 0;
};
QOR_INTERFACE(TestISlope)
class TestISlope : public QORInterface<TestISlope> {
 public:
  virtual int GetSlope() = 0;
};
QOR_INTERFACE(TestIUnanswered)
class TestIUnanswered : public QORInterface<TestIUnanswered> {};

// An object whose type differs from object to object, as features are.
class TestObject : public QORImplements<> {
 public:
  explicit TestObject(const char* type) : type_(QORMetaClass::LateType(type)) {}
  QORMetaClass* GetMetaObject() const override { return type_; }

 private:
  QORMetaClass* type_;
};

class TestShape : public QORImplements<TestIShape> {
  QOR_CLASS(TestShape, QORBaseUnknown, QORDataExtension, "TestShapeType")
 public:
  TestShape() { ++liveExtensions; }
  ~TestShape() override { --liveExtensions; }
  std::string Describe() override { return "shape"; }
  HRESULT ChangeComponentState(int from, int to, void* context) override {
    stateChanges.push_back(std::to_string(from) + std::to_string(to));
    // An extension may still use its object on its last way.
    EXPECT_TRUE(TestIShape_var(GetImpl()));
    return QORBaseUnknown::ChangeComponentState(from, to, context);
  }
};
QOR_TIE(TestShape, TestIShape)

class TestCircle : public QORImplements<TestIRoundShape> {
  QOR_CLASS(TestCircle, QORBaseUnknown, QORDataExtension, "TestCircleType", "TestBallType")
 public:
  std::string Describe() override { return "circle of " + std::string(GetImpl()->IsA()); }
  double GetRadius() override { return 2.5; }
};
QOR_BOA(TestCircle, TestIRoundShape)

class TestSlope : public QORImplements<TestISlope> {
  QOR_CLASS(TestSlope, QORBaseUnknown, QORCodeExtension, {"TestShapeType", IsSteep})
 public:
  TestSlope() { asksForItself = TestISlope_var(GetImpl()) ? 1 : 0; }
  int GetSlope() override { return 45; }
  int asksForItself;
};
QOR_TIE(TestSlope, TestISlope)

// Drops its object's extensions again when it is told that they go, and hands itself out while it is destroyed.
class TestRestless : public QORImplements<TestISlope> {
  QOR_CLASS(TestRestless, QORBaseUnknown, QORDataExtension, "TestRestlessType")
 public:
  ~TestRestless() override { EXPECT_TRUE(QORBaseUnknown_var(this)); }
  int GetSlope() override { return slope_; }
  HRESULT ChangeComponentState(int from, int to, void* context) override {
    stateChanges.push_back(std::to_string(from) + std::to_string(to));
    GetImpl()->DropExtensions();
    slope_ = to;  // is still there
    return QORBaseUnknown::ChangeComponentState(from, to, context);
  }

 private:
  int slope_ = 0;
};
QOR_TIE(TestRestless, TestISlope)

namespace {

const bool typesDeclared = [] {
  QORMetaClass::DeclareLateType("TestShapeType", "QORBaseUnknown");
  QORMetaClass::DeclareLateType("TestCircleType", "TestShapeType");
  QORMetaClass::DeclareLateType("TestBallType", "TestShapeType");
  QORMetaClass::DeclareLateType("TestArcType", "TestCircleType");
  QORMetaClass::DeclareLateType("TestRestlessType", "QORBaseUnknown");
  return true;
}();

QORBaseUnknown_var Make(const char* type) { return QORBaseUnknown_var::Adopt(new TestObject(type)); }

}  // namespace

TEST(Binding, TheNearestTypeAnswers) {
  const struct {
    const char* type;
    const char* description;
    bool round;
  } cases[] = {
      {"TestShapeType", "shape", false},
      {"TestCircleType", "circle of TestCircleType", true},  // bound to a derived interface only
      {"TestBallType", "circle of TestBallType", true},      // a further type of the same class
      {"TestArcType", "circle of TestArcType", true},        // inherited from the type above
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.type);
    const QORBaseUnknown_var object = Make(each.type);
    const TestIShape_var shape = object;
    ASSERT_TRUE(shape);
    EXPECT_EQ(shape->Describe(), each.description);
    const TestIRoundShape_var round = shape;
    EXPECT_EQ(static_cast<bool>(round), each.round);
    EXPECT_TRUE(!round || round == object);
    EXPECT_FALSE(TestIUnanswered_var(object));
  }
}

TEST(Binding, AnObjectKeepsOneExtensionOfAClass) {
  const QORBaseUnknown_var object = Make("TestShapeType");
  const TestIShape_var first = object;
  const TestIShape_var second = object;
  EXPECT_EQ(first->GetImpl(1), second->GetImpl(1));
  EXPECT_EQ(QORExtensionOf<TestShape>(object), QORCast<TestShape>(second));
  EXPECT_EQ(QORExtensionOf<TestCircle>(object), nullptr) << "the class does not extend this type";
  EXPECT_STREQ(first->IsA(), "TestShape");
  EXPECT_TRUE(first->IsAKindOf("TestShapeType"));
  EXPECT_FALSE(first->IsAKindOf("TestCircleType"));
}

TEST(Binding, AConditionIsAskedOnEachQuery) {
  const QORBaseUnknown_var object = Make("TestCircleType");
  steep = false;
  EXPECT_FALSE(TestISlope_var(object));
  steep = true;
  QORLog::Clear();
  const TestISlope_var slope = object;
  ASSERT_TRUE(slope);
  EXPECT_EQ(QORExtensionOf<TestSlope>(object)->asksForItself, 0);
  EXPECT_EQ(QORLog::Lines("error").size(), 1u) << "it was asked once";
  steep = false;
  EXPECT_FALSE(TestISlope_var(object));
}

TEST(Binding, ExtensionsDieWithTheirObject) {
  stateChanges.clear();
  {
    const TestIShape_var shape = Make("TestShapeType");
    EXPECT_EQ(liveExtensions, 1) << "a handle on the extension holds the object";
  }
  EXPECT_EQ(liveExtensions, 0);
  EXPECT_EQ(stateChanges, (std::vector<std::string>{"01", "12"}));
}

TEST(Binding, ADroppedExtensionLivesAsLongAsItIsHeld) {
  const QORBaseUnknown_var object = Make("TestShapeType");
  TestIShape_var held = object;
  const QORSubscriber_WR weak(held->GetImpl(1));
  const QORBaseUnknown_WR weakObject(held);
  object->DropExtensions();
  EXPECT_EQ(liveExtensions, 1);
  EXPECT_EQ(held->Describe(), "shape");
  EXPECT_FALSE(weak.Get()) << "a weak reference ends when the extension is dropped";
  EXPECT_TRUE(weakObject.Get());

  const TestIShape_var next = object;  // a new one is made on demand
  EXPECT_NE(next->GetImpl(1), held->GetImpl(1));
  EXPECT_EQ(liveExtensions, 2);
  held = nullptr;
  EXPECT_EQ(liveExtensions, 1);
}

TEST(Binding, AnExtensionMayUseItselfAndDropTheOthersOnItsLastWay) {
  for (const bool isHeld : {false, true}) {
    stateChanges.clear();
    const QORBaseUnknown_var object = Make("TestRestlessType");
    TestISlope_var slope = object;
    if (!isHeld) slope = nullptr;
    object->DropExtensions();
    EXPECT_EQ(stateChanges, (std::vector<std::string>{"01", "12"}));
  }
}

TEST(Binding, CreationFunctionsAreTheEntriesOfTheDictionary) {
  // A null object gives a free instance, which answers by its own bases.
  const auto free =
      TestIRoundShape_var::Adopt(static_cast<TestIRoundShape*>(CreateBOATestIRoundShapeTestCircle(nullptr)));
  ASSERT_TRUE(free);
  EXPECT_EQ(TestIShape_var(free)->Describe(), "circle of TestCircle");

  TestIShape_var byName;
  const auto out = byName.ReceiveAny();
  EXPECT_EQ(QORCreateByName("TestArcType", out.iid, out.object), S_OK);
  EXPECT_EQ(byName->Describe(), "circle of TestCircle");
}

TEST(Handles, CompareObjectsAndRefuseNull) {
  const QORBaseUnknown_var a = Make("TestShapeType");
  const QORBaseUnknown_var b = Make("TestShapeType");
  const TestIShape_var shape = a;
  TestIShape_var none;
  EXPECT_TRUE(shape == a);
  EXPECT_TRUE(shape != b);
  EXPECT_TRUE(none == nullptr && none != shape && none == TestIUnanswered_var(a));
  EXPECT_THROW(none->Describe(), QORErrorNullHandle::ThrowSmartPtr);
  EXPECT_THROW(none->Describe(), QORError::ThrowSmartPtr) << "a handler for all errors catches it too";

  a->QueryInterface(IID_TestIShape, reinterpret_cast<void**>(none.Receive()));
  EXPECT_TRUE(none == shape);
}

TEST(Delegation, AnswersForAnObjectWhileBothLive) {
  const QORBaseUnknown_var object = Make("TestCircleType");
  QORBaseUnknown_var delegate = Make("TestShapeType");
  TestIShape_var answer;
  const auto ask = [&](const char* type) {
    const auto out = answer.ReceiveAny();
    return QORDelegation::canDelegate(type, object, out.object, out.iid);
  };
  EXPECT_EQ(ask("TestCircleType"), S_FALSE);
  QORDelegation::SetDelegate(object, delegate);
  EXPECT_EQ(ask("TestBallType"), S_FALSE);
  EXPECT_EQ(ask("TestCircleType"), S_OK);
  EXPECT_EQ(answer->Describe(), "shape");
  answer = nullptr;
  delegate = nullptr;
  EXPECT_EQ(ask("TestCircleType"), S_FALSE);
}

TEST(Bindings, OfTheWholeLibraryAreSound) {
  for (const std::string& problem : QORMetaClass::Problems()) ADD_FAILURE() << problem;
}

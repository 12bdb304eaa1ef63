// What rules see of a feature: its type, its attributes, and the parameters that it publishes.
#include "host/knowledge/instance.h"

#include "tests/features/scene.h"

// Ties an instance adapter to a feature type of its own and checks what rules read from such a
// feature. The suite registers the feature type once, before its first test, with the attribute
// Length and the list Parts. Each test then gets a new feature, and parameters made by the
// container's factory are put into these attributes. From there they are read back as values, as
// published children or through a visitor that picks instances by type.
class TestInstance : public QORNzkInstanceAdapter {
  QOR_CLASS(TestInstance, QORNzkInstanceAdapter, QORCodeExtension, "TestInstance")
 public:
  QORIType* Type() const override {
    QORIType_var type;
    QORGlobalFunctions::GetTypeDictionary()->FindType("DrwDimension", "DrwAnnotPackage", type);
    // The smart pointer drops its reference when the method ends, so the caller gets one of its
    // own.
    if (type) type->AddRef();
    return type;
  }
};
QOR_TIE(TestInstance, QORIInstance, QORIInstanceAttributes, QORIParmPublisher)

class InstanceTest : public FeatureTest {
 protected:
  static void SetUpTestSuite() { QORFeatureCatalog::AddType("TestInstance", "DrwAnnotation", "Length:c, Parts:c[]"); }

  const QORISpecObject_var feature = Create("TestInstance");
  const QORINzkParmFactory_var factory = container;
};

TEST_F(InstanceTest, TypesAreFoundInTheirPackage) {
  const QORITypeDictionary_var dictionary = QORGlobalFunctions::GetTypeDictionary();
  QORIType_var type;
  EXPECT_EQ(dictionary->FindType("DrwDatumTarget", "DrwAnnotPackage", type), S_OK);
  EXPECT_EQ(type->GetName(), "DrwDatumTarget");
  // The right name in the wrong package fails, and also clears the type left by the lookup above.
  EXPECT_EQ(dictionary->FindType("DrwDatumTarget", "OtherPackage", type), E_FAIL);
  EXPECT_FALSE(type);
  EXPECT_TRUE(QORIInstance_var(feature)->IsSupporting("DrwDimension"));
  EXPECT_FALSE(QORIInstance_var(feature)->IsSupporting("DrwDimSystem"));
}

TEST_F(InstanceTest, AttributesWithAParameterHaveAValue) {
  const QORIInstanceAttributes_var attributes = feature;
  feature->GetAttribute("Length")->SetSpecObject(factory->CreateLength("Length", 0.5));
  const auto value = QORIValue_var::Adopt(attributes->GetValue("Length"));
  ASSERT_TRUE(value);
  EXPECT_EQ(value->AsReal(), 0.5);
  EXPECT_EQ(attributes->GetValue("AnnPositionX"), nullptr);
  EXPECT_EQ(attributes->GetValue("Nothing"), nullptr);
}

TEST_F(InstanceTest, VisitorsCollectParametersByType) {
  const QORISpecObject_var part = Create("TestInstance");
  feature->GetAttribute("Parts")->SetSpecObject(part);
  const QORINzkParm_var own = factory->CreateLength("Length", 0.5);
  const QORINzkParm_var flag = factory->CreateBoolean("Flag", QORNzk::True);
  const QORINzkParm_var inner = factory->CreateLength("Length", 1);
  feature->GetAttribute("Length")->SetSpecObject(own);
  // On a list this appends, so Parts now holds part and then flag.
  feature->GetAttribute("Parts")->SetSpecObject(flag);
  part->GetAttribute("Length")->SetSpecObject(inner);

  // Results come in the order of the walk. With all set, own comes from Length, then inner from
  // within part, then flag, which stands after part in the list. Without it the search stops
  // before inner.
  const struct {
    const char* type;
    bool all;
    std::vector<QORINzkParm_var> found;
  } cases[] = {
      {"Length", false, {own}}, {"Length", true, {own, inner}},        {"Boolean", true, {flag}},
      {"", false, {own, flag}}, {"Feature", true, {own, inner, flag}}, {"Real", true, {}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.type);
    const QORIParmPublisher_var publisher = feature;
    // One entry is there beforehand, to show that a search keeps what the list already holds.
    QORListValQORISpecObject_var children{part};
    if (each.all)
      publisher->GetAllChildren(each.type, children);
    else
      publisher->GetDirectChildren(each.type, children);
    ASSERT_EQ(children.Size(), static_cast<int>(each.found.size()) + 1) << "appended";
    // The list counts from 1 and part has that place, so the first parameter found is at 2.
    for (std::size_t i = 0; i < each.found.size(); ++i) EXPECT_EQ(children[static_cast<int>(i) + 2], each.found[i]);
  }

  QORListValQORBaseUnknown_var instances;
  QORStdVisitor visitor("DrwDimension", &instances);
  // Null is passed over. The length is no DrwDimension, while part is one through its adapter.
  visitor.Visit(nullptr);
  visitor.Visit(own);
  visitor.Visit(part);
  ASSERT_EQ(instances.Size(), 1);
  EXPECT_EQ(instances[1], part);
}

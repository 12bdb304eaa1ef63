// The values of parameters, in every form that others read and write them.
#include "host/knowledge/parameter.h"

#include "host/features/undo.h"
#include "tests/features/scene.h"

// Checks parameters through the interfaces by which others use them: knowledge and stored values,
// display texts, names, change events, undo and deletion. They come from three sources: the
// container's factory, the volatile factory, and dimensions that make theirs on demand. Units and
// number formats are shared by all parameters of a kind, so the fixture puts them back after each
// test. Without that, a test that switches to feet would change the texts that later tests see.
class ParameterTest : public FeatureTest {
 protected:
  const QORINzkParmFactory_var factory = container;
  const QORINzkParmFactory_var volatileFactory = QORParmDictionary::GetVolatileFactory();

  ~ParameterTest() override {
    QORINzkMagnitude_var(QORParmDictionary::LengthType())->SetDisplayUnit("MM");
    QORINzkMagnitude_var(QORParmDictionary::AngleType())->SetDisplayUnit("DEGREE");
    QORNzkNumbersDisplay::Set(3, 3, 6, 6, 0);
  }
};

TEST_F(ParameterTest, LengthsAndAnglesHaveAKnowledgeValueAndAStoredOne) {
  const QORINzkParm_var length = factory->CreateLength("Width", 0.0125);
  EXPECT_DOUBLE_EQ(length->GetValue()->AsReal(), 0.0125);
  // Knowledge values are in metres and stored ones in millimetres, so 0.0125 is stored as 12.5,
  // and storing 40 gives 0.04.
  EXPECT_DOUBLE_EQ(QORIParmAsStored_var(length)->GetStoredValue(), 12.5);
  EXPECT_EQ(QORIParmAsStored_var(length)->SetStoredValue(40), S_OK);
  EXPECT_DOUBLE_EQ(length->GetValue()->AsReal(), 0.04);

  const QORINzkParm_var angle = factory->CreateAngle("Slope", 3.14159265358979323846 / 4);
  // Angles are radians for knowledge and degrees when stored: a quarter of pi is 45, up to
  // rounding.
  EXPECT_NEAR(QORIParmAsStored_var(angle)->GetStoredValue(), 45, 1e-12);
  EXPECT_EQ(angle->GetType(), QORParmDictionary::AngleType());
  EXPECT_NE(angle->GetType(), length->GetType());
}

TEST_F(ParameterTest, AParameterRefusesWhatItCannotHold) {
  const QORIType_var sides = QORParmDictionary::EnumType();
  QORIEnumere_var(sides)->SetPossibleValues({"Left", "Right"});
  const double infinite = std::numeric_limits<double>::infinity();
  // Each kind has its own limit: a boolean takes no 2, an integer no fraction, a choice of two no
  // 3, and reals and lengths nothing infinite.
  const struct {
    QORINzkParm_var parameter;
    double good, bad;
  } cases[] = {
      {factory->CreateBoolean("Activity", QORNzk::True), 0, 2}, {factory->CreateInteger("Count", 3), -7, 7.5},
      {factory->CreateReal("Ratio", 1), 2.5, infinite},         {factory->CreateEnum(sides, "Side", 1), 2, 3},
      {factory->CreateLength("Width", 0), 0.1, -infinite},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.parameter->GetName().ConvertToChar());
    EXPECT_EQ(each.parameter->Valuate(each.good), S_OK);
    EXPECT_EQ(each.parameter->Valuate(each.bad), E_FAIL);
    // Reading the good value here proves that the refused one changed nothing.
    EXPECT_EQ(each.parameter->GetValue()->AsReal(), each.good);
    EXPECT_EQ(each.parameter->Valuate("some text"), E_FAIL);
  }
  const QORINzkParm_var side = cases[3].parameter;
  // A choice can also be set by its name. Places count from 1, so Left turns the 2 set above into
  // 1.
  EXPECT_EQ(side->Valuate("Left"), S_OK);
  EXPECT_EQ(side->GetValue()->AsInteger(), 1);
  // No parameter is made for place 0, nor in the next line for a type that is no enumeration.
  EXPECT_FALSE(factory->CreateEnum(sides, "Side", 0));
  EXPECT_FALSE(factory->CreateEnum(QORParmDictionary::RealType(), "Side", 1));

  const QORINzkParm_var text = factory->CreateString("Label", "12.5 apples");
  EXPECT_EQ(text->Valuate(3.0), E_FAIL);
  // A text refuses a number as its value, yet reads as the number it begins with.
  EXPECT_DOUBLE_EQ(text->GetValue()->AsReal(), 12.5);
}

TEST_F(ParameterTest, TextsShowTheValueInTheDisplayUnit) {
  const QORINzkParm_var length = factory->CreateLength("Width", 0);
  const QORINzkMagnitude_var lengths = length->GetType();
  // Texts are rounded to three decimals in the display unit: 1.23456 mm becomes 1.235, and -1.0005
  // mm becomes -1.001. A value that rounds to nothing loses its minus sign, as -0.0001 mm does.
  // Very large and very small ones switch to an exponent, so 3e-7 mm is still shown, but 3e-15 mm
  // is 0.
  const struct {
    const char* unit;
    double metres;
    const char* text;
  } cases[] = {
      {"MM", 0.0125, "12.5mm"}, {"MM", 0.1, "100mm"},           {"MM", 1.23456e-3, "1.235mm"}, {"MM", -1e-7, "0mm"},
      {"MM", 0, "0mm"},         {"MM", 2e4, "2e+07mm"},         {"MM", 3e-10, "3e-07mm"},      {"INCH", 0.0254, "1in"},
      {"METER", 1.5, "1.5m"},   {"MM", -1.0005e-3, "-1.001mm"}, {"MM", 3e-18, "0mm"},          {"FOOT", 0.3048, "1ft"},
  };
  for (const auto& each : cases) {
    ASSERT_EQ(lengths->SetDisplayUnit(each.unit), S_OK);
    length->Valuate(each.metres);
    EXPECT_STREQ(length->GetText().ConvertToChar(), each.text);
  }
  // The last case leaves 0.3048 m and the unit FOOT, hence a plain 1 without the unit.
  EXPECT_STREQ(length->GetText(false).ConvertToChar(), "1");
  // A length refuses a unit of angle and keeps the one it had.
  EXPECT_EQ(lengths->SetDisplayUnit("DEGREE"), E_INVALIDARG);
  EXPECT_EQ(QORISpecObject_var(lengths->GetDisplayUnit())->GetName(), "FOOT");

  // With these settings a length keeps its trailing zeros, while a plain real still drops them.
  QORNzkNumbersDisplay::Set(3, 2, 6, 6, 1);
  EXPECT_STREQ(length->GetText().ConvertToChar(), "1.00ft");
  EXPECT_STREQ(factory->CreateBoolean("B", QORNzk::False)->GetText().ConvertToChar(), "false");
  EXPECT_STREQ(factory->CreateReal("R", 0.1)->GetText().ConvertToChar(), "0.1");
}

TEST_F(ParameterTest, NamesTellTheOwners) {
  const QORISpecObject_var view = Create("View", "View.1");
  const QORISpecObject_var text = Create("DrwSimpleText", "Text.2");
  // Being in this list makes the view the owner of the text, which puts it at the head of the
  // names below.
  view->GetAttribute("_FtrList")->SetSpecObject(text);
  const QORINzkParm_var activity = factory->CreateBoolean("Activity", QORNzk::True);
  EXPECT_EQ(activity->GetName(), "Activity");
  EXPECT_EQ(QORNzk_SetSpecObject(text, "InactivationFlag", activity), S_OK);
  EXPECT_EQ(activity->GetName(), "View.1\\Text.2\\Activity");
  // A relative name starts below the given owner. The container adds no part to the name, so
  // relative to it the name stays whole.
  EXPECT_EQ(activity->GetRelativeName(view), "Text.2\\Activity");
  EXPECT_EQ(activity->GetRelativeName(container), activity->GetName());
  EXPECT_EQ(QORNzk_SetSpecObject(text, "NoSuchAttribute", activity), E_FAIL);
}

TEST_F(ParameterTest, ChangesAreToldOnceAndMarkTheOwner) {
  struct Subscriber : QOREventSubscriber {
    void OnEvent(const char*, void*, QORNotification* notification, void*, int) {
      changed.push_back(static_cast<QORParmNotification*>(notification)->GetInterfaceObject());
    }
    std::vector<QORINzkParm_var> changed;
  };
  const auto subscriber = QORVar<Subscriber>::Adopt(new Subscriber);
  const QORISpecObject_var text = Create("DrwText");
  const QORINzkParm_var activity = factory->CreateBoolean("Activity", QORNzk::True);
  QORNzk_SetSpecObject(text, "InactivationFlag", activity);
  // The text must be up to date before the value changes, or the last check would prove nothing.
  text->Update(nullptr);
  subscriber->AddCallback(activity, QORIParmEvents_var(activity)->GetChangeEvent(), &Subscriber::OnEvent);

  // Setting the value it already has is no change: no event is sent and the text stays up to date.
  activity->Valuate(QORNzk::True);
  EXPECT_TRUE(subscriber->changed.empty());
  EXPECT_TRUE(UpToDate(text));
  activity->Valuate(QORNzk::False);
  ASSERT_EQ(subscriber->changed.size(), 1u);
  EXPECT_EQ(subscriber->changed[0], activity);
  EXPECT_FALSE(UpToDate(text));
}

TEST_F(ParameterTest, DimensionsStartWithValuesOfTheirOwn) {
  const QORISpecAttrAccess_var first = Create("DrwDimension");
  const QORISpecAttrAccess_var second = Create("DrwDimension");
  const QORISpecAttrKey_var key = first->GetAttrKey("ValueAsLength");
  const QORINzkParm_var length = QORNzk_GetParm(first, key, 1);
  ASSERT_TRUE(length);
  EXPECT_EQ(length->GetType(), QORParmDictionary::LengthType());
  EXPECT_EQ(length->Valuate(0.02), E_FAIL) << "it only tells what is measured";
  // The owner writes by this way, while Valuate on the published parameter is refused. The
  // parameter shows the new value at once.
  EXPECT_EQ(QOROwnParameter(first, key).Valuate(0.02), S_OK);
  EXPECT_EQ(length->GetValue()->AsReal(), 0.02);
  // The second dimension still reads 0, so the two do not share a value from their common type.
  EXPECT_EQ(QORNzk_GetParm(second, key, 1)->GetValue()->AsReal(), 0);
  EXPECT_FALSE(QORNzk_GetParm(first, first->GetAttrKey("AssocPos"), 1));
}

// Its owner keeps only the value until somebody asks for it. Nobody can tell.
TEST_F(ParameterTest, OfADimensionFollowsUndoWheneverItIsAskedFor) {
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwDimensionValueAsLength();
  // The moment at which the parameter is first asked for: 0 is before any change, 1 and 2 are
  // after that step, and 3 is in the middle of undoing.
  for (const int askedAfter : {0, 1, 2, 3}) {
    SCOPED_TRACE(askedAfter);
    const QORISpecObject_var dimension = Create("DrwDimension");
    QORINzkParm_var length;
    const auto ask = [&](int step) {
      if (step == askedAfter) length = QORNzk_GetParm(QORISpecAttrAccess_var(dimension), key, 1);
    };
    const auto expect = [&](double value) {
      EXPECT_EQ(QOROwnParameter(dimension, key).AsReal(), value);
      // Until it is asked for there is only the owner's value to check. Afterwards each request
      // must give the same parameter, with the dimension as its father.
      if (!length) return;
      EXPECT_EQ(length->GetValue()->AsReal(), value);
      EXPECT_EQ(QORNzk_GetParm(QORISpecAttrAccess_var(dimension), key, 1), length);
      EXPECT_EQ(QORISpecObject_var(length)->GetFather(), dimension);
    };
    ask(0);
    // Each step is a transaction of its own, so one Undo goes from 2 to 1 and the next from 1 to
    // 0.
    for (const int step : {1, 2}) {
      QORUndoManager::Begin();
      EXPECT_EQ(QOROwnParameter(dimension, key).Valuate(step), S_OK);
      QORUndoManager::Commit();
      expect(step);
      ask(step);
    }
    // The second turn repeats the history with a parameter that surely exists by then.
    for (const int turn : {1, 2}) {
      QORUndoManager::Undo();
      expect(1);
      // Asking here happens while a Redo is pending. Making the parameter must not cost that Redo,
      // which still has to lead back to 2.
      if (turn == 1) ask(3);
      QORUndoManager::Undo();
      expect(0);
      QORUndoManager::Redo();
      expect(1);
      QORUndoManager::Redo();
      expect(2);
    }
    QORListValQORBaseUnknown_var parameters;
    dimension->GetFeatContainer()->ListMembers("QORINzkParm", parameters);
    // Once made, the parameter is a member of the container like other features, and it goes when
    // its dimension is deleted.
    EXPECT_TRUE(parameters.Locate(length));
    QORDeleteFeature(dimension);
    EXPECT_TRUE(length->IsNull());
  }
}

TEST_F(ParameterTest, VolatileParametersAreNoFeaturesAndLiveInTheAttributeThatHoldsThem) {
  const QORISpecObject_var dimension = Create("DrwDimension");
  dimension->AddAttribute("GenDimCstOrParameter", tk_component, sp_NEUTRAL);
  {
    // The block ends the test's own hold on the parameter, so what is read after it comes from the
    // attribute.
    const QORINzkParm_var length = volatileFactory->CreateLength("Length", 0.03);
    EXPECT_FALSE(QORISpecObject_var(length));
    EXPECT_TRUE(QORNzk_IsNewLitt(length));
    EXPECT_FALSE(QORNzk_GetFeatContainer(length));
    EXPECT_EQ(QORNzk_SetSpecObject(dimension, "GenDimCstOrParameter", length), S_OK);
  }
  const QORISpecAttrAccess_var access = dimension;
  const QORINzkParm_var held = QORNzk_GetParm(access, access->GetAttrKey("GenDimCstOrParameter"), 0);
  ASSERT_TRUE(held);
  EXPECT_DOUBLE_EQ(held->GetValue()->AsReal(), 0.03);
  // On its own the parameter had no container. Now it answers with that of the dimension holding
  // it.
  EXPECT_EQ(QORNzk_GetFeatContainer(held), container);
  EXPECT_FALSE(QORNzk_IsNewLitt(factory->CreateReal("Ratio", 1)));
}

TEST_F(ParameterTest, ADeletedParameterReadsNeutral) {
  const QORINzkParm_var length = factory->CreateLength("Width", 2);
  // The value is a view of the parameter and no copy: it reads 2 while the parameter lives and 0
  // once that is deleted.
  const QORIValue_var value = length->GetValue();
  QORIParmTolerance_var(length)->SetValues(-0.1, 0.2);
  double low = 0, high = 0;
  EXPECT_EQ(QORIParmTolerance_var(length)->GetValues(low, high), S_OK);
  EXPECT_EQ(high, 0.2);
  EXPECT_EQ(value->AsReal(), 2) << "a tolerance leaves the value";
  QORDeleteFeature(length);
  EXPECT_EQ(value->AsReal(), 0);
  // The handle may still be used after deletion: changes fail, and text and type are null.
  EXPECT_EQ(length->Valuate(3.0), E_FAIL);
  EXPECT_TRUE(length->GetText().IsNull());
  EXPECT_FALSE(length->GetType());
}

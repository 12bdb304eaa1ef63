// What a feature keeps in its attributes, and how it tells absent, unvalued and valued apart.
#include "interfaces/annotation.h"
#include "scene.h"

class AttributeTest : public FeatureTest {};

TEST_F(AttributeTest, TellsAbsentUnvaluedAndValuedApart) {
  const QORISpecObject_var text = Create("DrwSimpleText");
  const QORISpecAttrAccess_var access = text;
  EXPECT_FALSE(access->GetAttrKey("Nothing"));
  EXPECT_EQ(access->SetInt(nullptr, 1), E_FAIL);

  const QORISpecAttrKey_var anchor = access->GetAttrKey("HorzAnchor");
  ASSERT_TRUE(anchor);
  EXPECT_FALSE(access->IsValued(anchor));
  EXPECT_EQ(access->GetInt(anchor), 0);
  EXPECT_EQ(access->SetInt(anchor, 0), S_OK);
  EXPECT_TRUE(access->IsValued(anchor)) << "zero is a value";
  EXPECT_EQ(access->Unset(anchor), S_OK);
  EXPECT_FALSE(access->IsValued(anchor));

  EXPECT_EQ(text->RemoveAttribute("HorzAnchor"), S_OK);
  EXPECT_FALSE(access->HasAttribute(anchor));
  EXPECT_EQ(access->SetInt(anchor, 3), E_FAIL);
}

TEST_F(AttributeTest, StartsWithTheValuesOfItsType) {
  const QORISpecObject_var dimension = Create("DrwDimension");
  const QORISpecAttrAccess_var access = dimension;
  EXPECT_EQ(access->GetInt(access->GetAttrKey("Version")), 0);
  EXPECT_TRUE(access->IsValued(access->GetAttrKey("StringValue")));
  EXPECT_FALSE(access->IsValued(access->GetAttrKey("AngleSector")));
  const QORISpecObject_var length = access->GetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionValueAsLength());
  ASSERT_TRUE(length) << "each dimension has a length parameter of its own";
  EXPECT_EQ(length->GetFather(), dimension);
  EXPECT_NE(length->GetFeatContainer(), dimension->GetReference()->GetFeatContainer());
}

TEST_F(AttributeTest, ConvertsNumbersOnlyWithoutLoss) {
  const QORISpecObject_var feature = Create("DrwAnnotation");
  const struct {
    int kind;
    double written;
    HRESULT result;
  } cases[] = {
      {tk_integer, 7, S_OK},    {tk_integer, 7.5, E_FAIL}, {tk_boolean, 255, S_OK},           {tk_boolean, 256, E_FAIL},
      {tk_boolean, -1, E_FAIL}, {tk_integer, 3e9, E_FAIL}, {tk_integer, -2147483648.0, S_OK}, {tk_double, 7.5, S_OK},
      {tk_string, 7, E_FAIL}};
  for (const auto& each : cases) {
    const QORISpecAttribute_var attribute = feature->AddAttribute("Number", each.kind, sp_IN);
    EXPECT_EQ(attribute->SetDouble(each.written), each.result) << each.kind << " " << each.written;
    EXPECT_EQ(attribute->GetDouble(), each.result == S_OK ? each.written : 0);
    feature->RemoveAttribute("Number");
  }
}

TEST_F(AttributeTest, KeepsListsInOrder) {
  const QORISpecObject_var leader = Create("DrwLeader");
  const QORISpecAttribute_var list = leader->GetAttribute("XList");
  for (const double x : {1.0, 2.0, 3.0}) EXPECT_EQ(list->SetDouble(x), S_OK);
  EXPECT_EQ(list->SetDouble(5, 2), S_OK);
  EXPECT_EQ(list->SetDouble(5, 4), E_INVALIDARG);
  EXPECT_EQ(list->GetDouble(2), 5);
  EXPECT_EQ(list->GetDouble(4), 0) << "outside is neutral";
  EXPECT_EQ(list->RemoveAt(1), S_OK);
  EXPECT_EQ(list->GetListSize(), 2);
  EXPECT_EQ(list->GetDouble(1), 5);
  list->RemoveAt(1);
  list->RemoveAt(1);
  EXPECT_TRUE(list->IsValued()) << "emptied, but not unset";
  list->Unset();
  EXPECT_FALSE(list->IsValued());
}

TEST_F(AttributeTest, DoesNotCountAWriteOfTheSameValue) {
  const QORISpecObject_var text = Create("DrwSimpleText");
  text->SetUpToDate(1);
  const int before = QORFeatureProbe::GetModificationCount(text);
  text->GetAttribute("Justification")->SetInt(1);
  EXPECT_EQ(QORFeatureProbe::GetModificationCount(text), before);
  EXPECT_TRUE(UpToDate(text));
  text->GetAttribute("Justification")->SetInt(2);
  EXPECT_GT(QORFeatureProbe::GetModificationCount(text), before);
  EXPECT_FALSE(UpToDate(text));
}

TEST_F(AttributeTest, RefusesAStartupThatItsCatalogLacks) {
  QORISpecObject_var feature;
  EXPECT_LT(QOROsmSUHandler("DrwNothing", "", "").IsValid(), 0);
  EXPECT_LT(QOROsmSUHandler("Ann3DLeader", "", "DraftCatalog.feat").Instanciate(feature, container, ""), 0);
  EXPECT_FALSE(feature);
  EXPECT_LT(QOROsmSUHandler("View", "", "").IsValid(), 0) << "a type without startup";

  EXPECT_EQ(QOROsmSUHandler("Ann3DLeader", "", "AnnCatalog.feat").Instanciate(feature, container, "Leader"), S_OK);
  ASSERT_TRUE(feature);
  EXPECT_EQ(feature->GetName(), "Leader");
  QORISpecObject_var startup;
  EXPECT_EQ(QOROsmSUHandler("Ann3DLeader", "", "").RetrieveSU(startup), S_OK);
  EXPECT_EQ(feature->GetReference(), startup);
}

TEST_F(AttributeTest, GivesTheKeyOnlyWhereTheFeatureHasTheAttribute) {
  const QORISpecAttrAccess_var text = Create("DrwSimpleText");
  const QORISpecAttrAccess_var style = Create("DrwTextStyle");
  EXPECT_TRUE(QORKeySetDraftCatalog::GetKeyDrwSimpleTextJustification());
  EXPECT_TRUE(QORKeySetDraftCatalog::GetKeyDrwSimpleTextJustification(text));
  EXPECT_FALSE(QORKeySetDraftCatalog::GetKeyDrwSimpleTextJustification(style));
  EXPECT_TRUE(QORKeySetAnnCatalog::GetKeyAnn3DLeaderLeadAngletype());
}

TEST_F(AttributeTest, CarriesPropertiesAndTagsWithoutGettingOutOfDate) {
  const QORISpecObject_var text = Create("DrwSubText", "name");
  text->SetUpToDate(1);
  const QORIProperty_var properties = text;
  CORBAAny value, read;
  EXPECT_EQ(properties->GetProperty("Absent", read), E_FAIL);
  value.Set(2.5);
  EXPECT_EQ(properties->SetProperty("Shift", value), S_OK);
  EXPECT_EQ(properties->GetProperty("Shift", read), S_OK);
  EXPECT_EQ(read, value);
  EXPECT_EQ(properties->RemoveProperty("Shift"), S_OK);
  EXPECT_FALSE(properties->HasProperty("Shift"));

  const QORIOwner_var tag = text;
  QORUnicodeString owner = "unchanged";
  EXPECT_LT(tag->GetOwner(owner), 0);
  EXPECT_EQ(tag->SetOwner(QORUnicodeString("AnnotFromQVDView")), S_OK);
  EXPECT_EQ(tag->GetOwner(owner), S_OK);
  EXPECT_EQ(owner, "AnnotFromQVDView");
  EXPECT_TRUE(UpToDate(text));
}

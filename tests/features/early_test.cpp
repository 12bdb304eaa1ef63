// Early objects: what they keep in facets, and how they belong to their feature.
#include "host/features/early_spec.h"
#include "scene.h"

namespace {

class TestEmulator : public QOROsmEarlyEmulator {
 public:
  // The global emulator registers itself while the globals are set up, so the type is known before
  // the first test makes an object.
  TestEmulator() { Register("TestEarly"); }
  void OnCreate(QORBaseUnknown* early) override { QORIEarlySpec_var(early)->AddFacet("Test", "First", 1024, 1, 0); }
} emulator;

}  // namespace

class EarlyTest : public FeatureTest {
 protected:
  const QORISpecObject_var object = QORCreateEarlySpec("TestEarly", "TestEarly", container);
  // A second handle on the same object, for its facets. It must stand after object, from which it
  // is initialised.
  const QORIEarlySpec_var early = object;
};

TEST_F(EarlyTest, IsMadeWithItsFirstFacets) {
  EXPECT_FALSE(QORCreateEarlySpec("DrwSimpleText", "", container)) << "no emulator";
  ASSERT_TRUE(early);
  EXPECT_TRUE(early->HasFacet("First"));
  EXPECT_FALSE(QORISpecAttrAccess_var(object));
  EXPECT_TRUE(QORIProperty_var(object));
  EXPECT_FALSE(object->GetReference());
  EXPECT_TRUE(UpToDate(object)) << "never built";
}

TEST_F(EarlyTest, KeepsSlotsOfEachTypeApartInEachFacet) {
  EXPECT_EQ(early->SetInt(4, 1), S_OK);
  // Uses the same number as the integer above; slots of different types do not overwrite each
  // other. Numbers start at 1.
  EXPECT_EQ(early->SetDouble(2.5, 1), S_OK);
  EXPECT_EQ(early->SetByte(9, 70), S_OK) << "past any table's count";
  EXPECT_EQ(early->SetInt(4, 0), E_INVALIDARG);
  EXPECT_EQ(early->AddFacet("Test", "Second", 1024, 2, 0), S_OK) << "and makes it the current one";
  EXPECT_FALSE(early->IsValued(tk_integer, 1));
  EXPECT_EQ(early->SetString("text", 1), S_OK);
  EXPECT_EQ(QORFeatureProbe::GetFacetKind(object, "Second"), 2);

  // Selects through another handle, yet early sees the change.
  EXPECT_EQ(QORIEarlySpec_var(object)->SelectFacet("First"), S_OK);
  EXPECT_EQ(early->GetInt(1), 4) << "the current facet is the object's, not the handle's";
  EXPECT_EQ(early->GetDouble(1), 2.5);
  EXPECT_EQ(early->GetByte(70), 9);
  EXPECT_EQ(early->Unset(tk_octet, 70), S_OK);
  EXPECT_FALSE(early->IsValued(tk_octet, 70));

  EXPECT_EQ(early->SelectFacet("Third"), E_FAIL);
  // The failed selection also drops the facet that was current, so reads give 0 and writes fail.
  EXPECT_EQ(early->GetInt(1), 0) << "no facet is current";
  EXPECT_EQ(early->SetInt(5, 1), E_FAIL);
}

TEST_F(EarlyTest, KeepsWhatItPointsAtWhenItIsGivenWhatIsGone) {
  const QORISpecObject_var format = Create("AnnFormattedValue"), gone = Create("AnnFormattedValue");
  QORDeleteFeature(gone);
  EXPECT_EQ(early->SetSpecLink(format, 1), S_OK);
  // A deleted target is refused and the old link stays, whereas null is a valid way to clear the
  // slot.
  EXPECT_EQ(early->SetSpecLink(gone, 1), E_INVALIDARG);
  EXPECT_EQ(early->GetSpecLink(1), format);
  EXPECT_EQ(early->SetSpecLink(nullptr, 1), S_OK) << "which takes it away";
  EXPECT_FALSE(early->GetSpecLink(1));
}

TEST_F(EarlyTest, BelongsToItsFeatureAndStandsForWhatItPointsAt) {
  QORFeatureCatalog::AddType("TestWithEarly", "Feature", "Early:c");
  const QORISpecObject_var dimension = Create("TestWithEarly");
  const QORISpecObject_var format = Create("AnnFormattedValue");
  const QORISpecObject_var part = QORCreateEarlySpec("TestEarly", "", container);
  const QORISpecAttribute_var slot = dimension->GetAttribute("Early");
  slot->SetSpecObject(object);
  early->SetSubObject(part, 2);
  QORIEarlySpec_var(part)->SetSpecLink(format, 1);
  EXPECT_EQ(part->GetFather(), object);
  // GetFather gives the next holder, GetOwnerFeature climbs on: from part through object to the
  // dimension.
  EXPECT_EQ(QORIEarlySpec_var(part)->GetOwnerFeature(), dimension);

  dimension->Update(nullptr);
  EXPECT_TRUE(UpToDate(dimension));
  // The link sits in a slot of part, two levels down, and still counts as an input of the
  // dimension.
  EXPECT_TRUE(UpToDate(format)) << "an input of the dimension";
  format->SetUpToDate(0);
  EXPECT_FALSE(UpToDate(dimension));
  // Brings the dimension up to date again, so that the next mark can only come from the slot.
  dimension->Update(nullptr);
  early->SetInt(3, 1);
  EXPECT_FALSE(UpToDate(dimension)) << "a slot was written";

  slot->Unset();
  // Emptying the attribute detaches the object without deleting it or its part. Deleting the
  // object does take the part along.
  EXPECT_FALSE(early->GetOwnerFeature()) << "detached";
  EXPECT_EQ(early->GetSubObject(2), part);
  QORDeleteFeature(object);
  EXPECT_TRUE(part->IsNull());
}

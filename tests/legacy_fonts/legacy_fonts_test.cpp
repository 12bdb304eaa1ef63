// The fonts of legacy annotations: from font names to the graphisms of the legacy standard, and back.
#include <gtest/gtest.h>

#include "host/features/undo.h"
#include "host/legacy/model.h"
#include "host/standard/fonts.h"
#include "interfaces/legacy.h"
#include "tests/scene.h"

namespace {

constexpr int StandardFonts = 46;

class LegacyFonts : public testing::Test {
 protected:
  static QORIContainer_var LegacyContainerOf(const Scene& scene) {
    QORIContainer_var container;
    const auto out = container.ReceiveAny();
    QORIDrwAccessContainer_var(scene.GetContainer())->GetYqContainer(out.iid, out.object);
    return container;
  }
  // The name is taken by value because GetYqFontNumber may put another font in its place. Here
  // that change is dropped; the test for fonts that are not installed calls the table itself to
  // see it.
  int Number(QORUnicodeString font, int kind = 0, double ratio = 1.0, double spacing = 0.2, bool symbol = false) const {
    return fonts->GetYqFontNumber(font, 0, kind, ratio, spacing, symbol);
  }
  LegacyGraphism Graphism(int number) const {
    LegacyGraphism graphism;
    GetTrivexEntity(container)->AsContainer()->Standard()->ReadGraphism(number, graphism);
    return graphism;
  }
  int Count() const {
    QORListValQORUnicodeString names;
    fonts->GetFontNames(names);
    return names.Size();
  }

  Scene scene;
  // Declared after the scene and before the two interfaces below, which are asked of it: members
  // are initialized in this order.
  QORIContainer_var container = LegacyContainerOf(scene);
  QORIDrwMappingTable_var fonts = container;
  QORIAnnotationStandard_var standard = container;
};

TEST_F(LegacyFonts, OfTheStandardAreKnownBothWays) {
  ASSERT_TRUE(fonts);
  EXPECT_EQ(Count(), StandardFonts);
  EXPECT_EQ(Number("SSS1.font"), 1);
  EXPECT_EQ(Number("SSS4.font"), 9);
  EXPECT_EQ(fonts->GetFontNameFromYqName("DSFT    "), "SSS4.font");
  EXPECT_EQ(fonts->GetFontNameFromNumber(4), "KWISO1.otf");
  EXPECT_EQ(fonts->GetFontIndexFromNumber(4), 4);
  EXPECT_EQ(fonts->GetFontNameFromNumber(900), "");
  EXPECT_EQ(fonts->GetFontIndexFromNumber(900), -1);
  // No name gives 0, not the number of the default font that an unknown name gets.
  EXPECT_EQ(Number(""), 0);
  EXPECT_EQ(fonts->Update(false), S_OK);
  EXPECT_EQ(Count(), StandardFonts) << "nothing new";
}

TEST_F(LegacyFonts, AreReplacedWhenTheyAreNotInstalled) {
  QORUnicodeString font = "Gone.font";
  EXPECT_EQ(fonts->GetYqFontNumber(font, 0, 0, 1.0, 0.2, false), 1);
  EXPECT_EQ(font, "SSS1.font");

  fonts->AddFontMapping("Gone.font", "GONE0000", 900, -1, false, false);
  // A second entry under the same name: the list of missing fonts still names it once, but
  // ClearFontName takes one entry away at a time, so it succeeds twice and then fails.
  fonts->AddFontMapping("Gone.font", "GONE0001", 901, -1, false, false);
  QORListValQORUnicodeString missing;
  EXPECT_EQ(fonts->ListMissingFonts(missing, font), 1);
  EXPECT_EQ(missing[1], "Gone.font");
  EXPECT_EQ(font, "SSS1");
  EXPECT_EQ(fonts->ClearFontName("SSS1.font"), E_FAIL) << "one of the standard";
  for (const HRESULT expected : {S_OK, S_OK, E_FAIL}) EXPECT_EQ(fonts->ClearFontName("Gone.font"), expected);
  EXPECT_EQ(fonts->ListMissingFonts(missing, font), 0);
}

TEST_F(LegacyFonts, AreAddedForEachLookThatTheStandardLacks) {
  struct Look {
    const char* font;
    int kind;
    double ratio, spacing;
    bool symbol;
  };
  int last = StandardFonts;
  for (const Look& look : {Look{"SSS1.font", 0, 1.5, 0.2, false}, Look{"SSS1.font", 3, 1.0, 0.2, false},
                           Look{"SSS1.font", 3, 1.5, 0.2, false}, Look{"Qor Sans Bold", 0, 0.8, 0.1, false},
                           Look{"SYM1.font", 0, 1.0, 0.2, true}}) {
    SCOPED_TRACE(testing::Message() << look.font << " kind " << look.kind << " ratio " << look.ratio);
    const int number = Number(look.font, look.kind, look.ratio, look.spacing, look.symbol);
    // Numbers go on from 46, so the five looks get 47 to 51; asking a second time must not add
    // another.
    EXPECT_EQ(number, ++last);
    EXPECT_EQ(Number(look.font, look.kind, look.ratio, look.spacing, look.symbol), number) << "asked again";
    const LegacyGraphism graphism = Graphism(number);
    // GCHASS tells in which of two fields the ratio is kept.
    EXPECT_EQ(graphism.GCHASS == 2 ? graphism.GTAUHO : graphism.GVALRA, look.ratio);
    EXPECT_EQ(graphism.GSPICA, look.spacing);
    EXPECT_EQ(QORDrwFontList::sGetDrwFontList()->Index(look.font), graphism.fontIndex);
    EXPECT_EQ(fonts->GetFontNameFromNumber(number), look.font);
  }
  EXPECT_EQ(Number("SYM1.font"), 2) << "symbols have graphisms of their own";
  // A ratio of 0 and a spacing of -2 ask for no look of their own and lead back to number 1.
  EXPECT_EQ(Number("SSS1.font", 0, 0.0, -2.0), 1) << "as the font is";
  EXPECT_EQ(Number("Monos.pfb", 0, 3.0), 5) << "its width is fixed";
}

TEST_F(LegacyFonts, FallBackOnTheDefaultFontWhenTheTableIsFull) {
  // Fills the table with blank entries up to 884, where it takes no more. They carry the number 0
  // and use up no graphism, so once the limit is lifted the next font gets 47.
  for (int i = Count(); i < 884; ++i) fonts->AddFontMapping("", "", 0, -1, false, false);
  EXPECT_EQ(Number("Qor Sans", 0, 2.0), 1);
  EXPECT_EQ(Count(), 884);
  EXPECT_FALSE(fonts->IsUnlimited());
  fonts->SetUnlimited();
  EXPECT_TRUE(fonts->IsUnlimited());
  EXPECT_EQ(Number("Qor Sans", 0, 2.0), StandardFonts + 1);
}

TEST_F(LegacyFonts, FollowTheStandardAfterAReset) {
  const int added = Number("SSS1.font", 0, 1.5);
  standard->InitializeStandard();
  // After the reset the table has to be updated before it can be used again, and what had been
  // added to the standard is lost.
  EXPECT_EQ(fonts->IsUsable(), E_FAIL);
  standard->UpdateMappingTable();
  EXPECT_EQ(fonts->IsUsable(), S_OK);
  EXPECT_EQ(Count(), StandardFonts);
  EXPECT_EQ(fonts->GetFontNameFromNumber(added), "");
}

TEST_F(LegacyFonts, AddedOnesGoWithAnUndoAndComeBackWithTheNextUpdate) {
  QORUndoManager::Begin();
  const int added = Number("SSS1.font", 0, 1.5);
  QORUndoManager::Commit();
  EXPECT_EQ(fonts->GetFontNameFromNumber(added), "SSS1.font");
  ASSERT_EQ(QORUndoManager::Undo(), S_OK);
  EXPECT_EQ(fonts->GetFontNameFromNumber(added), "");
  standard->UpdateMappingTable();
  // The undo took the entry away with its number; after the update the same look gets the same
  // number again.
  EXPECT_EQ(Number("SSS1.font", 0, 1.5), added);
}

TEST_F(LegacyFonts, TakeTheStandardWithThemWhenTheirTableIsDeleted) {
  QORListValQORBaseUnknown_var members;
  container->ListMembers("QORISpecObject", members);
  // The table is the one feature in the container. Deleting it removes the standard too, so the
  // font has no number until Update(true) makes things anew.
  ASSERT_EQ(members.Size(), 1);
  EXPECT_EQ(QORDeleteFeature(members[1]), S_OK);
  EXPECT_FALSE(GetTrivexEntity(container)->AsContainer()->Standard()->Exists());
  EXPECT_EQ(Number("SSS1.font"), 0);
  EXPECT_EQ(fonts->Update(false), E_FAIL);
  EXPECT_EQ(fonts->Update(true), S_FALSE) << "made anew";
  EXPECT_EQ(Number("SSS1.font"), 1);
}

}  // namespace

// Checks of what is written in datum targets and tolerance frames.
#include <gtest/gtest.h>

#include <memory>

#include "host/runtime/list.h"
#include "interfaces/public.h"
#include "interfaces/standard.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "tests/scene.h"

namespace {

// Takes over the list, which must not be null or be used again by the caller. The raw pointer
// stays good inside because the adopted reference lives until the return.
std::vector<QORUnicodeString> TextsOf(QORIStringList* list) {
  const auto owned = QORVar<QORIStringList>::Adopt(list);
  int count = 0;
  list->Count(&count);
  std::vector<QORUnicodeString> texts(count);
  for (int i = 0; i < count; ++i) {
    char16_t* text = nullptr;
    list->Item(i, &text);
    // Each item is an array that the caller has to free. The temporary owner lives until the end
    // of the statement, so the text is copied before the array goes.
    texts[i] = std::unique_ptr<char16_t[]>(text).get();
  }
  return texts;
}
std::vector<int> Ints(const QORRawCollint& list) { return {list.begin(), list.end()}; }
QORUnicodeString Take(char16_t* text) { return std::unique_ptr<char16_t[]>(text).get(); }

// Returns nothing because the ASSERT macros need a void function. A failure ends only this helper,
// and the calling test goes on.
void SetStandardName(const Scene& scene, const char16_t* name) {
  QORIDftStandard_var standard;
  ASSERT_EQ(QORIDftElementWithStandard_var(scene.drawing)->GetStandard(standard.Receive()), S_OK);
  ASSERT_EQ(standard->SetStandardName(name), S_OK);
}

// ---------------------------------------------------------------------------------------------------------------

TEST(DatumTargetCheck, ReadsTheSize) {
  // Only the first separator splits, so 10X20*30 leaves 20*30 as a second part that is no number.
  // A separator at the very start does not split at all. An empty size still yields one part, and
  // that part counts as numeric.
  const struct {
    const char* size;
    int hasDiameter;
    std::vector<QORUnicodeString> parts;
    // Concerns the number of parts and not their content. It is 0 only where a diameter comes with
    // two parts, while 5mm passes here and fails as a number.
    int isWellFormed;
    std::vector<int> numeric;
  } cases[] = {{"10x20", 0, {"10", "20"}, 1, {1, 1}}, {"10x20", 1, {"10", "20"}, 0, {1, 1}},
               {"12.5", 1, {"12.5"}, 1, {1}},         {"10X20*30", 0, {"10", "20*30"}, 1, {1, 0}},
               {"1.2.3", 0, {"1.2.3"}, 1, {0}},       {".5", 0, {".5"}, 1, {0}},
               {"5mm", 0, {"5mm"}, 1, {0}},           {"", 0, {""}, 1, {1}},
               {"5x10", 0, {"5", "10"}, 1, {1, 1}},   {"x10", 0, {"x10"}, 1, {0}}};
  const Scene scene;
  const QORIDrwDatumTarget_var target = QORTextFactory::CreateDatumTarget(scene.GetContainer());
  const QORIDftDatumTargetCheck_var check = target;
  for (const auto& [size, hasDiameter, parts, isWellFormed, numeric] : cases) {
    // The same target serves all cases, so both the text and the flag are written each time.
    // Otherwise the diameter of one case would leak into the next.
    target->SetFirstText(size);
    target->SetDiameterFlag(hasDiameter);
    // Neither output can be -1 by right, so a call that leaves one unwritten is noticed.
    int diameter = -1, wellFormed = -1;
    QORIStringList* list = nullptr;
    ASSERT_EQ(check->GetSizeTexts(&diameter, &list), S_OK) << size;
    EXPECT_EQ(TextsOf(list), parts) << size;
    EXPECT_EQ(diameter, hasDiameter) << size;
    QORRawCollint flags;
    ASSERT_EQ(check->CheckSizeTexts(&wellFormed, &flags), S_OK) << size;
    EXPECT_EQ(wellFormed, isWellFormed) << size;
    EXPECT_EQ(Ints(flags), numeric) << size;
  }
}

TEST(DatumTargetCheck, ReadsTheLabel) {
  const struct {
    const char *text, *label;
    int number;
  } cases[] = {{" A12 ", "A", 12}, {"AB", "AB", -1}, {"12", "", 12}, {"", "", -1}, {"A99999999999", "A", -1}};
  const Scene scene;
  const QORIDrwDatumTarget_var target = QORTextFactory::CreateDatumTarget(scene.GetContainer());
  for (const auto& [text, label, number] : cases) {
    target->SetSecondText(text);
    char16_t* found = nullptr;
    // Starts at 0 because -1 is a genuine answer here.
    int foundNumber = 0;
    ASSERT_EQ(QORIDftDatumTargetCheck_var(target)->GetLabelAndNumber(&found, &foundNumber), S_OK) << text;
    EXPECT_EQ(Take(found), label) << text;
    EXPECT_EQ(foundNumber, number) << text;
  }
}

// ---------------------------------------------------------------------------------------------------------------

constexpr int M = 1, P = 3, F = 4, S = 5, T = 6;

class ToleranceCheckTest : public testing::Test {
 protected:
  // The answers of one check. The two numbers start at -1, which no case expects, and each check
  // gets a fresh report so that nothing is carried over.
  struct Report {
    QORRawCollint status, duplicates, material;
    int verdict = -1, allDistinct = -1;
  };

  // An empty datum makes a compartment that holds only a modifier. Whether it belongs to the
  // tolerance or to a datum depends on its place in the row.
  struct Reference {
    const char* datum;
    int modifier;
  };
  // Writes the only row anew.
  void SetRow(int type, int valueType, const char* value, int modifier, const std::vector<Reference>& references) {
    frame->SetToleranceType(1, type);
    frame->SetTolerance(1, valueType, value, modifier);
    while (frame->GetNbDatumReference(1)) frame->RemoveDatumReference(1, 1);
    // The old compartments were removed from the front until none was left, so these are numbered
    // from 1 in the order given.
    for (const Reference& reference : references) frame->AddDatumReference(1, reference.datum, reference.modifier);
  }

  // Members are built in this order and each needs the one before. The frame and the check are two
  // interfaces of the same feature, so what is written through one is read through the other.
  Scene scene;
  QORIDrwGDT_var frame = scene.Add("DrwGDT");
  QORIDftGDTCheck_var check = frame;
};

TEST_F(ToleranceCheckTest, FollowsTheStandardOfTheDrawing) {
  const struct {
    const char16_t* standard;
    const char* family;
  } cases[] = {{u"ANSI", "ANSI"}, {u"ASME", "ANSI"}, {u"ISO", "ISO"}, {u"JIS", "ISO"}};
  for (const auto& [standard, family] : cases) {
    SetStandardName(scene, standard);
    char16_t* found = nullptr;
    EXPECT_EQ(check->GetStandardFamily(&found), S_OK);
    EXPECT_EQ(Take(found), family);
    const bool isAnsi = QORUnicodeString(family) == "ANSI";
    // Covers one value below and one above the known range of 0 to 6.
    for (int modifier = -1; modifier <= 7; ++modifier) {
      int ofTolerance = -1, ofReference = -1;
      check->IsToleranceModifierAllowed(modifier, ofTolerance);
      check->IsReferenceModifierAllowed(modifier, ofReference);
      // Under ISO 5 is refused for tolerances and references alike, under ANSI it is allowed for
      // both. 3 and 4 are allowed for tolerances only, whatever the standard.
      const bool isKnown = modifier >= 0 && modifier <= T && (modifier != S || isAnsi);
      EXPECT_EQ(ofTolerance, isKnown) << modifier;
      EXPECT_EQ(ofReference, isKnown && modifier != P && modifier != F) << modifier;
    }
  }
  // Without a standard the call fails but still hands out ISO, in an array that has to be freed as
  // after a success.
  QORDrawingServices::RemoveLink(scene.GetContainer(), "standard");
  char16_t* found = nullptr;
  EXPECT_EQ(check->GetStandardFamily(&found), E_FAIL);
  EXPECT_EQ(Take(found), "ISO");
}

TEST_F(ToleranceCheckTest, ReadsTheCompartments) {
  // The first compartment stands before any datum, so its modifier is counted with the tolerance.
  // The last stands behind A-B, so its modifier turns up among the others of compartment 2.
  SetRow(10, 1, "0.1", M, {{"", T}, {"A-B", M}, {"", F}});
  int valueType = 0;
  char16_t *prefix = nullptr, *sign = nullptr, *value = nullptr;
  QORRawCollint leading, own, following;
  ASSERT_EQ(check->GetToleranceData(1, valueType, &prefix, &sign, &value, leading, own, following), S_OK);
  EXPECT_EQ(valueType, 1);
  EXPECT_EQ(Take(prefix), "");
  // Value type 1 is what brings the diameter sign. It comes on its own and not as part of the
  // prefix.
  EXPECT_EQ(Take(sign), u"\u2300");
  EXPECT_EQ(Take(value), "0.1");
  EXPECT_EQ(Ints(own), std::vector{M});
  EXPECT_EQ(Ints(following), std::vector{T}) << "until the first datum";
  for (const int bad : {0, 2})
    EXPECT_EQ(check->GetToleranceData(bad, valueType, &prefix, &sign, &value, leading, own, following), E_FAIL) << bad;

  QORIStringList *raw = nullptr, *parts = nullptr;
  // Each list starts with a 9, so the checks below also show that old content is replaced and not
  // added to.
  QORRawCollint status{9}, modifier{9}, others{9}, separators{9};
  ASSERT_EQ(check->GetReferenceDataEx(1, 2, &raw, &parts, status, modifier, others, separators), S_OK);
  EXPECT_EQ(TextsOf(raw), TextsOf(parts));
  EXPECT_EQ(Ints(modifier), std::vector{M});
  EXPECT_EQ(Ints(others), std::vector{F});
  EXPECT_EQ(Ints(separators), std::vector{1});
  // Compartments count from 1 and the row has three, so 0 and 4 are out of range.
  for (const int bad : {0, 1, 4})  // the first one has no datum
    EXPECT_EQ(check->GetReferenceDataEx(1, bad, &raw, &parts, status, modifier, others, separators), E_FAIL) << bad;
  EXPECT_EQ(modifier.Size(), 1) << "a failure changes nothing";
}

TEST_F(ToleranceCheckTest, SplitsDatums) {
  const struct {
    const char* datum;
    std::vector<QORUnicodeString> parts;
    // Holds 1 for a hyphen and 0 for a blank, always one entry fewer than there are parts. Blanks
    // at the ends and around a hyphen are not separators, so the fourth case gives 1 and 0 for its
    // three parts.
    std::vector<int> separators;
  } cases[] = {{"A", {"A"}, {}},
               {"A-B", {"A", "B"}, {1}},
               {"A B", {"A", "B"}, {0}},
               {" AB - C D ", {"AB", "C", "D"}, {1, 0}},
               {"A-B-C", {"A", "B", "C"}, {1, 1}}};
  for (const auto& [datum, expected, expectedSeparators] : cases) {
    SetRow(10, 0, "1", 0, {{datum, 0}});
    QORIStringList *raw = nullptr, *parts = nullptr;
    QORRawCollint status, modifier, others, separators;
    ASSERT_EQ(check->GetReferenceData(1, 1, &raw, &parts, status, modifier, others, separators), S_OK) << datum;
    // Called only to release the list and its texts.
    TextsOf(raw);
    EXPECT_EQ(TextsOf(parts), expected) << datum;
    EXPECT_EQ(Ints(separators), expectedSeparators) << datum;
    EXPECT_EQ(status.Size(), static_cast<int>(expected.size())) << datum;
  }
}

TEST_F(ToleranceCheckTest, SplitsValuesPerUnit) {
  const struct {
    const char16_t* value;
    // 0 for a plain value, 1 for a value per length and 2 for a value per area. Without a slash
    // nothing is split, so 10x20 stays whole. A slash at the start keeps an empty first part, but
    // an empty value has no parts at all.
    int kind;
    std::vector<QORUnicodeString> parts;
  } cases[] = {{u"0.1", 0, {"0.1"}},
               {u"0.05/100", 1, {"0.05", "100"}},
               {u"0.1/25x25", 2, {"0.1", "25", "25"}},
               {u"0.1/25*30", 2, {"0.1", "25", "30"}},
               {u"/100", 1, {"", "100"}},
               {u"10x20", 0, {"10x20"}},
               {u"", 0, {}}};
  for (const auto& [value, kind, parts] : cases) {
    int found = -1;
    QORIStringList* list = nullptr;
    ASSERT_EQ(check->SplitToleranceValue(value, found, &list), S_OK);
    EXPECT_EQ(found, kind) << QORUnicodeString(value).ConvertToChar();
    EXPECT_EQ(TextsOf(list), parts) << QORUnicodeString(value).ConvertToChar();
  }
}

TEST_F(ToleranceCheckTest, AcceptsValuesThatSuitTheCharacteristic) {
  const struct {
    int type;
    const char* value;
    const char* datum;
    // A value per length is refused for type 4, needs a datum for type 10 and passes for type 1
    // without one. A value per area passes for type 2 but not for 1 or 5.
    int isAccepted;
  } cases[] = {{4, "0.1", "", 1},        {4, "0.05/100", "", 0},  {10, "0.05/100", "", 0},
               {10, "0.05/100", "A", 1}, {2, "0.1/25x25", "", 1}, {1, "0.1/25x25", "", 0},
               {1, "0.1/100", "", 1},    {5, "0.1/100", "A", 1},  {5, "0.1/10x10", "A", 0}};
  for (const auto& [type, value, datum, isAccepted] : cases) {
    SetRow(type, 0, value, 0, {{datum, 0}});
    int accepted = -1;
    // With row 1 and no value given, the characteristic, the value and the datum are taken from
    // the frame.
    EXPECT_EQ(check->CheckToleranceValue(accepted, 1, 0, nullptr, 0), S_OK);
    EXPECT_EQ(accepted, isAccepted) << type << " " << value << " " << datum;
  }
  int accepted = -1;
  // Row 0 points at no row, so the caller has to supply both the characteristic and the value.
  // Each of these two calls leaves one of them out.
  EXPECT_EQ(check->CheckToleranceValue(accepted, 0, 0, u"0.1", 0), E_FAIL) << "of no characteristic";
  EXPECT_EQ(check->CheckToleranceValue(accepted, 0, 1, nullptr, 0), E_FAIL) << "no value";
}

TEST_F(ToleranceCheckTest, FindsMisplacedModifiersOfTolerances) {
  const struct {
    // One status for each modifier: 1 fits, 0 is not allowed by the standard, 2 is out of order.
    // The expected order is M, F, P, so in F, M, P the first two are marked. T behind these three
    // gets 4.
    std::vector<int> modifiers, status;
    // Sums up the statuses: 0 as soon as one modifier is not allowed, else 2 if the order is
    // wrong, else 3 for the case with a 4, else 1. The last row has both 2 and 4 and ends with 2.
    int verdict;
  } cases[] = {{{}, {}, 1},
               {{M}, {1}, 1},
               {{S}, {0}, 0},
               {{M, F, P}, {1, 1, 1}, 1},
               {{F, M, P}, {2, 2, 1}, 2},
               {{M, P, F}, {1, 2, 2}, 2},
               {{M, S}, {1, 0}, 0},
               {{M, F, P, T}, {1, 1, 1, 4}, 3},
               {{F, M, P, T}, {2, 2, 1, 4}, 2}};
  // S is allowed only in the ANSI family, so the cases that expect 0 depend on this name.
  SetStandardName(scene, u"ISO");
  for (const auto& [modifiers, status, verdict] : cases) {
    // The row itself carries no modifiers, so only the given list can bring any.
    SetRow(10, 0, "0.1", 0, {});
    QORRawCollint given;
    for (const int modifier : modifiers) given.Append(modifier);
    Report report;
    EXPECT_EQ(check->CheckToleranceModifiers(1, report.status, report.verdict, report.allDistinct, report.duplicates,
                                             report.material, given),
              S_OK);
    EXPECT_EQ(Ints(report.status), status) << testing::PrintToString(modifiers);
    EXPECT_EQ(report.verdict, verdict) << testing::PrintToString(modifiers);
    EXPECT_EQ(report.allDistinct, 1);
  }

  SetRow(10, 0, "0.1", M, {{"", M}, {"A", F}});
  // An empty list asks for the modifiers of the row and is filled with them. That is M of the
  // tolerance and M of the compartment without a datum, but not F, which belongs to A. A modifier
  // that occurs twice is reported once as a duplicate.
  QORRawCollint read;
  Report report;
  EXPECT_EQ(check->CheckToleranceModifiers(1, report.status, report.verdict, report.allDistinct, report.duplicates,
                                           report.material, read),
            S_OK);
  EXPECT_EQ(Ints(read), (std::vector{M, M})) << "from the frame";
  EXPECT_EQ(report.allDistinct, 0);
  EXPECT_EQ(Ints(report.duplicates), std::vector{M});
  EXPECT_EQ(Ints(report.material), std::vector{M});
}

TEST_F(ToleranceCheckTest, FindsMisplacedModifiersOfReferences) {
  const struct {
    const char16_t* reference;
    int mode, status, verdict;
  } cases[] = {{u"\u24C2A", 1, 3, 2}, {u"A\u24C2", 1, 1, 1}, {u"\u24C2A", 0, 1, 1}, {u"\u24C2A", 2, 3, 2}};
  for (const auto& [reference, mode, status, verdict] : cases) {
    Report report;
    EXPECT_EQ(check->CheckReferenceModifiers(u"A", reference, {M}, mode, report.status, report.verdict,
                                             report.allDistinct, report.duplicates, report.material),
              S_OK);
    EXPECT_EQ(Ints(report.status), std::vector{status}) << mode;
    EXPECT_EQ(report.verdict, verdict) << mode;
  }
}

TEST_F(ToleranceCheckTest, AcceptsTheSignOfASphere) {
  const struct {
    const char16_t* prefix;
    int isAccepted;
  } cases[] = {{u"", 1}, {u"  ", 1}, {u"s\u2300", 1}, {u"\u2300", 0}, {u"S\u2300", 0}, {u"s\u2300x", 0}};
  for (const auto& [prefix, isAccepted] : cases) {
    int accepted = -1;
    EXPECT_EQ(check->CheckTolerancePrefix(prefix, accepted), S_OK);
    EXPECT_EQ(accepted, isAccepted) << QORUnicodeString(prefix).ConvertToChar();
  }
}

}  // namespace

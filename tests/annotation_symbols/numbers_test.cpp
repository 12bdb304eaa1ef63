// How numbers are written: the descriptions of the legacy standard, the formats that follow them, and the texts.
#include <gtest/gtest.h>

#include "host/math/math2d.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnFormatProperty.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnNumericalDescription.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwNumericalPropertiesAdpater.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"
#include "tests/scene.h"

// A format and the numerical properties of an annotation with one value, which is a length.
class TestFormat : public QORAnnFormatProperty {
  // TestNumberProperties is tied to the same feature type, so one feature offers both its format
  // and its numerical properties.
  QOR_CLASS(TestFormat, QORIDrwDimFormat, QORCodeExtension, "TestNumber")
 public:
  TestFormat() : QORAnnFormatProperty("TestFormat") {}
};
class TestUnitFormat : public TestFormat {  // stores its unit too
  QOR_CLASS(TestUnitFormat, QORIDrwDimFormat, QORCodeExtension, "TestNumberWithUnit")
 public:
  HRESULT GetFormatUnit(int& stored) override {
    stored = unit;
    return S_OK;
  }
  // Public so that a test can put a unit in place without going through the format's own methods.
  int unit = 0;

 protected:
  HRESULT DoSetUnit(const int& newUnit) override {
    // Stores whatever it is given, so a unit has to be checked before this is called.
    unit = newUnit;
    return S_OK;
  }
};
class TestNumberProperties : public QORDrwNumericalPropertiesAdpater {
  QOR_CLASS(TestNumberProperties, QORIDrwNumericalProperties, QORCodeExtension, "TestNumber")
 protected:
  HRESULT GetDimFormat(NumPropType kind, QORIDrwDimFormat_var& format) override {
    // The handle is filled for any kind; the result alone says whether that kind has a format.
    // DualFirst therefore ends in E_INVALIDARG.
    format = GetImpl();
    return kind == MainFirst ? S_OK : E_INVALIDARG;
  }
  // S_FALSE is a success code too, so a caller has to compare with S_OK to notice that a type does
  // not fit.
  HRESULT CheckDescriptionType(NumPropType, int type) override { return type == 1 ? S_OK : S_FALSE; }
};
QOR_BOA(TestFormat, QORIDrwDimFormat)
QOR_BOA(TestUnitFormat, QORIDrwDimFormat)
QOR_BOA(TestNumberProperties, QORIDrwNumericalProperties)

static const bool theTypesAreKnown = [] {
  QORFeatureCatalog::AddType("TestNumber", "Feature", "");
  QORFeatureCatalog::AddType("TestNumberWithUnit", "Feature", "");
  return true;
}();

namespace {

class Numbers : public testing::Test {
 protected:
  // Must stay ahead of `drawing`, which is initialized from it.
  Scene scene;
  QORIContainer_var drawing = scene.GetContainer();
};

// ---------------------------------------------------------------------------------------------------------------
// Descriptions

TEST(StandardValue, ReadsTheTextsOfStandardFiles) {
  // Each text is read twice, as a real and as an integer. YES and NO are 2 and 1 for integers, in
  // capitals alone. A number is read up to the first character that does not fit, so 12mm is 12.
  // For reals, 1 / 8 in quotes is divided to 0.125, a zero divisor gives 1, and a quoted 2.5 gives
  // 0.
  const struct {
    const char* text;
    double real;
    int integer;
  } cases[] = {{"2.5", 2.5, 2},           {"YES", 0, 2}, {"NO", 0, 1},       {"yes", 0, 0}, {"12mm", 12, 12},
               {"\" 1 / 8 \"", 0.125, 0}, {"3/0", 1, 3}, {"\"2.5\"", 0.0, 0}};
  for (const auto& [text, expectedReal, expectedInteger] : cases) {
    QORDrwSTDValue real, integer;
    real.SetType(QORDrwSTDValue::Double);
    integer.SetType(QORDrwSTDValue::Integer);
    real.Valuate(text);
    integer.Valuate(text);
    // Not 0, since 0 is also what an unreadable text yields.
    double asReal = -1;
    int asInteger = -1;
    // Both count as set even when the text was no number, so success here does not mean that the
    // text made sense.
    EXPECT_TRUE(real.AsDouble(asReal) && integer.AsInteger(asInteger));
    EXPECT_EQ(asReal, expectedReal) << text;
    EXPECT_EQ(asInteger, expectedInteger) << text;
    // A value answers for its own type and is not converted for another.
    EXPECT_FALSE(real.AsInteger(asInteger));
  }

  const struct {
    // Stored texts have eight characters, filled up with blanks. Quotes and inner blanks are
    // dropped, and [DEGREE] and [MINUTE] become one character each. An empty pair of quotes stays
    // as it is, and nine characters are too many and leave blanks. The expected literal is split
    // after \xB0 because the 3 would otherwise belong to the hex escape.
    const char *text, *stored;
  } texts[] = {{"\"AB C\"", "ABC     "},
               {"45[DEGREE]3[MINUTE]",
                "45\xB0"
                "3'   "},
               {"\"\"", "\"\"      "},
               {"", "        "},
               {"123456789", "        "}};
  for (const auto& [text, stored] : texts) {
    QORDrwSTDValue value;
    value.SetType(QORDrwSTDValue::CharX8);
    // Eight characters and the terminating zero.
    char read[9] = "";
    EXPECT_FALSE(value.AsCharX8(read));
    // A setter for another type leaves the value unset, where the matching one below sets it.
    value.SetCharX16(text);
    EXPECT_FALSE(value.IsSet());
    value.SetCharX8(text);
    EXPECT_TRUE(value.AsCharX8(read));
    EXPECT_STREQ(read, stored);
  }
}

TEST_F(Numbers, DescriptionsAreKeptByTheStandard) {
  const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(drawing);
  auto description = QORDrwNumDispDescr::Find(standard, "NUM.ADMS");
  ASSERT_TRUE(description);
  char separator[9];
  EXPECT_TRUE(description->NDSepar_3.AsCharX8(separator));
  EXPECT_STREQ(separator, "\xB0       ");

  // Renaming a description that was found and then writing it is how a new one is added under the
  // name MINE.
  EXPECT_TRUE(description->Valuate("NDName", "MINE"));
  EXPECT_TRUE(description->Valuate("NDSepar_3", "\"/\""));
  // Names of fields are matched with their case.
  EXPECT_FALSE(description->Valuate("NDNAME", "MINE"));
  EXPECT_TRUE(standard->WriteDescription(description.get()));
  description = QORDrwNumDispDescr::Find(standard, "MINE");
  ASSERT_TRUE(description && description->NDSepar_3.AsCharX8(separator));
  EXPECT_STREQ(separator, "/       ");

  for (const auto& [field, value] : {std::pair("NDType", "4"), {"NDUnit", "0"}, {"NDSepDen", "3"}}) {
    // Found anew in each round, so that exactly one field is wrong at a time; the refused write
    // must not have changed the stored one.
    description = QORDrwNumDispDescr::Find(standard, "MINE");
    description->Valuate(field, value);
    EXPECT_FALSE(description->CheckConsistency()) << field;
    EXPECT_FALSE(standard->WriteDescription(description.get()));
  }
  EXPECT_FALSE(QORDrwNumDispDescr().CheckConsistency());
}

// ---------------------------------------------------------------------------------------------------------------
// Texts

TEST_F(Numbers, AreWrittenAsTheStandardSays) {
  // Angles are handed over in radians: 12, 34, 56 stands for 12 + 34/60 + 56/3600 = 12.58222
  // degrees.
  const auto degrees = [](double d, double m = 0, double s = 0) { return (d + m / 60 + s / 3600) * QORDegreeToRadian; };
  const struct {
    const char* description;
    // Lengths are in millimetres, while the precision counts in the last unit shown. 25.4 / 64 mm
    // is 1/64 inch and is written 0.015625. Values go to the nearest multiple of the precision: 47
    // with 5 becomes 45. What rounds up is carried on, so 29 degrees 59' 59.999" at 0.01 becomes
    // 30 degrees, and -0.004 loses its sign with its digits.
    double value, precision;
    // How many units the text is split into: 12.5 inches in two parts are 1'0.5", and 30.5 degrees
    // are 30 degrees 30' in two parts but 30.5 in one. No parts, or two for a description with a
    // single unit, give an empty text, as does a precision of 1e-7.
    int parts;
    // Descriptions differ in the zeros they keep. For 12.5, NUM.DIMM drops the last zero and
    // ANS.DIMM writes 12.50; NUM.DINC leaves out the zero before the point, so -12.7 mm is -.5
    // inch. Zero minutes between degrees and 5.25 seconds stay with NUM.ADMS and go with NUM,ADMS.
    const char16_t* text;
  } cases[] = {{"NUM.DIMM", 12.3456, 0.01, 1, u"12.35"},
               {"NUM.DIMM", 12.5, 0.01, 1, u"12.5"},
               {"NUM,DIMM", 12.05, 0.01, 1, u"12,05"},
               {"ANS.DIMM", 12.5, 0.01, 1, u"12.50"},
               {"ANS.DIMM", 0, 0.01, 1, u"0.00"},
               {"NUM.DINC", 0, 0.01, 1, u".00"},
               {"NUM.DIMM", 0, 0.01, 1, u"0"},
               {"NUM.DIMM", -0.5, 0.1, 1, u"-0.5"},
               {"NUM.DINC", -12.7, 0.1, 1, u"-.5"},
               {"NUM.DIMM", -0.004, 0.01, 1, u"0"},
               {"NUM.DIMM", 0.145, 0.01, 1, u"0.15"},
               {"NUM.DIMM", 12.999, 0.01, 1, u"13"},
               {"NUM.DIMM", 47, 5, 1, u"45"},
               {"NUM.DIMM", 47123, 5000, 1, u"45000"},
               {"NUM.DIMM", 5e12, 0.1, 1, u"5000000000000"},
               {"DISTINCH", 25.4 / 64, 1.0 / 64, 1, u"0.015625\""},
               {"FEET-INC", 25.4 * 12.5, 0.1, 2, u"1'0.5\""},
               {"NUM.ARAD", 1.5, 0.01, 1, u"1.5"},
               {"NUM.ADMS", degrees(12, 34, 56), 1, 3, u"12\u00B034'56\""},
               {"NUM.ADMS", degrees(0, 45), 1, 3, u"0\u00B045'0\""},
               {"NUM.ADMS", degrees(30, 30), 1, 2, u"30\u00B030'"},
               {"NUM.ADMS", degrees(30, 30), 0.1, 1, u"30.5\u00B0"},
               {"NUM.ADMS", degrees(30), 1, 3, u"30\u00B00\""},
               {"NUM.ADMS", degrees(30, 0, 5.25), 0.01, 3, u"30\u00B00'5.25\""},
               {"NUM.ADMS", degrees(29, 59, 59.999), 0.01, 3, u"30\u00B00\""},
               {"NUM.ADMS", degrees(44, 59, 59.9997), 0.0001, 3, u"44\u00B059'59.9997\""},
               {"NUM.ADMS", degrees(359, 59, 59.999999), 1e-6, 3, u"359\u00B059'59.999999\""},
               {"NUM.ADMS", 0, 0.01, 3, u"0\u00B00\""},
               {"NUM,ADMS", degrees(0, 30), 0.01, 3, u"30'0\""},
               {"NUM,ADMS", degrees(30, 0, 5.25), 0.01, 3, u"30\u00B05,25\""},
               {"INC.ADMS", degrees(30), 1, 3, u"30\u00B00\""},
               {"FEET-INC", 25.4 * 60, 0.1, 2, u"5'0\""},
               {"NUM.DIMM", 1, 0.01, 0, u""},
               {"NUM.DIMM", 1, 0.01, 2, u""},
               {"NUM.DIMM", 1, 1e-7, 1, u""}};
  for (const auto& expected : cases) {
    QORIAnnNumericalDescription_var description;
    ASSERT_EQ(getAnnNumericalDecription(drawing, expected.description, QORAnnConfiguration(), description), S_OK);
    const QORUnicodeString text = description->GetValueText(expected.value, expected.precision, expected.parts);
    EXPECT_EQ(text, expected.text) << expected.description << " " << text.ConvertToChar();
  }
  QORIAnnNumericalDescription_var description;
  EXPECT_EQ(getAnnNumericalDecription(drawing, "NONE", QORAnnConfiguration(), description), E_FAIL);
  EXPECT_FALSE(description);
}

TEST_F(Numbers, InDegreesAreExactToTheSecond) {
  // Both configurations must write the same texts.
  for (const int version : {50000, 62140}) {
    QORIAnnNumericalDescription_var description;
    getAnnNumericalDecription(drawing, "ANGLEDMS", QORAnnConfiguration(version), description);
    // Starts at 1 degree 1' 1" and stays below a full turn. The step shares no factor with 3600,
    // so minutes and seconds keep changing together instead of repeating a few values.
    for (int seconds = 3661; seconds < 360 * 3600; seconds += 1237) {
      std::string expected = std::to_string(seconds / 3600) + "\u00B0";
      // Minutes are left out when nothing follows the whole degrees: 7200 gives 2 degrees 0", but
      // 7205 gives 2 degrees 0'5".
      if (seconds % 3600) expected += std::to_string(seconds / 60 % 60) + "'";
      expected += std::to_string(seconds % 60) + "\"";
      // The way through radians can leave a value slightly below a whole second; cutting it off
      // instead of rounding would show one second less.
      ASSERT_EQ(description->GetValueText(seconds / 3600.0 * QORDegreeToRadian, 1, 3), expected);
    }
  }
}

// ---------------------------------------------------------------------------------------------------------------
// Formats

TEST_F(Numbers, HaveAFormatOnceItIsNamed) {
  const QORIDrwDimFormat_var format = QORFeatureCatalog::Create("TestNumber", drawing);
  QORUnicodeString name;
  int factor = 0;
  double precision = 0;
  EXPECT_EQ(format->GetFormatName(name), S_DEFAULTED);
  EXPECT_EQ(format->GetFormatDisplayFactor(factor), S_DEFAULTED);
  EXPECT_EQ(format->GetFormatPrecision(precision), S_DEFAULTED);
  // The defaults are written even though the result is S_DEFAULTED; both variables started as 0.
  EXPECT_TRUE(factor == 1 && precision == 0.01);
  // Refused because the format has no name yet; the same call works further down once it has one.
  EXPECT_EQ(format->SetFormatPrecision(0.1), E_INVALIDARG);
  EXPECT_EQ(format->SetFormatName("NONE"), E_INVALIDARG);

  EXPECT_EQ(format->SetFormatName("NUM.ADMS"), S_OK);
  EXPECT_EQ(format->GetFormatName(name), S_OK);
  // Names come back filled up with blanks to 16 characters, so a comparison with the short name
  // would fail.
  EXPECT_EQ(name, "NUM.ADMS        ");
  // The number of parts decides the unit of an angle: 3 gives 10, 2 gives 101 and 1 gives 102. The
  // refused 0 and 4 come after the 2, so that the unit must still be 101.
  for (const auto& [shown, result, unit] :
       {std::tuple(3, S_OK, 10), {2, S_OK, 101}, {0, E_INVALIDARG, 101}, {4, E_INVALIDARG, 101}, {1, S_OK, 102}}) {
    EXPECT_EQ(format->SetFormatDisplayFactor(shown), result) << shown;
    EXPECT_EQ(format->GetDisplayUnit(), unit) << shown;
  }
  // The loop ended with 1, which is also what a new name leaves; 3 makes it visible whether naming
  // the format again resets the factor.
  format->SetFormatDisplayFactor(3);
  EXPECT_EQ(format->SetFormatName("NUM.ADMS"), S_OK);
  EXPECT_EQ(format->GetDisplayFactor(), 3) << "nothing was new";
  EXPECT_EQ(format->SetFormatName("NUM.DIMM"), S_OK);
  EXPECT_EQ(format->GetDisplayFactor(), 1);
  EXPECT_EQ(format->GetUnit(), 0);

  // Precisions are rounded to six decimals but never down to nothing: 0.0123456 becomes 0.012346,
  // and 1e-7 becomes 1e-6 instead of 0.
  for (const auto& [asked, stored] :
       {std::pair(0.0123456, 0.012346), {1e-7, 1e-6}, {0.0000025, 0.000002}, {0.25, 0.25}}) {
    EXPECT_EQ(format->SetFormatPrecision(asked), S_OK);
    EXPECT_DOUBLE_EQ(format->GetPrecision(), stored);
  }
  EXPECT_EQ(format->SetFormatType(3), E_INVALIDARG);
  EXPECT_EQ(format->SetFormatType(2), S_NOTAPPLIED);
}

TEST_F(Numbers, UnitAndDescriptionFollowEachOther) {
  const QORIDrwDimFormat_var format = QORFeatureCatalog::Create("TestNumberWithUnit", drawing);
  // A unit that suits the new description is kept, as 6 with NUM.DINC or 101 with NUM.ADMS. One
  // that does not is replaced by the description's own, so 0 becomes 1 for NUM.DINC and 10 becomes
  // 11 for NUM.ARAD.
  const struct {
    const char* name;
    int unitBefore, unit;
  } cases[] = {{"NUM.DINC", 0, 1},     {"NUM.DINC", 6, 6},   {"NUM.DIMM", 1, 0},   {"NUM.ADMS", 0, 10},
               {"NUM.ADMS", 101, 101}, {"ANGLEDEC", 0, 102}, {"NUM.ARAD", 10, 11}, {"NUM.DIMM", 255, 255}};
  for (const auto& [name, unitBefore, unit] : cases) {
    // Naming a format as it is already named changes nothing, and some names come twice in a row,
    // so another name has to be set in between. The starting unit is stored after this, since
    // naming may change it.
    format->SetFormatName("DISTMM");
    QORExtensionOf<TestUnitFormat>(format)->unit = unitBefore;
    EXPECT_EQ(format->SetFormatName(name), S_OK);
    EXPECT_EQ(format->GetUnit(), unit) << name << unitBefore;
  }

  format->SetFormatName("NUM.DIMM");
  // DoSetUnit would accept 99, so the refusal must come before it is reached.
  EXPECT_EQ(format->SetFormatUnit(99), E_INVALIDARG);
  EXPECT_NE(format->GetUnit(), 99) << "refused before anything is stored";
  // The other direction: 11 is the unit that came with NUM.ARAD above, and setting it makes the
  // format change its name from NUM.DIMM.
  EXPECT_EQ(format->SetFormatUnit(11), S_OK);
  QORUnicodeString name;
  format->GetFormatName(name);
  EXPECT_EQ(name, "NUM.ARAD        ");
}

TEST_F(Numbers, OfACompanyStillSayThatSomethingIsZero) {
  const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(drawing);
  constexpr const char* answers[] = {"1", "2"};  // no and yes
  // Goes through all 2 * 2 * 2 = 8 combinations; the trace shows them as three digits, such as
  // 121.
  for (const char* zeroBefore : answers)
    for (const char* zerosBehind : answers)
      for (const char* decimalsAlways : answers) {
        SCOPED_TRACE(std::string(zeroBefore) + zerosBehind + decimalsAlways);
        // Read afresh from NUM.DINC in each round, so that nothing but the three fields under test
        // and the name differs from it.
        const auto format = QORDrwNumDispDescr::Find(standard, "NUM.DINC");
        for (const auto& [field, value] : {std::pair{"NDName", "OURS"},
                                           {"NDNulFac_2", zeroBefore},
                                           {"NDFinZer", zerosBehind},
                                           {"NDNulOther", decimalsAlways}})
          ASSERT_TRUE(format->Valuate(field, value)) << field;
        ASSERT_TRUE(standard->WriteDescription(format.get()));
        QORIAnnNumericalDescription_var numbers;
        ASSERT_EQ(getAnnNumericalDecription(drawing, "OURS", QORAnnConfiguration(), numbers), S_OK);
        const std::string zero = numbers->GetValueText(0, 0.01, 1).ConvertToChar();
        // With all three answers set to no, the rules taken literally could remove each digit of
        // 0.00; at least one zero has to remain.
        EXPECT_NE(zero.find('0'), zero.npos) << '"' << zero << '"';
      }
}

TEST_F(Numbers, AreReachedThroughNumericalProperties) {
  const QORIDrwNumericalProperties_var properties = QORFeatureCatalog::Create("TestNumber", drawing);
  constexpr auto Main = QORIDrwNumericalProperties::MainFirst, Dual = QORIDrwNumericalProperties::DualFirst;
  QORUnicodeString name;
  int count = 0;
  EXPECT_EQ(properties->GetNumericalDescription(Main, name), S_DEFAULTED);
  // There is no number of parts before a description is named, and S_FALSE says so without being
  // an error.
  EXPECT_EQ(properties->GetNbFactor(Main, count), S_FALSE);
  EXPECT_EQ(properties->SetNumericalDescription(Main, "NONE"), E_INVALIDARG);
  // CheckDescriptionType accepts type 1 alone, which keeps descriptions of angles away from this
  // length.
  EXPECT_EQ(properties->SetNumericalDescription(Main, "NUM.ADMS"), E_INVALIDARG) << "no length";
  EXPECT_EQ(properties->SetNumericalDescription(Main, "FEET-INC"), S_OK);
  // Two parts are possible because FEET-INC splits a length into feet and inches.
  EXPECT_EQ(properties->SetNbFactor(Main, 2), S_OK);
  EXPECT_EQ(properties->GetNbFactor(Main, count), S_OK);
  EXPECT_EQ(count, 2);
  EXPECT_EQ(properties->SetNbFactor(Dual, 2), E_INVALIDARG);
}

}  // namespace

// The first content of a converted legacy standard, as the XML text that the tree is filled from: what the legacy file
// says, and what every standard holds beside it.
#include <algorithm>
#include <initializer_list>
#include <span>
#include <string>
#include <utility>

#include "host/standard/end_symbols.h"
#include "host/standard/tree.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/DefaultContent.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardKeywords.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"

namespace {

// Builds one XML text for a converted legacy standard by appending to a single output string.
// EncodeContent opens the root node and calls the section writers in a fixed order: record types,
// general and symbol settings, parameters of the legacy file, tolerance and number formats, line
// thicknesses. The writers put elements out in pairs of Open and Close, and no check is made on
// nesting, so a missed Close shifts the sections after it into the wrong node. The field tables
// serve twice, as type definitions with their defaults and as the pattern for the records, which
// state only what differs.
enum : int { Integer = StandardInteger, Real = StandardReal, Text = StandardText };

// ---- Elements

void Open(QORUnicodeString& out, const char* element, const char* name) {
  QORDrwParseStandard::AddOutputLine(out, "<std:", element, " name=\"", 0);
  QORDrwParseStandard::AddOutputLine(out, name, "\">", nullptr, 1);
}
void Close(QORUnicodeString& out, const char* element) {
  QORDrwParseStandard::AddOutputLine(out, "</std:", element, ">", 1);
}

// Quotes stay as they are because the result goes between tags, not into an attribute. A text such
// as A&B comes out with the ampersand as an entity.
QORUnicodeString Escape(const QORUnicodeString& text) {
  std::string escaped;
  for (const char* c = text.ConvertToChar(); *c; ++c) {
    if (*c == '&')
      escaped += "&amp;";
    else if (*c == '<')
      escaped += "&lt;";
    else
      escaped += *c;
  }
  return escaped;
}

// Without name it is the value of its node, or an item of a list.
void AddValue(QORUnicodeString& out, int type, const char* name, const QORUnicodeString& text) {
  // A type other than Integer or Real is written as a string.
  const char* element = type == Integer ? "intval" : type == Real ? "floatval" : "strval";
  QORDrwParseStandard::AddOutputLine(out, "<std:", element, nullptr, 0);
  if (name) QORDrwParseStandard::AddOutputLine(out, " name=\"", name, "\"", 0);
  QORDrwParseStandard::AddOutputLine(out, ">", 0);
  QORDrwParseStandard::AddOutputLine(out, Escape(text), 0);
  Close(out, element);
}

// With DefaultTextFontSize, Real and "3.5" this gives a node that holds one unnamed floatval of
// 3.5.
void AddParameterNode(QORUnicodeString& out, const char* name, int type, const QORUnicodeString& text) {
  Open(out, "node", name);
  AddValue(out, type, nullptr, text);
  Close(out, "node");
}

// The real items come first, then emptyItems placeholders, so the length of the list is the sum of
// both.
void AddList(QORUnicodeString& out, const char* name, int type, std::initializer_list<const char*> items,
             int emptyItems) {
  Open(out, "node", name);
  for (const char* item : items) AddValue(out, type, nullptr, item);
  // A Real placeholder has to be a number, hence 0.0; other types get an empty text, which suits
  // the Text lists made here.
  for (int i = 0; i < emptyItems; ++i) AddValue(out, type, nullptr, type == Real ? "0.0" : "");
  Close(out, "node");
}

// ---- Record types

struct Field {
  // AddRecord matches changes to fields by this name, so the spelling must agree with the tables
  // of changes below.
  const char* name;
  int type;
  // The default as it will stand in the XML, which is why numbers are text too.
  const char* text;
};

// clang-format off
constexpr Field ToleranceDisplay[] = {
    {"Name", Text, "TOLXXX"}, {"TolType", Integer, "2"}, {"TolSepar_1", Integer, "0"}, {"TolSepar_2", Integer, "0"},
    {"TolSymbolH", Real, "1.0"}, {"TolSepTo_1", Integer, "0"}, {"TolSepTo_2", Integer, "0"},
    {"TolSepTo_3", Integer, "0"}, {"TolTrailing", Integer, "2"}, {"TolFractLine", Integer, "1"},
    {"TolPtOnValue", Integer, "8"}, {"TolAnchorPt", Integer, "2"}, {"TolIntX", Real, "0.0"}, {"TolIntY", Real, "0.6"},
    {"TolExtX", Real, "0.6"}, {"TolExtY", Real, "0.0"}, {"TolMergeSame", Integer, "1"}, {"TolShowNull", Integer, "2"},
    {"TolScale", Real, "0.7"},
};
// The records write their fields in this order, whatever order the changes come in.
constexpr Field NumericalDisplay[] = {
    {"Name", Text, "NUMXXX"}, {"NDType", Integer, "1"}, {"NDUnit", Integer, "1"}, {"NDFact", Integer, "1"},
    {"NDExise", Integer, "1"}, {"NDNulFac_1", Integer, "1"}, {"NDNulFac_2", Integer, "2"},
    {"NDNulFac_3", Integer, "1"}, {"NDSepar_1", Text, " "}, {"NDSepar_2", Text, " "}, {"NDSepar_3", Text, " "},
    {"NDNulOther", Integer, "1"}, {"NDAlignFrac", Integer, "1"}, {"NDTypFrac", Integer, "2"},
    {"NDFinZer", Integer, "1"}, {"NDSepNum", Integer, "11"}, {"NDSep1000", Integer, "0"}, {"NDGlobFact", Real, "1.0"},
    {"NDFact_1", Real, "1.0"}, {"NDFact_2", Real, "0.0"}, {"NDFact_3", Real, "0.0"}, {"NDValPos_1", Real, "0.0"},
    {"NDValPos_2", Real, "0.0"}, {"NDValPos_3", Real, "0.0"}, {"NDSepPos_1", Real, "0.0"},
    {"NDSepPos_2", Real, "0.0"}, {"NDSepPos_3", Real, "0.0"}, {"NDSepScl_1", Real, "1.0"},
    {"NDSepScl_2", Real, "0.0"}, {"NDSepScl_3", Real, "0.0"}, {"NDResScl", Real, "1.0"}, {"NDRestX", Real, "0.5"},
    {"NDRestY", Real, "0.0"}, {"NDOperY", Real, "0.5"}, {"NDSepDen", Integer, "2"},
};
// A thickness that is not available is written with just these defaults.
constexpr Field Thickness[] = {
    {"Availability", Integer, "0"}, {"Pixel", Integer, "1"}, {"mm", Real, "0.13"},
};
// clang-format on

struct RecordType {
  const char* name;
  std::span<const Field> fields;
};
// The order matters: tolerances are taken by index 0, numerical displays by 1 and thicknesses by
// 2.
constexpr RecordType RecordTypes[] = {
    {"ToleranceDisplay", ToleranceDisplay}, {"NumericalDisplay", NumericalDisplay}, {"QORThickness", Thickness}};

// Values that differ from the defaults of the type; null: the record leaves the field out.
using Changes = std::initializer_list<std::pair<std::string_view, const char*>>;

// What each converted standard begins with. Their names come first.
const Changes PredefinedTolerances[] = {
    {{"Name", "TOL_RES1"},
     {"TolType", "3"},
     {"TolSepTo_2", "16"},
     {"TolPtOnValue", "9"},
     {"TolAnchorPt", "3"},
     {"TolIntY", "0.0"},
     {"TolExtX", "0.0"},
     {"TolScale", "1.0"}},
};
// Only the name of mm differs from the type, so it keeps the NDGlobFact of 1.0 against which cm
// has 10.0 and m 1000.0.
const Changes PredefinedDisplays[] = {
    {{"Name", "micron"}, {"NDGlobFact", "0.001"}},
    {{"Name", "mm"}},
    {{"Name", "cm"}, {"NDGlobFact", "10.0"}},
    {{"Name", "m"}, {"NDGlobFact", "1000.0"}},
    {{"Name", "km"}, {"NDGlobFact", "1000000.0"}},
    {{"Name", "in"}, {"NDUnit", "2"}, {"NDGlobFact", "1"}},
    {{"Name", "ftinch"},
     {"NDUnit", "2"},
     {"NDFact", "2"},
     {"NDFact_2", "12.0"},
     {"NDSepar_1", "\""},
     {"NDSepar_2", "'"},
     {"NDSepScl_2", "1.0"},
     {"NDNulOther", "2"},
     {"NDRestX", "0.0"}},
    {{"Name", "grade"}, {"NDType", "2"}, {"NDUnit", "5"}},
};

// Runs through the fields of the type and looks each up in the changes, so a change whose name is
// not a field of the type has no effect. The caller's element decides whether a definition or a
// record results.
void AddRecord(QORUnicodeString& out, const char* element, const RecordType& type, Changes common, Changes own = {}) {
  Open(out, element, type.name);
  for (const Field& field : type.fields) {
    const char* text = field.text;
    // The last match wins, so own overrides common. NDSepar_1 of ftinch goes from a space to empty
    // by common and then to the inch mark by own; for cm it stays empty.
    for (const Changes& changes : {common, own})
      for (const auto& [name, changed] : changes)
        if (name == field.name) text = changed;
    // Null and empty differ here: null drops the field, while an empty text still writes the field
    // with an empty value.
    if (text) AddValue(out, field.type, field.name, text);
  }
  Close(out, element);
}

}  // namespace

// ---- Parameters of the legacy file

void QORDrwParseParameter::EncodeValue(QORUnicodeString& out, const char* name) const {
  // Only Integer parameters are translated, NO to 1 and YES to 2; a Text parameter that says YES
  // keeps its word.
  const bool isBoolean = type_ == Integer && (value_ == "YES" || value_ == "NO");
  AddValue(out, type_, name, isBoolean ? QORUnicodeString(value_ == "YES" ? "2" : "1") : value_);
}

// Makes a node of its own for the parameter, unlike the fields of descriptions, which are written
// straight into the record already open.
void QORDrwParseParameter::Encode(QORUnicodeString& out) const {
  Open(out, "node", keyword_.ConvertToChar());
  EncodeValue(out, nullptr);
  Close(out, "node");
}

void QORDrwParseDescrParameter::Encode(QORUnicodeString& out) const {
  // EncodeDescriptions opens no record for a null name, so a value written here would stand
  // outside one.
  if (name_.IsNull()) return;
  const QORUnicodeString& keyword = GetKeyword();
  // These two keywords carry the name of the description, which both record types call Name; other
  // keywords serve as field names unchanged.
  if (keyword == "TolName" || keyword == "NDName")
    AddValue(out, Text, "Name", name_);
  else
    EncodeValue(out, keyword.ConvertToChar());
}

// ---- Sections

QORUnicodeString QORDrwParseStandard::EncodeContent() const {
  QORUnicodeString text;
  AddOutputLine(text, "<?xml version=\"1.0\" ?>", 1);
  // Written by hand instead of with Open because the root also declares the std prefix that the
  // elements use. The Close at the end belongs to it.
  AddOutputLine(text, "<std:node name=\"drafting\" xmlns:std=\"", StandardNamespace, "\">", 1);
  EncodeTypedefs(text);
  EncodeAdditionalParameters(text);
  EncodeMigratedParameters(text);
  EncodeDescriptions(text);
  EncodeThicknessTable(text);
  Close(text, "node");
  return text;
}

void QORDrwParseStandard::EncodeTypedefs(QORUnicodeString& text) {
  // Without changes each definition lists all its fields with their defaults.
  for (const RecordType& type : RecordTypes) AddRecord(text, "typedef", type, {});
}

void QORDrwParseStandard::EncodeAdditionalParameters(QORUnicodeString& text) const {
  Open(text, "node", QORDftStdPersistence::QORDftStdNodeGeneral);
  AddList(text, "AllowedToleranceFormats", Text, {}, 50);
  AddParameterNode(text, "DefaultToleranceFormat", Text, "");
  AddList(text, "AllowedNumericalFormats", Text, {}, 50);
  AddParameterNode(text, "DefaultNumericalFormatLength", Text, "NUM.DIMM");
  AddParameterNode(text, "DefaultNumericalFormatAngle", Text, "NUM.ADMS");
  AddList(text, "AllowedTextFonts", Text, {}, 100);
  AddParameterNode(text, "DefaultTextFont", Text, "");
  constexpr const char* Sizes = "AllowedTextFontSizes";
  // The lists hold 12 sizes for JIS, 14 for ANSI and 7 otherwise; with the 100 placeholders that
  // makes 112, 114 and 107 entries.
  if (parentStandard_ == "JIS")
    AddList(text, Sizes, Real,
            {"2.24", "2.5", "3.15", "3.5", "4.5", "5.0", "6.3", "7.0", "9.0", "10.0", "14.0", "20.0"}, 100);
  else if (IsANSI(parentStandard_))
    AddList(text, Sizes, Real,
            {"0.25", "0.35", "0.5", "0.7", "1.0", "1.4", "2.0", "2.5", "3.5", "5.0", "7.0", "10.0", "14.0", "20.0"},
            100);
  else
    AddList(text, Sizes, Real, {"2.5", "3.5", "5.0", "7.0", "10.0", "14.0", "20.0"}, 100);
  // 3.5 is in each of the three lists above, so the default is an allowed size whatever the parent
  // standard.
  AddParameterNode(text, "DefaultTextFontSize", Real, "3.5");
  Close(text, "node");

  // All symbols have the size of the legacy standard's arrows.
  const QORDrwParseParameter* side = GetParameter("SYMBArrowSide");
  // Either parameter may be null, and then 2.0 and 30.0 stand in, independently of each other.
  const QORDrwParseParameter* angle = GetParameter("SYMBArrowAngle");
  Open(text, "node", QORDftStdPersistence::QORDftStdNodeDress);
  Open(text, "node", "Symbols");
  for (const QORSymbolType type : StandardSymbols) {
    // The result is dereferenced at once, so a type added to StandardSymbols also needs an entry
    // that FindEndSymbol can find.
    const EndSymbol& symbol = *FindEndSymbol(type);
    Open(text, "node", symbol.name);
    // A symbol may name its own size parameter; otherwise it is called Length.
    AddParameterNode(text, symbol.size ? symbol.size : "Length", Real, side ? side->GetValue() : "2.0");
    if (symbol.hasAngle) AddParameterNode(text, "Angle", Real, angle ? angle->GetValue() : "30.0");
    Close(text, "node");
  }
  Close(text, "node");
  Close(text, "node");
}

void QORDrwParseStandard::EncodeMigratedParameters(QORUnicodeString& text) const {
  Open(text, "node", QORDftStdPersistence::QORDftStdNodeDimension);
  AddParameterNode(text, "ParentStandard", Text, parentStandard_);  // also when the file names none
  // Parameters of a description are left to EncodeDescriptions, and ParentStandard is skipped
  // because the line above has written it already.
  for (const auto& parameter : parameters_)
    if (parameter->GetDescriptionType().IsNull() && parameter->GetKeyword() != "ParentStandard")
      parameter->Encode(text);
  Close(text, "node");
}

void QORDrwParseStandard::EncodeDescriptions(QORUnicodeString& text) const {
  constexpr struct {
    const char *type, *node, *recordType;
  } kinds[] = {{"TOLERANCE", QORDftStdPersistence::QORDftStdNodeTolerance, "ToleranceDisplay"},
               {"NUMERICAL_DISPLAY", QORDftStdPersistence::QORDftStdNodeValue, "NumericalDisplay"}};
  // The index is passed on to EncodePredefinedDescriptions, so tolerances must stay at 0 and
  // displays at 1.
  for (int kind = 0; kind < 2; ++kind) {
    Open(text, "node", kinds[kind].node);
    EncodePredefinedDescriptions(text, kind);
    QORUnicodeString current;  // each run of fields of one description makes a record
    for (const auto& parameter : parameters_) {
      const QORUnicodeString name = parameter->GetDescriptionName();
      // Parameters of the other kind are passed over without ending the current record.
      if (parameter->GetDescriptionType() != kinds[kind].type) continue;
      // Fields named A, A, B give two records, but A, B, A give three, so the fields of one
      // description have to stand together.
      if (name != current) {
        if (!current.IsNull()) Close(text, "typeval");
        if (!name.IsNull()) Open(text, "typeval", kinds[kind].recordType);
        current = name;
      }
      parameter->Encode(text);
    }
    // Records are closed when the name changes, so the last one is still open here unless its name
    // was null or there was none.
    if (!current.IsNull()) Close(text, "typeval");
    Close(text, "node");
  }
}

void QORDrwParseStandard::EncodePredefinedDescriptions(QORUnicodeString& text, int kind) {
  if (kind == 0)
    for (const Changes& tolerance : PredefinedTolerances) AddRecord(text, "typeval", RecordTypes[0], tolerance);
  if (kind != 1) return;
  // Displays clear the separators of the type and leave NDAlignFrac out; ftinch then sets two
  // separators again.
  const Changes common = {{"NDSepar_1", ""}, {"NDSepar_2", ""}, {"NDSepar_3", ""}, {"NDAlignFrac", nullptr}};
  for (const Changes& display : PredefinedDisplays) AddRecord(text, "typeval", RecordTypes[1], common, display);
}

bool QORDrwParseStandard::IsPredefinedDescription(const QORUnicodeString& name) {
  // Reads the first change as the name, so no entry of the two tables may be empty or start with
  // another field.
  const auto hasName = [&](const Changes& description) { return name == description.begin()->second; };
  return std::ranges::any_of(PredefinedTolerances, hasName) || std::ranges::any_of(PredefinedDisplays, hasName);
}

void QORDrwParseStandard::EncodeThicknessTable(QORUnicodeString& text) {
  constexpr int ThicknessCount = 55;
  constexpr const char* available[] = {"0.13", "0.35", "0.70", "1.00", "1.40", "2.00", "2.30", "2.60"};
  Open(text, "node", QORDftStdPersistence::QORDftStdNodeThickness);
  for (int i = 0; i < ThicknessCount; ++i) {
    // The first 8 of the 55 records are available: index 2 gets Pixel 3 and 0.70 mm. The other 47
    // keep the defaults of the type. The text made by to_string lives until AddRecord returns,
    // which is long enough because AddRecord copies it into the output.
    if (i < static_cast<int>(std::size(available)))
      AddRecord(text, "typeval", RecordTypes[2],
                {{"Availability", "1"}, {"Pixel", std::to_string(i + 1).c_str()}, {"mm", available[i]}});
    else
      AddRecord(text, "typeval", RecordTypes[2], {});
  }
  Close(text, "node");
}

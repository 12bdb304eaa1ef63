// The legacy standard of a drawing: its parameters, and the descriptions that dimension values and texts use by name
// (numerical displays, tolerances, character graphisms). Records name them by 16 characters, padded with blanks; each
// has a name of its own there, also where others begin alike.
#pragma once

#include <vector>

#include "host/legacy/parameters.h"
#include "host/runtime/text.h"

class LegacyContainer;

// How a number is written. NDFactCount is the count of its parts; NDSepNum and NDSep1000 are codes: "." 11, "," 6, none
// -1. ArgNN are passed through.
struct LegacyNumericalDisplay {
  char Name[16] = {};
  int NDType = 0, NDUnit = 0;
  double NDGlobFact = 0;
  int NDNulFac[3] = {};
  int NDExise = 0, NDSep1000 = 0;
  double NDFact[3] = {}, NDValPos[3] = {};
  char NDSepar[3][8] = {};
  int Arg11[3] = {};
  double NDSepScl[3] = {}, NDSepPos[3] = {}, NDRestY = 0;
  int NDFinZer = 0, NDSepNum = 0, NDTypFrac = 0, NDSepDen = 0;
  double NDOperY = 0;
  int NDNulOther = 0, Arg21 = 0;
  double NDResScl = 0;
  int NDFactCount = 0, NDSeparLength[3] = {};
  double NDRestX = 0;
  QORString wholeName, wholeSeparators[3];  // what their fields lack room for; see record_text.h

  friend bool operator==(const LegacyNumericalDisplay&, const LegacyNumericalDisplay&) = default;
};

// How a tolerance is laid out. A TolType of 8 is stored as 0: both stand for combined tolerances.
struct LegacyTolerance {
  char Name[16] = {};
  int TolType = 0, TolSepar[3] = {};
  double TolSymbolH = 0;
  int TolSepTo[3] = {}, TolTrailing = 0, Arg7 = 0, Arg8 = 0;
  double TolDispFact = 0;
  int Arg10 = 0, TolFractLine = 0, TolPtOnValue = 0, TolAnchorPt = 0;
  double TolIntY = 0, TolIntX = 0, TolExtY = 0, TolExtX = 0;
  int TolMergeSame = 0, TolShowNull = 0, Arg20 = 0;
  double TolScale = 0;
  QORString wholeName;

  friend bool operator==(const LegacyTolerance&, const LegacyTolerance&) = default;
};

// How characters are drawn. The spacing GSPICA is a part of the height.
struct LegacyGraphism {
  enum WidthSource { FromGVALRA = 1, FromGTAUHO = 2 };  // of GCHASS
  double WidthRatio() const { return GCHASS == FromGTAUHO ? GTAUHO : GVALRA; }

  char Name[16] = {}, Font[8] = {};
  double GHAUCA = 0, GLARCA = 0, GANGIN = 0, GSPICA = 0;
  int GHTFLA = 0;
  double GVALRA = 0, GTAUHO = 0;
  int GCHASS = 0;
  char Option[2] = {};
  int fontIndex = -1;  // in QORDrwFontList; -1: the font of the library that the first four letters of Font name

  friend bool operator==(const LegacyGraphism&, const LegacyGraphism&) = default;
};

// What the library hands over while it loads. The order of the calls counts.
struct LegacyTables {
  // Type as LegacyParameterType; number -1: none. A name that is there already only gains its number.
  static void AddParameter(const char* name, int type, int count, int number);
  // The descriptions that every new standard holds.
  static void AddDefault(const LegacyNumericalDisplay& description);
  static void AddDefault(const LegacyTolerance& description);
  static void AddSymbol(char16_t codePoint);     // characters of the legacy symbol font
  static int PlaceOfSymbol(char16_t codePoint);  // from 0; -1 for none of them
  static char16_t SymbolAt(int place);           // "?" outside
};

enum LegacyDescriptionKind { LegacyNumericalDisplays = 2, LegacyGraphisms = 3, LegacyTolerances = 4 };

class LegacyStandard {
 public:
  LegacyStandard();
  static LegacyStandard* Current() { return current_; }  // of the innermost LegacyStandardScope, else null

  // False after Clear(), until something is written. Meanwhile all reads but that of the name give what a new standard
  // "ASME" holds.
  bool Exists() const { return exists_; }
  // Anew, with the name selected last (at first "ASME"). Numerical displays and tolerances keep their places, by which
  // dimensions know them, also those that a new standard lacks.
  void Create();
  void Clear();  // the elements of the container stay
  // Takes over a former state of this one, but for the graphisms added since: elements know them by number.
  void Restore(const LegacyStandard& former);
  // "ISO", "ASME", "ANSI", "DIN" or "JIS"; another name is refused with E_INVALIDARG. A new name brings its defaults
  // for all parameters and leaves the descriptions; the present one changes nothing.
  HRESULT Select(const char name[16]);

  // Parameters: see LegacyParameters, whose results these give.
  int Read(const char* name, int type, int count, void* value) const;
  int ReadByNumber(int number, void* value) const;
  int NumberOf(const char* name) const { return LegacyParameters::NumberOf(name); }
  HRESULT Write(const char* name, int type, int count, const void* wholeValue);
  HRESULT WriteByNumber(int number, const void* wholeValue);
  HRESULT Write(const LegacyParameters::Key& key, const void* value);  // S_FALSE: it was equal
  const LegacyParameters& Parameters() const;                          // an element that keeps its own copies this

  // Descriptions by kind and position, from 1. An unknown kind has none.
  int CountDescriptions(int kind) const;
  const LegacyNumericalDisplay* NumericalDisplay(int position) const;  // null outside; good until the next change
  const LegacyTolerance* Tolerance(int position) const;
  // By its whole name, or else by that of its record: older files know no other. Unknown: false and 0.
  bool FindDescription(int kind, const QORUnicodeString& name, int& position) const;
  QORUnicodeString DescriptionName(int kind, int position) const;  // the whole one; outside: empty
  // By the name in the record, with what stands beside it. Writing replaces a description of that name in its place;
  // reading an unknown one gives E_FAIL and leaves the record.
  HRESULT Write(const LegacyNumericalDisplay& description);
  HRESULT Read(LegacyNumericalDisplay& description) const;
  HRESULT Write(const LegacyTolerance& description);
  HRESULT Read(LegacyTolerance& description) const;

  // Graphisms are known by number, from 1, and only ever added.
  int AddGraphism(const LegacyGraphism& graphism);  // its number; 0: the name is in use
  int FindOrAddGraphism(LegacyGraphism graphism);   // one that draws the same, whatever its name; 0: there are too many
  bool ReadGraphism(int number, LegacyGraphism& graphism) const;
  bool ReadGraphism(const char name[16], LegacyGraphism& graphism) const;
  int NextGraphism(int after) const;  // starts from 0; 0 at the end

  // Two standards of one number hold the same, and a standard has it until it changes.
  int Revision() const { return revision_; }

  // The whole standard as two blocks: 281 the parameters behind a 1.0, 282 the descriptions behind a 0.0. The array is
  // new[] and the caller's; null and 0 for another block number.
  void Save(int block, double*& data, int& count) const;
  HRESULT Load(const double* data281, int count281, const double* data282, int count282);  // E_INVALIDARG: nothing done

 private:
  struct Content {
    explicit Content(const char name[16]);
    LegacyParameters parameters;
    std::vector<LegacyNumericalDisplay> numericalDisplays;
    std::vector<LegacyTolerance> tolerances;
    std::vector<LegacyGraphism> graphisms;
  };
  const Content& Visible() const;
  Content& Writable();

  friend class LegacyStandardScope;
  static inline LegacyStandard* current_ = nullptr;

  static int NewRevision();

  Content content_;
  bool exists_ = true;
  int revision_ = NewRevision();
};

// Names the container whose standard is meant where none is passed.
class LegacyStandardScope {
 public:
  explicit LegacyStandardScope(LegacyContainer* container);
  ~LegacyStandardScope();  // the former one again
  LegacyStandardScope(const LegacyStandardScope&) = delete;
  LegacyStandardScope& operator=(const LegacyStandardScope&) = delete;

 private:
  LegacyStandard* former_;
};

/*
 * Reads the rows of a tolerance frame and judges whether the values, prefixes and modifiers in
 * them are admissible. Reading goes through ReadTolerance and ReadReference; the checks work on
 * what the caller passes, and those of the tolerance value and its modifiers turn to the frame for
 * what is left empty. References without a datum carry on the modifiers of whatever stands before
 * them, and the modifiers allowed depend on whether the standard is ANSI. Both modifier checks
 * build a ModifierCheck, mark places by their own rules and call Report last.
 */
#include <algorithm>
#include <memory>

#include "host/drawing/toolboxes.h"
#include "host/runtime/list.h"
#include "interfaces/kinds.h"
#include "interfaces/public.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"

// Checks what is written in the frame of a geometric tolerance. Keeps nothing, reads the frame at each call.
class QOREDftGDTCheck : public QORImplements<QORIDftGDTCheck> {
  QOR_CLASS(QOREDftGDTCheck, QORBaseUnknown, QORCodeExtension, "DrwGDT", "DftGDT")
 public:
  HRESULT GetToleranceData(int row, int& valueType, char16_t** prefix, char16_t** zoneSign, char16_t** value,
                           QORRawCollint& leading, QORRawCollint& modifiers, QORRawCollint& following) override;
  HRESULT SplitToleranceValue(const char16_t* value, int& kind, QORIStringList** parts) override;
  HRESULT GetReferenceData(int row, int reference, QORIStringList** rawParts, QORIStringList** parts,
                           QORRawCollint& partStatus, QORRawCollint& modifier, QORRawCollint& following,
                           QORRawCollint& separators) override;
  HRESULT GetReferenceDataEx(int row, int reference, QORIStringList** rawParts, QORIStringList** parts,
                             QORRawCollint& partStatus, QORRawCollint& modifier, QORRawCollint& following,
                             QORRawCollint& separators) override;
  HRESULT IsToleranceModifierAllowed(int modifier, int& allowed) override;
  HRESULT IsReferenceModifierAllowed(int modifier, int& allowed) override;
  HRESULT CheckTolerancePrefix(const char16_t* text, int& accepted) override;
  HRESULT CheckToleranceValue(int& accepted, int row, int toleranceType, const char16_t* value, int datumFlag) override;
  HRESULT CheckToleranceModifiers(int row, QORRawCollint& status, int& verdict, int& allDistinct,
                                  QORRawCollint& duplicates, QORRawCollint& material,
                                  QORRawCollint& modifiers) override;
  HRESULT CheckReferenceModifiers(const char16_t* datum, const char16_t* reference, QORRawCollint modifiers, int mode,
                                  QORRawCollint& status, int& verdict, int& allDistinct, QORRawCollint& duplicates,
                                  QORRawCollint& material) override;
  HRESULT GetStandardFamily(char16_t** family) override;

 private:
  struct Tolerance {
    // A valueType of 1 means a diameter zone, shown by the sign in GetToleranceData. A modifier of
    // 0 means none.
    int valueType = 0, modifier = 0;
    QORUnicodeString value;
    QORRawCollint following;  // modifiers of references without datum, which continue those of the tolerance
  };
  // Fails without touching the tolerance when there is no frame or the row lies outside 1 to the
  // number of rows.
  HRESULT ReadTolerance(int row, Tolerance& tolerance);
  bool IsAnsi();
  // Gives 1 when a reference of the row has a datum, -1 when there are references but none has
  // one, and 0 when there are no references or no such row.
  int DatumFlagOf(int row);
};
QOR_TIE(QOREDftGDTCheck, QORIDftGDTCheck)

namespace {

// These numbers are also the indexes into Symbols, so the two must be changed together.
constexpr int MaterialMaximum = 1, MaterialLeast = 2, ProjectedZone = 3, FreeState = 4, RegardlessOfSize = 5,
              TangentPlane = 6;
// Circled M, L, P, F, S and T in the order of the modifiers above. Index 0 has no symbol and must
// not be searched for.
constexpr char16_t Symbols[] = {0, u'\u24C2', u'\u24C1', u'\u24C5', u'\u24BB', u'\u24C8', u'\u24C9'};
constexpr char16_t DiameterSign = u'\u2300';
constexpr int MaxReferences = 3, MaxModifiers = 3;

// One of these goes into the caller's status list for each modifier. The verdict on the whole list
// uses 0 to 2 in the same sense, but has 3 for too many.
enum Status { NotAdmitted = 0, Good = 1, Misplaced = 2, BeforeDatum = 3, TooMany = 4 };

bool IsMaterial(int modifier) {
  return modifier == MaterialMaximum || modifier == MaterialLeast || modifier == RegardlessOfSize;
}
// Zero passes as no modifier. RegardlessOfSize is admitted under ANSI only.
bool IsToleranceModifier(int modifier, bool isAnsi) {
  return modifier >= 0 && modifier <= TangentPlane && (modifier != RegardlessOfSize || isAnsi);
}
bool IsReferenceModifier(int modifier, bool isAnsi) {
  return IsToleranceModifier(modifier, isAnsi) && modifier != ProjectedZone && modifier != FreeState;
}

QORUnicodeString Stripped(QORUnicodeString text) {
  text.Strip();
  return text;
}
bool IsBlank(const QORUnicodeString& text) { return Stripped(text).IsNull(); }

struct Reference {
  QORUnicodeString datum;
  int modifier = 0;
};
Reference ReadReference(const QORIDrwGDT_var& frame, int row, int index) {
  Reference reference;
  frame->GetDatumReference(row, index, reference.datum, reference.modifier);
  return reference;
}
// The cap keeps loops over the references within three, however many the frame reports.
int CountReferences(const QORIDrwGDT_var& frame, int row) {
  return std::min(frame->GetNbDatumReference(row), MaxReferences);
}

// "0.1", "0.05/100" or "0.1/25x25". The kind: 0 plain, 1 per length, 2 per area.
int SplitValue(const QORUnicodeString& value, QORListValQORUnicodeString& parts) {
  // An empty value is of kind 0 and yields no parts at all, whereas a plain one yields a single
  // part.
  if (value.IsNull()) return 0;
  QORUnicodeString rest = value;
  // Moves what stands before the first separator into parts and keeps the remainder in rest.
  // Without the separator both stay as they are.
  const auto cutAt = [&](const char* separator) {
    const int place = rest.SearchSubString(separator);
    if (place < 0) return false;
    parts.Append(rest.GetSubString(0, place));
    // A separator at the very start gives an empty part, and those directly behind it are dropped:
    // "//5" becomes "" and "5".
    rest = rest.GetSubString(place + 1);
    while (place == 0 && rest.SearchSubString(separator) == 0) rest = rest.GetSubString(1);
    return true;
  };
  // A cross is looked for only behind a slash, and the first sign found ends the search, so there
  // are at most three parts. "0.1/25x25" is cut into "0.1" and "25x25", then into "0.1", "25" and
  // "25": kind 2. "25x25" alone stays whole: kind 0.
  if (cutAt("/")) cutAt("x") || cutAt("X") || cutAt("*");
  parts.Append(rest);
  return parts.Size() - 1;
}

// The letters of a datum reference: "A", "A-B" for a common datum, or several separated by blanks.
struct DatumParts {
  QORListValQORUnicodeString words;
  QORRawCollint separators;  // 1 a hyphen, 0 a blank

  explicit DatumParts(const QORUnicodeString& datum) {
    // A hyphen in front belongs to the word.
    QORUnicodeString rest = datum;
    // Each stretch between hyphens is split at its blanks in turn. "A B-C" gives the words A, B, C
    // and the separators 0, 1.
    for (int hyphen; (hyphen = rest.SearchSubString("-", 1)) > 0; rest = rest.GetSubString(hyphen + 1))
      AddWords(rest.GetSubString(0, hyphen), 1);
    AddWords(rest, 1);
  }

 private:
  void AddWords(QORUnicodeString part, int separator) {
    // Only the first word of a stretch follows the separator passed in; the later ones follow a
    // blank, hence the 0.
    for (;; separator = 0) {
      // Blanks in front of the word stay with it.
      int blank = part.SearchSubString(" ", 1);
      while (blank > 0 && IsBlank(part.GetSubString(0, blank))) blank = part.SearchSubString(" ", blank + 1);
      const QORUnicodeString word = blank > 0 ? part.GetSubString(0, blank) : part;
      // Blanks at the end of a stretch leave a blank remainder, which adds neither a word nor a
      // separator.
      if (IsBlank(word)) return;
      // Nothing is recorded in front of the very first word, so there is one separator fewer than
      // words.
      if (words.Size()) separators.Append(separator);
      words.Append(word);
      if (blank <= 0) return;
      part = part.GetSubString(blank + 1);
    }
  }
};

// What the checks of a tolerance and of a reference have in common: the status of each modifier and the verdict on all.
class ModifierCheck {
 public:
  // Gives each modifier its first status, Good or NotAdmitted. The marks that follow can only
  // change these entries, so status_ keeps the length and order of the modifiers.
  ModifierCheck(const QORRawCollint& modifiers, bool (*isAllowed)(int, bool), bool isAnsi) : modifiers_(modifiers) {
    for (const int modifier : modifiers) status_.Append(isAllowed(modifier, isAnsi) ? Good : NotAdmitted);
    areAllAdmitted_ = !status_.Locate(NotAdmitted);
  }

  // Overwrites whatever status the place has. The verdict moves to Misplaced only if all modifiers
  // are admitted, since otherwise the one not admitted decides.
  void Mark(int place, Status status) {
    status_[place] = status;
    if (areAllAdmitted_) verdict_ = Misplaced;
  }
  // A modifier that is not admitted keeps that status, wherever it stands.
  void MarkMisplaced(int place) {
    if (status_[place] != NotAdmitted) Mark(place, Misplaced);
  }
  // A material condition comes first.
  void MarkLateMaterials(int count) {
    // Starts at 2 because lists count from 1 and the first place is the right one. For {4, 1} the
    // second entry becomes Misplaced and the verdict 2.
    for (int i = 2; i <= count; ++i)
      if (IsMaterial(modifiers_[i])) MarkMisplaced(i);
  }
  void SetTooMany() {
    // Each place from the fourth on gets TooMany, even one that was not admitted before.
    verdict_ = 3;
    for (int i = MaxModifiers + 1; i <= status_.Size(); ++i) status_[i] = TooMany;
  }

  void Report(QORRawCollint& status, int& verdict, int& allDistinct, QORRawCollint& duplicates,
              QORRawCollint& material) const {
    // A verdict still at 0 becomes 1 if all modifiers are admitted, and otherwise stays 0. An
    // empty list therefore counts as good and distinct.
    verdict = verdict_ == 0 && areAllAdmitted_ ? Good : verdict_;
    allDistinct = 1;
    for (int i = 1; i <= modifiers_.Size(); ++i) {
      const int modifier = modifiers_[i];
      const bool isFirst = modifiers_.Locate(modifier) == i;
      // Looked at from the first occurrence only, so a value given three times is listed once
      // among the duplicates.
      if (isFirst && modifiers_.Locate(modifier, i + 1)) {
        allDistinct = 0;
        duplicates.Append(modifier);
      }
      // Lists each admitted material condition once, also when it is misplaced.
      if (IsMaterial(modifier) && status_[i] != NotAdmitted && !material.Locate(modifier)) material.Append(modifier);
    }
    // Appends, so statuses that the caller already had in the list stay in front.
    status.Append(status_);
  }

 private:
  // Refers to the list of the caller, which must outlive the check and keep its length while the
  // check is in use.
  const QORRawCollint& modifiers_;
  QORRawCollint status_;
  bool areAllAdmitted_;
  int verdict_ = 0;
};

// By type of tolerance, from 1 straightness to 14 total runout: whether it may be given per length or per area.
enum Admission { Never, WithDatum, Always };
// Indexed by the type; the first column serves kind 1 and the second kind 2. Type 4 admits
// neither, and type 5 admits a value per length only when there is a datum. A new type needs its
// row at its own index.
constexpr struct {
  Admission perLength, perArea;
} PerUnit[] = {{Always, Never},  // 0: none
               {Always, Never},        {Always, Always}, {Always, Never},  {Never, Never},   {WithDatum, Never},
               {WithDatum, WithDatum}, {Always, Always}, {Always, Always}, {Always, Always}, {WithDatum, WithDatum},
               {Always, Never},        {Always, Always}, {Always, Never},  {Always, Always}};

bool IsPerUnitAllowed(int kind, int type, bool hasDatum) {
  if (kind == 0) return true;
  // A type outside the table may be given per length but not per area.
  if (type < 1 || type >= static_cast<int>(std::size(PerUnit))) return kind == 1;
  const Admission admission = kind == 1 ? PerUnit[type].perLength : PerUnit[type].perArea;
  return admission == Always || (admission == WithDatum && hasDatum);
}

}  // namespace

// ------------------------------------------------------------------------------------------------------------- Reading

HRESULT QOREDftGDTCheck::GetStandardFamily(char16_t** family) {
  // The family is filled in even on E_FAIL: an unknown standard gives "ISO", and IsAnsi relies on
  // that. The caller owns the string and frees it as an array.
  if (!family) return E_INVALIDARG;
  const QORIDftStandard_var standard = QORAnnModelToolbox::GetStandard(GetImpl());
  char16_t* name = nullptr;
  const bool isKnown = standard && SUCCEEDED(standard->GetStandardName(&name)) && name;
  // Takes over the name whether or not the call succeeded, so that it is freed on each way out.
  const std::unique_ptr<char16_t[]> owned(name);
  *family = QORUnicodeString(isKnown && IsANSI(name) ? "ANSI" : "ISO").ConvertToWideChar();
  return isKnown ? S_OK : E_FAIL;
}

bool QOREDftGDTCheck::IsAnsi() {
  char16_t* family = nullptr;
  // The result can be ignored, because a standard that is not known reads as ISO and so as not
  // ANSI.
  GetStandardFamily(&family);
  const std::unique_ptr<char16_t[]> owned(family);
  return QORUnicodeString(family) == "ANSI";
}

HRESULT QOREDftGDTCheck::ReadTolerance(int row, Tolerance& tolerance) {
  const QORIDrwGDT_var frame = GetImpl();
  if (!frame || row < 1 || row > frame->GetNbRow()) return E_FAIL;
  frame->GetTolerance(row, tolerance.valueType, tolerance.value, tolerance.modifier);
  for (int i = 1; i <= CountReferences(frame, row); ++i) {
    const Reference reference = ReadReference(frame, row, i);
    // The first reference with a datum ends the modifiers of the tolerance. With references "", ""
    // and "A" and modifiers 4, 0 and 1, following becomes {4, 0}.
    if (!IsBlank(reference.datum)) break;
    tolerance.following.Append(reference.modifier);
  }
  return S_OK;
}

HRESULT QOREDftGDTCheck::GetToleranceData(int row, int& valueType, char16_t** prefix, char16_t** zoneSign,
                                          char16_t** value, QORRawCollint& leading, QORRawCollint& modifiers,
                                          QORRawCollint& following) {
  if (!prefix || !zoneSign || !value) return E_INVALIDARG;
  Tolerance tolerance;
  if (const HRESULT result = ReadTolerance(row, tolerance); FAILED(result)) return result;
  valueType = tolerance.valueType;
  *prefix = QORUnicodeString().ConvertToWideChar();
  *zoneSign = (valueType == 1 ? QORUnicodeString(DiameterSign) : QORUnicodeString()).ConvertToWideChar();
  *value = tolerance.value.ConvertToWideChar();
  // The lists are appended to, not replaced. Leading always receives 0.
  leading.Append(0);
  modifiers.Append(tolerance.modifier);
  // A single 0 stands for no further modifiers, so following grows by at least one entry.
  following.Append(tolerance.following.Size() ? tolerance.following : QORRawCollint{0});
  return S_OK;
}

HRESULT QOREDftGDTCheck::SplitToleranceValue(const char16_t* value, int& kind, QORIStringList** parts) {
  if (!parts) return E_INVALIDARG;
  QORListValQORUnicodeString texts;
  // The kind is the number of parts less one, or 0 for an empty value, whose list of parts is
  // empty too. The list object made below passes to the caller.
  kind = SplitValue(value, texts);
  *parts = new QORIStringListImpl(texts);
  return S_OK;
}

HRESULT QOREDftGDTCheck::GetReferenceData(int row, int reference, QORIStringList** rawParts, QORIStringList** parts,
                                          QORRawCollint& partStatus, QORRawCollint& modifier, QORRawCollint& following,
                                          QORRawCollint& separators) {
  if (!rawParts || !parts) return E_INVALIDARG;
  const QORIDrwGDT_var frame = GetImpl();
  if (!frame || row < 1 || row > frame->GetNbRow() || reference < 1 || reference > frame->GetNbDatumReference(row))
    return E_FAIL;
  const Reference own = ReadReference(frame, row, reference);
  // An entry without a datum only continues the one before it, so it can't be asked for by itself.
  if (IsBlank(own.datum)) return E_FAIL;
  modifier.Append(own.modifier);
  QORRawCollint others;
  for (int i = reference + 1; i <= CountReferences(frame, row); ++i) {
    const Reference next = ReadReference(frame, row, i);
    // The next datum or an entry without a modifier ends the run. If A with modifier 1 is followed
    // by a blank datum with 5 and then by B, reference 1 reports modifier 1 and following {5}.
    if (!IsBlank(next.datum) || next.modifier == 0) break;
    others.Append(next.modifier);
  }
  following.Append(others.Size() ? others : QORRawCollint{0});

  const DatumParts datum(own.datum);
  QORListValQORUnicodeString stripped;
  for (const QORUnicodeString& word : datum.words) {
    // The raw parts keep the blanks around a word, these do not; both lists have the same length,
    // as has what is added to partStatus.
    stripped.Append(Stripped(word));
    partStatus.Append(0);
  }
  separators.Append(datum.separators);
  *rawParts = new QORIStringListImpl(datum.words);
  *parts = new QORIStringListImpl(stripped);
  return S_OK;
}

HRESULT QOREDftGDTCheck::GetReferenceDataEx(int row, int reference, QORIStringList** rawParts, QORIStringList** parts,
                                            QORRawCollint& partStatus, QORRawCollint& modifier,
                                            QORRawCollint& following, QORRawCollint& separators) {
  // Collects into lists of its own, so that the caller's lists are replaced where GetReferenceData
  // would append, and stay as they were on failure.
  QORRawCollint lists[4];
  const HRESULT result = GetReferenceData(row, reference, rawParts, parts, lists[0], lists[1], lists[2], lists[3]);
  if (FAILED(result)) return result;
  partStatus = lists[0];
  modifier = lists[1];
  following = lists[2];
  separators = lists[3];
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------ Checking

HRESULT QOREDftGDTCheck::IsToleranceModifierAllowed(int modifier, int& allowed) {
  allowed = IsToleranceModifier(modifier, IsAnsi());
  return S_OK;
}

HRESULT QOREDftGDTCheck::IsReferenceModifierAllowed(int modifier, int& allowed) {
  // Stricter than for a tolerance: ProjectedZone and FreeState are refused on a datum reference.
  allowed = IsReferenceModifier(modifier, IsAnsi());
  return S_OK;
}

HRESULT QOREDftGDTCheck::CheckTolerancePrefix(const char16_t* text, int& accepted) {
  if (!text) return E_INVALIDARG;
  const QORUnicodeString prefix = Stripped(text);
  // Passes nothing but blanks or an "s" directly followed by the diameter sign. The diameter sign
  // alone is not accepted, as GetToleranceData reports it as the zone sign.
  accepted = prefix.IsNull() || prefix == QORUnicodeString("s") + DiameterSign;  // of a sphere
  return S_OK;
}

int QOREDftGDTCheck::DatumFlagOf(int row) {
  const QORIDrwGDT_var frame = GetImpl();
  if (!frame || row < 1 || row > frame->GetNbRow()) return 0;
  const int count = CountReferences(frame, row);
  for (int i = 1; i <= count; ++i)
    if (!ReadReference(frame, row, i).datum.IsNull()) return 1;
  // The caller's test for at least 1 treats -1 and 0 alike, as no datum.
  return count ? -1 : 0;
}

HRESULT QOREDftGDTCheck::CheckToleranceValue(int& accepted, int row, int toleranceType, const char16_t* value,
                                             int datumFlag) {
  accepted = 0;
  QORUnicodeString text = value;
  Tolerance tolerance;
  // An empty value, a type of 0 and a flag of 0 each mean that the frame is to be asked. The other
  // arguments are used as given, even if the row does not exist.
  if (text.IsNull() && SUCCEEDED(ReadTolerance(row, tolerance))) text = tolerance.value;
  if (const QORIDrwGDT_var frame = GetImpl(); toleranceType == 0 && frame && row >= 1 && row <= frame->GetNbRow())
    toleranceType = frame->GetToleranceType(row);
  if (datumFlag == 0) datumFlag = DatumFlagOf(row);
  // Reached with accepted still 0, when neither the caller nor the frame supplies a value and a
  // type.
  if (text.IsNull() || toleranceType == 0) return E_FAIL;
  QORListValQORUnicodeString parts;
  // For type 5 and "0.1/100" the kind is 1, which is admitted with a datum only: accepted is 1 for
  // a flag of 1 and 0 for -1.
  accepted = IsPerUnitAllowed(SplitValue(text, parts), toleranceType, datumFlag >= 1);
  return S_OK;
}

HRESULT QOREDftGDTCheck::CheckToleranceModifiers(int row, QORRawCollint& status, int& verdict, int& allDistinct,
                                                 QORRawCollint& duplicates, QORRawCollint& material,
                                                 QORRawCollint& modifiers) {
  verdict = allDistinct = 0;
  if (row < 1) return E_FAIL;
  HRESULT reading = S_OK;
  // An empty list is filled from the frame and so also tells the caller what was checked. Zeros
  // are left out, as they would take up places that the rules below count.
  if (modifiers.Size() == 0) {
    Tolerance tolerance;
    // A failed reading does not end the call: the empty list is checked, the outputs are set, and
    // the failure is returned at the end.
    reading = ReadTolerance(row, tolerance);
    if (tolerance.modifier) modifiers.Append(tolerance.modifier);
    for (const int modifier : tolerance.following)
      if (modifier) modifiers.Append(modifier);
  }
  ModifierCheck check(modifiers, IsToleranceModifier, IsAnsi());
  // The rules on places look at the first three modifiers only; those beyond already have TooMany.
  const int count = std::min(modifiers.Size(), MaxModifiers);
  if (modifiers.Size() > MaxModifiers) check.SetTooMany();
  check.MarkLateMaterials(count);
  // Of three modifiers, FreeState may only be the middle one.
  if (count == MaxModifiers)
    for (const int place : {1, 3})
      if (modifiers[place] == FreeState) check.MarkMisplaced(place);
  // A projected zone has to be the last of the places counted. {1, 4, 3} passes with verdict 1,
  // while {1, 3, 4} gives the statuses 1, 2, 2 and verdict 2.
  if (const int zone = modifiers.Locate(ProjectedZone); zone && zone < count) check.MarkMisplaced(zone);
  check.Report(status, verdict, allDistinct, duplicates, material);
  return reading;
}

HRESULT QOREDftGDTCheck::CheckReferenceModifiers(const char16_t* datum, const char16_t* reference,
                                                 QORRawCollint modifiers, int mode, QORRawCollint& status, int& verdict,
                                                 int& allDistinct, QORRawCollint& duplicates, QORRawCollint& material) {
  verdict = allDistinct = 0;
  if (!datum) return E_INVALIDARG;
  // Mode 0 checks the order, 1 the text and 2 both. Any other mode leaves just the test of which
  // modifiers are admitted.
  const bool checksPlaces = mode == 0 || mode == 2, checksText = mode == 1 || mode == 2;
  ModifierCheck check(modifiers, IsReferenceModifier, IsAnsi());
  if (checksText) {
    const QORUnicodeString text = reference;
    // Negative when the datum does not occur in the text; no symbol then counts as standing before
    // it.
    const int letter = text.SearchSubString(datum);
    for (int i = 1; i <= modifiers.Size(); ++i) {
      // Keeps the index within Symbols and skips 0, which has no symbol.
      if (modifiers[i] < 1 || modifiers[i] > TangentPlane) continue;
      const int symbol = text.SearchSubString(Symbols[modifiers[i]]);
      // With datum "A" and a text of circled M followed by A, the symbol is at 0 and the letter at
      // 1, so modifier 1 gets BeforeDatum and the verdict becomes 2.
      if (symbol >= 0 && symbol < letter) check.Mark(i, BeforeDatum);
    }
  }
  // Runs after the text check, so a late material condition ends as Misplaced even if it was
  // marked BeforeDatum. No limit of three applies here.
  if (checksPlaces) check.MarkLateMaterials(modifiers.Size());
  check.Report(status, verdict, allDistinct, duplicates, material);
  return S_OK;
}

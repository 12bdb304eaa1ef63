/*
 * Records, in one feature of an annotation container, which platform font each numbered font
 * description of the legacy standard stands for, and translates between font names and numbers.
 * Update makes or refills that feature from the legacy standard, and AddFontMapping writes an
 * entry across four parallel lists. Lookups go through Find, which checks an entry against the
 * standard and remembers it in cache_; GetYqFontNumber also keeps whole requests in answers_. Code
 * that takes entries away or renames them has to call EmptyCache, as has the undo record. If no
 * entry fits, GetYqFontNumber has the standard generate one or falls back on the default font.
 */
#include "library/QORAnnYqContainer.m/LocalInterfaces/QORDrwMappingTable.h"

#include <cmath>
#include <tuple>
#include <vector>

#include "host/features/feature_types.h"
#include "host/features/number_list.h"
#include "host/features/undo.h"
#include "host/legacy/model.h"
#include "host/standard/fonts.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnInstanciate.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORAnnotationStandardToolbox.h"

QOR_BOA(QORDrwMappingTable, QORIDrwMappingTable)

namespace {

using Keys = QORKeySetDraftCatalog;

constexpr const char* FlagsName = "DrwMTFlags";
constexpr int MaxEntries = 884;      // unless the table is unlimited
constexpr int FirstAddedEntry = 47;  // behind the fonts that every standard has
constexpr int FixedPitch = 3, Proportional = 2;
constexpr int StrokeFont = 0, FontOfFixedRatio = 2;
constexpr double NormalRatio = 1.0, NormalSpacing = 0.2, ByDefault = -2.0;

bool AreNear(double a, double b) { return std::abs(a - b) < 0.0005; }

// In the platform's fonts, -1 for none of them. A name that differs in case alone will do.
int FindFont(const QORUnicodeString& name) {
  int found = -1, likeness = 0;
  for (int i = 0; i < QORFont::sGetFontCount(); ++i) {
    QORUnicodeString candidate, family;
    int type;
    QORFont::sGetFontGeneralInformation(i, candidate, type, family);
    // The strict comparison keeps the first of several equally good fonts, and a result of 0 does
    // not count. Results of 0, 1, 2 and 2 for four fonts give index 2.
    if (const int compared = name.Compare(candidate); compared > likeness) found = i, likeness = compared;
  }
  return found;
}

// The ratio that makes the legacy standard draw a stroke font as wide as it was designed.
double ConvertRatio(const QORUnicodeString& fontName, double ratio) {
  const QORFont* font = QORFont::sGetFont(fontName, 0, true);
  if (!font || AreNear(ratio, NormalRatio)) return ratio;
  // Metrics of 80, 0, 100 and 0 give a width of 80 and a height of 100, so a ratio of 0.8 becomes
  // 1.0. The product is formed first and in double, so the two integers are not divided by each
  // other. A width of 0 gives the normal ratio instead of a division by zero.
  const int width = font->metrics[0] - font->metrics[1], height = font->metrics[2] - font->metrics[3];
  return width == 0 ? NormalRatio : ratio * height / width;
}

// Entries that an undo took away must not be remembered.
class QORDrwMappingTableModif : public QORSpecModification {
  QOR_CLASS(QORDrwMappingTableModif, QORSpecModification, QORImplementation)
 public:
  explicit QORDrwMappingTableModif(QORBaseUnknown* container) : container_(container) {}
  void OnRestore() override {
    const QORBaseUnknown_var container = container_.Get();
    if (auto* table = QORExtensionOf<QORDrwMappingTable>(container)) table->EmptyCache();
  }

 private:
  QORBaseUnknown_WR container_;
};

}  // namespace

// A container whose table of fonts is deleted gets its legacy standard deleted too.
class QOREDrwMappingTableLifeCycleObject : public QORSpecLifeCycleObjectExt {
  QOR_CLASS(QOREDrwMappingTableLifeCycleObject, QORSpecLifeCycleObjectExt, QORInterfaceExtension, "DrwMappingTable")

 public:
  void remove(int forClose) override {
    const QORISpecObject_var feature = GetImpl();
    // The container has to be found before the base class removes the feature, since it is the
    // feature that leads to it. With forClose other than 0, the cache is emptied but the standard
    // stays as it is.
    const QORIAnnotationStandard_var standard = feature ? feature->GetFeatContainer() : QORIContainer_var();
    if (auto* table = QORExtensionOf<QORDrwMappingTable>(standard)) table->EmptyCache();
    if (forClose == 0 && !AnnMissing(standard))
      AnnFails(SUCCEEDED(QORAnnotationStandardToolbox::ResetAnnotationStandard(standard, 0, 0)));
    QORSpecLifeCycleObjectExt::remove(forClose);
  }
};
QOR_BOA(QOREDrwMappingTableLifeCycleObject, LifeCycleObject)

// ---- What is stored

QORISpecAttrAccess_var QORDrwMappingTable::GetMappingFeature() {
  const QORIContainer_var container = GetImpl();
  QORListValQORBaseUnknown_var members;
  if (container) container->ListMembers(QORISpecObject::ClassName(), members);
  for (const QORISpecObject_var member : members)
    if (member && member->GetType() == DfDrwMappingTable) return member;
  return nullptr;
}

const LegacyStandard& QORDrwMappingTable::GetStandard() {
  return *GetTrivexEntity(GetImpl())->AsContainer()->Standard();
}

// An entry is spread over four lists that share their positions, so all four have to grow
// together. The flags are packed into one integer: false and true give 0 + 2 = 2, which
// CopyMappingFeature takes apart with & 1 and & 2. The unnamed argument is ignored.
HRESULT QORDrwMappingTable::AddFontMapping(QORUnicodeString fontName, QORUnicodeString yqFontName, int number, int,
                                           bool flag1, bool flag2) {
  const QORISpecAttrAccess_var feature = GetMappingFeature();
  if (!feature) return E_UNEXPECTED;
  feature->SetString(Keys::GetKeyDrwMappingTableDrwYqFontName(), yqFontName);
  feature->SetInt(Keys::GetKeyDrwMappingTableDrwNumDescrYq(), number);
  feature->SetString(Keys::GetKeyDrwMappingTableDrwDiscFontName(), fontName);
  feature->SetInt(Keys::GetKeyDrwMappingTableDrwFontAttr(), flag1 + 2 * flag2);
  if (QORSpecTransaction* transaction = QORSpecObjServices::GetCurrentTransaction(feature)) {
    const auto record = QORVar<QORSpecModification>::Adopt(new QORDrwMappingTableModif(GetImpl()));
    transaction->Register(record);
  }
  return S_OK;
}

// The feature must exist, as it is used without a test; Update and CopyMappingFeature see to that
// before they call. All four lists go together, or their positions would no longer match.
void QORDrwMappingTable::RemoveEntries() {
  EmptyCache();
  const QORISpecAttrAccess_var feature = GetMappingFeature();
  for (const QORISpecAttrKey_var& list :
       {Keys::GetKeyDrwMappingTableDrwYqFontName(), Keys::GetKeyDrwMappingTableDrwNumDescrYq(),
        Keys::GetKeyDrwMappingTableDrwDiscFontName(), Keys::GetKeyDrwMappingTableDrwFontAttr()})
    feature->Unset(list);
}

HRESULT QORDrwMappingTable::IsUsable() { return !isReset_ && GetMappingFeature() ? S_OK : E_FAIL; }

// S_FALSE reports that the feature was made here and S_OK that it was there already; both pass a
// FAILED test. Without create, a missing feature gives E_FAIL and nothing is made.
HRESULT QORDrwMappingTable::Update(bool create) {
  QORISpecAttrAccess_var feature = GetMappingFeature();
  const bool isNew = !feature;
  if (isNew) {
    if (!create) return E_FAIL;
    feature = QORAnnInstanciate::InstanciateNew(DfDrwMappingTable, GetImpl());
    if (AnnMissing(feature)) return E_UNEXPECTED;
  }
  // The old entries have to go before the present numbers are collected below; otherwise they
  // would count as present and be skipped.
  if (isReset_) RemoveEntries();
  isReset_ = false;

  const LegacyStandard& standard = GetStandard();
  std::vector<bool> isPresent(static_cast<std::size_t>(standard.CountDescriptions(LegacyGraphisms)) + 1);
  // Symbol entries are stored with a negative number, so the absolute value counts. With 60
  // descriptions there are 61 slots, as 0 is no description: -12 marks slot 12, while 75 is passed
  // over.
  for (const double present : QORGetNumbers(feature, Keys::GetKeyDrwMappingTableDrwNumDescrYq()))
    if (const auto number = static_cast<std::size_t>(std::abs(present)); number < isPresent.size())
      isPresent[number] = true;
  for (int number = standard.NextGraphism(0); number != 0; number = standard.NextGraphism(number)) {
    LegacyGraphism graphism;
    if (isPresent[static_cast<std::size_t>(number)] || !standard.ReadGraphism(number, graphism)) continue;
    QORUnicodeString fontName, family;
    int type = StrokeFont;
    QORFont::sGetFontGeneralInformation(graphism.fontIndex, fontName, type, family);
    // The sign marks a symbol font: description 12 goes in as -12, and GetYqFontNumber relies on
    // it to keep symbol requests apart from ordinary ones.
    const bool isSymbol = type == StrokeFont && graphism.GCHASS == LegacyGraphism::FromGTAUHO;
    AddFontMapping(fontName, std::string(graphism.Font, sizeof graphism.Font), isSymbol ? -number : number,
                   graphism.fontIndex, false, false);
  }
  return isNew ? S_FALSE : S_OK;
}

int QORDrwMappingTable::GetFlags() {
  const QORISpecAttrAccess_var feature = GetMappingFeature();
  const QORISpecAttrKey_var key = feature ? feature->GetAttrKey(FlagsName) : QORISpecAttrKey_var();
  return key ? feature->GetInt(key) : 0;
}

void QORDrwMappingTable::SetFlags(int flags) {
  if (flags == GetFlags()) return;
  if (FAILED(IsUsable())) Update(true);
  if (const QORISpecObject_var feature = GetMappingFeature())
    feature->AddAttribute(FlagsName, tk_integer, sp_NEUTRAL)->SetInt(flags);
}

HRESULT QORDrwMappingTable::CopyMappingFeature(const QORIDrwMappingTable_var& target) {
  auto* copy = QORExtensionOf<QORDrwMappingTable>(target);
  const QORISpecAttrAccess_var feature = GetMappingFeature();
  if (AnnMissing(copy) || AnnMissing(feature)) return E_UNEXPECTED;
  // Copying a table onto itself has to stop here, because RemoveEntries below would empty the
  // source.
  if (copy == this) return S_OK;
  if (!copy->GetMappingFeature() && FAILED(copy->Update(true))) return E_UNEXPECTED;
  // A table just made by Update is already filled from the target's own standard; those entries go
  // too, so that only the source's remain.
  copy->RemoveEntries();
  copy->isReset_ = false;
  for (int i = 1; i <= feature->GetListSize(Keys::GetKeyDrwMappingTableDrwNumDescrYq()); ++i) {
    const int flags = feature->GetInt(Keys::GetKeyDrwMappingTableDrwFontAttr(), i);
    copy->AddFontMapping(feature->GetString(Keys::GetKeyDrwMappingTableDrwDiscFontName(), i),
                         feature->GetString(Keys::GetKeyDrwMappingTableDrwYqFontName(), i),
                         feature->GetInt(Keys::GetKeyDrwMappingTableDrwNumDescrYq(), i), -1, flags & 1, flags & 2);
  }
  copy->SetFlags(GetFlags());
  return S_OK;
}

HRESULT QORDrwMappingTable::ChangeComponentState(int from, int to, void* context) {
  if (to == 2) EmptyCache();
  return QORBaseUnknown::ChangeComponentState(from, to, context);
}

// ---- Looking it up

// The first entry that fits and that the standard still has; without one the last that fits.
QORDrwMappingTable::Entry QORDrwMappingTable::Find(const std::function<bool(const Entry&)>& fits) {
  for (const Entry& known : cache_)
    if (fits(known)) return known;
  Entry found;
  const QORISpecAttrAccess_var feature = GetMappingFeature();
  const int count = feature ? feature->GetListSize(Keys::GetKeyDrwMappingTableDrwNumDescrYq()) : 0;
  for (int i = 1; i <= count && found.kind == 0; ++i) {
    Entry entry;
    entry.fontName = feature->GetString(Keys::GetKeyDrwMappingTableDrwDiscFontName(), i);
    entry.yqFontName = feature->GetString(Keys::GetKeyDrwMappingTableDrwYqFontName(), i);
    entry.number = feature->GetInt(Keys::GetKeyDrwMappingTableDrwNumDescrYq(), i);
    LegacyGraphism graphism;
    // An entry keeps kind 0 if the standard has lost its number or now uses it for another font.
    // The predicate in GetYqFontNumber compares the kind and turns such an entry down, whereas
    // those for a number or a name alone may still accept it.
    if (GetStandard().ReadGraphism(std::abs(entry.number), graphism) &&
        entry.yqFontName == std::string(graphism.Font, sizeof graphism.Font)) {
      entry.kind = graphism.GHTFLA == FixedPitch ? FixedPitch : Proportional;
      entry.widthRatio = graphism.WidthRatio();
      entry.spacing = graphism.GSPICA;
    }
    // If entries 3 and 5 fit with kind 0 and entry 7 fits with kind 2, found goes from 3 to 5 to 7
    // and the loop ends. Without entry 7 the result is 5, which stays out of the cache, so the
    // next request checks it against the standard again.
    if (fits(entry)) found = entry;
  }
  if (found.kind != 0) cache_.push_back(found);
  return found;
}

// Tries, in this order, the remembered answers, the stored entries, a new description from the
// standard and finally the default font. Without a name or a table the result is 0. The caller's
// fontName is overwritten when the font list does not know it.
int QORDrwMappingTable::GetYqFontNumber(QORUnicodeString& fontName, int version, int kind, double widthRatio,
                                        double spacing, bool symbol) {
  const Answer asked = {fontName, version >= SincePlainSymbols, kind, widthRatio, spacing, symbol, 0};
  for (const Answer& known : answers_)
    if (known.number &&
        std::tie(known.kind, known.widthRatio, known.spacing, known.isSymbol, known.hasPlainWidths) ==
            std::tie(asked.kind, widthRatio, spacing, symbol, asked.hasPlainWidths) &&
        known.fontName.View() == fontName.View())
      return known.number;
  if (fontName.IsNull() || !GetMappingFeature()) return 0;
  const QORDrwFontList& fonts = *QORDrwFontList::sGetDrwFontList();
  const bool isSymbol = symbol && (fontName == "SYM1.font" || fontName == "SYM2.font");
  if (fonts.Index(fontName) < 0) fontName = fonts.GetDrwDefaultFontName();
  const int type = fonts.Type(fontName);
  if (type != StrokeFont || kind != FixedPitch) kind = Proportional;
  if (type == FontOfFixedRatio || widthRatio <= 0.0) widthRatio = NormalRatio;
  // Symbol fonts skip the conversion from SincePlainSymbols on, so one request can lead to
  // different numbers on either side of that version. That is why answers_ has to compare
  // hasPlainWidths as well.
  if (type == StrokeFont && !(isSymbol && version >= SincePlainSymbols))
    widthRatio = ConvertRatio(fontName, widthRatio);
  if (spacing < -1.0) spacing = NormalSpacing;

  const Entry entry = Find([&](const Entry& candidate) {
    return candidate.fontName == fontName && (isSymbol ? candidate.number < 0 : candidate.number > 0) &&
           candidate.kind == kind && AreNear(candidate.widthRatio, widthRatio) && AreNear(candidate.spacing, spacing);
  });
  // A request whose font was replaced is not remembered: a hit in answers_ returns before fontName
  // is set, so the caller would be left with the unknown name.
  if (entry.number != 0 && entry.kind != 0 && fontName == asked.fontName) {
    answers_.push_back(asked);
    answers_.back().number = std::abs(entry.number);
  }
  if (entry.number != 0) return std::abs(entry.number);

  QORListValQORUnicodeString names;
  GetFontNames(names);
  if (names.Size() < MaxEntries || IsUnlimited()) {
    const QORIAnnotationStandard_var standard = GetImpl();
    char yqFontName[9];
    return standard ? standard->GenerateYqFontName(
                          fontName, kind, AreNear(widthRatio, NormalRatio) ? ByDefault : widthRatio,
                          AreNear(spacing, NormalSpacing) ? ByDefault : spacing, yqFontName, isSymbol)
                    : 0;
  }
  QORUnicodeString substitute = fonts.GetDrwDefaultFontName();
  const bool isSubstitute = fontName == substitute;
  // With a full table the method calls itself once, with the default font and normal values. That
  // call either finds an entry or, as isSubstitute is true there, gets 0 here and returns 1, so
  // the recursion goes no deeper.
  const int number =
      isSubstitute ? 0 : GetYqFontNumber(substitute, version, Proportional, NormalRatio, NormalSpacing, false);
  return number == 0 ? 1 : number;
}

QORUnicodeString QORDrwMappingTable::GetFontNameFromNumber(int number) {
  return Find([number](const Entry& entry) { return std::abs(entry.number) == number; }).fontName;
}

QORUnicodeString QORDrwMappingTable::GetFontNameFromYqName(const char* yqFontName) {
  return Find([name = QORUnicodeString(yqFontName)](const Entry& entry) { return entry.yqFontName == name; }).fontName;
}

int QORDrwMappingTable::GetYqFontNumberFromYqName(char* yqFontName) {
  return Find([name = QORUnicodeString(yqFontName)](const Entry& entry) { return entry.yqFontName == name; }).number;
}

int QORDrwMappingTable::GetFontIndexFromNumber(int number) { return FindFont(GetFontNameFromNumber(number)); }

// ---- Names of fonts

QORISpecAttribute* QORDrwMappingTable::GetYqFontNameList() {
  const QORISpecObject_var feature = GetMappingFeature();
  const QORISpecAttribute_var names = feature ? feature->GetAttribute("DrwYqFontName") : QORISpecAttribute_var();
  // The local variable gives up its reference on return, so the raw pointer needs one of its own,
  // which the caller has to release.
  if (names) names->AddRef();
  return names;
}

HRESULT QORDrwMappingTable::GetFontNames(QORListValQORUnicodeString& names) {
  const QORISpecAttrAccess_var feature = GetMappingFeature();
  if (!feature) return E_UNEXPECTED;
  const QORISpecAttrKey_var list = Keys::GetKeyDrwMappingTableDrwDiscFontName();
  const int count = feature->GetListSize(list);
  if (AnnFails(count > 0, "Empty mapping table")) return E_UNEXPECTED;
  names.RemoveAll();
  for (int i = 1; i <= count; ++i) names.Append(feature->GetString(list, i));
  return S_OK;
}

int QORDrwMappingTable::ListMissingFonts(QORListValQORUnicodeString& missing, QORUnicodeString& substitute) {
  missing.RemoveAll();
  substitute = QORDrwFontList::sGetDrwFontList()->GetDrwDefaultFontShortName();
  QORListValQORUnicodeString names;
  GetFontNames(names);
  for (const QORUnicodeString& name : names)
    if (!name.IsNull() && FindFont(name) < 0 && !missing.Locate(name)) missing.Append(name);
  return missing.Size();
}

HRESULT QORDrwMappingTable::ClearFontName(const QORUnicodeString& fontName) {
  QORListValQORUnicodeString names;
  const QORISpecAttrAccess_var feature = GetMappingFeature();
  if (!feature) return E_FAIL;
  if (FAILED(GetFontNames(names))) return E_UNEXPECTED;
  const int position = names.Locate(fontName, FirstAddedEntry);
  if (position == 0) return E_FAIL;
  EmptyCache();
  // Only the name changes; the entry keeps its place in the other three lists, so the numbers
  // behind it still match their names.
  return feature->SetString(Keys::GetKeyDrwMappingTableDrwDiscFontName(), "", position);
}

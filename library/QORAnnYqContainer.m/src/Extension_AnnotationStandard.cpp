/*
 * Gives access to the legacy standard of a container: its name, parameters, fonts, descriptions
 * and raw data. Most methods start from GetStandard and answer with a failure or an empty result
 * when it gives null. The standard itself lies in the container, while the fonts and the upgraded
 * flag lie in the mapping table on the same object, so copying or resetting a standard takes a
 * separate step for the table. Replacing an existing standard goes through the toolbox, which
 * calls back into InitializeStandard.
 */
#include "library/QORAnnYqContainer.m/LocalInterfaces/Extension_AnnotationStandard.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <random>
#include <string_view>
#include <vector>

#include "host/legacy/model.h"
#include "host/standard/fonts.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqContainer.m/LocalInterfaces/QORDrwMappingTable.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORAnnotationStandardResetModif.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORAnnotationStandardToolbox.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwGraphDescr.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwTolerDescr.h"

QOR_TIE(Extension_AnnotationStandard, QORIAnnotationStandard)

namespace {

constexpr const char* NameOfStandard = "UNMSTD  ";
// Buffers that are read into need one character more, for the null at the end.
constexpr int NameLength = 16;
// The raw data is handed around as two arrays in this order; GetProjectElementData and
// IsSameProjectElement must agree on it.
constexpr int BlocksOfStandard[] = {281, 282};

constexpr int FontNameLength = 8;

// Eight places with 36 characters each give about 2.8 million million names. A name may still come
// twice, so GenerateYqFontName checks it against the table.
std::string DrawFontName() {
  constexpr std::string_view characters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
  static std::mt19937 generator{std::random_device{}()};
  std::uniform_int_distribution<std::size_t> place(0, characters.size() - 1);
  std::string name(FontNameLength, ' ');
  for (char& character : name) character = characters[place(generator)];
  return name;
}

std::string Padded(const QORUnicodeString& name) { return LegacyName(name.ToLatin1().c_str(), NameLength); }

// The comparison is exact, including case, and a null type gives 0 as well.
int KindOf(const char* type) {  // 0: none of the three
  constexpr std::pair<const char*, int> kinds[] = {{"NUMERICAL_DISPLAY", LegacyNumericalDisplays},
                                                   {"TOLERANCE", LegacyTolerances},
                                                   {"CHARACTER_GRAPHISM", LegacyGraphisms}};
  for (const auto& [name, kind] : kinds)
    if (type && !std::strcmp(type, name)) return kind;
  return 0;
}

// The member pointer says which field holds the name by which this type is looked up. It has to be
// set before loading. Null when the load fails, and the half-filled description is freed then.
template <class Description>
std::unique_ptr<Description> Load(const QORUnicodeString& name, QORDrwSTDValue Description::*key) {
  auto description = std::make_unique<Description>();
  (description.get()->*key).SetCharX16(name.ConvertToChar());
  return description->LoadDescriptionFromModel() ? std::move(description) : nullptr;
}

}  // namespace

// Null without an entity or when its GetJele isn't positive; callers have to test for it.
LegacyStandard* Extension_AnnotationStandard::GetStandard() {
  TrivexEntity* entity = GetTrivexEntity(GetImpl());
  if (AnnMissing(entity) || AnnFails(entity->GetJele() > 0)) return nullptr;
  return entity->AsContainer()->Standard();
}

void Extension_AnnotationStandard::SetStandardName(QORUnicodeString name) {
  LegacyStandard* standard = GetStandard();
  name.Strip();  // callers may pad it
  // The legacy standard knows ANSI as ASME; GetStandardName translates it back, so callers meet
  // ANSI only.
  if (standard) standard->Select(Padded(name == "ANSI" ? "ASME" : name).c_str());
}

QORUnicodeString Extension_AnnotationStandard::GetStandardName() {
  LegacyStandard* standard = GetStandard();
  if (!standard) return "";
  // Asking for the name isn't a pure read: where no standard exists yet, ASME is selected.
  if (!standard->Exists()) {
    standard->Select(Padded("ASME").c_str());
    return "ANSI";
  }
  char name[NameLength + 1] = {};
  // Read answers 2 when the value was found, as in the parameter methods below. A standard whose
  // name can't be read counts as ISO.
  if (standard->Read(NameOfStandard, LegacyText16, 1, name) != 2) return "ISO";
  QORUnicodeString stripped = name;
  stripped.Strip();
  return stripped == "ASME" ? "ANSI" : stripped;
}

void Extension_AnnotationStandard::InitializeStandard() {
  LegacyStandard* standard = GetStandard();
  if (!standard) return;
  if (!standard->Exists()) {
    standard->Create();
    return;
  }
  // The call that comes back finds no standard, creates one and returns above, so one reset enters
  // one record. A standard created for the first time enters none here.
  QORAnnotationStandardToolbox::ResetAnnotationStandard(this, 1, 0);  // comes back here to create it
  LegacyContainerModif::Log<QORAnnotationStandardResetModif>(GetImpl(),
                                                             "Warmstart as been desactivated by annotations");
}

// ---- Parameters

HRESULT Extension_AnnotationStandard::GetStandardParameter(const QORDrwYqStdParam& parameter, void* value, int* status,
                                                           int) {
  const LegacyStandard* standard = GetStandard();
  if (!standard || !value) return E_FAIL;
  // The buffer must have room for parameter.Size() bytes, whatever its element says. The status
  // gets the plain answer of Read, also on failure.
  const int read = standard->Read(parameter.name, parameter.type, parameter.count, value);
  if (status) *status = read;
  return read == 2 ? S_OK : E_FAIL;
}

// Reads the whole value, changes the elements that are meant and writes it back whole. S_OK means
// that something was written; S_FALSE stands for an unchanged value as well as for a failure.
HRESULT Extension_AnnotationStandard::SetStandardParameter(const QORDrwYqStdParam& parameter, const void* value, int) {
  LegacyStandard* standard = GetStandard();
  std::vector<char> whole(parameter.Size());
  if (!standard || !value || standard->Read(parameter.name, parameter.type, parameter.count, whole.data()) != 2)
    return S_FALSE;
  const int size = parameter.ElementSize();
  bool isChanged = false;
  for (int i = 0; i < parameter.count; ++i) {
    // For a single element, or one for all, value holds just that element; otherwise it holds all
    // of them. With 8 integers and element 3, the 4 bytes given are compared with bytes 8 to 11 of
    // the whole, and nothing else is touched.
    const char* const given = static_cast<const char*>(value) + (parameter.element < 0 ? i * size : 0);
    char* const present = whole.data() + i * size;
    const bool isMeant = parameter.element <= 0 || parameter.element == i + 1;
    if (!isMeant || std::equal(given, given + size, present)) continue;
    std::copy_n(given, size, present);
    isChanged = true;
  }
  // Equal values are not written, so the standard stays untouched.
  if (!isChanged) return S_FALSE;
  return SUCCEEDED(standard->Write(parameter.name, parameter.type, parameter.count, whole.data())) ? S_OK : S_FALSE;
}

// ---- Fonts

void Extension_AnnotationStandard::UpdateMappingTable() {
  if (const QORIDrwMappingTable_var table = GetImpl()) table->Update(false);
}

// Adds a graphism for a font under a new random name and enters it in the mapping table. The
// buffer yqFontName needs 9 characters: 8 and the null. On failure the result is -1 and the buffer
// is empty.
int Extension_AnnotationStandard::GenerateYqFontName(const QORUnicodeString& fontName, int kind, double widthRatio,
                                                     double spacing, char* yqFontName, bool symbol) {
  yqFontName[0] = 0;
  LegacyStandard* standard = GetStandard();
  auto* table = QORExtensionOf<QORDrwMappingTable>(GetImpl());
  const QORDrwFontList& fonts = *QORDrwFontList::sGetDrwFontList();
  LegacyGraphism graphism;
  graphism.fontIndex = fonts.Index(fontName);
  if (!standard || !table || !table->GetMappingFeature() || graphism.fontIndex < 0) return -1;

  const bool isStroke = fonts.Type(fontName) == 0, isFixedPitch = kind == 3;
  graphism.GHAUCA = 3.5;
  graphism.GLARCA = 3.0;
  // A spacing of -1 or less means that none was given: 0.2 stands in, and Option[1] then follows
  // Option[0].
  graphism.GSPICA = spacing > -1.0 ? spacing : 0.2;
  graphism.GHTFLA = kind;
  graphism.GVALRA = graphism.GTAUHO = 1.0;
  graphism.GCHASS = symbol ? LegacyGraphism::FromGTAUHO : LegacyGraphism::FromGVALRA;
  graphism.Option[0] = isFixedPitch && !symbol ? 'Y' : ' ';
  graphism.Option[1] = spacing > -1.0 ? 'Y' : graphism.Option[0];
  // With a ratio of 0.8, a stroke font that isn't for symbols gets GVALRA 0.8, and GHTFLA 1 unless
  // the pitch is fixed. Other fonts, and symbols, get GTAUHO 0.8 and take the width from there. A
  // ratio of 0 or less leaves both at 1.
  if (widthRatio > 0 && isStroke && !symbol) {
    if (!isFixedPitch) graphism.GHTFLA = 1;
    graphism.GVALRA = widthRatio;
  } else if (widthRatio > 0) {
    graphism.GCHASS = LegacyGraphism::FromGTAUHO;
    graphism.GTAUHO = widthRatio;
  }

  int number = 0;
  // Goes round again with another name when the table already has this one or AddGraphism answers
  // 0.
  while (number == 0) {
    const std::string name = DrawFontName();
    std::strcpy(yqFontName, name.c_str());
    if (table->GetYqFontNumberFromYqName(yqFontName) != 0) continue;
    // Both fields have a fixed length and get no null at the end; copy adds none.
    name.copy(graphism.Font, FontNameLength);
    Padded(name).copy(graphism.Name, NameLength);
    number = standard->AddGraphism(graphism);
  }
  const int style = fonts.Style(fontName);
  // The table marks symbol fonts by a negative number, but the caller gets the positive one.
  table->AddFontMapping(fontName, yqFontName, symbol ? -number : number, graphism.fontIndex, style & 2, style & 1);
  return number;
}

// ---- Descriptions

int Extension_AnnotationStandard::GetNbDescriptions(const char* type) {
  const LegacyStandard* standard = GetStandard();
  const int kind = KindOf(type);
  return standard && kind ? standard->CountDescriptions(kind) : 0;
}

// The result tells whether a search could be made, not whether it found something: that is in
// found, which is 0 after a refused search.
int Extension_AnnotationStandard::FindDescription(const char* type, QORUnicodeString name, int* found) {
  const LegacyStandard* standard = GetStandard();
  const int kind = KindOf(type);
  int position = 0;
  const bool isLookedUp = standard && kind;
  if (isLookedUp) standard->FindDescription(kind, QORDrwSTDValue::ReadText(name), position);
  if (found) *found = position;
  return isLookedUp;
}

int Extension_AnnotationStandard::GetDescriptionName(const char* type, int index, QORUnicodeString* name) {
  const LegacyStandard* standard = GetStandard();
  const int kind = KindOf(type);
  if (!standard || !kind || !name) return 0;
  *name = standard->DescriptionName(kind, index);
  // Full length again, so that GetDescription can use it as a key.
  name->PadRight(NameLength);
  return 1;
}

int Extension_AnnotationStandard::WriteDescription(QORDrwStdDescription* description) {
  if (!description || !GetStandard()) return 0;
  // Neither creating nor loading a description is told the container, so the scope sets it and
  // must outlive the call.
  const LegacyStandardScope scope(GetTrivexEntity(GetImpl())->AsContainer());
  // A description of a type outside the three gives 1, and nothing is written.
  return !KindOf(description->Type()) || description->CreateDescriptionInModel();
}

QORDrwStdDescription* Extension_AnnotationStandard::GetDescription(const char* type, int index) {
  QORUnicodeString name;
  return GetDescriptionName(type, index, &name) ? GetDescriptionFromName(type, name) : nullptr;
}

// The caller owns the description and must delete it. Null for an unknown type or a failed load.
QORDrwStdDescription* Extension_AnnotationStandard::GetDescriptionFromName(const char* type, QORUnicodeString name) {
  if (!GetStandard()) return nullptr;
  const LegacyStandardScope scope(GetTrivexEntity(GetImpl())->AsContainer());
  switch (KindOf(type)) {
    case LegacyNumericalDisplays:
      return Load(name, &QORDrwNumDispDescr::NDName).release();
    case LegacyTolerances:
      return Load(name, &QORDrwTolerDescr::TolName).release();
    case LegacyGraphisms:
      return Load(name, &QORDrwGraphDescr::GNMGRC).release();
    default:
      return nullptr;
  }
}

// ---- The standard as a whole

HRESULT Extension_AnnotationStandard::GetProjectElementData(TrivexEntity* container, double** data1, int* count1,
                                                            double** data2, int* count2) {
  if (!container || !container->AsContainer() || !data1 || !count1 || !data2 || !count2) return E_INVALIDARG;
  const LegacyStandard& standard = *container->AsContainer()->Standard();
  // Save allocates the arrays; the caller has to free them with delete[], as IsSameProjectElement
  // does with its own.
  standard.Save(BlocksOfStandard[0], *data1, *count1);
  standard.Save(BlocksOfStandard[1], *data2, *count2);
  return S_OK;
}

bool Extension_AnnotationStandard::IsSameProjectElement(double* data1, int count1, double* data2, int count2) {
  const LegacyStandard* standard = GetStandard();
  const auto isSame = [&](int block, const double* data, int count) {
    double* own = nullptr;
    int ownCount = 0;
    standard->Save(block, own, ownCount);
    const std::unique_ptr<double[]> owner(own);
    // Compares bytes, not numbers, so 0.0 and -0.0 count as different. Null data never matches.
    return data && count == ownCount && !std::memcmp(data, own, count * sizeof(double));
  };
  // The lambda uses the standard without a test, so this order has to stay. The second block is
  // saved only if the first agrees.
  return standard && standard->Exists() && isSame(BlocksOfStandard[0], data1, count1) &&
         isSame(BlocksOfStandard[1], data2, count2);
}

HRESULT Extension_AnnotationStandard::CopyProjectElement(double* data1, int count1, double* data2, int count2) {
  LegacyStandard* standard = GetStandard();
  return standard ? standard->Load(data1, count1, data2, count2) : E_FAIL;
}

HRESULT Extension_AnnotationStandard::CopyStandard(QORIAnnotationStandard* target, QORBaseUnknown* element) {
  auto* table = QORExtensionOf<QORDrwMappingTable>(GetImpl());
  // The steps run from left to right and stop at the first failure. The fonts need their own copy,
  // since CopyAnnotationStandard leaves them out.
  if (AnnMissing(element) || AnnMissing(table) ||
      AnnFails(SUCCEEDED(QORAnnotationStandardToolbox::CopyAnnotationStandard(this, target)),
               "CopyAnnotationStandard FAILED") ||
      AnnFails(SUCCEEDED(table->CopyMappingFeature(target)), "CopyMappingFeature FAILED"))
    return E_UNEXPECTED;
  return QORAnnotationStandardToolbox::UpgradeYqAnnotationStandard(element);
}

bool Extension_AnnotationStandard::IsUpgraded() {
  auto* table = QORExtensionOf<QORDrwMappingTable>(GetImpl());
  // The flag is kept with the table of fonts; without a table the standard counts as not upgraded.
  return table && table->IsUpgraded();
}

void Extension_AnnotationStandard::SetUpgraded() {
  if (auto* table = QORExtensionOf<QORDrwMappingTable>(GetImpl())) table->SetUpgraded();
}

/*
 * Finds the styles of a standard, hands them out as shared objects and keeps track of the default
 * style for each family. Every operation first passes GetStandard, which yields nothing for a
 * standard too old to have styles. Existence is checked through the parameter cache nodes_, while
 * styles_ keeps the objects already made and chosen_ the defaults set by callers. Filters are
 * lists of style names that the standard itself holds. Chosen defaults live in memory only and are
 * lost on ResetStyles.
 */
#include "library/QORAnnYqStd.m/LocalInterfaces/QORDftStyleManager.h"

#include "host/drawing/toolboxes.h"
#include "host/standard/services.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/QORDftStyle.h"

QOR_TIE(QORDftStyleManager, QORIDftStyleManager)

namespace {

constexpr int FirstVersionWithStyles = 30;
constexpr const char* DefaultName = "Default";

QORUnicodeString TextOf(const char16_t* text) { return text ? QORUnicodeString(text) : QORUnicodeString(); }
// Used for both maps. Without a name the key is the family alone, which in chosen_ is the default
// that applies without a filter; family A with filter B gives "A.B".
QORUnicodeString KeyOf(const QORUnicodeString& family, const QORUnicodeString& name) {
  return name.IsNull() ? family : family + "." + name;
}

}  // namespace

// Version 29 gives an empty result and version 30 the standard, so callers need only test for
// null.
QORIDftStandard_var QORDftStyleManager::GetStandard() {
  const QORIDftStandard_var standard = GetImpl();
  return !AnnMissing(standard) && standard->GetVersion() >= FirstVersionWithStyles ? standard : QORIDftStandard_var();
}

// An unsupported standard is a valid answer: the flag is 0 and the result still S_OK.
HRESULT QORDftStyleManager::IsStyleSupported(int* supported) {
  if (!supported) return E_INVALIDARG;
  *supported = GetStandard() ? 1 : 0;
  return S_OK;
}

bool QORDftStyleManager::Exists(const QORUnicodeString& name, const QORUnicodeString& family) {
  if (name.IsNull() || family.IsNull() || !GetStandard()) return false;
  const std::string path = std::string(QORDftStdPersistence::QORDftStdNodeStyles) + "." + family.ConvertToChar() + "." +
                           name.ConvertToChar();
  return nodes_.Find(path.c_str()) != nullptr;
}

// The list is empty for no filter, an unknown filter and a filter without texts alike. GetStyles
// takes that as no restriction, whereas SetDefaultStyle refuses an unknown filter.
QORListValQORUnicodeString QORDftStyleManager::ReadFilter(const QORUnicodeString& filter) {
  QORListValQORUnicodeString names;
  const QORIDftStandard_var standard = GetStandard();
  QORDftStdParameter texts(standard, "StyleFilters." + filter);
  QORUnicodeString name;
  if (standard && !filter.IsNull() && texts.Resolve())
    for (int i = 1; i <= texts.GetCount(); ++i)
      if (SUCCEEDED(texts.GetStringValue(i, name))) names.Append(name);
  return names;
}

// ---- Styles

HRESULT QORDftStyleManager::GetStyle(const char16_t* name, const char16_t* family, QORIDftStyle** style) {
  if (!name || !family || !style) return E_INVALIDARG;
  *style = nullptr;
  // Comes before the map access, because the brackets below insert an entry and would leave empty
  // ones for styles that do not exist.
  if (!Exists(name, family)) return E_FAIL;
  QORIDftStyle_var& known = styles_[KeyOf(family, name)];
  // One object is made for each style and shared by later calls. The map keeps its own reference,
  // and the caller gets another.
  if (!known) known = QORIDftStyle_var::Adopt(new QORDftStyle(GetStandard(), name, family));
  *style = known;
  (*style)->AddRef();
  return S_OK;
}

// A null or empty family means all families. When nothing matches, the result is S_OK with a null
// list, so callers must test the pointer as well.
HRESULT QORDftStyleManager::GetStyles(const char16_t* family, QORIUnknownList** styles, const char16_t* filter) {
  if (!styles) return E_INVALIDARG;
  *styles = nullptr;
  const QORIDftStandard_var standard = GetStandard();
  if (!standard) return E_FAIL;
  const QORDftStdParameter content(standard, "");
  QORListValQORUnicodeString families;
  if (TextOf(family).IsNull())
    content.ListStyles("", families);
  else
    families.Append(family);
  const QORListValQORUnicodeString allowed = ReadFilter(TextOf(filter));

  auto list = QORVar<QORIUnknownListImpl>::Adopt(new QORIUnknownListImpl);
  int count = 0;
  for (const QORUnicodeString& each : families) {
    QORListValQORUnicodeString names;
    content.ListStyles(each, names);
    for (const QORUnicodeString& name : names) {
      if (allowed.Size() && !allowed.Locate(name)) continue;
      QORIDftStyle_var style;
      const HRESULT result = GetStyle(name.View().data(), each.View().data(), style.Receive());
      // One style that cannot be made ends the whole call; the list built so far is released and
      // the caller's pointer stays null.
      if (FAILED(result)) return result;
      list->Add(count++, style);
    }
  }
  if (!count) return S_OK;
  *styles = list;
  (*styles)->AddRef();
  return S_OK;
}

// The caller owns both the array and each text in it. A standard without families gives E_FAIL,
// not an empty array.
HRESULT QORDftStyleManager::GetStyleFamilies(char16_t*** families, int* count) {
  if (!families || !count) return E_INVALIDARG;
  *families = nullptr;
  *count = 0;
  QORListValQORUnicodeString names;
  const QORIDftStandard_var standard = GetStandard();
  if (!standard || FAILED(QORDftStdParameter(standard, "").ListStyles("", names)) || !names.Size()) return E_FAIL;
  *families = new char16_t*[names.Size()];
  for (const QORUnicodeString& name : names) (*families)[(*count)++] = QORDftStandardToolbox::AllocateWChar(name);
  return S_OK;
}

// The maps are emptied even if the standard has no styles. Styles already handed out live on
// through their callers' references.
HRESULT QORDftStyleManager::ResetStyles() {
  styles_.clear();
  chosen_.clear();
  return GetStandard() ? S_OK : E_FAIL;
}

// ---- Defaults

QORUnicodeString QORDftStyleManager::FindDefault(const QORUnicodeString& family) {
  if (Exists(DefaultName, family)) return DefaultName;
  QORListValQORUnicodeString names;
  QORDftStdParameter(GetStandard(), "").ListStyles(family, names);
  // This list counts from 1, so this is the first style of the family. A family without styles
  // yields an empty name.
  return names.Size() ? names[1] : QORUnicodeString();
}

// Searches from the most specific to the most general: the default chosen for family and filter,
// the first existing style of the filter, the default chosen for the family, then FindDefault. If
// the filter names B and C and only C exists, C is found. A filter that yields nothing does not
// fail the call, so the result may be a style outside it.
HRESULT QORDftStyleManager::GetDefaultStyle(const char16_t* family, char16_t** name, const char16_t* filter) {
  if (!GetStandard()) return E_FAIL;
  if (!family || !name) return E_INVALIDARG;
  if (TextOf(family).IsNull()) return E_FAIL;
  QORUnicodeString found;
  const auto chosen = [&](const QORUnicodeString& key) {
    // Looks up with find, since the brackets would add an empty entry for each family asked about.
    const auto place = chosen_.find(key);
    return place == chosen_.end() ? QORUnicodeString() : place->second;
  };
  if (const QORUnicodeString filterName = TextOf(filter); !filterName.IsNull()) {
    found = chosen(KeyOf(family, filterName));
    const QORListValQORUnicodeString allowed = ReadFilter(filterName);
    for (int i = 1; i <= allowed.Size() && found.IsNull(); ++i)
      if (Exists(allowed[i], family)) found = allowed[i];
  }
  if (found.IsNull()) found = chosen(family);
  if (found.IsNull()) found = FindDefault(family);
  if (found.IsNull()) return E_FAIL;
  *name = QORDftStandardToolbox::AllocateWChar(found);
  return S_OK;
}

// The style must exist and, if a filter is given, be named in it. A filter that cannot be read
// gives an empty list, so it refuses every style. The choice is kept for that filter alone and
// leaves the family's general default as it is.
HRESULT QORDftStyleManager::SetDefaultStyle(const char16_t* family, const char16_t* name, const char16_t* filter) {
  if (!GetStandard()) return E_FAIL;
  if (!family || !name) return E_INVALIDARG;
  const QORUnicodeString filterName = TextOf(filter);
  if (!Exists(name, family) || (!filterName.IsNull() && !ReadFilter(filterName).Locate(name))) return E_FAIL;
  chosen_[KeyOf(family, filterName)] = name;
  return S_OK;
}

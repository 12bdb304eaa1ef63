/*
 * Supplies the current version numbers of annotations and stores or reads the version kept on an
 * object. A dimension keeps it in its style; other objects use the "Version" attribute if they
 * have one, or else the "SoftConfig" property. Reading and writing try these places in the same
 * order, which has to stay so for a written version to be found again.
 */
#include <cstdio>

#include "host/features/early_spec.h"
#include "host/features/feature_types.h"
#include "host/runtime/system.h"
#include "host/runtime/value.h"
#include "interfaces/dimension.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotVersioningToolbox.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

constexpr const char* VersionAttribute = "Version";
constexpr const char* VersionProperty = "SoftConfig";

// The version that developers force by an environment variable, if it lies in the range; else the current one.
int GetVersion(int current, const char* variable, int lowest, int highest) {
  QORUnicodeString text;
  int forced;
  const bool isForced = QORDevelopmentStage(0) && QORGetEnv(variable, &text) &&
                        std::sscanf(text.ConvertToChar(), "%d", &forced) == 1 && forced >= lowest && forced <= highest;
  return isForced ? forced : current;
}

}  // namespace

int QORDrwAnnComponentServices::GetCurrentAnnVersion() {
  // Being static, the version is settled at the first call, and a later change of the variable has
  // no effect.
  static const int version = GetVersion(AnnCurrentVersion, "DM_Force_Annot_Version", 50001, 64999);
  return version;
}

HRESULT QORDrwAnnComponentServices::GetVersionNumber(QORBaseUnknown* object, int& version) {
  // An object without a stored version yields 0 together with S_OK, so callers have to tell 0 from
  // a real version.
  version = 0;
  if (const QORIDrwDimDimensionMdl_var dimension = object) {
    version = dimension->GetStyleVersion();
    return S_OK;
  }
  const QORISpecAttrAccess_var access = object;
  if (AnnMissing(access)) return E_UNEXPECTED;
  if (const QORISpecAttrKey_var key = access->GetAttrKey(VersionAttribute)) {
    version = access->GetInt(key);
    return S_OK;
  }
  const QORIProperty_var properties = object;
  if (AnnMissing(properties)) return E_UNEXPECTED;
  CORBAAny value;
  unsigned stored = 0;
  if (SUCCEEDED(properties->GetProperty(VersionProperty, value)) && value.Get(stored))
    version = static_cast<int>(stored);
  return S_OK;
}

HRESULT QORDrwAnnComponentServices::SetVersionNumber(QORBaseUnknown* object, int version) {
  // When a version is forced, that one is accepted here, and AnnCurrentVersion is refused if it
  // differs.
  if (AnnFails(version == AnnOldestStoredVersion || version == GetCurrentAnnVersion())) return E_UNEXPECTED;
  if (const QORIDrwDimDimension_var dimension = object) {
    const QORIEarlySpec_var early = QORDrwDimServices::GetDimensionEarly(dimension);
    if (AnnMissing(early)) return E_UNEXPECTED;
    // The version belongs to the style facet, so the facet is selected before the value is
    // written, and a failure stops the write.
    const HRESULT result = early->SelectFacet("DimStyle");
    return FAILED(result) ? result : early->SetInt(version, 1);
  }
  const QORISpecAttrAccess_var access = object;
  if (AnnMissing(access)) return E_UNEXPECTED;
  if (const QORISpecAttrKey_var key = access->GetAttrKey(VersionAttribute)) return access->SetInt(key, version);
  const QORIProperty_var properties = object;
  if (AnnMissing(properties)) return E_UNEXPECTED;
  CORBAAny value;
  // Stored as unsigned because GetVersionNumber extracts an unsigned; the two types must match.
  value.Set(static_cast<unsigned>(version));
  return properties->SetProperty(VersionProperty, value);
}

HRESULT QORDrwAnnComponentServices::SetCurrentVersionNumber(QORBaseUnknown* object) {
  return SetVersionNumber(object, GetCurrentAnnVersion());
}

HRESULT QORDrwAnnotVersioningToolbox::GetCurrentAnnotVersion(int& version) {
  // A forced 7 is taken, but 100 lies outside the range and gives 29.
  static const int current = GetVersion(29, "DM_Force_Text_Version", 1, 99);
  version = current;
  return S_OK;
}

HRESULT QORDrwAnnotVersioningToolbox::GetCurrentAssocVersion(int& version) {
  version = 20;
  return S_OK;
}

unsigned char QORDrwAnnotVersioningToolbox::IsMarkedForTTCLinking(QORBaseUnknown* object) {
  const QORIProperty_var properties = object;
  CORBAAny value;
  unsigned short mark = 0;
  // A missing property, a failed read or a value of another type all count as not marked.
  return !AnnMissing(properties) && SUCCEEDED(properties->GetProperty("TTCLinkingByPass", value)) && value.Get(mark) &&
         mark != 0;
}

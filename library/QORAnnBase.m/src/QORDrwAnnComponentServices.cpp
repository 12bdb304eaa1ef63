/*
 * Settles the annotation version for the running process and cuts the link of an annotation to its
 * Yq object.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"

#include <cstdio>

#include "host/features/feature_types.h"
#include "host/runtime/system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

namespace {

// The version that developers force by an environment variable, if it lies in the range; else the current one.
int GetVersion(int current, const char* variable, int lowest, int highest) {
  QORUnicodeString text;
  int forced;
  // The order matters: the variable is read only in development, and forced has no value until
  // sscanf has converted a number. Text such as "abc" or a number out of range gives the current
  // version.
  const bool isForced = QORDevelopmentStage(0) && QORGetEnv(variable, &text) &&
                        std::sscanf(text.ConvertToChar(), "%d", &forced) == 1 && forced >= lowest && forced <= highest;
  return isForced ? forced : current;
}

}  // namespace

int QORDrwAnnComponentServices::GetCurrentAnnVersion() {
  // Worked out on the first call, so later changes of the variable have no effect in this process.
  static const int version = GetVersion(64270, "DM_Force_Annot_Version", 50001, 64999);
  return version;
}

HRESULT QORDrwAnnComponentServices::UnsetLinkToYqObject(QORIDrwAnnotationComponent_var component) {
  const QORISpecAttrAccess_var access = component;
  if (AnnMissing(access)) return E_UNEXPECTED;
  const QORISpecAttrKey_var link = QORKeySetDraftCatalog::GetKeyDrwAnnotationComponentJeleYqElt(access);
  if (!link || !access->IsValued(link)) return S_FALSE;
  return access->Unset(link);
}

// What dimensions of threads show: the name of the thread in place of its diameter, or its description in front of it.
#include "host/drawing/constraints.h"
#include "host/part/tech_results.h"
#include "interfaces/public.h"
#include "interfaces/standard.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

// The feature itself, the only member of a user feature, or what a pattern repeats.
QORIPrtThreadStandard_var GetThreadStandard(const QORBaseUnknown_var& feature) {
  // Tried in order from the plainest form to the pattern. A null feature fails each conversion and
  // ends with null, which also ends the recursion.
  if (const QORIPrtThreadStandard_var thread = feature) return thread;
  if (const QORIUdfFeature_var group = feature) {
    QORListValQORBaseUnknown_var members;
    group->ListMembers(members);
    // With several members it would be unclear which thread is meant. The single member has to be
    // a thread itself; a group or pattern inside is not followed.
    return members.Size() == 1 ? QORIPrtThreadStandard_var(members[1]) : QORIPrtThreadStandard_var();
  }
  const QORIPrtPattern_var pattern = feature;
  // Asks again for what is repeated, so a pattern of a user feature that holds one thread is found
  // too.
  return pattern ? GetThreadStandard(pattern->GetPatterned()) : QORIPrtThreadStandard_var();
}

// Whether the constraint measures the diameter that the thread is named after.
bool IsMeasured(const QORBaseUnknown_var& feature, const QORIDimCst_var& constraint) {
  // A technological result counts as measured without a look at the constraint. Other threads have
  // to share their parameter with it, so another diameter of the same feature keeps its own text.
  if (QORIPrtTechResThread_var(feature)) return true;
  const QORIPrtThreadStandard_var thread = GetThreadStandard(feature);
  const QORBaseUnknown_var parameter = thread ? thread->GetParameter() : QORBaseUnknown_var();
  return constraint && parameter && constraint->GetMeasuredObject() == parameter;
}

constexpr int prefix = 1, suffix = 2;  // of a value's text

}  // namespace

HRESULT QORDrwDimServices::GetThreadKeyOrDescriptionFrom3DSpec(const QORISpecObject_var& feature,
                                                               QORUnicodeString& description, QORUnicodeString& key,
                                                               unsigned char& hasKey) {
  if (AnnMissing(feature)) return E_UNEXPECTED;
  // Handled first, since such a result brings its own flag for the key. For other threads, the key
  // counts as present if it can be read.
  if (const QORIPrtTechResThread_var result = feature) {
    result->GetKeyFlag(hasKey);
    result->GetKeyText(key);
    result->GetDescription(description);
    return S_OK;
  }
  const QORIPrtThreadStandard_var thread = GetThreadStandard(feature);
  // Leaves all outputs as they were, so callers should set them to start values.
  if (!thread || thread->GetDefinitionFlag() == 0) return E_FAIL;
  hasKey = SUCCEEDED(thread->GetKeyText(key));
  description = thread->GetDescription();
  return S_OK;
}

HRESULT QORDrwDimServices::AdjustDim(const QORBaseUnknown_var& feature, const QORIDrwDimDimension_var& dimension,
                                     QORDrwDimType type, const QORIDimCst_var& constraint) {
  // Other types are left alone, and that counts as success.
  if (type != DrwDimDiameter && type != DrwDimDiameterCylinder) return S_OK;
  if (!feature) return E_FAIL;
  const QORIDrwDimDimensionMdl_var model = dimension;
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  if (AnnMissing(model) || AnnMissing(value)) return E_UNEXPECTED;
  QORUnicodeString description, key;
  unsigned char hasKey = 0;
  // The order matters: IsMeasured is asked only once a thread has been found.
  const bool isThread = SUCCEEDED(GetThreadKeyOrDescriptionFrom3DSpec(feature, description, key, hasKey)) &&
                        IsMeasured(feature, constraint);
  if (model->GetStyleVersion() >= SinceThreadTexts) {
    // Where the thread was taken away, the dimension says its value again.
    model->SetStringValue(isThread && hasKey ? key : "");
    // Also returned after the text was set, so a caller cannot take it to mean that the dimension
    // is unchanged.
    return E_FAIL;
  }
  if (!isThread) return E_FAIL;
  const QORIDrwDimFakeComponent_var fake = value->GetFakeComponent();
  const QORIDrwDimValueComponent_var main = value->GetMainValueComponent(), dual = value->GetDualValueComponent();
  const QORIDrwDimText_var text = main ? main->GetText() : QORIDrwDimText_var();
  const QORIDrwDimText_var dualText = dual ? dual->GetText() : QORIDrwDimText_var();
  // The dual value may be missing, but the main text may not.
  if (AnnMissing(fake) || AnnMissing(text)) return E_UNEXPECTED;
  if (hasKey) {
    // Cleared first, or a prefix from before would stand in front of the name of the thread.
    text->SetPSTexts("", "");
    fake->SetFakeMode(DimFakeText);
    fake->SetFakeMainValue(key);
    return S_OK;
  }
  // The dimension may have shown a key until now; its real value has to come back before a prefix
  // makes sense.
  fake->SetFakeMode(DimNotFake);
  // Done before the fallback below, so with an empty description the dual value gets an empty
  // prefix and only the main value gets the one from the standard.
  if (dualText) dualText->SetPSText(description, prefix);
  if (description == "") {
    // Stands if there is no standard, or if the standard does not fill in a prefix.
    description = "<DIAMETER>";
    if (const QORIDftStandard_var standard = QORTextBasicServices::GetStandard(dimension))
      standard->GetStringValue("Styles.DiameterDimension.Default.AssociatedTexts.MainValue.Prefix", 1, description);
  }
  text->SetPSText(description, prefix);
  return S_OK;
}

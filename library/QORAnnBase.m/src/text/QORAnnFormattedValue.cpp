/*
 * Keeps a number and a link to its format as attributes of the extended feature. The extension has
 * no data members: each accessor asks its own object for the attribute access and goes through a
 * catalog key. Writing the number as text is not done here, and the second extension answers each
 * of its methods with E_NOTIMPL.
 */
#include "host/features/feature_types.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// A number together with the format that it is written in.
class QOREAnnFormattedValue : public QORImplements<QORIAnnFormattedValue> {
  QOR_CLASS(QOREAnnFormattedValue, QORIAnnFormattedValue, QORInterfaceExtension, "AnnFormattedValue")

 public:
  HRESULT SetValue(double value) override;
  HRESULT GetValue(double& value) override;
  HRESULT SetFormat(const QORBaseUnknown_var& format) override;
  HRESULT GetFormat(QORBaseUnknown_var& format) override;
  HRESULT GetFormattedText(QORUnicodeString& text) override;
};
QOR_BOA(QOREAnnFormattedValue, QORIAnnFormattedValue)

namespace {

// Reports the call as well as failing it, so that a use of these methods gets noticed.
HRESULT NotImplemented() {
  AnnReport("Not yet implemented");
  return E_NOTIMPL;
}

}  // namespace

class QOREDrwAnnCompFormattedValues : public QORImplements<QORIAnnComponentFormattedValues> {
  QOR_CLASS(QOREDrwAnnCompFormattedValues, QORIAnnComponentFormattedValues, QORInterfaceExtension,
            "DrwAnnotationComponent")

 public:
  HRESULT Reserved1() override { return NotImplemented(); }
  HRESULT Reserved2() override { return NotImplemented(); }
  HRESULT Reserved3() override { return NotImplemented(); }
  HRESULT Reserved4() override { return NotImplemented(); }
  HRESULT Reserved5() override { return NotImplemented(); }
  HRESULT Reserved6() override { return NotImplemented(); }
};
QOR_BOA(QOREDrwAnnCompFormattedValues, QORIAnnComponentFormattedValues)

HRESULT QOREAnnFormattedValue::SetValue(double value) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  return access->SetDouble(QORKeySetDraftCatalog::GetKeyAnnFormattedValueValue(), value);
}

HRESULT QOREAnnFormattedValue::GetValue(double& value) {
  // Cleared first, so that a caller who ignores the result reads 0 and not an old value.
  value = 0;
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  value = access->GetDouble(QORKeySetDraftCatalog::GetKeyAnnFormattedValueValue());
  return S_OK;
}

HRESULT QOREAnnFormattedValue::SetFormat(const QORBaseUnknown_var& format) {
  // The argument has to be a dimension format and also a feature, because the link is stored as a
  // feature.
  const QORIDrwDimFormat_var asFormat = format;
  if (AnnMissing(asFormat)) return E_INVALIDARG;
  const QORISpecObject_var feature = format, own = GetImpl();
  if (AnnMissing(feature)) return E_INVALIDARG;
  // A missing father of the format is the caller's mistake and gives E_INVALIDARG; a missing
  // father of this value is a broken state of its own and gives E_UNEXPECTED.
  const QORISpecObject_var father = feature->GetFather(), ownFather = own->GetFather();
  if (AnnMissing(father)) return E_INVALIDARG;
  if (AnnMissing(ownFather)) return E_UNEXPECTED;
  // Value and format must be siblings; a format from under another father is refused and the old
  // link stays.
  if (AnnFails(father == ownFather, "Formatted value and Format must have the same father")) return E_INVALIDARG;
  return QORISpecAttrAccess_var(own)->SetSpecObject(QORKeySetDraftCatalog::GetKeyAnnFormattedValueFormat(), feature);
}

HRESULT QOREAnnFormattedValue::GetFormat(QORBaseUnknown_var& format) {
  format = nullptr;
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  format = access->GetSpecObject(QORKeySetDraftCatalog::GetKeyAnnFormattedValueFormat());
  // A value that has no format yet gives E_FAIL with a null format, so callers must expect this
  // failure on a new value.
  return format ? S_OK : E_FAIL;
}

HRESULT QOREAnnFormattedValue::GetFormattedText(QORUnicodeString& text) {
  // Emptied although the call fails, so no earlier text is taken for the answer.
  text = "";
  return NotImplemented();
}

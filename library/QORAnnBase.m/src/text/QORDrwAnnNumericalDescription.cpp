/*
 * Writes numbers as text in a display that is looked up by name in the annotation standard of a
 * container. The function at the end finds the standard and the display and wraps them in a
 * description object; GetValueText then passes each number to the legacy writer that the object
 * holds.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnNumericalDescription.h"

#include "host/features/document.h"
#include "host/legacy/numbers.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"

class QORDrwAnnNumericalDescription : public QORImplements<QORIAnnNumericalDescription> {
  QOR_CLASS(QORDrwAnnNumericalDescription, QORIAnnNumericalDescription, QORImplementation)

 public:
  // The rounding is chosen once, here. The configuration itself is not kept, so a later change to
  // it doesn't reach an existing description.
  QORDrwAnnNumericalDescription(const LegacyNumericalDisplay& display, const QORAnnConfiguration& configuration)
      : writer_(display,
                configuration.IsEffective(SinceRoundedHalves) ? LegacyRounding::HalvesUp : LegacyRounding::AsStored) {}

  QORUnicodeString GetValueText(double value, double precision, int displayFactor) override {
    // Both checks only report. The text is returned in any case and may be empty, so callers must
    // allow for that.
    AnnFails(writer_.KnowsUnit(), "Format unit and type are incoherents.");
    const QORUnicodeString text = writer_.Write(value, precision, displayFactor);
    AnnFails(text.GetLength() > 0, "The format can't write this value.");
    return text;
  }

 private:
  LegacyNumberWriter writer_;
};
QOR_BOA(QORDrwAnnNumericalDescription, QORIAnnNumericalDescription)

HRESULT getAnnNumericalDecription(QORIContainer* container, const QORUnicodeString& name,
                                  const QORAnnConfiguration& configuration,
                                  QORIAnnNumericalDescription_var& description) {
  description = nullptr;
  const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(container);
  // No standard gives E_UNEXPECTED, an unknown name E_FAIL; description is null after both.
  if (!standard) return E_UNEXPECTED;
  const auto found = QORDrwNumDispDescr::Find(standard, name);
  if (!found) return E_FAIL;
  description =
      QORIAnnNumericalDescription_var::Adopt(new QORDrwAnnNumericalDescription(found->AsLegacy(), configuration));
  return S_OK;
}

// What copies of dimensions keep of their styles, and whether the standard that they land in has them.
#include "interfaces/annotation.h"
#include "interfaces/legacy.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/DimValueLayout.h"

namespace {
constexpr char FromAnnotationView[] = "AnnotFromQVDView";
}

// A given standard takes the place of the object's own. An object that is no dimension has nothing
// to check and passes with S_OK; a null one gives E_UNEXPECTED. The first shown style that the
// standard lacks ends the check with E_FAIL.
HRESULT QORDrwDimCCPServices::CheckStylesInStandard(const QORBaseUnknown_var& object, QORIAnnotationStandard* given) {
  if (AnnMissing(object)) return E_UNEXPECTED;
  const QORIDrwDimDimension_var dimension = object;
  if (!dimension) return S_OK;
  const QORIDrwDimValue_var value = dimension->GetValue();
  const QORIAnnotationStandard_var standard = given ? QORIAnnotationStandard_var(given) : GetLegacyStandardOf(object);
  if (AnnMissing(value) || AnnMissing(standard)) return E_UNEXPECTED;
  const LegacyStandard* const descriptions = GetLegacyStandard(standard);
  if (AnnMissing(descriptions)) return E_UNEXPECTED;
  const bool isDual = value->GetDualValueDisplay();
  for (const auto& [facet, description, isOfDualValue] : DimValueDescriptions) {
    const DimSlots slots(value, facet);
    // Rows of the dual value count only while it is displayed, so a hidden dual value with an
    // unknown style doesn't fail the check.
    const bool isShown = isDual || !isOfDualValue;
    if (isShown && description.IsNamed(slots) && !description.FindPosition(slots, *descriptions)) return E_FAIL;
  }
  return S_OK;
}

// The main value is copied in any case, the dual one only if both dimensions display it. Whether
// there is a second format to copy depends on the target's type, not the source's.
void QORDrwDimCCPServices::CopyValueStyles(const QORIDrwDimDimension_var& source,
                                           const QORIDrwDimDimension_var& target) {
  if (!source || !target) return;
  const QORIDrwDimValue_var from = source->GetValue(), to = target->GetValue();
  if (AnnMissing(from) || AnnMissing(to)) return;
  const bool isChamfer = target->GetDimensionType() == DrwDimChamfer;
  CopyComponentStyles(from->GetMainValueComponent(), to->GetMainValueComponent(), isChamfer);
  if (from->GetDualValueDisplay() && to->GetDualValueDisplay())
    CopyComponentStyles(from->GetDualValueComponent(), to->GetDualValueComponent(), isChamfer);
}

void QORDrwDimCCPServices::CopyComponentStyles(const QORIDrwDimValueComponent_var& source,
                                               const QORIDrwDimValueComponent_var& target, bool isChamfer) {
  if (!source || !target) return;
  const QORIDrwDimTolerance_var fromTolerance = source->GetTolerance(), toTolerance = target->GetTolerance();
  if (AnnMissing(fromTolerance) || AnnMissing(toTolerance)) return;
  QORUnicodeString name;
  // An empty name isn't copied: the target then keeps the tolerance that it has.
  if (fromTolerance->GetToleranceName(name) && !name.IsNull()) toTolerance->SetToleranceName(name);
  // A chamfer has its formats 2 and 1 copied, in that order; other dimensions only format 1. A
  // format missing on either side ends the copying there, and what was set before stays.
  for (int kind = isChamfer ? 2 : 1; kind >= 1; --kind) {
    const QORIDrwDimFormat_var from = source->GetFormat(kind), to = target->GetFormat(kind);
    if (AnnMissing(from) || AnnMissing(to)) return;
    if (from->GetLabel(name) && !name.IsNull()) to->SetLabel(name);
  }
}

// A null object, or one whose owner can't be read, counts as not coming from that view.
bool QORDrwDimCCPServices::IsAnnotFromQVDView(const QORIOwner_var& object) {
  QORUnicodeString owner;
  return !AnnMissing(object) && SUCCEEDED(object->GetOwner(owner)) && owner == FromAnnotationView;
}
void QORDrwDimCCPServices::SetAnnotFromQVDView(const QORIOwner_var& object) {
  if (!AnnMissing(object)) object->SetOwner(QORUnicodeString(FromAnnotationView));
}

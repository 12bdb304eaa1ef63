/*
 * Finds the standards that apply to an element or a drawing and reads single settings from them.
 * There are two routes: GetStandard asks the element itself and serves the lookups of annotation
 * data, datum mode and frames, while GetYqAnnStandard goes by way of the feature's container.
 * Where nothing is found, the answer is null, a default or E_FAIL.
 */
#include "host/drawing/drawing.h"
#include "host/features/copy_paste.h"
#include "host/features/spec_object.h"
#include "interfaces/legacy.h"
#include "interfaces/public.h"
#include "interfaces/standard.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/StandardFrames.h"

QORIDftStandard_var QORTextBasicServices::GetStandard(const QORBaseUnknown_var& element) {
  const QORIDftElementWithStandard_var owner = element;
  QORIDftStandard_var standard;
  // The result isn't looked at: if no standard is received, the pointer stays null, and that is
  // what callers test.
  if (owner) owner->GetStandard(standard.Receive());
  return standard;
}

QORIDftAnnDataFromStd_var QORTextBasicServices::GetAnnStandard(IUnknown* element) {
  const QORIDftStandard_var standard = GetStandard(element);
  if (AnnMissing(standard)) return nullptr;
  return standard;
}

QORIAnnotationStandard_var QORTextBasicServices::GetYqAnnStandard(IUnknown* element) {
  const QORISpecObject_var feature = element;
  if (AnnMissing(feature)) return nullptr;
  return GetYqStandardOf(feature->GetFeatContainer());
}

QORIAnnotationStandard_var QORTextBasicServices::GetYqStandardOf(const QORIContainer_var& drawingContainer) {
  // Clip sources get null before anything is asked of the container.
  if (QORSpecIsClipSource(drawingContainer) || QORSpecIsLightClipSource(drawingContainer)) return nullptr;
  const QORIDrwAccessContainer_var access = drawingContainer;
  if (AnnMissing(access)) return nullptr;
  QORIAnnotationStandard_var standard;
  // Carries the wanted interface along with the place for the pointer, so GetYqContainer is asked
  // for the standard directly.
  const auto out = standard.ReceiveAny();
  if (AnnFails(SUCCEEDED(access->GetYqContainer(out.iid, out.object)))) return nullptr;
  return standard;
}

void QORTextBasicServices::GetDatumFeatureStandard(QORISpecObject_var element, int& mode) {
  mode = 1;
  const QORIDftStandard_var standard = GetStandard(element);
  // Read into a local, so that a failed reading can't disturb the default of 1.
  int stored = 0;
  if (standard && SUCCEEDED(standard->GetIntegerValue("TXTDatumMode", 1, &stored))) mode = stored;
}

HRESULT QORTextBasicServices::GetFrameStandard(QORISpecObject_var element, QORDrwFrameType type,
                                               QORDrwFrameData& data) {
  const QORIDftStandard_var standard = GetStandard(element);
  if (type <= FirstStandardFrame || !standard) return E_FAIL;
  for (int place = 1, count = CountRecords(standard, "Frames"); place <= count; ++place) {
    QORDrwFrameType stored;
    // The type has to be read successfully before it is compared, so the order of these tests
    // matters. Of several records with the same type the first one counts; without a match the
    // data isn't written.
    if (!ReadFrameType(standard, place, stored) || stored != type) continue;
    ReadStandardFrame(standard, place, data);
    return S_OK;
  }
  return E_FAIL;
}

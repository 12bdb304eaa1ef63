// What is copied along with a dimension, and how its copy is finished before it comes to its place.
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionCopies.h"

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/features/feature_types.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationCCPAdapter.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/DimValueLayout.h"

// Takes part in copying a dimension at both ends: the extraction methods decide what goes along
// with it, and DoPostProcessUpdate finishes the copy, both on its way into the clipboard and when
// it is pasted. What can't be copied along has to be cut loose there, such as a begin point that
// stayed behind.
class QOREDrwDimensionCCP : public QORDrwAnnotationCCPAdapter {
  QOR_CLASS(QOREDrwDimensionCCP, QORICutAndPastable, QORInterfaceExtension, "DrwDimension")

 public:
  HRESULT DoPostProcessUpdate(QORBaseUnknown_Associations& associations, const QORFormat* format,
                              QORListValQORBaseUnknown_var* targets, int inClipboard) override;
  // A part takes the constraint of a sketch in place of the dimension.
  int GetObjectsToExtract(QORListValQORBaseUnknown_var& objects, const QORFormat* format) const override;
  // The connectors that belong to the dimension, and its system when all members but the first are copied.
  HRESULT DoPostProcessBoundaryExtract(QORListValQORBaseUnknown_var& boundary,
                                       const QORListValQORBaseUnknown_var* objects, const QORFormat* format,
                                       int inClipboard) const override;
  HRESULT DoIsolate() override {
    const QORIIsolate_var dimension = GetImpl();
    return AnnMissing(dimension) ? E_UNEXPECTED : dimension->Isolate(0);
  }
};
QOR_BOA(QOREDrwDimensionCCP, QORICutAndPastable)

namespace {

// ---- What goes along

// Each dimension deletes the connectors that limit it, so its copy needs its own. Drawn limits go with the curve.
void AddLimits(const QORIDrwDimDimension_var& dimension, const QORListValQORBaseUnknown_var* objects,
               QORListValQORBaseUnknown_var& boundary) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  const QORICst_var constraint = dimension->GetDimCst();
  // Without a list of objects nothing counts as copied, and limits that are no connectors then
  // stay behind.
  const auto isCurveCopied = [&] { return objects && constraint && objects->Locate(constraint->GetElement(1)); };
  QORListValQORBaseUnknown_var limits;
  if (model) model->GetLimitingElements(limits);
  for (const QORBaseUnknown_var& limit : limits)
    if (QORIDrwConnector_var(limit) || isCurveCopied()) boundary.Append(limit);
}

bool AreFollowersThere(const QORIDrwDimSystem_var& system, const QORListValQORBaseUnknown_var& boundary) {
  QORListValQORBaseUnknown_var members;
  system->GetDimensions(members);
  // From the last one, which comes last when all are selected.
  int missing = members.Size();
  while (missing > 1 && boundary.Locate(members[missing])) --missing;
  // With three members, the second and third have to be in the boundary and the first isn't asked
  // for. If the second is absent, the count stops at 2 and the answer is false. A system of one
  // member has no followers.
  return members.Size() > 1 && missing == 1;
}

// ---- The copy

void NoteStyleNames(const QORIDrwDimDimension_var& source, const QORIDrwDimDimension_var& copy) {
  const LegacyStandard* const standard = GetLegacyStandard(GetLegacyStandardOf(source));
  if (!standard) return;
  for (const auto& [facet, description, isOfDualValue] : DimValueDescriptions) {
    // Looked up in the standard of the source, since a position means something there alone. The
    // name written to the copy is what carries over to another standard. Position 0 means not
    // found, and the copy's name is then left alone.
    const int position = description.FindPosition(DimSlots(source->GetValue(), facet), *standard);
    const QORUnicodeString name = standard->DescriptionName(description.kind, position);
    if (position) description.SetName(DimSlots(copy->GetValue(), facet), name);
  }
}

// One that names what this standard lacks keeps the name.
void FindStylesByName(const QORIDrwDimDimension_var& copy) {
  const LegacyStandard* const standard = GetLegacyStandard(GetLegacyStandardOf(copy));
  if (!standard) return;
  for (const auto& [facet, description, isOfDualValue] : DimValueDescriptions) {
    const DimSlots slots(copy->GetValue(), facet);
    // The counterpart to NoteStyleNames: the name leads to the position that the style has in the
    // copy's own standard.
    const int position = description.FindPosition(slots, *standard);
    if (position) description.SetPosition(slots, *standard, position);
  }
}

// Members of a system measure in the direction of its first one, which their copies don't know.
void NoteDirectionOfSystem(const QORIDrwDimDimension_var& source, const QORBaseUnknown_var& copy) {
  const QORIDrwDimDimensionMdl_var model = source;
  int measuring, representation;
  QORMathVector2D direction;
  // Both coordinates are written through the pointer to x. A zero direction has no angle and is
  // left out. The angle is noted in degrees from the horizontal, so a direction of (0,1) gives 90.
  if (model && GetLeaderInSystem(source) &&
      SUCCEEDED(model->GetMeasuringModesAndDirection(&measuring, &representation, &direction.x)) &&
      measuring == DrwDimDirectionMeasure && direction.SquareNorm() > 0)
    WriteProperty(copy, DirectionOfOriginalSystem, QORMathVector2D(1, 0).GetAngleTo(direction) * QORRadianToDegree);
}

// On the part a curved length is always the true one, and its modes don't say so.
void KeepTrueLength(const QORIDrwDimDimension_var& source, const QORIDrwDimDimension_var& copy) {
  const QORIView_var view = GetViewOf(source);
  // Concerns a curved length that leaves a KVB view for a container of another sort. Within KVB
  // containers the modes can stay as they are.
  if (!IsCurvedLength(copy->GetDimensionType()) || !view || QORDfsPrivateSpecToolbox::IsItAViewForKVB(view) != S_OK ||
      QORDfsPrivateSpecToolbox::IsADftKVBContainer(QORISpecObject_var(copy)->GetFeatContainer()))
    return;
  // From here on the modes themselves have to say that the length is the true one.
  QORIDrwDimDimensionMdl_var(copy)->SetModesAndOrientation(DrwDimTrueDimMeasure, DrwDimTrueDimRep, nullptr, 0);
}

// A begin point that stayed behind is followed no more. It belongs to the original: nothing of it is deleted.
HRESULT LeaveUncopiedBeginPoint(const QORIDrwDimDimension_var& copy, const QORBaseUnknown_Associations& associations) {
  const QORIAnnDimensionLineForeshortened_var line = copy->GetDimensionLine();
  unsigned char isForeshortened = 0;
  if (AnnMissing(line)) return E_UNEXPECTED;
  // A line that isn't foreshortened, or whose state can't be read, has no begin point to let go.
  if (FAILED(line->IsForeshortened(isForeshortened)) || !isForeshortened) return S_OK;
  const QORBaseUnknown_var source = associations.WasAssociatedTo(copy);
  if (AnnMissing(source)) return E_UNEXPECTED;
  QORBaseUnknown_var reference;
  QORDrwForshortenServices::GetBeginingPointReference(source, reference);
  // If the reference was copied as well, the copy goes on following it.
  if (!reference || associations.IsAssociatedTo(reference)) return S_OK;
  // The point is held before the link is cut. Afterwards both the attribute on the copy and the
  // reference in its line have to go.
  QORDrwForshortenServices::HoldBeginingPoint(copy);
  QORISpecAttrAccess_var(copy)->Unset(QORKeySetDraftCatalog::GetKeyDrwDimensionFSBeginingPointRef());
  return AnnFails(SUCCEEDED(line->RemoveBeginingPointReference())) ? E_UNEXPECTED : S_OK;
}

// True when both ends hang on connectors of two different products. An end that is no connector
// leaves its component null, and the answer is then false, as it is for two ends on the same
// product.
bool IsBetweenComponents(const QORIDrwDimDimension_var& dimension) {
  const QORICst_var constraint = dimension ? dimension->GetDimCst() : QORIDimCst_var();
  if (!constraint) return false;
  QORISpecObject_var components[2];
  for (int i : {0, 1})
    if (const QORIDrwConnector_var connector = constraint->GetElement(i + 1))
      components[i] = QORCntrUtilities::GetProduct(connector);
  return components[0] && components[1] && !(components[0] == components[1]);
}

}  // namespace

// The order counts: the styles come first, then the names from the source's standard, and last the
// positions in the copy's standard, which are found by those names. Without a source nothing is
// carried over.
void CarryStyles(const QORIDrwDimDimension_var& source, const QORIDrwDimDimension_var& copy) {
  if (!source || !copy) return;
  QORDrwDimCCPServices::CopyValueStyles(source, copy);
  NoteStyleNames(source, copy);
  FindStylesByName(copy);
}

int QOREDrwDimensionCCP::GetObjectsToExtract(QORListValQORBaseUnknown_var& objects, const QORFormat* format) const {
  // The result tells the caller whether the dimension itself is to be extracted, or what was
  // appended to objects in its place.
  constexpr int itself = 1, others = 0;
  if (!format || !format->Match("QORPrtCont")) return itself;
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  const QORIDimCst_var constraint = dimension->GetDimCst();
  // Other constraints can't stand in for the dimension, which then goes itself.
  if (!constraint || !constraint->GetImpl()->IsAKindOf("ConstraintDYS")) return itself;
  objects.Append(constraint);
  return others;
}

HRESULT QOREDrwDimensionCCP::DoPostProcessBoundaryExtract(QORListValQORBaseUnknown_var& boundary,
                                                          const QORListValQORBaseUnknown_var* objects,
                                                          const QORFormat* format, int inClipboard) const {
  const HRESULT result =
      QORDrwAnnotationCCPAdapter::DoPostProcessBoundaryExtract(boundary, objects, format, inClipboard);
  // Other success codes end it here too, not just failures.
  if (result != S_OK) return result;
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  AddLimits(dimension, objects, boundary);

  // The system knows what its members need, also those that weren't selected.
  const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(dimension);
  // Left out on the way into the clipboard. Members that are extracted after the system has joined
  // the boundary find it there and don't ask it again.
  if (system && !inClipboard && !boundary.Locate(system) && AreFollowersThere(system, boundary))
    if (const QORICutAndPastable_var copyable = system) copyable->BoundaryExtract(boundary, objects, format);

  const QORIAnnDimensionLineForeshortened_var line = dimension->GetDimensionLine();
  if (AnnMissing(line)) return E_UNEXPECTED;
  unsigned char isForeshortened = 0;
  QORBaseUnknown_var beginPoint;
  if (SUCCEEDED(line->IsForeshortened(isForeshortened)) && isForeshortened)
    QORDrwForshortenServices::GetBeginingPointReference(GetImpl(), beginPoint);
  // A begin point that is drawn geometry isn't taken along. Unless it is copied for another
  // reason, LeaveUncopiedBeginPoint later stops the copy from following it.
  if (QORIDrwConnector_var(beginPoint)) boundary.Append(beginPoint);
  return S_OK;
}

HRESULT QOREDrwDimensionCCP::DoPostProcessUpdate(QORBaseUnknown_Associations& associations, const QORFormat* format,
                                                 QORListValQORBaseUnknown_var*, int inClipboard) {
  const QORIDrwDimDimension_var copy = GetImpl();
  const QORIDrwAnnotationComponent_var component = GetImpl();
  if (AnnMissing(format) || AnnMissing(copy) || AnnMissing(component)) return E_UNEXPECTED;
  const QORBaseUnknown_var source = associations.WasAssociatedTo(copy);
  CarryStyles(source, copy);
  // In the clipboard the copy gets a note of the direction that its system gave it. On pasting,
  // the container it arrives in is known, which KeepTrueLength needs.
  if (inClipboard)
    NoteDirectionOfSystem(source, copy);
  else
    KeepTrueLength(source, copy);
  constexpr unsigned char keepPrevious = 0, unlinkOnFailure = 1, rebuild = 1, noUpdate = 0;
  QORDrwAnnComponentServices::DuplicateYqObject(component, nullptr, keepPrevious, unlinkOnFailure, rebuild, noUpdate);

  if (!inClipboard && format->Match("QORZphDrwCont")) {
    QORDrwDimCCPServices::SetAnnotFromQVDView(copy);
  } else if (!inClipboard && format->Match("QORDrwCont")) {
    // The view of the source decides, not that of the copy: the mark is for dimensions that were
    // copied from a view that isn't a KVB one.
    const QORIView_var view = GetViewOf(source);
    if (view && QORDfsPrivateSpecToolbox::IsItAViewForKVB(view) != S_OK)
      WriteProperty(copy, CopyOfDrawnDimension, static_cast<short>(1));
  }
  // A dimension that came with its view still has the mark, and may have been put on other elements since.
  QORIProperty_var(copy)->RemoveProperty(MeasuredBetweenComponents);
  // Asked of the source and written anew on pasting, after an older mark was removed, so the
  // property agrees with the elements that the source has now.
  if (!inClipboard && IsBetweenComponents(source))
    WriteProperty(copy, MeasuredBetweenComponents, static_cast<short>(1));
  // Its result isn't passed on: a begin point that can't be released doesn't make the paste fail.
  LeaveUncopiedBeginPoint(copy, associations);
  return S_OK;
}

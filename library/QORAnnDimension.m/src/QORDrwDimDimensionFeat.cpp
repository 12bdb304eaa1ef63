/*
 * Gives the dimension its behaviour as a feature: how it is updated, built, placed and removed.
 * Update first brings the things it depends on up to date, then lets the base class run, and drops
 * what was remembered of a move afterwards. Build chooses between a full build and a reduced one
 * by the elements that can be reached, and shows a failure through the colour of the model. A few
 * named properties on the feature carry state from one call to the next, such as a place that was
 * set or a move still to be worked in.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionFeat.h"

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"
#include "host/drawing/visualization.h"
#include "host/features/events.h"
#include "host/features/undo.h"
#include "host/runtime/error.h"
#include "host/runtime/value.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FaceNames.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOutside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ShownValue.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MovedTogether.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

QOR_TIE(QORDrwDimDimensionFeat, QORIDrwAnnotationComponent, QORIDrwEltWithLeader, QORIAnnEltWith3DLeader,
        QORIDrwAnnotation, QORIMove2D, QORIDftEquivMatrixForExplode, QORISpecObject, LifeCycleObject, QORIUnmarked)

namespace {

bool HasProperty(const QORIProperty_var& properties, const char* name) {
  return properties && properties->HasProperty(GetDimName(name));
}
void Forget(const QORIProperty_var& properties, const char* name) { properties->RemoveProperty(GetDimName(name)); }

// Nothing marks the dimension when what a part offers has changed, or when a hidden one comes to be followed.
bool IsUnmarkedOutOfDate(const QORIDrwDimDimensionMdl_var& model) {
  const int strength = model ? model->GetCreationType() : static_cast<int>(DimStrengthNoGeom);
  return IsOffered(strength) || (HasProperty(model, LeftOutProperty) && IsFollowed(model));
}

}  // namespace

// Returns -1 when the object lacks the parts of a dimension, 1 when it was built but what it
// measures is cut away in this view, and 0 in the other cases, a failed build among them. The
// failure itself is told by the colour.
int QORDrwDimDimensionFeat::Build() {
  const QORIDrwDimDimension_var dimension = GetImpl();
  auto* model = QORExtensionOf<QORDrwDimDimensionMdl>(GetImpl());
  if (AnnMissing(dimension) || AnnMissing(model)) return -1;
  // This and the next object need a name: as unnamed temporaries they would be gone before the
  // build starts.
  const QORUpdateOfStep recorded;
  const FollowedFaces followed(*model);
  const int elements = QORDrwDimServices::IsDimAvailableForBuild(dimension);
  if (elements >= DimElementsDrawn) {
    model->ResetImpossibleUpdateColor();
    // MovedProperty asks for a place taken from the geometry. It is removed further down only if
    // the dimension ends without the colour, so after a failed build the next one tries again.
    const bool isPlacedAnew = isPlacedAnew_ || HasProperty(GetImpl(), MovedProperty);
    // BuildOn may have set the colour itself; a mark that is there is not overwritten.
    if (model->BuildOn(elements, isPlacedAnew ? DrwOriginOwnGeometry : DrwOriginUpdate, isOnlyShifted_) != 0 &&
        !model->IsImpossibleUpdateColor(nullptr))
      model->SetImpossibleUpdateColor(DimMarkQuietly, DimMarked);
    if (!model->IsImpossibleUpdateColor(nullptr)) Forget(GetImpl(), MovedProperty);
    // What it measures is there, though not in this view: nobody else tells of that.
    return model->IsImpossibleUpdateColor(nullptr) && QORAnnServices::IsCutAway(dimension) ? 1 : 0;
  }
  // Too few elements are known for a full build. The dimension is built from its own data, and is
  // marked in any case, since it no longer follows what it measures.
  if (elements != DimElementsUnknown) model->Build(isPlacedAnew_ ? DrwOriginOwnGeometry : DrwOriginProperty);
  if (!model->IsImpossibleUpdateColor(nullptr)) model->SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
  return 0;
}

int QORDrwDimDimensionFeat::Update(QORBaseUnknown_var domain) {
  QORBaseUnknown_var reference;
  AnnFails(SUCCEEDED(QORDrwForshortenServices::GetBeginingPointReference(GetImpl(), reference)),
           "Unexpected error while updating dimension");
  // Where the start of a foreshortened line refers to another feature, that one is updated first,
  // so that the dimension works from its present place.
  if (const QORISpecObject_var feature = reference) feature->Update(nullptr);
  if (IsUnmarkedOutOfDate(GetImpl())) MarkForRebuild();
  FollowTogether(GetImpl());
  const int result = QORSpecObjectExt::Update(domain);
  // These are dropped after the base update, not before, so that they can still be read while it
  // runs.
  for (const char* each : {StartProperty, StartValueProperty, StartAngleProperty, MotionsProperty})
    Forget(GetImpl(), each);
  return result;
}

unsigned char QORDrwDimDimensionFeat::IsUpToDate(QORBaseUnknown_var domain) {
  // The same test as in Update, so a dimension that Update would mark for rebuild does not pass as
  // up to date here.
  return !IsUnmarkedOutOfDate(GetImpl()) && QORSpecObjectExt::IsUpToDate(domain);
}

bool QORDrwDimDimensionFeat::IsAskedAtEachUpdate() { return IsUnmarkedOutOfDate(GetImpl()); }

void QORDrwDimDimensionFeat::GetPosition(double& x, double& y) {
  QORDrwAnnotationComponent::GetPosition(x, y);
  QORMathPoint2D place(x, y);
  // The component's position is only the starting value; a place stored under PositionProperty
  // replaces it.
  ReadPlace(GetImpl(), PositionProperty, place);
  x = place.x, y = place.y;
}

// Both copies are written. With the component alone, GetPosition would go on answering with the
// older stored place.
void QORDrwDimDimensionFeat::SetPosition(double x, double y) {
  QORDrwAnnotationComponent::SetPosition(x, y);
  WritePlace(GetImpl(), PositionProperty, {x, y});
  Forget(GetImpl(), StartProperty);
}

// One that was made in a group is only taken out of it by its father: until then it stays, with all that it has.
void QORDrwDimDimensionFeat::remove(int mode) {
  if (GetReference() && GetFather()) return;
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(dimension)) {
    const QORIDrwDimLineUp_var sysLineUp = system;
    ANN_CHECK(sysLineUp);
    // Done while the dimension still exists, so that the system does not keep a member that is
    // gone.
    sysLineUp->RemoveDimension(dimension);
  }
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (AnnMissing(model)) return;
  constexpr unsigned char Counted = 1;
  model->SetLimitingElements({}, Counted);

  // A sketch that was held by the dimension is free to move.
  QORIModelEvents_var freedSketch;
  // The sketch has to be looked up before the removal, as the way to it leads through the
  // constraint of the dimension. It is told further down, once the dimension is gone.
  if (const QORIDimCst_var constraint = dimension->GetDimCst();
      constraint && constraint->GetMode() == QORCstVal_Mode_Constrained)
    if (const QORIView_var view = GetViewOf(constraint)) freedSketch = view->GetSketch();

  // Made while the dimension is still there; it lives until the end of the call, past the removal
  // and the event to the sketch.
  const OthersReturn freedPlace(dimension);
  if (mode != 1 && GetReference()) QORDfsVisuEventsToolbox::DispatchDelete(GetImpl());
  QORSpecObjectExt::remove(mode);
  if (freedSketch) freedSketch->Dispatch(QORModify(freedSketch, 1));
}

// The build of a dimension: computes it, stores what it found, and has it drawn by a new legacy element.
#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/constraints.h"
#include "host/drawing/drawing.h"
#include "host/drawing/records.h"
#include "host/drawing/view.h"
#include "host/features/undo.h"
#include "host/legacy/dimension.h"
#include "host/legacy/model.h"
#include "host/runtime/error.h"
#include "interfaces/legacy.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionLook.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionParts.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DrawnDimension.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FaceNames.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBuildServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ShownValue.h"
#include "library/QORAnnDimension.m/PublicInterfaces/ChainedValues.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/YqDimensionRecords.h"

namespace {

bool IsInactive(const QORIActivateInternal_var& annotation) {
  // An annotation that lacks the interface, or can't tell its flag, counts as active and is built.
  int inactive = 0;
  return annotation && SUCCEEDED(annotation->GetInactivationFlag(&inactive)) && inactive;
}

// Builds for a new dimension, a drag, a style or undo trust that the elements are there.
bool ChecksAvailability(QORDrwDimBuildOrigin origin) {
  return origin != DrwOriginFactory && origin != DrwOriginOwnGeometry && origin != DrwOriginBuild &&
         origin != DrwOriginProperty;
}

QORIYqDimension_var CreateElement(const QORISpecObject_var& feature, QORAnnDescription& description) {
  const QORIDrwAccessContainer_var container = feature->GetFeatContainer();
  QORIAnnotationFactory_var factory;
  if (container) {
    const auto out = factory.ReceiveAny();
    container->GetYqContainer(out.iid, out.object);
  }
  return factory ? QORIYqDimension_var::Adopt(factory->CreateYqDimension(description)) : QORIYqDimension_var();
}

// False: the description tells more than another place.
bool ShiftElement(const QORIYqDimension_var& drawn, QORAnnDescription description) {
  LegacyDimension* const element = GetDrawing(drawn);
  // Nothing drawn yet also gives false, which sends Compute on to DrawAnew.
  if (!element) return false;
  const YqDimensionRecords records(description);
  return element->MoveTo(records.head, records.selection, records.value, records.geometry, records.visualisation);
}

}  // namespace

// Wraps BuildOn, which does the work, with what must surround every build: the two guards, the
// check of the elements before it and the note about a moved dimension after it.
int QORDrwDimDimensionMdl::Build(QORDrwDimBuildOrigin origin) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  // This and the next object live until Build returns, so they span BuildOn as well as the
  // property written after it.
  const QORUpdateOfStep recorded;
  const FollowedFaces followed(*this);
  const int elements =
      ChecksAvailability(origin) ? QORDrwDimServices::IsDimAvailableForBuild(dimension) : DimElementsDrawn;
  const int result = BuildOn(elements, origin);
  // Asked only after BuildOn, because the build itself may set or clear the mark.
  if (origin == DrwOriginOwnGeometry && IsImpossibleUpdateColor(nullptr))
    WriteProperty(QORIProperty_var(dimension), MovedProperty, 1);
  return result;
}

// Decides whether to compute at all, and tells others afterwards. It returns 0 when the dimension
// was built or needed no build, 1 when the state of its elements is unknown, and otherwise the
// failure of Compute.
int QORDrwDimDimensionMdl::BuildOn(int elements, QORDrwDimBuildOrigin origin, bool isOnlyShifted) {
  const bool isMoving = origin == DrwOriginOwnGeometry && moveState_ != NoMove;
  // Nobody sees a hidden one, but what quotes it or stands beside it is still read. Where it was moved to is only known
  // now, and what moves its value needs its drawing.
  const QORIProperty_var properties = GetImpl();
  QORIYqDimension_var drawn;
  // Waiting needs an element from an earlier build; a dimension that has none is built even while
  // inactive.
  const bool canWait = origin != DrwOriginOwnGeometry && SUCCEEDED(GetLegacyDimension(drawn));
  if (canWait && IsInactive(GetImpl()) && !IsFollowed(GetImpl())) {
    // Records the skipped build. The next one that isn't skipped removes the property again, right
    // after this block.
    WriteProperty(properties, LeftOutProperty, 1);
    TellModification();
    return 0;
  }
  properties->RemoveProperty(GetDimName(LeftOutProperty));
  // Stands before the two exits below, so that a dimension which isn't computed can still be
  // marked.
  if (elements <= DimElementsGone && !IsImpossibleUpdateColor(nullptr))
    SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
  if (elements == DimElementsUnknown) return 1;
  if (elements == DimElementsNone) return 0;
  // Comes before isChanged is worked out: as a mere restyle, a failing Compute isn't repeated and
  // MarkWhatIsUntrue is left out.
  if (elements == DimElementsGone && origin == DrwOriginUpdate) origin = DrwOriginProperty;  // it stays as it was

  const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(GetImpl());
  if (system) isOnlyShifted = false;  // which has made its values go out of each other's way
  const YqTextGpVersionner versioner(DrawnDimension::GetVersionOf(GetImpl()));
  // Also where it turns out to be one of what the part offers.
  const bool isChanged = origin == DrwOriginUpdate || origin == DrwOriginOwnGeometry;
  try {
    const int result = Compute(origin, isMoving, isOnlyShifted, elements);
    // The result of the second run is ignored and the first failure is returned. This path
    // arranges the other members but skips TellModification and the observers.
    if (result != 0) {
      // A dimension that is lost goes on telling what it told, in the look and place that it is given meanwhile.
      if (isChanged) Compute(DrwOriginProperty, isMoving, isOnlyShifted, elements);
      ArrangeMembersSoon(system);
      return result;
    }
  } catch (const QORError::ThrowSmartPtr&) {
    // A thrown error ends here: the dimension is marked, then takes the same way out as a
    // successful build and returns 0.
    SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
  }
  ArrangeMembersSoon(system);
  // A drag, a new dimension and a paste don't announce a modification here, yet the observers are
  // notified for them too.
  if (!isMoving && origin != DrwOriginFactory && origin != DrwOriginPaste) TellModification();
  if (const QORIDrwAssociativeObservable_var observable = GetImpl()) observable->NotifyObservers();
  return 0;
}

// Settles the origin, fills a description and then draws it in the cheapest way that will do:
// changing the element in place during a drag, shifting it, or making a new one. Any result but 0
// means that this run put nothing new on the drawing.
int QORDrwDimDimensionMdl::Compute(QORDrwDimBuildOrigin asked, bool isMoving, bool isOnlyShifted, int elements) {
  const QORCntrReading reading;
  const QORIDrwDimDimension_var dimension = GetImpl();
  QORBaseUnknown_var measured;
  dimension->GetConstraint(measured.Receive());
  // A dimension created without geometry may lack a constraint. For others it is a loss, but a
  // plain build or restyle goes on, marked, with what is stored.
  if (!measured && GetCreationType() != DimStrengthNoGeom) {
    SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
    if (asked != DrwOriginBuild && asked != DrwOriginProperty) return 1;
  }
  QORIYqDimension_var drawn;
  GetLegacyDimension(drawn);
  const std::optional<QORDrwDimBuildOrigin> settled = SettleOrigin(asked, drawn != nullptr, elements);
  if (!settled) {
    SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
    return -1;
  }
  const QORDrwDimBuildOrigin origin = *settled;

  // The stored type has to be right before the parts and the description are made from this
  // dimension.
  const bool isSwitched = SwitchRadiusDiameter(measured);
  const DimensionParts parts(*this);
  QORAnnDescription description = QORDrwDimBuildServices::InitDescription(parts);
  // Tests the settled origin, not the one asked for, so a first build that was turned into an
  // update gets its sector here as well.
  if (description.GetMode() == DrwDimAngle && (origin == DrwOriginUpdate || origin == DrwOriginOwnGeometry))
    QORDrwDimBuildServices::UpdateAngleSector(parts);
  const int result = QORDrwDimBuildServices::ComputeDescription(parts, origin, measured, description);
  // Leaves before visibility is stored and anything is drawn, so the former element stays in
  // place.
  if (result != 0) return result;

  if (drawn) KeepOverrunOfVerticalLine(drawn, description);
  if (isSwitched)
    QORDrwDimBridgeXqYq::InitAtCreation(dimension, description.GetMode(), QORDrwDimBridgeXqYq::TypeChanged);
  // Must run before ShowExtensionLines, which overwrites the same two fields with what the user
  // hides or what runs in space. The other way round, those overrides would be stored as computed
  // visibility.
  const bool isChanged = StoreVisibility(description);
  if (HRESULT shown = ShowExtensionLines(measured, description); FAILED(shown)) return shown;

  // Each step of a drag keeps its element, and MarkWhatIsUntrue isn't reached. A change in the
  // extension lines needs a new element even then.
  if (isMoving && !isChanged && drawn) {
    drawn->ModifyFromDescription(description);
    return 0;
  }
  // The order of the tests matters: ShiftElement acts when it is called, so it comes last and only
  // runs if a shift could be enough.
  if (!isOnlyShifted || isChanged || !ShiftElement(drawn, description)) {
    const bool mayRelink = elements != DimElementsGone && !isMoving;
    DrawAnew(description, origin, mayRelink);
  }
  if (origin != DrwOriginProperty) MarkWhatIsUntrue(measured, origin);
  return 0;
}

// The look goes in twice: into the description before the element is made, and onto the finished
// element at the end.
void QORDrwDimDimensionMdl::DrawAnew(QORAnnDescription& description, QORDrwDimBuildOrigin origin, bool mayRelink) {
  const DimensionLook look(GetImpl());
  QORDrwDimBridgeXqYq::InitYqCurrentState(look, description);
  const QORIYqDimension_var made = CreateElement(GetImpl(), description);
  // Leaves before the link is replaced, so the former element remains when no new one can be made.
  if (!made) {
    SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
    return;
  }
  if (mayRelink) RelinkConstraint(origin);
  QORDrwAnnComponentServices::SetYqObject(GetImpl(), made);  // the former element goes with its link
  QORDrwDimBridgeXqYq::ModifyYqObject(look, made);
}

void QORDrwDimDimensionMdl::MarkWhatIsUntrue(const QORIDimCst_var& constraint, QORDrwDimBuildOrigin origin) {
  // A formula may ask for what its elements can't do.
  if (constraint && constraint->GetMode() == QORCstVal_Mode_Constrained && !constraint->IsTrue())
    SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
  QORRawCollint types;
  // A change of geometry reads the status that is there; other origins have it worked out again.
  QORAnnServices::GetAnalysisType(
      GetImpl(), types, origin == DrwOriginOwnGeometry ? QORAnnServices::ReadStatus : QORAnnServices::Recompute);
  // Hidden geometry alone is no reason for a mark; it must also be cut away. The analysis is then
  // repeated, since the first one ran before the mark was set.
  if (types.Locate(datDimOnHideGeom) && !IsImpossibleUpdateColor(nullptr) && QORAnnServices::IsCutAway(GetImpl())) {
    SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
    QORAnnServices::GetAnalysisType(GetImpl(), types, QORAnnServices::Recompute);
  }
}

// A dimension that isn't drawn yet is updated, and what a part offers has an update of its own.
std::optional<QORDrwDimBuildOrigin> QORDrwDimDimensionMdl::SettleOrigin(QORDrwDimBuildOrigin asked, bool isDrawn,
                                                                        int elements) {
  const bool isUpdate = asked == DrwOriginUpdate, isOnlyRestyled = asked == DrwOriginProperty;
  const QORIContainer_var container = QORISpecObject_var(GetImpl())->GetFeatContainer();
  // This replaces the state that the caller passed in, which for some origins was assumed and not
  // checked.
  if (container && !isOnlyRestyled && !isUpdate)  // an update has asked already
    elements = QORDrwDimServices::CheckDimElts(GetImpl(), container, QORDrwDimServices::ConvertedAsInPart);
  // What is left of them may still tell points, but not where their component stands.
  if (elements == DimElementsGone && asked == DrwOriginOwnGeometry && !IsImpossibleUpdateColor(nullptr))
    SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
  // Empty makes Compute mark the dimension and return -1.
  if (elements == DimElementsUnknown) return {};
  if (isDrawn || elements == DimElementsGenerated)
    return isUpdate && IsOffered(GetCreationType()) ? DrwOriginGenerated : asked;
  const bool hasItsPoints = asked == DrwOriginFactory || asked == DrwOriginPaste || asked == DrwOriginBuild;
  // For a dimension not yet drawn, a change of geometry becomes an update, while a paste or a
  // restyle stays what it is.
  return hasItsPoints || isOnlyRestyled ? asked : DrwOriginUpdate;
}

// A round element that a part offers may become an arc of more or less than half a turn.
bool QORDrwDimDimensionMdl::SwitchRadiusDiameter(const QORIDimCst_var& constraint) {
  if (!constraint || constraint->GetCstType() != CstRadius || GetCreationType() != GenStrong) return false;
  const DimSlots slots = GetDimensionSlots(this);
  const int type = slots.Get(DimensionInstanceBlock.DimType);
  // The diameter of a cone has its counterpart named here instead of being looked up.
  const int other = type == DrwDimDiameterCone ? DrwDimRadiusCylinder : GetRadiusOrDiameterOf(type);
  const bool isRadius = IsOfRadiusFamily(type);
  // Switches only on disagreement: a stored radius type with a constraint that measures a diameter
  // changes, and one with a radius constraint stays. Without a counterpart nothing changes.
  if (other == DrwDimNoType || isRadius == (constraint->IsRadius() != 0)) return false;
  slots.Set(DimensionInstanceBlock.DimType, other);
  return true;
}

// When a vertical line turns round, its second part stays where it was.
void QORDrwDimDimensionMdl::KeepOverrunOfVerticalLine(const QORIYqDimension_var& drawn,
                                                      QORAnnDescription& description) {
  const QORMathVector2D way = description.Pt2LDC() - description.Pt1LDC();
  constexpr int StraightLine = 1;
  // The inner abs makes 90 and -90 degrees equal, so lines running up and down both count as
  // vertical.
  if (std::abs(std::abs(QORMathVector2D(1, 0).GetAngleTo(way)) - QORPIBY2) >= GetDrwTolerance(DrwAngular) ||
      GetLineSlots(this).Get(DimensionLineBlock.DimLineType) != StraightLine)
    return;
  QORMathPoint2D start, end, centre;
  int unused;
  drawn->GetExtensionLineGeometry(start, unused, unused, end, unused, unused, unused, centre);
  const QORMathVector2D before = end - start;
  // Multiplied out instead of divided, so a y of 0 does no harm; a line without length gives 0 < 0
  // and isn't vertical.
  const bool wasVertical = std::abs(before.x) < GetDrwTolerance(DrwAngular) * std::abs(before.y);
  const QORIDrwDimDimensionLine_var line = QORIDrwDimDimension_var(GetImpl())->GetDimensionLine();
  // If the line ran along (0, -20) and now runs along (0, 15), its start and end have changed
  // places, and the overrun moves to the other end to stay where it was on the sheet.
  if (wasVertical && before.y < 0 && way.y > 0) line->SetOverrunSide(GetOtherEnd(line->GetOverrunSide()));
}

bool QORDrwDimDimensionMdl::StoreVisibility(const QORAnnDescription& description) {
  // Starting from the new values means that a read which fills in nothing shows no change. The
  // result other than S_OK then still gets them stored, but false is returned and no new element
  // is forced.
  unsigned left = description.extLine1, right = description.extLine2;
  const HRESULT known = GetExtLinesVisibility(&left, &right);
  const bool isChanged =
      static_cast<int>(left) != description.extLine1 || static_cast<int>(right) != description.extLine2;
  if (isChanged || known != S_OK)
    SetExtLinesVisibility(static_cast<unsigned char>(description.extLine1),
                          static_cast<unsigned char>(description.extLine2));
  return isChanged;
}

// The user may hide a line, and one that runs in space is always drawn.
HRESULT QORDrwDimDimensionMdl::ShowExtensionLines(const QORICst_var& constraint, QORAnnDescription& description) {
  const QORIDrwDimExtensionLine_var lines = QORIDrwDimDimension_var(GetImpl())->GetExtensionLine();
  if (!lines) return S_OK;
  // Here 1 stands for a visible line and 0 for a hidden one, so both show unless GetExtLineHide
  // says otherwise.
  int left = 1, right = 1;
  lines->GetExtLineHide(left, right);
  if (!left) description.extLine1 = LegacyHidden;
  if (!right) description.extLine2 = LegacyHidden;
  if (!GetExtLine3DFlag()) return S_OK;

  const QORIDrwDimExtensionLine3D_var inSpace = lines;
  if (AnnMissing(inSpace)) return E_UNEXPECTED;
  // Anchored first, then asked which lines run in space.
  AnchorExtensionLinesOn3D(constraint, inSpace);
  unsigned char leftInSpace = 0, rightInSpace = 0;
  inSpace->GetExtLineLine3D(leftInSpace, rightInSpace);
  // Comes after the hiding above in order to win over it: a line that is both hidden and in space
  // ends up shown.
  if (leftInSpace) description.extLine1 = LegacyShown;
  if (rightInSpace) description.extLine2 = LegacyShown;
  return S_OK;
}

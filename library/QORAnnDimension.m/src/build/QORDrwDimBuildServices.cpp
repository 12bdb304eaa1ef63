/*
 * Turns the stored or newly measured state of a dimension into a description that can be drawn,
 * and writes the outcome back to its line, extension, value and model. ComputeDescription drives
 * this: the origin decides whether stored points are kept or BuildPoints finds new ones, after
 * which the foreshortened centre, the values of a chamfer, the text and the modes are laid over
 * them. One description passes by reference through these steps, so each relies on the points that
 * the earlier ones left. The functions at the end keep a number in a property of the dimension, by
 * which UpdateAngleSector runs its correction once.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBuildServices.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionComputation.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ForeshortenedLine.h"
#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredAngle.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOutside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/Redrawing.h"
#include "library/QORAnnDimension.m/LocalInterfaces/RoundParts.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnPartialDimManager.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimGraphicLimit.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORGenDimDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

void ReadStored(const DimensionParts& parts, QORAnnDescription& description) {
  parts.GetPoints().PutInto(description);
  description.SetValue(parts.GetValue());
}

// For these kinds KeepsGeometry checks whether the elements are gone even when the dimension isn't
// marked yet.
bool HasElementsOfItsOwn(QORDrwDimType type) {
  return type == DrwDimRadiusEdge || type == DrwDimDiameterEdge || type == DrwDimChamfer || type == DrwDimRadiusTorus ||
         type == DrwDimDiameterTorus;
}

// A dimension that can't or mustn't follow its elements keeps its points and value.
bool KeepsGeometry(const DimensionParts& parts, QORDrwDimBuildOrigin origin) {
  // A SketchStrong dimension gets a null view here, so the lock of its view doesn't freeze it. A
  // view that has no lock interface counts as unlocked.
  const QORIDrwLock_var lock = parts.strength == SketchStrong ? QORIView_var() : parts.GetView();
  // DrwOriginIgnoreLock gets past the lock, but not past DimStrengthNoGeom, which has nothing to
  // follow.
  if (parts.strength == DimStrengthNoGeom || (lock && origin != DrwOriginIgnoreLock && lock->IsLocked(""))) return true;
  // The elements are checked just for kinds with elements of their own and for dimensions already
  // marked; any other goes on to be computed, and shows a loss by failing there.
  const bool mayBeLost = HasElementsOfItsOwn(parts.type) || parts.model.IsImpossibleUpdateColor(nullptr);
  return mayBeLost && QORDrwDimServices::CheckDimElts(parts.dimension, nullptr, QORDrwDimServices::ConvertedAsInPart) ==
                          DimElementsGone;
}

// The line of what a part offers goes along when the component with it is moved, or the axes of the view are.
void FollowComponent(const DimensionParts& parts, QORMathPoint2D& position) {
  const SeenPlanes now = SeenPlanes::Find(parts);
  // Has to come before Read below, which would otherwise return the remembered planes as they were
  // before the turn.
  TurnMemoryWithRoundParts(parts, now);
  const std::optional<SeenPlanes> seen = SeenPlanes::Read(parts);
  // With nothing remembered the present plane stands for the old one. The position then lands
  // where it was, and Store below lays down the first memory.
  const QORMathPlane before = seen ? now.Carry(*seen, 0) : now.view;
  if (seen && IsSamePlane(before, now.view)) return;
  // The position is lifted into space with the old plane and projected onto the present one. If
  // the origin of the view has moved by 10 along x, (30, 5) becomes (20, 5). When the view looks
  // in another direction the position stays, and just the memory is renewed.
  if (before.GetNormal().IsParallel(now.view.GetNormal())) {
    now.view.Project(before.EvalPoint(position.x, position.y), position.x, position.y);
    StorePosition(parts, position);
  }
  now.Store(parts);
}

// What a part offers. It is computed when its update asks for that; else only the line is laid anew.
HRESULT ComputeFromPart(const DimensionParts& parts, const QORBaseUnknown_var& measured, QORDrwDimBuildOrigin origin,
                        QORMathPoint2D& position, QORAnnDescription& description) {
  const QORIView_var view = parts.GetView();
  if (origin == DrwOriginGenerated) {
    FollowComponent(parts, position);
    const std::unique_ptr<QORGenDimDescription> computed(
        QORDrwDimServices::BuildGenDimPoints(parts.type, parts.dimension, measured, view, &position.x));
    // The description is assigned only after this check, so a failed computation leaves the
    // caller's description as it was.
    if (!computed || !IsFinite(*computed) || computed->IsSeenFromItsEnd()) return E_FAIL;
    description = *computed;
    return QORDrwBrokenViewServices::AdjustDimForBrokenView(view, parts.dimension, description);
  }
  ReadStored(parts, description);
  // For the remaining origins the stored points and value are the result; the line moves only for
  // DrwOriginOwnGeometry.
  if (origin != DrwOriginOwnGeometry) return S_OK;
  QORMathPoint2D shown;
  // In a broken view the line goes where the view shows the position. If that can't be computed,
  // the position is used as it stands.
  if (SUCCEEDED(QORAnnViewContAccessTool::ComputeCoordsInBrokenView(view, position, shown))) position = shown;
  description.MoveDimensionLine(position);
  return S_OK;
}

// By hand, where nothing is measured.
void MoveLine(const DimensionParts& parts, const QORMathPoint2D& position, QORAnnDescription& description) {
  description.MoveDimensionLine(position);
  double shift;
  int domain;
  // Just the returned mode counts here; shift and domain are required outputs. The place is stored
  // from the description, so the line must have been moved before.
  if (IsPlacedByElement(parts.line->GetPositioning(shift, domain))) StorePlaceOutside(parts, description);
}

// Chooses between three sources of points: the stored ones when KeepsGeometry says so,
// ComputeFromPart for an offered dimension or for one whose measured object has no representation,
// and ComputeAgain for the rest.
HRESULT BuildPoints(const DimensionParts& parts, QORDrwDimBuildOrigin origin, const QORBaseUnknown_var& measured,
                    QORAnnDescription& description) {
  QORMathPoint2D position;
  parts.annotation->GetPosition(position.x, position.y);
  const QORIDrwDimRepresentation_var representation = measured;
  if (!KeepsGeometry(parts, origin)) {
    const bool isOffered = parts.strength == GenStrong;
    const HRESULT result = !representation || isOffered
                               ? ComputeFromPart(parts, measured, origin, position, description)
                               : ComputeAgain(parts, representation, origin, position, description);
    // The extension lines are cut to what the view shows, in place, so this needs finished points.
    // An offered dimension keeps the lines it was computed with.
    if (SUCCEEDED(result) && !isOffered) QORDrwDimGraphicLimit(parts.GetView(), measured)(description);
    return result;
  }
  ReadStored(parts, description);
  // Of these two origins ComputeDescription passes on just DrwOriginBuild, and that for a chamfer
  // alone. Such a chamfer keeps its line where the stored points have it.
  if (origin != DrwOriginBuild && origin != DrwOriginProperty) MoveLine(parts, position, description);
  return S_OK;
}

// What can't be measured any more is put aside by hand all the same.
void MoveStoredLine(const DimensionParts& parts) {
  // Starts afresh, because the failed build may have left the caller's description half filled.
  QORAnnDescription description = QORDrwDimBuildServices::InitDescription(parts);
  parts.GetPoints().PutInto(description);
  QORMathPoint2D position;
  parts.annotation->GetPosition(position.x, position.y);
  MoveLine(parts, position, description);
  // A line that came out infinite or undefined isn't written, so the last usable points survive.
  if (IsFinite(description)) StoredPoints(description).PutInto(parts.line, parts.extension);
}

// ---- The stand-in for the centre of a foreshortened line

// The place of the begin point on the line that it follows, which has to run through the true centre. S_FALSE: the line
// isn't foreshortened. E_FAIL: what it follows doesn't run there.
HRESULT ComputeForeshortenedCentre(const DimensionParts& parts, QORAnnDescription& description,
                                   QORMathPoint2D& centre) {
  if (!parts.lineSlots.HasFacet(ForshortenedLineBlock.Angle.facet) ||
      !QORDrwForshortenServices::GetForshortenedDimLine(parts.dimension))
    return S_FALSE;
  const QORIAnnDimensionLineForeshortened_var line = parts.line;
  if (AnnMissing(line)) return E_UNEXPECTED;
  // One that is computed lies beside the stored line.
  parts.line->SetDimLinePoints(&description.Pt1LDC().x, &description.Pt2LDC().x, nullptr);
  int behavior = BeginPointStays;
  if (FAILED(line->GetBeginingPoint(centre)) || AnnFails(SUCCEEDED(line->GetMoveBehavior(behavior)))) return E_FAIL;
  // A computed begin point needs no line to follow: the centre read above is the answer.
  if (behavior == BeginPointIsComputed) return S_OK;

  QORAnn2DGeometry* made = nullptr;
  const HRESULT result = line->GetBeginingPointReferenceGeometry(made);
  // Takes ownership at once, so that each return below frees the geometry.
  const std::unique_ptr<QORAnn2DGeometry> geometry(made);
  // The begin point follows nothing and stays where it was read.
  if (result == S_FALSE) return S_OK;
  if (FAILED(result)) return E_FAIL;
  const auto reference = geometry ? geometry->Get<QORAnnLine2D>() : nullptr;
  if (!reference) return E_FAIL;
  const QORMathLine2D along = reference->AsLine();
  if (along.DistanceTo(description.Pt1LRC()) > GetAnnTolerance(AnnLength)) return E_FAIL;
  // Drops the begin point square onto the line: with a line along y = 0, (30, 4) becomes (30, 0).
  centre = along.EvalPoint(along.Project(centre));
  return S_OK;
}

// How the line goes on behind its end; of a chamfer, whether it has one extension line or two.
void TellRepresentation(const DimensionParts& parts, QORAnnDescription& description) {
  description.representation = parts.line->GetRepresentation();
  int chamfer = 0;
  if (const QORIDftDimChamfer_var access = parts.type == DrwDimChamfer ? parts.dimension : QORIDrwDimDimension_var();
      access && SUCCEEDED(access->GetChamferRepType(&chamfer)))
    description.SetChamferRepType(static_cast<QORDrwDimChfRepType>(chamfer));
}

}  // namespace

// Without a dimension line the description carries just type and configuration, and everything
// else keeps its default.
QORAnnDescription QORDrwDimBuildServices::InitDescription(const DimensionParts& parts) {
  QORAnnDescription description(parts.type, parts.GetConfiguration());
  if (!parts.line) return description;
  TellRepresentation(parts, description);
  if (parts.isHalf) description.dimensionMode = DrwDimHalfDim;
  if (parts.isCumulated) description.lineMode = LegacyCumulatedLine;
  unsigned left = 0, right = 0;
  parts.model.GetExtLinesVisibility(&left, &right);
  // Zero means that the model has no say, and the default stays. With left 0 and right 2 only
  // extLine2 is changed.
  if (left) description.extLine1 = static_cast<int>(left);
  if (right) description.extLine2 = static_cast<int>(right);
  description.oneSymbol = parts.hasOneSymbol;
  return description;
}

// Returns 0 when all went well, -1 when parts are missing or the centre can't be set, the failing
// HRESULT of BuildPoints, and 1 when the curvilinear line can't be built. FAILED() doesn't catch
// the 1.
int QORDrwDimBuildServices::ComputeDescription(const DimensionParts& parts, QORDrwDimBuildOrigin origin,
                                               const QORBaseUnknown_var& measured, QORAnnDescription& description) {
  if (!parts.AreThere()) return -1;
  // These origins reuse the stored geometry without measuring. A chamfer is the exception on
  // DrwOriginBuild and goes through BuildPoints.
  const bool keeps = origin == DrwOriginFactory || origin == DrwOriginProperty ||
                     (origin == DrwOriginBuild && parts.type != DrwDimChamfer);
  if (keeps) {
    ReadStored(parts, description);
  } else if (const HRESULT result = BuildPoints(parts, origin, measured, description); FAILED(result)) {
    AnnReport("QORDrwDimDimensionMdl::Build. Soft error in BuildPoints.");
    // The return below skips the rest, so value and text aren't rewritten here; the mark is what
    // tells the user that the dimension no longer follows.
    parts.model.SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
    if (origin == DrwOriginOwnGeometry) MoveStoredLine(parts);
    return result;
  }
  if (origin == DrwOriginFactory) RememberNewDimension(parts, description);

  QORMathPoint2D centre;
  const HRESULT shortened = ComputeForeshortenedCentre(parts, description, centre);
  if (FAILED(shortened)) parts.model.SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
  if (shortened == S_OK &&
      AnnFails(SUCCEEDED(QORIAnnDimensionLineForeshortened_var(parts.line)->SetCenterPoint(&centre.x))))
    return -1;
  // When the followed line misses the true centre, the begin point read before is still handed on,
  // and the marked dimension is drawn from there. S_FALSE leaves the centre that the description
  // already has.
  if (shortened != S_FALSE) description.PtLDCC() = centre;

  if (parts.type == DrwDimChamfer) {
    // Has to run before the value is written back below, since it works on the description that
    // the value is taken from.
    if (QORDrwDimServices::GetValueFromCst(parts.dimension, description, origin) == S_OK)
      QORIDrwDimDimensionMdlLocal_var(parts.dimension)->StoreChamferValues();  // another view may not show them
    else
      parts.model.SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
  }
  parts.SetValue(description.GetValue());
  QORUnicodeString text;
  // Nothing but S_OK replaces the text in the model; another success code leaves the old text.
  if (description.GetStringValue(text) == S_OK) parts.model.SetStringValue(text);
  StoredPoints(description).PutInto(parts.line, parts.extension);
  KeepValueBesideLine(parts, description.Pt1LDC().DistanceTo(description.Pt2LDC()));

  int sector = DrwDimNoSector;
  if (parts.type == DrwDimAngle) parts.dimension->GetAngleSector(sector);
  // BuildPoints is done by now, so this doesn't influence the order in which QORDrwDimGraphicLimit
  // assigned the elements to the extension lines.
  if (IsReversedSector(sector)) description.keepsOrder = 0;
  // Set again although InitDescription does it too, because ComputeFromPart may have replaced the
  // whole description with a computed one.
  description.oneSymbol = parts.hasOneSymbol;
  description.SetConfiguration(parts.GetConfiguration());
  TellRepresentation(parts, description);
  const bool isIsolated = parts.strength == DimStrengthNoGeom;
  // DrwOriginProperty always gets here. Other origins need something measured or an isolated
  // dimension, and DrwOriginFactory never does.
  if (((measured || isIsolated) && origin != DrwOriginFactory) || origin == DrwOriginProperty)
    if (FAILED(BuildCurvilinearDimLine(parts.model, origin, description))) return 1;
  return 0;
}

// ------------------------------------------------------------------------------------------- What was settled for good

namespace {
constexpr const char* ConfigurationProperty = "BuildConfiguration";
}

HRESULT QORDrwDimBuildServices::GetBuildConfiguration(QORBaseUnknown* dimension, int type, unsigned* value) {
  *value = 0;
  const QORIProperty_var properties = dimension;
  if (AnnMissing(properties)) return E_UNEXPECTED;
  // Stays 0 when the property can't be read, so a dimension without it counts as not settled.
  unsigned short stored = 0;
  ReadProperty(properties, ConfigurationProperty, stored);
  if (type == WholeConfiguration) *value = stored;
  // The last decimal digit belongs to the angle sector: 31 gives 1. A type that is neither of the
  // two gives 0 with S_OK.
  if (type == AngleSectorConfiguration) *value = stored % 10;
  return S_OK;
}

// Takes one decimal digit, 0 to 9, and just for the angle sector. A value that is already there
// isn't written again, which leaves the property untouched.
HRESULT QORDrwDimBuildServices::SetBuildConfiguration(QORBaseUnknown* dimension, int type, unsigned value) {
  unsigned current;
  if (AnnFails(value <= 9) || AnnFails(type == AngleSectorConfiguration)) return E_UNEXPECTED;
  const HRESULT result = GetBuildConfiguration(dimension, type, &current);
  if (FAILED(result) || current == value) return result;
  return WriteProperty(QORIProperty_var(dimension), ConfigurationProperty, static_cast<unsigned short>(value));
}

// Compares the normals of the remembered and the present plane, so a shift or a turn within the
// plane doesn't count. Without a memory, a view or its generation data the answer is false.
bool QORDrwDimBuildServices::IsSeenFromAnotherSide(const QORIDrwDimDimension_var& dimension) {
  const std::optional<QORMathPlane> before = ReadPlane(dimension);
  const QORIView_var view = dimension->GetView();
  return before && view && view->GetGenerationData() &&
         !before->GetNormal().IsParallel(QORAnnMathServices::GetViewPlane(view).GetNormal());
}

HRESULT QORDrwDimBuildServices::UpdateAngleSector(const DimensionParts& parts) {
  constexpr unsigned Settled = 1;
  const int version = parts.model.GetStyleVersion();
  unsigned settled = 0;
  // Only styles from version 1 up to, but not including, SinceOwnSectors need the correction.
  if (version < 1 || version >= SinceOwnSectors) return S_OK;
  const HRESULT known = GetBuildConfiguration(parts.model.GetImpl(), AngleSectorConfiguration, &settled);
  if (FAILED(known) || settled) return known;
  // Written before the work, so that the early returns and failures below count as done too, and
  // the next call stops at the check above.
  SetBuildConfiguration(parts.model.GetImpl(), AngleSectorConfiguration, Settled);  // whatever comes of it

  if (parts.type != DrwDimAngle) return S_OK;
  const QORICst_var constraint = parts.dimension->GetDimCst();
  if (!constraint) return E_FAIL;
  // One connector among the two elements is enough to go on; without any, the sector stays as it
  // is.
  if (!QORIDrwConnector_var(constraint->GetElement(1)) && !QORIDrwConnector_var(constraint->GetElement(2))) return S_OK;
  // The angle to return to is taken from the stored value and points, so this has to run before a
  // new build overwrites them.
  return ReturnToSectorLike(parts, DrawnAngle(parts.GetValue(), parts.GetPoints()));
}

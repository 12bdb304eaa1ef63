#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBuildServices.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"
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
constexpr double DefaultOffset = 5.0;  // of a line that nothing else places

void Store(QORAnnDescription& description, const DimensionParts& parts) {
  parts.line->SetDimLinePoints(&description.Pt1LDC().x, &description.Pt2LDC().x, &description.PtLDCC().x);
  parts.extension->SetExtLinePoints(&description.Pt1LDR().x, &description.Pt2LDR().x, &description.Pt1LRC().x);
}

bool IsFinite(QORAnnDescription& description) {
  double points[14];
  description.GetPoints(points);
  for (const double coordinate : points)
    if (!std::isfinite(coordinate)) return false;
  return std::isfinite(description.GetValue());
}

bool HasElementsOfItsOwn(QORDrwDimType type) {
  return type == DrwDimRadiusEdge || type == DrwDimDiameterEdge || type == DrwDimChamfer || type == DrwDimRadiusTorus ||
         type == DrwDimDiameterTorus;
}

// A dimension that can't or mustn't follow its elements keeps its points and value.
bool KeepsGeometry(const DimensionParts& parts, QORDrwDimBuildOrigin origin) {
  const QORIDrwLock_var lock = parts.strength == SketchStrong ? QORIView_var() : parts.GetView();
  if (parts.strength == DimStrengthNoGeom || (lock && origin != DrwOriginIgnoreLock && lock->IsLocked(""))) return true;
  return HasElementsOfItsOwn(parts.type) &&
         QORDrwDimServices::CheckDimElts(parts.dimension, nullptr, QORDrwDimServices::ConvertedAsInPart) ==
             DimElementsGone;
}

// ---- Through what represents the constraint

HRESULT Prepare(const QORIDrwDimRepresentation_var& representation, const DimensionParts& parts,
                const QORMathPoint2D& position, const Positioning& wanted, QORAnnLimitingPoints* limits = nullptr) {
  int measuring = DrwDimNoMeasure, lying = DrwDimNoRep;
  QORMathVector2D direction;
  const HRESULT directed = parts.model.GetMeasuringModesAndDirection(&measuring, &lying, &direction.x);
  if (FAILED(directed) && direction == QORMathVector2D()) return directed;
  const QORMathPoint2D directionPoint(direction.x, direction.y);
  representation->SetMeasuringParameter(parts.GetValue());
  double slant = 0;
  if (const QORIDrwDimExtensionLineLinear_var linear = parts.extension; linear && SUCCEEDED(linear->GetSlant(&slant)))
    representation->SetAngle(slant);
  const HRESULT result =
      representation->SetCreationData(&position, measuring, lying, &directionPoint, limits, DefaultOffset);
  return FAILED(result) ? result : representation->SetPositioning(wanted.mode, wanted.domain, wanted.shift);
}

// Radii are placed where the view shows them, everything else where it lies in the part.
void TakeOutOfBrokenView(const DimensionParts& parts, QORMathPoint2D& position) {
  if (!IsOnCircle(parts.type) || parts.strength == SketchStrong) return;
  const QORIView_var view = parts.GetView();
  QORMathPoint2D moved;
  if (SUCCEEDED(QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(view, position, moved))) position = moved;
}

// What a partial length measures between. E_FAIL: its limits make no sense any more.
HRESULT GetLimits(const DimensionParts& parts, std::unique_ptr<QORAnnLimitingPoints>& limits) {
  if (!QORAnnPartialDimManager::CanBePartial(parts.type)) return S_OK;
  const QORIView_var& view = parts.GetView();
  QORAnnPartialDimManager partial(parts.dimension);
  QORAnnLimitingPoints* found = nullptr;
  if (partial.IsPartialDimValid(view))
    partial.GetLimitingPoints(view, &found);
  else if (partial.IsPartialDimDegenerated(view))
    return E_FAIL;
  limits.reset(found);
  return S_OK;
}

HRESULT ComputeFromConstraint(const DimensionParts& parts, const QORIDrwDimRepresentation_var& representation,
                              QORDrwDimBuildOrigin origin, QORMathPoint2D& position, QORAnnDescription& description) {
  StoredPoints old(parts);
  Positioning wanted;
  wanted.mode = parts.line->GetPositioning(wanted.shift, wanted.domain);
  const Positioning before = wanted;
  const bool isOfPart = parts.GetView() && parts.GetView()->GetGenerationData();
  const QORMathPlane plane = isOfPart ? QORAnnMathServices::GetViewPlane(parts.GetView()) : QORMathPlane();
  const std::optional<QORMathPlane> oldPlane = isOfPart ? ReadPlane(parts.properties) : plane;
  const bool isTurned = !oldPlane || !IsSamePlane(*oldPlane, plane);
  const bool hasFollowedView = oldPlane && isTurned && (origin == DrwOriginUpdate || origin == DrwOriginPaste);
  if (hasFollowedView) FollowView(parts, *oldPlane, plane, old, position, wanted);
  description.SetOldPoints(old.GetCoordinates());
  if (parts.type == DrwDimChamfer)
    QORDrwDimServices::GetValueFromCst(parts.dimension, description, origin);
  else
    description.SetValue(parts.GetValue());
  const bool isFreeAngle = parts.type == DrwDimAngle && !QORDrwDimServices::DimensionInASystem(parts.dimension);
  if (parts.type == DrwDimAngle) {
    int measuring = 0, lying = 0, sector = DrwDimNoSector;
    parts.model.GetMeasuringRepresentationModes(&measuring, &lying);
    const bool isTrue = lying == DrwDimTrueDimRep && parts.GetConfiguration().IsEffective(SinceTrueAngles);
    wanted.mode = isTrue ? DimPosNone : DimPosBoth;
    if (!isTrue) wanted.shift = old.points[2].DistanceTo(old.points[0]);  // the radius of the arc
    // From behind, a line may start at its other end.
    if (!isTrue && isFreeAngle && !hasFollowedView) description.arcPlace = ReadArcPlace(parts, wanted.shift);
    parts.model.ShareAngleSector();
    parts.dimension->GetAngleSector(sector);
    representation->SetAngleCreationMode(sector);
  }
  TakeOutOfBrokenView(parts, position);

  const QORAnnDescription asked = description;
  std::unique_ptr<QORAnnLimitingPoints> limits;
  if (FAILED(GetLimits(parts, limits))) return E_FAIL;
  const auto computeAs = [&](QORDrwDimBuildOrigin as) {
    description = asked;
    return SUCCEEDED(Prepare(representation, parts, position, wanted, limits.get())) &&
           SUCCEEDED(representation->ComputeDescription(description, as)) && IsFinite(description);
  };
  const auto compute = [&] { return computeAs(origin); };
  if (!compute()) return E_FAIL;
  if (origin == DrwOriginUpdate && IsPlacedByElement(wanted.mode) && HasChangedSides(old, description)) {
    wanted.shift = -wanted.shift;
    if (!compute()) return E_FAIL;
  }
  if (hasFollowedView || origin == DrwOriginPaste) {
    StoreOrder(parts, description);
  } else if (origin == DrwOriginUpdate && HasExchangedSides(parts, old, description)) {
    ExchangeSides(parts.dimension->GetDimCst(), &QORAnnAssociativity::Side, siLeft, siRight);
    if (!compute()) return E_FAIL;
  }
  if (IsPlacedByElement(wanted.mode)) {
    const std::optional<QORMathPoint2D> outside =
        origin == DrwOriginUpdate && !isTurned ? FindPlaceOutside(parts, old, description) : std::nullopt;
    if (outside) {
      position = *outside;
      if (!computeAs(DrwOriginOwnGeometry)) return E_FAIL;
    }
    StorePlaceOutside(parts, description);
  }
  if (parts.type == DrwDimAngle) {
    const auto computeSector = [&](int sector) {
      representation->SetAngleCreationMode(sector);
      return compute();
    };
    if (hasFollowedView) {
      KeepAngle(parts, old, description, computeSector);
    } else if (origin == DrwOriginUpdate) {
      if (const std::optional<int> sector = FindSectorPastParallel(parts, old, description)) {
        if (!computeSector(*sector)) return E_FAIL;
        parts.dimension->SetAngleSector(*sector);
      } else if (isOfPart && !isTurned) {
        KeepArms(parts, old, description, computeSector);
      }
    }
  }
  Positioning found;
  representation->GetPositioning(found.mode, found.domain, found.shift);
  QORDrwBrokenViewServices::AdjustDimForBrokenView(parts.GetView(), parts.dimension, description);

  const bool hasTwoEnds = parts.type == DrwDimDiameter && !parts.hasOneSymbol;
  if (origin == DrwOriginUpdate && (IsPlacedByElement(wanted.mode) || hasTwoEnds) &&
      IsReadFromOtherEnd(old.points[1] - old.points[0], description.Pt2LDC() - description.Pt1LDC()))
    MirrorOffset(parts);

  // The next build starts from what this one has found.
  if (parts.type == DrwDimAngle) {
    const double radius = description.PtLDCC().DistanceTo(description.Pt1LDC());
    const bool isStored = asked.arcPlace.end && std::abs(radius - wanted.shift) < LengthTolerance;
    if (!isStored) StoreArcPlace(parts, isFreeAngle ? description.arcPlace : QORAnnArcPlace(), radius);
  }
  if (found.shift != before.shift && std::isfinite(found.shift))
    WriteProperty(parts.properties, "OutputDimShift", found.shift);
  if (found.domain != before.domain) WriteProperty(parts.properties, "OutputDimDomain", found.domain);
  const bool hasMoved = description.Pt1LDC().DistanceTo(old.points[0]) > LengthTolerance ||
                        description.Pt2LDC().DistanceTo(old.points[1]) > LengthTolerance;
  if (hasMoved && IsPlacedByElement(found.mode) && origin != DrwOriginOwnGeometry) {
    constexpr bool outOfBrokenView = true;  // where each build takes it from
    QORMathPoint2D place = description.Pt1LDC();
    QORDrwBrokenViewServices::AdjustDimPosForBrokenView(parts.GetView(), parts.dimension, &place.x, outOfBrokenView);
    StorePosition(parts, place);
  }
  if (isTurned) StorePlane(parts, plane);
  return S_OK;
}

// What a part offers. It is computed when its update asks for that; else only the line is laid anew.
HRESULT ComputeFromPart(const DimensionParts& parts, const QORBaseUnknown_var& measured, QORDrwDimBuildOrigin origin,
                        QORMathPoint2D& position, QORAnnDescription& description) {
  const QORIView_var view = parts.GetView();
  if (origin == DrwOriginGenerated) {
    const std::unique_ptr<QORGenDimDescription> computed(
        QORDrwDimServices::BuildGenDimPoints(parts.type, parts.dimension, measured, view, &position.x));
    if (!computed || !IsFinite(*computed) || computed->IsSeenFromItsEnd()) return E_FAIL;
    description = *computed;
    return QORDrwBrokenViewServices::AdjustDimForBrokenView(view, parts.dimension, description);
  }
  StoredPoints(parts).PutInto(description);
  description.SetValue(parts.GetValue());
  if (origin != DrwOriginOwnGeometry) return S_OK;
  QORMathPoint2D shown;
  if (SUCCEEDED(QORAnnViewContAccessTool::ComputeCoordsInBrokenView(view, position, shown))) position = shown;
  description.MoveDimensionLine(position);
  return S_OK;
}

HRESULT BuildPoints(const DimensionParts& parts, QORDrwDimBuildOrigin origin, const QORBaseUnknown_var& measured,
                    QORAnnDescription& description) {
  QORMathPoint2D position;
  parts.annotation->GetPosition(position.x, position.y);
  const QORIDrwDimRepresentation_var representation = measured;
  if (!KeepsGeometry(parts, origin)) {
    const bool isOffered = parts.strength == GenStrong;
    const HRESULT result = !representation || isOffered
                               ? ComputeFromPart(parts, measured, origin, position, description)
                               : ComputeFromConstraint(parts, representation, origin, position, description);
    if (SUCCEEDED(result) && !isOffered) QORDrwDimGraphicLimit(parts.GetView(), measured)(description);
    return result;
  }
  StoredPoints(parts).PutInto(description);
  description.SetValue(parts.GetValue());
  if (origin != DrwOriginBuild && origin != DrwOriginProperty) description.MoveDimensionLine(position);
  return S_OK;
}

// ---- The stand-in for the centre of a foreshortened line

// The place of the begin point on the line that it follows, which has to run through the true centre. S_FALSE: the line
// isn't foreshortened. E_FAIL: what it follows doesn't run there.
HRESULT ComputeForeshortenedCentre(const DimensionParts& parts, const QORMathPoint2D& trueCentre,
                                   QORMathPoint2D& centre) {
  constexpr int IsComputed = 1;
  if (!parts.lineSlots.HasFacet(ForshortenedLineBlock.Angle.facet) ||
      !QORDrwForshortenServices::GetForshortenedDimLine(parts.dimension))
    return S_FALSE;
  const QORIAnnDimensionLineForeshortened_var line = parts.line;
  if (AnnMissing(line)) return E_UNEXPECTED;
  int behavior = 2;
  if (FAILED(line->GetBeginingPoint(centre)) || AnnFails(SUCCEEDED(line->GetMoveBehavior(behavior)))) return E_FAIL;
  if (behavior == IsComputed) return S_OK;

  QORAnn2DGeometry* made = nullptr;
  const HRESULT result = line->GetBeginingPointReferenceGeometry(made);
  const std::unique_ptr<QORAnn2DGeometry> geometry(made);
  if (result == S_FALSE) return S_OK;
  if (FAILED(result)) return E_FAIL;
  const auto reference = geometry ? dynamic_cast<const QORAnnLine2D*>(geometry->GetObject()) : nullptr;
  if (!reference) return E_FAIL;
  const QORMathLine2D along = reference->AsLine();
  if (along.DistanceTo(trueCentre) > GetAnnTolerance(AnnLength)) return E_FAIL;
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

QORAnnDescription QORDrwDimBuildServices::InitDescription(const DimensionParts& parts) {
  QORAnnDescription description(parts.type, parts.GetConfiguration());
  if (!parts.line) return description;
  TellRepresentation(parts, description);
  if (parts.isHalf) description.dimensionMode = DrwDimHalfDim;
  if (parts.isCumulated) description.lineMode = LegacyCumulatedLine;
  unsigned left = 0, right = 0;
  parts.model.GetExtLinesVisibility(&left, &right);
  if (left) description.extLine1 = static_cast<int>(left);
  if (right) description.extLine2 = static_cast<int>(right);
  description.oneSymbol = parts.hasOneSymbol;
  return description;
}

int QORDrwDimBuildServices::ComputeDescription(const DimensionParts& parts, QORDrwDimBuildOrigin origin,
                                               const QORBaseUnknown_var& measured, QORAnnDescription& description) {
  if (!parts.AreThere()) return -1;
  const bool keeps = origin == DrwOriginFactory || origin == DrwOriginProperty ||
                     (origin == DrwOriginBuild && parts.type != DrwDimChamfer);
  double value = parts.GetValue();
  if (keeps) {
    StoredPoints(parts).PutInto(description);
  } else {
    const HRESULT result = BuildPoints(parts, origin, measured, description);
    if (FAILED(result)) {
      AnnReport("QORDrwDimDimensionMdl::Build. Soft error in BuildPoints.");
      parts.model.SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
      return result;
    }
    value = description.GetValue();
  }
  if (origin == DrwOriginFactory) {
    StoreOrder(parts, description);
    StorePlaceOutside(parts, description);
  }
  if (origin == DrwOriginFactory && parts.GetView() && parts.GetView()->GetGenerationData())
    StorePlane(parts, QORAnnMathServices::GetViewPlane(parts.GetView()));

  QORMathPoint2D centre;
  const HRESULT shortened = ComputeForeshortenedCentre(parts, description.Pt1LRC(), centre);
  if (FAILED(shortened)) parts.model.SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
  if (shortened == S_OK &&
      AnnFails(SUCCEEDED(QORIAnnDimensionLineForeshortened_var(parts.line)->SetCenterPoint(&centre.x))))
    return -1;
  if (shortened != S_FALSE) description.PtLDCC() = centre;

  if (parts.type == DrwDimChamfer) {
    if (QORDrwDimServices::GetValueFromCst(parts.dimension, description, origin) != S_OK)
      parts.model.SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
    value = description.GetValue();
  } else {
    description.SetValue(value);
  }
  parts.SetValue(value);
  QORUnicodeString text;
  if (description.GetStringValue(text) == S_OK) parts.model.SetStringValue(text);
  Store(description, parts);

  int sector = DrwDimNoSector;
  if (parts.type == DrwDimAngle) parts.dimension->GetAngleSector(sector);
  if (IsReversedSector(sector)) description.keepsOrder = 0;
  description.oneSymbol = parts.hasOneSymbol;
  description.SetConfiguration(parts.GetConfiguration());
  TellRepresentation(parts, description);
  const bool isIsolated = parts.strength == DimStrengthNoGeom;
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
  unsigned short stored = 0;
  ReadProperty(properties, ConfigurationProperty, stored);
  if (type == WholeConfiguration) *value = stored;
  if (type == AngleSectorConfiguration) *value = stored % 10;
  return S_OK;
}

HRESULT QORDrwDimBuildServices::SetBuildConfiguration(QORBaseUnknown* dimension, int type, unsigned value) {
  unsigned current;
  if (AnnFails(value <= 9) || AnnFails(type == AngleSectorConfiguration)) return E_UNEXPECTED;
  const HRESULT result = GetBuildConfiguration(dimension, type, &current);
  if (FAILED(result) || current == value) return result;
  return WriteProperty(QORIProperty_var(dimension), ConfigurationProperty, static_cast<unsigned short>(value));
}

namespace {

// The same directions of the extension lines, although not the same points.
bool RunsAlike(const QORMathPoint2D& foot, const QORMathPoint2D& end, const QORMathPoint2D& newFoot,
               const QORMathPoint2D& newEnd) {
  const QORMathVector2D difference = QORMathDirection2D(foot - end) - QORMathDirection2D(newFoot - newEnd);
  return difference.Norm() < LengthTolerance;
}

}  // namespace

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
  if (version < 1 || version >= SinceOwnSectors) return S_OK;
  const HRESULT known = GetBuildConfiguration(parts.model.GetImpl(), AngleSectorConfiguration, &settled);
  if (FAILED(known) || settled) return known;
  SetBuildConfiguration(parts.model.GetImpl(), AngleSectorConfiguration, Settled);  // whatever comes of it

  if (parts.type != DrwDimAngle) return S_OK;
  const QORICst_var constraint = parts.dimension->GetDimCst();
  if (!constraint) return E_FAIL;
  if (!QORIDrwConnector_var(constraint->GetElement(1)) && !QORIDrwConnector_var(constraint->GetElement(2))) return S_OK;
  const QORIDrwDimRepresentation_var representation = constraint;
  if (!parts.AreThere() || !representation) return E_FAIL;

  const StoredPoints old(parts);
  const auto& [p1, p2, centre, foot1, foot2, unused] = old.points;
  const double value = parts.GetValue();
  Positioning wanted;
  parts.line->GetPositioning(wanted.shift, wanted.domain);
  wanted.mode = DimPosBoth;
  wanted.shift = centre.DistanceTo(p1);
  QORMathPoint2D position;
  parts.annotation->GetPosition(position.x, position.y);
  int stored = DrwDimNoSector;
  parts.dimension->GetAngleSector(stored);

  std::optional<int> candidate;
  for (int attempt = DrwDimNoSector; attempt <= DrwDimSector7; ++attempt) {
    const int sector = attempt == DrwDimNoSector ? stored : attempt;
    if (attempt != DrwDimNoSector && sector == stored) continue;
    QORAnnDescription computed(DrwDimAngle, QORAnnConfiguration(version));
    representation->SetAngleCreationMode(sector);
    if (FAILED(Prepare(representation, parts, position, wanted)) ||
        FAILED(representation->ComputeDescription(computed, DrwOriginUpdate)))
      return E_FAIL;
    if (std::abs(value - computed.GetValue()) >= LengthTolerance) continue;
    if (attempt == DrwDimNoSector) return S_OK;  // it is right
    const bool isSame =
        computed.Pt1LDC().DistanceTo(p1) < LengthTolerance && computed.Pt2LDC().DistanceTo(p2) < LengthTolerance &&
        computed.Pt1LDR().DistanceTo(foot1) < LengthTolerance && computed.Pt2LDR().DistanceTo(foot2) < LengthTolerance;
    if (isSame) {
      parts.dimension->SetAngleSector(sector);
      return S_OK;
    }
    if (RunsAlike(foot1, p1, computed.Pt1LDR(), computed.Pt1LDC()) &&
        RunsAlike(foot2, p2, computed.Pt2LDR(), computed.Pt2LDC()))
      candidate = sector;
  }
  if (candidate) parts.dimension->SetAngleSector(*candidate);
  return S_OK;
}

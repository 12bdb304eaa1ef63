/*
 * Turns the stored description of a dimension into a newly computed one. The setters record what
 * the caller wants, and ComputeDescription gathers it into one request, has the expert solve it
 * and replaces the description with the result. The derived class supplies the view and the
 * elements, a placing where none was set, and the finishing steps after the expert. wanted_,
 * placing_ and kind_ live on between calls, so a computation also depends on what was set or
 * computed before it.
 */
#include "library/QORAnnDimensionRep.m/LocalInterfaces/QORDrwDimRepAdapter.h"

#include "host/drawing/constraints.h"
#include "host/drawing/view.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"

HRESULT QORDrwDimRepAdapter::SetCreationData(const QORMathPoint2D* position, int measuring, int representation,
                                             const QORMathPoint2D* direction, QORAnnLimitingPoints* limits,
                                             double offset) {
  // Tested before any member changes, so a refused call leaves the former data whole.
  if (measuring == DrwDimDirectionMeasure && AnnMissing(direction)) return E_UNEXPECTED;
  position_.reset();
  limits_.reset();
  if (position) position_ = *position;
  // The direction arrives as a point; subtracting a default point makes it the vector that wanted_
  // holds.
  if (direction) wanted_.direction = *direction - QORMathPoint2D();
  if (limits) limits_ = *limits;
  wanted_.measuring = static_cast<QORDrwDimMeasuringMode>(measuring);
  wanted_.representation = static_cast<QORDrwDimRepresentationMode>(representation);
  // An offset from SetPositioning, or a placing already computed, takes precedence over this one.
  // Otherwise it is the start value that ComputePositioning may build on.
  if (!isPositioned_) placing_.value = offset;
  return S_OK;
}

HRESULT QORDrwDimRepAdapter::SetPositioning(int mode, int domain, double offset) {
  placing_.mode = static_cast<QORDimPositioningMode>(mode);
  placing_.domain = static_cast<QORDimPositioningDomain>(domain);
  placing_.value = offset;
  isPositioned_ = true;
  return S_OK;
}
void QORDrwDimRepAdapter::Position() {
  // Once it has succeeded, ComputePositioning does not run again. That matters where it adds to
  // the offset, as it does for the length of a thread.
  if (!isPositioned_) isPositioned_ = SUCCEEDED(ComputePositioning(kind_, placing_));
}
HRESULT QORDrwDimRepAdapter::GetPositioning(int& mode, int& domain, double& offset) {
  // The placing is chosen by kind_, which ComputeDescription sets, so that call has to come first
  // where the derived class distinguishes kinds.
  Position();
  mode = placing_.mode;
  domain = placing_.domain;
  offset = placing_.value;
  return S_OK;
}

HRESULT QORDrwDimRepAdapter::SetAngleCreationMode(int sector) {
  sector_ = sector;
  return S_OK;
}
HRESULT QORDrwDimRepAdapter::SetAngle(double degrees) {
  degrees_ = degrees;
  return S_OK;
}
HRESULT QORDrwDimRepAdapter::SetMeasuringParameter(double value) {
  wanted_.value = value;
  return S_OK;
}

HRESULT QORDrwDimRepAdapter::GetViewPlane(QORMathPlane& plane) {
  const QORIView_var view = GetView();
  if (!view) return E_FAIL;
  plane = QORAnnMathServices::GetViewPlane(view);
  return S_OK;
}

namespace {

// Where the line of a distance met the extension lines before, the new one hangs on the same places of its elements.
void PickAtOldEnds(const QORAnnDescription& description, const QORMathPoint2D& position, QORAnnAnnotable& first,
                   QORAnnAnnotable& second) {
  // The line is moved in a copy, so the caller's description keeps its points. The old points
  // arrive as twelve doubles, which fill the six points in turn.
  QORAnnDescription old = description;
  QORMathPoint2D points[6];
  description.GetOldPoints(&points[0].x);
  old.SetPoints(points[0], points[1], points[2], points[3], points[4], points[5], points[5]);
  // If the line cannot be moved there, the elements keep the selection points they have.
  if (FAILED(old.MoveDimensionLine(position))) return;
  if (const auto parent = dynamic_cast<QORAnnParent*>(&first)) parent->SetSelectionPoint(old.Pt1LDC());
  if (const auto parent = dynamic_cast<QORAnnParent*>(&second)) parent->SetSelectionPoint(old.Pt2LDC());
}

}  // namespace

HRESULT QORDrwDimRepAdapter::ComputeDescription(QORAnnDescription& description, QORDrwDimBuildOrigin origin) {
  // kind_ has to be set before Position, which passes it to ComputePositioning.
  const QORDrwDimType type = kind_ = description.GetMode();
  const QORIView_var view = GetView();
  Elements elements;
  if (!view || FAILED(GetParents(description, wanted_, elements))) return E_FAIL;
  if (type == DrwDimDistance && position_ && elements.size() >= 2)
    PickAtOldEnds(description, *position_, *elements[0], *elements[1]);
  Position();

  QORAnnPlacing placing = placing_;
  // Here the point alone places the dimension, so it must be known. The local copy falls back to
  // the default offset and domain but keeps the mode, and placing_ stays as it is.
  if (placing_.mode == DimPosNone || origin == DrwOriginOwnGeometry) {
    if (AnnMissing(position_)) return E_UNEXPECTED;
    placing = {position_};
    placing.mode = placing_.mode;
  }
  // The corrected mode is written to wanted_, so it also holds for AfterCompute and for later
  // computations.
  if (!view->GetSheet() && IsCurvedLength(type) && wanted_.measuring != DrwDimTrueDimMeasure) {
    AnnReport("bad measuring mode for KVB curvilinear dimension : must be defined to DrwDimTrueDimMeasure");
    wanted_.measuring = DrwDimTrueDimMeasure;
  }
  QORAnnRequest request{type, QORAnnMathServices::GetViewPlane(view), {}, placing, description.GetConfiguration()};
  // The request holds bare pointers; elements owns the objects and lives until the function
  // returns.
  for (const auto& element : elements) request.elements.push_back(element.get());
  request.measuring = wanted_.measuring;
  request.representation = wanted_.representation;
  request.direction = wanted_.direction;
  request.limits = limits_;
  if (type == DrwDimAngle)
    request.sector = HasUnavailableParent() ? DrwDimSector0 : static_cast<QORDrwDimAngleSector>(sector_);
  if (description.representation == ChfRepTwo) request.chamferRepType = ChfRepTwo;
  request.arcPlace = description.arcPlace;
  request.slantDegrees = degrees_;
  request.isHalf = description.dimensionMode == DrwDimHalfDim;
  request.origin = origin;
  // Elements that have come to touch are measured as those are that a value has brought there.
  if (QORIDimCst_var(GetImpl())) request.constraintMode = QORCstVal_Mode_Constrained;
  const std::unique_ptr<QORAnnExpert> expert = QORAnnExpert::Compute(request);
  if (!expert) return E_FAIL;

  // The offset and domain that the expert settled on go back to placing_, so GetPositioning
  // reports them and the next computation starts from them.
  expert->GetPositioningData(placing_.value, placing_.domain);
  QORAnnDescription computed(type, description.GetConfiguration());
  expert->GetDescription(computed);
  CompleteDescription(computed);
  AfterCompute(*expert, type, wanted_);
  // The description is replaced as a whole, so what the caller had chosen is carried over first. A
  // half dimension gets LegacyHalfLine whatever its line mode was.
  computed.dimensionMode = description.dimensionMode;
  computed.lineMode = description.dimensionMode == DrwDimHalfDim ? LegacyHalfLine : description.lineMode;
  computed.representation = description.representation;
  computed.oneSymbol = description.oneSymbol;
  description = computed;
  return S_OK;
}

/*
 * Decides which dimensions can be made from one to three selections and keeps the computed data of
 * the preferred one. The measuring mode and other settings come first, then GetTypeList runs
 * Decide, which analyses the selections, lists candidates and tries to compute each suitable kind.
 * When that yields nothing, it may be repeated without the pick information or with an approximate
 * analysis. The getters afterwards answer from the reports and results of the last run. The
 * selections are changed by this, since they are formatted in place.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDecisionExpert.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/generated.h"
#include "host/drawing/toolboxes.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/DimensionCandidates.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDirection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"

// Returns null unless there are one to three selections, none of them null, and a view. The caller
// owns the new object.
QORAnnDecisionExpert* QORAnnDecisionExpert::sCreateInstance(QORIView* view, const QORListPtrQORAnnSelection& selections,
                                                            const QORAnnConfiguration& configuration) {
  if (AnnMissing(view) || AnnFails(selections.Size() >= 1 && selections.Size() <= 3)) return nullptr;
  for (int i = 1; i <= selections.Size(); ++i)
    if (AnnMissing(selections[i])) return nullptr;
  return new QORAnnDecisionExpert(view, selections, configuration);
}

QORAnnDecisionExpert::QORAnnDecisionExpert(QORIView* view, const QORListPtrQORAnnSelection& selections,
                                           const QORAnnConfiguration& configuration)
    : view_(view), viewPlane_(QORAnnMathServices::GetViewPlane(view)), configuration_(configuration) {
  // The list counts from 1, the vector from 0. The pointers are kept, so the selections have to
  // live as long as they are used here.
  for (int i = 1; i <= selections.Size(); ++i) selections_.push_back(selections[i]);
}
QORAnnDecisionExpert::~QORAnnDecisionExpert() = default;

HRESULT QORAnnDecisionExpert::SetMeasuringMode(QORDrwDimMeasuringMode mode, QORAnnDirection* direction) {
  // A plane from an earlier mode must not survive, because its presence alone switches the
  // analysis to true size.
  trueSizePlane_.reset();
  // Relies on modes and representations sharing their numbers.
  auto representation = static_cast<QORDrwDimRepresentationMode>(mode);
  if (mode == DrwDimDirectionMeasure) {
    QORMathVector2D along;
    if (!direction || FAILED(direction->GetDirection(along))) return E_FAIL;
    direction_ = along;
  } else if (mode == DrwDimTrueDimMeasure) {
    QORMathPlane plane;
    const HRESULT result =
        QORAnnExpert::FindTrueSizePlane(viewPlane_, {selections_.begin(), selections_.end()}, configuration_, plane);
    // A free-form edge may be measured in true size all the same, and drawn as the view shows it.
    const bool isFlattened = result == S_FALSE && QORDrwDimServices::CheckVariableActivation("QOR_TDE_LA");
    if (result != S_OK && !isFlattened) return E_FAIL;
    // The view plane stands in for the missing one, so the rest of the code still treats the case
    // as true size, while the representation becomes the projected one.
    trueSizePlane_ = isFlattened ? viewPlane_ : plane;
    if (isFlattened) representation = DrwDimProjectedRep;
  } else if (mode < DrwDimXMeasure || mode > DrwDimTrueDimMeasure) {
    return E_FAIL;
  }
  // Stored after the checks, so a refused mode leaves the former one in place.
  measuringMode_ = mode;
  representationMode_ = representation;
  return S_OK;
}

HRESULT QORAnnDecisionExpert::SetMode(QORDrwDimMode mode) {
  mode_ = mode;
  return S_OK;
}
HRESULT QORAnnDecisionExpert::SetLimitingPoints(QORAnnLimitingPoints* points) {
  // Null leaves the earlier limits as they are.
  if (points) limits_ = *points;
  return S_OK;
}
HRESULT QORAnnDecisionExpert::SetDimTypeToCheck(const QORDrwDimType& type) {
  typeToCheck_ = type;
  return S_OK;
}

// A positive preferred is a position in types, counted from 1. A value of -2 means that suitable
// kinds existed but none was computed.
HRESULT QORAnnDecisionExpert::GetTypeList(int& preferred, QORRawCollint& types, unsigned char secondAnalysis,
                                          unsigned char formatFlag) {
  status_ = 0;
  formatFlag_ = formatFlag;
  HRESULT result = secondAnalysis ? Decide(true, preferred, types) : DecideOnElements(preferred, types);
  // Looks at the reports of the run before. True-size measuring is excluded, as it needs the
  // elements themselves and not their drawn shape.
  const bool mayCountAsDrawn =
      measuringMode_ != DrwDimTrueDimMeasure && reports_.size() < 3 &&
      std::any_of(reports_.begin(), reports_.end(), [](const auto& each) { return each.IsIn3D(); });
  if (preferred < 0 && !secondAnalysis && mayCountAsDrawn) result = Decide(true, preferred, types);
  return result;
}

// Tries the selections as picked, then once more with their pick information cleared. A status of
// 1 tells that the second attempt succeeded.
HRESULT QORAnnDecisionExpert::DecideOnElements(int& preferred, QORRawCollint& types) {
  HRESULT result = Decide(false, preferred, types);
  if (preferred > 0 || !CanRetryOnElement()) return result;

  // Kept so that a vain attempt can be undone. After a successful one the selections stay cleared,
  // in line with the computed results.
  std::vector<QORAnnInfo> picked;
  for (QORAnnSelection* const selection : selections_) {
    constexpr QORAnnInfo asItCame = 0;
    picked.emplace_back();
    selection->GetInfo(picked.back());
    selection->SetInfo(asItCame, 0);
  }
  result = Decide(false, preferred, types);
  if (SUCCEEDED(result)) status_ = 1;
  if (preferred < 0)
    for (std::size_t i = 0; i < selections_.size(); ++i) selections_[i]->SetInfo(picked[i], 0);
  return result;
}

// Whether a pick on the axis of a round element can stand in the way.
bool QORAnnDecisionExpert::CanRetryOnElement() const {
  const auto isPickedOnAxis = [](const QORAnnReport& report) { return report.info == AnnPickAxis; };
  const auto isLineOf = [&](const QORAnnReport& report, QORAnnSurfType surface) {
    return report.geometry.GetGeometryType() == d2Line && report.surface == surface && isPickedOnAxis(report);
  };
  if (reports_.size() == 1) return isLineOf(reports_[0], stCone);
  if (reports_.size() != 2) return false;
  const auto isRound = [](const QORAnnReport& report) {
    const QORAnn2DType type = report.geometry.GetGeometryType();
    return type == d2Circle || type == d2Ellipse;
  };
  return (std::any_of(reports_.begin(), reports_.end(), isRound) &&
          std::any_of(reports_.begin(), reports_.end(), isPickedOnAxis)) ||
         isLineOf(reports_[0], stCylinder) || isLineOf(reports_[1], stCylinder);
}

// The second info and the plane are set before formatting, which has to take them into account.
void QORAnnDecisionExpert::Analyze(QORAnnSelection& selection, bool isApproximate) const {
  selection.SetSecondInfo(QORAnnWTorus::AnyToMeasure);
  if (trueSizePlane_) selection.SetTrueDimPlane(*trueSizePlane_);
  const auto onItem = dynamic_cast<QORAnn3D2DSelection*>(&selection);
  if (!onItem) {
    selection.FormatData();
    return;
  }
  const auto format = [&](QORAnn3DType wanted) {
    return onItem->FormatReliantData(measuringMode_, isApproximate, wanted, formatFlag_,
                                     trueSizePlane_ ? &*trueSizePlane_ : nullptr, AnnAllPieces);
  };
  // The second try asks for a plane instead of leaving the type open. It is left out in true size.
  if (FAILED(format(d3Undef)) && !trueSizePlane_) format(d3Plane);
}

// Needs trueSizePlane_ to be set. The plane is first brought into the element's own frame, where
// the 3D geometry is given.
bool QORAnnDecisionExpert::IsIncluded(const QORAnnSelection& selection, const QORAnnReport& report) const {
  const QORMathPlane plane = selection.IntoElement(*trueSizePlane_);
  if (report.surface == stSphere || report.geometry3D.IsIncluded(plane)) return true;
  // Circles that are seen edge-on there have their diameter in it.
  QORMathPlane support;
  return (report.edge == etCircle || report.edge == etEllipse) && report.geometry3D.GetObject() &&
         SUCCEEDED(report.geometry3D.GetObject()->GetSupportPlane(support)) &&
         support.GetNormal().IsOrthogonal(plane.GetNormal());
}

// Of what counts as the view draws it, a dimension keeps a copy. There are such copies of lines and circles only.
bool QORAnnDecisionExpert::CanBeHeld(const QORAnnSelection& selection, const QORAnnReport& report) {
  QORIDrawItem_var item;
  // Elements of a part pass, as do selections without a drawn item.
  if (report.IsIn3D() || FAILED(selection.GetDrawItem(item))) return true;
  const QORAnn2DType type = report.geometry.GetGeometryType();
  return type == d2Line || type == d2Circle;
}

// Starts by clearing the results of the former run, so an early return leaves no types and a
// preferred of -1. The pointer to the preferred result goes too, since it points into the cleared
// vector.
HRESULT QORAnnDecisionExpert::Decide(bool isApproximate, int& preferred, QORRawCollint& types) {
  preferred = -1;
  types = {};
  reports_.clear();
  computed_.clear();
  preferred_ = nullptr;
  sector_ = DrwDimNoSector;
  for (QORAnnSelection* const selection : selections_) {
    Analyze(*selection, isApproximate);
    const QORAnnReport& report = reports_.emplace_back(*selection, trueSizePlane_.has_value());
    if (!CanBeHeld(*selection, report)) return E_FAIL;
    if (!trueSizePlane_) continue;
    // True size needs an element of the part, and a section profile is not accepted as one.
    if (!report.IsIn3D() || report.profile) return E_FAIL;
    if (selections_.size() > 1 && !IsIncluded(*selection, report)) {
      // Lets the caller tell elements outside the common plane from other failures.
      status_ = -1;
      return E_FAIL;
    }
  }

  DimensionCandidates candidates;
  const bool isViewOf3DAnnotations = QORDfsPrivateSpecToolbox::IsItAViewForKVB(view_) == S_OK;
  const HRESULT result = ListDimensionCandidates(reports_, measuringMode_, isViewOf3DAnnotations, candidates);
  bool isAnySuitable = false;
  for (const QORDrwDimType kind : candidates.kinds) {
    if (!Suits(kind)) continue;
    isAnySuitable = true;
    // Compute stores its result only when it returns true, so types and computed_ stay in step and
    // share their positions.
    if (Compute(kind)) types.Append(kind);
  }
  // The preferred position fits only the complete list. If a distance drops out of distance and
  // angle with preference 2, the angle moves to 1, so the first remaining kind is taken.
  if (types.Size() == static_cast<int>(candidates.kinds.size()))
    preferred = candidates.preferred;
  else if (types.Size() > 0)
    preferred = 1;
  else if (isAnySuitable)
    preferred = -2;
  // Set after the loop because a growing vector would move its entries and leave the pointer
  // dangling.
  if (preferred > 0) preferred_ = &computed_[preferred - 1];
  // Tells how the listing went. It can be a success even though types is empty.
  return result;
}

// Whether the kind can take part in what the dimension is made for, and be measured that way.
bool QORAnnDecisionExpert::Suits(QORDrwDimType kind) const {
  switch (mode_) {
    case DrwDimClassical:
    case DrwDimCumulateSystem:
    case DrwDimHalfDimSystem:
      break;
    case DrwDimCumulate:
    case DrwDimChained:
    case DrwDimStacked:
      if (!AnnDimKindHas(kind, AnnKindAccumulates)) return false;
      break;
    case DrwDimHalfDim:
      if (!AnnDimKindHas(kind, AnnKindHasHalf)) return false;
      break;
    default:
      return false;
  }
  // 3D annotations lie in the plane of their view. Only the lengths of curves may differ from what it shows.
  if (trueSizePlane_ && !IsCurvedLength(kind) && QORDfsPrivateSpecToolbox::IsItAViewForKVB(view_) == S_OK) return false;
  const bool isAlongAxis = measuringMode_ == DrwDimXMeasure || measuringMode_ == DrwDimYMeasure;
  // Curved lengths do not depend on an axis, so along x or y they are checked as if projected.
  return AnnCanMeasure(kind, IsCurvedLength(kind) && isAlongAxis ? DrwDimProjectedMeasure : measuringMode_,
                       representationMode_);
}

// Builds the dimension on trial with a standard position and keeps its description and
// associativity. A kind that cannot be built returns false, and Decide goes on with the next.
bool QORAnnDecisionExpert::Compute(QORDrwDimType kind) {
  // Asking for a curvilinear length admits the circular one, which is the same measure on a
  // circle.
  const bool isAsked = typeToCheck_ == DrwDimNoType || typeToCheck_ == kind ||
                       (typeToCheck_ == DrwDimLengthCurvilinear && kind == DrwDimLengthCircular);
  if (!isAsked) return false;
  try {
    constexpr double shift = 5;
    QORAnnRequest request{kind,
                          viewPlane_,
                          {selections_.begin(), selections_.end()},
                          {{}, shift, DimPosDomain1, DimPosFirst},
                          configuration_};
    request.measuring = measuringMode_;
    request.representation = representationMode_;
    request.direction = direction_;
    request.trueSizePlane = trueSizePlane_;
    request.limits = limits_;
    request.isQuick = true;
    // All of a split edge was analysed, but its length is that of the piece that was picked.
    std::unique_ptr<QORAnnSelection> piece;
    if (IsLength(kind) && selections_.size() == 1) {
      // Formatting a copy leaves the selection as it was analysed for the other kinds. The request
      // holds a plain pointer to it, so the copy is declared before the expert and outlives it.
      piece.reset(selections_[0]->Copy());
      const auto onItem = dynamic_cast<QORAnn3D2DSelection*>(piece.get());
      if (onItem && FAILED(onItem->FormatFor(kind, measuringMode_, trueSizePlane_ ? &*trueSizePlane_ : nullptr)))
        return false;
      request.elements = {piece.get()};
    }
    const std::unique_ptr<QORAnnExpert> expert = QORAnnExpert::Compute(request);
    if (!expert) return false;

    QORAnnDescription description(kind, configuration_);
    expert->GetDescription(description);
    if (kind == DrwDimAngle) {
      sector_ = expert->GetComputedAngleSector();
      // A value above QORPI belongs to the other side of the lines, so the sector is replaced by
      // its complement.
      if (description.GetValue() > QORPI) QORDrwDimServices::GetComplementaryAngleSector(sector_, sector_);
    }
    std::vector<QORAnnAssociativity> records;
    for (int i = 1; i <= static_cast<int>(selections_.size()); ++i) expert->GetAssociativity(i, records.emplace_back());
    // Comes last, so that an exception on the way leaves no entry without a matching type.
    computed_.push_back({description, std::move(records)});
    return true;
  } catch (const QORError::ThrowSmartPtr&) {
    // A failed call to the host rules out this kind alone, not the whole decision.
    return false;
  }
}

// Fails until a run of GetTypeList has found a preferred kind, and again after one that has not.
HRESULT QORAnnDecisionExpert::GetDescriptionOfPreferencial(QORAnnDescription& description) const {
  if (!preferred_) return E_FAIL;
  description = preferred_->description;
  return S_OK;
}

HRESULT QORAnnDecisionExpert::GetAssociativityOfPreferencial(QORAnnAssociativity& record, int selection) const {
  // Selections are counted from 1, as in the list that they came from.
  if (!preferred_ || selection < 1 || selection > static_cast<int>(preferred_->records.size())) return E_FAIL;
  record = preferred_->records[selection - 1];
  return S_OK;
}

// Has to follow GetTypeList, whose first report it reads. Entries are appended, and the list is
// not cleared here.
HRESULT QORAnnDecisionExpert::CurvilinearPossibleReps(QORRawCollint& representations) const {
  if (AnnFails(!reports_.empty(), "nothing was decided yet")) return E_UNEXPECTED;
  const QORAnn2DGeometry& geometry = reports_[0].geometry;
  if (geometry.GetGeometryType() == d2Undef || geometry.GetGeometryType() == d2Point) return E_FAIL;
  // Views of 3D annotations are handled like ordinary ones, even with a true-size plane.
  const bool isTrueSize = trueSizePlane_ && QORDfsPrivateSpecToolbox::IsItAViewForKVB(view_) != S_OK;
  const bool knowsBoth = QORDrwDimServices::CheckVariableActivation("QOR_TDE_LA");
  if (!isTrueSize || knowsBoth) {
    if (geometry.IsOffsetable()) representations.Append(DrwDimRep7);
    representations.Append(DrwDimRep6);
    // A closed curve has no two separate ends between which a straight dimension line could run.
    if (!geometry.IsClosed())
      for (const int straight : {DrwDimProjectedRep, DrwDimXRep, DrwDimYRep}) representations.Append(straight);
  }
  if (!isTrueSize) return S_OK;
  const QORAnn3DGeoObject* const curve = reports_[0].geometry3D.GetObject();
  QORMathPlane support;
  // Without a 3D curve there is nothing that could leave the plane, so it counts as flat.
  const bool isFlat = !curve || SUCCEEDED(curve->GetSupportPlane(support));
  const bool isEdgeOn = std::abs(viewPlane_.GetNormal() * trueSizePlane_->GetNormal()) <= GetAnnTolerance(AnnLength);
  // With both forms known, true size is offered for a flat curve whose plane is not seen edge-on;
  // without that setting it is the single choice.
  if (!knowsBoth || (isFlat && !isEdgeOn)) representations.Append(DrwDimTrueDimRep);
  return S_OK;
}

/*
 * Resolves the one or two points that limit a partial length dimension, and hands them out as
 * coordinates or as elements to link to. The constructors fill up to two limits, from drawn
 * points, from the limiting elements of an existing dimension or from selections, and look up the
 * place of each in the view and in the model. The queries then work on these stored places. A
 * shared flag marks the dimension as degenerated; nothing here clears it, so once a constructor or
 * a query has set it, later requests for the points fail for whatever view.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnPartialDimManager.h"

#include "host/drawing/elements_2d.h"
#include "interfaces/connector.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/HalfMade.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

// Leaves the point empty if the geometry is not of the wrapper's kind; callers take that as "no
// place known".
template <class Wrapper, class Point, class Geometry>
void Read(const Geometry& geometry, std::optional<Point>& point) {
  if (const auto found = geometry.template Get<Wrapper>()) point = found->AsPoint();
}

}  // namespace

bool QORAnnPartialDimManager::CanBePartial(int type) { return IsLength(type); }

// Anything that is not a 2D point counts as absent. Without the first point no limit is kept, and
// the queries fail for want of one.
QORAnnPartialDimManager::QORAnnPartialDimManager(const QORBaseUnknown_var& first, const QORBaseUnknown_var& second,
                                                 const QORAnnConfiguration& configuration)
    : configuration_(configuration) {
  for (const QORBaseUnknown_var& point : {first, second}) {
    const QORIDrwEltInView_var drawn = IDMPoint2D_var(point) ? point : QORBaseUnknown_var();
    // Has to come before the check below: an absent second point is a normal case, a dimension
    // with a single limit, while an absent first one is not.
    if (!drawn && count_ > 0) return;
    if (AnnMissing(drawn)) return;
    Limit& limit = limits_[count_++];
    limit.selection = std::make_unique<QORAnnSelection>(drawn->GetParentView(), point, nullptr, nullptr, AnnPickElement,
                                                        configuration);
    Find(limit);
  }
}

// If it returns early, the count stays 0, which makes the points unavailable even where the
// dimension isn't marked as degenerated.
QORAnnPartialDimManager::QORAnnPartialDimManager(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (AnnMissing(model)) return;
  configuration_ = GetConfigurationOf(dimension);
  if (!CanBePartial(dimension->GetDimensionType())) return;
  QORListValQORBaseUnknown_var elements;
  const HRESULT result = model->GetLimitingElements(elements);
  // S_FALSE marks the dimension and then also leaves at the next line, so no limit is read.
  if (result == S_FALSE) isDegenerated_ = true;
  if (result != S_OK || AnnFails(elements.Size() <= 2)) return;
  count_ = elements.Size();
  if (count_ == 1 && !configuration_.IsEffective(SinceSingleLimits)) isDegenerated_ = true;
  isTrueSize_ = DimensionModes(model).measuring == DrwDimTrueDimMeasure;
  for (int i = 0; i < count_; ++i) {
    // The list counts from 1, the limits from 0.
    limits_[i].element = elements[i + 1];
    Find(limits_[i]);
  }
}

// The first selection is no limit and is passed over: three selections give two limits, taken from
// the second and the third.
QORAnnPartialDimManager::QORAnnPartialDimManager(QORDrwDimType type, const QORListPtrQORAnnSelection& selections,
                                                 const QORAnnConfiguration& configuration, unsigned char followsPart)
    : followsPart_(followsPart != 0), configuration_(configuration) {
  if (AnnFails(selections.Size() == 2 || selections.Size() == 3) || AnnFails(CanBePartial(type))) return;
  count_ = selections.Size() - 1;
  for (int i = 0; i < count_; ++i) {
    if (AnnMissing(selections[i + 2])) {
      isDegenerated_ = true;
      return;
    }
    // The limit owns a copy, so it doesn't depend on how long the caller's list lives.
    limits_[i].selection.reset(selections[i + 2]->Copy());
    Find(limits_[i]);
  }
}

// A limit that gives no point of the view makes the whole dimension degenerated.
void QORAnnPartialDimManager::Find(Limit& limit) {
  QORAnn2DGeometry flat;
  QORAnn3DGeometry inSpace;
  if (limit.selection) {
    if (const auto onItem = dynamic_cast<QORAnn3D2DSelection*>(limit.selection.get())) {
      constexpr unsigned char noOption = 0;
      onItem->FormatReliantData(DrwDimDirectionMeasure, !followsPart_, d3Undef, noOption, nullptr, AnnAllPieces);
    } else {
      limit.selection->FormatData();
    }
    limit.selection->Get2DGeometry(flat, 0);
    limit.selection->Get3DWFGeometry(inSpace);
  } else {
    const int state = QORDrwDimServices::IsParentAvailable(limit.element);
    // In any other state of the parent both geometries stay empty, and the limit ends up without a
    // place.
    if (state == DimParentDrawn || state == DimParentInPart || state == DimParentConverted)
      QORDrwDimServices::Get2DElem(limit.element, configuration_, flat, inSpace);
  }
  Read<QORAnnPoint2D>(flat, limit.place);
  Read<QORAnnPoint>(inSpace, limit.placeInModel);
  // A place in the model may be lacking; only a true size measure insists on it, in
  // GetLimitingPoints.
  if (!limit.place) isDegenerated_ = true;
}

// Needs two limits with a place in the view, as both are dereferenced unchecked; GetLimitingPoints
// makes sure of it. Points that coincide in the model are refused even if they are drawn apart.
bool QORAnnPartialDimManager::AreApart(QORIView* view) const {
  const Limit &first = limits_[0], &second = limits_[1];
  if (first.placeInModel && second.placeInModel && first.placeInModel->DistanceTo(*second.placeInModel) < tolerance)
    return false;
  // Only S_FALSE tells of different break sections; any other result, a failure too, lets the
  // points pass.
  return first.place->DistanceTo(*second.place) >= tolerance &&
         QORAnnViewContAccessTool::ArePointsInSameBreakSection(view, *first.place, *second.place) != S_FALSE;
}

// The pointer must come in as null. On success the caller owns the new object; on failure it stays
// null.
HRESULT QORAnnPartialDimManager::GetLimitingPoints(QORIView* view, QORAnnLimitingPoints** points) {
  if (AnnFails(points && !*points)) return E_UNEXPECTED;
  if (count_ == 0 || isDegenerated_) return E_FAIL;
  const Limit &first = limits_[0], &second = limits_[1];
  // With a single limit the second place is empty by nature, so it isn't asked for.
  const bool isKnownInModel = first.placeInModel && (count_ == 1 || second.placeInModel);
  if ((count_ == 2 && !AreApart(view)) || (isTrueSize_ && !isKnownInModel)) {
    isDegenerated_ = true;
    return E_FAIL;
  }
  *points = new QORAnnLimitingPoints(first.place, second.place, first.placeInModel, second.placeInModel);
  return S_OK;
}

// The list is filled only once every limit has its element; otherwise it comes back empty. It
// works from selections, so limits read from an existing dimension are refused.
HRESULT QORAnnPartialDimManager::GetLimitingElements(QORIView* view, QORListValQORBaseUnknown_var& elements,
                                                     QORIContainer* container) {
  elements = {};
  QORListValQORBaseUnknown_var found, given;
  // Undoes a run that fails halfway. The connectors that a selection already had are listed apart,
  // to tell them from those created here.
  const auto refuse = [&] {
    DeleteMade(found, given);
    return E_FAIL;
  };
  for (int i = 0; i < count_; ++i) {
    QORAnnSelection* const selection = limits_[i].selection.get();
    if (!selection) return refuse();
    QORBaseUnknown_var element;
    QORIDrwConnector_var connector;
    selection->GetGeometry(element);
    // What is neither wireframe geometry nor a point on a curve is linked through a connector: the
    // one the selection has, or else a new one in the given container or, without that, in the
    // view's own.
    if (!QORI2DWFGeometry_var(element) && !QORI2DPointOnCurve_var(element)) {
      if (SUCCEEDED(selection->GetDrwConnector(connector))) {
        given.Append(connector);
      } else {
        const QORISpecObject_var viewFeature = view;
        QORIContainer_var target = container;
        if (!target && viewFeature) target = viewFeature->GetFeatContainer();
        if (!view || !target) return refuse();
        QORAnnAssociativity record;
        selection->GetAssociativity(record);
        connector = QORDrwDimServices::CreateConnectorFromSelection(target, *selection, record, view);
      }
      element = connector;
    } else if (!IDMPoint2D_var(element)) {
      // Drawn geometry can limit the dimension only if it is a point; a line or a circle is
      // refused.
      element = nullptr;
    }
    if (!element) return refuse();
    found.Append(element);
  }
  elements = found;
  return count_ ? S_OK : E_FAIL;
}

bool QORAnnPartialDimManager::IsPartialDimValid(QORIView* view) {
  QORAnnLimitingPoints* points = nullptr;
  const HRESULT result = GetLimitingPoints(view, &points);
  delete points;
  return SUCCEEDED(result);
}

// Two limits may turn out to coincide only when the points are asked for, so that check runs
// first. Without limits, just the flag counts: the dimension can be invalid and yet not
// degenerated.
bool QORAnnPartialDimManager::IsPartialDimDegenerated(QORIView* view) {
  if (!isDegenerated_ && count_ > 0) IsPartialDimValid(view);
  return isDegenerated_;
}

// Elements are kept only for a dimension that exists already; with limits made from points or
// selections this is false.
bool QORAnnPartialDimManager::HasPointLimitingElement() const {
  return IDMPoint2D_var(limits_[0].element) || IDMPoint2D_var(limits_[1].element);
}

// Gives 0 if no limit is found off the curve, 1 if one is, and E_UNEXPECTED if the measured
// element or the first limit is absent.
int QORAnnPartialDimManager::IsAnyLimitingPointOffCurve(const QORBaseUnknown_var& measured,
                                                        const QORBaseUnknown_var& first,
                                                        const QORBaseUnknown_var& second) {
  if (AnnMissing(measured) || AnnMissing(first)) return E_UNEXPECTED;
  const QORAnnConfiguration& configuration = QORAnnConfiguration::AnnGvqConfig;
  QORAnn2DGeometry unused;
  QORAnn3DGeometry curve;
  QORDrwDimServices::Get2DElem(measured, configuration, unused, curve);
  for (const QORBaseUnknown_var& limit : {first, second}) {
    if (!limit) continue;
    QORAnn3DGeometry inSpace;
    std::optional<QORMathPoint> place;
    QORDrwDimServices::Get2DElem(limit, configuration, unused, inSpace);
    Read<QORAnnPoint>(inSpace, place);
    double distance = 0;
    const bool isOn = place && SUCCEEDED(curve.DistanceWithPoint(*place, distance, nullptr)) && distance < tolerance;
    // A first limit without a place in the model counts as off the curve, a second one is passed
    // over. Where a place is known, a distance that can't be computed counts as off, too.
    if (!isOn && (place || limit == first)) return 1;
  }
  return 0;
}

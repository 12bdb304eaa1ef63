#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngineServices.h"

#include <algorithm>
#include <numeric>

#include "host/drawing/records.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

namespace {

constexpr int placeValue = 1;  // of QORIDrwDimDimension::PositionFromPoint
constexpr int keepSector = 0;

bool IsOn(const QORMathPoint2D& point, const QORMathPoint2D& origin, const QORMathVector2D& direction) {
  return QORMathLine2D(origin, direction).DistanceTo(point) < GetDrwTolerance(1);
}

}  // namespace

HRESULT QORDrwSystemEngineServices::PlaceValue(const QORIDrwDimDimension_var& member, const QORMathPoint2D& target) {
  if (!member) return E_FAIL;
  const int moved = member->PositionFromPoint(target, placeValue, keepSector);
  const QORIDrwDimDimensionMdl_var model = member;
  ANN_CHECK(model);
  constexpr int isCentred = 1, firstVersionWithOffsets = 51600;
  if (moved == isCentred && model->GetStyleVersion() >= firstVersionWithOffsets) {
    const QORIDrwDimValue_var value = member->GetValue();
    ANN_CHECK(value);
    // An offset of nothing would centre the value again when the line changes.
    constexpr double barelyOff = 0.002;
    double along = 0.0, across = 0.0;
    value->GetOffset(along, across);
    value->SetOffset(barelyOff, across);
  }
  RefreshProperties(member);
  return S_OK;
}

HRESULT QORDrwSystemEngineServices::MoveValueTo(const QORIDrwDimDimension_var& member, const QORMathPoint2D& target) {
  if (!member) return E_INVALIDARG;
  const MemberGeometry geometry(member);
  const bool isAngle = IsAngle(member);
  if (isAngle && !(geometry.normal == QORMathVector2D())) {
    if (IsOn(target, geometry.middle, geometry.normal)) {
      const QORMathPoint2D position = GetValuePosition(member);
      if (IsOn(target, position, position - geometry.centre)) return S_OK;
      member->PositionFromPoint(geometry.middle, placeValue, keepSector);
      RefreshProperties(member);
      return S_OK;
    }
    member->PositionFromPoint(target, placeValue, keepSector);
  }

  const QORMathPoint2D position = GetValuePosition(member);
  QORMathPoint2D place = target;
  QORMathPoint2D corner, opposite;
  if (SUCCEEDED(GetFarthestPair(GetValueBox(member), corner, opposite)))
    place += position - (corner + 0.5 * (opposite - corner));
  if (IsOn(place, position, isAngle ? position - geometry.centre : geometry.normal)) return S_OK;

  constexpr int automatic = 2;
  int mode = 0;
  member->GetAutoMode(&mode);
  if (mode != automatic) member->SetAutoMode(automatic);
  return PlaceValue(member, place);
}

void QORDrwSystemEngineServices::SortByKeys(SystemMembers& members, std::vector<double>& keys) {
  std::vector<std::size_t> order(members.size());
  std::iota(order.begin(), order.end(), 0);
  std::stable_sort(order.begin(), order.end(), [&](std::size_t a, std::size_t b) { return keys[a] < keys[b]; });
  SystemMembers sortedMembers;
  std::vector<double> sortedKeys;
  for (const std::size_t i : order) {
    sortedMembers.push_back(members[i]);
    sortedKeys.push_back(keys[i]);
  }
  members = std::move(sortedMembers);
  keys = std::move(sortedKeys);
}

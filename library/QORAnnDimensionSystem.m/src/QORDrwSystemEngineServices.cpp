/*
 * Moves the value of a dimension to a given point and leaves it alone when it already stands
 * there. PlaceValue hands the point straight to the member, while MoveValueTo first allows for the
 * gap between the value's position and the middle of its box and then ends in PlaceValue. Each
 * actual move is followed by a refresh of the member's properties.
 */
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngineServices.h"

#include "host/drawing/records.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"

namespace {

// An offset of nothing would centre a value again when its line changes. Millimetres on paper.
constexpr double barelyOff = 0.002;

// Whether the value is level with the place across its line, or as good as that.
bool StandsRight(const QORIDrwDimDimension_var& member, const QORMathPoint2D& value, const QORMathPoint2D& place,
                 const QORMathVector2D& across) {
  // The distance is taken to a line through the value, so a shift along `across` counts for
  // nothing.
  const double distance = QORMathLine2D(value, across).DistanceTo(place);
  return distance < GetDrwTolerance(DrwLength) ||
         distance < GetDrwTolerance(DrwLength) + barelyOff * GetInverseViewScale(member);
}

}  // namespace

HRESULT QORDrwSystemEngineServices::PlaceValue(const QORIDrwDimDimension_var& member, const QORMathPoint2D& target) {
  if (!member) return E_FAIL;
  const int moved = member->PositionFromPoint(target, DimMovesValue, DimSectorFromPoint);
  const QORIDrwDimDimensionMdl_var model = member;
  ANN_CHECK(model);
  if (moved == S_FALSE && model->GetStyleVersion() >= SinceValueOffsets) {
    const QORIDrwDimValue_var value = member->GetValue();
    ANN_CHECK(value);
    // Only the offset along the line is replaced; the one across is read first so that it can be
    // written back unchanged.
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
    if (QORMathLine2D(geometry.middle, geometry.normal).DistanceTo(target) < GetDrwTolerance(DrwLength)) {
      const QORMathPoint2D position = GetValuePosition(member);
      if (StandsRight(member, position, target, position - geometry.centre)) return S_OK;
      member->PositionFromPoint(geometry.middle, DimMovesValue, DimSectorFromPoint);
      RefreshProperties(member);
      return S_OK;
    }
    // The angle goes to the target before its box and position are read below, so the correction
    // is worked out from where it stands then.
    member->PositionFromPoint(target, DimMovesValue, DimSectorFromPoint);
  }

  QORMathPoint2D corner, opposite;
  const bool hasBox = SUCCEEDED(GetFarthestPair(GetValueBox(member), corner, opposite));
  const QORMathPoint2D middle = hasBox ? corner + 0.5 * (opposite - corner) : GetValuePosition(member);
  if (!isAngle && StandsRight(member, middle, target, geometry.normal)) return S_OK;
  // With position (10, 0), box middle (10, 3) and target (20, 3), the place becomes (20, 0), which
  // brings the middle of the box onto the target.
  const QORMathPoint2D position = GetValuePosition(member), place = target + (position - middle);
  if (isAngle && StandsRight(member, position, place, position - geometry.centre)) return S_OK;

  int mode = 0;
  member->GetAutoMode(&mode);
  if (mode != DimPlacedAutomatically) member->SetAutoMode(DimPlacedAutomatically);
  return PlaceValue(member, place);
}

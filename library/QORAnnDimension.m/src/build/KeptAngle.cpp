// What keeps an angle the same one while its lines turn, or its view does.
#include <algorithm>
#include <cmath>
#include <memory>

#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

// Bounds radians and differences of unit vectors below as well as lengths.
constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// An angle reduced to what tells it from the others at its vertex. The value alone can't: the
// opposite sector has the same one, but its middle points the other way. Arms along x and y add up
// to (1, 1), which is turned to (-1, -1) if the value is 270 degrees, as the angle then lies on
// the far side.
struct DrawnAngle {
  DrawnAngle(double radians, const QORMathPoint2D& start, const QORMathPoint2D& end, const QORMathPoint2D& centre)
      : radians(radians), middle(QORMathDirection2D(start - centre) + QORMathDirection2D(end - centre)) {
    if (radians > QORPI) middle = -middle;
  }
  explicit DrawnAngle(QORAnnDescription& description)
      : DrawnAngle(description.GetValue(), description.Pt1LDC(), description.Pt2LDC(), description.PtLDCC()) {}
  bool IsLike(const DrawnAngle& other) const {
    return std::abs(radians - other.radians) < LengthTolerance && (middle - other.middle).Norm() < LengthTolerance;
  }

  double radians;
  QORMathVector2D middle;  // from the vertex into the angle
};

// False as well if there is no constraint or one of its two elements is missing.
bool AreElementsInPart(const QORICst_var& constraint) {
  for (int i : {1, 2}) {
    const QORBaseUnknown_var element = constraint ? constraint->GetElement(i) : QORBaseUnknown_var();
    if (!element || QORDrwDimServices::IsParentAvailable(element) != DimParentInPart) return false;
  }
  return true;
}

}  // namespace

// Expects the parts to hold the former value still, and old the former ends and, as its third
// point, the vertex. Each compute changes the description, which is then compared with the former
// angle; the first sector that matches is stored.
void KeepAngle(const DimensionParts& parts, const StoredPoints& old, QORAnnDescription& description,
               const ComputeSector& compute) {
  const DrawnAngle before(parts.GetValue(), old.points[0], old.points[1], old.points[2]);
  if (DrawnAngle(description).IsLike(before)) return;
  for (int sector = DrwDimSector0; sector <= DrwDimSector7; ++sector)
    if (compute(sector) && DrawnAngle(description).IsLike(before)) {
      parts.dimension->SetAngleSector(sector);
      return;
    }
  int present = DrwDimNoSector;  // the part has changed at the same time
  parts.dimension->GetAngleSector(present);
  // The search has left the description in another sector, so the present one has to be computed
  // anew.
  compute(present);
}

// Picks the sector whose arms lie nearest to the former ones, once an arm has turned by more than
// a quarter. A turn common to both arms is left alone, unless it is exactly half a turn.
void KeepArms(const DimensionParts& parts, const StoredPoints& old, QORAnnDescription& description,
              const ComputeSector& compute) {
  const QORMathDirection2D arms[] = {old.points[0] - old.points[2], old.points[1] - old.points[2]};
  // Reads the description at each call, so after a compute it gives the arms of that sector.
  const auto getArm = [&](int i) {
    return QORMathDirection2D((i ? description.Pt2LDC() : description.Pt1LDC()) - description.PtLDCC());
  };
  // Cosine and sine of the turn from the former arm to the present one: (1, 0) is no turn, (-1, 0)
  // a reversal.
  const auto getTurn = [&](int i) { return QORMathVector2D(arms[i] * getArm(i), Cross(arms[i], getArm(i))); };
  const QORMathVector2D turn = getTurn(0), reversal(-1, 0);
  const bool isTurnedAsAWhole =
      (turn - getTurn(1)).Norm() < LengthTolerance && (turn - reversal).Norm() > LengthTolerance;
  if (isTurnedAsAWhole || (turn.x >= 0 && getTurn(1).x >= 0) || !AreElementsInPart(parts.dimension->GetDimCst()))
    return;
  int best = DrwDimNoSector;
  parts.dimension->GetAngleSector(best);
  double least = GetDrwTolerance(DrwInfinity);
  for (int sector = DrwDimSector0; sector <= DrwDimSector7; ++sector) {
    if (!compute(sector)) continue;
    // Arms in their former place with the former value give 0; both reversed with the same value
    // give 2 + 2 + 0 = 4. On a tie the lower sector stays.
    const double change = (arms[0] - getArm(0)).Norm() + (arms[1] - getArm(1)).Norm() +
                          std::abs(description.GetValue() - parts.GetValue());
    if (change >= least) continue;
    least = change;
    best = sector;
  }
  // The loop ends on the last sector it tried, so the best one is computed again before it is
  // stored.
  if (compute(best)) parts.dimension->SetAngleSector(best);
}

// Gives a default place if the property is missing or malformed, or was stored for another radius.
QORAnnArcPlace ReadArcPlace(const DimensionParts& parts, double radius) {
  QORAnnArcPlace place;
  double last = 0;
  _SEQUENCE_CORBAAny stored;
  if (!ReadProperty(parts.properties, ArcPlaceProperty, stored) || stored.length() != 4) return {};
  stored[0].Get(place.radius);
  stored[1].Get(place.end);
  stored[2].Get(place.distance);
  stored[3].Get(last);
  const bool isPlace = place.end >= 1 && place.end <= 4 && std::isfinite(place.radius) && std::isfinite(place.distance);
  return isPlace && std::abs(last - radius) < LengthTolerance ? place : QORAnnArcPlace();
}

void StoreArcPlace(const DimensionParts& parts, const QORAnnArcPlace& place, double radius) {
  // An end of 0 stands for no place, which removes what was stored before.
  if (!place.end) {
    parts.properties->RemoveProperty(ArcPlaceProperty);
    return;
  }
  _SEQUENCE_CORBAAny stored;
  stored.length(4);
  stored[0].Set(place.radius);
  stored[1].Set(place.end);
  stored[2].Set(place.distance);
  // ReadArcPlace compares this with the present radius: a place stored at radius 10 no longer
  // counts at 12.
  stored[3].Set(radius);
  WriteProperty(parts.properties, ArcPlaceProperty, stored);
}

// As lines turn past parallel, their vertex runs off one way and comes back from the other. This
// only returns the sector to take then; it doesn't store it.
std::optional<int> FindSectorPastParallel(const DimensionParts& parts, const StoredPoints& old,
                                          QORAnnDescription& description) {
  const QORMathPoint2D& vertex = description.PtLDCC();
  const QORMathVector2D before = old.points[0] - old.points[2], first = description.Pt1LDC() - vertex,
                        second = description.Pt2LDC() - vertex;
  // With the vertex gone from x = -100 to 100 and the former end at 0, the arm still points along
  // +x, yet that end now lies behind the vertex.
  const bool isBehindVertex = before * first > 0 && (old.points[0] - vertex) * first < 0;
  const auto isReflex = [](double radians) { return radians > QORPI; };
  // The arms must also be less than a quarter turn apart, and just one of the two values past half
  // a turn, such as 0.1 before and 6.18 now.
  if (!isBehindVertex || first * second <= 0 || isReflex(parts.GetValue()) == isReflex(description.GetValue()))
    return {};
  const QORIDimCst_var constraint = parts.dimension->GetDimCst();
  if (!constraint || constraint->GetMode() == QORCstVal_Mode_Constrained) return {};

  constexpr int oppositeArms = 2, restOfCircle = 4;  // as QORAnnAngLineLine numbers them
  int sector = DrwDimNoSector;
  parts.dimension->GetAngleSector(sector);
  // Flips both bits, so 1 becomes 7, and 7 becomes 1 when the lines turn back.
  return sector == DrwDimNoSector ? std::optional<int>() : sector ^ oppositeArms ^ restOfCircle;
}

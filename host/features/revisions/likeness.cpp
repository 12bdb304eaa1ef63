/*
 * Compares two members by what their looks hold: place, outline, sizes, height, depth, and for
 * components their content and file. Member takes over the look when it is made, and the tests
 * work on that. Small tests are combined into stricter or wider ones: AreInLine with the height
 * gives StandAtOnePlace, AreAsWide with the depth gives AreOfOneSize, and MayBeOne draws on both
 * and on type and name. Most numbers are compared through IsSame, so its tolerance decides nearly
 * everywhere.
 */
#include "host/features/revisions/likeness.h"

#include <algorithm>
#include <cmath>

#include "host/math/math2d.h"

namespace revisions {

// The tolerance is absolute and doesn't grow with the values. Sameness isn't handed on either: 0
// is the same as 0.0000008, and that as 0.0000016, but 0 and 0.0000016 differ.
bool IsSame(double a, double b) { return std::abs(a - b) < 1e-6; }

namespace {

using Numbers = std::vector<double>;

// Lists of different lengths differ, and two empty ones are the same.
bool AreSame(const Numbers& a, const Numbers& b) { return std::ranges::equal(a, b, IsSame); }

// The corners, as seen from the middle between them.
std::vector<QORMathVector2D> CentreOutline(const Numbers& outline, QORMathPoint2D& middle) {
  // An outline has x and y by turns, so 8 numbers are 4 corners.
  const std::size_t count = outline.size() / 2;
  std::vector<QORMathVector2D> corners;
  QORMathVector2D sum;
  for (std::size_t i = 0; i < count; ++i) sum += corners.emplace_back(outline[2 * i], outline[2 * i + 1]);
  // The mean of the corners, not of the area. Without corners it stays at zero, as there is
  // nothing to divide by.
  const QORMathVector2D mean = count ? 1.0 / count * sum : sum;
  middle = QORMathPoint2D() + mean;
  for (QORMathVector2D& corner : corners) corner -= mean;
  return corners;
}

// Twice the area, with a sign that tells which way round the corners go. A square with corners at
// 1 and -1 gives 8 or -8. The callers need no more than the sign.
double GetTurn(const std::vector<QORMathVector2D>& corners) {
  double area = 0;
  for (std::size_t i = 0; i < corners.size(); ++i) area += Cross(corners[i], corners[(i + 1) % corners.size()]);
  return area;
}

// Drawn in the same way, but with other sizes: a corner has stayed, or the middle.
bool IsResized(const Numbers& a, const Numbers& b) {
  if (a.size() != b.size()) return false;
  QORMathPoint2D middle, otherMiddle;
  const std::vector<QORMathVector2D> corners = CentreOutline(a, middle), others = CentreOutline(b, otherMiddle);
  // Drawn the other way round, corners of the same index don't belong together. An area of zero on
  // either side passes.
  if (GetTurn(corners) * GetTurn(others) < 0) return false;
  for (std::size_t i = 0; i + 1 < a.size(); i += 2)
    if (IsSame(a[i], b[i]) && IsSame(a[i + 1], b[i + 1])) return true;
  // Seen from the middle, each corner has to stay in its quarter: (2, 1) may become (5, 3), but
  // not (-2, 1). On the border between two quarters, it fits both.
  constexpr auto isOnSameSides = [](const QORMathVector2D& p, const QORMathVector2D& q) {
    return p.x * q.x >= 0 && p.y * q.y >= 0;
  };
  // Two empty outlines get here and pass.
  return middle.DistanceTo(otherMiddle) < 1e-6 && std::ranges::equal(corners, others, isOnSameSides);
}

// Of an outline, along x or y. 0: x.
std::pair<double, double> GetEnds(std::size_t axis, const Numbers& outline) {
  // There must be a corner to begin with. Both callers are reached after HaveComparableOutlines
  // has checked that.
  double low = outline[axis], high = low;
  for (std::size_t i = axis; i < outline.size(); i += 2) {
    low = std::min(low, outline[i]);
    high = std::max(high, outline[i]);
  }
  return {low, high};
}

// Whether an end of an outline has stayed there, or what is halfway between its ends.
bool HasStayedAlong(std::size_t axis, const Numbers& a, const Numbers& b) {
  const auto [low, high] = GetEnds(axis, a);
  const auto [otherLow, otherHigh] = GetEnds(axis, b);
  // The sums are twice the middles: from 0 and 10 to 2 and 8, both ends have moved, but both sums
  // are 10.
  return IsSame(low, otherLow) || IsSame(high, otherHigh) || IsSame(low + high, otherLow + otherHigh);
}

bool OverlapAlong(std::size_t axis, const Numbers& a, const Numbers& b) {
  const auto [low, high] = GetEnds(axis, a);
  const auto [otherLow, otherHigh] = GetEnds(axis, b);
  // Those that merely touch don't overlap: 0 to 5 and 5 to 9 fail, as 5 < 5 is false.
  return low < otherHigh && otherLow < high;
}

// The same, as far as its lines go, wherever it lies and on whichever side it is seen from, from whichever corner it
// was begun.
bool HaveOneShape(const Numbers& a, const Numbers& b) {
  if (a.size() != b.size()) return false;
  QORMathPoint2D middle;
  const std::vector<QORMathVector2D> corners = CentreOutline(a, middle);
  std::vector<QORMathVector2D> others = CentreOutline(b, middle);
  // Distances between corners don't change when an outline is moved, turned or mirrored, so
  // comparing all of them leaves just the shape.
  const auto isSame = [&] {
    for (std::size_t i = 0; i < corners.size(); ++i)
      for (std::size_t j = 0; j < i; ++j)
        if (!IsSame((corners[i] - corners[j]).Norm(), (others[i] - others[j]).Norm())) return false;
    return true;
  };
  // After a full round of rotations the corners are in their former order again, and then they are
  // reversed. Four corners make up to 4 * 2 = 8 tries.
  for (int way = 0; way < 2; ++way, std::ranges::reverse(others))
    for (std::size_t start = 0; start < others.size(); ++start, std::ranges::rotate(others, others.begin() + 1))
      if (isSame()) return true;
  // Without corners the loops try nothing, and two empty outlines have one shape.
  return corners.empty();
}

// From whichever of them it was begun, and either way round.
bool HaveSameCorners(const Numbers& a, const Numbers& b) {
  const auto isCornerOfA = [&](double x, double y) {
    for (std::size_t i = 0; i + 1 < a.size(); i += 2)
      if (IsSame(a[i], x) && IsSame(a[i + 1], y)) return true;
    return false;
  };
  if (a.size() != b.size()) return false;
  // With as many corners on both sides, and none of them twice, it is enough to find those of b in
  // a.
  for (std::size_t i = 0; i + 1 < b.size(); i += 2)
    if (!isCornerOfA(b[i], b[i + 1])) return false;
  return true;
}

}  // namespace

Member::Member(const QORVar<QORFeature>& feature) : feature(feature), name(QORRevisions::GetGivenName(*feature)) {
  // A feature without this interface leaves look empty, so the tests have to check for it before
  // they read it.
  if (const QORIFeatureLook_var shown = feature) look = shown->GetLook();
}

double GetDistance(const Member& a, const Member& b) {
  // Two middles that coincide give 0 as well. Whoever has to tell that from a missing place must
  // check the middles first, as ListPlaced does.
  if (!a.look || !b.look || a.look->middle.size() != b.look->middle.size()) return 0;
  double sum = 0;
  for (std::size_t i = 0; i < a.look->middle.size(); ++i) {
    const double way = a.look->middle[i] - b.look->middle[i];
    sum += way * way;
  }
  return std::sqrt(sum);
}

bool LieInOneLine(int axis, const Member& one, const Member& other) {
  // The coordinate along the axis is left out: for axis 0, (1, 5, 5) and (9, 5, 5) lie in one
  // line.
  for (int i = 0; i < std::ssize(one.look->middle); ++i)
    if (i != axis && !IsSame(one.look->middle[i], other.look->middle[i])) return false;
  return true;
}

bool IsRound(const Member& member) {
  // The fourth number of a spot is its radius, which GetReach adds to the distance from the axis.
  constexpr auto isWide = [](const QORFeatureLook::Spot& spot) { return spot[3] > 0; };
  return member.look && std::ranges::any_of(member.look->spots, isWide);
}

std::optional<QORMathLine> FindAxis(const Member& member) {
  if (!member.look || member.look->middle.size() != 3 || member.look->spots.size() < 2) return {};
  const std::vector<QORFeatureLook::Spot>& spots = member.look->spots;
  const QORMathPoint start(spots[0].data());
  const auto getLength = [&](const QORFeatureLook::Spot& spot) { return start.DistanceTo(QORMathPoint(spot.data())); };
  // What is round has all of its spots there, and others have a corner at each end.
  const bool isRound = IsRound(member);
  // The farthest spot from the first one gives the most exact direction. For others, the first two
  // spots are the two ends.
  const QORFeatureLook::Spot& end = isRound ? *std::ranges::max_element(spots, {}, getLength) : spots[1];
  // Spots that coincide give no direction.
  if (getLength(end) < 1e-6) return {};
  // GetLength measures from this origin: the first spot of what is round, but the middle of
  // anything else.
  return QORMathLine(isRound ? start : QORMathPoint(member.look->middle.data()), QORMathPoint(end.data()) - start);
}

// A spot that is 3 from the axis and has a radius of 2 reaches 5.
double GetReach(const Member& member) {
  double reach = 0;
  if (const std::optional<QORMathLine> axis = FindAxis(member))
    for (const QORFeatureLook::Spot& spot : member.look->spots)
      reach = std::max(reach, axis->DistanceTo(QORMathPoint(spot.data())) + spot[3]);
  return reach;
}

// Measured from the origin that FindAxis chose, to either side, so lengths compare well between
// two round members or two others, but not across.
double GetLength(const Member& member) {
  double length = 0;
  if (const std::optional<QORMathLine> axis = FindAxis(member))
    for (const QORFeatureLook::Spot& spot : member.look->spots)
      length = std::max(length, std::abs((QORMathPoint(spot.data()) - axis->GetOrigin()) * axis->GetDirection()));
  return length;
}

// Two without names aren't called alike, whereas AreOfOneKind lets a missing name pass.
bool AreCalledAlike(const Member& a, const Member& b) { return !a.name.empty() && a.name == b.name; }

bool AreInLine(const Member& a, const Member& b) {
  return a.look && AreSame(a.look->place, b.look->place) && HaveSameCorners(a.look->outline, b.look->outline) &&
         a.look->content == b.look->content;
}

bool StandAtOnePlace(const Member& a, const Member& b) {
  return AreInLine(a, b) && IsSame(a.look->height, b.look->height);
}

// Neither place nor depth counts, and the outline may be turned: a rectangle of 20 by 10 matches
// one of 10 by 20 if the sizes agree too.
bool AreAsWide(const Member& a, const Member& b) {
  return a.look && b.look && AreSame(a.look->sizes, b.look->sizes) && HaveOneShape(a.look->outline, b.look->outline) &&
         a.look->content == b.look->content;
}

bool AreOfOneSize(const Member& a, const Member& b) { return AreAsWide(a, b) && IsSame(a.look->depth, b.look->depth); }

bool AreDrawnAlike(const Member& a, const Member& b) {
  return a.look && b.look && a.look->outline.size() == b.look->outline.size();
}

bool AreDrawnOneWay(const Member& a, const Member& b) {
  // Of a place, the numbers from 3 to 8 are compared. The first three are the origin, but a
  // component begins with its three directions. There the second and the third are compared, and
  // these settle the first one where they are at right angles and right-handed.
  constexpr std::ptrdiff_t origin = 3, directions = 9;
  if (!AreOfOneType(a, b) || !a.look || !b.look || a.look->place.size() != b.look->place.size() ||
      a.look->place.size() < origin)
    return false;
  const Numbers &place = a.look->place, &other = b.look->place;
  // A place may be shorter than that. If it has just three numbers, nothing is left to compare,
  // and the two pass.
  const std::ptrdiff_t end = std::min(std::ssize(place), directions);
  return std::equal(place.begin() + origin, place.begin() + end, other.begin() + origin, IsSame);
}

bool AreEqual(const Member& a, const Member& b) { return AreDrawnOneWay(a, b) && AreOfOneSize(a, b); }

bool IsRedrawn(const Member& a, const Member& b) {
  constexpr std::size_t origin = 3;
  if (!a.look || !b.look || a.look->place.size() != b.look->place.size() || a.look->place.size() < origin) return false;
  const Numbers &outline = a.look->outline, &other = b.look->outline;
  QORMathPoint2D middle;
  // With the very same outline, another size or depth makes it redrawn. Otherwise its shape must
  // differ: a square of 10 that lies 5 farther on in its sketch has just moved, but one of 12 is
  // redrawn.
  return std::equal(a.look->place.begin() + origin, a.look->place.end(), b.look->place.begin() + origin, IsSame) &&
         GetTurn(CentreOutline(outline, middle)) * GetTurn(CentreOutline(other, middle)) >= 0 &&
         (AreSame(outline, other) ? !AreOfOneSize(a, b) : !HaveOneShape(outline, other));
}

// Components never pass. The height isn't compared here, HaveMuchInCommon adds that.
bool IsResizedInLine(const Member& a, const Member& b) {
  return a.look && a.look->content.empty() && AreSame(a.look->place, b.look->place) &&
         IsResized(a.look->outline, b.look->outline);
}

bool HasStayedInLine(const Member& a, const Member& b) { return AreInLine(a, b) || IsResizedInLine(a, b); }

bool AreOnOneAxis(const Member& a, const Member& b) {
  const std::optional<QORMathLine> one = FindAxis(a), other = FindAxis(b);
  // Parallel lines are equally far apart everywhere, so one point of the other axis is enough. How
  // far apart they lie along it doesn't matter.
  return one && other && one->GetDirection().IsParallel(other->GetDirection()) &&
         one->DistanceTo(other->GetOrigin()) < 1e-6;
}

bool HaveMuchInCommon(const Member& a, const Member& b) {
  if (!a.look) return true;  // nothing tells them apart, but there may be only one
  // A component is known by its content, or by its file if that has another content now, wherever
  // it stands. Others must have kept their place and height.
  if (!a.look->content.empty()) return a.look->content == b.look->content || a.look->file == b.look->file;
  return IsSame(a.look->height, b.look->height) && IsResizedInLine(a, b);
}

bool ShowOnePart(const Member& a, const Member& b) {
  return a.IsComponent() && b.IsComponent() && HaveMuchInCommon(a, b);
}

// Just a has to be a component. The content of b isn't looked at, so anything in the same place
// passes.
bool IsExchangedThere(const Member& a, const Member& b) {
  return a.look && !a.look->content.empty() && AreSame(a.look->place, b.look->place);
}
bool IsNextVersionThere(const Member& a, const Member& b) {
  return IsExchangedThere(a, b) && a.look->file == b.look->file;
}

bool HasPlaceOf(const Member& a, const Member& b) {
  // HaveMuchInCommon lets a member without a look pass, so these are ruled out before.
  if (!a.look || !b.look) return false;
  return StandAtOnePlace(a, b) || (a.IsComponent() ? IsExchangedThere(a, b) : HaveMuchInCommon(a, b));
}

// With as many corners, in one plane.
static bool HaveComparableOutlines(const Member& a, const Member& b) {
  return a.look && b.look && AreSame(a.look->place, b.look->place) && !a.look->outline.empty() &&
         a.look->outline.size() == b.look->outline.size();
}

bool HasGrownFromASide(const Member& a, const Member& b) {
  // Both directions have to hold: a slot of 10 by 4 that is 10 by 6 now, from the same lower edge,
  // passes. One that has moved by 5 along x has kept neither an end nor the middle there, and
  // fails.
  return HaveComparableOutlines(a, b) && IsSame(a.look->height, b.look->height) &&
         HasStayedAlong(0, a.look->outline, b.look->outline) && HasStayedAlong(1, a.look->outline, b.look->outline);
}

bool HaveRoomInCommon(const Member& a, const Member& b) {
  // This goes by the ends along x and y: 0 to 10 and 8 to 20 along x, with 0 to 5 and 3 to 9 along
  // y, have room in common.
  return HaveComparableOutlines(a, b) && OverlapAlong(0, a.look->outline, b.look->outline) &&
         OverlapAlong(1, a.look->outline, b.look->outline);
}

bool AreInLineAlong(int axis, const Member& a, const Member& b) {
  constexpr std::size_t origin = 9;  // comes after the three directions
  if (!a.IsComponent() || !b.IsComponent()) return false;
  const Numbers &place = a.look->place, &other = b.look->place;
  if (place.size() != origin + 3 || other.size() != origin + 3) return false;
  // The remainders pick the two other axes: for axis 1, these are 2 and 0. Directions aren't
  // compared.
  return IsSame(place[origin + (axis + 1) % 3], other[origin + (axis + 1) % 3]) &&
         IsSame(place[origin + (axis + 2) % 3], other[origin + (axis + 2) % 3]);
}

std::optional<QORMathTransformation> FindPosition(const Member& member) {
  constexpr std::size_t size = 12;  // three directions and the origin
  if (!member.IsComponent() || member.look->place.size() != size) return {};
  // Three numbers from 3 * i on: 0 to 2 are the directions, and 3 is the origin.
  const auto getVector = [&](int i) { return QORMathVector(&member.look->place[3 * i]); };
  return QORMathTransformation({getVector(0), getVector(1), getVector(2)}, getVector(3));
}

double FindAngle(const QORMath3x3Matrix& rotation) {
  // The trace of a rotation is 1 + 2 cos of its angle: a quarter turn has 1, and acos(0) is π/2.
  // Rounding may lead slightly past 1 or -1, where acos gives no number, hence the clamp.
  return std::acos(std::clamp((rotation.GetTrace() - 1) / 2, -1.0, 1.0));
}

double FindAngle(const Member& a, const Member& b, const QORMath3x3Matrix& turn) {
  const std::optional<QORMathTransformation> from = FindPosition(a), to = FindPosition(b);
  if (!from || !to) return 0;
  // The first product undoes the present directions after the expected ones, so what remains is
  // the turn that the assembly doesn't explain.
  const QORMath3x3Matrix back = to->GetMatrix().Inverse(), directions = turn * from->GetMatrix();
  if (turn.GetDeterminant() > 0) return FindAngle(back * directions);
  // A mirror has a negative determinant, and flipping one axis of the component makes a rotation
  // of it again, which FindAngle needs. Mirrored across x, a component that kept its directions
  // gives 0, π and π, so it hasn't turned.
  return std::min({FindAngle(back * directions * QORMath3x3Matrix({-1, 0, 0}, {0, 1, 0}, {0, 0, 1})),
                   FindAngle(back * directions * QORMath3x3Matrix({1, 0, 0}, {0, -1, 0}, {0, 0, 1})),
                   FindAngle(back * directions * QORMath3x3Matrix({1, 0, 0}, {0, 1, 0}, {0, 0, -1}))});
}

bool AreOfOneType(const Member& a, const Member& b) {
  // Without a look, the class alone decides.
  return a.feature->GetMetaObject() == b.feature->GetMetaObject() && (!a.look || a.look->sort == b.look->sort);
}

bool AreOfOneKind(const Member& a, const Member& b) {
  return AreOfOneType(a, b) && (a.name.empty() || b.name.empty() || a.name == b.name);
}

bool MayBeOne(const Member& a, const Member& b) {
  if (AreOfOneKind(a, b)) return true;
  // Another name is overruled by the place: a renamed hole may still be the same one if it is
  // there in its former size, but not if it has moved as well.
  return AreOfOneType(a, b) && (IsExchangedThere(a, b) || (StandAtOnePlace(a, b) && AreOfOneSize(a, b)));
}

}  // namespace revisions

#include "host/part/outline.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <optional>
#include <string>
#include <utility>

#include "host/features/fields.h"
#include "host/features/revisions.h"
#include "host/part/drawn_pad.h"
#include "host/part/edited_profile.h"
#include "host/part/equal_groups.h"
#include "host/part/laid_outlines.h"
#include "host/part/redrawn_outline.h"
#include "host/part/tool.h"
#include "host/part/turned_profile.h"

namespace part {

namespace {

std::optional<DrawnPad> FindPad(const QORFields& pad) {
  return ReadPad(pad.GetReals("Plane"), pad.GetReals("Profile"), pad.GetReal("Size"));
}
std::optional<DrawnPad> FindPad(const std::vector<double>& profile) {
  return SweepOutline(ListCorners(profile, {}), {0, 0, 1});
}

// Side by side, however each of them lies.
bool LookAlike(const DrawnPad& own, const DrawnPad& other) {
  return RunAlike(own.corners, other.corners, FindTurn(own, other));
}
bool HasSameAngles(const DrawnPad& own, const DrawnPad& other) {
  const QORMath3x3Matrix turn = FindTurn(own, other);
  for (std::size_t i = 0; i < own.corners.size(); ++i)
    if (!(turn * GetWay(own.corners, i)).IsParallel(GetWay(other.corners, i))) return false;
  return true;
}

// Whether this way to draw the other one makes it run as the own one does. Where only its own way keeps all angles, it
// was turned or mirrored.
bool IsDrawnSo(const DrawnPad& own, const DrawnPad& other, const DrawnPad& way) {
  return RunAlike(own.corners, way.corners) && (HasSameAngles(own, way) || !HasSameAngles(own, other));
}

// In a part that was turned or mirrored so.
DrawnPad Turn(const DrawnPad& drawn, const QORMath3x3Matrix& turn) {
  DrawnPad turned{{}, turn * drawn.up, drawn.faces};
  for (const QORMathPoint& corner : drawn.corners) turned.corners.push_back(QORMathTransformation(turn, {}) * corner);
  return turned;
}

QORMathPoint FindCentre(const DrawnPad& pad) { return FindMiddle(pad.corners) + 0.5 * pad.up; }

// How far its corners are from those of the other one, wherever that stands.
double Miss(const DrawnPad& own, const DrawnPad& other) {
  const QORMathVector moved = FindMiddle(other.corners) - FindMiddle(own.corners);
  double missed = 0;
  for (std::size_t i = 0; i < own.corners.size(); ++i) missed += (own.corners[i] + moved).DistanceTo(other.corners[i]);
  return missed;
}

// The other one as it would have been drawn the own way, in a part that lies as it did. None: it is another one.
std::optional<DrawnPad> DrawAlike(const DrawnPad& own, const DrawnPad& other) {
  std::optional<DrawnPad> best;
  double least = std::numeric_limits<double>::max();
  const auto consider = [&](const DrawnPad& way) {
    if (way.up * own.up <= 0 || !IsDrawnSo(own, other, way)) return;
    const double missed = Miss(own, way);
    if (missed >= least - QORGetDefaultTolerance().length) return;
    best = way;
    least = missed;
  };
  for (const DrawnPad& direction : ListDirections(other))
    for (int side = 0; side < direction.CountSides(); ++side) consider(direction.BeginAt(side));
  return best;
}

// What takes the directions of its plane to those of the other one.
QORMath3x3Matrix FindTurnOfPlane(const QORFeature& feature, const QORFeature& counterpart) {
  const auto getAxes = [](const QORFeature& pad) {
    const QORMathPlane plane = *ReadPlane(QORFields(&pad).GetReals("Plane"));
    QORMathDirection u, v;
    plane.GetDirections(u, v);
    return QORMath3x3Matrix(u, v, plane.GetNormal());
  };
  return getAxes(counterpart) * getAxes(feature).Inverse();
}

// From the middle of what its part was made of first, which has no other place itself.
QORMathVector FindPlaceInPart(const QORFeature& feature, const DrawnPad& pad) {
  const std::vector<QORVar<QORFeature>> parts = feature.GetFather()->GetParts();
  if (!parts.empty() && parts[0] == &feature) return {};
  const QORIFeatureLook_var body = parts.empty() ? nullptr : QORBaseUnknown_var(parts[0]);
  const std::vector<QORFeatureLook::Spot> spots = body ? body->GetLook().spots : std::vector<QORFeatureLook::Spot>();
  QORMathVector middle;
  for (const QORFeatureLook::Spot& spot : spots) middle += QORMathVector(spot.data());
  if (!spots.empty()) middle = 1.0 / static_cast<double>(spots.size()) * middle;
  return FindCentre(pad) - QORMathPoint() - middle;
}

// A lug that was put elsewhere on its tube has turned with its plane, and not with its part: then it is more like the
// other one, or has gone much nearer to it. So it is where it has stayed in the left hand of its part.
bool HasTurnedAlone(const QORFeature& feature, const QORFeature& counterpart, const DrawnPad& own,
                    const DrawnPad& other, const QORMath3x3Matrix& turnOfPart, const DrawnPad& way) {
  constexpr double much = 4;
  const double near = QORGetDefaultTolerance().length;
  const QORMath3x3Matrix turnOfPlane = FindTurnOfPlane(feature, counterpart);
  const DrawnPad withPlane = Turn(own, turnOfPlane);
  if (withPlane.up * other.up <= 0) return false;  // its plane was only turned over beneath it
  const QORMathVector place = FindPlaceInPart(feature, own), there = FindPlaceInPart(counterpart, other);
  const bool isNearer = much * (turnOfPlane * place - there).Norm() < (turnOfPart * place - there).Norm() - near;
  const bool hasStayed = Miss(own, withPlane) < near;
  return (!hasStayed && Miss(withPlane, other) < Miss(Turn(own, turnOfPart), way) - near) ||
         (isNearer && RunAlike(withPlane.corners, other.corners));
}

// From one place beside the middle of a part to another one. What lies nearly on that may come to its other side by
// growing at one end.
QORMath3x3Matrix FindTurnRound(const DrawnPad& pad, const QORMathVector& from, const QORMathVector& to) {
  const QORMathDirection up = pad.up;
  const QORMathVector out = from - from * up * up, outThere = to - to * up * up;
  const QORMathPoint middle = FindMiddle(pad.corners);
  double reach = 0;
  for (const QORMathPoint& corner : pad.corners) reach = std::max(reach, corner.DistanceTo(middle));
  constexpr double nearly = 0.25;
  if (out * outThere < 0 && std::min(out.Norm(), outThere.Norm()) < nearly * reach) return {};
  const double radians = std::atan2(Cross(out, outThere) * up, out * outThere);
  return QORMathTransformation::Rotation({{}, up}, radians).GetMatrix();
}

// As QORFaceName::Twin tells it, of which the numbers of these faces are told.
QORFaceName::Twin Describe(const DrawnPad& other, const DrawnPad& way, std::vector<int> faces) {
  QORFaceName::Twin twin(0, std::move(faces));
  twin.SetAxes(other.GetAxes().Inverse() * way.GetAxes());
  return twin;
}

// Else some are gone, and others are new.
bool MayHaveSameSides(const DrawnPad& own, const DrawnPad& other) {
  return own.CountSides() == other.CountSides() &&
         std::ranges::none_of(ListDirectionsAs(own, other),
                              [&](const DrawnPad& way) { return PairGroups(own.corners, way.corners).has_value(); });
}

std::optional<QORFaceName::Twin> MatchRedrawn(const DrawnPad& own, const DrawnPad& other) {
  const std::optional<QORFaceName::Twin> kept = PairSides(own, other);
  if (!kept || kept->faces.empty()) return kept;
  QORFaceName::Twin twin = Describe(other, own, kept->faces);
  twin.pieces = kept->pieces;
  return twin;
}

bool HasSameLengths(const DrawnPad& own, const DrawnPad& other) {
  for (std::size_t i = 0; i < own.corners.size(); ++i)
    if (std::abs(GetWay(own.corners, i).Norm() - GetWay(other.corners, i).Norm()) > QORGetDefaultTolerance().length)
      return false;
  return true;
}

// It was drawn anew where it had been, from another corner on or the other way round.
bool IsBegunElsewhere(const DrawnPad& own, const DrawnPad& other) {
  const bool isAsLong = HasSameLengths(own, other);
  for (const DrawnPad& way : {other, other.RunBack()})
    for (int side = 0; side < way.CountSides(); ++side)
      if (const DrawnPad begun = way.BeginAt(side);
          IsDrawnSo(own, other, begun) && (!isAsLong || HasSameLengths(own, begun)))
        return true;
  return false;
}

// Its corners have got other angles, as the bends of a folded sheet: what follows them has turned, but each side is
// about as long as it was, and some run as they did.
bool IsBentAnew(const DrawnPad& own, const DrawnPad& other) {
  constexpr double alike = 0.7;
  bool hasStayed = false;
  for (std::size_t i = 0; i < own.corners.size(); i += pointsOfSide) {
    const bool isStraight = IsStraight(own.corners, i);
    if (isStraight != IsStraight(other.corners, i)) return false;
    if (!isStraight) continue;
    const QORMathVector way = GetWay(own.corners, i), there = GetWay(other.corners, i);
    const auto [shorter, longer] = std::minmax({way.Norm(), there.Norm()});
    if (shorter < alike * longer) return false;
    hasStayed |= way.IsParallel(there) && way * there > 0;
  }
  return hasStayed && !IsBegunElsewhere(own, other);
}

// Side by side, in the same order.
bool HasKeptSides(const DrawnPad& own, const DrawnPad& other) {
  return RunAlike(own.corners, other.corners) || IsBentAnew(own, other);
}

// No side is upright or level in its plane: it was turned by an angle rather than drawn from another corner on.
bool LiesAslant(const std::vector<double>& profile) {
  const Corners corners = ListCorners(profile, {});
  const double near = QORGetDefaultTolerance().length;
  for (std::size_t i = 0; i < corners.size(); ++i)
    if (const QORMathVector way = GetWay(corners, i);
        way.Norm() > near && (std::abs(way.x) < near || std::abs(way.y) < near))
      return false;
  return true;
}

// No sides: they have the same numbers. None: it is quite another outline.
std::optional<QORFaceName::Twin> Match(const QORFeature& feature, const QORFeature& counterpart) {
  QORMath3x3Matrix turn = QORRevisions::FindTurn(feature, counterpart);
  if (feature.IsAKindOf("PrtShaft")) return MatchTurned(feature, counterpart, turn);
  const std::optional<DrawnPad> own = FindPad(QORFields(&feature)), other = FindPad(QORFields(&counterpart));
  if (!own || !other) return {};
  DrawnPad turned = Turn(*own, turn);
  if (!MayHaveSameSides(turned, *other)) return MatchRedrawn(turned, *other);
  std::optional<DrawnPad> way = DrawAlike(turned, *other);
  // The marks of a dial turn with their places where they go round its middle. What leans is drawn as it was behind a
  // bend with another angle, such as the straight end of a track.
  const QORMath3x3Matrix turnRound =
      FindTurnRound(turned, turn * FindPlaceInPart(feature, *own), FindPlaceInPart(counterpart, *other)) * turn;
  std::vector<QORMath3x3Matrix> turns = {turnRound};
  if (turn.GetDeterminant() < 0) turns.push_back(FindLean(turned.up, other->up) * turn);
  const auto leans = [](const QORFeature& pad) { return LiesAslant(QORFields(&pad).GetReals("Profile")); };
  if ((leans(feature) || leans(counterpart)) && LookAlike(*own, *other)) turns.push_back(FindTurn(*own, *other));
  for (const QORMath3x3Matrix& each : turns) {
    const DrawnPad turnedSo = Turn(*own, each);
    const std::optional<DrawnPad> waySo = DrawAlike(turnedSo, *other);
    if (!waySo || (way && Miss(turnedSo, *waySo) >= Miss(turned, *way) - QORGetDefaultTolerance().length)) continue;
    turn = each;
    turned = turnedSo;
    way = waySo;
  }
  if (way && !HasTurnedAlone(feature, counterpart, *own, *other, turn, *way)) {
    const std::vector<int> faces = ListKept(turned, *way);
    return faces == other->faces ? QORFaceName::Twin() : Describe(*other, *way, faces);
  }
  return LookAlike(*own, *other) || IsBentAnew(turned, *other) ? QORFaceName::Twin() : MatchRedrawn(turned, *other);
}

int GetLengthOfProfile(const QORFeature& feature) {
  return static_cast<int>(QORFields(&feature).GetReals("Profile").size());
}

// Each cell of a part asks for them.
struct KnownTwins {
  struct Known {
    std::pair<int, int> changes{-1, -1};  // in both parts, when they were found
    QORFaceName::Twin twin;
  };
  std::map<std::pair<int, std::string>, Known> all;  // by the feature, and by its counterpart
};

}  // namespace

QORFaceName::Twin FindTwin(const QORFeature& feature, const QORFeature& counterpart, int number) {
  QORFeatureContainer &own = *feature.GetContainer(), &other = *counterpart.GetContainer();
  const std::string place = other.GetDocument()->GetIdentifier().ConvertToChar() + counterpart.GetPlace();
  auto& [changes, twin] = own.GetFindings<KnownTwins>().all[{feature.GetNumber(), place}];
  const std::pair now(own.GetChangeCount(), other.GetChangeCount());
  if (std::exchange(changes, now) != now) {
    const std::optional<QORFaceName::Twin> found = Match(feature, counterpart);
    twin = found.value_or(QORFaceName::Twin());
    if (found) twin.longer = GetLengthOfProfile(counterpart) - GetLengthOfProfile(feature);
    NumberSides(feature, counterpart, twin);
  }
  twin.number = number;
  return twin;
}

bool HaveSameSides(const std::vector<double>& profile, const std::vector<double>& other, Lying lying) {
  const std::optional<DrawnPad> own = FindPad(profile), there = FindPad(other);
  if (!own || !there) return profile.size() == other.size() && !own == !there;
  if (!MayHaveSameSides(*own, *there)) return false;
  if (HasKeptSides(*own, *there)) return ListKept(*own, *there) == there->faces;
  if (!LookAlike(*own, *there)) return false;
  if (lying == Lying::Turned) return true;
  const bool isKnown = lying != Lying::Unknown, mayHaveTurnedAlone = lying != Lying::WithPart && LiesAslant(profile);
  if (HasSameLengths(*own, *there)) return !isKnown || mayHaveTurnedAlone || !IsBegunElsewhere(*own, *there);
  const bool hasTurnedAlone = mayHaveTurnedAlone && HasSameAngles(*own, *there);
  return (!isKnown || hasTurnedAlone) && !IsBegunElsewhere(*own, *there);
}

bool AreOnOneLine(const std::vector<double>& profile, const std::vector<std::size_t>& sides) {
  const Corners corners = ListCorners(profile, {});
  return std::ranges::all_of(sides, [&](std::size_t side) {
    return (side + 1) * pointsOfSide <= corners.size() && IsOnLine(corners, sides[0], corners, side);
  });
}

QORFaceName::Twin PairFaces(const std::vector<double>& profile, const std::vector<double>& other) {
  const std::optional<DrawnPad> own = FindPad(profile), there = FindPad(other);
  if (!own || !there) return {};
  const bool mayBeSame = MayHaveSameSides(*own, *there);
  QORFaceName::Twin kept;
  if (!mayBeSame || !HasKeptSides(*own, *there)) kept = PairSides(*own, *there).value_or(kept);
  if (mayBeSame && kept.faces.empty()) kept.faces = ListKept(*own, *there);
  return kept;
}

QORFaceName::Numbers ListTwins(const QORFeature& tool, const QORFeature& other) {
  QORFaceName::Numbers twins;
  for (const QORBaseUnknown_var& each : QORFields(&tool).GetObjects("Features")) {
    const QORFeature& feature = *QORFeature::Of(each);
    const QORFeature* const counterpart = QORRevisions::FindCounterpart(feature, *other.GetContainer()->GetDocument());
    const bool isThere = counterpart && ToolOf(counterpart) == &other;
    twins[QORFields(each).GetInt("Key")] =
        isThere ? FindTwin(feature, *counterpart, QORFields(counterpart).GetInt("Key")) : 0;
  }
  return twins;
}

}  // namespace part

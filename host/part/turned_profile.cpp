#include "host/part/turned_profile.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <ranges>
#include <set>
#include <vector>

#include "host/features/fields.h"
#include "host/features/revisions.h"
#include "host/part/equal_groups.h"
#include "host/part/matched_rows.h"
#include "host/part/paired_sides.h"
#include "host/part/tool.h"

namespace part {

namespace {

// As far as their ends and their widest sides tell it.
PairedSides::Growth GuessGrowth(const Sides& own, const Sides& other) {
  const auto getReach = [](const Sides& sides, auto getPlace) {
    const auto [low, high] = std::ranges::minmax(sides, {}, getPlace);
    return std::log(std::max(near, getPlace(high) - getPlace(low)));
  };
  const auto compare = [&](auto getPlace) { return getReach(other, getPlace) - getReach(own, getPlace); };
  return {compare([](const Side& side) { return side.start.y; }),
          compare([](const Side& side) { return side.start.x; })};
}

// The next size of the whole part, as its reach tells it or as most of its sides do: many of them may be chamfers.
PairedSides PairWhole(const Sides& own, const Sides& other) {
  const PairedSides reaching(own, other, GuessGrowth(own, other)), most(own, other, reaching.FindGrowth());
  return std::ranges::min(most, reaching, {}, &PairedSides::GetCost);
}

// As if it had been stretched or moved along its axis, and out of it, to where most of its corners are in the other
// one. What lies on the axis stays there.
Sides Lay(Sides sides, const Sides& other) {
  const auto find = [&](double QORMathPoint2D::*axis) {
    const auto list = [&](const Sides& all) {
      std::set<double> places;
      for (const Side& side : all) places.insert(side.start.*axis);
      return std::vector<double>(places.begin(), places.end());
    };
    const std::vector<double> places = list(sides), there = list(other);
    return FindScaling({places, places, places.front(), places.back()}, {there, there, there.front(), there.back()})
        .value_or(Scaling());
  };
  const Scaling radii = find(&QORMathPoint2D::x), lengths = find(&QORMathPoint2D::y);
  for (Side& side : sides) {
    for (QORMathPoint2D* const corner : {&side.start, &side.end})
      *corner = {corner->x < near ? 0 : radii.Scale(corner->x), lengths.Scale(corner->y)};
    side.fromLow *= lengths.factor;
    side.fromHigh *= lengths.factor;
  }
  return sides;
}

// From the first up to the end. None: nothing fits, or several do.
template <class F>
std::optional<int> FindOnly(int first, int end, F fits) {
  std::optional<int> found;
  for (int i = first; i < end; ++i) {
    if (!fits(i)) continue;
    if (found) return std::nullopt;
    found = i;
  }
  return found;
}

// Either some of its sizes have changed, or it is the next size of the whole part.
class Match {
 public:
  Match(const Sides& own, const Sides& other)
      : own_(own), other_(other), laid_(Lay(own, other)), some_(laid_, other), whole_(PairWhole(own, other)) {}

  double GetCost() const { return std::min(some_.GetCost(), whole_.GetCost()); }

  QORFaceName::Twin GetTwin() const {
    std::vector<int> asNumbered(own_.size() + 2);
    std::iota(asNumbered.begin(), asNumbered.end(), 0);
    QORFaceName::Twin twin(0, std::vector<int>(own_.size() + 2, QORFaceName::Twin::nowhere));
    twin.faces.front() = 0;
    twin.faces.back() = static_cast<int>(other_.size()) + 1;
    const std::vector<std::set<int>> sides = FindSides();
    for (int i = 0; i < std::ssize(own_); ++i)
      for (const int side : sides[i]) {
        const int face = own_[i].number + 1, there = other_[side].number + 1;
        if (twin.faces[face] == QORFaceName::Twin::nowhere)
          twin.faces[face] = there;
        else
          twin.pieces.emplace_back(face, there);
      }
    if (twin.faces == asNumbered && twin.pieces.empty()) return {};
    return twin;
  }

 private:
  std::vector<std::set<int>> FindSides() const {
    std::vector<std::set<int>> sides;
    if (const auto paired = PairGroups(ListCorners(own_), ListCorners(other_))) {
      for (const int side : *paired) sides.push_back(side < 0 ? std::set<int>() : std::set{side});
      return sides;
    }
    for (int i = 0; i < std::ssize(own_); ++i) sides.push_back(FindSidesOf(i));
    KeepResized(sides);
    // What stands alone between two that are known is what stood there, however much it has changed. Beside it there
    // may be chamfers and the like now. Not so where it may be any of several, as in a row of grooves.
    const std::vector<std::set<int>> known = sides;
    const int last = static_cast<int>(known.size()) - 1, round = static_cast<int>(other_.size());
    for (int i = 0; i <= last; ++i) {
      const std::set<int>&before = known[i > 0 ? i - 1 : last], &after = known[i < last ? i + 1 : 0];
      if (before.empty() || after.empty() || known[i].size() > 1) continue;
      const int first = *before.rbegin() + 1 - (i > 0 ? 0 : round), end = *after.begin() + (i < last ? 0 : round);
      if (first >= 0 && end == first + 3 && end <= round && IsStepped(i, first))
        sides[i] = {first, first + 2};
      else if (const std::optional<int> only = known[i].empty() ? FindOnlyOne(i, first, end) : std::nullopt)
        sides[i] = {*only};
    }
    LeaveOnlyOne(sides);
    LeaveUnmoved(sides);
    AddEndPieces(sides);
    return sides;
  }
  // Who only changes sizes fills no groove for another one of its shape: as many sides that look as those did, between
  // the same two, are these.
  void KeepResized(std::vector<std::set<int>>& sides) const {
    if (own_.size() != other_.size()) return;
    for (int before = 0, after = 1; after < std::ssize(own_); ++after) {
      if (sides[after].size() != 1) continue;
      const int way = *sides[after].begin() - after;
      const auto between = std::views::iota(before + 1, after);
      const auto looksSo = [&](int side) { return own_[side].LooksLike(other_[side + way]); };
      if (sides[before] == std::set{before + way} && std::ranges::all_of(between, looksSo))
        for (const int side : between) sides[side] = {side + way};
      before = after;
    }
  }
  // Where a neck, chamfers or the like are gone from between two sides that are known, the only cylinder or flat face
  // that is left there is the only one that looked so. Behind the last side comes the first one.
  void LeaveOnlyOne(std::vector<std::set<int>>& sides) const {
    const int count = static_cast<int>(sides.size()), round = static_cast<int>(other_.size());
    const auto isStep = [&](int there) { return other_[there % round].IsCylinder() || other_[there % round].out == 0; };
    for (int before = 0, after = 1; after <= count; ++after) {
      const std::set<int>& next = sides[after % count];
      if (next.empty()) continue;
      const int end = *next.begin() + (after < count ? 0 : round);
      const std::optional<int> left =
          sides[before].empty() ? std::nullopt : FindOnly(*sides[before].rbegin() + 1, end, isStep);
      const auto lookedSo = [&](int side) { return own_[side].LooksLike(other_[*left % round]); };
      if (const std::optional<int> former = left ? FindOnly(before + 1, after, lookedSo) : std::nullopt)
        sides[*former] = {*left % round};
      before = after;
    }
  }
  // Once a step is as high as the one beside it, their shoulders are one: that of them which lies where it lay.
  void LeaveUnmoved(std::vector<std::set<int>>& sides) const {
    const std::size_t count = sides.size();
    for (std::size_t i = 0; i < count; ++i) {
      const std::size_t wall = (i + 1) % count, next = (i + 2) % count;
      if (!own_[wall].IsCylinder() || !sides[wall].empty() || sides[i].empty() == sides[next].empty()) continue;
      const std::size_t taken = sides[i].empty() ? next : i, gone = sides[i].empty() ? i : next;
      const Side& there = other_[*sides[taken].begin()];
      const auto hasStayed = [&](const Side& side) {
        return side.out == 0 && side.LooksLike(there) && std::abs(side.start.y - there.start.y) < near;
      };
      if (hasStayed(own_[gone])) std::swap(sides[gone], sides[taken]);
    }
  }
  // However near to an end of it a groove has parted a step, what is left there still ends where that did. So does the
  // step once the groove is gone.
  void AddEndPieces(std::vector<std::set<int>>& sides) const {
    const std::vector<std::set<int>> known = sides;
    const auto add = [&](int side, int piece, bool endsAlike) {
      const auto isIt = [piece](const std::set<int>& each) { return each.contains(piece); };
      if (endsAlike && std::ranges::none_of(known, isIt)) sides[side].insert(piece);
    };
    const auto join = [&](int piece, int there, bool endsAlike) {
      if (endsAlike && known[piece].empty()) sides[piece] = {there};
    };
    for (int i = 0; i < std::ssize(own_); ++i) {
      if (known[i].size() != 1 || own_[i].IsOnAxis()) continue;
      const int there = *known[i].begin();
      for (const int interruption : interruptions) {
        const int before = there - interruption, after = there + interruption;
        add(i, before, IsInterrupted(other_, before, interruption) && own_[i].StartsAlike(other_[before]));
        add(i, after, IsInterrupted(other_, there, interruption) && own_[i].EndsAlike(other_[after]));
        const int first = i - interruption, last = i + interruption;
        join(first, there, IsInterrupted(own_, first, interruption) && own_[first].StartsAlike(other_[there]));
        join(last, there, IsInterrupted(own_, i, interruption) && own_[last].EndsAlike(other_[there]));
      }
    }
  }
  // What an own side has become of those from the first up to the end, which may lie beyond those of the outline: the
  // only one there, or the only one that looks as it does.
  std::optional<int> FindOnlyOne(int side, int first, int end) const {
    const int round = static_cast<int>(other_.size());
    const bool isAlone = end == first + 1;
    const auto mayBeIt = [&](int i) {
      const int there = (i + round) % round;
      return some_.MayBecome(side, there) && (isAlone || other_[there].LooksLike(own_[side]));
    };
    const std::optional<int> found = FindOnly(first, end, mayBeIt);
    if (!found || (isAlone && MayBeAnyOfSeveral(side))) return std::nullopt;
    return (*found + round) % round;
  }
  // Whether one more diameter parts a shoulder: below it goes on from the one beside it, and above to the other. Not so
  // where an undercut ends there: its other wall faces the shoulder, from elsewhere.
  bool IsStepped(int side, int first) const {
    const auto isPiece = [&](int there) {
      return some_.MayBecome(side, there) &&
             (other_[there].along == own_[side].along || own_[side].HasStayed(other_[there]));
    };
    return own_[side].out == 0 && isPiece(first) && isPiece(first + 2);
  }
  // By all ways that cost little more than the best one; nowhere where it is gone.
  std::set<int> ListCandidates(int side) const {
    std::set<int> sides;
    for (const PairedSides* const way : {&some_, &whole_})
      way->ListSides(side, GetCost() + PairedSides::clearly, sides);
    return sides;
  }
  bool MayBeAnyOfSeveral(int side) const {
    std::set<int> sides = ListCandidates(side);
    sides.erase(QORFaceName::Twin::nowhere);
    return sides.size() > 1;
  }
  // What an own side has become: several where a groove has parted it. Of those that it may be, it is the one that lies
  // where it lay, as when a pulley gets one more groove behind the others. None: it is gone, or may be any of them.
  std::set<int> FindSidesOf(int side) const {
    const std::set<int> sides = ListCandidates(side);
    const auto hasStayed = [&](int there) {
      return there != QORFaceName::Twin::nowhere && own_[side].LiesAt(other_[there]);
    };
    if (const auto stayed = std::ranges::find_if(sides, hasStayed); stayed != sides.end()) return {*stayed};
    const auto areApart = [&](int a, int b) {
      return std::ranges::find(interruptions, b - a) == std::end(interruptions) || !IsInterrupted(other_, a, b - a);
    };
    if (sides.contains(QORFaceName::Twin::nowhere) || std::ranges::adjacent_find(sides, areApart) != sides.end())
      return {};
    return sides;
  }

  const Sides &own_, &other_;
  const Sides laid_;
  PairedSides some_, whole_;
};

QORFaceName::Twin LoseAll(const Sides& own) {
  return {0, std::vector<int>(own.size() + 2, QORFaceName::Twin::nowhere)};
}

struct Found {
  QORFaceName::Twin twin;
  int hand;
};

struct Begun {
  // How many sides look alike, from the first and from the last one on.
  std::ptrdiff_t CountAlike() const {
    const auto count = [](const auto& sides, const auto& others) {
      const auto isAlike = [](const Side& a, const Side& b) { return a.LooksLike(b) || a.HasTurnedRound(b); };
      return std::ranges::mismatch(sides, others, isAlike).in1 - sides.begin();
    };
    return count(own, other) + count(own | std::views::reverse, other | std::views::reverse);
  }

  Sides own, other;
};

// Of a ring, whichever side is the lowest one comes first. Once a slanting groove has got a little wider, or the hub of
// a wheel narrower than its tyre, that is another one, and both begin alike at one of their other ends.
Begun BeginAlike(const Sides& own, const Sides& other) {
  Begun best = {own, other};
  if (own.front().IsOnAxis() || other.front().IsOnAxis()) return best;
  for (const QORMathVector2D& way : {QORMathVector2D(0, -1), {1, 0}, {-1, 0}}) {
    const auto getPlace = [&way](const Side& side) {
      return way.x * (side.start.x + side.end.x) + way.y * (side.start.y + side.end.y);
    };
    Begun next = {own, other};
    for (Sides* const sides : {&next.own, &next.other})
      std::ranges::rotate(*sides, std::ranges::min_element(*sides, {}, getPlace));
    if (next.CountAlike() > best.CountAlike()) best = std::move(next);
  }
  return best;
}

enum class TurningOver { IsImpossible, IsSeldom, IsCommon };

// The hand tells how the other one lies along its axis, as far as its part does. It may have been turned over, though
// nothing else there was: where that takes clearly fewer changes.
Found FindMatch(const std::vector<double>& profile, const std::vector<double>& other, int hand, TurningOver turning) {
  const Sides own = ReadSides(profile, 1), asDrawn = ReadSides(other, hand), turnedOver = ReadSides(other, -hand);
  if (own.empty() && asDrawn.empty()) return {{}, hand};  // rings
  if (own.empty() || asDrawn.empty()) return {LoseAll(own), hand};
  const Begun asBefore = BeginAlike(own, asDrawn), over = BeginAlike(own, turnedOver);
  const Match staying(asBefore.own, asBefore.other), turned(over.own, over.other);
  if (turning == TurningOver::IsImpossible) return {staying.GetTwin(), hand};
  const double fewer = staying.GetCost() - turned.GetCost();
  // Where both ends of one look alike, or the sides are drawn in their former order, other sizes are the more common
  // change. But ends that look alike may also have made the whole part seem turned over: then its sides are in their
  // former order as they were drawn.
  const auto areInOrder = [](const Begun& begun) {
    return std::ranges::equal(begun.own, begun.other, {}, &Side::number, &Side::number);
  };
  const bool isSeldom = turning == TurningOver::IsSeldom || areInOrder(asBefore) || LookAlike(asDrawn, turnedOver) ||
                        LookAlike(own, ReadSides(profile, -1));
  const bool seemsTurned = hand < 0 && areInOrder(over);
  if (fewer > (isSeldom && !seemsTurned ? 1 : PairedSides::clearly)) return {turned.GetTwin(), -hand};
  const bool isUnclear = fewer > 0 && !isSeldom;
  return {isUnclear ? LoseAll(own) : staying.GetTwin(), hand};
}

std::vector<double> GetProfile(const QORFeature& shaft) { return QORFields(&shaft).GetReals("Profile"); }

// As the part has it.
QORMathVector GetAxis(const QORFeature& shaft) {
  const std::vector<double> plane = QORFields(&shaft).GetReals("Plane");
  return plane.size() == 9 ? QORMathVector(&plane[6]) : QORMathVector();
}

// How far a feature reaches along an axis.
struct Reach {
  Reach(const QORFeature& feature, const QORMathVector& along) {
    for (const QORFeatureLook::Spot& spot : QORIFeatureLook_var(&feature)->GetLook().spots) {
      const double place = QORMathVector(spot.data()) * along;
      low = std::min(low, place);
      high = std::max(high, place);
    }
  }

  double low = std::numeric_limits<double>::max(), high = std::numeric_limits<double>::lowest();
};

// Who turns a shaft over takes along what is cut into it. Whether more of that is still as far from the same end.
bool HaveCutsStayed(const QORFeature& shaft, const QORFeature& other, int hand) {
  const QORFeature* const tool = ToolOf(&shaft);
  if (!tool) return false;
  const QORMathVector along = GetAxis(shaft), alongThere = hand * GetAxis(other);
  const Reach own(shaft, along), there(other, alongThere);
  const auto isSame = [](double a, double b) { return std::abs(a - b) < near; };
  int stayed = 0;
  for (const QORBaseUnknown_var& each : QORFields(tool).GetObjects("Features")) {
    const QORFeature& cut = *QORFeature::Of(each);
    if (&cut == &shaft || !(cut.IsAKindOf("PrtHole") || QORFields(each).GetInt("Remove"))) continue;
    const QORFeature* const twin = QORRevisions::FindCounterpart(cut, *other.GetContainer()->GetDocument());
    if (!twin) continue;
    const Reach place(cut, along), placeThere(*twin, alongThere);
    const double fromLow = place.low - own.low, fromHigh = own.high - place.high,
                 fromLowThere = placeThere.low - there.low, fromHighThere = there.high - placeThere.high;
    if (isSame(fromLow, fromLowThere) || isSame(fromHigh, fromHighThere)) ++stayed;
    if (isSame(fromLow, fromHighThere) || isSame(fromHigh, fromLowThere)) --stayed;
  }
  return stayed > 0;
}

}  // namespace

// Who edits a profile in place seldom turns it over.
QORFaceName::Twin PairTurned(const std::vector<double>& profile, const std::vector<double>& other) {
  return FindMatch(profile, other, 1, TurningOver::IsSeldom).twin;
}

QORFaceName::Twin MatchTurned(const QORFeature& feature, const QORFeature& other, const QORMath3x3Matrix& turn) {
  const int asItsPart = turn * GetAxis(feature) * GetAxis(other) < 0 ? -1 : 1;
  auto [twin, hand] =
      FindMatch(GetProfile(feature), GetProfile(other), asItsPart,
                HaveCutsStayed(feature, other, asItsPart) ? TurningOver::IsImpossible : TurningOver::IsCommon);
  twin.axes[0][0] = twin.axes[2][2] = hand;
  return twin;
}

}  // namespace part

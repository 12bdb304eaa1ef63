#include "host/features/revisions/comparison.h"

#include <algorithm>
#include <optional>
#include <span>
#include <string>

#include "host/features/revisions/explanation.h"
#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"
#include "host/features/revisions/turn.h"

namespace revisions {

namespace {

// Of the first ones, with those of the second ones. Some are no more than likely.
void PairNumbers(Families& families, const std::map<int, int>& numbers, const std::set<int>& likely) {
  for (Member& each : families.first) {
    const auto number = numbers.find(each.GetNumber());
    const auto twin = number == numbers.end() ? families.second.end()
                                              : std::ranges::find(families.second, number->second, &Member::GetNumber);
    if (twin != families.second.end() && !each.twin && !twin->twin)
      Join({&each, &*twin}, likely.contains(each.GetNumber()));
  }
}

// Also those that were found before. What was gone for a while is remembered on its own side alone.
void PairKnown(Families& families, const Common& known) {
  PairNumbers(families, known.first, known.likely);
  std::map<int, int> remembered;
  for (const auto& [second, first] : known.second) remembered.emplace(first, second);
  PairNumbers(families, remembered, known.likely);
}

void PairThroughOthers(Families& families, const ThroughOthers& find) {
  std::map<int, int> found;
  for (const Member& each : families.first)
    if (const std::optional<int> end = each.twin ? std::nullopt : find(each.GetNumber()))
      found[each.GetNumber()] = *end;
  PairNumbers(families, found, {});
}

// All that the part has is where it was, in whatever order. So if its outline looks turned, that alone has changed.
bool HaveAllStayed(Families& families) {
  const QORMath3x3Matrix turn = std::exchange(families.turn, {});
  const double price = Explanation(families).GetPrice();
  families.turn = turn;
  return price < Changes::reordered + Changes::renumbered * static_cast<double>(families.first.size()) + near;
}

// About the middle of the part.
QORMathTransformation TurnInPlace(const std::vector<Member>& members, const QORMath3x3Matrix& turn) {
  Box reach;
  for (const Member& each : members)
    if (each.look) reach.Add(each.look->spots);
  const QORMathVector middle(reach[0].GetMiddle(), reach[1].GetMiddle(), reach[2].GetMiddle());
  return {turn, middle - turn * middle};
}

// Nothing that it has tells whether the part was turned so: a plate with holes looks the same from below.
bool HidesTurn(const std::vector<Member>& members, const QORMath3x3Matrix& turn) {
  const QORMathTransformation motion = TurnInPlace(members, turn);
  return std::ranges::all_of(members, [&motion](const Member& each) {
    const std::span alone(&each, 1);
    return IsPartOf(alone, alone, motion);
  });
}

// How both lie is told by what has become of their features: as they lay, unless anything else needs clearly fewer
// changes.
void FindSimplestTurnAlongAxes(Families& families) {
  // A lone outline tells it by its corners, which cost nothing, and many features tell enough by their places.
  constexpr std::size_t many = 100;
  const bool isAlone = std::min(families.first.size(), families.second.size()) == 1,
             areMany = std::max(families.first.size(), families.second.size()) > many;
  if (!families.IsTurned() && (isAlone || areMany || !families.HaveBodies())) return;
  const double clearly = families.IsTurned() ? 0.4 : Changes::gone;
  const QORMath3x3Matrix found = families.turn, axes = FindAxes(families.first, families.second, found);
  const double forOutline = HaveAllStayed(families) ? 0 : Changes::gone;
  const auto getSaved = [&] {
    return HasOutlineTurned(families.first[0], families.second[0], families.turn) ? forOutline : 0;
  };
  double least = Explanation(families).GetPrice() - getSaved();
  const auto choose = [&](const QORMath3x3Matrix& turn, double dearer) {
    const QORMath3x3Matrix former = std::exchange(families.turn, turn);
    const double saved = getSaved();
    const double limit = least + dearer, price = Explanation(families, {}, limit + saved).GetPrice() - saved;
    if (price < limit)
      least = price;
    else
      families.turn = former;
  };
  if (families.IsTurned()) choose({}, isAlone ? -near : clearly);
  for (const double x : {1, -1})
    for (const double y : {1, -1})
      for (const double z : {1, -1}) {
        if (least < near) return;
        const bool isFound = x + y + z == 3, isMirror = x * y * z < 0;
        if (isFound || (isMirror && areMany)) continue;
        const QORMath3x3Matrix turn = found * TurnAlong(axes, QORMath3x3Matrix({x, 0, 0}, {0, y, 0}, {0, 0, z}));
        // One that leaves no trace counts as none, however cheap it would make other changes.
        if (!HidesTurn(families.second, turn * families.turn.Inverse())) choose(turn, -clearly);
      }
}

// A round part may also have gone round by any angle. Its left hand often looks so, too: it is one where its features
// were made in the same order.
void FindSimplestTurn(Families& families) {
  const std::optional<QORMath3x3Matrix> aboutAxis = FindTurnAboutAxis(families);
  FindSimplestTurnAlongAxes(families);
  const auto isLeftHand = [&] {
    return families.turn.GetDeterminant() < 0 && Explanation(families, {}, near).GetPrice() < near;
  };
  if (aboutAxis && !isLeftHand()) families.turn = *aboutAxis;
}

// It looks alike both ways, and was drawn and drilled from the same sides.
bool LooksAlikeTurned(const std::vector<Member>& members, const QORMath3x3Matrix& turn) {
  const auto isDrawnAlike = [&turn](const Member& each) {
    const std::optional<QORMathLine> axis = FindAxis(each);
    return !axis || (turn * axis->GetDirection() - axis->GetDirection()).Norm() < near;
  };
  return std::ranges::all_of(members, isDrawnAlike) && IsPartOf(members, members, TurnInPlace(members, turn));
}

// Several that have moved as one may stand where they would in the mirror image of the part, and each of them would
// speak for that. So the others decide, if the body itself still lies there.
bool LiesAsItDid(Families& families) {
  if (!HaveMuchInCommon(families.first[0], families.second[0])) return false;
  const Aside moved = FindMovedGroups(families);
  if (moved.empty()) return false;
  const double turned = Explanation(families, moved).GetPrice();
  const QORMath3x3Matrix found = std::exchange(families.turn, {});
  const double asItLay = Explanation(families, moved).GetPrice();
  families.turn = found;
  return asItLay + near < turned;
}

// Whoever draws a part anew may begin at another corner. Then all that it has stands elsewhere, and may seem to be
// there again once the part is turned by half: but it has rather moved together. Its left hand is another part.
bool HasOnlyAnotherOrigin(Families& families) {
  if (!families.HaveBodies() || families.turn.GetDeterminant() < 0) return false;
  families.FindShift();
  const double turned = Explanation(families).GetPrice();
  const QORMath3x3Matrix found = std::exchange(families.turn, {});
  families.FindShift();
  const bool isSimpler = families.IsShifted() && Explanation(families).GetPrice() < turned + Changes::gone;
  families.shift = {};
  families.turn = found;
  return isSimpler;
}

void FindTurn(Families& families) {
  FindSimplestTurn(families);
  if (!families.IsTurned()) return;
  const bool hasBodyTurned = HasBodyTurned(families.first, families.second, families.turn);
  if (HaveFieldsStayed(families) || LooksAlikeTurned(families.second, families.turn) ||
      (!hasBodyTurned && (LiesAsItDid(families) || HasOnlyAnotherOrigin(families))) ||
      HaveNamesakesStayed(families.first, families.second, families.turn))
    families.turn = {};
}

// What has gone together, or is still in its order.
void PairGroups(Families& families, const Formers& listFormers) {
  if (!families.IsTurned()) {
    PairMovedFields(families);
    PairGoneRound(families);
    PairMovedOn(families, listFormers);
    PairFieldsOfRows(families);
    PairGridsAtAnotherPitch(families);
    PairRowsAtAnotherPitch(families);
    PairCarriedAlong(families);
    PairShapesMovedTogether(families);
    PairAlongRows(families);
  }
  PairAlongBentRows(families);
  PairAlongSeams(families);
}

void PairUnknown(Families& families, const ThroughOthers& findThroughOthers, const Formers& listFormers) {
  const bool isTurned = families.IsTurned();
  if (!isTurned) families.FindShift();
  families.havePlaces = !isTurned && HavePlaces(families);
  PairThroughOthers(families, findThroughOthers);
  if (families.havePlaces && !families.IsShifted()) PairInTheirPlaces(families);
  const Aside gone = isTurned ? Aside() : PairRingsWithGaps(families);
  PairGroups(families, listFormers);
  Aside aside = isTurned ? Aside() : PairRings(families);
  if (families.havePlaces) aside.merge(FindSpacedAnew(families));
  // Who draws the other hand of a part often begins at the same side again: its two ends have changed their order then.
  const double reordered = isTurned ? Changes::renumbered : Changes::reordered;
  Explanation explanation(families, aside, Explanation::unlimited, reordered);
  explanation.JoinClear();
  if (families.havePlaces) {
    PairSteps(families);
    PairByPlace(families, aside);
  }
  if (!isTurned) PairMovedTogether(families);
  PairReturned(families, listFormers);
  PairAlongAxes(families);
  PairByNumber(families);
  PairNearby(families);
  if (!isTurned) {
    PairOverlapping(families, aside);
    PairArrangedAlike(families);
    PairAsEqualOnes(families, aside);
  }
  explanation.Correct();
  for (Member& each : families.first)
    if (gone.contains(&each)) Separate(each);
}

void Recall(std::vector<Member>& members, const std::set<int>& missed) {
  for (Member& each : members) each.wasMissed = missed.contains(each.GetNumber());
}
void StoreMissed(const std::vector<Member>& members, std::set<int>& missed) {
  for (const Member& each : members)
    if (each.twin)
      missed.erase(each.GetNumber());
    else
      missed.insert(each.GetNumber());
}

void Store(const Families& families, Common& known) {
  StoreMissed(families.first, known.missed);
  StoreMissed(families.second, known.missedInFirst);
  for (const Member& each : families.second) known.second.erase(each.GetNumber());
  for (const Member& each : families.first) {
    const int number = each.GetNumber();
    known.first.erase(number);
    known.likely.erase(number);
    if (!each.twin) continue;
    known.first[number] = each.twin->GetNumber();
    known.second[each.twin->GetNumber()] = number;
    if (each.isLikely) known.likely.insert(number);
  }
}

}  // namespace

QORMath3x3Matrix Compare(std::vector<Member> first, std::vector<Member> second, const KnownTurn& turn,
                         const ThroughOthers& findThroughOthers, const Formers& listFormers, Common& known) {
  Families families{std::move(first), std::move(second), true, turn.turn};
  Recall(families.first, known.missed);
  Recall(families.second, known.missedInFirst);
  if (!families.first.empty() && !families.second.empty()) {
    NameAlikeInAllVersions(families);
    for (const Couple& pair : families.FindPairs(AreCalledAlike)) Join(pair);
    PairKnown(families, known);
    if (AreCopies(families)) {
      PairCopies(families);
    } else {
      // Who goes back from another size of the left hand finds the right one again.
      const auto followed = turn.isFollowed && turn.turn.GetDeterminant() < 0 ? std::optional(turn.turn) : std::nullopt;
      std::optional<QORMath3x3Matrix> turned = PairInOtherHand(families, followed);
      const bool isMirrored = turned && turned->GetDeterminant() < 0;
      if (!isMirrored && !followed && !turn.isCertain && !PairInProportion(families)) FindTurn(families);
      PairUnknown(families, findThroughOthers, listFormers);
      // Those that are known now may tell it. A few components that have moved soon lie as in a mirror, roughly.
      if (!isMirrored && families.first[0].IsComponent()) {
        turned = PairInOtherHand(families, followed);
        families.turn = {};
      }
      if (turned) families.turn = *turned;
    }
  }
  Store(families, known);
  return families.turn;
}

}  // namespace revisions

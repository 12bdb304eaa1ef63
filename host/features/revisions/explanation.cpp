#include "host/features/revisions/explanation.h"

#include <algorithm>
#include <array>
#include <limits>

namespace revisions {

namespace {

bool AreEqual(const Member& a, const Member& b) { return AreDrawnOneWay(a, b) && AreOfOneSize(a, b); }

Range GetReachAlong(const QORMathDirection& along, const Member& body) {
  const std::optional<QORMathLine> axis = FindAxis(body);
  const bool runsAlong = axis && axis->GetDirection().IsParallel(along);
  Range reach;
  for (const QORFeatureLook::Spot& spot : body.look->spots)
    for (const double side : {-spot[3], spot[3]})
      reach.Add(QORMathVector(spot.data()) * along + (runsAlong ? 0 : side));
  return reach;
}

// Whether the body goes on beyond their former and present places by more than that way.
bool HasRoomBeside(const Families& families, const Couples& moved, const QORMathVector& way) {
  const QORMathDirection along = way;
  const Range whole = GetReachAlong(along, families.first[0]);
  Range taken;
  for (const auto& [one, there] : moved) {
    taken.Add(QORMathVector(one->look->middle.data()) * along);
    taken.Add((QORMathVector(there->look->middle.data()) - families.shift) * along);
  }
  return std::max(taken.low - whole.low, whole.high - taken.high) > way.Norm();
}

// Whether an end of the part, or its middle, has gone as far that way.
bool HasPartGone(const Families& families, const QORMathVector& way) {
  if (!families.HaveBodies() || way.Norm() < near) return false;
  const QORMathDirection along = way;
  const Range whole = GetReachAlong(along, families.first[0]), there = GetReachAlong(along, families.second[0]);
  const double begun = families.shift * along, low = there.low - whole.low - begun,
               high = there.high - whole.high - begun;
  return std::ranges::any_of(std::array{low, high, (low + high) / 2},
                             [&](double each) { return std::abs(each - way.Norm()) < near; });
}

// In the other revision, since it was begun: so others may as well have stayed.
bool WasAnyDeleted(const Families& families, const Members& equal, const Members& others) {
  const auto wasDeletedIn = [](const std::vector<Member>& members) {
    return [&members](const Member* each) { return HasLost(members, each->GetNumber(), *each); };
  };
  return std::ranges::any_of(equal, wasDeletedIn(families.second)) ||
         std::ranges::any_of(others, wasDeletedIn(families.first));
}

// Where all are still there. They have other numbers where something else was made before them, or not any more.
Couples FindInOrder(const Families& families, const Members& equal, const Members& others) {
  const bool haveNumbers = std::ranges::equal(equal, others, {}, &Member::GetNumber, &Member::GetNumber);
  Couples pairs;
  if (haveNumbers || (equal.size() == others.size() && !WasAnyDeleted(families, equal, others)))
    for (std::size_t i = 0; i < equal.size(); ++i) pairs.emplace(equal[i], others[i]);
  return pairs;
}

// In whatever order they were made, if all have gone as far as an end of their part, or its middle.
Couples FindGoneWithPart(const Families& families, const Members& equal, const Members& others) {
  const std::vector<std::size_t> places = MatchMovedTogether(equal, others);
  if (places.empty() || !HasPartGone(families, GetWay(*equal[0], *others[places[0]]) - families.shift)) return {};
  if (WasAnyDeleted(families, equal, others)) return {};
  Couples pairs;
  for (std::size_t i = 0; i < equal.size(); ++i) pairs.emplace(equal[i], others[places[i]]);
  return pairs;
}

// Equal features that have moved by as much as they are apart, like the holes of a bracket: some stand where others
// stood. They are known where all have gone the same way. Not so where the part has no room for more, or equal ones
// beside them have stayed, as far from them as they are apart: then their row or grid only lacks another one now.
Couples FindMovedOn(const Families& families, const Couples& equal) {
  Members staying;
  Couples moved;
  for (const Couple& pair : equal) {
    const auto& [one, there] = pair;
    if (one->twin || there->twin) return {};
    if (families.IsThere(*one, *there))
      staying.push_back(one);
    else
      moved.insert(pair);
  }
  if (moved.empty()) return {};
  const QORMathVector way = GetWay(*moved.begin()->first, *moved.begin()->second);
  // In a thicker part, all of them may begin higher.
  const auto hasPlaceOfAnother = [&](const Couple& pair) {
    const double height = pair.first->look->height, heightThere = pair.second->look->height;
    return std::ranges::any_of(moved, [&](const Couple& other) {
      if (other == pair) return false;
      if (families.IsShifted()) return families.HasStayed(*other.first, *pair.second);
      const double former = other.first->look->height;
      return AreInLine(*other.first, *pair.second) && (IsSame(former, height) || IsSame(former, heightThere));
    });
  };
  const auto goesAlong = [&](const Couple& pair) { return Takes({{}, way}, *pair.first, *pair.second); };
  if (std::ranges::none_of(moved, hasPlaceOfAnother) || !std::ranges::all_of(moved, goesAlong)) return {};
  if (families.HaveBodies() && !HasRoomBeside(families, moved, way - families.shift)) return {};
  double pitch = std::numeric_limits<double>::max();
  for (const auto& [one, there] : moved)
    for (const auto& [other, itsPlace] : moved)
      if (one != other) pitch = std::min(pitch, GetDistance(*one, *other));
  const auto isBeside = [&](const Member* each) {
    const auto isPitchFrom = [&](const Member* other) { return IsSame(GetDistance(*each, *other), pitch); };
    return std::ranges::any_of(moved,
                               [&](const Couple& pair) { return isPitchFrom(pair.first) || isPitchFrom(pair.second); });
  };
  return std::ranges::any_of(staying, isBeside) ? Couples() : moved;
}

Couples ListMovedOn(const Families& families, Members own, Members others) {
  Couples movedOn;
  while (!own.empty()) {
    Member* const first = own[0];
    const auto takeEqual = [first](Members& members) {  // but for their depth, which a thicker part changes
      Members equal;
      std::erase_if(members, [&](Member* each) {
        const bool isEqual = each == first || (AreDrawnOneWay(*first, *each) && AreAsWide(*first, *each));
        if (isEqual) equal.push_back(each);
        return isEqual;
      });
      return equal;
    };
    const Members equal = takeEqual(own), equalThere = takeEqual(others);
    if (first->IsComponent()) continue;
    Couples moved = FindMovedOn(families, FindInOrder(families, equal, equalThere));
    if (moved.empty()) moved = FindMovedOn(families, FindGoneWithPart(families, equal, equalThere));
    movedOn.merge(moved);
  }
  return movedOn;
}

// No explanation costs less than if each could have what is the cheapest for itself.
double GetLeast(const Prices& prices) {
  double sum = 0;
  for (const std::vector<double>& row : prices) sum += std::min(std::ranges::min(row), Changes::gone);
  return sum;
}

}  // namespace

Explanation::Explanation(Families& families, const Aside& aside, double limit) : families_(families) {
  const auto listShaped = [](std::vector<Member>& members) {
    Members shaped;
    for (Member& each : members)
      if (each.look && !each.look->spots.empty()) shaped.push_back(&each);
    return shaped;
  };
  own_ = listShaped(families.first);
  others_ = listShaped(families.second);
  if (!families.IsTurned()) movedOn_ = ListMovedOn(families, own_, others_);
  Aside known;
  for (const auto& [one, there] : movedOn_) known.insert({one, there});
  const auto isAside = [&](const Member* each) { return aside.contains(each) && !known.contains(each); };
  for (Members* const members : {&own_, &others_}) std::erase_if(*members, isAside);
  if (own_.empty() || others_.empty()) return;
  const Changes& changes = changes_.emplace(families);
  for (Member* const one : own_) {
    if (one->twin) priceOfKnown_ += changes.GetPriceOfPlaceAndSize(*one, *one->twin);
    std::vector<double>& row = prices_.emplace_back();
    for (Member* const other : others_) {
      const double price = known.contains(one) || known.contains(other) ? never : changes.GetPrice(*one, *other);
      row.push_back(movedOn_.contains({one, other}) ? Changes::movedTogether : price);
    }
  }
  const double least = price_ = GetLeast(prices_);
  if (GetPrice() >= limit) return;
  price_ = inOrder_.emplace(prices_, Changes::gone).GetPrice();
  if (least + Changes::reordered < price_ + Changes::clear)
    price_ = std::min(price_, inAnyOrder_.emplace(prices_, Changes::gone).GetPrice() + Changes::reordered);
}

// In a turned part or its other hand, one that has kept its number stands where all of that has gone. Where a part lies
// as it did, PairByPlace tells it.
bool Explanation::HasTurnedWithPart(const Member& member, const Member& there) const {
  return families_.IsTurned() && member.GetNumber() == there.GetNumber() &&
         changes_->GetPriceOfPlace(member, there) < near;
}

Explanation::Fate Explanation::FindFate(std::size_t row) const {
  const std::optional<std::size_t> there =
      inOrder_->GetPrice() <= price_ ? inOrder_->Find(row) : inAnyOrder_->Find(row);
  const double least = price_ + Changes::clear;
  double price = there ? prices_[row][*there] : Changes::gone;
  if (there && HasTurnedWithPart(*own_[row], *others_[*there])) price = 0;  // whatever size it has got
  const auto isClear = [&] {
    return inOrder_->CostsWithout(row, there, least) &&
           (!inAnyOrder_ || inAnyOrder_->CostsWithout(row, there, least - Changes::reordered));
  };
  return {own_[row], there ? others_[*there] : nullptr, price, price < near || isClear()};
}

void Explanation::JoinClear() {
  if (!inOrder_) return;
  for (std::size_t row = 0; row < own_.size(); ++row) fates_.push_back(FindFate(row));
  for (const Fate& each : fates_) {
    if (!each.there || each.member->twin || !each.isClear || !GoesWithEqualOnes(each)) continue;
    if (!AreOfOneType(*each.member, *each.there)) continue;  // it was replaced
    const bool hasStayed =
        families_.HasStayedInPart(*each.member, *each.there) || IsNextVersionThere(*each.member, *each.there);
    const bool isLikely = !(families_.havePlaces ? hasStayed : AreOfOneSize(*each.member, *each.there));
    if (!isLikely || each.member->wasMissed == each.there->wasMissed) Join({each.member, each.there}, isLikely);
  }
}

void Explanation::Correct() const {
  const auto isRight = [&](const Fate& fate) {
    const Member* const twin = fate.member->twin;
    if (!twin || twin == fate.there) return true;
    // Of several equal ones that it may be, it is rather the one in its place.
    const bool hasStayed = fate.there && families_.havePlaces && IsInPlaceOf(*fate.member, *twin);
    return hasStayed || HasChangedWithEqualOne(fate) || WasToldFromPassedOne(fate);
  };
  Members wrong;
  for (const Fate& each : fates_)
    if (!isRight(each)) wrong.push_back(each.member);
  for (Member* const each : wrong) each->twin = each->twin->twin = nullptr;
}

// Of several equal ones, all are known or none: where it would be gone, and another one has come, but an equal one is
// known, they have changed together, such as the holes in a wall that is steeper now. Components may be put anywhere.
bool Explanation::HasChangedWithEqualOne(const Fate& fate) const {
  const Member& twin = *fate.member->twin;
  const auto isEqualAndKnown = [&](const Fate& other) {
    return other.there && other.there == other.member->twin && AreEqual(*other.member, *fate.member) &&
           AreEqual(*other.there, twin);
  };
  const bool hasCome = std::ranges::find(fates_, &twin, &Fate::there) == fates_.end();
  return !fate.there && hasCome && !fate.member->IsComponent() && std::ranges::any_of(fates_, isEqualAndKnown);
}

bool Explanation::IsInPlaceOf(const Member& member, const Member& there) const {
  return AreEqual(member, there) && families_.HasStayed(member, there);
}

// An equal one stands where it stood, or stood where it would be now: as if boxes on a wall, which are put up in other
// rows, had changed places.
bool Explanation::HasChangedPlaces(const Fate& fate) const {
  const auto isInItsPlace = [&](const Member* there) { return IsInPlaceOf(*fate.member, *there); };
  const auto wasInItsPlace = [&](const Member* one) { return IsInPlaceOf(*one, *fate.there); };
  return families_.havePlaces && !movedOn_.contains({fate.member, fate.there}) &&
         (std::ranges::any_of(others_, isInItsPlace) || std::ranges::any_of(own_, wasInItsPlace));
}

// Two equal ones seem to have passed each other: they were rather made in the other order. Components may be put
// anywhere, and a row that has moved on passes what was drilled beside it.
bool Explanation::HavePassed(const Fate& one, const Fate& other) const {
  const auto hasMovedOn = [this](const Fate& fate) { return movedOn_.contains({fate.member, fate.there}); };
  return one.there && other.there && !one.member->IsComponent() && AreEqual(*one.member, *other.member) &&
         hasMovedOn(one) == hasMovedOn(other) &&
         families_.ComparePlaces({one.member, one.there}, {other.member, other.there}) < -near;
}

// Both have been joined the other way round since.
bool Explanation::WasToldFromPassedOne(const Fate& fate) const {
  return std::ranges::any_of(fates_, [&](const Fate& other) {
    return other.there == fate.member->twin && other.member->twin == fate.there && HavePassed(fate, other);
  });
}

// Of several equal ones, all are known or none, but for components in their former places. Nor do they part, or others
// join them, and of two steps on one axis the wider one is still that.
bool Explanation::GoesWithEqualOnes(const Fate& fate) const {
  const auto& [member, there, price, isClear] = fate;
  if (price < Changes::renumbered + near || IsExchangedThere(*member, *there)) return true;
  if (HasChangedPlaces(fate)) return false;
  int parted = 0, together = 0;
  for (const Fate& other : fates_) {
    if (other.member == member) continue;
    const bool wereEqual = AreEqual(*member, *other.member);
    if (wereEqual && (!other.isClear || HavePassed(fate, other))) return false;
    if (!other.there || !other.isClear) continue;
    if (HaveChangedWidths({member, there}, {other.member, other.there})) return false;
    const bool areEqual = AreEqual(*there, *other.there);
    parted += wereEqual != areEqual;
    together += wereEqual && areEqual;
  }
  return parted <= std::max(1, together) || families_.HasStayedInPart(*member, *there);
}

}  // namespace revisions

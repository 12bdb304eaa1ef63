#include "host/features/revisions/explanation.h"

#include <algorithm>

#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

// No explanation costs less than if each could have what is the cheapest for itself.
double GetLeast(const Prices& prices) {
  double sum = 0;
  for (const std::vector<double>& row : prices) sum += std::min(std::ranges::min(row), Changes::gone);
  return sum;
}

}  // namespace

Explanation::Explanation(Families& families, const Aside& aside, double limit, double reordered)
    : families_(families), reordered_(reordered) {
  const auto listShaped = [](std::vector<Member>& members) {
    Members shaped;
    for (Member& each : members)
      if (each.look && !each.look->spots.empty()) shaped.push_back(&each);
    return shaped;
  };
  own_ = listShaped(families.first);
  others_ = listShaped(families.second);
  const auto listFeatures = [](Members members) {
    std::erase_if(members, [](const Member* each) { return each->IsComponent(); });
    return members;
  };
  if (!families.IsTurned()) movedOn_ = ListMovedOn(families, listFeatures(own_), listFeatures(others_));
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
  if (least + reordered_ < price_ + Changes::clear)
    price_ = std::min(price_, inAnyOrder_.emplace(prices_, Changes::gone).GetPrice() + reordered_);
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
           (!inAnyOrder_ || inAnyOrder_->CostsWithout(row, there, least - reordered_));
  };
  return {own_[row], there ? others_[*there] : nullptr, price, price < near || isClear(),
          own_[row]->twin && own_[row]->IsComponent()};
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
    if (!twin || twin == fate.there || fate.isKnownComponent) return true;
    // Of several equal ones that it may be, it is rather the one in its place.
    const bool hasStayed = fate.there && families_.havePlaces && IsInPlaceOf(*fate.member, *twin);
    return hasStayed || AreAloneOfOnePart(*fate.member, *twin) || WasToldFromPassedOne(fate) ||
           (!fate.isClear && HasHardlyMoved(*fate.member));
  };
  Members wrong;
  for (const Fate& each : fates_)
    if (!isRight(each)) wrong.push_back(each.member);
  for (Member* const each : wrong) Separate(*each);
}

// Wherever they stand, no other component shows that part, nor its next version.
bool Explanation::AreAloneOfOnePart(const Member& member, const Member& there) const {
  const auto countAlike = [&member](const Members& members) {
    return std::ranges::count_if(members, [&](const Member* each) { return ShowOnePart(member, *each); });
  };
  return ShowOnePart(member, there) && countAlike(own_) == 1 && countAlike(others_) == 1;
}

// Where a row of components has got more or fewer at one end, it costs as much to say that all have gone with this end.
// But nobody moves a row by nearly its own pitch.
bool Explanation::HasHardlyMoved(const Member& member) const {
  const Member& there = *member.twin;
  return member.IsComponent() && !families_.IsTurned() &&
         GetDistance(member, there) <
             hardly * std::min(GetRoom(member, families_.first, AreEqual), GetRoom(there, families_.second, AreEqual));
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
  const auto& [member, there, price, isClear, isKnownComponent] = fate;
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

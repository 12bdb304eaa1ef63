#include "host/features/revisions/changes.h"

#include <algorithm>
#include <cmath>

#include "host/features/revisions/assignment.h"

namespace revisions {

namespace {

constexpr int width = 3;  // comes after the three axes

constexpr double moved = 0.31, across = 2.74,  // a little, and through the whole part
    farthest = 2.28, elsewhere = 1.5,          // no more than that along one axis, and in all
    beside = 0.42,                             // its place by a few millimetres, but still the same one
    grownWithPart = 0.1,                       // or with the whole part
    rare = 0.3,                                // where less than half has changed, and more the less it is
    redrawn = 0.74,                            // with more or fewer corners
    replaced = 0.74,                           // by something of another type
    leftPlace = 0.3,                           // a component, however near it is
    nextVersion = 0.2, exchanged = 1.1;        // of what it shows, and for another part

bool HasNumberOf(const Member& member, const Member& there) { return member.GetNumber() == there.GetNumber(); }

// Without what was deleted in the other part: what came after that has moved up to its number. So there never was the
// last number, and the order tells more.
bool IsDrawnAnew(const std::vector<Member>& members, const std::vector<Member>& others) {
  const QORFeatureContainer& container = *members[0].feature->GetContainer();
  if (const int last = others.back().GetNumber(); container.Find(last) || container.HasLost(last)) return false;
  constexpr auto isAlike = [](const Member& a, const Member& b) { return AreOfOneType(a, b) && AreAsWide(a, b); };
  int byOrder = 0;
  for (std::size_t i = 0; i < std::min(members.size(), others.size()); ++i) {
    const auto namesake = std::ranges::find(others, members[i].GetNumber(), &Member::GetNumber);
    if (namesake != others.end()) byOrder += isAlike(members[i], others[i]) - isAlike(members[i], *namesake);
  }
  return byOrder > 0;
}

bool IsAloneOnAxis(const Member& member, const std::vector<Member>& members) {  // but for what has another type
  return std::ranges::none_of(members, [&](const Member& each) {
    return &each != &member && AreOfOneType(each, member) && AreOnOneAxis(each, member);
  });
}

// Components that have one like them there.
std::vector<const Member*> ListStaying(const std::vector<Member>& members, const std::vector<Member>& others,
                                       const Likeness& isThere) {
  std::vector<const Member*> staying;
  for (const Member& each : members)
    if (each.IsComponent() && std::ranges::any_of(others, [&](const Member& there) { return isThere(each, there); }))
      staying.push_back(&each);
  return staying;
}

std::vector<bool> MarkMoved(const std::vector<Member>& members, const std::vector<Member>& others) {
  const std::vector<const Member*> staying = ListStaying(members, others, IsNextVersionThere);
  std::vector<const Member*> atNewPlaces;
  for (const Member& there : others) {
    const auto isInItsPlace = [&there](const Member& each) { return IsExchangedThere(there, each); };
    if (there.IsComponent() && std::ranges::none_of(members, isInItsPlace)) atNewPlaces.push_back(&there);
  }
  std::vector<bool> haveMoved;
  for (const Member& each : members) {
    const auto isAlike = [&each](const Member& other) { return ShowOnePart(each, other); };
    const auto isAnyAlike = [&isAlike](const std::vector<const Member*>& some) {
      return std::ranges::any_of(some, [&isAlike](const Member* other) { return isAlike(*other); });
    };
    haveMoved.push_back(isAnyAlike(atNewPlaces) && !isAnyAlike(staying) &&
                        std::ranges::count_if(members, isAlike) == std::ranges::count_if(others, isAlike));
  }
  return haveMoved;
}

}  // namespace

Changes::Part::Part(const std::vector<Member>& members, const std::vector<Member>& others, const QORMath3x3Matrix& turn)
    : haveAllMoved(MarkMoved(members, others)) {
  for (const Member& each : members) {
    wereDeleted.push_back(HasLost(others, each.GetNumber(), each));
    Box& box = boxes.emplace_back();
    if (!each.look) continue;
    box.Add(each.look->spots, turn);
    whole.Add(each.look->spots, turn);
  }
  whole[width].Add(0);
  if (std::ranges::count(wereDeleted, true) > 0 && IsDrawnAnew(members, others))
    wereDeleted.assign(members.size(), false);
}

Changes::Changes(const Families& families)
    : families_(families),
      back_(FindAxes(families.first, families.second, families.turn).Inverse()),
      part_(families.first, families.second, back_),
      other_(families.second, families.first, back_ * families.turn.Inverse()) {
  const QORMathVector shift = back_ * families.shift;
  shift_ = {shift.x, shift.y, shift.z};
  for (int i = 0; i < 4; ++i) lengths_[i] = std::max({part_.whole[i].GetLength(), other_.whole[i].GetLength(), near});
  // A spot has its radius, and diameters are compared.
  lengths_[width] = std::ranges::max(lengths_) / 2;
  // Where most components of an assembly stand where they stood, its ends tell nothing: a new one may lie beyond them.
  if (2 * ListStaying(families.first, families.second, StandAtOnePlace).size() <= families.first.size())
    frames_ = {{&part_.whole, &other_.whole}};
  if (families.HaveBodies()) {
    bodyThere_ = FindBodyThere();
    frames_.emplace_back(&part_.boxes[0], &other_.boxes[bodyThere_]);
  }
  rare_ = FindPriceOfRareness();
}

std::size_t Changes::FindBodyThere() const {
  const Member &body = families_.first[0], &firstThere = families_.second[0];
  const double price = GetPrice(body, firstThere);
  const auto isCheaper = [&](const Member& each) { return GetPrice(each, firstThere) < price; };
  if (std::ranges::none_of(families_.first, isCheaper)) return 0;
  const auto getPrice = [&](const Member& each) { return GetPrice(body, each); };
  return std::ranges::min_element(families_.second, {}, getPrice) - families_.second.begin();
}

// The less of a part has changed, the dearer is each change. In one that seems to have turned, what has moved a little
// has stayed, too: so a turn has to explain more than a part that lies as it did.
double Changes::FindPriceOfRareness() const {
  const auto hasStayed = [&](const Member& each) {
    return std::ranges::any_of(families_.second, [&](const Member& there) {
      const bool mayCostMore = !HasNumberOf(each, there) || families_.IsTurned();
      return GetPrice(each, there) < movedWithEnd + (mayCostMore ? renumbered : 0) + near;
    });
  };
  const auto count = static_cast<double>(std::min(families_.first.size(), families_.second.size())),
             changed = std::max(0.0, count - std::ranges::count_if(families_.first, hasStayed));
  return rare * std::max(0.0, std::log((count + 1) / (2 * (changed + 1))));
}

double Changes::GetPrice(const Member& member, const Member& there) const {
  if (member.twin || there.twin) return member.twin == &there ? 0 : never;
  const std::size_t one = &member - families_.first.data(), other = &there - families_.second.data();
  const bool hasItsNumber = HasNumberOf(member, there);
  const bool wasDeleted = !hasItsNumber && (part_.wereDeleted[one] || other_.wereDeleted[other]);
  if (IsReplacedBy(member, there)) return replaced;
  if (!MayBeOne(member, there) || (wasDeleted && !HasGoneWithPart(member, there))) return never;
  const bool isExchanged = member.IsComponent() && !ShowOnePart(member, there);
  if (isExchanged && (part_.haveAllMoved[one] || other_.haveAllMoved[other])) return never;
  const double price = GetPriceOfPlaceAndSize(member, there) + (AreDrawnAlike(member, there) ? 0 : redrawn) +
                       (member.IsComponent() && !IsExchangedThere(member, there) ? leftPlace : 0);
  // All of a part that seems to have turned has moved with an end, also what has only grown with the body.
  const double withBody = movedWithEnd + (families_.IsTurned() && one != 0 ? grownWithPart : 0);
  const bool isRare = price > withBody + near && !(part_.haveAllMoved[one] && ShowOnePart(member, there));
  return price + (isRare ? rare_ : 0) + (hasItsNumber ? 0 : renumbered);
}

bool Changes::HasGoneWithPart(const Member& member, const Member& there) const {
  return families_.IsThere(member, there) ||
         (!member.IsComponent() && AreAsWide(member, there) && HasGoneWithEnds(member, there));
}

bool Changes::HasGoneWithEnds(const Member& member, const Member& there) const {
  const Boxes boxes = GetBoxes(member, there);
  return boxes.own && std::ranges::all_of(std::array{0, 1, 2}, [&](int axis) {
           return GetPriceOfPlace(axis, (*boxes.own)[axis], (*boxes.there)[axis], boxes.frames) < movedWithEnd + near;
         });
}

bool Changes::IsReplacedBy(const Member& member, const Member& there) const {
  if (AreOfOneType(member, there) || families_.IsTurned() || !AreOnOneAxis(member, there) ||
      member.look->sort != there.look->sort)
    return false;
  return IsAloneOnAxis(member, families_.second) && IsAloneOnAxis(there, families_.first);
}

bool Changes::HasOnlyGrown(const Member& member, const Member& there, const Boxes& boxes) const {
  if (member.look->sort != QORFeatureLook::CutOut || families_.IsTurned()) return false;
  const auto isInItsPlace = [&](int axis) {
    const bool isPartAsLong = std::abs(part_.whole[axis].GetLength() - other_.whole[axis].GetLength()) < near;
    const double price = GetPriceOfPlace(axis, (*boxes.own)[axis], (*boxes.there)[axis], boxes.frames);
    return price < (isPartAsLong ? beside : movedWithEnd) + near;
  };
  if (AreDrawnOneWay(member, there) && AreAsWide(member, there) &&
      std::ranges::all_of(std::array{0, 1, 2}, isInItsPlace))
    return true;
  return AreOnOneAxis(member, there) && IsAloneOnAxis(member, families_.first) &&
         IsAloneOnAxis(there, families_.second);
}

double Changes::GetPriceOfPlace(const Member& member, const Member& there) const {
  const Boxes boxes = GetBoxes(member, there);
  double price = 0;
  for (int i = 0; i < width && boxes.own; ++i)
    price += GetPriceOfPlace(i, (*boxes.own)[i], (*boxes.there)[i], boxes.frames);
  // One motion may have done both.
  if (const double angle = FindAngle(member, there, families_.turn); angle > near)
    price = std::max(price, moved + across * angle / QORPI);
  return std::min(price, elsewhere);
}

double Changes::GetPriceOfSize(const Member& member, const Member& there) const {
  const Boxes boxes = GetBoxes(member, there);
  if (AreOfOneSize(member, there)) return HasTurned(boxes) ? moved : 0;
  if (member.IsComponent()) return member.look->file == there.look->file ? nextVersion : exchanged;
  if (!boxes.own) return 0;
  double price = GetPriceOfPlace(width, (*boxes.own)[width], (*boxes.there)[width], boxes.frames);
  for (int i = 0; i < width; ++i) {
    const double grown = GetPriceOfSize(i, (*boxes.own)[i], (*boxes.there)[i], boxes.frames);
    const bool isDeeper = grown > moved && HasOnlyGrown(member, there, boxes);  // perhaps through the whole part
    price += isDeeper ? moved : grown;
  }
  return price;
}

Changes::Boxes Changes::GetBoxes(const Member& member, const Member& there) const {
  const std::size_t one = &member - families_.first.data(), other = &there - families_.second.data();
  if (!part_.HasPlace(one) || !other_.HasPlace(other)) return {};
  // What bears all others tells no place of itself, nor of what else it might be.
  const bool isBody = one == 0 || other == bodyThere_;
  const std::size_t count = families_.HaveBodies() && isBody ? 1 : frames_.size();
  return {&part_.boxes[one], &other_.boxes[other], std::span(frames_).first(count)};
}

bool Changes::HasTurned(const Boxes& boxes) {
  const auto isAsLong = [&](int axis) {
    return std::abs((*boxes.own)[axis].GetLength() - (*boxes.there)[axis].GetLength()) < near;
  };
  return boxes.own && !(isAsLong(0) && isAsLong(1) && isAsLong(2));
}

// One end has stayed, or the middle.
double Changes::GetPriceOfPlace(int axis, const Range& own, const Range& there, std::span<const Frame> frames) const {
  const double ends =
      std::min(GetPriceOfPlace(axis, own.low, there.low, frames), GetPriceOfPlace(axis, own.high, there.high, frames));
  return axis == width ? ends : std::min(ends, GetPriceOfPlace(axis, own.GetMiddle(), there.GetMiddle(), frames));
}

double Changes::GetPriceOfPlace(int axis, double place, double there, std::span<const Frame> frames) const {
  if (std::abs(place + shift_[axis] - there) < near) return 0;
  double missed = std::abs(place - there);
  for (const auto& [own, other] : frames) missed = std::min(missed, (*own)[axis].Miss(place, (*other)[axis], there));
  return missed < near ? movedWithEnd : GetPriceOfWay(axis, missed);
}

double Changes::GetPriceOfSize(int axis, const Range& own, const Range& there, std::span<const Frame> frames) const {
  const double size = own.GetLength(), sizeThere = there.GetLength(), grown = sizeThere - size;
  double missed = std::abs(grown);
  if (missed < near) return 0;
  for (const auto& [part, other] : frames)
    missed = std::min({missed, std::abs(grown - ((*other)[axis].GetLength() - (*part)[axis].GetLength())),
                       (*part)[axis].MissShare(size, (*other)[axis], sizeThere)});
  return missed < near ? grownWithPart : GetPriceOfWay(axis, missed);
}

double Changes::GetPriceOfWay(int axis, double way) const {
  return moved + std::min(farthest, across * way / lengths_[axis]);
}

}  // namespace revisions

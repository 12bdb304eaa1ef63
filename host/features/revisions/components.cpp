#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <unordered_map>

#include "host/features/revisions/groups.h"
#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

bool IsMissing(const Member& copy) { return copy.look->place.empty(); }

using Copies = std::map<std::string, Member*>;  // by the places of their originals

// One that its assembly lacks now may come back, but no other one takes its place.
void PairCopy(Member& copy, const QORUnicodeString& home, const Copies& others) {
  QORDocument *const own = QORDocument::Find(copy.look->home), *const there = QORDocument::Find(home);
  const QORBaseUnknown_var original = own ? own->FindFeature(copy.look->original) : nullptr;
  const QORFeature* const feature = QORFeature::Of(original);
  if (copy.twin || !feature || !there) return;
  const QORFeature* const certain = QORRevisions::FindCounterpart(*feature, *there, true);
  const QORFeature* const counterpart = certain ? certain : QORRevisions::FindCounterpart(*feature, *there);
  const auto other =
      counterpart ? others.find(counterpart->GetContainer()->GetPlace(counterpart->GetNumber())) : others.end();
  if (other == others.end() || other->second->twin) return;
  if (!certain && (IsMissing(copy) || IsMissing(*other->second))) return;
  Join({&copy, other->second}, !certain);
}

// The components that are left, and what stands for each of them in other revisions.
using FormersOfMembers = std::unordered_map<const Member*, std::vector<Member>>;
FormersOfMembers ListFormersOfLeft(const std::vector<Member>& members, const Formers& listFormers) {
  FormersOfMembers left;
  for (const Member& each : members)
    if (!each.twin && each.IsComponent()) left[&each] = listFormers(*each.feature);
  return left;
}

// In the revision that has fewer of them.
std::ptrdiff_t CountLeft(const Families& families) {
  const auto isLeft = [](const Member& each) { return !each.twin && each.IsComponent(); };
  return std::min(std::ranges::count_if(families.first, isLeft), std::ranges::count_if(families.second, isLeft));
}

// The components that are left, and don't stand where one of their part, or its next version, stands in the other
// revision.
Members ListMoved(std::vector<Member>& members, const std::vector<Member>& others) {
  return ListLeft(members, [&](const Member& each) {
    const auto isThere = [&each](const Member& other) { return IsNextVersionThere(each, other); };
    return each.IsComponent() && std::ranges::none_of(others, isThere);
  });
}

// Each with what has its place in the other revision, for every motion that takes all places there. Parts may have
// changed places among each other: such as the pins of a lock for another key, or a duct that has its branch elsewhere.
std::vector<Couples> ListInPlace(const Members& own, const Members& others) {
  const auto findAll = [&](const QORMathTransformation& motion) {
    Couples pairs;
    Aside taken;
    for (Member* const one : own) {
      const auto there = std::ranges::find_if(others, [&](const Member* each) { return Takes(motion, *one, *each); });
      if (there == others.end() || !taken.insert(*there).second) return Couples();
      pairs.emplace(one, *there);
    }
    return pairs;
  };
  std::vector<Couples> all;
  if (own.size() != others.size()) return all;
  for (const Member* const each : others)
    if (const Couples pairs = findAll(FindMotion(*own[0], *each)); !pairs.empty()) all.push_back(pairs);
  return all;
}

// Where it takes three points, so that equal ones have equal numbers.
using Motion = std::array<long long, 9>;
Motion Round(const QORMathTransformation& motion) {
  constexpr double far = 1000, steps = 1000, aside = 0.31;  // no usual place lies between two of its steps
  Motion rounded{};
  std::size_t i = 0;
  for (const QORMathPoint& point : {QORMathPoint(far, 0, 0), {0, far, 0}, {0, 0, far}}) {
    const QORMathPoint there = motion * point;
    for (const double each : {there.x, there.y, there.z}) rounded[i++] = std::llround(each * steps + aside);
  }
  return rounded;
}

// All are equal and lie alike, and still do: so the next one may stand where one stood.
bool IsRow(const Couples& group) {
  const Member& first = *group.begin()->first;
  return std::ranges::all_of(group, [&](const Couple& pair) {
    return ShowOnePart(first, *pair.first) && FindAngle(first, *pair.first, {}) < near &&
           FindAngle(first, *pair.second, {}) < near;
  });
}

double GetTurn(const Couples& pairs) {
  const auto& [one, there] = *pairs.begin();
  return FindAngle(FindMotion(*one, *there).GetMatrix());
}

// A ring of equal ones, such as the arms of a carousel, looks the same after each pitch. It has gone the shortest way,
// or the one that keeps their numbers, if that is less than twice as long.
Couples FindWayOfRing(const std::vector<Couples>& ways) {
  const Couples shortest = std::ranges::min(ways, {}, GetTurn);
  constexpr auto hasKeptNumber = [](const Couple& pair) { return pair.first->GetNumber() == pair.second->GetNumber(); };
  const auto inOrder = std::ranges::find_if(ways, [&](const Couples& pairs) {
    return std::ranges::all_of(pairs, hasKeptNumber) && GetTurn(pairs) < 2 * GetTurn(shortest) + near;
  });
  return inOrder == ways.end() ? shortest : *inOrder;
}

// The one of them in which most have kept their part. Empty: hardly any has, or it is a row, or there are several such
// ways. But where all have kept it, these are the ways of a ring, and one of them is chosen.
Couples FindMostAlike(std::vector<Couples> ways) {
  constexpr std::ptrdiff_t few = 2;
  const auto countKept = [](const Couples& pairs) {
    return std::ranges::count_if(pairs, [](const Couple& pair) { return ShowOnePart(*pair.first, *pair.second); });
  };
  if (ways.empty()) return {};
  const std::ptrdiff_t most = countKept(std::ranges::max(ways, {}, countKept));
  std::erase_if(ways, [&](const Couples& pairs) { return countKept(pairs) < most; });
  if (most < few || IsRow(ways[0]) || (ways.size() > 1 && most < std::ssize(ways[0]))) return {};
  return FindWayOfRing(ways);
}

// What is carried along hangs together. Of several equal ones, such as seats on arcs with another pitch, some may have
// gone alike by chance, or as the wall at the end of their row: then others that haven't gone so stand between.
Couples ListTogether(const Couples& group, const Families& families) {
  const QORMathTransformation motion = FindMotion(*group.begin()->first, *group.begin()->second);
  std::vector<const Member*> left;
  for (const Member& each : families.first)
    if (std::ranges::none_of(families.second, [&](const Member& there) { return Takes(motion, each, there); }))
      left.push_back(&each);
  const auto hangTogether = [&left](const Member& one, const Member& other) {
    const double distance = GetDistance(one, other);
    return std::ranges::none_of(left, [&](const Member* each) {
      const bool isBetween = GetDistance(*each, one) < distance && GetDistance(*each, other) < distance;
      return isBetween && (ShowOnePart(*each, one) || ShowOnePart(*each, other));
    });
  };
  Couples together;
  std::ranges::copy_if(group, std::inserter(together, together.end()), [&](const Couple& pair) {
    return std::ranges::any_of(
        group, [&](const Couple& other) { return other != pair && hangTogether(*pair.first, *other.first); });
  });
  return together;
}

// Those that stand between the ends of what was carried along that way, in its first or its second place.
Members ListBetween(std::vector<Member>& members, const Couples& carried, Member* Couple::*place,
                    const QORMathDirection& way) {
  const Member& first = *carried.begin()->first;
  const auto getDistance = [&](const Member& each) { return GetWay(first, each) * way; };
  Range reach;
  for (const Couple& pair : carried) reach.Add(getDistance(*(pair.*place)));
  Members between;
  for (Member& each : members)
    if (const double distance = getDistance(each); distance > reach.low - near && distance < reach.high + near)
      between.push_back(&each);
  return between;
}

// Those of one part, each with the one that it is there, if all have gone with that motion. Empty: they haven't, or as
// many would stand where others of them stood if they had stayed, such as the posts of a fence that lacks one.
Couples ListGoneAlike(const Members& own, const Members& others, const QORMathTransformation& motion,
                      const Families& families) {
  Couples pairs;
  std::size_t stayed = 0;
  for (Member* const one : own) {
    const auto there = std::ranges::find_if(others, [&](const Member* each) { return Takes(motion, *one, *each); });
    if (there == others.end()) return {};
    pairs.emplace(one, *there);
    const auto isInItsPlace = [one](const Member& each) { return IsNextVersionThere(*one, each); };
    const auto wasThere = [&](const Member& each) {
      return IsNextVersionThere(each, **there) && !std::ranges::count(own, &each);
    };
    stayed += std::ranges::any_of(families.second, isInItsPlace);
    stayed += std::ranges::any_of(families.first, wasThere);
  }
  return stayed < pairs.size() ? pairs : Couples();
}

// What stood between parts that were carried along went with them, though others like it may stand there now: such as
// the runners of drawers that have got another one below them.
void JoinBetween(const Couples& carried, Families& families) {
  const auto& [first, itsPlace] = *carried.begin();
  const QORMathDirection way = GetWay(*first, *itsPlace);
  Members own = ListBetween(families.first, carried, &Couple::first, way),
          others = ListBetween(families.second, carried, &Couple::second, way);
  while (!own.empty()) {
    const Member& part = *own[0];
    const auto showsPart = [&part](const Member* each) { return &part == each || ShowOnePart(part, *each); };
    const Members alike = TakeOut(own, showsPart), alikeThere = TakeOut(others, showsPart);
    Couples pairs = ListGoneAlike(alike, alikeThere, FindMotion(*first, *itsPlace), families);
    std::erase_if(pairs, [](const Couple& pair) { return pair.first->twin || pair.second->twin; });
    families.JoinMoved(pairs);
  }
}

bool Contradict(const Couples& group, const Couples& other) {
  return std::ranges::any_of(group, [&](const Couple& pair) {
    return std::ranges::any_of(
        other, [&](const Couple& each) { return (each.first == pair.first) != (each.second == pair.second); });
  });
}

}  // namespace

bool AreCopies(const Families& families) {
  const auto isCopy = [](const Member& each) { return each.look && !each.look->original.empty(); };
  return std::ranges::all_of(families.first, isCopy) && std::ranges::all_of(families.second, isCopy);
}

void PairCopies(Families& families) {
  std::map<QORUnicodeString, Copies> others;  // by the documents of their originals
  for (Member& each : families.second) others[each.look->home][each.look->original] = &each;
  for (const bool isMissing : {false, true})
    for (Member& each : families.first)
      if (IsMissing(each) == isMissing)
        for (const auto& [home, copies] : others) PairCopy(each, home, copies);
}

void PairReturned(Families& families, const Formers& listFormers) {
  constexpr int few = 2;
  if (CountLeft(families) < few) return;
  const FormersOfMembers own = ListFormersOfLeft(families.first, listFormers),
                         others = ListFormersOfLeft(families.second, listFormers);
  const Couples pairs = families.FindPairs([&](const Member& a, const Member& b) {
    return a.IsComponent() && b.IsComponent() &&
           (std::ranges::any_of(own.at(&a), [&](const Member& former) { return HasPlaceOf(former, b); }) ||
            std::ranges::any_of(others.at(&b), [&](const Member& former) { return HasPlaceOf(a, former); }));
  });
  if (pairs.size() == own.size() && pairs.size() == others.size())
    for (const Couple& pair : pairs) Join(pair, true);
}

void PairCarriedAlong(Families& families) {
  constexpr std::ptrdiff_t few = 2, many = 100;
  const Members own = ListMoved(families.first, families.second), others = ListMoved(families.second, families.first);
  if (std::max(std::ssize(own), std::ssize(others)) > many) return;
  // Where parts have only changed places, some may have gone alike by chance, but not all.
  const std::vector<Couples> inPlace = ListInPlace(own, others);
  const std::ptrdiff_t least = inPlace.empty() ? few : std::max(few, std::ssize(own));
  if (const Couples all = FindMostAlike(inPlace); !all.empty()) return families.JoinMoved(all);
  std::map<Motion, Couples> groups;
  for (Member* const one : own)
    for (Member* const other : others)
      if (ShowOnePart(*one, *other) && MayBeOne(*one, *other))
        groups[Round(FindMotion(*one, *other))].emplace(one, other);
  const auto isClear = [&](const Couples& group) {
    if (std::ssize(group) < least || IsRow(group)) return false;
    return std::ranges::none_of(groups, [&](const auto& other) {
      return &other.second != &group && other.second.size() >= group.size() && Contradict(group, other.second);
    });
  };
  std::vector<Couples> carried;
  for (const auto& [motion, group] : groups) {
    const Couples together = isClear(group) ? ListTogether(group, families) : Couples();
    if (!isClear(together)) continue;  // those that went alike by chance had counted, too
    families.JoinMoved(together);
    carried.push_back(together);
  }
  for (const Couples& each : carried) JoinBetween(each, families);
}

static void Put(Member& component, const QORMathTransformation& place) {
  QORFeatureLook& look = *component.look;
  if (look.middle.empty()) return;
  std::array<double, 12> coefficients;
  place.GetCoef(coefficients.data());
  look.place.assign(coefficients.begin(), coefficients.end());
  look.middle.assign(coefficients.end() - 3, coefficients.end());  // the origin comes after the three directions
  std::ranges::copy(look.middle, look.spots[0].begin());
}

std::optional<QORMath3x3Matrix> PairInOtherHand(Families& families, const std::optional<QORMath3x3Matrix>& followed) {
  const QORIMirroredComponents_var asked = families.first[0].feature;
  if (!asked) return {};
  std::vector<QORIMirroredComponents::Component> own, others;
  for (const Member& each : families.first)
    own.emplace_back(each.feature, each.twin ? each.GetNumber() : 0, each.look->file);
  for (const Member& each : families.second)
    others.emplace_back(each.feature, each.twin ? each.twin->GetNumber() : 0, each.look->file);
  const auto image = asked->FindMirror(own, others, followed);
  if (!image) return {};
  if (image->turn.GetDeterminant() > 0) return image->turn;
  for (const auto& [one, other] : image->pairs) Join({&families.first[one], &families.second[other]});
  for (std::size_t i = 0; i < families.second.size(); ++i) Put(families.second[i], image->places[i]);
  families.turn = {};
  return image->turn;
}

void PairAlongAxes(Families& families) {
  for (const int axis : {0, 1, 2}) {
    const Likeness mayBeExchanged = families.FindExchangeable();
    const auto areInLine = [&](const Member& a, const Member& b) {
      return AreInLineAlong(axis, a, b) && mayBeExchanged(a, b);
    };
    const Couples pairs = families.FindPairs(areInLine);
    if (pairs.size() > 1) families.JoinMoved(pairs);  // one alone may be new
  }
}

}  // namespace revisions

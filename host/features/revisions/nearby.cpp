#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <limits>
#include <map>
#include <set>
#include <unordered_map>

#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

// Of its body, or of all components of an assembly.
QORMathVector FindMiddle(const std::vector<Member>& members, const QORMath3x3Matrix& turn = {}) {
  Box box;
  if (members[0].IsComponent()) {
    for (const Member& each : members)
      if (each.look && each.look->middle.size() == 3)
        box.Add({{each.look->middle[0], each.look->middle[1], each.look->middle[2], 0}}, turn);
  } else {
    box.Add(members[0].look->spots, turn);
  }
  return {box[0].GetMiddle(), box[1].GetMiddle(), box[2].GetMiddle()};
}

// What takes the places in the first part to those in the second one. Of one that has turned, the middle has kept its
// place.
QORMathTransformation FindMotion(const Families& families) {
  if (!families.IsTurned()) return {};
  return {families.turn, FindMiddle(families.second) - FindMiddle(families.first, families.turn)};
}

// Those that are left, each with the room that it has among others of its kind.
class Neighbours {
 public:
  explicit Neighbours(Families& families)
      : families_(families),
        motion_(FindMotion(families)),
        areAsMany_(std::ranges::count_if(families.first, HasPlace) ==
                   std::ranges::count_if(families.second, HasPlace)) {
    const auto areAlike = [this](const Member& a, const Member& b) { return AreAlike(a, b); };
    for (const std::vector<Member>* const members : {&families.first, &families.second})
      for (const Member& each : *members)
        if (HasPlace(each)) rooms_[&each] = GetRoom(each, *members, areAlike);
  }

  // Whether most are known, and stand where the motion of all has taken them, or nearer to that than those that are
  // left are to each other.
  bool IsMotionKnown() const {
    double room = std::numeric_limits<double>::max();
    for (const auto& [member, each] : rooms_) room = std::min(room, each);
    const auto hasGoneSo = [&](const Member& each) {
      return each.twin && 2 * FindWay({&each, each.twin}).Norm() < room;
    };
    const std::ptrdiff_t known = std::ranges::count_if(families_.first, &Member::twin);
    return 2 * known > std::ssize(families_.first) && known == std::ranges::count_if(families_.first, hasGoneSo);
  }

  // Holes between which others were drilled are another row.
  Couples FindPairs() const {
    return families_.FindPairs([this](const Member& a, const Member& b) {
      if (!rooms_.contains(&a) || !rooms_.contains(&b)) return false;
      const auto [less, more] = std::minmax({rooms_.at(&a), rooms_.at(&b)});
      return 2 * FindWay({&a, &b}).Norm() < less - near && (a.IsComponent() || more < 1.5 * less) && AreAlike(a, b);
    });
  }

  // In a row that has got another pitch, the next one is nearer from somewhere on, as if it had moved the other way.
  // Where there are more or fewer holes, those beside each other have moved as one: a ring with another count hasn't.
  // But a straight row may have got nearly the same pitch, and as many rows as before may have come apart, as those of
  // a gasket for one cylinder more. What stands side by side may also have moved up or down alone, such as the cross
  // walls of a fish ladder with another fall.
  bool HaveMovedTogether(const Couple& one, const Couple& other) {
    const double room = std::min(rooms_.at(one.first), rooms_.at(one.second)),
                 distance = std::min(GetDistance(*one.first, *other.first), GetDistance(*one.second, *other.second));
    if (distance > 1.5 * room || !AreAlike(*one.first, *other.first)) return true;
    const QORMathVector difference = FindWay(one) - FindWay(other);
    if (difference.Norm() >= room / 2) return false;
    if (one.first->IsComponent() || areAsMany_) return true;
    const double along[] = {difference.x, difference.y, difference.z};
    return std::ranges::all_of(std::array{0, 1, 2}, [&](int axis) {
      return std::abs(along[axis]) < near || LieInAsManyRows(*one.first, axis) || HaveStayedBeside(axis, one, other) ||
             (std::abs(along[axis]) < hardly * room && AreInOneRow(axis, one, other));
    });
  }

  // Whether the pairs have all that are like it, in the revision that has fewer of them. Two may have come near by
  // chance, unless they have hardly moved. One alone may be new, unless it is a component whose like are known.
  bool HaveAllLike(const Member& like, const Couples& pairs) const {
    const auto isLeft = [&](const Member& each) { return IsLeft(each, like); };
    const std::ptrdiff_t left =
        std::min(std::ranges::count_if(families_.first, isLeft), std::ranges::count_if(families_.second, isLeft));
    constexpr std::ptrdiff_t few = 2;
    if (left != std::ranges::count_if(pairs, [&](const Couple& each) { return isLeft(*each.first); })) return false;
    if (left > few) return true;
    const auto isKnown = [&](const Member& each) {
      return each.twin && each.IsComponent() && AreAlike(like, each) && AreAlike(like, *each.twin);
    };
    return (left == few || std::ranges::any_of(families_.first, isKnown)) &&
           std::ranges::all_of(pairs, [&](const Couple& each) { return !isLeft(*each.first) || HasHardlyMoved(each); });
  }

 private:
  // How far it has gone otherwise than its part.
  QORMathVector FindWay(const std::pair<const Member*, const Member*>& pair) const {
    if (!HaveMiddles(*pair.first, *pair.second)) return {};
    return QORMathPoint(pair.second->look->middle.data()) - motion_ * QORMathPoint(pair.first->look->middle.data());
  }
  bool HasHardlyMoved(const Couple& pair) const {
    return FindWay(pair).Norm() < hardly * std::min(rooms_.at(pair.first), rooms_.at(pair.second));
  }
  static bool HasPlace(const Member& each) { return !each.twin && each.look && !each.look->middle.empty(); }
  // Components that show the same part. Features may all have got other sizes, but where there are more or fewer, their
  // sizes tell which ones belong together.
  bool AreAlike(const Member& a, const Member& b) const {
    return AreDrawnOneWay(a, b) && (a.IsComponent() ? ShowOnePart(a, b) : areAsMany_ || AreAsWide(a, b));
  }
  bool IsLeft(const Member& each, const Member& like) const { return rooms_.contains(&each) && AreAlike(like, each); }

  // Of those that are like it, one beside the other along the axis.
  std::size_t CountRows(const std::vector<Member>& members, const Member& like, int axis) const {
    std::set<long> rows;
    for (const Member& each : members)
      if (IsLeft(each, like)) rows.insert(std::lround(each.look->middle[axis] / near));
    return rows.size();
  }
  bool LieInAsManyRows(const Member& like, int axis) {
    const auto [found, isNew] = areRowsAsMany_.try_emplace({&like, axis});
    if (isNew) found->second = CountRows(families_.first, like, axis) == CountRows(families_.second, like, axis);
    return found->second;
  }

  static bool AreInOneRow(int axis, const Couple& one, const Couple& other) {
    return LieInOneLine(axis, *one.first, *other.first) && LieInOneLine(axis, *one.second, *other.second);
  }
  // Both have moved along that axis at most, and lie apart across it.
  static bool HaveStayedBeside(int axis, const Couple& one, const Couple& other) {
    return LieInOneLine(axis, *one.first, *one.second) && LieInOneLine(axis, *other.first, *other.second) &&
           !LieInOneLine(axis, *one.first, *other.first);
  }

  Families& families_;
  const QORMathTransformation motion_;
  const bool areAsMany_;
  std::unordered_map<const Member*, double> rooms_;
  // Along each axis. Each one is asked about with all that are beside it.
  std::map<std::pair<const Member*, int>, bool> areRowsAsMany_;
};

}  // namespace

void PairNearby(Families& families) {
  const bool areComponents = families.first[0].IsComponent() && families.second[0].IsComponent();
  if (families.IsTurned() && !families.HaveBodies() && !areComponents) return;
  Neighbours neighbours(families);
  if (families.IsTurned() && areComponents && !neighbours.IsMotionKnown()) return;
  const Couples pairs = neighbours.FindPairs();
  for (const Couple& one : pairs)
    for (const Couple& other : pairs)
      if (!neighbours.HaveMovedTogether(one, other)) return;
  Couples together;
  std::ranges::copy_if(pairs, std::inserter(together, together.end()),
                       [&](const Couple& pair) { return neighbours.HaveAllLike(*pair.first, pairs); });
  families.JoinMoved(together);
}

}  // namespace revisions

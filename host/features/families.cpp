#include "host/features/families.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace revisions {

namespace {

bool IsSameLength(double a, double b) { return std::abs(a - b) < 1e-6; }

double GetDistance(const std::vector<double>& a, const std::vector<double>& b) {
  double sum = 0;
  for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i) sum += (a[i] - b[i]) * (a[i] - b[i]);
  return std::sqrt(sum);
}

class Families {
 public:
  Families(std::vector<Member> first, std::vector<Member> second)
      : first_(std::move(first)), second_(std::move(second)) {}

  // Also those that were found before. What was gone for a while is remembered on its own side alone.
  void PairKnown(const Common& known) {
    PairNumbers(known.first, known.likely);
    std::map<int, int> remembered;
    for (const auto& [second, first] : known.second) remembered.emplace(first, second);
    PairNumbers(remembered, known.likely);
  }
  enum Certainty { Certain, Likely };
  void PairThroughOthers(const ThroughOthers& find, Certainty least) {
    std::map<int, int> found;
    std::set<int> likely;
    for (const Member& each : first_) {
      const std::optional<Counterpart> end = each.twin ? std::nullopt : find(each.GetNumber());
      if (!end || (end->isLikely && least == Certain)) continue;
      found[each.GetNumber()] = end->number;
      if (end->isLikely) likely.insert(each.GetNumber());
    }
    PairNumbers(found, likely);
  }
  void Pair(Likeness areAlike) { std::ranges::for_each(FindPairs(areAlike), Join); }
  // The same, but of components these may be new ones: they stand elsewhere, or show something else.
  void PairLikely(Likeness areAlike) {
    for (const Couple& pair : FindPairs(areAlike)) {
      Join(pair);
      pair.first->isLikely = pair.first->IsComponent();
    }
  }
  // Whether all are there because other assemblies have them: these tell who is who.
  bool AreCopies() const {
    const auto isCopy = [](const Member& each) { return each.look && !each.look->original.empty(); };
    return !first_.empty() && !second_.empty() && std::ranges::all_of(first_, isCopy) &&
           std::ranges::all_of(second_, isCopy);
  }
  void PairCopies() {
    std::map<QORUnicodeString, Copies> others;  // by the documents of their originals
    for (Member& each : second_) others[each.look->home][each.look->original] = &each;
    for (const bool isMissing : {false, true})
      for (Member& each : first_)
        if (IsMissing(each) == isMissing)
          for (const auto& [home, copies] : others) PairCopy(each, home, copies);
  }
  // Of several at one place, as a hole and its wider start, one may have got the size that another one had. So their
  // sizes tell them apart only where all of them are the same.
  void PairBySize(Likeness areAtOnePlace, Likeness areOfOneSize) {
    const std::vector<Couple> equal =
        FindPairs([&](const Member& a, const Member& b) { return areAtOnePlace(a, b) && areOfOneSize(a, b); });
    const auto isEqual = [&](const Member& each) {
      return std::ranges::any_of(equal,
                                 [&](const Couple& pair) { return pair.first == &each || pair.second == &each; });
    };
    const auto areAllEqual = [&](const Member& at, const std::vector<Member>& members) {
      return std::ranges::all_of(members, [&](const Member& each) {
        return each.twin || !MayBeOne(at, each) || !areAtOnePlace(at, each) || isEqual(each);
      });
    };
    std::vector<Couple> settled;
    std::ranges::copy_if(equal, std::back_inserter(settled), [&](const Couple& pair) {
      return areAllEqual(*pair.first, first_) && areAllEqual(*pair.first, second_);
    });
    std::ranges::for_each(settled, Join);
  }
  // Of a row that has got another pitch, some stand where others stood before. Their places tell nothing then, but for
  // those of its ends.
  void SetRowsAside() {
    const std::vector<Row> rows = ListRows(first_), others = ListRows(second_);
    for (const Row& row : rows)
      for (const Row& other : others) {
        if (!HaveChangedPlaces(row, other)) continue;
        const bool haveOneStart = IsThere(*row.start, *other.start), haveOneEnd = IsThere(*row.end, *other.end);
        for (const Row* const each : {&row, &other})
          for (const Member* const member : each->members)
            if (!(haveOneStart && member == each->start) && !(haveOneEnd && member == each->end)) aside_.insert(member);
      }
  }
  // Where most have moved, as in a part of another width, one may stand by chance where another one stood. Its number
  // or the arrangement has to say the same.
  void SetChancesAside() {
    if (first_.empty() || second_.empty() || first_[0].IsComponent() || AreAsWide(first_[0], second_[0])) return;
    std::set<const Member*> stayed;
    std::vector<Couple> doubtful;
    for (std::size_t i = 1; i < first_.size(); ++i)
      for (std::size_t j = 1; j < second_.size(); ++j) {
        Member &one = first_[i], &other = second_[j];
        if (!(one.twin ? one.twin == &other : !other.twin && MayBeOne(one, other) && IsThere(one, other))) continue;
        stayed.insert(&one);
        if (!one.twin && one.GetNumber() != other.GetNumber()) doubtful.emplace_back(&one, &other);
      }
    if (doubtful.empty() || 2 * stayed.size() >= std::min(first_.size(), second_.size()) - 1) return;
    const auto listOthers = [](std::vector<Member>& members) {
      Members others;
      for (Member& each : members)
        if (&each != &members[0] && HasMoved(each)) others.push_back(&each);
      return others;
    };
    const std::vector<Couple> arranged = FindArrangedAlike(listOthers(first_), listOthers(second_));
    for (const Couple& pair : doubtful)
      if (std::ranges::find(arranged, pair) == arranged.end()) chances_.insert({pair.first, pair.second});
    aside_.insert(chances_.begin(), chances_.end());
  }
  void TakeBack() { aside_.clear(); }
  // Whether what comes first still stands there, or was drawn anew. Otherwise the other one is moved, turned, or the
  // mirror image, and places tell nothing.
  bool HavePlaces() {
    if (first_.empty() || second_.empty()) return true;
    if (StandAtOnePlace(first_[0], second_[0]) && !HaveSameOutline(first_[0], second_[0])) return !HaveOthersMoved();
    const auto hasItsPlace = [](const Member& each, const std::vector<Member>& others) {
      return std::ranges::any_of(others, [&](const Member& other) {
        const bool mayBeOne = each.twin ? each.twin == &other : MayBeOne(each, other);
        return mayBeOne &&
               (StandAtOnePlace(each, other) || HaveMuchInCommon(each, other) || IsExchangedThere(each, other));
      });
    };
    return hasItsPlace(first_[0], second_) || hasItsPlace(second_[0], first_) || IsRedrawn(first_[0], second_[0]);
  }
  // All others are added to it, so nothing else takes its place when it is drawn anew.
  void PairFirst() {
    if (first_.empty() || second_.empty()) return;
    Member &one = first_[0], &other = second_[0];
    if (!one.twin && !other.twin && MayBeOne(one, other) && IsRedrawn(one, other)) Join({&one, &other});
  }
  // Where the components that are left have moved, all of them may be back where they stood in another revision,
  // whatever order they have now. Some may stand there by chance, as in a row that has moved on, but then in their
  // order.
  void PairReturned(const Formers& listFormers) {
    FormersOfMembers own = ListLeft(first_), others = ListLeft(second_);
    if (own.size() < 2 || others.size() < 2) return;
    for (FormersOfMembers* const left : {&own, &others})
      for (auto& [member, formers] : *left) formers = listFormers(*member->feature);
    const std::vector<Couple> pairs = FindPairs([&](const Member& a, const Member& b) {
      return std::ranges::any_of(own[&a], [&](const Member& former) { return HasPlaceOf(former, b); }) ||
             std::ranges::any_of(others[&b], [&](const Member& former) { return HasPlaceOf(a, former); });
    });
    if (pairs.size() == own.size() && pairs.size() == others.size()) {
      JoinMoved(pairs, true);
      return;
    }
    const auto isInOrder = [](const Couple& a, const Couple& b) {
      return a.second->GetNumber() < b.second->GetNumber();
    };
    hasOrderChanged_ =
        !std::ranges::is_sorted(pairs, isInOrder) || HaveEqualChangedOrder(own) || HaveEqualChangedOrder(others);
  }
  // Where all components that are left have moved along one axis, such as in the mirror image of an assembly, or on a
  // stair with another rise, the rest of their places tells who is who, and not their order. A part that both revisions
  // have isn't taken for another one, and one component alone may be new.
  void PairAlongAxes(bool hasPlaces) {
    const auto hasPartOf = [](const Member& component, const std::vector<Member>& members) {
      return std::ranges::any_of(members, [&](const Member& each) {
        return !each.twin && each.IsComponent() && HaveMuchInCommon(component, each);
      });
    };
    for (const Likeness areInLine : {AreInLineAlongX, AreInLineAlongY, AreInLineAlongZ}) {
      if (!HaveOneNumberOfEach(areInLine)) continue;
      const std::vector<Couple> pairs = FindPairs([&](const Member& a, const Member& b) {
        return areInLine(a, b) && (HaveMuchInCommon(a, b) || (!hasPartOf(a, second_) && !hasPartOf(b, first_)));
      });
      if (pairs.size() > 1) JoinMoved(pairs, hasPlaces);
    }
  }
  // In the next size of a part all may stand elsewhere. Which of them stand farther to the left, or to the front, tells
  // who is who then, whatever sizes and numbers they have. Components may have been exchanged, too.
  void PairByArrangement(Likeness areOfOneKind) {
    if (first_.empty() || second_.empty() || AreAsWide(first_[0], second_[0])) return;
    std::set<const Member*> seen;
    for (const Member& each : first_) {
      if (!HasMoved(each) || seen.contains(&each)) continue;
      const Members own = ListMoved(each, areOfOneKind, first_), others = ListMoved(each, areOfOneKind, second_);
      seen.insert(own.begin(), own.end());
      const auto haveStayed = std::ranges::count_if(first_, [&](const Member& other) {
        return other.twin && areOfOneKind(each, other) && HasPlaceOf(other, *other.twin);
      });
      constexpr std::size_t few = 2;
      const std::size_t moved = std::min(own.size(), others.size());
      if (moved < few || haveStayed >= static_cast<std::ptrdiff_t>(moved)) continue;
      std::vector<Couple> pairs = FindArrangedAlike(own, others);
      LeaveReplaced(pairs);
      if (pairs.empty() || !AreMirrored(own, others)) {
        if (moved > few) JoinMoved(pairs, true);  // two may stand so by chance
        continue;
      }
      // A row that was made from its other end looks like the one of the left-hand part.
      aside_.insert(own.begin(), own.end());
      aside_.insert(others.begin(), others.end());
    }
  }
  // The left-hand part may be drawn so that all of it grows the other way.
  void TurnGrowth() {
    if (first_.empty() || second_.empty() || !MayBeOne(first_[0], second_[0]) || !first_[0].look ||
        first_[0].look->depth * second_[0].look->depth >= 0)
      return;
    for (Member& each : second_)
      if (each.look && each.feature->GetMetaObject() == second_[0].feature->GetMetaObject()) each.look->depth *= -1;
  }
  bool AreInOneOrder() const {
    return !hasOrderChanged_ && std::ranges::all_of(chances_, &Member::twin) &&
           std::ranges::all_of(
               first_, [](const Member& each) { return !each.twin || each.GetNumber() == each.twin->GetNumber(); });
  }
  // Whatever else has become of them.
  void PairByNumber(bool hasPlaces) {
    const Likeness haveOneNumber = [](const Member& a, const Member& b) { return a.GetNumber() == b.GetNumber(); };
    std::vector<Couple> pairs = FindPairs(haveOneNumber);
    if (HaveSizesMoved(pairs, AreOfOneSize) || HaveSizesMoved(pairs, AreAsWide) || HavePartsMixed(pairs)) return;
    std::erase_if(pairs, [this](const Couple& pair) {
      return !HaveKeptNumbers(pair, AreOfOneSize) && !HaveKeptNumbers(pair, MayBeOne);
    });
    JoinMoved(pairs, hasPlaces);
    if (IsAnotherSize())
      for (Member& each : first_) each.isLikely = false;
  }
  void Store(Common& known) const {
    for (const Member& each : second_) known.second.erase(each.GetNumber());
    for (const Member& each : first_) {
      const int number = each.GetNumber();
      known.first.erase(number);
      known.likely.erase(number);
      if (!each.twin) continue;
      known.first[number] = each.twin->GetNumber();
      known.second[each.twin->GetNumber()] = number;
      if (each.isLikely) known.likely.insert(number);
    }
  }

 private:
  using Couple = std::pair<Member*, Member*>;

  static void Join(const Couple& pair) {
    pair.first->twin = pair.second;
    pair.second->twin = pair.first;
  }
  using FormersOfMembers = std::map<const Member*, std::vector<Member>>;
  static FormersOfMembers ListLeft(const std::vector<Member>& members) {
    FormersOfMembers left;
    for (const Member& each : members)
      if (!each.twin && each.IsComponent()) left[&each];
    return left;
  }
  // Whether equal ones were made in another order in some revision: nothing tells then which of both comes next.
  static bool HaveEqualChangedOrder(const FormersOfMembers& members) {
    const auto haveChangedOrder = [](const auto& one, const auto& other) {
      const bool isBefore = one.first->GetNumber() < other.first->GetNumber();
      return std::ranges::any_of(one.second, [&](const Member& former) {
        return std::ranges::any_of(other.second, [&](const Member& there) {
          return former.feature->GetContainer() == there.feature->GetContainer() &&
                 (former.GetNumber() < there.GetNumber()) != isBefore;
        });
      });
    };
    for (auto one = members.begin(); one != members.end(); ++one)
      for (auto other = members.begin(); other != one; ++other)
        if (MayBeOne(*one->first, *other->first) && AreOfOneSize(*one->first, *other->first) &&
            haveChangedOrder(*one, *other))
          return true;
    return false;
  }
  using Members = std::vector<Member*>;
  static bool HasMoved(const Member& member) {
    return !member.twin && !member.IsComponent() && member.look && !member.look->middle.empty();
  }
  static Members ListMoved(const Member& like, Likeness areOfOneKind, std::vector<Member>& members) {
    Members moved;
    for (Member& each : members)
      if (HasMoved(each) && areOfOneKind(like, each)) moved.push_back(&each);
    return moved;
  }
  // How many of the others stand before and behind each of them, along each axis.
  using Arrangement = std::map<std::vector<int>, Members>;
  static Arrangement Arrange(const Members& members, const Member* leftOut) {
    std::vector<std::pair<Member*, std::vector<double>>> places;
    for (Member* const each : members)
      if (each != leftOut) places.emplace_back(each, each->look->middle);
    Arrangement arrangement;
    for (const auto& [member, place] : places) {
      std::vector<int> ranks(2 * place.size());
      for (const auto& [other, there] : places)
        for (std::size_t i = 0; i < std::min(place.size(), there.size()); ++i)
          if (!IsSameLength(there[i], place[i])) ++ranks[2 * i + (there[i] < place[i] ? 0 : 1)];
      arrangement[ranks].push_back(member);
    }
    return arrangement;
  }
  // Those that alone stand so. None: the arrangements differ.
  static std::optional<std::set<Couple>> Match(const Arrangement& first, const Arrangement& second) {
    std::set<Couple> pairs;
    if (first.size() != second.size()) return {};
    for (const auto& [ranks, members] : first) {
      const auto others = second.find(ranks);
      if (others == second.end() || others->second.size() != members.size()) return {};
      if (members.size() > 1) continue;
      if (!MayBeOne(*members[0], *others->second[0])) return {};
      pairs.emplace(members[0], others->second[0]);
    }
    return pairs;
  }
  // Whether they go the other way along one of the axes, each as the one that was made in its turn there.
  static bool AreMirrored(const Members& own, const Members& others) {
    const auto mayBeOne = [](const Member* each, const Member* other) { return MayBeOne(*each, *other); };
    if (!std::ranges::equal(own, others, mayBeOne)) return false;
    const auto getWay = [](const Members& members, std::size_t i, std::size_t axis) {
      const double way = members[i]->look->middle[axis] - members[i - 1]->look->middle[axis];
      return IsSameLength(way, 0) ? 0 : way < 0 ? -1 : 1;
    };
    bool isMirrored = false;
    for (std::size_t axis = 0; axis < own[0]->look->middle.size(); ++axis) {
      bool isSame = true, isOther = true;
      for (std::size_t i = 1; i < own.size(); ++i) {
        isSame &= getWay(own, i, axis) == getWay(others, i, axis);
        isOther &= getWay(own, i, axis) == -getWay(others, i, axis);
      }
      if (!isSame && !isOther) return false;
      isMirrored |= !isSame;
    }
    return isMirrored;
  }
  // One of them may be missing in the other revision. Where it may be any of several, those count that are the same
  // whichever it is.
  static std::vector<Couple> FindArrangedAlike(const Members& own, const Members& others) {
    constexpr std::size_t many = 50;
    const std::size_t fewer = std::min(own.size(), others.size()), more = std::max(own.size(), others.size());
    if (more > fewer + 1 || (more > fewer && more > many)) return {};
    const Members nobody = {nullptr}, &leftOut = own.size() > others.size() ? own : nobody,
                  &leftOutThere = own.size() < others.size() ? others : nobody;
    std::optional<std::set<Couple>> found;
    for (const Member* const missing : leftOut)
      for (const Member* const missingThere : leftOutThere) {
        std::optional<std::set<Couple>> pairs = Match(Arrange(own, missing), Arrange(others, missingThere));
        if (!pairs) continue;
        if (found) std::erase_if(*pairs, [&](const Couple& pair) { return !found->contains(pair); });
        found = std::move(pairs);
      }
    return found ? std::vector<Couple>(found->begin(), found->end()) : std::vector<Couple>();
  }
  // Where others have kept their numbers, one that was deleted isn't the new one that stands in its turn.
  void LeaveReplaced(std::vector<Couple>& pairs) const {
    const auto hasNumber = [](const std::vector<Member>& members, int number) {
      return std::ranges::find(members, number, &Member::GetNumber) != members.end();
    };
    const auto kept = std::ranges::count_if(
        pairs, [](const Couple& pair) { return pair.first->GetNumber() == pair.second->GetNumber(); });
    if (2 * kept >= std::ssize(pairs))
      std::erase_if(pairs, [&](const Couple& pair) {
        return !hasNumber(second_, pair.first->GetNumber()) && !hasNumber(first_, pair.second->GetNumber());
      });
  }
  // Whether one stands where the other one does. What a part has may begin higher in a thicker one.
  bool IsThere(const Member& one, const Member& other) const {
    if (HasPlaceOf(one, other)) return true;
    if (!one.look || !other.look || one.IsComponent() || !first_[0].look || !second_[0].look) return false;
    const double rise = std::abs(first_[0].look->depth - second_[0].look->depth);
    return IsSameLength(std::abs(one.look->height - other.look->height), rise) &&
           (AreInLine(one, other) || IsResizedInLine(one, other));
  }
  // Equal ones, each as far from the next one: perhaps also a grid or a ring.
  struct Row {
    std::vector<const Member*> members;  // as they were made
    std::vector<const Member*> equal;    // also those beside it
    enum { None = -1 };
    int axis;  // along which they lie in one line; none: it has all that are equal
    const Member *start, *end;
    std::vector<double> pitches;  // of all, and between its lines across each axis; 0: these differ
  };
  static double FindStep(std::vector<double> places) {
    std::ranges::sort(places);
    double step = 0;
    for (std::size_t i = 1; i < places.size(); ++i) {
      const double gap = places[i] - places[i - 1];
      if (IsSameLength(gap, 0)) continue;
      if (step > 0 && !IsSameLength(gap, step)) return 0;
      step = gap;
    }
    return step;
  }
  static std::vector<Row> ListRows(const std::vector<Member>& members) {
    std::vector<std::vector<const Member*>> groups;
    for (const Member& each : members) {
      if (each.twin || !each.look || each.look->middle.empty()) continue;
      const auto group = std::ranges::find_if(
          groups, [&](const auto& alike) { return MayBeOne(*alike[0], each) && AreOfOneSize(*alike[0], each); });
      (group == groups.end() ? groups.emplace_back() : *group).push_back(&each);
    }
    std::vector<Row> rows;
    for (const std::vector<const Member*>& group : groups) {
      const auto add = [&](const std::vector<const Member*>& alike, int axis) {
        if (const std::optional<Row> row = FindRow(alike, group, axis)) rows.push_back(*row);
      };
      add(group, Row::None);
      for (int axis = 0; axis < std::ssize(group[0]->look->middle); ++axis)
        for (const std::vector<const Member*>& line : ListLines(group, axis)) add(line, axis);
    }
    return rows;
  }
  // Those that lie in one line along the axis, each as far from the next one.
  static std::vector<std::vector<const Member*>> ListLines(std::vector<const Member*> members, int axis) {
    const auto getPlace = [axis](const Member* each) { return each->look->middle[axis]; };
    std::vector<std::vector<const Member*>> lines;
    while (!members.empty()) {
      const auto others = std::ranges::partition(members, [&, first = members[0]](const Member* each) {
        std::vector<double> foot = each->look->middle;
        foot[axis] = getPlace(first);
        return !IsSameLength(GetDistance(foot, first->look->middle), 0);
      });
      std::vector<const Member*> line(others.begin(), others.end());
      members.erase(others.begin(), others.end());
      std::ranges::sort(line, {}, getPlace);
      for (std::size_t start = 0, end = 1; end < line.size(); start = end - 1) {
        const double gap = getPlace(line[end]) - getPlace(line[start]);
        while (end < line.size() && IsSameLength(getPlace(line[end]) - getPlace(line[end - 1]), gap)) ++end;
        lines.emplace_back(line.begin() + start, line.begin() + end);
        std::ranges::sort(lines.back());  // as they were made
      }
    }
    return lines;
  }
  static std::optional<Row> FindRow(const std::vector<const Member*>& members, const std::vector<const Member*>& equal,
                                    int axis) {
    constexpr std::size_t few = 2;  // two have some distance anyway
    if (members.size() <= few) return {};
    std::vector<std::pair<std::vector<double>, const Member*>> places;
    for (const Member* const each : members) places.emplace_back(each->look->middle, each);
    double pitch = 0;
    for (const auto& [place, member] : places) {
      double nearest = std::numeric_limits<double>::max();
      for (const auto& [there, other] : places)
        if (other != member) nearest = std::min(nearest, GetDistance(place, there));
      if (pitch > 0 && !IsSameLength(nearest, pitch)) return {};
      pitch = nearest;
    }
    std::vector<double> pitches = {pitch};
    for (std::size_t axis = 0; axis < places[0].first.size(); ++axis) {
      std::vector<double> along;
      for (const auto& [place, member] : places) along.push_back(place[axis]);
      pitches.push_back(FindStep(along));
    }
    const auto [start, end] = std::ranges::minmax_element(places);
    return Row{members, equal, axis, start->second, end->second, pitches};
  }
  // Those that were put into a row later stand between the others, but come after them.
  bool HaveChangedPlaces(const Row& row, const Row& other) const {
    if (row.axis != other.axis) return false;
    const auto isSamePitch = [](double a, double b) { return a == 0 || b == 0 || IsSameLength(a, b); };
    if (std::ranges::equal(row.pitches, other.pitches, isSamePitch)) return false;
    bool haveNumbersChanged = false, hasOrderChanged = false;
    for (std::size_t i = 0; i < row.members.size(); ++i)
      for (std::size_t j = 0; j < other.members.size(); ++j) {
        const Member &one = *row.members[i], &there = *other.members[j];
        if (!MayBeOne(one, there) || !IsThere(one, there)) continue;
        haveNumbersChanged |= one.GetNumber() != there.GetNumber();
        hasOrderChanged |= i != j;
      }
    return haveNumbersChanged && hasOrderChanged && !HasStayedBeside(row, other) && !HasStayedBeside(other, row);
  }
  // Whether all places of the row are taken, but not by the other one alone: it has only got one more in between.
  bool HasStayedBeside(const Row& row, const Row& other) const {
    bool isBeside = false;
    for (const Member* const member : row.members) {
      const auto there = std::ranges::find_if(other.equal, [&](const Member* each) { return IsThere(*member, *each); });
      if (there == other.equal.end()) return false;
      isBeside |= std::ranges::find(other.members, *there) == other.members.end();
    }
    return isBeside;
  }
  // The mirror image of a symmetrical outline looks like one that was begun at another corner. What else the part has
  // tells them apart.
  bool HaveOthersMoved() const {
    return std::ranges::any_of(first_, [&](const Member& each) {
      const auto isThere = [&](const Member& other) { return MayBeOne(each, other) && StandAtOnePlace(each, other); };
      const auto isElsewhere = [&](const Member& other) { return MayBeOne(each, other) && AreOfOneSize(each, other); };
      return std::ranges::none_of(second_, isThere) && std::ranges::any_of(second_, isElsewhere);
    });
  }
  static void JoinMoved(const std::vector<Couple>& pairs, bool hasPlaces) {
    for (const Couple& pair : pairs) {
      Join(pair);
      pair.first->isLikely = hasPlaces || !AreOfOneSize(*pair.first, *pair.second);
    }
  }
  using Copies = std::map<std::string, Member*>;  // by the places of their originals
  static bool IsMissing(const Member& copy) { return copy.look->place.empty(); }
  // One that its assembly lacks now may come back, but no other one takes its place.
  static void PairCopy(Member& copy, const QORUnicodeString& home, const Copies& others) {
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
    Join({&copy, other->second});
    copy.isLikely = !certain;
  }
  // All are there, and none as it was: they were made alike, with other measures. Of one or two, that may be chance.
  bool IsAnotherSize() const {
    constexpr std::size_t few = 2;
    const auto isResized = [](const Member& each) {
      return each.twin && each.look && each.look->content.empty() &&
             !(StandAtOnePlace(each, *each.twin) && AreOfOneSize(each, *each.twin));
    };
    return first_.size() > few && first_.size() == second_.size() && std::ranges::all_of(first_, isResized);
  }
  // Both revisions have as many of those that are alike, whichever these are.
  bool HaveOneNumberOfEach(Likeness areAlike) const {
    const auto count = [&](const Member& like, const std::vector<Member>& members) {
      return std::ranges::count_if(members, [&](const Member& each) { return !each.twin && areAlike(like, each); });
    };
    const auto isBalanced = [&](const Member& each) {
      return each.twin || count(each, first_) == count(each, second_);
    };
    return std::ranges::all_of(first_, isBalanced) && std::ranges::all_of(second_, isBalanced);
  }
  // From one number to another one, so that their order is likely to have changed.
  bool HaveSizesMoved(const std::vector<Couple>& ofOneNumber, Likeness areOfOneSize) const {
    std::set<const Member*> settled;
    for (const auto& [one, other] : ofOneNumber)
      if (areOfOneSize(*one, *other)) settled.insert({one, other});
    const auto hasItsSize = [&](const Member& each, const std::vector<Member>& others) {
      return std::ranges::any_of(others, [&](const Member& other) {
        return !other.twin && !settled.contains(&other) && MayBeOne(each, other) && areOfOneSize(each, other);
      });
    };
    return std::ranges::any_of(ofOneNumber, [&](const Couple& pair) {
      return !settled.contains(pair.first) && (hasItsSize(*pair.first, second_) || hasItsSize(*pair.second, first_));
    });
  }
  // All components show other parts, as in a mirror image. Their order has changed where one part would become several
  // ones, and one of these would come from several.
  static bool HavePartsMixed(const std::vector<Couple>& ofOneNumber) {
    std::map<std::string, std::set<std::string>> next, former;
    for (const auto& [one, other] : ofOneNumber) {
      if (!one->look || !other->look || one->look->content == other->look->content) return false;
      next[one->look->content].insert(other->look->content);
      former[other->look->content].insert(one->look->content);
    }
    return std::ranges::any_of(next, [&](const auto& part) {
      return part.second.size() > 1 &&
             std::ranges::any_of(part.second, [&](const std::string& each) { return former[each].size() > 1; });
    });
  }
  // Where there are more or fewer of those that may be taken for the two, the others may have moved up to fill the
  // place. Not so where it is known what was deleted since the first feature was made.
  bool HaveKeptNumbers(const Couple& pair, Likeness areAlike) const {
    if (!areAlike(*pair.first, *pair.second)) return false;
    const auto listNumbers = [&](const std::vector<Member>& members) {
      std::set<int> numbers;
      for (const Member& each : members)
        if (!each.twin && MayBeOne(each, *pair.first) && areAlike(each, *pair.first)) numbers.insert(each.GetNumber());
      return numbers;
    };
    const std::set<int> one = listNumbers(first_), other = listNumbers(second_);
    const auto hasDeletedOthers = [](const std::vector<Member>& members, const std::set<int>& own,
                                     const std::set<int>& all) {
      const QORFeature& first = *members[0].feature;
      return std::ranges::includes(all, own) && std::ranges::all_of(all, [&](int number) {
               return own.contains(number) || (first.GetNumber() < number && first.GetContainer()->HasLost(number));
             });
    };
    return hasDeletedOthers(first_, one, other) || hasDeletedOthers(second_, other, one);
  }
  // Of the first ones, with those of the second ones. Some are no more than likely.
  void PairNumbers(const std::map<int, int>& numbers, const std::set<int>& likely) {
    for (Member& each : first_) {
      const auto number = numbers.find(each.GetNumber());
      const auto twin =
          number == numbers.end() ? second_.end() : std::ranges::find(second_, number->second, &Member::GetNumber);
      if (twin == second_.end() || each.twin || twin->twin) continue;
      Join({&each, &*twin});
      each.isLikely = likely.contains(each.GetNumber());
    }
  }
  // Each that is like one of the others alone, which is like nobody else. Who has a twin already doesn't count.
  std::vector<Couple> FindPairs(const auto& areAlike) {
    std::map<Member*, std::vector<Member*>> found, claims;
    for (Member& each : first_)
      for (Member& other : second_)
        if (!each.twin && !other.twin && !aside_.contains(&each) && !aside_.contains(&other) && MayBeOne(each, other) &&
            areAlike(each, other)) {
          found[&each].push_back(&other);
          claims[&other].push_back(&each);
        }
    std::vector<Couple> pairs;
    for (const auto& [each, others] : found)
      if (others.size() == 1 && claims[others[0]].size() == 1) pairs.emplace_back(each, others[0]);
    return pairs;
  }

  std::vector<Member> first_, second_;
  std::set<const Member*> aside_, chances_;
  bool hasOrderChanged_ = false;
};

}  // namespace

void Compare(std::vector<Member> first, std::vector<Member> second, const ThroughOthers& findThroughOthers,
             const Formers& listFormers, Common& known) {
  Families families(std::move(first), std::move(second));
  families.Pair(AreCalledAlike);
  families.PairKnown(known);
  if (families.AreCopies()) {
    families.PairCopies();
    families.Store(known);
    return;
  }
  const bool hasPlaces = families.HavePlaces();
  families.PairThroughOthers(findThroughOthers, Families::Certain);
  if (hasPlaces) {
    families.SetRowsAside();
    families.SetChancesAside();
    families.PairBySize(AreInLine, AreAsWide);
    families.Pair(StandAtOnePlace);
    families.PairBySize(StandAtOnePlace, AreOfOneSize);
    families.Pair(IsNextVersionThere);
    families.PairLikely(HaveMuchInCommon);
    families.Pair(IsResizedInLine);
    families.PairFirst();
    families.PairLikely(IsExchangedThere);
    families.TakeBack();
  }
  families.PairThroughOthers(findThroughOthers, Families::Likely);
  families.PairReturned(listFormers);
  families.PairAlongAxes(hasPlaces);
  if (!hasPlaces) families.TurnGrowth();
  if (hasPlaces) {
    families.PairByArrangement([](const Member&, const Member&) { return true; });
    families.PairByArrangement(MayBeOne);
  }
  if (families.AreInOneOrder()) families.PairByNumber(hasPlaces);
  families.Store(known);
}

}  // namespace revisions

#include "host/features/revisions.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <optional>
#include <set>

#include "host/features/feature.h"
#include "host/math/math2d.h"
#include "interfaces/annotation.h"

namespace {

using Numbers = std::vector<double>;

bool IsSame(double a, double b) { return std::abs(a - b) < 1e-6; }
bool AreSame(const Numbers& a, const Numbers& b) { return std::ranges::equal(a, b, IsSame); }

// The corners, as seen from the middle between them.
std::vector<QORMathVector2D> CentreOutline(const Numbers& outline, QORMathPoint2D& middle) {
  const std::size_t count = outline.size() / 2;
  std::vector<QORMathVector2D> corners;
  QORMathVector2D sum;
  for (std::size_t i = 0; i < count; ++i) sum += corners.emplace_back(outline[2 * i], outline[2 * i + 1]);
  const QORMathVector2D mean = count ? 1.0 / count * sum : sum;
  middle = QORMathPoint2D() + mean;
  for (QORMathVector2D& corner : corners) corner -= mean;
  return corners;
}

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
  if (GetTurn(corners) * GetTurn(others) < 0) return false;
  for (std::size_t i = 0; i + 1 < a.size(); i += 2)
    if (IsSame(a[i], b[i]) && IsSame(a[i + 1], b[i + 1])) return true;
  constexpr auto isOnSameSides = [](const QORMathVector2D& p, const QORMathVector2D& q) {
    return p.x * q.x >= 0 && p.y * q.y >= 0;
  };
  return middle.DistanceTo(otherMiddle) < 1e-6 && std::ranges::equal(corners, others, isOnSameSides);
}

// The same, as far as its lines go, wherever it lies and on whichever side it is seen from.
bool HaveOneShape(const Numbers& a, const Numbers& b) {
  if (a.size() != b.size()) return false;
  QORMathPoint2D middle;
  const std::vector<QORMathVector2D> corners = CentreOutline(a, middle), others = CentreOutline(b, middle);
  for (std::size_t i = 0; i < corners.size(); ++i)
    for (std::size_t j = 0; j < i; ++j)
      if (!IsSame((corners[i] - corners[j]).Norm(), (others[i] - others[j]).Norm())) return false;
  return true;
}

// ---------------------------------------------------------------------------------------------------------- Likenesses

struct Member {
  explicit Member(const QORVar<QORFeature>& feature) : feature(feature), name(QORRevisions::GetGivenName(*feature)) {
    if (const QORIFeatureLook_var shown = feature) look = shown->GetLook();
  }

  QORVar<QORFeature> feature;
  std::string name;  // empty: nobody gave it one
  std::optional<QORFeatureLook> look;
  Member* twin = nullptr;  // in the other revision
  bool isLikely = false;   // no more than that
};

using Likeness = bool (*)(const Member&, const Member&);

bool AreCalledAlike(const Member& a, const Member& b) { return !a.name.empty() && a.name == b.name; }

// From whichever of them it was begun, and either way round.
bool HaveSameCorners(const Numbers& a, const Numbers& b) {
  const auto isCornerOfA = [&](double x, double y) {
    for (std::size_t i = 0; i + 1 < a.size(); i += 2)
      if (IsSame(a[i], x) && IsSame(a[i + 1], y)) return true;
    return false;
  };
  if (a.size() != b.size()) return false;
  for (std::size_t i = 0; i + 1 < b.size(); i += 2)
    if (!isCornerOfA(b[i], b[i + 1])) return false;
  return true;
}

// One may begin above the other.
bool AreInLine(const Member& a, const Member& b) {
  return a.look && AreSame(a.look->place, b.look->place) && HaveSameCorners(a.look->outline, b.look->outline) &&
         a.look->content == b.look->content;
}

bool StandAtOnePlace(const Member& a, const Member& b) {
  return AreInLine(a, b) && IsSame(a.look->height, b.look->height);
}

bool AreAsWide(const Member& a, const Member& b) {
  return a.look && b.look && AreSame(a.look->sizes, b.look->sizes) && HaveOneShape(a.look->outline, b.look->outline) &&
         a.look->content == b.look->content;
}

bool AreOfOneSize(const Member& a, const Member& b) { return AreAsWide(a, b) && IsSame(a.look->depth, b.look->depth); }

// Not just moved, and seen from the same side.
bool IsRedrawn(const Member& a, const Member& b) {
  constexpr std::size_t origin = 3;
  if (!a.look || !b.look || a.look->place.size() != b.look->place.size() || a.look->place.size() < origin) return false;
  const Numbers &outline = a.look->outline, &other = b.look->outline;
  QORMathPoint2D middle;
  return std::equal(a.look->place.begin() + origin, a.look->place.end(), b.look->place.begin() + origin, IsSame) &&
         GetTurn(CentreOutline(outline, middle)) * GetTurn(CentreOutline(other, middle)) >= 0 &&
         (AreSame(outline, other) ? !AreOfOneSize(a, b) : !HaveOneShape(outline, other));
}

bool IsResizedInLine(const Member& a, const Member& b) {
  return a.look && a.look->content.empty() && AreSame(a.look->place, b.look->place) &&
         IsResized(a.look->outline, b.look->outline);
}

bool HaveMuchInCommon(const Member& a, const Member& b) {
  if (!a.look) return true;  // nothing tells them apart, but there may be only one
  if (!a.look->content.empty()) return a.look->content == b.look->content || a.look->file == b.look->file;
  return IsSame(a.look->height, b.look->height) && IsResizedInLine(a, b);
}

// The next version of a component, or what was put in its place.
bool IsExchangedThere(const Member& a, const Member& b) {
  return a.look && !a.look->content.empty() && AreSame(a.look->place, b.look->place);
}
bool IsNextVersionThere(const Member& a, const Member& b) {
  return IsExchangedThere(a, b) && a.look->file == b.look->file;
}

bool IsComponent(const Member& member) { return member.look && !member.look->content.empty(); }

// Components that have only moved along that axis of their assembly, or to the other side of a plane across it.
template <int axis>
bool AreInLineAlong(const Member& a, const Member& b) {
  constexpr std::size_t origin = 9;  // comes after the three directions
  if (!IsComponent(a) || !IsComponent(b)) return false;
  const Numbers &place = a.look->place, &other = b.look->place;
  if (place.size() != origin + 3 || other.size() != origin + 3) return false;
  return IsSame(place[origin + (axis + 1) % 3], other[origin + (axis + 1) % 3]) &&
         IsSame(place[origin + (axis + 2) % 3], other[origin + (axis + 2) % 3]);
}

// ----------------------------------------------------------------------------------------------------------- Revisions

// The features that two containers have in common, by their numbers in the first and in the second one.
struct Common {
  std::map<int, int> first, second;
  std::set<int> likely;  // of the first ones
  // The changes in both when the children of a father were compared, by his number.
  std::map<int, std::pair<int, int>> comparedAt;

  void Compare(const QORFeature* father, const QORFeature* twin, QORFeatureContainer& one, QORFeatureContainer& other);
};

// By the other document. Of two containers, the one whose document comes first remembers it for both.
using CommonWith = std::map<QORUnicodeString, Common>;
struct Acquaintances {
  std::set<QORUnicodeString> documents;  // that it was compared with
};

// What two containers have in common, as the first one of these sees it.
struct Relation {
  Relation(QORFeatureContainer& own, QORFeatureContainer& other)
      : isFirst(own.GetDocument()->GetIdentifier() < other.GetDocument()->GetIdentifier()),
        first(isFirst ? own : other),
        second(isFirst ? other : own),
        common(first.GetFindings<CommonWith>()[second.GetDocument()->GetIdentifier()]) {}

  std::optional<int> Find(int number) const {
    const std::map<int, int>& numbers = isFirst ? common.first : common.second;
    const auto found = numbers.find(number);
    return found == numbers.end() ? std::nullopt : std::optional(found->second);
  }
  bool IsLikely(int number, int counterpart) const { return common.likely.contains(isFirst ? number : counterpart); }

  const bool isFirst;
  QORFeatureContainer &first, &second;
  Common& common;
};

QORFeatureContainer* FindSuchContainer(const QORFeatureContainer& container, const QORDocument& other) {
  const auto& all = other.GetContainers();
  const auto found =
      std::ranges::find(all, container.GetMetaObject(), [](const auto& each) { return each->GetMetaObject(); });
  return found == all.end() ? nullptr : static_cast<QORFeatureContainer*>(*found);
}

struct Step {
  QORFeatureContainer* container;
  int number;
  bool isLikely;
};

// The shortest way through what was compared before.
std::optional<Step> FindThroughOthers(QORFeatureContainer& from, int number, const QORFeatureContainer& to) {
  std::vector<Step> steps = {{&from, number, false}};
  std::set<const QORFeatureContainer*> reached = {&from};
  for (std::size_t next = 0; next < steps.size(); ++next) {
    const Step step = steps[next];
    if (step.container == &to) return step;
    for (const QORUnicodeString& identifier : step.container->GetFindings<Acquaintances>().documents) {
      QORDocument* const document = QORDocument::Find(identifier);
      QORFeatureContainer* const container = document ? FindSuchContainer(from, *document) : nullptr;
      if (!container || reached.contains(container)) continue;
      const Relation relation(*step.container, *container);
      const std::optional<int> there = relation.Find(step.number);
      if (!there) continue;
      reached.insert(container);
      steps.push_back({container, *there, step.isLikely || relation.IsLikely(step.number, *there)});
    }
  }
  return {};
}

// What one father has in both revisions.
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
  // Those that a drawing can have followed through other revisions.
  void PairThroughOthers(QORFeatureContainer& one, const QORFeatureContainer& other) {
    std::map<int, int> found;
    std::set<int> likely;
    for (const Member& each : first_) {
      const int number = GetNumber(each);
      const std::optional<Step> end = each.twin ? std::nullopt : FindThroughOthers(one, number, other);
      if (!end) continue;
      found[number] = end->number;
      if (end->isLikely) likely.insert(number);
    }
    PairNumbers(found, likely);
  }
  void Pair(Likeness areAlike) { std::ranges::for_each(FindPairs(areAlike), Join); }
  // The same, but of components these may be new ones: they stand elsewhere, or show something else.
  void PairLikely(Likeness areAlike) {
    for (const Couple& pair : FindPairs(areAlike)) {
      Join(pair);
      pair.first->isLikely = pair.first->look && !pair.first->look->content.empty();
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
  // Whether what comes first still stands there, or was drawn anew. Otherwise the other one is moved, turned, or the
  // mirror image, and places tell nothing.
  bool HavePlaces() {
    if (first_.empty() || second_.empty()) return true;
    if (StandAtOnePlace(first_[0], second_[0]) && !AreSame(first_[0].look->outline, second_[0].look->outline))
      return !HaveOthersMoved();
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
  // Where all components that are left have moved along one axis, such as in the mirror image of an assembly, or on a
  // stair with another rise, the rest of their places tells who is who, and not their order. A part that both revisions
  // have isn't taken for another one, and one component alone may be new.
  void PairAlongAxes(bool hasPlaces) {
    const auto hasPartOf = [](const Member& component, const std::vector<Member>& members) {
      return std::ranges::any_of(members, [&](const Member& each) {
        return !each.twin && IsComponent(each) && HaveMuchInCommon(component, each);
      });
    };
    for (const Likeness areInLine : {AreInLineAlong<0>, AreInLineAlong<1>, AreInLineAlong<2>}) {
      if (!HaveOneNumberOfEach(areInLine)) continue;
      const std::vector<Couple> pairs = FindPairs([&](const Member& a, const Member& b) {
        return areInLine(a, b) && (HaveMuchInCommon(a, b) || (!hasPartOf(a, second_) && !hasPartOf(b, first_)));
      });
      if (pairs.size() > 1) JoinMoved(pairs, hasPlaces);
    }
  }
  bool AreInOneOrder() const {
    return std::ranges::all_of(
        first_, [](const Member& each) { return !each.twin || GetNumber(each) == GetNumber(*each.twin); });
  }
  // Whatever else has become of them.
  void PairByNumber(bool hasPlaces) {
    const Likeness haveOneNumber = [](const Member& a, const Member& b) { return GetNumber(a) == GetNumber(b); };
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
    for (const Member& each : second_) known.second.erase(GetNumber(each));
    for (const Member& each : first_) {
      const int number = GetNumber(each);
      known.first.erase(number);
      known.likely.erase(number);
      if (!each.twin) continue;
      known.first[number] = GetNumber(*each.twin);
      known.second[GetNumber(*each.twin)] = number;
      if (each.isLikely) known.likely.insert(number);
    }
  }

 private:
  using Couple = std::pair<Member*, Member*>;

  static int GetNumber(const Member& member) { return member.feature->GetNumber(); }
  static void Join(const Couple& pair) {
    pair.first->twin = pair.second;
    pair.second->twin = pair.first;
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
  static bool MayBeOne(const Member& a, const Member& b) {
    if (a.feature->GetMetaObject() != b.feature->GetMetaObject() || (a.look && a.look->sort != b.look->sort))
      return false;
    const bool isRenamed = !a.name.empty() && !b.name.empty() && a.name != b.name;
    return !isRenamed || (StandAtOnePlace(a, b) && AreOfOneSize(a, b));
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
        if (!each.twin && MayBeOne(each, *pair.first) && areAlike(each, *pair.first)) numbers.insert(GetNumber(each));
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
      const auto number = numbers.find(GetNumber(each));
      const auto twin =
          number == numbers.end() ? second_.end() : std::ranges::find(second_, number->second, &GetNumber);
      if (twin == second_.end() || each.twin || twin->twin) continue;
      Join({&each, &*twin});
      each.isLikely = likely.contains(GetNumber(each));
    }
  }
  // Each that is like one of the others alone, which is like nobody else. Who has a twin already doesn't count.
  std::vector<Couple> FindPairs(const auto& areAlike) {
    std::map<Member*, std::vector<Member*>> found, claims;
    for (Member& each : first_)
      for (Member& other : second_)
        if (!each.twin && !other.twin && MayBeOne(each, other) && areAlike(each, other)) {
          found[&each].push_back(&other);
          claims[&other].push_back(&each);
        }
    std::vector<Couple> pairs;
    for (const auto& [each, others] : found)
      if (others.size() == 1 && claims[others[0]].size() == 1) pairs.emplace_back(each, others[0]);
    return pairs;
  }

  std::vector<Member> first_, second_;
};

std::vector<Member> ListChildren(const QORFeature* father, QORFeatureContainer& container) {
  std::vector<Member> children;
  if (father) {
    for (const QORVar<QORFeature>& each : father->GetParts()) children.emplace_back(each);
    return children;
  }
  QORListValQORBaseUnknown_var members;
  container.ListMembers("", members);
  for (const QORBaseUnknown_var& member : members)
    if (QORFeature* const each = QORFeature::Of(member); each && !each->GetFather()) children.emplace_back(each);
  return children;
}

void Common::Compare(const QORFeature* father, const QORFeature* twin, QORFeatureContainer& one,
                     QORFeatureContainer& other) {
  const std::pair now(one.GetChangeCount(), other.GetChangeCount());
  const auto [compared, isFirstTime] = comparedAt.try_emplace(father ? father->GetNumber() : 0, now);
  if (!isFirstTime && std::exchange(compared->second, now) == now) return;
  one.GetFindings<Acquaintances>().documents.insert(other.GetDocument()->GetIdentifier());
  other.GetFindings<Acquaintances>().documents.insert(one.GetDocument()->GetIdentifier());
  Families families(ListChildren(father, one), ListChildren(twin, other));
  families.Pair(AreCalledAlike);
  families.PairKnown(*this);
  if (families.AreCopies()) {
    families.PairCopies();
    families.Store(*this);
    return;
  }
  const bool hasPlaces = families.HavePlaces();
  if (hasPlaces) {
    families.PairBySize(AreInLine, AreAsWide);
    families.Pair(StandAtOnePlace);
    families.PairBySize(StandAtOnePlace, AreOfOneSize);
    families.Pair(IsNextVersionThere);
    families.PairLikely(HaveMuchInCommon);
    families.Pair(IsResizedInLine);
    families.PairFirst();
    families.PairLikely(IsExchangedThere);
  }
  families.PairThroughOthers(one, other);
  families.PairAlongAxes(hasPlaces);
  if (families.AreInOneOrder()) families.PairByNumber(hasPlaces);
  families.Store(*this);
}

}  // namespace

const QORFeature* QORRevisions::FindCounterpart(const QORFeature& feature, QORDocument& other, bool wasMissed) {
  QORFeatureContainer* const container = feature.GetContainer();
  QORDocument* const own = container ? container->GetDocument() : nullptr;
  if (own == &other) return &feature;
  QORFeatureContainer* const there = own ? FindSuchContainer(*container, other) : nullptr;
  if (!there) return nullptr;
  const QORDocument::Reading reading(*own), readingOther(other);
  const QORFeature *father = feature.GetFather(), *twin = father ? FindCounterpart(*father, other) : nullptr;
  if (father && !twin) return nullptr;
  const Relation relation(*container, *there);
  const auto [first, second] = relation.isFirst ? std::pair(father, twin) : std::pair(twin, father);
  relation.common.Compare(first, second, relation.first, relation.second);
  const std::optional<int> number = relation.Find(feature.GetNumber());
  if (!number || (wasMissed && relation.IsLikely(feature.GetNumber(), *number))) return nullptr;
  const QORBaseUnknown_var counterpart = there->Find(*number);
  return QORFeature::Of(counterpart);
}

const QORFeature* QORRevisions::Follow(const QORFeature& feature, QORDocument& other, bool wasMissed) {
  const QORFeature* const counterpart = FindCounterpart(feature, other, wasMissed);
  if (!counterpart || counterpart == &feature) return counterpart;
  const Relation relation(*feature.GetContainer(), *counterpart->GetContainer());
  relation.common.likely.erase((relation.isFirst ? feature : *counterpart).GetNumber());
  return counterpart;
}

const QORFeature* QORRevisions::FindCounterpartOfGone(const std::string& place, QORDocument& own, QORDocument& other) {
  const std::size_t slash = place.find('/');
  const QORBaseUnknown_var found = slash == place.npos ? nullptr : own.FindFeature(place.substr(0, slash));
  QORFeatureContainer* const container = QORFeatureContainer::Of(found);
  QORFeatureContainer* const there = container && &own != &other ? FindSuchContainer(*container, other) : nullptr;
  if (!there) return nullptr;
  const std::optional<int> number = Relation(*container, *there).Find(std::atoi(place.c_str() + slash + 1));
  const QORBaseUnknown_var counterpart = number ? there->Find(*number) : nullptr;
  return QORFeature::Of(counterpart);
}

std::string QORRevisions::FindPlaceOfGone(const QORFeature& feature, QORDocument& other) {
  QORFeatureContainer* const container = feature.GetContainer();
  QORFeatureContainer* const there = container ? FindSuchContainer(*container, other) : nullptr;
  if (!there || there == container) return {};
  const Relation relation(*container, *there);
  int last = 0;
  for (const auto& [number, counterpart] : relation.isFirst ? relation.common.second : relation.common.first)
    if (counterpart == feature.GetNumber() && !there->Find(number)) last = number;
  return last ? there->GetPlace(last) : std::string();
}

std::string QORRevisions::GetGivenName(const QORFeature& feature) {
  const QORIAlias_var alias = &feature;
  const std::string name = (alias ? alias->GetAlias() : feature.GetName()).ConvertToChar(),
                    type = feature.GetMetaObject()->GetName() + std::string(".");
  const bool isNumbered = name.starts_with(type) && name.find_first_not_of("0123456789", type.size()) == name.npos;
  return isNumbered ? "" : name;
}

#include "host/features/revisions.h"

#include <algorithm>
#include <cmath>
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

bool StandAtOnePlace(const Member& a, const Member& b) {
  return a.look && AreSame(a.look->place, b.look->place) && AreSame(a.look->outline, b.look->outline) &&
         a.look->content == b.look->content;
}

bool AreEqual(const Member& a, const Member& b) {
  return StandAtOnePlace(a, b) && AreSame(a.look->sizes, b.look->sizes);
}

bool HaveMuchInCommon(const Member& a, const Member& b) {
  if (!a.look) return true;  // nothing tells them apart, but there may be only one
  if (!a.look->content.empty()) return a.look->content == b.look->content || a.look->file == b.look->file;
  return AreSame(a.look->place, b.look->place) && IsResized(a.look->outline, b.look->outline);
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

// What one father has in both revisions.
class Families {
 public:
  Families(std::vector<Member> first, std::vector<Member> second)
      : first_(std::move(first)), second_(std::move(second)) {}

  // Also those that were found before.
  void PairKnown(const Common& known) {
    for (Member& each : first_) {
      const auto number = known.first.find(GetNumber(each));
      const auto twin =
          number == known.first.end() ? second_.end() : std::ranges::find(second_, number->second, &GetNumber);
      if (twin == second_.end() || each.twin || twin->twin) continue;
      Join({&each, &*twin});
      each.isLikely = known.likely.contains(GetNumber(each));
    }
  }
  void Pair(Likeness areAlike) { std::ranges::for_each(FindPairs(areAlike), Join); }
  // Of several at one place, as a hole and its wider start, one may have got the size that another one had. So their
  // sizes tell them apart only where all of them are the same.
  void PairAtOnePlace() {
    const std::vector<Couple> equal = FindPairs(AreEqual);
    const auto isEqual = [&](const Member& each) {
      return std::ranges::any_of(equal,
                                 [&](const Couple& pair) { return pair.first == &each || pair.second == &each; });
    };
    const auto areAllEqual = [&](const Member& at, const std::vector<Member>& members) {
      return std::ranges::all_of(members, [&](const Member& each) {
        return each.twin || !MayBeOne(at, each) || !StandAtOnePlace(at, each) || isEqual(each);
      });
    };
    std::vector<Couple> settled;
    std::ranges::copy_if(equal, std::back_inserter(settled), [&](const Couple& pair) {
      return areAllEqual(*pair.first, first_) && areAllEqual(*pair.first, second_);
    });
    std::ranges::for_each(settled, Join);
  }
  // Whether what comes first still stands there. Otherwise the other one is turned, or the mirror image, and places
  // tell nothing.
  bool HavePlaces() {
    const auto hasItsPlace = [](const Member& each, const std::vector<Member>& others) {
      return std::ranges::any_of(others, [&](const Member& other) {
        const bool mayBeOne = each.twin ? each.twin == &other : MayBeOne(each, other);
        return mayBeOne && (StandAtOnePlace(each, other) || HaveMuchInCommon(each, other));
      });
    };
    return first_.empty() || second_.empty() || hasItsPlace(first_[0], second_) || hasItsPlace(second_[0], first_);
  }
  bool AreInOneOrder() const {
    return std::ranges::all_of(
        first_, [](const Member& each) { return !each.twin || GetNumber(each) == GetNumber(*each.twin); });
  }
  // Whatever else has become of them.
  void PairByNumber() {
    const Likeness haveOneNumber = [](const Member& a, const Member& b) { return GetNumber(a) == GetNumber(b); };
    for (const Couple& pair : FindPairs(haveOneNumber)) {
      Join(pair);
      pair.first->isLikely = true;
    }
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
  static bool MayBeOne(const Member& a, const Member& b) {
    if (a.feature->GetMetaObject() != b.feature->GetMetaObject() || (a.look && a.look->sort != b.look->sort))
      return false;
    const bool isRenamed = !a.name.empty() && !b.name.empty() && a.name != b.name;
    return !isRenamed || AreEqual(a, b);
  }
  // Each that is like one of the others alone, which is like nobody else. Who has a twin already doesn't count.
  std::vector<Couple> FindPairs(Likeness areAlike) {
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

// By the other document. Of two containers, the one whose document comes first remembers it for both.
using CommonWith = std::map<QORUnicodeString, Common>;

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
  Families families(ListChildren(father, one), ListChildren(twin, other));
  families.Pair(AreCalledAlike);
  families.PairKnown(*this);
  if (families.HavePlaces()) {
    families.Pair(StandAtOnePlace);
    families.PairAtOnePlace();
    families.Pair(HaveMuchInCommon);
  }
  if (families.AreInOneOrder()) families.PairByNumber();
  families.Store(*this);
}

}  // namespace

const QORFeature* QORRevisions::FindCounterpart(const QORFeature& feature, QORDocument& other, bool wasMissed) {
  QORFeatureContainer* const container = feature.GetContainer();
  QORDocument* const own = container ? container->GetDocument() : nullptr;
  if (own == &other) return &feature;
  const auto& containers = other.GetContainers();
  const auto found = std::ranges::find_if(
      containers, [&](const auto& each) { return container && each->GetMetaObject() == container->GetMetaObject(); });
  if (!own || found == containers.end()) return nullptr;
  const QORDocument::Reading reading(*own), readingOther(other);
  const QORFeature *father = feature.GetFather(), *twin = father ? FindCounterpart(*father, other) : nullptr;
  if (father && !twin) return nullptr;
  const bool isFirst = own->GetIdentifier() < other.GetIdentifier();
  QORFeatureContainer &first = isFirst ? *container : **found, &second = isFirst ? **found : *container;
  Common& common = first.GetFindings<CommonWith>()[second.GetDocument()->GetIdentifier()];
  common.Compare(isFirst ? father : twin, isFirst ? twin : father, first, second);
  const std::map<int, int>& numbers = isFirst ? common.first : common.second;
  const auto number = numbers.find(feature.GetNumber());
  if (number == numbers.end()) return nullptr;
  if (wasMissed && common.likely.contains(isFirst ? number->first : number->second)) return nullptr;
  const QORBaseUnknown_var counterpart = (*found)->Find(number->second);
  return QORFeature::Of(counterpart);
}

std::string QORRevisions::GetGivenName(const QORFeature& feature) {
  const QORIAlias_var alias = &feature;
  const std::string name = (alias ? alias->GetAlias() : feature.GetName()).ConvertToChar(),
                    type = feature.GetMetaObject()->GetName() + std::string(".");
  const bool isNumbered = name.starts_with(type) && name.find_first_not_of("0123456789", type.size()) == name.npos;
  return isNumbered ? "" : name;
}

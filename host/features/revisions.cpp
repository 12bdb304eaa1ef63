#include "host/features/revisions.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <tuple>

#include "host/features/revisions/comparison.h"
#include "host/features/revisions/turn.h"
#include "interfaces/annotation.h"

namespace {

// What is known of two containers. Undo forgets what was found out since, which may tell something else of a former
// state than was found in that.
class Knowledge final : public QORTransactional {
  QOR_CLASS(Knowledge, QORBaseUnknown, QORImplementation)

 public:
  const revisions::Common& Get() const { return common_; }
  revisions::Common& Change() {
    TouchFound();
    return common_;
  }
  // What undo or redo has made it forget last. Nothing else tells of features that went with it.
  const revisions::Common& GetForgotten() const { return forgotten_; }

 private:
  std::shared_ptr<void> CopyState() const override { return std::make_shared<revisions::Common>(common_); }
  void SetState(const std::shared_ptr<void>& state) override {
    forgotten_ = std::exchange(common_, *std::static_pointer_cast<revisions::Common>(state));
  }

  revisions::Common common_, forgotten_;
};

// By the other document. Of two containers, the one that was asked about first remembers it for both.
using KnowledgeOf = std::map<QORUnicodeString, QORVar<Knowledge>>;
Knowledge& GetKnowledge(QORFeatureContainer& first, QORFeatureContainer& second) {
  QORVar<Knowledge>& known = first.GetFindings<KnowledgeOf>()[second.GetDocument()->GetIdentifier()];
  if (!known) known = QORVar<Knowledge>::Adopt(new Knowledge);
  return *known;
}
struct Acquaintances {
  std::vector<QORUnicodeString> documents;  // that it was compared with, in this order
};

// What two containers have in common, as the first one of these sees it.
struct Relation {
  Relation(QORFeatureContainer& own, QORFeatureContainer& other)
      : isFirst(!other.GetFindings<KnowledgeOf>().contains(own.GetDocument()->GetIdentifier())),
        first(isFirst ? own : other),
        second(isFirst ? other : own),
        known(GetKnowledge(first, second)),
        common(known.Get()) {}

  std::optional<int> Find(int number) const { return Find(number, common); }
  std::optional<int> FindOfGone(int number) const {
    const std::optional<int> counterpart = Find(number);
    return counterpart ? counterpart : Find(number, known.GetForgotten());
  }
  std::optional<int> Find(int number, const revisions::Common& told) const {
    const std::map<int, int>& numbers = isFirst ? told.first : told.second;
    const auto found = numbers.find(number);
    return found == numbers.end() ? std::nullopt : std::optional(found->second);
  }
  // False: either of them is somebody else's.
  bool Meet(int number, int counterpart) const {
    const auto [one, another] = isFirst ? std::pair(number, counterpart) : std::pair(counterpart, number);
    const auto there = common.first.find(one), back = common.second.find(another);
    if ((there != common.first.end() && there->second != another) ||
        (back != common.second.end() && back->second != one))
      return false;
    revisions::Common& changed = known.Change();
    changed.first[one] = another;
    changed.second[another] = one;
    changed.likely.erase(one);
    return true;
  }
  bool IsLikely(int number, int counterpart) const { return common.likely.contains(isFirst ? number : counterpart); }
  // How what the father bears lies there. None: that wasn't compared, has changed since, or is quite another part.
  std::optional<QORMath3x3Matrix> FindTurn(int father, int counterpart) const {
    const auto found = common.compared.find(isFirst ? father : counterpart);
    if (found == common.compared.end() || found->second.at != GetChanges() || !found->second.areAlike) return {};
    return isFirst ? found->second.turn : found->second.turn.Inverse();
  }
  std::pair<int, int> GetChanges() const { return {first.GetChangeCount(), second.GetChangeCount()}; }

  const bool isFirst;
  QORFeatureContainer &first, &second;
  Knowledge& known;
  const revisions::Common& common;
};

QORFeatureContainer* FindSuchContainer(const QORFeatureContainer& container, const QORDocument& other) {
  const auto& all = other.GetContainers();
  const auto found =
      std::ranges::find(all, container.GetMetaObject(), [](const auto& each) { return each->GetMetaObject(); });
  return found == all.end() ? nullptr : static_cast<QORFeatureContainer*>(*found);
}

void Acquaint(QORFeatureContainer& container, const QORFeatureContainer& other) {
  std::vector<QORUnicodeString>& documents = container.GetFindings<Acquaintances>().documents;
  const QORUnicodeString& identifier = other.GetDocument()->GetIdentifier();
  if (std::ranges::find(documents, identifier) == documents.end()) documents.push_back(identifier);
}

// Those that it was compared with, and that are still known.
std::vector<QORFeatureContainer*> ListAcquaintances(QORFeatureContainer& container) {
  std::vector<QORFeatureContainer*> others;
  for (const QORUnicodeString& identifier : container.GetFindings<Acquaintances>().documents)
    if (const QORDocument* const document = QORDocument::Find(identifier))
      if (QORFeatureContainer* const other = FindSuchContainer(container, *document)) others.push_back(other);
  return others;
}

struct Step {
  QORFeatureContainer* container;
  int number;
  bool isLikely;
};

// The shortest ways through what was compared before, to all revisions or as far as that one.
std::vector<Step> FollowThroughOthers(QORFeatureContainer& from, int number, const QORFeatureContainer* to = nullptr) {
  std::vector<Step> steps = {{&from, number, false}};
  std::set<const QORFeatureContainer*> reached = {&from};
  for (std::size_t next = 0; next < steps.size() && !reached.contains(to); ++next) {
    const Step step = steps[next];
    for (QORFeatureContainer* const container : ListAcquaintances(*step.container)) {
      if (reached.contains(container)) continue;
      const Relation relation(*step.container, *container);
      const std::optional<int> there = relation.Find(step.number);
      if (!there) continue;
      reached.insert(container);
      steps.push_back({container, *there, step.isLikely || relation.IsLikely(step.number, *there)});
    }
  }
  return steps;
}

std::optional<int> FindThroughOthers(QORFeatureContainer& from, int number, const QORFeatureContainer& to) {
  const std::vector<Step> steps = FollowThroughOthers(from, number, &to);
  const auto end = std::ranges::find(steps, &to, &Step::container);
  return end == steps.end() || end->isLikely ? std::nullopt : std::optional(end->number);
}

// Whether a revision has both of them, so that neither is the other one.
bool StoodTogether(const QORFeature& feature, const QORFeature& other) {
  const std::vector<Step> steps = FollowThroughOthers(*feature.GetContainer(), feature.GetNumber()),
                          others = FollowThroughOthers(*other.GetContainer(), other.GetNumber());
  return std::ranges::any_of(steps, [&](const Step& step) {
    const auto there = std::ranges::find(others, step.container, &Step::container);
    return there != others.end() && there->number != step.number && !step.isLikely && !there->isLikely;
  });
}

std::vector<revisions::Member> ListFormers(const QORFeature& feature) {
  std::vector<revisions::Member> formers;
  for (const Step& step : FollowThroughOthers(*feature.GetContainer(), feature.GetNumber())) {
    const QORDocument::Reading reading(*step.container->GetDocument());
    const QORBaseUnknown_var former = step.container->Find(step.number);
    if (former && QORFeature::Of(former) != &feature) formers.emplace_back(QORFeature::Of(former));
  }
  return formers;
}

std::vector<revisions::Member> ListChildren(const QORFeature* father, QORFeatureContainer& container) {
  std::vector<revisions::Member> children;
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

// A father in one of his revisions, and what takes the directions of the part that was asked for to those there.
struct Revision {
  QORFeatureContainer* container;
  int father;
  QORMath3x3Matrix turn;
};

// This one, and all that are known to lie so or otherwise.
std::vector<Revision> ListRevisions(QORFeatureContainer& container, const QORFeature& father) {
  std::vector<Revision> revisions = {{&container, father.GetNumber(), {}}};
  std::set<const QORFeatureContainer*> reached = {&container};
  for (std::size_t next = 0; next < revisions.size(); ++next) {
    const Revision from = revisions[next];
    for (QORFeatureContainer* const there : ListAcquaintances(*from.container)) {
      if (reached.contains(there)) continue;
      const Relation relation(*from.container, *there);
      const std::optional<int> twin = relation.Find(from.father);
      const std::optional<QORMath3x3Matrix> turn = twin ? relation.FindTurn(from.father, *twin) : std::nullopt;
      if (!turn) continue;
      reached.insert(there);
      revisions.push_back({there, *twin, *turn * from.turn});
    }
  }
  return revisions;
}

std::vector<revisions::Member> ListChildren(const Revision& revision) {
  const QORDocument::Reading reading(*revision.container->GetDocument());
  const QORBaseUnknown_var father = revision.container->Find(revision.father);
  return father ? ListChildren(QORFeature::Of(father), *revision.container) : std::vector<revisions::Member>();
}

// Left and right stay what they are on every way from one revision to another. So those that are most alike tell it for
// all others: between a left hand and another size of the right one it may be hard to tell.
revisions::KnownTurn FindTurn(const QORFeature& father, const QORFeature& twin) {
  const std::vector<Revision> own = ListRevisions(*father.GetContainer(), father),
                              others = ListRevisions(*twin.GetContainer(), twin);
  const auto known = std::ranges::find(own, twin.GetContainer(), &Revision::container);
  if (known != own.end()) return {.turn = known->turn, .isFollowed = true};
  revisions::Pose nearest{{}, std::numeric_limits<double>::max()};
  for (const Revision& one : own) {
    const std::vector<revisions::Member> children = ListChildren(one);
    for (const Revision& other : others)
      if (const auto pose = revisions::FindPose(children, ListChildren(other), nearest.missed))
        nearest = {other.turn.Inverse() * pose->turn * one.turn, pose->missed};
  }
  return {.turn = nearest.turn};
}

// All that one of two parts has is in the other one, too, where the motion takes it.
bool HaveStayed(const std::vector<revisions::Member>& first, const std::vector<revisions::Member>& second,
                const QORMathTransformation& motion) {
  return revisions::IsPartOf(first, second, motion) || revisions::IsPartOf(second, first, motion.Inverse());
}

// How the children of the twin lie. Each time a component has shown the one part instead of the other, its place has
// told that, too: where all of it has stayed, or where another size of it stands nearer to the former one than it would
// after the turn that both seem to have. If it is as near, both seem to lie alike, and another component shows them so,
// this one has turned itself.
revisions::KnownTurn FindTurn(const QORFeature& father, const std::vector<revisions::Member>& children,
                              const QORFeature& twin, const std::vector<revisions::Member>& others,
                              const std::vector<QORMathTransformation>& placed) {
  const auto hasStayed = [&](const QORMathTransformation& each) { return HaveStayed(children, others, each); };
  const auto stayed = std::ranges::find_if(placed, hasStayed);
  if (stayed != placed.end()) return {.turn = stayed->GetMatrix(), .isCertain = true};
  const revisions::KnownTurn found = FindTurn(father, twin);
  const QORMath3x3Matrix& turn = found.turn;
  const auto isAsDrawn = [](const QORMathTransformation& each) { return each.GetMatrix().IsIdentity() != 0; };
  const bool isAnyAsDrawn = turn.IsIdentity() && std::ranges::any_of(placed, isAsDrawn);
  const auto nearer = std::ranges::find_if(placed, [&](const QORMathTransformation& each) {
    if (isAsDrawn(each)) return false;
    const std::partial_ordering order = revisions::CompareInPlace(children, others, each, turn);
    return order < 0 || (order == 0 && !isAnyAsDrawn);
  });
  return nearer == placed.end() ? found : revisions::KnownTurn{.turn = nearer->GetMatrix(), .isCertain = true};
}

int FindYoungest(const std::vector<revisions::Member>& children) {
  int youngest = 0;
  for (const revisions::Member& each : children) youngest = std::max(youngest, each.GetNumber());
  return youngest;
}

// The children of both, unless nothing has changed since. Answers how those of the second one lie.
QORMath3x3Matrix Compare(const QORFeature* father, const QORFeature* twin, const Relation& relation) {
  QORFeatureContainer &one = relation.first, &other = relation.second;
  const int number = father ? father->GetNumber() : 0;
  const auto former = relation.common.compared.find(number);
  if (former != relation.common.compared.end() && former->second.at == relation.GetChanges())
    return former->second.turn;
  std::vector<revisions::Member> children = ListChildren(father, one), others = ListChildren(twin, other);
  const bool wasPlaced = former != relation.common.compared.end() && former->second.isPlaced;
  revisions::KnownTurn turn{{}, false};
  if (wasPlaced)
    turn = {former->second.turn, true};
  else if (father)
    turn = FindTurn(*father, children, *twin, others, relation.common.placed);
  revisions::Common& common = relation.known.Change();
  if (turn.isCertain && !wasPlaced) {  // who was who as long as it lay otherwise doesn't matter any more
    for (const revisions::Member& each : children) common.first.erase(each.GetNumber());
    for (const revisions::Member& each : others) common.second.erase(each.GetNumber());
  }
  revisions::Common::Compared& compared = common.compared[number];
  if (former == common.compared.end()) compared.youngest = {FindYoungest(children), FindYoungest(others)};
  const auto [fewer, more] = std::minmax({children.size(), others.size()});
  compared = {relation.GetChanges(), turn.turn, 2 * fewer > more, turn.isCertain, compared.youngest};
  Acquaint(one, other);
  Acquaint(other, one);
  const auto findThroughOthers = [&](int number) { return FindThroughOthers(one, number, other); };
  return compared.turn =
             revisions::Compare(std::move(children), std::move(others), turn, findThroughOthers, ListFormers, common);
}

struct KnownBody {
  std::pair<int, int> changes{-1, -1};  // in both containers by then
  bool isSame = false;
};
// By the father here, and the document and father there.
using KnownBodies = std::map<std::tuple<int, QORUnicodeString, int>, KnownBody>;

// What all others are added to in a part, or stand around in an assembly. Each link that has no counterpart asks again.
bool HaveOneBody(const QORFeature& father, const QORFeature& other) {
  QORFeatureContainer &own = *father.GetContainer(), &there = *other.GetContainer();
  auto& [changes, isSame] =
      own.GetFindings<KnownBodies>()[{father.GetNumber(), there.GetDocument()->GetIdentifier(), other.GetNumber()}];
  const std::pair now(own.GetChangeCount(), there.GetChangeCount());
  if (changes == now) return isSame;
  changes = now;
  isSame = false;
  if (const QORVar<QORFeature> first = father.FindFirstPart(), second = other.FindFirstPart(); first && second) {
    const revisions::Member one(first), another(second);
    isSame = StandAtOnePlace(one, another) && AreOfOneSize(one, another);
  }
  return isSame;
}

// Whether a revision that was compared before has the father on the same body as the other one.
bool HasFormerOnBodyOf(const QORFeature& other, const QORFeature& father) {
  return std::ranges::any_of(FollowThroughOthers(*father.GetContainer(), father.GetNumber()), [&](const Step& step) {
    const QORDocument::Reading reading(*step.container->GetDocument());
    const QORBaseUnknown_var former = step.container->Find(step.number);
    return former && step.container != other.GetContainer() && HaveOneBody(other, *QORFeature::Of(former));
  });
}

enum class Ways { Direct, ThroughFormers };
const QORFeature* FindCounterpart(const QORFeature& feature, QORDocument& other, bool wasMissed, Ways ways);

// Who goes back from the next size of a part to one of the first size finds there what has stayed since that. The
// father is the one in the other document. Null: no revision of that size tells, or somebody else has it.
const QORFeature* FindThroughFormers(const QORFeature& feature, const QORFeature* father, const Relation& relation) {
  if (!father) return nullptr;
  const std::vector<Step> steps = FollowThroughOthers(*feature.GetContainer(), feature.GetNumber());
  if (steps.size() == 1) return nullptr;  // the feature itself
  if (HaveOneBody(*father, *feature.GetFather())) return nullptr;
  QORDocument& other = *father->GetContainer()->GetDocument();
  for (const Step& step : steps) {
    const QORDocument::Reading reading(*step.container->GetDocument());
    const QORBaseUnknown_var place = step.isLikely ? nullptr : step.container->Find(step.number);
    const QORFeature* const former = QORFeature::Of(place);
    if (!former || step.container == father->GetContainer() || !HaveOneBody(*father, *former->GetFather())) continue;
    const QORFeature* const found = FindCounterpart(*former, other, true, Ways::Direct);
    if (found) return relation.Meet(feature.GetNumber(), found->GetNumber()) ? found : nullptr;
  }
  return nullptr;
}

const QORFeature* FindCounterpart(const QORFeature& feature, QORDocument& other, bool wasMissed, Ways ways) {
  QORFeatureContainer* const container = feature.GetContainer();
  QORDocument* const own = container ? container->GetDocument() : nullptr;
  if (own == &other) return &feature;
  QORFeatureContainer* const there = own ? FindSuchContainer(*container, other) : nullptr;
  if (!there) return nullptr;
  const QORDocument::Reading reading(*own), readingOther(other);
  const QORFeature *father = feature.GetFather(),
                   *twin = father ? FindCounterpart(*father, other, false, ways) : nullptr;
  if (father && !twin) return nullptr;
  const Relation relation(*container, *there);
  const auto [first, second] = relation.isFirst ? std::pair(father, twin) : std::pair(twin, father);
  Compare(first, second, relation);
  const std::optional<int> number = relation.Find(feature.GetNumber());
  if (!number || (wasMissed && relation.IsLikely(feature.GetNumber(), *number)))
    return ways == Ways::ThroughFormers ? FindThroughFormers(feature, twin, relation) : nullptr;
  const QORBaseUnknown_var counterpart = there->Find(*number);
  return QORFeature::Of(counterpart);
}

// In that revision, or in any that was compared since.
bool IsMissing(const QORFeature& feature, QORDocument* revision) {
  const auto isIn = [&](QORDocument& there) { return FindCounterpart(feature, there, false, Ways::ThroughFormers); };
  if (!revision || !isIn(*revision)) return true;
  const std::vector<QORFeatureContainer*> others = ListAcquaintances(*feature.GetContainer());
  const auto since = std::ranges::find(others, revision, [](const auto* each) { return each->GetDocument(); });
  return !std::all_of(since, others.end(), [&](QORFeatureContainer* each) { return isIn(*each->GetDocument()); });
}

QORMath3x3Matrix FindTurnOfParts(const QORFeature* father, QORFeatureContainer& own, const QORFeature* twin,
                                 QORFeatureContainer& other) {
  const QORDocument::Reading reading(*own.GetDocument()), readingOther(*other.GetDocument());
  const Relation relation(own, other);
  if (!relation.isFirst) std::swap(father, twin);
  const QORMath3x3Matrix turn = Compare(father, twin, relation);
  return relation.isFirst ? turn : turn.Inverse();
}

std::vector<Relation> ListRelations(const QORDocument& one, const QORDocument& other) {
  std::vector<Relation> relations;
  if (&one == &other) return relations;
  for (const QORVar<QORFeatureContainer>& container : one.GetContainers())
    if (QORFeatureContainer* const there = FindSuchContainer(*container, other))
      relations.emplace_back(*container, *there);
  return relations;
}

}  // namespace

const QORFeature* QORRevisions::FindCounterpart(const QORFeature& feature, QORDocument& other, bool wasMissed) {
  return ::FindCounterpart(feature, other, wasMissed, Ways::ThroughFormers);
}

const QORFeature* QORRevisions::Follow(const QORFeature& feature, QORDocument& other, const std::string& missedBy) {
  const bool wasMissed = !missedBy.empty() && IsMissing(feature, QORDocument::Find(missedBy.c_str()));
  const QORFeature* const counterpart = FindCounterpart(feature, other, wasMissed);
  if (!counterpart || counterpart == &feature) return counterpart;
  const Relation relation(*feature.GetContainer(), *counterpart->GetContainer());
  if (!relation.IsLikely(feature.GetNumber(), counterpart->GetNumber())) return counterpart;
  if (StoodTogether(feature, *counterpart)) return nullptr;
  relation.known.Change().likely.erase((relation.isFirst ? feature : *counterpart).GetNumber());
  return counterpart;
}

const QORFeature* QORRevisions::FindCounterpartOfGone(const std::string& place, QORDocument& own, QORDocument& other) {
  const std::size_t slash = place.find('/');
  const QORBaseUnknown_var found = slash == place.npos ? nullptr : own.FindFeature(place.substr(0, slash));
  QORFeatureContainer* const container = QORFeatureContainer::Of(found);
  QORFeatureContainer* const there = container && &own != &other ? FindSuchContainer(*container, other) : nullptr;
  if (!there) return nullptr;
  const std::optional<int> number = Relation(*container, *there).FindOfGone(std::atoi(place.c_str() + slash + 1));
  const QORBaseUnknown_var counterpart = number ? there->Find(*number) : nullptr;
  return QORFeature::Of(counterpart);
}

void QORRevisions::Place(QORDocument& former, QORDocument& next, const QORMathTransformation& motion, Put put) {
  for (const Relation& relation : ListRelations(former, next)) {
    const QORMathTransformation placed = relation.isFirst ? motion : motion.Inverse();
    const auto isSame = [&](const QORMathTransformation& each) { return (each.Inverse() * placed).IsIdentity() != 0; };
    const std::vector<QORMathTransformation>& known = relation.common.placed;
    if (put == Put::Later && !known.empty()) {
      constexpr std::size_t many = 100;  // it may be dragged for long
      if (std::ranges::any_of(known, isSame)) continue;
      std::vector<QORMathTransformation>& all = relation.known.Change().placed;
      all.insert(all.begin() + 1, placed);
      all.resize(std::min(all.size(), many));
      continue;
    }
    const bool isOther = !isSame(known.empty() ? QORMathTransformation() : known.front());
    if (!known.empty() && !isOther) continue;
    revisions::Common& common = relation.known.Change();
    std::erase_if(common.placed, isSame);
    common.placed.insert(common.placed.begin(), placed);
    if (!isOther || common.compared.empty()) continue;
    for (auto& [father, compared] : common.compared) compared.isPlaced = false;
    QORFeatureContainer& there = relation.isFirst ? relation.second : relation.first;
    there.CountChange();  // so that all who remember how both lie ask again
  }
}

bool QORRevisions::AreCompared(QORDocument& former, QORDocument& next) {
  return std::ranges::any_of(ListRelations(former, next), [](const Relation& relation) {
    const auto isCurrent = [&](const auto& each) { return each.second.at == relation.GetChanges(); };
    return std::ranges::any_of(relation.common.compared, isCurrent);
  });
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

QORMath3x3Matrix QORRevisions::FindTurn(const QORFeature& feature, const QORFeature& counterpart) {
  QORFeatureContainer &own = *feature.GetContainer(), &other = *counterpart.GetContainer();
  if (&own == &other) return {};
  return FindTurnOfParts(feature.GetFather(), own, counterpart.GetFather(), other);
}

std::optional<QORMath3x3Matrix> QORRevisions::FindTurn(const QORFeature& father, QORDocument& other) {
  const QORFeature* const twin = FindCounterpart(father, other);
  if (!twin) return {};
  const std::vector<QORVar<QORFeature>> parts = father.GetParts();
  const auto isThere = [&](Ways ways) {
    return std::ranges::any_of(
        parts, [&](const QORVar<QORFeature>& part) { return ::FindCounterpart(*part, other, false, ways); });
  };
  // To look through all revisions takes long for each of them.
  if (!isThere(Ways::Direct) && (!HasFormerOnBodyOf(*twin, father) || !isThere(Ways::ThroughFormers))) return {};
  return FindTurnOfParts(&father, *father.GetContainer(), twin, *twin->GetContainer());
}

std::optional<QORMath3x3Matrix> QORRevisions::FindPlaced(const QORFeature& father, const QORFeature& counterpart) {
  const QORDocument::Reading reading(*father.GetContainer()->GetDocument()),
      readingOther(*counterpart.GetContainer()->GetDocument());
  const Relation relation(*father.GetContainer(), *counterpart.GetContainer());
  const auto [first, second] = relation.isFirst ? std::pair(&father, &counterpart) : std::pair(&counterpart, &father);
  const QORMath3x3Matrix turn = Compare(first, second, relation);
  if (!relation.common.compared.at(first->GetNumber()).isPlaced) return {};
  return relation.isFirst ? turn : turn.Inverse();
}

bool QORRevisions::IsMadeSince(const QORFeature& feature, const QORFeature& father, const QORFeature& counterpart) {
  const Relation relation(*father.GetContainer(), *counterpart.GetContainer());
  const auto found = relation.common.compared.find((relation.isFirst ? father : counterpart).GetNumber());
  if (found == relation.common.compared.end()) return false;
  const auto [first, second] = found->second.youngest;
  return feature.GetNumber() > (relation.isFirst ? first : second);
}

QORMath3x3Matrix QORRevisions::FindTurn(const std::vector<Edited>& features) {
  std::vector<revisions::Member> former, present;
  for (const Edited& each : features) {
    former.emplace_back(QORFeature::Of(each.feature)).look = each.before;
    present.emplace_back(QORFeature::Of(each.feature)).look = each.now;
  }
  for (std::size_t i = 0; i < former.size(); ++i) former[i].twin = &present[i];
  return revisions::FindTurnOfEdited(former, present);
}

bool QORRevisions::AreAlikeFromAbove(const QORFeature& feature, const QORFeature& counterpart) {
  const revisions::Member one(QORFeature::Of(&feature)), other(QORFeature::Of(&counterpart));
  return AreInLine(one, other) && AreAsWide(one, other);
}

std::string QORRevisions::GetGivenName(const QORFeature& feature) {
  const QORIAlias_var alias = &feature;
  const std::string name = (alias ? alias->GetAlias() : feature.GetName()).ConvertToChar(),
                    type = feature.GetMetaObject()->GetName() + std::string(".");
  const bool isNumbered = name.starts_with(type) && name.find_first_not_of("0123456789", type.size()) == name.npos;
  return isNumbered ? "" : name;
}

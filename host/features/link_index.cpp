/*
 * Keeps links findable from the side of their target. A link to a feature is noted in that
 * feature's record, one to a foreign target in a map by the target's place; both know it by its
 * link number, by which Leave takes out what Enter has put in. Leave only notes that a foreign
 * target has lost a link, and TellLeftObjects finds out later whether any that count remain.
 */
#include "host/features/link_index.h"

#include <algorithm>
#include <map>

#include "host/features/document.h"
#include "host/features/feature.h"
#include "host/features/link_name.h"

namespace {

struct Foreign {
  QORIncomingLinks links;
  QORFeatureValue target;  // as the first one has it, which holds the place too
};
// Foreign targets have no record that could hold the links to them: here they are, by the place of the target.
std::map<std::string_view, Foreign>& ForeignLinks() {
  // On the heap and never freed, so that links which go while the program ends still find the map.
  static auto& links = *new std::map<std::string_view, Foreign>;
  return links;
}

// A foreign target that a link has left, and who held the link.
struct Left {
  QORFeatureValue target;
  QORISpecObject_var holder;
};
std::vector<Left>& LeftObjects() {
  static auto& left = *new std::vector<Left>;
  return left;
}

}  // namespace

void QORLinkIndex::Enter(const QORFeatureValue& link, QORFeature& holder, QORAttributeKey& key, bool isInput) {
  const QORIncomingLink incoming{link.GetLinkNumber(), key.number, isInput, &holder};
  if (QORFeature* feature = link.GetFeature()) {
    feature->incoming_.Put(incoming);
    return;
  }
  // A place that is already there keeps its first target: the key is only a view of the text in
  // that one.
  ForeignLinks().try_emplace(link.GetForeign()->place, Foreign{{}, link}).first->second.links.Put(incoming);
}

void QORLinkIndex::Share(QORFeatureValue& link) {
  const QORForeignTarget& target = *link.GetForeign();
  const auto found = ForeignLinks().find(target.place);
  if (found == ForeignLinks().end()) return;
  const QORForeignTarget& known = *found->second.target.GetForeign();
  if (!(known.held == target.held)) return;
  known.name = QORLinkName::Renew(known.name, target.name);  // it may be called something else since
  if (!known.object.Get()) known.object = target.object;
  // An object that only the new link knew has been filled in above, so both agree then. A link
  // whose object differs from the known one keeps its own description.
  if (known.object.Get() == target.object.Get()) link = found->second.target;
}

void QORLinkIndex::Leave(const QORFeatureValue& link, QORFeature& holder) {
  if (!link.GetForeign()) {
    if (QORFeature* feature = link.GetFeature()) feature->incoming_.Remove(link.GetLinkNumber());
    return;
  }
  const auto foreign = ForeignLinks().find(link.GetForeign()->place);
  if (foreign == ForeignLinks().end() || !foreign->second.links.Remove(link.GetLinkNumber())) return;
  if (foreign->second.links.empty()) ForeignLinks().erase(foreign);
  // Noted even when other links remain, as TellLeftObjects looks again. For a dying holder nothing
  // is noted.
  if (!holder.IsDying()) LeftObjects().push_back({link, &holder});
}

const QORIncomingLinks& QORLinkIndex::LinksTo(const QORFeatureValue& link) {
  static const QORIncomingLinks none;
  if (const QORFeature* feature = link.GetFeature()) return feature->incoming_;
  if (!link.GetForeign()) return none;
  const auto found = ForeignLinks().find(link.GetForeign()->place);
  return found == ForeignLinks().end() ? none : found->second.links;
}

template <class F>
static auto ListInto(QORDocument& document, F get) {
  // The places of foreign targets begin with their document.
  QORUuid id;
  document.GetUuid(id);
  const std::string prefix = id.GetText().ConvertToChar() + std::string(1, QORLinkName::afterDocument);
  std::vector<decltype(get(ForeignLinks().begin()->second))> found;
  // The map is sorted, so all places with the prefix stand together. The separator ends the
  // identity: a search for "ab" doesn't find the places of "abc".
  for (auto each = ForeignLinks().lower_bound(prefix); each != ForeignLinks().end(); ++each) {
    if (!each->first.starts_with(prefix)) break;
    found.push_back(get(each->second));
  }
  return found;
}

// The pointers lead into entries of the map. New entries don't move them, but they dangle once
// Leave has removed the last link of an entry.
std::vector<const QORIncomingLinks*> QORLinkIndex::NamedLinksInto(QORDocument& document) {
  return ListInto(document, [](const Foreign& foreign) { return &foreign.links; });
}
std::vector<const QORForeignTarget*> QORLinkIndex::NamedTargetsIn(QORDocument& document) {
  return ListInto(document, [](const Foreign& foreign) { return foreign.target.GetForeign(); });
}

QORAttributeKey& QORLinkIndex::ExternalInput() {
  static QORAttributeKey& key = *QORAttributeKey::Get("", 0);
  return key;
}

void QORLinkIndex::TellLeftObjects() {
  if (postponed || LeftObjects().empty()) return;
  // The list is emptied before anyone is told: links that go during LastLinkGone are noted in a
  // new one and wait for the next call.
  for (const Left& left : std::exchange(LeftObjects(), {})) {
    const QORIncomingLinks& links = LinksTo(left.target);
    // Counts the links of now, so an object that was linked again isn't told. One that two holders
    // have left is told for each.
    if (std::any_of(links.begin(), links.end(),
                    [](const QORIncomingLink& each) { return each.GetKey() != &ExternalInput(); }))
      continue;
    const QORILinkableObject_var object = QORFeature::Target(&left.target);
    if (object) object->LastLinkGone(left.holder);
  }
}

// Copies of features with all that they own. Serves startups, instances, and copy and paste.
#include <algorithm>

#include "host/features/associations.h"
#include "host/features/document.h"
#include "host/features/feature.h"
#include "host/features/guards.h"

// Null has two meanings: the source was not copied, or it was copied to nothing. LocateSource
// tells them apart, as it gives a position in the second case.
QORBaseUnknown_var QORBaseUnknown_Associations::IsAssociatedTo(const QORBaseUnknown_var& source) const {
  const auto found = bySource_.find(ObjectOf(source));
  return found == bySource_.end() ? nullptr : pairs_[found->second].copy;
}

QORBaseUnknown_var QORBaseUnknown_Associations::WasAssociatedTo(const QORBaseUnknown_var& copy) const {
  const auto found = byCopy_.find(ObjectOf(copy));
  return found == byCopy_.end() ? nullptr : pairs_[found->second].source;
}

int QORBaseUnknown_Associations::LocateSource(const QORBaseUnknown_var& source) const {
  const auto found = bySource_.find(ObjectOf(source));
  // The index is moved up by one so that 0 is free for "not found": the first pair answers 1. This
  // lets CopyTo use the result as a yes or no.
  return found == bySource_.end() ? 0 : static_cast<int>(found->second) + 1;
}

void QORBaseUnknown_Associations::AddAssociation(const QORBaseUnknown_var& source, const QORBaseUnknown_var& copy) {
  if (!source) return;
  // The new index is stored only if the source is unknown; otherwise place leads to the old pair.
  // With three pairs, a new copy for the source at index 1 replaces pairs_[1].copy, and there are
  // still three pairs in the same order. The entry of the replaced copy leaves byCopy_, so
  // WasAssociatedTo no longer finds it.
  const auto [place, isNew] = bySource_.emplace(ObjectOf(source), pairs_.size());
  if (isNew)
    pairs_.push_back({source, copy});
  else
    byCopy_.erase(ObjectOf(std::exchange(pairs_[place->second].copy, copy)));
  if (copy) byCopy_[ObjectOf(copy)] = place->second;
}

// ------------------------------------------------------------------------------------------------------------- Records

QORVar<QORFeature> QORFeature::CopyTo(QORFeatureContainer* container, QORBaseUnknown_Associations& copies) {
  struct Copied {
    QORVar<QORFeature> source;
    QORVar<QORFeature> copy;
  };
  // Also the list of work: copyRecord appends to it while the loop below walks it, until no new
  // part turns up.
  std::vector<Copied> made;
  const auto copyRecord = [&](QORFeature& source) {
    const QORVar<QORFeature> copy = Make(source.type_->GetName(), "", container);
    copy->Call(source.state_.name);
    copy->state_.reference = source.state_.reference;
    copy->takesPartInUpdates_ = source.takesPartInUpdates_;
    copy->bindParameter_ = source.bindParameter_;
    for (const auto& data : source.state_.data) copy->state_.data.Append(data->Copy());
    // Noted before the links of this record are looked at. Parts that point back at their owner
    // then find it already copied, and the walk comes to an end.
    copies.AddAssociation(&source, copy);
    made.push_back({&source, copy});
  };
  copyRecord(*this);

  // Parts are copied as they are met; all else keeps pointing at the original until Remap.
  for (std::size_t next = 0; next < made.size(); ++next) {
    // Taken by value, because copyRecord may make the vector grow and a reference into it would
    // dangle.
    const Copied pair = made[next];
    // A link without a target becomes an empty value, a link to a part becomes one to the part's
    // copy, and another link stays as it is. The last two are also connected to the copy.
    const auto copyValue = [&](QORFeatureValue value, QORAttributeKey& key, bool isInput) {
      if (!value.GetFeature() && !value.GetForeign()) return QORFeatureValue();  // its target is gone for good
      QORFeature* part = PartAt(value);
      if (part) {
        if (!copies.LocateSource(part)) copyRecord(*part);
        const QORBaseUnknown_var copy = copies.IsAssociatedTo(part);
        value = LinkTo(copy);
      }
      pair.copy->Connect(value, key, isInput, part != nullptr);
      return value;
    };
    State& source = pair.source->state_;
    // The loop below looks for links just in GetOwn, so attributes with links have to be found
    // there after this call.
    source.attributes.Share(&QORFeatureAttribute::HasLinks);
    QORFeatureAttributes attributes = source.attributes;
    pair.copy->state_.attributes = attributes;  // whoever is connected asks for them
    for (const QORFeatureAttribute& attribute : source.attributes.GetOwn())
      for (std::size_t i = 0; i < attribute.values.size(); ++i)
        if (const QORFeatureValue& value = attribute.values[i]; value.IsLink())
          attributes.Edit(attribute.place).values.Set(i, copyValue(value, *attribute.key, attribute.quality == sp_IN));
    pair.copy->state_.attributes = std::move(attributes);
    for (std::size_t i = 0; i < source.facets.size(); ++i)
      if (!source.facets[i].slots.IsShared()) source.facets.Edit(i).slots.Share();
    QORSharedArray<QORFacet> facets = source.facets;
    for (std::size_t i = 0; i < facets.size(); ++i) {
      // A copy, because facets.Edit(i) in the loop changes the slots whose links are being read.
      const QORFacet facet = facets[i];
      for (const auto& [kind, index, value] : facet.slots.GetTextsAndLinks())
        if (value.IsLink()) facets.Edit(i).slots.Set(kind, index, copyValue(value, *facet.key, true));
    }
    pair.copy->state_.facets = std::move(facets);
  }
  return made.front().copy;
}

void QORFeature::Remap(const QORBaseUnknown_Associations& copies) {
  Touch();
  ReplaceTargets([&copies](const QORFeatureValue& value) {
    const QORBaseUnknown_var target = Target(&value);
    return target ? copies.IsAssociatedTo(target) : nullptr;
  });
  for (std::size_t i = 0; i < state_.data.size(); ++i) {
    std::shared_ptr<QORFeatureData>& data = state_.data.Edit(i);
    // Data that something else still holds is copied first, or remapping here would change it
    // there as well.
    if (data.use_count() > 1) data = data->Copy();
    data->Remap(copies);
  }
  Mark();
}

QORVar<QORFeature> QORFeature::Clone(const QORUnicodeString& name, QORFeatureContainer* container, bool asReference,
                                     QORBaseUnknown_Associations* associations) {
  const QORCounted later(QORLinkIndex::postponed);
  QORBaseUnknown_Associations own(container);
  QORBaseUnknown_Associations& copies = associations ? *associations : own;
  // The caller's associations may already hold pairs of earlier copies. If there are 4 and this
  // call adds 3, only indexes 4 to 6 are remapped. That waits until CopyTo is through, so that
  // links among the new copies find their targets.
  const std::size_t first = copies.GetPairs().size();
  const QORVar<QORFeature> clone = CopyTo(container, copies);
  if (!(*clone->state_.name == name)) clone->Call(QORCopied(name));
  for (std::size_t i = first; i < copies.GetPairs().size(); ++i) {
    const auto& [source, copy] = copies.GetPairs()[i];
    QORFeature* feature = Of(copy);
    if (!feature) continue;
    // Replaces the reference that CopyTo took over from the source: the copy now refers to the
    // source itself.
    if (asReference) feature->state_.reference = Of(source)->self_;
    feature->Remap(copies);
  }
  return clone;
}

QORISpecObject_var QORSpecObjectExt::InstanciateForCopy(const QORUnicodeString& name,
                                                        const QORIContainer_var& container, const char* interfaceName,
                                                        QORBaseUnknown_Associations* associations) {
  // A null or empty interface name asks for nothing. Without a container the copy goes next to its
  // source; a container that has no QORFeatureContainer behind it gives null.
  if (record_->IsNull() || (interfaceName && *interfaceName && !QORQueryByName(record_, interfaceName))) return nullptr;
  QORFeatureContainer* target = container ? QORFeatureContainer::OpenOf(container) : record_->GetContainer();
  if (container && !target) return nullptr;
  return record_->Clone(name, target, false, associations);
}

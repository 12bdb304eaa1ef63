/*
 * Remembers selections, parents and projected silhouettes in three short lists, so that a repeated
 * question is answered from an earlier result. The Find methods walk their list from the oldest
 * entry on and hand out the first match. The Store methods append through Keep without looking for
 * an equal entry, so a caller asks Find first. A hit doesn't move an entry: its age counts from
 * when it was stored.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotableCache.h"

#include <algorithm>

#include "host/modeler/factory.h"
#include "host/runtime/system.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

struct QORAnnAnnotableCache::Projection {
  std::vector<int> faces;  // their tags, which no other face ever gets
  QORMathPlane plane;
  QORBody_var silhouette;  // in no container
};

namespace {

constexpr std::size_t pickCount = 3, projectionCount = 6;

// Erases the oldest entry before it appends: with a capacity of 3, the fourth pick drops the first
// and the list stays at 3. Testing for equality is enough, because a list grows by one at a time.
template <class Entry>
void Keep(std::vector<std::unique_ptr<Entry>>& entries, std::unique_ptr<Entry> entry, std::size_t capacity) {
  // What is left must go before the modeler does.
  [[maybe_unused]] static const bool isExitKnown = [] {
    // The static belongs to one Entry type, so this is registered once for each type stored. A
    // further Clear only finds empty lists.
    QORCGAMEM_BeforeExit([] {
      QORAnnAnnotable::_AnnotableCache.Clear();
      return 0;
    });
    return true;
  }();
  if (entries.size() == capacity) entries.erase(entries.begin());
  entries.push_back(std::move(entry));
}

template <class Pick>
HRESULT Find(const std::vector<std::unique_ptr<Pick>>& entries, HRESULT (Pick::*isSame)(const Pick&) const,
             Pick& pick) {
  for (const auto& known : entries) {
    if (FAILED(((*known).*isSame)(pick))) continue;
    // The pick is overwritten only on a match; after E_FAIL it is as the caller passed it.
    pick = *known;
    return S_OK;
  }
  return E_FAIL;
}

template <class Pick>
HRESULT Store(std::vector<std::unique_ptr<Pick>>& entries, const Pick& pick) {
  QORISpecObject_var profile;
  pick.GetCuttingProfile(profile);
  // E_FAIL means not stored: a pick with a cutting profile or canonical geometry stays out of the
  // list.
  if (profile || pick.GetCanonicalGeometry(-1, 1)) return E_FAIL;
  Keep(entries, std::make_unique<Pick>(pick), pickCount);
  return S_OK;
}

// The order of the faces is kept, so the same faces in another order make a different key.
std::vector<int> GetTags(const QORListValQORBaseUnknown_var& faces) {
  std::vector<int> tags;
  for (const QORFace_var face : faces) tags.push_back(face ? face->GetTag() : 0);
  return tags;
}

}  // namespace

QORAnnAnnotableCache::QORAnnAnnotableCache() = default;
// Defaulted here and not in the header, because destroying the stored entries needs the complete
// Projection type.
QORAnnAnnotableCache::~QORAnnAnnotableCache() = default;

HRESULT QORAnnAnnotableCache::FindSelection(QORAnnSelection& selection) const {
  return Find(selections_, &QORAnnSelection::IsSameSelection, selection);
}
HRESULT QORAnnAnnotableCache::FindParent(QORAnnParent& parent) const {
  return Find(parents_, &QORAnnParent::IsSameParent, parent);
}
HRESULT QORAnnAnnotableCache::StoreSelection(const QORAnnSelection& selection) { return Store(selections_, selection); }
HRESULT QORAnnAnnotableCache::StoreParent(const QORAnnParent& parent) { return Store(parents_, parent); }

HRESULT QORAnnAnnotableCache::FindProjection(const QORListValQORBaseUnknown_var& faces, const QORMathPlane& plane,
                                             QORBody_var& body) const {
  // An empty list has no tags to tell it apart by, so it must never match.
  if (faces.Size() == 0) return E_FAIL;
  const std::vector<int> tags = GetTags(faces);
  const auto known = std::find_if(projections_.begin(), projections_.end(), [&](const auto& each) {
    return each->faces == tags && QORAnnMathServices::AreIdentical(each->plane, plane);
  });
  if (known == projections_.end()) return E_FAIL;
  body = (*known)->silhouette;
  return S_OK;
}

HRESULT QORAnnAnnotableCache::StoreProjection(const QORListValQORBaseUnknown_var& faces, const QORMathPlane& plane,
                                              const QORBody_var& body) {
  auto projection = std::make_unique<Projection>();
  projection->faces = GetTags(faces);
  projection->plane = plane;
  projection->silhouette = QORGeoTemporary::Create(body, QORMathTransformation());
  Keep(projections_, std::move(projection), projectionCount);
  return S_OK;
}

void QORAnnAnnotableCache::Clear() {
  selections_.clear();
  parents_.clear();
  projections_.clear();
}

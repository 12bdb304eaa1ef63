/*
 * Indexes the items of a view by item, by cell and by product instance, and answers which items
 * show a cell or an instance. The constructor fills these tables in one pass and notes the tag of
 * each body it reaches, which IsUpToDate later compares. Positions in the item list tie the tables
 * together, so that list must not change afterwards. Groups of coinciding curves, the box and the
 * answers of GetItemsAround are worked out on first request and kept, which is why those methods
 * aren't const.
 */
#include "host/drawing/item_index.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "host/drawing/records.h"
#include "host/part/brep_access.h"
#include "host/part/product.h"

namespace {

QORIProduct_var GetProduct(const QORKnownItem& item) { return QORFields(item.item).GetObject("Product"); }

// False for an item without a product, so the items filed under a null instance never count as
// part of one.
bool IsIn(const QORIProduct_var& product, const QORIProduct_var& shown) {
  return product && shown && shown->GetOccurrence(product);
}

}  // namespace

QORItemIndex::QORItemIndex(QORKnownItems items) : items_(std::move(items)) {
  const void* known = nullptr;  // what the cells of one body share: each of them would look at the whole part for it
  for (std::size_t i = 0; i < items_.size(); ++i) {
    const QORKnownItem& each = items_[i];
    places_[each.item] = static_cast<int>(i);
    if (each.cell) placesOf_[each.cell].push_back(static_cast<int>(i));
    const QORIProduct_var product = GetProduct(each);
    placesIn_[QORFeature::Of(product)].push_back(static_cast<int>(i));
    // An item that names a product which can't be reached makes the index incomplete for good; one
    // that names none does not.
    if (!product && QORFields(each.item).IsValued("Product")) isComplete_ = false;
    const void* topology = each.cell ? each.cell->GetTopology().get() : nullptr;
    if (topology && topology == known) continue;
    const QORBody_var body = each.access ? each.access->GetBody() : nullptr;
    const QORIGeometricalElement_var tool = body ? body->GetOwner() : nullptr;
    // Remembered only once a tool was found, so that the next item of the same topology tries
    // again where this one had no access. Only the last topology is kept: for bodies A, B, A the
    // first is read twice, and the search below keeps it from being listed twice.
    if (tool) known = topology;
    if (tool && std::none_of(bodies_.begin(), bodies_.end(), [&tool](const auto& each) { return each.first == tool; }))
      bodies_.emplace_back(tool, body->GetTag());
    if (!tool && QORFields(each.item).IsValued("Cell")) isComplete_ = false;
  }
}

bool QORItemIndex::IsUpToDate() const {
  return isComplete_ && std::ranges::all_of(bodies_, [](const auto& each) {
           // A body with another tag counts as a change: noted with 12 and now 13, the index is
           // out of date.
           const QORBody_var body = each.first->IsNull() ? nullptr : each.first->GetBody();
           return body && body->GetTag() == each.second;
         });
}

const QORKnownItem* QORItemIndex::Find(const QORFeature* item) const {
  const auto place = places_.find(item);
  return place == places_.end() ? nullptr : &items_[place->second];
}

// Curves that coincide are found along a slanting axis, on which those of a row, a column or a grid lie apart.
void QORItemIndex::FindCoinciding() {
  struct Placed {
    double along;
    int place;
    QORPCurve_var curve;
  };
  std::vector<Placed> placed;
  for (std::size_t i = 0; i < items_.size(); ++i) {
    const QORItemShape* shape = QORGetItemShape(items_[i].item);
    const QORPCurve_var curve = shape ? shape->geometry.Get() : nullptr;
    if (!curve) continue;
    const QORSurParam low = curve->GetUVBox().GetLow();
    // The slant keeps corners apart that share a coordinate: (0, 10) and (0, 20) would be equal
    // along x, but here lie in the ratio 6.137 to 12.274.
    placed.push_back({QORMathVector2D(low.u, low.v) * QORMathDirection2D(1, 0.6137), static_cast<int>(i), curve});
  }
  std::ranges::stable_sort(placed, {}, &Placed::along);

  coinciding_.clear();
  // Items without a curve stay alone. The full size also tells ListCoinciding that the comparison
  // is done.
  groupOf_.assign(items_.size(), alone);
  constexpr double reach = 2 * GetDrwTolerance(DrwLength);
  std::vector<const Placed*> firsts;  // by group
  for (const Placed& each : placed) {
    std::size_t group = firsts.size();
    // The firsts ascend along the axis, so the walk back may stop at the first one out of reach.
    // If several match, the earliest group wins. Curves are compared with the first of a group
    // only, not with its other members.
    for (std::size_t i = firsts.size(); i > 0 && each.along - firsts[i - 1]->along < reach; --i)
      if (QORCoincide(firsts[i - 1]->curve, each.curve)) group = i - 1;
    if (group == firsts.size()) {
      firsts.push_back(&each);
      coinciding_.emplace_back();
    }
    coinciding_[group].push_back(each.place);
    groupOf_[each.place] = static_cast<int>(group);
  }
  // They were added in the order of the axis; this restores that of the item list.
  for (std::vector<int>& group : coinciding_) std::ranges::sort(group);
}

std::vector<int> QORItemIndex::ListCoinciding(int place) {
  if (groupOf_.size() != items_.size()) FindCoinciding();
  std::vector<int> all{place};
  if (const int group = groupOf_[place]; group != alone)
    std::ranges::copy_if(coinciding_[group], std::back_inserter(all), [&](int other) { return other != place; });
  return all;
}

QORItemCells QORItemIndex::GetCellsOf(const QORFeature* item) {
  const auto found = places_.find(item);
  if (found == places_.end()) return {};
  QORItemCells known;
  known.access = items_[found->second].access;
  if (known.access && known.access->IsNull()) known.access = nullptr;
  for (const int place : ListCoinciding(found->second))
    if (const QORCell_var cell = items_[place].cell; cell && !known.cells.Locate(cell)) known.cells.Append(cell);
  return known;
}

// An assembly may have hundreds of instances of the part, and a part hundreds of cells.
std::vector<int> QORItemIndex::ListPlaces(const QORCell_var& cell, const QORIProduct_var& product) const {
  const auto ofCell = placesOf_.find(cell);
  if (!cell || ofCell == placesOf_.end()) return {};
  if (!product) return ofCell->second;
  const auto inProduct = placesIn_.find(QORFeature::Of(product));
  // Either list gives the same places, as both are ascending and the filter checks cell and
  // instance. With 300 items of the cell and 40 in the instance, only 40 are tested. An instance
  // that shows no item directly has no list, so the cell's is used.
  const bool isShorter = inProduct != placesIn_.end() && inProduct->second.size() < ofCell->second.size();
  std::vector<int> places;
  std::ranges::copy_if(isShorter ? inProduct->second : ofCell->second, std::back_inserter(places), [&](int place) {
    return items_[place].cell == cell && IsIn(product, GetProduct(items_[place]));
  });
  return places;
}

QORListValQORIDrawItem_var QORItemIndex::ListItemsOf(const std::vector<QORCell_var>& cells,
                                                     const QORIProduct_var& product) {
  std::vector<int> all;
  std::unordered_set<int> added;
  const auto add = [&](int place) {
    if (added.insert(place).second) all.push_back(place);
  };
  for (const QORCell_var& cell : cells)
    for (const int place : ListPlaces(QORGetFirstPiece(cell), product)) add(place);
  // Fixed before the list grows, so that what coincides isn't followed further. If 4 and 9 are
  // their own and 2 coincides with 4, the result is 4, 9, 2. Those added here may belong to
  // another product.
  const std::size_t own = all.size();  // their own items come first
  for (std::size_t i = 0; i < own; ++i)
    for (const int place : ListCoinciding(all[i])) add(place);
  QORListValQORIDrawItem_var items;
  for (const int place : all) items.Append(items_[place].item);
  return items;
}

QORListValQORIDrawItem_var QORItemIndex::ListItemsIn(const QORIProduct_var& product) const {
  // Unlike in ListItemsOf, no product means no items here.
  if (!product) return {};
  std::vector<int> all;
  // An instance that shows a part has no others in it.
  if (const auto own = placesIn_.find(QORFeature::Of(product));
      own != placesIn_.end() && GetProduct(items_[own->second[0]]) == product)
    all = own->second;
  else
    for (const auto& [shown, places] : placesIn_)
      if (IsIn(product, GetProduct(items_[places[0]]))) all.insert(all.end(), places.begin(), places.end());
  std::ranges::sort(all);
  QORListValQORIDrawItem_var items;
  for (const int place : all) items.Append(items_[place].item);
  return items;
}

std::vector<QORCell_var> QORListNeighbours(const QORCell_var& cell) {
  QORListValQORBaseUnknown_var found;
  if (const QORFace_var face = cell)
    found = face->ListEdges();
  else if (const QOREdge_var edge = cell)
    edge->ListBoundedCells(nullptr, found);
  return {found.begin(), found.end()};
}

const QORListValQORIDrawItem_var& QORItemIndex::GetItemsAround(const QORCell_var& cell,
                                                               const QORIProduct_var& product) {
  // The reference handed out stays valid while others are added, since a map doesn't move its
  // entries.
  const auto [known, isNew] = itemsAround_.try_emplace({cell, product});
  if (!isNew) return known->second;
  std::vector<QORCell_var> cells = QORFace_var(cell) ? QORListNeighbours(cell) : std::vector<QORCell_var>();
  cells.insert(cells.begin(), cell);
  known->second = ListItemsOf(cells, product);
  return known->second;
}

const QORMathBox2D& QORItemIndex::GetBox() {
  if (box_) return *box_;
  box_.emplace();
  for (const QORKnownItem& item : items_) {
    const QORItemShape* shape = QORGetItemShape(item.item);
    if (!shape) continue;
    if (const QORPCurve_var curve = shape->geometry.Get()) {
      const QORSurLimits limits = curve->GetUVBox();
      box_->AddInside(QORMathPoint2D(limits.GetLow().GetU(), limits.GetLow().GetV()));
      box_->AddInside(QORMathPoint2D(limits.GetHigh().GetU(), limits.GetHigh().GetV()));
    } else {
      box_->AddInside(shape->point);
    }
  }
  return *box_;
}

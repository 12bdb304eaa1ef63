// Finds the items of a generated view by what they show. For the sources of this folder alone.
#pragma once

#include <map>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "host/drawing/item_renewal.h"
#include "host/drawing/items.h"
#include "host/part/part.h"

class QORItemIndex {
 public:
  QORItemIndex() = default;
  explicit QORItemIndex(QORKnownItems items);

  // Whether their parts still have the bodies that they were read from, and none was closed.
  bool IsUpToDate() const;
  const QORKnownItems& GetItems() const { return items_; }
  const QORKnownItem* Find(const QORFeature* item) const;  // null: it isn't among them
  QORItemCells GetCellsOf(const QORFeature* item);
  // The cells' own items come first, then those that coincide with them. No product: in all of them.
  QORListValQORIDrawItem_var ListItemsOf(const std::vector<QORCell_var>& cells, const QORIProduct_var& product);
  QORListValQORIDrawItem_var ListItemsIn(const QORIProduct_var& product) const;
  // Of a face also those of its borders.
  const QORListValQORIDrawItem_var& GetItemsAround(const QORCell_var& cell, const QORIProduct_var& product);
  const QORMathBox2D& GetBox();  // around all of them

 private:
  void FindCoinciding();
  std::vector<int> ListCoinciding(int place);  // itself first
  // Of the own items of the cell in that product.
  std::vector<int> ListPlaces(const QORCell_var& cell, const QORIProduct_var& product) const;

  QORKnownItems items_;
  std::unordered_map<const QORFeature*, int> places_;              // in the list above
  std::unordered_map<const QORCell*, std::vector<int>> placesOf_;  // by the items' own cells
  std::map<QORVar<QORFeature>, std::vector<int>> placesIn_;        // by the instances that show the parts
  static constexpr int alone = -1;
  std::vector<int> groupOf_;                  // of each item, those that coincide; empty: not compared yet
  std::vector<std::vector<int>> coinciding_;  // by group
  std::optional<QORMathBox2D> box_;
  std::map<std::pair<QORCell_var, QORIProduct_var>, QORListValQORIDrawItem_var> itemsAround_;  // as they were asked for
  std::vector<std::pair<QORIGeometricalElement_var, int>> bodies_;  // tools with the tags of their bodies
  bool isComplete_ = true;                                          // no part and no assembly was closed
};

// The edges of a face, and the faces at an edge. A view shows a flat face only by these edges, and a section shows them
// only by its cuts of these faces.
std::vector<QORCell_var> QORListNeighbours(const QORCell_var& cell);

/*
 * Keeps what a view leaves out in two lists of its record that run side by side: the cell at one
 * place is hidden in the component at the same place of the other. Reading groups these pairs by
 * component, and the record's modification count tells when that copy is out of date. Generating
 * first leads the links to the parts that stand there now, reads them anew, and then drops the
 * lines of hidden cells. Hiding or showing a single cell changes the record and the copy alike.
 */
#include "host/drawing/hidden_cells.h"

#include <algorithm>
#include <set>
#include <utility>

#include "host/features/link_services.h"
#include "host/part/brep_access.h"
#include "host/part/product.h"
#include "host/part/product_links.h"

void QORHiddenCells::Read(const QORFeature& record) {
  products_.clear();
  readAt_ = record.GetModificationCount();
  const QORFeatureAttribute *cells = record.Find("HiddenCells"), *products = record.Find("HiddenIn");
  // By their places in the lists: what is gone leaves a gap there.
  for (std::size_t i = 0; cells && products && i < std::min(cells->values.size(), products->values.size()); ++i) {
    const QORVar<QORFeature> product = products->values[i].GetFeature();
    if (!product) continue;
    InProduct& there = products_[product];
    there.product = product;
    there.cells.push_back({cells->values[i], QORFeature::Target(&cells->values[i])});
  }
}

// The reference leads into the map that Read clears, so it holds only until the next reading. A
// component without hidden cells gets an empty entry, to which Set can append.
std::vector<QORHiddenCells::HiddenCell>& QORHiddenCells::GetCellsIn(const QORVar<QORFeature>& product,
                                                                    const QORFeature& record) {
  if (readAt_ != record.GetModificationCount()) Read(record);
  InProduct& there = products_[product];
  there.product = product;
  for (HiddenCell& cell : there.cells)  // closing and loading a part changes no record here
    if (!cell.access || cell.access->IsNull()) cell.access = QORFeature::Target(&cell.link);
  return there.cells;
}

// A cell that the next part lacks waits in the one before.
static void FollowReplacedParts(QORFeature& record) {
  const QORISpecAttrAccess_var access = &record;
  const QORFeatureAttribute *cells = record.Find("HiddenCells"), *products = record.Find("HiddenIn");
  for (std::size_t i = 0; cells && products && i < std::min(cells->values.size(), products->values.size()); ++i) {
    const QORIDocId_var part = QORProductLinks::GetDocumentBehind(products->values[i].GetFeature());
    if (part && !IsSequencePointingOnDocId(QORFeature::LinkName(&cells->values[i]), part))
      QORDfsTessalToolbox::RerouteRefLink(part, access, access->GetAttrKey("HiddenCells"), static_cast<int>(i) + 1);
  }
}

// Rerouting comes before reading, or the accesses would still lead into the former parts.
void QORHiddenCells::LeaveOut(const QORFields& view, std::vector<QORViewLine>& lines) {
  FollowReplacedParts(view.Record());
  Read(view.Record());
  // Pairs, since two components may show the same part: a cell hidden in one stays visible in the
  // other.
  std::set<std::pair<const QORCell*, const QORFeature*>> hidden;
  for (const auto& [product, there] : products_)
    for (const HiddenCell& each : there.cells)
      if (const QORCell_var cell = each.access ? each.access->GetCell() : nullptr) hidden.emplace(cell, product);
  if (hidden.empty()) return;
  std::erase_if(lines, [&](const QORViewLine& line) {
    const QORCell_var cell = QORGetFirstPiece(line.shown.cell);
    return hidden.contains({cell, QORFeature::Of(line.source->product)});
  });
}

void QORHiddenCells::Set(const QORFields& view, const QORCell_var& cell, const QORIProduct_var& product,
                         bool isHidden) {
  const QORCell_var piece = QORGetFirstPiece(cell);
  const QORVar<QORFeature> within = QORFeature::Of(product);
  QORFeature& record = view.Record();
  if (!piece || !within || record.IsNull()) return;  // a closed drawing tells nothing of what it holds
  std::vector<HiddenCell>& present = GetCellsIn(within, record);
  const auto isThis = [&](const QORIBRepAccess_var& access) { return access && access->GetCell() == piece; };
  // Nothing to do if it is so already. This keeps a second entry for the same cell out, and means
  // that showing it again finds both lists in the record.
  if (std::ranges::any_of(present, isThis, &HiddenCell::access) == isHidden) return;
  if (isHidden) {
    const QORIBRepAccess_var access = QORFindShownCell(view.GetObject("Generation"), cell, product);
    // Leaves before either list has grown, so that their places still match.
    if (!access) return;
    view.Append("HiddenCells", access);
    view.Append("HiddenIn", product);
    const QORFeatureValues& cells = record.Find("HiddenCells")->values;
    present.push_back({cells[cells.size() - 1], access});
  } else {
    const QORFeatureAttribute &cells = *record.Find("HiddenCells"), &products = *record.Find("HiddenIn");
    std::vector<int> places;  // the last one first
    // Places count from 1. With entries at 2 and 4, 4 goes first and 2 keeps its place; the other
    // way round, the later entry would have moved to 3.
    for (int i = static_cast<int>(products.values.size()); i > 0; --i)
      if (products.At(i)->GetFeature() == within && isThis(QORFeature::Target(cells.At(i)))) places.push_back(i);
    for (QORAttributeKey* list : {cells.key, products.key})
      for (const int place : places) record.RemoveAt(*list, place);
    std::erase_if(present, [&](const HiddenCell& each) { return isThis(each.access); });
  }
  // The copy has had the same change, so the new count spares the next call a reading.
  readAt_ = record.GetModificationCount();
}

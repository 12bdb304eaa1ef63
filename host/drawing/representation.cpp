/*
 * Keeps the tree of representations and the boxes around them. Adding a child records the link on
 * both sides, and the walk up through the parents keeps the tree free of cycles. Boxes are
 * gathered upwards, each bag's matrix being applied by the bag above it. The visualisation part
 * caches one root and builds it on demand.
 */
#include "host/drawing/representation.h"

#include <algorithm>

QORRep::~QORRep() = default;

QORListValQORBaseUnknown_var QORRep::GetParents() const {
  QORListValQORBaseUnknown_var parents;
  for (const QORBaseUnknown_WR& parent : parents_)
    if (const QORBaseUnknown_var object = parent.Get()) parents.Append(object);
  return parents;
}

void QORRep::SetModel(const QORBaseUnknown_var& object) {
  model_ = object ? std::make_unique<QORModelIdentificator>(object) : nullptr;
}

bool QORRep::HasAbove(const QORRep* other) const {
  for (const QORBaseUnknown_WR& parent : parents_) {
    const QORBaseUnknown_var object = parent.Get();
    const auto* rep = dynamic_cast<const QORRep*>(static_cast<QORBaseUnknown*>(object));
    if (rep && (rep == other || rep->HasAbove(other))) return true;
  }
  return false;
}

HRESULT QOR2DBagRep::AddChild(QOR2DRep* child) {
  // Without the walk upwards, a bag put below itself would make the box calculation recurse
  // without end.
  if (!child || child == this || HasAbove(child)) return E_INVALIDARG;
  children_.emplace_back(child);
  child->parents_.emplace_back(this);
  return S_OK;
}

namespace {

// Where a representation lies in the one above it.
QOR2DBoundingBox PlacedBox(QOR2DRep* rep) {
  const QOR2DBoundingBox box = rep->GetBoundingElement();
  auto* const bag = dynamic_cast<QOR2DBagRep*>(rep);
  if (!bag || !bag->GetMatrix()) return box;
  const auto& matrix = bag->GetMatrix()->coefficients;
  const auto range = [&](int coordinate) {
    // The new x is m[0]*x + m[2]*y + m[4]. A negative factor swaps the ends: -1 turns 2..5 into
    // -5..-2, hence minmax.
    const float fromX = matrix[coordinate], fromY = matrix[2 + coordinate], offset = matrix[4 + coordinate];
    const auto [left, right] = std::minmax({fromX * box.xmin, fromX * box.xmax});
    const auto [low, high] = std::minmax({fromY * box.ymin, fromY * box.ymax});
    return std::pair(offset + left + low, offset + right + high);
  };
  const auto [xmin, xmax] = range(0);
  const auto [ymin, ymax] = range(1);
  return {xmin, xmax, ymin, ymax};
}

}  // namespace

QOR2DBoundingBox QOR2DBagRep::GetBoundingElement() const {
  if (children_.empty()) return {};
  // Starts from a real child, as an empty box would draw the origin in.
  QOR2DBoundingBox all = PlacedBox(children_.front());
  for (const auto& child : children_) {
    const QOR2DBoundingBox box = PlacedBox(child);
    all = {std::min(all.xmin, box.xmin), std::max(all.xmax, box.xmax), std::min(all.ymin, box.ymin),
           std::max(all.ymax, box.ymax)};
  }
  return all;
}

QORRep* QORExtIVisu::GiveRep() {
  // A null result isn't kept: the next call builds again.
  if (!rep_ || !isUpToDate_) {
    rep_ = QORVar<QORRep>::Adopt(BuildNewRep());
    isUpToDate_ = true;
  }
  return rep_;
}

HRESULT QORExtIVisu::ModifyRep(const QORNotification&, QORRep*) {
  // GetRep still gives the old one until GiveRep rebuilds it.
  SetRepNotUpToDate();
  return S_OK;
}

void QORExtIVisu::UnreferenceRep(QORRep* rep) {
  // Releasing a representation that was already replaced must not drop the current one.
  if (!rep || rep_ != rep) return;
  rep_ = nullptr;
  isUpToDate_ = false;
}

void QORExtIVisu::SetVisuRep(QORRep* rep) {
  rep_ = rep;
  isUpToDate_ = rep != nullptr;
}

QOR_TIE(QORExtIVisu, QORI2DGeoVisu)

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
  if (!child || child == this || HasAbove(child)) return E_INVALIDARG;
  children_.emplace_back(child);
  child->parents_.emplace_back(this);
  return S_OK;
}

QOR2DBoundingBox QOR2DBagRep::GetBoundingElement() const {
  if (children_.empty()) return {};
  QOR2DBoundingBox all = children_.front()->GetBoundingElement();
  for (const auto& child : children_) {
    const QOR2DBoundingBox box = child->GetBoundingElement();
    all = {std::min(all.xmin, box.xmin), std::max(all.xmax, box.xmax), std::min(all.ymin, box.ymin),
           std::max(all.ymax, box.ymax)};
  }
  return all;
}

QORRep* QORExtIVisu::GiveRep() {
  if (!rep_ || !isUpToDate_) {
    rep_ = QORVar<QORRep>::Adopt(BuildNewRep());
    isUpToDate_ = true;
  }
  return rep_;
}

HRESULT QORExtIVisu::ModifyRep(const QORNotification&, QORRep*) {
  SetRepNotUpToDate();
  return S_OK;
}

void QORExtIVisu::UnreferenceRep(QORRep* rep) {
  if (!rep || rep_ != rep) return;
  rep_ = nullptr;
  isUpToDate_ = false;
}

void QORExtIVisu::SetVisuRep(QORRep* rep) {
  rep_ = rep;
  isUpToDate_ = rep != nullptr;
}

QOR_TIE(QORExtIVisu, QORI2DGeoVisu)

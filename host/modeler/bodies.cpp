/*
 * Answers which faces, edges and vertices a body has, and groups them into domains. Cells come
 * from two sources: the topology of the body, and domains that callers create and fill. Both kinds
 * of domain share one list, those from the topology in front, and ownDomains_ marks where the
 * added ones begin. The former are worked out when domains are first counted or fetched; listing
 * cells does not need them.
 */
#include <BOPTools_AlgoTools.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>

#include "host/modeler/shape.h"

using kernel::Guard;
using kernel::ShapeOf;
using kernel::Topology;

// ------------------------------------------------------------------------------------------------------------- Domains

QORCell_var QORDomain::GetCell(int position) const {
  if (position < 1 || position > GetCellCount()) return nullptr;
  return cells_[position - 1].cell;
}

void QORDomain::AddCell(const QORCell_var& cell, int orientation) {
  // A null cell is skipped, so the count can be lower than the number of calls. An orientation of
  // 0 counts as 1, which leaves 0 free to mean "not in here" in GetOrientation.
  if (cell) cells_.push_back({cell, orientation < 0 ? -1 : 1});
}

int QORDomain::GetOrientation(const QORCell_var& cell) const {
  for (const Member& member : cells_)
    if (member.cell == cell) return member.orientation;
  return 0;
}

// -------------------------------------------------------------------------------------------------------------- Bodies

QORBody::QORBody(std::shared_ptr<Topology> topology) : topology_(std::move(topology)) { topology_->body = this; }

QORBody::~QORBody() {
  // The topology is shared and can outlive the body, so it must not keep pointing here.
  if (topology_) topology_->body = nullptr;
}

std::vector<QORCell_var> QORBody::GetAddedCells() const {
  std::vector<QORCell_var> cells;
  for (std::size_t i = ownDomains_; i < domains_.size(); ++i)
    for (int k = 1; k <= domains_[i]->GetCellCount(); ++k) cells.push_back(domains_[i]->GetCell(k));
  return cells;
}

// Appends to what the caller already has in the list. Duplicates are looked for only among the
// cells found by this call.
void QORBody::ListCells(int dimension, QORListValQORBaseUnknown_var& cells) {
  if (dimension < 0 || dimension > 2) return;
  QORListValQORBaseUnknown_var found;
  if (topology_)
    for (int i = 1; i <= topology_->GetCount(dimension); ++i) found.Append(topology_->GetCell(dimension, i));
  constexpr TopAbs_ShapeEnum types[] = {TopAbs_VERTEX, TopAbs_EDGE, TopAbs_FACE};
  for (const QORCell_var& cell : GetAddedCells())  // these bring the cells that bound them
    for (TopExp_Explorer parts(ShapeOf(*cell), types[dimension]); parts.More(); parts.Next()) {
      // Looked up in the topology that the added cell came from, which need not be the one of this
      // body.
      const QORCell_var part = cell->GetTopology()->FindCell(parts.Current());
      if (part && !found.Locate(part)) found.Append(part);
    }
  cells.Append(found);
}

namespace {

QORListValQORBaseUnknown_var List(int dimension, QORBody& body) {
  QORListValQORBaseUnknown_var cells;
  body.ListCells(dimension, cells);
  return cells;
}

}  // namespace

QORListValQORBaseUnknown_var QORBody::ListFaces() { return List(2, *this); }

QORListValQORBaseUnknown_var QORBody::ListEdges() { return List(1, *this); }

QORListValQORBaseUnknown_var QORBody::ListVertices() { return List(0, *this); }

void QORBody::FindCells(const std::string& labelOrDesignation, QORListValQORBaseUnknown_var& cells) {
  Guard("FindCells", [&] {
    int dimension = 0;
    if (topology_)
      for (const int index : topology_->Find(labelOrDesignation, dimension))
        cells.Append(topology_->GetCell(dimension, index));
  });
}

QORCell_var QORBody::FindCell(const std::string& designation) {
  QORListValQORBaseUnknown_var cells;
  FindCells(designation, cells);
  return cells.Size() ? QORCell_var(cells[1]) : QORCell_var();
}

// Runs once, and sorts the shape from solids down to single vertices. Each step skips what a
// higher one has taken, so an edge of a face makes no wire domain.
void QORBody::MakeOwnDomains() {
  Guard("GetDomain", [&] {
    if (hasOwnDomains_ || !topology_) return;
    hasOwnDomains_ = true;
    std::vector<QORDomain_var> made;
    const auto add = [&](int dimension) {
      made.push_back(QORModelerLife::Settle(topology_->home, new QORDomain(dimension)));
      return made.back();
    };
    const auto addFaces = [&](int dimension, const TopoDS_Shape& shape) {
      const QORDomain_var domain = add(dimension);
      for (TopExp_Explorer faces(shape, TopAbs_FACE); faces.More(); faces.Next())
        domain->AddCell(topology_->FindCell(faces.Current()),
                        faces.Current().Orientation() == TopAbs_REVERSED ? -1 : 1);
    };
    const TopoDS_Shape& shape = topology_->shape;
    for (TopExp_Explorer solids(shape, TopAbs_SOLID); solids.More(); solids.Next()) addFaces(3, solids.Current());

    std::vector<TopoDS_Shape> loose;
    for (TopExp_Explorer faces(shape, TopAbs_FACE, TopAbs_SOLID); faces.More(); faces.Next())
      loose.push_back(faces.Current());
    if (!loose.empty()) {
      TopTools_ListOfShape shells;
      // Faces belong together when they share an edge; two that touch only at a vertex become two
      // domains.
      BOPTools_AlgoTools::MakeConnexityBlocks(kernel::Together(loose), TopAbs_EDGE, TopAbs_FACE, shells);
      for (const TopoDS_Shape& shell : shells) addFaces(2, shell);
    }

    QORListValQORBaseUnknown_var edges;
    for (TopExp_Explorer each(shape, TopAbs_EDGE, TopAbs_FACE); each.More(); each.Next())
      edges.Append(topology_->FindCell(each.Current()));
    for (const QORListValQORBaseUnknown_var& wire : kernel::MakeWires(edges)) {
      const QORDomain_var domain = add(1);
      for (const QORCell_var edge : wire) domain->AddCell(edge);
    }
    for (TopExp_Explorer each(shape, TopAbs_VERTEX, TopAbs_EDGE); each.More(); each.Next())
      add(0)->AddCell(topology_->FindCell(each.Current()));

    // Added domains move back to make room, and their positions with them: with two made here, one
    // created earlier goes from position 1 to 3. GetAddedCells relies on this count to start
    // behind the new ones.
    ownDomains_ = made.size();
    domains_.insert(domains_.begin(), made.begin(), made.end());
  });
}

int QORBody::GetDomainCount() {
  MakeOwnDomains();
  return static_cast<int>(domains_.size());
}

QORDomain_var QORBody::GetDomain(int position) {
  // Counting also makes the domains from the topology, so it has to come before the list is
  // indexed.
  if (position < 1 || position > GetDomainCount()) return nullptr;
  return domains_[position - 1];
}

// The new domain is empty and goes last; its cells show up in ListCells once the caller adds them.
QORDomain_var QORBody::CreateDomain(int dimension) {
  domains_.push_back(QORModelerLife::Settle(QORModelerLife::GetHome(*this), new QORDomain(dimension)));
  return domains_.back();
}

QORBaseUnknown_var QORBody::GetOwner() const { return owner_.Get(); }
void QORBody::SetOwner(QORBaseUnknown* tool) { owner_ = tool; }

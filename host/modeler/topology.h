// Bodies and their cells: faces, edges and vertices.
//
// The cells of a body, with their curves and surfaces, are made when they are first asked for and stay the same objects
// while the body lives. A cell that a handle still holds outlives its body, unless that is removed with its dependents.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/modeler/geometry.h"
#include "host/runtime/findings.h"

class QORBody;
class QORDomain;
using QORBody_var = QORVar<QORBody>;
using QORDomain_var = QORVar<QORDomain>;

namespace kernel {
struct Topology;
}

// A face (dimension 2), an edge (1) or a vertex (0).
class QORCell : public QORGeometry {
  QOR_CLASS(QORCell, QORGeometry, QORImplementation)
 public:
  QORCell(std::shared_ptr<kernel::Topology> topology, int dimension, int index);
  ~QORCell() override;

  int GetDimension() const { return dimension_; }
  QORGeometry_var GetGeometry();  // the vertex's QORPoint, the edge's curve, the face's surface
  // Lasting name of the cell inside its body, after the faces at it. Several pieces of one face share it, as do curves
  // in which the same two surfaces meet. Empty for loose cells.
  std::string GetLabel() const;
  // Lasting name of this very cell, for QORBody::FindCell: its label with what tells it from others of that label. It
  // stays when dimensions change, and when features are added later or removed, and may be stored.
  std::string GetDesignation() const;
  // The labels that it answers to beside its own, because a face at it was merged with others.
  std::vector<std::string> GetOtherLabels() const;
  // Where the surface of a bore happens to start, its rim is cut. All pieces have one designation, and this one stands
  // for them; of every other cell it is the cell itself.
  QORVar<QORCell> GetFirstPiece();

  // A number for the shape and place of the cell, its edges and the surfaces that meet there. Cells of two bodies that
  // have the same number are the same to whoever measures them.
  std::uint64_t GetShapeTrace();

  // What others have worked out of the cell and will want again, made at the first question for that type. It lasts as
  // long as the cell, and copies go without. Nothing in it may hold the cell or its body.
  template <class Findings>
  Findings& GetFindings() {
    return findings_.Get<Findings>();
  }

  const std::shared_ptr<kernel::Topology>& GetTopology() const { return topology_; }
  int GetIndex() const { return index_; }

 private:
  std::shared_ptr<kernel::Topology> topology_;
  QORFindings findings_;
  std::uint64_t shapeTrace_ = 0;  // 0: not asked for yet
  int dimension_;
  int index_;  // among the cells of its dimension, from 1
};
using QORCell_var = QORVar<QORCell>;
using QORListPtrQORCell = QORList<QORCell*>;

class QORFace;
using QORFace_var = QORVar<QORFace>;

class QORVertex : public QORCell {
  QOR_CLASS(QORVertex, QORCell, QORImplementation)
 public:
  using QORCell::QORCell;
  QORPoint_var GetPoint();

 private:
  QORPoint_var point_;
};
using QORVertex_var = QORVar<QORVertex>;

class QOREdge : public QORCell {
  QOR_CLASS(QOREdge, QORCell, QORImplementation)
 public:
  using QORCell::QORCell;
  // Edges that were split from one free-form edge share one curve, whose limits cover them all.
  QORCurve_var GetCurve();
  QORCurve_var GetTrimmedCurve();                              // a temporary copy, limited to this edge
  void GetEnds(QORCrvParam& start, QORCrvParam& end);          // on the curve
  void GetVertices(QORVertex_var& start, QORVertex_var& end);  // the same one twice when closed
  // Appends the faces of the body along this edge. A null body: of its own one. No face: the list stays untouched.
  void ListBoundedCells(const QORBody_var& body, QORListValQORBaseUnknown_var& cells);
  // Of an edge that a section made: the face that it cuts, the first when several gave one curve. Else null.
  QORFace_var GetCutFace() const;
  enum Smoothness { Sharp = 0, Tangent = 1, Seam = 2 };  // a seam lies within one surface
  Smoothness GetSmoothness();
};
using QOREdge_var = QORVar<QOREdge>;
using QORListPtrQOREdge = QORList<QOREdge*>;

class QORFace : public QORCell {
  QOR_CLASS(QORFace, QORCell, QORImplementation)
 public:
  using QORCell::QORCell;
  // Orientation: 1 when the surface's normal (u direction x v direction) points out of the material, else -1.
  QORSurface_var GetSurface(int* orientation = nullptr);
  void SetSurface(const QORSurface_var& surface, int orientation);  // what GetSurface answers from now on
  // Three directions that go along with its feature, however that is moved, turned, mirrored or given other sizes. Of a
  // face that no feature made: those of space.
  QORMath3x3Matrix GetAxes() const;
  QORMath3x3Matrix GetAxesOfPart() const;  // the same of the whole part, by its oldest features
  // 1 or -1: a feature and its mirror image have different hands, wherever they lie and whatever sizes they have. What
  // is round looks like its mirror image, and has the hand of its part. 0: nothing tells. QORLandmark remembers it.
  int GetHand() const;
  bool IsRound() const;      // its feature, which was turned, or has a circle as profile
  QORSurLimits GetLimits();  // parameter box of the trimmed face on its surface
  QORMathBox GetBox();
  // Found at once, and at times larger than it has to be.
  QORMathBox GetRoughBox();
  // Appends the edges of a loop in order. Loop 1 is the outer one. No such loop: the list stays untouched.
  void ListLoopEdges(int loop, QORListValQORBaseUnknown_var& edges);
  QORListValQORBaseUnknown_var ListEdges();  // of all loops, in their order
  // The nearest one within reach of the point, but no seam. Null: there is none.
  QOREdge_var FindEdgeAt(const QORMathPoint& point, double reach);

 private:
  const std::vector<std::vector<int>>& GetLoops();  // the edges by their places in the topology

  std::vector<std::vector<int>> loops_;  // empty: not asked for yet
  QORSurface_var ownSurface_;
  int ownOrientation_ = 0;
};
using QORListPtrQORFace = QORList<QORFace*>;

// A connected part of a body.
class QORDomain : public QORPXMObject {
  QOR_CLASS(QORDomain, QORPXMObject, QORImplementation)
 public:
  explicit QORDomain(int dimension = 3) : dimension_(dimension) {}

  int GetDimension() const { return dimension_; }  // 3 solid, 2 shell, 1 wire, 0 a vertex
  int GetCellCount() const { return static_cast<int>(cells_.size()); }
  QORCell_var GetCell(int position) const;  // from 1; the edges of a wire in order along it; null outside
  void AddCell(const QORCell_var& cell, int orientation = 1);
  int GetOrientation(const QORCell_var& cell) const;  // 1 or -1; 0 when the cell is not in it

 private:
  struct Member {
    QORCell_var cell;
    int orientation;
  };
  std::vector<Member> cells_;
  int dimension_;
};

class QORBody : public QORGeometry {
  QOR_CLASS(QORBody, QORGeometry, QORImplementation)
 public:
  QORBody() = default;  // without cells; they come with its domains
  explicit QORBody(std::shared_ptr<kernel::Topology> topology);
  ~QORBody() override;

  void ListCells(int dimension, QORListValQORBaseUnknown_var& cells);  // appended, always in the same order
  QORListValQORBaseUnknown_var ListFaces();
  QORListValQORBaseUnknown_var ListEdges();
  QORListValQORBaseUnknown_var ListVertices();
  int GetDomainCount();
  QORDomain_var GetDomain(int position);      // from 1; null outside
  QORDomain_var CreateDomain(int dimension);  // a new one, already in the body
  // Appends all cells of a label; their order lasts like their designations. Of a designation: the cell, or the pieces
  // that it was split into since, first the one that lies where the cell was told from others.
  void FindCells(const std::string& labelOrDesignation, QORListValQORBaseUnknown_var& cells);
  // The first of these. Null when the cell is gone, or can't be told from others any more: never another cell.
  QORCell_var FindCell(const std::string& designation);

  QORBaseUnknown_var GetOwner() const;  // the part feature that it belongs to; null when there is none
  void SetOwner(QORBaseUnknown* tool);  // not counted

  const std::shared_ptr<kernel::Topology>& GetTopology() const { return topology_; }
  std::vector<QORCell_var> GetAddedCells() const;  // of the domains made with CreateDomain

 private:
  friend struct kernel::Topology;
  void MakeOwnDomains();

  std::shared_ptr<kernel::Topology> topology_;  // null for a body made of domains alone
  std::vector<QORDomain_var> domains_;          // first those of the topology, once they are asked for
  std::size_t ownDomains_ = 0;                  // how many these are
  bool hasOwnDomains_ = false;
  std::vector<QORCell_var> cells_;  // those asked for so far: they live with the body
  QORBaseUnknown_WR owner_;
};

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWEdge.h"

#include <algorithm>
#include <cmath>

#include "host/math/ranges.h"
#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORPXMOrientAttr.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnEdgeEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"

namespace {

using Wrapper = std::unique_ptr<QORAnn3DGeoObject>;

Wrapper Wrap(const QORCurve_var& curve, const QORAnnConfiguration& configuration) {
  if (const QORLine_var line = curve) return std::make_unique<QORAnnLine>(line, configuration);
  if (const QORCircle_var circle = curve) return std::make_unique<QORAnnCircle>(circle, configuration);
  if (const QOREllipse_var ellipse = curve) return std::make_unique<QORAnnEllipse>(ellipse, configuration);
  return std::make_unique<QORAnnCurve>(curve, configuration);
}

// False for a free-form curve, which can't be moved.
bool Move(QORAnn3DGeoObject& object, const QORMathTransformation& transformation) {
  if (auto* line = dynamic_cast<QORAnnLine*>(&object)) return SUCCEEDED(line->ApplyTransformation(transformation));
  if (auto* circle = dynamic_cast<QORAnnCircle*>(&object))
    return SUCCEEDED(circle->ApplyTransformation(transformation));
  if (auto* ellipse = dynamic_cast<QORAnnEllipse*>(&object))
    return SUCCEEDED(ellipse->ApplyTransformation(transformation));
  return false;
}

Wrapper WrapPlainest(const QORCurve_var& curve, const QORAnnConfiguration& configuration) {
  const QORAnnTemporaryContainer own;
  const QORCurve_var canonical = QORCreateCurveToCanonic(own, curve, curve->GetLimits());
  return Wrap(canonical ? canonical : curve, configuration);
}

using Edges = std::vector<QOREdge_var>;

QORCrvLimits GetEnds(const QOREdge_var& edge) {
  QORCrvLimits ends;
  edge->GetEnds(ends.low, ends.high);
  return ends;
}

// Whether the range starts or ends where the other one does, if need be a turn further: then it moves there.
bool MoveToTouch(const QORCrvLimits& reach, QORCrvLimits& range, double turn) {
  const double near = GetAnnTolerance(AnnAngular);
  for (const double by : {0., turn, -turn}) {
    const QORCrvLimits moved(range.low + by, range.high + by);
    if (moved.low.value > reach.high.value + near || moved.high.value < reach.low.value - near) continue;
    range = moved;
    return true;
  }
  return false;
}

// From the first range on, over those that it touches: they are taken out of the others.
QORCrvLimits Reach(const QORCrvLimits& first, std::vector<QORCrvLimits>& others, double turn) {
  QORCrvLimits reach = first;
  const auto join = [&](QORCrvLimits& range) {
    if (!MoveToTouch(reach, range, turn)) return false;
    reach.SetToUnion(range);
    return true;
  };
  while (std::erase_if(others, join)) {
  }
  if (turn > 0) reach.high = std::min(reach.high.value, reach.low.value + turn);
  return reach;
}

// What edges make that follow each other. Null when they form no single chain.
Wrapper JoinToChain(const Edges& edges, const QORAnnConfiguration& configuration) {
  const QORAnnTemporaryContainer own;
  const QORBody_var wire = own->CreateBody();
  QORListValQORBaseUnknown_var cells, curves;
  for (const QOREdge_var& edge : edges) cells.Append(edge);
  QORPGMCreateTopCreateDomains(wire, cells);
  if (wire->GetDomainCount() != 1) return nullptr;

  const QORDomain_var chain = wire->GetDomain(1);
  std::vector<QORCrvParam> starts, ends;
  for (int i = 1; i <= chain->GetCellCount(); ++i) {
    const QOREdge_var edge = chain->GetCell(i);
    QORCrvLimits limits = GetEnds(edge);
    if (chain->GetOrientation(edge) < 0) std::swap(limits.low, limits.high);
    curves.Append(edge->GetCurve());
    starts.push_back(limits.low);
    ends.push_back(limits.high);
  }
  QORCurve_var joined = QORCreateCurveToCanonic(own, curves, starts, ends, GetAnnTolerance(AnnLength) / 100);
  if (!joined) joined = QORPGMCreateTopCleanCrvOperator(own, wire);
  return joined ? Wrap(joined, configuration) : nullptr;
}

// What edges on one curve make together. A straight one is as long as it was before a groove crossed it, a round one
// ends at the groove: its first piece counts with those that it touches. Null when the edges are on several curves, or
// only repeat each other.
Wrapper JoinOnOneCurve(const Edges& edges, const QORAnnConfiguration& configuration) {
  const QORCurve_var shared = edges[0]->GetCurve();
  const QORCrvLimits first = GetEnds(edges[0]);
  std::vector<QORCrvLimits> others;
  for (std::size_t i = 1; i < edges.size(); ++i) {
    if (!(edges[i]->GetCurve() == shared)) return nullptr;
    const QORCrvLimits ends = GetEnds(edges[i]);
    if (shared->IsClosed() || !(ends == first || ends == QORCrvLimits(first.high, first.low))) others.push_back(ends);
  }
  if (others.empty()) return nullptr;

  const QORLine_var straight = shared;
  const bool isConic = QORCircle_var(shared) || QOREllipse_var(shared);
  const QORCrvLimits whole = shared->GetLimits();
  const double turn = isConic ? QOR2PI : shared->IsClosed() ? whole.high.value - whole.low.value : 0;
  QORCrvLimits reach = first;
  if (straight)
    for (const QORCrvLimits& range : others) reach.SetToUnion(range);
  else
    reach = Reach(first, others, turn);
  // Only a conic goes on past the place where it starts.
  const bool isPastStart = reach.low.value < whole.low.value || reach.high.value > whole.high.value;
  if (!isConic && turn > 0 && isPastStart)
    if (Wrapper chain = JoinToChain(edges, configuration)) return chain;
  const QORCurve_var joined = QORGeoTemporary::Create(shared, QORMathTransformation());
  joined->SetLimits(reach);
  return WrapPlainest(joined, configuration);
}

// The length of a curve, whatever has parted it since. Null: the edges lie on several.
Wrapper ReachOverGaps(const Edges& edges, const PieceEnds& ends, const QORAnnConfiguration& configuration) {
  const QORCurve_var whole = QORCreateWholeCurve(edges[0]->GetCurve());
  const std::vector<NamedRange<std::uint32_t>> pieces = PieceEnds::ListRanges(edges, whole);
  if (pieces.size() < edges.size()) return nullptr;
  const auto [low, high] = ends.FindReach(pieces, QORGetTurn(whole));
  whole->SetLimits({low, high});
  return WrapPlainest(whole, configuration);
}

// A groove that was drawn with the outline of a part leaves lines with names of their own, and not pieces of one edge.
bool HaveSeveralNames(const Edges& edges) {
  return std::ranges::any_of(edges, [&](const QOREdge_var& edge) { return edge->GetLabel() != edges[0]->GetLabel(); });
}

// What the edges make together, if that can be told of all of them at once.
Wrapper Join(const Edges& edges, QORAnnEdgeType type, const QORAnnConfiguration& configuration) {
  const bool isFree = type == etCurve && configuration.IsEffective(SinceJoinedCurves) &&
                      configuration.GetVersion() != AnnVersionWithoutJoins;
  if (edges.size() < 2 || (!isFree && !configuration.IsEffective(SinceJoinedEdges))) return nullptr;
  if (Wrapper joined = JoinOnOneCurve(edges, configuration)) return joined;
  return isFree ? JoinToChain(edges, configuration) : nullptr;
}

// One edge by itself. Null: it is not of that kind.
Wrapper WrapEdge(const QOREdge_var& edge, QORAnnEdgeType type, const QORAnnConfiguration& configuration) {
  if (type == etLine) {
    const QORCurve_var curve = edge->GetCurve();
    const QORCrvLimits ends = GetEnds(edge);
    auto line = std::make_unique<QORAnnLine>(curve->EvalPoint(ends.low), curve->EvalPoint(ends.high), configuration);
    if (QORPXMOrientAttr::IsReversed(edge)) line->SetOrientation(-1);
    return line;
  }
  if (type != etCircle && type != etEllipse) return Wrap(edge->GetTrimmedCurve(), configuration);
  const QORAnnEdgeEval evaluated(edge);
  return evaluated.GetEdgeType() == type ? Wrap(evaluated.GetCanonicalGeometry(), configuration) : nullptr;
}

// Pieces of one circle, from u on.
struct Arcs {
  QORMathPoint centre;
  double radius;
  QORMathDirection u, v;
  std::vector<std::pair<double, double>> ranges;
};

// None: they are no such pieces.
std::optional<Arcs> ListArcs(const std::vector<Wrapper>& pieces) {
  const auto* first = dynamic_cast<const QORAnnCircle*>(pieces.front().get());
  if (!first || pieces.size() < 2) return {};
  const QORMathDirection u = first->GetRadiusVector(),
                         up = Cross(first->GetFirstDirection(), first->GetSecondDirection());
  Arcs arcs{first->GetCenter(), first->GetRadius(), u, Cross(up, u), {}};
  for (const Wrapper& piece : pieces) {
    const auto* arc = dynamic_cast<const QORAnnCircle*>(piece.get());
    if (!arc || arc->GetCenter().DistanceTo(arcs.centre) > GetAnnTolerance(AnnLength) ||
        std::abs(arc->GetRadius() - first->GetRadius()) > GetAnnTolerance(AnnLength))
      return {};
    const bool isForward = Cross(arc->GetFirstDirection(), arc->GetSecondDirection()) * up > 0;
    const QORMathVector start = (isForward ? arc->GetStartPoint() : arc->GetEndPoint()) - arcs.centre;
    const double from = u.GetAngleTo(start, up);
    arcs.ranges.emplace_back(from, from + arc->GetAngle());
  }
  return arcs;
}

// The arc that reaches over all pieces of one circle and leaves out the widest gap between them. Null: they are no such
// pieces.
Wrapper Span(const std::vector<Wrapper>& pieces, const QORAnnConfiguration& configuration) {
  const std::optional<Arcs> arcs = ListArcs(pieces);
  if (!arcs) return nullptr;
  const auto& [centre, radius, u, v, ranges] = *arcs;
  const auto [from, to] = UniteRanges(ranges, QOR2PI);
  return std::make_unique<QORAnnCircle>(centre, radius * (std::cos(from) * u + std::sin(from) * v), u, v, to - from,
                                        configuration);
}

// The first piece of a circle or ellipse, which goes on where the round face beside it merely starts. Null: it doesn't.
Wrapper GoOn(const std::vector<Wrapper>& pieces, const QORAnnConfiguration& configuration) {
  std::vector<QORAnn3DGeoObject*> others;
  for (std::size_t i = 1; i < pieces.size(); ++i) others.push_back(pieces[i].get());
  Wrapper reach;
  const auto join = [&](QORAnn3DGeoObject* next) {
    QORAnn3DGeoObject* const own = reach ? reach.get() : pieces.front().get();
    Wrapper joined(QORAnnTopoServices::MergeGeoObjects({own, next}, configuration));
    if (!joined) return false;
    reach = std::move(joined);
    return true;
  };
  while (std::erase_if(others, join)) {
  }
  return reach;
}

}  // namespace

HRESULT QORAnnWEdge::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity&) {
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  try {
    const HRESULT result = FindGeometry(geometry);
    if (SUCCEEDED(result)) MeasurePick(geometry);
    return result;
  } catch (const QORError::ThrowSmartPtr&) {
    return E_FAIL;
  }
}

void QORAnnWEdge::TakeAsLength(QORAnn3DGeometry&, QORAnnAssociativity& record) {
  Edges edges;
  for (const QOREdge_var edge : annotable_->ListElements())
    if (edge) edges.push_back(edge);
  // All pieces of a straight edge count anyway.
  if (edges.empty() || QORLine_var(edges[0]->GetCurve())) return;
  record.IsLength = true;
  if (const std::vector<std::string> corners = QORListEndCorners(edges); !corners.empty())
    record.RealA = PieceEnds(PieceEnds::GetNumber(corners[0]), PieceEnds::GetNumber(corners[1])).Pack();
}

HRESULT QORAnnWEdge::FindGeometry(QORAnn3DGeometry& geometry) const {
  const QORAnnConfiguration& configuration = GetWireConfiguration();
  QORAnnEdgeType type;
  annotable_->GetEdgeType(type);
  std::vector<Wrapper> pieces;
  Edges edges;
  const QORListValQORBaseUnknown_var elements = annotable_->ListElements();
  for (const QORBaseUnknown_var& element : elements) {
    if (const QORCurve_var curve = element)
      pieces.push_back(Wrap(curve, configuration));
    else if (const QOREdge_var edge = element; !AnnMissing(edge))
      edges.push_back(edge);
    else
      return E_FAIL;
  }
  const QORAnnAssociativity record = GetStoredRecord();
  const bool isParent = GetParent();
  // The oldest dimensions hang on the first piece of a free-form edge, later ones on the whole circle that it may be.
  const bool isFirstAlone = isParent && record.Side == siUndefined && !configuration.IsEffective(SinceWholeFreeEdges);
  const bool isParted = isParent && record.IsLength && edges.size() > 1;
  const bool isPartedLine = isParent && type == etLine && HaveSeveralNames(edges);
  if (Wrapper whole = isParted ? ReachOverGaps(edges, PieceEnds(record.RealA), configuration) : nullptr)
    pieces.push_back(std::move(whole));
  else if (Wrapper line = isPartedLine ? ReachOverGaps(edges, {}, configuration) : nullptr)
    pieces.push_back(std::move(line));
  else if (Wrapper joined = Join(edges, type, configuration))
    pieces.push_back(std::move(joined));
  else if (type == etCurve && edges.size() > 1 && !isFirstAlone)
    pieces.push_back(std::make_unique<QORAnnCurve>(elements, configuration));
  else
    for (const QOREdge_var& edge : edges)
      if (Wrapper piece = WrapEdge(edge, type, configuration)) pieces.push_back(std::move(piece));
  if (pieces.empty()) {
    geometry = QORAnn3DGeometry();
    return S_FALSE;
  }

  QORMathTransformation ditto;
  if (SUCCEEDED(annotable_->GetDittoTransfo(ditto)))
    for (const Wrapper& piece : pieces)
      if (!Move(*piece, ditto)) return E_FAIL;

  // Dimensions of older versions may hang on another piece than the first.
  if (isParent && record.CellIndex > 1 && !configuration.IsEffective(SinceFirstPieces))
    std::rotate(pieces.begin(), pieces.begin() + 1, pieces.end());

  QORListPtrQORAnn3DGeoObject all;
  for (const Wrapper& piece : pieces) all.Append(piece.get());
  Wrapper merged(QORAnnTopoServices::MergeGeoObjects(all, configuration));
  // Who hangs on a side of the circle finds it on whichever piece it lies.
  if (!merged && isParent && record.IsOnSide()) merged = Span(pieces, configuration);
  const bool mayGoOn = type != etLine && configuration.IsEffective(SinceJoinedEdges);
  if (!merged && mayGoOn) merged = GoOn(pieces, configuration);
  geometry = QORAnn3DGeometry(merged ? merged.get() : pieces.front().get());
  return S_OK;
}

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWDerived.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <map>

#include "host/drawing/generated.h"
#include "host/drawing/records.h"
#include "host/modeler/operators.h"
#include "host/modeler/topology.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWEdge.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWPoint.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

std::unique_ptr<QORAnnWire> MakeWire(const QORCell_var& cell, const QORMathPlane& plane,
                                     const QORAnnAnnotable& annotable) {
  if (cell->GetDimension() == 0) return std::make_unique<QORAnnWPoint>(plane, &annotable);
  return std::make_unique<QORAnnWEdge>(plane, &annotable);
}

// A place on what was picked and on nothing else: where lines of a view meet, the pick itself lies on all of them.
QORAnnPoint2D GetClearPoint(const QORAnnSelection& selection) {
  QORIDrawItem_var item;
  const QORPCurve_var drawn = SUCCEEDED(selection.GetDrawItem(item)) ? item->GetGeometry() : QORGeometry_var();
  if (!drawn) return selection.GetPoint();
  const QORCrvLimits limits = drawn->GetLimits();
  QORMathPoint2D middle = drawn->EvalUV(0.5 * (limits.GetLow() + limits.GetHigh()));
  const QORIView_var view = selection.GetView();
  QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(view, middle, middle);
  return {middle, selection.GetAnnConfig()};
}

// ---- How a piece of what a face shows is known again when there are more or fewer of them: by what it ends at

// The one that crosses the curve there. Where a section runs along the edge between a side and its rounding, it ends at
// its corners: with another radius, it ends at the same edges elsewhere. Along a sharp edge, that tells which border it
// is of those that meet in a corner.
QOREdge_var FindCrossing(const QORFace_var& face, const QOREdge_var& border, const QORCurve_var& curve,
                         const QORMathPoint& point) {
  if (!border || border->GetSmoothness() != QOREdge::Tangent || !QORFindRange(border, curve)) return border;
  for (const QOREdge_var edge : face->ListEdges()) {
    QORVertex_var ends[2];
    edge->GetVertices(ends[0], ends[1]);
    const bool isThere = std::ranges::any_of(ends, [&point](const QORVertex_var& end) {
      return end && end->GetPoint()->GetPoint().DistanceTo(point) < GetDrwTolerance(DrwCoarse);
    });
    if (isThere && !QORFindRange(edge, curve)) return edge;
  }
  return border;
}

// A number for the edge of the face at which the curve ends there, that lasts as the names of the faces there. 0: it
// has none. The seam of the face may run along the whole outline, and ends nothing.
std::uint32_t GetBorder(const QORFace_var& face, const QORCurve_var& curve, const QORMathPoint& point) {
  const QOREdge_var border = FindCrossing(face, face->FindEdgeAt(point, GetDrwTolerance(DrwCoarse)), curve, point);
  return border ? PieceEnds::GetNumber(border->GetLabel()) : PieceEnds::Joint;
}

// Of a piece, by the tags of faces. All that hang on one face compare its pieces.
struct EndsOnFaces {
  std::map<int, PieceEnds> known;
};

PieceEnds FindEnds(const QORFace_var& face, const QOREdge_var& piece) {
  if (!face || !piece) return {};
  std::map<int, PieceEnds>& known = piece->GetFindings<EndsOnFaces>().known;
  if (const auto found = known.find(face->GetTag()); found != known.end()) return found->second;
  const QORCurve_var curve = piece->GetTrimmedCurve();
  const QORCurve_var whole = QORCreateWholeCurve(piece->GetCurve());
  const PieceEnds ends(GetBorder(face, whole, curve->EvalPoint(curve->GetLimits().GetLow())),
                       GetBorder(face, whole, curve->EvalPoint(curve->GetLimits().GetHigh())));
  return known[face->GetTag()] = ends;
}

QORCircle_var FindArc(const QOREdge_var& piece) { return piece ? piece->GetCurve() : QORCurve_var(); }

// Such as that where the thickness of a bent wall is measured: it counts from the ends of the arc.
bool IsPlaceAlongArc(const QOREdge_var& piece, int curvePoint) {
  constexpr int places[] = {apLeft, apRight, apParam, apUndefined};
  return FindArc(piece) && std::ranges::count(places, curvePoint) > 0;
}

// The way of a line, or about which a ring goes. Zero: the curve is neither.
std::array<double, 3> GetWay(const QORCurve_var& curve) {
  const QORLine_var line = curve;
  const QOREllipse_var ring = curve;
  if (!line && !ring) return {};
  const QORMathVector way = line ? line->GetDirection() : ring->GetPlane().GetNormal();
  return {way.x, way.y, way.z};
}

// Of the piece that is picked. Those that another one shares, and those on a ring, are told in the order in which they
// lie in the part: whoever looks at it from behind cuts it the other way.
PieceEnds Describe(const QORFace_var& face, const QORListValQORBaseUnknown_var& pieces, int picked) {
  const QOREdge_var piece = pieces[picked];
  PieceEnds ends = FindEnds(face, piece);
  if (!ends.start || !ends.end) return ends;
  const std::array<double, 3> way = GetWay(piece->GetCurve());
  const auto most = std::ranges::max_element(way, {}, [](double part) { return std::abs(part); });
  if (*most == 0) return ends;
  const QORCurve_var whole = QORCreateWholeCurve(piece->GetCurve());
  ends.areShared = std::ranges::any_of(pieces, [&](const QOREdge_var& other) {
    const PieceEnds there = FindEnds(face, other);
    return other != piece && there.start == ends.end && there.end == ends.start && QORFindRange(other, whole);
  });
  if (!ends.areShared && !QOREllipse_var(piece->GetCurve())) return ends;
  ends.axis = static_cast<int>(most - way.begin()) + 1;
  if (*most < 0) ends.Exchange();
  return ends;
}

// Those of the record, as the curve runs.
PieceEnds ReadEnds(const QORAnnAssociativity& record, const QORCurve_var& curve) {
  PieceEnds ends(record.RealA);
  if (ends.axis && GetWay(curve)[ends.axis - 1] < 0) ends.Exchange();
  return ends;
}

// Views draw arcs counter-clockwise, and the record tells their ends as these do.
void ExchangeEnds(QORAnnAssociativity& record) {
  if (record.CurvePoint == apExtremity1)
    record.CurvePoint = apExtremity2;
  else if (record.CurvePoint == apExtremity2)
    record.CurvePoint = apExtremity1;
}

// Both walls of a bend end at the same edges, and only the circle tells which one it is.
bool IsOnCircleOfBend(const QORFace_var& face, const QOREdge_var& piece, const QORAnnAssociativity& record) {
  const QORTorus_var bend = face ? face->GetSurface() : QORSurface_var();
  const QORCircle_var arc = FindArc(piece);
  if (!bend || !arc) return false;
  const double beyondMiddle = arc->GetRadius() - bend->GetMajorRadius();
  return record.SubElement == QORAnnWTorus::Outer ? beyondMiddle > 0
                                                  : record.SubElement == QORAnnWTorus::Inner && beyondMiddle < 0;
}

// Where a section runs from corner to corner, it may have found either of the edges that meet there.
bool EndsAtSameCorners(const QORFace_var& face, const QOREdge_var& piece, const PieceEnds& wanted) {
  if (!face || !piece || !wanted.start || !wanted.end) return false;
  const auto reaches = [&face](std::uint32_t border, const QORMathPoint& corner) {
    return std::ranges::any_of(face->ListEdges(), [&](const QOREdge_var& edge) {
      QORVertex_var ends[2];
      if (PieceEnds::GetNumber(edge->GetLabel()) == border) edge->GetVertices(ends[0], ends[1]);
      return std::ranges::any_of(ends, [&corner](const QORVertex_var& end) {
        return end && end->GetPoint()->GetPoint().DistanceTo(corner) < GetDrwTolerance(DrwCoarse);
      });
    });
  };
  const QORCurve_var curve = piece->GetTrimmedCurve();
  const QORMathPoint start = curve->EvalPoint(curve->GetLimits().GetLow()),
                     end = curve->EvalPoint(curve->GetLimits().GetHigh());
  return (reaches(wanted.start, start) && reaches(wanted.end, end)) ||
         (reaches(wanted.start, end) && reaches(wanted.end, start));
}

// From 1: the one with the same ends, or else the part of it at which the dimension hangs. Of several that end alike,
// and when all end elsewhere, it is the one of that rank. 0: its length was measured, and none is surely the one.
int FindAgain(const QORFace_var& face, const QORListValQORBaseUnknown_var& pieces, const QORAnnAssociativity& record) {
  const auto compare = [&](int i) {
    return std::pair(IsOnCircleOfBend(face, pieces[i], record), QORAnnWDerived::CompareEnds(face, pieces[i], record));
  };
  int found = static_cast<int>(std::clamp(record.Parameter, 1.0, static_cast<double>(pieces.Size())));
  auto best = compare(found);
  for (int i = 1; i <= pieces.Size(); ++i)
    if (const auto likeness = compare(i); likeness > best) {
      best = likeness;
      found = i;
    }
  const bool isLost = record.RealA > 0 && best.second == QORAnnWDerived::NoEnd && record.IsLength;
  if (!isLost) return found;
  // The one of that rank could have any length.
  for (int i = 1; i <= pieces.Size(); ++i)
    if (EndsAtSameCorners(face, pieces[i], PieceEnds(record.RealA))) return i;
  return 0;
}

using Ranges = std::vector<NamedRange<std::uint32_t>>;

// Whether one goes on where another ends.
bool Touch(const Ranges& some, const Ranges& others) {
  constexpr double near = 1e-6;
  return std::ranges::any_of(some, [&](const auto& one) {
    return std::ranges::any_of(others, [&](const auto& other) {
      return std::abs(one.high - other.low) < near || std::abs(one.low - other.high) < near;
    });
  });
}

// A section that steps in the midst of the line goes on behind the step.
void GoOnBehindStep(const PieceEnds& ends, double turn, Ranges behindSteps, Ranges& ranges) {
  if (ends.AreAtJoint() || !Touch(ranges, behindSteps)) return;
  std::ranges::copy(ranges, std::back_inserter(behindSteps));
  if (ends.FindRange(behindSteps, turn)) ranges = std::move(behindSteps);
}

}  // namespace

QORAnnWDerived::SameEnds QORAnnWDerived::CompareEnds(const QORFace_var& face, const QORCell_var& piece,
                                                     const QORAnnAssociativity& record) {
  if (record.RealA <= 0) return NoEnd;
  const QOREdge_var edge = piece;
  const PieceEnds wanted = ReadEnds(record, edge ? edge->GetCurve() : QORCurve_var()), ends = FindEnds(face, piece);
  // A part that was turned round is cut the other way.
  const bool isTurned = wanted.start && wanted.end && ends.start == wanted.end && ends.end == wanted.start;
  if (isTurned && !wanted.areShared) return BothEnds;
  const bool hasStart = wanted.start && ends.start == wanted.start, hasEnd = wanted.end && ends.end == wanted.end;
  const bool isAtEnd = record.CurvePoint == apExtremity2, hasOwn = isAtEnd ? hasEnd : hasStart,
             hasOther = isAtEnd ? hasStart : hasEnd;
  return static_cast<SameEnds>((hasOwn ? OwnEnd : NoEnd) | (hasOther ? OtherEnd : NoEnd));
}

std::optional<NamedRange<std::uint32_t>> QORAnnWDerived::FindNamedRange(const QORFace_var& face,
                                                                        const QORCell_var& piece,
                                                                        const QORCurve_var& whole,
                                                                        const QORMathTransformation& place) {
  const QORCurve_var curve = QORGeoTemporary::Create(QOREdge_var(piece)->GetTrimmedCurve(), place);
  const auto range = QORFindRange(curve, whole);
  if (!range) return std::nullopt;
  const auto [low, high] = *range;
  PieceEnds ends = FindEnds(face, piece);
  const QORMathPoint start = curve->EvalPoint(curve->GetLimits().GetLow());
  if (start.DistanceTo(whole->EvalPoint(high)) < start.DistanceTo(whole->EvalPoint(low)))
    std::swap(ends.start, ends.end);
  return NamedRange<std::uint32_t>{low, high, ends.start, ends.end};
}

double QORAnnWDerived::PackBorder(const std::string& label) { return PieceEnds::GetNumber(label); }

HRESULT QORAnnWDerived::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record, QORCell_var& cell) {
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  QORBaseUnknown_var element;
  annotable_->GetGeometry(element);
  const HRESULT result = ExtractFrom(element, geometry, record, cell);
  if (result == S_OK) ReachOverGaps(element, geometry, cell);
  return result;
}

// A cut line is as long as it was when it was picked, whatever parts it since, and an arc has its side on any piece.
// What is measured elsewhere on an arc, like the thickness of a bent wall, keeps its place, which counts from the ends.
// Where an end is gone, too, what is left of it counts if it was whole, else the piece at its other end.
void QORAnnWDerived::ReachOverGaps(const QORBaseUnknown_var& element, QORAnn3DGeometry& geometry, QORCell_var& cell) {
  const auto* parent = GetParent();
  const QOREdge_var found = cell;
  if (!parent || !found) return;
  const QORAnnAssociativity stored = GetStoredRecord();
  const bool isAlongArc = IsPlaceAlongArc(found, stored.CurvePoint);
  if (!stored.IsLength && !stored.IsOnSide() && !isAlongArc) return;
  QORListValQORBaseUnknown_var faces;
  parent->GetCellList(faces);
  if (faces.Size() == 0) faces.Append(element);

  const QORCurve_var whole = QORCreateWholeCurve(found->GetCurve());
  const PieceEnds ends = ReadEnds(stored, whole);
  Ranges ranges, behindSteps;
  for (const QORFace_var face : faces) {
    QORListValQORBaseUnknown_var pieces;
    if (!face || FAILED(MakeCells(face, pieces))) continue;
    for (const QOREdge_var piece : pieces) {
      if (!piece) continue;
      if (CompareEnds(face, piece, stored) == BothEnds) return;
      if (const auto range = FindNamedRange(face, piece, whole)) ranges.push_back(*range);
    }
    for (const auto& [piece, way] : ListPiecesBehindSteps(face))
      if (const auto range = FindNamedRange(face, piece, whole, way)) behindSteps.push_back(*range);
  }
  const double turn = QORGetTurn(whole);
  GoOnBehindStep(ends, turn, std::move(behindSteps), ranges);
  const bool wasWhole = stored.Parameter == 0 || isAlongArc;
  const auto reach = wasWhole ? ends.FindReach(ranges, turn) : ends.FindRange(ranges, turn);
  if (!reach && stored.IsLength && ends.HaveChangedPlaces(ranges, turn)) {
    geometry = QORAnn3DGeometry();
    cell = nullptr;
  }
  if (!reach) return;
  whole->SetLimits({reach->first, reach->second});
  cell = QORAnnPXMServices::TakeOut(QORExtendCut(found, whole));
  Analyse(cell, geometry);
}

HRESULT QORAnnWDerived::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) {
  QORCell_var cell;
  return Extract(geometry, record, cell);
}

void QORAnnWDerived::Analyse(const QORCell_var& cell, QORAnn3DGeometry& geometry) const {
  const QORAnnAnnotable alone(annotable_->GetView(), cell, GetWireConfiguration());
  QORAnnAssociativity ignored;
  MakeWire(cell, plane_, alone)->Extract(geometry, ignored);
}

HRESULT QORAnnWDerived::ExtractFrom(const QORCell_var& element, QORAnn3DGeometry& geometry, QORAnnAssociativity& record,
                                    QORCell_var& cell) {
  geometry = QORAnn3DGeometry();
  cell = nullptr;
  if (!element) return E_FAIL;
  try {
    QORListValQORBaseUnknown_var cells;
    const HRESULT result = MakeCells(element, cells);
    if (FAILED(result)) return result;
    const int rank = ChooseRank(element, cells, record);
    if (rank == 0) return result;
    const QORCell_var chosen = cells[rank];
    Analyse(chosen, geometry);
    cell = chosen;
    return result;
  } catch (const QORError::ThrowSmartPtr&) {
    geometry = QORAnn3DGeometry();
    return E_FAIL;
  }
}

template <class Kind>
void QORAnnWDerived::TakePlace(Kind& annotable) const {
  QORMathTransformation place;
  if (SUCCEEDED(annotable_->GetAssemblyTransfo(place))) annotable.SetAssemblyTransfo(place);
  if (SUCCEEDED(annotable_->GetAlignedTransfo(place))) annotable.SetAlignedTransfo(place);
}

// From 1. A new pick takes the nearest, and the record tells how to find it again. 0: none.
int QORAnnWDerived::ChooseRank(const QORFace_var& face, const QORListValQORBaseUnknown_var& cells,
                               QORAnnAssociativity& record) const {
  const int count = cells.Size();
  if (count > 0 && GetParent()) {
    QORAnnAssociativity stored = GetStoredRecord();
    const QORCircle_var arc = FindArc(cells[1]);
    if (arc && arc->GetPlane().GetNormal() * plane_.GetNormal() < 0) ExchangeEnds(stored);
    // Of several pieces the one that is left may be another.
    const bool isOneOfSeveral = count > 1 || stored.Parameter > 0 || stored.IsLength;
    const int rank = isOneOfSeveral ? FindAgain(face, cells, stored) : 1;
    if (isOneOfSeveral) record.Parameter = rank;
    // What hung on the end of an arc is lost with that. On a line it may be measured anywhere.
    const bool isAtEnd = stored.CurvePoint == apExtremity1 || stored.CurvePoint == apExtremity2;
    const bool isLost =
        arc && isAtEnd && stored.RealA > 0 && rank > 0 && !(CompareEnds(face, cells[rank], stored) & OwnEnd);
    return isLost ? 0 : rank;
  }
  const auto* selection = GetSelection();
  if (!selection) return count == 1 ? 1 : 0;
  int rank = count;
  if (count > 1) {
    std::vector<QORAnnParent> parents;
    for (const QORBaseUnknown_var& cell : cells) {
      parents.emplace_back(selection->GetView(), cell, QORAnnAssociativity(), GetWireConfiguration());
      TakePlace(parents.back());
    }
    QORListPtrQORAnnParent candidates;
    for (QORAnnParent& parent : parents) candidates.Append(&parent);
    QORAnnTopoServices::FindNearestElement(candidates, GetClearPoint(*selection), rank);
    record.Parameter = rank;
  }
  if (rank > 0) record.RealA = Describe(face, cells, rank).Pack();
  return rank;
}

HRESULT QORAnnWDerived::ListGeometry(QORAnnListing& listing) {
  listing = {};
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  QORAnn3DGeometry geometry;
  QORAnnAssociativity record;
  QORCell_var cell;
  Extract(geometry, record, cell);
  return cell ? ListCells({cell}, record, listing) : E_FAIL;
}

HRESULT QORAnnWDerived::ListCells(const QORListValQORBaseUnknown_var& cells, const QORAnnAssociativity& found,
                                  QORAnnListing& listing) const {
  const auto* selection = GetSelection();
  if (!selection) return E_FAIL;
  const QORMathPoint2D pick = selection->GetPoint().AsPoint();
  constexpr int firstCell = 1;
  QORAnnSelection alone(selection->GetView(), cells, firstCell, &pick, AnnPickElement, GetWireConfiguration());
  TakePlace(alone);
  if (FAILED(MakeWire(cells[1], plane_, alone)->ListGeometry(listing))) return E_FAIL;
  QORAnnAssociativity& record = listing.entries.front().record;
  record.Parameter = found.Parameter;
  record.RealA = found.RealA;
  return S_OK;
}

QORAnnViewing QORAnnWDerived::GetOrientation() const {
  QORAnnViewing viewing = vwUnset;
  if (annotable_) annotable_->GetOrientation(viewing);
  return viewing;
}

HRESULT QORAnnWDerived::GetType(QORAnnType& type, QORAnnSurfType& surfaceType) const {
  type = TypeUndef;
  surfaceType = stUndef;
  return S_FALSE;
}

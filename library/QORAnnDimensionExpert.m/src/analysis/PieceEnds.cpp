/*
 * Remembers a stretch of a curve by the numbers of the cells at its two ends, so that it can be
 * found again among the pieces of that curve. The constructor and Pack turn this memory into one
 * double and back. ListRanges lays edges out along a curve as named parameter ranges, and the Find
 * methods look for the remembered ends in such a list, falling back from the exact stretch to what
 * a single surviving end still tells. Zero stands for an end without a number.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "host/modeler/cell_name.h"
#include "host/modeler/operators.h"
#include "host/modeler/topology.h"

PieceEnds::PieceEnds(double packed) {
  // Each division takes one axis step off: with axis 2, Pack multiplied by perAxis twice, so two
  // rounds bring the bits back. This holds only while the packed bits stay below perAxis.
  for (; packed >= perAxis && axis < 3; packed /= perAxis) ++axis;
  const auto all = static_cast<std::uint64_t>(packed);
  start = all >> bits & mask;
  end = all & mask;
  areShared = all >> 2 * bits;
}

double PieceEnds::Pack() const {
  const std::uint64_t all = std::uint64_t{areShared} << 2 * bits | std::uint64_t{start} << bits | end;
  return static_cast<double>(all) * std::pow(perAxis, axis);
}

std::uint32_t PieceEnds::GetNumber(const std::string& label) { return Shorten(QORCellName(label).GetNumber()); }

std::vector<NamedRange<std::uint32_t>> PieceEnds::ListRanges(const std::vector<QOREdge_var>& edges,
                                                             const QORCurve_var& curve) {
  std::vector<NamedRange<std::uint32_t>> ranges;
  for (const QOREdge_var& edge : edges)
    if (const auto piece = QORFindRange(edge, curve))
      ranges.push_back({piece->low, piece->high, GetNumber(piece->start), GetNumber(piece->end)});
  return ranges;
}

namespace {

// The numbers of a face's edges. All lengths that hang on it look for theirs there.
struct BorderNumbers {
  std::set<std::uint32_t> known;
};

}  // namespace

bool PieceEnds::LieOn(const QORFace_var& face) const {
  std::set<std::uint32_t>& known = face->GetFindings<BorderNumbers>().known;
  // Listed once for a face that has edges; later calls reuse the set.
  if (known.empty())
    for (const QOREdge_var edge : face->ListEdges()) known.insert(GetNumber(edge->GetLabel()));
  return start && end && known.contains(start) && known.contains(end);
}

std::pair<double, double> PieceEnds::FindRest(const std::vector<NamedRange<std::uint32_t>>& pieces,
                                              const std::pair<double, double>& whole) const {
  // Pieces may run against the remembered direction, so both are tried. With ends 7 and 9, whole 0
  // to 10 and a piece 2 to 5 that starts at 7 and ends at 8, only from is found, which gives 2 to
  // 10.
  for (const auto& [first, last] : {std::pair(start, end), std::pair(end, start)}) {
    std::optional<double> from, to;
    for (const auto& [low, high, startName, endName] : pieces) {
      if (first && startName == first) from = std::min(low, from.value_or(low));
      if (last && endName == last) to = std::max(high, to.value_or(high));
    }
    if (from.has_value() != to.has_value()) return {from.value_or(whole.first), to.value_or(whole.second)};
  }
  return whole;
}

std::optional<std::pair<double, double>> PieceEnds::FindRange(const std::vector<NamedRange<std::uint32_t>>& pieces,
                                                              double turn) const {
  return axis ? FindRangeFrom(pieces, start, end, turn) : FindRangeBetween(pieces, start, end, turn);
}

std::pair<double, double> PieceEnds::FindReach(const std::vector<NamedRange<std::uint32_t>>& pieces,
                                               double turn) const {
  if (const auto between = FindRange(pieces, turn)) return *between;
  const auto isEnd = [this](std::uint32_t name) { return name && (name == start || name == end); };
  std::vector<std::pair<double, double>> ranges;
  std::optional<double> first;  // around a closed curve, where it may begin
  for (const auto& [low, high, startName, endName] : pieces) {
    ranges.emplace_back(low, high);
    if (isEnd(startName)) first = low;
    if (isEnd(endName)) first = high - turn;
  }
  if (turn <= 0) return FindRest(pieces, UniteRanges(ranges, 0));
  if (!first) return UniteRanges(ranges, turn);
  constexpr double near = 1e-9;
  // Whole turns bring every low into the turn that begins at first: with first 350 and turn 360, a
  // piece 10 to 40 becomes 370 to 400. Without near, a low that is a rounding error below first
  // would land a full turn too far on.
  for (auto& [low, high] : ranges) {
    const double moved = std::floor((low + near - *first) / turn) * turn;
    low -= moved;
    high -= moved;
  }
  return UniteRanges(ranges, 0);
}

std::optional<std::pair<double, double>> PieceEnds::FindPiece(
    const std::vector<NamedRange<std::uint32_t>>& pieces) const {
  constexpr double noTurn = 0;
  if (const auto between = FindRange(pieces, noTurn)) return between;
  // If both ends are still there but nothing runs between them, the piece at one end would be a
  // wrong answer.
  if (HaveChangedPlaces(pieces, noTurn)) return std::nullopt;
  for (const auto& [low, high, startName, endName] : pieces)
    if ((start && startName == start) || (end && endName == end)) return std::pair(low, high);
  return std::nullopt;
}

bool PieceEnds::HaveChangedPlaces(const std::vector<NamedRange<std::uint32_t>>& pieces, double turn) const {
  using Piece = NamedRange<std::uint32_t>;
  return start && end && std::ranges::find(pieces, start, &Piece::start) != pieces.end() &&
         std::ranges::find(pieces, end, &Piece::end) != pieces.end() && !FindRange(pieces, turn);
}

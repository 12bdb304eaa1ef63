// How a length stays the same when others part its line or curve: it goes on from end to end, over the gaps.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "host/math/ranges.h"
#include "host/runtime/object.h"

class QORCurve;
class QOREdge;
class QORFace;
using QORCurve_var = QORVar<QORCurve>;
using QOREdge_var = QORVar<QOREdge>;
using QORFace_var = QORVar<QORFace>;

// What a piece ended at when it was picked, as two numbers that fit into one real of its record.
struct PieceEnds {
  PieceEnds(std::uint32_t start = 0, std::uint32_t end = 0) : start(start), end(end) {}
  explicit PieceEnds(double packed);
  double Pack() const;
  void Exchange() { std::swap(start, end); }

  static std::uint32_t GetNumber(const std::string& label);  // lasts as the label does. 0: there is none
  static std::uint32_t Shorten(std::uint32_t number) { return number >> (32 - bits); }  // so that two fit

  // Of two lines of a section's profile: the cut ends there in the midst of the face.
  static constexpr std::uint32_t Joint = 1;
  bool AreAtJoint() const { return start == Joint || end == Joint; }  // one of them or both

  // Those of the edges that lie on the curve, between their corners.
  static std::vector<NamedRange<std::uint32_t>> ListRanges(const std::vector<QOREdge_var>& edges,
                                                           const QORCurve_var& curve);

  bool LieOn(const QORFace_var& face) const;  // both

  // From end to end, over the gaps. None: one of them is gone.
  std::optional<std::pair<double, double>> FindRange(const std::vector<NamedRange<std::uint32_t>>& pieces,
                                                     double turn) const;
  // The same. Where one of them is gone, as far as there are pieces; around a closed curve, whose turn is
  // greater than 0, without the gap that was there before or, when that can't be told, the widest one.
  std::pair<double, double> FindReach(const std::vector<NamedRange<std::uint32_t>>& pieces, double turn) const;

  // Of one among several pieces: from end to end, and where one of them is gone, the piece at the other one. None: both
  // are gone, or they have changed places.
  std::optional<std::pair<double, double>> FindPiece(const std::vector<NamedRange<std::uint32_t>>& pieces) const;
  // Both are still there, but nothing lies between them any more.
  bool HaveChangedPlaces(const std::vector<NamedRange<std::uint32_t>>& pieces, double turn) const;

  std::uint32_t start, end;
  // Another piece ended at the same two, as on both sides of a bore. Only their order tells which of them it was.
  bool areShared = false;
  // 1 to 3: they are told in the order in which they lie along this axis of the part, or around it: there it is the way
  // from the start to the end, however long that is. It is the axis that they lay along most, so that the order is the
  // same until the part is turned far. 0: they may be exchanged, and mean the shorter way.
  int axis = 0;

 private:
  // Of an open line, from the end that is still there. The line may run the other way than before.
  std::pair<double, double> FindRest(const std::vector<NamedRange<std::uint32_t>>& pieces,
                                     const std::pair<double, double>& whole) const;

  static constexpr int bits = 26;
  static constexpr std::uint32_t mask = (1u << bits) - 1;
  // What is packed is less. It is multiplied by it once for each number of the axis, which keeps all digits of a real.
  static constexpr double perAxis = std::uint64_t{1} << (2 * bits + 1);
};

/*
 * Writes a designation as one line of text, reads it back, and finds the cells it stands for in a
 * given body. The search starts from the full name and falls back on the corners of a picked piece
 * when that name is gone. Labels of faces once merged with it can veto the result. After that, a
 * picked piece is narrowed to what lies between its corners, while anything else is widened to all
 * pieces on the same geometry. The helpers in between place the edges as ranges on their common
 * curve, so that corners can be compared by parameter.
 */
#include "host/part/designation.h"

#include <algorithm>
#include <cstring>
#include <sstream>

#include "host/modeler/operators.h"

namespace part {

namespace {

// Empty fields between tabs are kept, but not one after the last tab: "a\t\tb" gives three fields,
// "a\t" only one.
std::vector<std::string> ReadFields(const std::string& text) {
  std::vector<std::string> fields;
  std::istringstream rest(text);
  for (std::string field; std::getline(rest, field, '\t');) fields.push_back(field);
  return fields;
}

constexpr char endMark = '<';
constexpr const char *startMark = "\t~", *originMark = "\t^";  // the rest tells that

}  // namespace

// The order is fixed: flags, context, cell, labels, ends, start, origin. The last two may hold
// tabs of their own, so they must follow everything that is split at tabs.
std::string Designation::Write() const {
  std::string text = std::to_string(flags) + '\t' + context + '\t' + cell.GetText();
  for (const std::string& label : otherLabels) text += '\t' + label;
  for (const std::string& end : ends) text += '\t' + (endMark + end);
  if (!start.empty()) text += startMark + start;
  return origin.empty() ? text : text + originMark + origin;
}

// Expects a fresh designation, as labels and ends are added to those present. Text that is refused
// changes nothing, since all checks come before the first assignment.
bool Designation::Read(const std::string& text) {
  // The start is looked for only ahead of the origin, because the origin's own text may contain
  // the same mark.
  const std::size_t rest = text.find(originMark), startsAt = text.substr(0, rest).find(startMark);
  const std::vector<std::string> fields = ReadFields(text.substr(0, std::min(rest, startsAt)));
  int number = 0;
  if (fields.size() < 3 || !QORUnicodeString(fields[0]).ConvertToNum(number) || fields[2].empty()) return false;
  flags = number;
  context = fields[1];
  if (rest != std::string::npos) origin = text.substr(rest + std::strlen(originMark));
  if (startsAt != std::string::npos) {
    const std::size_t from = startsAt + std::strlen(startMark);
    start = text.substr(from, rest == std::string::npos ? rest : rest - from);
  }
  cell = fields[2];
  for (std::size_t i = 3; i < fields.size(); ++i) {
    if (fields[i].starts_with(endMark))
      ends.push_back(fields[i].substr(1));
    else
      otherLabels.push_back(fields[i]);
  }
  return true;
}

const char* Designation::GetAccessType() const {
  const int dimension = cell.GetDimension();
  if (dimension == 1) return cell.GetFaces().size() == 1 ? "QORBorderREdgeImpl" : "QORREdgeImpl";
  return dimension == 2 ? "QORRSurImpl" : "QORRVertexImpl";
}

// The start, the origin and the pieces found elsewhere don't contribute.
std::set<int> Designation::GetFeatures() const {
  std::set<int> features = cell.GetFeatures();
  for (const auto* others : {&otherLabels, &ends})
    for (const std::string& other : *others) features.merge(QORCellName(other).GetFeatures());
  return features;
}

// Surfaces are left to the modeler. Lines must be parallel and less than the tolerance apart.
// Ellipses must agree in centre, both radii and plane, whichever way the normals point. Other
// curves count only when they are the same one, and a curve never lies together with a surface.
bool LieTogether(const QORCell_var& a, const QORCell_var& b) {
  if (a->GetFirstPiece() == b->GetFirstPiece()) return true;
  const QORSurface_var surface = a->GetGeometry(), otherSurface = b->GetGeometry();
  if (surface && otherSurface) {
    QORMathTransformation2D map;
    return IsSameSurface(surface, otherSurface, map);
  }
  const QORCurve_var curve = a->GetGeometry(), other = b->GetGeometry();
  if (!curve || !other) return false;
  if (curve == other) return true;
  const double near = QORGetDefaultTolerance().length;
  const auto areNear = [near](const QORMathPoint& p, const QORMathPoint& q) { return p.DistanceTo(q) < near; };
  if (const QORLine_var first = curve, second = other; first && second)
    return first->GetDirection().IsParallel(second->GetDirection()) &&
           QORMathLine(first->GetOrigin(), first->GetDirection()).DistanceTo(second->GetOrigin()) < near;
  const QOREllipse_var first = curve, second = other;
  return first && second && areNear(first->GetCenter(), second->GetCenter()) &&
         std::abs(first->GetMajorRadius() - second->GetMajorRadius()) < near &&
         std::abs(first->GetMinorRadius() - second->GetMinorRadius()) < near &&
         first->GetPlane().GetNormal().IsParallel(second->GetPlane().GetNormal());
}

namespace {

// Without the side of a notch on which a corner lies.
std::string GetLabel(const std::string& corner) { return QORCellName(corner).GetLabel(); }

// Both sides are reduced to their labels before they are compared.
bool IsAmong(const std::vector<std::string>& corners, const std::string& name) {
  return std::ranges::find(corners, GetLabel(name), GetLabel) != corners.end();
}

// The pieces of the curve on which the first one lies.
struct PiecesOfCurve {
  // An edge that has no range on the curve of the first is left out of both lists, so that the
  // same index fits both. FindAtCorners compares the sizes to notice such a loss.
  PiecesOfCurve(const QOREdge_var& first, const QORListValQORBaseUnknown_var& alike) {
    const QORCurve_var whole = QORCreateWholeCurve(first->GetCurve());
    turn = QORGetTurn(whole);
    for (const QOREdge_var edge : alike)
      if (const auto range = edge ? QORFindRange(edge, whole) : std::nullopt) {
        edges.push_back(edge);
        ranges.push_back(*range);
      }
  }
  // Whether it is one of these. On either side of a notch lies one of the same label, which older designations don't
  // tell apart.
  bool IsAmong(const std::vector<std::string>& corners, const std::string& name) const {
    const auto contain = [&corners](const std::string& each) { return std::ranges::count(corners, each) > 0; };
    // As soon as one corner matches by its full name, a match by label alone is no longer enough.
    const bool areTold =
        std::ranges::any_of(ranges, [&](const auto& piece) { return contain(piece.start) || contain(piece.end); });
    return areTold ? contain(name) : part::IsAmong(corners, name);
  }

  // The parameter length of one round. Above 0 the curve closes.
  double turn;
  std::vector<QOREdge_var> edges;
  std::vector<NamedRange<std::string>> ranges;
};

// Of cells that were one piece when it was picked, and have lost one of its corners: those from the other one on.
void TakePiecesFromCorner(const std::vector<std::string>& corners, Cells& cells) {
  QORListValQORBaseUnknown_var own;
  for (const QORCell_var& cell : cells) own.Append(cell);
  const PiecesOfCurve pieces(cells[0], own);
  // On a closed curve no piece comes last, so "from this corner on" would have no end.
  if (pieces.turn > 0) return;
  std::optional<double> from, to;
  for (const auto& [low, high, start, end] : pieces.ranges) {
    if (pieces.IsAmong(corners, start)) from = low;
    if (pieces.IsAmong(corners, end)) to = high;
  }
  // Exactly one side must be known. A corner where two of the pieces meet sets both, and then it
  // can't be told which way to go.
  if (from.has_value() == to.has_value()) return;
  cells.clear();
  // With pieces 0 to 2, 3 to 5 and 5 to 9, and the corner at the start of the second, from is 3
  // and the last two are kept.
  for (std::size_t i = 0; i < pieces.edges.size(); ++i)
    if (from ? pieces.ranges[i].low >= *from : pieces.ranges[i].high <= *to) cells.push_back(pieces.edges[i]);
}

// From one corner of a piece to the other.
std::optional<std::pair<double, double>> FindReach(const std::vector<std::string>& corners,
                                                   const PiecesOfCurve& pieces) {
  if (const auto reach = FindRangeBetween(pieces.ranges, corners[0], corners[1], pieces.turn)) return reach;
  // Older designations don't tell on which side of a notch they lie.
  std::vector<NamedRange<std::string>> ranges = pieces.ranges;
  for (auto& [low, high, start, end] : ranges) {
    start = GetLabel(start);
    end = GetLabel(end);
  }
  return FindRangeBetween(ranges, GetLabel(corners[0]), GetLabel(corners[1]), pieces.turn);
}

// Everything on the curve between the corners of a piece. None: one of them is gone.
std::optional<Cells> FindBetween(const std::vector<std::string>& corners, const PiecesOfCurve& pieces) {
  const auto reach = FindReach(corners, pieces);
  if (!reach) return {};
  const auto [low, high] = *reach;
  Cells between;
  for (std::size_t i = 0; i < pieces.edges.size(); ++i) {
    // The middle decides, as the ends of a piece may coincide with the limits. With a turn of 10
    // and a reach from 8 to 12, a piece from 0 to 2 has its middle at 1, which becomes 11 and is
    // kept. One from 3 to 5 becomes 14 and is not.
    const double middle = (pieces.ranges[i].low + pieces.ranges[i].high) / 2,
                 at = middle < low ? middle + pieces.turn : middle;
    if (at > low && at < high) between.push_back(pieces.edges[i]);
  }
  return between;
}

// What has been left of a piece since it was picked. When both of its corners are gone, the cells stay as they are.
void TakePiecesBetween(const std::vector<std::string>& corners, const QORListValQORBaseUnknown_var& alike,
                       Cells& cells) {
  const QOREdge_var first = cells[0];
  // Faces and vertices have no such corners and stay as they are.
  if (corners.size() != 2 || !first) return;
  // Others may lie between corners of the same names. Where a seam meets it, it goes on.
  const auto endThere = [&](const std::vector<QOREdge_var>& edges) {
    return std::ranges::is_permutation(QORListEndCorners(edges), corners, {}, GetLabel, GetLabel);
  };
  if (endThere({first})) {
    cells.resize(1);
    // Between two notches of a rim lies one on either side.
    const auto isMeant = [&](const QOREdge_var& edge) {
      return edge && std::ranges::is_permutation(QORListEndCorners({edge}), corners);
    };
    // The first cell stays when its full corner names fit, or when no other edge fits better.
    const auto meant = isMeant(first) ? alike.end() : std::ranges::find_if(alike, isMeant);
    if (meant != alike.end()) cells[0] = *meant;
    return;
  }
  // Still whole, though a seam divides it into several cells.
  if (endThere({cells.begin(), cells.end()})) return;
  std::optional<Cells> between = FindBetween(corners, PiecesOfCurve(first, alike));
  if (!between) return TakePiecesFromCorner(corners, cells);
  // Cells that were found by name come first, so that the front one stays one of these if any is
  // left.
  std::ranges::stable_partition(*between,
                                [&](const QORCell_var& cell) { return std::ranges::find(cells, cell) != cells.end(); });
  cells = std::move(*between);
}

}  // namespace

void Designation::MeanLabel(const std::string& label, const QORBody_var& body) {
  QORListValQORBaseUnknown_var named;
  body->FindCells(label, named);
  // With none or several cells of that label, the designation would become ambiguous, so nothing
  // is changed.
  if (named.Size() != 1) return;
  if (label != cell.GetLabel()) cell = label;
  otherLabels.clear();
}

void Designation::MeanPiece(const QORBody_var& body) {
  // This flag makes FindCells keep to the piece between the corners instead of adding all others
  // of the edge.
  flags = (flags & ~MfDynamicFeatureSupport) | MfSelectingFeatureSupport;
  ends.clear();
  // Where a seam meets an edge, that goes on.
  QORListValQORBaseUnknown_var picked;
  body->FindCells(cell.GetText(), picked);
  if (QOREdge_var(picked[1])) ends = QORListEndCorners({picked.begin(), picked.end()});
}

Cells Designation::FindAtCorners(const QORBody_var& body) const {
  const QORListValQORBaseUnknown_var alike = FindPieces(body);
  const QOREdge_var first = ends.size() == 2 && alike.Size() ? alike[1] : QORBaseUnknown_var();
  if (!first) return {};
  const PiecesOfCurve pieces(first, alike);
  // An edge of the same label that isn't on this curve leaves the order of the pieces unknown.
  if (static_cast<int>(pieces.edges.size()) < alike.Size()) return {};
  if (const std::optional<Cells> between = FindBetween(ends, pieces)) return *between;
  if (!QORLine_var(first->GetCurve())) return {};
  Cells found;
  // Only the outermost piece at a remaining corner will do. Of 0 to 2 and 4 to 9, with the corner
  // at 4, the second is taken. A further piece from 10 on would make it none.
  for (std::size_t i = 0; i < pieces.edges.size(); ++i) {
    const auto& [low, high, start, end] = pieces.ranges[i];
    const bool startsThere = pieces.IsAmong(ends, start), endsThere = pieces.IsAmong(ends, end);
    for (const auto& other : pieces.ranges)
      if ((startsThere && other.low > low) || (endsThere && other.low < low)) return {};
    if (startsThere || endsThere) found.push_back(pieces.edges[i]);
  }
  // A corner where 0 to 4 and 4 to 9 meet fits both, so neither is taken.
  return found.size() == 1 ? found : Cells();
}

// Corners are compared by label, so one that only changed its side of a notch isn't lost. Without
// ends the answer is false.
bool Designation::HasLostCorner(const QORBody_var& body) const {
  const QORListValQORBaseUnknown_var alike = FindPieces(body);
  return std::ranges::any_of(ends, [&alike](const std::string& end) {
    return std::ranges::none_of(
        alike, [&end](const QOREdge_var edge) { return edge && IsAmong(QORListEndCorners({edge}), end); });
  });
}

QORListValQORBaseUnknown_var Designation::FindPieces(const QORBody_var& body) const {
  QORListValQORBaseUnknown_var alike;
  body->FindCells(cell.GetLabel(), alike);
  for (const std::string& piece : pieces) body->FindCells(piece, alike);
  return alike;
}

QORListValQORBaseUnknown_var Designation::FindParted(const QORBody_var& body) const {
  if (otherLabels.empty()) return {};
  QORListValQORBaseUnknown_var all = FindPieces(body);
  for (const std::string& label : otherLabels) body->FindCells(label, all);
  // Labels that are still merged find the same cell more than once.
  all.RemoveDuplicates();
  return all;
}

// The first cell must remain one that was found by name, as the others are compared with it.
Cells Designation::FindCells(const QORBody_var& body) const {
  QORListValQORBaseUnknown_var own;
  body->FindCells(cell.GetText(), own);
  for (const std::string& piece : pieces) body->FindCells(piece, own);
  Cells cells(own.begin(), own.end());
  if (cells.empty()) return FindAtCorners(body);
  for (const std::string& label : otherLabels) {
    QORListValQORBaseUnknown_var others;
    body->FindCells(label, others);
    if (others.Locate(cells[0])) continue;  // still merged
    for (const QORCell_var other : others)
      if (!LieTogether(cells[0], other)) return {};
  }
  const bool isLabel = cell.GetKey().empty();  // alone, so that all pieces have been found
  const QORListValQORBaseUnknown_var alike = isLabel ? own : FindPieces(body);
  if (flags & MfSelectingFeatureSupport) {
    TakePiecesBetween(ends, alike, cells);
    return cells;
  }
  // Equal labels aren't enough: a piece must also lie on the geometry of the first.
  for (const QORCell_var piece : alike)
    if (!own.Locate(piece) && LieTogether(cells[0], piece)) cells.push_back(piece);
  return cells;
}

}  // namespace part

/*
 * Puts the lines of a section's profile into one chain of cuts and finds for each the
 * transformation that turns its plane into the view's. QORListCuts picks a first line, lets
 * JoinNearest add the others at either end, and then unfolds outwards from the first. The other
 * functions start from a single line, find its section through the sketch, and read the finished
 * chain.
 */
#include "host/drawing/profile_lines.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "host/modeler/operators.h"

namespace {

// The unfolding is copied as it is, so a cut has to be reversed before its unfolding is set.
QORSectionCut Reversed(QORSectionCut cut) {
  std::swap(cut.from, cut.to);
  cut.isReversed = !cut.isReversed;
  return cut;
}

// How far the second line begins from the end of the first one. A cut may step aside there.
double GetGap(const QORSectionCut& first, const QORSectionCut& second) {
  // Cuts from (0, 0) to (10, 0) and from (10, 5) to (20, 5) have a gap of 0, not 5: between
  // parallel cuts of one direction only the distance along them counts.
  const QORMathVector joint = second.from - first.to, along = first.to - first.from, next = second.to - second.from;
  const bool stepsAside = along.IsParallel(next) && along * next > 0;
  return stepsAside ? std::abs(joint * along) / along.Norm() : joint.Norm();
}

// Takes the line out that goes on next to the others, and puts it at that end of them, in their direction.
void JoinNearest(std::vector<QORSectionCut>& cuts, std::vector<QORSectionCut>& lines) {
  double least = std::numeric_limits<double>::infinity();
  std::size_t nearest = 0;
  QORSectionCut next;
  bool isLast = true;
  for (std::size_t i = 0; i < lines.size(); ++i)
    for (const QORSectionCut& line : {lines[i], Reversed(lines[i])})
      for (const bool atEnd : {true, false}) {
        const double gap = atEnd ? GetGap(cuts.back(), line) : GetGap(line, cuts.front());
        // Of equal gaps the first one found stays: the earlier line, as drawn before reversed, and
        // the end of the chain before its start.
        if (gap >= least) continue;
        least = gap;
        nearest = i;
        next = line;
        isLast = atEnd;
      }
  cuts.insert(isLast ? cuts.end() : cuts.begin(), next);
  lines.erase(lines.begin() + nearest);
}

}  // namespace

std::vector<QORSectionCut> QORListCuts(const QORISection_var& section) {
  std::vector<QORSectionCut> cuts, lines;
  const QORISketch_var profile = section->GetProfile();
  if (!profile) return cuts;
  QORMathPlane plane;
  profile->GetAbsolutePlane(plane);
  for (const QORI2DLine_var line : QORFields(profile).GetObjects("_FtrList")) {
    if (!line) continue;
    double start[2], end[2];
    line->GetStartPoint(start);
    line->GetEndPoint(end);
    lines.push_back({line, plane.EvalPoint(start[0], start[1]), plane.EvalPoint(end[0], end[1])});
  }
  if (lines.empty()) return cuts;
  // The leftmost line along the view stays where it is. When none of several lies so, the leftmost is turned into the
  // view, too.
  QORMathDirection right, away;
  plane.GetDirections(right, away);
  const auto rank = [&](const QORSectionCut& line) {
    const double low = std::min((line.from - plane.GetOrigin()) * right, (line.to - plane.GetOrigin()) * right);
    return std::pair(!right.IsParallel(line.to - line.from), low);
  };
  // False sorts before true, so a line along the view that begins at 20 wins over a slanted one
  // that begins at -50.
  const auto first = std::ranges::min_element(lines, {}, rank);
  if ((first->to - first->from) * right < 0) *first = Reversed(*first);
  if (rank(*first).first && lines.size() > 1) {
    const double turn = (first->to - first->from).GetAngleTo(right, plane.GetNormal());
    first->unfolding = QORMathTransformation::Rotation({first->to, plane.GetNormal()}, turn);
  }
  // Kept by its line, because each cut that is joined at the front moves the first one to another
  // index.
  const QORBaseUnknown_var shown = first->line;
  cuts.push_back(*first);
  lines.erase(first);
  while (!lines.empty()) JoinNearest(cuts, lines);

  const auto turnInto = [&](const QORSectionCut& neighbour, QORSectionCut& cut, const QORMathPoint& joint) {
    const QORMathVector normal = plane.GetNormal();
    const double turn = (cut.to - cut.from).GetAngleTo(neighbour.to - neighbour.from, normal);
    // Turns the cut about the joint into its neighbour's direction and then takes it along with
    // the neighbour. The neighbour's unfolding must be final by then, hence the two loops that run
    // outwards from the first line.
    cut.unfolding = neighbour.unfolding * QORMathTransformation::Rotation({joint, normal}, turn);
  };
  const std::size_t start = std::ranges::find(cuts, shown, &QORSectionCut::line) - cuts.begin();
  for (std::size_t i = start + 1; i < cuts.size(); ++i) turnInto(cuts[i - 1], cuts[i], cuts[i].from);
  for (std::size_t i = start; i-- > 0;) turnInto(cuts[i + 1], cuts[i], cuts[i].to);
  return cuts;
}

std::vector<QORSectionCut> QORListCutsBeside(const QORISketchElement_var& line) {
  const QORISpecObject_var profile = line ? line->GetSketch() : QORISketch_var();
  const QORISection_var section = profile ? profile->GetFather() : QORISpecObject_var();
  return section ? QORListCuts(section) : std::vector<QORSectionCut>();
}

QOROpenEnds QORFindOpenEnds(const QORISketchElement_var& line) {
  const std::vector<QORSectionCut> cuts = QORListCutsBeside(line);
  const auto cut = std::ranges::find(cuts, QORBaseUnknown_var(line), &QORSectionCut::line);
  if (cut == cuts.end()) return {};
  const bool isFirst = cut == cuts.begin(), isLast = cut + 1 == cuts.end();
  // The start of a reversed line is the far end of its cut, so the two answers change places.
  return cut->isReversed ? QOROpenEnds{isLast, isFirst} : QOROpenEnds{isFirst, isLast};
}

std::vector<QORLikeCut> QORListLikeCuts(const QORISketchElement_var& line, const QORSurface_var& surface,
                                        const QORMathTransformation& place) {
  const std::vector<QORSectionCut> cuts = QORListCutsBeside(line);
  const auto own = std::ranges::find(cuts, QORBaseUnknown_var(line), &QORSectionCut::line);
  if (own == cuts.end()) return {};
  // Unfolded, they lie one behind the other.
  const QORMathPoint there = own->unfolding * own->from;
  const QORMathDirection along = own->unfolding * (own->to - own->from);
  std::vector<QORLikeCut> alike;
  for (const QORSectionCut& cut : cuts) {
    if (cut.line == own->line) continue;
    const QORMathVector between = there - cut.unfolding * cut.from;
    // Only the part across the cutting direction is left: with the view along x, a distance of
    // (30, 5) gives a shift of (0, 5).
    const QORMathTransformation behind({}, between - (between * along) * along);
    // From right to left: out of the part's axes into space, unfolded with the other cut, shifted
    // onto this one, folded back with it, and into the part's axes again.
    const QORMathTransformation way = place.Inverse() * own->unfolding.Inverse() * behind * cut.unfolding * place;
    QORMathTransformation2D ignored;
    if (IsSameSurface(surface, QORGeoTemporary::Create(surface, way), ignored)) alike.push_back({cut.line, way});
  }
  return alike;
}

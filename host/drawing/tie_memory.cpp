/*
 * Writes what a tie remembers into its fields as flat lists of reals, and reads it back. Lines,
 * arcs and other curves share the field "Sense": each record starts with two vectors, and the
 * length of the list, 6, 7 or 8, tells which kind it is. Reading one kind after another was kept
 * therefore gives none instead of wrong values. QORTurnAlong takes a remembered view and compares
 * it with the present one.
 */
#include "host/drawing/tie_memory.h"

#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/drawing/records.h"
#include "host/drawing/seen_shape.h"
#include "host/drawing/support.h"

namespace {

// Two vectors, and as many values as the kind of element has beside them. Empty: something else is kept there.
std::vector<double> Read(const QORFields& tie, std::size_t besideVectors) {
  // An arc has one value beside its vectors, so only a list of 7 is taken for one.
  const std::vector<double> kept = tie.GetReals("Sense");
  return kept.size() == 6 + besideVectors ? kept : std::vector<double>();
}

void Keep(const QORFields& tie, const QORMathVector& first, const QORMathVector& second,
          std::initializer_list<double> besideVectors) {
  std::vector<double> kept{first.x, first.y, first.z, second.x, second.y, second.z};
  kept.insert(kept.end(), besideVectors);
  tie.SetReals("Sense", kept);
}

}  // namespace

QORKnownLine QORKnownLine::Find(const QORBaseUnknown_var& line) {
  const std::optional<QORViewInPart> view = QORFindViewOfCurve(line);
  // The parameter doesn't matter, since the normal of a line is the same everywhere.
  const QORMathVector2D left = QORSupport(line).GetLeftNormal(0);
  // Carries the normal from the view into the axes of the part: (0, 1) becomes view->up. Without a
  // view it is the zero vector.
  return {QORFindSense(line), view ? left.x * view->right + left.y * view->up : QORMathVector()};
}
std::optional<QORKnownLine> QORKnownLine::Read(const QORFields& tie) {
  // The qualified name is needed, because the member Read hides the free function.
  const std::vector<double> kept = ::Read(tie, 0);
  if (kept.empty()) return {};
  return QORKnownLine{QORMathVector(&kept[0]), QORMathVector(&kept[3])};
}
void QORKnownLine::Keep(const QORFields& tie) const { ::Keep(tie, along, left, {}); }

std::optional<QORKnownArc> QORKnownArc::Read(const QORFields& tie) {
  const std::vector<double> kept = ::Read(tie, 1);
  if (kept.empty()) return {};
  return QORKnownArc{{QORMathVector(&kept[0]), QORMathVector(&kept[3])}, kept[6] != 0};
}
// The flag is stored as 1.0 or 0.0 among the reals, and Read takes anything but 0 as true.
void QORKnownArc::Keep(const QORFields& tie) const { ::Keep(tie, view.right, view.up, {1.0 * isBeside}); }

std::optional<QORKnownCurve> QORKnownCurve::Read(const QORFields& tie) {
  const std::vector<double> kept = ::Read(tie, 2);
  if (kept.empty()) return {};
  return QORKnownCurve{{QORMathVector(&kept[0]), QORMathVector(&kept[3])}, kept[6], kept[7]};
}
void QORKnownCurve::Keep(const QORFields& tie) const { ::Keep(tie, view.right, view.up, {low, high}); }

std::optional<QORMathVector2D> QORTurnAlong(const QORViewInPart& before, const QORBaseUnknown_var& curve,
                                            const QORMathVector2D& way) {
  const std::optional<QORViewInPart> now = QORFindViewOfCurve(curve);
  // The absolute value also accepts a curve that is now seen from behind. Normals 60 degrees apart
  // give 0.5 and so no answer.
  const bool isSeenSquarely = now && std::abs(before.GetNormal() * now->GetNormal()) >= 1 - GetDrwTolerance(DrwAngular);
  if (!isSeenSquarely) return {};
  // Asked only after the test above, so a full circle seen aslant gives none as well.
  if (IDMCircle2D_var(curve) && QORIsWhole(curve)) return way;
  // Goes by way of the axes of the part: (2, 0) becomes twice before.right, and the present view
  // then tells how that vector looks in it.
  return now->See(way.x * before.right + way.y * before.up);
}

std::optional<QORViewInPart> QORReadView(const QORFields& tie) {
  const std::vector<double> kept = tie.GetReals("ViewInPart");
  // A tie that was never placed has no such list, and any other length is treated the same way.
  if (kept.size() != 6) return {};
  return QORViewInPart{QORMathVector(&kept[0]), QORMathVector(&kept[3])};
}
void QORKeepView(const QORFields& tie, const QORViewInPart& view) {
  const auto& [right, up] = view;
  tie.SetReals("ViewInPart", {right.x, right.y, right.z, up.x, up.y, up.z});
}

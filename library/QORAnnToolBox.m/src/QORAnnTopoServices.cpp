/*
 * Merges pieces of one line, circle or ellipse into a single new object, and makes transformed
 * temporary copies of geometry. Each merger wants all pieces to be of its class, to lie on the
 * same carrier and to join without a gap; otherwise it returns null and MergeGeoObjects tries the
 * next. Lines are compared as stretches along the first one, arcs as turns that Unite puts
 * together. A merged object is allocated with new and belongs to the caller.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/modeler/factory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine.h"

namespace {

// The pieces as that class; none when one of them is of another.
template <class Class>
std::vector<const Class*> AllAs(const QORListPtrQORAnn3DGeoObject& pieces) {
  std::vector<const Class*> all;
  for (const QORAnn3DGeoObject* piece : pieces) {
    // One foreign piece empties the whole result, and the mergers read empty as "not my class",
    // just as for an empty list.
    if (!AnnIsExactly<Class>(piece)) return {};
    all.push_back(static_cast<const Class*>(piece));
  }
  return all;
}

// A part of a turn: where it starts, how far it runs, and the piece that starts it.
struct Turn {
  double start, sweep;
  std::size_t piece;
};

// The turn that all of them make together without a gap. A whole one starts where the first does.
std::optional<Turn> Unite(const std::vector<Turn>& turns, double tolerance) {
  // Every turn is tried as the start, since the union may run through the zero angle. Take 90
  // degrees from 0 and 90 from 270: counted from the first, the second begins at 270, beyond the
  // reach of 90. Counted from the second, the first begins at 90, which fits, so the result starts
  // at 270 and sweeps 180.
  for (const Turn& first : turns) {
    const auto offset = [&first](const Turn& turn) {
      // fmod keeps the sign of its first argument, so negative offsets are lifted by a full turn
      // before sorting.
      const double angle = std::fmod(turn.start - first.start, QOR2PI);
      return angle < 0 ? angle + QOR2PI : angle;
    };
    std::vector<Turn> others = turns;
    std::sort(others.begin(), others.end(), [&](const Turn& a, const Turn& b) { return offset(a) < offset(b); });
    double reach = first.sweep;
    const bool isWhole = std::all_of(others.begin(), others.end(), [&](const Turn& turn) {
      if (offset(turn) > reach + tolerance) return false;
      // A turn may end inside what is already covered, so the reach must not shrink.
      reach = std::max(reach, offset(turn) + turn.sweep);
      return true;
    });
    // Overlap can push the reach past a full turn: 200 degrees from 0 and 200 from 190 reach 390,
    // which is cut to 360.
    if (isWhole) return Turn{first.start, std::min(reach, QOR2PI), first.piece};
  }
  return std::nullopt;
}

bool AreSamePoints(const QORMathPoint& a, const QORMathPoint& b) {
  return a.DistanceTo(b) <= GetAnnTolerance(AnnLength);
}
bool AreSameLengths(double a, double b) { return std::abs(a - b) <= GetAnnTolerance(AnnLength); }
// Parallel alone is not enough: with opposite normals the angles would run the other way round.
bool AreSameNormals(const QORMathVector& a, const QORMathVector& b) { return a.IsParallel(b) && a * b > 0; }

}  // namespace

QORAnn3DGeoObject* QORAnnTopoServices::MergeGeoObjects(const QORListPtrQORAnn3DGeoObject& pieces,
                                                       const QORAnnConfiguration& configuration) {
  if (QORAnnLine* line = MergeLines(pieces)) return line;
  if (QORAnnCircle* circle = MergeCircles(pieces)) return circle;
  return MergeEllipses(pieces, configuration);
}

QORAnnLine* QORAnnTopoServices::MergeLines(const QORListPtrQORAnn3DGeoObject& pieces) {
  const auto lines = AllAs<QORAnnLine>(pieces);
  if (lines.empty()) return nullptr;
  // A single line is copied whole, whereas a merged one is built anew with a default
  // configuration.
  if (lines.size() == 1) return new QORAnnLine(*lines[0]);

  const QORMathPoint origin = lines[0]->GetStartPoint();
  const QORMathLine common(origin, lines[0]->GetDirection());
  struct Stretch {
    double low, high;
  };
  std::vector<Stretch> stretches;
  for (const QORAnnLine* line : lines) {
    const QORMathPoint ends[] = {line->GetStartPoint(), line->GetEndPoint()};
    for (const QORMathPoint& end : ends)
      if (common.DistanceTo(end) > GetAnnTolerance(AnnLength)) return nullptr;
    const QORMathDirection along = common.GetDirection();
    // Sorting the ends lets a line drawn backwards count the same: ends at 7 and 4 give low 4 and
    // high 7. The braces matter, as this overload returns values; the one with two arguments
    // returns references, which would dangle here.
    const auto [low, high] = std::minmax({(ends[0] - origin) * along, (ends[1] - origin) * along});
    stretches.push_back({low, high});
  }
  std::sort(stretches.begin(), stretches.end(), [](const Stretch& a, const Stretch& b) { return a.low < b.low; });
  Stretch whole = stretches[0];
  // Stretches 0 to 5 and 5 to 8 become 0 to 8; one that then starts at 9 leaves a gap of 1 and
  // ends the merge. The first stretch meets itself, which changes nothing.
  for (const Stretch& next : stretches) {
    if (next.low - whole.high >= GetAnnTolerance(AnnLength)) return nullptr;
    whole.high = std::max(whole.high, next.high);
  }
  return new QORAnnLine(common.EvalPoint(whole.low), common.EvalPoint(whole.high), QORAnnConfiguration());
}

QORAnnCircle* QORAnnTopoServices::MergeCircles(const QORListPtrQORAnn3DGeoObject& pieces) {
  const auto circles = AllAs<QORAnnCircle>(pieces);
  if (circles.empty()) return nullptr;
  const auto normalOf = [](const QORAnnCircle& circle) {
    return Cross(circle.GetFirstDirection(), circle.GetSecondDirection());
  };
  const QORAnnCircle& first = *circles[0];
  std::vector<Turn> turns;
  for (const QORAnnCircle* circle : circles) {
    if (!AreSamePoints(circle->GetCenter(), first.GetCenter()) ||
        !AreSameLengths(circle->GetRadius(), first.GetRadius()) || !AreSameNormals(normalOf(*circle), normalOf(first)))
      return nullptr;
    // Angles are measured from the first circle's radius vector about its normal, so the first
    // piece starts at 0.
    const double start = first.GetRadiusVector().GetAngleTo(circle->GetRadiusVector(), normalOf(first));
    // The size before the insertion is the index of this piece, which Unite passes back as the
    // piece to copy.
    turns.push_back({start, circle->GetAngle(), turns.size()});
  }
  const std::optional<Turn> whole = Unite(turns, GetAnnTolerance(AnnAngular));
  if (!whole) return nullptr;
  auto* merged = new QORAnnCircle(*circles[whole->piece]);
  // The copied piece already begins where the union does, so only its angle has to grow.
  merged->SetAngle(whole->sweep);
  return merged;
}

QORAnnEllipse* QORAnnTopoServices::MergeEllipses(const QORListPtrQORAnn3DGeoObject& pieces,
                                                 const QORAnnConfiguration& configuration) {
  const auto ellipses = AllAs<QORAnnEllipse>(pieces);
  if (ellipses.empty()) return nullptr;
  struct Shape {
    explicit Shape(const QORAnnEllipse& ellipse) {
      ellipse.GetSupportPlane(plane);
      ellipse.GetMajorAxis(axis);
      ellipse.GetMajorRadius(&major);
      ellipse.GetMinorRadius(&minor);
      ellipse.GetStartAngle(&start);
      ellipse.GetEndAngle(&end);
    }
    QORMathPlane plane;
    QORMathVector axis;
    double major, minor, start, end;
  };
  const Shape first(*ellipses[0]);
  std::vector<Turn> turns;
  for (const QORAnnEllipse* ellipse : ellipses) {
    const Shape shape(*ellipse);
    if (!AreSamePoints(shape.plane.GetOrigin(), first.plane.GetOrigin()) || !AreSameLengths(shape.major, first.major) ||
        !AreSameLengths(shape.minor, first.minor) ||
        !AreSameNormals(shape.plane.GetNormal(), first.plane.GetNormal()) || !first.axis.IsParallel(shape.axis))
      return nullptr;
    // An ellipse maps onto itself after half a turn, so pieces with opposite major axes can still
    // match. Their angles count from the other end of the axis, hence the added half turn.
    const double turned = first.axis * shape.axis < 0 ? QORPI : 0;
    turns.push_back({shape.start + turned, shape.end - shape.start, turns.size()});
  }
  const std::optional<Turn> whole =
      Unite(turns, configuration.IsEffective(SinceCoarseTurns) ? 1e-5 : GetAnnTolerance(AnnAngular));
  if (!whole) return nullptr;
  auto* merged = new QORAnnEllipse(*ellipses[whole->piece]);
  // Counted from the piece's own start, not from whole->start, which may contain the half turn
  // added above. A piece that starts at 0 with a union of 90 degrees must end at 90, even if its
  // turn was entered at 180.
  merged->SetEndAngle(Shape(*merged).start + whole->sweep);
  return merged;
}

HRESULT QORAnnTopoServices::GetTransformedGeometry(const QORGeometry_var& geometry,
                                                   const QORMathTransformation& transformation,
                                                   QORGeometry_var& result) {
  const QORGeometry_var moved = geometry ? QORGeoTemporary::Create(geometry, transformation) : QORGeometry_var();
  // Null geometry and a failed copy both end here, with result untouched.
  if (!moved) return E_FAIL;
  result = moved;
  return S_OK;
}

/*
 * Turns the bodies of the products that a view shows into 2D lines in the plane of the view, each
 * with a note of the body, profile element or feature it comes from. QORListShownBodies gathers
 * the bodies, and QORMakeViewLines projects them or, with a section, cuts them, then drops what a
 * detail or breaks leave out. The remaining functions go the other way and find which shown
 * product a part or cell belongs to, or where a place ends up once the breaks have shifted it.
 */
#include "host/drawing/view_lines.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <tuple>
#include <utility>

#include "host/drawing/elements_2d.h"
#include "host/drawing/profile_lines.h"
#include "host/drawing/view_data.h"
#include "host/features/fields.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "host/part/product_links.h"

// -------------------------------------------------------------------------------------------------------------- Bodies

namespace {

// A tool that has features but no body makes the whole list fail, because the view would lack its
// shape. One with neither is just empty and is passed over. Bodies found before the failure stay
// in the vector.
bool ListOwnBodies(const QORIProduct_var& product, std::vector<QORShownBody>& bodies) {
  const QORBaseUnknown_var part = product->GetRepresentation();
  for (const QORBaseUnknown_var& tool : QORFields(part).GetObjects("Tools")) {
    const QORIGeometricalElement_var element = tool;
    const QORBody_var body = element ? element->GetBody() : nullptr;
    if (!body && !QORFields(tool).GetObjects("Features").empty()) return false;
    if (body) bodies.push_back({product, QORPositionOf(product), body});
  }
  return true;
}

// Of the product and its instances.
bool ListBodies(const QORIProduct_var& product, std::vector<QORShownBody>& bodies) {
  // Goes depth first, the product's own bodies before those of its instances, and stops at the
  // first failure anywhere below.
  if (!ListOwnBodies(product, bodies)) return false;
  for (const QORIProduct_var instance : QORFields(product).GetObjects("Instances"))
    if (instance && !ListBodies(instance, bodies)) return false;
  return true;
}

}  // namespace

// Appends to what the vector holds. After false it may contain a part of the bodies, so go by the
// result and not by whether it is empty.
bool QORListShownBodies(const QORIDftGenData_var& generation, std::vector<QORShownBody>& bodies) {
  for (const QORIProduct_var product : QORFields(generation).GetObjects("Products"))
    if (product && !ListBodies(product, bodies)) return false;
  return true;
}

QORIBRepAccess_var QORFindShownCell(const QORIDftGenData_var& generation, const QORCell_var& cell,
                                    const QORIProduct_var& product) {
  const std::vector<QORBaseUnknown_var> shown = QORFields(generation).GetObjects("Products");
  // Climbs until it meets a product that the view lists. When it runs out of fathers instead, root
  // is null, the product isn't shown, and no body is searched.
  QORIProduct_var root = product;
  while (root && std::ranges::find(shown, QORBaseUnknown_var(root)) == shown.end()) root = root->GetFather();
  std::vector<QORShownBody> bodies;
  // Takes the product's own bodies without those of its instances, since the cell is asked for in
  // this very product. The first body in which it can be decoded decides.
  if (root) ListOwnBodies(product, bodies);
  for (const QORShownBody& each : bodies)
    if (const QORIBRepAccess_var access = QORBRepDecodeCellInBody(cell, each.body)) return access;
  return nullptr;
}

bool QORIsBelowSource(const QORIView_var& view, const QORIProduct_var& product) {
  const QORIDftGenRequest_var sources = view ? view->GetGenerationData() : QORIDftGenData_var();
  // A null product or missing sources end the loop before its first turn, which gives false.
  for (int i = 0; product && sources && i < sources->GetCount(); ++i)
    if (product->GetOccurrence(sources->GetElement(i))) return true;
  return false;
}

namespace {

// Goes on below a match too, and adds each instance of the part separately: a part used three
// times in the shown assembly is listed three times.
void ListShowing(const QORIProduct_var& part, const std::vector<QORBaseUnknown_var>& products,
                 std::vector<QORIProduct_var>& showing) {
  for (const QORIProduct_var product : products) {
    if (!product) continue;
    if (product->GetReferenceProduct() == part) showing.push_back(product);
    ListShowing(part, QORFields(product).GetObjects("Instances"), showing);
  }
}

}  // namespace

// A product that already stands below a source of the view is its own answer. Otherwise the shown
// tree is searched for what has the same reference product, and QORKeepComponent has the last word
// on the result. Without a part nothing is searched.
std::vector<QORIProduct_var> QORListProductsShowing(const QORIView_var& view, const QORIProduct_var& part) {
  const QORIDftGenView_var shown = view;
  const QORIDftGenData_var generation = shown ? shown->GetGenerationData() : QORIDftGenData_var();
  const QORIProduct_var wanted = part ? part->GetReferenceProduct() : QORIProduct_var();
  if (wanted && QORIsBelowSource(view, part)) return {part};  // of hundreds that an assembly may have
  std::vector<QORIProduct_var> showing;
  if (generation && wanted) ListShowing(wanted, QORFields(generation).GetObjects("Products"), showing);
  return QORKeepComponent(part, std::move(showing));
}

// -------------------------------------------------------------------------------------------------------------- Pieces

std::optional<QORMathPoint> QORFindMiddle(const QORPLine_var& line, const QORMathPlane& plane) {
  if (!line) return {};
  const QORMathPoint2D middle = QORGetMiddle(line);
  return plane.EvalPoint(middle.x, middle.y);
}

// Both middles must have a value. Two at the same place don't lie before each other in either
// direction, since no component exceeds a length of 0.
bool QORLiesBefore(const std::optional<QORMathPoint>& middle, const std::optional<QORMathPoint>& other) {
  constexpr double square = 1e-3;  // radians: a part that was turned by a rounded angle lies as it would without that
  const QORMathVector way = *other - *middle;
  // The first component that counts decides. With a way of (0.0005, 2, 0) x stays below 0.002, a
  // thousandth of the length, so y decides and the result is true; with (0.0005, -2, 0) it is
  // false.
  for (const double each : {way.x, way.y, way.z})
    if (std::abs(each) > square * way.Norm()) return each > 0;
  return false;
}

namespace {

// Before a detail leaves some of them out.
void NumberPieces(const QORMathPlane& plane, std::vector<QORViewLine>& lines) {
  using Origin = std::tuple<const QORCell*, const QORShownBody*, int>;
  // Groups lines by the cell they begin with, the body and the side. The map points into lines,
  // which must not grow or be reordered meanwhile.
  std::map<Origin, std::vector<QORViewLine*>> origins;
  for (QORViewLine& line : lines) {
    const QORCell_var cell = QORGetFirstPiece(line.shown.cell);
    // Lines without a cell, or whose curve isn't a QORPLine, get no number. The second test also
    // makes sure that QORFindMiddle has a value for each line that is sorted below.
    if (cell && QORPLine_var(line.shown.curve)) origins[{cell, line.source, line.shown.side}].push_back(&line);
  }
  for (auto& [origin, pieces] : origins) {
    if (pieces.size() < 2) continue;
    // Stable, so pieces whose middles coincide stay in the order in which they were projected.
    std::ranges::stable_sort(pieces, QORLiesBefore,
                             [&](const QORViewLine* each) { return QORFindMiddle(each->shown.curve, plane); });
    const int count = static_cast<int>(pieces.size());
    // Counts from 1: three pieces become {1, 3}, {2, 3} and {3, 3}. A line in one piece was
    // skipped above and keeps what it had.
    for (int i = 0; i < count; ++i) pieces[i]->shown.piece = {i + 1, count};
  }
}

}  // namespace

// -------------------------------------------------------------------------------------------------------------- Bounds

namespace {

struct Breaks {
  QORMathVector2D direction = {};
  std::vector<QORStrip> strips = {};
};

Breaks ReadBreaks(const QORIDrwBreakView_var& view) {
  Breaks result;
  // Returns a fresh value and not result, so that nothing a failed call has left in the direction
  // gets out.
  if (!view || FAILED(view->GetBreakDirection(result.direction))) return {};
  QORListValQORBaseUnknown_var breaks;
  view->ListBreaks(result.direction, breaks);
  // How far along the direction a line lies. As it runs across the direction, its start is enough:
  // with direction (1,0) a line from (30,5) to (30,80) lies at 30. GetStartPoint fills two
  // doubles, x and the y behind it.
  const auto placeOf = [&](const QORI2DCurve_var& line) {
    QORMathPoint2D start;
    line->GetStartPoint(&start.x);
    return (start - QORMathPoint2D()) * result.direction;
  };
  for (const QORIDrwBrokenLines_var each : breaks) {
    QORListValQORBaseUnknown_var first, second;
    QORStrip strip;
    // A break that can't give its lines or shifts is left out, and the others still count.
    if (!each || FAILED(each->GetLines(first, second)) || FAILED(each->GetShifts(strip.before, strip.after))) continue;
    // These lists count from 1, so this is the first line of each side; each side must have one.
    strip.from = placeOf(first[1]);
    strip.to = placeOf(second[1]);
    result.strips.push_back(strip);
  }
  return result;
}

// What a detail and breaks leave of a view.
class Bounds {
 public:
  explicit Bounds(const QORIDftGenData_var& generation) : breaks_(ReadBreaks(generation->GetBreak())) {
    if (const QORIDetail_var detail = generation->GetDetail()) ReadProfile(detail);
  }
  // A radius of 0 stands for no circle, and an empty box for no lines in the profile.
  bool KeepAll() const { return !radius_ && box_.IsEmpty() && breaks_.strips.empty(); }
  bool MayPart() const { return !breaks_.strips.empty(); }  // else no more than one piece is left of a straight line
  // A circle goes before the box. The detail comes before the breaks because its profile is
  // compared with the lines where they were projected, not where the breaks shift them to.
  void Restrict(QORProjectedLines& lines) const {
    if (radius_)
      QORKeepInCircle(centre_, radius_, lines);
    else if (!box_.IsEmpty())
      QORKeepInBox(box_, lines);
    QORTakeOut(breaks_.direction, breaks_.strips, lines);
  }

 private:
  // A circle, or else the box around the lines.
  void ReadProfile(const QORIDetail_var& detail) {
    QORListValQORBaseUnknown_var profile;
    detail->GetProfile(profile);
    for (const QORBaseUnknown_var& element : profile) {
      // The first circle is taken and later ones are ignored. Lines still widen the box beside it,
      // but Restrict doesn't look at the box once there is a radius.
      if (const QORI2DCircle_var circle = element; circle && !radius_) {
        circle->GetCenter(&centre_.x);
        radius_ = circle->GetRadius();
      }
      if (const QORI2DLine_var line = element) {
        QORMathPoint2D start, end;
        line->GetStartPoint(&start.x);
        line->GetEndPoint(&end.x);
        box_.AddInside({start, end});
      }
    }
    KeepBorder(QORFields(detail));
  }

  // A view whose profile is gone goes on to show what lay inside it.
  void KeepBorder(const QORFields& detail) {
    // The number of values tells the shape when it is read back: a circle around (20,30) with
    // radius 5 is kept as 20, 30, 5, a box from (0,0) to (40,25) as 0, 0, 40, 25. Any other count
    // leaves the view unrestricted. Note that making a Bounds thus writes to the detail.
    if (radius_) return (void)detail.SetReals("Border", {centre_.x, centre_.y, radius_});
    const QORMathPoint2D low = box_.GetLow(), high = box_.GetHigh();
    if (!box_.IsEmpty()) return (void)detail.SetReals("Border", {low.x, low.y, high.x, high.y});
    const std::vector<double> border = detail.GetReals("Border");
    if (border.size() == 3) {
      centre_ = {border[0], border[1]};
      radius_ = border[2];
    } else if (border.size() == 4) {
      box_ = {{border[0], border[1]}, {border[2], border[3]}};
    }
  }

  QORMathPoint2D centre_;
  double radius_ = 0;
  QORMathBox2D box_;
  const Breaks breaks_;
};

}  // namespace

// The shifted place, or no value where QORFindShift gives none. With a shift of (-20,0) the place
// (50,10) goes to (30,10).
std::optional<QORMathPoint2D> QORPassBreaks(const QORIDftGenData_var& generation, const QORMathPoint2D& place) {
  const Breaks breaks = ReadBreaks(generation ? generation->GetBreak() : nullptr);
  const std::optional<QORMathVector2D> shift = QORFindShift(breaks.direction, breaks.strips, place);
  return shift ? std::optional(place + *shift) : std::nullopt;
}

// --------------------------------------------------------------------------------------------------------------- Lines

namespace {

void AddCuts(const QORISection_var& section, const QORShownBody& shown, const QORMathPlane& plane, QORBodyCuts& known,
             std::vector<QORViewLine>& lines) {
  const std::vector<QORSectionCut> segments = QORListCuts(section);
  // The body then adds no lines at all, as a view with a section doesn't project it either.
  if (segments.empty()) return;
  QORMathPlane profile;
  section->GetProfile()->GetAbsolutePlane(profile);
  for (std::size_t i = 0; i < segments.size(); ++i) {
    const auto& [line, from, to, unfolding, isReversed] = segments[i];
    // From a point of the profile in space to the view: first unfolded with its segment, then
    // projected.
    const auto see = [&](const QORMathPoint& point) {
      QORMathPoint2D at;
      plane.Project(unfolding * point, at.x, at.y);
      return at;
    };
    const QORMathVector2D along = QORMathDirection2D(see(to) - see(from));  // the same for all
    // Contains the segment and the normal of the profile, so it stands upright on the profile's
    // plane. It is taken into the coordinates of the body, where the cutting is done; unfolding *
    // position then leads from there to the view.
    const QORMathPlane cut = shown.position.Inverse() * QORMathPlane(from, to - from, profile.GetNormal());
    QORProjectedLines cuts = known.Show(shown.body, cut, unfolding * shown.position, plane);
    // The first and the last segment cut everything on their side; between them each ends at its joints.
    constexpr double open = std::numeric_limits<double>::infinity();
    // With joints seen at 40 and 70, three segments keep what lies below 40, from 40 to 70, and
    // above 70. A single segment is open on both sides and needs no trimming.
    const double low = i == 0 ? -open : (see(from) - QORMathPoint2D()) * along;
    const double high = i + 1 == segments.size() ? open : (see(to) - QORMathPoint2D()) * along;
    if (segments.size() > 1) QORKeepBetween(along, low, high, cuts);
    for (QORProjectedLine& each : cuts) lines.push_back({std::move(each), &shown, line, {}, {}});
  }
}

void AddCurvesOfFeatures(const QORShownBody& shown, const QORMathPlane& plane, std::vector<QORViewLine>& lines) {
  const QORBaseUnknown_var tool = shown.body->GetOwner();
  for (const QORIDrwTmpGeomOnFeat_var feature : QORFields(tool).GetObjects("Features")) {
    QORListValQORUnicodeString names;
    if (feature) feature->ListNames(names);
    for (const QORUnicodeString& name : names) {
      QORBaseUnknown_var curve;
      // A feature may name a curve that it can't give for this body; the other names are still
      // tried.
      if (FAILED(feature->GetGeometry(name, shown.body->GetFactory(), curve))) continue;
      for (QORProjectedLine& line : QORProjectCurve(curve, shown.position.Inverse() * plane))
        lines.push_back({std::move(line), &shown, {}, feature, name});
      // The curve was made in the factory of the body just to be projected. It has to go after
      // that, or each making of the lines would leave another one there.
      shown.body->GetFactory()->Remove(curve);
    }
  }
}

}  // namespace

std::vector<QORViewLine> QORMakeViewLines(const QORIDftGenData_var& generation, const std::vector<QORShownBody>& bodies,
                                          QORBodyCuts& cuts) {
  QORMathPlane plane;
  generation->GetPlane(plane);
  const QORISection_var section = generation->GetSection();
  std::vector<QORViewLine> lines;
  // By reference, because each line keeps the address of its body: the caller's vector must
  // outlive the lines and must not be resized while they are in use.
  for (const QORShownBody& shown : bodies) {
    // A section replaces the projection altogether, so neither the outlines of the body nor the
    // curves of its features are added.
    if (section) {
      AddCuts(section, shown, plane, cuts, lines);
      continue;
    }
    for (QORProjectedLine& line : QORProjectBody(shown.body, shown.position.Inverse() * plane))
      lines.push_back({std::move(line), &shown, {}, {}, {}});
    AddCurvesOfFeatures(shown, plane, lines);
  }

  // Only after the loop, when all bodies have asked for their cuts; earlier, cuts that a later
  // body needs would count as unused.
  cuts.DropUnused();

  const Bounds bounds(generation);
  if (bounds.KeepAll()) return lines;
  // Breaks can part one line into several, which would then share a number, so with them nothing
  // is numbered. It has to happen before the restriction, as the count is that of all pieces.
  if (!bounds.MayPart()) NumberPieces(plane, lines);
  std::vector<QORViewLine> kept;
  for (const QORViewLine& line : lines) {
    // Works on a copy that may come back empty, with one piece or with several. Each piece left
    // takes over the source, profile element, feature and name of its line and differs in shown
    // alone.
    QORProjectedLines pieces{line.shown};
    bounds.Restrict(pieces);
    for (QORProjectedLine& piece : pieces) {
      kept.push_back(line);
      kept.back().shown = std::move(piece);
    }
  }
  return kept;
}

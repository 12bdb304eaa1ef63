/*
 * Projects bodies, cells and curves onto a plane, as flat lines and points that name the cell and
 * the side they come from. The Add helpers collect edges, silhouettes, traces and vertices, while
 * a Scratch holds what the operators make on the way. QORBodyCuts also remembers the curves in
 * which a plane cuts a body, and projects them anew at each call. Afterwards such lists can be
 * trimmed in place: the functions that keep or take out a region pass its borders and a test to
 * Restrict, which splits, drops and shifts the lines.
 */
#include "host/drawing/project.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <unordered_map>
#include <unordered_set>

#include "host/drawing/curve_operations.h"
#include "host/drawing/records.h"
#include "host/modeler/operators.h"
#include "host/runtime/digest.h"

namespace {

const double near = GetDrwTolerance(DrwLength);

// Results of operators, which last as long as their handles.
class Scratch {
 public:
  Scratch() = default;
  // A copy would remove the same results from the container a second time.
  Scratch(const Scratch&) = delete;
  ~Scratch() {
    for (const QORBaseUnknown_var& each : made_) GetContainer()->Remove(each);
  }
  static const QORGeoFactory_var& GetContainer() {
    // Made at the first call and shared by every Scratch. The handle is never deleted, so the
    // container is still there when static objects are destroyed.
    static const QORGeoFactory_var& container = *new QORGeoFactory_var(QORCreatePXMContainer(near));
    return container;
  }
  // Null passes through, so the result of an operator that found nothing can be handed in
  // unchecked.
  QORBody_var Add(const QORBody_var& made) {
    if (made) made_.emplace_back(made);
    return made;
  }
  QORListValQORBaseUnknown_var Project(const QORCurve_var& curve, const QORMathPlane& plane) {
    QORListValQORBaseUnknown_var seen;
    QORCreateProjection(GetContainer(), curve, plane, seen);
    for (QORBaseUnknown_var& each : seen) {
      made_.push_back(each);
      // Where surfaces cross, the modeler keeps a spline, though the view may show an arc of it.
      const QORPCurve_var flat = each;
      const QORCurve_var simple =
          QORCreateCurveToCanonic(GetContainer(), flat, flat->GetLimits(), QORGetDefaultTolerance().length);
      // Without a simpler form the projected curve stays in the list. With one, the list entry is
      // replaced, and both curves are in made_ to be removed from the container.
      if (!simple) continue;
      made_.emplace_back(simple);
      each = simple;
    }
    return seen;
  }
  // Wraps a single face in a body of its own, as the operators here take bodies. Whatever they
  // find can then be ascribed to that face.
  QORBody_var MakeShell(const QORFace_var& face) {
    const QORBody_var shell = Add(GetContainer()->CreateBody());
    shell->CreateDomain(2)->AddCell(face);  // without the names that a copy would take along
    return shell;
  }

 private:
  std::vector<QORBaseUnknown_var> made_;
};

QORMathPoint2D Seen(const QORMathPlane& plane, const QORMathPoint& point) {
  QORMathPoint2D seen;
  plane.Project(point, seen.x, seen.y);
  return seen;
}

// The line from start to end, or the point when it is seen end-on.
void AddStraight(QORProjectedLine line, const QORMathPoint2D& start, const QORMathPoint2D& end,
                 QORProjectedLines& lines) {
  // A line without a curve counts as a point from here on: Restrict looks at nothing else to tell
  // the two apart.
  if (start.DistanceTo(end) < near)
    line.point = start;
  else
    line.curve = QORLooseCurves::Line(start, end);
  lines.push_back(std::move(line));
}

void AddCurve(Scratch& scratch, const QORCurve_var& curve, const QORMathPlane& plane, const QORProjectedLine& line,
              QORProjectedLines& lines) {
  // The projection of a straight line follows from its two ends, so no operator has to run for it.
  if (QORLine_var(curve)) {
    const QORCrvLimits limits = curve->GetLimits();
    return AddStraight(line, Seen(plane, curve->EvalPoint(limits.GetLow())),
                       Seen(plane, curve->EvalPoint(limits.GetHigh())), lines);
  }
  // One curve may give several pieces or none. Each piece takes the cell, side and smoothness of
  // the line that was passed in.
  for (const QORPCurve_var each : scratch.Project(curve, plane)) {
    lines.push_back(line);
    lines.back().curve = each;
  }
}

// --------------------------------------------------------------------------------------------------------- Silhouettes

// On a torus, whether a curve is the inner or the outer one, or runs at one of its ends, as where a half-round bead
// meets its shoulder. 1 on other surfaces.
int FindRing(const QORTorus_var& torus, double fromAxis, double alongAxis) {
  if (!torus) return 1;
  // With a major radius of 20 and a tube of 5, a curve 25 from the axis is on ring 2 and one at 15
  // on ring 1. At 20 it is on ring 3 when it lies above the centre along the axis, and on ring 4
  // otherwise.
  const double beyondMiddle = fromAxis - torus->GetMajorRadius();
  if (std::abs(beyondMiddle) > near) return beyondMiddle > 0 ? 2 : 1;
  return alongAxis > 0 ? 3 : 4;
}

// On which side of the surface's axis a curve runs for somebody who looks along the direction, and on which ring.
int FindSide(const QORSurface_var& surface, const QORMathPoint& middle, const QORMathDirection& view) {
  const std::optional<QORMathAxis> axis = QORFindAxis(surface);
  if (!axis) return 1;  // a flat face is cut in one line, wherever it lies
  const QORMathVector along = axis->GetThirdDirection(), there = middle - axis->GetOrigin();
  // What is left is the way straight out from the axis to the curve.
  const QORMathVector out = there - along * (there * along);
  const int ring = FindRing(surface, out.Norm(), there * along);
  // With the axis along z and the view along y, the cross product points to -x: a curve at x = 5
  // gets the negative ring and one at x = -5 the positive one. Seen along the axis the product is
  // zero, so the sides fall together and only the ring tells curves apart.
  return Cross(along, view) * out < -near ? -ring : ring;
}

// Of a cone that the edge lies on.
bool IsTip(const QORVertex_var& vertex, const QOREdge_var& edge) {
  QORListValQORBaseUnknown_var faces;
  edge->ListBoundedCells(nullptr, faces);
  // A cone meets its own axis only in its tip, so the distance of the vertex from the axis is test
  // enough.
  return vertex && std::any_of(faces.begin(), faces.end(), [&](const QORFace_var& face) {
           const QORCone_var cone = face ? face->GetSurface() : nullptr;
           return cone && QORMathLine(cone->GetAxis().GetOrigin(), cone->GetAxis().GetThirdDirection())
                                  .DistanceTo(vertex->GetPoint()->GetPoint()) < near;
         });
}

// The same two faces lie along both edges that end there: it is one edge, cut where a round face happens to start.
bool GoesOn(const QORVertex_var& vertex, const std::vector<QOREdge_var>& ending) {
  // Where three edges meet, or one ends alone, there is a real corner. The tip of a cone stays a
  // corner even between two edges.
  if (ending.size() != 2 || IsTip(vertex, ending[0])) return false;
  QORListValQORBaseUnknown_var faces, others;
  ending[0]->ListBoundedCells(nullptr, faces);
  ending[1]->ListBoundedCells(nullptr, others);
  // The kernel may leave a face on each side of that place.
  const auto isOnSameSurface = [](const QORFace_var& face, const QORFace_var& other) {
    QORMathTransformation2D map;
    return face == other || IsSameSurface(face->GetSurface(), other->GetSurface(), map);
  };
  // The faces may be listed in another order at the second edge, hence the permutation. An edge
  // with a single face, as on the rim of an open shell, never goes on.
  return faces.Size() == 2 &&
         std::is_permutation(faces.begin(), faces.end(), others.begin(), others.end(), isOnSameSurface);
}

// A curve that an operator found on a face.
struct CurveOnFace {
  QORCurve_var curve;
  int side;
};

std::vector<CurveOnFace> ListCurves(const QORBody_var& found, const QORFace_var& face, const QORMathDirection& view) {
  std::vector<CurveOnFace> curves;
  // Null is what an operator returns here when the face has no such curve.
  if (!found) return curves;
  for (const QOREdge_var edge : found->ListEdges()) {
    const QORCurve_var curve = edge->GetTrimmedCurve();
    const QORCrvLimits limits = curve->GetLimits();
    // The middle speaks for the whole curve, as its ends may lie where two sides meet.
    const QORMathPoint middle = curve->EvalPoint((limits.GetLow().GetParam() + limits.GetHigh().GetParam()) / 2);
    curves.push_back({curve, FindSide(face->GetSurface(), middle, view)});
  }
  return curves;
}

void AddCurveOf(const QORFace_var& face, const CurveOnFace& found, const QORMathPlane& plane, Scratch& scratch,
                QORProjectedLines& lines) {
  QORProjectedLine line;
  line.cell = face;
  line.side = found.side;
  AddCurve(scratch, found.curve, plane, line, lines);
}

void AddEdge(const QOREdge_var& edge, int smoothness, const QORMathPlane& plane, Scratch& scratch,
             QORProjectedLines& lines) {
  QORProjectedLine line;
  line.cell = edge;
  // Seams are left out by QORProjectBody and AddBorders before they come here, but QORProjectCell
  // shows an edge that was asked for, whatever its smoothness.
  line.isSmooth = smoothness == 1;
  AddCurve(scratch, edge->GetTrimmedCurve(), plane, line, lines);
}

// The kernel leaves scraps along the sight where an outline runs over the vertex of a face. The start and the middle of
// a circle may lie behind each other, too, but no third place does.
bool IsSeenEndOn(const QORCurve_var& curve, const QORMathPlane& plane) {
  const double low = curve->GetLimits().GetLow().GetParam(), high = curve->GetLimits().GetHigh().GetParam();
  const QORMathPoint2D start = Seen(plane, curve->EvalPoint(low));
  // A circle of radius 10 that is seen edge-on may have its start, middle and end on one point,
  // but a quarter of the way round it is 10 away.
  return std::ranges::all_of(std::array{0.25, 0.5, 1.0}, [&](double share) {
    return start.DistanceTo(Seen(plane, curve->EvalPoint(low + share * (high - low)))) < GetDrwTolerance(DrwLength);
  });
}

void AddSilhouette(const QORFace_var& face, const QORMathPlane& plane, Scratch& scratch, QORProjectedLines& lines) {
  // A plane bends nowhere out of sight, so it has no outline of this kind; its edges or AddTrace
  // show it.
  if (QORPlane_var(face->GetSurface())) return;
  const QORBody_var silhouette =
      QORCreateTopReflectLine(Scratch::GetContainer(), scratch.MakeShell(face), plane.GetNormal());
  for (const CurveOnFace& each : ListCurves(scratch.Add(silhouette), face, plane.GetNormal()))
    if (!IsSeenEndOn(each.curve, plane)) AddCurveOf(face, each, plane, scratch, lines);
}

// A number that lasts as long as the edge has its name.
int GetNumber(const QOREdge_var& edge) {
  // The label is digested, instead of counting the edges, so that the number doesn't depend on the
  // order in which the face lists them.
  const std::string name = edge->GetLabel();
  QORDigest digest;
  digest.Add(name.data(), name.size());
  return static_cast<int>(digest.Get());
}

void AddBorders(const QORFace_var& face, const QORMathPlane& plane, Scratch& scratch, QORProjectedLines& lines) {
  for (const QOREdge_var edge : face->ListEdges()) {
    if (edge->GetSmoothness() == QOREdge::Seam) continue;
    const std::size_t before = lines.size();
    AddEdge(edge, edge->GetSmoothness(), plane, scratch, lines);
    // An edge may have added several lines or none, so the number goes to all that are new since
    // before.
    for (std::size_t i = before; i < lines.size(); ++i) lines[i].side = GetNumber(edge);
  }
}

// A flat face that is seen edge-on.
void AddTrace(const QORFace_var& face, const QORMathPlane& plane, Scratch& scratch, QORProjectedLines& lines) {
  const QORPlane_var surface = face->GetSurface();
  if (!surface) return;
  const QORMathDirection normal = surface->GetPlane().GetNormal();
  // The face is edge-on when its normal is square to the sight, so that the product of the two
  // directions is nearly 0.
  if (std::abs(normal * plane.GetNormal()) > GetDrwTolerance(DrwAngular)) return;
  const QORMathPoint origin = surface->GetPlane().GetOrigin();
  // This direction lies in the face as well as in the plane of the view, so the trace appears in
  // its true length. Limits of -3 and 7 from the origin give a line of length 10.
  const QORMathDirection along = Cross(normal, plane.GetNormal());
  double from, to;
  if (!QORCreateDirBodyExtremum(scratch.MakeShell(face), along, origin, from, to)) return;
  QORProjectedLine line;
  line.cell = face;
  AddStraight(line, Seen(plane, origin + from * along), Seen(plane, origin + to * along), lines);
}

void AddVertex(const QORVertex_var& vertex, const QORMathPlane& plane, QORProjectedLines& lines) {
  QORProjectedLine line;
  line.cell = vertex;
  line.point = Seen(plane, vertex->GetPoint()->GetPoint());
  lines.push_back(std::move(line));
}

}  // namespace

// -------------------------------------------------------------------------------------------------------------- Bodies

QORProjectedLines QORProjectBody(const QORBody_var& body, const QORMathPlane& plane) {
  QORProjectedLines lines;
  if (!body) return lines;
  Scratch scratch;
  // Where a closed edge or a seam happens to start is no corner; the tip of a cone is one.
  std::unordered_set<const QORVertex*> corners;
  // The edges that end at each corner, seams left out; GoesOn needs them to tell a real corner
  // from a cut in one edge.
  std::unordered_map<const QORVertex*, std::vector<QOREdge_var>> ending;
  for (const QOREdge_var edge : body->ListEdges()) {
    const int smoothness = edge->GetSmoothness();
    const bool isSeam = smoothness == QOREdge::Seam;
    QORVertex_var start, end;
    edge->GetVertices(start, end);
    for (const QORVertex_var& each : {start, end})
      if (isSeam ? IsTip(each, edge) : start != end) {
        corners.insert(each);
        // A tip that only a seam reaches has no entry here. GoesOn then gets an empty list and
        // says no, so the tip is shown.
        if (!isSeam) ending[each].push_back(edge);
      }
    if (!isSeam) AddEdge(edge, smoothness, plane, scratch, lines);
  }
  for (const QORFace_var face : body->ListFaces()) AddSilhouette(face, plane, scratch, lines);
  for (const QORVertex_var vertex : body->ListVertices())
    if (corners.contains(vertex) && !GoesOn(vertex, ending[vertex])) AddVertex(vertex, plane, lines);
  return lines;
}

QORProjectedLines QORProjectCell(const QORCell_var& cell, const QORMathPlane& plane) {
  QORProjectedLines lines;
  Scratch scratch;
  if (const QOREdge_var edge = cell) AddEdge(edge, edge->GetSmoothness(), plane, scratch, lines);
  if (const QORFace_var face = cell) {
    AddSilhouette(face, plane, scratch, lines);
    AddTrace(face, plane, scratch, lines);
    // A flat face that isn't seen edge-on has neither silhouette nor trace, and only its borders
    // can stand for it.
    if (lines.empty()) AddBorders(face, plane, scratch, lines);
  }
  if (const QORVertex_var vertex = cell) AddVertex(vertex, plane, lines);
  return lines;
}

QORProjectedLines QORProjectCurve(const QORCurve_var& curve, const QORMathPlane& plane) {
  QORProjectedLines lines;
  Scratch scratch;
  if (curve) AddCurve(scratch, curve, plane, {}, lines);
  return lines;
}

std::optional<QORMathAxis> QORFindAxis(const QORSurface_var& surface) {
  if (!surface || QORPlane_var(surface)) return {};
  // A surface that refers to another one has the axis of that one, however many such steps there
  // are.
  if (const QORSurface_var ofFillet = surface->GetReferenceSurface()) return QORFindAxis(ofFillet);
  if (const QORElementarySurface_var elementary = surface) return elementary->GetAxis();
  if (const QORRevolutionSurface_var turned = surface) return turned->GetAxis();
  return {};
}

namespace {

// What a body looks the same about, however it turns.
std::optional<QORMathLine> FindAxisOfBody(const QORBody_var& body) {
  if (!body) return {};
  std::optional<QORMathLine> shared;
  std::vector<QORMathVector> normals;
  for (const QORFace_var face : body->ListFaces()) {
    const QORSurface_var surface = face->GetSurface();
    if (const QORPlane_var flat = surface) {
      // The shared axis may only turn up with a later face, so the normals wait until all faces
      // have been seen.
      normals.push_back(flat->GetPlane().GetNormal());
      continue;
    }
    const std::optional<QORMathAxis> axis = QORFindAxis(surface);
    if (!axis) return {};
    if (!shared) shared.emplace(axis->GetOrigin(), axis->GetThirdDirection());
    // The first round face sets the axis, and each further one must lie on it in position and
    // direction.
    if (shared->DistanceTo(axis->GetOrigin()) > near || !shared->GetDirection().IsParallel(axis->GetThirdDirection()))
      return {};
  }
  const auto isSquare = [&](const QORMathVector& normal) { return shared->GetDirection().IsParallel(normal); };
  // Flat faces must be square to the axis: the ends of a shaft pass, but a flat milled along its
  // side does not. A body of flat faces alone has no axis, and isSquare is then not reached.
  return shared && std::ranges::all_of(normals, isSquare) ? shared : std::nullopt;
}

}  // namespace

std::optional<QORMathTransformation> QORFindTurnAboutItself(const QORBody_var& body, const QORMath3x3Matrix& turn) {
  const std::optional<QORMathLine> axis = turn.IsIdentity() ? std::nullopt : FindAxisOfBody(body);
  // The turn must leave the axis pointing the same way. A half turn that swaps its ends gives a
  // difference of 2 and is refused.
  if (!axis || (turn * axis->GetDirection() - axis->GetDirection()).Norm() > GetDrwTolerance(DrwAngular)) return {};
  const QORMathVector origin = axis->GetOrigin() - QORMathPoint();
  // The shift keeps the axis in place. For a quarter turn about z with the axis through (10, 0,
  // 0), that point turns to (0, 10, 0), and the shift of (10, -10, 0) brings it back.
  return QORMathTransformation(turn, origin - turn * origin);
}

bool QORLiesIn(const QORMathPlane& plane, const QORFace_var& face) {
  const QORPlane_var flat = face ? face->GetSurface() : QORSurface_var();
  if (!flat || !flat->GetPlane().GetNormal().IsParallel(plane.GetNormal())) return false;
  // The planes are parallel by now, so the distance of a single point decides.
  const QORMathPoint there = flat->GetPlane().GetOrigin();
  return there.DistanceTo(plane.Project(there)) < near;
}

namespace {

bool IsNear(const QORMathPlane& plane, const QORMathBox& box) {
  const QORMathPoint low = box.GetLowLimit(), high = box.GetHigh();
  const QORMathVector normal = plane.GetNormal(), half = (high - low) / 2;
  const double distance = (low + half - plane.GetOrigin()) * normal;
  // How far the box extends from its middle along the normal. A box of 10 by 4 by 2 reaches 5
  // along x but 1 along z, so a plane across x that passes 6 from the middle misses it. The
  // tolerance keeps faces that the plane just touches.
  const double reach = std::abs(half.x * normal.x) + std::abs(half.y * normal.y) + std::abs(half.z * normal.z) + near;
  return std::abs(distance) <= reach;
}

double RoundTo(double step, double value) { return step * std::round(value / step); }

}  // namespace

QORProjectedLines QORBodyCuts::Show(const QORBody_var& body, const QORMathPlane& cut,
                                    const QORMathTransformation& unfolding, const QORMathPlane& plane) {
  QORProjectedLines lines;
  if (!body) return lines;
  Scratch scratch;
  const QORListValQORBaseUnknown_var faces = body->ListFaces();
  const QORMathVector normal = cut.GetNormal();
  constexpr double sameDirection = 1e-12, samePlace = 1e-7;  // how far the places of components are rounded
  // The plane is described by its normal and its distance from the origin of space, so cuts whose
  // planes have different origins but coincide share an entry. Neither the unfolding nor the plane
  // of the view belongs to the key, because both are applied to the stored curves afterwards.
  const Key key(body->GetTag(),
                {RoundTo(sameDirection, normal.x), RoundTo(sameDirection, normal.y), RoundTo(sameDirection, normal.z),
                 RoundTo(samePlace, (cut.GetOrigin() - QORMathPoint()) * normal)});
  auto known = cuts_.find(key);
  if (known == cuts_.end()) {
    BodyCut made;
    for (int i = 1; i <= faces.Size(); ++i) {
      // The kernel takes its time for each face: most lie on one side of the plane.
      const QORFace_var face = faces[i];
      // A face that lies in the cutting plane shares an area with it, not a line, so it is passed
      // over like those out of reach.
      if (!IsNear(cut, face->GetRoughBox()) || QORLiesIn(cut, face)) continue;
      const QORBody_var found = QORDynCreateIntersectionSurBody(Scratch::GetContainer(), cut, scratch.MakeShell(face));
      for (const CurveOnFace& each : ListCurves(scratch.Add(found), face, normal))
        made.faces.push_back({i, each.curve, each.side});
    }
    // Stored even without curves, so that a body which the plane misses isn't examined again.
    // Faces are remembered by their number, from 1, which relies on a body with the same tag
    // listing them in the same order.
    known = cuts_.emplace(key, std::move(made)).first;
  }
  known->second.isUsed = true;
  for (const auto& [face, curve, side] : known->second.faces)
    AddCurveOf(faces[face],
               {unfolding.IsIdentity() ? curve : QORCurve_var(QORGeoTemporary::Create(curve, unfolding)), side}, plane,
               scratch, lines);
  return lines;
}

void QORBodyCuts::DropUnused() {
  // An entry stays only if Show has asked for it since the last call. The marks are cleared after
  // the removal; the other way round, everything would go.
  std::erase_if(cuts_, [](const auto& each) { return !each.second.isUsed; });
  for (auto& [key, cut] : cuts_) cut.isUsed = false;
}

// -------------------------------------------------------------------------------------------------------- Restrictions

QORMathPoint2D QORGetMiddle(const QORPCurve_var& curve) {
  const QORCrvLimits limits = curve->GetLimits();
  return curve->EvalUV((limits.GetLow().GetParam() + limits.GetHigh().GetParam()) / 2);
}

namespace {

std::array<QORMathPoint2D, 2> FindEnds(const QORPCurve_var& curve) {
  const QORCrvLimits limits = curve->GetLimits();
  return {curve->EvalUV(limits.GetLow()), curve->EvalUV(limits.GetHigh())};
}

QORPCurve_var Between(const QORPCurve_var& curve, double low, double high) {
  // The limits are set on a new curve, since other lines may hold the one that was passed in.
  const QORPCurve_var piece = QORGeoTemporary::Create(curve, {});
  piece->SetLimits({low, high});
  return piece;
}

// Cuts the curve where it crosses a border.
std::vector<QORPCurve_var> Split(const QORPCurve_var& curve, const std::vector<QORPCurve_var>& borders) {
  const double start = curve->GetLimits().GetLow().GetParam(), end = curve->GetLimits().GetHigh().GetParam();
  std::vector<double> places;
  for (const QORPCurve_var& border : borders)
    for (const QORCrvParam& param : QORCreateIntersection(curve, border).params) places.push_back(param.GetParam());
  std::sort(places.begin(), places.end());
  // By their places: on the outline of a slightly crowned roller, a thousandth of a radian is a metre and more.
  const auto isNear = [&curve](double a, double b) { return curve->EvalUV(a).DistanceTo(curve->EvalUV(b)) < near; };
  // Where a closed curve starts is no place to cut it, unless a border runs through there.
  const bool isRound = curve->IsClosed() && (QORPCircle_var(curve) || QORPEllipse_var(curve));
  // A cut at the very end of an open curve would leave a piece without length.
  if (!isRound) std::erase_if(places, [&](double each) { return isNear(each, start) || isNear(each, end); });
  places.erase(std::unique(places.begin(), places.end(), isNear), places.end());
  // On a closed curve the first and the last place may be the same one, reached from both sides of
  // the start, such as 0 and a full turn.
  if (isRound && places.size() > 1 && isNear(places.front(), places.back())) places.pop_back();
  // The same handle goes back, not a copy. Restrict recognises an uncut curve by that.
  if (places.empty()) return {curve};

  std::vector<QORPCurve_var> pieces;
  // Cuts of a circle at 1 and 4 give the pieces from 1 to 4 and from 4 to about 7.28, the second
  // one running on over the start. A single cut at 1 gives one piece, the full turn from there.
  if (isRound)
    places.push_back(places.front() + QOR2PI);
  else
    places.insert(places.begin(), start), places.push_back(end);
  for (std::size_t i = 0; i + 1 < places.size(); ++i) pieces.push_back(Between(curve, places[i], places[i + 1]));
  return pieces;
}

// Splits all lines at the borders. Of each piece, keep(middle, shift) tells whether it stays, and how far it moves.
void Restrict(const std::vector<QORPCurve_var>& borders, QORProjectedLines& lines,
              const std::function<bool(const QORMathPoint2D&, QORMathVector2D&)>& keep) {
  QORProjectedLines kept;
  for (QORProjectedLine& line : lines) {
    QORMathVector2D shift;
    if (!line.curve) {
      if (!keep(line.point, shift)) continue;
      line.point += shift;
      kept.push_back(std::move(line));
      continue;
    }
    // Noted before the first split only, so the ends of the whole line survive any number of later
    // restrictions.
    if (!line.wholeEnds) line.wholeEnds = FindEnds(line.curve);
    for (const QORPCurve_var& piece : Split(line.curve, borders)) {
      shift = {};
      // No border crosses a piece between its ends, so its middle decides for all of it.
      if (!keep(QORGetMiddle(piece), shift)) continue;
      kept.push_back(line);
      kept.back().curve = piece;
      if (shift.SquareNorm() == 0) continue;
      // An uncut piece is still the curve that came in, and moving that would move it for
      // everybody who holds it. Pieces made by Split are new already.
      if (piece == line.curve) kept.back().curve = QORGeoTemporary::Create(piece, {});
      QORTransfoManager::TranslateUV(kept.back().curve, shift);
      for (QORMathPoint2D& end : *kept.back().wholeEnds) end += shift;
    }
  }
  lines = std::move(kept);
}

// An unbounded line across the direction.
QORPCurve_var Across(const QORMathVector2D& direction, double place) {
  // The direction must have length 1. Otherwise the border wouldn't lie where the callers'
  // products with the direction find that place.
  return QORLooseCurves::Axis(QORMathPoint2D() + direction * place, Turned(direction));
}

}  // namespace

void QORKeepInCircle(const QORMathPoint2D& centre, double radius, QORProjectedLines& lines) {
  Restrict({QORLooseCurves::Circle(centre, radius)}, lines,
           [&](const QORMathPoint2D& at, QORMathVector2D&) { return at.DistanceTo(centre) <= radius; });
}

void QORKeepInBox(const QORMathBox2D& box, QORProjectedLines& lines) {
  const QORMathPoint2D low = box.GetLow(), high = box.GetHigh();
  const std::vector<QORPCurve_var> borders{Across({1, 0}, low.x), Across({1, 0}, high.x), Across({0, 1}, low.y),
                                           Across({0, 1}, high.y)};
  Restrict(borders, lines, [&box](const QORMathPoint2D& at, QORMathVector2D&) { return box.IsContaining(at) != 0; });
}

void QORKeepBetween(const QORMathVector2D& direction, double from, double to, QORProjectedLines& lines) {
  std::vector<QORPCurve_var> borders;
  // An infinite limit gets no border, as nothing can cross it, but the comparison below still
  // holds for it.
  for (const double place : {from, to})
    if (std::isfinite(place)) borders.push_back(Across(direction, place));
  Restrict(borders, lines, [&](const QORMathPoint2D& at, QORMathVector2D&) {
    const double place = (at - QORMathPoint2D()) * direction;
    return place >= from && place <= to;
  });
}

void QORTakeOut(const QORMathVector2D& direction, const std::vector<QORStrip>& strips, QORProjectedLines& lines) {
  if (strips.empty()) return;
  std::vector<QORPCurve_var> borders;
  for (const QORStrip& strip : strips)
    for (const double place : {strip.from, strip.to}) borders.push_back(Across(direction, place));
  Restrict(borders, lines, [&](const QORMathPoint2D& at, QORMathVector2D& shift) {
    // The strips' edges are the borders, so each piece lies wholly within a strip or outside it,
    // and one shift fits all of it.
    const std::optional<QORMathVector2D> way = QORFindShift(direction, strips, at);
    shift = way.value_or(QORMathVector2D());
    return way.has_value();
  });
}

std::optional<QORMathVector2D> QORFindShift(const QORMathVector2D& direction, const std::vector<QORStrip>& strips,
                                            const QORMathPoint2D& at) {
  const double place = (at - QORMathPoint2D()) * direction;
  double way = strips.empty() ? 0 : strips.front().before;
  for (const QORStrip& strip : strips) {
    // Strips must come in ascending order, or this would stop too early. With one strip from 40 to
    // 60, before 0 and after -20, a point at 30 stays, one at 50 has no place left, and one at 60
    // moves by -20. Points on an edge belong to what remains.
    if (place <= strip.from) break;
    if (place < strip.to) return {};
    way = strip.after;
  }
  return direction * way;
}

namespace {

// At places that tell lines, arcs, closed curves and splines apart.
bool IsSameAlong(const QORPCurve_var& a, const QORPCurve_var& b, bool isReversed, double tolerance = near) {
  if (std::string_view(a->IsA()) != b->IsA()) return false;
  const auto at = [](const QORPCurve_var& curve, double share) {
    const QORCrvLimits limits = curve->GetLimits();
    return curve->EvalUV(limits.GetLow() + (limits.GetHigh() - limits.GetLow()) * share);
  };
  // In reverse, the place at 0.8 of the first curve is compared with that at 0.2 of the second.
  for (const double share : {0.0, 1.0, 0.5, 0.25, 0.8})
    if (at(a, share).DistanceTo(at(b, isReversed ? 1 - share : share)) >= tolerance) return false;
  return true;
}

}  // namespace

bool QORIsSameCurve(const QORPCurve_var& a, const QORPCurve_var& b, double tolerance) {
  // Curves that run in opposite directions are different here, unlike in QORCoincide.
  return IsSameAlong(a, b, false, tolerance);
}

bool QORCoincide(const QORPCurve_var& a, const QORPCurve_var& b) {
  const QORPCircle_var first = a, second = b;
  // Full circles with different starts have different points at equal shares, so centre and radius
  // are compared instead.
  if (first && second && a->IsClosed() && b->IsClosed())  // wherever they start
    return first->GetCenter().DistanceTo(second->GetCenter()) < near &&
           std::abs(first->GetRadius() - second->GetRadius()) < near;
  return IsSameAlong(a, b, false) || IsSameAlong(a, b, true);
}

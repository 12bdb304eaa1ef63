/*
 * Finds out how the corner, edge or face behind a drawing item lies in its part, and how the
 * feature that made it has moved since an earlier frame. Most questions start from the cell that
 * the item shows; a round face is then judged by its axis, other cells by their ends, box or
 * neighbouring faces. The motion functions compare a frame that the caller has kept with the one
 * found now. The extent of the ends is kept with each cell, and an empty result tells that the
 * item has no answer to give.
 */
#include "host/drawing/shown_cell.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "host/drawing/items.h"
#include "host/drawing/known_curve.h"
#include "host/drawing/records.h"
#include "host/drawing/support.h"
#include "host/modeler/landmark.h"
#include "host/modeler/places.h"
#include "host/part/brep_access.h"
#include "host/part/lasting_name.h"

QORCell_var QORGetCellOf(const QORBaseUnknown_var& item) {
  const QORIBRepAccess_var access = QORGetAccessOf(item);
  return access ? access->GetCell() : QORCell_var();
}

std::optional<QORMathAxis> QORFindAxisOf(const QORBaseUnknown_var& item) {
  // An edge or corner becomes a null face here, and goes on as a null surface.
  const QORFace_var face = QORGetCellOf(item);
  return QORFindAxis(face ? face->GetSurface() : QORSurface_var());
}

bool QORIsSeenEndOn(const QORBaseUnknown_var& item, const QORMathVector& sight) {
  const std::optional<QORMathAxis> axis = QORFindAxisOf(item);
  // For unit vectors the length of the cross product is the sine of the angle between them, so an
  // axis that points away from the reader counts as well as one towards him.
  return axis && Cross(axis->GetThirdDirection(), sight).Norm() < GetDrwTolerance(DrwAngular);
}

namespace {

// None, too, for a face that is seen end-on, as a circle.
std::optional<QORMathAxis> FindAxisFromSide(const QORBaseUnknown_var& item) {
  return QORIsSeenEndOn(item, QORFindViewInPart(item).GetNormal()) ? std::nullopt : QORFindAxisOf(item);
}

// Of an arc, where it bulges: the middle between its ends lies on the other side once it is more than half a circle.
QORMathPoint2D FindMiddleOfCurve(const QORBaseUnknown_var& item) {
  const QORSupport support(item);
  const QORKnownSweep sweep = QORKnownSweep::Find(item);
  // An arc of radius 1 from 0 to 270 degrees gives the point at 135 degrees, about (-0.71, 0.71),
  // where the middle of its ends would be (0.5, -0.5).
  return sweep.radius > 0 ? support.GetPoint(sweep.start + sweep.radians / 2) : support.GetMiddle();
}

}  // namespace

std::optional<QORViewInPart> QORFindViewOfCurve(const QORBaseUnknown_var& item) {
  const QORViewInPart view = QORFindViewInPart(item);
  if (view == QORViewInPart()) return {};
  const std::optional<QORMathAxis> axis = FindAxisFromSide(item);
  if (!axis) return view;
  const QORMathDirection2D along = view.See(axis->GetThirdDirection());
  const QORMathVector2D left = Turned(along), away = FindMiddleOfCurve(item) - QORPlaceInView(item, axis->GetOrigin());
  // That of a lens or dome runs over the axis, and has nothing to choose.
  const QORMathVector2D out = away * left < -GetDrwTolerance(DrwLength) ? -left : left;
  // The first coordinate now runs along the axis, the second outwards. With the axis seen as (1,
  // 0) and the curve 5 below it, "away * left" is -5, "out" becomes (0, -1), and the rows are {1,
  // 0, 0} and {0, -1, 0}.
  return QORViewInPart{{along.x, out.x, 0}, {along.y, out.y, 0}};
}

bool QORIsOutlineOfBend(const QORBaseUnknown_var& item) {
  const QORFace_var face = QORGetCellOf(item);
  if (!face || !QORTorus_var(face->GetSurface())) return false;
  const QORSurLimits limits = face->GetLimits();
  // A quarter bend spans about 1.57 of the 6.28 of a full turn and is one; a ring that closes is
  // not. The tolerance keeps rounding from making a closed ring look open.
  return limits.GetHigh().GetU() - limits.GetLow().GetU() < QOR2PI - GetDrwTolerance(DrwAngular);
}

namespace {

// Lowest and highest coordinates, as QORFindExtent tells them.
void Widen(std::vector<double>& extent, const std::vector<double>& other) {
  // The first call takes over the other extent as it is. Later, {0, 0, 0, 1, 1, 1} widened by the
  // point {2, -1, 0, 2, -1, 0} gives {0, -1, 0, 2, 1, 1}.
  if (extent.empty()) extent = other;
  for (std::size_t i = 0; i < other.size(); ++i)
    extent[i] = i < 3 ? std::min(extent[i], other[i]) : std::max(extent[i], other[i]);
}

// Of a face with hundreds of holes, each note at its cut wants to know it.
struct KnownExtent {
  // Kept apart from the result, so that a search that found no ends is remembered too, and not
  // repeated.
  bool isKnown = false;
  std::optional<std::vector<double>> ofEnds;  // none: an edge has no ends
};

// Counts the ends of the edges alone, not how far a curve bulges between them. One edge without
// both ends leaves the whole cell without an extent, and so does a corner, which becomes a null
// edge here.
std::optional<std::vector<double>> FindExtentOfEnds(const QORCell_var& cell) {
  QORListValQORBaseUnknown_var edges;
  if (const QORFace_var face = cell)
    edges = face->ListEdges();
  else
    edges.Append(cell);
  std::vector<double> extent;
  for (const QOREdge_var edge : edges) {
    QORVertex_var ends[2];
    if (edge) edge->GetVertices(ends[0], ends[1]);
    if (!ends[0] || !ends[1]) return {};
    for (const QORVertex_var& end : ends) {
      const QORMathPoint at = end->GetPoint()->GetPoint();
      Widen(extent, {at.x, at.y, at.z, at.x, at.y, at.z});
    }
  }
  return extent;
}

}  // namespace

std::vector<double> QORFindExtent(const QORBaseUnknown_var& item) {
  const QORIBRepAccess_var access = QORGetAccessOf(item);
  std::vector<double> extent;
  for (const QORCell_var cell : access ? access->ListCells() : QORListValQORBaseUnknown_var()) {
    // Must stay a reference: what is written below has to reach the findings of the cell, where
    // the next item that shows it looks.
    KnownExtent& known = cell->GetFindings<KnownExtent>();
    if (!std::exchange(known.isKnown, true)) known.ofEnds = FindExtentOfEnds(cell);
    // The extent of the other cells alone would pass for that of the whole, so nothing is
    // returned.
    if (!known.ofEnds) return {};
    Widen(extent, *known.ofEnds);
  }
  return extent;
}

// The sine of the angle between the line and the sight, from its cosine: an edge at 60 degrees to
// the sight has 0.5, and is seen at 0.87 of its length.
double QORFindForeshortening(const QORBaseUnknown_var& item) {
  const QORMathVector sight = QORFindViewInPart(item).GetNormal();
  const QORCell_var cell = QORGetCellOf(item);
  const QOREdge_var edge = cell;
  double towardsReader = 0;
  if (const QORLine_var line = edge ? edge->GetCurve() : QORCurve_var()) towardsReader = line->GetDirection() * sight;
  if (const std::optional<QORMathAxis> axis = QORFindAxisOf(item)) {
    const QORCone_var cone = QORFace_var(cell)->GetSurface();
    // The outline of a cone leans from its axis, and its cosine to the sight is that of the axis
    // divided by the cosine of the cone's angle. With 0.5 for the axis and a cone angle of 30
    // degrees it is 0.58, which gives 0.82. That an axis was found means that the cell is a face.
    towardsReader = axis->GetThirdDirection() * sight / (cone ? std::cos(cone->GetAngle()) : 1);
  }
  // Rounding, or a cone seen too steeply to have an outline, could take this below zero, and the
  // root would not be a number.
  return std::sqrt(std::max(1 - towardsReader * towardsReader, 0.0));
}

QOREllipse_var QORFindRim(const QORBaseUnknown_var& item) {
  const QOREdge_var edge = QORGetCellOf(item);
  return edge ? edge->GetCurve() : QORCurve_var();
}

namespace {

QORMathPoint FindMiddle(const QORMathPoint& low, const QORMathPoint& high) { return low + (high - low) / 2; }

}  // namespace

// The turn of the frame is the axes of the part as a face tells them; a corner borrows the first
// face of its body, an edge the first face beside it. The shift is the place in the part, as a
// vector from its origin.
std::optional<QORMathTransformation> QORFindFrame(const QORBaseUnknown_var& item, QORDocument* revision) {
  const QORCell_var cell = QORGetCellOf(item);
  const auto findAxes = [&](const QORFace_var& face) {
    return revision ? QORSeeFrom(*revision, QORGetAccessOf(item), face).axesOfPart : face->GetAxesOfPart();
  };
  if (const QORFace_var face = cell) {
    const QORMathBox box = face->GetBox();
    return QORMathTransformation(findAxes(face), FindMiddle(box.GetLowLimit(), box.GetHigh()) - QORMathPoint());
  }
  if (const QORVertex_var corner = cell) {
    const QORBody_var body = QORGetAccessOf(item)->GetBody();
    const QORListValQORBaseUnknown_var faces = body ? body->ListFaces() : QORListValQORBaseUnknown_var();
    if (!faces.Size()) return {};
    return QORMathTransformation(findAxes(faces[1]), corner->GetPoint()->GetPoint() - QORMathPoint());
  }
  const QOREdge_var edge = cell;
  QORListValQORBaseUnknown_var beside;
  if (edge) edge->ListBoundedCells(nullptr, beside);
  const std::vector<double> ends = QORFindExtent(item);
  // Also keeps the addresses taken below valid: the extent has its lowest corner at 0 and its
  // highest at 3.
  if (!beside.Size() || ends.empty()) return {};
  const QOREllipse_var rim = edge->GetCurve();
  // A closed circle has its two ends in one point of the rim, so their middle would lie on the rim
  // and not at the centre.
  const QORMathPoint middle = rim ? rim->GetCenter() : FindMiddle(QORMathPoint(&ends[0]), QORMathPoint(&ends[3]));
  return QORMathTransformation(findAxes(beside[1]), middle - QORMathPoint());
}

namespace {

// Of an edge, that of the younger feature. With a revision of the part, both are as that would have them.
QORFace_var FindYoungestFace(const QORBaseUnknown_var& item, QORDocument* revision) {
  const QORCell_var cell = QORGetCellOf(item);
  QORListValQORBaseUnknown_var faces;
  if (const QOREdge_var edge = cell)
    edge->ListBoundedCells(nullptr, faces);
  else
    faces.Append(cell);
  // Each face gives way to its counterpart in the revision before the ages are compared, so the
  // choice is made among the faces as they are there.
  if (revision)
    for (QORBaseUnknown_var& each : faces)
      if (const QORFace_var face = each) each = QORSeeFrom(*revision, QORGetAccessOf(item), face).face;
  // A face that is gone ranks at -1, behind those whose feature counts from 0 up. Of equals, the
  // first one is taken.
  const auto getAge = [](const QORFace_var& face) {
    return face ? QORCellName(face->GetLabel()).GetLatestFeature() : -1;
  };
  return faces.Size() ? QORFace_var(*std::ranges::max_element(faces, {}, getAge)) : QORFace_var();
}

}  // namespace

std::optional<QORMathTransformation> QORFindFrameOfFeature(const QORBaseUnknown_var& item, QORDocument* revision) {
  const QORFace_var face = FindYoungestFace(item, revision);
  const std::optional<QORMathAxis> axis = QORFindAxisOf(item);
  // Only its place is used below, which doesn't depend on the revision; the axes come from the
  // face that was chosen.
  const std::optional<QORMathTransformation> ofPart = face ? QORFindFrame(item) : std::nullopt;
  if (!ofPart) return {};
  if (!axis) return QORMathTransformation(face->GetAxes(), ofPart->GetVector());
  const QORMath3x3Matrix own(axis->GetFirstDirection(), axis->GetSecondDirection(), axis->GetThirdDirection());
  // A round face takes the axes of its surface, so that the third column is the way along it,
  // which GetWayAlong reads.
  return QORMathTransformation(face->IsRound() ? own : face->GetAxes(), axis->GetOrigin() - QORMathPoint());
}

namespace {

QORMathVector GetWayAlong(const QORMathTransformation& frame) { return frame.GetMatrix().GetColumn(2); }

// What is round may have turned along with its part first, and then as its axis did.
QORMath3x3Matrix TurnWithAxis(const QORMath3x3Matrix& withPart, const QORMathVector& from, const QORMathVector& to) {
  const auto follow = [&](const QORMathVector& way) { return QORTurnWithAxis(withPart * from, to, withPart * way); };
  // The images of the three unit vectors are the columns of the combined matrix. With the identity
  // for the part, only the turn of the axis is left.
  return {follow({1, 0, 0}), follow({0, 1, 0}), follow({0, 0, 1})};
}

// To which side of the direction the curve bulges there: 1 to the left, -1 to the right. 0: it is straight.
int FindBulge(const IDMCurve2D_var& curve, QORMathPoint2D place, const QORMathVector2D& direction) {
  QORMathVector2D inwards;
  double parameter = 0, curvature = 0;
  // Hands over x and y as an array of two, for which they must lie side by side.
  if (FAILED(curve->GetParamAtPoint(1, &place.x, nullptr, nullptr, &parameter, nullptr)) ||
      FAILED(curve->GetCurvature(1, &parameter, &inwards.x, &curvature)))
    return 0;
  // Inwards is opposite to the bulge: along (1, 0) with inwards (0, -1) the product is -1, so the
  // curve bulges to the left and the result is 1.
  const double toLeft = Cross(direction, inwards);
  return toLeft == 0 ? 0 : toLeft < 0 ? 1 : -1;
}

}  // namespace

bool QORRunsOtherWay(const QORBaseUnknown_var& item, const QORMathTransformation& before) {
  const std::optional<QORMathTransformation> now = QORFindFrameOfFeature(item);
  // A frame that was found implies a youngest face, so the face needs no test of its own.
  return now && FindYoungestFace(item, nullptr)->IsRound() && GetWayAlong(*now) * GetWayAlong(before) < 0;
}

// Gives the movement that takes the former frame to the present one. For a round face just the way
// along its axis is compared, since how its other two axes lie around it tells nothing of a turn.
std::optional<QORMathTransformation> QORFindMotionOfFeature(const QORBaseUnknown_var& item,
                                                            const QORMathTransformation& before,
                                                            const QORMath3x3Matrix& turnOfPart, QORDocument* revision) {
  const std::optional<QORMathTransformation> now = QORFindFrameOfFeature(item, revision);
  if (!now) return {};
  const QORMathVector way = now->GetVector() - before.GetVector();
  QORMath3x3Matrix turn = now->GetMatrix() * before.GetMatrix().Inverse();
  if (FindYoungestFace(item, revision)->IsRound()) {
    constexpr double little = 0.1;  // of its turn, which that of its part doesn't explain
    const QORMathVector own = GetWayAlong(before), to = GetWayAlong(*now);
    // An axis that went from (0, 0, 1) to (1, 0, 0) has changed by 1.41, so the turn of the part
    // must bring it within 0.14 of its new way. An axis that hasn't changed at all fails this
    // strict comparison, and the turn is then the identity.
    const bool isTurnedWithPart = (turnOfPart * own - to).Norm() < little * (own - to).Norm();
    turn = TurnWithAxis(isTurnedWithPart ? turnOfPart : QORMath3x3Matrix(), own, to);
  } else if (way.Norm() < GetDrwTolerance(DrwLength)) {
    return {};
  }
  constexpr int directions = 3;
  // A turn by a small angle has a trace of about 3 less the square of that angle, hence the
  // squared tolerance. A mere shift has a trace of 3 and gives none; a mirror has 1 and passes.
  if (directions - turn.GetTrace() < GetDrwTolerance(DrwAngular) * GetDrwTolerance(DrwAngular)) return {};
  // The shift is chosen so that the former place, once turned, lands on the present one.
  return QORMathTransformation(turn, now->GetVector() - turn * before.GetVector());
}

std::optional<QORMathTransformation> QORFindLeanInMirror(const QORBaseUnknown_var& item,
                                                         const QORMathTransformation& before,
                                                         const QORMath3x3Matrix& mirror, QORDocument* revision) {
  const std::optional<QORMathTransformation> now = QORFindFrameOfFeature(item, revision);
  if (!now || !FindYoungestFace(item, revision)->IsRound()) return {};
  const QORMathVector own = GetWayAlong(before), mirrored = mirror * own, to = GetWayAlong(*now);
  // Parallel means that the mirror alone explains the axis; a negative product, that it runs from
  // the other end.
  if (mirrored.IsParallel(to) || mirrored * to < 0) return {};
  const QORMath3x3Matrix turn = TurnWithAxis(mirror, own, to);
  return QORMathTransformation(turn, now->GetVector() - turn * before.GetVector());
}

// Tells on which side of the direction the outside lies: 1 on the left, -1 on the right, 0 when
// that can't be told. A drawn line goes by its mirrored flag, another drawn curve by its bulge,
// and a generated item by the faces at its cell.
int QORFindOutside(const QORBaseUnknown_var& item, const QORMathPoint2D& place, const QORMathVector2D& direction) {
  if (item && item->IsAKindOf("2DLine")) return QORFields(item).GetInt("IsMirrored") ? -1 : 1;
  const bool isCurved = IDMCurve2D_var(item) && !IDMLine2D_var(item);
  if (isCurved && !QORIDrawItem_var(item)) return FindBulge(item, place, direction);
  const QORListValQORBaseUnknown_var cells =
      QORIDrawItem_var(item) ? QORGetItemCells(item).cells : QORListValQORBaseUnknown_var();
  if (!cells.Size()) return 0;
  const QORBaseUnknown_var own = cells[1];  // others may lie behind it
  const QOREdge_var edge = own;
  QORListValQORBaseUnknown_var faces;
  if (edge)
    edge->ListBoundedCells(nullptr, faces);
  else
    faces.Append(own);  // that a section cuts, or whose outline it is

  const QORMathVector left = QORCarryToPart(item, Turned(direction));
  double toLeft = 0, toRight = 0;
  for (const QORFace_var face : faces) {
    QORCellPlace there;
    // Beside an edge that is seen straight only flat faces count.
    if (!face || (edge && !isCurved && !QORPlane_var(face->GetSurface())) ||
        !QORCellPlace::FindNear(QORPlaceInPart(item, place), face, there))
      continue;
    // The share of the face's direction that points to the left. A face that looks straight at the
    // reader adds nothing to either side.
    const double outwards = there.direction * left;
    toLeft = std::max(toLeft, outwards);
    toRight = std::max(toRight, -outwards);
  }
  // Of two faces that are both seen, one that is seen rather from its side tells where the part ends.
  const double near = GetDrwTolerance(DrwAngular);
  constexpr double steep = 0.7;
  if (std::abs(toLeft - toRight) < near) return 0;
  // With 0.5 to the left and 0.3 to the right, both faces are seen and neither is steep, so there
  // is no outside. With 0.9 and 0.3 the left one wins.
  if (std::min(toLeft, toRight) > near && std::max(toLeft, toRight) < steep) return 0;
  return toLeft > toRight ? 1 : -1;
}

// The way of a straight line in the axes of the part, from its drawn start to its end. The zero
// vector stands for no answer: not a line, no ends, or no length.
QORMathVector QORFindSense(const QORBaseUnknown_var& item) {
  const IDMLine2D_var line = item;
  QORMathPoint2D start, end;
  if (!line || FAILED(IDMCurve2D_var(item)->GetEndPoints(&start.x, &end.x))) return {};
  const QORMathVector seen = QORCarryToPart(item, end - start);
  if (seen == QORMathVector()) return {};

  // An outline looks the same from all around its face.
  if (const std::optional<QORMathAxis> axis = FindAxisFromSide(item)) {
    const QORMathVector along = axis->GetThirdDirection();
    // The axis is turned to agree with the way that the line is drawn. A line across the axis
    // tells no way along it, and goes on below.
    if (std::abs(along * seen) > GetDrwTolerance(DrwLength)) return along * seen < 0 ? -along : along;
  }

  // An edge may run towards the reader.
  const QOREdge_var edge = QORGetCellOf(item);
  const QORLine_var inSpace = edge ? edge->GetCurve() : QORCurve_var();
  if (!inSpace) return QORMathDirection(seen);
  const QORMathVector along = inSpace->GetDirection();
  // The drawn line lacks the depth that the edge has: seen as (1, 0, 0), an edge along (-0.6, 0,
  // 0.8) gives -0.6, and is returned as (0.6, 0, -0.8).
  return along * seen < 0 ? -along : along;
}

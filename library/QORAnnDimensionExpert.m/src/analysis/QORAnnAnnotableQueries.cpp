// What dimensions find on an annotable: its silhouette, its bounds, and the places where they may hang.
#include <algorithm>

#include "host/modeler/operators.h"
#include "host/runtime/system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotableCache.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

namespace {

constexpr double lengthTolerance = GetAnnTolerance(AnnLength);

// One piece of geometry in the view plane, with the record that tells where on the element it came
// from.
struct Shown {
  QORAnn2DGeometry geometry;
  QORAnnAssociativity record;
};

// All that the view shows of an element to be measured.
std::vector<Shown> ListShown(const QORMathPlane& plane, const QORAnnAnnotable& annotable) {
  std::vector<Shown> shown;
  QORAnnListing listing;
  // A failure gives an empty list, so callers can't tell it from an element that shows nothing.
  if (FAILED(QORAnnOperator3D2D(plane, &annotable).ListGeometry(listing))) return shown;
  // The entry is appended first and then filled in place. Whether the projection worked isn't
  // checked here, so a geometry may be empty.
  for (const auto& [geometry, record] : listing.entries)
    geometry.ProjectOnPlane(plane, shown.emplace_back(QORAnn2DGeometry(), record).geometry);
  return shown;
}

std::vector<AnchorPoint> ListAnchors(const QORAnn2DGeometry& geometry, QORDrwDimType type, const double* direction) {
  int count = 0;
  double* points = nullptr;
  QORAnnAssociativity* records = nullptr;
  geometry.GetListOfAnchorPoint(type, direction, count, points, records);
  // Both arrays are handed over by the call, so they are owned at once and freed when the anchors
  // have been copied.
  const std::unique_ptr<double[]> ownPoints(points);
  const std::unique_ptr<QORAnnAssociativity[]> ownRecords(records);
  std::vector<AnchorPoint> anchors;
  for (int i = 0; i < count; ++i) {
    // Coordinates lie in pairs: anchor 0 is at points[0] and points[1], anchor 1 at points[2] and
    // points[3].
    anchors.emplace_back(QORMathPoint2D(points + 2 * i), apUndefined);
    anchors.back().record = records[i];
  }
  return anchors;
}

// The middle of a line takes a dimension that measures along it, and any angle.
std::vector<AnchorPoint> GetMiddle(const QORAnnLine2D& line, QORDrwDimType type, const double* direction) {
  const QORMathVector2D along = line.GetDirection();
  // The cross product is zero when the line runs along the direction. A line along (1, 0) gives 0
  // for the direction (1, 0) and is accepted; for (0, 1) it gives 1 and is turned down. Without a
  // direction any line will do.
  if (direction && type != DrwDimAngle &&
      std::abs(along.x * direction[1] - along.y * direction[0]) > lengthTolerance * lengthTolerance)
    return {};
  const QORMathPoint2D start = line.GetStartPoint().AsPoint(), end = line.GetEndPoint().AsPoint();
  return {{start + 0.5 * (end - start), apExtremity1}};
}

// Whether an angle between the two lines can't be measured.
bool HasNoAngle(const QORMathLine2D& line, const QORAnnLine2D& own, const QORAnn2DGeometry* other) {
  double t, tOwn;
  constexpr int parallel = 0, sameLine = 2;
  const int meeting = line.Intersect(own.AsLine(), t, tOwn);
  const auto* otherLine = other ? other->Get<QORAnnLine2D>() : nullptr;
  // Parallel lines apart from each other never meet. Two stretches of the same line are still
  // accepted, unless the other geometry is identical to this very line.
  return meeting == parallel || (meeting == sameLine && otherLine && otherLine->IsIdentical(own));
}

}  // namespace

HRESULT QORAnnAnnotable::GetProjection(QORBody_var& body, const QORMathPlane* plane) const {
  if (type3D_ != d3Face) return E_FAIL;
  // Without a plane the annotable's own view plane is used, converted by IntoElement. A plane that
  // is passed in is used as it stands, so the caller must have converted it already.
  const QORMathPlane view = plane ? *plane : IntoElement(viewPlane_);
  const QORListValQORBaseUnknown_var faces = ListElements();
  for (const QORFace_var face : faces)
    if (AnnMissing(face)) return E_UNEXPECTED;
  // Missing faces were refused above, so no tag of 0 gets into the key under which the silhouette
  // is looked up and stored.
  if (FAILED(_AnnotableCache.FindProjection(faces, view, body))) {
    QORBody_var made;
    if (FAILED(QORAnnPXMServices::ComputeReflectLines(faces, view, made))) return E_FAIL;
    body = QORAnnPXMServices::TakeOut(made);
    // The result is ignored: the cache only saves work, and the body is already in hand.
    _AnnotableCache.StoreProjection(faces, view, body);
  }
  // S_FALSE still counts as success. A caller that tests only with FAILED must also check the body
  // for null.
  return body ? S_OK : S_FALSE;
}

namespace {

// The lowest and the highest coordinates of all lines and points. The first are greater: there are none.
std::pair<QORMathPoint2D, QORMathPoint2D> FindReach(const std::vector<QORAnn2DGeometry>& shown) {
  // Starting from the far ends lets the first point replace both corners. Lines from (0, 0) to (3,
  // 0) and from (3, 0) to (5, 0) give low (0, 0) and high (5, 0).
  QORMathPoint2D low(GetAnnTolerance(AnnInfinity), GetAnnTolerance(AnnInfinity)), high(-low.x, -low.y);
  for (const QORAnn2DGeometry& each : shown) {
    if (each.GetGeometryType() != d2Line && each.GetGeometryType() != d2Point) continue;
    for (const QORMathPoint2D& end : {each.GetStartPoint(), each.GetEndPoint()}) {
      low = {std::min(low.x, end.x), std::min(low.y, end.y)};
      high = {std::max(high.x, end.x), std::max(high.y, end.y)};
    }
  }
  return {low, high};
}

}  // namespace

// The edges around its faces, and their silhouette.
HRESULT QORAnnAnnotable::ListOutlines(QORAnnViewing viewing, QORListValQORBaseUnknown_var& outlines) const {
  QORListValQORBaseUnknown_var faces;
  for (const QORFace_var face : ListElements())
    if (face) faces.Append(face);
  if (faces.Size() == 0) return E_FAIL;
  QORMfTopoServices::GetBoundaryCells(faces, outlines);
  // Seen along its axis, the wall of a cylinder or cone has no outline beyond its own edges, so
  // the boundary is enough, as it is for a plane.
  const bool isRuledFromEnd = (surfaceType_ == stCylinder || surfaceType_ == stCone) && viewing == vwAlongAxis;
  if (surfaceType_ != stPlane && !isRuledFromEnd) {
    QORBody_var silhouette;
    if (FAILED(GetProjection(silhouette, nullptr))) return E_FAIL;
    constexpr int edges = 1;
    if (silhouette) silhouette->ListCells(edges, outlines);
  }
  return AnnFails(outlines.Size() > 0) ? E_UNEXPECTED : S_OK;
}

HRESULT QORAnnAnnotable::GetLimiting2DGeometries(QORListPtrQORAnn2DGeometry& list, int flag) const {
  list.RemoveAll();
  // Whatever is neither face nor surface is its own bound: the list gets one copy of flat_. Here
  // and below the entries are newly allocated and not kept by this object.
  if (type3D_ != d3Face && type3D_ != d3Surface) {
    list.Append(new QORAnn2DGeometry(flat_));
    return S_OK;
  }
  const QORMathPlane plane = IntoElement(viewPlane_);
  // A surface, or a plane face when the flag is set, is bounded by what the view shows of it,
  // without axes. If nothing is shown, the list stays empty and the result is still S_OK.
  if (type3D_ == d3Surface || (flag != 0 && surfaceType_ == stPlane)) {
    for (const auto& [geometry, record] : ListShown(plane, *this))
      if (record.Contour != ctAxis) list.Append(new QORAnn2DGeometry(geometry));
    return S_OK;
  }

  QORAnnViewing viewing;
  GetOrientation(viewing);
  QORListValQORBaseUnknown_var outlines;
  if (const HRESULT listed = ListOutlines(viewing, outlines); FAILED(listed)) return listed;
  std::vector<QORAnn2DGeometry> shown;
  for (const QORBaseUnknown_var& outline : outlines) {
    // Each outline becomes an annotable of its own with the same view and configuration, so it is
    // analysed like an edge that was picked.
    const QORAnnAnnotable edge(view_, outline, configuration_);
    QORAnnOperator3D2D analysis(plane, &edge);
    QORAnn3DGeometry geometry;
    QORAnnAssociativity record;
    // This must come before Generate2D, which projects the geometry that this call leaves in the
    // operator.
    analysis.Generate3D(geometry, record);
    analysis.Generate2D(shown.emplace_back());
  }
  // From the edge the bounds of a plane lie on each other: they are one line.
  if (surfaceType_ == stPlane && viewing == vwAlongAxis) {
    if (configuration_.IsEffective(SinceFlatPlanes)) {
      shown = {flat_};
    } else {
      const auto [low, high] = FindReach(shown);
      // Without any line or point low.x is still greater than high.x. A reach shorter than the
      // tolerance would make a line without a direction.
      if (AnnFails(low.x <= high.x && low.DistanceTo(high) > lengthTolerance)) return E_UNEXPECTED;
      shown = {QORAnnLine2D(low, high, configuration_)};
    }
  }
  for (const QORAnn2DGeometry& each : shown) list.Append(new QORAnn2DGeometry(each));
  return S_OK;
}

HRESULT QORAnnAnnotable::GetListOfAnchorPoint(QORDrwDimType type, int elements, const double* direction, int& count,
                                              double*& points, QORAnnAssociativity*& records, const QORMathLine2D* line,
                                              const QORAnn2DGeometry* other) const {
  count = 0;
  // These types have no anchor points: the count is 0, and the two arrays are left untouched.
  if (type == DrwDimLengthCurvilinear || type == DrwDimLengthCircular || type == DrwDimDistanceMin) return S_OK;

  std::vector<AnchorPoint> anchors;
  QORAnnViewing viewing;
  GetOrientation(viewing);
  const bool isAsked = IsAKindOf("QORQVDAnn3D2DSelection") || QORGetEnv("QOR_DIMGPN_R162_ExtensionLineAnchorPoint");
  const bool isRound = surfaceType_ == stCylinder || surfaceType_ == stCone || surfaceType_ == stTorus;
  if (isAsked && isRound && viewing == vwAxisInPlane && elements > 1 &&
      (type == DrwDimDistance || type == DrwDimAngle)) {
    const QORMathPlane plane = IntoElement(viewPlane_);
    for (const auto& [shown, record] : ListShown(plane, *this)) {
      const auto* own = shown.Get<QORAnnLine2D>();
      // Only lines can take an angle, so the first geometry that is no line ends the search. What
      // was found before it still counts.
      if (!own && type == DrwDimAngle) break;
      const int circle = record.SubElement;
      if (!shown.GetObject() ||
          (surfaceType_ == stTorus && circle >= QORAnnWTorus::Inner && circle <= QORAnnWTorus::Middle))
        continue;
      std::vector<AnchorPoint> found;
      // An axis is never asked for anchors. Like a line that has none for this type, it falls
      // through to its middle.
      if (record.Contour != ctAxis) found = ListAnchors(shown, type, direction);
      if (found.empty() && own) found = GetMiddle(*own, type, direction);
      // Taken before this geometry adds anything, so an anchor is compared only with those of
      // earlier geometries. Two anchors of one geometry that lie together are both kept.
      const std::vector<AnchorPoint> earlier = anchors;
      for (const AnchorPoint& anchor : found) {
        // With two elements, an anchor on the given line would measure a distance of zero.
        const bool isOnLine =
            elements == 2 && line && type == DrwDimDistance && line->DistanceTo(anchor.point) < lengthTolerance;
        const bool isFlat =
            elements == 2 && line && type == DrwDimAngle && own && !own->IsPoint() && HasNoAngle(*line, *own, other);
        const bool isKnown = std::any_of(earlier.begin(), earlier.end(), [&](const AnchorPoint& each) {
          return each.point.DistanceTo(anchor.point) < lengthTolerance;
        });
        if (!isOnLine && !isFlat && !isKnown) anchors.push_back(anchor);
      }
    }
  }
  // Also the way out for all that the block above doesn't handle. A single anchor leaves no
  // choice, so it is dropped and flat_ answers alone.
  if (anchors.size() < 2) return flat_.GetListOfAnchorPoint(type, direction, count, points, records);

  HandOut(anchors, count, points, records);
  return S_OK;
}

// Turns a free curve that is nearly a circle into a real one: the 3D geometry is approximated by a
// circle, a curve is made from it, and this object is built anew on that curve.
HRESULT QORAnnAnnotable::Canonize() {
  if (AnnFails(type3D_ == d3Curve || edgeType_ == etCurve)) return E_UNEXPECTED;
  QORAnn3DGeometry geometry;
  QORAnnAssociativity record;
  QORAnnOperator3D2D(this).Generate3D(geometry, record);
  constexpr unsigned char approximately = 1;
  const std::unique_ptr<QORAnnCircle> circle(geometry.AsCircle(approximately));
  QORCurve_var made;
  if (AnnMissing(circle) || FAILED(circle->GetCurve(made, GetGeoFactory(1)))) return E_UNEXPECTED;
  const QORGeometry_var alone = QORAnnPXMServices::TakeOut(made);
  // The plane is passed as a copy, so that rebuilding the object can't change the argument it is
  // reading.
  if (FAILED(MainConstruction(QORMathPlane(viewPlane_), alone)) || AnnFails(type3D_ == d3Circle)) return E_UNEXPECTED;
  // With a wireframe the data must be formatted again, and both must then agree on the type.
  if (!wireframe_.GetObject()) return S_OK;
  FormatData();
  return AnnFails(wireframe_.GetGeometryType() == type3D_) ? E_UNEXPECTED : S_OK;
}

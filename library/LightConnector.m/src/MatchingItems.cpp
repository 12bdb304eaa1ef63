/*
 * Narrows the items found for a connector down to those that match its 2D reference or its cell.
 * ReduceItemsOnReference ends with a single item, or with none for a point or line that the view
 * does not show. RefineItemsOnCell looks at the kind of surface first: a round one comes down to
 * one item at most, an edge keeps the pieces that share a support with the nearest item. Both
 * change the caller's list in place, and most filters work on a copy first so that a filter
 * without a match can be ignored.
 */
#include "library/LightConnector.m/LocalInterfaces/MatchingItems.h"

#include <memory>

#include "host/drawing/elements_2d.h"
#include "host/drawing/records.h"
#include "host/modeler/geometry.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

using Items = QORListValQORIDrawItem_var;

QORAnn2DGeometry Flat(const QORIDrawItem_var& item) {
  return QORAnn2DGeometry(item, QORAnnConfiguration::AnnGvqConfig);
}

template <class F>
void Keep(Items& items, F isWanted) {
  // Null items are dropped before the test, so isWanted may use its item without checking. The
  // order of the rest is kept.
  Items kept;
  for (const QORIDrawItem_var& item : items)
    if (item && isWanted(item)) kept.Append(item);
  items = std::move(kept);
}

// Null unless one of them is nearer than infinity; the first of several at the same distance.
template <class F>
QORIDrawItem_var FindNearest(const QORMathPoint2D& point, const Items& items, F isCandidate) {
  QORIDrawItem_var nearest;
  double least = GetAnnTolerance(AnnInfinity);
  for (const QORIDrawItem_var& item : items) {
    const QORAnn2DGeometry flat = Flat(item);
    // Items without a geometry are passed over first, so isCandidate is only given one that has an
    // object.
    if (!flat.GetObject() || !isCandidate(flat)) continue;
    const double distance = flat.GetReferencePt(nullptr).DistanceTo(point);
    if (distance >= least) continue;
    least = distance;
    nearest = item;
  }
  return nearest;
}
constexpr auto anyKind = [](const QORAnn2DGeometry&) { return true; };

// -------------------------------------------------------------------------------------------------- The same support

bool LiesOnSupport(const QORAnn2DGeometry& reference, const QORIDrawItem_var& item, double tolerance) {
  const double radians = GetAnnTolerance(AnnAngular);
  // Compares the carrying line, circle or ellipse, not how far the item reaches along it, so an
  // arc matches the full circle it is part of. An item of another kind gives a null cast below and
  // does not match.
  const QORGeometry_var curve = item->GetGeometry();
  QORMathPoint2D place;
  QORMathVector2D direction;
  double major = 0, minor = 0;
  switch (reference.GetGeometryType()) {
    case d2Line: {
      constexpr unsigned char atJoint = 0;
      const QORMathPoint2D start = reference.GetStartPoint(atJoint), end = reference.GetEndPoint(atJoint);
      const QORPLine_var line = curve;
      return line && SUCCEEDED(GetLineSupport(line, place, direction)) &&
             SameLineSupport(start, QORMathDirection2D(end - start), place, direction, tolerance, radians);
    }
    case d2Circle: {
      const std::unique_ptr<QORAnnCircle2D> circle(reference.AsCircle());
      const QORPCircle_var shown = curve;
      return shown && SUCCEEDED(GetCircleSupport(shown, place, major)) &&
             SameCircleSupport(circle->GetCenter().AsPoint(), circle->GetRadius(), place, major, tolerance);
    }
    case d2Ellipse: {
      const std::unique_ptr<QORAnnEllipse2D> ellipse(reference.AsEllipse());
      const QORPEllipse_var shown = curve;
      return shown && SUCCEEDED(GetEllipseSupport(shown, place, direction, major, minor)) &&
             SameEllipseSupport(ellipse->GetCenter().AsPoint(), ellipse->GetMajorDirection(), ellipse->GetMajorRadius(),
                                ellipse->GetMinorRadius(), place, direction, major, minor, tolerance, radians);
    }
    // A point has no support, so the distance between the two points decides.
    case d2Point: {
      const QORAnn2DGeometry flat = Flat(item);
      return flat.GetGeometryType() == d2Point &&
             flat.GetReferencePt(nullptr).DistanceTo(reference.GetReferencePt(nullptr)) <= tolerance;
    }
    // For other kinds every item counts as matching, which makes KeepOnSupport leave the list
    // unchanged.
    default:
      return true;
  }
}

// Nothing changes when none lies there.
void KeepOnSupport(const QORAnn2DGeometry& reference, Items& items, double tolerance) {
  // Filters a copy, so the caller's items survive when none of them matches.
  Items kept = items;
  Keep(kept, [&](const QORIDrawItem_var& item) { return LiesOnSupport(reference, item, tolerance); });
  if (kept.Size()) items = std::move(kept);
}

// ----------------------------------------------------------------------------------------------------- One item alone

HRESULT ReduceToOne(const QORAnn2DGeometry& reference, Items& items) {
  // A list of one or none is left alone and is still a success; the callers judge the count.
  if (items.Size() < 2) return S_OK;
  constexpr double near = 1e-3;
  const std::unique_ptr<QORAnnCircle2D> circle(reference.AsCircle());
  const QORMathPoint2D point = reference.GetReferencePt(nullptr);
  // The first search wants the same kind, and for a circle also the same centre and radius.
  // Against a radius of 5, an item of 5.0005 passes and one of 5.002 does not. This keeps a
  // concentric circle from winning by its distance alone.
  QORIDrawItem_var chosen = FindNearest(point, items, [&](const QORAnn2DGeometry& flat) {
    if (flat.GetGeometryType() != reference.GetGeometryType()) return false;
    // The kinds were found equal just above, so when the reference is a circle this one is too.
    const std::unique_ptr<QORAnnCircle2D> other(circle ? flat.AsCircle() : nullptr);
    return !circle || (circle->GetCenter().DistanceTo(other->GetCenter()) <= near &&
                       std::abs(circle->GetRadius() - other->GetRadius()) <= near);
  });
  // Without an exact match the nearest item of another kind will do. Null is then left only if no
  // item has a usable geometry.
  if (!chosen) chosen = FindNearest(point, items, anyKind);
  if (AnnMissing(chosen)) return E_UNEXPECTED;
  items = {chosen};
  return S_OK;
}

bool IsStraight(const QORAnn2DGeometry& reference) {
  return reference.GetGeometryType() == d2Point || reference.GetGeometryType() == d2Line;
}

// Places the reference where the broken view draws it, keeps the items that lie there and leaves
// the choice among several to ReduceToOne.
HRESULT ReduceOnPointOrLine(const QORAnn2DGeometry& reference, const QORIView_var& view, Items& items) {
  const double near = GetAnnTolerance(AnnLength);
  QORMathPoint2D point = reference.GetReferencePt(nullptr), broken;
  const auto isInBreak = [&view](const QORMathPoint2D& at) {
    QORMathPoint2D border;
    return QORAnnViewContAccessTool::ComputeCoordsInBrokenView(view, at, border) == S_FALSE;
  };
  constexpr unsigned char atJoint = 0;
  const QORMathPoint2D start = reference.GetStartPoint(atJoint), end = reference.GetEndPoint(atJoint);
  // With both ends inside a break nothing of the reference is drawn. The empty list is a proper
  // answer, which ReduceItemsOnReference accepts for a point or line.
  if (isInBreak(start) && isInBreak(end)) {
    items.RemoveAll();
    return S_OK;
  }
  // A slanting line runs beside its own place behind a break. Where that takes its middle, an end tells which way.
  for (const QORMathPoint2D& each : {point, start, end}) {
    // The first of middle, start and end that the view can place is used. If none can be placed,
    // the middle stays as it was.
    if (QORAnnViewContAccessTool::ComputeCoordsInBrokenView(view, each, broken) != S_OK) continue;
    point = broken;
    break;
  }
  // Used for a line only: for a point the filter below returns before it gets to the direction.
  const QORMathDirection2D along(end - start);
  Keep(items, [&](const QORIDrawItem_var& item) {
    const QORAnn2DGeometry flat = Flat(item);
    const QORAnn2DType type = flat.GetGeometryType();
    const QORMathPoint2D middle = flat.GetReferencePt(nullptr);
    // A point matches only a point, within the length tolerance.
    if (reference.GetGeometryType() == d2Point) return type == d2Point && middle.DistanceTo(point) <= near;
    const QORMathPoint2D from = flat.GetStartPoint(atJoint), to = flat.GetEndPoint(atJoint);
    constexpr double parallel = 1e-4;
    // Only the support is compared, so several pieces of one line can all pass.
    if (type == d2Line) return SameLineSupport(point, along, from, QORMathDirection2D(to - from), near, parallel) != 0;
    // The view draws a curve where one is so flat that it is measured as a line, like the rim of a small hole in a
    // large drum.
    const QORMathLine2D line(point, along);
    // A curve has to stay close at both ends and in the middle, since an arc can have its two ends
    // on the line and still bulge away from it.
    return type == d2Curve && line.DistanceTo(from) <= near && line.DistanceTo(middle) <= near &&
           line.DistanceTo(to) <= near;
  });
  return ReduceToOne(reference, items);
}

// Drops other lines of the same kind of face than the one that the connector remembers: its axis is no silhouette.
void KeepOfRecord(const QORIDrwConnector_var& connector, QORAnnSurfType type, Items& items) {
  QORAnnAssociativity wanted;
  // Works only for connectors that ask for it and whose stored record is read with exactly S_OK;
  // S_FALSE leaves the list unchanged as well.
  if (!QORDrwConnectorFeat::Of(connector)->Has(CntrMatchesAssociativity) ||
      connector->GetStoredAssociativity(wanted) != S_OK)
    return;
  Keep(items, [&](const QORIDrawItem_var& item) {
    QORAnnAssociativity record;
    QORAnnSurfType ofItem = stUndef;
    const HRESULT result =
        QORAnnDrawItemToolbox::GetDrawItemAssociativity(item, QORAnnConfiguration::AnnGvqConfig, record, ofItem);
    // An item goes only when its record can be read, its surface type is the same, and its contour
    // or sub-element differs. An unreadable item is kept in doubt.
    return FAILED(result) || ofItem != type ||
           (record.Contour == wanted.Contour && record.SubElement == wanted.SubElement);
  });
}

}  // namespace

// Takes the matching bit out of the mode for a connector that is reduced on a reference other than
// a point or line, so that a search with the new mode is not cut down to one item. In other cases
// the mode comes back unchanged.
int QORCntrUtilities::GetModeForAny(const QORIDrwConnector_var& connector, int mode) {
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  QORAnn2DGeometry reference;
  const bool isRound = feature && feature->Has(CntrReducedOnReference) &&
                       SUCCEEDED(GetReference(connector, reference)) && !IsStraight(reference);
  return isRound ? mode & ~CntrItemsMatching : mode;
}

// Needs a view and at least one item. GetReference supplies the geometry that decides which of the
// two reductions runs.
HRESULT ReduceItemsOnReference(const QORIDrwConnector_var& connector, Items& items) {
  const QORIView_var view = QORViewOf(connector);
  if (AnnMissing(view) || AnnFails(items.Size() > 0)) return E_UNEXPECTED;
  QORAnn2DGeometry reference;
  if (FAILED(QORCntrUtilities::GetReference(connector, reference))) return E_FAIL;
  const bool isStraight = IsStraight(reference);
  const HRESULT result = isStraight ? ReduceOnPointOrLine(reference, view, items) : ReduceToOne(reference, items);
  // None left is accepted for a point or line, which may lie in a break. Another reference must
  // end with exactly one.
  const bool isSingle = items.Size() == 1 || (isStraight && !items.Size());
  return AnnFails(SUCCEEDED(result) && isSingle) ? E_UNEXPECTED : S_OK;
}

HRESULT RefineItemsOnCell(const QORIDrwConnector_var& connector, Items& items, const QORFace_var& face) {
  if (!items.Size()) return E_FAIL;
  // The face narrows the list only when there is a choice, and only if at least one item belongs
  // to it.
  if (face && items.Size() > 1) {
    Items ofFace = items;
    Keep(ofFace, [&face](const QORIDrawItem_var& item) {
      QORListPtrQORFace faces;
      item->GetFaces(faces);
      return faces.Locate(face) != 0;
    });
    if (ofFace.Size()) items = std::move(ofFace);
  }
  QORDrwConnectorFeat* feature = QORDrwConnectorFeat::Of(connector);
  // A connector whose cell comes from its link asks for the located cells, another for its
  // topology result. Only the first cell is used below.
  const QORListValQORBaseUnknown_var cells =
      feature->Has(CntrCellFromLink) ? feature->GetLocatedCells() : feature->GetTopologyResult();
  const QORCell_var cell = cells.Size() ? cells[1] : nullptr;
  // Without a cell there is nothing more to go by, so what is left counts as the answer.
  if (!cell) return S_OK;
  const QORAnnSurfType type =
      QORAnnSurfEval(cell, QORAnnSurfEval::Recognised, QORAnnConfiguration::AnnGvqConfig).GetSurfType();
  // These are the surfaces that can show a silhouette or an axis in a view, so several items may
  // stand for one face.
  const bool isRound =
      type == stCylinder || type == stCone || type == stSphere || type == stTorus || type == stRevolution;
  QORAnn2DGeometry reference;
  const bool hasReference = SUCCEEDED(QORCntrUtilities::GetReference(connector, reference));
  // Without a reference no distance can be measured, so the first item is taken. KeepOfRecord may
  // still drop it.
  if (isRound && !hasReference) {
    items = {items[1]};
    KeepOfRecord(connector, type, items);
    return S_OK;
  }
  // A cell that is neither round nor an edge, such as a flat face, keeps all its items unless it
  // comes from the link.
  if (!isRound && !QOREdge_var(cell) && !feature->Has(CntrCellFromLink)) return S_OK;
  // Has to come before the search for the nearest, or an item on another support could win by its
  // distance.
  if (isRound) KeepOnSupport(reference, items, GetAnnTolerance(AnnLength));

  // Serves when there is no reference. The list cannot be empty here, since the steps above
  // replace it only with a list that has items.
  QORIDrawItem_var nearest = items[1];
  if (hasReference) {
    const QORIDrwEltInView_var element = connector;
    const QORIView_var view = element->GetParentView();
    QORMathPoint2D point = reference.GetReferencePt(nullptr), broken;
    // Items are measured where the broken view draws them, so the point has to be moved there too.
    if (QORAnnViewContAccessTool::ComputeCoordsInBrokenView(view, point, broken) == S_OK) point = broken;
    nearest = FindNearest(point, items, anyKind);
  }
  if (isRound) {
    if (nearest) items = {nearest};
    KeepOfRecord(connector, type, items);
  } else if (nearest) {
    // An edge may be drawn in several pieces. All that share the nearest one's support stay,
    // within a thousandth of the usual tolerance so that a close parallel line is not taken in.
    KeepOnSupport(Flat(nearest), items, GetDrwTolerance(AnnLength) / 1000);
  }
  return S_OK;
}

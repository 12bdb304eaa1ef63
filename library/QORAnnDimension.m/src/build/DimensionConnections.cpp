// How a dimension holds on to what it measures: its subscriptions, and extension lines that reach into space.
#include <algorithm>
#include <optional>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/records.h"
#include "host/modeler/places.h"
#include "host/modeler/topology.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

namespace {

void Connect(const QORIDrwSubscriber_var& subscriber) {
  if (subscriber && !subscriber->IsConnected()) subscriber->DoConnection();
}

}  // namespace

void QORDrwDimDimensionMdl::RelinkConstraint(QORDrwDimBuildOrigin origin) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwSubscriber_var subscriber = GetImpl();
  if (AnnMissing(dimension) || origin == DrwOriginProperty || AnnMissing(subscriber)) return;
  Connect(subscriber);

  const QORICst_var constraint = dimension->GetDimCst();
  if (!QORIDrwDimRepresentation_var(constraint)) return;
  const QORListValQORBaseUnknown_var elements = constraint->GetElementList();
  // It hears itself of changes of what is drawn; those of a part reach it through their connectors.
  bool followsDrawing = std::any_of(elements.begin(), elements.end(), QORAnnServices::IsDrawn);
  if (!followsDrawing) {
    QORListValQORBaseUnknown_var limits;
    GetLimitingElements(limits);
    for (const QORBaseUnknown_var& limit : limits) followsDrawing = followsDrawing || QORI2DPoint_var(limit);
  }
  const QORIContainer_var own = QORISpecObject_var(GetImpl())->GetFeatContainer();
  if (!followsDrawing || !(own == QORISpecObject_var(constraint)->GetFeatContainer())) return;
  // Also when it is connected: an element that was gone may be back.
  if (const QORIDrwSubscriber_var early = QORDrwDimServices::GetDimensionEarly(dimension)) early->DoConnection();
  if (origin != DrwOriginPaste) return;
  for (const QORBaseUnknown_var& element : elements) {
    const QORIDrwSubscriber_var connector = QORIDrwConnector_var(element);
    if (connector && connector->IsConnected()) connector->RemoveConnection();
    if (connector) connector->DoConnection();
  }
}

namespace {

// The gap of a line is kept where it is drawn: in the plane of the view, or in space.
void MoveGap(double& from, double& to) {
  if (from != 0 && to == 0) to = from;
  from = 0;
}

// Where a line that comes from the point first meets the cell. A face that the line runs along is met at its border, as
// every flat side of a part is; nothing is met beside a cell.
std::optional<QORMathPoint> FindAnchor(const QORCell_var& cell, const QORMathPoint& start,
                                       const QORMathDirection& direction) {
  QORListValQORBaseUnknown_var candidates{cell};
  if (const QORFace_var face = cell) candidates.Append(face->ListEdges());
  std::optional<QORMathPoint> nearest;
  for (const QORCell_var candidate : candidates) {
    QORMathPoint place = start;
    if (const QORVertex_var corner = candidate)
      place = start + ((corner->GetPoint()->GetPoint() - start) * direction) * direction;
    else
      QORAnnPXMServices::GetNearestIntersectionPoint(candidate, start, start + direction, place);
    // The line meets the whole curve or surface, of which the cell is a piece.
    const bool isMet = place != start && QORCellPlace::GetDistance(place, candidate) < GetDrwTolerance(DrwLength);
    if (isMet && (!nearest || start.DistanceTo(place) < start.DistanceTo(*nearest))) nearest = place;
  }
  return nearest;
}

}  // namespace

void QORDrwDimDimensionMdl::AnchorExtensionLinesOn3D(const QORICst_var& constraint,
                                                     const QORIDrwDimExtensionLine3D_var& lines) {
  const QORIAnn3DPosition_var position = GetImpl();
  QORMathPlane plane;
  // A dimension of a drawing has no plane in space, and its lines stay in the view.
  const bool isInSpace = position && SUCCEEDED(position->GetPlane(plane));
  if (isInSpace) plane.SetOrigin(plane.GetOrigin() + position->GetOffset() * plane.GetNormal());

  QORMathPoint2D feet[2];
  lines->GetExtLinePoints(&feet[0].x, &feet[1].x, nullptr);
  double gaps[2], gapsInSpace[2];
  lines->GetGaps(gaps[0], gaps[1]);
  lines->Get3DGaps(gapsInSpace[0], gapsInSpace[1]);
  QORMathPoint anchors[2];
  unsigned char flags[2] = {0, 0};
  const QORIDrwConnector_var first = constraint ? constraint->GetElement(1) : QORBaseUnknown_var();
  if (constraint && !first) return;
  for (int i = 0; i < 2 && constraint; ++i) {
    QORIDrwConnector_var connector = constraint->GetElement(i + 1);
    if (!connector) connector = first;
    QORCell_var cell;
    unsigned char meets = 1;
    std::optional<QORMathPoint> anchor;
    if (isInSpace && SUCCEEDED(connector->GetPointedCell(cell.Receive())) && cell &&
        SUCCEEDED(QORAnnPXMServices::IntersectSurfaceWithCell(cell, plane, meets)) && !meets)
      anchor = FindAnchor(cell, plane.EvalPoint(feet[i].x, feet[i].y), plane.GetNormal());
    flags[i] = anchor.has_value();  // a line that doesn't meet its element stays in the view
    if (anchor) {
      anchors[i] = *anchor;
      MoveGap(gaps[i], gapsInSpace[i]);
    } else {
      MoveGap(gapsInSpace[i], gaps[i]);
    }
  }
  lines->SetGaps(gaps[0], gaps[1]);
  lines->Set3DGaps(gapsInSpace[0], gapsInSpace[1]);
  lines->Set3DExtLinePoints(&anchors[0].x, &anchors[1].x);
  lines->SetExtLineLine3D(flags[0], flags[1]);
}

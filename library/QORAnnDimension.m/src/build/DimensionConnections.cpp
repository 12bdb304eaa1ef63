// How a dimension holds on to what it measures: its subscriptions, and extension lines that reach into space.
#include <algorithm>

#include "host/drawing/annotation_parts.h"
#include "host/modeler/topology.h"
#include "host/sketch/constraints.h"
#include "host/sketch/elements.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

namespace {

void Connect(const QORIDrwSubscriber_var& subscriber) {
  if (subscriber && !subscriber->IsConnected()) subscriber->DoConnection();
}

// Elements whose changes the dimension hears of itself; those of a part reach it through their connectors.
bool IsDrawn(const QORBaseUnknown_var& element) {
  return QORAnnServices::IsIDMxxx2DElt(element) || QORAnnServices::IsTechnoLinkCntr(element);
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
  bool followsDrawing = std::any_of(elements.begin(), elements.end(), IsDrawn);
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
    // A line that doesn't meet its element stays in the view.
    const QORMathPoint start = plane.EvalPoint(feet[i].x, feet[i].y);
    QORMathPoint anchor = start;
    if (isInSpace && SUCCEEDED(connector->GetPointedCell(cell.Receive())) && cell &&
        SUCCEEDED(QORAnnPXMServices::IntersectSurfaceWithCell(cell, plane, meets)) && !meets)
      QORAnnPXMServices::GetNearestIntersectionPoint(cell, start, start + plane.GetNormal(), anchor);
    flags[i] = !(anchor == start);
    if (flags[i]) {
      anchors[i] = anchor;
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

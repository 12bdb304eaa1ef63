// Whether a dimension can be seen where it stands.
#include <algorithm>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/constraints.h"
#include "host/drawing/generated.h"
#include "interfaces/dimension_line.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

// A record that can't be read counts as not on an axis.
bool IsOnAxis(const QORIDrwConnector_var& connector) {
  QORAnnAssociativity record;
  return SUCCEEDED(connector->GetStoredAssociativity(record)) && record.IsOnAxis();
}

// S_FALSE: that can't be told here.
HRESULT FindLines(const QORIDrwDimDimension_var& dimension, const QORIDrwConnector_var& connector, int mode,
                  QORListValQORIDrawItem_var& items) {
  // No line is drawn for an axis or a centre: they are there with whatever has them. And a half section shows one side
  // of what is measured across a cylinder.
  const int type = dimension->GetDimensionType();
  const bool isAnyOfFace = IsOnAxis(connector) || type == DrwDimRadiusCylinder || type == DrwDimDiameterCylinder;
  // Just CntrItemsMatching is taken out for these; the caller's other flags stay. For anything
  // else GetModeForAny chooses the mode from the connector.
  const int sought = isAnyOfFace ? mode & ~CntrItemsMatching : QORCntrUtilities::GetModeForAny(connector, mode);
  return QORCntrUtilities::GetGenItems(connector, items, sought);
}

// A circle, or else the box around all lines, that a detail view shows the inside of.
class Clip {
 public:
  explicit Clip(const QORIDetail_var& detail) {
    QORListValQORBaseUnknown_var profile;
    detail->GetProfile(profile);
    for (const QORBaseUnknown_var& element : profile) {
      const QORAnn2DGeometry geometry(element, QORAnnConfiguration::AnnGvqConfig);
      // The first circle wins: once radius_ is set, a later one fails this test and isn't a line
      // either.
      if (const auto* circle = geometry.Get<QORAnnCircle2D>(); circle && radius_ < 0) {
        centre_ = circle->GetCenter().AsPoint();
        radius_ = circle->GetRadius();
      } else if (geometry.GetGeometryType() == d2Line) {
        box_.AddInside(geometry.GetStartPoint());
        box_.AddInside(geometry.GetEndPoint());
      }
    }
  }
  bool IsCircle() const { return radius_ >= 0; }
  // A point exactly on the circle is outside: with radius 10, a distance of 9.9 is shown and one
  // of 10 isn't. A profile with neither circle nor line leaves the box empty, and then every point
  // is shown.
  bool Shows(const QORMathPoint2D& point) const {
    if (IsCircle()) return point.DistanceTo(centre_) < radius_;
    return box_.IsEmpty() || box_.IsContaining(point);
  }

 private:
  QORMathPoint2D centre_;
  // Negative as long as no circle was found, which is what IsCircle tests.
  double radius_ = -1;
  QORMathBox2D box_;
};

// Of what the view has no line for: it may also be hidden by itself, and reach beyond the break.
bool IsInBreak(const QORIView_var& view, const QORIDrwConnector_var& connector) {
  QORAnn2DGeometry geometry;
  const auto isCutOut = [&view](const QORMathPoint2D& place) {
    QORMathPoint2D border;
    return QORAnnViewContAccessTool::ComputeCoordsInBrokenView(view, place, border) == S_FALSE;
  };
  // Both points have to be cut out, so an element that has one of them outside the break doesn't
  // count. Without a reference geometry the answer is no.
  return SUCCEEDED(QORCntrUtilities::GetReference(connector, geometry)) && isCutOut(geometry.GetDefaultSelectionPt()) &&
         isCutOut(geometry.GetEndPoint());
}

}  // namespace

// S_OK means hidden. E_FAIL stands for shown as well as for what can't be told, so a caller can't
// tell these apart.
HRESULT QORAnnServices::IsDimOnHideGeometry(const QORIDrwDimDimension_var& dimension, const QORBaseUnknown_var& first,
                                            const QORBaseUnknown_var& second, const QORBaseUnknown_var& third,
                                            int anyHidden) {
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  const QORIView_var view = dimension->GetView();
  const QORIDrwResult_var result = view;
  if (view && (!result || !result->GetHlrView())) return E_FAIL;
  QORIDrwConnector_var connectors[] = {first, second, third};
  const QORIDimCst_var constraint = dimension->GetDimCst();
  // The elements of the constraint step in only when the caller gave no usable connector at all; a
  // single one given is judged alone.
  if (!connectors[0] && !connectors[1] && !connectors[2] && constraint) {
    QORBaseUnknown_var elements[3];
    constraint->GetElements(nullptr, &elements[0], &elements[1], &elements[2]);
    std::copy(elements, elements + 3, connectors);
  }
  int count = 0, shown = 0;
  for (const QORIDrwConnector_var& connector : connectors) {
    if (!connector || QORCntrUtilities::HasTechnoLink(connector)) continue;
    const int state = QORDrwDimServices::IsParentAvailable(connector);
    if (state == DimParentConverted) continue;
    // One such parent ends the whole question, whatever was counted before it, while a converted
    // one is merely left out.
    if (state == DimParentUnreadable || state == DimParentGone) return E_FAIL;
    QORListValQORIDrawItem_var items;
    // What can't be told goes into neither number. If it were counted, its empty list would make
    // it look hidden.
    if (FindLines(dimension, connector, CntrItemsUsual | CntrItemsNotSmooth, items) == S_FALSE) continue;
    ++count;
    shown += items.Size() > 0;
  }
  // With two elements counted and one shown, anyHidden gives 1 < 2, hidden; without it shown would
  // have to be 0, so the dimension isn't hidden. When nothing was counted it isn't hidden either
  // way.
  const bool isHidden = count > 0 && (anyHidden ? shown < count : shown == 0);
  return isHidden ? S_OK : E_FAIL;
}

bool QORAnnServices::IsCutAway(const QORIDrwDimDimension_var& dimension) {
  const QORIView_var view = dimension->GetView();
  const QORIDftGenData_var data = view ? view->GetGenerationData() : QORIDftGenData_var();
  const QORICst_var constraint = dimension->GetDimCst();
  const bool isSection = data && data->GetSection(), isDetail = data && data->GetDetail();
  if (!constraint || !data || (!isSection && !isDetail && !data->GetBreak())) return false;
  // One element that is cut away is enough.
  return std::ranges::any_of(constraint->GetElementList(), [&](const QORIDrwConnector_var& connector) {
    QORListValQORIDrawItem_var items;
    // Whatever can't be judged passes as shown, so that only a lookup that really came back
    // without lines can count as cut away.
    const bool isShown = !connector || QORCntrUtilities::HasTechnoLink(connector) ||
                         FindLines(dimension, connector, CntrItemsUsual, items) == S_FALSE || items.Size() > 0;
    // In a section a missing line settles it, even if the view is a detail too. Elsewhere the
    // element may still lie on a wall that is shown, and in a view that is only broken it must
    // also lie in the break.
    if (isShown || isSection) return !isShown;
    return !QORCntrTopoUtilities::IsOnShownWall(connector) && (isDetail || IsInBreak(view, connector));
  });
}

HRESULT QORAnnServices::IsInsideClip(const QORISpecObject_var& element) {
  const QORIDrwDimDimension_var dimension = element;
  const QORIDrwLeader_var leader = element;
  const QORIDrwEltInView_var inView = element;
  const QORIView_var view = dimension          ? dimension->GetView()
                            : leader && inView ? inView->GetParentView()
                                               : QORIView_var();
  const QORIDftGenView_var generated = view;
  const QORIDftGenData_var data = generated ? generated->GetGenerationData() : QORIDftGenData_var();
  const QORIDetail_var detail = data ? data->GetDetail() : QORIDetail_var();
  if (!detail) return E_FAIL;
  if (const int status = detail->GetStatus()) return status;
  const Clip clip(detail);
  // The leader can't be null here: without a dimension there is a view, and so a detail, only if
  // the element is a leader that stands in a view.
  if (!dimension) return clip.Shows(leader->GetPoint(1)) ? S_OK : S_FALSE;

  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  const QORIDrwDimExtensionLine_var extension = dimension->GetExtensionLine();
  if (!line || !extension) return E_FAIL;
  const int type = dimension->GetDimensionType();
  const bool hasNoExtension = type == DrwDimRadius || type == DrwDimDiameter || type == DrwDimFillet;
  double ends[2][2];
  // Only a circular clip looks at the dimension line of a radius, diameter or fillet; with a box
  // these too are judged by the points of the extension lines.
  if (clip.IsCircle() && hasNoExtension)
    line->GetDimLinePoints(ends[0], ends[1], nullptr);
  else
    extension->GetExtLinePoints(ends[0], ends[1], nullptr);
  // One end inside is enough for S_OK; S_FALSE needs both outside.
  return clip.Shows(QORMathPoint2D(ends[0])) || clip.Shows(QORMathPoint2D(ends[1])) ? S_OK : S_FALSE;
}

/*
 * Works out the extension lines that bridge the space between the end of an edge and an annotation
 * or leader point lying beyond it. GetExtensionLinePropOnObj picks a style, then takes the leaders
 * found by ListLeaders or, without any, the element itself. Each candidate goes to AddLine, which
 * asks GetLineEndAtEdge whether a line is needed and where it stops. Results are appended to the
 * caller's lists, two points and one thickness per line, so the lists must be kept in step.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnToolbox.h"

#include <algorithm>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "interfaces/annotation.h"
#include "interfaces/kinds.h"
#include "interfaces/public.h"
#include "library/QORAnnBase.m/LocalInterfaces/ExtensionLine.h"
#include "library/QORAnnBase.m/LocalInterfaces/Leaders.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

bool LiesOnCurve(const QORIDrwAssociativeOrientation_var& tie, const QORMathTransformation2D& transformation,
                 const QORMathPoint2D& point) {
  // A matrix with determinant 0 has no inverse to take the point back to the curve.
  if (transformation.GetMatrix().GetDeterminant() == 0) return false;
  const QORIDrwMarkupable_var curve = tie->GetReferenceGeometry();
  QORMathPoint2D foot;
  // The foot is searched in the curve's own coordinates but compared after transformation, so the
  // tolerance applies to the same space as the point.
  return QORTextBasicServices::GetPointForAssocPos(curve, transformation.Inverse() * point, foot) == S_OK &&
         point.DistanceTo(transformation * foot) <= GetDrwTolerance(DrwLength);
}

}  // namespace

// For an edge from (0, 0) to (10, 0) and a gap of 1, the point (15, 0) lies beyond the nearer end,
// and the line stops at (11, 0). The point (5, 0) lies on the edge and needs none. lineEnd is
// written only when the result is true.
bool GetLineEndAtEdge(const QORIDrwAssociativeOrientation_var& tie, const QORMathTransformation2D& transformation,
                      const QORMathPoint2D& from, double gap, QORMathPoint2D& lineEnd) {
  QORMathPoint2D start, end;
  const HRESULT edge = tie->GetEndPoints(start, end);
  if (FAILED(edge)) return false;
  start = transformation * start;
  end = transformation * end;
  const double tolerance = GetDrwTolerance(DrwLength);
  // An edge this short gives no usable direction for the line and the gap below.
  if (start.DistanceTo(end) < tolerance) return false;
  const bool isNearStart = from.DistanceTo(start) <= from.DistanceTo(end);
  const QORMathPoint2D near = isNearStart ? start : end;
  const QORMathPoint2D far = isNearStart ? end : start;
  // Besides needing no line, a point on the end would leave near - from without a direction.
  if (from.DistanceTo(near) <= tolerance) return false;
  const QORMathLine2D line(start, end);
  if (line.DistanceTo(from) <= tolerance) {
    const double along = line.Project(from);
    if (along >= 0 && along <= start.DistanceTo(end)) return false;
    lineEnd = near + gap * QORMathDirection2D(near - far);
    return true;
  }
  // GetEndPoints reports a curved edge by S_FALSE. A point off the line of a straight edge gets no
  // extension.
  const bool isCurved = edge == S_FALSE;
  if (!isCurved || LiesOnCurve(tie, transformation, from)) return false;
  // Here the gap opens from the end towards the point: with the end at (10, 0), the point at (10,
  // 5) and a gap of 1, the line stops at (10, 1).
  lineEnd = near - gap * QORMathDirection2D(near - from);
  return true;
}

namespace {

// The gap separates the line from the edge, and the overrun carries it past the annotation point.
// These defaults hold for elements and standards that StyleOf does not know.
struct LineStyle {
  double gap = 1.0, overrun = 1.0;
  int thickness = 1;
  bool isBehindText = false;  // the overrun counts from the far side of the text
};

struct Lines {
  QORListValQORMathPoint2D& points;
  QORRawCollint& thicknesses;
};

void ReadRoughnessStyle(const QORBaseUnknown_var& element, LineStyle& style) {
  QORIDftStandard_var standard;
  const QORIDftElementWithStandard_var owner = element;
  if (!owner || FAILED(owner->GetStandard(standard.Receive())) || !standard) return;
  const std::string path = "Annotation.Roughness.ExtensionLine.";
  // Reading into a local keeps the default when the standard lacks the value.
  const auto readLength = [&](const char* name, double& value) {
    double read;
    if (SUCCEEDED(standard->GetDoubleValue((path + name).c_str(), 1, &read))) value = read;
  };
  readLength("GapToSurf", style.gap);
  readLength("Overrun", style.overrun);
  int thickness;
  if (SUCCEEDED(standard->GetIntegerValue((path + "Thickness.LineThickness").c_str(), 1, &thickness)))
    style.thickness = thickness;
  QORUnicodeString text;
  if (SUCCEEDED(standard->GetStringValue((path + "LengthSymbol").c_str(), 1, text))) style.isBehindText = text == "Yes";
  // This has to follow the reading of the thickness, because any behaviour but "Fixed" replaces
  // the number with -1.
  if (SUCCEEDED(standard->GetStringValue((path + "Thickness.Behavior").c_str(), 1, text)) && text != "Fixed")
    style.thickness = -1;
}

LineStyle StyleOf(const QORBaseUnknown_var& element) {
  LineStyle style;
  if (QORIDrwRough_var(element)) {
    ReadRoughnessStyle(element, style);
  } else if (QORIDrwDatumFeature_var(element) || QORIDrwDatumTarget_var(element)) {
    static constexpr struct {
      const char* standard;
      double gap, overrun;
    } datums[] = {{"ISO", 1.0, 2.0}, {"ANSI", 1.5875, 3.175}, {"ASME", 1.5875, 3.175}, {"JIS", 0.0, 2.0}};
    const QORUnicodeString standard = QORAnnViewContAccessTool::GetDrwStandardName(element);
    for (const auto& row : datums)
      if (standard == row.standard) style.gap = row.gap, style.overrun = row.overrun;
  }
  // Dividing by the view scale keeps the sizes constant on the sheet: an overrun of 2 in a view at
  // 0.5 becomes 4, which is drawn as 2.
  const double scale = QORDftModelToolbox::GetScaleOfView(QORViewOf(element));
  style.gap /= scale;
  style.overrun /= scale;
  return style;
}

// How far the text of an annotation reaches from a point in a direction.
double ReachOfText(const QORBaseUnknown_var& element, const QORMathPoint2D& point,
                   const QORMathDirection2D& direction) {
  const QORIDrwAnnotationComponent_var component = element;
  if (!component) return 0;
  QORMathPoint2D corners[4];
  component->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
  double reach = 0;
  // The product is the length of the corner along the direction. Starting from 0, text that lies
  // wholly on the other side adds nothing.
  for (const QORMathPoint2D& corner : corners) reach = std::max(reach, (corner - point) * direction);
  return reach;
}

void AddLine(const QORIDrwAssociativeOrientation_var& tie, const QORMathPoint2D& point, const LineStyle& style,
             const QORBaseUnknown_var& textOwner, const Lines& lines) {
  QORMathPoint2D lineEnd;
  if (!GetLineEndAtEdge(tie, QORMathTransformation2D(), point, style.gap, lineEnd)) return;
  QORMathPoint2D lineStart = point;
  // When the gap just fills the distance, both points coincide and have no direction, so the
  // overrun is left out. Otherwise, for a point at (15, 0), an end at (11, 0) and an overrun of 1,
  // the line starts at (16, 0); text reaching 6 further moves that to (22, 0).
  if (point.DistanceTo(lineEnd) > 0) {
    const QORMathDirection2D away = point - lineEnd;
    lineStart += (style.overrun + (textOwner ? ReachOfText(textOwner, point, away) : 0)) * away;
  }
  lines.points.Append(lineStart);
  lines.points.Append(lineEnd);
  lines.thicknesses.Append(style.thickness);
}

// A leader without a tie is no error and adds no line. ExternalLeaders narrows the choice to ties
// with an external connector.
HRESULT AddLineOfLeader(const QORIDrwLeader_var& leader, const LineStyle& style,
                        QORDrwAnnToolbox::GetExtentionLineStrategy strategy, const Lines& lines) {
  if (AnnMissing(leader)) return E_UNEXPECTED;
  const QORIDrwAssociativeOrientation_var tie = leader->GetAssociativeOrientation();
  if (!tie) return S_OK;
  const QORIAnnIsolate_var isolate = tie;
  if (AnnMissing(isolate)) return E_UNEXPECTED;
  if (strategy == QORDrwAnnToolbox::AllLeaders ||
      (strategy == QORDrwAnnToolbox::ExternalLeaders && isolate->HaveExternalConnector()))
    AddLine(tie, leader->GetPoint(1), style, nullptr, lines);
  return S_OK;
}

}  // namespace

HRESULT QORDrwAnnToolbox::GetExtensionLinePropOnObj(QORBaseUnknown_var element, QORListValQORMathPoint2D& points,
                                                    QORRawCollint& thicknesses, GetExtentionLineStrategy strategy) {
  if (AnnMissing(element)) return E_UNEXPECTED;
  const LineStyle style = StyleOf(element);
  const Lines lines = {points, thicknesses};
  const std::vector<HeldLeader> leaders = ListLeaders(element);
  // The first failure ends the loop, but lines appended before it stay in the caller's lists.
  for (const auto& [leader, holder] : leaders)
    if (const HRESULT result = AddLineOfLeader(leader, style, strategy, lines); FAILED(result)) return result;
  if (!leaders.empty()) return S_OK;
  // Reached by a leader that holds no leaders itself; one that does is represented by those alone.
  if (const QORIDrwLeader_var leader = element) return AddLineOfLeader(leader, style, strategy, lines);
  const QORIDrwAnnotationComponent_var component = element;
  if (AnnMissing(component)) return E_UNEXPECTED;
  QORIDrwAssociativeOrientation_var tie;
  // Without leaders, only a roughness symbol draws a line from its own position.
  if (QORIDrwRough_var(element)) component->GetAssociativeOrientation(tie);
  if (!tie) return S_OK;
  QORMathPoint2D position;
  component->GetPosition(position.x, position.y);
  AddLine(tie, position, style, style.isBehindText ? element : QORBaseUnknown_var(), lines);
  return S_OK;
}

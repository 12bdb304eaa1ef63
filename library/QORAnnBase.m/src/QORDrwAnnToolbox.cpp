/*
 * Works out the extension lines that join an annotation to an edge which ends before reaching it.
 * GetExtensionLinePropOnObj settles the style once, from the kind of annotation, its standard and
 * the view's scale. It then walks the leaders and their branches or, for a roughness symbol
 * without leaders, takes the symbol's own position. Each tie to an edge goes through AddLine,
 * which asks GetLineEndAtEdge whether a line is needed and where it ends. Results are appended to
 * the caller's lists, two points and one thickness for each line, and the lists aren't emptied
 * first.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnToolbox.h"

#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "interfaces/annotation.h"
#include "interfaces/kinds.h"
#include "interfaces/public.h"
#include "library/QORAnnBase.m/LocalInterfaces/ExtensionLine.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

bool GetLineEndAtEdge(const QORMathPoint2D& start, const QORMathPoint2D& end, bool isCurved, const QORMathPoint2D& from,
                      double gap, QORMathPoint2D& lineEnd) {
  const double tolerance = GetDrwTolerance(1);
  // Too short an edge has no usable direction.
  if (start.DistanceTo(end) < tolerance) return false;
  const bool isNearStart = from.DistanceTo(start) <= from.DistanceTo(end);
  const QORMathPoint2D near = isNearStart ? start : end;
  const QORMathPoint2D far = isNearStart ? end : start;
  const QORMathLine2D line(start, end);
  if (line.DistanceTo(from) <= tolerance) {
    const double along = line.Project(from);
    // The point lies on the edge itself, so there is nothing to bridge.
    if (along >= 0 && along <= start.DistanceTo(end)) return false;
    // Beyond the edge by the gap: for an edge from (0, 0) to (10, 0), a point at (15, 0) and a gap
    // of 1, the line ends at (11, 0).
    lineEnd = near + gap * QORMathDirection2D(near - far);
    return true;
  }
  // Off the edge's line only a curved edge gets a line, which stops short of the edge's end by the
  // gap: with near at (10, 0), from at (10, 5) and a gap of 1, it ends at (10, 1).
  if (isCurved) lineEnd = near - gap * QORMathDirection2D(near - from);
  return isCurved;
}

namespace {

// The defaults hold for the kinds of annotations and the standards that StyleOf finds no values
// for.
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
  const auto readLength = [&](const char* name, double& value) {
    // A variable of its own, so that a failed read can't disturb the default.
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
  // Comes after the thickness, because -1 has to replace the one just read.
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
  const QORIDrwEltInView_var inView = element;
  const QORIView_var view = inView ? inView->GetParentView() : QORIView_var();
  const QORIDftViewMakeUp_var makeUp = view ? QORDftModelToolbox::FindMakeup(view) : QORIDftViewMakeUp_var();
  double scale = 0;
  if (makeUp) makeUp->GetScale(scale);
  // Cancels the view's scale: at 0.5 a gap of 1 becomes 2, which the view shows as 1 again.
  // Without a view or its make-up the scale is 0 and the lengths stay.
  if (scale != 0) {
    style.gap /= scale;
    style.overrun /= scale;
  }
  return style;
}

// From the point to the far side of the annotation's text, seen from the edge.
double DepthOfText(const QORBaseUnknown_var& element, const QORMathPoint2D& point, const QORMathPoint2D& end) {
  const QORIDrwAnnotationComponent_var component = element;
  if (!component) return 0;
  QORMathPoint2D corner1, corner2, corner3, corner4;
  component->GetTextBox(corner1, corner2, corner3, corner4);
  // The cross product of two directions is the sine of the angle between them; below 1e-6 the
  // second corner counts as lying on the line.
  const bool isAlong = std::abs(Cross(QORMathDirection2D(end - point), QORMathDirection2D(corner2 - point))) < 1e-6;
  return point.DistanceTo(isAlong ? corner1 : corner2);
}

void AddLine(const QORIDrwAssociativeOrientation_var& tie, const QORMathPoint2D& point, const LineStyle& style,
             const QORBaseUnknown_var& textOwner, const Lines& lines) {
  QORMathPoint2D start, end, lineEnd;
  const HRESULT edge = tie->GetEndPoints(start, end);
  // S_FALSE isn't a failure here: it marks a curved edge.
  if (FAILED(edge) || !GetLineEndAtEdge(start, end, edge == S_FALSE, point, style.gap, lineEnd)) return;
  const double length = style.overrun + (textOwner ? DepthOfText(textOwner, point, lineEnd) : 0);
  // Equal points have no direction, so the line shrinks to the point and gets no overrun.
  const bool isShort = point.DistanceTo(lineEnd) == 0;
  // The line starts behind the point: with the point at (15, 0), the line's end at (11, 0) and a
  // length of 2, it starts at (17, 0).
  lines.points.Append(isShort ? point : point + length * QORMathDirection2D(point - lineEnd));
  lines.points.Append(lineEnd);
  lines.thicknesses.Append(style.thickness);
}

HRESULT AddLinesOfLeader(const QORIDrwLeader_var& leader, const LineStyle& style,
                         QORDrwAnnToolbox::GetExtentionLineStrategy strategy, const Lines& lines) {
  if (AnnMissing(leader)) return E_UNEXPECTED;
  if (const QORIDrwAssociativeOrientation_var tie = leader->GetAssociativeOrientation()) {
    const QORIAnnIsolate_var isolate = tie;
    if (AnnMissing(isolate)) return E_UNEXPECTED;
    if (strategy == QORDrwAnnToolbox::AllLeaders ||
        (strategy == QORDrwAnnToolbox::ExternalLeaders && isolate->HaveExternalConnector()))
      AddLine(tie, leader->GetPoint(1), style, nullptr, lines);
  }
  const QORIDrwEltWithLeader_var branches = leader;
  if (AnnMissing(branches)) return E_UNEXPECTED;
  // Branches are leaders themselves and can have branches, hence the recursion. The first failure
  // ends it, and lines already appended stay in the lists.
  for (int i = 1; i <= branches->GetNbLeader(); ++i)
    if (const HRESULT result = AddLinesOfLeader(branches->GetLeader(i), style, strategy, lines); FAILED(result))
      return result;
  return S_OK;
}

}  // namespace

HRESULT QORDrwAnnToolbox::GetExtensionLinePropOnObj(QORBaseUnknown_var element, QORListValQORMathPoint2D& points,
                                                    QORRawCollint& thicknesses, GetExtentionLineStrategy strategy) {
  if (AnnMissing(element)) return E_UNEXPECTED;
  const LineStyle style = StyleOf(element);
  const Lines lines = {points, thicknesses};
  if (const QORIDrwEltWithLeader_var leaders = element; leaders && leaders->GetNbLeader() > 0) {
    for (int i = 1; i <= leaders->GetNbLeader(); ++i)
      if (const HRESULT result = AddLinesOfLeader(leaders->GetLeader(i), style, strategy, lines); FAILED(result))
        return result;
    return S_OK;
  }
  if (const QORIDrwLeader_var leader = element) return AddLinesOfLeader(leader, style, strategy, lines);
  const QORIDrwAnnotationComponent_var component = element;
  if (AnnMissing(component)) return E_UNEXPECTED;
  QORIDrwAssociativeOrientation_var tie;
  if (QORIDrwRough_var(element)) component->GetAssociativeOrientation(tie);
  // Other annotations without leaders end here too: they get no lines, and that counts as success.
  if (!tie) return S_OK;
  QORMathPoint2D position;
  component->GetPosition(position.x, position.y);
  AddLine(tie, position, style, style.isBehindText ? element : QORBaseUnknown_var(), lines);
  return S_OK;
}

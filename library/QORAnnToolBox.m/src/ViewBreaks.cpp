/*
 * Reads from a view's generation data how the view is broken: the direction of the breaks, and a
 * strip for each break that has two lines and shifts. A view without a break definition or
 * direction counts as unbroken.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/ViewBreaks.h"

#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"

ViewBreaks::ViewBreaks(QORIView* view) {
  const QORIDftGenData_var generation = view ? view->GetGenerationData() : nullptr;
  const QORIDrwBreakView_var definition = generation ? generation->GetBreak() : nullptr;
  isBroken = definition && SUCCEEDED(definition->GetBreakDirection(along));
  if (!isBroken) return;
  along.Normalize();
  QORListValQORBaseUnknown_var breaks;
  definition->ListBreaks(along, breaks);
  for (const QORIDrwBrokenLines_var lines : breaks) {
    QORListValQORBaseUnknown_var first, second;
    ViewBreak strip;
    // An incomplete break is skipped alone; isBroken stays true even when no strip is left.
    if (!lines || FAILED(lines->GetLines(first, second)) || FAILED(lines->GetShifts(strip.before, strip.after)))
      continue;
    const QORI2DCurve_var firstLine = first[1], secondLine = second[1];
    if (!firstLine || !secondLine) continue;
    firstLine->GetStartPoint(&strip.first.x);
    secondLine->GetStartPoint(&strip.second.x);
    strips.push_back(strip);
  }
}

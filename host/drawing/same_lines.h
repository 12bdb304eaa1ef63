// What a view shows of a part that something is tied to: as another view has shown it, or the same one before it looked
// at the part from elsewhere. For the sources of this folder alone.
#pragma once

#include "host/drawing/generated.h"

// The lines that show the same of the part as the element: a line of any view, or a connector.
QORListValQORIDrawItem_var QORListSameLines(const QORIView_var& view, const QORBaseUnknown_var& element);
bool QORShowsSame(const QORIView_var& view, const QORBaseUnknown_var& element);  // also an annotation plane
// The one that shows at the point what the element has shown there. Of equally near ones, its own. The element itself:
// there is none, or it is a connector of the view, which finds its lines itself.
QORBaseUnknown_var QORFindSameLine(const QORIView_var& view, const QORBaseUnknown_var& element,
                                   const QORMathPoint2D& point);

// Whether the annotation, or a leader of it, is tied to what the view shows of the part, perhaps through others that it
// points at.
bool QORIsTiedToPart(const QORIView_var& view, const QORISpecObject_var& annotation);
// What the view shows of the element, or else of what that measures or points at. Null: there is nothing.
QORBaseUnknown_var QORFindLineBehind(const QORIView_var& view, QORBaseUnknown_var element);

// Annotations that are copied from one view of a part to another one: they come to the same place of the part there.
#pragma once

#include <optional>

#include "host/drawing/turned_view.h"

// To call once the annotation stands in its view, before it is built. What was drawn in another view, and is no part,
// tells nothing of this one: a copy that was tied to that follows nothing any more, as in another drawing. Beside its
// original it is tied to the same, whatever view that stands in.
void QORLetGoOfOtherViews(const QORISpecObject_var& annotation);
// To call once it is built there. It has come with its coordinates in the former view.
void QORCarryCopy(const QORISpecObject_var& annotation);
// Whether that will tie a copy which is tied to the element: the view shows the same of the part.
bool QORIsCarriedTo(const QORIView_var& view, const QORBaseUnknown_var& element);

// Of a copy that comes into the view of its original.
void QORRememberFormerView(const QORISpecObject_var& pasted);
// A copy that can't tell by its ties where it has come from is told that, for as long as it is pasted. One is tied to a
// connector of its own view already, and has gone along with its leader, unturned.
void QORRememberPlanes(const QORISpecObject_var& pasted, const QORPlanesOfPart& planes);
// One that hangs on another annotation goes along with that. Where that stayed behind, it stands at the same place of
// the part on its own.
void QORRememberHanging(const QORISpecObject_var& hanging, const QORPlanesOfPart& planes);
// By what the source measures or points at. None: one of the views doesn't show that.
std::optional<QORPlanesOfPart> QORFindPlanesOf(const QORISpecObject_var& source, const QORIView_var& now);

// The corner, edge or face of a part that an item shows: how it lies there and how long it is, and how the feature that
// has made it has moved. For the sources of this folder alone.
#pragma once

#include <optional>
#include <vector>

#include "host/drawing/item_places.h"
#include "host/modeler/geometry.h"

QORCell_var QORGetCellOf(const QORBaseUnknown_var& item);  // null when it is gone, and for other elements

// Of the round face whose outline an item shows, or its cut by a section. None: it shows something else.
std::optional<QORMathAxis> QORFindAxisOf(const QORBaseUnknown_var& item);
// Whether who looks that way, in the axes of the part, looks along this axis: the outline runs around it then.
bool QORIsSeenEndOn(const QORBaseUnknown_var& item, const QORMathVector& sight);

// As QORFindViewInPart, but for what follows a curve. An outline looks alike from all around its face, so that two
// other axes count: that of the face, and outwards from it. None for other elements.
std::optional<QORViewInPart> QORFindViewOfCurve(const QORBaseUnknown_var& item);

// Whether it is the outline of a bend, which is another curve of its face from each side. That of a cylinder or cone
// only goes around it, and so does that of a bead or fillet all around a shaft.
bool QORIsOutlineOfBend(const QORBaseUnknown_var& item);

// How long a millimetre of a straight line is seen, along an edge, or the outline of a cylinder or cone. 1: as it is.
double QORFindForeshortening(const QORBaseUnknown_var& item);
// The circle or ellipse in space that an item shows. Null: it shows another edge, or something else.
QOREllipse_var QORFindRim(const QORBaseUnknown_var& item);

// The axes that the part takes along, when it becomes its mirror image too, at the corner, or in the middle of the edge
// or face, that an item shows. With a revision of the part, it is the frame that this would find there. None: it shows
// something else.
std::optional<QORMathTransformation> QORFindFrame(const QORBaseUnknown_var& item, QORDocument* revision = nullptr);

// The axes of the feature that has made the edge or face, of an edge the younger one, in the middle of that, or where
// the axis of a round face begins. With a revision of the part, it is the frame that this would find there. None: the
// item shows something else.
std::optional<QORMathTransformation> QORFindFrameOfFeature(const QORBaseUnknown_var& item,
                                                           QORDocument* revision = nullptr);
// Whether what is round was made from its other end since it had that frame: it runs the other way, and each outline is
// known as the other one.
bool QORRunsOtherWay(const QORBaseUnknown_var& item, const QORMathTransformation& before);
// How the feature has turned, or become its mirror image, since it had that frame, here or in the revision. What is
// round turns as its axis does: along with its part, where that has taken it there. None: it lies as it did, or its
// outline was only drawn anew.
std::optional<QORMathTransformation> QORFindMotionOfFeature(const QORBaseUnknown_var& item,
                                                            const QORMathTransformation& before,
                                                            const QORMath3x3Matrix& turnOfPart,
                                                            QORDocument* revision = nullptr);
// The same for something round that leans otherwise in the mirror image of its part, such as the leg of a bent tube:
// the mirror alone would take a note to another one of its walls. None: it lies as the mirror has it, or was made from
// its other end.
std::optional<QORMathTransformation> QORFindLeanInMirror(const QORBaseUnknown_var& item,
                                                         const QORMathTransformation& before,
                                                         const QORMath3x3Matrix& mirror, QORDocument* revision);

// The lowest and the highest coordinates of the ends of the edge that an item shows, in the same axes, however cuts
// have parted it. A closed one ends where it starts. Of a face, those of all its edges. Empty: it shows something else.
std::vector<double> QORFindExtent(const QORBaseUnknown_var& item);

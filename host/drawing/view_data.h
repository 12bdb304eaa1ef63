// What views keep beside their attributes, for the classes of this folder and of host/sketch.
#pragma once

#include <map>

#include "host/drawing/view.h"

// Gives a new view its type, its axes and its holder of annotations.
void QORPrepareView(const QORISpecObject_var& view, QORDftViewType type);
void QORMakeSketchAxes(const QORISpecObject_var& sketch);  // its origin, horizontal and vertical axis
QORIDftGenData_var QORAddGenerationData(const QORIView_var& view);
// The view shows the other hand of its assembly from now on, where each component has the others on their other sides.
// Unless it is a mirror image, most of them may as well have moved past each other.
void QORTellOtherHand(const QORBaseUnknown_var& generationData, bool isMirrorImage);

// The plane of a feature that has one: a view of 3D annotations, the generation data of a view. At first the XY plane.
QORMathPlane QORGetPlane(const QORBaseUnknown_var& feature);
void QORSetPlane(const QORBaseUnknown_var& feature, const QORMathPlane& plane);
// Where the profile of a section view is drawn: across the view, so that a profile along the view's x axis cuts in the
// view's plane. Its y axis points away from the reader.
QORMathPlane QORPlaneOfProfile(const QORIView_var& sectionView);
// The feature that holds the items of the view, which is made when there is none.
QORBaseUnknown_var QORGetHlrView(const QORIView_var& view);
// These lines have gone over to what their part has after a motion: so does all that is tied to them.
using QORMotionsOfLines = std::map<const QORFeature*, QORMathTransformation>;
void QORMoveTiesInPart(const QORBaseUnknown_var& hlrView, const QORMotionsOfLines& motions);
// To call before and after a view looks at its part another way, and before anything is moved in it: what has changed
// until then takes along what stands at the lines of the part. Where several changes came together, nothing would tell
// what belongs to which.
void QORShowPresentPart(const QORIView_var& view);
// Where a product stands in its root.
QORMathTransformation QORPositionOf(const QORIProduct_var& product);
// To call after a section, detail, break or break-out of a view was made.
void QORTellOperatorsModified(const QORIView_var& view);

// Annotations that follow the place of their view; held weakly, not stored.
void QORConnectToPlacing(const QORIView_var& view, const QORBaseUnknown_var& annotation);
void QORDisconnectFromPlacing(const QORIView_var& view, const QORBaseUnknown_var& annotation);
// To call after the view was moved, turned or scaled on its sheet, or has come onto one.
void QORTellPlaced(const QORIView_var& view);

// The drawing of the document that the container belongs to; null when it holds none.
QORIDrawing_var QORDrawingOfContainer(const QORIContainer_var& container);

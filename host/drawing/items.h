// How a generated view makes and changes its items. For the sources of this folder alone.
#pragma once

#include <array>
#include <optional>

#include "host/drawing/generated.h"
#include "host/drawing/project.h"
#include "host/features/fields.h"

// An object in the drawing's geometry. It leaves that with the last who knows it: an item, or an undo step.
class QORKeptGeometry {
 public:
  QORKeptGeometry() = default;
  explicit QORKeptGeometry(const QORGeometry_var& made);
  QORGeometry_var Get() const { return held_ ? *held_ : QORGeometry_var(); }

 private:
  std::shared_ptr<const QORGeometry_var> held_;
};

// What an item shows in its view: a curve on the view's plane, or a point.
class QORItemShape final : public QORFeatureData {
 public:
  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<QORItemShape>(*this); }
  void Remap(const QORBaseUnknown_Associations&) override;  // a pasted item has geometry of its own

  // Whether it shows this line, on this plane.
  bool Shows(const QORProjectedLine& line, const QORMathPlane& plane) const;
  // Whether the line starts or ends where this one does.
  bool SharesEnd(const QORProjectedLine& line) const;

  QORKeptGeometry geometry, support;
  QORMathPoint2D point;                                    // in the view, unless there is a curve
  std::optional<std::array<QORMathPoint2D, 2>> wholeEnds;  // as QORProjectedLine has them
};

// Puts the line into a drawing's geometry.
class QORItemShapes {
 public:
  QORItemShapes(const QORGeoFactory_var& factory, const QORMathPlane& plane) : factory_(factory), plane_(plane) {}
  QORItemShape Make(const QORProjectedLine& line);  // without geometry when the drawing takes none

 private:
  QORGeoFactory_var factory_;
  QORMathPlane plane_;
  QORKeptGeometry support_;
};

const QORItemShape* QORGetItemShape(const QORBaseUnknown* item);  // null for other objects
// Where the line of an item would end if its view showed all of it. None: it does, or this is no item.
std::optional<std::array<QORMathPoint2D, 2>> QORFindWholeEnds(const QORBaseUnknown* item);
const char* QORGetItemType(const QORProjectedLine& line);  // the late type of items that show such lines
// The items' own interfaces see the new shape at once, and what depends on the item is marked.
void QORSetItemShape(const QORBaseUnknown_var& item, QORItemShape shape);

// A line that no view keeps: it answers for its shape and its place in the part as an item does, and lasts as long as
// its handle. The plane is in the axes of the part, and the access leads to what it shows there.
QORBaseUnknown_var QORMakeLooseItem(const QORProjectedLine& line, const QORMathPlane& plane,
                                    const QORIBRepAccess_var& access);

// The plane of its view, in the axes of the part that the item shows. None: this is another element.
std::optional<QORMathPlane> QORFindPlaneInPart(const QORBaseUnknown_var& item);

// A break shifts the pieces that it leaves of a line. Beside one of them places are told as if the whole line had gone
// along with it: from where the view shows a place, and back. What the break hides is shown at the nearest border.
QORMathPoint2D QORGoAlongWith(const QORBaseUnknown_var& item, const QORMathPoint2D& shown);
QORMathPoint2D QORShowBeside(const QORBaseUnknown_var& item, const QORMathPoint2D& place);

// Where such a place lies in the axes of its part, as deep as what the item shows there, and where a place in the part
// is shown. Other elements take it as it is.
QORMathPoint QORPlaceInPart(const QORBaseUnknown_var& item, const QORMathPoint2D& seen);
QORMathPoint2D QORPlaceInView(const QORBaseUnknown_var& item, const QORMathPoint& inPart);
// Whether breaks or the border of a detail may leave places out, and whether they do so with this one.
bool QORIsInRestrictedView(const QORBaseUnknown_var& item);
bool QORIsLeftOut(const QORBaseUnknown_var& item, const QORMathPoint& inPart);

// Of the round face whose outline an item shows, or its cut by a section. None: it shows something else.
std::optional<QORMathAxis> QORFindAxisOf(const QORBaseUnknown_var& item);

// How a view lies to what it shows: where its right and its upper side lead there.
struct QORViewInPart {
  QORMathVector right, up;

  QORMathVector GetNormal() const { return Cross(right, up); }
  QORMathVector2D See(const QORMathVector& there) const { return {there * right, there * up}; }  // in the view
  bool operator==(const QORViewInPart&) const = default;
};
QORViewInPart QORFindViewInPart(const QORBaseUnknown_var& item);  // in the axes of the part; zero for other elements
// The same for what follows a curve. An outline looks alike from all around its face, so that two other axes count:
// that of the face, and outwards from it. None for other elements.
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

// False between a change of the part or the view and the next update: the view still draws what was there before.
bool QORIsDrawnAsItIs(const QORBaseUnknown_var& item);

// The lowest and the highest coordinates of the ends of the edge that an item shows, in the same axes, however cuts
// have parted it. A closed one ends where it starts. Of a face, those of all its edges. Empty: it shows something else.
std::vector<double> QORFindExtent(const QORBaseUnknown_var& item);

// ---- Which cells a view shows

// The cells behind one item: its own, and those of the items that coincide with it.
struct QORItemCells {
  QORListValQORBaseUnknown_var cells;
  QORIBRepAccess_var access;  // of its own one; null when it has none, or its part is closed
};
QORItemCells QORGetItemCells(const QORBaseUnknown_var& item);

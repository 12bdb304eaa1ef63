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
  // Whether both are arcs, of a circle or ellipse that has got another size, and the middle of one of them lies in the
  // angle of the other.
  bool LiesAtAngle(const QORProjectedLine& line) const;
  // Whether the middle of one of them lies between the ends of the other.
  bool LiesAt(const QORProjectedLine& line) const;

  QORKeptGeometry geometry, support;
  QORMathPoint2D point;                                    // in the view, unless there is a curve
  std::optional<std::array<QORMathPoint2D, 2>> wholeEnds;  // as QORProjectedLine has them
  QORPieceNumber piece;                                    // the same; kept while the view leaves it out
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
QORPieceNumber QORGetPieceNumber(const QORBaseUnknown* item);  // 0 for other objects
const char* QORGetItemType(const QORProjectedLine& line);      // the late type of items that show such lines
// The items' own interfaces see the new shape at once, and what depends on the item is marked.
void QORSetItemShape(const QORBaseUnknown_var& item, QORItemShape shape);

// A line that no view keeps: it answers for its shape and its place in the part as an item does, and lasts as long as
// its handle. The plane is in the axes of the part, and the access leads to what it shows there.
QORBaseUnknown_var QORMakeLooseItem(const QORProjectedLine& line, const QORMathPlane& plane,
                                    const QORIBRepAccess_var& access);

// The plane that a loose item is seen on. Null: this is another element.
const QORMathPlane* QORGetPlaneOfLooseItem(const QORBaseUnknown* item);

// False between a change of the part or the view and the next update: the view still draws what was there before.
bool QORIsDrawnAsItIs(const QORBaseUnknown_var& item);

// ---- Which cells a view shows

// The cells behind one item: its own, and those of the items that coincide with it.
struct QORItemCells {
  QORListValQORBaseUnknown_var cells;
  QORIBRepAccess_var access;  // of its own one; null when it has none, or its part is closed
};
QORItemCells QORGetItemCells(const QORBaseUnknown_var& item);
// What the view shows of the element in one component, however many others show the same part.
QORListValQORIDrawItem_var QORListItemsIn(const QORIProduct_var& component, const QORBaseUnknown_var& element,
                                          const QORIHlrView_var& view);

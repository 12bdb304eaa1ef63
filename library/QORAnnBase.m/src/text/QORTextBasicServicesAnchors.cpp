/*
 * Works out the points of a text's frame at which something can be attached, and picks one of
 * them. PointsOfFrame turns a box, a frame type and a side flag into a list of points;
 * GetListOfLAP hands that list out, and GetNearestAnchorPoint chooses from it by number or by
 * distance. The order of the points is part of the contract: a number got from one call means the
 * same place in a later one only while that order stays. These numbers start at 1, whereas the
 * vector starts at 0.
 */
#include <cmath>
#include <vector>

#include "host/drawing/records.h"
#include "host/math/math2d.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"

namespace {

struct Box {
  float left, right, bottom, top;
  float MiddleX() const { return (left + right) / 2; }
  float MiddleY() const { return (bottom + top) / 2; }
  float HalfWidth() const { return (right - left) / 2; }
  float HalfHeight() const { return (top - bottom) / 2; }
};
using Points = std::vector<QORMathPoint2D>;

// Frames whose upper and lower sides run from x1 to x2, and that reach out to the box at half height.
Points PointsOfStraightFrame(const Box& box, float x1, float x2) {
  // Halves the upper side, not the box: if the box runs from 0 to 20 and its right end takes 3,
  // the sides run from 0 to 17 and this is 8.5.
  const float middle = (x1 + x2) / 2;
  // Row by row from the top, each from left to right: numbers 1 to 3 above, 4 and 5 at half
  // height, 6 to 8 below.
  return {
      {x1, box.top},    {middle, box.top},    {x2, box.top},   {box.left, box.MiddleY()}, {box.right, box.MiddleY()},
      {x1, box.bottom}, {middle, box.bottom}, {x2, box.bottom}};
}

// Frames that touch the box at the middle of its sides. Between these lie points at +-dx, +-dy from the centre.
Points PointsOfRoundFrame(const Box& box, float dx, float dy) {
  const float x = box.MiddleX(), y = box.MiddleY();
  // Clockwise from the left: odd numbers are the middles of the box's sides, even ones the points
  // between them.
  return {{box.left, y},  {x - dx, y + dy}, {x, box.top},    {x + dx, y + dy},
          {box.right, y}, {x + dx, y - dy}, {x, box.bottom}, {x - dx, y - dy}};
}

Points PointsOfFrame(const Box& box, int frameType, int sideFlag) {
  // A box 10 high gives 3 for a flag and 5 for an oblong end.
  const float flag = box.HalfHeight() - 2, oblong = box.HalfHeight();  // how far the ends of these frames reach
  const Points lowerCorners = {{box.left, box.bottom}, {box.right, box.bottom}};
  const auto sides = [&box](float distance) -> Points {
    return {{box.left - distance, box.MiddleY()}, {box.right + distance, box.MiddleY()}};
  };
  switch (frameType) {
    case FrameRectangle:
    case FrameSquare:
      return PointsOfStraightFrame(box, box.left, box.right);
    case FrameRightFlag:
      return PointsOfStraightFrame(box, box.left, box.right - flag);
    case FrameLeftFlag:
      return PointsOfStraightFrame(box, box.left + flag, box.right);
    case FrameBothFlag:
      return PointsOfStraightFrame(box, box.left + flag, box.right - flag);
    case FrameOblong:
      return PointsOfStraightFrame(box, box.left + oblong, box.right - oblong);
    case FrameRightOblong:
      return PointsOfStraightFrame(box, box.left, box.right - oblong);
    case FrameLeftOblong:
      return PointsOfStraightFrame(box, box.left + oblong, box.right);

    case FrameCircle:
    case FrameScoredCircle:
    case FrameSet:
    case FrameFixedSupport:
    case FrameSymPart:
    case FrameSymSet: {
      // The half width serves as the radius in both directions, so a box 10 wide puts these points
      // 3.54 from the centre each way, whatever its height.
      const float diagonal = static_cast<float>(std::sqrt(0.5)) * box.HalfWidth();
      return PointsOfRoundFrame(box, diagonal, diagonal);
    }
    case FrameEllipse:
      // At half of the half width the ellipse is sqrt(0.75) of the half height away from its axis,
      // as 0.25 + 0.75 = 1.
      return PointsOfRoundFrame(box, box.HalfWidth() / 2, static_cast<float>(std::sqrt(0.75)) * box.HalfHeight());
    case FrameDiamond:
    case FrameNota:
      return PointsOfRoundFrame(box, box.HalfWidth() / 2, box.HalfHeight() / 2);

    case FrameTriangle: {
      const float x = box.MiddleX(), y = box.MiddleY();
      // Up the left side, over the tip, down the right side and back to the middle of the base.
      // There are six points, not eight, so a number of 7 or 8 leads to a new search.
      return {{box.left, box.bottom},   {(x + box.left) / 2, y}, {x, box.top},
              {(x + box.right) / 2, y}, {box.right, box.bottom}, {x, box.bottom}};
    }
    case FrameSticking:
    case -FrameSticking: {
      // A box 22.28575 high gives 10: both points lie 10 above its bottom, the left one 3.0357
      // inwards from the left side. Either sign of the type gives the same two points.
      const float height = 2 * box.HalfHeight() / 2.228575f;
      return {{box.left + 0.30357f * height, box.bottom + height}, {box.right, box.bottom + height}};
    }

    // With a negative type a frame has no more than two points.
    case -FrameRectangle:
    case -FrameSquare:
    case -FrameTriangle:
      return lowerCorners;
    default:
      // Must come before the test of the side flag: these negative types get the middles of the
      // sides whatever the flag says. Of the rest, a positive type with the flag gets points 2
      // outside the box.
      if (frameType < 0 && frameType > -FrameScoredRectangle) return sides(0);
      if (sideFlag == 1) return sides(frameType < 0 ? 0 : 2);
      return lowerCorners;
  }
}

}  // namespace

void QORTextBasicServices::GetListOfLAP(float xmin, float xmax, float ymin, float ymax,
                                        QORListPtrQORMathPoint2D& points, int frameType, int sideFlag) {
  // Appends behind what the list already holds. The points are made with new and handed over;
  // nothing in this function deletes them.
  for (const QORMathPoint2D& point : PointsOfFrame({xmin, xmax, ymin, ymax}, frameType, sideFlag))
    points.Append(new QORMathPoint2D(point));
}

void QORTextBasicServices::GetNearestAnchorPoint(QORMathPoint2D& anchor, QORMathPoint2D& other, int& number,
                                                 QORMathPoint2D position, const QORListPtrQORMathPoint2D& box,
                                                 int frameType, QORListPtrQORMathDirection2D* directions,
                                                 QORRawColldouble* distances, int sideFlag, int oppositeFlag) {
  // The first and the last point are taken as lower left and upper right corner, so two points do
  // as well as four. With any other number the outputs stay as they were.
  if (box.Size() != 2 && box.Size() != 4) return;
  const QORMathPoint2D *first = box[1], *last = box[box.Size()];
  ANN_CHECK(first && last);
  const Points points = PointsOfFrame({static_cast<float>(first->x), static_cast<float>(last->x),
                                       static_cast<float>(first->y), static_cast<float>(last->y)},
                                      frameType, sideFlag);
  const int count = static_cast<int>(points.size());
  // A number that fits the frame is kept, even if another point is nearer to the position; passing
  // 0 asks for a search.
  if (number < 1 || number > count) {
    number = 1;
    for (int i = 2; i <= count; ++i)  // of equally near points the last one
      if (position.SquareDistanceTo(points[i - 1]) <= position.SquareDistanceTo(points[number - 1])) number = i;
  }

  const bool isOnSameSide = sideFlag == 1 || (frameType < 0 && !oppositeFlag);
  // Swaps 1 and 2, the two points of a negative type. For number 8 it is -5, but with a positive
  // type it isn't used as an index.
  const int opposite = 3 - number;
  other = points[frameType > 0 || isOnSameSide ? number - 1 : opposite - 1];
  anchor = points[number - 1];
  // By now `other` has its value, so it stays on the frame while the anchor alone is moved, by the
  // distance and direction of the same number. A number beyond the distances means no shift.
  if (!distances || number > distances->Size()) return;
  ANN_CHECK(directions && directions->Size() >= number);
  const QORMathDirection2D* direction = (*directions)[number];
  ANN_CHECK(direction);
  anchor = anchor + (*distances)[number] * *direction;
}

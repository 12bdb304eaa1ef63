/*
 * Finds the body of a component's part and measures how one placed body would have to move to
 * coincide with another. The lookup goes from component to part to first tool to finished body,
 * and gives null where a step has none. Motions are worked out in part coordinates, from the
 * bodies' middles and the two positions' matrices.
 */
#include "host/part/placed_body.h"

#include <algorithm>
#include <limits>

#include "host/features/fields.h"
#include "host/modeler/places.h"
#include "host/modeler/same_shape.h"

QORIGeometricalElement_var QORFindTool(const QORIProduct_var& component) {
  const QORBaseUnknown_var part = component ? component->GetRepresentation() : nullptr;
  const std::vector<QORBaseUnknown_var> tools = QORFields(part).GetObjects("Tools");
  return tools.empty() ? nullptr : tools[0];
}

QORBody_var QORFindBody(const QORIProduct_var& component) {
  const QORIGeometricalElement_var tool = QORFindTool(component);
  return tool ? tool->GetBody() : nullptr;
}

QORMathBox QORFindRoom(const QORBody_var& body) {
  constexpr double far = std::numeric_limits<double>::max();
  // Limits start inverted so that the first face sets both; a body without faces leaves them so.
  QORMathPoint low(far, far, far), high(-far, -far, -far);
  for (const QORFace_var face : body->ListFaces()) {
    const QORMathBox box = face->GetBox();
    for (double QORMathPoint::*const axis : {&QORMathPoint::x, &QORMathPoint::y, &QORMathPoint::z}) {
      low.*axis = std::min(low.*axis, box.GetLowLimit().*axis);
      high.*axis = std::max(high.*axis, box.GetHigh().*axis);
    }
  }
  return {low, high};
}
QORMathPoint QORFindMiddleOfRoom(const QORBody_var& body) {
  const QORMathBox room = QORFindRoom(body);
  return room.GetLowLimit() + 0.5 * (room.GetHigh() - room.GetLowLimit());
}

// The box follows the part's axes, so a turned component gets the middle of that box, not of one
// along the assembly's axes.
QORMathPoint QORPlacedBody::FindMiddleOfRoom() const { return position * QORFindMiddleOfRoom(body); }
QORMathPoint QORPlacedBody::FindMiddle() const { return position * QORSpread::Find(body).middle; }

std::optional<QORMathTransformation> QORPlacedBody::FindMotion(const QORMath3x3Matrix& turn,
                                                               const QORPlacedBody& other) const {
  if (!body || !other.body) return {};
  const QORMathTransformation motion = FindMotionOfMiddle(turn, other);
  // Matching middles prove nothing about shape, so the motion counts only if it takes the whole
  // body to the other.
  return QORIsTakenTo(body, motion, other.body) ? std::optional(motion) : std::nullopt;
}

QORMathTransformation QORPlacedBody::FindMotionOfMiddle(const QORMath3x3Matrix& turn,
                                                        const QORPlacedBody& other) const {
  // Part to assembly, turned, then back into the other part. Offsets of both positions drop out.
  const QORMathTransformation own(other.position.GetMatrix().Inverse() * turn * position.GetMatrix(), {});
  // With middles (1,0,0) and (5,5,0) and a quarter turn about z, the first becomes (0,1,0) and the
  // shift (5,4,0).
  return {own.GetMatrix(), QORSpread::Find(other.body).middle - own * QORSpread::Find(body).middle};
}

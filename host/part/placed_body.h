// The parts of components, as they stand in their assemblies.
#pragma once

#include <array>
#include <optional>

#include "host/part/part.h"
#include "host/part/product.h"

// A component as it stands in its assembly.
struct QORPlacedBody {
  // What takes places of the part to those of the other one, if the assembly has turned so. None: they have other
  // shapes then.
  std::optional<QORMathTransformation> FindMotion(const QORMath3x3Matrix& turn, const QORPlacedBody& other) const;
  // The same where the other one may have another shape: its middle stays the middle. Both have bodies.
  QORMathTransformation FindMotionOfMiddle(const QORMath3x3Matrix& turn, const QORPlacedBody& other) const;
  QORMathPoint FindMiddle() const;        // in the assembly
  QORMathPoint FindMiddleOfRoom() const;  // which it takes up there

  QORMathTransformation position;
  QORBody_var body;  // null: it has none of its own, or that is closed
  int number = 0;    // of those that are known to be one component, both have the same one. 0: nobody knows it
};

QORIGeometricalElement_var QORFindTool(const QORIProduct_var& component);  // null: it has none of its own
QORBody_var QORFindBody(const QORIProduct_var& component);                 // null, as above
QORMathBox QORFindRoom(const QORBody_var& body);                           // along the axes of its part
// Unlike the middle of all that the body has, a lock on one side doesn't shift it.
QORMathPoint QORFindMiddleOfRoom(const QORBody_var& body);

inline const std::array QORMirrors = {QORMath3x3Matrix({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}),
                                      QORMath3x3Matrix({1, 0, 0}, {0, -1, 0}, {0, 0, 1}),
                                      QORMath3x3Matrix({1, 0, 0}, {0, 1, 0}, {0, 0, -1})};

// Bodies of one shape: a part and its mirror image, or the same part made in another order or elsewhere.
#pragma once

#include <optional>

#include "host/modeler/cell_name.h"
#include "host/modeler/topology.h"

// How the body has to be moved, turned or mirrored to become the other one. A symmetrical one may do so in several
// ways: then it was turned as it is told, else most of its faces keep their names, as the numbers translate them. None:
// the shapes differ.
std::optional<QORMathTransformation> QORFindMotion(const QORBody_var& body, const QORBody_var& other,
                                                   const QORFaceName::Numbers& numbers,
                                                   const std::optional<QORMath3x3Matrix>& turn = {});
// Whether it becomes the other one by that motion.
bool QORIsTakenTo(const QORBody_var& body, const QORMathTransformation& motion, const QORBody_var& other);
// What the other body has in the place of the cell. Null: several, which nothing tells apart.
QORCell_var QORFindAfterMotion(const QORCell_var& cell, const QORMathTransformation& motion, const QORBody_var& other);

// How the cells of a body are spread about their middle: few numbers, which may be stored. Whoever has them needs no
// more of the body to tell whether it lies as it did, or has made a motion since.
struct QORSpread {
  static QORSpread Find(const QORBody_var& body);

  QORSpread Move(const QORMathTransformation& motion) const {
    return {motion.GetMatrix() * reach * motion.GetMatrix().Inverse(), motion * middle};
  }
  bool IsLike(const QORSpread& other) const;

  QORMath3x3Matrix reach;  // squared, in each direction
  QORMathPoint middle;
};

// Whether an outline was drawn anew in its part, or has turned with that. For the sources of this folder alone.
#pragma once

#include <vector>

#include "host/math/math2d.h"
#include "host/part/outline.h"
#include "host/part/tool.h"

namespace part {

struct Redrawing {
  Lying lying = Lying::Unknown;
  QORMathTransformation2D way;  // to the place of the former outline in the present plane, if it lies as it did
};
// Of a pad, as the others of its part tell.
Redrawing FindRedrawing(const std::vector<Step>& former, const std::vector<Step>& present, int key);

}  // namespace part

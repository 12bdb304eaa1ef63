// Whether an outline was drawn anew in its part, or has turned with that. For the sources of this folder alone.
#pragma once

#include <optional>

#include "host/math/math2d.h"
#include "host/part/tool.h"

namespace part {

// How the former outline of a pad would be drawn in its present plane, if the part lies as it did. None: the pad has
// turned with the part, or in space.
std::optional<QORMathTransformation2D> FindRedrawing(const std::vector<Step>& former, const std::vector<Step>& present,
                                                     int key);

}  // namespace part

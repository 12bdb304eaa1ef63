// Assemblies that are the mirror image of each other.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "host/part/placed_body.h"

struct QORMirrorImage {
  QORMathTransformation motion;                            // takes places to the mirrored ones
  std::vector<std::pair<std::size_t, std::size_t>> pairs;  // which component stands at the mirrored place of which
};
// How one assembly has become the mirror image of itself, or is that of another one. Many parts are their own mirror
// image, so that something may as well have moved in the same assembly: what explains clearly more is true. None: it is
// no mirror image.
std::optional<QORMirrorImage> QORFindMirrorImage(const std::vector<QORPlacedBody>& own,
                                                 const std::vector<QORPlacedBody>& others);

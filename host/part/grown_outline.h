// An outline that has grown or shrunk around its middle. For the sources of this folder alone.
#pragma once

#include <cstddef>
#include <optional>

#include "host/part/laid_outlines.h"

namespace part {

// Many draw a part around its middle. When its row of notches gets one more at each end, every notch is where its
// neighbour was, which tells nothing: the ends of the row go with those of the part.
class GrownOutline {
 public:
  // None: both ends haven't moved by as much, or each row has as many as before.
  static std::optional<GrownOutline> Find(const Corners& corners, const Corners& others);

  // As LaidOutlines tells it.
  double Rate(std::size_t side, std::size_t there) const;

 private:
  GrownOutline(const Corners& corners, const Corners& others, const QORMathVector& moved);

  LaidOutlines atStart_, atEnd_;  // with these ends in one place
};

}  // namespace part

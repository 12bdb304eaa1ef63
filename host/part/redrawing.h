// Whether an outline was drawn anew in its part, or has turned with that. For the sources of this folder alone.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "host/math/math2d.h"
#include "host/part/outline.h"
#include "host/part/tool.h"

namespace part {

struct DrawnPad;

struct Redrawing {
  Lying lying = Lying::Unknown;
  QORMathTransformation2D way;  // to the place of the former outline in the present plane, if it lies as it did
};
// What an edit has made of the steps of a tool.
class Edit {
 public:
  Edit(const QORFeature& tool, std::vector<Step> former, std::vector<Step> present)
      : tool_(tool), former_(std::move(former)), present_(std::move(present)) {}

  // The part, while this outline was left alone. Undo may have brought back the numbers of its sides, too: then they
  // aren't those by which it was made last.
  bool HasTurnedBelow(int key, const std::vector<double>& numbers);
  // Whether a pad starts where it ended: in the mirror image of its part, or because it was drawn anew.
  bool StartsAtFormerEnd(int key, const std::vector<double>& numbers);
  // Of a pad, as the others of its part tell.
  Redrawing FindRedrawing(int key);

 private:
  const QORMath3x3Matrix& GetTurnOfPart();  // as QORRevisions::FindTurn tells it
  // How many more of the others have turned about the pad, as that did itself, than lie as they did.
  int CountTurned(int key, const DrawnPad& pad, const DrawnPad& drawn) const;

  const QORFeature& tool_;
  const std::vector<Step> former_, present_;
  std::optional<QORMath3x3Matrix> turn_;
};

}  // namespace part

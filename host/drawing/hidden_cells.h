// The cells of parts that a generated view leaves out, as its record lists them. For the sources of this folder alone.
#pragma once

#include <unordered_map>
#include <vector>

#include "host/drawing/view_lines.h"
#include "host/features/fields.h"

class QORHiddenCells {
 public:
  void Set(const QORFields& view, const QORCell_var& cell, const QORIProduct_var& product, bool isHidden);
  // What is hidden of a part stays so in the one that takes its place.
  void LeaveOut(const QORFields& view, std::vector<QORViewLine>& lines);
  void Forget() { readAt_ = -1; }

 private:
  struct HiddenCell {
    QORFeatureValue link;       // still leads there when its part was closed and is loaded again
    QORIBRepAccess_var access;  // kept, so that it need not be made again from its name; null while its part is closed
  };
  struct InProduct {
    QORVar<QORFeature> product;
    std::vector<HiddenCell> cells;
  };
  void Read(const QORFeature& record);
  std::vector<HiddenCell>& GetCellsIn(const QORVar<QORFeature>& product, const QORFeature& record);

  std::unordered_map<const QORFeature*, InProduct> products_;
  int readAt_ = -1;  // the number of changes of the view's own record
};

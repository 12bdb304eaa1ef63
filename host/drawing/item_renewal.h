// How the items of a generated view follow its lines. For the sources of this folder alone.
#pragma once

#include <set>
#include <unordered_map>
#include <vector>

#include "host/drawing/view_lines.h"
#include "host/features/fields.h"

// An item with the cell that it stands for.
struct QORKnownItem {
  QORVar<QORFeature> item;
  QORIBRepAccess_var access;  // kept, so that it need not be made again from its name
  QORCell_var cell;           // its first piece; null when it is gone, or its part is closed
  bool isSurePiece = false;   // it is cut between the same faces as before, as no other piece is
};
using QORKnownItems = std::vector<QORKnownItem>;

struct QORRenewedItems {
  QORKnownItems present, gone;
  QORKnownItems come;                // those of the present ones that weren't there the last time
  std::set<const QORFeature*> lost;  // those of the gone ones that weren't there the last time either
  bool areOthers = false;            // than the last time
  std::unordered_map<const QORFeature*, QORMathPoint2D> cutAt;  // the middle of what a section showed the last time

  // All lines of one cell. Behind a new step of a section's profile, another line of that cuts what this one did.
  struct Pieces {
    QORKnownItems present, gone;
  };
  std::vector<Pieces> pieces;
};

// Each line goes to the item that stood for the same before, or to a new one, with everything that is tied to it. Lost
// items were gone the last time; they may come back.
QORRenewedItems QORRenewItems(const QORFields& view, const QORKnownItems& items, const QORKnownItems& lost,
                              const std::vector<QORViewLine>& lines);

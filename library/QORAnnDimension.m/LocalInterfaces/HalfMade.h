// What was made for a dimension that isn't finished yet.
#pragma once

#include <algorithm>

#include "host/drawing/elements_2d.h"
#include "host/drawing/toolboxes.h"
#include "host/features/spec_object.h"
#include "interfaces/connector.h"

// What a constraint was given of its own: connectors, and points that stand for the end of a curve. Elements to keep
// are those that were there before.
template <class Elements, class Kept>
void DeleteMade(const Elements& elements, const Kept& kept) {
  for (const QORBaseUnknown_var& element : elements) {
    const bool isMade = QORIDrwConnector_var(element) || QORI2DPointOnCurve_var(element);
    if (isMade && !element->IsNull() && std::ranges::find(kept, element) == std::ranges::end(kept))
      QORDftModelToolbox::DeleteSpec(element);
  }
}

// Deletes it all, unless the dimension was finished.
class HalfMade {
 public:
  HalfMade() = default;
  HalfMade(const HalfMade&) = delete;
  ~HalfMade();
  void Finish() { isFinished_ = true; }

  QORISpecObject_var dimension;
  QORISpecObject_var constraint;        // or what else it shows; with the connectors that it ties
  QORISpecObject_var origin;            // of what a part offers
  QORListValQORBaseUnknown_var limits;  // and what gives the direction
  QORListValQORBaseUnknown_var given;   // what was there before: it stays

 private:
  bool isFinished_ = false;
};

// What was made for a dimension that isn't finished yet.
#pragma once

#include <algorithm>

#include "library/QORAnnDimension.m/PublicInterfaces/MadeForDimension.h"

// What a constraint was given of its own. Elements to keep are those that were there before.
template <class Elements, class Kept>
void DeleteMade(const Elements& elements, const Kept& kept) {
  for (const QORBaseUnknown_var& element : elements)
    if (std::ranges::find(kept, element) == std::ranges::end(kept)) DeleteMadeForDimension(element);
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

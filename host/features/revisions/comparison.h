// Who is who among the features that one father has in two revisions. For revisions.cpp alone.
//
// Compare goes this way. Each step tells only about those that the steps before it have left; what several may be taken
// for is nobody's twin. rules.h has an example for each rule.
// 1. What somebody called alike is the same, and so is what was found before. Copies of components go by their
//    originals, and nothing else tells about them.
// 2. How the other part lies: as it did, unless a turn or a mirror makes all changes clearly fewer (turn, and
//    round_part for one that may have turned by any angle). Where a component shows the other part now, and all of it
//    has stayed in the assembly, or nearly so in another size, that has told it before. So do all features of a part
//    that has grown in proportion.
// 3. What a drawing can have followed through other revisions, as long as none of these steps was only likely.
// 4. What one motion or another pitch has changed together, such as a ring of holes or the rest of a chain: there the
//    next one may stand where one stood (moved_on, rows, grids, rings, seams and components; groups has what they
//    share). Rows and rings of which that can't be told are put aside.
// 5. The explanation that needs the fewest and smallest changes, where any other one would need clearly more
//    (explanation; changes has the prices, and assignment finds the cheapest one). Most are known by this.
// 6. Steps on one axis and equal places, if the part lies as it did. Then what has moved: by former places, places
//    along an axis, numbers, and what is nearest (steps, places, components, numbers, nearby).
// 7. Whom step 6 has joined, though the explanation has him as somebody else, is parted again.
// All steps work on Families, and ask likeness whether two are alike.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "host/features/revisions/likeness.h"

namespace revisions {

// The features that two containers have in common, by their numbers in the first and in the second one.
struct Common {
  std::map<int, int> first, second;
  std::set<int> likely;  // of the first ones
  // Of the first and of the second ones, those that had no twin when they were compared last.
  std::set<int> missed, missedInFirst;
  struct Compared {
    std::pair<int, int> at{-1, -1};  // the changes in both by then
    QORMath3x3Matrix turn;           // as FindTurn tells it
    bool areAlike = false;           // enough to tell how both lie in other revisions
    bool isPlaced = false;           // their places in an assembly have told the turn
    std::pair<int, int> youngest{};  // of them in both, when they were compared first
  };
  std::map<int, Compared> compared;  // the children of a father, by his number in the first one
  // What takes places in the first part to those of the second one, each time that was put in its place: the latest
  // first, then where it was moved from there. Of several components, some may have moved as well.
  std::vector<QORMathTransformation> placed;
};

// What a drawing can have followed through other revisions, where none of these steps was only likely.
using ThroughOthers = std::function<std::optional<int>(int number)>;

// What stands for the feature in all other revisions, as far as a drawing can have followed it there.
using Formers = std::function<std::vector<Member>(const QORFeature& feature)>;

// From the first ones to the second ones.
struct KnownTurn {
  QORMath3x3Matrix turn;
  bool isCertain = false;   // else it is what their places in the part tell
  bool isFollowed = false;  // other revisions have told it, which lead from the one to the other
};

// Adds to what they are known to have in common. Answers the turn that agrees with who is who.
QORMath3x3Matrix Compare(std::vector<Member> first, std::vector<Member> second, const KnownTurn& turn,
                         const ThroughOthers& findThroughOthers, const Formers& listFormers, Common& known);

}  // namespace revisions

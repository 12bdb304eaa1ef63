// Who is who among the features that one father has in two revisions. For revisions.cpp alone.
//
// What somebody called alike is the same, and so is what was found before. Copies of components go by their originals.
// Then comes what a drawing can have followed through other revisions, as long as none of these steps was only likely.
//
// What is left is known by the explanation that needs the fewest and smallest changes, where anything else would need
// clearly more. What it leaves open is told by other rules, too, if the explanation agrees: first by places, as long as
// the part lies where it did, then by numbers. They don't tell about a row that has got another pitch, so that its
// places are those of others.
//
// Components may also be back where they stood in another revision, or have only moved along one axis, or a little in
// their order. What several may be taken for is nobody's twin.
#pragma once

#include <functional>
#include <map>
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
  };
  std::map<int, Compared> compared;  // the children of a father, by his number in the first one
};

// What a drawing can have followed through other revisions, where none of these steps was only likely.
using ThroughOthers = std::function<std::optional<int>(int number)>;

// What stands for the feature in all other revisions, as far as a drawing can have followed it there.
using Formers = std::function<std::vector<Member>(const QORFeature& feature)>;

// Adds to what they are known to have in common. The turn is that from the first ones to the second ones, as far as
// their places tell. Answers the one that agrees with who is who.
QORMath3x3Matrix Compare(std::vector<Member> first, std::vector<Member> second, const QORMath3x3Matrix& turn,
                         const ThroughOthers& findThroughOthers, const Formers& listFormers, Common& known);

}  // namespace revisions

// Equal features that one father has: what rows, rings, grids and seams consist of. For the sources of this folder
// alone.
#pragma once

#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "host/features/revisions/families.h"

namespace revisions {

// Members and Couples for those who only look: of one revision, as they were made, and of both.
using Features = std::vector<const Member*>;
using Pairs = std::set<std::pair<const Member*, const Member*>>;

constexpr std::size_t tooFew = 8;  // any of them may have been left out

Features ListPlaced(const std::vector<Member>& members);
Features ListLeft(const std::vector<Member>& members);  // of them, those that have no twin

// Nothing that stays for good differs, nor any size.
bool MayBeEachOther(const Member& a, const Member& b);
// By the first one of each group.
std::vector<Features> Group(const Features& members, const Likeness& areTogether);
std::vector<Features> GroupEqual(const Features& members);
// Whether there are as many rows as before, and all of them have got as many more members, or fewer.
bool HaveGrownAlike(const std::vector<Features>& rows, const std::vector<Features>& others);

// How far those are apart that are the nearest to each other.
double FindNearest(const Features& members);
// Each part has those that follow each other, none of them farther from the next one than that.
std::vector<Features> PartAtGaps(const Features& members, double far);
// As they were made, each as far round as the next one: about the axis of their part, or about one that runs along
// their own, like the screws round the bore of a housing.
bool IsRing(const Features& equal, const std::optional<QORMathLine>& axisOfPart);

// Of as many in both revisions, whether those that stand where others stood tell that they have moved on, and that the
// first one is missing now. Not where next to nobody stands where one stood.
bool StandWhereOthersStood(const Families& families, const Features& equal, const Features& others);
// Components may also be new ones that show the next version of the part. Where the former version is still there, or
// the next one was there already, they are two parts that are called alike.
bool ShowNextVersion(const Families& families, const Member& one, const Member& there);

// Not where one may have become several, or several may have become one.
void JoinPairs(Families& families, const Pairs& pairs);

}  // namespace revisions

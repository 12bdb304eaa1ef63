// The rules by which Compare tells who is who, where names and former findings don't, in the order in which it asks
// them. Each one tells only about those that the rules before it have left. For the sources of this folder.
#pragma once

#include "host/features/revisions/comparison.h"
#include "host/features/revisions/families.h"

namespace revisions {

// Before anything else: what parts are called in the other revision, as if they had kept their names. These often tell
// their size, or the plant, job or version they were made for: where "Cell 5 kg" is gone, and "Cell 15 kg" is new, that
// is its next version, and so is "Op 13 Pipe 3" that of "Op 12 Pipe 3".
void NameAlikeInAllVersions(Families& families);

// Components that are there because other assemblies have their originals go by these, and by no other rule.
bool AreCopies(const Families& families);
void PairCopies(Families& families);

// Where an assembly is the mirror image of the other one, each component stands at the mirrored place of its twin,
// wherever its part has its axes. Many parts are their own mirror image, so that it may as well be the same one in
// which something has moved: what explains clearly more is true. Where others have another size, a part that has become
// its left hand tells it, or the order of all, or what other revisions tell, which were followed. All are looked at in
// the mirror from then on, so that the other rules find them as in any next version. None: it isn't so. No mirror: all
// have turned round together, and nobody is paired.
std::optional<QORMath3x3Matrix> PairInOtherHand(Families& families, const std::optional<QORMath3x3Matrix>& followed);

// Where a whole part has grown or shrunk in proportion, such as the next size of a crank, each hole has kept its share
// of it, however near it has come to the former place of another one. That also tells how the part lies: it may be the
// left hand of the next size. False: it isn't so.
bool PairInProportion(Families& families);

// Whether a field of many equal ones has got another size or longer rows, and still lies as it did, but not as the
// turn has it: so does the part, in whatever order they were made.
bool HaveFieldsStayed(const Families& families);

// All of several equal ones that have gone the same way, such as the vents of a casing. Past its middle, they stand
// where they would in its mirror image.
Aside FindMovedGroups(const Families& families);

// Where all of one type stand where they stood, as deep as those were, each has at most got another outline, such as
// the cuts of a key with another bitting: however much it looks as if they had moved on by one. So has each of a row
// that has got one more, unless all are still as they were, and have made room for that.
void PairInTheirPlaces(Families& families);

// ----------------------------------------------------------------- What has changed together, and is known together

// Where others were added to a field of many equal ones, and there is just one way that all of it may have gone, it
// has. So do the keys of a plate that is drawn from its upper side, when that gets one row more above them.
void PairMovedFields(Families& families);
// Where a round part lies as it did, but a ring of its holes has gone round: each stands where the motion of all has
// taken it.
void PairGoneRound(Families& families);
// Whether an end of the part, or its middle, has gone as far that way.
bool HasPartGone(const Families& families, const QORMathVector& way);
// Equal ones that have moved by as much as they are apart, such as the holes of a bracket: each with the one that it is
// there, though the next one may stand where it stood.
Couples ListMovedOn(const Families& families, Members own, Members others);
// All such components, as the servers of a rack that has got a panel below them.
void PairMovedOn(Families& families, const Formers& listFormers);
// Where one of the fields in a row has got more or fewer, such as the louvres below the middle rail of a shutter, the
// others have made room for that, and are still as many in their turn, whatever size all of them have now.
void PairFieldsOfRows(Families& families);
// All that is left of a grid which has got another pitch, and lacks none, still has the order of its places, in
// whatever order it was made.
void PairGridsAtAnotherPitch(Families& families);
// So has a row. So have unevenly spaced ones that have kept their shares of its length, such as the slots for frets.
// There may be more or fewer of them at its far end.
void PairRowsAtAnotherPitch(Families& families);
// Behind the joint of a chain that bends otherwise now, or has got one more, one motion has taken along all components
// that follow. Where it has taken all of them, some may have been exchanged, such as where the branch of a duct is.
void PairCarriedAlong(Families& families);
// Several that each look like no other one, such as the beds of a set of spanners, are known by the one way that they
// have gone: to make room for another one, which stands now where the first of them stood.
void PairShapesMovedTogether(Families& families);
// The same as at another pitch for rows that have moved as they are, or in which some have, and for those of a longer
// part that have got more behind their last one.
void PairAlongRows(Families& families);
// So do many that were made one after the other along a bent line, such as the tuning pins of a piano, or those on the
// bridge of a harpsichord with other strings.
void PairAlongBentRows(Families& families);
// A seam follows the edge of its part. In the next size, it may have more or fewer stitches, all of them elsewhere. So
// may the rows of a bent brush.
void PairAlongSeams(Families& families);

// ------------------------------------------------------- What stands where others stood, so that places tell nothing

// Where a ring round the axis of a part has got another count, its first one is still that, and the one opposite still
// stands there. Which of the others is which can't be told: one may be meant as a neighbour, or by its angle. Answers
// all of such rings.
Aside PairRings(Families& families);
// Where a ring has its gap elsewhere now, such as the arms of a carousel that lacks one at its entrance, all others
// still are as far round, whatever its radius is. What stood in the next gap is gone, and none of those that stand in
// the former one. Answers what is gone.
Aside PairRingsWithGaps(Families& families);
// Of a row that has got another pitch, or has moved on by its own one, some stand where others stood before. These are
// all that are in such rows, but for their ends that have stayed.
Aside FindSpacedAnew(const Families& families);

// ------------------------------------------ Places, as long as the part lies as it did. The Explanation comes before.

// Whether what comes first still stands there, or was drawn anew: otherwise places tell nothing.
bool HavePlaces(const Families& families);
// The steps of a recess, or of a stack, are known by their order where that is the same, but for one that was put in or
// left out.
void PairSteps(Families& families);
// First what stands there as it was, also above or below, then what has got another size there, then what was put in
// its place.
void PairByPlace(Families& families, const Aside& aside);

// ------------------------------------------------------------------------------------ Whatever is left has moved

// All equal features that are left have moved as one, such as the holes at the end of a longer truss. Of components,
// some may have taken the places of others before.
void PairMovedTogether(Families& families);
// All components that are left may be back where they stood in another revision, whatever order they have now.
void PairReturned(Families& families, const Formers& listFormers);
// Where all components that are left have moved along one axis, such as in the mirror image of an assembly, or on a
// stair with another rise, the rest of their places tells who is who, and not their order.
void PairAlongAxes(Families& families);
// Numbers count where all twins of their type have one number and equal ones still stand in their order, and only for
// what can't have taken the place of another one.
void PairByNumber(Families& families);
// Those that are left have other numbers where one was put in or left out, or all were made in another order. But each
// may still be nearer to its former place than to the next one of its kind, if all have moved alike: components, and
// holes, such as those of a flute in another pitch.
void PairNearby(Families& families);
// A round hole that is the only one of its width, such as that of a rivet, may have moved a little and got another
// width at once: it is still that as long as its axis lies within its former place. So is the only slot there, such as
// a keyway, whatever sizes it has now.
void PairOverlapping(Families& families, const Aside& aside);
// Equal ones may all stand at other distances, such as the boards of a wider pallet that was put together in another
// order, or the two holes in a hinge's arm, which may also be wider now. Each still has as many of them before it along
// each axis.
void PairArrangedAlike(Families& families);
// Of several equal ones, some are known, and the others have gone the same way and got the same size, such as the last
// holes of a gasket that has got more of them.
void PairAsEqualOnes(Families& families, const Aside& aside);

}  // namespace revisions

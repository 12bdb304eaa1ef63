// Outlines of features that were drawn anew, in place or in the next revision of their part.
#pragma once

#include "host/features/feature.h"
#include "host/math/math3d.h"
#include "host/modeler/cell_name.h"

namespace part {

// Which side of the outline there is which one of the other feature, its counterpart of that number in another part: it
// may have been begun at another corner, or drawn the other way round, and have other sizes. No sides: they have the
// same numbers, as in a part that was moved or mirrored as a whole.
QORFaceName::Twin FindTwin(const QORFeature& feature, const QORFeature& counterpart, int number);
// The same for all features of a tool, with their counterparts in the other one.
QORFaceName::Numbers ListTwins(const QORFeature& tool, const QORFeature& other);

// A part, or its mirror image. WithPart: as it did in a part that has turned.
enum class Lying { Unknown, AsItDid, WithPart, Turned };
// The same for two versions of one profile: whether their sides have the same numbers, as after other sizes.
bool HaveSameSides(const std::vector<double>& profile, const std::vector<double>& other, Lying lying);
// Sides of a profile, counted from 0.
bool AreOnOneLine(const std::vector<double>& profile, const std::vector<std::size_t>& sides);
// Which faces of the other one are those of this, and what grooves have left of them: no more than these. None: it is
// quite another outline.
QORFaceName::Twin PairFaces(const std::vector<double>& profile, const std::vector<double>& other);

}  // namespace part

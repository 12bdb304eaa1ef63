// Assemblies in both hands, which may share parts: a square post, a wheel or a plate is its own mirror image, and
// stands in both of them.
#pragma once

#include <optional>

#include "host/features/fields.h"
#include "host/part/brep_access.h"
#include "host/part/placed_body.h"

// What takes places of the component's part to the mirrored ones in the part of the other component, which may be the
// same part, or have another size: then the middle stays the middle. Where all of an assembly have turned round
// together, that takes each place to itself. None: neither assembly is the other's mirror image.
std::optional<QORMathTransformation> QORFindOtherHand(const QORIProduct_var& component, const QORIProduct_var& other);

// Whether an assembly is the other hand of the one that was shown before, by what both have for each component. Where
// most of them stand as they stood, it is the next version of the same hand, in which some may have passed others.
class QORComparedHands {
 public:
  // True: it stands in the mirror image of its assembly.
  bool Add(const QORIProduct_var& component, const QORIProduct_var& other);
  bool AreMirrored() const { return isMirrored_; }
  bool AreOther() const { return isMirrored_ || (moved_ > 0 && moved_ >= stayed_); }

 private:
  bool isMirrored_ = false;
  int stayed_ = 0, moved_ = 0;
};

// A component that is exchanged for its other hand and takes up the same room, as a door that is hung on its other
// side, while its assembly is no mirror image. Whatever leads to the former part goes over to the mirrored place of the
// next one: so this takes each place of the former one to that which comes to lie there. None: it is something else, or
// all stays at its place anyway.
std::optional<QORMathTransformation> QORFindWayBackInPlace(const QORIProduct_var& component,
                                                           const QORIProduct_var& other);
// The same where the component shows another part now. The access leads into the former one.
std::optional<QORMathTransformation> QORFindWayBackInPlace(const QORIBRepAccess_var& former,
                                                           const QORPlacedBody& before,
                                                           const QORIProduct_var& component, const QORPlacedBody& now);

// A component in both hands of an assembly, whose part is its own mirror image: what takes each side of that to the one
// that has its place in the other hand. The part may differ there, so that only one of them looks alike in the mirror,
// or has what is looked for: the sides are exchanged in either of them. None: they are what they were, or the part
// tells them apart.
struct QORExchangedSides {
  static QORExchangedSides Find(const QORIProduct_var& component, const QORIProduct_var& other);
  explicit operator bool() const { return own || next; }

  std::optional<QORMathTransformation> own, next;
};

// Leads to what the same part has at the place to which the motion takes it. False: that can't be told, and it stays.
bool QORFollowMotion(const QORFields& holder, const char* link, const QORMathTransformation& motion);
// The same for what a distance is measured from, where nothing at that place looks alike: a side in line with it does
// as well, as that of a plate with a notch.
bool QORFollowInLine(const QORFields& holder, const char* link, const QORMathTransformation& motion);

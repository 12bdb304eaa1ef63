// The other hand of an assembly. What looks alike in the mirror is the same part there, or one that was drawn like it,
// and only its sides have changed places: the outer one of a sofa's arm is still the outer one.
#pragma once

#include <optional>

#include "host/part/brep_access.h"
#include "host/part/product.h"

// As long as there is one, the part of the component can be read, also a closed one.
class QORReadPart {
 public:
  explicit QORReadPart(const QORIProduct_var& component);

 private:
  std::optional<QORDocument::Reading> reading_;
};

// What takes each side of the component's part to the one that has its place in the other assembly, where the same
// component is the given one. None: its sides are what they were, or the part itself tells them apart.
std::optional<QORMathTransformation> QORFindExchangedSides(const QORIProduct_var& component,
                                                           const QORIProduct_var& there);
// To the cell that has the place of this one after that motion of its body. Null: none has, or it is no access.
QORIBRepAccess_var QORFindAfterMotion(const QORIBRepAccess_var& access, const QORMathTransformation& motion);

// Default instances: annotations that new ones of their type are copied from.
#pragma once

#include "host/features/feature_types.h"

// The copy of the default instance of that name, in the container or, when null, beside the original. Null: the type of
// the drafting catalog has none.
QORISpecObject_var FindDefaultInstance(const QORUnicodeString& type, const QORUnicodeString& name,
                                       const QORIContainer_var& container);

// Empties an attribute of the copy and deletes the parts that it held, which would stay in the drawing otherwise.
void DeleteParts(const QORISpecAttribute_var& attribute);

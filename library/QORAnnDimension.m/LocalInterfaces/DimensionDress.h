// The early objects that a dimension keeps its data in.
#pragma once

#include "host/features/spec_object.h"
#include "host/standard/enums.h"

// Gives a new dimension its three early objects, with the values that every dimension starts with. One that has them
// already keeps them. E_FAIL: they can't be made.
HRESULT DressDimension(const QORISpecObject_var& dimension, QORDrwDimType kind);

// The same, with the first settings that its kind has now. For what InitAtCreation makes alike of all dimensions of a
// kind: not for chamfers and cumulated dimensions.
HRESULT DressAtOnce(const QORISpecObject_var& dimension, QORDrwDimType kind);

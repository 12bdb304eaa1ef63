// What a feature owns, however far.
#pragma once

#include "host/features/spec_object.h"

// Appends the parts that answer the interface, in order of creation.
void QORListParts(const QORBaseUnknown_var& owner, const char* interfaceName, QORListValQORBaseUnknown_var& parts);

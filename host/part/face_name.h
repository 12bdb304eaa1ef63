// What the faces of parts are called.
#pragma once

#include <cstdint>

#include "host/part/brep_access.h"

// A number for the name of its feature, with its place there: the same in the next revision of the part, where the
// features may have been made in another order. The access is any one into the part. 0: the face has no such name.
std::uint32_t QORNumberFaceName(const QORIBRepAccess_var& access, const QORFace_var& face);

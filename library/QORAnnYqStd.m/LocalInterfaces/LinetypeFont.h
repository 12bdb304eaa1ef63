// The stroke font from which line types of type 2 are drawn.
#pragma once

extern const char* const LinetypeFont;

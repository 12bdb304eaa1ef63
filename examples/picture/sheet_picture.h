// Draws sheets as SVG pictures, from what any display gets of a drawing: the views' place on the sheet, the curves of
// what stands in them, and its graphic properties. What couldn't be brought up to date is red: its numbers are
// those from before.
#pragma once

#include <string>

#include "host/drawing/drawing.h"

std::string DrawSheet(const QORISheet_var& sheet);
// Into a file, and tells the user where it is, or that it can't be written: false.
bool WriteSheetPicture(const QORISheet_var& sheet, const std::string& path);

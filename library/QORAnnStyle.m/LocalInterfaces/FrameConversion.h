// Frames and orientations of annotations after the import of a standard.
#pragma once

#include <map>
#include <vector>

#include "host/drawing/records.h"
#include "interfaces/text.h"

// A frame that a standard defines itself.
struct StandardFrame {
  QORUnicodeString name;
  QORDrwFrameData data;
};
std::vector<StandardFrame> ListStandardFrames(QORIDftAnnDataFromStd& data);  // in the order of the standard

// The names that the new standard has for the old frames, by type. Frames of one type share the name of the first that
// has the same shape and size in both.
using FrameNames = std::map<int, QORUnicodeString>;
FrameNames MatchFrames(const std::vector<StandardFrame>& oldFrames, const std::vector<StandardFrame>& newFrames);

// The leaders keep their anchors.
void RenameFrame(const QORBaseUnknown_var& annotation, const FrameNames& names);

// Turns the orientation of an upright annotation round when what it follows runs the other way.
void AlignUprightOrientation(const QORBaseUnknown_var& annotation);

/*
 * Registers the names of the built-in frames during static initialisation, and reads frame
 * settings from a drafting standard: the length of a list, and the type, behaviour and sizes of
 * the frame at one place. A value that can't be read leaves the caller's value alone, so a frame
 * record must hold its defaults before ReadStandardFrame gets it.
 */
#include "library/QORAnnBase.m/PublicInterfaces/StandardFrames.h"

#include "host/drawing/annotation_parts.h"
#include "interfaces/standard.h"

// The platform knows the built-in frames by the same names.
static const bool theFramesAreNamed = [] {
  for (int type = 0; const char* name : BuiltInFrames)
    QORDrwFrameTable::SetName(static_cast<QORDrwFrameType>(type++), name);
  return true;
}();

int CountRecords(QORIDftStandard* standard, const char* list) {
  int type = 0, count = 0;
  // A list that can't be read counts as empty.
  return SUCCEEDED(standard->GetParameterType(list, &type, &count)) ? count : 0;
}

bool ReadFrameType(QORIDftStandard* standard, int place, QORDrwFrameType& type) {
  int number = 0;
  if (FAILED(standard->GetIntegerValue("Frames.Type", place, &number))) return false;
  // The stored number is a place in BuiltInFrames, counted from 0, and is checked before the
  // shift: 0 gives FirstStandardFrame itself.
  if (number < 0 || number >= static_cast<int>(std::size(BuiltInFrames))) return false;
  type = static_cast<QORDrwFrameType>(FirstStandardFrame + number);
  return true;
}

void ReadStandardFrame(QORIDftStandard* standard, int place, QORDrwFrameData& frame) {
  static constexpr struct {
    const char* path;
    double QORDrwFrameData::*size;
  } sizes[] = {{"Frames.Length", &QORDrwFrameData::Length},
               {"Frames.Height", &QORDrwFrameData::Height},
               {"Frames.Radius", &QORDrwFrameData::Radius},
               {"Frames.Offset", &QORDrwFrameData::Offset},
               {"Frames.VerticalMargin", &QORDrwFrameData::VerticalMargin},
               {"Frames.HorizontalMargin", &QORDrwFrameData::HorizontalMargin}};
  // The result is ignored on purpose of the defaults: without a valid type the frame keeps its
  // own, and the sizes are still read.
  ReadFrameType(standard, place, frame.Type);
  int number = 0;
  if (SUCCEEDED(standard->GetIntegerValue("Frames.Behavior", place, &number))) frame.Behavior = number;
  for (const auto& [path, size] : sizes) {
    double value = 0.0;
    if (SUCCEEDED(standard->GetDoubleValue(path, place, &value))) frame.*size = value;
  }
}

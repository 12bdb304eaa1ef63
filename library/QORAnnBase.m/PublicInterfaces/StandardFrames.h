// The frames that texts can have: the built-in ones, drawn around the text, and those that a drafting standard defines
// itself in its list "Frames", with the types from 51 on.
#pragma once

#include "host/drawing/records.h"

class QORIDftStandard;

constexpr int FirstStandardFrame = 50;  // added to the type that the standard gives its frame
constexpr const char* BuiltInFrames[] = {"NoFrame",
                                         "Variable_Rectangle",
                                         "Variable_Square",
                                         "Variable_Circle",
                                         "Variable_ScoredCircle",
                                         "Variable_Diamond",
                                         "Variable_Triangle",
                                         "Variable_RightFlag",
                                         "Variable_LeftFlag",
                                         "Variable_BothFlag",
                                         "Variable_Oblong",
                                         "Variable_Ellipse",
                                         "Variable_RightOblong",
                                         "Variable_LeftOblong",
                                         "Variable_Sticking",
                                         "Variable_Set",
                                         "Variable_FixedSupport",
                                         "Variable_Nota",
                                         "Variable_SymPart",
                                         "Variable_SymSet",
                                         "Variable_ScoredRectangle",
                                         "Variable_Parallelogram"};  // by type

// The number of records in a list of the standard; 0 when it has no such list.
int CountRecords(QORIDftStandard* standard, const char* list);

// Reads one frame of the standard, from 1. What the standard doesn't say, or gives out of range, stays as it is.
bool ReadFrameType(QORIDftStandard* standard, int place, QORDrwFrameType& type);  // false: it stayed
void ReadStandardFrame(QORIDftStandard* standard, int place, QORDrwFrameData& frame);

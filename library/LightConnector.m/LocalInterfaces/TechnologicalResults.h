// The holes, threads and user features that a part tells of. Their labels need not be unique.
#pragma once

#include "host/part/tech_results.h"

enum class TechResKind { Hole = 0, Thread = 1, UserFeature = 2, Unknown = -1 };

TechResKind KindOf(const QORBaseUnknown_var& result);  // Unknown: reported

// The first one of that label and kind; null when there is none.
QORITerTechResBase_var FindTechRes(const QORITerDocument_var& document, const QORUnicodeString& label,
                                   TechResKind kind);

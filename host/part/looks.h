// What tells a feature from others, as it was before an edit. For the sources of this folder alone.
#pragma once

#include "host/features/revisions.h"
#include "host/part/tool.h"

namespace part {

// Of a feature that contributed this step.
QORFeatureLook GetLook(const QORFeature& feature, const Step& step);

}  // namespace part

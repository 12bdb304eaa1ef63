// For commands that need what is true now.
#pragma once

#include "host/features/spec_object.h"

// Updates the container. What fails is left for the next update to tell.
void QORBringUpToDate(const QORIContainer_var& container);

// What parts tell about how they are made.
#pragma once

#include "host/runtime/object.h"

QOR_INTERFACE(QORITTRS)
class QORITTRS : public QORInterface<QORITTRS> {};  // answered by surfaces that tolerances refer to

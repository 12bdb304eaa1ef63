#pragma once

#include "host/features/fields.h"

// What keeps formulas whole while others change the parameters that they write and read.
#pragma once

#include "host/knowledge/parameter.h"

// 1: the output or an input is gone, and the formula can't be evaluated. One in a closed document is there again later.
int QORNzk_HasLostParameter(const QORINzkRelation_var& formula);

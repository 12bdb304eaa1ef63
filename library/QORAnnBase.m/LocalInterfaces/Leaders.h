// Leaders of an element and their branches.
#pragma once

#include <vector>

#include "interfaces/annotation.h"

// Whether the end of a leader follows an element, by its position or by its direction. Null follows nothing.
bool IsAttached(const QORIDrwLeader_var& leader);

struct HeldLeader {
  QORIDrwLeader_var leader;  // null when it can't be had
  QORIDrwEltWithLeader_var holder;
};

// All leaders below an element, each in front of its branches. None comes twice, though a file may hold leaders that
// branch in a circle.
std::vector<HeldLeader> ListLeaders(const QORIDrwEltWithLeader_var& element);

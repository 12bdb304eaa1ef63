// What annotations follow: leaders and their branches, and the ties of both to geometry.
#pragma once

#include <vector>

#include "interfaces/annotation.h"

// The parts that tie an annotation, or the end of a leader, to geometry. Either may be null.
struct AnnotationTies {
  explicit AnnotationTies(const QORBaseUnknown_var& owner);

  QORIDrwAssociativePosition_var position;
  QORIDrwAssociativeOrientation_var orientation;
};

// Whether the end of a leader follows an element, by its position or by its direction. Null follows nothing.
bool IsAttached(const QORIDrwLeader_var& leader);

struct HeldLeader {
  QORIDrwLeader_var leader;  // null when it can't be had
  QORIDrwEltWithLeader_var holder;
};

// All leaders below an element, each in front of its branches. None comes twice, though a file may hold leaders that
// branch in a circle.
std::vector<HeldLeader> ListLeaders(const QORIDrwEltWithLeader_var& element);

// Values of dimensions that stand next to each other along one line: those of a chain, and those that count from an
// origin where no line bends to make room for them.
#pragma once

#include "interfaces/dimension_system.h"

// Values that have no room beside each other would read as one number. Those of a chain stand on both sides of the
// line, and further away from it, as many as it takes; those that count from an origin only on their own side. Each
// stays at its own stretch or end, and a value that the user has moved across the line stays where it is. Other systems
// are left alone.
void KeepValuesApart(const QORIDrwDimSystem_var& system);

// Where members of a chain meet, both show the chain's inner symbol, if it has one.
void ShowInnerSymbol(const QORIDrwDimSystem_var& system);
void HideInnerSymbol(const QORIDrwDimDimension_var& formerMember);

void ArrangeMembersSoon(const QORIDrwDimSystem_var& system);  // both, once, whatever else changes now

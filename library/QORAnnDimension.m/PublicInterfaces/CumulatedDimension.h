// Dimensions that count from an origin which they share with others: made so, or as long as their system does.
#pragma once

#include "interfaces/dimension.h"

// With the next build its value goes where the standard wants it. S_FALSE: it counts from an origin already.
HRESULT StartCumulating(const QORIDrwDimDimension_var& dimension);
bool CumulatesInSystem(const QORIDrwDimDimension_var& dimension);  // it has started that way
// With the next build its value goes back to where it stood before. S_FALSE: the dimension has measured for itself.
HRESULT StopCumulating(const QORIDrwDimDimension_var& dimension);

// What these and new dimensions have in common.
void AddCumulateData(const QORIDrwDimDimension_var& dimension);
double TurnCumulatedValue(const QORIDrwDimDimension_var& dimension);  // answers its distance from the line

// How the place of a tie on a curve, or beside it, goes along when the curve lies otherwise than before: a line that
// runs the other way, an arc that has turned or bent, a free curve that the modeler counts anew.
#pragma once

#include <vector>

#include "host/drawing/support.h"
#include "host/drawing/tie_record.h"

// Finds the same place again where the element lies now.
void QORFollowTurn(QORTieRecord& tie, const QORBaseUnknown_var& element, const QORSupport& support);

// The angle at which the centre of a drawn arc sees the same place, once both its ends have turned: from these numbers
// (QORDataOf) to those.
double QORFindOnDrawnArc(double radians, const std::vector<double>& before, const std::vector<double>& now);

// Whether the line goes on at the parameter, where its view shows nothing of it.
bool QORGoesOnHidden(double parameter, const QORSupport& support, const QORBaseUnknown_var& element);

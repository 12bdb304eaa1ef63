/*
 * Gives the extension lines of a member a funnel or takes it away, and refreshes the member's
 * properties only when something was written.
 */
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/MemberFunnel.h"

#include <cmath>

#include "host/drawing/records.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

namespace {

constexpr double degreesOfBend = 15.0;

bool IsClose(double a, double b) { return std::abs(a - b) < GetDrwTolerance(DrwLength); }

// Compares all that SetFunnel writes, the lengths and the angle within tolerance, so that aligning
// again doesn't refresh members whose funnel already fits.
bool Stands(const QORIDrwDimFunnel_var& present, const MemberFunnel& funnel) {
  return present->GetFunnelMode() == MemberFunnel::Outwards && present->GetFunnelSide() == funnel.side &&
         IsClose(present->GetWidth(), funnel.width) && IsClose(present->GetHeight(), funnel.height) &&
         IsClose(present->GetAngle(), degreesOfBend);
}

}  // namespace

bool SetFunnel(const QORIDrwDimDimension_var& member, const MemberFunnel& funnel) {
  const QORIDrwDimExtensionLineLinear_var lines = member->GetExtensionLine();
  if (AnnMissing(lines)) return false;
  const bool isNew = !lines->GetHaveFunnel();
  if (isNew) lines->SetHaveFunnel(1);
  // Asked again because the lines may not have taken the funnel. False tells AlignLengths that the
  // stretch hasn't been widened.
  if (!lines->GetHaveFunnel()) return false;
  const QORIDrwDimFunnel_var present = lines->GetFunnel();
  if (AnnMissing(present)) return false;
  // A new funnel is always written in full, without comparing what it starts with.
  if (!isNew && Stands(present, funnel)) return true;
  present->SetFunnelMode(MemberFunnel::Outwards);
  present->SetFunnelSide(funnel.side);
  present->SetHeight(funnel.height);
  present->SetAngle(degreesOfBend);
  present->SetWidth(funnel.width);
  RefreshProperties(member);
  return true;
}

void RemoveFunnel(const QORIDrwDimDimension_var& member) {
  const QORIDrwDimExtensionLineLinear_var lines = member->GetExtensionLine();
  if (AnnMissing(lines) || !lines->GetHaveFunnel()) return;
  lines->SetHaveFunnel(0);
  RefreshProperties(member);
}

/*
 * Finds the angles that refer to the mirrored line and swaps their arms, in the record and its
 * dimensions, where the reading has turned over. Between calls the record remembers which of its
 * two lines went first, so each mirrored line needs a call of its own.
 */
#include "host/sketch/mirrored_angles.h"

#include <cstdlib>

#include "host/sketch/constraint.h"
#include "interfaces/dimension.h"

namespace {

bool IsReflex(double degrees) {
  constexpr double Exact = 1e-6;
  return degrees > 180 + Exact;
}

// From now on it is measured from its second arm to the first one.
void Exchange(const QORConstraintRecord& record) {
  const QORCstGeometry geometry = record.GetGeometry();
  constexpr int OtherWayRound = 4;
  const int arms = geometry.arms ^ OtherWayRound;
  record.Fields().SetInt("Sector", QORToCstSector(geometry, arms));
  record.Fields().SetInt("Arms", arms);
  for (const QORIDrwDimDimension_var dimension : record.ListDimensions()) dimension->SetAngleSector(arms);
}

void Mirror(const QORConstraintRecord& record, int line) {
  const QORCstGeometry geometry = record.GetGeometry();
  const std::vector<double> now = QORMeasure(geometry), before = record.GetValues();
  if (geometry.kind != CstAngle || geometry.arms == DrwDimNoSector || now.empty() || before.empty()) return;
  const int first = record.GetMirroredLine();
  const bool wasExchanged = first < 0, isSameLine = std::abs(first) == line;
  const bool isExchanged = first ? wasExchanged == isSameLine : IsReflex(now.front()) != IsReflex(before.front());
  if (isExchanged) Exchange(record);
  record.SetMirroredLine(first ? 0 : isExchanged ? -line : line);
}

}  // namespace

void QORMirrorAngles(const QORBaseUnknown_var& line) {
  for (const QORFeature::Pointer& pointer : QORFeature::Pointing(line)) {
    const QORConstraintRecord record(pointer.holder);
    if (record.FindElements())
      for (const int i : {1, 2})
        if (record.GetElement(i) == line) Mirror(record, i);
  }
}

// Features that nobody has named, and what is known of them in the next revision of their part.
#pragma once

#include <vector>

#include "host/features/feature.h"
#include "host/features/revisions.h"
#include "tests/creation/part_scene.h"

using Made = std::vector<QORISpecObject_var>;
using Places = std::vector<QORMathPoint2D>;

// A plate with these holes.
inline Made Drill(const Places& places, double length, double thickness) {
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
  QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 200, 1, 0, 200}, thickness);
  Made holes;
  for (const auto& [x, y] : places)
    holes.push_back(QORPartBuilder::AddHole(tool, {x, y, thickness}, {0, 0, -1}, 5, thickness));
  return holes;
}
// What dimensions of this feature go over to in the next part, if anything.
inline const QORFeature* FindCounterpart(const QORISpecObject_var& feature, const Made& next) {
  return QORRevisions::FindCounterpart(*QORFeature::Of(feature), *QORILinkableObject_var(next[0])->GetDocument());
}
// It goes over to this one or is gone, but never to another one.
inline void ExpectNoOther(const QORISpecObject_var& feature, const Made& next, std::size_t wanted,
                          const testing::Message& what = testing::Message()) {
  const QORFeature* const found = FindCounterpart(feature, next);
  EXPECT_TRUE(!found || found == QORFeature::Of(next[wanted]))
      << "feature " << wanted << " there, " << what.GetString();
}
// Each goes over to the one at its place in the list. Those behind the last one are gone.
inline void ExpectCounterparts(const Made& made, const Made& next, const testing::Message& what = testing::Message()) {
  for (std::size_t i = 0; i < made.size(); ++i)
    EXPECT_EQ(FindCounterpart(made[i], next), i < next.size() ? QORFeature::Of(next[i]) : nullptr)
        << "feature " << i << ", " << what.GetString();
}

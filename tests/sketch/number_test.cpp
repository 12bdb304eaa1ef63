// Numbers that know their slopes, as the formulas of outlines are made of.
#include "host/sketch/number.h"

#include <gtest/gtest.h>

// Half of the square of a sum: its slope is the sum for each unknown.
TEST(SketchNumber, KnowsHoweverManyUnknowns) {
  for (const int count : {1, 24, 25, 60}) {
    SCOPED_TRACE(count);
    QORNumber sum = 0;
    for (int i = 0; i < count; ++i) sum = sum + QORNumber::Unknown(i, i);
    const QORNumber half = sum * sum / 2, copy = half;
    const double total = count * (count - 1) / 2;
    EXPECT_EQ(copy.GetValue(), total * total / 2);
    int next = 0;
    for (const QORNumber::Slope& slope : copy) {
      EXPECT_EQ(slope.unknown, next++);
      EXPECT_EQ(slope.factor, total);
    }
    EXPECT_EQ(next, total ? count : 0);
  }
}

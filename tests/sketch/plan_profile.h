// A closed outline of lines, and which of its corners a size has moved.
#pragma once

#include <gtest/gtest.h>

#include <set>
#include <vector>

#include "tests/sketch/plan_scene.h"

// Each edge runs from its corner to the next one, or backwards. One may be missing.
struct Profile : PlanScene {
  static constexpr double Near = 1e-6;
  const std::vector<QORMathPoint2D> drawn;
  std::vector<Element> corners, edges;
  explicit Profile(const std::vector<QORMathPoint2D>& places, bool isBackwards = false, std::size_t missing = -1,
                   const PlanScene& scene = {})
      : PlanScene(scene), drawn(places) {
    for (const QORMathPoint2D& place : places) corners.push_back(Point(place));
    for (std::size_t i = 0; i < places.size(); ++i) {
      const Element &start = corners[i], &end = corners[(i + 1) % places.size()];
      edges.push_back(i == missing ? Element() : isBackwards ? Join(end, start) : Join(start, end));
    }
  }
  // Beside what is drawn there.
  Profile(const std::vector<QORMathPoint2D>& places, const PlanScene& scene) : Profile(places, false, -1, scene) {}

  void Type(const QORICst_var& size, double more) const {
    const double typed = Get(size) + more;
    size->SetValue(typed);
    EXPECT_NEAR(Get(size), typed, Near);
  }
  void ExpectCorners(const std::vector<QORMathPoint2D>& places) const {
    for (std::size_t i = 0; i < places.size(); ++i)
      EXPECT_LT(At(corners[i]).DistanceTo(places[i]), Near) << "corner " << i;
  }
  void ExpectMoved(const std::set<int>& moved, double upwards) const { ExpectMoved(moved, {0, upwards}); }
  void ExpectMoved(const std::set<int>& moved, const QORMathVector2D& way) const {
    for (int i = 0; i < static_cast<int>(drawn.size()); ++i)
      EXPECT_NEAR(At(corners[i]).DistanceTo(moved.contains(i) ? drawn[i] + way : drawn[i]), 0, Near) << i;
  }
};

// Dimensions computed on elements that are picked in a view.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "host/features/document.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "tests/scene.h"

// Computes dimensions on elements picked in a view, for the tests of the experts. Measure turns
// picks into selections and Update turns stored records into parents; both hand an expert to Run,
// which applies the settings of a Measuring, runs it and gathers value, records, placing and
// sector in a Computed. Such a result can go back into Update with the same picks, and ExpectSame
// then compares the two. The elements belong to the caller of Run and must live until it returns.
inline const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;

inline void ExpectPoint(const QORMathPoint2D& actual, const QORMathPoint2D& expected, double tolerance = 1e-9) {
  EXPECT_LT(actual.DistanceTo(expected), tolerance)
      << actual.x << ", " << actual.y << "; expected " << expected.x << ", " << expected.y;
}

struct Pick {
  QORISpecObject_var element;
  QORMathPoint2D point;
  QORAnnInfo info = AnnPickElement;
};

// A dimension as its expert gives it, with all that is stored to find it again.
struct Computed {
  // Stays false when no expert was made or its line direction was refused.
  bool isDone = false;
  QORAnnDescription description{DrwDimNoType, now};
  // One for each element, in the order of the picks.
  std::vector<QORAnnAssociativity> records;
  QORAnnPlacing placing;
  QORDrwDimAngleSector sector = DrwDimNoSector;

  // A failed dimension gives -1, so a comparison with a real value fails without a separate check.
  double Value() const { return isDone ? description.GetValue() : -1; }
};

struct Measuring {
  QORDrwDimMeasuringMode mode = DrwDimProjectedMeasure;
  // Read along with DrwDimDirectionMeasure; its length need not be 1.
  QORMathVector2D direction{};
  QORAnnLimitingPoints* limits = nullptr;
  double slantDegrees = 0;
  bool isHalf = false;
  QORDrwDimAngleSector sector = DrwDimNoSector;
  QORDrwDimBuildOrigin origin = DrwOriginNone;
  QORDrwDimChfRepType chamfer = ChfRepByLengths;
};

class ExpertTest : public testing::Test {
 protected:
  // The body runs before the scene is destroyed, so its container can still lead to the document.
  ~ExpertTest() override { QORILinkableObject_var(scene.GetContainer())->GetDocument()->Close(); }

  using Annotables = std::vector<std::unique_ptr<QORAnnAnnotable>>;

  std::unique_ptr<QORAnnSelection> Select(const Pick& pick) const {
    return std::make_unique<QORAnnSelection>(scene.view, pick.element, nullptr, &pick.point, pick.info, now);
  }

  Computed Measure(QORDrwDimType type, const std::vector<Pick>& picks, const QORMathPoint2D& place,
                   const Measuring& how = {}) const {
    // Outlives the expert, which holds plain pointers to these elements and is destroyed inside
    // Run.
    Annotables elements;
    for (const Pick& pick : picks) elements.push_back(Select(pick));
    const auto given = ListOf(elements);
    return Run(
        QORAnnExpert::Create(type, plane, static_cast<int>(given.size()), Pointers(given), place, DimPosFirst, now),
        given.size(), how);
  }

  // The same dimension from what was stored of it.
  Computed Update(const Computed& stored, const std::vector<Pick>& picks, Measuring how = {}) const {
    Annotables elements;
    for (std::size_t i = 0; i < picks.size(); ++i)
      elements.emplace_back(new QORAnnParent(scene.view, picks[i].element, stored.records[i], now));
    const auto given = ListOf(elements);
    // The settings are a copy, so the stored sector can replace the one given without touching the
    // caller's.
    how.sector = stored.sector;
    // The place is given by the stored value and domain instead of a point.
    return Run(QORAnnExpert::Create(stored.description.GetMode(), plane, static_cast<int>(given.size()),
                                    Pointers(given), stored.placing.value, stored.placing.domain, DimPosFirst, now),
               given.size(), how);
  }

  // Radians, counter-clockwise.
  QORISpecObject_var Arc(QORMathPoint2D centre, double radius, double start, double end) const {
    // The address of x stands for both coordinates, since y follows it.
    return QORI2DWFFactory_var(scene.view)->CreateCircle(&centre.x, radius, start, end);
  }
  QORISpecObject_var Point(QORMathPoint2D point) const {
    return QORI2DWFFactory_var(scene.view)->CreatePoint(&point.x);
  }
  QORISpecObject_var UnboundedLine(QORMathPoint2D origin, QORMathVector2D direction) const {
    // With a direction of length 1, each end lies at twice the size that counts as infinite.
    const QORMathVector2D farAway = 2 * GetAnnTolerance(AnnInfinity) * direction;
    return scene.Line(origin - farAway, origin + farAway);
  }

  // Nothing of it moved: points and value are as before.
  static void ExpectSame(Computed& actual, Computed& expected) {
    EXPECT_NEAR(actual.Value(), expected.Value(), 1e-9);
    EXPECT_EQ(actual.description.GetMode(), expected.description.GetMode());
    // Seven points with x and y each.
    double points[14], expectedPoints[14];
    actual.description.GetPoints(points);
    expected.description.GetPoints(expectedPoints);
    for (int i = 0; i < 14; ++i) EXPECT_NEAR(points[i], expectedPoints[i], 1e-6) << "coordinate " << i;
  }

  const Scene scene;
  const QORMathPlane plane;

 private:
  static std::vector<QORAnnAnnotable*> ListOf(const Annotables& elements) {
    std::vector<QORAnnAnnotable*> pointers;
    for (const auto& element : elements) pointers.push_back(element.get());
    return pointers;
  }
  static QORAnnAnnotable** Pointers(const std::vector<QORAnnAnnotable*>& elements) {
    // Points into the vector, which must neither grow nor go away while the expert is in use.
    return const_cast<QORAnnAnnotable**>(elements.data());
  }

  static Computed Run(QORAnnExpert* made, std::size_t count, const Measuring& how) {
    // Takes ownership at once, so that each way out below deletes the expert.
    const std::unique_ptr<QORAnnExpert> expert(made);
    Computed result;
    if (!expert) return result;
    double direction[] = {how.direction.x, how.direction.y};
    expert->SetLimitingPoints(how.limits);
    expert->SetAngle(how.slantDegrees);
    expert->SetHalfDimMode(how.isHalf);
    expert->SetOriginBuild(how.origin);
    expert->SetChamferRepType(how.chamfer);
    // Left alone unless a sector is asked for, so that the expert chooses its own.
    if (how.sector != DrwDimNoSector) expert->SetAngleCreationMode(how.sector);
    if (FAILED(
            expert->SetLineDirection(how.mode, static_cast<QORDrwDimRepresentationMode>(how.mode), direction, nullptr)))
      return result;
    result.isDone = expert->Run();
    expert->GetDescription(result.description);
    result.records.resize(count);
    // The expert counts elements from 1, the records from 0.
    for (std::size_t i = 0; i < count; ++i) expert->GetAssociativity(static_cast<int>(i) + 1, result.records[i]);
    expert->GetPositioningData(result.placing.value, result.placing.domain);
    result.sector = expert->GetComputedAngleSector();
    return result;
  }
};

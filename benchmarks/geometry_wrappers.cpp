// What the wrappers of 2D geometry cost: the nearest point beside the modeler's own projection on the same curve, which
// they should never exceed, and making and destroying many, which should cost the same for each and leave nothing
// behind.
#include <cmath>
#include <cstdio>
#include <memory>
#include <vector>

#include "benchmarks/time.h"
#include "host/modeler/operators.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"

namespace {

const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;

void CompareNearestPoint(const char* what, const QORAnn2DGeoObject& wrapper) {
  constexpr int count = 200000;
  const auto pointAt = [](int i) { return QORMathPoint2D(15 * std::cos(0.1 * i), 12 * std::sin(0.37 * i)); };
  QORPCurve_var curve;
  wrapper.GetProjectedPCurve(curve);
  double sum = 0, modelerSum = 0;
  const double own = Time(count, [&](int i) { sum += wrapper.DistanceWithPoint(pointAt(i)); });
  const double modeler = Time(count, [&](int i) {
    const QORMathPoint2D point = pointAt(i);
    double nearest = 1e9;
    for (const QORCurveFoot& foot : QORCreateProjection({point.x, point.y, 0}, curve))
      nearest = std::min(nearest, foot.distance);
    modelerSum += nearest;
  });
  std::printf("nearest point on %-11s %9.0f ns %9.0f ns %8.3f%s\n", what, own, modeler, own / modeler,
              std::abs(sum - modelerSum) < 1e-6 * sum ? "" : "  DIFFERENT DISTANCES");
}

double MakeAndDestroy(int count) {
  std::vector<std::unique_ptr<QORAnn2DGeometry>> wrappers(count);
  QORPCurve_var curve;
  return Time(count,
              [&](int i) {
                wrappers[i] = std::make_unique<QORAnn2DGeometry>(QORAnnLine2D({0, 0}, {1.0 + i, 1}, now));
                wrappers[i]->GetObject()->GetProjectedPCurve(curve);
              }) +
         Time(count, [&](int i) { wrappers[i].reset(); });
}

}  // namespace

int main() {
  std::printf("%-27s %12s %12s %8s\n", "", "wrapper", "modeler", "ratio");
  CompareNearestPoint("a line", QORAnnLine2D({-100, -3}, {100, 5}, now));
  CompareNearestPoint("a circle", QORAnnCircle2D(QORAnnPoint2D(0, 0, now), {5, 0}, 0, now));
  CompareNearestPoint("an ellipse", QORAnnEllipse2D(QORAnnPoint2D(0, 0, now), 10, 4, {0.6, 0.8}, 0, QOR2PI, now));

  MakeAndDestroy(1000);  // warms up
  const double few = MakeAndDestroy(1000), many = MakeAndDestroy(100000);
  std::printf("\n%-27s %12s %12s %8s\n", "", "1,000", "100,000", "ratio");
  std::printf("%-27s %9.0f ns %9.0f ns %8.2f\n", "make and destroy", few, many, many / few);
  std::printf("containers left open: %d\n", QORModelerProbe::GetContainerCount());
}

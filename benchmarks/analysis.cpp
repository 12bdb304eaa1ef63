// What a pick costs in parts of different size, and what a silhouette costs that was computed before. A pick should
// cost the same in a large part, within a fifth; a known silhouette a tenth of a new one at most.
#include <cstdio>
#include <vector>

#include "benchmarks/time.h"
#include "host/modeler/body_builder.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotableCache.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "tests/scene.h"

namespace {

constexpr double gap = 10, thickness = 8;
constexpr int row = 20, picks = 2000;
const QORMathPlane fromAbove, fromFront({0, 0, 0}, {1, 0, 0}, {0, 0, 1});

// A plate with that many holes.
QORBody_var MakePlate(const QORGeoFactory_var& part, int holes) {
  const double length = row * gap, width = (holes + row - 1) / row * gap;
  std::vector<QORBody_var> tools;
  for (int i = 0; i < holes; ++i) {
    const QORMathAxis axis({(i % row + 0.5) * gap, (i / row + 0.5) * gap, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1});
    tools.push_back(QORBodyBuilder::MakeCylinder(part, axis, gap / 4, thickness, "hole" + std::to_string(i)));
  }
  return QORBodyBuilder::Combine(part, QORBodyBuilder::MakeBox(part, {0, 0, 0}, length, width, thickness, "plate"),
                                 tools, 1);
}

struct Result {
  double pickFromAbove, pickFromFront, newSilhouette, knownSilhouette;
};

Result Measure(int holes) {
  const Scene scene;
  const QORGeoFactory_var part = QORCreatePXMContainer(1e-3);
  const QORBody_var plate = MakePlate(part, holes);
  QORListValQORBaseUnknown_var faces, walls;
  plate->ListCells(2, faces);
  for (const QORFace_var face : faces)
    if (QORCylinder_var(face->GetSurface())) walls.Append(face);
  const auto pick = [&](const QORMathPlane& plane) {
    const QORIView_var view = QORDrawingServices::NewProjectedView(scene.sheet, ViewProjection, "View", plane);
    const auto pickWall = [&](int i) {
      const QORMathPoint2D place(i % 7, i % 5);
      QORAnnSelection selection(view, walls[i % walls.Size() + 1], nullptr, &place, AnnPickElement,
                                QORAnnConfiguration::AnnGvqConfig);
      if (FAILED(selection.FormatData())) std::puts("nothing found");
    };
    Time(walls.Size(), pickWall);  // the modeler makes cells and their surfaces when they are first asked for
    return Time(picks, pickWall);
  };
  Result result{pick(fromAbove), pick(fromFront), 0, 0};
  const QORAnnAnnotable wall(scene.view, walls[1], QORAnnConfiguration::AnnGvqConfig);
  QORBody_var silhouette;
  result.newSilhouette = Time(100, [&](int i) {
    const QORMathPlane plane({0, 0, 0}, {1, 0, 0}, {0, 1.0 + i, 5});
    wall.GetProjection(silhouette, &plane);
  });
  result.knownSilhouette = Time(picks, [&](int) { wall.GetProjection(silhouette, &fromFront); });
  QORAnnAnnotable::_AnnotableCache.Clear();
  QORClosePXMContainer(part);
  return result;
}

}  // namespace

int main() {
  std::printf("%-12s %14s %14s %16s %18s\n", "faces", "from above", "from front", "new silhouette", "known silhouette");
  for (const int holes : {44, 4994}) {
    const Result result = Measure(holes);
    std::printf("%-12d %11.1f us %11.1f us %13.1f us %15.1f us\n", holes + 6, result.pickFromAbove / 1e3,
                result.pickFromFront / 1e3, result.newSilhouette / 1e3, result.knownSilhouette / 1e3);
  }
}

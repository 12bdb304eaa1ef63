// What it costs to lay out dimension systems. Lining up a system that stands right should take at most a fifth of a
// rebuild for each member, in a large system as in a small one, and adding a member the same time in a large drawing as
// in a small one. With an argument, the largest drawing has 100,000 dimensions.
#include "interfaces/dimension_system.h"

#include <cstdio>
#include <vector>

#include "benchmarks/time.h"
#include "tests/dimension_model/scene.h"

namespace {

// From one upright line to others on its right.
std::vector<Dimension> Measure(const DimensionScene& scene, int count, double height) {
  std::vector<Dimension> dimensions;
  const QORISpecObject_var origin = scene.Line({0, height}, {0, height + 10});
  for (int i = 1; i <= count; ++i) {
    const QORISpecObject_var line = scene.Line({20.0 * i, height}, {20.0 * i, height + 10});
    dimensions.push_back(scene.Measure(DrwDimDistance, CstDistance, {origin, line}, {10.0 * i, height + 20}));
  }
  return dimensions;
}

void Add(const QORIDrwDimSystem_var& system, const Dimension& dimension) {
  QORIDrwDimDimension_var member;
  system->AddDimension(dimension.dimension, member.Receive(), nullptr, 0, 1);
  member->EndMove();
}

QORIDrwDimSystem_var MakeSystem(const DimensionScene& scene, const std::vector<Dimension>& members) {
  const QORIDrwDimSystem_var system = scene.Add("DrwDimSystem");
  const QORIDrwDimSystemMdl_var model = system;
  model->SetSystemType(DimSystemStacked);
  model->SetOffsetMode(SystOffsetConstant);
  model->SetOffset(8);
  model->SetValueAlignment(SystAlignCenter);
  for (const Dimension& member : members) Add(system, member);
  return system;
}

void MeasureLayout() {
  std::printf("%-12s %12s %12s %12s %12s   microseconds for each member\n", "members", "take in", "rebuild", "line up",
              "align values");
  for (const int count : {10, 100, 1'000}) {
    const DimensionScene scene;
    const std::vector<Dimension> members = Measure(scene, count, 0);
    QORIDrwDimSystem_var system;
    const double takeIn = Time(1, [&](int) { system = MakeSystem(scene, members); }) / count;
    const QORIDrwDimLineUp_var layout = system;
    system->Update(3);
    const int runs = 10'000 / count;
    const double rebuild = Time(10 * runs, [&](int i) { members[i % count].model->Build(DrwOriginUpdate); });
    const double lineUp = Time(runs, [&](int) { layout->LineUp(nullptr); }) / count;
    const double align = Time(runs, [&](int) { layout->AlignValues(); }) / count;
    std::printf("%-12d %12.1f %12.1f %12.1f %12.1f\n", count, takeIn / 1e3, rebuild / 1e3, lineUp / 1e3, align / 1e3);
  }
}

void MeasureAdding(int largest) {
  constexpr int memberCount = 5, runs = 500;
  std::printf("\n%-12s %12s %12s   microseconds for one of five members\n", "dimensions", "adding", "removing");
  for (int count = 1'000; count <= largest; count *= 10) {
    const DimensionScene scene;
    std::vector<Dimension> members;
    for (int i = 0; i < count / memberCount; ++i) {
      std::vector<Dimension> measured = Measure(scene, memberCount, 100.0 * (i % 100));
      if (i == count / memberCount / 2) members = std::move(measured);
    }
    const QORIDrwDimSystem_var system = MakeSystem(scene, members);
    double adding = 0.0, removing = 0.0;
    for (int i = 0; i < runs; ++i) {
      removing += Time(1, [&](int) { system->RemoveDimension(members.back().dimension); });
      adding += Time(1, [&](int) { Add(system, members.back()); });
    }
    std::printf("%-12d %12.1f %12.1f\n", count, adding / runs / 1e3, removing / runs / 1e3);
  }
}

}  // namespace

int main(int argc, char**) {
  MeasureLayout();
  MeasureAdding(argc > 1 ? 100'000 : 10'000);
}

// What creating, writing, reading, updating, owning and deleting costs per feature in small and in large documents: a
// chain of features with ten attributes, each of which has the one in front as its input. The ratios should stay near
// 1; a read may cost twice as much where the features no longer fit into the processor's caches.
#include <chrono>
#include <cstdio>
#include <functional>
#include <vector>

#include "host/features/document.h"
#include "host/features/feature_types.h"

namespace {

struct Costs {  // nanoseconds per feature
  double create, write, read, update, own, remove;
};

Costs Measure(int count) {
  QORDocument* document = QORDocument::Create("QORDrawing", "benchmark");
  const auto container = QORIContainer_var::Adopt(new QORFeatureContainer("QORDrwCont", document));
  document->AddContainer(container);
  std::vector<QORISpecObject_var> chain;
  std::vector<QORISpecAttrAccess_var> accesses;
  const auto time = [count](const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count() / count;
  };

  Costs costs{};
  costs.create = time([&] {
    for (int i = 0; i < count; ++i) {
      chain.push_back(QORFeatureCatalog::Create("BenchmarkStep", container));
      accesses.emplace_back(chain.back());
      if (i) accesses[i]->SetSpecObject(accesses[i]->GetAttrKey("Input"), chain[i - 1]);
    }
  });
  costs.update = time([&] { chain.back()->Update(nullptr); });
  const QORISpecAttrKey_var key = accesses[0]->GetAttrKey("Value9");
  // From the beginning: the first write marks the whole chain, the others find it marked.
  costs.write = time([&] {
    for (int i = 0; i < count; ++i) accesses[i]->SetInt(key, i + 1);
  });
  costs.read = time([&] {
    long long sum = 0;
    for (int i = 0; i < count; ++i) sum += accesses[i]->GetInt(key);
    if (sum != static_cast<long long>(count) * (count + 1) / 2) std::puts("wrong values");
  });
  const QORISpecObject_var owner = QORFeatureCatalog::Create("DrwDressUp", container);
  const QORISpecAttribute_var parts = owner->GetAttribute("_FtrList");
  costs.own = time([&] {
    for (const QORISpecObject_var& feature : chain) parts->SetSpecObject(feature);
  });
  costs.remove = time([&] { QORDeleteFeature(owner); });
  document->Close();
  return costs;
}

}  // namespace

int main() {
  QORFeatureCatalog::AddType("BenchmarkStep", "Feature",
                             "Input:r, Value1:i=0, Value2:i=0, Value3:d=0, Value4:d=0, Value5:s=text, Value6:i, "
                             "Value7:i, Value8:b=1, Value9:i=0");
  Measure(1000);  // warms up
  const Costs small = Measure(1000), large = Measure(100000);
  std::printf("%-8s %12s %12s %8s\n", "", "1,000", "100,000", "ratio");
  const auto print = [](const char* what, double a, double b) {
    std::printf("%-8s %9.0f ns %9.0f ns %8.2f\n", what, a, b, b / a);
  };
  print("create", small.create, large.create);
  print("write", small.write, large.write);
  print("read", small.read, large.read);
  print("update", small.update, large.update);
  print("own", small.own, large.own);
  print("delete", small.remove, large.remove);
}

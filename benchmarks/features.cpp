// What creating, writing, reading, updating, owning and deleting costs per feature: 100,000 of them in a hundred small
// documents, and the same number in a single large one. A document is a chain of features with ten attributes, each of
// which has the one in front as its input. The ratios should stay near 1; deleting may cost a little more in a large
// one.
#include <cstdio>
#include <iterator>
#include <vector>

#include "benchmarks/time.h"
#include "host/features/document.h"
#include "host/features/feature_types.h"

namespace {

class Chain {
 public:
  explicit Chain(int count) : count_(count), document_(QORDocument::Create("QORDrawing", "benchmark")) {
    container_ = QORIContainer_var::Adopt(new QORFeatureContainer("QORDrwCont", document_));
    document_->AddContainer(container_);
    features_.reserve(count);
    accesses_.reserve(count);
  }
  void Create() {
    for (int i = 0; i < count_; ++i) {
      features_.push_back(QORFeatureCatalog::Create("BenchmarkStep", container_));
      accesses_.emplace_back(features_.back());
      if (i) accesses_[i]->SetSpecObject(accesses_[i]->GetAttrKey("Input"), features_[i - 1]);
    }
  }
  void Update() { features_.back()->Update(nullptr); }
  // From the beginning: the first write marks the whole chain, the others find it marked.
  void Write() {
    const QORISpecAttrKey_var key = accesses_[0]->GetAttrKey("Value9");
    for (int i = 0; i < count_; ++i) accesses_[i]->SetInt(key, i + 1);
  }
  void Read() {
    const QORISpecAttrKey_var key = accesses_[0]->GetAttrKey("Value9");
    long long sum = 0;
    for (int i = 0; i < count_; ++i) sum += accesses_[i]->GetInt(key);
    if (sum != static_cast<long long>(count_) * (count_ + 1) / 2) std::puts("wrong values");
  }
  void Own() {
    owner_ = QORFeatureCatalog::Create("DrwDressUp", container_);
    const QORISpecAttribute_var parts = owner_->GetAttribute("_FtrList");
    for (const QORISpecObject_var& feature : features_) parts->SetSpecObject(feature);
  }
  void Delete() { QORDeleteFeature(owner_); }
  void Close() { document_->Close(); }

 private:
  int count_;
  QORDocument* document_;
  QORIContainer_var container_;
  std::vector<QORISpecObject_var> features_;
  std::vector<QORISpecAttrAccess_var> accesses_;
  QORISpecObject_var owner_;
};

struct Step {
  const char* name;
  void (Chain::*run)();
};
constexpr Step Steps[] = {{"create", &Chain::Create}, {"update", &Chain::Update}, {"write", &Chain::Write},
                          {"read", &Chain::Read},     {"own", &Chain::Own},       {"delete", &Chain::Delete}};

// Nanoseconds per feature for each step, which is taken in all documents before the next.
std::vector<double> Measure(int documents, int count) {
  std::vector<Chain> chains;
  for (int i = 0; i < documents; ++i) chains.emplace_back(count);
  std::vector<double> costs;
  for (const Step& step : Steps) costs.push_back(Time(documents, [&](int i) { (chains[i].*step.run)(); }) / count);
  for (Chain& chain : chains) chain.Close();
  return costs;
}

}  // namespace

int main() {
  QORFeatureCatalog::AddType("BenchmarkStep", "Feature",
                             "Input:r, Value1:i=0, Value2:i=0, Value3:d=0, Value4:d=0, Value5:s=text, Value6:i, "
                             "Value7:i, Value8:b=1, Value9:i=0");
  Measure(1, 100000);  // warms up
  const std::vector<double> small = Measure(100, 1000), large = Measure(1, 100000);
  std::printf("%-8s %12s %12s %8s\n", "", "100 x 1,000", "1 x 100,000", "ratio");
  for (std::size_t i = 0; i < std::size(Steps); ++i)
    std::printf("%-8s %9.0f ns %9.0f ns %8.2f\n", Steps[i].name, small[i], large[i], large[i] / small[i]);
}

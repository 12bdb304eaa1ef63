// What it costs to ask an object for an interface, beside a plain virtual call.
#include <benchmark/benchmark.h>

#include <cstdio>

#include "host/runtime/object.h"

QOR_INTERFACE(BenchmarkIShape)
class BenchmarkIShape : public QORInterface<BenchmarkIShape> {
 public:
  virtual double GetArea() = 0;
};
QOR_INTERFACE(BenchmarkIOwn)
class BenchmarkIOwn : public QORInterface<BenchmarkIOwn> {};

class BenchmarkObject : public QORImplements<BenchmarkIOwn> {
  QOR_CLASS(BenchmarkObject, QORBaseUnknown, QORImplementation)
};
class BenchmarkShape : public QORImplements<BenchmarkIShape> {
  QOR_CLASS(BenchmarkShape, QORBaseUnknown, QORDataExtension, "BenchmarkObject")
 public:
  double GetArea() override { return 2; }
};
QOR_TIE(BenchmarkShape, BenchmarkIShape)

namespace {

// Prints the time of each run as a multiple of the first one's, which tells the same on any machine.
class RatioReporter : public benchmark::BenchmarkReporter {
 public:
  bool ReportContext(const Context&) override { return true; }
  void ReportRuns(const std::vector<Run>& runs) override {
    for (const Run& run : runs) {
      const double time = run.GetAdjustedCPUTime();
      if (first_ == 0) first_ = time;
      std::printf("%-50s %10.1f\n", run.benchmark_name().c_str(), time / first_);
    }
  }

 private:
  double first_ = 0;
};

void VirtualCall(benchmark::State& state) {
  const auto object = QORBaseUnknown_var::Adopt(new BenchmarkObject);
  const BenchmarkIShape_var shape = object;
  BenchmarkIShape* called = shape;
  for (auto _ : state) {
    benchmark::DoNotOptimize(called);
    benchmark::DoNotOptimize(called->GetArea());
  }
}
BENCHMARK(VirtualCall)->Name("virtual call");

template <class Interface>
void Query(benchmark::State& state) {
  const auto object = QORBaseUnknown_var::Adopt(new BenchmarkObject);
  const QORVar<Interface> first = object;  // makes the extension and remembers the way to it
  for (auto _ : state) benchmark::DoNotOptimize(QORVar<Interface>(object));
}
BENCHMARK(Query<BenchmarkIShape>)->Name("query answered by an extension");
BENCHMARK(Query<BenchmarkIOwn>)->Name("query answered by the object's own class");

}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
  RatioReporter reporter;
  return benchmark::RunSpecifiedBenchmarks(&reporter) == 0;
}

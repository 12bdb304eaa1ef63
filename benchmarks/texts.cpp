// What it costs to draw a text with a leader anew, in drawings of different size. It should take the time of 1,000
// interface queries at most, and the same in a large drawing, within a fifth.
#include <cstdio>

#include "benchmarks/time.h"
#include "host/drawing/annotation_parts.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/scene.h"

int main() {
  for (const int count : {1000, 100000}) {
    const Scene scene;
    QORUnicodeString words = "Drill and ream";
    QORDrwSimpleTextFactory factory(scene.view);
    QORISpecObject_var text;
    for (int i = 0; i < count; ++i) {
      text = factory.CreateFeatText(i % 100, i / 100, JustifyLeft, 3.5, 1, &words, nullptr);
      text->Build();
    }
    QORIDrwEltWithLeader_var(text)->AddLeader(factory.CreateLeader(1, 5, 5, SymFilledArrow));
    constexpr int builds = 2000, queries = 1000000;
    const double build = Time(builds, [&](int) { text->Build(); });
    const double query = Time(queries, [&](int) { const QORIDrwSimpleText_var answer = text; });
    std::printf("%6d texts: a build takes %6.1f us, or %5.0f interface queries\n", count, build / 1000, build / query);
  }
  return 0;
}

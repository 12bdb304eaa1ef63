// Frames of equal bars that nobody has named, in the next revision: put together in another order, in the other hand,
// or with another bar somewhere.
#include <tuple>

#include "host/features/link_services.h"
#include "tests/creation/unnamed.h"

namespace {

class UnnamedBars : public testing::Test {
 protected:
  enum Bar { Long, Short, NextShort };  // the last one is the next version of the short one
  struct Put {
    Bar bar;
    double x, y, degrees = 0;
  };
  Made Build(const std::vector<Put>& all) const {
    const QORIProduct_var frame = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Frame"));
    Made made;
    for (const auto& [bar, x, y, degrees] : all)
      made.push_back(QORProductBuilder::AddInstance(
          frame, bars_[bar], QORMathTransformation({}, {x, y, 0}) * TurnAboutZ(degrees * QORDegreeToRadian)));
    return made;
  }
  // Each of the made ones goes over to the one at its place in the other list.
  static void ExpectPlaces(const Made& made, const Made& next, const std::vector<int>& places, const char* what) {
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[places[i]])) << "bar " << i << ", " << what;
  }

 private:
  static QORDocument* Make(const char* name, double length) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {0, 0, 1, length, 0, 1, length, 20, 1, 0, 20}, 20);
    return document;
  }

  QORDocument* const bars_[3] = {Make("Long", 480), Make("Short", 20), Make("Short", 24)};
};

}  // namespace

TEST_F(UnnamedBars, AreKnownByTheirPlacesInWhateverOrderTheyArePutIn) {
  ExpectPlaces(Build({{Short, 116, 103}, {Short, 26, 155, 120}, {Short, 26, 51, 240}}),
               Build({{Short, 274, 155, 120}, {Short, 274, 51, 240}, {Short, 184, 103}}), {2, 0, 1},
               "feet of the other hand");
  ExpectPlaces(Build({{Short, 0, 0}, {Short, 0, 107}}), Build({{Long, 0, 107}, {Short, 0, 0}}), {1, 0},
               "one is exchanged for a longer one");
}

TEST_F(UnnamedBars, AreKnownBackWhereTheyStoodBeforeTheOtherHand) {
  std::vector<Put> right, left;
  for (const auto& [bar, x, y, pitch, count] : {std::tuple(Long, 0.0, 70.0, 40.0, 3), {Short, 150.0, 0.0, 30.0, 5}})
    for (int i = 0; i < count; ++i) {
      right.push_back({bar, x + i * pitch, y});
      left.push_back({bar, 300 - x - i * pitch, y});
    }
  const auto build = [this](const std::vector<Put>& all, const std::vector<int>& order) {
    std::vector<Put> ordered;
    for (const int i : order) ordered.push_back(all[i]);
    return Build(ordered);
  };
  const Made made = Build(right), next = build(left, {1, 2, 5, 0, 6, 3, 4, 7}),
             back = build(right, {3, 4, 5, 6, 7, 0, 1, 2});
  ExpectPlaces(made, next, {3, 0, 1, 5, 6, 2, 4, 7}, "in the other hand");
  ExpectPlaces(next, back, {6, 7, 2, 5, 3, 0, 1, 4}, "back again");
}

// An evenly spaced row looks the same from both ends.
TEST_F(UnnamedBars, AreNeverTakenForThoseAtTheOtherEndOfAMirroredRail) {
  constexpr int count = 8;
  std::vector<Put> right{{Long, 0, 0}}, left = right;
  for (int i = 0; i < count; ++i) {
    right.push_back({Short, 20 + 30.0 * i, 20});
    left.push_back({Short, 440 - 30.0 * i, 20});
  }
  const Made made = Build(right), next = Build(left);
  for (std::size_t i = 0; i < made.size(); ++i) ExpectNoOther(made[i], next, i);
}

// Arms round a column, and two beside them, in the next version of the other hand: by their places alone, each of them
// may be another one.
TEST_F(UnnamedBars, AreNeverTakenForOthersOfTheirRingInTheNextVersionOfItsOtherHand) {
  std::vector<Put> right{{Short, 51, 136}, {Short, 89, 136}}, left;
  for (const double degrees : {0, 60, 120, 180, 240, 300}) {
    const QORMathPoint2D place = QORMathPoint2D(130, 9).Rotated({70, 9}, degrees * QORDegreeToRadian);
    right.push_back({Short, place.x, place.y, degrees});
  }
  for (const auto& [bar, x, y, degrees] : right) left.insert(left.begin(), {NextShort, 300 - x, y, degrees});
  const Made made = Build(right), next = Build(left);
  for (std::size_t i = 0; i < made.size(); ++i) ExpectNoOther(made[i], next, made.size() - 1 - i);
}

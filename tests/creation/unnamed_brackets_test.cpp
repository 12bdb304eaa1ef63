// The rail of a frame, with the holes of its brackets. In its next revision some brackets are moved by as much as their
// holes are apart, so that one hole is where another one was: each is still known.
#include <algorithm>
#include <set>

#include "tests/creation/unnamed.h"
#include "tests/profile.h"

namespace {

struct Bracket {
  double place;
  int columns, rows;
  double pitch, diameter;
};

std::vector<QORISpecObject_var> Build(const std::vector<Bracket>& brackets, double length) {
  constexpr double height = 270, thickness = 8;
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Rail"));
  std::vector<QORISpecObject_var> features = {
      QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, height, 1, 0, height}, thickness)};
  for (const auto& [place, columns, rows, pitch, diameter] : brackets)
    for (int column = 0; column < columns; ++column)
      for (int row = 0; row < rows; ++row)
        features.push_back(QORPartBuilder::AddHole(tool, {place + pitch * column, 60.0 + 70 * row, thickness},
                                                   {0, 0, -1}, diameter, thickness));
  return features;
}

}  // namespace

TEST(UnnamedBrackets, KeepTheirHolesWhenTheyMoveByTheirPitch) {
  const std::vector<Bracket> brackets = {{60, 2, 3, 50, 21},   {620, 2, 3, 60, 17},  {1240, 2, 2, 80, 15},
                                         {2080, 2, 3, 60, 17}, {2900, 2, 2, 40, 13}, {3220, 2, 2, 50, 15},
                                         {3610, 2, 2, 40, 13}, {4030, 2, 1, 90, 11}, {4470, 2, 2, 300, 13},
                                         {5150, 2, 2, 50, 15}, {5700, 3, 2, 70, 19}, {8600, 3, 1, 150, 13}};
  constexpr double length = 9200;
  constexpr struct {
    std::size_t first, last;
    double way, longer;
  } moves[] = {{2, 2, 80, 0}, {4, 4, 40, 0},   {4, 4, -40, 0},    {5, 5, 50, 0},
               {7, 7, 90, 0}, {8, 11, 50, 50}, {8, 11, -50, -50}, {8, 11, 300, 300}};
  const std::vector<QORISpecObject_var> features = Build(brackets, length);
  for (const auto& [first, last, way, longer] : moves) {
    SCOPED_TRACE(testing::Message() << "bracket " << first << " by " << way);
    std::vector<Bracket> moved = brackets;
    for (std::size_t i = first; i <= last; ++i) moved[i].place += way;
    const std::vector<QORISpecObject_var> others = Build(moved, length + longer);
    QORDocument& document = *QORILinkableObject_var(others[0])->GetDocument();
    for (std::size_t i = 0; i < features.size(); ++i)
      EXPECT_EQ(QORRevisions::FindCounterpart(*QORFeature::Of(features[i]), document), QORFeature::Of(others[i])) << i;
  }
}

// Some holes of a row are left out, and others in the next revision: all that stand where they stood are still known,
// although some have the numbers of their neighbours now.
TEST(UnnamedBrackets, KeepTheHolesOfARowThatLacksOthers) {
  constexpr int count = 12;
  using Holes = std::set<int>;
  const auto build = [](const Holes& missing) {
    std::vector<Bracket> holes;
    for (int i = 0; i < count; ++i)
      if (!missing.contains(i)) holes.push_back({5.0 + 10 * i, 1, 1, 0, 5});
    return Build(holes, 10 * count);
  };
  const struct {
    Holes missing, next;
  } revisions[] = {{{4}, {6}},  {{6}, {4}},  {{2}, {9}},  {{0}, {5}},       {{5}, {0}},       {{6}, {11}},
                   {{11}, {6}}, {{0}, {11}}, {{11}, {0}}, {{3, 5}, {2, 8}}, {{0, 11}, {3, 6}}};
  for (const auto& [missing, next] : revisions) {
    const std::vector<QORISpecObject_var> features = build(missing), others = build(next);
    QORDocument& document = *QORILinkableObject_var(others[0])->GetDocument();
    const auto find = [](const std::vector<QORISpecObject_var>& all, const Holes& left, int hole) {
      const auto before = std::distance(left.begin(), left.lower_bound(hole));
      return left.contains(hole) ? nullptr : QORFeature::Of(all[1 + hole - before]);
    };
    for (int hole = 0; hole < count; ++hole) {
      if (missing.contains(hole)) continue;
      EXPECT_EQ(QORRevisions::FindCounterpart(*find(features, missing, hole), document), find(others, next, hole))
          << "hole " << hole << " of a row without " << testing::PrintToString(missing) << ", then without "
          << testing::PrintToString(next);
    }
  }
}

// The truss of an escalator with another rise: the holes at its upper end have moved with that, those at its lower end
// have stayed. It may be drawn from either end, and either way round.
TEST(UnnamedBrackets, KeepTheHolesAtBothEndsOfALongerTruss) {
  struct Row {
    int count;
    double pitch, up;
    bool isAtUpperEnd;
  };
  constexpr Row rows[] = {{3, 220, 350, false}, {5, 230, 200, true}, {3, 130, 450, true}};
  const auto build = [&rows](double run, double rise, bool isFromAbove, bool isClockwise) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Truss"));
    const double end = 7000 + run, top = 1200 + rise;
    std::vector<QORMathPoint2D> corners = {{0, 0},       {2500, 0},         {end - 3000, top},
                                           {end, top},   {end, top + 1000}, {end - 3200, top + 1000},
                                           {2200, 1000}, {0, 1000}};
    if (isClockwise) std::ranges::reverse(corners);
    std::vector<double> outline;
    for (const auto& [x, y] : corners) outline.insert(outline.end(), {x, y, 1});
    outline.pop_back();
    QORPartBuilder::AddPad(tool, {}, ToProfile(outline), 60);
    std::vector<QORMathPoint> places;
    for (const Row& row : rows)
      for (int i = 0; i < row.count; ++i) {
        const double inwards = 150 + row.pitch * i;
        places.emplace_back(row.isAtUpperEnd ? end - inwards : inwards, row.isAtUpperEnd ? top + row.up : row.up, 60);
      }
    if (isFromAbove) std::ranges::reverse(places);
    std::vector<QORISpecObject_var> holes;
    for (const QORMathPoint& place : places) holes.push_back(QORPartBuilder::AddHole(tool, place, {0, 0, -1}, 30, 60));
    if (isFromAbove) std::ranges::reverse(holes);
    return holes;
  };
  for (const bool isFromAbove : {false, true})
    for (const bool isClockwise : {false, true}) {
      // Each time anew: what was found in one revision tells who is who in the next one.
      const std::vector<QORISpecObject_var> holes = build(0, 0, false, false);
      const std::vector<QORISpecObject_var> others = build(390, 560, isFromAbove, isClockwise);
      QORDocument& document = *QORILinkableObject_var(others[0])->GetDocument();
      for (std::size_t i = 0; i < holes.size(); ++i)
        EXPECT_EQ(QORRevisions::FindCounterpart(*QORFeature::Of(holes[i]), document), QORFeature::Of(others[i]))
            << "hole " << i << (isFromAbove ? " from above" : "") << (isClockwise ? " clockwise" : "");
    }
}

// Put into an assembly, each with two screws. In its left hand the row looks the same from its other end, and screws
// that move on by what two of a pair are apart stand where others stood: what is left isn't taken for another one.
TEST(UnnamedBrackets, NeverGoOnAtOthersInALeftHandOrWhereTheirScrewsMove) {
  constexpr double pitch = 170, apart = 30;
  const auto makePart = [](double length, double width) {
    QORDocument* const document = QORPartBuilder::CreatePart("Piece");
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width},
                           20);
    return document;
  };
  QORDocument *const rail = makePart(2000, 73), *const bracket = makePart(137, 51), *const screw = makePart(12, 12);
  const auto build = [&](double hand, double screwsMoved) {
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Frame"));
    std::vector<QORISpecObject_var> components;
    const auto add = [&](QORDocument* part, double x, double y, double z) {
      components.push_back(QORProductBuilder::AddInstance(root, part, {{}, {hand * x, y, z}}));
    };
    add(rail, 0, 0, 0);
    for (int i = 0; i < 8; ++i) {
      add(bracket, 50 + pitch * i, 80, 0);
      for (const double place : {60.0, 60 + apart}) add(screw, place + screwsMoved + pitch * i, 90, 20);
    }
    return components;
  };
  const std::vector<QORISpecObject_var> own = build(1, 0);
  for (const auto& [hand, screwsMoved] : {std::pair{-1, 0.0}, {1, apart}}) {
    const std::vector<QORISpecObject_var> others = build(hand, screwsMoved);
    for (std::size_t i = 0; i < own.size(); ++i) {
      const bool isSecondScrew = i > 0 && i % 3 == 0;
      if (isSecondScrew && screwsMoved > 0) continue;  // the first one stands in its place now
      ExpectNoOther(own[i], others, i, testing::Message() << "hand " << hand);
    }
  }
}

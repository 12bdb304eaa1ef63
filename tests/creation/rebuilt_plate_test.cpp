// A plate whose features nobody has named is drawn anew, rebuilt in another order, and changed while it is shown. Its
// dimensions are right or marked, and are there again when the first revision is.
#include <cmath>

#include "host/features/feature.h"
#include "tests/creation/part_scene.h"

namespace {

struct Hole {
  double x, y, diameter;
};
struct Outline {
  const char* name;
  QORMathPlane plane;
  QORRawColldouble profile;
  double thickness;
};
const Outline Plain{"plain", {}, {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60}, 10};

QORDocument* MakePlate(const std::vector<Hole>& holes, const Outline& outline = Plain) {
  QORDocument* const document = QORPartBuilder::CreatePart("Plate");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddPad(tool, outline.plane, outline.profile, outline.thickness);
  for (const auto& [x, y, diameter] : holes) QORPartBuilder::AddHole(tool, {x, y, 10}, {0, 0, -1}, diameter, 10);
  return document;
}

class RebuiltPlate : public PartDimension {
 protected:
  struct Measured {
    QORIDrwDimDimension_var diameter, fromLeft;
  };
  // Of each hole.
  std::vector<Measured> Begin(QORDocument* first, const std::vector<Hole>& holes) {
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
    instance_ = QORProductBuilder::AddInstance(root, first);
    QORDeleteFeature(view);  // it shows another part
    view = sheet.Show(root, Sheet::Top());
    std::vector<Measured> measured;
    for (const auto& [x, y, diameter] : holes) {
      const QORMathPoint2D rim(x + 0.3 * diameter, y + 0.4 * diameter);
      measured.push_back({Create(DrwDimDiameter, {{rim}}, {x + 10, y + 10}),
                          Create(DrwDimDistance, {{{0, 5}}, {rim, AnnPickAxis}}, {x / 2, -10})});
    }
    return measured;
  }
  void Show(QORDocument* revision) const {
    const QORIProduct_var part = QORPartBuilder::GetRoot(revision);
    QORFields(instance_).SetObject("Reference", part);
    QORUpdateContainer(sheet.GetContainer());
  }
  static void ExpectMarkedOr(double value, const QORIDrwDimDimension_var& dimension) {
    ASSERT_TRUE(dimension);
    const bool isMarked = IsMarked(dimension);
    EXPECT_TRUE(isMarked || std::abs(dimension->GetValue()->GetValue() - value) < 1e-6)
        << "it says " << dimension->GetValue()->GetValue() << " for " << value;
  }
  void Expect(const Measured& measured, const Hole& hole) const {
    PartDimension::Expect(measured.diameter, hole.diameter);
    PartDimension::Expect(measured.fromLeft, hole.x);
  }

 private:
  QORIProduct_var instance_;
};

Outline DrawAroundMiddle(double end) { return {"", {}, {-end, -30, 1, end, -30, 1, end, 30, 1, -end, 30}, 10}; }

}  // namespace

TEST_F(RebuiltPlate, KeepsHolesApartOnAPlateThatWasDrawnAnew) {
  const Hole small{50, 15, 8}, middle{25, 30, 12}, large{70, 30, 20};
  const Outline outlines[] = {
      {"a corner cut off", {}, {0, 0, 1, 90, 0, 1, 100, 10, 1, 100, 60, 1, 0, 60}, 10},
      {"thicker downwards", {{0, 0, -5}, {1, 0, 0}, {0, 1, 0}}, Plain.profile, 15},
      {"begun on top", {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, Plain.profile, -10},
      {"larger on all sides", {}, {-10, -5, 1, 120, -5, 1, 120, 85, 1, -10, 85}, 10},
      {"begun at another corner", {}, {100, 0, 1, 100, 60, 1, 0, 60, 1, 0, 0}, 10},
      {"drawn the other way round", {}, {0, 0, 1, 0, 60, 1, 100, 60, 1, 100, 0}, 10},
  };
  for (const Outline& outline : outlines) {
    SCOPED_TRACE(outline.name);
    QORDocument* const first = MakePlate({small, middle, large});
    const std::vector<Measured> measured = Begin(first, {small, middle, large});
    Show(MakePlate({middle, large, small}, outline));
    ExpectMarkedOr(8, measured[0].diameter);
    ExpectMarkedOr(12, measured[1].diameter);
    ExpectMarkedOr(20, measured[2].diameter);
    Show(first);
    Expect(measured[0], small);
    Expect(measured[1], middle);
    Expect(measured[2], large);
  }
}

// It was moved twice, and has another number. Only all revisions together tell which one it was.
TEST_F(RebuiltPlate, LeadsBackThroughAllThatWereShown) {
  const Hole large{70, 30, 20};
  QORDocument* const first = MakePlate({{25, 30, 12}, large});
  const std::vector<Measured> measured = Begin(first, {{25, 30, 12}, large});
  const std::pair<QORDocument*, double> revisions[] = {{MakePlate({{28, 30, 12}, large}), 28},
                                                       {MakePlate({large, {28, 30, 12}}), 28},
                                                       {MakePlate({large, {30, 30, 12}}), 30},
                                                       {first, 25}};
  for (const auto& [revision, x] : revisions) {
    Show(revision);
    Expect(measured[0], {x, 30, 12});
    Expect(measured[1], large);
  }
}

// The other one has its number in the first revision.
TEST_F(RebuiltPlate, BringsBackWhatWasDeletedInTheOtherOne) {
  const Hole small{25, 30, 12}, large{70, 30, 20};
  QORDocument *const first = MakePlate({small, large}), *const next = MakePlate({large, small});
  const std::vector<Measured> measured = Begin(first, {small, large});
  Show(next);
  const QORISpecObject_var tool = QORPartBuilder::GetTool(next);
  const QORISpecObject_var there = QORFields(tool).GetObjects("Features")[2];
  QORDeleteFeature(there);
  for (int i = 0; i < 2; ++i) {
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_TRUE(IsMarked(measured[0].diameter));
    EXPECT_TRUE(IsMarked(measured[0].fromLeft));
    Expect(measured[1], large);
    Show(first);
    Expect(measured[0], small);
    Expect(measured[1], large);
    Show(next);
  }
}

// One sheet serves a family, one of whose sizes lacks a hole.
TEST_F(RebuiltPlate, HasAHoleAgainInEachSizeBehindTheOneThatLacksIt) {
  struct Size {
    std::vector<Hole> holes;
    Outline outline = Plain;
  };
  const Size small{{{25, 30, 12}, {70, 30, 20}}},
      medium{{{40, 45, 18}, {105, 45, 30}}, {"", {}, {0, 0, 1, 150, 0, 1, 150, 90, 1, 0, 90}, 10}},
      lacking{{medium.holes[1]}, medium.outline},
      large{{{50, 60, 24}, {140, 60, 40}}, {"", {}, {0, 0, 1, 200, 0, 1, 200, 120, 1, 0, 120}, 10}};
  for (const Size* next : {&small, &large}) {
    SCOPED_TRACE(next == &small ? "back to the first one" : "to another one");
    QORDocument* const first = MakePlate(small.holes);
    const std::vector<Measured> measured = Begin(first, small.holes);
    Show(MakePlate(medium.holes, medium.outline));
    Expect(measured[0], medium.holes[0]);
    Show(MakePlate(lacking.holes, lacking.outline));
    EXPECT_TRUE(IsMarked(measured[0].diameter));
    Expect(measured[1], medium.holes[1]);
    Show(next == &small ? first : MakePlate(next->holes, next->outline));
    Expect(measured[0], next->holes[0]);
  }
}

// Both of its ends move, and the next hole of the row comes to stand where one stood.
TEST_F(RebuiltPlate, KeepsARowBesideItsEndInTheNextSizeThatIsDrawnAroundItsMiddle) {
  const auto make = [](int count) {
    const double end = 10 * count;
    std::vector<Hole> holes = {{0, 15, 12}};
    for (int i = 0; i < count; ++i) holes.push_back({20 * i + 10 - end, 0, 8});
    return MakePlate(holes, DrawAroundMiddle(end));
  };
  Begin(make(4), {});
  const Pick left{{-40, 10}}, first{{-27.6, 3.2}, AnnPickAxis}, second{{-7.6, 3.2}, AnnPickAxis},
      middle{{3.6, 19.8}, AnnPickAxis};
  const QORIDrwDimDimension_var toFirst = Create(DrwDimDistance, {left, first}, {-35, -40}),
                                pitch = Create(DrwDimDistance, {first, second}, {-20, -40}),
                                toMiddle = Create(DrwDimDistance, {left, middle}, {-20, 40});
  for (const int count : {6, 10, 4}) {
    SCOPED_TRACE(count);
    Show(make(count));
    PartDimension::Expect(toFirst, 10);
    PartDimension::Expect(pitch, 20);
    PartDimension::Expect(toMiddle, 10 * count);
  }
}

// It gets longer by their pitch at both ends, and one more hole behind the others.
TEST_F(RebuiltPlate, KeepsARowOnOneSideOfTheMiddleThatItIsDrawnAround) {
  constexpr int before = 4;
  const auto getEnd = [](int count) { return 20.0 * (count + 1); };
  const auto make = [&](int count) {
    const double end = getEnd(count);
    std::vector<Hole> holes;
    for (int i = 1; i <= count; ++i) holes.push_back({20.0 * i, 0, 8});
    return MakePlate(holes, DrawAroundMiddle(end));
  };
  Begin(make(before), {});
  std::vector<QORIDrwDimDimension_var> fromLeft;
  for (int i = 1; i <= before; ++i)
    fromLeft.push_back(Create(DrwDimDistance, {{{-getEnd(before), 10}}, {{20 * i + 2.4, 3.2}, AnnPickAxis}}, {0, -40}));
  for (const int count : {5, 6, 4}) {
    SCOPED_TRACE(count);
    Show(make(count));
    for (int i = 1; i <= before; ++i) PartDimension::Expect(fromLeft[i - 1], getEnd(count) + 20 * i);
  }
}

// They are counted from its right end.
TEST_F(RebuiltPlate, KeepsARowBesideItsOtherEndInTheNextSizeThatIsDrawnAroundItsMiddle) {
  constexpr int before = 5;
  const auto make = [](int count, double end) {
    std::vector<Hole> holes;
    for (int i = 1; i <= count; ++i) holes.push_back({end - 20 * i, 0, 8});
    return MakePlate(holes, DrawAroundMiddle(end));
  };
  constexpr double end = 100;
  for (const auto& [count, longer] : {std::pair(before, 20), {before, -20}, {before - 1, 20}}) {
    SCOPED_TRACE(testing::Message() << count << " holes, longer by " << longer);
    Begin(make(before, end), {});
    std::vector<QORIDrwDimDimension_var> fromRight;
    for (int i = 1; i <= before; ++i)
      fromRight.push_back(Create(DrwDimDistance, {{{end, 10}}, {{end - 20 * i + 2.4, 3.2}, AnnPickAxis}}, {0, -40}));
    Show(make(count, end + longer));
    for (int i = 1; i <= count; ++i) PartDimension::Expect(fromRight[i - 1], 20 * i);
  }
}

// A component that is turned, moved or laid on its other side in its assembly is still the same part: what is measured
// on it stays, and so does what is measured from it to others.
#include <cmath>
#include <functional>
#include <random>

#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "interfaces/annotation.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"

namespace {

const QORMathTransformation backToFront({{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, {100, 60, 0});

class Component : public PartDimension {
 protected:
  void Show(const QORMathPlane& plane, const QORMathTransformation& place = {}) {
    root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
    component = QORProductBuilder::AddInstance(root, plate.document, place);
    view = sheet.Show(root, plane);
  }
  double Read(const QORIDrwDimDimension_var& dimension) const {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_FALSE(IsMarked(dimension));
    return dimension->GetValue()->GetValue();
  }

  QORIProduct_var root, component;
};

TEST_F(Component, IsTheSameWhenItIsTurnedRound) {
  Show(Sheet::Front());
  // The holes show their outlines.
  const QORIDrwDimDimension_var rim = Create(DrwDimDistance, {{{0, 5}}, {{19, 5}}}, {10, 20}),
                                wall = Create(DrwDimDistance, {{{31, 5}}, {{60, 5}}}, {45, 20});
  ASSERT_TRUE(rim && wall);
  const struct {
    const char* what;
    QORMathTransformation place;
  } cases[] = {{"back to front", backToFront},
               {"upside down", {{{1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, {0, 60, 10}}},
               {"end to end", {{{-1, 0, 0}, {0, 1, 0}, {0, 0, -1}}, {100, 0, 10}}}};
  for (const auto& [what, place] : cases) {
    SCOPED_TRACE(what);
    QORProductBuilder::Move(component, place);
    EXPECT_NEAR(Read(rim), 19, 1e-6);
    EXPECT_NEAR(Read(wall), 29, 1e-6);
  }
}

// The first step turns the direction along with it, the next ones have to go on from there.
TEST_F(Component, KeepsItsWidthWhenItIsTurnedStepByStep) {
  Show(Sheet::Top());
  const QORIDrwDimDimension_var width =
      Create(DrwDimDistance, {{{19, 30}, AnnPickAxis}, {{80, 30}, AnnPickAxis}}, {20, 90});
  Plate::MoveHole(plate.right, 70, 50);
  EXPECT_EQ(QORIDrwDimDimensionMdl_var(width)->SetMeasuringRepresentationModes(DrwDimXMeasure, DrwDimXRep), S_OK);
  for (const double radians : {0.0, 0.3, 0.6, 0.9}) {
    QORProductBuilder::Move(component, TurnAboutZ(radians));
    EXPECT_NEAR(Read(width), 45, 1e-6) << radians;
  }
}

// How high its hinge stands above its foot is no size of a leg that leans. Folded, it lies along its axes for a while.
TEST_F(Component, LeavesHeightsUprightThatRanAskewInIt) {
  const auto lean = [](double degrees) { return TurnAboutZ(degrees * QORDegreeToRadian); };
  Plate::MoveHole(plate.right, 70, 50);
  QORDeleteFeature(view);  // of the plate alone
  Show(Sheet::Top(), lean(22));
  const auto measure = [&](int mode) {
    const auto getRim = [&](double x, double y, double radius) {
      const QORMathPoint rim = lean(22) * QORMathPoint(x + radius, y, 0);
      return Pick{{rim.x, rim.y}, AnnPickAxis};
    };
    const QORIDrwDimDimension_var made = Create(DrwDimDistance, {getRim(25, 30, 6), getRim(70, 50, 10)}, {20, 150});
    EXPECT_EQ(QORIDrwDimDimensionMdl_var(made)->SetMeasuringRepresentationModes(mode, mode), S_OK);
    return made;
  };
  const QORIDrwDimDimension_var spread = measure(DrwDimXMeasure), height = measure(DrwDimYMeasure);
  const auto expectAt = [&](double degrees) {
    SCOPED_TRACE(degrees);
    const QORMathVector way = lean(degrees) * QORMathVector(45, 20, 0);
    EXPECT_NEAR(Read(spread), std::abs(way.x), 1e-6);
    EXPECT_NEAR(Read(height), std::abs(way.y), 1e-6);
  };
  for (const double degrees : {22, 45, 0, 10, 65, 22}) {
    QORProductBuilder::Move(component, lean(degrees));
    expectAt(degrees);
  }
  for (const double degrees : {45, 0, 22}) {  // in another assembly
    const QORIProduct_var next = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
    QORProductBuilder::AddInstance(next, plate.document, lean(degrees));
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(next)->GetDocument()->GetDocId()),
              S_OK);
    expectAt(degrees);
  }
}

// Such as the wheelbase of a frame that was drawn askew, and stands level.
TEST_F(Component, KeepsItsLengthThatLedStraightFromOneHoleToTheOther) {
  const QORMathVector way(45, 20, 0);
  Plate::MoveHole(plate.right, 25 + way.x, 30 + way.y);
  QORDeleteFeature(view);  // of the plate alone
  for (const int mode : {DrwDimXMeasure, DrwDimYMeasure}) {
    const double level = (mode == DrwDimXMeasure ? 0 : 0.5 * QORPI) - std::atan2(way.y, way.x);
    const auto pitch = [level](double radians) {
      return QORMathTransformation::Rotation({QORMathPoint(), QORMathVector(0, 0, 1)}, level + radians);
    };
    Show(Sheet::Top(), pitch(0));
    std::vector<Pick> axes;
    for (const QORMathPoint& rim : {QORMathPoint(31, 30, 0), QORMathPoint(35, 30, 0) + way}) {
      const QORMathPoint seen = pitch(0) * rim;
      axes.push_back({{seen.x, seen.y}, AnnPickAxis});
    }
    const QORIDrwDimDimension_var base = Create(DrwDimDistance, axes, {20, 150});
    EXPECT_EQ(QORIDrwDimDimensionMdl_var(base)->SetMeasuringRepresentationModes(mode, mode), S_OK);
    for (const double radians : {0.0, 0.1, 0.7, 0.0}) {
      QORProductBuilder::Move(component, pitch(radians));
      EXPECT_NEAR(Read(base), way.Norm(), 1e-6) << radians;
    }
  }
}

// Square to the side of the first one, to the corner of the other one: also where its side runs along the distance.
TEST_F(Component, IsMeasuredToItsSideHoweverItHasTurned) {
  Show(Sheet::Top());
  const QORMathTransformation beside({}, {200, 0, 0});
  const QORIProduct_var second = QORProductBuilder::AddInstance(root, plate.document, beside);
  Sheet::Update(view);
  const QORIDrwDimDimension_var gap = Create(DrwDimDistance, {{{100, 50}}, {{200, 50}}}, {150, 90});
  for (const double degrees : {0, 89, 90, 91, 180, 270}) {
    SCOPED_TRACE(degrees);
    const double radians = degrees * QORDegreeToRadian;
    QORProductBuilder::Move(second, beside * TurnAboutZ(radians));
    EXPECT_NEAR(Read(gap), 100 - 60 * std::sin(radians), 1e-6);
  }
}

// Two wheels on a rocker, which are components of their own: the height from one to the other is no part of either,
// also where both parts were drawn in the axes of the rocker. What leads squarely to an edge turns with that.
class Wheels : public Component, public testing::WithParamInterface<bool> {};

TEST_P(Wheels, LeaveTheHeightToTheNextOneUprightWhenBothTiltAlike) {
  Show(Sheet::Top());
  const QORMathPoint2D place(200, 10);
  const bool isDrawnInPlace = GetParam();
  QORDocument* wheel = plate.document;
  if (isDrawnInPlace) {
    wheel = QORPartBuilder::CreatePart("Wheel");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(wheel);
    QORPartBuilder::AddPad(tool, {}, {200, 10, 1, 300, 10, 1, 300, 70, 1, 200, 70}, 10);
    QORPartBuilder::AddHole(tool, {225, 40, 10}, {0, 0, -1}, 12, 10);
  }
  const QORMathTransformation onRocker({}, isDrawnInPlace ? QORMathVector() : QORMathVector(place.x, place.y, 0));
  const QORIProduct_var second = QORProductBuilder::AddInstance(root, wheel, onRocker);
  Sheet::Update(view);
  const auto measure = [&](const std::vector<Pick>& picks, const QORMathPoint2D& at, int mode) {
    const QORIDrwDimDimension_var made = Create(DrwDimDistance, picks, at);
    EXPECT_EQ(QORIDrwDimDimensionMdl_var(made)->SetMeasuringRepresentationModes(mode, mode), S_OK);
    return made;
  };
  const std::vector<Pick> centres = {{{19, 30}, AnnPickAxis}, {{219, 40}, AnnPickAxis}};
  const QORIDrwDimDimension_var height = measure(centres, {150, 100}, DrwDimYMeasure),
                                across = measure(centres, {150, 120}, DrwDimXMeasure),
                                gap = measure({{{100, 50}}, {{200, 50}}}, {150, 90}, DrwDimXMeasure);
  const auto expectAt = [&](double radians) {
    SCOPED_TRACE(radians);
    const QORMathVector2D way = QORMath2x2Matrix::Rotation(radians) * (place - QORMathPoint2D());
    EXPECT_NEAR(Read(height), std::abs(way.y), 1e-6);
    EXPECT_NEAR(Read(across), std::abs(way.x), 1e-6);
    EXPECT_NEAR(Read(gap), 100, 1e-6);
  };
  for (const double radians : {0.0, 0.03, 0.4, 0.5 * QORPI, 0.03}) {
    const auto tilt = TurnAboutZ(radians);
    QORProductBuilder::Move(component, tilt);
    QORProductBuilder::Move(second, tilt * onRocker);
    expectAt(radians);
  }
  // After a look from aslant, too.
  for (const QORMathPlane& plane : {QORMathPlane({}, {1, 0, 0}, {0, 0.8, 0.6}), Sheet::Top()}) {
    view->GetGenerationData()->SetPlane(plane);
    QORUpdateContainer(sheet.GetContainer());
  }
  expectAt(0.03);
}
INSTANTIATE_TEST_SUITE_P(Component, Wheels, testing::Bool());

// A turned rod looks the same however it lies about its axis, and nothing that is measured on it moves on the sheet.
enum class Shown { Whole, Cut, InDetail };
class Rod : public Component, public testing::WithParamInterface<Shown> {
 protected:
  Rod() {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(rod);
    QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}},
                             {0,  0, 1,  13, 0, 1,  15, 2, 1,  15, 30, 1,  12,  30, 1, 12,
                              35, 1, 15, 35, 1, 15, 50, 1, 25, 70, 1,  25, 120, 1,  0, 120},
                             QOR2PI);
    root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
    component = QORProductBuilder::AddInstance(root, rod);
    view = sheet.Show(root, Sheet::Front());
    const QORMathPoint2D centre(60, 0);
    if (GetParam() == Shown::Cut) Sheet::Cut(view, {-200, 0, 200, 0});
    if (GetParam() == Shown::InDetail)
      QORDrawingServices::MakeDetail(view, {QORI2DWFFactory_var(view)->CreateCircle(&centre.x, 75)});
    Sheet::Update(view);
    for (const double up : {1, -1}) {
      const Pick end{{0, up * 3}}, groove{{30, up * 13}}, grooveEnd{{35, up * 13}}, bottom{{32, up * 12}},
          wall{{40, up * 15}}, cone{{60, up * 20}}, shank{{100, up * 25}}, otherEnd{{120, up * 20}};
      dimensions.Append(Create(DrwDimDistance, {end, otherEnd}, {60, up * 50}));
      dimensions.Append(Create(DrwDimDistance, {groove, grooveEnd}, {32, up * 40}));
      dimensions.Append(Create(DrwDimDistance, {bottom, wall}, {37, up * 14}));
      dimensions.Append(Create(DrwDimDistance, {shank, wall}, {130, up * 5}));
      dimensions.Append(Create(DrwDimLength, {shank}, {95, up * 35}));
      dimensions.Append(Create(DrwDimLength, {groove}, {27, up * 20}));
      dimensions.Append(Create(DrwDimDistance, {groove, end}, {15, up * 45}));
      dimensions.Append(Create(DrwDimLength, {cone}, {50, up * 35}));
      dimensions.Append(Create(DrwDimChamfer, {{{1, up * 14}}, end, {{10, up * 15}}}, {-15, up * 25}));
      dimensions.Append(Create(DrwDimAngle, {cone, {{45, up * 15}}}, {60, up * 30}));
      dimensions.Append(Create(DrwDimRadiusCylinder, {shank}, {100, up * 5}));
      for (const auto type : {DimSystemChained, DimSystemStacked})
        LineUp(type, {20, up * (type == DimSystemChained ? 60 : 80)}, {end, groove, grooveEnd, otherEnd})
            ->GetDimensions(dimensions);
    }
    dimensions.Append(Create(DrwDimDiameterCylinder, {{{100, 25}}}, {150, 0}));
    dimensions.Append(Create(DrwDimAngle, {{{60, 20}}, {{60, -20}}}, {40, 0}));
    QORUpdateContainer(sheet.GetContainer());
  }
  void Turn(double degrees) const {
    QORProductBuilder::Move(component, QORMathTransformation::Rotation({QORMathPoint(), QORMathVector(1, 0, 0)},
                                                                       degrees * QORDegreeToRadian));
  }
  std::vector<std::string> Draw() const {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    std::vector<std::string> drawn;
    for (const QORIDrwDimDimension_var dimension : dimensions) {
      EXPECT_FALSE(IsMarked(dimension));
      drawn.push_back(Describe(dimension));
    }
    return drawn;
  }

  QORDocument* const rod = QORPartBuilder::CreatePart("Rod");
  QORListValQORBaseUnknown_var dimensions;
};

TEST_P(Rod, KeepsItsDimensionsInPlaceWhenItTurnsAboutItself) {
  const std::vector<std::string> before = Draw();
  for (const double degrees : {180, 90, 0, 130, 310, 270, 0}) {
    Turn(degrees);
    EXPECT_EQ(Draw(), before) << degrees;
  }
}

// From then on, turning shows: but what it had turned by before doesn't count.
TEST_P(Rod, KeepsThemInPlaceWhenItGetsAFlatAfterwards) {
  const std::vector<std::string> before = Draw();
  Turn(180);
  Draw();
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(rod), {{0, -20, 0}, {1, 0, 0}, {0, 0, 1}},
                         {100, -30, 1, 110, -30, 1, 110, 30, 1, 100, 30}, 10, 1);
  EXPECT_EQ(Draw(), before);
  Turn(0);
  EXPECT_NE(Draw()[0], before[0]);
  Turn(180);
  EXPECT_EQ(Draw(), before);
}

// With a lever on it, turning shows: what leads from one to the other goes along with both.
TEST_P(Rod, TakesAlongWhatIsMeasuredToALeverThatTurnsWithIt) {
  QORDocument* const arm = QORPartBuilder::CreatePart("Lever");
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(arm), {{0, 20, 0}, {1, 0, 0}, {0, 0, 1}},
                         {125, -10, 1, 140, -10, 1, 140, 60, 1, 125, 60}, 40);
  const QORIProduct_var lever = QORProductBuilder::AddInstance(root, arm);
  Sheet::Update(view);
  const Pick side{{125, 20}};
  const QORIDrwDimDimension_var both[] = {Create(DrwDimDistance, {{{0, 3}}, side}, {60, 90}),
                                          Create(DrwDimDistance, {side, {{35, 13}}}, {80, 70}),
                                          Create(DrwDimAngle, {{{100, 25}}, side}, {115, 35})};
  const auto read = [&](double up) {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    std::vector<double> numbers;
    for (const QORIDrwDimDimension_var& each : both) {
      EXPECT_FALSE(IsMarked(each));
      QORMathPoint2D value;
      each->GetYqValuePosition(&value.x, DimValueAsDrawn);
      for (const double number : {each->GetValue()->GetValue(), value.x, up * value.y}) numbers.push_back(number);
    }
    return numbers;
  };
  const std::vector<double> before = read(1);
  for (const double degrees : {180, 0}) {
    Turn(degrees);
    QORProductBuilder::Move(lever, QORIMovable_var(component)->GetPosition());
    const std::vector<double> now = read(degrees > 0 ? -1 : 1);
    for (std::size_t i = 0; i < now.size(); ++i) EXPECT_NEAR(now[i], before[i], 0.01) << i << " at " << degrees;
  }
}

INSTANTIATE_TEST_SUITE_P(Component, Rod, testing::Values(Shown::Whole, Shown::Cut, Shown::InDetail));

// Such as the posts of a shelter that has lost one, and is turned along its kerb then. They stand in line, or
// staggered.
TEST_F(Component, KeepsItsPitchInARowThatTurnsWithoutItsFirstOne) {
  constexpr int count = 4;
  constexpr double pitch = 150;
  for (const double stagger : {0, 20}) {
    SCOPED_TRACE(stagger);
    Show(Sheet::Top());
    const auto getPlace = [&](int i) { return QORMathVector(i * pitch, i == 2 ? stagger : 0, 0); };
    std::vector<QORIProduct_var> posts{component};
    for (int i = 1; i < count; ++i)
      posts.push_back(QORProductBuilder::AddInstance(root, plate.document, {{}, getPlace(i)}));
    Sheet::Update(view);
    const auto pickHole = [&](int i) { return Pick{{19 + getPlace(i).x, 30 + getPlace(i).y}, AnnPickAxis}; };
    const QORIDrwDimSystem_var chain =
        LineUp(DimSystemChained, {50, -20}, {pickHole(0), pickHole(1), pickHole(2), pickHole(3)});
    QORListValQORBaseUnknown_var members;
    chain->GetDimensions(members);
    ASSERT_EQ(members.Size(), count - 1);
    QORProductBuilder::RemoveInstance(posts[0]);
    QORUpdateContainer(sheet.GetContainer());
    ASSERT_TRUE(IsMarked(members[1]));
    const auto getHole = [&](int i, double radians) {
      const QORMathVector rim = QORMathVector(19, 30, 0) + getPlace(i);
      return QORMathPoint2D(rim.x * std::cos(radians) - rim.y * std::sin(radians),
                            rim.x * std::sin(radians) + rim.y * std::cos(radians));
    };
    const auto expect = [&] {
      QORUpdateContainer(sheet.GetContainer());  // fails as long as one is lost
      for (const QORIDrwDimDimension_var each : {members[2], members[3]}) {
        EXPECT_FALSE(IsMarked(each));
        EXPECT_NEAR(each->GetValue()->GetValue(), pitch, 1e-6);
      }
    };
    const auto turnRound = [&](const auto& andThen) {
      for (const double radians : {0.02, 0.3, 0.5 * QORPI, QORPI}) {
        SCOPED_TRACE(radians);
        for (int i = 1; i < count; ++i)
          QORProductBuilder::Move(posts[i], TurnAboutZ(radians) * QORMathTransformation({}, getPlace(i)));
        expect();
        andThen(radians);
      }
    };
    turnRound([&](double radians) {
      QORMathPoint2D holes[] = {getHole(2, radians), getHole(3, radians)};
      QORListValQORBaseUnknown_var items;
      double* picks[2];
      for (int i : {0, 1}) {
        items.Append(FindItem(holes[i]));
        picks[i] = &holes[i].x;
      }
      EXPECT_EQ(QORIDrwDimDimensionMdl_var(members[3])->Reroot({}, items, picks), S_OK);
      expect();
    });
    const auto goOn = [](double) {};
    QORDeleteFeature(members[1]);
    expect();
    // The next one leads the row from now on, or is measured alone.
    turnRound(goOn);
    const QORIDrwDimDimension_var next = members[2];
    chain->RemoveDimension(next);
    turnRound(goOn);
  }
}

// Their sides still tell which way the row runs.
TEST_F(Component, KeepsItsPitchWhenItLeavesARowThatHasLostItsFirstOne) {
  constexpr double pitch = 150;
  Show(Sheet::Top());
  std::vector<QORIProduct_var> row{component};
  for (const int i : {1, 2, 3})
    row.push_back(QORProductBuilder::AddInstance(root, plate.document, {{}, {i * pitch, 0, 0}}));
  Sheet::Update(view);
  std::vector<Pick> sides;
  for (const int i : {0, 1, 2, 3}) sides.push_back({{i * pitch, 10}});
  QORListValQORBaseUnknown_var members;
  LineUp(DimSystemChained, {50, -20}, sides)->GetDimensions(members);
  QORProductBuilder::RemoveInstance(row[0]);
  QORUpdateContainer(sheet.GetContainer());
  ASSERT_TRUE(IsMarked(members[1]));
  QORProductBuilder::Move(row[2], {{}, {2 * pitch + 10, 5, 0}});
  QORUpdateContainer(sheet.GetContainer());
  const std::pair<int, double> expected[] = {{2, pitch + 10}, {3, pitch - 10}};
  for (const auto& [i, value] : expected) {
    const QORIDrwDimDimension_var member = members[i];
    EXPECT_FALSE(IsMarked(member)) << i;
    EXPECT_NEAR(member->GetValue()->GetValue(), value, 1e-6) << i;
  }
}

// A row leans with the plate when its first distance is one within that, and lies level when that leads to the next
// one. Each of its distances alone would go its own way.
TEST_F(Component, HasAllOfARowInOneDirectionWhenBothTiltAlike) {
  Show(Sheet::Top());
  const QORMathTransformation beside({}, {200, 10, 0});
  const QORIProduct_var second = QORProductBuilder::AddInstance(root, plate.document, beside);
  Sheet::Update(view);
  const Pick left{{19, 30}, AnnPickAxis}, right{{80, 30}, AnnPickAxis}, next{{219, 40}, AnnPickAxis};
  const auto stack = [&](const Pick& first, const Pick& other, double y) {
    std::vector<QORIDrwDimDimension_var> row;
    for (const Pick& end : {first, other}) {
      row.push_back(Create(DrwDimDistance, {left, end}, {50, y}));
      EXPECT_EQ(QORIDrwDimDimensionMdl_var(row.back())->SetMeasuringRepresentationModes(DrwDimXMeasure, DrwDimXRep),
                S_OK);
    }
    QORDimSystemDefinition definition;
    definition.SystemType = DimSystemStacked;
    const QORIDrwDimSystem_var system = QORDrwDimSystemFactory(view).CreateDimSystem(row[0], definition);
    QORIDrwDimDimension_var member;
    EXPECT_EQ(system->AddDimension(row[1], member.Receive(), nullptr, 0, QORDrwDimFactory::Associative), S_OK);
    return row;
  };
  const auto leaning = stack(right, next, 100), level = stack(next, right, 150);
  Plate::MoveHole(plate.right, 70, 50);
  for (const double radians : {0.0, 0.03, 0.4, 0.1}) {
    SCOPED_TRACE(radians);
    const auto tilt = TurnAboutZ(radians);
    QORProductBuilder::Move(component, tilt);
    QORProductBuilder::Move(second, tilt * beside);
    const auto seen = QORMath2x2Matrix::Rotation(radians);
    EXPECT_NEAR(Read(leaning[0]), 45, 1e-6);
    EXPECT_NEAR(Read(leaning[1]), 200, 1e-6);
    EXPECT_NEAR(Read(level[0]), (seen * QORMathVector2D(200, 10)).x, 1e-6);
    EXPECT_NEAR(Read(level[1]), (seen * QORMathVector2D(45, 20)).x, 1e-6);
  }
}

// The side has moved, and nobody knows where the hole would be now.
TEST_F(Component, IsPutAsideWithTheValueThatItHadBeforeItsHoleWasGone) {
  Show(Sheet::Top());
  const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{50, 0}}, {{31, 30}, AnnPickAxis}}, {120, 10});
  EXPECT_NEAR(Read(height), 30, 1e-6);
  QORDeleteFeature(plate.left);
  QORProductBuilder::Move(component, {{}, {40, 10, 0}});
  QORUpdateContainer(sheet.GetContainer());
  const auto expectAt = [&](double place) {
    const auto [start, end] = GetLineEnds(height);
    EXPECT_NEAR(start.x, place, 1e-6);
    EXPECT_NEAR(start.DistanceTo(end), 30, 1e-6);
    EXPECT_NEAR(height->GetValue()->GetValue(), 30, 1e-6);
  };
  expectAt(120);
  height->MoveDimensionLine({170, 10}, DimSectorKept);
  expectAt(170);
}

// The plate shows its sides at every step, and its hole comes round with it.
TEST_F(Component, IsTheSameAfterAnyWayRound) {
  Show(Sheet::Front());
  const QORIDrwDimDimension_var rim = Create(DrwDimDistance, {{{0, 5}}, {{19, 5}}}, {10, 20});
  ASSERT_TRUE(rim);
  const QORMathLine upright({50, 30, 0}, QORMathVector(0, 0, 1));
  for (const double degrees : {60, 120, 180, 250, 320, 360, 180, 0}) {
    SCOPED_TRACE(degrees);
    QORProductBuilder::Move(component, QORMathTransformation::Rotation(upright, degrees * QORDegreeToRadian));
    QORUpdateContainer(sheet.GetContainer());
    if (static_cast<int>(degrees) % 180 != 0) continue;  // aslant it shows something else
    EXPECT_NEAR(Read(rim), 19, 1e-6);
  }
}

// The other hand of a tower comes with another height, too: its heights stay outside, beside what they tell of.
TEST_F(Component, TakesItsHeightToTheOtherSideWithAnotherThatGetsHigherToo) {
  Show(Sheet::Front());
  const QORMathTransformation there({}, {150, 0, 80});
  const QORIProduct_var second = QORProductBuilder::AddInstance(root, plate.document, there);
  Sheet::Update(view);
  const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{20, 0}}, {{200, 90}}}, {300, 40});
  const auto halfTurnAt = [](double x) {
    return QORMathTransformation::Rotation({{x, 30, 0}, QORMathVector(0, 0, 1)}, QORPI);
  };
  const QORMathTransformation higher({}, {0, 0, 25}), still;
  const struct {
    const char* what;
    QORMathTransformation first, second;
    double value, place;
  } cases[] = {{"as it was made", still, there, 90, 300},
               {"in the other hand", halfTurnAt(0), halfTurnAt(0) * there, 90, -300},
               {"back, and higher", still, higher * there, 115, 300},
               {"in the other hand, and lower", halfTurnAt(0), halfTurnAt(0) * there, 90, -300},
               {"back", still, there, 90, 300},
               {"in the other hand, and higher", halfTurnAt(0), higher * halfTurnAt(0) * there, 115, -300},
               {"back, and lower", still, there, 90, 300},
               {"each turned at its place", halfTurnAt(50), halfTurnAt(200) * there, 90, 300}};
  for (const auto& [what, firstPlace, secondPlace, value, place] : cases) {
    SCOPED_TRACE(what);
    QORProductBuilder::Move(component, firstPlace);
    QORProductBuilder::Move(second, secondPlace);
    EXPECT_NEAR(Read(height), value, 1e-6);
    EXPECT_NEAR(GetLayout(height).line[0].p1.x, place, 1e-3);
  }
}

TEST_F(Component, IsMeasuredToAnotherThatIsTurnedRound) {
  const Plate other;
  Show(Sheet::Front());
  const QORIProduct_var second = QORProductBuilder::AddInstance(root, other.document, {{}, {120, 0, 0}});
  Sheet::Update(view);
  // From the right end of the first to the near outline of the hole of the second, which lies 19 from its end.
  const QORIDrwDimDimension_var gap = Create(DrwDimDistance, {{{100, 5}}, {{139, 5}}}, {110, 20});
  const QORIDrwDimDimension_var round = Create(DrwDimDistance, {{{80, 5}}, {{139, 5}}}, {110, 30});
  ASSERT_TRUE(gap && round);
  EXPECT_NEAR(Read(gap), 39, 1e-6);
  EXPECT_NEAR(Read(round), 59, 1e-6);
  // Back to front: its hole at 25 +- 6 lies at 220 - 25 now, and its other outline is the near one.
  QORProductBuilder::Move(second, {{{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, {220, 60, 0}});
  EXPECT_NEAR(Read(gap), 189 - 100, 1e-6);
  EXPECT_NEAR(Read(round), 189 - 80, 1e-6);
  QORProductBuilder::Move(second, {{}, {120, 0, 0}});
  EXPECT_NEAR(Read(gap), 39, 1e-6);
  EXPECT_NEAR(Read(round), 59, 1e-6);
  // A quarter, where neither outline is the one of before; and back.
  QORProductBuilder::Move(second, {{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, {220, 0, 0}});
  QORUpdateContainer(sheet.GetContainer());
  QORProductBuilder::Move(second, {{}, {120, 0, 0}});
  EXPECT_NEAR(Read(gap), 39, 1e-6);
}

// After a quarter of a turn, neither wall of the hole is the one of before.
TEST_F(Component, IsMeasuredOverItsHoleOrUpToThatFromWhereverItStands) {
  const Plate other;
  Show(Sheet::Top());
  const QORIProduct_var second = QORProductBuilder::AddInstance(root, other.document, {{}, {120, 0, 0}});
  Sheet::Update(view);
  const QORIDrwDimDimension_var over = Create(DrwDimDistance, {{{100, 20}}, {{151, 30}}}, {110, -20}),
                                upTo = Create(DrwDimDistance, {{{100, 20}}, {{139, 30}}}, {110, -30});
  const QORMathTransformation quarter({{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, {220, 0, 0}),
      back({{0, -1, 0}, {1, 0, 0}, {0, 0, 1}}, {120, 100, 0});
  const std::pair<QORMathTransformation, double> places[] = {
      {{{}, {120, 0, 0}}, 45}, {quarter, 90}, {{{}, {120, 0, 0}}, 45}, {back, 50}, {{{}, {120, 0, 0}}, 45}};
  for (const auto& [place, toCentre] : places) {
    SCOPED_TRACE(toCentre);
    QORProductBuilder::Move(second, place);
    EXPECT_NEAR(Read(over), toCentre + 6, 1e-6);
    EXPECT_NEAR(Read(upTo), toCentre - 6, 1e-6);
  }
}

TEST_F(Component, HasNoDistanceFromCentreToCentreWhileOneStandsOnItsEdge) {
  Show(Sheet::Top());
  const QORMathTransformation lying({}, {120, 40, 0});
  const QORIProduct_var second = QORProductBuilder::AddInstance(root, plate.document, lying);
  Sheet::Update(view);
  const QORIDrwDimDimension_var pitch =
      Create(DrwDimDistance, {{{25, 36}, AnnPickAxis}, {{145, 76}, AnnPickAxis}}, {80, 80});
  const QORIDrwDimDimension_var toWall = Create(DrwDimDistance, {{{25, 24}}, {{145, 76}, AnnPickAxis}}, {80, 80});
  const double before = Read(pitch), fromWall = Read(toWall);
  EXPECT_NEAR(before, std::hypot(120, 40), 1e-6);
  EXPECT_NEAR(std::abs(fromWall - before), 6, 1e-6);
  QORProductBuilder::Move(second, lying * QORMathTransformation::Rotation({{}, QORMathVector(1, 0, 0)}, QORPIBY2));
  QORUpdateContainer(sheet.GetContainer());
  for (const auto& [distance, value] : {std::pair(pitch, before), {toWall, fromWall}}) {
    EXPECT_TRUE(IsMarked(distance));
    EXPECT_EQ(distance->GetValue()->GetValue(), value);
  }
  QORProductBuilder::Move(second, lying);
  EXPECT_NEAR(Read(pitch), before, 1e-6);
  EXPECT_NEAR(Read(toWall), fromWall, 1e-6);
}

TEST_F(Component, IsMarkedInARowForAsLongAsTheFirstOneStandsAskew) {
  const Plate other;
  Show(Sheet::Top());
  QORProductBuilder::AddInstance(root, other.document, {{}, {120, 0, 0}});
  Sheet::Update(view);
  const QORIDrwDimSystem_var chain =
      LineUp(DimSystemChained, {50, -20}, {{{0, 20}}, {{100, 20}}, {{120, 20}}, {{220, 20}}});
  QORListValQORBaseUnknown_var members;
  chain->GetDimensions(members);
  const QORIDrwDimDimension_var own = members[3];
  EXPECT_NEAR(Read(own), 100, 1e-6);
  QORProductBuilder::Move(component, QORMathTransformation::Rotation({{0, 0, 0}, QORMathVector(0, 0, 1)}, 0.5));
  for (const QORMathPoint2D place : {QORMathPoint2D(50, -20), {50, -40}}) {
    QORUpdateContainer(sheet.GetContainer());
    QORIDrwDimLineUp_var(chain)->LineUp(&place);
    EXPECT_TRUE(IsMarked(own)) << place.y;
    EXPECT_NEAR(own->GetValue()->GetValue(), 100, 1e-6) << place.y;
  }
  QORProductBuilder::Move(component, {});
  EXPECT_NEAR(Read(own), 100, 1e-6);
}

// A lift that stands level with the floor has no height, and the others still have theirs.
TEST_F(Component, IsMeasuredInARowWhileTheFirstOneIsLevel) {
  constexpr double heights[] = {50, 100, 130};
  const auto at = [](int i, double height) { return QORMathTransformation({}, {120.0 * i, 0, height}); };
  const auto getTop = [&](int i) { return Pick{{120.0 * i + 50, (i ? heights[i - 1] : 0) + 10}}; };
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    Show(Sheet::Front());
    std::vector<QORIProduct_var> lifts;
    for (int i = 1; i <= 3; ++i)
      lifts.push_back(QORProductBuilder::AddInstance(root, plate.document, at(i, heights[i - 1])));
    Sheet::Update(view);
    const QORIDrwDimSystem_var row = LineUp(type, {-20, 30}, {getTop(0), getTop(1), getTop(2)});
    const auto expect = [&](const std::vector<double>& values) {
      QORListValQORBaseUnknown_var members;
      row->GetDimensions(members);
      ASSERT_EQ(members.Size(), std::ssize(values));
      for (int i = 0; i < members.Size(); ++i) EXPECT_NEAR(Read(members[i + 1]), values[i], 1e-6) << i;
    };
    const bool isChain = type == DimSystemChained;
    expect({50, isChain ? 50.0 : 100});
    QORProductBuilder::Move(lifts[0], at(1, 0));
    expect({0, 100});
    // One more joins them meanwhile.
    const Pick top = getTop(3);
    QORAnn3D2DSelection pick(view, FindItem(top.point), nullptr, &top.point, top.info,
                             QORAnnConfiguration::AnnGvqConfig);
    QORIDrwDimDimension_var next;
    const QORIDrwDimSystemMdl_var model = row;
    EXPECT_EQ(model->AddDimensionFromSelection(&pick, next.Receive(), 0, QORDrwDimFactory::Associative), S_OK);
    model->ReleaseMembersUpdate();
    expect({0, 100, isChain ? 30.0 : 130});
    QORProductBuilder::Move(lifts[0], at(1, -20));
    expect({20, isChain ? 120.0 : 100, isChain ? 30.0 : 130});
  }
}

// What it is measured from shows it another side for a while.
TEST_F(Component, IsMeasuredAtTheSameSideWhenAnotherComesBack) {
  const Plate other;
  Show(Sheet::Top());
  QORProductBuilder::AddInstance(root, other.document, {{}, {120, 0, 0}});
  Sheet::Update(view);
  for (const double wall : {139, 151}) {
    const QORIDrwDimDimension_var gap = Create(DrwDimDistance, {{{100, 5}}, {{wall, 30}}}, {110, 80});
    ASSERT_TRUE(gap);
    for (const double degrees : {90, 30, -90, -30, 90, 0}) {
      SCOPED_TRACE(degrees);
      const QORMathLine corner({100, 0, 0}, QORMathVector(0, 0, 1));
      QORProductBuilder::Move(component, QORMathTransformation::Rotation(corner, degrees * QORDegreeToRadian));
      const double c = std::cos(degrees * QORDegreeToRadian), s = std::sin(degrees * QORDegreeToRadian);
      const double distance = Read(gap);
      if (std::abs(degrees) == 90) continue;
      EXPECT_NEAR(distance, c * 45 + s * 30 + (wall - 145), 1e-6);
    }
  }
}

// The round end of a slot starts where its straight side ends. Aslant and further away, that start lies where the other
// side will be.
TEST_F(Component, IsMeasuredToTheSameEndOfAnArcWhenItHasLeant) {
  constexpr double radius = 5;
  const Plate other;
  QORPartBuilder::AddPad(
      other.tool, {{50, 30, -1}, {1, 0, 0}, {0, 1, 0}},
      {-9, -radius, 1, 9, -radius, 2, 9 + radius, 0, 9, radius, 1, -9, radius, 2, -9 - radius, 0, -9, -radius}, 50, 1);
  Show(Sheet::Top());
  const QORMathTransformation beside({}, {0, 80, 0});
  const QORIProduct_var second = QORProductBuilder::AddInstance(root, other.document, beside);
  Sheet::Update(view);
  const double steep = -80 * QORDegreeToRadian;
  const QORMathPoint2D nearItsStart(59 + radius * std::cos(steep), 110 + radius * std::sin(steep));
  const QORIDrwDimDimension_var gap = Create(DrwDimDistance, {{{50, 60}}, {nearItsStart}}, {-20, 80});
  ASSERT_TRUE(gap);
  EXPECT_NEAR(Read(gap), 50 - radius, 1e-6);
  for (const double degrees : {-20, 20, 50}) {
    SCOPED_TRACE(degrees);
    const QORMathLine across({0, 0, 0}, QORMathVector(1, 0, 0));
    const QORMathTransformation further({}, {0, 95, 0});
    QORProductBuilder::Move(second, further * QORMathTransformation::Rotation(across, degrees * QORDegreeToRadian));
    QORUpdateContainer(sheet.GetContainer());
    QORProductBuilder::Move(second, beside);
    EXPECT_NEAR(Read(gap), 50 - radius, 1e-6);
  }
}

// Its short line leads the other way on the drawing then.
TEST_F(Component, IsMeasuredToTheSameEndOfAnAxisThatComesToLeanTheOtherWay) {
  const auto lean = [](double degrees) {
    return QORMathTransformation::Rotation({{}, QORMathVector(0, 1, 0)}, degrees * QORDegreeToRadian);
  };
  constexpr double first = 20;
  Show(Sheet::Top(), lean(first));
  struct {
    double height;
    QORIDrwDimDimension_var distance = {};
  } ends[] = {{0}, {10}};
  const auto findCentre = [&](double height, double degrees) {
    return (lean(degrees) * QORMathPoint(25, 30, height)).x;
  };
  for (auto& [height, distance] : ends)
    distance = Create(DrwDimDistance, {{{0, 20}}, {{findCentre(height, first), 36}, AnnPickAxis}}, {10, 80});
  for (const double degrees : {first, 5., -15., 0., 30., -40., 60., 120., 60.})
    for (const auto& [height, distance] : ends) {
      SCOPED_TRACE(testing::Message() << "at " << height << ", leaning by " << degrees);
      QORProductBuilder::Move(component, lean(degrees));
      EXPECT_NEAR(Read(distance), std::abs(findCentre(height, degrees)), 1e-6);
    }
}

// Upright, the line of the dimension runs along the outline of one of the holes, whose two sides are as near then.
TEST_F(Component, IsMeasuredToTheSameOutlineAfterItStoodUpright) {
  const Plate other;
  Show(Sheet::Front());
  QORProductBuilder::AddInstance(root, other.document, {{}, {200, 0, 0}});
  Sheet::Update(view);
  constexpr QORMathPoint2D wall(31, 5);
  const std::pair<QORIDrwDimDimension_var, double> distances[] = {
      {Create(DrwDimDistance, {{{200, 5}}, {wall}}, {100, 30}), 169},
      {Create(DrwDimDistance, {{wall}, {{231, 5}}}, {100, 40}), 200}};
  const QORMathLine across({0, 0, 0}, QORMathVector(0, 1, 0));
  for (const double degrees : {-40, -80, -90, -100, -80, -40, 0}) {
    QORProductBuilder::Move(component, QORMathTransformation::Rotation(across, degrees * QORDegreeToRadian));
    QORUpdateContainer(sheet.GetContainer());
  }
  for (const auto& [distance, lying] : distances) EXPECT_NEAR(Read(distance), lying, 1e-6);
}

// From its side the flap is nearly a line, and its hole lies above the hinge, and then below.
TEST_F(Component, IsMeasuredToTheSameSideOfAHoleInAFlapThatTiltsPastLevel) {
  const auto lay = [](double degrees) {
    const double radians = degrees * QORDegreeToRadian;
    return QORMathPlane({0, 0, 40}, {std::cos(radians), 0, std::sin(radians)}, {0, 1, 0});
  };
  constexpr double first = 10, fromHinge = 50, radius = 6;
  const QORISpecObject_var flap =
                               QORPartBuilder::AddPad(plate.tool, lay(first), {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60}, 4),
                           hole = QORPartBuilder::AddHole(plate.tool, lay(first).EvalPoint(fromHinge, 30),
                                                          lay(first).GetNormal(), 2 * radius, 4);
  const auto getHeight = [&](double degrees) { return (fromHinge - radius) * std::sin(degrees * QORDegreeToRadian); };
  Show({{0, 0, 0}, {0, 1, 0}, {0, 0, 1}});
  const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{5, 40}}, {{30, 40 + getHeight(first)}}}, {-20, 45});
  for (const double degrees : {first, -15., first}) {
    SCOPED_TRACE(degrees);
    const QORMathPlane plane = lay(degrees);
    const QORMathPoint centre = plane.EvalPoint(fromHinge, 30);
    const QORMathDirection up = plane.GetNormal();
    Lay(flap, plane);
    QORFields(hole).SetReals("Origin", {centre.x, centre.y, centre.z});
    QORFields(hole).SetReals("Direction", {up.x, up.y, up.z});
    Expect(height, std::abs(getHeight(degrees)));
  }
}

// From above the corner of a plate is a point. Once the plate leans it is a short line, and the way square to that is
// another one.
TEST_F(Component, IsNotMeasuredFromACornerThatShowsAsALine) {
  const Plate other;
  Show(Sheet::Top());
  QORProductBuilder::AddInstance(root, other.document, {{}, {150, 0, 0}});
  Sheet::Update(view);
  const auto findCorner = [&] {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
      if (const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
          drawn.GetGeometryType() == d2Point && drawn.GetObject()->DistanceWithPoint({0, 0}) < 1e-6)
        return item;
    return QORIDrawItem_var();
  };
  const QORIDrwDimDimension_var distance = CreateDimension(
      view, DrwDimDistance, {{findCorner(), {0, 0}}, {FindItem({181, 30}), {181, 30}, AnnPickAxis}}, {90, -20});
  const double straight = std::hypot(175, 30);
  Expect(distance, straight);
  const QORMathLine across({0, 0, 0}, QORMathVector(0, 1, 0));
  for (const double degrees : {10, 30, 0}) {
    SCOPED_TRACE(degrees);
    QORProductBuilder::Move(component, QORMathTransformation::Rotation(across, degrees * QORDegreeToRadian));
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_EQ(IsMarked(distance), degrees != 0);
    EXPECT_NEAR(distance->GetValue()->GetValue(), straight, 1e-6);
  }
}

// The rest of a hole ends nearer to the side that wasn't measured.
TEST_F(Component, IsNotMeasuredToTheOtherSideOfAHoleWhenTheMeasuredOneIsCutAway) {
  const Plate other;
  Show(Sheet::Top());
  QORProductBuilder::AddInstance(root, other.document, {{}, {120, 0, 0}});
  Sheet::Update(view);
  const QORIDrwDimDimension_var gap = Create(DrwDimDistance, {{{100, 5}}, {{151, 30}}}, {110, 80});
  ASSERT_TRUE(gap);
  const auto isMarked = [&] {
    QORUpdateContainer(sheet.GetContainer());
    return IsMarked(gap);
  };
  const QORISpecObject_var cut = QORPartBuilder::AddPad(other.tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}},
                                                        {23, 20, 1, 40, 20, 1, 40, 40, 1, 23, 40}, 50, 1);
  EXPECT_TRUE(isMarked());
  const QORMathLine end({100, 30, 5}, QORMathVector(0, 1, 0));
  QORProductBuilder::Move(component, QORMathTransformation::Rotation(end, QORPI));
  EXPECT_TRUE(isMarked()) << gap->GetValue()->GetValue();
  QORDeleteFeature(cut);
  EXPECT_NEAR(Read(gap), 51, 1e-6);
}

// The edge of a notch is seen on end. Straight to there it would be another distance.
TEST_F(Component, IsMeasuredAsBeforeToAnEdgeThatShowsAsAPoint) {
  AddBox({40, 20}, {60, 70}, 5, 20, 1);
  const Plate other;
  Show(Sheet::Top());
  QORProductBuilder::AddInstance(root, other.document, {{}, {150, 0, 0}});
  Sheet::Update(view);
  const QORIDrwDimDimension_var fromCentre = Create(DrwDimDistance, {{{181, 30}, AnnPickAxis}, {{50, 20}}}, {110, 25}),
                                fromWall = Create(DrwDimDistance, {{{175, 36}}, {{50, 20}}}, {120, 25}),
                                fromSide = Create(DrwDimDistance, {{{180, 0}}, {{50, 20}}}, {110, 10});
  ASSERT_TRUE(fromCentre && fromWall && fromSide);
  for (const double degrees : {90, 0, -90, 0}) {
    SCOPED_TRACE(degrees);
    QORProductBuilder::Move(component,
                            QORMathTransformation::Rotation({{}, QORMathVector(0, 1, 0)}, degrees * QORDegreeToRadian));
    for (const auto& [dimension, value] : {std::pair(fromSide, 20), {fromCentre, 10}, {fromWall, 16}})
      EXPECT_NEAR(Read(dimension), value, 1e-6);
  }
}

// A plug on a board, from the front. Its edges run towards the reader each second time.
TEST_F(Component, KeepsItsHeightsWhenItIsTurnedOnItsBoard) {
  AddBox({10, 5}, {90, 15}, 10, 18);
  AddBox({20, 15}, {40, 25}, 12, 14);
  Show(Sheet::Front());
  const std::pair<QORIDrwDimDimension_var, double> heights[] = {
      {Create(DrwDimDistance, {{{50, 0}}, {{50, 18}}}, {-10, 5}), 18},
      {Create(DrwDimDistance, {{{30, 12}}, {{50, 18}}}, {-20, 5}), 6},
      {Create(DrwDimDistance, {{{30, 14}}, {{95, 10}}}, {-30, 5}), 4}};
  for (const double quarters : {1, 2, 3, 1, 0}) {
    SCOPED_TRACE(quarters);
    QORProductBuilder::Move(component, TurnAboutZ(quarters * QORPIBY2));
    for (const auto& [height, value] : heights) EXPECT_NEAR(Read(height), value, 1e-6);
  }
}

// From above a block showed its sides, and a bore where it breaks into the hole. Both are gone, and only then the other
// faces that met them there are seen edge-on.
TEST_F(Component, ShowsNoOtherFaceInPlaceOfALostEdge) {
  const QORISpecObject_var block = AddBox({40, 5}, {55, 13}, 5, 22),
                           bore = QORPartBuilder::AddHole(plate.tool, {25, 0, 5}, {0, 1, 0}, 4, 25);
  Show(Sheet::Top());
  const auto findBore = [&] {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
      if (QORPCircle_var(item->GetGeometry()) && edges && edges->Size() && !QOREllipse_var((*edges)[1]->GetCurve()))
        return item;
    }
    return QORIDrawItem_var();
  };
  const ItemPick side{FindItem({0, 20}), {0, 20}}, rim{findBore(), {25, 24}, AnnPickAxis};
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{40, 8}}, {{55, 8}}}, {45, 80}),
                                angle = Create(DrwDimAngle, {{{40, 8}}, {{45, 13}}}, {30, 30}),
                                toRim = CreateDimension(view, DrwDimDistance, {side, rim}, {10, 80});
  ASSERT_TRUE(width && angle && toRim);
  QORDeleteFeature(block);
  QORDeleteFeature(bore);
  const QORMathVector along(1, 0, 0), across(0, 1, 0);
  for (const QORMathVector& axis : {along, across, -along}) {
    QORProductBuilder::Move(component, QORMathTransformation::Rotation({{0, 0, 0}, axis}, QORPIBY2));
    QORUpdateContainer(sheet.GetContainer());
    for (const QORIDrwDimDimension_var& each : {width, angle, toRim})
      EXPECT_TRUE(IsMarked(each)) << "it reads " << each->GetValue()->GetValue();
  }
}

// From the front the edges of a groove are lines, and from above points, where two walls meet.
TEST_F(Component, ShowsNoWallInPlaceOfAPoint) {
  const QORISpecObject_var groove = AddBox({40, -5}, {60, 65}, 5, 20, 1);
  Show(Sheet::Front());
  const QORIDrwDimDimension_var left = Create(DrwDimDistance, {{{0, 3}}, {{40, 7}}}, {20, 20}),
                                width = Create(DrwDimDistance, {{{40, 7}}, {{60, 7}}}, {50, 20});
  ASSERT_TRUE(left && width);
  ASSERT_EQ(view->GetGenerationData()->SetPlane(Sheet::Top()), S_OK);
  EXPECT_NEAR(Read(width), 20, 1e-6);
  QORDeleteFeature(groove);
  QORUpdateContainer(sheet.GetContainer());
  for (const QORIDrwDimDimension_var& each : {left, width})
    EXPECT_TRUE(IsMarked(each)) << "it reads " << each->GetValue()->GetValue();
}

// The frame beside the plate stays where it is, and so does the notch.
TEST_F(Component, ShowsNoOtherFaceOfAnEdgeThatItsPlateHasLeft) {
  AddBox({-20, 0}, {-10, 60}, -30, 30);
  AddBox({-15, 0}, {70, 5}, -30, -25);
  AddBox({5, 20}, {14, 40}, 5, 40, 1);
  Show(Sheet::Top());
  const QORIDrwDimDimension_var toNotch = Create(DrwDimDistance, {{{-10, 45}}, {{14, 30}}}, {0, 80});
  Expect(toNotch, 24);
  const QORFields fields(plate.pad);
  fields.SetReals("Plane", {65, 0, -35, 0, 0, 1, 0, 1, 0});  // the upper face shows as a line
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(toNotch)) << "it reads " << toNotch->GetValue()->GetValue();
  fields.SetReals("Plane", {0, 0, 0, 1, 0, 0, 0, 1, 0});
  Expect(toNotch, 24);
}

// The bevel of its corner stays, and the front of the plate shows as a line: upright, which the bevel never was.
TEST_F(Component, HasNoAngleToAWallInPlaceOfABevel) {
  AddBox({110, 0}, {150, 60}, -30, -20);
  QORPartBuilder::AddPad(plate.tool, {{0, 70, 0}, {1, 0, 0}, {0, 0, 1}}, {-1, 3, 1, 9, 13, 1, -1, 13}, 80, 1);
  Show(Sheet::Front());
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{3, 7}}, {{130, -20}}}, {60, 0});
  ASSERT_TRUE(angle);
  const double before = angle->GetValue()->GetValue();
  const QORFields fields(plate.pad);
  fields.SetReals("Plane", {100, 0, 0, 0, 1, 0, -1, 0, 0});
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(angle)) << "it reads " << angle->GetValue()->GetValue();
  fields.SetReals("Plane", {0, 0, 0, 1, 0, 0, 0, 1, 0});
  Expect(angle, before);
}

// From there both lines show as one, and their arms point away from each other.
TEST_F(Component, HasItsAnglesAfterItWasSeenFromItsEdge) {
  QORPartBuilder::AddPad(plate.tool, {}, {10, 60, 1, 90, 60, 1, 50, 80}, 10);
  Show(Sheet::Top());
  const QORIDrwDimDimension_var angles[] = {Create(DrwDimAngle, {{{50, 0}}, {{30, 70}}}, {-40, 30}),
                                            Create(DrwDimAngle, {{{50, 0}}, {{70, 70}}}, {-40, 30})};
  for (const QORIDrwDimDimension_var& angle : angles) {
    ASSERT_TRUE(angle);
    const bool isAcute = Read(angle) < QORPIBY2;
    for (const double degrees : {90, 60, 90, -60, 0}) {
      SCOPED_TRACE(degrees);
      const QORMathLine border({}, QORMathVector(1, 0, 0));
      QORProductBuilder::Move(component, QORMathTransformation::Rotation(border, degrees * QORDegreeToRadian));
      if (degrees == 90 && isAcute) {
        QORUpdateContainer(sheet.GetContainer());
        EXPECT_TRUE(IsMarked(angle));
        continue;
      }
      const double seen = std::atan(std::cos(degrees * QORDegreeToRadian) / 2);
      EXPECT_NEAR(Read(angle), isAcute ? seen : QORPI - seen, 1e-6);
    }
  }
}

// Two links of an arm. The round end of the first one is half a circle: as the second one folds back, the side that was
// measured isn't part of it any more.
struct Links : Component {
  static constexpr double length = 280, radius = 45, reach = 220;
  Links() {
    root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Arm"));
    QORProductBuilder::AddInstance(root, Make(length, radius), first);
    second = QORProductBuilder::AddInstance(root, Make(reach, 35));
  }
  static QORDocument* Make(double length, double radius) {
    QORDocument* const document = QORPartBuilder::CreatePart("Link");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {},
                           {0, -radius, 1, length, -radius, 2, length + radius, 0, length, radius, 1, 0, radius, 2,
                            -radius, 0, 0, -radius},
                           25);
    QORPartBuilder::AddHole(tool, {length, 0, 25}, {0, 0, -1}, 24, 25);
    return document;
  }
  static QORMathTransformation Turn(double degrees) { return TurnAboutZ(degrees * QORDegreeToRadian); }
  void Bend(double degrees) const {
    QORProductBuilder::Move(second, first * QORMathTransformation({}, {length, 0, 0}) * Turn(degrees));
    QORUpdateContainer(sheet.GetContainer());
  }
  QORMathPoint2D On(const QORMathTransformation& link, double x, double y) const {
    const QORMathPoint point = link * QORMathPoint(x, y, 0);
    return {point.x, point.y};
  }
  // Else it has to be marked, with the value that it had.
  static void ExpectValue(const QORIDrwDimDimension_var& dimension, double value, bool isThere) {
    EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6);
    EXPECT_EQ(!IsMarked(dimension), isThere);
  }

  const QORMathTransformation first = Turn(60);
  QORIProduct_var second;
};

TEST_F(Links, AreMeasuredAtTheSameSideOfARoundEndOrNotAtAll) {
  Bend(0);
  view = sheet.Show(root, Sheet::Top());
  const QORMathTransformation straight = first * QORMathTransformation({}, {length, 0, 0});
  const QORIDrwDimDimension_var toBore =
      Create(DrwDimDistance, {{On(straight, reach + 12, 0), AnnPickAxis}, {On(first, length + radius, 0)}}, {0, 400});
  ASSERT_TRUE(toBore);
  for (int degrees = -170; degrees <= 170; degrees += 10) {
    SCOPED_TRACE(degrees);
    Bend(degrees);
    if (std::abs(degrees) != 90) ExpectValue(toBore, reach - radius, std::abs(degrees) < 90);
  }
}

TEST_F(Links, KeepTheValueOfALostSideWhenItsLineIsDragged) {
  Bend(-50);
  view = sheet.Show(root, Sheet::Top());
  const QORMathTransformation bent = first * QORMathTransformation({}, {length, 0, 0}) * Turn(-50);
  const QORIDrwDimDimension_var toEdge =
      Create(DrwDimDistance, {{On(first, length + radius, 0)}, {On(bent, 70, -35)}}, {0, 400});
  ASSERT_TRUE(toEdge);
  ExpectValue(toEdge, 80, true);
  Bend(40);
  ExpectValue(toEdge, 80, false);
  toEdge->MoveDimensionLine({300, 100}, DimSectorKept);
  ExpectValue(toEdge, 80, false);
  Bend(-50);
  ExpectValue(toEdge, 80, true);
}

// Two cones beside each other; the second one may be leant by 10 degrees.
struct Cones : Component {
  explicit Cones(double height = 20) {
    QORDocument* document = QORPartBuilder::CreatePart("Cone");
    QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(),
                             {0, 0, 1, 20, 0, 1, 10, height, 1, 0, height}, QOR2PI);
    root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
    QORProductBuilder::AddInstance(root, document, {});
    second = QORProductBuilder::AddInstance(root, document, upright);
    view = sheet.Show(root, Sheet::Front());
  }
  void SeeFrom(const QORMathPlane& plane) const { ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK); }

  const QORMathTransformation upright{{}, {100, 0, 0}};
  const QORMathTransformation leant =
      QORMathTransformation::Rotation({{100, 0, 0}, QORMathVector(0, 1, 0)}, 10 * QORDegreeToRadian) * upright;
  const QORMathPlane behind{{0, 0, 0}, {-1, 0, 0}, {0, 0, 1}};
  const double flank = std::atan(2) * QORRadianToDegree;
  QORIProduct_var second;
};

TEST_F(Cones, HaveTheirAngleWhenOneTurnsWhileTheViewDoes) {
  const Pick right{{15, 10}};
  const struct {
    const char* what;
    QORIDrwDimDimension_var angle;
    double upright, leant;
  } cases[] = {
      {"between outlines", Create(DrwDimAngle, {right, {{85, 10}}}, {50, 20}), 180 - 2 * flank, 190 - 2 * flank},
      {"to a rim", Create(DrwDimAngle, {right, {{103, 0}}}, {60, 10}), 180 - flank, 190 - flank}};
  const auto check = [&](const char* when, bool isLeant) {
    SCOPED_TRACE(when);
    for (const auto& [what, angle, asUpright, asLeant] : cases) {
      ASSERT_TRUE(angle) << what;
      EXPECT_NEAR(Read(angle) * QORRadianToDegree, isLeant ? asLeant : asUpright, 1e-6) << what;
    }
  };
  check("made", false);
  for (const bool isBehind : {true, false}) {
    SeeFrom(isBehind ? behind : Sheet::Front());
    QORProductBuilder::Move(second, isBehind ? leant : upright);
    check(isBehind ? "from behind" : "from the front again", isBehind);
  }
}

TEST_F(Cones, HaveTheirOwnAngleWhicheverWayTheyAreTurnedRound) {
  const QORIDrwDimDimension_var left = Create(DrwDimAngle, {{{85, 10}}, {{103, 0}}}, {95, 10}),
                                right = Create(DrwDimAngle, {{{115, 10}}, {{103, 0}}}, {105, 10});
  ASSERT_TRUE(left && right);
  const double values[] = {Read(left), Read(right)};
  const QORMathVector axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}, {0, 0, 1}, {0, 1, 0}};
  QORMathTransformation place = upright;
  for (const QORMathVector& axis : axes) {
    SCOPED_TRACE(testing::Message() << "about " << axis.x << ' ' << axis.y << ' ' << axis.z);
    place = QORMathTransformation::Rotation({{100, 0, 10}, axis}, QORPI) * place;
    QORProductBuilder::Move(second, place);
    EXPECT_NEAR(Read(left), values[0], 1e-6);
    EXPECT_NEAR(Read(right), values[1], 1e-6);
  }
}

// Of one cone that is picked alone.
TEST_F(Cones, HaveTheAngleBetweenTheirSidesHoweverTheyLie) {
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{115, 10}}}, {100, 60});
  ASSERT_TRUE(angle);
  const QORMathVector axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  for (const auto& [axis, degrees] : {std::pair(0, 180), {1, 90}, {2, 70}, {0, 180}, {1, -90}, {1, 180}, {2, 0}}) {
    const QORMathTransformation turn =
        QORMathTransformation::Rotation({{0, 0, 0}, axes[axis]}, degrees * QORDegreeToRadian);
    QORProductBuilder::Move(second, QORMathTransformation({}, {80, 10, 30}) * turn);
    EXPECT_NEAR(Read(angle) * QORRadianToDegree, 180 - 2 * flank, 1e-6) << degrees << " about axis " << axis;
  }
}

// Turned about its axis by any angle, a cone looks the same. Then it is turned over.
TEST_F(Cones, HaveTheAngleBesideTheirEndWhicheverSideOfThemShows) {
  const QORIDrwDimDimension_var inside = Create(DrwDimAngle, {{{115, 10}}, {{97, 0}}}, {105, 5}),
                                outside = Create(DrwDimAngle, {{{115, 10}}, {{105, 20}}}, {105, 15});
  ASSERT_TRUE(inside && outside);
  const QORMathVector axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  QORMathTransformation place = upright;
  for (const auto& [axis, degrees] : {std::pair(2, 52), {1, 180}, {2, 75}, {2, 75}, {0, 180}, {2, 139}, {1, 180}}) {
    SCOPED_TRACE(testing::Message() << degrees << " about its axis " << axis);
    place = place * QORMathTransformation::Rotation({{0, 0, 0}, axes[axis]}, degrees * QORDegreeToRadian);
    QORProductBuilder::Move(second, place);
    EXPECT_NEAR(Read(inside) * QORRadianToDegree, flank, 1e-6);
    EXPECT_NEAR(Read(outside) * QORRadianToDegree, 180 - flank, 1e-6);
  }
}

// The row goes along with the cone that it starts at. To what another component has along the row by then, there is no
// distance.
TEST_F(Cones, LoseWhatTheirRowRunsAlong) {
  QORProductBuilder::AddInstance(root, plate.document, {{}, {200, 0, 40}});
  const auto expect = [&](const QORIDrwDimSystem_var& row, const std::vector<double>& values, bool areLost) {
    QORUpdateContainer(sheet.GetContainer());
    QORListValQORBaseUnknown_var members;
    row->GetDimensions(members);
    ASSERT_EQ(members.Size(), static_cast<int>(values.size()));
    for (int i = 0; i < members.Size(); ++i) {
      const QORIDrwDimDimensionMdl_var member = members[i + 1];
      const bool isLost = i > 0 && areLost;
      EXPECT_EQ(member->IsImpossibleUpdateColor(nullptr), isLost) << i;
      if (isLost) continue;
      EXPECT_NEAR(QORIDrwDimDimension_var(member)->GetValue()->GetValue(), values[i], 1e-6) << i;
    }
  };
  const QORMathTransformation lying = upright * QORMathTransformation::Rotation({{}, QORMathVector(0, 1, 0)}, QORPIBY2),
                              backwards =
                                  upright * QORMathTransformation::Rotation({{}, QORMathVector(1, 0, 0)}, QORPIBY2);
  Sheet::Update(view);
  const QORIDrwDimSystem_var toSides =
      LineUp(DimSystemCumulated, {60, 5}, {{{115, 0}}, {{105, 20}}, {{240, 40}}, {{240, 50}}});
  for (const bool isLying : {false, true, false}) {
    SCOPED_TRACE(isLying ? "lying" : "upright");
    QORProductBuilder::Move(second, leant);
    QORUpdateContainer(sheet.GetContainer());
    QORProductBuilder::Move(second, isLying ? lying : upright);
    expect(toSides, {20, 40, 50}, isLying);
  }
  QORProductBuilder::Move(second, backwards);
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwDimSystem_var toHole =
      LineUp(DimSystemCumulated, {60, 5}, {{{115, 0}}, {{105, -20}}, {{231, 30}, AnnPickAxis}});
  expect(toHole, {20, 30}, false);
  SeeFrom(Sheet::Front());
  QORProductBuilder::Move(second, upright);
  expect(toHole, {20, 30}, true);
}

// Its ends show as ellipses then. Shifted, it has the same height, and turned on, another one.
TEST_F(Cones, HaveTheirHeightWhileTheyLeanTowardsTheViewer) {
  const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{115, 0}}, {{105, 20}}}, {60, 10});
  ASSERT_TRUE(height);
  const QORMathVector shift(10, 0, 30), none;
  for (const auto& [degrees, moved] : {std::pair(80, none), {80, shift}, {60, none}, {60, shift}, {0, shift}}) {
    SCOPED_TRACE(testing::Message() << "leaning by " << degrees << (moved == none ? "" : ", shifted"));
    const double leaning = degrees * QORDegreeToRadian;
    QORProductBuilder::Move(second, QORMathTransformation({}, moved) * upright *
                                        QORMathTransformation::Rotation({{}, QORMathVector(1, 0, 0)}, leaning));
    EXPECT_NEAR(Read(height), 20 * std::cos(leaning), 1e-6);
  }
}

struct FlatCones : Cones {
  FlatCones() : Cones(5) {}
};

// They look the same, though another outline shows on either side.
TEST_F(FlatCones, HaveTheirAngleHoweverOneIsTurnedAboutItsAxis) {
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{15, 2.5}}, {{85, 2.5}}}, {50, 20});
  const double before = Read(angle);
  for (const double degrees : {180, 75, 180}) {
    QORProductBuilder::Move(
        second,
        QORMathTransformation::Rotation({{100, 0, 0}, QORMathVector(0, 0, 1)}, degrees * QORDegreeToRadian) * upright);
    EXPECT_NEAR(Read(angle), before, 1e-6) << degrees;
    SeeFrom({{0, 0, 0}, {0.8, 0.6, 0}, {0, 0, 1}});
    EXPECT_NEAR(Read(angle), before, 1e-6) << degrees << " from aside";
    SeeFrom(Sheet::Front());
  }
}

TEST_F(Cones, HaveTheirAngleToARimThatIsTurnedOver) {
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{15, 10}}, {{103, 0}}}, {60, 10});
  for (const QORMathVector& axis : {QORMathVector(1, 0, 0), QORMathVector(0, 0, 1)}) {
    SCOPED_TRACE(testing::Message() << "about " << axis.x << ' ' << axis.z);
    for (const double turn : {QORPI, 0.0}) {
      QORProductBuilder::Move(second, QORMathTransformation::Rotation({{100, 0, 0}, axis}, turn) * upright);
      EXPECT_NEAR(Read(angle) * QORRadianToDegree, 180 - flank, 1e-6) << turn;
    }
  }
}

// Turned about its axis it looks the same, and half a turn of what is measured there leads back to where it was.
TEST_F(Cones, SayTheSameOnceOneHasComeBackFromWhereverItWasTurned) {
  struct {
    const char* what;
    QORDrwDimType kind;
    QORMathPoint2D first, second;
    QORIDrwDimDimension_var made = {};
    double value = 0;
  } cases[] = {{"angle between outlines", DrwDimAngle, {15, 10}, {85, 10}},
               {"angle to the other outline", DrwDimAngle, {-15, 10}, {115, 10}},
               {"angle to a rim", DrwDimAngle, {15, 10}, {103, 0}},
               {"angle from a rim to an outline", DrwDimAngle, {3, 20}, {115, 10}},
               {"distance between left outlines", DrwDimDistance, {-15, 10}, {85, 10}},
               {"distance between right ones", DrwDimDistance, {15, 10}, {115, 10}},
               {"distance between rims", DrwDimDistance, {3, 0}, {103, 20}}};
  for (auto& each : cases) {
    each.made = Create(each.kind, {{each.first}, {each.second}}, {55, 40});
    ASSERT_TRUE(each.made) << each.what;
    each.value = Read(each.made);
  }
  struct Turn {
    double inPlane, aboutAxis;
  };
  const std::vector<Turn> ways[] = {{{180, 0}}, {{111, 131}, {132, 143}}, {{148, 0}, {180, 0}}, {{77, 0}, {263, 120}}};
  for (const std::vector<Turn>& way : ways) {
    for (const auto& [inPlane, aboutAxis] : way) {
      const auto turn = [](const QORMathVector& axis, double degrees) {
        return QORMathTransformation::Rotation({{}, axis}, degrees * QORDegreeToRadian);
      };
      QORProductBuilder::Move(second, upright * turn({0, 1, 0}, inPlane) * turn({0, 0, 1}, aboutAxis));
      QORUpdateContainer(sheet.GetContainer());
    }
    QORProductBuilder::Move(second, upright);
    for (const auto& each : cases)
      EXPECT_NEAR(Read(each.made), each.value, 1e-6) << each.what << ", back from " << way.back().inPlane;
  }
}

// What the update after a step exchanges comes back with it.
TEST_F(Cones, HaveTheirAngleAfterUndo) {
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{15, 10}}, {{85, 10}}}, {50, 20});
  const auto expect = [&](const char* when, double degrees) {
    EXPECT_NEAR(Read(angle) * QORRadianToDegree, degrees, 1e-6) << when;
  };
  expect("made", 180 - 2 * flank);
  QORUndoManager::Begin();
  QORProductBuilder::Move(second, leant);
  expect("leant", 190 - 2 * flank);
  QORUndoManager::Commit();
  QORUndoManager::Begin();
  SeeFrom(behind);
  QORUndoManager::Commit();
  expect("from behind", 190 - 2 * flank);
  for (const char* when : {"undone", "undone again"}) {
    QORUndoManager::Undo();
    QORUndoManager::Undo();
    expect(when, 180 - 2 * flank);
    QORUndoManager::Redo();
    QORUndoManager::Redo();
    expect("redone", 190 - 2 * flank);
  }
}

// The outlines of holes are lines as well as the edges are.
TEST_F(Component, IsMeasuredAlsoWhereItLiesFlush) {
  Show(Sheet::Front());
  constexpr double start = 200;
  const QORIProduct_var other = QORProductBuilder::AddInstance(root, plate.document, {{}, {start, 0, 20}});
  Sheet::Update(view);
  const struct {
    const char* what;
    double first, second;
  } cases[] = {{"edge to edge", 100, start},
               {"outline to edge", 80, start},
               {"edge to outline", 100, start + 19},
               {"outline to outline", 80, start + 19}};
  for (const auto& [what, first, second] : cases) {
    const QORIDrwDimDimension_var gap = Create(DrwDimDistance, {{{first, 5}}, {{second, 25}}}, {150, 40});
    for (const double left : {second - first, 0.0, 3.0, 0.0, second - first}) {
      SCOPED_TRACE(testing::Message() << what << ", " << left << " apart");
      QORProductBuilder::Move(other, {{}, {start + first + left - second, 0, 20}});
      Expect(gap, left);
    }
  }
}

TEST_F(Component, IsTheSameWhenTheLineIsDraggedBeforeTheUpdate) {
  Show(Sheet::Front());
  const QORIDrwDimDimension_var rim = Create(DrwDimDistance, {{{0, 5}}, {{19, 5}}}, {10, 20});
  QORProductBuilder::Move(component, backToFront);
  const QORMathPoint2D place(90, 40);
  rim->SetPosition(&place.x);
  QORIDrwDimDimensionMdl_var(rim)->Build(DrwOriginOwnGeometry);
  EXPECT_NEAR(Read(rim), 19, 1e-6);
}

TEST_F(Component, IsTheSameAfterUndoAndRedo) {
  Show(Sheet::Front());
  const QORIDrwDimDimension_var rim = Create(DrwDimDistance, {{{0, 5}}, {{19, 5}}}, {10, 20});
  const auto read = [&](const char* when) { EXPECT_NEAR(Read(rim), 19, 1e-6) << when; };
  QORUndoManager::Begin();
  QORProductBuilder::Move(component, backToFront);
  read("turned");
  QORUndoManager::Commit();
  QORUndoManager::Undo();
  read("undone");
  QORUndoManager::Redo();
  read("redone");
  QORUndoManager::Undo();
  read("undone again");
  QORUndoManager::Begin();
  QORProductBuilder::Move(component, backToFront);
  QORUndoManager::Commit();
  read("turned, updated after");
  QORUndoManager::Undo();
  read("undone after");
}

// Nobody has updated the drawing since.
TEST_F(Component, OfAnAssemblyInAnAssemblyIsBackWithUndoAlone) {
  const auto make = [](const char* name) { return QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct(name)); };
  const auto put = [](const QORIProduct_var& father, const QORIProduct_var& assembly) {
    return QORProductBuilder::AddInstance(father, QORILinkableObject_var(assembly)->GetDocument());
  };
  const QORIProduct_var girder = make("Girder"), longer = make("Longer girder"), bridge = make("Bridge"),
                        crane = make("Crane");
  QORProductBuilder::AddInstance(girder, plate.document);
  const QORIProduct_var stiffener = QORProductBuilder::AddInstance(girder, plate.document, {{}, {150, 0, 0}});
  for (const double x : {0.0, 180.0}) QORProductBuilder::AddInstance(longer, plate.document, {{}, {x, 0, 0}});
  const QORIProduct_var inBridge = put(bridge, girder);
  put(crane, bridge);
  view = sheet.Show(crane, Sheet::Top());
  const QORIDrwDimDimension_var pitch = Create(DrwDimDistance, {{{0, 10}}, {{150, 10}}}, {50, -20});
  ASSERT_TRUE(pitch);
  const QORMathTransformation closer({}, {140, 0, 0});
  const struct {
    const char* what;
    std::function<void()> change;
    double pitch;
  } steps[] = {{"a component is moved", [&] { QORProductBuilder::Move(stiffener, closer); }, 140},
               {"the assembly is exchanged", [&] { QORFields(inBridge).SetObject("Reference", longer); }, 180}};
  for (const auto& [what, change, changed] : steps) {
    SCOPED_TRACE(what);
    QORUndoManager::Begin();
    change();
    QORUndoManager::Commit();
    EXPECT_NEAR(Read(pitch), changed, 1e-6);
    const auto expect = [&](HRESULT (*step)(), double value) {
      EXPECT_EQ(step(), S_OK);
      EXPECT_NEAR(pitch->GetValue()->GetValue(), value, 1e-6);
    };
    expect(QORUndoManager::Undo, 150);
    expect(QORUndoManager::Redo, changed);
    expect(QORUndoManager::Undo, 150);
  }
}

// There dimensions remembered only how the view looked at them.
// The crate has a pallet, which has both groups: it follows when both of them do.
TEST_F(Component, IsBackInEachGroupThatOneStepHasChanged) {
  const auto make = [](const char* name) { return QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct(name)); };
  const QORIProduct_var pallet = make("Pallet"), crate = make("Crate");
  std::vector<QORIProduct_var> boards;
  for (const double y : {0, 100}) {
    const QORIProduct_var group = make("Group");
    QORProductBuilder::AddInstance(group, plate.document);
    boards.push_back(QORProductBuilder::AddInstance(group, plate.document, {{}, {150, 0, 0}}));
    QORProductBuilder::AddInstance(pallet, QORILinkableObject_var(group)->GetDocument(), {{}, {0, y, 0}});
  }
  QORProductBuilder::AddInstance(crate, QORILinkableObject_var(pallet)->GetDocument());
  view = sheet.Show(crate, Sheet::Top());
  std::vector<QORIDrwDimDimension_var> pitches;
  for (const double y : {10, 110}) pitches.push_back(Create(DrwDimDistance, {{{0, y}}, {{150, y}}}, {50, y - 30}));
  const auto expect = [&](double pitch) {
    for (const QORIDrwDimDimension_var& each : pitches) EXPECT_NEAR(Read(each), pitch, 1e-6);
  };
  for (const auto& order : {std::vector{0, 1}, {1, 0}}) {
    QORUndoManager::Begin();
    for (const int i : order) QORProductBuilder::Move(boards[i], {{}, {170, 0, 0}});
    QORUndoManager::Commit();
    expect(170);
    QORUndoManager::Undo();
    expect(150);
  }
}

// The oldest dimensions remember nothing of what they measure, later ones from where it was seen. A drawing may be
// loaded before its part.
TEST_F(Component, IsTheSameInAnOlderDrawing) {
  QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
  for (const bool knowsView : {true, false}) {
    SCOPED_TRACE(knowsView);
    std::vector<const char*> unknown{"OutputDimEnds", "OutputDimSides", "OutputDimArms"};
    if (!knowsView) unknown.insert(unknown.end(), {"OutputDimPlane", "OutputDimFaces", "OutputDimArc"});
    const auto close = [&](const QORIDrwDimDimension_var& dimension) {
      ASSERT_TRUE(dimension);
      for (const char* name : unknown) QORIProperty_var(dimension)->RemoveProperty(name);
      drawing->Close();
    };
    const auto load = [&] {
      plate.document->Close();
      drawing->Load();
      plate.document->Load();
    };
    Show(Sheet::Front(), backToFront);
    const QORIDrwDimDimension_var rim = Create(DrwDimDistance, {{{100, 5}}, {{81, 5}}}, {90, 20});
    close(rim);
    load();
    QORProductBuilder::Move(component, QORMathTransformation());
    EXPECT_NEAR(Read(rim), 19, 1e-6);

    Show(Sheet::Top());
    const QORIDrwDimDimension_var corner = Create(DrwDimAngle, {{{50, 0}}, {{0, 30}}}, {20, 15});
    close(corner);
    load();
    QORProductBuilder::Move(component, {{{1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, {0, 60, 10}});
    EXPECT_NEAR(Read(corner), QORPIBY2, 1e-9);

    // What was moved before tells nothing of what was measured.
    Show(Sheet::Top());
    const QORIDrwDimDimension_var farSide = Create(DrwDimDistance, {{{0, 20}}, {{31, 30}}}, {10, 90});
    close(farSide);
    QORProductBuilder::Move(component, {{}, {60, 20, 0}});
    load();
    EXPECT_NEAR(Read(farSide), 31, 1e-6);
  }
}

// What older dimensions remember from then on is no change of the drawing.
TEST_F(Component, MayBeLoadedBetweenAStepAndItsUpdate) {
  Show(Sheet::Top());
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{31, 30}}}, {10, 90});
  ASSERT_TRUE(width);
  for (const char* name : {"OutputDimEnds", "OutputDimSides", "OutputDimArms"})
    QORIProperty_var(width)->RemoveProperty(name);
  const QORMathPoint2D start(0, 100), end(40, 100), movedStart(0, 120), movedEnd(40, 120);
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
  QORUnicodeString words = "Centre of the rail";
  const QORIDrwAnnotation_var note =
      QORDrwSimpleTextFactory(view).CreateFeatText(20, 105, JustifyLeft, 5, 1, &words, nullptr);
  note->SetAssociativePosition(line, 0, 1, AssDefaultBehavior, AssNearestPoint);
  const auto expectAt = [&note](double height) {
    QORMathPoint2D place;
    note->GetPosition(place.x, place.y);
    EXPECT_NEAR(place.y, height, 1e-6);
  };
  QORUpdateContainer(sheet.GetContainer());
  QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
  drawing->Close();
  plate.document->Close();
  drawing->Load();

  QORUndoManager::Begin();
  QORSketchServices::SetLine(line, &movedStart.x, &movedEnd.x);
  QORUndoManager::Commit();
  plate.document->Load();
  QORUpdateContainer(sheet.GetContainer());
  expectAt(125);
  QORUndoManager::Undo();
  expectAt(105);
}

TEST_F(Component, IsFollowedByADimensionThatWasPutOnIt) {
  Show(Sheet::Front());
  const QORMathTransformation turned({{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, {300, 60, 0});
  const QORIProduct_var other = QORProductBuilder::AddInstance(root, plate.document, turned);
  Sheet::Update(view);
  const QORIDrwDimDimension_var rim = Create(DrwDimDistance, {{{0, 5}}, {{19, 5}}}, {10, 20});
  QORMathPoint2D end(300, 5), near(281, 5);
  double* picks[] = {&end.x, &near.x};
  ASSERT_EQ(QORIDrwDimDimensionMdl_var(rim)->Reroot({}, {FindItem(end), FindItem(near)}, picks), S_OK);
  EXPECT_NEAR(Read(rim), 19, 1e-6);
  QORProductBuilder::Move(other, {{}, {200, 0, 0}});
  EXPECT_NEAR(Read(rim), 19, 1e-6);
}

class MovedComponent : public Component, public testing::WithParamInterface<int> {};

TEST_P(MovedComponent, KeepsWhatIsMeasuredOnIt) {
  std::mt19937 random(GetParam());
  const auto choose = [&](int n) { return static_cast<int>(random() % n); };
  const bool isFront = GetParam() % 2;
  Show(isFront ? Sheet::Front() : Sheet::Top());
  struct Measured {
    const char* what;
    QORIDrwDimDimension_var dimension;
    double value;
  };
  std::vector<Measured> all;
  const auto add = [&](const char* what, const std::vector<Pick>& picks, const QORMathPoint2D& place, double value) {
    all.push_back({what, Create(DrwDimDistance, picks, place), value});
    ASSERT_TRUE(all.back().dimension) << what;
    EXPECT_NEAR(all.back().dimension->GetValue()->GetValue(), value, 1e-6) << what;
  };
  if (isFront) {
    add("near outline", {{{0, 5}}, {{19, 5}}}, {10, 20}, 19);
    add("far outline", {{{0, 5}}, {{31, 5}}}, {10, 30}, 31);
    add("wall", {{{31, 5}}, {{60, 5}}}, {45, 20}, 29);
    add("over both", {{{19, 5}}, {{80, 5}}}, {45, -20}, 61);
  } else {
    add("near side", {{{0, 20}}, {{19, 30}}}, {10, 80}, 19);
    add("far side", {{{0, 20}}, {{31, 30}}}, {10, 90}, 31);
    add("wall", {{{31, 30}}, {{60, 30}}}, {45, 80}, 29);
    add("over both", {{{19, 30}}, {{80, 30}}}, {45, -20}, 61);
    add("from below", {{{50, 0}}, {{25, 24}}}, {-20, 10}, 24);
  }
  const QORMathVector normal = isFront ? QORMathVector(0, -1, 0) : QORMathVector(0, 0, 1);
  const QORMathVector right(1, 0, 0);
  for (int step = 0; step < 8; ++step) {
    const double degrees = choose(2) ? 90 * choose(4) : choose(360);
    QORMathTransformation place =
        QORMathTransformation::Rotation(QORMathLine({50, 30, 5}, normal), degrees * QORDegreeToRadian);
    const bool isBehind = choose(2);
    if (isBehind) place = place * QORMathTransformation::Rotation(QORMathLine({50, 30, 5}, right), QORPI);
    QORProductBuilder::Move(component, place);
    for (const auto& [what, dimension, value] : all)
      EXPECT_NEAR(Read(dimension), value, 1e-5)
          << what << " step " << step << " at " << degrees << (isBehind ? " behind" : "");
  }
}
INSTANTIATE_TEST_SUITE_P(Seeds, MovedComponent, testing::Range(0, 30));

}  // namespace

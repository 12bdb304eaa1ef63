// A row of equal stations in a machine is changed, or exchanged for another one. Nobody has named them: each one is
// known there by its place or its order, or all that is measured from it is marked.
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "host/features/undo.h"
#include "tests/creation/part_scene.h"

namespace {

class RowOfStations : public PartDimension {
 protected:
  RowOfStations() { QORDeleteFeature(view); }  // of the plate alone

  struct WidePlate : Plate {
    WidePlate() {
      document->SaveAs("Wide plate");
      QORFields(pad).SetReals("Profile", {0, 0, 1, 150, 0, 1, 150, 60, 1, 0, 60});
    }
  };

  // In the order in which they were put in.
  static QORIProduct_var Build(const Plate& station, const std::vector<QORMathVector>& places) {
    const QORIProduct_var row = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Row"));
    for (const QORMathVector& place : places) QORProductBuilder::AddInstance(row, station.document, {{}, place});
    return row;
  }
  // From the left side of one station to that of the other.
  QORIDrwDimDimension_var MeasurePitch(double from, double to) const {
    return Create(DrwDimDistance, {{{from, 10}}, {{to, 10}}}, {from + 50, 80});
  }
  // The row becomes the next one, where the second of these stations is a wide plate.
  void ExpectWideOne(const QORIProduct_var& row, const QORIProduct_var& next, double from, double to) {
    view = sheet.Show(row->GetFather(), Sheet::Top());
    const QORIDrwDimDimension_var toIt = MeasurePitch(from, to), width = MeasurePitch(to, to + 100);
    Exchange(row, next);
    Expect(toIt, to - from);
    Expect(width, 150);
  }
};

}  // namespace

// The next version of each station stands where the old one stood, whatever its file is called.
TEST_F(RowOfStations, IsKnownWhenAllAreExchangedInAnotherOrder) {
  constexpr double places[] = {0, 200, 500, 900};
  const QORMathVector first(0, 0, 0), second(200, 0, 0), third(500, 0, 0), fourth(900, 0, 0);
  const Plate next;
  for (const char* const file : {"Plate", "Plate B"}) {
    SCOPED_TRACE(file);
    next.document->SaveAs(file);
    const QORIProduct_var before = Build(plate, {first, second, third, fourth}),
                          after = Build(next, {third, first, fourth, second}), row = PutIntoAssembly(before);
    view = sheet.Show(row->GetFather(), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> pitches;
    for (int i = 0; i < 3; ++i) pitches.push_back(MeasurePitch(places[i], places[i + 1]));
    for (const QORIProduct_var& shown : {before, after, before}) {
      Exchange(row, shown);
      for (int i = 0; i < 3; ++i) Expect(pitches[i], places[i + 1] - places[i]);
    }
  }
}

// The middle one of three is as far from both others then, as if they had another pitch.
TEST_F(RowOfStations, IsKnownWhenOneIsMovedAsideInAnotherOrder) {
  const QORMathVector first(0, 0, 0), second(200, 0, 0), third(400, 0, 0);
  for (const QORMathVector& aside :
       {QORMathVector(200, -40, 0), QORMathVector(200, 70, 0), QORMathVector(230, 70, 0)}) {
    SCOPED_TRACE(testing::Message() << aside.x << ", " << aside.y);
    const QORIProduct_var row = PutIntoAssembly(Build(plate, {first, second, third}));
    view = sheet.Show(row->GetFather(), Sheet::Top());
    const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200), next = MeasurePitch(200, 400);
    const QORIProduct_var moved = Build(plate, {aside, third, first});
    Exchange(row, moved);
    Expect(pitch, aside.x);
    Expect(next, 400 - aside.x);
  }
}

// At one end, decks and their posts come or go. The others have hardly moved: each is still nearest to its own place.
TEST_F(RowOfStations, IsKnownWhenItHasHardlyMovedAndGotMoreOrFewer) {
  const WidePlate deck;
  const auto build = [&](int count, double pitch, double aside) {
    const QORIProduct_var platform = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Platform"));
    for (int i = 0; i < count; ++i)
      QORProductBuilder::AddInstance(platform, deck.document, {{}, QORMathVector(i * pitch, 0, 0)});
    for (int i = 0; i < count; ++i)
      QORProductBuilder::AddInstance(platform, plate.document, {{}, QORMathVector(i * pitch + aside, 100, 0)});
    return platform;
  };
  const struct {
    const char* what;
    int before, after;
    double pitch, aside;
  } cases[] = {{"posts moved, one fewer", 4, 3, 1000, 45}, {"posts moved, two fewer", 4, 2, 1000, 45},
               {"wider gap, one fewer", 4, 3, 1006, 20},   {"wider gap, one more", 3, 4, 1006, 20},
               {"longer decks, one more", 2, 3, 1100, 20}, {"longer decks, two more", 2, 4, 1100, 20}};
  for (const auto& [what, before, after, pitch, aside] : cases) {
    SCOPED_TRACE(what);
    const QORIProduct_var platform = PutIntoAssembly(build(before, 1000, 20));
    view = sheet.Show(platform->GetFather(), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> toPosts;
    for (int i = 0; i < std::min(before, after); ++i)
      toPosts.push_back(Create(DrwDimDistance, {{{0, 10}}, {{i * 1000.0 + 20, 110}}}, {50, -80}));
    Exchange(platform, build(after, pitch, aside));
    for (std::size_t i = 0; i < toPosts.size(); ++i) Expect(toPosts[i], static_cast<double>(i) * pitch + aside);
  }
}

TEST_F(RowOfStations, DoesNotTakeANewOneForOneThatWasLeftOut) {
  const QORMathVector first(0, 0, 0), second(200, 0, 0), third(400, 0, 0), added(150, -300, 0);
  const QORIProduct_var all = Build(plate, {first, second, third}), row = PutIntoAssembly(all);
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200);
  for (const QORIProduct_var& shown : {Build(plate, {first, third}), Build(plate, {first, added, third})}) {
    Exchange(row, shown);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_TRUE(IsMarked(pitch)) << pitch->GetValue()->GetValue();
  }
  Exchange(row, all);
  Expect(pitch, 200);
}

// Nobody updates the drawing between the two steps of that, or it is a single one.
TEST_F(RowOfStations, IsThereAgainWhenTheNextOneIsUndoneWithAllThatItHas) {
  const QORIProduct_var row = PutIntoAssembly(Build(plate, {{0, 0, 0}, {200, 0, 0}, {400, 0, 0}}));
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200);
  for (const int steps : {2, 1}) {
    SCOPED_TRACE(steps);
    QORUndoManager::Begin();
    const QORIProduct_var next = Build(plate, {{0, 0, 0}, {230, 0, 0}, {400, 0, 0}});
    if (steps == 2) {
      QORUndoManager::Commit();
      QORUndoManager::Begin();
    }
    Exchange(row, next);
    QORUndoManager::Commit();
    Expect(pitch, 230);
    for (int i = 0; i < steps; ++i) QORUndoManager::Undo();
    Expect(pitch, 200);
    for (int i = 0; i < steps; ++i) QORUndoManager::Redo();
    Expect(pitch, 230);
    for (int i = 0; i < steps; ++i) QORUndoManager::Undo();
    Expect(pitch, 200);
  }
}

// The row comes to stand where it stood before, but for one station.
TEST_F(RowOfStations, DoesNotTakeTheNextOneWhenAllMoveOnByTheirPitchInTwoSteps) {
  const auto build = [this](int count, double from) {
    std::vector<QORMathVector> places;
    for (int i = 0; i < count; ++i) places.emplace_back(from + i * 200, 0, 0);
    return Build(plate, places);
  };
  const QORIProduct_var row = PutIntoAssembly(build(4, 0));
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var toThird = MeasurePitch(0, 400), toLast = MeasurePitch(0, 600);
  for (const double from : {0, 100, 200}) {
    SCOPED_TRACE(from);
    Exchange(row, build(3, from));
    Expect(toThird, 400);
    EXPECT_TRUE(IsMarked(toLast)) << toLast->GetValue()->GetValue();
  }
}

// All have moved a little, and one of them was left out: so those behind it have other numbers, as have all where the
// row was put together in another order.
TEST_F(RowOfStations, IsKnownByNearbyPlacesWhereOneIsGone) {
  const QORMathVector first(30, 0, 0), third(430, 0, 0), fourth(655, 0, 0), fifth(900, 0, 0);
  const QORIProduct_var all = Build(plate, {{0, 0, 0}, {200, 0, 0}, {400, 0, 0}, {620, 0, 0}, {860, 0, 0}}),
                        row = PutIntoAssembly(all);
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var toFirst = MeasurePitch(0, 400), toThird = MeasurePitch(400, 620),
                                toLast = MeasurePitch(620, 860);
  for (const std::vector<QORMathVector>& fewer :
       {std::vector{first, third, fourth, fifth}, {fourth, first, fifth, third}}) {
    SCOPED_TRACE(fewer[0].x);
    Exchange(row, Build(plate, fewer));
    Expect(toFirst, 400);
    Expect(toThird, 225);
    Expect(toLast, 245);
    Exchange(row, all);
    Expect(toFirst, 400);
  }
}

// As on a deck whose boards get narrower: there are more of them, and the sixth one lies near where the fifth one lay.
TEST_F(RowOfStations, DoesNotTakeTheNextOneWithAnotherPitch) {
  const auto build = [this](int count, double pitch) {
    std::vector<QORMathVector> places;
    for (int i = 0; i < count; ++i) places.emplace_back(i * pitch, 0, 0);
    return Build(plate, places);
  };
  const QORIProduct_var row = PutIntoAssembly(build(8, 160)), next = build(10, 130);
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var toFifth = MeasurePitch(0, 640);
  Exchange(row, next);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(toFifth)) << toFifth->GetValue()->GetValue();
}

// The next conveyor has its rollers at another pitch. Some stand where others stood, and those between have gone as far
// as the drive behind them all, but each follows the same one. So do those of its other lanes, which may be farther
// apart too, and rollers that are made for this conveyor.
TEST_F(RowOfStations, FollowsEachOtherAtAnotherPitch) {
  constexpr int count = 6;
  constexpr double apart = 300;
  const Plate drive, nextRoller;
  drive.document->SaveAs("Drive");
  Plate::SetDiameter(nextRoller.left, 16);
  const auto build = [&](const Plate& roller, double pitch, int lanes, double apart) {
    std::vector<QORMathVector> places;
    for (int lane = 0; lane < lanes; ++lane)
      for (int i = 0; i < count; ++i) places.emplace_back(i * pitch, lane * apart, 0);
    const QORIProduct_var conveyor = Build(roller, places);
    QORProductBuilder::AddInstance(conveyor, drive.document, {{}, places.back() + QORMathVector(150, 0, 0)});
    return conveyor;
  };
  for (const Plate* const roller : {&plate, &nextRoller})
    for (const int lanes : {1, 2, 3})
      for (const double pitch : {160, 300, 400})
        for (const double apartThere : {apart, 340.0}) {
          SCOPED_TRACE(testing::Message() << lanes << " at " << pitch << " and " << apartThere
                                          << (roller == &plate ? "" : ", other rollers"));
          const QORIProduct_var conveyor = PutIntoAssembly(build(plate, 200, lanes, apart)),
                                next = build(*roller, pitch, lanes, apartThere);
          view = sheet.Show(conveyor->GetFather(), Sheet::Top());
          std::vector<QORIDrwDimDimension_var> pitches;
          for (int lane = 0; lane < lanes; ++lane)
            for (int i = 1; i < count; ++i) {
              const double y = lane * apart + 10;
              pitches.push_back(
                  Create(DrwDimDistance, {{{(i - 1) * 200.0, y}}, {{i * 200.0, y}}}, {i * 200.0, y + 70}));
            }
          Exchange(conveyor, next);
          for (const QORIDrwDimDimension_var& each : pitches) Expect(each, pitch);
        }
}

// Tubes stand in a rack. In that for wider ones, some stand where others stood before, and most rows elsewhere.
TEST_F(RowOfStations, IsKnownInAGridAtAnotherPitchInWhateverOrder) {
  constexpr int columns = 4, rows = 3;
  const auto lay = [](double pitch) {
    std::vector<QORMathVector> places;
    for (int i = 0; i < columns * rows; ++i) places.emplace_back(i % columns * pitch, i / columns * pitch, 0);
    return places;
  };
  for (const auto& [pitch, nextPitch] : {std::pair(150, 300), {300, 150}, {200, 160}, {150, 200}})
    for (const bool isReversed : {false, true}) {
      SCOPED_TRACE(testing::Message() << nextPitch << " for " << pitch << (isReversed ? ", reversed" : ""));
      const std::vector<QORMathVector> places = lay(pitch), nextPlaces = lay(nextPitch);
      const QORIProduct_var rack = PutIntoAssembly(Build(plate, places));
      view = sheet.Show(rack->GetFather(), Sheet::Top());
      std::vector<std::array<QORIDrwDimDimension_var, 2>> distances;
      for (const auto& [x, y, z] : places)
        distances.push_back({Create(DrwDimDistance, {{{0, 5}}, {{x + 100, y + 5}}}, {50, -80}),
                             Create(DrwDimDistance, {{{5, 0}}, {{x + 5, y + 60}}}, {-80, 50})});
      std::vector<QORMathVector> inOrder = nextPlaces;
      if (isReversed) std::ranges::reverse(inOrder);
      Exchange(rack, Build(plate, inOrder));
      for (std::size_t i = 0; i < places.size(); ++i) {
        Expect(distances[i][0], nextPlaces[i].x + 100);
        Expect(distances[i][1], nextPlaces[i].y + 60);
      }
    }
}

// The boards and blocks of a pallet for another machine are farther apart both ways, and somebody put it together in
// another order. They may be new parts with other names.
TEST_F(RowOfStations, IsKnownAtOtherDistancesInAnotherOrder) {
  const Plate board, nextBlock, nextBoard;
  const struct {
    const Plate &block, &board;
    const char *blockName, *boardName;
  } parts[] = {{plate, board, "Block", "Board"}, {nextBlock, nextBoard, "Block 2", "Board 2"}};
  for (const auto& each : parts) {
    each.block.document->SaveAs(each.blockName);
    each.board.document->SaveAs(each.boardName);
  }
  const auto build = [&](const auto& of, double length, double width, bool isReversed) {
    std::vector<std::pair<QORDocument*, QORMathVector>> all;
    for (const double x : {0.0, 0.5, 1.0})
      for (const double y : {0.0, 1.0}) all.push_back({of.block.document, {x * length, y * width, 0}});
    for (const double y : {0.0, 0.25, 0.75}) all.push_back({of.board.document, {-300, y * width, 0}});
    if (isReversed) std::ranges::reverse(all);
    const QORIProduct_var pallet = Build(plate, {});
    for (const auto& [document, place] : all) QORProductBuilder::AddInstance(pallet, document, {{}, place});
    return pallet;
  };
  constexpr double length = 800, width = 400;
  for (const auto& of : parts)
    for (const auto& [nextLength, nextWidth] : {std::pair(900.0, 400.0), {800.0, 500.0}, {1000.0, 600.0}}) {
      SCOPED_TRACE(testing::Message() << of.blockName << ", " << nextLength << " x " << nextWidth);
      const QORIProduct_var pallet = PutIntoAssembly(build(parts[0], length, width, false)),
                            next = build(of, nextLength, nextWidth, true);
      view = sheet.Show(pallet->GetFather(), Sheet::Top());
      const QORIDrwDimDimension_var along = MeasurePitch(0, length / 2), further = MeasurePitch(length / 2, length),
                                    across = Create(DrwDimDistance, {{{10, 0}}, {{10, width}}}, {-30, 100}),
                                    between = Create(DrwDimDistance, {{{-290, width / 4}}, {{-290, 3 * width / 4}}},
                                                     {-330, width / 2});
      Exchange(pallet, next);
      Expect(along, nextLength / 2);
      Expect(further, nextLength / 2);
      Expect(across, nextWidth);
      Expect(between, nextWidth / 2);
    }
}

// Two parts may have one name, and lie in rows with as many.
TEST_F(RowOfStations, IsNoOtherRowWhosePartIsCalledAlike) {
  constexpr int count = 3;
  constexpr double start = 50, behind = 300;
  const Plate other;
  Plate::SetDiameter(other.left, 16);
  const auto build = [&](double pitch) {
    const QORIProduct_var rows = Build(plate, {{0, 0, 0}, {200, 0, 0}, {400, 0, 0}});
    for (int i = 0; i < count; ++i)
      QORProductBuilder::AddInstance(rows, other.document, {{}, {start + i * pitch, behind, 0}});
    return rows;
  };
  const QORIProduct_var rows = PutIntoAssembly(build(200));
  view = sheet.Show(rows->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200),
                                otherPitch =
                                    Create(DrwDimDistance, {{{start, behind + 10}}, {{start + 200, behind + 10}}},
                                           {start + 100, behind + 80}),
                                between = Create(DrwDimDistance, {{{0, 10}}, {{start, behind + 10}}}, {20, 150});
  for (const double changed : {200, 250, 180, 200}) {
    SCOPED_TRACE(changed);
    Exchange(rows, build(changed));
    Expect(pitch, 200);
    Expect(otherPitch, changed);
    Expect(between, start);
  }
}

// The rollers and the posts of a conveyor come in their next versions, and are as many, with corners at opposite ends.
// It may get its other hand.
TEST_F(RowOfStations, IsNoOtherRowWithAsManyInTheirNextVersions) {
  constexpr int legLength = 5;
  const struct Kind {
    const char* name;
    double size, pitch, y, corner;
  } kinds[] = {{"Roller", 40, 200, 0, 0}, {"Post", 60, 150, 1000, 600}};
  const auto build = [&](double aside, bool isOtherHand) {
    const QORIProduct_var conveyor = Build(plate, {});
    for (const auto& [name, size, pitch, y, corner] : kinds) {
      QORDocument* const part = QORPartBuilder::CreatePart(name);
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {}, {0, 0, 1, size, 0, 1, size, size, 1, 0, size}, 20);
      const auto add = [&](double x, double along) {
        const double place = x + aside;
        QORProductBuilder::AddInstance(conveyor, part, {{}, {isOtherHand ? -place - size : place, y + along, 0}});
      };
      for (int i = 0; i < legLength; ++i) add(i * pitch, 0);
      for (int i = 1; i < legLength; ++i) add(corner, i * pitch);
    }
    return conveyor;
  };
  for (const auto& [aside, isOtherHand] : {std::pair(35.0, false), {0.0, true}}) {
    SCOPED_TRACE(isOtherHand ? "other hand" : "moved aside");
    const QORIProduct_var conveyor = PutIntoAssembly(build(0, false)), next = build(aside, isOtherHand);
    view = sheet.Show(conveyor->GetFather(), Sheet::Top());
    std::vector<std::pair<QORIDrwDimDimension_var, double>> distances;
    for (const auto& [name, size, pitch, y, corner] : kinds)
      for (int i = 1; i < legLength; ++i) {
        const double way = i * pitch, middle = size / 2, x = corner + middle;
        distances.push_back({Create(DrwDimDistance, {{{0, y + middle}}, {{way, y + middle}}}, {way / 2, y - 50}), way});
        distances.push_back({Create(DrwDimDistance, {{{x, y}}, {{x, y + way}}}, {x + 50, y + way / 2}), way});
      }
    Exchange(conveyor, next);
    for (const auto& [distance, way] : distances) Expect(distance, way);
  }
}

// The new one lies beyond all others, where the corner of the whole is now, and has the number of the one that has
// moved.
TEST_F(RowOfStations, DoesNotTakeANewOneForOneThatHasMovedALittle) {
  const QORIProduct_var row = PutIntoAssembly(Build(plate, {{0, 0, 0}, {200, 0, 0}, {0, 200, 0}, {200, 200, 0}})),
                        next = Build(plate, {{-250, -400, 0}, {0, 200, 0}, {200, 200, 0}, {200, 0, 0}, {4, 0, 0}});
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200);
  Exchange(row, next);
  QORUpdateContainer(sheet.GetContainer());
  if (!IsMarked(pitch)) Expect(pitch, 196);
}

// Equal stations have all moved, and the next row has them in another order. It is known where they stood before;
// otherwise nobody knows which is which.
TEST_F(RowOfStations, IsKnownByFormerPlacesOrMarkedAfterAnotherOrder) {
  using Places = std::vector<QORMathVector>;
  const Places first = {{0, 0, 0}, {200, 0, 0}, {500, 0, 0}}, moved = {{10, 7, 0}, {230, 8, 0}, {560, 9, 0}},
               further = {{20, 17, 0}, {250, 18, 0}, {620, 19, 0}},
               inOtherOrder = {{500, 0, 0}, {0, 0, 0}, {200, 0, 0}},
               partlyThere = {{500, 0, 0}, {3, 4, 0}, {200, 0, 0}},
               movedInOtherOrder = {{230, 8, 0}, {10, 7, 0}, {560, 9, 0}},
               movedOnByOne = {{200, 0, 0}, {500, 0, 0}, {800, 0, 0}};
  struct Revision {
    Places places;
    std::optional<double> pitch;  // none: marked
  };
  const std::vector<Revision> series[] = {
      {{moved, 220}, {inOtherOrder, 200}}, {{moved, 220}, {further, 230}, {inOtherOrder, 200}},
      {{inOtherOrder, 200}, {moved, 220}}, {{moved, 220}, {partlyThere, {}}},
      {{movedInOtherOrder, 220}},          {{movedOnByOne, {}}}};
  for (const std::vector<Revision>& revisions : series) {
    SCOPED_TRACE(&revisions - series);
    const QORIProduct_var before = Build(plate, first), row = PutIntoAssembly(before);
    view = sheet.Show(row->GetFather(), Sheet::Top());
    const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200);
    for (const auto& [places, expected] : revisions) {
      Exchange(row, Build(plate, places));
      QORUpdateContainer(sheet.GetContainer());
      if (expected)
        Expect(pitch, *expected);
      else
        EXPECT_TRUE(IsMarked(pitch)) << pitch->GetValue()->GetValue();
    }
    Exchange(row, before);
    Expect(pitch, 200);
  }
}

// The machine has got the station that was added after all others, and its next revision has them in their order.
TEST_F(RowOfStations, TellsWhoIsWhoInTheNextMachine) {
  const QORIProduct_var row = PutIntoAssembly(Build(plate, {{0, 0, 0}, {200, 0, 0}, {400, 0, 0}})),
                        more = Build(plate, {{0, 0, 0}, {600, 0, 0}, {200, 0, 0}, {400, 0, 0}}),
                        next = PutIntoAssembly(Build(plate, {{0, 7, 0}, {600, 7, 0}, {200, 7, 0}, {400, 7, 0}}));
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200);
  Exchange(row, more);
  Expect(pitch, 200);
  EXPECT_EQ(LeadTo(next), S_OK);
  Expect(pitch, 200);
}

TEST_F(RowOfStations, IsKnownWhereOneGetsAnotherPartAndAnotherName) {
  const WidePlate wide;
  const auto build = [this](const Plate& last, const char* name) {
    const QORIProduct_var row = Build(plate, {{0, 0, 0}, {200, 0, 0}}),
                          station = QORProductBuilder::AddInstance(row, last.document, {{}, {500, 0, 0}});
    QORFeature::Of(station)->SetName(name);
    return row;
  };
  const QORIProduct_var row = PutIntoAssembly(build(plate, "Drill")), next = build(wide, "Press");
  ExpectWideOne(row, next, 200, 500);
}

TEST_F(RowOfStations, IsKnownWhereOneGetsAnotherPartAndAnotherOneIsLeftOut) {
  const WidePlate wide;
  const QORIProduct_var row = PutIntoAssembly(Build(plate, {{0, 0, 0}, {200, 0, 0}, {400, 0, 0}, {600, 0, 0}})),
                        next = Build(plate, {{0, 0, 0}, {400, 0, 0}});
  QORProductBuilder::AddInstance(next, wide.document, {{}, {600, 0, 0}});
  ExpectWideOne(row, next, 400, 600);
}

// Its former part also stands at new places there: in others that have moved with it, or were added.
TEST_F(RowOfStations, IsKnownWhereOneGetsAnotherPartAndOthersAreAtNewPlaces) {
  const WidePlate wide;
  const struct {
    const char* what;
    double start;
    int count;
  } rows[] = {{"all have moved", 30, 3}, {"one more", 0, 4}, {"two more", 0, 5}};
  for (const auto& [what, start, count] : rows) {
    SCOPED_TRACE(what);
    const QORIProduct_var row = PutIntoAssembly(Build(plate, {{0, 0, 0}, {200, 0, 0}, {400, 0, 0}})),
                          next = Build(plate, {{start, start, 0}});
    for (int i = 1; i < count; ++i)
      QORProductBuilder::AddInstance(next, (i == 1 ? wide : plate).document, {{}, {start + 200.0 * i, start, 0}});
    ExpectWideOne(row, next, 0, 200);
  }
}

// The next version of the whole row has it again, whatever has become of another station there.
TEST_F(RowOfStations, IsKnownAgainInItsNextVersion) {
  using Places = std::vector<QORMathVector>;
  const Plate nextVersion;
  for (const std::size_t count : {8, 20}) {
    Places all;
    for (std::size_t i = 0; i < count; ++i) all.emplace_back(i * 200.0, 0, 0);
    Places withoutSecond = all, withoutLast = all, withOneAside = all;
    withoutSecond.erase(withoutSecond.begin() + 1);
    withoutLast.pop_back();
    withOneAside[3].y = 300;
    for (const Places& places : {withoutLast, withOneAside}) {
      SCOPED_TRACE(testing::Message() << places.size() << " of " << count);
      const QORIProduct_var row = PutIntoAssembly(Build(plate, all)), former = Build(plate, withoutSecond),
                            next = Build(nextVersion, places);
      view = sheet.Show(row->GetFather(), Sheet::Top());
      const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200);
      Exchange(row, former);
      QORUpdateContainer(sheet.GetContainer());
      EXPECT_TRUE(IsMarked(pitch)) << pitch->GetValue()->GetValue();
      Exchange(row, next);
      Expect(pitch, 200);
    }
  }
}

// Of a large assembly that changes nowhere else, too: there, what moves could as well be gone, and another one be new.
TEST_F(RowOfStations, KnowsAllStairsAtTheirNextPlaces) {
  const Plate stairs;
  stairs.document->SaveAs("Stairs");
  constexpr double apart = 250;
  for (const int flights : {1, 2})
    for (const int count : {2, 40, 160}) {
      const auto build = [&](const QORMathVector& place) {
        std::vector<QORMathVector> places;
        for (int i = 0; i < count; ++i) places.emplace_back(i / 2 * 200.0, i % 2 * 100.0, 0);
        const QORIProduct_var all = Build(plate, places);
        for (int i = 0; i < flights; ++i)
          QORProductBuilder::AddInstance(all, stairs.document, {{}, place + QORMathVector(i * apart, 0, 0)});
        return all;
      };
      const QORIProduct_var scaffold = PutIntoAssembly(build({50, 300, 0}));
      view = sheet.Show(scaffold->GetFather(), Sheet::Top());
      std::vector<QORIDrwDimDimension_var> beside, along;
      for (int i = 0; i < flights; ++i) {
        beside.push_back(Create(DrwDimDistance, {{{10, 0}}, {{60 + i * apart, 300}}}, {-30, 100}));
        along.push_back(Create(DrwDimDistance, {{{0, 10}}, {{50 + i * apart, 310}}}, {30, -50}));
      }
      for (const QORMathVector& place : {QORMathVector(50, -150, 0), QORMathVector(150, -150, 0), {50, 300, 0}}) {
        SCOPED_TRACE(testing::Message() << count << " others, and " << flights << " stairs from " << place.x << ", "
                                        << place.y);
        Exchange(scaffold, build(place));
        for (int i = 0; i < flights; ++i) {
          Expect(beside[i], std::abs(place.y));
          Expect(along[i], place.x + i * apart);
        }
      }
    }
}

// Rows on arcs about one point: at another pitch each one has turned by its own angle, but by chance some have gone as
// if they had turned together.
TEST_F(RowOfStations, KnowsAllOnArcsAtAnotherPitch) {
  constexpr int rows = 5, count = 9;
  constexpr auto getRadius = [](int row) { return 2400 + 180.0 * row; };
  const auto getPosition = [&](int row, int i, double pitch) {
    return TurnAboutZ((i - count / 2) * pitch / getRadius(row)) * QORMathTransformation({}, {0, getRadius(row), 0});
  };
  const auto build = [&](double pitch) {
    const QORIProduct_var hall = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Hall"));
    for (int row = 0; row < rows; ++row)
      for (int i = 0; i < count; ++i) QORProductBuilder::AddInstance(hall, plate.document, getPosition(row, i, pitch));
    return hall;
  };
  constexpr double former = 100;
  const QORIProduct_var hall = PutIntoAssembly(build(former));
  view = sheet.Show(hall->GetFather(), Sheet::Top());
  const auto pick = [&](int row, int i) {
    const QORMathPoint place = getPosition(row, i, former) * QORMathPoint(10, 0, 0);
    return Pick{{place.x, place.y}};
  };
  std::vector<std::pair<int, QORIDrwDimDimension_var>> angles;
  for (int row = 0; row < rows; ++row)
    for (int i = 1; i < count; ++i)
      angles.emplace_back(row, Create(DrwDimAngle, {pick(row, i), pick(row, i - 1)}, {0, getRadius(row) - 500}));
  for (const double pitch : {101.0, 102.0, 110.0, 96.0, former}) {
    SCOPED_TRACE(pitch);
    Exchange(hall, build(pitch));
    for (const auto& [row, angle] : angles) Expect(angle, QORPI - pitch / getRadius(row));
  }
}

// Three rows or more: then their ends stand in a row, too.
TEST_F(RowOfStations, StaysWhereItIsWhenOneMoreComesBeforeItsEnd) {
  constexpr double pitch = 200, depth = 300;
  const Plate end;
  end.document->SaveAs("End");
  for (const int rows : {2, 3, 5}) {
    SCOPED_TRACE(rows);
    const auto build = [&](int count) {
      const QORIProduct_var all = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Rows"));
      for (int row = 0; row < rows; ++row)
        for (int i = 0; i <= count; ++i)
          QORProductBuilder::AddInstance(all, (i < count ? plate : end).document, {{}, {i * pitch, row * depth, 0}});
      return all;
    };
    const QORIProduct_var former = build(4), next = build(5), hall = PutIntoAssembly(former);
    view = sheet.Show(hall->GetFather(), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> pitches;
    for (int row = 0; row < rows; ++row)
      for (int i = 1; i < 4; ++i)
        pitches.push_back(Create(DrwDimDistance,
                                 {{{(i - 1) * pitch, row * depth + 10}}, {{i * pitch, row * depth + 10}}},
                                 {i * pitch, row * depth + 80}));
    const QORIDrwDimDimension_var length =
        Create(DrwDimDistance, {{{0, 10}}, {{4 * pitch, 10}}}, {4 * pitch, -50});  // up to the end
    for (const auto& [revision, count] : {std::pair(next, 5), {former, 4}}) {
      Exchange(hall, revision);
      for (const QORIDrwDimDimension_var& each : pitches) Expect(each, pitch);
      Expect(length, count * pitch);
    }
  }
}

// The racks of a hall, or those of one row, have gone on by a tile that is as wide as they are: each stands where the
// next one stood. Some face the others, something new may have been put in before them, and they may be new ones of the
// next version.
TEST_F(RowOfStations, IsKnownWhenAllMoveOnByTheirPitch) {
  constexpr double pitch = 100, wall = -500;
  const Plate cabinet, nextVersion;
  cabinet.document->SaveAs("Cabinet");
  const QORMathTransformation faceToFace({{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, {100, -200, 0});
  for (const int count : {2, 3, 6}) {
    const auto build = [&](const Plate& rack, double way, double wayOfOthers, bool hasMore = false) {
      const QORIProduct_var hall = Build(cabinet, {{wall, 0, 0}});
      if (hasMore) QORProductBuilder::AddInstance(hall, cabinet.document, {{}, {wall, 300, 0}});
      for (int i = 0; i < count; ++i) {
        QORProductBuilder::AddInstance(hall, rack.document, {{}, {i * pitch + way, 0, 0}});
        QORProductBuilder::AddInstance(hall, rack.document,
                                       QORMathTransformation({}, {i * pitch + wayOfOthers, 0, 0}) * faceToFace);
      }
      return hall;
    };
    const QORIProduct_var hall = PutIntoAssembly(build(plate, 0, 0));
    view = sheet.Show(hall->GetFather(), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> row, others;
    for (int i = 0; i < count; ++i) {
      row.push_back(MeasurePitch(wall, i * pitch));
      others.push_back(Create(DrwDimDistance, {{{wall, 10}}, {{i * pitch, -210}}}, {0, -300}));
    }
    const struct {
      const Plate& rack;
      double way, wayOfOthers;
      bool hasMore = false;
    } revisions[] = {{plate, pitch, pitch}, {plate, 0, 0},           {plate, pitch, 0, true},
                     {plate, 0, 0},         {nextVersion, pitch, 0}, {plate, -pitch, pitch}};
    for (const auto& [rack, way, wayOfOthers, hasMore] : revisions) {
      SCOPED_TRACE(testing::Message() << count << " racks by " << way << ", others by " << wayOfOthers);
      Exchange(hall, build(rack, way, wayOfOthers, hasMore));
      for (int i = 0; i < count; ++i) {
        Expect(row[i], i * pitch + way - wall);
        Expect(others[i], i * pitch + wayOfOthers - wall);
      }
    }
  }
}

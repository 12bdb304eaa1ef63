// A cabinet in a kitchen is exchanged for others of the same panels. Nobody has named them, and there are several of
// each kind: all dimensions of the kitchen are right then, or marked. The same for a row of equal stations in a
// machine.
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <optional>

#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "tests/creation/unnamed.h"

namespace {

enum Kind { Side, Shelf, Door };
struct Panel {
  Kind kind;
  double x, z;
};

class UnnamedComponents : public PartDimension {
 protected:
  QORIProduct_var Build(const std::vector<Panel>& panels) const {
    const QORIProduct_var cabinet = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Cabinet"));
    for (const auto& [kind, x, z] : panels) QORProductBuilder::AddInstance(cabinet, documents_[kind], {{}, {x, 0, z}});
    return cabinet;
  }
  // Answers its place there, which others can take.
  QORIProduct_var ShowInKitchen(const QORIProduct_var& cabinet) {
    const QORIProduct_var kitchen = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Kitchen"));
    const QORIProduct_var place =
        QORProductBuilder::AddInstance(kitchen, QORILinkableObject_var(cabinet)->GetDocument());
    view = sheet.Show(kitchen, Sheet::Front());
    return place;
  }

 private:
  static QORDocument* Make(const char* name, double width, double height) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), Sheet::Front(),
                           {0, 0, 1, width, 0, 1, width, height, 1, 0, height}, 19);
    return document;
  }

  QORDocument* const documents_[3] = {Make("Side", 19, 720), Make("Shelf", 562, 16), Make("Door", 297, 716)};
};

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
  static QORIProduct_var PutIntoMachine(const QORIProduct_var& row) {
    const QORIProduct_var machine = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Machine"));
    return QORProductBuilder::AddInstance(machine, QORILinkableObject_var(row)->GetDocument());
  }
  // From the left side of one station to that of the other.
  QORIDrwDimDimension_var MeasurePitch(double from, double to) const {
    return Create(DrwDimDistance, {{{from, 10}}, {{to, 10}}}, {from + 50, 80});
  }
  // The row becomes the next one, where the second of these stations is a wide plate.
  void ExpectWideOne(const QORIProduct_var& row, const QORIProduct_var& next, double from, double to) {
    view = sheet.Show(row->GetFather(), Sheet::Top());
    const QORIDrwDimDimension_var toIt = MeasurePitch(from, to), width = MeasurePitch(to, to + 100);
    QORFields(row).SetObject("Reference", next);
    Expect(toIt, to - from);
    Expect(width, 150);
  }
};

}  // namespace

TEST_F(UnnamedComponents, AreKnownInEachCabinet) {
  constexpr Panel left{Side, 0, 0}, right{Side, 581, 0}, low{Shelf, 19, 200}, middle{Shelf, 19, 350},
      high{Shelf, 19, 500}, door{Door, 2, 2}, other{Door, 301, 2};
  const QORIProduct_var first = Build({left, right, low, middle, high, door, other}), cabinet = ShowInKitchen(first);
  const auto measureUpTo = [&](const Panel& shelf) {
    return Create(DrwDimDistance, {{{10, 0}}, {{100, shelf.z}}}, {-30, 100});
  };
  const QORIDrwDimDimension_var doors = Create(DrwDimDistance, {{{2, 100}}, {{598, 100}}}, {300, -30}),
                                toLow = measureUpTo(low), toMiddle = measureUpTo(middle), toHigh = measureUpTo(high);
  const struct {
    const char* what;
    QORIProduct_var shown;
    bool hasLow, hasMiddle, hasHigh;
  } cabinets[] = {
      {"without the high shelf", Build({left, right, low, middle, door, other}), true, true, false},
      {"without the low one", Build({left, right, middle, high, door, other}), false, true, true},
      {"without the middle one", Build({left, right, low, high, door, other}), true, false, true},
      {"in another order", Build({other, high, right, low, middle, door, left}), true, true, true},
      {"with a shelf more", Build({left, right, {Shelf, 19, 100}, low, middle, high, door, other}), true, true, true},
      {"the first one", first, true, true, true},
  };
  for (const auto& [what, shown, hasLow, hasMiddle, hasHigh] : cabinets) {
    SCOPED_TRACE(what);
    QORFields(cabinet).SetObject("Reference", shown);
    Expect(doors, 596);
    const struct {
      QORIDrwDimDimension_var dimension;
      bool isThere;
      double height;
    } shelves[] = {{toLow, hasLow, low.z}, {toMiddle, hasMiddle, middle.z}, {toHigh, hasHigh, high.z}};
    for (const auto& [dimension, isThere, height] : shelves)
      if (isThere)
        Expect(dimension, height);
      else
        EXPECT_TRUE(IsMarked(dimension)) << dimension->GetValue()->GetValue() << " to a shelf that is gone from "
                                         << height;
  }
}

// The next version of each station stands where the old one stood, whatever its file is called.
TEST_F(RowOfStations, IsKnownWhenAllAreExchangedInAnotherOrder) {
  constexpr double places[] = {0, 200, 500, 900};
  const QORMathVector first(0, 0, 0), second(200, 0, 0), third(500, 0, 0), fourth(900, 0, 0);
  const Plate next;
  for (const char* const file : {"Plate", "Plate B"}) {
    SCOPED_TRACE(file);
    next.document->SaveAs(file);
    const QORIProduct_var before = Build(plate, {first, second, third, fourth}),
                          after = Build(next, {third, first, fourth, second}), row = PutIntoMachine(before);
    view = sheet.Show(row->GetFather(), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> pitches;
    for (int i = 0; i < 3; ++i) pitches.push_back(MeasurePitch(places[i], places[i + 1]));
    for (const QORIProduct_var& shown : {before, after, before}) {
      QORFields(row).SetObject("Reference", shown);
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
    const QORIProduct_var row = PutIntoMachine(Build(plate, {first, second, third}));
    view = sheet.Show(row->GetFather(), Sheet::Top());
    const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200), next = MeasurePitch(200, 400);
    const QORIProduct_var moved = Build(plate, {aside, third, first});
    QORFields(row).SetObject("Reference", moved);
    Expect(pitch, aside.x);
    Expect(next, 400 - aside.x);
  }
}

TEST_F(RowOfStations, DoesNotTakeANewOneForOneThatWasLeftOut) {
  const QORMathVector first(0, 0, 0), second(200, 0, 0), third(400, 0, 0), added(150, -300, 0);
  const QORIProduct_var all = Build(plate, {first, second, third}), row = PutIntoMachine(all);
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200);
  for (const QORIProduct_var& shown : {Build(plate, {first, third}), Build(plate, {first, added, third})}) {
    QORFields(row).SetObject("Reference", shown);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_TRUE(IsMarked(pitch)) << pitch->GetValue()->GetValue();
  }
  QORFields(row).SetObject("Reference", all);
  Expect(pitch, 200);
}

// Nobody updates the drawing between the two steps of that, or it is a single one.
TEST_F(RowOfStations, IsThereAgainWhenTheNextOneIsUndoneWithAllThatItHas) {
  const QORIProduct_var row = PutIntoMachine(Build(plate, {{0, 0, 0}, {200, 0, 0}, {400, 0, 0}}));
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
    QORFields(row).SetObject("Reference", next);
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
  const QORIProduct_var row = PutIntoMachine(build(4, 0));
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var toThird = MeasurePitch(0, 400), toLast = MeasurePitch(0, 600);
  for (const double from : {0, 100, 200}) {
    SCOPED_TRACE(from);
    const QORIProduct_var next = build(3, from);
    QORFields(row).SetObject("Reference", next);
    Expect(toThird, 400);
    EXPECT_TRUE(IsMarked(toLast)) << toLast->GetValue()->GetValue();
  }
}

// All have moved a little, and one of them was left out: so those behind it have other numbers, as have all where the
// row was put together in another order.
TEST_F(RowOfStations, IsKnownByNearbyPlacesWhereOneIsGone) {
  const QORMathVector first(30, 0, 0), third(430, 0, 0), fourth(655, 0, 0), fifth(900, 0, 0);
  const QORIProduct_var all = Build(plate, {{0, 0, 0}, {200, 0, 0}, {400, 0, 0}, {620, 0, 0}, {860, 0, 0}}),
                        row = PutIntoMachine(all);
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var toFirst = MeasurePitch(0, 400), toThird = MeasurePitch(400, 620),
                                toLast = MeasurePitch(620, 860);
  for (const std::vector<QORMathVector>& fewer :
       {std::vector{first, third, fourth, fifth}, {fourth, first, fifth, third}}) {
    SCOPED_TRACE(fewer[0].x);
    const QORIProduct_var next = Build(plate, fewer);
    QORFields(row).SetObject("Reference", next);
    Expect(toFirst, 400);
    Expect(toThird, 225);
    Expect(toLast, 245);
    QORFields(row).SetObject("Reference", all);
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
  const QORIProduct_var row = PutIntoMachine(build(8, 160)), next = build(10, 130);
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var toFifth = MeasurePitch(0, 640);
  QORFields(row).SetObject("Reference", next);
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
          const QORIProduct_var conveyor = PutIntoMachine(build(plate, 200, lanes, apart)),
                                next = build(*roller, pitch, lanes, apartThere);
          view = sheet.Show(conveyor->GetFather(), Sheet::Top());
          std::vector<QORIDrwDimDimension_var> pitches;
          for (int lane = 0; lane < lanes; ++lane)
            for (int i = 1; i < count; ++i) {
              const double y = lane * apart + 10;
              pitches.push_back(
                  Create(DrwDimDistance, {{{(i - 1) * 200.0, y}}, {{i * 200.0, y}}}, {i * 200.0, y + 70}));
            }
          QORFields(conveyor).SetObject("Reference", next);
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
      const QORIProduct_var rack = PutIntoMachine(Build(plate, places));
      view = sheet.Show(rack->GetFather(), Sheet::Top());
      std::vector<std::array<QORIDrwDimDimension_var, 2>> distances;
      for (const auto& [x, y, z] : places)
        distances.push_back({Create(DrwDimDistance, {{{0, 5}}, {{x + 100, y + 5}}}, {50, -80}),
                             Create(DrwDimDistance, {{{5, 0}}, {{x + 5, y + 60}}}, {-80, 50})});
      std::vector<QORMathVector> inOrder = nextPlaces;
      if (isReversed) std::ranges::reverse(inOrder);
      const QORIProduct_var next = Build(plate, inOrder);
      QORFields(rack).SetObject("Reference", next);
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
      const QORIProduct_var pallet = PutIntoMachine(build(parts[0], length, width, false)),
                            next = build(of, nextLength, nextWidth, true);
      view = sheet.Show(pallet->GetFather(), Sheet::Top());
      const QORIDrwDimDimension_var along = MeasurePitch(0, length / 2), further = MeasurePitch(length / 2, length),
                                    across = Create(DrwDimDistance, {{{10, 0}}, {{10, width}}}, {-30, 100}),
                                    between = Create(DrwDimDistance, {{{-290, width / 4}}, {{-290, 3 * width / 4}}},
                                                     {-330, width / 2});
      QORFields(pallet).SetObject("Reference", next);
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
  const QORIProduct_var rows = PutIntoMachine(build(200));
  view = sheet.Show(rows->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200),
                                otherPitch =
                                    Create(DrwDimDistance, {{{start, behind + 10}}, {{start + 200, behind + 10}}},
                                           {start + 100, behind + 80}),
                                between = Create(DrwDimDistance, {{{0, 10}}, {{start, behind + 10}}}, {20, 150});
  for (const double changed : {200, 250, 180, 200}) {
    SCOPED_TRACE(changed);
    const QORIProduct_var next = build(changed);
    QORFields(rows).SetObject("Reference", next);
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
    const QORIProduct_var conveyor = PutIntoMachine(build(0, false)), next = build(aside, isOtherHand);
    view = sheet.Show(conveyor->GetFather(), Sheet::Top());
    std::vector<std::pair<QORIDrwDimDimension_var, double>> distances;
    for (const auto& [name, size, pitch, y, corner] : kinds)
      for (int i = 1; i < legLength; ++i) {
        const double way = i * pitch, middle = size / 2, x = corner + middle;
        distances.push_back({Create(DrwDimDistance, {{{0, y + middle}}, {{way, y + middle}}}, {way / 2, y - 50}), way});
        distances.push_back({Create(DrwDimDistance, {{{x, y}}, {{x, y + way}}}, {x + 50, y + way / 2}), way});
      }
    QORFields(conveyor).SetObject("Reference", next);
    for (const auto& [distance, way] : distances) Expect(distance, way);
  }
}

// The new one lies beyond all others, where the corner of the whole is now, and has the number of the one that has
// moved.
TEST_F(RowOfStations, DoesNotTakeANewOneForOneThatHasMovedALittle) {
  const QORIProduct_var row = PutIntoMachine(Build(plate, {{0, 0, 0}, {200, 0, 0}, {0, 200, 0}, {200, 200, 0}})),
                        next = Build(plate, {{-250, -400, 0}, {0, 200, 0}, {200, 200, 0}, {200, 0, 0}, {4, 0, 0}});
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200);
  QORFields(row).SetObject("Reference", next);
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
    const QORIProduct_var before = Build(plate, first), row = PutIntoMachine(before);
    view = sheet.Show(row->GetFather(), Sheet::Top());
    const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200);
    for (const auto& [places, expected] : revisions) {
      const QORIProduct_var next = Build(plate, places);
      QORFields(row).SetObject("Reference", next);
      QORUpdateContainer(sheet.GetContainer());
      if (expected)
        Expect(pitch, *expected);
      else
        EXPECT_TRUE(IsMarked(pitch)) << pitch->GetValue()->GetValue();
    }
    QORFields(row).SetObject("Reference", before);
    Expect(pitch, 200);
  }
}

// The machine has got the station that was added after all others, and its next revision has them in their order.
TEST_F(RowOfStations, TellsWhoIsWhoInTheNextMachine) {
  const QORIProduct_var row = PutIntoMachine(Build(plate, {{0, 0, 0}, {200, 0, 0}, {400, 0, 0}})),
                        more = Build(plate, {{0, 0, 0}, {600, 0, 0}, {200, 0, 0}, {400, 0, 0}}),
                        next = PutIntoMachine(Build(plate, {{0, 7, 0}, {600, 7, 0}, {200, 7, 0}, {400, 7, 0}}));
  view = sheet.Show(row->GetFather(), Sheet::Top());
  const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200);
  QORFields(row).SetObject("Reference", more);
  Expect(pitch, 200);
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(next)->GetDocument()->GetDocId()),
            S_OK);
  Expect(pitch, 200);
}

// The panel of a railing stands on two equal brackets beside its post, one above the other. Somebody put the left-hand
// form together in another order, perhaps of mirrored parts.
TEST_F(PartDimension, StaysAtItsComponentWhereAllHaveMovedAlongOneAxis) {
  struct Piece {
    int part;
    QORMathVector place;
  };
  const auto make = [](const char* name, double width, double height) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), Sheet::Front(),
                           {0, 0, 1, width, 0, 1, width, height, 1, 0, 0.8 * height}, 20);
    return document;
  };
  QORDocument* const rightParts[] = {make("Post", 30, 90), make("Bracket", 60, 20)};
  QORDocument* const leftParts[] = {make("Post, left", -30, 90), make("Bracket, left", -60, 20)};
  const auto build = [](QORDocument* const* parts, const std::vector<Piece>& pieces) {
    const QORIProduct_var unit = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Unit"));
    for (const auto& [part, place] : pieces) QORProductBuilder::AddInstance(unit, parts[part], {{}, place});
    return unit;
  };
  const QORIProduct_var first =
      build(rightParts, {{0, {10, 0, 0}}, {1, {50, 0, 200}}, {1, {50, 0, 600}}, {0, {150, 0, 900}}});
  const struct {
    const char* what;
    QORIProduct_var unit;
    double toLower, toUpper;
    bool mayBeMarked = false;  // nothing tells them apart
  } revisions[] = {
      {"left-hand", build(leftParts, {{0, {-10, 0, 0}}, {1, {-50, 0, 600}}, {1, {-50, 0, 200}}, {0, {-150, 0, 900}}}),
       200, 600},
      {"left-hand, begun with a bracket",
       build(leftParts, {{1, {-50, 0, 600}}, {0, {-150, 0, 900}}, {0, {-10, 0, 0}}, {1, {-50, 0, 200}}}), 200, 600},
      {"left-hand and higher, begun with a bracket",
       build(leftParts, {{1, {-50, 0, 620}}, {0, {-150, 0, 930}}, {1, {-50, 0, 210}}, {0, {-10, 0, 5}}}), 205, 615,
       true},
      {"the same parts",
       build(rightParts, {{0, {-10, 0, 0}}, {1, {-50, 0, 600}}, {1, {-50, 0, 200}}, {0, {-150, 0, 900}}}), 200, 600},
  };
  for (const auto& [what, revision, toLower, toUpper, mayBeMarked] : revisions) {
    SCOPED_TRACE(what);
    const QORIProduct_var flight = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Flight")),
                          unit = QORProductBuilder::AddInstance(flight, QORILinkableObject_var(first)->GetDocument());
    view = sheet.Show(flight, Sheet::Front());
    const std::pair<QORIDrwDimDimension_var, double> heights[] = {
        {Create(DrwDimDistance, {{{20, 0}}, {{80, 200}}}, {120, 100}), toLower},
        {Create(DrwDimDistance, {{{20, 0}}, {{80, 600}}}, {140, 100}), toUpper}};
    QORFields(unit).SetObject("Reference", revision);
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [height, value] : heights) {
      const double shown = height->GetValue()->GetValue();
      const bool isMarked = IsMarked(height);
      EXPECT_TRUE(isMarked ? mayBeMarked : std::abs(shown - value) < 1e-6) << shown;
    }
    QORFields(unit).SetObject("Reference", first);
    Expect(heights[0].first, 200);
    Expect(heights[1].first, 600);
  }
}

// In the left hand of a wheelchair's side frame, the front tube stands on the other side of the back one. It has the
// same tubes, or others that were cut for it, and these are as round as before. The drawing shows the frame, or a chair
// that gets it.
TEST_F(PartDimension, KeepsTheGapBetweenTubesInTheOtherHandOfTheirFrame) {
  constexpr double back = 25, front = 19;
  const auto cut = [](const char* name, double diameter) {
    QORDocument* const tube = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(tube), {}, {5, 0, 0, diameter / 2}, 400);
    return tube;
  };
  using Tubes = std::array<QORDocument*, 2>;
  const auto cutBoth = [&] { return Tubes{cut("Back", back), cut("Front", front)}; };
  const auto build = [](const Tubes& tubes, double depth) {
    const QORIProduct_var frame = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Frame"));
    QORProductBuilder::AddInstance(frame, tubes[0]);
    QORProductBuilder::AddInstance(frame, tubes[1], {{}, {depth, 0, 0}});
    return frame;
  };
  const Pick outside{{-back / 2, 300}}, inside{{back / 2, 300}}, axis{{back / 2, 300}, AnnPickAxis},
      frontInside{{360 - front / 2, 300}}, frontOutside{{360 + front / 2, 300}};
  for (const auto& [areTheSame, isInChair] : {std::pair(true, false), {false, false}, {true, true}}) {
    const Tubes tubes = cutBoth();
    const QORIProduct_var frame = build(tubes, 360),
                          chair = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Chair")),
                          inChair = QORProductBuilder::AddInstance(chair, QORILinkableObject_var(frame)->GetDocument());
    view = sheet.Show(isInChair ? chair : frame, Sheet::Front());
    const struct {
      const char* what;
      QORIDrwDimDimension_var dimension;
      double more;  // than from axis to axis
    } distances[] = {{"gap", Create(DrwDimDistance, {inside, frontInside}, {100, 250}), -(back + front) / 2},
                     {"overall", Create(DrwDimDistance, {outside, frontOutside}, {100, 450}), (back + front) / 2},
                     {"up to the near side", Create(DrwDimDistance, {axis, frontInside}, {100, 200}), -front / 2},
                     {"up to the far side", Create(DrwDimDistance, {axis, frontOutside}, {100, 150}), front / 2}};
    for (const double depth : {-360, -400, 380, -360, 360}) {
      const QORIProduct_var next = build(areTheSame ? tubes : cutBoth(), depth);
      if (isInChair)
        QORFields(inChair).SetObject("Reference", next);
      else
        QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(next)->GetDocument()->GetDocId());
      for (const auto& [what, dimension, more] : distances) {
        SCOPED_TRACE(testing::Message() << what << " at " << depth << (areTheSame ? ", of the same tubes" : "")
                                        << (isInChair ? ", in a chair" : ""));
        Expect(dimension, std::abs(depth) + more);
      }
    }
  }
}

// The railing of a stair stands over one of two equal strings. In the other hand it has gone as far as they are apart,
// but the strings are where they were, also where they were made anew.
TEST_F(PartDimension, KeepsTheWidthOfAStairWhoseRailingChangesSides) {
  const auto make = [](const char* name, const QORMathPoint2D& size) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    const auto& [x, y] = size;
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {0, 0, 1, x, 0, 1, x, y, 1, 0, y}, 20);
    return document;
  };
  struct Parts {
    QORDocument *string, *tread, *post, *baluster;
  };
  const auto build = [](const Parts& parts, double railing) {
    const QORIProduct_var stair = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Stair"));
    for (const double y : {0, 1040}) QORProductBuilder::AddInstance(stair, parts.string, {{}, {0, y, 0}});
    for (const double x : {200, 1200, 2200}) {
      QORProductBuilder::AddInstance(stair, parts.tread, {{}, {x, 40, x}});
      QORProductBuilder::AddInstance(stair, parts.baluster, {{}, {x + 500, railing, x}});
    }
    for (const double x : {-90, 3000}) QORProductBuilder::AddInstance(stair, parts.post, {{}, {x, railing, 0}});
    return stair;
  };
  const auto makeParts = [&] {
    return Parts{make("String", {3000, 40}), make("Tread", {300, 1000}), make("Post", {90, 90}),
                 make("Baluster", {30, 30})};
  };
  const Parts parts = makeParts();
  for (const Parts& others : {parts, makeParts()}) {
    view = sheet.Show(build(parts, 0), Sheet::Top());
    const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{1600, 40}}, {{1600, 1040}}}, {1400, 500});
    QORMoveLinksToDocument(sheet.GetContainer(),
                           QORILinkableObject_var(build(others, 1040))->GetDocument()->GetDocId());
    Expect(width, 1000);
  }
}

// A row of bays between sides, with two shelves in each. The next one has wider bays, and lacks a shelf: so those
// behind it have other numbers, but the sides are still in their order.
TEST_F(UnnamedComponents, AreKnownByTheirNumbersWhateverHasBecomeOfOtherParts) {
  constexpr int bays = 4;
  const auto build = [this](double bay, bool hasAllShelves) {
    std::vector<Panel> panels;
    for (int i = 0; i <= bays; ++i) panels.push_back({Side, i * bay, 0});
    for (int i = 0; i < bays; ++i) {
      panels.push_back({Shelf, i * bay + 19, 200});
      if (i != 1 || hasAllShelves) panels.push_back({Shelf, i * bay + 19, 500});
    }
    return Build(panels);
  };
  const QORIProduct_var row = build(581, true), next = build(610, false), shown = ShowInKitchen(row);
  std::vector<QORIDrwDimDimension_var> widths;
  for (int i = 0; i < bays; ++i)
    widths.push_back(Create(DrwDimDistance, {{{i * 581.0, 100}}, {{(i + 1) * 581.0, 100}}}, {i * 581.0 + 300, -50}));
  for (const QORIDrwDimDimension_var& width : widths) Expect(width, 581);
  QORFields(shown).SetObject("Reference", next);
  for (const QORIDrwDimDimension_var& width : widths) Expect(width, 610);
}

// Two that moved along one axis have changed places, too: a part that is still there isn't taken for the other one.
TEST_F(UnnamedComponents, AreKnownByTheirPartsWhereTheyHaveChangedPlaces) {
  const QORIProduct_var before = Build({{Side, 0, 0}, {Shelf, 100, 0}, {Shelf, 800, 0}}),
                        after = Build({{Side, 100, 50}, {Shelf, 0, 50}, {Shelf, 800, 50}}),
                        cabinet = ShowInKitchen(before);
  const QORIDrwDimDimension_var distance = Create(DrwDimDistance, {{{0, 100}}, {{800, 10}}}, {50, 900});
  Expect(distance, 800);
  QORFields(cabinet).SetObject("Reference", after);
  Expect(distance, 700);
}

// A door hangs where a side stood, and all others are elsewhere, too.
TEST_F(UnnamedComponents, DoNotTakeAnotherPartInTheirPlaceForOneThatIsStillThere) {
  const QORIProduct_var before = Build(
                            {{Shelf, 0, 0}, {Side, 0, 100}, {Side, 200, 100}, {Door, 400, 100}, {Door, 800, 100}}),
                        after = Build(
                            {{Shelf, 0, 0}, {Side, 1500, 130}, {Side, 1700, 160}, {Door, 0, 100}, {Door, 900, 140}}),
                        cabinet = ShowInKitchen(before);
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 300}}, {{19, 300}}}, {10, 900});
  Expect(width, 19);
  QORFields(cabinet).SetObject("Reference", after);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(width) || width->GetValue()->GetValue() == 19) << width->GetValue()->GetValue();
}

// Of a cabinet, some are gone, all are elsewhere, or were put in in another order.
TEST_F(UnnamedComponents, AreKnownTogetherByTheFewestChanges) {
  const QORIProduct_var before = Build({{Side, 0, 0},
                                        {Side, 600, 0},
                                        {Shelf, 19, 100},
                                        {Shelf, 19, 200},
                                        {Shelf, 19, 350},
                                        {Shelf, 19, 500},
                                        {Door, 2, 2}});
  const struct {
    const char* what;
    QORIProduct_var shown;
    double width, low, middle, high;
  } revisions[] = {
      {"wider, without the lowest shelf, and with others higher",
       Build({{Side, 0, 0}, {Side, 700, 0}, {Shelf, 19, 200}, {Shelf, 19, 380}, {Shelf, 19, 530}, {Door, 2, 2}}), 700,
       200, 380, 530},
      {"begun with its door, and with all shelves higher",
       Build({{Side, 0, 0},
              {Door, 2, 2},
              {Side, 700, 0},
              {Shelf, 19, 110},
              {Shelf, 19, 210},
              {Shelf, 19, 380},
              {Shelf, 19, 530}}),
       700, 210, 380, 530}};
  for (const auto& [what, shown, width, low, middle, high] : revisions) {
    SCOPED_TRACE(what);
    const QORIProduct_var cabinet = ShowInKitchen(before);
    const std::pair<QORIDrwDimDimension_var, double> all[] = {
        {Create(DrwDimDistance, {{{0, 50}}, {{600, 50}}}, {300, -30}), width},
        {Create(DrwDimDistance, {{{10, 0}}, {{100, 200}}}, {-30, 100}), low},
        {Create(DrwDimDistance, {{{10, 0}}, {{100, 350}}}, {-30, 100}), middle},
        {Create(DrwDimDistance, {{{10, 0}}, {{100, 500}}}, {-30, 100}), high}};
    QORFields(cabinet).SetObject("Reference", shown);
    for (const auto& [dimension, value] : all) Expect(dimension, value);
  }
}

// The pins of a lock are taken from one stock, and stand in the order of its key. Those of another key have as many
// pins in the same chambers, some of which seem to have moved on together.
TEST_F(UnnamedComponents, StayInTheirChambersWhereOthersOfTheSameStockStandThere) {
  constexpr int shortest = 1, longest = 6, count = 5;
  constexpr double pitch = 4, width = 3;
  std::map<int, QORDocument*> stock;
  for (int length = shortest; length <= longest; ++length) {
    QORDocument* const pin = stock[length] = QORPartBuilder::CreatePart(("Pin " + std::to_string(length)).c_str());
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(pin), {},
                           {0, 0, 1, width, 0, 1, width, 1.0 * length, 1, 0, 1.0 * length}, width);
  }
  using Key = std::array<int, count>;
  const auto build = [&](const Key& key) {
    const QORIProduct_var lock = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Lock"));
    for (int i = 0; i < count; ++i) QORProductBuilder::AddInstance(lock, stock.at(key[i]), {{}, {i * pitch, 0, 0}});
    return lock;
  };
  constexpr Key first{3, 5, 2, 6, 4};
  for (const Key& key : {Key{5, 3, 6, 2, 4}, {2, 6, 4, 3, 5}, {1, 2, 3, 4, 5}, {3, 3, 5, 5, 2}, {3, 5, 2, 4, 6}}) {
    SCOPED_TRACE(testing::PrintToString(key));
    const QORIProduct_var door = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Door")),
                          lock =
                              QORProductBuilder::AddInstance(door, QORILinkableObject_var(build(first))->GetDocument());
    view = sheet.Show(door, Sheet::Top());
    std::vector<QORIDrwDimDimension_var> lengths, pitches;
    for (int i = 0; i < count; ++i) {
      const double x = i * pitch;
      lengths.push_back(Create(DrwDimDistance, {{{x + 1, 0}}, {{x + 1, 1.0 * first[i]}}}, {x + 1, 1}));
      if (i > 0) pitches.push_back(Create(DrwDimDistance, {{{x - pitch, 0.5}}, {{x, 0.5}}}, {x, -5}));
    }
    const QORIProduct_var next = build(key);
    QORFields(lock).SetObject("Reference", next);
    for (int i = 0; i < count; ++i) Expect(lengths[i], key[i]);
    for (const QORIDrwDimDimension_var& each : pitches) Expect(each, pitch);
  }
}

// A duct of equal pieces, of which one has a branch, ends at a wall. In the next revision the branch comes one piece
// later, and the duct may be higher as well.
TEST_F(UnnamedComponents, StayInADuctWhoseBranchComesLater) {
  constexpr Kind piece = Shelf, branch = Door;
  constexpr double length = 600;
  const auto build = [&](const std::array<Kind, 4>& kinds, double height) {
    std::vector<Panel> duct{{Side, -100, 0}};
    for (const Kind kind : kinds) duct.push_back({kind, length * static_cast<double>(duct.size() - 1), height});
    return Build(duct);
  };
  const QORIProduct_var before = build({piece, branch, piece, piece}, 0);
  for (const double height : {0, 50}) {
    SCOPED_TRACE(height);
    const QORIProduct_var duct = ShowInKitchen(before);
    const QORIDrwDimDimension_var fromWall = Create(DrwDimDistance, {{{-100, 300}}, {{0, 10}}}, {-50, -30}),
                                  toLast = Create(DrwDimDistance, {{{0, 10}}, {{3 * length, 10}}}, {300, -90}),
                                  toBranch = Create(DrwDimDistance, {{{0, 10}}, {{length, 10}}}, {300, -60});
    for (const QORIProduct_var& shown : {build({piece, piece, branch, piece}, height), before}) {
      QORFields(duct).SetObject("Reference", shown);
      Expect(fromWall, 100);
      Expect(toLast, 3 * length);
      Expect(toBranch, length);
    }
  }
}

// Ten frames between two walls, and twelve at another pitch in the next size. As it happens, the fifth place is as far
// from the far wall as the seventh one there.
TEST_F(UnnamedComponents, AreNotTakenForOthersThatAreAsFarFromTheEndOfTheirRow) {
  constexpr Kind wall = Door, frame = Side;
  const auto build = [this](double width, int count, double start, double pitch) {
    std::vector<Panel> panels{{wall, -297, 0}, {wall, width, 0}};
    for (int i = 0; i < count; ++i) panels.push_back({frame, start + i * pitch, 0});
    return Build(panels);
  };
  const QORIProduct_var next = build(487, 12, 42, 37.5), box = ShowInKitchen(build(400, 10, 40, 35));
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 100}}, {{400, 100}}}, {200, -50}),
                                toFifth = Create(DrwDimDistance, {{{0, 100}}, {{180, 100}}}, {100, -90});
  QORFields(box).SetObject("Reference", next);
  Expect(width, 487);
  EXPECT_TRUE(IsMarked(toFifth) || toFifth->GetValue()->GetValue() == 192) << toFifth->GetValue()->GetValue();
}

// In a beehive, a second brood box takes the place of the queen excluder, which lies on top of it then, below fewer
// boxes for honey.
TEST_F(UnnamedComponents, GoWithTheirPartWhereAnotherOneIsPutInTheirPlace) {
  constexpr int floor = 50, brood = 244, excluder = 10, honey = 146, roof = 80;
  std::map<int, QORDocument*> parts;
  for (const int height : {floor, brood, excluder, honey, roof}) {
    parts[height] = QORPartBuilder::CreatePart(("Box " + std::to_string(height)).c_str());
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(parts[height]), {}, {0, 0, 1, 400, 0, 1, 400, 500, 1, 0, 500},
                           height);
  }
  const auto stack = [&parts](const std::vector<int>& heights) {
    const QORIProduct_var hive = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Hive"));
    double bottom = 0;
    for (const int height : heights) {
      QORProductBuilder::AddInstance(hive, parts.at(height), {{}, {0, 0, bottom}});
      bottom += height;
    }
    return hive;
  };
  const struct {
    const char* what;
    std::vector<int> before, after;
  } hives[] = {
      {"a second brood box",
       {floor, brood, excluder, honey, honey, honey, honey, roof},
       {floor, brood, brood, excluder, honey, honey, roof}},
      {"changed places", {excluder, brood, roof}, {brood, excluder, roof}},
  };
  for (const auto& [what, before, after] : hives) {
    SCOPED_TRACE(what);
    const QORIProduct_var first = stack(before);
    view = sheet.Show(first, Sheet::Front());
    const double bottom = std::accumulate(before.begin(), std::ranges::find(before, excluder), 0.0);
    const QORIDrwDimDimension_var thickness = Create(DrwDimLength, {{{0, bottom + excluder / 2.0}}}, {-50, bottom});
    for (const QORIProduct_var& shown : {stack(after), first}) {
      QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(shown)->GetDocument()->GetDocId());
      Expect(thickness, excluder);
    }
    QORDeleteFeature(view);
  }
}

TEST_F(RowOfStations, IsKnownWhereOneGetsAnotherPartAndAnotherName) {
  const WidePlate wide;
  const auto build = [this](const Plate& last, const char* name) {
    const QORIProduct_var row = Build(plate, {{0, 0, 0}, {200, 0, 0}}),
                          station = QORProductBuilder::AddInstance(row, last.document, {{}, {500, 0, 0}});
    QORFeature::Of(station)->SetName(name);
    return row;
  };
  const QORIProduct_var row = PutIntoMachine(build(plate, "Drill")), next = build(wide, "Press");
  ExpectWideOne(row, next, 200, 500);
}

TEST_F(RowOfStations, IsKnownWhereOneGetsAnotherPartAndAnotherOneIsLeftOut) {
  const WidePlate wide;
  const QORIProduct_var row = PutIntoMachine(Build(plate, {{0, 0, 0}, {200, 0, 0}, {400, 0, 0}, {600, 0, 0}})),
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
    const QORIProduct_var row = PutIntoMachine(Build(plate, {{0, 0, 0}, {200, 0, 0}, {400, 0, 0}})),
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
      const QORIProduct_var row = PutIntoMachine(Build(plate, all)), former = Build(plate, withoutSecond),
                            next = Build(nextVersion, places);
      view = sheet.Show(row->GetFather(), Sheet::Top());
      const QORIDrwDimDimension_var pitch = MeasurePitch(0, 200);
      QORFields(row).SetObject("Reference", former);
      QORUpdateContainer(sheet.GetContainer());
      EXPECT_TRUE(IsMarked(pitch)) << pitch->GetValue()->GetValue();
      QORFields(row).SetObject("Reference", next);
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
      const QORIProduct_var scaffold = PutIntoMachine(build({50, 300, 0}));
      view = sheet.Show(scaffold->GetFather(), Sheet::Top());
      std::vector<QORIDrwDimDimension_var> beside, along;
      for (int i = 0; i < flights; ++i) {
        beside.push_back(Create(DrwDimDistance, {{{10, 0}}, {{60 + i * apart, 300}}}, {-30, 100}));
        along.push_back(Create(DrwDimDistance, {{{0, 10}}, {{50 + i * apart, 310}}}, {30, -50}));
      }
      for (const QORMathVector& place : {QORMathVector(50, -150, 0), QORMathVector(150, -150, 0), {50, 300, 0}}) {
        SCOPED_TRACE(testing::Message() << count << " others, and " << flights << " stairs from " << place.x << ", "
                                        << place.y);
        const QORIProduct_var next = build(place);
        QORFields(scaffold).SetObject("Reference", next);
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
  const QORIProduct_var hall = PutIntoMachine(build(former));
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
    const QORIProduct_var next = build(pitch);
    QORFields(hall).SetObject("Reference", next);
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
    const QORIProduct_var former = build(4), next = build(5), hall = PutIntoMachine(former);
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
      QORFields(hall).SetObject("Reference", revision);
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
    const QORIProduct_var hall = PutIntoMachine(build(plate, 0, 0));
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
      const QORIProduct_var next = build(rack, way, wayOfOthers, hasMore);
      QORFields(hall).SetObject("Reference", next);
      for (int i = 0; i < count; ++i) {
        Expect(row[i], i * pitch + way - wall);
        Expect(others[i], i * pitch + wayOfOthers - wall);
      }
    }
  }
}

// The parts of a hearing aid are put together in reverse for the next size, which is the other hand, or has all of them
// at the other end. Two that show one part are known by what the others tell of that, or by nothing.
TEST(SmallComponents, AreKnownOrGoneInTheOtherHandOfTheNextSize) {
  constexpr double length = 30, width = 12;
  struct Component {
    int part;
    double x, y, xThere, yThere;
  };
  using Components = std::vector<Component>;
  std::vector<QORDocument*> parts;
  for (const double size : {1.0, 1.3, 1.6, 1.9, 2.2}) {
    parts.push_back(QORPartBuilder::CreatePart(std::to_string(size).c_str()));
    const QORRawColldouble profile{0, 0, 1, size, 0, 1, size, 1, 1, 0, 1};
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(parts.back()), {{-size / 2, -0.5, 0}, {1, 0, 0}, {0, 1, 0}}, profile,
                           0.5);
  }
  const auto build = [&](const Components& components, bool isNext, bool isReversed, bool isAtOtherEnd) {
    const QORIProduct_var aid = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Aid"));
    Made made(components.size());
    for (std::size_t i = 0; i < made.size(); ++i) {
      const std::size_t each = isReversed ? made.size() - 1 - i : i;
      const auto& [part, x, y, xThere, yThere] = components[each];
      const QORMathVector next(isAtOtherEnd ? length - xThere : xThere, width - yThere, 0);
      made[each] = QORProductBuilder::AddInstance(aid, parts[part], {{}, isNext ? next : QORMathVector(x, y, 0)});
    }
    return made;
  };
  const Components inOtherHand{{4, 14.9, 1.9, 15.5, 1.9},    {3, 14.55, 10.45, 15.15, 10.45},
                               {0, 9.2, 7.55, 9.55, 7.55},   {1, 2, 5.75, 2.1, 5.75},
                               {2, 4.2, 8.2, 4.35, 8.2},     {1, 14.85, 5.8, 15.45, 5.8},
                               {3, 28.35, 2.35, 29.5, 2.35}, {4, 17.65, 2.05, 18.35, 2.05}};
  ExpectCounterparts(build(inOtherHand, false, false, false), build(inOtherHand, true, true, false));
  const Components atOtherEnd[] = {{{0, 24.2, 2.6, 24.6, 2.6},
                                    {2, 25.6, 9.55, 26, 9.55},
                                    {0, 2.6, 3.75, 2.6, 3.75},
                                    {0, 13.4, 1.75, 13.4, 1.75},
                                    {1, 19.75, 6.8, 20.15, 6.8},
                                    {4, 22.2, 10.25, 22.6, 10.25},
                                    {1, 12.7, 4.05, 12.7, 4.05}},
                                   {{4, 2.5, 7, 2.65, 7},
                                    {1, 26.6, 5.95, 26.4, 5.7},
                                    {3, 2.5, 9.8, 2.4, 9.65},
                                    {3, 18.35, 4.7, 18.55, 4.55},
                                    {2, 7.7, 8.3, 7.9, 8.3},
                                    {3, 1.95, 3.15, 1.8, 3.2},
                                    {2, 6.6, 2.25, 6.55, 2.3}}};
  for (const Components& components : atOtherEnd) {
    const Made made = build(components, false, false, false), next = build(components, true, false, true);
    for (std::size_t i = 0; i < made.size(); ++i) ExpectNoOther(made[i], next, i);
  }
}

namespace {

// The boards of a rink: panels and gates in a row, with a post behind each.
class Boards : public testing::Test {
 protected:
  // First all panels, then the gates, then the posts.
  Made Build(double width, const std::vector<bool>& areGates) const {
    QORDocument* const panel = Make("Panel", width);
    std::vector<double> places[3];
    double x = 0;
    for (const bool isGate : areGates) {
      places[isGate].push_back(x);
      x += (isGate ? gateWidth : width) + joint;
      places[2].push_back(x);
      x += postWidth + joint;
    }
    const QORIProduct_var boards = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Boards"));
    QORDocument* const parts[] = {panel, gate_, post_};
    for (int i = 0; i < 3; ++i)
      for (const double place : places[i]) QORProductBuilder::AddInstance(boards, parts[i], {{}, {place, 0, 0}});
    Made components;
    for (const QORBaseUnknown_var& each : QORFields(boards).GetObjects("Instances")) components.push_back(each);
    return components;
  }

 private:
  static constexpr double gateWidth = 90, postWidth = 6, joint = 0.5;
  static QORDocument* Make(const char* name, double width) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {0, 0, 1, width, 0, 1, width, 10, 1, 0, 10}, 107);
    return document;
  }
  QORDocument *const gate_ = Make("Gate", gateWidth), *const post_ = Make("Post", postWidth);
};

}  // namespace

// Two gates with their posts look alike. The wider panels have moved both of them, and a post far away has by chance
// gone as far as from the one gate to the other.
TEST_F(Boards, KeepTheirGatesApartWhenTheirPanelsGetWider) {
  const std::vector<bool> areGates{false, false, false, false, false, true, false, true};
  for (const double width : {180, 210})
    ExpectCounterparts(Build(150, areGates), Build(width, areGates), testing::Message() << width);
}

// From the old place of the gate to the new one, that looks like the mirror image.
TEST_F(Boards, KeepTheirOrderWhenTheirGateIsPutInElsewhere) {
  const auto build = [this](int count, int gate) {
    std::vector<bool> areGates(count);
    areGates[gate] = true;
    Made boards = Build(240, areGates);
    boards.resize(count);  // posts may have gone with the gate, or stand where they stood
    return boards;
  };
  for (const auto& [count, from, to] : {std::array{8, 6, 2}, {8, 1, 4}, {10, 2, 6}, {11, 8, 3}})
    ExpectCounterparts(build(count, from), build(count, to),
                       testing::Message() << "gate " << from << " of " << count << " at " << to);
}

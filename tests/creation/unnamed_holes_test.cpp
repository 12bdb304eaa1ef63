// Holes, slots and nozzles that nobody has named, in the next revision or size of their part.
#include <array>
#include <cmath>

#include "tests/creation/unnamed.h"
#include "tests/profile.h"

// In a longer plate, all stand a little elsewhere, and some are as wide as others were.
TEST(UnnamedHoles, AreKnownByTheirNumbersWhenTheirPlacesAndDiametersChange) {
  constexpr int count = 16, columns = 4;
  const auto drill = [](double length, double moved, int wider) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 80, 1, 0, 80}, 10);
    Made holes;
    for (int i = 0; i < count; ++i) {
      const double way = moved * (i * 2 % 13 - 6), x = 10 + 20 * (i % columns) + way, y = 10 + 20 * (i / columns);
      holes.push_back(QORPartBuilder::AddHole(tool, {x, y + way / 2, 10}, {0, 0, -1}, 5 + i % 3 + wider * (i % 2), 10));
    }
    return holes;
  };
  const Made made = drill(80, 0, 0), next = drill(130, 0.3, 1);
  ExpectCounterparts(made, next);
}

// Such as the only two of a link. They are so near to each other that one could have passed the other by a small move.
TEST(UnnamedHoles, AreNotTakenForEachOtherWhereBothHaveMovedAndWereMadeInTheOtherOrder) {
  for (const double apart : {15, 20, 40})
    for (const double way : {-8, 2, 4, 10}) {
      const Made made = Drill({{50, 15}, {50 + apart, 15}}, 300, 20),
                 next = Drill({{50 + apart + way, 15}, {50 + way, 15}}, 300, 20);
      for (const int i : {0, 1})
        EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[1 - i]))
            << i << " of two that are " << apart << " apart and have moved by " << way;
    }
}

// The next karabiner has a thicker rivet, a little farther from the end. It was drawn anew, and drilled later.
TEST(UnnamedHoles, AreKnownWhereTheyCoverTheirFormerAxis) {
  const auto make = [](const QORMathPoint2D& rivet, double diameter, bool isDrilledFirst) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Karabiner"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 40, 0, 1, 40, 90, 1, 0, 90}, 8);
    const auto drill = [&] { return QORPartBuilder::AddHole(tool, {rivet.x, rivet.y, 8}, {0, 0, -1}, diameter, 8); };
    QORISpecObject_var hole = isDrilledFirst ? drill() : nullptr;
    QORPartBuilder::AddPad(tool, {{0, 0, 6}, {1, 0, 0}, {0, 1, 0}}, {5, 20, 1, 10, 20, 1, 10, 70, 1, 5, 70}, 5, 1);
    return Made{hole ? hole : drill()};
  };
  const Made made = make({34, 20}, 4, true);
  for (const double diameter : {3.5, 4.5, 6.0})
    for (const QORMathPoint2D& place : {QORMathPoint2D(34.2, 20), {34.6, 21}, {33, 19}}) {
      const Made next = make(place, diameter, false);
      EXPECT_EQ(FindCounterpart(made[0], next), QORFeature::Of(next[0])) << diameter << " wide at " << place.x;
    }
}

// Four of them fasten a mirror to the leaning plate of a bracket. For another mirror, these are wider and farther
// apart.
TEST(UnnamedHoles, AreKnownInABracketWithAnotherAngle) {
  const auto drill = [](double degrees, double pitch, double diameter) {
    constexpr double length = 100, width = 75, thickness = 10, middle = 60;
    const double radians = degrees * QORDegreeToRadian, x = std::cos(radians), z = std::sin(radians),
                 corner = thickness * (1 + x) / z;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bracket"));
    Made made{QORPartBuilder::AddPad(
        tool, {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}},
        ToProfile({0, 0, 1, length, 0, 1, length, thickness, 1, corner, thickness, 1, length * x + thickness * z,
                   length * z - thickness * x, 1, length * x, length * z}),
        -width)};
    for (const double across : {-pitch / 2, pitch / 2})
      for (const double along : {middle - pitch / 2, middle + pitch / 2})
        made.push_back(
            QORPartBuilder::AddHole(tool, {along * x, width / 2 + across, along * z}, {z, 0, -x}, diameter, thickness));
    for (const double y : {12.5, 62.5})
      made.push_back(QORPartBuilder::AddHole(tool, {80, y, thickness}, {0, 0, -1}, 6.6, thickness));
    return made;
  };
  const Made made = drill(45, 40, 3.3);
  for (const double degrees : {30, 60})
    for (const auto& [pitch, diameter] : {std::pair{44, 4.2}, {44, 5}, {48, 4.2}}) {
      const Made next = drill(degrees, pitch, diameter);
      ExpectCounterparts(made, next, testing::Message() << "at " << degrees << " degrees, " << pitch << " apart");
    }
}

// Blind in one revision of a jig, and through in the next one, where they may be wider, or drilled from the other side.
TEST(UnnamedHoles, AreKnownOnTheirAxisHoweverDeepTheyGo) {
  constexpr double blind = 8, through = 80;
  const auto make = [](int others, double diameter, double depth, bool isFromAbove) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Jig"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 200, 0, 1, 200, 200, 1, 0, 200}, through);
    for (int i = 0; i < others; ++i)
      QORPartBuilder::AddHole(tool, {10.0 + 15 * (i % 10), 10.0 + 15 * (i / 10), through}, {0, 0, -1}, 6, 20);
    const double start = isFromAbove ? through : 0, way = isFromAbove ? -1 : 1, r = diameter / 2;
    return Made{QORPartBuilder::AddHole(tool, {180, 180, start}, {0, 0, way}, diameter, depth),
                QORPartBuilder::AddPad(tool, {}, {170, 20, 1, 190, 20, 1, 190, 50, 1, 170, 50}, depth, 1),
                QORPartBuilder::AddShaft(tool, {{180, 100, 0}, {1, 0, 0}, {0, 0, 1}},
                                         {0, 0, 1, r + 2, 0, 1, r, 2, 1, r, depth, 1, 0, depth}, QOR2PI, 1)};
  };
  for (const int others : {0, 3, 20, 100})
    for (const double diameter : {6.8, 10.2})
      for (const bool isFromAbove : {false, true}) {
        SCOPED_TRACE(testing::Message() << others << " others, then " << diameter << " wide, " << isFromAbove);
        const Made made = make(others, 6.8, blind, false), next = make(others, diameter, through, isFromAbove);
        for (const std::size_t i : {0, 1, 2}) {
          EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i;
          EXPECT_EQ(FindCounterpart(next[i], made), QORFeature::Of(made[i])) << i;
        }
      }
}

// Each in its corner of a block that gets longer and wider.
TEST(UnnamedHoles, AreKnownInTheirCornersOnceTheyGoThrough) {
  const auto make = [](double length, double width, double depth) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Manifold"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, 80);
    QORPartBuilder::AddHole(tool, {0, 30, 25}, {1, 0, 0}, 12, 130);
    Made holes;
    for (const double x : {15.0, length - 15})
      for (const double y : {15.0, width - 15})
        holes.push_back(QORPartBuilder::AddHole(tool, {x, y, 0}, {0, 0, 1}, 6.8, depth));
    return holes;
  };
  const Made made = make(160, 100, 16);
  for (const auto& [length, width] : {std::pair(160, 100), {190, 100}, {160, 120}, {190, 120}}) {
    const Made next = make(length, width, 80);
    ExpectCounterparts(made, next, testing::Message() << length << " by " << width);
  }
}

// One drawing shows all side members of a trailer: for heavy loads, these have a thicker web, and so deeper holes. With
// one bay more, each hole stands where the next one would be from the other end.
TEST(UnnamedHoles, AreKnownInTheOtherHandOfALongerAndThickerChannel) {
  constexpr double pitch = 600, height = 160, flange = 60;
  const auto make = [](int bays, double web, bool isLeft, bool hasSlots) {
    const double side = isLeft ? 1 : -1, end = side * flange, inside = side * web;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Channel"));
    Made made{QORPartBuilder::AddPad(tool, {{0, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                                     ToProfile({0,   0, 1,      end,          0, 1,   end,          web, 1,   inside,
                                                web, 1, inside, height - web, 1, end, height - web, 1,   end, height,
                                                1,   0, height}),
                                     bays * pitch + 50)};
    for (int i = 0; i <= bays; ++i) {
      const double x = i * pitch + 25;
      made.push_back(hasSlots
                         ? QORPartBuilder::AddPad(tool, {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}},
                                                  {x - 6, 50, 1, x + 6, 50, 1, x + 6, 90, 1, x - 6, 90}, -inside, 1)
                         : QORPartBuilder::AddHole(tool, {x, 0, 60}, {0, side, 0}, 13, web));
    }
    return made;
  };
  for (const bool hasSlots : {false, true}) {
    const Made made = make(8, 6, false, hasSlots);
    for (const bool isLeft : {false, true})
      for (const int bays : {7, 9, 11}) {
        SCOPED_TRACE(testing::Message() << bays << " bays" << (isLeft ? ", left hand" : "")
                                        << (hasSlots ? ", slots" : ""));
        const Made next = make(bays, 8, isLeft, hasSlots);
        ExpectCounterparts(made, next);
      }
  }
}

// The first one is deleted, and a less deep one is new. Rather a dimension is marked than shown at another hole.
TEST(UnnamedHoles, AreNotTakenForANewOneBesideTheirPlaceInALongerBlock) {
  const auto make = [](double length, double width, const std::vector<std::array<double, 3>>& holes) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Manifold"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, 40);
    Made made;
    for (const auto& [x, y, depth] : holes)
      made.push_back(QORPartBuilder::AddHole(tool, {x, y, 40}, {0, 0, -1}, 6.8, depth));
    return made;
  };
  const Made made = make(200, 120, {{147, 75, 25}, {169, 95, 25}}),
             next = make(230, 130, {{199, 105, 25}, {177, 95, 16}});
  EXPECT_NE(FindCounterpart(made[1], next), QORFeature::Of(next[1]));
  EXPECT_NE(FindCounterpart(made[0], next), QORFeature::Of(next[0]));
}

// Holes were tried and taken back, and have left the number that the pin of the next train has: that carries more
// rollers, and is longer at both ends or at one.
TEST(UnnamedHoles, StayInTheMiddleOfALongerPartWhateverWasDeletedMeanwhile) {
  struct Train {
    Train(int rollers, double bend, double thickness, bool isDrawnFromEnd) {
      const double half = 150.0 * rollers, middle = isDrawnFromEnd ? half : 0, low = middle - half,
                   high = middle + half;
      QORPartBuilder::AddPad(tool, {}, {low, -240, 1, high, -240, 1, high, 70, 1, low, 70}, thickness);
      for (double x = 150 - half; x < half; x += 300) Drill(middle + x, -bend * x * x / (half * half), 70, thickness);
      pin = Drill(middle, -160, 110, thickness);
    }
    QORISpecObject_var Drill(double x, double y, double diameter, double depth) const {
      return QORPartBuilder::AddHole(tool, {x, y, depth}, {0, 0, -1}, diameter, depth);
    }

    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Train"));
    QORISpecObject_var pin;
  };
  for (const bool isDrawnFromEnd : {false, true})
    for (const double bend : {0, 60})
      for (const double thickness : {15, 20})
        for (const int rollers : {9, 10}) {
          SCOPED_TRACE(testing::Message() << rollers << " in a bend of " << bend << ", " << thickness << " thick"
                                          << (isDrawnFromEnd ? ", drawn from its end" : ""));
          const Train train(8, bend, 15, isDrawnFromEnd), next(rollers, bend, thickness, isDrawnFromEnd);
          for (const double x : {50, 100}) QORDeleteFeature(train.Drill(x, -200, 10, 15));
          EXPECT_EQ(FindCounterpart(train.pin, {next.pin}), QORFeature::Of(next.pin));
        }
}

// Its outline ends at the corner where it begins. Both ends of the wider one lie farther out.
TEST(UnnamedSlot, IsKnownWhereItWasMilledWiderAndLater) {
  const auto mill = [](double r, const Places& holesBefore) {
    const QORISpecObject_var hole = Drill(holesBefore, 200, 10)[0],
                             tool = QORPartBuilder::GetTool(QORILinkableObject_var(hole)->GetDocument());
    return QORPartBuilder::AddPad(tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}},
                                  {100 - r, 50 - r, 1, 100 + r, 50 - r, 3, 100 + 2 * r, 50, 100 + r, 50 + r, 1, 100 - r,
                                   50 + r, 3, 100 - 2 * r, 50, 100 - r, 50 - r},
                                  -10, 1);
  };
  const QORISpecObject_var slot = mill(5, {{20, 20}}), wider = mill(5.5, {{150, 20}, {20, 20}});
  EXPECT_EQ(FindCounterpart(slot, {wider}), QORFeature::Of(wider));
}

// The next size is higher, and its bore is as wide as the seat in this one.
TEST(UnnamedHoles, AreKnownInTheNextSizeByTheirOrderOnOneAxis) {
  const auto drill = [](double size, double bore, double seat) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bearing block"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, size, 0, 1, size, size, 1, 0, size}, size);
    const QORMathPoint start(size, size / 2, size / 2);
    return Made{QORPartBuilder::AddHole(tool, start, {-1, 0, 0}, bore, size),
                QORPartBuilder::AddHole(tool, start, {-1, 0, 0}, seat, 8)};
  };
  const Made made = drill(50, 12, 20), next = drill(80, 20, 32);
  ExpectCounterparts(made, next);
}

// Whatever else has changed, each stands where its share of the plate is. One that might have moved up to the place of
// another one isn't known.
TEST(UnnamedHoles, AreKnownInASizeThatHasOneMore) {
  const auto drill = [](double length, double width, double thickness, double diameter, const Places& shares) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Strap"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, thickness);
    Made holes;
    for (const auto& [x, y] : shares)
      holes.push_back(QORPartBuilder::AddHole(tool, {std::round(x * length), std::round(y * width), thickness},
                                              {0, 0, -1}, diameter, thickness));
    return holes;
  };
  const QORMathPoint2D end(0.78, 0.5), middle(0.42, 0.5), start(0.1, 0.5);
  const Made two = drill(50, 22, 2, 4.5, {end, start}), three = drill(135, 58, 5, 11, {end, start, middle}),
             otherwise = drill(137, 59, 5, 11, {middle, start, end});
  for (const std::size_t i : {0, 1}) {
    EXPECT_EQ(FindCounterpart(two[i], three), QORFeature::Of(three[i])) << i;
    EXPECT_EQ(FindCounterpart(three[i], two), QORFeature::Of(two[i])) << i;
  }
  EXPECT_EQ(FindCounterpart(three[2], two), nullptr);
  EXPECT_NE(FindCounterpart(two[0], otherwise), QORFeature::Of(otherwise[0]));
}

// The first two of a row have gone past the others, and were drilled last.
TEST(UnnamedHoles, AreKnownPastOthersOfTheirRow) {
  constexpr double pitch = 32;
  constexpr int count = 6, moved = 2;
  const auto lay = [](double way) {
    Places places;
    for (int i = 0; i < count; ++i) places.emplace_back(60 + i * pitch + (i < moved ? way : 0), 30);
    return places;
  };
  const Made made = Drill(lay(0), 900, 10);
  for (const double way : {205, 208, 215, 240}) {
    Places places = lay(way);
    std::ranges::rotate(places, places.begin() + moved);
    const Made next = Drill(places, 900, 10);
    for (int i = 0; i < count; ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[(i + count - moved) % count])) << i << ", " << way;
  }
}

// The next rail is longer, and has a groove that was made before its holes: each has the number that the one after it
// had, and one of them stands nearly there.
TEST(UnnamedHoles, AreNotTakenForTheirNeighboursOnceTheirNumbersHaveShifted) {
  constexpr int count = 7;
  const auto drill = [](double length, double start, double diameter, bool hasGroove) {
    constexpr double width = 200, thickness = 10, pitch = 23;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Rail"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, thickness);
    if (hasGroove)
      QORPartBuilder::AddPad(tool, {{0, 0, 8}, {1, 0, 0}, {0, 1, 0}},
                             {0, 194, 1, length, 194, 1, length, 197, 1, 0, 197}, thickness, 1);
    Made holes;
    for (int i = 0; i < count; ++i)
      holes.push_back(
          QORPartBuilder::AddHole(tool, {start + i * pitch, 20, thickness}, {0, 0, -1}, diameter, thickness));
    return holes;
  };
  const Made made = drill(238, 53, 5, false), next = drill(337, 75, 6, true);
  for (int i = 0; i < count; ++i) ExpectNoOther(made[i], next, i);
}

// Each flange stands in line with its neck, and might be that in a longer tank. Their numbers say which is which, also
// where a saddle has moved past some of them.
TEST(UnnamedNozzles, StayOnALongerTankWhoseSaddleHasMoved) {
  const auto weld = [](double length, double saddle) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Tank"));
    QORPartBuilder::AddShaft(tool, {{}, {0, 0, 1}, {1, 0, 0}}, {0, 0, 1, 75, 0, 1, 75, length, 1, 0, length}, QOR2PI);
    Made made;
    for (const double x : {50, 120, 200, 320}) {
      made.push_back(QORPartBuilder::AddPad(tool, {{x, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 10}, 100));
      made.push_back(QORPartBuilder::AddPad(tool, {{x, 0, 95}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 17}, 5));
    }
    const double end = saddle + 20;
    made.push_back(QORPartBuilder::AddPad(tool, {{0, 0, -110}, {1, 0, 0}, {0, 1, 0}},
                                          {saddle, -50, 1, end, -50, 1, end, 50, 1, saddle, 50}, 70));
    return made;
  };
  const Made made = weld(400, 280), next = weld(460, 330);
  ExpectCounterparts(made, next);
}

// Which of the bolts between them are which can't be told.
TEST(UnnamedHoles, AreTheBoreAndTheFirstBoltsAtBothEndsOfAPipeInItsNextSize) {
  struct Size {
    double bore, flange, length;
    int count;
  };
  const auto make = [](const Size& size) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Pipe"));
    const double end = size.length / 2, inner = end - 20, pipe = size.bore / 2 + 10, radius = size.flange / 2;
    QORPartBuilder::AddShaft(tool, {{}, {0, 0, 1}, {1, 0, 0}},
                             ToProfile({0,    -end,  1, radius, -end,  1, radius, -inner, 1, pipe, -inner, 1,
                                        pipe, inner, 1, radius, inner, 1, radius, end,    1, 0,    end}),
                             QOR2PI);
    Made holes{QORPartBuilder::AddHole(tool, {-end, 0, 0}, {1, 0, 0}, size.bore, size.length)};
    for (const int side : {-1, 1})
      for (int i = 0; i < size.count; ++i) {
        const QORMathPoint2D bolt = QORMathPoint2D(radius - 20, 0).Rotated({}, QORPI * (2 * i + 1) / size.count);
        const QORISpecObject_var hole =
            QORPartBuilder::AddHole(tool, {side * end, bolt.x, bolt.y}, {-1.0 * side, 0, 0}, 18, 20);
        if (i % (size.count / 2) == 0) holes.push_back(hole);
      }
    return holes;
  };
  const Size sizes[] = {{50, 165, 178, 4}, {80, 200, 203, 8}, {150, 285, 267, 8}, {200, 340, 292, 12}};
  for (const Size& size : sizes)
    for (const Size& other : sizes) {
      SCOPED_TRACE(testing::Message() << size.bore << " to " << other.bore);
      const Made made = make(size), next = make(other);
      ExpectCounterparts(made, next);
    }
}

// Somebody else models the next size, and goes round the other way.
TEST(UnnamedHoles, KeepTheFirstWindowOfAPulleyThatHasMoreOfThemMadeTheOtherWayRound) {
  const auto make = [](int count, bool isLastFirst, double degrees) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Pulley"));
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 140}, 14);
    Made windows(count);
    for (int i = 0; i < count; ++i) {
      const int number = isLastFirst ? count - 1 - i : i;
      const double radians = number * QOR2PI / count + degrees * QORDegreeToRadian;
      windows[number] =
          QORPartBuilder::AddHole(tool, {78 * std::cos(radians), 78 * std::sin(radians), 14}, {0, 0, -1}, 40, 14);
    }
    return windows;
  };
  for (const int count : {4, 6, 7})
    for (const bool isLastFirst : {false, true})
      for (const double degrees : {90, 85}) {
        SCOPED_TRACE(testing::Message() << count << " windows, the last one first: " << isLastFirst);
        const Made made = make(5, !isLastFirst, 90), next = make(count, isLastFirst, degrees);
        EXPECT_EQ(FindCounterpart(made[0], next), QORFeature::Of(next[0]));
      }
}

// Also when the covers of a series have other lengths, and other numbers of screws around it.
TEST(UnnamedHoles, AreTheBoreInTheMiddleOfTheNextCover) {
  struct Cover {
    double length, width, thickness, bore, screw;
    int columns, rows;
  };
  const auto make = [](const Cover& cover) {
    const auto& [length, width, thickness, bore, screw, columns, rows] = cover;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Cover"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, thickness);
    const Made made{QORPartBuilder::AddHole(tool, {length / 2, width / 2, thickness}, {0, 0, -1}, bore, thickness)};
    constexpr double edge = 14;
    for (int row = 0; row < rows; ++row)
      for (int column = 0; column < columns; ++column)
        if (row % (rows - 1) == 0 || column % (columns - 1) == 0)
          QORPartBuilder::AddHole(tool,
                                  {edge + column * (length - 2 * edge) / (columns - 1),
                                   edge + row * (width - 2 * edge) / (rows - 1), thickness},
                                  {0, 0, -1}, screw, thickness);
    return made;
  };
  const std::pair<Cover, Cover> cases[] = {{{200, 80, 19, 41, 7, 5, 2}, {290, 150, 10, 40, 7, 2, 3}},
                                           {{240, 190, 8, 35, 8, 4, 3}, {130, 130, 19, 28, 11, 5, 2}},
                                           {{130, 150, 17, 46, 7, 4, 2}, {290, 110, 9, 27, 7, 5, 3}},
                                           {{240, 170, 7, 34, 9, 3, 3}, {280, 100, 12, 20, 8, 5, 2}}};
  for (const auto& [cover, other] : cases) {
    SCOPED_TRACE(testing::Message() << cover.length << " and " << other.length);
    const Made made = make(cover), next = make(other);
    EXPECT_EQ(FindCounterpart(made[0], next), QORFeature::Of(next[0]));
    EXPECT_EQ(FindCounterpart(next[0], made), QORFeature::Of(made[0]));
  }
}

// One of two is gone, and another one was drilled 44 mm beside its place.
TEST(UnnamedHoles, AreNotTakenForOthersThatAreOnlyNearerThanTheNextOne) {
  const Made made = Drill({{20, 50}, {270, 50}}, 320, 10), next = Drill({{275, 49}, {47, 85}}, 335, 10);
  EXPECT_FALSE(FindCounterpart(made[0], next));
}

// Rows of holes that stand elsewhere in the next size, and may be more or fewer there: the stitches of bags and straps,
// the ports of gaskets, the tuning pins of pianos, the shelf pins of wardrobes.
#include <array>
#include <cmath>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// Of a bag, sewn on along its edge. Straight sides, and a round bottom. The stitches are evenly spaced between both
// ends of the upper edge.
struct Pocket {
  static constexpr double margin = 6, diameter = 1.5;

  double height, radius;
  int stitches;

  QORMathPoint2D GetStitch(int i) const {
    const double round = radius - margin, length = 2 * height + QORPI * round,
                 way = margin + (length - 2 * margin) * i / (stitches - 1);
    if (way < height) return {-round, -way};
    if (way > length - height) return {round, way - length};
    return QORMathPoint2D(-round, -height).Rotated({0, -height}, (way - height) / round);
  }
  QORMathPoint2D GetRim(int i) const { return GetStitch(i) + QORMathVector2D(0, diameter / 2); }
  double GetPitch(int i) const { return GetStitch(i).DistanceTo(GetStitch(i + 1)); }
  QORDocument* Make() const {
    QORDocument* const document = QORPartBuilder::CreatePart("Pocket");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {},
                           {-radius, 0, 1, -radius, -height, 2, 0, -height - radius, radius, -height, 1, radius, 0}, 2);
    for (int i = 0; i < stitches; ++i) {
      const QORMathPoint2D place = GetStitch(i);
      QORPartBuilder::AddHole(tool, {place.x, place.y, 2}, {0, 0, -1}, diameter, 2);
    }
    return document;
  }
};

// Where the pins of a piano or harpsichord stand.
using Pins = std::vector<QORMathPoint2D>;
constexpr double pinDiameter = 2;

QORDocument* MakePinned(const Pins& pins, bool hasGroove = false) {
  constexpr double width = 1400, length = 1900, thickness = 10;
  QORDocument* const document = QORPartBuilder::CreatePart("Board");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddPad(tool, {}, {0, 0, 1, width, 0, 1, width, length, 1, 0, length}, thickness);
  if (hasGroove)
    QORPartBuilder::AddPad(tool, {{0, 0, 8}, {1, 0, 0}, {0, 1, 0}}, {-1, 545, 1, 1401, 545, 1, 1401, 549, 1, -1, 549},
                           thickness, 1);
  for (const QORMathPoint2D& pin : pins)
    QORPartBuilder::AddHole(tool, {pin.x, pin.y, thickness}, {0, 0, -1}, pinDiameter, thickness);
  return document;
}
QORMathPoint2D GetRim(const QORMathPoint2D& pin) { return pin + QORMathVector2D(0, pinDiameter / 2); }

// Two bent rows, parted where a bar of the frame is.
Pins LayTuningPins(double pitch, double bar) {
  Pins pins;
  for (int row : {0, 1})
    for (int i = 0; i < 36; ++i) {
      const double x = 90 + (i + 0.5 * row) * pitch + (i < 20 ? 0 : bar), fromMiddle = (x - 700) / 700;
      pins.emplace_back(x, 60 + 26 * row + 60 * fromMiddle * fromMiddle);
    }
  return pins;
}
// Each where its string ends. An octave lower, that is twice as long, but for the lowest ones.
Pins LayBridgePins(double pitch, double shortest) {
  constexpr int last = 55;
  Pins pins;
  for (int i = 0; i <= last; ++i)
    pins.emplace_back(40 + i * pitch, std::min(1700.0, shortest * std::pow(2, (last - i) / 12.0)));
  return pins;
}

}  // namespace

TEST_F(PartDimension, KeepsTheStitchesOfASeamThatGetsMoreOrFewer) {
  const Pocket first{100, 60, 40};
  view = sheet.Show(QORPartBuilder::GetRoot(first.Make()), Sheet::Top());
  const int last = first.stitches - 1;
  const auto measure = [&](int one, int other) {
    return Create(DrwDimDistance, {{first.GetRim(one), AnnPickAxis}, {first.GetRim(other), AnnPickAxis}}, {0, 20});
  };
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{first.GetRim(0)}}, {-80, 10}),
                                width = measure(0, last), firstPitch = measure(0, 1), fifthPitch = measure(4, 5),
                                lastPitch = measure(last - 1, last);
  const QORIDrwLeader_var note = WriteNote(view, first.GetRim(2), FindItem(first.GetRim(2)));
  for (const Pocket& next : {Pocket{130, 60, 46}, {100, 60, 42}, {110, 66, 43}, {90, 54, 36}, first}) {
    SCOPED_TRACE(testing::Message() << next.height << " high, " << next.stitches << " stitches");
    QORMoveLinksToDocument(sheet.GetContainer(), next.Make()->GetDocId());
    Expect(diameter, Pocket::diameter);
    Expect(width, 2 * (next.radius - Pocket::margin));
    Expect(firstPitch, next.GetPitch(0));
    Expect(fifthPitch, next.GetPitch(4));
    Expect(lastPitch, next.GetPitch(next.stitches - 2));
    EXPECT_LT(note->GetPoint(1).DistanceTo(next.GetRim(2)), 1e-6);
  }
}

TEST_F(PartDimension, KeepsThePinsOfAPianoAtAnotherPitchOrForOtherStrings) {
  const std::vector<Pins> layouts[] = {
      {LayTuningPins(34, 0), LayTuningPins(33, 0), LayTuningPins(35, 0), LayTuningPins(30, 0)},
      {LayTuningPins(34, 30), LayTuningPins(33, 30), LayTuningPins(35, 30)},
      {LayBridgePins(13.7, 110), LayBridgePins(14, 110), LayBridgePins(13.7, 113), LayBridgePins(13.7, 116.5)}};
  for (const std::vector<Pins>& revisions : layouts) {
    const Pins& first = revisions[0];
    view = sheet.Show(QORPartBuilder::GetRoot(MakePinned(first)), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> places;
    for (const QORMathPoint2D& pin : first)
      places.push_back(Create(DrwDimDistance, {{{0, 1800}}, {GetRim(pin), AnnPickAxis}}, {50, -20}));
    constexpr int noted = 50;
    const QORIDrwLeader_var note = WriteNote(view, GetRim(first[noted]), FindItem(GetRim(first[noted])));
    for (const Pins& next : revisions) {
      SCOPED_TRACE(testing::Message() << "second pin at " << next[1].x << ", " << next[1].y);
      QORMoveLinksToDocument(sheet.GetContainer(), MakePinned(next)->GetDocId());
      for (std::size_t i = 0; i < next.size(); ++i) Expect(places[i], next[i].x);
      EXPECT_LT(note->GetPoint(1).DistanceTo(GetRim(next[noted])), 1e-6);
    }
    QORDeleteFeature(view);
  }
}

// At another pitch, a hole may also have gone while another one has come at the end, or the upper row was made first.
TEST_F(PartDimension, TellsNoHeightOfTheNeighboursOfHolesInBentRows) {
  struct Row {
    double pitch, height;
    int gone;  // none: 0
  };
  constexpr int count = 14;
  const auto lay = [](const Row& row, int i) { return QORMathPoint2D(50 + i * row.pitch, row.height + i * i / 2.0); };
  const auto layAll = [&](const std::vector<Row>& rows) {
    Pins pins;
    for (const Row& row : rows)
      for (int i = 0; i < (row.gone ? count + 1 : count); ++i)
        if (i == 0 || i != row.gone) pins.push_back(lay(row, i));
    return pins;
  };
  const std::pair<std::vector<Row>, std::vector<Row>> revisions[] = {
      {{{30, 60, 0}}, {{31, 60, 1}}}, {{{30, 60, 0}, {30, 120, 0}}, {{31, 120, 0}, {31, 60, 0}}}};
  for (const auto& [rows, nextRows] : revisions) {
    SCOPED_TRACE(rows.size());
    view = sheet.Show(QORPartBuilder::GetRoot(MakePinned(layAll(rows))), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> heights;
    for (const QORMathPoint2D& pin : layAll(rows))
      heights.push_back(Create(DrwDimDistance, {{{3, 0}}, {GetRim(pin), AnnPickAxis}}, {-20, 50}));
    QORMoveLinksToDocument(sheet.GetContainer(), MakePinned(layAll(nextRows))->GetDocId());
    QORUpdateContainer(sheet.GetContainer());
    for (std::size_t i = 0; i < heights.size(); ++i) {
      const Row& next = *std::ranges::find(nextRows, rows[i / count].height, &Row::height);
      const int place = static_cast<int>(i % count);
      const double found = heights[i]->GetValue()->GetValue();
      const bool isRight = std::abs(found - lay(next, place).y) < 1e-6 && (place == 0 || place != next.gone);
      EXPECT_TRUE(IsMarked(heights[i]) || isRight) << i << " says " << found;
    }
    QORDeleteFeature(view);
  }
}

// Both seams move towards the middle, or the row of holes for the buckle moves on a little.
TEST_F(PartDimension, KeepsTheRowsOfAStrapThatMoveAndGetMoreOrFewerHoles) {
  struct Strap {
    double margin;
    int stitches;
    double toFirst;
    int holes;
  };
  constexpr double width = 40, start = 8, pitch = 7, step = 25;
  const auto make = [](const Strap& strap) {
    QORDocument* const document = QORPartBuilder::CreatePart("Strap");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 500, 0, 1, 500, width, 1, 0, width}, 3);
    const auto punch = [&](double x, double y, double diameter) {
      QORPartBuilder::AddHole(tool, {x, y, 3}, {0, 0, -1}, diameter, 3);
    };
    for (const double y : {strap.margin, width - strap.margin})
      for (int i = 0; i < strap.stitches; ++i) punch(start + i * pitch, y, 1);
    for (int i = 0; i < strap.holes; ++i) punch(strap.toFirst + i * step, width / 2, 4);
    return document;
  };
  constexpr Strap first{5, 12, 300, 5};
  view = sheet.Show(QORPartBuilder::GetRoot(make(first)), Sheet::Top());
  const auto onStitch = [&](int i, double y) { return Pick{{start + i * pitch, y + 0.5}, AnnPickAxis}; };
  const auto onHole = [&](int i) { return Pick{{first.toFirst + i * step, width / 2 + 2}, AnnPickAxis}; };
  const QORIDrwDimDimension_var margin = Create(DrwDimDistance, {{{400, 0}}, onStitch(3, first.margin)}, {-10, 0}),
                                between =
                                    Create(DrwDimDistance,
                                           {onStitch(3, first.margin), onStitch(3, width - first.margin)}, {-20, 0}),
                                stitch = Create(DrwDimDistance, {onStitch(5, first.margin), onStitch(6, first.margin)},
                                                {0, -10}),
                                toHole = Create(DrwDimDistance, {{{0, 1}}, onHole(0)}, {0, -20}),
                                hole = Create(DrwDimDistance, {onHole(1), onHole(2)}, {0, -30});
  for (const Strap& next : {Strap{7, 16, 300, 5}, {5, 12, 305, 7}, {4, 10, 300, 5}, {5, 12, 294, 4}, first}) {
    SCOPED_TRACE(testing::Message() << next.margin << " from the edge, holes from " << next.toFirst);
    QORMoveLinksToDocument(sheet.GetContainer(), make(next)->GetDocId());
    Expect(margin, next.margin);
    Expect(between, width - 2 * next.margin);
    Expect(stitch, pitch);
    Expect(toHole, next.toFirst);
    Expect(hole, step);
  }
}

// Its rows of ports come apart while it gets longer. The last ones may as well have gone with its end, but for those
// before them.
TEST_F(PartDimension, KeepsThePortsOfAGasketForOneCylinderMore) {
  struct Gasket {
    int cylinders;
    double bore, toPorts, port;  // without bores: 0
  };
  constexpr double end = 55, pitch = 92;
  const auto make = [](const Gasket& gasket) {
    QORDocument* const document = QORPartBuilder::CreatePart("Gasket");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const double length = 2 * end + (gasket.cylinders - 1) * pitch;
    QORPartBuilder::AddPad(tool, {}, {0, -80, 1, length, -80, 1, length, 80, 1, 0, 80}, 2);
    for (int i = 0; i < gasket.cylinders; ++i) {
      const auto punch = [&](double y, double diameter) {
        QORPartBuilder::AddHole(tool, {end + i * pitch, y, 2}, {0, 0, -1}, diameter, 2);
      };
      if (gasket.bore > 0) punch(0, gasket.bore);
      for (const int side : {-1, 1}) punch(side * gasket.toPorts, gasket.port);
    }
    return document;
  };
  for (const auto& [made, next] : {std::pair(Gasket{3, 0, 50, 8}, Gasket{4, 0, 51.5, 8}),
                                   {{4, 0, 50, 8}, {3, 0, 48, 8}},
                                   {{3, 80, 50, 8}, {4, 83, 51.5, 8}},
                                   {{3, 80, 50, 8}, {5, 83, 51.5, 9}}}) {
    SCOPED_TRACE(testing::Message() << next.cylinders << " cylinders of " << next.bore << ", ports at "
                                    << next.toPorts);
    view = sheet.Show(QORPartBuilder::GetRoot(make(made)), Sheet::Top());
    const int both = std::min(made.cylinders, next.cylinders);
    std::vector<std::array<QORIDrwDimDimension_var, 3>> ports;
    for (int i = 0; i < both; ++i) {
      const double x = end + i * pitch;
      const Pick upper{{x, made.toPorts + made.port / 2}}, lower{{x, -made.toPorts - made.port / 2}};
      ports.push_back({Create(DrwDimDiameter, {upper}, {x, 100}),
                       Create(DrwDimDistance, {{upper.point, AnnPickAxis}, {lower.point, AnnPickAxis}}, {x + 9, 0}),
                       Create(DrwDimDistance, {{{0, 1}}, {upper.point, AnnPickAxis}}, {5, 120})});
    }
    QORMoveLinksToDocument(sheet.GetContainer(), make(next)->GetDocId());
    for (int i = 0; i < both; ++i) {
      Expect(ports[i][0], next.port);
      Expect(ports[i][1], 2 * next.toPorts);
      Expect(ports[i][2], end + i * pitch);
    }
    QORDeleteFeature(view);
  }
}

// Both rows begin one or two pitches higher or lower. The holes for bolts and hinges, made with the same drill beside
// them, stay. The groove for the back, made before them, may be gone.
TEST_F(PartDimension, KeepsTheShelfPinsOfAWardrobeThatBeginAPitchHigher) {
  constexpr double pitch = 32, front = 37, back = 523, first = 96;
  constexpr int count = 10;
  const auto lay = [](double start, std::array<double, 2> rows, const Pins& beside) {
    Pins pins;
    for (const double row : rows)
      for (int i = 0; i < count; ++i) pins.emplace_back(start + i * pitch, row);
    pins.insert(pins.end(), beside.begin(), beside.end());
    return pins;
  };
  const auto measure = [&](const Pins& pins, bool hasGroove) {
    view = sheet.Show(QORPartBuilder::GetRoot(MakePinned(pins, hasGroove)), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> heights;
    for (const QORMathPoint2D& pin : pins)
      heights.push_back(Create(DrwDimDistance, {{{0, 1000}}, {GetRim(pin), AnnPickAxis}}, {50, -40}));
    return heights;
  };
  const struct {
    const char* what;
    Pins beside;
    bool hadGroove = false;
  } sides[] = {{"hinges", {{84, 22}, {116, 22}, {1284, 22}, {1316, 22}}},
               {"bolts", {{8, 50}, {8, 500}, {1392, 50}, {1392, 500}}},
               {"bolts in line with the rows", {{68, 37}, {68, 523}, {1392, 37}, {1392, 523}}},
               {"no groove any more", {}, true}};
  for (const auto& [what, beside, hadGroove] : sides)
    for (const double higher : {pitch, 2 * pitch, -pitch}) {
      SCOPED_TRACE(testing::Message() << what << ", " << higher << " higher");
      const std::vector<QORIDrwDimDimension_var> heights = measure(lay(first, {front, back}, beside), hadGroove);
      const Pins after = lay(first + higher, {front, back}, beside);
      QORMoveLinksToDocument(sheet.GetContainer(), MakePinned(after)->GetDocId());
      for (std::size_t i = 0; i < heights.size(); ++i) Expect(heights[i], after[i].x);
      QORDeleteFeature(view);
    }

  // Made in another order, they may as well lack the first ones, and have got others at the far end.
  const std::vector<QORIDrwDimDimension_var> heights = measure(lay(first, {front, back}, {}), false);
  QORMoveLinksToDocument(sheet.GetContainer(), MakePinned(lay(first + pitch, {back, front}, {}))->GetDocId());
  QORUpdateContainer(sheet.GetContainer());
  for (std::size_t i = 0; i < heights.size(); ++i) {
    const double former = first + i % count * pitch, found = heights[i]->GetValue()->GetValue();
    EXPECT_TRUE(IsMarked(heights[i]) || found < former + pitch + 1e-6) << "from " << former << " to " << found;
  }
}

// In the mirror image of its panel, a field would stand there as well. All other holes tell that it has only moved.
TEST_F(PartDimension, KeepsTheSidesOfAPanelWhoseVentsMovePastItsMiddle) {
  constexpr double width = 700, height = 900, thickness = 2, pitch = 60, ventWidth = 40, lock = 600;
  constexpr auto make = [](double x, double y, int columns, int rows) {
    QORDocument* const document = QORPartBuilder::CreatePart("Panel");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, width, 0, 1, width, height, 1, 0, height}, thickness);
    QORPartBuilder::AddHole(tool, {lock, 800, thickness}, {0, 0, -1}, 20, thickness);
    for (int i = 0; i < columns * rows; ++i) {
      const double left = x + i % columns * pitch, low = y + i / columns * 25, right = left + ventWidth, top = low + 10;
      QORPartBuilder::AddPad(tool, {}, {left, low, 1, right, low, 1, right, top, 1, left, top}, thickness, 1);
    }
    return document;
  };
  const struct {
    int columns, rows;
    double from, to, higher;
  } cases[] = {{5, 8, 150, 246, 0}, {5, 8, 200, 220, 30}, {3, 3, 200, 350, 30}, {2, 2, 150, 390, 0}};
  for (const auto& [columns, rows, from, to, higher] : cases) {
    SCOPED_TRACE(testing::Message() << columns << " x " << rows << " vents from " << from << " to " << to);
    constexpr double low = 300;
    QORDocument *const document = make(from, low, columns, rows), *const next = make(to, low + higher, columns, rows);
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
    const Pick left{{0, 850}}, rim{{lock + 10, 800}, AnnPickAxis};
    const QORIDrwDimDimension_var toLock = Create(DrwDimDistance, {left, rim}, {300, 950}),
                                  toVents = Create(DrwDimDistance, {left, {{from, low + 3}}}, {100, -20}),
                                  up = Create(DrwDimDistance, {{{650, 0}}, {{from + 5, low}}}, {-20, 100});
    QORMoveLinksToDocument(sheet.GetContainer(), next->GetDocId());
    Expect(toLock, lock);
    Expect(toVents, to);
    Expect(up, low + higher);
    QORDeleteFeature(view);
  }
}

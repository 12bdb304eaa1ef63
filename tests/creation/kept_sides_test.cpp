// A distance to the outline of a shaft, a hole or a bore stays on its side of that, whatever moves or turns beside it.
#include <cmath>

#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "tests/creation/part_scene.h"

namespace {

class KeptSides : public PartDimension {
 protected:
  static constexpr double radius = 20;

  // Seen from around the z axis.
  static QORMathPlane FromAround(double degrees) {
    const double radians = degrees * QORDegreeToRadian;
    return {{0, 0, 0}, {std::cos(radians), std::sin(radians), 0}, {0, 0, 1}};
  }
  QORISpecObject_var AddShaft(const QORMathVector& across, const QORMathVector& along) const {
    return AddShaft(tool, across, along);
  }
  static QORISpecObject_var AddShaft(const QORISpecObject_var& tool, const QORMathVector& across,
                                     const QORMathVector& along) {
    // The profile is a rectangle that reaches from the axis out to 20 and is 60 long. Turned all
    // the way round, it gives a cylinder from the origin along the given direction.
    return QORPartBuilder::AddShaft(tool, {{0, 0, 0}, across, along}, {0, 0, 1, radius, 0, 1, radius, 60, 1, 0, 60},
                                    QOR2PI);
  }
  // On one side of it, or on the other one.
  static QORISpecObject_var AddKeyway(const QORISpecObject_var& tool, double across) {
    // The sketch lies 15 from the axis and faces away from it, at y = -15 for 1 and at y = 15 for
    // -1. The keyway is 6 wide and goes from a height of 40 to 55.
    return QORPartBuilder::AddPad(tool, {{0, -15 * across, 40}, {across, 0, 0}, {0, 0, 1}},
                                  {-3, 0, 1, 3, 0, 1, 3, 15, 1, -3, 15}, 40, 1);
  }
  void Show(const QORMathPlane& plane) { view = sheet.Show(QORPartBuilder::GetRoot(document), plane); }

  // The tool is taken from the document, so the document has to be declared first.
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
};

// The keyway has the only plane walls along the shaft.
TEST_F(KeptSides, AreThoseOfABoreWhateverTheKeywayDoes) {
  AddShaft({1, 0, 0}, {0, 0, 1});
  // Origin and directions of a sketch plane that goes round the z axis, 15 away from it. The first
  // direction turns along, so the sketch faces outwards at any angle. At 0 degrees it is the plane
  // that the keyway is made with.
  const auto turnTo = [](double degrees) {
    const double c = std::cos(degrees * QORDegreeToRadian), s = std::sin(degrees * QORDegreeToRadian);
    return std::vector<double>{15 * c, 15 * s, 10, -s, c, 0, 0, 0, 1};
  };
  const QORISpecObject_var keyway =
      QORPartBuilder::AddPad(tool, {{15, 0, 10}, {0, 1, 0}, {0, 0, 1}}, {-3, 0, 1, 3, 0, 1, 3, 20, 1, -3, 20}, 40, 1);
  QORPartBuilder::AddHole(tool, {5, 0, 60}, {0, 0, -1}, 8, 15);
  Show(Sheet::Front());
  const QORIDrwDimDimension_var near = Create(DrwDimDistance, {{{1, 50}}, {{radius, 5}, AnnPickAxis}}, {10, 80}),
                                far = Create(DrwDimDistance, {{{9, 50}}, {{radius, 5}, AnnPickAxis}}, {10, 90});
  for (const double keyAt : {90, 180, 270, 0})
    for (const double degrees : {113, 0, -113, 0}) {
      SCOPED_TRACE(testing::Message() << "keyway at " << keyAt << ", seen from " << degrees);
      QORFields(keyway).SetReals("Plane", turnTo(keyAt));
      view->GetGenerationData()->SetPlane(FromAround(degrees));
      // Seen from behind, the bore shows on the other side of the axis with its left and right
      // swapped. At 113 degrees its middle is at -1.95, so the near side is at -1.95 + 4 = 2.05
      // and the far one at -5.95.
      const double c = std::cos(degrees * QORDegreeToRadian), side = c > 0 ? 1 : -1;
      Expect(near, std::abs(5 * c - 4 * side));
      Expect(far, std::abs(5 * c + 4 * side));
    }
}

// A cross hole has one rim on either side. The keyways tell how the shaft lies, from the first one on.
TEST_F(KeptSides, AreThoseOfARimWhateverKeywaysComeAndGo) {
  AddShaft({1, 0, 0}, {0, 0, 1});
  QORPartBuilder::AddPad(tool, {{0, 0, 5}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 25}, 5);
  QORPartBuilder::AddHole(tool, {30, 0, 30}, {-1, 0, 0}, 8, 60);
  Show(Sheet::Front());
  // At a height of 32 the rim is 2 above the centre of the hole, where y * y = 16 - 4 = 12. So it
  // is picked at x = 19.70.
  const double atRim = std::sqrt(radius * radius - 12);
  const QORIDrwDimDimension_var near = Create(DrwDimDistance, {{{atRim, 32}}, {{radius, 50}}}, {10, 80}),
                                far = Create(DrwDimDistance, {{{-atRim, 32}}, {{radius, 50}}}, {10, 90});
  // The rim is furthest from the outline at the height of its centre, where y is 4 and x =
  // sqrt(384) = 19.60. That makes 0.40 for the near rim and 39.60 for the far one.
  const double depth = radius - std::sqrt(radius * radius - 16);
  const auto expect = [&] {
    Expect(near, depth);
    Expect(far, 2 * radius - depth);
  };
  expect();
  QORDocument* const drawing = QORILinkableObject_var(sheet.GetContainer())->GetDocument();
  QORISpecObject_var former;
  for (const double across : {1, -1, 1}) {
    SCOPED_TRACE(across);
    // The new keyway is cut before the former one goes, so that there is still one to tell how the
    // shaft lies.
    const QORISpecObject_var keyway = AddKeyway(tool, across);
    expect();
    // The former keyway is deleted while the drawing is closed, so the dimensions meet the change
    // only when it is loaded. In the first round there is none to delete yet.
    drawing->Close();
    QORUndoManager::Begin();
    if (former) QORDeleteFeature(former);
    QORUndoManager::Commit();
    drawing->Load();
    expect();
    QORUndoManager::Undo();
    expect();
    QORUndoManager::Redo();
    expect();
    former = keyway;
  }
}

// A branch and its pipe lie in one plane, and look like their mirror image.
TEST_F(KeptSides, AreThoseOfABranchThatTurnsALittle) {
  constexpr double length = 60, half = 10;
  QORPartBuilder::AddPad(tool, {{0, 0, -50}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, radius}, 100);
  const QORISpecObject_var branch = QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, half}, length);
  const auto turn = [&](double degrees) {
    // The normal of this plane is (cos, sin, 0), so the branch leaves the pipe at the given angle
    // to the x axis.
    const double radians = degrees * QORDegreeToRadian;
    Lay(branch, {{0, 0, 0}, {-std::sin(radians), std::cos(radians), 0}, {0, 0, 1}});
  };
  const auto findEnd = [](double degrees, double left) {
    return QORMathPoint2D(length, left).Rotated({}, degrees * QORDegreeToRadian);
  };
  turn(20);
  Show(Sheet::Top());
  struct Height {
    QORIDrwDimDimension_var dimension;
    double left;
  };
  std::vector<Height> heights;
  for (const double left : {-half, half}) {
    // The end is picked at 9 beside the axis of the branch, close to the corner at 10 that is
    // meant. Expected is the height of the corner itself: at 20 degrees 60 * sin + 10 * cos =
    // 29.92, and 11.12 for the other one.
    const QORMathPoint2D onRim(0, -radius), atEnd = findEnd(20, 0.9 * left), place(100, 0);
    const auto axis = Select(view, {FindItem(onRim), onRim, AnnPickAxis}), end = Select(view, {FindItem(atEnd), atEnd});
    heights.push_back(
        {QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, {axis.get(), end.get()}, &place.x, DrwDimYMeasure,
                                                   DrwDimYRep, nullptr, QORDrwDimFactory::Associative, 0, false),
         left});
  }
  // Towards 80 degrees both corners come to nearly the same height, 57.35 and 60.82, and on the
  // way back the steps are larger.
  for (const double degrees : {20, 35, 50, 65, 80, 50, 20}) {
    SCOPED_TRACE(degrees);
    turn(degrees);
    for (const auto& [dimension, left] : heights) Expect(dimension, findEnd(degrees, left).y);
  }
}

// The next revision lacks the first keyway, and the second one has its number there.
TEST_F(KeptSides, AreThoseOfARimInARevisionWithoutTheKeywayThatToldHowItLies) {
  QORDocument* const next = QORPartBuilder::CreatePart("Shaft");
  for (const QORISpecObject_var& each : {tool, QORPartBuilder::GetTool(next)}) {
    AddShaft(each, {1, 0, 0}, {0, 0, 1});
    // Only the first revision gets the keyway at y = -15. The one at y = 15 is the second there
    // but the first in the next revision, where it must not be taken for the one that is gone.
    if (each == tool) AddKeyway(each, 1);
    AddKeyway(each, -1);
    QORPartBuilder::AddHole(each, {30, 0, 30}, {-1, 0, 0}, 8, 60);
  }
  Show(Sheet::Front());
  const double atRim = std::sqrt(radius * radius - 12);
  const QORIDrwDimDimension_var near = Create(DrwDimDistance, {{{atRim, 32}}, {{radius, 50}}}, {10, 80}),
                                far = Create(DrwDimDistance, {{{-atRim, 32}}, {{radius, 50}}}, {10, 90});
  const double depth = radius - std::sqrt(radius * radius - 16);
  for (QORDocument* const shown : {document, next, document}) {
    QORMoveLinksToDocument(sheet.GetContainer(), shown->GetDocId());
    Expect(near, depth);
    Expect(far, 2 * radius - depth);
  }
}

// It was the oldest feature to tell how the shaft lies. The flat that is left was drawn from its other side.
TEST_F(KeptSides, AreThoseOfTheShaftWhenItsKeywayIsRemoved) {
  AddShaft({1, 0, 0}, {0, 0, 1});
  const QORISpecObject_var keyway =
      QORPartBuilder::AddPad(tool, {{0, -15, 10}, {1, 0, 0}, {0, 0, 1}}, {-3, 0, 1, 3, 0, 1, 3, 20, 1, -3, 20}, 40, 1);
  const auto addFlat = [](const QORISpecObject_var& to) {
    // Takes away what lies beyond x = 15 from a height of 40 upwards. The right outline is then 40
    // long and the left one 60, which tells them apart.
    QORPartBuilder::AddPad(to, {{30, -30, 40}, {-1, 0, 0}, {0, 0, 1}}, {0, 0, 1, 15, 0, 1, 15, 20, 1, 0, 20}, 60, 1);
  };
  addFlat(tool);
  Show(Sheet::Front());
  const QORIDrwDimDimension_var right = Create(DrwDimLength, {{{radius, 20}}}, {40, 20}),
                                left = Create(DrwDimLength, {{{-radius, 20}}}, {-40, 20});
  Expect(right, 40);
  Expect(left, 60);
  QORDocument* const drawing = QORILinkableObject_var(sheet.GetContainer())->GetDocument();
  drawing->Close();
  drawing->Load();
  QORUndoManager::Begin();
  QORDeleteFeature(keyway);
  // Who drags them right away has them built before the next update of the sheet.
  for (const QORIDrwDimDimensionMdl_var dragged : {right, left}) dragged->Build(DrwOriginOwnGeometry);
  Expect(right, 40);
  Expect(left, 60);
  QORUndoManager::Commit();
  QORUndoManager::Undo();
  Expect(right, 40);
  Expect(left, 60);
  // This revision never had the keyway, while the dimensions come from the part that got it back
  // with Undo.
  QORDocument* const next = QORPartBuilder::CreatePart("Shaft");
  AddShaft(QORPartBuilder::GetTool(next), {1, 0, 0}, {0, 0, 1});
  addFlat(QORPartBuilder::GetTool(next));
  QORMoveLinksToDocument(sheet.GetContainer(), next->GetDocId());
  Expect(right, 40);
  Expect(left, 60);
}

TEST_F(KeptSides, AreThoseOfAPinWhoseBlockIsTurnedHalfRound) {
  const QORISpecObject_var block = QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 50, 0, 1, 50, 40, 1, 0, 40}, 30);
  QORPartBuilder::AddShaft(tool, {{40, 20, 15}, {0, 1, 0}, {1, 0, 0}}, {0, 0, 1, 10, 0, 1, 10, 60, 1, 0, 60}, QOR2PI);
  // The flat takes away the upper outline of the pin from x = 80 on. The pin leaves the block at
  // 50 and ends at 100, so one outline is 30 long and the other 50.
  QORPartBuilder::AddPad(tool, {{80, 26, 0}, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1, 20, 0, 1, 20, 9, 1, 0, 9}, 30, 1);
  Show(Sheet::Top());
  const QORIDrwDimDimension_var withFlat = Create(DrwDimLength, {{{70, 30}}}, {70, 50}),
                                other = Create(DrwDimLength, {{{70, 10}}}, {70, -10});
  Expect(withFlat, 30);
  Expect(other, 50);
  // Half a turn about (25, 20) lays the block onto itself, but each of its side walls is now where
  // the opposite one was. The pin does not move, so its lengths must stay.
  Lay(block, {{50, 40, 0}, {-1, 0, 0}, {0, -1, 0}});
  Expect(withFlat, 30);
  Expect(other, 50);
}

TEST_F(KeptSides, AreTheSameOnesOfTwoHolesThatPassEachOther) {
  const struct {
    QORMathPlane plane;
    double height;
  } views[] = {{Sheet::Front(), 5}, {Sheet::Top(), 30}};
  for (const auto& [plane, height] : views) {
    view = sheet.Show(plate.GetRoot(), plane);
    const auto measure = [&](double first, double second) {
      return Create(DrwDimDistance, {{{first, height}}, {{second, height}}}, {40, 80});
    };
    const QORIDrwDimDimension_var left = measure(19, 60), right = measure(31, 80), overBoth = measure(19, 80),
                                  between = measure(31, 60);
    // At 90 the left hole reaches from 84 to 96, and the other one still from 60 to 80. Left to
    // left is then 24 and right to right 16. Over both it is 96 - 60 = 36 and between them 84 - 80
    // = 4, each to the opposite sides of those picked.
    for (const double x : {90, 25}) {
      SCOPED_TRACE(testing::Message() << "at " << x << ", picked at a height of " << height);
      Plate::MoveHole(plate.left, x, 30);
      const double pitch = std::abs(x - 70);
      Expect(left, std::abs(x - 6 - 60));
      Expect(right, std::abs(x + 6 - 80));
      Expect(overBoth, pitch + 16);
      Expect(between, pitch - 16);
    }
  }
}

// In between their outlines cross, and neither is beside the other.
TEST_F(KeptSides, AreTheSameOnesAgainWhenAHoleHasMovedThroughTheOutlineOfAnother) {
  // The centres are 33 apart in y and the radii add up to 16, so the holes never meet in the
  // plate. Only their outlines do, as seen from the front.
  Plate::MoveHole(plate.left, 25, 12);
  Plate::MoveHole(plate.right, 70, 45);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORIDrwDimDimension_var overBoth = Create(DrwDimDistance, {{{19, 5}}, {{80, 5}}}, {40, 30}),
                                between = Create(DrwDimDistance, {{{31, 5}}, {{60, 5}}}, {40, 40}),
                                left = Create(DrwDimDistance, {{{19, 5}}, {{60, 5}}}, {40, 50});
  // Where the hole stops on its way, the pitch is below 16 and nothing is expected. It stops
  // inside the other outline, right on the axis, on both sides of that, or also where the outlines
  // just cross.
  for (const std::vector<double>& way : std::vector<std::vector<double>>{{72}, {70}, {68, 72}, {55, 70, 85}})
    for (const double x : {90, 25}) {
      std::string moved;
      for (const double through : way) {
        Plate::MoveHole(plate.left, through, 12);
        // Without an update at each stop, the dimensions would only see where the hole ends up and
        // not the way there.
        QORUpdateContainer(sheet.GetContainer());
        moved += testing::PrintToString(through) + ", ";
      }
      SCOPED_TRACE(moved + testing::PrintToString(x));
      Plate::MoveHole(plate.left, x, 12);
      const double pitch = std::abs(x - 70);
      Expect(overBoth, pitch + 16);
      Expect(between, pitch - 16);
      Expect(left, std::abs(x - 6 - 60));
    }
}

// One stands behind the other, and shows to the left or to the right of it. However far the view turns at once, the way
// back leads to where it started.
TEST_F(KeptSides, AreTheSameOnesOfTwoHolesThatTheViewShowsPassingEachOther) {
  // The second hole stands 5 to the right of the first and 30 behind it. It passes the first at
  // about -9.5 degrees, where 5 * cos + 30 * sin is 0.
  constexpr double pitch = 5, depth = 30;
  Plate::MoveHole(plate.left, 25, 15);
  Plate::MoveHole(plate.right, 25 + pitch, 15 + depth);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const Pick behind{{25 + pitch + 10, 5}, AnnPickAxis};
  const QORIDrwDimDimension_var near = Create(DrwDimDistance, {{{31, 5}}, behind}, {30, 40}),
                                far = Create(DrwDimDistance, {{{19, 5}}, behind}, {30, 50});
  for (const double degrees : {-40, -100, 0, -100, -40, 0}) {
    SCOPED_TRACE(degrees);
    view->GetGenerationData()->SetPlane(FromAround(degrees));
    const double radians = degrees * QORDegreeToRadian;
    // From the front this is 5, so the distances are 1 and 11. At -40 degrees the axis shows 15.45
    // to the left instead, and the near side is the left one, 9.45 away.
    const double between = std::abs(pitch * std::cos(radians) + depth * std::sin(radians));
    Expect(near, std::abs(between - 6));
    Expect(far, between + 6);
  }
}

// Meanwhile one line shows both diameters of the shaft, and there is no way from the one to the other.
TEST_F(KeptSides, AreTheSameOnesOfAStepThatIsGoneForAWhile) {
  const QORISpecObject_var shaft = AddShaft({1, 0, 0}, {0, 0, 1});
  // With an upper radius of 20 the step has no width, and two points of the profile coincide.
  const auto turnTo = [&](double upper) {
    QORFields(shaft).SetReals("Profile", {0, 0, 1, radius, 0, 1, radius, 30, 1, upper, 30, 1, upper, 60, 1, 0, 60});
  };
  for (const bool isCut : {false, true}) {
    // The round before has left the upper radius at 15, so it is set back to 12, where the picks
    // are made.
    turnTo(12);
    Show(Sheet::Front());
    if (isCut) Sheet::Cut(view, {-30, 0, 30, 0});
    QORUpdateContainer(sheet.GetContainer());
    const QORIDrwDimDimension_var right = Create(DrwDimDistance, {{{radius, 5}}, {{12, 50}}}, {16, 80}),
                                  left = Create(DrwDimDistance, {{{-12, 50}}, {{-radius, 5}}}, {-16, 80}),
                                  over = Create(DrwDimDistance, {{{radius, 5}}, {{-12, 50}}}, {0, 90});
    // The upper half becomes as wide as the lower one, narrower and wider, and goes from 25 to 15
    // at once. At 25 it sticks out by 5, and the distance over the shaft is 45.
    for (const double upper : {radius, 12.0, 25.0, radius, 25.0, 15.0}) {
      SCOPED_TRACE(testing::Message() << upper << (isCut ? " in a section" : " in a view"));
      turnTo(upper);
      Expect(right, std::abs(radius - upper));
      Expect(left, std::abs(radius - upper));
      Expect(over, radius + upper);
    }
  }
}

// The holes of both plates have the same names.
TEST_F(KeptSides, AreTheSameOnesInTwoComponents) {
  const Plate other;
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORProductBuilder::AddInstance(root, plate.document, {});
  QORProductBuilder::AddInstance(root, other.document, {{}, {120, 0, 0}});
  view = sheet.Show(root, Sheet::Front());
  // The second plate is shifted by 120, so its left hole reaches from 139 to 151. That makes 151 -
  // 19 = 132 and 139 - 19 = 120.
  const QORIDrwDimDimension_var over = Create(DrwDimDistance, {{{19, 5}}, {{151, 5}}}, {60, 30}),
                                left = Create(DrwDimDistance, {{{19, 5}}, {{139, 5}}}, {60, 40});
  for (const double up : {1, -1}) {  // drilled from below, and from above again
    SCOPED_TRACE(up);
    // The hole starts at the opposite face and runs the other way. Its wall stays in the same
    // place, so the distances must not change.
    QORFields(plate.left).SetReals("Origin", {25, 30, up > 0 ? 0.0 : 10.0});
    QORFields(plate.left).SetReals("Direction", {0, 0, up});
    Expect(over, 132);
    Expect(left, 120);
  }
}

// The plate turns round its notch and its hole, or both of them turn where they are: neither passes the other.
TEST_F(KeptSides, AreTheSameOnesWhenSomethingTurnsHalfWayRoundInItsPlace) {
  // Lays the plate onto itself, as (x, y) goes to (100 - x, 60 - y). The floor of the notch stays
  // at y = 40 and the hole between 24 and 36, which makes 4 and 16.
  const QORMathPlane turned({100, 60, 0}, {-1, 0, 0}, {0, -1, 0});
  AddBox({40, 40}, {60, 70}, -1, 20, 1);
  Sheet::Update(view);
  const std::pair<QORIDrwDimDimension_var, double> toNotch[] = {
      {Create(DrwDimDistance, {{{50, 40}}, {{25, 36}}}, {0, 40}), 4},
      {Create(DrwDimDistance, {{{50, 40}}, {{25, 24}}}, {0, 40}), 16}};
  Lay(plate.pad, turned);
  for (const auto& [distance, value] : toNotch) Expect(distance, value);

  const Plate other;
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var first = QORProductBuilder::AddInstance(root, other.document, {}),
                        second = QORProductBuilder::AddInstance(root, other.document, {{}, {120, 0, 0}});
  view = sheet.Show(root, Sheet::Top());
  Sheet::Update(view);
  const QORIDrwDimDimension_var toNear = Create(DrwDimDistance, {{{31, 30}}, {{120, 5}}}, {60, 80}),
                                toFar = Create(DrwDimDistance, {{{19, 30}}, {{120, 5}}}, {60, 90});
  // Both components turn within the room that they take up. The hole of the first goes from 25 to
  // 75, and the left edge of the second from 120 to 220.
  QORProductBuilder::Move(first, {{{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, {100, 60, 0}});
  QORProductBuilder::Move(second, {{{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, {220, 60, 0}});
  // The same edge is still meant, though it is now at the right. The side of the hole that faces
  // it is at 81 and the other at 69, which makes 139 and 151.
  Expect(toNear, 220 - 75 - 6);
  Expect(toFar, 220 - 75 + 6);
}

// The pin lies in the outlines of the shaft, so there is no gap between the two that could come to the other side.
TEST_F(KeptSides, StayWhereTheyAreWhenAPinPassesTheAxisOfItsShaft) {
  AddShaft({1, 0, 0}, {0, 0, 1});
  constexpr double thickness = 4;
  const QORISpecObject_var pin =
      QORPartBuilder::AddPad(tool, {{0, 0, 60}, {1, 0, 0}, {0, 1, 0}}, {5, 2, 0, thickness}, 10);
  Show(Sheet::Front());
  struct Measured {
    double outline, wall;
    QORIDrwDimDimension_var distance;
  };
  std::vector<Measured> all;
  for (const double outline : {-radius, radius})
    for (const double wall : {-thickness, thickness})
      all.push_back({outline, wall, Create(DrwDimDistance, {{{outline, 30}}, {{2 + wall, 65}}}, {0, 80})});
  // The pin crosses the axis at 0, and its left wall stays the left one. From the outline at 20 to
  // the right wall it is 14 at first, and 18 when the pin is at -2.
  for (const double x : {-2, 3, -1}) {
    QORFields(pin).SetReals("Profile", {5, x, 0, thickness});
    for (const auto& [outline, wall, distance] : all) {
      SCOPED_TRACE(testing::Message() << "from " << outline << " to " << wall << " beside the axis at " << x);
      Expect(distance, std::abs(x + wall - outline));
    }
  }
}

// It looks the same from behind. Before it was shifted, neither side of the lower hole was the near one.
TEST_F(KeptSides, StayWhereTheyAreWhenTheHoleAboveIsTurnedRoundAndShifted) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORProductBuilder::AddInstance(root, plate.document, {});
  const QORIProduct_var upper = QORProductBuilder::AddInstance(root, plate.document, {});
  view = sheet.Show(root, Sheet::Front());
  for (const double side : {-6, 6})
    for (const double x : {15, 35}) {
      SCOPED_TRACE(testing::Message() << "from " << side << " beside the middle to " << x);
      // Puts the upper plate back straight above the lower one, so that both axes show at 25 again
      // when the next dimensions are made.
      QORProductBuilder::Move(upper, {{}, {0, 0, 40}});
      Sheet::Update(view);
      const Pick lower{{25 + side, 5}};
      const QORIDrwDimDimension_var toAxis = Create(DrwDimDistance, {lower, {{31, 45}, AnnPickAxis}}, {0, 60}),
                                    toOther = Create(DrwDimDistance, {lower, {{25 - side, 45}}}, {0, 70});
      // Half a turn and a shift by 25 + x bring the upper hole from 25 to x. For x = 15 and side =
      // 6, the picked side below is at 31, the axis above at 15 and its other side at 9: that
      // makes 16 and 22.
      QORProductBuilder::Move(upper, {{{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, {25 + x, 60, 40}});
      Expect(toAxis, std::abs(x - 25 - side));
      Expect(toOther, std::abs(x - 25 - 2 * side));
    }
}

// Seen on end, one circle lies in the other there. The pin comes to the other half of the shaft, and the far side of
// that goes there too.
TEST_F(KeptSides, AreThoseOfAPinThatMovesWhileItIsSeenOnEnd) {
  AddShaft({1, 0, 0}, {0, 0, 1});
  const QORISpecObject_var pin = QORPartBuilder::AddPad(tool, {{0, 0, 60}, {1, 0, 0}, {0, 1, 0}}, {5, 3, 1, 4}, 10);
  Show(Sheet::Front());
  const QORIDrwDimDimension_var toNear = Create(DrwDimDistance, {{{-radius, 30}}, {{-1, 65}}}, {0, 80}),
                                toFar = Create(DrwDimDistance, {{{-radius, 30}}, {{7, 65}}}, {0, 90});
  for (const double x : {1, -1, 2, -3, 3}) {
    SCOPED_TRACE(x);
    view->GetGenerationData()->SetPlane(Sheet::Top());
    QORUpdateContainer(sheet.GetContainer());
    QORFields(pin).SetReals("Profile", {5, x, 3, 4});
    QORUpdateContainer(sheet.GetContainer());
    view->GetGenerationData()->SetPlane(Sheet::Front());
    // Measured from the outline that is further from the pin. At x = -1 the pin reaches from -5 to
    // 3, and the distances from the outline at 20 are 17 and 25, just as they are from -20 at x =
    // 1.
    Expect(toNear, radius + std::abs(x) - 4);
    Expect(toFar, radius + std::abs(x) + 4);
  }
}

// To the circle that shows meanwhile, the smallest distance is another one.
TEST_F(KeptSides, AreThoseOfASmallestDistanceToAHoleThatMovesWhileItIsSeenOnEnd) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // Hides the radius of the shaft: this is the one of the right hole in the plate.
  constexpr double radius = 10;
  const Pick wall{{0, 5}};
  const QORIDrwDimDimension_var toNear = Create(DrwDimDistanceMin, {wall, {{70 - radius, 5}}}, {30, -20}),
                                toFar = Create(DrwDimDistanceMin, {wall, {{70 + radius, 5}}}, {30, -30});
  const QORMathPlane behind({0, 0, 0}, {-1, 0, 0}, {0, 0, 1}), below({0, 0, 0}, {-1, 0, 0}, {0, 1, 0});
  // In each round the hole moves while it shows as a circle, and is then seen from the side. From
  // behind, with the hole at 72, the distances are 62 and 82, and from the front they are 60 and
  // 80 again.
  for (const auto& [onEnd, x, plane] : {std::tuple(Sheet::Top(), 72, behind), {below, 70, Sheet::Front()}}) {
    SCOPED_TRACE(x);
    view->GetGenerationData()->SetPlane(onEnd);
    QORUpdateContainer(sheet.GetContainer());
    Plate::MoveHole(plate.right, x, 30);
    QORUpdateContainer(sheet.GetContainer());
    view->GetGenerationData()->SetPlane(plane);
    Expect(toNear, x - radius);
    Expect(toFar, x + radius);
  }
}

// From its end the shaft is a circle, and the hole across it two lines.
TEST_F(KeptSides, LieAcrossFromEachOtherWhenACrossHoleTurns) {
  AddShaft({1, 0, 0}, {0, 0, 1});
  constexpr double aside = 0.4, bore = 3;
  const QORISpecObject_var hole = QORPartBuilder::AddHole(tool, {aside, -30, 30}, {0, 1, 0}, 2 * bore, 60);
  Show(Sheet::Top());
  const QORIDrwDimDimension_var over = Create(DrwDimDistance, {{{aside + bore, 0}}, {{-radius, 0}}}, {0, 40}),
                                rest = Create(DrwDimDistance, {{{aside + bore, 0}}, {{radius, 0}}}, {0, 50});
  for (const double degrees : {90, 0, -90, 180, 0}) {
    SCOPED_TRACE(degrees);
    const double c = std::cos(degrees * QORDegreeToRadian), s = std::sin(degrees * QORDegreeToRadian);
    // Origin and direction go round the z axis together, so the hole keeps its distance of 0.4
    // from it.
    QORFields(hole).SetReals("Origin", {aside * c + 30 * s, aside * s - 30 * c, 30});
    QORFields(hole).SetReals("Direction", {-s, c, 0});
    QORUpdateContainer(sheet.GetContainer());
    const auto read = [](const QORIDrwDimDimension_var& dimension) { return dimension->GetValue()->GetValue(); };
    // One side of the hole is 3.4 from the axis and the other 2.6. The tolerance allows both, so
    // 22.6 is as good as 23.4. The two dimensions differ by about 6 and still cannot be mistaken
    // for each other.
    EXPECT_NEAR(read(over), radius + bore, aside + 1e-6);
    EXPECT_NEAR(read(rest), radius - bore, aside + 1e-6);
  }
}

// The one shows its other end when it is seen from further round.
TEST_F(KeptSides, LieAcrossFromEachOtherAboutOneAxis) {
  AddShaft({0, 0, 1}, {1, 0, 0});
  constexpr double bore = 3;
  QORPartBuilder::AddHole(tool, {30, -30, 0}, {0, 1, 0}, 2 * bore, 60);
  constexpr double start = 40;
  const double c = std::cos(start * QORDegreeToRadian);
  Show(FromAround(start));
  const QORIDrwDimDimension_var across = Create(DrwDimDistance, {{{10 * c, -radius}}, {{30 * c, bore}}}, {-30, 0}),
                                beside = Create(DrwDimDistance, {{{10 * c, -radius}}, {{30 * c, -bore}}}, {-40, 0});
  for (const double degrees : {137, 40, -40, 220, 40}) {
    SCOPED_TRACE(degrees);
    view->GetGenerationData()->SetPlane(FromAround(degrees));
    // Heights are the same from all around: the outline is at -20 and the sides of the hole at 3
    // and -3, which makes 23 and 17.
    Expect(across, radius + bore);
    Expect(beside, radius - bore);
  }
}

// The upper rim of a pin shows beside the axis as soon as the view leans. Neither side of the shaft was the near one.
TEST_F(KeptSides, StayWhereTheyAreWhenAPinLeavesTheAxisOfItsShaft) {
  constexpr double height = 30, thickness = 3, length = 60;
  for (const double end : {radius, 12.0}) {
    QORDocument* const other = QORPartBuilder::CreatePart("Shaft");
    const QORISpecObject_var ofOther = QORPartBuilder::GetTool(other);
    QORPartBuilder::AddShaft(ofOther, {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}},
                             {0, 0, 1, radius, 0, 1, end, length, 1, 0, length}, QOR2PI);
    QORPartBuilder::AddPad(ofOther, {}, {5, 30, 0, thickness}, height);
    view = sheet.Show(QORPartBuilder::GetRoot(other), Sheet::Top());
    Sheet::Update(view);
    // Square to the line from (0, 20) to (60, end). It points straight up for the cylinder, and
    // leans along the shaft where that narrows to 12.
    const QORMathDirection2D across(radius - end, length);  // to the outline
    struct Measured {
      int outline, wall;  // 0: the middle of the pin
      QORIDrwDimDimension_var distance;
    };
    std::vector<Measured> all;
    for (const int outline : {1, -1})
      for (const int wall : {-1, 0, 1}) {
        // The place on the circle that is nearest to the outline for 1, and furthest from it for
        // -1. For the middle another place on the rim will do, as its axis is picked.
        const QORMathPoint2D onWall(30 + wall * thickness * across.x,
                                    outline * thickness * (wall ? wall * across.y : 1));
        const Pick pin{onWall, wall ? AnnPickElement : AnnPickAxis};
        all.push_back(
            {outline, wall, Create(DrwDimDistance, {{{6, outline * (0.9 * radius + 0.1 * end)}}, pin}, {70, 0})});
      }
    for (const double degrees : {0, 20, 0, -20, 0}) {
      const double c = std::cos(degrees * QORDegreeToRadian), s = std::sin(degrees * QORDegreeToRadian);
      // The view leans about the axis of the shaft, so the outlines of the shaft stay in place,
      // while the upper rim of the pin moves by 30 * s.
      view->GetGenerationData()->SetPlane({{0, 0, 0}, {1, 0, 0}, {0, c, s}});
      for (const auto& [outline, wall, distance] : all) {
        SCOPED_TRACE(testing::Message() << "down to " << end << ", seen from " << degrees << ", outline " << outline
                                        << ", wall " << wall);
        // From the middle of the upper rim to the outline. For the cylinder at 20 degrees this is
        // 20 - 10.26 = 9.74 on one side and 30.26 on the other.
        const double toMiddle = QORMathVector2D(-30, radius - outline * height * s) * across;
        // The rim shows as an ellipse with half axes of 3 and 3 * c. The root gives how far it
        // reaches towards the outline, 2.82 for the cylinder at 20 degrees.
        Expect(distance, std::abs(toMiddle - wall * thickness * std::hypot(across.x, c * across.y)));
      }
    }
  }
}

// The distance from a hole to the arch above it leans as the plate gets another width. Its line stays beside the hole.
TEST_F(KeptSides, HaveTheirLineOnOneSideWhenAnArchGetsAnotherWidthAndGoesBack) {
  // The arch runs through (0, 60), (width / 2, 80) and (width, 60). Its middle moves with the
  // width while the hole stays at x = 50, so only at 100 is one straight above the other.
  const auto setWidth = [this](double width) {
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, width, 0, 1, width, 60, 2, width / 2, 80, 0, 60});
    QORUpdateContainer(sheet.GetContainer());
  };
  Plate::MoveHole(plate.left, 50, 30);
  setWidth(100);
  const double radius = 72.5;  // of the arch, around (50, 7.5)
  // The picks lie aside from the shortest way, which goes from the top of the hole at 36 to the
  // top of the arch at 80 and is 44 long.
  const Pick rim{{46.4, 34.8}}, arch{{70, 7.5 + std::sqrt(radius * radius - 400)}};
  for (const double place : {42, 58}) {
    const QORIDrwDimDimension_var height = Create(DrwDimDistance, {rim, arch}, {place, 60});
    Expect(height, 44);
    for (const double width : {97, 99, 101, 103, 105, 108}) {
      setWidth(width);
      setWidth(100);
      Expect(height, 44);
      // The line was placed 8 to the left or to the right of the middle of the hole, and must not
      // come back on the opposite side.
      EXPECT_NEAR(GetLineEnds(height).first.x, place, 1e-6) << "after a width of " << width;
    }
    QORDeleteFeature(height);
  }
}

// A cloth whose side is bowed is measured up to its upper corner. In one size the side runs upright there.
TEST_F(KeptSides, AreNoneOfABowedEdgeThatIsMeasuredAtItsEnd) {
  const auto getPlaceBelow = [](double corner, double aside) { return QORMathPoint2D(corner - aside, 50); };
  const auto draw = [&](double corner, double aside) {
    const QORMathPoint2D below = getPlaceBelow(corner, aside);
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 60, 1, corner, 60, 2, below.x, below.y, 0, 0});
  };
  // A circle around (-144, 60) passes through the corner at (12, 60) and through the origin, as
  // 144 * 144 + 60 * 60 = 156 * 156. It runs upright at the corner, and is 0.32 further left at a
  // height of 50.
  constexpr double radius = 156;  // about a place that lies level with the corner
  const double upright = radius - std::sqrt(radius * radius - 100);
  draw(20, 2);
  QORUpdateContainer(sheet.GetContainer());
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{getPlaceBelow(20, 2)}, {{100, 50}}}, {60, 80});
  for (const auto& [corner, aside] : {std::pair(20.0, 2.0), {12.0, upright}, {20.0, 2.0}, {16.0, 2.0}}) {
    SCOPED_TRACE(corner);
    draw(corner, aside);
    // The side was picked at a height of 50, but the width counts from the corner: 80, 88, 80 and
    // 84. The sizes after the upright one show whether the dimension still holds on to the corner.
    Expect(width, 100 - corner);
  }
}

}  // namespace

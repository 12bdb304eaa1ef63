// A component shows a part that was drawn from another side, and was put in so that nothing moves. Most parts are
// symmetrical, so that their own axes leave open which hole or side is which: the place in the assembly tells.
#include <cmath>

#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

// A house holds a post and a plate, and the dimensions run from the post, which stays. Draw makes
// a shape in other axes, and Put is mostly given the position times the inverse of these axes, so
// that both cancel: a point p is drawn at axes * p and lands at position * p. A dimension that
// followed the numbers or own coordinates of a hole could then go to the wrong one. Put works on
// the member component, so a test with two of them assigns that first.
class PutInPlace : public PartDimension {
 protected:
  struct Shape {
    const char* name;
    QORRawColldouble profile;
    std::vector<QORMathPoint> holes;
  };
  static constexpr double thickness = 10;

  // Its features are drawn in the order of their numbers, as it lies after the motion.
  static QORDocument* Draw(const Shape& shape, const QORMathTransformation& motion, bool isLastFirst) {
    // Two calls give two documents, even for the same shape and name, so that plates drawn alike
    // are still different parts.
    QORDocument* const document = QORPartBuilder::CreatePart(shape.name);
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, motion * QORMathPlane(), shape.profile, thickness);
    // Reversed, the hole that is listed first gets the later number, so that the order of the
    // features doesn't tell which is which either.
    std::vector<QORMathPoint> holes = shape.holes;
    if (isLastFirst) std::ranges::reverse(holes);
    // The direction is moved along with the place, or else the holes of an upright plate would not
    // run through its thickness.
    for (const QORMathPoint& each : holes)
      QORPartBuilder::AddHole(tool, motion * each, motion * QORMathVector(0, 0, 1), 12, thickness);
    return document;
  }
  static QORMathTransformation Turn(const QORMathPoint& centre, const QORMathVector& axis, double degrees) {
    return QORMathTransformation::Rotation({centre, axis}, degrees * QORDegreeToRadian);
  }

  // The part is exchanged first and moved second. No update is asked for here: that is left to the
  // test.
  void Put(QORDocument* part, const QORMathTransformation& position) const {
    const QORIProduct_var root = QORPartBuilder::GetRoot(part);
    QORFields(component).SetObject("Reference", root);
    QORProductBuilder::Move(component, position);
  }
  void ShowBeside(QORDocument* part) {
    QORDocument* const post = QORPartBuilder::CreatePart("Post");
    // The left side stands at x = -100, where the distances start. The right side leans from -70
    // to -90 and passes (-80, 0), which gives the angles a line that is neither along nor across
    // the plate.
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(post), {}, {-100, -90, 1, -70, -90, 1, -90, 90, 1, -100, 90}, 50);
    QORProductBuilder::AddInstance(house, post);
    // Kept in the member for Put. Another call adds a further post and plate, and the former ones
    // stay in the house unless the test removes them.
    component = QORProductBuilder::AddInstance(house, part, position);
    view = sheet.Show(house, Sheet::Top());
  }

  // Its holes are equally far from either end, as 580 - 380 = 200. Half a turn about (290, 60)
  // therefore lays the plate on itself with the holes exchanged.
  static Shape Plate() { return {"Plate", {0, 0, 1, 580, 0, 1, 580, 120, 1, 0, 120}, {{200, 60, 0}, {380, 60, 0}}}; }
  // Symmetrical in the same way about (320, 75), with each hole 220 from its end.
  static Shape Larger() { return {"Plate", {0, 0, 1, 640, 0, 1, 640, 150, 1, 0, 150}, {{220, 75, 0}, {420, 75, 0}}}; }

  const QORIProduct_var house = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("House"));
  // The plate starts at x = 20, so that its near hole is at 220, which is 320 from the post's side
  // at -100.
  const QORMathTransformation position{{}, {20, 0, 0}};
  QORIProduct_var component;
};

}  // namespace

TEST_F(PutInPlace, APartThatWasDrawnFromAnotherSideKeepsItsMeasuresAndNotes) {
  const Shape plate = Plate();
  QORDocument* const first = Draw(plate, {}, false);
  ShowBeside(first);
  // The first point is off the hole's centre (220, 60) by (3.6, 4.8), which is just its radius of
  // 6.
  const QORMathPoint2D rim(223.6, 64.8), edge(120, 120);
  const QORIDrwDimDimension_var toHole = Create(DrwDimDistance, {{{-100, 0}}, {rim, AnnPickAxis}}, {0, 200}),
                                toSide = Create(DrwDimDistance, {{{-100, 0}}, {{20, 30}}}, {0, 220}),
                                slope = Create(DrwDimAngle, {{{-80, 0}}, {edge}}, {100, 160});
  // It only has to stay as it is, so the first measure serves as the expected one.
  const double angle = slope->GetValue()->GetValue();
  const std::pair<QORMathPoint2D, QORIDrwLeader_var> notes[] = {{rim, WriteNote(view, rim, FindItem(rim))},
                                                                {edge, WriteNote(view, edge, FindItem(edge))}};
  const auto expectAll = [&] {
    Expect(toHole, 320);
    Expect(toSide, 120);
    Expect(slope, angle);
    for (const auto& [place, note] : notes) EXPECT_LT(note->GetPoint(1).DistanceTo(place), 1e-6);
  };
  const QORMathPoint middle(290, 60, thickness / 2);
  // The first turn lays the plate on itself, so that the hole drawn at 380 stands where the one at
  // 200 stood. The second leads to negative coordinates. The third exchanges the long sides as
  // well as the upper and lower faces, and the last one sets the plate on edge in its own
  // document.
  const struct {
    const char* what;
    QORMathTransformation axes;
  } sides[] = {{"from its other end", Turn(middle, {0, 0, 1}, 180)},
               {"from its other corner", Turn({}, {0, 0, 1}, 180)},
               {"from behind", Turn(middle, {1, 0, 0}, 180)},
               {"upright", Turn({}, {1, 0, 0}, 90)}};
  for (const auto& [what, axes] : sides)
    for (const bool isLastFirst : {false, true}) {
      SCOPED_TRACE(what);
      // The checks are made before the step is closed, and again after it is undone and redone,
      // since the dimensions must find their hole in both directions.
      QORUndoManager::Begin();
      Put(Draw(plate, axes, isLastFirst), position * axes.Inverse());
      expectAll();
      QORUndoManager::Commit();
      QORUndoManager::Undo();
      expectAll();
      QORUndoManager::Redo();
      expectAll();
      // Back to the part on which the dimensions were made, so that each way starts from the same
      // state.
      Put(first, position);
      expectAll();
    }
}

// Of another make, nothing has the size that it had.
TEST_F(PutInPlace, AnotherSizeThatWasDrawnFromAnotherSideKeepsItsMeasures) {
  QORDocument* const first = Draw(Plate(), {}, false);
  ShowBeside(first);
  const QORIDrwDimDimension_var toHole = Create(DrwDimDistance, {{{-100, 0}}, {{223.6, 64.8}, AnnPickAxis}}, {0, 200}),
                                toSide = Create(DrwDimDistance, {{{-100, 0}}, {{20, 30}}}, {0, 220}),
                                width = Create(DrwDimLength, {{{20, 30}}}, {0, 60});
  const QORMathTransformation lying = Turn({}, {0, 0, 1}, 90), upright = Turn({}, {1, 0, 0}, 90);
  // A product applies its right factor first: lying * upright sets the plate up and then turns it
  // about the vertical.
  for (const QORMathTransformation& axes : {lying, Turn({}, {0, 0, 1}, 180), upright, lying * upright, upright * lying})
    for (const bool isLastFirst : {false, true}) {
      Put(Draw(Larger(), axes, isLastFirst), position * axes.Inverse());
      // The near hole is now 220 from the end: 100 + 20 + 220 = 340. The other one would give 540.
      Expect(toHole, 340);
      Expect(toSide, 120);
      Expect(width, 150);
      Put(first, position);
      Expect(toHole, 320);
    }
  const QORMathTransformation turned = position * lying;  // in the assembly, as well
  Put(Draw(Larger(), {}, false), turned);
  // Only the length is asked for here. The side now lies at right angles to that of the post, so
  // that there is no distance between them to compare.
  Expect(width, 150);
}

// Who exchanges it first sees it lie askew, and then moves it, with the assembly up to date each time. Once a drawing
// has followed, it turns by itself.
TEST_F(PutInPlace, APartIsPutThereInSeveralSteps) {
  QORDocument* const first = Draw(Plate(), {}, false);
  ShowBeside(first);
  const QORIDrwDimDimension_var toHole = Create(DrwDimDistance, {{{-100, 0}}, {{223.6, 64.8}, AnnPickAxis}}, {0, 200});
  // The distance to the picked hole, where it belongs and after half a turn of the plate. For the
  // larger one these are 120 + 220 and 120 + 420.
  const struct {
    Shape shape;
    QORMathPoint middle;
    double near, far;
  } plates[] = {{Plate(), {290, 60, 0}, 320, 500}, {Larger(), {320, 75, 0}, 340, 540}};
  for (const auto& [shape, middle, near, far] : plates) {
    const QORMathTransformation axes = Turn({}, {0, 0, 1}, 180), above({}, {0, 700, 0});
    QORDocument* const next = Draw(shape, axes, false);
    // With the first step the plate lies from x = -560 to 20 and from y = -120 to 0, as its axes
    // aren't undone yet. The second takes it away, and the third puts it in place.
    for (const QORMathTransformation& step : {position, above * position, position * axes.Inverse()}) {
      Put(next, step);
      // This updates the assembly and not the sheet, so that the steps between are past when the
      // drawing follows.
      QORUpdateContainer(QORISpecObject_var(house)->GetFeatContainer());
    }
    Expect(toHole, near);
    // Read from the right: the axes are undone, the plate is turned about its middle, and then put
    // in position. As the drawing has followed before, this is a real turn, and the dimension goes
    // along with its hole to the far end.
    Put(next, position * Turn(middle, {0, 0, 1}, 180) * axes.Inverse());
    Expect(toHole, far);
    Put(next, position * axes.Inverse());
    Expect(toHole, near);
    Put(first, position);
    Expect(toHole, 320);
  }
}

// Two components are put in their places, with the assembly up to date. Then one moves on, before a drawing follows.
TEST_F(PutInPlace, APartKeepsItsMeasuresWhereItMovesOnFromItsPlace) {
  const QORMathTransformation above({}, {0, 300, 0}), aside({}, {300, 0, 0}), turn = Turn({290, 60, 0}, {0, 0, 1}, 180);
  for (const QORMathTransformation& axes : {QORMathTransformation(), Turn({}, {0, 0, 1}, 180), Turn({}, {1, 0, 0}, 90)})
    for (const auto& [motion, moved] : {std::pair(aside, 620), {turn, 500}}) {
      QORDocument *const first = Draw(Plate(), {}, false), *const next = Draw(Plate(), axes, true);
      ShowBeside(first);
      const QORIProduct_var staying = component,
                            moving = QORProductBuilder::AddInstance(house, first, above * position);
      // Shown again, since the view that ShowBeside made is older than the second component.
      view = sheet.Show(house, Sheet::Top());
      const QORIDrwDimDimension_var toHole =
                                        Create(DrwDimDistance, {{{-100, 0}}, {{223.6, 64.8}, AnnPickAxis}}, {0, 200}),
                                    toOther =
                                        Create(DrwDimDistance, {{{-100, 0}}, {{223.6, 364.8}, AnnPickAxis}}, {0, 500});
      Put(next, position * axes.Inverse());
      component = moving;
      // It first takes the former part's place and then goes on. By aside its hole comes to 320 +
      // 300 = 620, by the turn to 500. After the turn the other hole stands at the old place, so
      // that the last state alone would mislead.
      for (const QORMathTransformation& step : {position, position * motion}) {
        Put(next, above * step * axes.Inverse());
        QORUpdateContainer(QORISpecObject_var(house)->GetFeatContainer());
      }
      Expect(toHole, 320);
      Expect(toOther, moved);
      // The house serves all rounds, and the next plates would lie in the same places as these.
      for (const QORIProduct_var& each : {staying, moving}) QORProductBuilder::RemoveInstance(each);
    }
}

TEST_F(PutInPlace, AHexagonalPlateKeepsItsAngles) {
  const Shape nut{"Nut", ToProfile(DrawPolygon({}, 60, 6)), {}};
  ShowBeside(Draw(nut, {}, false));
  // The middle of the side between the corners (-60, 0) and (-30, 52), moved by 20 as the
  // component is.
  const QORIDrwDimDimension_var slope = Create(DrwDimAngle, {{{-80, 0}}, {{20 - 45, 15 * std::sqrt(3)}}}, {-50, 60});
  const double angle = slope->GetValue()->GetValue();
  // By these angles the hexagon falls on itself, so that the outline alone can't tell its sides
  // apart.
  for (const double degrees : {60, 120, 180, 240, 300}) {
    SCOPED_TRACE(degrees);
    const QORMathTransformation axes = Turn({}, {0, 0, 1}, degrees);
    Put(Draw(nut, axes, false), position * axes.Inverse());
    Expect(slope, angle);
    Put(Draw(nut, {}, false), position);
    Expect(slope, angle);
  }
}

// Each time it may be put in otherwise, and it may have changed since.
TEST_F(PutInPlace, TwoPartsInTurnKeepTheirMeasures) {
  QORDocument *const first = Draw(Plate(), {}, false), *const next = Draw(Plate(), {}, false);
  const QORISpecObject_var tool = QORPartBuilder::GetTool(next);
  ShowBeside(first);
  const QORIDrwDimDimension_var toHole = Create(DrwDimDistance, {{{-100, 0}}, {{223.6, 64.8}, AnnPickAxis}}, {0, 200});
  const QORMathTransformation turn = Turn({290, 60, thickness / 2}, {0, 0, 1}, 180);
  // Put in straight, the part has its first hole at the near place, and turned, its second. The
  // placing is repeated once and changed both ways: a pairing kept from the straight one would
  // give 500 for the turned one.
  for (const bool isTurned : {false, true, true, false}) {
    SCOPED_TRACE(isTurned);
    Put(next, isTurned ? position * turn : position);
    Expect(toHole, 320);
    Put(first, position);
    Expect(toHole, 320);
  }
  Put(next, position * turn);
  Expect(toHole, 320);
  const QORBaseUnknown_var hole = QORFields(tool).GetObjects("Features").back();  // 200 from the left as it is shown
  // Drawn at 370, it stands 580 - 370 = 210 from the left end, and the distance grows by 10. This
  // shows that the dimension holds on to this very hole.
  QORFields(hole).SetReals("Origin", {370, 60, 0});
  Expect(toHole, 330);
  Put(first, position);
  Expect(toHole, 320);
}

// One drawing is brought up to date with each of them, the other one with the last alone.
TEST_F(PutInPlace, ADrawingThatHasMissedAPartKeepsItsMeasures) {
  const QORMathTransformation axes = Turn({290, 60, thickness / 2}, {0, 0, 1}, 180), others = Turn({}, {0, 0, 1}, 180);
  ShowBeside(Draw(Plate(), {}, false));
  const Sheet late;
  const auto measure = [&](const Sheet& in) {
    view = in.Show(house, Sheet::Top());
    return Create(DrwDimDistance, {{{-100, 0}}, {{223.6, 64.8}, AnnPickAxis}}, {0, 200});
  };
  const QORIDrwDimDimension_var toHole = measure(sheet), toHoleInLate = measure(late);
  Put(Draw(Plate(), axes, false), position * axes.Inverse());
  Expect(toHole, 320);
  Put(Draw(Plate(), others, true), position * others.Inverse());
  Expect(toHole, 320);
  // This sheet goes from the first part straight to the third, so that it can't rely on what the
  // other one found at the second.
  QORUpdateContainer(late.GetContainer());
  Expect(toHoleInLate, 320);
}

// Of two components, one has moved as well.
TEST_F(PutInPlace, APartKeepsItsMeasuresWhateverItsOtherComponentDoes) {
  const QORMathTransformation axes = Turn({290, 60, thickness / 2}, {0, 0, 1}, 180), above({}, {0, 300, 0}),
                              aside({}, {50, 0, 0});
  for (const bool isFirst : {false, true}) {
    SCOPED_TRACE(isFirst);
    QORDocument *const first = Draw(Plate(), {}, false), *const next = Draw(Plate(), axes, false);
    ShowBeside(first);
    const QORIProduct_var staying = component, moving = QORProductBuilder::AddInstance(house, first, above * position);
    view = sheet.Show(house, Sheet::Top());
    const QORIDrwDimDimension_var toHole =
                                      Create(DrwDimDistance, {{{-100, 0}}, {{223.6, 64.8}, AnnPickAxis}}, {0, 200}),
                                  toOther =
                                      Create(DrwDimDistance, {{{-100, 0}}, {{223.6, 364.8}, AnnPickAxis}}, {0, 500});
    // Either component may be exchanged first. Both show the same part, but the moving one is also
    // shifted by 50, hence 370 for its hole.
    for (const bool isStaying : {isFirst, !isFirst}) {
      component = isStaying ? staying : moving;
      Put(next, (isStaying ? position : aside * above * position) * axes.Inverse());
    }
    Expect(toHole, 320);
    Expect(toOther, 370);
    for (const QORIProduct_var& each : {staying, moving}) QORProductBuilder::RemoveInstance(each);
  }
}

TEST_F(PutInPlace, AnotherSizeKeepsItsMeasuresWhenItsOtherComponentTurns) {
  const QORMathTransformation above({}, {0, 300, 0}), turn = Turn({320, 75, 0}, {0, 0, 1}, 180);
  QORDocument *const first = Draw(Plate(), {}, false), *const next = Draw(Larger(), {}, false);
  ShowBeside(first);
  const QORIProduct_var turning = QORProductBuilder::AddInstance(house, first, above * position);
  view = sheet.Show(house, Sheet::Top());
  const QORIDrwDimDimension_var toHole = Create(DrwDimDistance, {{{-100, 0}}, {{223.6, 64.8}, AnnPickAxis}}, {0, 200});
  Put(next, position);
  component = turning;
  // The turn about the middle of the larger plate exchanges its holes in this component only.
  // Applied to the staying one as well, it would give 540 instead of 340.
  Put(next, above * position * turn);
  Expect(toHole, 340);
}

// Its next revision shows the other plate. It stands in another assembly, or is shown by itself.
TEST_F(PutInPlace, AnAssemblyKeepsTheMeasuresOfItsParts) {
  const QORMathTransformation turn = Turn({290, 60, thickness / 2}, {0, 0, 1}, 180);
  const auto build = [&](const QORMathTransformation& at) {
    QORDocument* const post = QORPartBuilder::CreatePart("Post");
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(post), {}, {-100, -90, 1, -70, -90, 1, -90, 90, 1, -100, 90}, 50);
    QORDocument* const frame = QORProductBuilder::CreateProduct("Frame");
    QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(frame), post);
    QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(frame), Draw(Plate(), {}, false), at);
    return frame;
  };
  for (const bool isAlone : {false, true}) {
    SCOPED_TRACE(isAlone);
    // In the next frame the plate is turned by half, and its hole drawn at 380 stands at the near
    // place. The frame itself lies as before, so that the difference is found one level further
    // down.
    QORDocument *const frame = build(position), *const next = build(position * turn);
    const QORIProduct_var shown = QORProductBuilder::AddInstance(house, frame), root = QORProductBuilder::GetRoot(next);
    view = sheet.Show(isAlone ? QORProductBuilder::GetRoot(frame) : house, Sheet::Top());
    const QORIDrwDimDimension_var toHole =
        Create(DrwDimDistance, {{{-100, 0}}, {{223.6, 64.8}, AnnPickAxis}}, {0, 200});
    // Shown by itself, the frame has no component whose reference could be exchanged, so the links
    // of the sheet are moved instead.
    if (isAlone)
      QORMoveLinksToDocument(sheet.GetContainer(), next->GetDocId());
    else
      QORFields(shown).SetObject("Reference", root);
    Expect(toHole, 320);
  }
}

// It goes along with its features where that can be seen.
TEST_F(PutInPlace, APartThatIsTurnedAsWellTakesItsMeasuresAlong) {
  const Shape plate = Plate();
  ShowBeside(Draw(plate, {}, false));
  const QORIDrwDimDimension_var toHole = Create(DrwDimDistance, {{{-100, 0}}, {{223.6, 64.8}, AnnPickAxis}}, {0, 200});
  const QORMathTransformation opposite = Turn({620, 60, 0}, {0, 0, 1}, 180);  // beyond its other end
  // The turn comes after the position, in the coordinates of the house: the plate goes from 20 to
  // 600 over to 640 to 1220. As nothing is left at the old place, its own axes count, and the hole
  // comes from 220 to 1240 - 220 = 1020.
  Put(Draw(plate, {}, false), opposite * position);
  Expect(toHole, 100 + 2 * 620 - 220);
}

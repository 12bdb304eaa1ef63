// A cut has left one piece of an edge when that is measured. The length stays on it when there is more of the edge
// again, and follows the feature at which it ends.
#include <cmath>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"

namespace {

class LonePiece : public PartDimension {
 protected:
  static void Reshape(const QORISpecObject_var& box, double from, double to) {
    QORFields(box).SetReals("Profile", {from, -5, 1, to, -5, 1, to, 65, 1, from, 65});
  }
  static QORISpecObject_var AddNotch(const Plate& plate, double from, double to) {
    return QORPartBuilder::AddPad(plate.tool, {}, {from, -5, 1, to, -5, 1, to, 5, 1, from, 5}, 10, 1);
  }
  QORIDrwDimDimension_var Measure(double x) const {
    Sheet::Update(view);
    return Create(DrwDimLength, {{{x, 0}}}, {x, -20});
  }
};

TEST_F(LonePiece, KeepsItsLengthWhenThePlateGrowsBeyondAPocket) {
  AddBox({-5, 40}, {70, 65}, 5, 15, 1);
  view = sheet.Show(plate.GetRoot(), {{0, 0, 0}, {1, 0, 0}, {0, 0.8, 0.6}});  // no other edge lies behind it
  const QORIDrwDimDimension_var piece = Create(DrwDimLength, {{{85, 54}}}, {85, 64});
  Expect(piece, 30);
  QORFields(plate.pad).SetReals("Profile", {-20, 0, 1, 100, 0, 1, 100, 60, 1, -20, 60});
  Expect(piece, 30);
}

TEST_F(LonePiece, KeepsItsLengthWhenTheOtherPieceIsBack) {
  const QORISpecObject_var end = AddBox({-5, -5}, {20, 65}, -1, 20, 1);
  AddBox({10, -5}, {40, 10}, -1, 20, 1);
  const QORIDrwDimDimension_var piece = Measure(80);
  Expect(piece, 60);
  QORDeleteFeature(end);
  Expect(piece, 60);
}

// Cut off, or covered by another box, which then moves, lies beyond a notch, and goes.
// The part tells the pieces apart in another order then.
TEST_F(LonePiece, StaysBetweenItsCornerAndAGrooveThatIsMadeLater) {
  plate.AddGroove(40, 50);
  const QORISpecObject_var groove = plate.AddGroove(10, 20);
  AddBox({45, 25}, {55, 35}, 5, 15);
  view = sheet.Show(plate.GetRoot(), {{0, 0, 0}, {0.8, 0, 0.6}, {0, 1, 0}});  // no other edge lies behind it
  const QORIDrwDimDimension_var length = Create(DrwDimLength, {{{6, 5}}}, {-10, 5});
  Expect(length, 10);
  groove->ChangeFather("Features", plate.tool, "Features");
  Expect(length, 10);
  AddBox({-5, -5}, {5, 4}, -1, 20, 1);
  Expect(length, 6);
}

// What sticks out of the plate on two sides has its upper face in common with that, until it is lowered. Its edge
// leaves the plate at the same corner as before.
TEST_F(LonePiece, EndsAtTheSameCornerWhenFacesComeApart) {
  const struct {
    const char* what;
    QORRawColldouble profile;
    QORDrwDimType kind;
    QORMathPoint2D pick, rib;
    double length;
  } tongues[] = {{"straight", {-20, 20, 1, 120, 20, 1, 120, 40, 1, -20, 40}, DrwDimLength, {103, 20}, {110, 20}, 20},
                 {"round", {5, 50, 30, 34}, DrwDimLengthCurvilinear, {50, -4}, {50, -4}, 68 * std::acos(30 / 34.)}};
  const QORMathPlane flush({0, 0, 4}, {1, 0, 0}, {0, 1, 0}), lower({0, 0, 3}, {1, 0, 0}, {0, 1, 0});
  for (const auto& [what, profile, kind, pick, rib, length] : tongues) {
    SCOPED_TRACE(what);
    const QORISpecObject_var tongue = QORPartBuilder::AddPad(plate.tool, flush, profile, 6);
    Sheet::Update(view);
    const QORIDrwDimDimension_var edge = Create(kind, {{pick}}, {110, -20});
    Expect(edge, length);
    Lay(tongue, lower);
    Expect(edge, length);
    const QORISpecObject_var across = AddBox(rib - QORMathVector2D(3, 3), rib + QORMathVector2D(3, 3), 0, 20);
    Expect(edge, length);
    QORDeleteFeature(across);
    QORDeleteFeature(tongue);
  }
}

TEST_F(LonePiece, FollowsTheFeatureAtItsEnd) {
  for (const int remove : {0, 1}) {
    SCOPED_TRACE(remove ? "cut off" : "covered");
    const QORISpecObject_var end = AddBox({80, -5}, {110, 65}, -1, 20, remove);
    const QORIDrwDimDimension_var length = Measure(10);
    Expect(length, 80);
    Reshape(end, 70, 110);
    Expect(length, 70);
    const QORISpecObject_var notch = AddBox({40, -5}, {50, 10}, -1, 20, 1);
    Expect(length, 70);
    QORDeleteFeature(end);
    Expect(length, 100);
    QORDeleteFeature(notch);
    Expect(length, 100);
  }
}

// Who takes the same part from another document sees what has changed there since.
TEST_F(LonePiece, ReachesOverItsNotchInTheNextRevision) {
  const auto make = [](const Plate& plate) {
    AddNotch(plate, 20, 30);
    QORPartBuilder::AddPad(plate.tool, {}, {5, 50, 30, 34}, 10);
  };
  make(plate);
  const QORIDrwDimDimension_var edge = Measure(80), rim = Create(DrwDimLengthCurvilinear, {{{50, -4}}}, {50, -20});
  const auto expectBoth = [&] {
    Expect(edge, 34);
    Expect(rim, 68 * std::acos(30 / 34.));
  };
  expectBoth();
  const Plate next;
  make(next);
  QORISpecObject_var last;
  for (const Plate* each : {&plate, &next}) {
    AddNotch(*each, 80, 90);
    last = AddNotch(*each, 48, 52);
  }
  expectBoth();
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
  expectBoth();
  Reshape(last, 46, 50);
  expectBoth();
}

// Then it may be either side of the notch or groove that is meant.
TEST_F(LonePiece, TellsThatItHasLostItsEndWhereAnotherCutPartsIt) {
  const QORISpecObject_var shaft = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Shaft"));
  const auto turn = [&shaft](double inner, double from, double to, int remove) {
    const QORMathPlane lying({0, 0, 0}, {0, 1, 0}, {1, 0, 0});
    return QORPartBuilder::AddShaft(shaft, lying, {inner, from, 1, 20, from, 1, 20, to, 1, inner, to}, QOR2PI, remove);
  };
  turn(0, 0, 100, 0);
  for (const bool isShaft : {false, true}) {
    const auto cut = [&](double from, double to) {
      return isShaft ? turn(15, from, to, 1) : AddNotch(plate, from, to);
    };
    if (isShaft)
      view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(shaft)->GetDocument()), Sheet::Front());
    SCOPED_TRACE(isShaft ? "shaft" : "plate");
    const QORISpecObject_var end = cut(20, 30);
    Sheet::Update(view);
    const QORIDrwDimDimension_var length = Create(DrwDimLength, {{{60, isShaft ? 20. : 0.}}}, {60, -30});
    const QORISpecObject_var other = cut(80, 90);
    Expect(length, 70);
    QORDeleteFeature(end);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_TRUE(IsMarked(length));
    QORDeleteFeature(other);
    Expect(length, 100);
    cut(22, 32);  // the first one, made anew
    Expect(length, 68);
  }
}

TEST_F(LonePiece, GoesWithTheEndOfALongerPlateWhoseNotchIsMadeAnew) {
  const QORISpecObject_var end = AddNotch(plate, 75, 85);
  const QORIDrwDimDimension_var length = Measure(92);
  Expect(length, 15);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 140, 0, 1, 140, 60, 1, 0, 60});
  QORDeleteFeature(end);
  AddNotch(plate, 115, 125);
  Expect(length, 15);
}

// That has a corner of the same faces on its other side.
TEST_F(LonePiece, StaysOnItsSideOfARoundNotchWhenTheCornerOfThePlateIsCutOff) {
  plate.AddHole(85, 0, 10);
  const QORIDrwDimDimension_var left = Measure(60), right = Measure(95);
  Expect(left, 80);
  Expect(right, 10);
  AddBox({-5, -5}, {4, 4}, -1, 20, 1);
  AddBox({97, -5}, {105, 4}, -1, 20, 1);
  Expect(left, 76);
  Expect(right, 7);
}

TEST_F(LonePiece, EndsAtTheNotchThatHasComeInPlaceOfAnotherOne) {
  const QORISpecObject_var end = AddNotch(plate, 20, 30);
  const QORIDrwDimDimension_var length = Measure(60);
  Expect(length, 70);
  QORDeleteFeature(end);
  AddNotch(plate, 10, 18);
  Expect(length, 82);
}

}  // namespace

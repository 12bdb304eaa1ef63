// A note that runs along an edge stays beside it, and can be read, whichever way the edge is turned.
#include <algorithm>
#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/part/product.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/part_scene.h"

namespace {

class NotesAlongAnEdge : public PartDimension {
 protected:
  static constexpr double Below = -1, Above = 1;  // to the left of the edge's direction

  // One millimetre beside the element, to the right of the place.
  QORIDrwSimpleText_var WriteAlong(const QORBaseUnknown_var& element, const QORMathPoint2D& place, double side) const {
    QORUnicodeString words[] = {"Grind"};
    const QORIDrwSimpleText_var note =
        QORDrwSimpleTextFactory(view).CreateFeatText(place.x, place.y + side, JustifyLeft, 5, 1, words, nullptr);
    EXPECT_EQ(QORIDrwTextProperties_var(note)->SetAnchorPoint(side == Above ? AnchorBottomLeft : AnchorTopLeft), S_OK);
    EXPECT_EQ(note->SetAssociativePosition(element, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    EXPECT_EQ(note->SetAssociativeOrientation(element, AssNearestPoint), S_OK);
    return note;
  }
  // The place is where it was written, and the unit vector the direction of the edge since.
  void ExpectBeside(const QORIDrwSimpleText_var& note, const QORMathPoint2D& place, const QORMathVector2D& unit,
                    double side) const {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    QORMathPoint2D corners[4];
    note->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
    double gap = HUGE_VAL, start = HUGE_VAL;
    for (const QORMathPoint2D& corner : corners) {
      gap = std::min(gap, side * Cross(unit, corner - place));
      start = std::min(start, (corner - place) * unit);
    }
    const char* const where = side > 0 ? "to the left" : "to the right";
    EXPECT_NEAR(gap, 1, 1e-6) << where;
    EXPECT_NEAR(start, 0, 1e-6) << where;
  }
  static QORMathVector2D GetUnit(double degrees) {
    return {std::cos(degrees * QORDegreeToRadian), std::sin(degrees * QORDegreeToRadian)};
  }
};

TEST_F(NotesAlongAnEdge, StayBesideADrawnLineThatIsTurned) {
  const QORMathPoint2D start(0, 0), end(60, 0), place(20, 0);
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
  const QORIDrwSimpleText_var above = WriteAlong(line, place, Above), below = WriteAlong(line, place, Below);
  for (const double degrees : {0, 45, 135, 180, 225, 315}) {
    SCOPED_TRACE(degrees);
    const QORMathVector2D unit = GetUnit(degrees);
    const QORMathPoint2D there = start + 60 * unit;
    QORSketchServices::SetLine(line, &start.x, &there.x);
    ExpectBeside(above, start + 20 * unit, unit, Above);
    ExpectBeside(below, start + 20 * unit, unit, Below);
  }
}

// In its plane, or over.
TEST_F(NotesAlongAnEdge, StayBesideThatOfAComponentThatIsTurned) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, {});
  const QORBaseUnknown_var edge = FindItem({50, 60});
  const QORIDrwSimpleText_var above = WriteAlong(edge, {40, 60}, Above), below = WriteAlong(edge, {40, 60}, Below);
  const QORMathVector x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
  const std::pair<QORMathVector, double> turns[] = {{z, 0},   {z, 30},  {z, 120}, {z, 180},
                                                    {z, 330}, {x, 180}, {y, 180}, {{0.6, 0.8, 0}, 180}};
  for (const auto& [axis, degrees] : turns) {
    SCOPED_TRACE(testing::Message() << degrees << " degrees about " << axis.x << ", " << axis.y << ", " << axis.z);
    const QORMathTransformation position =
        QORMathTransformation::Rotation({{50, 30, 0}, axis}, degrees * QORDegreeToRadian);
    QORProductBuilder::Move(component, position);
    const QORMathPoint place = position * QORMathPoint(40, 60, 0);
    const QORMathVector along = position * x, up = position * y;
    const double outside = along.x * up.y - along.y * up.x;
    ExpectBeside(above, {place.x, place.y}, {along.x, along.y}, outside);
    ExpectBeside(below, {place.x, place.y}, {along.x, along.y}, -outside);
  }
}

TEST_F(NotesAlongAnEdge, AreNeverUpsideDownOnTheSheet) {
  const QORIDrwSimpleText_var note = WriteAlong(FindItem({50, 60}), {40, 60}, Above);
  for (const double degrees : {0, 30, 120, 180, 330}) {
    SCOPED_TRACE(degrees);
    QORIDftViewMakeUp_var(view)->SetAngle(degrees * QORDegreeToRadian);
    ExpectBeside(note, {40, 60}, {1, 0}, Above);
    EXPECT_GT(std::cos((note->GetOrientation() + degrees) * QORDegreeToRadian), -1e-6);
  }
}

}  // namespace

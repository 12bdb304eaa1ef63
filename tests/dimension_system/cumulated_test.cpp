// All members of a cumulated system lie on one line, so that each value needs a place of its own.
#include <algorithm>
#include <cmath>
#include <optional>

#include "host/features/copy_paste.h"
#include "host/legacy/dimension_layout.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "tests/creation/drawn.h"
#include "tests/dimension_system/scene.h"

namespace {

// Builds rows of dimensions that count from a common origin and checks where their values and
// zeros are drawn. Tests set the standard of the view through Write, make a system from posts or
// rays, and read the boxes of the texts from the layout. A setting of the standard shows up in a
// layout that is built after it, so it is written before the system is made or followed by a
// Build.
class CumulatedDimensions : public DimensionSystemScene {
 protected:
  void Write(const char* name, int value) const {
    QORTextBasicServices::GetYqAnnStandard(scene.view)->SetStandardParameter(GetYqStdParam(name), &value, 0);
  }
  // Rebuilds the dimension, then puts the counts of its parts and the corners of its value box
  // into one string, so that two states can be compared as text. Corners are rounded to
  // hundredths: 12.5 becomes 1250, and smaller differences don't count.
  static std::string Draw(const Dimension& dimension) {
    dimension.model->Build(DrwOriginProperty);
    const LegacyDimensionLayout& layout = ElementOf(dimension).Layout();
    std::string drawn = std::to_string(layout.line.size()) + " lines, " + std::to_string(layout.symbols.size()) +
                        " symbols, " + std::to_string(layout.extensionLines.size()) + " extension lines";
    for (const QORMathPoint2D& corner : layout.box)
      drawn += " " + std::to_string(std::lround(100 * corner.x)) + "," + std::to_string(std::lround(100 * corner.y));
    return drawn;
  }

  // With the values on their own pieces of the line, where the standard has them there.
  QORIDrwDimSystem_var CumulateAlongLine(const std::vector<Dimension>& members) {
    constexpr int onDimensionLine = 1;
    // Written before the system is made, so that its first layout already has the values on the
    // line.
    Write("SREFDI", onDimensionLine);
    const QORIDrwDimSystem_var system = MakeSystem(DimSystemCumulated, members);
    EXPECT_EQ(system->Update(3), S_OK);
    return system;
  }

  // The posts at 50 and 56 leave just 6 between them, too little for two values side by side, and
  // the one at -30 lies on the other side of the origin.
  const Post origin = Stand(0), first = Stand(20), second = Stand(50), third = Stand(56), left = Stand(-30);
};

TEST_F(CumulatedDimensions, NoValueCoversAnother) {
  const QORIDrwDimSystem_var system = MakeSystem(
      DimSystemCumulated,
      {Measure(origin, first, 20), Measure(origin, second, 30), Measure(origin, third, 40), Measure(origin, left, 25)});
  ASSERT_EQ(system->Update(3), S_OK);
  // Run again after every change. It lists the members and their boxes anew, as nothing read
  // earlier holds once the posts or the scale have changed.
  const auto expectApart = [&] {
    struct Written {
      double end, start, stop;
    };
    std::vector<Written> values;  // by where they end
    for (const Dimension& member : ListMembers(system)) {
      const std::vector<QORMathPoint2D> box = GetValueBox(member.dimension);
      ASSERT_FALSE(box.empty());
      // Takes the extent along x from all corners, so it doesn't matter at which corner a box
      // begins.
      const auto [low, high] =
          std::minmax_element(box.begin(), box.end(), [](const auto& a, const auto& b) { return a.x < b.x; });
      const auto [a, b] = member.GetEnds();
      // One end of a member lies at the origin, so the end with the larger distance from 0 is the
      // measured one. For the post at -30 that is -30, not 0.
      values.push_back({std::abs(a.x) > std::abs(b.x) ? a.x : b.x, low->x, high->x});
    }
    // Values are compared with their neighbours on paper, which needn't be their neighbours in the
    // system: here the ends come as -30, 20, 50, 56.
    std::ranges::sort(values, {}, &Written::end);
    for (std::size_t i = 1; i < values.size(); ++i) EXPECT_GE(values[i].start, values[i - 1].stop);
  };
  expectApart();

  // What made room for them would lead them into each other when the elements have moved.
  ASSERT_EQ(QORIDrwDimSystemPro_var(system)->SetAddFunnel(1), S_OK);
  // First all three stand close together, then two of them right beside the origin, and at last
  // they are back where they began.
  for (const std::vector<double>& places : {std::vector<double>{50, 52, 54}, {1, 2, 60}, {20, 50, 56}}) {
    SCOPED_TRACE(testing::Message() << "at " << places[0] << ", " << places[1] << ", " << places[2]);
    const Post* posts[] = {&first, &second, &third};
    for (std::size_t i = 0; i < places.size(); ++i) {
      // Two points in a row, (x, 0) and (x, 10); ends + 2 is the address of the second.
      const double ends[] = {places[i], 0, places[i], 10};
      QORSketchServices::SetLine(posts[i]->line, ends, ends + 2);
    }
    QORUpdateContainer(scene.GetContainer());
    expectApart();
  }
  QORDocument* const drawing = QORILinkableObject_var(scene.GetContainer())->GetDocument();
  // At 0.25 a stretch of 20 takes 5 on the sheet, so the values have much less room between the
  // same posts.
  for (const double scale : {1.0, 0.25}) {
    SCOPED_TRACE(testing::Message() << "scale " << scale);
    QORIDftViewMakeUp_var(scene.view)->SetScale(scale);
    expectApart();
    // Closing and loading comes after the check, so the second scale is set on a drawing that has
    // been read back.
    drawing->Close();
    drawing->Load();
  }
}

// No line of theirs can bend to make room, and each member writes the zero that they count from.
// Making way for another one, a value wasn't put there, however often it is aligned.
TEST_F(CumulatedDimensions, AValueGoesBackToItsRowWhenItHasRoomAgain) {
  // Just 2 beside the post at 20, with both dimension lines at the same height, so one value has
  // to rise.
  const Post close = Stand(22);
  const Dimension lower = Measure(origin, first, 20), upper = Measure(origin, close, 20);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemCumulated, {lower, upper});
  // Compares the same corner of both boxes, so 0 means that the values stand in one row.
  const auto getRise = [&] { return GetValueBox(upper.dimension)[0].y - GetValueBox(lower.dimension)[0].y; };
  // A second alignment finds the value already raised. If it took that for a place chosen by the
  // user, the value couldn't come down at the end.
  for (int time = 0; time < 3; ++time) {
    ASSERT_EQ(system->Update(3), S_OK);
    EXPECT_GT(getRise(), 3) << "they would cover each other";
  }
  // Moves the post from 22 to 40, which leaves 20 between the ends and so room for both values in
  // the row.
  const double away[] = {40, 0, 40, 10};
  QORSketchServices::SetLine(close.line, away, away + 2);
  QORUpdateContainer(scene.GetContainer());
  EXPECT_NEAR(getRise(), 0, 1e-6);
}

// Further away, nobody would see which end it belongs to.
TEST_F(CumulatedDimensions, AValueThatMakesWayStandsRightBehindItsNeighbour) {
  const Dimension lower = Measure(origin, second, 20), upper = Measure(origin, third, 20);
  // Tolerances make the values larger, so the gap is measured between whole boxes, not between
  // single lines of text.
  for (const Dimension& each : {lower, upper}) each.dimension->SetNumericalTolerance(0.013, -0.007, 0, 0);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemCumulated, {lower, upper});
  // Without funnels the extension lines stay straight, and it is the value that has to move.
  ASSERT_EQ(QORIDrwDimSystemPro_var(system)->SetAddFunnel(0), S_OK);
  ASSERT_EQ(system->Update(3), S_OK);
  const auto getHeights = [](const Dimension& member) {
    const std::vector<QORMathPoint2D> box = GetValueBox(member.dimension);
    return std::ranges::minmax(box, {}, &QORMathPoint2D::y);
  };
  // From the top of the lower value to the bottom of the upper one. It must be above 0, or they
  // touch, and less than one height of text, or the upper value has gone further than needed.
  const double gap = getHeights(upper).min.y - getHeights(lower).max.y;
  EXPECT_GT(gap, 0);
  EXPECT_LT(gap, GetLayout(upper.model).texts.front().height);
}

TEST_F(CumulatedDimensions, AnglesThatDifferLittleCanBeRead) {
  // The last three ends are just 2 degrees apart, and the first is 3 degrees from the zero they
  // share.
  const std::vector<Dimension> members = {MeasureAngle(0, 3, 60), MeasureAngle(0, 20, 60), MeasureAngle(0, 22, 60),
                                          MeasureAngle(0, 24, 60)};
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemCumulated, members);
  ASSERT_EQ(system->Update(3), S_OK);
  // Tells whether a point of the other box lies inside the member's value box. The boxes may be
  // turned, so comparing x and y ranges wouldn't do.
  const auto covers = [](const Dimension& member, const QORMathPoint2D* otherBox) {
    const auto& box = ElementOf(member).Layout().box;
    const QORMathVector2D right = box[1] - box[0], down = box[3] - box[0];
    constexpr int steps = 8;
    for (int i = 0; i <= steps * steps; ++i) {
      // Spreads the points over the other box as a grid, with the column from the remainder and
      // the row from the whole division: i = 10 gives x = 2/7 and y = 1/7.
      const double x = i % steps / (steps - 1.0), y = i / steps / (steps - 1.0);
      const QORMathVector2D place =
          otherBox[0] + x * (otherBox[1] - otherBox[0]) + y * (otherBox[3] - otherBox[0]) - box[0];
      // The product with a side lies between 0 and the square of that side exactly when the point
      // lies between its two ends. Both sides must hold, and a point on the edge doesn't count as
      // covered.
      if (place * right > 0 && place * right < right * right && place * down > 0 && place * down < down * down)
        return true;
    }
    return false;
  };
  // The zero is the last text of a member. Each member writes its own, and they have to agree in
  // text, place and direction to look like a single one.
  const LegacyTextPiece& zero = ElementOf(members.front()).Layout().texts.back();
  for (const Dimension& member : members) {
    const LegacyTextPiece& own = ElementOf(member).Layout().texts.back();
    EXPECT_EQ(own.text, zero.text);
    EXPECT_NEAR(own.start.DistanceTo(zero.start), 0, 1e-6);
    EXPECT_NEAR(own.direction * zero.direction, 1, 1e-9);
    // The next line reads through this optional, so a missing zero has to end the test first.
    ASSERT_TRUE(ElementOf(member).Layout().zero);
    EXPECT_FALSE(covers(member, ElementOf(member).Layout().zero->data())) << member.GetValue();
    // A member is left out of its own comparison, as its box would cover itself.
    for (const Dimension& other : members)
      if (other.feature != member.feature) {
        EXPECT_FALSE(covers(member, ElementOf(other).Layout().box)) << member.GetValue() << ", " << other.GetValue();
      }
  }
}

TEST_F(CumulatedDimensions, LookAsBeforeWhenTheyLeave) {
  const Dimension base = Measure(origin, first, 20), guest = Measure(origin, second, 20);
  constexpr int across = 1;
  guest.dimension->GetValue()->SetValueOrientation(across);
  // Drawn before there is a system; this is what both the removed member and the pasted copy must
  // come back to.
  const std::string alone = Draw(guest);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemCumulated, {base, guest});
  EXPECT_EQ(QORIDftDimCumulate_var(guest.feature)->IsCumulate(), S_OK);
  const std::string inSystem = Draw(guest);
  // If the system changed nothing, the comparisons below would prove nothing.
  EXPECT_NE(inSystem, alone);
  {
    // The block ends the step, so that Undo takes back the removal and nothing before it.
    const Step leaving;
    EXPECT_EQ(system->RemoveDimension(guest.dimension), S_OK);
  }
  EXPECT_EQ(Draw(guest), alone);
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  EXPECT_EQ(Draw(guest), inSystem);

  // After Undo the guest is a member again, so what is copied here is a dimension that does have a
  // system.
  ASSERT_EQ(QORClipboard::Copy({guest.feature}), S_OK);
  for (const QORIDrwDimDimension_var copy : QORClipboard::Paste(scene.view)) {
    if (!copy) continue;  // its constraint
    EXPECT_EQ(Draw({copy, copy, copy}), alone) << "a copy has no system";
  }
}

// The standard may do without the dimension line, and have the values go on where the extension lines end.
TEST_F(CumulatedDimensions, StandAsTheStandardHasThem) {
  enum Switch { Off = 1, On = 2 };
  enum Reference { DimensionLine = 1, ExtensionLine = 2 };
  // The line can be switched off only where the values refer to the extension lines. Where they
  // stand on the dimension line it stays, whatever the switch says.
  const struct {
    Reference reference;
    Switch line;
    bool isUpright, hasLine;
  } rows[] = {{ExtensionLine, Off, true, false},
              {ExtensionLine, On, true, true},
              {DimensionLine, Off, false, true},  // the value stands on it
              {DimensionLine, On, false, true}};
  // The second member is the one checked; the shorter one gives the system its first dimension.
  const Dimension shortest = Measure(origin, first, 20), dimension = Measure(origin, second, 20);
  MakeSystem(DimSystemCumulated, {shortest, dimension});
  for (const auto& row : rows) {
    SCOPED_TRACE(testing::Message() << "reference " << row.reference << ", line " << row.line);
    Write("SREFDI", row.reference);
    Write("SPRLDE", row.line);
    // The system is older than these settings, so the layout has to be built again for each row.
    dimension.model->Build(DrwOriginProperty);
    const LegacyDimensionLayout& layout = ElementOf(dimension).Layout();
    EXPECT_EQ(!layout.line.empty(), row.hasLine);
    EXPECT_EQ(!layout.symbols.empty(), row.hasLine);
    ASSERT_FALSE(layout.texts.empty());
    // The flag counts as 1 or 0: the y part of the writing direction is 1 for upright text and 0
    // for level text.
    EXPECT_NEAR(std::abs(layout.texts[0].direction.y), row.isUpright, 1e-9);
    if (!row.isUpright) continue;
    for (const QORMathPoint2D& corner : layout.box) EXPECT_GT(corner.y, 20) << "beyond its extension line";
    // The mean of two opposite corners is the middle of the box, which must stand over the post at
    // 50.
    EXPECT_NEAR((layout.box[0].x + layout.box[2].x) / 2, 50, 1e-6);
  }
}

// Without a zero where they all begin, 20 and 50 would read like two distances in a row.
TEST_F(CumulatedDimensions, TellWhereTheyCountFrom) {
  const Dimension near = Measure(origin, first, 20), far = Measure(origin, second, 20);
  MakeSystem(DimSystemCumulated, {near, far});
  enum Reference { DimensionLine = 1, ExtensionLine = 2 };
  // Whether the zero is shown has to depend on its own setting, not on where the values stand.
  for (const Reference reference : {DimensionLine, ExtensionLine})
    for (const bool showsZero : {true, false}) {
      Write("SREFDI", reference);
      Write("SVAORC", showsZero ? 2 : 1);
      for (const Dimension& member : {near, far}) {
        member.model->Build(DrwOriginProperty);
        const std::vector<LegacyTextPiece>& texts = ElementOf(member).Layout().texts;
        // The value comes first and the zero second. With the zero switched off one text remains,
        // and texts[1] must not be read.
        ASSERT_EQ(texts.size(), showsZero ? 2u : 1u);
        if (!showsZero) continue;
        EXPECT_EQ(texts[1].text, "0");
        // The zero begins no further from the origin than one height of its text, and the next
        // check has it above the dimension line at 20.
        EXPECT_NEAR(texts[1].start.x, 0, texts[1].height);
        EXPECT_GT(texts[1].start.y, 20);
      }
    }
}

// The value of 50 came to stand on that of 20.
TEST_F(CumulatedDimensions, ValuesStayOnTheirStretchesAsTheRowIsTurnedOrMirrored) {
  const std::vector<Dimension> members = {Measure(origin, first, 20), Measure(origin, second, 20),
                                          Measure(origin, third, 20)};
  CumulateAlongLine(members);
  const auto getPlace = [](const Dimension& member) { return GetValuePosition(member.dimension).x; };
  const std::vector<double> before = {getPlace(members[0]), getPlace(members[1]), getPlace(members[2])};
  // The half turn takes (x, y) to (-x, -y), the mirroring takes it to (-x, y).
  const QORMath2x2Matrix halfTurn({-1, 0}, {0, -1}), mirrored({-1, 0}, {0, 1});
  // The second change acts on the result of the first: the post at 20 goes to -20 and then back to
  // 20.
  for (const QORMath2x2Matrix& matrix : {halfTurn, mirrored}) {
    for (const Post& post : {origin, first, second, third})
      ASSERT_EQ(QORSketchServices::Transform(post.line, QORMathTransformation2D(matrix, {0, 0})), S_OK);
    ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
    // The side is read from the first value. The others must lie on the same side, at the
    // distances they had before.
    const double sign = getPlace(members[0]) < 0 ? -1 : 1;
    for (std::size_t i = 0; i < members.size(); ++i) EXPECT_NEAR(getPlace(members[i]), sign * before[i], 0.1) << i;
  }
}

// The values of a dial came to stand on top of each other at its origin, where they belong on their own pieces of the
// arc.
TEST_F(CumulatedDimensions, AngleValuesStayOnTheirPiecesOfAMirroredDial) {
  const std::vector<Dimension> members = {MeasureAngle(0, 30, 70), MeasureAngle(0, 70, 70), MeasureAngle(0, 130, 70)};
  CumulateAlongLine(members);
  // The mirroring swaps left and right, and the turn is by 2 radians about the vertex.
  const QORMathTransformation2D mirrored({{-1, 0}, {0, 1}}, {0, 0}), turned = QORMathTransformation2D::Rotation({}, 2);
  for (const QORMathTransformation2D& change : {mirrored, turned, mirrored}) {
    std::vector<QORMathPoint2D> expected;
    // Worked out before the rays move: a value should go wherever the same change takes its old
    // place.
    for (const Dimension& member : members) expected.push_back(change * GetValuePosition(member.dimension));
    for (const QORISpecObject_var& ray : GetRays()) ASSERT_EQ(QORSketchServices::Transform(ray, change), S_OK);
    ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
    for (std::size_t i = 0; i < members.size(); ++i) {
      // Taken as a vector from the vertex at (0, 0), so that the next line can compare the angle
      // alone; the distance from the vertex is left open.
      const QORMathVector2D place = GetValuePosition(members[i].dimension) - QORMathPoint2D();
      EXPECT_NEAR(place.GetAngleTo(expected[i] - QORMathPoint2D()), 0, 0.01) << i;
    }
  }
}

// Nearer to the vertex, the value of 130 stood beyond its arc.
TEST_F(CumulatedDimensions, AngleValuesStayAtTheirAnglesAsTheirArcIsDragged) {
  const std::vector<Dimension> members = {MeasureAngle(0, 30, 90), MeasureAngle(0, 70, 90), MeasureAngle(0, 130, 90)};
  const QORIDrwDimSystem_var system = CumulateAlongLine(members);
  const auto getPlace = [](const Dimension& member) { return GetValuePosition(member.dimension) - QORMathPoint2D(); };
  const std::vector<QORMathVector2D> before = {getPlace(members[0]), getPlace(members[1]), getPlace(members[2])};
  // About 41 from the vertex, where the arcs were drawn at 90.
  const QORMathPoint2D nearVertex(40, 10);
  ASSERT_EQ(QORIDrwDimLineUp_var(system)->LineUp(&nearVertex), S_OK);
  for (std::size_t i = 0; i < members.size(); ++i) {
    // Shows that the arcs did follow the drag; values that had stayed put would pass the check of
    // the angles.
    EXPECT_LT(getPlace(members[i]).Norm(), 50);
    EXPECT_NEAR(getPlace(members[i]).GetAngleTo(before[i]), 0, 0.01) << i;
  }
}

// As on the dial of a scale, which runs clockwise.
TEST_F(CumulatedDimensions, AnglesHaveTheirValuesAtTheirOwnArmsEitherWay) {
  enum Show { ExtensionLine = 2, Zero = 2 };
  Write("SREFDI", ExtensionLine);
  Write("SVAORC", Zero);
  constexpr double radius = 60, up = 90;
  // The point at this distance from the vertex, in the direction of this angle.
  const auto at = [](double degrees, double distance) {
    return QORMathPoint2D(distance, 0).Rotated({}, degrees * QORDegreeToRadian);
  };
  // Measures the distance from the vertex to the middle of the box, and goes as far along the arm.
  // The two points fall together just when the box is centred on that arm. Its corners must then
  // all lie outside the arc.
  const auto expectBeyondArc = [&](const std::array<QORMathPoint2D, 4>& box, double degrees) {
    const QORMathPoint2D middle = box[0] + 0.5 * (box[2] - box[0]);
    EXPECT_NEAR(middle.DistanceTo(at(degrees, middle.DistanceTo({}))), 0, 1e-6);
    for (const QORMathPoint2D& corner : box) EXPECT_GT(corner.DistanceTo({}), radius);
  };
  const QORISpecObject_var from = scene.Line({}, at(up, 50));
  // Both signs are needed, as the second arm lies on one side of the first or on the other: 40
  // puts it at 130 degrees, -40 at 50.
  for (const double turn : {40.0, 150.0, -40.0, -150.0}) {
    SCOPED_TRACE(turn);
    const QORISpecObject_var to = scene.Line({}, at(up + turn, 50));
    // The picks lie on the arms, 40 along their length of 50, and the arc is placed halfway
    // between them: for a turn of 40 at 110 degrees.
    const QORMathPoint2D picks[] = {at(up, 40), at(up + turn, 40)}, place = at(up + turn / 2, radius);
    QORAnnSelection first(scene.view, from, nullptr, &picks[0], AnnPickElement, QORAnnConfiguration::AnnGvqConfig),
        second(scene.view, to, nullptr, &picks[1], AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
    // Passed to the factory, this makes a single angle that counts from its first arm, so a zero
    // is expected although no system is made.
    constexpr int countsFromOrigin = 1;
    const QORIDrwDimDimension_var angle =
        QORDrwDimFactory(scene.view)
            .CreateDrwDimension(DrwDimAngle, {&first, &second}, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep,
                                nullptr, QORDrwDimFactory::Associative, countsFromOrigin, false);
    ASSERT_TRUE(!!angle);
    const LegacyDimensionLayout& layout = GetLayout(angle);
    expectBeyondArc({layout.box[0], layout.box[1], layout.box[2], layout.box[3]}, up + turn);
    ASSERT_TRUE(layout.zero);
    // The zero belongs to the first arm, whichever way the angle turns.
    expectBeyondArc(*layout.zero, up);
  }
}

TEST_F(CumulatedDimensions, BendNoLineWhereLargeValuesHaveRoom) {
  // These hide the posts of the fixture that have the same names, as the second must stand at 29
  // here.
  const Post origin = Stand(0), first = Stand(20), second = Stand(29), third = Stand(60);
  const std::vector<Dimension> members = {Measure(origin, first, 20), Measure(origin, second, 20),
                                          Measure(origin, third, 20)};
  constexpr double large = 7;  // as on the largest sheets: 2 mm stay free between the values at 20 and 29
  // Set before the system is made, so that it finds the large values from the start.
  for (const Dimension& member : members) QORIDrwTextProperties_var(member.feature)->SetFontSize(large);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemCumulated, members);
  // Funnels are allowed, so a line without one has found room and wasn't merely kept from bending.
  QORIDrwDimSystemPro_var(system)->SetAddFunnel(1);
  for (const Dimension& member : members) {
    const QORIDrwDimExtensionLineLinear_var lines = member.dimension->GetExtensionLine();
    EXPECT_FALSE(lines->GetHaveFunnel()) << member.GetValue();
  }
}

// A value that had made way for the one that leaves.
TEST_F(CumulatedDimensions, ValuesHaveTheirPlacesAsSoonAsAStepIsDoneAgain) {
  // The ends at 50 and 52 are too close for both values in one row.
  const Dimension leaving = Measure(origin, second, 20), staying = Measure(origin, Stand(52), 20);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemCumulated, {Measure(origin, first, 20), leaving, staying});
  QORUpdateContainer(scene.GetContainer());
  const std::string before = Describe(staying.model);
  {
    const Step removal;
    system->RemoveDimension(leaving.dimension);
  }
  // Read as soon as the step is closed, with no update of the container in between. The same holds
  // after Undo and Redo below.
  const std::string after = Describe(staying.model);
  // The value has to move when its neighbour leaves, or the checks after Undo and Redo would have
  // nothing to tell apart.
  EXPECT_NE(after, before);
  QORUndoManager::Undo();
  EXPECT_EQ(Describe(staying.model), before);
  QORUndoManager::Redo();
  EXPECT_EQ(Describe(staying.model), after);
}

// A value that had to make way for its neighbour.
TEST_F(CumulatedDimensions, ValuesGoBackWhenTheirNeighboursLeave) {
  QORIDftViewMakeUp_var(scene.view)->SetScale(0.5);
  const auto getHeightOfValue = [](const Dimension& member) { return GetValuePosition(member.dimension).y; };
  // The posts at 50 and 42 lie on one side of the start and 73 on the other, so the values are 10,
  // 18 and 13. Those of 10 and 18 compete for room, while that of 13 has its side to itself.
  const Post start = Stand(60), near = Stand(50), far = Stand(42), other = Stand(73);
  for (const auto& [isDeleted, isOneStep] : {std::pair(true, true), {true, false}, {false, true}, {false, false}}) {
    SCOPED_TRACE(std::string(isDeleted ? "deleted" : "taken out") + (isOneStep ? " in one step" : ""));
    const std::vector<Dimension> members = {Measure(start, other, 40), Measure(start, near, 40),
                                            Measure(start, far, 40)};
    const QORIDrwDimSystem_var row = MakeSystem(DimSystemCumulated, members);
    QORUpdateContainer(scene.GetContainer());
    // The value at 73 has no neighbour on its side, so its height is the one for a value that
    // needn't make way.
    const double usual = getHeightOfValue(members[0]);
    ASSERT_GT(getHeightOfValue(members[2]), usual + 10) << "it has no room beside its neighbour";
    {
      // Empty unless the case asks for one step. It then lasts to the end of the block, so the
      // removal and the update that follows belong to the same step.
      std::optional<Step> step;
      if (isOneStep) step.emplace();
      if (isDeleted)
        QORDeleteFeature(members[1].feature);
      else
        EXPECT_EQ(row->RemoveDimension(members[1].dimension), S_OK);
      QORUpdateContainer(scene.GetContainer());
    }
    EXPECT_NEAR(getHeightOfValue(members[2]), usual, 1e-6);
    // The next case builds its row on the same posts, so this one has to go first.
    QORDeleteFeature(row);
  }
}

// Each of them also writes the zero of its row: 50 would be told as 500.
TEST_F(CumulatedDimensions, AnUpdateTellsTheValueOfTheOneThatHasLostItsElement) {
  const Dimension lost = Measure(origin, second, 20);
  MakeSystem(DimSystemCumulated, {Measure(origin, first, 20), lost});
  QORUpdateContainer(scene.GetContainer());
  // Makes sure that there is a zero which could slip into the message; without it the text proves
  // nothing.
  ASSERT_TRUE(GetLayout(lost.model).zero);
  QORDeleteFeature(second.line);
  // One member without its element makes the update of the container fail as a whole, and the last
  // error then names that member with its value.
  EXPECT_EQ(QORUpdateContainer(scene.GetContainer()), E_FAIL);
  EXPECT_EQ(QORError::QORGetLastError()->GetText(), lost.feature->GetName() + " (50) can't be updated");
}

}  // namespace

// A part that is written anew from a table becomes its left hand in place. Its outlines begin at their own lower left
// corner there, too, and a rectangle is the same one.
#include <cmath>

#include "host/features/link_services.h"
#include "host/part/part.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

// The outline, the window and the holes are each worked out from a row on their own. They have to
// be given the same one, or the part mixes both hands.
struct Row {
  double length;
  bool isLeft;
};

// Corners are x, y pairs with a 1 between them, and run counterclockwise from (0, 0) in both
// hands. The right hand is cut at its upper left, which leaves its left side 40 high; the left
// hand is cut at its upper right. So the short side is the closing one of the first list and the
// second one of the other, and its place in the list does not identify it.
std::vector<double> DrawPlate(const Row& row, bool isRectangular) {
  const double length = row.length;
  if (isRectangular) return {0, 0, 1, length, 0, 1, length, 60, 1, 0, 60};
  if (row.isLeft) return {0, 0, 1, length, 0, 1, length, 40, 1, length - 20, 60, 1, 0, 60};
  return {0, 0, 1, length, 0, 1, length, 60, 1, 20, 60, 1, 0, 40};
}
// The near side is 25 and the far side 45 from the end that is measured from. With a length of 160
// the left hand has its window from 115 to 135, and 160 - 135 = 25. The near side is then the
// right one of the window, though its outline still begins at its left.
std::vector<double> DrawWindow(const Row& row) {
  const double low = row.isLeft ? row.length - 45 : 25, high = low + 20;
  return {low, 10, 1, high, 10, 1, high, 24, 1, low, 24};
}
// Three of the holes sit 8 from a corner. The fourth corner has none, so that even a rectangular
// plate differs from its mirror image. In the cut plate (8, 52) would lie outside, as the slanting
// edge is at a height of 48 there.
std::vector<std::vector<double>> PlaceHoles(const Row& row) {
  std::vector<std::vector<double>> places = {
      {60, 40, 10}, {8, 8, 10}, {row.length - 8, 8, 10}, {row.length - 8, 52, 10}};
  // Mirroring moves the places but keeps their order, so that a hole feature stands for the same
  // hole in both hands: the one at 60 goes to 100 in a left hand of 160.
  if (row.isLeft)
    for (std::vector<double>& place : places) place[0] = row.length - place[0];
  return places;
}

}  // namespace

// What happens to the part ahead of each edit: nothing more, a reload of its document, or an
// update of the drawing while the outline has no thickness.
enum class Before { Shown, Loaded, Unfinished };

// Both kinds of plate go through the three states, which makes six runs.
class EditedHand : public PartDimension, public testing::WithParamInterface<std::tuple<bool, Before>> {};

// Whoever opens the part may edit it before anybody has asked for its body, or show it while it makes nothing.
TEST_P(EditedHand, KeepsTheDistancesFromItsSide) {
  const auto [isRectangular, before] = GetParam();
  const Row first{100, false};
  QORDocument* const document = QORPartBuilder::CreatePart("Plate");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document),
                           outline = QORPartBuilder::AddPad(tool, {}, ToProfile(DrawPlate(first, isRectangular)), 10),
                           window = QORPartBuilder::AddPad(tool, {}, ToProfile(DrawWindow(first)), 10, 1);
  std::vector<QORISpecObject_var> holes;
  for (const std::vector<double>& place : PlaceHoles(first))
    holes.push_back(QORPartBuilder::AddHole(tool, QORMathPoint(place.data()), {0, 0, -1}, 6, 10));
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  // The holes are 6 wide, so that 63 is on the rim of the one whose axis is at 60. The side is
  // picked at a height of 20, which is on it in either plate, be it 40 or 60 high.
  const Pick side{{0, 20}}, axis{{63, 40}, AnnPickAxis};
  const auto toWindow = Create(DrwDimDistance, {side, {{25, 15}}}, {10, -10}),
             acrossWindow = Create(DrwDimDistance, {side, {{45, 15}}}, {10, -20}),
             toBore = Create(DrwDimDistance, {side, axis}, {10, 70}), end = Create(DrwDimLength, {side}, {-20, 20});
  // The rows build on each other, as they edit one part. The first changes only the hand, the next
  // two hand and length together, the fourth only the length, and the last goes back to the start.
  for (const Row& row : {Row{100, true}, {130, false}, {160, true}, {100, true}, first}) {
    SCOPED_TRACE(row.length);
    if (before == Before::Loaded) {
      document->Close();
      document->Load();
    } else if (before == Before::Unfinished) {
      // The update has to come between the two sizes. Otherwise the 0 would be overwritten before
      // the drawing is asked to look at the part. The thickness is back before the new outline is
      // written, so the edit itself is the same as in the other runs.
      QORFields(outline).SetReal("Size", 0);
      QORUpdateContainer(sheet.GetContainer());
      QORFields(outline).SetReal("Size", 10);
    }
    // All features are written before the first check. In between, the outline is already of the
    // new hand while the window and some holes are still of the old one, and no distance is
    // expected to hold there.
    QORFields(outline).SetReals("Profile", DrawPlate(row, isRectangular));
    QORFields(window).SetReals("Profile", DrawWindow(row));
    for (std::size_t i = 0; i < holes.size(); ++i) QORFields(holes[i]).SetReals("Origin", PlaceHoles(row)[i]);
    Expect(toWindow, 25);
    Expect(acrossWindow, 45);
    Expect(toBore, 60);
    // Only the cut plate can show by this length that the right side was found again: its other
    // upright side is 60 high, not 40.
    Expect(end, isRectangular ? 60 : 40);
  }
}
INSTANTIATE_TEST_SUITE_P(Plates, EditedHand,
                         testing::Combine(testing::Bool(),
                                          testing::Values(Before::Shown, Before::Loaded, Before::Unfinished)));

// The slots of a plate that is curved lie aslant. They are drawn from their own lower left corner on, however it lies.
TEST_F(PartDimension, KeepsTheDistancesToTheSlotsOfACurvedPlateThatIsTurned) {
  // With one sign negative the plate is mirrored, with both it is turned by half a turn.
  struct Lying {
    std::vector<double> DrawPlate() const {
      // The outline of the plate is multiplied point by point, unlike that of the slots. Its first
      // corner is therefore the lower left one only if both signs are positive, and it runs
      // clockwise if just one is negative.
      return {-15 * x, -20 * y, 1, 75 * x, -20 * y, 1, 75 * x, 8 * y, 1, -15 * x, 8 * y};
    }
    // The middles lie on an arc of radius 400 through the origin, 0.05 radians apart; slot 2 is at
    // about (39.9, -2.0) in the first position. The signs move the middle, but the slant depends
    // only on their product, as half a turn leaves the direction of a line as it is.
    std::vector<double> DrawSlot(int number) const {
      constexpr double radius = 400, width = 4, length = 8;
      const double radians = 0.05 * number;
      const QORMathPoint2D middle(x * radius * std::sin(radians), y * radius * (std::cos(radians) - 1));
      // The first component of this vector stays positive whatever the signs are, and the one
      // across is it turned to the left. That is why the corners run counterclockwise from the
      // lower left one in all four positions. After a mirroring the same corner of the list is
      // thus another corner of the slot.
      const QORMathVector2D along = length / 2 * QORMathVector2D(std::cos(radians), -x * y * std::sin(radians)),
                            across = width / length * QORMathVector2D(-along.y, along.x);
      const QORMathPoint2D a = middle - along - across, b = middle + along - across, c = middle + along + across,
                           d = middle - along + across;
      return {a.x, a.y, 1, b.x, b.y, 1, c.x, c.y, 1, d.x, d.y};
    }
    double x, y;  // -1: the other way
  };
  const Lying first{1, 1};
  QORDocument* const document = QORPartBuilder::CreatePart("Plate");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document),
                           outline = QORPartBuilder::AddPad(tool, {}, ToProfile(first.DrawPlate()), 3),
                           hole = QORPartBuilder::AddHole(tool, {-9, 0, 3}, {0, 0, -1}, 2, 3);
  std::vector<QORISpecObject_var> slots;
  for (const int number : {0, 1, 2, 3})
    slots.push_back(QORPartBuilder::AddPad(tool, {}, ToProfile(first.DrawSlot(number)), 3, 1));
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  std::vector<std::pair<QORIDrwDimDimension_var, double>> dimensions;
  for (const int number : {0, 1, 2, 3}) {
    const std::vector<double> slot = first.DrawSlot(number);
    // A corner takes up three numbers, so the fourth one starts at 9. The two neighbours of it
    // start at 0 and 6: the lower left corner, for the short side on the left, and the upper right
    // one, for the long upper side.
    const QORMathPoint2D upperLeft(slot[9], slot[10]);
    for (const std::size_t next : {0, 6}) {
      const QORMathPoint2D side = upperLeft + 0.5 * (QORMathPoint2D(slot[next], slot[next + 1]) - upperLeft);
      const auto dimension = Create(DrwDimDistance, {{{-8, 0}, AnnPickAxis}, {side}}, {10, 20});
      // The value is read before the first edit, and the later checks compare with it. Mirroring
      // and turning keep distances, so it holds for all positions. Slot 0 ends 4 left of the
      // origin, 5 from the hole at -9; in the other direction the hole is at 9 and the side to
      // find is the right one, at 4.
      dimensions.emplace_back(dimension, dimension->GetValue()->GetValue());
    }
  }
  // The steps cover a mirroring in either direction and half a turn, the latter both from the
  // first position and back to it.
  for (const Lying& now : {Lying{1, -1}, {-1, -1}, {1, 1}, {-1, 1}, {-1, -1}, {1, 1}, {-1, -1}}) {
    SCOPED_TRACE(testing::Message() << now.x << ' ' << now.y);
    QORFields(outline).SetReals("Profile", now.DrawPlate());
    QORFields(hole).SetReals("Origin", {-9 * now.x, 0, 3});
    for (int number = 0; number < 4; ++number) QORFields(slots[number]).SetReals("Profile", now.DrawSlot(number));
    for (const auto& [dimension, value] : dimensions) Expect(dimension, value);
  }
}

// An angle runs along its leaves, so that its mirror image along them has the same outline. A lug on it may be drawn
// from either of its ends.
struct Angle {
  enum Lug { FromLowEnd, FromHighEnd };

  // The body runs after the members below have been made, so the tool is there already. The
  // heights are those that Edit gives to a right hand of 60: 15 from the low end and 20 from the
  // high one.
  Angle() {
    for (const double height : {15, 40})
      holes.push_back(QORPartBuilder::AddHole(tool, {55, 0, height}, {0, 1, 0}, 9, 10));
  }
  // Heights are given as in the right hand and counted from the other end in the left one. The lug
  // reaches from 26 to 34, so its upper face becomes the lower one: in a left hand of 75 it starts
  // at 75 - 34 = 41 and ends at 49, which is 26 from the high end.
  void Edit(double length, bool isLeft, Lug drawn) const {
    const auto place = [&](double height) { return isLeft ? length - height : height; };
    const double lowEnd = place(isLeft ? 34 : 26);
    QORFields(pad).SetReal("Size", length);
    // Starting 8 higher with a thickness of -8 fills the same space. Only the face that the sketch
    // lies on changes, so the start and the end face of the feature swap their places.
    QORFields(lug).SetReals("Plane", {0, 0, drawn == FromLowEnd ? lowEnd : lowEnd + 8, 1, 0, 0, 0, 1, 0});
    QORFields(lug).SetReal("Size", drawn == FromLowEnd ? 8 : -8);
    QORFields(holes[0]).SetReals("Origin", {55, 0, place(15)});
    QORFields(holes[1]).SetReals("Origin", {55, 0, place(length - 20)});
  }

  // The order of these members matters, as each initializer uses the ones before it: the tool
  // needs the document, and the features need the tool.
  QORDocument* document = QORPartBuilder::CreatePart("Angle");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORISpecObject_var pad =
      QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 80, 0, 1, 80, 10, 1, 10, 10, 1, 10, 90, 1, 0, 90}, 60);
  QORISpecObject_var lug =
      QORPartBuilder::AddPad(tool, {{0, 0, 26}, {1, 0, 0}, {0, 1, 0}}, {25, -5, 1, 35, -5, 1, 35, 1, 1, 25, 1}, 8);
  std::vector<QORISpecObject_var> holes;
};

TEST_F(PartDimension, KeepsTheDistancesFromTheEndsOfAnAngleThatBecomesItsLeftHand) {
  const Angle angle;
  view = sheet.Show(QORPartBuilder::GetRoot(angle.document), Sheet::Front());
  const Pick low{{75, 0}}, high{{75, 60}}, first{{59.5, 15}, AnnPickAxis}, second{{59.5, 40}, AnnPickAxis};
  const auto toFirst = Create(DrwDimDistance, {low, first}, {90, 5}),
             toSecond = Create(DrwDimDistance, {second, high}, {90, 50}),
             toLug = Create(DrwDimDistance, {low, {{30, 26}}}, {-10, 10}),
             acrossLug = Create(DrwDimDistance, {{{30, 26}}, {{30, 34}}}, {-20, 30});
  // None of these depends on the length, since each is taken from the end that its feature keeps
  // its distance from. The one exception is the lug itself, which stays 8 thick.
  const auto expect = [&] {
    Expect(toFirst, 15);
    Expect(toSecond, 20);
    Expect(toLug, 26);
    Expect(acrossLug, 8);
  };
  // At a length of 60 the lug is 26 from both ends, so that the first edit leaves it in its place
  // and only the holes tell the hands apart. The second one changes nothing but the side the lug
  // is drawn from.
  const struct {
    double length;
    bool isLeft;
    Angle::Lug drawn;
  } rows[] = {{60, true, Angle::FromHighEnd}, {60, true, Angle::FromLowEnd},   {90, false, Angle::FromLowEnd},
              {75, true, Angle::FromLowEnd},  {60, false, Angle::FromHighEnd}, {60, true, Angle::FromLowEnd}};
  for (const auto& [length, isLeft, drawn] : rows) {
    SCOPED_TRACE(length);
    angle.Edit(length, isLeft, drawn);
    expect();
    // The second round of checks asks for the same values once the part has been read again,
    // before the next row builds on them.
    angle.document->Close();
    angle.document->Load();
    expect();
  }
  // The next revision was never edited.
  for (const bool isLeft : {false, true}) {
    const Angle next;
    // The part gets its final shape before the links are moved to it, so the drawing has to match
    // the old part and this one without an edit in between that it could follow.
    next.Edit(75, isLeft, Angle::FromLowEnd);
    QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId());
    expect();
  }
}

// A punched rail, whose section is begun at its lower left corner in both hands. It takes the same room in both.
struct Rail {
  enum Section { Angle, Channel };

  // The holes are made at the origin and the pad as a small triangle; Edit then gives them their
  // real places and shape. The number of holes is fixed from here on.
  Rail(Section section, int holeCount) : section(section) {
    for (int i = 0; i < holeCount; ++i) holes.push_back(QORPartBuilder::AddHole(tool, {}, {0, 0, 1}, 9, 3));
    Edit(2400, false);
  }
  // The left sections are the right ones with x replaced by width - x, but listed from (0, 0)
  // again. At a width of 60 the flange that is 27 high reaches from 0 to 2 in the right hand and
  // from 58 to 60 in the left. The channel has a second flange, 19 high, so there only the heights
  // tell which is which.
  void Edit(double length, bool isLeft, double width = 60) const {
    const double web = width - 2;
    const std::vector<QORMathPoint2D> angle = {{0, 0}, {width, 0}, {width, 2}, {2, 2}, {2, 27}, {0, 27}},
                                      leftAngle = {{0, 0}, {width, 0}, {width, 27}, {web, 27}, {web, 2}, {0, 2}},
                                      channel = {{0, 0},   {width, 0}, {width, 19}, {web, 19},
                                                 {web, 2}, {2, 2},     {2, 27},     {0, 27}},
                                      leftChannel = {{0, 0},   {width, 0}, {width, 27}, {web, 27},
                                                     {web, 2}, {2, 2},     {2, 19},     {0, 19}};
    QORFields(pad).SetReals(
        "Profile", JoinCorners(section == Angle ? (isLeft ? leftAngle : angle) : (isLeft ? leftChannel : channel)));
    QORFields(pad).SetReal("Size", length);
    // The holes keep 20 from the high flange, whichever side that is on. Along the rail they are
    // counted from the same end in both hands.
    for (std::size_t i = 0; i < holes.size(); ++i)
      QORFields(holes[i]).SetReals("Origin", {150 + 400.0 * static_cast<double>(i), isLeft ? width - 20 : 20, 0});
  }

  const Section section;
  QORDocument* document = QORPartBuilder::CreatePart("Rail");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  // The sketch has its x along the y of the part and its y along z, so that the rail runs along x.
  // Seen from the top the flanges are the long edges, and seen from the side the section is.
  QORISpecObject_var pad = QORPartBuilder::AddPad(tool, {{0, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {0, 0, 1, 1, 0, 1, 1, 1}, 1);
  std::vector<QORISpecObject_var> holes;
};

TEST_F(PartDimension, KeepsTheDistancesFromTheHighFlangeOfARailThatBecomesItsLeftHand) {
  for (const Rail::Section section : {Rail::Angle, Rail::Channel})
    for (const int holeCount : {1, 4}) {
      SCOPED_TRACE(testing::Message() << (section == Rail::Angle ? "angle" : "channel") << ", holes: " << holeCount);
      const Rail rail(section, holeCount);
      const QORIProduct_var root = QORPartBuilder::GetRoot(rail.document);
      view = sheet.Show(root, Sheet::Top());
      const auto toHole = Create(DrwDimDistance, {{{600, 0}}, {{150, 24.5}, AnnPickAxis}}, {-20, 10});
      view = sheet.Show(root, Sheet::Side());
      const auto height = Create(DrwDimDistance, {{{30, 0}}, {{1, 27}}}, {-20, 10});
      // The third row also widens the rail: the hole goes to 46, and 66 - 46 is 20 again. Measured
      // from the wrong flange it would be 46.
      const struct {
        double length;
        bool isLeft;
        double width;
      } rows[] = {{2400, true, 60}, {2000, false, 60}, {2400, true, 66}, {2000, true, 60}, {2400, false, 60}};
      // The edits end with the size and hand that the rail started with, so the exchanges set out
      // from the same state.
      for (const bool isExchanged : {false, true})
        for (const auto& [length, isLeft, width] : rows) {
          SCOPED_TRACE(testing::Message() << length << " x " << width << (isLeft ? ", left hand" : ", right hand")
                                          << (isExchanged ? ", exchanged" : ", edited"));
          // A copy of the rail holds the same document and features, so editing the copy edits the
          // part in the drawing. An exchanged one has a document of its own, which the links are
          // moved to only after it has been drawn.
          const Rail next = isExchanged ? Rail(section, holeCount) : rail;
          next.Edit(length, isLeft, width);
          if (isExchanged) QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId());
          Expect(toHole, 20);
          Expect(height, 27);
        }
      // The two views go before the next rail puts its own on the same sheet.
      for (const QORIView_var& shown : {toHole->GetView(), height->GetView()}) QORDeleteFeature(shown);
    }
}

// The hour lines of a sundial that reclines, seen from above: the sides of a sunk sector. That of the other hemisphere
// is its mirror image.
TEST_F(PartDimension, KeepsTheAngleBetweenHourLinesOnTheOtherHemisphere) {
  constexpr double cosine = 0.8, sine = 0.6;
  // Hour 0 points straight up, and each hour turns 15 degrees further to the right. Hour 8.5 is at
  // 127.5 degrees and so points downwards.
  const auto at = [](double hour, double radius) {
    return QORMathPoint2D(0, radius).Rotated({}, -15 * hour * QORDegreeToRadian);
  };
  for (const double hour : {0.5, 2.7, 3.5, 8.5}) {
    SCOPED_TRACE(hour);
    const auto drawSector = [&](int hand) {
      std::vector<QORMathPoint2D> corners = {at(hour, 20), at(hour, 90), at(hour + 1, 90), at(hour + 1, 20)};
      // Mirroring the corners one by one keeps their order, so that the outline runs the other way
      // round in the other hand.
      for (QORMathPoint2D& corner : corners) corner.x *= hand;
      return JoinCorners(corners);
    };
    QORDocument* const document = QORPartBuilder::CreatePart("Dial");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const QORMathPlane dial{{0, 0, 0}, {1, 0, 0}, {0, cosine, sine}};
    QORPartBuilder::AddPad(tool, dial, {-100, -100, 1, 100, -100, 1, 100, 100, 1, -100, 100}, -8);
    const QORISpecObject_var sector = QORPartBuilder::AddPad(tool, dial, ToProfile(drawSector(1)), -2, 1);
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
    // The second axis of the dial rises by 0.6 and goes back by 0.8, so from above y is shortened
    // to 0.8 of itself while x stays. The 15 degrees between two hours thus look different: from
    // 0.5 to 1.5 they are about 18.0. Both the picks and the expected angle have to come from this
    // projection.
    const auto see = [&](double hour) { return QORMathPoint2D(at(hour, 50).x, cosine * at(hour, 50).y); };
    const QORMathVector2D first = see(hour) - QORMathPoint2D(), second = see(hour + 1) - QORMathPoint2D();
    // Later hours are reached by a negative turn, so the angle is taken from the later line to the
    // earlier one and comes out positive.
    const double radians = second.GetOrientedAngleTo(first);
    const auto angle = Create(DrwDimAngle, {{see(hour)}, {see(hour + 1)}}, see(hour + 0.5));
    for (const int hand : {1, -1, 1}) {
      QORFields(sector).SetReals("Profile", drawSector(hand));
      Expect(angle, radians);
    }
  }
}

// The blade of a mower, drawn from its side. Each end has its edge in front, as it turns: its left hand turns back.
struct Blade {
  explicit Blade(double length, bool isLeft = false) { Sharpen(length, isLeft); }
  // A bevel takes off the triangle between (25, 0), (25, 4) and (15, 4), along 50 of the length.
  // The two ends have it on opposite sides, and the other hand swaps both.
  void Sharpen(double length, bool isLeft) const {
    QORFields(strip).SetReals("Profile", {0, 0, 1, length, 0, 1, length, 4, 1, 0, 4});
    for (int end : {0, 1}) {
      // In the right hand the end at 0 gets -1 and the other one 1, in the left hand it is the
      // reverse.
      const double side = (end == 0) == isLeft ? 1 : -1;  // 25 mm from the middle it is blunt, 10 mm before that thick
      QORFields(bevels[end]).SetReals("Profile", {side * 25, 0, 1, side * 25, 4, 1, side * 15, 4});
      QORFields(bevels[end]).SetReals("Plane", {end == 0 ? 0 : length - 50, 0, 0, 0, 1, 0, 0, 0, 1});
    }
  }

  QORDocument* document = QORPartBuilder::CreatePart("Blade");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  // The strip is 50 wide, from 25 to -25, and its length here is only a filler. The constructor
  // calls Sharpen after the members are made, which gives strip and bevels their real profiles.
  QORISpecObject_var strip =
      QORPartBuilder::AddPad(tool, {{0, 25, 0}, {1, 0, 0}, {0, 0, 1}}, {0, 0, 1, 1, 0, 1, 1, 4, 1, 0, 4}, 50);
  QORISpecObject_var bevels[2] = {QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 1, 0, 1, 1, 1}, 50, 1),
                                  QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 1, 0, 1, 1, 1}, 50, 1)};
};

TEST_F(PartDimension, KeepsTheAngleOfABladeWhoseLeftHandGetsItsNextRevision) {
  const Blade blade(400);
  view = sheet.Show(QORPartBuilder::GetRoot(blade.document), Sheet::Side());
  const auto angle = Create(DrwDimAngle, {{{20, 2}}, {{3, 0}}}, {-20, 8});
  const double radians = angle->GetValue()->GetValue();
  // This makes sure that the angle that was picked is the one of the edge, 4 high over 10, about
  // 21.8 degrees, and not the one that completes it to a straight line.
  EXPECT_NEAR(radians, std::atan2(4, 10), 1e-6);
  blade.Sharpen(400, true);
  Expect(angle, radians);
  for (const double length : {450, 500}) {
    // The drawing has already followed the edit to the left hand, so that these exchanges keep the
    // hand and change only the length.
    QORMoveLinksToDocument(sheet.GetContainer(), Blade(length, true).document->GetDocId());
    Expect(angle, radians);
  }
}

// The string of a stair, drawn from its lower left corner on in both hands.
struct StairString {
  std::vector<double> Draw() const {
    const double end = 3 * going, top = 3 * rise;
    std::vector<QORMathPoint2D> corners = {{0, 0},
                                           {foot, 0},
                                           {end, top - foot},
                                           {end, top},
                                           {2 * going, top},
                                           {2 * going, 2 * rise},
                                           {going, 2 * rise},
                                           {going, rise},
                                           {0, rise}};
    // Mirroring alone would start at the lower right and run clockwise. Swapping the first two
    // corners and reversing the rest restores the start and the direction. With goings of 290 and
    // a foot of 210 the list then begins (660, 0), (870, 0), (870, 175), and ends with (0, 525),
    // (0, 315).
    if (isLeft) {
      for (QORMathPoint2D& corner : corners) corner.x = end - corner.x;
      std::swap(corners[0], corners[1]);
      std::reverse(corners.begin() + 2, corners.end());
    }
    return JoinCorners(corners);
  }
  // The bolt is 60 from the upright end at the top of the stair and 60 below its upper edge, on
  // the face at 30.
  std::vector<double> PlaceBolt() const { return {isLeft ? 60 : 3 * going - 60, 3 * rise - 60, 30}; }

  double going, rise, foot;
  bool isLeft;
};

TEST_F(PartDimension, KeepsTheStepsOfAStairThatBecomesItsOtherHandInAnotherSize) {
  const StairString first{290, 175, 210, false};
  QORDocument* const document = QORPartBuilder::CreatePart("String");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document),
                           outline = QORPartBuilder::AddPad(tool, {}, ToProfile(first.Draw()), 30),
                           bolt = QORPartBuilder::AddHole(tool, QORMathPoint(first.PlaceBolt().data()), {0, 0, -1}, 12,
                                                          30);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const auto toSecondTread = Create(DrwDimDistance, {{{100, 0}}, {{400, 350}}}, {-50, 100}),
             toBolt = Create(DrwDimDistance, {{{0, 50}}, {{816, 465}, AnnPickAxis}}, {300, -50});
  // Hand and measures change together, so no length can be found again by its value alone. In the
  // third row the tread is at 2 * 180 = 360, and the bolt at 3 * 275 - 60 = 765 from the lowest
  // riser.
  for (const StairString& next :
       {StairString{290, 175, 250, true}, {290, 160, 250, false}, {275, 180, 250, true}, first}) {
    SCOPED_TRACE(next.rise);
    QORFields(outline).SetReals("Profile", next.Draw());
    QORFields(bolt).SetReals("Origin", next.PlaceBolt());
    Expect(toSecondTread, 2 * next.rise);
    Expect(toBolt, 3 * next.going - 60);
  }
}

// Its frame is the same in both hands.
struct Gate {
  // The rectangle starts at its lower left corner and runs counterclockwise, as long as width and
  // height are positive. Other tests draw their ribs, slits and slots with it, too.
  static std::vector<double> Draw(double x, double width, double low, double height) {
    return {x, low, 1, x + width, low, 1, x + width, low + height, 1, x, low + height};
  }
  // The order is the same in both hands, as the test writes the profile at an index into the pad
  // at that index: four bars of the frame, three hinges, then the latch. Only the last four depend
  // on the hand.
  std::vector<std::vector<double>> DrawAll() const {
    std::vector<std::vector<double>> all = {Draw(0, 40, 0, 500), Draw(width - 40, 40, 0, 500),
                                            Draw(40, width - 80, 460, 40), Draw(width / 2 - 8, 16, 0, 460)};
    for (const double hinge : {50, 230, 400}) all.push_back(Draw(hingesAreLeft ? -50 : width, 50, hinge, 60));
    all.push_back(Draw(hingesAreLeft ? width : -30, 30, 300, 40));  // the latch
    return all;
  }

  double width;
  bool hingesAreLeft;
};

// A screw goes through the ears of a tube clamp. It is round, so that only its part tells which of its sides is which.
TEST_F(PartDimension, KeepsTheSidesOfAHoleThroughAPadThatIsDrawnAnew) {
  const std::vector<double> ears = {0, -10, 1, 30, -10, 1, 30, 10, 1, 0, 10};
  // The third and fourth rows cover the same rectangle as the first profile and change only its
  // first corner or its direction. The part stays a right hand there, and the distances must not
  // be swapped.
  const struct {
    const char* name;
    bool isLeft;
    std::vector<double> ears;
  } rows[] = {
      {"left hand, from its own lower left corner", true, {-30, -10, 1, 0, -10, 1, 0, 10, 1, -30, 10}},
      {"mirrored point by point", true, {0, -10, 1, -30, -10, 1, -30, 10, 1, 0, 10}},
      {"from the opposite corner", false, {30, 10, 1, 0, 10, 1, 0, -10, 1, 30, -10}},
      {"the other way round", false, {0, -10, 1, 0, 10, 1, 30, 10, 1, 30, -10}},
      {"as it was", false, ears},
  };
  for (const bool hasSlit : {true, false}) {
    QORDocument* const document = QORPartBuilder::CreatePart("Clamp");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 20}, 24);
    const QORISpecObject_var pad = QORPartBuilder::AddPad(tool, {}, ToProfile(ears), 24),
                             screw = QORPartBuilder::AddHole(tool, {25, 10, 12}, {0, -1, 0}, 6, 20);
    QORISpecObject_var slit;
    if (hasSlit) slit = QORPartBuilder::AddPad(tool, {}, ToProfile(Gate::Draw(0, 35, -1.5, 3)), 24, 1);
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
    // The screw is 6 wide around 25, so its sides are at 22 and 28, which is 8 and 2 from the end
    // at 30. In the left hand they are at -22 and -28. If they kept their left and right there,
    // the two values would be exchanged.
    const Pick end{{30, 7}};
    const auto toNear = Create(DrwDimDistance, {end, {{22, 7}}}, {26, 25}),
               toFar = Create(DrwDimDistance, {end, {{28, 7}}}, {29, 20});
    for (const auto& [name, isLeft, profile] : rows) {
      SCOPED_TRACE(testing::Message() << name << (hasSlit ? "" : ", without a slit"));
      QORFields(pad).SetReals("Profile", profile);
      // The handle stays empty in the second round, where the slit is left out and only the ears
      // and the screw remain to go by. With it, the slit reaches 5 past the open end of the ears.
      if (slit) QORFields(slit).SetReals("Profile", Gate::Draw(isLeft ? -35 : 0, 35, -1.5, 3));
      QORFields(screw).SetReals("Origin", {isLeft ? -25.0 : 25.0, 10, 12});
      Expect(toNear, 8);
      Expect(toFar, 2);
    }
  }
}

// They pass each other in one edit, and come near to where its left hand would have them.
TEST_F(PartDimension, KeepsTheSideOfARibThatMovesPastAHole) {
  QORDocument* const document = QORPartBuilder::CreatePart("Plate");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddPad(tool, {}, ToProfile(Gate::Draw(-80, 250, -20, 150)), 10);
  const QORISpecObject_var hole = QORPartBuilder::AddHole(tool, {31, 17, 10}, {0, 0, -1}, 5, 10),
                           rib = QORPartBuilder::AddPad(tool, {}, ToProfile(Gate::Draw(60, 9, 24, 10)), 15);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const auto toRib = Create(DrwDimDistance, {{{-80, 0}}, {{60, 28}}}, {0, 150});
  // The hole goes from the left of the rib to the right of it. The rib starts at 31 now, which is
  // 111 from the end of the plate at -80; its other side would give 120.
  QORFields(hole).SetReals("Origin", {50, 17, 10});
  QORFields(rib).SetReals("Profile", Gate::Draw(31, 9, 24, 10));
  Expect(toRib, 111);
}

// In twice the size, slots at a third of the length are as far from one end as they were from the other.
TEST_F(PartDimension, LeavesAPlateAsItLiesThatGetsItsNextSizeWithTheSameSlots) {
  constexpr double slotLength = 40;
  // The plate has to come first in the list, because the loop that makes the pads treats the first
  // one differently from those that follow.
  const auto draw = [](double size) {
    const auto drawSlot = [size](double share) {
      return Gate::Draw(share * size - slotLength / 2, slotLength, size / 10, 10);
    };
    return std::vector{Gate::Draw(0, size, 0, size / 2), drawSlot(1 / 3.0), drawSlot(2 / 3.0)};
  };
  QORDocument* const document = QORPartBuilder::CreatePart("Sign");
  std::vector<QORISpecObject_var> pads;
  for (const std::vector<double>& profile : draw(600))
    pads.push_back(
        QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, ToProfile(profile), 10, !pads.empty()));
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  // At 600 the first slot reaches from 180 to 220, and so ends 380 before the right end. At 1200
  // it begins 380 from the left end. Taking this for a plate that was turned would put the
  // dimension on the wrong side of the slot.
  const auto toSlot = Create(DrwDimDistance, {{{0, 20}}, {{200 - slotLength / 2, 65}}}, {10, -10});
  for (const double size : {1200, 600, 750, 1500, 600}) {
    SCOPED_TRACE(size);
    const std::vector<std::vector<double>> profiles = draw(size);
    for (std::size_t i = 0; i < pads.size(); ++i) QORFields(pads[i]).SetReals("Profile", profiles[i]);
    Expect(toSlot, size / 3 - slotLength / 2);
  }
}

class EditedGate : public PartDimension {};

TEST_F(EditedGate, KeepsTheSidesOfItsFrameWhenTheHingesGoToTheOtherOne) {
  const Gate first{400, true};
  QORDocument* const document = QORPartBuilder::CreatePart("Gate");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  std::vector<QORISpecObject_var> bars;
  for (const std::vector<double>& profile : first.DrawAll())
    bars.push_back(QORPartBuilder::AddPad(tool, {}, ToProfile(profile), 10));
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  // The middle bar is 16 wide, so 192 is its left side. From the inside of the left post that
  // makes 152, or half the width less 48. If only the post were exchanged for the other one, it
  // would be 168.
  const Pick left{{0, 200}}, inLeft{{40, 200}}, bar{{192, 200}}, inRight{{360, 200}}, right{{400, 200}};
  const auto outside = Create(DrwDimDistance, {left, right}, {10, -10}),
             inside = Create(DrwDimDistance, {inLeft, inRight}, {10, -20}),
             gap = Create(DrwDimDistance, {inLeft, bar}, {10, -30});
  for (const Gate& gate : {Gate{500, false}, {450, true}, {450, false}, first}) {
    SCOPED_TRACE(gate.width);
    const std::vector<std::vector<double>> profiles = gate.DrawAll();
    for (std::size_t i = 0; i < bars.size(); ++i) QORFields(bars[i]).SetReals("Profile", profiles[i]);
    Expect(outside, gate.width);
    Expect(inside, gate.width - 80);
    Expect(gap, gate.width / 2 - 48);
  }
}

// Steep or flat, mirrored or turned, in place or as another part, and in whatever size: the lines of its slanting edge
// and of the bores along that stay outside.
TEST_F(PartDimension, KeepsItsLineOutsideOfAGussetThatIsMirrored) {
  // The legs may be negative, and their signs give the quadrant the triangle lies in. The holes
  // are at shares of the legs that add up to 0.8, so the line through them is parallel to the
  // slanting edge, where the shares add up to 1.
  struct Gusset {
    explicit Gusset(const QORMathVector2D& legs) {
      const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
      pad = QORPartBuilder::AddPad(tool, {}, ToProfile({0, 0, 1, legs.x, 0, 1, 0, legs.y}), 10);
      for (QORISpecObject_var& hole : holes) hole = QORPartBuilder::AddHole(tool, {}, {0, 0, -1}, 4, 10);
      Draw(legs);
    }
    void Draw(const QORMathVector2D& legs) const {
      QORFields(pad).SetReals("Profile", {0, 0, 1, legs.x, 0, 1, 0, legs.y});
      QORFields(holes[0]).SetReals("Origin", {0.2 * legs.x, 0.6 * legs.y, 10});
      QORFields(holes[1]).SetReals("Origin", {0.6 * legs.x, 0.2 * legs.y, 10});
    }
    QORDocument* const document = QORPartBuilder::CreatePart("Gusset");
    QORISpecObject_var pad, holes[2];
  };
  for (const QORMathVector2D& legs : {QORMathVector2D(60, 110), {200, 40}})
    for (const bool isEdited : {true, false}) {
      const Gusset gusset(legs);
      view = sheet.Show(QORPartBuilder::GetRoot(gusset.document), Sheet::Top());
      // Points are given in shares of the legs. Both dimension lines are put at (0.7, 0.7), which
      // adds up to 1.4 and so lies beyond the edge.
      const auto at = [&](double x, double y) { return QORMathPoint2D(x * legs.x, y * legs.y); };
      const QORIDrwDimDimension_var edge = Create(DrwDimLength, {{at(0.5, 0.5)}}, at(0.7, 0.7)),
                                    pitch = Create(DrwDimDistance,
                                                   {{at(0.2, 0.6) + QORMathVector2D(2, 0), AnnPickAxis},
                                                    {at(0.6, 0.2) + QORMathVector2D(2, 0), AnnPickAxis}},
                                                   at(0.7, 0.7));
      // The signs mirror or turn the gusset, and 1.3 enlarges it. From legs of 60 and 110 the
      // first pair makes -78 and 143, with an edge of about 162.9.
      for (const auto& [x, y] : {std::pair(-1.3, 1.3), {-1, -1}, {1, 1}, {1.3, -1.3}}) {
        SCOPED_TRACE(testing::Message() << legs.x << " wide, " << x << ", " << y << ", edited: " << isEdited);
        const QORMathVector2D now(x * legs.x, y * legs.y);
        if (isEdited)
          gusset.Draw(now);
        else
          QORMoveLinksToDocument(sheet.GetContainer(), Gusset(now).document->GetDocId());
        Expect(edge, now.Norm());
        Expect(pitch, 0.4 * now.Norm());
        for (const QORIDrwDimDimension_var& dimension : {edge, pitch}) {
          const auto [start, end] = GetLineEnds(dimension);
          const QORMathPoint2D middle = start + 0.5 * (end - start);
          // Dividing by the legs of the moment takes out their signs and size, so one limit serves
          // all quadrants. A line that fell back inside would give less than 1.
          EXPECT_GT(middle.x / now.x + middle.y / now.y, 1.2) << "1 is the edge";
        }
      }
    }
}

// A height that is put to the left or right of a clamp stays as far from it, wherever its slit is in the next one.
TEST_F(PartDimension, KeepsItsLineOutsideOfTheOtherHandOfAnotherSize) {
  // The slit is 25 deep, from 15 to 25 in height, and open at the end away from the origin. The
  // left hand lies on the other side of the origin, so its slit opens to the left.
  const auto draw = [](double length, bool isLeft) {
    const double end = isLeft ? -length : length, floor = isLeft ? -length + 25 : length - 25;
    return std::vector<double>{0,     0,  1, end, 0,  1, end, 15, 1, floor, 15, 1,
                               floor, 25, 1, end, 25, 1, end, 40, 1, 0,     40};
  };
  const auto make = [&](double length, bool isLeft) {
    QORDocument* const document = QORPartBuilder::CreatePart("Clamp");
    return QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, ToProfile(draw(length, isLeft)), 10);
  };
  constexpr double distance = 12;
  for (const bool isEdited : {true, false}) {
    const QORISpecObject_var clamp = make(70, false);
    view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(clamp)->GetDocument()), Sheet::Top());
    const Pick lower{{60, 15}}, upper{{60, 25}};
    // One line is 12 left of the clamp, on its closed side, and the other 12 right of it, next to
    // the slit. In the left hand the slit is next to the first one instead.
    const QORIDrwDimDimension_var left = Create(DrwDimDistance, {lower, upper}, {-distance, 20}),
                                  right = Create(DrwDimDistance, {lower, upper}, {70 + distance, 20});
    for (const auto& [length, isLeft] : {std::pair(80.0, true), {60, false}, {70, true}, {85, false}}) {
      SCOPED_TRACE(testing::Message() << length << (isLeft ? " to the left" : " to the right") << ", " << isEdited);
      if (isEdited)
        QORFields(clamp).SetReals("Profile", draw(length, isLeft));
      else
        QORMoveLinksToDocument(sheet.GetContainer(),
                               QORILinkableObject_var(make(length, isLeft))->GetDocument()->GetDocId());
      for (const QORIDrwDimDimension_var& dimension : {left, right}) {
        Expect(dimension, 10);
        // What counts is the extent of the clamp as it lies now. A left hand of 80 reaches from
        // -80 to 0, so the lines belong at -92 and 12.
        const double low = isLeft ? -length : 0, high = low + length;
        EXPECT_NEAR(GetLineEnds(dimension).first.x, dimension == left ? low - distance : high + distance, 1e-4);
      }
    }
  }
}

// The left hand of a joint bar grows to the other side of its sketch. Then the outlines of its round ends run the other
// way, and each end has only one.
TEST_F(PartDimension, KeepsItsLengthsUpToRoundEndsOfABarThatGrowsTheOtherWay) {
  // A round end is written as a 2, a point that it passes through and its end point. The ends have
  // a radius of 7 around 0 and the length, so the bar is 14 longer than the length it is drawn
  // with.
  const auto draw = [](double length) {
    return std::vector<double>{7, 0, 1, 7, length, 2, 0, length + 7, -7, length, 1, -7, 0, 2, 0, -7, 7, 0};
  };
  for (const bool isCut : {false, true}) {
    QORDocument* const document = QORPartBuilder::CreatePart("Bar");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document),
                             bar = QORPartBuilder::AddPad(tool, {}, ToProfile(draw(100)), 5),
                             pivot = QORPartBuilder::AddHole(tool, {0, 0, 5}, {0, 0, -1}, 6, 5);
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Side());
    if (isCut) Sheet::Cut(view, {-200, 0, 200, 0});
    const Pick start{{-7, 2}}, axis{{-3, 2}, AnnPickAxis}, end{{107, 2}};
    const QORIDrwDimDimension_var overall = Create(DrwDimDistance, {start, end}, {50, 20}),
                                  shortest = Create(DrwDimDistanceMin, {start, end}, {50, 30}),
                                  toEnd = Create(DrwDimDistance, {axis, end}, {50, 40});
    // The second row keeps the direction and changes the size, the third changes only the
    // direction.
    for (const auto& [length, height] : {std::pair(100.0, -5.0), {120, -6}, {120, 6}, {90, -4}}) {
      SCOPED_TRACE(testing::Message() << length << " long, " << height << " high" << (isCut ? ", cut" : ""));
      QORFields(bar).SetReals("Profile", draw(length));
      QORFields(bar).SetReal("Size", height);
      // The hole starts on the face away from the sketch and has to be turned along with it. Below
      // the sketch it must point upwards to go into the bar.
      QORFields(pivot).SetReals("Origin", {0, 0, height});
      QORFields(pivot).SetReals("Direction", {0, 0, height < 0 ? 1.0 : -1.0});
      Expect(overall, length + 14);
      Expect(shortest, length + 14);
      Expect(toEnd, length + 7);
    }
  }
}

namespace {

struct Flange {
  void SetWidth(double width) const {
    QORFields(pad).SetReals("Profile", {0, 0, 1, width, 0, 1, width, 100, 1, 0, 100});
  }
  // Holes that are there already are kept and only moved; new ones are added or the last ones
  // deleted until the number is right. They are then spread evenly on a circle of radius 38 around
  // the middle. Three from 60 degrees on have the first at about (69, 82.9).
  void Drill(std::size_t count, double firstDegrees) {
    while (holes.size() < count) holes.push_back(QORPartBuilder::AddHole(tool, {50, 50, 10}, {0, 0, -1}, 9, 10));
    for (; holes.size() > count; holes.pop_back()) QORDeleteFeature(holes.back());
    for (std::size_t i = 0; i < count; ++i) {
      const double radians = firstDegrees * QORDegreeToRadian + QOR2PI * static_cast<double>(i) / count;
      QORFields(holes[i]).SetReals("Origin", {50 + 38 * std::cos(radians), 50 + 38 * std::sin(radians), 10});
    }
  }

  QORDocument* document = QORPartBuilder::CreatePart("Flange");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORISpecObject_var pad = QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 100, 0, 1, 100, 100, 1, 0, 100}, 10);
  std::vector<QORISpecObject_var> holes;
};

}  // namespace

// Its holes come to lie as if it had turned by a right angle, or been mirrored across its corners.
TEST_F(PartDimension, MeasuresASquareFlangeAcrossTheSameSidesWhereverItsHolesGo) {
  // In the last two entries the same two holes go from lying side by side to one above the other,
  // which in a square is the same as a turn of the whole part.
  const std::pair<std::size_t, double> circles[] = {{6, 30}, {3, 60}, {4, 0}, {3, 60}, {2, 0}, {2, 90}};
  for (const bool isEdited : {true, false}) {
    SCOPED_TRACE(isEdited ? "edited" : "next revision");
    Flange first;
    first.Drill(3, 60);
    view = sheet.Show(QORPartBuilder::GetRoot(first.document), Sheet::Top());
    const auto width = Create(DrwDimDistance, {{{0, 55}}, {{100, 55}}}, {50, -20}),
               height = Create(DrwDimDistance, {{{55, 0}}, {{55, 100}}}, {-20, 50});
    for (const auto& [count, degrees] : circles) {
      SCOPED_TRACE(testing::Message() << count << " holes from " << degrees << " degrees on");
      Flange next;
      // This is the part that the drawing follows during the row. The widths below have to be set
      // on it, not on the one it was exchanged for.
      Flange& flange = isEdited ? first : next;
      flange.Drill(count, degrees);
      if (!isEdited) QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId());
      Expect(width, 100);
      // As long as the flange is square, width and height are both 100 and could be exchanged
      // without notice. Only at 140 does it show which sides they hold on to. It is made square
      // again afterwards so that the next row starts alike.
      flange.SetWidth(140);
      Expect(width, 140);
      Expect(height, 100);
      flange.SetWidth(100);
      Expect(width, 100);
    }
    QORDeleteFeature(view);
  }
}

// A plain board looks the same in the mirror, and so does one with a bore in its middle. It lies on the other side of
// its origin then, also when it gets longer or shorter at once.
TEST_F(PartDimension, KeepsTheEndOfAPlainBoardThatGetsItsOtherHandAndAnotherLength) {
  constexpr double post = 60, over = 20;
  // The sign mirrors the points across the origin and keeps their order, so the board runs the
  // other way round when it lies to the left.
  const auto draw = [](double side, double low, double high) {
    return std::vector<double>{side * low, 0, 1, side * high, 0, 1, side * high, 90, 1, side * low, 90};
  };
  for (const bool hasBore : {false, true}) {
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("House"));
    const auto add = [&](const char* name, double low, double high) {
      QORDocument* const part = QORPartBuilder::CreatePart(name);
      QORProductBuilder::AddInstance(root, part);
      return QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {}, ToProfile(draw(1, low, high)), 6);
    };
    const QORISpecObject_var board = add("Board", -over, 420), wall = add("Wall", 0, post);
    const QORISpecObject_var bore =
        hasBore ? QORPartBuilder::AddHole(board->GetFather(), {200, 20, 6}, {0, 0, -1}, 10, 6) : QORISpecObject_var();
    view = sheet.Show(root, Sheet::Top());
    // The first distance goes to the end that stands 20 over the wall, the second to the long end.
    // They meet at the same face of the wall, the one at 60.
    const QORIDrwDimDimension_var near = Create(DrwDimDistance, {{{-over, 50}}, {{post, 50}}}, {0, -20}),
                                  far = Create(DrwDimDistance, {{{post, 50}}, {{420, 50}}}, {0, -20});
    for (const auto& [side, length] : {std::pair(-1, 470.0), {1, 380}, {-1, 380}, {-1, 500}, {1, 420}}) {
      SCOPED_TRACE(testing::Message() << (side < 0 ? "left, " : "right, ") << length << (hasBore ? ", bored" : ""));
      QORFields(board).SetReals("Profile", draw(side, -over, length));
      QORFields(wall).SetReals("Profile", draw(side, 0, post));
      // The middle of the board is at half of its length less the 20 it stands over, which is 200
      // to begin with. There the bore says nothing about the hand.
      if (bore) QORFields(bore).SetReals("Origin", {side * (length - over) / 2, 20, 6});
      // With 470 to the left, the board reaches from 20 to -470 and the face of the wall is at
      // -60. That makes 80 to the short end and 410 to the long one; mixing up the ends would
      // exchange the two.
      Expect(near, post + over);
      Expect(far, length - post);
    }
  }
}

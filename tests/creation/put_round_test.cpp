// A lug stands elsewhere on the rim of its disc in the next revision, while the disc lies as it did.
#include <array>
#include <cmath>

#include "host/features/feature.h"
#include "host/features/link_services.h"
#include "host/features/revisions.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

// Both dimensions belong to the lug, which goes round the axis, while the holes keep the disc
// where it lay. The three ways give the same block from different planes, so that its end is a
// side of the sketch in two of them and the sketched face itself in the other.
TEST_F(PartDimension, OfALugGoesRoundTheDiscWithIt) {
  constexpr double radius = 80, reach = 99, width = 32, height = 20;
  struct Way {
    const char* name;
    // Of its outline, for a lug in that direction from the axis; and the outline there.
    QORMathPlane (*findPlane)(const QORMathVector& out, const QORMathVector& across);
    // The rectangle is given in the coordinates of the plane that findPlane returns. A negative
    // depth leads against the normal of that plane.
    double left, right, low, high, depth;
  };
  const Way ways[] = {
      {"from above",
       [](const QORMathVector& out, const QORMathVector& across) { return QORMathPlane({}, out, across); }, 0, reach,
       -width / 2, width / 2, height},
      {"from its end",
       [](const QORMathVector& out, const QORMathVector& across) {
         // The axes across and up have a normal that points outwards, so that the depth of -99
         // leads from the end back to the axis of the disc.
         return QORMathPlane(QORMathPoint() + reach * out, across, {0, 0, 1});
       },
       -width / 2, width / 2, 0, height, -reach},
      {"from its side",
       [](const QORMathVector& out, const QORMathVector& across) {
         // Out and up have a normal that points against across. From 16 on the one side, the depth
         // of 32 leads to 16 on the other.
         return QORMathPlane(QORMathPoint() + width / 2 * across, out, {0, 0, 1});
       },
       0, reach, 0, height, width},
  };
  const auto at = [](double distance, double degrees) {
    const double radians = degrees * QORDegreeToRadian;
    return QORMathVector(distance * std::cos(radians), distance * std::sin(radians), 0);
  };
  const auto make = [&](const Way& way, double degrees) {
    QORDocument* const document = QORPartBuilder::CreatePart("Disc");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, radius}, height);
    QORPartBuilder::AddPad(tool, way.findPlane(at(1, degrees), at(1, degrees + 90)),
                           {way.left, way.low, 1, way.right, way.low, 1, way.right, way.high, 1, way.left, way.high},
                           way.depth);
    // The gaps between them are 60, 25, 100, 110 and 65 degrees. As they all differ, no turn lays
    // the holes on themselves.
    for (const double hole : {15, 75, 100, 200, 310}) {  // they tell how it lies
      const QORMathVector centre = at(70, hole);
      // Drilled from the upper face down through the whole height, and after the lug, so that the
      // holes are there wherever the lug stands.
      QORPartBuilder::AddHole(tool, {centre.x, centre.y, height}, {0, 0, -1}, 4, height);
    }
    return document;
  };
  // The view is from above, so that leaving out the height gives the place in it.
  const auto seen = [](const QORMathVector& place) { return QORMathPoint2D(place.x, place.y); };

  for (const Way& way : ways)
    for (const double degrees : {60, 90, 120, 180, 270}) {
      SCOPED_TRACE(testing::Message() << way.name << ", by " << degrees);
      constexpr double start = 45;
      view = sheet.Show(QORPartBuilder::GetRoot(make(way, start)), Sheet::Top());
      Sheet::Update(view);
      // 90 outwards and 16 across, on the long side of the lug and beyond the rim of 80, where
      // that side is free.
      const QORMathVector side = at(90, start) + at(width / 2, start + 90);
      const QORIDrwDimDimension_var end = Create(DrwDimLength, {{seen(at(reach, start))}}, seen(at(130, start))),
                                    flank = Create(DrwDimLength, {{seen(side)}}, seen(1.2 * side));
      // The next revision is a document of its own, in which the lug alone has gone round.
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(way, start + degrees)->GetDocId()), S_OK);
      Expect(end, width);
      // The side starts where it leaves the rim and not at the axis: 99 - sqrt(80 * 80 - 16 * 16)
      // = 99 - 78.38, which is about 20.62.
      Expect(flank, reach - std::sqrt(radius * radius - width * width / 4));
      // Each round makes a view of its own, with its own dimensions, on the same sheet.
      QORDeleteFeature(view);
    }
}

// However the next revision draws it. Its long sides lie aslant there, where a short one has run.
TEST_F(PartDimension, OfAMarkGoesRoundTheDialWithIt) {
  // The first two are distances from the middle, not angles: a mark runs from 40 to 90 and is 2
  // wide.
  constexpr double start = 40, end = 90, width = 2;
  const auto at = [](double degrees, double radius, double across) {
    return QORMathPoint2D(radius, across).Rotated({}, degrees * QORDegreeToRadian);
  };
  // Only the second mark goes round. The other arguments leave the shape alone and change just the
  // corner at which its outline starts and the sense in which it runs.
  const auto make = [&](double second, int firstCorner, bool runsBack) {
    QORDocument* const document = QORPartBuilder::CreatePart("Dial");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 100}, 6);
    // The other four marks stay and tell how the dial lies. On its way from 47 the second one
    // passes that at 95, and for the last angle also that at 150, so that its rank round the dial
    // changes while its place in the tree doesn't.
    for (const double degrees : {10., second, 95., 150., 290.}) {
      std::vector<QORMathPoint2D> corners = {at(degrees, start, -width / 2), at(degrees, end, -width / 2),
                                             at(degrees, end, width / 2), at(degrees, start, width / 2)};
      // From corner 0 the outline starts with a long side, from corner 1 with a short one. The
      // number of a side therefore doesn't tell which one it is.
      std::ranges::rotate(corners, corners.begin() + firstCorner);
      if (runsBack) std::ranges::reverse(corners);
      QORRawColldouble outline = {corners[0].x, corners[0].y};
      // The first corner opens the outline, and each further one follows a 1, as in the other
      // outlines with straight sides.
      for (const int i : {1, 2, 3})
        for (const double number : {1., corners[i].x, corners[i].y}) outline.Append(number);
      // Cut 1 deep into the dial, from its upper face at 6 down to 5.
      QORPartBuilder::AddPad(tool, {{0, 0, 5}, {1, 0, 0}, {0, 1, 0}}, outline, 1, 1);
    }
    return document;
  };
  constexpr double before = 47;
  QORDocument* const dial = make(before, 0, false);
  view = sheet.Show(QORPartBuilder::GetRoot(dial), Sheet::Top());
  // A point on the long side that is 1 off the middle line of the mark, not on that line itself.
  // The angle takes the matching side of the mark at 10, so that it is just the difference of the
  // directions.
  const Pick side{at(before, 70, width / 2)};
  // The third one runs from the axis of the dial, picked at its rim, to the short inner side of
  // the mark, hence 40 wherever the mark stands.
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{at(10, 70, width / 2)}, side}, at(28, 110, 0)),
                                length = Create(DrwDimLength, {side}, at(before, 70, 9)),
                                fromMiddle = Create(DrwDimDistance, {{{100, 0}, AnnPickAxis}, {at(before, start, 0)}},
                                                    at(before, 70, 20));
  for (const double degrees : {70., 120., 180.})
    for (const int firstCorner : {0, 1, 2})
      for (const bool runsBack : {false, true}) {
        SCOPED_TRACE(testing::Message() << degrees << " from corner " << firstCorner << (runsBack ? " back" : ""));
        EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(degrees, firstCorner, runsBack)->GetDocId()), S_OK);
        // For the mark at 180 this is 170 degrees. A short side taken for the long one would be
        // off by 90.
        Expect(angle, (degrees - 10) * QORDegreeToRadian);
        Expect(length, end - start);
        Expect(fromMiddle, start);
        // Back to the same dial, so that each way of drawing is compared with the first one and
        // not with the one before.
        EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), dial->GetDocId()), S_OK);
      }
}

// Which reaches beyond the middle, and is longer in the next version.
TEST_F(PartDimension, OfAHandGoesRoundTheDialWithIt) {
  // The hand gets narrower from 12 at its tail to 4 at its tip. The tail lies 20 behind the axis,
  // on the side opposite to the tip.
  constexpr double tail = -20, tipWidth = 4, tailWidth = 12;
  const auto at = [](double x, double y, double degrees) {
    return QORMathPoint2D(x, y).Rotated({}, degrees * QORDegreeToRadian);
  };
  const auto make = [&](double length, double degrees) {
    QORDocument* const document = QORPartBuilder::CreatePart("Dial");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 90}, 5);
    const QORMathPoint2D a = at(tail, -tailWidth / 2, degrees), b = at(length, -tipWidth / 2, degrees),
                         c = at(length, tipWidth / 2, degrees), d = at(tail, tailWidth / 2, degrees);
    // It stands on the upper face of the dial at 5, and covers the axis about which it turns.
    QORPartBuilder::AddPad(tool, {{0, 0, 5}, {1, 0, 0}, {0, 1, 0}}, {a.x, a.y, 1, b.x, b.y, 1, c.x, c.y, 1, d.x, d.y},
                           4);
    return document;
  };
  for (const double degrees : {90, 180}) {
    SCOPED_TRACE(degrees);
    view = sheet.Show(QORPartBuilder::GetRoot(make(70, 0)), Sheet::Top());
    const QORIDrwDimDimension_var tip = Create(DrwDimLength, {{{70, 0}}}, {85, 10}),
                                  end = Create(DrwDimLength, {{{tail, 0}}}, {-40, 10});
    // The hand turns and gets longer by 10 at once. By 180 the tail points to where the tip was,
    // at x = 20 while the tip is at -80, so that the direction from the axis alone would exchange
    // them.
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(80, degrees)->GetDocId()), S_OK);
    // The two widths tell the ends apart: 12 here would mean that the tail was taken for the tip.
    Expect(tip, tipWidth);
    Expect(end, tailWidth);
    QORDeleteFeature(view);
  }
}

// By half a turn each end would come to the other one, which is more nearly as long as it is now.
TEST_F(PartDimension, OfAJoggledStripStaysAtItsEndWhenThatBecomesTheLongerOne) {
  const auto make = [](double length, bool isOnPlate) {
    QORDocument* const document = QORPartBuilder::CreatePart("Strip");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    // Half a turn about the middle of the bend, (20, 0), would take the plate's end at -130 to
    // 170, just 1 short of its other end. The plate thus hardly tells the two ways apart.
    if (isOnPlate) QORPartBuilder::AddPad(tool, {}, {-130, -80, 1, 171, -80, 1, 171, 80, 1, -130, 80}, 10);
    // The bend falls on itself by half a turn about (20, 0). The straight pieces are length on the
    // left and 120 - 40 = 80 on the right, so that only these lengths tell the ends apart.
    const std::vector<double> there = {-length, -25, 1, 0, -25, 3, 15, -20, 25, 0, 3, 28, 9, 40, 15, 1, 120, 15},
                              back = {1, 120, 25, 1, 40, 25, 3, 25, 20, 15, 0, 3, 12, -9, 0, -15, 1, -length, -15};
    QORRawColldouble outline;
    // Both sides make one closed outline: the second one starts with the line across the right end
    // and runs back to the left.
    for (const std::vector<double>& side : {there, back})
      for (const double number : side) outline.Append(number);
    QORPartBuilder::AddPad(tool, {}, outline, 20);
    return document;
  };
  for (const bool isOnPlate : {false, true}) {
    view = sheet.Show(QORPartBuilder::GetRoot(make(70, isOnPlate)), Sheet::Top());
    const QORIDrwDimDimension_var end = Create(DrwDimLength, {{{-20, -25}}}, {-20, -40}),
                                  otherEnd = Create(DrwDimLength, {{{80, 15}}}, {80, 0});
    // Each step starts from the one before. From 70 to 85 the left end changes by 15, while the
    // right one with its 80 would be only 5 away, so that the nearest length would exchange them.
    // Then it gets longer, shorter than 80, and longer again.
    for (const double length : {85, 100, 70, 90}) {
      SCOPED_TRACE(testing::Message() << length << (isOnPlate ? " on a plate" : ""));
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(length, isOnPlate)->GetDocId()), S_OK);
      Expect(end, length);
      // The right end isn't touched, so that this fails as soon as the two are exchanged.
      Expect(otherEnd, 80);
    }
    QORDeleteFeature(view);
  }
}

// It looks as it did, though its marks were made from the other end on: as those of its mirror image would have been.
TEST_F(PartDimension, LeavesNotesAtTheMarksOfASymmetricalDial) {
  const auto at = [](double degrees) { return QORMathPoint2D(80, 0).Rotated({}, degrees * QORDegreeToRadian); };
  const auto make = [&](const std::vector<double>& marks) {
    QORDocument* const document = QORPartBuilder::CreatePart("Dial");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 100}, 6);
    for (const double degrees : marks)
      QORPartBuilder::AddHole(tool, {at(degrees).x, at(degrees).y, 6}, {0, 0, -1}, 4, 6);
    return document;
  };
  // Symmetrical about 90: 20 and 160 make 180, as do 42 and 138, 64 and 116, and 79 and 101.
  const std::vector<double> marks = {20, 42, 64, 79, 90, 101, 116, 138, 160};
  view = sheet.Show(QORPartBuilder::GetRoot(make(marks)), Sheet::Top());
  std::vector<std::pair<QORIDrwLeader_var, QORMathPoint2D>> notes;
  for (const double degrees : marks) {
    // The hole has a diameter of 4, so that 2 above its centre lies on its rim.
    const QORMathPoint2D rim = at(degrees) + QORMathVector2D(0, 2);
    notes.emplace_back(WriteNote(view, rim, FindItem(rim)), rim);
  }
  // The same places in reverse order: the hole that is made first now stands at 160 instead of 20.
  // If the order counted, the notes would change sides, except for the one in the middle.
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make({marks.rbegin(), marks.rend()})->GetDocId()), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  // The end of the leader has to be at the very point at which it was put, not just at some hole.
  for (const auto& [leader, rim] : notes) EXPECT_LT(leader->GetPoint(1).DistanceTo(rim), 1e-6);
}

namespace {

// With a post in each of these directions, one below the other.
QORDocument* MakeTube(const std::vector<double>& posts) {
  constexpr double radius = 60, length = 650;
  QORDocument* const document = QORPartBuilder::CreatePart("Tube");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddPad(tool, {}, {5, 0, 0, radius}, length);
  // This leaves a wall of 3, from a radius of 57 to 60.
  QORPartBuilder::AddHole(tool, {0, 0, length}, {0, 0, -1}, 2 * radius - 6, length);
  // Each post is 100 lower than the one before, so that their heights tell them apart even where
  // their directions come close.
  double height = 500;
  for (const double degrees : posts) {
    const QORMathVector out(std::cos(degrees * QORDegreeToRadian), std::sin(degrees * QORDegreeToRadian), 0);
    // The foot is at a radius of 58, within the wall, so that the post is joined to the tube.
    const QORMathPoint foot = QORMathPoint(0, 0, height) + (radius - 2) * out;
    // The axes are chosen so that the normal points outwards: the post grows by 20 from 58 to a
    // radius of 78.
    QORPartBuilder::AddPad(tool, {foot, Cross({0, 0, 1}, out), {0, 0, 1}}, {5, 0, 0, 4}, 20);
    height -= 100;
  }
  return document;
}

}  // namespace

// Its posts tell how a tube lies. One that passes the next one on its way doesn't make the part a left hand.
TEST_F(PartDimension, OfAPostStaysWhenAnotherOneGoesPastIt) {
  const auto make = [&](double first) {
    QORDocument* const document = MakeTube({first, 315, 350});
    // A bore through both walls, below the posts. It is the same in both revisions and tells with
    // the two other posts that the tube hasn't turned.
    QORPartBuilder::AddHole(QORPartBuilder::GetTool(document), {0, -100, 50}, {0, 1, 0}, 4, 200);
    return document;
  };
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        tube = QORProductBuilder::AddInstance(root, make(275));
  view = sheet.Show(root, Sheet::Top());
  const QORMathVector2D out(std::sqrt(0.5), -std::sqrt(0.5)), across(out.y, -out.x);
  // A point at the outer end of the post at 315, which reaches to 78, and 1 beside its middle
  // line.
  const QORMathPoint2D end = QORMathPoint2D() + 78 * out + across;
  // Between the side of the bore, which is 2 off its axis, and the end of the post at 315. Neither
  // of them moves, so that the angle has to stay.
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{-2, 59}}, {end}}, {20, 20});
  ASSERT_TRUE(angle);
  const double before = angle->GetValue()->GetValue();
  // The first post goes from 275 to 330 and so passes the one at 315. Their order round the tube
  // changes, as it would in a mirror image, though the other two and the bore stand still.
  const QORIProduct_var next = QORPartBuilder::GetRoot(make(330));
  QORFields(tube).SetObject("Reference", next);
  Expect(angle, before);
}

// So it stands where it stood, while all others are mirrored.
TEST_F(PartDimension, OfAPostLeadsOutwardsInTheLeftHandWhereThatHasItOppositely) {
  // Mirrored means 180 minus the angle: 55 gives 125, 89 gives 91, and 111 gives 69. The second
  // post would have to come to 0, but stands at 180 in both.
  const std::vector<double> right = {55, 180, 89, 111}, left = {125, 180, 91, 69};
  QORDocument *const tube = MakeTube(right), *const other = MakeTube(left);
  view = sheet.Show(QORPartBuilder::GetRoot(tube), Sheet::Top());
  // On the side of a post, 4 off its middle line, and at 70, which is between the tube's 60 and
  // the post's end at 78.
  const auto pick = [](double degrees) { return Pick{QORMathPoint2D(70, 4).Rotated({}, degrees * QORDegreeToRadian)}; };
  std::vector<QORIDrwDimDimension_var> angles;
  for (const double degrees : {55, 89, 111})
    angles.push_back(Create(DrwDimAngle, {pick(degrees), pick(180)}, {-50, 80}));
  // To the left hand, back, and there again, so that the change is tried in both directions from a
  // state that has followed before.
  for (const auto& [document, posts] : {std::pair(other, left), {tube, right}, {other, left}}) {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), document->GetDocId()), S_OK);
    // The post at index 1 is the one at 180 from which the angles are taken, so it has no angle of
    // its own and the later ones move up by one. For 125 this gives 55 degrees: a line that led
    // inwards would give 125.
    for (const int i : {0, 2, 3}) Expect(angles[i ? i - 1 : 0], (180 - posts[i]) * QORDegreeToRadian);
  }
}

// Nothing else tells how the disc lies.
TEST_F(PartDimension, OfARimGoesRoundWithBothNotchesAtItsEnds) {
  constexpr double radius = 100, notch = 8;
  const auto at = [](double degrees, double distance) {
    return QORMathPoint2D(distance, 0).Rotated({}, degrees * QORDegreeToRadian);
  };
  const auto make = [&](double first, double second) {
    QORDocument* const document = QORPartBuilder::CreatePart("Disc");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, radius}, 20);
    for (const double degrees : {first, second}) {
      const QORMathPoint2D centre = at(degrees, radius);
      // The hole is centred on the rim itself, so that it cuts a notch there and parts the outline
      // of the disc.
      QORPartBuilder::AddHole(tool, {centre.x, centre.y, 20}, {0, 0, -1}, notch, 20);
    }
    return document;
  };
  const auto getLength = [](double degrees) {
    // A notch of radius 4 meets the rim 4 from its centre, which is an angle of 2 * asin(4 / 2 /
    // 100). Each end of the piece loses that much, hence 4 times the arcsine. For 90 degrees this
    // leaves about 157.08 - 8.00 = 149.08.
    return radius * (degrees * QORDegreeToRadian - 4 * std::asin(notch / 4 / radius));
  };
  for (const auto& [start, gap] : {std::pair(20., 90.), {75., 90.}, {20., 150.}}) {
    view = sheet.Show(QORPartBuilder::GetRoot(make(start, start + gap)), Sheet::Top());
    const auto measure = [&](double degrees) {
      return Create(DrwDimLengthCircular, {{at(degrees, radius)}}, at(degrees, 120));
    };
    // The two notches leave two pieces of the rim. One is picked in the middle between them, the
    // other 60 beyond the second notch.
    const QORIDrwDimDimension_var shorter = measure(start + gap / 2), longer = measure(start + gap + 60);
    // From 20 and 110, a turn by 100 leads to 120 and 210. The first notch then stands only 10
    // from where the second one was, so that the nearest place would pair them wrongly.
    for (const double degrees : {100, 130, 190, 220}) {
      SCOPED_TRACE(testing::Message() << "from " << start << " by " << degrees);
      const double now = start + degrees;
      // Both go by the same angle, so that the pieces keep their lengths and only change their
      // places.
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(now, now + gap)->GetDocId()), S_OK);
      Expect(shorter, getLength(gap));
      Expect(longer, getLength(360 - gap));
    }
    QORDeleteFeature(view);
  }
}

TEST_F(PartDimension, OfABossStaysWhileTheHolesRoundItGoOn) {
  const auto make = [](int count, double start) {
    QORDocument* const document = QORPartBuilder::CreatePart("Disc");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 100}, 20);
    // 60 by 40, so that a quarter turn would give another width. It stands 10 above the disc.
    QORPartBuilder::AddPad(tool, {}, {-30, -20, 1, 30, -20, 1, 30, 20, 1, -30, 20}, 30);
    for (int i = 0; i < count; ++i) {
      // Evenly spaced, so that a turn by 360 / count lays the holes on themselves and the angle by
      // which they went round is left open.
      const QORMathPoint2D centre = QORMathPoint2D(70, 0).Rotated({}, (start + i * 360.0 / count) * QORDegreeToRadian);
      QORPartBuilder::AddHole(tool, {centre.x, centre.y, 20}, {0, 0, -1}, 8, 20);
    }
    return document;
  };
  // Six holes go by half of their spacing, and four by 100, which looks like 10. What is found for
  // them must not be applied to the boss.
  for (const auto& [count, degrees] : {std::pair(2, 90), {2, 70}, {3, 30}, {4, 100}, {5, 90}, {6, 30}}) {
    SCOPED_TRACE(testing::Message() << count << " holes, by " << degrees);
    view = sheet.Show(QORPartBuilder::GetRoot(make(count, 5)), Sheet::Top());
    const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{-30, 3}}, {{30, 3}}}, {0, 130});
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(count, 5 + degrees)->GetDocId()), S_OK);
    // If the sides had been taken along by a quarter turn, this would be 40.
    Expect(width, 60);
    QORDeleteFeature(view);
  }
}

// Nobody has named its pins, so that their places and numbers tell which is which.
TEST(RoundPart, HasItsPinsHoweverTheyGoRoundAndInItsLeftHand) {
  struct Ring {
    double radius, start;
    int count;
  };
  // The pins are returned in the order in which they are made, so that the same index means the
  // same pin in two parts. A hand of -1 mirrors their places in x.
  const auto make = [](const std::vector<Ring>& rings, double hand) {
    QORDocument* const document = QORPartBuilder::CreatePart("Disc");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 100}, 20);
    std::vector<QORISpecObject_var> pins;
    for (const Ring& ring : rings)
      for (int i = 0; i < ring.count; ++i) {
        const double radians = (ring.start + i * 360.0 / ring.count) * QORDegreeToRadian;
        const QORMathPoint2D place = QORMathPoint2D(ring.radius, 0).Rotated({}, radians);
        pins.push_back(QORPartBuilder::AddPad(tool, {}, {5, hand * place.x, place.y, 3}, 30));
      }
    return pins;
  };
  // One ring of five, or a ring of four within one of seven, whose spacings have no turn in common
  // but the full one.
  for (const std::vector<Ring>& rings : std::vector<std::vector<Ring>>{{{40, 10, 5}}, {{40, 47, 4}, {70, 29, 7}}})
    for (const auto& [first, last, hand] : {std::array{0, 0, -1}, {100, 100, 1}, {194, 194, 1}, {100, 0, 1}}) {
      SCOPED_TRACE(testing::Message() << rings.size() << " rings, by " << first << " and " << last << ", hand "
                                      << hand);
      std::vector<Ring> next = rings;
      // The order matters where there is only one ring, for it is the first and the last at once:
      // the next line then sets its start anew from the original, so that it goes by the first
      // angle alone and not by both.
      next.back().start += last;
      next.front().start = rings.front().start + first;
      const std::vector<QORISpecObject_var> own = make(rings, 1), others = make(next, hand);
      QORDocument& there = *QORILinkableObject_var(others[0])->GetDocument();
      // For five pins by 100, the first goes from 10 to 110, while the fifth comes to 38. The
      // nearest place would thus give the wrong one.
      for (std::size_t i = 0; i < own.size(); ++i)
        EXPECT_EQ(QORRevisions::FindCounterpart(*QORFeature::Of(own[i]), there), QORFeature::Of(others[i])) << i;
    }
}

// Which of the others is meant can't be told: the next one, or the one at that angle.
TEST(RoundPart, HasNoOtherHoleOfARingForTheNearestOneWhereThatGetsMoreOrFewer) {
  // Whatever the count, the first hole stands at 60 degrees, and the others follow at equal
  // angles.
  const auto make = [](int count) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Disc"));
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 155}, 8);
    std::vector<QORISpecObject_var> holes;
    for (int i = 0; i < count; ++i) {
      const QORMathPoint2D place =
          QORMathPoint2D(62, 0).Rotated({}, QOR2PI * (i / static_cast<double>(count) + 1 / 6.0));
      holes.push_back(QORPartBuilder::AddHole(tool, {place.x, place.y, 8}, {0, 0, -1}, 12, 8));
    }
    return holes;
  };
  // More and fewer holes are tried. For 5 to 6, the second hole at 132 has others near it at 120
  // and 180, and none in its own place.
  for (const auto& [before, after] : {std::pair{5, 6}, {6, 8}, {8, 6}, {8, 9}}) {
    const std::vector<QORISpecObject_var> own = make(before), others = make(after);
    QORDocument& there = *QORILinkableObject_var(others[0])->GetDocument();
    // The first hole is left out, because one stands in its very place in both parts.
    for (int i = 1; i < before; ++i) {
      if (2 * i == before) continue;  // the opposite one may still stand there
      EXPECT_EQ(QORRevisions::FindCounterpart(*QORFeature::Of(own[i]), there), nullptr)
          << i << " of " << before << " to " << after;
    }
  }
}

// One of equal nozzles comes elsewhere, or gets wider: it isn't the next one, which stays where it stood.
TEST_F(PartDimension, OfANozzleIsNotTakenRoundTheVesselToAnEqualOne) {
  struct Nozzle {
    double radius, fromAxis, degrees;
    // On the line from the axis of the vessel through the middle of the nozzle, by that distance
    // beyond the middle. A negative one leads towards the axis.
    QORMathPoint2D At(double distance) const {
      return QORMathPoint2D(fromAxis + distance, 0).Rotated({}, degrees * QORDegreeToRadian);
    }
  };
  const auto make = [](const Nozzle& first) {
    constexpr double top = 20, height = 30, wall = 2;
    QORDocument* const document = QORPartBuilder::CreatePart("Vessel");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 100}, top);
    // The first one varies, the three others stay. The gaps of 105, 80, 90 and 85 degrees differ,
    // so that the others tell that the vessel hasn't turned.
    for (const Nozzle& each : {first, Nozzle{8, 60, 105}, Nozzle{8, 60, 185}, Nozzle{8, 60, 275}}) {
      const QORMathPoint2D middle = each.At(0);
      QORPartBuilder::AddPad(tool, {{0, 0, top}, {1, 0, 0}, {0, 1, 0}}, {5, middle.x, middle.y, each.radius}, height);
      // Bored from the upper end down to the vessel's face and no further, which leaves a wall of
      // 2 all round.
      QORPartBuilder::AddHole(tool, {middle.x, middle.y, top + height}, {0, 0, -1}, 2 * (each.radius - wall), height);
    }
    return document;
  };
  // The last one is the nearest neighbour of the first, 85 away and equal to it. It is measured
  // too, to see that its own dimensions stay with it.
  const Nozzle first{8, 60, 0}, last{8, 60, 275};
  // Farther out by 10, wider by 3, or gone round by 20: it is still the same nozzle, changed in
  // one respect at a time.
  for (const Nozzle& next : {Nozzle{8, 70, 0}, Nozzle{11, 60, 0}, Nozzle{8, 60, 20}}) {
    SCOPED_TRACE(testing::Message() << next.radius << ", " << next.fromAxis << " from the axis, " << next.degrees);
    view = sheet.Show(QORPartBuilder::GetRoot(make(first)), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> widths, places;
    for (const Nozzle& each : {first, last}) {
      const Pick rim{each.At(each.radius)};
      widths.push_back(Create(DrwDimDiameter, {rim}, each.At(60)));
      // From the axis of the vessel, picked at its rim, to the axis of the nozzle.
      places.push_back(Create(DrwDimDistance, {{{0, 100}, AnnPickAxis}, {rim.point, AnnPickAxis}}, each.At(-30)));
    }
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(next)->GetDocId()), S_OK);
    Expect(widths[0], 2 * next.radius);
    // 70 for the first change. The equal nozzles are at 60, which would show that one of them was
    // taken instead.
    Expect(places[0], next.fromAxis);
    Expect(widths[1], 2 * last.radius);
    Expect(places[1], last.fromAxis);
    QORDeleteFeature(view);
  }
}

// Combs, racks and keys: rows of equal notches, of which any may be left out. The part is edited, or exchanged for the
// next one.
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <ranges>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

// Draws an outline with a row of notches, measures it in a top view, changes the outline and
// compares what the dimensions say with what the new outline has. Each TEST_P runs twice: with the
// parameter true the profile of the same pad is rewritten, with false a new part takes the place
// of the old one in the product. A dimension then has to give the value of the notch it was made
// for, or to be marked where that can't be told. Show has to come before MeasurePlaces, which
// picks on what is drawn at that moment.
class Row : public PartDimension, public testing::WithParamInterface<bool> {
 protected:
  // A land between two neighbours is 10 - 4 = 6 wide, and the sides of a notch reach from 30 - 8 =
  // 22 up to 30. Picks at a height of 26 therefore hit the side of a notch, and picks at 5 hit the
  // end of the part.
  static constexpr double pitch = 10, width = 4, height = 30, depth = 8;
  using Places = std::vector<int>;  // of the notches, in pitches from the left side

  // Consecutive places: ListPlaces(3) gives 1, 2, 3, so that the first notch stands one pitch from
  // the side. With first = 0 it stands at the start itself.
  static Places ListPlaces(int count, int first = 1) {
    Places places(count);
    std::iota(places.begin(), places.end(), first);
    return places;
  }
  // Place 3 at a pitch of 10 from a start of -50 gives -20. The default has to name Row::pitch,
  // since the parameter of the same name hides the constant in the body.
  static std::vector<double> ListLefts(const Places& places, double pitch = Row::pitch, double start = 0) {
    std::vector<double> lefts;
    for (const int place : places) lefts.push_back(start + pitch * place);
    return lefts;
  }
  // Start moves the notches and both ends together, so that place 1 is one pitch from the left
  // side wherever the part lies. Where notches and ends have to move apart, the tests call the
  // other overload with their own lefts.
  static std::vector<double> Draw(const Places& places, double length, double pitch, double start = 0) {
    return Draw(ListLefts(places, pitch, start), width, start, start + length);
  }
  // Less than no depth: they are lugs.
  static std::vector<double> Draw(const std::vector<double>& lefts, double width, double start, double end,
                                  double depth = Row::depth) {
    // Goes from the lower left corner along the bottom and back along the top, so the notches come
    // from right to left and the lefts have to ascend. Lefts 10 and 20 give the corners x = 24,
    // 20, 14, 10 at the top. The inner corners lie at height - depth: at 22 for a depth of 8, and
    // at 38 for one of -8. After the first point each entry takes three numbers, which drawBack
    // relies on.
    std::vector<double> outline{start, 0, 1, end, 0, 1, end, height};
    const auto lineTo = [&](double x, double y) { outline.insert(outline.end(), {1, x, y}); };
    for (auto left = lefts.rbegin(); left != lefts.rend(); ++left) {
      const double right = *left + width;
      lineTo(right, height);
      lineTo(right, height - depth);
      lineTo(*left, height - depth);
      lineTo(*left, height);
    }
    lineTo(start, height);
    return outline;
  }
  void Cut(const Places& places, double length, double pitch = Row::pitch) { Show(Draw(places, length, pitch)); }
  // The one place where a new outline reaches the part, and where the two ways of changing it
  // differ. Rewriting the profile keeps the pad and its document. Otherwise a new document is
  // made, and the instance in the product refers to its root from then on, so that the view of the
  // product remains and shows another part.
  void Show(const std::vector<double>& outline) {
    // The first call of a test has no pad yet and makes a part in either mode. A test can set pad
    // to null to get a new part once more, even when it is run as an edit.
    if (pad && GetParam()) {
      QORFields(pad).SetReals("Profile", outline);
    } else {
      QORDocument* const document = QORPartBuilder::CreatePart("Row");
      pad = QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(), ToProfile(outline), 3);
      const QORIProduct_var part = QORPartBuilder::GetRoot(document);
      if (instance)
        QORFields(instance).SetObject("Reference", part);
      else
        instance = QORProductBuilder::AddInstance(root, document);
    }
    // Without this the sheet would still show the outline before, and a test that shows two
    // versions in a row would skip the first one.
    QORUpdateContainer(sheet.GetContainer());
  }
  // Makes a new view and, in it, one dimension from the left side to the left flank of each notch.
  // The picks use Row::pitch and a left side at 0, so the part has to be cut that way before.
  // Places that are already in the map are overwritten, others stay in it.
  void MeasurePlaces(const Places& places) {
    view = sheet.Show(root, Sheet::Top());
    constexpr double between = height - depth / 2;
    for (const int place : places)
      fromSide[place] = Create(DrwDimDistance, {{{0, 5}}, {{pitch * place, between}}}, {5, 50});
  }

  // Made anew with each test, as the test library constructs a fixture object per test. The view
  // shows this product rather than the part, so that a part can be exchanged below it.
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Lock"));
  QORIProduct_var instance;
  // The pad that was made last. Edits go to it, and tests that cut something else find the current
  // document through it.
  QORISpecObject_var pad;
  std::map<int, QORIDrwDimDimension_var> fromSide;  // by the place of the notch
};

}  // namespace

// There may be as many as before, and then nobody can tell whether one was moved.
TEST_P(Row, SaysNothingOfTheNextNotchWhereOneIsLeftOut) {
  const Places all{1, 2, 3, 4, 5, 6};
  // The last notch ends at 64, so 11 are left behind it. The length is the same for each version,
  // so it tells nothing about which notch is missing.
  constexpr double length = 75;
  Cut(all, length);
  MeasurePlaces(all);
  // Whether the version before this one had all six. Only from such a version can a missing notch
  // be told for certain.
  bool wereAllCut = true;
  // The order matters, as each version is compared with the one before it. From 1, 2, 4, 5, 6 to
  // 1, 3, 4, 5, 6 there are five notches both times, though 2 has gone and 3 has come. From all
  // six to 2, 3, 4, 5 both ends are lost at once.
  for (const Places& places : {Places{1, 2, 4, 5, 6},
                               {1, 3, 4, 5, 6},
                               {1, 2, 3, 4, 6},
                               all,
                               {2, 3, 4, 5},
                               {1, 2, 3, 4},
                               all,
                               {1, 3, 6},
                               all}) {
    Cut(places, length);
    for (const auto& [place, dimension] : fromSide) {
      SCOPED_TRACE(testing::Message() << "notch " << place << " of " << testing::PrintToString(places));
      const bool isCut = std::ranges::count(places, place) > 0;
      // A notch that is there has to be right if the version before had all six or if this one
      // has. In the other cases it may be marked, and then the branch below accepts it. If it
      // isn't marked, its value has to be right. A notch that is not there has to be marked in any
      // case.
      if (isCut && (wereAllCut || places == all || !IsMarked(dimension)))
        Expect(dimension, pitch * place);
      else
        EXPECT_TRUE(IsMarked(dimension));
    }
    wereAllCut = places == all;
  }
}

TEST_P(Row, KeepsItsNotchesWhenItGetsLongerByOne) {
  const Places four{1, 2, 3, 4}, five{1, 2, 3, 4, 5}, six{1, 2, 3, 4, 5, 6};
  Cut(five, 65);
  MeasurePlaces(five);
  // Measured with five, so the sixth has no dimension. The fifth is lost with four, and has to be
  // found again when the last step goes from four to six at once.
  for (const Places& places : {six, five, four, six}) {
    // Keeps 11 behind the last notch: five end at 54 of 65, six at 64 of 75. The last notch thus
    // looks the same from the right end in each version, and must still not be taken for the one
    // that was last before.
    Cut(places, pitch * static_cast<double>(places.size()) + 15);
    for (const auto& [place, dimension] : fromSide) {
      SCOPED_TRACE(testing::Message() << "notch " << place << " of " << places.size());
      if (place <= std::ssize(places))
        Expect(dimension, pitch * place);
      else
        EXPECT_TRUE(IsMarked(dimension));
    }
  }
}

// As the valance of an awning has them: each is one arc, without a land between two.
TEST_P(Row, OfScallopsKeepsThemWhenItGetsLonger) {
  constexpr int few = 6;
  // An arc takes a point on its way and its end, so scallop i goes from 10 * i through a point 2
  // below the edge to 10 * (i + 1). Neighbours share their ends.
  const auto draw = [](int count) {
    std::vector<double> outline{0, 0};
    for (int i = 0; i < count; ++i) outline.insert(outline.end(), {2, pitch * (i + 0.5), -2, pitch * (i + 1), 0});
    outline.insert(outline.end(), {1, pitch * count, height, 1, 0, height});
    return outline;
  };
  for (const int count : {7, 8, 10}) {
    Show(draw(few));
    view = sheet.Show(root, Sheet::Top());
    // Places count from 1 here, so the middle of the first scallop is at x = 5. The axis of the
    // arc is picked, not its edge.
    const auto pick = [](int place) { return Pick{{pitch * (place - 0.5), -2}, AnnPickAxis}; };
    std::vector<QORIDrwDimDimension_var> pitches;
    for (int i = 1; i < few; ++i) pitches.push_back(Create(DrwDimDistance, {pick(i), pick(i + 1)}, {pitch * i, -20}));
    const QORIDrwDimDimension_var toLast = Create(DrwDimDistance, {{{0, 5}}, pick(few)}, {5, -30});
    Show(draw(count));
    SCOPED_TRACE(testing::Message() << count << " scallops");
    for (const QORIDrwDimDimension_var& each : pitches) Expect(each, pitch);
    // The sixth was the last one and has to stay at 55 from the left side. Taken for the new last
    // one, it would be at 65 with seven.
    Expect(toLast, pitch * (few - 0.5));
  }
}

// A pointed edge is no stair, whose last tread goes with the landing.
TEST_P(Row, OfPointsNeverMeasuresFromOneToTheNewLastOne) {
  constexpr int few = 6;
  // Two straight flanks for each point, one down to -4 and one back up to the edge. All flanks
  // that go down are parallel, so a distance between any two of them can be measured, also a wrong
  // one.
  const auto draw = [](int count) {
    std::vector<double> outline{0, 0};
    for (int i = 0; i < count; ++i) outline.insert(outline.end(), {1, pitch * (i + 0.5), -4, 1, pitch * (i + 1), 0});
    outline.insert(outline.end(), {1, pitch * count, height, 1, 0, height});
    return outline;
  };
  for (const int count : {7, 8}) {
    SCOPED_TRACE(testing::Message() << count << " points");
    Show(draw(few));
    view = sheet.Show(root, Sheet::Top());
    // The middle of the flank that goes down: for place 1 it runs from (0, 0) to (5, -4), and the
    // pick is at (2.5, -2).
    const auto pick = [](int place) { return Pick{{pitch * (place - 0.75), -2}}; };
    const QORIDrwDimDimension_var apart = Create(DrwDimDistance, {pick(few - 1), pick(few)}, {pitch * few, -20});
    // The distance is measured square to the flanks: 10 * 4 / hypot(5, 4) is about 6.25. From the
    // fifth point to the new last one of seven it would be twice that.
    const double value = pitch * 4 / std::hypot(pitch / 2, 4);
    Expect(apart, value);
    Show(draw(count));
    // The dimension may be lost, as the last point can't be told for certain, but a value that is
    // shown has to be that of one pitch.
    if (!IsMarked(apart)) Expect(apart, value);
  }
}

// A stair that gets one step more or less may lose the edge of its last one. With other treads, the new last one looks
// like that.
TEST_P(Row, OfStepsNeverTakesTheNewLastOneForOneThatWasLost) {
  constexpr int few = 4;
  // The rise is top / (count + 1), so another number of steps changes the height of each one. Four
  // steps up to 120 rise by 24 and have their upright edges at x = 30, 60, 90 and 120. The last of
  // these goes down to 0.
  const auto draw = [](int count, double tread, double top) {
    const double rise = top / (count + 1);
    std::vector<double> outline{0, 0, 1, 0, top - rise};
    for (int i = 1; i <= count; ++i)
      outline.insert(outline.end(), {1, tread * i, top - rise * i, 1, tread * i, i < count ? top - rise * (i + 1) : 0});
    return outline;
  };
  for (const int count : {5, 3}) {
    Show(draw(few, 30, 120));
    view = sheet.Show(root, Sheet::Top());
    // Picks the middles of the last two upright edges: the one at 90 goes from 48 to 24, the one
    // at 120 from 24 to 0.
    const QORIDrwDimDimension_var last = Create(DrwDimDistance, {{{90, 36}}, {{120, 12}}}, {100, 150});
    Expect(last, 30);
    // These follow each other without a return to four steps. First only the number changes, then
    // the tread, then the height.
    for (const auto& [tread, top] : {std::pair{30.0, 120.0}, {35.0, 120.0}, {35.0, 100.0}}) {
      SCOPED_TRACE(testing::Message() << count << " steps of " << tread << ", up to " << top);
      Show(draw(count, tread, top));
      if (IsMarked(last)) continue;
      // Reached when the dimension isn't marked. With three steps there is no fourth tread to
      // measure, so it must have been marked.
      EXPECT_GE(count, few);
      Expect(last, tread);
    }
  }
}

// Many draw a part around its middle. With one more at each end, every notch is where its neighbour was.
TEST_P(Row, GoesWithTheEndsOfAPartThatIsDrawnAroundItsMiddle) {
  // Leaves 10 before the first notch and 10 behind the right flank of the last one, so the part is
  // the same from both ends.
  const auto getLength = [](int count) { return pitch * (count + 1) + width; };
  // Six notches are 74 long and start at -37, with the first at -27. Eight are 94 long and start
  // at -47, with notches at -37, -27 and so on: the second one now stands where the first one was.
  const auto draw = [&](int count) { return Draw(ListPlaces(count), getLength(count), pitch, -getLength(count) / 2); };
  constexpr int before = 6;
  for (const int count : {7, 8, 10, 5, 4}) {
    SCOPED_TRACE(testing::Message() << count << " notches");
    Show(draw(before));
    view = sheet.Show(root, Sheet::Top());
    const double end = getLength(before) / 2;
    const Pick left{{-end, 5}}, right{{end, 5}};
    // Turns a place into the position it has in the version that is measured, whose left side is
    // at -37. It isn't valid for the changed one.
    const auto pick = [&](int place) { return Pick{{pitch * place - end, height - depth / 2}}; };
    const auto measure = [&](const Pick& from, const Pick& to) { return Create(DrwDimDistance, {from, to}, {0, 50}); };
    const QORIDrwDimDimension_var toFirst = measure(left, pick(1)), toLast = measure(pick(before), right),
                                  between = measure(pick(1), pick(before)), all = measure(left, right);
    std::vector<QORIDrwDimDimension_var> pitches;
    for (int place = 1; place < before; ++place) pitches.push_back(measure(pick(place), pick(place + 1)));
    Show(draw(count));
    Expect(toFirst, pitch);
    Expect(toLast, pitch + width);
    // From the first to the last notch, whichever number that has now: 50 with six, 70 with eight.
    // The dimension goes with the ends of the row, not with the places 1 and 6.
    Expect(between, pitch * (count - 1));
    Expect(all, getLength(count));
    Expect(pitches[0], pitch);
    // The first pitch was required above, as it lies at an end. The ones further in may be any of
    // several, so they may be marked, but must not give two pitches.
    for (const QORIDrwDimDimension_var& each : pitches)
      if (!IsMarked(each)) Expect(each, pitch);
    // Back at the first outline nothing is in doubt any more. Dimensions that were marked in
    // between have to come back with their values.
    Show(draw(before));
    for (const QORIDrwDimDimension_var& each : pitches) Expect(each, pitch);
    Expect(toLast, pitch + width);
  }
}

// The beam of a balance is drawn around its knife edge. Its riders' notches on one arm stay there when both arms get
// longer.
TEST_P(Row, StaysWhereItIsOnOneArmOfABeamThatGetsLonger) {
  // The ends lie at -arm and arm, while the notches are placed from the middle at 0, so they don't
  // move with the ends. This is the counterpart of the part above, where the notches move when it
  // grows.
  const auto draw = [](int count, double arm) { return Draw(ListLefts(ListPlaces(count)), width, -arm, arm); };
  constexpr int before = 6;
  constexpr double arm = 75;
  // One whole pitch longer is the hard case, as the ends then move just as they would when a notch
  // is added at either end. Half a pitch has no such likeness.
  for (const int count : {7, 8, 6, 5})
    for (const double longer : {pitch, pitch / 2}) {
      SCOPED_TRACE(testing::Message() << count << " notches, " << longer << " longer");
      Show(draw(before, arm));
      view = sheet.Show(root, Sheet::Top());
      for (int place = 1; place <= before; ++place)
        fromSide[place] = Create(DrwDimDistance, {{{-arm, 5}}, {{pitch * place, height - depth / 2}}}, {5, 50});
      Show(draw(count, arm + longer));
      for (const auto& [place, dimension] : fromSide) {
        // The notch stays and the left side moves away from it. With an arm of 85, place 1 is 95
        // from that side, where it was 85 before.
        if (place <= count)
          Expect(dimension, arm + longer + pitch * place);
        else
          EXPECT_TRUE(IsMarked(dimension)) << place;
      }
    }
}

// It is counted from its left side, though both sides move where the rack is drawn around its middle.
TEST_P(Row, StaysBesideTheEndOfARackThatGetsLongerAroundItsMiddle) {
  // Notches and ends are both placed from the left side at -end. Six on a rack of 100 stand at -40
  // to 10, with 36 behind the last one.
  const auto draw = [](int count, double end) {
    return Draw(ListLefts(ListPlaces(count), pitch, -end), width, -end, end);
  };
  constexpr int before = 6;
  constexpr double end = 50;
  // With one more, the rack starts at -60 and has notches at -50 to 10. Each place now stands
  // where the one before it stood, and the seventh where the sixth was. With one less it is the
  // other way round.
  for (const auto& [count, longer] : {std::pair(7, pitch), {5, -pitch}}) {
    SCOPED_TRACE(testing::Message() << count << " notches");
    Show(draw(before, end));
    view = sheet.Show(root, Sheet::Top());
    for (int place = 1; place <= before; ++place)
      fromSide[place] = Create(DrwDimDistance, {{{-end, 5}}, {{pitch * place - end, height - depth / 2}}}, {5, 50});
    Show(draw(count, end + longer));
    // The sixth isn't looked at when only five are left. The others have to keep their distance
    // from the side, which has moved with them.
    for (int place = 1; place <= std::min(count, before); ++place) Expect(fromSide[place], pitch * place);
  }
}

// Grooves in the middle of a tread: where one more moves all of them by half a pitch, some may be any of several. What
// one of the same number was in an earlier version tells nothing then.
TEST_P(Row, InTheMiddleNeverGoesByAVersionBeforeTheLast) {
  constexpr double length = 120;
  // The left flank of the first groove when count of them are centred: 43 with four, 28 with
  // seven, 33 with six. Another odd number more or less moves the row by half a pitch, so that no
  // groove stands where one stood.
  const auto getFirst = [](int count) { return (length - pitch * (count - 1) - width) / 2; };
  const auto show = [&](int count) {
    Show(Draw(ListLefts(ListPlaces(count, 0), pitch, getFirst(count)), width, 0, length));
  };
  // The number drawn differs from the last one by an odd number, and so does the earlier one.
  // Grooves of the earlier and the last version therefore don't line up either in the first case:
  // 33, 43, ... against 28, 38, ....
  for (const auto& [earlier, drawn, count] : {std::array{6, 4, 7}, {7, 5, 8}}) {
    SCOPED_TRACE(testing::Message() << earlier << ", then " << drawn << ", then " << count);
    // Makes show(earlier) start from a new part also when the test runs as an edit, so that the
    // second round doesn't go on from the pad of the first one.
    pad = nullptr;
    show(earlier);
    show(drawn);
    // The view comes after the second version. Its dimensions have never been made for the earlier
    // one.
    view = sheet.Show(root, Sheet::Top());
    const auto pick = [&, drawn = drawn](int place) {
      return Pick{{getFirst(drawn) + pitch * place, height - depth / 2}};
    };
    std::vector<QORIDrwDimDimension_var> pitches;
    for (int place = 1; place < drawn; ++place)
      pitches.push_back(Create(DrwDimDistance, {pick(place - 1), pick(place)}, {0, 50}));
    show(count);
    // The first pitch lies at an end of the row and can be told from there. Those behind it may be
    // marked.
    Expect(pitches[0], pitch);
    for (const QORIDrwDimDimension_var& each : pitches)
      if (!IsMarked(each)) Expect(each, pitch);
  }
}

// Those between may be any of several then.
TEST_P(Row, IsCountedFromItsEndsWhenItHasAnotherNumberAtAnotherPitch) {
  const Places five{1, 2, 3, 4, 5};
  struct Size {
    Places places;
    double pitch;
  };
  // The pitch here hides the constant of the fixture, and is that of the new version. The measured
  // one has the usual 10.
  for (const auto& [places, pitch] :
       {Size{{1, 2, 3, 4, 5, 6, 7}, 8}, {{1, 2, 3}, 16}, {{1, 2, 3, 4, 5, 6, 7, 8}, 13}}) {
    Cut(five, 65);
    MeasurePlaces(five);
    Cut(places, pitch * static_cast<double>(places.size()) + 15, pitch);
    // With three places the unsigned difference 3 - 5 wraps round, and the cast turns it into -2.
    // Counted from the right end, old place p is new place p + more.
    const int more = static_cast<int>(places.size() - five.size());
    for (const auto& [place, dimension] : fromSide) {
      SCOPED_TRACE(testing::Message() << "notch " << place << " of " << places.size());
      // In units of the new pitch, so that it can be compared with a place. It is read also when
      // the dimension is marked, for the message.
      const double found = dimension->GetValue()->GetValue() / pitch;
      // Two answers are right for each: seven at a pitch of 8 may give notch 5 as the fifth at 40,
      // counted from the left, or as the seventh at 56, counted from the right. Anything between
      // them is wrong.
      EXPECT_TRUE(IsMarked(dimension) || std::abs(found - place) < 1e-6 || std::abs(found - place - more) < 1e-6)
          << found;
    }
  }
}

// Both ends of the part go with those that are left.
TEST_P(Row, KeepsThoseThatAreLeftAtAnotherPitchWhenItsFirstOnesAreGone) {
  const Places five{1, 2, 3, 4, 5};
  for (const Places& left : {Places{2, 3, 4, 5}, {3, 4, 5}})
    for (const double pitch : {13, 8}) {
      Cut(five, 65);
      MeasurePlaces(five);
      // The length counts all five places though fewer are cut. At a pitch of 13 it is 80, the
      // fifth notch ends at 69, and 11 are left behind it as before. The gap at the left side
      // tells how many are gone.
      Cut(left, pitch * 5 + 15, pitch);
      for (const auto& [place, dimension] : fromSide) {
        SCOPED_TRACE(testing::Message() << "notch " << place << " of " << left.size() << " at " << pitch);
        // The names of the places stay: the first one left of 3, 4, 5 at a pitch of 13 is at 39,
        // and the dimension of place 3 has to say so.
        if (place >= left.front())
          Expect(dimension, pitch * place);
        else
          EXPECT_TRUE(IsMarked(dimension));
      }
    }
}

// At uneven distances or not. They are told by where they stand, also when one of them gets wider, and when the first
// one is gone and another one was cut behind the last.
TEST_P(Row, KeepsEachNotchThatStandsWhereItStood) {
  struct Notch {
    double left, width = 4;
  };
  using Notches = std::map<int, Notch>;
  const auto draw = [](const Notches& notches) {
    std::vector<double> outline{0, 0, 1, 100, 0, 1, 100, height};
    // From the right to the left, with four corners each: right at the top, right at the floor,
    // left at the floor, left at the top.
    for (const auto& [number, notch] : std::views::reverse(notches))
      for (const auto& [x, y] : {std::pair(notch.width, 0.0), {notch.width, depth}, {0, depth}, {0, 0}})
        outline.insert(outline.end(), {1, notch.left + x, height - y});
    outline.insert(outline.end(), {1, 0, height});
    return outline;
  };
  const Notches uneven{{1, {10}}, {2, {20}}, {3, {35}}, {4, {45}}, {5, {60}}}, three{{1, {17}}, {2, {26}}, {3, {35}}},
      four{{1, {15}}, {2, {33}}, {3, {51}}, {4, {69}}};
  // First the second notch gets 5 wide. Then there are three before and after, but 17 is gone and
  // 49 is new, so that an index would take 26 for 17. Last, all that stay get wider and the fourth
  // is gone.
  for (const auto& [before, after] :
       {std::pair(uneven, Notches{{1, {10}}, {2, {20, 5}}, {3, {35}}, {4, {45}}, {5, {60}}}),
        {three, {{2, {26}}, {3, {35}}, {4, {49}}}},
        {four, {{1, {15, 5}}, {2, {33, 5}}, {3, {51, 5}}}}}) {
    Show(draw(before));
    view = sheet.Show(root, Sheet::Top());
    for (const auto& [number, notch] : before)
      fromSide[number] = Create(DrwDimDistance, {{{0, 5}}, {{notch.left, height - depth / 2}}}, {5, 50});
    Show(draw(after));
    // Goes over the notches of this round rather than over the map, which may still have the
    // fourth and fifth of a round before.
    for (const auto& [number, notch] : before) {
      SCOPED_TRACE(testing::Message() << "notch " << number << " of " << before.size());
      if (after.contains(number))
        Expect(fromSide[number], after.at(number).left);
      else
        EXPECT_TRUE(IsMarked(fromSide[number]));
    }
  }
}

// A heat sink of a series, whose fins differ in number, pitch, thickness and height.
TEST_P(Row, OfFinsIsKnownInEachSizeOfASeries) {
  // The land at either end is edge wide, and the fins stand on a base. Twelve fins at a pitch of 8
  // that are 2 thick have a width of 3 + 11 * 8 + 2 + 3 = 96.
  struct Size {
    int count;
    double pitch, thickness, height, edge = 3, base = 6;
    // Indices from 0. These fins aren't drawn but still count, so the others keep their places and
    // the width stays as it would be with all of them.
    Places leftOut = {};  // for screws

    double GetFin(int i) const { return edge + pitch * i; }
    double GetWidth() const { return GetFin(count - 1) + thickness + edge; }
    std::vector<double> Draw() const {
      std::vector<double> outline{0, 0, 1, GetWidth(), 0, 1, GetWidth(), base};
      for (int i = count - 1; i >= 0; --i)
        for (const auto& [x, y] : {std::pair(thickness, 0.0), {thickness, height}, {0, height}, {0, 0}})
          if (std::ranges::count(leftOut, i) == 0) outline.insert(outline.end(), {1, GetFin(i) + x, base + y});
      outline.insert(outline.end(), {1, 0, base});
      return outline;
    }
  };
  const Size twelve{12, 8, 2, 30}, withScrews{14, 8, 2, 30, 3, 6, {3, 10}};
  // The sizes change one thing at first, number and height, and then all at once. The last one has
  // gaps in its row before and after, at other places: 3 and 10 of fourteen, then 3 and 9 of
  // thirteen.
  for (const auto& [made, next] : {std::pair(twelve, Size{15, 8, 2, 30}),
                                   {twelve, {9, 8, 2, 45}},
                                   {twelve, {15, 6.5, 1.5, 40, 4, 8}},
                                   {twelve, {7, 11, 2.5, 20, 2}},
                                   {twelve, {14, 9, 3, 25, 6}},
                                   {withScrews, {13, 6, 1, 60, 5, 9, {3, 9}}}}) {
    SCOPED_TRACE(testing::Message() << next.count << " fins at " << next.pitch);
    Show(made.Draw());
    view = sheet.Show(root, Sheet::Top());
    // The base of each part that is measured ends at 6 and its fins at 36, so 2 hits the end of
    // the base and 20 the side of a fin.
    constexpr double inBase = 2, inFin = 20;
    const int last = made.count - 1;
    const Pick left{{0, inBase}}, right{{made.GetWidth(), inBase}}, bottom{{5, 0}};
    const auto measure = [&](const Pick& from, const Pick& to) { return Create(DrwDimDistance, {from, to}, {9, 50}); };
    // With across = thickness the pick moves from the left side of a fin to its right side.
    const auto pick = [&](int fin, double across = 0) { return Pick{{made.GetFin(fin) + across, inFin}}; };
    const auto width = measure(left, right), pitch = measure(pick(0), pick(1)), edge = measure(left, pick(0)),
               thickness = measure(pick(0), pick(0, made.thickness)), toThird = measure(left, pick(2)),
               top = measure(bottom, {{made.GetFin(0) + 1, made.base + made.height}}),
               thicknessOfLast = measure(pick(last), pick(last, made.thickness));
    Show(next.Draw());
    Expect(width, next.GetWidth());
    Expect(pitch, next.pitch);
    Expect(edge, next.edge);
    Expect(thickness, next.thickness);
    Expect(toThird, next.GetFin(2));
    Expect(top, next.base + next.height);
    // With fewer fins at the same pitch the one that was last is simply gone, and nothing is
    // required of its dimension. In the other cases either that fin is still there or the last one
    // is known by the end it stands at.
    if (next.count > made.count || next.pitch != made.pitch) Expect(thicknessOfLast, next.thickness);
  }
}

// The comb of a music box. Beside its first and its last tooth lie other lands than between two, and its root may
// slant.
TEST_P(Row, OfTeethThatGetShorterKeepsTheirWidthsWhenItHasMoreOrFewer) {
  // The slot is 0.25 wide, but 2 are left before the first tooth and 2.25 behind the last one,
  // whose slot adds to the edge.
  static constexpr double base = 8, slot = 0.25, edge = 2, bass = 17;
  struct Size {
    double GetLeft(int tooth) const { return edge + tooth * pitch; }
    double GetWidth() const { return pitch - slot; }
    // Goes evenly from base + bass at the first tooth to base + treble at the last one, 25 to 17
    // by default. It divides by count - 1, so there must be at least two teeth.
    double GetTip(int tooth) const { return base + bass - (bass - treble) * tooth / (count - 1); }
    // Place i is the floor to the left of tooth i. Each floor is level, and the next one is rise /
    // count higher: 3 / 18, about 0.17, for eighteen teeth. Place 0 is at base and place count is
    // at the right end.
    double GetRoot(int place) const { return base + rise * place / count; }
    std::vector<double> Draw() const {
      const double end = GetLeft(count) + edge;
      std::vector<double> outline{0, 0, 1, end, 0, 1, end, GetRoot(count)};
      // The right side of tooth i starts from floor i + 1 and its left side ends on floor i. Two
      // teeth with a slot between them thus use the same floor.
      for (int i = count - 1; i >= 0; --i)
        for (const auto& [x, y] :
             {std::pair(GetWidth(), GetRoot(i + 1)), {GetWidth(), GetTip(i)}, {0.0, GetTip(i)}, {0.0, GetRoot(i)}})
          outline.insert(outline.end(), {1, GetLeft(i) + x, y});
      outline.insert(outline.end(), {1, 0, base});
      return outline;
    }

    int count;
    double pitch = 1.25, treble = 9, rise = 0;
  };
  // With treble equal to bass all tips are level, so the lengths of the teeth can't tell one from
  // another.
  const Size eighteen{18}, ofEqualTeeth{18, 1.25, bass}, onSlantingRoot{18, 1.25, 9, 3};
  for (const auto& [made, next] : {std::pair(eighteen, Size{23}),
                                   {eighteen, {17}},
                                   {eighteen, {23, 1}},
                                   {ofEqualTeeth, {23}},
                                   {onSlantingRoot, {23, 1.25, 9, 3}}}) {
    SCOPED_TRACE(testing::Message() << next.count << " teeth at " << next.pitch << ", " << next.rise << " higher");
    Show(made.Draw());
    view = sheet.Show(root, Sheet::Top());
    // At 12 this is above the highest floor, 8 + 3 = 11, and below the shortest tip at 17, so each
    // side of each tooth is hit.
    constexpr double inTeeth = base + 4;
    const auto first = Create(DrwDimDistance, {{{0, 5}}, {{made.GetLeft(0), inTeeth}}}, {1, 50});
    std::vector<QORIDrwDimDimension_var> widths;
    for (int i = 0; i < made.count; ++i)
      widths.push_back(Create(DrwDimDistance,
                              {{{made.GetLeft(i), inTeeth}}, {{made.GetLeft(i) + made.GetWidth(), inTeeth}}}, {9, 50}));
    Show(next.Draw());
    Expect(first, next.GetLeft(0));
    // A single width may be lost, also where teeth were added: with 17 instead of 18 there is one
    // tooth less to measure. All others have to have the new width, which is 0.75 at a pitch of 1.
    const auto lost = std::ranges::count_if(widths, IsMarked);
    EXPECT_LE(lost, 1);
    for (const QORIDrwDimDimension_var& width : widths)
      if (!IsMarked(width)) Expect(width, next.GetWidth());
  }
}

// Not as in a part that has grown around its middle, where each stands where its neighbour did.
TEST_P(Row, StaysWhereItStandsWhenBothEndsOfItsPartAreCutElsewhere) {
  const Places five{1, 2, 3, 4, 5};
  // The notches keep their positions and the left side moves by a whole pitch, while the right one
  // goes from 65 to 68. In the first case a notch comes before place 1, in the second one place 1
  // is cut off.
  for (const auto& [places, start, end] : {std::tuple(Places{0, 1, 2, 3, 4, 5}, -10, 68), {{2, 3, 4, 5}, 10, 68}}) {
    Cut(five, 65);
    MeasurePlaces(five);
    Show(Draw(ListLefts(places), width, start, end));
    for (const auto& [place, dimension] : fromSide) {
      SCOPED_TRACE(testing::Message() << "notch " << place << " from " << start);
      // Place 1 stands at 10, which is 20 from a side at -10. That is the value that place 2 had,
      // so each notch has to be told from its neighbour although the distances look shifted.
      if (place >= places.front())
        Expect(dimension, pitch * place - start);
      else
        EXPECT_TRUE(IsMarked(dimension));
    }
  }
}

// Where each distance is as much smaller than the one before it, such a row without its first slot looks as one without
// its last one at another pitch.
TEST_P(Row, OfSlotsThatComeCloserIsNeverTakenForItsNeighbours) {
  // Lays out six slots but returns those from first on. The position still counts the ones that
  // are left out, so slot 2 starts one step behind 15.
  const auto draw = [](int first, double step) {
    std::vector<double> lefts;
    double left = 15;
    // The comma works from left to right: the step is added first and then shrunk. From 10 the
    // slots are at 15, 25, 34.44 and so on.
    for (int slot = 1; slot <= 6; ++slot, left += step, step *= 0.944)
      if (slot >= first) lefts.push_back(left);
    return lefts;
  };
  // With a step of 11.7 the distances between slots 2 to 6 are 11.0448, about 10.43 and so on.
  // These are 1.10448 times those between slots 1 to 5 before, so the shape of the row can't tell
  // which slot is gone.
  const std::vector<double> six = draw(1, 10);
  for (const double step : {11.7, 9.0}) {
    const std::vector<double> left = draw(2, step);
    Show(Draw(six, width, 0, six.back() + 16));
    view = sheet.Show(root, Sheet::Top());
    // Hides the map of the fixture. The index is the slot less one.
    std::vector<QORIDrwDimDimension_var> fromSide;
    for (const double each : six)
      fromSide.push_back(Create(DrwDimDistance, {{{0, 5}}, {{each, height - depth / 2}}}, {5, 50}));
    // The left side moves by the step that has gone with slot 1, so slot 2 is now 15 from it, as
    // slot 1 was before.
    Show(Draw(left, width, step, left.back() + 16));
    for (std::size_t i = 0; i < fromSide.size(); ++i) {
      SCOPED_TRACE(testing::Message() << "slot " << i + 1 << " at " << step);
      // The first slot has no place in the new row, and no slot is at 0, so its dimension fails
      // unless it is marked. The others may be marked or have to be their own: slot i + 1 is at
      // index i - 1 of those that are left.
      if (!IsMarked(fromSide[i])) Expect(fromSide[i], i > 0 ? left[i - 1] - step : 0);
    }
  }
}

// They are no row with the lands between the others, though each is as long. Then 18 mm would be whole steps.
TEST_P(Row, OfFinsHasNoOtherSidesInItThatAreAsLong) {
  constexpr double thickness = 2.4, edge = thickness;
  constexpr int count = 21;
  const auto draw = [&](double pitch) {
    constexpr double base = 6, top = 20;
    // The width changes with the pitch, while the lands at both ends and the fins keep their 2.4.
    const double width = 2 * edge + pitch * (count - 1) + thickness;
    std::vector<double> outline{0, 0, 1, width, 0, 1, width, base};
    for (int i = count - 1; i >= 0; --i)
      for (const auto& [x, y] : {std::pair(thickness, base), {thickness, top}, {0, top}, {0, base}})
        outline.insert(outline.end(), {1, edge + pitch * i + x, y});
    outline.insert(outline.end(), {1, 0, base});
    return outline;
  };
  // 8 - 2 * 2.4 * 3 / 20 is 7.28. Over twenty pitches the part gets 14.4 shorter, which is six
  // times the thickness of a fin.
  const double before = 8, after = before - 2 * edge * 3 / (count - 1);
  Show(draw(before));
  view = sheet.Show(root, Sheet::Top());
  std::vector<QORIDrwDimDimension_var> all;
  for (int i = 0; i < count; ++i) all.push_back(Create(DrwDimDistance, {{{0, 2}}, {{edge + before * i, 12}}}, {9, 50}));
  Show(draw(after));
  // No fin is added or gone, so none may be marked. The last one goes from 162.4 to 148.
  for (int i = 0; i < count; ++i) Expect(all[i], edge + after * i);
}

// However near: the wall beside it is as high, and as long.
TEST_P(Row, KeepsItsTwoNotchesWhenAThirdOneIsCutBesideThem) {
  const Places two{2, 5};
  // The third one is cut before both, right behind the first, right before the second and behind
  // both. Each time the row starts from the two again. Between the notches at 20 and 30 a land of
  // 6 is left.
  for (const Places& places : {Places{1, 2, 5}, {2, 3, 5}, {2, 4, 5}, {2, 5, 6}}) {
    SCOPED_TRACE(testing::PrintToString(places));
    Cut(two, 75);
    MeasurePlaces(two);
    Cut(places, 75);
    for (const auto& [place, dimension] : fromSide) Expect(dimension, pitch * place);
  }
}

// By themselves two are no row, but they are a part of the longer one. There, the second one may be the next one or the
// last one: its distances are right or marked.
TEST_P(Row, OfTwoNotchesIsKnownInALongerOne) {
  struct Comb {
    int count;
    double first, pitch, width, depth;
  };
  const Comb two = {2, 12, 22, 6, 8};
  constexpr double behind = 16;
  // Keeps 16 behind the right flank of the last notch: with two it is 12 + 22 + 6 + 16 = 56 long.
  const auto getLength = [](const Comb& comb) {
    return comb.first + (comb.count - 1) * comb.pitch + comb.width + behind;
  };
  const auto show = [&](const Comb& comb) {
    std::vector<double> lefts;
    for (int i = 0; i < comb.count; ++i) lefts.push_back(comb.first + i * comb.pitch);
    Show(Draw(lefts, comb.width, 0, getLength(comb), comb.depth));
  };
  for (const Comb& next : {Comb{6, 12, 22, 6, 8}, {4, 15, 22, 6, 8}, {3, 12, 25, 6, 8}, {4, 15, 25, 9, 10}}) {
    SCOPED_TRACE(testing::Message() << next.count << " at " << next.pitch);
    show(two);
    view = sheet.Show(root, Sheet::Top());
    constexpr double between = height - 4;
    // Five dimensions on the short comb: the whole length, the side to the first notch, from the
    // first to the second, the width of the first, and from the right flank of the second at 40 to
    // the right end at 56. The last of them is made at the end of the row and may go with it or
    // with the second notch.
    const QORIDrwDimDimension_var length = Create(DrwDimDistance, {{{0, 5}}, {{getLength(two), 5}}}, {5, 50}),
                                  first = Create(DrwDimDistance, {{{0, 5}}, {{two.first, between}}}, {5, 60}),
                                  step = Create(DrwDimDistance,
                                                {{{two.first, between}}, {{two.first + two.pitch, between}}}, {5, 70}),
                                  width = Create(DrwDimDistance,
                                                 {{{two.first, between}}, {{two.first + two.width, between}}}, {5, 80}),
                                  last = Create(DrwDimDistance,
                                                {{{getLength(two) - behind, between}}, {{getLength(two), 5}}}, {5, 90});
    // Goes to the longer comb and back, so that what was found or marked there must not spoil the
    // way back.
    for (const Comb& comb : {next, two}) {
      show(comb);
      Expect(length, getLength(comb));
      Expect(first, comb.first);
      Expect(width, comb.width);
      // With the same first place and pitch the second notch is where it was, so it can be told by
      // its position. This holds also for the way back to the two.
      const bool hasStayed = comb.first == two.first && comb.pitch == two.pitch;
      if (hasStayed || !IsMarked(step)) Expect(step, comb.pitch);
      // If the second one has stayed, the distance to the end grows with the comb: 144 - 56 + 16 =
      // 104 with six. If not, it can only be the last notch, which is 16 from the end as before.
      if (!IsMarked(last)) Expect(last, hasStayed ? getLength(comb) - getLength(two) + behind : behind);
    }
  }
}

// Each channel of a chip then lies where its neighbour was. But none was left out: their feed has gone with them.
TEST_P(Row, GoesWithItsOutlineWhenThatIsMovedByItsPitch) {
  constexpr int channels = 5;
  constexpr double first = 30, feed = 5, length = 60, thickness = 3;
  // One closed net: a strip from x = 0 to feed joins the channels, which go out to length one
  // above the other. The lower side of channel i is at low + 10 * i.
  const auto draw = [](double low) {
    std::vector<double> outline{0, low};
    const auto lineTo = [&](double x, double y) { outline.insert(outline.end(), {1, x, y}); };
    for (int i = 0; i < channels; ++i, low += pitch) {
      lineTo(feed, low);
      lineTo(length, low);
      lineTo(length, low + width);
      lineTo(feed, low + width);
    }
    // The loop has added one pitch too many after the last channel, so it is taken off again to
    // end at that channel's upper side.
    lineTo(0, low - pitch + width);
    return outline;
  };
  // Cuts the net into whatever document the pad is in now, so in the exchanged part it has to come
  // after Show, which sets the pad.
  const auto cut = [&](double low) {
    return QORPartBuilder::AddPad(QORPartBuilder::GetTool(QORILinkableObject_var(pad)->GetDocument()),
                                  {{5, 0, 1}, {1, 0, 0}, {0, 1, 0}}, ToProfile(draw(low)), thickness, 1);
  };
  const std::vector<double> chip{0, 0, 1, 80, 0, 1, 80, 110, 1, 0, 110};
  Show(chip);
  QORISpecObject_var net = cut(first);
  view = sheet.Show(root, Sheet::Top());
  std::vector<QORIDrwDimDimension_var> heights;
  for (int i = 0; i < channels; ++i)
    heights.push_back(Create(DrwDimDistance, {{{75, 0}}, {{40, first + pitch * i}}}, {90, 5}));
  // By one pitch channel 0 lies at 40, where channel 1 was. Back to 30, and then by two pitches
  // the other way down to 10. Each step starts from the one before.
  for (const double moved : {pitch, 0.0, -2 * pitch}) {
    SCOPED_TRACE(moved);
    if (GetParam()) {
      QORFields(net).SetReals("Profile", draw(first + moved));
    } else {
      // A new chip without any channels first, and then its net. Show has already updated the
      // sheet in between.
      Show(chip);
      net = cut(first + moved);
    }
    // All five are required, none may be marked: the number is the same and the strip beside them
    // has moved as far as they did.
    for (int i = 0; i < channels; ++i) Expect(heights[i], first + pitch * i + moved);
  }
}

// The jaw of forceps gets longer behind its teeth: each then stands where its neighbour did, but none is new.
TEST_P(Row, GoesWithTheEndOfAPartThatGetsLongerByItsPitch) {
  constexpr double length = 30, heel = 5, tip = 1.6, toothPitch = 1, toothWidth = 0.5, toothDepth = 0.4;
  constexpr int first = 21, last = 28;
  // The notches are placed from the left but move by longer together with the tip, so their
  // distance from the tip stays. Pointed ones rise upright and slope back over a whole pitch, the
  // others have a level floor and a land of half a pitch.
  const auto draw = [](bool isPointed, int longer) {
    const double end = length + toothPitch * longer;
    std::vector<double> outline{0, 0};
    const auto lineTo = [&](double x, double y) { outline.insert(outline.end(), {1, x, y}); };
    for (int place = first; place <= last; ++place) {
      const double left = toothPitch * (place + longer), right = left + (isPointed ? toothPitch : toothWidth);
      lineTo(left, 0);
      lineTo(left, toothDepth);
      if (!isPointed) lineTo(right, toothDepth);
      lineTo(right, 0);
    }
    outline.insert(outline.end(), {1, end - 1, 0, 1, end, 0, 1, end, tip, 1, 0, heel});
    return outline;
  };
  for (const bool isPointed : {false, true}) {
    // Stands in for Show here: the view shows the part itself and not the product, so there is no
    // instance whose reference could be exchanged.
    const auto make = [&](int longer) {
      QORDocument* const document = QORPartBuilder::CreatePart("Jaw");
      pad = QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, ToProfile(draw(isPointed, longer)), 3);
      return document;
    };
    view = sheet.Show(QORPartBuilder::GetRoot(make(0)), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> fromTip;
    for (int place = first; place <= last; ++place)
      fromTip.push_back(
          Create(DrwDimDistance, {{{length, tip / 2}}, {{toothPitch * place, toothDepth / 2}}}, {length, 10}));
    // By one pitch each tooth stands where its neighbour did. The later steps go back, then by
    // three, and from three longer to two shorter, which moves them by five places at once.
    for (const int longer : {1, 0, 3, -2}) {
      SCOPED_TRACE(testing::Message() << (isPointed ? "teeth" : "notches") << ", longer by " << longer);
      // An edit rewrites the pad that make has set last. Otherwise a new document is made, and the
      // links of the sheet are moved to it.
      if (GetParam())
        QORFields(pad).SetReals("Profile", draw(isPointed, longer));
      else
        EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(longer)->GetDocId()), S_OK);
      // The tip stays the origin for each length: tooth 21 is 9 from it and tooth 28 is 2 from it.
      for (int place = first; place <= last; ++place) Expect(fromTip[place - first], length - toothPitch * place);
    }
  }
}

// Level with the ones that stay, as the doors of a wall. Or they are lugs, as on a board that is put into slots.
TEST_P(Row, KeepsTheWidthsOfItsNotchesWhenTheOneBesideThemIsGone) {
  constexpr double length = 120;
  for (const auto& [lefts, depth] :
       {std::pair(std::vector<double>{18, 46, 83}, Row::depth), {{18, 46, 75, 103}, -Row::depth}})
    for (const double gone : lefts) {
      SCOPED_TRACE(testing::Message() << gone << " of " << testing::PrintToString(lefts));
      // The middle of the flanks: 26 for notches, and 34 for lugs, whose depth is -8 and which
      // stand above the edge.
      const double between = height - depth / 2;
      Show(Draw(lefts, width, 0, length, depth));
      view = sheet.Show(root, Sheet::Top());
      std::map<double, QORIDrwDimDimension_var> widths;
      for (const double left : lefts)
        widths[left] = Create(DrwDimDistance, {{{left, between}}, {{left + width, between}}}, {left, 50});
      std::vector<double> others = lefts;
      // Works with an exact comparison, since gone is one of the values in the list and not
      // computed. The same holds for the keys of the map.
      std::erase(others, gone);
      Show(Draw(others, width, 0, length, depth));
      EXPECT_TRUE(IsMarked(widths[gone]));
      for (const double left : others) Expect(widths[left], width);
    }
}

// Their heads are level, but each has its own width. Half of the longest pier with its door is more than a whole other
// one with its own.
TEST_P(Row, OfDoorsKeepsThemWhenTheWallGetsHigherAfterOneMoreWasCut) {
  // The doors are cut from below, so they come from left to right, and their heads are all at 42.
  // The wall has to be higher than that.
  const auto draw = [](const std::vector<std::pair<double, double>>& doors, double height) {
    std::vector<double> outline{0, 0};
    const auto lineTo = [&](double x, double y) { outline.insert(outline.end(), {1, x, y}); };
    for (const auto& [left, right] : doors) {
      lineTo(left, 0);
      lineTo(left, 42);
      lineTo(right, 42);
      lineTo(right, 0);
    }
    for (const auto& [x, y] : {std::pair(120.0, 0.0), {120, height}, {0, height}}) lineTo(x, y);
    return outline;
  };
  const std::pair<double, double> added{4, 14}, first{18, 38}, second{72, 96};
  Show(draw({first, second}, 56));
  view = sheet.Show(root, Sheet::Top());
  // The chain runs without a gap over the wall: 18, 20, 34, 24, 24. The picks at a height of 20
  // are below the heads and hit the jambs and both ends.
  const double places[] = {0, first.first, first.second, second.first, second.second, 120};
  std::vector<QORIDrwDimDimension_var> chain;
  for (int i = 0; i < 5; ++i)
    chain.push_back(Create(DrwDimDistance, {{{places[i], 20}}, {{places[i + 1], 20}}}, {9, -9}));
  // First a door is added at the same height, then the wall gets 4 higher with the doors as they
  // are. The second step is compared with a version that already has the new door.
  for (const double height : {56, 60}) {
    SCOPED_TRACE(height);
    Show(draw({added, first, second}, height));
    // The first one goes from the end of the wall to the door at 18 and has to stay 18, although
    // the new door from 4 to 14 now stands between them.
    for (int i = 0; i < 5; ++i) Expect(chain[i], places[i + 1] - places[i]);
  }
}

// In proportion to the length, the sixth place is now where the fifth one was.
TEST_P(Row, StaysAtItsNotchesWhenTheNextSizeIsLongerAndHasAnotherNumber) {
  // The sixth place is at 60 of 90, which is the same two thirds as 50 of 75. By proportion alone
  // it would be taken for the fifth.
  const Places one{5}, two{5, 6};
  for (const auto& [before, after] : {std::pair{one, two}, {two, one}}) {
    SCOPED_TRACE(testing::PrintToString(after));
    Cut(before, 75);
    // Measuring adds places or overwrites them. A place of the round before that isn't cut in this
    // one would otherwise stay and be checked.
    fromSide.clear();
    MeasurePlaces(before);
    Cut(after, 90);
    for (const auto& [place, dimension] : fromSide) {
      if (std::ranges::count(after, place) > 0)
        Expect(dimension, pitch * place);
      else
        EXPECT_TRUE(IsMarked(dimension)) << place;
    }
  }
}

// Their distances shrink from one to the next, and tell which one of them is which.
TEST_P(Row, OfFretsKeepsThemWhenOneMoreIsAtAnEndOrOneIsGone) {
  struct Board {
    int first, last;
    double scale = 325, width = 2;
    // Each fret divides what is left of the scale by the same factor, the twelfth root of two.
    // Fret 12 is at half of it, 162.5, and its notch starts half a width before, at 161.5. The
    // first one starts at about 17.24.
    double GetLeft(int fret) const {
      return (fret == 0 ? 4 : scale * (1 - std::exp2(-fret / 12.0))) - width / 2;  // the nut stands before fret 0
    }
  };
  const auto draw = [](const Board& board) {
    std::vector<double> lefts;
    for (int fret = board.first; fret <= board.last; ++fret) lefts.push_back(board.GetLeft(fret));
    return Draw(lefts, board.width, 0, lefts.back() + 9);
  };
  // Keeps the first point and takes the others from the last to the first, so that the same shape
  // runs the other way. It steps by three numbers and would go wrong with an arc, which takes
  // more.
  const auto drawBack = [&](const Board& board) {
    const std::vector<double> outline = draw(board);
    std::vector<double> back{outline[0], outline[1]};
    for (std::size_t i = outline.size(); i > 2; i -= 3) back.insert(back.end(), {1, outline[i - 2], outline[i - 1]});
    return back;
  };
  const Board twelve{1, 12};
  struct Next : Board {
    bool isDrawnBack = false;
  };
  // Frets 0 to 11 are twelve notches as before, but each has another index. The shorter scale and
  // the narrower cut also change each position, so neither the number nor the place alone is
  // enough.
  for (const Next& next : {Next{{1, 13}},
                           {{1, 11}},
                           {{1, 13, 315}},
                           {{1, 11, 325, 1.5}},
                           {{0, 12}},
                           {{0, 11}},
                           {{0, 11, 315}},
                           {{0, 13, 315}},
                           {{0, 11, 315}, true}}) {
    SCOPED_TRACE(testing::Message() << "frets " << next.first << " to " << next.last << ", " << next.scale << " long"
                                    << (next.isDrawnBack ? ", drawn the other way round" : ""));
    Show(draw(twelve));
    view = sheet.Show(root, Sheet::Top());
    std::map<int, QORIDrwDimDimension_var> fromNut;
    for (int fret = twelve.first; fret <= twelve.last; ++fret)
      fromNut[fret] = Create(DrwDimDistance, {{{0, 5}}, {{twelve.GetLeft(fret), height - depth / 2}}}, {5, 50});
    Show(next.isDrawnBack ? drawBack(next) : draw(next));
    for (const auto& [fret, dimension] : fromNut) {
      // Every version still has frets 1 to 11. Fret 12 is lost where the board ends at 11, even
      // though a fret 0 may make up for it in number.
      if (fret <= next.last)
        Expect(dimension, next.GetLeft(fret));
      else
        EXPECT_TRUE(IsMarked(dimension)) << fret;
    }
  }
}

// True is the edit and false the exchange, as Show reads it. The names are put behind those of the
// tests, and the test library needs them to be unique and without blanks.
INSTANTIATE_TEST_SUITE_P(Part, Row, testing::Bool(),
                         [](const auto& each) { return each.param ? "Edited" : "Exchanged"; });

// There are as many sides as before, but other ones: a notch was left out, and another one is elsewhere.
TEST_F(PartDimension, StaysAtItsNotchWhenAnotherOneIsCutElsewhere) {
  const auto edit = [&](const std::vector<double>& outline) {
    QORFields(plate.pad).SetReals("Profile", outline);
    Sheet::Update(view);
  };
  // The right side has a notch with its tip at (80, 25), and the upper one has one with its tip at
  // (55, 40). The pick is the middle of the flank from (100, 20) to (80, 25), the third side of
  // the outline.
  edit({0, 0, 1, 100, 0, 1, 100, 20, 1, 80, 25, 1, 100, 30, 1, 100, 60, 1, 60, 60, 1, 55, 40, 1, 50, 60, 1, 0, 60});
  const QORIDrwDimDimension_var flank = Create(DrwDimLength, {{{90, 22.5}}}, {120, 10});
  // The upper notch is gone and one from below has come, which gives ten sides again. The flank is
  // now the sixth. The third side is the one from (55, 30) to (60, 0), about 30.4 long instead of
  // 20.6.
  edit({0, 0, 1, 50, 0, 1, 55, 30, 1, 60, 0, 1, 100, 0, 1, 100, 20, 1, 80, 25, 1, 100, 30, 1, 100, 60, 1, 0, 60});
  Expect(flank, std::hypot(20, 5));
}

// The back of a chair has a row of slots, and perhaps a grip above it, or short slots below. The next size has as many
// cut-outs, but others.
TEST_F(PartDimension, OfASlotIsNoneOfACutOutBesideItsRowInTheNextSize) {
  struct Slot {
    double y, width, height;
  };
  using Slots = std::vector<Slot>;
  // Board and slots are centred on x = 0, and y is the lower edge of a slot. With remove = 1 the
  // same outline is cut out instead of added.
  const auto make = [](double width, double height, const Slots& slots) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Back"));
    const auto add = [&](const Slot& size, int remove) {
      const double right = size.width / 2, top = size.y + size.height;
      QORPartBuilder::AddPad(tool, {}, {-right, size.y, 1, right, size.y, 1, right, top, 1, -right, top}, 12, remove);
    };
    add({0, width, height}, 0);
    for (const Slot& each : slots) add(each, 1);
    return QORILinkableObject_var(tool)->GetDocument();
  };
  const Slots withGrip{{500, 220, 10}, {530, 220, 10}, {560, 220, 10}, {590, 220, 10}, {650, 120, 25}},
      withoutGrip{{540, 260, 12}, {576, 260, 12}, {612, 260, 12}, {648, 260, 12}, {684, 260, 12}},
      withShortOnes{{400, 40, 11}, {440, 40, 11}, {500, 220, 10}, {530, 220, 10}, {560, 220, 10}},
      withShortLast{{500, 220, 10}, {530, 220, 10}, {560, 220, 10}, {590, 220, 10}, {620, 180, 10}};
  constexpr double none = 0;
  // The widths are in the order of the cut-outs in from, one for each of its five, and none says
  // that its dimension has to be marked. The lists are kept by reference and have to outlive the
  // cases.
  const struct {
    const char* what;
    const Slots &from, &to;
    double widths[5];
  } cases[] = {{"the grip is gone", withGrip, withoutGrip, {260, 260, 260, 260, none}},
               {"the last slot is gone", withoutGrip, withGrip, {220, 220, 220, 220, none}},
               {"any two slots are gone", withoutGrip, withShortOnes, {none, none, none, none, none}},
               {"the last slot is as wide as the others", withShortLast, withoutGrip, {260, 260, 260, 260, 260}}};
  for (const auto& [what, from, to, widths] : cases) {
    const QORIProduct_var chair = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Chair")),
                          shown = QORProductBuilder::AddInstance(chair, make(360, 720, from));
    view = sheet.Show(chair, Sheet::Top());
    std::vector<QORIDrwDimDimension_var> dimensions;
    // Measures the length of the lower edge of each cut-out, which is its width. The pick is
    // beside the middle but within the edge.
    for (const auto& [y, width, height] : from)
      dimensions.push_back(Create(DrwDimLength, {{{width / 4, y}}}, {width / 4, y - 5}));
    const QORIProduct_var next = QORPartBuilder::GetRoot(make(420, 780, to));
    QORFields(shown).SetObject("Reference", next);
    Sheet::Update(view);
    for (std::size_t i = 0; i < dimensions.size(); ++i) {
      SCOPED_TRACE(testing::Message() << what << ", cut-out " << i);
      if (widths[i] != none)
        Expect(dimensions[i], widths[i]);
      else
        EXPECT_TRUE(IsMarked(dimensions[i]));
    }
  }
}

// So little that it is hardly a change, while the tray gets higher.
TEST_F(PartDimension, KeepsTheBottomOfATrayWhoseHolesMoveALittleInTheNextSize) {
  constexpr double length = 240, width = 100, floor = 2, pitch = 14;
  const auto make = [](double height, double firstHole) {
    QORDocument* const document = QORPartBuilder::CreatePart("Tray");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, height);
    // The hollow starts at the floor and leaves walls of 2. It is as high as the tray itself and
    // so reaches 2 beyond its rim, which leaves it open at the top.
    QORPartBuilder::AddPad(tool, {{0, 0, floor}, {1, 0, 0}, {0, 1, 0}},
                           {2, 2, 1, length - 2, 2, 1, length - 2, width - 2, 1, 2, width - 2}, height, 1);
    for (const double y : {20, 40, 60})
      for (int i = 0; i < 8; ++i)
        QORPartBuilder::AddHole(tool, {firstHole + pitch * i, y, floor}, {0, 0, -1}, 5, floor);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(25, 20)), Sheet::Front());
  // The cut goes through the middle row of holes and past both ends, so the floor is shown in
  // pieces between the holes.
  Sheet::Cut(view, {-5, 40, length + 5, 40});
  // Halfway between the first two holes, which end at 22.5 and begin at 31.5. This piece of the
  // floor is the one whose edges move by 0.3.
  const Pick inside{{27, floor}};
  const auto thickness = Create(DrwDimDistance, {{{27, 0}}, inside}, {-10, 1}),
             depth = Create(DrwDimDistance, {inside, {{1, 25}}}, {-20, 10});
  // The holes move by 0.3 while the rim goes from 25 to 40. The floor has to be known again as the
  // upper side of the same 2, and the depth has to grow from 23 to 38.
  ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(40, 20.3)->GetDocId()), S_OK);
  Expect(thickness, floor);
  Expect(depth, 40 - floor);
}

TEST_F(PartDimension, KeepsTheShedsOfAnInsulatorThatGetsMoreOrFewer) {
  struct Size {
    int count;
    double pitch, radius, core, first = 25;

    double GetShed(int i) const { return first + pitch * i; }
    // One pitch and 5 behind the lower side of the last shed, so 25 + 8 * 30 + 5 = 270 for the
    // first size.
    double GetLength() const { return GetShed(count) + 5; }
    std::vector<double> Draw() const {
      std::vector<double> profile{0, 0, 1, core, 0};
      // Each shed is flat below, has a rim 4 high and slopes back to the core within 14. The pitch
      // has to be more than that, or the next shed would start within the slope.
      for (int i = 0; i < count; ++i)
        for (const auto& [r, z] : {std::pair(core, 0.0), {radius, 0}, {radius, 4}, {core, 14}})
          profile.insert(profile.end(), {1, r, GetShed(i) + z});
      profile.insert(profile.end(), {1, core, GetLength(), 1, 0, GetLength()});
      return profile;
    }
  };
  const Size made{8, 30, 40, 12};
  // First more and fewer at the same pitch, then two sizes in which pitch, radius and core change
  // too, one of them with another first place.
  for (const Size& next : {Size{11, 30, 40, 12}, {6, 30, 40, 12}, {10, 36, 45, 14, 30}, {5, 28, 38, 10}}) {
    SCOPED_TRACE(testing::Message() << next.count << " sheds at " << next.pitch);
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Insulator")),
                             rod = QORPartBuilder::AddShaft(tool, Sheet::Front(), ToProfile(made.Draw()), QOR2PI);
    view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(tool)->GetDocument()), Sheet::Front());
    const Pick bottom{{5, 0}}, top{{5, made.GetLength()}};
    const auto pick = [&](int shed) { return Pick{{made.core + 9, made.GetShed(shed)}}; };
    const auto measure = [&](const Pick& from, const Pick& to) { return Create(DrwDimDistance, {from, to}, {-60, 5}); };
    const auto length = measure(bottom, top), pitch = measure(pick(0), pick(1)), toThird = measure(bottom, pick(2)),
               shed = Create(DrwDimDiameterCylinder, {{{made.radius, made.GetShed(0) + 2}}}, {0, -20}),
               core = Create(DrwDimDiameterCylinder, {{{made.core, made.GetShed(1) - 5}}}, {0, -30});
    QORFields(rod).SetReals("Profile", next.Draw());
    Expect(length, next.GetLength());
    Expect(pitch, next.pitch);
    Expect(toThird, next.GetShed(2));
    Expect(shed, 2 * next.radius);
    Expect(core, 2 * next.core);
  }
}

// The gaps at both ends are as wide as those between its fins, so that these are the lands in a row of gaps. Counted
// from both ends, two neighbours would have new ones between them.
TEST_F(PartDimension, NeverSaysTwoPitchesForOneOfACylinderWithMoreFins) {
  struct Size {
    int count;
    // The pitch follows from the gap, as a fin is 2 thick. For the same reason the gap between the
    // last fin and the head is as wide as the others.
    double gap, pitch = gap + 2;

    double GetFin(int i) const { return 10 + gap + pitch * i; }
    std::vector<double> Draw() const {
      std::vector<double> profile{35, 0, 1, 55, 0, 1, 55, 10, 1, 41, 10};
      // The radii here are whole numbers, and a braced list of doubles doesn't take an int
      // variable without a conversion, hence the factor 1.0.
      for (int i = 0; i < count; ++i)
        for (const auto& [r, z] : {std::pair(41, 0), {62, 0}, {62, 2}, {41, 2}})
          profile.insert(profile.end(), {1, 1.0 * r, GetFin(i) + z});
      const double head = GetFin(count);
      profile.insert(profile.end(), {1, 41, head, 1, 47, head, 1, 47, head + 8, 1, 35, head + 8});
      return profile;
    }
  };
  constexpr Size made{5, 7};
  // Some change the number alone and others the gap too. The fins of the first size are at 17 to
  // 53 with the head at 62; with six, the new last fin is at 62.
  for (const Size& next : {Size{6, 7}, {6, 6.5}, {7, 8}, {8, 6}, {4, 6.5}, {3, 8}}) {
    SCOPED_TRACE(testing::Message() << next.count << " fins at " << next.pitch);
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Cylinder")),
                             barrel = QORPartBuilder::AddShaft(tool, Sheet::Front(), ToProfile(made.Draw()), QOR2PI);
    view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(tool)->GetDocument()), Sheet::Front());
    std::vector<QORIDrwDimDimension_var> pitches;
    for (int i = 1; i < made.count; ++i)
      pitches.push_back(Create(DrwDimDistance, {{{50, made.GetFin(i - 1)}}, {{50, made.GetFin(i)}}}, {80, 5}));
    QORFields(barrel).SetReals("Profile", next.Draw());
    QORUpdateContainer(sheet.GetContainer());
    // The first pitch is next to the lower end and has to be right. Any other may be marked, but
    // not give two pitches, as it would if its lower fin were counted from one end and its upper
    // fin from the other.
    for (const QORIDrwDimDimension_var& each : pitches)
      if (each == pitches.front() || !IsMarked(each)) Expect(each, next.pitch);
  }
}

// Depth marks of a drill whose drawing is led from one size to the next, and back to the first one.
TEST_F(PartDimension, OfADrillIsAsItWasOnceItsFirstSizeIsBack) {
  struct Size {
    double radius, shoulder;
    std::vector<double> marks;

    double GetLength() const { return shoulder + 14; }
    QORDocument* Make() const {
      // The marks are grooves only 0.02 deep and 0.3 wide. They have to ascend and end before the
      // shoulder, since the profile takes them in that order.
      const double floor = radius - 0.02, length = GetLength();
      std::vector<double> profile{0, 0, 1, radius, 0.6 * radius};
      for (const double mark : marks)
        for (const auto& [r, z] : {std::pair(radius, 0.0), {floor, 0}, {floor, 0.3}, {radius, 0.3}})
          profile.insert(profile.end(), {1, r, mark + z});
      for (const auto& [r, z] : {std::pair(radius, shoulder),
                                 {2.1, shoulder + 0.5},
                                 {2.1, shoulder + 1.5},
                                 {1.2, shoulder + 2},
                                 {1.2, length - 0.3},
                                 {0.9, length},
                                 {0, length}})
        profile.insert(profile.end(), {1, r, z});
      QORDocument* const document = QORPartBuilder::CreatePart("Drill");
      QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(), ToProfile(profile), QOR2PI);
      return document;
    }
  };
  const Size first{1.1, 16, {8, 10, 11.5, 13, 15}};
  const std::vector<double> ofLongOnes{8, 10, 11.5, 13, 15, 18};
  // In one series the marks between differ in number and place, and in the other a sixth one is
  // added and the radius grows. Both times the last step leads back to the first size.
  for (const auto& others : {std::array<Size, 2>{{{1.1, 16, {8, 10, 12, 14}}, {1.1, 18, {8, 10, 12, 14, 16}}}},
                             {{{1.4, 20, ofLongOnes}, {1.75, 20, ofLongOnes}}}}) {
    SCOPED_TRACE(testing::Message() << others[0].marks.size() << " marks in between");
    QORDocument* const drawn = first.Make();
    view = sheet.Show(QORPartBuilder::GetRoot(drawn), Sheet::Front());
    const Pick end{{0.5, first.GetLength()}};
    std::vector<QORIDrwDimDimension_var> depths;
    // The groove reaches from a radius of 1.08 to 1.1, so a pick at 1.09 hits its lower side.
    for (const double mark : first.marks) depths.push_back(Create(DrwDimDistance, {end, {{1.09, mark}}}, {5, 5}));
    // Goes back to the very document the view began with, not to an equal one. The values on the
    // way aren't checked, only that nothing found there is kept: the mark at 8 has to be 22 from
    // the end again.
    for (QORDocument* const next : {others[0].Make(), others[1].Make(), drawn}) {
      QORMoveLinksToDocument(sheet.GetContainer(), next->GetDocId());
      QORUpdateContainer(sheet.GetContainer());
    }
    for (std::size_t i = 0; i < depths.size(); ++i) Expect(depths[i], first.GetLength() - first.marks[i]);
  }
}

// Wherever that stands: a ring has no ends, as other rows do.
TEST_F(PartDimension, KeepsTheFirstBoltOfAFlangeThatGetsMoreOrFewer) {
  constexpr double radius = 45, bolt = 9, thickness = 12;
  enum Kind { Disc, Turned, OnAFoot };  // which has been made first, so that the flange isn't what bears all others
  // The first hole is at the same angle for any number. From four to eight the old angles all
  // remain, from eight to six most of the others change.
  const auto drill = [](Kind kind, int count, double firstDegrees) {
    QORDocument* const document = QORPartBuilder::CreatePart("Flange");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    if (kind == OnAFoot)
      QORPartBuilder::AddPad(tool, QORMathPlane(), {-90, -90, 1, 90, -90, 1, 90, -55, 1, -90, -55}, thickness);
    if (kind != Turned)
      QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 60}, thickness);
    else
      QORPartBuilder::AddShaft(tool, {{}, {1, 0, 0}, {0, 0, 1}},
                               {0, 0, 1, 60, 0, 1, 60, thickness, 1, 20, thickness, 1, 20, 30, 1, 0, 30}, QOR2PI);
    for (int i = 0; i < count; ++i) {
      const double radians = QORPI * (firstDegrees / 180 + 2.0 * i / count);
      QORPartBuilder::AddHole(tool, {radius * std::cos(radians), radius * std::sin(radians), thickness}, {0, 0, -1},
                              bolt, thickness);
    }
    return document;
  };
  for (const auto& [kind, firstDegrees] :
       {std::pair(Disc, 30), {Disc, 45}, {Turned, 30}, {Turned, 45}, {OnAFoot, 30}, {OnAFoot, 45}})
    for (const auto& [before, after] : {std::pair{4, 8}, {8, 6}}) {
      SCOPED_TRACE(testing::Message() << before << " to " << after << ", the first one at " << firstDegrees << ", kind "
                                      << kind);
      const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Vessel")),
                            flange = QORProductBuilder::AddInstance(root, drill(kind, before, firstDegrees)),
                            next = QORPartBuilder::GetRoot(drill(kind, after, firstDegrees));
      view = sheet.Show(root, Sheet::Top());
      const double radians = QORPI * firstDegrees / 180;
      // The rightmost point of the first hole, so the pick is on its rim whatever the angle is.
      const QORMathPoint2D rim(radius * std::cos(radians) + bolt / 2, radius * std::sin(radians));
      // The distance goes from the axis of that hole to the axis of the disc, which is picked at
      // its rim at x = -60. The foot ends at y = -55 and doesn't touch that point.
      const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{rim}}, {80, 80}),
                                    fromMiddle =
                                        Create(DrwDimDistance, {{rim, AnnPickAxis}, {{-60, 0}, AnnPickAxis}}, {80, 0});
      QORFields(flange).SetObject("Reference", next);
      Expect(diameter, bolt);
      Expect(fromMiddle, radius);
    }
}

// Its disc and bolt circle have other sizes, too.
TEST_F(PartDimension, KeepsTheFirstBoltOfAFlangeWhoseNextSizeHasMoreOrFewer) {
  struct Size {
    double radius, bore, bolt;
    int count;
    double first;  // in pitches

    // The first place is in pitches and so depends on the number: half a pitch is 45 degrees with
    // four bolts, 22.5 with eight and 15 with twelve. The bolt circle is three quarters of the
    // radius.
    QORMathPoint2D GetBolt(int i) const {
      const double radians = QOR2PI * (first + i) / count;
      return {0.75 * radius * std::cos(radians), 0.75 * radius * std::sin(radians)};
    }
    QORDocument* Make() const {
      constexpr double thickness = 12;
      QORDocument* const document = QORPartBuilder::CreatePart("Flange");
      const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
      QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, radius}, thickness);
      QORPartBuilder::AddHole(tool, {0, 0, thickness}, {0, 0, -1}, bore, thickness);
      for (int i = 0; i < count; ++i) {
        const QORMathPoint2D place = GetBolt(i);
        QORPartBuilder::AddHole(tool, {place.x, place.y, thickness}, {0, 0, -1}, bolt, thickness);
      }
      return document;
    }
  };
  const std::vector<Size> series[] = {{{75, 30, 11, 6, 0}, {100, 40, 13, 8, 0}, {130, 40, 13, 12, 0}},
                                      {{50, 20, 9, 4, 0}, {75, 30, 11, 8, 0}, {100, 40, 13, 12, 0}},
                                      {{82.5, 25, 14, 4, 0.5}, {100, 40, 18, 8, 0.5}, {142.5, 80, 22, 12, 0.5}}};
  for (const std::vector<Size>& sizes : series) {
    std::vector<QORDocument*> documents;
    for (const Size& size : sizes) documents.push_back(size.Make());
    const Size& shown = sizes[0];
    view = sheet.Show(QORPartBuilder::GetRoot(documents[0]), Sheet::Top());
    // The vector (3, 4) is 5 long, so a tenth of the bolt's diameter times it ends just on the
    // rim. The bore is picked the same way.
    const auto pickBolt = [&](int i) {
      return Pick{shown.GetBolt(i) + 0.1 * shown.bolt * QORMathVector2D(3, 4), AnnPickAxis};
    };
    const Pick bore{{0.3 * shown.bore, 0.4 * shown.bore}, AnnPickAxis};
    const QORIDrwDimDimension_var bolt = Create(DrwDimDiameter, {{pickBolt(0).point}}, {90, 90}),
                                  fromCentre = Create(DrwDimDistance, {bore, pickBolt(0)}, {0, 120}),
                                  toOpposite =
                                      Create(DrwDimDistance, {pickBolt(0), pickBolt(shown.count / 2)}, {0, 150}),
                                  toNeighbour = Create(DrwDimDistance, {pickBolt(0), pickBolt(1)}, {120, 50});
    // Starting from size 0 this goes through each step from one size to another, in both
    // directions.
    for (const std::size_t i : {1, 2, 0, 2, 1, 0}) {
      SCOPED_TRACE(testing::Message() << sizes[i].count << " bolts, the first one at " << sizes[i].first);
      ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), documents[i]->GetDocId()), S_OK);
      Expect(bolt, sizes[i].bolt);
      Expect(fromCentre, 0.75 * sizes[i].radius);
      // All the numbers are even, so a bolt always has an opposite one, twice the bolt circle's
      // radius away. Its index changes with the number: 3 of six, 4 of eight.
      Expect(toOpposite, 1.5 * sizes[i].radius);
      // Which of the two neighbours is meant may be lost with another number, so it may be marked.
      // Back at the size it was made in, it has to be right.
      if (i == 0 || !IsMarked(toNeighbour)) Expect(toNeighbour, sizes[i].GetBolt(0).DistanceTo(sizes[i].GetBolt(1)));
    }
  }
}

// Each ball is turned from half its outline, which lies beside its middle.
TEST_F(PartDimension, KeepsTheFirstBallOfABearingWhoseNextSizeHasMoreOrFewer) {
  struct Size {
    double bore, outside, width, ball;
    int count;

    double GetPitchRadius() const { return (bore + outside) / 4; }
    QORDocument* Make() const {
      // The rings keep 0.6 of the ball's diameter from the pitch circle while the ball takes 0.5,
      // so they don't touch and the balls stay bodies of their own.
      const double inside = bore / 2, rim = outside / 2, middle = GetPitchRadius(), lip = 0.6 * ball, half = ball / 2;
      QORDocument* const document = QORPartBuilder::CreatePart("Bearing");
      const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
      const auto turn = [&](const QORMathPoint& origin, const QORRawColldouble& profile) {
        QORPartBuilder::AddShaft(tool, {origin, {1, 0, 0}, {0, 0, 1}}, profile, QOR2PI);
      };
      for (const auto& [from, to] : {std::pair(inside, middle - lip), {middle + lip, rim}})
        turn({}, {from, 0, 1, to, 0, 1, to, width, 1, from, width});
      for (int i = 0; i < count; ++i) {
        const QORMathPoint2D place = QORMathPoint2D(middle, 0).Rotated({}, QOR2PI * i / count);
        // Half a circle from below through (half, 0) to the top, closed along the axis on which
        // the ball is turned. Each ball has its own axis through its middle.
        turn({place.x, place.y, width / 2}, {0, -half, 2, half, 0, 0, half});
      }
      return document;
    }
  };
  const Size sizes[] = {{20, 47, 14, 8, 8}, {20, 52, 15, 9.5, 7}, {25, 52, 15, 8, 9}, {25, 62, 17, 11.5, 7}};
  std::vector<QORDocument*> documents;
  for (const Size& size : sizes) documents.push_back(size.Make());
  for (const std::size_t shown : {0, 3}) {
    const auto& [bore, outside, width, ball, count] = sizes[shown];
    view = sheet.Show(QORPartBuilder::GetRoot(documents[shown]), Sheet::Top());
    // The first ball lies on the x axis, so its outline seen from above has a point right above
    // its middle.
    const Pick onBall{{sizes[shown].GetPitchRadius(), ball / 2}};
    const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {onBall}, {60, 20}),
                                  fromAxis =
                                      Create(DrwDimDistance,
                                             {{{0, bore / 2}, AnnPickAxis}, {onBall.point, AnnPickAxis}}, {10, 50});
    for (const std::size_t i : {1, 2, 3, 0, 3, 1, 0, 2}) {
      SCOPED_TRACE(testing::Message() << sizes[i].count << " balls of " << sizes[i].ball);
      ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), documents[i]->GetDocId()), S_OK);
      Expect(diameter, sizes[i].ball);
      Expect(fromAxis, sizes[i].GetPitchRadius());
    }
    // The next round shows another size in the same container, whose links are moved as a whole. A
    // view that was left there would take part in it.
    QORDeleteFeature(view);
  }
}

// About one axis, each is known by how far out it lies.
TEST_F(PartDimension, KeepsTheGroovesOfAFaceThatAreTurnedInAnotherOrderAndWider) {
  constexpr double thickness = 20, width = 5, depth = 4;
  const auto turn = [](const std::vector<double>& radii) {
    QORDocument* const document = QORPartBuilder::CreatePart("Face");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const auto add = [&](double from, double to, double bottom, double top, int remove) {
      QORPartBuilder::AddShaft(tool, {{}, {1, 0, 0}, {0, 0, 1}},
                               {from, bottom, 1, to, bottom, 1, to, top, 1, from, top}, QOR2PI, remove);
    };
    add(0, 71, 0, thickness, 0);
    for (const double radius : radii) add(radius, radius + width, thickness - depth, thickness, 1);
    return document;
  };
  // The second order is 53, 40, 25, so the groove made first is now the one that was second. By
  // their radii 38 goes to 40 and 24 to 25, each still nearest to its own.
  const std::vector<double> radii{38, 53, 24}, wider{40, 53, 25};
  view = sheet.Show(QORPartBuilder::GetRoot(turn(radii)), Sheet::Top());
  std::vector<QORIDrwDimDimension_var> diameters;
  for (const double radius : radii) diameters.push_back(Create(DrwDimDiameter, {{{0, radius}}}, {90, 20}));
  ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), turn({wider[1], wider[0], wider[2]})->GetDocId()), S_OK);
  for (int i = 0; i < 3; ++i) Expect(diameters[i], 2 * wider[i]);
}

// Which spoke is which can't be told, and no better once the bore is wider.
TEST_F(PartDimension, NeverMeasuresFromOneSpokeToAnotherWhereAWheelHasGotMore) {
  constexpr double hub = 40, rim = 110, half = 10, thickness = 14;
  struct Wheel {
    // Starts from a full disc and cuts one opening between each spoke and the next. The members
    // below have their initial values before this body runs, so the tool is already there.
    explicit Wheel(int count) : count(count) {
      QORPartBuilder::AddPad(tool, {}, {5, 0, 0, rim + 20}, thickness);
      for (int i = 0; i < count; ++i) {
        // Up the side of spoke i, along the rim through a point halfway to the next spoke, and
        // down the near side of that one. The straight line that closes it is the edge at the hub.
        const QORMathPoint2D corners[] = {GetSide(hub, i, half), GetSide(rim, i, half), GetSide(rim, i + 0.5, 0),
                                          GetSide(rim, i + 1, -half), GetSide(hub, i + 1, -half)};
        const auto& [a, b, c, d, e] = corners;
        QORPartBuilder::AddPad(tool, {}, {a.x, a.y, 1, b.x, b.y, 2, c.x, c.y, d.x, d.y, 1, e.x, e.y}, thickness, 1);
      }
      bore = QORPartBuilder::AddHole(tool, {0, 0, thickness}, {0, 0, -1}, 30, thickness);
    }
    // Of that spoke, so far from the middle.
    QORMathPoint2D GetSide(double radius, double spoke, double aside) const {
      // The point is aside from the middle line of the spoke and still exactly radius from the
      // middle of the wheel. For 110 and 10 the way along the spoke is about 109.54.
      return QORMathPoint2D(std::sqrt(radius * radius - aside * aside), aside).Rotated({}, QOR2PI * spoke / count);
    }
    const int count;
    // Has to stand before the tool, as members are initialized in the order of their declaration
    // and the tool is taken from this document.
    QORDocument* const document = QORPartBuilder::CreatePart("Wheel");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORISpecObject_var bore;
  };
  for (const auto& [before, after] : {std::pair{3, 5}, {4, 6}, {4, 5}}) {
    const Wheel wheel(before), next(after);
    view = sheet.Show(QORPartBuilder::GetRoot(wheel.document), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> spokes;
    for (int i = 0; i < before; ++i)
      spokes.push_back(Create(DrwDimDistance, {{wheel.GetSide(70, i, half)}, {wheel.GetSide(70, i, -half)}}, {}));
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
    // First the new wheel as it was made, then with a wider bore. The second step could tempt a
    // match that was refused in the first one.
    for (const double bore : {30, 35}) {
      QORFields(next.bore).SetReal("Diameter", bore);
      QORUpdateContainer(sheet.GetContainer());
      // Both sides of one spoke are 20 apart and parallel. Sides of two spokes would give another
      // value, so it has to be 20 or marked.
      for (const QORIDrwDimDimension_var& each : spokes)
        EXPECT_TRUE(IsMarked(each) || std::abs(each->GetValue()->GetValue() - 2 * half) < 1e-6)
            << before << " to " << after << ": " << each->GetValue()->GetValue();
    }
  }
}

// The next revision is thicker, and drills them in another order.
TEST_F(PartDimension, NeverTakesOneRingOfHolesForAnother) {
  struct Ring {
    double radius, hole;
    int count;
  };
  const Ring rings[] = {{80, 20, 8}, {60, 14, 6}, {40, 8, 4}};
  // The order gives the indices of the rings as they are drilled. Size and place of each ring
  // don't depend on it.
  const auto make = [&rings](double thickness, const std::array<int, 3>& order) {
    QORDocument* const document = QORPartBuilder::CreatePart("Disc");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 100}, thickness);
    for (const int each : order)
      for (int i = 0; i < rings[each].count; ++i) {
        const QORMathPoint2D place = QORMathPoint2D(rings[each].radius, 0).Rotated({}, QOR2PI * i / rings[each].count);
        QORPartBuilder::AddHole(tool, {place.x, place.y, thickness}, {0, 0, -1}, rings[each].hole, thickness);
      }
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(12, {0, 1, 2})), Sheet::Top());
  std::vector<QORIDrwDimDimension_var> diameters;
  // The first hole of each ring lies on the x axis, and the pick is its outermost point, at 90 for
  // the largest ring.
  for (const Ring& ring : rings)
    diameters.push_back(Create(DrwDimDiameter, {{{ring.radius + ring.hole / 2, 0}}}, {120, 0}));
  // Each version is again compared with the one before it, at the same thickness from the second
  // one on. Where ring 1 is drilled first, its holes have the places in the sequence that ring 0
  // had.
  for (const std::array<int, 3>& order : {std::array{1, 2, 0}, {2, 1, 0}, {0, 2, 1}}) {
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(14, order)->GetDocId()), S_OK);
    for (std::size_t i = 0; i < diameters.size(); ++i) Expect(diameters[i], rings[i].hole);
  }
}

// Drilled where the face of the tube begins, each rim is in two pieces of one name. The second revision is compared
// with the first one, not with the part before both, from which two things differ.
TEST_F(PartDimension, KeepsTheHolesOfATubeThatGetsOneMoreAndThenHasAllElsewhere) {
  constexpr double pitch = 20, hole = 8, radius = 11, length = 240;
  const auto drill = [](int count, double first) {
    QORDocument* const document = QORPartBuilder::CreatePart("Tube");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}},
                             {9, 0, 1, radius, 0, 1, radius, length, 1, 9, length}, 2 * QORPI);
    // Each hole goes from the top of the tube down to its axis, and so through the upper wall
    // only.
    for (int i = 0; i < count; ++i)
      QORPartBuilder::AddHole(tool, {first + pitch * i, 0, radius}, {0, 0, -1}, hole, radius);
    QORPartBuilder::AddHole(tool, {15, radius, 0}, {0, -1, 0}, 6, 2 * radius);  // its number tells that one is new
    return document;
  };
  const QORIProduct_var chair = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Chair")),
                        tube = QORProductBuilder::AddInstance(chair, drill(7, 60));
  view = sheet.Show(chair, Sheet::Top());
  const QORIDrwDimDimension_var toSecond =
      Create(DrwDimDistance, {{{0, 5}}, {{60 + pitch, hole / 2}, AnnPickAxis}}, {20, 30});
  // First an eighth hole at the far end, with the others where they were. Then all eight move by
  // 2, and the dimension goes from 80 to 82.
  for (const auto& [count, first] : {std::pair{8, 60}, {8, 62}}) {
    const QORIProduct_var next = QORPartBuilder::GetRoot(drill(count, first));
    QORFields(tube).SetObject("Reference", next);
    Expect(toSecond, first + pitch);
  }
}

// Some may stand by chance where others stood, and they may be drilled from the other end.
TEST_F(PartDimension, KeepsTheUnevenRowsOfAWindChestThatGetOtherPitches) {
  using Places = std::vector<double>;
  constexpr double Length = 260, Ranks[][2] = {{20, 9}, {45, 12}};  // height, diameter
  // The distances shrink by one from 26 to 20, so each pitch is told from the others by its value.
  const Places drawn = {30, 56, 81, 105, 128, 150, 171, 191};
  const auto drill = [&](const Places& places, bool isReversed) {
    QORDocument* const document = QORPartBuilder::CreatePart("Wind chest");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, Length, 0, 1, Length, 65, 1, 0, 65}, 10);
    for (const auto& [y, diameter] : Ranks)
      for (std::size_t i = 0; i < places.size(); ++i)
        QORPartBuilder::AddHole(tool, {places[isReversed ? places.size() - 1 - i : i], y, 10}, {0, 0, -1}, diameter,
                                10);
    return document;
  };
  // In the stretched one the seventh hole comes to 191, where the eighth stood. In the other one
  // the third pitch is 26 instead of 24, which moves those behind it by 2, and the holes of each
  // rank are drilled from the far end.
  const struct {
    const char* name;
    Places places;
    bool isReversed;
  } cases[] = {{"stretched", {33, 62, 90, 117, 143, 167.5, 191, 213}, false},
               {"one pitch", {30, 56, 81, 107, 130, 152, 173, 193}, true}};
  for (const auto& [name, places, isReversed] : cases) {
    SCOPED_TRACE(name);
    view = sheet.Show(QORPartBuilder::GetRoot(drill(drawn, false)), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> pitches;
    for (const auto& [y, diameter] : Ranks)
      for (std::size_t i = 1; i < drawn.size(); ++i)
        pitches.push_back(
            Create(DrwDimDistance,
                   {{{drawn[i - 1], y + diameter / 2}, AnnPickAxis}, {{drawn[i], y + diameter / 2}, AnnPickAxis}},
                   {drawn[i] - 5, y + 10}));
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), drill(places, isReversed)->GetDocId()), S_OK);
    for (std::size_t i = 0; i < pitches.size(); ++i) {
      // The dimensions stand rank by rank, seven each, so the index starts again at 1 with the
      // eighth one. This needs as many places in each case as were drawn.
      const std::size_t next = i % (places.size() - 1) + 1;
      Expect(pitches[i], places[next] - places[next - 1]);
    }
  }
}

// Revisions of a part whose features nobody has named, exchanged there and back. Each was made in another order, with
// other sizes, without some of the features and with new ones.
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <random>

#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "tests/creation/unnamed.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

// Measures features of a part in a drawing, puts another revision under the same dimensions, and
// checks that each has followed its feature or is marked where that is gone. The first test goes
// by chance: a seed chooses a map of details, parts are built from such maps in shuffled order,
// and the key in the map, which never reaches the part, tells afterwards what a dimension belongs
// to. The later tests are built by hand around single ambiguities. A part shown alone is exchanged
// by moving the links of the drawing to another document, one in an assembly by the reference of
// its instance.
struct Detail {
  enum Kind { Hole, Boss, Pocket } kind;
  QORMathPoint2D at;
  double size;  // the diameter, or the width

  // A point on its outline that no centre line runs through.
  QORMathPoint2D GetPick() const {
    // On a circle, 0.6 and 0.8 of the radius lead to a point exactly one radius away, off both
    // lines through the centre: with a diameter of 10 at (20, 20) that is (23, 24). On a pocket it
    // is 1 above the middle of the right edge, and Measure gets to the left edge by going back by
    // the width.
    const double half = size / 2;
    return kind == Pocket ? at + QORMathVector2D(half, 1) : at + QORMathVector2D(0.6 * half, 0.8 * half);
  }
  void AddTo(const QORISpecObject_var& tool, double thickness) const {
    // All three kinds start from the upper face, so thickness has to be that of the plate that was
    // added before. A hole goes down through it, a boss stands 5 above it, and a pocket is sunk by
    // 4, which leaves 6 of the thinnest plate.
    const QORMathPlane top({0, 0, thickness}, {1, 0, 0}, {0, 1, 0});
    const double half = size / 2, left = at.x - half, right = at.x + half, low = at.y - half, high = at.y + half;
    if (kind == Hole) QORPartBuilder::AddHole(tool, {at.x, at.y, thickness}, {0, 0, -1}, size, thickness);
    if (kind == Boss) QORPartBuilder::AddPad(tool, top, {5, at.x, at.y, half}, 5);
    if (kind == Pocket)
      QORPartBuilder::AddPad(tool, top, {left, low, 1, right, low, 1, right, high, 1, left, high}, -4, 1);
  }
};
using Details = std::map<int, Detail>;  // by what they are, in every revision

// The parameter is the seed. Revisions are added to revisions_ and never taken out, so that a step
// can go back to an earlier one. The dimensions in measured_ are made once, on the first revision.
class UnnamedFeatures : public PartDimension, public testing::WithParamInterface<int> {
 protected:
  // A document together with what it was built from. Expected values are read from these details
  // and not from the part.
  struct Revision {
    QORDocument* document;
    Details details;
  };
  // A dimension, the number of its detail, and how to read the expected value from that. The value
  // itself isn't kept, as the same detail may have another size in another revision. Since read is
  // a plain function pointer, a lambda given for it can't capture anything.
  struct Measured {
    int detail;
    double (*read)(const Detail&);
    QORIDrwDimDimension_var dimension;
  };

  // Answers 0 to count - 1, and count must be above zero. Each call moves the generator on, so a
  // call that is added, dropped or moved changes the whole course that belongs to a seed.
  int Choose(int count) { return static_cast<int>(random_() % count); }
  // That is 6, 8, 10 or 12. The largest still leaves 18 between two neighbours, as Invent puts
  // them 30 apart.
  double ChooseSize() { return 6 + 2 * Choose(4); }

  // next_ is the number of the new detail as well as the index of its place. It only rises, so
  // neither is given a second time, even if the detail that had it was left out since. It must be
  // below the size of places_ here.
  void Invent(Details& details) {
    const int place = places_[next_];
    // Choose(6) - 3 runs from -3 to 2, and all below zero becomes a hole: so four of the six
    // outcomes are holes, one is a boss and one a pocket. The places form six columns and four
    // rows: 8 lies at (80, 50), and the last one, 23, at (170, 110), still inside of the smallest
    // plate.
    details[next_++] = {static_cast<Detail::Kind>(std::max(0, Choose(6) - 3)),
                        {20.0 + 30 * (place % 6), 20.0 + 30 * (place / 6)},
                        ChooseSize()};
  }
  // The numbers of its features tell nothing: others were there, and are gone.
  void Make(const Details& details) {
    QORDocument* const document = QORPartBuilder::CreatePart("Plate");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    // The first revision gets none of these, the second one, the third two and so on. So the
    // features that follow begin at another number in each revision.
    for (std::size_t i = 0; i < revisions_.size(); ++i)
      QORDeleteFeature(QORPartBuilder::AddHole(tool, {}, {0, 0, 1}, 1, 1));
    // The right end and the upper face move between revisions. The left edge stays at 0, and so do
    // the distances from it that Measure takes.
    const double length = 200 + 10 * Choose(3), thickness = 10 + 2 * Choose(3);
    QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, length, 0, 1, length, 140, 1, 0, 140}, thickness);
    std::vector<int> order;
    for (const auto& [number, detail] : details) order.push_back(number);
    // The map lists its details by number, which would give the same order in each revision. The
    // plate isn't shuffled with them, since holes and pockets need something to be cut from.
    std::ranges::shuffle(order, random_);
    for (const int each : order) details.at(each).AddTo(tool, thickness);
    revisions_.push_back({document, details});
  }
  // Leaves out about one detail in eight, chooses a size anew for one in three, which may be the
  // old one, and adds one in half of the cases. Kind and place of a detail stay as they were, so
  // it is always clear which one a dimension should find.
  void MakeNext(const Details& former) {
    Details details = former;
    std::erase_if(details, [&](const auto&) { return Choose(8) == 0; });
    for (auto& [number, detail] : details)
      if (Choose(3) == 0) detail.size = ChooseSize();
    // The test starts with 12 details at most and makes up to 8 more revisions, so 20 of the 24
    // places are needed at worst. The check matters once one of these counts is raised.
    if (Choose(2) && next_ < std::ssize(places_)) Invent(details);
    Make(details);
  }

  // Has to be called while the first revision is shown, as the picks are taken from its details. A
  // pocket gets one dimension, its width. A hole or a boss gets two, its diameter and the distance
  // of its axis from the left edge of the plate.
  void Measure(int number, const Detail& detail) {
    const QORMathPoint2D pick = detail.GetPick(), beside = detail.at + QORMathVector2D(10, 10);
    const auto readSize = [](const Detail& each) { return each.size; };
    const auto add = [&](double (*read)(const Detail&), const QORIDrwDimDimension_var& made) {
      // A failed assertion leaves just this lambda. The dimension that couldn't be made is
      // reported and not recorded, so Check never meets a null one.
      ASSERT_TRUE(made);
      measured_.push_back({number, read, made});
    };
    if (detail.kind == Detail::Pocket)
      return add(readSize, Create(DrwDimDistance, {{pick}, {pick - QORMathVector2D(detail.size, 0)}}, beside));
    add(readSize, Create(DrwDimDiameter, {{pick}}, beside));
    add([](const Detail& each) { return each.at.x; },
        Create(DrwDimDistance, {{{0, 5}}, {pick, AnnPickAxis}}, {10, -10}));
  }
  // Marked must mean the same as lacking in the revision that is shown. What Invent added after
  // the first revision has no dimension, and isn't looked at.
  void Check(const Revision& shown) {
    // Marks and values are read directly below, so the drawing has to be brought up to date
    // before.
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [number, read, dimension] : measured_) {
      const auto detail = shown.details.find(number);
      const bool isMarked = IsMarked(dimension);
      EXPECT_EQ(isMarked, detail == shown.details.end()) << "detail " << number;
      // The second condition is for a dimension that isn't marked although its detail is gone.
      // That has been reported above, and there is no detail to read a value from.
      if (isMarked || detail == shown.details.end()) continue;
      EXPECT_NEAR(dimension->GetValue()->GetValue(), read(detail->second), 1e-6) << "detail " << number;
    }
  }

  // The generator gives the same numbers for a seed everywhere, but the standard leaves open how a
  // shuffle uses them. With another standard library, the same seed may lead to other parts.
  std::mt19937 random_{static_cast<unsigned>(GetParam())};
  // Written with parentheses, as {24} would make one element of that value. These are zeros until
  // the test has numbered and shuffled them.
  std::vector<int> places_ = std::vector<int>(24);
  int next_ = 0;
  std::vector<Revision> revisions_;
  std::vector<Measured> measured_;
};

}  // namespace

// Takes eight steps from the first revision, each to a new one derived from what is shown, or to
// one of those made so far. A detail that got lost on the way has to be found again as soon as a
// revision that has it is shown, so a mark must not be final.
TEST_P(UnnamedFeatures, AreKnownInEachRevision) {
  std::iota(places_.begin(), places_.end(), 0);
  std::ranges::shuffle(places_, random_);
  Details details;
  for (int count = 5 + Choose(8); count > 0; --count) Invent(details);
  Make(details);

  QORDeleteFeature(view);  // it shows another part
  // Decides for the whole run which way of exchange is tried. The assembly is built in both cases,
  // but shown in one of them.
  const bool isInAssembly = Choose(2);
  const QORIProduct_var alone = QORPartBuilder::GetRoot(revisions_[0].document),
                        root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        instance = QORProductBuilder::AddInstance(root, revisions_[0].document);
  view = sheet.Show(isInAssembly ? root : alone, Sheet::Top());
  for (const auto& [number, detail] : details) Measure(number, detail);

  std::size_t shown = 0;
  for (int step = 0; step < 8; ++step) {
    SCOPED_TRACE(testing::Message() << "step " << step << (isInAssembly ? " in an assembly" : " alone"));
    // This is a copy, because MakeNext appends to revisions_, which may move its elements and
    // leave a reference dangling. The reference to the present one is taken after that, when
    // nothing more is appended in this step.
    const Revision former = revisions_[shown];
    // Two of three steps make a new revision. The others choose among all there are, even the one
    // that is shown already, and then nothing may change.
    const bool isNew = Choose(3) > 0;
    if (isNew) MakeNext(former.details);
    shown = isNew ? revisions_.size() - 1 : Choose(static_cast<int>(revisions_.size()));
    const Revision& now = revisions_[shown];
    // In half of the steps the former part is closed already when the exchange comes. Closing has
    // to come before loading, since both may be the same document, which would be left closed
    // otherwise.
    if (Choose(2)) former.document->Close();
    now.document->Load();
    const QORIProduct_var part = QORPartBuilder::GetRoot(now.document);
    if (isInAssembly)
      QORFields(instance).SetObject("Reference", part);
    else
      QORMoveLinksToDocument(sheet.GetContainer(), now.document->GetDocId());
    Check(now);
    // The same must hold after the part or the drawing has been closed and loaded again, so what a
    // dimension has found, or lost, has to be kept with them.
    QORDocument* const loaded = Choose(2) ? now.document : QORILinkableObject_var(sheet.GetContainer())->GetDocument();
    loaded->Close();
    loaded->Load();
    Check(now);
  }
}
// The end of the range doesn't belong to it: these are the seeds 1 to 8.
INSTANTIATE_TEST_SUITE_P(All, UnnamedFeatures, testing::Range(1, 9));

// All holes begin higher, the bore of the counterbored one where its seat began. One is gone, so that none of them
// keeps its number.
TEST_F(PartDimension, KnowsTheHolesOfAThickerPlate) {
  constexpr double seatDepth = 8;
  const auto make = [](double thickness, bool hasStop) {
    QORDocument* const document = QORPartBuilder::CreatePart("Die plate");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const auto drill = [&](double x, double diameter, double from, double depth) {
      QORPartBuilder::AddHole(tool, {x, 50, from}, {0, 0, -1}, diameter, depth);
    };
    QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 200, 0, 1, 200, 100, 1, 0, 100}, thickness);
    // Drilled before the others, so that each of them is one number earlier in the plate without
    // it.
    if (hasStop) drill(100, 5, thickness, thickness);
    for (const double x : {20, 180}) drill(x, 10, thickness, thickness);
    drill(60, 25, thickness, seatDepth);
    // The bore begins where the seat ends, at 30 - 8 = 22 in the first plate and at 38 - 8 = 30 in
    // the next. The seat began at 30 in the first one: if height alone decided, the dimension of
    // the seat would go to the bore and read 16 instead of 25.
    drill(60, 16, thickness - seatDepth, thickness - seatDepth);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(30, true)), Sheet::Top());
  const Pick side{{0, 10}};
  // Picked at the right of each circle: 20 + 5, 180 + 5, 60 + 8 for the bore and 60 + 12.5 for its
  // seat. None of the four values depends on the thickness.
  const std::pair<QORIDrwDimDimension_var, double> all[] = {
      {Create(DrwDimDistance, {side, {{25, 50}, AnnPickAxis}}, {10, -10}), 20},
      {Create(DrwDimDistance, {side, {{185, 50}, AnnPickAxis}}, {10, -20}), 180},
      {Create(DrwDimDiameter, {{{68, 50}}}, {70, 70}), 16},
      {Create(DrwDimDiameter, {{{72.5, 50}}}, {80, 70}), 25}};
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(30 + seatDepth, false)->GetDocId()), S_OK);
  for (const auto& [dimension, value] : all) Expect(dimension, value);
}

// Neither places nor depths tell which is which, and the numbers have shifted. The widths say so.
TEST_F(PartDimension, TakesNoWindowOfAThickerPlateForItsNeighbour) {
  const auto make = [](double thickness, double shift, bool hasStop) {
    QORDocument* const document = QORPartBuilder::CreatePart("Die plate");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    // The plate grows by as much as the openings move. So these keep their distance from the right
    // end and not from the left one: that at 20 goes to 27, and is 180 from the right end both
    // times.
    const double length = 200 + shift;
    QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, length, 0, 1, length, 100, 1, 0, 100}, thickness);
    // Makes two features, a round opening above and a rectangular one below it, both as wide as
    // size. Without the stop, all others are therefore two numbers earlier.
    const auto cut = [&](double x, double size) {
      const double half = size / 2, left = x + shift - half, right = x + shift + half;
      QORPartBuilder::AddPad(tool, {}, {5, x + shift, 70, half}, thickness, 1);
      QORPartBuilder::AddPad(tool, {}, {left, 20, 1, right, 20, 1, right, 40, 1, left, 40}, thickness, 1);
    };
    if (hasStop) cut(100, 5);
    for (const auto& [x, size] : {std::pair(20, 10), {180, 12}, {60, 8}, {140, 14}}) cut(x, size);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(30, 0, true)), Sheet::Top());
  const std::pair<QORIDrwDimDimension_var, double> all[] = {
      {Create(DrwDimDiameter, {{{25, 70}}}, {30, 80}), 10},
      {Create(DrwDimDiameter, {{{186, 70}}}, {190, 80}), 12},
      {Create(DrwDimDistance, {{{15, 30}}, {{25, 30}}}, {20, 10}), 10},
      {Create(DrwDimDistance, {{{56, 30}}, {{64, 30}}}, {60, 10}), 8}};
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(34, 7, false)->GetDocId()), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  for (const auto& [dimension, value] : all) {
    ASSERT_TRUE(dimension);
    const double found = dimension->GetValue()->GetValue();
    // The sizes 10, 12, 8 and 14 differ from each other and stay the same in the next plate, so
    // another value can only come from another opening. A mark is accepted here, a wrong value is
    // not.
    EXPECT_TRUE(IsMarked(dimension) || std::abs(found - value) < 1e-6) << found << " for " << value;
  }
}

// Both lie around one middle, so that each of them may seem to stand where the other one did.
TEST_F(PartDimension, KnowsAWindowFromItsRebateInALongerWall) {
  const auto make = [](double length) {
    QORDocument* const document = QORPartBuilder::CreatePart("Wall");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 100, 1, 0, 100}, 10);
    // Both are centred at (80, 55). The first goes through the whole wall from 60 to 100, the
    // second is 2 deep and reaches from 55 to 105. The wall gets longer at its right end, so its
    // own middle moves from 100 to 125 while theirs stays.
    for (const auto& [edge, depth] : {std::pair(0.0, 10.0), {5, 2}}) {
      const double left = 60 - edge, right = 100 + edge, low = 40 - edge, high = 70 + edge;
      QORPartBuilder::AddPad(tool, {}, {left, low, 1, right, low, 1, right, high, 1, left, high}, depth, 1);
    }
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(200)), Sheet::Top());
  const QORIDrwDimDimension_var opening = Create(DrwDimDistance, {{{60, 50}}, {{100, 50}}}, {80, 55}),
                                rebate = Create(DrwDimDistance, {{{55, 50}}, {{105, 50}}}, {80, 90});
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(250)->GetDocId()), S_OK);
  Expect(opening, 40);
  Expect(rebate, 50);
}

// In the next size of a panel, an opening may be as wide as its neighbour was, and the panel look like its left hand.
TEST_F(PartDimension, TakesNoOpeningOfTheNextSizeForItsNeighbour) {
  struct Panel {
    double length, height;
    std::vector<std::pair<double, double>> openings;  // from where to where
  };
  const auto make = [](const Panel& panel) {
    const auto& [length, height, openings] = panel;
    QORDocument* const document = QORPartBuilder::CreatePart("Panel");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, height, 1, 0, height}, 2);
    for (const auto& [left, right] : openings)
      QORPartBuilder::AddPad(tool, {}, {left, 10, 1, right, 10, 1, right, height - 10, 1, left, height - 10}, 2, 1);
    return document;
  };
  // In the first pair, widths of 30, 40 and 46 become 36, 46 and 60, so the second opening is as
  // wide as the third was. In the other pair, 200 and 250 become 250 and 400: the one of 250 is 40
  // from the left end now, and was 600 - 560 = 40 from the right end before.
  const Panel sizes[][2] = {
      {{150, 60, {{10, 40}, {46, 86}, {92, 138}}}, {200, 60, {{10, 46}, {52, 98}, {104, 164}}}},
      {{600, 500, {{40, 240}, {310, 560}}}, {800, 600, {{40, 290}, {360, 760}}}},
  };
  for (const auto& [size, next] : sizes) {
    view = sheet.Show(QORPartBuilder::GetRoot(make(size)), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> ends;
    // Measured from the left edge of the panel to the right one of each opening, so that a wrong
    // opening shows in the value: 40, 86 and 138 have to become 46, 98 and 164.
    for (const auto& [left, right] : size.openings)
      ends.push_back(Create(DrwDimDistance, {{{0, 5}}, {{right, 30}}}, {right / 2, -10}));
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(next)->GetDocId()), S_OK);
    for (std::size_t i = 0; i < ends.size(); ++i) Expect(ends[i], next.openings[i].second);
  }
}

// Its next size is as high as it was long, and has no window, so that it seems to lie on its side there.
TEST_F(PartDimension, KeepsTheLegsOfABracketInItsNextSize) {
  // low is the height of the lying leg, and wide the width of the upright one. A window of 0 isn't
  // cut at all, which gives both holes an earlier number.
  const auto make = [](double length, double height, double low, double wide, double window) {
    QORDocument* const document = QORPartBuilder::CreatePart("Bracket");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, low, 1, wide, low, 1, wide, height, 1, 0, height},
                           6);
    const double end = 10 + window;
    if (window > 0) QORPartBuilder::AddPad(tool, {}, {10, 10, 1, end, 10, 1, end, end, 1, 10, end}, 6, 1);
    QORPartBuilder::AddHole(tool, {length - 10, low / 2, 6}, {0, 0, -1}, 8, 6);
    QORPartBuilder::AddHole(tool, {wide / 2, height - 10, 6}, {0, 0, -1}, 8, 6);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(150, 100, 50, 80, 30)), Sheet::Top());
  const QORIDrwDimDimension_var length = Create(DrwDimDistance, {{{0, 60}}, {{150, 30}}}, {70, -10}),
                                wide = Create(DrwDimDistance, {{{0, 60}}, {{80, 70}}}, {40, 110});
  // Laid on its side, the next size would fit exactly: its height of 150 and its lying leg of 80
  // are the former length and the former width of the upright leg. Dimensions that followed this
  // would go on to read 150 and 80.
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(200, 150, 80, 100, 0)->GetDocId()), S_OK);
  Expect(length, 200);
  Expect(wide, 100);
}

// What is left out of a model gives its number to the next feature. Neither are the windows unknown for that, nor is a
// flap the vent that another model has in its place.
TEST_F(PartDimension, KnowsTheWindowsOfTheNextModelWhateverThatLacks) {
  struct Opening {
    double x, y, width, height;
  };
  constexpr Opening openings[] = {
      {60, 60, 40, 30}, {140, 60, 30, 25}, {150, 15, 20, 10}, {20, 15, 30, 20}, {100, 15, 8, 12}};
  // Indices into openings, which are cut in this order after the wall. The fifth opening has no
  // name here, and None matches no index, so that nothing is left out.
  enum { Window, OtherWindow, Vent, Flap, None = -1 };
  const auto make = [&](double length, double shift, int leftOut) {
    QORDocument* const document = QORPartBuilder::CreatePart("Wall");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 100, 1, 0, 100}, 10);
    for (int i = 0; i < std::ssize(openings); ++i) {
      const auto& [x, y, width, height] = openings[i];
      // The two windows move by shift, and the three openings below them stay where they are. So
      // no single move explains the whole wall.
      const double left = i < Vent ? x + shift : x, right = left + width, high = y + height;
      if (i != leftOut) QORPartBuilder::AddPad(tool, {}, {left, y, 1, right, y, 1, right, high, 1, left, high}, 10, 1);
    }
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(200, 0, None)), Sheet::Top());
  std::vector<QORIDrwDimDimension_var> widths;
  for (const auto& [x, y, width, height] : openings)
    widths.push_back(Create(DrwDimDistance, {{{x, y + 5}}, {{x + width, y + 5}}}, {x + 2, y + 7}));
  // These are shown one after another with the same dimensions. The flap goes, comes back while
  // the vent is gone, and goes again, so marks have to be taken away as well as set. Without the
  // vent, the flap is cut third, as the vent was. Without the flap, the last opening is cut fourth
  // instead.
  for (const auto& [length, shift, leftOut] : {std::tuple(220, 5, Flap), {240, 10, Vent}, {220, 15, Flap}}) {
    SCOPED_TRACE(shift);
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(length, shift, leftOut)->GetDocId()), S_OK);
    for (int i = 0; i < std::ssize(openings); ++i)
      if (i != leftOut) Expect(widths[i], openings[i].width);
    EXPECT_TRUE(IsMarked(widths[leftOut]));
  }
}

// The left hand of a casting may have been drawn from its mirrored planes, so that all of it grows the other way. Then
// what was cut off above isn't taken for what was cut off below.
TEST_F(PartDimension, StaysAtALeftHandThatGrowsTheOtherWay) {
  const auto make = [](int side, bool isDrilled) {
    QORDocument* const document = QORPartBuilder::CreatePart("Casting");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    // With side -1 the x axis of the plane is reversed, and its normal, the cross product of both
    // axes, points down. The size changes its sign with it, so the material still comes to lie on
    // the same side: -12 along a normal that points down is 12 upwards.
    const auto add = [&](double height, const QORRawColldouble& profile, double size, int remove = 0) {
      QORPartBuilder::AddPad(tool, {{0, 0, height}, QORMathVector(side, 0, 0), {0, 1, 0}}, profile, side * size,
                             remove);
    };
    add(0, {0, 0, 1, 100, 0, 1, 100, 40, 1, 0, 60}, 12);
    add(12, {5, 30, 30, 15}, 6);
    // The boss reaches up to 18. This cut goes down from 1 and the next one up from 17, so each
    // takes away a layer of 1. Their radius of 16 is a little more than the 15 of the boss.
    add(1, {5, 30, 30, 16}, -20, 1);
    add(17, {5, 30, 30, 16}, 20, 1);
    // The hole is given in the space of the part and not on a plane, so side has to go into its x
    // here.
    if (isDrilled) QORPartBuilder::AddHole(tool, {side * 70.0, 20, 12}, {0, 0, -1}, 8, 12);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(1, true)), Sheet::Top());
  // (39, 42) is 9 and 12 away from the centre at (30, 30), and so lies on the circle of radius 15.
  // Neither the hand nor the missing hole changes one of these values.
  const std::pair<QORIDrwDimDimension_var, double> all[] = {
      {Create(DrwDimDistance, {{{0, 10}}, {{39, 42}, AnnPickAxis}}, {10, -10}), 30},
      {Create(DrwDimDiameter, {{{39, 42}}}, {50, 70}), 30},
      {Create(DrwDimDistance, {{{0, 10}}, {{100, 10}}}, {50, -20}), 100}};
  for (const auto& [side, isDrilled] : {std::pair(1, false), {-1, true}}) {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(side, isDrilled)->GetDocId()), S_OK);
    for (const auto& [dimension, value] : all) Expect(dimension, value);
  }
}

// Such as the vents of a bird house. Whichever was drilled first, the third one is still that.
TEST_F(PartDimension, KeepsTheOrderOfARowThatWasMadeInAnotherOneWithAnotherPitch) {
  constexpr double middle = 20, radius = 3.5;
  // The index of a hole gives its place along the row, and its position in order tells when it is
  // drilled.
  const auto make = [](double start, double pitch, const std::array<int, 4>& order) {
    QORDocument* const document = QORPartBuilder::CreatePart("Gable");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 180, 0, 1, 180, 40, 1, 90, 110, 1, 0, 40}, 18);
    for (const int i : order) QORPartBuilder::AddHole(tool, {start + i * pitch, middle, 0}, {0, 0, 1}, 2 * radius, 18);
    return QORPartBuilder::GetRoot(document);
  };
  // This row is its own mirror image on the gable: it begins 45 from the left end, and ends 180 -
  // 135 = 45 from the right one. So its places alone don't tell one end from the other.
  const QORIProduct_var first = make(45, 30, {0, 1, 2, 3}),
                        house = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("House")),
                        gable = QORProductBuilder::AddInstance(house, QORILinkableObject_var(first)->GetDocument());
  view = sheet.Show(house, Sheet::Top());
  std::vector<QORIDrwDimDimension_var> vents;
  for (const double x : {45, 75, 105, 135})
    vents.push_back(Create(DrwDimDistance, {{{0, 10}}, {{x, middle + radius}, AnnPickAxis}}, {10, -20}));
  // None of these rows is centred. With 30 and 26, the first vent is 30 from the left end, and the
  // last one 180 - 108 = 72 from the right end.
  for (const auto& [start, pitch] : {std::pair(45, 18.5), {30, 26}, {20, 36}})
    for (const std::array<int, 4>& order : {std::array{0, 1, 3, 2}, {0, 2, 3, 1}, {1, 0, 2, 3}, {2, 0, 3, 1}}) {
      SCOPED_TRACE(testing::Message() << start << " and on by " << pitch << ", begun with " << order[0] << order[1]);
      const QORIProduct_var next = make(start, pitch, order);
      QORFields(gable).SetObject("Reference", next);
      // Counted from the left and not by drilling: with 20 and 36, the third vent is expected at
      // 92 whether it was drilled first or last. Going back to the first gable after each exchange
      // shows that no dimension has changed places for good.
      for (int i = 0; i < 4; ++i) Expect(vents[i], start + i * pitch);
      QORFields(gable).SetObject("Reference", first);
      for (int i = 0; i < 4; ++i) Expect(vents[i], 45 + i * 30);
    }
}

// A hole may stand where another one stood before, which has moved up. Those that were put between others later have
// not moved any.
TEST_F(PartDimension, OfAPitchTellsThatOfTheRowThatIsShown) {
  const auto drill = [](const std::vector<double>& places) {
    QORDocument* const document = QORPartBuilder::CreatePart("Rail");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 100, 0, 1, 100, 20, 1, 0, 20}, 5);
    for (const double x : places) QORPartBuilder::AddHole(tool, {x, 10, 5}, {0, 0, -1}, 3, 5);
    return document;
  };
  QORDocument* const first = drill({10, 20, 30, 40, 50});
  const auto root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var rail = QORProductBuilder::AddInstance(root, first);
  view = sheet.Show(root, Sheet::Top());
  const auto measure = [&](double from, double to) {
    // 0.9 and 1.2 to the side and up are 1.5 in all, the radius of the hole, so the point lies on
    // its outline.
    const auto axis = [](double x) { return Pick{{x + 0.9, 11.2}, AnnPickAxis}; };
    return Create(DrwDimDistance, {axis(from), axis(to)}, {from, 30});
  };
  const QORIDrwDimDimension_var pitch = measure(10, 20), next = measure(20, 30), all = measure(10, 50);
  struct Case {
    const char* what;
    std::vector<double> places;
    std::optional<double> pitch, all;  // none: marked
  };
  // The nine holes in the fourth case begin at 10 and end at 50, as the five did, so the whole
  // length holds. But the second one drilled is at 15 now, and the third at 20, where the second
  // stood: which one is meant can't be told, and the pitch has to be marked. In the last two cases
  // holes stand in all five old places, and the pitch stays 10.
  const Case cases[] = {{"half of the pitch", {10, 15, 20, 25, 30}, 5, 20},
                        {"half of it, from the other end", {30, 25, 20, 15, 10}, 5, 20},
                        {"twice the pitch", {10, 30, 50, 70, 90}, 20, 80},
                        {"half of it, as long", {10, 15, 20, 25, 30, 35, 40, 45, 50}, {}, 40},
                        {"others put in between", {10, 20, 30, 40, 50, 15, 25, 35, 45}, 10, 40},
                        {"one more between them", {10, 15, 20, 30, 40, 50}, 10, 40}};
  for (const auto& [what, places, expectedPitch, length] : cases) {
    SCOPED_TRACE(what);
    // The first rail is shown again after each case, and must give back 10, 10 and 40, even where
    // a dimension was marked in between.
    for (QORDocument* const shown : {drill(places), first}) {
      const QORIProduct_var part = QORPartBuilder::GetRoot(shown);
      QORFields(rail).SetObject("Reference", part);
      QORUpdateContainer(sheet.GetContainer());
      const bool isFirst = shown == first;
      for (const auto& [dimension, value] : {std::pair(pitch, isFirst ? 10 : expectedPitch),
                                             {next, isFirst ? 10 : expectedPitch},
                                             {all, isFirst ? 40 : length}})
        if (value)
          Expect(dimension, *value);
        else
          EXPECT_TRUE(IsMarked(dimension)) << dimension->GetValue()->GetValue();
    }
  }
}

// A dimension knows it by its number alone then, which the next hole has got in a part that was made without it.
TEST_F(PartDimension, TakesNoHoleThatHasMovedUpForADeletedOne) {
  const Made made = Drill({{13, 10}, {60, 10}, {107, 10}, {13, 50}, {60, 50}, {107, 50}}, 120, 6);
  view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(made[0])->GetDocument()), Sheet::Top());
  // 1.5 and 2 lead to a point 2.5 from the centre, on the outline of these holes. The tests below
  // pick theirs in the same way.
  const auto measure = [&](double x, double y) {
    return Create(DrwDimDistance, {{{0, 5}}, {{x + 1.5, y + 2}, AnnPickAxis}}, {x / 2, -10});
  };
  const QORIDrwDimDimension_var deleted = measure(60, 50), other = measure(107, 10);
  QORDeleteFeature(made[4]);
  const auto isMarked = [&] {
    QORUpdateContainer(sheet.GetContainer());
    return IsMarked(deleted);
  };
  EXPECT_TRUE(isMarked());

  // The fifth hole is the one at (115, 50) here, while the fifth of the first part was that at
  // (60, 50). By its number alone, the dimension would read 115.
  const Made without = Drill({{13, 10}, {64, 10}, {115, 10}, {13, 50}, {115, 50}}, 128, 6);
  QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(without[0])->GetDocument()->GetDocId());
  EXPECT_TRUE(isMarked()) << deleted->GetValue()->GetValue();
  Expect(other, 115);

  // Here the arrangement is whole again, with the middle hole of the second row at 64. So the
  // dimension has to find its way back, although it has been marked in two parts by now.
  const Made with = Drill({{13, 10}, {64, 10}, {115, 10}, {13, 50}, {64, 50}, {115, 50}}, 128, 6);
  QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(with[0])->GetDocument()->GetDocId());
  Expect(deleted, 64);
  Expect(other, 115);
}

// The next size was shown without the deleted hole, so that what is drilled there later has only got its number.
TEST_F(PartDimension, TakesNoHoleForADeletedOneThatTheNextSizeGetsLater) {
  // The next size has its holes at 1.2 times their distance along the plate: 20 becomes 24, and 60
  // becomes 72. The third one, which would come to 120, is lacking.
  const Made made = Drill({{20, 50}, {60, 20}, {100, 80}}, 200, 10), next = Drill({{24, 50}, {72, 20}}, 240, 10);
  QORDocument* const part = QORILinkableObject_var(next[0])->GetDocument();
  view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(made[0])->GetDocument()), Sheet::Top());
  const QORIDrwDimDimension_var place = Create(DrwDimDistance, {{{0, 5}}, {{101.5, 82}, AnnPickAxis}}, {50, -10}),
                                diameter = Create(DrwDimDiameter, {{{101.5, 82}}}, {120, 90}),
                                other = Create(DrwDimDistance, {{{0, 5}}, {{21.5, 52}, AnnPickAxis}}, {10, -10});
  const QORIDrwLeader_var leader = WriteNote(view, {101.5, 82}, FindItem({101.5, 82}));
  const auto check = [&](const char* what, double toOther) {
    SCOPED_TRACE(what);
    QORUpdateContainer(sheet.GetContainer());
    for (const QORIDrwDimDimension_var& each : {place, diameter})
      EXPECT_TRUE(IsMarked(each)) << each->GetValue()->GetValue();
    // The leader was tied to the deleted hole as well. It has to stay where it pointed, and not
    // jump to the new one.
    EXPECT_LT(leader->GetPoint(1).DistanceTo({101.5, 82}), 1e-6);
    Expect(other, toOther);
  };
  QORDeleteFeature(made[2]);
  check("deleted", 20);
  QORMoveLinksToDocument(sheet.GetContainer(), part->GetDocId());
  check("next size", 24);
  // Drilled in a transaction, so that it can be undone and redone below. It is the third hole of
  // its part, as the deleted one was, but has a diameter of 8 and stands at (200, 150).
  QORUndoManager::Begin();
  QORPartBuilder::AddHole(QORPartBuilder::GetTool(part), {200, 150, 10}, {0, 0, -1}, 8, 10);
  QORUndoManager::Commit();
  check("drilled", 24);
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  check("undone", 24);
  EXPECT_EQ(QORUndoManager::Redo(), S_OK);
  check("drilled again", 24);
  // First the part is loaded anew, then the drawing. Each time the dimensions must still know that
  // their hole was deleted before this part was shown.
  for (QORDocument* const each : {part, QORILinkableObject_var(sheet.drawing)->GetDocument()}) {
    each->Close();
    each->Load();
    check("loaded", 24);
  }
}

// It has the number of the deleted one, whose place nobody knows any more.
TEST_F(PartDimension, TakesNoOtherHoleOfTheNextRevisionForADeletedOne) {
  const Places row = {{20, 50}, {60, 20}, {100, 80}};
  struct Revision {
    const char* what;
    Places holes;
    double length, thickness;
  };
  // In each revision, the third hole is at (145, 20) instead of (100, 80). Besides that, nothing
  // has changed, or the second hole has moved by 4, or the plate is thicker or longer. None of
  // this may make the third hole pass for the deleted one.
  for (const auto& [what, holes, length, thickness] :
       {Revision{"as large", {row[0], row[1], {145, 20}}, 200, 10},
        Revision{"another one has moved", {row[0], {64, 20}, {145, 20}}, 200, 10},
        Revision{"thicker", {row[0], row[1], {145, 20}}, 200, 12},
        Revision{"longer at its end", {row[0], row[1], {145, 20}}, 240, 10}}) {
    SCOPED_TRACE(what);
    const Made made = Drill(row, 200, 10), next = Drill(holes, length, thickness);
    view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(made[0])->GetDocument()), Sheet::Top());
    const QORIDrwDimDimension_var deleted = Create(DrwDimDistance, {{{0, 5}}, {{101.5, 82}, AnnPickAxis}}, {50, -10}),
                                  other = Create(DrwDimDistance, {{{0, 5}}, {{21.5, 52}, AnnPickAxis}}, {10, -10});
    QORDeleteFeature(made[2]);
    // The drawing has to learn of the deletion before the part is exchanged. Without this update,
    // it would go from a part it knows with three holes straight to the next one.
    QORUpdateContainer(sheet.GetContainer());
    QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(next[0])->GetDocument()->GetDocId());
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_TRUE(IsMarked(deleted)) << deleted->GetValue()->GetValue();
    Expect(other, 20);
  }
}

// A pocket in the next revision where it was drilled, or the other way round: what has its number there is another one.
TEST_F(PartDimension, TakesNoOtherHoleForOneThatWasMadeInAnotherWay) {
  constexpr double thickness = 10, size = 30;
  // Both ways leave the same round opening through the plate: a hole is drilled down from the
  // upper face, and a pad is taken away from the lower face up.
  const auto cut = [](const QORISpecObject_var& tool, bool isDrilled, const QORMathPoint2D& at, double diameter) {
    if (isDrilled)
      QORPartBuilder::AddHole(tool, {at.x, at.y, thickness}, {0, 0, -1}, diameter, thickness);
    else
      QORPartBuilder::AddPad(tool, {}, {5, at.x, at.y, diameter / 2}, thickness, 1);
  };
  // Twelve cases: drilled or cut at first, a lug as long as before or longer, and in the next one
  // no second opening, or one of 4 or of 25.
  for (const bool wasDrilled : {true, false})
    for (const double length : {120, 150})
      for (const double other : {0, 4, 25}) {
        SCOPED_TRACE(testing::Message() << wasDrilled << ", length " << length << ", other " << other);
        const auto make = [](double width) {
          QORDocument* const document = QORPartBuilder::CreatePart("Lug");
          QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {0, 0, 1, width, 0, 1, width, 80, 1, 0, 80},
                                 thickness);
          return document;
        };
        QORDocument *const lug = make(120), *const next = make(length);
        cut(QORPartBuilder::GetTool(lug), wasDrilled, {40, 50}, size);
        // Made before the eye and in the way in which the first eye was made, so this one has its
        // number and its kind, but not its place. Without it, that number belongs to the eye that
        // was made in the other way.
        if (other > 0) cut(QORPartBuilder::GetTool(next), wasDrilled, {90, 50}, other);
        cut(QORPartBuilder::GetTool(next), !wasDrilled, {40, 50}, size);
        view = sheet.Show(QORPartBuilder::GetRoot(lug), Sheet::Top());
        const QORIDrwDimDimension_var eye = Create(DrwDimDiameter, {{{49, 62}}}, {60, 90});
        Expect(eye, size);
        QORMoveLinksToDocument(sheet.GetContainer(), next->GetDocId());
        QORUpdateContainer(sheet.GetContainer());
        // The opening in the same place and of the same size may be taken for the eye, or nothing
        // may. What must not come out is the 4 or 25 of the other one.
        EXPECT_TRUE(IsMarked(eye) || eye->GetValue()->GetValue() == size) << eye->GetValue()->GetValue();
      }
}

// The new one even has the number of the one that was missed. Who drills that one, too, has its dimension again.
TEST_F(PartDimension, TakesNoHoleThatWasDrilledSinceForOneThatItsPartLacked) {
  const Places row = {{20, 50}, {60, 20}, {100, 80}};
  const auto getDocument = [](const Made& made) { return QORILinkableObject_var(made[0])->GetDocument(); };
  const Made made = Drill(row, 200, 10), without = Drill({row[0], row[1]}, 200, 10);
  view = sheet.Show(QORPartBuilder::GetRoot(getDocument(made)), Sheet::Top());
  const QORIDrwDimDimension_var missed = Create(DrwDimDistance, {{{0, 5}}, {{101.5, 82}, AnnPickAxis}}, {50, -10}),
                                other = Create(DrwDimDistance, {{{0, 5}}, {{61.5, 22}, AnnPickAxis}}, {30, -10});
  // Also checks at each call that the second hole, which both parts have, still reads 60. So a
  // mark can't come from links that are lost altogether.
  const auto isMissed = [&] {
    QORUpdateContainer(sheet.GetContainer());
    Expect(other, 60);
    return IsMarked(missed);
  };
  QORMoveLinksToDocument(sheet.GetContainer(), getDocument(without)->GetDocId());
  EXPECT_TRUE(isMissed());

  const auto drill = [&](const QORMathPoint2D& at) {
    QORPartBuilder::AddHole(QORPartBuilder::GetTool(getDocument(without)), {at.x, at.y, 10}, {0, 0, -1}, 5, 10);
  };
  // As wide as the missed one, and third in its part as that was, but far from its place.
  drill({150, 120});
  EXPECT_TRUE(isMissed()) << missed->GetValue()->GetValue();
  // After loading, the drawing meets a part with three holes. It must still know that the third
  // one wasn't there when the part was first shown.
  QORDocument* const drawing = QORILinkableObject_var(sheet.sheet)->GetDocument();
  drawing->Close();
  drawing->Load();
  EXPECT_TRUE(isMissed()) << missed->GetValue()->GetValue();
  // This is the fourth hole of the part, so its number is new, but place and diameter are those of
  // the missed one. It has to be found by these.
  drill(row[2]);
  EXPECT_FALSE(isMissed());
  Expect(missed, 100);
}

// The boss has got the number of the pocket, but the mirror image has nothing that its part has lost.
TEST_F(PartDimension, TakesNoBossOfTheLeftHandPartForADeletedPocket) {
  // A negative right draws the plate to the other side of 0, which makes the left-hand part.
  const auto begin = [](double right) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, right, 0, 1, right, 140, 1, 0, 140}, 10);
    return tool;
  };
  const auto drill = [](const QORISpecObject_var& tool, double x) {
    QORPartBuilder::AddHole(tool, {x, 50, 10}, {0, 0, -1}, 6, 10);
  };
  // The sign of height decides between adding and cutting: 5 makes a boss, and -4 a pocket, as
  // height < 0 becomes the flag for removal.
  const auto add = [](const QORISpecObject_var& tool, double from, double to, double height) {
    return QORPartBuilder::AddPad(tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}},
                                  {from, 60, 1, to, 60, 1, to, 80, 1, from, 80}, height, height < 0);
  };
  const QORISpecObject_var right = begin(200), left = begin(-200);
  add(right, 95, 115, 5);
  drill(right, 180);
  const QORISpecObject_var pocket = add(right, 55, 75, -4);
  drill(right, 20);
  drill(left, -20);
  drill(left, -180);
  // Counted with the plate, this is the fourth feature of its part, after two holes. In the
  // right-hand part, the fourth was the pocket, after a boss and one hole.
  add(left, -95, -115, 5);

  const auto getDocument = [](const QORISpecObject_var& tool) { return QORILinkableObject_var(tool)->GetDocument(); };
  view = sheet.Show(QORPartBuilder::GetRoot(getDocument(right)), Sheet::Top());
  const QORIDrwDimDimension_var deleted = Create(DrwDimDistance, {{{0, 5}}, {{55, 70}}}, {30, -10}),
                                other = Create(DrwDimDistance, {{{0, 5}}, {{95, 70}}}, {50, -20});
  // Needed before and after the exchange with the same result. The boss lies at -95 in the
  // left-hand part, which is still 95 from the edge at 0.
  const auto check = [&] {
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_TRUE(IsMarked(deleted)) << deleted->GetValue()->GetValue();
    Expect(other, 95);
  };
  QORDeleteFeature(pocket);
  check();
  QORMoveLinksToDocument(sheet.GetContainer(), getDocument(left)->GetDocId());
  check();
}

// They may have been made from the other end on, or for the left-hand part.
TEST_F(PartDimension, TakesNoHoleOfALongerRailForThatAtItsOtherEnd) {
  const auto drill = [](double length, const std::vector<double>& places) {
    QORDocument* const document = QORPartBuilder::CreatePart("Rail");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 20, 1, 0, 20}, 5);
    for (const double x : places) QORPartBuilder::AddHole(tool, {x, 10, 5}, {0, 0, -1}, 3, 5);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(drill(100, {20, 30, 60})), Sheet::Top());
  const QORIDrwDimDimension_var toFirst = Create(DrwDimDistance, {{{0, 5}}, {{20.9, 11.2}, AnnPickAxis}}, {10, -10});
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), drill(120, {25, 35, 70})->GetDocId()), S_OK);
  Expect(toFirst, 25);
  // From the left, these holes are at 40, 50 and 90, and the first two are 10 apart as before. But
  // they were drilled the other way round, so that the first one drilled is at 90. Either end may
  // be meant, so neither 40 nor 90 may be shown.
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), drill(150, {90, 50, 40})->GetDocId()), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(toFirst)) << toFirst->GetValue()->GetValue();
}

// The same with two holes, which say as little of the ends as of themselves.
TEST_F(PartDimension, KeepsTheEndsOfAShelfThatWasDrilledFromItsOtherEnd) {
  const auto make = [](double length, const std::vector<double>& places) {
    QORDocument* const document = QORPartBuilder::CreatePart("Shelf");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 300, 1, 0, 300}, 18);
    for (const double x : places) QORPartBuilder::AddHole(tool, {x, 140, 18}, {0, 0, -1}, 10, 18);
    return document;
  };
  QORDocument* const shelf = make(950, {55, 888});
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Stand"));
  // The plate keeps its place 200 to the left of the shelf, so both ends of the shelf can be
  // measured from something that isn't exchanged.
  QORProductBuilder::AddInstance(root, plate.document, {{}, {-200, 0, 0}});
  const QORIProduct_var instance = QORProductBuilder::AddInstance(root, shelf);
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwDimDimension_var toNearEnd = Create(DrwDimDistance, {{{-200, 20}}, {{0, 20}}}, {-50, -10}),
                                toFarEnd = Create(DrwDimDistance, {{{-200, 20}}, {{950, 20}}}, {400, -50}),
                                toHole = Create(DrwDimDistance, {{{0, 20}}, {{60, 140}, AnnPickAxis}}, {30, -10});
  // The left hole is at 55 in the first shelf, and at 45 and 40 in the others. The right one is
  // 62, 52 and 47 from the right end. The shelf of 700 begins with its right hole at 648, so going
  // by number would swap the holes, or the ends with them.
  const struct {
    QORDocument* shown;
    double length, hole;
  } cases[] = {{make(700, {648, 45}), 700, 45}, {shelf, 950, 55}, {make(600, {40, 553}), 600, 40}};
  for (const auto& [shown, length, hole] : cases) {
    SCOPED_TRACE(length);
    const QORIProduct_var part = QORPartBuilder::GetRoot(shown);
    QORFields(instance).SetObject("Reference", part);
    Expect(toNearEnd, 200);
    Expect(toFarEnd, 200 + length);
    Expect(toHole, hole);
  }
}

// Everything stands elsewhere in it, has the size that another one had, and was made in another order.
TEST_F(PartDimension, KnowsTheFeaturesOfTheNextSizeByTheirArrangement) {
  // With 2 more for each, the hole of 6 gets the 8 of the second one, and that the 10 of the
  // third. So equal sizes lead to the wrong hole.
  const std::vector<Detail> details = {{Detail::Hole, {20, 20}, 6},    {Detail::Hole, {110, 20}, 8},
                                       {Detail::Hole, {80, 80}, 10},   {Detail::Boss, {50, 50}, 12},
                                       {Detail::Pocket, {170, 50}, 8}, {Detail::Pocket, {20, 110}, 12}};
  const auto make = [&](const std::vector<int>& order, double scale, double more) {
    QORDocument* const document = QORPartBuilder::CreatePart("Plate");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const double length = 200 * scale;
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 140, 1, 0, 140}, 10);
    for (const int i : order) {
      const auto& [kind, at, size] = details[i];
      // The plate gets longer and not wider, so x alone is scaled: (110, 20) goes to (132, 20)
      // with 1.2.
      Detail{kind, {scale * at.x, at.y}, size + more}.AddTo(tool, 10);
    }
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make({0, 1, 2, 3, 4, 5}, 1, 0)), Sheet::Top());
  std::vector<std::pair<QORIDrwDimDimension_var, double>> sizes;
  for (const Detail& each : details) {
    const QORMathPoint2D pick = each.GetPick(), beside = each.at + QORMathVector2D(10, 10);
    sizes.emplace_back(each.kind == Detail::Pocket
                           ? Create(DrwDimDistance, {{pick}, {pick - QORMathVector2D(each.size, 0)}}, beside)
                           : Create(DrwDimDiameter, {{pick}}, beside),
                       each.size);
  }
  // The same order, a mixed one, and one without the second hole. Nothing is asked of the
  // dimension of that hole in the last part.
  for (const std::vector<int>& order : {std::vector{0, 1, 2, 3, 4, 5}, {4, 2, 0, 5, 3, 1}, {0, 2, 3, 4, 5}}) {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(order, 1.2, 2)->GetDocId()), S_OK);
    for (const int i : order) Expect(sizes[i].first, sizes[i].second + 2);
  }
}

// A dial plate was drawn askew. Its next revision is the other hand, or has other radii, with the same angles.
TEST_F(PartDimension, KeepsTheHourLinesOfADialThatLiesAskew) {
  constexpr double askew = 25, toDegrees = QORRadianToDegree;
  // Counts angles as on a clock: 0 points along y, 90 along x, and negative ones lie to the left.
  const auto at = [](double degrees, double radius) {
    return QORMathPoint2D(radius * std::sin(degrees / toDegrees), radius * std::cos(degrees / toDegrees));
  };
  const auto draw = [&](int hand, double inner, double outer) {
    QORDocument* const document = QORPartBuilder::CreatePart("Dial");
    // Both axes are turned to the left by askew, x to 65 and y to -25 on that clock. What is drawn
    // at some angle on the plane is therefore seen at this angle less askew, as in the picks
    // below.
    const QORMathPoint2D x = at(90 - askew, 1), y = at(-askew, 1);
    const QORMathPlane plane({}, {x.x, x.y, 0}, {y.x, y.y, 0});
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, plane, {-100, -100, 1, 100, -100, 1, 100, 100, 1, -100, 100}, 8);
    for (const auto& [from, to] : {std::pair{-67.37, -48.07}, {-32.73, -20.36}, {-9.77, 0.0}, {9.77, 20.36}}) {
      std::vector<QORMathPoint2D> corners = {at(from, inner), at(from, outer), at(to, outer), at(to, inner)};
      // A hand of -1 mirrors the slots at the noon line of the plane. The square plate is
      // symmetrical to it and stays as it is.
      for (QORMathPoint2D& corner : corners) corner.x *= hand;
      QORPartBuilder::AddPad(tool, plane, ToProfile(JoinCorners(corners)), 8, 1);
    }
    return document;
  };
  const struct {
    int hand;
    double inner, outer;
  } rows[] = {{-1, 20, 90}, {1, 30, 80}};
  for (const auto& [hand, inner, outer] : rows) {
    SCOPED_TRACE(hand);
    view = sheet.Show(QORPartBuilder::GetRoot(draw(1, 20, 90)), Sheet::Top());
    // noon is the end of the third slot, at 0, and first the beginning of the first one. A radius
    // of 50 lies on both lines, which run from 20 to 90 in the dial that is shown here.
    const Pick noon{at(-askew, 50)}, first{at(-67.37 - askew, 50)};
    const auto angle = Create(DrwDimAngle, {noon, first}, at(-30 - askew, 70)),
               length = Create(DrwDimLength, {first}, at(-80 - askew, 50));
    QORMoveLinksToDocument(sheet.GetContainer(), draw(hand, inner, outer)->GetDocId());
    // Angles are in radians. This one is the same in both revisions, while the line is 90 - 20 =
    // 70 long in the other hand, and 80 - 30 = 50 with the other radii.
    Expect(angle, 67.37 / toDegrees);
    Expect(length, outer - inner);
  }
}

// A plate on a round neck, which is drawn first or last. The slots stand where they stood, whatever the ends of these
// do.
TEST_F(PartDimension, KeepsTheSlotsOfAPlateWhoseNextRevisionBeginsWithAnotherBody) {
  // The gaps shrink from 35 to 26, and no two are alike, so the row itself tells which slot is
  // which.
  const std::vector<double> places{36, 71, 103, 134, 163, 190, 216};
  const auto make = [&](bool beginsWithNeck, std::size_t count) {
    QORDocument* const document = QORPartBuilder::CreatePart("Neck");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const auto addNeck = [&] {
      QORPartBuilder::AddShaft(tool, {{}, {0, -1, 0}, {1, 0, 0}}, {0, 0, 1, 20, 0, 1, 20, 150, 1, 0, 150}, QORPI);
    };
    // The neck and the plate change places in the order of making. The slots come after both, so
    // they can cut the plate, and their numbers are no help against a body that is taken for the
    // other one.
    if (beginsWithNeck) addNeck();
    QORPartBuilder::AddPad(tool, {}, {-50, -60, 1, 300, -60, 1, 300, 60, 1, -50, 60}, 6);
    if (!beginsWithNeck) addNeck();
    // The slots begin at 3 and are 5 high, so they come out of the plate at its upper face, at 6.
    // Each is 1 wide, which puts its second edge close to the one that is measured.
    for (std::size_t i = 0; i < count; ++i)
      QORPartBuilder::AddPad(tool, {{0, 0, 3}, {1, 0, 0}, {0, 1, 0}},
                             {places[i], -25, 1, places[i] + 1, -25, 1, places[i] + 1, 25, 1, places[i], 25}, 5, 1);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(true, places.size())), Sheet::Top());
  std::vector<QORIDrwDimDimension_var> fromEnd;
  for (const double place : places) fromEnd.push_back(Create(DrwDimDistance, {{{-50, 30}}, {{place, 10}}}, {0, 80}));
  // The next revision lacks the last slot, at 216. That one's dimension has to be marked and not
  // go to a neighbour, while the others keep their distance from the end at -50, such as 36 + 50 =
  // 86.
  const std::size_t fewer = places.size() - 1;
  ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(false, fewer)->GetDocId()), S_OK);
  for (std::size_t i = 0; i < fewer; ++i) Expect(fromEnd[i], places[i] + 50);
  EXPECT_TRUE(IsMarked(fromEnd[fewer]));
}

// The car of a lift was a block with a room cut out of it. The next size is wider, and was built of single plates.
TEST_F(PartDimension, TakesNoPlateOfAWiderBoxForTheWholeOfIt) {
  constexpr double width = 1100, wider = 1200, depth = 1400, height = 2420, wall = 30, floor = 120;
  constexpr double ceiling = height - wall;
  struct Plate {
    double x, y, z, dx, dy, dz;
  };
  // Builds a part from boxes. removeSecond applies to the second one alone: 1 cuts the room out of
  // the block, and 0 lets the second plate of the other car add material like the rest.
  const auto build = [](const std::vector<Plate>& plates, int removeSecond) {
    QORDocument* const document = QORPartBuilder::CreatePart("Car");
    for (int i = 0; const auto& [x, y, z, dx, dy, dz] : plates)
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {{0, 0, z}, {1, 0, 0}, {0, 1, 0}},
                             {x, y, 1, x + dx, y, 1, x + dx, y + dy, 1, x, y + dy}, dz, i++ == 1 ? removeSecond : 0);
    return document;
  };
  const Plate below{0, 0, 0, wider, depth, floor}, above{0, 0, ceiling, wider, depth, wall},
      left{0, 0, floor, wall, depth, ceiling - floor}, right{wider - wall, 0, floor, wall, depth, ceiling - floor},
      back{0, depth - wall, floor, wider, wall, ceiling - floor};
  // The first feature of the block is the whole of it, but that of the next car is its floor or
  // its ceiling. Taken by its number, the height would read 120 or 30.
  for (const std::vector<Plate>& order :
       {std::vector{below, left, right, back, above}, {above, left, right, back, below}}) {
    // The room begins at -1, so that it is surely open at the front, and ends at 1370, which
    // leaves the 30 of the back wall. Upwards it reaches from 120 to 2390.
    QORDocument* const block = build(
        {{0, 0, 0, width, depth, height}, {wall, -1, floor, width - 2 * wall, depth - wall + 1, ceiling - floor}}, 1);
    view = sheet.Show(QORPartBuilder::GetRoot(block), Sheet::Front());
    const QORIDrwDimDimension_var tall = Create(DrwDimDistance, {{{500, 0}}, {{500, height}}}, {-200, 1000});
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), build(order, 0)->GetDocId()), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    const double found = tall->GetValue()->GetValue();
    // The lowest and the highest face are 2420 apart in the new car, too, but belong to different
    // plates there. So this value is right, and a mark is accepted as well.
    EXPECT_TRUE(IsMarked(tall) || std::abs(found - height) < 1e-6) << found;
  }
}

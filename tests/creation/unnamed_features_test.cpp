// Revisions of a part whose features nobody has named, exchanged there and back. Each was made in another order, with
// other sizes, without some of the features and with new ones.
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <random>

#include "host/features/feature.h"
#include "host/features/link_services.h"
#include "host/features/revisions.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

struct Detail {
  enum Kind { Hole, Boss, Pocket } kind;
  QORMathPoint2D at;
  double size;  // the diameter, or the width

  // A point on its outline that no centre line runs through.
  QORMathPoint2D GetPick() const {
    const double half = size / 2;
    return kind == Pocket ? at + QORMathVector2D(half, 1) : at + QORMathVector2D(0.6 * half, 0.8 * half);
  }
  void AddTo(const QORISpecObject_var& tool, double thickness) const {
    const QORMathPlane top({0, 0, thickness}, {1, 0, 0}, {0, 1, 0});
    const double half = size / 2, left = at.x - half, right = at.x + half, low = at.y - half, high = at.y + half;
    if (kind == Hole) QORPartBuilder::AddHole(tool, {at.x, at.y, thickness}, {0, 0, -1}, size, thickness);
    if (kind == Boss) QORPartBuilder::AddPad(tool, top, {5, at.x, at.y, half}, 5);
    if (kind == Pocket)
      QORPartBuilder::AddPad(tool, top, {left, low, 1, right, low, 1, right, high, 1, left, high}, -4, 1);
  }
};
using Details = std::map<int, Detail>;  // by what they are, in every revision

class UnnamedFeatures : public PartDimension, public testing::WithParamInterface<int> {
 protected:
  struct Revision {
    QORDocument* document;
    Details details;
  };
  struct Measured {
    int detail;
    double (*read)(const Detail&);
    QORIDrwDimDimension_var dimension;
  };

  int Choose(int count) { return static_cast<int>(random_() % count); }
  double ChooseSize() { return 6 + 2 * Choose(4); }

  void Invent(Details& details) {
    const int place = places_[next_];
    details[next_++] = {static_cast<Detail::Kind>(std::max(0, Choose(6) - 3)),
                        {20.0 + 30 * (place % 6), 20.0 + 30 * (place / 6)},
                        ChooseSize()};
  }
  // The numbers of its features tell nothing: others were there, and are gone.
  void Make(const Details& details) {
    QORDocument* const document = QORPartBuilder::CreatePart("Plate");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    for (std::size_t i = 0; i < revisions_.size(); ++i)
      QORDeleteFeature(QORPartBuilder::AddHole(tool, {}, {0, 0, 1}, 1, 1));
    const double length = 200 + 10 * Choose(3), thickness = 10 + 2 * Choose(3);
    QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, length, 0, 1, length, 140, 1, 0, 140}, thickness);
    std::vector<int> order;
    for (const auto& [number, detail] : details) order.push_back(number);
    std::ranges::shuffle(order, random_);
    for (const int each : order) details.at(each).AddTo(tool, thickness);
    revisions_.push_back({document, details});
  }
  void MakeNext(const Details& former) {
    Details details = former;
    std::erase_if(details, [&](const auto&) { return Choose(8) == 0; });
    for (auto& [number, detail] : details)
      if (Choose(3) == 0) detail.size = ChooseSize();
    if (Choose(2) && next_ < std::ssize(places_)) Invent(details);
    Make(details);
  }

  void Measure(int number, const Detail& detail) {
    const QORMathPoint2D pick = detail.GetPick(), beside = detail.at + QORMathVector2D(10, 10);
    const auto readSize = [](const Detail& each) { return each.size; };
    const auto add = [&](double (*read)(const Detail&), const QORIDrwDimDimension_var& made) {
      ASSERT_TRUE(made);
      measured_.push_back({number, read, made});
    };
    if (detail.kind == Detail::Pocket)
      return add(readSize, Create(DrwDimDistance, {{pick}, {pick - QORMathVector2D(detail.size, 0)}}, beside));
    add(readSize, Create(DrwDimDiameter, {{pick}}, beside));
    add([](const Detail& each) { return each.at.x; },
        Create(DrwDimDistance, {{{0, 5}}, {pick, AnnPickAxis}}, {10, -10}));
  }
  void Check(const Revision& shown) {
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [number, read, dimension] : measured_) {
      const auto detail = shown.details.find(number);
      const bool isMarked = IsMarked(dimension);
      EXPECT_EQ(isMarked, detail == shown.details.end()) << "detail " << number;
      if (isMarked || detail == shown.details.end()) continue;
      EXPECT_NEAR(dimension->GetValue()->GetValue(), read(detail->second), 1e-6) << "detail " << number;
    }
  }

  std::mt19937 random_{static_cast<unsigned>(GetParam())};
  std::vector<int> places_ = std::vector<int>(24);
  int next_ = 0;
  std::vector<Revision> revisions_;
  std::vector<Measured> measured_;
};

}  // namespace

TEST_P(UnnamedFeatures, AreKnownInEachRevision) {
  std::iota(places_.begin(), places_.end(), 0);
  std::ranges::shuffle(places_, random_);
  Details details;
  for (int count = 5 + Choose(8); count > 0; --count) Invent(details);
  Make(details);

  QORDeleteFeature(view);  // it shows another part
  const bool isInAssembly = Choose(2);
  const QORIProduct_var alone = QORPartBuilder::GetRoot(revisions_[0].document),
                        root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        instance = QORProductBuilder::AddInstance(root, revisions_[0].document);
  view = sheet.Show(isInAssembly ? root : alone, Sheet::Top());
  for (const auto& [number, detail] : details) Measure(number, detail);

  std::size_t shown = 0;
  for (int step = 0; step < 8; ++step) {
    SCOPED_TRACE(testing::Message() << "step " << step << (isInAssembly ? " in an assembly" : " alone"));
    const Revision former = revisions_[shown];
    const bool isNew = Choose(3) > 0;
    if (isNew) MakeNext(former.details);
    shown = isNew ? revisions_.size() - 1 : Choose(static_cast<int>(revisions_.size()));
    const Revision& now = revisions_[shown];
    if (Choose(2)) former.document->Close();
    now.document->Load();
    const QORIProduct_var part = QORPartBuilder::GetRoot(now.document);
    if (isInAssembly)
      QORFields(instance).SetObject("Reference", part);
    else
      QORMoveLinksToDocument(sheet.GetContainer(), now.document->GetDocId());
    Check(now);
    QORDocument* const loaded = Choose(2) ? now.document : QORILinkableObject_var(sheet.GetContainer())->GetDocument();
    loaded->Close();
    loaded->Load();
    Check(now);
  }
}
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
    if (hasStop) drill(100, 5, thickness, thickness);
    for (const double x : {20, 180}) drill(x, 10, thickness, thickness);
    drill(60, 25, thickness, seatDepth);
    drill(60, 16, thickness - seatDepth, thickness - seatDepth);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(30, true)), Sheet::Top());
  const Pick side{{0, 10}};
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
    const double length = 200 + shift;
    QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, length, 0, 1, length, 100, 1, 0, 100}, thickness);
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
    EXPECT_TRUE(IsMarked(dimension) || std::abs(found - value) < 1e-6) << found << " for " << value;
  }
}

// Both lie around one middle, so that each of them may seem to stand where the other one did.
TEST_F(PartDimension, KnowsAWindowFromItsRebateInALongerWall) {
  const auto make = [](double length) {
    QORDocument* const document = QORPartBuilder::CreatePart("Wall");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 100, 1, 0, 100}, 10);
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
  const Panel sizes[][2] = {
      {{150, 60, {{10, 40}, {46, 86}, {92, 138}}}, {200, 60, {{10, 46}, {52, 98}, {104, 164}}}},
      {{600, 500, {{40, 240}, {310, 560}}}, {800, 600, {{40, 290}, {360, 760}}}},
  };
  for (const auto& [size, next] : sizes) {
    view = sheet.Show(QORPartBuilder::GetRoot(make(size)), Sheet::Top());
    std::vector<QORIDrwDimDimension_var> ends;
    for (const auto& [left, right] : size.openings)
      ends.push_back(Create(DrwDimDistance, {{{0, 5}}, {{right, 30}}}, {right / 2, -10}));
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(next)->GetDocId()), S_OK);
    for (std::size_t i = 0; i < ends.size(); ++i) Expect(ends[i], next.openings[i].second);
  }
}

// Its next size is as high as it was long, and has no window, so that it seems to lie on its side there.
TEST_F(PartDimension, KeepsTheLegsOfABracketInItsNextSize) {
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
  enum { Window, OtherWindow, Vent, Flap, None = -1 };
  const auto make = [&](double length, double shift, int leftOut) {
    QORDocument* const document = QORPartBuilder::CreatePart("Wall");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 100, 1, 0, 100}, 10);
    for (int i = 0; i < std::ssize(openings); ++i) {
      const auto& [x, y, width, height] = openings[i];
      const double left = i < Vent ? x + shift : x, right = left + width, high = y + height;
      if (i != leftOut) QORPartBuilder::AddPad(tool, {}, {left, y, 1, right, y, 1, right, high, 1, left, high}, 10, 1);
    }
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(200, 0, None)), Sheet::Top());
  std::vector<QORIDrwDimDimension_var> widths;
  for (const auto& [x, y, width, height] : openings)
    widths.push_back(Create(DrwDimDistance, {{{x, y + 5}}, {{x + width, y + 5}}}, {x + 2, y + 7}));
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
    const auto add = [&](double height, const QORRawColldouble& profile, double size, int remove = 0) {
      QORPartBuilder::AddPad(tool, {{0, 0, height}, QORMathVector(side, 0, 0), {0, 1, 0}}, profile, side * size,
                             remove);
    };
    add(0, {0, 0, 1, 100, 0, 1, 100, 40, 1, 0, 60}, 12);
    add(12, {5, 30, 30, 15}, 6);
    add(1, {5, 30, 30, 16}, -20, 1);
    add(17, {5, 30, 30, 16}, 20, 1);
    if (isDrilled) QORPartBuilder::AddHole(tool, {side * 70.0, 20, 12}, {0, 0, -1}, 8, 12);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(1, true)), Sheet::Top());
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
  const auto make = [](double start, double pitch, const std::array<int, 4>& order) {
    QORDocument* const document = QORPartBuilder::CreatePart("Gable");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 180, 0, 1, 180, 40, 1, 90, 110, 1, 0, 40}, 18);
    for (const int i : order) QORPartBuilder::AddHole(tool, {start + i * pitch, middle, 0}, {0, 0, 1}, 2 * radius, 18);
    return QORPartBuilder::GetRoot(document);
  };
  const QORIProduct_var first = make(45, 30, {0, 1, 2, 3}),
                        house = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("House")),
                        gable = QORProductBuilder::AddInstance(house, QORILinkableObject_var(first)->GetDocument());
  view = sheet.Show(house, Sheet::Top());
  std::vector<QORIDrwDimDimension_var> vents;
  for (const double x : {45, 75, 105, 135})
    vents.push_back(Create(DrwDimDistance, {{{0, 10}}, {{x, middle + radius}, AnnPickAxis}}, {10, -20}));
  for (const auto& [start, pitch] : {std::pair(45, 18.5), {30, 26}, {20, 36}})
    for (const std::array<int, 4>& order : {std::array{0, 1, 3, 2}, {0, 2, 3, 1}, {1, 0, 2, 3}, {2, 0, 3, 1}}) {
      SCOPED_TRACE(testing::Message() << start << " and on by " << pitch << ", begun with " << order[0] << order[1]);
      const QORIProduct_var next = make(start, pitch, order);
      QORFields(gable).SetObject("Reference", next);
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
    const auto axis = [](double x) { return Pick{{x + 0.9, 11.2}, AnnPickAxis}; };
    return Create(DrwDimDistance, {axis(from), axis(to)}, {from, 30});
  };
  const QORIDrwDimDimension_var pitch = measure(10, 20), next = measure(20, 30), all = measure(10, 50);
  struct Case {
    const char* what;
    std::vector<double> places;
    std::optional<double> pitch, all;  // none: marked
  };
  const Case cases[] = {{"half of the pitch", {10, 15, 20, 25, 30}, 5, 20},
                        {"half of it, from the other end", {30, 25, 20, 15, 10}, 5, 20},
                        {"twice the pitch", {10, 30, 50, 70, 90}, 20, 80},
                        {"half of it, as long", {10, 15, 20, 25, 30, 35, 40, 45, 50}, {}, 40},
                        {"others put in between", {10, 20, 30, 40, 50, 15, 25, 35, 45}, 10, 40},
                        {"one more between them", {10, 15, 20, 30, 40, 50}, 10, 40}};
  for (const auto& [what, places, expectedPitch, length] : cases) {
    SCOPED_TRACE(what);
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

namespace {

using Made = std::vector<QORISpecObject_var>;
using Places = std::vector<QORMathPoint2D>;

Made Drill(const Places& places, double length, double thickness) {
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
  QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 200, 1, 0, 200}, thickness);
  Made holes;
  for (const auto& [x, y] : places)
    holes.push_back(QORPartBuilder::AddHole(tool, {x, y, thickness}, {0, 0, -1}, 5, thickness));
  return holes;
}
const QORFeature* FindCounterpart(const QORISpecObject_var& feature, const Made& next) {
  return QORRevisions::FindCounterpart(*QORFeature::Of(feature), *QORILinkableObject_var(next[0])->GetDocument());
}

}  // namespace

// Some of them stand where others stood before.
TEST(UnnamedRows, AreInTheirOrderWhenTheyGetAnotherPitchOrMoveByTheirOwn) {
  constexpr auto wind = [](double pitch) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Spring"));
    Made coils;
    for (int i = 0; i < 5; ++i)
      coils.push_back(QORPartBuilder::AddShaft(tool, {{0, 0, i * pitch}, {1, 0, 0}, {0, 0, 1}}, {5, 20, 0, 1}, QOR2PI));
    return coils;
  };
  constexpr auto layGrid = [](double pitch) {
    Places places;
    for (int i = 0; i < 9; ++i) places.emplace_back(10 + i / 3 * 20.0, 10 + i % 3 * pitch);
    return places;
  };
  const auto layRow = [](double pitch, Places places, double start = 40, int count = 6) {
    for (int i = 0; i < count; ++i) places.emplace_back(start + i * pitch, 50);
    return places;
  };
  constexpr auto drillWall = [](double start, double pitch, double thickness) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Wall"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 200, 0, 1, 200, thickness, 1, 0, thickness}, 100);
    Made holes;
    for (int i = 0; i < 6; ++i)
      holes.push_back(QORPartBuilder::AddHole(tool, {start + i * pitch, thickness, 50}, {0, -1, 0}, 5, thickness));
    return holes;
  };
  const Places corners = {{15, 15}, {185, 15}, {185, 185}, {15, 185}};
  const struct {
    const char* what;
    Made made, next;
  } cases[] = {
      {"coils of a spring", wind(10), wind(5)},
      {"a grid, along one side", Drill(layGrid(60), 200, 10), Drill(layGrid(30), 200, 10)},
      {"a row between equal holes", Drill(layRow(20, corners), 200, 10), Drill(layRow(10, corners), 200, 10)},
      {"a row beside a grid", Drill(layRow(20, layGrid(60)), 200, 10), Drill(layRow(10, layGrid(60)), 200, 10)},
      {"a row of a thicker plate", Drill(layRow(20, corners), 200, 10), Drill(layRow(10, corners), 200, 14)},
      {"a row that has moved on by one hole", Drill(layRow(20, corners), 200, 10),
       Drill(layRow(20, corners, 60), 200, 10)},
      {"a long row that has moved on by one hole", Drill(layRow(10, corners, 40, 12), 200, 10),
       Drill(layRow(10, corners, 50, 12), 200, 10)},
      {"a row that has moved back by two", Drill(layRow(10, {}), 200, 10), Drill(layRow(10, {}, 20), 200, 14)},
      {"a row that has moved on in a thicker wall", drillWall(40, 20, 10), drillWall(60, 20, 14)},
      {"a row with another pitch in a thicker wall", drillWall(40, 20, 10), drillWall(40, 10, 14)},
      {"holes of a longer plate", Drill({{100, 15}, {160, 37}, {60, 37}, {120, 15}, {80, 15}}, 200, 10),
       Drill({{120, 15}, {192, 37}, {72, 37}, {144, 15}, {96, 15}}, 240, 10)}};
  for (const auto& [what, made, next] : cases)
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << what << ' ' << i;
}

// Such as the pilot holes of a die, whose first ones stay, or screws around the middle of a plate.
TEST(UnnamedRows, KeepWhatHasStayedAtAnotherPitchInWhateverOrderTheyWereMade) {
  struct Grid {
    int columns, rows;
    double left, pitch;
  };
  const auto lay = [](const Grid& grid) {
    Places places;
    for (int i = 0; i < grid.columns * grid.rows; ++i)
      places.emplace_back(grid.left + i % grid.columns * grid.pitch, 20 + i / grid.columns * 44.0);
    return places;
  };
  const std::pair<Grid, Grid> cases[] = {{{8, 2, 40, 38}, {8, 2, 40, 40}}, {{3, 1, 160, 40}, {3, 1, 140, 60}}};
  for (const auto& [grid, nextGrid] : cases) {
    const Made made = Drill(lay(grid), 400, 10);
    Places places = lay(nextGrid);
    for (std::size_t begun = 0; begun < made.size(); ++begun) {
      const Made next = Drill(places, 400, 10);
      for (std::size_t i = 0; i < made.size(); ++i)
        EXPECT_EQ(FindCounterpart(made[(i + begun) % made.size()], next), QORFeature::Of(next[i]))
            << i << " of " << made.size() << ", begun with " << begun;
      std::ranges::rotate(places, places.begin() + 1);
    }
  }
}

// Such as the screws along both flanges of a casing, which gets one more on each, or those in the corners of a cover.
TEST(UnnamedRows, KeepTheEndsOfEachRowThatStayWhenAllGetMoreOrFewer) {
  const auto lay = [](int columns, int rows) {
    Places places;
    for (int i = 0; i < columns * rows; ++i)
      places.emplace_back(22 + i % columns * 160.0 / (columns - 1), 20 + i / columns * 90.0);
    return places;
  };
  for (const int rows : {1, 2, 3})
    for (const auto& [columns, columnsThere] : {std::pair(5, 6), {6, 5}, {6, 8}, {3, 4}, {2, 3}}) {
      const Made made = Drill(lay(columns, rows), 300, 10), next = Drill(lay(columnsThere, rows), 300, 10);
      for (int row = 0; row < rows; ++row) {
        const int first = row * columns, firstThere = row * columnsThere;
        SCOPED_TRACE(testing::Message() << "row " << row << " of " << rows << ", " << columns << " to "
                                        << columnsThere);
        EXPECT_EQ(FindCounterpart(made[first], next), QORFeature::Of(next[firstThere]));
        EXPECT_EQ(FindCounterpart(made[first + columns - 1], next),
                  QORFeature::Of(next[firstThere + columnsThere - 1]));
        for (int i = 1; i + 1 < columns; ++i) EXPECT_EQ(FindCounterpart(made[first + i], next), nullptr) << i;
      }
    }
}

// Such as the slots for the frets of a neck. They get closer to each other, and those that end beside its edges longer.
TEST(UnnamedRows, AreInTheirOrderWhenTheyAreUnevenlySpacedInAnotherLength) {
  constexpr int count = 22;
  const auto saw = [](double scale, bool isThrough, int first, int step) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Fretboard"));
    const auto getPlace = [scale](int fret) { return scale * (1 - std::pow(2, -fret / 12.0)); };
    const double end = getPlace(count) + 12;
    QORPartBuilder::AddPad(tool, {}, {0, -21, 1, end, -28, 1, end, 28, 1, 0, 21}, 6);
    Made slots(count);
    for (int i = 0, next = first; i < count; ++i, next = (next + step) % count) {
      const double x = getPlace(next + 1), half = isThrough ? 30 : 19 + 7 * x / end;
      slots[next] = QORPartBuilder::AddPad(tool, {{0, 0, 4}, {1, 0, 0}, {0, 1, 0}},
                                           {x, -half, 1, x + 0.6, -half, 1, x + 0.6, half, 1, x, half}, 3, 1);
    }
    return slots;
  };
  for (const bool isThrough : {true, false})
    for (const double scale : {864.0, 635.0, 628.65})
      for (const auto& [first, step] : {std::pair(0, 1), {count - 1, count - 1}, {11, 5}}) {
        const Made made = saw(648, isThrough, 0, 1), next = saw(scale, isThrough, first, step);
        for (int i = 0; i < count; ++i)
          EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i]))
              << i << (isThrough ? "" : ", not up to the edges,") << " for " << scale << ", begun with " << first;
      }
}

// Such as the air holes of a glass pane. In a deeper case, some stand where others stood, or all where they stood, if
// the pane is drawn around its middle.
TEST(UnnamedRows, GoWithTheMiddleOrAnEndOfALongerPartInWhateverOrderTheyWereMade) {
  constexpr int count = 5;
  constexpr double pitch = 30, usual = 400;
  struct Habit {
    double origin;  // this share of the pane is on its left
    double before;  // and this share of what a longer one has more lies before the row
  };
  const auto drill = [](double length, const Habit& habit, const std::array<int, count>& order, bool isBoredFirst) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Pane"));
    const double left = -habit.origin * length, right = left + length,
                 middle = left + usual / 2 + habit.before * (length - usual);
    QORPartBuilder::AddPad(tool, {}, {left, 0, 1, right, 0, 1, right, 300, 1, left, 300}, 8);
    const auto bore = [&](double x, double y, double diameter) {
      return QORPartBuilder::AddHole(tool, {x, y, 8}, {0, 0, -1}, diameter, 8);
    };
    if (isBoredFirst) bore(left + 45, 240, 12);
    Made holes(count);
    for (const int i : order) holes[i] = bore(middle + (i - 2) * pitch, 35, 10);
    if (!isBoredFirst) bore(left + 45, 240, 12);
    return holes;
  };
  constexpr std::array order{0, 1, 2, 3, 4};
  for (const Habit& habit : {Habit{0, 0.5}, {0, 1}, {0.5, 0.5}, {0.5, 1}, {0.5, 0}, {1, 0.5}, {1, 0}}) {
    const Made made = drill(usual, habit, order, true);
    for (const double longer : {-2 * pitch, pitch, 2 * pitch, 4 * pitch})
      for (const auto& [next, isBoredFirst] :
           {std::pair(order, true), {order, false}, {{4, 3, 2, 1, 0}, true}, {{2, 0, 4, 1, 3}, true}}) {
        const Made holes = drill(usual + longer, habit, next, isBoredFirst);
        for (int i = 0; i < count; ++i)
          EXPECT_EQ(FindCounterpart(made[i], holes), QORFeature::Of(holes[i]))
              << i << " in a pane " << longer << " longer, drawn from " << habit.origin << ", with " << habit.before
              << " of it before the row, begun with " << next[0] << (isBoredFirst ? "" : ", before the bore");
      }
  }
}

// Somebody has drawn the plate again, and begun to drill it at another corner.
TEST(UnnamedRows, AreKnownByTheirPlacesWhenTheyWereMadeInAnotherOrder) {
  constexpr int count = 5;
  const auto getPlace = [](int row, int column) { return QORMathPoint2D(20 + 10 * column, 20 + 10 * row); };
  Places byRows, byColumns;
  for (int i = 0; i < count; ++i)
    for (int j = 0; j < count; ++j) {
      byRows.push_back(getPlace(i, j));
      byColumns.push_back(getPlace(count - 1 - j, i));
    }
  const Made made = Drill(byRows, 100, 10), next = Drill(byColumns, 100, 10);
  for (std::size_t i = 0; i < made.size(); ++i) {
    const auto place = std::ranges::find(byColumns, byRows[i]);
    EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[place - byColumns.begin()])) << i;
  }
}

// Their middles are nearer to each other then.
TEST(UnnamedRows, OfSlotsThatBecomeDeeperAreKnownWhateverTheirOrder) {
  constexpr int count = 6;
  const auto cut = [](double inner, bool runsBack) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Segment"));
    QORPartBuilder::AddPad(tool, {}, {20, 0, 1, 41, 0, 2, 0, 41, -41, 0, 1, -20, 0, 2, 0, 20, 20, 0}, 4);
    Made slots(count);
    for (int i = 0; i < count; ++i) {
      const int place = runsBack ? count - 1 - i : i;
      const double angle = 0.2 + 0.05 * place, x = std::cos(angle), y = std::sin(angle);
      slots[place] = QORPartBuilder::AddPad(tool, {{}, {x, y, 0}, {-y, x, 0}},
                                            {inner, -0.4, 1, 43, -0.4, 1, 43, 0.4, 1, inner, 0.4}, 4, 1);
    }
    return slots;
  };
  const Made made = cut(28, false), next = cut(27, true);
  for (int i = 0; i < count; ++i) EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i;
}

// A coil lies around the middle of its tray. Its bends were made first, so that its pipes have other numbers.
TEST(UnnamedRows, HaveNoNewOneBetweenThemInTheMiddleOfALongerPart) {
  constexpr double pitch = 40;
  const auto lay = [](int count) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Coil"));
    const double end = pitch * (count - 1) / 2, edge = end + 20;
    QORPartBuilder::AddPad(tool, {}, {-40, -edge, 1, 340, -edge, 1, 340, edge, 1, -40, edge}, -5);
    for (int i = 0; i < count - 1; ++i)
      QORPartBuilder::AddShaft(tool, {{i % 2 ? 0. : 300., pitch * (i + 0.5) - end, 0}, {0, 1, 0}, {0, 0, 1}},
                               {5, pitch / 2, 0, 8}, i % 2 ? QORPI : -QORPI);
    Made pipes;
    for (int i = 0; i < count; ++i)
      pipes.push_back(QORPartBuilder::AddPad(tool, {{0, pitch * i - end, 0}, {0, 1, 0}, {0, 0, 1}}, {5, 0, 0, 8}, 300));
    return pipes;
  };
  const Made made = lay(6);
  for (const int count : {5, 7, 8}) {
    const Made next = lay(count);
    for (int i = 0; i < std::min(6, count); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i << " of " << count;
  }
}

// What is left of it has a part with twice the pitch.
TEST(UnnamedRows, StayWhereTheyAreWhenSomeAreLeftOut) {
  Places row;
  for (int i = 1; i <= 7; ++i) row.emplace_back(20 * i, 50);
  const Made made = Drill(row, 200, 10), next = Drill({row[0], row[1], row[2], row[4], row[6]}, 200, 10);
  const std::optional<int> expected[] = {0, 1, 2, {}, 3, {}, 4};
  for (std::size_t i = 0; i < made.size(); ++i)
    EXPECT_EQ(FindCounterpart(made[i], next), expected[i] ? QORFeature::Of(next[*expected[i]]) : nullptr) << i;
}

// The distances between all of them are in the same proportion as before, but from another hole on.
TEST(UnnamedRows, StayWhereTheyAreWhenOneIsPutAtTheirOtherEndOrBetweenThem) {
  const std::pair<std::vector<double>, std::vector<double>> cases[] = {{{200, 260, 280}, {200, 260, 20}},
                                                                       {{160, 240, 80, 120}, {160, 100, 80, 120}}};
  const auto drill = [](const std::vector<double>& row) {
    Places places;
    for (const double x : row) places.emplace_back(x, 50);
    return Drill(places, 300, 10);
  };
  for (const auto& [row, nextRow] : cases) {
    const Made made = drill(row), next = drill(nextRow);
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << row[i] << " of " << row.size();
  }
}

// Whatever is changed beside them: those that were known tell no more of the others.
TEST(UnnamedRows, AtAnotherPitchAreKnownAsBeforeOnceSomethingElseHasChanged) {
  const auto drill = [](int count, double pitch) {
    Places places{{15, 150}};
    for (int i = 0; i < count; ++i) places.emplace_back(30 + pitch * i, 50);
    return Drill(places, 300, 10);
  };
  for (const auto& [count, pitch] : {std::pair{5, 60.0}, {7, 40.0}, {5, 20.0}}) {
    const Made row = drill(3, count * pitch > 200 ? 120 : 30), next = drill(count, pitch);
    const auto list = [&] {
      std::vector<const QORFeature*> found;
      for (const QORISpecObject_var& each : row) found.push_back(FindCounterpart(each, next));
      return found;
    };
    const std::vector<const QORFeature*> before = list();
    QORFields(next[0]).SetReal("Diameter", 6);
    EXPECT_EQ(list(), before) << count << " at " << pitch;
  }
}

// Others were moved, and one was added after all.
TEST(UnnamedRows, AreKnownByTheirNumbersBeforeOneThatHasStayed) {
  const Made made = Drill({{20, 50}, {50, 80}, {110, 20}, {170, 50}}, 200, 10),
             next = Drill({{24, 55}, {56, 83}, {110, 20}, {170, 50}, {80, 110}}, 200, 10);
  for (std::size_t i = 0; i < made.size(); ++i) EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i;
}

// In a longer plate, all stand a little elsewhere, and some are as wide as others were.
TEST(UnnamedHoles, AreKnownByTheirNumbersWhenTheirPlacesAndDiametersChange) {
  constexpr int count = 16, columns = 4;
  const auto drill = [](double length, double moved, int wider) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 80, 1, 0, 80}, 10);
    Made holes;
    for (int i = 0; i < count; ++i) {
      const double way = moved * (i * 2 % 13 - 6), x = 10 + 20 * (i % columns) + way, y = 10 + 20 * (i / columns);
      holes.push_back(QORPartBuilder::AddHole(tool, {x, y + way / 2, 10}, {0, 0, -1}, 5 + i % 3 + wider * (i % 2), 10));
    }
    return holes;
  };
  const Made made = drill(80, 0, 0), next = drill(130, 0.3, 1);
  for (int i = 0; i < count; ++i) EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i;
}

// Such as the only two of a link. They are so near to each other that one could have passed the other by a small move.
TEST(UnnamedHoles, AreNotTakenForEachOtherWhereBothHaveMovedAndWereMadeInTheOtherOrder) {
  for (const double apart : {15, 20, 40})
    for (const double way : {-8, 2, 4, 10}) {
      const Made made = Drill({{50, 15}, {50 + apart, 15}}, 300, 20),
                 next = Drill({{50 + apart + way, 15}, {50 + way, 15}}, 300, 20);
      for (const int i : {0, 1})
        EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[1 - i]))
            << i << " of two that are " << apart << " apart and have moved by " << way;
    }
}

// Four of them fasten a mirror to the leaning plate of a bracket. For another mirror, these are wider and farther
// apart.
TEST(UnnamedHoles, AreKnownInABracketWithAnotherAngle) {
  const auto drill = [](double degrees, double pitch, double diameter) {
    constexpr double length = 100, width = 75, thickness = 10, middle = 60;
    const double radians = degrees * QORDegreeToRadian, x = std::cos(radians), z = std::sin(radians),
                 corner = thickness * (1 + x) / z;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bracket"));
    Made made{QORPartBuilder::AddPad(
        tool, {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}},
        ToProfile({0, 0, 1, length, 0, 1, length, thickness, 1, corner, thickness, 1, length * x + thickness * z,
                   length * z - thickness * x, 1, length * x, length * z}),
        -width)};
    for (const double across : {-pitch / 2, pitch / 2})
      for (const double along : {middle - pitch / 2, middle + pitch / 2})
        made.push_back(
            QORPartBuilder::AddHole(tool, {along * x, width / 2 + across, along * z}, {z, 0, -x}, diameter, thickness));
    for (const double y : {12.5, 62.5})
      made.push_back(QORPartBuilder::AddHole(tool, {80, y, thickness}, {0, 0, -1}, 6.6, thickness));
    return made;
  };
  const Made made = drill(45, 40, 3.3);
  for (const double degrees : {30, 60})
    for (const auto& [pitch, diameter] : {std::pair{44, 4.2}, {44, 5}, {48, 4.2}}) {
      const Made next = drill(degrees, pitch, diameter);
      for (std::size_t i = 0; i < made.size(); ++i)
        EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i]))
            << i << " at " << degrees << " degrees, " << pitch << " apart";
    }
}

// Blind in one revision of a jig, and through in the next one, where they may be wider, or drilled from the other side.
TEST(UnnamedHoles, AreKnownOnTheirAxisHoweverDeepTheyGo) {
  constexpr double blind = 8, through = 80;
  const auto make = [](int others, double diameter, double depth, bool isFromAbove) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Jig"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 200, 0, 1, 200, 200, 1, 0, 200}, through);
    for (int i = 0; i < others; ++i)
      QORPartBuilder::AddHole(tool, {10.0 + 15 * (i % 10), 10.0 + 15 * (i / 10), through}, {0, 0, -1}, 6, 20);
    const double start = isFromAbove ? through : 0, way = isFromAbove ? -1 : 1, r = diameter / 2;
    return Made{QORPartBuilder::AddHole(tool, {180, 180, start}, {0, 0, way}, diameter, depth),
                QORPartBuilder::AddPad(tool, {}, {170, 20, 1, 190, 20, 1, 190, 50, 1, 170, 50}, depth, 1),
                QORPartBuilder::AddShaft(tool, {{180, 100, 0}, {1, 0, 0}, {0, 0, 1}},
                                         {0, 0, 1, r + 2, 0, 1, r, 2, 1, r, depth, 1, 0, depth}, QOR2PI, 1)};
  };
  for (const int others : {0, 3, 20, 100})
    for (const double diameter : {6.8, 10.2})
      for (const bool isFromAbove : {false, true}) {
        SCOPED_TRACE(testing::Message() << others << " others, then " << diameter << " wide, " << isFromAbove);
        const Made made = make(others, 6.8, blind, false), next = make(others, diameter, through, isFromAbove);
        for (const std::size_t i : {0, 1, 2}) {
          EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i;
          EXPECT_EQ(FindCounterpart(next[i], made), QORFeature::Of(made[i])) << i;
        }
      }
}

// Each in its corner of a block that gets longer and wider.
TEST(UnnamedHoles, AreKnownInTheirCornersOnceTheyGoThrough) {
  const auto make = [](double length, double width, double depth) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Manifold"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, 80);
    QORPartBuilder::AddHole(tool, {0, 30, 25}, {1, 0, 0}, 12, 130);
    Made holes;
    for (const double x : {15.0, length - 15})
      for (const double y : {15.0, width - 15})
        holes.push_back(QORPartBuilder::AddHole(tool, {x, y, 0}, {0, 0, 1}, 6.8, depth));
    return holes;
  };
  const Made made = make(160, 100, 16);
  for (const auto& [length, width] : {std::pair(160, 100), {190, 100}, {160, 120}, {190, 120}}) {
    const Made next = make(length, width, 80);
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i << " of " << length << " by " << width;
  }
}

// One drawing shows all side members of a trailer: for heavy loads, these have a thicker web, and so deeper holes. With
// one bay more, each hole stands where the next one would be from the other end.
TEST(UnnamedHoles, AreKnownInTheOtherHandOfALongerAndThickerChannel) {
  constexpr double pitch = 600, height = 160, flange = 60;
  const auto make = [](int bays, double web, bool isLeft, bool hasSlots) {
    const double side = isLeft ? 1 : -1, end = side * flange, inside = side * web;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Channel"));
    Made made{QORPartBuilder::AddPad(tool, {{0, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                                     ToProfile({0,   0, 1,      end,          0, 1,   end,          web, 1,   inside,
                                                web, 1, inside, height - web, 1, end, height - web, 1,   end, height,
                                                1,   0, height}),
                                     bays * pitch + 50)};
    for (int i = 0; i <= bays; ++i) {
      const double x = i * pitch + 25;
      made.push_back(hasSlots
                         ? QORPartBuilder::AddPad(tool, {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}},
                                                  {x - 6, 50, 1, x + 6, 50, 1, x + 6, 90, 1, x - 6, 90}, -inside, 1)
                         : QORPartBuilder::AddHole(tool, {x, 0, 60}, {0, side, 0}, 13, web));
    }
    return made;
  };
  for (const bool hasSlots : {false, true}) {
    const Made made = make(8, 6, false, hasSlots);
    for (const bool isLeft : {false, true})
      for (const int bays : {7, 9, 11}) {
        SCOPED_TRACE(testing::Message() << bays << " bays" << (isLeft ? ", left hand" : "")
                                        << (hasSlots ? ", slots" : ""));
        const Made next = make(bays, 8, isLeft, hasSlots);
        for (std::size_t i = 0; i < made.size(); ++i)
          EXPECT_EQ(FindCounterpart(made[i], next), i < next.size() ? QORFeature::Of(next[i]) : nullptr) << i;
      }
  }
}

// The first one is deleted, and a less deep one is new. Rather a dimension is marked than shown at another hole.
TEST(UnnamedHoles, AreNotTakenForANewOneBesideTheirPlaceInALongerBlock) {
  const auto make = [](double length, double width, const std::vector<std::array<double, 3>>& holes) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Manifold"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, 40);
    Made made;
    for (const auto& [x, y, depth] : holes)
      made.push_back(QORPartBuilder::AddHole(tool, {x, y, 40}, {0, 0, -1}, 6.8, depth));
    return made;
  };
  const Made made = make(200, 120, {{147, 75, 25}, {169, 95, 25}}),
             next = make(230, 130, {{199, 105, 25}, {177, 95, 16}});
  EXPECT_NE(FindCounterpart(made[1], next), QORFeature::Of(next[1]));
  EXPECT_NE(FindCounterpart(made[0], next), QORFeature::Of(next[0]));
}

TEST(UnnamedRows, TakeNoNewHoleOfTheNextSizeForADeletedOne) {
  const Made made = Drill({{20, 50}, {60, 20}, {100, 80}, {140, 50}}, 200, 10);
  Made next = Drill({{24, 50}, {72, 20}, {120, 80}, {168, 50}}, 240, 10);
  QORDeleteFeature(next[3]);
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORILinkableObject_var(next[0])->GetDocument());
  next[3] = QORPartBuilder::AddHole(tool, {200, 50, 10}, {0, 0, -1}, 5, 10);
  for (std::size_t i = 0; i < made.size(); ++i)
    EXPECT_EQ(FindCounterpart(made[i], next), i < 3 ? QORFeature::Of(next[i]) : nullptr) << i;
}

// Holes were tried and taken back, and have left the number that the pin of the next train has: that carries more
// rollers, and is longer at both ends or at one.
TEST(UnnamedHoles, StayInTheMiddleOfALongerPartWhateverWasDeletedMeanwhile) {
  struct Train {
    Train(int rollers, double bend, double thickness, bool isDrawnFromEnd) {
      const double half = 150.0 * rollers, middle = isDrawnFromEnd ? half : 0, low = middle - half,
                   high = middle + half;
      QORPartBuilder::AddPad(tool, {}, {low, -240, 1, high, -240, 1, high, 70, 1, low, 70}, thickness);
      for (double x = 150 - half; x < half; x += 300) Drill(middle + x, -bend * x * x / (half * half), 70, thickness);
      pin = Drill(middle, -160, 110, thickness);
    }
    QORISpecObject_var Drill(double x, double y, double diameter, double depth) const {
      return QORPartBuilder::AddHole(tool, {x, y, depth}, {0, 0, -1}, diameter, depth);
    }

    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Train"));
    QORISpecObject_var pin;
  };
  for (const bool isDrawnFromEnd : {false, true})
    for (const double bend : {0, 60})
      for (const double thickness : {15, 20})
        for (const int rollers : {9, 10}) {
          SCOPED_TRACE(testing::Message() << rollers << " in a bend of " << bend << ", " << thickness << " thick"
                                          << (isDrawnFromEnd ? ", drawn from its end" : ""));
          const Train train(8, bend, 15, isDrawnFromEnd), next(rollers, bend, thickness, isDrawnFromEnd);
          for (const double x : {50, 100}) QORDeleteFeature(train.Drill(x, -200, 10, 15));
          EXPECT_EQ(FindCounterpart(train.pin, {next.pin}), QORFeature::Of(next.pin));
        }
}

// A dimension knows it by its number alone then, which the next hole has got in a part that was made without it.
TEST_F(PartDimension, TakesNoHoleThatHasMovedUpForADeletedOne) {
  const Made made = Drill({{13, 10}, {60, 10}, {107, 10}, {13, 50}, {60, 50}, {107, 50}}, 120, 6);
  view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(made[0])->GetDocument()), Sheet::Top());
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

  const Made without = Drill({{13, 10}, {64, 10}, {115, 10}, {13, 50}, {115, 50}}, 128, 6);
  QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(without[0])->GetDocument()->GetDocId());
  EXPECT_TRUE(isMarked()) << deleted->GetValue()->GetValue();
  Expect(other, 115);

  const Made with = Drill({{13, 10}, {64, 10}, {115, 10}, {13, 50}, {64, 50}, {115, 50}}, 128, 6);
  QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(with[0])->GetDocument()->GetDocId());
  Expect(deleted, 64);
  Expect(other, 115);
}

// It has the number of the deleted one, whose place nobody knows any more.
TEST_F(PartDimension, TakesNoOtherHoleOfTheNextRevisionForADeletedOne) {
  const Places row = {{20, 50}, {60, 20}, {100, 80}};
  struct Revision {
    const char* what;
    Places holes;
    double length, thickness;
  };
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
    QORUpdateContainer(sheet.GetContainer());
    QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(next[0])->GetDocument()->GetDocId());
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_TRUE(IsMarked(deleted)) << deleted->GetValue()->GetValue();
    Expect(other, 20);
  }
}

// Its outline ends at the corner where it begins. Both ends of the wider one lie farther out.
TEST(UnnamedSlot, IsKnownWhereItWasMilledWiderAndLater) {
  const auto mill = [](double r, const Places& holesBefore) {
    const QORISpecObject_var hole = Drill(holesBefore, 200, 10)[0],
                             tool = QORPartBuilder::GetTool(QORILinkableObject_var(hole)->GetDocument());
    return QORPartBuilder::AddPad(tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}},
                                  {100 - r, 50 - r, 1, 100 + r, 50 - r, 3, 100 + 2 * r, 50, 100 + r, 50 + r, 1, 100 - r,
                                   50 + r, 3, 100 - 2 * r, 50, 100 - r, 50 - r},
                                  -10, 1);
  };
  const QORISpecObject_var slot = mill(5, {{20, 20}}), wider = mill(5.5, {{150, 20}, {20, 20}});
  EXPECT_EQ(FindCounterpart(slot, {wider}), QORFeature::Of(wider));
}

// A pocket in the next revision where it was drilled, or the other way round: what has its number there is another one.
TEST_F(PartDimension, TakesNoOtherHoleForOneThatWasMadeInAnotherWay) {
  constexpr double thickness = 10, size = 30;
  const auto cut = [](const QORISpecObject_var& tool, bool isDrilled, const QORMathPoint2D& at, double diameter) {
    if (isDrilled)
      QORPartBuilder::AddHole(tool, {at.x, at.y, thickness}, {0, 0, -1}, diameter, thickness);
    else
      QORPartBuilder::AddPad(tool, {}, {5, at.x, at.y, diameter / 2}, thickness, 1);
  };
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
        if (other > 0) cut(QORPartBuilder::GetTool(next), wasDrilled, {90, 50}, other);
        cut(QORPartBuilder::GetTool(next), !wasDrilled, {40, 50}, size);
        view = sheet.Show(QORPartBuilder::GetRoot(lug), Sheet::Top());
        const QORIDrwDimDimension_var eye = Create(DrwDimDiameter, {{{49, 62}}}, {60, 90});
        Expect(eye, size);
        QORMoveLinksToDocument(sheet.GetContainer(), next->GetDocId());
        QORUpdateContainer(sheet.GetContainer());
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
  drill({150, 120});
  EXPECT_TRUE(isMissed()) << missed->GetValue()->GetValue();
  QORDocument* const drawing = QORILinkableObject_var(sheet.sheet)->GetDocument();
  drawing->Close();
  drawing->Load();
  EXPECT_TRUE(isMissed()) << missed->GetValue()->GetValue();
  drill(row[2]);
  EXPECT_FALSE(isMissed());
  Expect(missed, 100);
}

// The boss has got the number of the pocket, but the mirror image has nothing that its part has lost.
TEST_F(PartDimension, TakesNoBossOfTheLeftHandPartForADeletedPocket) {
  const auto begin = [](double right) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, right, 0, 1, right, 140, 1, 0, 140}, 10);
    return tool;
  };
  const auto drill = [](const QORISpecObject_var& tool, double x) {
    QORPartBuilder::AddHole(tool, {x, 50, 10}, {0, 0, -1}, 6, 10);
  };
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
  add(left, -95, -115, 5);

  const auto getDocument = [](const QORISpecObject_var& tool) { return QORILinkableObject_var(tool)->GetDocument(); };
  view = sheet.Show(QORPartBuilder::GetRoot(getDocument(right)), Sheet::Top());
  const QORIDrwDimDimension_var deleted = Create(DrwDimDistance, {{{0, 5}}, {{55, 70}}}, {30, -10}),
                                other = Create(DrwDimDistance, {{{0, 5}}, {{95, 70}}}, {50, -20});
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

// A deleted one stood where another one has moved up since.
TEST(UnnamedRows, AreKnownThroughTheRevisionInBetween) {
  const Places row = {{40, 50}, {60, 50}, {80, 50}, {100, 50}, {120, 50}};
  const Made made = Drill(row, 200, 10), next = Drill(row, 200, 10);
  for (const int i : {1, 3}) QORDeleteFeature(next[i]);
  for (const int i : {0, 2, 4}) EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i;
  QORFields(next[2]).SetReals("Origin", {60, 50, 10});
  QORFields(next[4]).SetReals("Origin", {80, 50, 10});
  const Made last = Drill({row[0], row[1], row[2]}, 200, 10);
  for (const int i : {0, 2, 4}) EXPECT_EQ(FindCounterpart(next[i], last), QORFeature::Of(last[i / 2])) << i;
  for (std::size_t i = 0; i < made.size(); ++i)
    EXPECT_EQ(FindCounterpart(made[i], last), i % 2 ? nullptr : QORFeature::Of(last[i / 2])) << i;
}

// Equal holes have moved up to the numbers of others. That says nothing about the one chamber of the housing.
TEST(UnnamedRows, LeaveTheNumbersOfOtherFeaturesWhenTheyHaveMoreHoles) {
  const auto cast = [](double size, int bolts) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Housing"));
    const QORMathPlane upright({}, {1, 0, 0}, {0, 0, 1});
    QORPartBuilder::AddShaft(tool, upright, {0, 0, 1, size, 0, 1, size, 50, 1, 0, 50}, QOR2PI);
    const double floor = 50 - 0.2 * size, above = 50 + 0.1 * size, radius = 0.7 * size;
    const Made chamber = {QORPartBuilder::AddShaft(
        tool, upright, {0, floor, 1, radius, floor, 1, radius, above, 1, 0, above}, QOR2PI, 1)};
    for (const auto& [count, circle, diameter] : {std::tuple(bolts, 0.9, 14.0), {6, 0.8, 8.0}})
      for (int i = 0; i < count; ++i) {
        const double radians = QOR2PI * (i + 0.5) / count, r = circle * size;
        QORPartBuilder::AddHole(tool, {r * std::cos(radians), r * std::sin(radians), 50}, {0, 0, -1}, diameter, 50);
      }
    return chamber;
  };
  const Made made = cast(100, 4), next = cast(120, 8);
  EXPECT_EQ(FindCounterpart(made[0], next), QORFeature::Of(next[0]));
  EXPECT_EQ(FindCounterpart(next[0], made), QORFeature::Of(made[0]));
}

// A longer rail has more holes, so that the cut of its end has another number. The floor of a bend shares corners with
// the walls beside it.
TEST(UnnamedPads, AreKnownInTheNextSizeOfATrack) {
  const auto roll = [](double length, const std::vector<double>& slots) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Rail"));
    QORPartBuilder::AddPad(tool, {{}, {0, 1, 0}, {0, 0, 1}}, {0, 0, 1, 100, 0, 1, 100, 3, 1, 0, 3}, length);
    Made cuts;
    for (const double x : slots)
      cuts.push_back(QORPartBuilder::AddPad(tool, {}, {x, 20, 1, x + 30, 20, 1, x + 30, 30, 1, x, 30}, 3, 1));
    for (double x = 50; x < length; x += 100) QORPartBuilder::AddHole(tool, {x, 70, 3}, {0, 0, -1}, 12, 3);
    cuts.push_back(QORPartBuilder::AddPad(tool, {}, {length - 20, 0, 1, length, 0, 1, length, 100}, 3, 1));
    return cuts;
  };
  const auto bend = [](double radians) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bend"));
    const double x = std::cos(radians), y = std::sin(radians);
    Made pads;
    for (const auto& [in, out, height] : {std::tuple(597.0, 600.0, 100.0), {300, 303, 100}, {300, 600, 3}})
      pads.push_back(
          QORPartBuilder::AddPad(tool, {}, {in, 0, 1, out, 0, 1, x * out, y * out, 1, x * in, y * in}, height));
    return pads;
  };
  const struct {
    const char* what;
    Made made, next;
  } cases[] = {{"a rail", roll(600, {100, 400}), roll(900, {150, 700})}, {"a bend", bend(QORPI / 2), bend(QORPI / 3)}};
  for (const auto& [what, made, next] : cases)
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << what << ' ' << i;
}

// The next size is as wide as a step on this one, or has its middle where that has it.
TEST(UnnamedPads, KeepTheirStepsInTheNextSize) {
  enum Use { Add = 0, Cut = 1 };
  const auto turn = [](const std::vector<double>& radii, Use use = Add, bool hasRim = false) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Hotplate"));
    if (use == Cut) QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 200}, 20);
    if (hasRim) QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 220}, 5);
    Made steps;
    for (const double radius : radii)
      steps.push_back(
          QORPartBuilder::AddPad(tool, {}, {5, 0, 0, radius}, 8 + 4 * static_cast<double>(steps.size()), use));
    return steps;
  };
  const auto weld = [](double width, double height, int vents) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Stove"));
    constexpr double depth = 480;
    const auto addBox = [&](double border, double low, double high, double start, double size) {
      const double side = width / 2 - border;
      return QORPartBuilder::AddPad(tool, {{0, 0, start}, {1, 0, 0}, {0, 1, 0}},
                                    {-side, low, 1, side, low, 1, side, high, 1, -side, high}, size);
    };
    const Made boxes{addBox(0, 0, height, -depth / 2, depth), addBox(50, 250, height - 150, depth / 2, 10)};
    for (int i = 0; i < vents; ++i)
      QORPartBuilder::AddHole(tool, {40 * (i + 0.5 * (1 - vents)), 100, depth / 2}, {0, 0, -1}, 20, 5);
    return boxes;
  };
  const struct {
    const char* what;
    Made made, next;
  } cases[] = {{"a hotplate of two steps", turn({100, 75}), turn({75, 50})},
               {"one of three steps", turn({100, 75, 50}), turn({125, 100, 75})},
               {"a recess", turn({100, 75}, Cut), turn({75, 50}, Cut)},
               {"a recess in a plate without a rim", turn({100, 75}, Cut, true), turn({75, 50}, Cut)},
               {"a lower stove", weld(650, 1000, 9), weld(550, 900, 7)},
               {"a higher stove", weld(650, 1000, 9), weld(700, 1100, 9)}};
  for (const auto& [what, made, next] : cases)
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << what << ' ' << i;
  const Made made = turn({100, 75}), inOtherOrder = turn({75, 120});
  EXPECT_NE(FindCounterpart(made[0], inOtherOrder), QORFeature::Of(inOtherOrder[0]));
  // The next size may have a step less. But a plate that is as thick as before was only put on another one.
  const Made three = turn({100, 75, 50}), two = turn({125, 100});
  EXPECT_EQ(FindCounterpart(three[0], two), QORFeature::Of(two[0]));
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Raised hotplate"));
  Made raised;
  for (const auto& [radius, height] : {std::pair(125, 5), {100, 8}, {75, 12}})
    raised.push_back(QORPartBuilder::AddPad(tool, {}, {5, 0, 0, static_cast<double>(radius)}, height));
  EXPECT_EQ(FindCounterpart(made[0], raised), QORFeature::Of(raised[1]));
}

// The next size is higher, and its bore is as wide as the seat in this one.
TEST(UnnamedHoles, AreKnownInTheNextSizeByTheirOrderOnOneAxis) {
  const auto drill = [](double size, double bore, double seat) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bearing block"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, size, 0, 1, size, size, 1, 0, size}, size);
    const QORMathPoint start(size, size / 2, size / 2);
    return Made{QORPartBuilder::AddHole(tool, start, {-1, 0, 0}, bore, size),
                QORPartBuilder::AddHole(tool, start, {-1, 0, 0}, seat, 8)};
  };
  const Made made = drill(50, 12, 20), next = drill(80, 20, 32);
  for (std::size_t i = 0; i < made.size(); ++i) EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i;
}

// The relief of the next size is as wide as the seat was. Its ribs cross on the plate, and its ends are alike.
TEST(UnnamedPads, AreKnownInTheNextSizeInWhateverOrderThatWasMade) {
  const auto build = [](double size, const std::vector<int>& order) {
    const auto box = [size](double length, double width) {
      const double x = size * length / 2, y = size * width / 2;
      return QORRawColldouble{-x, -y, 1, x, -y, 1, x, y, 1, -x, y};
    };
    const auto disc = [size](double diameter) { return QORRawColldouble{5, 0, 0, size * diameter / 2}; };
    const auto lift = [size](double z) { return QORMathPlane({0, 0, size * z}, {1, 0, 0}, {0, 1, 0}); };
    const auto face = [size](double x) { return QORMathPlane({size * x, 0, size * 5}, {0, 1, 0}, {0, 0, 1}); };
    const struct {
      QORMathPlane plane;
      QORRawColldouble profile;
      double height;
      int remove = 0;
    } features[] = {{lift(0), box(100, 64), 10}, {lift(10), box(100, 8), 12}, {lift(10), box(8, 64), 12},
                    {lift(10), disc(50), 20},    {lift(0), disc(40), 8, 1},   {lift(0), disc(32), 19, 1},
                    {face(50), disc(8), 5},      {face(-55), disc(8), 5}};
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bearing foot"));
    Made made(std::size(features));
    for (const int i : order) {
      const auto& [plane, profile, height, remove] = features[i];
      made[i] = QORPartBuilder::AddPad(tool, plane, profile, size * height, remove);
    }
    return made;
  };
  const Made made = build(1, {0, 1, 2, 3, 4, 5, 6, 7});
  for (const std::vector<int>& order : std::vector<std::vector<int>>{
           {0, 7, 5, 3, 2, 1, 4, 6}, {0, 2, 3, 4, 5, 6, 7}, {0, 1, 3, 4, 5, 6, 7}, {0, 1, 2, 3, 4, 6, 7}}) {
    const Made next = build(1.25, order);
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << testing::PrintToString(order) << ' ' << i;
  }
}

// The step in the middle of the next size is what the upper one was. Both stand elsewhere on the plate.
TEST(UnnamedPads, AreNotTakenForOthersOfTheirSizeWhereNoneIsMissing) {
  const auto stack = [](double middle, const std::vector<double>& widths) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Stepped block"));
    Made steps;
    for (const double width : widths) {
      const double start = (steps.empty() ? 0 : middle) - width / 2, end = start + width;
      steps.push_back(
          QORPartBuilder::AddPad(tool, {{0, 0, 20.0 * static_cast<double>(steps.size())}, {1, 0, 0}, {0, 1, 0}},
                                 {start, -width / 3, 1, end, -width / 3, 1, end, width / 3, 1, start, width / 3}, 20));
    }
    return steps;
  };
  const Made made = stack(20, {240, 150, 100}), next = stack(0, {150, 100, 60});
  EXPECT_NE(FindCounterpart(made[2], next), QORFeature::Of(next[1]));
}

// One step more, also in another size, moves all that comes after it up to other numbers and places.
TEST(UnnamedPads, KeepTheirStepsWhenOneIsPutIn) {
  struct Step {
    double diameter, length;
    bool isNew = false;
  };
  const auto turn = [](const std::vector<Step>& steps, const std::vector<Step>& bores = {}) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Valve"));
    Made made;
    const auto stack = [&](const std::vector<Step>& pads, int remove) {
      double start = 0;
      for (const auto& [diameter, length, isNew] : pads) {
        const QORISpecObject_var pad = QORPartBuilder::AddPad(tool, {{0, 0, start}, {1, 0, 0}, {0, 1, 0}},
                                                              {5, 0, 0, diameter / 2}, length, remove);
        if (!isNew) made.push_back(pad);
        start += length;
      }
    };
    stack(steps, 0);
    stack(bores, 1);
    return made;
  };
  const Made shaft = turn({{17, 14}, {20, 40}, {17, 14}, {14, 30}});
  const struct {
    const char* what;
    Made made, next;
  } cases[] = {
      {"a relief", shaft, turn({{17, 14}, {16, 2, true}, {20, 38}, {17, 14}, {14, 30}})},
      {"a collar on the next size", shaft, turn({{20, 14}, {31, 5, true}, {25, 50}, {20, 14}, {16, 40}})},
      {"a counterbore", turn({{20, 3}, {16, 7}}, {{10, 10}}), turn({{20, 3}, {16, 7}}, {{13, 3, true}, {10, 7}})},
      {"a relief behind the seat of the next size, as wide as the seat was", turn({{80, 8}, {50, 15}}, {{32, 8}}),
       turn({{100, 10}, {63, 18}}, {{40, 10}, {32, 9, true}})},
      {"a spigot on the next size, before its bores", turn({{65, 12}, {40, 25}, {55, 40}}, {{20, 45}, {38, 32}}),
       turn({{75, 14}, {45, 28}, {65, 46}, {53, 6, true}}, {{25, 50}, {46, 44}})}};
  for (const auto& [what, made, next] : cases)
    for (std::size_t i = 0; i < made.size(); ++i) {
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << what << ' ' << i;
      EXPECT_EQ(FindCounterpart(next[i], made), QORFeature::Of(made[i])) << what << ' ' << i;
    }
}

// The last step stands right below one of the next stair, which has narrower treads and more of them.
TEST(UnnamedPads, AreNotTakenForTheNextStepOfAnotherStair) {
  const auto build = [](double tread, int count) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Stair"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 1375, 0, 1, 1375, 900, 1, 0, 900}, 40);
    Made steps;
    for (int i = 0; i < count; ++i) {
      const double middle = 117.5 + i * tread, left = middle - 125, right = middle + 125;
      steps.push_back(QORPartBuilder::AddPad(tool, {{0, 0, 40.0 + 150 * i}, {1, 0, 0}, {0, 1, 0}},
                                             {left, 0, 1, right, 0, 1, right, 900, 1, left, 900}, 40));
    }
    return steps;
  };
  const Made made = build(235, 5), next = build(188, 7);
  for (std::size_t i = 0; i < made.size(); ++i) {
    const QORFeature* const found = FindCounterpart(made[i], next);
    EXPECT_TRUE(!found || found == QORFeature::Of(next[i])) << i;
  }
}

// A fish ladder leads down by steps of another height, so that it has more or fewer pools. Where the last cross wall of
// both stands at the same height, it may be that one, or the one at its former place: it is marked.
TEST(UnnamedPads, KeepTheirPlacesAlongASlopeThatGetsAnotherFallAndCount) {
  const auto build = [](int count, double drop) {
    constexpr double pitch = 2900, width = 2000;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Fish ladder"));
    const QORMathPlane side({0, 0, 0}, {0, 1, 0}, {0, 0, 1});
    const double end = count * pitch, fall = count * drop;
    QORPartBuilder::AddPad(tool, side, {0, -300, 1, end, -300 - fall, 1, end, -fall, 1, 0, 0}, width);
    Made walls;
    for (int i = 0; i < count; ++i) {
      const double start = i * pitch, low = -i * drop - 50, high = low + 1500;
      walls.push_back(QORPartBuilder::AddPad(
          tool, side, {start, low, 1, start + 200, low, 1, start + 200, high, 1, start, high}, width));
    }
    return walls;
  };
  const Made made = build(8, 150);
  const struct {
    int count;
    double drop;
    std::size_t known;
  } cases[] = {{9, 120, 8}, {10, 105, 8}, {7, 160, 7}, {9, 131.25, 7}, {7, 175, 6}, {6, 210, 5}};
  for (const auto& [count, drop, known] : cases) {
    const Made next = build(count, drop);
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), i < known ? QORFeature::Of(next[i]) : nullptr) << i << " of " << count;
  }
}

// A cut of another depth stands beside where one as deep stood before: it hasn't moved there.
TEST(UnnamedCuts, StayAtTheirPlacesInAKeyWithAnotherBitting) {
  constexpr double height = 8.4, pitch = 4;
  const auto file = [](const std::vector<int>& bitting, double slope) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Key"));
    const double length = pitch * (static_cast<double>(bitting.size()) + 2);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length - 3, 0, 1, length, 3, 1, length, height, 1, 0, height}, 2);
    Made cuts;
    for (const int depth : bitting) {
      const double middle = pitch * (static_cast<double>(cuts.size()) + 1), top = height + 1,
                   root = height - 1 - 0.6 * depth, half = 0.5 + slope * (top - root);
      cuts.push_back(QORPartBuilder::AddPad(
          tool, {}, {middle - 0.5, root, 1, middle + 0.5, root, 1, middle + half, top, 1, middle - half, top}, 2, 1));
    }
    return cuts;
  };
  const std::vector<std::vector<int>> bittings = {{5, 1, 5, 1, 4, 1}, {1, 2, 1, 5, 1, 2},   {2, 3, 5, 1, 2, 4},
                                                  {5, 1, 2, 3, 4, 2}, {4, 1, 4, 5, 1, 5},   {1, 4, 1, 2, 3, 1},
                                                  {5, 1, 5, 2, 3},    {1, 5, 1, 5, 2, 4, 3}};
  for (const double slope : {0.0, 0.6})
    for (const std::vector<int>& bitting : bittings) {
      const Made made = file(bitting, slope);
      for (const std::vector<int>& other : bittings) {
        const Made next = file(other, slope);
        for (std::size_t i = 0; i < std::min(made.size(), next.size()); ++i)
          EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i]))
              << testing::PrintToString(bitting) << " to " << testing::PrintToString(other) << ": " << i;
      }
    }
}

// Each is as it was, one pitch on: none has got the size of its neighbour.
TEST(UnnamedCuts, AreKnownByTheirSizesWhereTheyMoveInTheirRow) {
  struct Step {
    double width, depth;
  };
  constexpr double pitch = 20;
  const auto make = [](const std::vector<Step>& steps, int areCut) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Gauge"));
    const double length = pitch * (static_cast<double>(steps.size()) + 1);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 50, 1, 0, 50}, 10);
    Made row;
    for (const auto& [width, depth] : steps) {
      const double left = pitch * (static_cast<double>(row.size()) + 1), right = left + 6;
      row.push_back(QORPartBuilder::AddPad(tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}},
                                           {left, 5, 1, right, 5, 1, right, 5 + width, 1, left, 5 + width},
                                           areCut ? -depth : depth, areCut));
    }
    return row;
  };
  const std::vector<Step> equallyDeep{{30, 4}, {18, 4}, {26, 4}, {14, 4}, {22, 4}},
      stepped{{30, 4}, {10, 9}, {26, 5}, {14, 8}, {22, 6}};
  for (const int areCut : {0, 1}) {
    for (const std::vector<Step>& steps : {equallyDeep, stepped}) {
      const Made all = make(steps, areCut), fewer = make({steps.begin() + 1, steps.end()}, areCut);
      for (std::size_t i = 0; i < fewer.size(); ++i) {
        EXPECT_EQ(FindCounterpart(fewer[i], all), QORFeature::Of(all[i + 1])) << areCut << ' ' << i;
        EXPECT_EQ(FindCounterpart(all[i + 1], fewer), QORFeature::Of(fewer[i])) << areCut << ' ' << i;
      }
    }
    std::vector<Step> swapped = stepped;
    std::swap(swapped[1], swapped[2]);
    const Made made = make(stepped, areCut), next = make(swapped, areCut);
    for (const auto& [from, to] : {std::pair(0, 0), {1, 2}, {2, 1}, {3, 3}, {4, 4}})
      EXPECT_EQ(FindCounterpart(made[from], next), QORFeature::Of(next[to])) << areCut << ' ' << from;
  }
}

// More bolts on top have moved the holes of the front up together, in whatever order these were made.
TEST(UnnamedRows, KeepTheirOrderOnOneSideWhenAnotherOneHasMoreHoles) {
  const auto drill = [](double size, int bolts, const std::vector<int>& order) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Housing"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, size, 0, 1, size, size, 1, 0, size}, size);
    for (int i = 0; i < bolts; ++i)
      QORPartBuilder::AddHole(tool, {(i + 1) * size / (bolts + 1), 0.8 * size, size}, {0, 0, -1}, 9, 20);
    constexpr double places[][2] = {{0.2, 0.2}, {0.8, 0.2}, {0.8, 0.7}, {0.2, 0.7}};
    Made holes;
    for (const int i : order)
      holes.push_back(QORPartBuilder::AddHole(tool, {places[i][0] * size, 0, places[i][1] * size}, {0, 1, 0}, 9, 20));
    return holes;
  };
  const Made made = drill(100, 4, {0, 1, 2, 3});
  for (const std::vector<int>& order : {std::vector{0, 1, 2, 3}, {0, 2, 1, 3}}) {
    const Made next = drill(130, 6, order);
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[order[i]], next), QORFeature::Of(next[i])) << order[i];
  }
}

// All of its tubes have other lengths and lean otherwise. The gusset can't be any of them, also where it was made
// first.
TEST(UnnamedTubes, AreKnownInTheNextSizeThatHasAGussetMore) {
  enum class Gusset { None, AddedFirst, AddedLast };
  const auto weld = [](double size, double lean, Gusset gusset) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Frame"));
    const auto addGusset = [&] { QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 60, 0, 1, 0, 60}, 4); };
    const auto addTube = [&](const QORMathPoint& start, double radians, double radius, double length) {
      const QORMathDirection across(std::sin(radians), -std::cos(radians), 0);
      return QORPartBuilder::AddPad(tool, {start, across, {0, 0, -1}}, {5, 0, 0, radius}, length);
    };
    if (gusset == Gusset::AddedFirst) addGusset();
    const Made tubes = {addTube({}, 1.9 + lean, 15, size), addTube({0.7 * size, 0.8 * size, 0}, 1.88 - lean, 18, 150),
                        addTube({}, 0.8 + lean, 17, 1.1 * size), addTube({-0.3 * size, size, 0}, lean, 14, size)};
    if (gusset == Gusset::AddedLast) addGusset();
    return tubes;
  };
  const Made made = weld(540, 0, Gusset::None), next = weld(570, 0.01, Gusset::AddedLast),
             other = weld(610, 0.02, Gusset::AddedFirst);
  for (std::size_t i = 0; i < made.size(); ++i) {
    EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i;
    EXPECT_EQ(FindCounterpart(next[i], made), QORFeature::Of(made[i])) << i;
    EXPECT_EQ(FindCounterpart(made[i], other), QORFeature::Of(other[i])) << i;
  }
}

// All stays of the next size are wider, and lean otherwise. It begins with a seat stay, and the other one lies beside
// that as the second chainstay lay beside the first.
TEST(UnnamedTubes, AreNotTakenForOthersWhereTheNextSizeBeginsWithAnotherOne) {
  const auto weld = [](const QORMathPoint& axle, const QORMathPoint& seat, double wider,
                       const std::vector<int>& order) {
    const auto place = [](const QORMathPoint& middle, double z) { return middle + QORMathVector(0, 0, z); };
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Rear triangle"));
    Made stays(order.size());
    for (const int i : order) {
      const bool isOfSeat = i > 1;
      const double side = i % 2 ? -1 : 1, half = side * (66 + 5 * wider);
      const QORMathPoint start = isOfSeat ? place(axle, half) : place({}, 24 * side),
                         end = isOfSeat ? place(seat, 13 * side) : place(axle, half);
      const QORMathDirection along(end - start), across(Cross({0, 1, 0}, along));
      stays[i] = QORPartBuilder::AddPad(tool, {start, across, Cross(along, across)},
                                        {5, 0, 0, (isOfSeat ? 8 : 11) + wider}, start.DistanceTo(end));
    }
    QORPartBuilder::AddPad(tool, {{0, 0, -34}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 20}, 68);
    return stays;
  };
  const Made made = weld({-397, 78, 0}, {-112, 405, 0}, 0, {0, 1, 2, 3});
  for (const std::vector<int>& order : {std::vector{2, 1, 0, 3}, {3, 0, 1, 2}, {1, 0, 2, 3}}) {
    const Made next = weld({-420, 63, 0}, {-171, 544, 0}, 1, order);
    for (std::size_t i = 0; i < made.size(); ++i) {
      const QORFeature *const found = FindCounterpart(made[i], next), *const back = FindCounterpart(next[i], made);
      EXPECT_TRUE(!found || found == QORFeature::Of(next[i])) << testing::PrintToString(order) << ' ' << i;
      EXPECT_TRUE(!back || back == QORFeature::Of(made[i])) << testing::PrintToString(order) << ' ' << i;
    }
    EXPECT_TRUE(FindCounterpart(made[0], next) || FindCounterpart(made[1], next)) << testing::PrintToString(order);
  }
}

// The left-hand part has all holes at their distances from each other, in whatever order they were drilled.
TEST(UnnamedRows, AreKnownInALeftHandThatWasDrilledInAnotherOrder) {
  const auto drill = [](const std::vector<double>& places) {
    Places row;
    for (const double x : places) row.emplace_back(x, 50);
    return Drill(row, places[0] < 0 ? -200 : 200, 10);
  };
  const Made made = drill({20, 45, 80, 140}), inOrder = drill({-20, -45, -80, -140}),
             inOtherOrder = drill({-80, -20, -140, -45});
  constexpr int there[] = {1, 3, 0, 2};
  for (std::size_t i = 0; i < made.size(); ++i) {
    EXPECT_EQ(FindCounterpart(made[i], inOtherOrder), QORFeature::Of(inOtherOrder[there[i]])) << i;
    EXPECT_EQ(FindCounterpart(made[i], inOrder), QORFeature::Of(inOrder[i])) << i;
  }
}

// Only the plug at one end of the block tells its hand, which lacks the first port, and then the last one.
TEST(UnnamedRows, AreKnownInALeftHandThatLacksOneOfTheirEnds) {
  constexpr std::size_t count = 5;
  const auto drill = [](double hand, std::size_t missing) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Manifold"));
    const double end = 100 * hand;
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, end, 0, 1, end, 40, 1, 0, 40}, 30);
    Made ports;
    for (std::size_t i = 0; i < count; ++i)
      if (i != missing)
        ports.push_back(QORPartBuilder::AddHole(tool, {hand * (20.0 + 15 * i), 20, 30}, {0, 0, -1}, 8, 15));
    QORPartBuilder::AddHole(tool, {0, 20, 15}, {hand, 0, 0}, 12, 100);
    QORPartBuilder::AddHole(tool, {0, 20, 15}, {hand, 0, 0}, 16, 10);
    return ports;
  };
  const Made made = drill(1, count);
  for (const std::size_t missing : {std::size_t{0}, count - 1}) {
    const Made next = drill(-1, missing);
    for (std::size_t i = 0; i < count; ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), i == missing ? nullptr : QORFeature::Of(next[i - (i > missing)]))
          << "port " << i << " without " << missing;
  }
}

// A guide rail of another length has more or fewer brackets, so that what was made after them has got another number.
TEST(UnnamedRows, LeaveTheHolesAtTheFarEndWhereTheyAre) {
  struct Rail {
    Rail(double length, int brackets) {
      const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Rail"));
      QORPartBuilder::AddPad(tool, {}, {0, -45, 1, 45, -45, 1, 45, 45, 1, 0, 45}, length);
      const auto drill = [&](Made& holes, double height, double y, double diameter) {
        holes.push_back(QORPartBuilder::AddHole(tool, {0, y, height}, {1, 0, 0}, diameter, 45));
      };
      for (const double height : {25.0, 105.0, length - 105, length - 25})
        for (const double y : {-28.0, 28.0}) drill(others, height, y, 13);
      for (int i = 0; i < brackets; ++i) drill(row, 700 + 1000 * i, 0, 11);
      for (const double height : {300.0, length - 300}) drill(others, height, 0, height > 300 ? 20 : 30);
    }
    Made row, others;
  };
  const Rail rail(5000, 4);
  for (const Rail& next : {Rail(2500, 2), Rail(6000, 5), Rail(6000, 4), Rail(4800, 4)}) {
    for (std::size_t i = 0; i < rail.others.size(); ++i)
      EXPECT_EQ(FindCounterpart(rail.others[i], next.others), QORFeature::Of(next.others[i])) << i;
    for (std::size_t i = 0; i < rail.row.size(); ++i)
      EXPECT_EQ(FindCounterpart(rail.row[i], next.row), i < next.row.size() ? QORFeature::Of(next.row[i]) : nullptr)
          << i;
  }
}

// The first row has moved by just its own pitch, so that two of its holes stand where others stood, and the second one
// has as many of their size.
TEST(UnnamedRows, MoveTogetherWithTheEndOfAShorterPlate) {
  const auto drill = [](double length) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 120, 1, 0, 120}, 12);
    Made holes;
    const auto add = [&](double x, double y, double diameter) {
      holes.push_back(QORPartBuilder::AddHole(tool, {x, y, 12}, {0, 0, -1}, diameter, 12));
    };
    for (const double toEnd : {36, 56, 76}) add(length - toEnd, 12, 4);
    for (const double x : {33, 50}) add(x, 36, 8);
    for (const double toEnd : {18, 32, 46, 60, 74, 88}) add(length - toEnd, 62, 4);
    return holes;
  };
  const Made made = drill(220);
  for (const double length : {200, 240, 206}) {
    const Made next = drill(length);
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << length << ", hole " << i;
  }
}

// In a narrower press, a rod stands where the spindle did: as little as its size does its number say that it is the
// same.
TEST(UnnamedRows, TakeNoOtherHoleThatStandsThereInANarrowerPart) {
  const auto cast = [](double width, double reach, int grooves) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Press"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, width, 0, 1, width, 70, 1, 0, 70}, 80);
    for (int i = 0; i < grooves; ++i) {
      const double y = 5 + 10 * i;
      QORPartBuilder::AddPad(tool, {}, {0, y, 1, width, y, 1, width, y + 4, 1, 0, y + 4}, 2, 1);
    }
    Made holes;
    const auto drill = [&](double x, double y, double height, double diameter) {
      holes.push_back(QORPartBuilder::AddHole(tool, {x, y, height}, {0, 0, -1}, diameter, height));
    };
    for (const double x : {20.0, width - 20})
      for (const double y : {18, 52}) drill(x, y, 80, 11);
    drill(width / 2, 35, 115, 32);
    for (const double x : {width / 2 - reach, width / 2 + reach}) drill(x, 35, 80, 16);
    return holes;
  };
  for (const int grooves : {0, 5}) {
    const Made made = cast(460, 60, grooves), next = cast(360, 50, grooves);
    for (std::size_t i = 0; i < made.size(); ++i)
      EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << grooves << " grooves, hole " << i;
  }
}

// Each flange stands in line with its neck, and might be that in a longer tank. Their numbers say which is which, also
// where a saddle has moved past some of them.
TEST(UnnamedNozzles, StayOnALongerTankWhoseSaddleHasMoved) {
  const auto weld = [](double length, double saddle) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Tank"));
    QORPartBuilder::AddShaft(tool, {{}, {0, 0, 1}, {1, 0, 0}}, {0, 0, 1, 75, 0, 1, 75, length, 1, 0, length}, QOR2PI);
    Made made;
    for (const double x : {50, 120, 200, 320}) {
      made.push_back(QORPartBuilder::AddPad(tool, {{x, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 10}, 100));
      made.push_back(QORPartBuilder::AddPad(tool, {{x, 0, 95}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 17}, 5));
    }
    const double end = saddle + 20;
    made.push_back(QORPartBuilder::AddPad(tool, {{0, 0, -110}, {1, 0, 0}, {0, 1, 0}},
                                          {saddle, -50, 1, end, -50, 1, end, 50, 1, saddle, 50}, 70));
    return made;
  };
  const Made made = weld(400, 280), next = weld(460, 330);
  for (std::size_t i = 0; i < made.size(); ++i) EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i;
}

// A hole more before them has given each seat the number of the next bore.
TEST(UnnamedRows, TakeNoSeatOfALongerPartForItsBore) {
  const auto drill = [](double length, const std::vector<double>& places, bool hasMore) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bar"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, 40, 1, 0, 40}, 10);
    const auto add = [&](double x, double diameter, double depth) {
      return QORPartBuilder::AddHole(tool, {x, 20, 10}, {0, 0, -1}, diameter, depth);
    };
    if (hasMore) add(8, 5, 10);
    Made holes;
    for (const double x : places) {
      holes.push_back(add(x, 9, 10));
      holes.push_back(add(x, 15, 4));
    }
    return holes;
  };
  const Made made = drill(200, {20, 60, 105, 160}, false), next = drill(260, {20, 75, 140, 215}, true);
  for (std::size_t i = 0; i < made.size(); ++i) {
    const QORFeature* const found = FindCounterpart(made[i], next);
    EXPECT_TRUE(!found || found == QORFeature::Of(next[i])) << i;
  }
}

// Which of the bolts between them are which can't be told.
TEST(UnnamedHoles, AreTheBoreAndTheFirstBoltsAtBothEndsOfAPipeInItsNextSize) {
  struct Size {
    double bore, flange, length;
    int count;
  };
  const auto make = [](const Size& size) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Pipe"));
    const double end = size.length / 2, inner = end - 20, pipe = size.bore / 2 + 10, radius = size.flange / 2;
    QORPartBuilder::AddShaft(tool, {{}, {0, 0, 1}, {1, 0, 0}},
                             ToProfile({0,    -end,  1, radius, -end,  1, radius, -inner, 1, pipe, -inner, 1,
                                        pipe, inner, 1, radius, inner, 1, radius, end,    1, 0,    end}),
                             QOR2PI);
    Made holes{QORPartBuilder::AddHole(tool, {-end, 0, 0}, {1, 0, 0}, size.bore, size.length)};
    for (const int side : {-1, 1})
      for (int i = 0; i < size.count; ++i) {
        const QORMathPoint2D bolt = QORMathPoint2D(radius - 20, 0).Rotated({}, QORPI * (2 * i + 1) / size.count);
        const QORISpecObject_var hole =
            QORPartBuilder::AddHole(tool, {side * end, bolt.x, bolt.y}, {-1.0 * side, 0, 0}, 18, 20);
        if (i % (size.count / 2) == 0) holes.push_back(hole);
      }
    return holes;
  };
  const Size sizes[] = {{50, 165, 178, 4}, {80, 200, 203, 8}, {150, 285, 267, 8}, {200, 340, 292, 12}};
  for (const Size& size : sizes)
    for (const Size& other : sizes) {
      SCOPED_TRACE(testing::Message() << size.bore << " to " << other.bore);
      const Made made = make(size), next = make(other);
      for (std::size_t i = 0; i < made.size(); ++i)
        EXPECT_EQ(FindCounterpart(made[i], next), QORFeature::Of(next[i])) << i;
    }
}

// Also when the covers of a series have other lengths, and other numbers of screws around it.
TEST(UnnamedHoles, AreTheBoreInTheMiddleOfTheNextCover) {
  struct Cover {
    double length, width, thickness, bore, screw;
    int columns, rows;
  };
  const auto make = [](const Cover& cover) {
    const auto& [length, width, thickness, bore, screw, columns, rows] = cover;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Cover"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, thickness);
    const Made made{QORPartBuilder::AddHole(tool, {length / 2, width / 2, thickness}, {0, 0, -1}, bore, thickness)};
    constexpr double edge = 14;
    for (int row = 0; row < rows; ++row)
      for (int column = 0; column < columns; ++column)
        if (row % (rows - 1) == 0 || column % (columns - 1) == 0)
          QORPartBuilder::AddHole(tool,
                                  {edge + column * (length - 2 * edge) / (columns - 1),
                                   edge + row * (width - 2 * edge) / (rows - 1), thickness},
                                  {0, 0, -1}, screw, thickness);
    return made;
  };
  const std::pair<Cover, Cover> cases[] = {{{200, 80, 19, 41, 7, 5, 2}, {290, 150, 10, 40, 7, 2, 3}},
                                           {{240, 190, 8, 35, 8, 4, 3}, {130, 130, 19, 28, 11, 5, 2}},
                                           {{130, 150, 17, 46, 7, 4, 2}, {290, 110, 9, 27, 7, 5, 3}},
                                           {{240, 170, 7, 34, 9, 3, 3}, {280, 100, 12, 20, 8, 5, 2}}};
  for (const auto& [cover, other] : cases) {
    SCOPED_TRACE(testing::Message() << cover.length << " and " << other.length);
    const Made made = make(cover), next = make(other);
    EXPECT_EQ(FindCounterpart(made[0], next), QORFeature::Of(next[0]));
    EXPECT_EQ(FindCounterpart(next[0], made), QORFeature::Of(made[0]));
  }
}

// A wider castor plate has its slots elsewhere, and no screws. Of two bolts, the one that is left stands where it was.
TEST(UnnamedRows, LeaveTheOnlyHoleOfItsSideWhereItIs) {
  const auto make = [](double width, int screws, const std::vector<double>& heights) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Plate"));
    QORPartBuilder::AddPad(tool, {}, {-width, -40, 1, width, -40, 1, width, 40, 1, -width, 40}, 60);
    for (const double x : {10 - width, width - 10})
      for (const double y : {-28, 28})
        QORPartBuilder::AddPad(tool, {}, {x - 6, y - 4, 1, x + 6, y - 4, 1, x + 6, y + 4, 1, x - 6, y + 4}, 60, 1);
    for (int i = 0; i < screws; ++i) QORPartBuilder::AddHole(tool, {20.0 * i - 10, 0, 60}, {0, 0, -1}, 5, 10);
    Made bolts;
    for (const double z : heights) bolts.push_back(QORPartBuilder::AddHole(tool, {0, -40, z}, {0, 1, 0}, 8, 80));
    return bolts;
  };
  const Made next = make(58, 0, {30});
  EXPECT_EQ(FindCounterpart(make(52, 2, {30})[0], next), QORFeature::Of(next[0]));
  const Made two = make(52, 2, {16, 30});
  EXPECT_EQ(FindCounterpart(two[0], next), nullptr);
  EXPECT_EQ(FindCounterpart(two[1], next), QORFeature::Of(next[0]));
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
  QORProductBuilder::AddInstance(root, plate.document, {{}, {-200, 0, 0}});
  const QORIProduct_var instance = QORProductBuilder::AddInstance(root, shelf);
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwDimDimension_var toNearEnd = Create(DrwDimDistance, {{{-200, 20}}, {{0, 20}}}, {-50, -10}),
                                toFarEnd = Create(DrwDimDistance, {{{-200, 20}}, {{950, 20}}}, {400, -50}),
                                toHole = Create(DrwDimDistance, {{{0, 20}}, {{60, 140}, AnnPickAxis}}, {30, -10});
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
  for (const std::vector<int>& order : {std::vector{0, 1, 2, 3, 4, 5}, {4, 2, 0, 5, 3, 1}, {0, 2, 3, 4, 5}}) {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(order, 1.2, 2)->GetDocId()), S_OK);
    for (const int i : order) Expect(sizes[i].first, sizes[i].second + 2);
  }
}

// A dial plate was drawn askew. Its next revision is the other hand, or has other radii, with the same angles.
TEST_F(PartDimension, KeepsTheHourLinesOfADialThatLiesAskew) {
  constexpr double askew = 25, toDegrees = QORRadianToDegree;
  const auto at = [](double degrees, double radius) {
    return QORMathPoint2D(radius * std::sin(degrees / toDegrees), radius * std::cos(degrees / toDegrees));
  };
  const auto draw = [&](int hand, double inner, double outer) {
    QORDocument* const document = QORPartBuilder::CreatePart("Dial");
    const QORMathPoint2D x = at(90 - askew, 1), y = at(-askew, 1);
    const QORMathPlane plane({}, {x.x, x.y, 0}, {y.x, y.y, 0});
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, plane, {-100, -100, 1, 100, -100, 1, 100, 100, 1, -100, 100}, 8);
    for (const auto& [from, to] : {std::pair{-67.37, -48.07}, {-32.73, -20.36}, {-9.77, 0.0}, {9.77, 20.36}}) {
      const QORMathPoint2D corners[] = {at(from, inner), at(from, outer), at(to, outer), at(to, inner)};
      QORRawColldouble profile;
      for (const QORMathPoint2D& corner : corners) {
        if (profile.Size() > 0) profile.Append(1);
        profile.Append(hand * corner.x);
        profile.Append(corner.y);
      }
      QORPartBuilder::AddPad(tool, plane, profile, 8, 1);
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
    const Pick noon{at(-askew, 50)}, first{at(-67.37 - askew, 50)};
    const auto angle = Create(DrwDimAngle, {noon, first}, at(-30 - askew, 70)),
               length = Create(DrwDimLength, {first}, at(-80 - askew, 50));
    QORMoveLinksToDocument(sheet.GetContainer(), draw(hand, inner, outer)->GetDocId());
    Expect(angle, 67.37 / toDegrees);
    Expect(length, outer - inner);
  }
}

// A plate on a round neck, which is drawn first or last. The slots stand where they stood, whatever the ends of these
// do.
TEST_F(PartDimension, KeepsTheSlotsOfAPlateWhoseNextRevisionBeginsWithAnotherBody) {
  const std::vector<double> places{36, 71, 103, 134, 163, 190, 216};
  const auto make = [&](bool beginsWithNeck, std::size_t count) {
    QORDocument* const document = QORPartBuilder::CreatePart("Neck");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const auto addNeck = [&] {
      QORPartBuilder::AddShaft(tool, {{}, {0, -1, 0}, {1, 0, 0}}, {0, 0, 1, 20, 0, 1, 20, 150, 1, 0, 150}, QORPI);
    };
    if (beginsWithNeck) addNeck();
    QORPartBuilder::AddPad(tool, {}, {-50, -60, 1, 300, -60, 1, 300, 60, 1, -50, 60}, 6);
    if (!beginsWithNeck) addNeck();
    for (std::size_t i = 0; i < count; ++i)
      QORPartBuilder::AddPad(tool, {{0, 0, 3}, {1, 0, 0}, {0, 1, 0}},
                             {places[i], -25, 1, places[i] + 1, -25, 1, places[i] + 1, 25, 1, places[i], 25}, 5, 1);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(true, places.size())), Sheet::Top());
  std::vector<QORIDrwDimDimension_var> fromEnd;
  for (const double place : places) fromEnd.push_back(Create(DrwDimDistance, {{{-50, 30}}, {{place, 10}}}, {0, 80}));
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
  for (const std::vector<Plate>& order :
       {std::vector{below, left, right, back, above}, {above, left, right, back, below}}) {
    QORDocument* const block = build(
        {{0, 0, 0, width, depth, height}, {wall, -1, floor, width - 2 * wall, depth - wall + 1, ceiling - floor}}, 1);
    view = sheet.Show(QORPartBuilder::GetRoot(block), Sheet::Front());
    const QORIDrwDimDimension_var tall = Create(DrwDimDistance, {{{500, 0}}, {{500, height}}}, {-200, 1000});
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), build(order, 0)->GetDocId()), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    const double found = tall->GetValue()->GetValue();
    EXPECT_TRUE(IsMarked(tall) || std::abs(found - height) < 1e-6) << found;
  }
}

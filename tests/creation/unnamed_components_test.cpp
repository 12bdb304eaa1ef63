// A cabinet in a kitchen is exchanged for others of the same panels. Nobody has named them, and there are several of
// each kind: all dimensions of the kitchen are right then, or marked.
#include <algorithm>
#include <array>
#include <map>
#include <numeric>
#include <string>

#include "host/features/link_services.h"
#include "tests/creation/unnamed.h"

namespace {

enum Kind { Side, Shelf, Door };
struct Panel {
  Kind kind;
  double x, z;
};

class UnnamedComponents : public PartDimension {
 protected:
  QORIProduct_var Build(const std::vector<Panel>& panels) const {
    const QORIProduct_var cabinet = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Cabinet"));
    for (const auto& [kind, x, z] : panels) QORProductBuilder::AddInstance(cabinet, documents_[kind], {{}, {x, 0, z}});
    return cabinet;
  }
  // Answers its place there, which others can take.
  QORIProduct_var ShowInKitchen(const QORIProduct_var& cabinet) {
    const QORIProduct_var kitchen = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Kitchen"));
    const QORIProduct_var place =
        QORProductBuilder::AddInstance(kitchen, QORILinkableObject_var(cabinet)->GetDocument());
    view = sheet.Show(kitchen, Sheet::Front());
    return place;
  }

 private:
  static QORDocument* Make(const char* name, double width, double height) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), Sheet::Front(),
                           {0, 0, 1, width, 0, 1, width, height, 1, 0, height}, 19);
    return document;
  }

  QORDocument* const documents_[3] = {Make("Side", 19, 720), Make("Shelf", 562, 16), Make("Door", 297, 716)};
};

}  // namespace

TEST_F(UnnamedComponents, AreKnownInEachCabinet) {
  constexpr Panel left{Side, 0, 0}, right{Side, 581, 0}, low{Shelf, 19, 200}, middle{Shelf, 19, 350},
      high{Shelf, 19, 500}, door{Door, 2, 2}, other{Door, 301, 2};
  const QORIProduct_var first = Build({left, right, low, middle, high, door, other}), cabinet = ShowInKitchen(first);
  const auto measureUpTo = [&](const Panel& shelf) {
    return Create(DrwDimDistance, {{{10, 0}}, {{100, shelf.z}}}, {-30, 100});
  };
  const QORIDrwDimDimension_var doors = Create(DrwDimDistance, {{{2, 100}}, {{598, 100}}}, {300, -30}),
                                toLow = measureUpTo(low), toMiddle = measureUpTo(middle), toHigh = measureUpTo(high);
  const struct {
    const char* what;
    QORIProduct_var shown;
    bool hasLow, hasMiddle, hasHigh;
  } cabinets[] = {
      {"without the high shelf", Build({left, right, low, middle, door, other}), true, true, false},
      {"without the low one", Build({left, right, middle, high, door, other}), false, true, true},
      {"without the middle one", Build({left, right, low, high, door, other}), true, false, true},
      {"in another order", Build({other, high, right, low, middle, door, left}), true, true, true},
      {"with a shelf more", Build({left, right, {Shelf, 19, 100}, low, middle, high, door, other}), true, true, true},
      {"the first one", first, true, true, true},
  };
  for (const auto& [what, shown, hasLow, hasMiddle, hasHigh] : cabinets) {
    SCOPED_TRACE(what);
    QORFields(cabinet).SetObject("Reference", shown);
    Expect(doors, 596);
    const struct {
      QORIDrwDimDimension_var dimension;
      bool isThere;
      double height;
    } shelves[] = {{toLow, hasLow, low.z}, {toMiddle, hasMiddle, middle.z}, {toHigh, hasHigh, high.z}};
    for (const auto& [dimension, isThere, height] : shelves)
      if (isThere)
        Expect(dimension, height);
      else
        EXPECT_TRUE(IsMarked(dimension)) << dimension->GetValue()->GetValue() << " to a shelf that is gone from "
                                         << height;
  }
}

// A row of bays between sides, with two shelves in each. The next one has wider bays, and lacks a shelf: so those
// behind it have other numbers, but the sides are still in their order.
TEST_F(UnnamedComponents, AreKnownByTheirNumbersWhateverHasBecomeOfOtherParts) {
  constexpr int bays = 4;
  const auto build = [this](double bay, bool hasAllShelves) {
    std::vector<Panel> panels;
    for (int i = 0; i <= bays; ++i) panels.push_back({Side, i * bay, 0});
    for (int i = 0; i < bays; ++i) {
      panels.push_back({Shelf, i * bay + 19, 200});
      if (i != 1 || hasAllShelves) panels.push_back({Shelf, i * bay + 19, 500});
    }
    return Build(panels);
  };
  const QORIProduct_var row = build(581, true), next = build(610, false), shown = ShowInKitchen(row);
  std::vector<QORIDrwDimDimension_var> widths;
  for (int i = 0; i < bays; ++i)
    widths.push_back(Create(DrwDimDistance, {{{i * 581.0, 100}}, {{(i + 1) * 581.0, 100}}}, {i * 581.0 + 300, -50}));
  for (const QORIDrwDimDimension_var& width : widths) Expect(width, 581);
  QORFields(shown).SetObject("Reference", next);
  for (const QORIDrwDimDimension_var& width : widths) Expect(width, 610);
}

// Two that moved along one axis have changed places, too: a part that is still there isn't taken for the other one.
TEST_F(UnnamedComponents, AreKnownByTheirPartsWhereTheyHaveChangedPlaces) {
  const QORIProduct_var before = Build({{Side, 0, 0}, {Shelf, 100, 0}, {Shelf, 800, 0}}),
                        after = Build({{Side, 100, 50}, {Shelf, 0, 50}, {Shelf, 800, 50}}),
                        cabinet = ShowInKitchen(before);
  const QORIDrwDimDimension_var distance = Create(DrwDimDistance, {{{0, 100}}, {{800, 10}}}, {50, 900});
  Expect(distance, 800);
  QORFields(cabinet).SetObject("Reference", after);
  Expect(distance, 700);
}

// A door hangs where a side stood, and all others are elsewhere, too.
TEST_F(UnnamedComponents, DoNotTakeAnotherPartInTheirPlaceForOneThatIsStillThere) {
  const QORIProduct_var before = Build(
                            {{Shelf, 0, 0}, {Side, 0, 100}, {Side, 200, 100}, {Door, 400, 100}, {Door, 800, 100}}),
                        after = Build(
                            {{Shelf, 0, 0}, {Side, 1500, 130}, {Side, 1700, 160}, {Door, 0, 100}, {Door, 900, 140}}),
                        cabinet = ShowInKitchen(before);
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 300}}, {{19, 300}}}, {10, 900});
  Expect(width, 19);
  QORFields(cabinet).SetObject("Reference", after);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(width) || width->GetValue()->GetValue() == 19) << width->GetValue()->GetValue();
}

// Of a cabinet, some are gone, all are elsewhere, or were put in in another order.
TEST_F(UnnamedComponents, AreKnownTogetherByTheFewestChanges) {
  const QORIProduct_var before = Build({{Side, 0, 0},
                                        {Side, 600, 0},
                                        {Shelf, 19, 100},
                                        {Shelf, 19, 200},
                                        {Shelf, 19, 350},
                                        {Shelf, 19, 500},
                                        {Door, 2, 2}});
  const struct {
    const char* what;
    QORIProduct_var shown;
    double width, low, middle, high;
  } revisions[] = {
      {"wider, without the lowest shelf, and with others higher",
       Build({{Side, 0, 0}, {Side, 700, 0}, {Shelf, 19, 200}, {Shelf, 19, 380}, {Shelf, 19, 530}, {Door, 2, 2}}), 700,
       200, 380, 530},
      {"begun with its door, and with all shelves higher",
       Build({{Side, 0, 0},
              {Door, 2, 2},
              {Side, 700, 0},
              {Shelf, 19, 110},
              {Shelf, 19, 210},
              {Shelf, 19, 380},
              {Shelf, 19, 530}}),
       700, 210, 380, 530}};
  for (const auto& [what, shown, width, low, middle, high] : revisions) {
    SCOPED_TRACE(what);
    const QORIProduct_var cabinet = ShowInKitchen(before);
    const std::pair<QORIDrwDimDimension_var, double> all[] = {
        {Create(DrwDimDistance, {{{0, 50}}, {{600, 50}}}, {300, -30}), width},
        {Create(DrwDimDistance, {{{10, 0}}, {{100, 200}}}, {-30, 100}), low},
        {Create(DrwDimDistance, {{{10, 0}}, {{100, 350}}}, {-30, 100}), middle},
        {Create(DrwDimDistance, {{{10, 0}}, {{100, 500}}}, {-30, 100}), high}};
    QORFields(cabinet).SetObject("Reference", shown);
    for (const auto& [dimension, value] : all) Expect(dimension, value);
  }
}

// The pins of a lock are taken from one stock, and stand in the order of its key. Those of another key have as many
// pins in the same chambers, some of which seem to have moved on together.
TEST_F(UnnamedComponents, StayInTheirChambersWhereOthersOfTheSameStockStandThere) {
  constexpr int shortest = 1, longest = 6, count = 5;
  constexpr double pitch = 4, width = 3;
  std::map<int, QORDocument*> stock;
  for (int length = shortest; length <= longest; ++length) {
    QORDocument* const pin = stock[length] = QORPartBuilder::CreatePart(("Pin " + std::to_string(length)).c_str());
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(pin), {},
                           {0, 0, 1, width, 0, 1, width, 1.0 * length, 1, 0, 1.0 * length}, width);
  }
  using Key = std::array<int, count>;
  const auto build = [&](const Key& key) {
    const QORIProduct_var lock = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Lock"));
    for (int i = 0; i < count; ++i) QORProductBuilder::AddInstance(lock, stock.at(key[i]), {{}, {i * pitch, 0, 0}});
    return lock;
  };
  constexpr Key first{3, 5, 2, 6, 4};
  for (const Key& key : {Key{5, 3, 6, 2, 4}, {2, 6, 4, 3, 5}, {1, 2, 3, 4, 5}, {3, 3, 5, 5, 2}, {3, 5, 2, 4, 6}}) {
    SCOPED_TRACE(testing::PrintToString(key));
    const QORIProduct_var door = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Door")),
                          lock =
                              QORProductBuilder::AddInstance(door, QORILinkableObject_var(build(first))->GetDocument());
    view = sheet.Show(door, Sheet::Top());
    std::vector<QORIDrwDimDimension_var> lengths, pitches;
    for (int i = 0; i < count; ++i) {
      const double x = i * pitch;
      lengths.push_back(Create(DrwDimDistance, {{{x + 1, 0}}, {{x + 1, 1.0 * first[i]}}}, {x + 1, 1}));
      if (i > 0) pitches.push_back(Create(DrwDimDistance, {{{x - pitch, 0.5}}, {{x, 0.5}}}, {x, -5}));
    }
    const QORIProduct_var next = build(key);
    QORFields(lock).SetObject("Reference", next);
    for (int i = 0; i < count; ++i) Expect(lengths[i], key[i]);
    for (const QORIDrwDimDimension_var& each : pitches) Expect(each, pitch);
  }
}

// A duct of equal pieces, of which one has a branch, ends at a wall. In the next revision the branch comes one piece
// later, and the duct may be higher as well.
TEST_F(UnnamedComponents, StayInADuctWhoseBranchComesLater) {
  constexpr Kind piece = Shelf, branch = Door;
  constexpr double length = 600;
  const auto build = [&](const std::array<Kind, 4>& kinds, double height) {
    std::vector<Panel> duct{{Side, -100, 0}};
    for (const Kind kind : kinds) duct.push_back({kind, length * static_cast<double>(duct.size() - 1), height});
    return Build(duct);
  };
  const QORIProduct_var before = build({piece, branch, piece, piece}, 0);
  for (const double height : {0, 50}) {
    SCOPED_TRACE(height);
    const QORIProduct_var duct = ShowInKitchen(before);
    const QORIDrwDimDimension_var fromWall = Create(DrwDimDistance, {{{-100, 300}}, {{0, 10}}}, {-50, -30}),
                                  toLast = Create(DrwDimDistance, {{{0, 10}}, {{3 * length, 10}}}, {300, -90}),
                                  toBranch = Create(DrwDimDistance, {{{0, 10}}, {{length, 10}}}, {300, -60});
    for (const QORIProduct_var& shown : {build({piece, piece, branch, piece}, height), before}) {
      QORFields(duct).SetObject("Reference", shown);
      Expect(fromWall, 100);
      Expect(toLast, 3 * length);
      Expect(toBranch, length);
    }
  }
}

// Ten frames between two walls, and twelve at another pitch in the next size. As it happens, the fifth place is as far
// from the far wall as the seventh one there.
TEST_F(UnnamedComponents, AreNotTakenForOthersThatAreAsFarFromTheEndOfTheirRow) {
  constexpr Kind wall = Door, frame = Side;
  const auto build = [this](double width, int count, double start, double pitch) {
    std::vector<Panel> panels{{wall, -297, 0}, {wall, width, 0}};
    for (int i = 0; i < count; ++i) panels.push_back({frame, start + i * pitch, 0});
    return Build(panels);
  };
  const QORIProduct_var next = build(487, 12, 42, 37.5), box = ShowInKitchen(build(400, 10, 40, 35));
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 100}}, {{400, 100}}}, {200, -50}),
                                toFifth = Create(DrwDimDistance, {{{0, 100}}, {{180, 100}}}, {100, -90});
  QORFields(box).SetObject("Reference", next);
  Expect(width, 487);
  EXPECT_TRUE(IsMarked(toFifth) || toFifth->GetValue()->GetValue() == 192) << toFifth->GetValue()->GetValue();
}

// In a beehive, a second brood box takes the place of the queen excluder, which lies on top of it then, below fewer
// boxes for honey.
TEST_F(UnnamedComponents, GoWithTheirPartWhereAnotherOneIsPutInTheirPlace) {
  constexpr int floor = 50, brood = 244, excluder = 10, honey = 146, roof = 80;
  std::map<int, QORDocument*> parts;
  for (const int height : {floor, brood, excluder, honey, roof}) {
    parts[height] = QORPartBuilder::CreatePart(("Box " + std::to_string(height)).c_str());
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(parts[height]), {}, {0, 0, 1, 400, 0, 1, 400, 500, 1, 0, 500},
                           height);
  }
  const auto stack = [&parts](const std::vector<int>& heights) {
    const QORIProduct_var hive = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Hive"));
    double bottom = 0;
    for (const int height : heights) {
      QORProductBuilder::AddInstance(hive, parts.at(height), {{}, {0, 0, bottom}});
      bottom += height;
    }
    return hive;
  };
  const struct {
    const char* what;
    std::vector<int> before, after;
  } hives[] = {
      {"a second brood box",
       {floor, brood, excluder, honey, honey, honey, honey, roof},
       {floor, brood, brood, excluder, honey, honey, roof}},
      {"changed places", {excluder, brood, roof}, {brood, excluder, roof}},
  };
  for (const auto& [what, before, after] : hives) {
    SCOPED_TRACE(what);
    const QORIProduct_var first = stack(before);
    view = sheet.Show(first, Sheet::Front());
    const double bottom = std::accumulate(before.begin(), std::ranges::find(before, excluder), 0.0);
    const QORIDrwDimDimension_var thickness = Create(DrwDimLength, {{{0, bottom + excluder / 2.0}}}, {-50, bottom});
    for (const QORIProduct_var& shown : {stack(after), first}) {
      QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(shown)->GetDocument()->GetDocId());
      Expect(thickness, excluder);
    }
    QORDeleteFeature(view);
  }
}

// The parts of a hearing aid are put together in reverse for the next size, which is the other hand, or has all of them
// at the other end. Two that show one part are known by what the others tell of that, or by nothing.
TEST(SmallComponents, AreKnownOrGoneInTheOtherHandOfTheNextSize) {
  constexpr double length = 30, width = 12;
  struct Component {
    int part;
    double x, y, xThere, yThere;
  };
  using Components = std::vector<Component>;
  std::vector<QORDocument*> parts;
  for (const double size : {1.0, 1.3, 1.6, 1.9, 2.2}) {
    parts.push_back(QORPartBuilder::CreatePart(std::to_string(size).c_str()));
    const QORRawColldouble profile{0, 0, 1, size, 0, 1, size, 1, 1, 0, 1};
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(parts.back()), {{-size / 2, -0.5, 0}, {1, 0, 0}, {0, 1, 0}}, profile,
                           0.5);
  }
  const auto build = [&](const Components& components, bool isNext, bool isReversed, bool isAtOtherEnd) {
    const QORIProduct_var aid = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Aid"));
    Made made(components.size());
    for (std::size_t i = 0; i < made.size(); ++i) {
      const std::size_t each = isReversed ? made.size() - 1 - i : i;
      const auto& [part, x, y, xThere, yThere] = components[each];
      const QORMathVector next(isAtOtherEnd ? length - xThere : xThere, width - yThere, 0);
      made[each] = QORProductBuilder::AddInstance(aid, parts[part], {{}, isNext ? next : QORMathVector(x, y, 0)});
    }
    return made;
  };
  const Components inOtherHand{{4, 14.9, 1.9, 15.5, 1.9},    {3, 14.55, 10.45, 15.15, 10.45},
                               {0, 9.2, 7.55, 9.55, 7.55},   {1, 2, 5.75, 2.1, 5.75},
                               {2, 4.2, 8.2, 4.35, 8.2},     {1, 14.85, 5.8, 15.45, 5.8},
                               {3, 28.35, 2.35, 29.5, 2.35}, {4, 17.65, 2.05, 18.35, 2.05}};
  ExpectCounterparts(build(inOtherHand, false, false, false), build(inOtherHand, true, true, false));
  const Components atOtherEnd[] = {{{0, 24.2, 2.6, 24.6, 2.6},
                                    {2, 25.6, 9.55, 26, 9.55},
                                    {0, 2.6, 3.75, 2.6, 3.75},
                                    {0, 13.4, 1.75, 13.4, 1.75},
                                    {1, 19.75, 6.8, 20.15, 6.8},
                                    {4, 22.2, 10.25, 22.6, 10.25},
                                    {1, 12.7, 4.05, 12.7, 4.05}},
                                   {{4, 2.5, 7, 2.65, 7},
                                    {1, 26.6, 5.95, 26.4, 5.7},
                                    {3, 2.5, 9.8, 2.4, 9.65},
                                    {3, 18.35, 4.7, 18.55, 4.55},
                                    {2, 7.7, 8.3, 7.9, 8.3},
                                    {3, 1.95, 3.15, 1.8, 3.2},
                                    {2, 6.6, 2.25, 6.55, 2.3}}};
  for (const Components& components : atOtherEnd) {
    const Made made = build(components, false, false, false), next = build(components, true, false, true);
    for (std::size_t i = 0; i < made.size(); ++i) ExpectNoOther(made[i], next, i);
  }
}

namespace {

// The boards of a rink: panels and gates in a row, with a post behind each.
class Boards : public testing::Test {
 protected:
  // First all panels, then the gates, then the posts.
  Made Build(double width, const std::vector<bool>& areGates) const {
    QORDocument* const panel = Make("Panel", width);
    std::vector<double> places[3];
    double x = 0;
    for (const bool isGate : areGates) {
      places[isGate].push_back(x);
      x += (isGate ? gateWidth : width) + joint;
      places[2].push_back(x);
      x += postWidth + joint;
    }
    const QORIProduct_var boards = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Boards"));
    QORDocument* const parts[] = {panel, gate_, post_};
    for (int i = 0; i < 3; ++i)
      for (const double place : places[i]) QORProductBuilder::AddInstance(boards, parts[i], {{}, {place, 0, 0}});
    Made components;
    for (const QORBaseUnknown_var& each : QORFields(boards).GetObjects("Instances")) components.push_back(each);
    return components;
  }

 private:
  static constexpr double gateWidth = 90, postWidth = 6, joint = 0.5;
  static QORDocument* Make(const char* name, double width) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {0, 0, 1, width, 0, 1, width, 10, 1, 0, 10}, 107);
    return document;
  }
  QORDocument *const gate_ = Make("Gate", gateWidth), *const post_ = Make("Post", postWidth);
};

}  // namespace

// Two gates with their posts look alike. The wider panels have moved both of them, and a post far away has by chance
// gone as far as from the one gate to the other.
TEST_F(Boards, KeepTheirGatesApartWhenTheirPanelsGetWider) {
  const std::vector<bool> areGates{false, false, false, false, false, true, false, true};
  for (const double width : {180, 210})
    ExpectCounterparts(Build(150, areGates), Build(width, areGates), testing::Message() << width);
}

// From the old place of the gate to the new one, that looks like the mirror image.
TEST_F(Boards, KeepTheirOrderWhenTheirGateIsPutInElsewhere) {
  const auto build = [this](int count, int gate) {
    std::vector<bool> areGates(count);
    areGates[gate] = true;
    Made boards = Build(240, areGates);
    boards.resize(count);  // posts may have gone with the gate, or stand where they stood
    return boards;
  };
  for (const auto& [count, from, to] : {std::array{8, 6, 2}, {8, 1, 4}, {10, 2, 6}, {11, 8, 3}})
    ExpectCounterparts(build(count, from), build(count, to),
                       testing::Message() << "gate " << from << " of " << count << " at " << to);
}

// Random parts, exchanged for their mirror images and back: nothing that a drawing says of them changes.
#include <gtest/gtest.h>

#include "host/features/undo.h"
#include "tests/creation/part_scene.h"
#include "tests/truth/designer.h"
#include "tests/truth/mirrored_part.h"

namespace {

// Round legs, each from the end of the one before it.
std::vector<Feature> DrawTube(Designer& designer) {
  std::vector<Feature> legs;
  const bool isFlat = designer.Chance(0.4);
  const double radius = designer.Between(3, 8);
  Point at;
  Vector along(1, 0, 0);
  for (int number = 1, count = 3 + designer.Pick(4); number <= count; ++number) {
    const double length = designer.Between(50, 150);
    const Vector across = Cross(along, {0.1, 0.2, 1});
    legs.push_back(
        {number, Feature::Pad, false, Frame(at, across, Cross(along, across)), {5, 0, 0, radius}, length, {}});
    at += length * along;
    Vector next;
    do {
      next = {designer.Between(-1, 1), designer.Between(-1, 1), isFlat ? 0 : designer.Between(-1, 1)};
    } while (next.Norm() < 0.2 || std::abs(next * along) > 0.9 * next.Norm());
    along = next / next.Norm();
  }
  return legs;
}

class LeftHandPart {
 public:
  enum Kind { AnyPart, OneElement, BentTube };
  LeftHandPart(int day, Kind kind) : kind_(kind), designer_(static_cast<unsigned>(day)) {}

  // How many values were compared.
  int Play() {
    const auto [features, mirror] = Draw();
    const QORISpecObject_var right = MakePart(features), left = MakePart(mirror(features));
    if (!right || !left) return 0;
    Show(right);
    Exchange(left, "left hand");
    QORProductBuilder::Move(instance_, {{}, QORMathVector(7, -4, 9)});
    Check("moved");
    Exchange(right, "right hand again");
    QORUndoManager::Begin();
    Exchange(left, "left hand again");
    QORUndoManager::Commit();
    QORDocument* const drawing = QORILinkableObject_var(sheet_.GetContainer())->GetDocument();
    drawing->Close();
    drawing->Load();
    Check("loaded");
    for (const auto& [go, when] : {std::pair(&QORUndoManager::Undo, "undone"), {&QORUndoManager::Redo, "redone"}}) {
      EXPECT_EQ(go(), S_OK);
      Check(when);
    }
    return compared_;
  }
  // All lengths grow with the part, whichever hand it has.
  int PlayNextSize() {
    constexpr double factor = 1.5;
    const auto [features, mirror] = Draw();
    const std::vector<Feature> larger = Enlarge(features, factor);
    const QORISpecObject_var right = MakePart(features), next = MakePart(larger), left = MakePart(mirror(larger));
    if (!right || !next || !left) return 0;
    Show(right);
    for (const auto& [part, when] : {std::pair(left, "next left hand"),
                                     {right, "from there"},
                                     {next, "next size"},
                                     {left, "its left hand"},
                                     {right, "back again"}}) {
      factor_ = part == right ? 1 : factor;
      Exchange(part, when);
    }
    return compared_;
  }
  void ExchangeWhileTilted() {
    if (!right_) return;
    Turn(0.3);
    QORFields(instance_).SetObject("Reference", right_);
    QORUpdateContainer(sheet_.GetContainer());
    Turn(0);
    Check("right hand, exchanged while the views were tilted");
  }

 private:
  struct Dimension {
    bool IsMarked() const { return ::IsMarked(made); }
    // Where two round faces graze, the kernel ends their common edge by so much elsewhere in the mirror image.
    bool Reads(double wanted) const { return !IsMarked() && std::abs(made->GetValue()->GetValue() - wanted) < 2e-3; }

    std::string what;
    QORIDrwDimDimension_var made;
    double value;
  };

  std::pair<std::vector<Feature>, Mirror> Draw() {
    std::vector<Feature> features = kind_ == BentTube ? DrawTube(designer_) : designer_.Draw();
    const int axis = designer_.Pick(3);
    return {std::move(features), {axis, designer_.Chance(0.5)}};
  }
  void Show(const QORISpecObject_var& right) {
    right_ = right;
    instance_ = QORProductBuilder::AddInstance(root_, QORILinkableObject_var(right)->GetDocument());
    for (const QORMathPlane& plane : {Sheet::Top(), Sheet::Front(), Sheet::Side()}) {
      views_.emplace_back(sheet_.Show(root_, plane), plane);
      Measure(views_.back().first);
    }
    QORUpdateContainer(sheet_.GetContainer());
    std::erase_if(dimensions_, [](const Dimension& each) { return !each.Reads(each.value); });
  }
  ItemPick Pick(const QORList<QORIDrawItem_var>& items) {
    const QORIDrawItem_var item = items[1 + designer_.Pick(items.Size())];
    QORMathPoint2D at;
    if (const IDMPoint2D_var point = item) {
      point->GetPointData(&at.x);
      return {item, at};
    }
    const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
    const double place = designer_.Between(0.05, 0.95);
    if (drawn.GetGeometryType() == d2Line)
      at = drawn.GetStartPoint() + place * (drawn.GetEndPoint() - drawn.GetStartPoint());
    else if (!drawn.GetObject() || FAILED(drawn.GetPointAtAnnParam(place, at)))
      return {};
    return {item, at};
  }
  void Measure(const QORIView_var& view) {
    const auto items = Sheet::ItemsOf(view);
    constexpr int attempts = 12;
    for (int attempt = 0; attempt < attempts; ++attempt)
      kind_ == OneElement ? MeasureOne(view, Pick(items)) : MeasureTwo(view, Pick(items), Pick(items));
  }
  void MeasureOne(const QORIView_var& view, const ItemPick& pick) {
    constexpr QORDrwDimType kinds[] = {DrwDimLength, DrwDimLengthCurvilinear, DrwDimRadius, DrwDimDiameter,
                                       DrwDimDiameterCylinder};
    const QORDrwDimType kind = kinds[designer_.Pick(5)];
    if (pick.item && !IDMPoint2D_var(pick.item)) Add("size", CreateDimension(view, kind, {pick}, pick.point), {pick});
  }
  void MeasureTwo(const QORIView_var& view, const ItemPick& first, const ItemPick& second) {
    const bool isAngle = designer_.Chance(kind_ == BentTube ? 1 : 0.3);
    if (!first.item || !second.item || first.item == second.item) return;
    if (isAngle && (IDMPoint2D_var(first.item) || IDMPoint2D_var(second.item))) return;
    Add(isAngle ? "angle" : "distance",
        CreateDimension(view, isAngle ? DrwDimAngle : DrwDimDistance, {first, second}, first.point), {first, second});
  }
  void Add(const char* name, const QORIDrwDimDimension_var& made, const std::vector<ItemPick>& picks) {
    if (!made) return;
    std::ostringstream what;
    what << name << " at";
    for (const ItemPick& pick : picks) what << ' ' << pick.point.x << ' ' << pick.point.y;
    dimensions_.push_back({what.str(), made, made->GetValue()->GetValue()});
  }
  void Turn(double radians) {
    for (const auto& [view, plane] : views_)
      view->GetGenerationData()->SetPlane(QORMathTransformation::Rotation({Point(), Vector(1, 2, 3)}, radians) * plane);
    QORUpdateContainer(sheet_.GetContainer());
  }
  void Exchange(const QORISpecObject_var& part, const char* when) {
    QORFields(instance_).SetObject("Reference", part);
    Check(when);
  }
  void Check(const char* when) {
    QORUpdateContainer(sheet_.GetContainer());
    for (const Dimension& each : dimensions_) {
      if (each.IsMarked()) continue;
      ++compared_;
      const double wanted = each.made->GetDimensionType() == DrwDimAngle ? each.value : factor_ * each.value;
      EXPECT_TRUE(each.Reads(wanted)) << when << ", the " << each.what << " reads " << each.made->GetValue()->GetValue()
                                      << " for " << wanted;
    }
  }

  const Kind kind_;
  Designer designer_;
  const QORIProduct_var root_ = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORISpecObject_var right_;  // null: the day has no part
  QORIProduct_var instance_;
  const Sheet sheet_;
  std::vector<std::pair<QORIView_var, QORMathPlane>> views_;
  std::vector<Dimension> dimensions_;
  double factor_ = 1;  // by which the part has grown
  int compared_ = 0;
};

// One drawing of a part whose mirror image once read otherwise.
struct KnownPart {
  struct Wanted {
    QORMathPoint2D from, to;
    double value;
    QORDrwDimType kind = DrwDimDistance;
  };
  const char* what;
  std::vector<Feature> features;
  Mirror mirror;
  QORMathPlane plane;
  bool isCut;
  std::vector<Wanted> all;
  std::vector<Feature> left = {};  // made in another way than the mirror makes it
};

std::vector<KnownPart> ListKnownParts() {
  const Frame flat({}, {1, 0, 0}, {0, 1, 0}), upright({50, 30, 0}, {1, 0, 0}, {0, 0, 1});
  const auto at = [](double x, double y, double z) { return Frame({x, y, z}, {1, 0, 0}, {0, 1, 0}); };
  const auto box = [](double x, double y) { return std::vector<double>{0, 0, 1, x, 0, 1, x, y, 1, 0, y}; };
  const double rim = 30 - std::sqrt(44 * 44 - 33 * 33);
  const auto buildStair = [&](double tread) {
    std::vector<Feature> steps;
    for (int i = 0; i < 5; ++i)
      steps.push_back({i + 1, Feature::Pad, false, at(i * tread, 0, 0), box(tread, 90), 16. * (i + 1)});
    return steps;
  };
  return {{"a bore whose inner end also cuts a partition",
           {{1, Feature::Pad, false, flat, box(100, 56), 43},
            {2, Feature::Pad, true, at(10, 8, 6), box(80, 40), 40},
            {3, Feature::Pad, false, at(63, 7, 5), box(5, 42), 20},
            {4, Feature::Hole, true, {{120, 15, 18}, {0, 0, -1}, {0, -1, 0}}, {16, 0}, 85}},
           {0, true},
           Sheet::Front(),
           false,
           {{{0, 8}, {95, 26}, 90}, {{68, 8}, {95, 26}, 22}}},
          {"a bore through a drafted hub",
           {{1, Feature::Shaft, false, upright, {10, 0, 1, 44, 0, 1, 44, 12, 1, 28, 12, 1, 23, 37, 1, 10, 37}, QOR2PI},
            {2, Feature::Pad, true, at(50, 30, -1), {33, -70, 1, 80, -70, 1, 80, 70, 1, 33, 70}, 70},
            {3, Feature::Hole, true, {{50, -40, 27}, {0, 0, -1}, {-1, 0, 0}}, {10, 0}, 70}},
           {2, true},
           Sheet::Side(),
           false,
           {{{rim, 6}, {8, 32}, 6 - rim}, {{rim, 6}, {8, 22}, 4 - rim}}},
          {"a lever in a section",
           {{1, Feature::Pad, false, flat, {5, 21, 30, 13}, 29},
            {2, Feature::Pad, false, flat, {5, 82, 30, 9}, 18},
            {3, Feature::Pad, false, at(0, 0, 3), {21, 21, 1, 82, 26, 1, 82, 34, 1, 21, 39}, 8},
            {4, Feature::Hole, true, {{21, 30, 29}, {0, 1, 0}, {1, 0, 0}}, {12, 0}, 30}},
           {0, false},
           Sheet::Front(),
           true,
           {{{30, 29}, {60, 3}, 26, DrwDimDistanceMin}, {{60, 3}, {30, 29}, 26, DrwDimDistanceMin}}},
          {"a flange with a flat, in a section",
           {{1, Feature::Shaft, false, upright, {10, 0, 1, 49, 0, 1, 49, 10, 1, 24, 10, 1, 20, 37, 1, 10, 37}, QOR2PI},
            {2, Feature::Pad, true, at(93, -40, -1), box(20, 140), 70}},
           {0, false},
           Sheet::Front(),
           true,
           {{{1, 5}, {40, 25}, 39}, {{1, 5}, {93, 5}, 92}}},
          {"the side of a hub, whose web was drawn first and from another corner",
           {{1, Feature::Pad, false, at(0, 30, 0), {5, 0, 0, 13}, 25},
            {2, Feature::Pad, false, at(0, 30, 4), {0, -13, 1, 100, -10, 1, 100, 10, 1, 0, 13}, 8}},
           {0, false},
           Sheet::Front(),
           true,
           {{{13, 2}, {}, 4, DrwDimLength}, {{13, 20}, {}, 13, DrwDimLength}},
           {{1, Feature::Pad, false, at(0, 30, 4), {-100, 10, 1, 0, 13, 1, 0, -13, 1, -100, -10}, 8},
            {2, Feature::Pad, false, at(0, 30, 0), {5, 0, 0, 13}, 25}}},
          {"the rest of a slanting bore, whose rim has another radius at each place",
           {{1, Feature::Pad, false, flat, box(100, 60), 20},
            {2, Feature::Hole, true, {{32, 30, 44}, {0, 1, 0}, {0.8, 0, 0.6}}, {30, 0}, 80},
            {3, Feature::Pad, true, at(52, -1, -1), box(60, 70), 30},
            {4, Feature::Pad, true, at(-1, 34, -1), box(60, 40), 30}},
           {0, false},
           Sheet::Top(),
           false,
           {{{35, 21}, {35, 21}, std::pow(144 + 126.5625, 1.5) / (15 * 18.75), DrwDimRadius}}},
          {"a stair of solid blocks, whose other hand has longer treads",
           buildStair(24),
           {1, false},
           Sheet::Side(),
           false,
           {{{0, 72}, {90, 10}, 90}},
           Mirror{1, false}(buildStair(31))}};
}

TEST_F(PartDimension, SaysTheSameOfItsMirrorImage) {
  for (const auto& [what, features, mirror, plane, isCut, all, redrawn] : ListKnownParts()) {
    SCOPED_TRACE(what);
    const QORISpecObject_var right = MakePart(features), left = MakePart(redrawn.empty() ? mirror(features) : redrawn);
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
    const QORIProduct_var instance = QORProductBuilder::AddInstance(root, QORILinkableObject_var(right)->GetDocument());
    view = sheet.Show(root, plane);
    if (isCut) {
      Sheet::Cut(view, {-10, 30, 110, 30});
      QORUpdateContainer(sheet.GetContainer());
    }
    std::vector<std::pair<QORIDrwDimDimension_var, double>> made;
    for (const auto& [from, to, value, kind] : all) {
      const std::vector<Pick> picks =
          kind == DrwDimRadius || kind == DrwDimLength ? std::vector<Pick>{{from}} : std::vector<Pick>{{from}, {to}};
      made.emplace_back(Create(kind, picks, from), value);
    }
    for (const QORISpecObject_var& part : {left, right}) {
      SCOPED_TRACE(part == left ? "left hand" : "right hand");
      QORFields(instance).SetObject("Reference", part);
      for (const auto& [dimension, value] : made) Expect(dimension, value);
    }
  }
}

// Nothing but the way of its axis tells which end of a turned part is which.
TEST_F(PartDimension, KeepsTheSidesOfABoreInTheNextSizeOfALeftHandFlute) {
  struct Flute {
    double GetRadius(double at) const { return 10 + at * 15 / length; }
    std::vector<Feature> Draw() const {
      return {{1,
               Feature::Shaft,
               false,
               {{}, {0, 1, 0}, {1, 0, 0}},
               {0, 0, 1, 10, 0, 1, 25, length, 1, 0, length},
               QOR2PI,
               {}},
              {2, Feature::Hole, true, {{bore, 0, 40}, {0, 1, 0}, {1, 0, 0}}, {width, 0}, 40, {}}};
    }
    double length, bore, width;
  };
  const Flute first{100, 30, 8}, next{160, 50, 10};
  const QORISpecObject_var right = MakePart(first.Draw()), left = MakePart(Mirror{0, false}(next.Draw()));
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var instance = QORProductBuilder::AddInstance(root, QORILinkableObject_var(right)->GetDocument());
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-200, 0, 200, 0});
  QORUpdateContainer(sheet.GetContainer());
  const QORIDrwDimDimension_var nearSide = Create(DrwDimLength, {{{26, 5}}}, {20, 5}),
                                farSide = Create(DrwDimLength, {{{34, 5}}}, {40, 5}),
                                upToBore = Create(DrwDimLength, {{{10, 11.5}}}, {10, 20});
  for (const auto& [part, flute] : {std::pair(right, first), {left, next}, {right, first}, {left, next}}) {
    SCOPED_TRACE(part == left ? "left hand" : "right hand");
    QORFields(instance).SetObject("Reference", part);
    const double start = flute.bore - flute.width / 2, end = flute.bore + flute.width / 2;
    Expect(nearSide, flute.GetRadius(start));
    Expect(farSide, flute.GetRadius(end));
    Expect(upToBore, std::hypot(start, flute.GetRadius(start) - 10));
  }
}

// Only its bores tell how a tube lies.
TEST_F(PartDimension, IsMeasuredBetweenTheBoresOfATubeHoweverItsNextSizeLies) {
  struct Tube {
    std::vector<Feature> Draw() const {
      std::vector<Feature> features = {{1,
                                        Feature::Shaft,
                                        false,
                                        {{}, {0, 1, 0}, {1, 0, 0}},
                                        {0, 0, 1, 12, 0, 1, 12, length, 1, 0, length},
                                        QOR2PI}};
      for (const double at : bores)
        features.push_back({2, Feature::Hole, true, {{at, 0, 40}, {0, 1, 0}, {1, 0, 0}}, {8, 0}, 40});
      return features;
    }
    double length, bores[2];
  };
  const Tube first{100, {30, 70}}, scaled{150, {45, 105}}, longer{130, {30, 100}};
  const QORISpecObject_var home = MakePart(first.Draw());
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var instance = QORProductBuilder::AddInstance(root, QORILinkableObject_var(home)->GetDocument());
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-200, 0, 200, 0});
  QORUpdateContainer(sheet.GetContainer());
  const QORIDrwDimDimension_var before = Create(DrwDimLength, {{{10, 12}}}, {10, 20}),
                                between = Create(DrwDimLength, {{{50, 12}}}, {50, 20});
  const auto show = [&](const Tube& tube, const QORISpecObject_var& part) {
    QORFields(instance).SetObject("Reference", part);
    Expect(before, tube.bores[0] - 4);
    Expect(between, tube.bores[1] - tube.bores[0] - 8);
  };
  for (const int axis : {0, 1, 2})
    for (const Tube& next : {scaled, longer}) {
      SCOPED_TRACE(testing::Message() << next.length << " long, mirrored along axis " << axis);
      show(next, MakePart(Mirror{axis, false}(next.Draw())));
      show(first, home);
    }
}

// Both sides of a cover are alike, but one of them lies on its base.
TEST_F(PartDimension, KeepsTheUpperSideOfALeftHandCover) {
  const auto make = [](const Frame& frame, const std::vector<double>& profile, double height) {
    return MakePart({{1, Feature::Pad, false, frame, profile, height}});
  };
  const Vector x(1, 0, 0), y(0, 1, 0);
  const QORISpecObject_var base = make({{-200, 0, -50}, x, y}, {0, 0, 1, 400, 0, 1, 400, 60, 1, 0, 60}, 30),
                           right = make({}, {0, 0, 1, 100, 0, 1, 100, 48, 1, 88, 60, 1, 0, 60}, 6),
                           left = make({{0, 0, 6}, x, -y}, {0, 0, 1, -100, 0, 1, -100, -48, 1, -88, -60, 1, 0, -60}, 6);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Housing"));
  QORProductBuilder::AddInstance(root, QORILinkableObject_var(base)->GetDocument());
  const QORIProduct_var cover = QORProductBuilder::AddInstance(root, QORILinkableObject_var(right)->GetDocument());
  view = sheet.Show(root, Sheet::Front());
  const QORIDrwDimDimension_var upper = Create(DrwDimDistance, {{{-100, -20}}, {{50, 6}}}, {-100, 0}),
                                lower = Create(DrwDimDistance, {{{-100, -20}}, {{50, 0}}}, {-110, 0});
  for (const QORISpecObject_var& part : {left, right}) {
    SCOPED_TRACE(part == left ? "left hand" : "right hand");
    QORFields(cover).SetObject("Reference", part);
    Expect(upper, 26);
    Expect(lower, 20);
  }
}

void PlayDays(LeftHandPart::Kind kind, int least) {
  int first = 1, last = 4, compared = 0;
  if (const char* days = std::getenv("DAYS")) {
    ASSERT_EQ(std::sscanf(days, "%d %d", &first, &last), 2) << "the first and the last day are wanted";
  }
  for (int day = first; day <= last; ++day) {
    SCOPED_TRACE(testing::Message() << "day " << day);
    LeftHandPart part(day, kind);
    compared += part.Play();
    part.ExchangeWhileTilted();
  }
  EXPECT_GT(compared, least * (last - first + 1));
}

// Distances that the left hand has lost, or that had another edge while the views were tilted.
TEST(RandomDrawing, BringsItsDistancesBackFromTheLeftHand) {
  for (const int day : {10, 1224}) {
    SCOPED_TRACE(testing::Message() << "day " << day);
    LeftHandPart part(day, LeftHandPart::AnyPart);
    EXPECT_GT(part.Play(), 50);
    part.ExchangeWhileTilted();
  }
}
// They end at a piece of an edge, at the seam of a bore, in the corner of a face, at the end of an outline or of an
// elliptic rim, or where a closed rim begins: once, and twice across its bore.
TEST(RandomDrawing, HasDistancesThatGrowWithTheNextSizeOfTheLeftHandPart) {
  for (const int day : {40, 199, 160, 281, 361, 304, 521}) {
    SCOPED_TRACE(testing::Message() << "day " << day);
    EXPECT_GT(LeftHandPart(day, LeftHandPart::AnyPart).PlayNextSize(), 50);
  }
}
TEST(RandomDrawing, HasRadiiOfBendsThatGrowWithTheNextSizeOfTheLeftHandPart) {
  for (const int day : {509, 525}) {
    SCOPED_TRACE(testing::Message() << "day " << day);
    EXPECT_GT(LeftHandPart(day, LeftHandPart::OneElement).PlayNextSize(), 20);
  }
}
TEST(RandomDrawing, SaysTheSameOfTheLeftHandPart) { PlayDays(LeftHandPart::AnyPart, 50); }
TEST(RandomDrawing, HasTheSameSizesInTheLeftHandPart) { PlayDays(LeftHandPart::OneElement, 50); }
TEST(RandomDrawing, HasTheSameAnglesInTheLeftHandTube) { PlayDays(LeftHandPart::BentTube, 10); }

}  // namespace

// Assemblies exist in two hands, which share what looks alike in the mirror: a drawing of the one is led to the other.
#include <array>
#include <cmath>
#include <functional>

#include "host/features/fields.h"
#include "host/features/undo.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

// A corner sofa: a couch with one arm, which has its left hand, and then a seat and the other arm, which are the same.
struct Sofa {
  // Mirrors a place along the sofa. A part is placed by its low end, so its width goes off as
  // well: in a left sofa of 1850, the arm that starts at 1650 and is 200 wide gets 1850 - 1650 -
  // 200 = 0. Without a width, a single point is mirrored.
  double X(double x, double partWidth = 0) const { return isLeft ? GetWidth() - x - partWidth : x; }
  double GetWidth() const { return couch + seat + arm; }

  static constexpr double couch = 950, arm = 200, depth = 900;
  // Braces such as Sofa{true, 800} fill this and the seat, in this order. The constants above are
  // static and take no part in it.
  bool isLeft = false;
  double seat = 700;
};

using Modules = std::array<QORDocument*, 2>;  // the seat and the arm

// Each call makes new documents, even for the same seat. Two sofas share their modules only if
// they are built from the same result.
Modules MakeModules(double seat) {
  const auto make = [](const char* name, double width, double depth) {
    QORDocument* const part = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {}, {0, 0, 1, width, 0, 1, width, depth, 1, 0, depth}, 400);
    return part;
  };
  // The seat is 10 narrower than the room it gets, which leaves 5 free on either side when it is
  // placed.
  return {make("Seat", seat - 10, Sofa::depth), make("Arm", Sofa::arm, Sofa::depth + 50)};
}

// The couch reaches 600 farther to the front than the others. It was drawn from there, or from the front of these.
constexpr double front = -600;
// The couch is made anew in each call, while the modules are those of the caller. Where the couch
// has its origin makes no difference to where it stands: what is taken off in its sketch is added
// again when it is placed.
QORIProduct_var Build(const Sofa& sofa, const Modules& modules, double couchOrigin = front) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Sofa"));
  QORDocument* const couch = QORPartBuilder::CreatePart("Couch");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(couch);
  // Fills a stretch of the couch, which is mirrored within its own 950 for the left hand. So the
  // arm from 0 to 160 gets from 790 to 950, and is at the outer end there too.
  const auto fill = [&](double start, double end, double height) {
    const double low = sofa.isLeft ? Sofa::couch - end : start, high = low + end - start;
    // With the origin at -600 the sketch reaches from 0 to 1500, and with 0 from -600 to 900. Once
    // placed, both reach from -600 to 900.
    const double from = front - couchOrigin, to = Sofa::depth - couchOrigin;
    QORPartBuilder::AddPad(tool, {}, {low, from, 1, high, from, 1, high, to, 1, low, to}, height);
  };
  fill(0, Sofa::couch, 400);
  fill(0, 160, 600);
  const auto put = [&](QORDocument* part, double x, double y, double width) {
    QORProductBuilder::AddInstance(root, part, {{}, {sofa.X(x, width), y, 0}});
  };
  put(couch, 0, couchOrigin, Sofa::couch);
  // For a seat of 700 this fills from 955 to 1645, between the couch that ends at 950 and the arm
  // that starts at 1650.
  put(modules[0], Sofa::couch + 5, 0, sofa.seat - 10);
  put(modules[1], Sofa::couch + sofa.seat, 0, Sofa::arm);
  return root;
}

// Of a gate or truss, as it is seen from the front.
QORDocument* MakeMember(const char* name, const std::vector<QORMathPoint2D>& corners) {
  QORDocument* const part = QORPartBuilder::CreatePart(name);
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), Sheet::Front(), ToProfile(JoinCorners(corners)), -40);
  return part;
}

}  // namespace

// Each size is made once, on the right hand, and then has to follow through all the sofas in turn.
// A wrong side taken in one step is therefore carried into the next ones.
TEST_F(PartDimension, KeepsTheOuterSideOfAnArmInTheOtherHandOfASofa) {
  // In the last one, the couch begins at the place where the other hand has the arm.
  for (const auto& [areShared, couchOrigin] : {std::pair(false, front), {true, front}, {true, 0}}) {
    const Sofa sofa;
    const Modules own = MakeModules(sofa.seat);
    view = sheet.Show(Build(sofa, own, couchOrigin), Sheet::Top());
    const double width = sofa.GetWidth(), armStart = width - Sofa::arm;
    // The right sofa is 1850 wide. These picks measure 1850 over all, 200 for the arm, 690 for the
    // seat and 5 for the gap between these two.
    const QORIDrwDimDimension_var all = Create(DrwDimDistance, {{{0, 300}}, {{width, 300}}}, {900, 1000}),
                                  arm = Create(DrwDimDistance, {{{armStart, 300}}, {{width, 300}}}, {900, 1100}),
                                  seat = Create(DrwDimDistance, {{{955, 300}}, {{armStart - 5, 300}}}, {900, 1200}),
                                  gap = Create(DrwDimDistance, {{{armStart - 5, 300}}, {{armStart, 300}}}, {0, 1200});
    // The steps change the hand alone, then hand and seat together, and the seat by itself is not
    // changed in any of them. The last one goes from a left sofa of 700 to a right one of 800.
    for (const Sofa& next :
         {Sofa{true}, Sofa{false}, Sofa{true, 800}, Sofa{false, 800}, Sofa{true}, Sofa{false, 800}}) {
      SCOPED_TRACE(testing::Message() << (next.isLeft ? "left" : "right") << " hand, seat of " << next.seat
                                      << (areShared ? ", of the same modules" : "") << ", drawn from " << couchOrigin);
      // A seat of another size needs another document, so modules can be shared only between sofas
      // with equal seats.
      const bool hasOwn = areShared && next.seat == sofa.seat;
      const QORIProduct_var there = Build(next, hasOwn ? own : MakeModules(next.seat), couchOrigin);
      LeadTo(there);
      Expect(all, next.GetWidth());
      Expect(arm, Sofa::arm);
      Expect(seat, next.seat - 10);
      Expect(gap, 5);
      // The value alone can't tell at which end the arm was found. The middle of the dimension
      // line must be at 1750 in the first right sofa, and at 100 in the left one.
      const auto [start, end] = GetLineEnds(arm);
      EXPECT_NEAR((start.x + end.x) / 2, next.X(next.GetWidth() - Sofa::arm / 2), 1e-6);
    }
  }
}

// The brace has a part of its own for each hand. In a frame with both stiles, it alone has changed.
TEST_F(PartDimension, KeepsTheAnglesOfABraceInTheOtherHandOfItsGate) {
  // The brace spans the 940 between the stiles, and at 52 degrees it rises by about 1203.
  constexpr double width = 1060, member = 60, steep = 52;
  QORDocument *const stile = MakeMember("Stile", {{0, 0}, {member, 0}, {member, 1800}, {0, 1800}}),
                     *const rail = MakeMember("Rail", {{0, 0}, {width, 0}, {width, member}, {0, member}});
  const auto getRise = [](double degrees) { return (width - 2 * member) * std::tan(degrees * QORDegreeToRadian); };
  // The rail and the stiles are the same documents in every gate, and the brace is made anew each
  // time. The rail is set down by its own height, so its top is at 0, where the foot of the brace
  // stands.
  const auto build = [&](bool isLeft, double degrees, int stiles) {
    const QORIProduct_var gate = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Gate"));
    const double far = width - member, length = far - member, rise = getRise(degrees);
    const auto put = [&](QORDocument* part, double x, double z) {
      QORProductBuilder::AddInstance(gate, part, {{}, {x, 0, z}});
    };
    put(rail, 0, -member);
    // Drawn from its left foot.
    const double up = isLeft ? -rise : rise;
    // In the left hand it starts up at its left end and falls to 0 at the other, which makes it
    // the mirror image of the one that rises from 0.
    put(MakeMember("Brace", {{0, 0}, {length, up}, {length, up + 50}, {0, 50}}), member, isLeft ? rise : 0);
    // A single stile stands at the foot of the brace in either hand: at 0 in the right one, at
    // 1000 in the left one.
    put(stile, isLeft ? far : 0, 0);
    // With two stiles the same two places are taken in both hands. Just their order in the list is
    // exchanged, so the stiles look as they did before.
    if (stiles == 2) put(stile, isLeft ? 0 : far, 0);
    return QORILinkableObject_var(gate)->GetDocument();
  };
  for (const int stiles : {1, 2}) {
    view = sheet.Show(QORProductBuilder::GetRoot(build(false, steep, stiles)), Sheet::Front());
    // Halfway along the lower edge of the brace, which runs from the foot at 60 to the other stile
    // at 1000.
    const QORMathPoint2D brace(member + 470, getRise(steep) / 2);
    // The brace makes 38 degrees with the inner side of the stile and 52 with the top of the rail.
    // These add up to 90 at any slope.
    const QORIDrwDimDimension_var toStile = Create(DrwDimAngle, {{brace}, {{member, 900}}}, {200, 500}),
                                  toRail = Create(DrwDimAngle, {{brace}, {{900, 0}}}, {700, 200});
    // The third step makes the brace flatter as it changes hands, and the last one undoes both at
    // once.
    for (const auto& [isLeft, degrees] : {std::pair(true, steep), {false, steep}, {true, 35.0}, {false, steep}}) {
      SCOPED_TRACE(testing::Message() << stiles << " stiles, " << (isLeft ? "left" : "right") << " hand, " << degrees);
      QORMoveLinksToDocument(sheet.GetContainer(), build(isLeft, degrees, stiles)->GetDocId());
      // Values of angles are in radians. At 35 degrees the one to the stile has to grow to 55.
      Expect(toStile, (90 - degrees) * QORDegreeToRadian);
      Expect(toRail, degrees * QORDegreeToRadian);
    }
  }
}

// A flatter one, where it has become obtuse.
TEST_F(PartDimension, KeepsTheAngleOfAStrutToItsRafterInTheOtherHandOfATruss) {
  // Rafter and strut each span one half of the tie and meet above its middle, at 600.
  constexpr double half = 600;
  const QORIProduct_var tie =
      QORProductBuilder::GetRoot(MakeMember("Tie", {{0, 0}, {2 * half, 0}, {2 * half, 60}, {0, 60}}));
  struct Truss {
    bool isLeft;
    double rafter, strut;  // how far they rise
  };
  // The tie is one shared document, and the two others are made anew for each truss. The tie is
  // set down by its height of 60, so the rafter's foot is at 0.
  const auto build = [&](const Truss& truss) {
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Truss"));
    const auto put = [&](const char* name, double x, double foot, double rise) {
      QORProductBuilder::AddInstance(root, MakeMember(name, {{0, 0}, {half, rise}, {half, rise + 50}, {0, 50}}),
                                     {{}, {x, 0, foot}});
    };
    QORProductBuilder::AddInstance(root, QORILinkableObject_var(tie)->GetDocument(), {{}, {0, 0, -60}});
    // The outer end of the strut stays above the tie: 800 - 480 = 320 in the steep truss, and 280
    // - 168 = 112 in the flat one.
    const double low = truss.rafter - truss.strut;
    // A member is placed by its left end. In the left hand the rafter's left end is at the top, so
    // it starts there and has a negative rise. The strut does the reverse.
    put("Rafter", truss.isLeft ? half : 0, truss.isLeft ? truss.rafter : 0,
        truss.isLeft ? -truss.rafter : truss.rafter);
    put("Strut", truss.isLeft ? 0 : half, truss.isLeft ? low : truss.rafter, truss.isLeft ? truss.strut : -truss.strut);
    return root;
  };
  // What is left of a straight angle below the peak when both slopes are taken off. The steep
  // truss has 180 - 53.1 - 38.7, about 88.2 degrees, and the flat one 180 - 25.0 - 15.6, about
  // 139.3.
  const auto getAngle = [](const Truss& truss) {
    return QORPI - std::atan(truss.rafter / half) - std::atan(truss.strut / half);
  };
  const Truss steep{false, 800, 480}, flat{true, 280, 168};
  view = sheet.Show(build(steep), Sheet::Front());
  // Both picks are halfway along the lower edges: the rafter is at 400 there, and the strut at
  // 560, between 800 and 320.
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{half / 2, 400}}, {{1.5 * half, 560}}}, {half, 500});
  for (const Truss& next : {flat, steep}) {
    QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(build(next))->GetDocument()->GetDocId());
    Expect(angle, getAngle(next));
  }
}

// Both hands share the seat and the arm. The sofa is measured over all, so one end of the size is
// on the arm, whose document isn't at hand while the drawing is led to the left sofa.
TEST_F(PartDimension, KeepsTheOuterSideOfAnArmWhoseDocumentIsClosedMeanwhile) {
  const Sofa sofa;
  const Modules modules = MakeModules(sofa.seat);
  const QORIProduct_var right = Build(sofa, modules), left = Build({true}, modules);
  view = sheet.Show(right, Sheet::Top());
  const QORIDrwDimDimension_var all = Create(DrwDimDistance, {{{0, 300}}, {{sofa.GetWidth(), 300}}}, {900, 1000});
  for (const bool isClosed : {true, false}) {
    // The arm is closed just for the step to the left hand and is loaded again before the size is
    // read. The way back is made with everything loaded.
    if (isClosed) modules[1]->Close();
    LeadTo(isClosed ? left : right);
    if (isClosed) modules[1]->Load();
    Expect(all, sofa.GetWidth());
  }
}

// A leader that points to the arm and a text that is tied to it must go along to the outer side,
// as the dimensions do. They have no value, so their places are compared.
TEST_F(PartDimension, KeepsNotesAtTheOuterSideOfAnArmInTheOtherHandOfASofa) {
  const Sofa sofa;
  const Modules own = MakeModules(sofa.seat);
  view = sheet.Show(Build(sofa, own), Sheet::Top());
  const double width = sofa.GetWidth();
  // Both notes hang on this one item, the side of the arm at 1850.
  const QORIDrawItem_var outside = FindItem({width, 300});
  const QORIDrwLeader_var leader = WriteNote(view, {width, 300}, outside);
  QORUnicodeString words = "Seam";
  const QORIDrwAnnotation_var beside =
      QORDrwSimpleTextFactory(view).CreateFeatText(width + 40, 300, JustifyLeft, 3, 1, &words, nullptr);
  // Without this tie the text would be free on the sheet, and the places below would say nothing
  // about the arm. So the test ends if it can't be made.
  ASSERT_EQ(beside->SetAssociativePosition(outside, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  for (const Sofa& next : {Sofa{true}, Sofa{true, 800}, Sofa{false}, Sofa{true, 800}, Sofa{false, 800}}) {
    SCOPED_TRACE(testing::Message() << (next.isLeft ? "left" : "right") << " hand, seat of " << next.seat);
    const QORIProduct_var there = Build(next, next.seat == sofa.seat ? own : MakeModules(next.seat));
    LeadTo(there);
    // The places are read directly from the leader and the text, so the drawing has to be brought
    // up to date first.
    QORUpdateContainer(sheet.GetContainer());
    // The leader's end is at the full width in a right sofa, and at 0 in a left one of any size.
    EXPECT_NEAR(leader->GetPoint(1).x, next.X(next.GetWidth()), 1e-6);
    double x, y;
    beside->GetPosition(x, y);
    // The distance of 40 is mirrored as well, so the text stays outside: at 1890 beside the first
    // right sofa, and at -40 beside each left one.
    EXPECT_NEAR(x, next.X(next.GetWidth() + 40), 1e-6);
    EXPECT_NEAR(y, 300, 1e-6);
  }
}

// The floor of a cupboard looks alike in the mirror, but one hand may have another hole, or lack them. Back in the
// first hand, each size and note is where it was made.
TEST_F(PartDimension, ComesBackToItsSideOfAFloorThatLooksAlikeInOneHandOnly) {
  using Holes = std::vector<double>;
  constexpr double half = 200, row = 100, post = 130;
  // Side is 1 for the right hand and -1 for the left. It mirrors the post alone. Holes are taken
  // as given, so {-150} is near the post in the right hand and far from it in the left.
  const auto build = [&](double side, const Holes& holes) {
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Cupboard"));
    // Returns the tool of the new part, so that the caller can go on working on it. The floor gets
    // its holes that way.
    const auto add = [&root](const char* name, const QORRawColldouble& profile, double height) {
      QORDocument* const part = QORPartBuilder::CreatePart(name);
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {}, profile, height);
      QORProductBuilder::AddInstance(root, part);
      return QORPartBuilder::GetTool(part);
    };
    const QORISpecObject_var floor = add("Floor", {-half, 0, 1, half, 0, 1, half, 250, 1, -half, 250}, 6);
    for (const double x : holes) QORPartBuilder::AddHole(floor, {x, row, 6}, {0, 0, -1}, 10, 6);
    // In the right hand the post reaches from -190 to -130, in the left one from 130 to 190. Its
    // step at 170 makes it unequal, so it isn't its own mirror image.
    const double inner = -side * post, outer = -side * 190, step = -side * 170;
    add("Post", {outer, 20, 1, inner, 20, 1, inner, 60, 1, step, 60, 1, step, 40, 1, outer, 40}, 50);
    return root;
  };
  // None and two at equal distances look alike in the mirror, a single one doesn't.
  const Holes kinds[] = {{}, {-150, 150}, {-150}};
  // Draws the right hand, goes to the left one and back, and checks at the end. Nothing is checked
  // in between, as the left hand may lack the hole that a size was made to.
  const auto comeBack = [&](const Holes& own, const Holes& other, bool isLed) {
    SCOPED_TRACE(testing::Message() << own.size() << " holes, and " << other.size() << " in the other hand, "
                                    << (isLed ? "led to it" : "exchanged in its assembly"));
    const QORIProduct_var right = build(1, own), left = build(-1, other), unit = PutIntoAssembly(right);
    view = sheet.Show(isLed ? right : unit->GetFather(), Sheet::Top());
    std::vector<std::pair<QORIDrwDimDimension_var, double>> sizes;
    // Every size starts at the inner side of the post, at -130. The ends of the floor are 70 and
    // 330 away from it, and holes at -150 and 150 are 20 and 280 away.
    const auto measure = [&](double x, const Pick& to) {
      sizes.emplace_back(Create(DrwDimDistance, {{{-post, 50}}, to}, {0, -30}), std::abs(x + post));
    };
    for (const double x : {-half, half}) measure(x, {{x, 200}});
    // Holes have a diameter of 10, so 5 beyond the row is on their edge. It is the axis that gets
    // measured, which is at x itself.
    for (const double x : own) measure(x, {{x, row + 5}, AnnPickAxis});
    const QORIDrwLeader_var note = WriteNote(view, {-half, 200}, FindItem({-half, 200}));
    for (const QORIProduct_var& next : {left, right}) {
      if (isLed)
        LeadTo(next);
      else
        Exchange(unit, next);
      // Updates in each hand, so that the drawing has been worked out for the left one before it
      // goes back.
      QORUpdateContainer(sheet.GetContainer());
    }
    for (const auto& [size, value] : sizes) Expect(size, value);
    EXPECT_NEAR(note->GetPoint(1).x, -half, 1e-6);
  };
  // All nine pairs are led from one product to the other. In an assembly three of them are tried,
  // in which each kind is once the own and once the other.
  for (const Holes& own : kinds)
    for (const Holes& other : kinds) comeBack(own, other, true);
  for (const auto& [own, other] : {std::pair(0, 2), {1, 0}, {2, 1}}) comeBack(kinds[own], kinds[other], false);
}

namespace {

// What is its own mirror image, such as a post or a wheel, stands in both hands. Whatever is measured on it, or points
// at it, goes over to the mirrored place.
constexpr double post = 60, wheel = 40;

// Two posts and two wheels on a floor whose drain is nearer to one end.
class BothHands : public PartDimension {
 protected:
  struct Component {
    QORDocument* part;
    double x;  // of its lower end
  };
  using Components = std::vector<Component>;

  // Parts are drawn with their lower end at 0, mostly, so that a component's x is where it begins.
  // Tests that need another origin give a profile that has it.
  static QORDocument* Make(const char* name, const std::vector<double>& profile, double height) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, ToProfile(profile), height);
    return document;
  }
  static QORDocument* MakePost(const char* name) { return Make(name, {0, 0, 1, post, 0, 1, post, 60, 1, 0, 60}, 700); }
  // A circle of radius 20 about x = 20. It reaches from 0 to 40 and so begins at 0, as a post
  // does.
  static QORDocument* MakeWheel(const char* name) { return Make(name, {5, wheel / 2, 30, wheel / 2}, 300); }
  // The top is at 0 and the floor goes down by 10. A drain at 1000 makes it its own mirror image,
  // while one at 300 has its counterpart at 1700.
  static QORDocument* MakeFloor(const char* name, double drain) {
    QORDocument* const document = Make(name, {0, 0, 1, 2000, 0, 1, 2000, 100, 1, 0, 100}, -10);
    QORPartBuilder::AddHole(QORPartBuilder::GetTool(document), {drain, 50, 0}, {0, 0, -1}, 30, 10);
    return document;
  }
  static QORMathTransformation Place(double x) { return {{}, {x, 0, 0}}; }
  // Makes a new product from parts that may be shared. The instances get the order of the list,
  // which several tests rely on when they reach for them by index.
  static QORIProduct_var Build(const Components& components) {
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Rack"));
    for (const auto& [part, x] : components) QORProductBuilder::AddInstance(root, part, Place(x));
    return root;
  }
  static QORDocument* GetDocument(const QORIProduct_var& product) {
    return QORILinkableObject_var(product)->GetDocument();
  }

  // Picks all that is measured, as the right hand has it.
  void Draw(const QORIProduct_var& root) {
    view = sheet.Show(root, Sheet::Front());
    // Both picks are at a height of 150, where posts and wheels are but the floor isn't. The
    // expected value is stored with the dimension for the later checks.
    const auto measure = [&](double from, double to, double value) {
      dimensions.emplace_back(Create(DrwDimDistance, {{{from, 150}}, {{to, 150}}}, {from, 900}), value);
    };
    // Meant for posts at 100 and 1100 and wheels at 1300 and 1400. The clear width is from 160 to
    // 1100, which gives 940.
    measure(100 + post, 1100, 940);                        // the clear width
    measure(100, 1100 + post, 1060);                       // over all
    measure(100, 1100, 1000);                              // to the same side
    measure(1300, 1400 + wheel, 140);                      // over both wheels
    measure(1300 + wheel, 1400, 60);                       // between them
    // The first pick is at the end of the floor, just below its top. In the left hand, these sizes
    // have to start at the other end, at 2000, to keep their values.
    for (const double x : {1100.0, 1300.0, 1300 + wheel})  // from the floor
      dimensions.emplace_back(Create(DrwDimDistance, {{{0, -5}}, {{x, 150}}}, {50, -90}), x);
    // This is on top of the first post, 12 from its side. So it shows whether a point along an
    // edge is mirrored, and not just the edge.
    note = WriteNote(view, {112, 700}, FindItem({112, 700}));
  }
  void ExpectAllSizes() {
    for (const auto& [dimension, value] : dimensions) Expect(dimension, value);
  }
  // Takes the length about which all is mirrored, or 0 for the right hand. With 2000 the note must
  // be at 1888. The sizes have the same values in both hands.
  void ExpectAll(double mirrored = 0) {
    ExpectAllSizes();
    EXPECT_NEAR(note->GetPoint(1).x, mirrored ? mirrored - 112 : 112, 1e-6);
  }

  // Draw appends to this list and doesn't empty it, so a test that draws more than once has to
  // clear it before.
  std::vector<std::pair<QORIDrwDimDimension_var, double>> dimensions;
  QORIDrwLeader_var note;
};

}  // namespace

// Goes through three ways to get from one hand to the other, with shared parts and with separate
// ones, and looks at the drawing also after it was closed and loaded again.
TEST_F(BothHands, HaveEachDimensionAtTheMirroredPlace) {
  QORDocument *const ownPost = MakePost("Post"), *const ownWheel = MakeWheel("Wheel");
  const Components right = {
      {MakeFloor("Floor", 300), 0}, {ownPost, 100}, {ownPost, 1100}, {ownWheel, 1300}, {ownWheel, 1400}};
  for (const bool isShared : {true, false}) {
    SCOPED_TRACE(isShared ? "the same parts" : "parts of its own");
    QORDocument *const leftPost = isShared ? ownPost : MakePost("Post, left"), *const leftWheel =
                                                                                   isShared ? ownWheel
                                                                                            : MakeWheel("Wheel, left");
    // Each lower end is 2000 - x - width: the post at 100 gets 1840, the wheel at 1300 gets 660.
    // The order is that of the right hand, since the third way pairs both lists by index.
    const Components left = {{MakeFloor("Floor, left", 1700), 0},
                             {leftPost, 1900 - post},
                             {leftPost, 900 - post},
                             {leftWheel, 700 - wheel},
                             {leftWheel, 600 - wheel}};
    // The product that is edited in place is one of its own, so the other two ways still find the
    // first as it was built.
    const QORIProduct_var first = Build(right), other = Build(left), unit = PutIntoAssembly(first),
                          edited = Build(right);
    const struct {
      const char* what;
      QORIProduct_var shown;
      std::function<void(bool isLeft)> change;
    } ways[] = {
        {"led to it", first, [&](bool isLeft) { LeadTo(isLeft ? other : first); }},
        {"exchanged in its assembly", unit->GetFather(), [&](bool isLeft) { Exchange(unit, isLeft ? other : first); }},
        {"edited in place", edited, [&](bool isLeft) {
           const std::vector<QORBaseUnknown_var> components = QORFields(edited).GetObjects("Instances");
           for (std::size_t i = 0; i < components.size(); ++i) {
             const auto& [part, x] = (isLeft ? left : right)[i];
             const QORIProduct_var reference = QORProductBuilder::GetRoot(part);
             // Parts that are shared stay as they are and are just moved. With shared posts and
             // wheels, the floor is the only one that gets exchanged.
             if (!(QORFields(components[i]).GetObject("Reference") == reference)) Exchange(components[i], reference);
             QORProductBuilder::Move(components[i], Place(x));
           }
         }}};
    for (const auto& [what, shown, change] : ways) {
      SCOPED_TRACE(what);
      // The sizes of the way before belong to a view that has been deleted.
      dimensions.clear();
      Draw(shown);
      ExpectAll();
      QORDocument* const drawing = QORILinkableObject_var(sheet.GetContainer())->GetDocument();
      // The second change to the left starts from a drawing that has already been there and back,
      // and was loaded twice.
      for (const bool isLeft : {true, false, true}) {
        change(isLeft);
        ExpectAll(isLeft ? 2000 : 0);
        drawing->Close();
        drawing->Load();
        ExpectAll(isLeft ? 2000 : 0);
      }
      // The loop ends in the left hand, so this is one more way back, now from a drawing that was
      // just loaded.
      change(false);
      ExpectAll();
      QORDeleteFeature(view);
    }
  }
}

// All of their parts look alike in the mirror, and stand in both hands: only the order of the boards tells these. A
// hall may have another row like it, which stays or goes along.
TEST_F(BothHands, ShareAllOfTheirParts) {
  // Three boards, a gate and three joints make 3 * 240 + 90 + 30 = 840.
  constexpr double board = 240, gate = 90, joint = 10, far = 500, whole = 3 * board + gate + 3 * joint;
  QORDocument *const boardPart = Make("Board", {0, 0, 1, board, 0, 1, board, 20, 1, 0, 20}, 100),
                     *const gatePart = Make("Gate", {0, 0, 1, gate, 0, 1, gate, 20, 1, 0, 20}, 100);
  // In the right hand the gate begins at 250 and the boards after it at 350 and 600. In the left
  // hand the gate is at 500, with two boards before it and one after it.
  constexpr double second = board + joint, third = second + gate + joint, last = third + board + joint;
  const QORIProduct_var right = Build({{boardPart, 0}, {gatePart, second}, {boardPart, third}, {boardPart, last}}),
                        left = Build({{boardPart, whole - board},
                                      {gatePart, whole - second - gate},
                                      {boardPart, whole - third - board},
                                      {boardPart, 0}}),
                        hall = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Hall"));
  // Both rows are instances of the same product at first, and each can be exchanged without the
  // other.
  std::vector<QORIProduct_var> rows;
  for (const double y : {0.0, far})
    rows.push_back(QORProductBuilder::AddInstance(hall, GetDocument(right), {{}, {0, y, 0}}));
  view = sheet.Show(hall, Sheet::Top());
  std::vector<QORIDrwLeader_var> notes;
  for (const double y : {0.0, far}) {
    // Picks 8 into the depth of 20, so each row gets the same four sizes at its own y.
    const auto measure = [&](double from, double to) {
      dimensions.emplace_back(Create(DrwDimDistance, {{{from, y + 8}}, {{to, y + 8}}}, {from, y - 50}), to - from);
    };
    measure(board, second);        // a joint
    measure(0, second);            // to the same side of the gate
    measure(second, last);         // from there on
    measure(third, last + board);  // over two boards
    notes.push_back(WriteNote(view, {second, y + 8}, FindItem({second, y + 8})));
  }
  // This one has an end in each row, so its value changes when just one of them has gone to the
  // other hand.
  const QORIDrwDimDimension_var across = Create(DrwDimDistance, {{{board, 8}}, {{third, far + 8}}}, {300, 300});
  // One row changes, then the other, then each goes back, and at last both change before the next
  // check.
  const std::pair<bool, bool> hands[] = {{true, false}, {true, true}, {false, true}, {false, false}, {true, true}};
  for (const auto& [isFirstLeft, isSecondLeft] : hands) {
    SCOPED_TRACE(testing::Message() << isFirstLeft << isSecondLeft);
    // Where a row keeps its hand, it is exchanged for the product that it shows already, which
    // must not move anything.
    Exchange(rows[0], isFirstLeft ? left : right);
    Exchange(rows[1], isSecondLeft ? left : right);
    ExpectAllSizes();
    const auto find = [](double x, bool isLeft) { return isLeft ? whole - x : x; };
    // From the end of the first board at 240 to the board at 350 it is 110. With the first row in
    // the left hand, that end is at 600, and the value becomes 250.
    Expect(across, std::abs(find(third, isSecondLeft) - find(board, isFirstLeft)));
    // Both notes point at the side of the gate that is at 250 in the right hand and at 590 in the
    // left.
    EXPECT_NEAR(notes[0]->GetPoint(1).x, find(second, isFirstLeft), 1e-6);
    EXPECT_NEAR(notes[1]->GetPoint(1).x, find(second, isSecondLeft), 1e-6);
  }
}

// Rollers on a frame, with a motor nearer to one end. All of its parts look alike in the mirror.
struct Machine {
  static constexpr double length = 2000, motor = 200;
  // Gives the lower end of a part of this width. The motor from 150 to 350 begins at 1650 in the
  // left hand.
  double Find(double x, double width) const { return isLeft ? length - x - width : x; }

  // Braces fill these in this order: pitch, width and then the hand.
  double pitch = 300, width = 100;
  bool isLeft = false;
};

class HandsOfMachine : public BothHands {
 protected:
  // Hides the function of the base class, which is called at the end with the finished list. All
  // parts are made anew for each machine, so two machines have no document in common.
  static QORIProduct_var Build(const Machine& machine) {
    // The width of the machine is the depth of every part. If it changes, each of them has another
    // shape.
    const auto makeBox = [&](const char* name, double length, double height) {
      return Make(name, {0, 0, 1, length, 0, 1, length, machine.width, 1, 0, machine.width}, height);
    };
    Components components = {{makeBox("Frame", Machine::length, -10), 0},
                             {makeBox("Motor", Machine::motor, 250), machine.Find(150, Machine::motor)}};
    QORDocument* const roller = makeBox("Roller", wheel, 300);
    for (int i = 0; i < 4; ++i) components.push_back({roller, machine.Find(500 + i * machine.pitch, wheel)});
    return BothHands::Build(components);
  }
  // The first revision is the one that is drawn, and the loop begins with it, so the sizes are
  // checked before and after the first change.
  void Follow(const std::vector<QORIProduct_var>& revisions) {
    view = sheet.Show(revisions[0], Sheet::Front());
    // The motor begins 150 from the end of the frame, and the first roller 150 after the motor's
    // other end at 350. Neither depends on the pitch, so both stay in each revision.
    const QORIDrwDimDimension_var toMotor = Create(DrwDimDistance, {{{0, -5}}, {{150, 120}}}, {50, -90}),
                                  toRoller = Create(DrwDimDistance, {{{350, 120}}, {{500, 120}}}, {400, 400});
    for (const QORIProduct_var& next : revisions) {
      LeadTo(next);
      Expect(toMotor, 150);
      Expect(toRoller, 150);
    }
  }
};

// From the next revision of the left hand it is hard to tell which hand the first machine is.
TEST_F(HandsOfMachine, FindTheirWayBackFromTheNextRevisionOfTheOtherOne) {
  const QORIProduct_var right = Build({300, 100});
  // The last step changes hand and pitch at once. In the left machine with a pitch of 330 one
  // roller begins at 2000 - 1160 - 40 = 800, where one of the right machine does too.
  Follow({right, Build({300, 100, true}), Build({330, 100, true}), right});
}

// No part has its former size, but each has its mirrored place along the machine.
TEST_F(HandsOfMachine, AreKnownThoughTheOtherOneIsWider) { Follow({Build({300, 100}), Build({300, 140, true})}); }

// All of it has turned round by half. But only the motor, which stands to one side, isn't where it would be in a
// mirror, and the bed looks as if it had stayed.
TEST_F(BothHands, AreNoneWhereAMachineIsPutTogetherFromItsOtherEnd) {
  constexpr double length = 2000, motor = 90;
  // The place is applied to each component within the machine, so the machine itself isn't turned
  // as one.
  const auto build = [&](double width, const QORMathTransformation& place) {
    const QORIProduct_var machine = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Machine"));
    const auto put = [&](QORDocument* part, double x, double y) {
      QORProductBuilder::AddInstance(machine, part, place * QORMathTransformation({}, {x, y, 0}));
    };
    const auto make = [](const char* name, double x, double y) {
      return Make(name, {0, 0, 1, x, 0, 1, x, y, 1, 0, y}, 50);
    };
    QORDocument *const side = make("Side", length, 20), *const roller = make("Roller", 40, width - 40);
    for (const double y : {0.0, width - 20}) put(side, 0, y);
    // Turned or mirrored, these four places change into each other: 2000 - 380 - 40 = 1580, and
    // 780 gets 1180.
    for (const double x : {380, 780, 1180, 1580}) put(roller, x, 20);
    // The motor is in the middle of the length, from 900 to 1100, so a mirror would leave it where
    // it is. Half a turn brings it to the other long side.
    put(make("Motor", 200, motor), 900, -motor);
    put(make("Bed", length + 200, width), -100, 0);
    return machine;
  };
  for (const double width : {500, 600}) {
    view = sheet.Show(build(500, {}), Sheet::Top());
    // Both sizes are from the edge at y = 0 to the outer side of the motor. One starts at the side
    // of the machine, the other at the bed, which reaches 100 farther.
    const QORIDrwDimDimension_var depth = Create(DrwDimDistance, {{{100, 0}}, {{950, -motor}}}, {-90, -50}),
                                  toBed = Create(DrwDimDistance, {{{-50, 0}}, {{950, -motor}}}, {-150, -50});
    // Half a turn takes x to 2000 - x and y to width - y. The motor is then beyond the far edge,
    // and still 90 deep from there.
    const QORIProduct_var next = build(width, {{{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, {length, width, 0}});
    LeadTo(next);
    Expect(depth, motor);
    Expect(toBed, motor);
  }
}

// Most of its components would stand so in the mirror when a row of rollers has moved on its frame. But the motor
// tells which hand it is.
TEST_F(BothHands, AreToldByTheMotorWhereARowOfRollersHasMovedOnItsFrame) {
  constexpr double length = 890, motor = 200, foot = 30;
  // These three are the same documents in all the machines. The frame has to be made each time, as
  // its holes go with the rollers.
  QORDocument *const ownMotor = Make("Motor", {0, 0, 1, motor, 0, 1, motor, 90, 1, 0, 90}, 250),
                     *const ownFoot = Make("Foot", {0, 0, 1, foot, 0, 1, foot, 30, 1, 0, 30}, -40),
                     *const roller = MakeWheel("Roller");
  const auto build = [&](double first, bool isLeft) {
    const auto find = [isLeft](double x, double width) { return isLeft ? length - x - width : x; };
    QORDocument* const frame = Make("Frame", {0, 0, 1, length, 0, 1, length, 100, 1, 0, 100}, -10);
    // The feet are at 40 and 820, which are each other's mirrored places, so they tell nothing
    // about the hand.
    Components components = {{frame, 0}, {ownMotor, find(120, motor)}, {ownFoot, 40}, {ownFoot, length - 40 - foot}};
    for (int i = 0; i < 5; ++i) {
      // Here x is the middle of a roller, so it is mirrored without a width. The roller is then
      // placed by its lower end, 20 before that.
      const double x = find(first + i * 130, 0);
      QORPartBuilder::AddHole(QORPartBuilder::GetTool(frame), {x, 50, 0}, {0, 0, -1}, 20, 10);
      components.push_back({roller, x - wheel / 2});
    }
    return Build(components);
  };
  // Drawn with rollers at 90, 220, 350, 480 and 610, whose mirrored places are 800, 670, 540, 410
  // and 280. When the row begins at 150 instead, four of its five rollers are at such places,
  // though the hand is the same.
  for (const auto& [first, isLeft] : {std::pair(150, false), {120, true}}) {
    SCOPED_TRACE(isLeft ? "left" : "right");
    view = sheet.Show(build(90, false), Sheet::Front());
    const QORIDrwDimDimension_var toMotor = Create(DrwDimDistance, {{{0, -5}}, {{120, 220}}}, {50, -90});
    LeadTo(build(first, isLeft));
    // In the left hand the motor reaches from 570 to 770, and it is 120 from there to the frame's
    // end at 890.
    Expect(toMotor, 120);
  }
}

// All posts are wider there, and two of them were put in the other way round: so it looks as if these had gone round
// each other.
TEST_F(BothHands, HaveEachPostAtItsPlaceWhicheverWayItWasPutIn) {
  constexpr double middles[] = {500, 700, 1000, 1600};
  const auto build = [&](double width, bool isLeft) {
    const QORIProduct_var root = Build({{MakeFloor("Floor", isLeft ? 1700 : 300), 0}});
    const double side = width / 2;
    // This post is drawn about its middle, so half a turn leaves it at the same place, with its
    // sides exchanged.
    QORDocument* const part = Make("Post", {-side, -side, 1, side, -side, 1, side, side, 1, -side, side}, 700);
    for (const double x : middles) {
      const QORMath3x3Matrix turned({-1, 0, 0}, {0, -1, 0}, {0, 0, 1});
      // In the left hand the posts at 1000 and 1600 are turned, the other two aren't. What looks
      // like the lower side is therefore another face of the part in these.
      QORProductBuilder::AddInstance(root, part,
                                     {isLeft && x > 800 ? turned : QORMath3x3Matrix(), {isLeft ? 2000 - x : x, 0, 0}});
    }
    return root;
  };
  view = sheet.Show(build(60, false), Sheet::Front());
  // They are drawn to posts of 60, and the values stored are those for posts of 80: the first is
  // 470 when made and must become 460. So they may be checked only after the change.
  for (const double x : middles)
    dimensions.emplace_back(Create(DrwDimDistance, {{{0, -5}}, {{x - 30, 150}}}, {50, -90}), x - 40);
  LeadTo(build(80, true));
  ExpectAllSizes();
}

// What stood before them in the list takes no place of theirs along.
TEST_F(BothHands, AreKnownThoughAnotherComponentIsDeletedAtOnce) {
  // A wheel more stands first in the list, and no size is measured to it. When it is deleted, all
  // others move up by one.
  QORDocument *const ownPost = MakePost("Post"), *const ownWheel = MakeWheel("Wheel");
  const QORIProduct_var root = Build({{ownWheel, 500},
                                      {MakeFloor("Floor", 300), 0},
                                      {ownPost, 100},
                                      {ownPost, 1100},
                                      {ownWheel, 1300},
                                      {ownWheel, 1400}});
  Draw(root);
  ExpectAll();
  // The list is taken before the deletion, so its indices stay as they were: 1 is the floor, and
  // the posts and wheels follow from 2 on.
  const std::vector<QORBaseUnknown_var> components = QORFields(root).GetObjects("Instances");
  QORProductBuilder::RemoveInstance(components[0]);
  const QORIProduct_var floor = QORProductBuilder::GetRoot(MakeFloor("Floor, left", 1700));
  Exchange(components[1], floor);
  const double places[] = {1900 - post, 900 - post, 700 - wheel, 600 - wheel};
  // Deletion, new floor and moves are all made before the next check, so the drawing has to sort
  // them out together.
  for (int i = 0; i < 4; ++i) QORProductBuilder::Move(components[2 + i], Place(places[i]));
  ExpectAll(2000);
}

// Both hands are made of the same parts, and another one stands beside the one that is exchanged.
TEST_F(BothHands, HaveThemThereAlsoWhereAllPartsAreShared) {
  QORDocument *const part = MakePost("Post"), *const round = MakeWheel("Wheel"),
                     *const floor = MakeFloor("Floor", 1000);
  // The left hand lists its components in quite another order, with the floor last. So they can't
  // be paired by their index, and as all parts are shared, only the places tell the hand.
  const QORIProduct_var
      right = Build({{floor, 0}, {part, 100}, {part, 1100}, {round, 1300}, {round, 1400}}),
      left = Build({{round, 600 - wheel}, {part, 900 - post}, {round, 700 - wheel}, {part, 1900 - post}, {floor, 0}}),
      hall = Build({{GetDocument(right), 0}, {GetDocument(right), 5000}});
  // The first of the two units is exchanged. The other one, at 5000, keeps the right hand and is
  // made of the same parts.
  const QORIProduct_var unit = QORFields(hall).GetObjects("Instances")[0];
  Draw(hall);
  ExpectAll();
  // The exchange is a step of its own for undoing, so that it can be taken back and made again
  // below.
  const auto exchange = [&](const QORIProduct_var& next, double mirrored) {
    QORUndoManager::Begin();
    Exchange(unit, next);
    QORUndoManager::Commit();
    ExpectAll(mirrored);
  };
  exchange(left, 2000);
  exchange(right, 0);
  exchange(left, 2000);
  // Takes back the last step to the left hand, so all must be at its right place again without a
  // new exchange.
  QORUndoManager::Undo();
  ExpectAll();
  QORUndoManager::Redo();
  ExpectAll(2000);
  QORDocument* const drawing = QORILinkableObject_var(sheet.GetContainer())->GetDocument();
  // The unit goes back to the right hand while the drawing is closed. It has to find that out when
  // it is loaded.
  drawing->Close();
  Exchange(unit, right);
  drawing->Load();
  ExpectAll();
}

// Lamps on a beam with a mast and a fuse box near its one end. In each size the lamps stand farther apart.
TEST_F(BothHands, HaveThemThereAlsoInAnotherSize) {
  constexpr double mast = 80, box = 50;
  QORDocument* const parts[] = {Make("Mast", {0, 0, 1, mast, 0, 1, mast, 60, 1, 0, 60}, 500),
                                Make("Box", {0, 0, 1, box, 0, 1, box, 60, 1, 0, 60}, 200), MakePost("Lamp")};
  // Room for three lamps and 400 more: 1400 at the first pitch of 500, with lamps at 100, 600 and
  // 1100.
  const auto getLength = [](double pitch) { return 2 * pitch + 400; };
  const auto build = [&](double pitch, bool isLeft) {
    const double length = getLength(pitch);
    const auto getX = [&](double x, double width) { return isLeft ? length - x - width : x; };
    // The beam is made for each size and hand. Lamps, mast and box are the same documents
    // throughout, so they can be known again by their part.
    Components all = {{Make("Beam", {0, 0, 1, length, 0, 1, length, 60, 1, 0, 60}, -10), 0}};
    for (const double x : {100.0, 100 + pitch, 100 + 2 * pitch}) all.push_back({parts[2], getX(x, post)});
    all.push_back({parts[0], getX(200, mast)});
    all.push_back({parts[1], getX(300, box)});
    return Build(all);
  };
  constexpr double pitch = 500;
  const QORIProduct_var rig = PutIntoAssembly(build(pitch, false));
  view = sheet.Show(rig->GetFather(), Sheet::Front());
  // Only a size that starts at 0 begins on the beam, and is picked below its top. The others begin
  // on a part that stands on it.
  const auto measure = [&](double from, double to) {
    return Create(DrwDimDistance, {{{from, from > 0 ? 150.0 : -5}}, {{to, 150}}}, {from, 900});
  };
  // At the first pitch these are 280, 140, 750 and 560. The first two stay in any size, as mast
  // and box keep their distance from the near end.
  const QORIDrwDimDimension_var toMast = measure(0, 200 + mast), toBox = measure(100 + post, 300),
                                toLast = measure(300 + box, 100 + 2 * pitch), over = measure(100, 100 + pitch + post);
  // The first is drawn right with 500. Every step changes both the hand and the pitch, so no step
  // shows one of them alone.
  for (const auto& [next, isLeft] : {std::pair(550.0, true), {pitch, false}, {700, true}, {550, false}, {400, true}}) {
    SCOPED_TRACE(testing::Message() << next << (isLeft ? ", left" : ", right"));
    Exchange(rig, build(next, isLeft));
    Expect(toMast, 200 + mast);
    Expect(toBox, 300 - 100 - post);
    Expect(toLast, 2 * next - 200 - box);
    Expect(over, next + post);
  }
}

// Lamps with their cable at one side are the same in both hands, and no part is its own mirror image.
TEST_F(BothHands, HaveTheSameSideOfALampThatIsNotMirrored) {
  QORDocument* const lamp = MakeWheel("Lamp");
  // The hole is off the middle both ways, so the lamp has no mirror image among the parts. The
  // other hand takes the same lamp, not turned.
  QORPartBuilder::AddHole(QORPartBuilder::GetTool(lamp), {30, 35, 300}, {0, 0, -1}, 6, 40);
  // The second bracket has its leg at the other end, from 80 to 100 instead of 0 to 20. They have
  // the same name, so this doesn't tell them apart.
  QORDocument *const right = Make("Bracket", {0, 0, 1, 100, 0, 1, 100, 20, 1, 20, 20, 1, 20, 60, 1, 0, 60}, 200),
                     *const left = Make("Bracket", {0, 0, 1, 100, 0, 1, 100, 60, 1, 80, 60, 1, 80, 20, 1, 0, 20}, 200);
  const QORIProduct_var first = Build({{right, 100}, {right, 400}, {right, 900}, {right, 1300}, {lamp, 700}}),
                        next = Build({{left, 1800}, {left, 1500}, {left, 1000}, {left, 600}, {lamp, 1300 - wheel}}),
                        unit = PutIntoAssembly(first);
  view = sheet.Show(unit->GetFather(), Sheet::Front());
  // From the lamp's sides at 700 and 740 to the bracket at 900 it is 200 and 160. In the other
  // hand that bracket side is at 1100 and the lamp reaches from 1260 to 1300, so 200 must come
  // from the side at 1300.
  for (const double side : {700.0, 700 + wheel})
    dimensions.emplace_back(Create(DrwDimDistance, {{{side, 150}}, {{900, 150}}}, {side, 900}), 900 - side);
  for (const QORIProduct_var& shown : {next, first, next}) {
    Exchange(unit, shown);
    for (const auto& [dimension, value] : dimensions) Expect(dimension, value);
  }
}

// A door beside them is hung on its other side in the same update.
TEST_F(BothHands, StandBesideADoorThatIsHungOver) {
  constexpr double start = 3000, width = 400, gap = 3;
  // The hole for the lock is all that tells the two doors apart: it is 30 from the one end or from
  // the other.
  const auto makeDoor = [](double lock) {
    QORDocument* const door = Make("Door", {0, 0, 1, width, 0, 1, width, 20, 1, 0, 20}, 300);
    QORPartBuilder::AddHole(QORPartBuilder::GetTool(door), {lock, 0, 150}, {0, 1, 0}, 19, 20);
    return QORProductBuilder::GetRoot(door);
  };
  QORDocument *const part = MakePost("Post"), *const round = MakeWheel("Wheel");
  const QORIProduct_var doors[] = {makeDoor(30), makeDoor(width - 30)},
                        hands[] = {Build({{part, 100}, {part, 1100}, {round, 1300}}),
                                   Build({{part, 1900 - post}, {part, 900 - post}, {round, 700 - wheel}})},
                        hall = Build(
                            {{GetDocument(hands[0]), 0}, {GetDocument(doors[0]), start}, {part, start + width + gap}});
  view = sheet.Show(hall, Sheet::Front());
  dimensions.emplace_back(Create(DrwDimDistance, {{{100 + post, 150}}, {{1100, 150}}}, {500, 900}), 940);
  const double right = start + width;
  // The door has its right side at 3400, and the post beside it begins at 3403. If the size went
  // over to the door's other side, it would show 403.
  dimensions.emplace_back(Create(DrwDimDistance, {{{right, 90}}, {{right + gap, 90}}}, {right, 900}), gap);
  const std::vector<QORBaseUnknown_var> components = QORFields(hall).GetObjects("Instances");
  // Hand and door are exchanged before the sizes are checked. The posts have to go to their
  // mirrored places, while the door's sides stay.
  for (const int hand : {1, 0, 1}) {
    Exchange(components[0], hands[hand]);
    Exchange(components[1], doors[hand]);
    ExpectAllSizes();
  }
}

// The same of a door that is all there is in its unit: it was turned round there.
TEST_F(BothHands, AreNoneWhereTheOnlyDoorOfAUnitIsHungOver) {
  constexpr double width = 400, gap = 3;
  // The door has no lock here, so its shape alone can't tell that it was turned.
  const auto build = [](const QORMathTransformation& place) {
    const QORIProduct_var unit = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Unit"));
    QORDocument* const door = Make("Door", {0, 0, 1, width, 0, 1, width, 20, 1, 0, 20}, 300);
    QORProductBuilder::AddInstance(unit, door, place);
    return unit;
  };
  const QORIProduct_var hall = Build({{GetDocument(build({})), 0}, {MakePost("Post"), width + gap}});
  view = sheet.Show(hall, Sheet::Front());
  const QORIDrwDimDimension_var toPost = Create(DrwDimDistance, {{{width, 90}}, {{width + gap, 90}}}, {width, 900});
  // Half a turn and a shift by 400 and 20 put the door back into the space it had, with its ends
  // exchanged. The size must now take the face that has come to 400.
  const QORIProduct_var next = build({{{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, {width, 20, 0}});
  // The new unit is put in by writing the reference itself, not by Exchange as in the other tests.
  QORFields(QORFields(hall).GetObjects("Instances")[0]).SetObject("Reference", next);
  Expect(toPost, gap);
}

// The next version of the right hand has one wheel more, and its post beyond the wheel that it stood before.
TEST_F(BothHands, AreNoneWhereAPostHasPassedAWheelInTheNextVersion) {
  QORDocument *const part = MakePost("Post"), *const round = MakeWheel("Wheel");
  const Components wheels = {{MakeFloor("Floor", 300), 0}, {round, 100}, {round, 300}, {round, 500}};
  // Floor and three wheels are the same in both versions, and come first in the list. The post
  // goes from 420 to 620, past the wheel at 500, and a wheel at 700 is added.
  Components before = wheels, after = wheels;
  before.push_back({part, 420});
  after.insert(after.end(), {{part, 620}, {round, 700}});
  const QORIProduct_var first = Build(before), next = Build(after), unit = PutIntoAssembly(first);
  for (const bool isLed : {true, false}) {
    SCOPED_TRACE(isLed ? "led to it" : "exchanged in its assembly");
    view = sheet.Show(isLed ? first : unit->GetFather(), Sheet::Front());
    const QORIDrwDimDimension_var distance =
        Create(DrwDimDistance, {{{420 + post, 150}}, {{500, 150}}}, {490, 900});  // to the near side of the wheel
    // First it is 20, from the post's end at 480 to the wheel at 500. In the next version the post
    // ends at 680, which makes 180. Another 20 would mean that the size had jumped to the new
    // wheel at 700.
    for (const auto& [shown, value] : {std::pair(next, 180.0), {first, 20.0}, {next, 180.0}}) {
      if (isLed)
        LeadTo(shown);
      else
        Exchange(unit, shown);
      Expect(distance, value);
    }
    QORDeleteFeature(view);
  }
}

// It looks as if a post and the floor were mirrored. But nothing else is.
TEST_F(BothHands, AreNoneWhereASinglePostHasGoneToTheOtherSide) {
  QORDocument* const part = MakePost("Post");
  // The post at 970 has its middle at 1000, as the floor has its drain, so both are where a mirror
  // would leave them.
  const QORIProduct_var root = Build({{MakeFloor("Floor", 1000), 0}, {part, 100}, {part, 970}});
  view = sheet.Show(root, Sheet::Front());
  const QORIDrwDimDimension_var clear = Create(DrwDimDistance, {{{100 + post, 150}}, {{970, 150}}}, {300, 900});
  Expect(clear, 810);
  // This is 2000 - 100 - 60, the mirrored place of the post. The clear width in a mirror would be
  // 810 again, but the same faces are now at 1900 and 970.
  QORProductBuilder::Move(QORFields(root).GetObjects("Instances")[1], Place(1840));
  Expect(clear, 930);  // between the same faces
}

// Two posts always look like the mirror image of what they were then, with a floor that looks alike in the mirror as
// well.
TEST_F(BothHands, AreNoneWherePostsHaveExchangedTheirPlaces) {
  QORDocument *const part = MakePost("Post"), *const wheelPart = MakeWheel("Wheel");
  // The three cases build on each other: just posts, then a floor, then a wheel at 400 that would
  // have to move in a mirror but stays.
  const Components posts = {{part, 100}, {part, 1840}};
  const Components floor = {posts[0], posts[1], {MakeFloor("Floor", 1000), 0}};
  const Components wheels = {floor[0], floor[1], floor[2], {wheelPart, 400}};
  for (const Components& each : {posts, floor, wheels}) {
    SCOPED_TRACE(each.size());
    const QORIProduct_var root = Build(each);
    view = sheet.Show(root, Sheet::Front());
    const QORIDrwDimDimension_var clear = Create(DrwDimDistance, {{{100 + post, 150}}, {{1840, 150}}}, {300, 900});
    Expect(clear, 1680);
    const std::vector<QORBaseUnknown_var> components = QORFields(root).GetObjects("Instances");
    // Each post takes the place of the other. The faces that were at 160 and 1840 are at 1900 and
    // 100 then, so the size must grow from 1680 to 1800.
    QORProductBuilder::Move(components[0], Place(1840));
    QORProductBuilder::Move(components[1], Place(100));
    if (each.size() > 3) {  // and another part gets its next size
      const QORIProduct_var next = QORProductBuilder::GetRoot(Make("Wheel", {5, 30, 30, 30}, 300));
      Exchange(components[3], next);
    }
    Expect(clear, 1800);  // between the same faces
  }
}

// Each door becomes its mirror image where it is. The first three lockers would look the same if all were mirrored.
TEST_F(BothHands, AreNoneWhereAllDoorsAreHungOnTheirOtherSide) {
  // The inner widths 300, 400 and 300 read the same from both ends. The fourth of 500 is what
  // makes the row unequal.
  constexpr double wall = 18, gap = 2, fromEdge = 30, widths[] = {300, 400, 300, 500};
  QORDocument* const side = Make("Wall", {0, 0, 1, wall, 0, 1, wall, 400, 1, 0, 400}, 300);
  // Walls and doors follow each other in the list, with a wall at either end. All walls are one
  // part, and each door is made anew.
  const auto build = [&](bool isLockLeft) {
    Components lockers = {{side, 0}};
    for (const double width : widths) {
      // The last component is a wall whenever this is read, so its end is where the locker begins:
      // 18, then 336, 754 and 1072.
      const double left = lockers.back().x + wall, door = width - 2 * gap;
      lockers.push_back({Make("Door", {0, 0, 1, door, 0, 1, door, 20, 1, 0, 20}, 300), left + gap});
      // The lock is measured within the door, 30 from its left or its right edge. The doors keep
      // their places.
      QORPartBuilder::AddHole(QORPartBuilder::GetTool(lockers.back().part),
                              {isLockLeft ? fromEdge : door - fromEdge, 0, 150}, {0, 1, 0}, 19, 20);
      lockers.push_back({side, left + width});
    }
    return Build(lockers);
  };
  const QORIProduct_var first = build(false), next = build(true), lockers = PutIntoAssembly(first);
  view = sheet.Show(lockers->GetFather(), Sheet::Front());
  // Goes along the lockers as the build does, and measures each from wall to wall at its inner
  // width.
  double left = wall;
  for (const double width : widths) {
    dimensions.emplace_back(Create(DrwDimDistance, {{{left, 100}}, {{left + width, 100}}}, {left, 400}), width);
    left += width + wall;
  }
  // The first exchange puts in what is there already. The sizes are checked after it as after the
  // others.
  for (const QORIProduct_var& shown : {first, next, first}) {
    Exchange(lockers, shown);
    for (const auto& [dimension, value] : dimensions) Expect(dimension, value);
  }
}

// A few that have moved soon lie as in a mirror, roughly.
TEST_F(BothHands, AreNoneWhereBoxesHaveMovedInTheNextVersion) {
  constexpr double widths[] = {30, 40, 50};
  std::vector<QORDocument*> boxes;
  for (const double width : widths) boxes.push_back(Make("Box", {0, 0, 1, width, 0, 1, width, 60, 1, 0, 60}, 80));
  const auto build = [&](const std::array<double, 3>& places) {
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Shelf"));
    // Each box has a height of its own, 100 above the one before, so they can pass each other
    // along x without meeting.
    for (int i = 0; i < 3; ++i) QORProductBuilder::AddInstance(root, boxes[i], {{}, {places[i], 0, 100.0 * i}});
    return root;
  };
  view = sheet.Show(build({293, 49, 634}), Sheet::Front());
  // From the lower side of the first box at 293 to the upper side of the second at 49 + 40 = 89,
  // which is 204.
  const QORIDrwDimDimension_var size = Create(DrwDimDistance, {{{293, 40}}, {{49 + widths[1], 140}}}, {300, 900});
  Expect(size, 204);
  for (const auto& places : {std::array{253.0, 571.0, 903.0}, {253.0, 539.0, 594.0}, {862.0, 539.0, 24.0}}) {
    LeadTo(build(places));
    // The same two faces are expected wherever the boxes went: 571 + 40 - 253 = 358 at first, then
    // 326, and 283 where the order of the two is reversed.
    Expect(size, std::abs(places[1] + widths[1] - places[0]));
  }
}

// A drawing is led to the next version of its part. Someone has renamed the body of the part since the drawing was
// made, and the next version has kept that name.
#include <array>
#include <cmath>
#include <map>
#include <tuple>

#include "host/features/feature.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

struct NextVersion : PartDimension {
  NextVersion() {
    QORFeature::Of(next.tool)->SetName("Housing");
    Plate::SetDiameter(next.left, 16);
  }
  void ExpectFollows(const QORIDrwDimDimension_var& diameter) const {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(diameter->GetValue()->GetValue(), 16, 1e-9);
    EXPECT_FALSE(IsMarked(diameter));
  }
  const Plate next;
};

}  // namespace

TEST_F(NextVersion, IsFollowedByADrawing) {
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  QORFeature::Of(plate.tool)->SetName("Housing");
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
  ExpectFollows(diameter);
}

TEST_F(NextVersion, IsFollowedInAnAssembly) {
  QORDeleteFeature(view);  // it shows the part alone
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var instance = QORProductBuilder::AddInstance(root, plate.document), version = next.GetRoot();
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  QORFeature::Of(plate.tool)->SetName("Housing");
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORFields(instance).SetObject("Reference", version);
  ExpectFollows(diameter);
}

// The same, but the drawing was made after the body had its name.
TEST_F(NextVersion, IsFollowedWhenTheBodyHadItsNameBefore) {
  QORFeature::Of(plate.tool)->SetName("Housing");
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
  ExpectFollows(diameter);
}

// It looks the same at each of its teeth. Only its pin tells them apart.
struct Wheel {
  static constexpr int teeth = 12;
  struct Size {
    double tip, pin;  // from the axis
  };

  static QORMathPoint2D At(double radius, double teeth) {
    const double radians = 2 * QORPI * teeth / Wheel::teeth;
    return {radius * std::cos(radians), radius * std::sin(radians)};
  }
  // From the tip of a tooth to the start of the next one, the middle of that flank.
  static QORMathPoint2D GetFlank(double tip, int tooth) {
    const QORMathPoint2D start = At(tip, tooth + 0.5);
    return start + 0.5 * (At(tip, tooth + 1) - start);
  }
  static double GetDistance(const Size& size, int tooth) {
    const QORMathPoint2D flank = GetFlank(size.tip, tooth);
    return std::abs((At(size.pin, 0.6) - flank) * QORMathDirection2D(flank - QORMathPoint2D()));
  }

  explicit Wheel(const Size& size) {
    const double thickness = size.tip / 10;
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORRawColldouble outline = {size.tip, 0};
    for (int tooth = 0; tooth < teeth; ++tooth) {
      const QORMathPoint2D middle = At(size.tip, tooth + 0.25), end = At(size.tip, tooth + 0.5),
                           next = At(size.tip, tooth + 1);
      for (const double number : {2.0, middle.x, middle.y, end.x, end.y, 1.0, next.x, next.y}) outline.Append(number);
    }
    QORPartBuilder::AddPad(tool, {}, outline, thickness);
    const QORMathPoint2D pin = At(size.pin, 0.6);
    QORPartBuilder::AddHole(tool, {pin.x, pin.y, thickness}, {0, 0, -1}, size.tip / 10, thickness);
  }
  QORDocument* document = QORPartBuilder::CreatePart("Wheel");
};

// The section of a sill with a groove below. All dimensions but that of the groove stay when this goes or moves, also
// those of a side that it parts then.
class Sill : public testing::Test {
 protected:
  static inline const std::vector<double> grooved = {0,  0, 1, 20, 0,  1, 20, 5,  1, 30, 5,  1, 30, 0, 1,
                                                     80, 0, 1, 80, 40, 1, 50, 40, 1, 50, 60, 1, 0,  60},
                                          plain = {0, 0, 1, 80, 0, 1, 80, 40, 1, 50, 40, 1, 50, 60, 1, 0, 60},
                                          groovedAbove = {0,  0,  1, 80, 0,  1, 80, 40, 1, 50, 40, 1, 50, 60, 1,
                                                          35, 60, 1, 35, 54, 1, 25, 54, 1, 25, 60, 1, 0,  60};

  struct Part {
    explicit Part(const std::vector<double>& outline) {
      pad = QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(), ToProfile(outline), 500);
    }
    QORDocument* document = QORPartBuilder::CreatePart("Sill");
    QORISpecObject_var pad;
  };

  QORIDrwDimDimension_var Measure(QORDrwDimType kind, const std::vector<QORMathPoint2D>& points) const {
    std::vector<ItemPick> picks;
    for (const QORMathPoint2D& point : points)
      for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
        if (QORAnn2DGeometry(item, QORAnnConfiguration::AnnGvqConfig).GetObject()->DistanceWithPoint(point) < 1e-6) {
          picks.push_back({item, point});
          break;
        }
    return CreateDimension(view, kind, picks, {100, 70});
  }
  void Expect(const std::vector<double>& outline, bool isEdited = false) const {
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [dimension, value] :
         {std::pair{width, 80.0}, {step, 30.0}, {height, 20.0}, {top, 50.0}, {groove, 10.0}}) {
      const bool isAbove = dimension == height || dimension == top;
      if (isEdited && isAbove && outline == groovedAbove) continue;  // either part of the upper side may be meant
      const bool isMarked = IsMarked(dimension);
      EXPECT_EQ(isMarked, dimension == groove && outline != grooved) << value;
      EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6);
    }
  }

  const Part part{grooved};
  const Sheet sheet;
  const QORIView_var view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Top());
  const QORIDrwDimDimension_var width = Measure(DrwDimDistance, {{0, 30}, {80, 20}}),
                                step = Measure(DrwDimDistance, {{50, 50}, {80, 20}}),
                                height = Measure(DrwDimDistance, {{65, 40}, {10, 60}}),
                                top = Measure(DrwDimLength, {{10, 60}}),
                                groove = Measure(DrwDimDistance, {{20, 2}, {30, 3}});
};

TEST_F(PartDimension, FindsTheSameToothOfAWheelInItsNextSize) {
  constexpr Wheel::Size made{50, 25};
  const Wheel wheel(made);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Train")),
                        instance = QORProductBuilder::AddInstance(root, wheel.document);
  view = sheet.Show(root, Sheet::Top());
  const Pick pin{Wheel::At(made.pin, 0.6) + QORMathVector2D(2.5, 0), AnnPickAxis};
  const QORIDrwDimDimension_var tip = Create(DrwDimRadius, {{Wheel::At(made.tip, 0.2)}}, {60, 0});
  std::vector<QORIDrwDimDimension_var> fromPin;
  for (int tooth = 0; tooth < Wheel::teeth; ++tooth)
    fromPin.push_back(Create(DrwDimDistance, {{Wheel::GetFlank(made.tip, tooth)}, pin}, {60, 0}));

  for (const Wheel::Size& size : {Wheel::Size{80, 40}, {60, 30}, {40, 20}, {80, 44}, {80, 36}, {60, 37}}) {
    const Wheel next(size);
    for (const auto& [shown, now] : {std::pair(next.document, size), {wheel.document, made}}) {
      SCOPED_TRACE(testing::Message() << now.tip << ", with its pin at " << now.pin);
      const QORIProduct_var part = QORPartBuilder::GetRoot(shown);
      QORFields(instance).SetObject("Reference", part);
      Expect(tip, now.tip);
      for (int tooth = 0; tooth < Wheel::teeth; ++tooth) Expect(fromPin[tooth], Wheel::GetDistance(now, tooth));
    }
  }
}

TEST_F(Sill, KeepsItsSidesInItsNextVersion) {
  const Part without(plain), above(groovedAbove);
  for (const auto& [next, outline] :
       {std::pair{&without, &plain}, {&part, &grooved}, {&above, &groovedAbove}, {&part, &grooved}}) {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next->document->GetDocId()), S_OK);
    Expect(*outline);
  }
}

TEST_F(Sill, KeepsItsSidesWhenItIsEdited) {
  const auto edit = [&](const std::vector<double>& outline) {
    QORUndoManager::Begin();
    QORFields(part.pad).SetReals("Profile", outline);
    QORUndoManager::Commit();
    Expect(outline, true);
  };
  for (const auto& outline : {plain, grooved, groovedAbove, plain}) edit(outline);
  QORUndoManager::Undo();
  Expect(groovedAbove, true);
  part.document->Close();
  part.document->Load();
  Expect(groovedAbove, true);
  edit(grooved);
}

// Its sides had got numbers that mean others in a version with a notch that was drawn at once.
TEST_F(PartDimension, OfANotchThatIsGoneTakesNoOtherSidesInTheNextVersion) {
  const std::vector<double> plain = {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60},
                            notched = {0, 0, 1, 40, 0, 1, 40, 5, 1, 52, 5, 1, 52, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60};
  const auto edit = [&](const std::vector<double>& outline) {
    QORFields(plate.pad).SetReals("Profile", outline);
    QORUpdateContainer(sheet.GetContainer());
  };
  edit(notched);
  const std::pair<QORIDrwDimDimension_var, double> ofNotch[] = {
      {Create(DrwDimDistance, {{{40, 2}}, {{52, 2}}}, {46, -10}), 12},
      {Create(DrwDimDistance, {{{52, 2}}, {{100, 30}}}, {76, -10}), 48},
      {Create(DrwDimDistance, {{{46, 5}}, {{20, 0}}}, {30, 3}), 5}};
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 30}}, {{100, 30}}}, {50, 80});
  edit(plain);
  const Plate next;
  QORFields(next.pad).SetReals("Profile", notched);
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
  Expect(width, 100);
  for (const auto& [dimension, value] : ofNotch)
    if (!IsMarked(dimension)) Expect(dimension, value);
}

// Both parts of the lower side are that side again: in the part itself, and in its next version, whichever of them has
// the groove.
TEST_F(Sill, KeepsTheSideThatAGrooveHadPartedWhenThisIsGone) {
  const QORIDrwDimDimension_var left = Measure(DrwDimDistance, {{10, 0}, {10, 60}}),
                                right = Measure(DrwDimDistance, {{70, 0}, {65, 40}});
  const std::vector<double> higher = {0, 0, 1, 80, 0, 1, 80, 45, 1, 50, 45, 1, 50, 65, 1, 0, 65};
  const Part next(higher);
  const auto expect = [&](double high, double low) {
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [dimension, value] : {std::pair(left, high), {right, low}}) {
      EXPECT_FALSE(IsMarked(dimension));
      EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6);
    }
  };
  for (const auto& [outline, high, low] : {std::tuple(&higher, 65, 45), {&grooved, 60, 40}}) {
    QORFields(part.pad).SetReals("Profile", *outline);
    expect(high, low);
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
    expect(65, 45);
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), part.document->GetDocId()), S_OK);
    expect(high, low);
  }
}

// The outline of a board that is 60 high, with notches of that width in its lower side.
static std::vector<double> DrawNotched(const std::vector<double>& notches, double width, double length) {
  std::vector<double> outline{0, 0};
  for (const double x : notches) outline.insert(outline.end(), {1, x, 0, 1, x, 5, 1, x + width, 5, 1, x + width, 0});
  outline.insert(outline.end(), {1, length, 0, 1, length, 60, 1, 0, 60});
  return outline;
}

// The next version has no notch, so that the lands beside it are one side there. They are apart again where it is led
// back, and in the version after that.
TEST_F(PartDimension, OfALandBesideANotchIsThatAgainOnceTheNotchIsBack) {
  const auto draw = [](const Plate& part, double notch) {
    QORFields(part.pad).SetReals("Profile", DrawNotched({notch}, 12, 100));
  };
  draw(plate, 40);
  Sheet::Update(view);
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{20, 0}}}, {20, -10}),
                                right = Create(DrwDimLength, {{{80, 0}}}, {80, -10});
  const Plate without, after;
  draw(after, 45);
  for (const auto& [version, leftLand, rightLand] :
       {std::tuple(&without, 100, 100), {&plate, 40, 48}, {&without, 100, 100}, {&after, 45, 43}}) {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), version->document->GetDocId()), S_OK);
    Expect(left, leftLand);
    Expect(right, rightLand);
    QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
    drawing->Close();
    drawing->Load();
  }
}

// Also where the opposite side has got another notch meanwhile, which was changed then.
TEST_F(PartDimension, OfALandIsThatAgainAfterSeveralRevisionsWithoutItsNotch) {
  const auto make = [](double depth, double nextDepth) {
    std::vector<double> outline{0, 0, 1, 57, 0, 1, 57, 9, 1, 76, 9, 1, 76, 0};
    if (nextDepth > 0) outline.insert(outline.end(), {1, 83, 0, 1, 83, nextDepth, 1, 102, nextDepth, 1, 102, 0});
    outline.insert(outline.end(), {1, 230, 0, 1, 230, 80});
    if (depth > 0) outline.insert(outline.end(), {1, 44, 80, 1, 44, 80 - depth, 1, 27, 80 - depth, 1, 27, 80});
    outline.insert(outline.end(), {1, 0, 80});
    QORDocument* const document = QORPartBuilder::CreatePart("Board");
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(), ToProfile(outline), 10);
    return document;
  };
  QORDocument* const board = make(11, 0);
  view = sheet.Show(QORPartBuilder::GetRoot(board), Sheet::Top());
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{10, 80}}}, {10, 90}),
                                right = Create(DrwDimLength, {{{120, 80}}}, {120, 90});
  for (const auto& [version, leftLand, rightLand] :
       {std::tuple(make(0, 0), 230, 230), {make(0, 9), 230, 230}, {make(0, 3), 230, 230}, {board, 27, 186}}) {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), version->GetDocId()), S_OK);
    Expect(left, leftLand);
    Expect(right, rightLand);
  }
}

// One of two equal notches goes, and the next revision has another one behind the one that is left.
TEST_F(PartDimension, OfALandThatANotchHadPartedStaysWhenAnotherNotchComesBesideIt) {
  const auto make = [](const std::vector<double>& notches) {
    QORDocument* const document = QORPartBuilder::CreatePart("Board");
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(), ToProfile(DrawNotched(notches, 6, 170)),
                           10);
    return document;
  };
  QORDocument* const board = make({40, 100});
  view = sheet.Show(QORPartBuilder::GetRoot(board), Sheet::Top());
  const QORIDrwDimDimension_var land = Create(DrwDimLength, {{{70, 0}}}, {70, -10});
  for (const auto& [version, length] : {std::pair(make({100}), 100), {make({100, 132}), 100}, {board, 54}}) {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), version->GetDocId()), S_OK);
    Expect(land, length);
  }
}

// A mould gets other notches for its stringers, in place or in its next version. Which of them is which can't be told,
// but its corners are where they were.
TEST_F(PartDimension, BesideACornerStaysWhenOtherNotchesPartTheSide) {
  const auto draw = [](const std::vector<double>& notches) { return DrawNotched(notches, 10, 100); };
  const auto make = [&](const std::vector<double>& notches) {
    return QORPartBuilder::AddPad(QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Mould")), QORMathPlane(),
                                  ToProfile(draw(notches)), 18);
  };
  for (const bool isEdited : {true, false}) {
    const QORISpecObject_var mould = make({45});
    view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(mould)->GetDocument()), Sheet::Top());
    const QORIDrwDimDimension_var heights[] = {Create(DrwDimDistance, {{{20, 0}}, {{20, 60}}}, {-10, 30}),
                                               Create(DrwDimDistance, {{{80, 0}}, {{80, 60}}}, {110, 30})};
    for (const std::vector<double>& notches : {std::vector<double>{28, 62}, {45}, {18, 45, 72}, {45}}) {
      SCOPED_TRACE(testing::Message() << notches.size() << " notches" << (isEdited ? "" : " in the next version"));
      if (isEdited)
        QORFields(mould).SetReals("Profile", draw(notches));
      else
        QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(make(notches))->GetDocument()->GetDocId());
      for (const QORIDrwDimDimension_var& height : heights) Expect(height, 60);
    }
  }
}

// The connector of a board goes from one edge to the next, and with it the notch or the lug for it. The outline has as
// many sides as before, but others.
TEST_F(PartDimension, OfABoardStaysWhenItsNotchGoesToAnotherEdge) {
  enum Edge { Upper, Left, Lower, Right };
  const auto make = [](Edge edge, double depth) {
    const std::vector<double> notches[] = {{1, 125, 100, 1, 125, 100 - depth, 1, 110, 100 - depth, 1, 110, 100},
                                           {1, 0, 79, 1, depth, 79, 1, depth, 70, 1, 0, 70},
                                           {1, 60, 0, 1, 60, depth, 1, 63, depth, 1, 63, 0},
                                           {1, 160, 60, 1, 160 - depth, 60, 1, 160 - depth, 68, 1, 160, 68}};
    std::vector<double> outline{0, 0};
    const auto add = [&](const std::vector<double>& numbers) {
      outline.insert(outline.end(), numbers.begin(), numbers.end());
    };
    for (const auto& [along, end] :
         {std::pair(Lower, QORMathPoint2D(160, 0)), {Right, {160, 100}}, {Upper, {0, 100}}}) {
      if (edge == along) add(notches[edge]);
      add({1, end.x, end.y});
    }
    if (edge == Left) add(notches[edge]);
    return outline;
  };
  const auto draw = [](const std::vector<double>& outline) {
    return QORPartBuilder::AddPad(QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Board")), QORMathPlane(),
                                  ToProfile(outline), 1.6);
  };
  for (const double depth : {8, -8})
    for (const bool isEdited : {true, false}) {
      const QORISpecObject_var board = draw(make(Upper, depth));
      view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(board)->GetDocument()), Sheet::Top());
      const QORIDrwDimDimension_var heights[] = {Create(DrwDimDistance, {{{20, 0}}, {{20, 100}}}, {-10, 50}),
                                                 Create(DrwDimDistance, {{{150, 0}}, {{150, 100}}}, {170, 50})},
                                    width = Create(DrwDimDistance, {{{0, 20}}, {{160, 20}}}, {80, -10});
      for (const Edge edge : {Left, Lower, Right, Upper}) {
        SCOPED_TRACE(testing::Message() << "edge " << edge << ", depth " << depth << ", edited " << isEdited);
        const std::vector<double> outline = make(edge, depth);
        if (isEdited)
          QORFields(board).SetReals("Profile", outline);
        else
          QORMoveLinksToDocument(sheet.GetContainer(),
                                 QORILinkableObject_var(draw(outline))->GetDocument()->GetDocId());
        for (const QORIDrwDimDimension_var& height : heights) Expect(height, 100);
        Expect(width, 160);
      }
    }
}

// The other one ends close to where this had ended, and is as deep. Together they would be 30 long.
TEST_F(PartDimension, OfANotchOrLugStaysWhenThatMovesAndGetsAnotherOneBesideIt) {
  const auto make = [](const std::vector<std::pair<double, double>>& ends, double depth) {
    std::vector<double> outline{0, 0, 1, 168, 0, 1, 168, 60};
    for (const auto& [left, right] : ends)
      for (const auto& [x, y] : {std::pair(right, 60.0), {right, 60 - depth}, {left, 60 - depth}, {left, 60}})
        outline.insert(outline.end(), {1, x, y});
    outline.insert(outline.end(), {1, 0, 60});
    return QORPartBuilder::AddPad(QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Board")), QORMathPlane(),
                                  ToProfile(outline), 10);
  };
  for (const double depth : {4, -4})
    for (const bool isEdited : {false, true}) {
      SCOPED_TRACE(testing::Message() << "depth " << depth << ", edited " << isEdited);
      const QORISpecObject_var board = make({{75, 93}}, depth), next = make({{82, 100}, {70, 74}}, depth);
      view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(board)->GetDocument()), Sheet::Top());
      const QORIDrwDimDimension_var length = Create(DrwDimLength, {{{84, 60 - depth}}}, {84, 80});
      if (isEdited)
        QORFields(board).SetReals("Profile", QORFields(next).GetReals("Profile"));
      else
        QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(next)->GetDocument()->GetDocId());
      Expect(length, 18);
    }
}

// Grooves or lugs part some sides of a bar, or all of them, also in its middle, and it may grow. It is the next version
// of the bar, or the bar itself is edited.
class PartedBar : public PartDimension, public testing::WithParamInterface<bool> {};
TEST_P(PartedBar, HasAllOfItsSides) {
  const bool isEdited = GetParam();
  const auto make = [](const std::vector<double>& outline) {
    return QORPartBuilder::AddPad(QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bar")), QORMathPlane(),
                                  ToProfile(outline), 80);
  };
  const auto documentOf = [](const QORISpecObject_var& pad) {
    return QORFeature::Of(pad)->GetContainer()->GetDocument();
  };
  const QORISpecObject_var pad = make({0, 0, 1, 62, 0, 1, 62, 75, 1, 0, 75});
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Window")),
                        instance = QORProductBuilder::AddInstance(root, documentOf(pad));
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwDimDimension_var wide = Create(DrwDimLength, {{{30, 0}}}, {30, -20}),
                                high = Create(DrwDimLength, {{{62, 40}}}, {80, 40}),
                                between = Create(DrwDimDistance, {{{3, 0}}, {{3, 75}}}, {-20, 30});
  view = sheet.Show(root, Sheet::Front());
  const QORIDrwDimDimension_var corners = Create(DrwDimDistance, {{{0, 40}}, {{62, 40}}}, {30, 100});
  const struct {
    const char* what;
    std::vector<double> outline;
    double wide;
  } versions[] = {
      {"one", {0, 0, 1, 10, 0, 1, 10, 2, 1, 12, 2, 1, 12, 0, 1, 62, 0, 1, 62, 75, 1, 0, 75}, 62},
      {"two, and longer",
       {0,  0, 1, 10, 0, 1, 10, 2, 1, 12, 2, 1, 12, 0,  1, 45, 0, 1,
        45, 2, 1, 47, 2, 1, 47, 0, 1, 72, 0, 1, 72, 75, 1, 0,  75},
       72},
      {"one, drawn the other way round",
       {0, 0, 1, 0, 75, 1, 62, 75, 1, 62, 0, 1, 12, 0, 1, 12, 2, 1, 10, 2, 1, 10, 0},
       62},
      {"none", {0, 0, 1, 62, 0, 1, 62, 75, 1, 0, 75}, 62},
      {"one in the middle of each side",
       {0,  0,  1, 29, 0,  1, 29, 2,  1, 33, 2,  1, 33, 0,  1, 62, 0,  1, 62, 35, 1, 60, 35, 1, 60, 40, 1, 62, 40, 1,
        62, 75, 1, 33, 75, 1, 33, 73, 1, 29, 73, 1, 29, 75, 1, 0,  75, 1, 0,  40, 1, 2,  40, 1, 2,  35, 1, 0,  35},
       62},
      {"none again", {0, 0, 1, 62, 0, 1, 62, 75, 1, 0, 75}, 62},
      {"a lug on each side, drawn the other way round",
       {0,  0,  1, 0,  30, 1, -9, 30, 1, -9, 42, 1, 0,  42, 1, 0,  75, 1, 40, 75, 1, 40, 81, 1, 50, 81, 1, 50, 75, 1,
        62, 75, 1, 62, 40, 1, 70, 40, 1, 70, 35, 1, 62, 35, 1, 62, 0,  1, 22, 0,  1, 22, -6, 1, 10, -6, 1, 10, 0},
       62}};
  for (const auto& version : versions) {
    SCOPED_TRACE(version.what);
    if (isEdited) {
      QORFields(pad).SetReals("Profile", version.outline);
    } else {
      const QORIProduct_var part = QORPartBuilder::GetRoot(documentOf(make(version.outline)));
      QORFields(instance).SetObject("Reference", part);
    }
    Expect(wide, version.wide);
    Expect(corners, version.wide);
    Expect(high, 75);
    Expect(between, 75);
  }
}
INSTANTIATE_TEST_SUITE_P(Bar, PartedBar, testing::Bool(),
                         [](const auto& each) { return each.param ? "Edited" : "Next"; });

// The next version has the same shape, but its slots are features of their own. An edge beside a slot is one of several
// pieces there, and its length still ends at the slot.
TEST_F(PartDimension, OfAnEdgeBesideASlotStaysWhenThatIsCutOnItsOwn) {
  constexpr double radius = 30, reach = 24, half = 18;  // the slot in the disc
  const QORMathPoint2D middle(50, 130);
  const auto make = [&](const QORRawColldouble& plate, const QORRawColldouble& disc) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Gauge"));
    for (const QORRawColldouble& each : {plate, disc}) QORPartBuilder::AddPad(tool, QORMathPlane(), each, 10);
    return tool;
  };
  const QORISpecObject_var drawn = make(
                               {0, 0, 1, 100, 0, 1, 100, 60, 1, 52, 60, 1, 52, 40, 1, 40, 40, 1, 40, 60, 1, 0, 60},
                               {middle.x - reach, middle.y - half, 2, middle.x + radius, middle.y, middle.x - reach,
                                middle.y + half, 1, middle.x, middle.y + half, 1, middle.x, middle.y - half}),
                           cut = make({0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60}, {5, middle.x, middle.y, radius});
  const QORMathPlane below({0, 0, -5}, {1, 0, 0}, {0, 1, 0});
  for (const QORRawColldouble& slot : {QORRawColldouble{40, 40, 1, 52, 40, 1, 52, 70, 1, 40, 70},
                                       QORRawColldouble{middle.x, middle.y - half, 1, middle.x - 40, middle.y - half, 1,
                                                        middle.x - 40, middle.y + half, 1, middle.x, middle.y + half}})
    QORPartBuilder::AddPad(cut, below, slot, 20, 1);
  view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(drawn)->GetDocument()), Sheet::Top());
  const std::pair<QORIDrwDimDimension_var, double> lengths[] = {
      {Create(DrwDimLength, {{{20, 60}}}, {20, 75}), 40},
      {Create(DrwDimLength, {{{80, 60}}}, {80, 75}), 48},
      {Create(DrwDimLengthCircular, {{{middle.x + radius, middle.y}}}, {100, 130}),
       2 * radius * (QORPI - std::atan2(half, reach))}};
  const auto expect = [&](const char* when) {
    SCOPED_TRACE(when);
    for (const auto& [dimension, length] : lengths) Expect(dimension, length);
  };
  expect("drawn");
  QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(cut)->GetDocument()->GetDocId());
  expect("cut");
  const QORISpecObject_var hole = QORPartBuilder::AddHole(cut, {20, 20, 10}, {0, 0, -1}, 8, 10);
  expect("with a hole");
  QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
  drawing->Close();
  QORFields(hole).SetReal("Diameter", 9);
  drawing->Load();
  expect("loaded");
}

// The same where other sizes change, too, and the other way round.
class LandBesideASlot : public PartDimension, public testing::WithParamInterface<bool> {
 protected:
  struct Sizes {
    const char* what;
    double length = 100, height = 60, thickness = 10, slot = 40, bore = 8;
  };
  static QORDocument* Make(const Sizes& sizes, bool isCut) {
    const auto& [what, length, height, thickness, slot, bore] = sizes;
    const double end = slot + 12, floor = height - 20, second = length - 20;
    QORDocument* const document = QORPartBuilder::CreatePart("Gauge");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const QORRawColldouble whole = {0, 0, 1, length, 0, 1, length, height, 1, 0, height},
                           slotted = {0,          0,     1, length, 0,     1, length, height, 1, second + 5, height, 1,
                                      second + 5, floor, 1, second, floor, 1, second, height, 1, end,        height, 1,
                                      end,        floor, 1, slot,   floor, 1, slot,   height, 1, 0,          height};
    QORPartBuilder::AddPad(tool, QORMathPlane(), isCut ? whole : slotted, thickness);
    const QORMathPlane below({0, 0, -5}, {1, 0, 0}, {0, 1, 0});
    for (const auto& [from, to] : {std::pair(slot, end), {second, second + 5}})
      if (isCut)
        QORPartBuilder::AddPad(tool, below, {from, floor, 1, to, floor, 1, to, height + 10, 1, from, height + 10},
                               thickness + 10, 1);
    QORPartBuilder::AddHole(tool, {20, 20, thickness}, {0, 0, -1}, bore, thickness);
    return document;
  }
};
TEST_P(LandBesideASlot, KeepsItsLengthWhenOtherSizesChangeToo) {
  const Sizes drawn{"drawn"};
  view = sheet.Show(QORPartBuilder::GetRoot(Make(drawn, GetParam())), Sheet::Top());
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{20, 60}}}, {20, 75}),
                                middle = Create(DrwDimLength, {{{60, 60}}}, {60, 75}),
                                right = Create(DrwDimLength, {{{90, 60}}}, {90, 75}),
                                height = Create(DrwDimDistance, {{{50, 0}}, {{60, 60}}}, {-20, 30});
  bool isCut = GetParam();
  for (const Sizes& sizes : {Sizes{.what = "another bore", .bore = 10},
                             {.what = "higher", .height = 64},
                             {.what = "thicker", .thickness = 12},
                             {.what = "longer", .length = 110},
                             {.what = "another slot", .slot = 44},
                             drawn}) {
    SCOPED_TRACE(sizes.what);
    isCut = !isCut;
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), Make(sizes, isCut)->GetDocId()), S_OK);
    Expect(left, sizes.slot);
    Expect(middle, sizes.length - 20 - sizes.slot - 12);
    Expect(right, 15);
    Expect(height, sizes.height);
  }
}
INSTANTIATE_TEST_SUITE_P(Slot, LandBesideASlot, testing::Bool(),
                         [](const auto& each) { return each.param ? "Cut" : "Drawn"; });

// A groove parts the round face of a tube sheet. Nothing older than its tube holes tells one half from the other, and
// the next size has others.
TEST_F(PartDimension, KeepsTheHalvesOfATubeSheetWhateverTubesItHas) {
  struct TubeSheet {
    TubeSheet(int rows, double pitch, double thickness) : thickness(thickness) {
      const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
      QORPartBuilder::AddShaft(tool, Sheet::Front(), {0, 0, 1, 250, 0, 1, 250, thickness, 1, 0, thickness}, QOR2PI);
      for (const int side : {-1, 1})
        for (int row = 0; row < rows; ++row)
          QORPartBuilder::AddHole(tool, {0, side * (22 + row * pitch), thickness}, {0, 0, -1}, 20, thickness);
      QORPartBuilder::AddPad(tool, {{0, 0, thickness - 5}, {1, 0, 0}, {0, 1, 0}},
                             {-260, -5, 1, 260, -5, 1, 260, 5, 1, -260, 5}, 10, 1);
    }
    QORDocument* document = QORPartBuilder::CreatePart("Tube sheet");
    double thickness;
  };
  const TubeSheet drawn(3, 32, 48);
  view = sheet.Show(QORPartBuilder::GetRoot(drawn.document), Sheet::Side());
  Sheet::Cut(view, {-300, 0, 300, 0});
  const double places[] = {-200, 200};
  std::vector<QORIDrwDimDimension_var> thicknesses;
  std::vector<QORIDrwLeader_var> leaders;
  for (const double place : places) {
    const QORMathPoint2D gasket(place, drawn.thickness);
    thicknesses.push_back(Create(DrwDimDistance, {{{place, 0}}, {gasket}}, {1.5 * place, 20}));
    leaders.push_back(WriteNote(view, gasket, FindItem(gasket)));
  }
  for (const TubeSheet& next : {TubeSheet(4, 30, 48), TubeSheet(2, 36, 60), drawn}) {
    SCOPED_TRACE(next.thickness);
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
    for (const int i : {0, 1}) {
      Expect(thicknesses[i], next.thickness);
      EXPECT_NEAR(leaders[i]->GetPoint(1).DistanceTo({places[i], next.thickness}), 0, 1e-6);
    }
  }
}

// Ribs along and across a moulded lid leave many bays of its floor. Without one of them, two bays are one.
TEST_F(PartDimension, KeepsTheFloorOfALidBetweenCrossingRibs) {
  constexpr double thickness = 2, bays[] = {18, 44, 75, 100};
  const std::vector<double> along{30, 59, 88}, across{28, 56};
  const auto make = [&](const std::vector<double>& ribsAlong, const std::vector<double>& ribsAcross) {
    QORDocument* const document = QORPartBuilder::CreatePart("Lid");
    const auto add = [&](double bottom, double left, double front, double right, double back, int remove = 0) {
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {{0, 0, bottom}, {1, 0, 0}, {0, 1, 0}},
                             {left, front, 1, right, front, 1, right, back, 1, left, back}, 7, remove);
    };
    add(0, 0, 0, 118, 84);
    add(thickness, 2, 2, 116, 82, 1);
    for (const double x : ribsAlong) add(-1, x, 1, x + 1.2, 83);
    for (const double y : ribsAcross) add(-1, 1, y, 117, y + 1.2);
    return document;
  };
  QORDocument* const drawn = make(along, across);
  view = sheet.Show(QORPartBuilder::GetRoot(drawn), Sheet::Front());
  Sheet::Cut(view, {0, 42, 118, 42});
  std::vector<std::pair<QORIDrwDimDimension_var, QORIDrwLeader_var>> floors;
  for (const double x : bays) {
    const QORMathPoint2D inside(x, thickness);
    floors.emplace_back(Create(DrwDimDistance, {{{x, 0}}, {inside}}, {x + 2, -8}),
                        WriteNote(view, inside, FindItem(inside)));
  }
  const auto expect = [&](const char* when, QORDocument* lid) {
    SCOPED_TRACE(when);
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), lid->GetDocId()), S_OK);
    for (const auto& [floor, note] : floors) {
      Expect(floor, thickness);
      EXPECT_NEAR(note->GetPoint(1).y, thickness, 1e-6);
    }
  };
  for (const auto& [when, lid] : {std::pair("without its first rib", make({59, 88}, across)),
                                  {"without its second rib", make({30, 88}, across)},
                                  {"without its last rib", make({30, 59}, across)},
                                  {"without a rib across", make(along, {56})}}) {
    expect(when, lid);
    expect("as it was drawn", drawn);
  }
}

// Each revision has the side in two pieces, and lacks nothing. It was picked first, so that nothing else has told yet
// which pad is which.
class PartedSideOfAPad : public PartDimension {
 protected:
  using Outlines = std::vector<QORRawColldouble>;
  static QORDocument* Make(const Outlines& pads) {
    QORDocument* const document = QORPartBuilder::CreatePart("Mould");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, QORMathPlane(), {-20, -20, 1, 80, -20, 1, 80, 90, 1, -20, 90}, 10);
    for (const QORRawColldouble& each : pads) QORPartBuilder::AddPad(tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, each, 5);
    return document;
  }
  void Revise(const Outlines& pads) const {
    QORMoveLinksToDocument(sheet.GetContainer(), Make(pads)->GetDocId());
    QORUpdateContainer(sheet.GetContainer());
  }
  const QORRawColldouble whole{0, 0, 1, 25, 0, 1, 25, 40, 1, 0, 40},
      parted{0, 0, 1, 25, 0, 1, 25, 40, 1, 0, 40, 1, 0, 25, 1, 3, 25, 1, 3, 12, 1, 0, 12};
};
TEST_F(PartedSideOfAPad, StaysInAllFurtherRevisions) {
  view = sheet.Show(QORPartBuilder::GetRoot(Make({whole})), Sheet::Top());
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 35}}, {{25, 5}}}, {10, 60});
  for (int revision = 0; revision < 4; ++revision) {
    SCOPED_TRACE(revision);
    Revise({parted});
    Expect(width, 25);
  }
}
// The other pad has its number then, but stood beside it before.
TEST_F(PartedSideOfAPad, GoesWithItsPad) {
  const QORRawColldouble still{-15, -10, 1, -5, -10, 1, -5, 30, 1, -15, 30},
      other{40, 0, 1, 54, 0, 1, 54, 33, 1, 40, 33};
  view = sheet.Show(QORPartBuilder::GetRoot(Make({still, whole})), Sheet::Top());
  const QORIDrwDimDimension_var stays = Create(DrwDimDistance, {{{-15, 20}}, {{-5, 20}}}, {-10, 60}),
                                gone = Create(DrwDimDistance, {{{0, 35}}, {{-20, 70}}}, {-10, 70});
  Revise({still, parted});
  Expect(gone, 20);
  Revise({still, other, parted});
  Revise({still, other});
  EXPECT_TRUE(IsMarked(gone)) << gone->GetValue()->GetValue();
  Expect(stays, 10);
}

// Other notches have each depth then, so that their grounds lie on the same lines.
TEST_F(PartDimension, KeepsTheNotchesOfAKeyThatGetsAnotherCode) {
  constexpr double height = 9, pitch = 4, step = 0.6, ground = 1;
  const auto getLeft = [](std::size_t notch) { return pitch * (static_cast<double>(notch) + 1); };
  const auto cut = [&](const std::vector<int>& code) {
    std::vector<double> outline{0, 0, 1, 30, 0, 1, 30, height};
    const auto lineTo = [&outline](double x, double y) { outline.insert(outline.end(), {1, x, y}); };
    for (std::size_t i = code.size(); i-- > 0;) {
      const double depth = step * code[i], left = getLeft(i), right = left + ground;
      // What the flanks of both notches cut off of the crown between them.
      const auto hide = [&](int other) { return std::max(0.0, (depth + step * other - pitch + ground) / 2); };
      if (i + 1 == code.size() || hide(code[i + 1]) == 0) lineTo(right + depth, height);
      lineTo(right, height - depth);
      lineTo(left, height - depth);
      const double hidden = i > 0 ? hide(code[i - 1]) : 0;
      lineTo(left - depth + hidden, height - hidden);
    }
    lineTo(0, height);
    QORFields(plate.pad).SetReals("Profile", outline);
    Sheet::Update(view);
  };
  const std::vector<int> first{4, 4, 3, 1, 4};
  cut(first);
  std::vector<QORIDrwDimDimension_var> heights, places;
  for (std::size_t i = 0; i < first.size(); ++i) {
    const double x = getLeft(i), y = height - step * first[i];
    heights.push_back(Create(DrwDimDistance, {{{1, 0}}, {{x + ground / 2, y}}}, {x, 2}));
    places.push_back(Create(DrwDimDistance, {{{0, 2}}, {{x, y}}}, {1, 15}));
  }
  for (const std::vector<int>& code : {std::vector{2, 1, 2, 4, 4}, {2, 2, 3, 1, 4}, first}) {
    cut(code);
    for (std::size_t i = 0; i < code.size(); ++i) {
      SCOPED_TRACE("notch " + std::to_string(i + 1) + " of depth " + std::to_string(code[i]));
      Expect(heights[i], height - step * code[i]);
      Expect(places[i], getLeft(i));
    }
  }
}

// Each time another one is missing, so that there are as many as before.
TEST_F(PartDimension, NeverGoesToTheNextNotchOfAKeyWhereItsOwnIsLeftOut) {
  constexpr double height = 9, pitch = 5, step = 0.4, half = 0.5;
  const auto cut = [&](const std::vector<int>& code) {
    std::vector<double> outline{0, 0, 1, 30, 0, 1, 30, height};
    for (std::size_t i = code.size(); i-- > 0;) {
      const double depth = step * code[i], middle = pitch * static_cast<double>(i + 1);
      if (code[i] == 0) continue;
      for (const auto& [x, y] : {std::pair{half + depth, 0.0}, {half, depth}, {-half, depth}, {-half - depth, 0.0}})
        outline.insert(outline.end(), {1, middle + x, height - y});
    }
    outline.insert(outline.end(), {1, 0, height});
    QORFields(plate.pad).SetReals("Profile", outline);
    Sheet::Update(view);
  };
  const std::vector<int> first{3, 4, 2, 4, 3};
  cut(first);
  std::vector<QORIDrwDimDimension_var> places;
  for (std::size_t i = 0; i < first.size(); ++i) {
    const double start = pitch * static_cast<double>(i + 1) - half;
    places.push_back(Create(DrwDimDistance, {{{0, 2}}, {{start, height - step * first[i]}}}, {1, 15}));
  }
  for (const std::vector<int>& code :
       {std::vector{3, 0, 2, 4, 3}, first, {3, 4, 2, 4, 0}, first, {0, 3, 4, 2, 0}, first}) {
    cut(code);
    for (std::size_t i = 0; i < code.size(); ++i) {
      SCOPED_TRACE("notch " + std::to_string(i + 1) + " of depth " + std::to_string(code[i]));
      const bool isMarked = IsMarked(places[i]);
      if (code == first || !isMarked) Expect(places[i], pitch * static_cast<double>(i + 1) - half);
      EXPECT_TRUE(isMarked || code[i] > 0);
    }
  }
}

// Whatever becomes of its neighbours, a side that stands where it stood is itself.
TEST_F(PartDimension, KeepsTheTeethThatStayWhenOthersChange) {
  using Lengths = std::vector<double>;
  constexpr double pitch = 3;
  const auto draw = [&](const Lengths& teeth) {
    std::vector<double> outline{0, 0};
    for (std::size_t i = 0; i < teeth.size(); ++i) {
      const double from = pitch * static_cast<double>(i);
      outline.insert(outline.end(), {1, teeth[i], from, 1, teeth[i], from + pitch});
    }
    outline.insert(outline.end(), {1, 0, pitch * static_cast<double>(teeth.size())});
    QORFields(plate.pad).SetReals("Profile", outline);
    Sheet::Update(view);
  };
  for (const auto& [before, after] : {std::pair(Lengths{34, 40, 36, 40}, Lengths{34, 32, 36, 40}),
                                      {{40, 36, 40}, {32, 36, 40}},
                                      {{36, 34, 40, 34, 36}, {36, 34, 30, 34, 36}},
                                      {{38, 36, 38, 36}, {38, 36, 38, 36, 38, 36}}}) {
    draw(before);
    std::vector<QORIDrwDimDimension_var> lengths;
    for (std::size_t i = 0; i < before.size(); ++i)
      lengths.push_back(
          Create(DrwDimDistance, {{{0, 1}}, {{before[i], pitch * static_cast<double>(i) + 1}}}, {10, -5}));
    draw(after);
    for (std::size_t i = 0; i < before.size(); ++i)
      if (before[i] == after[i]) Expect(lengths[i], before[i]);
  }
}

// What lies above the last step goes up with the flight.
TEST_F(PartDimension, KeepsTheLandingOfAStairWhateverTheNumberOfItsSteps) {
  constexpr double rise = 2, tread = 3, landing = 12, thickness = 1.5;
  const auto build = [&](int steps) {
    std::vector<double> outline{0, 0};
    const auto lineTo = [&outline](double x, double y) { outline.insert(outline.end(), {1, x, y}); };
    for (int i = 1; i <= steps; ++i) {
      lineTo(tread * (i - 1), rise * i);
      lineTo(tread * (i - 1) + (i < steps ? tread : landing), rise * i);
    }
    lineTo(tread * (steps - 1) + landing, rise * steps - thickness);
    lineTo(tread * steps, rise * steps - thickness);
    lineTo(tread, 0);
    QORFields(plate.pad).SetReals("Profile", outline);
    Sheet::Update(view);
  };
  int steps = 6;
  build(steps);
  const double top = rise * steps, end = tread * (steps - 1) + landing;
  const Pick floor{{tread / 2, 0}}, surface{{end - 2, top}}, underside{{end - 2, top - thickness}};
  const Pick lastRiser{{end - landing, top - rise / 2}}, back{{end, top - thickness / 2}};
  const QORIDrwDimDimension_var height = Create(DrwDimDistance, {floor, surface}, {-10, 20}),
                                thick = Create(DrwDimDistance, {surface, underside}, {end + 5, top}),
                                length = Create(DrwDimDistance, {lastRiser, back}, {end - 2, top + 10});
  for (steps = 7; steps > 4; --steps) {
    SCOPED_TRACE(steps);
    build(steps);
    Expect(height, rise * steps);
    Expect(thick, thickness);
    Expect(length, landing);
  }
}

// Its front is as high as the row behind it, so that it gets lower or higher with that. All other rows stay where they
// are.
TEST_F(PartDimension, KeepsTheRowsOfAStandWhenOthersAreBuiltOrTakenAwayBeforeThem) {
  constexpr double depth = 8, rise = 2, base = 4, end = 6 * depth;
  const auto getHeight = [&](int row) { return base + rise * (row + 1); };
  const auto build = [&](int first) {
    std::vector<double> outline{first * depth, 0};
    for (int row = first; row < 6; ++row)
      outline.insert(outline.end(), {1, row * depth, getHeight(row), 1, (row + 1) * depth, getHeight(row)});
    outline.insert(outline.end(), {1, end, 0});
    QORFields(plate.pad).SetReals("Profile", outline);
    Sheet::Update(view);
  };
  for (const auto& [before, after] : {std::pair{1, 0}, {2, 0}, {0, 1}, {0, 2}}) {
    SCOPED_TRACE(testing::Message() << "from row " << before << ", then from row " << after);
    build(before);
    std::map<int, QORIDrwDimDimension_var> steps;  // from one tread to the next
    const auto pick = [&](int row) { return Pick{{row * depth + 3, getHeight(row)}}; };
    for (int row = before; row < 5; ++row)
      steps[row] = Create(DrwDimDistance, {pick(row), pick(row + 1)}, {row * depth, 40});
    build(after);
    for (const auto& [row, step] : steps) {
      EXPECT_EQ(IsMarked(step), row < after) << row;
      EXPECT_NEAR(step->GetValue()->GetValue(), rise, 1e-6) << row;
    }
  }
}

// Each of them can be measured, too. While the groove is a step, only one of them is the side that it was.
TEST_F(PartDimension, TellsThePiecesApartThatAGrooveHasLeftOfASide) {
  const auto draw = [](double from, double to, double depth, double step) {
    return std::vector<double>{0,  0,    1, from, 0,    1, from, depth, 1, to, depth, 1,
                               to, step, 1, 100,  step, 1, 100,  60,    1, 0,  60};
  };
  const auto edit = [&](const std::vector<double>& outline) {
    QORFields(plate.pad).SetReals("Profile", outline);
    Sheet::Update(view);
  };
  const QORIDrwDimDimension_var side = Create(DrwDimLength, {{{50, 0}}}, {50, -20});
  edit(draw(30, 40, 5, 0));
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{10, 0}}}, {15, -10}),
                                right = Create(DrwDimLength, {{{90, 0}}}, {70, -10}),
                                depth = Create(DrwDimDistance, {{{90, 0}}, {{35, 5}}}, {110, 0});
  edit(draw(20, 50, 8, 0));
  for (const bool isLoaded : {false, true}) {
    if (isLoaded) {
      plate.document->Close();
      plate.document->Load();
    }
    Expect(side, 100);
    Expect(left, 20);
    Expect(right, 50);
    Expect(depth, 8);
  }
  edit(draw(20, 50, 8, 3));
  Expect(side, 20);
  EXPECT_TRUE(IsMarked(right));
  edit(draw(25, 50, 6, 0));
  Expect(side, 100);
  Expect(left, 25);
  Expect(right, 50);
  edit({0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60});
  Expect(side, 100);
}

// The new groove may look much like the old one.
TEST_F(Sill, SaysNothingWrongWhenItsGrooveMovesAndItsSizesChange) {
  const auto draw = [](double wide, double low, double high, double from, double to) {
    const double step = 0.6 * wide;
    return std::vector<double>{0,  0,    1, wide, 0,        1, wide, low,      1, step, low,  1, step, high, 1,
                               to, high, 1, to,   high - 6, 1, from, high - 6, 1, from, high, 1, 0,    high};
  };
  const struct {
    double wide, low, high, from, to;
  } sizes[] = {{95, 45, 70, 20, 30}, {70, 30, 50, 25, 35}, {85, 38, 66, 10, 24}, {110, 44, 63, 30, 44}};
  for (const auto& [wide, low, high, from, to] : sizes) {
    SCOPED_TRACE(wide);
    const std::pair<QORIDrwDimDimension_var, double> values[] = {
        {width, wide}, {step, 0.4 * wide}, {height, high - low}, {groove, -1}};
    const auto expect = [&values = values, this] {
      QORUpdateContainer(sheet.GetContainer());
      for (const auto& [dimension, value] : values) {
        const bool isMarked = IsMarked(dimension);
        EXPECT_TRUE(isMarked ? dimension != width : std::abs(dimension->GetValue()->GetValue() - value) < 1e-6)
            << "it says " << dimension->GetValue()->GetValue() << " for " << value;
      }
    };
    const std::vector<double> next = draw(wide, low, high, from, to);
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), Part(next).document->GetDocId()), S_OK);
    expect();
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), part.document->GetDocId()), S_OK);
    QORFields(part.pad).SetReals("Profile", next);
    expect();
    QORFields(part.pad).SetReals("Profile", grooved);
    Expect(grooved);
  }
}

// A drawing of a short rail was led to a long one, which has its last holes farther out. The next short rail has one
// hole more, but all others where the first one has them.
TEST_F(PartDimension, KeepsTheHolesOfARailThatIsShortAgain) {
  struct Rail {
    double length;
    std::vector<double> holes;
  };
  const auto make = [](const Rail& rail) {
    QORDocument* const document = QORPartBuilder::CreatePart("Rail");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, rail.length, 0, 1, rail.length, 60, 1, 0, 60}, 10);
    for (const double x : rail.holes) QORPartBuilder::AddHole(tool, {x, 30, 10}, {0, 0, -1}, 8, 10);
    return document;
  };
  const Rail first{100, {10, 30, 50, 70, 90}}, longer{160, {10, 30, 50, 130, 150}},
      withOneMore{100, {10, 30, 40, 50, 70, 90}};
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Frame")),
                        instance = QORProductBuilder::AddInstance(root, make(first));
  view = sheet.Show(root, Sheet::Top());
  std::vector<QORIDrwDimDimension_var> places;
  for (const double x : first.holes)
    places.push_back(Create(DrwDimDistance, {{{0, 5}}, {{x + 4, 30}, AnnPickAxis}}, {50, -20}));
  for (const auto& [rail, expected] :
       {std::pair(longer, longer.holes), {withOneMore, first.holes}, {first, first.holes}}) {
    const QORIProduct_var next = QORPartBuilder::GetRoot(make(rail));
    QORFields(instance).SetObject("Reference", next);
    for (std::size_t i = 0; i < places.size(); ++i) Expect(places[i], expected[i]);
  }
}

// Its next sizes are drawn from another side, or from the other end. Each has a pocket in its end.
TEST_F(PartDimension, OfAPostKeepsItsFacesHoweverTheNextSizeIsDrawn) {
  struct Post {
    double width, depth, length, pocket;
  };
  struct Box {
    QORMathPlane plane;
    double along, across, height;
  };
  const auto make = [](const Box& body, const Box& pocket) {
    QORDocument* const document = QORPartBuilder::CreatePart("Post");
    const auto add = [&](const Box& box, int remove) {
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), box.plane,
                             {0, 0, 1, box.along, 0, 1, box.along, box.across, 1, 0, box.across}, box.height, remove);
    };
    add(body, 0);
    if (pocket.height != 0) add(pocket, 1);
    return document;
  };
  const auto upright = [](const Post& post) { return Box{{}, post.width, post.depth, post.length}; };
  const auto fromAbove = [](const Post& post) {
    return Box{{{0, 0, post.length}, {1, 0, 0}, {0, 1, 0}}, post.width, post.depth, -post.length};
  };
  const auto fromTheFront = [](const Post& post) { return Box{Sheet::Front(), post.width, post.length, -post.depth}; };
  const auto fromTheSide = [](const Post& post) { return Box{Sheet::Side(), post.depth, post.length, post.width}; };
  const auto pocketOf = [](const Post& post, bool isFromAbove) {
    const double height = isFromAbove ? post.length : post.length - post.pocket;
    return Box{{{4, 5, height}, {1, 0, 0}, {0, 1, 0}}, 6, 7, isFromAbove ? -post.pocket : post.pocket};
  };
  const Post first{17, 20, 410, 30}, longer{18, 22, 500, 45}, shorter{19, 24, 350, 25};
  for (const bool hasPocket : {false, true}) {
    const auto draw = [&](const auto& body, const Post& post, bool isFromAbove) {
      return make(body(post), hasPocket ? pocketOf(post, isFromAbove) : Box{});
    };
    QORDocument* const drawnFirst = draw(upright, first, false);
    view = sheet.Show(QORPartBuilder::GetRoot(drawnFirst), Sheet::Side());
    Sheet::Update(view);
    const QORIDrwDimDimension_var depth = Create(DrwDimDistance, {{{0, 200}}, {{20, 200}}}, {5, -20}),
                                  length = Create(DrwDimDistance, {{{2, 0}}, {{2, 410}}}, {-20, 20});
    QORIDrwDimDimension_var pocket;
    if (hasPocket) pocket = Create(DrwDimDistance, {{{8, 380}}, {{2, 410}}}, {-30, 20});
    const std::pair<QORDocument*, Post> next[] = {{draw(fromTheFront, longer, true), longer},
                                                  {draw(fromAbove, shorter, true), shorter},
                                                  {draw(fromTheSide, longer, false), longer},
                                                  {drawnFirst, first}};
    for (const auto& [document, post] : next) {
      SCOPED_TRACE(testing::Message() << post.length << (hasPocket ? " with a pocket" : ""));
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), document->GetDocId()), S_OK);
      Expect(depth, post.depth);
      Expect(length, post.length);
      if (pocket) Expect(pocket, post.pocket);
    }
  }
}

// Someone has drawn the outline anew, from another corner on or the other way round, and with other sizes.
TEST_F(PartDimension, OfAPlateKeepsItsSidesWhenItsOutlineIsDrawnAnewInPlace) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10}),
                                height = Create(DrwDimDistance, {{{10, 0}}, {{10, 60}}}, {-10, 30});
  const struct {
    std::vector<double> outline;
    double width, height;
  } anew[] = {{{110, 0, 1, 110, 70, 1, 0, 70, 1, 0, 0}, 110, 70},
              {{0, 50, 1, 90, 50, 1, 90, 0, 1, 0, 0}, 90, 50},
              {{0, 0, 1, 120, 0, 1, 120, 55, 1, 0, 55}, 120, 55}};
  for (const auto& [outline, nextWidth, nextHeight] : anew) {
    QORFields(plate.pad).SetReals("Profile", outline);
    Expect(width, nextWidth);
    Expect(height, nextHeight);
  }
}

// The outline of a pocket looks the same from its opposite corner, and the other way round. Nothing else in the plate
// has turned with it.
TEST_F(PartDimension, OfAPocketKeepsItsWallsHoweverItsOutlineIsDrawnAnew) {
  const QORISpecObject_var pocket = AddBox({40, 20}, {55, 28}, 4, 20, 1);
  Sheet::Update(view);
  const QORIDrwDimDimension_var left = Create(DrwDimDistance, {{{0, 5}}, {{40, 24}}}, {20, -10}),
                                right = Create(DrwDimDistance, {{{100, 5}}, {{55, 24}}}, {80, -10}),
                                low = Create(DrwDimDistance, {{{5, 0}}, {{45, 20}}}, {-10, 10});
  const QORMathPlane asBefore({0, 0, 4}, {1, 0, 0}, {0, 1, 0}), across({10, 0, 4}, {0, 1, 0}, {-1, 0, 0});
  const struct {
    const char* what;
    QORMathPlane plane;
    std::vector<double> outline;
    double left, right;
  } drawings[] = {{"from the opposite corner", asBefore, {55, 28, 1, 40, 28, 1, 40, 20, 1, 55, 20}, 40, 45},
                  {"the other way round", asBefore, {40, 20, 1, 40, 28, 1, 55, 28, 1, 55, 20}, 40, 45},
                  {"moved, and from the opposite corner", asBefore, {45, 20, 1, 45, 28, 1, 30, 28, 1, 30, 20}, 30, 55},
                  {"in another plane", across, {20, -20, 1, 28, -20, 1, 28, -35, 1, 20, -35}, 30, 55},
                  {"with other sizes there", across, {28, -45, 1, 20, -45, 1, 20, -25, 1, 28, -25}, 35, 45},
                  {"in the first plane", asBefore, {40, 28, 1, 55, 28, 1, 55, 20, 1, 40, 20}, 40, 45}};
  for (const auto& [what, plane, outline, toLeft, toRight] : drawings) {
    SCOPED_TRACE(what);
    QORUndoManager::Begin();
    Lay(pocket, plane);
    QORFields(pocket).SetReals("Profile", outline);
    QORUndoManager::Commit();
    Expect(left, toLeft);
    Expect(right, toRight);
    Expect(low, 20);
  }
  QORUndoManager::Undo();
  Expect(left, 35);
  QORUndoManager::Redo();
  Expect(left, 40);
  // Before its body is made again, nobody knows whether the plate has turned.
  plate.document->Close();
  plate.document->Load();
  QORFields(pocket).SetReals("Profile", {55, 20, 1, 40, 20, 1, 40, 28, 1, 55, 28});
  QORUpdateContainer(sheet.GetContainer());
  for (const auto& [wall, value] : {std::pair{left, 40.0}, {right, 45.0}})
    if (!IsMarked(wall)) {
      EXPECT_NEAR(wall->GetValue()->GetValue(), value, 1e-6);
    }
}

// In its mirror image, the plate would lie there as well. But nothing has moved.
TEST_F(PartDimension, OfAPocketInTheMiddleKeepsItsWallsWhenItIsDrawnTheOtherWayRound) {
  const QORISpecObject_var pocket = AddBox({40, 20}, {55, 40}, 4, 20, 1);
  Sheet::Update(view);
  const QORIDrwDimDimension_var low = Create(DrwDimDistance, {{{5, 0}}, {{45, 20}}}, {-10, 10}),
                                high = Create(DrwDimDistance, {{{5, 0}}, {{45, 40}}}, {-20, 10});
  QORFields(pocket).SetReals("Profile", {40, 40, 1, 55, 40, 1, 55, 20, 1, 40, 20});
  Expect(low, 20);
  Expect(high, 40);
}

// An axle of five steps, one of which may have a groove. Its next version has the groove on another step, or none,
// and often other sizes.
class Axle : public PartDimension {
 protected:
  static constexpr int steps = 5, none = -1;
  struct Sizes {
    std::vector<double> radii, shoulders;
  };
  static inline const Sizes former{{65, 80, 92, 82, 70}, {0, 200, 300, 500, 700, 900}};

  static std::vector<double> Draw(const Sizes& sizes, int grooved) {
    std::vector<double> outline = {0, 0};
    const auto add = [&](double radius, double place) { outline.insert(outline.end(), {1, radius, place}); };
    for (int i = 0; i < steps; ++i) {
      const double radius = sizes.radii[i], start = sizes.shoulders[i];
      add(radius, start);
      if (i == grooved)
        for (const auto& [depth, along] : {std::pair{0, 40}, {4, 40}, {4, 55}, {0, 55}})
          add(radius - depth, start + along);
      add(radius, sizes.shoulders[i + 1]);
    }
    add(0, sizes.shoulders.back());
    return outline;
  }
  struct Part {
    explicit Part(const std::vector<double>& outline) {
      shaft = QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}},
                                       ToProfile(outline), QOR2PI);
    }
    QORDocument* document = QORPartBuilder::CreatePart("Axle");
    QORISpecObject_var shaft;
  };

  void Show(const Part& part) {
    view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Front());
    for (int i = 0; i < steps; ++i) {
      const double radius = former.radii[i], end = former.shoulders[i + 1],
                   next = i + 1 < steps ? former.radii[i + 1] : 0;
      diameters[i] = Create(DrwDimDiameterCylinder, {{{end - 5, radius}}}, {end - 5, 0});
      lengths[i] = Create(DrwDimDistance, {{{0, 30}}, {{end, (radius + next) / 2}}}, {end / 2, -200});
    }
  }
  // Each is right, or marked. What has a groove in one of the versions may be either side of it.
  void Expect(const Sizes& now, int groovedBefore, int grooved) const {
    QORUpdateContainer(sheet.GetContainer());
    const auto isMarked = [](const QORIDrwDimDimension_var& dimension) { return IsMarked(dimension); };
    for (int i = 0; i < steps; ++i) {
      EXPECT_TRUE(!isMarked(diameters[i]) || i == groovedBefore || i == grooved) << "diameter " << i;
      for (const auto& [dimension, value] :
           {std::pair{diameters[i], 2 * now.radii[i]}, {lengths[i], now.shoulders[i + 1]}})
        EXPECT_TRUE(isMarked(dimension) || std::abs(dimension->GetValue()->GetValue() - value) < 1e-6)
            << "it says " << dimension->GetValue()->GetValue() << " for " << value;
    }
  }

  QORIDrwDimDimension_var diameters[steps], lengths[steps];
};

TEST_F(Axle, KeepsItsDiametersWhenItsGrooveMoves) {
  const Sizes longer{former.radii, {0, 200, 300, 500, 700, 950}},
      thinner{{60, 80, 92, 82, 70}, {0, 220, 320, 520, 720, 920}};
  struct Case {
    int before, after;
    Sizes next;
  };
  for (const auto& [before, after, next] : {Case{none, 2, thinner},
                                            {0, 1, thinner},
                                            {0, 4, longer},
                                            {0, 4, thinner},
                                            {3, 0, thinner},
                                            {4, none, thinner},
                                            {1, 3, {{60, 80, 92, 82, 70}, former.shoulders}}}) {
    SCOPED_TRACE(testing::Message() << "from " << before << " to " << after);
    const Part part(Draw(former, before));
    Show(part);
    for (const Sizes& sizes : {former, next}) {
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), Part(Draw(sizes, after)).document->GetDocId()), S_OK);
      Expect(sizes, before, after);
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), part.document->GetDocId()), S_OK);
      Expect(former, before, after);
    }
    QORFields(part.shaft).SetReals("Profile", Draw(former, after));
    Expect(former, before, after);
  }
}

// A display has an outline that no other cut-out has: it is the same one, though it moved while the slot beside it
// went.
TEST_F(PartDimension, KeepsACutOutThatMovedWhereAnotherOneWasLeftOut) {
  struct Box {
    QORMathPoint2D low, high;
  };
  const auto make = [](const std::vector<Box>& cutOuts) {
    QORDocument* const panel = QORPartBuilder::CreatePart("Panel");
    const auto add = [&](const Box& box, double bottom, double height, int remove) {
      const auto& [low, high] = box;
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(panel), {{0, 0, bottom}, {1, 0, 0}, {0, 1, 0}},
                             {low.x, low.y, 1, high.x, low.y, 1, high.x, high.y, 1, low.x, high.y}, height, remove);
    };
    add({{0, 0}, {600, 900}}, 0, 2, 0);
    for (const Box& box : cutOuts) add(box, -1, 4, 1);
    return panel;
  };
  const Box slot{{425, 480}, {515, 494}}, display{{90, 560}, {370, 740}}, tray{{90, 80}, {390, 220}};
  const QORIProduct_var machine = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Machine"));
  const QORIProduct_var shown = QORProductBuilder::AddInstance(machine, make({slot, display, tray}));
  view = sheet.Show(machine, Sheet::Top());
  const QORIDrwDimDimension_var fromLeft = Create(DrwDimDistance, {{{0, 300}}, {{90, 600}}}, {20, 600});
  Expect(fromLeft, 90);
  const QORIProduct_var next = QORPartBuilder::GetRoot(make({{{100, 560}, {380, 740}}, tray}));
  QORFields(shown).SetObject("Reference", next);
  Expect(fromLeft, 100);
}

// The windows of the next wall are other ones of the same catalogue: one has the size that its neighbour had.
TEST_F(PartDimension, OfAWindowIsNotTakenForOneThatGotItsSize) {
  struct Window {
    double x, width, height;
  };
  const auto make = [](std::initializer_list<Window> windows) {
    QORDocument* const wall = QORPartBuilder::CreatePart("Wall");
    const auto add = [&](const Window& size, double bottom, int remove) {
      const auto& [x, width, height] = size;
      const double right = x + width, top = bottom + height;
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(wall), {}, {x, bottom, 1, right, bottom, 1, right, top, 1, x, top},
                             3, remove);
    };
    add({0, 560, 200}, 0, 0);
    for (const Window& each : windows) add(each, 100, 1);
    return wall;
  };
  const QORIProduct_var caravan = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Caravan"));
  const QORIProduct_var shown =
      QORProductBuilder::AddInstance(caravan, make({{90, 90, 52}, {230, 70, 45}, {470, 50, 40}}));
  view = sheet.Show(caravan, Sheet::Top());
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{230, 120}}, {{300, 120}}}, {265, 80});
  Expect(width, 70);
  const QORIProduct_var next = QORPartBuilder::GetRoot(make({{85, 70, 45}, {225, 80, 60}, {470, 50, 40}}));
  QORFields(shown).SetObject("Reference", next);
  Sheet::Update(view);
  EXPECT_TRUE(IsMarked(width) || std::abs(width->GetValue()->GetValue() - 80) < 1e-6);
}

// Its features would be nearer to former ones of their kind if it lay on its side: then its width would be its height.
TEST_F(PartDimension, OfAFrontKeepsItsWidthWhenItsKeysGetOtherShapes) {
  constexpr double height = 264;
  enum Shape { Round, Square };
  const auto make = [](double width, std::initializer_list<Shape> keys) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Front"));
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, width, 0, 1, width, height, 1, 0, height}, 3);
    double x = 46;
    for (const Shape shape : keys) {
      if (shape == Round)
        QORPartBuilder::AddHole(tool, {x, 66, 3}, {0, 0, -1}, 12, 3);
      else
        QORPartBuilder::AddPad(tool, {}, {x - 6, 60, 1, x + 6, 60, 1, x + 6, 72, 1, x - 6, 72}, 3, 1);
      x += 95;
    }
    return QORILinkableObject_var(tool)->GetDocument();
  };
  const QORIProduct_var machine = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Machine"));
  const QORIProduct_var shown = QORProductBuilder::AddInstance(machine, make(469, {Round, Square, Square}));
  view = sheet.Show(machine, Sheet::Top());
  const QORIDrwDimDimension_var overall = Create(DrwDimDistance, {{{0, 9}}, {{469, 9}}}, {200, -30});
  for (const double width : {469, 500}) {
    const QORIProduct_var next = QORPartBuilder::GetRoot(make(width, {Square, Round, Round}));
    QORFields(shown).SetObject("Reference", next);
    Expect(overall, width);
  }
}

// The supplier's next pump is longer or shorter, and was drawn from another corner and drilled in the other order. Its
// four holes look as if it had been turned by half, but its pipe is still at the same end.
TEST_F(PartDimension, KeepsTheEndsOfAPumpThatIsDrawnFromAnotherCorner) {
  constexpr double width = 60, height = 70, margin = 12, diameter = 6, pipe = 15;
  const auto make = [&](double length, const QORMathPoint2D& corner, const std::array<int, 4>& order) {
    QORDocument* const pump = QORPartBuilder::CreatePart("Pump");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(pump);
    const auto& [x, y] = corner;
    QORPartBuilder::AddPad(tool, {{x, y, 0}, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width},
                           height);
    for (const int i : order)
      QORPartBuilder::AddHole(tool,
                              {x + (i % 2 ? length - margin : margin), y + (i / 2 ? width - margin : margin), height},
                              {0, 0, -1}, diameter, height);
    QORPartBuilder::AddPad(tool, {{x, y + width / 2, height / 2}, {0, 1, 0}, {0, 0, 1}}, {5, 0, 0, 9}, -pipe);
    return pump;
  };
  constexpr double length = 140;
  for (const double next : {120, 150})
    for (const QORMathPoint2D& corner : {QORMathPoint2D(40, -40), {20, -60}}) {
      SCOPED_TRACE(testing::Message() << next << " long, from " << corner.x << ", " << corner.y);
      view = sheet.Show(QORPartBuilder::GetRoot(make(length, {}, {0, 1, 2, 3})), Sheet::Top());
      const Pick hole{{margin, margin + diameter / 2}, AnnPickAxis};
      const QORIDrwDimDimension_var toPipe = Create(DrwDimDistance, {hole, {{-pipe, width / 2}}}, {0, -20}),
                                    toEnd = Create(DrwDimDistance, {hole, {{length, 20}}}, {70, -20});
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(next, corner, {3, 2, 1, 0})->GetDocId()), S_OK);
      Expect(toPipe, margin + pipe);
      Expect(toEnd, next - margin);
      QORDeleteFeature(view);
    }
}

// The two holes of a bracket look alike once it is turned by half, and its notched corner tells that it was drawn so.
TEST_F(PartDimension, KeepsTheEndsOfABracketThatIsDrawnTurnedFromAnotherCorner) {
  constexpr double width = 60, margin = 20, notch = 10, thickness = 5;
  const auto make = [](double length, const auto& getPlace) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Bracket"));
    std::vector<QORMathPoint2D> corners{
        {0, 0}, {length, 0}, {length, width}, {notch, width}, {notch, width - notch}, {0, width - notch}};
    std::ranges::transform(corners, corners.begin(), getPlace);
    QORPartBuilder::AddPad(tool, {}, ToProfile(JoinCorners(corners)), thickness);
    for (const double along : {margin, length - margin}) {
      const QORMathPoint2D place = getPlace(QORMathPoint2D(along, width / 2));
      QORPartBuilder::AddHole(tool, {place.x, place.y, thickness}, {0, 0, -1}, 8, thickness);
    }
    return QORPartBuilder::GetRoot(QORILinkableObject_var(tool)->GetDocument());
  };
  for (const double length : {180, 230})
    for (const QORMathPoint2D& corner : {QORMathPoint2D(), {40, -40}, {-length / 2, -width / 2}}) {
      SCOPED_TRACE(testing::Message() << length << " long, from " << corner.x << ", " << corner.y);
      view = sheet.Show(make(200, std::identity()), Sheet::Top());
      const QORIDrwDimDimension_var toHole =
          Create(DrwDimDistance, {{{notch, width - 5}}, {{margin, width / 2 + 4}, AnnPickAxis}}, {0, 80});
      const QORIProduct_var next = make(length, [&](const QORMathPoint2D& place) {
        return QORMathPoint2D(corner.x + length - place.x, corner.y + width - place.y);
      });
      QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(next)->GetDocument()->GetDocId());
      Expect(toHole, margin - notch);
      QORDeleteFeature(view);
    }
}

// The crank of a reel comes in several sizes, all in one proportion. So each hole of a longer one has come near to
// where the next one was, and someone has drilled them in another order.
TEST_F(PartDimension, IsThatOfTheSameHoleInTheNextSizeOfACrank) {
  constexpr double length = 48, shares[] = {0, 0.4, 0.65, 1}, diameters[] = {6, 5, 4.5, 4};
  const auto drill = [&](double size, const std::vector<int>& order) {
    QORDocument* const crank = QORPartBuilder::CreatePart("Crank");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(crank);
    const double end = size * length;
    QORPartBuilder::AddPad(tool, QORMathPlane(),
                           ToProfile({0, -8 * size, 1, end, -6 * size, 2, end + 6 * size, 0, end, 6 * size, 1, 0,
                                      8 * size, 2, -8 * size, 0, 0, -8 * size}),
                           3 * size);
    for (const int i : order)
      QORPartBuilder::AddHole(tool, {shares[i] * end, 0, 3 * size}, {0, 0, -1}, size * diameters[i], 3 * size);
    return crank;
  };
  for (const double size : {1.2, 1.5, 1.6})
    for (const std::vector<int>& order : {std::vector{3, 2, 1, 0}, {1, 3, 0, 2}, {0, 1, 3, 2}}) {
      SCOPED_TRACE(testing::Message() << size << " times as long, drilled from number " << order[0]);
      view = sheet.Show(QORPartBuilder::GetRoot(drill(1, {0, 1, 2, 3})), Sheet::Top());
      std::vector<QORIDrwDimDimension_var> made;
      for (int i = 0; i < 4; ++i)
        made.push_back(Create(DrwDimDiameter, {{{shares[i] * length, diameters[i] / 2}}}, {10, 30}));
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), drill(size, order)->GetDocId()), S_OK);
      for (int i = 0; i < 4; ++i) Expect(made[i], size * diameters[i]);
      QORDeleteFeature(view);
    }
}

// A spool of a wellhead: the lower flange of the next pressure class is the upper one of this class.
TEST_F(PartDimension, KeepsBothFlangesOfASpoolInTheNextClassOfItsSeries) {
  struct Flange {
    double diameter, thickness, bolt;
    int count = 12;
  };
  constexpr Flange classes[] = {{470, 64, 35}, {470, 71, 41}, {483, 103, 45}, {552, 124, 42, 16}};
  constexpr double neck = 165, between = 340;
  const auto make = [&](const Flange& lower, const Flange& upper) {
    QORDocument* const document = QORPartBuilder::CreatePart("Spool");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const double low = lower.diameter / 2, high = upper.diameter / 2, start = lower.thickness, end = start + between,
                 top = end + upper.thickness;
    QORPartBuilder::AddShaft(
        tool, {{}, {1, 0, 0}, {0, 0, 1}},
        {115, 0, 1, low, 0, 1, low, start, 1, neck, start, 1, neck, end, 1, high, end, 1, high, top, 1, 115, top},
        QOR2PI);
    for (const auto& [flange, height, way] : {std::tuple(lower, 0.0, 1.0), {upper, top, -1.0}})
      for (int i = 0; i < flange.count; ++i) {
        const double radians = QOR2PI * (i + 0.5) / flange.count, radius = flange.diameter / 2 - 38;
        QORPartBuilder::AddHole(tool, {radius * std::cos(radians), radius * std::sin(radians), height}, {0, 0, way},
                                flange.bolt, flange.thickness);
      }
    return document;
  };
  for (const auto& [from, to] : {std::pair(0, 1), {1, 0}, {1, 2}, {2, 1}}) {
    SCOPED_TRACE(testing::Message() << "class " << from << " to " << to);
    const Flange &lower = classes[from], &upper = classes[from + 1];
    view = sheet.Show(QORPartBuilder::GetRoot(make(lower, upper)), Sheet::Front());
    const double end = lower.thickness + between, top = end + upper.thickness;
    const QORIDrwDimDimension_var below = Create(DrwDimDistance, {{{200, 0}}, {{200, lower.thickness}}}, {300, 30}),
                                  above = Create(DrwDimDistance, {{{200, end}}, {{200, top}}}, {300, end + 30}),
                                  rim = Create(DrwDimDiameterCylinder, {{{lower.diameter / 2, 20}}}, {0, -30});
    QORMoveLinksToDocument(sheet.GetContainer(), make(classes[to], classes[to + 1])->GetDocId());
    Expect(below, classes[to].thickness);
    Expect(above, classes[to + 1].thickness);
    Expect(rim, classes[to].diameter);
  }
}

// The foot of a left-hand reel, which is larger at once. It is nearly symmetrical, and its holes
// were drilled in the other order.
TEST_F(PartDimension, IsThatOfTheSameChamferInTheLeftHandOfTheNextSize) {
  const auto make = [](double along, double size) {
    QORDocument* const foot = QORPartBuilder::CreatePart("Foot");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(foot);
    std::vector<QORMathPoint2D> corners = {{0, 3}, {6, 0}, {46, 0}, {55, 4.5}, {55, 9}, {49, 12}, {6, 12}, {0, 9}};
    for (QORMathPoint2D& corner : corners) corner = {along * size * corner.x, size * corner.y};
    QORPartBuilder::AddPad(tool, QORMathPlane(), ToProfile(JoinCorners(corners)), 3 * size);
    for (const double x : along > 0 ? std::array{12, 34} : std::array{34, 12})
      QORPartBuilder::AddHole(tool, {along * size * x, 6 * size, 3 * size}, {0, 0, -1}, 4 * size, 3 * size);
    return foot;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(1, 1)), Sheet::Top());
  const QORIDrwDimDimension_var small = Create(DrwDimLength, {{{2, 2}}}, {0, -10}),
                                large = Create(DrwDimLength, {{{48, 1}}}, {50, -10});
  for (const auto& [along, size] : {std::pair(-1, 1.5), {1, 1.2}, {-1, 1.3}, {1, 1}}) {
    SCOPED_TRACE(testing::Message() << along * size);
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(along, size)->GetDocId()), S_OK);
    Expect(small, size * std::hypot(6, 3));
    Expect(large, size * std::hypot(9, 4.5));
  }
}

// The rims of that part its outline, of which one piece was there before and the others are new.
TEST_F(PartDimension, KeepsNotesOnAShaftWhoseNextVersionHasACrossHole) {
  const auto make = [](double radius, double collar, double hole) {
    QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORRawColldouble profile{0, 0};
    for (const auto& [r, z] : {std::pair(radius, 0.0),
                               {radius, collar},
                               {radius + 5, collar},
                               {radius + 5, collar + 8},
                               {radius, collar + 8},
                               {radius, 260},
                               {0, 260}})
      for (const double number : {1.0, r, z}) profile.Append(number);
    QORPartBuilder::AddShaft(tool, Sheet::Front(), profile, QOR2PI);
    if (hole > 0) QORPartBuilder::AddHole(tool, {40, 0, hole}, {-1, 0, 0}, 8, 80);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(20, 25, 0)), Sheet::Front());
  std::vector<std::pair<QORIDrwLeader_var, QORMathPoint2D>> notes;
  for (const QORMathPoint2D& place : {QORMathPoint2D(-20, 60), {-20, 107}, {20, 60}, {20, 120}})
    notes.emplace_back(WriteNote(view, place, FindItem(place)), place);
  for (const auto& [radius, collar, hole] : {std::array{21, 25, 0}, {21, 27, 148}}) {
    QORMoveLinksToDocument(sheet.GetContainer(), make(radius, collar, hole)->GetDocId());
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [note, place] : notes) EXPECT_NEAR(note->GetPoint(1).y, place.y + collar - 25, 1e-6);
  }
}

// The first version says what its middle notch is only by the name that this had there. The third one knows it better.
TEST_F(PartDimension, GoesBackAndForthBetweenVersionsOfANotchedPlate) {
  const auto make = [](const std::vector<double>& notches) {
    QORDocument* const document = QORPartBuilder::CreatePart("Plate");
    QORRawColldouble outline{0, 0, 1, 300, 0, 1, 300, 80};
    for (const double x : notches)
      for (const auto& [along, y] : {std::pair(x + 8, 80), {x + 8, 74}, {x, 74}, {x, 80}})
        for (const double number : {1.0, along, double(y)}) outline.Append(number);
    for (const double number : {1, 0, 80}) outline.Append(number);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, outline, 10);
    return document;
  };
  QORDocument *const first = make({118, 64, 20}), *const second = make({121, 64, 23}),
                     *const third = make({121, 64, 42, 23});
  view = sheet.Show(QORPartBuilder::GetRoot(first), Sheet::Top());
  const QORIDrwDimDimension_var toEnd = Create(DrwDimDistance, {{{64, 77}}, {{300, 7}}}, {5, 100});
  for (QORDocument* const next : {second, third, first, third, first}) {
    QORMoveLinksToDocument(sheet.GetContainer(), next->GetDocId());
    Expect(toEnd, 236);
  }
}

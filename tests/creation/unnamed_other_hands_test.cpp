// Assemblies become their other hand, though nobody has named their components: put together in another order, of the
// same parts or of mirrored ones.
#include <array>
#include <cmath>

#include "tests/creation/part_scene.h"
#include "tests/profile.h"

// The panel of a railing stands on two equal brackets beside its post, one above the other. Somebody put the left-hand
// form together in another order, perhaps of mirrored parts.
TEST_F(PartDimension, StaysAtItsComponentWhereAllHaveMovedAlongOneAxis) {
  struct Piece {
    int part;
    QORMathVector place;
  };
  const auto make = [](const char* name, double width, double height) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), Sheet::Front(),
                           {0, 0, 1, width, 0, 1, width, height, 1, 0, 0.8 * height}, 20);
    return document;
  };
  QORDocument* const rightParts[] = {make("Post", 30, 90), make("Bracket", 60, 20)};
  QORDocument* const leftParts[] = {make("Post, left", -30, 90), make("Bracket, left", -60, 20)};
  const auto build = [](QORDocument* const* parts, const std::vector<Piece>& pieces) {
    const QORIProduct_var unit = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Unit"));
    for (const auto& [part, place] : pieces) QORProductBuilder::AddInstance(unit, parts[part], {{}, place});
    return unit;
  };
  const QORIProduct_var first =
      build(rightParts, {{0, {10, 0, 0}}, {1, {50, 0, 200}}, {1, {50, 0, 600}}, {0, {150, 0, 900}}});
  const struct {
    const char* what;
    QORIProduct_var unit;
    double toLower, toUpper;
    bool mayBeMarked = false;  // nothing tells them apart
  } revisions[] = {
      {"left-hand", build(leftParts, {{0, {-10, 0, 0}}, {1, {-50, 0, 600}}, {1, {-50, 0, 200}}, {0, {-150, 0, 900}}}),
       200, 600},
      {"left-hand, begun with a bracket",
       build(leftParts, {{1, {-50, 0, 600}}, {0, {-150, 0, 900}}, {0, {-10, 0, 0}}, {1, {-50, 0, 200}}}), 200, 600},
      {"left-hand and higher, begun with a bracket",
       build(leftParts, {{1, {-50, 0, 620}}, {0, {-150, 0, 930}}, {1, {-50, 0, 210}}, {0, {-10, 0, 5}}}), 205, 615,
       true},
      {"the same parts",
       build(rightParts, {{0, {-10, 0, 0}}, {1, {-50, 0, 600}}, {1, {-50, 0, 200}}, {0, {-150, 0, 900}}}), 200, 600},
  };
  for (const auto& [what, revision, toLower, toUpper, mayBeMarked] : revisions) {
    SCOPED_TRACE(what);
    const QORIProduct_var unit = PutIntoAssembly(first);
    view = sheet.Show(unit->GetFather(), Sheet::Front());
    const std::pair<QORIDrwDimDimension_var, double> heights[] = {
        {Create(DrwDimDistance, {{{20, 0}}, {{80, 200}}}, {120, 100}), toLower},
        {Create(DrwDimDistance, {{{20, 0}}, {{80, 600}}}, {140, 100}), toUpper}};
    Exchange(unit, revision);
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [height, value] : heights) {
      const double shown = height->GetValue()->GetValue();
      const bool isMarked = IsMarked(height);
      EXPECT_TRUE(isMarked ? mayBeMarked : std::abs(shown - value) < 1e-6) << shown;
    }
    Exchange(unit, first);
    Expect(heights[0].first, 200);
    Expect(heights[1].first, 600);
  }
}

// In the left hand of a wheelchair's side frame, the front tube stands on the other side of the back one. It has the
// same tubes, or others that were cut for it, and these are as round as before. The drawing shows the frame, or a chair
// that gets it.
TEST_F(PartDimension, KeepsTheGapBetweenTubesInTheOtherHandOfTheirFrame) {
  constexpr double back = 25, front = 19;
  const auto cut = [](const char* name, double diameter) {
    QORDocument* const tube = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(tube), {}, {5, 0, 0, diameter / 2}, 400);
    return tube;
  };
  using Tubes = std::array<QORDocument*, 2>;
  const auto cutBoth = [&] { return Tubes{cut("Back", back), cut("Front", front)}; };
  const auto build = [](const Tubes& tubes, double depth) {
    const QORIProduct_var frame = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Frame"));
    QORProductBuilder::AddInstance(frame, tubes[0]);
    QORProductBuilder::AddInstance(frame, tubes[1], {{}, {depth, 0, 0}});
    return frame;
  };
  const Pick outside{{-back / 2, 300}}, inside{{back / 2, 300}}, axis{{back / 2, 300}, AnnPickAxis},
      frontInside{{360 - front / 2, 300}}, frontOutside{{360 + front / 2, 300}};
  for (const auto& [areTheSame, isInChair] : {std::pair(true, false), {false, false}, {true, true}}) {
    const Tubes tubes = cutBoth();
    const QORIProduct_var frame = build(tubes, 360), inChair = PutIntoAssembly(frame);
    view = sheet.Show(isInChair ? inChair->GetFather() : frame, Sheet::Front());
    const struct {
      const char* what;
      QORIDrwDimDimension_var dimension;
      double more;  // than from axis to axis
    } distances[] = {{"gap", Create(DrwDimDistance, {inside, frontInside}, {100, 250}), -(back + front) / 2},
                     {"overall", Create(DrwDimDistance, {outside, frontOutside}, {100, 450}), (back + front) / 2},
                     {"up to the near side", Create(DrwDimDistance, {axis, frontInside}, {100, 200}), -front / 2},
                     {"up to the far side", Create(DrwDimDistance, {axis, frontOutside}, {100, 150}), front / 2}};
    for (const double depth : {-360, -400, 380, -360, 360}) {
      const QORIProduct_var next = build(areTheSame ? tubes : cutBoth(), depth);
      if (isInChair)
        Exchange(inChair, next);
      else
        LeadTo(next);
      for (const auto& [what, dimension, more] : distances) {
        SCOPED_TRACE(testing::Message() << what << " at " << depth << (areTheSame ? ", of the same tubes" : "")
                                        << (isInChair ? ", in a chair" : ""));
        Expect(dimension, std::abs(depth) + more);
      }
    }
  }
}

// The railing of a stair stands over one of two equal strings. In the other hand it has gone as far as they are apart,
// but the strings are where they were, also where they were made anew.
TEST_F(PartDimension, KeepsTheWidthOfAStairWhoseRailingChangesSides) {
  const auto make = [](const char* name, const QORMathPoint2D& size) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    const auto& [x, y] = size;
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {0, 0, 1, x, 0, 1, x, y, 1, 0, y}, 20);
    return document;
  };
  struct Parts {
    QORDocument *string, *tread, *post, *baluster;
  };
  const auto build = [](const Parts& parts, double railing) {
    const QORIProduct_var stair = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Stair"));
    for (const double y : {0, 1040}) QORProductBuilder::AddInstance(stair, parts.string, {{}, {0, y, 0}});
    for (const double x : {200, 1200, 2200}) {
      QORProductBuilder::AddInstance(stair, parts.tread, {{}, {x, 40, x}});
      QORProductBuilder::AddInstance(stair, parts.baluster, {{}, {x + 500, railing, x}});
    }
    for (const double x : {-90, 3000}) QORProductBuilder::AddInstance(stair, parts.post, {{}, {x, railing, 0}});
    return stair;
  };
  const auto makeParts = [&] {
    return Parts{make("String", {3000, 40}), make("Tread", {300, 1000}), make("Post", {90, 90}),
                 make("Baluster", {30, 30})};
  };
  const Parts parts = makeParts();
  for (const Parts& others : {parts, makeParts()}) {
    view = sheet.Show(build(parts, 0), Sheet::Top());
    const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{1600, 40}}, {{1600, 1040}}}, {1400, 500});
    LeadTo(build(others, 1040));
    Expect(width, 1000);
  }
}

namespace {

QORDocument* CutOut(const char* name, const std::vector<QORMathPoint2D>& corners, double height) {
  QORDocument* const document = QORPartBuilder::CreatePart(name);
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, ToProfile(JoinCorners(corners)), height);
  return document;
}
QORDocument* CutTube(double from, double to) { return CutOut("Tube", {{from, 0}, {to, 0}, {to, 60}, {from, 60}}, 60); }

}  // namespace

// Braces on a boom: its left hand has a mirrored gusset, a flat bar that leans the other way, and a tube that looks as
// though it had stayed.
TEST_F(PartDimension, KeepsTheAngleOfABraceToItsTubeInTheOtherHandOfABoom) {
  const double slope = QORPI / 6;
  const auto build = [slope](double hand, double length) {
    const QORIProduct_var boom = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Boom"));
    QORProductBuilder::AddInstance(boom, CutTube(0, hand * length));
    QORProductBuilder::AddInstance(boom, CutOut("Gusset", {{0, 0}, {hand * 120, 0}, {0, 90}}, 10),
                                   {{}, {hand * 300, 60, 25}});
    QORProductBuilder::AddInstance(
        boom, CutOut("Bar", {{-100, -15}, {100, -15}, {100, 15}, {-100, 15}}, 10),
        QORMathTransformation({}, {hand * 700, 160, 25}) * TurnAboutZ(hand > 0 ? slope : QORPI - slope));
    return boom;
  };
  const double inner = std::atan2(90, 120);
  const QORIProduct_var right = build(1, 1000);
  for (const bool isOnSprayer : {false, true}) {
    SCOPED_TRACE(isOnSprayer ? "on a sprayer" : "alone");
    const QORIProduct_var boom = PutIntoAssembly(right);
    view = sheet.Show(isOnSprayer ? boom->GetFather() : right, Sheet::Top());
    const Pick gusset{{360, 105}}, nearEnd{{100, 60}}, farEnd{{900, 60}},
        bar{QORMathPoint2D(700, 175).Rotated({700, 160}, slope)};
    const std::pair<QORIDrwDimDimension_var, double> angles[] = {
        {Create(DrwDimAngle, {gusset, nearEnd}, {300, 200}), inner},
        {Create(DrwDimAngle, {gusset, farEnd}, {600, 200}), QORPI - inner},
        {Create(DrwDimAngle, {farEnd, gusset}, {600, 300}), QORPI - inner},
        {Create(DrwDimAngle, {farEnd, bar}, {800, 110}), slope}};
    for (const QORIProduct_var& next : {build(-1, 1000), build(-1, 1200), right}) {
      if (isOnSprayer)
        Exchange(boom, next);
      else
        LeadTo(next);
      for (const auto& [angle, radians] : angles) Expect(angle, radians);
    }
  }
}

// Its other hand has the same flat parts, turned over. The gussets at both sides of the mast change places there, so
// that their lines run as before, but for their slope.
TEST_F(PartDimension, KeepsTheAnglesOfLargerGussetsThatAreTurnedOverInTheOtherHandOfABoom) {
  const auto build = [](double hand, double width) {
    const QORIProduct_var boom = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Boom"));
    const auto add = [&](QORDocument* part, double x, double y) {
      const QORMathTransformation turn =
          QORMathTransformation::Rotation({{}, QORMathVector(0, 1, 0)}, hand > 0 ? 0 : QORPI);
      QORProductBuilder::AddInstance(boom, part, QORMathTransformation({}, {hand * x, y, hand > 0 ? 0.0 : 10}) * turn);
    };
    add(CutOut("Mast", {{-50, 0}, {50, 0}, {50, 600}, {-50, 600}}, 10), 0, 0);
    add(CutOut("Gusset", {{0, 0}, {width, 0}, {0, 90}}, 10), 50, 0);
    add(CutOut("Gusset left", {{0, 0}, {0, 90}, {-width, 0}}, 10), -50, 0);
    add(CutOut("Wing", {{0, 0}, {900, 0}, {900, 60}, {0, 60}}, 10), 300, 0);
    return boom;
  };
  const QORIProduct_var first = build(1, 120);
  view = sheet.Show(first, Sheet::Top());
  const Pick right{{110, 45}}, left{{-110, 45}};
  const QORIDrwDimDimension_var toMast = Create(DrwDimAngle, {right, {{50, 300}}}, {200, 150}),
                                between = Create(DrwDimAngle, {left, right}, {0, -100});
  for (const auto& [boom, width] : {std::pair(first, 120.0), {build(-1, 135), 135}, {first, 120}}) {
    LeadTo(boom);
    const double slope = std::atan2(90, width);
    Expect(toMast, QORPI / 2 + slope);
    Expect(between, QORPI - 2 * slope);
  }
}

// Equal troughs of a water slide are put in one after the other, each turned a little. In the next revision, all that
// follow one of them lie elsewhere.
#include <cmath>

#include "host/features/feature.h"
#include "host/features/revisions.h"
#include "tests/creation/part_scene.h"

namespace {

// One link of the chain. Its number less one is the index of its dimension, so numbers have to
// follow the order of the first slide; its length picks both the part and the step to the next
// link.
struct Trough {
  int number;  // in the first revision; 0: a new one
  bool isLong;
  double degrees;  // to the one before it
};

}  // namespace

TEST_F(PartDimension, StaysAtItsTroughWhenASlideIsBuiltOtherwise) {
  constexpr double width = 800, lengths[] = {900, 2000};
  // The origin is a corner of the trough, not the middle of its end, so each one turns about that
  // corner when it is bent against the one before.
  const auto make = [](double length) {
    QORDocument* const document = QORPartBuilder::CreatePart("Trough");
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {0, 0, 1, length, 0, 1, length, width, 1, 0, width},
                           400);
    return document;
  };
  QORDocument *const kerb = make(20000), *const troughs[] = {make(lengths[0]), make(lengths[1])};
  // Walks along the chain and hands each trough its position and its whole angle, the sum of all
  // bends so far. The turn comes before the call and the step along the trough after it, so a
  // changed bend or length moves all that follow. Both the building and the expected angles come
  // from here, which keeps them in agreement.
  const auto place = [&](const std::vector<Trough>& slide, auto&& put) {
    QORMathTransformation end({}, {0, 2 * width, 0});
    double degrees = 0;
    for (const Trough& each : slide) {
      end = end * TurnAboutZ(each.degrees * QORDegreeToRadian);
      put(each, end, degrees += each.degrees);
      end = end * QORMathTransformation({}, {lengths[each.isLong], 0, 0});
    }
  };
  const auto build = [&](const std::vector<Trough>& slide, bool isLastFirst) {
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Slide"));
    QORProductBuilder::AddInstance(root, kerb);
    // The positions are gathered first because each depends on the troughs before it; only the
    // order in which they are put in may then be reversed. The kerb comes first either way.
    std::vector<std::pair<QORDocument*, QORMathTransformation>> all;
    place(slide, [&](const Trough& each, const QORMathTransformation& at, double) {
      all.emplace_back(troughs[each.isLong], at);
    });
    if (isLastFirst) std::ranges::reverse(all);
    for (const auto& [trough, at] : all) QORProductBuilder::AddInstance(root, trough, at);
    return root;
  };

  // The whole angles are 5, 15, 35, 50, 75 and 87 degrees. None is a multiple of 180, where the
  // sides would be parallel to the kerb and have no vertex.
  const std::vector<Trough> first = {{1, true, 5},  {2, false, 10}, {3, true, 20},
                                     {4, true, 15}, {5, false, 25}, {6, true, 12}};
  const struct {
    const char* what;
    std::vector<Trough> slide;
  } revisions[] = {
      {"bent more", {{1, true, 5}, {2, false, 10}, {3, true, 38}, {4, true, 15}, {5, false, 25}, {6, true, 12}}},
      {"with a short one in place of a long one",
       {{1, true, 5}, {2, false, 10}, {3, false, 20}, {4, true, 15}, {5, false, 25}, {6, true, 12}}},
      {"with one more",
       {{1, true, 5}, {2, false, 10}, {0, true, 8}, {3, true, 20}, {4, true, 15}, {5, false, 25}, {6, true, 12}}},
      {"with one less", {{1, true, 5}, {3, true, 20}, {4, true, 15}, {5, false, 25}, {6, true, 12}}},
  };
  const QORIProduct_var slide = build(first, false),
                        park = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Park")),
                        shown = QORProductBuilder::AddInstance(park, QORILinkableObject_var(slide)->GetDocument());
  view = sheet.Show(park, Sheet::Top());
  std::vector<QORIDrwDimDimension_var> angles;
  place(first, [&](const Trough&, const QORMathTransformation& at, double degrees) {
    const QORMathPoint side = at * QORMathPoint(300, width, 0);
    const double radians = degrees * QORDegreeToRadian;
    // The vertex is where the trough's far side, drawn out, meets the far side of the kerb at a
    // height of 800. The place lies 500 from it on the bisector, which selects the angle between
    // the two and not the one beside it.
    const QORMathPoint2D vertex(side.x - (side.y - width) / std::tan(radians), width),
        between = vertex + QORMathVector2D(500 * std::cos(radians / 2), 500 * std::sin(radians / 2));
    angles.push_back(Create(DrwDimAngle, {{{15000, width}}, {{side.x, side.y}}}, between));
  });
  for (const auto& [what, next] : revisions)
    for (const bool isLastFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << what << (isLastFirst ? ", the last one first" : ""));
      const QORIProduct_var revision = build(next, isLastFirst);
      for (const auto& [lies, chain] : {std::pair(revision, next), {slide, first}}) {
        QORFields(shown).SetObject("Reference", lies);
        place(chain, [&](const Trough& each, const QORMathTransformation&, double degrees) {
          // A new trough has no dimension from the first slide.
          if (each.number > 0) Expect(angles[each.number - 1], degrees * QORDegreeToRadian);
        });
      }
    }
}

// A bend to the left is one to the right that is put in from its other end: it lies where the next one began.
TEST(BentChain, HasItsBendsInItsLeftHand) {
  constexpr double length = 1000, half = 400, wider = 50;
  // With a slant, the part is a trapezoid: for 50 it is 1100 long on one side and 900 on the
  // other, and each end leans by atan(50 / 400), about 7.1 degrees.
  const auto make = [](const char* name, double slant) {
    QORDocument* const document = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {},
                           {-slant, -half, 1, length + slant, -half, 1, length - slant, half, 1, slant, half}, half);
    return document;
  };
  QORDocument *const trough = make("Trough", 0), *const bend = make("Bend", wider);
  const auto build = [&](double hand) {
    // Each bend is turned by this once before and once after it, so that two leaning ends meet
    // face to face. One bend thus changes the direction by about 14.3 degrees.
    const QORMathTransformation along({}, {length, 0, 0}), mitre = TurnAboutZ(hand * std::atan(wider / half));
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Slide"));
    std::vector<QORISpecObject_var> slide;
    QORMathTransformation end;
    for (QORDocument* const part : {trough, trough, bend, bend, bend, trough}) {
      if (part == bend) end = end * mitre;
      const bool isFromOtherEnd = hand < 0 && part == bend;
      // For the other hand the long side must lie on the other side. Half a turn about the far end
      // does that, and the part still fills the same stretch of the slide.
      slide.push_back(
          QORProductBuilder::AddInstance(root, part, isFromOtherEnd ? end * along * TurnAboutZ(QORPI) : end));
      end = end * along;
      if (part == bend) end = end * mitre;
    }
    return slide;
  };
  // Both slides have their parts in the same order, so the same index is the right counterpart,
  // though the origins of the turned bends lie one length further on.
  const std::vector<QORISpecObject_var> right = build(1), left = build(-1);
  QORDocument& there = *QORILinkableObject_var(left[0])->GetDocument();
  for (std::size_t i = 0; i < right.size(); ++i)
    EXPECT_EQ(QORRevisions::FindCounterpart(*QORFeature::Of(right[i]), there), QORFeature::Of(left[i])) << i;
}

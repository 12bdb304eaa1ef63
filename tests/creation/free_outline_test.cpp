// Lenses, cases and other parts whose outline is a few curves: each of these stays what it was when it gets another
// shape.
#include <cmath>

#include "tests/creation/part_scene.h"

namespace {

using Profile = std::vector<double>;

class FreeOutline : public PartDimension {
 protected:
  // With a hole in its middle.
  void Show(const Profile& profile, const QORMathPlane& seen) {
    QORDocument* const document = QORPartBuilder::CreatePart("Lens");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    lens_ = QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 9}, thickness);
    Draw(profile);
    QORPartBuilder::AddHole(tool, {0, 0, thickness}, {0, 0, -1}, 2 * radius, thickness);
    view = sheet.Show(QORPartBuilder::GetRoot(document), seen);
  }
  void Draw(const Profile& profile) const { QORFields(lens_).SetReals("Profile", profile); }

  static constexpr double thickness = 2, radius = 0.7;

 private:
  QORISpecObject_var lens_;
};

// Where two arcs are more than half circles, their corners point inwards.
TEST_F(FreeOutline, KeepsItsEndsApartHoweverFarItsCurvesBulge) {
  constexpr double left = -25, right = 35;
  const auto draw = [](double height) { return Profile{left, 0, 2, 5, -height, right, 0, 2, 5, height, left, 0}; };
  Show(draw(20), Sheet::Front());
  const QORIDrwDimDimension_var toLeft = Create(DrwDimDistance, {{{left, 1}}, {{radius, 1}, AnnPickAxis}}, {-10, 10});
  for (const double height : {20, 29, 31, 35, 25}) {
    SCOPED_TRACE(height);
    Draw(draw(height));
    Expect(toLeft, -left);
  }
}

TEST_F(FreeOutline, KeepsTheCurveThatGetsAnotherShape) {
  // Of two curves, the first of which runs through another place.
  const auto draw = [](double place) {
    return Profile{-22.3, -2,   4,  6, -23.5, 7,    -place, 18.6, 3.6,   19.6,  19.2, 15,    23.6,
                   4,     21.6, -5, 4, 4,     14.4, -15,    0,    -19.6, -14.4, -15,  -22.3, -2};
  };
  Show(draw(13), Sheet::Top());
  const QORIDrwDimDimension_var toEnd = Create(DrwDimDistance, {{{radius, 0}, AnnPickAxis}, {{19.2, 15}}}, {10, 30});
  for (const double place : {13, 17}) {
    SCOPED_TRACE(place);
    Draw(draw(place));
    Expect(toEnd, std::hypot(21.6, 5));
  }
}

// For a while it has another level place. Which of them is the first one depends on where the curve starts.
TEST_F(FreeOutline, KeepsItsCrestAfterASecondOneHasComeAndGone) {
  const auto draw = [](double left, bool isFromRight) {
    return isFromRight ? Profile{110, -20, 1, -110, -20, 1, -110, 40, 4, 3, -30, left, 50, 60, 110, 40}
                       : Profile{-110, -20, 1, 110, -20, 1, 110, 40, 4, 3, 50, 60, -30, left, -110, 40};
  };
  Show(draw(60, false), Sheet::Top());
  const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{0, -20}}, {{50, 60}}}, {150, 0});
  const double value = height->GetValue()->GetValue();
  ASSERT_GT(value, 80) << "not at the end of the curve";
  Draw(draw(50, false));
  QORUpdateContainer(sheet.GetContainer());
  Draw(draw(50, true));
  QORUpdateContainer(sheet.GetContainer());
  Draw(draw(60, true));
  Expect(height, value);
}

// A sole runs level both at its waist and at its ball. They are told apart also when the next size, or the other foot,
// was drawn from its other end.
TEST_F(PartDimension, KeepsTheWidestPlaceOfACurveThatIsDrawnFromItsOtherEnd) {
  struct Drawn {
    bool isFromToe;
    double size;
    int hand;
  };
  const auto draw = [](const Drawn& sole) {
    const double x = sole.size, y = sole.size * sole.hand;
    return sole.isFromToe ? Profile{0,       30 * y,  1,       250 * x, 30 * y, 1,       250 * x, -20 * y, 4,      3,
                                    185 * x, -48 * y, 120 * x, -26 * y, 60 * x, -30 * y, 1,       0,       -30 * y}
                          : Profile{0,       -30 * y, 1,       60 * x, -30 * y, 4,      3, 120 * x, -26 * y, 185 * x,
                                    -48 * y, 250 * x, -20 * y, 1,      250 * x, 30 * y, 1, 0,       30 * y};
  };
  const auto make = [&](const Drawn& sole) {
    QORDocument* const document = QORPartBuilder::CreatePart("Sole");
    const QORISpecObject_var pad =
        QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(), {5, 0, 0, 9}, 6);
    QORFields(pad).SetReals("Profile", draw(sole));
    return std::pair(QORPartBuilder::GetRoot(document), pad);
  };
  constexpr Drawn first{false, 1, 1}, others[] = {{true, 1, 1}, {true, 1.1, 1}, {true, 1, -1}, {false, 1.1, 1}};
  for (const bool isExchanged : {false, true}) {
    const auto [part, pad] = make(first);
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Shoe")),
                          instance = QORProductBuilder::AddInstance(root, QORILinkableObject_var(part)->GetDocument());
    view = sheet.Show(root, Sheet::Top());
    const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{100, 30}}, {{185, -48}}}, {300, 0});
    const double value = width->GetValue()->GetValue();
    ASSERT_GT(value, 78);
    for (const Drawn& other : others) {
      SCOPED_TRACE(testing::Message() << (isExchanged ? "exchanged" : "edited") << ", " << &other - others);
      const QORIProduct_var next = isExchanged ? make(other).first : part;
      QORFields(instance).SetObject("Reference", next);
      if (!isExchanged) QORFields(pad).SetReals("Profile", draw(other));
      Expect(width, value * other.size);
    }
  }
}

}  // namespace

// Distances of arcs don't depend on how a part or a drawing lies: between two of one circle, and from their ends.
#include <cmath>

#include "host/features/fields.h"
#include "tests/creation/drawn_scene.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

constexpr double radius = 36, width = 0.4;  // of the round tips, which are opposite each other

QORMathPoint2D At(double radians) { return {radius * std::cos(radians), radius * std::sin(radians)}; }

std::vector<double> DrawTips(double turn, double otherWidth) {
  std::vector<double> profile;
  for (const auto& [middle, half] : {std::pair(turn, width / 2), {turn + QORPI, otherWidth / 2}}) {
    const QORMathPoint2D start = At(middle - half), tip = At(middle), end = At(middle + half);
    profile.insert(profile.end(), {start.x, start.y, 2, tip.x, tip.y, end.x, end.y, 1});
  }
  profile.pop_back();
  return profile;
}

TEST_F(PartDimension, OverRoundTipsIsTheirDiameterHoweverThePartLies) {
  for (const double otherWidth : {width, 0.3})
    for (const double besideMiddle : {0.0, 0.1})
      for (const double turn : {0.0, 0.3, 1.5, 1.7, 3.2, 4.6}) {
        SCOPED_TRACE(testing::Message() << otherWidth << " wide, picked at " << besideMiddle << ", turned by " << turn);
        QORDocument* const document = QORPartBuilder::CreatePart("Bar");
        const QORISpecObject_var bar = QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {}, 10);
        QORFields(bar).SetReals("Profile", DrawTips(turn, otherWidth));
        view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
        const QORIDrwDimDimension_var over =
            Create(DrwDimDistance, {{At(turn + besideMiddle)}, {At(turn + QORPI)}}, {0, 50});
        Expect(over, 2 * radius);
        for (const double more : {0.6, 1.2, 2.4, 0.0}) {
          SCOPED_TRACE(testing::Message() << "then by " << more);
          QORFields(bar).SetReals("Profile", DrawTips(turn + more, otherWidth));
          Expect(over, 2 * radius);
        }
      }
}

// A coin with seven round sides, each about the corner across.
TEST_F(PartDimension, TellsTheWidthOfACoinFromItsCornersHoweverItLies) {
  constexpr int count = 7;
  constexpr double coinWidth = 21.4;
  const double outside = coinWidth / (2 * std::cos(QORPI / (2 * count))), inside = coinWidth - outside;
  const auto getPlace = [](double distance, double corner) {
    return QORMathPoint2D(distance, 0).Rotated({}, corner * QOR2PI / count);
  };
  const auto getCorner = [&](int i) { return getPlace(outside, i); };
  const auto getMiddle = [&](int i) { return getPlace(inside, i + 0.5); };  // of the side behind that corner
  std::vector<double> profile{getCorner(0).x, getCorner(0).y};
  for (int i = 0; i < count; ++i) {
    const QORMathPoint2D middle = getMiddle(i), end = getCorner(i + 1);
    profile.insert(profile.end(), {2, middle.x, middle.y, end.x, end.y});
  }
  QORDocument* const document = QORPartBuilder::CreatePart("Coin");
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, ToProfile(profile), 2);
  const QORIProduct_var set = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Set")),
                        coin = QORProductBuilder::AddInstance(set, document);
  view = sheet.Show(set, Sheet::Top());

  std::vector<QORIDrwDimDimension_var> widths;
  for (int i = 0; i < count; ++i)
    for (const int side : {i, i - 1}) {  // both end at the corner
      const QORMathPoint2D across = getMiddle(i + count / 2);
      widths.push_back(CreateDimension(
          view, DrwDimDistance, {{FindItem(getMiddle(side)), getCorner(i)}, {FindItem(across), across}}, {30, 0}));
    }
  const QORMathTransformation turnedOver =
      QORMathTransformation::Rotation({QORMathPoint(), QORMathVector(0, 1, 0)}, QORPI);
  for (const QORMathTransformation& place : {QORMathTransformation(), turnedOver, {}, TurnAboutZ(0.7), turnedOver}) {
    QORProductBuilder::Move(coin, place);
    for (const QORIDrwDimDimension_var& each : widths) Expect(each, coinWidth);
  }
}

class DrawnTips : public DimensionCreation {
 protected:
  QORISpecObject_var Arc(double middle) const {
    const QORMathPoint2D centre;
    return QORI2DWFFactory_var(scene.view)->CreateCircle(&centre.x, radius, middle - width / 2, middle + width / 2);
  }
};

TEST_F(DrawnTips, AreAsFarApartHoweverTheyWereDrawn) {
  for (double turn = 0; turn < QOR2PI; turn += 0.4) {
    const QORMathPoint2D place(0, 50), first = At(turn), second = At(turn + QORPI);
    const Dimension over = Create(DrwDimDistance, {{Arc(turn), first}, {Arc(turn + QORPI), second}}, &place.x);
    ASSERT_TRUE(over.dimension);
    EXPECT_NEAR(over.GetValue(), 2 * radius, 1e-6) << turn;
  }
}

// Both ends are as near to the middle, where it was picked. The line runs towards that.
TEST_F(DrawnTips, PickedInTheMiddleAreMeasuredAtTheSameEnd) {
  for (double turn = 0; turn < QOR2PI; turn += 0.1) {
    const QORMathPoint2D middle = At(turn), place(0, 50);
    const QORMathVector2D beside = 100 * QORMathVector2D(-std::sin(turn), std::cos(turn));
    const QORISpecObject_var line = scene.Line(QORMathPoint2D() + beside, middle + beside);
    const Dimension distance = Create(DrwDimDistance, {{Arc(turn), middle}, {line, middle + beside}}, &place.x);
    ASSERT_TRUE(distance.dimension);
    EXPECT_NEAR(distance.GetValue(), 100 + radius * std::sin(width / 2), 1e-6) << turn;
  }
}

}  // namespace

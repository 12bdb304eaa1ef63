// Dimensions on the sheet: where their lines run, what their value says and where it stands.
#include "interfaces/dimension.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "host/legacy/dimension_layout.h"
#include "interfaces/legacy.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "tests/scene.h"

namespace {

constexpr double tolerance = 1e-6;

void ExpectPoint(const QORMathPoint2D& point, double x, double y) {
  EXPECT_NEAR(point.x, x, tolerance);
  EXPECT_NEAR(point.y, y, tolerance);
}

class DrawnDimension : public testing::Test {
 protected:
  // ISO is selected because the expected places rest on its defaults: a value stands 2 above its
  // line, where ASME has 0. Factory and standard come from the same container, so what a test
  // writes reaches the dimensions it draws next.
  DrawnDimension() {
    const QORIDrwAccessContainer_var access = scene.GetContainer();
    auto out = factory.ReceiveAny();
    access->GetYqContainer(out.iid, out.object);
    auto outStandard = standard.ReceiveAny();
    access->GetYqContainer(outStandard.iid, outStandard.object);
    standard->SetStandardName("ISO             ");
    LegacyDisplay::Current() = {};
  }
  ~DrawnDimension() override { LegacyDisplay::Current() = {}; }

  template <class T>
  void Write(const char* name, const T& value) {
    // A bare pointer goes to the standard, so the argument must have the exact type of the
    // parameter: 10.0 for a real such as UGEHAU, where 10 would hand over an int.
    standard->SetStandardParameter(GetYqStdParam(name), &value, 0);
  }
  void WriteElement(const char* name, const void* values) {
    standard->SetStandardParameter(GetYqStdParam(name), values, 0);
  }

  // From (0, 0) to (100, 0), with its line at y = 20.
  static QORAnnDescription Distance() {
    QORAnnDescription distance(DrwDimDistance, QORAnnConfiguration::AnnGvqConfig);
    distance.SetPoints({0, 20}, {100, 20}, {}, {0, 0}, {100, 0}, {}, {});
    distance.SetValue(100);
    return distance;
  }
  // A quarter turn about the origin, drawn at a radius of 30.
  static QORAnnDescription Angle() {
    QORAnnDescription angle(DrwDimAngle, QORAnnConfiguration::AnnGvqConfig);
    angle.SetPoints({30, 0}, {0, 30}, {}, {10, 0}, {0, 10}, {}, {});
    angle.SetValue(QORPIBY2);
    return angle;
  }
  QORIYqDimension_var Draw(QORAnnDescription description) {
    return QORIYqDimension_var::Adopt(factory->CreateYqDimension(description));
  }
  static LegacyDimension& ElementOf(const QORIYqDimension_var& dimension) {
    return *GetTrivexEntity(dimension)->AsDimension();
  }
  static QORMathPoint2D MiddleOfBox(const QORIYqDimension_var& dimension) {
    QORMathPoint2D q[4];
    dimension->GetBox(q[0], q[1], q[2], q[3]);
    // GetBox puts the corner opposite to q[0] at q[3], while Box puts it at q[2]; the tests that
    // call Box therefore halve that diagonal instead.
    return q[0] + (q[3] - q[0]) / 2;
  }
  static std::string Texts(const LegacyDimension& dimension) {
    std::string texts;
    for (const LegacyTextPiece& piece : dimension.Layout().texts)
      texts += (texts.empty() ? "" : " ") + std::string(piece.text.ConvertToChar());
    return texts;
  }

  const Scene scene;
  QORIAnnotationFactory_var factory;
  QORIAnnotationStandard_var standard;
};

TEST_F(DrawnDimension, StandsAtItsSizeInAScaledView) {
  LegacyDisplay::Current().scale = 0.5;
  const QORIYqDimension_var dimension = Draw(Distance());
  ASSERT_TRUE(dimension);
  const LegacyDimensionLayout& layout = ElementOf(dimension).Layout();
  ASSERT_EQ(layout.texts.size(), 1u);
  EXPECT_EQ(layout.texts[0].text, "100");
  // Sizes on the sheet are divided by the scale: 3.5 / 0.5 = 7. The same holds for the gap of 2,
  // so the middle of the value lies at 20 + 4 + 3.5 = 27.5, and the extension lines end 4 past the
  // line, at 24.
  EXPECT_NEAR(layout.texts[0].height, 7, tolerance);
  ExpectPoint(MiddleOfBox(dimension), 50, 27.5);

  ASSERT_EQ(layout.extensionLines.size(), 2u);
  ExpectPoint(layout.extensionLines[0].p1, 0, 0);
  ExpectPoint(layout.extensionLines[0].p2, 0, 24);
  ExpectPoint(layout.extensionLines[1].p2, 100, 24);
  ASSERT_EQ(layout.line.size(), 1u);
  ExpectPoint(layout.line[0].p1, 0, 20);
  ExpectPoint(layout.line[0].p2, 100, 20);
  ASSERT_EQ(layout.symbols.size(), 2u);
  ExpectPoint(layout.symbols[0].tip, 0, 20);
  EXPECT_EQ(layout.symbols[0].direction, QORMathVector2D(-1, 0));
}

TEST_F(DrawnDimension, IsReadFromTheLeftOrFromBelowOnTheSheet) {
  for (const double degrees : {0, 45, 100, 180, 270}) {
    const double radians = degrees * QORDegreeToRadian;
    LegacyDisplay::Current().radians = radians;
    const QORIYqDimension_var dimension = Draw(Distance());
    const QORMathVector2D direction = ElementOf(dimension).Layout().texts[0].direction;
    // Turned by the angle of the view, the direction is seen as on the sheet. Pointing to the
    // right is fine at any slope, straight up is allowed and straight down is not; the tolerance
    // keeps a rounding error in x from deciding.
    const QORMathPoint2D onSheet = QORMathPoint2D(direction.x, direction.y).Rotated({}, radians);
    EXPECT_TRUE(onSheet.x > tolerance || onSheet.y > 0) << degrees;
    // Above means to the left of the reading direction. At 180 degrees the text runs towards -x in
    // the view, so the value lies below y = 20 there and still above its line on the sheet.
    const QORMathVector2D above = MiddleOfBox(dimension) - QORMathPoint2D(50, 20);
    EXPECT_GT(Cross(direction, above), 0) << "it stands above its line, in a view turned by " << degrees;
  }
}

TEST_F(DrawnDimension, TakesItsValueWhereItIsPut) {
  Write("SPLCLB", 0.0);  // the distance to the line is free
  for (const double scale : {1.0, 0.25, 5.0}) {
    LegacyDisplay::Current().scale = scale;
    for (const QORAnnDescription& description : {Distance(), Angle()}) {
      SCOPED_TRACE(std::to_string(description.GetMode()) + " at " + std::to_string(scale));
      const QORIYqDimension_var dimension = Draw(description);
      YqDimensionData data;
      dimension->GetDimensionData(data);
      const QORMathPoint2D centre = description.GetMode() == DrwDimAngle ? QORMathPoint2D() : QORMathPoint2D(1e9, 0);
      const QORMathPoint2D wanted(33, 17);
      double along = (wanted - data.origin) * data.alongAxis, across = (wanted - data.origin) * data.acrossAxis;
      if (data.mode == YqDimensionData::OnArc) {
        // On an arc the position is told along and across the circle through the origin: the angle
        // turned times the radius of the origin, and the difference of the radii. A straight line
        // needs only the projections on both axes.
        const QORMathVector2D toOrigin = data.origin - centre, toWanted = wanted - centre;
        along = toOrigin.GetAngleTo(toWanted) * toOrigin.Norm();
        across = toWanted.Norm() - toOrigin.Norm();
      }
      // SetTextPosition takes lengths on the sheet, so those of the view are multiplied by the
      // scale: 10 in the view are 2.5 at a scale of 0.25.
      dimension->SetTextPosition(0, along * scale, across * scale);
      ExpectPoint(MiddleOfBox(dimension), wanted.x, wanted.y);
      QORMathPoint2D told;
      dimension->GetTextPosition(0, told, 0);
      ExpectPoint(told, wanted.x, wanted.y);

      TrivexEntity* const copy = ElementOf(dimension).CopyTo(ElementOf(dimension).GetContainer());
      QORMathPoint2D q[4];
      copy->AsDimension()->Box(q);
      ExpectPoint(q[0] + (q[2] - q[0]) / 2, wanted.x, wanted.y);
    }
  }
}

TEST_F(DrawnDimension, IsNotMovedByTheQuestionWhereItsValueUsuallyStands) {
  const QORIYqDimension_var dimension = Draw(Distance());
  dimension->SetCIValue(DimValueOutside);
  QORMathPoint2D usual;
  // This only asks where the value would stand by default. The answer lies beyond x = 100, yet it
  // must not hold the value there: once set inside, it stands at 50.
  dimension->GetTextPosition(0, usual, DimValueByDefault);
  EXPECT_GT(usual.x, 100);
  dimension->SetCIValue(DimValueInside);
  EXPECT_NEAR(MiddleOfBox(dimension).x, 50, tolerance);
}

TEST_F(DrawnDimension, KeepsTheDistanceThatTheStandardFixes) {
  const QORIYqDimension_var dimension = Draw(Distance());
  const double height = MiddleOfBox(dimension).y;
  // SPLCLB fixes the distance to the line here, so of 12 and 40 only the 12 along the line counts:
  // 50 + 12 = 62.
  dimension->SetTextPosition(0, 12, 40);
  ExpectPoint(MiddleOfBox(dimension), 62, height);
  // Too small a step to count as a new position; the value stays at 62 rather than returning to
  // 50.
  dimension->SetTextPosition(0, 0.0005, 0);
  ExpectPoint(MiddleOfBox(dimension), 62, height);
  dimension->ResetTextPosition(0);
  ExpectPoint(MiddleOfBox(dimension), 50, height);
}

TEST_F(DrawnDimension, SaysWhatTheStandardAsks) {
  EXPECT_EQ(Texts(ElementOf(Draw(Angle()))), "90\u00B0");

  const int places[22] = {2, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
  char signs[22][8];
  std::fill_n(&signs[0][0], sizeof signs, ' ');
  signs[0][0] = 'R';
  WriteElement("SPROSU", places);
  WriteElement("SLIPRF", signs);
  const double deviations[4] = {-0.1, 0.2, 0, 0};
  const int formats[2] = {1, 1}, has[2] = {2, 1};
  Write("UFTOLE", 2);
  WriteElement("UMODTO2", has);
  WriteElement("UNMDTE2", formats);
  WriteElement("UTOLNU", deviations);
  const QORIYqDimension_var dimension = Draw(Distance());
  // The deviations keep the order in which they were given, and the positive one gets a plus sign.
  // Text 1 goes before all of it, text 11 replaces the value alone, and 17 is refused.
  EXPECT_EQ(Texts(ElementOf(dimension)), "R 100 -0.1 +0.2");
  EXPECT_EQ(dimension->SetText("about", 1), S_OK);
  EXPECT_EQ(Texts(ElementOf(dimension)), "about R 100 -0.1 +0.2");
  EXPECT_EQ(dimension->SetText("", 17), E_INVALIDARG);

  dimension->ResetExtensionLineMode(1);
  dimension->SetText("as cast", 11);
  EXPECT_EQ(Texts(ElementOf(dimension)), "about R as cast -0.1 +0.2");
}

// Wherever it stands in its view.
TEST_F(DrawnDimension, HasTheSymbolOfAHalfWhereItsExtensionLineIs) {
  // Seen from the origin of the view, the nearer end is the second one at -500 and the first one
  // at 500. The half must not depend on that: symbol and extension line both belong to the end at
  // x + 100.
  for (const double x : {-500, 0, 500}) {
    QORAnnDescription half(DrwDimDistance, QORAnnConfiguration::AnnGvqConfig);
    half.SetPoints({x, 20}, {x + 100, 20}, {}, {x, 0}, {x + 100, 0}, {}, {});
    half.SetValue(100);
    half.lineMode = LegacyHalfLine;
    const QORIYqDimension_var dimension = Draw(half);
    const LegacyDimensionLayout& layout = ElementOf(dimension).Layout();
    ASSERT_EQ(layout.symbols.size(), 1u);
    ASSERT_EQ(layout.extensionLines.size(), 1u);
    ExpectPoint(layout.symbols[0].tip, x + 100, 20);
    EXPECT_NEAR(layout.extensionLines[0].p1.x, x + 100, tolerance);
  }
}

TEST_F(DrawnDimension, RunsAroundTheCircleWhoseLengthItTells) {
  QORAnnDescription length(DrwDimLengthCircular, QORAnnConfiguration::AnnGvqConfig);
  // First and last point are the same, which has to mean a full turn and not an arc of length 0.
  // The line runs at radius 30 while the value tells the circle of radius 20. The carrier starts
  // opposite the given point, at (-30, 0), where both arrows meet.
  length.SetPoints({30, 0}, {30, 0}, {0, 0}, {20, 0}, {20, 0}, {}, {});
  length.SetValue(20 * QOR2PI);
  length.representationMode = DrwDimRep7;
  const QORIYqDimension_var drawn = Draw(length);
  const LegacyDimensionLayout& layout = ElementOf(drawn).Layout();
  EXPECT_NEAR(layout.carrier.Length(), 30 * QOR2PI, tolerance);
  ExpectPoint(layout.carrier.At(0).point, -30, 0);
  ASSERT_EQ(layout.symbols.size(), 2);
  EXPECT_NEAR(layout.symbols[0].direction.y, -1, tolerance);
  EXPECT_NEAR(layout.symbols[1].direction.y, 1, tolerance) << "and its arrows meet";
}

TEST_F(DrawnDimension, ShowsNothingOfThoseDrawnBefore) {
  const QORIYqDimension_var first = Draw(Distance());
  const std::string texts = Texts(ElementOf(first));
  // Written after the first dimension is drawn, which must keep its height of 3.5 and its single
  // item; only the next one takes the new values.
  Write("UGEHAU", 10.0);
  Write("UMOLEA", 3);
  const QORIYqDimension_var second = Draw(Distance());
  EXPECT_EQ(Texts(ElementOf(first)), texts);
  EXPECT_EQ(ElementOf(first).Layout().texts[0].height, 3.5);
  EXPECT_EQ(ElementOf(first).ItemCount(1), 1);
  EXPECT_EQ(ElementOf(second).ItemCount(1), 3) << "the line, its leader and a part for the value";
}

// Dimensions that are made while the standard stays as it is share what they take from it.
TEST_F(DrawnDimension, TakesTheStandardAsItIsWhenItIsMade) {
  LegacyStandard& inForce = *ElementOf(Draw(Distance())).GetContainer()->Standard();
  const LegacyStandard fresh = inForce;
  // Draws a new dimension at each call. What dimensions share has to be renewed however the
  // standard changes, be it by a write, Restore or Clear: a value left over from the drawing
  // before would show as 5 where 3.5 is due, or the reverse.
  const auto height = [&] { return ElementOf(Draw(Distance())).Layout().texts[0].height; };
  Write("UGEHAU", 5.0);
  const LegacyStandard changed = inForce;
  EXPECT_EQ(height(), 5);
  inForce.Restore(fresh);
  EXPECT_EQ(height(), 3.5);
  inForce.Restore(changed);
  EXPECT_EQ(height(), 5);
  inForce.Clear();
  EXPECT_EQ(height(), 3.5);
  inForce.Restore(changed);
  inForce.Create();
  EXPECT_EQ(height(), 3.5);

  QORAnnDescription half = Distance();
  half.SetValue(100.5);
  EXPECT_EQ(Texts(ElementOf(Draw(half))), "100.5");
  LegacyNumericalDisplay display;
  std::copy_n("NUM.DIMM        ", sizeof display.Name, display.Name);
  ASSERT_EQ(inForce.Read(display), S_OK);
  constexpr int comma = 6;
  display.NDSepNum = comma;
  // Writing a description has to renew the shared values just as writing a parameter does, or the
  // point would remain.
  inForce.Write(display);
  EXPECT_EQ(Texts(ElementOf(Draw(half))), "100,5");
}

TEST_F(DrawnDimension, IsNotMadeWhereItCantBeDrawn) {
  const LegacyContainer& container = *ElementOf(Draw(Distance())).GetContainer();
  const int count = container.Count();
  for (const double foot : {std::numeric_limits<double>::infinity(), std::nan("")}) {
    QORAnnDescription distance = Distance();
    distance.SetPoints({0, 20}, {100, 20}, {}, {0, foot}, {100, 0}, {}, {});
    EXPECT_FALSE(Draw(distance));
  }
  // A refused dimension leaves no element behind. The count is compared before the document is
  // closed; after that the factory still held here makes nothing more.
  EXPECT_EQ(container.Count(), count);
  QORILinkableObject_var(scene.GetContainer())->GetDocument()->Close();
  EXPECT_FALSE(Draw(Distance()));
}

TEST_F(DrawnDimension, StoresLessThanTheWholeStandard) {
  LegacyContainer& container = *ElementOf(Draw(Distance())).GetContainer();
  const auto getSize = [&] { return container.Save().length(); };
  // Measured with one dimension in place, so the difference is what the second adds to the saved
  // container, and whatever came with the first is left out.
  const auto before = getSize();
  const QORIYqDimension_var another = Draw(Distance());
  constexpr int standard = 3600;
  EXPECT_LT(getSize() - before, standard);
}

TEST_F(DrawnDimension, SurvivesClosingAndLoading) {
  const QORIYqDimension_var dimension = Draw(Distance());
  dimension->SetTextPosition(0, 20, 0);
  dimension->SetText("about", 1);
  // Load fills the container anew, so what is to be compared is copied out before. Afterwards the
  // element is looked up by this number, with entities counted from 1, and not through the old
  // handle.
  const int number = dimension->GetElementNumber();
  LegacyContainer& container = *ElementOf(dimension).GetContainer();
  const std::string texts = Texts(ElementOf(dimension));
  const QORMathPoint2D place = MiddleOfBox(dimension);
  ASSERT_EQ(container.Load(container.Save()), S_OK);
  for (int i = 1; i <= container.Count(); ++i)
    if (container.Entity(i)->GetJele() == number) {
      const LegacyDimension& loaded = *container.Entity(i)->AsDimension();
      EXPECT_EQ(Texts(loaded), texts);
      QORMathPoint2D q[4];
      loaded.Box(q);
      ExpectPoint(q[0] + (q[2] - q[0]) / 2, place.x, place.y);
      return;
    }
  FAIL() << "the element is gone";
}

}  // namespace

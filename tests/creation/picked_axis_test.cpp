// Picks as the examples make them. Whoever clicks on the round end of a keyway and means its axis gets the axis, also
// on the centre line of the shaft.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "examples/picture/plate.h"
#include "host/features/fields.h"

namespace {

TEST(PickedAxis, IsThatOfTheCurveUnderTheCursor) {
  constexpr double inch = 25.4, radius = 0.125 * inch, first = 1.875 * inch, last = 3.125 * inch, end = 1.75 * inch;
  QORDocument* part = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
  QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, {0, 0, 1, 15, 0, 1, 15, 100, 1, 0, 100}, 2 * QORPI);
  QORPartBuilder::AddPad(tool, {{0, 0, 11}, {1, 0, 0}, {0, 1, 0}},
                         {first, -radius, 1, last, -radius, 2, last + radius, 0, last, radius, 1, first, radius, 2, end,
                          0, first, -radius},
                         10, 1);
  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Shaft")->GetCurrentSheet();
  const QORIView_var view = QORDrawingServices::NewGeneratedView(sheet, ViewPrimary, QORPartBuilder::GetRoot(part), {});
  for (const double inside : {0.05, 0.1, 0.2, 0.3}) {
    const Pick face{{0, 3}}, roundEnd{{end + inside, 0}, AnnPickAxis};
    const QORIDrwDimDimension_var place = Measure(view, DrwDimDistance, {face, roundEnd}, {10, -30});
    ASSERT_TRUE(place);
    EXPECT_NEAR(place->GetValue()->GetValue(), first, 1e-6) << "picked " << inside << " mm inside of the end";
  }
}

// Hardly any section is quite square to all tubes of a frame. It shows their middles where it cuts them.
TEST(PickedAxis, OfATubeIsInTheMiddleOfItsCut) {
  constexpr double gauge = 900, radius = 50, wider = 920;
  constexpr struct {
    double yaw, pitch;
    double before = 1000;  // the cut
  } cases[] = {{3, 0}, {0, 30}, {3, 3}, {30, 0}, {0, 3, 1}};
  for (const auto& [yaw, pitch, before] : cases) {
    SCOPED_TRACE(testing::Message() << yaw << " and " << pitch << " degrees from square, " << before
                                    << " from the end");
    QORDocument* part = QORPartBuilder::CreatePart("Track");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
    const auto getAcross = [](double x) { return QORMathPlane({x, 0, 0}, {0, 1, 0}, {0, 0, 1}); };
    QORPartBuilder::AddPad(tool, getAcross(-before), {5, 0, 0, radius}, 2000);
    const QORISpecObject_var rail = QORPartBuilder::AddPad(tool, getAcross(-before), {5, gauge, 0, radius}, 2000);
    // A tie is welded to both.
    QORPartBuilder::AddPad(tool, getAcross(-40), {0, -60, 1, gauge, -60, 1, gauge, -20, 1, 0, -20}, 80);

    const QORMathVector upright(0, 0, 1), aside(0, 1, 0);
    const QORMathTransformation turn =
        QORMathTransformation::Rotation({QORMathPoint(), upright}, yaw * QORDegreeToRadian) *
        QORMathTransformation::Rotation({QORMathPoint(), aside}, pitch * QORDegreeToRadian);
    const QORISheet_var sheet = QORDrawingServices::NewDrawing("Track")->GetCurrentSheet();
    const QORIView_var view =
        QORDrawingServices::NewGeneratedView(sheet, ViewSection, QORPartBuilder::GetRoot(part), turn * getAcross(0));
    const double ends[] = {-2000, 0, 2000, 0};
    QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(ends, ends + 2);
    QORISpecObject_var(view)->Update(nullptr);
    // The plane is inclined along the rails, so that their cuts are as far apart as before, or farther.
    const double stretch = 1 / std::cos(yaw * QORDegreeToRadian), top = radius / std::cos(pitch * QORDegreeToRadian);
    const Pick first{{0, top}, AnnPickAxis}, second{{gauge * stretch, top}, AnnPickAxis};
    const QORIDrwDimDimension_var across = Measure(view, DrwDimDistance, {first, second}, {400, 300}, DrwDimXMeasure),
                                  direct = Measure(view, DrwDimDistance, {first, second}, {400, 400});
    for (const double width : {gauge, wider}) {
      QORFields(rail).SetReals("Profile", {5, width, 0, radius});
      ASSERT_EQ(QORUpdateContainer(QORISpecObject_var(sheet)->GetFeatContainer()), S_OK);
      for (const QORIDrwDimDimension_var& distance : {across, direct}) {
        ASSERT_TRUE(distance);
        EXPECT_NEAR(distance->GetValue()->GetValue(), width * stretch, 1e-6);
      }
    }
  }
}

// The curve of a track, and a spindle with three free-form necks.
TEST(PickedAxis, OfATubeThatIsBentOrTurnedJoinsAChain) {
  constexpr double pitch = 450, radius = 50, lean = 3 * QORDegreeToRadian;
  const QORMathVector out(std::cos(QORPI / 6), std::sin(QORPI / 6), 0), up(0, 0, 1), aside(0, 1, 0);
  const struct {
    const char* what;
    QORMathPlane section;
    std::function<void(const QORISpecObject_var& tool, double place)> add;
  } cases[] = {{"bent",
                {QORMathPoint() + 6000 * out, out, std::cos(lean) * up + std::sin(lean) * Cross(up, out)},
                [](const QORISpecObject_var& tool, double place) {
                  QORPartBuilder::AddShaft(tool, {{}, {1, 0, 0}, {0, 0, 1}}, {5, 6000 + place, 0, radius}, QORPI / 3);
                }},
               {"turned", {{1000, 0, 0}, aside, up}, [](const QORISpecObject_var& tool, double place) {
                  QORPartBuilder::AddShaft(tool, {{0, place, 0}, {0, 1, 0}, {1, 0, 0}},
                                           {0, 0, 1, 60, 0, 4, 3, 55, 400, radius, 1000, 40, 2000, 1, 0, 2000}, QOR2PI);
                }}};
  for (const auto& [what, section, add] : cases) {
    SCOPED_TRACE(what);
    QORDocument* part = QORPartBuilder::CreatePart("Track");
    for (const double place : {-pitch, 0.0, pitch}) add(QORPartBuilder::GetTool(part), place);
    const QORISheet_var sheet = QORDrawingServices::NewDrawing("Track")->GetCurrentSheet();
    const QORIView_var view =
        QORDrawingServices::NewGeneratedView(sheet, ViewSection, QORPartBuilder::GetRoot(part), section);
    const double ends[] = {-2000, 0, 2000, 0};
    QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(ends, ends + 2);
    QORISpecObject_var(view)->Update(nullptr);
    const auto pickAt = [](double place) { return Pick{{place, radius}, AnnPickAxis}; };
    const QORIDrwDimSystem_var chain =
        LineUp(view, DimSystemChained, {0, 300}, {pickAt(-pitch), pickAt(0), pickAt(pitch)});
    ASSERT_TRUE(chain);
    QORListValQORBaseUnknown_var members;
    chain->GetDimensions(members);
    EXPECT_EQ(members.Size(), 2);
    for (const QORIDrwDimDimension_var member : members) EXPECT_NEAR(member->GetValue()->GetValue(), pitch, 1e-3);
  }
}

// From above, the edges of an upright rib cover those at its foot. Its draft shows which of them were picked.
TEST(PickedEdge, IsTheOneThatTheReaderSees) {
  QORDocument* part = QORPartBuilder::CreatePart("Housing");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
  QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 80, 0, 1, 80, 50, 1, 0, 50}, 2);
  const QORISpecObject_var rib =
      QORPartBuilder::AddPad(tool, {{0, 45, 0}, {1, 0, 0}, {0, 0, 1}}, {39, 2, 1, 41, 2, 1, 41, 10, 1, 39, 10}, 40);
  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Housing")->GetCurrentSheet();
  const QORIView_var view = QORDrawingServices::NewGeneratedView(sheet, ViewPrimary, QORPartBuilder::GetRoot(part), {});
  const QORIDrwDimDimension_var thickness = Measure(view, DrwDimDistance, {{{39, 20}}, {{41, 20}}}, {40, 60});
  ASSERT_TRUE(thickness);
  QORFields(rib).SetReals("Profile", {38.8, 2, 1, 41.2, 2, 1, 41, 10, 1, 39, 10});
  ASSERT_EQ(QORUpdateContainer(QORISpecObject_var(sheet)->GetFeatContainer()), S_OK);
  EXPECT_NEAR(thickness->GetValue()->GetValue(), 2, 1e-6);
}

}  // namespace

// In a section along its lean, whichever way that is.
TEST(LeaningHole, IsAsWideAsItsWallsAreApart) {
  for (const int degrees : {0, 124, 152, 188, 212, 224}) {
    const double angle = degrees * QORDegreeToRadian, lean = 10 * QORDegreeToRadian, below = 10, diameter = 5;
    const QORMathVector out(std::cos(angle), std::sin(angle), 0), up(0, 0, 1);
    QORDocument* part = QORPartBuilder::CreatePart("Disc");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
    QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 40}, 10);
    QORPartBuilder::AddHole(tool, QORMathPoint() + (20 - below * std::tan(lean)) * out - below * up,
                            out * std::sin(lean) + up * std::cos(lean), diameter, 40);
    const QORISheet_var sheet = QORDrawingServices::NewDrawing("Disc")->GetCurrentSheet();
    const QORIView_var view = QORDrawingServices::NewGeneratedView(sheet, ViewSection, QORPartBuilder::GetRoot(part),
                                                                   QORMathPlane({0, 0, 0}, out, up));
    const double ends[] = {-50, 0, 50, 0};
    QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(ends, ends + 2);
    QORISpecObject_var(view)->Update(nullptr);
    const double middle = 20 + 5 * std::tan(lean), half = diameter / 2 / std::cos(lean);
    const auto width = Measure(view, DrwDimDistance, {{{middle + half, 5}}, {{middle - half, 5}}}, {middle, 40});
    ASSERT_TRUE(width) << degrees;
    EXPECT_NEAR(width->GetValue()->GetValue(), diameter, 1e-6) << degrees;
  }
}

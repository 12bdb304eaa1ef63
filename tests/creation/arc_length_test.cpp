// The length of an arc is told along an arc, and that of any curve as far as the view shows it.
#include <cmath>

#include "interfaces/annotation.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/dimension_model/scene.h"

namespace {

TEST_F(PartDimension, OfAnArcStaysRound) {
  const double radius = 20, middle = radius * std::sqrt(0.5);
  const QORMathPoint2D centre(80, 40),
      picked = centre + QORMathVector2D(radius * std::cos(0.5), radius * std::sin(0.5));
  constexpr int line = 1, arc = 2;
  QORFields(plate.pad).SetReals(
      "Profile", {0, 0, line, 100, 0, line, 100, 40, arc, centre.x + middle, centre.y + middle, 80, 60, line, 0, 60});
  Sheet::Update(view);
  const QORIDrawItem_var corner = FindItem(picked);
  for (const auto& [measuring, representation] : {std::pair(DrwDimProjectedMeasure, DrwDimRep6),
                                                  {DrwDimTrueDimMeasure, DrwDimRep6},
                                                  {DrwDimTrueDimMeasure, DrwDimRep7}}) {
    SCOPED_TRACE(testing::Message() << "measured " << measuring << ", drawn " << representation);
    QORDimensionDefinition record(DrwDimLengthCurvilinear);
    record.SetDimElement(0, corner, picked, AnnPickElement);
    record.SetDimLineOrientation(measuring, representation, nullptr, 0);
    record.SetLocationPoint({110, 70});
    QORVar<QORIDrwDimDimension> length;
    ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&record, length.Receive()), S_OK);
    EXPECT_NEAR(length->GetValue()->GetValue(), radius * QORPIBY2, 1e-6);
    const std::string look = Describe(length);
    QORIDrwDimDimensionMdl_var(length)->Build(DrwOriginProperty);
    EXPECT_EQ(Describe(length), look) << "with another property";
    EXPECT_EQ(QORIIsolate_var(length)->Isolate(0), S_OK);
    EXPECT_EQ(Describe(length), look);
  }
}

// One of its ends stands straight above its centre, as far as numbers can tell.
TEST_F(PartDimension, OfTheSpanOfAQuarterRoundStaysInItsPlaceWhileThatGrows) {
  for (const double corner : {0.0, 450.25}) {
    const double top = corner + 60;
    const auto round = [&](double radius) {
      const double bend = radius * (1 - std::sqrt(0.5));
      QORFields(plate.pad).SetReals(
          "Profile", {corner, corner, 1, corner + 90, corner, 1, corner + 90, top, 1, corner + radius, top, 3,
                      corner + bend, top - bend, corner, top - radius});
      QORUpdateContainer(sheet.GetContainer());
      return QORMathPoint2D(corner + bend, top - bend);
    };
    const QORMathPoint2D pick = round(10);
    const QORIDrwDimDimension_var span = Create(DrwDimLength, {{pick}}, {corner, top - 23});
    const auto getHeight = [&] { return GetLineEnds(span).first.y - corner; };
    for (const double radius : {10.0, 9.0, 10.25, 13.5, 17.75}) {
      round(radius);
      Expect(span, radius);
      EXPECT_NEAR(getHeight(), 37, 1e-6) << "with a radius of " << radius;
    }
  }
}

// The view shows an arc counter-clockwise from behind, too.
TEST_F(PartDimension, OfAPartOfAnArcIsTheSameFromBehind) {
  const QORMathPoint2D centre(80, 40), limit = centre + 20 * QORMathVector2D(std::cos(0.5), std::sin(0.5)),
                                       picked = centre + 20 * QORMathVector2D(std::cos(0.2), std::sin(0.2));
  const double middle = 20 * std::sqrt(0.5);
  constexpr int line = 1, arc = 2;
  QORFields(plate.pad).SetReals(
      "Profile", {0, 0, line, 100, 0, line, 100, 40, arc, centre.x + middle, centre.y + middle, 80, 60, line, 0, 60});
  Sheet::Update(view);
  const QORISpecObject_var notch = QORI2DWFFactory_var(view)->CreatePoint(&limit.x);
  const auto onArc = Select(view, {FindItem(picked), picked});
  QORAnnSelection onNotch(view, notch, nullptr, &limit, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
  const double place[] = {120, 70};
  setenv("QOR_TDE_LA", "", 1);
  const QORIDrwDimDimension_var length = QORDrwDimFactory(view).CreateDrwDimension(
      DrwDimLengthCurvilinear, {onArc.get(), &onNotch}, place, DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
      QORDrwDimFactory::Associative, 0, false);
  unsetenv("QOR_TDE_LA");
  Expect(length, 10);
  for (const double right : {-1, 1}) {
    view->GetGenerationData()->SetPlane({{0, 0, 0}, {right, 0, 0}, {0, 1, 0}});
    QORSketchServices::Transform(notch, {{{-1, 0}, {0, 1}}, {}});
    Expect(length, 10);
  }
}

// Of what it is led to, the first element is measured and the second one limits it, as before.
TEST_F(PartDimension, OfAPartOfAnArcCanBeLedToAnotherLimit) {
  constexpr int line = 1, arc = 2;
  const QORMathPoint2D centre(80, 40);
  const auto findPlace = [&](double angle) { return centre + 20 * QORMathVector2D(std::cos(angle), std::sin(angle)); };
  const QORMathPoint2D middle = findPlace(QORPI / 4), picked = findPlace(0.2),
                       limits[] = {findPlace(0.5), findPlace(0.8)};
  QORFields(plate.pad).SetReals("Profile",
                                {0, 0, line, 100, 0, line, 100, 40, arc, middle.x, middle.y, 80, 60, line, 0, 60});
  Sheet::Update(view);
  QORISpecObject_var points[2];
  for (int i : {0, 1}) points[i] = QORI2DWFFactory_var(view)->CreatePoint(&limits[i].x);
  const auto onArc = Select(view, {FindItem(picked), picked});
  QORAnnSelection onLimit(view, points[0], nullptr, &limits[0], AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
  const double place[] = {120, 70};
  setenv("QOR_TDE_LA", "", 1);
  const QORIDrwDimDimension_var length = QORDrwDimFactory(view).CreateDrwDimension(
      DrwDimLengthCurvilinear, {onArc.get(), &onLimit}, place, DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
      QORDrwDimFactory::Associative, 0, false);
  unsetenv("QOR_TDE_LA");
  Expect(length, 10);

  const QORIDrwDimDimensionMdl_var model = length;
  const auto copyConnector = [&] {
    QORISpecObject_var copy;
    QORDrwConnectorFactory::DuplicateDrwConnector(QORICst_var(length->GetDimCst())->GetElement(1), copy, nullptr);
    return copy;
  };
  EXPECT_EQ(model->Reroot({}, {FindItem(picked), points[1]}, nullptr), S_OK);
  Expect(length, 16);
  EXPECT_EQ(model->Reroot({}, {copyConnector(), points[0]}, nullptr), S_OK);
  Expect(length, 10);
  EXPECT_EQ(model->Reroot({}, {FindItem(picked), FindItem({50, 0})}, nullptr), E_FAIL) << "a line limits nothing";
  EXPECT_EQ(model->Reroot({}, {FindItem({50, 0}), points[1]}, nullptr), E_FAIL) << "that isn't round";
  Expect(length, 10);
  QORSketchServices::Transform(points[0], {{{1, 0}, {0, 1}}, limits[1] - limits[0]});
  Expect(length, 16);
}

// Beside a rounded corner and a curved side, however the view is laid on the sheet.
TEST_F(PartDimension, OfACurveKeepsItsLineOnItsSide) {
  constexpr int line = 1, arc = 2, spline = 4;
  const double middle = 20 * std::sqrt(0.5);
  QORFields(plate.pad).SetReals("Profile", {0,  0,  line,   100, 0,  line, 100, 40, arc, 80 + middle, 40 + middle,
                                            80, 60, spline, 3,   50, 70,   20,  65, 0,   60});
  Sheet::Update(view);
  const QORMathPoint2D onArc(80 + middle, 40 + middle), onSide(50, 70);
  std::vector<Dimension> lengths;
  for (const auto& [picked, way] : {std::pair(onArc, 30), {onArc, -25}, {onSide, 30}, {onSide, -25}}) {
    const QORMathVector2D outwards = picked == onArc ? QORMathVector2D(0.6, 0.8) : QORMathVector2D(0, 1);
    const auto made = Create(DrwDimLengthCurvilinear, {{picked}}, picked + way * outwards);
    ASSERT_TRUE(made);
    lengths.push_back({made, made, made});
  }
  const auto findEnds = [this](const Dimension& length) {
    const QORMathPlane plane = QORPlaneOfView(view);
    const auto [start, end] = length.GetEnds();
    const QORMathPoint first = plane.EvalPoint(start.x, start.y), second = plane.EvalPoint(end.x, end.y);
    return first.x < second.x ? std::pair(first, second) : std::pair(second, first);
  };
  std::vector<std::pair<QORMathPoint, QORMathPoint>> before;
  for (const Dimension& each : lengths) before.push_back(findEnds(each));
  for (const double side : {1, -1})
    for (const double degrees : {60, 100, 190, 300, 0}) {
      const double x = std::cos(degrees * QORDegreeToRadian), y = std::sin(degrees * QORDegreeToRadian);
      view->GetGenerationData()->SetPlane({{0, 0, 0}, {x, y, 0}, {-side * y, side * x, 0}});
      QORUpdateContainer(sheet.GetContainer());
      for (std::size_t i = 0; i < lengths.size(); ++i) {
        const auto [first, second] = findEnds(lengths[i]);
        EXPECT_LT(first.DistanceTo(before[i].first) + second.DistanceTo(before[i].second), 1e-6)
            << i << " at " << side * degrees << ": " << first.x << ", " << first.y;
      }
    }
}

// Where two pipes of one plane meet, their edge runs to and fro on the line that the view shows.
TEST_F(PartDimension, MeasuresACurveThatCoversItselfOnce) {
  constexpr double radius = 15, branch = 9, height = 30;
  QORDocument* const document = QORPartBuilder::CreatePart("Pipes");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, radius}, 2 * height);
  QORPartBuilder::AddPad(tool, {{0, 0, height}, {0, 1, 0}, {0, 0, 1}}, {5, 0, 0, branch}, 40);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());

  const auto getPoint = [&](double above) {
    return QORMathPoint2D(std::sqrt(radius * radius - branch * branch + above * above), height + above);
  };
  double length = 0;
  constexpr int steps = 10000;
  for (int i = 0; i < steps; ++i)
    length += getPoint(branch * (2.0 * i / steps - 1)).DistanceTo(getPoint(branch * (2.0 * (i + 1) / steps - 1)));

  QORIDrawItem_var edge;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
    if (drawn.GetGeometryType() == d2Curve) edge = item;
  }
  ASSERT_TRUE(edge);
  QORDimensionDefinition record(DrwDimLengthCurvilinear);
  record.SetDimElement(0, edge, getPoint(3), AnnPickElement);
  record.SetLocationPoint({30, 40});
  QORVar<QORIDrwDimDimension> dimension;
  ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&record, dimension.Receive()), S_OK);
  EXPECT_NEAR(dimension->GetValue()->GetValue(), length, 1e-3);
}

}  // namespace

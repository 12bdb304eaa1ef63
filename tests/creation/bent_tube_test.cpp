// A tube with a bend on either side, in its next size. Cut along its middle, each bend shows two arcs that end at the
// same edges.
#include <cmath>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"

namespace {

constexpr double width = 600, diameter = 40;

enum Start : int { FromTheLeft = 1, FromTheRight = -1 };

QORDocument* BendTube(double radius, Start start) {
  QORDocument* const document = QORPartBuilder::CreatePart("Tube");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  const double side = start, middle = side * (width / 2 - radius);
  const QORMathVector axis(0, side, 0);
  const auto bend = [&](double x, const QORMathVector& out) {
    QORPartBuilder::AddShaft(tool, {{x, 0, 0}, out, axis}, {5, radius, 0, diameter / 2}, QORPIBY2);
  };
  bend(-middle, {-side, 0, 0});
  QORPartBuilder::AddPad(tool, {{-middle, 0, radius}, axis, {0, 0, 1}}, {5, 0, 0, diameter / 2}, 2 * std::abs(middle));
  bend(middle, {0, 0, 1});
  return document;
}

}  // namespace

TEST_F(PartDimension, KnowsBothWallsOfABendFromWhicheverEndItsTubeWasDrawn) {
  constexpr double first = 100;
  view = sheet.Show(QORPartBuilder::GetRoot(BendTube(first, FromTheLeft)), Sheet::Front());
  Sheet::Cut(view, {-width, 0, width, 0});
  const auto getPlace = [&](double radius) {
    return QORMathPoint2D(first - width / 2, 0) + std::sqrt(0.5) * radius * QORMathVector2D(-1, 1);
  };
  const auto measure = [&](double radius, double place) {
    return Create(DrwDimRadius, {Pick{getPlace(radius)}}, getPlace(place));
  };
  const QORIDrwDimDimension_var outer = measure(first + diameter / 2, 150), inner = measure(first - diameter / 2, 50);
  for (const auto& [radius, start] : {std::pair(first, FromTheLeft), {first, FromTheRight}, {120.0, FromTheRight}}) {
    SCOPED_TRACE(radius);
    QORDocument* const next = BendTube(radius, start);
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next->GetDocId()), S_OK);
    Expect(outer, radius + diameter / 2);
    Expect(inner, radius - diameter / 2);
  }
}

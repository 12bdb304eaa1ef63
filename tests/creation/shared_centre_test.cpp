// A hole may come to the middle of its disc and leave that again, whether they are drawn or shown of a part.
#include "library/QORAnnDimension.m/LocalInterfaces/PickedElement.h"
#include "tests/creation/part_scene.h"

namespace {

// Measures between a disc and the hole in it while the hole moves to the centre of the disc and
// away again. The pair is either two circles of a sketch or a pad with a hole seen from above, and
// the same selections, dimensions and moves serve both. Six dimensions are made while the centres
// are still 5 apart, so that their ends are distinct when picked; from then on just the hole moves
// and each dimension has to keep to its own ends. This runs along x and along y.
TEST_F(PartDimension, EndsAtTheSamePlacesWhileCirclesShareTheirCentre) {
  constexpr double radius = 20, bore = 4;
  struct Measured {
    int rim, wall;  // on which side of each circle. 0: its centre
    QORIDrwDimDimension_var distance = {};
  };
  for (const QORMathVector2D& way : {QORMathVector2D(1, 0), QORMathVector2D(0, 1)})
    for (const bool isDrawn : {false, true}) {
      const QORMathVector2D across(-way.y, way.x);
      double place = 5;
      QORMathPoint2D middle = QORMathPoint2D() + place * way;
      QORISpecObject_var disc, hole;
      if (isDrawn) {
        view = sheet.view;
        disc = sheet.Circle({}, radius);
        hole = sheet.Circle(middle, bore);
      } else {
        QORDocument* const part = QORPartBuilder::CreatePart("Disc");
        const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
        QORPartBuilder::AddPad(tool, {}, {5, 0, 0, radius}, 10);
        hole = QORPartBuilder::AddHole(tool, {middle.x, middle.y, 10}, {0, 0, -1}, 2 * bore, 10);
        view = sheet.Show(QORPartBuilder::GetRoot(part), Sheet::Top());
        Sheet::Update(view);
      }
      const auto select = [&](const QORISpecObject_var& drawn, const QORMathPoint2D& centre, double size, int side) {
        // For the centre the pick still lies on the circle, but square to the way and as an axis:
        // with way (1, 0) and the hole at (5, 0) that is (5, 4), and its right side is (9, 0).
        const QORMathPoint2D pick = centre + size * (side ? side * way : across);
        const QORBaseUnknown_var circle = isDrawn ? QORBaseUnknown_var(drawn) : QORBaseUnknown_var(FindItem(pick));
        auto selection = PickedElement{circle, pick, side ? AnnPickElement : AnnPickAxis}.Select(
            view, QORAnnConfiguration::AnnGvqConfig);
        QORAnn2DType type;
        if (const auto shown = dynamic_cast<QORAnn3D2DSelection*>(selection.get())) shown->Compute2DType(type);
        return selection;
      };

      std::vector<Measured> all{{0, 0}, {-1, 0}, {0, 1}, {-1, -1}, {-1, 1}, {1, 1}};
      for (Measured& each : all) {
        // Both selections need a name, as the factory gets bare pointers to them.
        const auto onRim = select(disc, {}, radius, each.rim), onWall = select(hole, middle, bore, each.wall);
        const QORMathPoint2D line = QORMathPoint2D() + 30 * across;
        each.distance = QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, {onRim.get(), onWall.get()}, &line.x,
                                                                  DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
                                                                  QORDrwDimFactory::Associative, 0, false);
      }
      for (const double next : {5, 0, 3, 0, 5}) {
        middle = QORMathPoint2D() + next * way;
        // The sketch is moved by a difference, from 5 to 0 by -5, so place may change only
        // afterwards; the hole takes its new position as it is.
        if (isDrawn)
          QORSketchServices::Transform(hole, {{}, (next - place) * way});
        else
          Plate::MoveHole(hole, middle.x, middle.y);
        place = next;
        for (const auto& [rim, wall, distance] : all) {
          SCOPED_TRACE(testing::Message() << (isDrawn ? "drawn" : "of a part") << (way.x ? "" : " upright") << " at "
                                          << place << ", from " << rim << " to " << wall);
          // At 3, from -1 to 1, this is |3 + 4 + 20| = 27, and from 1 to 1 it is |3 + 4 - 20| =
          // 13.
          Expect(distance, std::abs(place + wall * bore - rim * radius));
        }
      }
    }
}

}  // namespace

// Annotations of a plan whose other half is its mirror image.
#include <cmath>

#include "host/drawing/commands.h"
#include "tests/kinds/annotation.h"

namespace {

// Reflects annotations, or the curve they hang on, and checks that they cover the reflected place.
// Each test builds a feature, notes where it stands, applies a mirror, builds again and compares
// the new place with the mirror of the old one. The mirrors are applied one after another to the
// same feature, so each starts from the result of the last. Each matrix has determinant -1, which
// makes it a reflection and not a turn: for the third, 0.6 * -0.6 - 0.8 * 0.8 = -1.
const QORMathTransformation2D mirrors[] = {
    {{{-1, 0}, {0, 1}}, {240, 0}}, {{{1, 0}, {0, -1}}, {0, -50}}, {{{0.6, 0.8}, {0.8, -0.6}}, {10, 20}}};

// The number of a seat would stand on the seat beside it, and a note would cover what its leader points at.
TEST_F(KindsTest, CoverTheMirrorImageOfWhatTheyCovered) {
  for (const char* type : {"DrwSimpleText", "DrwBalloon", "DrwDatumFeature"})
    for (const auto& [degrees, ofView] : {std::pair(0, 0), {30, 0}, {90, 0}, {200, 0}, {0, 45}, {90, 30}, {30, 30}}) {
      SCOPED_TRACE(testing::Message() << type << " at " << degrees << " in a view at " << ofView);
      // The view takes its angle in radians, the annotation below in degrees. The view is shared
      // by the cases, so each sets its angle anew.
      QORIDftViewMakeUp_var(scene.view)->SetAngle(ofView * QORDegreeToRadian);
      const QORISpecObject_var feature = Make(type, {"12"});
      QORIDrwAnnotation_var(feature)->SetOrientation(degrees);
      const QORIDrwLeader_var leader = AddLeader(feature, 60, 70);
      leader->SetAnchorPoint(1);
      const auto getMiddle = [&] {
        QORMathPoint2D corners[4];
        QORIDrwAnnotationComponent_var(feature)->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
        return corners[0] + (corners[3] - corners[0]) / 2;
      };
      // The anchor number is read afresh at each call: the leader may change to another anchor
      // point, as long as it starts at the mirrored place.
      const auto getStart = [&] {
        int anchor = 0, unused = 0;
        leader->GetAnchor(anchor, unused);
        return QORIDrwEltWithLeader_var(feature)->GetLeaderAnchorPoint(anchor);
      };
      feature->Build();
      for (const QORMathTransformation2D& mirror : mirrors) {
        const QORMathPoint2D middle = getMiddle(), start = getStart();
        // If the leader started at the middle of the text, the second check below would add
        // nothing to the first.
        ASSERT_GT(middle.DistanceTo(start), 1);
        QORDrawingCommands::Move({feature}, mirror);
        feature->Build();
        EXPECT_LT(getMiddle().DistanceTo(mirror * middle), 1e-6);
        EXPECT_LT(getStart().DistanceTo(mirror * start), 1e-6);
      }
    }
}

// Whatever its angle, a symbol for roughness stands on the outside of its board.
TEST_F(KindsTest, ARoughnessSymbolStandsOnTheSameSideInTheMirrorImage) {
  for (const double degrees : {0, 30, 90, 270}) {
    SCOPED_TRACE(degrees);
    const QORISpecObject_var feature = Make("DrwRough", {"1.6", "", "", "", "", ""});
    QORIDrwAnnotation_var(feature)->SetOrientation(degrees);
    feature->Build();
    // The symbol's upward direction as a unit vector: an angle of 0 gives (0, 1), 90 degrees give
    // (-1, 0).
    const auto getUp = [&] {
      const double radians = GetPlace(feature)[2] * QORDegreeToRadian;
      return QORMathVector2D(-std::sin(radians), std::cos(radians));
    };
    for (const QORMathTransformation2D& mirror : mirrors) {
      const QORMathVector2D up = getUp();
      QORDrawingCommands::Move({feature}, mirror);
      feature->Build();
      // The product of two unit vectors is 1 only if they point the same way; a symbol that
      // flipped to the other side would give -1.
      EXPECT_NEAR((mirror * up) * getUp(), 1, 1e-6);
    }
  }
}

// The numbers around a dial, whose mirror image is engraved from behind. Circles and ellipses look the same as before.
TEST_F(KindsTest, CoverTheMirrorImageOfWhatTheyCoveredOnACurve) {
  // The note starts near the curves, not exactly on them: (36, 13) is about 16.3 from the centre
  // of the circles, whose radius is 15.
  const QORMathPoint2D centre(20, 10), majorAxis(20, 5), onCurve(36, 13);
  const QORI2DWFFactory_var sketch = scene.view;
  constexpr int topLeft = 1, bottomRight = 9;
  for (const char* type : {"DrwSimpleText", "DrwBalloon"})
    for (const int anchor : {topLeft, bottomRight})
      for (const QORISpecObject_var& curve :
           {sketch->CreateCircle(&centre.x, 15), sketch->CreateCircle(&centre.x, 15, -1, 1),
            sketch->CreateEllipse(&centre.x, &majorAxis.x, 0.5), scene.Line({36, 0}, {38, 30})}) {
        SCOPED_TRACE(testing::Message() << type << ", anchor point " << anchor << ", "
                                        << curve->GetType().ConvertToChar());
        const QORISpecObject_var feature = Make(type, {"120"});
        const QORIDrwAnnotationComponent_var note = feature;
        QORIDrwTextProperties_var(feature)->SetAnchorPoint(static_cast<QORDrwAnchorPoint>(anchor));
        note->InitPosition(onCurve.x, onCurve.y, 0);
        ASSERT_EQ(note->SetAssociativePosition(curve, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
        ASSERT_EQ(note->SetAssociativeOrientation(curve, AssNearestPoint), S_OK);
        const auto getMiddle = [&] {
          QORMathPoint2D corners[4];
          note->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
          return corners[0] + (corners[3] - corners[0]) / 2;
        };
        feature->Build();
        for (const QORMathTransformation2D& mirror : mirrors) {
          const QORMathPoint2D middle = getMiddle();
          // Only the curve is moved here. The note has to follow through its links when it is
          // built.
          QORSketchServices::Transform(curve, mirror);
          feature->Build();
          EXPECT_LT(getMiddle().DistanceTo(mirror * middle), 1e-6);
        }
      }
}

}  // namespace

// Where extension lines start when other curves than the measured elements are in their way.
#include <gtest/gtest.h>

#include "host/drawing/curve_operations.h"
#include "library/QORAnnDimension.m/PublicInterfaces/ExtensionLineLimits.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"

namespace {

using Curves = std::vector<QORPCurve_var>;

// Its extension lines run down from y = 10 to the elements at y = 0, the first at x = 0, the second at x = 20.
QORAnnDescription MakeUpright(QORDrwDimType type) {
  QORAnnDescription description(type, QORAnnConfiguration::AnnGvqConfig);
  // An extension line is 10 mm long, from its start at the element to its end on the dimension
  // line.
  description.SetPoints({0, 10}, {20, 10}, {}, {0, 0}, {20, 0}, {}, {});
  return description;
}
QORPCurve_var Line(QORMathPoint2D start, QORMathPoint2D end) { return QORLooseCurves::Line(start, end); }

TEST(ExtensionLineLimitsTest, StartAtTheNearestCurveThatEndsOnThemOrTouchesThem) {
  struct Case {
    const char* what;
    Curves limits;
    QORMathPoint2D anchor;
    int visibility = LegacyShown;
  };
  // A curve that ends on the line or touches it moves the start there, and the one nearest to the
  // dimension line counts: 7 rather than 4. Crossing it does nothing. The circle about (3, 5) with
  // radius 3 touches at (0, 5). A curve lying on the line moves the start to its own end, 6, even
  // with a touching circle at 8. If it reaches y = 10 or beyond, nothing is left to draw and the
  // line is hidden.
  for (const Case& c : {
           Case{"nothing", {}, {0, 0}},
           Case{"ends on it", {Line({0, 4}, {5, 4})}, {0, 4}},
           Case{"crosses it", {Line({-5, 4}, {5, 4})}, {0, 0}},
           Case{"the nearer of two", {Line({0, 7}, {5, 7}), Line({5, 4}, {0, 4})}, {0, 7}},
           Case{"touches it", {QORLooseCurves::Circle({3, 5}, 3)}, {0, 5}},
           Case{"an arc from the measured point", {QORLooseCurves::Circle({3, 0}, 3, QORPIBY2, QORPI)}, {0, 0}},
           Case{"runs along it, past the dimension line", {Line({0, 5}, {0, 15})}, {0, 0}, LegacyHidden},
           Case{"runs along it to the dimension line", {Line({0, 3}, {0, 10})}, {0, 10}, LegacyHidden},
           Case{"runs along its lower part", {Line({0, -2}, {0, 6})}, {0, 6}},
           Case{"runs along it, with a circle further up",
                {Line({0, -2}, {0, 6}), QORLooseCurves::Circle({3, 8}, 3)},
                {0, 6}},
       }) {
    QORAnnDescription description = MakeUpright(DrwDimDistance);
    RelimitExtensionLines(description, {c.limits, {}});
    // Points that were computed are compared with a tolerance, the untouched second start exactly.
    EXPECT_LT(description.Pt1LDR().DistanceTo(c.anchor), 1e-6) << c.what << ' ' << description.Pt1LDR().y;
    EXPECT_EQ(description.extLine1, c.visibility) << c.what;
    EXPECT_EQ(description.Pt2LDR(), QORMathPoint2D(20, 0)) << c.what;
  }
}

TEST(ExtensionLineLimitsTest, GoForTheSecondLineWhereThereIsOnlyOne) {
  QORAnnDescription description = MakeUpright(DrwDimRadiusTangent);
  // The first list of curves, which elsewhere moves the first line, here moves the second.
  RelimitExtensionLines(description, {{Line({20, 4}, {25, 4})}, {}});
  EXPECT_EQ(description.Pt1LDR(), QORMathPoint2D(0, 0));
  EXPECT_LT(description.Pt2LDR().DistanceTo({20, 4}), 1e-6);
}

TEST(ExtensionLineLimitsTest, LeaveAnAngleAloneThatHasALineWithoutLength) {
  for (const auto& [type, expected] : {std::pair(DrwDimAngle, 10.0), std::pair(DrwDimDistance, 4.0)}) {
    QORAnnDescription description = MakeUpright(type);
    // The first extension line now starts where it ends, at y = 10. An angle keeps it that way,
    // whereas a distance is still moved to the curve at y = 4.
    description.Pt1LDR() = description.Pt1LDC();
    RelimitExtensionLines(description, {{Line({0, 4}, {5, 4})}, {}});
    EXPECT_NEAR(description.Pt1LDR().y, expected, 1e-6) << type;
  }
}

TEST(ExtensionLineLimitsTest, FollowTheArcOfARadius) {
  // About (0, 0), with the dimension line at 5 degrees: arcs that start 20 degrees before or end 30 degrees behind it.
  const auto at = [](double degrees) { return QORMathPoint2D(10, 0).Rotated({0, 0}, degrees * QORDegreeToRadian); };
  const auto relimit = [&](const Curves& limits) {
    QORAnnDescription description(DrwDimRadius, QORAnnConfiguration::AnnGvqConfig);
    // The measured arc ends at 90 degrees, and the extension line follows the circle from there to
    // the dimension line at 5.
    description.SetPoints({0, 0}, at(5), {}, {0, 0}, at(90), {}, {0, 0});
    RelimitExtensionLines(description, {limits, {}});
    return description;
  };
  // Just the ends of this chord lie on the circle. Seen from 5 degrees they are 20 and 65 away, so
  // the one at -15 becomes the start.
  EXPECT_LT(relimit({Line(at(-15), at(-60))}).Pt2LDR().DistanceTo(at(-15)), 1e-6) << "the end that is nearer";
  // The ends at -15 and 35 degrees have the dimension line between them, so no extension line is
  // needed.
  QORAnnDescription spanned = relimit({Line(at(-15), at(35))});
  EXPECT_EQ(spanned.extLine2, LegacyHidden) << "the dimension line ends on the measured part";
  // Curves without ends count only if they run along the same circle. This one has its centre 1 mm
  // aside, so the start stays at 90 degrees.
  EXPECT_EQ(relimit({QORLooseCurves::Circle({1, 0}, 10)}).Pt2LDR(), at(90)) << "another circle";
  EXPECT_EQ(relimit({QORLooseCurves::Circle({0, 0}, 10)}).extLine2, LegacyHidden) << "a whole circle";
  EXPECT_EQ(relimit({QORLooseCurves::Ellipse({0, 0}, {10, 0}, 0.9)}).Pt2LDR(), at(90)) << "a whole ellipse";
}

}  // namespace

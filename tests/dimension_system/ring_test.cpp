// Systems of distances between concentric circles, which can be dragged all around the centre.
#include <algorithm>

#include "tests/dimension_system/scene.h"

namespace {

// Concentric circles are measured in pairs, the dimensions are joined into a system, and the
// system is turned to one direction after another. Draw gives the circles, MeasureWidth the
// dimensions between them, and ExpectOnRay compares all their ends with the wanted ray after each
// turn.
class RingSystem : public DimensionSystemScene {
 protected:
  static QORMathPoint2D At(double degrees, double radius) {
    return QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian);
  }
  struct Ring {
    double radius;
    QORISpecObject_var circle;
  };
  Ring Draw(double radius) const { return {radius, scene.Circle({0, 0}, radius)}; }
  Dimension MeasureWidth(const Ring& from, const Ring& to, double degrees) const {
    // Both picks and the place lie on one ray; hub to inner at 30 degrees is picked at radii 10
    // and 20 and placed at 15.
    const QORMathPoint2D picks[] = {At(degrees, from.radius), At(degrees, to.radius)},
                         place = At(degrees, (from.radius + to.radius) / 2);
    QORAnnSelection first(scene.view, from.circle, nullptr, &picks[0], AnnPickElement,
                          QORAnnConfiguration::AnnGvqConfig),
        second(scene.view, to.circle, nullptr, &picks[1], AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
    const QORIDrwDimDimension_var made =
        QORDrwDimFactory(scene.view)
            .CreateDrwDimension(DrwDimDistanceOffset, {&first, &second}, &place.x, DrwDimProjectedMeasure,
                                DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false);
    return {made, made, made};
  }

  // On one ray from the centre, or next to it, one step after the other.
  static void ExpectOnRay(const QORIDrwDimSystem_var& system, double degrees, double step) {
    // The ray has length 1, so its cross product with a point is the distance of that point from
    // the ray. The dot product is negative on the far side of the centre.
    const QORMathVector2D ray = At(degrees, 1) - QORMathPoint2D();
    std::vector<double> distances;
    for (const Dimension& member : ListMembers(system)) {
      const auto [start, end] = member.GetEnds();
      for (const QORMathPoint2D& point : {start, end}) {
        EXPECT_GT((point - QORMathPoint2D()) * ray, 0) << "it has stayed behind";
        distances.push_back(std::abs(Cross(ray, point - QORMathPoint2D())));
      }
      EXPECT_FALSE(member.IsMarked());
    }
    std::sort(distances.begin(), distances.end());
    // Each member adds two distances, so i / 2, a whole number, counts members. Three members with
    // step 8 give 0, 0, 8, 8, 16, 16; with step 0 all ends lie on the ray.
    for (std::size_t i = 0; i < distances.size(); ++i) EXPECT_NEAR(distances[i], i / 2 * step, 1e-6);
  }

  const Ring hub = Draw(10), inner = Draw(20), outer = Draw(35), rim = Draw(50);
};

TEST_F(RingSystem, StaysTogetherAllAroundTheCentre) {
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated}) {
    for (const bool isLongestFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << "type " << type << ", longest first: " << isLongestFirst);
      const bool isChain = type == DimSystemChained;
      // A chain goes from circle to circle, the other types from the hub outwards. The members are
      // made in three directions, so joining must bring them to that of the first: 30 degrees, or
      // 60 if they are reversed.
      std::vector<Dimension> members = {MeasureWidth(hub, inner, 30), MeasureWidth(isChain ? inner : hub, outer, 200),
                                        MeasureWidth(isChain ? outer : hub, rim, 60)};
      if (isLongestFirst) std::reverse(members.begin(), members.end());
      const QORIDrwDimSystem_var system = MakeSystem(type, members);
      const double step = type == DimSystemStacked ? 8 : 0;
      ExpectOnRay(system, isLongestFirst ? 60 : 30, step);
      for (const double degrees : {80.0, 100.0, 180.0, 265.0, 10.0, 190.0}) {
        SCOPED_TRACE(degrees);
        const QORMathPoint2D place = At(degrees, 15);
        EXPECT_EQ(QORIDrwDimLineUp_var(system)->LineUp(&place), S_OK);
        ExpectOnRay(system, degrees, step);
        EXPECT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
        EXPECT_EQ(system->Update(3), S_OK);
        ExpectOnRay(system, degrees, step);
        if (type == DimSystemStacked) continue;
        // The offset is zero, so next alone gives the direction; from 265 degrees it leads to 385,
        // which is 25.
        const QORMathPoint2D next = At(degrees + 120, 15);
        EXPECT_EQ(QORIDrwDimSystemMdl_var(system)->OffsetSystem({0, 0}, DimMovesLine, DimSectorKept, &next), S_OK);
        ExpectOnRay(system, degrees + 120, step);
      }
    }
  }
}

}  // namespace

// Geometry rebuilt from the numbers of a dimension.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "interfaces/connector.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeomFromDim.h"
#include "tests/geometry_2d/item.h"
#include "tests/geometry_2d/places.h"
#include "tests/scene.h"

namespace {

using Numbers = std::vector<double>;  // of a line its two ends, of a circle centre, radius and angles

QORDimDefinition Half() {
  QORDimDefinition definition;
  definition.HalfDimension = 1;
  return definition;
}

// The first two arguments are how many elements the chamfer was made from and how its value is
// written. Both decide which pieces come out and what value and value2 mean.
QORDimDefinition Chamfer(int parents, int format, int representation = ChfRepByLengths) {
  QORDimDefinition definition;
  definition.ChamferParentCount = parents;
  definition.ChamferRepType = representation;
  definition.ChamferValFormat = format;
  return definition;
}

// One row of the tables below: what a dimension stores and the pieces expected from it. The
// members are in the order the rows need, so p3 and value2, which are rarely given, come last.
struct Dimension {
  const char* what;
  QORDrwDimType type;
  double value;
  // p1 and p2 belong to the dimension itself: the ends of its line, or for a radius the centre and
  // a point on the circle. p4 and p5 are the places it was attached to.
  QORMathPoint2D p1, p2, p4, p5;
  std::vector<Numbers> pieces = {};
  // One code for each of the two attachments. With 1 and 1 a diameter gives the arc between both
  // points, with 2 and 1 a short arc at the second, with 3 and 3 no piece at all. For a line, 2
  // makes it unlimited.
  int code1 = -1, code2 = -1;
  QORDimDefinition definition = {};
  double value2 = 0;
  QORMathPoint2D p3 = {};

  // Giving a view also sets the flag that asks for connectors in that view; without one the list
  // holds loose geometry. The caller owns the list.
  HRESULT Rebuild(QORIUnknownList** list, QORIView* view = nullptr) const {
    return QORDftFurtiveGeomFromDim::GetEquivalentGeometry(type, &definition, view, &value, &value2, &p1.x, &p2.x,
                                                           &p3.x, &p4.x, &p5.x, view != nullptr, list, code1, code2);
  }
};

template <class T>
std::vector<QORVar<T>> Members(QORIUnknownList* list) {
  std::vector<QORVar<T>> members;
  int count = 0;
  // The list may be null, which counts as empty.
  if (list) list->Count(&count);
  for (int i = 0; i < count; ++i) {
    QORBaseUnknown_var member;
    const auto out = member.ReceiveAny();
    list->Item(i, out.iid, out.object);
    members.emplace_back(member);
  }
  return members;
}

// Lines give four numbers and circles five, so comparing the sizes already tells the two kinds
// apart.
Numbers Describe(const QORBaseUnknown_var& piece) {
  if (const auto* line = QORCast<QORDftFurtiveLine>(piece->GetImpl())) {
    Numbers numbers(4);
    line->GetLinePoints(&numbers[0], &numbers[2]);
    return numbers;
  }
  // What is not a line is taken for a circle, so pieces of another kind must not be passed in.
  Numbers numbers(5);
  QORCast<QORDftFurtiveCircle>(piece->GetImpl())->GetCirclePoints(&numbers[0], numbers[2], numbers[3], numbers[4]);
  return numbers;
}

void ExpectNear(const Numbers& found, const Numbers& expected) {
  // Stops before the loop, which would otherwise read past the end of the shorter one. An ASSERT
  // leaves just this function, not the test that called it.
  ASSERT_EQ(found.size(), expected.size());
  for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], 1e-9) << "number " << i;
}

// slope is the angle of the chamfer from (0, 0) to (10, 5), and steep that of the point (4, 3) on
// a circle of radius 5, about 36.9 degrees.
const double right = QORPIBY2, slope = std::atan(0.5), steep = std::atan2(3, 4);

}  // namespace

// Lines start at p4 and p5, square to the line from p1 to p2, and run 0.1 away from it. A p4 right
// on that line has no such side, so (10, 5) goes up to 5.1 and the other follows. An angle's
// corner comes from p1, p2 and the value; p5 = (1, 1) is projected on its leg, giving (0, 1).
TEST(FromDimension, LinesAndCirclesAreThoseItMeasures) {
  // clang-format off
  const Dimension cases[] = {
      {"distance", DrwDimDistance, 10, {0, 5}, {10, 5}, {0, 0}, {10, 2}, {{0, 0, 0, -0.1}, {10, 2, 10, 1.9}}},
      {"from its second end", DrwDimDistanceMin, 10, {0, 5}, {10, 5}, {10, 0}, {0, 2}, {{10, 0, 10, -0.1}, {0, 2, 0, 1.9}}},
      {"right on an end", DrwDimDistance, 10, {0, 5}, {10, 5}, {10, 5}, {0, 2}, {{10, 5, 10, 5.1}, {0, 2, 0, 2.1}}},
      {"half of a distance", DrwDimDistance, 20, {0, 5}, {10, 5}, {0, 0}, {10, 2}, {{10, 0, 10, -0.1}, {0, 0, 0, -0.1}}, -1, -1, Half()},
      {"cylinder", DrwDimDiameterCylinder, 10, {0, 5}, {10, 5}, {0, 0}, {10, 2}, {{0, 0, 0, -0.1}, {10, 2, 10, 1.9}}, 2, 2},
      {"length", DrwDimLength, 5, {0, 5}, {3, 9}, {1, 1}, {4, 5}, {{1, 1, 4, 5}}},

      {"angle", DrwDimAngle, right, {5, 0}, {0, 5}, {3, 0}, {1, 1}, {{0, 0, 3, 0}, {0, 0, 0, 1}}},
      {"the angle outside", DrwDimAngle, 3 * right, {5, 0}, {0, 5}, {3, 0}, {0, 2}, {{0, 0, 0, 2}, {0, 0, 3, 0}}},
      {"half of an angle", DrwDimAngle, right, {5, 0}, {0, 5}, {3, 0}, {0, 2}, {{0, 0, 0, 2}, {0, 0, 3, 0}}, -1, -1, Half()},

      {"radius", DrwDimRadius, 5, {1, 2}, {6, 2}, {0, 0}, {6, 2}, {{1, 2, 5, 0, 0}}},
      {"of an arc", DrwDimRadius, 5, {0, 0}, {5, 0}, {0, 0}, {4, 3}, {{0, 0, 5, steep - 2e-4, steep + 2e-4}}},
      {"of an arc on the axis", DrwDimRadius, 5, {0, 0}, {4, 3}, {4, 3}, {0, 5}, {{0, 0, 5, right - 2e-4, right + 2e-4}}},
      {"with one point only", DrwDimRadius, 5, {0, 0}, {5, 0}, {4, 3}, {0, 0}, {{0, 0, 5, steep - 2e-4, steep + 2e-4}}},
      {"seen from behind", DrwDimRadius, 5, {0, 0}, {5, 0}, {0, 0}, {-4, 3}, {{0, 0, 5, 0, 0}}},
      {"along a tangent", DrwDimRadiusTangent, 5, {0, 0}, {5, 0}, {1, 2}, {0, 0}, {{1, 2, 5, 0, 0}}},
      {"of a cylinder", DrwDimRadiusCylinder, 3, {0, 9}, {3, 9}, {0, 8}, {0, 0}, {{-3, 8, -3, 7}, {3, 8, 3, 7}}},
      {"on an edge", DrwDimRadiusTorus, 5, {0, 0}, {5, 0}, {0, 0}, {0, 3}, {{0, 3, 10, 3}}},
      {"fillet", DrwDimFillet, 5, {0, 0}, {4, 3}, {1, 1}, {0, 0}, {{0, 0, 5, steep - 2e-4, steep + 2e-4}}},

      {"diameter", DrwDimDiameter, 10, {-5, 0}, {5, 0}, {4, 3}, {4, -3}, {{0, 0, 5, 0, 0}}},
      {"between two points", DrwDimDiameter, 10, {-5, 0}, {5, 0}, {4, 3}, {4, -3}, {{0, 0, 5, QOR2PI - steep, QOR2PI + steep}}, 1, 1},
      {"the same points", DrwDimDiameter, 10, {-5, 0}, {5, 0}, {4, -3}, {4, 3}, {{0, 0, 5, QOR2PI - steep, QOR2PI + steep}}, 1, 1},
      {"at its second point", DrwDimDiameter, 10, {-5, 0}, {5, 0}, {4, -3}, {4, 3}, {{0, 0, 5, steep - 2e-4, steep + 2e-4}}, 2, 1},
      {"on other elements", DrwDimDiameter, 10, {-5, 0}, {5, 0}, {4, 3}, {4, -3}, {}, 3, 3},
      {"along a tangent", DrwDimDiameterTangent, 10, {-5, 0}, {5, 0}, {-5, 3}, {0, 0}, {{0, 3, 5, 0, 0}}},
      {"on an edge", DrwDimDiameterEdge, 10, {-5, 0}, {5, 0}, {0, 0}, {5, 1}, {{5, 1, -5, 1}}},

      {"chamfer by two lengths", DrwDimChamfer, 10, {0, -9}, {10, -9}, {0, 0}, {10, 5},
       {{0, 0, 10, 5}, {0, 0, -1, 0}}, -1, -1, Chamfer(2, ChfLengthLength), 5},
      {"by length and angle", DrwDimChamfer, 10, {0, -9}, {10, -9}, {0, 0}, {10, -5},
       {{0, 0, 10, -5}, {0, 0, -1, 0}}, -1, -1, Chamfer(2, ChfLengthAngle), slope},
      {"between two edges", DrwDimChamfer, 10, {0, -9}, {10, -9}, {0, 0}, {10, 5},
       {{0, 0, 10, 5}, {0, 0, -1, 0}, {10, 5, 10, 6}}, -1, -1, Chamfer(3, ChfLengthLength), 5},
      {"the same by angle and length", DrwDimChamfer, slope, {0, -9}, {10, -9}, {0, 0}, {10, 5},
       {{0, 0, 10, 5}, {0, 0, -1, 0}, {10, 5, 10, 6}}, -1, -1, Chamfer(3, ChfAngleLength), 10},
  };
  // clang-format on
  for (const Dimension& dimension : cases) {
    // Circles with both angles 0 are complete. Otherwise a short arc of 2e-4 to each side
    // surrounds the attached point. Between (4, 3) and (4, -3) the arc passes (5, 0), whichever
    // point comes first; it runs from 2 pi - steep to 2 pi + steep, so its end stays above its
    // start.
    SCOPED_TRACE(dimension.what);
    QORVar<QORIUnknownList> list;
    ASSERT_EQ(dimension.Rebuild(list.Receive()), S_OK);
    const auto pieces = Members<QORDftFurtiveGeometry>(list);
    // Success with no pieces is a valid outcome, as for the diameter on other elements. Checking
    // the count first also keeps the loop within expected pieces.
    ASSERT_EQ(pieces.size(), dimension.pieces.size());
    // The order of the pieces counts, too. A chamfer gives its slanted line first, then the edge
    // at p4, and with three parents the edge at p5.
    for (std::size_t i = 0; i < pieces.size(); ++i) ExpectNear(Describe(pieces[i]), dimension.pieces[i]);
  }
}

// Ends 0.0005 apart count as one place, which leaves no direction to draw lines square to. A
// chamfer needs two usable numbers: one length alone, or an angle of 90 degrees, does not fix its
// slanted line.
TEST(FromDimension, NothingIsMadeOfWhatMeasuresNothing) {
  // clang-format off
  const Dimension cases[] = {
      {"ends at one place", DrwDimDistance, 10, {0, 5}, {0, 5.0005}, {0, 0}, {10, 2}},
      {"radius 0", DrwDimRadius, 0, {0, 0}, {5, 0}, {0, 0}, {4, 3}},
      {"diameter 0", DrwDimDiameter, 0, {0, 0}, {5, 0}, {4, 3}, {4, -3}, {}, 1, 1},
      {"a kind without geometry", DrwDimLengthCurvilinear, 10, {0, 5}, {10, 5}, {0, 0}, {10, 2}},
      {"chamfer by one length", DrwDimChamfer, 10, {0, 0}, {9, 0}, {0, 0}, {1, 1}, {}, -1, -1, Chamfer(3, ChfLength), 5},
      {"by a radius", DrwDimChamfer, 10, {0, 0}, {9, 0}, {0, 0}, {1, 1}, {}, -1, -1, Chamfer(2, ChfLengthLength, ChfRepTwo), 5},
      {"square to its edge", DrwDimChamfer, 10, {0, 0}, {9, 0}, {0, 0}, {1, 1}, {}, -1, -1, Chamfer(2, ChfLengthAngle), right},
  };
  // clang-format on
  for (const Dimension& dimension : cases) {
    QORVar<QORIUnknownList> list;
    EXPECT_EQ(dimension.Rebuild(list.Receive()), E_FAIL) << dimension.what;
    // A failure must leave the list null, so callers have nothing to release.
    EXPECT_FALSE(list) << dimension.what;
  }
  EXPECT_EQ(cases[0].Rebuild(nullptr), E_FAIL);
}

TEST(FromDimension, WholeLinesReachInfinityWhateverTheirSlope) {
  // The direction (6, 8) has no zero component, unlike in the cases above. The codes 2 and -1 ask
  // for an unlimited first line and an ordinary second one.
  const Dimension slanted = {"", DrwDimDistance, 10, {0, 0}, {6, 8}, {8, -6}, {14, 2}, {}, 2, -1};
  QORVar<QORIUnknownList> list;
  ASSERT_EQ(slanted.Rebuild(list.Receive()), S_OK);
  // The loose lines answer to the same interface as drawn ones, which is why QORAnnLine2D can read
  // them.
  const auto lines = Members<IDMLine2D>(list);
  ASSERT_EQ(lines.size(), 2u);
  for (int i = 0; i < 2; ++i) {
    QORAnnLineCharacteristics endsAtInfinity;
    QORAnnLine2D(lines[i], QORAnnConfiguration::AnnGvqConfig).GetCharacteristics(endsAtInfinity);
    // 2 means that both ends are at infinity, 0 that neither is.
    EXPECT_EQ(endsAtInfinity, i == 0 ? 2 : 0);
  }
}

// In a connector the first number gives the kind: 2 for a line, followed by its two ends, 3 for a
// circle, followed by centre and radius. Angles are added only for an arc, so the complete circle
// has four numbers and the arc six.
TEST(FromDimension, ConnectorsKeepTheGeometryAsNumbers) {
  const Scene scene;
  const struct {
    Dimension dimension;
    std::vector<Numbers> stored;
  } cases[] = {{{"", DrwDimAngle, right, {5, 0}, {0, 5}, {3, 0}, {0, 2}}, {{2, 0, 0, 3, 0}, {2, 0, 0, 0, 2}}},
               {{"", DrwDimRadius, 5, {1, 2}, {6, 2}, {0, 0}, {6, 2}}, {{3, 1, 2, 5}}},
               {{"", DrwDimDiameter, 10, {-5, 0}, {5, 0}, {-3, 4}, {3, 4}, {}, 1, 1},
                {{3, 0, 0, 5, right - steep, right + steep}}}};
  for (const auto& each : cases) {
    QORVar<QORIUnknownList> list;
    // With the view the same numbers become features in the drawing instead of loose geometry.
    ASSERT_EQ(each.dimension.Rebuild(list.Receive(), scene.view), S_OK);
    const auto connectors = Members<QORISpecObject>(list);
    ASSERT_EQ(connectors.size(), each.stored.size());
    for (std::size_t i = 0; i < connectors.size(); ++i) {
      EXPECT_EQ(connectors[i]->GetType(), "DrwConnector");
      EXPECT_TRUE(connectors[i]->GetFather() == scene.view);
      EXPECT_TRUE(connectors[i]->GetAttribute("CntrView")->GetSpecObject() == scene.view);
      const QORISpecAttribute_var geometry = connectors[i]->GetAttribute("YqToXqDimGeom");
      Numbers stored;
      // Attribute lists count from 1, up to and including their size.
      for (int k = 1; k <= geometry->GetListSize(); ++k) stored.push_back(geometry->GetDouble(k));
      ExpectNear(stored, each.stored[i]);
    }
  }
}

// Whether a connector can be made here is left open. What is checked is that both sides agree:
// either it is returned and is in the document, or null is returned and no half-made feature stays
// behind.
TEST(FromDimension, AConnectorIsHandedOutOrGone) {
  const Scene scene;
  const QORIDrawItem_var item = MakeItem(scene.view, QORLooseCurves::Line({0, 0}, {5, 0}));
  const QORIDrwConnector_var connector = QORDftFurtiveGeomFromDim::CreateConnectorOnFurtiveGeom(item);
  QORListValQORBaseUnknown_var features;
  // The scene is new, so a connector found here can only come from the call above.
  scene.GetContainer()->ListMembers("QORISpecObject", features);
  const auto isConnector = [](const QORBaseUnknown_var& feature) { return feature->IsAKindOf("DrwConnector"); };
  EXPECT_EQ(std::count_if(features.begin(), features.end(), isConnector), connector ? 1 : 0);
  // Without an item there is nothing to connect to, and the answer is null.
  EXPECT_FALSE(QORDftFurtiveGeomFromDim::CreateConnectorOnFurtiveGeom(nullptr));
}

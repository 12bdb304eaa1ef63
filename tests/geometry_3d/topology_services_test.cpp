/*
 * Checks how annotation curves are merged, how geometry is moved, and how a plain curve is
 * recognised in an edge. The merge tests turn parameter ranges into pieces, pass them on together,
 * and compare the ends of the result with the range that the pieces should cover. An empty result
 * means that the pieces don't make up one curve. The other tests work on curves of the part and
 * also watch its object count or the error log.
 */
#include <cmath>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCanonicityTool.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"
#include "tests/geometry_3d/part.h"

namespace {

const QORAnnConfiguration now;

using Range = std::pair<double, double>;

class TopologyServicesTest : public PartTest {
 protected:
  // Merges what the maker gives for each range.
  template <class Make>
  std::unique_ptr<QORAnn3DGeoObject> Merge(const std::vector<Range>& ranges, Make make,
                                           const QORAnnConfiguration& configuration = now) {
    // Owns the pieces, while the list below holds bare pointers to them. They are freed on return,
    // so the result has to be an object of its own, even when there was just one piece.
    std::vector<std::unique_ptr<QORAnn3DGeoObject>> pieces;
    QORListPtrQORAnn3DGeoObject list;
    for (const auto& [start, end] : ranges) {
      pieces.emplace_back(make(start, end));
      list.Append(pieces.back().get());
    }
    return std::unique_ptr<QORAnn3DGeoObject>(QORAnnTopoServices::MergeGeoObjects(list, configuration));
  }
};

}  // namespace

TEST_F(TopologyServicesTest, LinesEndToEndAreOneLine) {
  struct Case {
    std::vector<Range> pieces;
    double length;  // from 0; 0: there is none
  };
  const QORMathPoint origin(1, 2, 3);
  const QORMathDirection along(1, 2, -1);
  const auto line = [&](double start, double end) {
    return new QORAnnLine(origin + start * along, origin + end * along, now);
  };
  // In turn: out of order, with a gap from 1 to 2, overlapping, one inside the other, one drawn
  // backwards, and a single piece. The backward piece runs from 3 to 2, yet the whole still goes
  // from 0 to 3.
  for (const Case& each : {Case{{{0, 1}, {2, 3}, {1, 2}}, 3}, Case{{{0, 1}, {2, 3}}, 0}, Case{{{0, 2}, {1, 3}}, 3},
                           Case{{{0, 3}, {1, 2}}, 3}, Case{{{0, 2}, {3, 2}}, 3}, Case{{{0, 3}}, 3}}) {
    const auto merged = Merge(each.pieces, line);
    ASSERT_EQ(merged != nullptr, each.length > 0);
    if (!merged) continue;
    ExpectNear(merged->GetStartPoint(), origin);
    ExpectNear(merged->GetEndPoint(), origin + each.length * along);
  }
  // The ranges used below give (0, 0, 0) to (1, 0, 0) and (1, 0, 0) to (2, 1, 0): the pieces share
  // an end but not a direction.
  const auto bent = [](double start, double end) { return new QORAnnLine({start, 0, 0}, {end, start, 0}, now); };
  EXPECT_FALSE(Merge({{0, 1}, {1, 2}}, bent));
  EXPECT_FALSE(Merge({}, line));
}

TEST_F(TopologyServicesTest, ArcsEndToEndAreOneArc) {
  const QORMathPlane plane({1, 2, 3}, {1, 1, 0}, {0, 0, 1});
  const auto circle = [&](double start, double end) {
    return new QORAnnCircle(part->CreateCircle(5, plane, start, end), now);
  };
  const auto ellipse = [&](double start, double end) {
    return new QORAnnEllipse(part->CreateEllipse(5, 2, plane, start, end), now);
  };
  constexpr double quarter = QORPIBY2;
  struct Case {
    const char* what;
    std::vector<Range> pieces;
    // An empty pair of braces gives 0 and 0, which are equal.
    Range whole;  // equal ends: there is none
  };
  // Across the start of the turn, the second piece ends at 2 pi, which is where the first one
  // begins. The whole therefore starts at 3 quarters and ends at 5, beyond a full turn. The whole
  // turn is given out of order and must still start at 0.
  const Case cases[] = {
      {"neighbours", {{0, quarter}, {quarter, 2 * quarter}}, {0, 2 * quarter}},
      {"in the other order", {{quarter, 2 * quarter}, {0, quarter}}, {0, 2 * quarter}},
      {"across the start of the turn", {{0, quarter}, {3 * quarter, 4 * quarter}}, {3 * quarter, 5 * quarter}},
      {"gap", {{0, quarter}, {2, 3}}, {}},
      {"overlap", {{0, 2}, {1, 3}}, {0, 3}},
      {"one inside the other", {{0, 3}, {1, 2}}, {0, 3}},
      {"the same twice", {{1, 2}, {1, 2}}, {1, 2}},
      {"a whole turn", {{0, 2}, {4, 6}, {2, 4}, {6, QOR2PI}}, {0, QOR2PI}},
      {"alone", {{1, 2}}, {1, 2}}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    const auto& [start, end] = each.whole;
    const auto arc = Merge(each.pieces, circle), ellipticArc = Merge(each.pieces, ellipse);
    ASSERT_EQ(arc != nullptr, start != end);
    ASSERT_EQ(ellipticArc != nullptr, start != end);
    if (!arc) continue;
    double length;
    arc->GetLength(length);
    // For the arc across the start this is 5 * (5 - 3) * pi / 2, or 5 pi. Taking the ends without
    // the turn between them would give another length.
    EXPECT_NEAR(length, 5 * (end - start), 1e-9);
    ExpectNear(arc->GetStartPoint(), plane.EvalPoint(5 * std::cos(start), 5 * std::sin(start)));
    ExpectNear(ellipticArc->GetStartPoint(), plane.EvalPoint(5 * std::cos(start), 2 * std::sin(start)));
    ExpectNear(ellipticArc->GetEndPoint(), plane.EvalPoint(5 * std::cos(end), 2 * std::sin(end)));
  }

  // How wide a gap may be depends on the version of the annotation.
  const std::vector<Range> almost = {{0, 1}, {1 + 5e-6, 2}}, apart = {{0, 1}, {1 + 1e-4, 2}};
  EXPECT_TRUE(Merge(almost, ellipse));
  EXPECT_FALSE(Merge(almost, ellipse, QORAnnConfiguration(62159)));
  EXPECT_FALSE(Merge(apart, ellipse));
}

TEST_F(TopologyServicesTest, OnlyPiecesOfOneCurveMerge) {
  // "back" lies in the same plane with its normal reversed, (0, 1, 0) x (1, 0, 0) = (0, 0, -1).
  // "upright" stands across the plane, and "aside" has its centre moved by 1.
  const QORMathPlane plane, back({}, {0, 1, 0}, {1, 0, 0}), upright({}, {1, 0, 0}, {0, 0, 1}),
      aside({1, 0, 0}, {1, 0, 0}, {0, 1, 0});
  const auto circle = [&](double radius, const QORMathPlane& on) {
    return std::make_unique<QORAnnCircle>(part->CreateCircle(radius, on, 0, 3), now);
  };
  const auto ellipse = [&](double major, double minor, const QORMathPlane& on) {
    return std::make_unique<QORAnnEllipse>(part->CreateEllipse(major, minor, on, 0, 3), now);
  };
  const auto first = circle(5, plane);
  const auto firstEllipse = ellipse(5, 2, plane);
  // The circles differ from the first in one respect each: radius, normal, plane and centre. The
  // line is of another kind altogether.
  const std::unique_ptr<QORAnn3DGeoObject> others[] = {
      circle(6, plane), circle(5, back), circle(5, upright), circle(5, aside),
      std::make_unique<QORAnnLine>(QORMathPoint(), QORMathPoint(1, 0, 0), now)};
  for (const auto& other : others) EXPECT_FALSE(QORAnnTopoServices::MergeGeoObjects({first.get(), other.get()}, now));
  // "turned" has its major axis at 45 degrees, which makes another ellipse. "half" is turned by
  // 180 degrees, which gives the same ellipse with its angles counted from the other end.
  const QORMathPlane turned({}, {1, 1, 0}, {-1, 1, 0}), half({}, {-1, 0, 0}, {0, -1, 0});
  for (const auto& other : {ellipse(5, 3, plane), ellipse(6, 2, plane), ellipse(5, 2, turned), ellipse(5, 2, back),
                            ellipse(5, 2, upright), ellipse(5, 2, aside)})
    EXPECT_FALSE(QORAnnTopoServices::MergeGeoObjects({firstEllipse.get(), other.get()}, now));
  EXPECT_FALSE(QORAnnTopoServices::MergeGeoObjects({first.get(), nullptr}, now));

  // The same ellipse may name either end of its major axis.
  const QORAnnEllipse next(part->CreateEllipse(5, 2, half, 3 - QORPI, 1), now);
  QORAnnEllipse copy(next);
  const std::unique_ptr<QORAnn3DGeoObject> merged(
      QORAnnTopoServices::MergeGeoObjects({firstEllipse.get(), &copy}, now));
  ASSERT_TRUE(merged);
  ExpectNear(merged->GetStartPoint(), {5, 0, 0});
  ExpectNear(merged->GetEndPoint(), {-5 * std::cos(1), -2 * std::sin(1), 0});
}

TEST_F(TopologyServicesTest, MovedCopiesLeaveTheirSourceAlone) {
  const QORCurve_var line = part->CreateLine({0, 0, 0}, QORMathPoint(5, 0, 0));
  // Counted once the line exists, so that an equal count later shows that the moved copy was not
  // added to the part.
  const int objects = QORModelerProbe::GetObjectCount(part);
  QORGeometry_var moved;
  const QORMathTransformation up({}, {0, 0, 7});
  EXPECT_EQ(QORAnnTopoServices::GetTransformedGeometry(line, up, moved), S_OK);
  ExpectNear(QORLine_var(moved)->GetOrigin(), {0, 0, 7});
  ExpectNear(QORLine_var(line)->GetOrigin(), {0, 0, 0});
  EXPECT_EQ(QORModelerProbe::GetObjectCount(part), objects);
  EXPECT_EQ(QORAnnTopoServices::GetTransformedGeometry(nullptr, up, moved), E_FAIL);
}

TEST_F(TopologyServicesTest, FindTheCanonicalCurveOfAnEdge) {
  // The samples are an arc of 2 radians with radius 8, a line from the origin to (20, 40, 0), and
  // a sine wave that is neither.
  std::vector<QORMathPoint> onCircle, onLine, wave;
  for (int i = 0; i <= 200; ++i) {
    onCircle.push_back({8 * std::cos(i * 0.01), 8 * std::sin(i * 0.01), 1});
    onLine.push_back({0.1 * i, 0.2 * i, 0});
    wave.push_back({0.1 * i, std::sin(0.1 * i), 0});
  }
  const auto find = [this](const QORCurve_var& curve, int mode) {
    return QORAnnCanonicityTool::GetCanonicCurveFromEdge(QORBodyBuilder::MakeEdge(part, curve), mode, part);
  };
  const QORCircle_var circle = find(part->CreateSpline(onCircle), 0);
  ASSERT_TRUE(circle);
  EXPECT_NEAR(circle->GetRadius(), 8, 1e-6);
  // The samples cover 2 of about 6.28 radians, but the result is the full circle.
  EXPECT_TRUE(circle->IsClosed());
  const QORLine_var line = find(part->CreateSpline(onLine), 0);
  ASSERT_TRUE(line);
  ExpectNear(line->EvalPoint(line->GetLimits().GetHigh()), onLine.back(), 1e-6);
  EXPECT_FALSE(find(part->CreateSpline(wave), 0));
  // Mode 1 doesn't look for a circle behind a spline. Below, the same mode returns the curve of an
  // edge that is a circle already, and it is the same object and not a copy.
  EXPECT_FALSE(find(part->CreateSpline(onCircle), 1));

  const QOREdge_var own = QORBodyBuilder::MakeEdge(part, part->CreateCircle(3, QORMathPlane(), 1, 2));
  EXPECT_EQ(QORAnnCanonicityTool::GetCanonicCurveFromEdge(own, 1, part), QORGeometry_var(own->GetCurve()));
  // Still zero after the curves that were not recognised: finding none is no error. The call
  // without a factory then accounts for the single report.
  EXPECT_EQ(GetReportCount(), 0);
  EXPECT_FALSE(QORAnnCanonicityTool::GetCanonicCurveFromEdge(own, 0, nullptr));
  EXPECT_EQ(GetReportCount(), 1);
}

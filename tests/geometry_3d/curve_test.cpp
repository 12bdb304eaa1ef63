// The wrappers of 3D curves, circles and ellipses: what they are, how a view shows them, and how they are cut back.
#include <cmath>

#include "interfaces/lifecycle.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORPXMOrientAttr.h"
#include "tests/geometry_3d/part.h"
#include "tests/scene.h"

namespace {

// Version 51000 lies below the 62140 from which some arcs seen edge-on run the other way, so "old"
// brings out the earlier behaviour and "now" the present one.
const QORAnnConfiguration now, old(51000);

// Most tests run each curve through two wrappers, its own kind and the plain QORAnnCurve, and hold
// both to the same expectations. The helpers check the result code themselves, so a test that
// calls them only has to look at the value.
class CurveTest : public PartTest {
 protected:
  // The wrapper that suits the curve, or the general one.
  static std::unique_ptr<QORAnnCurve> Wrap(const QORCurve_var& curve, bool general = false,
                                           const QORAnnConfiguration& configuration = now) {
    // A handle initialised from a curve of another kind stays empty, so these two conversions
    // serve as the type test. A line or a spline leaves both empty and ends up in the general
    // wrapper.
    const QORCircle_var circle = curve;
    const QOREllipse_var ellipse = curve;
    if (circle && !general) return std::make_unique<QORAnnCircle>(circle, configuration);
    if (ellipse && !general) return std::make_unique<QORAnnEllipse>(ellipse, configuration);
    return std::make_unique<QORAnnCurve>(curve, configuration);
  }
  static std::unique_ptr<QORAnn2DGeoObject> Project(const QORAnnCurve& curve, const QORMathPlane& view) {
    // The projection comes back as a raw pointer that the caller owns, and the unique_ptr takes it
    // over at once. Starting from null keeps the hand-over valid if the call fails without setting
    // it.
    QORAnn2DGeoObject* seen = nullptr;
    EXPECT_EQ(curve.ProjectOnPlane(view, seen), S_OK);
    return std::unique_ptr<QORAnn2DGeoObject>(seen);
  }
  static double LengthOf(const QORAnnCurve& curve) {
    // No curve has a length of -1, so a call that leaves the value alone cannot pass for a curve
    // of length 0.
    double length = -1;
    EXPECT_EQ(curve.GetLength(length), S_OK);
    return length;
  }

  // The origin is off zero and the normal, along (2, -1, 0), follows no axis of space, so mixing
  // up plane and space coordinates changes the results.
  const QORMathPlane base{{1, 2, 3}, {1, 2, 0}, {0, 0, 1}};
};

// Gives the coordinates of a space point along the axes of the view. The tests use it as the
// reference for what a 2D wrapper should show.
QORMathPoint2D See(const QORMathPoint& point, const QORMathPlane& view) {
  QORMathPoint2D seen;
  view.Project(point, seen.x, seen.y);
  return seen;
}

}  // namespace

// Runs six curves through two wrappers and five views. The kind of the projection is checked
// first, then its extent, by comparing it with points of the original curve that are projected one
// by one.
TEST_F(CurveTest, AViewShowsExactlyWhatIsThere) {
  QORMathDirection u, v;
  base.GetDirections(u, v);
  const QORMathDirection n = base.GetNormal();
  // The normal of the face-on view is n and that of the view from the back is -n, so the second
  // sees every arc run the other way round. The edge-on view holds n itself, which flattens the
  // curve to a line, and its other axis is turned away from u so that it does not follow an axis
  // of the ellipse.
  const struct View {
    const char* what;
    QORMathPlane plane;
  } views[] = {{"face-on", {{9, 0, 0}, u + v, v - u}},
               {"from the back", {{9, 0, 0}, v, u}},
               {"oblique", {{9, 0, 0}, u + 0.3 * v, v + 2 * n}},
               {"oblique from the back", {{9, 0, 0}, v + 2 * n, u + 0.3 * v}},
               {"edge-on", {{9, 0, 0}, u + 0.3 * v, n}}};
  const struct Curve {
    const char* what;
    QORCurve_var curve;
    const char* seen[3];  // face-on, oblique, edge-on
  } curves[] = {{"circle", part->CreateCircle(10, base), {"Circle2D", "Ellipse2D", "Line2D"}},
                {"small arc", part->CreateCircle(10, base, 0.5, 1.2), {"Circle2D", "Ellipse2D", "ExtLine2D"}},
                {"large arc", part->CreateCircle(10, base, 1, 6), {"Circle2D", "Ellipse2D", "ExtLine2D"}},
                {"ellipse", part->CreateEllipse(10, 4, base), {"Ellipse2D", "Ellipse2D", "Line2D"}},
                {"elliptic arc", part->CreateEllipse(10, 4, base, 0.5, 1.2), {"Ellipse2D", "Ellipse2D", "Line2D"}},
                {"large elliptic arc", part->CreateEllipse(10, 4, base, 1, 6), {"Ellipse2D", "Ellipse2D", "Line2D"}}};
  for (const Curve& each : curves)
    for (const bool isGeneral : {false, true})
      for (const View& view : views) {
        SCOPED_TRACE(std::string(each.what) + (isGeneral ? " as a curve, " : ", ") + view.what);
        const auto wrapper = Wrap(each.curve, isGeneral);
        const auto seen = Project(*wrapper, view.plane);
        // Picks the column of the table: 2 for edge-on, 1 for both oblique views, 0 for face-on
        // and from the back. Comparing the pointers is enough for the last view because "view"
        // refers to an element of this very array.
        const int kind = view.what == views[4].what ? 2 : std::string(view.what).starts_with("oblique") ? 1 : 0;
        // Only the circle wrapper gives an ExtLine2D for an arc seen edge-on. The general wrapper
        // gives a plain Line2D for the same arc.
        const std::string expected = isGeneral && kind == 2 ? "Line2D" : each.seen[kind];
        EXPECT_EQ(std::string(seen->IsA()), "QORAnn" + expected);

        // All of the curve is there, and no more: the lengths agree.
        QORMathPoint2D last;
        double length = 0;
        // The chords add up to slightly less than the true length, and the step count keeps that
        // error below the 1e-4 allowed further down. For the whole circle of radius 10 a step is
        // 0.00314 rad, which loses about 62.8 * 0.00314² / 24 = 2.6e-5.
        constexpr int steps = 2000;
        const QORCrvLimits limits = each.curve->GetLimits();
        for (int i = 0; i <= steps; ++i) {
          const QORMathPoint2D point =
              See(each.curve->EvalPoint(limits.GetLow() + (limits.GetHigh() - limits.GetLow()) * (1.0 * i / steps)),
                  view.plane);
          // Every hundredth sample, 21 in all, must lie on the projection. The other samples only
          // add to the length.
          if (i % 100 == 0) {
            EXPECT_LT(seen->DistanceWithPoint(point), 1e-7);
          }
          if (i > 0) length += point.DistanceTo(last);
          last = point;
        }
        double seenLength;
        EXPECT_EQ(seen->GetLength(seenLength), S_OK);
        if (kind < 2) {
          EXPECT_NEAR(seenLength, length, 1e-4);
          EXPECT_EQ(seen->IsClosed(), wrapper->IsClosed());
        } else {
          // Seen edge-on, the curve can run over the same stretch more than once, so the path may
          // be longer than the line. The whole circle of radius 10 covers its 20 wide line twice
          // and gives a path of 40.
          EXPECT_LE(seenLength, length + 1e-9);
        }
      }
}

// A tilted view shortens the curve across the tilt axis only, so the seen ellipse gets its radii
// from the original ones and the cosine. When the shortening makes the major radius the smaller
// one, the two axes have to change places.
TEST_F(CurveTest, SlantedConicsGetTheirNewAxes) {
  // How far the view is turned about the x axis, and what it shows of an ellipse in the XY plane.
  struct Case {
    double major, minor, axisAngle, cosine, seenMajor, seenMinor;
  };
  const QORMathPlane flat;
  // The view leaves x as it is and multiplies y by the cosine. In the third case the major axis
  // lies along y, so 2 becomes 2 * 0.25 = 0.5 and the untouched 1 along x is now the major radius.
  // In the last case 2 * 0.5 = 1 makes both radii equal, and the result must still be an ellipse.
  for (const Case& each : {Case{10, 10, 0, 0.5, 10, 5}, Case{2, 1, 0, 0.5, 2, 0.5}, Case{2, 1, QORPIBY2, 0.25, 1, 0.5},
                           Case{2, 1, QORPIBY2, 0.5, 1, 1}}) {
    SCOPED_TRACE(each.cosine);
    const QORMathPlane axes({}, {std::cos(each.axisAngle), std::sin(each.axisAngle), 0},
                            {-std::sin(each.axisAngle), std::cos(each.axisAngle), 0});
    const QORMathPlane view({}, {1, 0, 0}, {0, each.cosine, std::sqrt(1 - each.cosine * each.cosine)});
    QORCurve_var curve = part->CreateEllipse(each.major, each.minor, axes);
    // Equal radii stand for a circle here, so that the circle wrapper goes through the same check
    // as the ellipse wrapper.
    if (each.major == each.minor) curve = part->CreateCircle(each.major, axes);
    const auto seen = Project(*Wrap(curve), view);
    const auto* ellipse = dynamic_cast<QORAnnEllipse2D*>(seen.get());
    ASSERT_TRUE(ellipse);
    EXPECT_NEAR(ellipse->GetMajorRadius(), each.seenMajor, 1e-12);
    EXPECT_NEAR(ellipse->GetMinorRadius(), each.seenMinor, 1e-12);
    // The major axis ends up along x in all four cases. Its sign is left open because an axis may
    // point either way.
    EXPECT_NEAR(std::abs(ellipse->GetMajorDirection().x), 1, 1e-12);
  }
}

// Seen edge-on, an arc covers the stretch between its extreme points, which need not be its ends.
// The line must reach the end of the diameter when the arc passes it, and it also keeps the whole
// diameter as its alternate points.
TEST_F(CurveTest, AnArcSeenEdgeOnRemembersItsDiameter) {
  const QORMathPlane view({}, {1, 0, 0}, {0, 0, 1}), flat;
  struct Case {
    double start, end, seenStart, seenEnd;
    bool wasTurned;  // annotations before version 62140 see it the other way round
  };
  // Arcs that hold no, one and both ends of the diameter.
  for (const Case& each : {Case{QORPI / 3, QORPIBY2, 5, 0, false}, Case{QORPIBY2, 1.25 * QORPI, 0, -10, false},
                           Case{-QORPI / 3, QORPIBY2, 10, 0, true}, Case{-QORPIBY2, QORPI / 3, 0, 10, false},
                           Case{-QORPIBY2, 1.25 * QORPI, -10, 10, false}}) {
    SCOPED_TRACE(each.start);
    const QORCurve_var arc = part->CreateCircle(10, flat, each.start, each.end);
    const auto seen = Project(*Wrap(arc), view), before = Project(*Wrap(arc, false, old), view);
    const auto* line = dynamic_cast<QORAnnExtLine2D*>(seen.get());
    ASSERT_TRUE(line);
    ExpectNear(line->GetStartPoint().AsPoint(), {each.seenStart, 0});
    ExpectNear(line->GetEndPoint().AsPoint(), {each.seenEnd, 0});
    // Only the third case was seen the other way round, and there the old configuration starts at
    // 0, where the present one ends.
    ExpectNear(before->GetStartPoint().AsPoint(), {each.wasTurned ? each.seenEnd : each.seenStart, 0});
    // The alternate points span the full diameter, 2 * 10, however short the arc is.
    EXPECT_NEAR(line->GetAlternateStartPoint().DistanceTo(line->GetAlternateEndPoint()), 20, 1e-9);
  }
}

// A spline carries no hint of its shape, so the projection has to recognise one. The wave is flat
// and becomes a line from the front, while the helix loses its rise from the top and leaves an arc
// of radius 8.
TEST_F(CurveTest, AFreeCurveIsSeenAsWhatItLooksLike) {
  const QORMathPlane front({}, {1, 0, 0}, {0, 0, 1}), top;
  std::vector<QORMathPoint> wave, helix;
  for (int i = 0; i <= 100; ++i) {
    wave.push_back({0.1 * i, std::sin(0.1 * i), 0});
    helix.push_back({8 * std::cos(0.03 * i), 8 * std::sin(0.03 * i), 0.1 * i});
  }
  const QORAnnCurve waveCurve(part->CreateSpline(wave), now), helixCurve(part->CreateSpline(helix), now);
  EXPECT_STREQ(Project(waveCurve, top)->IsA(), "QORAnnCurve2D");
  EXPECT_STREQ(Project(waveCurve, front)->IsA(), "QORAnnLine2D");
  EXPECT_STREQ(Project(helixCurve, top)->IsA(), "QORAnnCircle2D");
  EXPECT_STREQ(Project(helixCurve, front)->IsA(), "QORAnnCurve2D");

  // This line runs along the viewing direction, so all of it falls on the one point (3, 4).
  const QORCurve_var upright = part->CreateLine({3, 4, 5}, QORMathPoint(3, 4, 9));
  const auto point = Project(QORAnnCurve(upright, now), top);
  EXPECT_STREQ(point->IsA(), "QORAnnPoint2D");
  ExpectNear(point->GetStartPoint().AsPoint(), {3, 4});

  // A section edge that runs against the section's sense is seen in that sense.
  for (const short orientation : {-1, 1, 2}) {
    const QORPXMAttribute_var mark = QORPXMAttribute_var::Adopt(new QORPXMOrientAttr(orientation));
    upright->SetAttribute(mark);
    const auto line = Project(QORAnnCurve(upright, now), front);
    ExpectNear(line->GetStartPoint().AsPoint(), {3, orientation == -1 ? 9.0 : 5.0});
  }
}

// The mark has to be reachable by name as well as by its C++ class: the binder created from the
// class name must report the same domain as the attribute's own id.
TEST_F(CurveTest, TheModelerKnowsTheMarkOfReversedCells) {
  const QORPXMAttrId* id = QORPXMOrientAttr::GetId();
  QORIPXMDomainBinder_var binder;
  const auto out = binder.ReceiveAny();
  ASSERT_EQ(QORCreateByName("QORPXMDefOrientAttr", out.iid, out.object), S_OK);
  EXPECT_STREQ(binder->GetDomainName(), id->domain);
  const QORPXMAttribute_var made = QORPXMAttribute_var::Adopt(id->create());
  short orientation;
  EXPECT_EQ(QORCast<QORPXMOrientAttr>(made)->GetTopoOrientation(orientation), S_OK);
  // A newly created mark holds 2, a value that does not reverse a curve.
  EXPECT_EQ(orientation, 2);
}

// Compares both wrappers with the curve of the modeler itself: ends, length, plane and the curve
// given back. An empty wrapper must then refuse the same questions.
TEST_F(CurveTest, TellTheirEndsLengthAndPlane) {
  const QORMathDirection n = base.GetNormal();
  struct Case {
    const char* what;
    QORCurve_var curve;
    double length;  // 0: not known in closed form
    int isClosed;
  };
  // The last case ends at a smaller angle than it starts, so the arc runs on from 5 through the
  // full turn to 1. That is why the checks take their limits from the curve and not from this
  // table.
  const Case cases[] = {{"circle", part->CreateCircle(10, base), 10 * QOR2PI, 1},
                        {"half circle", part->CreateCircle(2, base, 4, 4 + QORPI), 2 * QORPI, 0},
                        {"ellipse", part->CreateEllipse(10, 4, base), 0, 1},
                        {"elliptic arc", part->CreateEllipse(10, 4, base, 5, 1), 0, 0}};
  for (const Case& each : cases)
    for (const bool isGeneral : {false, true}) {
      SCOPED_TRACE(std::string(each.what) + (isGeneral ? " as a curve" : ""));
      const auto curve = Wrap(each.curve, isGeneral);
      const QORCrvLimits limits = each.curve->GetLimits();
      ExpectNear(curve->GetStartPoint(), each.curve->EvalPoint(limits.GetLow()));
      ExpectNear(curve->GetEndPoint(), each.curve->EvalPoint(limits.GetHigh()));
      EXPECT_EQ(curve->IsClosed(), each.isClosed);
      // With the argument 1 the ends of a closed curve are held slightly apart, by more than 1e-9
      // but less than 3e-8, while without it they coincide.
      const double apart = curve->GetStartPoint(1).DistanceTo(curve->GetEndPoint(1));
      if (each.isClosed) {
        EXPECT_GT(apart, 1e-9);
        EXPECT_LT(apart, 3e-8);
      }
      EXPECT_NEAR(
          LengthOf(*curve),
          each.length ? each.length : QORDynCreateMassProperties1D(each.curve, limits.GetLow(), limits.GetHigh()),
          1e-9);

      QORMathPlane plane;
      EXPECT_EQ(curve->GetSupportPlane(plane), S_OK);
      // The plane may come back with its normal on either side, so only the size of the product
      // counts.
      EXPECT_NEAR(std::abs(plane.GetNormal() * n), 1, 1e-9);
      EXPECT_TRUE(curve->IsIncluded(base));
      // The first plane is shifted by 0.1 along the normal. The second keeps the origin but is
      // tilted by about 5 degrees, so it shows that the whole curve is tested and not just one
      // point.
      EXPECT_FALSE(curve->IsIncluded({base.GetOrigin() + 0.1 * n, {1, 2, 0}, {0, 0, 1}}));
      EXPECT_FALSE(curve->IsIncluded({base.GetOrigin(), {1, 2, 0}, {0.1, 0, 1}}));

      // The same curve comes out again.
      QORCurve_var again;
      EXPECT_EQ(curve->GetCurve(again, part), S_OK);
      EXPECT_STREQ(again->IsA(), each.curve->IsA());
      // The ends of a closed curve coincide and say nothing about its sense. The point at 0.3
      // does, because a reversed curve would have another point there.
      for (const double share : {0.0, 0.3, 1.0}) {
        const auto at = [share](const QORCurve_var& on) {
          const QORCrvLimits ends = on->GetLimits();
          return on->EvalPoint(ends.GetLow() + share * (ends.GetHigh() - ends.GetLow()));
        };
        ExpectNear(at(again), at(each.curve));
      }
      EXPECT_EQ(curve->GetCurve(again, nullptr), E_UNEXPECTED);
    }

  // A wrapper without a curve returns E_UNEXPECTED wherever there is a result code, answers no to
  // the yes-or-no questions and gives the origin as its start point.
  const QORAnnCurve empty(now);
  double length;
  QORAnn2DGeoObject* seen = nullptr;
  QORMathPlane plane;
  QORCurve_var curve;
  Cells list;
  EXPECT_EQ(empty.GetLength(length), E_UNEXPECTED);
  EXPECT_EQ(empty.ProjectOnPlane(base, seen), E_UNEXPECTED);
  EXPECT_EQ(empty.GetSupportPlane(plane), E_UNEXPECTED);
  EXPECT_EQ(empty.GetCurve(curve, part), E_UNEXPECTED);
  EXPECT_EQ(empty.GetGeometryList(list, part), E_UNEXPECTED);
  EXPECT_FALSE(empty.IsClosed());
  EXPECT_FALSE(empty.IsIncluded(base));
  ExpectNear(empty.GetStartPoint(), {});
}

// A cut must either succeed completely or change nothing. Both failures therefore come first, on
// the same wrapper that is cut for real afterwards.
TEST_F(CurveTest, AreCutBackOrStayAsTheyWere) {
  const QORCurve_var curves[] = {part->CreateCircle(10, base), part->CreateEllipse(10, 4, base),
                                 part->CreateCircle(10, base, 0, 5.9), part->CreateEllipse(10, 4, base, 0, 5.9)};
  for (const QORCurve_var& source : curves)
    for (const bool isGeneral : {false, true}) {
      SCOPED_TRACE(std::string(source->IsA()) + (isGeneral ? " as a curve" : ""));
      const int objects = QORModelerProbe::GetObjectCount(part), containers = QORModelerProbe::GetContainerCount();
      const auto curve = Wrap(source, isGeneral);
      const QORMathPoint first = source->EvalPoint(0.5), second = source->EvalPoint(5.5);
      const double before = LengthOf(*curve);

      // The second point is 0.01 off the plane of the curve, too far to count as lying on it.
      EXPECT_EQ(curve->InnerRelimitation(first, second + 0.01 * base.GetNormal(), 1), E_FAIL);
      // Makes the modeler fail partway through the cut. The probe has to be reset to 0 before the
      // next call, or the real cut below could fail too.
      QORModelerProbe::FailAfter(3);
      EXPECT_LT(curve->InnerRelimitation(first, second, 1), 0);
      QORModelerProbe::FailAfter(0);
      // The comparison is exact on purpose, since a failed cut must leave the very same curve
      // behind.
      EXPECT_EQ(LengthOf(*curve), before);

      EXPECT_EQ(curve->InnerRelimitation(first, second, 1), S_OK);
      const bool wasClosed = source->IsClosed();
      ExpectNear(curve->GetStartPoint(), wasClosed ? second : first);
      ExpectNear(curve->GetEndPoint(), wasClosed ? first : second);
      // An open arc keeps the part between the points, 5 rad long. A closed curve keeps the part
      // from the second point across its seam to the first, 0.5 + 2 pi - 5.5 = 1.28 rad, which is
      // why its ends above are swapped.
      const QORCrvLimits kept = wasClosed ? QORCrvLimits(5.5, 0.5 + QOR2PI) : QORCrvLimits(0.5, 5.5);
      EXPECT_NEAR(LengthOf(*curve), QORDynCreateMassProperties1D(source, kept.GetLow(), kept.GetHigh()), 1e-9);
      // The counts were taken before the wrapper was made and it is still alive here, so neither
      // it nor its cuts may leave an object in the part or keep a container open.
      EXPECT_EQ(QORModelerProbe::GetObjectCount(part), objects);
      EXPECT_EQ(QORModelerProbe::GetContainerCount(), containers);
    }
}

// A list of edges is joined into one conic if the edges complete it. If they don't, the wrapper
// falls back on the first edge alone.
TEST_F(CurveTest, AChainOfEdgesThatMakesAWholeConicIsOne) {
  const auto edge = [this](const QORCurve_var& curve) { return QORBodyBuilder::MakeEdge(part, curve); };
  const QORCurve_var whole = part->CreateEllipse(10, 4, base);
  const double perimeter = QORDynCreateMassProperties1D(whole, 0, QOR2PI);
  struct Case {
    const char* what;
    Cells edges;
    double length;
    int isClosed;
  };
  // Two halves add up to the perimeter, but a first edge that is whole already must not be counted
  // twice. The two lines make no conic, so only the first one, of length 5, remains.
  const Case cases[] = {
      {"two halves",
       {edge(part->CreateEllipse(10, 4, base, 0, QORPI)), edge(part->CreateEllipse(10, 4, base, QORPI, QOR2PI))},
       perimeter,
       1},
      {"the first is all already", {edge(whole), edge(whole)}, perimeter, 1},
      {"no conic",
       {edge(part->CreateLine({0, 0, 0}, QORMathPoint(5, 0, 0))),
        edge(part->CreateLine({5, 0, 0}, QORMathPoint(5, 9, 0)))},
       5,
       0}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    const QORAnnCurve chain(each.edges, now);
    EXPECT_NEAR(LengthOf(chain), each.length, 1e-6);
    EXPECT_EQ(chain.IsClosed(), each.isClosed);
  }
  EXPECT_EQ(GetReportCount(), 0);
  double length;
  // A list of one edge, or one with a null second edge, gives an empty wrapper even though its
  // first edge is good.
  EXPECT_EQ(QORAnnCurve(Cells{edge(whole)}, now).GetLength(length), E_UNEXPECTED);
  EXPECT_EQ(QORAnnCurve(Cells{edge(whole), nullptr}, now).GetLength(length), E_UNEXPECTED);
}

// Covers the numbers held by the wrappers themselves: which angles they accept, how they normalise
// them, and what a transformation does to radii and ends.
TEST_F(CurveTest, ConicsKeepTheirNumbers) {
  const QORMathPlane flat;
  // The second argument leads from the centre to the start point, so its length of 5 is the
  // radius.
  QORAnnCircle circle({1, 2, 3}, {0, 5, 0}, {1, 0, 0}, {0, 1, 0}, 0, now);
  EXPECT_TRUE(circle.IsClosed()) << "an angle of 0 is a whole turn";
  // An angle above a full turn is cut to 2 pi, while a negative one is kept, as the next check
  // shows.
  circle.SetAngle(7);
  EXPECT_EQ(circle.GetAngle(), QOR2PI);
  circle.SetAngle(-1);
  EXPECT_EQ(circle.GetAngle(), -1);
  circle.SetAngle(QORPIBY2);
  // A quarter turn takes the start offset (0, 5, 0) to (-5, 0, 0), which is (-4, 2, 3) seen from
  // the origin.
  ExpectNear(circle.GetEndPoint(), {-4, 2, 3});
  const QORMathTransformation twice({{2, 0, 0}, {0, 2, 0}, {0, 0, 2}}, {10, 0, 0});
  circle.ApplyTransformation(twice);
  EXPECT_EQ(circle.GetRadius(), 10);
  // The transformation doubles first and shifts after that: -4 * 2 + 10 = 2.
  ExpectNear(circle.GetEndPoint(), {2, 4, 6});

  struct Case {
    double start, end, heldStart, heldEnd;
  };
  // The held start is not negative and the held end lies above it. From 5 to 1 therefore becomes 5
  // to 1 + 2 pi, and from -1 to 1 moves up by a whole turn at both ends.
  for (const Case& each : {Case{5, 1, 5, 1 + QOR2PI}, Case{-1, 1, QOR2PI - 1, QOR2PI + 1}, Case{0, 3, 0, 3}}) {
    QORAnnEllipse ellipse(part->CreateEllipse(2, 1, flat, each.start, each.end), now);
    double start, end, major, minor;
    ellipse.GetStartAngle(&start);
    ellipse.GetEndAngle(&end);
    EXPECT_NEAR(start, each.heldStart, 1e-12);
    EXPECT_NEAR(end, each.heldEnd, 1e-12);
    ellipse.ApplyTransformation(twice);
    ellipse.GetMajorRadius(&major);
    ellipse.GetMinorRadius(&minor);
    EXPECT_DOUBLE_EQ(major, 4);
    EXPECT_DOUBLE_EQ(minor, 2);
    ExpectNear(ellipse.GetStartPoint(), {10 + 4 * std::cos(start), 2 * std::sin(start), 0});
    // An end below the start is raised by a full turn. With a start of 5, setting 4 gives 10.28.
    ellipse.SetEndAngle(start - 1);
    ellipse.GetEndAngle(&end);
    EXPECT_NEAR(end, start + QOR2PI - 1, 1e-12);
  }
}

// Takes flat conics into space through a view, then projects them back into the plane of that
// view, where ends and lengths must match the flat originals.
TEST_F(CurveTest, ConicsOfAViewAreBroughtIntoSpace) {
  const Scene scene;
  // A point (x, y) of this view lies at (5, x, y) in space.
  const QORMathPlane side({5, 0, 0}, {0, 1, 0}, {0, 0, 1});
  const QORIView_var view = QORDrawingServices::NewProjectedView(scene.sheet, ViewProjection, "Side view", side);
  const QORAnnPoint2D centre(1, 2, now);
  const QORAnnCircle2D flatCircle(centre, {0, 3}, 1, now);
  const QORAnnEllipse2D flatEllipse(centre, 9, 4, QORMathDirection2D(1, 1), 0.4, 2, now);
  const QORAnnCircle circle(flatCircle, view, now);
  const QORAnnEllipse ellipse(flatEllipse, view, now);
  for (const auto& [inSpace, flat] : {std::pair<const QORAnnCurve&, const QORAnnCurve2D&>(circle, flatCircle),
                                      std::pair<const QORAnnCurve&, const QORAnnCurve2D&>(ellipse, flatEllipse)}) {
    EXPECT_TRUE(inSpace.IsIncluded(side));
    ExpectNear(See(inSpace.GetStartPoint(), side), flat.GetStartPoint().AsPoint());
    ExpectNear(See(inSpace.GetEndPoint(), side), flat.GetEndPoint().AsPoint());
    double length;
    flat.GetLength(length);
    EXPECT_NEAR(LengthOf(inSpace), length, 1e-7);
  }
  // Without a view there is no place in space, and the circle stays empty with a radius of 0.
  EXPECT_EQ(QORAnnCircle(flatCircle, nullptr, now).GetRadius(), 0);
}

// A bracket that is annotated as somebody would who draws it for the workshop, and then goes through five changes and
// into a drawing. Every number and the end of every leader is held against the bracket.
#include <functional>

#include "host/drawing/annotation_parts.h"
#include "host/features/copy_paste.h"
#include "host/modeler/places.h"
#include "interfaces/public.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"

namespace {

// Lists fill these fields by position, in the table of changes too, so a field that is added or
// moved shifts the meaning of those lists. x runs along the length, y along the width and z up,
// from a corner at the origin. The height counts from the bottom of the base, so the wall pad
// itself is 60 - 12 = 48 high.
struct Sizes {
  double length, width, base, height, wall;
  QORMathPoint2D first, second;  // holes in the base
  double drill;
  QORMathPoint2D bore;  // in the wall, x and z
  double reamed;
  // Taken off along both sides: 15 on a base of 120 by 70 leaves corners at (120, 55) and (105,
  // 70).
  double corner;  // cut off at 45 degrees
};

// The features are made once and later get new values in place, so annotations keep pointing at
// the same features. Initialisers run in the order of declaration: tool needs document, and the
// pads and holes need tool and now, so these members can't be reordered freely.
class Bracket {
 public:
  QORDocument* document = QORPartBuilder::CreatePart("Bracket");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  Sizes now{120, 70, 12, 60, 10, {30, 45}, {90, 45}, 11, {60, 38}, 24, 15};
  QORISpecObject_var basePad = QORPartBuilder::AddPad(tool, {}, Outline(now), now.base);
  QORISpecObject_var wallPad =
      QORPartBuilder::AddPad(tool, {{0, 0, now.base}, {1, 0, 0}, {0, 1, 0}}, Wall(now), now.height - now.base);
  QORISpecObject_var first = Drill(now.first), second = Drill(now.second);
  // Starts at the front face, y = 0, and runs along y for the thickness of the wall, so it goes
  // right through.
  QORISpecObject_var bore = QORPartBuilder::AddHole(tool, {now.bore.x, 0, now.bore.y}, {0, 1, 0}, now.reamed, now.wall);

  QORIContainer_var GetContainer() const { return tool->GetFeatContainer(); }
  QORIProduct_var GetRoot() const { return QORPartBuilder::GetRoot(document); }
  QORBody_var GetBody() const { return QORIGeometricalElement_var(tool)->GetBody(); }
  // An edge is named by a point on it. The first one within 1e-6 wins, so the point has to lie
  // inside an edge and not at a corner, where several meet. Without a match the test is marked as
  // failed and the caller gets null.
  QORCell_var FindEdge(const QORMathPoint& through) const {
    const QORListValQORBaseUnknown_var edges = GetBody()->ListEdges();
    for (const QORCell_var edge : edges)
      if (QORCellPlace::GetDistance(through, edge) < 1e-6) return edge;
    ADD_FAILURE() << "no edge at " << through.x << ' ' << through.y << ' ' << through.z;
    return nullptr;
  }
  // Writes the sizes and what is derived from them: the thickness of the base, for one, also sets
  // the plane of the wall and the origin and depth of the drilled holes. The update waits until
  // the set is complete. ASSERT_EQ leaves just this method, so the caller goes on after a failure.
  void Change(const Sizes& sizes) {
    // Comes first, because the lines below read now, and the test takes its expected values
    // through a reference to it.
    now = sizes;
    const auto list = [](const QORRawColldouble& values) { return std::vector<double>(values.begin(), values.end()); };
    QORFields(basePad).SetReals("Profile", list(Outline(now)));
    QORFields(basePad).SetReals("Size", {now.base});
    QORFields(wallPad).SetReals("Plane", {0, 0, now.base, 1, 0, 0, 0, 1, 0});
    QORFields(wallPad).SetReals("Profile", list(Wall(now)));
    QORFields(wallPad).SetReals("Size", {now.height - now.base});
    for (const auto& [hole, place] : {std::pair(first, now.first), std::pair(second, now.second)}) {
      QORFields(hole).SetReals("Origin", {place.x, place.y, now.base});
      QORFields(hole).SetReal("Diameter", now.drill);
      QORFields(hole).SetReal("Depth", now.base);
    }
    QORFields(bore).SetReals("Origin", {now.bore.x, 0, now.bore.y});
    QORFields(bore).SetReal("Diameter", now.reamed);
    QORFields(bore).SetReal("Depth", now.wall);
    ASSERT_EQ(QORUpdateContainer(GetContainer()), S_OK);
  }

 private:
  QORISpecObject_var Drill(const QORMathPoint2D& place) const {
    return QORPartBuilder::AddHole(tool, {place.x, place.y, now.base}, {0, 0, -1}, now.drill, now.base);
  }
  // Corners run counterclockwise from the origin, with a 1 between one corner and the next and
  // none after the last. The first sizes give (0, 0), (120, 0), (120, 55), (105, 70) and (0, 70).
  static QORRawColldouble Outline(const Sizes& s) {
    return {0, 0, 1, s.length, 0, 1, s.length, s.width - s.corner, 1, s.length - s.corner, s.width, 1, 0, s.width};
  }
  static QORRawColldouble Wall(const Sizes& s) { return {0, 0, 1, s.length, 0, 1, s.length, s.wall, 1, 0, s.wall}; }
};

// The point finds the edge and, projected into the view, is also where the pick takes place. With
// AnnPickAxis a rim stands for its axis, so that a distance runs to the centre of the hole.
struct PickInSpace {
  QORMathPoint point;
  QORAnnInfo info = AnnPickElement;
};

// The expected value is a function and not a number, since an entry is checked again after each
// change, against the sizes of that moment.
struct Watched {
  const char* what;
  QORIDrwDimDimension_var dimension;
  std::function<double(const Sizes&)> expected;
};

// The first direction runs to the right in the view and the second one up. The front view
// therefore shows x and z, and the bore's (60, 38) can be compared with places in it as it stands.
const QORMathPlane top, front{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, side{{0, 0, 0}, {0, 1, 0}, {0, 0, 1}};

QORMathPoint2D EndOf(const QORIDrwEltWithLeader_var& annotation) { return annotation->GetLeader(1)->GetPoint(1); }

TEST(AnnotatedBracket, StaysTrueThroughChangesAndInDrawings) {
  Bracket bracket;
  const Sheet sheet;
  // A reference, so that check sees the sizes of the latest change. The values t, r and R below
  // are copies of the first sizes, and serve just to make the picks and annotations.
  const Sizes& s = bracket.now;
  const auto plane = [&](const QORMathPlane& each) {
    return QORDrawingServices::New3DView(bracket.GetContainer(), each);
  };
  // The order is shared with planes further down, where index i has to mean the same direction of
  // view.
  const QORIView_var views[] = {plane(top), plane(front), plane(side)};
  std::vector<Watched> all;
  const auto measure = [&](const char* what, const QORIView_var& view, QORDrwDimType kind,
                           const std::vector<PickInSpace>& picks, QORMathPoint2D place, auto expected) {
    // The list below holds bare pointers. This vector keeps the selections alive until the
    // dimension is made.
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (const auto& [point, info] : picks) {
      QORMathPoint2D seen;
      QORDrwCoordConverter(view).SpaceToView(point, seen);
      owner.push_back(
          std::make_unique<QORAnnSelection>(view, QORBRepDecodeCellInBody(bracket.FindEdge(point), bracket.GetBody()),
                                            bracket.GetRoot(), &seen, info, QORAnnConfiguration::AnnGvqConfig));
      owner.back()->FormatData();
      selections.Append(owner.back().get());
    }
    const QORIDrwDimDimension_var made =
        QORDrwDimFactory(view).CreateDrwDimension(kind, selections, &place.x, DrwDimProjectedMeasure,
                                                  DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false);
    ASSERT_TRUE(made) << what;
    all.push_back({what, made, expected});
  };
  const double t = s.base, r = s.drill / 2, R = s.reamed / 2;
  // Points in the middle of edges rather than at corners. The first rim is picked at (35.5, 45,
  // 12), and the slanted edge at its midpoint, (112.5, 62.5, 12).
  const PickInSpace lowerEdge{{20, 0, 0}}, leftEdge{{0, 50, 0}}, firstRim{{s.first.x + r, s.first.y, t}},
      firstAxis{firstRim.point, AnnPickAxis}, secondAxis{{s.second.x + r, s.second.y, t}, AnnPickAxis},
      slant{{s.length - s.corner / 2, s.width - s.corner / 2, t}}, rightEdge{{s.length, 40, t}},
      boreRim{{s.bore.x + R, 0, s.bore.y}}, boreAxis{boreRim.point, AnnPickAxis}, bottomFront{{20, 0, 0}},
      topOfWall{{20, s.wall, s.height}};
  measure("length", views[0], DrwDimLength, {lowerEdge}, {60, -20}, [](const Sizes& s) { return s.length; });
  measure("width", views[0], DrwDimLength, {leftEdge}, {-20, 30}, [](const Sizes& s) { return s.width; });
  measure("first x", views[0], DrwDimDistance, {leftEdge, firstAxis}, {15, 90},
          [](const Sizes& s) { return s.first.x; });
  measure("first y", views[0], DrwDimDistance, {lowerEdge, firstAxis}, {-10, 20},
          [](const Sizes& s) { return s.first.y; });
  // Between the centres, in whatever direction they lie: 60 at first, but the square root of 65² +
  // 5², about 65.19, once the second hole is also 5 higher than the first.
  measure("spacing", views[0], DrwDimDistance, {firstAxis, secondAxis}, {60, 85},
          [](const Sizes& s) { return s.first.DistanceTo(s.second); });
  measure("drill", views[0], DrwDimDiameter, {firstRim}, {45, 60}, [](const Sizes& s) { return s.drill; });
  // Doesn't depend on the sizes, as the cut stays at 45 degrees. The corner inside the base has
  // 135 degrees, and the dimension spans the other side: 360 - 135 = 225.
  measure("angle", views[0], DrwDimAngle, {rightEdge, slant}, {130, 75}, [](const Sizes&) { return 5 * QORPI / 4; });
  measure("bore", views[1], DrwDimDiameter, {boreRim}, {80, 55}, [](const Sizes& s) { return s.reamed; });
  measure("bore height", views[1], DrwDimDistance, {bottomFront, boreAxis}, {-15, 20},
          [](const Sizes& s) { return s.bore.y; });
  measure("rim", views[1], DrwDimLengthCurvilinear, {boreRim}, {60, 80},
          [](const Sizes& s) { return QORPI * s.reamed; });
  // Both edges run along x and are seen as points from the side, so the distance is the diagonal
  // between them: for 60 and 10 about 60.83, not 60.
  measure("height", views[2], DrwDimDistance, {{{20, 0, 0}}, topOfWall}, {-15, 30},
          [](const Sizes& s) { return std::hypot(s.height, s.wall); });
  measure("base", views[2], DrwDimLength, {{{0, s.width, t / 2}}}, {80, 6}, [](const Sizes& s) { return s.base; });
  measure("wall", views[2], DrwDimLength, {{{0, s.wall / 2, s.height}}}, {5, 75},
          [](const Sizes& s) { return s.wall; });

  // Notes, a tolerance frame and a datum
  const auto connect = [&](const QORIView_var& view, const QORMathPoint& point) {
    return QORDrwConnectorFactory::CreateDrwConnector(bracket.GetContainer(), bracket.GetRoot(),
                                                      bracket.FindEdge(point), bracket.GetBody(), view);
  };
  QORUnicodeString drill[] = {"2x drilled"}, deburr[] = {"Deburr"}, datumName = "A";
  const QORIDrwEltWithLeader_var note =
      QORDrwSimpleTextFactory(views[0]).CreateFeatText(130, 20, JustifyLeft, 3.5, 1, drill, nullptr);
  QORIDftLeader_var leader;
  const double start[] = {s.second.x + r, s.second.y};
  ASSERT_EQ(QORIDftElementWithLeader_var(note)->AddLeader(AnchorMiddleLeft, start, leader.Receive(), SymFilledArrow),
            S_OK);
  // AddLeader got a mere place. This ties the leader to the rim, which it has to follow when the
  // hole moves.
  ASSERT_EQ(note->GetLeader(1)->SetPointedElement(connect(views[0], {s.second.x + r, s.second.y, t})), S_OK);
  const QORIDrwAnnotation_var beside =
      QORDrwSimpleTextFactory(views[1]).CreateFeatText(50, s.height + 4, JustifyLeft, 3.5, 1, deburr, nullptr);
  const QORIDrwConnector_var above = connect(views[1], {20, 0, s.height});
  // The text was put 4 above the top edge of the wall, and check expects that gap to stay when the
  // height changes.
  ASSERT_EQ(beside->SetAssociativePosition(above, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  const QORIDrwGDT_var tolerance = QORDrwGDTFactory(views[1]).CreateGDT(s.bore.x - R, s.bore.y);
  tolerance->SetToleranceType(1, 10);
  tolerance->SetTolerance(1, 1, "0.1", 0);
  tolerance->AddDatumReference(1, "A", 0);
  tolerance->SetPosition(-60, 90);
  ASSERT_EQ(QORIDrwEltWithLeader_var(tolerance)->GetLeader(1)->SetPointedElement(
                connect(views[1], {s.bore.x - R, 0, s.bore.y})),
            S_OK);
  const QORIDrwEltWithLeader_var datum =
      QORDrwDatumFeatureFactory(views[2]).CreateDatumFeature(40, 0, 40, -12, datumName);
  ASSERT_EQ(datum->GetLeader(1)->SetPointedElement(connect(views[2], {0, 40, 0})), S_OK);

  // The four others in this order.
  const auto check = [&s](const std::string& when, const std::vector<Watched>& dimensions,
                          const std::vector<QORBaseUnknown_var>& others) {
    for (const Watched& each : dimensions) {
      ASSERT_TRUE(each.dimension) << when << ' ' << each.what;
      EXPECT_NEAR(each.dimension->GetValue()->GetValue(), each.expected(s), 1e-6) << when << ", " << each.what;
      EXPECT_FALSE(IsMarked(each.dimension)) << when << ", " << each.what;
    }
    EXPECT_NEAR(EndOf(others[0]).DistanceTo(s.second), s.drill / 2, 1e-6) << when;
    EXPECT_NEAR(EndOf(others[2]).DistanceTo(s.bore), s.reamed / 2, 1e-6) << when;
    EXPECT_NEAR(EndOf(others[3]).y, 0, 1e-6) << when;
    double x, y;
    QORIDrwAnnotation_var(others[1])->GetPosition(x, y);
    EXPECT_NEAR(y, s.height + 4, 1e-6) << when;
  };
  const std::vector<QORBaseUnknown_var> others{note, beside, tolerance, datum};
  check("new", all, others);
  // The first row changes the length alone. The fourth makes the bracket smaller, and the second
  // is used again for the drawing.
  const Sizes changes[] = {{130, 70, 12, 60, 10, {30, 45}, {90, 45}, 11, {60, 38}, 24, 15},
                           {130, 80, 15, 70, 12, {35, 50}, {100, 50}, 11, {60, 45}, 24, 15},
                           {130, 80, 15, 70, 12, {35, 50}, {100, 55}, 14, {70, 45}, 30, 10},
                           {110, 75, 10, 55, 8, {25, 40}, {85, 40}, 9, {55, 32}, 18, 20},
                           {140, 90, 14, 80, 12, {40, 55}, {105, 55}, 13, {65, 50}, 28, 18}};
  int number = 0;
  for (const Sizes& sizes : changes) {
    bracket.Change(sizes);
    check("change " + std::to_string(++number), all, others);
  }

  // Into a drawing
  const QORMathPlane planes[] = {top, front, side};
  std::vector<Watched> copies;
  std::vector<QORBaseUnknown_var> copiedOthers;
  for (int i = 0; i < 3; ++i) {
    const QORIView_var shown = sheet.Show(bracket.GetRoot(), planes[i]);
    // Copies one annotation at a time, so the first entry of the list, which counts from 1, is its
    // copy. An empty list gives null.
    const auto copy = [&](const QORBaseUnknown_var& annotation) {
      QORClipboard::Copy({annotation});
      const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(shown);
      return pasted.Size() ? pasted[1] : QORBaseUnknown_var();
    };
    for (const Watched& each : all)
      if (each.dimension->GetView() == views[i]) copies.push_back({each.what, copy(each.dimension), each.expected});
    // Goes view by view, so the copies keep the order that check needs just because others is
    // itself sorted by view: top, front, front, side.
    for (const QORIDrwEltInView_var other : others)
      if (other->GetParentView() == views[i]) copiedOthers.push_back(copy(other));
  }
  ASSERT_EQ(copiedOthers.size(), others.size());
  check("in the drawing", copies, copiedOthers);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // The bracket stood at the last row until now, so the copies have to move. Change updates the
  // part first, and the drawing's own container is updated after it.
  bracket.Change(changes[1]);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  check("the drawing follows", copies, copiedOthers);
}

}  // namespace

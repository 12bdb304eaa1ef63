// Annotations of a part that are copied into a drawing of an assembly, where the part is a component that was moved and
// turned: they stand at the component, and follow it and the part.
#include "host/drawing/annotation_parts.h"
#include "host/features/copy_paste.h"
#include "host/features/undo.h"
#include "host/modeler/places.h"
#include "host/runtime/error.h"
#include "interfaces/dimension_line.h"
#include "interfaces/public.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"

namespace {

// A quarter turn: what runs along the part's x axis runs up.
QORMathTransformation TurnedAt(double x, double y) {
  // The rows are the images of the part's axes: x goes to (0, 1, 0) and y to (-1, 0, 0). With
  // (200, 50), the part's point (31, 30) lands at x = 200 - 30 = 170 and y = 50 + 31 = 81.
  return {{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, QORMathVector(x, y, 0)};
}
QORMathTransformation At(double x, double y) { return QORMathTransformation({}, {x, y, 0}); }

// Every test gets a fixture of its own, with a new plate, sheet and assembly, so changes to the
// hole in one test don't reach the next. The helpers make annotations in the part's plane or in a
// given view, and Copy carries them over through the clipboard.
class AnnotatedComponent : public testing::Test {
 protected:
  // Takes the first edge within 1e-6 of the point, and null if there is none. Points in the middle
  // of an edge keep the choice clear.
  QORCell_var FindEdge(const QORMathPoint& through) const {
    const QORListValQORBaseUnknown_var edges = plate.GetBody()->ListEdges();
    for (const QORCell_var edge : edges)
      if (QORCellPlace::GetDistance(through, edge) < 1e-6) return edge;
    return nullptr;
  }
  // Makes an associative dimension in the part's own plane. The picks are points in space on edges
  // of the plate, while the place is in coordinates of the view.
  QORIDrwDimDimension_var Measure(QORDrwDimType kind, const std::vector<QORMathPoint>& picks,
                                  const QORMathPoint2D& place) const {
    // Owns the selections, because the list beside it takes bare pointers that must stay valid
    // until the dimension is made.
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (const QORMathPoint& point : picks) {
      // Dropping z is enough here, since the plane is seen from the top and its coordinates are
      // the part's x and y.
      const QORMathPoint2D pick(point.x, point.y);
      owner.push_back(
          std::make_unique<QORAnnSelection>(plane, QORBRepDecodeCellInBody(FindEdge(point), plate.GetBody()),
                                            plate.GetRoot(), &pick, AnnPickElement, QORAnnConfiguration::AnnGvqConfig));
      owner.back()->FormatData();
      selections.Append(owner.back().get());
    }
    return QORDrwDimFactory(plane).CreateDrwDimension(kind, selections, &place.x, DrwDimProjectedMeasure,
                                                      DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0,
                                                      false);
  }
  QORIDrwConnector_var ConnectRim() const {
    return QORDrwConnectorFactory::CreateDrwConnector(plate.tool->GetFeatContainer(), plate.GetRoot(), FindEdge(rim),
                                                      plate.GetBody(), plane);
  }
  // The rim of the hole: a line of the view, but in planes of the part itself.
  QORBaseUnknown_var FindRim(const QORIView_var& view) const {
    // In the part's plane a new connector stands for the edge. In a view of a drawing, the line
    // drawn there is looked up instead, so the same leaders get tied in two ways.
    if (view == plane) return ConnectRim();
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      // An item may have no geometry to measure, hence the test for null before the distance.
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (drawn.GetObject() && drawn.GetObject()->DistanceWithPoint(tip) < 1e-6) return item;
    }
    return nullptr;
  }
  // Pastes a single annotation and hands back the first result, as the list counts from 1. If
  // nothing was pasted the result is null, which the tests check before they use it.
  static QORBaseUnknown_var Copy(const QORBaseUnknown_var& annotation, const QORIView_var& target) {
    QORClipboard::Copy({annotation});
    const QORListValQORBaseUnknown_var copies = QORClipboard::Paste(target);
    return copies.Size() ? copies[1] : QORBaseUnknown_var();
  }
  static QORMathPoint2D PlaceOf(const QORIDrwAnnotation_var& annotation) {
    QORMathPoint2D place;
    annotation->GetPosition(place.x, place.y);
    return place;
  }
  // A note, a frame, a datum and their like, with their leaders on the rim of the hole.
  std::vector<QORIDrwEltWithLeader_var> MakeWithLeaders(const QORIView_var& view) const {
    // The order of the result matters: tests take the note as number 0 and the tolerance frame as
    // number 1.
    QORUnicodeString words[] = {"Drill"}, name = "A", none;
    const QORIDrwEltWithLeader_var note =
        QORDrwSimpleTextFactory(view).CreateFeatText(50, 70, JustifyLeft, 3.5, 1, words, nullptr);
    QORIDftLeader_var leader;
    // The note has to be given a leader first. The others are created with one, from the point on
    // the rim to their text.
    EXPECT_EQ(QORIDftElementWithLeader_var(note)->AddLeader(AnchorMiddleLeft, &tip.x, leader.Receive(), SymFilledArrow),
              S_OK);
    const QORIDrwGDT_var frame = QORDrwGDTFactory(view).CreateGDT(tip.x, tip.y);
    frame->SetToleranceType(1, 10);
    frame->SetTolerance(1, 1, "0.1", 0);
    frame->SetPosition(50, 80);
    const std::vector<QORIDrwEltWithLeader_var> all{
        note, frame, QORDrwDatumFeatureFactory(view).CreateDatumFeature(tip.x, tip.y, 50, 30, name),
        QORDrwDatumTargetFactory(view).CreateDatumTarget(tip.x, tip.y, 50, 40, name, none, 0),
        QORDrwBalloonFactory(view).CreateBalloon(tip.x, tip.y, 50, 50, name)};
    // So far the leaders merely end at the right place. Pointing them at the rim is what ties them
    // to the hole.
    for (const QORIDrwEltWithLeader_var& each : all)
      EXPECT_EQ(each->GetLeader(1)->SetPointedElement(FindRim(view)), S_OK);
    return all;
  }

  // Declared before plane, whose initialiser takes the container from it.
  const Plate plate;
  const Sheet sheet;
  // The hole has its centre at (25, 30) and a radius of 6, so x = 31 is its rightmost point. The
  // other three points lie on straight edges of the top face, at z = 10.
  const QORMathPoint rim{31, 30, 10}, left{0, 20, 10}, right{100, 20, 10}, front{50, 0, 10};
  // The same point of the rim as a view from the top shows it.
  const QORMathPoint2D tip{31, 30};
  const QORIView_var plane = QORDrawingServices::New3DView(plate.tool->GetFeatContainer(), Sheet::Top());
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
};

// Copies dimensions, leaders and a text with a tie from the part to a component, and then holds
// them against the part's own coordinates after each step: as copied, with the component moved,
// and with it turned back while the hole grows.
TEST_F(AnnotatedComponent, TakesItsAnnotationsAlong) {
  const QORIProduct_var component = QORProductBuilder::AddInstance(root, plate.document, TurnedAt(200, 50));
  const QORIView_var view = sheet.Show(root, Sheet::Top());
  ASSERT_TRUE(plate.MeasureWidth());
  // Start and end are given on the part, and the check takes them through the component's
  // position, so the same rows serve for all three positions.
  const struct {
    const char* what;
    QORIDrwDimDimension_var copy;
    QORMathPoint2D start, end;    // of the dimension line, on the part
    bool isBesideElement = true;  // else it keeps its place on the sheet, as all that a part offers
  } dimensions[] = {{"length", Copy(Measure(DrwDimLength, {front}, {50, -12}), view), {0, -12}, {100, -12}},
                    {"width", Copy(Measure(DrwDimDistance, {left, right}, {50, -20}), view), {0, -20}, {100, -20}},
                    {"offered", Copy(TakeOffered(plate, plane, CstDistance), view), {0, 30}, {100, 30}, false}};
  const QORIDrwDimDimension_var diameter = Copy(Measure(DrwDimDiameter, {rim}, {45, 60}), view);
  ASSERT_TRUE(diameter);

  const std::vector<QORIDrwEltWithLeader_var> originals = MakeWithLeaders(plane);
  std::vector<QORIDrwEltWithLeader_var> copies;
  for (const QORIDrwEltWithLeader_var& each : originals) copies.push_back(Copy(each, view));
  QORUnicodeString words[] = {"Ream"};
  // Lies 35 - 25 = 10 to the right of the centre, so 4 from the rim. The tie has to keep that gap:
  // when the radius grows from 6 to 10, the text is expected at 14 from the centre.
  const QORIDrwAnnotation_var beside =
      QORDrwSimpleTextFactory(plane).CreateFeatText(35, 30, JustifyLeft, 3.5, 1, words, nullptr);
  const QORIDrwConnector_var hole = ConnectRim();
  ASSERT_EQ(beside->SetAssociativePosition(hole, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  const QORIDrwAnnotation_var besideCopy = Copy(beside, view);
  ASSERT_TRUE(besideCopy);

  // Takes the position of the component and the radius that should now be seen. A failed
  // ASSERT_TRUE leaves this lambda alone, and the test goes on with its next step.
  const auto expect = [&](const char* when, const QORMathTransformation& place, double radius) {
    SCOPED_TRACE(when);
    // From the part into the drawing. For the centre (25, 30) and TurnedAt(200, 50) this gives
    // (170, 75).
    const auto see = [&place](const QORMathPoint2D& onPart) {
      const QORMathPoint there = place * QORMathPoint(onPart.x, onPart.y, 0);
      return QORMathPoint2D(there.x, there.y);
    };
    const QORMathPoint2D centre = see({25, 30});
    for (const auto& each : dimensions) {
      SCOPED_TRACE(each.what);
      ASSERT_TRUE(each.copy);
      EXPECT_NEAR(each.copy->GetValue()->GetValue(), 100, 1e-6);
      QORMathPoint2D ends[2], middle;
      // Each address stands for a pair of coordinates: the call fills x and the y that lies behind
      // it.
      each.copy->GetDimensionLine()->GetDimLinePoints(&ends[0].x, &ends[1].x, &middle.x);
      const QORMathPoint2D start = see(each.start), end = see(each.end);
      const QORMathDirection2D along(end - start);
      // The two ends may come in either order. They are swapped where they run against the
      // expected direction, so that start is compared with start.
      if ((ends[1] - ends[0]) * along < 0) std::swap(ends[0], ends[1]);
      // Along the line, the ends must match for all rows. The distance across it is compared
      // further down, and just for those that stay beside their element.
      EXPECT_NEAR((ends[0] - start) * along, 0, 1e-6);
      EXPECT_NEAR((ends[1] - end) * along, 0, 1e-6);
      if (each.isBesideElement) {
        EXPECT_NEAR(Cross(along, ends[0] - start), 0, 1e-6);
      }
    }
    EXPECT_NEAR(diameter->GetValue()->GetValue(), 2 * radius, 1e-6);
    QORMathPoint2D ends[2], middle;
    diameter->GetDimensionLine()->GetDimLinePoints(&ends[0].x, &ends[1].x, &middle.x);
    // The line of a diameter may lie at any angle, so its middle is compared with the centre
    // rather than its ends with fixed points.
    EXPECT_LT((ends[0] + (ends[1] - ends[0]) / 2).DistanceTo(centre), 1e-6);
    for (const QORIDrwEltWithLeader_var& each : copies) {
      ASSERT_TRUE(each);
      EXPECT_NEAR(each->GetLeader(1)->GetPoint(1).DistanceTo(centre), radius, 1e-6)
          << QORISpecObject_var(each)->GetName().ConvertToChar();
    }
    EXPECT_NEAR(PlaceOf(besideCopy).DistanceTo(centre), radius + 4, 1e-6);
  };
  expect("copied", TurnedAt(200, 50), 6);
  // From the end of the leader to the text. It is compared with the original without a turn:
  // although the component is turned by a quarter, the text has to stand to the same side of its
  // leader as on the part.
  const auto getWay = [](const QORIDrwEltWithLeader_var& each) {
    return PlaceOf(each) - each->GetLeader(1)->GetPoint(1);
  };
  for (std::size_t i = 0; i < copies.size(); ++i)
    EXPECT_LT((getWay(copies[i]) - getWay(originals[i])).Norm(), 1e-6) << "not beside its leader as on the part: " << i;
  QORProductBuilder::Move(component, TurnedAt(260, 20));
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  expect("moved", TurnedAt(260, 20), 6);
  // The part and the position of its component change together before a single update of the
  // drawing, so the copies have to take in both. The centre is then expected at (25 - 40, 30 + 90)
  // = (-15, 120).
  Plate::SetDiameter(plate.left, 20);
  QORProductBuilder::Move(component, At(-40, 90));
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  expect("turned back, with a larger hole", At(-40, 90), 10);
}

// From behind, too, and on a similar part that has its hole elsewhere.
TEST_F(AnnotatedComponent, GivesItsAnnotationsToOtherPlanesAndSimilarParts) {
  const Plate similar;
  // A rectangle of 130 by 60, so a width that is copied here has to measure 130 instead of the 100
  // of the original.
  QORFields(similar.pad).SetReals("Profile", {0, 0, 1, 130, 0, 1, 130, 60, 1, 0, 60});
  Plate::MoveHole(similar.left, 30, 40);
  Plate::SetDiameter(similar.left, 16);
  const QORIDrwDimDimension_var originals[] = {Measure(DrwDimDistance, {left, right}, {50, -20}),
                                               Measure(DrwDimDiameter, {rim}, {45, 60})};
  std::vector<QORIDrwEltWithLeader_var> withLeaders = MakeWithLeaders(plane);
  // The same five kinds once more, but tied to lines of a drawing. They are put behind those of
  // the part's plane, so number 1 remains the frame that is needed at the end.
  const auto ofDrawing = MakeWithLeaders(sheet.Show(plate.GetRoot(), Sheet::Top()));
  withLeaders.insert(withLeaders.end(), ofDrawing.begin(), ofDrawing.end());
  for (const Plate* part : {&plate, &similar})
    for (const QORMathPlane& target : {Sheet::Top(), QORMathPlane({80, 0, 0}, {-1, 0, 0}, {0, 1, 0})}) {
      const bool isSimilar = part == &similar;
      SCOPED_TRACE(std::string(isSimilar ? "a similar part" : "the same part") +
                   (target == Sheet::Top() ? "" : ", from behind"));
      // Each of the four rounds pastes into a new plane of the part, seen from the top or from
      // behind.
      const QORIView_var view = QORDrawingServices::New3DView(part->tool->GetFeatContainer(), target);
      const QORIDrwDimDimension_var width = Copy(originals[0], view), diameter = Copy(originals[1], view);
      ASSERT_TRUE(width && diameter);
      std::vector<QORIDrwEltWithLeader_var> copies;
      for (const QORIDrwEltWithLeader_var& each : withLeaders) copies.push_back(Copy(each, view));
      // The centre is given on the part and projected into the plane. From behind, x counts
      // backwards from 80, so (25, 30) is seen at (55, 30).
      const auto expect = [&](const QORMathPoint& centre, double radius) {
        QORMathPoint2D seen;
        target.Project(centre, seen.x, seen.y);
        EXPECT_NEAR(width->GetValue()->GetValue(), isSimilar ? 130 : 100, 1e-6);
        EXPECT_NEAR(diameter->GetValue()->GetValue(), 2 * radius, 1e-6);
        for (const QORIDrwEltWithLeader_var& each : copies) {
          ASSERT_TRUE(each);
          EXPECT_NEAR(each->GetLeader(1)->GetPoint(1).DistanceTo(seen), radius, 1e-6)
              << QORISpecObject_var(each)->GetName().ConvertToChar();
        }
      };
      isSimilar ? expect({30, 40, 0}, 8) : expect({25, 30, 0}, 6);
      // Groups both changes of the hole into one step, so that the single Undo below takes them
      // back together. The next round on the same part starts from the first hole again and relies
      // on that.
      QORUndoManager::Begin();
      Plate::MoveHole(part->left, 35, 25);
      Plate::SetDiameter(part->left, 24);
      QORUndoManager::Commit();
      EXPECT_EQ(QORUpdateContainer(part->tool->GetFeatContainer()), S_OK);
      expect({35, 25, 0}, 12);
      QORUndoManager::Undo();
      EXPECT_EQ(QORUpdateContainer(part->tool->GetFeatContainer()), S_OK);
    }
  // The plane is tilted about the x axis: (0, 0.8, 0.6) is still of length 1, and what runs along
  // x isn't shortened. The width therefore stays at 130.
  const QORIDrwDimDimension_var aslant = Copy(
      originals[0], QORDrawingServices::New3DView(similar.tool->GetFeatContainer(), {{}, {1, 0, 0}, {0, 0.8, 0.6}}));
  ASSERT_TRUE(aslant);
  EXPECT_NEAR(aslant->GetValue()->GetValue(), 130, 1e-6);

  const Plate withoutHole;
  // Nothing is left that the leader could point at. The frame must be pasted all the same, with
  // its leader free, and the part must still update.
  QORDeleteFeature(withoutHole.left);
  const QORIContainer_var part = withoutHole.tool->GetFeatContainer();
  const QORIDrwEltWithLeader_var frame = Copy(withLeaders[1], QORDrawingServices::New3DView(part, Sheet::Top()));
  ASSERT_TRUE(frame);
  EXPECT_TRUE(frame->GetLeader(1)->GetLeaderState()) << "free";
  EXPECT_EQ(QORUpdateContainer(part), S_OK);
}

// It stands beside that wherever both are copied to. Without it, it is at the same place of the part.
TEST_F(AnnotatedComponent, GivesAwayWhatHangsOnItsAnnotations) {
  // Builds two chains to copy: a frame whose leader points at another frame, and a datum whose
  // leader ends on the line of a dimension.
  const QORIDrwDimDimension_var width = Measure(DrwDimDistance, {left, right}, {50, -20});
  const QORIDrwEltWithLeader_var frame = MakeWithLeaders(plane)[1], onFrame = QORDrwGDTFactory(plane).CreateGDT(50, 80);
  const QORIDrwGDT_var tolerance = onFrame;
  tolerance->SetToleranceType(1, 10);
  tolerance->SetTolerance(1, 1, "0.2", 0);
  tolerance->SetPosition(60, 95);
  ASSERT_EQ(onFrame->GetLeader(1)->SetPointedElement(frame), S_OK);
  QORUnicodeString name = "A";
  const QORMathPoint2D onLine(30, -20);
  const QORIDrwEltWithLeader_var datum =
      QORDrwDatumFeatureFactory(plane).CreateDatumFeature(onLine.x, onLine.y, 30, -35, name);
  // Receives the tie that the factory makes. The call wants an interface id along with the address
  // to fill, and ReceiveAny supplies both.
  QORIDrwAssociativePosition_var end;
  const auto out = end.ReceiveAny();
  // The factory is asked of the datum's leader itself, so it is the leader that gets tied to the
  // line of the dimension, at (30, -20).
  ASSERT_EQ(QORIDrwAssociativityFactory_var(datum->GetLeader(1))
                ->CreateAssociativePosition(onLine, width, 1, AssDefaultBehavior, AssOnDimension, out.iid, out.object),
            S_OK);
  // Comes before the measurements below, so that they describe the annotations after an update, as
  // the copies are compared with them.
  ASSERT_EQ(QORUpdateContainer(plate.tool->GetFeatContainer()), S_OK);
  // Runs from the end of the leader to the middle of the text box. The middle can be mirrored for
  // a view from behind, whereas a corner would be off by the width of the box, since the text
  // itself stays readable.
  const auto getWay = [](const QORIDrwEltWithLeader_var& text) {
    QORMathPoint2D corners[4];
    QORIDrwAnnotationComponent_var(text)->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
    return corners[0] + (corners[3] - corners[0]) / 2 - text->GetLeader(1)->GetPoint(1);
  };
  const QORMathVector2D ofFrame = getWay(onFrame), ofDatum = getWay(datum);

  // The last column is the point (30, -20) as the plane sees it. From the origin (10, 5) it is (30
  // - 10, -20 - 5) = (20, -25), and from behind it is (80 - 30, -20) = (50, -20).
  const struct {
    const char* what;
    QORMathPlane plane;
    double mirror;
    QORMathPoint2D onLine;
  } cases[] = {{"another origin", {{10, 5, 0}, {1, 0, 0}, {0, 1, 0}}, 1, {20, -25}},
               {"from behind", {{80, 0, 0}, {-1, 0, 0}, {0, 1, 0}}, -1, {50, -20}}};
  for (const auto& [what, seen, mirror, place] : cases)
    for (const bool isOnSheet : {false, true})
      for (const QORListValQORBaseUnknown_var& picked :
           {QORListValQORBaseUnknown_var{onFrame, datum, frame, width}, {onFrame, datum}}) {
        SCOPED_TRACE(std::string(what) + (isOnSheet ? ", on a sheet" : ", on the part") +
                     (picked.Size() == 2 ? ", alone" : ""));
        const QORIView_var view = isOnSheet ? sheet.Show(plate.GetRoot(), seen)
                                            : QORDrawingServices::New3DView(plate.tool->GetFeatContainer(), seen);
        // Picks either the whole chains or just their two outer ends. With two entries, the frame
        // and the dimension that they hang on are left behind.
        QORClipboard::Copy(picked);
        std::vector<QORIDrwEltWithLeader_var> copies;
        // Dimensions are left out, even where they have leaders. The frame on the frame and the
        // datum were picked first, and are expected as the first two copies in that order.
        for (const QORBaseUnknown_var& copy : QORClipboard::Paste(view))
          if (QORIDrwEltWithLeader_var(copy) && !QORIDrwDimDimension_var(copy)) copies.emplace_back(copy);
        ASSERT_GE(copies.size(), 2u);
        // Holds with and without the dimension: a datum that is copied alone keeps its place on
        // the part, and merely loses its tie.
        EXPECT_LT(copies[1]->GetLeader(1)->GetPoint(1).DistanceTo(place), 1e-6);
        // A leader has to be free exactly when the element it hung on wasn't copied along.
        for (const int i : {0, 1})
          EXPECT_EQ(copies[i]->GetLeader(1)->GetLeaderState() != 0, picked.Size() == 2) << "free";
        EXPECT_LT((getWay(copies[0]) - QORMathVector2D(mirror * ofFrame.x, ofFrame.y)).Norm(), 1e-6);
        EXPECT_LT((getWay(copies[1]) - QORMathVector2D(mirror * ofDatum.x, ofDatum.y)).Norm(), 1e-6);
      }
}

// A view may show the part alone, and another one as a component that lies elsewhere: what is copied from the one into
// the other stands at the same place of the part, with its text beside it.
TEST_F(AnnotatedComponent, SharesItsAnnotationsWithViewsOfThePartAlone) {
  const struct {
    const char* what;
    QORMathTransformation place;
  } cases[] = {{"moved", At(150, 20)}, {"turned", TurnedAt(150, 20)}};
  const auto getMiddle = [](const QORIDrwAnnotationComponent_var& text) {
    QORMathPoint2D corners[4];
    text->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
    return corners[0] + (corners[3] - corners[0]) / 2;
  };
  // A second drawing as a target, so that copies are also carried from one document to another.
  const Sheet other;
  for (const auto& [what, place] : cases)
    for (const bool isFromPart : {true, false})
      for (const Sheet* target : {&sheet, &other}) {
        SCOPED_TRACE(std::string(what) + (isFromPart ? ", from the part" : ", to the part") +
                     (target == &other ? ", in another drawing" : ""));
        // A new assembly for each round, because its component is moved at the end and would
        // otherwise disturb the rounds after it.
        const QORIProduct_var assembly = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                              component = QORProductBuilder::AddInstance(assembly, plate.document, place);
        const QORIView_var from = sheet.Show(isFromPart ? plate.GetRoot() : assembly, Sheet::Top()),
                           to = target->Show(isFromPart ? assembly : plate.GetRoot(), Sheet::Top());
        // Where the part lies in the view that is copied from, and where in the other. The way
        // leads from the first to the second: it is the component's position when copying from the
        // part, and its inverse when copying to the part.
        const QORMathTransformation before = isFromPart ? QORMathTransformation() : place,
                                    now = isFromPart ? place : QORMathTransformation(), way = now * before.Inverse();
        const auto see = [](const QORMathTransformation& seen, const QORMathPoint2D& onPart) {
          const QORMathPoint there = seen * QORMathPoint(onPart.x, onPart.y, 0);
          return QORMathPoint2D(there.x, there.y);
        };
        // Looks up a line of the source view by a point on the part, which is first taken to where
        // that view shows it. Gives null if no line passes there.
        const auto find = [&](const QORMathPoint2D& onPart) -> QORIDrawItem_var {
          for (const QORIDrawItem_var& item : Sheet::ItemsOf(from)) {
            const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
            if (drawn.GetObject() && drawn.GetObject()->DistanceWithPoint(see(before, onPart)) < 1e-6) return item;
          }
          return nullptr;
        };
        const QORIDrawItem_var hole = find(tip);
        // The drawn line leads back to its edge and body, and together with its product they name
        // the rim of this very component.
        const QORIBRepAccess_var access = QORFields(hole).GetObject("Cell");
        const QORBaseUnknown_var connector = QORDrwConnectorFactory::CreateDrwConnector(
            sheet.GetContainer(), hole->GetProduct(), access->GetCell(), access->GetBody(), from);
        const QORMathPoint2D end = see(before, tip);
        // The element to point at may be a drawn line, a connector or another frame. Different
        // heights keep the three texts apart.
        const auto makeFrame = [&](const QORBaseUnknown_var& pointed, double height) {
          const QORIDrwGDT_var frame = QORDrwGDTFactory(from).CreateGDT(end.x, end.y);
          frame->SetToleranceType(1, 10);
          frame->SetTolerance(1, 1, "0.1", 0);
          frame->SetPosition(end.x + 20, end.y + height);
          EXPECT_EQ(QORIDrwEltWithLeader_var(frame)->GetLeader(1)->SetPointedElement(pointed), S_OK);
          return frame;
        };
        QORUnicodeString name = "A";
        const QORIDrwEltWithLeader_var balloon =
            QORDrwBalloonFactory(from).CreateBalloon(end.x, end.y, end.x + 30, end.y + 10, name);
        ASSERT_EQ(balloon->GetLeader(1)->SetPointedElement(hole), S_OK);
        // The declarators run from left to right, so frame exists by the time hanging is tied to
        // it.
        const QORIDrwGDT_var frame = makeFrame(hole, 50), tied = makeFrame(connector, 30),
                             hanging = makeFrame(frame, 70);
        const QORIDrwDimDimension_var width = CreateDimension(
            from, DrwDimDistance, {{find({0, 20}), see(before, {0, 20})}, {find({100, 20}), see(before, {100, 20})}},
            see(before, {50, -20}));
        const QORIDrwDimDimension_var widthCopy = Copy(width, to);
        std::vector<std::pair<QORBaseUnknown_var, QORBaseUnknown_var>> texts;
        for (const QORBaseUnknown_var& each :
             {QORBaseUnknown_var(balloon), QORBaseUnknown_var(frame), QORBaseUnknown_var(tied)})
          texts.emplace_back(each, Copy(each, to));
        // Kept out of the pairs, because its leader ends on another frame and not on the rim. It
        // is copied without that frame.
        const QORIDrwEltWithLeader_var hangingCopy = Copy(hanging, to);
        // The argument is how far the component has moved since the copies were made, in
        // coordinates of the target view.
        const auto expect = [&](const QORMathVector2D& moved) {
          for (const Sheet* each : {&sheet, target}) ASSERT_EQ(QORUpdateContainer(each->GetContainer()), S_OK);
          for (const auto& [original, copy] : texts) {
            const QORIDrwEltWithLeader_var text = copy;
            ASSERT_TRUE(text);
            // Here the whole place is taken over to the other view, with the turn: a text to the
            // right of its hole stands above it once the part is turned by a quarter.
            const QORMathPoint middle = way * QORMathPoint(getMiddle(original).x, getMiddle(original).y, 0);
            EXPECT_LT(text->GetLeader(1)->GetPoint(1).DistanceTo(see(now, tip) + moved), 1e-6);
            // After a move, just the end of the leader is compared, not the place of the text.
            if (moved == QORMathVector2D()) {
              EXPECT_LT(getMiddle(copy).DistanceTo({middle.x, middle.y}), 1e-6) << "beside its leader";
            }
          }
          ASSERT_TRUE(widthCopy);
          EXPECT_FALSE(IsMarked(widthCopy));
          QORMathPoint2D ends[2], middle;
          widthCopy->GetDimensionLine()->GetDimLinePoints(&ends[0].x, &ends[1].x, &middle.x);
          EXPECT_LT((ends[0] + (ends[1] - ends[0]) / 2).DistanceTo(see(now, {50, -20}) + moved), 1e-6);
        };
        expect({});
        ASSERT_TRUE(hangingCopy);
        EXPECT_LT(hangingCopy->GetLeader(1)->GetPoint(1).DistanceTo(
                      see(way, QORIDrwEltWithLeader_var(hanging)->GetLeader(1)->GetPoint(1))),
                  1e-6);
        // When copying to the part, the target shows the part alone, and moving a component
        // wouldn't shift anything there.
        if (!isFromPart) continue;
        // The shift stands on the left, so it applies after the position and runs along the axes
        // of the assembly. A turned component also moves by (10, 5) in the view, as the next check
        // expects.
        QORProductBuilder::Move(component, QORMathTransformation({}, {10, 5, 0}) * place);
        expect({10, 5});
      }
}

// Of several components, a copy belongs to the one that it lies on. Where it lies on none, a note has no tie, and a
// dimension isn't made.
TEST_F(AnnotatedComponent, IsTheOneThatIsMeant) {
  const QORIDrwDimDimension_var diameter = Measure(DrwDimDiameter, {rim}, {45, 60});
  const QORIDrwEltWithLeader_var note = MakeWithLeaders(plane)[0];
  // At the place where the copies land, around (25, 30), just the second component has its hole.
  // The rim point of the turned one is at (300 - 30, 31) = (270, 31).
  const QORIProduct_var turned = QORProductBuilder::AddInstance(root, plate.document, TurnedAt(300, 0)),
                        other = QORProductBuilder::AddInstance(root, plate.document, At(0, 0));
  const QORIView_var view = sheet.Show(root, Sheet::Top());
  const QORIDrwEltWithLeader_var onOther = Copy(note, view);
  ASSERT_TRUE(onOther && Copy(diameter, view));
  QORProductBuilder::Move(other, At(0, 100));
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // Proves which component was taken: the leader followed the one that was moved up by 100, from
  // (31, 30) to (31, 130).
  EXPECT_EQ(onOther->GetLeader(1)->GetPoint(1), QORMathPoint2D(31, 130));

  // Emptied so that the message read below comes from the paste that follows. By now neither
  // component has its hole near (25, 30).
  QORLog::Clear();
  EXPECT_FALSE(Copy(diameter, view));
  EXPECT_EQ(QORLog::Lines("shown").back(), "This dimension can't be pasted here.");
  // In contrast to the dimension, the note is still made. Its leader is free and ends where it did
  // on the part.
  const QORIDrwEltWithLeader_var free = Copy(note, view);
  ASSERT_TRUE(free);
  EXPECT_TRUE(free->GetLeader(1)->GetLeaderState()) << "free";
  EXPECT_EQ(free->GetLeader(1)->GetPoint(1), tip);
}

}  // namespace

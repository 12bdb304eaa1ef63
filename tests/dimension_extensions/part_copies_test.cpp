// Copies of dimensions of a part: they follow the part wherever a view shows it, and keep their look in an exported
// drawing.
#include <cmath>
#include <memory>

#include "host/drawing/commands.h"
#include "host/drawing/thread.h"
#include "host/features/copy_paste.h"
#include "host/part/brep_access.h"
#include "interfaces/view_context.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "tests/creation/part_scene.h"
#include "tests/dimension_extensions/look.h"

namespace {

// Checks what a pasted dimension shows once the part behind it changes, and what its original
// keeps. A test measures the plate in a view, sends the dimension or its whole view through the
// clipboard or an export, and compares values or looks. Widen then changes the plate and updates
// both sheets: a copy that follows the part shows the new size, a loose one the old. Measure and
// FindItem work in the shared `view`, so some tests assign it before they call them. The second
// sheet stands for another drawing.
class PartDimensionCopiesTest : public PartDimension {
 protected:
  // One object fills the three handles of a Dimension, which are different interfaces of it.
  // Nothing is asserted here, so a test has to check `feature` before it relies on the result.
  Dimension Measure(QORDrwDimType kind, const std::vector<Pick>& picks, const QORMathPoint2D& place) const {
    const QORIDrwDimDimension_var made = Create(kind, picks, place);
    return {made, made, made};
  }
  // Takes the first pasted object that has the dimension interface and passes over others. An
  // empty Dimension means that none arrived, which some tests expect.
  static Dimension Paste(const QORBaseUnknown_var& object, const QORBaseUnknown_var& target) {
    EXPECT_EQ(QORClipboard::Copy({object}), S_OK);
    for (const QORBaseUnknown_var& pasted : QORClipboard::Paste(target))
      if (QORIDrwDimDimension_var(pasted)) return {pasted, pasted, pasted};
    return {};
  }
  // The plate shrinks from 100 to 90 in x and stays 60 high, while its left hole grows from 12 to
  // 16. A width that follows then reads 90 and a diameter 16; a copy without the part keeps 100 or
  // 12. Only the two sheets are updated, so what lies elsewhere has to be updated by its test.
  void Widen() const {
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
    Plate::SetDiameter(plate.left, 16);
    for (const Sheet* each : {&sheet, &other}) EXPECT_EQ(QORUpdateContainer(each->GetContainer()), S_OK);
  }

  const Sheet other;
  // These come after `other` because otherView is made from it, and members are initialised in the
  // order of their declaration.
  const QORIView_var secondView = sheet.Show(plate.GetRoot(), Sheet::Top()),
                     otherView = other.Show(plate.GetRoot(), Sheet::Top());
};

TEST_F(PartDimensionCopiesTest, FollowThePart) {
  // The left hole has its centre at (25, 30) and a radius of 6, so (31, 30) picks its rim. The
  // width runs between the edges at x = 0 and x = 100.
  const Dimension width = Measure(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10}),
                  diameter = Measure(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  ASSERT_TRUE(width.feature && diameter.feature);
  std::vector<std::pair<Dimension, Dimension>> copies;
  for (const QORIView_var& target : {view, secondView, otherView}) {
    copies.emplace_back(Paste(width.feature, target), Paste(diameter.feature, target));
    for (const auto& [copy, original] : {std::pair(copies.back().first, width), {copies.back().second, diameter}}) {
      ASSERT_TRUE(copy.feature);
      EXPECT_EQ(copy.dimension->GetView(), target);
      ExpectLook(copy, GetLook(original));
    }
  }
  // Comes after the last paste, so that one change has to reach copies in three views and two
  // drawings.
  Widen();
  for (const auto& [copyOfWidth, copyOfDiameter] : copies) {
    EXPECT_NEAR(copyOfWidth.GetValue(), 90, 1e-6);
    EXPECT_NEAR(copyOfDiameter.GetValue(), 16, 1e-6);
  }
}

// As a note does that is pasted there.
TEST_F(PartDimensionCopiesTest, DoNotFollowAPartThatTheirViewDoesNotShow) {
  // A second part of the same shape: a copy finds edges and a hole at the same places there, yet
  // must not take them for those that it measured.
  const Plate another;
  EXPECT_TRUE(plate.MeasureWidth());
  const Dimension width = Measure(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10}),
                  diameter = Measure(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  // A third kind of source, made from a constraint of the part and not from picks in the view.
  // MeasureWidth has to come first, as it makes that constraint.
  const QORISpecObject_var offered = TakeOffered(plate, view, CstDistance);
  std::vector<std::pair<Dimension, double>> copies;
  for (const Sheet* each : {&sheet, &other}) {
    const QORIView_var target = each->Show(another.GetRoot(), Sheet::Top());
    copies.emplace_back(Paste(width.feature, target), 100);
    copies.emplace_back(Paste(diameter.feature, target), 12);
    copies.emplace_back(Paste(offered, target), 100);
  }
  Widen();
  // Shows that the change did reach the sheet; without this, copies that stay the same would prove
  // nothing.
  EXPECT_NEAR(width.GetValue(), 90, 1e-6);
  for (const auto& [copy, value] : copies) {
    ASSERT_TRUE(copy.feature);
    EXPECT_NEAR(copy.GetValue(), value, 1e-6) << "the part in its view is still what it was";
    EXPECT_FALSE(copy.IsMarked());
  }
}

// The sheet of a part has one plate for all of them: the gap between two isn't its width.
TEST_F(PartDimensionCopiesTest, KeepWhatLiesBetweenTwoComponentsOnTheSheetOfTheirPart) {
  // Places instances of the one plate document along x, so a change to the plate reaches the whole
  // row.
  const auto lineUp = [this](const std::vector<double>& places) {
    const QORIProduct_var row = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Row"));
    for (const double x : places) QORProductBuilder::AddInstance(row, plate.document, {{}, {x, 0, 0}});
    return row;
  };
  const QORIProduct_var row = lineUp({0, 130});
  // Keeps the view of the single plate before `view` is turned to the row, where Measure has to
  // pick.
  const QORIView_var part = view, another = sheet.Show(row, Sheet::Top());
  view = sheet.Show(row, Sheet::Top());
  // The plates span 0 to 100 and 130 to 230. So the gap is 130 - 100 = 30, the pitch from left
  // edge to left edge 130, and the width, taken on the second plate, 230 - 130 = 100.
  const Dimension gap = Measure(DrwDimDistance, {{{100, 20}}, {{130, 20}}}, {115, -10}),
                  pitch = Measure(DrwDimDistance, {{{0, 20}}, {{130, 20}}}, {50, -20}),
                  width = Measure(DrwDimDistance, {{{130, 20}}, {{230, 20}}}, {180, -10});
  ASSERT_TRUE(gap.feature && pitch.feature && width.feature);
  const Dimension copies[] = {Paste(gap.feature, part), Paste(pitch.feature, part), Paste(width.feature, part),
                              Paste(gap.feature, another), Paste(pitch.feature, another)};
  const auto expect = [&](const std::vector<double>& values) {
    for (std::size_t i = 0; i < values.size(); ++i) EXPECT_NEAR(copies[i].GetValue(), values[i], 1e-6) << "copy " << i;
  };
  expect({30, 130, 100, 30, 130});
  Widen();
  // On the single plate the gap and the pitch have nothing to follow and stay at 30 and 130, while
  // the width goes to 90. In the other view of the row the first plate now ends at 90, so the gap
  // grows to 130 - 90 = 40. The pitch joins two left edges and stays.
  expect({30, 130, 90, 40, 130});
  // Plates of 90 at 500, 700 and 950 leave gaps of 110 and 160. Neither can be preferred, so no
  // dimension is pasted.
  const QORIView_var otherRow = sheet.Show(lineUp({500, 700, 950}), Sheet::Top());
  EXPECT_FALSE(Paste(gap.feature, otherRow).feature) << "it may be between any of them";
}

// One between two plates came with its view, and was put on a single plate there.
TEST_F(PartDimensionCopiesTest, FollowThePartOnceTheyNoLongerLieBetweenTwoComponents) {
  const QORIProduct_var row = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Row"));
  for (const double x : {0, 130}) QORProductBuilder::AddInstance(row, plate.document, {{}, {x, 0, 0}});
  const QORIView_var part = view, assembly = sheet.Show(row, Sheet::Top());
  view = assembly;
  ASSERT_TRUE(Measure(DrwDimDistance, {{{100, 20}}, {{130, 20}}}, {115, -10}).feature);
  ASSERT_EQ(QORClipboard::Copy({assembly}), S_OK);
  // The copy of the view goes under the same father as the view itself. `view` has to be this copy
  // before FindItem is called below, as the new ends are looked up there.
  view = QORClipboard::Paste(QORFeature::Of(assembly)->GetFather())[1];
  QORListValQORBaseUnknown_var annotations;
  QORIAnnAnnotationSet_var(view)->ListAnnotations(annotations);
  ASSERT_EQ(annotations.Size(), 1);
  const QORBaseUnknown_var width = annotations[1];
  // Both new ends lie on the first plate, at x = 0 and x = 100: what was a gap of 30 is now a
  // width of 100.
  EXPECT_EQ(QORIDrwDimDimensionMdl_var(width)->Reroot({}, {FindItem({0, 20}), FindItem({100, 20})}, nullptr), S_OK);
  // A copy of a gap would keep its value on the single plate. This one has to reach 90, so what
  // counts is where the ends lie now, not where they lay when the dimension was made.
  const Dimension copy = Paste(width, part);
  ASSERT_TRUE(copy.feature);
  Widen();
  EXPECT_NEAR(copy.GetValue(), 90, 1e-6);
}

// They have lines of their own in place of the part, and so has one that was isolated beside another dimension on the
// same connectors.
TEST_F(PartDimensionCopiesTest, MeasureToTheCentreOfTheHoleThatTheyArePutOnWithoutTheirPart) {
  const Plate another;
  // Runs from the edge at x = 0 to the axis of the left hole at x = 25.
  const Dimension original = Measure(DrwDimDistance, {{{0, 20}}, {{31, 30}, AnnPickAxis}}, {10, -10});
  QORDimensionDefinition record(DrwDimDistance);
  int i = 0;
  // Builds a second dimension on the connectors of the first. The edge comes first and the hole
  // second, so only the second is recorded as picked by its axis.
  for (const QORBaseUnknown_var& connector : QORICst_var(original.dimension->GetDimCst())->GetElementList()) {
    record.SetDimElement(i, connector, {}, i ? AnnPickAxis : AnnPickElement);
    ++i;
  }
  record.SetLocationPoint({10, -20});
  QORIDrwDimDimension_var beside;
  ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&record, beside.Receive()), S_OK);
  // Isolates only this one; the original still has its part when it is pasted further down.
  EXPECT_EQ(QORIIsolate_var(beside)->Isolate(0), S_OK);

  std::vector<Dimension> loose{{beside, beside, beside}};
  // Each round copies the dimension added last, so the one in the other drawing is a copy of a
  // copy.
  for (const Sheet* each : {&sheet, &other})
    loose.push_back(Paste(loose.back().feature, each->Show(another.GetRoot(), Sheet::Top())));
  // Joins the last copy on the other sheet, but comes straight from a dimension that still has its
  // part.
  loose.push_back(Paste(original.feature, loose.back().dimension->GetView()));
  // Closing and loading the drawing makes the two copies in it be read back, so the pick on the
  // axis has to survive that as well.
  QORDocument* const drawing = QORILinkableObject_var(other.drawing)->GetDocument();
  drawing->Close();
  drawing->Load();
  for (const Dimension& each : loose) {
    ASSERT_TRUE(each.feature);
    // FindItem looks in `view`, and these dimensions lie in different views.
    view = each.dimension->GetView();
    // (80, 30) lies on the rim of the right hole, whose centre is at x = 70. A value of 70 and not
    // 80 shows that the dimension still remembers to go to the centre.
    EXPECT_EQ(each.model->Reroot({}, {FindItem({0, 20}), FindItem({80, 30})}, nullptr), S_OK);
    EXPECT_NEAR(each.GetValue(), 70, 1e-6);
  }
}

TEST_F(PartDimensionCopiesTest, LeaveItToTheOriginalToDriveALineBesideThePart) {
  const QORMathPoint2D start(130, 0), end(130, 50), onLine(130, 30), onEdge(100, 20), place(115, 70);
  // A line drawn in the view itself, 30 away from the plate's edge at x = 100.
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
  QORAnnSelection drawn(view, line, nullptr, &onLine, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
  const auto seen = Select(view, {FindItem(onEdge), onEdge});
  const QORIDrwDimDimension_var gap =
      QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, {seen.get(), &drawn}, &place.x, DrwDimProjectedMeasure,
                                                DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false);
  ASSERT_TRUE(gap);
  // In this mode the dimension sets the geometry in place of reading it.
  QORICst_var(gap)->SetMode(QORCstVal_Mode_Constrained);
  const Dimension copy = Paste(gap, view);
  ASSERT_TRUE(copy.feature);
  // For a gap of 50 the line has to go from x = 130 to x = 150. A copy that drove as well would
  // hold its own 30 against that; one that only measures reads 50 too.
  QORAnnDrivingDimServices::SetDrivingValue(gap, 50);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_NEAR(gap->GetValue()->GetValue(), 50, 1e-6);
  EXPECT_NEAR(copy.GetValue(), 50, 1e-6);
}

TEST_F(PartDimensionCopiesTest, FollowTheirThreadWhereItIsSeenLikeThat) {
  // Sets the key together with the diameter, as the text of a dimension is expected to show the
  // one and its value the other.
  const auto setThread = [this](const char* key, double diameter) {
    QORFields(plate.left).SetText("ThreadKey", key);
    Plate::SetDiameter(plate.left, diameter);
    for (const Sheet* each : {&sheet, &other}) EXPECT_EQ(QORUpdateContainer(each->GetContainer()), S_OK);
  };
  setThread("M12", 12);
  // Three quarters of a circle of radius 6 about the centre of the left hole, added with the hole
  // that it belongs to.
  const QORISpecObject_var thread = QORDrawnThreads::Add(view, {25, 30}, 6, 0, 1.5 * QORPI, plate.left);
  QORDimensionDefinition record(DrwDimDiameter);
  record.SetDimElement(0, thread, {}, AnnPickElement);
  record.SetLocationPoint({45, 30});
  QORVar<QORIDrwDimDimension> made;
  ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&record, made.Receive()), S_OK);
  // From the side the thread doesn't show as a circle, so that copy alone is expected to stay
  // behind.
  const struct {
    const char* what;
    QORIView_var view;
    bool follows;
  } targets[] = {{"its view", view, true},
                 {"another view", secondView, true},
                 {"another drawing", otherView, true},
                 {"from the side", sheet.Show(plate.GetRoot(), Sheet::Side()), false}};
  std::vector<Dimension> copies;
  for (const auto& target : targets) {
    SCOPED_TRACE(target.what);
    copies.push_back(Paste(made, target.view));
    ASSERT_TRUE(copies.back().feature);
    EXPECT_NEAR(copies.back().GetValue(), 12, 1e-6);
  }
  // Changed only once the four copies exist. Three go on to M16 and 16; the one seen from the side
  // keeps both M12 and 12, so its text and value still agree.
  setThread("M16", 16);
  for (std::size_t i = 0; i < copies.size(); ++i) {
    SCOPED_TRACE(targets[i].what);
    QORUnicodeString text;
    copies[i].model->GetStringValue(text);
    EXPECT_EQ(text, targets[i].follows ? "M16" : "M12");
    EXPECT_NEAR(copies[i].GetValue(), targets[i].follows ? 16 : 12, 1e-6);
    EXPECT_FALSE(copies[i].IsMarked());
  }
}

// By itself, it would run from centre to centre.
TEST_F(PartDimensionCopiesTest, OfAMemberOfARowRunAlongThatInEachView) {
  // Puts the centres at different heights, (25, 30) and (70, 40), so that the 45 along the row
  // differs from the distance between the centres, about 46.1.
  Plate::MoveHole(plate.right, 70, 40);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // Chains the edge at 0, the axes at 25 and 70 and the edge at 100, which makes members of 25, 45
  // and 30. Lists count from 1, so members[2] is the one between the holes.
  const QORIDrwDimSystem_var row =
      LineUp(DimSystemChained, {12, -15}, {{{0, 20}}, {{31, 30}, AnnPickAxis}, {{80, 40}, AnnPickAxis}, {{100, 20}}});
  QORListValQORBaseUnknown_var members;
  row->GetDimensions(members);
  ASSERT_EQ(members.Size(), 3);
  for (const double degrees : {0.0, 40.0, 90.0, 180.0})
    for (const bool isBehind : {false, true}) {
      SCOPED_TRACE(testing::Message() << degrees << (isBehind ? ", from behind" : ""));
      const double x = std::cos(degrees * QORDegreeToRadian), y = std::sin(degrees * QORDegreeToRadian);
      // (x, y, 0) turns the view within the plane of the plate, and this vector stands square to
      // it. Reversing it changes the side that is looked from: at 0 degrees it is (0, 1, 0) from
      // the front and (0, -1, 0) from behind.
      const QORMathVector upwards(isBehind ? y : -y, isBehind ? -x : x, 0);
      const Dimension copy = Paste(members[2], sheet.Show(plate.GetRoot(), {{0, 0, 0}, {x, y, 0}, upwards}));
      ASSERT_TRUE(copy.feature);
      EXPECT_NEAR(copy.GetValue(), 45, 1e-6);
      // Moves the hole by 5 in both directions: along the row that gives 75 - 25 = 50, between the
      // centres about 52.2.
      Plate::MoveHole(plate.right, 75, 45);
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      EXPECT_NEAR(copy.GetValue(), 50, 1e-6);
      // Goes back, since the copy of the next round is expected to start at 45.
      Plate::MoveHole(plate.right, 70, 40);
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    }
}

TEST_F(PartDimensionCopiesTest, OfCurvesMeasureOnInACopyOfTheirView) {
  const QORMathVector aslant(0, 0.5, std::sqrt(0.75));  // so that a rim is longer than it shows
  // `aslant` has length 1 and makes heights on the plate show at half their size. The centre of
  // the left hole, at y = 30, is therefore seen at 15, which is why the rim is picked at (31, 15).
  view = sheet.Show(plate.GetRoot(), {{0, 0, 0}, {1, 0, 0}, aslant});
  const QORMathPoint2D centre(150, 0), onArc(170, 0), place(180, 0);
  // Has a radius of 20 and runs from -1 to 1 radian, so its length is 20 * 2 = 40 whatever becomes
  // of the plate.
  const QORISpecObject_var arc = QORI2DWFFactory_var(view)->CreateCircle(&centre.x, 20, -1, 1);
  QORAnnSelection drawn(view, arc, nullptr, &onArc, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
  const QORIDrwDimDimension_var ofRim = Create(DrwDimLengthCurvilinear, {{{31, 15}}}, {35, 50}),
                                ofArc = QORDrwDimFactory(view).CreateDrwDimension(
                                    DrwDimLengthCurvilinear, {&drawn}, &place.x, DrwDimProjectedMeasure,
                                    DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false);
  ASSERT_TRUE(ofRim && ofArc);
  const double rim = ofRim->GetValue()->GetValue();
  EXPECT_NEAR(ofArc->GetValue()->GetValue(), 40, 1e-6);

  // Copies the view as a whole, so that the arc travels together with the dimension that measures
  // it.
  ASSERT_EQ(QORClipboard::Copy({view}), S_OK);
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(other.sheet);
  ASSERT_EQ(pasted.Size(), 1);
  Widen();
  QORListValQORBaseUnknown_var copies;
  QORIView_var(pasted[1])->GetAnnotationHolder()->ListMembers("QORIDrwDimDimension", copies);
  ASSERT_EQ(copies.Size(), 2);
  // The length of a rim grows with its diameter, from 12 to 16. Comparing with the value from
  // before Widen saves spelling out a length for the rim.
  EXPECT_NEAR(QORIDrwDimDimension_var(copies[1])->GetValue()->GetValue(), rim * 16 / 12, 1e-6);
  EXPECT_NEAR(QORIDrwDimDimension_var(copies[2])->GetValue()->GetValue(), 40, 1e-6);
  for (const QORIDrwDimDimension_var copy : copies) EXPECT_FALSE(IsMarked(copy));
}

// The line stands beside the frame, where the edges of the plate go on unseen.
TEST_F(PartDimensionCopiesTest, StartAtTheFrameOfTheirDetailInAnotherDrawing) {
  const QORMathPoint2D corner(100, 30);
  // The circle of radius 50 about (100, 30) bounds the detail. At the bottom edge, 30 below its
  // centre, it reaches 40 to either side, so that edge is seen only from x = 60 on.
  QORDrawingServices::MakeDetail(view, {QORI2DWFFactory_var(secondView)->CreateCircle(&corner.x, 50)});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // Its line at x = 40 is outside the frame, although the edges of the plate run on to x = 0. The
  // extension lines have to bridge the stretch from 60 to 40.
  const Dimension height = Measure(DrwDimDistance, {{{90, 0}}, {{90, 60}}}, {40, 30});
  const std::vector<double> look = GetLook(height);
  // Entry 6 is the x of the first extension line's foot: the value, the number of pieces and the
  // two end points come before it.
  ASSERT_NEAR(look[6], 60, 1e-6) << "the edge begins at the frame";
  // The circle was drawn in secondView, which isn't copied, so the pasted detail has to keep its
  // frame without it.
  ASSERT_EQ(QORClipboard::Copy({view}), S_OK);
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(other.sheet);
  ASSERT_EQ(pasted.Size(), 1);
  ASSERT_EQ(QORUpdateContainer(other.GetContainer()), S_OK);
  QORListValQORBaseUnknown_var copies;
  QORIView_var(pasted[1])->GetAnnotationHolder()->ListMembers("QORIDrwDimDimension", copies);
  ASSERT_EQ(copies.Size(), 1);
  ExpectLook({copies[1], copies[1], copies[1]}, look);
}

// A dimension deletes the connectors that it has beside its constraint, so a copy must not share them.
TEST_F(PartDimensionCopiesTest, HaveConnectorsOfTheirOwn) {
  const Dimension radius = Measure(DrwDimRadius, {{{80, 30}}}, {85, 50});
  // Two more connectors to what the radius measures. One becomes a limiting element, the other the
  // point where the foreshortened line begins, so neither belongs to the constraint.
  QORISpecObject_var made[2];
  for (QORISpecObject_var& connector : made)
    QORDrwConnectorFactory::DuplicateDrwConnector(radius.dimension->GetDimCst()->GetMeasuredObject(), connector, view);
  const auto& [limit, beginPoint] = made;
  radius.model->SetLimitingElements({limit}, 1);
  QORIAnnDimensionLineForeshortened_var(radius.GetLine())->SetForeshortened(1);
  QORDrwForshortenServices::SetBeginingPointReference(radius.feature, beginPoint);

  const Dimension copy = Paste(radius.feature, view);
  ASSERT_TRUE(copy.feature);
  QORListValQORBaseUnknown_var limits;
  QORBaseUnknown_var reference;
  copy.model->GetLimitingElements(limits);
  QORDrwForshortenServices::GetBeginingPointReference(copy.feature, reference);
  ASSERT_TRUE(limits.Size() == 1 && reference);
  // Compares the objects themselves, not where they lie: a copy at the same place still needs new
  // ones.
  EXPECT_FALSE(limits[1] == limit || reference == beginPoint);
  // Takes the copy's own limit along. Had the two dimensions shared it, the original would lose
  // its limit here.
  QORDeleteFeature(copy.feature);
  EXPECT_TRUE(limits[1]->IsNull());
  EXPECT_FALSE(limit->IsNull() || beginPoint->IsNull());
}

TEST_F(PartDimensionCopiesTest, LeaveTheConnectorsThatAnotherDimensionUses) {
  const Dimension first = Measure(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10});
  QORDimensionDefinition record(DrwDimDistance);
  int i = 0;
  // Gives the second dimension the very connectors of the first, so both constraints use them.
  for (const QORBaseUnknown_var& connector : QORICst_var(first.dimension->GetDimCst())->GetElementList())
    record.SetDimElement(i++, connector, {}, AnnPickElement);
  record.SetLocationPoint({50, -20});
  QORVar<QORIDrwDimDimension> second;
  ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&record, second.Receive()), S_OK);
  // If the connectors went with the first dimension, the second would have nothing left to follow
  // to 90.
  QORDeleteFeature(first.feature);
  Widen();
  EXPECT_NEAR(second->GetValue()->GetValue(), 90, 1e-6);
  EXPECT_FALSE(IsMarked(second));
}

// Views of 3D annotations lie in the part itself.
TEST_F(PartDimensionCopiesTest, ComeIntoOtherViewsOf3DAnnotations) {
  const QORIContainer_var part = plate.tool->GetFeatContainer();
  const QORIView_var inSpace = QORDrawingServices::New3DView(part, Sheet::Top()),
                     second = QORDrawingServices::New3DView(part, Sheet::Top());
  const QORListValQORBaseUnknown_var faces = plate.GetBody()->ListFaces();
  std::vector<QORBaseUnknown_var> walls;
  // Picks out the flat faces whose normal runs along x; the plate has two, at x = 0 and x = 100.
  // The round walls of the holes have no plane and are passed over.
  for (const QORFace_var face : faces)
    if (const QORPlane_var plane = face->GetSurface(); plane && plane->GetPlane().GetNormal().IsParallel({1, 0, 0}))
      walls.push_back(
          QORDrwConnectorFactory::CreateDrwConnector(part, plate.GetRoot(), face, plate.GetBody(), inSpace));
  ASSERT_EQ(walls.size(), 2u);

  // Two short lines at heights 20 and 30 serve only to create a dimension, which is then moved to
  // the walls. The first point of each pair is both the start of its line and the place of the
  // pick.
  const QORMathPoint2D corners[] = {{0, 20}, {10, 20}, {0, 30}, {10, 30}}, place(50, -10);
  // Owns the selections until the dimension is made, as that call gets bare pointers.
  std::vector<std::unique_ptr<QORAnnSelection>> drawn;
  for (int i = 0; i < 4; i += 2) {
    const QORISpecObject_var line = QORI2DWFFactory_var(inSpace)->CreateLine(&corners[i].x, &corners[i + 1].x);
    drawn.push_back(std::make_unique<QORAnnSelection>(inSpace, line, nullptr, &corners[i], AnnPickElement,
                                                      QORAnnConfiguration::AnnGvqConfig));
  }
  const QORIDrwDimDimension_var made = QORDrwDimFactory(inSpace).CreateDrwDimension(
      DrwDimDistance, {drawn[0].get(), drawn[1].get()}, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
      QORDrwDimFactory::Associative, 0, false);
  ASSERT_TRUE(made);
  const Dimension original{made, made, made};
  // Takes the dimension from the lines, 10 apart, to the walls, 100 apart.
  EXPECT_EQ(original.model->Reroot({}, {walls[0], walls[1]}, nullptr), S_OK);
  EXPECT_NEAR(original.GetValue(), 100, 1e-6);
  std::vector<Dimension> copies;
  for (const QORIView_var& target : {inSpace, second}) {
    copies.push_back(Paste(original.feature, target));
    ASSERT_TRUE(copies.back().feature);
    EXPECT_EQ(copies.back().dimension->GetView(), target);
    ExpectLook(copies.back(), GetLook(original));
  }
  Widen();
  for (const Dimension& copy : copies) {
    // Widen updates only the sheets, which these copies don't lie on.
    copy.feature->Update(nullptr);
    EXPECT_NEAR(copy.GetValue(), 90, 1e-6);
  }
}

// Answers PrepareObject with one fixed status and counts the calls, so a test can choose what the
// export does with connectors and see how often it asked.
class TestExportContext : public QORImplements<QORIZphPDFExportContext> {
  QOR_CLASS(TestExportContext, QORIZphPDFExportContext, QORImplementation)
 public:
  explicit TestExportContext(int status) : status_(status) {}
  HRESULT PrepareObject(QORBaseUnknown*, int& status) override {
    ++prepared;
    status = status_;
    return S_OK;
  }
  int prepared = 0;

 private:
  int status_;
};

TEST_F(PartDimensionCopiesTest, AreExportedAsTheyLook) {
  const Dimension width = Measure(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10});
  const std::vector<double> look = GetLook(width);
  constexpr int isolate = 1, leaveAlone = 2;
  for (const bool isWholeView : {false, true})
    for (const int status : {isolate, leaveAlone}) {
      SCOPED_TRACE(testing::Message() << (isWholeView ? "with its view, status " : "alone, status ") << status);
      // A new target for each round, so the one dimension expected in it can only come from this
      // export.
      const Scene exported;
      const auto context = QORVar<TestExportContext>::Adopt(new TestExportContext(status));
      QORListValQORBaseUnknown_var copies, dimensions;
      QORDrawingCommands::Export({isWholeView ? QORBaseUnknown_var(view) : QORBaseUnknown_var(width.feature)},
                                 exported.GetContainer(), QORDrawingCommands::ForPDF, context, copies);
      // With `isolate` the export asks about both ends of the width; with `leaveAlone` it asks
      // just once.
      EXPECT_EQ(context->prepared, status == leaveAlone ? 1 : 2) << "the connectors of the dimension";
      exported.GetContainer()->ListMembers("QORIDrwDimDimension", dimensions);
      ASSERT_EQ(dimensions.Size(), 1);
      const Dimension copy{dimensions[1], dimensions[1], dimensions[1]};
      if (status == isolate) ExpectLook(copy, look);
      // The original is updated once the copy is gone, to show that neither the export nor the
      // deletion took anything from it.
      QORDeleteFeature(copy.feature);
      width.feature->Update(nullptr);
      ExpectLook(width, look);
    }
  // An original that had been isolated would still look the same above; only a change of the plate
  // tells the difference.
  Widen();
  EXPECT_NEAR(width.GetValue(), 90, 1e-6) << "the original has kept its connectors";
}

TEST_F(PartDimensionCopiesTest, ShowWhatThePartOffers) {
  const QORISpecObject_var constraint = plate.MeasureWidth();
  ASSERT_TRUE(constraint);
  const QORIDrwDimDimension_var width = TakeOffered(plate, view, CstDistance);
  ASSERT_TRUE(width);
  const Dimension original{width, width, width};
  // Moves the line away from where it was offered, so the copies have to take over a placement
  // that the constraint doesn't give.
  original.dimension->MoveDimensionLine({50, -35}, DimSectorKept);

  const QORIView_var fromTheSide = sheet.Show(plate.GetRoot(), Sheet::Side());
  std::vector<Dimension> copies;
  for (const QORIView_var& target : {view, secondView, otherView}) {
    copies.push_back(Paste(original.feature, target));
    ASSERT_TRUE(copies.back().feature);
    EXPECT_EQ(copies.back().dimension->GetView(), target);
    ExpectLook(copies.back(), GetLook(original));
  }
  EXPECT_FALSE(Paste(original.feature, fromTheSide).feature) << "it has no length there";
  Widen();
  for (const Dimension& copy : copies) {
    copy.feature->Update(nullptr);
    EXPECT_NEAR(copy.GetValue(), 90, 1e-6);
  }
  // The constraint belongs to the part, and neither the pastes nor the one that was refused may
  // delete it.
  EXPECT_FALSE(constraint->IsNull());
}

}  // namespace

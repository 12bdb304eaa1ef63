// The dimensions that a part has itself, shown in a drawing.
#include "host/drawing/commands.h"
#include "host/drawing/constraints.h"
#include "host/drawing/generated_dimension.h"
#include "host/drawing/records.h"
#include "host/features/feature.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "host/part/brep_access.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDftAnalyserForDim.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/standard_scene.h"

namespace {

// A constraint of the part, between two of its sides, as the part offers it to the view.
QORVar<QORIDrwDimDimension> ShowOffered(const Plate& plate, const QORIView_var& view, int kind,
                                        const QORMathVector& firstNormal, const QORMathVector& secondNormal) {
  // An expectation and not an assertion, because the ASSERT macros return without a value and this
  // function has to return one. A failure here is recorded while the test goes on, so callers
  // check the result themselves with ASSERT_TRUE before they use it.
  EXPECT_TRUE(plate.Constrain(kind, firstNormal, secondNormal));
  return TakeOffered(plate, view, kind);
}
QORVar<QORIDrwDimDimension> ShowOfferedWidth(const Plate& plate, const QORIView_var& view) {
  // Both normals point along x, so the distance runs between two parallel sides of the plate, 100
  // apart at first.
  return ShowOffered(plate, view, CstDistance, {1, 0, 0}, {1, 0, 0});
}

TEST_F(PartDimension, ShowsWhatThePartOffers) {
  const QORIDrwDimDimension_var width = ShowOfferedWidth(plate, view);
  ASSERT_TRUE(width);
  EXPECT_EQ(width->GetView(), view);
  EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6);
  EXPECT_EQ(QORIDrwDimDimensionMdl_var(width)->GetCreationType(), GenStrong);

  // The profile begins with its start point. Each 1 after that is followed by the end of a
  // straight line, and the line back to the start isn't listed. The plate becomes 90 wide and
  // stays 60 high, so only the width can change the value.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORISpecObject_var(width)->Update(nullptr);
  EXPECT_NEAR(width->GetValue()->GetValue(), 90, 1e-6);
  EXPECT_FALSE(IsMarked(width));

  // Connected while the part isn't loaded yet, it waits for it.
  const QORIEarlySpec_var early = QORDrwDimServices::GetDimensionEarly(width);
  // Both handles are interfaces of the same early object: one makes the connection, the other is
  // what the document would call when its load mode changes.
  const QORIDrwSubscriber_var subscriber = early;
  const QORILoadModeListener_var listener = early;
  // The dimension is connected already, so that has to be undone first. Otherwise DoConnection
  // wouldn't meet the part in the load mode that is set next.
  subscriber->RemoveConnection();
  plate.document->SetLoadMode("QORPrtCont", true);
  ASSERT_EQ(subscriber->DoConnection(), S_OK);
  // Waiting counts as connected, although no link to the part exists yet, as the next checks show.
  EXPECT_TRUE(subscriber->IsConnected());
  QORBaseUnknown_var described;
  QORIDftGenDimInfo_var(QORISpecObject_var(width)->GetAttribute("GenDimInfo")->GetSpecObject())
      ->GetDescribedObject(described);
  ASSERT_TRUE(described);
  // Removing the link is the way to ask whether it is there: S_FALSE means that there was nothing
  // to remove.
  EXPECT_EQ(QORSpecRemoveINExternal(width, described), S_FALSE);
  plate.document->SetLoadMode("QORPrtCont", false);
  EXPECT_EQ(plate.document->RemoveListener(listener), S_FALSE) << "it heard what it waited for";
  // This removal succeeds and so takes the link away. Whatever needs the dimension to follow the
  // part has to come before it.
  EXPECT_EQ(QORSpecRemoveINExternal(width, described), S_OK) << "now it follows the part";
}

// In an assembly, its line stays at the part, and so it does when the axes of the view are laid anew.
TEST_F(PartDimension, GoesAlongWithTheComponentThatOffersIt) {
  QORDocument* const assembly = QORProductBuilder::CreateProduct("Assembly");
  const QORIProduct_var root = QORProductBuilder::GetRoot(assembly),
                        instance = QORProductBuilder::AddInstance(root, plate.document);
  // The view of the plate alone is replaced by one of the whole assembly, so that a move of the
  // component can be seen in it.
  view = sheet.Show(root, Sheet::Top());
  ASSERT_TRUE(plate.MeasureWidth());
  // The component is handed over and not the root, because the place of the line is to be kept
  // relative to it.
  QORDftAnalyserForDim analyser(view, CstDistance, sheet.GetContainer(), instance, plate.pad, nullptr, nullptr, nullptr,
                                nullptr);
  QORIDrwDimDimension_var width;
  ASSERT_EQ(analyser.CreateDimension(1, *width.Receive()), S_OK);
  // The starting point of all the heights below: the line lies 20 under the lower edge of the
  // plate, while the component is still at the origin.
  width->MoveDimensionLine({50, -20}, DimSectorKept);
  // The sheet is updated here, so each call judges the change made just before it. The lower x of
  // both ends is taken, so the direction of the line doesn't matter. An assertion that fails in
  // here only leaves the lambda, not the test.
  const auto expectAt = [&](double left, double height) {
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    const auto [start, end] = GetLineEnds(width);
    EXPECT_NEAR(std::min(start.x, end.x), left, 1e-6);
    EXPECT_NEAR(start.y, height, 1e-6);
    EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6);
  };
  // The component goes 20 to the right and 15 up: the left end comes to 0 + 20 = 20 and the line
  // to -20 + 15 = -5.
  QORProductBuilder::Move(instance, {{}, {20, 15, 0}});
  expectAt(20, -5);
  // Only the height of the plate grows, from 60 to 70. The lower edge stays where it is, and so
  // must the line.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 70, 1, 0, 70});
  expectAt(20, -5);
  // With the origin of the view 10 higher, everything is read 10 lower: -5 - 10 = -15. The line
  // hasn't moved against the part.
  view->GetGenerationData()->SetPlane({{0, 10, 0}, {1, 0, 0}, {0, 1, 0}});
  expectAt(20, -15);
  // Both moves are taken back before the next check, so the line must be at its first place again,
  // with nothing left over from the steps between.
  QORProductBuilder::Move(instance, {});
  view->GetGenerationData()->SetPlane(Sheet::Top());
  expectAt(0, -20);
}

// Seen from its end, a width would tell its size at a single point.
TEST_F(PartDimension, IsNotShownWhereItsSizeCannotBeSeen) {
  const QORIDrwDimDimension_var width = ShowOfferedWidth(plate, view);
  ASSERT_TRUE(width);
  const QORIView_var side = sheet.Show(plate.GetRoot(), Sheet::Side());
  QORDftAnalyserForDim analyser(side, CstDistance, sheet.GetContainer(), plate.GetRoot(), plate.pad, nullptr, nullptr,
                                nullptr, nullptr);
  // A new dimension is refused outright, whereas one that exists already is kept and marked, as
  // the loop below shows.
  QORIDrwDimDimension* refused = nullptr;
  EXPECT_EQ(analyser.CreateDimension(1, refused), E_FAIL);
  // The same view is turned to the side and then back to the top. The order matters: the second
  // round proves that the mark goes away again.
  for (const auto& [plane, isShown] : {std::pair(Sheet::Side(), false), {Sheet::Top(), true}}) {
    view->GetGenerationData()->SetPlane(plane);
    Sheet::Update(view);
    QORISpecObject_var(width)->Update(nullptr);
    EXPECT_EQ(!IsMarked(width), isShown);
    // Each round has its own fit, so the text has to be written anew in both. With one fit for
    // both, the second round would pass with the text of the first.
    const char* fit = isShown ? "H8" : "H7";
    width->SetAlphanumericTolerance(fit, "", 0, 0);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_EQ(ReadTexts(width), std::string("100") + fit) << "it has its new look all the same";
  }
  EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6);
}

// Whoever asks first has the new body made, while nobody holds the names of its faces.
TEST_F(PartDimension, FollowsAHoleThatSomebodyHasLookedAtBefore) {
  const QORListValQORBaseUnknown_var faces = plate.GetBody()->ListFaces();
  QORISpecObject_var offered;
  // The first face that isn't flat is the wall of one of the two holes. Which one depends on the
  // order of the list.
  for (const QORFace_var face : faces)
    if (!offered && !QORPlane_var(face->GetSurface()))
      offered = QORPartBuilder::AddConstraint(plate.pad, CstRadius, QORBRepDecodeCellInBody(face, plate.GetBody()));
  ASSERT_EQ(offered->Update(nullptr), 0);
  const QORIProduct_var root = plate.GetRoot();
  const QORIDrwDimDimension_var diameter = QORIDrwAnnotationFactory_var(view)->CreateDimension(
      DrwDimDiameter, offered, plate.pad, nullptr, root, 0, nullptr, 0, nullptr, plate.pad);
  ASSERT_TRUE(diameter);
  // Both holes get the new size, since the loop above doesn't tell which of them is measured.
  for (const QORISpecObject_var& hole : {plate.left, plate.right}) Plate::SetDiameter(hole, 16);
  // This check is also the step under test: it asks for the body after the change and before the
  // dimension does, and lets go of it at once.
  ASSERT_TRUE(plate.GetBody());
  QORISpecObject_var(diameter)->Update(nullptr);
  EXPECT_NEAR(diameter->GetValue()->GetValue(), 16, 1e-6);

  // An update of the part makes the body itself.
  for (const QORISpecObject_var& hole : {plate.left, plate.right}) Plate::SetDiameter(hole, 18);
  // The part goes first, so that its new body is there when the sheet reads it.
  QORUpdateContainer(plate.pad->GetFeatContainer());
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_NEAR(diameter->GetValue()->GetValue(), 18, 1e-6);
}

TEST_F(PartDimension, IsToldOfAnotherOrigin) {
  const QORIDrwDimDimension_var width = ShowOfferedWidth(plate, view);
  ASSERT_TRUE(width);
  // Gives the first of the two features together with the recorded object, read afresh from the
  // dimension at each call.
  const auto getOrigin = [&width] {
    QORIDftGenDimInfo_var info;
    QORISpecObject_var first, second;
    QORIDrwDimDimensionMdl_var(width)->GetGenDimInfo(reinterpret_cast<void**>(info.Receive()));
    EXPECT_EQ(info->GetFeatures(first, second), S_OK);
    return std::pair(first, info->GetRecordedObject());
  };
  const QORIProduct_var root = plate.GetRoot();
  EXPECT_EQ(QORDrwDimFactory::SetGenDimInfoData(width, plate.left, root, plate.pad), S_OK);
  EXPECT_EQ(getOrigin().first, plate.left);
  EXPECT_EQ(getOrigin().second, plate.pad);
  // Without a feature the call is refused, and the origin set before has to survive that.
  EXPECT_EQ(QORDrwDimFactory::SetGenDimInfoData(width, nullptr, root, nullptr), E_FAIL);
  EXPECT_EQ(getOrigin().first, plate.left);
  // The point lies on the rim of the left hole, whose centre is at 25 and whose radius is 6: 25 +
  // 6 = 31. This dimension comes from a pick and not from a constraint of the part, so it has no
  // origin to replace.
  const QORIDrwDimDimension_var picked = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  EXPECT_EQ(QORDrwDimFactory::SetGenDimInfoData(picked, plate.left, root, nullptr), E_FAIL) << "measures by itself";
}

TEST_F(PartDimension, TakesTheTolerancesOfThePart) {
  // The limits are set in the unit of the parameter and read in that of the drawing. Lengths stay
  // the same, while degrees become radians: -0.5 degrees is -pi / 360, and 1 degree is pi / 180.
  const struct {
    const char* what;
    QORIDrwDimDimension_var dimension;
    double low, high, shownLow, shownHigh;
  } cases[] = {
      {"in millimetres", ShowOfferedWidth(plate, view), -0.1, 0.3, -0.1, 0.3},
      {"in degrees", ShowOffered(plate, view, CstAngle, {1, 0, 0}, {0, 1, 0}), -0.5, 1, -QORPI / 360, QORPI / 180}};
  for (const auto& [what, dimension, low, high, shownLow, shownHigh] : cases) {
    SCOPED_TRACE(what);
    ASSERT_TRUE(dimension);
    constexpr int shown = 1, hidden = 0;
    // Other limits are put on the dimension first, so the check can only pass if those of the part
    // replace them. Here the upper one comes first, but SetValues below takes the lower one first.
    dimension->SetNumericalTolerance(0.7, -0.7, shown, hidden);
    QORIParmTolerance_var(dimension->GetDimCst()->GetParameter())->SetValues(low, high);
    // Marked as out of date by hand, so that the update has something to do.
    QORISpecObject_var(dimension)->SetUpToDate(0);
    QORISpecObject_var(dimension)->Update(nullptr);
    const QORIDrwDimTolerance_var tolerance = dimension->GetValue()->GetMainValueComponent()->GetTolerance();
    EXPECT_NEAR(tolerance->GetLowerValue(), shownLow, 1e-9);
    EXPECT_NEAR(tolerance->GetUpperValue(), shownHigh, 1e-9);
  }
}

TEST_F(PartDimension, LeavesItsSystemForAnotherView) {
  const QORIDrwDimDimension_var width = ShowOfferedWidth(plate, view);
  QORDimSystemDefinition definition;
  definition.SystemType = DimSystemStacked;
  // The width is the base of the new system and its only member, so once it leaves, the system is
  // empty.
  const QORIDrwDimSystem_var system = QORDrwDimSystemFactory(view).CreateDimSystem(width, definition);
  ASSERT_TRUE(system);
  const QORIView_var other = sheet.Show(plate.GetRoot(), Sheet::Top());
  width->MoveToView(other);
  EXPECT_EQ(width->GetView(), other);
  QORIDrwDimDimension_var base;
  EXPECT_EQ(system->GetBaseDimension(base.Receive()), E_FAIL) << "nobody is left";
}

TEST_F(PartDimension, StaysOnTheSheetWhenThePartOffersItNoMore) {
  // The constraint is made here and not through ShowOfferedWidth, because the test needs a handle
  // on it to delete it later.
  const QORISpecObject_var constraint = plate.MeasureWidth();
  ASSERT_TRUE(constraint);
  const QORIDrwDimDimensionMdl_var width = TakeOffered(plate, view, CstDistance);
  ASSERT_TRUE(width);
  // The edit and the update of the sheet share one undo step, so a single Undo takes back both the
  // change of the part and what the drawing made of it.
  const auto change = [&](const auto& edit) {
    QORUndoManager::Begin();
    edit();
    QORUpdateContainer(sheet.GetContainer());
    QORUndoManager::Commit();
  };
  // The text must read 100 in every state, even while the plate is 90 wide; just the mark may
  // differ.
  const auto expect = [&](bool isMarked) {
    QORIYqDimension_var drawn;
    ASSERT_EQ(width->GetLegacyDimension(drawn), S_OK);
    EXPECT_EQ(ReadTexts(width), "100");
    EXPECT_EQ(width->IsImpossibleUpdateColor(nullptr) != 0, isMarked);
  };
  change([&] { QORDeleteFeature(constraint); });
  expect(true);
  // With its constraint gone, the dimension has nothing to read the 90 from and keeps its last
  // value.
  change([&] { QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60}); });
  expect(true);
  // This takes back the profile only. The constraint is still deleted, so the mark has to stay.
  QORUndoManager::Undo();
  expect(true);
  // Now the constraint is back. No update follows, so the undo itself has to clear the mark.
  QORUndoManager::Undo();
  expect(false);
}

}  // namespace

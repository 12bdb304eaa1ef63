// Dimensions of a part: picked in a generated view, and following the part.
#include <cmath>

#include "host/drawing/commands.h"
#include "host/drawing/generated_dimension.h"
#include "host/drawing/records.h"
#include "host/features/feature.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "host/part/brep_access.h"
#include "host/sketch/constraints.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDftAnalyserForDim.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/standard_scene.h"

namespace {

TEST_F(PartDimension, FollowsThePart) {
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
    double before, after;
  } cases[] = {
      {"between the sides", DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10}, 100, 100},
      {"from the side to a hole", DrwDimDistance, {{{0, 20}}, {{31, 30}, AnnPickAxis}}, {12, -20}, 25, 30},
      {"between the holes", DrwDimDistance, {{{31, 30}, AnnPickAxis}, {{80, 30}, AnnPickAxis}}, {50, 70}, 45, 40},
      {"diameter", DrwDimDiameter, {{{31, 30}}}, {35, 50}, 12, 16},
      {"radius", DrwDimRadius, {{{80, 30}}}, {85, 50}, 10, 10}};
  std::vector<QORIDrwDimDimension_var> made;
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    made.push_back(Create(each.kind, each.picks, each.place));
    ASSERT_TRUE(made.back());
    EXPECT_NEAR(made.back()->GetValue()->GetValue(), each.before, 1e-9);
  }
  Plate::MoveHole(plate.left, 30, 30);
  Plate::SetDiameter(plate.left, 16);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (std::size_t i = 0; i < made.size(); ++i) {
    SCOPED_TRACE(cases[i].what);
    EXPECT_NEAR(made[i]->GetValue()->GetValue(), cases[i].after, 1e-9);
    EXPECT_FALSE(QORIDrwDimDimensionMdl_var(made[i])->IsImpossibleUpdateColor(nullptr));
  }
}

TEST_F(PartDimension, FollowsABodyThatWasRenamed) {
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  ASSERT_TRUE(diameter);
  QORFeature::Of(plate.tool)->SetName("Housing");
  Plate::SetDiameter(plate.left, 16);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(diameter->GetValue()->GetValue(), 16, 1e-9);
  EXPECT_FALSE(QORIDrwDimDimensionMdl_var(diameter)->IsImpossibleUpdateColor(nullptr));
}

TEST_F(PartDimension, StartsAtTheAxisOfAHoleThatIsSeenFromTheSide) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  for (const double outline : {19, 31}) {
    SCOPED_TRACE(outline);
    const Pick axis{{outline, 4}, AnnPickAxis};
    const QORIDrwDimDimension_var offset = Create(DrwDimDistance, {{{0, 4}}, axis}, {12, -20}),
                                  pitch = Create(DrwDimDistance, {axis, {{60, 4}, AnnPickAxis}}, {40, -20}),
                                  gap = Create(DrwDimDistance, {{{0, 4}}, {{outline, 4}}}, {12, -20});
    EXPECT_NEAR(offset->GetValue()->GetValue(), 25, 1e-6);
    EXPECT_NEAR(pitch->GetValue()->GetValue(), 45, 1e-6);
    EXPECT_NEAR(gap->GetValue()->GetValue(), outline, 1e-6) << "the outline itself";
    Plate::MoveHole(plate.left, 35, 30);
    Plate::SetDiameter(plate.left, 16);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(offset->GetValue()->GetValue(), 35, 1e-6);
    EXPECT_NEAR(pitch->GetValue()->GetValue(), 35, 1e-6);
    Plate::MoveHole(plate.left, 25, 30);
    Plate::SetDiameter(plate.left, 12);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  }
}

TEST_F(PartDimension, MeasuresWhatASectionCuts) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const double ends[] = {-5, 30, 105, 30};
  QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(ends, ends + 2);
  Sheet::Update(view);
  const QORIDrwDimDimension_var wall = Create(DrwDimDistance, {{{0, 4}}, {{19, 4}}}, {12, -20}),
                                web = Create(DrwDimDistance, {{{31, 4}}, {{60, 4}}}, {40, -20}),
                                length = Create(DrwDimLength, {{{10, 0}}}, {12, -10});
  ASSERT_TRUE(wall && web && length);
  EXPECT_NEAR(wall->GetValue()->GetValue(), 19, 1e-6);
  EXPECT_NEAR(web->GetValue()->GetValue(), 29, 1e-6);
  EXPECT_NEAR(length->GetValue()->GetValue(), 19, 1e-6);
  Plate::MoveHole(plate.left, 35, 30);
  Plate::SetDiameter(plate.left, 16);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(wall->GetValue()->GetValue(), 27, 1e-6);
  EXPECT_NEAR(web->GetValue()->GetValue(), 17, 1e-6);
  EXPECT_NEAR(length->GetValue()->GetValue(), 27, 1e-6);
}

// In an approximate view dimensions keep copies of the lines that it shows. They can't follow the part, and say so.
TEST_F(PartDimension, OfDrawnLinesIsMarkedWhenTheViewShowsThemNoMore) {
  for (const double shift : {0, -10}) {
    SCOPED_TRACE(shift == 0 ? "whole" : "broken");
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    constexpr int approximate = 2;
    view->GetGenerationData()->SetGenerationMode(approximate);
    if (shift != 0) QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, shift);
    Sheet::Update(view);
    const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100 + shift, 20}}}, {50, -20}),
                                  hole = Create(DrwDimDiameter, {{{31, 30}}}, {20, 80});
    ASSERT_TRUE(width && hole);
    const auto expect = [&](bool isWidthThere, bool isHoleThere, const char* when) {
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      EXPECT_EQ(!QORIDrwDimDimensionMdl_var(width)->IsImpossibleUpdateColor(nullptr), isWidthThere) << when;
      EXPECT_EQ(!QORIDrwDimDimensionMdl_var(hole)->IsImpossibleUpdateColor(nullptr), isHoleThere) << when;
      EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6) << when;
      EXPECT_NEAR(hole->GetValue()->GetValue(), 12, 1e-6) << when;
    };
    expect(true, true, "as they were made");
    Plate::SetDiameter(plate.right, 22);
    expect(true, true, "something else has changed");
    Plate::SetDiameter(plate.left, 14);
    expect(true, false, "with another hole");
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 110, 0, 1, 110, 60, 1, 0, 60});
    expect(false, false, "on another plate");
    Plate::SetDiameter(plate.left, 12);
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60});
    expect(true, true, "as it was");
    Plate::SetDiameter(plate.right, 20);
  }
}

// Places from which both ends of the bevel are as near, or one lies straight ahead.
TEST_F(PartDimension, OfAChamferMayStandAnywhere) {
  for (const double height : {10, 6, 17}) {
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 60 - height, 1, 90, 60, 1, 0, 60});
    Sheet::Update(view);
    const QORMathPoint2D start(100, 60 - height), bevel(-10, height), square(height, 10);
    for (const double along : {0.0, 0.5, 1.0})
      for (const double beside : {-5, 0, 5}) {
        const QORMathPoint2D place = start + along * (bevel - QORMathPoint2D()) + beside * (square - QORMathPoint2D());
        SCOPED_TRACE(testing::Message() << height << " high, at " << place.x << ' ' << place.y);
        const QORMathPoint2D middle = start + 0.5 * (bevel - QORMathPoint2D());
        EXPECT_TRUE(Create(DrwDimChamfer, {{middle}, {{100, 20}}}, place));
        EXPECT_TRUE(Create(DrwDimChamfer, {{middle}, {{50, 60}}, {{100, 20}}}, place));
      }
  }
}

TEST_F(PartDimension, StaysOutsideWhenWhatItMeasuresMoves) {
  const auto cutNotch = [&](double left) {
    const double right = left + 20;
    QORFields(plate.pad).SetReals(
        "Profile", {0, 0, 1, 100, 0, 1, 100, 60, 1, right, 60, 1, right, 45, 1, left, 45, 1, left, 60, 1, 0, 60});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  };
  cutNotch(40);
  const auto getPlace = [](const QORIDrwDimDimension_var& dimension) {
    QORMathPoint2D start, unused;
    dimension->GetDimensionLine()->GetDimLinePoints(&start.x, &unused.x, nullptr);
    return start.x;
  };
  const Pick floor{{50, 45}}, bottom{{50, 0}}, wall{{40, 50}};
  const auto within = Create(DrwDimDistance, {floor, bottom}, {30, 20});
  std::vector<std::pair<QORIDrwDimDimension_var, double>> outside;
  for (const double place : {-10, 110}) {
    outside.emplace_back(Create(DrwDimDistance, {floor, bottom}, {place, 20}), place);
    outside.emplace_back(Create(DrwDimLength, {wall}, {place, 50}), place);
  }
  for (const double left : {70, 10, 40}) {
    SCOPED_TRACE(left);
    cutNotch(left);
    for (const auto& [dimension, place] : outside) EXPECT_NEAR(getPlace(dimension), place, 1e-4);
    EXPECT_NEAR(getPlace(within), left - 10, 1e-6) << "beside the notch";
  }
}

// Placed beside the normal of the bevel, its arrow stands where the bevel would go on: a line leads there.
TEST_F(PartDimension, OfAChamferIsLedToFromTheBevel) {
  ASSERT_EQ(ImportStandard(sheet), S_OK);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 50, 1, 90, 60, 1, 0, 60});
  Sheet::Update(view);
  const QORMathPoint2D corner(100, 50);
  const QORMathDirection2D onwards(1, -1), outwards(1, 1);
  for (const double beside : {-7.0, 0.5, 1.5, 2.5, 10.0}) {
    SCOPED_TRACE(beside);
    const QORIDrwDimDimensionMdl_var made =
        Create(DrwDimChamfer, {{{95, 55}}, {{50, 60}}, {{100, 20}}}, corner + beside * onwards + 12 * outwards);
    ASSERT_TRUE(made);
    const LegacyDimensionLayout& layout = GetLayout(made);
    ASSERT_EQ(layout.symbols.size(), 1u);
    EXPECT_NEAR(layout.symbols[0].tip.DistanceTo(corner + beside * onwards), 0, 1e-6);
    ASSERT_EQ(layout.extensionLines.size(), beside > 0 ? 1u : 0u);
    if (beside < 0) continue;
    constexpr double gap = 2;
    EXPECT_LE((layout.extensionLines[0].p1 - corner) * onwards, std::min(gap, beside) + 1e-6);
    EXPECT_GE((layout.extensionLines[0].p2 - corner) * onwards, beside - 1e-6);
  }
}

// The break takes the centre of the left hole and all to its left, or its middle.
TEST_F(PartDimension, OfAHoleLiesOnWhatABreakLeavesOfIt) {
  for (const auto& [from, to] : {std::pair(11.0, 26.0), std::pair(21.0, 27.0)}) {
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    const double shift = from - to + 3;
    QORDrawingServices::AddBreak(view, {from, 0}, {to, 0}, 0, shift);
    Sheet::Update(view);
    const QORMathPoint2D right(31 + shift, 30);
    for (const QORDrwDimType kind : {DrwDimRadius, DrwDimDiameter})
      for (const QORMathPoint2D& place : {QORMathPoint2D(0, 10), {25, 60}, {50, 35}, {12, 45}}) {
        SCOPED_TRACE(testing::Message() << "from " << from << ", kind " << kind << ", at " << place.x);
        const QORIDrwDimDimension_var made = Create(kind, {{right}}, place);
        ASSERT_TRUE(made);
        EXPECT_NEAR(made->GetValue()->GetValue(), kind == DrwDimRadius ? 6 : 12, 1e-6);
        QORMathPoint2D ends[2], feet[2];
        unsigned shown[2] = {};
        made->GetDimensionLine()->GetDimLinePoints(&ends[0].x, &ends[1].x, nullptr);
        made->GetExtensionLine()->GetExtLinePoints(&feet[0].x, &feet[1].x, nullptr);
        QORIDrwDimDimensionMdl_var(made)->GetExtLinesVisibility(&shown[0], &shown[1]);
        for (int i = kind == DrwDimRadius; i < 2; ++i) {
          EXPECT_TRUE(FindItem(feet[i])) << "foot " << i;
          EXPECT_TRUE(shown[i] == LegacyShown || FindItem(ends[i])) << "end " << i;
        }
      }
  }
}

// A constraint of the part, between two of its sides, as the part offers it to the view.
QORVar<QORIDrwDimDimension> ShowOffered(const Plate& plate, const QORIView_var& view, int kind,
                                        const QORMathVector& firstNormal, const QORMathVector& secondNormal) {
  EXPECT_TRUE(plate.Constrain(kind, firstNormal, secondNormal));
  return TakeOffered(plate, view, kind);
}
QORVar<QORIDrwDimDimension> ShowOfferedWidth(const Plate& plate, const QORIView_var& view) {
  return ShowOffered(plate, view, CstDistance, {1, 0, 0}, {1, 0, 0});
}

TEST_F(PartDimension, ShowsWhatThePartOffers) {
  const QORIDrwDimDimension_var width = ShowOfferedWidth(plate, view);
  ASSERT_TRUE(width);
  EXPECT_EQ(width->GetView(), view);
  EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6);
  EXPECT_EQ(QORIDrwDimDimensionMdl_var(width)->GetCreationType(), GenStrong);

  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORISpecObject_var(width)->Update(nullptr);
  EXPECT_NEAR(width->GetValue()->GetValue(), 90, 1e-6);
  EXPECT_FALSE(QORIDrwDimDimensionMdl_var(width)->IsImpossibleUpdateColor(nullptr));

  // Connected while the part isn't loaded yet, it waits for it.
  const QORIEarlySpec_var early = QORDrwDimServices::GetDimensionEarly(width);
  const QORIDrwSubscriber_var subscriber = early;
  const QORILoadModeListener_var listener = early;
  subscriber->RemoveConnection();
  plate.document->SetLoadMode("QORPrtCont", true);
  ASSERT_EQ(subscriber->DoConnection(), S_OK);
  EXPECT_TRUE(subscriber->IsConnected());
  QORBaseUnknown_var described;
  QORIDftGenDimInfo_var(QORISpecObject_var(width)->GetAttribute("GenDimInfo")->GetSpecObject())
      ->GetDescribedObject(described);
  ASSERT_TRUE(described);
  EXPECT_EQ(QORSpecRemoveINExternal(width, described), S_FALSE);
  plate.document->SetLoadMode("QORPrtCont", false);
  EXPECT_EQ(plate.document->RemoveListener(listener), S_FALSE) << "it heard what it waited for";
  EXPECT_EQ(QORSpecRemoveINExternal(width, described), S_OK) << "now it follows the part";
}

// Seen from its end, a width would tell its size at a single point.
TEST_F(PartDimension, IsNotShownWhereItsSizeCannotBeSeen) {
  const QORIDrwDimDimension_var width = ShowOfferedWidth(plate, view);
  ASSERT_TRUE(width);
  const QORIView_var side = sheet.Show(plate.GetRoot(), Sheet::Side());
  QORDftAnalyserForDim analyser(side, CstDistance, sheet.GetContainer(), plate.GetRoot(), plate.pad, nullptr, nullptr,
                                nullptr, nullptr);
  QORIDrwDimDimension* refused = nullptr;
  EXPECT_EQ(analyser.CreateDimension(1, refused), E_FAIL);
  for (const auto& [plane, isShown] : {std::pair(Sheet::Side(), false), {Sheet::Top(), true}}) {
    view->GetGenerationData()->SetPlane(plane);
    Sheet::Update(view);
    QORISpecObject_var(width)->Update(nullptr);
    EXPECT_EQ(!QORIDrwDimDimensionMdl_var(width)->IsImpossibleUpdateColor(nullptr), isShown);
  }
  EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6);
}

// Whoever asks first has the new body made, while nobody holds the names of its faces.
TEST_F(PartDimension, FollowsAHoleThatSomebodyHasLookedAtBefore) {
  QORListValQORBaseUnknown_var faces;
  plate.GetBody()->ListCells(2, faces);
  QORISpecObject_var offered;
  for (const QORFace_var face : faces)
    if (!offered && !QORPlane_var(face->GetSurface()))
      offered = QORPartBuilder::AddConstraint(plate.pad, CstRadius, QORBRepDecodeCellInBody(face, plate.GetBody()));
  ASSERT_EQ(offered->Update(nullptr), 0);
  const QORIProduct_var root = plate.GetRoot();
  const QORIDrwDimDimension_var diameter = QORIDrwAnnotationFactory_var(view)->CreateDimension(
      DrwDimDiameter, offered, plate.pad, nullptr, root, 0, nullptr, 0, nullptr, plate.pad);
  ASSERT_TRUE(diameter);
  for (const QORISpecObject_var& hole : {plate.left, plate.right}) Plate::SetDiameter(hole, 16);
  ASSERT_TRUE(plate.GetBody());
  QORISpecObject_var(diameter)->Update(nullptr);
  EXPECT_NEAR(diameter->GetValue()->GetValue(), 16, 1e-6);

  // An update of the part makes the body itself.
  for (const QORISpecObject_var& hole : {plate.left, plate.right}) Plate::SetDiameter(hole, 18);
  QORUpdateContainer(plate.pad->GetFeatContainer());
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_NEAR(diameter->GetValue()->GetValue(), 18, 1e-6);
}

TEST_F(PartDimension, IsToldOfAnotherOrigin) {
  const QORIDrwDimDimension_var width = ShowOfferedWidth(plate, view);
  ASSERT_TRUE(width);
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
  EXPECT_EQ(QORDrwDimFactory::SetGenDimInfoData(width, nullptr, root, nullptr), E_FAIL);
  EXPECT_EQ(getOrigin().first, plate.left);
  const QORIDrwDimDimension_var picked = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  EXPECT_EQ(QORDrwDimFactory::SetGenDimInfoData(picked, plate.left, root, nullptr), E_FAIL) << "measures by itself";
}

TEST_F(PartDimension, TakesTheTolerancesOfThePart) {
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
    dimension->SetNumericalTolerance(0.7, -0.7, shown, hidden);
    QORIParmTolerance_var(dimension->GetDimCst()->GetParameter())->SetValues(low, high);
    QORISpecObject_var(dimension)->SetUpToDate(0);
    QORISpecObject_var(dimension)->Update(nullptr);
    const QORIDrwDimTolerance_var tolerance = dimension->GetValue()->GetMainValueComponent()->GetTolerance();
    EXPECT_NEAR(tolerance->GetLowerValue(), shownLow, 1e-9);
    EXPECT_NEAR(tolerance->GetUpperValue(), shownHigh, 1e-9);
  }
}

// Two sides are no ends of a length: the whole edge is measured.
TEST_F(PartDimension, LeavesNothingBehindOfWhatDoesNotLimitIt) {
  const auto countConnectors = [this] {
    QORListValQORBaseUnknown_var connectors;
    sheet.GetContainer()->ListMembers("QORIDrwConnector", connectors);
    return connectors.Size();
  };
  const QORIDrwDimDimension_var length = Create(DrwDimLength, {{{50, 0}}, {{0, 20}}, {{100, 20}}}, {50, -10});
  ASSERT_TRUE(length);
  EXPECT_NEAR(length->GetValue()->GetValue(), 100, 1e-6);
  EXPECT_EQ(countConnectors(), 1);
  QORDeleteFeature(length);
  EXPECT_EQ(countConnectors(), 0);
}

TEST_F(PartDimension, LeavesItsSystemForAnotherView) {
  const QORIDrwDimDimension_var width = ShowOfferedWidth(plate, view);
  QORDimSystemDefinition definition;
  definition.SystemType = DimSystemStacked;
  const QORIDrwDimSystem_var system = QORDrwDimSystemFactory(view).CreateDimSystem(width, definition);
  ASSERT_TRUE(system);
  const QORIView_var other = sheet.Show(plate.GetRoot(), Sheet::Top());
  width->MoveToView(other);
  EXPECT_EQ(width->GetView(), other);
  QORIDrwDimDimension_var base;
  EXPECT_EQ(system->GetBaseDimension(base.Receive()), E_FAIL) << "nobody is left";
}

// What lies behind the break is shown 10 mm further left.
TEST_F(PartDimension, IsDrawnWhereItWasPutBehindABreak) {
  QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10);
  Sheet::Update(view);
  const auto passesThrough = [](const QORIDrwDimDimension_var& dimension, const QORMathPoint2D& place) {
    QORMathPoint2D start, end, centre;
    dimension->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, &centre.x);
    if (dimension->GetDimensionType() == DrwDimAngle) {
      centre = {90, 0};
      return std::abs(start.DistanceTo(centre) - place.DistanceTo(centre)) < 1e-6;
    }
    return QORMathLine2D(start, end).DistanceTo(place) < 1e-6;
  };
  const struct {
    QORDrwDimType kind;
    std::vector<Pick> picks;
    double value;
  } cases[] = {{DrwDimDistance, {{{87, 0}}, {{87, 60}}}, 60}, {DrwDimAngle, {{{90, 10}}, {{85, 0}}}, QORPIBY2}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.kind);
    const QORIDrwDimDimension_var made = Create(each.kind, each.picks, {78, 12});
    ASSERT_TRUE(made);
    EXPECT_TRUE(passesThrough(made, {78, 12}));
    made->MoveDimensionLine({70, 15}, DimSectorFromPoint);
    EXPECT_TRUE(passesThrough(made, {70, 15}));
    QORISpecObject_var(made)->SetUpToDate(0);
    QORISpecObject_var(made)->Update(nullptr);
    EXPECT_TRUE(passesThrough(made, {70, 15})) << "after an update";
    EXPECT_EQ(QORIIsolate_var(made)->Isolate(0), S_OK);
    EXPECT_TRUE(passesThrough(made, {70, 15})) << "after it was isolated";
    EXPECT_NEAR(made->GetValue()->GetValue(), each.value, 1e-6);
  }
}

TEST_F(PartDimension, GoesAlongWithItsGeometryWhenTheViewIsBroken) {
  const struct {
    const char* what;
    std::vector<Pick> picks;
    QORMathPoint2D place, shown;
    double value;
  } cases[] = {{"width", {{{0, 20}}, {{100, 20}}}, {50, -10}, {90, -10}, 100},
               {"height", {{{2, 0}}, {{2, 60}}}, {66, 20}, {56, 60}, 60}};
  std::vector<QORIDrwDimDimension_var> made;
  for (const auto& each : cases) made.push_back(Create(DrwDimDistance, each.picks, each.place));
  const auto expectShown = [&](const char* when) {
    for (std::size_t i = 0; i < made.size(); ++i) {
      SCOPED_TRACE(testing::Message() << cases[i].what << ' ' << when);
      QORMathPoint2D start, end;
      made[i]->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
      EXPECT_LT(end.DistanceTo(cases[i].shown), 1e-6) << end.x << ' ' << end.y;
      EXPECT_NEAR(made[i]->GetValue()->GetValue(), cases[i].value, 1e-6);
    }
  };
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10), S_OK);
  Sheet::Update(view);
  QORUpdateContainer(sheet.GetContainer());
  expectShown("in the broken view");
  for (const QORIDrwDimDimension_var& dimension : made) EXPECT_EQ(QORIIsolate_var(dimension)->Isolate(0), S_OK);
  expectShown("isolated");
}

// The lower and the upper edge are shown in two pieces, whichever was picked.
TEST_F(PartDimension, ExtendsLinesFromTheirNearEndAcrossABreak) {
  QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10);
  Sheet::Update(view);
  for (const double picked : {20, 80})
    for (const bool isLeft : {true, false}) {
      SCOPED_TRACE(testing::Message() << "picked at " << picked << (isLeft ? ", left" : ", right"));
      const QORIDrwDimDimension_var height =
          Create(DrwDimDistance, {{{picked, 0}}, {{picked, 60}}}, {isLeft ? -10.0 : 110.0, 30});
      QORMathPoint2D feet[2];
      height->GetExtensionLine()->GetExtLinePoints(&feet[0].x, &feet[1].x, nullptr);
      for (const QORMathPoint2D& foot : feet) EXPECT_NEAR(foot.x, isLeft ? 0 : 90, 1e-6);
    }
}

TEST_F(PartDimension, KeepsItsLookWhenItIsIsolated) {
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
  } cases[] = {{"distance", DrwDimDistance, {{{0, 20}}, {{31, 30}, AnnPickAxis}}, {12, -20}},
               {"angle", DrwDimAngle, {{{50, 0}}, {{100, 20}}}, {90, 10}},
               {"diameter", DrwDimDiameter, {{{31, 30}}}, {35, 50}},
               {"length", DrwDimLength, {{{50, 0}}}, {50, -20}}};
  struct Seen {
    explicit Seen(const QORIDrwDimDimension_var& dimension) : value(dimension->GetValue()->GetValue()) {
      dimension->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
    }
    double value;
    QORMathPoint2D start, end;
  };
  std::vector<QORIDrwDimDimension_var> made;
  std::vector<Seen> before;
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    made.push_back(Create(each.kind, each.picks, each.place));
    ASSERT_TRUE(made.back());
    before.emplace_back(made.back());
    EXPECT_EQ(QORIIsolate_var(made.back())->Isolate(0), S_OK);
  }
  Plate::MoveHole(plate.left, 30, 35);
  Plate::SetDiameter(plate.left, 16);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 95, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (std::size_t i = 0; i < made.size(); ++i) {
    SCOPED_TRACE(cases[i].what);
    QORISpecObject_var(made[i])->Update(nullptr);
    const Seen after(made[i]);
    EXPECT_NEAR(after.value, before[i].value, 1e-6);
    EXPECT_LT(after.start.DistanceTo(before[i].start), 1e-6);
    EXPECT_LT(after.end.DistanceTo(before[i].end), 1e-6);
  }
}

// From then on it is computed from lines of its own, which run another way than the edges.
TEST_F(PartDimension, ShowsTheSameAngleOnceItIsIsolated) {
  const Pick lower{{50, 0}}, right{{100, 20}};
  for (const QORMathPoint2D& place : {QORMathPoint2D(-20, 50), {130, 130}, {-30, -90}})
    for (const bool isLowerFirst : {true, false}) {
      SCOPED_TRACE(testing::Message() << "at " << place.x << ' ' << place.y << ", " << isLowerFirst);
      const QORIDrwDimDimension_var angle =
          Create(DrwDimAngle, isLowerFirst ? std::vector{lower, right} : std::vector{right, lower}, place);
      ASSERT_TRUE(angle);
      const double value = angle->GetValue()->GetValue();
      QORMathPoint2D line[2], newLine[2];
      angle->GetDimensionLine()->GetDimLinePoints(&line[0].x, &line[1].x, nullptr);
      EXPECT_EQ(QORIIsolate_var(angle)->Isolate(0), S_OK);
      QORISpecObject_var(angle)->SetUpToDate(0);
      QORISpecObject_var(angle)->Update(nullptr);
      EXPECT_EQ(QORIDrwDimDimensionMdl_var(angle)->GetCreationType(), Furtive2DGeomWeak) << "it has lost its lines";
      EXPECT_NEAR(angle->GetValue()->GetValue(), value, 1e-6);
      angle->GetDimensionLine()->GetDimLinePoints(&newLine[0].x, &newLine[1].x, nullptr);
      for (const int i : {0, 1}) EXPECT_LT(newLine[i].DistanceTo(line[i]), 1e-6);
    }
}

TEST_F(PartDimension, FollowsThePartAfterItsLocalCopyWasIsolated) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10});
  const QORISpecObject_var copy = QORDrawingCommands::MakeLocal(width, view, {});
  ASSERT_TRUE(copy);
  EXPECT_EQ(QORIIsolate_var(copy)->Isolate(0), S_OK);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(width->GetValue()->GetValue(), 90, 1e-6);
  EXPECT_NEAR(QORIDrwDimDimension_var(copy)->GetValue()->GetValue(), 100, 1e-6);
}

// An application may have given both the same connectors.
TEST_F(PartDimension, LeavesOthersTheirPartWhenItIsIsolated) {
  const QORIDrwDimDimension_var first = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10});
  QORDimensionDefinition record(DrwDimDistance);
  int i = 0;
  for (const QORBaseUnknown_var& connector : QORICst_var(first->GetDimCst())->GetElementList())
    record.SetDimElement(i++, connector, {}, AnnPickElement);
  record.SetLocationPoint({50, -20});
  QORVar<QORIDrwDimDimension> second;
  ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&record, second.Receive()), S_OK);
  EXPECT_EQ(QORIIsolate_var(first)->Isolate(0), S_OK);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(first->GetValue()->GetValue(), 100, 1e-6);
  EXPECT_NEAR(second->GetValue()->GetValue(), 90, 1e-6);
}

TEST_F(PartDimension, MovesAsAWholeOnceItIsIsolated) {
  const QORIDrwDimDimension_var made[] = {Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10}),
                                          Create(DrwDimLength, {{{50, 0}}}, {50, -20}),
                                          Create(DrwDimDiameter, {{{31, 30}}}, {35, 50})};
  const QORMathTransformation2D motions[] = {{{{1, 0}, {0, 1}}, {30, 20}}, {{{-1, 0}, {0, 1}}, {}}};
  for (const QORIDrwDimDimension_var& dimension : made) {
    SCOPED_TRACE(dimension->GetDimensionType());
    const double value = dimension->GetValue()->GetValue();
    QORMathPoint2D line[2], feet[2], newLine[2], newFeet[2];
    EXPECT_EQ(QORIIsolate_var(dimension)->Isolate(0), S_OK);
    for (const QORMathTransformation2D& motion : motions) {
      dimension->GetDimensionLine()->GetDimLinePoints(&line[0].x, &line[1].x, nullptr);
      dimension->GetExtensionLine()->GetExtLinePoints(&feet[0].x, &feet[1].x, nullptr);
      const QORIMove2D_var movable = dimension;
      movable->BeforeMove();
      movable->Move(motion);
      movable->AfterMove();
      dimension->GetDimensionLine()->GetDimLinePoints(&newLine[0].x, &newLine[1].x, nullptr);
      dimension->GetExtensionLine()->GetExtLinePoints(&newFeet[0].x, &newFeet[1].x, nullptr);
      for (const int i : {0, 1}) {
        EXPECT_LT(newLine[i].DistanceTo(motion * line[i]), 1e-6);
        EXPECT_LT(newFeet[i].DistanceTo(motion * feet[i]), 1e-6);
      }
      EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6);
    }
  }
}

TEST_F(PartDimension, IsIsolatedWithItsSystem) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -20}),
                                offset = Create(DrwDimDistance, {{{0, 20}}, {{31, 30}, AnnPickAxis}}, {12, -10});
  const QORISpecObject_var system = QORFeatureCatalog::Create("DrwDimSystem", sheet.GetContainer());
  ASSERT_EQ(view->AddElement(system), S_OK);
  QORIDrwDimSystemMdl_var(system)->SetSystemType(DimSystemStacked);
  ASSERT_EQ(QORDrawingCommands::Join(system, {width, offset}), S_OK);
  EXPECT_EQ(QORIIsolate_var(system)->Isolate(0), S_OK);

  Plate::MoveHole(plate.left, 30, 30);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6);
  EXPECT_NEAR(offset->GetValue()->GetValue(), 25, 1e-6);
}

TEST_F(PartDimension, CanBePutOnOtherElements) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10});
  ASSERT_TRUE(width);
  const QORIDrwDimDimensionMdl_var model = width;
  const auto measure = [&] { return width->GetValue()->GetValue(); };
  QORListValQORBaseUnknown_var picked;
  for (const QORMathPoint2D& point : {QORMathPoint2D(20, 0), QORMathPoint2D(20, 60)}) picked.Append(FindItem(point));
  EXPECT_EQ(model->Reroot({}, picked, nullptr), S_OK);
  EXPECT_NEAR(measure(), 60, 1e-6);

  // One end on a copy of the connector that it has already.
  const QORICst_var constraint = width->GetDimCst();
  const QORIDrwConnector_var kept = constraint->GetElement(1);
  ASSERT_TRUE(kept);
  QORISpecObject_var copy;
  QORDrwConnectorFactory::DuplicateDrwConnector(constraint->GetElement(2), copy, nullptr);
  QORRawCollint second;
  second.Append(2);
  QORListValQORBaseUnknown_var connectors;
  connectors.Append(copy);
  EXPECT_EQ(model->Reroot(second, connectors, nullptr), S_OK);
  EXPECT_FALSE(kept->IsNull()) << "it is still measured";
  EXPECT_NEAR(measure(), 60, 1e-6);

  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 70, 1, 0, 70});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(measure(), 70, 1e-6);
  EXPECT_EQ(model->RerouteElementGeometry(4, nullptr), E_UNEXPECTED);
}

TEST_F(PartDimension, MeasuresAChamferFromItsEdge) {
  QORDocument* const document = QORPartBuilder::CreatePart("Wedge");
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(),
                         {0, 0, 1, 100, 0, 1, 100, 40, 1, 70, 60, 1, 0, 60}, 10);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const Pick bevel{{85, 50}}, upper{{30, 60}}, right{{100, 20}};
  const QORIDrwDimDimension_var alongUpper = Create(DrwDimChamfer, {bevel, upper, right}, {110, 80}),
                                alongRight = Create(DrwDimChamfer, {bevel, right, upper}, {110, 80});
  ASSERT_TRUE(alongUpper && alongRight);
  EXPECT_NEAR(alongUpper->GetValue()->GetValue(), 30, 1e-9);
  EXPECT_NEAR(alongRight->GetValue()->GetValue(), 20, 1e-9);
}

TEST_F(PartDimension, StaysWhereItIsDraggedAfterAHoleIsGone) {
  const QORISpecObject_var hole = plate.AddHole(50, 45, 8);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORIDrwDimDimension_var dimension = Create(DrwDimDistance, {{{0, 20}}, {{54, 45}, AnnPickAxis}}, {10, -20});
  ASSERT_TRUE(dimension);
  ASSERT_EQ(QORDeleteFeature(hole), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  const QORIDrwDimDimensionMdl_var model = dimension;
  EXPECT_TRUE(model->IsImpossibleUpdateColor(nullptr));
  for (const double height : {80.0, -30.0}) {  // to the other side of the plate, and back
    dimension->MoveDimensionLine({10, height}, DimSectorKept);
    model->Build(DrwOriginUpdate);
    QORMathPoint2D start, end;
    dimension->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
    EXPECT_NEAR(start.y, height, 1e-6);
    EXPECT_NEAR(end.y, height, 1e-6);
  }
}

// On the upper rims of the holes: the lower ones are drawn at the same place.
struct RimDimension : PartDimension {
  QORIDrawItem_var FindItem(const QORMathPoint2D& point) const override {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
      const QORCircle_var circle = edges && edges->Size() ? (*edges)[1]->GetCurve() : QORCurve_var();
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (circle && circle->GetCenter().z > 9 && drawn.GetObject()->DistanceWithPoint(point) < 1e-6) return item;
    }
    return nullptr;
  }
};

// The hole's surface starts below its centre, where its rim is cut once more.
TEST_F(RimDimension, OutlivesTheGrooveThatCutItsHole) {
  for (const double low : {15, 37}) {  // below and above the centre
    SCOPED_TRACE(low);
    const QORISpecObject_var groove = plate.AddGroove(low, low + 8);
    Sheet::Update(view);
    const QORIDrwDimDimension_var radius = Create(DrwDimRadius, {{{60, 30}}}, {90, 50});
    ASSERT_TRUE(radius);
    QORDeleteFeature(groove);
    Plate::SetDiameter(plate.right, 22);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(radius->GetValue()->GetValue(), 11, 1e-9);
    EXPECT_FALSE(QORIDrwDimDimensionMdl_var(radius)->IsImpossibleUpdateColor(nullptr));
    Plate::SetDiameter(plate.right, 20);
  }
}

TEST_F(RimDimension, TellsTheLengthOfAnArcThatIsThere) {
  const QORISpecObject_var groove = plate.AddGroove(14, 22);
  Sheet::Update(view);
  const QORIDrwDimDimension_var length = Create(DrwDimLengthCircular, {{{70, 40}}}, {90, 50});
  ASSERT_TRUE(length);
  const auto above = [](double y) { return 10 * (QORPI - 2 * std::asin((y - 30) / 10)); };
  EXPECT_NEAR(length->GetValue()->GetValue(), above(22), 1e-6);
  Plate::MoveGroove(groove, 21, 24);  // leaves a small piece of the rim below
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(length->GetValue()->GetValue(), above(24), 1e-6);
}

TEST_F(PartDimension, StaysOnTheSheetWhenThePartOffersItNoMore) {
  const QORISpecObject_var constraint = plate.MeasureWidth();
  ASSERT_TRUE(constraint);
  const QORIDrwDimDimensionMdl_var width = TakeOffered(plate, view, CstDistance);
  ASSERT_TRUE(width);
  const auto change = [&](const auto& edit) {
    QORUndoManager::Begin();
    edit();
    QORUpdateContainer(sheet.GetContainer());
    QORUndoManager::Commit();
  };
  const auto expect = [&](bool isMarked) {
    QORIYqDimension_var drawn;
    ASSERT_EQ(width->GetLegacyDimension(drawn), S_OK);
    EXPECT_EQ(ReadTexts(width), "100");
    EXPECT_EQ(width->IsImpossibleUpdateColor(nullptr) != 0, isMarked);
  };
  change([&] { QORDeleteFeature(constraint); });
  expect(true);
  change([&] { QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60}); });
  expect(true);
  QORUndoManager::Undo();
  expect(true);
  QORUndoManager::Undo();
  expect(false);
}

}  // namespace

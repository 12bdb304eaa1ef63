// The lines of a generated view that stand for a connector.
#include <memory>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "tests/connectors/scene.h"

namespace {

using Items = QORListValQORIDrawItem_var;

// Finds a drawn line by its end points and takes the part's edge behind it. A test can so start at
// a known place in the picture, connect that edge, and compare what the connector yields with the
// very item it began with.
struct ItemsOfConnectorTest : ConnectorTest {
  // The item whose line the view shows between the two points.
  QORIDrawItem_var LineBetween(QORMathPoint2D from, QORMathPoint2D to) const {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      // The conversion gives null for an item that is no line, and the check below skips it.
      const IDMLine2D_var line = item;
      QORMathPoint2D start, end;
      // Just the addresses of the x values are passed, yet both points are compared whole below.
      // The call fills y too, which relies on y following x directly in QORMathPoint2D.
      if (!line || FAILED(QORIDrawItem_var(item) ? IDMCurve2D_var(item)->GetEndPoints(&start.x, &end.x) : E_FAIL))
        continue;
      // A line may run either way, so one drawn from (100, 60) to (0, 60) also answers a search
      // for (0, 60) to (100, 60). The comparison is exact, without a tolerance.
      if ((start == from && end == to) || (start == to && end == from)) return item;
    }
    return nullptr;
  }
  static QORCell_var EdgeOf(const QORIDrawItem_var& item) {
    // The list belongs to the caller, hence the unique_ptr.
    const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
    // These lists count from 1, so this is the first edge.
    return (*edges)[1];
  }
};

}  // namespace

TEST_F(ItemsOfConnectorTest, FollowTheEdgeThroughEdits) {
  const QORIDrawItem_var item = LineBetween({0, 60}, {100, 60});
  ASSERT_TRUE(item);
  const QORIDrwConnector_var connector = Connect(EdgeOf(item));
  Items items;
  ASSERT_EQ(QORCntrUtilities::GetGenItems(connector, items, CntrItemsUsual), S_OK);
  ASSERT_EQ(items.Size(), 1);
  EXPECT_EQ(items[1], item);
  QORBaseUnknown_var element;
  EXPECT_EQ(QORCntrUtilities::GetIDMxxx2DElt(connector, element), S_OK);
  EXPECT_EQ(element, item);

  QORListPtrQORGeometry curves;
  ASSERT_EQ(QORCntrUtilities::GetCurvesFromConnector(connector, curves), S_OK);
  EXPECT_EQ(item->GetGeometry(), curves[1]);
  // The upper side moves from y = 60 to y = 80, while x still runs from 0 to 100. The item in hand
  // has to survive the update, with a new curve.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 80, 1, 0, 80});
  Sheet::Update(view);
  // The list still holds the former curve. Entry 1 can match the item's new geometry only if the
  // call replaces the contents instead of appending to them.
  ASSERT_EQ(QORCntrUtilities::GetCurvesFromConnector(connector, curves), S_OK);
  EXPECT_EQ(item->GetGeometry(), curves[1]) << "not the curve of the older part";

  QORAnn2DGeometry reference;
  ASSERT_EQ(QORCntrUtilities::GetReference(connector, reference), S_OK);
  // The middle of the moved edge: x = (0 + 100) / 2 = 50, at the new height of 80.
  EXPECT_EQ(reference.GetReferencePt(nullptr), QORMathPoint2D(50, 80));

  QORPCurve_var copy;
  const QORGeoFactory_var factory = QORCreatePXMContainer(0);
  // The piece runs from x = 20 to x = 60, so it is 40 long, in agreement with the range from 0 to
  // 40 passed below.
  const QORMathPoint2D part[] = {{20, 80}, {60, 80}};
  ASSERT_EQ(
      QORAnnCurvesServices::GetPCurveFromItem(factory, connector, copy, part, 0, 40, QORAnnConfiguration::AnnGvqConfig),
      S_OK);
  EXPECT_NEAR(QORAnnCurvesServices::GetLength(copy), 40, 1e-9);
}

// Older connectors lack some of the marks that tell how their items are found.
TEST_F(ItemsOfConnectorTest, AreFoundForOlderConnectorsToo) {
  // Three bits together: 0x8000, 0x10000 and 0x20000.
  constexpr int allMarks = 0x38000;
  constexpr bool same = true, other = false;
  const QORCell_var edge = EdgeOf(LineBetween({0, 60}, {100, 60}));
  const struct {
    QORCell_var cell;
    int marks;
    bool isRecordOfItem;
    // The last three rows belong together: with 0x8000 alone a record that doesn't fit does no
    // harm, but with 0x18000 it decides, and the count drops from 1 to 0.
    int count;
  } cases[] = {{edge, 0, same, 2},  // with the one of the edge below
               {edge, 0x8000, same, 2},    {Left(), 0, same, 1},       {Left(), 0x8000, other, 1},
               {Left(), 0x18000, same, 1}, {Left(), 0x18000, other, 0}};
  for (const auto& [cell, marks, isRecordOfItem, count] : cases) {
    const QORIDrwConnector_var connector = Connect(cell);
    // The items in "present" are asked for while the connector is still as it was created. They
    // are the measure for the second search, after its record and marks have been changed.
    Items present, items;
    ASSERT_EQ(QORCntrUtilities::GetGenItems(connector, present, CntrItemsUsual), S_OK);
    QORAnnAssociativity record;
    QORAnnSurfType type = stUndef;
    QORAnnDrawItemToolbox::GetDrawItemAssociativity(present[1], QORAnnConfiguration::AnnGvqConfig, record, type);
    // One contour further, the record no longer describes the item it was taken from.
    if (!isRecordOfItem) record.Contour += 1;
    connector->SetStoredAssociativity(record);
    const QORFields fields(connector);
    // Clears the three marks and sets those of the case; the other bits of the number stay as they
    // are.
    fields.SetInt("Version", (fields.GetInt("Version") & ~allMarks) | marks);
    EXPECT_EQ(QORCntrUtilities::GetGenItems(connector, items, CntrItemsUsual), S_OK);
    EXPECT_EQ(items.Size(), count) << marks << " " << isRecordOfItem;
    // With a count of 0 there is nothing to locate, so the check passes at once.
    EXPECT_TRUE(!count || items.Locate(present[1])) << marks << " " << isRecordOfItem;
  }
}

TEST_F(ItemsOfConnectorTest, AreAskedForInModesThatMakeSense) {
  const QORIDrwConnector_var connector = Connect(EdgeOf(LineBetween({0, 60}, {100, 60})));
  Items items;
  for (const int mode : {0, 0x40, 0x81, 0x100, 0x10})
    EXPECT_EQ(QORCntrUtilities::GetGenItems(connector, items, mode), E_UNEXPECTED) << mode;
  EXPECT_EQ(QORCntrUtilities::GetGenItems(connector, items, CntrItemsOfProduct), S_OK);
  // The view shows nothing but the plate, so the items of the product are all the items of the
  // view.
  EXPECT_EQ(items.Size(), Sheet::ItemsOf(view).Size());
  EXPECT_EQ(QORCntrUtilities::GetGenItems(connector, items, CntrItemsOfConnector), S_OK);
  EXPECT_TRUE(items.Size());
  // Comes last because the mode stays with the view and would spoil the calls above.
  view->GetGenerationData()->SetGenerationMode(2);
  EXPECT_EQ(QORCntrUtilities::GetGenItems(connector, items, CntrItemsUsual), S_FALSE);
}

TEST_F(ItemsOfConnectorTest, DisappearInABreakOfTheView) {
  const QORIDrwConnector_var connector = Connect(EdgeOf(LineBetween({100, 0}, {100, 60})));
  Items items;
  EXPECT_EQ(QORCntrUtilities::GetGenItems(connector, items, CntrItemsUsual), S_OK);
  EXPECT_EQ(items.Size(), 1);
  // The break reaches from x = 90 to x = 110. The line at x = 100 lies wholly within it, so
  // nothing of it is left to find.
  QORDrawingServices::AddBreak(view, {90, 0}, {110, 0}, 0, -10);
  QORCntrUtilities::GetGenItems(connector, items, CntrItemsUsual);
  // The list held one item before the call, so this also shows that old entries are removed when
  // nothing is found.
  EXPECT_EQ(items.Size(), 0);
}

TEST_F(ItemsOfConnectorTest, KeepTheComputedGeometryWhenAsked) {
  const QORIDrwConnector_var connector = Connect(EdgeOf(LineBetween({0, 60}, {100, 60})));
  // Nothing is kept until the mode is set, so the order of these calls matters.
  EXPECT_FALSE(QORCntrUtilities::Get2DGeometry(connector));
  QORCntrUtilities::SetComputeAnn2DGeometryMode(connector);
  const std::unique_ptr<QORAnn2DGeometry> geometry(QORCntrUtilities::Get2DGeometry(connector));
  ASSERT_TRUE(geometry);
  EXPECT_EQ(geometry->GetReferencePt(nullptr), QORMathPoint2D(50, 60));
}

TEST_F(ItemsOfConnectorTest, AreThoseOfTheSectionThatCutsThem) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
  // From x = -5 to x = 105 the line passes the plate's 0 to 100 by 5 at both ends, and so cuts it
  // completely.
  const double ends[] = {-5, 30, 105, 30};
  const QORISpecObject_var cut = profile->CreateLine(ends, ends + 2);
  Sheet::Update(view);
  const QORIDrwConnector_var connector = Connect(Left(), {.sectionData = cut, .sectionFlag = 1});
  Items items;
  EXPECT_EQ(QORCntrUtilities::GetGenItems(connector, items, CntrItemsOfCells | CntrItemsOfSection), S_OK);
  EXPECT_EQ(items.Size(), 2) << "both walls of the hole";

  // The profile is drawn anew.
  QORDeleteFeature(cut);
  const QORISpecObject_var newCut = profile->CreateLine(ends, ends + 2);
  Sheet::Update(view);
  // The connector still refers to the deleted line. Its own update has to follow that of the view,
  // so that it can take up the new line as its section data.
  Update(connector);
  EXPECT_EQ(QORCntrUtilities::GetSectionData(connector), newCut);
  EXPECT_EQ(QORCntrUtilities::GetGenItems(connector, items, CntrItemsOfCells | CntrItemsOfSection), S_OK);
  EXPECT_EQ(items.Size(), 2);
}

TEST_F(ItemsOfConnectorTest, AreNotNeededForTheCurvesOfAFeature) {
  const QORIDrwTmpGeomOnFeat_var thread = QORFields(plate.tool).Make("Features", "PrtUserFeature");
  const QORGeoFactory_var factory = QORCreatePXMContainer(0);
  const QORCurve_var curve = factory->CreateCircle(6, QORMathPlane());
  ASSERT_EQ(thread->SetCurve("Thread", curve), S_OK);
  QORIConnector_var connector;
  // The feature already holds its curve under "Thread", so the failure comes from the name passed
  // here.
  EXPECT_EQ(QORDrwConnectorFactory::CreateCntrOnFeat4TmpGom(view, plate.GetRoot(), thread, "a:b", connector),
            E_UNEXPECTED);
  ASSERT_EQ(QORDrwConnectorFactory::CreateCntrOnFeat4TmpGom(view, plate.GetRoot(), thread, "Thread", connector), S_OK);
  EXPECT_EQ(QORCntrUtilities::GetCntrType(connector), DrwCntrTypeOnTmpGeomOnFeat);
  const QORListValQORBaseUnknown_var elements = connector->ListPointedElements("", nullptr);
  ASSERT_EQ(elements.Size(), 1);
  EXPECT_TRUE(QORCircle_var(elements[1]));
  Items items;
  // The connector leads to a curve kept by the feature, not to a line of the view. That is no
  // error, hence S_FALSE.
  EXPECT_EQ(QORCntrUtilities::GetGenItems(connector, items, CntrItemsUsual), S_FALSE);

  EXPECT_EQ(Update(connector), 0);
  EXPECT_EQ(connector->ListPointedElements("", nullptr).Size(), 1);
  // The elements are looked up at the time of asking: closing the document empties the list, and
  // loading it fills the list again without an update of the connector.
  plate.document->Close();
  EXPECT_EQ(connector->ListPointedElements("", nullptr).Size(), 0) << "nobody can tell where it lies now";
  plate.document->Load();
  EXPECT_EQ(connector->ListPointedElements("", nullptr).Size(), 1);

  // Taking the curve away leaves the connector in place, but with nothing to point to.
  thread->SetCurve("Thread", nullptr);
  EXPECT_EQ(connector->ListPointedElements("", nullptr).Size(), 0);
}

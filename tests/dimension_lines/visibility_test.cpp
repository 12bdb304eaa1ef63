// Whether a dimension can be seen, and what it follows in the part.
#include <gtest/gtest.h>

#include "host/sketch/dimsolver.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "tests/dimension_lines/bare_dimension.h"
#include "tests/views/plate.h"

namespace {

struct VisibilityTest : testing::Test {
  // Runs after the members are built, so plate and sheet both exist when the part is shown. Every
  // test thus starts with a view from above.
  VisibilityTest() { sheet.view = sheet.Show(plate.GetRoot(), Sheet::Top()); }

  QORIDrwConnector_var Connect(const QORCell_var& cell) const {
    return QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), plate.GetRoot(), cell, plate.GetBody(),
                                                      sheet.view);
  }
  // Collects faces before edges, so the first entry is the cylindrical wall and the rims come
  // after it. The tests rely on this when they connect to element 0. The x of the axis or centre
  // is compared exactly, so it must be given as the part has it.
  std::vector<QORCell_var> FindWall(double x) const {  // of a hole, with its rims
    std::vector<QORCell_var> found;
    QORListValQORBaseUnknown_var cells;
    for (const int dimension : {2, 1}) plate.GetBody()->ListCells(dimension, cells);
    for (const QORCell_var cell : cells) {
      const QORCylinder_var wall = cell->GetGeometry();
      const QORCircle_var rim = cell->GetGeometry();
      if ((wall && wall->GetAxis().GetOrigin().x == x) || (rim && rim->GetCenter().x == x)) found.push_back(cell);
    }
    return found;
  }

  // Declared before the sheet, so it is destroyed after the sheet that shows it.
  const Plate plate;
  Sheet sheet;
};

}  // namespace

// Hides the two measured holes one after the other. With one hidden, asking for any is true and
// asking for all is false; with both hidden, all is true as well.
TEST_F(VisibilityTest, GeometryThatTheViewHidesIsTold) {
  const QORIDrwDimDimension_var dimension = BareDimension::Make(sheet, DrwDimDistance).dimension;
  const std::vector<QORCell_var> left = FindWall(25), right = FindWall(70);
  ASSERT_GE(left.size(), 3u);
  const QORIDrwConnector_var first = Connect(left[0]), second = Connect(right[0]);
  // S_FALSE and a failure both count as not hidden here, which is why the case without any element
  // is checked on the raw result at the end.
  const auto isHidden = [&](int any) {
    return QORAnnServices::IsDimOnHideGeometry(dimension, first, second, nullptr, any) == S_OK;
  };
  constexpr int all = 0, any = 1;
  // Wall and rims are hidden together. The view has to be updated afterwards, so that the answer
  // rests on its new state.
  const auto hide = [&](const std::vector<QORCell_var>& cells) {
    for (const QORCell_var& cell : cells) Sheet::HlrOf(sheet.view)->SetCellHidden(cell, plate.GetRoot(), 1);
    Sheet::Update(sheet.view);
  };
  EXPECT_FALSE(isHidden(any));
  hide(left);
  EXPECT_TRUE(isHidden(any));
  EXPECT_FALSE(isHidden(all));
  hide(right);
  EXPECT_TRUE(isHidden(all));
  // With nothing to look at the answer is a failure, not a plain no.
  EXPECT_EQ(QORAnnServices::IsDimOnHideGeometry(dimension, nullptr, nullptr, nullptr, any), E_FAIL);
}

// The circle around (25, 30) with radius 15 reaches from x = 10 to 40 at height 30, so 20 lies
// inside and 41 outside. For the line from (10, 10) to (40, 40), x = 39 still counts although (39,
// 30) isn't on it: its extent decides.
TEST_F(VisibilityTest, ADetailShowsWhatStandsInItsProfile) {
  const QORIView_var above = sheet.view;
  const QORMathPoint2D centre(25, 30), corner(10, 10), opposite(40, 40);
  const QORI2DWFFactory_var draw = above;
  const QORBaseUnknown_var circle = draw->CreateCircle(&centre.x, 15), line = draw->CreateLine(&corner.x, &opposite.x);
  EXPECT_EQ(QORAnnServices::IsInsideClip(BareDimension::Make(sheet, DrwDimDistance).dimension), E_FAIL) << "no detail";
  const struct {
    QORBaseUnknown_var profile;
    QORDrwDimType type;
    double x;  // of the ends, at a height of 30
    HRESULT expected;
  } cases[] = {{circle, DrwDimDistance, 20, S_OK},  {circle, DrwDimDistance, 41, S_FALSE},
               {circle, DrwDimRadius, 41, S_OK},    {line, DrwDimDistance, 39, S_OK},
               {line, DrwDimDistance, 41, S_FALSE}, {line, DrwDimRadius, 41, S_FALSE}};
  for (const auto& each : cases) {
    // A new view for each case, so that a detail made for one doesn't clip the next. It must be
    // set before the dimension is made on the sheet.
    sheet.view = sheet.Show(plate.GetRoot(), Sheet::Top());
    QORDrawingServices::MakeDetail(sheet.view, {each.profile});
    const BareDimension made = BareDimension::Make(sheet, each.type);
    const double end[] = {each.x, 30}, inside[] = {25, 30};
    // Both extension points are put at the tested place, and both ends of the dimension line at
    // one that is inside either profile. What varies is thus the extension points alone.
    made.extension->SetExtLinePoints(end, end, nullptr);
    made.line->SetDimLinePoints(inside, inside, nullptr);
    EXPECT_EQ(QORAnnServices::IsInsideClip(made.dimension), each.expected) << each.type << ' ' << each.x;
  }
}

// Two planar faces have a normal along x. A distance between them is added to the pad, and the
// lookup must replace that constraint by its representation.
TEST_F(VisibilityTest, TheSolverGivesTheRepresentationOfAConstraint) {
  const QORListValQORBaseUnknown_var faces = plate.GetBody()->ListFaces();
  std::vector<QORIBRepAccess_var> ends;  // of the plate, along x
  for (const QORFace_var face : faces)
    if (const QORPlane_var plane = face->GetSurface(); plane && plane->GetPlane().GetNormal().IsParallel({1, 0, 0}))
      ends.push_back(QORBRepDecodeCellInBody(face, plate.GetBody()));
  ASSERT_EQ(ends.size(), 2u);
  const QORISpecObject_var constraint = QORPartBuilder::AddConstraint(plate.pad, CstDistance, ends[0], ends[1]);
  ASSERT_TRUE(constraint);
  int index = -1;
  // Takes the handle by value, because the call may put another object into it. What comes back is
  // that object, or nothing if there was no representation.
  const auto find = [&](QORBaseUnknown_var element) {
    QORAnnServices::UpdateDimRepresentation(sheet.view, plate.pad, element, index, DrwDimDistance, GenStrong, nullptr,
                                            nullptr, nullptr);
    return element;
  };
  EXPECT_TRUE(QORIDimRepresentation_var(find(constraint)));
  // The index started at -1, so 0 shows that it was filled in.
  EXPECT_EQ(index, 0);
  // A hole is a feature but no constraint, so its handle comes back empty, as does an empty one.
  EXPECT_FALSE(find(plate.left));
  EXPECT_FALSE(find(nullptr));
}

// A connector gives geometry once its record carries a data version that is recent enough. After
// that the hole is resized to 12 and 18, and the circle must come out with radius 6 and 9, read
// anew each time.
TEST_F(VisibilityTest, ConnectorsLeadToWhatTheViewShows) {
  const QORIDrwConnector_var connector = Connect(FindWall(25)[0]);
  EXPECT_EQ(QORAnnServices::Get2DGeomFromConnector(connector), nullptr) << "too old";
  QORAnnAssociativity record;
  record.DataVersion = 64270;
  connector->SetStoredAssociativity(record);
  for (const double diameter : {12.0, 18.0}) {
    Plate::SetDiameter(plate.left, diameter);
    const std::unique_ptr<QORAnn2DGeometry> shown(QORAnnServices::Get2DGeomFromConnector(connector));
    ASSERT_TRUE(shown);
    // AsCircle returns an object of its own, which is owned apart from the geometry it came from.
    const std::unique_ptr<QORAnnCircle2D> circle(shown->AsCircle());
    ASSERT_TRUE(circle);
    EXPECT_NEAR(circle->GetRadius(), diameter / 2, 1e-9);
  }
  int kind = -1, external = -1;
  EXPECT_EQ(QORAnnServices::IsTechnoLinkCntr(connector, &kind, &external), 0);
  EXPECT_EQ(kind, QORAnnServices::TechnoNone);

  // Measures the element with a fresh radius dimension and returns the type found. Starting from
  // d2Undef makes a call that finds nothing visible. A connector to a wall and a circle drawn in
  // the view must both give d2Circle.
  const auto getType = [&](const QORBaseUnknown_var& element) {
    const QORIDrwDimDimension_var dimension = BareDimension::Make(sheet, DrwDimRadius).dimension;
    QORBaseUnknown_var constraint =
        QORICstFactory_var(sheet.view)->Create(CstRadius, element, 6, QORCstVal_Mode_Measured);
    dimension->SetDimCst(constraint);
    QORAnn2DType type = d2Undef;
    QORAnnServices::GetRadiusDimType(dimension, type);
    return type;
  };
  EXPECT_EQ(getType(connector), d2Circle);
  EXPECT_EQ(getType(sheet.Circle({0, 0}, 6)), d2Circle);
}

// On a feature without a build of its own, which would analyse the status anew.
TEST_F(VisibilityTest, ItIsNotedOnceThatThePartWasDriven) {
  const QORISpecObject_var feature = sheet.Line({0, 0}, {10, 0});
  EXPECT_EQ(QORAnnServices::Set3DHasBeenDriven(feature), E_FAIL);
  const QORISpecAttribute_var status = feature->AddAttribute("StatusAttr", tk_list, tk_integer, sp_OUT);
  // Without an index each number is appended. The first one counts the states that follow it, here
  // 2.
  for (const int number : {2, int(TrueDim), int(Dim3DDrivable)}) status->SetInt(number);
  // The first pass appends Dim3DDrived and raises the count from 2 to 3, which makes four entries.
  // The second finds the state there and must leave the list as it is.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(QORAnnServices::Set3DHasBeenDriven(feature), S_OK);
    EXPECT_EQ(status->GetListSize(), 4);
    EXPECT_EQ(status->GetInt(1), 3);
    EXPECT_EQ(status->GetInt(4), Dim3DDrived);
  }
}

// The stored status says that the dimension drives the part. The analysis must keep that while the
// hole has a new diameter but isn't updated, and drop it after the update.
TEST_F(VisibilityTest, AValueThatWasSetCountsUntilThePartHasTakenItOver) {
  const QORIDrwDimDimension_var dimension = BareDimension::Make(sheet, DrwDimRadius).dimension;
  const QORIBRepAccess_var wall = QORBRepDecodeCellInBody(FindWall(25)[0], plate.GetBody());
  QORBaseUnknown_var constraint = QORPartBuilder::AddConstraint(plate.left, CstRadius, wall, nullptr);
  dimension->SetDimCst(constraint);
  ASSERT_TRUE(dimension->GetDimCst());
  const QORISpecAttribute_var status =
      QORISpecObject_var(dimension)->AddAttribute("StatusAttr", tk_list, tk_integer, sp_OUT);
  for (const int number : {1, int(Dim3DDrived)}) status->SetInt(number);
  const auto isDriven = [&] {
    QORRawCollint types;
    QORAnnServices::GetAnalysisType(dimension, types, QORAnnServices::Recompute);
    // Locate gives a position counted from 1, and 0 if the state isn't in the list.
    return types.Locate(Dim3DDrived) > 0;
  };
  Plate::SetDiameter(plate.left, 18);
  EXPECT_TRUE(isDriven());
  plate.left->Update(nullptr);
  EXPECT_FALSE(isDriven());
}

// Whatever line of the view it is made on, the connector shows that line again, also after an edit.
TEST_F(VisibilityTest, AConnectorCanBeMadeOnEachLineOfTheView) {
  std::vector<std::pair<QORIDrawItem_var, QORIDrwConnector_var>> made;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(sheet.view)) {
    QORIDrwConnector_var connector;
    EXPECT_EQ(QORAnnServices::CreateCntrFromGenItem(item, nullptr, nullptr, connector), S_OK);
    ASSERT_TRUE(connector);
    made.emplace_back(item, connector);
  }
  // Keeps the loops from passing on a view that shows next to nothing.
  EXPECT_GE(made.size(), 6u);
  for (const double diameter : {12.0, 18.0}) {
    Plate::SetDiameter(plate.left, diameter);
    // The items must be brought up to date before they are compared, since the connector's
    // geometry is held against the line as the view now shows it.
    Sheet::Update(sheet.view);
    for (const auto& [item, connector] : made) {
      const std::unique_ptr<QORAnn2DGeometry> shown(QORAnnServices::Get2DGeomFromConnector(connector));
      ASSERT_TRUE(shown);
      // The item and the connector were stored as a pair, so each connector is compared with the
      // very line it was made on, not just with one of the same kind.
      EXPECT_EQ(shown->IsIdentical(QORAnn2DGeometry(item, QORAnnConfiguration::AnnGvqConfig)), S_OK);
    }
  }
}

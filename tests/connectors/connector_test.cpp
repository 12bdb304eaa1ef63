// What a connector points at, before and after its part, its product or its documents change.
#include <gtest/gtest.h>

#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "tests/views/plate.h"

namespace {

QORIDrwConnector_var Connect(const Sheet& sheet, const QORIView_var& view, const QORIProduct_var& product,
                             const QORCell_var& cell, const QORBody_var& body) {
  return QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), product, cell, body, view);
}

QORCell_var CellOf(const QORIDrwConnector_var& connector) {
  QORCell_var cell;
  const HRESULT result = connector->GetPointedCell(cell.Receive());
  EXPECT_EQ(SUCCEEDED(result), static_cast<bool>(cell));
  return cell;
}

// The face of a hole.
QORFace_var FindCylinder(const QORBody_var& body, double radius) {
  QORListValQORBaseUnknown_var faces;
  body->ListCells(2, faces);
  for (const QORFace_var face : faces)
    if (const QORCylinder_var cylinder = face->GetSurface(); cylinder && cylinder->GetRadius() == radius) return face;
  return nullptr;
}

struct ConnectorTest : testing::Test {
  Plate plate;
  Sheet sheet;
  QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORIDrwConnector_var connector =
      Connect(sheet, view, plate.GetRoot(), FindCylinder(plate.GetBody(), 6), plate.GetBody());

  int Update() const { return QORISpecObject_var(connector)->Update(nullptr); }
  bool IsUpToDate() const { return QORISpecObject_var(connector)->IsUpToDate(nullptr); }
};

}  // namespace

TEST_F(ConnectorTest, GivesTheCellOfThePresentBody) {
  ASSERT_TRUE(connector);
  EXPECT_EQ(QORCntrUtilities::GetCntrType(connector), DrwCntrTypeLinked);
  EXPECT_EQ(QORIDrwEltInView_var(connector)->GetParentView(), view);
  EXPECT_EQ(CellOf(connector), FindCylinder(plate.GetBody(), 6));
  EXPECT_EQ(Update(), 0);
  EXPECT_TRUE(IsUpToDate());

  Plate::SetDiameter(plate.left, 16);
  EXPECT_FALSE(IsUpToDate());
  EXPECT_EQ(CellOf(connector), FindCylinder(plate.GetBody(), 8)) << "also without an update";
  EXPECT_EQ(Update(), 0);
  EXPECT_TRUE(IsUpToDate());

  QORBody_var body;
  EXPECT_EQ(QORCntrTopoUtilities::GetBodyFromConnector(connector, body), S_OK);
  EXPECT_EQ(body, plate.GetBody());
}

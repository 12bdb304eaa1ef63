// A plate, a view of it, and connectors into it.
#pragma once

#include <gtest/gtest.h>

#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "tests/views/plate.h"

// Checks with EXPECT, because ASSERT cannot be used in a function that returns a value. A lost
// cell comes back as null.
inline QORCell_var CellOf(const QORIDrwConnector_var& connector) {
  QORCell_var cell;
  const HRESULT result = connector->GetPointedCell(cell.Receive());
  EXPECT_EQ(SUCCEEDED(result), static_cast<bool>(cell));
  return cell;
}

// Gives the first cylindrical face whose radius is exactly equal, or null if there is none.
inline QORFace_var FindCylinder(const QORBody_var& body, double radius) {
  const QORListValQORBaseUnknown_var faces = body->ListFaces();
  for (const QORFace_var face : faces)
    if (const QORCylinder_var cylinder = face->GetSurface(); cylinder && cylinder->GetRadius() == radius) return face;
  return nullptr;
}

inline bool IsUpToDate(const QORISpecObject_var& feature) { return feature->IsUpToDate(nullptr); }
inline int Update(const QORISpecObject_var& feature) { return feature->Update(nullptr); }

// The members build on each other in this order: the view needs the plate and the sheet, and
// Connect needs all three, so connector must stay last.
struct ConnectorTest : testing::Test {
  QORFace_var Left(double radius = 6) const { return FindCylinder(plate.GetBody(), radius); }
  // Each call makes a further connector in the same view.
  QORIDrwConnector_var Connect(const QORCell_var& cell, const QORCntrCreation& creation = {}) const {
    return QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), plate.GetRoot(), cell, plate.GetBody(),
                                                      view, creation);
  }

  Plate plate;
  Sheet sheet;
  QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORIDrwConnector_var connector = Connect(Left());
};

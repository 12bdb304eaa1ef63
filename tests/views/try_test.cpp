#include <gtest/gtest.h>
#include "tests/views/plate.h"
#include <iostream>
void Print(const QORIView_var& view) {
  for (const QORIDrawItem_var item : Sheet::ItemsOf(view)) {
    std::cout << QORISpecObject_var(item)->GetName().ConvertToChar() << " " << item->GetShowMode() << " ";
    if (IDMCurve2D_var c = item) { double s[2]={}, e[2]={}; c->GetEndPoints(s,e); std::cout << s[0] << "," << s[1] << " - " << e[0] << "," << e[1]; }
    if (IDMPoint2D_var c = item) { double s[2]={}; c->GetPointData(s); std::cout << s[0] << "," << s[1]; }
    QORListPtrQORFace faces; item->GetFaces(faces);
    auto edges = item->GetEdges();
    std::cout << " faces " << faces.Size() << " edges " << (edges ? edges->Size() : 0) << " vertex " << !!item->GetVertex() << " by " << (item->GetFeature() ? item->GetFeature()->GetName().ConvertToChar() : "-") << "\n";
    delete edges;
  }
}
TEST(Try, It) {
  Plate plate; Sheet sheet;
  auto top = sheet.Show(plate.GetRoot(), Sheet::Top());
  ASSERT_TRUE(top);
  Print(top);
  Plate::SetDiameter(plate.left, 15);
  EXPECT_EQ(Sheet::Update(top), 0);
  std::cout << "---\n"; Print(top);
  auto front = sheet.Show(plate.GetRoot(), Sheet::Front());
  std::cout << "---\n"; Print(front);
}

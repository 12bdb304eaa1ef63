// Elements of parts: designated for good, and shown where their instance stands.
#include <gtest/gtest.h>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "tests/analysis/scene.h"
#include "tests/views/plate.h"

namespace {

// The rim of the left hole on the top of the plate.
QORIBRepAccess_var DecodeRim(const Plate& plate) {
  const QORBody_var body = plate.GetBody();
  QORListValQORBaseUnknown_var edges;
  body->ListCells(1, edges);
  for (const QOREdge_var edge : edges)
    if (const QORCircle_var circle = edge->GetCurve(); circle && circle->GetCenter().DistanceTo({25, 30, 10}) < 1e-6)
      return QORBRepDecodeCellInBody(edge, body);
  return nullptr;
}

}  // namespace

TEST(AnalysisOfParts, ADesignationFollowsThePart) {
  const Plate plate;
  const Sheet sheet;
  const QORIBRepAccess_var rim = DecodeRim(plate);
  ASSERT_TRUE(rim);
  const auto measure = [&] {
    QORAnnParent parent(sheet.view, rim, {}, now);
    parent.FormatData();
    const std::unique_ptr<QORAnnCircle2D> circle(GetFlat(parent).AsCircle());
    return circle ? circle->GetRadius() : 0;
  };
  EXPECT_NEAR(measure(), 6, 1e-9);
  Plate::SetDiameter(plate.left, 18);
  EXPECT_NEAR(measure(), 9, 1e-9);
  plate.document->Close();
  EXPECT_EQ(measure(), 0);
  const QORMathPoint2D pick(0, 0);
  EXPECT_EQ(QORAnnSelection(sheet.view, rim, nullptr, &pick, AnnPickElement, now).FormatData(), E_FAIL);
}

TEST(AnalysisOfParts, AnInstanceIsShownWhereItStands) {
  const Plate plate;
  const Sheet sheet;
  QORDocument* assembly = QORProductBuilder::CreateProduct("Assembly");
  const QORIProduct_var instance = QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(assembly), plate.document,
                                                                  QORMathTransformation({}, {1000, 200, 0}));
  const QORMathPoint2D pick(0, 0);
  QORAnnSelection selection(sheet.view, DecodeRim(plate), instance, &pick, AnnPickElement, now);
  ASSERT_EQ(selection.FormatData(), S_OK);
  ExpectNear(GetFlat(selection).GetDefaultSelectionPt(), {1025, 230});

  // A face picked on a line of a generated view comes with its instance.
  const QORIView_var view = sheet.Show(QORProductBuilder::GetRoot(assembly), Sheet::Top());
  int shownFaces = 0;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    QORListPtrQORFace faces;
    item->GetFaces(faces);
    EXPECT_EQ(QORAnnDrawItemToolbox::HasNoCell(item), 0);
    if (faces.Size() == 0) continue;
    ++shownFaces;
    QORAnnSelection face(faces[1], item, pick, AnnCutByProfile, now);
    QORAnn3DType type;
    QORMathTransformation place;
    QORIProduct_var product;
    QORBody_var body;
    face.Get3DType(type);
    EXPECT_EQ(type, d3Face);
    EXPECT_EQ(face.GetCellIndex(), 1);
    ASSERT_EQ(face.GetAssemblyTransfo(place), S_OK);
    EXPECT_EQ(place.GetVector(), QORMathVector(1000, 200, 0));
    EXPECT_EQ(face.GetProduct(product), S_OK);
    EXPECT_EQ(product, instance);
    EXPECT_EQ(face.GetBody(body), S_OK);
    EXPECT_EQ(body, plate.GetBody());
  }
  EXPECT_GT(shownFaces, 0);
}

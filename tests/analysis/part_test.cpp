// Elements of parts: designated for good, and shown where their instance stands.
#include <gtest/gtest.h>

#include <cmath>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "tests/analysis/scene.h"
#include "tests/views/plate.h"

namespace {

// The rim of the left hole on the top of the plate.
QORIBRepAccess_var DecodeRim(const Plate& plate) {
  // The height is part of the comparison because the lower rim of the same hole has the same x and
  // y. The result is null if no edge fits; otherwise it is an access that can be resolved again
  // after the part has changed.
  const QORBody_var body = plate.GetBody();
  const QORListValQORBaseUnknown_var edges = body->ListEdges();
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
  // A new parent is made for each measurement, so nothing but the access carries over from one to
  // the next. The answer is 0 if no circle is found.
  const auto measure = [&] {
    QORAnnParent parent(sheet.view, rim, {}, now);
    parent.FormatData();
    const std::unique_ptr<QORAnnCircle2D> circle(GetFlat(parent).AsCircle());
    return circle ? circle->GetRadius() : 0;
  };
  // Diameters 12 and 18 give radii 6 and 9, both through the access that was decoded at the start.
  EXPECT_NEAR(measure(), 6, 1e-9);
  Plate::SetDiameter(plate.left, 18);
  EXPECT_NEAR(measure(), 9, 1e-9);
  // Closing comes last, as the plate can't be measured any more. The access now leads nowhere: the
  // parent shows no circle, and a selection made from it fails in an orderly way.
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
  // The rim's centre (25, 30) moved by (1000, 200).
  ExpectNear(GetFlat(selection).GetDefaultSelectionPt(), {1025, 230});

  // A face picked on a line of a generated view comes with its instance.
  const QORIView_var view = sheet.Show(QORProductBuilder::GetRoot(assembly), Sheet::Top());
  int shownFaces = 0;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    QORListPtrQORFace faces;
    item->GetFaces(faces);
    EXPECT_EQ(QORAnnDrawItemToolbox::HasNoCell(item), 0);
    // Items without faces have nothing to ask for here. The count after the loop makes sure that
    // some had one.
    if (faces.Size() == 0) continue;
    ++shownFaces;
    // The list counts from 1. No instance is passed: the selection has to learn from the item
    // which one the face belongs to, and answers the questions below without being formatted.
    QORAnnSelection face(faces[1], item, pick, AnnCutByProfile, now);
    QORAnn3DType type;
    QORMathTransformation place;
    QORIProduct_var product;
    QORBody_var body;
    face.Get3DType(type);
    EXPECT_EQ(type, d3Face);
    EXPECT_EQ(face.GetCellIndex(), 1);
    // The place must be that of the instance in the assembly, while the body further down is still
    // the one in the part itself.
    ASSERT_EQ(face.GetAssemblyTransfo(place), S_OK);
    EXPECT_EQ(place.GetVector(), QORMathVector(1000, 200, 0));
    EXPECT_EQ(face.GetProduct(product), S_OK);
    EXPECT_EQ(product, instance);
    EXPECT_EQ(face.GetBody(body), S_OK);
    EXPECT_EQ(body, plate.GetBody());
  }
  EXPECT_GT(shownFaces, 0);
}

// The hole of a plate is a circle from above, and from the side an axis between two lines. Both follow the part.
TEST(AnalysisOfParts, AHoleIsMeasuredFromAboveAndFromTheSide) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIView_var front = sheet.Show(plate.GetRoot(), Sheet::Front());
  // Searched anew at each use, because a new diameter rebuilds the body. An axis within 1 of x =
  // 25 singles out the left hole.
  const auto findWall = [&] {
    const QORListValQORBaseUnknown_var faces = plate.GetBody()->ListFaces();
    for (const QORFace_var face : faces)
      if (const QORCylinder_var wall = face->GetSurface(); wall && std::abs(wall->GetAxis().GetOrigin().x - 25) < 1)
        return face;
    return QORFace_var();
  };
  // Decoded once, before any change, and used for both diameters, as a dimension would keep it.
  const QORIBRepAccess_var wall = QORBRepDecodeCellInBody(findWall(), plate.GetBody());
  const auto measure = [&](const QORIView_var& view, const QORMathPoint2D& pick) {
    QORAnnSelection selection(view, findWall(), nullptr, &pick, AnnPickElement, now);
    EXPECT_EQ(selection.FormatData(), S_OK);
    QORAnnAssociativity record;
    selection.GetAssociativity(record);
    QORAnnParent parent(view, wall, record, now);  // as a dimension finds it again
    parent.FormatData();
    // The selection knows the pick and the parent just the record made from it; both must show the
    // same.
    EXPECT_EQ(GetFlat(parent).IsIdentical(GetFlat(selection)), S_OK);
    return GetFlat(parent);
  };
  for (const double diameter : {12.0, 18.0}) {
    Plate::SetDiameter(plate.left, diameter);
    // The pick is 5 from the centre and so on neither rim, whose radii are 6 and 9; the circle is
    // found all the same.
    const std::unique_ptr<QORAnnCircle2D> circle(measure(top, {30, 30}).AsCircle());
    ASSERT_TRUE(circle);
    EXPECT_NEAR(circle->GetRadius(), diameter / 2, 1e-9);
    // The left side, the axis and the right side. With diameter 18 they stand at x = 16, 25 and
    // 34. The plate is 10 thick, so the middle of each line is at height 5.
    for (const double offset : {-diameter / 2, 0.0, diameter / 2}) {
      const std::unique_ptr<QORAnnLine2D> line(measure(front, {25 + offset, 3}).AsLine());
      ASSERT_TRUE(line);
      ExpectNear(line->GetCenter().AsPoint(), {25 + offset, 5});
    }
  }
}

TEST(AnalysisOfParts, ASectionShowsWhereItCutsAFace) {
  const Plate plate;
  const Sheet sheet;
  QORDocument* assembly = QORProductBuilder::CreateProduct("Assembly");
  QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(assembly), plate.document,
                                 QORMathTransformation({}, {0, 10, 5}));
  for (const QORIProduct_var& product : {plate.GetRoot(), QORProductBuilder::GetRoot(assembly)}) {
    const QORIView_var view = sheet.Show(product, Sheet::Front());
    const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
    // The cut passes the hole's centre at a distance of 5, y = 35 against 30, or against 40 in the
    // shifted instance. With radius 6 it meets the wall at sqrt(36 - 25), about 3.3, to each side,
    // so the silhouette at 6 would be a wrong answer.
    const double corners[] = {-5, 35, 50, 35, 50, 90};  // through the left hole, then to the far side
    // Each line takes a start and an end of two numbers. The second line begins at the point where
    // the first one ends, which keeps the profile connected.
    profile->CreateLine(corners, corners + 2);
    profile->CreateLine(corners + 2, corners + 4);
    // The items are read after the update, since the profile changes what the view shows.
    EXPECT_EQ(Sheet::Update(view), 0);
    const QORListValQORIDrawItem_var items = Sheet::ItemsOf(view);
    EXPECT_GT(items.Size(), 8);
    for (const QORIDrawItem_var& item : items) {
      const QORAnn2DGeometry drawn(item, now);
      QORListPtrQORFace faces;
      item->GetFaces(faces);
      ASSERT_EQ(faces.Size(), 1);
      QORAnnSelection selection(faces[1], item, drawn.GetReferencePt(nullptr), AnnCutByProfile, now);
      EXPECT_EQ(selection.FormatData(), S_OK);
      // The section computed from the face must match the line that the view has drawn.
      EXPECT_EQ(GetFlat(selection).IsIdentical(drawn), S_OK);
    }
  }
}

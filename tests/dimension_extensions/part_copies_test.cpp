// Copies of dimensions of a part: they follow the part wherever a view shows it.
#include <memory>

#include "host/features/copy_paste.h"
#include "host/part/brep_access.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDftAnalyserForDim.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "tests/dimension_extensions/look.h"
#include "tests/views/plate.h"

namespace {

class PartDimensionCopiesTest : public testing::Test {
 protected:
  QORIDrawItem_var FindItem(const QORMathPoint2D& point) const {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (drawn.GetObject() && drawn.GetObject()->DistanceWithPoint(point) < 1e-6) return item;
    }
    return nullptr;
  }
  Dimension Measure(QORDrwDimType kind, const std::vector<QORMathPoint2D>& picks, const QORMathPoint2D& place) const {
    std::vector<std::unique_ptr<QORAnn3D2DSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (const QORMathPoint2D& pick : picks) {
      owner.push_back(std::make_unique<QORAnn3D2DSelection>(view, FindItem(pick), nullptr, &pick, AnnPickElement,
                                                            QORAnnConfiguration::AnnGvqConfig));
      QORAnn2DType type;
      EXPECT_EQ(owner.back()->Compute2DType(type), S_OK);
      selections.Append(owner.back().get());
    }
    const QORIDrwDimDimension_var made =
        QORDrwDimFactory(view).CreateDrwDimension(kind, selections, &place.x, DrwDimProjectedMeasure,
                                                  DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0, false);
    return {made, made, made};
  }
  static Dimension Paste(const QORBaseUnknown_var& object, const QORBaseUnknown_var& target) {
    EXPECT_EQ(QORClipboard::Copy({object}), S_OK);
    for (const QORBaseUnknown_var& pasted : QORClipboard::Paste(target))
      if (QORIDrwDimDimension_var(pasted)) return {pasted, pasted, pasted};
    return {};
  }
  void Widen() const {
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
    Plate::SetDiameter(plate.left, 16);
    for (const Sheet* each : {&sheet, &other}) EXPECT_EQ(QORUpdateContainer(each->GetContainer()), S_OK);
  }

  const Plate plate;
  const Sheet sheet, other;
  const QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top()),
                     secondView = sheet.Show(plate.GetRoot(), Sheet::Top()),
                     otherView = other.Show(plate.GetRoot(), Sheet::Top());
};

TEST_F(PartDimensionCopiesTest, FollowThePart) {
  const Dimension width = Measure(DrwDimDistance, {{0, 20}, {100, 20}}, {50, -10}),
                  diameter = Measure(DrwDimDiameter, {{31, 30}}, {35, 50});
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
  Widen();
  for (const auto& [copyOfWidth, copyOfDiameter] : copies) {
    EXPECT_NEAR(copyOfWidth.GetValue(), 90, 1e-6);
    EXPECT_NEAR(copyOfDiameter.GetValue(), 16, 1e-6);
  }
}

TEST_F(PartDimensionCopiesTest, ShowWhatThePartOffers) {
  std::vector<QORIBRepAccess_var> ends;
  QORListValQORBaseUnknown_var faces;
  plate.GetBody()->ListCells(2, faces);
  for (const QORFace_var face : faces)
    if (const QORPlane_var plane = face->GetSurface(); plane && plane->GetPlane().GetNormal().IsParallel({1, 0, 0}))
      ends.push_back(QORBRepDecodeCellInBody(face, plate.GetBody()));
  const QORISpecObject_var constraint = QORPartBuilder::AddConstraint(plate.pad, CstDistance, ends[0], ends[1]);
  constraint->Update(nullptr);
  QORDftAnalyserForDim analyser(view, CstDistance, sheet.GetContainer(), plate.GetRoot(), plate.pad, nullptr, nullptr,
                                nullptr, nullptr);
  QORIDrwDimDimension* made = nullptr;
  ASSERT_EQ(analyser.CreateDimension(1, made), S_OK);
  const QORIDrwDimDimension_var width = QORIDrwDimDimension_var::Adopt(made);
  const Dimension original{width, width, width};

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
  EXPECT_FALSE(constraint->IsNull());
}

}  // namespace

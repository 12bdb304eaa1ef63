// A drawing is led to the next version of its part. Someone has renamed the body of the part since the drawing was
// made, and the next version has kept that name.
#include "host/features/feature.h"
#include "host/features/link_services.h"
#include "host/features/undo.h"
#include "tests/creation/part_scene.h"

namespace {

struct NextVersion : PartDimension {
  NextVersion() {
    QORFeature::Of(next.tool)->SetName("Housing");
    Plate::SetDiameter(next.left, 16);
  }
  void ExpectFollows(const QORIDrwDimDimension_var& diameter) const {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(diameter->GetValue()->GetValue(), 16, 1e-9);
    EXPECT_FALSE(QORIDrwDimDimensionMdl_var(diameter)->IsImpossibleUpdateColor(nullptr));
  }
  const Plate next;
};

}  // namespace

TEST_F(NextVersion, IsFollowedByADrawing) {
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  QORFeature::Of(plate.tool)->SetName("Housing");
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
  ExpectFollows(diameter);
}

TEST_F(NextVersion, IsFollowedInAnAssembly) {
  QORDeleteFeature(view);  // it shows the part alone
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var instance = QORProductBuilder::AddInstance(root, plate.document), version = next.GetRoot();
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  QORFeature::Of(plate.tool)->SetName("Housing");
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORFields(instance).SetObject("Reference", version);
  ExpectFollows(diameter);
}

// The same, but the drawing was made after the body had its name.
TEST_F(NextVersion, IsFollowedWhenTheBodyHadItsNameBefore) {
  QORFeature::Of(plate.tool)->SetName("Housing");
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
  ExpectFollows(diameter);
}

// The section of a sill with a groove below. All dimensions but that of the groove stay when this goes or moves.
class Sill : public testing::Test {
 protected:
  static inline const std::vector<double> grooved = {0,  0, 1, 20, 0,  1, 20, 5,  1, 30, 5,  1, 30, 0, 1,
                                                     80, 0, 1, 80, 40, 1, 50, 40, 1, 50, 60, 1, 0,  60},
                                          plain = {0, 0, 1, 80, 0, 1, 80, 40, 1, 50, 40, 1, 50, 60, 1, 0, 60},
                                          groovedAbove = {0,  0,  1, 80, 0,  1, 80, 40, 1, 50, 40, 1, 50, 60, 1,
                                                          35, 60, 1, 35, 54, 1, 25, 54, 1, 25, 60, 1, 0,  60};

  struct Part {
    explicit Part(const std::vector<double>& outline) {
      QORRawColldouble numbers;
      for (const double number : outline) numbers.Append(number);
      pad = QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(), numbers, 500);
    }
    QORDocument* document = QORPartBuilder::CreatePart("Sill");
    QORISpecObject_var pad;
  };

  QORIDrwDimDimension_var Measure(const QORMathPoint2D& from, const QORMathPoint2D& to) const {
    const auto find = [&](const QORMathPoint2D& point) {
      for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
        if (QORAnn2DGeometry(item, QORAnnConfiguration::AnnGvqConfig).GetObject()->DistanceWithPoint(point) < 1e-6)
          return item;
      return QORIDrawItem_var();
    };
    return CreateDimension(view, DrwDimDistance, {{find(from), from}, {find(to), to}}, {100, 70});
  }
  void Expect(const std::vector<double>& outline) const {
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [dimension, value] : {std::pair{width, 80.0}, {step, 30.0}, {height, 20.0}, {groove, 10.0}}) {
      if (dimension == height && outline == groovedAbove) continue;  // either part of the upper side may be meant
      const bool isMarked = QORIDrwDimDimensionMdl_var(dimension)->IsImpossibleUpdateColor(nullptr);
      EXPECT_EQ(isMarked, dimension == groove && outline != grooved) << value;
      EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6);
    }
  }

  const Part part{grooved};
  const Sheet sheet;
  const QORIView_var view = sheet.Show(QORPartBuilder::GetRoot(part.document), Sheet::Top());
  const QORIDrwDimDimension_var width = Measure({0, 30}, {80, 20}), step = Measure({50, 50}, {80, 20}),
                                height = Measure({65, 40}, {10, 60}), groove = Measure({20, 2}, {30, 3});
};

TEST_F(Sill, KeepsItsSidesInItsNextVersion) {
  const Part without(plain), above(groovedAbove);
  for (const auto& [next, outline] :
       {std::pair{&without, &plain}, {&part, &grooved}, {&above, &groovedAbove}, {&part, &grooved}}) {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next->document->GetDocId()), S_OK);
    Expect(*outline);
  }
}

TEST_F(Sill, KeepsItsSidesWhenItIsEdited) {
  const auto edit = [&](const std::vector<double>& outline) {
    QORUndoManager::Begin();
    QORFields(part.pad).SetReals("Profile", outline);
    QORUndoManager::Commit();
    Expect(outline);
  };
  for (const auto& outline : {plain, grooved, groovedAbove, plain}) edit(outline);
  QORUndoManager::Undo();
  Expect(groovedAbove);
  part.document->Close();
  part.document->Load();
  Expect(groovedAbove);
  edit(grooved);
}

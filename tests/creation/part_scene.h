// Dimensions of a plate, picked in a generated view.
#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "host/features/link_services.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDftAnalyserForDim.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/views/plate.h"

struct Pick {
  QORMathPoint2D point;
  QORAnnInfo info = AnnPickElement;
};

struct ItemPick {
  QORIDrawItem_var item;
  QORMathPoint2D point;
  QORAnnInfo info = AnnPickElement;
};

inline std::unique_ptr<QORAnn3D2DSelection> Select(const QORIView_var& view, const ItemPick& pick) {
  auto selection = std::make_unique<QORAnn3D2DSelection>(view, pick.item, nullptr, &pick.point, pick.info,
                                                         QORAnnConfiguration::AnnGvqConfig);
  QORAnn2DType type;
  EXPECT_EQ(selection->Compute2DType(type), S_OK);
  return selection;
}
// Null: the lines have no such dimension.
inline QORIDrwDimDimension_var CreateDimension(const QORIView_var& view, QORDrwDimType kind,
                                               const std::vector<ItemPick>& picks, const QORMathPoint2D& place,
                                               int cumulate = 0) {
  std::vector<std::unique_ptr<QORAnn3D2DSelection>> owner;
  QORListPtrQORAnnSelection selections;
  for (const ItemPick& pick : picks) {
    owner.push_back(Select(view, pick));
    selections.Append(owner.back().get());
  }
  return QORDrwDimFactory(view).CreateDrwDimension(kind, selections, &place.x, DrwDimProjectedMeasure,
                                                   DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, cumulate,
                                                   false);
}

// In the colour of those that can't be brought up to date.
inline bool IsMarked(const QORIDrwDimDimension_var& dimension) {
  return QORIDrwDimDimensionMdl_var(dimension)->IsImpossibleUpdateColor(nullptr);
}

// Of its dimension line.
inline std::pair<QORMathPoint2D, QORMathPoint2D> GetLineEnds(const QORIDrwDimDimension_var& dimension) {
  QORMathPoint2D start, end;
  dimension->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
  return {start, end};
}

// The dimension of the first constraint of that kind, as the part offers it to the view.
inline QORIDrwDimDimension_var TakeOffered(const Plate& plate, const QORIView_var& view, int kind) {
  QORDftAnalyserForDim analyser(view, kind, QORISpecObject_var(view)->GetFeatContainer(), plate.GetRoot(), plate.pad,
                                nullptr, nullptr, nullptr, nullptr);
  QORIDrwDimDimension* made = nullptr;
  EXPECT_EQ(analyser.CreateDimension(1, made), S_OK);
  return QORIDrwDimDimension_var::Adopt(made);
}

// A component whose assembly has nothing else, so that another product can take its place there.
inline QORIProduct_var PutIntoAssembly(const QORIProduct_var& product) {
  const QORIProduct_var assembly = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  return QORProductBuilder::AddInstance(assembly, QORILinkableObject_var(product)->GetDocument());
}
inline void Exchange(const QORIProduct_var& component, const QORIProduct_var& next) {
  QORFields(component).SetObject("Reference", next);
}

class PartDimension : public testing::Test {
 protected:
  // The line of the view that runs through the point.
  virtual QORIDrawItem_var FindItem(const QORMathPoint2D& point) const {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (drawn.GetObject() && drawn.GetObject()->DistanceWithPoint(point) < 1e-6) return item;
    }
    return nullptr;
  }
  QORIDrwDimDimension_var Create(QORDrwDimType kind, const std::vector<Pick>& picks,
                                 const QORMathPoint2D& place) const {
    std::vector<ItemPick> items;
    for (const Pick& pick : picks) items.push_back({FindItem(pick.point), pick.point, pick.info});
    return CreateDimension(view, kind, items, place);
  }
  // The first two picks give the first member, each further one adds another.
  QORIDrwDimSystem_var LineUp(QORDrwDimSystemType type, const QORMathPoint2D& place, const std::vector<Pick>& picks,
                              QORDrwDimType kind = DrwDimDistance) const {
    QORDimSystemDefinition definition;
    definition.SystemType = type;
    const QORIDrwDimDimension_var first = Create(kind, {picks[0], picks[1]}, place);
    const QORIDrwDimSystem_var system = QORDrwDimSystemFactory(view).CreateDimSystem(first, definition);
    const QORIDrwDimSystemMdl_var model = system;
    for (std::size_t i = 2; i < picks.size(); ++i) {
      QORAnn3D2DSelection pick(view, FindItem(picks[i].point), nullptr, &picks[i].point, picks[i].info,
                               QORAnnConfiguration::AnnGvqConfig);
      QORIDrwDimDimension_var next;
      constexpr unsigned char upToHalfTurn = 0;
      EXPECT_EQ(model->AddDimensionFromSelection(&pick, next.Receive(), upToHalfTurn, QORDrwDimFactory::Associative),
                S_OK);
    }
    model->ReleaseMembersUpdate();
    return system;
  }
  // Adds a box to the plate, or cuts it out.
  QORISpecObject_var AddBox(const QORMathPoint2D& low, const QORMathPoint2D& high, double bottom, double top,
                            int remove = 0) const {
    return QORPartBuilder::AddPad(plate.tool, {{0, 0, bottom}, {1, 0, 0}, {0, 1, 0}},
                                  {low.x, low.y, 1, high.x, low.y, 1, high.x, high.y, 1, low.x, high.y}, top - bottom,
                                  remove);
  }
  // Makes a feature of the part in another plane.
  static void Lay(const QORISpecObject_var& feature, const QORMathPlane& plane) {
    const QORMathPlane::Coordinates coordinates = plane.GetCoordinates();
    QORFields(feature).SetReals("Plane", {coordinates.begin(), coordinates.end()});
  }
  // Leads the drawing to another part or assembly. An error: some of it could not follow, such as a view of the plate.
  HRESULT LeadTo(const QORIProduct_var& next) const {
    return QORMoveLinksToDocument(sheet.GetContainer(), QORILinkableObject_var(next)->GetDocument()->GetDocId());
  }
  // Once the sheet is up to date.
  void Expect(const QORIDrwDimDimension_var& dimension, double value) const {
    ASSERT_TRUE(dimension);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_FALSE(QORIDrwDimDimensionMdl_var(dimension)->IsImpossibleUpdateColor(nullptr));
    EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6);
  }

  const Plate plate;
  const Sheet sheet;
  QORIView_var view = sheet.Show(plate.GetRoot(), Sheet::Top());
};

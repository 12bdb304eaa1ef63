// A view of drawn lines, and dimensions of what is picked there.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "tests/dimension_model/scene.h"

// Gives tests a scene of drawn lines and two ways to make a dimension from picks on them: from a
// kind and a measuring mode, or from a definition record. Both pass through the factory and return
// its one result under each interface that a Dimension holds. The scene lives as long as the
// fixture, and its document is closed before the scene itself is destroyed.
class DimensionCreation : public testing::Test {
 protected:
  struct Pick {
    QORISpecObject_var element;
    QORMathPoint2D point;
  };

  ~DimensionCreation() override { QORILinkableObject_var(scene.GetContainer())->GetDocument()->Close(); }

  // An empty one when the elements have no such dimension.
  Dimension Create(QORDrwDimType kind, const std::vector<Pick>& picks, const double* place,
                   QORDrwDimMeasuringMode mode = DrwDimProjectedMeasure) const {
    // The list takes raw pointers, so the selections are owned here and stay alive until the
    // factory returns.
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (const Pick& pick : picks) {
      owner.push_back(std::make_unique<QORAnnSelection>(scene.view, pick.element, nullptr, &pick.point, AnnPickElement,
                                                        QORAnnConfiguration::AnnGvqConfig));
      selections.Append(owner.back().get());
    }
    const QORIDrwDimDimension_var made = QORDrwDimFactory(scene.view)
                                             .CreateDrwDimension(kind, selections, place, mode, DrwDimProjectedRep,
                                                                 nullptr, QORDrwDimFactory::Associative, 0, false);
    return {made, made, made};
  }
  // As the record asks for it.
  Dimension Create(QORDimensionDefinition record, const std::vector<Pick>& picks, const QORMathPoint2D& place) const {
    // The record is a copy, so filling in elements and place leaves the caller's own untouched.
    // Elements are numbered from 0.
    int index = 0;
    for (const Pick& pick : picks) record.SetDimElement(index++, pick.element, pick.point, AnnPickElement);
    record.SetLocationPoint(place);
    QORIDrwDimDimension_var made;
    EXPECT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&record, made.Receive()), S_OK);
    return {made, made, made};
  }
  int CountFeatures() const {
    QORListValQORBaseUnknown_var features;
    scene.GetContainer()->ListMembers("QORISpecObject", features);
    return features.Size();
  }

  const DimensionScene scene;
};

// A row of posts, and dimensions between them that are laid out as a system.
#pragma once

#include <gtest/gtest.h>

#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "tests/dimension_model/scene.h"

struct Post {
  double x;
  QORISpecObject_var line;
};

class DimensionSystemScene : public testing::Test {
 protected:
  ~DimensionSystemScene() override { QORILinkableObject_var(scene.GetContainer())->GetDocument()->Close(); }

  // Upright, from y = 0 to y = 10.
  Post Stand(double x) const { return {x, scene.Line({x, 0}, {x, 10})}; }

  // Between two posts, with its line at that height.
  Dimension Measure(const Post& from, const Post& to, double height) const {
    const QORMathPoint2D tops[2] = {{from.x, 10}, {to.x, 10}}, place((from.x + to.x) / 2, height);
    QORAnnSelection first(scene.view, from.line, nullptr, &tops[0], AnnPickElement, QORAnnConfiguration::AnnGvqConfig),
        second(scene.view, to.line, nullptr, &tops[1], AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
    const QORIDrwDimDimension_var made =
        QORDrwDimFactory(scene.view)
            .CreateDrwDimension(DrwDimDistance, {&first, &second}, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep,
                                nullptr, QORDrwDimFactory::Associative, 0, false);
    return {made, made, made};
  }

  QORIDrwDimSystem_var MakeSystem(QORDrwDimSystemType type, const std::vector<Dimension>& members) const {
    const QORIDrwDimSystem_var system = scene.Add("DrwDimSystem");
    const QORIDrwDimSystemMdl_var model = system;
    model->SetSystemType(type);
    model->SetOffsetMode(SystOffsetConstant);
    model->SetOffset(8);
    model->SetValueAlignment(SystAlignCenter);
    for (const Dimension& member : members) EXPECT_EQ(Add(system, member), S_OK);
    model->ReleaseMembersUpdate();
    return system;
  }
  static HRESULT Add(const QORIDrwDimSystem_var& system, const Dimension& dimension) {
    QORIDrwDimDimension_var member;
    return system->AddDimension(dimension.dimension, member.Receive(), nullptr, 0, 1);
  }

  static double GetHeight(const Dimension& dimension) { return dimension.GetEnds().first.y; }

  const DimensionScene scene;
};

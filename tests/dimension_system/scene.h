// A row of posts, and dimensions between them that are laid out as a system.
#pragma once

#include <gtest/gtest.h>

#include <map>

#include "host/drawing/records.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/dimension_model/scene.h"

// What Measure picks: the element, and x as the place on it. Two posts may share one line and
// differ in x alone, which then picks different ends.
struct Post {
  double x;
  QORISpecObject_var line;  // or a circle, whose axis is picked
  QORAnnInfo info = AnnPickElement;
};

// Base of the tests for systems. Stand, Measure and MeasureAngle put elements and dimensions into
// the drawing, MakeSystem joins them, and ListMembers reads them back from the system.
class DimensionSystemScene : public testing::Test {
 protected:
  // The document is closed while scene and the rays still exist, as they are destroyed only after
  // this body.
  ~DimensionSystemScene() override { QORILinkableObject_var(scene.GetContainer())->GetDocument()->Close(); }

  // Upright, from y = 0 to y = 10.
  Post Stand(double x) const { return {x, scene.Line({x, 0}, {x, 10})}; }

  // Between two posts, with its line at that height.
  Dimension Measure(const Post& from, const Post& to, double height, QORDrwDimType type = DrwDimDistance) const {
    // Picks are at y = 10, the top of a post, so any other line should have its point there too.
    // Posts at 20 and 50 with height 25 give the picks (20, 10) and (50, 10) and the place (35,
    // 25).
    const QORMathPoint2D tops[2] = {{from.x, 10}, {to.x, 10}}, place((from.x + to.x) / 2, height);
    QORAnnSelection first(scene.view, from.line, nullptr, &tops[0], from.info, QORAnnConfiguration::AnnGvqConfig),
        second(scene.view, to.line, nullptr, &tops[1], to.info, QORAnnConfiguration::AnnGvqConfig);
    const QORIDrwDimDimension_var made =
        QORDrwDimFactory(scene.view)
            .CreateDrwDimension(type, {&first, &second}, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
                                QORDrwDimFactory::Associative, 0, false);
    return {made, made, made};
  }

  // Around (0, 0), counter-clockwise in degrees, with its line at that radius.
  Dimension MeasureAngle(double from, double to, double radius) const {
    const auto at = [](double degrees, double distance) {
      return QORMathPoint2D(distance, 0).Rotated({}, degrees * QORDegreeToRadian);
    };
    // There is one ray for each angle, so 30 to 70 and 0 to 30 have the ray at 30 in common and
    // can join one system. The key is the exact number: 390 would get a ray of its own.
    for (const double degrees : {from, to})
      if (!rays_.contains(degrees)) rays_[degrees] = scene.Line({0, 0}, at(degrees, 100));
    const Dimension angle = scene.Measure(DrwDimAngle, CstAngle, {rays_[from], rays_[to]}, at(from, radius));
    // The sector is set before the line goes to the middle, 50 degrees for 30 to 70, as that move
    // asks to keep the sector.
    angle.model->SetAngleSector(DrwDimSector0);
    angle.dimension->MoveDimensionLine(at((from + to) / 2, radius), DimSectorKept);
    return angle;
  }

  std::vector<QORISpecObject_var> GetRays() const {
    std::vector<QORISpecObject_var> rays;
    for (const auto& [degrees, ray] : rays_) rays.push_back(ray);
    return rays;
  }

  // With 8 mm between its lines. The first member gives it its place.
  QORIDrwDimSystem_var MakeSystem(QORDrwDimSystemType type, const std::vector<Dimension>& members) const {
    // The list must not be empty. The others join in the given order; one that is refused fails
    // the test, but the rest still follow. If the system can't be made, the caller gets null.
    QORDimSystemDefinition definition;
    definition.SystemType = type;
    definition.SetOffsetMode(SystOffsetConstant);
    definition.SetValueOffset(8);
    definition.SetValueAlignmentMode(SystAlignCenter);
    const QORIDrwDimSystem_var system =
        QORDrwDimSystemFactory(scene.view).CreateDimSystem(members.front().dimension, definition);
    if (!system) {
      ADD_FAILURE() << "the system can't be made";
      return nullptr;
    }
    for (std::size_t i = 1; i < members.size(); ++i) EXPECT_EQ(Add(system, members[i]), S_OK);
    QORIDrwDimSystemMdl_var(system)->ReleaseMembersUpdate();
    return system;
  }
  // Also of dimensions that the type would refuse, as other applications may have left it.
  QORIDrwDimSystem_var MakeForeignSystem(QORDrwDimSystemType type, const std::vector<Dimension>& members) const {
    // It is made as a stack first, so the dimensions must at least fit into one. Reset comes after
    // the change of type, to lay the lines out for the new one.
    const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, members);
    QORIDrwDimSystemMdl_var(system)->SetSystemType(type);
    QORIDrwDimLineUp_var(system)->Reset();
    return system;
  }
  static HRESULT Add(const QORIDrwDimSystem_var& system, const Dimension& dimension) {
    QORIDrwDimDimension_var member;
    return system->AddDimension(dimension.dimension, member.Receive(), nullptr, 0, 1);
  }

  static std::vector<Dimension> ListMembers(const QORIDrwDimSystem_var& system) {
    QORListValQORBaseUnknown_var listed;
    EXPECT_EQ(system->GetDimensions(listed), S_OK);
    std::vector<Dimension> members;
    for (const QORBaseUnknown_var& member : listed) members.push_back({member, member, member});
    return members;
  }
  static double GetHeight(const Dimension& dimension) { return dimension.GetEnds().first.y; }

  const DimensionScene scene;

 private:
  mutable std::map<double, QORISpecObject_var> rays_;  // which angles share
};

// A plate with two holes, and picks on the lines of its view as a user makes them.
#pragma once

#include <cmath>
#include <memory>
#include <vector>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/records.h"
#include "host/modeler/topology.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"

struct Plate {
  QORISpecObject_var AddHole(double x, double y, double diameter) const {
    return QORPartBuilder::AddHole(tool, {x, y, thickness}, {0, 0, -1}, diameter, thickness);
  }

  static constexpr double thickness = 15;
  QORDocument* document = QORPartBuilder::CreatePart("Plate");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORISpecObject_var pad =
      QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 120, 0, 1, 120, 50, 1, 90, 80, 1, 0, 80}, thickness);
  QORISpecObject_var small = AddHole(25, 25, 12), large = AddHole(70, 40, 30);
};

struct Pick {
  QORMathPoint2D point;
  QORAnnInfo info = AnnPickElement;
};

// Whether the line shows an edge that covers that of the other one, on the same part.
inline bool Covers(const QORIDrawItem_var& line, const QORIDrawItem_var& other) {
  if (!(line->GetProduct() == other->GetProduct())) return false;
  const QORMathVector toReader = Cross(QORCarryToPart(line, {1, 0}), QORCarryToPart(line, {0, 1}));
  double heights[2];
  for (int i : {0, 1}) {
    const std::unique_ptr<QORListPtrQOREdge> edges((i == 0 ? line : other)->GetEdges());
    if (!edges || edges->Size() == 0) return false;
    const QORCurve_var curve = (*edges)[1]->GetTrimmedCurve();
    const QORMathPoint middle = curve->EvalPoint(0.5 * (curve->GetLimits().GetLow() + curve->GetLimits().GetHigh()));
    heights[i] = (middle - QORMathPoint()) * toReader;
  }
  constexpr double same = 1e-6;
  return heights[0] > heights[1] + same;
}

// What the cursor finds: the nearest line. Of those that are as near, one that is shown comes before edges between
// faces that go over into each other, which show none, and an edge before those that it covers. Who means an axis means
// that of a curve, and not a point at its end.
inline QORIDrawItem_var FindLine(const QORIView_var& view, const QORMathPoint2D& point,
                                 QORAnnInfo info = AnnPickElement) {
  constexpr double reach = 0.5, alike = 1e-3, same = 1e-9;
  QORIDrawItem_var nearest;
  double least = reach;
  QORListValQORIDrawItem_var lines;
  QORIDrwResult_var(view)->GetHlrView()->GetItems(lines);
  for (const QORIDrawItem_var& line : lines) {
    const QORAnn2DGeometry drawn(line, QORAnnConfiguration::AnnGvqConfig);
    if (!drawn.GetObject()) continue;
    const bool isBehind = line->GetShowMode() == 's' || (info == AnnPickAxis && drawn.GetGeometryType() == d2Point);
    const double distance = drawn.GetObject()->DistanceWithPoint(point) + (isBehind ? alike : 0);
    const bool isAsNear = nearest && std::abs(distance - least) < same;
    if (isAsNear ? !Covers(line, nearest) : distance >= least) continue;
    nearest = line;
    least = distance;
  }
  return nearest;
}

// An empty list when a pick finds nothing.
inline std::vector<std::unique_ptr<QORAnnSelection>> Select(const QORIView_var& view, const std::vector<Pick>& picks) {
  std::vector<std::unique_ptr<QORAnnSelection>> selections;
  for (const auto& [point, info] : picks) {
    auto selection = std::make_unique<QORAnn3D2DSelection>(view, FindLine(view, point, info), nullptr, &point, info,
                                                           QORAnnConfiguration::AnnGvqConfig);
    QORAnn2DType type;
    if (FAILED(selection->Compute2DType(type))) return {};
    selections.push_back(std::move(selection));
  }
  return selections;
}

// Of the lines that were picked; its own line passes through the place. Null: a pick finds nothing, or they have no
// such dimension.
inline QORIDrwDimDimension_var Measure(const QORIView_var& view, QORDrwDimType kind, const std::vector<Pick>& picks,
                                       const QORMathPoint2D& place,
                                       QORDrwDimMeasuringMode measuring = DrwDimProjectedMeasure,
                                       bool countsFromOrigin = false) {
  const auto owner = Select(view, picks);
  if (owner.empty()) return nullptr;
  QORListPtrQORAnnSelection selections;
  for (const auto& selection : owner) selections.Append(selection.get());
  return QORDrwDimFactory(view).CreateDrwDimension(kind, selections, &place.x, measuring, DrwDimProjectedRep, nullptr,
                                                   QORDrwDimFactory::Associative, countsFromOrigin, false);
}

constexpr int SystemPlaceAndAlign = 3;  // QORIDrwDimSystem::Update

// The first two picks give the first dimension, which passes through the place. Each further one adds a dimension.
// Null: one of them can't be measured.
inline QORIDrwDimSystem_var LineUp(const QORIView_var& view, QORDrwDimSystemType type, const QORMathPoint2D& place,
                                   const std::vector<Pick>& picks) {
  const auto selections = Select(view, picks);
  if (selections.size() < 2) return nullptr;
  const QORIDrwDimDimension_var first =
      Measure(view, DrwDimDistance, {picks[0], picks[1]}, place, DrwDimProjectedMeasure, type == DimSystemCumulated);
  QORDimSystemDefinition definition;
  definition.SystemType = type;
  if (type == DimSystemCumulated) {
    // In the middle between two extension lines, it would seem to be the distance from one to the other.
    definition.SetValueAlignmentMode(SystAlignOtherEnd);
    definition.SetValueAlignmentOffset(1);
  }
  const QORIDrwDimSystem_var system = QORDrwDimSystemFactory(view).CreateDimSystem(first, definition);
  const QORIDrwDimSystemMdl_var model = system;
  if (!model) return nullptr;
  constexpr unsigned char upToHalfTurn = 0;
  for (std::size_t i = 2; i < selections.size(); ++i) {
    QORIDrwDimDimension_var next;
    if (FAILED(model->AddDimensionFromSelection(selections[i].get(), next.Receive(), upToHalfTurn,
                                                QORDrwDimFactory::Associative)))
      return nullptr;
  }
  model->ReleaseMembersUpdate();
  return SUCCEEDED(system->Update(SystemPlaceAndAlign)) ? system : nullptr;
}

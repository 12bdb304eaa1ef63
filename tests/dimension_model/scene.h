// A drawing with dimensions as the application makes them: features with their three early objects, on measured
// constraints between drawn elements.
#pragma once

#include "host/drawing/constraints.h"
#include "host/drawing/graphic_dimension.h"
#include "host/features/undo.h"
#include "host/legacy/dimension.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "tests/scene.h"

// One step of undo, for as long as it lives.
struct Step {
  // The destructor commits on each way out of the scope, also when a fatal assertion returns
  // early, so an undo step is never left open.
  Step() { QORUndoManager::Begin(); }
  ~Step() { QORUndoManager::Commit(); }
};

// The three handles lead to one object: Make fills them all from the same feature. A change
// through one of them is therefore seen through the others.
struct Dimension {
  QORISpecObject_var feature;
  QORIDrwDimDimension_var dimension;
  QORIDrwDimDimensionMdl_var model;

  // In radians for an angle, so tests multiply by QORRadianToDegree before they compare.
  double GetValue() const { return dimension->GetValue()->GetValue(); }
  QORIDrwDimDimensionLine_var GetLine() const { return dimension->GetDimensionLine(); }
  // The ends of the dimension line.
  std::pair<QORMathPoint2D, QORMathPoint2D> GetEnds() const {
    QORMathPoint2D start, end;
    // The call writes x and y through a pointer to x, which needs the two coordinates to lie next
    // to each other in QORMathPoint2D.
    GetLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
    return {start, end};
  }
  bool IsMarked() const { return model->IsImpossibleUpdateColor(nullptr); }
  int CountPieces() const {  // that are drawn
    // Both counts start at 0, so a count that its call leaves untouched adds nothing.
    int line = 0, extensions = 0;
    const QORIDftGraphicDimension_var drawn = feature;
    drawn->GetNbComponents(line);
    drawn->GetNbExtensionComponents(extensions);
    return line + extensions;
  }
};

// What is drawn of it.
inline const LegacyDimension& ElementOf(const Dimension& dimension) {
  // The handle is local and the result is a reference into what it leads to, so a caller may use
  // it only while the dimension keeps that element.
  QORIYqDimension_var element;
  dimension.model->GetLegacyDimension(element);
  return *GetTrivexEntity(element)->AsDimension();
}

struct DimensionScene : Scene {
  // Takes one element or two: a list of any other length is read as two, and an empty one has
  // nothing to read. The constraint starts with 0 in measured mode, so its value comes from the
  // elements.
  Dimension Measure(QORDrwDimType type, int kind, const std::vector<QORISpecObject_var>& elements,
                    const QORMathPoint2D& place) const {
    QORBaseUnknown_var constraint =
        elements.size() == 1
            ? QORICstFactory_var(view)->Create(kind, elements[0], 0.0, QORCstVal_Mode_Measured)
            : QORICstFactory_var(view)->Create(kind, elements[0], elements[1], 0.0, QORCstVal_Mode_Measured);
    const Dimension made = Make(type);
    // The constraint and the position have to be set before Update, which draws the dimension from
    // both.
    made.dimension->SetDimCst(constraint);
    made.dimension->SetPosition(&place.x);
    made.feature->Update(nullptr);
    return made;
  }

  // Of a bevel and the two lines beside it; null when it can't be made.
  QORIDrwDimDimension_var MakeChamfer() const {
    // The bevel comes first, then the line that ends where it starts and the line that starts
    // where it ends.
    const std::pair<QORMathPoint2D, QORMathPoint2D> lines[] = {
        {{520, 30}, {540, 20}}, {{500, 30}, {520, 30}}, {{540, 20}, {540, 0}}};
    QORDimensionDefinition definition(DrwDimChamfer);
    int index = 0;
    for (const auto& [start, end] : lines) {
      const QORISpecObject_var line = Line(start, end);
      // Each pick lies at 70 % of its line, nearer to the end than to the start. On the bevel that
      // is (534, 23).
      definition.SetDimElement(index++, line, start + 0.7 * (end - start), AnnPickElement);
    }
    definition.SetLocationPoint({545, 35});
    QORIDrwDimDimension_var made;
    QORDrwDimFactory(view).CreateDimension(&definition, made.Receive());
    return made;
  }

  // On nothing yet.
  Dimension Make(QORDrwDimType type) const {
    // The feature gets its early object before any slot is written, because the slots are those of
    // that object. Value and lines are early objects of their own, which hang in its slots.
    const QORISpecObject_var feature = Add("DrwDimension");
    const QORISpecObject_var early = QORCreateEarlySpec("QORDrwDimensionEarly", "", GetContainer());
    const QORISpecObject_var value = QORCreateEarlySpec("QORDrwDimValueEarly", "", GetContainer());
    QORISpecAttrAccess_var(feature)->SetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly(), early);
    const DimSlots slots(early);
    slots.Set(DimensionInstanceBlock.DimensionValue, value);
    slots.Set(DimensionInstanceBlock.CreationType, SketchStrong);
    slots.Set(DimensionStyleBlock.Version, QORDrwAnnComponentServices::GetCurrentAnnVersion());
    slots.Set(DimensionStyleBlock.RepMode, DrwDimProjectedRep);
    slots.Set(DimensionStyleBlock.AutoMode, DimPlacedByHand);
    slots.Set(DimensionStyleBlock.ExtLine3DFlag, 0);
    QORIEarlySpec_var lines;
    // Which lines a dimension needs depends on its type, so they are handed out here and only then
    // stored and given their positioning mode.
    QORDrwDimServices::AdjustDimType(feature, type, lines);
    slots.Set(DimensionInstanceBlock.DimensionLines, lines);
    QORIDrwDimDimensionLine_var(lines)->SetPositioningMode(DimPosNone);  // it passes through the dimension's position
    QORDrwAnnComponentServices::SetCurrentVersionNumber(feature);
    QORDrwDimBridgeXqYq::InitAtCreation(feature, type, QORDrwDimBridgeXqYq::NewDimension);
    constexpr double textSize = 3.5;
    QORIDrwDimValue_var(value)->GetMainValueComponent()->GetDressUp()->SetSize(textSize);
    return {feature, feature, feature};
  }
};

// Whether the elements that dimensions measure are still there, and of what kind they are.
#include <algorithm>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/features/spec_object.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/error.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

// Adopt is applied only after the call has succeeded, so a failure gives a null handle and not
// whatever was left in object. CheckDimElts and IsDimAvailableForBuild both take null as "nothing
// is measured".
QORBaseUnknown_var GetConstraintObject(const QORIDrwDimDimension_var& dimension) {
  QORBaseUnknown* object = nullptr;
  if (FAILED(dimension->GetConstraint(&object))) return nullptr;
  return QORBaseUnknown_var::Adopt(object);
}

// A handle without the model interface counts as DimStrengthNoGeom, so CheckDimElts can ask this
// even when its object is a bare constraint and dimension is null.
QORDrwDimStrength GetStrength(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  return model ? static_cast<QORDrwDimStrength>(model->GetCreationType()) : DimStrengthNoGeom;
}

// A driving constraint that ties an element of a sketch to a part.
bool JoinsDrawingAndPart(const QORICst_var& constraint) {
  if (!constraint) return false;
  QORBaseUnknown_var first, second, third;
  constraint->GetElements(first, second, third);
  // The constraint may name its two elements in either order, so both pairings are tried. The
  // third is fetched only because the call returns three.
  return (QORAnnServices::IsIDMxxx2DElt(first) && QORIDrwConnector_var(second)) ||
         (QORAnnServices::IsIDMxxx2DElt(second) && QORIDrwConnector_var(first));
}

}  // namespace

// The connector is tried first and its target state is passed on as it is. The states that
// CheckDimElts handles but that are not named here, such as DimParentConverted, come from there. A
// sketch element that has lost its curve counts as gone, just like a null element.
int QORDrwDimServices::IsParentAvailable(const QORBaseUnknown_var& element) {
  if (!element) return DimParentGone;
  if (const QORIDrwConnector_var connector = element) return QORCntrUtilities::GetTargetState(connector);
  if (QORISketchElement_var(element)) return QORGetCurveOf(element) ? DimParentDrawn : DimParentGone;
  return QORIDrawItem_var(element) ? DimParentItem : DimParentOther;
}

// The object may be a dimension or the constraint itself. The states of its parents are reduced to
// one verdict: one lost parent outweighs everything else, and parents of different kinds give
// DimElementsMixed. The argument converted decides whether converted elements count as drawn or as
// lying in the part.
int QORDrwDimServices::CheckDimElts(const QORBaseUnknown_var& object, const QORIContainer_var& container,
                                    int converted) {
  const QORIDrwDimDimension_var dimension = object;
  QORIDimCst_var constraint = object;
  QORBaseUnknown_var measured;
  // measured is set only on the way through a dimension. When the object is itself a constraint it
  // stays null, and the tests for generated elements below do not apply.
  if (!constraint && dimension) {
    measured = GetConstraintObject(dimension);
    constraint = measured;
  }
  if (QORI2DHybConstraint_var(constraint) && !JoinsDrawingAndPart(constraint)) return DimElementsGone;
  const QORDrwDimStrength strength = GetStrength(dimension);
  if (measured && IsOffered(strength)) return DimElementsGenerated;
  if (!constraint) return measured ? DimElementsGenerated : DimElementsNone;

  QORBaseUnknown_var elements[3];
  constraint->GetElements(container, &elements[0], &elements[1], &elements[2]);
  // Only the first count elements are judged, since a constraint may leave the remaining slots
  // empty and an empty slot would read as gone. The arrays have room for three.
  const int count = QORAnnServices::GetExpectedNbParents(
      constraint->GetCstType(), dimension ? static_cast<QORDrwDimType>(dimension->GetDimensionType()) : DrwDimNoType);
  if (count < 1) return DimElementsUnknown;
  int states[3];
  for (int i = 0; i < count; ++i) {
    states[i] = IsParentAvailable(elements[i]);
    if (states[i] == DimParentUnreadable || states[i] == DimParentGone) return DimElementsGone;
    // Both replacements must precede the comparison below: an item beside a sketch element becomes
    // Drawn and Drawn, which gives DimElementsDrawn and not DimElementsMixed.
    if (states[i] == DimParentItem) states[i] = DimParentDrawn;
    if (states[i] == DimParentConverted) states[i] = converted == ConvertedAsDrawn ? DimParentDrawn : DimParentInPart;
  }
  if (!std::all_of(states, states + count, [&](int state) { return state == states[0]; })) return DimElementsMixed;
  return states[0] == DimParentDrawn    ? DimElementsDrawn
         : states[0] == DimParentInPart ? DimElementsInPart
                                        : DimElementsOther;
}

// Finds the container of what is measured, from the feature or else from a parameter that passes
// QORNzk_IsNewLitt, and has CheckDimElts judge the elements only if the dimension lives in the
// same one. Without either, a representation still counts as generated, and anything else as no
// elements.
int QORDrwDimServices::IsDimAvailableForBuild(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (AnnMissing(dimension) || AnnMissing(model)) return DimElementsUnknown;
  if (GetStrength(dimension) == DimStrengthNoGeom) return DimElementsOther;

  const QORBaseUnknown_var measured = GetConstraintObject(dimension);
  const QORISpecObject_var feature = measured;
  const QORINzkParm_var parameter = measured;
  QORIContainer_var container;
  if (feature)
    container = feature->GetFeatContainer();
  else if (parameter && QORNzk_IsNewLitt(parameter))
    container = QORNzk_GetFeatContainer(parameter);
  else
    return QORIDrwDimRepresentation_var(measured) ? DimElementsGenerated : DimElementsNone;
  const QORIContainer_var own = QORISpecObject_var(dimension)->GetFeatContainer();
  // What lies in another document is none of the drawing's business.
  return container && container == own ? CheckDimElts(dimension, own, ConvertedAsInPart) : DimElementsGenerated;
}

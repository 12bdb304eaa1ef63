/*
 * Builds a dimension system around one existing dimension. The base and the wanted type are
 * checked first; then an empty system is made, put into its context, styled, given the caller's
 * settings and handed the base as its first member. Settings are written after the style, so what
 * the definition says replaces what the style says. A refusal is logged and gives null.
 */
#include <string>

#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/runtime/system.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"

namespace {

// A setting that the definition leaves open stays as the style has set it. Without a style it gets the default.
template <class T, class Stored>
void Set(QORIDrwDimSystemMdl& model, HRESULT (QORIDrwDimSystemMdl::*set)(Stored),
         const QORDimSystemDefinition& definition, HRESULT (QORDimSystemDefinition::*get)(T&) const, bool hasStyle) {
  T value{};
  // Only S_OK counts as set: with a style, another result leaves the style's value standing.
  // Without a style the model is written either way, with T's zero value unless the getter has put
  // something else there.
  if ((definition.*get)(value) == S_OK || !hasStyle) (model.*set)(value);
}

void ApplySettings(const QORDimSystemDefinition& definition, QORIDrwDimSystemMdl& model, bool hasStyle) {
  using Definition = QORDimSystemDefinition;
  using Model = QORIDrwDimSystemMdl;
  const QORDrwDimSystemType type = definition.SystemType;
  // This runs after the style, so the values of a chained system are centred whatever the style or
  // the definition says.
  if (type == DimSystemChained) model.SetValueAlignment(SystAlignCenter);
  if (type != DimSystemStacked && type != DimSystemCumulated) return;
  if (type == DimSystemStacked) {
    Set(model, &Model::SetOffsetMode, definition, &Definition::GetOffsetMode, hasStyle);
    Set(model, &Model::SetOffset, definition, &Definition::GetValueOffset, hasStyle);
  }
  // Values of a stacked system stay where they are unless somebody wants them aligned.
  const bool mayStayOpen = hasStyle || type == DimSystemStacked;
  // A stacked system passes true here even without a style, so an alignment left open is not
  // written. A cumulated one without a style gets the default.
  Set(model, &Model::SetValueAlignment, definition, &Definition::GetValueAlignmentMode, mayStayOpen);
  Set(model, &Model::SetValueOffset, definition, &Definition::GetValueAlignmentOffset, hasStyle);
  Set(model, &Model::SetAddFunnel, definition, &Definition::GetAutoFunnelMode, hasStyle);
}

QORIDrwDimSystem_var Refuse(const char* reason) {
  QORSysLogError((std::string("No dimension system can be made: ") + reason).c_str());
  return nullptr;
}

}  // namespace

QORIDrwDimSystem_var QORDrwDimSystemFactory::CreateDimSystem(QORIDrwDimDimension* base,
                                                             QORDimSystemDefinition& definition) {
  // A null base counts as DrwDimNoType and is refused by the same test as a dimension of the wrong
  // type.
  const int type = base ? base->GetDimensionType() : DrwDimNoType;
  if (type != DrwDimDistance && type != DrwDimDistanceOffset && type != DrwDimAngle)
    return Refuse("it begins with a distance or an angle");
  if (definition.SystemType == DimSystemSymmetric) return Refuse("there are no symmetric ones");
  const QORIDrwDimSystem_var system = Make<QORIDrwDimSystem>();
  if (!system) return nullptr;
  const QORIDrwDimSystemMdl_var model = system;
  PrepareInstance(system);
  SetInContext(system);

  model->SetSystemType(definition.SystemType);
  // A style that can't be applied doesn't stop the creation; ApplySettings then fills open
  // settings with defaults.
  const bool hasStyle = SUCCEEDED(QORDftStandardToolbox::ApplyStyle(system, "DimensionsSystem"));
  ApplySettings(definition, *model, hasStyle);
  const QORIDrwDimLineUp_var layout = system;
  if (layout) layout->Reset();  // the style has made it, with settings of its own
  constexpr unsigned char upToHalfTurn = 0;
  constexpr int associative = 1;
  QORIDrwDimDimension_var first;
  // The system already stands in its context, so it has to be deleted on failure, or an empty one
  // would stay behind.
  if (FAILED(system->AddDimension(base, first.Receive(), nullptr, upToHalfTurn, associative))) {
    QORDftModelToolbox::DeleteSpec(system);
    return Refuse("the first dimension stands in another view, or belongs to a system");
  }
  model->ReleaseMembersUpdate();
  if (layout) layout->AlignValues();
  return system;
}

// A drawing with annotations of every legacy kind, and the elements that draw them.
#pragma once

#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/legacy/text.h"
#include "interfaces/kinds.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "tests/scene.h"

// Gives tests the means to make an annotation in a scene and to read back the element drawn for
// it.
class KindsTest : public testing::Test {
 protected:
  // With a style, and a piece for each text.
  QORISpecObject_var Make(const char* type, std::initializer_list<const char*> texts) const {
    // The feature is filled but not built. A test calls Build or Update itself before it looks at
    // the element.
    const QORISpecObject_var feature = scene.Add(type);
    const QORIDrwTextStyle_var style = QORTextFactory::CreateTextStyle(scene.GetContainer());
    style->SetCharParameters(5, 4, 0, 0, 0);
    QORIDrwAnnotationComponent_var(feature)->SetGlobalTextStyle(style);
    for (const char* text : texts) AddPiece(feature, text);
    QORIDrwAnnotation_var(feature)->InitPosition(10, 20, 90);
    return feature;
  }
  void AddPiece(const QORISpecObject_var& feature, const char* text) const {
    const QORIDrwSubText_var piece = QORTextFactory::CreateSubText(scene.GetContainer());
    piece->SetText(text);
    // Setting an object on this list adds to it, so the pieces stand in the order of the calls.
    feature->GetAttribute("SubtextList")->SetSpecObject(piece);
  }
  QORIDrwLeader_var AddLeader(const QORISpecObject_var& feature, double x, double y) const {
    const QORIDrwLeader_var leader = QORTextFactory::CreateLeader(scene.GetContainer());
    // Index 0 adds the first point to the empty leader; later it is read and replaced under index
    // 1.
    leader->SetPoint(0, x, y);
    QORIDrwEltWithLeader_var(feature)->AddLeader(leader);
    return leader;
  }

  static LegacyText* GetElement(const QORISpecObject_var& feature) {
    QORILinkableObject_var element;
    QORDrwAnnComponentServices::GetYqObject(feature, element);
    // Null if the feature has no element, the element no entity, or the entity is not a text. Show
    // and GetPlace accept that null.
    TrivexEntity* entity = element ? GetTrivexEntity(element) : nullptr;
    return entity ? entity->AsText() : nullptr;
  }
  // The words of all segments but blanks, with a bar between lines; "" for one that isn't drawn.
  static std::string Show(const QORISpecObject_var& feature) {
    std::string shown;
    int line = 1;
    const LegacyText* element = GetElement(feature);
    // Both branches give a vector by value, which lives until the loop ends.
    for (const LegacySegment& segment : element ? element->Segments() : std::vector<LegacySegment>()) {
      if (segment.line != line) shown += "|";
      line = segment.line;
      if (segment.bytes != " ") shown += segment.bytes;
    }
    return shown;
  }
  static std::vector<double> GetPlace(const QORISpecObject_var& feature) {
    // The angle comes in radians and is returned in degrees; without an element all three are 0.
    double x = 0, y = 0, radians = 0;
    if (const LegacyText* element = GetElement(feature)) element->Position(x, y, radians);
    return {x, y, radians * QORRadianToDegree};
  }
  QORIContainer_var GetLegacyContainer() const {
    QORIContainer_var legacy;
    // GetYqContainer takes an interface identifier and an untyped address, and both have to come
    // from the handle that receives the result.
    const auto out = legacy.ReceiveAny();
    QORIDrwAccessContainer_var(scene.GetContainer())->GetYqContainer(out.iid, out.object);
    return legacy;
  }
  int CountElements() const {
    const QORIContainer_var legacy = GetLegacyContainer();
    // Needs a legacy container whose entity is a container, as neither step is tested here.
    return GetTrivexEntity(legacy)->AsContainer()->Count();
  }

  int CountFeatures() const {
    QORListValQORBaseUnknown_var all;
    // Takes in whatever the container lists under this interface, not annotations alone.
    scene.GetContainer()->ListMembers("QORISpecObject", all);
    return all.Size();
  }

  Scene scene;
};

/*
 * Makes the parts that annotations consist of, and also whole datum features, datum targets and
 * tolerances, in a container that the caller hands over. No state is kept between calls. Both
 * datum kinds go through CreateDatum, which takes a default instance when it finds one, while a
 * tolerance is always instantiated anew. Positions and the wording of texts are left to the
 * caller.
 */
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/knowledge/parameter.h"
#include "host/standard/fonts.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnFactory.m/LocalInterfaces/DefaultInstance.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnInstanciate.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnLeaderFactory.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

QORIDrwAnnFrame_var QORTextFactory::CreateFrame(const QORIContainer_var& container) {
  const QORIDrwAnnFrame_var frame = QORAnnInstanciate::InstanciateNew("DrwAnnFrame", container);
  // Only the lines of the frame are coloured. A frame that has no visual properties is returned as
  // it is.
  if (const QORIVisProperties_var look = frame) {
    QORVisPropertiesValues black;
    black.SetColor(0, 0, 0, 0);
    look->SetPropertiesAtt(black, VisColor, VisGeomLines);
  }
  return frame;
}

QORIDrwSubText_var QORTextFactory::CreateSubText(const QORIContainer_var& container) {
  const QORIDrwSubText_var text = QORAnnInstanciate::InstanciateNew("DrwSubText", container);
  const QORINzkParmFactory_var parameters = container;
  // The wording of a piece is held by a string parameter, made here for each piece. If the
  // container offers no parameter factory, the piece is returned without one.
  if (text && parameters) text->SetLitteralText(parameters->CreateString("LittSubText", "SubText"));
  return text;
}

QORIDrwTextStyle_var QORTextFactory::CreateTextStyle(const QORIContainer_var& container) {
  const QORIDrwTextStyle_var style = QORAnnInstanciate::InstanciateNew("DrwTextStyle", container);
  if (style) style->SetFontName(QORFont::sGetDefaultFont());
  return style;
}

QORIDrwLeader_var QORTextFactory::CreateLeader(const QORIContainer_var& container) {
  const QORIDrwLeader_var leader = QORAnnLeaderFactory::CreateLeader(container);
  // The same -1 that PrepareInstance falls back on when there is no leader to take a symbol from.
  if (leader) leader->SetSymbol(static_cast<QORSymbolType>(-1));
  return leader;
}

QORIDrwLeader_var QORTextFactory::CreateLeader(int anchorPoint, const QORListPtrQORMathPoint2D& points, int symbolType,
                                               const QORIContainer_var& container) {
  return QORAnnLeaderFactory::CreateLeader(container, anchorPoint, points, symbolType);
}

namespace {

// A default instance keeps its texts, which are emptied, and loses its leaders; a new annotation gets its parts.
QORISpecObject_var CreateDatum(const char* type, int textCount, const char* styleKind,
                               const QORIContainer_var& container) {
  if (AnnMissing(container)) return nullptr;
  QORISpecObject_var datum = FindDefaultInstance(type, type, container);
  // Remembered now, because datum is filled in both cases from the next line on and no longer
  // tells where it came from.
  const bool isDefault = static_cast<bool>(datum);
  if (!isDefault) datum = QORAnnInstanciate::InstanciateNew(type, container);
  if (!datum) return nullptr;
  const QORISpecAttribute_var texts = datum->GetAttribute("SubtextList");
  if (isDefault) {
    // Positions in the list start at 1: for a target with textCount 2, pieces 1 and 2 are emptied.
    // The list may be missing, and then the texts are passed over.
    for (int i = 1; texts && i <= textCount; ++i)
      if (const QORIDrwSubText_var text = texts->GetSpecObject(i)) text->SetText("");
    DeleteParts(datum->GetAttribute("LeaderList"));
    QORDrwAnnComponentServices::UnsetLinkToYqObject(datum);  // which draws the default instance
  } else {
    QORIDrwAnnotationComponent_var(datum)->SetGlobalTextStyle(QORTextFactory::CreateTextStyle(container));
    // Here the index only counts how many pieces are added, so it can start at 0.
    for (int i = 0; texts && i < textCount; ++i) texts->SetSpecObject(QORTextFactory::CreateSubText(container));
  }
  // Applied to both cases and after the parts exist, so the style finds a complete datum and can
  // replace what a default instance brought along.
  QORDftStandardToolbox::ApplyStyle(datum, styleKind);
  return datum;
}

}  // namespace

// One text is emptied or added; a type that doesn't offer the datum interface would come back as
// null from the conversion.
QORIDrwDatumFeature_var QORTextFactory::CreateDatumFeature(const QORIContainer_var& container) {
  return CreateDatum("DrwDatumFeature", 1, "DatumFeature", container);
}

// Two texts, since a target has an upper and a lower one.
QORIDrwDatumTarget_var QORTextFactory::CreateDatumTarget(const QORIContainer_var& container) {
  return CreateDatum("DrwDatumTarget", 2, "DatumTarget", container);
}

QORIDrwGDT_var QORTextFactory::CreateGDT(const QORIContainer_var& container) {
  // The name of the standard is set before the tolerance is made; a container without a standard
  // is no obstacle.
  if (const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(container))
    standard->SetStandardName(QORAnnViewContAccessTool::GetDrwStandardName(container));
  const QORISpecObject_var tolerance = QORAnnInstanciate::InstanciateNew("DrwGDT", container);
  if (const QORIDrwAnnotationComponent_var component = tolerance)
    component->SetGlobalTextStyle(CreateTextStyle(container));
  // If nothing could be instantiated, no style is made either, and null is returned.
  return tolerance;
}

// Types of features: their attributes and start values, the startups that features are instantiated from, and the keys
// of the catalog attributes.
#pragma once

#include "host/features/spec_object.h"

// Makes features from a startup. Cheap: built for each creation.
class QOROsmSUHandler {
 public:
  QOROsmSUHandler(const QORUnicodeString& type, const QORUnicodeString& clientId, const QORUnicodeString& catalog);
  HRESULT IsValid();  // negative: that catalog has no such startup
  HRESULT RetrieveSU(QORISpecObject_var& startup);
  // A new feature without father, with the startup's values.
  HRESULT Instanciate(QORISpecObject_var& feature, const QORIContainer_var& container, const QORUnicodeString& name);

 private:
  QORUnicodeString type_;
  QORUnicodeString catalog_;
};

// Named default instances of a startup, which answers it once QORFeatureCatalog::SetDefault gave it one.
QOR_INTERFACE(QORIDrwDefault)
class QORIDrwDefault : public QORInterface<QORIDrwDefault> {
 public:
  virtual QORISpecObject_var GetDefaultInstance(const QORUnicodeString& name, const QORIContainer_var& container) = 0;
};

// The declaration of a type. Each folder has one table of those that its objects are made of.
//
// Attributes: "Name:kind=start" separated by commas. Kinds: i integer, d real, s string, b byte, c owned feature, r
// reference, x reference to any linkable object, followed by [] for a list; then * neutral, ^ output, else input. No
// "=": unvalued at start. "c=Length": a new feature of the type "Length".
struct QORFeatureType {
  const char* name;
  const char* superType;
  const char* attributes;
  const char* catalog = "";  // one makes it a startup
};

struct QORFeatureCatalog {
  template <std::size_t Count>
  static void AddTypes(const QORFeatureType (&types)[Count]) {
    for (const QORFeatureType& type : types) AddType(type.name, type.superType, type.attributes, type.catalog);
  }
  // A type that is there already gets the further attributes. What contradicts its declaration is left out and
  // reported.
  static void AddType(const QORUnicodeString& type, const QORUnicodeString& superType, const char* attributes,
                      const QORUnicodeString& catalog = "");
  // Also for types without startup; null for an unknown type.
  static QORISpecObject_var Create(const QORUnicodeString& type, const QORIContainer_var& container,
                                   const QORUnicodeString& name = "");
  static void SetDefault(const QORUnicodeString& type, const QORUnicodeString& name,
                         const QORISpecObject_var& instance);
};

// The key of an attribute as the type declares it; null when there is none.
QORISpecAttrKey* QORFindCatalogKey(const char* type, const char* attribute);

// Keys of the catalog attributes: GetKey, the type that declares the attribute, the attribute. Null when an access is
// given and its feature lacks the attribute.
#define QOR_KEY_NAMED(Function, Type, Attribute)                                                \
  static const QORISpecAttrKey_var& Function(const QORISpecAttrAccess_var& access = NULL_var) { \
    static const QORISpecAttrKey_var key = QORFindCatalogKey(Type, Attribute), none;            \
    return access && !access->HasAttribute(key) ? none : key;                                   \
  }
#define QOR_KEY(Type, Attribute) QOR_KEY_NAMED(GetKey##Type##Attribute, #Type, #Attribute)

struct QORKeySetDraftCatalog {
  QOR_KEY(DrwAnnotation, AnnPositionX)
  QOR_KEY(DrwAnnotation, AnnPositionY)
  QOR_KEY(DrwAnnotation, AnnAngle)
  QOR_KEY(DrwAnnotation, AssocPos)
  QOR_KEY(DrwAnnotation, AssocOri)
  QOR_KEY(DrwAnnotation, DrwAliasName)
  QOR_KEY(DrwAnnotation, Version)
  QOR_KEY(DrwAnnotationComponent, TextStyle)
  QOR_KEY(DrwAnnotationComponent, GlobalTextFrame)
  QOR_KEY(DrwAnnotationComponent, OrientationReference)
  QOR_KEY(DrwAnnotationComponent, LeaderList)
  QOR_KEY(DrwAnnotationComponent, 3DLeaderList)
  QOR_KEY(DrwAnnotationComponent, ShowLeaders)
  QOR_KEY(DrwAnnotationComponent, LeaderBlankingBBx)
  QOR_KEY(DrwAnnotationComponent, InactivationFlag)
  QOR_KEY(DrwAnnotationComponent, JeleYqElt)
  QOR_KEY(DrwAnnotationComponent, AnchorLeaderDelta)
  QOR_KEY(DrwAnnotationComponent, LeaderStd)
  QOR_KEY(DrwAnnotationComponent, HorzAnchor)
  QOR_KEY(DrwAnnotationComponent, VertAnchor)
  QOR_KEY(DrwAnnotationComponent, LineSpacing)
  QOR_KEY(DrwSimpleText, SubtextList)
  QOR_KEY(DrwSimpleText, Justification)
  QOR_KEY(DrwSimpleText, GlobalTextScoring)
  QOR_KEY(DrwCoordDimension, LitDimensionedX)
  QOR_KEY(DrwCoordDimension, LitDimensionedY)
  QOR_KEY(DrwDatumTarget, HasDiameter)
  QOR_KEY(DrwRough, RoughType)
  QOR_KEY(DrwRough, RoughContactArea)
  QOR_KEY(DrwRough, RoughMode)
  QOR_KEY(DrwGDT, DrwGDTRow)
  QOR_KEY(DrwAnnBroken, DrwAnnBrokenType)
  QOR_KEY(DrwAnnBroken, VisualScale)
  QOR_KEY(DrwDimension, DimensionEarly)
  QOR_KEY(DrwDimension, LimitingElts)
  QOR_KEY(DrwDimension, AngleSector)
  QOR_KEY(DrwDimension, ClippingMode)
  QOR_KEY(DrwDimension, ClippingLengthOrPtX)
  QOR_KEY(DrwDimension, ClippingLengthOrPtY)
  QOR_KEY(DrwDimension, FSBeginingPointRef)
  QOR_KEY(DrwDimension, ValueAsLength)
  QOR_KEY(DrwDimension, ValueAsAngle)
  QOR_KEY(DrwDimension, StringValue)
  QOR_KEY(DrwDimSystem, DimensionList)
  QOR_KEY(DrwDimSystem, SystemType)
  QOR_KEY(DrwDimSystem, PositioningMode)
  QOR_KEY(DrwDimSystem, PositioningGap)
  QOR_KEY(DrwDimSystem, ValueOffset)
  QOR_KEY(DrwDimSystem, InnerSymbol)
  QOR_KEY(DrwDimSystem, OuterSymbol)
  QOR_KEY(DrwDimSystem, DisplayMode)
  QOR_KEY(DrwGDTRow, DrwGDTToleranceType)
  QOR_KEY(DrwGDTRow, DrwGDTTolerance)
  QOR_KEY(DrwGDTRow, DrwGDTReference)
  QOR_KEY(DrwGDTTolerance, DrwGDTValueType)
  QOR_KEY(DrwGDTTolerance, DrwGDTValue)
  QOR_KEY(DrwGDTTolerance, DrwGDTModifier)
  QOR_KEY(DrwGDTReference, DrwGDTDatum)
  QOR_KEY(DrwGDTReference, DrwGDTModifier)
  QOR_KEY(DrwSubText, TextString)
  QOR_KEY(DrwSubText, TextFormula)
  QOR_KEY(DrwSubText, TextStyle)
  QOR_KEY(DrwSubText, SubTextFrame)
  QOR_KEY(DrwSubText, SubTextScoring)
  QOR_KEY(DrwTextStyle, PoliceName)
  QOR_KEY(DrwTextStyle, CharHeight)
  QOR_KEY(DrwTextStyle, CharWidth)
  QOR_KEY(DrwTextStyle, CharSpacing)
  QOR_KEY(DrwTextStyle, CharSlant)
  QOR_KEY(DrwTextStyle, CharFixedRatioMode)
  QOR_KEY(DrwTextStyle, Color)
  QOR_KEY(DrwAnnFrame, FrameType)
  QOR_KEY(AnnFormattedValue, Value)
  QOR_KEY(AnnFormattedValue, Format)
  QOR_KEY(DrwLeader, AnchorPoint)
  QOR_KEY(DrwLeader, SymbolType)
  QOR_KEY(DrwLeader, LeadAngle)
  QOR_KEY(DrwLeader, LeadAngletype)
  QOR_KEY(DrwLeader, XList)
  QOR_KEY(DrwLeader, YList)
  QOR_KEY(DrwLeader, PointAssoc)
  QOR_KEY(DrwLeader, OrientAssoc)
  QOR_KEY(DrwAssociativePosition, XLocal)
  QOR_KEY(DrwAssociativePosition, YLocal)
  QOR_KEY(DrwStandard, Version)
  QOR_KEY(DrwMappingTable, DrwYqFontName)
  QOR_KEY(DrwMappingTable, DrwNumDescrYq)
  QOR_KEY(DrwMappingTable, DrwDiscFontName)
  QOR_KEY(DrwMappingTable, DrwFontAttr)
  QOR_KEY(DrwConnectorBase, Target)
  QOR_KEY(DrwConnectorTechResHole, TechnologicalResult)
  QOR_KEY(DrwConnectorTechResHole, Label)
  QOR_KEY(DrwConnectorTechResThread, TechnologicalResult)
  QOR_KEY(DrwConnectorTechResThread, Label)
  QOR_KEY(DrwConnectorTechResUserFeat, TechnologicalResult)
  QOR_KEY(DrwConnectorTechResUserFeat, Label)
  QOR_KEY(DrwDetail, _FtrList)
  QOR_KEY(DrwDressUp, DimensionList)
  QOR_KEY(DrwDressUp, _FtrList)
  QOR_KEY(DrwWelding, GlobalParameter)
  QOR_KEY_NAMED(GetKeyDrwBreakOutReCompute, "DrwBreakOut", "DrwBreakOutReCompute")
};

struct QORKeySetAnnCatalog {
  QOR_KEY(Ann3DLeader, AnchorPoint)
  QOR_KEY(Ann3DLeader, SymbolType)
  QOR_KEY(Ann3DLeader, LeadAngletype)
  QOR_KEY(Ann3DLeader, XList)
  QOR_KEY(Ann3DLeader, YList)
  QOR_KEY(Ann3DLeader, ZList)
  QOR_KEY(Ann3DLeader, PointAssoc)
};
#undef QOR_KEY
#undef QOR_KEY_NAMED

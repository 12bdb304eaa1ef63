// Names and limits that the drafting application's libraries share: name the constant, never its text.
#pragma once

#include "host/runtime/text.h"

extern const QORUnicodeString DftStandardName_ANSI, DftStandardName_ASME, DftStandardName_ISO, DftStandardName_JIS;
// Both names stand for the same standard.
inline bool IsANSI(const QORUnicodeString& name) { return name == "ANSI" || name == "ASME"; }

// Names of feature types, of the parts of a dimension, and of some attributes of connectors: DfDrwText holds "DrwText".
// They may be read by static initialisers.
// clang-format off
#define QOR_FEATURE_NAMES(NAME)                                                                                          \
  NAME(AssocData1Double) NAME(AssocData1Int) NAME(CircularDimLine) NAME(CircularExtLine) NAME(CntrFeat)                \
  NAME(CntrView) NAME(CurvilinearDimLine) NAME(DftBalloon) NAME(DftCoordDimension) NAME(DftDatumFeature)               \
  NAME(DftDatumTarget) NAME(DftGDT) NAME(DftRough) NAME(DimDressUp) NAME(DimFakeComponent) NAME(DimFakeValue)          \
  NAME(DimFormat) NAME(DimFrame) NAME(DimFunnel) NAME(DimText) NAME(DimTolerance) NAME(DimValueComponent)              \
  NAME(DimensionLine) NAME(DimensionValue) NAME(DrwAnnBroken) NAME(DrwAnnBrokenType) NAME(DrwAnnFrame)                 \
  NAME(DrwAnnotation) NAME(DrwAnnotationComponent) NAME(DrwArrow) NAME(DrwAssociativeOrientation)                      \
  NAME(DrwAssociativePosition) NAME(DrwBalloon) NAME(DrwConnector) NAME(DrwCoordDimension) NAME(DrwDatumFeature)       \
  NAME(DrwDatumTarget) NAME(DrwGDT) NAME(DrwGDTReference) NAME(DrwGDTRow) NAME(DrwGDTTolerance) NAME(DrwLeader)        \
  NAME(DrwMappingTable) NAME(DrwRough) NAME(DrwScoring) NAME(DrwSimpleText) NAME(DrwStandard) NAME(DrwSubText)         \
  NAME(DrwTable) NAME(DrwText) NAME(DrwTextStyle) NAME(DrwWelding) NAME(ExtensionLine) NAME(ForshortenedDimLine)       \
  NAME(LinearDimLine) NAME(LinearExtLine)
// clang-format on
#define QOR_DECLARE_NAME(Name) extern const QORUnicodeString Df##Name;
QOR_FEATURE_NAMES(QOR_DECLARE_NAME)
#undef QOR_DECLARE_NAME

extern const QORUnicodeString DfDimension;                               // "DrwDimension"
extern const QORUnicodeString DfDrwFrame;                                // "DrwAnnFrame", as DfDrwAnnFrame
extern const QORUnicodeString DfCntrNam;                                 // "CntrNaming"
extern const QORUnicodeString DfParmLink, DfParmExtLink, DfParmIntLink;  // "DrwParmLink" ...

// Links and attributes of a connector.
inline constexpr const char* DfCntrToGeom = "_ConnectorToGeometry";
inline constexpr const char* DfCntrToPrd = "_ConnectorToProduct";
inline constexpr const char* DfCntrTool = "CntrTool";
inline constexpr const char* DfCntrToFeat = "CntrFeat";
inline constexpr const char* DfCntrGeomLink = "CntrGeomLink";
inline constexpr const char* DfCntrToolLink = "CntrToolLink";
inline constexpr const char* DfCntrFeatLink = "CntrFeatLink";
inline constexpr const char* DfCntrFeatName = "CntrNaming";

constexpr double DftMinFontSize = 0.2;             // millimetres; smaller font sizes are refused
constexpr double DftAngToleranceAccordYq = 0.001;  // radians; margin for angles of the older generation

// The types of features that drawings, annotations and sketches are made of, each declared once. What depends on
// geometry is an input, so that changes reach the right features: geometry, then the parts of an annotation, its
// leaders, the annotation.
#include "host/features/feature_types.h"

namespace {

// Registers feature types as a side effect of initialising a constant, so they are known once the
// static initialisation of this file has run. Each row of the main table gives a name, a base, a
// string of attributes and, for some, a catalog file; strings that several rows share stand first
// as constants. The lambda at the end declares two containers, hands over the table, then adds the
// types that have only a name. The tables are constexpr and thus complete before the lambda runs.
// The order of such initialisation between source files is unspecified, so static initialisers
// elsewhere can't count on these types.
constexpr const char* Feature = "Feature";
// Stands in the fourth place of a row, which may be left out. Rows state it for themselves:
// DrwSimpleText names it though its base DrwText doesn't, and DrwBalloon names it again though its
// base DrwSimpleText already has.
constexpr const char* Draft = "DraftCatalog.feat";
// Only Ann3DLeader names this one; DrwLeader, which has much the same attributes, names the other.
constexpr const char* Ann = "AnnCatalog.feat";

// What several types have in common.
constexpr const char* SheetAttributes =
    "CurrentView:r*, Scale:d=1, ProjectionMethod:i=0, Format:s=A0 ISO, Orientation:i=1, DisplayFormat:i=1, "
    "GenViewsPosMode:i=0, _FtrList:c[]^";
// Shared as text and not through a base: View, ViewZph and DrwDetail each derive from Feature and
// repeat this string, so an edit here changes all three. An entry reads as name, kind, marks and
// default: SketchState:i*=0 is a whole number that starts at 0, and its star keeps it from being
// an input, so that changing it doesn't put the view out of date. MakeUpScale:d=1 has no star and
// does count. The pieces of the literal are joined as they stand, so each but the last has to end
// in a comma, or two entries would run into one.
constexpr const char* ViewAttributes =
    "_FtrList:c[]^, ViewType:i=1, MakeUpScale:d=1, MakeUpAngle:d=0, MakeUpX:d=0, MakeUpY:d=0, Generation:c, Hlr:c, "
    "SketchState:i*=0, Context3D:i=1, Factor3D:d=0, DressUp:c^";
// For Section and SectionZph alike. The kind of an attribute belongs to the type and not to the
// name: Profile is a single c here, but a list of r in Detail.
constexpr const char* SectionAttributes = "_FtrList:c[]^, Profile:c";
// Used by the three connectors for holes, threads and user features. They derive straight from
// Feature, so a change to DrwConnectorTechnologicalResult, which has Target from DrwConnectorBase,
// doesn't reach them. Label has a star: a new label alone leaves the connector up to date, while
// another TechnologicalResult doesn't.
constexpr const char* TechnologicalResultAttributes = "TechnologicalResult:r, Label:s*";
// The three constraint types differ only in name. Inputs are elts, CstKind, Mode, Sector, Arms and
// Value; the starred rest can be written without putting the constraint out of date. Sector and
// Arms start at -1, so a new constraint can be told from one where 0 has been set.
constexpr const char* ConstraintAttributes =
    "elts:r[], CstKind:i, Mode:s, AttrNames:s[]*, AttrValues:s[]*, Sector:i=-1, Arms:i=-1, MirroredLine:i*=0, "
    "SeenPlace:d[]*, Setting:i*=0, Value:c[]";

// A base that is declared in this table stands above the types that build on it, as DrwAnnotation,
// DrwAnnotationComponent, DrwText and DrwSimpleText do in turn; Feature and EarlySpec have no row
// and must be known from elsewhere. An empty string of attributes adds nothing to the base.
// Defaults may be packed: GlobalParameter 88 is 22 * 4, so 88 >> 2 gives version 22 and the two
// lowest bits are 0. A star decides what an edit sets off, so adding or removing one changes which
// features are updated and not just how a value is kept.
constexpr QORFeatureType Types[] = {
    // Annotations
    {"DrwAnnotation", Feature,
     "AnnPositionX:d=0, AnnPositionY:d=0, AnnAngle:d=0, AssocPos:c, AssocOri:c, DrwAliasName:s*, Version:i*=0"},
    {"DrwAnnotationComponent", "DrwAnnotation",
     "TextStyle:c, GlobalTextFrame:c, OrientationReference:i=0, LeaderList:c[], 3DLeaderList:c[], ShowLeaders:i, "
     "LeaderBlankingBBx:i, InactivationFlag:c, JeleYqElt:x*, AnchorLeaderDelta:d[], LeaderStd:b, HorzAnchor:i, "
     "VertAnchor:i, LineSpacing:d"},
    {"DrwText", "DrwAnnotationComponent", ""},
    {"DrwSimpleText", "DrwText", "SubtextList:c[], Justification:i=1, GlobalTextScoring:i=0", Draft},
    {"DrwBalloon", "DrwSimpleText", "", Draft},
    {"DrwDatumFeature", "DrwSimpleText", "", Draft},
    {"DrwCoordDimension", "DrwSimpleText", "LitDimensionedX:c, LitDimensionedY:c", Draft},
    {"DrwDatumTarget", "DrwSimpleText", "HasDiameter:i=0", Draft},
    {"DrwRough", "DrwSimpleText", "RoughType:i=1, RoughContactArea:i=1, RoughMode:i=1", Draft},
    {"DrwGDT", "DrwAnnotationComponent", "DrwGDTRow:c[]", Draft},
    {"DrwAnnBroken", "DrwAnnotationComponent", "DrwAnnBrokenType:i, VisualScale:d", Draft},
    // The global parameter holds the version from bit 2 on: 22, where both positions have texts of their own.
    {"DrwWelding", Feature,
     "GlobalParameter:i=88, Texts:s[], TextHeights:d[], Symbols:s[], Finishes:s[], Contours:s[], WeldKind:i=0"},

    // Dimensions
    {"DrwDimension", "DrwAnnotationComponent",
     "DimensionEarly:c, LimitingElts:r[], AngleSector:i, ClippingMode:i, ClippingLengthOrPtX:d, ClippingLengthOrPtY:d, "
     "FSBeginingPointRef:r, ValueAsLength:c=Length, ValueAsAngle:c=Angle, StringValue:s=",
     Draft},
    {"QORDrwDimensionEarly", "EarlySpec", ""},
    {"QORDrwDimLinesEarly", "EarlySpec", ""},
    {"QORDrwDimValueEarly", "EarlySpec", ""},
    {"DrwDimSystem", Feature,
     "DimensionList:c[]^, SystemType:i=0, PositioningMode:i=0, PositioningGap:d=0, ValueOffset:d=0, InnerSymbol:i=0, "
     "OuterSymbol:i=0, DisplayMode:i=0",
     Draft},
    {"DftGenDimInfo", Feature,
     "Identifier:s, Object:x, Second:x, Product:x, CstOrParameter:x, Described:x, DescribedName:s, BRepAccess:x, "
     "Transformation:d[]"},
    {"QOREarlyHRVStabilizer", Feature, "Transformation:d[]"},

    // Parts of annotations
    {"DrwGDTRow", Feature, "DrwGDTToleranceType:i=0, DrwGDTTolerance:c, DrwGDTReference:c[]", Draft},
    {"DrwGDTTolerance", Feature, "DrwGDTValueType:i=0, DrwGDTValue:s=, DrwGDTModifier:i=0", Draft},
    {"DrwGDTReference", Feature, "DrwGDTDatum:c, DrwGDTModifier:i=0", Draft},
    {"DrwSubText", Feature, "TextString:c, TextFormula:c, TextStyle:c, SubTextFrame:c, SubTextScoring:i=0", Draft},
    {"DrwTextStyle", Feature,
     "PoliceName:s=, CharHeight:d=3.5, CharWidth:d=0, CharSpacing:d=0, CharSlant:d=0, CharFixedRatioMode:i=0, "
     "Color:i=255",
     Draft},
    {"DrwAnnFrame", Feature, "FrameType:i=0, FrameCode:i=0, FrameName:s=NoFrame, FrameMode:i*=0", Draft},
    {"AnnFormattedValue", Feature, "Value:d=0, Format:r", Draft},
    {"DrwLeader", Feature,
     "AnchorPoint:i=0, SymbolType:i=-1, LeadAngle:d=0, LeadAngletype:i=0, XList:d[], YList:d[], PointAssoc:c, "
     "OrientAssoc:c, LeaderList:c[], AnchorSymbol:i=0, Surface:d[]*",
     Draft},
    {"Ann3DLeader", Feature,
     "AnchorPoint:i=0, SymbolType:i=-1, LeadAngletype:i=0, XList:d[], YList:d[], ZList:d[], PointAssoc:c, "
     "LeaderList:c[], AnchorSymbol:i=0",
     Ann},
    // The lines of a view are updated before the connectors into it.
    {"DrwAssociativePosition", Feature,
     "XLocal:d, YLocal:d, Lines:r, Reference:r, Second:r, Piece:r*, ProjectingMode:i=0, Behavior:i=0, "
     "PlacementFlag:i=1, X:d, Y:d, "
     "Offset:d=0, Parameter:d, CountsFrom:i, Foreshortening:d*, Frame:d[]*, FrameOfFeature:d[]*, Document:s*, "
     "Told:s*, Assemblies:s*, Spread:d[]*, "
     "IsOnElement:i=0, IsWaiting:i=0, "
     "BasePoint:i=0, Side:i=0, "
     "Sense:d[]*, "
     "SeenAs:i, SeenX:d, "
     "SeenY:d, "
     "InPart:d[], ViewInPart:d[]*, Pieces:i, PieceNumber:i*, HasOtherOutline:i*=0, Extent:d[]"},
    {"DrwAssociativeOrientation", Feature,
     "Lines:r, Reference:r, ProjectingMode:i=0, OrientationMode:i=0, KeepVertical:i=0, Length:d, Angle:d, PointX:d, "
     "PointY:d, Sides:d[]*"},
    {"AnnRasterImageStream", Feature, "", Draft},
    {"AnnVectorImageStream", Feature, "", Draft},

    // Standards
    {"DrwStandard", Feature, "Version:i*"},
    {"DrwMappingTable", Feature, "DrwYqFontName:s[]*, DrwNumDescrYq:i[]*, DrwDiscFontName:s[]*, DrwFontAttr:i[]*",
     Draft},

    // Connectors
    {"LIGHTCONNECTOR", Feature,
     "Version:i*=1, CntrNaming:s*, _ConnectorToGeometry:x*, CntrFeat:x*, _ConnectorToProduct:r*"},
    {"DrwConnector", "LIGHTCONNECTOR", "", Draft},
    {"DrwConnectorBase", Feature, "Target:x"},
    {"DrwConnectorTechnologicalResult", "DrwConnectorBase", ""},
    {"DrwConnectorTechResHole", Feature, TechnologicalResultAttributes},
    {"DrwConnectorTechResThread", Feature, TechnologicalResultAttributes},
    {"DrwConnectorTechResUserFeat", Feature, TechnologicalResultAttributes},

    // Drawings, sheets and views
    {"DrwDrawing", Feature, "CurrentSheet:r*, _FtrList:c[]^"},
    {"Sheet", Feature, SheetAttributes},
    {"SheetZph", Feature, SheetAttributes},
    {"LayoutZph", Feature, ""},
    {"View", Feature, ViewAttributes},
    {"ViewZph", Feature, ViewAttributes},
    {"DrwDetail", Feature, ViewAttributes},
    {"DrwDressUp", Feature, "DimensionList:c[]^, _FtrList:c[]^"},
    // In the clipboard it has a copy of its detail, for a drawing that lacks that.
    {"DrwDitto", Feature, "Reference:r, Transformation:d[], Copied:r*"},
    {"QORDrwBagOfItems", Feature, "Items:r[]"},
    {"DrwThread", Feature, "Data:d[], Result:x, Product:x, Cell:x, Seen:d[]*"},
    {"DrwGenData", Feature,
     "GenMode:i=0, GenOption:i=0, Products:r[], Shown:r[]*, Stamps:i[]*, Places:d[]*, IsOtherHand:i*=0, "
     "IsMirrorImage:i*=0, Assemblies:s*, Detail:c, Section:c, Break:c, RestoreIntegrity:i=0, AxisSystem:r"},
    {"Detail", Feature, "_FtrList:c[]^, Status:i=0, Reference:r, Profile:r[], Border:d[]*"},
    {"Section", Feature, SectionAttributes},
    {"SectionZph", Feature, SectionAttributes},
    {"DrwSectionProfile", Feature, "SketchState:i*=0, _FtrList:c[]"},
    {"DrwBreaks", Feature, "Direction:d[], Breaks:c[]"},
    {"DrwBreak", Feature, "First:c[], Second:c[], Before:d=0, After:d=0"},
    {"DrwBreakOut", Feature, "DrwBreakOutReCompute:i=1, Planes:c[]"},
    {"DrwBreakPlane", Feature, ""},

    // What views show of parts
    {"HlrViewFeat", Feature, "Generation:r, HiddenCells:x[], HiddenIn:r[], Items:c[]^, Lost:c[]*, Plane:d[]*"},
    // Written by the view that an item belongs to, so none of its attributes puts it out of date.
    {"QORDrwItem", Feature,
     "ShowMode:b*=0, Cell:x*, Side:i*=0, Product:r*, GeneratingElement:r*, Feature:r*, CurveName:s*, "
     "GrownWith:r[]*"},
    {"QORDrwItemCurve", "QORDrwItem", ""},
    {"QORDrwItemLine", "QORDrwItem", ""},
    {"QORDrwItemCircle", "QORDrwItem", ""},
    {"QORDrwItemEllipse", "QORDrwItem", ""},
    {"QORDrwItemPoint", "QORDrwItem", ""},

    // Sketches
    {"SketchElement", Feature,
     "Data:d[], StartPoint:r, EndPoint:r, Center:r, Fixed:i=0, ShowMode:i*=1, IsMirrored:i*=0"},
    {"2DPoint", "SketchElement", ""},
    {"2DLine", "SketchElement", "AlignedByValue:i*=0"},
    {"2DCircle", "SketchElement", ""},
    {"2DEllipse", "SketchElement", ""},
    {"QORDys2DSpline", "SketchElement", ""},
    {"2DPointOnCurve", "SketchElement", "Curve:r, Ratio:d"},
    {"2DAxis_Origin", "SketchElement", ""},
    {"2DAxis_HDirection", "SketchElement", ""},
    {"2DAxis_VDirection", "SketchElement", ""},
    {"2DFixTogether", Feature, ""},
    {"DrwAxisLine", Feature, "Data:d[], References:r[]"},
    {"DrwCenterLine", Feature, "Data:d[], References:r[], ExtraReference:r"},
    {"ConstraintDRW", Feature, ConstraintAttributes},
    {"ConstraintDYS", Feature, ConstraintAttributes},
    {"ConstraintHYB", Feature, ConstraintAttributes},
};

// Types that are only named: what answers for them is bound on the name.
// clang-format off
constexpr const char* Names[] = {
    "DrwAreaFill", "DrwArrow", "DrwPicture", "DrwOleSite", "DrwProjectionCallout", "DrwSectionCallout",
    "DrwDetailCallout", "DrwGenHybridItem", "DrwTable", "AnnBOM", "AnnCallout", "AnnIndicator",
    "QOREarlyGenItem", "QOREarlyGenPoint", "QOREarlyGenShape",
    "QORDrwActivViewCstrLineEarly", "DftGDT", "QVDCGLine", "QVDCGPlane", "QORQVDText", "QORQVDFlagNote",
    "QORQVDRoughness", "QORQVDWeld", "QORQVDNoa", "QORQVDNonSemanticDatum", "QORQVDNonSemanticGDT",
    "QORQVDNonSemanticTarget", "QORQVDNonSemanticDimension", "QORQVDDatum", "QORQVDTarget", "QORQVDDimension",
    "QORQVDToleranceWithoutDRF", "QORQVDToleranceWithDRF", "QORQVDBasicDim", "QORQVDCoordDim"};
// clang-format on

const bool registered = [] {
  // Both names are tied to the same container class. They are passed as text, so this file needs
  // no header of theirs, but the compiler won't notice a misspelt one.
  for (const char* container : {"QORDrwCont", "QORZphCont"})
    QORMetaClass::DeclareLateType(container, "QORFeatureContainer");
  // The size of the table follows from its rows, so a new type needs a row and no count to be
  // adjusted.
  QORFeatureCatalog::AddTypes(Types);
  // Same as a row with Feature as its base, no attributes and no catalog file. A name that gets
  // attributes has to move to the table and leave this list, or it would be added twice; at
  // present no name stands in both.
  for (const char* name : Names) QORFeatureCatalog::AddType(name, Feature, "");
  // Statements can't stand at namespace scope, so the calls are wrapped in the initialiser of a
  // constant, and the value only serves to give it one. An exception that left the lambda would
  // end the program through std::terminate, as nothing can catch it during static initialisation.
  return true;
}();

}  // namespace

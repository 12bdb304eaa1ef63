// The types of features that drawings and sketches are made of. What depends on geometry is an input, so that changes
// reach the right features: geometry, then the parts of an annotation, its leaders, the annotation.
#include "host/features/feature_types.h"

namespace {

constexpr const char* Feature = "Feature";

constexpr const char* ViewAttributes =
    "ViewType:i=1, MakeUpScale:d=1, MakeUpAngle:d=0, MakeUpX:d=0, MakeUpY:d=0, Generation:c, Hlr:c, SketchState:i*=0, "
    "Context3D:i=1, Factor3D:d=0, DressUp:c^";
constexpr const char* SheetAttributes =
    "CurrentView:r*, Scale:d=1, ProjectionMethod:i=0, Format:s=A0 ISO, Orientation:i=1, DisplayFormat:i=1, "
    "GenViewsPosMode:i=0, _FtrList:c[]^";
// Written by the view that an item belongs to, so none of them puts it out of date.
constexpr const char* ItemAttributes =
    "ShowMode:b*=0, Furtive:i*=0, Cell:x*, Side:i*=0, Product:r*, GeneratingElement:r*, Feature:r*, CurveName:s*";
constexpr const char* ElementAttributes = "Data:d[], StartPoint:r, EndPoint:r, Center:r, Fixed:i=0, ShowMode:i*=1";
constexpr const char* ConstraintAttributes =
    "CstKind:i, Mode:s, AttrNames:s[]*, AttrValues:s[]*, Sector:i=-1, Setting:i*=0, Value:c[], elts:r[]";

struct Row {
  const char* type;
  const char* superType;
  const char* attributes;
};
constexpr Row Rows[] = {
    {"DrwDrawing", Feature, "CurrentSheet:r*, _FtrList:c[]^"},
    {"Sheet", Feature, SheetAttributes},
    {"SheetZph", Feature, SheetAttributes},
    {"LayoutZph", Feature, ""},
    {"View", Feature, ViewAttributes},
    {"ViewZph", Feature, ViewAttributes},
    {"DrwDetail", Feature, ViewAttributes},
    {"DrwGenData", Feature,
     "GenMode:i=0, GenOption:i=0, Products:r[], Shown:r[]*, Stamps:i[]*, Detail:c, Section:c, Break:c, "
     "RestoreIntegrity:i=0, "
     "AxisSystem:r"},
    {"Detail", Feature, "Status:i=0, Reference:r, Profile:r[]"},
    {"Section", Feature, "Profile:c"},
    {"SectionZph", Feature, "Profile:c"},
    {"DrwSectionProfile", Feature, "SketchState:i*=0, _FtrList:c[]"},
    {"DrwBreaks", Feature, "Direction:d[], Breaks:c[]"},
    {"DrwBreak", Feature, "First:c[], Second:c[], Before:d=0, After:d=0"},
    {"DrwBreakOut", Feature, "Planes:c[]"},
    {"DrwBreakPlane", Feature, ""},
    {"HlrViewFeat", Feature, "Generation:r, HiddenCells:x[], HiddenIn:r[], Items:c[]^"},

    {"DrwAssociativePosition", Feature,
     "Reference:r, Second:r, ProjectingMode:i=0, Behavior:i=0, PlacementFlag:i=1, X:d, Y:d, Offset:d=0, Parameter:d, "
     "BasePoint:i=0"},
    {"DrwAssociativeOrientation", Feature,
     "Reference:r, ProjectingMode:i=0, OrientationMode:i=0, KeepVertical:i=0, Length:d, Angle:d, PointX:d, PointY:d"},
    {"DrwAnnFrame", Feature, "FrameCode:i=0, FrameName:s=NoFrame, FrameMode:i*=0"},
    {"DrwLeader", Feature, "LeaderList:c[], AnchorSymbol:i=0"},
    {"Ann3DLeader", Feature, "LeaderList:c[], AnchorSymbol:i=0"},
    {"DrwDitto", Feature, "Reference:r, Transformation:d[]"},
    {"QORDrwBagOfItems", Feature, "Items:r[]"},
    // The global parameter holds the version from bit 2 on: 22, where both positions have texts of their own.
    {"DrwWelding", Feature,
     "Texts:s[], TextHeights:d[], Symbols:s[], Finishes:s[], Contours:s[], WeldKind:i=0, GlobalParameter:i=88"},
    {"DftGenDimInfo", Feature,
     "Identifier:s, Object:x, Second:x, Product:x, CstOrParameter:x, Described:x, DescribedName:s, BRepAccess:x, "
     "Transformation:d[]"},
    {"QOREarlyHRVStabilizer", Feature, "Transformation:d[]"},
    {"DrwThread", Feature, "Data:d[], Result:x, Product:x, Cell:x, Body:x"},

    {"SketchElement", Feature, ElementAttributes},
    {"DrwAxisLine", Feature, "Data:d[], References:r[]"},
    {"DrwCenterLine", Feature, "Data:d[], References:r[], ExtraReference:r"},
    {"2DPoint", "SketchElement", ""},
    {"2DLine", "SketchElement", ""},
    {"2DCircle", "SketchElement", ""},
    {"2DEllipse", "SketchElement", ""},
    {"QORDys2DSpline", "SketchElement", ""},
    {"2DPointOnCurve", "SketchElement", "Curve:r, Ratio:d"},
    {"2DAxis_Origin", "SketchElement", ""},
    {"2DAxis_HDirection", "SketchElement", ""},
    {"2DAxis_VDirection", "SketchElement", ""},
    {"2DFixTogether", Feature, ""},
    {"ConstraintDRW", Feature, ConstraintAttributes},
    {"ConstraintDYS", Feature, ConstraintAttributes},
    {"ConstraintHYB", Feature, ConstraintAttributes},

    {"QORDrwItem", Feature, ItemAttributes},
    {"QORDrwItemCurve", "QORDrwItem", ""},
    {"QORDrwItemLine", "QORDrwItem", ""},
    {"QORDrwItemCircle", "QORDrwItem", ""},
    {"QORDrwItemEllipse", "QORDrwItem", ""},
    {"QORDrwItemPoint", "QORDrwItem", ""},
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
  for (const char* container : {"QORDrwCont", "QORZphCont"})
    QORMetaClass::DeclareLateType(container, "QORFeatureContainer");
  for (const Row& row : Rows) QORFeatureCatalog::AddType(row.type, row.superType, row.attributes);
  for (const char* name : Names) QORFeatureCatalog::AddType(name, Feature, "");
  return true;
}();

}  // namespace

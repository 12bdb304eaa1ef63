// The types of features that parts and products are made of. What a tool is built from is an input, so that a change
// reaches the part and its instances.
#include "host/features/feature_types.h"
#include "host/part/part.h"

namespace {

constexpr const char* Feature = "Feature";

constexpr QORFeatureType Types[] = {
    {"PrdProduct", Feature, "Instances:c[], Hidden:i*=0"},
    // Three columns, then the translation; the instance in the assembly above that it stands for: its number, and the
    // document in which it has that.
    {"PrdInstance", "PrdProduct", "Reference:x, Position:d[], StandsFor:i*=0, StandsIn:s*"},
    // Constraints may measure another body than the one of their feature: the part sees to them when all are made.
    {"PrtPart", "PrdProduct", "Tools:c[], SheetMetal:i*=0, Measured:r[]^"},
    {"PrtTool", Feature, "Features:c[], Behaviour:i=1, Results:c[]^, KeyOffset:i*=0"},  // 1 solid, 2 volume, 3 surface
    {"PrtFeature", Feature, "Key:i*, Remove:i=0, Hidden:i*=0, Constraints:c[]^"},
    {"PrtPad", "PrtFeature", "Plane:d[], Profile:d[], Size:d, Versions:d[]*"},    // origin and two directions; height
    {"PrtShaft", "PrtFeature", "Plane:d[], Profile:d[], Size:d, Versions:d[]*"},  // angle in radians
    {"PrtHole", "PrtFeature",
     "Origin:d[], Direction:d[], Diameter:d, Depth:d, Counterbore:d=0, ThreadKey:s*, ThreadText:s*, "
     "ThreadParameter:r*"},
    {"PrtThread", "PrtFeature",
     "Face:x, Origin:d[], Direction:d[], Diameter:d, Depth:d, ThreadKey:s*, ThreadText:s*, ThreadParameter:r*"},
    {"PrtPattern", "PrtFeature", "Members:r[]"},
    {"PrtUserFeature", "PrtFeature", "Members:r[]"},
    {"PrtSet", Feature, "Features:c[]"},
    {"PrtConstraint", Feature,
     "CstKind:i, Mode:s, AttrNames:s[]*, AttrValues:s[]*, Sector:i=-1, Arms:i=-1, Setting:i*=0, WasWhole:i*=0, "
     "Value:c[], elts:x[]"},
    {"PrtTechRes", Feature, "Label:s, Kind:i, Diameter:d, Depth:d, Axis:d[], KeyFlag:i=0, KeyText:s, Description:s"},
    {"PrdConnection", Feature, ""},
    {"PhysicalActivity", Feature, ""},
};

const bool registered = [] {
  QORMetaClass::DeclareLateType("QORDocument", "QORBaseUnknown");
  QORMetaClass::DeclareLateType("QORPart", "QORDocument");
  for (const char* container : {"QORPrtContainer", "QORPrdCont"})
    QORMetaClass::DeclareLateType(container, "QORFeatureContainer");
  QORMetaClass::DeclareLateType("QORPrtCont", "QORPrtContainer");
  for (const char* access : {"QORRSurImpl", "QORREdgeImpl", "QORBorderREdgeImpl", "QORWireREdgeImpl", "QORRVertexImpl"})
    QORMetaClass::DeclareLateType(access, "QORBRepAccess");
  QORFeatureCatalog::AddTypes(Types);
  return true;
}();

}  // namespace

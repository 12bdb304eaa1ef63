/*
 * Turns enumeration values into the names that stand for them in texts. Each function is made by
 * one macro from a value type and a table, and all of them end in the same lookup, where the value
 * is the index into the table. The order and the gaps of a table are therefore part of its
 * meaning: a name put in or taken out in the middle shifts all those after it. Nothing is kept
 * between calls.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDrwEnumString.h"

#include <initializer_list>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

namespace {

// The names stand in the order of the values, from 0.
QORUnicodeString NameOf(int value, std::initializer_list<const char*> names) {
  // The range is checked before the table is read, so a negative value or one past the end ends up
  // as null, just like a gap in the table.
  const char* name = value >= 0 && value < static_cast<int>(names.size()) ? names.begin()[value] : nullptr;
  // A nullptr in a table keeps the place of a value without a name: in DimType2String 20 is
  // reported as unexpected, while 21 still gives "DrwDimAngleArc".
  if (name) return name;
  AnnReport("Unexpected Value");
  return "****** Unexpected Value ******";
}

}  // namespace

// The value goes to NameOf as an int, so Type must convert to int by itself; a scoped enumeration
// would not compile.
#define QOR_ENUM_NAMES(Function, Type, ...) \
  QORUnicodeString QORDrwEnumString::Function(Type value) { return NameOf(value, {__VA_ARGS__}); }

// clang-format off
QOR_ENUM_NAMES(Ann2DType2String, QORAnn2DType,
  "d2Undef", "d2Point", "d2Line", "d2Circle", "d2Ellipse", "d2Curve")
QOR_ENUM_NAMES(Ann3DType2String, QORAnn3DType,
  "d3Undef", "d3Point", "d3Line", "d3Circle", "d3Ellipse", "d3Curve", "d3Conic", "d3Plane", "d3Surface", "d3Vertex",
  "d3Edge", "d3Face")
QOR_ENUM_NAMES(AnnContour2String, QORAnnContour,
  "ctLeft", "ctRight", "ctAxis", "ctUndefined", "ctEdge")
QOR_ENUM_NAMES(AnnCurPoint2String, QORAnnCurPoint,
  "apExtremity1", "apExtremity2", "apMiddle", "apFocal", "apUndefined", "apTangencyPoint", "apControlPoint", "apCenter",
  "apLeft", "apRight", "apParam")
QOR_ENUM_NAMES(AnnEdgeType2String, QORAnnEdgeType,
  "etUndef", "etLine", "etCircle", "etEllipse", "etConic", "etCurve")
QOR_ENUM_NAMES(AnnSide2String, QORAnnSide,
  "siLeft", "siRight", "siCenter", "siUndefined")
QOR_ENUM_NAMES(AnnSurfType2String, QORAnnSurfType,
  "stUndef", "stPlane", "stCylinder", "stCone", "stSphere", "stTorus", "stRevolution")
QOR_ENUM_NAMES(AnnType2String, QORAnnType,
  "Type2D", "Type3D", "Type2D3D", "TypeUndef")
QOR_ENUM_NAMES(DimAnalysisType2String, int,
  "DimOnGenItems", "UnUpdatableDim", "FakeDim", "DrivingDim", "BrokenDim", "TrueDim", "Basic", "3DDrivableDim",
  "3DDrivedDim", "datIsolatedDim", "datDimOnHideGeom", "dat3DFeatureDim")
QOR_ENUM_NAMES(DimMode2String, QORDrwDimMode,
  "DrwDimClassical", "DrwDimCumulate", "DrwDimHalfDim", "DrwDimChained", "DrwDimStacked", "DrwDimCumulateSystem",
  "DrwDimHalfDimSystem")
QOR_ENUM_NAMES(DimStatus2String, int,
  "DrwDimImpossible", "DrwDimFalse", "DrwDimTrue")
QOR_ENUM_NAMES(DimStrength2String, int,
  "GenStrong", "SketchStrong", "IntStrong", "IntWeak", "GenItemWeak", "DimStrengthNoGeom", "FeatStrong",
  "Furtive2DGeomWeak", "Furtive3DGeomWeak", "Furtive3DGeomKO")
QOR_ENUM_NAMES(DimType2String, QORDrwDimType,
  "DrwDimDistance", "DrwDimDistanceOffset", "DrwDimLength", "DrwDimLengthCurvilinear", "DrwDimAngle", "DrwDimRadius",
  "DrwDimRadiusTangent", "DrwDimRadiusCylinder", "DrwDimRadiusEdge", "DrwDimDiameter", "DrwDimDiameterTangent",
  "DrwDimDiameterCylinder", "DrwDimDiameterEdge", "DrwDimDiameterCone", "DrwDimChamfer", "DrwDimSlope", "DrwDimGDT",
  "DrwDimDatumFeature", "DrwDimDatumTarget", "DrwDimBalloon", nullptr, "DrwDimAngleArc", "DrwDimLengthCircular",
  "DrwDimFillet", "DrwDimRadiusTorus", "DrwDimDiameterTorus", "DrwDimDistanceMin")
// clang-format on

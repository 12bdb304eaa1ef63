// The enumerations of drawings and annotations. Their numbers are stored in documents and standards.
//
// All of them hold any int: codes that a newer version stored pass through unchanged.
#pragma once

// ---------------------------------------------------------------------------------------------------------------
// Geometry that annotations refer to

enum QORAnnType : int { Type2D = 0, Type3D, Type2D3D, TypeUndef };
enum QORAnn2DType : int { d2Undef = 0, d2Point, d2Line, d2Circle, d2Ellipse, d2Curve };
enum QORAnn3DType : int {
  d3Undef = 0,
  d3Point,
  d3Line,
  d3Circle,
  d3Ellipse,
  d3Curve,
  d3Conic,
  d3Plane,
  d3Surface,
  d3Vertex,
  d3Edge,
  d3Face
};
enum QORAnnEdgeType : int { etUndef = 0, etLine, etCircle, etEllipse, etConic, etCurve };
enum QORAnnSurfType : int { stUndef = 0, stPlane, stCylinder, stCone, stSphere, stTorus, stRevolution };

// Which line of a face's outline is meant, as the view shows it.
enum QORAnnContour : int { ctLeft = 0, ctRight, ctAxis, ctUndefined, ctEdge };
enum QORAnnSide : int { siLeft = 0, siRight, siCenter, siUndefined };
// Which point of a curve is meant.
enum QORAnnCurPoint : int {
  apExtremity1 = 0,
  apExtremity2,
  apMiddle,
  apFocal,
  apUndefined,
  apTangencyPoint,
  apControlPoint,
  apCenter,
  apLeft,
  apRight,
  apParam
};
// How a view looks at the axis or the plane of an element.
enum QORAnnViewing : int { vwAlongAxis = 0, vwAxisInPlane = 1, vwOblique = 2, vwUnset = 3 };
using QORAnnInfo = int;  // of a selection: 0, 2, or 1 for one that a failed decision tries again without

// ---------------------------------------------------------------------------------------------------------------
// Dimensions

enum QORDrwDimType : int {
  DrwDimDistance = 0,
  DrwDimDistanceOffset,
  DrwDimLength,  // of a curve its extent, along x unless it is asked for along y
  DrwDimLengthCurvilinear,
  DrwDimAngle,
  DrwDimRadius,
  DrwDimRadiusTangent,
  DrwDimRadiusCylinder,
  DrwDimRadiusEdge,
  DrwDimDiameter,
  DrwDimDiameterTangent,
  DrwDimDiameterCylinder,
  DrwDimDiameterEdge,
  DrwDimDiameterCone,
  DrwDimChamfer,
  DrwDimSlope,
  DrwDimGDT,
  DrwDimDatumFeature,
  DrwDimDatumTarget,
  DrwDimBalloon,
  DrwDimNoType = 20,
  DrwDimAngleArc,
  DrwDimLengthCircular,
  DrwDimFillet,
  DrwDimRadiusTorus,
  DrwDimDiameterTorus,
  DrwDimDistanceMin = 26
};
enum QORDrwDimMode : int {
  DrwDimClassical = 0,
  DrwDimCumulate,
  DrwDimHalfDim,
  DrwDimChained,
  DrwDimStacked,
  DrwDimCumulateSystem,
  DrwDimHalfDimSystem
};
enum QORDrwDimStatus : int { DrwDimImpossible = 0, DrwDimFalse, DrwDimTrue };  // of a generated dimension
// How firmly a dimension is tied to what it measures, and where it came from.
enum QORDrwDimStrength : int {
  GenStrong = 0,
  SketchStrong,
  IntStrong,
  IntWeak,
  GenItemWeak,
  DimStrengthNoGeom,
  FeatStrong,
  Furtive2DGeomWeak,
  Furtive3DGeomWeak,
  Furtive3DGeomKO
};
enum QORDrwDimAnalysisType : int {
  DimOnGenItems = 0,
  UnUpdatableDim,
  FakeDim,
  DrivingDim,
  BrokenDim,
  TrueDim,
  Basic,
  Dim3DDrivable,
  Dim3DDrived,
  datIsolatedDim,
  datDimOnHideGeom,
  dat3DFeatureDim
};
// Along what a dimension measures: the view's x or y axis, the direction projected into the view, a given direction, or
// true length in space.
enum QORDrwDimMeasuringMode : int {
  DrwDimNoMeasure = 0,
  DrwDimXMeasure,
  DrwDimYMeasure,
  DrwDimProjectedMeasure,
  DrwDimDirectionMeasure,
  DrwDimTrueDimMeasure
};
enum QORDrwDimRepresentationMode : int {
  DrwDimNoRep = 0,
  DrwDimXRep,
  DrwDimYRep,
  DrwDimProjectedRep,
  DrwDimDirectionRep,
  DrwDimTrueDimRep,
  DrwDimRep6,  // 6 and 7: curvilinear lengths, 7 along an offset of the curve
  DrwDimRep7
};
enum QORDrwDimAngleSector : int {  // of two lines: counter-clockwise from one arm to the other
  DrwDimNoSector = -1,
  DrwDimSector0,  // from the first line to the second, both along their directions: from 1 to 2
  DrwDimSector1,  // from -2 to 1, where - is against the direction
  DrwDimSector2,  // from -1 to -2
  DrwDimSector3,  // from 2 to -1
  DrwDimSector4,  // from 2 to 1, the rest of the first one's circle
  DrwDimSector5,  // from 1 to -2
  DrwDimSector6,  // from -2 to -1
  DrwDimSector7   // from -1 to 2
};
// Why a dimension is built.
enum QORDrwDimBuildOrigin : int {
  DrwOriginNone = 0,
  DrwOriginFactory = 5,
  DrwOriginUpdate = 10,       // an event that it subscribed to, undo and redo
  DrwOriginOwnGeometry = 15,  // it was moved
  DrwOriginPaste = 17,
  DrwOriginBuild = 20,
  DrwOriginProperty = 22,  // its style changed
  DrwOriginGenerated = 25,
  DrwOriginIgnoreLock = 40
};
enum QORDimPositioningMode : int { DimPosNone = 0, DimPosFirst = 1, DimPosSecond = 2, DimPosBoth = 3 };
enum QORDimPositioningDomain : int { DimPosDomain0 = 0, DimPosDomain1, DimPosDomain2 };
enum QORDrwDimChfRepType : int {
  ChfRepOne = 1,
  ChfRepTwo = 2,  // unless set otherwise
  ChfRepByLengths = 3,
  ChfRepFour = 4
};
enum QORDrwDimChfValFormat : int { ChfLength = 1, ChfLengthLength, ChfLengthAngle, ChfAngleLength };
using QORDrwDimDimValueOrientationMode = int;  // passed on; 3 in new records
enum QORDrwDimLineRep : int { DimLineRegular = 0, DimLineTwoParts, DimLineLeaderOnePart, DimLineLeaderTwoParts };

enum QORDrwDimSystemType : int {
  DimSystemBasic = 0,
  DimSystemChained,
  DimSystemStacked,
  DimSystemCumulated,
  DimSystemSymmetric
};
enum QORDrwSystOffsetMode : int { SystOffsetFree = 0, SystOffsetConstant, SystOffsetSemi };
enum QORDrwSystValueAlignment : int {
  SystAlignNone = 0,
  SystAlignCenter,
  SystAlignReferenceEnd,
  SystAlignOtherEnd,
  SystAlignBaseValue,
  SystAlignStandard
};

// ---------------------------------------------------------------------------------------------------------------
// Texts, frames and symbols

// 50 + a type from 1 to 21 is the same frame in a fixed size.
enum QORDrwFrameType : int {
  FrameNone = 0,
  FrameRectangle,
  FrameSquare,
  FrameCircle,
  FrameScoredCircle,
  FrameDiamond,
  FrameTriangle,
  FrameRightFlag,
  FrameLeftFlag,
  FrameBothFlag,
  FrameOblong,
  FrameEllipse,
  FrameRightOblong,
  FrameLeftOblong,
  FrameSticking,
  FrameSet,
  FrameFixedSupport,
  FrameNota,
  FrameSymPart,
  FrameSymSet,
  FrameScoredRectangle,
  FrameParallelogram = 21,
  FrameUnknown = 255
};
enum QORDrwAnchorPoint : int {
  AnchorTopLeft = 1,
  AnchorMiddleLeft,
  AnchorBottomLeft,
  AnchorTopCenter,
  AnchorMiddleCenter,
  AnchorBottomCenter,
  AnchorTopRight,
  AnchorMiddleRight,
  AnchorBottomRight
};
enum QORDrwAnchorType : int { AnchorTypeNormal = 0 };
enum QORDrwJustification : int { JustifyLeft = 1, JustifyCenter, JustifyRight };
enum QORDrwBlankingMode : int { BlankNone = 0, BlankArea, BlankAreaAndGeometry };
// How large the characters, gaps and arrows of an annotation are: as long on paper as they say, at whatever scale the
// view is shown, or as long in the view, so that they grow with it.
enum QORDrwScaleMode : int { ScaledWithView = 0, NotScaled = 1 };
enum QORDrwPitchDefinition : int { PitchFixed = 0, PitchVariable = 1 };
enum QORDrwWrappingMode : int { WrapOff = 0, WrapOn = 1 };
using QORDrwUnitDisplayMode = int;  // these three are only stored; unit display starts at 1
using QORDrwLineSpacingDefinition = int;
using QORDrwMirroringDefinition = int;
enum QORDrwSymbol : int { DrwNoSymbol = -1, DrwSymbolDiameter = 0, DrwSymbolLast = 39 };
enum QORDftTextBoxDisplay : int { TextBoxValue = 1, TextBoxBox = 3, TextBoxHide = 4 };
enum DftAnchorSymbol : int { DftAnchorSymbol1 = 1, DftAnchorSymbol2, DftAnchorSymbol3, DftAnchorSymbol4 };
enum DftAssociativityMode : int { DftNoAssociativity = 0 };
enum DftOrientationReference : int { DftOrientSheet = 0, DftOrientView, DftOrientThird };
enum DftStyleApplyContext : int { DftStyleDefaultContext = 0 };
enum QORAssPositioningBehavior : int { AssDefaultBehavior = 0 };
enum QORAssProjectingMode : int {
  AssNearestPoint = 0,
  AssMode1,
  AssLocalOffsets = 2,  // the vector from the reference point is kept, in the axes of the reference
  AssMode3,
  AssMode4,
  AssOnDimension = 5  // along the line of a dimension
};
enum QORReferenceType : int { RefCapitals = 0, RefSmallLetters, RefNumbers };

// Ends of leaders and dimension lines.
enum QORSymbolType : int {
  SymAutomatic = -1,
  SymNone = 0,
  SymCross = 1,
  SymPlus = 2,
  SymAnchor9 = 9,
  SymAnchor10 = 10,
  SymSlash = 11,
  SymSimpleArrow = 14,
  SymSymmetricArrow = 15,
  SymClosedArrow = 16,
  SymFilledArrow = 17,
  SymSymmetricCircle = 18,
  SymCircle = 19,
  SymFilledCircle = 20,
  SymCrossCircle = 21,
  SymWhiteSquare = 22,
  SymBlackSquare = 23,
  SymTriangle = 24,
  SymFilledTriangle = 25,
  SymDoubleArrow = 30,
  SymWave = 31,
  SymDoubleFilledArrow = 32
};

// ---------------------------------------------------------------------------------------------------------------
// Views, sheets and pictures

enum QORDftViewType : int {
  ViewPrimary = 0,
  ViewSketched = 1,
  ViewProjection = 2,
  ViewAuxiliary = 3,
  ViewSection = 4,
  ViewSectionCut = 5,
  ViewDetail = 6,
  ViewUnfolded = 7,
  ViewIsometric = 8,      // the one that offers true dimensions
  ViewFreeStanding = 14,  // without a sheet
  ViewStrictSection = 15  // where a reroute that fails stops the build
};
enum QORDft3DContext : int { Dft3DNormal = 1, Dft3DMirrorX, Dft3DMirrorY, Dft3DMirrorBoth };
enum QORDftSheetOrientation : int { SheetPortrait = 0, SheetLandscape = 1 };

enum QORVisPropertyType : int {
  VisColor = 0,
  VisSymbol =
      2,  // of points: 1 to 9 = cross, plus, concentric, coincident, full circle, full square, star, dot, small dot
  VisLineType = 3,
  VisWidth = 4,
  VisLayer = 6,
  VisOpaque7 = 7,
  VisOpaque8 = 8,
  VisAll = 11
};
enum QORVisGeomType : int { VisGeomWhole = 0, VisGeomLines = 3, VisGeomPoints = 4 };
enum QORStreamFormat : int { StreamNone = 0, StreamFormat4 = 4, StreamFormat5 = 5 };

// ---------------------------------------------------------------------------------------------------------------
// Constraints (interfaces pass them as int)

enum QORCstKind : int {
  CstDistance = 2,
  CstLength = 6,
  CstAngle = 7,
  Cst8 = 8,        // of the radius family
  CstRadius = 13,  // radius or diameter
  CstChamfer3 = 16,
  CstChamfer2 = 17,
  Cst18 = 18,
  CstConeAngle = 19
};

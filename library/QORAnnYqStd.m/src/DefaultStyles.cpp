// The default style of each kind of annotation, dress-up and callout, and the enumerations that style values take their
// texts from.
#include <string>

#include "host/standard/end_symbols.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/DefaultContent.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"

namespace {

// Gathers the arrow ends from the symbol table of the host, so that the enumeration follows that
// table. Enumerations takes this string as an element while it is being initialised, and the
// objects of one file are initialised from top to bottom, so it has to stay above.
const std::string EndSymbolNames = [] {
  // These two stand before the real symbols and have no entry in StandardSymbols. Styles use both:
  // "Automatic" for most leaders, "None" for the tail of an arrow.
  std::string line = "ArrowEndType:Automatic|None";
  // The name is read straight from the result, so each type in StandardSymbols must be one that
  // FindEndSymbol knows.
  for (const QORSymbolType type : StandardSymbols) line += std::string("|") + FindEndSymbol(type)->name;
  return line;
}();

// clang-format off

const StandardLines Enumerations = {
    "YesNo:No|Yes",
    "UpDown:Up|Down",
    "ThreadRep:Circle|Arc circle",
    "FormatOrientation:Landscape|Portrait",
    "ProjectionMethod:First angle|Third angle",
    "FontStyle:Regular|Bold|Italic|Bold Italic",
    "FontPitch:Fixed|Variable",
    "StandardMaterial:Standard|Material",
    "Frame:None"
    "|Rectangle|Square|Circle|ScoredCircle|Diamond|Triangle|RightFlag|LeftFlag|BothFlag|Oblong|Ellipse|RightOblong"
    "|LeftOblong|Sticking|Set|Fixed support|Nota|SymPart|SymSet|ScoredRectangle"
    "|Rectangle (fixed)|Square (fixed)|Circle (fixed)|ScoredCircle (fixed)|Diamond (fixed)|Triangle (fixed)"
    "|RightFlag (fixed)|LeftFlag (fixed)|BothFlag (fixed)|Oblong (fixed)|Ellipse (fixed)|RightOblong (fixed)"
    "|LeftOblong (fixed)|Sticking (fixed)|Set (fixed)|Fixed support (fixed)|Nota (fixed)|SymPart (fixed)"
    "|SymSet (fixed)|ScoredRectangle (fixed)",
    "AnchorPoint:Top left|Middle left|Bottom left|Top center|Middle center|Bottom center|Top right|Middle right"
    "|Bottom right",
    "AnchorLine:Top or bottom|Cap or base|Global",
    "LineSpacingMode:Bottom to top|Base to cap|Base to base",
    "TextJustification:Left|Center|Right",
    "TextOrientation:Sheet|View or 2D component",
    "Mirroring:No flip|Auto flip|Flip X|Flip Y|Flip XY",
    "TextDisplay:Show value|Show box|Hide value",
    EndSymbolNames,
    "WeldingSymbol:None|SquareWelding|VGrooveWelding|HVGrooveWelding|YGrooveWelding|HYGrooveWelding|UGrooveWelding"
    "|HUGrooveWelding|FilletWelding|CFlangeWelding|EFlangeWelding|VFlareWelding|HVFlareWelding|SpotWelding|BackWelding"
    "|HVOGrooveWelding|VOGrooveWelding|PlugWelding|MRWelding|MWelding|RechargeWelding|SpotJISWelding",
    "SurfaceShape:None|Flat|Convex|Concave|Flush|Smooth",
    "FinishingMethod:None|Unspecified|Chipping|Grinding|Hammering|Machining|Rolling",
    "AttachmentToCallout:Head|Tail",
    "CalloutArrowHeadType:Filled arrow|Blanked arrow|Closed arrow|Simple arrow",
    "CalloutTypes:Lines and arrows|Lines, corners and arrows|Corners ans arrows|Only one arrow",
    "DetailCalloutTypes:Leader text|Arrowed circle|Circle",
    "SymbolReversal:Auto|InIn|OutOut|InOut|OutIn",
    "FunnelMode:External|Internal",
    "FunnelSide:Left or bottom|Right or top|Both sides",
    "ForeshortenedPosition:On short segment|On long segment",
    "ForeshortenedOrientation:Parallel|Convergent",
    "ValuePosition:Auto|Inside|Outside",
    "DimOrientationRef:Screen|View|Dimension line",
    "FakeDimMode:None|Numerical|Alphanumerical",
    "DimLineMode:Regular|Two parts|Leader one part|Leader two parts",
    "DualValueMode:No dual value|Below|Fractional|Side-by-side",
    "DimPrecision:Decimal|Fractional",
    "ChamferMode:Length|Length * Length|Length * Angle|Angle * Length",
    "ChamferDisplayType:1 extension line|2 extension lines",
    "FrameElement:Value|Value and tolerance|Value and tolerance and texts",
    "FrameGroup:Main value|Dual value|Both values separately|Both values as a whole",
    "DimScoring:None|Value|All",
    "RoughnessMode:None|M|C|R|P|X|=|Orthogonal",
    "RoughnessType:Basic|Machining required|Machining prohibited",
    "RoughnessContact:With specifications|Without specifications|With specifications (All surfaces)"
    "|Without specifications (All surfaces)",
    "TextHAlignment:Left|Center|Right",
    "TextVAlignment:Top|Center|Bottom",
    "ToleranceType:Straightness|Flatness|Circularity|Cylindricity|Line profile|Surface profile|Angularity"
    "|Perpendicularity|Parallelism|Position|Concentricity|Symmetry|Circular runout|Total runout",
    "PointType:Cross|Plus|Concentric|Coincident|Fullcircle|Fullsquare|Star|Dot|Smalldot",
};

// Groups of values that several styles hold.

const StandardLines ShortFont = {
    "Name:string:",
    "Bold:enum.YesNo:No",
    "Italic:enum.YesNo:No",
    "Size:float:3.5",
};
// ShortFont with its four lines, followed by colour, proportions and decorations. A line reads
// name, type, value; with "enum.FontPitch" as type, the value has to be one of the texts that
// Enumerations lists for FontPitch, spelled the same way. A style takes in the whole group under a
// prefix: {"Cells.Font", Font} yields "Cells.Font.Size" and so on.
const StandardLines Font = {
    "Name:string:",
    "Bold:enum.YesNo:No",
    "Italic:enum.YesNo:No",
    "Size:float:3.5",
    "Underline:enum.YesNo:No",
    "Color:color:0 0 0",
    "Ratio:float:100.0",
    "Slant:float:0.0",
    "Spacing:float:0.0",
    "Pitch:enum.FontPitch:Fixed",
    "Strikethrough:enum.YesNo:No",
    "Overline:enum.YesNo:No",
};
// For styles that draw lines of their own as well as text, such as Text, Table and Balloon. Styles
// that need the colour alone write "Graphic.Color" themselves instead of taking this group. Line
// type 1 is the continuous one.
const StandardLines Graphic = {
    "Thickness:int:1",
    "Linetype:int:1",
    "Color:color:0 0 0",
};

// Sheets and geometry.

const StandardLines Sheet = {
    "GlobalScale:float.m.0.0:1.0",
    {"ProjectionMethod:enum.ProjectionMethod:First angle", ForISO},
    {"ProjectionMethod:enum.ProjectionMethod:Third angle", ForAllBut(ForISO)},
};
// Differs from Point in colour alone: grey instead of black.
const StandardLines ConstructionPoint = {
    "Color:color:140 140 140",
    "PointType:enum.PointType:Dot",
};
// Set apart from Curve by grey, by thickness 1 instead of 2 and by line type 3, which is dashed
// with 4.0 drawn and 1.5 left open. The dots in "ControlPoints.Color" make a nested node, so the
// control points have a colour independent of the curve's.
const StandardLines ConstructionCurve = {
    "Color:color:140 140 140",
    "LineType:int:3",
    "Thickness:int:1",
    "ControlPoints.Color:color:140 140 140",
    "ControlPoints.PointType:enum.PointType:Fullsquare",
};
const StandardLines Point = {
    "Color:color:0 0 0",
    "PointType:enum.PointType:Dot",
};
// Line type 1 is the continuous one. The member names have to match those of ConstructionCurve
// only by convention; the two tables share no group, so a new member must be entered in both.
const StandardLines Curve = {
    "Color:color:0 0 0",
    "LineType:int:1",
    "Thickness:int:2",
    "ControlPoints.Color:color:0 0 0",
    "ControlPoints.PointType:enum.PointType:Fullsquare",
};

// Dimensions that measure something share one table.

const StandardLines ValueFormat = {
    "DisplayedFactorNumber:int:1",
    "PrecisionMode:enum.DimPrecision:Decimal",
    "Precision:float:0.01",
};
// Taken in twice by Dimension, for the main and the dual value, which gives paths such as
// "Tolerance.MainValue.NumericalLower" and "Tolerance.DualValue.NumericalLower". Texts and numbers
// lie side by side, and both limits start at 0.0.
const StandardLines ToleranceValue = {
    "Format:string:",
    "AlphanumericalValue1:string:",
    "AlphanumericalValue2:string:",
    "NumericalLower:float:0.0",
    "NumericalUpper:float:0.0",
};
// The conditions of the two Type lines complement each other, so that a standard receives one of
// them: ASME gets FilledArrow, ISO and JIS get SimpleArrow. A change to one condition needs the
// matching change to the other, or the type would be written twice or not at all. The names must
// be among those gathered in EndSymbolNames.
const StandardLines EndSymbol = {
    {"Type:enum.ArrowEndType:FilledArrow", ForANSIAndASME},
    {"Type:enum.ArrowEndType:SimpleArrow", ForAllBut(ForANSIAndASME)},
    "Color:color:0 0 0",
    "Thickness:int:1",
};
// What can differ between the two extension lines of a dimension. Their colour, thickness and
// slant are shared and stand directly under "ExtensionLine" in Dimension.
const StandardLines ExtensionSide = {
    "Hide:enum.YesNo:No",
    "Overrun:float:2.0",
    "Blanking:float:2.0",
};
// Written for distance dimensions alone. Display starts as "No", so the measures are only the
// starting values for a funnel that is switched on later.
const StandardLines Funnel = {
    "Display:enum.YesNo:No",
    "Height:float:10.0",
    "Width:float:5.0",
    "Angle:float:45.0",
    "Mode:enum.FunnelMode:External",
    "Side:enum.FunnelSide:Both sides",
};
// Written for radius dimensions alone. As with Funnel, the first line leaves the feature off and
// the rest gives the values to start from.
const StandardLines Foreshortened = {
    "IsForeshortened:enum.YesNo:No",
    "ValuePosition:enum.ForeshortenedPosition:On long segment",
    "Orientation:enum.ForeshortenedOrientation:Parallel",
    "Angle:float:60.0",
    "Ratio:float:0.5",
    "SymbolScale:float:1.0",
    "MoveEndPoint:enum.YesNo:Yes",
};
// Prefix and suffix are missing here because the prefix of the main value depends on the kind of
// dimension, for instance "R" for a radius. Dimension writes those two itself, for the main value
// only.
const StandardLines TextsAround = {
    "Before:string:",
    "After:string:",
    "Upper:string:",
    "Lower:string:",
};
// Used for five styles, and the In conditions pick the lines of each. Conditions of the same sort
// joined by | are alternatives, while an In and a For condition joined must both hold: "InRadius |
// ForANSIAndASME" means a radius in one of those standards. A radius under ISO thus gets the
// offset 2.0, TillCenter "Yes", the prefix "R" and the Foreshortened group, but no Funnel; under
// ASME the offset is 0.0 and TillCenter is "No". Lines that replace each other must keep
// conditions that exclude each other.
const StandardLines Dimension = {
    {"Value.OrientationReference:enum.DimOrientationRef:Screen", ForANSIAndASME},
    {"Value.OrientationReference:enum.DimOrientationRef:Dimension line", ForAllBut(ForANSIAndASME)},
    "Value.Angle:float:0.0",
    "Value.Position:enum.ValuePosition:Auto",
    "Value.OffsetX:float:0.0",
    {"Value.OffsetY:float:0.0", ForANSIAndASME},
    {"Value.OffsetY:float:2.0", ForISO},
    {"Value.OffsetY:float:0.5", ForJIS},
    "Value.Display:enum.TextDisplay:Show value",
    "Driving:enum.YesNo:No",
    "DualValueDisplay:enum.DualValueMode:No dual value",
    {"ValueDisplayFormat.MainValue.Name:string:NUM.DIMM", InLength},
    {"ValueDisplayFormat.MainValue.Name:string:NUM.ADMS", InAngle},
    {"ValueDisplayFormat.MainValue", ValueFormat},
    {"ValueDisplayFormat.DualValue.Name:string:NUM.DIMM", InLength},
    {"ValueDisplayFormat.DualValue.Name:string:NUM,ADMS", InAngle},
    {"ValueDisplayFormat.DualValue", ValueFormat},
    "Fake.Mode:enum.FakeDimMode:None",
    "Fake.MainValue:string:*Fake*",
    "Fake.DualValue:string:*Fake*",
    {"Tolerance.MainValue", ToleranceValue},
    {"Tolerance.DualValue", ToleranceValue},
    "DimensionLine.Representation:enum.DimLineMode:Regular",
    "DimensionLine.Color:color:0 0 0",
    "DimensionLine.Thickness:int:1",
    "DimensionLine.SecondPartReference:enum.DimOrientationRef:Screen",
    "DimensionLine.SecondPartAngle:float:0.0",
    "DimensionLine.LeaderAngle:float:60.0",
    {"DimensionLine.TillCenter:enum.YesNo:No", InRadius | ForANSIAndASME},
    {"DimensionLine.TillCenter:enum.YesNo:Yes", InRadius | ForAllBut(ForANSIAndASME)},
    {"Symbols.Symbol1", EndSymbol},
    {"Symbols.Symbol2", EndSymbol},
    "Symbols.SymbolMode:enum.SymbolReversal:Auto",
    {"Foreshortened", Foreshortened, InRadius},
    "ExtensionLine.Color:color:0 0 0",
    "ExtensionLine.Thickness:int:1",
    "ExtensionLine.SlantAngle:float:0.0",
    {"ExtensionLine.Left", ExtensionSide},
    {"ExtensionLine.Right", ExtensionSide},
    {"ExtensionLine.Funnel", Funnel, InDistance},
    {"AssociatedTexts.MainValue.Prefix:string:", InDistance | InAngle | InChamfer},
    {"AssociatedTexts.MainValue.Prefix:string:R", InRadius},
    {"AssociatedTexts.MainValue.Prefix:string:<DIAMETER>", InDiameter},
    "AssociatedTexts.MainValue.Suffix:string:",
    {"AssociatedTexts.MainValue", TextsAround},
    {"AssociatedTexts.DualValue", TextsAround},
    "Framing.FramedSubpart:enum.FrameElement:Value and tolerance and texts",
    "Framing.FramedGroup:enum.FrameGroup:Main value",
    "Framing.Frame:enum.Frame:None",
    "Framing.MainValueScoring:enum.DimScoring:All",
    "Framing.DualValueScoring:enum.DimScoring:All",
    {"Font", ShortFont},
    "Font.Color:color:0 0 0",
    "Font.Underline:enum.YesNo:No",
    "Font.Strikethrough:enum.YesNo:No",
    "Font.Overline:enum.YesNo:No",
    {"OneSymbolDiameter:enum.YesNo:No", InDiameter},
    {"Chamfer.DisplayType:enum.ChamferDisplayType:1 extension line", InChamfer},
    {"Chamfer.ValueFormat:enum.ChamferMode:Length * Length", InChamfer},
    {"Chamfer.SecondaryValueDisplayFormat.MainValue.Name:string:NUM.DIMM", InChamfer},
    {"Chamfer.SecondaryValueDisplayFormat.MainValue.DisplayedFactorNumber:int:1", InChamfer},
    {"Chamfer.SecondaryValueDisplayFormat.DualValue.Name:string:NUM.DIMM", InChamfer},
    {"Chamfer.SecondaryValueDisplayFormat.DualValue.DisplayedFactorNumber:int:1", InChamfer},
};
// Does not draw on the table of the other dimensions. It is laid out like DatumFeature and
// DatumTarget: orientation, angle, anchor and display at the top level, then a short font and a
// colour. A line added to Dimension therefore has no effect here.
const StandardLines CoordinateDimension = {
    "OrientationReference:enum.TextOrientation:Sheet",
    "Angle:float:0.0",
    "AnchorPoint:enum.AnchorPoint:Top left",
    "Display:enum.TextDisplay:Show value",
    {"Font", ShortFont},
    "Graphic.Color:color:0 0 0",
};

// Annotations.

const StandardLines Text = {
    {"Font", Font},
    "Text.Frame:enum.Frame:None",
    "Text.AnchorPoint:enum.AnchorPoint:Top left",
    "Text.AnchorLine:enum.AnchorLine:Top or bottom",
    "Text.LineSpacing:float:0.0",
    "Text.LineSpacingMode:enum.LineSpacingMode:Bottom to top",
    "Text.Justification:enum.TextJustification:Left",
    "Text.WordWrap:float:0.0",
    "Text.OrientationReference:enum.TextOrientation:Sheet",
    "Text.Angle:float:0.0",
    "Text.Mirroring:enum.Mirroring:Auto flip",
    "Text.BackField:enum.YesNo:Yes",
    "Text.SuperscriptOffset:float:72.50",
    "Text.SuperscriptSize:float:60.40",
    "Text.SubscriptOffset:float:27.72",
    "Text.SubscriptSize:float:60.40",
    "Text.DisplayUnit:enum.YesNo:Yes",
    "Text.ApplyScale:enum.YesNo:No",
    {"Graphic", Graphic},
    "Leader.Symbol:enum.ArrowEndType:Automatic",
    "Leader.Delta:float:3.0",
    "Leader.AnchorPoint:int:0",
    "Leader.StandardBehavior:enum.YesNo:Yes",
};
// The text settings lie under "Cells", while anchor, orientation and angle concern the table as a
// whole. Offsets and sizes of superscripts and subscripts repeat the numbers of Text, and nothing
// ties the two together, so a change has to be made in both. The leader's Delta is 0.0 here
// against 3.0 in Text.
const StandardLines Table = {
    {"Cells.Font", Font},
    "Cells.LineSpacing:float:0.0",
    "Cells.LineSpacingMode:enum.LineSpacingMode:Bottom to top",
    "Cells.BackField:enum.YesNo:Yes",
    "Cells.SuperscriptOffset:float:72.50",
    "Cells.SuperscriptSize:float:60.40",
    "Cells.SubscriptOffset:float:27.72",
    "Cells.SubscriptSize:float:60.40",
    "Cells.DisplayUnit:enum.YesNo:Yes",
    "Cells.HorizontalAlignment:enum.TextHAlignment:Left",
    "Cells.VerticalAlignment:enum.TextVAlignment:Top",
    "Cells.HorizontalMargin:float:1.0",
    "Cells.VerticalMargin:float:0.5",
    "AnchorPoint:enum.AnchorPoint:Top left",
    "OrientationReference:enum.TextOrientation:Sheet",
    "Angle:float:0.0",
    {"Graphic", Graphic},
    "Leader.Symbol:enum.ArrowEndType:Automatic",
    "Leader.Delta:float:0.0",
    "Leader.AnchorPoint:int:0",
    "Leader.StandardBehavior:enum.YesNo:Yes",
};
// The condition is ForANSI alone, not ForANSIAndASME as in EndSymbol: ASME goes with ISO and JIS
// here and gets the white filled square, and just ANSI has no symbol at the leader.
const StandardLines DatumFeature = {
    "OrientationReference:enum.TextOrientation:Sheet",
    "Angle:float:0.0",
    "AnchorPoint:enum.AnchorPoint:Top left",
    "Display:enum.TextDisplay:Show value",
    {"Leader.Symbol:enum.ArrowEndType:None", ForANSI},
    {"Leader.Symbol:enum.ArrowEndType:WhiteFilledSquare", ForAllBut(ForANSI)},
    {"Font", ShortFont},
    "Graphic.Color:color:0 0 0",
};
// Starts like DatumFeature but has no leader lines and so nothing that depends on the standard.
const StandardLines DatumTarget = {
    "Diameter:enum.YesNo:No",
    "OrientationReference:enum.TextOrientation:Sheet",
    "Angle:float:0.0",
    "AnchorPoint:enum.AnchorPoint:Top left",
    "Display:enum.TextDisplay:Show value",
    {"Font", ShortFont},
    "Graphic.Color:color:0 0 0",
};
// Extends the short font by two members instead of taking the full group. Two numbers differ from
// the neighbouring styles and should not be evened out by mistake: Font.Spacing is 20.0, where
// Font, Balloon and WeldingSymbol have 0.0, and Leader.AnchorPoint is 1, where Text and Table have
// 0.
const StandardLines Tolerance = {
    "Type:enum.ToleranceType:Circularity",
    "Value:string:",
    "UpperText:string:",
    "LowerText:string:",
    {"Font", ShortFont},
    "Font.Ratio:float:100.0",
    "Font.Spacing:float:20.0",
    "Text.AnchorPoint:enum.AnchorPoint:Top left",
    "Text.OrientationReference:enum.TextOrientation:Sheet",
    "Text.Angle:float:0.0",
    {"Graphic", Graphic},
    "Leader.Symbol:enum.ArrowEndType:Automatic",
    "Leader.Delta:float:0.0",
    "Leader.AnchorPoint:int:1",
};
// ShortFont and the seven lines after it add up to the members of Font except the colour, so
// putting Font in their place would add "Font.Color" to the style. This is the one style here
// whose frame starts as something other than "None", and its anchor line is "Global", where Text
// has "Top or bottom".
const StandardLines Balloon = {
    {"Font", ShortFont},
    "Font.Underline:enum.YesNo:No",
    "Font.Ratio:float:100.0",
    "Font.Slant:float:0.0",
    "Font.Spacing:float:0.0",
    "Font.Pitch:enum.FontPitch:Fixed",
    "Font.Strikethrough:enum.YesNo:No",
    "Font.Overline:enum.YesNo:No",
    "Text.Frame:enum.Frame:Circle",
    "Text.AnchorPoint:enum.AnchorPoint:Top left",
    "Text.AnchorLine:enum.AnchorLine:Global",
    "Text.OrientationReference:enum.TextOrientation:Sheet",
    "Text.Angle:float:0.0",
    "Text.Mirroring:enum.Mirroring:Auto flip",
    "Text.ApplyScale:enum.YesNo:No",
    "Text.Display:enum.TextDisplay:Show value",
    {"Graphic", Graphic},
    "Leader.Symbol:enum.ArrowEndType:Automatic",
};
// Anchored at the bottom centre, unlike the other annotations here, which start from the top left.
// Type, mode and contact each have an enumeration of their own, so the same text may not be valid
// in another of them.
const StandardLines RoughnessSymbol = {
    "Type:enum.RoughnessType:Basic",
    "Mode:enum.RoughnessMode:None",
    "Contact:enum.RoughnessContact:With specifications",
    "AnchorPoint:enum.AnchorPoint:Bottom center",
    "Graphic.Color:color:0 0 0",
    {"Font", ShortFont},
};
// The members ending in 1 and 2 are two equal sets of five: length, size, welding type, surface
// shape and finishing method. A member added to one set belongs in the other too. Both sets start
// with "None" for the three enumerated values, so no weld is preset on either side.
const StandardLines WeldingSymbol = {
    "Length1:string:",
    "Size1:string:",
    "WeldingType1:enum.WeldingSymbol:None",
    "SurfaceShape1:enum.SurfaceShape:None",
    "FinishingMethod1:enum.FinishingMethod:None",
    "Length2:string:",
    "Size2:string:",
    "WeldingType2:enum.WeldingSymbol:None",
    "SurfaceShape2:enum.SurfaceShape:None",
    "FinishingMethod2:enum.FinishingMethod:None",
    "Reference:string:",
    "FieldWeld:enum.YesNo:No",
    "AllAround:enum.YesNo:No",
    "ReferenceLine:enum.UpDown:Down",
    "Text.Frame:enum.Frame:None",
    "Text.OrientationReference:enum.TextOrientation:Sheet",
    "Text.Angle:float:0.0",
    {"Font", ShortFont},
    "Font.Ratio:float:100.0",
    "Font.Spacing:float:0.0",
    {"Graphic", Graphic},
    "Leader.Symbol:enum.ArrowEndType:Automatic",
};

// Dress-up and callouts.

const StandardLines AreaFill = {
    "Pattern:string:STD 5",
};
// Shared by the styles AxisLine, CenterLine and Thread, so a change here reaches all three. Line
// type 4 is the dash-dotted one of the line type table: 7.0 drawn, 1.0 open, 1.0 drawn, 1.0 open.
const StandardLines Axis = {
    "Graphic.Color:color:0 0 0",
    "Graphic.Linetype:int:4",
    "Graphic.Thickness:int:1",
    "OverRunAuto:enum.YesNo:Yes",
    "OverRunLength:float:0.0",
};
// The ends are independent: the head starts with the automatic symbol, the tail with none. Both
// values come from the enumeration built in EndSymbolNames.
const StandardLines Arrow = {
    "Graphic.Color:color:0 0 0",
    "Graphic.Linetype:int:1",
    "Graphic.Thickness:int:1",
    "HeadSymbol:enum.ArrowEndType:Automatic",
    "TailSymbol:enum.ArrowEndType:None",
};
// Serves projection and section callouts. A projection gets a continuous profile and corners of
// thickness 1; a section gets the dash-dotted line type 4 and corners of thickness 4, while the
// profile's thickness is 1 for both. The attachment depends on the standard instead: "Head" for
// ISO, "Tail" for the rest. The commas in the Type value are part of a single text, since the
// texts of an enumeration are parted by |.
const StandardLines Callout = {
    "ViewScaleDependant:enum.YesNo:Yes",
    "Type:enum.CalloutTypes:Lines, corners and arrows",
    {"Profile.LineType:int:1", InProjection},
    {"Profile.LineType:int:4", InSection},
    "Profile.Thickness:int:1",
    {"Corners.Thickness:int:1", InProjection},
    {"Corners.Thickness:int:4", InSection},
    "Corners.Length:float:5.0",
    {"Attachment:enum.AttachmentToCallout:Head", ForISO},
    {"Attachment:enum.AttachmentToCallout:Tail", ForAllBut(ForISO)},
    "Arrows.Length:float:20.0",
    "Arrows.Head.Angle:float:22.5",
    "Arrows.Head.Type:enum.CalloutArrowHeadType:Simple arrow",
    "Arrows.Head.Length:float:3.0",
    "Color:color:0 0 0",
    {"Text.Font", Font},
    "Text.Frame:enum.Frame:None",
};
// Has no profile or corners, so line type and thickness stand at the top level instead of under
// "Profile". The head is a closed arrow, where Callout has a simple one; angle and length are the
// same.
const StandardLines DetailCallout = {
    "Type:enum.DetailCalloutTypes:Leader text",
    "LineType:int:1",
    "Thickness:int:1",
    "Arrows.Head.Angle:float:22.5",
    "Arrows.Head.Type:enum.CalloutArrowHeadType:Closed arrow",
    "Arrows.Head.Length:float:3.0",
    {"Text.Font", Font},
    "Text.Frame:enum.Frame:None",
};

// Ties the name of a style to its lines. Several rows may share one table and differ in the
// condition, which then selects among the lines of that table.
struct Style {
  const char* kind;
  StandardLines lines;
  unsigned condition = Always;  // holds while this style is written
};
// Built from the tables above and therefore placed after them. The styles are added in this order.
// A new kind of dimension needs a row here with its own condition, and in Dimension a prefix line
// for which that condition holds.
const Style Styles[] = {
    {"Sheet", Sheet},
    {"ConstructionPoint", ConstructionPoint},
    {"ConstructionCurve", ConstructionCurve},
    {"Point", Point},
    {"Curve", Curve},
    {"DistanceLengthDimension", Dimension, InDistance},
    {"AngleDimension", Dimension, InAngle},
    {"RadiusDimension", Dimension, InRadius},
    {"DiameterDimension", Dimension, InDiameter},
    {"ChamferDimension", Dimension, InChamfer},
    {"CoordinateDimension", CoordinateDimension},
    {"Text", Text},
    {"Table", Table},
    {"DatumFeature", DatumFeature},
    {"DatumTarget", DatumTarget},
    {"Tolerance", Tolerance},
    {"Balloon", Balloon},
    {"RoughnessSymbol", RoughnessSymbol},
    {"WeldingSymbol", WeldingSymbol},
    {"AreaFill", AreaFill},
    {"AxisLine", Axis},
    {"CenterLine", Axis},
    {"Thread", Axis},
    {"Arrow", Arrow},
    {"ProjectionCallout", Callout, InProjection},
    {"SectionCallout", Callout, InSection},
    {"DetailCallout", DetailCallout},
};

// clang-format on

}  // namespace

// The styles and the patterns refer to these enumerations by name, such as "enum.YesNo", so a name
// or text changed here must be changed in the lines that use it.
void AppendStyleEnums(StandardEditor& editor) { editor.AddEnumerations(Enumerations); }

// Adds the Styles node first and then each row of the table. The row's condition goes along with
// its lines, so that AddStyle can tell, for example, which of the Dimension lines belong to an
// angle.
void AppendStyles(StandardEditor& editor) {
  editor.Add("Root", {{"Styles", Always, 1}});
  for (const Style& style : Styles) editor.AddStyle(style.kind, style.lines, style.condition);
}

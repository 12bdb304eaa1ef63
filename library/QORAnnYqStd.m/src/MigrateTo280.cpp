// The migrations to the versions 170 to 280.
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/DefaultContent.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/EngineeringSymbols.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/UpgradeSteps.h"

namespace {

// clang-format off

const StandardLines Welding200 = {
    "WeldingStaggeredDisplay:enum.WeldingStaggeredMode:Usual",
    "WeldingStaggeredDisplayOffset:float:5.0",
    {"WeldingDisplay:enum.WeldingSystemDisplay:System-A", ForISO},
};
// Each indicator is listed twice under opposite conditions, so a standard matches just one line of
// each pair: Yes for ISO and JIS, No for the rest. A new indicator needs both lines, or some
// standards would lack the value.
const StandardLines Indicators200 = {
    {"IntersectionPlane:enum.YesNo:Yes", ForISOAndJIS},
    {"OrientationPlane:enum.YesNo:Yes", ForISOAndJIS},
    {"CollectionPlane:enum.YesNo:Yes", ForISOAndJIS},
    {"DirectionFeature:enum.YesNo:Yes", ForISOAndJIS},
    {"IntersectionPlane:enum.YesNo:No", ForAllBut(ForISOAndJIS)},
    {"OrientationPlane:enum.YesNo:No", ForAllBut(ForISOAndJIS)},
    {"CollectionPlane:enum.YesNo:No", ForAllBut(ForISOAndJIS)},
    {"DirectionFeature:enum.YesNo:No", ForAllBut(ForISOAndJIS)},
};

const StandardLines Welding220 = {
    "Overrun:float:1.0",
    "FlagParameter.Parameter1:float:1.5",
    "FlagParameter.Parameter2:float:0.5",
    "FlagParameter.Parameter3:float:0.8",
};
// The record type behind the vector patterns. Migrate420To29n421 adds it before the patterns,
// since their records are made with this type name.
const StandardLines VectorType220 = {
    "Name:string:vector",
    "description:string:0, 0, 0, 0, 10, 0;90, 0, 0, 0, 10, 0",
    "scale:float:1.0",
    "angle:float:0.0",
    "color:int:255",
    "lineType:int:1",
    "thickness:int:1",
    "fixedAngle:int:0",
};
// The description starts with the pattern's own name after an asterisk, followed by groups of
// numbers between semicolons, four of them here. The fields missing from this list come from
// Vector220.
const StandardLines Wall220 = {
    "Name:string:wall_1",
    "description:string:*wall_1; 0, 0, 0, 8, 8, 15.625, -.375; 0, -8, .375, 8, 8, 15.625, -.375; "
    "90, 0, 0, 8, 8, -8.375, 7.625; 90, -0.375, 0, 8, 8, -8.375, 7.625",
    "scale:float:1.0",
};
const StandardLines Grass220 = {
    "Name:string:Grass_1",
    "description:string:*Grass_1; 90 0 0 .707106781 .707106781 .1875 -1.226713563; 45 0 0 0 1 .1875 -.8125; "
    "135 0 0 0 1 .1875 -.8125",
    "scale:float:10.0",
};
const StandardLines Honeycomb220 = {
    "Name:string:Honeycomb_1",
    "description:string:*Honeycomb_1; 0 0 0 1.875 1.08253175 1.25 -2.5; 120 0 0 1.875 1.08253175 1.25 -2.5; "
    "60 0 0 1.875 1.08253175 -2.5 1.25",
    "scale:float:10.0",
};
// What the wall, grass and honeycomb patterns have in common. It is applied to each of them after
// its own Name, description and scale.
const StandardLines Vector220 = {
    "angle:float:0.0",
    "color:int:255",
    "linetype:int:1",
    "thickness:int:1",
    "fixedAngle:int:0",
};

const StandardLines IndicatorEdge230 = {
    "LeaderVertSpace:float:3.0",
    "Offset1:float:0.2",
    "Offset2:float:0.2",
    "Offset3:float:0.3",
};
// These lists replace the old enumerations for ISO and JIS, which are deleted first, so they must
// be complete. That is why Consumable, Transparency, Overlay and EdgeCommon, already added by
// Migrate419To28n420, are listed again.
const StandardLines Enumerations230 = {
    {"WeldingSymbol:None|SquareWelding|VGrooveWelding|HVGrooveWelding|YGrooveWelding|HYGrooveWelding|UGrooveWelding"
     "|HUGrooveWelding|FilletWelding|CFlangeWelding|EFlangeWelding|HVFlareWelding|SpotWelding|BackWelding"
     "|HVOGrooveWelding|VOGrooveWelding|PlugWelding|MRWelding|MWelding|RechargeWelding|SpotJISWelding|EdgeWelding"
     "|Consumable|Transparency|Overlay|EdgeCommon|MeltThruWelding",
     Always, 19},
    {"SurfaceShape:None|Flat|Convex|Concave|Smooth", Always, 20},
    {"FinishingMethod:None|Chipping|Machining|Rolling|X|P|EqualTo|Perpendicular", Always, 21},
};

// Jog and Slope are used by two steps: Migrate422To31n423 puts them under the dress-up symbols,
// and Migrate423To32n424 puts them under the dimensions. A changed value here affects both.
const StandardLines Jog = {"LeftWidth:float:5", "RightWidth:float:5", "Height:float:10"};
const StandardLines Slope = {"Width:float:5", "Height:float:5", "Contour:string:Open"};

// Shared by the styles of dimensions, annotations and transition surfaces, which reach it through
// AddWitnessLine.
const StandardLines WitnessLine = {"Color:color:0 0 0", "Linetype:int:3", "Thickness:int:1"};

// What stands on an edge or surface: indicators of edges and of transitions.
const StandardLines EdgeStyle = {
    "Text.AnchorPoint:enum.AnchorPoint:Bottom center",
    "Text.AnchorLine:enum.AnchorLine:Symbol",
    "Text.Blanking:enum.BlankProp:AreaFill",
    "Text.OrientationReference:enum.TextOrientation:Sheet",
    "Text.Angle:float:0.0",
    "Text.LineSpacing:float:0.0",
    "Graphic.Color:color:",
    "Graphic.Linetype:int:1",
    "Graphic.Thickness:int:1",
    "Font.Name:string:",
    "Font.Bold:enum.YesNo:No",
    "Font.Italic:enum.YesNo:No",
    "Font.Size:float:3.5",
    "Font.Ratio:float:100.0",
    "Font.Spacing:float:0.0",
    "Leader.Symbol:enum.ArrowEndType:Automatic",
};

const StandardLines SymbolSizes250 = {
    {"Root.DressUp.Symbols.Circle.Diameter:3", ForISO},
    {"Root.DressUp.Symbols.FilledCircle.Diameter:3", ForISO},
    {"Root.DressUp.Symbols.SymetricCircle.Diameter:3", ForISO},
    {"Root.DressUp.Symbols.CrossCircle.Diameter:3", ForISO},
    {"Root.DressUp.Symbols.Slash.Length:3", ForISO},
    {"Root.DressUp.Symbols.Triangle.Length:3", ForISO},
    {"Root.DressUp.Symbols.FilledTriangle.Length:3", ForISO},
    {"Root.DressUp.Symbols.Plus.Length:3", ForISO},
    {"Root.DressUp.Symbols.Cross.Length:3", ForISO},
    {"Root.DressUp.Symbols.Cross.Length:9.8995", ForANSIAndASME},
};

// Which symbols a roughness may have: the older ones, or those for lines and surfaces.
const StandardLines OldAuthorized280 = {
    "Rough_Basic:enum.AuthorizedMode:Authorized",
    "Rough_RemovalRequired:enum.AuthorizedMode:Authorized",
    "Rough_RemovalProhibited:enum.AuthorizedMode:Authorized",
    "Rough_Line:enum.AuthorizedMode:Not Authorized",
    "Rough_LineRemovalRequired:enum.AuthorizedMode:Not Authorized",
    "Rough_LineRemovalProhibited:enum.AuthorizedMode:Not Authorized",
    "Rough_Surface:enum.AuthorizedMode:Not Authorized",
    "Rough_SurfaceRemovalRequired:enum.AuthorizedMode:Not Authorized",
    "Rough_SurfaceRemovalProhibited:enum.AuthorizedMode:Not Authorized",
};
// The exact opposite of OldAuthorized280 over the same nine symbols. A symbol added to one list
// belongs in the other too, as a standard receives only one of them.
const StandardLines NewAuthorized280 = {
    "Rough_Basic:enum.AuthorizedMode:Not Authorized",
    "Rough_RemovalRequired:enum.AuthorizedMode:Not Authorized",
    "Rough_RemovalProhibited:enum.AuthorizedMode:Not Authorized",
    "Rough_Line:enum.AuthorizedMode:Authorized",
    "Rough_LineRemovalRequired:enum.AuthorizedMode:Authorized",
    "Rough_LineRemovalProhibited:enum.AuthorizedMode:Authorized",
    "Rough_Surface:enum.AuthorizedMode:Authorized",
    "Rough_SurfaceRemovalRequired:enum.AuthorizedMode:Authorized",
    "Rough_SurfaceRemovalProhibited:enum.AuthorizedMode:Authorized",
};

// clang-format on

constexpr std::initializer_list<const char*> Annotations = {
    "CoordinateDimension", "Text",    "Table",         "DatumFeature",    "DatumTarget",
    "Tolerance",           "Balloon", "IndicatorEdge", "RoughnessSymbol", "WeldingSymbol"};

// Falls back to white when the standard has no view color, so that colors derived from it are not
// left empty.
std::string ViewColor(const StandardEditor& editor) {
  const std::string color = editor.Text("Root.General.SheetColors.View.Color");
  return color.empty() ? "255 255 255 " : color;
}

// The kind is the name of a style node: "Text" leads to Root.Styles.Text.Default, below which the
// group WitnessLine is added.
void AddWitnessLine(StandardEditor& editor, const std::string& kind) {
  editor.Add("Root.Styles." + kind + ".Default", {{"WitnessLine", WitnessLine}});
}

// Works one level deeper than AddWitnessLine, in the Leader group of the default style.
void AddLeaderBlanking(StandardEditor& editor, const std::string& kind) {
  editor.Add("Root.Styles." + kind + ".Default.Leader", {"BlankingBoundingBox:enum.YesNo:Yes"});
}

// Creates the default style of a kind from EdgeStyle and then completes it. The style has to come
// first, because the two later calls address paths inside it. Only the leader delta differs
// between the callers: 3.0 for IndicatorEdge and 0.0 for TransitionSurface.
void AddEdgeStyle(StandardEditor& editor, const std::string& kind, int position, const std::string& leaderDelta) {
  editor.AddStyle(kind, EdgeStyle, Always, position);
  const std::string style = "Root.Styles." + kind + ".Default";
  editor.Add(style, {"Leader.Delta:float:" + leaderDelta});
  // EdgeStyle leaves the color empty. It is taken from the default text style, so the new style
  // matches the texts of the same standard.
  editor.Set(style + ".Graphic.Color", editor.Text("Root.Styles.Text.Default.Graphic.Color"));
}

// Goes through the columns of the default bill of material and adapts them by name: some widths
// are set, one column is renamed and the weight is dropped. Columns with other names stay as they
// are.
void RepairBomProperties(StandardEditor& editor) {
  const StandardNode properties = editor.Node("Root.Styles.BillOfMaterial.Default.Properties");
  // The count is read again on each pass because the loop may delete nodes. Without a properties
  // node the loop does not start.
  for (int i = 0; properties && i < properties->GetNumOfNode(); ++i) {
    const StandardNode property(properties->GetNode(i));
    const std::string name = RecordValue(*property, "Name");
    if (name == "ItemNumber" || name == "Quantity") {
      SetRecordValue(*property, "Width", "25");
    } else if (name == "PLM_ExternalID") {
      // After the renaming the column no longer matches this branch, so a second run would leave
      // it alone.
      SetRecordValue(*property, "Name", "V_Name");
      SetRecordValue(*property, "Width", "80");
    } else if (name == "V_description") {
      SetRecordValue(*property, "Width", "90");
    } else if (name == "Weight") {
      // The index steps back because the following column moves into the freed place. If Weight is
      // at 2, i becomes 1 and then 2 again, which is now the column that was at 3. Without this,
      // that column would be skipped.
      properties->DeleteSubNode(i--);
    }
  }
}

// A second style for exact dimensions, whose values stand in a frame.
void AddFramedDimensionStyles(StandardEditor& editor) {
  // The name depends on the family of the standard: TED for ISO and JIS, BasicDimension otherwise.
  // AddCurvilinearLengthDimensionStyle relies on the name TED.
  const std::string name = editor.Holds(ForISOAndJIS) ? "TED" : "BasicDimension";
  for (const char* kind : MeasuredDimensions) {
    const std::string styles = std::string("Root.Styles.") + kind, style = styles + "." + name;
    // The new style starts as a full copy of the default one, so only the differences are set
    // below. A kind that cannot be copied is passed over and the others still get their style.
    if (!editor.Copy(styles + ".Default", styles, name)) continue;
    if (editor.Holds(ForISOAndJIS)) {
      // Only ISO and JIS get here, so the second value, 2.5, is the one for JIS.
      editor.Set(style + ".Value.OffsetY", editor.Holds(ForISO) ? "4.0" : "2.5");
      // A chamfer is framed with its texts.
      editor.Set(style + ".Framing.FramedSubpart",
                 kind == std::string("ChamferDimension") ? "Value and tolerance and texts" : "Value");
      editor.Set(style + ".Framing.FramedGroup", "Both values separately");
    }
    // The frame itself is common to all families, whereas its parts and groups are set only for
    // ISO and JIS.
    editor.Set(style + ".Framing.Frame", "Rectangle");
  }
}

// Derives the style for curvilinear lengths from the one for distances, with everything earlier
// steps have put there, such as the witness line and, where it was made, the framed style. It
// therefore has to run after those steps.
void AddCurvilinearLengthDimensionStyle(StandardEditor& editor) {
  // If the copy fails, the symbol settings at the end are left unchanged too.
  if (AnnFails(editor.Copy("Root.Styles.DistanceLengthDimension", "Root.Styles", "CurvilinearLengthDimension", 7)))
    return;
  if (editor.Holds(ForISOAndJIS)) {
    // The prefix is set in both styles, as the framed one is a separate copy and takes nothing
    // from Default afterwards.
    for (const char* style : {"Default", "TED"}) {
      editor.Set(std::string("Root.Styles.CurvilinearLengthDimension.") + style + ".AssociatedTexts.MainValue.Prefix",
                 "<LINEPROFILE>");
    }
  }
  editor.Change({{"Root.Dimension.CurvilinearLengthSymbol.STDDimDisplayArcSymbol:1", ForISOAndJIS},
                 {"Root.Dimension.CurvilinearLengthSymbol.STDDimDisplayArcSymbol:2", ForANSIAndASME}});
}

}  // namespace

// Brings in positions for patterns and closes with the version number. The version node is deleted
// and added again as the last step, so anything new under Root has to be added before it.
void Migrate214To24n215(StandardEditor& editor) {
  editor.Add("Root.General.SheetColors", {"3DDesign.Color:color:" + ViewColor(editor)});
  // The types are extended before the records. 100 is the value given in the type, while the
  // hatching records get their own numbers below.
  for (const char* type : {"colorings", "hatchings", "dottings"}) {
    editor.Add(std::string("TypeDef.") + type, {"Position:int:100"});
  }
  editor.Change({{"Root.Styles.DatumTarget.Default.Leader.Symbol:Cross", ForANSIAndASME},
                 {"Root.Dimension.SYMBCrossSide:9.8995", ForANSIAndASME}});
  int hatching = 0;
  // Numbers the hatchings in the order in which they are visited. The counter is raised before
  // use, so the first one gets 1, the second 2. Colorings and dottings are not numbered here.
  editor.ForEachRecord("Root.Patterns.hatching", "hatchings", [&](QORAnnStandardXMLNode& record, int) {
    AddRecordValue(record, QORAnnStandardXMLValue::Integer, "Position", std::to_string(++hatching));
  });

  // The version closes the content.
  editor.Delete({"Root.Version"});
  editor.Add("Root", {"Version:int:170"});
}

// The type gets its new fields before the symbols are upgraded. As in the later steps, the upgrade
// of the symbols runs only when an existing standard is being updated, and the number passed is
// the version this step leads to.
void Migrate215To24n216(StandardEditor& editor) {
  editor.Add("TypeDef.EngineeringSymbol", {"ToleranceValue:string:No", "DatumReference:string:No", "Notes:string:No"});
  AddSymbolUsage(editor);
  if (editor.Holds(WhenUpdating)) UpgradeEngineeringSymbols(editor, 180);
}

void Migrate216To25n417(StandardEditor& editor) {
  editor.Add("TypeDef.FrameDef", {"Pos:int:0"});
  // The type alone would give 0 for Pos. Each frame receives the place that the iteration reports
  // for it, so their order is kept in the data.
  editor.ForEachRecord("Root.Frames", "FrameDef", [](QORAnnStandardXMLNode& frame, int place) {
    AddRecordValue(frame, QORAnnStandardXMLValue::Integer, "Pos", std::to_string(place));
  });
  // Full style names are listed here because Text has two styles with a frame, Default and
  // ViewText.
  for (const char* style : {"Text.Default", "Text.ViewText", "Balloon.Default", "WeldingSymbol.Default",
                            "ProjectionCallout.Default", "SectionCallout.Default", "DetailCallout.Default"}) {
    editor.Add(std::string("Root.Styles.") + style + ".Text.Frame", {"FrameName:string:"});
  }
  if (editor.Holds(WhenUpdating)) UpgradeEngineeringSymbols(editor, 190);
}

void Migrate417To27n419(StandardEditor& editor) {
  // The enumerations come before the values that refer to them. WeldingSystemDisplay is limited to
  // ISO here and in Welding200. The two conditions must stay alike, or a value would name an
  // enumeration that the standard does not have.
  editor.AddEnumerations(
      {"WeldingStaggeredMode:Usual|Alternative", {"WeldingSystemDisplay:System-A|System-B", ForISO}});
  editor.Add("Root.Annotation", {{"Welding", Welding200}, {"Tolerance.AuxiliaryFeatureIndicators", Indicators200}});
}

void Migrate419To28n420(StandardEditor& editor) {
  editor.Add("Root.Styles.Table.Default", {"Mirroring:enum.Mirroring:Auto flip"});
  editor.Add("Root.Styles.Arrow.Default", {"ApplyScaleOnExtremities:enum.YesNo:No"});
  for (const char* kind : {"Text", "Balloon"}) {
    // The fill starts in the color of the view, so it blends with the background once Fill is
    // turned on.
    editor.Add(std::string("Root.Styles.") + kind + ".Default.Text.Frame",
               {"Fill:enum.YesNo:No", "FillColor:color:" + ViewColor(editor)});
  }
  editor.Add("Root.Styles.Text.Default.Text.Frame", {"HorizontalMargin:float:2.0", "VerticalMargin:float:2.0"});
  editor.AddEnumerations({"WeldingSymbol:Consumable|Transparency|Overlay|EdgeCommon"});
}

void Migrate420To29n421(StandardEditor& editor) {
  editor.Add("Root.Annotation.Welding", Welding220);
  editor.Add("Root.Styles.DistanceLengthDimension.Default.Value", {"BrokenDistance:enum.YesNo:No"});
  // The order matters: first the record type, then the node that holds the patterns, then the
  // records themselves.
  editor.AddRecordType("vector", VectorType220);
  editor.Add("Root.Patterns", {"vector"});
  for (const StandardLines& pattern : {Wall220, Grass220, Honeycomb220}) {
    editor.AddRecord("Root.Patterns.vector", "vector", pattern);
    // Each pattern is completed right after it was added, before the next one follows.
    editor.ExtendRecord("Root.Patterns.vector", "vector", Vector220);
  }
  if (editor.Holds(WhenUpdating)) UpgradeEngineeringSymbols(editor, 220);
}

void Migrate421To30n422(StandardEditor& editor) {
  AddEdgeStyle(editor, "IndicatorEdge", 18, "3.0");
  editor.Add("Root.Annotation", {{"IndicatorEdge", IndicatorEdge230}});
  // The style and the indicator values above are for every standard, while the rest of this step
  // applies only to an update.
  if (!editor.Holds(WhenUpdating)) return;
  UpgradeEngineeringSymbols(editor, 230);
  if (editor.Holds(ForISOAndJIS)) {
    // Deleting first makes the new lists replace the old ones instead of adding to them. Other
    // families keep their enumerations.
    editor.Delete({"Enum.WeldingSymbol", "Enum.SurfaceShape", "Enum.FinishingMethod"});
    editor.AddEnumerations(Enumerations230);
  }
}

void Migrate422To31n423(StandardEditor& editor) {
  editor.Delete({"Root.Styles.IndicatorEdge.Default.Text.LineSpacingMode"});
  // The existing roughness settings are changed for ISO and JIS, whereas ANSI and ASME receive a
  // new one. A standard that is not being updated gets neither.
  if (editor.Holds(WhenUpdating)) {
    editor.Change({{"Root.Annotation.Roughness.Layout.CutOff:Not Authorized", ForISOAndJIS},
                   {"Root.Annotation.Roughness.Layout.Max:Not Authorized", ForISOAndJIS},
                   {"Root.Annotation.Roughness.Layout.Min:Not Authorized", ForISOAndJIS}});
    editor.Add("Root.Annotation.Roughness.Layout",
               {{"SecondRequirement:enum.AuthorizedMode:Not Authorized", ForANSIAndASME}});
    UpgradeEngineeringSymbols(editor, 240);
  }
  // Only a temporary place: the next step deletes both nodes here and adds them under
  // Root.Dimension.
  editor.Add("Root.DressUp.Symbols", {{"Jog", Jog}, {"Slope", Slope}});
}

void Migrate423To32n424(StandardEditor& editor) {
  editor.AddEnumerations({"BlankRemoveStrike:DoNotDisplay"});
  // Dimensions and annotations share the same witness line. TransitionSurface is in neither list
  // and gets its own in Migrate425To34n426, where its style is created.
  for (const char* kind : MeasuredDimensions) AddWitnessLine(editor, kind);
  for (const char* kind : Annotations) AddWitnessLine(editor, kind);

  // Jogs and slopes belong to dimensions.
  editor.Delete({"Root.DressUp.Symbols.Slope", "Root.DressUp.Symbols.Jog"});
  // The new nodes start with the values of Jog and Slope above, not with those at the old place.
  editor.Add("Root.Dimension", {{"Jog", Jog}, {"Slope", Slope}});
  if (editor.Holds(WhenUpdating)) editor.Change(SymbolSizes250);

  AddNumericalFormats(editor);
  // The tolerance formats are extended again in the next step, then with 260.
  AddToleranceFormats(editor, 250);
}

void Migrate424To33n425(StandardEditor& editor) {
  editor.Add("Root.General.SheetColors.View background",
             {"InnerFrameColor:color:239 240 245", "EditionColor:color:169 169 169"});
  // The enumeration must be there before TextPosition refers to it in the two callout styles.
  editor.AddEnumerations({"TextAttachmentMode:ArrowSide|Outside|Arrow|ArrowMiddle"});
  for (const char* kind : {"SectionCallout", "ProjectionCallout"}) {
    editor.Add(std::string("Root.Styles.") + kind + ".Default.Text",
               {"TextPosition:enum.TextAttachmentMode:ArrowSide"});
  }
  // The first two lines have the same path but exclude each other, so a standard gets one frame at
  // most: a rectangle for ISO and JIS, a square for ANSI and ASME. The frame name is added in
  // either case.
  editor.Add("Root.Styles.DatumFeature.Default", {{"Text.Frame:enum.Frame:Rectangle", ForISOAndJIS},
                                                  {"Text.Frame:enum.Frame:Square", ForANSIAndASME},
                                                  "Text.Frame.FrameName:string:"});
  if (!editor.Holds(WhenUpdating)) return;

  // For ISO alone. JIS, which often goes along with it in these steps, keeps its blanking.
  if (editor.Holds(ForISO)) {
    for (const char* kind : MeasuredDimensions) {
      const std::string line = std::string("Root.Styles.") + kind + ".Default.ExtensionLine.";
      editor.Set(line + "Left.Blanking", "1.04");
      editor.Set(line + "Right.Blanking", "1.04");
    }
  }
  UpgradeEngineeringSymbols(editor, 260);
  RepairBomProperties(editor);
  // Without a known family there is no basis for choosing between TED and BasicDimension, so such
  // a standard gets no framed styles.
  if (!editor.Holds(ForUnknown)) AddFramedDimensionStyles(editor);
  AddToleranceFormats(editor, 260);
}

void Migrate425To34n426(StandardEditor& editor) {
  if (editor.Holds(ForISO)) {
    // ISO gets the new type in its enumeration in any case, but the default style switches to it
    // only during an update. The enumeration comes first so that the value is a known one.
    editor.AddEnumerations({"RoughnessType:Line"});
    editor.Change({{"Root.Styles.RoughnessSymbol.Default.Values.Type:Line", WhenUpdating}});
  }
  AddEdgeStyle(editor, "TransitionSurface", 21, "0.0");
  // Has to follow AddEdgeStyle, which creates the default style that the witness line goes into.
  AddWitnessLine(editor, "TransitionSurface");
  if (editor.Holds(WhenUpdating)) UpgradeEngineeringSymbols(editor, 270);
}

void Migrate426To35n427(StandardEditor& editor) {
  if (editor.Holds(WhenUpdating)) UpgradeEngineeringSymbols(editor, 280);
  // The first entry creates the node for every standard and the next two fill it by family. A
  // standard of neither family keeps the node without these entries.
  editor.Add("Root.Annotation.Roughness", {{"SymbolType", Always, 2},
                                           {"SymbolType", OldAuthorized280, ForANSIAndASME},
                                           {"SymbolType", NewAuthorized280, ForISOAndJIS}});
  for (const char* kind : Annotations) AddLeaderBlanking(editor, kind);
  // Done separately because TransitionSurface is not among Annotations.
  AddLeaderBlanking(editor, "TransitionSurface");
  // Comes last, so the copy is taken from a distance style that has been through all the
  // migrations.
  AddCurvilinearLengthDimensionStyle(editor);
}

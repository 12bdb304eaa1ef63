// The steps that bring content up to version 60: what older standards never held, for the parent standard.
#include <algorithm>
#include <unordered_set>

#include "host/runtime/system.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/DefaultContent.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/UpgradeSteps.h"

namespace {

// clang-format off

const StandardLines FrameType2 = {
    "Name:string:XXX",
    "Type:int:0",
    "Behavior:int:0",
    "Length:float:0.0",
    "Height:float:0.0",
    "Radius:float:0.0",
    "Offset:float:0.0",
    "VerticalMargin:float:0.0",
    "HorizontalMargin:float:0.0",
};

// Lines with the same path need conditions that exclude each other, so that a parent standard gets
// a single value. ForAllBut gives the complement: LeaderGap is 2.0 for ANSI and ASME and 0.0 for
// the rest.
const StandardLines Root2 = {
    {"Annotation", Always, 4},
    {"Annotation.Text.LeaderGap:float:2.0", ForANSIAndASME},
    {"Annotation.Text.LeaderGap:float:0.0", ForAllBut(ForANSIAndASME)},
    "Annotation.Text.LeaderVertSpace:float:0.0",
    {"View", Always, 7},
    "View.Generation.ThicknessIndex:int:2",
};

const StandardLines Thread30 = {
    {"Thread", Always, 1},
    {"Thread.ThreadRepresentation:enum.ThreadRep:Arc circle", ForISO},
    {"Thread.ThreadRepresentation:enum.ThreadRep:Circle", ForAllBut(ForISO)},
};

// The defaults of a style in the new layout. RebuildRoughnessStyles overwrites by path what it can
// take from the old style, so a path renamed here must be renamed there as well. Others, such as
// Leader.Delta, stay as given.
const StandardLines RoughnessStyle40 = {
    "Values.Type:enum.RoughnessType:Basic",
    "Values.Mode:enum.RoughnessMode:None",
    "Values.SpecificationLine:enum.YesNo:Yes",
    "Values.AllAround:enum.YesNo:No",
    "Values.FirstRequirement:string:",
    "Values.SecondRequirement:string:",
    "Values.OtherRequirement:string:",
    "Values.ProductionMethod:string:",
    "Values.MachiningAllowance:string:",
    "Values.CutOff:string:",
    "Values.Max:string:",
    "Values.Min:string:",
    "Text.AnchorPoint:enum.AnchorPoint:Bottom center",
    "Text.AnchorLine:enum.AnchorLine:Symbol",
    "Text.Blanking:enum.YesNo:Yes",
    "Graphic.Color:color:0 0 0",
    "Graphic.Linetype:int:1",
    "Graphic.Thickness:int:1",
    "Font.Name:string:",
    "Font.Bold:enum.YesNo:No",
    "Font.Italic:enum.YesNo:No",
    "Font.Size:float:3.5",
    "Font.Ratio:float:100.0",
    "Font.Spacing:float:0.0",
    "Leader.Symbol:enum.ArrowEndType:Automatic",
    "Leader.Delta:float:5.0",
    "Leader.AnchorPoint:int:1",
};

// UpgradeTo40 replaces the LeaderGap of 0.5 and the LeaderVertSpace of 0 right after adding them,
// with the values that Root.Dimension has for texts.
const StandardLines Annotation40 = {
    {"Roughness.Layout.CutOff:enum.AuthorizedMode:Authorized", ForJIS},
    {"Roughness.Layout.CutOff:enum.AuthorizedMode:Not Authorized", ForAllBut(ForJIS)},
    {"Roughness.Layout.OtherRequirement:enum.AuthorizedMode:Authorized", ForJIS},
    {"Roughness.Layout.OtherRequirement:enum.AuthorizedMode:Not Authorized", ForAllBut(ForJIS)},
    "Roughness.Layout.Min:enum.AuthorizedMode:Authorized",
    "Roughness.Layout.Max:enum.AuthorizedMode:Authorized",
    "Roughness.LeaderGap:float:0.5",
    "Roughness.LeaderVertSpace:float:0",
};

// Where JIS has a value of its own, the remaining standards are named as ForISO | ForUnknown;
// where it has none, ForAllBut includes it. MoveArcSymbol then sets each value but
// STDDimDisplayArcSymbol from the older parameter of the same name, so a new line here may need an
// entry in its list.
const StandardLines CurvilinearLengthSymbol = {
    {"STDDimDisplayArcSymbol:int:1", ForANSIAndASME},
    {"STDDimDisplayArcSymbol:int:2", ForAllBut(ForANSIAndASME)},
    {"STDDimHeightArcSymbol:float:1.270", ForANSIAndASME},
    {"STDDimHeightArcSymbol:float:1.0", ForAllBut(ForANSIAndASME)},
    {"STDDimOffsetArcSymbol:float:1.270", ForANSIAndASME},
    {"STDDimOffsetArcSymbol:float:0.4", ForJIS},
    {"STDDimOffsetArcSymbol:float:1.0", ForISO | ForUnknown},
    "STDDimUnderlineModeArcSymbol:int:0",
    {"STDDimLengthArcSymbol:float:3.048", ForANSIAndASME},
    {"STDDimLengthArcSymbol:float:5.0", ForJIS},
    {"STDDimLengthArcSymbol:float:3.0", ForISO | ForUnknown},
    {"STDDimMinLengthArcSymbol:float:6.096", ForANSIAndASME},
    {"STDDimMinLengthArcSymbol:float:5.0", ForJIS},
    {"STDDimMinLengthArcSymbol:float:3.0", ForISO | ForUnknown},
    {"STDDimMaxLengthArcSymbol:float:8.890", ForANSIAndASME},
    {"STDDimMaxLengthArcSymbol:float:15.0", ForJIS},
    {"STDDimMaxLengthArcSymbol:float:10.0", ForISO | ForUnknown},
};
// Takes in CurvilinearLengthSymbol while it is being built, so that list has to be defined above:
// objects of one file are initialised in the order of their definitions.
const StandardLines Dimension40 = {
    {"CurvilinearLengthSymbol", CurvilinearLengthSymbol},
    "IntersectionPoint.INTPTPrintPoint:enum.YesNo:No",
    "IntersectionPoint.INTPTPointStyle:string:Default",
    "IntersectionPoint.INTPTShowLine:enum.YesNo:No",
    "IntersectionPoint.INTPTPrintLine:enum.YesNo:No",
    "IntersectionPoint.INTPTLineStyle:string:Default",
    {"DIMTolMultiAuto:int:1", Always, 20},
};

const StandardLines SheetColors60 = {
    "View.Color:color:255 255 255",
    "View.Graduated:enum.YesNo:No",
    "View background.Color:color:207 207 230",
    "View background.Graduated:enum.YesNo:No",
    "Detail.Color:color:255 255 255",
    "Detail.Graduated:enum.YesNo:No",
    "Detail background.Color:color:207 207 230",
    "Detail background.Graduated:enum.YesNo:No",
};

// AddSheetStyle writes the scale, projection method, position mode and format of each style, so
// just Orientation and DisplayFormat take effect as they stand here.
const StandardLines SheetStyle60 = {
    "GlobalScale:float.m.0.0:1.0",
    "ProjectionMethod:enum.ProjectionMethod:",
    "GenViewsPosMode:enum.GenViewsPosMode:",
    "Format:string:",
    "Orientation:enum.SheetOrientation:Landscape",
    "DisplayFormat:enum.YesNo:Yes",
};

const StandardLines DimensionsSystem60 = {
    "OffsetMode:enum.OffsetMode:Constant",
    "OffsetLinear:float:10.0",
    "OffsetRadial:float:15.0",
    "AlignCumulated:enum.TextHAlignment:Center",
    "AlignCumulatedOffset:float:0.0",
    "AlignStacked:enum.TextHAlignment:Center",
    "AlignStackedOffset:float:0.0",
    "AlignAddFunnel:enum.YesNo:Yes",
};

// Each list holds 30 texts to choose from, those that are empty free for the user, and then the default one.
struct ToleranceList {
  const char* name;
  std::initializer_list<const char*> texts;
  const char* preferred;
};
// The preferred text repeats one from the list, because the default is stored as a text of its own
// and not as an index.
constexpr ToleranceList ToleranceLists[] = {
    {"NumericalToleranceValues", {"+-0.05", "+-0.10", "+-0.15", "+-0.20", "+-0.25", "+-0.50"}, "+-0.10"},
    {"AlphanumericalToleranceValues", {"H6", "H7", "H8", "H9", "JS", "f7", "g6", "h6", "h7", "js"}, "H8"},
    {"BiAlphanumericalToleranceValues", {"H7/f7", "H8/f7", "H7/p6", "P7/h6"}, "H8/f7"},
    {"MultipleToleranceValues",
     {"H6()", "H7()", "H8()", "H9()", "JS()", "f7()", "g6()", "h6()", "h7()", "js()"},
     "H8()"},
};
// No row may have more texts than this: AddToleranceLists would add no empty ones, and the default
// would no longer be entry 31.
constexpr size_t ToleranceTexts = 30;

struct SheetFormat {
  // The sizes are texts because they are appended to lines such as "Width:float:". The width is
  // the longer side in every row, in keeping with the LandscapeByDefault that AddSheetFormats
  // writes.
  const char *name, *width, *height;  // millimetres
  unsigned condition;
};
// The order matters: the first row that holds gives the user's own sheet styles their format in
// ReplaceSheetStyles, which is A0 ISO, A0 JIS or A ANSI. No row is meant for an unknown parent
// standard.
const SheetFormat SheetFormats[] = {
    {"A0 ISO", "1189", "841", ForISO},
    {"A1 ISO", "841", "594", ForISO},
    {"A2 ISO", "594", "420", ForISO},
    {"A3 ISO", "420", "297", ForISO},
    {"A4 ISO", "297", "210", ForISO},
    {"B4 ISO", "354", "250", ForISO},
    {"B5 ISO", "257", "182", ForISO},
    {"C5 ISO", "229", "162", ForISO},
    {"A0 JIS", "1189", "841", ForJIS},
    {"A1 JIS", "841", "594", ForJIS},
    {"A2 JIS", "594", "420", ForJIS},
    {"A3 JIS", "420", "297", ForJIS},
    {"A4 JIS", "297", "210", ForJIS},
    {"B4 JIS", "354", "250", ForJIS},
    {"B5 JIS", "257", "182", ForJIS},
    {"C5 JIS", "229", "162", ForJIS},
    {"A ANSI", "279.40", "215.90", ForANSIAndASME},
    {"B ANSI", "431.80", "279.40", ForANSIAndASME},
    {"C ANSI", "558.80", "431.80", ForANSIAndASME},
    {"D ANSI", "863.60", "558.80", ForANSIAndASME},
    {"E ANSI", "1117.60", "863.60", ForANSIAndASME},
    {"F ANSI", "1016.00", "711.20", ForANSIAndASME},
    {"J U.S.Standard", "1219.20", "863.60", ForANSIAndASME},
    {"Letter", "279.40", "215.90", ForANSIAndASME},
    {"Legal", "355.60", "215.90", ForANSIAndASME},
};

// clang-format on

// Roughness symbols get a new layout. Every style keeps what its user chose.
void RebuildRoughnessStyles(StandardEditor& editor) {
  // Pairs of old path and new path. Paths that stay the same are listed too, since a new style
  // starts from defaults and would otherwise lose the user's value.
  constexpr const char* moved[][2] = {
      {"Type", "Values.Type"},
      {"Mode", "Values.Mode"},
      {"AnchorPoint", "Text.AnchorPoint"},
      {"Graphic.Color", "Graphic.Color"},
      {"Font.Name", "Font.Name"},
      {"Font.Bold", "Font.Bold"},
      {"Font.Italic", "Font.Italic"},
      {"Font.Size", "Font.Size"},
  };
  // Fetched before the deletion, because afterwards the same path leads to the new node. The loop
  // below goes on reading the old styles through this handle.
  const StandardNode old = editor.Node("Root.Styles.RoughnessSymbol");
  editor.Delete({"Root.Styles.RoughnessSymbol"});
  editor.Add("Root.Styles", {{"RoughnessSymbol", Always, 18}});
  const StandardNode styles = editor.Node("Root.Styles.RoughnessSymbol");
  for (int i = 0; old && styles && i < old->GetNumOfNode(); ++i) {
    const StandardNode former(old->GetNode(i));
    const StandardNode style(new QORAnnStandardXMLNode(QORAnnStandardXMLNode::Plain, former->GetNodeName()));
    styles->AddNode(style.get(), -1);
    editor.Add(*style, RoughnessStyle40);
    // A value that the old style lacks leaves the default from RoughnessStyle40 in place.
    for (const auto& [from, to] : moved)
      if (const QORUnicodeString text = former->GetValueWithPath(from); !text.IsNull())
        style->ChangeValueWithPath(to, text);
    // One text is split into two switches: "With specifications (All surfaces)" would give Yes for
    // both, and a text with neither part gives No for both. An empty one leaves the defaults, Yes
    // and No.
    const std::string contact = former->GetValueWithPath("Contact").ConvertToChar();
    if (contact.empty()) continue;
    style->ChangeValueWithPath("Values.SpecificationLine", contact.starts_with("With specifications") ? "Yes" : "No");
    style->ChangeValueWithPath("Values.AllAround", contact.ends_with("(All surfaces)") ? "Yes" : "No");
  }
}

// A legacy file has the sizes of the arc-length symbol among all other parameters, where the node that holds them now
// would hide them. Whether the symbol is displayed is settled by a later version.
void MoveArcSymbol(StandardEditor& editor) {
  // Set writes into the new node, so UpgradeTo40 adds Dimension40 before this.
  // Root.Dimension.STDDimHeightArcSymbol, for one, moves to
  // Root.Dimension.CurvilinearLengthSymbol.STDDimHeightArcSymbol, and is deleted only after its
  // text has been read.
  const std::string dimension = "Root.Dimension.", symbol = dimension + "CurvilinearLengthSymbol.";
  for (const std::string name : {"STDDimHeightArcSymbol", "STDDimOffsetArcSymbol", "STDDimUnderlineModeArcSymbol",
                                 "STDDimLengthArcSymbol", "STDDimMinLengthArcSymbol", "STDDimMaxLengthArcSymbol"}) {
    editor.Set(symbol + name, editor.Text(dimension + name));
    editor.Delete({dimension + name});
  }
  // Deleted without being carried over, so the new node keeps the 1 or 2 that it was added with.
  editor.Delete({dimension + "STDDimDisplayArcSymbol"});
}

void AddSheetFormats(StandardEditor& editor) {
  // The record type comes before the records made from it, whose lines repeat its names. The
  // enumeration for the orientation has to be there already; UpgradeTo60 adds it first.
  editor.AddRecordType("Formats", {"Name:string:XXX", "Width:float:0", "Height:float:0",
                                   "FormatOrientationType:enum.FormatOrientationType:LandscapeByDefault"});
  editor.Add("Root", {"SheetFormat"});
  for (const SheetFormat& format : SheetFormats) {
    if (!editor.Holds(format.condition)) continue;
    // The row "A4 ISO" becomes a record with a width of 297 and a height of 210. Sheet styles
    // refer to a format by this name.
    editor.AddRecord("Root.SheetFormat", "Formats",
                     {std::string("Name:string:") + format.name, std::string("Width:float:") + format.width,
                      std::string("Height:float:") + format.height,
                      "FormatOrientationType:enum.FormatOrientationType:LandscapeByDefault"});
  }
}

struct SheetStyle {
  // All of one type and filled by position in ReplaceSheetStyles, so a swapped pair would still
  // compile and put values under the wrong path.
  QORUnicodeString name, format, scale, projection, position;
};

void AddSheetStyle(StandardEditor& editor, QORAnnStandardXMLNode& styles, const SheetStyle& sheet) {
  const StandardNode style(new QORAnnStandardXMLNode(QORAnnStandardXMLNode::Plain, sheet.name));
  styles.AddNode(style.get(), -1);
  editor.Add(*style, SheetStyle60);
  style->ChangeValueWithPath("GlobalScale", sheet.scale);
  style->ChangeValueWithPath("ProjectionMethod", sheet.projection);
  style->ChangeValueWithPath("GenViewsPosMode", sheet.position);
  style->ChangeValueWithPath("Format", sheet.format);
}

// One sheet style for each format of the parent standard takes the place of the default one. Those of the user follow.
void ReplaceSheetStyles(StandardEditor& editor) {
  // Without formats of its own, a standard keeps the sheet styles that it has.
  const auto first = std::ranges::find_if(SheetFormats, [&](auto& format) { return editor.Holds(format.condition); });
  if (first == std::end(SheetFormats)) return;

  // Collected before the node is emptied, since the styles themselves are deleted below.
  std::vector<SheetStyle> userStyles;
  std::unordered_set<QORUnicodeString> userNames;
  editor.ForEachStyle("Sheet", [&](QORAnnStandardXMLNode& style) {
    const SheetStyle user = {style.GetNodeName(), first->name, style.GetValueWithPath("GlobalScale"),
                             style.GetValueWithPath("ProjectionMethod"), style.GetValueWithPath("GenViewsPosMode")};
    // GenViewsPosMode comes to the sheet styles in UpgradeTo50. Without that step a style that
    // lacks it would count as incomplete and be dropped.
    const bool isComplete = !user.scale.IsNull() && !user.projection.IsNull() && !user.position.IsNull();
    // The insertion comes last so that only a style that is kept reserves its name; an incomplete
    // one must not push out the parent standard's style of that name. Of two styles with one name
    // the first wins, as insert then reports false.
    if (user.name != "Default" && isComplete && userNames.insert(user.name).second) userStyles.push_back(user);
  });
  const StandardNode styles = editor.Node("Root.Styles.Sheet");
  if (!styles) return;
  while (styles->GetNumOfNode()) styles->DeleteSubNode(styles->GetNumOfNode() - 1);

  for (const SheetFormat& format : SheetFormats) {
    if (!editor.Holds(format.condition)) continue;
    // The style's name loses its dots, but its format keeps them to match the record: "J
    // U.S.Standard" first becomes "J USStandard", then "J US Standard", and still refers to the
    // format "J U.S.Standard".
    std::string name = format.name;
    std::erase(name, '.');
    if (name == "J USStandard") name = "J US Standard";
    if (userNames.contains(name)) continue;  // the user's style goes before one of the same name
    AddSheetStyle(editor, *styles,
                  {name, format.name, "1.0", editor.Holds(ForISO) ? "First angle" : "Third angle", "FixedCG"});
  }
  for (const SheetStyle& user : userStyles) AddSheetStyle(editor, *styles, user);
}

void AddToleranceLists(StandardEditor& editor) {
  for (const ToleranceList& list : ToleranceLists) {
    // The entries have no names, so their position alone tells a choice from the default.
    // NumericalToleranceValues gets 6 texts, 24 empty ones and then +-0.10, which makes 31.
    const std::string node = std::string("Root.General.ToleranceValue.") + list.name;
    editor.Add("Root.General", {std::string("ToleranceValue.") + list.name});
    for (const char* text : list.texts) editor.Add(node, {std::string(":string:") + text});
    for (size_t i = list.texts.size(); i < ToleranceTexts; ++i) editor.Add(node, {":string:"});
    editor.Add(node, {std::string(":string:") + list.preferred});
  }
}

}  // namespace

void UpgradeTo2(StandardEditor& editor) {
  editor.AddRecordType("FrameDef", FrameType2);
  editor.Add("Root", Root2);
  AppendFrames(editor);
  // ISO is left out here; UpgradeTo30 sets its value to 5.
  editor.Change({{"Root.Dimension.CUMLTxtDecalY:0.5", ForJIS}, {"Root.Dimension.CUMLTxtDecalY:0", ForANSIAndASME}});
}

void UpgradeTo30(StandardEditor& editor) {
  AppendStyleEnums(editor);
  AppendStyles(editor);
  AppendPatterns(editor);
  AppendLinetypes(editor);
  editor.Add("Root.DressUp", Thread30);
  editor.Change({{"Root.Dimension.CUMLTxtDecalY:5", ForISO}});
  editor.Add("Root.View.Generation", {"MaterialCutPattern:enum.StandardMaterial:Material"});
}

void UpgradeTo40(StandardEditor& editor) {
  editor.Add("Enum.Frame", {{":string:Parallelogram", Always, 22}, ":string:Parallelogram (fixed)"});
  // RoughnessStyle40 sets AnchorLine to Symbol, so the value is added before the styles are
  // rebuilt.
  editor.Add("Enum.AnchorLine", {":string:Symbol"});
  // The new layout has SpecificationLine and AllAround in place of Contact, which
  // RebuildRoughnessStyles still reads from the old styles as plain text.
  editor.Delete({"Enum.RoughnessContact"});
  editor.AddEnumerations({{"AuthorizedMode:Authorized|Not Authorized", Always, 43}});

  RebuildRoughnessStyles(editor);

  editor.Add("Root.Annotation", Annotation40);
  editor.Set("Root.Annotation.Roughness.LeaderGap", editor.Text("Root.Dimension.TXTLeaderGap"));
  editor.Set("Root.Annotation.Roughness.LeaderVertSpace", editor.Text("Root.Dimension.TXTLeaderVertSpace"));
  editor.Add("Root.Dimension", Dimension40);
  MoveArcSymbol(editor);
  editor.AddRecord("Root.Frames", "FrameDef",
                   {"Name:string:Parallelogram", "Type:int:21", "Behavior:int:1", "Length:float:15.0",
                    "Offset:float:5.0", "Height:float:15.0"});

  editor.AddToStyles({"Text", "Balloon", "Tolerance"}, "Text", {"Blanking:enum.YesNo:Yes"});
  editor.AddToStyles({"Table"}, "", {{"Blanking:enum.YesNo:Yes", Always, 5}});
  editor.Add("Root.General", {"StandardUpdateMigration:enum.YesNo:Yes"});

  // The symbol to be replaced depends on the parent standard, None for ANSI and WhiteFilledSquare
  // for the others, so an unknown one gives nothing definite to look for.
  if (!editor.Holds(ForUnknown)) {
    editor.Replace("Root.Styles.DatumFeature.Default.Leader.Symbol",
                   editor.Holds(ForANSI) ? "None" : "WhiteFilledSquare", "Automatic");
  }
}

void UpgradeTo50(StandardEditor& editor) {
  editor.AddEnumerations({"GenViewsPosMode:FixedCG|FixedAxis"});
  editor.AddToStyles({"Sheet"}, "", {"GenViewsPosMode:enum.GenViewsPosMode:FixedCG"});
  editor.AddToStyles({"RadiusDimension", "DiameterDimension", "AngleDimension", "ChamferDimension"}, "Font",
                     {"Ratio:float:100.0", "Spacing:float:20.0"});
  editor.AddToStyles({"DatumFeature", "DatumTarget"}, "Graphic", {"Linetype:int:1", "Thickness:int:1"});
  editor.Add("Enum.FinishingMethod", {":string:UnspecifiedU"});

  // The leader symbols below distinguish just ANSI from all others. An unknown parent standard
  // would pass for one of the others, so it is reported as a fatal error first.
  if (editor.Holds(ForUnknown)) {
    QORSysLogAbend(">>> FATAL ERROR in QORDrwParseStandard::UpgradeVersion - Bad parent standard type.");
  }
  editor.AddToStyles({"DatumTarget", "CoordinateDimension"}, "",
                     {{"Leader.Symbol:enum.ArrowEndType:None", ForANSI},
                      {"Leader.Symbol:enum.ArrowEndType:WhiteFilledSquare", ForAllBut(ForANSI)}});
  editor.Delete({"Root.General.DefaultToleranceFormat", "Root.General.DefaultNumericalFormatLength",
                 "Root.General.DefaultNumericalFormatAngle", "Root.General.DefaultTextFont",
                 "Root.General.DefaultTextFontSize"});
}

// The order of the first calls counts: the enumerations precede the formats and sheet styles that
// use them, and the formats precede the styles that name them.
void UpgradeTo60(StandardEditor& editor) {
  editor.AddEnumerations({"FormatOrientationType:PortraitByDefault|LandscapeByDefault|PortraitOnly|LandscapeOnly",
                          "SheetOrientation:Portrait|Landscape"});
  AddSheetFormats(editor);
  editor.Add("Root.General", {{"SheetColors", SheetColors60}});
  ReplaceSheetStyles(editor);
  // Added before the style DimensionsSystem, whose OffsetMode is Constant, one of these values.
  editor.AddEnumerations({"OffsetMode:Constant|Semi|Free"});
  editor.AddStyle("DimensionsSystem", DimensionsSystem60);
  AddToleranceLists(editor);

  editor.AddToStyles(MeasuredDimensions, "Font", {"ApplyScale:enum.YesNo:No"});
  editor.AddToStyles({"CoordinateDimension", "DatumFeature", "DatumTarget"}, "Font", {"ApplyScale:enum.YesNo:No"});
  editor.AddToStyles({"CoordinateDimension"}, "", {"DisplayUnit:enum.YesNo:Yes"});
  editor.AddToStyles({"CoordinateDimension"}, "Font",
                     {"Underline:enum.YesNo:No", "Strikethrough:enum.YesNo:No", "Overline:enum.YesNo:No"});
  editor.AddToStyles({"Tolerance"}, "Text", {"Mirroring:enum.Mirroring:No flip"});
  editor.Delete({"Root.Dimension.CUMLDimLinTail"});
  // The two conditions for TillCenter complement each other, so every parent standard gets one
  // value for it.
  editor.AddToStyles({"DiameterDimension"}, "DimensionLine",
                     {{"TillCenter:enum.YesNo:No", ForANSIAndASME},
                      {"TillCenter:enum.YesNo:Yes", ForAllBut(ForANSIAndASME)},
                      "ExtensionFromStandard:enum.YesNo:Yes"});
  editor.AddToStyles({"RadiusDimension"}, "DimensionLine", {"ExtensionFromStandard:enum.YesNo:No"});
  editor.AddToStyles({"WeldingSymbol"}, "Text",
                     {"LineSpacing:float:0.0", "LineSpacingMode:enum.LineSpacingMode:Bottom to top"});
}

// The migrations to the versions 70 to 160.
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/DefaultContent.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/EngineeringSymbols.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/UpgradeSteps.h"

namespace {

// clang-format off

const StandardLines ViewsSet70 = {
    "ViewsBox.PrimaryView:int:0",
    "ViewsBox.H:int:2",
    "ViewsBox.V:int:4",
    "ViewsBox.N:int:0",
    "ViewsBox.Position:int:0",
    "ViewsBox.X:float:0",
    "ViewsBox.Y:float:0",
    "ViewsBox.Z:float:0",
    "ViewsBox.FrontRear:float:1000",
    "ViewsBox.RightLeft:float:1000",
    "ViewsBox.TopBottom:float:1000",
    "NamingStrategy:int:0",
};

// Needs the FixedRough enumeration, which Migrate15To16n201 adds just before these lines.
const StandardLines RoughnessExtensionLine80 = {
    "Thickness.Behavior:enum.FixedRough:Fixed",
    "Thickness.LineThickness:int:1",
    "GapToSurf:float:1",
    "LengthSymbol:enum.YesNo:No",
    "Overrun:float:1",
};

// Fields of the EngineeringSymbol record type, which Migrate16To17n1X registers before it upgrades
// the symbols.
const StandardLines SymbolType90 = {
    "Name:string:<XXX>",
    "Position:int:0",
    "Font:string:SYM2.font",
    "Charcode:int:61535",
    "Icon16x16:string:",
    "Icon22x22:string:",
};
// Both names appear twice under opposite conditions, so a standard gets one pair: 2 and 30 for ISO
// and JIS, 3.2146 and 18 for the rest.
const StandardLines DoubleFilledArrow90 = {
    {"Length:float:3.2146", ForAllBut(ForISOAndJIS)},
    {"Angle:float:18", ForAllBut(ForISOAndJIS)},
    {"Length:float:2", ForISOAndJIS},
    {"Angle:float:30", ForISOAndJIS},
};

const StandardLines BlankBackground100 = {
    "AroundValue.ExtendToFrame:enum.YesNo:Yes",
    "AroundValue.Margin:float:1.0",
    "AroundLeader.Activated:enum.YesNo:Yes",
    "AroundLeader.Margin:float:0.5",
    "AroundLeader.MarginAroundRef:float:0.2",
};
// Only the name depends on the standard, FEET-INC for ANSI and ASME and NUM.DIMM otherwise; the
// other three lines are common.
const StandardLines CoordinateFormat100 = {
    {"Name:string:NUM.DIMM", ForAllBut(ForANSIAndASME)},
    {"Name:string:FEET-INC", ForANSIAndASME},
    "DisplayedFactorNumber:int:1",
    "PrecisionMode:enum.DimPrecision:Decimal",
    "Precision:float:0.01",
};
// The last line has neither type nor value: it makes the Properties node that AddBomStyle fills
// with one record per column.
const StandardLines Bom100 = {
    "Type:enum.BomType:Summarized",
    "NoValueSymbol:string:-",
    "NoMaterialLabel:string:-",
    "ItemNumberLabelType:enum.BomLabelType:Number",
    "TableStyle:string:Default",
    "Properties",
};
// Defaults of the record type. AddBomStyle gives all four fields for each column itself, so a
// field added here may be wanted there too.
const StandardLines BomPropertyType100 = {
    "Name:string:XXX",
    "Title:string:<Automatic Naming>",
    "Width:float:0",
    "Index:int:0",
};

// The new defaults of callouts. A value that its user changed ends the row of changes.
struct StyleChange {
  // The style kind below Root.Styles, and the path of the value inside the style.
  const char *kind, *value;
  QORAnnStandardXMLValue::Type type;
  // The change is meant for a value that still equals from, the old default.
  const char *from, *to;
  unsigned standards = ForAllFour;
};
constexpr auto Integer = QORAnnStandardXMLValue::Integer, Real = QORAnnStandardXMLValue::Real,
               Item = QORAnnStandardXMLValue::Enumeration;
// Rows for the same value cover separate standards, as with DetailCallout, where JIS goes from a
// closed to a simple arrow and the other three to a filled one. If two rows applied to one
// standard, the second would no longer find its old value and would end the changes. A new row
// therefore needs its standards and its place chosen with care.
constexpr StyleChange Callouts110[] = {
    {"ProjectionCallout", "Type", Item, "Lines, corners and arrows", "Corners ans arrows", ForANSIAndASME},
    {"ProjectionCallout", "Type", Item, "Lines, corners and arrows", "Only one arrow", ForISOAndJIS},
    {"ProjectionCallout", "Profile.Thickness", Integer, "1", "4", ForANSIAndASME},
    {"SectionCallout", "Profile.Thickness", Integer, "1", "4", ForANSIAndASME},
    {"ProjectionCallout", "Corners.Thickness", Integer, "1", "4", ForANSIAndASME},
    {"ProjectionCallout", "Arrows.Head.Angle", Real, "22.5", "15"},
    {"SectionCallout", "Arrows.Head.Angle", Real, "22.5", "15"},
    {"ProjectionCallout", "Arrows.Head.Type", Item, "Simple arrow", "Filled arrow", ForAllFour & ~ForJIS},
    {"SectionCallout", "Arrows.Head.Type", Item, "Simple arrow", "Filled arrow", ForAllFour & ~ForJIS},
    {"ProjectionCallout", "Corners.Length", Real, "5.0", "0.001", ForISOAndJIS},
    {"ProjectionCallout", "Attachment", Item, "Tail", "Head", ForJIS},
    {"SectionCallout", "Attachment", Item, "Tail", "Head", ForJIS},
    {"DetailCallout", "Arrows.Head.Angle", Real, "22.5", "15"},
    {"DetailCallout", "Arrows.Head.Type", Item, "Closed arrow", "Simple arrow", ForJIS},
    {"DetailCallout", "Arrows.Head.Type", Item, "Closed arrow", "Filled arrow", ForAllFour & ~ForJIS},
};

const StandardLines NamedAutomatically = {"Automatic:enum.YesNo:Yes", "Name:string:"};
// ANSI and ASME name these views automatically, ISO and JIS do not; the name itself starts empty
// for both.
const StandardLines NamedByParentStandard = {
    {"Automatic:enum.YesNo:Yes", ForANSIAndASME},
    {"Automatic:enum.YesNo:No", ForISOAndJIS},
    "Name:string:",
};
// The enumerations named here must exist first, and Migrate20To21n209 adds them. The text style is
// ViewText only when updating, because only then does that step provide such a style; when
// keeping, the lines refer to Default.
const StandardLines View120 = {
    {"ViewName", Always, 1},
    {"ViewName.Front", NamedAutomatically},
    {"ViewName.Left", NamedAutomatically},
    {"ViewName.Right", NamedAutomatically},
    {"ViewName.Top", NamedAutomatically},
    {"ViewName.Bottom", NamedAutomatically},
    {"ViewName.Rear", NamedAutomatically},
    {"ViewName.Auxiliary", NamedByParentStandard},
    {"ViewName.Section", NamedByParentStandard},
    {"ViewName.SectionCut", NamedByParentStandard},
    {"ViewName.Detail", NamedByParentStandard},
    {"ViewName.Isometric", NamedAutomatically},
    {"ViewName.Axonometric", NamedAutomatically},
    {"ViewName.Unfolded", NamedAutomatically},
    {"ViewText", Always, 2},
    {"ViewText.TextStyleName:string:ViewText", WhenUpdating},
    {"ViewText.TextStyleName:string:Default", WhenKeeping},
    {"ViewText.Alignment:enum.ViewTextAlignment:BottomCenter", ForANSIAndASME},
    {"ViewText.Alignment:enum.ViewTextAlignment:TopCenter", ForISOAndJIS},
    "ViewText.Name.Primary.AddViewName:enum.YesNo:No",
    "ViewText.Name.Principal.AddViewName:enum.YesNo:No",
    "ViewText.Name.Auxiliary.AddViewName:enum.YesNo:Yes",
    "ViewText.Name.Section.AddViewName:enum.YesNo:Yes",
    "ViewText.Name.SectionCut.AddViewName:enum.YesNo:Yes",
    "ViewText.Name.Detail.AddViewName:enum.YesNo:Yes",
    {"ViewText.Name.Isometric.AddViewName:enum.YesNo:Yes", ForANSIAndASME},
    {"ViewText.Name.Isometric.AddViewName:enum.YesNo:No", ForISOAndJIS},
    {"ViewText.Name.Axonometric.AddViewName:enum.YesNo:Yes", ForANSIAndASME},
    {"ViewText.Name.Axonometric.AddViewName:enum.YesNo:No", ForISOAndJIS},
    {"ViewText.Scale.ScaleString:string:#SCALE#: #SCALE_ATTR#", ForANSIAndASME},
    {"ViewText.Scale.ScaleString:string: (#SCALE_ATTR#)", ForISOAndJIS},
    {"ViewText.Scale.DisplayOnANewLine:enum.YesNo:Yes", ForANSIAndASME},
    {"ViewText.Scale.DisplayOnANewLine:enum.YesNo:No", ForISOAndJIS},
    {"ViewText.Scale.FontSizeRatio:int:50", ForANSIAndASME},
    {"ViewText.Scale.FontSizeRatio:int:100", ForISOAndJIS},
    "ViewText.Scale.Display:enum.DisplayScaleMode:WhenDifferentFromSheetScale",
    {"ScaleSeparator:enum.ScaleSeparatorSymbol:Slash", ForANSIAndASME, 3},
    {"ScaleSeparator:enum.ScaleSeparatorSymbol:Colon", ForISOAndJIS, 3},
};

// Uses the BlankRemoveStrike enumeration, so it can be added only after that one.
const StandardLines BomSettings160 = {
    "BOMInversion:enum.YesNo:No",
    "DeletedProducts:enum.BlankRemoveStrike:Blank",
    "FakeParts:enum.YesNo:No",
};

// clang-format on

struct QORDrwParseStandardBomProperty {
  const char *Name, *Width;  // millimetres
};

// A style for bills of material with its columns from left to right.
void AddBomStyle(StandardEditor& editor, const std::string& name,
                 std::initializer_list<QORDrwParseStandardBomProperty> columns) {
  // Bom100 brings the empty Properties node below Default that the records in the loop go into.
  editor.AddStyle(name, Bom100);
  int index = 0;
  for (const auto& [property, width] : columns) {
    // The index counts from 1 in the order of the list: for BomStyle, Quantity gets 1 and
    // Revision, the fifth column, gets 5.
    editor.AddRecord("Root.Styles." + name + ".Default.Properties", "BomProperties",
                     {std::string("Name:string:") + property, "Title:string:<Automatic Naming>",
                      std::string("Width:float:") + width, "Index:int:" + std::to_string(++index)});
  }
}

// Replaces the default style as a whole, so changes that the user made inside it are lost. The
// name of the weight property is a parameter because two migrations use different ones.
void RebuildBillOfMaterial(StandardEditor& editor, const char* weight) {
  editor.Delete({"Root.Styles.BillOfMaterial.Default"});  // those that the user made beside it stay
  AddBomStyle(editor, "BillOfMaterial",
              {{"ItemNumber", "30"},
               {"Quantity", "30"},
               {"PLM_ExternalID", "110"},
               {"V_description", "60"},
               {"Material", "60"},
               {weight, "30"}});
  // Bom100 does not contain this value, so a rebuilt style would lack it.
  editor.Add("Root.Styles.BillOfMaterial.Default", {"PhantomProducts:enum.YesNo:No"});
}

// Blanking was a yes or no, and becomes a choice of what is blanked.
void ConvertBlanking(StandardEditor& editor) {
  // Each style kind with the node that holds its Blanking; an empty text means that the value sits
  // directly in the style, as it does for Table.
  constexpr const char* holders[][2] = {
      {"DistanceLengthDimension", "Font"},
      {"AngleDimension", "Font"},
      {"RadiusDimension", "Font"},
      {"DiameterDimension", "Font"},
      {"ChamferDimension", "Font"},
      {"CoordinateDimension", "Font"},
      {"Text", "Text"},
      {"Table", ""},
      {"DatumFeature", "Font"},
      {"DatumTarget", "Font"},
      {"Tolerance", "Text"},
      {"Balloon", "Text"},
      {"RoughnessSymbol", "Text"},
      {"WeldingSymbol", "Text"},
  };
  for (const auto& [kind, node] : holders)
    editor.ForEachStyle(kind, [&](QORAnnStandardXMLNode& style) {
      // Gives Font.Blanking for a dimension and plain Blanking for Table.
      const QORUnicodeString blanking = *node ? std::string(node) + ".Blanking" : "Blanking";
      const QORUnicodeString old = style.GetValueWithPath(blanking);
      if (old != "Yes" && old != "No") AnnReport("Unknown old value");
      // The new value has the same name but another type, so the old one goes first.
      style.DeleteNodeWithPath(blanking);
      // No stays No, and everything else becomes AreaFill, including the unknown values reported
      // above.
      const std::string line = std::string("Blanking:enum.BlankProp:") + (old == "No" ? "No" : "AreaFill");
      if (!*node)
        editor.Add(style, {line});
      else if (const StandardNode holder(style.GetNodeWithPath(node)); holder)
        editor.Add(*holder, {line});
    });
}

// The cells of a table may be styled by region: what they have becomes the style of the whole table.
void MoveCellsToCellStyles(StandardEditor& editor) {
  editor.ForEachStyle("Table", [&](QORAnnStandardXMLNode& style) {
    // The node is taken out of the style and put back deeper, so it has to be held here in
    // between.
    const StandardNode cells(style.GetNodeWithPath("Cells"));
    // Tested before anything is changed, so a table without Cells stays as it was.
    if (AnnFails(cells != nullptr, "Failed to find Cells node!")) return;
    editor.Add(style, {{"CellStyles", Always, 1}});
    style.DeleteNodeWithPath("Cells");
    // Renamed while detached, so that it enters CellStyles under its new name.
    cells->SetNodeName("WholeTable");
    StandardNode(style.GetNodeWithPath("CellStyles"))->AddNode(cells.get(), -1);
    // The margins came along with the cells but belong to the table as a whole, so they move back
    // up to the style.
    for (const char* margin : {"HorizontalMargin", "VerticalMargin"}) {
      const StandardNode moved(cells->GetNodeWithPath(margin));
      // A missing margin is skipped alone; the other one is still moved.
      if (AnnMissing(moved)) continue;
      cells->DeleteNodeWithPath(margin);
      style.AddNode(moved.get(), -1);
    }
  });
}

}  // namespace

void Migrate14To15(StandardEditor& editor) {
  editor.Add("Root", {{"ViewsSet", ViewsSet70}});
  editor.AddToStyles({"Tolerance"}, "Text", {"ApplyScale:enum.YesNo:No"});
  // Only ISO and JIS take the automatic symbol; other standards keep what they have.
  if (editor.Holds(ForISOAndJIS)) {
    editor.Replace("Root.Styles.CoordinateDimension.Default.Leader.Symbol", "WhiteFilledSquare", "Automatic");
    editor.Replace("Root.Styles.DatumTarget.Default.Leader.Symbol", "WhiteFilledSquare", "Automatic");
  }
  const StandardNode segment = editor.Node("Root.LineTypes.LineType16.Segment");
  // The pattern is filled only when the segment exists and has no values; otherwise 1.0 and -1.0
  // would be appended to a pattern already there.
  if (segment && !segment->GetNumOfValue()) {
    editor.Add("Root.LineTypes.LineType16.Segment", {":float:1.0", ":float:-1.0"});
  }
}

void Migrate15To16n201(StandardEditor& editor) {
  editor.AddToStyles({"Tolerance"}, "Leader", {"StandardBehavior:enum.YesNo:No"});
  editor.AddToStyles({"Text"}, "Font", {"Kerning:enum.YesNo:No"});

  // Added before the loop, whose new lines refer to this enumeration.
  editor.AddEnumerations({"DimSysAlign:ReferenceLine|Center|OppositeReferenceLine|FromStandard"});
  editor.ForEachStyle("DimensionsSystem", [&](QORAnnStandardXMLNode& style) {
    const QORUnicodeString old = style.GetValueWithPath("AlignCumulated");
    // A value outside the three is reported and then treated like Center.
    if (old != "Left" && old != "Right" && old != "Center") AnnReport("Unknown value");
    // Removed before the new value of the same name is added. Left becomes ReferenceLine and Right
    // becomes OppositeReferenceLine.
    style.DeleteNodeWithPath("AlignCumulated");
    editor.Add(style, {std::string("AlignCumulated:enum.DimSysAlign:") + (old == "Left"    ? "ReferenceLine"
                                                                          : old == "Right" ? "OppositeReferenceLine"
                                                                                           : "Center")});
  });

  editor.AddEnumerations({"FixedRough:Fixed|Variable with Symbol"});
  editor.Add("Root.Annotation.Roughness", {{"ExtensionLine", RoughnessExtensionLine80}});
}

void Migrate16To17n1X(StandardEditor& editor) {
  editor.Add("Root.General", {"StrokeFontPrintRatio:float:0"});
  editor.AddToStyles(MeasuredDimensions, "DimensionLine", {"LeaderLength:float:15"});
  // Blanking is still a yes or no at this stage; Migrate17To18n1X1 later turns these values into a
  // choice, so Yes here ends as AreaFill.
  editor.AddToStyles(MeasuredDimensions, "Font", {"Blanking:enum.YesNo:Yes"});
  editor.AddToStyles({"CoordinateDimension", "DatumFeature", "DatumTarget"}, "Font", {"Blanking:enum.YesNo:Yes"});
  editor.AddToStyles({"WeldingSymbol"}, "Text", {"Blanking:enum.YesNo:Yes"});

  // The record type, then the node for the records, then the symbols: each of these steps builds
  // on the one before.
  editor.AddRecordType("EngineeringSymbol", SymbolType90);
  editor.Add("Root", {"EngineeringSymbols"});
  UpgradeEngineeringSymbols(editor, 90);

  // A line without a name adds a further value to the enumeration, which lets styles choose the
  // arrow whose size is set below.
  editor.Add("Enum.ArrowEndType", {":string:DoubleFilledArrow"});
  editor.Add("Root.DressUp.Symbols", {{"DoubleFilledArrow", DoubleFilledArrow90}});
  editor.ForEachStyle("DetailCallout", [&](QORAnnStandardXMLNode& style) {
    // The callout takes over the colour of its text, or 0 0 0 when the text has none.
    const QORUnicodeString color = style.GetValueWithPath("Text.Font.Color");
    editor.Add(style, {std::string("Color:color:") + (color.IsNull() ? "0 0 0" : color.ConvertToChar())});
  });
}

void Migrate17To18n1X1(StandardEditor& editor) {
  editor.Add("Root.Annotation", {{"BlankBackground", BlankBackground100}});
  // ConvertBlanking writes values of this enumeration, so it has to come first.
  editor.AddEnumerations({"BlankProp:No|AreaFill|AreaFillandGeometry"});
  ConvertBlanking(editor);
  editor.ForEachStyle("CoordinateDimension", [&](QORAnnStandardXMLNode& style) {
    // The old unit is dropped, not carried over; the format added next depends only on the
    // standard.
    style.DeleteNodeWithPath("DisplayUnit");
    editor.Add(style, {{"ValueDisplayFormat", CoordinateFormat100}});
  });
  // Updating switches the new anchoring on, while keeping writes No.
  editor.Add("Root.Annotation.Roughness", {{"LeaderAnchorAccordingToStandard:enum.YesNo:Yes", WhenUpdating},
                                           {"LeaderAnchorAccordingToStandard:enum.YesNo:No", WhenKeeping}});

  // Both enumerations and the record type must be there before AddBomStyle, whose lines use them.
  editor.AddEnumerations({"BomType:TopLevel|Summarized", "BomLabelType:Number|Letter"});
  editor.AddRecordType("BomProperties", BomPropertyType100);
  AddBomStyle(
      editor, "BomStyle",
      {{"Quantity", "26.3"}, {"PartNumber", "62.7"}, {"Type", "32.4"}, {"Nomenclature", "59.7"}, {"Revision", "38.4"}});
  MoveCellsToCellStyles(editor);
}

void Migrate18To20n208(StandardEditor& editor) {
  editor.Add("Root", {"Version:int:110"});
  // ISO and JIS get thickness 1 and position 50, the others 4 and 0.
  editor.AddToStyles({"ProjectionCallout", "SectionCallout"}, "Arrows",
                     {{"Thickness:int:1", ForISOAndJIS},
                      {"Thickness:int:4", ForAllBut(ForISOAndJIS)},
                      {"Position:int:50", ForISOAndJIS},
                      {"Position:int:0", ForAllBut(ForISOAndJIS)}});
  // When keeping, the step ends with the additions above and leaves the existing callout values
  // alone.
  if (!editor.Holds(WhenUpdating)) return;
  for (const StyleChange& change : Callouts110) {
    // A failed change leaves the whole step, not just this row; the changes made before it stay.
    if (AnnFails(editor.ChangeStyleValue(std::string("Root.Styles.") + change.kind, change.value, change.standards,
                                         change.type, change.from, change.to)))
      return;
  }
}

void Migrate20To21n209(StandardEditor& editor) {
  editor.AddEnumerations({"ScaleSeparatorSymbol:Colon|Slash",
                          "ViewTextAlignment:TopLeft|TopCenter|TopRight|BottomLeft|BottomCenter|BottomRight",
                          "DisplayScaleMode:Always|Never|WhenDifferentFromSheetScale"});
  // A style of that name that the user made is as good.
  const bool updating = editor.Holds(WhenUpdating);
  if (updating && !AnnFails(!editor.Node("Root.Styles.Text.ViewText"), "there is already a ViewText style")) {
    // Copying Default lets the view texts start with the text settings the standard already has.
    editor.Copy("Root.Styles.Text.Default", "Root.Styles.Text", "ViewText");
    // Only ANSI and ASME centre the new style; the others keep the justification copied from
    // Default.
    editor.Change({{"Root.Styles.Text.ViewText.Text.Justification:Center", ForANSIAndASME}});
  }
  if (editor.Holds(ForUnknown)) AnnReport("Unknown parent standard!");
  // Comes after the enumerations and the ViewText style because its lines refer to both.
  editor.Add("Root.View", View120);
  // Four columns for now; when updating, Migrate211To23n213 replaces this default with one of six.
  AddBomStyle(editor, "BillOfMaterial",
              {{"ItemNumber", "30"}, {"PLM_ExternalID", "110"}, {"V_description", "60"}, {"Quantity", "30"}});
}

void Migrate209To21n210(StandardEditor& editor) {
  // This step has no part for keeping, so such standards pass through unchanged.
  if (!editor.Holds(WhenUpdating)) return;
  UpgradeEngineeringSymbols(editor, 130);
  editor.AddEnumerations({"DatumTargetSizeSpecifier:None|Diameter|Square"});
  // Only Yes leads to Diameter and any other text to None; Square is never derived from the old
  // value.
  const bool diameter = editor.Text("Root.Styles.DatumTarget.Default.Diameter") == "Yes";
  editor.Add("Root.Styles.DatumTarget.Default",
             {std::string("SizeSpecifier:enum.DatumTargetSizeSpecifier:") + (diameter ? "Diameter" : "None")});
}

void Migrate210To21n211(StandardEditor& editor) {
  if (editor.Holds(WhenUpdating)) {
    UpgradeEngineeringSymbols(editor, 140);
    // Starts at a value other than zero, so that only a number really read as 0 passes the test.
    double length = 1;
    // Files write the number in many ways: "0", "0.0".
    if (QORUnicodeString(editor.Text("Root.Dimension.DIMLConstantLength")).ConvertToNum(length) && length == 0) {
      // ISO gets 15 and ANSI and ASME get 7.62; a length other than zero counts as the user's
      // choice and is not touched.
      editor.Change({{"Root.Dimension.DIMLConstantLength:15", ForISO},
                     {"Root.Dimension.DIMLConstantLength:7.62", ForANSIAndASME}});
    }
  }
  // From here on the additions are made for updating and keeping alike.
  editor.Add("Root.Styles.DatumTarget.Default", {"Movable:enum.YesNo:No"});
  editor.AddEnumerations({{"WeldingSymbol:EdgeWelding|SurfaceJointWelding|InclinedJointEdgeWelding", ForISOAndJIS},
                          {"WeldingSymbol:StudWelding|ScarfWelding|EdgeWelding|MeltThruWelding", ForANSIAndASME}});
}

void Migrate211To23n213(StandardEditor& editor) {
  // Both branches end with PhantomProducts in the default style: the rebuild adds it itself, the
  // other branch adds it to the style as it stands.
  if (editor.Holds(WhenUpdating)) {
    RebuildBillOfMaterial(editor, "V_Weight");
  } else {
    editor.Add("Root.Styles.BillOfMaterial.Default", {"PhantomProducts:enum.YesNo:No"});
  }
}

void Migrate213To23n214(StandardEditor& editor) {
  // The type and the existing format get the same new field, so that the record keeps matching its
  // definition.
  editor.Add("TypeDef.ToleranceDisplay", {"TolDispFact:float:1.0"});
  editor.Add("Root.ToleranceFormats.ToleranceDisplay", {"TolDispFact:float:1.0"});
  // Both enumerations are used by the lines that follow.
  editor.AddEnumerations({"BlankRemoveStrike:Blank|Remove|Strike", "Depth3DDisplay:OnTop|AtTrueDepth"});
  editor.Add("Root.Styles.BillOfMaterial.Default", BomSettings160);
  editor.Add("Root.Styles.AreaFill.Default", {"Display:enum.Depth3DDisplay:OnTop"});
  if (!editor.Holds(WhenUpdating)) return;

  UpgradeEngineeringSymbols(editor, 160);
  // Replaces the style that Migrate211To23n213 built with V_Weight, so that its last column reads
  // Weight.
  RebuildBillOfMaterial(editor, "Weight");
  // The rebuild deleted the default style together with the settings added above, so they are
  // added once more. Standards that are kept left earlier and have them from the first time.
  editor.Add("Root.Styles.BillOfMaterial.Default", BomSettings160);
}

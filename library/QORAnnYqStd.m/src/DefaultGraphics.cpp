// The line types, patterns and frames that every standard offers.
#include <span>

#include "library/QORAnnYqStd.m/LocalInterfaces/DefaultContent.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/LinetypeFont.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"

namespace {

// The member defaults describe a continuous line: type 1, a mask with its 16 bits set, ratio 1 and
// no segment. An empty row in the table and a number past its end therefore mean the same thing.
struct Linetype {
  int type = 1;          // 1: drawn by the mask, 2: by the record of the line-type font that the code names
  int pattern = 0xFFFF;  // mask of 16 bits, or character code
  int ratio = 1;         // of the mask
  std::initializer_list<const char*> segment = {};  // one period: lengths drawn and, negative, gaps
};
// The table below has 19 rows, so the line types 20 to 63 are written from the defaults of
// Linetype.
constexpr int LinetypeCount = 63;
// The place in the table is the number that styles refer to, so a row put in the middle would
// renumber the later ones. Type 2 rows give only the character code. Row 4, for example, is
// written with the mask 0x0C3F as "Pattern:int:3135" and with four segments: 7.0 drawn, 1.0 gap,
// 1.0 drawn, 1.0 gap.
constexpr Linetype Linetypes[] = {
    // those that follow the table are continuous
    /*  1 */ {},
    /*  2 */ {1, 0x3333, 4, {"1.0", "-1.0"}},
    /*  3 */ {1, 0x7777, 4, {"4.0", "-1.5"}},
    /*  4 */ {1, 0x0C3F, 2, {"7.0", "-1.0", "1.0", "-1.0"}},
    /*  5 */ {1, 0x5757, 8, {"7.0", "-1.0", "1.0", "-1.0", "1.0", "-1.0"}},
    /*  6 */ {1, 0xCCCC, 1, {"0.5", "-0.5"}},
    /*  7 */ {1, 0x7FFB, 4, {"2.0", "-1.0", "10.0", "-1.0"}},
    /*  8 */ {},
    /*  9 */ {2, 0x46},
    /* 10 */ {2, 0x47},
    /* 11 */ {2, 0x48},
    /* 12 */ {2, 0x49},
    /* 13 */ {2, 0x4A},
    /* 14 */ {2, 0x53},
    /* 15 */ {2, 0x54},
    /* 16 */ {1, 0xF00F},
    /* 17 */ {2, 0xD5},
    /* 18 */ {2, 0x43},
    /* 19 */ {2, 0x42},
};

// A named row for AddRecords or AppendFrames. The values list what goes into the record besides
// its name and may be left out.
struct Record {
  const char* name;
  StandardLines values = {};
};

// Their codes are their places, from 1. Sizes in millimetres.
const Record Frames[] = {
    {"Rectangle", {"Length:float:20.0", "Height:float:10.0"}},
    {"Square", {"Length:float:20.0"}},
    {"Circle", {"Radius:float:10.0"}},
    {"ScoredCircle", {"Radius:float:10.0"}},
    {"Diamond", {"Length:float:20.0"}},
    {"Triangle", {"Length:float:30.0", "Height:float:25.0"}},
    {"RightFlag", {"Length:float:20.0", "Height:float:10.0", "Offset:float:5.0"}},
    {"LeftFlag", {"Length:float:20.0", "Height:float:10.0", "Offset:float:5.0"}},
    {"BothFlag", {"Length:float:20.0", "Height:float:10.0", "Offset:float:5.0"}},
    {"Oblong", {"Length:float:20.0", "Height:float:10.0"}},
    {"Ellipse", {"Length:float:20.0", "Height:float:10.0"}},
    {"RightOblong", {"Length:float:20.0", "Height:float:10.0"}},
    {"LeftOblong", {"Length:float:20.0", "Height:float:10.0"}},
    {"Sticking", {"Radius:float:10.0"}},
    {"Set", {"Radius:float:10.0", "Offset:float:2.0"}},
    {"FixedSupport", {"Radius:float:20.0"}},
    {"Nota", {"Length:float:30.0", "Height:float:10.0"}},
    {"SymPart", {"Radius:float:10.0"}},
    {"SymSet", {"Radius:float:10.0", "Offset:float:2.0"}},
    {"ScoredRectangle", {"Length:float:20.0", "Height:float:15.0"}},
};

// Colours of patterns are 32-bit numbers, red in the highest byte, alpha in the lowest.
const Record Dottings[] = {
    {"dot1", {"zig-zag:int:0"}},
    {"dot2", {"zig-zag:int:1"}},
    {"dot3", {"zig-zag:int:0", "pitch:float:5"}},
    {"dot4", {"zig-zag:int:1", "pitch:float:5"}},
    {"dot5 green", {"zig-zag:int:0", "color:int:16711935"}},
    {"dot6 green", {"zig-zag:int:1", "color:int:16711935"}},
    {"dot7 green", {"zig-zag:int:0", "pitch:float:5", "color:int:16711935"}},
    {"dot8 green", {"zig-zag:int:1", "pitch:float:5", "color:int:16711935"}},
};
// "white" names no colour of its own; ColoringType, the record type of this list, declares
// 4294967295, which is FFFFFFFF.
const Record Colorings[] = {
    {"white"},
    {"gray 25%", {"color:int:3183328767"}},  // BDBDBDFF
    {"gray 50%", {"color:int:2139062271"}},  // 7F7F7FFF
    {"gray 75%", {"color:int:1061109759"}},  // 3F3F3FFF
    {"black", {"color:int:255"}},            // 000000FF
    {"blue", {"color:int:65535"}},           // 0000FFFF
    {"green", {"color:int:16711935"}},       // 00FF00FF
    {"red", {"color:int:4278190335"}},       // FF0000FF
    {"color 1", {"color:int:4294902015"}},   // FFFF00FF
    {"color 2", {"color:int:16777215"}},     // 00FFFFFF
    {"color 3", {"color:int:4278255615"}},   // FF00FFFF
};
// AppendPatterns puts a common prefix before these, and the result serves as both the pattern's
// name and the stem of its bitmap file: "KW1" gives "DrwPatternMotifKW1" and
// "DrwPatternMotifKW1.bmp".
constexpr const char* Motifs[] = {"KW1", "Brick1", "Floor1", "Concret1", "Octagons1", "Lath1", "wood1"};

// The rows of Dottings name a pitch or a colour just where it departs from this type: "dot1" gives
// neither, "dot3" sets the pitch to 5 instead of 10. The colour 255 is 000000FF, opaque black.
const StandardLines DottingType = {
    "Name:string:dotting",
    "zig-zag:int:0",
    "pitch:float:10",
    "color:int:255",
};
const StandardLines ColoringType = {
    "Name:string:coloring",
    "color:int:4294967295",
};
// The rows that AppendPatterns adds replace the name and the file name; scale, angle and offsets
// are left to this type.
const StandardLines MotifType = {
    "Name:string:motif", "File name:string:c:\\image.jpeg", "Scale:float:1.0", "Angle:float:0", "OffsetH:float:0",
    "OffsetV:float:0",
};

// A hatching has up to ten families of parallel lines.
void AddHatchingType(StandardEditor& editor) {
  // The type has to exist before the loop, which appends the numbered members to its node under
  // TypeDef.
  editor.AddRecordType("hatchings", {"Name:string:hatching", "nb hatch:int:1"});
  for (int i = 1; i <= 10; ++i) {
    const std::string n = std::to_string(i);
    // Six members per family, told apart by the number at the end: "angle1" to "thickness1", up to
    // "angle10" to "thickness10".
    editor.Add("TypeDef.hatchings", {"angle" + n + ":float:60", "offset" + n + ":float:2", "pitch" + n + ":float:10",
                                     "linetype" + n + ":int:1", "color" + n + ":int:255", "thickness" + n + ":int:1"});
  }
}

// Adds a record with just its name and then extends it by the row's values. ExtendRecord is told
// the list and the type but not which record, so it must directly follow the AddRecord it belongs
// to.
void AddRecords(StandardEditor& editor, const std::string& list, const std::string& type,
                std::span<const Record> records) {
  for (const Record& record : records) {
    editor.AddRecord(list, type, {std::string("Name:string:") + record.name});
    editor.ExtendRecord(list, type, record.values);
  }
}

void AddHatchings(StandardEditor& editor) {
  // The number of families has to agree with the highest number used in the lines: a hatching with
  // "angle2" needs 2.
  const auto add = [&](const std::string& name, int families, StandardLines lines) {
    editor.AddRecord("Root.Patterns.hatching", "hatchings",
                     {"Name:string:" + name, "nb hatch:int:" + std::to_string(families)});
    editor.ExtendRecord("Root.Patterns.hatching", "hatchings", lines);
  };
  // The pitch is part of the name, and the default AreaFill style refers to "STD 5" by that name,
  // so renaming these patterns would break the reference.
  for (std::string pitch : {"5", "10", "20", "1", "2", "3", "4", "6", "8"}) {
    add("STD " + pitch, 1,
        {"angle1:float:45", "offset1:float:0", "pitch1:float:" + pitch, "linetype1:int:1", "color1:int:255",
         "thickness1:int:1"});
  }
  // Both families share angle and pitch and differ in offset, 0 and 2 at a pitch of 10, so the
  // lines run in pairs 2 apart with 8 to the next pair.
  for (std::string angle : {"30", "45", "60"}) {
    add("alu " + angle, 2,
        {"angle1:float:" + angle, "angle2:float:" + angle, "offset1:float:0", "offset2:float:2", "pitch1:float:10",
         "pitch2:float:10"});
  }
  // An offset of 5 is half the pitch of 10, so the two families interleave evenly, a continuous
  // line (type 1) alternating with a dashed one (type 2).
  for (std::string angle : {"30", "45", "60"}) {
    add("copper " + angle, 2,
        {"angle1:float:" + angle, "angle2:float:" + angle, "offset1:float:0", "offset2:float:5", "pitch1:float:10",
         "pitch2:float:10", "linetype1:int:1", "linetype2:int:2"});
  }
}

}  // namespace

// Writes one node for each number from 1 to LinetypeCount, in ascending order, and then the name
// of the font that the type 2 entries draw from.
void AppendLinetypes(StandardEditor& editor) {
  editor.Add("Root", {"LineTypes"});
  for (int i = 0; i < LinetypeCount; ++i) {
    // The copy shares the list of segments with the table, whose data lives as long as the
    // program.
    const Linetype linetype = i < static_cast<int>(std::size(Linetypes)) ? Linetypes[i] : Linetype();
    const std::string name = "LineType" + std::to_string(i + 1), node = "Root.LineTypes." + name;
    editor.Add("Root.LineTypes", {name});
    editor.Add(node,
               {"Availability:int:1", "Type:int:" + std::to_string(linetype.type),
                "Pattern:int:" + std::to_string(linetype.pattern), "Ratio:int:" + std::to_string(linetype.ratio)});
    // The first line type carries a length of 0.0 in the Segment node itself. The others get a
    // bare node, which the next loop fills if the row has segments.
    editor.Add(node, {i == 0 ? "Segment:float:0.0" : "Segment"});
    // Nothing stands before the first colon: the lengths have no name and are told apart by their
    // order alone.
    for (const char* length : linetype.segment) editor.Add(node + ".Segment", {std::string(":float:") + length});
  }
  editor.Add("Root.LineTypes", {std::string("font:string:") + LinetypeFont});
}

// Works from the general to the particular: first the record types, then the empty lists, then the
// records, which need both.
void AppendPatterns(StandardEditor& editor) {
  editor.AddRecordType("AngleValue", {"Angle:float:45"});
  AddHatchingType(editor);
  editor.AddRecordType("dottings", DottingType);
  editor.AddRecordType("colorings", ColoringType);
  editor.AddRecordType("motifs", MotifType);

  editor.Add("Root", {"Patterns.EditAvailability:enum.YesNo:No", "Patterns.AngleList", "Patterns.hatching",
                      "Patterns.dotting", "Patterns.coloring", "Patterns.motif"});
  for (std::string angle : {"30", "-30", "60", "-60"}) {
    editor.AddRecord("Root.Patterns.AngleList", "AngleValue", {"Angle:float:" + angle});
  }
  AddHatchings(editor);
  AddRecords(editor, "Root.Patterns.dotting", "dottings", Dottings);
  AddRecords(editor, "Root.Patterns.coloring", "colorings", Colorings);
  for (std::string motif : Motifs) {
    motif = "DrwPatternMotif" + motif;
    editor.AddRecord("Root.Patterns.motif", "motifs", {"Name:string:" + motif, "File name:string:" + motif + ".bmp"});
  }
}

// Numbers the frames by counting through the table: Rectangle gets 1, ScoredRectangle 20. The
// Frame enumeration of the styles lists the same frames in the same order after "None", so a frame
// has to be added in both places.
void AppendFrames(StandardEditor& editor) {
  editor.Add("Root", {{"Frames", Always, 8}});
  int code = 0;
  for (const Record& frame : Frames) {
    editor.AddRecord(
        "Root.Frames", "FrameDef",
        {std::string("Name:string:") + frame.name, "Type:int:" + std::to_string(++code), "Behavior:int:1"});
    editor.ExtendRecord("Root.Frames", "FrameDef", frame.values);
  }
}

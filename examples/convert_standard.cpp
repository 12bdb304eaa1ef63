// Converts a drafting standard of an older release, kept as keywords, into a standard file of today, and tells what
// came out:  convert_standard [FILE [DIRECTORY]]
#include <cstdio>
#include <filesystem>

#include "host/standard/tree.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"

namespace {

// Reads a drafting standard as keywords or XML, writes it as XML in a directory, then opens the
// written file again and prints counts and a few values from it. The converter has to decode
// before it can write, and the name it hands back tells whether a step succeeded, as an empty one
// ends the program. The two print helpers look up nodes by dotted paths from Root, and a path
// without a node counts as 0.
void PrintCount(const QORAnnStandardXMLParser& standard, const char* path, const char* what) {
  const StandardNode node(standard.GetNodeWithPath(path));
  std::printf("  %3d %s\n", node ? node->GetNumOfNode() : 0, what);
}

void PrintValue(const QORAnnStandardXMLParser& standard, const char* path, const char* what) {
  std::printf("  %s: %s\n", what, standard.GetValueWithPath(path).ConvertToChar());
}

}  // namespace

int main(int argc, char** argv) {
  const QORUnicodeString input = argc > 1 ? argv[1] : "examples/data/workshop.QORDrwStandard";
  const std::string directory = argc > 2 ? argv[2] : std::filesystem::temp_directory_path().string();
  // Only the exact ending .xml counts as XML. Any other name, even one in .XML, is read as
  // keywords.
  const bool isXML = std::filesystem::path(input.ConvertToChar()).extension() == ".xml";

  QORDrwParseStandard converter(input);
  converter.Decode(isXML ? QORDftStdXML : QORDftStdKeyword);
  QORString written;
  // This first output also tests the input: if no file name comes back, there was nothing readable
  // to convert.
  converter.CreateOutput(QORDftStdXML, directory.c_str(), written);
  if (written.empty()) {
    std::fprintf(stderr, "%s can't be read as a drafting standard.\n", input.ConvertToChar());
    if (argc < 2) std::fprintf(stderr, "It lies in the project's folder: start the example there, or name a file.\n");
    return 1;
  }
  if (!isXML) converter.Check(QORDftStdKeyword);  // tells which keywords the file lacks
  QORDrwParseStandardUpgradeOptions options;
  // Fills the same string again, so the file opened below is the one named by this step.
  converter.Encode(QORDftStdXML, directory.c_str(), written, options);
  if (written.empty()) {
    std::fprintf(stderr, "%s could not be converted.\n", input.ConvertToChar());
    return 1;
  }

  QORAnnStandardXMLParser standard;
  // The counts come from the file as written, not from what the converter holds in memory. Only
  // the parent standard is still asked of the converter.
  if (FAILED(standard.DecodeXML(written, 1))) return 1;
  std::printf("%s\nbecame %s, version %d, after the standard %s, with\n", input.ConvertToChar(), written.c_str(),
              standard.GetVersion(), converter.GetParentStandard().ConvertToChar());
  PrintCount(standard, "Root.Styles", "kinds of style");
  PrintCount(standard, "Root.EngineeringSymbols", "engineering symbols");
  PrintCount(standard, "Root.ToleranceFormats", "tolerance formats");
  PrintCount(standard, "Root.ValueFormats", "numerical formats");
  PrintCount(standard, "Root.LineTypes", "line types");
  PrintCount(standard, "Root.Frames", "frames");
  PrintCount(standard, "Root.SheetFormat", "sheet formats");
  std::printf("and among its values\n");
  PrintValue(standard, "Root.DressUp.Symbols.FilledArrow.Length", "length of a filled arrow");
  PrintValue(standard, "Root.Styles.Text.Default.Font.Size", "height of texts");
  PrintValue(standard, "Root.Styles.DistanceLengthDimension.Default.ValueDisplayFormat.MainValue.Name",
             "format of lengths");
}

/*
 * Reads a drawing standard from a keyword file or an XML file and writes it as XML, brought up to
 * a later version on the way. Decode() comes first: it fills either the list of parameters or the
 * XML tree, and sets the parent standard that later edits depend on. Writing works on the tree
 * alone, so UpgradeVersion() first builds one from the content when the input was a keyword file.
 * The member reached_ keeps how far the tree has been upgraded, so repeated calls don't run a step
 * twice.
 */
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "host/runtime/system.h"
#include "host/standard/tree.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardKeywords.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/UpgradeSteps.h"

namespace {

QORTrace output("QORDftStandardOutput", "QORDftStandardOutput", QORTraceOn);

struct KeywordLine {
  std::string keyword, value;
};

// Only spaces are removed, not tabs. For "  ab " the start is 2 and the last letter is at 3, so 3
// + 1 - 2 = 2 characters are kept. Text of spaces alone gives an empty string.
std::string Strip(std::string_view text) {
  const std::size_t start = text.find_first_not_of(' ');
  return start == text.npos ? "" : std::string(text.substr(start, text.find_last_not_of(' ') + 1 - start));
}

// "  DIMLTail , 3.5 " is "DIMLTail" and "3.5".
KeywordLine SplitLine(std::string_view line) {
  // Only the first comma splits, so the value may hold others: "A,b,c" is "A" and "b,c". Without a
  // comma the whole line is the keyword.
  const std::size_t comma = line.find(',');
  return {Strip(line.substr(0, comma)), comma == line.npos ? "" : Strip(line.substr(comma + 1))};
}

// It ends with a line feed, a carriage return, or both, which leaves an empty one.
bool ReadLine(std::istream& file, std::string& line) {
  line.clear();
  // The character is kept as an int, so that the end of the file differs from any byte in it.
  for (int next = file.get(); next != '\n' && next != '\r'; next = file.get()) {
    // A last line without a line end still counts, unless it is empty.
    if (next == EOF) return !line.empty();
    line += static_cast<char>(next);
  }
  return true;
}

bool IsPlainKeyword(const std::string& keyword) {
  const int place = QORDftStandardServices::GetIndexFromKeyword(keyword);
  // The index must be tested first, as the other two calls take it as a place in the table.
  return place >= 0 && GetGroupOfKeyword(place) == StandardParameter && GetTypeOfKeyword(place) != 0;
}

QORUnicodeString Join(const char* first, const char* second, const char* third, int endLine) {
  QORUnicodeString joined;
  // Null pieces are left out, which lets the callers below pass one, two or three.
  for (const char* piece : {first, second, third})
    if (piece) joined += piece;
  if (endLine) joined += "\n";
  return joined;
}

}  // namespace

QORDrwParseStandard::QORDrwParseStandard(const QORUnicodeString& path) : path_(path) {}
QORDrwParseStandard::~QORDrwParseStandard() = default;

// ---- Reading

void QORDrwParseStandard::Decode(QORDftStandardServicesStdType kind) {
  // A second call after a success does nothing, whatever kind it names. After a failure isDecoded_
  // stays false, so the call can be repeated.
  if (isDecoded_ || path_.IsNull()) return;
  if (kind == QORDftStdKeyword) {
    if (FAILED(ReadKeywordFile())) {
      // Parameters read before the failure must go, or the next attempt would add to them.
      parameters_.clear();
      return;
    }
    const QORDrwParseParameter* parent = GetParameter("ParentStandard");
    parentStandard_ = parent && !parent->GetValue().IsNull() ? parent->GetValue() : "ISO";
  } else if (kind == QORDftStdXML) {
    auto parser = std::make_unique<QORAnnStandardXMLParser>();
    if (AnnFails(SUCCEEDED(parser->DecodeXML(path_, 1)), parser->GetProblem())) return;
    parser_ = std::move(parser);
    // The upgrade starts from the version of the file, so steps it already has are skipped.
    version_ = reached_ = parser_->GetVersion();
    parentStandard_ = parser_->GetValueWithPath("Root.Dimension.ParentStandard");
    const QORUnicodeString datumMode = parser_->GetValueWithPath("Root.Dimension.TXTDatumMode");
    // ANSI covers two cases, told apart by the datum mode: 1 means ASME and 2 stays ANSI. Another
    // mode is reported, and the parent stays ANSI while decoding goes on.
    if (parentStandard_ == "ANSI" && datumMode == "1")
      parentStandard_ = "ASME";
    else if (parentStandard_ == "ANSI" && datumMode != "2")
      AnnReport("Invalid TXTDatumMode value! Can't determine parent standard");
  } else {
    return;
  }
  isDecoded_ = true;
  inputKind_ = kind;
}

HRESULT QORDrwParseStandard::ReadKeywordFile() {
  constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
  std::error_code error;
  const std::filesystem::path path = path_.ConvertToChar();
  std::ifstream file;
  if (std::filesystem::is_regular_file(path, error) && std::filesystem::file_size(path, error) <= LargestStandardFile)
    file.open(path, std::ios::binary);  // not before: opening a pipe waits for who writes into it
  if (AnnFails(file.is_open(), "The standard file can't be read")) return E_FAIL;

  // Comment blocks nest: each begin adds one and each end takes one away, so after two begins the
  // first end still leaves the text a comment.
  int commentDepth = 0;
  QORUnicodeString descriptionType, descriptionName;
  bool swallows = false;  // the block that is open holds keywords that belong outside
  bool isFirst = true;
  for (std::string line; ReadLine(file, line); isFirst = false) {
    // The mark would otherwise stick to the first keyword, which would then not be recognised.
    if (isFirst && line.starts_with(ByteOrderMark)) line.erase(0, ByteOrderMark.size());
    const auto [keyword, value] = SplitLine(line);
    if (keyword == "BEGIN_COMMENT_BLOCK") ++commentDepth;
    if (commentDepth > 0) {
      if (keyword == "END_COMMENT_BLOCK") --commentDepth;
      continue;
    }
    if (keyword.empty() || keyword.front() == '#') continue;
    const bool begins = keyword == "BEGIN_TOLERANCE" || keyword == "BEGIN_NUMERICAL_DISPLAY";
    const bool ends = keyword == "END_TOLERANCE" || keyword == "END_NUMERICAL_DISPLAY";
    // A plain keyword inside a block is dropped by AddParameter(). If the next block begins before
    // an end was seen, the end was probably forgotten and those keywords were meant to count, so
    // the read fails rather than lose them. An end line clears the flag.
    if (AnnFails(!begins || !swallows, "A block of the standard file has no end")) return E_FAIL;
    if (begins || ends) swallows = false;
    if (keyword == "BEGIN_TOLERANCE") descriptionType = "TOLERANCE";
    if (keyword == "BEGIN_NUMERICAL_DISPLAY") descriptionType = "NUMERICAL_DISPLAY";
    if (ends) descriptionType = descriptionName = "";
    // Set before the line is added, so that the name's own row carries it too. Rows of the block
    // that come before the name get the name held until then.
    if ((descriptionType == "TOLERANCE" && keyword == "TolName") ||
        (descriptionType == "NUMERICAL_DISPLAY" && keyword == "NDName"))
      descriptionName = value;
    swallows |= !descriptionType.IsNull() && IsPlainKeyword(keyword);
    AddParameter(keyword, value, descriptionType, descriptionName);
  }
  // Unknown keywords are skipped silently, so a file of another kind shows itself by giving no
  // parameter at all.
  if (AnnFails(!file.bad() && !parameters_.empty(), "This is no standard file")) return E_FAIL;
  const bool isWhole = commentDepth == 0 && descriptionType.IsNull();
  return AnnFails(isWhole, "The standard file ends inside a block") ? E_FAIL : S_OK;
}

// Keeps a line only where its keyword belongs: plain ones outside the blocks, fields of a
// description inside a block of their own kind. The others, and keywords of type 0, are dropped
// without a report.
void QORDrwParseStandard::AddParameter(const std::string& keyword, std::string value,
                                       const QORUnicodeString& descriptionType,
                                       const QORUnicodeString& descriptionName) {
  const int place = QORDftStandardServices::GetIndexFromKeyword(keyword);
  if (place < 0) return;
  const StandardKeyword& row = GetStandardKeywords()[place];
  const StandardKeywordGroup group = GetGroupOfKeyword(place);
  const bool isPlain = group == StandardParameter;
  const char* const fieldOf = isPlain ? "" : group == ToleranceField ? "TOLERANCE" : "NUMERICAL_DISPLAY";
  const int type = GetTypeOfKeyword(place);
  if (!type || descriptionType != fieldOf) return;

  // The content is later decoded as XML, where angle brackets would be read as markup. "<DEGREE>"
  // becomes "[DEGREE]", a marker that QORDrwSTDValue::ReadText() knows.
  if (type == StandardText) {
    std::ranges::replace(value, '<', '[');
    std::ranges::replace(value, '>', ']');
  }
  if (isPlain)
    parameters_.push_back(std::make_unique<QORDrwParseParameter>(row.keyword, value, type));
  else
    parameters_.push_back(
        std::make_unique<QORDrwParseDescrParameter>(row.keyword, value, type, descriptionName, descriptionType));
}

// When a keyword occurs twice the first one wins. The pointer stays owned by this object and must
// not be deleted.
QORDrwParseParameter* QORDrwParseStandard::GetParameter(const QORUnicodeString& keyword) const {
  for (const auto& parameter : parameters_)
    if (!keyword.IsNull() && parameter->GetKeyword() == keyword) return parameter.get();
  return nullptr;
}

int QORDrwParseStandard::GetParentStandardId() const {
  // Each id is a bit of its own, so several fit in one number: ISO and JIS together are 4 | 8 =
  // 12.
  constexpr std::pair<const char*, int> standards[] = {{"ISO", 4}, {"JIS", 8}, {"ASME", 2}, {"ANSI", 1}};
  for (const auto& [name, id] : standards)
    if (parentStandard_ == name) return id;
  AnnReport("Unknown parent standard!!");
  return 0;
}

int QORDrwParseStandard::ChangeStyleValue(const char* kindPath, const char* valuePath, int parentStandards,
                                          QORAnnStandardXMLValue::Type type, const char* oldText, const char* newText) {
  // Needs the XML tree, which exists after an XML file was decoded or after UpgradeVersion() built
  // it from keywords. The change is made in memory and reaches a file only with the next save.
  if (AnnMissing(parser_) || AnnMissing(kindPath) || AnnMissing(valuePath) || AnnMissing(oldText) ||
      AnnMissing(newText))
    return 0;
  StandardEditor editor(*parser_, parentStandard_);
  return editor.ChangeStyleValue(kindPath, valuePath, static_cast<unsigned>(parentStandards), type, oldText, newText);
}

void QORDrwParseStandard::Check(QORDftStandardServicesStdType kind) {
  Decode(kind);
  const std::span<const StandardKeyword> rows = GetStandardKeywords();
  std::vector<bool> isFound(rows.size());
  for (const auto& parameter : parameters_)
    isFound[QORDftStandardServices::GetIndexFromKeyword(parameter->GetKeyword())] = true;
  int missing = 0;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    // Fields of tolerances and numerical displays are not counted, as they belong to single
    // descriptions and not to the standard as a whole.
    if (!rows[i].isRequired || isFound[i] || GetGroupOfKeyword(static_cast<int>(i)) != StandardParameter) continue;
    output.TraPutLN((std::string("Error: Parameter ") + rows[i].keyword + " not valuated in Standard file").c_str());
    ++missing;
  }
  output.TraPutLN(("Result: " + std::to_string(missing) + " missing parameters in standard file").c_str());
}

// ---- Writing

void QORDrwParseStandard::Encode(QORDftStandardServicesStdType kind, const char* directory, QORString& outputPath,
                                 QORDrwParseStandardUpgradeOptions& options) {
  CreateOutput(kind, directory, outputPath);
  // The target -1 asks for all the steps that are due. An empty path tells the caller that nothing
  // was saved.
  if (!outputPath.empty() && FAILED(EncodeToVersion(-1, options, outputPath.c_str()))) outputPath.clear();
}

void QORDrwParseStandard::CreateOutput(QORDftStandardServicesStdType kind, const char* directory,
                                       QORString& outputPath) {
  outputPath.clear();
  if (!isDecoded_ || kind != QORDftStdXML) return;
  QORUnicodeString inputDirectory, name;
  QORSplitPath(path_, inputDirectory, name);
  // The ending depends on what was read: "Iso.QORDrwStandard" from a keyword file gives "Iso.xml".
  // A name without that ending is kept whole and gets ".xml" added.
  const int end = name.SearchSubString(inputKind_ == QORDftStdXML ? ".xml" : ".QORDrwStandard");
  if (end >= 0) name = name.GetSubString(0, end);
  outputPath = std::string(directory ? directory : ".") + QORPathSeparator + name.ConvertToChar() + ".xml";
}

HRESULT QORDrwParseStandard::EncodeToVersion(int target, QORDrwParseStandardUpgradeOptions& options,
                                             const char* outputPath) {
  if (!isDecoded_) return E_FAIL;
  // Must come before the save: for a keyword file parser_ is null until this call has built the
  // tree.
  const HRESULT upgraded = UpgradeVersion(target, options);
  if (FAILED(upgraded)) return upgraded;
  const HRESULT saved = parser_->SaveInFile(outputPath);
  AnnFails(SUCCEEDED(saved), "Saved failed");
  return saved;
}

HRESULT QORDrwParseStandard::UpgradeVersion(int target, const QORDrwParseStandardUpgradeOptions& options) {
  constexpr int FirstStoredVersion = 110;
  if (!parser_) {
    auto parser = std::make_unique<QORAnnStandardXMLParser>();
    if (AnnFails(SUCCEEDED(parser->DecodeXML(EncodeContent(), 0)))) return E_FAIL;
    parser_ = std::move(parser);
  }
  // Each step leads from the version of the row before it, or from 1, to its own, so the rows must
  // stand in ascending order. With reached_ at 110, the step up to 110 starts lower and is
  // skipped, while one that starts from 110 is due. The target is included: 110 still runs the
  // step to 110.
  int from = 1;
  for (const UpgradeStep& step : UpgradeSteps) {
    const bool isDue = reached_ <= from && (target == -1 || target >= step.version);
    from = step.version;
    if (!isDue) continue;
    StandardEditor editor(*parser_, parentStandard_, options.UpdateDefaults);
    step.upgrade(editor);
    reached_ = step.version;
    // Below 110 only reached_ records the step; this loop writes no version into the tree.
    if (step.version < FirstStoredVersion) continue;
    // Also when the step missed something and ended early: it would find no more the next time.
    const std::string version = std::to_string(step.version);
    editor.Add("Root", {"Version:int:" + version});
    editor.Set("Root.Version", version);
  }
  return S_OK;
}

// ---- Lines of text

void QORDrwParseStandard::AddOutputLine(QORUnicodeString& out, const QORUnicodeString& piece, int endLine) {
  out += piece;
  if (endLine) out += "\n";
}
void QORDrwParseStandard::AddOutputLine(QORUnicodeString& out, const char* first, const char* second, const char* third,
                                        int endLine) {
  out += Join(first, second, third, endLine);
}
void QORDrwParseStandard::AddOutputLine(QORUnicodeString& out, const char* piece, int endLine) {
  out += Join(piece, nullptr, nullptr, endLine);
}

void QORDrwParseStandard::InsertOutputLine(QORUnicodeString& out, int position, const QORUnicodeString& piece,
                                           int endLine) {
  // A position equal to the length appends; one outside the text is ignored and out stays as it
  // was.
  if (position >= 0 && position <= out.GetLength()) out.Insert(position, endLine ? piece + "\n" : piece);
}
void QORDrwParseStandard::InsertOutputLine(QORUnicodeString& out, int position, const char* first, const char* second,
                                           const char* third, int endLine) {
  // Join() has already added the line feed, so 0 is passed on to avoid a second one.
  InsertOutputLine(out, position, Join(first, second, third, endLine), 0);
}
void QORDrwParseStandard::InsertOutputLine(QORUnicodeString& out, int position, const char* piece, int endLine) {
  InsertOutputLine(out, position, Join(piece, nullptr, nullptr, endLine), 0);
}

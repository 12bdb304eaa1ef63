// Converts drafting standard files: a legacy keyword file, or an XML file of an older version, becomes an XML file of
// the current version.
//
//   QORUnicodeString path = "ISO.QORDrwStandard";
//   QORDrwParseStandard converter(path);
//   converter.Decode(QORDftStdKeyword);
//   QORString written;
//   QORDrwParseStandardUpgradeOptions options;
//   converter.Encode(QORDftStdXML, "out", written, options);  // "out/ISO.xml"; empty when it failed
//
// A keyword file is UTF-8. One that isn't is taken for Windows-1252: files in other scripts have to be converted first.
// Blanks around a value don't count: a unit that is to stand apart from its number begins with a no-break space.
#pragma once

#include <memory>
#include <vector>

#include "host/runtime/base.h"
#include "host/runtime/text.h"
#include "host/standard/services.h"
#include "host/standard/tree.h"

// A parameter of a legacy file.
class QORDrwParseParameter {
 public:
  // Type: StandardInteger, StandardReal or StandardText.
  QORDrwParseParameter(const QORUnicodeString& keyword, const QORUnicodeString& value, int type)
      : keyword_(keyword), value_(value), type_(type) {}
  virtual ~QORDrwParseParameter() = default;
  const QORUnicodeString& GetKeyword() const { return keyword_; }
  const QORUnicodeString& GetValue() const { return value_; }

  virtual QORUnicodeString GetDescriptionName() const { return ""; }
  virtual QORUnicodeString GetDescriptionType() const { return ""; }
  virtual void Encode(QORUnicodeString& out) const;  // appends it as XML

 protected:
  void EncodeValue(QORUnicodeString& out, const char* name) const;  // null: it has none

 private:
  QORUnicodeString keyword_, value_;
  int type_;
};

// A field of the description of a tolerance or of a numerical display.
class QORDrwParseDescrParameter : public QORDrwParseParameter {
 public:
  QORDrwParseDescrParameter(const QORUnicodeString& keyword, const QORUnicodeString& value, int type,
                            const QORUnicodeString& descriptionName, const QORUnicodeString& descriptionType)
      : QORDrwParseParameter(keyword, value, type), name_(descriptionName), type_(descriptionType) {}
  QORUnicodeString GetDescriptionName() const override { return name_; }
  QORUnicodeString GetDescriptionType() const override { return type_; }  // "TOLERANCE" or "NUMERICAL_DISPLAY"
  void Encode(QORUnicodeString& out) const override;

 private:
  QORUnicodeString name_, type_;
};

struct QORDrwParseStandardUpgradeOptions {
  bool UpdateDefaults = false;  // brings existing default content to that of each release, too
};

class QOR_EXPORT QORDrwParseStandard {
 public:
  explicit QORDrwParseStandard(const QORUnicodeString& path);
  virtual ~QORDrwParseStandard();
  QORDrwParseStandard(const QORDrwParseStandard&) = delete;
  QORDrwParseStandard& operator=(const QORDrwParseStandard&) = delete;

  // Reads the file, once. One that can't be read is reported, and nothing can be written then.
  void Decode(QORDftStandardServicesStdType kind);
  // Reports the required keywords that a legacy file does not set, on the trace channel "QORDftStandardOutput".
  void Check(QORDftStandardServicesStdType kind);

  // Writes the standard, whole and up to date, into the directory (null: the current one) and gives its path; an empty
  // one when nothing was written. The only kind is XML.
  void Encode(QORDftStandardServicesStdType kind, const char* directory, QORString& outputPath,
              QORDrwParseStandardUpgradeOptions& options);
  void CreateOutput(QORDftStandardServicesStdType kind, const char* directory, QORString& outputPath);  // its path only
  // Stops before the first step that leads beyond the target; -1 is the current version.
  HRESULT EncodeToVersion(int target, QORDrwParseStandardUpgradeOptions& options, const char* outputPath);

  int GetVersion() const { return version_; }  // of the file read; 0 for a legacy one
  static int GetCurrentVersion() { return QORDftStdPersistence::GetCurrentVersion(); }
  // Whether each converted standard begins with a tolerance or number display of this name.
  static bool IsPredefinedDescription(const QORUnicodeString& name);
  QORDrwParseParameter* GetParameter(const QORUnicodeString& keyword) const;  // the first one; null when there is none
  QORUnicodeString GetParentStandard() const { return parentStandard_; }
  int GetParentStandardId() const;  // ANSI 1, ASME 2, ISO 4, JIS 8; 0 for another, which is reported
  // Gives a value ("Arrows.Head.Type") of every style of a kind ("Root.Styles.SectionCallout") a new default, for a set
  // of parent standards: the sum of their numbers. 0: a style has no longer the old one, and the walk stopped there.
  int ChangeStyleValue(const char* kindPath, const char* valuePath, int parentStandards,
                       QORAnnStandardXMLValue::Type type, const char* oldText, const char* newText);

  // Append up to three texts, of which null ones are skipped, and a line end when asked.
  static void AddOutputLine(QORUnicodeString& out, const QORUnicodeString& piece, int endLine);
  static void AddOutputLine(QORUnicodeString& out, const char* first, const char* second, const char* third,
                            int endLine);
  static void AddOutputLine(QORUnicodeString& out, const char* piece, int endLine);
  // The same at a position; one outside the text changes nothing.
  static void InsertOutputLine(QORUnicodeString& out, int position, const QORUnicodeString& piece, int endLine);
  static void InsertOutputLine(QORUnicodeString& out, int position, const char* first, const char* second,
                               const char* third, int endLine);
  static void InsertOutputLine(QORUnicodeString& out, int position, const char* piece, int endLine);

 private:
  HRESULT ReadKeywordFile();
  void AddParameter(const std::string& keyword, std::string value, const QORUnicodeString& descriptionType,
                    const QORUnicodeString& descriptionName);
  HRESULT UpgradeVersion(int target, const QORDrwParseStandardUpgradeOptions& options);

  // What a legacy file says, and what every standard holds beside it, as XML.
  QORUnicodeString EncodeContent() const;
  static void EncodeTypedefs(QORUnicodeString& text);
  void EncodeAdditionalParameters(QORUnicodeString& text) const;
  void EncodeMigratedParameters(QORUnicodeString& text) const;
  void EncodeDescriptions(QORUnicodeString& text) const;
  static void EncodePredefinedDescriptions(QORUnicodeString& text, int kind);
  static void EncodeThicknessTable(QORUnicodeString& text);

  bool isDecoded_ = false;
  QORUnicodeString path_;
  std::vector<std::unique_ptr<QORDrwParseParameter>> parameters_;
  int inputKind_ = 0;
  QORUnicodeString parentStandard_;
  int version_ = 0;
  int reached_ = 0;  // by the content in the parser
  std::unique_ptr<QORAnnStandardXMLParser> parser_;
};

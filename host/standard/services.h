// What the drafting framework knows about standards: the names of their nodes, the keywords of legacy standard files,
// and the widths of pens.
#pragma once

#include "host/runtime/text.h"

struct QORDftStdPersistence {
  static constexpr const char* QORDftStdType = "Standard";
  static constexpr const char* QORDftStdNodeSeparator = ".";
  static constexpr const char* QORDftStdNodeStyles = "Styles";
  static constexpr const char* QORDftStdNodeDimension = "Dimension";
  static constexpr const char* QORDftStdNodeGeneral = "General";
  static constexpr const char* QORDftStdNodeDress = "DressUp";
  static constexpr const char* QORDftStdNodeTolerance = "ToleranceFormats";
  static constexpr const char* QORDftStdNodeValue = "ValueFormats";
  static constexpr const char* QORDftStdNodeThickness = "LineThickness";
  static constexpr const char* QORDftStdNodeLinetypes = "LineTypes";
  static int GetCurrentVersion() { return 280; }  // of the content of standards
};

enum QORDftStandardServicesStdType { QORDftStdXML = 1, QORDftStdKeyword = 2 };

struct QORDftStandardServices {
  // The table of legacy keywords is filled by the library while it loads. An alias names the parameter of the legacy
  // annotation standard that the keyword sets; some keywords have none.
  static void AddKeyword(const QORUnicodeString& keyword, const QORUnicodeString& alias);
  static int GetIndexFromKeyword(const QORUnicodeString& keyword);  // the row from 0; -1 for an unknown one
  static QORUnicodeString GetParamFromKeyword(const QORUnicodeString& keyword);  // its alias, or empty

  // "Styles.Text.Default" is "Styles.Text" and "Default"; a single name has an empty father.
  static QORUnicodeString GetFatherNode(const QORUnicodeString& path);
  static QORUnicodeString GetAttributeSingleName(const QORUnicodeString& path);
};

// Width in millimetres of the pens 1 to 8; others have that of pen 1.
float QORGetMMThickness(int pen, int mode);

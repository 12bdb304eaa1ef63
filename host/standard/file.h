// Standard files: the XML text of a standard's tree, and its way from and to the disk.
#pragma once

#include <string>

#include "host/standard/tree.h"

// What a file holds. Borrowed.
struct StandardRoots {
  QORAnnStandardXMLNode *content, *enumerations, *recordTypes;
};

// Fill empty roots. They answer why they can't, in words, and leave incomplete roots then; else an empty text.
const char* ReadStandardText(const QORUnicodeString& text, const StandardRoots& roots);
const char* ReadStandardFile(const std::string& path, const StandardRoots& roots);  // in the encoding that it declares

std::string WriteStandard(const StandardRoots& roots);  // without control characters, which no XML reader takes

// Whoever reads the path finds the old file or the whole new one. E_FAIL: it can't be written, and is as it was.
HRESULT ReplaceFile(const std::string& path, const std::string& content);

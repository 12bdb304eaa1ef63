// Icons of engineering symbols, as drafting standards hold them: pictures of one bit a pixel in Base64.
#pragma once

#include <string>

class StandardEditor;

// The icon of a symbol, "<DIAMETER>", 16 or 22 pixels wide and high, in the manner of the standard's symbol font.
std::string SymbolIcon(const StandardEditor& editor, const std::string& symbol, int size);

// Texts in the records of a legacy standard. Their fields have room for few characters of one byte each, and keep no
// blanks between words. A text that loses something by that stands whole beside its field, in UTF-8.
#pragma once

#include <span>

#include "host/runtime/text.h"

void SetLegacyText(const QORUnicodeString& text, std::span<char> field, QORString& whole);
QORUnicodeString GetLegacyText(std::span<const char> field, const QORString& whole);

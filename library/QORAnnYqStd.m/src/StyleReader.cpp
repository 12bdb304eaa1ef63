/*
 * Reads the family of a style once, on construction, and tells whether it is among those given.
 */
#include "library/QORAnnYqStd.m/LocalInterfaces/StyleReader.h"

#include <algorithm>
#include <memory>

#include "library/QORAnnYqStd.m/LocalInterfaces/DefaultContent.h"

StyleReader::StyleReader(const QORBaseUnknown_var& style) : style_(style) {
  char16_t* family = nullptr;
  if (style_ && SUCCEEDED(style_->GetFamily(&family))) family_ = family;
  // The text from GetFamily is freed on leaving; a null pointer is harmless here.
  const std::unique_ptr<char16_t[]> owner(family);
}

bool StyleReader::IsOf(std::initializer_list<const char*> families) const {
  return std::ranges::any_of(families, [&](const char* family) { return family_ == family; });
}

bool StyleReader::IsDimension() const { return IsOf(MeasuredDimensions); }

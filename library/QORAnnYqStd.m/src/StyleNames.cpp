/*
 * Turns the name of a frame into its type and back by searching one table, BuiltInFrames. A name
 * that ends in " (fixed)" stands for the index of its shape plus FirstStandardFrame, so both
 * directions have to treat suffix and shift alike.
 */
#include "library/QORAnnYqStd.m/PublicInterfaces/StyleNames.h"

#include <iterator>
#include <string>
#include <string_view>

#include "library/QORAnnBase.m/PublicInterfaces/StandardFrames.h"

namespace {

// Styles name the built-in frames without "Variable_"; those of fixed size, which follow them, end in " (fixed)".
constexpr std::string_view Prefix = "Variable_", Fixed = " (fixed)";

std::string_view ShapeName(std::size_t type) {
  return type == FrameFixedSupport ? "Fixed support" : std::string_view(BuiltInFrames[type]).substr(Prefix.size());
}

}  // namespace

bool FindFrameType(const QORUnicodeString& name, QORDrwFrameType& type) {
  const std::string text = name.ConvertToChar();
  if (text == "None") {
    type = FrameNone;
    return true;
  }
  std::string_view shape = text;
  const bool isFixed = shape.ends_with(Fixed);
  if (isFixed) shape.remove_suffix(Fixed.size());
  for (std::size_t i = 1; i < std::size(BuiltInFrames); ++i) {
    if (shape != ShapeName(i)) continue;
    type = static_cast<QORDrwFrameType>(isFixed ? i + FirstStandardFrame : i);
    return true;
  }
  // An unknown name leaves type as the caller had it.
  return false;
}

QORUnicodeString GetFrameTypeName(QORDrwFrameType type) {
  const bool isFixed = type > FirstStandardFrame;
  const std::size_t shape = static_cast<std::size_t>(isFixed ? type - FirstStandardFrame : type);
  // An index past the table would read beyond its end, so it is called "None" too.
  if (shape == FrameNone || shape >= std::size(BuiltInFrames)) return "None";
  return std::string(ShapeName(shape)) + std::string(isFixed ? Fixed : "");
}

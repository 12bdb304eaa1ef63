// The texts that styles have for codes.
#pragma once

#include <initializer_list>
#include <limits>
#include <optional>
#include <string_view>
#include <utility>

#include "host/runtime/text.h"
#include "host/standard/enums.h"

constexpr int NoStyleCode = std::numeric_limits<int>::min();  // of a text that changes nothing

struct StyleNames {
  std::initializer_list<std::pair<const char*, int>> names;  // of several names for a code the first is written
  int otherwise = 0;                                         // the code of any other text
  const char* unnamed = "";                                  // written for any other code

  const std::pair<const char*, int>* Find(const QORUnicodeString& name) const {
    const std::string_view wanted = name.ConvertToChar();
    for (const auto& each : names)
      if (wanted == each.first) return &each;
    return nullptr;
  }
  int Code(const QORUnicodeString& name) const {
    const auto* found = Find(name);
    return found ? found->second : otherwise;
  }
  std::optional<int> Decode(const QORUnicodeString& name) const {
    const int code = Code(name);
    return code == NoStyleCode ? std::nullopt : std::optional(code);
  }
  const char* Name(int code) const {
    for (const auto& [name, value] : names)
      if (value == code) return name;
    return unnamed;
  }
};

inline constexpr StyleNames YesWhenSet{{{"No", 0}, {"Yes", 1}}, 0, "Yes"};  // only "Yes" sets it
inline constexpr StyleNames YesUnlessNo{{{"No", 0}, {"Yes", 1}}, 1, "Yes"};
inline constexpr StyleNames AnchorPointNames{{{"Top left", AnchorTopLeft},
                                              {"Middle left", AnchorMiddleLeft},
                                              {"Bottom left", AnchorBottomLeft},
                                              {"Top center", AnchorTopCenter},
                                              {"Middle center", AnchorMiddleCenter},
                                              {"Bottom center", AnchorBottomCenter},
                                              {"Top right", AnchorTopRight},
                                              {"Middle right", AnchorMiddleRight},
                                              {"Bottom right", AnchorBottomRight}},
                                             AnchorTopLeft};
inline constexpr StyleNames DimensionLineNames{{{"Regular", DimLineRegular},
                                                {"Two parts", DimLineTwoParts},
                                                {"Leader one part", DimLineLeaderOnePart},
                                                {"Leader two parts", DimLineLeaderTwoParts}},
                                               DimLineRegular};
inline constexpr StyleNames TextDisplayNames{
    {{"Show value", TextBoxValue}, {"Show box", TextBoxBox}, {"Hide value", TextBoxHide}}, TextBoxValue};

// "Rectangle" and, for the frame of fixed size, "Rectangle (fixed)". False, and the same type, for a text that names no
// frame; "None" for a type that has no name.
bool FindFrameType(const QORUnicodeString& name, QORDrwFrameType& type);
QORUnicodeString GetFrameTypeName(QORDrwFrameType type);

// What the styles of all annotations with text have in common.
#pragma once

#include "library/QORAnnStyle.m/PublicInterfaces/StyleTransfer.h"

inline constexpr StyleNames OrientationReferenceNames{
    {{"Sheet", DftOrientSheet}, {"View or 2D component", DftOrientView}}, DftOrientSheet};
inline constexpr StyleNames PrecisionModeNames{{{"Decimal", 1}, {"Fractional", 2}}, 0};

// Formats pad their name with blanks; styles and the list of formats in the standard don't.
HRESULT GetNameOfFormat(QORIDrwDimFormat& format, QORUnicodeString& name);
// Styles count the parts of a number, such as degrees, minutes and seconds, from the other end.
struct DisplayedFactor {
  static HRESULT Get(QORIDrwDimFormat& format, int& factor);
  static HRESULT Set(QORIDrwDimFormat& format, int factor);
};

// The font, and what stands for it below "Graphic".
void ApplyFonts(QORIDftStyle* style, const QORBaseUnknown_var& annotation);
void UpdateFonts(const QORBaseUnknown_var& annotation, QORIDftStyle* style);

// How the text hides what lies behind it. A text that is none of the modes changes nothing.
void ApplyBlanking(QORIDftStyle* style, const QORBaseUnknown_var& annotation);
// E_UNEXPECTED: the annotation has no standard, whose version tells how the mode is called.
HRESULT UpdateBlanking(const QORBaseUnknown_var& annotation, QORIDftStyle* style);

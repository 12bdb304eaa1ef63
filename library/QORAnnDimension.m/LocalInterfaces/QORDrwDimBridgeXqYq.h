// Keeps a dimension in step with what draws it: the legacy standard of its drawing, and its legacy element.
//
//   const DimensionLook look(dimension);
//   QORDrwDimBridgeXqYq::InitYqCurrentState(look, description);
//   const auto element = QORIYqDimension_var::Adopt(factory->CreateYqDimension(description));
//   QORDrwDimBridgeXqYq::ModifyYqObject(look, element);
#pragma once

#include <string>

#include "interfaces/dimension.h"
#include "interfaces/legacy.h"

class QORAnnDescription;
struct DimensionLook;

struct QORDrwDimBridgeXqYq {
  // The first settings of a dimension, as the drafting standard and the kind ask. One that follows an example keeps the
  // example's look, and one whose type changed gets the sign of the new type.
  enum Creation : int { NewDimension = 0, LikeExample = 1, TypeChanged = 2 };
  static void InitAtCreation(const QORIDrwDimDimension_var& dimension, int type, int creation);

  // All that a new dimension of this kind takes from elsewhere for its first settings: dimensions of one kind that find
  // the same start alike. Selects the standard that it is found in.
  static std::string FindSurroundings(const QORIDrwDimDimension_var& dimension, QORDrwDimType type);

  // Writes how the dimension looks into the legacy standard, from which an element takes it when it is made, and
  // completes the description that it is made from.
  static void InitYqCurrentState(const DimensionLook& look, QORAnnDescription& description);
  static void InitYqCurrentState(const QORIDrwDimDimension_var& dimension, QORAnnDescription& description);

  // Gives the element what it doesn't take from there: texts, the place of the value, symbols, gaps.
  static void ModifyYqObject(const DimensionLook& look, const QORIYqDimension_var& element);
  static void ModifyYqObject(const QORIDrwDimDimension_var& dimension);

  // With a decimal point or comma, from 1e-5 to 1e7. E_INVALIDARG: outside, or 0 for a text that doesn't hold one
  // number.
  static HRESULT GetDoubleFromText(const QORUnicodeString& text, double& value);
};

// The fonts of a dimension by name, each once.
struct QORDrwFontBridgeXqYq {
  static HRESULT GetYqFontsFromDimension(const QORISpecObject_var& dimension, QORListValQORUnicodeString& fonts);
  // As the dimension itself has them. S_FALSE: a value has neither prefix nor suffix.
  static HRESULT GetXqFontsFromDimension(const QORISpecObject_var& dimension, QORListValQORUnicodeString& fonts);
};

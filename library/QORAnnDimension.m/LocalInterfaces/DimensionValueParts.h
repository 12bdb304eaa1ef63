// One value of a dimension with everything that hangs on it.
#pragma once

#include "interfaces/dimension.h"
#include "interfaces/text.h"

// Fetches the parts of one value component together, for the main value or the dual one. OfMain
// and OfDual pass a null component on when there is none to take, and then all the members stay
// null. So test the object before using them.
struct DimensionValueParts {
  DimensionValueParts() = default;
  explicit DimensionValueParts(const QORIDrwDimValueComponent_var& value) : component(value) {
    if (!value) return;
    format = value->GetFormat(1);
    secondFormat = value->GetFormat(2);
    text = value->GetText();
    dressUp = value->GetDressUp();
    tolerance = value->GetTolerance();
  }
  static DimensionValueParts OfMain(const QORIDrwDimValue_var& value) {
    return DimensionValueParts(value ? value->GetMainValueComponent() : QORIDrwDimValueComponent_var());
  }
  // Empty when it isn't shown.
  static DimensionValueParts OfDual(const QORIDrwDimValue_var& value) {
    // A hidden dual value comes out empty even if its component exists.
    const bool isShown = value && value->GetDualValueDisplay();
    return DimensionValueParts(isShown ? value->GetDualValueComponent() : QORIDrwDimValueComponent_var());
  }
  // Tells of the component alone, and not whether a format, text or tolerance was obtained from
  // it.
  explicit operator bool() const { return static_cast<bool>(component); }

  QORIDrwDimValueComponent_var component;
  QORIDrwDimFormat_var format, secondFormat;  // the second one of chamfers only
  QORIDrwDimText_var text;
  QORIDrwDimDressUp_var dressUp;
  QORIDrwDimTolerance_var tolerance;
};

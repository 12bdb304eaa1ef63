// The legacy element that draws a dimension, shown as the dimension's view shows it: what it tells is in view
// coordinates, and the paper lengths that it takes are `scale` times those of the view.
//
//   const DrawnDimension drawn(this);
//   if (!drawn) return E_FAIL;
#pragma once

#include "host/legacy/model.h"
#include "interfaces/legacy.h"

// What draws it, behind that element. Null: nothing does.
LegacyDimension* GetDrawing(const QORIYqDimension_var& element);

class DrawnDimension {
 public:
  explicit DrawnDimension(QORBaseUnknown* dimension);
  DrawnDimension(QORBaseUnknown* dimension, const QORIYqDimension_var& element, int version);  // who knows them already

  explicit operator bool() const { return static_cast<bool>(element_); }  // false: nothing is drawn yet
  QORIYqDimension* operator->() const { return element_.operator->(); }
  LegacyDimension* GetDrawing() const { return ::GetDrawing(element_); }

  // Paper lengths from the middle of the dimension line, as the value keeps them: without any along the line, it stands
  // where the layout puts it.
  void PutValue(double along, double across);

  int GetVersion() const { return version_; }
  static int GetVersionOf(QORBaseUnknown* dimension);  // 0: it has none
  double GetScale() const { return scale_; }           // not the view's where the dimension keeps its size

 private:
  void ShowAsInView(QORBaseUnknown* dimension);

  int version_;
  YqTextGpVersionner versioner_;
  QORIYqDimension_var element_;
  double scale_ = 1.0;
};

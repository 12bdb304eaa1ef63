// What a dimension measures and no other one does: connectors, and points that were made for it. They go with it, so
// another dimension that is to measure the same gets copies.
//
//   OwnElements own(view);
//   const QORBaseUnknown_var element = own.Copy(measuredByAnother);
//   ... makes a dimension on it ...
//   own.GiveTo(dimension);  // at the end, those that it doesn't hold are deleted
#pragma once

#include <vector>

#include "host/drawing/view.h"
#include "interfaces/dimension.h"

class OwnElements {
 public:
  explicit OwnElements(const QORIView_var& view) : view_(view) {}
  OwnElements(const OwnElements&) = delete;
  ~OwnElements();

  // Itself where dimensions may share it. Null: it can't be copied.
  QORBaseUnknown_var Copy(const QORBaseUnknown_var& element);
  void Add(const QORBaseUnknown_var& element);  // one that was made for the dimension, or that it may let go
  void GiveTo(const QORIDrwDimDimension_var& dimension) { dimension_ = dimension; }

 private:
  const QORIView_var view_;
  std::vector<QORBaseUnknown_var> elements_;
  QORIDrwDimDimension_var dimension_;
};

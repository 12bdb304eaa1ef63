// An item of a view that no part has made: it shows a copy of the curve.
#pragma once

#include "host/drawing/curve_operations.h"
#include "host/drawing/generated.h"
#include "host/drawing/items.h"
#include "host/drawing/view.h"
#include "host/drawing/view_data.h"
#include "host/features/fields.h"
#include "host/part/product.h"

// Draws a curve into a view: the container of the view lends its factory, the curve becomes a
// shape in the plane of the view, and a new entry under Items receives product and shape. A
// missing container, curve or shape gives null.
inline QORIDrawItem_var MakeItem(const QORIView_var& view, const QORPCurve_var& curve,
                                 const QORIProduct_var& product = nullptr) {
  const QORISpecObject_var feature = view;
  const QORIDrwAccessContainer_var drawing = feature ? feature->GetFeatContainer() : QORIContainer_var();
  if (!drawing || !curve) return nullptr;
  QORProjectedLine line;
  line.curve = curve;
  QORItemShape shape = QORItemShapes(drawing->GetGeoFactory(), QORPlaneOfView(view)).Make(line);
  // Tested before the item is made, so a curve without a shape leaves no empty item in the view.
  if (!shape.geometry.Get()) return nullptr;
  const QORBaseUnknown_var result = QORGetHlrView(view);
  const QORISpecObject_var item = QORFields(result).Make("Items", QORGetItemType(line));
  QORFields(item).SetObject("Product", product);
  QORSetItemShape(item, std::move(shape));
  return item;
}

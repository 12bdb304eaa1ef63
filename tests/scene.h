// Scenes for tests: a drawing with a view and geometry in it.
#pragma once

#include "host/drawing/drawing.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"
#include "host/features/feature_types.h"

struct Scene {
  QORIDrawing_var drawing = QORDrawingServices::NewDrawing("Drawing");
  QORISheet_var sheet = drawing->GetCurrentSheet();
  QORIView_var view = QORDrawingServices::NewView(sheet, ViewSketched, "Front view");

  QORIContainer_var GetContainer() const { return QORISpecObject_var(drawing)->GetFeatContainer(); }

  // A new feature in the view's holder of annotations.
  QORISpecObject_var Add(const char* type) const {
    const QORISpecObject_var feature = QORFeatureCatalog::Create(type, GetContainer());
    view->AddElement(feature);
    return feature;
  }

  QORISpecObject_var Line(QORMathPoint2D start, QORMathPoint2D end) const {
    return QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
  }
  QORISpecObject_var Circle(QORMathPoint2D centre, double radius) const {
    return QORI2DWFFactory_var(view)->CreateCircle(&centre.x, radius);
  }
};

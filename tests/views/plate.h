// A plate with holes, and a drawing that shows it.
#pragma once

#include "host/drawing/generated.h"
#include "host/features/fields.h"
#include "host/modeler/topology.h"
#include "host/part/brep_access.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "tests/scene.h"

// As seen from above, counter-clockwise.
inline QORMathTransformation TurnAboutZ(double radians) {
  return QORMathTransformation::Rotation({QORMathPoint(), QORMathVector(0, 0, 1)}, radians);
}

struct Plate {
  QORDocument* document = QORPartBuilder::CreatePart("Plate");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORISpecObject_var pad = QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60}, 10);
  QORISpecObject_var left = AddHole(25, 30, 12), right = AddHole(70, 30, 20);

  QORISpecObject_var AddHole(double x, double y, double diameter) const {
    return QORPartBuilder::AddHole(tool, {x, y, 10}, {0, 0, -1}, diameter, 10);
  }
  static void SetDiameter(const QORISpecObject_var& hole, double diameter) {
    QORFields(hole).SetReal("Diameter", diameter);
  }
  static void MoveHole(const QORISpecObject_var& hole, double x, double y) {
    QORFields(hole).SetReals("Origin", {x, y, 10});
  }
  // Along x across the upper face, 2 deep.
  QORISpecObject_var AddGroove(double low, double high) const {
    return QORPartBuilder::AddPad(tool, {{0, 0, 8}, {1, 0, 0}, {0, 1, 0}}, GrooveAt(low, high), 10, 1);
  }
  static void MoveGroove(const QORISpecObject_var& groove, double low, double high) {
    const QORRawColldouble profile = GrooveAt(low, high);
    QORFields(groove).SetReals("Profile", {profile.begin(), profile.end()});
  }
  static QORRawColldouble GrooveAt(double low, double high) {
    return {-5, low, 1, 105, low, 1, 105, high, 1, -5, high};
  }
  QORBody_var GetBody() const { return QORIGeometricalElement_var(tool)->GetBody(); }
  QORIProduct_var GetRoot() const { return QORPartBuilder::GetRoot(document); }
  // A constraint of the part itself, between two sides that face along the directions. Null: it can't be built.
  QORISpecObject_var Constrain(int kind, const QORMathVector& first, const QORMathVector& second) const {
    std::vector<QORIBRepAccess_var> sides;
    QORListValQORBaseUnknown_var faces = GetBody()->ListFaces();
    for (const QORMathVector& direction : {first, second})
      for (int i = 1; i <= faces.Size(); ++i)
        if (const QORPlane_var plane = QORFace_var(faces[i])->GetSurface();
            plane && plane->GetPlane().GetNormal().IsParallel(direction)) {
          sides.push_back(QORBRepDecodeCellInBody(faces[i], GetBody()));
          faces.RemovePosition(i);
          break;
        }
    if (sides.size() != 2) return nullptr;
    const QORISpecObject_var constraint = QORPartBuilder::AddConstraint(pad, kind, sides[0], sides[1]);
    return constraint->Update(nullptr) == 0 ? constraint : QORISpecObject_var();
  }
  QORISpecObject_var MeasureWidth() const { return Constrain(CstDistance, {1, 0, 0}, {1, 0, 0}); }
};

struct Sheet : Scene {
  // Axes of the views in the part: seen from above, from the front and from the right.
  static QORMathPlane Top() { return {}; }
  static QORMathPlane Front() { return {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}; }
  static QORMathPlane Side() { return {{0, 0, 0}, {0, 1, 0}, {0, 0, 1}}; }

  QORIView_var Show(const QORIProduct_var& product, const QORMathPlane& plane) const {
    return QORDrawingServices::NewGeneratedView(sheet, ViewPrimary, product, plane);
  }
  static QORIHlrView_var HlrOf(const QORIView_var& view) { return QORIDrwResult_var(view)->GetHlrView(); }
  static QORListValQORIDrawItem_var ItemsOf(const QORIView_var& view) {
    QORListValQORIDrawItem_var items;
    HlrOf(view)->GetItems(items);
    return items;
  }
  // The view has nothing to show for it any more.
  static bool IsGone(const QORIDrawItem_var& item) { return !item || item->IsNull() || !item->GetGeometry(); }
  static int Update(const QORIView_var& view) { return QORISpecObject_var(view)->Update(nullptr); }
  // Shows a section along a line between two points of what the view has shown so far. Answers the line.
  static QORISpecObject_var Cut(const QORIView_var& view, const double (&ends)[4]) {
    const QORISpecObject_var line =
        QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(ends, ends + 2);
    Update(view);
    return line;
  }
};

/*
 * Measures a fillet by the radius of its surface instead of by the curve that the view shows.
 * CheckLocalRules takes that radius from the faces beside the element and keeps it in radius_, so
 * it has to run before DispatchDimCase, which makes the dimension line that long, and
 * ComputeValue, which reports it. CheckLocal2DRules decides whether the projected shape can carry
 * the dimension.
 */
#include <cmath>

#include "host/drawing/generated.h"
#include "host/modeler/geometry.h"
#include "host/modeler/topology.h"
#include "host/runtime/error.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpRadius.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeometry.h"

namespace {

// The faces beside what was picked, or that the dimension keeps.
QORListValQORBaseUnknown_var ListFaces(QORAnnAnnotable& annotable) {
  QORListValQORBaseUnknown_var faces;
  if (const auto parent = dynamic_cast<const QORAnnParent*>(&annotable)) {
    parent->GetCellList(faces);
    return faces;
  }
  const auto selection = dynamic_cast<QORAnnSelection*>(&annotable);
  QORIDrawItem_var item;
  if (selection && SUCCEEDED(selection->GetDrawItem(item))) {
    QORListPtrQORFace shown;
    item->GetFaces(shown);
    for (int i = 1; i <= shown.Size(); ++i) faces.Append(shown[i]);
    return faces;
  }
  // An edge finds its neighbours through the body that holds it. Anything else leaves the list
  // empty.
  QORBaseUnknown_var picked;
  QORBody_var body;
  annotable.GetGeometry(picked);
  if (const QOREdge_var edge = picked; edge && SUCCEEDED(annotable.GetBody(body))) edge->ListBoundedCells(body, faces);
  return faces;
}

}  // namespace

HRESULT QORAnnExpFillet::CheckLocalRules() {
  if (count_ != 1) return E_FAIL;
  QORAnnAnnotable& annotable = *elements_[0].annotable;
  const QORListValQORBaseUnknown_var faces = ListFaces(annotable);
  for (int i = 1; i <= faces.Size(); ++i) {
    const QORFace_var face = faces[i];
    // Other kinds of face convert to a null handle and are passed over, so the plain faces along
    // the fillet do no harm.
    const QORFilletSurface_var fillet = face ? face->GetSurface() : QORSurface_var();
    if (!fillet) continue;
    const double radius = fillet->GetRadius();
    // Neighbours of 5 and 5 agree on 5, while 5 and 8 fail.
    if (radius_ > 0 && std::abs(radius - radius_) > GetAnnTolerance(AnnLength)) return E_FAIL;  // two fillets
    if (radius_ <= 0) radius_ = radius;
  }
  if (faces.Size() == 0 && !elements_[0].pick) {
    // A dimension that was rebuilt from its own data lies on a circle that stands for the fillet.
    QORBaseUnknown_var element;
    annotable.GetGeometry(element);
    double centre[2];
    if (element && element->IsAKindOf(QORDftFurtiveCircle::ClassName()))
      IDMCircle2D_var(element)->GetCircleData(centre, &radius_);
  }
  return radius_ > 0 ? S_OK : E_FAIL;
}

HRESULT QORAnnExpFillet::CheckLocal2DRules() {
  const QORAnn2DType type = elements_[0].geometry.GetGeometryType();
  if (type != d2Curve) return type == d2Circle || type == d2Ellipse ? S_OK : E_FAIL;
  QORAnn3DType type3D;
  elements_[0].annotable->Get3DType(type3D);
  // A picked free curve passes for a face but not for an edge.
  return !elements_[0].pick || type3D == d3Face ? S_OK : E_FAIL;
}

// The view may show the fillet at an angle: the line is as long as the radius all the same.
HRESULT QORAnnExpFillet::DispatchDimCase() {
  const HRESULT result = QORAnnExpRadius::DispatchDimCase();
  const QORMathPoint2D tip = description_.Pt2LDC();
  // Just the direction towards the centre found by the base class is used. With the tip at (10,
  // 0), that centre at (4, 0) and radius_ 5, the line starts at (5, 0).
  description_.Pt1LDC() = tip + radius_ * QORMathDirection2D(description_.Pt1LRC() - tip);
  return result;
}

HRESULT QORAnnExpFillet::ComputeValue() {
  description_.SetValue(radius_);
  return S_OK;
}

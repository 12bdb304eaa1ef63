/*
 * Measures between the two silhouette edges of a single ruled face. Generate3D turns the one
 * picked element into two lines, the left and right edge or, for a half angle, the axis and one
 * edge; Generate2D then projects both, so it relies on Generate3D having filled the second
 * element. With any count other than one, both leave the work to QORAnnExpert.
 */
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpSides.h"

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRuled.h"

bool QORAnnExpSides::IsSeenFromSide(QORAnnSurfType surface) const {
  const QORAnnAnnotable& face = *elements_[0].annotable;
  QORAnn3DType type;
  // Starting from vwUnset makes the answer no if GetOrientation leaves the value alone.
  QORAnnViewing viewing = vwUnset;
  face.Get3DType(type);
  if ((type != d3Face && type != d3Surface) || elements_[0].GetSurfType() != surface) return false;
  face.GetOrientation(face.IntoElement(plane_), viewing);
  return viewing == vwAxisInPlane;
}

HRESULT QORAnnExpSides::Generate3D() {
  if (count_ != 1) return QORAnnExpert::Generate3D();
  QORAnnMeasured &picked = elements_[0], &other = elements_[1];
  // The cutting profile and picked side are changed on a copy, so the element's own annotable
  // keeps its settings.
  const std::unique_ptr<QORAnnAnnotable> face(picked.annotable->Copy());
  face->SetCuttingProfile(nullptr);  // a section cuts a single side at each place
  if (const auto selection = dynamic_cast<QORAnnSelection*>(face.get())) selection->SetInfo(AnnPickSide, 0);
  const std::unique_ptr<QORAnnWire> wire(QORAnnOperator3D2D(face->IntoElement(plane_), face.get()).CreateWire());
  const auto silhouette = dynamic_cast<QORAnnWRuled*>(wire.get());
  if (!silhouette) return E_FAIL;
  // Part of a turn may show only its other side by now, which has the same size.
  if (FAILED(silhouette->Extract(picked.geometry3D, picked.record))) face->GetAssociativity(picked.record);

  // This is a reference, so a side that is neither left nor right is replaced in the record
  // itself, before the record is copied to the other element. The two records then differ in
  // Contour alone.
  int& side = picked.record.Contour;
  if (side != ctLeft && side != ctRight) side = picked.GetSurfType() == stCylinder ? ctRight : ctLeft;
  picked.record.Interpretation = 0;
  other.record = picked.record;
  other.record.Contour = side == ctLeft ? ctRight : ctLeft;
  other.pick = picked.pick;
  QORAnnLine left(configuration_), right(configuration_), axis(configuration_);
  if (FAILED(silhouette->GetLeftEdge(left)) || FAILED(silhouette->GetRightEdge(right)) ||
      FAILED(silhouette->GetAxisLine(axis)))
    return E_FAIL;
  const bool isHalfAngle = isHalf_ && description_.GetMode() == DrwDimAngle;
  picked.geometry3D = side == ctLeft ? left : right;
  other.geometry3D = side == ctLeft ? right : left;
  if (isHalfAngle) {
    // The picked edge has to move over before the axis takes its place, or it would be lost.
    other.geometry3D = picked.geometry3D;
    picked.geometry3D = axis;
  }
  return S_OK;
}

HRESULT QORAnnExpSides::Generate2D() {
  if (count_ != 1) return QORAnnExpert::Generate2D();
  const QORMathPlane plane = elements_[0].annotable->IntoElement(plane_);
  // Both elements are projected although count_ is 1, and on the same plane, as both lines come
  // from one face.
  for (int i : {0, 1}) {
    elements_[i].geometry3D.ProjectOnPlane(plane, elements_[i].geometry);
    if (!elements_[i].geometry.GetObject()) return E_FAIL;
  }
  return S_OK;
}

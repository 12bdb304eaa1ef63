// How a dimension remembers an element that was picked in a section.
#include <cmath>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

namespace {

// By an angle on a sphere, by the side or circle on any other round face. False: it is no round face.
bool InterpretByAngle(const QORAnnSelection& selection, QORAnnAssociativity& record) {
  QORAnnSurfType surface;
  selection.GetSurfType(surface);
  if (surface == stUndef || surface == stPlane) return false;
  if (surface == stSphere) {
    QORAnn2DGeometry shown;
    selection.Get2DGeometry(shown, 0);
    const std::unique_ptr<QORAnnCircle2D> circle(shown.AsCircle());
    if (!circle) return false;
    const QORMathVector2D way = shown.GetReferencePt(nullptr) - circle->GetCenter().AsPoint();
    const double radians = std::atan2(way.y, way.x);
    record.RealB = radians < 0 ? radians + QOR2PI : radians;
    return true;
  }
  const std::unique_ptr<QORAnnSelection> whole(selection.Copy());
  constexpr int noSecondInfo = 0;
  whole->SetCuttingProfile(nullptr);
  QORAnnInfo info;
  QORAnnViewing viewing;
  selection.GetInfo(info);
  selection.GetOrientation(viewing);
  // The cut is a wall, however near to the axis it runs. From the end it is a circle, which has its centre in the cut.
  if (info != AnnPickAxis || viewing == vwAlongAxis) whole->SetInfo(AnnPickSide, noSecondInfo);
  QORAnn3DGeometry geometry;
  QORAnnAssociativity found;
  QORAnnOperator3D2D(whole.get()).Generate3D(geometry, found);
  if (surface == stTorus && found.SubElement != 0) {
    record.Contour = found.Contour;
    record.SubElement = found.SubElement;
  } else if (surface != stTorus && found.Contour != ctUndefined) {
    record.Contour = found.Contour;
  }
  return true;
}

}  // namespace

HRESULT QORDrwDimServices::FormatSelectionForSection(QORAnnSelection* selection, unsigned char mode,
                                                     QORISpecObject_var& profile, int& profileKind,
                                                     QORAnnAssociativity& record) {
  if (AnnMissing(selection)) return E_UNEXPECTED;
  selection->GetCuttingProfile(profile);
  profileKind = SectionCuts;
  if (!profile) {
    profileKind = SectionGoesWith;
    const HRESULT result = selection->GetFalseCuttingProfile(profile);
    if (mode != 0 && result == S_OK && profile) record.Interpretation = 0;
  }
  if (mode == 0) record.Interpretation = 3;

  const double angle = record.RealB;
  QORAnnViewing viewing;
  selection->GetOrientation(viewing);
  const bool isInterpreted = profile && record.Interpretation == 1 && viewing != vwOblique;
  if (isInterpreted && InterpretByAngle(*selection, record)) record.Interpretation = 2;

  QORAnn2DType type;
  selection->Get2DType(type, 0);
  if (record.Interpretation == 2 && selection->GetGeomListSize() > 1 && viewing != vwAxisInPlane &&
      (type == d2Circle || type == d2Ellipse)) {
    record.Interpretation = 1;
    record.RealB = angle;
  }
  return isInterpreted ? S_OK : E_FAIL;
}

/*
 * Lays radius and diameter dimensions across round shapes: cylinders from the side, circles seen
 * edge-on, circles measured square to a direction, and tori. The cylinder expert works on two
 * lines even for a single cylinder, with elements_[1] holding the second one, and sets both ends
 * of the dimension line itself. The edge and tangent experts take two anchors from their one
 * element and leave the rest to LayLine. The torus expert adds checks before and after the
 * geometry in space is generated. Elements that don't fit are refused with E_FAIL.
 */
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpDimSide.h"

#include <cmath>

#include "host/modeler/topology.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWCyl.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnEdgeEval.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

// The face that a section cuts there; null outside of sections.
QORFace_var GetCutFace(const QORAnnAnnotable& element) {
  QORBaseUnknown_var cell;
  element.GetGeometry(cell);
  // An edge is asked for the face that was cut; any other cell is taken for the face itself,
  // provided that the element has a cutting profile.
  if (const QOREdge_var cut = cell) return cut->GetCutFace();
  QORISpecObject_var profile;
  element.GetCuttingProfile(profile);
  return profile ? QORFace_var(cell) : QORFace_var();
}

// Whether the line is where a section cuts the end of a round part through its middle: there it is as wide as its rim.
bool IsCutThroughCircle(const QORAnnMeasured& element) {
  const auto* cut = element.geometry3D.Get<QORAnnLine>();
  const QORFace_var face = cut ? GetCutFace(*element.annotable) : QORFace_var();
  if (!face) return false;
  const QORMathPoint start = cut->GetStartPoint(), end = cut->GetEndPoint(), middle = start + 0.5 * (end - start);
  for (const QOREdge_var edge : face->ListEdges()) {
    const QORAnnEdgeEval evaluated(edge);
    const QORCircle_var rim = evaluated.GetCanonicalGeometry();
    // A cut through the middle is a whole diameter. For a cut 20 long, a rim of radius 10 about
    // its middle fits; a cut 16 long beside the centre of that rim doesn't, as 20 - 16 leaves 4.
    if (rim && rim->GetCenter().DistanceTo(middle) < tolerance &&
        std::abs(2 * rim->GetRadius() - start.DistanceTo(end)) < tolerance)
      return true;
  }
  return false;
}

}  // namespace

// ----------------------------------------------------------------------------------------------------------- Cylinders

HRESULT QORAnnExpDimCylinder::CheckLocalRules() {
  // Two faces of one cylinder go on as a single element, so that the rule for one cylinder applies
  // to them. The second annotable is gone afterwards, and code that reads it has to look at count_
  // first.
  if (count_ == 2 && AreHalvesOfOne()) {
    count_ = 1;
    elements_[1].annotable.reset();
  }
  if (count_ == 1) return IsSeenFromSide(stCylinder) ? S_OK : E_FAIL;
  if (count_ != 2) return E_FAIL;
  int edges = 0, drawn = 0;
  for (int i : {0, 1}) {
    QORAnnType type;
    QORAnn3DType type3D;
    QORAnnEdgeType edge;
    elements_[i].annotable->GetType(type, 1);
    elements_[i].annotable->Get3DType(type3D);
    elements_[i].annotable->GetEdgeType(edge);
    drawn += type != Type3D;
    edges += type == Type3D && type3D == d3Edge && edge == etLine;
  }
  // An element adds to one counter at most, so a sum of 2 means that both qualify, be it as drawn
  // lines, as straight edges of the part, or as one of each.
  return drawn + edges == 2 ? S_OK : E_FAIL;
}

bool QORAnnExpDimCylinder::AreHalvesOfOne() const {
  QORMathPlane planes[2];
  double radii[2];
  QORAnnLine axes[]{QORAnnLine(configuration_), QORAnnLine(configuration_)};
  for (int i : {0, 1}) {
    const QORAnnAnnotable& face = *elements_[i].annotable;
    QORAnn3DType type;
    face.Get3DType(type);
    if (type != d3Face || elements_[i].GetSurfType() != stCylinder) return false;
    planes[i] = face.IntoElement(plane_);
    const QORAnnWCyl cylinder(planes[i], &face);
    radii[i] = cylinder.GetRadius();
    if (FAILED(cylinder.GetAxisLine(axes[i]))) return false;
  }
  // Equal radii in one plane aren't enough, since two equal holes side by side could have them
  // too. The axes must also start at the same point.
  return QORAnnMathServices::AreIdentical(planes[0], planes[1]) && std::abs(radii[0] - radii[1]) < tolerance &&
         axes[0].GetStartPoint().DistanceTo(axes[1].GetStartPoint()) < tolerance;
}

HRESULT QORAnnExpDimCylinder::CheckLocal2DRules() {
  // Even when count_ is 1, elements_[1] has to hold a line here, because DispatchDimCase measures
  // between the two.
  const QORAnnLine2D *first = elements_[0].GetLine(), *second = elements_[1].GetLine();
  return first && second && std::abs(Cross(first->GetDirection(), second->GetDirection())) < tolerance ? S_OK : E_FAIL;
}

HRESULT QORAnnExpDimCylinder::DispatchDimCase() {
  QORAnnMeasured* const placing = GetPlacingElement();
  if (!placing) return E_FAIL;
  const QORDrwDimType type = description_.GetMode();
  const QORMathDirection2D along = Orient(elements_[0].GetLine()->GetDirection());
  // Without an end there is nothing to count a value from.
  if (!placing_.point && placing_.domain == DimPosDomain1 && placing->CountEndsAtInfinity() == AnnLineUnbounded)
    placing_.point = placing->pick ? *placing->pick : placing->GetLine()->GetCenter().AsPoint();

  QORMathPoint2D anchors[2][2];
  if (!placing_.point) GetAnchors(*placing, placing->pick, &along, anchors[0]);
  Place(type, placing->geometry, placing->record, anchors[0][0], along);
  for (int i : {0, 1}) {
    // Place has settled place_ by now, and the anchors of both lines are taken again for it,
    // including the one that Place was given. A line without ends then falls back on its centre.
    elements_[i].geometry.GetAnchorPoint(type, &place_.x, &along.x, &anchors[i][0].x, elements_[i].record);
    if (elements_[i].CountEndsAtInfinity() == AnnLineUnbounded)
      anchors[i][0] = elements_[i].GetLine()->GetCenter().AsPoint();
  }

  const QORMathPoint2D &first = anchors[0][0], &second = anchors[1][0];
  const bool runsFromFirst = type != DrwDimRadiusCylinder || (isHalf_ && count_ == 2);  // which is a side, or the axis
  QORAnnType firstType;
  elements_[0].annotable->GetType(firstType, 1);
  const int last = !runsFromFirst && firstType == Type3D ? 0 : 1;
  // A radius that has no axis line to start from starts halfway between the sides: with sides at 0
  // and 20 it runs from 10 to the side that last names.
  SetLines(runsFromFirst ? first : first + (second - first) / 2, anchors[last][0], along);
  // A start halfway between the sides has no measured line under it, so its extension line stays.
  if (runsFromFirst && elements_[0].GetLine()->IsIncluded(description_.Pt1LDC())) description_.extLine1 = LegacyHidden;
  if (elements_[last].GetLine()->IsIncluded(description_.Pt2LDC())) description_.extLine2 = LegacyHidden;
  return ComputeSlantedPoints(along) == S_OK ? S_OK : E_FAIL;
}

HRESULT QORAnnExpDimCylinder::ApplyGraphics() {
  // With two elements the first may be the axis already, and the line needs no halving.
  const bool runsFromAxis = isHalf_ && count_ == 1 && description_.GetMode() == DrwDimDiameterCylinder;
  return runsFromAxis ? HalveLines() : S_OK;
}

// --------------------------------------------------------------------------------------------- Circles seen edge-on

HRESULT QORAnnExpDimEdge::CheckLocalRules() {
  if (count_ != 1) return E_FAIL;
  QORAnn3DType type;
  QORAnnEdgeType edge;
  elements_[0].annotable->Get3DType(type);
  elements_[0].annotable->GetEdgeType(edge);
  if (type == d3Curve || edge == etCurve) elements_[0].annotable->Canonize();
  return S_OK;
}

HRESULT QORAnnExpDimEdge::CheckLocal2DRules() {
  if (count_ != 1 || !elements_[0].GetLine() || elements_[0].CountEndsAtInfinity() != AnnLineBounded) return E_FAIL;
  // Much of a part shows as a line, but only a circle has a radius. A line that is drawn may stand for one.
  constexpr unsigned char approximate = 1;
  const QORAnn3DGeometry& ofPart = elements_[0].geometry3D;
  // AsCircle hands over ownership, and the unique_ptr frees the circle, which is needed just for
  // the test. An element without an object in space is a drawn line and passes at once.
  const bool isCircle = !ofPart.GetObject() || std::unique_ptr<QORAnnCircle>(ofPart.AsCircle(approximate)) ||
                        IsCutThroughCircle(elements_[0]);
  return isCircle ? S_OK : E_FAIL;
}

HRESULT QORAnnExpDimEdge::DispatchDimCase() {
  QORMathVector2D across;
  if (placing_.mode == DimPosSecond || FAILED(elements_[0].geometry.GetNormal(description_.GetMode(), across)))
    return E_FAIL;
  const QORMathDirection2D normal = Orient(across);
  QORMathPoint2D anchors[2];
  GetAnchors(elements_[0], elements_[0].pick, &normal, anchors);
  return LayLine(elements_[0], anchors, normal);
}

// ------------------------------------------------------------------------------------------------------------ Tangents

HRESULT QORAnnExpDimTangent::DispatchDimCase() {
  if (count_ != 1 || elements_[0].geometry.GetGeometryType() != d2Circle || IsTrueSize()) return E_FAIL;
  const QORMathDirection2D normal = GetNormal(GetPrescribedDirection().value_or(QORMathDirection2D()));
  QORMathPoint2D anchors[2];
  GetAnchors(elements_[0], elements_[0].pick, &normal, anchors);
  return LayLine(elements_[0], anchors, normal);
}

// ---------------------------------------------------------------------------------------------------------------- Tori

HRESULT QORAnnExpDimTorus::CheckLocalRules() {
  if (count_ != 1 || IsTrueSize()) return E_FAIL;
  const QORAnnAnnotable& torus = *elements_[0].annotable;
  QORAnnSurfType surface;
  QORAnnViewing viewing;
  QORISpecObject_var profile;
  torus.GetSurfType(surface);
  torus.GetOrientation(viewing);
  torus.GetCuttingProfile(profile);
  return surface == stTorus && viewing == vwAxisInPlane && !profile ? S_OK : E_FAIL;
}

HRESULT QORAnnExpDimTorus::Generate3D() {
  const HRESULT result = QORAnnExpert::Generate3D();
  const auto* circle = elements_[0].geometry3D.Get<QORAnnCircle>();
  const int which = elements_[0].record.SubElement;
  const bool isAboutAxis = which >= QORAnnWTorus::Inner && which <= QORAnnWTorus::Middle;
  // The range test leans on the order of the enumerators from Inner to Middle. A failure of the
  // base class is passed on as it is; after a success, anything but a closed circle in that range
  // becomes E_FAIL.
  return FAILED(result) || (circle && circle->IsClosed() && isAboutAxis) ? result : E_FAIL;
}

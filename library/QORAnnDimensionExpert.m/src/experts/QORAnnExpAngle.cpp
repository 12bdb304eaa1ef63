/*
 * Builds an angle dimension between two lines, or between the two outlines of a single cone. The
 * rule check accepts the selected elements, DispatchDimCase turns them into lines, settles the
 * sector and the arc radius and fills the description, and ComputeValue then measures between the
 * arms it stored. The dispatch therefore has to succeed before the value is computed.
 */
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpAngle.h"

#include <cmath>

#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnAngLineLine.h"

HRESULT QORAnnExpAngle::SetAngleCreationMode(QORDrwDimAngleSector sector) {
  // A plain range test, so it depends on the enumerators staying in order from no sector to the
  // seventh.
  if (sector < DrwDimNoSector || sector > DrwDimSector7) return E_INVALIDARG;
  sector_ = sector;
  return S_OK;
}

HRESULT QORAnnExpAngle::CheckLocalRules() {
  if (count_ == 1) return IsSeenFromSide(stCone) ? S_OK : E_FAIL;
  if (count_ != 2) return E_FAIL;
  for (int i : {0, 1}) {
    QORAnnType type;
    QORAnn2DType type2D;
    QORAnn3DType type3D;
    elements_[i].annotable->GetType(type, 1);
    elements_[i].annotable->Get2DType(type2D, 0);
    elements_[i].annotable->Get3DType(type3D);
    // Model elements need a defined type with a direction to offer, which rules out points and
    // vertices; drawn elements must be lines.
    const bool isFit = type == Type3D ? type3D != d3Undef && type3D != d3Point && type3D != d3Vertex : type2D == d2Line;
    if (!isFit) return E_FAIL;
  }
  return S_OK;
}

HRESULT QORAnnExpAngle::DispatchDimCase() {
  for (int i : {0, 1}) {
    // An arc seen edge-on counts by its whole diameter.
    if (const auto arc = dynamic_cast<const QORAnnExtLine2D*>(elements_[i].geometry.GetObject()))
      elements_[i].geometry =
          QORAnnLine2D(arc->GetAlternateStartPoint().AsPoint(), arc->GetAlternateEndPoint().AsPoint(), configuration_);
  }
  const auto first = elements_[0].GetLine();
  const auto second = elements_[1].GetLine();
  // Both entries must supply a line even when count_ is 1.
  if (!first || !second) return E_FAIL;
  if (count_ == 1) elements_[0].pick = elements_[1].pick = std::nullopt;
  QORAnnAngLineLine angle(*first, elements_[0].pick, *second, elements_[1].pick, configuration_);
  if (const HRESULT result = angle.SetSector(sector_); FAILED(result)) return result;
  // A negative cross product means the second arm lies clockwise from the first, so the
  // counter-clockwise angle exceeds 180 degrees. For a cone without a requested sector, the
  // complementary one is taken instead.
  const bool isOutside = Cross(angle.GetArmDirection(0), angle.GetArmDirection(1)) < 0;
  if (count_ == 1 && sector_ == DrwDimNoSector && isOutside) {  // of the cone
    QORDrwDimServices::GetComplementaryAngleSector(angle.GetSector(), sector_);
    angle.SetSector(sector_);
  }

  const bool isKept = origin_ == DrwOriginUpdate || origin_ == DrwOriginPaste;
  const QORAnnArcPlace kept = isKept ? description_.arcPlace : QORAnnArcPlace();
  // A given point wins, then the place kept from an update or paste, then the kept radius. For a
  // new dimension placing_.value is a distance beyond the ends instead, and the next statement
  // replaces it with the resulting radius.
  const double radius = placing_.point ? angle.GetRadiusThrough(*placing_.point)
                        : kept.end     ? angle.GetRadiusAt(kept)
                        : isKept       ? placing_.value
                                       : angle.GetRadiusBeyondEnds(placing_.value);
  placing_.value = angle.Compute(radius, description_);
  description_.arcPlace = kept.end ? kept : angle.GetPlace(placing_.value);
  if (angle.AreLinesExchanged()) description_.keepsOrder = 0;
  // Stores the sector actually used, so a later run starts from it rather than choosing again.
  sector_ = angle.GetSector();
  for (int arm : {0, 1}) arms_[arm] = angle.GetArmDirection(arm);
  return S_OK;
}

HRESULT QORAnnExpAngle::ComputeValue() {
  double radians = arms_[0].GetAngleTo(arms_[1]);
  // The plane of the true size may be seen from behind.
  if (plane_.GetNormal() * viewPlane_.GetNormal() < 0) radians = -radians;
  // Must come before the wrap below, or a tiny negative angle would become almost a full turn. A
  // true negative such as -π/2 becomes 3π/2.
  if (std::abs(radians) < GetAnnTolerance(AnnAngular)) radians = 0;
  description_.SetValue(radians < 0 ? radians + QOR2PI : radians);
  return S_OK;
}

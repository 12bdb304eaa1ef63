/*
 * Works out where a foreshortened radius line begins and keeps that point, or a reference to the
 * element that gives it, with the dimension. GetForshortenedDimLine is the gate: a point is
 * computed or held only for a dimension whose line it returns. The reference is an attribute of
 * the dimension, and setting it marks the dimension as out of date. A version property decides
 * whether the line's own flag is heeded.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/drawing/toolboxes.h"
#include "host/features/feature_types.h"
#include "host/runtime/value.h"
#include "interfaces/connector.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ForeshortenedLine.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MadeForDimension.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"

namespace {

constexpr const char* VersionProperty = "ForshortenVersion";

double GetTextSize(const QORIDrwDimDimension_var& dimension) {  // 0: there is no value
  const QORIDrwDimValue_var value = dimension->GetValue();
  const QORIDrwDimValueComponent_var component =
      value ? value->GetMainValueComponent() : QORIDrwDimValueComponent_var();
  const QORIDrwDimDressUp_var dressUp = component ? component->GetDressUp() : QORIDrwDimDressUp_var();
  return dressUp ? dressUp->GetSize() : 0.0;
}

}  // namespace

HRESULT QORDrwForshortenServices::ComputeBeginingPoint(QORBaseUnknown* object, QORMathPoint2D& beginPoint) {
  const QORIDrwDimDimension_var dimension = object;
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  if (!GetForshortenedDimLine(dimension)) return E_FAIL;
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  // The text size is divided by the view scale so that it can be compared with the line's points;
  // at a scale of 0.5, a size of 3.5 counts as 7.
  const double textSize = GetTextSize(dimension) / std::abs(QORDftModelToolbox::GetScaleOfView(dimension->GetView()));
  if (AnnMissing(line) || AnnFails(textSize > 0.0, "The dimension has no value")) return E_UNEXPECTED;

  QORMathPoint2D start, end;
  line->GetDimLinePoints(&start.x, &end.x, nullptr);
  beginPoint = ComputeBeginingPoint(start, end, textSize);
  return S_OK;
}

QORMathPoint2D QORDrwForshortenServices::ComputeBeginingPoint(const QORMathPoint2D& start, const QORMathPoint2D& end,
                                                              double textSize) {
  const QORMathVector2D along = end - start;
  const double length = along.Norm();
  // With a length of 100 and a text size of 3.5, reach is 65 and turn is 17.5 / 65, about 0.27
  // radians, so the point lies 65 from start. With a length of 30, reach is -5: the turn becomes a
  // right angle and the distance 0.3, which keeps the point off start.
  constexpr double RoomForValue = 10.0, Offset = 5.0, ShortestShare = 0.01;  // the first two in text sizes
  const double reach = length - RoomForValue * textSize;
  const double turn = reach > 0.0 ? std::min(QORPIBY2, Offset * textSize / reach) : QORPIBY2;
  const double distance = std::max(ShortestShare * length, reach);
  return start + distance * (QORMath2x2Matrix::Rotation(turn) * QORMathDirection2D(along));
}

QORIDrwDimDimensionLineForshortened_var QORDrwForshortenServices::GetForshortenedDimLine(
    const QORIDrwDimDimension_var& dimension) {
  const QORIProperty_var properties = dimension;
  if (AnnMissing(properties)) return nullptr;
  const int type = dimension->GetDimensionType();
  if (!IsOnCircle(type) || !IsOfRadiusFamily(type)) return nullptr;  // an angle would lose its vertex
  const QORIDrwDimDimensionLineLinear_var line = dimension->GetDimensionLine();
  // The flag counts only where the version property exists, whatever its value. Without the
  // property the line is handed out even if its flag is 0.
  if (!line || (properties->HasProperty(VersionProperty) && line->IsForshortened() == 0)) return nullptr;
  return line->GetForshortenedLine();
}

HRESULT QORDrwForshortenServices::GetBeginingPointReference(QORBaseUnknown* dimension, QORBaseUnknown_var& reference) {
  reference = nullptr;
  if (AnnMissing(dimension)) return E_INVALIDARG;
  const QORISpecAttrAccess_var attributes = dimension;
  if (AnnMissing(attributes)) return E_UNEXPECTED;
  reference = attributes->GetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionFSBeginingPointRef());
  // S_FALSE also passes SUCCEEDED, so callers must test the reference itself.
  if (!reference) return S_FALSE;
  AnnFails(QORIDrwConnector_var(reference) || QORI2DLine_var(reference),
           "Reference is neither a 2DLine nor a Connector");
  return S_OK;
}

HRESULT QORDrwForshortenServices::SetBeginingPointReference(QORBaseUnknown* dimension, QORBaseUnknown* reference) {
  if (AnnMissing(dimension)) return E_INVALIDARG;
  const QORISpecObject_var feature = dimension;
  const QORISpecAttrAccess_var attributes = dimension;
  if (AnnMissing(feature) || AnnMissing(attributes)) return E_UNEXPECTED;
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwDimensionFSBeginingPointRef();
  // The old reference has to be read before the attribute is overwritten, or it could no longer be
  // cleaned up. A null new reference unsets the attribute.
  QORBaseUnknown_var old;
  GetBeginingPointReference(dimension, old);
  if (AnnFails(SUCCEEDED(reference ? attributes->SetSpecObject(key, reference) : attributes->Unset(key))))
    return E_UNEXPECTED;
  // Setting the same element again must not delete it, hence the comparison.
  if (!(old == reference)) DeleteMadeForDimension(old);
  feature->SetUpToDate(0);
  return S_OK;
}

void QORDrwForshortenServices::HoldBeginingPoint(const QORIDrwDimDimension_var& dimension) {
  const QORIAnnDimensionLineForeshortened_var line = GetForshortenedDimLine(dimension);
  int behavior = 0;
  QORMathPoint2D drawn;
  if (line && SUCCEEDED(line->GetMoveBehavior(behavior)) && behavior == BeginPointStays &&
      line->GetCenterPoint(drawn) == S_OK)
    line->SetBeginingPoint(drawn);
}

void QORDrwForshortenServices::SetForshortenVersion(const QORBaseUnknown_var& dimension) {
  constexpr int SaysWhetherForeshortened = 1;
  WriteProperty(dimension, VersionProperty, SaysWhetherForeshortened);
}

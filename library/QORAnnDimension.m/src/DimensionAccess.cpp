/*
 * Finds what belongs to a dimension, given the dimension or one of its parts: its system, view,
 * standards, configuration and slots. The lookups resolve the feature or its early object first
 * and mostly answer with an empty handle or a default when there is none. The slots of the lines
 * are reached through a link kept in the dimension's own slots. ReadPoints and WritePoints carry
 * up to three points between such slots and plain arrays.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"

#include "host/drawing/view.h"
#include "host/features/feature_types.h"
#include "host/math/finite.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"

namespace {

DimSlots GetPartSlots(QORBaseUnknown* part, const DimPart& link) {
  const QORISpecObject_var linked = GetDimensionSlots(part).Get(link);
  return DimSlots(QORGetEarlySpec(linked));
}

// True only if there is a legacy standard and it could deliver the parameter, so callers can
// preset a default and ignore the answer's absence.
template <class T>
bool ReadLegacyParameter(QORBaseUnknown* part, const char* name, T& value) {
  const QORIAnnotationStandard_var standard = GetLegacyStandardOf(part);
  return standard && SUCCEEDED(standard->GetStandardParameter(GetYqStdParam(name), &value, nullptr, 0));
}

}  // namespace

QORIDrwDimDimension_var GetDimensionOf(QORBaseUnknown* part) { return QORGetFeature(part); }

// Gives the first member of the system that can be resolved, or null if that is the dimension
// itself. With members (null, B, C), asking for C gives B and asking for B gives null. Null also
// comes back without a system, so callers that care must test for one.
QORIDrwDimDimension_var GetLeaderInSystem(QORBaseUnknown* part) {
  const QORIDrwDimDimension_var dimension = GetDimensionOf(part);
  const QORISpecAttrAccess_var system = QORDrwDimServices::DimensionInASystem(dimension);
  const QORISpecAttrKey_var members =
      system ? QORKeySetDraftCatalog::GetKeyDrwDimSystemDimensionList(system) : QORISpecAttrKey_var();
  // Asking for all of them would make each update as slow as the system is large.
  for (int i = 1, count = members ? system->GetListSize(members) : 0; i <= count; ++i)
    if (const QORIDrwDimDimension_var leader = system->GetSpecObject(members, i))
      return leader == dimension ? QORIDrwDimDimension_var() : leader;
  return nullptr;
}

// Acts only when no other member leads, so the system is lined up once and not again for each of
// its dimensions.
void LineUpIfFirst(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(dimension);
  QORIDrwDimDimension_var base;
  if (!system || GetLeaderInSystem(dimension) || FAILED(system->GetBaseDimension(base.Receive()))) return;
  // After undo or loading, the layout alone might take the line that was moved for the lowest one.
  QORMathPoint2D start, end;
  // Both coordinates are filled through the address of x, which relies on x and y lying side by
  // side in the point.
  base->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
  QORIDrwDimLineUp_var(system)->LineUp(&start);
}

// True only if the value was moved. An offset of (12, 3) becomes (0, 3); an offset of (0, 3) is
// left unwritten and gives false.
bool PutValueInMiddle(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  // Staying 0 without a value, this also keeps the call of SetOffset below from being reached with
  // an empty handle.
  double along = 0, across = 0;
  if (value) value->GetOffset(along, across);
  if (along != 0) value->SetOffset(0, across);
  return along != 0;
}

// Stored modes below 3 have no point to read. Only S_OK counts as a cut, so other success codes
// give false too.
bool ReadCut(const QORIDrwDimClipping_var& dimension, QORMathPoint2D& point, int& mode) {
  constexpr int firstWithPoint = 3;
  return dimension && dimension->GetStoredClippingMode() >= firstWithPoint &&
         dimension->GetClipping(&point.x, &mode) == S_OK;
}

DimSlots GetDimensionSlots(QORBaseUnknown* part) {
  return DimSlots(QORGetEarlySpec(part, QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly()));
}
DimSlots GetLineSlots(QORBaseUnknown* part) { return GetPartSlots(part, DimensionInstanceBlock.DimensionLines); }

int GetDimensionTypeOf(QORBaseUnknown* part) {
  const QORIDrwDimDimension_var dimension = GetDimensionOf(part);
  return dimension ? dimension->GetDimensionType() : -1;
}

QORAnnConfiguration GetConfigurationOf(QORBaseUnknown* part) {
  const QORIDrwDimDimensionMdl_var model = GetDimensionOf(part);
  if (!model) return QORAnnConfiguration::AnnGvqConfig;
  return QORAnnConfiguration(model->GetStyleVersion(), 0, model->GetDimensionNullFlag());
}

QORIView_var GetViewOf(QORBaseUnknown* part) { return QORViewOf(QORGetFeature(part)); }

QORIDftStandard_var GetStandardOf(QORBaseUnknown* part) {
  return QORTextBasicServices::GetStandard(QORGetFeature(part));
}

// The legacy standard is looked up by the container of the feature, not by the feature itself.
QORIAnnotationStandard_var GetLegacyStandardOf(QORBaseUnknown* part) {
  const QORISpecObject_var feature = QORGetFeature(part);
  return feature ? QORTextBasicServices::GetYqStandardOf(feature->GetFeatContainer()) : QORIAnnotationStandard_var();
}

bool ReadStandardParameter(QORBaseUnknown* part, const char* name, double& value) {
  return ReadLegacyParameter(part, name, value);
}
bool ReadStandardParameter(QORBaseUnknown* part, const char* name, int& value) {
  return ReadLegacyParameter(part, name, value);
}

// The six places are x and y of p1, p2 and the centre in turn: for i = 3, i / 2 picks p2 and i % 2
// its y. A null point is skipped.
void ReadPoints(const DimSlots& slots, const DimPoints& places, double p1[2], double p2[2], double* centre) {
  double* const points[] = {p1, p2, centre};
  // The facet is taken from the first place alone, so all six places must lie in it.
  const DimFacetSlots own(slots, places[0]->facet);  // which all of them share
  for (int i = 0; i < 6; ++i)
    if (double* point = points[i / 2]) point[i % 2] = own.Get(*places[i]);
}
// All or nothing: one coordinate that is not finite, in any of the given points, leaves every
// stored point as it was.
void WritePoints(const DimSlots& slots, const DimPoints& places, const double p1[2], const double p2[2],
                 const double* centre) {
  const double* const points[] = {p1, p2, centre};
  for (const double* point : points)
    if (point && !AreFinite(point[0], point[1])) return;
  std::pair<int, double> reals[6];
  std::size_t count = 0;
  // Pairs are packed without holes, so a null centre sends four of them and leaves the stored
  // centre untouched.
  for (int i = 0; i < 6; ++i)
    if (const double* point = points[i / 2]) reals[count++] = {places[i]->index, point[i % 2]};
  slots.Set(places[0]->facet, {reals, count});
}

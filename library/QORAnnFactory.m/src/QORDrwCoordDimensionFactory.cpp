#include "host/drawing/annotation_parts.h"
#include "host/drawing/generated.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "host/sketch/elements.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"

namespace {

bool ReadPoint(const IDMPoint2D_var& element, QORMathPoint2D& point) {
  return element && SUCCEEDED(element->GetPointData(&point.x));
}

// What a pick in the view shows as a point.
bool FindPicked(const QORBaseUnknown_var& view, const QORBaseUnknown_var& element, QORMathPoint2D& point) {
  const QORMathPoint2D origin;
  QORAnnSelection selection(view, element, nullptr, &origin, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
  selection.Compute2DDataFor3DSelection();
  QORAnn2DGeometry geometry;
  selection.Get2DGeometry(geometry, 0);
  const std::unique_ptr<QORAnnPoint2D> found(geometry.AsPoint());
  if (found) point = found->AsPoint();
  return found != nullptr;
}

bool FindNearest(const QORIDrwMarkupable_var& element, const QORMathPoint2D& pick, QORMathPoint2D& nearest) {
  QORListPtrQORMathPoint2D points;
  element->GetPoints(-1, points);
  const QORMathPoint2D* found = nullptr;
  for (const QORMathPoint2D* point : points)
    if (!found || point->DistanceTo(pick) < found->DistanceTo(pick)) found = point;
  if (found) nearest = *found;
  for (const QORMathPoint2D* point : points) delete point;
  return found;
}

}  // namespace

HRESULT QORDrwCoordDimensionFactory::CreateDrwCoordDimension(double* pickPoint, QORBaseUnknown* element,
                                                             double* position, QORIDrwCoordDimension_var& result,
                                                             unsigned char is3D) {
  if (AnnMissing(pickPoint) || AnnMissing(element) || AnnMissing(position)) return E_UNEXPECTED;
  const QORISpecObject_var context = GetContext();
  if (AnnMissing(context)) return E_UNEXPECTED;
  result = nullptr;

  // The point first, so that an element without one leaves nothing behind.
  QORMathPoint2D point;
  bool isFound;
  if (const QORI2DAssocSelection_var picked = element) {
    isFound = FindPicked(context, picked->GetSelectedObject(), point);
  } else if (QORIDrawItem_var(element)) {
    isFound = ReadPoint(element, point);
  } else if (const QORIDrwMarkupable_var markupable = element) {
    isFound = FindNearest(markupable, QORMathPoint2D(pickPoint), point);
  } else {
    is3D = 0;
    isFound = ReadPoint(element, point);
  }
  if (!isFound) return E_FAIL;

  QORDrwGeneralTextFactory::ApplyStyle(nullptr);
  const QORIDrwCoordDimension_var dimension = Make<QORIDrwCoordDimension>();
  if (!dimension) return E_FAIL;
  const QORISpecObject_var feature = dimension;
  QORDrwGeneralTextFactory::Aggregate(feature);

  const QORINzkParmFactory_var parameters = feature->GetFeatContainer();
  constexpr const char* axes[][2] = {
      {"LitDimensionedX", "dimensionedX"}, {"LitDimensionedY", "dimensionedY"}, {"LitDimensionedZ", "dimensionedZ"}};
  const int count = is3D ? 3 : 2;
  const QORISpecAttribute_var pieces = feature->GetAttribute("SubtextList");
  for (int axis = 0; axis < count; ++axis) {
    const auto [attribute, name] = axes[axis];
    if (const QORISpecAttribute_var coordinate = feature->AddAttribute(attribute, tk_feature, sp_IN))
      coordinate->SetSpecObject(parameters->CreateLength(name, 0.0));
    pieces->SetSpecObject(CreateSubText());
  }
  if (const QORISpecAttribute_var type = feature->AddAttribute("Type3D", tk_boolean, sp_IN)) type->SetByte(is3D != 0);
  QORDrwAnnComponentServices::SetCurrentVersionNumber(dimension);
  if (!dimension->GetGlobalTextStyle()) dimension->SetGlobalTextStyle(CreateTextStyle());
  dimension->InitPosition(position[0], position[1], 0.0);

  // A default instance gives the symbol of its leader.
  const QORIDrwEltWithLeader_var leaders = dimension;
  int symbol = SymAutomatic;
  for (int i = leaders->GetNbLeader(); i >= 1; --i)
    if (const QORIDrwLeader_var old = leaders->GetLeader(i); old && old->GetSymbol() != SymAutomatic)
      symbol = old->GetSymbol();
  leaders->RemoveLeader(0);
  constexpr int nearestAnchor = 9;
  if (const QORIDrwLeader_var leader = CreateLeader(nearestAnchor, point.x, point.y, symbol)) {
    leaders->AddLeader(leader);
    leader->SetPointedElement(element);
    QORISpecObject_var(leader)->Build();
  }

  const QORIDrwAnnFrame_var frame = CreateFrame();
  if (frame) frame->SetFrameMode(1);
  dimension->SetGlobalFrame(frame);
  dimension->SetJustification(JustifyLeft);
  QORDftStandardToolbox::ApplyStyle(dimension, "CoordinateDimension");
  feature->Build();
  SetInContext(feature);
  result = dimension;
  return S_OK;
}

// Cuts a dimension loose from what it measures: it keeps its look, and follows nothing any more.
#include <algorithm>
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/runtime/error.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionCopies.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredAngle.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/SuspendedSubscription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

// Notes which ends of a distance are measured at a centre, so that the destructor can put this on
// the constraint that the dimension has by then. Other places become apUndefined. Create it before
// the old constraint goes and let it live until the new one exists.
KeptCentres::KeptCentres(const QORIDrwDimDimension_var& dimension) : dimension_(dimension) {
  if (dimension->GetDimensionType() == DrwDimDistance)
    QORAnnServices::GetCstAssocDataForDistanceDim(dimension->GetDimCst(), places_[0], places_[1]);
  for (QORAnnAssociativity& place : places_)
    if (place.CurvePoint != apCenter) place.CurvePoint = apUndefined;
}

KeptCentres::~KeptCentres() {
  // Fetched anew, because the constraint was exchanged since the constructor ran. It may be null
  // if no new one could be made; then nothing is adjusted.
  const QORBaseUnknown_var constraint = dimension_->GetDimCst();
  const auto isCentre = [](const QORAnnAssociativity& place) { return place.CurvePoint == apCenter; };
  if (constraint && std::ranges::any_of(places_, isCentre))
    QORAnnServices::AdjustCstForDistanceDim(places_[0], places_[1], constraint);
}

namespace {

constexpr double tolerance = GetDrwTolerance(DrwLength);

// Where a dimension stands and what it says.
struct Look {
  // Reads everything at once, so it has to run before the first change. The dimension must have a
  // value object, which Isolate checks beforehand.
  explicit Look(const QORIDrwDimDimension_var& dimension) : lines(dimension) {
    QORIDrwDimDimensionMdl_var(dimension)->GetExtLinesVisibility(&left, &right);
    QORIDrwAnnotation_var(dimension)->GetPosition(position.x, position.y);
    value = dimension->GetValue()->GetValue();
  }
  void PutInto(const QORIDrwDimDimension_var& dimension) const {
    QORIDrwAnnotation_var(dimension)->SetPosition(position.x, position.y);
    lines.PutInto(dimension);
    QORIDrwDimDimensionMdl_var(dimension)->SetExtLinesVisibility(static_cast<unsigned char>(left),
                                                                 static_cast<unsigned char>(right));
    dimension->GetValue()->SetValue(value);
  }
  // The centres of extension lines don't show, nor do the feet of hidden ones.
  bool IsLike(const Look& other) const {
    const auto isNear = [](const QORMathPoint2D& a, const QORMathPoint2D& b) { return a.DistanceTo(b) <= tolerance; };
    // The third point is the centre of the arc and is compared. The last one is the centre of the
    // extension lines and is left out.
    const auto& [start, end, centre, from, to, unseen] = lines.points;
    const auto& [otherStart, otherEnd, otherCentre, otherFrom, otherTo, otherUnseen] = other.lines.points;
    // Both visibilities have to agree first, so it is enough to ask this side whether a foot is
    // hidden.
    return isNear(start, otherStart) && isNear(end, otherEnd) && isNear(centre, otherCentre) && left == other.left &&
           right == other.right && (left == LegacyHidden || isNear(from, otherFrom)) &&
           (right == LegacyHidden || isNear(to, otherTo)) && std::abs(value - other.value) <= tolerance;
  }

  StoredPoints lines;
  // Not compared by IsLike, which lets RestoreLook try another position and still accept the
  // result.
  QORMathPoint2D position;
  unsigned left = 0, right = 0;
  double value = 0;
};

// -------------------------------------------------------------------------------------------------------- Its links

// By another dimension, that goes on following the part.
bool IsShared(const QORISpecObject_var& connector, const QORISpecObject_var& constraint) {
  // Goes through the attributes that point to the connector and looks for an owner that is a
  // dimension constraint other than the given one.
  QORListValQORISpecAttribute_var links;
  connector->ListPointing(links);
  return std::ranges::any_of(links, [&](const QORISpecAttribute_var& link) {
    const QORISpecObject_var owner = link->GetOwner();
    return QORIDimCst_var(owner) && owner != constraint;
  });
}

std::vector<QORBaseUnknown_var> GetElements(const QORIDimCst_var& constraint) {
  std::vector<QORBaseUnknown_var> elements(3);
  if (constraint) constraint->GetElements(nullptr, &elements[0], &elements[1], &elements[2]);
  // Empty places are removed, so an index in the result doesn't tell an element's role. Without a
  // constraint the result is empty.
  std::erase(elements, nullptr);
  return elements;
}

// Whether each of its elements can be replaced by one that stays.
bool IsIsolable(const QORIDrwDimDimension_var& dimension) {
  const QORIDimCst_var constraint = dimension->GetDimCst();
  // Fails as well when the elements are already gone, as there is nothing left to copy a
  // replacement from.
  if (!constraint || QORDrwDimServices::IsDimAvailableForBuild(dimension) <= DimElementsGone) return false;
  return std::ranges::none_of(GetElements(constraint), [](const QORBaseUnknown_var& element) {
    int kind = 0, isExternal = 0;
    return (QORAnnServices::IsTechnoLinkCntr(element, &kind, &isExternal) && isExternal) ||
           QORI2DDirection_var(element);
  });
}

// An angle takes the place of the element that gives the direction. False: there is none, or it stays.
bool IsolateOrientation(const QORIDrwDimDimensionMdl_var& model, bool isIsolable) {
  int measuring = 0, representation = 0;
  QORBaseUnknown_var element;
  double degrees = 0;
  model->GetMeasuringModesAndOrientation(&measuring, &representation, element, &degrees);
  // A dimension that is isolable otherwise may keep a direction element drawn in the view; only a
  // connector has to be replaced there.
  if (measuring != DrwDimDirectionMeasure || !element || (isIsolable && !QORIDrwConnector_var(element))) return false;
  int kind = 0;
  QORAnnServices::IsTechnoLinkCntr(element, &kind);
  if (kind == QORAnnServices::TechnoLinkToElement) return false;
  // Stays in force if the model supplies no direction.
  QORMathVector2D direction(0, 1);
  model->GetMeasuringModesAndDirection(&measuring, &representation, &direction.x);
  // The null element cuts the link, and the angle is counted from the horizontal: a direction of
  // (1, 0) gives 0 degrees.
  model->SetModesAndOrientation(measuring, representation, nullptr,
                                QORMathVector2D(1, 0).GetAngleTo(direction) * QORRadianToDegree);
  return true;
}

// False: there are none, or they stay.
bool RemoveLimits(const QORIDrwDimDimensionMdl_var& model, bool isIsolable) {
  QORListValQORBaseUnknown_var limits;
  model->GetLimitingElements(limits);
  // Limits that don't lie on a cell may stay if the dimension is isolable. An empty list ends here
  // too.
  if (isIsolable &&
      std::ranges::none_of(limits, [](const QORBaseUnknown_var& limit) { return QORCntrUtilities::IsOnCell(limit); }))
    return false;
  constexpr unsigned char storeCount = 1;
  model->SetLimitingElements({}, storeCount);
  // The list was read before the removal, so it still tells whether there were limits. Isolate
  // uses this to decide if the look must be checked.
  return limits.Size() > 0;
}

HRESULT RestoreConstraint(const QORIDrwDimDimension_var& dimension) {
  const HRESULT result = QORIDrwDimDimensionMdlLocal_var(dimension)->RestoreConstraint();
  // The mark outlasts this call: Isolate reads it after the update and then falls back on
  // RestoreLook.
  if (FAILED(result)) QORIDrwDimDimensionMdl_var(dimension)->SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
  return result;
}

// A dimension that the part has offered.
HRESULT ForgetOrigin(const QORIDrwDimDimension_var& dimension) {
  const QORISpecObject_var feature = dimension;
  const QORISpecAttrAccess_var access = dimension;
  const char* measured = access->GetAttrKey("GenDimCstOrParameter") ? "GenDimCstOrParameter" : "GenDimDescribedObject";
  // What the dimension measured belongs to others, so only the reference is unset. The objects
  // under the two attributes below are its own and are deleted.
  if (const QORISpecAttrKey_var key = access->GetAttrKey(measured); key && access->IsValued(key)) access->Unset(key);
  for (const char* owned : {"GenDimInfo", "3DStable"}) {
    const QORISpecAttribute_var attribute = feature->GetAttribute(owned);
    if (const QORISpecObject_var object = attribute ? attribute->GetSpecObject() : QORISpecObject_var())
      QORDftModelToolbox::DeleteSpec(object);
  }
  QORIDrwDimDimensionMdl_var(dimension)->SetCreationType(DimStrengthNoGeom);
  return RestoreConstraint(dimension);
}

bool IsConstraintShared(const QORIDrwDimDimension_var& dimension) {
  return IsMeasuredByAnother(dimension->GetDimCst(), QORDrwDimServices::GetDimensionEarly(dimension));
}

// Lines and circles stay as they are now. False: the elements have to go.
bool IsolateConnectors(const QORIDrwDimDimension_var& dimension) {
  // Isolating a connector changes it for whoever uses it, so a constraint measured by another
  // dimension as well is left alone.
  if (IsConstraintShared(dimension)) return false;
  const int kind = dimension->GetDimensionType();
  if (kind == DrwDimRadiusCylinder || kind == DrwDimDiameterCylinder || kind == DrwDimFillet || kind == DrwDimChamfer)
    return false;
  const QORIDimCst_var constraint = dimension->GetDimCst();
  int count = 0;
  for (const QORIDrwConnector_var connector : GetElements(constraint)) {
    if (!QORCntrUtilities::IsOnCell(connector)) continue;
    // Connectors before this one may be isolated by now. That does no harm to the result, as
    // BreakLinks answers false by replacing the whole constraint.
    if (IsShared(connector, constraint)) return false;
    QORAnn2DGeometry geometry;
    // Only lines and circles can be frozen in place; other curves need ReplaceConstraint.
    if (FAILED(QORCntrUtilities::GetReference(connector, geometry)) ||
        (geometry.GetGeometryType() != d2Line && geometry.GetGeometryType() != d2Circle))
      return false;
    if (SUCCEEDED(QORCntrUtilities::Isolate(connector, &geometry))) ++count;
  }
  // Also false if no connector lay on a cell, so that the caller doesn't take an unchanged
  // dimension for an isolated one.
  return count > 0;
}

// Geometry that looks the same takes the place of the elements.
HRESULT ReplaceConstraint(const QORIDrwDimDimension_var& dimension) {
  const QORIDimCst_var constraint = dimension->GetDimCst();
  // The setting, the centres and the chamfer values are read from the old constraint, so all three
  // steps come before it is removed.
  const int setting = constraint->GetSetting();
  const KeptCentres centres(dimension);
  QORIDrwDimDimensionMdlLocal_var(dimension)->StoreChamferValues();
  // A shared constraint is only taken out of this dimension's slot, since another dimension still
  // measures it.
  if (IsConstraintShared(dimension))
    GetDimensionSlots(dimension).Unset(DimensionInstanceBlock.Constraint);
  else
    DeleteMeasuredConstraint(constraint);
  // centres is destroyed when the function returns, after this call, and so adjusts the new
  // constraint.
  const HRESULT result = RestoreConstraint(dimension);
  if (const QORIDimCst_var made = dimension->GetDimCst()) made->SetSetting(setting);
  return result;
}

// Tries the mildest way that fits. Offered dimensions forget their origin, those without a
// constraint get one, and isolable ones freeze their connectors. The rest, including those already
// marked as impossible to update, have their constraint replaced. The caller has made sure that
// the subscription is suspended.
HRESULT BreakLinks(const QORIDrwDimDimension_var& dimension, bool isIsolable) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  const int strength = model->GetCreationType();
  if (IsOffered(strength)) return ForgetOrigin(dimension);
  if (!dimension->GetDimCst()) return RestoreConstraint(dimension);
  if (isIsolable && !model->IsImpossibleUpdateColor(nullptr) && IsolateConnectors(dimension)) return S_OK;
  return ReplaceConstraint(dimension);
}

// ----------------------------------------------------------------------------------------------------------- Its look

// The dimension keeps its points and its value from now on, whatever it measured. E_FAIL: it looks another way.
HRESULT RestoreLook(const QORIDrwDimDimension_var& dimension, Look former) {
  // The line is drawn through the position. Where it didn't run there, as with a fixed direction, an end has to do.
  const auto& [start, end, arcCentre, from, to, centre] = former.lines.points;
  // The fallback is the end farther from the centre of the extension lines: with start at 30 and
  // end at 20 it is start.
  const bool isStartFarther = start.DistanceTo(centre) > end.DistanceTo(centre);
  bool isRestored = false;
  // The list holds copies of both places, so changing former.position in the loop doesn't alter
  // the second try.
  for (const QORMathPoint2D& place : {former.position, isStartFarther ? start : end}) {
    former.position = place;
    const bool isDone = QORTry("The look of an isolated dimension", [&] {
      former.PutInto(dimension);
      QORIDrwDimDimensionMdl_var(dimension)->SetCreationType(DimStrengthNoGeom);
      // Or the line would only move with the next update.
      QORISpecObject_var(dimension)->SetUpToDate(0);
      QORISpecObject_var(dimension)->Update(nullptr);
    });
    // A try counts only if it ran through and the look read back from the dimension agrees;
    // otherwise the other place is tried.
    isRestored = isDone && Look(dimension).IsLike(former);
    if (isRestored) break;
  }
  return isRestored ? S_OK : E_FAIL;
}

}  // namespace

// Isolates in two stages. It first removes the direction element, the limits and the
// foreshortening reference. A dimension on drawn elements can then be done after an update, while
// others have their links broken and are updated. In both cases the look is compared with the one
// stored at the start, and RestoreLook steps in if it changed.
class QORDrwDimIsolate : public QORImplements<QORIIsolate> {
  QOR_CLASS(QORDrwDimIsolate, QORIIsolate, QORInterfaceExtension, "DrwDimension")
 public:
  HRESULT Isolate(int) override;
};
QOR_BOA(QORDrwDimIsolate, QORIIsolate)

HRESULT QORDrwDimIsolate::Isolate(int) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  const QORISpecObject_var feature = GetImpl();
  // The value object is needed by Look, which uses it unchecked.
  if (!dimension || !model || !feature || !dimension->GetValue()) return E_FAIL;
  const QORIDrwSubscriber_var subscriber = QORDrwDimServices::GetDimensionEarly(dimension);
  const QORIAnnDimensionLineForeshortened_var line = dimension->GetDimensionLine();
  if (AnnMissing(subscriber) || AnnMissing(line) || AnnMissing(dimension->GetExtensionLine())) return E_UNEXPECTED;

  Look former(dimension);
  const bool isIsolable = IsIsolable(dimension);
  // Both calls have to run whatever the other returns, so their results are kept apart and
  // combined only later.
  const bool isDirected = IsolateOrientation(model, isIsolable), isLimited = RemoveLimits(model, isIsolable);
  unsigned char isForeshortened = 0;
  // A failure here is reported but doesn't stop the isolation.
  if (SUCCEEDED(line->IsForeshortened(isForeshortened)) && isForeshortened)
    AnnFails(SUCCEEDED(line->RemoveBeginingPointReference()),
             "IsolateFromBeginingPointReference Failed when isolation of the drawing");
  const int strength = model->GetCreationType();
  const bool isOnPart = std::ranges::any_of(GetElements(dimension->GetDimCst()), FollowsPart);
  // Nothing here follows the part, so the constraint and its elements can stay and an update is
  // enough.
  if (isIsolable && !isOnPart &&
      (strength == SketchStrong || strength == Furtive2DGeomWeak || strength == Furtive3DGeomWeak ||
       strength == Furtive3DGeomKO)) {
    feature->Update(nullptr);
    // Without its limits it would measure the whole element.
    if ((!isDirected && !isLimited) || Look(dimension).IsLike(former)) return S_OK;
    return RestoreLook(dimension, former);
  }

  // Keeps the angle as it was drawn, since the new constraint may come out in another sector.
  const DrawnAngle drawn(former.value, former.lines);
  // Written back to former as well, so that a later RestoreLook starts from the position shown in
  // the broken view.
  former.position = QORDrwBrokenViewServices::FindShownPosition(dimension, former.position);
  dimension->SetPosition(&former.position.x);
  HRESULT result;
  {
    // The block ends the suspension before the update below, while the links are broken and the
    // elements forgotten under it.
    const SuspendedSubscription silence(subscriber);
    result = BreakLinks(dimension, isIsolable);
    ForgetElements(dimension);  // the new ones stay where they are in the view
  }
  const bool isUpdated = QORTry("An isolated dimension", [&] {
    const int kind = dimension->GetDimensionType();
    // Curved lengths and true dimensions get DimStrengthNoGeom; the others go on measuring their
    // new geometry in the view.
    const bool hasNoGeometry = IsCurvedLength(kind) || DimensionModes(model).measuring == DrwDimTrueDimMeasure;
    if (kind == DrwDimAngle)
      ReturnToSectorLike(DimensionParts(*QORExtensionOf<QORDrwDimDimensionMdl>(dimension->GetImpl())), drawn);
    model->SetCreationType(hasNoGeometry ? DimStrengthNoGeom : Furtive2DGeomWeak);
    feature->Update(nullptr);
  });
  // The result alone isn't enough: the update may fail, or the dimension may be marked, although
  // the links were broken successfully.
  const bool isKept = isUpdated && SUCCEEDED(result) && !model->IsImpossibleUpdateColor(nullptr);
  return isKept && Look(dimension).IsLike(former) ? result : RestoreLook(dimension, former);
}

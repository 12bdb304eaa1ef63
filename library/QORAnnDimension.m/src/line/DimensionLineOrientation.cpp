// The direction in which a dimension measures: read back from its constraint, and applied to it.
#include <cmath>
#include <memory>
#include <optional>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"
#include "host/knowledge/formulas.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnError.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnMathToolbox.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"
#include "library/QORAnnDimension.m/LocalInterfaces/GivenDirection.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionLine.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/LineDirection.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MadeForDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MeasuredPoint.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/SuspendedSubscription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

namespace {

bool IsAlongAxis(int lineMode) { return lineMode == DrwDimXRep || lineMode == DrwDimYRep; }
// Whatever isn't the X mode gives the Y axis, so callers ask IsAlongAxis first or pass one of the
// two.
QORMathVector2D GetAxis(int lineMode) { return lineMode == DrwDimXRep ? QORMathVector2D(1, 0) : QORMathVector2D(0, 1); }
QORMathVector2D GetDirection(double degrees) {
  return {std::cos(degrees * QORDegreeToRadian), std::sin(degrees * QORDegreeToRadian)};
}

// The caller owns the line. Null covers three cases alike: no element, an element that can't be
// converted, and one that isn't straight.
std::unique_ptr<QORAnnLine2D> GetLineOf(QORBaseUnknown* element, const QORAnnConfiguration& configuration) {
  QORAnn2DGeometry flat;
  QORAnn3DGeometry inSpace;
  if (!element || FAILED(QORDrwDimServices::Get2DElem(element, configuration, flat, inSpace))) return nullptr;
  return std::unique_ptr<QORAnnLine2D>(flat.AsLine());
}

// That of the element, turned. Nothing when it isn't straight.
std::optional<QORMathVector2D> GetDirectionAlong(QORBaseUnknown* element, double degrees,
                                                 const QORAnnConfiguration& configuration) {
  const std::unique_ptr<QORAnnLine2D> line = GetLineOf(element, configuration);
  if (!line) return std::nullopt;
  return QORMath2x2Matrix::Rotation(degrees * QORDegreeToRadian) * line->GetDirection();
}

// Not normalised: its length is that of the drawn line, so callers can tell from it whether there
// is a direction at all.
QORMathVector2D GetLineVector(const QORIDrwDimDimensionLine_var& line) {
  QORMathPoint2D start, end;
  line->GetDimLinePoints(&start.x, &end.x, nullptr);
  return end - start;
}

// A first member that has lost what it measures keeps its direction in the axes that the view had then. The others go
// on along the same direction of the part. False, and no direction: the view looks along it now.
bool TurnWithView(const QORIDrwDimDimension_var& leader, QORMathVector2D& direction) {
  const QORIView_var view = GetViewOf(leader);
  if (!view || !view->GetGenerationData()) return true;
  if (direction.Norm() < GetDrwTolerance(AnnLength)) return true;
  direction = CarryWithPart(leader, direction, QORAnnMathServices::GetViewPlane(view));
  if (direction.Norm() >= GetDrwTolerance(AnnLength)) return true;
  direction = {};
  return false;
}

// ------------------------------------------------------------------------- Elements that are measured along an axis

// The place in a constraint behind the elements that it measures: the one that gives the direction. 0: it has none.
int GetReferencePlace(const QORIDrwDimDimension_var& dimension) {
  // Two measured elements take places 1 and 2, so the direction sits at 3; with one element it
  // sits at 2.
  const int count = QORDrwDimServices::GetParentsNbr(dimension);
  return count ? count + 1 : 0;
}

bool IsAtRightAngles(const QORMathVector2D& direction, int lineMode) {
  // Needs a direction of length 1: the product is then the cosine of the angle to the axis.
  return std::abs(direction * GetAxis(lineMode)) < GetDrwTolerance(AnnLength);
}

// An endless line can't be measured across any other direction than its own normal.
bool MeasuresEndlessLine(const QORICst_var& constraint, const QORIDrwDimDimension_var& dimension, int lineMode) {
  const QORAnnConfiguration configuration = GetConfigurationOf(dimension);
  for (const int place : {1, 2}) {
    const QORBaseUnknown_var element = constraint->GetElement(place);
    const std::unique_ptr<QORAnnLine2D> line = GetLineOf(element, configuration);
    QORAnnLineCharacteristics endsAtInfinity;
    // One such line is enough to refuse the axis. An endless line along (0, 1) can be measured
    // along X, as its product with (1, 0) is 0.
    if (line && SUCCEEDED(line->GetCharacteristics(endsAtInfinity)) && endsAtInfinity == AnnLineUnbounded &&
        !IsAtRightAngles(line->GetDirection(), lineMode))
      return true;
  }
  return false;
}

// Between two slanting lines there is no distance along an axis, but there is one between their points where the
// extension lines start.
void ReplaceLinesByPoints(const QORICst_var& constraint, const QORIDrwDimDimension_var& dimension, int lineMode) {
  QORMathPoint2D anchors[2];
  if (const QORIDrwDimExtensionLine_var extension = dimension->GetExtensionLine())
    extension->GetExtLinePoints(&anchors[0].x, &anchors[1].x, nullptr);
  const QORI2DWFFactory_var factory = GetViewOf(dimension);
  for (const int place : {1, 2}) {
    const QORBaseUnknown_var element = constraint->GetElement(place);
    const IDMCurve2D_var curve = element;
    QORMathPoint2D start, end;
    // A line at right angles to the axis keeps its place, since its distance along that axis
    // exists. For X, a line from (0, 0) to (0, 10) stays, while one from (0, 0) to (6, 8) has the
    // product 0.6 and gives way to a point.
    if (!factory || !curve || !IDMLine2D_var(element) || !QORI2DWFGeometry_var(element) ||
        FAILED(curve->GetEndPoints(&start.x, &end.x)) || IsAtRightAngles(QORMathDirection2D(end - start), lineMode))
      continue;
    const QORMathPoint2D& anchor = anchors[place - 1];
    // The end nearer to the start of the extension line is taken, and at equal distances the start
    // of the line. With the anchor at (6, 9), the end (6, 8) is 1 away and the start (0, 0) almost
    // 11.
    const bool isAtEnd = end.DistanceTo(anchor) < start.DistanceTo(anchor);
    if (const QORISpecObject_var point = MakeMeasuredPoint(element, isAtEnd, factory))
      constraint->SetElement(place, point);
  }
}

// An element that is measured, and the curve whose end it holds if it was made for that.
struct Measured {
  Measured(const QORICst_var& constraint, int place) : place(place), element(constraint->GetElement(place)) {
    const QORI2DPointOnCurve_var onCurve = element;
    // A point counts as the end of its curve just if it was made for a dimension. Another point on
    // a curve is measured for its own sake, so PutCurveBack must leave it where it is.
    isPoint = onCurve && IsMadeForDimension(element) && SUCCEEDED(onCurve->GetCurve(curve)) && curve;
    if (!isPoint) curve = IDMCurve2D_var(element);
  }
  bool IsOnLine() const { return static_cast<bool>(IDMLine2D_var(curve)); }
  QORMathVector2D GetLineDirection() const {
    QORMathPoint2D origin;
    QORMathVector2D direction(1, 0);
    const IDMLine2D_var line = curve;
    if (line) AnnFails(SUCCEEDED(line->GetLineData(&origin.x, &direction.x)), "Failed to get line data");
    return direction;
  }
  void PutCurveBack(const QORICst_var& constraint) const {
    if (!isPoint) return;
    // The constraint lets go of the point before it is deleted, so it doesn't refer to an element
    // that is gone.
    constraint->SetElement(place, curve);
    DeleteMadeForDimension(element);
  }

  int place;
  QORBaseUnknown_var element, curve;
  bool isPoint;
};

bool IsParallel(const QORMathVector2D& a, const QORMathVector2D& b) {
  // For vectors of length 1 this is the sine of the angle, so opposite directions count as
  // parallel too.
  return std::abs(Cross(a, b)) < GetDrwTolerance(AnnLength);
}

// Whether the line of a distance lies already as that mode will have it.
bool RunsThatWay(const QORIDrwDimDimension_var& dimension, int lineMode, const QORMathVector2D* direction) {
  const QORMathDirection2D line = GetLineVector(dimension->GetDimensionLine());
  if (IsAlongAxis(lineMode)) return IsParallel(line, GetAxis(lineMode));
  if (lineMode == DrwDimDirectionRep) return direction && IsParallel(line, QORMathDirection2D(*direction));
  const QORICst_var constraint = dimension->GetDimCst();
  for (const int place : {1, 2}) {
    const QORBaseUnknown_var element = constraint->GetElement(place);
    // The first straight element settles it: the line must stand at right angles to that one,
    // whatever the other does. With no straight element the line counts as running otherwise.
    if (const auto measured = GetLineOf(element, GetConfigurationOf(dimension)))
      return std::abs(line * measured->GetDirection()) < GetDrwTolerance(AnnLength);
  }
  return false;
}

// A distance at right angles to the line that the dimension line is placed at; the other line counts too if it is
// parallel to that one.
void PutLinesBack(const QORICst_var& constraint, const QORIDrwDimDimension_var& dimension) {
  const Measured first(constraint, 1), second(constraint, 2);
  if (!first.isPoint && !second.isPoint) return;
  double shift;
  int domain;
  const bool isPlacedAtSecond = dimension->GetDimensionLine()->GetPositioning(shift, domain) == DimPosSecond;
  const Measured& leading = isPlacedAtSecond ? second : first;
  const Measured& other = isPlacedAtSecond ? first : second;

  if (leading.IsOnLine()) {
    leading.PutCurveBack(constraint);
    // Two lines that aren't parallel have no distance between them, so the other one then stays a
    // point.
    if (other.IsOnLine() && IsParallel(leading.GetLineDirection(), other.GetLineDirection()))
      other.PutCurveBack(constraint);
    return;
  }
  if (!other.IsOnLine()) return;
  // The leading element isn't on a line here. If it is a connector that gives a straight line, the
  // other line must run parallel to that one, or else it stays a point.
  if (QORIDrwConnector_var(leading.element)) {
    QORAnn2DGeometry pointed;
    QORAnn3DGeometry inSpace;
    if (FAILED(QORDrwDimServices::Get2DElem(leading.element, GetConfigurationOf(dimension), pointed, inSpace))) return;
    const std::unique_ptr<QORAnnLine2D> line(pointed.AsLine());
    if (line && !QORAnnMathToolbox::AreVectorsParallel(line->GetDirection(), other.GetLineDirection(),
                                                       QORAnnMathToolbox::ByCosine))
      return;
  }
  other.PutCurveBack(constraint);
}

// Lines become points for an axis and come back for the other modes, so switching there and back
// can restore the constraint. A minimum distance isn't touched, nor is a constraint of another
// type than a distance.
void AdaptMeasuredElements(const QORICst_var& constraint, const QORIDrwDimDimension_var& dimension, int lineMode) {
  if (dimension->GetDimensionType() == DrwDimDistanceMin || constraint->GetCstType() != CstDistance) return;
  const QORBaseUnknown_var first = constraint->GetElement(1), second = constraint->GetElement(2);
  if (!dimension->GetDimensionLine() || !first || !second) return;
  if (IsAlongAxis(lineMode))
    ReplaceLinesByPoints(constraint, dimension, lineMode);
  else
    PutLinesBack(constraint, dimension);
  // What it remembers is how the others lay.
  if (!(constraint->GetElement(1) == first && constraint->GetElement(2) == second)) ForgetElements(dimension);
}

// ---------------------------------------------------------------------------------------------- Changing a constraint

bool CanFollowAxis(int dimensionType) {
  // Plain radius and diameter are missing because in ApplyLineMode SwitchType has turned them into
  // their tangent kinds before this is asked.
  switch (dimensionType) {
    case DrwDimDistance:
    case DrwDimDistanceOffset:
    case DrwDimLength:
    case DrwDimLengthCurvilinear:
    case DrwDimRadiusTangent:
    case DrwDimDiameterTangent:
    case DrwDimLengthCircular:
      return true;
    default:
      return false;
  }
}
bool CanFollow(int dimensionType, int lineMode) {
  if (IsAlongAxis(lineMode)) return CanFollowAxis(dimensionType);
  // Each kind can go back to projected. A given direction needs a kind that could follow an axis
  // and isn't curved. For the remaining modes the answer is no, and the constraint keeps its
  // direction.
  return lineMode == DrwDimProjectedRep ||
         (lineMode == DrwDimDirectionRep && CanFollowAxis(dimensionType) && !IsCurvedLength(dimensionType));
}

void SetAxis(const QORIDrwDimDimension_var& dimension, int lineMode) {
  const QORICst_var constraint = dimension->GetDimCst();
  if (constraint)
    constraint->SetAttributeValue(QORCstAttr_Direction,
                                  lineMode == DrwDimXRep ? QORCstVal_Direction_1 : QORCstVal_Direction_2, 1);
}

// A given direction counts only without an axis.
void ClearAxis(const QORICst_var& constraint) {
  const QORUnicodeString axis = constraint->GetAttributeValue(QORCstAttr_Direction);
  if (axis == QORCstVal_Direction_1 || axis == QORCstVal_Direction_2)
    constraint->SetAttributeValue(QORCstAttr_Direction, QORCstVal_Direction_None, 1);
}

// In the constraint, and beside it the angle of a direction that is given without an element.
void SetDirection(const QORIDrwDimDimension_var& dimension, int lineMode, const QORMathVector2D* direction) {
  if (IsAlongAxis(lineMode)) return SetAxis(dimension, lineMode);
  const QORICst_var constraint = dimension->GetDimCst();
  if (!constraint) return;
  ClearAxis(constraint);
  // A projected dimension needs no more than this: with the axis gone, its measured elements give
  // the direction.
  if (lineMode != DrwDimDirectionRep) return;
  const int place = GetReferencePlace(dimension);
  const QORBaseUnknown_var reference = place ? constraint->GetElement(place) : QORBaseUnknown_var();
  // Taken out of the constraint before it is deleted, which happens if it was made for a
  // dimension. From here on the angle alone holds the direction.
  if (reference) constraint->SetElement(place, nullptr);
  DeleteMadeForDimension(reference);
  // The length of the vector doesn't matter: (0, 2) gives 90. Without a direction the angle that
  // is stored stays.
  if (place && direction)
    GetLineSlots(dimension).Set(DimensionLineBlock.RefAngle,
                                std::atan2(direction->y, direction->x) * QORRadianToDegree);
}

// A driving dimension moves its geometry whenever its constraint changes, so it only measures for as long as this
// lives. What it can't drive any longer it goes on measuring.
class MeasuringMeanwhile {
 public:
  explicit MeasuringMeanwhile(const QORIDrwDimDimension_var& dimension)
      : dimension_(dimension), drive_(dimension), formulas_(dimension->GetDimCst()) {
    if (drive_ && drive_->GetMode() != QORCstVal_Mode_Constrained) drive_ = nullptr;
    if (drive_) drive_->SetMode(QORCstVal_Mode_Measured);
  }
  MeasuringMeanwhile(const MeasuringMeanwhile&) = delete;
  ~MeasuringMeanwhile() {
    // Does nothing after End. It covers the early return, so a driving dimension doesn't stay
    // merely measured when ApplyLineMode finds no constraint.
    DriveAgain();
    // The constraint is fetched once more, because the one from the constructor may have been
    // replaced.
    formulas_.LeadTo(dimension_, dimension_->GetDimCst());
  }
  // Brings the measured value up to date, drives again, and gives the driving constraint its axis.
  void End(int lineMode) {
    if (!drive_) return;
    // Comes before DriveAgain, which judges by the colour of the model and by the constraint as
    // they are after the update. The axis follows last, on the constraint that the dimension has
    // by then.
    QORISpecObject_var(dimension_)->Update(nullptr);
    if (DriveAgain() && IsAlongAxis(lineMode)) SetAxis(dimension_, lineMode);
  }

 private:
  // A value that can't be measured that way is still the old one, which would move the geometry. Nor is there anything
  // to drive where the elements lie beside each other.
  bool DriveAgain() {
    if (!drive_) return false;
    const QORIDrwDimDimensionMdl_var model = dimension_;
    const QORIDimCst_var constraint = dimension_->GetDimCst();
    const bool isMeasured =
        (!model || !model->IsImpossibleUpdateColor(nullptr)) && !(constraint && constraint->IsNothing());
    const bool drives = isMeasured && QORAnnDrivingDimServices::CanDrive(dimension_);
    if (drives) drive_->SetMode(QORCstVal_Mode_Constrained);
    // Cleared whether it drives or not, so the mode is set back once at most and the destructor
    // doesn't do it again.
    drive_ = nullptr;
    return drives;
  }

  QORIDrwDimDimension_var dimension_;
  QORICst_var drive_;
  const QORFormulasOf formulas_;  // its constraint is made anew
};

}  // namespace

QORMathVector2D GetLineDirection(const QORIDrwDimDimension_var& dimension) {
  const QORMathVector2D along = GetLineVector(dimension->GetDimensionLine());
  // A line too short to show a direction is passed over, and the first straight element gives its
  // normal instead. With none of these, a zero vector goes back.
  if (along.Norm() >= GetDrwTolerance(AnnLength)) return along;
  const QORICst_var constraint = dimension->GetDimCst();
  for (int place = 1; constraint && place <= QORDrwDimServices::GetParentsNbr(dimension); ++place) {
    const QORBaseUnknown_var element = constraint->GetElement(place);
    if (const auto square = GetDirectionAlong(element, 90, GetConfigurationOf(dimension))) return *square;
  }
  return {};
}

// ---------------------------------------------------------------------------------------------------------- Reading

HRESULT QORDrwDimDimensionLine::ReadLineMode(int& lineMode) {
  const DimSlots slots = GetDimensionSlots(this);
  if (!slots) return E_FAIL;
  // The last digit holds for the longer codes too: 636 gives 6. It is the mode of this line
  // itself, even where a leader gives the direction.
  lineMode = slots.Get(DimensionStyleBlock.RepMode) % 10;
  return S_OK;
}

HRESULT QORDrwDimDimensionLine::GetLineOrientation(int& mode, QORBaseUnknown_var& element, double& degrees) {
  QORMathVector2D direction;
  return ComputeLineOrientation(mode, element, degrees, direction);
}
HRESULT QORDrwDimDimensionLine::GetLineOrientationDirection(int& mode, double direction[2]) {
  if (!direction) {
    (new QORAnnError("NullPointerError", "DraftingFeatureErrorCatalog"))->ThrowOrShow(__FILE__, __LINE__);
    return E_INVALIDARG;
  }
  QORBaseUnknown_var element;
  double degrees;
  QORMathVector2D found;
  const HRESULT result = ComputeLineOrientation(mode, element, degrees, found);
  // Written on failure as well, so the array doesn't keep the caller's old values. Modes without a
  // direction give zero.
  found.GetCoord(direction);
  return result;
}

HRESULT QORDrwDimDimensionLine::ComputeLineOrientation(int& lineMode, QORBaseUnknown_var& element, double& degrees,
                                                       QORMathVector2D& direction) {
  // The early returns below rely on these values: projected, no element, no direction.
  lineMode = DrwDimProjectedRep;
  element = nullptr;
  degrees = 0.0;
  direction = QORMathVector2D();
  // In a system the direction comes from the leader, but the stored mode is read from this line. A
  // projected or unset member then counts as following a direction.
  const QORIDrwDimDimension_var leader = GetLeaderInSystem(this);
  const QORIDrwDimDimension_var dimension = leader ? leader : GetDimensionOf(this);
  if (AnnMissing(dimension)) return S_OK;
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  if (!line) return S_OK;

  int stored;
  if (FAILED(ReadLineMode(stored))) return E_FAIL;
  if (leader && (stored == DrwDimProjectedRep || stored == DrwDimNoRep)) stored = DrwDimDirectionRep;
  if (stored == DrwDimProjectedRep || (stored >= DrwDimTrueDimRep && stored <= DrwDimRep7)) {
    lineMode = stored;
    return S_OK;
  }

  const QORICst_var constraint = dimension->GetDimCst();
  const QORUnicodeString axis = constraint ? constraint->GetAttributeValue(QORCstAttr_Direction) : QORUnicodeString();
  // The axis in the constraint outweighs the stored mode here, so a stored direction reads as X or
  // Y as long as the axis is set.
  if (axis == QORCstVal_Direction_1 || axis == QORCstVal_Direction_2) {
    lineMode = axis == QORCstVal_Direction_1 ? DrwDimXRep : DrwDimYRep;
    degrees = lineMode == DrwDimXRep ? 0.0 : 90.0;
    direction = GetAxis(lineMode);
    QORMathVector2D turned = direction;
    if (leader && !TurnWithView(leader, turned)) {
      direction = turned;
      return E_FAIL;
    }
    // An axis that has merely been reversed is still that axis. If X has turned to (0, 1), the
    // product is 1, and it becomes a direction at 90 degrees.
    if (std::abs(Cross(turned, direction)) < GetDrwTolerance(AnnLength)) return S_OK;
    lineMode = DrwDimDirectionRep;
    direction = turned;
    degrees = std::atan2(direction.y, direction.x) * QORRadianToDegree;
    return S_OK;
  }
  // A stored X or Y without the axis in the constraint has nothing to hold it and reads as
  // projected.
  if (stored != DrwDimDirectionRep) return S_OK;

  lineMode = DrwDimDirectionRep;
  GetLineSlots(dimension).Read(DimensionLineBlock.RefAngle, degrees);
  const int place = GetReferencePlace(dimension);
  const QORBaseUnknown_var reference = constraint && place ? constraint->GetElement(place) : QORBaseUnknown_var();
  if (!reference) {
    const auto row = leader && HasLostRow(leader) ? FollowRow(GetDimensionOf(this)) : std::nullopt;
    direction = leader ? row.value_or(GetLineDirection(leader)) : GetDirection(degrees);
    // A direction found by FollowRow is taken as it is; the one read from the leader's line still
    // has to be turned with the view. Without a leader the stored angle counts, and no turning can
    // fail.
    return !leader || row || TurnWithView(leader, direction) ? S_OK : E_FAIL;
  }
  const std::optional<QORMathVector2D> along = GetDirectionAlong(reference, degrees, GetConfigurationOf(dimension));
  if (along) {
    element = reference;
    direction = *along;
    return S_OK;
  }
  // The reference gives no straight line. The drawn line still provides a direction, but the
  // result is a failure and no element is returned.
  direction = GetLineVector(line);
  degrees = std::atan2(direction.y, direction.x) * QORRadianToDegree;
  return E_FAIL;
}

// --------------------------------------------------------------------------------------------------------- Applying

bool QORDrwDimDimensionLine::CanLieAlong(const QORBaseUnknown_var& element, int lineMode) {
  if (lineMode != DrwDimDirectionRep || !element) return true;
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  // The element needs a place in the constraint. Without a constraint there is nothing to hold it,
  // and ApplyOrientationReference then leaves the dimension alone.
  const bool isHeld = dimension && (!dimension->GetDimCst() || GetReferencePlace(dimension));
  return isHeld && GetLineOf(element, GetConfigurationOf(this));
}

HRESULT QORDrwDimDimensionLine::ApplyOrientationReference(int lineMode, const QORBaseUnknown_var& element,
                                                          double degrees, bool changed) {
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  if (lineMode != DrwDimDirectionRep || !element) {
    const QORMathVector2D direction = GetDirection(degrees);
    ApplyLineMode(lineMode, &direction, changed);
    return S_OK;
  }
  const QORICst_var constraint = dimension->GetDimCst();
  if (!constraint) return S_OK;
  // SetModesAndOrientation has asked CanLieAlong before, which refuses an element where the
  // constraint has no place for it.
  constraint->SetElement(GetReferencePlace(dimension), element);
  ClearAxis(constraint);
  const bool isTurned = std::abs(degrees * QORDegreeToRadian) >= GetDrwTolerance(AnnAngular);
  // A zero angle is written just where an older one has to be overwritten. Without that, a
  // direction that was turned by 30 before would stay turned.
  if (isTurned || Slots().Has(DimensionLineBlock.RefAngle)) Slots().Set(DimensionLineBlock.RefAngle, degrees);
  const std::optional<QORMathVector2D> along = GetDirectionAlong(element, degrees, GetConfigurationOf(dimension));
  ForgetFormerDirection(lineMode, along ? &*along : nullptr);
  return S_OK;
}

// On which sides and ends of its elements it was measured counts for that direction, and in a row for the members that
// follow it, too. So does a slant, where extension lines slant only while the dimension line runs as the measured
// points do.
void QORDrwDimDimensionLine::ForgetFormerDirection(int lineMode, const QORMathVector2D* direction) {
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  const int type = dimension->GetDimensionType();
  const bool slantsWithPoints = type == DrwDimDistance || type == DrwDimLength || type == DrwDimDistanceMin;
  if (!slantsWithPoints || RunsThatWay(dimension, lineMode, direction)) return;
  if (type == DrwDimDistance) {
    QORListValQORBaseUnknown_var turned{dimension};
    const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(dimension);
    // The first member takes in the list of its system, as the others follow its direction. A
    // member with a leader forgets for itself alone.
    if (system && !GetLeaderInSystem(this)) system->GetDimensions(turned);
    for (const QORBaseUnknown_var& each : turned) ForgetElements(each);
  }
  if (lineMode != DrwDimProjectedRep) Slots().Set(ExtensionLineBlock.ExtensionSlant, 0);
}

// A radius or diameter that is measured along an axis is drawn with extension lines, from tangent to tangent.
void QORDrwDimDimensionLine::SwitchType(int lineMode) {
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  const int type = dimension->GetDimensionType();
  if (IsAlongAxis(lineMode)) {
    if (type == DrwDimDiameter) ChangeDimensionType(dimension, DrwDimDiameterTangent);
    if (type == DrwDimRadius) ChangeDimensionType(dimension, DrwDimRadiusTangent);
  } else if (lineMode == DrwDimProjectedRep && GetTypeWithoutAxis(type) != type) {
    if (const QORIDrwDimExtensionLineLinear_var extension = dimension->GetExtensionLine()) extension->SetHaveFunnel(0);
    ChangeDimensionType(dimension, GetTypeWithoutAxis(type));
  }
}

void QORDrwDimDimensionLine::ApplyLineMode(int lineMode, const QORMathVector2D* direction, bool changed) {
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  if (AnnMissing(dimension)) return;
  QORICst_var constraint = dimension->GetDimCst();
  if (!constraint) return;
  // Asked before the steps below, so a refused axis leaves kind, constraint and driving as they
  // are.
  if (IsAlongAxis(lineMode) && dimension->GetDimensionType() == DrwDimDistance &&
      MeasuresEndlessLine(constraint, dimension, lineMode))
    return;
  // Goes first, because CanFollow below needs the new kind, and the constraint is fetched again
  // after it.
  SwitchType(lineMode);

  // Declared before the measuring, so it is destroyed after it: the subscription is still
  // suspended while the destructor sets the driving mode back.
  const SuspendedSubscription quiet(QORDrwDimServices::GetDimensionEarly(dimension));
  MeasuringMeanwhile measuring(dimension);
  constraint = dimension->GetDimCst();
  if (!constraint) return;
  const int type = dimension->GetDimensionType();
  if (CanFollow(type, lineMode)) {
    // The elements already suit a mode that hasn't changed, and a given direction takes lines and
    // points as they are.
    if (changed && lineMode != DrwDimDirectionRep) AdaptMeasuredElements(constraint, dimension, lineMode);
    SetDirection(dimension, lineMode, direction);
  }
  // Compares with the line as it was drawn so far, so it comes before End, which brings a driving
  // dimension up to date.
  ForgetFormerDirection(lineMode, direction);
  measuring.End(lineMode);
}

// A shorter way than ApplyLineMode: the one mode serves for measuring and representation and goes
// into the slot as it is, the kind isn't switched, the measured elements aren't exchanged, and
// nothing is forgotten. Without a constraint, or where the kind can't measure that way, the
// dimension stays as it is.
void QORDrwDimDimensionLine::Turn(int lineMode, const QORMathVector2D& direction) {
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  const int type = dimension->GetDimensionType();
  if (!dimension->GetDimCst() || !AnnCanMeasure(static_cast<QORDrwDimType>(type), lineMode, lineMode)) return;
  const SuspendedSubscription quiet(QORDrwDimServices::GetDimensionEarly(dimension));
  MeasuringMeanwhile measuring(dimension);
  // Stored while a driving dimension merely measures, so that the update in End works with the new
  // mode.
  GetDimensionSlots(this).Set(DimensionStyleBlock.RepMode, lineMode);
  if (CanFollow(type, lineMode)) SetDirection(dimension, lineMode, &direction);
  measuring.End(lineMode);
}

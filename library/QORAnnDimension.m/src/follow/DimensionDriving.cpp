/*
 * Moves a dimension between a constraint that measures its geometry and one that drives it.
 * SwitchDimensionMode opens the sketch and, where the dimension has a sketch constraint that is to
 * drive, changes the mode in place. Otherwise a ModeSwitch reads what it needs from the old
 * constraint, makes a new one of the same kind beside it, and then lets the dimension take that
 * over and deletes the old one. Construction, making and taking have to come in this order, as the
 * later steps use the elements, attributes and connector lists that the earlier ones stored. If
 * nothing can be made, what was made on the way is deleted and the dimension keeps its old
 * constraint.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionDriving.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/knowledge/formulas.h"
#include "host/modeler/factory.h"
#include "host/sketch/measure.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/OpenSketch.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MadeForDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MeasuredPoint.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/SuspendedSubscription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"

namespace {

// ------------------------------------------------------------------------------------------------- Sectors of angles

std::optional<QORMathDirection2D> GetDirection(const QORBaseUnknown_var& element) {
  double origin[2], direction[2];
  // Line data gives the direction at once; a QORPLine without it gets the vector between its end
  // points, so there the sense follows the order of the ends. With neither, the caller has to do
  // without a direction.
  if (const IDMLine2D_var line = element; line && SUCCEEDED(line->GetLineData(origin, direction)))
    return QORMathVector2D(direction);
  QORMathPoint2D start, end;
  const QORPLine_var line = element;
  if (!line || FAILED(QORAnnCurvesServices::GetEndPoints(QORPCurve_var(line), start, end, 0))) return std::nullopt;
  return end - start;
}

// Degrees hold for angles. ModeSwitch::Read passes the values of other kinds through unchanged, so
// there it is whatever the constraint stores.
struct Reading {
  double value;  // in degrees
  int sector;
};

// In which way the value is read from the angle between the lines. The arms of a square dimension decide between two
// ways that give the same value. The answer has it as the lines do: far from the origin its dimension is off by enough
// to be refused where they can't move.
Reading ReadAngle(const Reading& shown, const QORBaseUnknown_var& first, const QORBaseUnknown_var& second,
                  int dimensionSector) {
  const auto one = GetDirection(first), other = GetDirection(second);
  // Without two directions there is nothing to compare with, so value and sector stay as shown.
  if (!one || !other) return shown;
  constexpr double tolerance = GetDrwTolerance(DrwLength);
  const double angle = std::abs(one->GetAngleTo(*other)) * QORRadianToDegree;
  // At 90 degrees the first and third ways both give 90, and the second and fourth both give 270.
  // The search takes the first match, so the sector has to be chosen inside the entries: 90 gives
  // CstSector3 if the dimension's sector is reversed, otherwise CstSector1.
  const bool isSquare = std::abs(angle - 90) < tolerance;
  const bool isReversed = IsReversedSector(dimensionSector);
  const bool isInOrder = dimensionSector >= DrwDimSector0 && !isReversed;
  // Lines at 60 degrees can be read as 60, 240, 120 or 300. A shown value of 120 matches the third
  // entry and gives CstSector3.
  const Reading ways[] = {{angle, isSquare && isReversed ? CstSector3 : CstSector1},
                          {angle + 180, isSquare && isReversed ? CstSector4 : CstSector2},
                          {180 - angle, CstSector3},
                          {360 - angle, isSquare && isInOrder ? CstSector2 : CstSector4}};
  const auto* way =
      std::ranges::find_if(ways, [&](const Reading& each) { return std::abs(shown.value - each.value) < tolerance; });
  // A match returns the value computed from the lines, not the shown one. A value that fits none
  // of the four ways comes back untouched with the old sector.
  return way == std::end(ways) ? shown : *way;
}

// ------------------------------------------------------------------------------------------------- The new constraint

// A member that its system measures along one direction.
bool IsLedBySystem(const QORIDrwDimDimension_var& dimension) {
  return DimensionModes(dimension).measuring == DrwDimDirectionMeasure &&
         QORDrwDimServices::DimensionInASystem(dimension);
}

// The state of one switch. It makes one attempt: a failed one leaves elements_ and replaced_ as
// they were filled, so another try needs a new object.
class ModeSwitch {
 public:
  ModeSwitch(const QORIDrwDimDimension_var& dimension, const QORICst_var& constraint)
      : dimension_(dimension), view_(dimension->GetView()), old_(constraint), kind_(constraint->GetCstType()) {
    // Copied now, because Take deletes the old constraint, and MakeMeasured may change the
    // direction among them before they are written to the new one.
    for (const QORUnicodeString& name :
         {QORCstAttr_Orientation, QORCstAttr_Side, QORCstAttr_Direction, QORCstAttr_DrivenSide})
      attributes_.emplace_back(name, constraint->GetAttributeValue(name));
    const QORISpecObject_var feature = constraint;
    if (kind_ == CstDistance)
      QORAnnServices::GetCstAssocDataForDistanceDim(feature, records_[0], records_[1]);
    else
      QORAnnServices::GetCstAssocData(feature, records_[0]);
  }

  // Null: the elements can't be driven, and nothing has changed.
  QORICst_var MakeDriving();
  // Null if there is no factory or it makes nothing; connector copies are deleted then.
  QORICst_var MakeMeasured();
  // The dimension measures the new constraint, and the old one goes.
  void Take(const QORICst_var& made);
  // Set by MakeDriving alone, if it found or made elements other than the measured ones. The
  // caller then has to build the dimension again.
  bool HasOtherElements() const { return hasOtherElements_; }

 private:
  void PutEndsInPlace();
  QORICst_var MakeInSketch(double value);
  QORICst_var MakeOnConnectors(double value);
  void CopyConnectors();
  void Discard(const QORICst_var& made);
  void Complete(const QORICst_var& made, int sector, int flag) const;
  QORUnicodeString GetAttribute(const QORUnicodeString& name) const {
    // The result of the search is used unchecked, so name must be one of the four that the
    // constructor stores.
    return std::ranges::find(attributes_, name, &Attribute::first)->second;
  }
  // The axis of the view that the distance runs along.
  QORBaseUnknown_var GetReferenceAxis() const {
    QORBaseUnknown_var origin, horizontal, vertical;
    view_->GetSketch()->GetAxisSystem(origin, horizontal, vertical);
    const QORUnicodeString direction = GetAttribute(QORCstAttr_Direction);
    if (direction == QORCstVal_Direction_1) return horizontal;
    // Null for other directions, which callers take as a distance that follows no axis.
    return direction == QORCstVal_Direction_2 ? vertical : QORBaseUnknown_var();
  }
  // Sectors are worked out anew for angles only; other kinds keep the value and the sector of the
  // old constraint.
  Reading Read(double value, const QORBaseUnknown_var& first, const QORBaseUnknown_var& second) const {
    int sector = DrwDimNoSector;
    dimension_->GetAngleSector(sector);
    const Reading shown{value, old_->GetSector()};
    return kind_ == CstAngle ? ReadAngle(shown, first, second, sector) : shown;
  }

  using Attribute = std::pair<QORUnicodeString, QORUnicodeString>;
  QORIDrwDimDimension_var dimension_;
  QORIView_var view_;
  QORICst_var old_;
  int kind_;
  std::vector<Attribute> attributes_;
  // The second record is filled for CstDistance only. Record i belongs to element i.
  QORAnnAssociativity records_[2];
  // What the factory gets. CopyConnectors and PutEndsInPlace exchange entries for their own
  // objects before the constraint is created.
  QORBaseUnknown_var elements_[3];
  // Filled in step: Take deletes the originals after success, Discard deletes the copies after a
  // failure.
  std::vector<QORISpecObject_var> replaced_, copies_;  // connectors
  std::vector<QORISpecObject_var> ends_;               // that were made
  bool hasOtherElements_ = false;
};

void ModeSwitch::Complete(const QORICst_var& made, int sector, int flag) const {
  for (const auto& [name, value] : attributes_) made->SetAttributeValue(name, value, flag);
  made->SetSector(sector);
}

void ModeSwitch::Discard(const QORICst_var& made) {
  // Null is allowed, for when the factory made nothing but the copies still have to go.
  if (made) QORDftModelToolbox::DeleteSpec(made);
  for (const QORISpecObject_var& copy : copies_) QORDftModelToolbox::DeleteSpec(copy);
  copies_.clear();
}

// A connector goes with its constraint, so the new one needs its own.
void ModeSwitch::CopyConnectors() {
  for (QORBaseUnknown_var& element : elements_) {
    const QORIConnector_var connector = element;
    QORISpecObject_var copy;
    // Elements that are no connectors, or can't be duplicated, are passed on as they are and are
    // not listed for deletion.
    if (!connector || FAILED(QORDrwConnectorFactory::DuplicateDrwConnector(connector, copy, nullptr)) || !copy)
      continue;
    // element refers into elements_, so the original has to be stored before the copy overwrites
    // it.
    replaced_.push_back(element);
    copies_.push_back(copy);
    element = copy;
  }
}

// A line that is square to the distance is driven as a whole, since it turns along with that. One that was turned
// before, or is measured along an axis, has only the end that the dimension shows.
void ModeSwitch::PutEndsInPlace() {
  const QORIDrwDimDimensionLine_var shown = dimension_->GetDimensionLine();
  if (kind_ != CstDistance || !shown) return;
  QORMathPoint2D start, end;
  shown->GetDimLinePoints(&start.x, &end.x, nullptr);
  // Ends that coincide give no direction to compare the lines with.
  if (start.DistanceTo(end) < GetDrwTolerance(DrwLength)) return;
  const bool isAlongAxis = bool(GetReferenceAxis());
  for (const int i : {0, 1}) {
    const int place = records_[i].CurvePoint;
    const bool isEnd = place == apExtremity1 || place == apExtremity2;
    // Applies to a drawn line that is measured at one of its ends; circles, centres and points
    // keep their element.
    if (!isEnd || !IDMLine2D_var(elements_[i])) continue;
    // Along an axis the end is taken in any case. Otherwise the line stays whole unless it is
    // measured at its end in the direction of the dimension line.
    if (!isAlongAxis && !IsMeasuredAtEnd(elements_[i], end - start)) continue;
    const QORISpecObject_var made = MakeMeasuredPoint(elements_[i], place == apExtremity2, view_);
    if (!made) continue;
    ends_.push_back(made);
    elements_[i] = made;
    hasOtherElements_ = true;
  }
}

QORICst_var ModeSwitch::MakeDriving() {
  const double value = QORAnnDrivingDimServices::GetConstraintValue(
      dimension_, old_, QORAnnDrivingDimServices::GetDrivingValue(dimension_));
  // S_FALSE counts as success and tells that the elements are not the ones the old constraint
  // measures.
  const HRESULT found =
      QORAnnDrivingDimServices::GetElementsForDrivingCst(old_, elements_[0], elements_[1], elements_[2]);
  if (FAILED(found)) return nullptr;
  hasOtherElements_ = found == S_FALSE;
  // Decided before PutEndsInPlace, so the points it makes have no say in which factory is used.
  // Empty places count as drawn.
  const bool isInSketch = std::ranges::all_of(
      elements_, [](const QORBaseUnknown_var& element) { return !element || QORISketchElement_var(element); });
  PutEndsInPlace();
  const QORICst_var made = isInSketch ? MakeInSketch(value) : MakeOnConnectors(value);
  // The made ends serve the new constraint alone, so without it they have to go.
  if (!made)
    for (const QORISpecObject_var& end : ends_) DeleteMadeForDimension(end);
  return made;
}

QORICst_var ModeSwitch::MakeInSketch(double value) {
  const QORI2DConstraintFactory_var factory = view_;
  const QORIDrwDimExtensionLine_var extension = dimension_->GetExtensionLine();
  if (!factory || AnnMissing(extension)) return nullptr;
  QORMathPoint2D picks[2];
  extension->GetExtLinePoints(&picks[0].x, &picks[1].x, nullptr);
  // Only circles and ellipses get a pick, the extension line point on their side; other elements
  // pass null.
  const auto getPick = [&](int i) {
    return QORI2DCircle_var(elements_[i]) || QORI2DEllipse_var(elements_[i]) ? &picks[i].x : nullptr;
  };
  const auto isOrigin = [](const QORBaseUnknown_var& element) {
    return element && element->IsAKindOf("2DAxis_Origin");
  };
  const QORBaseUnknown_var axis = GetReferenceAxis();
  const int kind = QORFCstTypeTo2DCstType(kind_);
  QORICst_var made;
  // The axis is tried first, but not with the origin of the axis system as an element. If that
  // makes nothing, the constraint is created without an axis.
  if (!isOrigin(elements_[0]) && !isOrigin(elements_[1]))
    made = factory->Create(kind, elements_, getPick(0), getPick(1), axis);
  if (!made) made = factory->Create(kind, elements_, getPick(0), getPick(1), nullptr);
  if (!made) return nullptr;
  // Of two places that its system measures along one direction, it would move one.
  const double present = QORIDimCst_var(made)->GetStoredValue();
  // Before SetValue the new constraint still has the value of the geometry as it stands. If that
  // differs from the wanted value, driving would move something, so the constraint is dropped.
  if (IsLedBySystem(dimension_) && std::abs(present - value) > GetDrwTolerance(DrwLength)) {
    Discard(made);
    return nullptr;
  }
  const Reading reading = Read(value, elements_[0], elements_[1]);
  Complete(made, reading.sector, 0);
  made->SetValue(reading.value);
  return made;
}

QORICst_var ModeSwitch::MakeOnConnectors(double value) {
  const QORICstFactory_var factory = view_;
  if (!factory) return nullptr;
  // Copies are needed where drawn elements and connectors are mixed. Otherwise the connectors are
  // used as they are, replaced_ stays empty and Take deletes none of them.
  if (QORISketchElement_var(elements_[0]) || QORISketchElement_var(elements_[1])) CopyConnectors();
  const QORICst_var made =
      factory->Create(kind_, elements_[0], elements_[1], elements_[2], value, QORCstVal_Mode_Constrained);
  const QORI2DHybConstraint_var hybrid = made;
  if (hybrid) {
    QORListValQORBaseUnknown_var first, second, third;
    hybrid->GetGeometries(first, second, third);
    // The lists count from 1. Directions come from these geometries, since elements_ may hold
    // connectors instead of lines.
    const bool hasLines = first.Size() > 0 && second.Size() > 0;
    const Reading reading = hasLines ? Read(value, first[1], second[1]) : Reading{value, old_->GetSector()};
    Complete(made, reading.sector, 0);
    // Of the side of a drawn circle, it would move the centre there.
    if (!QORIDimCst_var(made)->IsTrue()) {
      Discard(made);
      return nullptr;
    }
    made->SetValue(reading.value);
  }
  // A hybrid constraint has to answer exactly S_OK; one of another type is taken without this
  // check.
  if (made && (!hybrid || hybrid->IsValid() == S_OK)) return made;
  Discard(made);
  return nullptr;
}

QORICst_var ModeSwitch::MakeMeasured() {
  const QORICstFactory_var factory = view_;
  if (AnnMissing(factory)) return nullptr;
  old_->GetElements(elements_[0], elements_[1], elements_[2]);
  // An axis behind the measured elements only tells the direction.
  const int behind = kind_ == CstDistance ? 2 : kind_ == CstLength ? 1 : -1;
  QORBaseUnknown_var aside;
  // Leaves null in elements_, so the axis is neither copied as a connector nor given to the
  // factory.
  if (behind > 0) std::swap(aside, elements_[behind]);
  const struct {
    const char* type;
    QORUnicodeString direction;
  } axes[] = {{"2DAxis_HDirection", QORCstVal_Direction_1}, {"2DAxis_VDirection", QORCstVal_Direction_2}};
  for (const auto& axis : axes) {
    if (!aside || !aside->IsAKindOf(axis.type)) continue;
    // An axis of the view becomes a direction attribute, which Complete writes to the new
    // constraint. Clearing aside keeps it from being added as an element as well.
    std::ranges::find(attributes_, QORCstAttr_Direction, &Attribute::first)->second = axis.direction;
    aside = nullptr;
  }
  if (QORI2DHybConstraint_var(old_)) CopyConnectors();
  const QORICst_var made =
      factory->Create(kind_, elements_[0], elements_[1], elements_[2], 0.0, QORCstVal_Mode_Measured);
  if (!made) {
    Discard(nullptr);
    return nullptr;
  }
  Complete(made, old_->GetSector(), 1);
  const int count = made->GetElementList().Size();
  // Another direction element goes behind those that the constraint has: with two it becomes the
  // third. With three there is no place left for it.
  if (aside && count < 3) made->SetElement(count + 1, aside);
  QORISpecObject_var(made)->Update(nullptr);  // the dimension takes over its value, now along its direction
  return made;
}

void ModeSwitch::Take(const QORICst_var& made) {
  QORBaseUnknown_var constraint = made;
  if (kind_ == CstDistance)
    QORAnnServices::AdjustCstForDistanceDim(records_[0], records_[1], constraint);
  else
    QORAnnServices::AdjustCst(records_[0], constraint);
  // The saved records are applied to the new constraint before the dimension gets it, and the old
  // one is deleted only after the dimension has let go of it.
  dimension_->SetDimCst(constraint);
  int sector = DrwDimNoSector;
  dimension_->GetAngleSector(sector);
  QORIDimCst_var(constraint)->SetAngleSector(sector);
  QORDftModelToolbox::DeleteSpec(old_);
  // Some connectors may have gone with the old constraint already, hence the test before each is
  // deleted.
  for (const QORISpecObject_var& connector : replaced_)
    if (!connector->IsNull()) QORDftModelToolbox::DeleteSpec(connector);
}

}  // namespace

// Each mode but QORCstVal_Mode_Measured counts as driving. Where something needed is missing, or
// the dimension can't begin to drive, the call returns without a change and without an error.
void SwitchDimensionMode(const QORIDrwDimDimension_var& dimension, const QORICst_var& constraint,
                         const QORUnicodeString& mode) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  const QORISpecObject_var feature = dimension;
  const QORIView_var view = dimension->GetView();
  const QORISketch_var sketch = view ? view->GetSketch() : QORISketch_var();
  const QORIDrwSubscriber_var subscriber = QORDrwDimServices::GetDimensionEarly(dimension);
  if (AnnMissing(model) || AnnMissing(sketch) || AnnMissing(subscriber)) return;
  const bool isDriving = mode != QORCstVal_Mode_Measured;
  if (isDriving && !QORAnnDrivingDimServices::CanBeginToDrive(dimension)) return;
  const OpenSketch open(sketch);
  // Has to be set up while the old constraint exists, since Take deletes it. LeadTo later gets the
  // constraint that the dimension has by then.
  const QORFormulasOf formulas(constraint);
  // A sketch constraint can start to drive as it is. On the way back to measuring it is replaced
  // like the others.
  if (const QORI2DConstraint_var own = constraint; own && isDriving) {
    own->SetMode(mode);
  } else {
    // Lasts to the end of this block, so the subscription is suspended while constraints are
    // exchanged but not during the update below.
    const SuspendedSubscription silence(subscriber);
    ModeSwitch change(dimension, constraint);
    const QORICst_var made = isDriving ? change.MakeDriving() : change.MakeMeasured();
    if (!made) return;
    change.Take(made);
    // Asked again after Take, as it depends on the present modes. A dimension led by its system
    // changes to a projected measure once it drives.
    if (isDriving && IsLedBySystem(dimension))
      model->SetMeasuringRepresentationModes(DrwDimProjectedMeasure, DrwDimProjectedRep);
    if (change.HasOtherElements()) model->Build(DrwOriginOwnGeometry);
  }
  formulas.LeadTo(dimension, dimension->GetDimCst());
  feature->SetUpToDate(0);
  if (const QORISketchExternalReferences_var references = view) references->Update();
  sketch->Recompute();
}

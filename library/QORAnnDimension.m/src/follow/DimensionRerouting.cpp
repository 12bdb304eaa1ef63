// Puts a dimension on other elements: a new constraint on them takes the place of the old one.
#include <algorithm>
#include <memory>

#include "host/drawing/constraints.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/part/brep_access.h"
#include "library/LightConnector.m/PublicInterfaces/CntrFactTopoSpecXq.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"
#include "library/QORAnnDimension.m/LocalInterfaces/GivenDirection.h"
#include "library/QORAnnDimension.m/LocalInterfaces/HalfMade.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PickedElement.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnPartialDimManager.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactoryServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/SuspendedSubscription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDecisionExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDirection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

using Elements = std::vector<QORBaseUnknown_var>;

// Another number of elements may ask for another one.
int GetConstraintKind(int type, const QORICst_var& present, int presentCount, int count) {
  constexpr bool isOnPart = true;  // drawn elements are exchanged one by one
  // With as many elements as before, the kind of the present constraint is kept as it is. Only a
  // changed count, such as three in place of two, looks it up by the dimension's type.
  return count == presentCount ? present->GetCstType() : GetAnnConstraint(type, count, isOnPart);
}

bool IsConnector(const QORBaseUnknown_var& element) { return QORIDrwConnector_var(element) != nullptr; }

// The change of one dimension. What isn't finished is taken back.
class Rerouting {
 public:
  // Notes the old elements and limits before anything changes: the destructor and Finish need them
  // to tell what to restore and what to delete.
  Rerouting(const QORIDrwDimDimension_var& dimension, const QORICst_var& constraint)
      : dimension_(dimension), model_(dimension), view_(dimension->GetView()), old_(constraint) {
    for (const QORBaseUnknown_var& element : old_->GetElementList()) oldElements_.push_back(element);
    constexpr int most = 2;
    const bool areAllThere = model_->GetLimitingElements(oldLimits_) == S_OK;
    // An incomplete answer counts as two limits: one found without S_OK gives 2, one found with
    // S_OK gives 1, none found gives 0 either way.
    limitCount_ = areAllThere || oldLimits_.Size() == 0 ? oldLimits_.Size() : most;
  }
  Rerouting(const Rerouting&) = delete;
  // The dimension gets its old limits and its old constraint back first. Only then is the new
  // constraint deleted, so that the dimension doesn't stand on a deleted one.
  ~Rerouting() {
    if (made_) {
      if (newLimits_.Size() > 0) GetModel().PutLimitingElements(oldLimits_);
      Take(old_);
      QORDftModelToolbox::DeleteSpec(made_);
    }
    // Runs without a new constraint too, as TakeLimits and PutPicked may have made elements before
    // the failure. The old elements go along because the old constraint still stands on them.
    DeleteMade(created_, oldElements_);
    if (made_) QORISpecObject_var(dimension_)->Update(nullptr);
  }

  // The elements behind the measured one limit a partial length: they are taken off the list. E_FAIL: they can't.
  HRESULT TakeLimits(std::vector<PickedElement>& picked);
  // Positions are places among the old elements, counted from 1, one for each connector. With no
  // positions the connectors replace the whole list.
  HRESULT PutConnectors(const QORRawCollint& positions, const std::vector<PickedElement>& connectors);
  HRESULT PutPicked(std::vector<PickedElement> picked);
  HRESULT Finish();

 private:
  void KeepCentres(std::vector<PickedElement>& picked) const;
  void KeepPlaces() const;
  QORDrwDimMeasuringMode KeepMeasuringMode(QORAnnDecisionExpert& decision) const;
  void KeepDirection() const;
  void KeepRow() const;
  QORDrwDimDimensionMdl& GetModel() const { return *QORExtensionOf<QORDrwDimDimensionMdl>(dimension_->GetImpl()); }
  // The guard lives until the function ends, so it spans the exchange, both on the way to the new
  // constraint and on the way back.
  void Take(const QORICst_var& constraint) {
    const SuspendedSubscription silence(QORDrwDimServices::GetDimensionEarly(dimension_));
    QORBaseUnknown_var measured = constraint;
    dimension_->SetDimCst(measured);
  }

  QORIDrwDimDimension_var dimension_;
  QORIDrwDimDimensionMdl_var model_;
  QORIView_var view_;
  // made_ is set from the creation of the new constraint until Finish succeeds. While it is set,
  // the destructor restores the old one.
  QORICst_var old_, made_;
  // created_ holds what came into being for this change and wasn't among the picks.
  Elements oldElements_, created_;
  QORListValQORBaseUnknown_var oldLimits_, newLimits_;
  int limitCount_ = 0;  // also of those that are lost
  std::unique_ptr<QORAnnLimitingPoints> limitingPoints_;
};

// Only a full set counts as new limits: where there are two, three picks are the measured element
// and both limits, and the list shrinks to the first. With any other number the present limits
// stay and all picks are measured.
HRESULT Rerouting::TakeLimits(std::vector<PickedElement>& picked) {
  QORAnnLimitingPoints* points = nullptr;
  HRESULT result = S_OK;
  if (limitCount_ > 0 && static_cast<int>(picked.size()) == limitCount_ + 1) {
    const QORAnnConfiguration configuration = GetConfigurationOf(dimension_);
    const PickedSelections selections(picked, view_, configuration);
    constexpr unsigned char followsPart = 1;
    QORAnnPartialDimManager partial(static_cast<QORDrwDimType>(dimension_->GetDimensionType()), selections.GetList(),
                                    configuration, followsPart);
    result = partial.GetLimitingPoints(view_, &points);
    if (SUCCEEDED(result)) result = partial.GetLimitingElements(view_, newLimits_, nullptr);
    for (const QORBaseUnknown_var& limit : newLimits_)
      if (std::ranges::find(picked, limit, &PickedElement::element) == picked.end()) created_.push_back(limit);
    picked.resize(1);
  } else if (limitCount_ > 0) {
    QORAnnPartialDimManager(dimension_).GetLimitingPoints(view_, &points);
  }
  // Ownership is taken after a failure, too, so points that were delivered before the limiting
  // elements failed are still freed.
  limitingPoints_.reset(points);
  return result;
}

HRESULT Rerouting::PutConnectors(const QORRawCollint& positions, const std::vector<PickedElement>& connectors) {
  const auto isConnector = [](const PickedElement& each) { return IsConnector(each.element); };
  // Reroot looks at the first element only, so a mixed list is turned down here, before a
  // constraint is made.
  if (!std::ranges::all_of(connectors, isConnector)) return E_FAIL;
  Elements elements = oldElements_;
  // Without positions the list becomes as long as the connectors, and the loop fills each place.
  // With them the other places stay: old elements A and B, position 2 and connector C give A and
  // C.
  if (positions.Size() == 0) elements.resize(connectors.size());
  for (int i = 0; i < static_cast<int>(connectors.size()); ++i) {
    const int position = positions.Size() ? positions[i + 1] : i + 1;
    if (AnnFails(position >= 1 && position <= static_cast<int>(elements.size()))) return E_UNEXPECTED;
    elements[position - 1] = connectors[i].element;
  }
  // Has to be counted before the list is filled up to three for Create, where unused places are
  // null. Afterwards the size would be 3 for every constraint.
  const int kind = GetConstraintKind(dimension_->GetDimensionType(), old_, static_cast<int>(oldElements_.size()),
                                     static_cast<int>(elements.size()));
  elements.resize(3);
  made_ = QORICstFactory_var(view_)->Create(kind, elements[0], elements[1], elements[2], 0.0, QORCstVal_Mode_Measured);
  if (!made_) return E_FAIL;
  for (const QORUnicodeString& name : {QORCstAttr_Direction, QORCstAttr_Orientation, QORCstAttr_Side})
    made_->SetAttributeValue(name, old_->GetAttributeValue(name), 1);
  made_->SetSector(old_->GetSector());
  KeepPlaces();
  return S_OK;
}

// On which places of its elements it is measured: those that the connectors tell, else those of the former ones.
void Rerouting::KeepPlaces() const {
  // A distance has a place on each of its two elements, the other kinds are adjusted by the first
  // place alone. Reading and adjusting must follow the same choice.
  const bool isDistance = made_->GetCstType() == CstDistance;
  QORAnnAssociativity places[2];
  if (isDistance)
    QORAnnServices::GetCstAssocDataForDistanceDim(old_, places[0], places[1]);
  else
    QORAnnServices::GetCstAssocData(old_, places[0]);
  for (const int i : {0, 1}) {
    const QORIDrwConnector_var connector = made_->GetElement(i + 1);
    QORAnnAssociativity own;
    if (connector && connector->GetStoredAssociativity(own) == S_OK) places[i] = own;
  }
  if (isDistance)
    QORAnnServices::AdjustCstForDistanceDim(places[0], places[1], made_);
  else
    QORAnnServices::AdjustCst(places[0], made_);
}

// Who leads a distance from the centre of one hole to another hole means its centre, too, and not its rim.
void Rerouting::KeepCentres(std::vector<PickedElement>& picked) const {
  // Places and picks are matched by index, so there must be exactly two picks, in the order of the
  // old elements. If only the first place was a centre, only the first pick is changed.
  if (dimension_->GetDimensionType() != DrwDimDistance || picked.size() != 2) return;
  QORAnnAssociativity places[2];
  QORAnnServices::GetCstAssocDataForDistanceDim(old_, places[0], places[1]);
  for (std::size_t i = 0; i < std::size(places); ++i)
    if (places[i].CurvePoint == apCenter) picked[i].info = AnnPickAxis;
}

// Along the same way, too. A row may have lost the one that it runs in: see KeepRow.
QORDrwDimMeasuringMode Rerouting::KeepMeasuringMode(QORAnnDecisionExpert& decision) const {
  int measuring = DrwDimProjectedMeasure, representation = DrwDimProjectedRep;
  QORMathVector2D along;
  model_->GetMeasuringModesAndDirection(&measuring, &representation, &along.x);
  const auto mode = static_cast<QORDrwDimMeasuringMode>(measuring);
  QORAnnDirection direction(QORMathVector2D(1, 0).AngleTo(along), 0, GetConfigurationOf(dimension_));
  // The expert isn't told the mode when the dimension measures along a direction and has a leader
  // in its system. The mode is returned all the same, because PutPicked formats the picks with it.
  if (mode != DrwDimDirectionMeasure || !GetLeaderInSystem(dimension_)) decision.SetMeasuringMode(mode, &direction);
  return mode;
}

// Lets the expert judge the picks as for a new dimension, but accepts the outcome only if it
// prefers the type that the dimension already has. The list is a copy, since KeepCentres alters it
// before the selections are built.
HRESULT Rerouting::PutPicked(std::vector<PickedElement> picked) {
  KeepCentres(picked);
  const QORAnnConfiguration configuration = GetConfigurationOf(dimension_);
  const PickedSelections selections(picked, view_, configuration);
  const QORListPtrQORAnnSelection& measured = selections.GetList();

  const auto kind = static_cast<QORDrwDimType>(dimension_->GetDimensionType());
  const std::unique_ptr<QORAnnDecisionExpert> decision(
      QORAnnDecisionExpert::sCreateInstance(view_, measured, configuration));
  if (!decision) return E_FAIL;
  const QORDrwDimMeasuringMode measuring = KeepMeasuringMode(*decision);
  decision->SetDimTypeToCheck(kind);
  // The pointer is only lent: limitingPoints_ keeps the ownership and outlives this local expert.
  // It is null where there are no limits.
  decision->SetLimitingPoints(limitingPoints_.get());
  int preferred = 0;
  QORRawCollint kinds;
  QORAnnDescription description(DrwDimNoType, configuration);
  // The index counts from 1 and is tested before it is used. If a radius is put on something for
  // which the expert prefers a distance, the change ends here and the old constraint stays.
  if (FAILED(decision->GetTypeList(preferred, kinds)) || preferred < 1 || kinds[preferred] != kind ||
      FAILED(decision->GetDescriptionOfPreferencial(description)))
    return E_FAIL;

  QORAnnExpert::FormatPicks(kind, measuring, {measured.begin(), measured.end()});
  QORAnnAssociativity records[3];
  QORBaseUnknown_var elements[3];
  // The expert counts from 1, the array from 0. Three records are enough because Reroot lets no
  // more than three elements through.
  for (int i = 1; i <= measured.Size(); ++i) decision->GetAssociativityOfPreferencial(records[i - 1], i);
  if (QORDrwDimFactoryServices::GetCstElements(kind, view_, measured, records, elements, nullptr) == CstElementsFailed)
    return E_FAIL;
  const auto remember = [&] {
    for (const QORBaseUnknown_var& element : elements)
      if (element && std::ranges::find(picked, element, &PickedElement::element) == picked.end())
        created_.push_back(element);
  };
  // Noted before the constraint is created, so that these elements are removed even if the
  // creation fails.
  remember();
  const int constraintKind = GetConstraintKind(kind, old_, static_cast<int>(oldElements_.size()), measured.Size());
  made_ = QORDrwDimFactoryServices::CreateMeasuredCst(constraintKind, kind, view_, measured, records, elements,
                                                      description);
  remember();  // some have been replaced by their ends
  if (!made_) return E_FAIL;
  made_->SetAttributeValue(QORCstAttr_Direction, old_->GetAttributeValue(QORCstAttr_Direction), 1);
  if (kind == DrwDimAngle) dimension_->SetAngleSector(decision->GetAngleSector());
  return S_OK;
}

// What is measured along a line still is. That stands behind the measured elements.
void Rerouting::KeepDirection() const {
  const int measured = QORDrwDimServices::GetParentsNbr(dimension_);
  const QORBaseUnknown_var line = measured ? old_->GetElement(measured + 1) : QORBaseUnknown_var();
  // With two measured elements the line is element 3. An element that the new constraint already
  // has there is not replaced.
  if (line && !made_->GetElement(measured + 1)) made_->SetElement(measured + 1, line);
}

// Where the first one of its row can't tell how that runs, its own line does, as it lies between the new elements.
void Rerouting::KeepRow() const {
  if (!HasLostRow(GetLeaderInSystem(dimension_))) return;
  const DimensionParts parts(*QORExtensionOf<QORDrwDimDimensionMdl>(dimension_->GetImpl()));
  SeenPlanes::Find(parts).Store(parts);
}

// Nothing old is deleted until the dimension has been updated on the new constraint. Up to then a
// failure leaves the destructor all it needs to go back.
HRESULT Rerouting::Finish() {
  const QORISpecObject_var feature = dimension_;
  KeepDirection();
  // Follows KeepDirection, which may still add an element, and precedes Take, so that the
  // dimension takes over a constraint that has been updated.
  QORISpecObject_var(made_)->Update(nullptr);
  if (newLimits_.Size() > 0) GetModel().PutLimitingElements(newLimits_);
  Take(made_);
  const Elements elements = [this] {
    const QORListValQORBaseUnknown_var list = made_->GetElementList();
    return Elements(list.begin(), list.end());
  }();
  const bool hasConnector = std::ranges::any_of(elements, IsConnector);
  const int strength = model_->GetCreationType();
  model_->SetCreationType(hasConnector ? IntWeak : SketchStrong);
  KeepRow();
  feature->SetUpToDate(0);
  if (feature->Update(nullptr) != 0 || model_->IsImpossibleUpdateColor(nullptr)) {
    // The destructor doesn't restore the creation type, so this has to happen before leaving.
    model_->SetCreationType(strength);
    return E_FAIL;
  }
  // The first one of a row leads the others.
  if (const QORISpecObject_var system = QORDrwDimServices::DimensionInASystem(dimension_)) system->SetUpToDate(0);
  // From here on the change stands: with made_ null and created_ empty the destructor has nothing
  // to undo. The old constraint then goes before the elements that it stood on.
  made_ = nullptr;
  created_.clear();
  QORDftModelToolbox::DeleteSpec(old_);
  DeleteMade(oldElements_, elements);
  if (newLimits_.Size() > 0) DeleteMade(oldLimits_, newLimits_);
  return S_OK;
}

}  // namespace

HRESULT QORDrwDimDimensionMdl::Reroot(const QORRawCollint& positions, const QORListValQORBaseUnknown_var& elements,
                                      double** pickPoints) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimDimensionMdlLocal_var local = GetImpl();
  // An empty list must be turned down here, as elements[1] is read below.
  if (AnnFails(positions.Size() == 0 || positions.Size() == elements.Size()) || AnnFails(elements.Size() >= 1) ||
      AnnMissing(dimension) || AnnMissing(local) || AnnMissing(dimension->GetView()))
    return E_UNEXPECTED;
  // The old constraint is needed for its elements, places and attributes. If it is lost, one
  // attempt is made to restore it, and without it there is no rerouting.
  if (!dimension->GetDimCst()) local->RestoreConstraint();
  if (!dimension->GetDimCst()) return E_FAIL;

  const bool areConnectors = IsConnector(elements[1]);
  if (!areConnectors && AnnFails(positions.Size() == 0)) return E_UNEXPECTED;
  constexpr int mostElements = 3;
  if (AnnFails(elements.Size() <= mostElements)) return E_UNEXPECTED;

  return QORAnnDrivingDimServices::ChangeElements(dimension, [&] {
    // Lives inside the function passed on, so an unfinished change is taken back before
    // ChangeElements regains control.
    Rerouting change(dimension, dimension->GetDimCst());
    std::vector<PickedElement> picked;
    for (int i = 1; i <= elements.Size(); ++i) {
      // The points count from 0, the elements from 1. The whole array or a single entry may be
      // null; that element is then taken without a point.
      const double* const pick = pickPoints ? pickPoints[i - 1] : nullptr;
      picked.push_back(pick ? PickedElement{elements[i], QORMathPoint2D(pick)} : PickedElement::On(elements[i]));
    }
    HRESULT result = change.TakeLimits(picked);
    if (SUCCEEDED(result)) result = areConnectors ? change.PutConnectors(positions, picked) : change.PutPicked(picked);
    return SUCCEEDED(result) ? change.Finish() : result;
  });
}

// Constraint and connector stay the same objects and only the geometry behind the connector is
// exchanged. That is why no Rerouting is needed.
HRESULT QORDrwDimDimensionMdl::RerouteElementGeometry(int index, QORBaseUnknown* element) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIBRepAccess_var access = element;
  if (AnnMissing(dimension) || AnnMissing(access) || AnnFails(index >= 1 && index <= 3)) return E_UNEXPECTED;
  const QORICst_var constraint = dimension->GetDimCst();
  // Without a constraint this becomes null, too, and the check below ends the call.
  const QORIDrwConnector_var connector = constraint ? constraint->GetElement(index) : QORBaseUnknown_var();
  const QORCell_var cell = access->GetCell();
  const QORBody_var body = access->GetBody();
  if (AnnMissing(connector) || AnnMissing(cell) || AnnMissing(body)) return E_UNEXPECTED;
  constexpr unsigned char manufInProcess = 0;
  const HRESULT result =
      QORCntrTopoUtilities::RerouteTargetedGeomOnCntr(connector, CntrFactTopoSpecXq(cell, body, manufInProcess));
  // What is remembered of the elements belongs to the former geometry. After a failure that is
  // still in place, so the memory is kept.
  if (SUCCEEDED(result)) ForgetElements(dimension);
  return result;
}

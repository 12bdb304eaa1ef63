// Where a pasted dimension comes to: it measures on where it can; else it keeps its look and follows nothing.
#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/generated_dimension.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnError.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwElementAdapter.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionCopies.h"
#include "library/QORAnnDimension.m/LocalInterfaces/GivenDirection.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PickedElement.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBuildServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/CumulatedDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/LineDirection.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimGraphicLimit.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORGenDimDescription.h"

class QOREDrwDimDrwElement : public QORDrwElementAdapter {
  QOR_CLASS(QOREDrwDimDrwElement, QORIDrwElement, QORInterfaceExtension, "DrwDimension")

 public:
  void AdjustForPaste(QORISpecObject_var& target) override;
  // The measured elements and their constraint; nothing for a dimension that a part offers. A point on a curve stands
  // for the curve.
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var& elements,
                             QORListValQORBaseUnknown_var& constraints) override;

 private:
  HRESULT PutOnto(const QORISpecObject_var& target);
};
QOR_BOA(QOREDrwDimDrwElement, QORIDrwElement)

namespace {

// The elements of a constraint, up to the first that is missing.
std::vector<QORBaseUnknown_var> GetElements(const QORICst_var& constraint) {
  std::vector<QORBaseUnknown_var> elements;
  // Counts from 1. With elements 1 and 3 there and 2 missing, only the first is given.
  for (int i = 1; i <= 3; ++i) {
    const QORBaseUnknown_var element = constraint->GetElement(i);
    if (!element) break;
    elements.push_back(element);
  }
  return elements;
}

// Each constraint has connectors of its own.
std::vector<QORBaseUnknown_var> GetTargets(const QORICst_var& constraint) {
  // Replaces each connector by the object it refers to, so that two constraints on the same
  // objects give equal lists; other elements stay as they are. The order counts when lists are
  // compared.
  std::vector<QORBaseUnknown_var> targets = GetElements(constraint);
  for (QORBaseUnknown_var& target : targets)
    if (const QORIDrwConnector_var connector = target) {
      QORILinkableObject_var object;
      connector->GetReferenceObject(object.Receive());
      target = object;
    }
  return targets;
}

// Two constraints that drive the same elements would let neither of them be changed.
bool IsDrivenByAnother(const QORICst_var& constraint) {
  // Looks for the rival among what points at the sketch elements of this constraint. It must be a
  // different constraint that also drives, is of the same type and has the same targets in the
  // same order. One that only measures is no rival.
  if (constraint->GetMode() != QORCstVal_Mode_Constrained) return false;
  const std::vector<QORBaseUnknown_var> targets = GetTargets(constraint);
  QORListValQORISpecAttribute_var links;
  for (const QORBaseUnknown_var& element : GetElements(constraint))
    if (QORISketchElement_var(element)) QORISpecObject_var(element)->ListPointing(links);
  return std::ranges::any_of(links, [&](const QORISpecAttribute_var& link) {
    const QORICst_var other = link->GetOwner();
    return other && !(other == constraint) && other->GetMode() == QORCstVal_Mode_Constrained &&
           other->GetCstType() == constraint->GetCstType() && GetTargets(other) == targets;
  });
}

// From the axes of the view that showed the original to those of this one.
double CarryDirection(const QORIDrwDimDimension_var& dimension, const QORIView_var& view, double degrees) {
  // Turns the angle into a unit vector, since a direction is carried and not a number: 90 degrees
  // become (0, 1), and if that comes out as (1, 0) in this view, the result is 0.
  const double radians = degrees * QORDegreeToRadian;
  const QORMathVector2D along = CarryWithPart(dimension, {std::cos(radians), std::sin(radians)}, QORPlaneOfView(view));
  return QORMathVector2D(1, 0).GetAngleTo(along) * QORRadianToDegree;
}

// One paste of one dimension into one view. PutOnto lets the Lead methods redirect the links where
// needed, and then ends in one of KeepLook, MeasureOn, MeasureFrom, ShowPart or FollowThread, or
// in a failure. MeasureOn and FollowThread may fall back on KeepLook themselves.
class PastedDimension {
 public:
  PastedDimension(const QORIDrwDimDimension_var& dimension, const QORIView_var& view)
      : dimension_(dimension), model_(dimension), feature_(dimension), view_(view) {
    double degrees = 0;
    // Without the property the optional stays empty, and MeasureOn leaves the row's direction out.
    // With it, the direction is read once and the property taken off the dimension.
    if (!ReadProperty(dimension, DirectionOfOriginalSystem, degrees)) return;
    directionOfSystem_ = CarryDirection(dimension, view, degrees);
    QORIProperty_var(dimension)->RemoveProperty(DirectionOfOriginalSystem);
  }

  HRESULT KeepLook();                                      // measuring nothing
  HRESULT MeasureOn();                                     // as the original did
  HRESULT MeasureFrom(const QORBaseUnknown_var& element);  // in place of the first element of the original
  HRESULT ShowPart();                                      // what the part offers, as this view shows it
  HRESULT FollowThread();                                  // as this view sees it; else it keeps its look
  HRESULT LeadToPartOf3DAnnotations();
  HRESULT LeadToComponent();
  bool IsInOneComponent() const;
  bool FollowsOtherPart() const;  // than the view shows

 private:
  QORIDftGenDimInfo_var GetOrigin() const {  // of what a part offers
    QORIDftGenDimInfo_var origin;
    model_->GetGenDimInfo(reinterpret_cast<void**>(origin.Receive()));
    return origin;
  }
  bool MeasuresElsewhere(const QORICst_var& constraint) const;
  HRESULT TakeIn(const QORISpecObject_var& constraint) const;
  void LetGoOfConstraint() const;
  QORIDrwConnector_var MakeConnector(const QORBaseUnknown_var& element) const;
  QORISpecObject_var Enter() const;
  HRESULT Show(const QORISpecObject_var& father) const;
  HRESULT ChangeTypeTo(QORDrwDimType type) const;
  double GetValue() const { return dimension_->GetValue()->GetValue(); }

  QORIDrwDimDimension_var dimension_;
  QORIDrwDimDimensionMdl_var model_;
  QORISpecObject_var feature_;
  QORIView_var view_;
  std::optional<double> directionOfSystem_;  // of the original, in degrees
  // Set by LeadToPartOf3DAnnotations and read by MeasureOn, which then accepts a changed value.
  // The first has to run before the second.
  bool hasComeToOtherPart_ = false;
};

// ---- Its place

// Comes into the view, unless its system has brought it there. Gives the object that shows it.
QORISpecObject_var PastedDimension::Enter() const {
  dimension_->SetViewMode(1);
  // A dimension in a system is shown by that system and isn't added to the view here. One without
  // joins the view and stops cumulating, for which it would need the system.
  if (const QORISpecObject_var system = QORDrwDimServices::DimensionInASystem(dimension_)) return system;
  view_->AddElement(feature_);
  if (CumulatesInSystem(dimension_)) StopCumulating(dimension_);
  return view_->GetVisuFather(feature_);
}

// Comes last in each way of pasting, when the dimension has been built or isolated, and needs the
// father that Enter has given.
HRESULT PastedDimension::Show(const QORISpecObject_var& father) const {
  const bool isShown = !AnnMissing(father) && SUCCEEDED(QORDfsVisuEventsToolbox::Connect(father, feature_)) &&
                       SUCCEEDED(QORDfsVisuEventsToolbox::DispatchCreate(feature_, father));
  return AnnFails(isShown) ? E_UNEXPECTED : S_OK;
}

// ---- What it measures

// An element that was pasted along has no view yet.
bool PastedDimension::MeasuresElsewhere(const QORICst_var& constraint) const {
  return std::ranges::any_of(GetElements(constraint), [this](const QORBaseUnknown_var& element) {
    const QORIView_var view = GetViewOf(element);
    return view && !(view == view_);
  });
}

// Puts a constraint that was copied along into the view. S_FALSE: it belongs elsewhere, or has lost its elements.
HRESULT PastedDimension::TakeIn(const QORISpecObject_var& constraint) const {
  // No father means that the copied constraint hasn't been put anywhere yet. Without a first
  // element it is of no use, and S_FALSE sends the dimension to KeepLook; otherwise it joins the
  // view.
  const QORISpecObject_var father = constraint->GetFather();
  if (!father) {
    const QORIDescendants_var members = view_;
    if (!QORICst_var(constraint)->GetElement(1)) return S_FALSE;
    return AnnMissing(members) ? E_UNEXPECTED : members->Append(constraint);
  }
  if (father == view_) return S_OK;
  // A constraint may also sit inside a spline of this view and is then in its right place.
  return father->GetImpl()->IsAKindOf("QORDys2DSpline") && father->GetFather() == view_ ? S_OK : S_FALSE;
}

// One that was copied along goes; the one of the original stays.
void PastedDimension::LetGoOfConstraint() const {
  const DimSlots slots = GetDimensionSlots(dimension_);
  const QORISpecObject_var constraint = slots.Get(DimensionInstanceBlock.Constraint);
  // The dimension lets go first, so that its own link doesn't count when IsUsed asks. A constraint
  // that something else still uses isn't deleted.
  slots.Unset(DimensionInstanceBlock.Constraint);
  if (constraint && !QORDftModelToolbox::IsUsed(constraint)) DeleteMeasuredConstraint(constraint);
}

HRESULT PastedDimension::KeepLook() {
  const QORIIsolate_var isolation = dimension_;
  if (AnnMissing(isolation)) return E_UNEXPECTED;
  const KeptCentres centres(dimension_);
  QORIDrwDimDimensionMdlLocal_var(dimension_)->StoreChamferValues();  // only the constraint knows both
  LetGoOfConstraint();
  const QORISpecObject_var father = Enter();
  isolation->Isolate(0);
  return Show(father);
}

HRESULT PastedDimension::MeasureOn() {
  const QORISpecObject_var constraint = dimension_->GetDimCst();
  if (AnnMissing(constraint) || AnnFails(constraint->GetFeatContainer() == feature_->GetFeatContainer()))
    return E_UNEXPECTED;
  const HRESULT taken = MeasuresElsewhere(constraint) ? S_FALSE : TakeIn(constraint);
  if (FAILED(taken)) return E_FAIL;
  // S_FALSE isn't a failure: the elements are in another view or gone, so the dimension keeps its
  // look. A marked one is refused even then, because its old number would pass for a right one.
  if (taken == S_FALSE) {
    const HRESULT kept = KeepLook();
    return model_->IsImpossibleUpdateColor(nullptr) ? E_FAIL : kept;
  }
  const int measuring = DimensionModes(model_).measuring;
  const QORISpecObject_var father = Enter();
  const bool isMeasuredOtherwise =
      DimensionModes(model_).measuring != measuring;  // a part only knows true curved lengths
  // Once it only measures, the constraint no longer competes with the one that drives the same
  // elements.
  if (IsDrivenByAnother(constraint)) QORICst_var(dimension_)->SetMode(QORCstVal_Mode_Measured);
  const bool isSeenFromAnotherSide = QORDrwDimBuildServices::IsSeenFromAnotherSide(dimension_);
  // The number as it came, against which each build below is compared. Out of its row, a dimension
  // may measure otherwise: if 100 turns into 112, it is made to measure along the row's direction
  // and built again. If the number still differs, and the view looks from another side or the mode
  // of measuring has changed, the paste fails, unless the dimension has come to another part.
  const double value = GetValue();
  const auto isAnother = [&] { return std::abs(GetValue() - value) > GetDrwTolerance(DrwLength); };
  if (model_->Build(DrwOriginPaste) != 0 || model_->IsImpossibleUpdateColor(nullptr)) return E_FAIL;
  if (directionOfSystem_ && !QORDrwDimServices::DimensionInASystem(dimension_) && isAnother()) {
    MeasureAlongRow(dimension_, *directionOfSystem_);
    if (model_->Build(DrwOriginPaste) != 0 || model_->IsImpossibleUpdateColor(nullptr)) return E_FAIL;
  }
  // From there the same elements may show another size of the part, which nobody has asked for. Another part has its
  // own sizes.
  if ((isSeenFromAnotherSide || isMeasuredOtherwise) && !hasComeToOtherPart_ && isAnother()) return E_FAIL;
  return Show(father);
}

HRESULT PastedDimension::MeasureFrom(const QORBaseUnknown_var& element) {
  const QORICst_var constraint = dimension_->GetDimCst();
  if (AnnMissing(constraint)) return E_UNEXPECTED;
  // The picked element has to be in the target view, and so do the measured ones that have a view.
  if (!(GetViewOf(element) == view_) || MeasuresElsewhere(constraint)) return E_FAIL;
  Enter();
  const QORIDrwConnector_var connector = MakeConnector(element);
  if (!connector) return E_FAIL;
  QORRawCollint first;
  first.Append(1);
  if (const HRESULT moved = model_->Reroot(first, {connector}, nullptr); FAILED(moved)) {
    // The connector was made for this call alone and must not stay behind unused.
    QORDftModelToolbox::DeleteSpec(connector);
    return E_FAIL;
  }
  return MeasureOn();
}

QORIDrwConnector_var PastedDimension::MakeConnector(const QORBaseUnknown_var& element) const {
  // An element that is no QORIDrawItem gets its connector directly. For the others a selection is
  // set up in this view, which supplies the associativity that the connector is to record.
  if (!QORIDrawItem_var(element)) return QORDrwConnectorFactory::CreateDrwConnector(element, view_, nullptr);
  const auto selection = PickedElement::On(element).Select(view_, GetConfigurationOf(dimension_));
  QORAnnAssociativity record;
  selection->GetAssociativity(record);
  return QORDrwDimServices::CreateConnectorFromSelection(feature_->GetFeatContainer(), *selection, record, view_);
}

// ---- What a part offers

// A radius may be that of a cylinder in this view, or the other way round.
HRESULT PastedDimension::ChangeTypeTo(QORDrwDimType type) const {
  // Radius to radius of a cylinder passes in both directions; radius to diameter is in no pair and
  // gives E_FAIL. Nothing is changed if the type is right already.
  constexpr QORDrwDimType changes[][2] = {{DrwDimRadius, DrwDimRadiusCylinder},
                                          {DrwDimDiameter, DrwDimDiameterCylinder}};
  const int present = dimension_->GetDimensionType();
  if (type == present) return S_OK;
  const bool isPossible = std::ranges::any_of(changes, [&](const auto& pair) {
    return (present == pair[0] && type == pair[1]) || (present == pair[1] && type == pair[0]);
  });
  QORIEarlySpec_var lines = dimension_->GetDimensionLine();
  return isPossible && !AnnMissing(lines) ? QORDrwDimServices::AdjustDimType(feature_, type, lines) : E_FAIL;
}

HRESULT PastedDimension::ShowPart() {
  const QORIDimCst_var constraint = dimension_->GetDimCst();
  const auto type = static_cast<QORDrwDimType>(dimension_->GetDimensionType());
  QORMathPoint2D position;
  QORIDrwAnnotation_var(dimension_)->GetPosition(position.x, position.y);
  // Describes the dimension afresh from the part and this view. The description is checked before
  // Enter, so a refusal leaves the view without the dimension.
  const std::unique_ptr<QORGenDimDescription> description(
      QORDrwDimServices::BuildGenDimPoints(type, feature_, constraint, view_, &position.x));
  if (AnnMissing(description)) return E_UNEXPECTED;
  if (description->GetStatus() == DrwDimImpossible || type == DrwDimNoType) return E_FAIL;
  if (const HRESULT changed = ChangeTypeTo(description->GetMode()); FAILED(changed)) return changed;

  const QORISpecObject_var father = Enter();
  // Limits the description before its points are stored, since the stored ones are what the build
  // finds.
  QORDrwDimGraphicLimit(view_, constraint)(*description);
  StoredPoints(*description).PutInto(dimension_);
  if (model_->Build(DrwOriginFactory) != 0) return E_UNEXPECTED;
  return Show(father);
}

HRESULT PastedDimension::FollowThread() {
  const QORISpecObject_var father = Enter();
  QORBaseUnknown_var thread;
  // What stands in the constraint's place tells the cases apart: nothing there is a failure,
  // something that is no QORIDrwDimRepresentation leaves only the look, and the rest is built.
  dimension_->GetConstraint(thread.Receive());
  if (!thread) return E_FAIL;  // it is gone
  if (!QORIDrwDimRepresentation_var(thread)) return KeepLook();
  model_->SetImpossibleUpdateColor(DimMarkQuietly, DimUnmarked);  // no view has shown the thread on the way here
  if (model_->Build(DrwOriginPaste) == 0 && !model_->IsImpossibleUpdateColor(nullptr)) return Show(father);
  // The failed build may have set the mark again. What only keeps its look follows nothing, so it
  // must not carry one.
  model_->SetImpossibleUpdateColor(DimMarkQuietly, DimUnmarked);
  return KeepLook();
}

// What the dimension points at in another part is looked for in the part that the view belongs to.
HRESULT PastedDimension::LeadToPartOf3DAnnotations() {
  const QORIDftGenView_var shown = view_;
  const QORIDftGenData_var generation = shown ? shown->GetGenerationData() : QORIDftGenData_var();
  QORDocument* const part = generation ? generation->GetSourceDocument() : nullptr;
  const QORIDocId_var id = part ? part->GetDocId() : QORIDocId_var();
  if (AnnMissing(id)) return E_UNEXPECTED;
  const QORIExternalLinkValuate_var links = dimension_;
  if (!links) return S_OK;
  // Has to be found out before ValuateLinks leads the links to the new part, after which the
  // targets might no longer show where they came from.
  hasComeToOtherPart_ = std::ranges::any_of(
      GetTargets(dimension_->GetDimCst()),
      [part](const QORILinkableObject_var& measured) { return measured && measured->GetDocument() != part; });
  QORUnicodeString text;
  const HRESULT accepted = links->CheckTargetDocument(id, text);
  return SUCCEEDED(accepted) ? links->ValuateLinks(id) : accepted;
}

// What was annotated on the part itself goes on at the component that the view shows, as its connectors do. E_FAIL:
// that may be any of several.
HRESULT PastedDimension::LeadToComponent() {
  // Elements that are no connectors, or have no product, are passed over. One product that the
  // view can't match is enough to fail.
  for (const QORBaseUnknown_var& element : GetElements(dimension_->GetDimCst())) {
    const QORIProduct_var product =
        QORIDrwConnector_var(element) ? QORCntrUtilities::GetProduct(element) : QORISpecObject_var();
    if (product && !QORCntrUtilities::FindShownProduct(view_, product)) return E_FAIL;
  }
  const QORIDftGenDimInfo_var origin = GetOrigin();
  QORIProduct_var product;
  if (!origin || FAILED(origin->GetDescribedProduct(product))) return S_OK;
  const QORIProduct_var shown = QORCntrUtilities::FindShownProduct(view_, product);
  QORISpecObject_var first, second;
  if (!shown) return E_FAIL;
  if (shown == product || FAILED(origin->GetFeatures(first, second))) return S_OK;
  // Only the component changes; both features and the recorded object are given back as they were.
  return origin->SetFeatureData(first, shown, origin->GetRecordedObject(), second);
}

// As on the sheet of a part, which shows nothing of what lies between two of them in an assembly.
bool PastedDimension::IsInOneComponent() const {
  const QORICst_var constraint = dimension_->GetDimCst();
  const auto find = [&](int element) {
    return QORCntrUtilities::FindShownProduct(view_, QORCntrUtilities::GetProduct(constraint->GetElement(element)));
  };
  // Two missing components would compare equal, hence the check of the first.
  const QORIProduct_var shown = find(1);
  return shown && shown == find(2);
}

bool PastedDimension::FollowsOtherPart() const {
  // Stays null without an origin or when that knows no product. The connectors are asked one by
  // one as well, since each may be on a part of its own.
  QORIProduct_var product;
  if (const QORIDftGenDimInfo_var origin = GetOrigin()) origin->GetDescribedProduct(product);
  return QORCntrUtilities::ShowsOtherParts(view_, product) ||
         std::ranges::any_of(GetElements(dimension_->GetDimCst()), [this](const QORIDrwConnector_var& connector) {
           return connector && QORCntrUtilities::ShowsOtherParts(view_, QORCntrUtilities::GetProduct(connector));
         });
}

}  // namespace

void QOREDrwDimDrwElement::AdjustForPaste(QORISpecObject_var& target) {
  if (FAILED(PutOnto(target))) (new QORAnnError("Unpastable Dimension"))->ThrowOrShow(__FILE__, __LINE__);
}

HRESULT QOREDrwDimDrwElement::PutOnto(const QORISpecObject_var& target) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (AnnMissing(target) || AnnMissing(dimension) || AnnMissing(model)) return E_UNEXPECTED;
  if (FAILED(QORDrwDimCCPServices::CheckStylesInStandard(dimension, nullptr))) return E_FAIL;
  const QORIView_var view = GetViewFromTarget(target);
  if (AnnMissing(view)) return E_UNEXPECTED;

  const QORIProperty_var properties = dimension;
  // These properties count for this paste alone: they are read into locals and taken off,
  // whichever way it goes on from here.
  const bool isCopyOfDrawn = properties->HasProperty(CopyOfDrawnDimension) != 0;
  properties->RemoveProperty(CopyOfDrawnDimension);
  const bool wasBetweenComponents = properties->HasProperty(MeasuredBetweenComponents) != 0;
  properties->RemoveProperty(MeasuredBetweenComponents);

  PastedDimension pasted(dimension, view);
  const int strength = model->GetCreationType();
  if (QORDrwDimCCPServices::IsAnnotFromQVDView(dimension)) return pasted.KeepLook();
  const bool isMeasured = static_cast<bool>(dimension->GetDimCst());
  // Stands before the check of the mark, because FollowThread clears a mark itself and then builds
  // anew.
  if (!isMeasured && strength == FeatStrong) return pasted.FollowThread();
  if (model->IsImpossibleUpdateColor(nullptr)) return E_FAIL;  // nobody could tell that its number is an old one
  if (!isMeasured) return pasted.KeepLook();
  // Comes before LeadToComponent, which could fail where keeping the look is enough.
  if (pasted.FollowsOtherPart() || (wasBetweenComponents && pasted.IsInOneComponent())) return pasted.KeepLook();
  if (FAILED(pasted.LeadToComponent())) return E_FAIL;
  // The target is an element and not just a view, so it takes the place of the first measured one.
  // With GenStrong the target element doesn't matter, and the way leads on to ShowPart.
  if (strength != GenStrong && (QORI2DWFGeometry_var(target) || QORIDrawItem_var(target)))
    return pasted.MeasureFrom(target);
  if (QORDfsPrivateSpecToolbox::IsItAViewForKVB(view) == S_OK) {
    const bool isDrawn = strength == SketchStrong || KeepsItsPoints(strength) || strength == Furtive3DGeomWeak ||
                         strength == Furtive3DGeomKO;
    // A view may refuse a paste, but not that of a dimension whose strength counts as drawn.
    if (!isDrawn && view->RefusesPaste()) return E_FAIL;
    // IntWeak counts as coming from the part unless the property read above says that it was
    // copied from a drawn one. Only what comes from the part has its links led to that of the
    // view, before MeasureOn or ShowPart uses them.
    const bool isOfPart = IsOffered(strength) || (strength == IntWeak && !isCopyOfDrawn);
    if (isOfPart && FAILED(pasted.LeadToPartOf3DAnnotations())) return E_FAIL;
  }
  return strength == GenStrong ? pasted.ShowPart() : pasted.MeasureOn();
}

HRESULT QOREDrwDimDrwElement::GetPointedElements(QORListValQORBaseUnknown_var& elements,
                                                 QORListValQORBaseUnknown_var& constraints) {
  elements.RemoveAll();
  constraints.RemoveAll();
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimDimensionMdl_var model = GetImpl();
  if (AnnMissing(dimension) || AnnMissing(model)) return E_UNEXPECTED;
  const int strength = model->GetCreationType();
  // An offered dimension gets an empty constraint here and so gives two empty lists with S_OK, as
  // one without a constraint does.
  const QORICst_var constraint = IsOffered(strength) ? QORIDimCst_var() : dimension->GetDimCst();
  if (!constraint) return S_OK;
  constraints.Append(constraint);
  for (const QORBaseUnknown_var& element : GetElements(constraint)) {
    const QORBaseUnknown_var curve = QORGetCurveOf(element);
    elements.Append(curve ? curve : element);
  }
  return S_OK;
}

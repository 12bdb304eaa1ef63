// What the platform asks of a dimension besides: it takes over a constraint, hears of its view, and follows what its
// foreshortened line begins at.
#include "host/drawing/constraints.h"
#include "host/knowledge/parameter.h"
#include "host/math/math2d.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionCopies.h"
#include "library/QORAnnDimension.m/LocalInterfaces/Observables.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"

// A change of the view's operators only marks the dimension as out of date; nothing is recomputed
// during the notification. The observer of the view plane below works the same way.
class QOREDrwDimViewOperatorsObserver : public QORImplements<QORIViewOperatorsObserver> {
  QOR_CLASS(QOREDrwDimViewOperatorsObserver, QORIViewOperatorsObserver, QORInterfaceExtension, "DrwDimension")
 public:
  void OnViewOperatorsModified() override { QORISpecObject_var(GetImpl())->SetUpToDate(0); }
};
QOR_BOA(QOREDrwDimViewOperatorsObserver, QORIViewOperatorsObserver)

class QOREDrwDimViewPlaneObserver : public QORImplements<QORIViewPlaneObserver> {
  QOR_CLASS(QOREDrwDimViewPlaneObserver, QORIViewPlaneObserver, QORInterfaceExtension, "DrwDimension")
 public:
  void OnViewPlaneModified() override { QORISpecObject_var(GetImpl())->SetUpToDate(0); }
};
QOR_BOA(QOREDrwDimViewPlaneObserver, QORIViewPlaneObserver)

class QOREDrwDimensionObserver : public QORImplements<QORIAnnObserver> {
  QOR_CLASS(QOREDrwDimensionObserver, QORIAnnObserver, QORDataExtension, "DrwDimension")
 public:
  HRESULT Notify(QORAnnObserverUpdateStrategy* strategy) override {
    // The strategy decides what is updated; the observer only hands it the dimension.
    return AnnMissing(strategy) ? E_INVALIDARG : strategy->Update(GetImpl());
  }
};
QOR_BOA(QOREDrwDimensionObserver, QORIAnnObserver)

class QOREDrwDimWDimension : public QORImplements<QORIDimWDimension> {
  QOR_CLASS(QOREDrwDimWDimension, QORIDimWDimension, QORInterfaceExtension, "DrwDimension")
 public:
  void SetCst(QORICst_var& constraint) override;
};
QOR_BOA(QOREDrwDimWDimension, QORIDimWDimension)

// Dimensions keep angles in radians and the length of their line; constraints store degrees and radii.
void QOREDrwDimWDimension::SetCst(QORICst_var& constraint) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  // Checked before the slot is written, so an empty constraint does not replace the link already
  // stored.
  if (AnnMissing(constraint) || AnnMissing(dimension)) return;
  // The link is kept even if the dimension has no value yet; only the number is then left out.
  GetDimensionSlots(this).Set(DimensionInstanceBlock.Constraint, constraint);
  const QORIDrwDimValue_var value = dimension->GetValue();
  if (AnnMissing(value)) return;
  // Only these two kinds are converted from degrees; all others pass through with a factor of 1.
  const bool isAngle = constraint->GetCstType() == CstAngle || constraint->GetCstType() == CstConeAngle;
  // This leads from the shown value to the stored one, hence the division below. With a product of
  // 0.5, a stored radius of 10 is shown as 20. With a product of 1, a stored angle of 90 becomes
  // about 1.5708.
  const double factor = QORAnnDrivingDimServices::GetAdjustingFactor(dimension, constraint) *
                        GetShownFactor(dimension->GetDimensionType(), dimension->GetSymmetryMode());
  const QORIDimCst_var measured = constraint;
  // A constraint that cannot be measured sets the value to 0 instead of leaving the former number
  // standing.
  value->SetValue(measured ? measured->GetStoredValue() * (isAngle ? QORDegreeToRadian : 1.0) / factor : 0.0);
}

// A local copy of a dimension from a detail has its value styles, and is drawn by an element of its own.
class QORDrwDimForLocalRef : public QORImplements<QORIDrwForLocalRef> {
  QOR_CLASS(QORDrwDimForLocalRef, QORIDrwForLocalRef, QORInterfaceExtension, "DrwDimension")
 public:
  // The position is not used. The result is that of the duplication alone, so trouble with the
  // styles does not show in it.
  HRESULT UpdateForLocalRef(const double*, QORBaseUnknown* reference) override {
    CarryStyles(reference, GetImpl());
    return QORDrwAnnComponentServices::DuplicateYqObject(reference, GetImpl(), 0, 1, 1, 1);
  }
};
QOR_BOA(QORDrwDimForLocalRef, QORIDrwForLocalRef)

class QORDftElementInSystem : public QORImplements<QORIDftElementInSystem> {
  QOR_CLASS(QORDftElementInSystem, QORIDftElementInSystem, QORInterfaceExtension, "DrwDimension")
 public:
  // A dimension outside any system answers S_FALSE and leaves the caller's pointer unwritten, so a
  // test with SUCCEEDED is not enough before using it.
  HRESULT GetSystem(QORBaseUnknown** system) override {
    const QORIDrwDimSystem_var own = QORDrwDimServices::DimensionInASystem(GetImpl());
    return own ? own->QueryInterface(IID_QORBaseUnknown, reinterpret_cast<void**>(system)) : S_FALSE;
  }
};
QOR_BOA(QORDftElementInSystem, QORIDftElementInSystem)

/*
 * Gives the features listed in QOR_VIEW_TYPES their behaviour as views: the sheet they stand on,
 * the annotations they hold, and the plane they show. Scale, angle, position and type are kept as
 * fields of the feature, the plane as data attached to its record, and the lists of observers in
 * an extension of the view. A change is first compared with what is stored, then written, and told
 * to the observers last, so that they read the new values. QORPrepareView has to run on a new view
 * before annotations are added, because it makes the feature that holds them.
 */
#include "host/drawing/view.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/drawing/view_data.h"
#include "host/features/copy_paste.h"
#include "host/features/events.h"
#include "host/features/feature_types.h"
#include "host/features/fields.h"
#include "host/features/postponed.h"
#include "host/math/finite.h"

// Shared by the extensions that apply to these types without a condition. QORViewMakeUp names the
// same three one by one, as each needs HasSheet beside it: a type added here has to be added there
// too.
#define QOR_VIEW_TYPES "View", "ViewZph", "DrwDetail"

namespace {

// Only as long as the view has a sheet: a free-standing one has no place. A copy without father keeps that of its
// original.
int HasSheet(QORBaseUnknown* object) {
  const QORIView_var view = object;
  return view && (view->GetSheet() || QORISheet_var(QORClipboard::GetFatherOfOriginal(object)));
}

int Is3DView(QORBaseUnknown* object) { return QORIsInSpace(object); }

// Attached to a record when a plane is first set. QORGetPlane takes a record without it as one
// with a default plane, so reading a plane creates nothing. Copy duplicates the plane by value:
// changing it in a copied feature leaves the original's alone.
class PlaneData final : public QORFeatureData {
 public:
  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<PlaneData>(*this); }
  QORMathPlane plane;
};

// Calls f(observer) on each observer that answers the interface. What several of them call for is done once.
template <class Observer, class F>
void TellAll(QORDbiObservable& observers, F f) {
  // Wraps f for Notify. An object that doesn't answer the interface is passed over with S_OK, the
  // same result as for one that was called.
  struct Operation : QORDbiInvokeOperation {
    explicit Operation(F f) : f(f) {}
    HRESULT Run(QORBaseUnknown* object) override {
      if (const QORVar<Observer> observer = object) f(observer);
      return S_OK;
    }
    F f;
  } operation(f);
  // Must be open before Notify starts and stay open until it returns; as a local of the function
  // it closes after the last observer was called.
  const QORPostponed::Scope once;
  observers.Notify(operation);
}

}  // namespace

// ---- The view itself

class QORViewExt : public QORImplements<QORIView> {
  QOR_CLASS(QORViewExt, QORBaseUnknown, QORCodeExtension, QOR_VIEW_TYPES)
 public:
  // The father counts as the sheet if it answers QORISheet; with another father the result is
  // null, as for a free-standing view.
  QORISheet_var GetSheet() override {
    return GetViewType() == ViewFreeStanding ? QORISheet_var() : QORISheet_var(Object()->GetFather());
  }
  int GetViewType() override { return QORFields(this).GetInt("ViewType"); }
  // No container, or one of a drawing, gives 0. Other containers give 1, except a clipboard
  // source, which goes by the format it was filled from: 1 if that matches QORPrtCont, else 0.
  int GetViewKind() override {
    const QORIContainer_var container = Object()->GetFeatContainer();
    if (!container || container->IsAKindOf("QORDrwCont") || container->IsAKindOf("QORZphCont")) return 0;
    // In the clipboard a view still is what was copied.
    return !QORSpecIsClipSource(container) ||
           QORDbiCCPToolbox::GetContainerNativeFormat(container)->Match("QORPrtCont");
  }
  QORIDftGenData_var GetGenerationData() override { return QORFields(this).GetObject("Generation"); }
  QORISketch_var GetSketch() override { return GetImpl(); }
  // A DrwDetail holds its annotations itself, which is why QORPrepareView makes no DressUp for it.
  // The other views link to a separate feature.
  QORIDrwAnnotationHolder_var GetAnnotationHolder() override {
    if (GetImpl()->IsAKindOf("DrwDetail")) return GetImpl();
    return QORFields(this).GetObject("DressUp");
  }
  HRESULT AddElement(const QORISpecObject_var& feature) override {
    const QORIDrwAnnotationHolder_var holder = GetAnnotationHolder();
    return holder ? holder->Add(feature) : E_FAIL;  // none: this view was deleted
  }
  QORISpecObject_var GetVisuFather(const QORISpecObject_var&) override { return GetAnnotationHolder(); }
  QORBaseUnknown_var GetLink(int) override { return nullptr; }
  int RefusesPaste() override { return 0; }

 private:
  QORISpecObject_var Object() const { return GetImpl(); }
};
QOR_TIE(QORViewExt, QORIView)

class QORDetail2DExt : public QORImplements<QORI2DDetail> {
  // Has no methods of its own: that a feature answers QORI2DDetail is all it tells, and this sets
  // a DrwDetail apart from the other views.
  QOR_CLASS(QORDetail2DExt, QORBaseUnknown, QORCodeExtension, "DrwDetail")
};
QOR_TIE(QORDetail2DExt, QORI2DDetail)

class QORViewLock : public QORImplements<QORIDrwLock> {
  QOR_CLASS(QORViewLock, QORBaseUnknown, QORCodeExtension, QOR_VIEW_TYPES)
 public:
  int IsLocked(const QORUnicodeString&) override { return 0; }
};
QOR_TIE(QORViewLock, QORIDrwLock)

class QORParentViewExt : public QORImplements<QORIDrwEltInView> {
  QOR_CLASS(QORParentViewExt, QORBaseUnknown, QORCodeExtension, "Feature")
 public:
  // Climbs from father to father and stops at the nearest view. The search starts above the
  // feature, so a view doesn't find itself but a view that holds it.
  QORIView_var GetParentView() override {
    const auto fatherOf = [](QORFeature* feature) -> QORVar<QORFeature> {
      // The father of the original steps in when there is none, at each level of the climb: a
      // copied annotation that stands nowhere yet still finds the view that it was copied from.
      if (QORFeature* father = feature->GetFather()) return father;
      const QORISpecObject_var ofOriginal = QORClipboard::GetFatherOfOriginal(feature);
      return QORFeature::Of(ofOriginal);
    };
    for (QORVar<QORFeature> above = fatherOf(QORFeature::Of(this)); above; above = fatherOf(above))
      if (const QORIView_var view = above) return view;
    return nullptr;
  }
};
QOR_TIE(QORParentViewExt, QORIDrwEltInView)

// ---- Annotations of a view

class QORAnnotationHolder : public QORImplements<QORIDrwAnnotationHolder> {
  QOR_CLASS(QORAnnotationHolder, QORBaseUnknown, QORCodeExtension, "DrwDressUp", "DrwDetail")
 public:
  // The checks come before Detach, so a feature that is refused stays with its old father. A
  // feature that already has this father is left untouched and keeps its place in the order.
  HRESULT Add(const QORISpecObject_var& feature) override {
    QORFeature* record = QORFeature::Of(feature);
    if (!record || record->IsNull()) return E_INVALIDARG;
    const QORFields holder(this);
    if (record->GetFather() == &holder.Record()) return S_OK;
    if (holder.Record().IsNull()) return E_FAIL;
    // Starts at the holder itself, so a detail added to itself is refused at the first step, and
    // one added to something inside it further up.
    for (const QORFeature* above = &holder.Record(); above; above = above->GetFather())
      if (above == record) return E_INVALIDARG;  // it would hold itself
    record->Detach();
    const bool isDimension = record->IsAKindOf("DrwDimension") || record->IsAKindOf("DrwDimSystem");
    // A holder without a DimensionList takes dimensions into _FtrList like everything else.
    // Members reads both lists, so it makes no difference to who lists them.
    return holder.Append(isDimension && holder.Record().Find("DimensionList") ? "DimensionList" : "_FtrList", feature);
  }

  // A null or empty name lets all members through, which GetElements makes use of. What the list
  // held before stays in it.
  void ListMembers(const char* interfaceName, QORListValQORBaseUnknown_var& members) override {
    for (const QORBaseUnknown_var& member : Members())
      if ((!interfaceName || !*interfaceName || QORQueryByName(member, interfaceName))) members.Append(member);
  }

  QORListValQORBaseUnknown_var* GetElements() override {
    auto* all = new QORListValQORBaseUnknown_var;
    ListMembers("", *all);
    return all;
  }

 private:
  // Of both lists, in the order of adding: later links have higher numbers.
  std::vector<QORBaseUnknown_var> Members() const {
    // Points into the values of the attributes themselves, so neither list may change before the
    // function is done with them.
    std::vector<const QORFeatureValue*> links;
    for (const char* list : {"DimensionList", "_FtrList"})
      if (const QORFeatureAttribute* attribute = QORFields(this).Record().Find(list))
        for (const QORFeatureValue& value : attribute->values)
          if (value.IsLink()) links.push_back(&value);
    // Weaves the two lists together by number: dimensions with links 2 and 5 and a text with link
    // 3 come out as 2, 3, 5.
    std::ranges::sort(links, {}, &QORFeatureValue::GetLinkNumber);
    std::vector<QORBaseUnknown_var> members;
    for (const QORFeatureValue* link : links)
      if (const QORBaseUnknown_var member = QORFeature::Target(link)) members.push_back(member);
    return members;
  }
};
QOR_TIE(QORAnnotationHolder, QORIDrwAnnotationHolder)

// ---- Observers

class QORViewObservers : public QORImplements<QORIViewPlaneObservable, QORIViewOperatorsObservable> {
  // The one data extension in this file, as it alone has fields: the lists must last from one call
  // to the next, while the other extensions read what they need from the feature each time.
  QOR_CLASS(QORViewObservers, QORBaseUnknown, QORDataExtension, QOR_VIEW_TYPES)
 public:
  HRESULT AddObserver(QORIViewPlaneObserver* observer) override { return plane.AddObserver(observer), S_OK; }
  HRESULT RemoveObserver(QORIViewPlaneObserver* observer) override { return plane.RemoveObserver(observer), S_OK; }
  HRESULT AddObserver(QORIViewOperatorsObserver* observer) override { return operators.AddObserver(observer), S_OK; }
  HRESULT RemoveObserver(QORIViewOperatorsObserver* observer) override {
    return operators.RemoveObserver(observer), S_OK;
  }

  // No interface leads to placing. It is filled through QORConnectToPlacing and told through
  // QORTellPlaced, which reach into this class and need the fields to be public.
  QORDbiObservable plane{"plane"}, operators{"operators"}, placing{"placing"};
};
QOR_TIE(QORViewObservers, QORIViewPlaneObservable, QORIViewOperatorsObservable)

void QORConnectToPlacing(const QORIView_var& view, const QORBaseUnknown_var& annotation) {
  if (QORViewObservers* observers = QORExtensionOf<QORViewObservers>(view))
    observers->placing.AddObserver(annotation->GetImpl());
}

void QORDisconnectFromPlacing(const QORIView_var& view, const QORBaseUnknown_var& annotation) {
  if (QORViewObservers* observers = QORExtensionOf<QORViewObservers>(view))
    observers->placing.RemoveObserver(annotation->GetImpl());
}

void QORTellOperatorsModified(const QORIView_var& view) {
  if (QORViewObservers* observers = QORExtensionOf<QORViewObservers>(view))
    TellAll<QORIViewOperatorsObserver>(observers->operators,
                                       [](const auto& observer) { observer->OnViewOperatorsModified(); });
}

// ---- Place on the sheet

void QORTellPlaced(const QORIView_var& view) {
  if (QORViewObservers* observers = QORExtensionOf<QORViewObservers>(view))
    TellAll<QORIDftViewPositioningObserver>(observers->placing,
                                            [](const auto& observer) { observer->AfterViewPositioned(); });
}

class QORViewMakeUp : public QORImplements<QORIDftViewMakeUp> {
  QOR_CLASS(QORViewMakeUp, QORBaseUnknown, QORCodeExtension, {"View", HasSheet}, {"ViewZph", HasSheet},
            {"DrwDetail", HasSheet})
 public:
  HRESULT GetScale(double& scale) override { return scale = QORFields(this).GetReal("MakeUpScale"), S_OK; }
  HRESULT GetAngle(double& radians) override { return radians = QORFields(this).GetReal("MakeUpAngle"), S_OK; }
  HRESULT GetPosition(double& x, double& y) override {
    x = QORFields(this).GetReal("MakeUpX");
    y = QORFields(this).GetReal("MakeUpY");
    return S_OK;
  }
  // Written so that NaN is refused together with zero and negative scales, since it fails the
  // comparison.
  HRESULT SetScale(double scale) override { return scale > 0 ? Place({{"MakeUpScale", scale}}) : E_INVALIDARG; }
  HRESULT SetAngle(double radians) override { return Place({{"MakeUpAngle", radians}}); }
  HRESULT SetPosition(double x, double y) override {
    return AreFinite(x, y) ? Place({{"MakeUpX", x}, {"MakeUpY", y}}) : E_INVALIDARG;
  }

 private:
  // Where it is already, nothing is told: its annotations would be drawn anew, as a step of their own to be undone.
  HRESULT Place(std::initializer_list<std::pair<const char*, double>> values) {
    const QORFields fields(this);
    // Compares exactly, and all values together: a view at 10, 20 that is set to 10, 20 returns
    // here, while 10, 21 writes both numbers and tells the observers once.
    if (std::ranges::all_of(values, [&](const auto& each) { return fields.GetReal(each.first) == each.second; }))
      return S_OK;
    // Must come before the first write, while the view still has its old place: what has changed
    // in the part until now belongs to that one.
    QORShowPresentPart(GetImpl());
    for (const auto& [name, value] : values)
      if (const HRESULT result = fields.SetReal(name, value); FAILED(result)) return result;
    // Told after the last value, so that no annotation is placed with a new x and an old y.
    QORTellPlaced(GetImpl());
    return S_OK;
  }
};
QOR_TIE(QORViewMakeUp, QORIDftViewMakeUp)

class QORView3DContext : public QORImplements<QORIDft3DViewContext> {
  QOR_CLASS(QORView3DContext, QORBaseUnknown, QORCodeExtension, {"View", Is3DView})
 public:
  int GetContext() override { return QORFields(this).GetInt("Context3D"); }
  double GetFactor() override { return QORFields(this).GetReal("Factor3D"); }
  HRESULT SetFactor(double factor) override {
    // The negated comparison catches NaN as well as zero and negative factors; infinity needs the
    // second test.
    if (!(factor > 0) || !std::isfinite(factor)) return E_INVALIDARG;
    const HRESULT result = QORFields(this).SetReal("Factor3D", factor);
    if (SUCCEEDED(result)) QORTellPlaced(GetImpl());
    return result;
  }
};
QOR_TIE(QORView3DContext, QORIDft3DViewContext)

void QORPrepareView(const QORISpecObject_var& view, QORDftViewType type) {
  const QORFields fields(view);
  fields.SetInt("ViewType", type);
  QORMakeSketchAxes(view);
  // Without this feature GetAnnotationHolder gives null and AddElement fails with E_FAIL.
  if (!view->GetImpl()->IsAKindOf("DrwDetail")) fields.Make("DressUp", "DrwDressUp");
}

// For an element that is a view itself this gives the view above it, or null, and not the element.
QORIView_var QORViewOf(const QORBaseUnknown_var& element) {
  const QORIDrwEltInView_var inView = element;
  return inView ? inView->GetParentView() : QORIView_var();
}

// ---- Planes

QORMathPlane QORGetPlane(const QORBaseUnknown_var& feature) {
  const PlaneData* data = QORFields(feature).Record().GetData<PlaneData>();
  return data ? data->plane : QORMathPlane();
}

// Setting the plane that QORGetPlane already gives does nothing. This includes the default plane
// on a feature without data, which then gets none and tells nobody.
void QORSetPlane(const QORBaseUnknown_var& feature, const QORMathPlane& plane) {
  QORFeature* record = QORFeature::Of(feature);
  if (!record || QORGetPlane(feature) == plane) return;
  record->ChangeData<PlaneData>().plane = plane;
  record->Changed();
  // The feature is either a view with a plane of its own or, like generation data, stands below
  // one. The observers are registered at the view, so in the second case it is looked up through
  // the fathers.
  QORIView_var view = feature;
  if (!view)
    if (const QORIDrwEltInView_var element = feature) view = element->GetParentView();
  if (QORViewObservers* observers = QORExtensionOf<QORViewObservers>(view))
    TellAll<QORIViewPlaneObserver>(observers->plane, [](const auto& observer) { observer->OnViewPlaneModified(); });
}

QORMathPlane QORPlaneOfView(const QORIView_var& view) {
  if (!view) return {};
  const QORIDftGenData_var generation = view->GetGenerationData();
  return generation ? QORGetPlane(generation) : QORGetPlane(view);
}

// Keeps the view's x axis and takes the reversed normal as y. For a view with x (1,0,0), y (0,1,0)
// and normal (0,0,1) the profile has x (1,0,0) and y (0,0,-1).
QORMathPlane QORPlaneOfProfile(const QORIView_var& sectionView) {
  const QORMathPlane seen = QORPlaneOfView(sectionView);
  QORMathDirection x, y;
  seen.GetDirections(x, y);
  return {seen.GetOrigin(), x, -seen.GetNormal()};
}

// Takes a copy of the plane: a converter made before QORSetPlane goes on with the old one.
QORDrwCoordConverter::QORDrwCoordConverter(const QORIView_var& view) : plane_(QORPlaneOfView(view)) {}

void QORDrwCoordConverter::ViewToSpace(const QORMathPoint2D& from, QORMathPoint& to) const {
  to = plane_.EvalPoint(from.x, from.y);
}

void QORDrwCoordConverter::ViewToSpace(const QORMathVector2D& from, QORMathVector& to) const {
  // A vector has no place, so the origin is taken off again. With the origin at (10,0,0) and axes
  // along x and y, (2,3) becomes the point (12,3,0) and then the vector (2,3,0).
  to = plane_.EvalPoint(from.x, from.y) - plane_.GetOrigin();
}

void QORDrwCoordConverter::SpaceToView(const QORMathPoint& from, QORMathPoint2D& to) const {
  plane_.Project(from, to.x, to.y);
}

void QORDrwCoordConverter::SpaceToView(const QORMathVector& from, QORMathVector2D& to) const {
  // Project expects a point, so the vector is first set at the origin of the plane. Its share
  // along the normal is lost: on the XY plane (2,3,5) gives (2,3).
  plane_.Project(plane_.GetOrigin() + from, to.x, to.y);
}

/*
 * Links a drawing's container of features with its legacy elements, its geometry factory and its
 * standard manager, and builds drawings, sheets and views on top of that. Annotations ask the
 * container through QORIDrwAccessContainer, and a part's container answers the same interface from
 * its own document. The static functions at the end make features inside their parents and note
 * the newest sheet or view as the current one. The features have to come after the containers,
 * because each is created inside one. Links that were cut by name are checked at each request, so
 * cutting and restoring take effect at once.
 */
#include "host/drawing/drawing.h"

#include <set>

#include "host/drawing/view.h"
#include "host/drawing/view_data.h"
#include "host/features/feature_types.h"
#include "host/features/fields.h"
#include "host/legacy/model.h"
#include "host/modeler/factory.h"
#include "host/standard/manager.h"
#include "host/standard/values.h"
#include "interfaces/legacy.h"

namespace {

constexpr double GeometryTolerance = 1e-3;

// The container of a drawing's features, with what stands beside it.
class DrawingContainer : public QORImplements<QORIDrwAccessContainer>, public QORFeatureContainer {
 public:
  static const char* ClassName() { return "DrawingContainer"; }
  DrawingContainer(const char* lateType, QORDocument* document)
      : QORFeatureContainer(lateType, document), factory_(QORCreatePXMContainer(GeometryTolerance)) {
    // The geometry container gets its owner as the access interface, so the way also leads back
    // from it. The destructor closes it again.
    factory_->SetOwner(static_cast<QORIDrwAccessContainer*>(this));
  }
  ~DrawingContainer() override { QORClosePXMContainer(factory_); }

  // Null for a null container and for one of another class, such as that of a part.
  static DrawingContainer* Of(const QORIContainer_var& container) {
    return container ? dynamic_cast<DrawingContainer*>(container->GetImpl()) : nullptr;
  }
  const QORIContainer_var& GetLegacyContainer() const { return legacy_; }
  void SetLegacyContainer(const QORIContainer_var& legacy) { legacy_ = legacy; }
  // Cut links add up: after "legacy" and then "factory" both are missing, and only the empty text
  // brings them back, together. Naming one twice changes nothing.
  void RemoveLink(const std::string& what) {
    if (what.empty())
      removed_.clear();
    else
      removed_.insert(what);
  }
  // Filled by NewDrawing once the drawing feature exists, which itself needs this container first.
  // Until then QORDrawingOfContainer finds the container but no drawing.
  QORBaseUnknown_WR drawing;

  // Every annotation comes here for its standard: answer at once.
  HRESULT QueryInterface(const IID& iid, void** out) override {
    if (iid != IID_QORIDrwAccessContainer) return QORFeatureContainer::QueryInterface(iid, out);
    *out = nullptr;
    // The result is already null here, so a refused caller doesn't keep an old pointer.
    if (IsRemoved("access")) return E_NOINTERFACE;
    *out = static_cast<QORIDrwAccessContainer*>(this);
    AddRef();
    return S_OK;
  }

  // Fails in two ways: E_FAIL when there is no legacy container to ask, E_NOINTERFACE when there
  // is one but this interface was cut by its name. Names that belong to no known interface are
  // skipped by the loop.
  HRESULT GetYqContainer(const GUID& iid, void** out) override {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    if (!legacy_ || IsRemoved("legacy")) return E_FAIL;
    for (const std::string& name : removed_)
      if (const QORMetaClass* hidden = QORMetaClass::Find(name.c_str()); hidden && hidden->GetIID() == iid)
        return E_NOINTERFACE;
    return legacy_->QueryInterface(iid, out);
  }
  // The entity is only checked for null. Whichever it is, the answer is the one legacy container.
  HRESULT GetYqContainerForEntity(TrivexEntity* entity, QORIContainer** out) override {
    if (!entity) return E_INVALIDARG;
    return GetYqContainer(IID_QORIContainer, reinterpret_cast<void**>(out));
  }
  QORGeoFactory_var GetGeoFactory() override { return IsRemoved("factory") ? QORGeoFactory_var() : factory_; }
  QORIDftStandardManager_var GetStandardManager() override {
    // The manager is no object of its own: this container is asked for that interface.
    return IsRemoved("standard") ? QORIDftStandardManager_var() : QORIDftStandardManager_var(GetImpl());
  }

 private:
  // The test for an empty set comes first because count would build a std::string from the text on
  // every request, and normally nothing is cut.
  bool IsRemoved(const char* what) const { return !removed_.empty() && removed_.count(what); }

  QORIContainer_var legacy_;
  QORGeoFactory_var factory_;
  std::set<std::string> removed_;
};

// With the fonts that its texts know.
QORIContainer_var MakeLegacyContainer(const QORIContainer_var& owner) {
  const auto legacy = QORIContainer_var::Adopt(LegacyContainer::Make(owner));
  if (const QORIDrwMappingTable_var fonts = legacy) fonts->Update(true);
  return legacy;
}

QORIView_var NewViewOfType(const QORISheet_var& sheet, const char* featureType, QORDftViewType type,
                           const QORUnicodeString& name) {
  // The parent's list takes the new feature in. Without one nothing else is touched and the caller
  // gets null.
  const QORISpecObject_var view = QORFields(sheet).Make("_FtrList", featureType, name);
  if (!view) return nullptr;
  QORPrepareView(view, type);
  if (QORIView_var(view)->GetSheet()) sheet->SetCurrentView(view);  // a free-standing one has none
  return view;
}

// The legacy elements of a part: there with its first view of 3D annotations.
QORIContainer_var FindLegacyContainer(QORBaseUnknown* part) {
  // Only the document counts, so a part and its container lead to the same result. Null when the
  // object has no document or the document holds no such container.
  const QORILinkableObject_var linkable = part;
  const QORDocument* document = linkable ? linkable->GetDocument() : nullptr;
  if (document)
    for (const auto& container : document->GetContainers())
      if (container->IsAKindOf("YqAnndCont")) return container;
  return nullptr;
}
int HasLegacyContainer(QORBaseUnknown* part) { return static_cast<bool>(FindLegacyContainer(part)); }

}  // namespace

// From the container of a part to what its 3D annotations need.
class QORPartWithAnnotations : public QORImplements<QORIDrwAccessContainer> {
  QOR_CLASS(QORPartWithAnnotations, QORBaseUnknown, QORCodeExtension, {"QORPrtCont", HasLegacyContainer})
 public:
  // A part without legacy elements answers E_INVALIDARG, where a drawing answers E_FAIL.
  HRESULT GetYqContainer(const GUID& iid, void** out) override {
    const QORIContainer_var legacy = FindLegacyContainer(GetImpl());
    return legacy && out ? legacy->QueryInterface(iid, out) : E_INVALIDARG;
  }
  HRESULT GetYqContainerForEntity(TrivexEntity* entity, QORIContainer** out) override {
    return entity ? GetYqContainer(IID_QORIContainer, reinterpret_cast<void**>(out)) : E_INVALIDARG;
  }
  QORGeoFactory_var GetGeoFactory() override {
    QORIContainer_var container;
    QORBaseUnknown_var geometry, unused;
    // Of the three results only the second is used. It is asked for its factory interface on
    // return.
    QORIPartContainers_var(GetImpl())->GetContainers(container, geometry, unused);
    return geometry;
  }
  QORIDftStandardManager_var GetStandardManager() override { return GetImpl(); }
};
QOR_TIE(QORPartWithAnnotations, QORIDrwAccessContainer)

class QORSheetExt : public QORImplements<QORISheet> {
  QOR_CLASS(QORSheetExt, QORBaseUnknown, QORCodeExtension, "Sheet", "SheetZph")
 public:
  QORIView_var GetCurrentView() override { return Fields().GetObject("CurrentView"); }
  HRESULT SetCurrentView(const QORIView_var& view) override { return Fields().SetObject("CurrentView", view); }
  double GetScale() override { return Fields().GetReal("Scale"); }
  // Zero and negative scales are refused, and NaN too, since it fails the comparison. The old
  // scale then stays.
  HRESULT SetScale(double scale) override { return scale > 0 ? Fields().SetReal("Scale", scale) : E_INVALIDARG; }
  int GetProjectionMethod() override { return Fields().GetInt("ProjectionMethod"); }
  HRESULT SetProjectionMethod(int method) override { return Fields().SetInt("ProjectionMethod", method); }

 private:
  // The extension keeps no state: all values live in the feature, so they are the same whichever
  // extension object reads them.
  QORFields Fields() const { return QORFields(this); }
};
QOR_TIE(QORSheetExt, QORISheet)

class QORZphSheetExt : public QORImplements<QORIZphSheet> {
  // Adds no methods. That a sheet answers the interface at all is what tells a layout sheet from
  // others.
  QOR_CLASS(QORZphSheetExt, QORBaseUnknown, QORCodeExtension, "SheetZph")
};
QOR_TIE(QORZphSheetExt, QORIZphSheet)

class QORDrawingExt : public QORImplements<QORIDrawing> {
  QOR_CLASS(QORDrawingExt, QORBaseUnknown, QORCodeExtension, "DrwDrawing")
 public:
  QORISheet_var GetCurrentSheet() override { return QORFields(this).GetObject("CurrentSheet"); }
};
QOR_TIE(QORDrawingExt, QORIDrawing)

QORIDrawing_var QORDrawingOfContainer(const QORIContainer_var& container) {
  // Goes through the document, so the container passed in needn't be the one of the features: the
  // first DrawingContainer beside it decides.
  const QORILinkableObject_var linkable = container;
  const QORDocument* document = linkable ? linkable->GetDocument() : nullptr;
  if (document)
    for (const auto& each : document->GetContainers())
      if (const DrawingContainer* drawing = DrawingContainer::Of(each)) return drawing->drawing.Get();
  return nullptr;
}

// The order matters: the container joins the document before features are made, since
// QORDrawingOfContainer searches there, and it knows its drawing before the first sheet is made
// below that. The standard feature is made last, in the container that holds the drawing.
QORIDrawing_var QORDrawingServices::NewDrawing(const QORUnicodeString& name) {
  QORDocument* document = QORDocument::Create("QORDrawing", name);
  const auto container = QORVar<DrawingContainer>::Adopt(new DrawingContainer("QORDrwCont", document));
  document->AddContainer(container);
  container->SetLegacyContainer(MakeLegacyContainer(container));
  const QORISpecObject_var drawing = QORFeatureCatalog::Create("DrwDrawing", container, name);
  container->drawing = QORBaseUnknown_WR(drawing);
  NewSheet(drawing, "Sheet.1");
  const QORIContainer_var content = drawing->GetFeatContainer();
  QORGetStandardFeature(content, QORIfMissing::Make);
  return drawing;
}

QORISheet_var QORDrawingServices::NewSheet(const QORIDrawing_var& drawing, const QORUnicodeString& name) {
  const QORISpecObject_var sheet = QORFields(drawing).Make("_FtrList", "Sheet", name);
  // The newest sheet becomes the current one, so "Sheet.1" is it in a new drawing.
  if (sheet) QORFields(drawing).SetObject("CurrentSheet", sheet);
  return sheet;
}

QORIView_var QORDrawingServices::NewView(const QORISheet_var& sheet, QORDftViewType type,
                                         const QORUnicodeString& name) {
  return NewViewOfType(sheet, "View", type, name);
}

QORIView_var QORDrawingServices::NewProjectedView(const QORISheet_var& sheet, QORDftViewType type,
                                                  const QORUnicodeString& name, const QORMathPlane& plane) {
  const QORIView_var view = NewViewOfType(sheet, "View", type, name);
  // The view is already current on its sheet when it gets its plane.
  if (view) QORAddGenerationData(view)->SetPlane(plane);
  return view;
}

QORIView_var QORDrawingServices::NewDetail2D(const QORISheet_var& sheet, const QORUnicodeString& name) {
  return NewViewOfType(sheet, "DrwDetail", ViewSketched, name);
}

QORIView_var QORDrawingServices::New3DView(const QORIContainer_var& partContainer, const QORMathPlane& plane) {
  const QORISpecObject_var view = QORFeatureCatalog::Create("View", partContainer);
  if (!view) return nullptr;
  // Only the first 3D view in a document makes the legacy container, later ones find it. A null
  // container is left out, as the search would find nothing for it either and one would be made
  // without owner.
  if (partContainer && !FindLegacyContainer(partContainer)) MakeLegacyContainer(partContainer);
  QORPrepareView(view, ViewPrimary);
  QORAddGenerationData(view)->SetPlane(plane);
  return view;
}

void QORDrawingServices::RemoveLink(const QORIContainer_var& drawingContainer, const char* what) {
  // A null text counts as empty and restores all. Containers of other classes are ignored.
  if (DrawingContainer* container = DrawingContainer::Of(drawingContainer)) container->RemoveLink(what ? what : "");
}

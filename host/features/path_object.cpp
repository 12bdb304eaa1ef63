/*
 * Lets a list of objects, root first, stand in for its last element. GetPath builds the list from
 * a feature and its fathers, CreatePath from a list of the caller. The path then passes queries
 * for 2D geometry on to its end and takes its late type from it, while QORGetEndOfPath unwraps it
 * for those who want the end itself. The lists inside count from 1, the path interface from 0.
 */
#include "host/features/path_object.h"

#include "host/features/feature.h"

static QORMetaClass* const anyPath = QORMetaClass::DeclareLateType("QORPathObject", "QORBaseUnknown");
static QORMetaClass* const pathToLine = QORMetaClass::DeclareLateType("QORPath2DLine", "QORPathObject");

namespace {

// What geometry is asked for, wherever a path to it may be handed over in its place.
constexpr const char* ElementInterfaces[] = {"IDMPoint2D",         "IDMCurve2D",
                                             "IDMLine2D",          "IDMCircle2D",
                                             "IDMEllipse2D",       "QORI2DWFGeometry",
                                             "QORI2DCurve",        "QORI2DLine",
                                             "QORI2DCircle",       "QORI2DEllipse",
                                             "QORI2DDirection",    "QORI2DPoint",
                                             "QORI2DPointOnCurve", "QORI2DImportedGeometry",
                                             "QORI2DProperties",   "QORI2DEquivalentGeometry"};

// Names are looked up at each call, and one for which no class is found is skipped.
bool IsOfElement(const IID& iid) {
  for (const char* name : ElementInterfaces)
    if (const QORMetaClass* itf = QORMetaClass::Find(name); itf && itf->GetIID() == iid) return true;
  return false;
}

}  // namespace

static bool IsLine(const QORBaseUnknown& element) {
  for (const char* type : {"2DLine", "DrwAxisLine", "DrwCenterLine"})
    if (element.IsAKindOf(type)) return true;
  return false;
}

// For the 2D interfaces the answer of the last element is final: if it refuses, the path isn't
// asked instead. What the caller gets then belongs to the element and no longer leads back to the
// path. An empty path, or one that ends in null, answers for itself.
HRESULT QORPathElement::QueryInterface(const IID& iid, void** out) {
  const int count = elements_.Size();
  const bool isForLast = count && elements_[count] && IsOfElement(iid);
  return isForLast ? elements_[count]->QueryInterface(iid, out) : QORBaseUnknown::QueryInterface(iid, out);
}

QORMetaClass* QORPathElement::GetMetaObject() const {
  const int count = elements_.Size();
  return count && elements_[count] && IsLine(*elements_[count]) ? pathToLine : anyPath;
}

HRESULT QORPathElement::GetCount(int* count) {
  if (!count) return E_INVALIDARG;
  *count = elements_.Size();
  return S_OK;
}

// Index 0 reads elements_[1], and Size() - 1 is the highest one allowed. The output is cleared
// first, so a wrong index leaves null. A null entry within the range still gives S_OK.
HRESULT QORPathElement::GetElement(int index, QORBaseUnknown_var& element) {
  element = nullptr;
  if (index < 0 || index >= elements_.Size()) return E_INVALIDARG;
  element = elements_[index + 1];
  return S_OK;
}

// Goes from the root down, so of several elements that answer, the one nearest to the root is
// found.
HRESULT QORPathElement::Search(const GUID& interfaceId, void** found) {
  if (!found) return E_INVALIDARG;
  *found = nullptr;
  for (const QORBaseUnknown_var& element : elements_)
    if (element && SUCCEEDED(element->QueryInterface(interfaceId, found))) return S_OK;
  return E_FAIL;
}

QORBaseUnknown_var QORGetEndOfPath(const QORBaseUnknown_var& element) {
  const QORIPathObject_var path = element;
  int count = 0;
  QORBaseUnknown_var end;
  if (!path) return element;
  // Of three elements this asks for index 2. An empty path asks for -1, which QORPathElement
  // refuses, so the end stays null.
  if (SUCCEEDED(path->GetCount(&count))) path->GetElement(count - 1, end);
  return end;
}

class QORFeaturePaths : public QORImplements<QORIPathAccess, QORIPathObjectFactory, QORITechnoLink> {
  QOR_CLASS(QORFeaturePaths, QORBaseUnknown, QORCodeExtension, "Feature")
 public:
  QORPathElement_var GetPath() override {
    QORListValQORBaseUnknown_var fathers, elements;
    // The walk starts at the feature and ends at the root, so the loop below turns the list round:
    // part, body, root becomes root, body, part.
    for (QORFeature* feature = QORFeature::Of(this); feature; feature = feature->GetFather()) fathers.Append(feature);
    for (int i = fathers.Size(); i > 0; --i) elements.Append(fathers[i]);
    return QORPathElement_var::Adopt(new QORPathElement(elements));
  }

  HRESULT CreatePath(QORIUnknownList* elements, QORIPathObject** path) override {
    if (!elements || !path) return E_INVALIDARG;
    int count = 0;
    elements->Count(&count);
    QORListValQORBaseUnknown_var listed;
    for (int i = 0; i < count; ++i) {
      QORBaseUnknown_var element;
      const auto out = element.ReceiveAny();
      elements->Item(i, out.iid, out.object);
      listed.Append(element);
    }
    *path = new QORPathElement(listed);
    return S_OK;
  }

  // Both outputs are optional. They are cleared although the call fails, so that a caller who
  // releases them anyway finds null.
  HRESULT GetProtocolAndName(QORBaseUnknown*, char16_t** protocol, char16_t** name) override {
    if (protocol) *protocol = nullptr;
    if (name) *name = nullptr;
    return E_FAIL;
  }
};
QOR_TIE(QORFeaturePaths, QORIPathAccess, QORIPathObjectFactory, QORITechnoLink)

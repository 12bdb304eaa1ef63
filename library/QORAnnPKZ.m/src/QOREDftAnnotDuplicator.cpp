/*
 * Duplicates annotations by running the platform's copy and paste on them, with the view that this
 * extension belongs to as the target. Both public methods gather the implementation objects of
 * their sources, pass them to CopyIntoView and search the pasted paths that come back for
 * annotations. The single form also copies the sketch elements that a dimension measures and then
 * sets the show mode of their copies; the list form copies only what it is given. Nothing is kept
 * between calls, and the platform's copy type is changed just for the length of one copy and
 * paste.
 */
#include <optional>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/visualization.h"
#include "host/features/copy_paste.h"
#include "host/part/tech_results.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_system.h"
#include "interfaces/public.h"

namespace {

// Tells the platform for as long as it lives that what is copied and pasted is a duplicate.
class Duplicating {
 public:
  // The member former_ is initialized before this body runs, so it holds the type that was in
  // force before 3 replaces it.
  Duplicating() { QORCCP_Actor::SetCCPType(3); }
  Duplicating(const Duplicating&) = delete;
  ~Duplicating() { QORCCP_Actor::SetCCPType(former_); }

 private:
  const int former_ = QORCCP_Actor::GetCCPType();
};

// The sketch elements that a dimension measures; none for other annotations.
QORListValQORBaseUnknown_var GetMeasuredElements(IUnknown* source) {
  const QORIDrwDimDimension_var dimension = source;
  const QORIDimCst_var constraint = dimension ? dimension->GetDimCst() : QORIDimCst_var();
  QORBaseUnknown_var measured[3];
  // Slots that are not filled stay null, fail the test for a sketch element below and so never
  // reach the list.
  if (constraint) constraint->GetElements(nullptr, &measured[0], &measured[1], &measured[2]);
  QORListValQORBaseUnknown_var elements;
  for (const QORBaseUnknown_var& element : measured)
    if (QORISketchElement_var(element)) elements.Append(element);
  return elements;
}

// The first object of a pasted path that answers the interface; null when none does.
template <class Interface>
QORVar<Interface> FindIn(const QORBaseUnknown_var& path) {
  QORVar<Interface> found;
  const auto out = found.ReceiveAny();
  // The search is told by out.iid which interface is wanted and delivers into found through
  // out.object. A path that can't be searched leaves found null.
  if (const QORISearchObject_var search = path) search->Search(out.iid, out.object);
  return found;
}

// That a pasted path leads to. A chain of dimensions is copied as one when all of its members are.
QORListValQORBaseUnknown_var ListAnnotations(const QORBaseUnknown_var& path) {
  // An annotation on the path wins; a dimension system is looked for only when there is none. With
  // neither, the list comes back empty.
  if (const QORIDftAnnotation_var annotation = FindIn<QORIDftAnnotation>(path)) return {annotation};
  QORListValQORBaseUnknown_var members;
  if (const QORIDrwDimSystem_var system = FindIn<QORIDrwDimSystem>(path)) system->GetDimensions(members);
  return members;
}

}  // namespace

class QOREDftAnnotDuplicator : public QORImplements<QORIDftAnnotDuplicator> {
  QOR_CLASS(QOREDftAnnotDuplicator, QORBaseUnknown, QORCodeExtension, "View", "ViewZph")

 public:
  HRESULT DuplicateAnnotation(IUnknown* source, QORIDftAnnotation** copy, QORFormat* format) override;
  HRESULT DuplicateAnnotations(QORRawCollPV& sources, QORRawCollPV& copies, QORFormat* format) override;

 private:
  // The paths of the copies; none when the view can't be pasted into.
  QORListValQORBaseUnknown_var CopyIntoView(const QORListValQORBaseUnknown_var& objects, const QORFormat* format);
};
QOR_TIE(QOREDftAnnotDuplicator, QORIDftAnnotDuplicator)

HRESULT QOREDftAnnotDuplicator::DuplicateAnnotation(IUnknown* source, QORIDftAnnotation** copy, QORFormat* format) {
  if (!source || !copy) return E_INVALIDARG;
  *copy = nullptr;
  QORListValQORBaseUnknown_var objects = GetMeasuredElements(source);
  // Must be taken before the annotation itself is appended, since the list is never empty after
  // that.
  const bool hasElements = objects.Size() > 0;
  objects.Append(source->GetImpl());

  QORIDftAnnotation_var first;
  for (const QORBaseUnknown_var& path : CopyIntoView(objects, format)) {
    // Lists count from 1. Only the first annotation is kept, but the loop goes on, because later
    // paths may hold copies of measured elements that still need their show mode set.
    if (const auto annotations = ListAnnotations(path); !first && annotations.Size()) first = annotations[1];
    if (!hasElements) continue;
    if (const QORIGraphicProperties_var graphics = FindIn<QORISketchElement>(path)) graphics->SetShowMode(0);
  }
  // QueryInterface adds the reference that the caller has to release. When nothing was pasted, the
  // copy stays null and the result is E_FAIL.
  return first ? first->QueryInterface(IID_QORIDftAnnotation, reinterpret_cast<void**>(copy)) : E_FAIL;
}

HRESULT QOREDftAnnotDuplicator::DuplicateAnnotations(QORRawCollPV& sources, QORRawCollPV& copies, QORFormat* format) {
  QORListValQORBaseUnknown_var objects;
  // Null entries are skipped. If nothing else is left, CopyIntoView returns no paths and the call
  // ends in E_FAIL.
  for (void* source : sources)
    if (source) objects.Append(static_cast<IUnknown*>(source)->GetImpl());
  // Turns into S_OK with the first copy found, so success does not tell that there is a copy for
  // each source.
  HRESULT result = E_FAIL;
  for (const QORBaseUnknown_var& path : CopyIntoView(objects, format))
    for (const QORBaseUnknown_var& annotation : ListAnnotations(path)) {
      IUnknown* copy = annotation->GetImpl();
      // The collection holds bare pointers and counts no references, so each copy gets one here,
      // which the caller must release.
      copy->AddRef();
      copies.Append(copy);
      result = S_OK;
    }
  return result;
}

QORListValQORBaseUnknown_var QOREDftAnnotDuplicator::CopyIntoView(const QORListValQORBaseUnknown_var& objects,
                                                                  const QORFormat* format) {
  const QORISpecObject_var view = GetImpl();
  const QORIPathAccess_var path = GetImpl();
  const QORIContainer_var container = view ? view->GetFeatContainer() : QORIContainer_var();
  const QORICutAndPastable_var copier = container;
  // An empty list stands for any reason not to paste: no view, no container that can cut and
  // paste, no path, or nothing to copy. Both callers turn it into E_FAIL.
  if (!copier || !path || !objects.Size()) return {};

  // Rules of copying look the format of drawings up by its name.
  constexpr const char* drawingFormat = "QORDrwCont";
  // Filled only when no format of that name is registered yet. It lives to the end of the
  // function, so the format is there for both the extraction and the paste.
  std::optional<QORFormat> registered;
  if (!QORFormat::GetRegisteredFormat(drawingFormat)) registered.emplace(drawingFormat);
  if (!format) format = QORDbiCCPToolbox::GetContainerNativeFormat(container);

  // Has to stand before BoundaryExtract and outlive Paste: the returned list is made before the
  // destructor puts the former type back.
  const Duplicating duplicating;
  QORListValQORBaseUnknown_var extracted, boundary, targets{path->GetPath()};
  // Extraction may widen the list beyond the objects asked for. Those that answer QORITTRS are
  // left out of what is pasted.
  copier->BoundaryExtract(extracted, &objects, format);
  for (const QORBaseUnknown_var& object : extracted)
    if (!QORITTRS_var(object)) boundary.Append(object);
  return copier->Paste(boundary, &targets, format);
}

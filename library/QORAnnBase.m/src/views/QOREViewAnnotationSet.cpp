/*
 * Lists, counts, checks and removes the annotations of a view. The list is read anew from the
 * view's annotation holder for each request, with dimension systems replaced by their dimensions.
 * Removing goes through the membership check first, so that an annotation of another view can't be
 * deleted from here. Counting and filtering work on the same list.
 */
#include "host/drawing/toolboxes.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_system.h"
#include "interfaces/view_context.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

class QOREViewAnnotationSet : public QORImplements<QORIAnnAnnotationSet> {
  QOR_CLASS(QOREViewAnnotationSet, QORIAnnAnnotationSet, QORInterfaceExtension, "View", "DrwDetail", "ViewZph")
 public:
  int GetAnnotationCount() override {
    QORListValQORBaseUnknown_var annotations;
    return AnnFails(SUCCEEDED(ListAnnotations(annotations))) ? 0 : annotations.Size();
  }
  // A list that can't be read counts as 0, so such a view is reported as empty, too.
  bool IsEmpty() override { return GetAnnotationCount() == 0; }
  HRESULT RemoveAll() override;
  HRESULT RemoveAnnotation(const QORBaseUnknown_var& annotation) override;
  HRESULT ContainsAnnotation(const QORBaseUnknown_var& annotation) override;
  HRESULT ListAnnotations(QORListValQORBaseUnknown_var& annotations) override;
  HRESULT FilterAnnotations(QORAnnAnnotationFilter* filter) override;
};
QOR_BOA(QOREViewAnnotationSet, QORIAnnAnnotationSet)

HRESULT QOREViewAnnotationSet::ListAnnotations(QORListValQORBaseUnknown_var& annotations) {
  annotations.RemoveAll();
  const QORIView_var view = GetImpl();
  if (AnnMissing(view)) return E_UNEXPECTED;
  const QORIDrwAnnotationHolder_var holder = view->GetAnnotationHolder();
  if (AnnMissing(holder)) return E_UNEXPECTED;
  QORListValQORBaseUnknown_var members;
  holder->ListMembers("", members);
  for (const QORBaseUnknown_var& member : members) {
    // The system itself is not listed. GetDimensions has to add to the list and not start it anew,
    // or the members found before would be lost.
    if (const QORIDrwDimSystem_var system = member)
      system->GetDimensions(annotations);
    else if (QORIDrwAnnotation_var(member))
      annotations.Append(member);
  }
  return S_OK;
}

HRESULT QOREViewAnnotationSet::ContainsAnnotation(const QORBaseUnknown_var& annotation) {
  if (AnnMissing(annotation)) return E_UNEXPECTED;
  if (annotation->GetImpl()->IsNull()) return S_FALSE;  // it has been deleted
  const QORISpecObject_var feature = annotation;
  if (AnnMissing(feature)) return E_UNEXPECTED;
  // The holder of the view's annotations is its own feature, or the view itself.
  QORISpecObject_var father = feature->GetFather();
  // A dimension in a system has that system as its father, so the holder is one step further up.
  // This mirrors how ListAnnotations takes systems apart.
  if (QORIDrwDimDimension_var(annotation) && QORIDrwDimSystem_var(father)) father = father->GetFather();
  if (AnnMissing(father)) return E_UNEXPECTED;
  const QORIView_var view = GetImpl();
  // S_FALSE also passes SUCCEEDED, so callers have to compare with S_OK, as RemoveAnnotation does.
  return father == view || (view && father == view->GetAnnotationHolder()) ? S_OK : S_FALSE;
}

HRESULT QOREViewAnnotationSet::RemoveAnnotation(const QORBaseUnknown_var& annotation) {
  if (AnnFails(ContainsAnnotation(annotation) == S_OK)) return E_UNEXPECTED;
  // Has to come before DeleteSpec, while the annotation still exists.
  QORAnnModelToolbox::DispatchDelete(annotation);
  return AnnFails(SUCCEEDED(QORAnnModelToolbox::DeleteSpec(annotation))) ? E_UNEXPECTED : S_OK;
}

HRESULT QOREViewAnnotationSet::RemoveAll() {
  QORListValQORBaseUnknown_var annotations;
  HRESULT first = ListAnnotations(annotations);
  // The list counts from 1. A failure doesn't stop the loop: the others are still removed, and the
  // first failure, that of listing included, is what the caller gets.
  for (int i = annotations.Size(); i >= 1; --i) {
    const HRESULT result = RemoveAnnotation(annotations[i]);
    if (SUCCEEDED(first)) first = result;
  }
  return first;
}

HRESULT QOREViewAnnotationSet::FilterAnnotations(QORAnnAnnotationFilter* filter) {
  QORListValQORBaseUnknown_var annotations;
  if (AnnMissing(filter) || AnnFails(SUCCEEDED(ListAnnotations(annotations)))) return E_UNEXPECTED;
  // The list is complete before the filter sees its first annotation, and what Filter answers
  // isn't looked at.
  for (const QORBaseUnknown_var& annotation : annotations) filter->Filter(annotation);
  return S_OK;
}

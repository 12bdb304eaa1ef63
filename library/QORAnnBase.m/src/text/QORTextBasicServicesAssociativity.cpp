/*
 * Finds out whether one annotation hangs on another, and helps to place annotations on an element
 * and to detach copies. The links are followed depth first, from an annotation through its
 * references to further annotations; a reference to anything else ends that path.
 * IsLinkedWithAssocElt runs this search in one direction or in both.
 */
#include <vector>

#include "host/drawing/annotation_parts.h"
#include "host/features/spec_object.h"
#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/LocalInterfaces/Leaders.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"

namespace {

// What an annotation refers to, in the order in which it matters.
std::vector<QORBaseUnknown_var> ReferencesOf(const QORIDrwAnnotation_var& annotation, bool withLeaders) {
  std::vector<QORBaseUnknown_var> references;
  const auto add = [&references](const AnnotationTies& ties) {
    if (ties.position) references.push_back(ties.position->GetReferenceElement());
    if (ties.orientation) references.push_back(ties.orientation->GetReferenceElement());
  };
  add(AnnotationTies(annotation));
  // Null for an annotation that can't have leaders: then its own ties are all there is. Leaders
  // are numbered from 1.
  const QORIDrwEltWithLeader_var leaders = annotation;
  for (int i = 1; withLeaders && leaders && i <= leaders->GetNbLeader(); ++i)
    add(AnnotationTies(leaders->GetLeader(i)));
  return references;
}

// Annotations may refer to each other in a circle: each is looked at once.
bool DependsOn(const QORBaseUnknown_var& object, QORBaseUnknown* first, bool withLeaders,
               std::vector<QORBaseUnknown*>& visited) {
  const QORIDrwAnnotation_var annotation = object;
  if (!annotation) return false;
  // Compared by implementation, since one object can be reached through different interface
  // pointers. The list serves the whole search, not just the current path.
  for (QORBaseUnknown* seen : visited)
    if (seen == annotation->GetImpl()) return false;
  visited.push_back(annotation->GetImpl());
  for (const QORBaseUnknown_var& reference : ReferencesOf(annotation, withLeaders)) {
    // Passes over whatever is no annotation, null included, before IsEqual is called on it.
    if (!QORIDrwAnnotation_var(reference)) continue;
    if (reference->IsEqual(first) || DependsOn(reference, first, withLeaders, visited)) return true;
  }
  return false;
}

}  // namespace

HRESULT QORTextBasicServices::GetPointForAssocPos(QORBaseUnknown* element, const QORMathPoint2D& point,
                                                  QORMathPoint2D& start) {
  double distance;
  return QORAnn2DGeometry(element, QORAnnConfiguration::AnnGvqConfig)
      .ProjectPoint(point, nullptr, start, distance, nullptr, nullptr);
}

// Returns 1 if the second depends on the first, also when both depend on each other, and 2 if only
// the first depends on the second, which is looked for in mode 1 alone. Leaders count only in mode
// 0.
int QORTextBasicServices::IsLinkedWithAssocElt(QORBaseUnknown* first, QORBaseUnknown* second, int mode) {
  if (!QORIDrwAnnotation_var(first) || !QORIDrwAnnotation_var(second)) return 0;
  std::vector<QORBaseUnknown*> visited;
  if (DependsOn(second, first, mode == 0, visited)) return 1;
  // Else what the first search has seen would block the second: if X and the second refer to each
  // other and the first refers to X, X would be skipped and the answer would be 0, not 2.
  visited.clear();
  return mode == 1 && DependsOn(first, second, false, visited) ? 2 : 0;
}

HRESULT QORTextBasicServices::AdjustForCopy(QORISpecObject_var element) {
  if (!element) return E_FAIL;
  // Unlinked first, so that the update runs on what is left. The result tells of the unlinking
  // only, and the update follows even if that failed.
  const HRESULT result = QORDrwAnnComponentServices::UnsetLinkToYqObject(element);
  element->SetUpToDate(0);  // else one that nothing draws any more would stay as it is
  element->Update(nullptr);
  return result;
}

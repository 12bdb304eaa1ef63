/*
 * Cuts annotations loose from the elements they follow. Isolate handles the ties of the
 * annotation, then those of its leaders, then whatever DoSpecificIsolate adds, and rebuilds last
 * if the mode asks for it. Extension lines that depend on a tie are drawn as real lines of the
 * view before that tie is cut. One list of finished lines goes through the whole run, so that ties
 * sharing a line don't draw it twice.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnotationAnnIsolateAdapt.h"

#include "host/drawing/annotation_parts.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/records.h"
#include "host/drawing/view.h"
#include "host/drawing/visualization.h"
#include "interfaces/public.h"
#include "library/QORAnnBase.m/LocalInterfaces/Leaders.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

// Isolates annotations that have nothing of their own to do.
class QOREDrwAnnotationComponentAnnIsolate : public QORAnnotationAnnIsolateAdapt {
  QOR_CLASS(QOREDrwAnnotationComponentAnnIsolate, QORIAnnIsolate, QORInterfaceExtension, "DrwAnnotationComponent")
 public:
  // Without a kind of annotation, SetLeaderAssociativeSymbol gives up and automatic symbols stay
  // automatic.
  HRESULT GetTypeAnnot(QORDftAnnotationToolBox::TypeAnnot&) override { return E_FAIL; }
};
QOR_BOA(QOREDrwAnnotationComponentAnnIsolate, QORIAnnIsolate)

// The platform's command for all features, on annotations and leaders.
class QOREDrwAnnotationIsolate : public QORImplements<QORIIsolate> {
  QOR_CLASS(QOREDrwAnnotationIsolate, QORIIsolate, QORInterfaceExtension, "DrwAnnotation", "DrwLeader")
 public:
  HRESULT Isolate(int) override {
    const QORIAnnIsolate_var isolate = GetImpl();
    return AnnMissing(isolate) ? E_UNEXPECTED : isolate->Isolate(QORIAnnIsolate::IsolateAndRebuild);
  }
};
QOR_BOA(QOREDrwAnnotationIsolate, QORIIsolate)

namespace {

bool IsMade(const QORListValQORMathPoint2D& made, const QORMathPoint2D& start, const QORMathPoint2D& end) {
  // Points lie in pairs, start before end, so the loop goes 1, 3, 5. Direction counts: a line from
  // (0, 0) to (10, 0) doesn't match one from (10, 0) to (0, 0).
  const double tolerance = GetDrwTolerance(DrwLength);
  for (int i = 1; i < made.Size(); i += 2)
    if (made[i].DistanceTo(start) < tolerance && made[i + 1].DistanceTo(end) < tolerance) return true;
  return false;
}

// The line looks like the annotation, but is solid and as thick as asked for; -1: as all lines of the view.
void CopyLook(const QORIVisProperties_var& annotation, const QORIVisProperties_var& line, int thickness) {
  if (!annotation || !line) return;
  constexpr int wholeProperties[] = {VisOpaque7, VisLayer, VisOpaque8};
  QORVisPropertiesValues look;
  annotation->GetPropertiesAtt(look, VisColor, VisGeomLines);
  for (const int property : wholeProperties) annotation->GetPropertiesAtt(look, property, VisGeomWhole);
  look.SetLineType(1);
  if (thickness >= 0) look.SetWidth(thickness);
  // Color, line type and width go to the lines. The other properties were read for the geometry as
  // a whole and have to be written to it in the same way, one by one.
  line->SetPropertiesAtt(look, VisAll, VisGeomLines);
  for (const int property : wholeProperties) line->SetPropertiesAtt(look, property, VisGeomWhole);
}

void CreateExtensionLine(const QORIDrwEltInView_var& annotation, const QORMathPoint2D& start, const QORMathPoint2D& end,
                         int thickness) {
  const QORIView_var view = annotation->GetParentView();
  const QORI2DWFFactory_var factory = view;
  // A missing view gives no factory either, so this also protects the use of the view below.
  if (!factory) return;
  const QORISketch_var sketch = view->GetSketch();
  // Only a sketch found closed is opened, and only that one is closed again. One that was open
  // already stays so.
  const bool wasClosed = sketch && sketch->GetState() == 0;
  if (wasClosed) sketch->Open();
  // Each point is passed by the address of its x, which relies on y following directly in memory.
  const QORISpecObject_var line = factory->CreateLine(&start.x, &end.x);
  CopyLook(annotation, line, thickness);
  if (wasClosed) sketch->Close();
}

// A link that can't be asked counts as leading outside.
bool ReachesOtherDocument(const QORIAnnIsolate_var& link) { return AnnMissing(link) || link->HaveExternalConnector(); }

}  // namespace

HRESULT QORAnnotationAnnIsolateAdapt::Isolate(ModeToIsolate mode) {
  const QORIDrwAnnotationComponent_var component = GetImpl();
  if (component) {
    QORListValQORMathPoint2D made;
    const AnnotationTies ties(component);
    // IsolateTies draws no lines in this mode, so they are made here, while the references still
    // exist.
    if (mode == DetachLinks) IsolateAdditionalLine(component, made);
    IsolateTies(ties, component, mode, made);
    IsolateAssociativeReferences(component, mode, made);
  }
  DoSpecificIsolate();
  // Comes last, so that the rebuild sees the annotation without its ties. Without a component only
  // the specific step runs, and the answer is still S_OK.
  if (component && mode == IsolateAndRebuild) component->Build();
  return S_OK;
}

void QORAnnotationAnnIsolateAdapt::IsolateTies(const AnnotationTies& ties, const QORBaseUnknown_var& owner,
                                               ModeToIsolate mode, QORListValQORMathPoint2D& made) {
  if (mode == DetachLinks) {
    // Dropping the reference elements is all that this mode does to the ties; their own Isolate
    // isn't called.
    if (ties.position) ties.position->SetReferenceElement(nullptr);
    if (ties.orientation) ties.orientation->SetReferenceElement(nullptr);
    return;
  }
  bool hasLines = false;
  for (const QORIAnnIsolate_var& link : {QORIAnnIsolate_var(ties.position), QORIAnnIsolate_var(ties.orientation)}) {
    if (!link) continue;
    // Lines are needed only if a tie leads outside, and one pass covers both ties of the owner. It
    // must come before the tie is isolated, because the lines are found through the ties as they
    // stand.
    if (!hasLines && link->HaveExternalConnector()) {
      IsolateAdditionalLine(owner, made);
      hasLines = true;
    }
    link->Isolate(mode);
  }
}

void QORAnnotationAnnIsolateAdapt::IsolateAssociativeReferences(const QORIDrwEltWithLeader_var& element,
                                                                ModeToIsolate mode, QORListValQORMathPoint2D& made) {
  for (const auto& [leader, holder] : ListLeaders(element)) {
    if (!leader) continue;
    // The symbol is settled first, because IsolateTies may end the attachment that is tested here.
    if (IsAttached(leader)) SetLeaderAssociativeSymbol(leader);
    IsolateTies(AnnotationTies(leader), holder, mode, made);
  }
}

HRESULT QORAnnotationAnnIsolateAdapt::IsolateAdditionalLine(const QORBaseUnknown_var& element,
                                                            QORListValQORMathPoint2D& made) {
  const QORIDrwEltInView_var annotation = GetImpl();
  if (AnnMissing(element) || AnnMissing(annotation)) return E_UNEXPECTED;
  QORListValQORMathPoint2D points;
  QORRawCollint thicknesses;
  QORDrwAnnToolbox::GetExtensionLinePropOnObj(element, points, thicknesses, QORDrwAnnToolbox::ExternalLeaders);
  // Each line needs two points and one thickness, so 3 thicknesses go with 6 points. If the
  // numbers don't fit, no line is drawn and this isn't treated as an error.
  if (points.Size() != 2 * thicknesses.Size()) return S_OK;
  for (int i = 1; i <= thicknesses.Size(); ++i) {
    const QORMathPoint2D start = points[2 * i - 1], end = points[2 * i];
    if (IsMade(made, start, end)) continue;
    // The new line goes into the view of this annotation and takes its look, even if the element
    // is the holder of a leader.
    CreateExtensionLine(annotation, start, end, thicknesses[i]);
    made.Append({start, end});
  }
  return S_OK;
}

// While it follows geometry, a leader may show the symbol that the standard has for that. From now on it is its own.
void QORAnnotationAnnIsolateAdapt::SetLeaderAssociativeSymbol(const QORIDrwLeader_var& leader) {
  if (!QORIDftElementWithStandard_var(leader) || leader->GetSymbol() != SymAutomatic) return;
  QORDftAnnotationToolBox::TypeAnnot kind;
  if (FAILED(GetTypeAnnot(kind))) return;
  // Stays 1 if GetAssocType fails, as its answer isn't checked.
  int assocType = 1;
  GetAssocType(leader, assocType);
  QORSymbolType symbol;
  if (SUCCEEDED(QORDftAnnotationToolBox::GetDefaultSymbolLeader(
          kind, QORAnnViewContAccessTool::GetDrwStandardName(leader), assocType, symbol)))
    leader->SetSymbol(symbol);
}

HRESULT QORAnnotationAnnIsolateAdapt::GetAssocType(QORIDrwLeader_var leader, int& assocType) {
  if (AnnMissing(leader)) return E_UNEXPECTED;
  assocType = 1;
  return S_OK;
}

bool QORAnnotationAnnIsolateAdapt::HaveExternalConnector() {
  const QORIDrwAnnotation_var annotation = GetImpl();
  const QORIDrwEltWithLeader_var leaders = annotation;
  // An annotation that can't be examined is taken to have an outside link.
  if (AnnMissing(annotation) || AnnMissing(leaders)) return true;
  const AnnotationTies ties(annotation);
  // The tie is tested first, because ReachesOtherDocument would count a missing one as leading
  // outside.
  if (ties.position && ReachesOtherDocument(ties.position)) return true;
  if (ties.orientation && ReachesOtherDocument(ties.orientation)) return true;
  for (int i = 1, count = leaders->GetNbLeader(); i <= count; ++i)
    if (ReachesOtherDocument(leaders->GetLeader(i))) return true;
  return false;
}

// How an annotation deals with the legacy text or dimension that draws it: its size, where leaders start, its leaders.
#include "host/drawing/annotation_parts.h"
#include "host/drawing/drawing.h"
#include "host/drawing/toolboxes.h"
#include "host/features/feature_types.h"
#include "host/legacy/text.h"
#include "interfaces/kinds.h"
#include "library/QORAnnBase.m/LocalInterfaces/Leaders.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDftAnnotationToolBox.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationComponent.h"

namespace {

// Updates the mapping table from the annotation standard in the feature's own container, before
// legacy elements are measured. Without a feature, container or standard it quietly does nothing.
void MakeStandardCurrent(const QORISpecObject_var& feature) {
  const QORIDrwAccessContainer_var access = feature ? feature->GetFeatContainer() : QORIContainer_var();
  void* found = nullptr;
  if (!access || FAILED(access->GetYqContainer(IID_QORIAnnotationStandard, &found)) || !found) return;
  QORIAnnotationStandard_var::Adopt(static_cast<QORIAnnotationStandard*>(found))->UpdateMappingTable();
}

// 1 none, 2 to 4 mirrored. A view of 3D annotations decides for all of its annotations.
int GetMirrorMode(const QORIDrwEltInView_var& annotation) {
  int mode = 0;
  // The annotation's own mode comes first; the view's context is asked only while the mode is 0,
  // and without such a context 0 is the answer.
  if (const QORIAnnMirrorable_var mirrorable = annotation) mirrorable->GetMirrorMode(mode);
  const QORIDft3DViewContext_var context = mode == 0 ? annotation->GetParentView() : QORIView_var();
  if (!context) return mode;
  mode = context->GetContext();
  // A context outside 1 to 4 counts as not mirrored.
  return AnnFails(mode >= 1 && mode <= 4, "Invalid values for QORDft3DContext!") ? 1 : mode;
}

// Brings the display of legacy elements into the state that the annotation's view asks for.
void SetDisplay(const QORBaseUnknown_var& annotation) {
  // This state is shared by the legacy elements, so it has to be set for the annotation at hand
  // just before one of them is measured.
  LegacyDisplay& display = LegacyDisplay::Current();
  QORDftAnnotationToolBox::GetViewScaleForAnnotVisu(annotation, &display.scale, &display.radians);
  const QORIDrwEltInView_var inView = annotation;
  if (!inView) return;

  // The mode is the row. Modes 0 and 1 change nothing; 2, 3 and 4 each flip two axes, which is a
  // half turn about y, x and z. Mode 2 takes (3, 4, 0) to (-3, 4, 0).
  static constexpr double Diagonals[][3] = {{1, 1, 1}, {1, 1, 1}, {-1, 1, -1}, {1, -1, -1}, {-1, -1, 1}};
  int mode = GetMirrorMode(inView);
  // Falls back to 0 because the mode is used as an index into a table of five rows.
  if (AnnFails(mode >= 0 && mode <= 4, "Invalid mirror mode!")) mode = 0;
  std::copy(std::begin(Diagonals[mode]), std::end(Diagonals[mode]), display.diagonal);
}

}  // namespace

void QORDrwAnnotationComponent::GetTextBox(QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight,
                                           QORMathPoint2D& upperLeft, QORMathPoint2D& upperRight) {
  // Reset first, so that each early return answers default corners instead of old ones.
  lowerLeft = lowerRight = upperLeft = upperRight = QORMathPoint2D();
  const QORILinkableObject_var feature = GetImpl();
  MakeStandardCurrent(feature);
  if (QORIDrwAnnBroken_var(GetImpl())) return;

  int version = 0;
  QORDrwAnnComponentServices::GetVersionNumber(GetImpl(), version);
  // Named so that it lives until the method returns and thus covers the GetBox calls; an unnamed
  // temporary would be gone at the end of this line.
  const YqTextGpVersionner versionner(version);
  QORILinkableObject_var element;
  if (FAILED(QORDrwAnnComponentServices::GetYqObject(GetImpl(), element))) return;
  // A legacy element from another document is not measured.
  if (AnnFails(feature && feature->GetDocument() == element->GetDocument())) return;

  SetDisplay(GetImpl());
  // The element is tried as a text and as a dimension; the conversion that doesn't fit gives null
  // and is skipped.
  if (const QORIYqText_var text = element) text->GetBox(lowerLeft, lowerRight, upperLeft, upperRight);
  if (const QORIYqDimension_var dimension = element) dimension->GetBox(lowerLeft, lowerRight, upperLeft, upperRight);
}

void QORDrwAnnotationComponent::GetLeaderAnchorPoints(QORListPtrQORMathPoint2D& points, QORRawCollint& codes) {
  QORILinkableObject_var element;
  if (FAILED(QORDrwAnnComponentServices::GetYqObject(GetImpl(), element))) return;
  const QORIYqText_var text = element;
  // Only texts supply anchor points; for a dimension both lists stay as the caller passed them.
  if (!text) return;
  int version = 0;
  QORDrwAnnComponentServices::GetVersionNumber(GetImpl(), version);
  const YqTextGpVersionner versionner(version);
  // Version and display are prepared as in GetTextBox, so that the points match the box.
  SetDisplay(GetImpl());
  text->GetLeaderAnchorPoints(points, codes);
}

double QORDrwAnnotationComponent::GetRadiansInView() {
  const double own = QORDrwAnnotation::GetRadiansInView();
  // With reference 0 the angle of the view is taken off: in degrees, 90 in a view turned by 30
  // gives 60.
  return GetOrientationReference() == 0 ? own - GetRadiansOfView() : own;
}

double QORDrwAnnotationComponent::GetRadiansOfView() {
  const QORIDrwEltInView_var inView = GetImpl();
  const QORIView_var view = inView ? inView->GetParentView() : QORIView_var();
  // Stays 0 without a view or make-up, so GetRadiansInView then subtracts nothing.
  double radians = 0;
  if (const QORIDftViewMakeUp_var makeUp = view ? QORDftModelToolbox::FindMakeup(view) : QORIDftViewMakeUp_var())
    makeUp->GetAngle(radians);
  return radians;
}

// Hands the annotation's leaders to its legacy text. It returns 0 on each path, so the result
// doesn't tell whether a leader was added.
int QORDrwAnnotationComponent::BuildYqLeader() {
  QORILinkableObject_var element;
  if (FAILED(QORDrwAnnComponentServices::GetYqObject(GetImpl(), element))) return 0;
  const QORIYqText_var text = element;
  if (!text) return 0;
  // Kinds come in pairs: 1 is plain and 2 attached, and for a datum feature 3 is plain and 4
  // attached.
  const int kind = QORIDrwDatumFeature_var(GetImpl()) ? 3 : 1;
  const int isShown = GetLeadersVisualization() == 1;

  for (int i = 1; i <= GetNbLeader(); ++i) {
    const QORIDrwLeader_var leader = GetLeader(i);
    if (!leader) continue;
    const bool isAttached = IsAttached(leader);
    if (isAttached) {
      TrivexEntity* entity = GetTrivexEntity(element);
      // An attached leader needs the text at its angle in the view, so this comes before the
      // leader is built and added.
      if (LegacyText* legacyText = entity ? entity->AsText() : nullptr) legacyText->SetAngle(GetRadiansInView());
    }
    if (const QORISpecObject_var feature = leader) feature->Build();
    // A missing leader is skipped but its number is not reused, so i still matches GetLeader.
    text->AddLeader(leader, i, isAttached ? kind + 1 : kind, isShown);
  }
  // 3D leaders are numbered after the others: with two ordinary leaders the first one gets 3. They
  // are always added with the plain kind.
  for (int i = 1; i <= GetNb3DLeader(); ++i) text->AddLeader(Get3DLeader(i), GetNbLeader() + i, kind, isShown);
  return 0;
}

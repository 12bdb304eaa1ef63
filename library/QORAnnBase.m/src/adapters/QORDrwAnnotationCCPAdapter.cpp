/*
 * Takes annotations through copy and paste, from collecting what goes along to fitting the copy
 * into its new view. The steps check container and format and then rely on ObjectCCP_SPEC; most of
 * the special work follows its update. There the copy is moved to suit the target view, its
 * leaders in space may become plane ones, and its owner and connections are settled. Texts and
 * tolerance frames have an update of their own, which shares the moving and converting and then
 * lets text and bends follow the leaders.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationCCPAdapter.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/copied_annotation.h"
#include "host/drawing/generated.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/drawing/visualization.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"
#include "interfaces/public.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/LocalInterfaces/CopyFormats.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

constexpr const char* Unexpected = "Unexpected CPP Format";

void ReportCall(const char* operation) {
  AnnReport((std::string("QORDrwAnnotationCCPAdapter::") + operation + " should never been called").c_str());
}

// What a view shows; for a plane of annotations its part.
QORIProduct_var FindSource(const QORIView_var& view) {
  // The first source in the list wins. Without one, the root of the source document is used, and a
  // view without generation data gives null.
  const QORIDftGenData_var generation = view ? view->GetGenerationData() : nullptr;
  const QORIDftGenRequest_var sources = generation;
  if (sources && sources->GetCount() > 0) return sources->GetElement(0);
  return generation ? QORPartBuilder::GetRoot(generation->GetSourceDocument()) : nullptr;
}

// The plane of a view, in the axes of what the view of the source shows. None: it shows nothing of that, or the part
// several times.
std::optional<QORMathPlane> FindPlaneOnPart(const QORIView_var& view, const QORBaseUnknown_var& source) {
  // For such a view the plane is taken as it is, without looking for a product.
  if (QORDfsPrivateSpecToolbox::IsItAViewForKVB(view) == S_OK) return QORPlaneOfView(view);
  const QORIProduct_var part = FindSource(QORViewOf(source));
  // Checked before the search for the shown product: if the view doesn't show the part at all,
  // there is no plane to give.
  if (!view || !part || QORListProductsShowing(view, part).empty()) return {};
  const QORIProduct_var shown = QORCntrUtilities::FindShownProduct(view, part);
  if (!shown) return {};
  const std::unique_ptr<QORMathTransformation> place(QORCntrUtilities::GetTransfo(shown, view));
  // The transformation leads from the product to the view, so its inverse brings the plane of the
  // view into the axes of the part. If there is none, the plane is already right as it stands. The
  // pointer takes ownership of what GetTransfo returns.
  return place ? place->Inverse() * QORPlaneOfView(view) : QORPlaneOfView(view);
}

bool IsTiedItself(const QORIDrwAnnotation_var& annotation) {
  // Expects an annotation that isn't null. Leaders don't count, only the position of the
  // annotation itself.
  QORIDrwAssociativePosition_var tie;
  annotation->GetAssociativePosition(tie);
  return tie && tie->GetReferenceElement();
}

QORMathAxis GetAxes(const QORMathPlane& plane) {
  QORMathDirection x, y;
  plane.GetDirections(x, y);
  // The normal serves as third axis. Two systems built this way define the movement from one view
  // plane to another in ComeIntoView.
  return {plane.GetOrigin(), x, y, plane.GetNormal()};
}

// In another view, a copy lies in the plane of that as its original does in its own, and its text goes along with the
// end of a leader in space.
void ComeIntoView(const QORBaseUnknown_var& copy, const QORBaseUnknown_var& source,
                  const QORListValQORBaseUnknown_var* targets) {
  const QORIView_var before = QORViewOf(source), now = CopyFormat::FindTargetView(targets);
  // In the same view this is the only thing done, as the test below returns before anything is
  // moved.
  if (before && before == now) QORRememberFormerView(copy);
  const std::optional<QORMathPlane> inSpace = QORFindPlaneInSpace(source);
  if (!before || !now || before == now || !inSpace) return;
  const QORIAnn3DPosition_var position = copy;
  // The plane is carried from the axes of the old view to those of the new one, and the offset
  // stays. If the two view planes differ only in their origins, (0, 0, 0) and (100, 0, 0), a plane
  // at (10, 5, 0) comes to lie at (110, 5, 0).
  if (QORMathPlane own; position && SUCCEEDED(position->GetPlane(own)))
    position->Set(QORMathTransformation(GetAxes(QORPlaneOfView(before)), GetAxes(QORPlaneOfView(now))) * own,
                  position->GetOffset());

  const QORIAnnEltWith3DLeader_var text = copy;
  const QORIAnn3DLeader_var first = text ? text->Get3DLeader(1) : nullptr;
  // The text is moved only if nothing else decides its place: dimensions, annotations with a tie
  // of their own and those with leaders in the plane are left where they are.
  if (!first || QORIDrwDimDimension_var(copy) || IsTiedItself(copy) || QORIDrwEltWithLeader_var(copy)->GetNbLeader())
    return;
  const std::optional<QORMathPlane> plane = FindPlaneOnPart(now, source);
  if (!plane) return;
  // The last point of the first leader is the one the text goes along with.
  const QORMathPoint end = first->GetPoint(first->GetNbPoint());
  QORMathPoint2D seenBefore, seen;
  inSpace->Project(end, seenBefore.x, seenBefore.y);
  plane->Project(end, seen.x, seen.y);
  // The same point in space is projected into both planes, and the text moves by the difference.
  // If it was seen at (20, 30) and is now seen at (50, 10), the move is (30, -20).
  QORIDrwAnnotation_var(copy)->Move(seen.x - seenBefore.x, seen.y - seenBefore.y);
}

// On the way to a drawing, each leader in space becomes one that ends where the view shows the same place of the part.
// Views that don't show the part have it as the plane of the source does.
void Convert3DLeaders(const QORBaseUnknown_var& copy, const QORBaseUnknown_var& source, const QORFormat* format,
                      const QORListValQORBaseUnknown_var* targets) {
  if (!CopyFormat::IsOneOf(
          format, {CopyFormat::LayoutToDrawing, CopyFormat::TolerancingToDrawing, CopyFormat::LeadersToDrawing}))
    return;
  const QORIAnnEltWith3DLeader_var inSpace = copy;
  const QORIDftElementWithLeader_var inPlane = copy;
  const std::optional<QORMathPlane> before = QORFindPlaneInSpace(source);
  // The plane of the source is required even if the target view has one, because it is the
  // fallback below.
  if (!inSpace || !inPlane || !before || inSpace->GetNb3DLeader() == 0) return;
  const QORMathPlane plane = FindPlaneOnPart(CopyFormat::FindTargetView(targets), source).value_or(*before);
  // Each pass takes leader 1, since removing it lets the next one move up. The number of passes is
  // fixed beforehand, so the loop ends in any case.
  for (int left = inSpace->GetNb3DLeader(); left > 0; --left) {
    const QORIAnn3DLeader_var old = inSpace->Get3DLeader(1);
    if (AnnMissing(old)) return;
    std::vector<QORMathPoint2D> points = QORSeeLeader(old, plane);
    // A leader of which nothing is seen still gets one default point, because the call below takes
    // the address of the first.
    if (points.empty()) points.emplace_back();
    QORIDftLeader_var made;
    // What can't be converted stays as it is.
    if (AnnFails(SUCCEEDED(inPlane->AddLeader(1, &points[0].x, made.Receive(), old->GetSymbol())))) return;
    if (const QORIDrwLeader_var leader = made)
      for (std::size_t i = 1; i < points.size(); ++i) leader->AddPoint(points[i], 0);
    // The old leader goes only after its replacement exists. The variable old keeps hold of it
    // between its removal from the list and its deletion.
    inSpace->Remove3DLeader(1);
    QORDftModelToolbox::DeleteSpec(old);
  }
}

}  // namespace

HRESULT QORDrwAnnotationCCPAdapter::CheckFormat(const QORFormat* format) const {
  return CopyFormat::IsAccepted(this, format) ? S_OK : E_FAIL;
}

// ---- What is copied

int QORDrwAnnotationCCPAdapter::BoundaryExtract(QORListValQORBaseUnknown_var& boundary,
                                                const QORListValQORBaseUnknown_var* objects,
                                                const QORFormat* format) const {
  const QORIContainer_var container = CopyFormat::GetContainer(this, format);
  if (!container) return 0;
  QORListValQORBaseUnknown_var inPlace;
  // A false answer means that other objects are to be extracted in place of this annotation. They
  // are asked with the same boundary and format.
  if (!GetObjectsToExtract(inPlace, format)) {
    int result = 0;
    for (const QORBaseUnknown_var& object : inPlace) {
      const QORICutAndPastable_var copyable = object;
      // The annotation may be in its own list; without this test it would call itself without end.
      if (copyable && !(object == GetImpl())) result = copyable->BoundaryExtract(boundary, objects, format);
    }
    return result;
  }
  if (FAILED(CheckFormat(format))) return 0;
  const int result = ObjectCCP_SPEC::BoundaryExtract(boundary, objects, format);
  // A failure here is only reported, and the result of the default stands.
  if (FAILED(DoPostProcessBoundaryExtract(boundary, objects, format, QORSpecIsClipSource(container))))
    AnnReport("QORDrwAnnotationCCPAdapter::DoPostProcessBoundaryExtract FAILED");
  return result;
}

HRESULT QORDrwAnnotationCCPAdapter::DoPostProcessBoundaryExtract(QORListValQORBaseUnknown_var& boundary,
                                                                 const QORListValQORBaseUnknown_var*,
                                                                 const QORFormat* format, int inClipboard) const {
  // These cases take nothing extra along. In others, elements that the annotation points to are
  // added to what the default found.
  if (inClipboard || !format ||
      CopyFormat::IsOneOf(format, {CopyFormat::LayoutToDrawing, CopyFormat::TolerancingToDrawing}))
    return S_OK;
  const QORIDrwElement_var element = this;
  if (AnnMissing(element)) return E_UNEXPECTED;
  QORListValQORBaseUnknown_var pointed, others;
  element->GetPointedElements(pointed, others);
  // Of the pointed elements only connectors are taken, whereas the others are appended without a
  // test.
  for (const QORBaseUnknown_var& each : pointed)
    if (QORIDrwConnector_var(each)) boundary.Append(each);
  boundary.Append(others);
  return S_OK;
}

void QORDrwAnnotationCCPAdapter::RemoveEltFromBoundary(const QORBaseUnknown_var& element,
                                                       QORListValQORBaseUnknown_var& boundary) const {
  if (!element) return;
  // Goes backwards, because a removal shifts what follows. In A, B, B, a forward loop that removes
  // position 2 would step past the second B. Duplicates are all removed.
  for (int i = boundary.Size(); i > 0; --i) {
    if (AnnMissing(boundary[i])) continue;
    if (boundary[i] == element) boundary.RemovePosition(i);
  }
}

int QORDrwAnnotationCCPAdapter::BoundaryRemove(QORListValQORBaseUnknown_var& boundary,
                                               const QORListValQORBaseUnknown_var* objects,
                                               const QORFormat* format) const {
  if (AnnMissing(format) || FAILED(CheckFormat(format))) return 0;
  return ObjectCCP_SPEC::BoundaryRemove(boundary, objects, format);
}

// ---- Copies

int QORDrwAnnotationCCPAdapter::Create(QORBaseUnknown_Associations& associations, const QORFormat* format) {
  // A missing container ends the call quietly, while a format that isn't accepted is reported.
  // Paste makes the same distinction.
  if (!CopyFormat::GetContainer(this, format)) return 0;
  if (SUCCEEDED(CheckFormat(format))) return ObjectCCP_SPEC::Create(associations, format);
  AnnReport(Unexpected);
  return 0;
}

QORListValQORBaseUnknown_var QORDrwAnnotationCCPAdapter::Paste(QORListValQORBaseUnknown_var& objects,
                                                               QORListValQORBaseUnknown_var* targets,
                                                               const QORFormat* format) {
  if (!CopyFormat::GetContainer(this, format)) return {};
  if (SUCCEEDED(CheckFormat(format))) return ObjectCCP_SPEC::Paste(objects, targets, format);
  AnnReport(Unexpected);
  return {};
}

int QORDrwAnnotationCCPAdapter::Update(QORBaseUnknown_Associations& associations, const QORFormat* format,
                                       QORListValQORBaseUnknown_var* targets) {
  const QORIContainer_var container = CopyFormat::GetContainer(this, format);
  if (!container || FAILED(CheckFormat(format))) return 0;
  // Looked up before anything is done to the copy, as both ways below need it.
  const QORBaseUnknown_var source = associations.WasAssociatedTo(GetImpl());
  if (!MayBePastedHere(format)) {
    QORDftModelToolbox::DeleteSpec(GetImpl());
    // The source is associated with null, so that it no longer leads to the deleted copy. The
    // answer is 1 here, unlike the 0 for a missing container or a refused format.
    associations.AddAssociation(source, nullptr);
    return 1;
  }
  const int result = ObjectCCP_SPEC::Update(associations, format, targets);
  // Has to come before the conversion: it reads the end of the first leader in space, which the
  // conversion removes, and it leaves annotations with plane leaders alone.
  ComeIntoView(GetImpl(), source, targets);
  Convert3DLeaders(GetImpl(), source, format, targets);
  // Neither this step nor the next can change the result; their failures are reported and the
  // update goes on.
  if (FAILED(ManageOwner(associations))) AnnReport("__ManageOwner FAILED");
  if (FAILED(DoPostProcessUpdate(associations, format, targets, QORSpecIsClipSource(container))))
    AnnReport("QORDrwAnnotationCCPAdapter::DoPostProcessUpdate FAILED");
  return result;
}

// A copy of an annotation from a view of 3D annotations is marked as such only as long as it stays in a copy of that
// view.
HRESULT QORDrwAnnotationCCPAdapter::ManageOwner(const QORBaseUnknown_Associations& associations) {
  const QORIOwner_var owner = GetImpl();
  if (AnnMissing(owner)) return E_UNEXPECTED;
  if (!QORDrwDimCCPServices::IsAnnotFromQVDView(owner)) return S_OK;
  // The view is that of the original, since the question is whether that view was copied along.
  const QORIView_var view = QORViewOf(associations.WasAssociatedTo(GetImpl()));
  // A view with a copy among the associations took the annotation with it, so the owner stays.
  if (view && associations.LocateSource(view)) return S_OK;
  owner->SetOwner(QORUnicodeString());
  // The owner has been reset in both cases. The failure only says that the view of the original
  // wasn't found, which Update reports.
  return view ? S_OK : E_FAIL;
}

HRESULT QORDrwAnnotationCCPAdapter::DoPostProcessUpdate(QORBaseUnknown_Associations&, const QORFormat* format,
                                                        QORListValQORBaseUnknown_var*, int inClipboard) {
  const QORISpecObject_var feature = GetImpl();
  const QORIDrwSubscriber_var subscriber = GetImpl();
  if (AnnMissing(feature) || AnnMissing(subscriber)) return E_UNEXPECTED;
  if (const QORIDrwAnnotationComponent_var component = feature)
    QORDrwAnnComponentServices::UnsetLinkToYqObject(component);
  // LeadersToDrawing isn't among these formats: its leaders are converted, but DoIsolate isn't
  // called for it.
  if (CopyFormat::IsOneOf(format, {CopyFormat::LayoutToDrawing, CopyFormat::TolerancingToDrawing})) DoIsolate();
  const QORISpecObject_var father = feature->GetFather();
  // On the clipboard, or without a father, the copy gets no connections and no event of its
  // creation. Otherwise father and copy are connected before the event is sent.
  if (!inClipboard && father) {
    QORDfsVisuEventsToolbox::Connect(father, feature);
    QORDfsVisuEventsToolbox::DispatchCreate(feature, father);
    subscriber->DoConnection();
  }
  return S_OK;
}

// ---- Never called on annotations

QORListPtrQORFormat QORDrwAnnotationCCPAdapter::ListExtractFormats() {
  // The report doesn't stop the call; here and in the methods below, the default still gives the
  // answer.
  ReportCall("ListExtractFormats");
  return ObjectCCP_SPEC::ListExtractFormats();
}
QORBaseUnknown_var QORDrwAnnotationCCPAdapter::Extract(QORListValQORBaseUnknown_var& objects,
                                                       const QORFormat* format) const {
  ReportCall("Extract");
  return ObjectCCP_SPEC::Extract(objects, format);
}
QORListPtrQORFormat QORDrwAnnotationCCPAdapter::ListPasteFormats() {
  ReportCall("ListPasteFormats");
  return ObjectCCP_SPEC::ListPasteFormats();
}
QORListPtrQORFormat QORDrwAnnotationCCPAdapter::ListLinkFormats() {
  ReportCall("ListLinkFormats");
  return ObjectCCP_SPEC::ListLinkFormats();
}
QORListValQORBaseUnknown_var QORDrwAnnotationCCPAdapter::Link(QORListValQORBaseUnknown_var& objects,
                                                              QORListValQORBaseUnknown_var* toLink,
                                                              const QORFormat* format) {
  ReportCall("Link");
  return ObjectCCP_SPEC::Link(objects, toLink, format);
}
QORListPtrQORFormat QORDrwAnnotationCCPAdapter::ListRemoveFormats() {
  ReportCall("ListRemoveFormats");
  return ObjectCCP_SPEC::ListRemoveFormats();
}
int QORDrwAnnotationCCPAdapter::Remove(QORListValQORBaseUnknown_var& objects, const QORFormat* format) {
  ReportCall("Remove");
  return ObjectCCP_SPEC::Remove(objects, format);
}

// ---- Texts and tolerance frames

namespace {

// A leader that was led to where the view shows its element takes along what belongs to it.
void FollowLeaders(const QORIDrwEltWithLeader_var& copy, const QORIDrwEltWithLeader_var& source) {
  const QORIDrwAnnotation_var annotation = copy;
  if (!annotation || !source) return;
  // True once the text has its place. A text with a tie of its own starts that way, so only the
  // bends of its leaders move.
  bool isPlaced = IsTiedItself(annotation);
  // Leaders are compared by number, so only as many are handled as both copy and source have.
  for (int i = 1; i <= std::min(copy->GetNbLeader(), source->GetNbLeader()); ++i) {
    const QORIDrwLeader_var leader = copy->GetLeader(i);
    const QORIDrwAssociativePosition_var end = leader->GetAssociativePosition();
    if (!end || !end->GetReferenceElement()) continue;
    // How far the end has moved: the tied point of the copy less the first point of the leader in
    // the source. From (30, 10) to (50, 40) this is (20, 30).
    const QORMathVector2D way = end->GetPoint() - source->GetLeader(i)->GetPoint(1);
    if (way == QORMathVector2D()) continue;
    QORMoveBends(leader, way);
    // The exchange gives the former value and sets true. The first leader that moved takes the
    // text along; later ones still shift their own bends but leave the text where it is.
    if (std::exchange(isPlaced, true)) continue;
    QORMathPoint2D place;
    annotation->GetPosition(place.x, place.y);
    place = place + way;
    annotation->SetPosition(place.x, place.y);
  }
}

// With all its ties. One that is tied to the part, too, follows that.
bool HangsOnOthers(const QORBaseUnknown_var& source) {
  const QORIDrwAnnotation_var annotation = source;
  const QORIDrwEltWithLeader_var text = source;
  if (!annotation || !text) return false;
  // The first place is for the tie of the annotation itself; those of the leaders are added behind
  // it.
  std::vector<QORIDrwAssociativePosition_var> ties(1);
  annotation->GetAssociativePosition(ties[0]);
  for (int i = 1; i <= text->GetNbLeader(); ++i) ties.push_back(text->GetLeader(i)->GetAssociativePosition());
  std::erase(ties, nullptr);
  // The test for an empty list is needed because all_of is true for one. A single tie that leads
  // to something other than an annotation, or nowhere, makes the answer false.
  return !ties.empty() && std::ranges::all_of(ties, [](const QORIDrwAssociativePosition_var& tie) {
    return static_cast<bool>(QORIDrwAnnotation_var(tie->GetReferenceElement()));
  });
}

}  // namespace

// Copied as everything else is, but for their leaders.
class QORDrwTextCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORDrwTextCCP, ObjectCCP_SPEC, QORCodeExtension, "DrwSimpleText", "DrwGDT")
 public:
  int Update(QORBaseUnknown_Associations& associations, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const int result = ObjectCCP_SPEC::Update(associations, format, targets);
    const QORBaseUnknown_var source = associations.WasAssociatedTo(GetImpl());
    // The same order as in the update of other annotations: move first, then convert the leaders.
    ComeIntoView(GetImpl(), source, targets);
    Convert3DLeaders(GetImpl(), source, format, targets);
    // A copy on the clipboard stops here, before leaders are followed or planes are remembered.
    if (QORSpecIsClipSource(associations.GetTargetContainer())) return result;
    FollowLeaders(GetImpl(), source);
    const QORIView_var before = QORViewOf(source), now = CopyFormat::FindTargetView(targets);
    // Only a copy that came into another view, and whose source hangs on annotations alone, needs
    // the planes below.
    if (!HangsOnOthers(source) || !before || !now || before == now) return result;
    std::optional<QORPlanesOfPart> planes = QORFindPlanesOf(source, now);
    // A fallback, tried only if QORFindPlanesOf found nothing: it pairs the plane of the old view
    // with that of the new one on the part. If this fails too, nothing is remembered.
    if (const auto plane = planes ? std::nullopt : FindPlaneOnPart(now, source))
      planes = QORPlanesOfPart{QORPlaneOfView(before), *plane};
    if (planes) QORRememberHanging(GetImpl(), *planes);
    return result;
  }
};
QOR_TIE(QORDrwTextCCP, QORICutAndPastable)

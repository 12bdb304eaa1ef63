#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationCCPAdapter.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/generated.h"
#include "host/drawing/items.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/turned_view.h"
#include "host/drawing/view.h"
#include "host/drawing/visualization.h"
#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "host/features/path_object.h"
#include "host/part/brep_access.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"
#include "interfaces/public.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnBase.m/LocalInterfaces/CopyFormats.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

constexpr const char* Unexpected = "Unexpected CPP Format";

void ReportCall(const char* operation) {
  AnnReport((std::string("QORDrwAnnotationCCPAdapter::") + operation + " should never been called").c_str());
}

QORIView_var FindTargetView(const QORListValQORBaseUnknown_var* targets) {
  const QORISearchObject_var path = targets && targets->Size() ? (*targets)[1] : nullptr;
  QORIView_var view;
  const auto out = view.ReceiveAny();
  if (path) path->Search(out.iid, out.object);
  return view;
}

// What a view shows; for a plane of annotations its part.
QORIProduct_var FindSource(const QORIView_var& view) {
  const QORIDftGenData_var generation = view ? view->GetGenerationData() : nullptr;
  const QORIDftGenRequest_var sources = generation;
  if (sources && sources->GetCount() > 0) return sources->GetElement(0);
  return generation ? QORPartBuilder::GetRoot(generation->GetSourceDocument()) : nullptr;
}

// The plane of a view, in the axes of what the view of the source shows. None: it shows nothing of that, or the part
// several times.
std::optional<QORMathPlane> FindPlaneOnPart(const QORIView_var& view, const QORBaseUnknown_var& source) {
  if (QORDfsPrivateSpecToolbox::IsItAViewForKVB(view) == S_OK) return QORPlaneOfView(view);
  const QORIProduct_var part = FindSource(QORViewOf(source));
  if (!view || !part || QORListProductsShowing(view, part).empty()) return {};
  const QORIProduct_var shown = QORCntrUtilities::FindShownProduct(view, part);
  if (!shown) return {};
  const std::unique_ptr<QORMathTransformation> place(QORCntrUtilities::GetTransfo(shown, view));
  return place ? place->Inverse() * QORPlaneOfView(view) : QORPlaneOfView(view);
}

bool IsTiedItself(const QORIDrwAnnotation_var& annotation) {
  QORIDrwAssociativePosition_var tie;
  annotation->GetAssociativePosition(tie);
  return tie && tie->GetReferenceElement();
}

QORMathAxis GetAxes(const QORMathPlane& plane) {
  QORMathDirection x, y;
  plane.GetDirections(x, y);
  return {plane.GetOrigin(), x, y, plane.GetNormal()};
}

// In another view, a copy lies in the plane of that as its original does in its own, and its text goes along with the
// end of a leader in space.
void ComeIntoView(const QORBaseUnknown_var& copy, const QORBaseUnknown_var& source,
                  const QORListValQORBaseUnknown_var* targets) {
  const QORIView_var before = QORViewOf(source), now = FindTargetView(targets);
  const std::optional<QORMathPlane> inSpace = QORFindPlaneInSpace(source);
  if (!before || !now || before == now || !inSpace) return;
  const QORIAnn3DPosition_var position = copy;
  if (QORMathPlane own; position && SUCCEEDED(position->GetPlane(own)))
    position->Set(QORMathTransformation(GetAxes(QORPlaneOfView(before)), GetAxes(QORPlaneOfView(now))) * own,
                  position->GetOffset());

  const QORIAnnEltWith3DLeader_var text = copy;
  const QORIAnn3DLeader_var first = text ? text->Get3DLeader(1) : nullptr;
  if (!first || QORIDrwDimDimension_var(copy) || IsTiedItself(copy) || QORIDrwEltWithLeader_var(copy)->GetNbLeader())
    return;
  const std::optional<QORMathPlane> plane = FindPlaneOnPart(now, source);
  if (!plane) return;
  const QORMathPoint end = first->GetPoint(first->GetNbPoint());
  QORMathPoint2D seenBefore, seen;
  inSpace->Project(end, seenBefore.x, seenBefore.y);
  plane->Project(end, seen.x, seen.y);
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
  if (!inSpace || !inPlane || !before || inSpace->GetNb3DLeader() == 0) return;
  const QORMathPlane plane = FindPlaneOnPart(FindTargetView(targets), source).value_or(*before);
  for (int left = inSpace->GetNb3DLeader(); left > 0; --left) {
    const QORIAnn3DLeader_var old = inSpace->Get3DLeader(1);
    if (AnnMissing(old)) return;
    std::vector<QORMathPoint2D> points = QORSeeLeader(old, plane);
    if (points.empty()) points.emplace_back();
    QORIDftLeader_var made;
    // What can't be converted stays as it is.
    if (AnnFails(SUCCEEDED(inPlane->AddLeader(1, &points[0].x, made.Receive(), old->GetSymbol())))) return;
    if (const QORIDrwLeader_var leader = made)
      for (std::size_t i = 1; i < points.size(); ++i) leader->AddPoint(points[i], 0);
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
  if (!GetObjectsToExtract(inPlace, format)) {
    int result = 0;
    for (const QORBaseUnknown_var& object : inPlace) {
      const QORICutAndPastable_var copyable = object;
      if (copyable && !(object == GetImpl())) result = copyable->BoundaryExtract(boundary, objects, format);
    }
    return result;
  }
  if (FAILED(CheckFormat(format))) return 0;
  const int result = ObjectCCP_SPEC::BoundaryExtract(boundary, objects, format);
  if (FAILED(DoPostProcessBoundaryExtract(boundary, objects, format, QORSpecIsClipSource(container))))
    AnnReport("QORDrwAnnotationCCPAdapter::DoPostProcessBoundaryExtract FAILED");
  return result;
}

HRESULT QORDrwAnnotationCCPAdapter::DoPostProcessBoundaryExtract(QORListValQORBaseUnknown_var& boundary,
                                                                 const QORListValQORBaseUnknown_var*,
                                                                 const QORFormat* format, int inClipboard) const {
  if (inClipboard || !format ||
      CopyFormat::IsOneOf(format, {CopyFormat::LayoutToDrawing, CopyFormat::TolerancingToDrawing}))
    return S_OK;
  const QORIDrwElement_var element = this;
  if (AnnMissing(element)) return E_UNEXPECTED;
  QORListValQORBaseUnknown_var pointed, others;
  element->GetPointedElements(pointed, others);
  for (const QORBaseUnknown_var& each : pointed)
    if (QORIDrwConnector_var(each)) boundary.Append(each);
  boundary.Append(others);
  return S_OK;
}

void QORDrwAnnotationCCPAdapter::RemoveEltFromBoundary(const QORBaseUnknown_var& element,
                                                       QORListValQORBaseUnknown_var& boundary) const {
  if (!element) return;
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
  const QORBaseUnknown_var source = associations.WasAssociatedTo(GetImpl());
  if (!MayBePastedHere(format)) {
    QORDftModelToolbox::DeleteSpec(GetImpl());
    associations.AddAssociation(source, nullptr);
    return 1;
  }
  const int result = ObjectCCP_SPEC::Update(associations, format, targets);
  ComeIntoView(GetImpl(), source, targets);
  Convert3DLeaders(GetImpl(), source, format, targets);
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
  const QORIView_var view = QORViewOf(associations.WasAssociatedTo(GetImpl()));
  if (view && associations.LocateSource(view)) return S_OK;
  owner->SetOwner(QORUnicodeString());
  return view ? S_OK : E_FAIL;
}

HRESULT QORDrwAnnotationCCPAdapter::DoPostProcessUpdate(QORBaseUnknown_Associations&, const QORFormat* format,
                                                        QORListValQORBaseUnknown_var*, int inClipboard) {
  const QORISpecObject_var feature = GetImpl();
  const QORIDrwSubscriber_var subscriber = GetImpl();
  if (AnnMissing(feature) || AnnMissing(subscriber)) return E_UNEXPECTED;
  if (const QORIDrwAnnotationComponent_var component = feature)
    QORDrwAnnComponentServices::UnsetLinkToYqObject(component);
  if (CopyFormat::IsOneOf(format, {CopyFormat::LayoutToDrawing, CopyFormat::TolerancingToDrawing})) DoIsolate();
  const QORISpecObject_var father = feature->GetFather();
  if (!inClipboard && father) {
    QORDfsVisuEventsToolbox::Connect(father, feature);
    QORDfsVisuEventsToolbox::DispatchCreate(feature, father);
    subscriber->DoConnection();
  }
  return S_OK;
}

// ---- Never called on annotations

QORListPtrQORFormat QORDrwAnnotationCCPAdapter::ListExtractFormats() {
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
  bool isPlaced = IsTiedItself(annotation);
  for (int i = 1; i <= std::min(copy->GetNbLeader(), source->GetNbLeader()); ++i) {
    const QORIDrwLeader_var leader = copy->GetLeader(i);
    const QORIDrwAssociativePosition_var end = leader->GetAssociativePosition();
    if (!end || !end->GetReferenceElement()) continue;
    const QORMathVector2D way = end->GetPoint() - source->GetLeader(i)->GetPoint(1);
    if (way == QORMathVector2D()) continue;
    QORMoveBends(leader, way);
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
  std::vector<QORIDrwAssociativePosition_var> ties(1);
  annotation->GetAssociativePosition(ties[0]);
  for (int i = 1; i <= text->GetNbLeader(); ++i) ties.push_back(text->GetLeader(i)->GetAssociativePosition());
  std::erase(ties, nullptr);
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
    ComeIntoView(GetImpl(), source, targets);
    Convert3DLeaders(GetImpl(), source, format, targets);
    if (QORSpecIsClipSource(associations.GetTargetContainer())) return result;
    FollowLeaders(GetImpl(), source);
    const QORIView_var before = QORViewOf(source), now = FindTargetView(targets);
    if (!HangsOnOthers(source) || !before || !now || before == now) return result;
    std::optional<QORPlanesOfPart> planes = QORTurnedAnnotations::FindPlanesOf(source, now);
    if (const auto plane = planes ? std::nullopt : FindPlaneOnPart(now, source))
      planes = QORPlanesOfPart{QORPlaneOfView(before), *plane};
    if (planes) QORTurnedAnnotations::RememberHanging(GetImpl(), *planes);
    return result;
  }
};
QOR_TIE(QORDrwTextCCP, QORICutAndPastable)

// ---- Ties

namespace {

// The view that an annotation comes into by itself. Null: it comes with its own view, or is tied to the target.
QORIView_var FindViewEntered(QORISpecObject_var part, const QORListValQORBaseUnknown_var* targets) {
  while (const QORISpecObject_var father = part->GetFather()) part = father;
  const QORPathElement* path = targets && targets->Size() ? QORCast<QORPathElement>((*targets)[1]) : nullptr;
  if (!path || !QORIDrwAnnotation_var(part)) return nullptr;
  const QORBaseUnknown_var target = path->GetElements()[path->GetElements().Size()];
  const QORIView_var view = QORDftModelToolbox::FindView(target);
  return view == target || !QORIDrwMarkupable_var(target) ? view : nullptr;
}

// An element of a part that an annotation is tied to.
struct ElementOfPart {
  QORIProduct_var product;
  QORCell_var cell;
  QORBody_var body;
};

// By its connector, or by a line of a view that shows it. None: it is something else.
std::optional<ElementOfPart> FindOnPart(const QORBaseUnknown_var& tiedTo) {
  QORCell_var cell;
  QORILinkableObject_var reference;
  const QORIDrwConnector_var connector = tiedTo;
  if (connector &&
      (FAILED(connector->GetPointedCell(cell.Receive())) || FAILED(connector->GetReferenceObject(reference.Receive()))))
    return {};
  const QORIDrawItem_var line = tiedTo;
  const QORIBRepAccess_var access = line ? QORGetAccessOf(line) : QORIBRepAccess_var(reference);
  if (!access) return {};
  return ElementOfPart{line ? line->GetProduct() : QORIProduct_var(QORCntrUtilities::GetProduct(connector)),
                       line ? access->GetCell() : cell, access->GetBody()};
}

// For the same cell, as the view shows it. Null where it can't.
QORIDrwConnector_var RepeatIn(const QORIView_var& view, const QORIDrwEltInView_var& tiedTo) {
  const std::optional<ElementOfPart> element = FindOnPart(tiedTo);
  if (!view || !element) return nullptr;
  const QORIProduct_var product = QORCntrUtilities::FindShownProduct(view, element->product);
  if (!product) return nullptr;
  return QORDrwConnectorFactory::CreateDrwConnector(QORISpecObject_var(view)->GetFeatContainer(), product,
                                                    element->cell, element->body, view);
}

// Whether a copy that is tied so comes into another plane, of the same part or a similar one. A component of an
// assembly may lie anywhere: what is tied to that stays as it is.
bool ComesIntoPlane(const QORIView_var& view, const QORIDrwEltInView_var& tiedTo) {
  if (QORDfsPrivateSpecToolbox::IsItAViewForKVB(view) != S_OK) return false;
  const std::optional<ElementOfPart> element = FindOnPart(tiedTo);
  return element && element->product && !element->product->GetFather() && !(tiedTo->GetParentView() == view);
}

// Whether the view shows other parts, so that nobody sees there what the copy would follow.
bool LeavesPart(const QORIView_var& view, const QORBaseUnknown_var& tiedTo) {
  const std::optional<ElementOfPart> element = view ? FindOnPart(tiedTo) : std::nullopt;
  return element && QORCntrUtilities::ShowsOtherParts(view, element->product);
}

// Where the view of a connector shows the place of the part that something is tied to in the view before. Seen from
// another side, what stands beside that keeps its distance.
QORMathPoint2D FindPlace(const QORIDrwAssociativePosition_var& tie, const QORIView_var& before,
                         const QORIDrwEltInView_var& now) {
  const QORIView_var view = now->GetParentView();
  const std::unique_ptr<QORMathTransformation> component(
      QORCntrUtilities::GetTransfo(QORCntrUtilities::GetProduct(now), view));
  const auto see = [&](const QORMathPoint& inPart) {
    QORMathPoint2D place;
    QORDrwCoordConverter(view).SpaceToView(component ? *component * inPart : inPart, place);
    return place;
  };
  const QORMathPoint2D place = tie->GetPoint();
  QORBaseUnknown_var element, unused;
  if (FAILED(tie->GetAssociatedElement(element, unused))) {
    QORMathPoint inPlane;
    QORDrwCoordConverter(before).ViewToSpace(place, inPlane);
    return see(inPlane);
  }
  const QORMathVector sight = QORPlaneOfView(before).GetNormal();
  const bool isParallel = QORPlaneOfView(view).GetNormal().IsParallel(component ? *component * sight : sight);
  const QORMathPoint2D foot = isParallel ? place : tie->GetBasePoint();
  return see(QORPlaceInPart(element, foot)) + (place - foot);
}

}  // namespace

// A copy in another document keeps its place, but not its tie to an element that stayed behind. One that comes into a
// view of the same part is tied there to the same cell: from another drawing once it has its place, as within one. On a
// similar part it is tied to what that has for the cell, as dimensions are.
class QORAssociativePartCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORAssociativePartCCP, ObjectCCP_SPEC, QORCodeExtension, "DrwAssociativePosition",
            "DrwAssociativeOrientation")
 public:
  int Update(QORBaseUnknown_Associations& associations, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const int result = ObjectCCP_SPEC::Update(associations, format, targets);
    const QORISpecAttrAccess_var access = GetImpl();
    if (QORSpecIsClipSource(QORISpecObject_var(access)->GetFeatContainer())) return result;
    const QORISpecObject_var reference = access->GetSpecObject(access->GetAttrKey("Reference"));
    const QORIView_var view = FindTargetView(targets);
    QORIDrwEltInView_var onPart;
    const bool isFromPart = CopyFormat::IsOneOf(format, {CopyFormat::TolerancingToDrawing});
    if (ComesIntoPlane(view, reference) || (isFromPart && QORIDrwConnector_var(reference)))
      onPart = reference;
    else if (QORTurnedAnnotations::IsCarriedTo(FindViewEntered(access, targets), reference))
      return result;
    const QORIDrwConnector_var connector = onPart ? RepeatIn(view, onPart) : QORIDrwConnector_var();
    const QORIDrwAssociativePosition_var position = GetImpl();
    const bool hasPlace = connector && position;
    const QORMathPoint2D place = hasPlace ? FindPlace(position, onPart->GetParentView(), connector) : QORMathPoint2D();
    const bool isLeft = onPart || LeavesPart(FindViewEntered(access, targets), reference),
               isGone = reference ? QORDrwDimServices::IsParentAvailable(reference) == DimParentGone
                                  : position && position->MustBeDeleted() && QORFields(this).IsValued("Reference");
    for (const char* link : {"Reference", "Lines", "Second", "Piece"})
      if (const QORISpecAttrKey_var key = access->GetAttrKey(link))
        if (isLeft || QORSpecLinkServices::IsLinkExternal(access, key, 0) == 0) access->Unset(key);
    if (connector && TieTo(connector, place)) RememberPlanes(onPart->GetParentView(), connector);
    // What had lost its element before is no freer elsewhere.
    const QORISpecAttrKey_var key = access->GetAttrKey("Reference");
    if (isGone && !access->GetSpecObject(key)) access->SetSpecObject(key, nullptr);
    return result;
  }

 private:
  // Of an annotation whose leader ends there.
  void RememberPlanes(const QORIView_var& before, const QORIDrwConnector_var& connector) {
    const QORIDrwLeader_var leader = QORISpecObject_var(GetImpl())->GetFather();
    const QORISpecObject_var annotation = leader ? QORISpecObject_var(leader)->GetFather() : nullptr;
    if (!annotation || !QORIDrwAssociativePosition_var(GetImpl())) return;
    const std::unique_ptr<QORMathTransformation> component(QORIConnector_var(connector)->GiveContext());
    const QORMathPlane plane = QORPlaneOfView(before);
    QORTurnedAnnotations::RememberPlanes(
        annotation, {component ? *component * plane : plane, QORPlaneOfView(QORViewOf(connector))});
  }
  // False: the view doesn't show it.
  bool TieTo(const QORIDrwConnector_var& connector, const QORMathPoint2D& place) {
    HRESULT tied = E_FAIL;
    if (const QORIDrwAssociativePosition_var position = GetImpl()) {
      const QORMathPoint2D before = position->GetPoint();
      position->SetPoint(place, position->GetPlacementFlag());
      tied =
          position->SetReferenceElement(connector, position->GetProjectingMode(), position->GetPositioningBehavior());
      if (FAILED(tied)) position->SetPoint(before, position->GetPlacementFlag());
    } else if (const QORIDrwAssociativeOrientation_var orientation = GetImpl()) {
      orientation->SetReferenceElement(connector, orientation->GetProjectingMode());
      tied = orientation->Reevaluate();
    }
    if (SUCCEEDED(tied)) tied = LeadToPartOfPlane(connector);
    if (SUCCEEDED(tied)) return true;
    const QORISpecAttrAccess_var access = GetImpl();
    access->Unset(access->GetAttrKey("Reference"));
    QORDftModelToolbox::DeleteSpec(connector);
    return false;
  }
  HRESULT LeadToPartOfPlane(const QORIDrwConnector_var& connector) {
    const QORIView_var view = QORIDrwEltInView_var(connector)->GetParentView();
    if (QORDfsPrivateSpecToolbox::IsItAViewForKVB(view) != S_OK) return S_OK;
    const QORIDocId_var part = QORILinkableObject_var(view)->GetDocument()->GetDocId();
    if (const HRESULT led = QORIExternalLinkValuate_var(connector)->ValuateLinks(part); FAILED(led)) return led;
    if (const QORIDrwAssociativePosition_var position = GetImpl()) return position->Reevaluate();
    return QORIDrwAssociativeOrientation_var(GetImpl())->Reevaluate();
  }
};
QOR_TIE(QORAssociativePartCCP, QORICutAndPastable)

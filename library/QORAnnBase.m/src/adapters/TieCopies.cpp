// What becomes of the ties of an annotation when it is copied.
#include <memory>
#include <optional>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/copied_annotation.h"
#include "host/drawing/generated.h"
#include "host/drawing/item_places.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "host/features/link_services.h"
#include "host/features/path_object.h"
#include "host/part/brep_access.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnBase.m/LocalInterfaces/CopyFormats.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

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
    const QORIView_var view = CopyFormat::FindTargetView(targets);
    QORIDrwEltInView_var onPart;
    const bool isFromPart = CopyFormat::IsOneOf(format, {CopyFormat::TolerancingToDrawing});
    if (ComesIntoPlane(view, reference) || (isFromPart && QORIDrwConnector_var(reference)))
      onPart = reference;
    else if (QORIsCarriedTo(FindViewEntered(access, targets), reference))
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
    QORRememberPlanes(annotation, {component ? *component * plane : plane, QORPlaneOfView(QORViewOf(connector))});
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

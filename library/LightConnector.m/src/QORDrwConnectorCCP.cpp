// What becomes of a connector that is copied and pasted.
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/generated_dimension.h"
#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/features/link_services.h"
#include "host/features/path_object.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"

namespace {

// A technological link that leads out of the document at some places, and stays inside at others.
bool LeadsInAndOut(QORDrwConnectorFeat& connector) {
  const QORISpecAttrAccess_var access = connector.GetAccess();
  const QORISpecAttrKey_var stack = connector.GetKey("_LinkStack");
  int inside = 0, outside = 0;
  // IsLinkExternal answers 0 for a link that leaves the document, and other answers count as
  // inside. Three entries answering 0, 1 and 1 give one outside and two inside, so the link is
  // mixed. Without a stack nothing is counted and the result is false.
  for (int i = 1; stack && i <= access->GetListSize(stack); ++i)
    ++(QORSpecLinkServices::IsLinkExternal(access, stack, i) == 0 ? outside : inside);
  return inside && outside;
}

// From a drawn view into another document of the same kind: the part isn't shown there.
bool LeavesItsPart(const QORISpecObject_var& source, const QORISpecObject_var& copy, const QORFormat* format) {
  const QORILinkableObject_var from = source, to = copy;
  if (!format || !from || !to) return false;
  const bool isOfDrawing = format->GetName() == "QORDrwCont" || format->GetName() == "QORZphCont";
  // Different documents with the same meta object are two documents of one kind.
  const QORDocument *before = from->GetDocument(), *after = to->GetDocument();
  // Only a connector directly below a view qualifies, as the father has to be a view itself.
  // Generative views are excluded in the return below.
  const QORIView_var view = source->GetFather();
  return isOfDrawing && before && after && before != after && before->GetMetaObject() == after->GetMetaObject() &&
         view && !QORCntrUtilities::IsDftGenerativeView(view);
}

// The view that the connector was pasted into.
QORISpecObject_var FindTargetView(const QORListValQORBaseUnknown_var* targets) {
  // Only the first target is looked at. An empty or missing list means that no view is known.
  const QORISearchObject_var path = targets && targets->Size() ? (*targets)[1] : nullptr;
  if (!path) return nullptr;
  QORIView_var view;
  const auto out = view.ReceiveAny();
  if (SUCCEEDED(path->Search(out.iid, out.object))) return view;
  QORIDrwEltInView_var element;
  const auto inView = element.ReceiveAny();
  // If the path has no view on it, an element inside a view will do, but only a drawn item or 2D
  // wireframe geometry. Its parent view is then the target.
  if (FAILED(path->Search(inView.iid, inView.object)) || !(QORIDrawItem_var(element) || QORI2DWFGeometry_var(element)))
    return nullptr;
  return element->GetParentView();
}

}  // namespace

// Corrects a pasted connector after the base class has copied it. The base's result is returned in
// each case, so none of the corrections here shows in it.
class QORDrwConnectorCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORDrwConnectorCCP, ObjectCCP_SPEC, QORCodeExtension, "DrwConnector")
 public:
  int Update(QORBaseUnknown_Associations& associations, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const int result = ObjectCCP_SPEC::Update(associations, format, targets);
    QORDrwConnectorFeat* connector = QORDrwConnectorFeat::Of(this);
    // In a container that counts as clip source the copy stays as the base class made it.
    if (!connector || QORSpecIsClipSource(connector->GetFeatContainer())) return result;
    const QORISpecObject_var copy = GetImpl(), source = associations.WasAssociatedTo(copy);
    // A mixed link can't be carried over as a whole, so the copy is deleted. The source is then
    // associated with nothing, so that it no longer leads to the deleted object. The return is
    // needed because the connector pointer belongs to that object.
    if (LeadsInAndOut(*connector)) {
      QORDftModelToolbox::DeleteSpec(copy);
      associations.AddAssociation(source, nullptr);
      return result;
    }
    // The source may be null here, if the copy has no counterpart in the associations. Only
    // connectors of the linked type are isolated.
    if (source && QORCntrUtilities::GetCntrType(copy) == DrwCntrTypeLinked && LeavesItsPart(source, copy, format))
      AnnFails(SUCCEEDED(QORCntrUtilities::Isolate(copy, nullptr)), "Internal error");
    // The order matters: CorrectProduct asks for the parent view, which CorrectView may just have
    // replaced. The connection comes last, when view and product are settled.
    CorrectView(*connector, associations, targets);
    CorrectProduct(*connector);
    if (const QORIDrwSubscriber_var subscriber = copy) subscriber->DoConnection();
    return result;
  }

 private:
  // What was annotated on the part itself follows the component that the view shows. Where that may be any of several,
  // whoever owns the connector decides.
  static void CorrectProduct(QORDrwConnectorFeat& connector) {
    const QORISpecAttrAccess_var access = connector.GetAccess();
    const QORIProduct_var product = QORDrwCtorModelToolbox::GetCtorProduct(access),
                          shown = QORCntrUtilities::FindShownProduct(connector.GetParentView(), product);
    // Written only if a different component was found. If none was, the stored product stays.
    if (shown && !(shown == product)) access->SetSpecObject(connector.GetKey(DfCntrToPrd), shown);
  }
  static void CorrectView(QORDrwConnectorFeat& connector, const QORBaseUnknown_Associations& associations,
                          const QORListValQORBaseUnknown_var* targets) {
    const QORISpecAttrAccess_var access = connector.GetAccess();
    const QORISpecObject_var father = connector.GetFather();
    // Directly below a view there is nothing to correct.
    if (QORIView_var(father)) return;
    const QORISpecObject_var stored = QORDrwCtorModelToolbox::GetCtorView(access);
    // Below imported geometry no view of its own is kept, so a stored one is cleared and no target
    // is looked for.
    if (QORIDrwImportedGeometry_var(father)) {
      if (stored) QORDrwCtorModelToolbox::SetCtorView(access, nullptr);
      return;
    }
    const QORISpecObject_var target = FindTargetView(targets);
    // A stored view that was itself pasted along with the connector is a copy and stays right. Any
    // other stored view gives way to the target, and so does a missing one.
    if (target && (!stored || !associations.WasAssociatedTo(stored)))
      QORDrwCtorModelToolbox::SetCtorView(access, target);
    // The section sketch is dropped even if the view was kept or no target was found.
    if (connector.IsValued("SectionDataSketch")) access->Unset(connector.GetKey("SectionDataSketch"));
  }
};
QOR_TIE(QORDrwConnectorCCP, QORICutAndPastable)

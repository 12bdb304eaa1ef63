/*
 * Turns a cell of a body into the access that a connector links to. ComputeLO checks the input,
 * decodes the cell and decides from the view whether the link is dynamic; ChooseLink then asks the
 * decoded access for its supports and picks one, falling back on the decoded access itself.
 */
#include "library/LightConnector.m/PublicInterfaces/CntrFactTopoSpecXq.h"

#include "host/drawing/view.h"
#include "host/features/link_services.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

HRESULT CntrFactTopoSpecXq::ChkData() const {
  if (AnnMissing(cell_) || AnnMissing(body_)) return E_UNEXPECTED;
  const QORILinkableObject_var owner = body_->GetOwner(), tool = tool_;
  const bool isCellOfBody = cell_->GetTopology() == body_->GetTopology();
  // A null tool passes, as the comparison of documents is skipped.
  const bool isInOneDocument = !tool_ || QORDbiDocumentServices::IsSameLocation(owner, tool) == S_OK;
  return AnnFails(!cell_->IsNull() && !body_->IsNull() && isCellOfBody && isInOneDocument) ? E_UNEXPECTED : S_OK;
}

namespace {

// A null access counts as 0 cells, so that ChooseLink can pass a support that wasn't found.
int CountCells(const QORIBRepAccess_var& access) { return access ? access->ListCells().Size() : 0; }

int GetOrder(const QORIBRepAccess_var& access) {
  int number = 0;
  access->GetOrderNumber(number);
  return number;
}

// The two features at an edge belong to different tools.
bool JoinsTools(const QORIBRepAccess_var& access) {
  // Without a second feature there is nothing to join, and the answer is false.
  const QORISpecObject_var first = access->GetFeature(), second = access->GetSecondFeature();
  return first && second && !(first == second) &&
         !(QORMfSymbolicLinkServices::GetFinalScopeAccess(first) ==
           QORMfSymbolicLinkServices::GetFinalScopeAccess(second));
}

}  // namespace

QORIBRepAccess_var CntrFactTopoSpecXq::ChooseLink(const QORIBRepAccess_var& decoded, const QORIView_var& view,
                                                  const QORIBasicTool_var& tool, bool dynamic) {
  if (AnnMissing(decoded)) return nullptr;
  QORUnicodeString context;
  // A failed IsUnFolded may leave "UnsetContext" in the string, so the context of the access
  // replaces it.
  if (!view || FAILED(QORCntrUtilities::IsUnFolded(view, context))) context = decoded->GetViewContext();
  const auto support = [&](unsigned flags) {
    QORIBRepAccess_var access;
    decoded->GetSupporting(flags, context, access);
    return access;
  };
  // Only without a given tool is the support confined to the same tool.
  const unsigned inTool = tool ? 0 : MfInSameToolFeatureSupport;
  if (dynamic) {
    const QORIBRepAccess_var last = support(MfDynamicFeatureSupport | MfLastFeatureSupport | inTool);
    return last ? last : decoded;
  }
  const QORIBRepAccess_var selecting = support(MfSelectingFeatureSupport | inTool);
  if (JoinsTools(decoded)) return selecting ? selecting : decoded;
  const QORIBRepAccess_var last = support(MfLastFeatureSupport | inTool);
  if (!last) return decoded;
  // Rather the one that designates fewer cells, be it only once there is more of the edge again.
  const bool isNarrower =
      CountCells(selecting) > 0 && (CountCells(selecting) < CountCells(last) || decoded->EndsAtOtherFeature());
  // With 1 cell against 2 and orders 5 against 3, the selecting one wins; with equal orders the
  // last one does. GetOrder needs an access, which the count above 0 ensures for the selecting
  // one.
  return isNarrower && GetOrder(last) < GetOrder(selecting) ? selecting : last;
}

HRESULT CntrFactTopoSpecXq::ComputeLO(QORIBRepAccess_var& access, const QORIView_var& view) const {
  if (AnnMissing(view) || AnnFails(!access)) return E_UNEXPECTED;
  if (FAILED(ChkData())) return E_FAIL;
  const QORIBRepAccess_var decoded = QORBRepDecodeCellInBody(cell_, body_);
  if (AnnMissing(decoded)) return E_UNEXPECTED;
  constexpr int ofDrawing = 0;
  // One sign of manufacturing, in the view or in the request, is enough for a selecting link.
  const bool dynamic =
      view->GetViewKind() == ofDrawing && !QORCntrTopoUtilities::IsViewExtractedByManuf(view) && !manufInProcess_;
  access = ChooseLink(decoded, view, tool_, dynamic);
  return access ? S_OK : E_FAIL;
}

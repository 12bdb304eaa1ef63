// When a connector has to be computed anew, and whom it hears of that.
#include "host/features/link_services.h"
#include "host/runtime/digest.h"
#include "host/runtime/error.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/ViewBreaks.h"

// -------------------------------------------------------------------------------------------------------------- Update

unsigned char QORDrwConnectorFeat::IsUpToDate(QORBaseUnknown_var domain) {
  // The cheap base status goes first, and a connector on a TR stops at that status, since neither
  // its documents nor its links are compared. The order matters because each later test may load
  // or set up more than the one before.
  if (!QORSpecObjectExt::IsUpToDate(domain)) return 0;
  if (IsOnTR()) return 1;
  if (!HasCntrConsistentDocIds()) return 0;
  // The watches have to exist before they are questioned. A missing link counts as up to date in
  // isSame, so without this call a connector that was never set up would pass as current.
  InitCallBacks();
  const auto isSame = [](auto& link) { return !link || link->IsUpToDate(); };
  if (isSame(productLink_) && isSame(referenceLink_)) return 1;
  // The base class has just answered that nothing is stale, so it doesn't know about the changed
  // link. The mark records it before 0 is returned.
  MarkForRebuild();
  return 0;
}

int QORDrwConnectorFeat::Update(QORBaseUnknown_var domain) {
  if (IsOnTR()) UpdateTRNameIfSo();
  const QORCntrReading reading;
  // This calls the class's own IsUpToDate, which may set up watches and mark the connector while
  // it answers. If nothing is stale, the base Update is all that runs.
  if (IsOnTR() || IsUpToDate(nullptr)) return QORSpecObjectExt::Update(domain);
  const auto update = [&] {
    // The part links are put right before InitCallBacks chooses which of them to watch. Consistent
    // links are left alone.
    CleanCntrDocIds();
    InitCallBacks();
    // The lines of the view that it is constrained with will come, and it is updated again after them.
    const QORISpecAttrKey_var key = GetKey("OnHlrForUpdate");
    const QORISpecObject_var lines = key ? GetAccess()->GetSpecObject(key) : nullptr;
    // While those lines are stale, only Build runs. The base Update and the time stamps are left
    // for the later pass, so the links are not recorded as current on the strength of old lines.
    if (lines && !lines->IsUpToDate(domain)) {
      Build();
      return;
    }
    // When the base class sees nothing stale, the cause lies in the documents or links that only
    // IsUpToDate above compares. The mark makes the rebuild known to the base Update that follows.
    if (QORSpecObjectExt::IsUpToDate(domain)) MarkForRebuild();
    // Time stamps are written only after a base Update that returned 0, and only for links that
    // can be activated. After any other result the old stamps stay.
    if (QORSpecObjectExt::Update(domain) == 0)
      for (auto* link : {&productLink_, &referenceLink_})
        if (*link && SUCCEEDED((*link)->Activate())) (*link)->SetTimeStamp();
  };
  // A failed update may leave the watches half set. RemoveCallBacks clears them with
  // areCallBacksSet_, so the next InitCallBacks starts afresh.
  if (!QORTry("update of a connector", update)) RemoveCallBacks();
  return 0;
}

HRESULT QORDrwConnectorFeat::BuildBuffers() {
  const QORISpecObject_var feature = this;
  if (AnnMissing(feature)) return E_UNEXPECTED;
  feature->Build();
  return S_OK;
}

HRESULT QORDrwConnectorFeat::ClearBuffer() {
  DropResults();
  return S_OK;
}

// The links are activated but get no time stamp here. Update does that once the connector has been
// computed from them.
HRESULT QORDrwConnectorFeat::InternalDataUpdate() {
  DropResults();
  for (auto* link : {&productLink_, &referenceLink_})
    if (*link) (*link)->Activate();
  return S_OK;
}

void QORDrwConnectorFeat::Outdate() {
  DropResults();
  SetUpToDate(0);
}

void QORDrwConnectorFeat::OutdateCells() {
  DropCells();
  SetUpToDate(0);
}

HRESULT QORDrwConnectorFeat::ChangeComponentState(int from, int to, void* context) {
  constexpr int alive = 0;
  // Only leaving state 0 removes the watches: 0 to 1 does, 1 to 2 or 1 to 0 does not. They go
  // before the base class changes the state, and a later InitCallBacks can set them again.
  if (from == alive && to != alive) RemoveCallBacks();
  return QORSpecObjectExt::ChangeComponentState(from, to, context);
}

// ------------------------------------------------------------------------------------------------------------- Changes

bool QORDrwConnectorFeat::HasChanged() {
  // The new trace replaces the old one at once, so asking twice without a change in between gives
  // false the second time. Zero means that nothing could be measured and counts as a change: 5
  // then 5 is unchanged, but 5 then 0 and 0 then 0 are both changed.
  const std::uint64_t before = std::exchange(trace_, MakeTrace());
  return !trace_ || trace_ != before;
}

// What is hidden has no lines that would tell how the breaks have moved it.
static void AddBreaks(const QORIView_var& view, QORDigest& trace) {
  for (const ViewBreak& strip : ViewBreaks(view).strips)
    for (const double value : {strip.before, strip.first.x, strip.first.y, strip.after, strip.second.x, strip.second.y})
      trace.Add(value);
}

// Everything is measured on the cells and on the lines that show them.
std::uint64_t QORDrwConnectorFeat::MakeTrace() {
  const QORIView_var view = access_ && !IsOnTR() ? GetParentView() : nullptr;
  const QORIDrwResult_var result = view;
  const QORIHlrView_var shown = result ? result->GetHlrView() : nullptr;
  if (!shown) return 0;
  const QORIProduct_var product = GetProduct();
  QORDigest trace;
  const auto addPlane = [&](const QORMathPlane& plane) {
    for (const double value : plane.GetCoordinates()) trace.Add(value);
  };
  addPlane(QORAnnMathServices::GetViewPlane(view));
  AddBreaks(view, trace);
  // A transformation enters the trace through the plane it makes of the default one, so a moved or
  // turned place gives other coordinates.
  addPlane(GetPlace() * QORMathPlane());
  if (const std::unique_ptr<QORMathTransformation> unfolding = GetUnfolding()) addPlane(*unfolding * QORMathPlane());
  for (const QORCell_var cell : located_->cells) {
    // One missing cell voids the whole trace, because a trace of the remaining cells could look
    // unchanged.
    if (!cell) return 0;
    trace.Add(cell->GetShapeTrace());
    QORListValQORIDrawItem_var items;
    shown->GetItemsOfCell(cell, product, items);
    for (const QORIDrawItem_var& item : items) {
      // The address tells when an item was replaced by another, the count when the same item was
      // modified. Addresses hold only within the running session.
      trace.Add(std::uint64_t{reinterpret_cast<std::uintptr_t>(item->GetImpl())});
      trace.Add(static_cast<std::uint64_t>(item->GetModificationCount()));
    }
  }
  return trace.Get();
}

// ----------------------------------------------------------------------------------------------------------- Listeners

const char* QORDrwConnectorFeat::GetMainLink() {
  // The order is the priority: with both a tool and a geometry link set, the tool wins.
  for (const char* name : {DfCntrTool, DfCntrToGeom, DfCntrToFeat})
    if (IsValued(name)) return name;
  return nullptr;
}

QORISpecAttrKey_var QORDrwConnectorFeat::GetMainKeyForListenerOnReference() {
  const char* const link = GetMainLink();
  return link ? GetKey(link) : nullptr;
}

unsigned char QORDrwConnectorFeat::UsePrdLinkForUpdateStatus() {
  if (!IsValued(DfCntrToPrd)) return 0;
  const QORISpecAttrKey_var main = GetMainKeyForListenerOnReference();
  // The product is watched only beside a main link that is not external, or when there is no main
  // link. With an external one the reference link alone gives the status.
  return !main || QORSpecLinkServices::IsLinkExternal(GetAccess(), main, 0) == 0;
}

// A null link: nothing is watched. False: it has to be tried again.
bool QORDrwConnectorFeat::Watch(std::optional<WatchedLink>& watched, const char* link, const char* timeStamp) {
  // A watch belongs to one link. When the main link moves from geometry to tool, the old watch is
  // dropped and a new one made; otherwise the present one is activated again.
  if (watched && watched->GetLink() != link) watched.reset();
  if (!link) return true;
  if (!watched) watched.emplace(*this, link, timeStamp);
  return SUCCEEDED(watched->Activate());
}

void QORDrwConnectorFeat::InitCallBacks() {
  if (areCallBacksSet_) return;
  const QORIDrwSubscriber_var subscriber = this;
  if (subscriber && !subscriber->IsConnected()) return;
  const char* main = GetMainLink();
  // A legacy model link is not watched as a reference. Watch then gets null and reports success,
  // so this alone doesn't cause another try.
  if (main && IsLegacyModelLink(GetAccess(), GetKey(main))) main = nullptr;
  const bool isProductSet =
      Watch(productLink_, UsePrdLinkForUpdateStatus() ? DfCntrToPrd : nullptr, "TimeStampProduct");
  const bool isReferenceSet = Watch(referenceLink_, main, "TimeStampRef3D");
  // Both watches are tried before the results are combined, so a failure of the first doesn't keep
  // the second from being set. If either fails, the flag stays false and the next call tries
  // again.
  areCallBacksSet_ = isProductSet && isReferenceSet;
  // A detail, a break or a section may show another piece of what stayed as it is.
  const QORIDrwResult_var result = lines_ ? nullptr : GetParentView();
  if (result) lines_ = result->GetHlrView();
  // Kept in lines_ so that RemoveCallBacks takes out the very object that was added, and so that a
  // repeated call doesn't add it twice.
  if (result && lines_) QORSpecAddINExternal(this, lines_);
}

void QORDrwConnectorFeat::ValueChanged(const QORISpecAttrKey_var& key) {
  if (isNoting_) return;
  // Stored answers such as that of HasCntrConsistentDocIds may rest on the changed attribute, so
  // they are emptied whichever key it was. A watch is told only of its own key.
  if (Answers* answers = GetAnswers()) {
    answers->stored = {};
    answers->targetState.reset();
  }
  for (auto* link : {&productLink_, &referenceLink_})
    if (*link && (*link)->GetKey() == key) (*link)->LinkChanged();
}

void QORDrwConnectorFeat::RemoveCallBacks() {
  productLink_.reset();
  referenceLink_.reset();
  areCallBacksSet_ = false;
  if (lines_) QORSpecRemoveINExternal(this, lines_);
  lines_ = nullptr;
  DropResults();
}

HRESULT QORDrwConnectorFeat::GetProdTS(const QORIProduct_var& product, int* stamp) {
  const QORISpecObject_var feature = product;
  if (AnnMissing(stamp) || AnnMissing(feature)) return E_UNEXPECTED;
  const QORIView_var view = GetParentView();
  const QORIDftGenData_var generation = view ? view->GetGenerationData() : nullptr;
  // The stamp kept by the view's generation data has priority. Without a view, without that data
  // or when it has no stamp for the product, the product's own update stamp serves.
  if (generation && SUCCEEDED(generation->GetProductStamp(product, stamp))) return S_OK;
  *stamp = feature->GetUpdateStamp();
  return S_OK;
}

// ----------------------------------------------------------------------------------------------------------- Documents

unsigned char QORDrwConnectorFeat::HasCntrConsistentDocIds() {
  return Recall(&Answers::Stored::hasConsistentDocIds, [this] { return FindConsistentDocIds(); });
}

bool QORDrwConnectorFeat::FindConsistentDocIds() {
  const QORISpecAttrAccess_var access = GetAccess();
  const QORIProduct_var product = GetProduct();
  // True also means that there is nothing to put right: no product, a single document, or
  // restoring switched off.
  if (!product || Has(CntrOneDocument) || !GetAutoRestoreIntegrityMode()) return true;
  QORIDocId_var reference;
  for (const char* name : {DfCntrToGeom, DfCntrTool, DfCntrToFeat}) {
    const QORISpecAttrKey_var key = GetKey(name);
    if (!key || !access->IsValued(key) || QORSpecLinkServices::IsLinkExternal(access, key, 0) != 0) continue;
    // The product's document is looked up once, for the first link that needs it. If it can't be
    // found there is nothing to compare with, and the links count as consistent.
    if (!reference && FAILED(QORCntrUtilities::GetRefDocIdFromPrdInstance(product, reference))) return true;
    QORIDocId_var pointed;
    if (SUCCEEDED(QORSpecLinkServices::GetPointedDocId(access, key, pointed)) && pointed &&
        !QORDocIdServices::AreEqual(pointed, reference))
      return false;
  }
  return true;
}

QORProductLinks QORDrwConnectorFeat::GetPartLinks() {
  return {this, DfCntrToPrd, {DfCntrToGeom, DfCntrTool, DfCntrToFeat}};
}

HRESULT QORDrwConnectorFeat::CleanCntrDocIds() {
  if (HasCntrConsistentDocIds()) return S_FALSE;
  if (AnnFails(GetPartLinks().Follow())) return E_FAIL;
  // Results found through the former links are dropped, and the watches activated on the new ones.
  return InternalDataUpdate();
}

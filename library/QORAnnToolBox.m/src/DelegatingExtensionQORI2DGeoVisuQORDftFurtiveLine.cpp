// Lets the delegate of a transient line show it in the line's place.
#include "host/drawing/representation.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDftFurtiveGeometry.h"

namespace {

// The handle stays null when no delegate answering QORI2DGeoVisu is found for the line.
QORI2DGeoVisu_var FindDelegate(QORBaseUnknown* line) {
  QORI2DGeoVisu_var delegate;
  const auto out = delegate.ReceiveAny();
  QORDelegation::canDelegate("QORDftFurtiveLine", line, out.object, out.iid);
  return delegate;
}

// Condition named in the class declaration: 1 only when a delegate can be found. That is what lets
// Delegate() dereference its handle without a test.
int HasDelegate(QORBaseUnknown* line) { return FindDelegate(line) ? 1 : 0; }

}  // namespace

class DelegatingExtensionQORI2DGeoVisuQORDftFurtiveLine : public QORImplements<QORI2DGeoVisu> {
  QOR_CLASS(DelegatingExtensionQORI2DGeoVisuQORDftFurtiveLine, QORI2DGeoVisu, QORDataExtension,
            {"QORDftFurtiveLine", HasDelegate})
 public:
  // A request for IID_QORInterfaceOnDelegate gets the delegate itself instead of this extension.
  // Every other request, and a null output, goes to the base class.
  HRESULT QueryInterface(const IID& iid, void** out) override {
    if (!out || !(iid == IID_QORInterfaceOnDelegate)) return QORBaseUnknown::QueryInterface(iid, out);
    QORI2DGeoVisu* delegate = &Delegate();
    // The caller receives a raw pointer and releases it, so it needs a reference of its own beside
    // the one in delegate_.
    delegate->AddRef();
    *out = delegate;
    return S_OK;
  }

  QORRep* BuildNewRep() override { return Delegate().BuildNewRep(); }
  QORRep* GiveRep() override { return Delegate().GiveRep(); }
  QORRep* GiveContextualRep() override { return Delegate().GiveContextualRep(); }
  HRESULT ModifyRep(const QORNotification& notification, QORRep* rep) override {
    return Delegate().ModifyRep(notification, rep);
  }
  void UnreferenceRep(QORRep* rep) override { Delegate().UnreferenceRep(rep); }
  HRESULT BuildRepPath(void* path) override { return Delegate().BuildRepPath(path); }
  HRESULT BuildHighlightLook(void* look) override { return Delegate().BuildHighlightLook(look); }
  HRESULT DecodeGraphic(void* pick) override { return Delegate().DecodeGraphic(pick); }
  QORRep* GetRep() override { return Delegate().GetRep(); }
  int IsHighlightValid(void* look) override { return Delegate().IsHighlightValid(look); }
  void SetVisuRep(QORRep* rep) override { Delegate().SetVisuRep(rep); }
  void SetRepNotUpToDate() override { Delegate().SetRepNotUpToDate(); }
  int IsRepUpToDate() override { return Delegate().IsRepUpToDate(); }

 private:
  // The line holds its delegate as long as it lives, and so does this extension what it found.
  QORI2DGeoVisu& Delegate() {
    // Looked up at the first call and then kept. The handle has to be a member: the reference
    // returned here would otherwise outlive the temporary handle that FindDelegate answers.
    if (!delegate_) delegate_ = FindDelegate(GetImpl());
    return *delegate_;
  }
  QORI2DGeoVisu_var delegate_;
};
QOR_BOA(DelegatingExtensionQORI2DGeoVisuQORDftFurtiveLine, QORI2DGeoVisu)

// Copy and paste of dimension systems: one is copied with all that its members need, or not at all.
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/drawing/visualization.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnError.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationCCPAdapter.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwElementAdapter.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMembership.h"

// ------------------------------------------------------------------------------------------------------------- Copied

class QORDrwDimSystemCCP : public QORDrwAnnotationCCPAdapter {
  QOR_CLASS(QORDrwDimSystemCCP, ObjectCCP_SPEC, QORInterfaceExtension, "DrwDimSystem")

 public:
  // The members stand as those of the original do, also one that was put aside.
  HRESULT DoPostProcessUpdate(QORBaseUnknown_Associations&, const QORFormat*, QORListValQORBaseUnknown_var*,
                              int) override {
    QORISpecObject_var(GetImpl())->SetUpToDate(1);
    return S_OK;
  }
  // A part takes the members one by one.
  int GetObjectsToExtract(QORListValQORBaseUnknown_var& objects, const QORFormat* format) const override;
  // Puts what the members need before the system. Takes the system out when one of them can't be copied.
  HRESULT DoPostProcessBoundaryExtract(QORListValQORBaseUnknown_var& boundary,
                                       const QORListValQORBaseUnknown_var* objects, const QORFormat* format,
                                       int inClipboard) const override;
  HRESULT DoIsolate() override { return S_OK; }  // the members isolate themselves
};
QOR_BOA(QORDrwDimSystemCCP, QORICutAndPastable)

int QORDrwDimSystemCCP::GetObjectsToExtract(QORListValQORBaseUnknown_var& objects, const QORFormat* format) const {
  constexpr int itself = 1, others = 0;
  const QORIDrwDimSystem_var system = GetImpl();
  if (AnnMissing(format) || AnnMissing(system)) return E_UNEXPECTED;
  // On the way into the clipboard, this format only tells that it comes from a part. It may go into a drawing.
  const bool isLeaving = QORSpecIsClipSource(QORISpecObject_var(GetImpl())->GetFeatContainer());
  if (!format->Match("QORPrtCont") || !isLeaving) return itself;
  system->GetDimensions(objects);
  return others;
}

HRESULT QORDrwDimSystemCCP::DoPostProcessBoundaryExtract(QORListValQORBaseUnknown_var& boundary,
                                                         const QORListValQORBaseUnknown_var* objects,
                                                         const QORFormat* format, int) const {
  const QORIDrwDimSystem_var sys = GetImpl();
  ANN_CHECK(sys);
  QORListValQORBaseUnknown_var members, needed, extracted = boundary;
  sys->GetDimensions(members);
  for (const QORBaseUnknown_var& member : members) {
    const QORICutAndPastable_var copyable = member;
    if (!copyable) continue;
    if (!copyable->BoundaryExtract(extracted, objects, format) || !extracted.Locate(member)) {
      RemoveEltFromBoundary(GetImpl(), boundary);
      return S_OK;
    }
  }
  for (int i = extracted.Size(); i > boundary.Size(); --i)
    if (!QORIDrwDimDimension_var(extracted[i])) needed.Append(extracted[i]);
  needed.Append(boundary);
  boundary = needed;
  boundary.RemoveDuplicates();
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------- Pasted

class QORDrwDimSystemElement : public QORDrwElementAdapter {
  QOR_CLASS(QORDrwDimSystemElement, QORIDrwElement, QORInterfaceExtension, "DrwDimSystem")

 public:
  // A member that can't live there is left out; so is the system when none is left.
  void AdjustForPaste(QORISpecObject_var& target) override;
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var&) override {
    return E_NOTIMPL;
  }
};
QOR_BOA(QORDrwDimSystemElement, QORIDrwElement)

namespace {

// False: it was refused, which the user has been told.
bool Adjust(const QORBaseUnknown_var& member, QORISpecObject_var& target) {
  const QORIDrwElement_var element = member;
  try {
    if (element) element->AdjustForPaste(target);
    return true;
  } catch (const QORError::ThrowSmartPtr&) {
    (new QORAnnError("Unpastable Dimension", "QORDrwError", DrwErrorShow))->ThrowOrShow(__FILE__, __LINE__);
    return false;
  }
}

}  // namespace

void QORDrwDimSystemElement::AdjustForPaste(QORISpecObject_var& target) {
  const QORISpecObject_var sysSO = GetImpl();
  const QORIDrwDimSystem_var sys = GetImpl();
  ANN_CHECK(sysSO);
  ANN_CHECK(sys);
  const QORIView_var view = GetViewFromTarget(target);
  if (AnnMissing(view)) return;
  const QORIDrwAnnotationHolder_var holder = view->GetAnnotationHolder();
  if (!holder) return;
  holder->Add(sysSO);
  QORDfsVisuEventsToolbox::Connect(holder, sysSO);

  QORListValQORBaseUnknown_var members, refused;
  sys->GetDimensions(members);
  for (const QORBaseUnknown_var& member : members)
    if (!Adjust(member, target)) refused.Append(member);
  // When one goes, the others are brought up to date: by then all must have been asked.
  for (const QORBaseUnknown_var& member : refused) QORDftModelToolbox::DeleteSpec(member);
  if (members.Size() && members.Size() == refused.Size())
    (new QORAnnError("Unpastable Dimension"))->ThrowOrShow(__FILE__, __LINE__);
  LineUpForScale(sys);
  QORDfsVisuEventsToolbox::DispatchCreate(sysSO, holder);
}

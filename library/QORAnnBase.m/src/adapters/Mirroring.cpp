// How annotations are mirrored, on their own or as members of a group.
#include "host/runtime/is_there.h"
#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QOREDftMirroringAxis.h"

// Keeps the mirror mode of an annotation, 0 until one is set; nothing here applies it.
class QOREDrwAnnotAnnMirrorable : public QORImplements<QORIAnnMirrorable> {
  QOR_CLASS(QOREDrwAnnotAnnMirrorable, QORIAnnMirrorable, QORDataExtension, "DrwAnnotationComponent")
 public:
  HRESULT SetMirrorMode(int mode) override {
    // A refused mode leaves the former one in place.
    if (AnnFails(mode >= 0 && mode <= 4, "Invalid mirror mode!")) return E_INVALIDARG;
    mode_ = mode;
    return S_OK;
  }
  HRESULT GetMirrorMode(int& mode) override {
    mode = mode_;
    return S_OK;
  }

 private:
  int mode_ = 0;
};
QOR_BOA(QOREDrwAnnotAnnMirrorable, QORIAnnMirrorable)

class QOREDftMirroringGroupMaster : public QORImplements<QORIDftMirroringGroupMaster> {
  // Remembers the master of the group that an annotation is mirrored with, which GetMirroringAxes
  // asks for.
  QOR_CLASS(QOREDftMirroringGroupMaster, QORBaseUnknown, QORDataExtension, "DrwAnnotationComponent")
 public:
  HRESULT SetGroupMaster(IUnknown* master) override {
    if (QORIsGone(master)) return E_INVALIDARG;
    master_ = master;
    return S_OK;
  }
  HRESULT GetGroupMaster(IUnknown** master) override {
    if (!master) return E_INVALIDARG;
    *master = master_;
    // The caller's pointer has been set to null by now, so it holds no stale value after the
    // failure.
    if (!master_) return E_FAIL;
    // The caller gets a reference of its own and has to release it.
    master_->AddRef();
    return S_OK;
  }

 private:
  QORVar<IUnknown> master_;
};
QOR_TIE(QOREDftMirroringGroupMaster, QORIDftMirroringGroupMaster)

HRESULT QOREDftMirroringAxis::GetMirroringAxes(double axis1[4], double axis2[4], QORMathPoint2D& centre) {
  QORVar<IUnknown> master;
  const QORIDftMirroringGroupMaster_var group = GetImpl();
  // GetGroupMaster fails while no master is set. That is the normal case of an annotation on its
  // own, so its failure lets the work go on.
  if (group && SUCCEEDED(group->GetGroupMaster(master.Receive())) && master) return E_FAIL;
  const QORIDrwAnnotationComponent_var component = GetImpl();
  if (!component) return E_FAIL;
  QORMathPoint2D lowerLeft, lowerRight, upperLeft, upperRight;
  component->GetTextBox(lowerLeft, lowerRight, upperLeft, upperRight);
  const auto middle = [](const QORMathPoint2D& a, const QORMathPoint2D& b) { return a + 0.5 * (b - a); };
  // Each axis holds x and y of its start, then those of its end, hence the + 2. A box from (0, 0)
  // to (10, 4) gives axis1 from (0, 2) to (10, 2), axis2 from (5, 0) to (5, 4), and the centre (5,
  // 2).
  middle(lowerLeft, upperLeft).GetCoord(axis1);
  middle(lowerRight, upperRight).GetCoord(axis1 + 2);
  middle(lowerLeft, lowerRight).GetCoord(axis2);
  middle(upperLeft, upperRight).GetCoord(axis2 + 2);
  centre = middle(lowerLeft, upperRight);
  return S_OK;
}
QOR_TIE(QOREDftMirroringAxis, QORIDftMirroringAxis)

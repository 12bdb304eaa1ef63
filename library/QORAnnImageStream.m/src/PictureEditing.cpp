// What users do to pictures: changes that the display hears of, and copies.
#include "host/drawing/visualization.h"
#include "interfaces/pictures.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnBasicCCPAdapter.h"

// Hands every operation on to the picture.
class QOREImageStreamEditor : public QORImplements<QORIAnnImageStreamEditor> {
  // Raster and vector pictures share this editor, because the calls go through the common
  // interface and reach whichever implementation the object has.
  QOR_CLASS(QOREImageStreamEditor, QORIAnnImageStreamEditor, QORInterfaceExtension, "AnnRasterImageStream",
            "AnnVectorImageStream")
  using Stream = QORIAnnImageStream;

 public:
  // Setters go through Change, which also tells the display, and getters go through Ask, which
  // doesn't.
  HRESULT SetImageStream(QORBaseUnknown* picture) override { return Change(&Stream::SetImageStream, picture); }
  HRESULT GetImageStream(QORBaseUnknown_var& picture) override { return Ask(&Stream::GetImageStream, picture); }
  HRESULT SetImageFormat(int format) override { return Change(&Stream::SetImageFormat, format); }
  HRESULT GetImageFormat(int& format) override { return Ask(&Stream::GetImageFormat, format); }
  HRESULT GetSize(double& width, double& height) override { return Ask(&Stream::GetSize, width, height); }
  HRESULT SetCrops(double left, double right, double top, double bottom) override {
    return Change(&Stream::SetCrops, left, right, top, bottom);
  }
  HRESULT GetCrops(double& left, double& right, double& top, double& bottom) override {
    return Ask(&Stream::GetCrops, left, right, top, bottom);
  }
  HRESULT SetScales(double horizontal, double vertical) override {
    return Change(&Stream::SetScales, horizontal, vertical);
  }
  HRESULT GetScales(double& horizontal, double& vertical) override {
    return Ask(&Stream::GetScales, horizontal, vertical);
  }
  HRESULT ReservedEdit() override { return Change(&Stream::ReservedEdit); }
  HRESULT SetStretchMode(unsigned char flag) override { return Change(&Stream::SetStretchMode, flag); }
  HRESULT GetStretchMode(unsigned char& flag) override { return Ask(&Stream::GetStretchMode, flag); }
  HRESULT SetLockRatio(unsigned char flag) override { return Change(&Stream::SetLockRatio, flag); }
  HRESULT GetLockRatio(unsigned char& flag) override { return Ask(&Stream::GetLockRatio, flag); }

 private:
  // The arguments are taken by reference, so a getter fills the caller's own variables. The
  // picture is looked up anew at each call; without one the answer is E_UNEXPECTED and those
  // variables stay as they were.
  template <class Operation, class... Arguments>
  HRESULT Ask(Operation operation, Arguments&... arguments) {
    const QORIAnnImageStream_var stream = GetImpl();
    return AnnMissing(stream) ? E_UNEXPECTED : (static_cast<Stream*>(stream)->*operation)(arguments...);
  }
  // A refused change is told, too.
  template <class Operation, class... Arguments>
  HRESULT Change(Operation operation, Arguments... arguments) {
    // The arguments came in by value, so Ask binds its references to the local copies.
    const HRESULT result = Ask(operation, arguments...);
    // A setter that writes several properties can fail halfway: when SetCrops can't store the
    // third crop, the first two have already changed. The result alone therefore can't tell
    // whether the picture has to be drawn again. An object without the picture interface tells
    // nobody.
    if (QORIAnnImageStream_var(GetImpl())) QORDfsVisuEventsToolbox::DispatchModify(GetImpl());
    return result;
  }
};
QOR_BOA(QOREImageStreamEditor, QORIAnnImageStreamEditor)

// A copy is shown with the annotation that owns it.
class QOREImageStreamCCP : public QORAnnBasicCCPAdapter {
  QOR_CLASS(QOREImageStreamCCP, QORICutAndPastable, QORInterfaceExtension, "AnnRasterImageStream",
            "AnnVectorImageStream")

 public:
  // A copy that goes into the clipboard is left unconnected. Otherwise a missing picture yields a
  // null father, so the one check on the father covers both cases.
  void DoAfterUpdate(bool inClipboard) override {
    if (inClipboard) return;
    const QORISpecObject_var picture = GetImpl();
    const QORISpecObject_var father = picture ? picture->GetFather() : nullptr;
    // There is no result to return, so a failed connection is reported and the copy stays.
    if (!AnnMissing(father)) AnnFails(SUCCEEDED(QORDfsVisuEventsToolbox::Connect(father, picture)));
  }
};
QOR_BOA(QOREImageStreamCCP, QORICutAndPastable)

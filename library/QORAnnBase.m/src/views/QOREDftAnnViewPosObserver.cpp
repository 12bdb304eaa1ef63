#include "host/features/spec_object.h"
#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// Annotations follow their view when it is moved, turned or scaled on the sheet.
class QOREDftAnnViewPosObserver : public QORImplements<QORIDftViewPositioningObserver> {
  QOR_CLASS(QOREDftAnnViewPosObserver, QORIDftViewPositioningObserver, QORInterfaceExtension, "DrwAnnotationComponent")
 public:
  void AfterViewPositioned() override {
    const QORISpecObject_var annotation = GetImpl();
    if (!AnnMissing(annotation)) annotation->Build();
  }
};
QOR_BOA(QOREDftAnnViewPosObserver, QORIDftViewPositioningObserver)

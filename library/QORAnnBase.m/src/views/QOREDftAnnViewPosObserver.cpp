#include "host/features/spec_object.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "library/QORAnnBase.m/LocalInterfaces/QORDrwYqRebuild.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// Annotations follow their view when it is moved, turned or scaled on the sheet.
class QOREDftAnnViewPosObserver : public QORImplements<QORIDftViewPositioningObserver> {
  QOR_CLASS(QOREDftAnnViewPosObserver, QORIDftViewPositioningObserver, QORInterfaceExtension, "DrwAnnotationComponent")
 public:
  void AfterViewPositioned() override {
    const QORISpecObject_var annotation = GetImpl();
    if (AnnMissing(annotation)) return;
    // What the part has become, the view doesn't show yet: until the update, a dimension stays beside what is shown.
    const QORIDrwDimDimensionMdl_var dimension = annotation;
    if (dimension && !annotation->IsUpToDate(nullptr))
      dimension->Build(DrwOriginProperty);
    else
      DrawOutsideOfUpdate(annotation);
  }
};
QOR_BOA(QOREDftAnnViewPosObserver, QORIDftViewPositioningObserver)

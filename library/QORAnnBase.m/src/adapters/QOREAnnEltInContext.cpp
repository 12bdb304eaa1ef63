/*
 * Answers the question for the presentation context of an element in a drawing with the element's
 * parent view.
 */
#include "host/drawing/view.h"
#include "interfaces/view_context.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// Whatever is shown in a view is presented as the view is.
class QOREAnnEltInContext : public QORImplements<QORIAnnEltInContext> {
  // Only types named here get this extension. A new type also has to offer QORIDrwEltInView, or
  // GetPresentationContext ends in E_UNEXPECTED.
  QOR_CLASS(QOREAnnEltInContext, QORIAnnEltInContext, QORDataExtension, "QORDrwItemCurve", "QORDrwItemEllipse",
            "QORDrwItemCircle", "QORDrwItemLine", "QORDrwItemPoint", "QOREarlyGenItem", "QOREarlyGenPoint",
            "QOREarlyHRVStabilizer", "DrwGenHybridItem", "HlrViewFeat", "QOREarlyGenShape", "QORDrwBagOfItems",
            "DrwConnector", "QORQVDText", "QORQVDFlagNote", "QORQVDRoughness", "QORQVDWeld", "QORQVDNoa",
            "QORQVDNonSemanticDatum", "QORQVDNonSemanticGDT", "QORQVDNonSemanticTarget", "QORQVDNonSemanticDimension",
            "QORQVDDatum", "QORQVDTarget", "QORQVDDimension", "QORQVDToleranceWithoutDRF", "QORQVDToleranceWithDRF",
            "QORQVDBasicDim", "QORQVDCoordDim", "QORDrwActivViewCstrLineEarly", "QORPathObject", "SketchElement",
            "DrwAxisLine", "DrwDetail", "DrwCenterLine", "ConstraintDYS", "ConstraintHYB", "DrwDressUp", "DrwAreaFill",
            "DrwPicture", "DrwOleSite", "2DFixTogether", "DrwAnnotation")

 public:
  HRESULT GetPresentationContext(QORIAnn2DPresentationContext_var& context) override {
    const QORIDrwEltInView_var inView = GetImpl();
    if (AnnMissing(inView)) return E_UNEXPECTED;
    // The assignment asks the parent view for the context interface. A null context therefore
    // means that there is no parent view or that it lacks this interface, and both give E_FAIL.
    context = inView->GetParentView();
    return context ? S_OK : E_FAIL;
  }
};
QOR_BOA(QOREAnnEltInContext, QORIAnnEltInContext)

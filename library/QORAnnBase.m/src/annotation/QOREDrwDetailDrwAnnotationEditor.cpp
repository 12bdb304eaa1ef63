/*
 * Hands annotation commands two fixed lists of integer codes for a DrwDetail object, whatever
 * object is passed in.
 */
#include "host/runtime/list.h"
#include "interfaces/annotation.h"

// What annotation commands may do inside a 2D detail.
class QOREDrwDetailDrwAnnotationEditor : public QORImplements<QORIDrwAnnotationEditor> {
  QOR_CLASS(QOREDrwDetailDrwAnnotationEditor, QORIDrwAnnotationEditor, QORInterfaceExtension, "DrwDetail")

 public:
  HRESULT ListFirstCodes(QORBaseUnknown*, QORRawCollint& codes) override {
    // The codes are added to the caller's list, which isn't emptied first.
    codes.Append({0, 14, 15, 16, 17, 32, 18, 19, 20, 21, 22, 23, 24, 25, 30, 31, 1, 2});
    return S_OK;
  }
  HRESULT ListSecondCodes(QORBaseUnknown*, QORRawCollint& codes) override {
    codes.Append({0, 1, 2, 3, 4, 5, 6, 7, 8});
    return S_OK;
  }
};
QOR_BOA(QOREDrwDetailDrwAnnotationEditor, QORIDrwAnnotationEditor)

#include "library/QORAnnPKZ.m/PublicInterfaces/QORDftAnnotationAdapter.h"

// The place and angle of any annotation for other applications.
class QOREDftAnnotation : public QORDftAnnotationAdapter {
  QOR_CLASS(QOREDftAnnotation, QORBaseUnknown, QORCodeExtension, "DrwAnnotation")
};
QOR_TIE(QOREDftAnnotation, QORIDftAnnotation)

#include "library/QORAnnYqContainer.m/PublicInterfaces/QORAnnotationStandardResetModif.h"

class QORAnnotationStandardResetModifMarshal : public LegacyContainerModifMarshal<QORAnnotationStandardResetModif> {
  QOR_CLASS(QORAnnotationStandardResetModifMarshal, QORBaseUnknown, QORCodeExtension, "QORAnnotationStandardResetModif")
};
QOR_TIE(QORAnnotationStandardResetModifMarshal, QORMarshallableCorba)

// A log may bring a record back before one was ever made here.
[[maybe_unused]] static const QORMetaClass* const isDeclared = QORAnnotationStandardResetModif::MetaObject();

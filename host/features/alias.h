// The alias of a feature: stored on it once it was set, until then its name. Base of the classes that answer QORIAlias.
#pragma once

#include "interfaces/annotation.h"

class QOREOsmAlias : public QORImplements<QORIAlias> {
  QOR_CLASS(QOREOsmAlias, QORBaseUnknown, QORCodeExtension)
 public:
  void SetAlias(const QORUnicodeString& alias) override;
  QORUnicodeString GetAlias() override;
};

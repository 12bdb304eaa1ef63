// The root of the geometry wrappers: small values, 2D and 3D, that the analysis, the dimension experts and the
// connectors hand to each other. Copied by value, and deleted by whoever holds them.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"

class QORAnnGeoObject {
  QOR_PLAIN_CLASS(QORAnnGeoObject, void)
 public:
  explicit QORAnnGeoObject(const QORAnnConfiguration& configuration) : configuration_(configuration) {}
  QORAnnGeoObject(const QORAnnGeoObject&) = default;
  QORAnnGeoObject& operator=(const QORAnnGeoObject&) = default;
  virtual ~QORAnnGeoObject() = default;

  virtual HRESULT GetAnnConfig(QORAnnConfiguration& configuration) const {
    configuration = configuration_;
    return S_OK;
  }

 protected:
  const QORAnnConfiguration& Configuration() const { return configuration_; }

 private:
  QORAnnConfiguration configuration_;
};

// Whether an object is of exactly that class: a derived one never passes for its base.
template <class Class>
bool AnnIsExactly(const QORAnnGeoObject* object) {
  return object && object->GetMetaObject() == Class::MetaObject();
}

/*
 * Shares one modeler container among its members: the first Join creates it and the last Leave
 * closes it.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSharedContainer.h"

#include "host/modeler/factory.h"
#include "host/runtime/system.h"

void QORAnnSharedContainer::Join() {
  ++members_;
  if (factory_) return;
  QORGeoFactory_var made = QORCreatePXMContainer(0.001);
  factory_ = made;
  // The local handle gives up its reference on return; this one keeps the container until Close
  // releases it.
  if (factory_) factory_->AddRef();
  if (!isExitKnown_) QORCGAMEM_BeforeExit(atExit_);
  isExitKnown_ = true;
}

void QORAnnSharedContainer::Leave() {
  if (--members_ == 0) Close();
}

void QORAnnSharedContainer::Close() {
  if (!factory_) return;
  QORClosePXMContainer(factory_);
  factory_->Release();
  factory_ = nullptr;
}

QORAnnSharedContainer::operator QORGeoFactory_var() const { return factory_; }

// Makes picture features. Placing a new one is left to the caller: it starts at the origin of the view that it is put
// into, so one that is to stand elsewhere gets a view of its own there.
#pragma once

#include "host/features/spec_object.h"

class QORAnnImageStreamFactory {
 protected:
  QORAnnImageStreamFactory(QORIContainer* container, const char* type);
  // E_UNEXPECTED, and nothing is left behind: no picture of this kind, or no container.
  HRESULT CreateImageStream(QORBaseUnknown* picture, QORBaseUnknown_var& feature) const;

 private:
  QORIContainer_var container_;
  const char* type_;
};

class QORAnnRasterImageStreamFactory : QORAnnImageStreamFactory {
 public:
  explicit QORAnnRasterImageStreamFactory(QORIContainer* container)
      : QORAnnImageStreamFactory(container, "AnnRasterImageStream") {}
  HRESULT CreateRasterImage(QORBaseUnknown* pixels, QORBaseUnknown_var& feature) const {
    return CreateImageStream(pixels, feature);
  }
};

class QORAnnVectorImageStreamFactory : QORAnnImageStreamFactory {
 public:
  explicit QORAnnVectorImageStreamFactory(QORIContainer* container)
      : QORAnnImageStreamFactory(container, "AnnVectorImageStream") {}
  HRESULT CreateVectorImage(QORBaseUnknown* lines, QORBaseUnknown_var& feature) const {
    return CreateImageStream(lines, feature);
  }
};

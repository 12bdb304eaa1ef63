// Pictures of a drawing: their data, their size, and what is cut off.
#pragma once

#include "interfaces/types.h"

// The operations that a picture and its editor have in common.
template <class Itf>
class QORAnnPictureStream : public QORInterface<Itf> {
 public:
  // Pixels for a raster picture, vector data for a vector picture.
  virtual HRESULT SetImageStream(QORBaseUnknown* picture) = 0;
  virtual HRESULT GetImageStream(QORBaseUnknown_var& picture) = 0;  // new
  virtual HRESULT SetImageFormat(int format) = 0;                   // raster: 1, or 3 to begin with; vector: 2
  virtual HRESULT GetImageFormat(int& format) = 0;
  virtual HRESULT GetSize(double& width, double& height) = 0;
  // Cut off on each side, in percent.
  virtual HRESULT SetCrops(double left, double right, double top, double bottom) = 0;
  virtual HRESULT GetCrops(double& left, double& right, double& top, double& bottom) = 0;
  virtual HRESULT SetScales(double horizontal, double vertical) = 0;  // in percent
  virtual HRESULT GetScales(double& horizontal, double& vertical) = 0;
  virtual HRESULT ReservedEdit() { return E_NOTIMPL; }
  virtual HRESULT SetStretchMode(unsigned char flag) = 0;
  virtual HRESULT GetStretchMode(unsigned char& flag) = 0;
  virtual HRESULT SetLockRatio(unsigned char flag) = 0;
  virtual HRESULT GetLockRatio(unsigned char& flag) = 0;
};

QOR_INTERFACE(QORIAnnImageStream)
class QORIAnnImageStream : public QORAnnPictureStream<QORIAnnImageStream> {};
QOR_INTERFACE(QORIAnnRasterImageStream)
class QORIAnnRasterImageStream : public QORInterface<QORIAnnRasterImageStream, QORIAnnImageStream> {};
QOR_INTERFACE(QORIAnnVectorImageStream)
class QORIAnnVectorImageStream : public QORInterface<QORIAnnVectorImageStream, QORIAnnImageStream> {};

// The same, but each change is told to the display.
QOR_INTERFACE(QORIAnnImageStreamEditor, "{BA97818A-B00F-40B7-890E-AE08F038EE74}")
class QORIAnnImageStreamEditor : public QORAnnPictureStream<QORIAnnImageStreamEditor> {};

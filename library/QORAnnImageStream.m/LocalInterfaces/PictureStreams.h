// Pictures of a drawing: a raster picture holds pixels, a vector picture lines. Everything about a picture stands in
// named properties of its feature; one that was never set reads as its default.
#pragma once

#include "host/drawing/pictures.h"
#include "host/runtime/value.h"
#include "interfaces/pictures.h"

class QORAnnImageStreamAdapter : public QORImplements<QORIAnnImageStream> {
  QOR_CLASS(QORAnnImageStreamAdapter, QORBaseUnknown, QORImplementation)

 public:
  // Stored in the format that is set. E_INVALIDARG, and nothing changes: it is no picture of this kind, or an empty
  // one.
  HRESULT SetImageStream(QORBaseUnknown* picture) override;
  HRESULT GetImageStream(
      QORBaseUnknown_var& picture) override;    // E_UNEXPECTED and null: there is none, or it is damaged
  HRESULT SetImageFormat(int format) override;  // counts for the next picture
  HRESULT GetImageFormat(int& format) override;
  HRESULT GetSize(double& width, double& height) override;                          // natural, in millimetres
  HRESULT SetCrops(double left, double right, double top, double bottom) override;  // from 0 to below 100
  HRESULT GetCrops(double& left, double& right, double& top, double& bottom) override;
  HRESULT SetScales(double horizontal, double vertical) override;  // not below 0
  HRESULT GetScales(double& horizontal, double& vertical) override;
  HRESULT SetStretchMode(unsigned char flag) override;
  HRESULT GetStretchMode(unsigned char& flag) override;
  HRESULT SetLockRatio(unsigned char flag) override;
  HRESULT GetLockRatio(unsigned char& flag) override;

 protected:
  struct Encoded {
    _SEQUENCE_octet bytes;  // none: the picture is empty
    double width = 0, height = 0;
  };
  virtual HRESULT EncodeImage(QORBaseUnknown* picture, int format, Encoded& encoded) const = 0;
  virtual HRESULT DecodeImage(const _SEQUENCE_octet& bytes, QORBaseUnknown_var& picture) const = 0;
  virtual int GetDefaultImageFormat() const = 0;
  virtual bool IsImageFormatSupported(int format) const = 0;

 private:
  template <class T>
  HRESULT Read(const char* name, T& value) const;  // absent: S_OK, and the value stays
  template <class T>
  HRESULT Write(const char* name, const T& value) const;
};

class QORERasterImageStream : public QORAnnImageStreamAdapter, public QORImplements<QORIAnnRasterImageStream> {
  QOR_CLASS(QORERasterImageStream, QORIAnnRasterImageStream, QORInterfaceExtension, "AnnRasterImageStream")
 protected:
  HRESULT EncodeImage(QORBaseUnknown* picture, int format, Encoded& encoded) const override;
  HRESULT DecodeImage(const _SEQUENCE_octet& bytes, QORBaseUnknown_var& picture) const override;
  int GetDefaultImageFormat() const override { return PlainPixels; }
  bool IsImageFormatSupported(int format) const override { return format == PixelRuns || format == PlainPixels; }

 private:
  enum Format { PixelRuns = 1, PlainPixels = 3 };
};

class QOREVectorImageStream : public QORAnnImageStreamAdapter, public QORImplements<QORIAnnVectorImageStream> {
  QOR_CLASS(QOREVectorImageStream, QORIAnnVectorImageStream, QORInterfaceExtension, "AnnVectorImageStream")
 protected:
  HRESULT EncodeImage(QORBaseUnknown* picture, int format, Encoded& encoded) const override;
  HRESULT DecodeImage(const _SEQUENCE_octet& bytes, QORBaseUnknown_var& picture) const override;
  int GetDefaultImageFormat() const override { return Lines; }
  bool IsImageFormatSupported(int format) const override { return format == Lines; }

 private:
  enum Format { Lines = 2 };
};

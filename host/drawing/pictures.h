// Pictures of pixels and of lines, their stored form, and how the display shows them.
#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "host/drawing/representation.h"
#include "host/standard/enums.h"

// Bytes to write into, or to read from: reading never goes past their end.
class QORStreamer {
 public:
  QORStreamer() = default;
  QORStreamer(const char* buffer, int length) : bytes_(buffer, buffer && length > 0 ? length : 0) {}
  const char* GetBuffer() const { return bytes_.data(); }
  int GetLength() const { return static_cast<int>(bytes_.size()); }

  void Write(std::string_view bytes) { bytes_ += bytes; }
  std::string_view GetRest() const { return std::string_view(bytes_).substr(position_); }  // not read yet
  void Skip(std::size_t count) { position_ += std::min(count, bytes_.size() - position_); }

 private:
  std::string bytes_;
  std::size_t position_ = 0;
};

class QORPixelImage : public QORImplements<> {
  QOR_CLASS(QORPixelImage, QORBaseUnknown, QORImplementation)
 public:
  QORPixelImage() = default;  // without pixels: to be filled by UnStream
  // Three bytes for each pixel, row by row; the size of a pixel in millimetres.
  QORPixelImage(int columns, int rows, const unsigned char* rgb, float xPixelSize, float yPixelSize);

  // StreamFormat4 stores the pixels as they are, StreamFormat5 runs of equal ones; any other format writes nothing, and
  // neither does a picture without pixels. E_INVALIDARG, and nothing is written: pixels of infinite size.
  HRESULT Stream(QORStreamer& streamer, int, QORStreamFormat format) const;
  HRESULT UnStream(QORStreamer& streamer);  // either format. E_FAIL, and no change: the data are damaged
  void GetSize(int& columns, int& rows) const { columns = columns_, rows = rows_; }
  float GetXPixelSize() const { return xPixelSize_; }
  float GetYPixelSize() const { return yPixelSize_; }
  const std::string& GetPixels() const { return pixels_; }

 private:
  int columns_ = 0, rows_ = 0;
  float xPixelSize_ = 0, yPixelSize_ = 0;
  std::string pixels_;
};
using QORPixelImage_var = QORVar<QORPixelImage>;

// Coloured polylines between (0, 0) and the width and height.
class QORVectorImage : public QORImplements<> {
  QOR_CLASS(QORVectorImage, QORBaseUnknown, QORImplementation)
 public:
  struct Polyline {
    std::vector<QORMathPoint2Df> points;
    unsigned colour = 0;
  };

  // A picture without lines writes nothing. E_INVALIDARG, and nothing is written: lines that reach infinity.
  HRESULT Stream(QORStreamer& streamer, int = 0) const;
  HRESULT UnStream(QORStreamer& streamer);  // E_FAIL, and no change: the data are damaged
  void GetWidthAndHeight(float& width, float& height) const { width = width_, height = height_; }
  HRESULT SetWidthAndHeight(float width, float height);  // the lines are stretched along
  // A new picture of what lies in that part, which starts at (0, 0) there. Null for an empty part.
  QORVectorImage* CreateSubImage(float x0, float y0, float x1, float y1) const;

  void AddPolyline(int count, const float* xy, unsigned colour);  // the picture grows to hold it
  int GetPolylineCount() const { return static_cast<int>(lines_.size()); }
  const Polyline& GetPolyline(int i) const { return lines_.at(i); }  // from 0

 private:
  float width_ = 0, height_ = 0;
  std::vector<Polyline> lines_;
};
using QORVectorImage_var = QORVar<QORVectorImage>;

// -------------------------------------------------------------------------------------------------- On the display

class QORTexturePixelImage {
 public:
  explicit QORTexturePixelImage(QORPixelImage* image) : image_(image) {}
  QORPixelImage* GetImage() const { return image_; }

 private:
  QORPixelImage_var image_;
};

// Lays a picture over a surface. It owns the texture, and belongs to the representation that it is given to: only one
// that was never given away is destroyed by hand.
class QORGraphicMaterial {
 public:
  // The other arguments, and the activation, are for displays that shade.
  QORGraphicMaterial(QORTexturePixelImage* texture, int, int, int, int, int, int, void*, void*) : texture_(texture) {}
  // Where a point lies in the picture, from 0 to 1: for component 0 across, for 1 upwards. The coefficients weigh x, y
  // and z; the last one is added.
  void SetPlanar(int component, const float coefficients[4]);
  void SetMaterialPropertiesActivation(int) {}
  void Destroy() { delete this; }

  QORTexturePixelImage* GetTexture() const { return texture_.get(); }
  const float* GetPlanar(int component) const { return planar_[component == 1]; }

 private:
  std::unique_ptr<QORTexturePixelImage> texture_;
  float planar_[2][4] = {};
};

// A filled polygon: its first contour, without the others.
class QOR2DPerforatedPolygonRep : public QOR2DRep {
  QOR_CLASS(QOR2DPerforatedPolygonRep, QOR2DRep, QORImplementation)
 public:
  QOR2DPerforatedPolygonRep(int contours, const int* counts, const float* xy, int flag = 1);
  void SetGraphicMaterial(QORGraphicMaterial* material) { material_.reset(material); }

  QORGraphicMaterial* GetGraphicMaterial() const { return material_.get(); }
  const std::vector<std::vector<QORMathPoint2Df>>& GetContours() const { return contours_; }

 private:
  std::vector<std::vector<QORMathPoint2Df>> contours_;
  std::unique_ptr<QORGraphicMaterial> material_;
};

class QOR2DImageVectorRep : public QOR2DRep {
  QOR_CLASS(QOR2DImageVectorRep, QOR2DRep, QORImplementation)
 public:
  QOR2DImageVectorRep(const float origin[2], QORVectorImage* image, void* = nullptr);
  QORMathPoint2Df GetOrigin() const { return origin_; }
  QORVectorImage* GetImage() const { return image_; }

 private:
  QORMathPoint2Df origin_;
  QORVectorImage_var image_;
};

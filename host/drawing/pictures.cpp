// A stored picture: four letters for its kind, the format, the count of the data that follow, and their checksum behind
// them. Numbers have four bytes, the lowest first.
#include "host/drawing/pictures.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <optional>
#include <utility>

namespace {

// The kind letters differ, so neither UnStream accepts the other's picture. ReadPicture compares
// them before any data is used.
constexpr std::string_view PixelLetters = "QPIX", VectorLetters = "QVEC";
// The 16 bytes are four each for the letters, format, count and checksum. SkipPicture relies on
// this sum, so a new header field must be added here too.
constexpr std::size_t BytesOfPixel = 3, BytesAroundData = 16;

void Append(std::string& bytes, std::uint32_t number) {
  // Shifting makes the order independent of the machine: 300 is stored as 2C 01 00 00, and
  // Reader::TakeInt puts it together again.
  for (int i = 0; i < 4; ++i) bytes += static_cast<char>(number >> (8 * i));
}

// The data of a picture. What no reader would accept makes them unfit.
class Writer {
 public:
  void Add(std::uint32_t number) { Append(data_, number); }
  // A NaN or infinity is still appended, but it spoils the whole picture, because WritePicture
  // asks IsFit before it writes anything.
  void Add(float number) {
    if (!std::isfinite(number)) isFit_ = false;
    Add(std::bit_cast<std::uint32_t>(number));
  }
  void Add(std::string_view bytes) { data_ += bytes; }
  const std::string& GetData() const { return data_; }
  // The limit leaves room for the surrounding 16 bytes, so a whole picture stays within a signed
  // 32-bit size and its count fits into four bytes.
  bool IsFit() const { return isFit_ && data_.size() <= INT32_MAX - BytesAroundData; }

 private:
  std::string data_;
  bool isFit_ = true;
};

// Reading past the end or meeting a number that isn't finite only clears isWhole_, which is never
// set again. Callers can thus read several fields in a row and ask IsWhole once, before they use
// the results.
class Reader {
 public:
  explicit Reader(std::string_view bytes) : rest_(bytes) {}
  // When too little is left, nothing is taken and the result is empty. The result is a view into
  // the bytes given to the constructor, so those must outlive it.
  std::string_view Take(std::size_t count) {
    if (count > rest_.size()) {
      isWhole_ = false;
      return {};
    }
    const std::string_view taken = rest_.substr(0, count);
    rest_.remove_prefix(count);
    return taken;
  }
  std::uint32_t TakeInt() {
    std::uint32_t number = 0;
    int shift = 0;
    for (const char byte : Take(4)) {
      // Without the cast through unsigned char, a byte from 80 up could be extended with its sign
      // and overwrite the higher bits.
      number |= std::uint32_t{static_cast<unsigned char>(byte)} << shift;
      shift += 8;
    }
    return number;
  }
  float TakeFloat() {
    const float number = std::bit_cast<float>(TakeInt());
    if (!std::isfinite(number)) isWhole_ = false;
    return number;
  }
  std::size_t GetRest() const { return rest_.size(); }
  bool IsWhole() const { return isWhole_; }

 private:
  std::string_view rest_;
  bool isWhole_ = true;
};

std::uint32_t Checksum(std::string_view bytes) {  // Adler-32
  std::uint32_t a = 1, b = 0;
  for (const char byte : bytes) {
    a = (a + static_cast<unsigned char>(byte)) % 65521;
    b = (b + a) % 65521;
  }
  // For the single byte 97 both sums become 98, which gives 0x00620062. No data at all gives 1.
  return b << 16 | a;
}

// The picture is put together in memory first, so unfit data leave the stream untouched. The
// checksum covers the data only, not the letters, format or count.
HRESULT WritePicture(QORStreamer& streamer, std::string_view letters, std::uint32_t format, const Writer& writer) {
  if (!writer.IsFit()) return E_INVALIDARG;
  const std::string& data = writer.GetData();
  std::string bytes(letters);
  Append(bytes, format);
  Append(bytes, static_cast<std::uint32_t>(data.size()));
  bytes += data;
  Append(bytes, Checksum(data));
  streamer.Write(bytes);
  return S_OK;
}

struct StoredPicture {
  std::uint32_t format;
  std::string_view data;
};
// Looks at the stream without moving it on. The caller calls SkipPicture once the content has
// proved valid too, so a failed UnStream leaves the position where it was.
std::optional<StoredPicture> ReadPicture(const QORStreamer& streamer, std::string_view letters) {
  Reader reader(streamer.GetRest());
  const bool isKind = reader.Take(letters.size()) == letters;
  const std::uint32_t format = reader.TakeInt();
  // The count comes from the stream and may be too large. Take then returns nothing, and IsWhole
  // reports it below.
  const std::string_view data = reader.Take(reader.TakeInt());
  const std::uint32_t checksum = reader.TakeInt();
  if (!reader.IsWhole() || !isKind || checksum != Checksum(data)) return std::nullopt;
  return StoredPicture{format, data};
}
void SkipPicture(QORStreamer& streamer, const StoredPicture& picture) {
  streamer.Skip(picture.data.size() + BytesAroundData);
}

// Runs of up to 255 equal pixels: their number, then one of them.
std::string PackRuns(const std::string& pixels) {
  std::string runs;
  for (std::size_t i = 0; i < pixels.size();) {
    const std::string_view pixel = std::string_view(pixels).substr(i, BytesOfPixel);
    unsigned char count = 0;
    // The count must fit into one byte, so 300 equal pixels become runs of 255 and 45, eight bytes
    // in all. Pixels that all differ take four bytes each instead of three.
    while (i < pixels.size() && count < 255 && pixels.compare(i, BytesOfPixel, pixel) == 0) {
      ++count;
      i += BytesOfPixel;
    }
    runs += static_cast<char>(count);
    runs += pixel;
  }
  return runs;
}

// Nothing unless the runs give exactly that many pixels.
std::optional<std::string> UnpackRuns(std::string_view runs, std::uint64_t pixelCount) {
  // A run gives at most 255 pixels, so a larger pixelCount can't be met. Refusing it before the
  // reserve keeps a wrong size in the stream from claiming huge memory, and keeps the
  // multiplication below from overflowing.
  if (runs.size() % (BytesOfPixel + 1) != 0 || pixelCount > runs.size() / (BytesOfPixel + 1) * 255) return std::nullopt;
  std::string pixels;
  pixels.reserve(pixelCount * BytesOfPixel);
  for (; !runs.empty(); runs.remove_prefix(BytesOfPixel + 1)) {
    const auto count = static_cast<unsigned char>(runs.front());
    // Checked before the run is unpacked, so the pixels never outgrow what was reserved.
    if (pixels.size() / BytesOfPixel + count > pixelCount) return std::nullopt;
    for (int i = 0; i < count; ++i) pixels += runs.substr(1, BytesOfPixel);
  }
  if (pixels.size() != pixelCount * BytesOfPixel) return std::nullopt;
  return pixels;
}

}  // namespace

// ------------------------------------------------------------------------------------------------------- Pixels

QORPixelImage::QORPixelImage(int columns, int rows, const unsigned char* rgb, float xPixelSize, float yPixelSize)
    : xPixelSize_(xPixelSize), yPixelSize_(yPixelSize) {
  // With unusable arguments the image has no pixels, and Stream then writes nothing and still
  // returns S_OK.
  if (columns <= 0 || rows <= 0 || !rgb) return;
  columns_ = columns;
  rows_ = rows;
  pixels_.assign(rgb, rgb + BytesOfPixel * columns * rows);
}

HRESULT QORPixelImage::Stream(QORStreamer& streamer, int, QORStreamFormat format) const {
  if (format != StreamFormat4 && format != StreamFormat5) return E_INVALIDARG;
  if (pixels_.empty()) return S_OK;
  Writer writer;
  writer.Add(static_cast<std::uint32_t>(columns_));
  writer.Add(static_cast<std::uint32_t>(rows_));
  writer.Add(xPixelSize_);
  writer.Add(yPixelSize_);
  // StreamFormat5 stores runs, StreamFormat4 the plain pixels. The format goes in front of the
  // data, so UnStream knows which to expect.
  writer.Add(format == StreamFormat5 ? PackRuns(pixels_) : pixels_);
  return WritePicture(streamer, PixelLetters, format, writer);
}

HRESULT QORPixelImage::UnStream(QORStreamer& streamer) {
  const auto picture = ReadPicture(streamer, PixelLetters);
  if (!picture) return E_FAIL;
  Reader reader(picture->data);
  const std::uint32_t columns = reader.TakeInt(), rows = reader.TakeInt();
  const float xPixelSize = reader.TakeFloat(), yPixelSize = reader.TakeFloat();
  const std::string_view stored = reader.Take(reader.GetRest());
  // Both are kept as int, so larger values are refused before the casts below.
  if (!reader.IsWhole() || columns > INT32_MAX || rows > INT32_MAX) return E_FAIL;

  // Two factors below 2^31 can't overflow 64 bits, whereas a 32-bit product could wrap round to a
  // small count that matches the data.
  const std::uint64_t count = std::uint64_t{columns} * rows;
  std::optional<std::string> pixels;
  if (picture->format == StreamFormat5) pixels = UnpackRuns(stored, count);
  if (picture->format == StreamFormat4 && stored.size() % BytesOfPixel == 0 && stored.size() / BytesOfPixel == count)
    pixels = stored;
  // An unknown format, or data of the wrong length, ends here. The members change only after this,
  // so a failure keeps the old image whole.
  if (!pixels) return E_FAIL;
  columns_ = static_cast<int>(columns);
  rows_ = static_cast<int>(rows);
  xPixelSize_ = xPixelSize;
  yPixelSize_ = yPixelSize;
  pixels_ = std::move(*pixels);
  SkipPicture(streamer, *picture);
  return S_OK;
}

// -------------------------------------------------------------------------------------------------------- Lines

HRESULT QORVectorImage::Stream(QORStreamer& streamer, int) const {
  if (lines_.empty()) return S_OK;
  Writer writer;
  writer.Add(width_);
  writer.Add(height_);
  // The number of lines isn't stored: UnStream reads until the data are used up. A line of three
  // points takes 32 bytes: colour, count and three times eight.
  for (const Polyline& line : lines_) {
    writer.Add(line.colour);
    writer.Add(static_cast<std::uint32_t>(line.points.size()));
    for (const QORMathPoint2Df& point : line.points) {
      writer.Add(point.x);
      writer.Add(point.y);
    }
  }
  return WritePicture(streamer, VectorLetters, 1, writer);
}

HRESULT QORVectorImage::UnStream(QORStreamer& streamer) {
  const auto picture = ReadPicture(streamer, VectorLetters);
  if (!picture || picture->format != 1) return E_FAIL;
  Reader reader(picture->data);
  const float width = reader.TakeFloat(), height = reader.TakeFloat();
  std::vector<Polyline> lines;
  while (reader.IsWhole() && reader.GetRest() > 0) {
    Polyline line;
    line.colour = reader.TakeInt();
    const std::uint32_t count = reader.TakeInt();
    constexpr std::size_t BytesOfPoint = 8;
    // Dividing what is left avoids an overflow, and a wrong count is refused before the loop
    // starts to collect points.
    if (count > reader.GetRest() / BytesOfPoint) return E_FAIL;
    for (std::uint32_t i = 0; i < count; ++i) {
      const float x = reader.TakeFloat(), y = reader.TakeFloat();
      line.points.push_back({x, y});
    }
    lines.push_back(std::move(line));
  }
  if (!reader.IsWhole()) return E_FAIL;
  width_ = width;
  height_ = height;
  lines_ = std::move(lines);
  SkipPicture(streamer, *picture);
  return S_OK;
}

HRESULT QORVectorImage::SetWidthAndHeight(float width, float height) {
  // The negated comparisons refuse NaN as well as zero and negative sizes.
  if (!(width > 0) || !(height > 0) || !std::isfinite(width) || !std::isfinite(height)) return E_INVALIDARG;
  // The points are stretched along with the size: from width 50 to 100, x = 10 becomes 20. A size
  // of 0 has no ratio, so its points stay.
  const float x = width_ > 0 ? width / width_ : 1, y = height_ > 0 ? height / height_ : 1;
  for (Polyline& line : lines_)
    for (QORMathPoint2Df& point : line.points) point = {point.x * x, point.y * y};
  width_ = width;
  height_ = height;
  return S_OK;
}

// Cuts each line at the sides of the rectangle and moves the rest so that (x0, y0) becomes the
// origin. A line that leaves and comes back yields several pieces in its colour. An empty
// rectangle gives null; otherwise the caller receives a new object.
QORVectorImage* QORVectorImage::CreateSubImage(float x0, float y0, float x1, float y1) const {
  if (!(x0 < x1) || !(y0 < y1)) return nullptr;
  auto* part = new QORVectorImage;
  part->width_ = x1 - x0;
  part->height_ = y1 - y0;
  for (const Polyline& line : lines_) {
    Polyline piece{{}, line.colour};
    // Ends the current piece. A single point draws no line, so it is dropped.
    const auto finish = [&] {
      if (piece.points.size() > 1) part->lines_.push_back(piece);
      piece.points.clear();
    };
    for (std::size_t i = 1; i < line.points.size(); ++i) {
      const QORMathPoint2D a{line.points[i - 1].x, line.points[i - 1].y}, b{line.points[i].x, line.points[i].y};
      // The range of the segment that lies inside all four sides.
      double from = 0, to = 1;
      const auto cut = [&](double start, double end, double low, double high) {
        // A segment parallel to these sides has no crossing to divide by. It lies between them
        // along its whole length, or to = -1 makes its range empty.
        if (start == end) {
          if (start < low || start > high) to = -1;
          return;
        }
        // Sorting the two crossings makes the direction irrelevant. From x = -10 to 30 between 0
        // and 20, the range is 0.25 to 0.75, and at() gives x = 0 and 20.
        const auto [enter, leave] = std::minmax({(low - start) / (end - start), (high - start) / (end - start)});
        from = std::max(from, enter);
        to = std::min(to, leave);
      };
      cut(a.x, b.x, x0, x1);
      cut(a.y, b.y, y0, y1);
      if (from >= to) {
        finish();
        continue;
      }
      // Rounding would carry the cut of a very long line out of the part.
      const auto within = [](double coordinate, double low, double high) {
        return static_cast<float>(std::clamp(coordinate, low, high) - low);
      };
      const auto at = [&](double t) {
        return QORMathPoint2Df{within(a.x + t * (b.x - a.x), x0, x1), within(a.y + t * (b.y - a.y), y0, y1)};
      };
      if (from > 0) finish();
      // Inside a piece, the start is already there as the end of the previous segment.
      if (piece.points.empty()) piece.points.push_back(at(from));
      piece.points.push_back(at(to));
      if (to < 1) finish();
    }
    finish();
  }
  return part;
}

// Takes count pairs of x and y. The size grows to the largest coordinates and never shrinks; fewer
// than two points are ignored.
void QORVectorImage::AddPolyline(int count, const float* xy, unsigned colour) {
  if (count < 2 || !xy) return;
  Polyline line{{}, colour};
  for (int i = 0; i < count; ++i) {
    line.points.push_back({xy[2 * i], xy[2 * i + 1]});
    width_ = std::max(width_, xy[2 * i]);
    height_ = std::max(height_, xy[2 * i + 1]);
  }
  lines_.push_back(std::move(line));
}

// --------------------------------------------------------------------------------------------- On the display

void QORGraphicMaterial::SetPlanar(int component, const float coefficients[4]) {
  if (component == 0 || component == 1) std::copy_n(coefficients, 4, planar_[component]);
}

// The contours lie in xy one behind the other: with counts of 4 and 3, the second starts at xy[8].
QOR2DPerforatedPolygonRep::QOR2DPerforatedPolygonRep(int contours, const int* counts, const float* xy, int) {
  QOR2DBoundingBox box;
  for (int i = 0; i < contours; ++i) {
    std::vector<QORMathPoint2Df>& contour = contours_.emplace_back();
    for (int j = 0; j < counts[i]; ++j, xy += 2) contour.push_back({xy[0], xy[1]});
  }
  bool isFirst = true;
  for (const auto& contour : contours_)
    for (const QORMathPoint2Df& point : contour) {
      // The box starts at the first point found, so its initial values don't widen it. Empty
      // contours add nothing.
      if (std::exchange(isFirst, false)) box = {point.x, point.x, point.y, point.y};
      box = {std::min(box.xmin, point.x), std::max(box.xmax, point.x), std::min(box.ymin, point.y),
             std::max(box.ymax, point.y)};
    }
  SetBoundingElement(box);
}

QOR2DImageVectorRep::QOR2DImageVectorRep(const float origin[2], QORVectorImage* image, void*)
    : origin_{origin[0], origin[1]}, image_(image) {
  float width = 0, height = 0;
  // Without an image the size stays 0, and the box shrinks to the origin.
  if (image) image->GetWidthAndHeight(width, height);
  SetBoundingElement({origin[0], origin[0] + width, origin[1], origin[1] + height});
}

// Pictures: what is stored comes back, and damaged data are refused.
#include "host/drawing/pictures.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

namespace {

// Columns of two colours, so that runs are long.
QORPixelImage_var Stripes(int columns, int rows) {
  // The colour changes at column 300, so 600 columns give two runs in each row, while images of
  // 300 columns or fewer have one colour throughout.
  std::vector<unsigned char> rgb;
  for (int i = 0; i < columns * rows; ++i)
    for (const int byte : {i % columns < 300 ? 10 : 200, 20, 30}) rgb.push_back(static_cast<unsigned char>(byte));
  return QORPixelImage_var::Adopt(new QORPixelImage(columns, rows, rgb.data(), 0.5f, 0.25f));
}

// The two lines meet at (50, 25), where only the second one has a point of its own. The different
// colours and numbers of points show up any mix-up of the lines.
QORVectorImage_var Cross() {
  const auto image = QORVectorImage_var::Adopt(new QORVectorImage);
  const float rising[] = {0, 0, 100, 50}, falling[] = {0, 50, 50, 25, 100, 0};
  image->AddPolyline(2, rising, 0xff0000);
  image->AddPolyline(3, falling, 0x0000ff);
  return image;
}

// ASSERT_EQ leaves only this function, not the test that called it. It keeps the loop from reading
// past the end of a line that is too short.
void ExpectPoints(const QORVectorImage::Polyline& line, const std::vector<QORMathPoint2Df>& expected) {
  ASSERT_EQ(line.points.size(), expected.size());
  for (std::size_t i = 0; i < expected.size(); ++i) {
    EXPECT_NEAR(line.points[i].x, expected[i].x, 1e-4) << i;
    EXPECT_NEAR(line.points[i].y, expected[i].y, 1e-4) << i;
  }
}

}  // namespace

TEST(PixelImage, ComesBackFromBothFormats) {
  const QORPixelImage_var image = Stripes(600, 4);
  int lengths[2] = {};
  for (const QORStreamFormat format : {StreamFormat4, StreamFormat5}) {
    QORStreamer written;
    ASSERT_EQ(image->Stream(written, 0, format), S_OK);
    // The comparison serves as the index: 0 for StreamFormat4 and 1 for StreamFormat5.
    lengths[format == StreamFormat5] = written.GetLength();
    QORStreamer stored(written.GetBuffer(), written.GetLength());
    QORPixelImage read;
    ASSERT_EQ(read.UnStream(stored), S_OK);
    int columns, rows;
    read.GetSize(columns, rows);
    EXPECT_EQ(columns, 600);
    EXPECT_EQ(rows, 4);
    EXPECT_EQ(read.GetXPixelSize(), 0.5f);
    EXPECT_EQ(read.GetYPixelSize(), 0.25f);
    EXPECT_EQ(read.GetPixels(), image->GetPixels());
  }
  // The pixels are 600 * 4 * 3 = 7200 bytes but only eight runs of 300, so StreamFormat5 must be
  // more than fifty times shorter.
  EXPECT_LT(lengths[1], lengths[0] / 50);
}

TEST(VectorImage, ComesBackWithItsLines) {
  const QORVectorImage_var image = Cross();
  QORStreamer written;
  ASSERT_EQ(image->Stream(written), S_OK);
  QORStreamer stored(written.GetBuffer(), written.GetLength());
  QORVectorImage read;
  ASSERT_EQ(read.UnStream(stored), S_OK);
  float width, height;
  read.GetWidthAndHeight(width, height);
  EXPECT_EQ(width, 100);
  EXPECT_EQ(height, 50);
  ASSERT_EQ(read.GetPolylineCount(), 2);
  // The lines must keep the order in which they were added: index 1 is the falling one, with its
  // middle point.
  ExpectPoints(read.GetPolyline(1), {{0, 50}, {50, 25}, {100, 0}});
  EXPECT_EQ(read.GetPolyline(1).colour, 0x0000ffu);
}

TEST(Pictures, WriteNothingThatCannotBeRead) {
  const float far = std::numeric_limits<float>::infinity(), endless[] = {0, 0, far, 0};
  const unsigned char black[3] = {};
  QORVectorImage lines;
  lines.AddPolyline(2, endless, 0);
  // All calls write to this one streamer, so the length checked at the end covers them together: a
  // refused image must not leave a partial record, and an empty image succeeds without writing a
  // byte.
  QORStreamer nothing;
  EXPECT_TRUE(FAILED(lines.Stream(nothing)));
  EXPECT_TRUE(FAILED(QORPixelImage(1, 1, black, far, 1).Stream(nothing, 0, StreamFormat4)));
  // The image itself is fine here; it is the format that is refused.
  EXPECT_TRUE(FAILED(Stripes(2, 2)->Stream(nothing, 0, StreamNone)));
  EXPECT_EQ(QORVectorImage().Stream(nothing), S_OK);
  EXPECT_EQ(QORPixelImage().Stream(nothing, 0, StreamFormat5), S_OK);
  EXPECT_EQ(nothing.GetLength(), 0);
}

TEST(VectorImage, APartStartsAtItsOwnOrigin) {
  // The arguments are left, bottom, right and top, so the part measures 80 - 10 = 70 by 35 - 20 =
  // 15.
  const auto part = QORVectorImage_var::Adopt(Cross()->CreateSubImage(10, 20, 80, 35));
  float width, height;
  part->GetWidthAndHeight(width, height);
  EXPECT_EQ(width, 70);
  EXPECT_EQ(height, 15);
  ASSERT_EQ(part->GetPolylineCount(), 2);
  // The rising line has y = x / 2 and enters the part at (40, 20) and leaves it at (70, 35). Less
  // the corner (10, 20), that is (30, 0) and (60, 15).
  ExpectPoints(part->GetPolyline(0), {{30, 0}, {60, 15}});
  // The falling line is cut at (30, 35) and (60, 20), and its middle point (50, 25) is kept,
  // becoming (40, 5).
  ExpectPoints(part->GetPolyline(1), {{20, 15}, {40, 5}, {50, 0}});

  // Resizing moves the points: x is multiplied by 140 / 70 = 2 and y by 7.5 / 15 = 0.5.
  ASSERT_EQ(part->SetWidthAndHeight(140, 7.5f), S_OK);
  ExpectPoints(part->GetPolyline(0), {{60, 0}, {120, 7.5f}});
  EXPECT_TRUE(FAILED(part->SetWidthAndHeight(0, 10)));
  // A part without width gives no image, whereas one that lies beside all lines gives an image
  // without lines. Callers have to tell null from empty.
  EXPECT_FALSE(Cross()->CreateSubImage(10, 20, 10, 35));
  EXPECT_EQ(QORVectorImage_var::Adopt(Cross()->CreateSubImage(200, 200, 300, 300))->GetPolylineCount(), 0);

  const auto road = QORVectorImage_var::Adopt(new QORVectorImage);
  // The line climbs 250 over 5e7, so it is at 150 where x = 0 and at 150.0005 where x = 100.
  // Floats near 3e7 are 2 apart, so cutting the line in steps that round to float at that size
  // could miss the tolerance of 1e-4.
  const float kilometres[] = {-3e7f, 0, 2e7f, 250};
  road->AddPolyline(2, kilometres, 0);
  const auto corner = QORVectorImage_var::Adopt(road->CreateSubImage(0, 0, 100, 200));
  ExpectPoints(corner->GetPolyline(0), {{0, 150}, {100, 150.0005f}});
}

// Cut short, or with a byte changed.
TEST(Pictures, RefuseDamagedData) {
  QORStreamer pixels, lines;
  Stripes(20, 3)->Stream(pixels, 0, StreamFormat5);
  Cross()->Stream(lines);
  std::mt19937 random(3);
  for (const QORStreamer* whole : {&pixels, &lines}) {
    const std::string bytes(whole->GetBuffer(), whole->GetLength());
    for (int round = 0; round < 400; ++round) {
      std::string damaged = bytes;
      const std::size_t place = random() % bytes.size();
      // Odd rounds keep only the first place bytes, possibly none. Even rounds add 1 to 255 to one
      // byte, which modulo 256 can never give the old value, so the data are damaged in each
      // round.
      if (round % 2)
        damaged.resize(place);
      else
        damaged[place] = static_cast<char>(damaged[place] + 1 + random() % 255);
      QORPixelImage image;
      QORVectorImage vectors;
      // The copy is made before anything is read, so both readers start at the same position.
      QORStreamer first(damaged.data(), static_cast<int>(damaged.size())), second = first;
      EXPECT_TRUE(FAILED(image.UnStream(first)) && FAILED(vectors.UnStream(second))) << round;
      // Refusing is not enough: the objects must also stay empty, without the part that was read
      // before the damage was noticed.
      EXPECT_TRUE(image.GetPixels().empty() && vectors.GetPolylineCount() == 0);
    }
  }
}

// Data made by someone who knows the checksum: read or refused, but never beyond their end.
TEST(Pictures, AreSafeFromForgedData) {
  QORStreamer runs, plain, lines;
  Stripes(20, 3)->Stream(runs, 0, StreamFormat5);
  Stripes(20, 3)->Stream(plain, 0, StreamFormat4);
  Cross()->Stream(lines);
  std::mt19937 random(4);
  for (const QORStreamer* whole : {&runs, &plain, &lines})
    for (int round = 0; round < 2000; ++round) {
      // The changes stay between the 12 bytes of the head and the 4 bytes of the checksum, so they
      // reach the code that reads the contents.
      constexpr std::size_t HeadLength = 12, SumLength = 4;
      std::string forged(whole->GetBuffer(), whole->GetLength());
      const std::size_t end = forged.size() - SumLength;
      for (int i = 0; i < 3; ++i) forged[HeadLength + random() % (end - HeadLength)] = static_cast<char>(random());
      // This is Adler-32 over the contents without the head. Both sums stay below 65521 and so fit
      // in 16 bits each.
      unsigned a = 1, b = 0;
      for (std::size_t i = HeadLength; i < end; ++i) {
        a = (a + static_cast<unsigned char>(forged[i])) % 65521;
        b = (b + a) % 65521;
      }
      // The checksum is stored with its lowest byte first.
      for (int i = 0; i < 4; ++i) forged[end + i] = static_cast<char>((b << 16 | a) >> (8 * i));
      QORPixelImage image;
      QORVectorImage vectors;
      QORStreamer first(forged.data(), static_cast<int>(forged.size())), second = first;
      int columns = 0, rows = 0;
      if (SUCCEEDED(image.UnStream(first))) image.GetSize(columns, rows);
      // The changed bytes may still make a valid image, so either outcome is allowed. If it is
      // refused, columns and rows stay 0 and no pixels may be there; if it is read, the pixels
      // must match the size. Starting with a size_t keeps the product from overflowing an int.
      EXPECT_EQ(image.GetPixels().size(), std::size_t{3} * columns * rows);
      vectors.UnStream(second);
    }
}

TEST(Pictures, AnswerForTheirPlaceOnTheDisplay) {
  // Two contours share one list of points: the first 4 pairs are the outline, the next 3 a
  // triangle inside it. The bounding box below therefore comes from the outline alone.
  const int counts[] = {4, 3};
  const float xy[] = {20, 10, 160, 10, 160, 17.5f, 20, 17.5f, 30, 11, 40, 11, 40, 12};
  const auto polygon = QORVar<QOR2DPerforatedPolygonRep>::Adopt(new QOR2DPerforatedPolygonRep(2, counts, xy));
  const QORPixelImage_var image = Stripes(2, 2);
  auto* material = new QORGraphicMaterial(new QORTexturePixelImage(image), 3, 0, 0, 1, 0, 0, nullptr, nullptr);
  const float across[] = {0.005f, 0, 0, 0};
  material->SetPlanar(0, across);
  polygon->SetGraphicMaterial(material);
  EXPECT_EQ(polygon->GetContours()[1].size(), 3u);
  EXPECT_EQ(polygon->GetBoundingElement().xmax, 160);
  EXPECT_EQ(polygon->GetBoundingElement().ymin, 10);
  EXPECT_EQ(polygon->GetGraphicMaterial()->GetTexture()->GetImage(), image);
  EXPECT_EQ(polygon->GetGraphicMaterial()->GetPlanar(0)[0], 0.005f);

  const float origin[] = {5, 6};
  const QORVectorImage_var lines = Cross();
  const auto drawn = QORVar<QOR2DImageVectorRep>::Adopt(new QOR2DImageVectorRep(origin, lines));
  // The box includes the origin: 5 plus the width of 100.
  EXPECT_EQ(drawn->GetBoundingElement().xmax, 105);
}

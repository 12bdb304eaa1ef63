// Pictures of a drawing: stored, cropped, scaled and shown.
#include "host/drawing/pictures.h"

#include <gtest/gtest.h>

#include "host/drawing/visualization.h"
#include "interfaces/pictures.h"
#include "library/QORAnnImageStream.m/PublicInterfaces/QORAnnFrameContent2DBagRep.h"
#include "library/QORAnnImageStream.m/PublicInterfaces/QORAnnImageStreamFactory.h"
#include "tests/scene.h"

namespace {

class Pictures : public testing::Test {
 protected:
  Pictures() {
    const std::string grey(3 * 200 * 100, '\x80');
    pixels = QORPixelImage_var::Adopt(
        new QORPixelImage(200, 100, reinterpret_cast<const unsigned char*>(grey.data()), 0.5f, 0.5f));
    lines = QORVectorImage_var::Adopt(new QORVectorImage);
    const float diagonal[] = {0, 0, 100, 50};
    lines->AddPolyline(2, diagonal, 0xff0000ff);
  }
  QORIAnnImageStream_var MakeRaster() const {
    QORBaseUnknown_var feature;
    EXPECT_EQ(QORAnnRasterImageStreamFactory(container).CreateRasterImage(pixels, feature), S_OK);
    return feature;
  }
  QORIAnnImageStream_var MakeVector() const {
    QORBaseUnknown_var feature;
    EXPECT_EQ(QORAnnVectorImageStreamFactory(container).CreateVectorImage(lines, feature), S_OK);
    return feature;
  }
  template <class Rep>
  static QORVar<Rep> Show(const QORIAnnImageStream_var& stream) {
    return QORVar<Rep>(QORCast<Rep>(QORI2DGeoVisu_var(stream)->GiveRep()));
  }
  int CountFeatures() const {
    QORListValQORBaseUnknown_var members;
    container->ListMembers("QORISpecObject", members);
    return members.Size();
  }

  const Scene scene;
  const QORIContainer_var container = scene.GetContainer();
  QORPixelImage_var pixels;
  QORVectorImage_var lines;
};

TEST_F(Pictures, KeepTheirDataInEitherFormat) {
  const QORIAnnImageStream_var raster = MakeRaster();
  double width = 0, height = 0;
  EXPECT_EQ(raster->GetSize(width, height), S_OK);
  EXPECT_EQ(std::pair(width, height), std::pair(100.0, 50.0));
  for (const int format : {3, 1}) {
    EXPECT_EQ(raster->SetImageFormat(format), S_OK);
    EXPECT_EQ(raster->SetImageStream(pixels), S_OK);
    QORBaseUnknown_var stored;
    ASSERT_EQ(raster->GetImageStream(stored), S_OK);
    EXPECT_EQ(QORCast<QORPixelImage>(stored)->GetPixels(), pixels->GetPixels());
  }
  EXPECT_EQ(raster->SetImageFormat(2), E_INVALIDARG);
  EXPECT_EQ(MakeVector()->SetImageFormat(3), E_INVALIDARG);
}

TEST_F(Pictures, RefuseWhatIsNone) {
  const QORIAnnImageStream_var raster = MakeRaster();
  EXPECT_EQ(raster->SetImageStream(lines), E_INVALIDARG);
  const auto empty = QORVectorImage_var::Adopt(new QORVectorImage);
  EXPECT_EQ(MakeVector()->SetImageStream(empty), E_INVALIDARG);
  double width = 0, height = 0;
  raster->GetSize(width, height);
  EXPECT_EQ(width, 100) << "of the picture that is there";

  const int count = CountFeatures();
  QORBaseUnknown_var feature;
  EXPECT_EQ(QORAnnRasterImageStreamFactory(container).CreateRasterImage(lines, feature), E_UNEXPECTED);
  EXPECT_EQ(QORAnnRasterImageStreamFactory(nullptr).CreateRasterImage(pixels, feature), E_UNEXPECTED);
  EXPECT_FALSE(feature);
  EXPECT_EQ(CountFeatures(), count);

  CORBAAny damaged;
  damaged.Set(_SEQUENCE_octet());
  QORIProperty_var(raster)->SetProperty("ImageStream", damaged);
  EXPECT_TRUE(FAILED(raster->GetImageStream(feature)));
  EXPECT_FALSE(feature);
}

TEST_F(Pictures, AreCroppedAndScaled) {
  const QORIAnnImageStream_var raster = MakeRaster(), vector = MakeVector();
  for (const QORIAnnImageStream_var& stream : {raster, vector}) {
    EXPECT_EQ(stream->SetCrops(10, 20, 30, 40), S_OK);
    EXPECT_EQ(stream->SetScales(200, 50), S_OK);
    EXPECT_EQ(stream->SetCrops(0, 100, 0, 0), E_INVALIDARG);
    EXPECT_EQ(stream->SetScales(50, -1), E_INVALIDARG);
  }
  const auto polygon = Show<QOR2DPerforatedPolygonRep>(raster);
  ASSERT_TRUE(polygon);
  const float expected[][2] = {{20, 10}, {160, 10}, {160, 17.5}, {20, 17.5}};
  for (int i = 0; i < 4; ++i) {
    EXPECT_FLOAT_EQ(polygon->GetContours()[0][i].x, expected[i][0]);
    EXPECT_FLOAT_EQ(polygon->GetContours()[0][i].y, expected[i][1]);
  }
  const auto drawing = Show<QOR2DImageVectorRep>(vector);
  ASSERT_TRUE(drawing);
  EXPECT_FLOAT_EQ(drawing->GetBoundingElement().xmax, 140);
  EXPECT_FLOAT_EQ(drawing->GetBoundingElement().ymax, 7.5);
  float width = 0, height = 0;
  drawing->GetImage()->GetWidthAndHeight(width, height);
  EXPECT_FLOAT_EQ(width, 140);

  vector->SetCrops(60, 60, 0, 0);
  QORI2DGeoVisu_var(vector)->SetRepNotUpToDate();
  EXPECT_FALSE(Show<QOR2DImageVectorRep>(vector)) << "nothing is left of it";
}

TEST_F(Pictures, TellTheDisplayOfEachEdit) {
  const QORIAnnImageStream_var raster = MakeRaster();
  const QORIAnnImageStreamEditor_var editor = raster;
  ASSERT_TRUE(editor);
  QORVisuLog::Clear();
  EXPECT_EQ(editor->SetCrops(10, 0, 0, 0), S_OK);
  EXPECT_EQ(editor->SetCrops(0, 100, 0, 0), E_INVALIDARG);
  EXPECT_EQ(QORVisuLog::Count("modify", raster), 2);
  double left, right, top, bottom;
  EXPECT_EQ(editor->GetCrops(left, right, top, bottom), S_OK);
  EXPECT_EQ(left, 10);
  EXPECT_EQ(QORVisuLog::Count("modify", raster), 2);
}

TEST(FrameContent, FitsInUnlessItNeedsItsOwnSize) {
  const auto content = QORVar<QOR2DRep>::Adopt(new QOR2DRep);
  content->SetBoundingElement({0, 10, 0, 5});
  const auto free = QORVar<QORAnnFrameContent2DBagRep>::Adopt(new QORAnnFrameContent2DBagRep);
  EXPECT_EQ(free->SetWidthAndHeightToFit(30, 30), S_OK);
  EXPECT_FALSE(free->GetMatrix()) << "empty";
  free->AddChild(content);
  EXPECT_EQ(free->SetWidthAndHeightToFit(30, 30), S_OK);
  ASSERT_TRUE(free->GetMatrix());
  EXPECT_FLOAT_EQ(free->GetMatrix()->coefficients[0], 3);

  const auto fixed = QORVar<QORAnnFrameContent2DBagRep>::Adopt(new QORAnnFrameContent2DBagRep(40, 20));
  double width = 0, height = 0;
  EXPECT_EQ(fixed->SetWidthAndHeightToFit(30, 30), S_FALSE);
  EXPECT_EQ(fixed->GetNeededWidthAndHeight(width, height), S_OK);
  EXPECT_EQ(std::pair(width, height), std::pair(40.0, 20.0));
}

}  // namespace

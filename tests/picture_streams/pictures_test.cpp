// Pictures of a drawing: stored, cropped, scaled and shown.
#include "host/drawing/pictures.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "host/drawing/visualization.h"
#include "host/features/copy_paste.h"
#include "host/features/undo.h"
#include "interfaces/pictures.h"
#include "library/QORAnnImageStream.m/PublicInterfaces/QORAnnFrameContent2DBagRep.h"
#include "library/QORAnnImageStream.m/PublicInterfaces/QORAnnImageStreamFactory.h"
#include "tests/scene.h"

namespace {

// Tests picture features through their interfaces: what they store, how crops and scales change
// what is displayed, and whether undo, pasting and reloading bring them back. The fixture prepares
// a pixel image and a vector image, both 100 by 50, and the Make functions turn them into features
// in the scene's container by way of the factories. The tests then edit a feature and check its
// getters, its stored bytes or the representation that Show fetches. LookOf gathers these in one
// value, which the undo test compares after each step. The last test needs no scene and fits a
// frame content into a given size.
class Pictures : public testing::Test {
 protected:
  Pictures() {
    // Three bytes for each of 200 by 100 pixels. At 0.5 per pixel the image measures 100 by 50,
    // the same as the diagonal below, so one set of crops and scales gives comparable results for
    // both kinds.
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
    // Callers test the result before using it, because a picture of which nothing is left has no
    // representation.
    return QORVar<Rep>(QORCast<Rep>(QORI2DGeoVisu_var(stream)->GiveRep()));
  }
  // What is stored in a picture, and where the display shows it.
  struct Look {
    _SEQUENCE_octet bytes;
    std::vector<double> numbers;
    // The comparison is exact and includes the length of numbers: a shown picture has 12 of them
    // and one that is not shown has 8, so the two never compare equal.
    bool operator==(const Look&) const = default;
  };
  static Look LookOf(const QORIAnnImageStream_var& stream) {
    CORBAAny any;
    _SEQUENCE_octet bytes;
    QORIProperty_var(stream)->GetProperty("ImageStream", any);
    EXPECT_TRUE(any.Get(bytes));
    // Slots 0 and 1 hold the size, 2 to 5 the crops, 6 and 7 the scales. The order matters only in
    // that it is the same for each Look.
    double n[8] = {};
    stream->GetSize(n[0], n[1]);
    stream->GetCrops(n[2], n[3], n[4], n[5]);
    stream->GetScales(n[6], n[7]);
    Look look{bytes, {n, n + 8}};
    if (const auto shown = Show<QOR2DRep>(stream)) {
      const QOR2DBoundingBox box = shown->GetBoundingElement();
      look.numbers.insert(look.numbers.end(), {box.xmin, box.xmax, box.ymin, box.ymax});
    }
    return look;
  }
  // Counted before and after a failing factory call, this shows whether a half-made feature was
  // left in the container.
  int CountFeatures() const {
    QORListValQORBaseUnknown_var members;
    container->ListMembers("QORISpecObject", members);
    return members.Size();
  }

  // The scene must be declared before the container, since members are initialised in the order of
  // declaration and the container is taken from the scene.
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
    // The image is set again under each format, and the decoded pixels are compared, not the
    // stored bytes, which may differ between formats.
    EXPECT_EQ(raster->SetImageStream(pixels), S_OK);
    QORBaseUnknown_var stored;
    ASSERT_EQ(raster->GetImageStream(stored), S_OK);
    EXPECT_EQ(QORCast<QORPixelImage>(stored)->GetPixels(), pixels->GetPixels());
  }
  // Which formats are allowed depends on the kind of picture: 3 was accepted for the raster above
  // but is refused for a vector picture.
  EXPECT_EQ(raster->SetImageFormat(2), E_INVALIDARG);
  EXPECT_EQ(MakeVector()->SetImageFormat(3), E_INVALIDARG);
}

TEST_F(Pictures, RefuseWhatIsNone) {
  const QORIAnnImageStream_var raster = MakeRaster();
  EXPECT_EQ(raster->SetImageStream(lines), E_INVALIDARG);
  const auto empty = QORVectorImage_var::Adopt(new QORVectorImage);
  EXPECT_EQ(MakeVector()->SetImageStream(empty), E_INVALIDARG);
  const auto none = QORPixelImage_var::Adopt(new QORPixelImage);
  EXPECT_EQ(raster->SetImageStream(none), E_INVALIDARG);
  // After two refused images the raster must still report its first one: 200 pixels of 0.5 make
  // 100.
  double width = 0, height = 0;
  raster->GetSize(width, height);
  EXPECT_EQ(width, 100) << "of the picture that is there";

  // Taken after the pictures above were made, so the two failing factory calls are the only thing
  // that could change the count.
  const int count = CountFeatures();
  QORBaseUnknown_var feature;
  EXPECT_EQ(QORAnnRasterImageStreamFactory(container).CreateRasterImage(lines, feature), E_UNEXPECTED);
  EXPECT_EQ(QORAnnRasterImageStreamFactory(nullptr).CreateRasterImage(pixels, feature), E_UNEXPECTED);
  EXPECT_FALSE(feature);
  EXPECT_EQ(CountFeatures(), count);

  CORBAAny damaged;
  // Writing the property directly goes around the checks of SetImageStream. The empty bytes are
  // therefore noticed only on reading, which must fail and hand out nothing.
  damaged.Set(_SEQUENCE_octet());
  QORIProperty_var(raster)->SetProperty("ImageStream", damaged);
  EXPECT_EQ(raster->GetImageStream(feature), E_UNEXPECTED);
  EXPECT_FALSE(feature);
}

TEST_F(Pictures, AreCroppedAndScaled) {
  const QORIAnnImageStream_var raster = MakeRaster(), vector = MakeVector();
  for (const QORIAnnImageStream_var& stream : {raster, vector}) {
    EXPECT_EQ(stream->SetCrops(10, 20, 30, 40), S_OK);
    EXPECT_EQ(stream->SetScales(200, 50), S_OK);
    // A single crop of 100 percent is refused. The shapes checked below also prove that the
    // refused crops and scales did not replace the accepted ones.
    EXPECT_EQ(stream->SetCrops(0, 100, 0, 0), E_INVALIDARG);
    for (const double wrong : {-1.0, std::numeric_limits<double>::infinity()})
      EXPECT_EQ(stream->SetScales(50, wrong), E_INVALIDARG);
  }
  const auto polygon = Show<QOR2DPerforatedPolygonRep>(raster);
  ASSERT_TRUE(polygon);
  // Scaled by 200 and 50 percent, 100 by 50 becomes 200 by 25. Cropping 10 percent left and 20
  // right leaves x from 20 to 160; 40 percent at the bottom and 30 at the top leave y from 10 to
  // 17.5.
  const float expected[][2] = {{20, 10}, {160, 10}, {160, 17.5}, {20, 17.5}};
  for (int i = 0; i < 4; ++i) {
    EXPECT_FLOAT_EQ(polygon->GetContours()[0][i].x, expected[i][0]);
    EXPECT_FLOAT_EQ(polygon->GetContours()[0][i].y, expected[i][1]);
  }
  const auto drawing = Show<QOR2DImageVectorRep>(vector);
  ASSERT_TRUE(drawing);
  // The same crops as for the raster, but measured from the part's own origin: 160 - 20 = 140 and
  // 17.5 - 10 = 7.5.
  EXPECT_FLOAT_EQ(drawing->GetBoundingElement().xmax, 140);
  EXPECT_FLOAT_EQ(drawing->GetBoundingElement().ymax, 7.5);
  float width = 0, height = 0;
  drawing->GetImage()->GetWidthAndHeight(width, height);
  EXPECT_FLOAT_EQ(width, 140);
}

TEST_F(Pictures, AreShownUnlessNothingIsLeftOfThem) {
  // Both points have x = 0, so this drawing is 50 high and has no width at all.
  const float upwards[] = {0, 0, 0, 50};
  const auto post = QORVectorImage_var::Adopt(new QORVectorImage);
  post->AddPolyline(2, upwards, 0);
  const QORIAnnImageStream_var raster = MakeRaster(), vector = MakeVector(), thin = MakeVector();
  ASSERT_EQ(thin->SetImageStream(post), S_OK);
  const struct {
    double left, right, top, scale;
    bool isShown, isThinShown;
  } cases[] = {{0, 0, 0, 100, true, true},      // a single line has no area, but it can be seen
               {0, 0, 10, 100, true, false},    // and can't be cropped
               {0, 0, 0, 50, true, false},      // or scaled
               {60, 60, 0, 100, false, false},  // crops that meet, and
               {18, 82, 0, 100, false, false},  // crops that touch
               {0, 0, 0, 0, false, false}};
  // SetCrops accepts 60 with 60 and 18 with 82, as each crop alone is below 100. That nothing is
  // left between them has to be found when the representation is made, and so does a scale of 0.
  for (const auto& each : cases)
    for (const QORIAnnImageStream_var& stream : {raster, vector, thin}) {
      EXPECT_EQ(stream->SetCrops(each.left, each.right, each.top, 0), S_OK);
      EXPECT_EQ(stream->SetScales(each.scale, 100), S_OK);
      QORI2DGeoVisu_var(stream)->SetRepNotUpToDate();
      EXPECT_EQ(bool(Show<QOR2DRep>(stream)), stream == thin ? each.isThinShown : each.isShown)
          << each.left << " " << each.right << " " << each.scale;
    }
}

TEST_F(Pictures, TellTheDisplayOfEachEdit) {
  const QORIAnnImageStream_var raster = MakeRaster();
  const QORIAnnImageStreamEditor_var editor = raster;
  ASSERT_TRUE(editor);
  // The log is shared, so it is emptied after the picture is made; otherwise entries from its
  // creation could be counted.
  QORVisuLog::Clear();
  EXPECT_EQ(editor->SetCrops(10, 0, 0, 0), S_OK);
  EXPECT_EQ(editor->SetCrops(0, 100, 0, 0), E_INVALIDARG);
  // One accepted and one refused call together leave two entries. Reading the crops afterwards
  // must add none.
  EXPECT_EQ(QORVisuLog::Count("modify", raster), 2);
  double left, right, top, bottom;
  EXPECT_EQ(editor->GetCrops(left, right, top, bottom), S_OK);
  EXPECT_EQ(left, 10);
  EXPECT_EQ(QORVisuLog::Count("modify", raster), 2);
}

// Whatever was done to a picture, undone, copied or closed: it is what it was, and is shown like that.
TEST_F(Pictures, ComeBackAsTheyWere) {
  // The fixed seed repeats the same sequence in each run, so a failing step can be found again.
  // The order in which function arguments draw their numbers is up to the compiler, but the number
  // of draws is not.
  std::mt19937 random(5);
  // Gives 0 to 48, so two opposite crops take at most 96 percent and something is left to show.
  // Sizes and scales add 1 to stay above zero.
  const auto percent = [&] { return static_cast<float>(random() % 49); };
  const std::string black(3 * 50, '\0');
  const auto change = [&](const QORIAnnImageStreamEditor_var& picture) {
    const float rising[] = {0, 0, 1 + percent(), 1 + percent()};
    const auto newPixels = QORPixelImage_var::Adopt(
        new QORPixelImage(5, 10, reinterpret_cast<const unsigned char*>(black.data()), rising[2], rising[3]));
    const auto newLines = QORVectorImage_var::Adopt(new QORVectorImage);
    newLines->AddPolyline(2, rising, 0);
    // Each kind refuses the image of the other, so the new image has to match the picture.
    const bool isRaster = picture->IsAKindOf("AnnRasterImageStream");
    EXPECT_EQ(isRaster ? picture->SetImageStream(newPixels) : picture->SetImageStream(newLines), S_OK);
    EXPECT_EQ(picture->SetCrops(percent(), percent(), percent(), percent()), S_OK);
    EXPECT_EQ(picture->SetScales(1 + percent(), 1 + percent()), S_OK);
  };
  for (const QORIAnnImageStream_var& picture : {MakeRaster(), MakeVector()}) {
    scene.view->AddElement(picture);
    // The looks form a history and now is the index of the current one: undo moves it back, redo
    // forward, and a new edit cuts off what lies ahead.
    std::vector<Look> past{LookOf(picture)};
    std::size_t now = 0;
    for (int step = 0; step < 100; ++step) {
      switch (random() % 4) {
        case 0:
        case 1:
          // One transaction encloses the image, the crops and the scales, so a single undo must
          // take back all three.
          QORUndoManager::Begin();
          change(picture);
          QORUndoManager::Commit();
          // Drops the looks that could have been redone. With 4 looks and now at 1, now becomes 2,
          // two looks are kept and the new one is added at index 2.
          past.resize(++now);
          past.push_back(LookOf(picture));
          break;
        case 2:
          // The check on now keeps the test from undoing what was done before this picture's first
          // edit, such as the edits of the previous picture.
          if (now > 0 && QORUndoManager::Undo() == S_OK) --now;
          break;
        default:
          if (now + 1 < past.size() && QORUndoManager::Redo() == S_OK) ++now;
      }
      ASSERT_EQ(LookOf(picture), past[now]) << step;
    }
    const Scene other;
    ASSERT_EQ(QORClipboard::Cut({picture}), S_OK);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(other.view);
    ASSERT_EQ(pasted.Size(), 1);
    // The list counts from 1, so this is its only member.
    EXPECT_EQ(LookOf(pasted[1]), past[now]);
    QORDocument* const document = QORILinkableObject_var(pasted[1])->GetDocument();
    // The handle in the list is used again after the document is closed and loaded, and must then
    // lead to the same look.
    document->Close();
    document->Load();
    EXPECT_EQ(LookOf(pasted[1]), past[now]);
  }
}

TEST(FrameContent, FitsInUnlessItNeedsItsOwnSize) {
  const auto content = QORVar<QOR2DRep>::Adopt(new QOR2DRep);
  content->SetBoundingElement({0, 10, 0, 5});
  const auto free = QORVar<QORAnnFrameContent2DBagRep>::Adopt(new QORAnnFrameContent2DBagRep);
  EXPECT_EQ(free->SetWidthAndHeightToFit(30, 30), S_OK);
  // With no child there is nothing to scale: the call succeeds but sets no matrix, so callers must
  // check for one.
  EXPECT_FALSE(free->GetMatrix()) << "empty";
  free->AddChild(content);
  EXPECT_EQ(free->SetWidthAndHeightToFit(30, 30), S_OK);
  ASSERT_TRUE(free->GetMatrix());
  // The content is 10 by 5, so 30 by 30 would allow factors of 3 and 6; the smaller one is taken,
  // so that it fits both ways.
  EXPECT_FLOAT_EQ(free->GetMatrix()->coefficients[0], 3);

  const auto fixed = QORVar<QORAnnFrameContent2DBagRep>::Adopt(new QORAnnFrameContent2DBagRep(40, 20));
  double width = 0, height = 0;
  // S_FALSE counts as success for SUCCEEDED, so a caller must compare the result itself to learn
  // that the content insists on its own size.
  EXPECT_EQ(fixed->SetWidthAndHeightToFit(30, 30), S_FALSE);
  EXPECT_EQ(fixed->GetNeededWidthAndHeight(width, height), S_OK);
  EXPECT_EQ(std::pair(width, height), std::pair(40.0, 20.0));
}

}  // namespace

// How pictures look on the sheet: cropped and scaled, from what their stream says.
#include <optional>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnImageStream.m/LocalInterfaces/PictureStreams.h"

namespace {

// A picture with all that it is shown by. Crops are shares of the picture, sizes those on the sheet.
template <class Picture>
struct ShownPicture {
  QORVar<Picture> picture;
  double width, height;  // of the whole picture, scaled
  double left, right, top, bottom;
  double horizontalScale, verticalScale;
};

// Nothing when the picture can't be read.
template <class Picture>
std::optional<ShownPicture<Picture>> ReadPicture(const QORIAnnImageStream_var& stream) {
  if (AnnMissing(stream)) return {};
  ShownPicture<Picture> shown;
  QORBaseUnknown_var picture;
  const bool isRead = SUCCEEDED(stream->GetSize(shown.width, shown.height)) &&
                      SUCCEEDED(stream->GetCrops(shown.left, shown.right, shown.top, shown.bottom)) &&
                      SUCCEEDED(stream->GetScales(shown.horizontalScale, shown.verticalScale)) &&
                      SUCCEEDED(stream->GetImageStream(picture));
  if (AnnFails(isRead)) return {};
  shown.picture = QORCast<Picture>(picture);
  if (AnnMissing(shown.picture)) return {};
  for (double* percent :
       {&shown.left, &shown.right, &shown.top, &shown.bottom, &shown.horizontalScale, &shown.verticalScale})
    *percent /= 100;
  shown.width *= shown.horizontalScale;
  shown.height *= shown.verticalScale;
  return shown;
}

}  // namespace

class QORERasterImageStream2DGeoVisu : public QORExtIVisu {
  QOR_CLASS(QORERasterImageStream2DGeoVisu, QORExtIVisu, QORDataExtension, "AnnRasterImageStream")
 public:
  QORRep* BuildNewRep() override;
};
QOR_TIE(QORERasterImageStream2DGeoVisu, QORI2DGeoVisu)

class QOREVectorImageStream2DGeoVisu : public QORExtIVisu {
  QOR_CLASS(QOREVectorImageStream2DGeoVisu, QORExtIVisu, QORDataExtension, "AnnVectorImageStream")
 public:
  QORRep* BuildNewRep() override;
};
QOR_TIE(QOREVectorImageStream2DGeoVisu, QORI2DGeoVisu)

// A rectangle in the whole picture, which lies over it as a texture: what is left of it stays in its place.
QORRep* QORERasterImageStream2DGeoVisu::BuildNewRep() {
  const auto shown = ReadPicture<QORPixelImage>(GetImpl());
  if (!shown) return nullptr;
  const float left = shown->width * shown->left, right = shown->width * (1 - shown->right);
  const float bottom = shown->height * shown->bottom, top = shown->height * (1 - shown->top);
  const float corners[] = {left, bottom, right, bottom, right, top, left, top};
  const int cornerCount = 4;
  if (!(left < right && bottom < top)) return nullptr;  // crops and scales leave nothing of it

  constexpr int textureFunction = 3, planarMapping = 1;
  auto* const material = new QORGraphicMaterial(new QORTexturePixelImage(shown->picture), textureFunction, 0, 0,
                                                planarMapping, 0, 0, nullptr, nullptr);
  const float across[] = {1 / static_cast<float>(shown->width), 0, 0, 0};
  const float upwards[] = {0, 1 / static_cast<float>(shown->height), 0, 0};
  material->SetPlanar(0, across);
  material->SetPlanar(1, upwards);
  material->SetMaterialPropertiesActivation(1);
  auto* const polygon = new QOR2DPerforatedPolygonRep(1, &cornerCount, corners, 1);
  polygon->SetGraphicMaterial(material);
  return polygon;
}

// What is left of the picture starts at the origin. A single line across or upwards has no area, so it can be neither
// cropped nor scaled, but it is shown.
QORRep* QOREVectorImageStream2DGeoVisu::BuildNewRep() {
  const auto shown = ReadPicture<QORVectorImage>(GetImpl());
  if (!shown) return nullptr;
  QORVar<QORVectorImage> picture = shown->picture;
  float width = 0, height = 0;
  picture->GetWidthAndHeight(width, height);
  if (shown->left != 0 || shown->right != 0 || shown->top != 0 || shown->bottom != 0)
    picture = QORVar<QORVectorImage>::Adopt(picture->CreateSubImage(
        width * shown->left, height * shown->bottom, width * (1 - shown->right), height * (1 - shown->top)));
  if (AnnMissing(picture)) return nullptr;
  if (shown->horizontalScale != 1 || shown->verticalScale != 1) {
    picture->GetWidthAndHeight(width, height);
    const HRESULT scaled = picture->SetWidthAndHeight(width * shown->horizontalScale, height * shown->verticalScale);
    if (AnnFails(SUCCEEDED(scaled))) return nullptr;
  }
  const float origin[2] = {0, 0};
  auto* const rep = new QOR2DImageVectorRep(origin, picture);
  rep->SetBoundingElement({0, static_cast<float>(shown->width * (1 - shown->left - shown->right)), 0,
                           static_cast<float>(shown->height * (1 - shown->top - shown->bottom))});
  return rep;
}

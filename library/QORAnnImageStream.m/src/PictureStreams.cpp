/*
 * Keeps a picture as a sequence of bytes in named properties of its feature, next to its size,
 * format, crops, scales and flags. The shared adapter checks the values and moves them through
 * Read and Write, while the raster and vector classes turn a picture into bytes and back. Getters
 * set a default first, and Read leaves it alone when the property doesn't exist. The format has to
 * be set before the picture, because a picture is encoded in the format that is stored at that
 * time.
 */
#include "library/QORAnnImageStream.m/LocalInterfaces/PictureStreams.h"

#include "host/features/spec_object.h"
#include "host/math/finite.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QOR_BOA(QORERasterImageStream, QORIAnnRasterImageStream)
QOR_BOA(QOREVectorImageStream, QORIAnnVectorImageStream)

namespace {

// The length and the buffer belong to the streamer, so this is called after the picture has been
// streamed into it.
_SEQUENCE_octet BytesOf(const QORStreamer& streamer) {
  return {streamer.GetLength(), reinterpret_cast<const unsigned char*>(streamer.GetBuffer())};
}

template <class Picture>
HRESULT Decode(const _SEQUENCE_octet& bytes, QORBaseUnknown_var& picture) {
  // Adopt takes over the reference that comes with new, so the picture is released when decoding
  // fails. The caller's variable is assigned after success and not before.
  const auto decoded = QORVar<Picture>::Adopt(new Picture);
  QORStreamer streamer(reinterpret_cast<const char*>(bytes.GetBuffer()), bytes.length());
  if (FAILED(decoded->UnStream(streamer))) return E_FAIL;
  picture = decoded;
  return S_OK;
}

// 0 crops nothing, and 100 is refused because a single side would then take away the whole
// picture. NaN fails both comparisons.
bool IsCrop(double percent) { return percent >= 0 && percent < 100; }
// There is no upper limit as for crops, so infinity has to be refused separately. A scale of 0 is
// accepted.
bool IsScale(double percent) { return percent >= 0 && AreFinite(percent); }

}  // namespace

template <class T>
HRESULT QORAnnImageStreamAdapter::Read(const char* name, T& value) const {
  const QORIProperty_var properties = GetImpl();
  if (AnnMissing(properties)) return E_UNEXPECTED;
  CORBAAny stored;
  // A property that was never written is no error: the value keeps what the caller put there.
  // GetScales relies on this and answers 100 and 100 for a picture that was never scaled.
  if (!properties->HasProperty(name)) return S_OK;
  // The stored value must also have the type that is asked for, so a property has to be read with
  // the type it was written with.
  const bool isRead = SUCCEEDED(properties->GetProperty(name, stored)) && stored.Get(value);
  return AnnFails(isRead) ? E_UNEXPECTED : S_OK;
}

template <class T>
HRESULT QORAnnImageStreamAdapter::Write(const char* name, const T& value) const {
  const QORIProperty_var properties = GetImpl();
  if (AnnMissing(properties)) return E_UNEXPECTED;
  CORBAAny stored;
  stored.Set(value);
  return AnnFails(SUCCEEDED(properties->SetProperty(name, stored))) ? E_UNEXPECTED : S_OK;
}

// --------------------------------------------------------------------------------------------------------- The picture

HRESULT QORAnnImageStreamAdapter::SetImageStream(QORBaseUnknown* picture) {
  int format = 0;
  Encoded encoded;
  // This is the default format when none was stored. It is written together with the bytes below,
  // so that from then on the format is explicit.
  if (FAILED(GetImageFormat(format))) return E_UNEXPECTED;
  const bool isEncoded =
      IsImageFormatSupported(format) && SUCCEEDED(EncodeImage(picture, format, encoded)) && encoded.bytes.length() > 0;
  if (AnnFails(isEncoded)) return E_INVALIDARG;
  // The first write that fails stops the chain, and the bytes come last.
  const bool isStored = SUCCEEDED(Write("ImageWidth", encoded.width)) &&
                        SUCCEEDED(Write("ImageHeight", encoded.height)) && SUCCEEDED(Write("ImageFormat", format)) &&
                        SUCCEEDED(Write("ImageStream", encoded.bytes));
  return isStored ? S_OK : E_UNEXPECTED;
}

HRESULT QORAnnImageStreamAdapter::GetImageStream(QORBaseUnknown_var& picture) {
  picture = nullptr;
  _SEQUENCE_octet bytes;
  // Without a stored picture the sequence stays empty and goes to DecodeImage all the same, which
  // then decides about the result.
  if (const HRESULT result = Read("ImageStream", bytes); FAILED(result)) return result;
  return AnnFails(SUCCEEDED(DecodeImage(bytes, picture))) ? E_UNEXPECTED : S_OK;
}

// Changes the number alone. Bytes that are already stored aren't encoded again, so the new format
// takes effect with the next SetImageStream.
HRESULT QORAnnImageStreamAdapter::SetImageFormat(int format) {
  if (AnnFails(IsImageFormatSupported(format))) return E_INVALIDARG;
  return Write("ImageFormat", format);
}

HRESULT QORAnnImageStreamAdapter::GetImageFormat(int& format) {
  format = GetDefaultImageFormat();
  return Read("ImageFormat", format);
}

HRESULT QORAnnImageStreamAdapter::GetSize(double& width, double& height) {
  // A picture without a stored size answers 0 by 0 and S_OK.
  width = height = 0;
  const HRESULT result = Read("ImageWidth", width);
  return FAILED(result) ? result : Read("ImageHeight", height);
}

// ----------------------------------------------------------------------------------------------------- How it is shown

HRESULT QORAnnImageStreamAdapter::SetCrops(double left, double right, double top, double bottom) {
  // All four sides are checked before the first is written, so one bad value changes nothing.
  if (AnnFails(IsCrop(left) && IsCrop(right) && IsCrop(top) && IsCrop(bottom))) return E_INVALIDARG;
  const bool isStored = SUCCEEDED(Write("LeftCrop", left)) && SUCCEEDED(Write("RightCrop", right)) &&
                        SUCCEEDED(Write("TopCrop", top)) && SUCCEEDED(Write("BottomCrop", bottom));
  return isStored ? S_OK : E_UNEXPECTED;
}

HRESULT QORAnnImageStreamAdapter::GetCrops(double& left, double& right, double& top, double& bottom) {
  left = right = top = bottom = 0;
  const bool isRead = SUCCEEDED(Read("LeftCrop", left)) && SUCCEEDED(Read("RightCrop", right)) &&
                      SUCCEEDED(Read("TopCrop", top)) && SUCCEEDED(Read("BottomCrop", bottom));
  return isRead ? S_OK : E_UNEXPECTED;
}

HRESULT QORAnnImageStreamAdapter::SetScales(double horizontal, double vertical) {
  if (AnnFails(IsScale(horizontal) && IsScale(vertical))) return E_INVALIDARG;
  const HRESULT result = Write("HorizontalScale", horizontal);
  return FAILED(result) ? result : Write("VerticalScale", vertical);
}

HRESULT QORAnnImageStreamAdapter::GetScales(double& horizontal, double& vertical) {
  // Scales are percentages, so 100 shows the picture at its own size.
  horizontal = vertical = 100;
  const HRESULT result = Read("HorizontalScale", horizontal);
  return FAILED(result) ? result : Read("VerticalScale", vertical);
}

HRESULT QORAnnImageStreamAdapter::SetStretchMode(unsigned char flag) {
  // Any flag other than 0 is stored as 1. It is a short because the getter reads a short.
  return Write("StretchMode", static_cast<short>(flag != 0));
}

HRESULT QORAnnImageStreamAdapter::GetStretchMode(unsigned char& flag) {
  // Stretching is on until it is switched off, unlike the locked ratio below, which starts at 0.
  // After a failed read the flag is 0 in both getters, whatever the default.
  short stored = 1;
  const HRESULT result = Read("StretchMode", stored);
  flag = SUCCEEDED(result) && stored != 0;
  return result;
}

HRESULT QORAnnImageStreamAdapter::SetLockRatio(unsigned char flag) {
  return Write("LockRatio", static_cast<short>(flag != 0));
}

HRESULT QORAnnImageStreamAdapter::GetLockRatio(unsigned char& flag) {
  short stored = 0;
  const HRESULT result = Read("LockRatio", stored);
  flag = SUCCEEDED(result) && stored != 0;
  return result;
}

// ---------------------------------------------------------------------------------------------------------- Both kinds

HRESULT QORERasterImageStream::EncodeImage(QORBaseUnknown* picture, int format, Encoded& encoded) const {
  const auto* pixels = QORCast<QORPixelImage>(picture);
  if (!pixels) return E_INVALIDARG;
  QORStreamer streamer;
  // PixelRuns selects StreamFormat5, and any other format that passed the check of SetImageStream
  // selects StreamFormat4.
  const HRESULT result = pixels->Stream(streamer, 0, format == PixelRuns ? StreamFormat5 : StreamFormat4);
  int columns = 0, rows = 0;
  pixels->GetSize(columns, rows);
  // The size is the number of pixels times the size of one: 200 columns of 0.25 give a width of
  // 50. It is filled in even if streaming failed, and the caller then discards it along with the
  // bytes.
  encoded = {BytesOf(streamer), columns * double(pixels->GetXPixelSize()), rows * double(pixels->GetYPixelSize())};
  return result;
}

HRESULT QORERasterImageStream::DecodeImage(const _SEQUENCE_octet& bytes, QORBaseUnknown_var& picture) const {
  return Decode<QORPixelImage>(bytes, picture);
}

// The format is ignored, as lines are streamed in one way. The size comes from the picture itself
// and needs no pixel size.
HRESULT QOREVectorImageStream::EncodeImage(QORBaseUnknown* picture, int, Encoded& encoded) const {
  const auto* lines = QORCast<QORVectorImage>(picture);
  if (!lines) return E_INVALIDARG;
  QORStreamer streamer;
  const HRESULT result = lines->Stream(streamer, 0);
  float width = 0, height = 0;
  lines->GetWidthAndHeight(width, height);
  encoded = {BytesOf(streamer), width, height};
  return result;
}

HRESULT QOREVectorImageStream::DecodeImage(const _SEQUENCE_octet& bytes, QORBaseUnknown_var& picture) const {
  return Decode<QORVectorImage>(bytes, picture);
}

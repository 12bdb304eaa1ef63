/*
 * Takes apart the two texts of a datum target: the first into one or two sizes, the second into a
 * label and the number at its end. Both size methods read through ReadSize, so they agree on the
 * split, and nothing is kept between calls.
 */
#include <algorithm>

#include "host/runtime/list.h"
#include "interfaces/kinds.h"
#include "interfaces/public.h"

// Reads what is written in the two halves of a datum target.
class QOREDftDatumTargetCheck : public QORImplements<QORIDftDatumTargetCheck> {
  QOR_CLASS(QOREDftDatumTargetCheck, QORBaseUnknown, QORCodeExtension, "DrwDatumTarget")
 public:
  HRESULT GetSizeTexts(int* hasDiameter, QORIStringList** parts) override;
  HRESULT CheckSizeTexts(int* wellFormed, QORRawCollint* numeric) override;
  HRESULT GetLabelAndNumber(char16_t** label, int* number) override;

 private:
  HRESULT ReadSize(int& hasDiameter, QORListValQORUnicodeString& parts);
};
QOR_TIE(QOREDftDatumTargetCheck, QORIDftDatumTargetCheck)

namespace {

constexpr bool IsDigit(char16_t character) { return character >= u'0' && character <= u'9'; }

// Allows one point, but not in front: "12.5" and "12." pass, ".5", "1.2.3" and "-3" don't. An
// empty text passes, as it has no character that could fail.
bool IsNumber(const QORUnicodeString& text) {
  const std::u16string_view units = text.View();
  return !units.starts_with(u'.') && std::ranges::count(units, u'.') <= 1 &&
         std::ranges::all_of(units, [](char16_t unit) { return unit == u'.' || IsDigit(unit); });
}

}  // namespace

HRESULT QOREDftDatumTargetCheck::ReadSize(int& hasDiameter, QORListValQORUnicodeString& parts) {
  const QORIDrwDatumTarget_var target = GetImpl();
  if (!target) return E_FAIL;
  hasDiameter = target->GetDiameterFlag();
  const QORUnicodeString size = target->GetFirstText();
  // The order of the separators decides, not their place: "10*20x30" splits at the x into "10*20"
  // and "30". A separator in front doesn't split, so "x20" stays one part.
  for (const char* separator : {"x", "X", "*"})
    if (const int place = size.SearchSubString(separator); place > 0) {
      parts.Append({size.GetSubString(0, place), size.GetSubString(place + 1)});
      return S_OK;
    }
  parts.Append(size);
  return S_OK;
}

HRESULT QOREDftDatumTargetCheck::GetSizeTexts(int* hasDiameter, QORIStringList** parts) {
  QORListValQORUnicodeString texts;
  if (!hasDiameter || !parts || FAILED(ReadSize(*hasDiameter, texts))) return E_FAIL;
  *parts = new QORIStringListImpl(texts);
  return S_OK;
}

// One size is well formed with or without a diameter, two only without: "10x20" with the flag
// gives 0. That is still S_OK, and numeric gets one entry for each part, in their order.
HRESULT QOREDftDatumTargetCheck::CheckSizeTexts(int* wellFormed, QORRawCollint* numeric) {
  if (!wellFormed || !numeric) return E_FAIL;
  *wellFormed = 0;
  int hasDiameter = 0;
  QORListValQORUnicodeString parts;
  if (FAILED(ReadSize(hasDiameter, parts))) return E_FAIL;
  *wellFormed = parts.Size() == 1 || !hasDiameter;
  for (const QORUnicodeString& part : parts) numeric->Append(IsNumber(part));
  return S_OK;
}

HRESULT QOREDftDatumTargetCheck::GetLabelAndNumber(char16_t** label, int* number) {
  if (!label || !number) return E_FAIL;
  const QORIDrwDatumTarget_var target = GetImpl();
  QORUnicodeString text = target ? target->GetSecondText() : QORUnicodeString();
  text.Strip();
  // Steps back over the digits at the end: "A12" goes from 3 to 1, which gives "A" and 12. "A1B"
  // stays whole and gives -1.
  int length = text.GetLength();
  while (length > 0 && IsDigit(text[length - 1])) --length;
  *label = text.GetSubString(0, length).ConvertToWideChar();
  if (!text.GetSubString(length).ConvertToNum(*number)) *number = -1;  // none, or too many digits for one
  return S_OK;
}

/*
 * Answers for a welding symbol on a drawing by reading and writing flat lists on its feature:
 * symbols, finishes, contours, texts and text heights. QORWelding turns a side and a position into
 * a place in such a list, and hands out WeldingText objects for the numbered texts. Reads of texts
 * go through ReadText, and writes through Write, which lengthens a list on demand. Places count
 * from 1.
 */
#include "host/drawing/axis_lines.h"
#include "host/features/fields.h"

namespace {

constexpr double StartHeight = 3.5;  // mm, of a text that was never scaled

std::u16string ReadText(const QORBaseUnknown* welding, const char* list, int position) {
  const QORFeatureAttribute* texts = QORFields(welding).Record().Find(list);
  // Lists grow only when written, so a place beyond the end is normal and reads as an empty text.
  // The position has to be at least 1.
  const bool isThere = texts && position <= static_cast<int>(texts->values.size());
  return isThere ? QORValueAs<std::u16string>(texts->At(position)) : std::u16string();
}

// Makes the list as long as it has to be.
HRESULT Write(const QORBaseUnknown* welding, const char* list, int position, QORFeatureValue value,
              const QORFeatureValue& filling) {
  const QORFields fields(welding);
  const QORFeatureAttribute* values = fields.Record().Find(list);
  if (!values) return E_FAIL;
  QORAttributeKey& key = *values->key;
  // Position 0 appends. With one value stored and position 4, three fillings are added before the
  // fourth is replaced. The list is looked up again in each round, so its size is the current one.
  while (static_cast<int>(fields.Record().Find(key)->values.size()) < position)
    if (const HRESULT result = fields.Record().ChangeValue(key, 0, filling); FAILED(result)) return result;
  return fields.Record().ChangeValue(key, position, std::move(value));
}

HRESULT WriteText(const QORBaseUnknown* welding, const char* list, int position, const QORUnicodeString& text) {
  return Write(welding, list, position, std::u16string(text.View()), std::u16string());
}

// One of the texts around the symbol.
class WeldingText : public QORImplements<QORIDrwPrivateText> {
 public:
  // Holds no text of its own: each call goes to the feature, so two objects with the same number
  // see the same text.
  WeldingText(const QORBaseUnknown_var& welding, int number) : welding_(welding), number_(number) {}
  QORUnicodeString GetString() override { return ReadText(welding_, "Texts", number_).c_str(); }
  HRESULT SetString(const QORUnicodeString& text) override { return WriteText(welding_, "Texts", number_, text); }
  HRESULT ApplyScale(int selector, double factor) override {
    constexpr int Heights = 7;
    // Written as a negation so that a factor that is not a number is refused too.
    if (selector != Heights || !(factor > 0)) return E_INVALIDARG;
    const std::vector<double> heights = QORFields(welding_).GetReals("TextHeights");
    // The factor applies to the present height: 3.5 scaled by 2 gives 7, and by 0.5 after that 3.5
    // again.
    const double height = number_ <= static_cast<int>(heights.size()) ? heights[number_ - 1] : StartHeight;
    // Filling with StartHeight leaves the other texts as they were: scaling text 3 first stores
    // 3.5 for texts 1 and 2, which is what they read as before.
    return Write(welding_, "TextHeights", number_, height * factor, StartHeight);
  }

 private:
  const QORBaseUnknown_var welding_;
  const int number_;
};

}  // namespace

class QORWelding : public QORImplements<QORIDftWelding> {
  QOR_CLASS(QORWelding, QORBaseUnknown, QORCodeExtension, "DrwWelding")
 public:
  HRESULT GetSymbol(int side, int position, QORUnicodeString& symbol) override {
    return Get("Symbols", side, position, symbol);
  }
  HRESULT SetSymbol(int side, int position, const QORUnicodeString& symbol) override {
    return Set("Symbols", side, position, symbol);
  }
  HRESULT GetFinish(int side, int position, QORUnicodeString& finish) override {
    return Get("Finishes", side, position, finish);
  }
  HRESULT SetFinish(int side, int position, const QORUnicodeString& finish) override {
    return Set("Finishes", side, position, finish);
  }
  // A contour has no position, so 1 stands in: the sides use places 1 and 3 of the list.
  HRESULT GetContour(int side, QORUnicodeString& contour) override { return Get("Contours", side, 1, contour); }
  HRESULT SetContour(int side, const QORUnicodeString& contour) override { return Set("Contours", side, 1, contour); }
  HRESULT GetKind(int* kind) override {
    if (!kind) return E_INVALIDARG;
    *kind = QORFields(this).GetInt("WeldKind");
    return S_OK;
  }
  HRESULT GetText(int number, QORIDrwPrivateText** text) override {
    constexpr int TextCount = 15;
    if (!text) return E_INVALIDARG;
    *text = nullptr;
    // The result is already null here, so a number out of range doesn't leave the caller an old
    // pointer.
    if (number < 1 || number > TextCount) return E_INVALIDARG;
    *text = new WeldingText(GetImpl(), number);
    return S_OK;
  }

 private:
  // Where the value stands in its list; 0 when there is no such place.
  static int PlaceOf(int side, int position) {
    const auto isKnown = [](int number) { return number == 1 || number == 2; };
    // Side 1 has places 1 and 2, side 2 has 3 and 4: side 2 with position 1 gives 4 + 1 - 2 = 3.
    return isKnown(side) && isKnown(position) ? 2 * side + position - 2 : 0;
  }
  HRESULT Get(const char* list, int side, int position, QORUnicodeString& text) const {
    const int place = PlaceOf(side, position);
    // The caller's text stays untouched when there is no such place.
    if (!place) return E_INVALIDARG;
    text = ReadText(GetImpl(), list, place).c_str();
    return S_OK;
  }
  HRESULT Set(const char* list, int side, int position, const QORUnicodeString& text) const {
    const int place = PlaceOf(side, position);
    return place ? WriteText(GetImpl(), list, place, text) : E_INVALIDARG;
  }
};
QOR_TIE(QORWelding, QORIDftWelding)

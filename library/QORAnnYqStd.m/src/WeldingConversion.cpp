/*
 * Exchanges what stands on the two sides of a welding symbol and renames single symbols, then has
 * the drawing feature updated. SwapWeldingSides collects the texts to be exchanged as neighbouring
 * pairs in an Exchange, whose Run then writes each text to the place of its partner. Reading must
 * therefore be complete before the first write, or a text would be overwritten before it was
 * saved. ConvertWeldingSymbols treats one position after the other and needs no such collection.
 * Both reach Redraw only when their change has succeeded.
 */
#include "library/QORAnnYqStd.m/PublicInterfaces/WeldingConversion.h"

#include <functional>
#include <vector>

#include "host/features/spec_object.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"

namespace {

constexpr int ArrowSide = 1, OtherSide = 2;
constexpr int KindWithSides = 1;
constexpr int FirstVersionWithMoreTexts = 21;  // which the next version exchanges

// Bits 2 to 9 of the parameter.
int VersionOf(QORIDftWelding* welding) {
  const QORISpecObject_var feature = welding;
  const QORISpecAttribute_var parameter = feature ? feature->GetAttribute("GlobalParameter") : nullptr;
  // A parameter of 88 is 22 << 2 and gives 22. Without the feature or its attribute the version is
  // 0, which counts as an old one.
  return parameter ? (parameter->GetInt() >> 2) & 0xFF : 0;
}

HRESULT Redraw(QORIDftWelding* welding) {
  const QORISpecObject_var feature = welding;
  if (!feature) return E_FAIL;
  feature->SetUpToDate(0);
  feature->Update(nullptr);
  return S_OK;
}

// A text of the symbol that can be exchanged with another one.
struct Place {
  std::function<HRESULT(const QORUnicodeString&)> write;
  QORUnicodeString text;  // what stands there
};

// Reads all before anything is written.
class Exchange {
 public:
  explicit Exchange(QORIDftWelding* welding) : welding_(welding) {}

  void AddSymbols(int position) {
    Add([=, this](int side, QORUnicodeString& text) { return welding_->GetSymbol(side, position, text); },
        [=, this](int side, const QORUnicodeString& text) { return welding_->SetSymbol(side, position, text); });
    Add([=, this](int side, QORUnicodeString& text) { return welding_->GetFinish(side, position, text); },
        [=, this](int side, const QORUnicodeString& text) { return welding_->SetFinish(side, position, text); });
  }
  void AddContours() {
    Add([this](int side, QORUnicodeString& text) { return welding_->GetContour(side, text); },
        [this](int side, const QORUnicodeString& text) { return welding_->SetContour(side, text); });
  }
  void AddTexts(int first, int second) {
    for (const int number : {first, second}) {
      QORIDrwPrivateText_var text;
      welding_->GetText(number, text.Receive());
      if (!text) {
        // This can leave half a pair in places_, but Run looks at isReadable_ before it touches
        // them.
        isReadable_ = false;
        return;
      }
      places_.push_back(
          {[text](const QORUnicodeString& string) { return text->SetString(string); }, text->GetString()});
    }
  }

  HRESULT Run() const {
    if (!isReadable_) return E_FAIL;
    for (std::size_t i = 0; i < places_.size(); ++i) {
      // i ^ 1 flips the lowest bit, so 0 and 1 are partners, as are 2 and 3. Each Add function
      // must therefore leave an even number of places.
      if (SUCCEEDED(places_[i].write(places_[i ^ 1].text))) continue;  // its partner stands beside it
      // Puts the old texts back, including that of the place that has just failed.
      for (std::size_t done = 0; done <= i; ++done) places_[done].write(places_[done].text);
      return E_FAIL;
    }
    return S_OK;
  }

 private:
  template <class Read, class Write>
  void Add(const Read& read, const Write& write) {
    for (const int side : {ArrowSide, OtherSide}) {
      QORUnicodeString text;
      // With &= one failed read stays on record, whatever the later reads return.
      isReadable_ &= SUCCEEDED(read(side, text));
      places_.push_back({[side, write](const QORUnicodeString& string) { return write(side, string); }, text});
    }
  }

  QORIDftWelding* welding_;
  std::vector<Place> places_;  // in pairs
  bool isReadable_ = true;
};

}  // namespace

int IsWeldingSystemChange(QORUnicodeString oldStandard, QORUnicodeString oldDisplay, QORUnicodeString newStandard,
                          QORUnicodeString newDisplay) {
  const auto isReversed = [](const QORUnicodeString& standard, const QORUnicodeString& display) {
    return standard == DftStandardName_ISO && display == "System-A";
  };
  // True if exactly one of the two is ISO with System-A: going from there to ISO with another
  // display counts, going between two other standards does not.
  return isReversed(oldStandard, oldDisplay) != isReversed(newStandard, newDisplay);
}

HRESULT SwapWeldingSides(QORIDftWelding* welding) {
  int kind = 0;
  if (!welding || FAILED(welding->GetKind(&kind))) return E_FAIL;
  // A symbol of another kind has nothing to exchange and is only redrawn.
  if (kind == KindWithSides) {
    Exchange exchange(welding);
    exchange.AddSymbols(1);
    exchange.AddContours();
    exchange.AddTexts(1, 4);
    exchange.AddTexts(2, 5);
    // Version 21 still exchanges 10 places, which are five pairs; from 22 on there are 24.
    if (VersionOf(welding) > FirstVersionWithMoreTexts) {
      exchange.AddSymbols(2);
      for (const auto& [first, second] : {std::pair(6, 8), {7, 9}, {10, 11}, {12, 13}, {14, 15}})
        exchange.AddTexts(first, second);
    }
    if (const HRESULT result = exchange.Run(); FAILED(result)) return result;
  }
  return Redraw(welding);
}

HRESULT ConvertWeldingSymbols(QORIDftWelding* welding, int upgradesEdge, int change) {
  if (!welding) return E_FAIL;
  const struct {
    bool isWanted;
    const char *old, *name;
  } renamings[] = {{upgradesEdge != 0, "Edge", "EdgeCommon"},
                   {change == FromISOWeldingSymbols, "VFlareISO", "EFlange"},
                   {change == ToISOWeldingSymbols, "EFlange", "VFlareISO"}};
  // Stays a failure if no name matches, so the caller can tell that nothing was renamed, and
  // nothing is redrawn.
  HRESULT result = E_FAIL;
  for (const int side : {ArrowSide, OtherSide})
    for (const int position : {1, 2}) {
      QORUnicodeString symbol;
      if (FAILED(welding->GetSymbol(side, position, symbol))) continue;
      for (const auto& renaming : renamings)
        if (renaming.isWanted && symbol == renaming.old) result = welding->SetSymbol(side, position, renaming.name);
    }
  return SUCCEEDED(result) ? Redraw(welding) : result;
}

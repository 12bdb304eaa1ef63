/*
 * Reads and writes the look of a dimension's text through the dress-ups of its main and dual
 * values. Most getters and setters hand a small function to Get or Set, which fetch the dress-ups
 * and apply it to each. The symbol is the prefix text of the main value, while the scale mode is
 * an attribute of the feature and the text box display belongs to the annotation component. A
 * HeldDimensionText spares a run of calls the repeated lookup by keeping the dress-ups in held_
 * while it lives. Refresh asks the model to build again.
 */
#include <cmath>
#include <type_traits>

#include "host/drawing/records.h"
#include "host/math/finite.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnColor.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnFonts.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnSymbols.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/HeldDimensionText.h"

// The text properties of a dimension are those of its values. They are read from the main one, S_DEFAULTED when the
// dual one has others, and written to both.
class QORDrwDimTextProperties : public QORDrwExtITextProperties {
  QOR_CLASS(QORDrwDimTextProperties, QORIDrwTextProperties, QORInterfaceExtension, "DrwDimension")

 public:
  HRESULT Refresh(const QORDrwRefreshContext& context) override;

  HRESULT GetFontName(QORUnicodeString& name) override;
  HRESULT SetFontName(const QORUnicodeString& name) override;
  HRESULT GetFontSize(double& size) override;
  HRESULT SetFontSize(const double& size) override;
  HRESULT GetColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) override;
  HRESULT SetColor(const unsigned& red, const unsigned& green, const unsigned& blue, const unsigned& alpha) override;
  // Text colour and font colour are one stored value, so setting either changes both.
  HRESULT GetFontColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) override {
    return GetColor(red, green, blue, alpha);
  }
  HRESULT SetFontColor(const unsigned& red, const unsigned& green, const unsigned& blue,
                       const unsigned& alpha) override {
    return SetColor(red, green, blue, alpha);
  }
  HRESULT GetBold(unsigned char& bold) override;
  HRESULT SetBold(const unsigned char& bold) override;
  HRESULT GetItalic(unsigned char& italic) override;
  HRESULT SetItalic(const unsigned char& italic) override;
  HRESULT GetUnderline(unsigned char& is) override { return GetScoring(Underline, is); }
  HRESULT SetUnderline(const unsigned char& is) override { return SetScoring(Underline, is); }
  HRESULT GetOverline(unsigned char& is) override { return GetScoring(Overline, is); }
  HRESULT SetOverline(const unsigned char& is) override { return SetScoring(Overline, is); }
  HRESULT GetStrikeThru(unsigned char& is) override { return GetScoring(StrikeThrough, is); }
  HRESULT SetStrikeThru(const unsigned char& is) override { return SetScoring(StrikeThrough, is); }
  HRESULT GetFontRatio(double& ratio) override;
  HRESULT SetFontRatio(const double& ratio) override;
  HRESULT GetCharacterSpacing(double& spacing) override;
  HRESULT SetCharacterSpacing(const double& spacing) override;

  HRESULT GetSupportedFrameTypes(int& count, QORDrwFrameType** types) override;
  HRESULT GetOrderedSupportedFrameNames(QORListValQORUnicodeString& names) override;
  HRESULT GetFrameType(QORDrwFrameType& type) override;
  HRESULT SetFrameType(const QORDrwFrameType& type) override;
  HRESULT GetFrameName(QORUnicodeString& name) override;
  HRESULT SetFrameName(const QORUnicodeString& name) override;

  // The prefix of the main value. S_NOTAPPLIED: there is none, because a text stands in place of the value.
  HRESULT GetSupportedSymbols(int& count, QORDrwSymbol** symbols) override;
  HRESULT GetSupportedSymbols(QORListValQORUnicodeString& tags) override;
  HRESULT GetSymbol(QORDrwSymbol& symbol) override;
  HRESULT SetSymbol(const QORDrwSymbol& symbol) override;
  HRESULT GetSymbol(QORUnicodeString& tag) override;
  HRESULT SetSymbol(const QORUnicodeString& tag) override;

  HRESULT GetScaleMode(QORDrwScaleMode& mode) override;
  HRESULT SetScaleMode(const QORDrwScaleMode& mode) override;
  HRESULT GetTextBoxDisplay(QORDftTextBoxDisplay& display) override;
  HRESULT SetTextBoxDisplay(const QORDftTextBoxDisplay& display) override;
  HRESULT GetBlankingMode(QORDrwBlankingMode& mode) override;
  HRESULT SetBlankingMode(const QORDrwBlankingMode& mode) override;

 private:
  // It fills held_ when it is made and empties it when it ends.
  friend HeldDimensionText;

  // One stored code stands for all of these, so a text has at most one of them and setting one
  // replaces another.
  enum Scoring { NoScoring = 0, Underline, StrikeThrough, Overline };

  struct DressUps {
    QORIDrwDimDressUp_var main, dual;  // the dual one may be null
  };
  // Gives the held pair if there is one, otherwise looks it up anew. An empty main means that the
  // dimension has no usable value.
  DressUps GetDressUps();
  template <class Read, class Value>
  HRESULT Get(Read read, Value& value);
  template <class Write>
  HRESULT Set(Write write);

  HRESULT GetScoring(Scoring wanted, unsigned char& is);
  HRESULT SetScoring(Scoring wanted, unsigned char is);
  QORIDrwDimText_var GetText();

  DressUps held_;  // empty unless a HeldDimensionText lives
};
QOR_BOA(QORDrwDimTextProperties, QORIDrwTextProperties)

namespace {

// By the code that the value holds.
constexpr QORDrwFrameType Frames[] = {FrameNone,
                                      FrameCircle,
                                      static_cast<QORDrwFrameType>(54),
                                      static_cast<QORDrwFrameType>(55),
                                      static_cast<QORDrwFrameType>(52),
                                      FrameRectangle,
                                      FrameOblong,
                                      FrameRightFlag,
                                      static_cast<QORDrwFrameType>(56)};
// Stands for a prefix that is not among the symbols of the standard, an empty one included, and
// asks for removal when it is set.
const char* const NoSymbol = "NoSymbol";

constexpr double PropertyTolerance = 0.0005;
// Applied on reading and writing alike: 0.8 stays, while 0 and -2 become 1, so a stored ratio that
// cannot scale a text does not reach the caller.
double ValidRatio(double ratio) { return ratio > 0 ? ratio : 1.0; }
double ValidSpacing(double spacing) { return spacing < -1.0001 ? 0.2 : spacing; }
QORDrwBlankingMode ValidBlanking(int mode) {
  return mode == BlankArea || mode == BlankAreaAndGeometry ? static_cast<QORDrwBlankingMode>(mode) : BlankNone;
}

// Floating point values may differ by the tolerance, so that rounding does not make the dual value
// look different: 3.5 and 3.5004 are equal, 3.5 and 3.501 are not. Other types must match exactly.
template <class Value>
bool AreEqual(const Value& a, const Value& b) {
  if constexpr (std::is_floating_point_v<Value>)
    return std::abs(a - b) <= PropertyTolerance;
  else
    return a == b;
}

}  // namespace

// ---- The values

HeldDimensionText::HeldDimensionText(QORBaseUnknown* dimension)
    : text_(QORExtensionOf<QORDrwDimTextProperties>(dimension)) {
  // The lookup runs once here, and the calls made on this extension until the destructor reuse its
  // result. A dimension without the extension leaves text_ null and both ends do nothing.
  if (text_) text_->held_ = text_->GetDressUps();
}
HeldDimensionText::~HeldDimensionText() {
  // Must be emptied, or later calls would go on with the old pair, for instance without a dual
  // value that was created in the meantime.
  if (text_) text_->held_ = {};
}

QORDrwDimTextProperties::DressUps QORDrwDimTextProperties::GetDressUps() {
  if (held_.main) return held_;
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORIDrwDimValue_var value = dimension ? dimension->GetValue() : QORIDrwDimValue_var();
  const QORIDrwDimValueComponent_var main = value ? value->GetMainValueComponent() : QORIDrwDimValueComponent_var();
  // The empty pair makes Get and Set answer E_FAIL.
  if (AnnMissing(main)) return {};
  // Without a dual component the dual dress-up is null, and the main one then answers alone.
  const QORIDrwDimValueComponent_var dual = value->GetDualValueComponent();
  return {main->GetDressUp(), dual ? dual->GetDressUp() : QORIDrwDimDressUp_var()};
}

// Applies read to the main dress-up and hands that value out even with S_DEFAULTED: sizes 3.5 and
// 5 give 3.5 and S_DEFAULTED. On E_FAIL the value is left as it was.
template <class Read, class Value>
HRESULT QORDrwDimTextProperties::Get(Read read, Value& value) {
  const DressUps dressUps = GetDressUps();
  if (!dressUps.main) return E_FAIL;
  value = read(*dressUps.main);
  // Naming Value makes both sides convert to it before they are compared, whatever type read
  // returns, such as a bool read into an unsigned char.
  return !dressUps.dual || AreEqual<Value>(value, read(*dressUps.dual)) ? S_OK : S_DEFAULTED;
}

// Success means that there was a main dress-up to write to; what the single writes return is not
// passed on.
template <class Write>
HRESULT QORDrwDimTextProperties::Set(Write write) {
  const DressUps dressUps = GetDressUps();
  if (!dressUps.main) return E_FAIL;
  write(*dressUps.main);
  if (dressUps.dual) write(*dressUps.dual);
  return S_OK;
}

HRESULT QORDrwDimTextProperties::Refresh(const QORDrwRefreshContext& context) {
  constexpr int AfterChange = 1;
  // A refresh after a change builds with the origin of a property edit, any other with that of a
  // plain build. Without a model there is nothing to do, which is still a success.
  if (const QORIDrwDimDimensionMdl_var model = GetImpl())
    model->Build(context.Value == AfterChange ? DrwOriginProperty : DrwOriginBuild);
  return S_OK;
}

// ---- Characters

HRESULT QORDrwDimTextProperties::GetFontName(QORUnicodeString& name) {
  // Families are compared, not the stored names, so two names of one family do not count as
  // different.
  return Get([](QORIDrwDimDressUp& dressUp) { return AnnFonts::GetFamily(dressUp.GetFontName()); }, name);
}
HRESULT QORDrwDimTextProperties::SetFontName(const QORUnicodeString& name) {
  return Set([&](QORIDrwDimDressUp& dressUp) { dressUp.SetFontName(name); });
}

HRESULT QORDrwDimTextProperties::GetFontSize(double& size) {
  return Get([](QORIDrwDimDressUp& dressUp) { return dressUp.GetSize(); }, size);
}
HRESULT QORDrwDimTextProperties::SetFontSize(const double& size) {
  // Written as a negated comparison so that NaN, for which every comparison is false, is refused
  // too. The second test stops infinity.
  if (!(size >= DftMinFontSize) || !AreFinite(size)) return E_INVALIDARG;
  return Set([&](QORIDrwDimDressUp& dressUp) { dressUp.SetSize(size); });
}

HRESULT QORDrwDimTextProperties::GetColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) {
  const DressUps dressUps = GetDressUps();
  if (!dressUps.main) return E_FAIL;
  int stored = 0;
  dressUps.main->GetTextColor(stored);
  const AnnColor color = AnnColor::Unpack(stored);
  red = color.red;
  green = color.green;
  blue = color.blue;
  alpha = color.alpha;
  return S_OK;
}
HRESULT QORDrwDimTextProperties::SetColor(const unsigned& red, const unsigned& green, const unsigned& blue,
                                          const unsigned& alpha) {
  // The four channels share one stored number, so a caller who wants to change only alpha must
  // pass the present colours along.
  const int color = AnnColor{red, green, blue, alpha}.Pack();
  return Set([=](QORIDrwDimDressUp& dressUp) { dressUp.SetTextColor(color); });
}

HRESULT QORDrwDimTextProperties::GetBold(unsigned char& bold) {
  return Get([](QORIDrwDimDressUp& dressUp) { return dressUp.GetBold(); }, bold);
}
HRESULT QORDrwDimTextProperties::SetBold(const unsigned char& bold) {
  return Set([&](QORIDrwDimDressUp& dressUp) { dressUp.SetBold(bold); });
}
HRESULT QORDrwDimTextProperties::GetItalic(unsigned char& italic) {
  // Of the font that is drawn: its family may have no italics.
  return Get(
      [](QORIDrwDimDressUp& dressUp) { return (AnnFonts::GetStyle(dressUp.GetFontName()) & AnnFonts::Italic) != 0; },
      italic);
}
HRESULT QORDrwDimTextProperties::SetItalic(const unsigned char& italic) {
  // Writes the flag, whereas GetItalic asks the style of the font. The getter can therefore still
  // say 0 after a 1 was set.
  return Set([&](QORIDrwDimDressUp& dressUp) { dressUp.SetItalic(italic); });
}

// The codes are compared before the wanted one is looked for. With Underline on the main value and
// Overline on the dual one, a question for StrikeThrough gives 0 and S_DEFAULTED. Without
// dress-ups the code stays NoScoring, so the flag is 0 beside E_FAIL.
HRESULT QORDrwDimTextProperties::GetScoring(Scoring wanted, unsigned char& is) {
  unsigned char scoring = NoScoring;
  const HRESULT result = Get([](QORIDrwDimDressUp& dressUp) { return dressUp.GetScoringDescription1(); }, scoring);
  is = scoring == wanted;
  return result;
}
HRESULT QORDrwDimTextProperties::SetScoring(Scoring wanted, unsigned char is) {
  unsigned char present = 0;
  // Needed because switching off writes NoScoring: without it, switching off Underline on a
  // struck-through text would remove the strike. When the two values differ the result is
  // S_DEFAULTED, so the write goes ahead and makes them alike.
  if (GetScoring(wanted, present) == S_OK && (present != 0) == (is != 0)) return S_OK;  // another one stays
  return Set([=](QORIDrwDimDressUp& dressUp) { dressUp.SetScoringDescription1(is ? wanted : NoScoring); });
}

HRESULT QORDrwDimTextProperties::GetFontRatio(double& ratio) {
  return Get([](QORIDrwDimDressUp& dressUp) { return ValidRatio(dressUp.GetRatio()); }, ratio);
}
HRESULT QORDrwDimTextProperties::SetFontRatio(const double& ratio) {
  // Checked ahead of ValidRatio, which would quietly turn NaN into 1 and let infinity through.
  if (!AreFinite(ratio)) return E_INVALIDARG;
  return Set([&](QORIDrwDimDressUp& dressUp) { dressUp.SetRatio(ValidRatio(ratio)); });
}
HRESULT QORDrwDimTextProperties::GetCharacterSpacing(double& spacing) {
  return Get([](QORIDrwDimDressUp& dressUp) { return ValidSpacing(dressUp.GetSpacing()); }, spacing);
}
HRESULT QORDrwDimTextProperties::SetCharacterSpacing(const double& spacing) {
  // NaN and positive infinity are not below the limit in ValidSpacing, so they have to be refused
  // here.
  if (!AreFinite(spacing)) return E_INVALIDARG;
  return Set([&](QORIDrwDimDressUp& dressUp) { dressUp.SetSpacing(ValidSpacing(spacing)); });
}

// ---- Frame

HRESULT QORDrwDimTextProperties::GetSupportedFrameTypes(int& count, QORDrwFrameType** types) {
  if (!types) return E_INVALIDARG;
  // The caller receives an array of its own, in the order of the stored codes, and has to free it
  // with delete[].
  count = static_cast<int>(std::size(Frames));
  *types = new QORDrwFrameType[std::size(Frames)];
  std::copy(std::begin(Frames), std::end(Frames), *types);
  return S_NOTAPPLIED;
}

// Lists the names in the order for display, which is not that of the codes in Frames: first the
// five fixed ones, then those that the standard names itself.
HRESULT QORDrwDimTextProperties::GetOrderedSupportedFrameNames(QORListValQORUnicodeString& names) {
  names.RemoveAll();
  const QORIDftAnnDataFromStd_var standard = QORTextBasicServices::GetAnnStandard(GetImpl());
  if (!standard) return E_UNEXPECTED;
  for (const char* name : {"NoFrame", "Variable_Rectangle", "Variable_Circle", "Variable_RightFlag", "Variable_Oblong"})
    names.Append(name);
  for (const int type : {52, 56, 54, 55}) {
    QORUnicodeString name;
    // A type that the standard has no name for is left out, so the list may be shorter than
    // Frames.
    if (SUCCEEDED(standard->GetFrameName(type, name)) && !name.IsNull()) names.Append(name);
  }
  return S_NOTAPPLIED;
}

HRESULT QORDrwDimTextProperties::GetFrameType(QORDrwFrameType& type) {
  constexpr auto unknown = static_cast<QORDrwFrameType>(255);
  return Get(
      [](QORIDrwDimDressUp& dressUp) {
        const QORIDrwDimFrame_var frame = dressUp.GetFrame();
        const unsigned code = frame ? frame->GetFrameDescription1() : 0;
        // The stored code is an index into Frames: 5 gives FrameRectangle, and 9 or more lies
        // outside its nine entries and gives 255. A dress-up without a frame counts as code 0,
        // FrameNone.
        return code < std::size(Frames) ? Frames[code] : unknown;
      },
      type);
}
HRESULT QORDrwDimTextProperties::SetFrameType(const QORDrwFrameType& type) {
  const auto* found = std::find(std::begin(Frames), std::end(Frames), type);
  if (found == std::end(Frames)) return E_FAIL;
  // The inverse of the lookup in GetFrameType: FrameOblong stands at index 6 and is stored as 6.
  // Reordering Frames would therefore change the meaning of dimensions already stored.
  const auto code = static_cast<unsigned char>(found - std::begin(Frames));
  return Set([=](QORIDrwDimDressUp& dressUp) {
    // A dress-up without a frame is passed over, and the result is still S_OK.
    if (const QORIDrwDimFrame_var frame = dressUp.GetFrame()) frame->SetFrameDescription1(code);
  });
}

HRESULT QORDrwDimTextProperties::GetFrameName(QORUnicodeString& name) {
  const QORIDftAnnDataFromStd_var standard = QORTextBasicServices::GetAnnStandard(GetImpl());
  if (!standard) return E_UNEXPECTED;
  QORDrwFrameType type;
  const HRESULT result = GetFrameType(type);
  // A name is given only when both values have the same frame. With S_DEFAULTED the name is left
  // untouched, unlike the type, which GetFrameType hands out even then.
  return result == S_OK ? standard->GetFrameName(type, name) : result;
}
HRESULT QORDrwDimTextProperties::SetFrameName(const QORUnicodeString& name) {
  const QORIDftAnnDataFromStd_var standard = QORTextBasicServices::GetAnnStandard(GetImpl());
  if (!standard) return E_UNEXPECTED;
  int type = FrameNone;
  if (FAILED(standard->GetFrameType(name, type))) return E_INVALIDARG;
  // The standard may know a name whose type is not in Frames; the E_FAIL for it is turned into
  // E_INVALIDARG, as for an unknown name.
  return SetFrameType(static_cast<QORDrwFrameType>(type)) == E_FAIL ? E_INVALIDARG : S_OK;
}

// ---- Symbol

QORIDrwDimText_var QORDrwDimTextProperties::GetText() {
  const DressUps dressUps = GetDressUps();
  // The text is another interface of the main dress-up, so it is null when that one is missing.
  return dressUps.main;
}

HRESULT QORDrwDimTextProperties::GetSupportedSymbols(int& count, QORDrwSymbol** symbols) {
  if (!symbols) return E_INVALIDARG;
  // The caller owns the new array and has to free it with delete[].
  count = SymbolListSize;
  *symbols = new QORDrwSymbol[SymbolListSize];
  for (int i = 0; i < SymbolListSize; ++i) (*symbols)[i] = static_cast<QORDrwSymbol>(i + DrwNoSymbol);
  return S_NOTAPPLIED;
}
HRESULT QORDrwDimTextProperties::GetSupportedSymbols(QORListValQORUnicodeString& tags) {
  tags.RemoveAll();
  const QORIDftAnnDataFromStd_var standard = QORTextBasicServices::GetAnnStandard(GetImpl());
  if (!standard) return E_UNEXPECTED;
  standard->GetSymbolList(tags);
  // A standard without any symbol is unexpected, since the tag versions of GetSymbol and SetSymbol
  // check against this list.
  return AnnFails(tags.Size() > 0) ? E_UNEXPECTED : S_NOTAPPLIED;
}

HRESULT QORDrwDimTextProperties::GetSymbol(QORDrwSymbol& symbol) {
  symbol = DrwNoSymbol;
  const QORIDrwDimText_var text = GetText();
  if (!text) return E_UNEXPECTED;
  QORUnicodeString prefix;
  const HRESULT result = text->GetPSText(prefix, 1);
  // Runs downwards without stopping, so of several entries with the same tag the lowest index
  // wins. No match leaves DrwNoSymbol.
  for (int i = SymbolListSize - 1; i >= 0; --i)
    if (SymbolList[i].tag == prefix) symbol = static_cast<QORDrwSymbol>(i);
  return result;
}
HRESULT QORDrwDimTextProperties::GetSymbol(QORUnicodeString& tag) {
  const QORIDrwDimText_var text = GetText();
  if (!text) return E_UNEXPECTED;
  const HRESULT result = text->GetPSText(tag, 1);
  QORListValQORUnicodeString known;
  GetSupportedSymbols(known);
  // A prefix typed as free text is reported as NoSymbol, not as itself, because callers expect a
  // tag from the list.
  if (!known.Locate(tag)) tag = NoSymbol;
  return result;
}

HRESULT QORDrwDimTextProperties::SetSymbol(const QORDrwSymbol& symbol) {
  const QORIDrwDimText_var text = GetText();
  if (!text) return E_UNEXPECTED;
  // Has to come before SymbolList is indexed with the symbol.
  if (symbol < DrwNoSymbol || symbol > DrwSymbolLast) return E_INVALIDARG;
  QORDrwSymbol present;
  if (symbol != DrwNoSymbol) return text->SetPSText(SymbolList[symbol].tag, 1);
  GetSymbol(present);
  return present == DrwNoSymbol ? S_OK : text->SetPSText("", 1);  // a prefix that is no symbol stays
}
HRESULT QORDrwDimTextProperties::SetSymbol(const QORUnicodeString& tag) {
  const QORIDrwDimText_var text = GetText();
  if (!text) return E_UNEXPECTED;
  QORListValQORUnicodeString known;
  GetSupportedSymbols(known);
  // Only tags of the current standard are written, so that GetSymbol can recognise them
  // afterwards.
  if (tag != NoSymbol) return known.Locate(tag) ? text->SetPSText(tag, 1) : E_FAIL;
  QORUnicodeString present;
  GetSymbol(present);
  // NoSymbol here means that the prefix is empty or free text. It is kept, and only a known symbol
  // is cleared.
  return present == NoSymbol ? S_OK : text->SetPSText("", 1);
}

// ---- Place

HRESULT QORDrwDimTextProperties::GetScaleMode(QORDrwScaleMode& mode) {
  const QORISpecObject_var feature = GetImpl();
  if (!feature) return E_FAIL;
  const QORISpecAttribute_var stored = feature->GetAttribute("ScaleMode");
  // A feature without the attribute scales with its view; SetScaleMode relies on this default.
  mode = stored ? static_cast<QORDrwScaleMode>(stored->GetByte()) : ScaledWithView;
  return S_OK;
}
HRESULT QORDrwDimTextProperties::SetScaleMode(const QORDrwScaleMode& mode) {
  const QORISpecObject_var feature = GetImpl();
  if (!feature) return E_FAIL;
  QORISpecAttribute_var stored = feature->GetAttribute("ScaleMode");
  // The default needs no attribute, so none is added for it. Once there is one it is written in
  // either case, or the way back to ScaledWithView would be lost.
  if (!stored && mode == ScaledWithView) return S_OK;
  if (!stored) stored = feature->AddAttribute("ScaleMode", tk_boolean, sp_IN);
  return stored ? stored->SetByte(static_cast<unsigned char>(mode)) : E_FAIL;
}

HRESULT QORDrwDimTextProperties::GetTextBoxDisplay(QORDftTextBoxDisplay& display) {
  const QORIDrwAnnotationComponent_var component = GetImpl();
  return component ? component->GetTextBoxDisplay(display) : E_FAIL;
}
HRESULT QORDrwDimTextProperties::SetTextBoxDisplay(const QORDftTextBoxDisplay& display) {
  const QORIDrwAnnotationComponent_var component = GetImpl();
  return component ? component->SetTextBoxDisplay(display) : E_FAIL;
}

HRESULT QORDrwDimTextProperties::GetBlankingMode(QORDrwBlankingMode& mode) {
  // Codes other than the two blanking ones read as BlankNone before the values are compared, so
  // two different unknown codes count as equal.
  return Get([](QORIDrwDimDressUp& dressUp) { return ValidBlanking(dressUp.GetBlankingMode()); }, mode);
}
HRESULT QORDrwDimTextProperties::SetBlankingMode(const QORDrwBlankingMode& mode) {
  return Set(
      [&](QORIDrwDimDressUp& dressUp) { dressUp.SetBlankingMode(static_cast<unsigned char>(ValidBlanking(mode))); });
}

/*
 * Adapts the platform's text properties to the interface for other applications. Each call ends in
 * Run, which looks up the properties of the text and calls the member function it was given.
 * Change puts a test for finite numbers in front of it for values to be stored, and Read and Write
 * convert between enumerations and numbers. Macros produce the regular pairs of getter and setter;
 * the methods written out need a limit, a choice of overload, a string buffer or packing besides.
 * Nothing is cached, so a text that is deleted between two calls is noticed at the next.
 */
#include "host/math/finite.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnColor.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnPKZ.m/LocalInterfaces/QOREDftProperties.h"

// Lets other applications read and change the text properties of any text: each operation is that of the same name of
// QORIDrwTextProperties, which the kinds of annotation answer.
class QOREDftTextProperties : public QOREDftProperties, public QORImplements<QORIDftTextProperties> {
  QOR_CLASS(QOREDftTextProperties, QORBaseUnknown, QORCodeExtension, "DrwText")

  using Text = QORIDrwTextProperties;

  // Runs an operation of the text's own properties; E_FAIL when it has none, was deleted, or its drawing is closed.
  template <class Operation, class... Arguments>
  HRESULT Run(Operation operation, Arguments&&... arguments) {
    const QORIDrwTextProperties_var text = GetImpl();
    // The cast gives the plain pointer that a call through a pointer to member needs. The
    // arguments go on as named variables, so a getter writes straight into those of the caller.
    return text && !GetImpl()->IsNull() ? (static_cast<Text*>(text)->*operation)(arguments...) : E_FAIL;
  }
  // The same for one that stores the arguments.
  template <class Operation, class... Arguments>
  HRESULT Change(Operation operation, const Arguments&... arguments) {
    // One number that is not finite rejects the whole call before the text is touched, so a pair
    // such as the two margins is never half stored.
    return AreFinite(arguments...) ? Run(operation, arguments...) : E_INVALIDARG;
  }
  // An enumeration, which comes and goes as a number.
  template <class Enumeration>
  HRESULT Read(HRESULT (Text::*get)(Enumeration&), int& value) {
    Enumeration read{};
    const HRESULT result = Run(get, read);
    // The caller's number changes only on success; the local value keeps a failed reading away
    // from it.
    if (SUCCEEDED(result)) value = static_cast<int>(read);
    return result;
  }
  template <class Enumeration>
  HRESULT Write(HRESULT (Text::*set)(const Enumeration&), int value) {
    // Goes to Run directly, since a whole number needs no test for being finite. The setter takes
    // its enumeration by constant reference, to which the converted value binds.
    return Run(set, static_cast<Enumeration>(value));
  }

 public:
// By the form in which the value is passed.
#define BY_POINTER(Name, Type)                                                                             \
  HRESULT Get##Name(Type* value) override { return value ? Run(&Text::Get##Name, *value) : E_INVALIDARG; } \
  HRESULT Set##Name(Type value) override { return Change(&Text::Set##Name, value); }
// A reference needs no test for null, so the getter passes it on as it is; only the setter can
// answer E_INVALIDARG by itself.
#define BY_REFERENCE(Name, Type)                                                   \
  HRESULT Get##Name(Type& value) override { return Run(&Text::Get##Name, value); } \
  HRESULT Set##Name(const Type& value) override { return Change(&Text::Set##Name, value); }
// For values that the text holds as an enumeration but the interface passes as int. The type is
// deduced from the member function, so the macro needs the name alone.
#define ENUMERATION_BY_POINTER(Name)                                                                       \
  HRESULT Get##Name(int* value) override { return value ? Read(&Text::Get##Name, *value) : E_INVALIDARG; } \
  HRESULT Set##Name(int value) override { return Write(&Text::Set##Name, value); }
#define ENUMERATION_BY_REFERENCE(Name)                                             \
  HRESULT Get##Name(int& value) override { return Read(&Text::Get##Name, value); } \
  HRESULT Set##Name(const int& value) override { return Write(&Text::Set##Name, value); }
// The four channels travel together in the order red, green, blue, alpha. Being unsigned, they
// skip the test for finite numbers.
#define COLOR(Name)                                                                                          \
  HRESULT Get##Name(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) override {              \
    return Run(&Text::Get##Name, red, green, blue, alpha);                                                   \
  }                                                                                                          \
  HRESULT Set##Name(const unsigned& red, const unsigned& green, const unsigned& blue, const unsigned& alpha) \
      override {                                                                                             \
    return Run(&Text::Set##Name, red, green, blue, alpha);                                                   \
  }

  // Each line makes a getter and a setter, and the name must exist with both prefixes in the
  // interface and in the text's own properties. The form and type have to match the declaration in
  // the interface, or override fails to compile.
  BY_POINTER(Bold, unsigned char)
  BY_POINTER(Italic, unsigned char)
  BY_POINTER(Underline, unsigned char)
  BY_POINTER(Overline, unsigned char)
  BY_POINTER(StrikeThru, unsigned char)
  BY_POINTER(Superscript, unsigned char)
  BY_POINTER(Subscript, unsigned char)
  BY_POINTER(Kerning, unsigned char)
  BY_POINTER(FontRatio, double)
  BY_POINTER(CharacterSpacing, double)
  BY_REFERENCE(AutoFlip, unsigned char)
  BY_REFERENCE(FontSlant, double)
  BY_REFERENCE(LineSpacing, double)
  BY_REFERENCE(SuperscriptOffsetFactor, double)
  BY_REFERENCE(SubscriptOffsetFactor, double)
  BY_REFERENCE(SuperscriptSizeFactor, double)
  BY_REFERENCE(SubscriptSizeFactor, double)
  BY_REFERENCE(FrameThickness, unsigned)
  BY_REFERENCE(FrameLineType, unsigned)
  BY_REFERENCE(ShapesThickness, unsigned)
  BY_REFERENCE(ShapesLineType, unsigned)
  BY_REFERENCE(FrameFill, int)
  BY_REFERENCE(TextBackField, int)
  BY_REFERENCE(TextBoxDisplay, QORDftTextBoxDisplay)
  ENUMERATION_BY_POINTER(Justification)
  ENUMERATION_BY_POINTER(AnchorPoint)
  ENUMERATION_BY_POINTER(FrameType)
  ENUMERATION_BY_REFERENCE(LineSpacingMode)
  ENUMERATION_BY_REFERENCE(Mirroring)
  ENUMERATION_BY_REFERENCE(FontPitch)
  ENUMERATION_BY_REFERENCE(UnitDisplayMode)
  ENUMERATION_BY_REFERENCE(ScaleMode)
  ENUMERATION_BY_REFERENCE(BlankingMode)
  COLOR(FontColor)
  COLOR(FrameColor)
  COLOR(FrameFillColor)
  COLOR(ShapesColor)
#undef BY_POINTER
#undef BY_REFERENCE
#undef ENUMERATION_BY_POINTER
#undef ENUMERATION_BY_REFERENCE
#undef COLOR

  HRESULT GetFontName(char16_t** name) override;
  HRESULT SetFontName(const char16_t* name) override { return name ? Run(&Text::SetFontName, name) : E_INVALIDARG; }
  HRESULT GetFontSize(double* size) override { return size ? Run(&Text::GetFontSize, *size) : E_INVALIDARG; }
  HRESULT SetFontSize(double size) override {
    // A size that is not a number fails this comparison and is refused too; an infinite one passes
    // it and is stopped by Change.
    return size >= DftMinFontSize ? Change(&Text::SetFontSize, size) : E_INVALIDARG;
  }
  HRESULT GetColor(int* rgba) override;
  HRESULT SetColor(int rgba) override;

  HRESULT IsWrapped(int& mode) override { return Read(&Text::IsWrapped, mode); }
  HRESULT GetWrappingWidth(double& width) override { return Run(&Text::GetWrappingWidth, width); }
  HRESULT SetWrappingWidth(int mode, double width) override {
    // Mode and width are set in one call, so the text never has the new mode with the old width.
    // IsWrapped and GetWrappingWidth read them back separately.
    return Change(&Text::SetWrappingWidth, static_cast<QORDrwWrappingMode>(mode), width);
  }

  HRESULT GetFrameName(QORUnicodeString& name) override;
  HRESULT SetFrameName(const QORUnicodeString& name) override { return Run(&Text::SetFrameName, name); }
  HRESULT GetFrameMargin(double& horizontal, double& vertical) override {
    return Run(&Text::GetFrameMargin, horizontal, vertical);
  }
  HRESULT SetFrameMargin(const double& horizontal, const double& vertical) override {
    return Change(&Text::SetFrameMargin, horizontal, vertical);
  }

  using Tag = QORUnicodeString;
  HRESULT GetSupportedSymbols(QORListValQORUnicodeString& symbols) override {
    // The cast picks one overload by its signature; without it the type of the operation could not
    // be deduced. The same goes for the two methods below.
    return Run(static_cast<HRESULT (Text::*)(QORListValQORUnicodeString&)>(&Text::GetSupportedSymbols), symbols);
  }
  HRESULT GetSymbol(Tag& symbol) override {
    return Run(static_cast<HRESULT (Text::*)(Tag&)>(&Text::GetSymbol), symbol);
  }
  HRESULT SetSymbol(const Tag& symbol) override {
    return Run(static_cast<HRESULT (Text::*)(const Tag&)>(&Text::SetSymbol), symbol);
  }

  HRESULT SetValue(QORIDrwTextProperties* source) override {
    // Wraps the bare pointer in the handler type that the text's own operation takes.
    return Run(&Text::SetValue, QORIDrwTextProperties_var(source));
  }
};
// Both interfaces are tied to this one class, so a text also answers the refresh it inherits from
// QOREDftProperties.
QOR_TIE(QOREDftTextProperties, QORIDftProperties, QORIDftTextProperties)

HRESULT QOREDftTextProperties::GetFontName(char16_t** name) {
  if (!name) return E_INVALIDARG;
  *name = nullptr;
  QORUnicodeString read;
  const HRESULT result = Run(&Text::GetFontName, read);
  // An empty name leaves the pointer null although the result is a success, so callers must test
  // both. Otherwise they receive a new buffer of their own.
  if (SUCCEEDED(result) && !read.IsNull()) *name = read.ConvertToWideChar();
  return result;
}

HRESULT QOREDftTextProperties::GetFrameName(QORUnicodeString& name) {
  // Read into a local string first, so that a failure leaves the caller's name as it was.
  QORUnicodeString read;
  const HRESULT result = Run(&Text::GetFrameName, read);
  if (SUCCEEDED(result)) name = read;
  return result;
}

HRESULT QOREDftTextProperties::GetColor(int* rgba) {
  if (!rgba) return E_INVALIDARG;
  AnnColor color;
  // The text gives four separate channels, which are packed into one number on success only.
  // SetColor is the way back and relies on Unpack reversing Pack.
  const HRESULT result = Run(&Text::GetColor, color.red, color.green, color.blue, color.alpha);
  if (SUCCEEDED(result)) *rgba = color.Pack();
  return result;
}

HRESULT QOREDftTextProperties::SetColor(int rgba) {
  // Any number can be unpacked into channels, so there is no argument to refuse here and the
  // result is that of the text.
  const AnnColor color = AnnColor::Unpack(rgba);
  return Run(&Text::SetColor, color.red, color.green, color.blue, color.alpha);
}

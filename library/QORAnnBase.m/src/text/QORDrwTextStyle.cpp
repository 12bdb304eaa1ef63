/*
 * Keeps the characters of a text as attributes of a feature: font, colour, height, width, slant
 * and spacing. Nothing is cached in the object, so getters read the attributes afresh and setters
 * write through to them. The font name that callers see is put together from the stored family and
 * the two flags, and a flag that was never set is in turn read off the family. The two helpers at
 * the end reach a style through its interface and handle its height by way of the full set of
 * character parameters.
 */
#include "host/features/feature_types.h"
#include "host/math/finite.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnColor.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnFonts.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"

// The characters of a text. The font is stored by the name of its family; whether it is bold or italic is stored
// beside it once it was set, and until then is what the font itself is.
class QORDrwTextStyle : public QORImplements<QORIDrwTextStyle> {
  QOR_CLASS(QORDrwTextStyle, QORIDrwTextStyle, QORInterfaceExtension, "DrwTextStyle")

 public:
  QORUnicodeString GetFontName() override;
  void SetFontName(const QORUnicodeString& name) override;
  void GetColor(unsigned& red, unsigned& green, unsigned& blue) override;
  unsigned GetColorValue() override;
  void SetColor(unsigned red, unsigned green, unsigned blue) override;
  void GetCharParameters(double& height, double& width, int& fixedRatioMode, double& slant, double& spacing) override;
  void SetCharParameters(double height, double width, int fixedRatioMode, double slant, double spacing) override;
  unsigned char GetBold() override { return GetFlag("Bold", AnnFonts::Bold); }
  void SetBold(unsigned char bold) override { SetFlag("Bold", bold); }
  unsigned char GetItalic() override { return GetFlag("Italic", AnnFonts::Italic); }
  void SetItalic(unsigned char italic) override { SetFlag("Italic", italic); }

 private:
  QORISpecAttrAccess_var Access() { return GetImpl(); }
  unsigned char GetFlag(const char* name, int bit);
  void SetFlag(const char* name, unsigned char flag);
};
QOR_BOA(QORDrwTextStyle, QORIDrwTextStyle)

using Keys = QORKeySetDraftCatalog;

// The stored family alone doesn't decide the result: both flags go in too, so SetBold can change
// what this returns although the stored name stays as it is.
QORUnicodeString QORDrwTextStyle::GetFontName() {
  return AnnFonts::GetFullName(Access()->GetString(Keys::GetKeyDrwTextStylePoliceName()), GetBold(), GetItalic());
}

void QORDrwTextStyle::SetFontName(const QORUnicodeString& name) {
  const QORISpecAttrKey_var key = Keys::GetKeyDrwTextStylePoliceName();
  // The family stored so far is read before it is overwritten, since Take gets it beside the new
  // name. What Take returns is stored, not the name as given.
  Access()->SetString(key, AnnFonts::Take(*this, name, Access()->GetString(key)));
}

// A stored flag wins even when it is 0: with a family that is bold in itself, GetBold returns 0
// after SetBold(0). Without the attribute the bit of the font's style decides.
unsigned char QORDrwTextStyle::GetFlag(const char* name, int bit) {
  if (const QORISpecAttribute_var flag = QORISpecObject_var(GetImpl())->GetAttribute(name)) return flag->GetByte() != 0;
  return (AnnFonts::GetStyle(Access()->GetString(Keys::GetKeyDrwTextStylePoliceName())) & bit) != 0;
}

// Adds the attribute for a flag of 0 too, and from then on GetFlag no longer asks the font. Any
// value other than 0 is stored as true.
void QORDrwTextStyle::SetFlag(const char* name, unsigned char flag) {
  if (const QORISpecAttribute_var stored = QORISpecObject_var(GetImpl())->AddAttribute(name, tk_boolean, sp_IN))
    stored->SetByte(flag != 0);
}

unsigned QORDrwTextStyle::GetColorValue() {
  // The attribute is read as a signed integer. The cast keeps the bits, so Unpack gets the packed
  // value even if its top bit is set.
  return static_cast<unsigned>(Access()->GetInt(Keys::GetKeyDrwTextStyleColor()));
}

void QORDrwTextStyle::GetColor(unsigned& red, unsigned& green, unsigned& blue) {
  const AnnColor color = AnnColor::Unpack(GetColorValue());
  red = color.red;
  green = color.green;
  blue = color.blue;
}

void QORDrwTextStyle::SetColor(unsigned red, unsigned green, unsigned blue) {
  Access()->SetInt(Keys::GetKeyDrwTextStyleColor(), AnnColor{red, green, blue}.Pack());
}

void QORDrwTextStyle::GetCharParameters(double& height, double& width, int& fixedRatioMode, double& slant,
                                        double& spacing) {
  const QORISpecAttrAccess_var access = Access();
  height = access->GetDouble(Keys::GetKeyDrwTextStyleCharHeight());
  width = access->GetDouble(Keys::GetKeyDrwTextStyleCharWidth());
  fixedRatioMode = access->GetInt(Keys::GetKeyDrwTextStyleCharFixedRatioMode());
  slant = access->GetDouble(Keys::GetKeyDrwTextStyleCharSlant());
  spacing = access->GetDouble(Keys::GetKeyDrwTextStyleCharSpacing());
}

void QORDrwTextStyle::SetCharParameters(double height, double width, int fixedRatioMode, double slant, double spacing) {
  // All or nothing: one infinite or undefined number among the four leaves the whole style as it
  // was, the ratio mode included, and the caller isn't told.
  if (!AreFinite(height, width, slant, spacing)) return;
  const QORISpecAttrAccess_var access = Access();
  access->SetDouble(Keys::GetKeyDrwTextStyleCharHeight(), height);
  access->SetDouble(Keys::GetKeyDrwTextStyleCharWidth(), width);
  access->SetDouble(Keys::GetKeyDrwTextStyleCharSlant(), slant);
  access->SetDouble(Keys::GetKeyDrwTextStyleCharSpacing(), spacing);
  access->SetInt(Keys::GetKeyDrwTextStyleCharFixedRatioMode(), fixedRatioMode);
}

double QORTextBasicServices::GetCharHeight(const QORIDrwTextStyle_var& style) {
  double height = 0, width, slant, spacing;
  int ratioMode;
  style->GetCharParameters(height, width, ratioMode, slant, spacing);
  return height;
}

// Reads the full set and writes it back with another height, because SetCharParameters takes the
// values only together. The width isn't scaled along: height 3 and width 2 become height 6 and
// width 2 when 6 is asked for.
void QORTextBasicServices::SetCharHeight(const QORIDrwTextStyle_var& style, double height) {
  double former, width, slant, spacing;
  int ratioMode;
  style->GetCharParameters(former, width, ratioMode, slant, spacing);
  style->SetCharParameters(height, width, ratioMode, slant, spacing);
}

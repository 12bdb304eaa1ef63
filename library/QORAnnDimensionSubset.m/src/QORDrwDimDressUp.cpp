/*
 * Reads and writes the look of a value's characters directly in the slots of its early object,
 * without keeping a copy. What belongs to one value passes through Own, and what the main and the
 * dual value share passes through Style, so making one bold makes the other bold too. The font
 * ties the two together: its full name is built from the stored name and the shared flags, and a
 * flag that was never stored is derived from the font.
 */
#include "library/QORAnnBase.m/PublicInterfaces/AnnFonts.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/QORDrwDimValueSubset.h"

namespace {
// Characters goes with the slots of Own, Shared with those of Style; a parameter has to be used
// with the slots of its own block.
const QORDrwDimValueComponentBlock& Characters = DimValueComponentBlock;
const QORDrwDimValueStyleBlock& Shared = DimValueStyleBlock;
}  // namespace

// How the characters of one value look. The lines through them, bold, italic, blanking and the frame are those of both
// values.
class QORDrwDimDressUp : public QORImplements<QORIDrwDimDressUp> {
  QOR_CLASS(QORDrwDimDressUp, QORIDrwDimDressUp, QORDataExtension, "QORDrwDimValueSubset")

 public:
  // The three descriptions are places 0 to 2 of a single parameter. Set takes the place last,
  // after the value.
  unsigned char GetScoringDescription1() override { return Style().Get(Shared.ScoringDescription, 0); }
  unsigned char GetScoringDescription2() override { return Style().Get(Shared.ScoringDescription, 1); }
  unsigned char GetScoringDescription3() override { return Style().Get(Shared.ScoringDescription, 2); }
  void SetScoringDescription1(unsigned char scoring) override { Style().Set(Shared.ScoringDescription, scoring, 0); }
  void SetScoringDescription2(unsigned char part) override { Style().Set(Shared.ScoringDescription, part, 1); }
  void SetScoringDescription3(unsigned char part) override { Style().Set(Shared.ScoringDescription, part, 2); }

  double GetAngle() override { return Own().Get(Characters.Angle); }
  double GetSize() override { return Own().Get(Characters.Size); }
  // Spacing and ratio are stored when first read if the value has none, so these getters can
  // change the early object.
  double GetSpacing() override { return GetOrSet(Characters.Spacing, 0.2); }
  double GetRatio() override { return GetOrSet(Characters.Ratio, 1.0); }
  void GetTextColor(int& color) override { color = Own().Get(Characters.TextColor); }
  void SetAngle(double degrees) override { Own().Set(Characters.Angle, degrees); }
  void SetSize(double size) override { Own().Set(Characters.Size, size); }
  void SetSpacing(double spacing) override { Own().Set(Characters.Spacing, spacing); }
  void SetRatio(double ratio) override { Own().Set(Characters.Ratio, ratio); }
  void SetTextColor(int color) override { Own().Set(Characters.TextColor, color); }

  QORUnicodeString GetFontName() override {
    return AnnFonts::GetFullName(Own().Get(Characters.PoliceName), GetBold(), GetItalic());
  }
  void SetFontName(QORUnicodeString name) override {
    // What is stored is what Take makes of the new name and the one stored before, not the name as
    // it was given.
    Own().Set(Characters.PoliceName, AnnFonts::Take(*this, name, Own().Get(Characters.PoliceName)));
  }
  unsigned char GetBold() override { return GetFlag(Shared.Bold, AnnFonts::Bold); }
  unsigned char GetItalic() override { return GetFlag(Shared.Italic, AnnFonts::Italic); }
  void SetBold(unsigned char bold) override { Style().Set(Shared.Bold, bold); }
  void SetItalic(unsigned char italic) override { Style().Set(Shared.Italic, italic); }

  // The null facet leaves the selection alone. The frame is answered by the extension of the early
  // object below, so both values have the same one.
  QORIDrwDimFrame_var GetFrame() override { return Subset().GetFeature(nullptr); }
  unsigned char GetBlankingMode() override {
    // Without a stored mode the answer is 1, and unlike spacing and ratio it is not written back.
    unsigned char mode = 1;
    Style().Read(Shared.BlankingMode, mode);
    return mode;
  }
  void SetBlankingMode(unsigned char mode) override { Style().Set(Shared.BlankingMode, mode); }

 private:
  const QORDrwDimValueSubset& Subset() const { return *QORExtensionOf<QORDrwDimValueSubset>(GetImpl()); }
  DimSlots Own() const { return Subset().GetComponent(); }
  DimSlots Style() const { return Subset().GetStyle(); }

  // The argument is both the default and the result. With no spacing stored, Read fails, 0.2 is
  // stored and returned, and the next call finds it there.
  double GetOrSet(const DimReal& parameter, double value) {
    if (!Own().Read(parameter, value)) Own().Set(parameter, value);
    return value;
  }
  unsigned char GetFlag(const DimByte& flag, int styleBit) {
    unsigned char is = 0;
    // A stored flag wins even when it is 0: after SetBold(0) a font with the bold bit still
    // answers 0. Only an unset flag lets the style of the font decide.
    if (Style().Read(flag, is)) return is;
    return (AnnFonts::GetStyle(Own().Get(Characters.PoliceName)) & styleBit) != 0;
  }
};
QOR_BOA(QORDrwDimDressUp, QORIDrwDimDressUp)

class QORDrwDimFrame : public QORImplements<QORIDrwDimFrame> {
  // Extends the early object itself rather than one of its two values, so it opens the slots
  // without a facet, just as GetStyle does.
  QOR_CLASS(QORDrwDimFrame, QORIDrwDimFrame, QORInterfaceExtension, "QORDrwDimValueEarly")

 public:
  unsigned char GetFrameDescription1() override { return Get(0); }
  unsigned char GetFrameDescription2() override { return Get(1); }
  unsigned char GetFrameDescription3() override { return Get(2); }
  void SetFrameDescription1(unsigned char frame) override { Set(0, frame); }
  void SetFrameDescription2(unsigned char part) override { Set(1, part); }
  void SetFrameDescription3(unsigned char group) override { Set(2, group); }

 private:
  unsigned char Get(int place) { return DimSlots(GetImpl()).Get(Shared.FrameDescription, place); }
  void Set(int place, unsigned char value) { DimSlots(GetImpl()).Set(Shared.FrameDescription, value, place); }
};
QOR_BOA(QORDrwDimFrame, QORIDrwDimFrame)

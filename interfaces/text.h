// Texts of annotations and dimensions: style, content, properties, number formats, and what the standard says about
// symbols and frames.
#pragma once

#include "interfaces/types.h"

// ---------------------------------------------------------------------------------------------------------------
// What a text is made of

// The characters of a text. Their colour is only stored: QORIDrwTextProperties::SetFontColor sets the one that an
// annotation is shown in.
QOR_INTERFACE(QORIDrwTextStyle)
class QORIDrwTextStyle : public QORInterface<QORIDrwTextStyle> {
 public:
  virtual QORUnicodeString GetFontName() = 0;  // the full name, of the bold or italic variant where it is one
  virtual void SetFontName(const QORUnicodeString& name) = 0;  // makes bold and italic what the font is
  virtual void Reserved3() {}
  virtual void Reserved4() {}
  virtual void GetColor(unsigned& red, unsigned& green, unsigned& blue) = 0;  // 0 to 255 each
  virtual unsigned GetColorValue() = 0;  // red << 24 | green << 16 | blue << 8 | alpha
  virtual void SetColor(unsigned red, unsigned green, unsigned blue) = 0;  // opaque
  virtual void GetCharParameters(double& height, double& width, int& fixedRatioMode, double& slant,
                                 double& spacing) = 0;
  virtual void SetCharParameters(double height, double width, int fixedRatioMode, double slant, double spacing) = 0;
  virtual unsigned char GetBold() = 0;
  virtual void SetBold(unsigned char bold) = 0;
  virtual unsigned char GetItalic() = 0;
  virtual void SetItalic(unsigned char italic) = 0;
};

// A piece of text, which is one line of a note: a parameter, with a formula when it shows the values of others. Its
// scoring and frame are only stored: what is drawn are those of the whole text.
QOR_INTERFACE(QORIDrwSubText)
class QORIDrwSubText : public QORInterface<QORIDrwSubText> {
 public:
  // 0 as displayed, 1 with the <names> of parameters, 2 as formula, else empty.
  virtual QORUnicodeString GetText(int mode) = 0;
  // <name> stands for the value of the parameter of that name. What a dimension says is one too:
  //   QORListValQORISpecObject_var values;
  //   QORIParmPublisher_var(dimension)->GetDirectChildren("Length", values);  // or "Angle"
  //   text->SetText("<" + QORINzkParm_var(values[1])->GetName() + "> long");  // host/knowledge/parameter.h
  virtual void SetText(const QORUnicodeString& text) = 0;
  virtual QORINzkParm_var GetLitteralText() = 0;
  virtual void SetLitteralText(QORINzkParm_var text) = 0;
  virtual QORINzkRelation_var GetLitteralFormula() = 0;
  virtual void SetLitteralFormula(QORINzkRelation_var formula) = 0;
  virtual QORIDrwTextStyle_var GetTextStyle() = 0;  // without one of its own, the style of the annotation
  virtual void SetTextStyle(QORIDrwTextStyle_var style) = 0;
  virtual QORIDrwAnnFrame_var GetFrame() = 0;
  virtual void SetFrame(QORIDrwAnnFrame_var frame) = 0;
  virtual int GetScoring() = 0;
  virtual void SetScoring(int scoring) = 0;
  // The parameter that <name> means; null: none. An empty list of candidates is filled for further calls.
  virtual QORINzkParm_var FindVariable(const QORUnicodeString& name, QORListValQORISpecObject_var& candidates) = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// Properties

QOR_INTERFACE(QORIDrwProperties)
class QORIDrwProperties : public QORInterface<QORIDrwProperties> {
 public:
  // Draws the object anew at once, so that its text box is right.
  virtual HRESULT Refresh(const QORDrwRefreshContext& context) = 0;
};

// The text properties of an annotation, a dimension, a dimension system or a style. What a kind doesn't have answers
// E_NOTIMPL. A getter answers S_NOTAPPLIED for a value that the kind fixes, and S_DEFAULTED for one that differs
// between the parts of the object. Flags are 0 or 1; the four parts of a colour are red, green, blue and alpha, 0 to
// 255.
QOR_INTERFACE(QORIDrwTextProperties)
class QORIDrwTextProperties : public QORInterface<QORIDrwTextProperties, QORIDrwProperties> {
 public:
  virtual HRESULT GetFontName(QORUnicodeString&) { return E_NOTIMPL; }  // of the family, one of host/standard/fonts.h
  virtual HRESULT SetFontName(const QORUnicodeString&) { return E_NOTIMPL; }
  virtual HRESULT GetFontSize(double&) { return E_NOTIMPL; }  // height in mm; below 0.2: E_INVALIDARG
  virtual HRESULT SetFontSize(const double&) { return E_NOTIMPL; }
  // Setting it colours the whole annotation. Dimensions then answer it, others still what GetColor does.
  virtual HRESULT GetFontColor(unsigned&, unsigned&, unsigned&, unsigned&) { return E_NOTIMPL; }
  virtual HRESULT SetFontColor(const unsigned&, const unsigned&, const unsigned&, const unsigned&) { return E_NOTIMPL; }
  // Of the text alone. An annotation only stores it.
  virtual HRESULT GetColor(unsigned&, unsigned&, unsigned&, unsigned&) { return E_NOTIMPL; }
  virtual HRESULT SetColor(const unsigned&, const unsigned&, const unsigned&, const unsigned&) { return E_NOTIMPL; }
  virtual HRESULT GetBold(unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT SetBold(const unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT GetItalic(unsigned char&) { return E_NOTIMPL; }  // of a dimension: only where its font has italics
  virtual HRESULT SetItalic(const unsigned char&) { return E_NOTIMPL; }
  // One of these three at most: setting one clears the others. Clearing one clears all of an annotation.
  virtual HRESULT GetUnderline(unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT SetUnderline(const unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT GetOverline(unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT SetOverline(const unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT GetStrikeThru(unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT SetStrikeThru(const unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT GetSuperscript(unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT SetSuperscript(const unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT GetSubscript(unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT SetSubscript(const unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT GetJustification(QORDrwJustification&) { return E_NOTIMPL; }
  virtual HRESULT SetJustification(const QORDrwJustification&) { return E_NOTIMPL; }
  virtual HRESULT GetKerning(unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT SetKerning(const unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT IsWrapped(QORDrwWrappingMode&) { return E_NOTIMPL; }
  virtual HRESULT SetWrappingWidth(const QORDrwWrappingMode&, const double&) { return E_NOTIMPL; }
  virtual HRESULT GetWrappingWidth(double&) { return E_NOTIMPL; }
  virtual HRESULT GetAnchorPoint(QORDrwAnchorPoint&) { return E_NOTIMPL; }
  virtual HRESULT SetAnchorPoint(const QORDrwAnchorPoint&) { return E_NOTIMPL; }

  virtual HRESULT GetSupportedFrameTypes(int& /*count*/, QORDrwFrameType** /*types*/) { return E_NOTIMPL; }
  virtual HRESULT GetOrderedSupportedFrameNames(QORListValQORUnicodeString&) { return E_NOTIMPL; }
  virtual HRESULT GetFrameType(QORDrwFrameType&) { return E_NOTIMPL; }
  virtual HRESULT SetFrameType(const QORDrwFrameType&) { return E_NOTIMPL; }
  virtual HRESULT GetFrameName(QORUnicodeString&) { return E_NOTIMPL; }  // "NoFrame": none
  virtual HRESULT SetFrameName(const QORUnicodeString&) { return E_NOTIMPL; }
  virtual HRESULT GetFrameColor(unsigned&, unsigned&, unsigned&, unsigned&) { return E_NOTIMPL; }
  virtual HRESULT SetFrameColor(const unsigned&, const unsigned&, const unsigned&, const unsigned&) {
    return E_NOTIMPL;
  }
  virtual HRESULT GetFrameThickness(unsigned&) { return E_NOTIMPL; }
  virtual HRESULT SetFrameThickness(const unsigned&) { return E_NOTIMPL; }
  virtual HRESULT GetFrameLineType(unsigned&) { return E_NOTIMPL; }
  virtual HRESULT SetFrameLineType(const unsigned&) { return E_NOTIMPL; }
  virtual HRESULT GetFrameFill(int&) { return E_NOTIMPL; }
  virtual HRESULT SetFrameFill(const int&) { return E_NOTIMPL; }
  virtual HRESULT GetFrameFillColor(unsigned&, unsigned&, unsigned&, unsigned&) { return E_NOTIMPL; }
  virtual HRESULT SetFrameFillColor(const unsigned&, const unsigned&, const unsigned&, const unsigned&) {
    return E_NOTIMPL;
  }
  virtual HRESULT GetFrameMargin(double&, double&) { return E_NOTIMPL; }  // horizontal and vertical
  virtual HRESULT SetFrameMargin(const double&, const double&) { return E_NOTIMPL; }

  virtual HRESULT GetSupportedSymbols(int& /*count*/, QORDrwSymbol** /*symbols*/) { return E_NOTIMPL; }
  virtual HRESULT GetSupportedSymbols(QORListValQORUnicodeString&) { return E_NOTIMPL; }
  virtual HRESULT GetSymbol(QORDrwSymbol&) { return E_NOTIMPL; }
  virtual HRESULT SetSymbol(const QORDrwSymbol&) { return E_NOTIMPL; }
  virtual HRESULT GetSymbol(QORUnicodeString&) { return E_NOTIMPL; }  // "<DIAMETER>", or "NoSymbol"
  virtual HRESULT SetSymbol(const QORUnicodeString&) { return E_NOTIMPL; }

  virtual HRESULT GetAutoFlip(unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT SetAutoFlip(const unsigned char&) { return E_NOTIMPL; }
  virtual HRESULT GetLineSpacingMode(QORDrwLineSpacingDefinition&) { return E_NOTIMPL; }
  virtual HRESULT SetLineSpacingMode(const QORDrwLineSpacingDefinition&) { return E_NOTIMPL; }
  virtual HRESULT GetLineSpacing(double&) { return E_NOTIMPL; }
  virtual HRESULT SetLineSpacing(const double&) { return E_NOTIMPL; }
  virtual HRESULT GetMirroring(QORDrwMirroringDefinition&) { return E_NOTIMPL; }
  virtual HRESULT SetMirroring(const QORDrwMirroringDefinition&) { return E_NOTIMPL; }
  virtual HRESULT GetFontRatio(double&) { return E_NOTIMPL; }  // 1: as wide as the font has it
  virtual HRESULT SetFontRatio(const double&) { return E_NOTIMPL; }
  virtual HRESULT GetFontSlant(double&) { return E_NOTIMPL; }
  virtual HRESULT SetFontSlant(const double&) { return E_NOTIMPL; }
  virtual HRESULT GetFontPitch(QORDrwPitchDefinition&) { return E_NOTIMPL; }
  virtual HRESULT SetFontPitch(const QORDrwPitchDefinition&) { return E_NOTIMPL; }
  virtual HRESULT GetCharacterSpacing(double&) { return E_NOTIMPL; }
  virtual HRESULT SetCharacterSpacing(const double&) { return E_NOTIMPL; }
  virtual HRESULT GetUnitDisplayMode(QORDrwUnitDisplayMode&) { return E_NOTIMPL; }
  virtual HRESULT SetUnitDisplayMode(const QORDrwUnitDisplayMode&) { return E_NOTIMPL; }
  virtual HRESULT GetScaleMode(QORDrwScaleMode&) { return E_NOTIMPL; }
  virtual HRESULT SetScaleMode(const QORDrwScaleMode&) { return E_NOTIMPL; }
  // Takes over every property that the source has and this object accepts, but no symbol. E_INVALIDARG: the source is
  // gone, or its drawing is closed.
  virtual HRESULT SetValue(const QORIDrwTextProperties_var&) { return E_NOTIMPL; }
  virtual HRESULT GetTextBoxDisplay(QORDftTextBoxDisplay&) { return E_NOTIMPL; }
  virtual HRESULT SetTextBoxDisplay(const QORDftTextBoxDisplay&) { return E_NOTIMPL; }
  virtual HRESULT GetTextBackField(int&) { return E_NOTIMPL; }
  virtual HRESULT SetTextBackField(const int&) { return E_NOTIMPL; }
  virtual HRESULT GetSuperscriptOffsetFactor(double&) { return E_NOTIMPL; }
  virtual HRESULT SetSuperscriptOffsetFactor(const double&) { return E_NOTIMPL; }
  virtual HRESULT GetSubscriptOffsetFactor(double&) { return E_NOTIMPL; }
  virtual HRESULT SetSubscriptOffsetFactor(const double&) { return E_NOTIMPL; }
  virtual HRESULT GetSuperscriptSizeFactor(double&) { return E_NOTIMPL; }
  virtual HRESULT SetSuperscriptSizeFactor(const double&) { return E_NOTIMPL; }
  virtual HRESULT GetSubscriptSizeFactor(double&) { return E_NOTIMPL; }
  virtual HRESULT SetSubscriptSizeFactor(const double&) { return E_NOTIMPL; }
  virtual HRESULT GetBlankingMode(QORDrwBlankingMode&) { return E_NOTIMPL; }
  virtual HRESULT SetBlankingMode(const QORDrwBlankingMode&) { return E_NOTIMPL; }
  virtual HRESULT GetSupportedAnchorTypes(int& /*count*/, QORDrwAnchorType** /*types*/) { return E_NOTIMPL; }
  virtual HRESULT GetShapesColor(unsigned&, unsigned&, unsigned&, unsigned&) { return E_NOTIMPL; }
  virtual HRESULT SetShapesColor(const unsigned&, const unsigned&, const unsigned&, const unsigned&) {
    return E_NOTIMPL;
  }
  virtual HRESULT GetShapesThickness(unsigned&) { return E_NOTIMPL; }
  virtual HRESULT SetShapesThickness(const unsigned&) { return E_NOTIMPL; }
  virtual HRESULT GetShapesLineType(unsigned&) { return E_NOTIMPL; }
  virtual HRESULT SetShapesLineType(const unsigned&) { return E_NOTIMPL; }
};

// Base of the classes that answer text properties: each replaces the properties that its kind has.
class QORDrwExtITextProperties : public QORImplements<QORIDrwTextProperties> {
 public:
  HRESULT Refresh(const QORDrwRefreshContext&) override { return E_NOTIMPL; }
  HRESULT SetValue(const QORIDrwTextProperties_var& source) override;
};

// ---------------------------------------------------------------------------------------------------------------
// Numbers

// How a value is written: the description in the standard that it follows, and what was set beside it. The second half
// says the same with plain results.
QOR_INTERFACE(QORIDrwDimFormat)
class QORIDrwDimFormat : public QORInterface<QORIDrwDimFormat> {
 public:
  virtual HRESULT GetFormatName(QORUnicodeString& name) = 0;  // padded with blanks to 16 characters
  virtual HRESULT GetFormatUnit(int& unit) = 0;
  virtual HRESULT GetFormatDisplayUnit(int& unit) = 0;
  virtual HRESULT GetFormatPrecision(double& precision) = 0;
  virtual HRESULT GetFormatType(int& type) = 0;  // 1 decimal, 2 fractional
  // How many parts are shown, such as degrees, minutes and seconds.
  virtual HRESULT GetFormatDisplayFactor(int& factor) = 0;
  virtual HRESULT GetAvailableFormatDisplayFactor(int& count) = 0;
  // One of the standard, which all have "NUM.DIMM" for millimetres, "NUM.DINC" for inches and "NUM.DIMP" for feet and
  // inches. QORIDrwStandard::GetDescriptionNames lists them.
  virtual HRESULT SetFormatName(const QORUnicodeString& name) = 0;
  virtual HRESULT SetFormatUnit(int unit) = 0;
  virtual HRESULT SetFormatPrecision(double precision) = 0;  // E_INVALIDARG: it is no number
  virtual HRESULT SetFormatType(int type) = 0;
  virtual HRESULT SetFormatDisplayFactor(int factor) = 0;

  virtual int GetLabel(QORUnicodeString& name) = 0;  // 1 = it has a name
  virtual int GetUnit() = 0;
  virtual int GetDisplayUnit() = 0;
  virtual double GetPrecision() = 0;
  virtual int GetType() = 0;
  virtual int GetDisplayFactor() = 0;
  virtual void SetLabel(QORUnicodeString name) = 0;
  virtual void SetDisplayFactor(int factor) = 0;  // 3: degrees with minutes and seconds, 2: feet with inches
  virtual void SetType(int type) = 0;
  // 0.01 to begin with: inches want 0.001. Values with a tolerance are written as finely as that needs.
  virtual void SetPrecision(double precision) = 0;
  virtual void SetUnit(int unit) = 0;
};

// The same for the up to four values of an annotation: in the main and the dual unit, and for chamfers a second of
// each.
QOR_INTERFACE(QORIDrwNumericalProperties)
class QORIDrwNumericalProperties : public QORInterface<QORIDrwNumericalProperties> {
 public:
  enum NumPropType { MainFirst = 1, DualFirst = 2, MainSecond = 3, DualSecond = 4 };
  virtual HRESULT SetNumericalDescription(NumPropType kind, const QORUnicodeString& name) = 0;
  virtual HRESULT GetNumericalDescription(NumPropType kind, QORUnicodeString& name) = 0;
  // E_NOTIMPL.
  virtual HRESULT GetListOfAvailableDescriptions(NumPropType kind, QORListValQORUnicodeString& names) = 0;
  virtual HRESULT SetPrecision(NumPropType kind, const double& precision) = 0;
  virtual HRESULT GetPrecision(NumPropType kind, double& precision) = 0;
  virtual HRESULT SetNbFactor(NumPropType kind, int count) = 0;
  virtual HRESULT GetNbFactor(NumPropType kind, int& count) = 0;
  virtual HRESULT SetRestDisplayType(NumPropType kind, int type) = 0;
  virtual HRESULT GetRestDisplayType(NumPropType kind, int& type) = 0;
};

QOR_INTERFACE(QORIAnnNumericalDescription, "{8959D231-1B38-4E1B-B5A4-8913EE433C52}")
class QORIAnnNumericalDescription : public QORInterface<QORIAnnNumericalDescription> {
 public:
  virtual QORUnicodeString GetValueText(double value, double precision, int displayFactor) = 0;
};

// A number together with its format.
QOR_INTERFACE(QORIAnnFormattedValue, "{55270AD9-98BC-4E6E-88E9-81453C32D572}")
class QORIAnnFormattedValue : public QORInterface<QORIAnnFormattedValue> {
 public:
  virtual HRESULT SetValue(double value) = 0;
  virtual HRESULT GetValue(double& value) = 0;
  virtual HRESULT SetFormat(const QORBaseUnknown_var& format) = 0;
  virtual HRESULT GetFormat(QORBaseUnknown_var& format) = 0;     // E_FAIL: none
  virtual HRESULT GetFormattedText(QORUnicodeString& text) = 0;  // E_NOTIMPL
};

// Answered, but not provided: each operation reports that and answers E_NOTIMPL.
QOR_INTERFACE(QORIAnnComponentFormattedValues, "{70381290-0091-4F0A-900E-5A1352E94B3B}")
class QORIAnnComponentFormattedValues : public QORInterface<QORIAnnComponentFormattedValues> {
 public:
  virtual HRESULT Reserved1() = 0;
  virtual HRESULT Reserved2() = 0;
  virtual HRESULT Reserved3() = 0;
  virtual HRESULT Reserved4() = 0;
  virtual HRESULT Reserved5() = 0;
  virtual HRESULT Reserved6() = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// Symbols and frames of the standard

// Symbols are named by tags such as "<DIAMETER>", weld symbols and frames by plain names. Lists are replaced.
QOR_INTERFACE(QORIDftAnnDataFromStd)
class QORIDftAnnDataFromStd : public QORInterface<QORIDftAnnDataFromStd> {
 public:
  // Of the standard that it descends from: "ISO" (also for any unknown one), "ANSI", "JIS", "ASME".
  virtual QORUnicodeString GetStandardName() = 0;
  virtual int GetStandardVersion() = 0;
  virtual HRESULT CheckSymbol(const QORUnicodeString& tag) = 0;  // S_FALSE: unknown
  virtual bool IsWeldSymbol(const QORUnicodeString& name) = 0;
  virtual bool IsRoughSymbol(const QORUnicodeString& tag) = 0;

  // The font and the character that draw the symbol; S_NOTAPPLIED: the legacy symbol font draws it.
  virtual HRESULT GetSymbol(const QORUnicodeString& tag, QORUnicodeString& font, QORUnicodeString& text) = 0;
  // S_NOTAPPLIED: the standard has none, these are the built-in ones.
  virtual HRESULT GetSymbolList(QORListValQORUnicodeString& tags) = 0;
  virtual HRESULT GetSymbolIcons(const QORUnicodeString& tag, QORUnicodeString& icon16, QORUnicodeString& icon22) = 0;
  virtual HRESULT ResetCache() = 0;  // must follow each change of the standard
  virtual HRESULT GetWeldSymbol(const QORUnicodeString& name, QORUnicodeString& font, QORUnicodeString& text) = 0;
  virtual HRESULT GetWeldSymbolList(QORListValQORUnicodeString& names) = 0;
  virtual HRESULT GetWeldComplementaryList(QORListValQORUnicodeString& names) = 0;
  virtual HRESULT GetWeldFinishList(QORListValQORUnicodeString& names) = 0;
  virtual HRESULT GetWeldSymbolIcons(const QORUnicodeString& name, QORUnicodeString& icon16,
                                     QORUnicodeString& icon22) = 0;
  virtual HRESULT GetRoughSymbol(const QORUnicodeString& tag, QORUnicodeString& font, QORUnicodeString& text) = 0;
  virtual HRESULT GetRoughSymbolList(QORListValQORUnicodeString& tags) = 0;
  virtual HRESULT GetRoughDirectionList(QORListValQORUnicodeString& tags) = 0;
  virtual HRESULT GetRoughWPDirectionList(QORListValQORUnicodeString& tags) = 0;
  virtual HRESULT GetTypeCodes(QORRawCollint& codes) = 0;  // appended
  virtual HRESULT GetToleranceValueSymbols(QORListValQORUnicodeString& tags) = 0;
  virtual HRESULT GetDatumReferenceSymbols(QORListValQORUnicodeString& tags) = 0;
  virtual HRESULT GetNoteSymbols(QORListValQORUnicodeString& tags) = 0;

  virtual HRESULT GetFrameType(const QORUnicodeString& name, int& type) = 0;
  virtual HRESULT GetFrameTypeByName(const QORUnicodeString& name, int& type) = 0;  // the same
  virtual HRESULT GetFrameName(int type, QORUnicodeString& name) = 0;
  virtual HRESULT GetFrameValues(const QORUnicodeString& name, int& type, int& behavior, double& length, double& height,
                                 double& radius, double& offset, double& verticalMargin, double& horizontalMargin) = 0;
  virtual HRESULT GetFrameNameList(QORListValQORUnicodeString& names) = 0;
};

// Annotations as other applications see them.
//
// An output that is null answers an error, and so does an annotation that was deleted or whose drawing is closed; an
// object that lacks what is asked for answers E_FAIL. Who gets a text or an array passes a pointer that is null; that
// of an empty text stays so.
#pragma once

#include "interfaces/types.h"

QOR_INTERFACE(QORIDftAnnotation)
class QORIDftAnnotation : public QORInterface<QORIDftAnnotation> {
 public:
  virtual HRESULT GetPosition(double* position) = 0;  // x and y in the view
  // Only DftNoAssociativity, else E_NOTIMPL.
  virtual HRESULT SetPosition(const double* position, DftAssociativityMode mode) = 0;
  virtual HRESULT Move(const double* offset, DftAssociativityMode mode) = 0;
  virtual HRESULT GetOrientation(double* degrees, DftOrientationReference unused) = 0;
  virtual HRESULT SetOrientation(double degrees) = 0;
  virtual HRESULT Rotate(double degrees) = 0;
  virtual HRESULT GetOrientationReference(DftOrientationReference* reference) = 0;
  virtual HRESULT SetOrientationReference(DftOrientationReference reference) = 0;
  virtual HRESULT GetAssociativePosition() { return E_NOTIMPL; }
  virtual HRESULT SetAssociativePosition() { return E_NOTIMPL; }
  virtual HRESULT GetAssociativeOrientation() { return E_NOTIMPL; }
  virtual HRESULT SetAssociativeOrientation() { return E_NOTIMPL; }
};

QOR_INTERFACE(QORIDftText)  // answered by balloons
class QORIDftText : public QORInterface<QORIDftText, QORIDftAnnotation> {
 public:
  virtual HRESULT SetString(const char16_t* text) = 0;
  virtual HRESULT GetString(char16_t** text) = 0;
  virtual HRESULT Reserved15() { return E_NOTIMPL; }
  virtual HRESULT Reserved16() { return E_NOTIMPL; }
  virtual HRESULT Reserved17() { return E_NOTIMPL; }
  virtual HRESULT Reserved18() { return E_NOTIMPL; }
  virtual HRESULT Reserved19() { return E_NOTIMPL; }
  virtual HRESULT Reserved20() { return E_NOTIMPL; }
  virtual HRESULT Reserved21() { return E_NOTIMPL; }
};

QOR_INTERFACE(QORIDftBalloon)
class QORIDftBalloon : public QORInterface<QORIDftBalloon, QORIDftText> {
 public:
  virtual HRESULT GetBalloonText(char16_t** text) = 0;
  virtual HRESULT SetBalloonText(const char16_t* text) = 0;
  virtual HRESULT GetPartNumber(QORINzkParm** parameter) = 0;
  virtual HRESULT SetPartNumber(QORINzkParm* parameter) = 0;  // null takes it away
};

QOR_INTERFACE(QORIDftCoordDimension)
class QORIDftCoordDimension : public QORInterface<QORIDftCoordDimension> {
 public:
  virtual HRESULT GetCoordinates(int* is3D, double* x, double* y, double* z) = 0;
};

QOR_INTERFACE(QORIDftDatumFeature)
class QORIDftDatumFeature : public QORInterface<QORIDftDatumFeature> {
 public:
  virtual HRESULT GetLabel(char16_t** label) = 0;
  virtual HRESULT GetLabel(QORUnicodeString& label) = 0;
  virtual HRESULT SetLabel(const char16_t* label) = 0;  // a label with a line feed is refused
  virtual HRESULT SetLabel(const QORUnicodeString& label) = 0;
  virtual HRESULT CheckLabel(QORUnicodeString label) = 0;
};

// First text: the size of the target, second text: the datum and its number.
QOR_INTERFACE(QORIDftDatumTarget)
class QORIDftDatumTarget : public QORInterface<QORIDftDatumTarget> {
 public:
  virtual HRESULT GetFirstText(char16_t** text) = 0;
  virtual HRESULT GetFirstText(QORUnicodeString& text) = 0;
  virtual HRESULT GetSecondText(char16_t** text) = 0;
  virtual HRESULT GetSecondText(QORUnicodeString& text) = 0;
  virtual HRESULT SetFirstText(const char16_t* text) = 0;
  virtual HRESULT SetFirstText(const QORUnicodeString& text) = 0;
  virtual HRESULT SetSecondText(const char16_t* text) = 0;
  virtual HRESULT SetSecondText(const QORUnicodeString& text) = 0;
  virtual HRESULT GetDiameterFlag(int* flag) = 0;
  virtual bool HasDiameterFlag() = 0;
  virtual HRESULT SetDiameterFlag(int flag) = 0;
  virtual HRESULT SetDiameterFlag(bool flag) = 0;
  virtual HRESULT Reserved13() { return E_NOTIMPL; }
  virtual HRESULT Reserved14(bool* flag) {
    if (flag) *flag = false;
    return E_NOTIMPL;
  }
  virtual HRESULT GetDiameterSymbol(int* code) = 0;  // 1 the diameter symbol, 0 none
  virtual HRESULT SetDiameterSymbol(int code) = 0;
  virtual HRESULT GetAvailableDiameterSymbols(int* count, int** codes) = 0;
  virtual HRESULT Reserved18() { return E_NOTIMPL; }
  virtual HRESULT Reserved19() { return E_NOTIMPL; }
};

// ---------------------------------------------------------------------------------------------------------------
// Checks of what a user types

QOR_INTERFACE(QORIDftDatumTargetCheck)
class QORIDftDatumTargetCheck : public QORInterface<QORIDftDatumTargetCheck> {
 public:
  virtual HRESULT GetSizeTexts(int* hasDiameter, QORIStringList** parts) = 0;  // "10x20" has two parts
  // Well-formed: one part, or two without diameter. Appends 1 for each part that is a number, else 0.
  virtual HRESULT CheckSizeTexts(int* wellFormed, QORRawCollint* numeric) = 0;
  virtual HRESULT GetLabelAndNumber(char16_t** label, int* number) = 0;  // "A12" is A and 12; without a number -1
};

// Compartments of a tolerance frame. Lists are appended to. Modifiers: 1 M, 2 L, 3 P, 4 F, 5 S, 6 T (all circled), 0
// none.
QOR_INTERFACE(QORIDftGDTCheck)
class QORIDftGDTCheck : public QORInterface<QORIDftGDTCheck> {
 public:
  virtual HRESULT GetToleranceData(int row, int& valueType, char16_t** prefix, char16_t** zoneSign, char16_t** value,
                                   QORRawCollint& leading, QORRawCollint& modifiers, QORRawCollint& following) = 0;
  // A value per length or area: "0.1/100x50".
  virtual HRESULT SplitToleranceValue(const char16_t* value, int& kind, QORIStringList** parts) = 0;
  virtual HRESULT GetReferenceData(int row, int reference, QORIStringList** rawParts, QORIStringList** parts,
                                   QORRawCollint& partStatus, QORRawCollint& modifier, QORRawCollint& following,
                                   QORRawCollint& separators) = 0;
  // The same, but the lists are replaced, and only on success.
  virtual HRESULT GetReferenceDataEx(int row, int reference, QORIStringList** rawParts, QORIStringList** parts,
                                     QORRawCollint& partStatus, QORRawCollint& modifier, QORRawCollint& following,
                                     QORRawCollint& separators) = 0;
  virtual HRESULT IsToleranceModifierAllowed(int modifier, int& allowed) = 0;  // by the standard of the drawing
  virtual HRESULT IsReferenceModifierAllowed(int modifier, int& allowed) = 0;
  virtual HRESULT CheckTolerancePrefix(const char16_t* text, int& accepted) = 0;
  virtual HRESULT CheckToleranceValue(int& accepted, int row, int toleranceType, const char16_t* value,
                                      int datumFlag) = 0;
  // Status of each modifier: 0 not allowed, 1 good, 2 misplaced, 3 stands before the datum letter, 4 one too many.
  // Verdict: the worst of them, 0 not allowed, 1 good, 2 misplaced, 3 too many.
  virtual HRESULT CheckToleranceModifiers(int row, QORRawCollint& status, int& verdict, int& allDistinct,
                                          QORRawCollint& duplicates, QORRawCollint& material,
                                          QORRawCollint& modifiers) = 0;
  virtual HRESULT CheckReferenceModifiers(const char16_t* datum, const char16_t* reference, QORRawCollint modifiers,
                                          int mode, QORRawCollint& status, int& verdict, int& allDistinct,
                                          QORRawCollint& duplicates, QORRawCollint& material) = 0;
  virtual HRESULT GetStandardFamily(char16_t** family) = 0;  // "ISO" or "ANSI"
};

// ---------------------------------------------------------------------------------------------------------------
// What annotations have

// The way from any object of a drawing to its standard.
QOR_INTERFACE(QORIDftElementWithStandard)
class QORIDftElementWithStandard : public QORInterface<QORIDftElementWithStandard> {
 public:
  // For scripts, which are not supported.
  virtual HRESULT GetTypeInfoCount(unsigned*) { return E_NOTIMPL; }
  virtual HRESULT GetTypeInfo(unsigned, unsigned, void**) { return E_NOTIMPL; }
  virtual HRESULT GetIDsOfNames(const GUID&, char16_t**, unsigned, unsigned, int*) { return E_NOTIMPL; }
  virtual HRESULT Invoke(int, const GUID&, unsigned, unsigned short, void*, void*, void*, unsigned*) {
    return E_NOTIMPL;
  }

  virtual HRESULT GetStandard(QORIDftStandard** standard) = 0;  // E_FAIL and null: there is none
  virtual HRESULT SetStandard(QORIDftStandard* standard) = 0;   // E_NOTIMPL
};

// Leaders and the points of the text where they start, both from 1.
QOR_INTERFACE(QORIDftElementWithLeader)
class QORIDftElementWithLeader : public QORInterface<QORIDftElementWithLeader> {
 public:
  virtual HRESULT GetNbLeader(int* count) = 0;
  virtual HRESULT GetLeader(int index, QORIDftLeader** leader) = 0;
  // Anchor point 0 is the one that the standard behaviour chooses.
  virtual HRESULT AddLeader(int anchorPoint, const double start[2], QORIDftLeader** leader, QORSymbolType symbol) = 0;
  virtual HRESULT RemoveLeader(int index) = 0;  // 0 = all
  // Positions: x and y of each.
  virtual HRESULT GetAnchorPoints(int* count, double** positions, int** codes, double** deltas) = 0;
  virtual HRESULT GetAnchorPoint(int index, double position[2]) = 0;
  virtual HRESULT SetLeadersVisualization(int mode) = 0;
  virtual HRESULT GetLeadersVisualization(int* mode) = 0;
  virtual HRESULT SetStandardBehavior(unsigned char mode) = 0;
  virtual HRESULT GetStandardBehavior(unsigned char* mode) = 0;
  // In mm along the text, at that anchor point; 0 = all. Only stored: leaders start at the point itself. E_NOTIMPL:
  // datum features, datum targets and coordinates have none.
  virtual HRESULT SetAnchorDelta(int index, double delta) = 0;
  virtual HRESULT GetAnchorDelta(int index, double* delta) = 0;
  virtual HRESULT SlideAlongLeader(double dx, double dy) = 0;   // moves the text along its leader
  virtual HRESULT SetAnchorSymbol(DftAnchorSymbol symbol) = 0;  // of the first leader, only stored
  virtual HRESULT GetAnchorSymbol(DftAnchorSymbol* symbol) = 0;
  virtual HRESULT GetLineProperties(IUnknown** properties) = 0;  // these two: E_NOTIMPL and null
  virtual HRESULT GetSubSet(const char16_t* name, const GUID& iid, IUnknown** subSet) = 0;
  virtual HRESULT IsBlankingLeaderOnBBoxActive(unsigned char& active) = 0;
  virtual HRESULT SetBlankingLeaderOnBBoxMode(unsigned char mode) = 0;
};

// Answered by views: copies annotations into them. Without a format, that of the view's own container is used. E_FAIL:
// there is no annotation among the copies that were made. Those of other things, such as pictures, stand in the view
// all the same.
QOR_INTERFACE(QORIDftAnnotDuplicator)
class QORIDftAnnotDuplicator : public QORInterface<QORIDftAnnotDuplicator> {
 public:
  virtual HRESULT DuplicateAnnotation(IUnknown* source, QORIDftAnnotation** copy, QORFormat* format) = 0;
  // Both lists hold IUnknown pointers. Copies are appended, each with one reference for the caller.
  virtual HRESULT DuplicateAnnotations(QORRawCollPV& sources, QORRawCollPV& copies, QORFormat* format) = 0;
};

QOR_INTERFACE(QORIDftMirroringAxis)
class QORIDftMirroringAxis : public QORInterface<QORIDftMirroringAxis> {
 public:
  // An axis: two points, x and y of each.
  virtual HRESULT GetMirroringAxes(double axis1[4], double axis2[4], QORMathPoint2D& centre) = 0;
};
QOR_INTERFACE(QORIDftMirroringGroupMaster)
class QORIDftMirroringGroupMaster : public QORInterface<QORIDftMirroringGroupMaster> {
 public:
  virtual HRESULT SetGroupMaster(IUnknown* master) = 0;
  virtual HRESULT GetGroupMaster(IUnknown** master) = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// Properties

QOR_INTERFACE(QORIDftProperties)
class QORIDftProperties : public QORInterface<QORIDftProperties> {
 public:
  virtual HRESULT Refresh(int context) = 0;  // draws the annotation anew
};

// The text properties of a text, balloon, datum, roughness symbol or coordinates. Dimensions and tolerance frames only
// have QORIDrwTextProperties, which tells what each means. E_NOTIMPL for what no annotation has: superscripts and
// subscripts, kerning, wrapping, flips, mirroring, spacing, back fields and shapes, the ratio, slant and pitch of a
// font, the colour, line, fill and margin of a frame. Enumerations are passed as int, colours by their four parts, or
// as red << 24 | green << 16 | blue << 8 | alpha.
QOR_INTERFACE(QORIDftTextProperties)
class QORIDftTextProperties : public QORInterface<QORIDftTextProperties, QORIDftProperties> {
 public:
  virtual HRESULT GetFontName(char16_t** name) = 0;
  virtual HRESULT SetFontName(const char16_t* name) = 0;
  virtual HRESULT GetFontSize(double* value) = 0;
  virtual HRESULT SetFontSize(double value) = 0;
  virtual HRESULT GetBold(unsigned char* value) = 0;
  virtual HRESULT SetBold(unsigned char value) = 0;
  virtual HRESULT GetItalic(unsigned char* value) = 0;
  virtual HRESULT SetItalic(unsigned char value) = 0;
  virtual HRESULT GetUnderline(unsigned char* value) = 0;
  virtual HRESULT SetUnderline(unsigned char value) = 0;
  virtual HRESULT GetOverline(unsigned char* value) = 0;
  virtual HRESULT SetOverline(unsigned char value) = 0;
  virtual HRESULT GetStrikeThru(unsigned char* value) = 0;
  virtual HRESULT SetStrikeThru(unsigned char value) = 0;
  virtual HRESULT GetSuperscript(unsigned char* value) = 0;
  virtual HRESULT SetSuperscript(unsigned char value) = 0;
  virtual HRESULT GetSubscript(unsigned char* value) = 0;
  virtual HRESULT SetSubscript(unsigned char value) = 0;
  virtual HRESULT GetJustification(int* value) = 0;
  virtual HRESULT SetJustification(int value) = 0;
  virtual HRESULT GetKerning(unsigned char* value) = 0;
  virtual HRESULT SetKerning(unsigned char value) = 0;
  virtual HRESULT IsWrapped(int& mode) = 0;
  virtual HRESULT SetWrappingWidth(int mode, double width) = 0;
  virtual HRESULT GetWrappingWidth(double& width) = 0;
  virtual HRESULT GetAnchorPoint(int* value) = 0;
  virtual HRESULT SetAnchorPoint(int value) = 0;
  virtual HRESULT Reserved28() { return E_NOTIMPL; }

  virtual HRESULT GetFrameType(int* value) = 0;
  virtual HRESULT SetFrameType(int value) = 0;
  virtual HRESULT GetFrameName(QORUnicodeString& value) = 0;
  virtual HRESULT SetFrameName(const QORUnicodeString& value) = 0;
  virtual HRESULT GetFrameColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) = 0;
  virtual HRESULT SetFrameColor(const unsigned& red, const unsigned& green, const unsigned& blue,
                                const unsigned& alpha) = 0;
  virtual HRESULT GetFrameThickness(unsigned& value) = 0;
  virtual HRESULT SetFrameThickness(const unsigned& value) = 0;
  virtual HRESULT GetFrameLineType(unsigned& value) = 0;
  virtual HRESULT SetFrameLineType(const unsigned& value) = 0;
  virtual HRESULT GetFrameFill(int& value) = 0;
  virtual HRESULT SetFrameFill(const int& value) = 0;
  virtual HRESULT GetFrameFillColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) = 0;
  virtual HRESULT SetFrameFillColor(const unsigned& red, const unsigned& green, const unsigned& blue,
                                    const unsigned& alpha) = 0;
  virtual HRESULT GetFrameMargin(double& horizontal, double& vertical) = 0;
  virtual HRESULT SetFrameMargin(const double& horizontal, const double& vertical) = 0;
  virtual HRESULT GetFontColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) = 0;
  virtual HRESULT GetColor(int* rgba) = 0;
  virtual HRESULT SetFontColor(const unsigned& red, const unsigned& green, const unsigned& blue,
                               const unsigned& alpha) = 0;
  virtual HRESULT SetColor(int rgba) = 0;

  virtual HRESULT GetSupportedSymbols(QORListValQORUnicodeString& symbols) = 0;
  virtual HRESULT Reserved50() { return E_NOTIMPL; }
  virtual HRESULT GetSymbol(QORUnicodeString& symbol) = 0;
  virtual HRESULT Reserved52() { return E_NOTIMPL; }
  virtual HRESULT SetSymbol(const QORUnicodeString& symbol) = 0;

  virtual HRESULT GetAutoFlip(unsigned char& value) = 0;
  virtual HRESULT SetAutoFlip(const unsigned char& value) = 0;
  virtual HRESULT GetLineSpacingMode(int& value) = 0;
  virtual HRESULT SetLineSpacingMode(const int& value) = 0;
  virtual HRESULT GetLineSpacing(double& value) = 0;
  virtual HRESULT SetLineSpacing(const double& value) = 0;
  virtual HRESULT GetMirroring(int& value) = 0;
  virtual HRESULT SetMirroring(const int& value) = 0;
  virtual HRESULT GetFontRatio(double* value) = 0;
  virtual HRESULT SetFontRatio(double value) = 0;
  virtual HRESULT GetFontSlant(double& value) = 0;
  virtual HRESULT SetFontSlant(const double& value) = 0;
  virtual HRESULT GetFontPitch(int& value) = 0;
  virtual HRESULT SetFontPitch(const int& value) = 0;
  virtual HRESULT GetCharacterSpacing(double* value) = 0;
  virtual HRESULT SetCharacterSpacing(double value) = 0;
  virtual HRESULT GetUnitDisplayMode(int& value) = 0;
  virtual HRESULT SetUnitDisplayMode(const int& value) = 0;
  virtual HRESULT GetScaleMode(int& value) = 0;
  virtual HRESULT SetScaleMode(const int& value) = 0;
  virtual HRESULT SetValue(QORIDrwTextProperties* source) = 0;
  virtual HRESULT GetTextBoxDisplay(QORDftTextBoxDisplay& value) = 0;
  virtual HRESULT SetTextBoxDisplay(const QORDftTextBoxDisplay& value) = 0;
  virtual HRESULT GetTextBackField(int& value) = 0;
  virtual HRESULT SetTextBackField(const int& value) = 0;
  virtual HRESULT GetSuperscriptOffsetFactor(double& value) = 0;
  virtual HRESULT SetSuperscriptOffsetFactor(const double& value) = 0;
  virtual HRESULT GetSubscriptOffsetFactor(double& value) = 0;
  virtual HRESULT SetSubscriptOffsetFactor(const double& value) = 0;
  virtual HRESULT GetSuperscriptSizeFactor(double& value) = 0;
  virtual HRESULT SetSuperscriptSizeFactor(const double& value) = 0;
  virtual HRESULT GetSubscriptSizeFactor(double& value) = 0;
  virtual HRESULT SetSubscriptSizeFactor(const double& value) = 0;
  virtual HRESULT GetBlankingMode(int& value) = 0;
  virtual HRESULT SetBlankingMode(const int& value) = 0;
  virtual HRESULT GetShapesColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) = 0;
  virtual HRESULT SetShapesColor(const unsigned& red, const unsigned& green, const unsigned& blue,
                                 const unsigned& alpha) = 0;
  virtual HRESULT GetShapesThickness(unsigned& value) = 0;
  virtual HRESULT SetShapesThickness(const unsigned& value) = 0;
  virtual HRESULT GetShapesLineType(unsigned& value) = 0;
  virtual HRESULT SetShapesLineType(const unsigned& value) = 0;
};

// Drafting standards and their styles.
//
// Values are addressed by a dotted path, such as "Dimension.CUMLTxtReference", relative to the root of the standard or
// to the style, and by an index from 1: a value may have several elements.
#pragma once

#include "interfaces/types.h"

class QORDftStdImportOp;
class QORIStandardValue;
QOR_INTERFACE(QORIDftStyle)

enum QORStandardValueType : int {
  StandardNoType = 0,
  StandardNodeOnly = 1,  // no value of its own
  StandardColor = 2,     // three integers
  StandardInteger = 3,
  StandardReal = 4,
  StandardText = 6,
  StandardItem = 7,  // of an enumeration, a text
  StandardRecords = 8
};

// What both interfaces of a standard offer.
template <class Itf>
class QORStandardContent : public QORInterface<Itf> {
 public:
  // "ISO", "ANSI", "JIS", "ASME" or the name of a company standard, by which its content is found.
  virtual HRESULT GetStandardName(char16_t** name) = 0;
  virtual HRESULT GetParentName(char16_t** name) = 0;  // of the one it descends from
  virtual HRESULT SetStandardName(const char16_t* name) = 0;
  virtual HRESULT SetParentName(const char16_t* name) = 0;  // E_FAIL unless "ISO", "ANSI", "JIS", "ASME" or "DIN"

  // Type: a QORStandardValueType. The count may be null.
  virtual HRESULT GetParameterType(const char* path, int* type, int* count) = 0;
  virtual HRESULT GetParameterStatus(const char* path, int* status) = 0;
  virtual HRESULT GetStringValue(const char* path, int index, QORUnicodeString& value) = 0;
  virtual HRESULT GetDoubleValue(const char* path, int index, double* value) = 0;
  virtual HRESULT GetIntegerValue(const char* path, int index, int* value) = 0;
  // These write ALL elements into the caller's arrays: ask GetParameterType for the count first. The count given back
  // may be null.
  virtual HRESULT GetStringValues(const char* path, QORUnicodeString** values, int* count) = 0;
  virtual HRESULT GetDoubleValues(const char* path, double* values, int* count) = 0;
  virtual HRESULT GetIntegerValues(const char* path, int* values, int* count) = 0;
  virtual HRESULT GetValueAsText(const char* path, int index, QORUnicodeString& text) = 0;  // whatever its type
  virtual HRESULT GetValuesAsTexts(const char* path, QORUnicodeString** texts, int* count) = 0;

  virtual HRESULT ListParameterNames(QORListValQORUnicodeString& names) = 0;
  virtual HRESULT GetRecordTypeName(const char* path, QORUnicodeString& name) = 0;
  virtual HRESULT GetRecordFieldPaths(const char* path, QORListValQORUnicodeString& paths) = 0;
  // "NumericalDisplay" or "Tolerance".
  virtual HRESULT GetDescriptionNames(const char* kind, QORListValQORUnicodeString& names) = 0;
  virtual HRESULT GetThicknessIndex(double millimetres, int* index) = 0;  // of the nearest line thickness, 1 to 63
  virtual HRESULT GetSymbolFontAndChar(const QORUnicodeString& symbol, QORUnicodeString& font,
                                       QORUnicodeString& character) = 0;

  virtual HRESULT GetStandardValueAccess(QORIStandardValue** access) = 0;
  virtual HRESULT GetYqAnnotationStandard(QORIAnnotationStandard** standard) = 0;
  virtual HRESULT NoOp() = 0;
  virtual int GetVersion() = 0;      // 0 when it has none
  virtual HRESULT ResetCache() = 0;  // must follow each change of the content
};
QOR_INTERFACE(QORIDrwStandard)
class QORIDrwStandard : public QORStandardContent<QORIDrwStandard> {};
QOR_INTERFACE(QORIDftStandard)
class QORIDftStandard : public QORStandardContent<QORIDftStandard> {};

// ---------------------------------------------------------------------------------------------------------------
// Styles

// Answered by standards from version 30 on.
QOR_INTERFACE(QORIDftStyleManager)
class QORIDftStyleManager : public QORInterface<QORIDftStyleManager> {
 public:
  // One shared object for each style.
  virtual HRESULT GetStyle(const char16_t* name, const char16_t* family, QORIDftStyle** style) = 0;
  // An empty family: of all; null: none found.
  virtual HRESULT GetStyles(const char16_t* family, QORIUnknownList** styles, const char16_t* filter) = 0;
  virtual HRESULT GetStyleFamilies(char16_t*** families, int* count) = 0;
  virtual HRESULT IsStyleSupported(int* supported) = 0;
  virtual HRESULT GetDefaultStyle(const char16_t* family, char16_t** name, const char16_t* filter) = 0;
  virtual HRESULT SetDefaultStyle(const char16_t* family, const char16_t* name, const char16_t* filter) = 0;
  virtual HRESULT ResetStyles() = 0;  // must follow each change of the standard
};

// What new annotations start with: for all lengths in inches, the styles "Default" of the families of dimensions have
// "NUM.DINC" in "ValueDisplayFormat.MainValue.Name". "DisplayedFactorNumber" counts from the whole chain, 1, to its
// largest part alone: 3 gives plain degrees.
class QORIDftStyle : public QORInterface<QORIDftStyle> {
 public:
  virtual HRESULT GetName(char16_t** name) = 0;
  virtual HRESULT GetFamily(char16_t** family) = 0;
  // Types and arrays as in standards.
  virtual HRESULT GetParameterType(const char* path, int* type, int* count) = 0;
  virtual HRESULT GetParameterState(const char* path, int* state) = 0;
  virtual HRESULT GetStringValue(const char* path, int index, QORUnicodeString& value) = 0;  // "XXX" on failure
  virtual HRESULT GetStringValues(const char* path, QORUnicodeString** values, int* count) = 0;
  virtual HRESULT GetRealValue(const char* path, int index, double* value) = 0;
  virtual HRESULT GetRealValues(const char* path, double* values, int* count) = 0;
  virtual HRESULT GetIntegerValue(const char* path, int index, int* value) = 0;
  virtual HRESULT GetIntegerValues(const char* path, int* values, int* count) = 0;  // colours: red, green, blue
  virtual HRESULT SetStringValue(const char* path, int index, QORUnicodeString value) = 0;
  virtual HRESULT SetStringValues(const char* path, QORUnicodeString** values, int count) = 0;  // E_NOTIMPL
  virtual HRESULT SetRealValue(const char* path, int index, double value) = 0;
  virtual HRESULT SetRealValues(const char* path, const double* values, int count) = 0;
  virtual HRESULT SetIntegerValue(const char* path, int index, int value) = 0;
  virtual HRESULT SetIntegerValues(const char* path, const int* values, int count) = 0;
  virtual HRESULT ListParameters(QORListValQORUnicodeString& paths) = 0;
  virtual HRESULT GetStyleManager(QORIDftStyleManager** manager) = 0;
  virtual int GetVersion() = 0;  // of its standard
};

// Answered by everything that a style can be applied to.
QOR_INTERFACE(QORIDftElementWithStyle)
class QORIDftElementWithStyle : public QORInterface<QORIDftElementWithStyle> {
 public:
  // Gives the object what the style says; callers pass 0, 0, or 0, 1 to let a tolerance frame keep what it says.
  virtual HRESULT SetStyle(QORIDftStyle* style, int mode, int context) = 0;
  virtual HRESULT CreateStyle(const char16_t* name, const char16_t* family, QORIDftStyle** style) = 0;  // E_NOTIMPL
  // Gives the style what the object has. E_FAIL: all that the style has a place for. Balloons and tolerance frames give
  // it nothing.
  virtual HRESULT UpdateStyle(QORIDftStyle* style) = 0;
  virtual HRESULT GetStyle(QORIDftStyle** style) = 0;                // E_NOTIMPL
  virtual HRESULT GetStyleTypes(char16_t*** types, int* count) = 0;  // the families that fit the object
};

// The dimension properties of a style. "Main" and "dual" are the values in the two units.
QOR_INTERFACE(QORIDrwDimensionProperties)
class QORIDrwDimensionProperties : public QORInterface<QORIDrwDimensionProperties> {
 public:
  virtual HRESULT Refresh(const QORDrwRefreshContext& context) = 0;
  virtual HRESULT GetDimensionLineRepresentation(QORDrwDimLineRep& representation) = 0;
  virtual HRESULT SetDimensionLineRepresentation(QORDrwDimLineRep representation) = 0;
  virtual HRESULT GetToleranceFormat(QORUnicodeString& main, QORUnicodeString& dual) = 0;
  virtual HRESULT SetToleranceFormat(const QORUnicodeString& main, const QORUnicodeString& dual) = 0;
  virtual HRESULT GetToleranceValue(double& mainLower, double& mainUpper, double& dualLower, double& dualUpper) = 0;
  virtual HRESULT GetToleranceValue(QORUnicodeString& main1, QORUnicodeString& main2, QORUnicodeString& dual1,
                                    QORUnicodeString& dual2) = 0;
  virtual HRESULT SetToleranceValue(double mainLower, double mainUpper, double dualLower, double dualUpper) = 0;
  virtual HRESULT SetToleranceValue(const QORUnicodeString& main1, const QORUnicodeString& main2,
                                    const QORUnicodeString& dual1, const QORUnicodeString& dual2) = 0;
  virtual HRESULT GetNumericalDisplayFormat(QORUnicodeString& main, QORUnicodeString& dual) = 0;
  virtual HRESULT SetNumericalDisplayFormat(const QORUnicodeString& main, const QORUnicodeString& dual) = 0;
  virtual HRESULT GetPrecision(double& main, double& dual) = 0;
  virtual HRESULT SetPrecision(double main, double dual) = 0;
  virtual HRESULT SetValue(const QORIDrwDimensionProperties_var& source) = 0;  // takes over what the source has
};

// ---------------------------------------------------------------------------------------------------------------
// Import

// Answered by the containers of drawings; the import driver deletes the operation. Null: there is no container.
QOR_INTERFACE(QORIAnnYqStdImportOpFactory)
class QORIAnnYqStdImportOpFactory : public QORInterface<QORIAnnYqStdImportOpFactory> {
 public:
  // Mode 1 puts the legacy standard back to its start.
  virtual QORDftStdImportOp* CreateOperation(QORBaseUnknown* unused, int mode) = 0;
};
QOR_INTERFACE(QORIDftLegacyStdImportOpFactory)
class QORIDftLegacyStdImportOpFactory : public QORInterface<QORIDftLegacyStdImportOpFactory> {
 public:
  virtual QORDftStdImportOp* CreateOperation() = 0;
};

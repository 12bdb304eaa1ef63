// The older annotation elements behind the features, the standard that shapes them, and the fonts that they know by
// number. Elements and their container answer these.
#pragma once

#include "interfaces/types.h"

QOR_INTERFACE(QORIYqDimension)
QOR_INTERFACE(QORIYqText)

// The standard of older annotations: its parameters, and descriptions of three types, "NUMERICAL_DISPLAY", "TOLERANCE"
// and "CHARACTER_GRAPHISM". Shorter names of descriptions than 16 characters come padded with blanks.
QOR_INTERFACE(QORIAnnotationStandard)
class QORIAnnotationStandard : public QORInterface<QORIAnnotationStandard> {
 public:
  virtual void SetStandardName(QORUnicodeString name) = 0;
  virtual QORUnicodeString GetStandardName() = 0;  // "ANSI" for "ASME"
  virtual void InitializeStandard() = 0;
  virtual void UpdateStandard() = 0;
  virtual void ResetCurrentContext() = 0;

  // A value is what the parameter's type says: integers, reals or characters. Preset it: a failure leaves it.
  virtual HRESULT GetStandardParameter(const QORDrwYqStdParam& parameter, void* value, int* status, int mode) = 0;
  // S_FALSE: it was equal, or couldn't be written.
  virtual HRESULT SetStandardParameter(const QORDrwYqStdParam& parameter, const void* value, int flag) = 0;
  virtual void UpdateMappingTable() = 0;
  // Writes the element's 8-character name of the font. A positive result is its number; 0 and -1: it has none.
  virtual int GenerateYqFontName(const QORUnicodeString& fontName, int kind, double widthRatio, double spacing,
                                 char* yqFontName, bool symbol) = 0;
  virtual void CollectGarbage() = 0;

  virtual int GetNbDescriptions(const char* type) = 0;
  // 1 = looked up; found is its index.
  virtual int FindDescription(const char* type, QORUnicodeString name, int* found) = 0;
  virtual int GetDescriptionName(const char* type, int index, QORUnicodeString* name) = 0;
  virtual int WriteDescription(QORDrwStdDescription* description) = 0;
  virtual QORDrwStdDescription* GetDescription(const char* type, int index) = 0;  // both new; null = none
  virtual QORDrwStdDescription* GetDescriptionFromName(const char* type, QORUnicodeString name) = 0;

  // The whole standard as two arrays of numbers.
  virtual HRESULT GetProjectElementData(TrivexEntity* container, double** data1, int* count1, double** data2,
                                        int* count2) = 0;
  virtual bool IsSameProjectElement(double* data1, int count1, double* data2, int count2) = 0;
  virtual HRESULT CopyProjectElement(double* data1, int count1, double* data2, int count2) = 0;
  virtual HRESULT CopyStandard(QORIAnnotationStandard* target, QORBaseUnknown* element) = 0;
  virtual bool IsUpgraded() = 0;
  virtual void SetUpgraded() = 0;
};

// From font names to the numbers and 8-character names by which elements know their fonts, and back.
QOR_INTERFACE(QORIDrwMappingTable)
class QORIDrwMappingTable : public QORInterface<QORIDrwMappingTable> {
 public:
  virtual int ListMissingFonts(QORListValQORUnicodeString& missing, QORUnicodeString& substitute) = 0;
  virtual HRESULT AddFontMapping(QORUnicodeString fontName, QORUnicodeString yqFontName, int number, int fontIndex,
                                 bool flag1, bool flag2) = 0;
  // Enters the font when the table lacks it; one that isn't installed is replaced, also in the argument.
  virtual int GetYqFontNumber(QORUnicodeString& fontName, int version, int kind, double widthRatio, double spacing,
                              bool symbol) = 0;
  virtual HRESULT ClearFontName(const QORUnicodeString& fontName) = 0;
  virtual QORISpecAttribute* GetYqFontNameList() = 0;  // null: the drawing has no table
  virtual HRESULT GetFontNames(QORListValQORUnicodeString& names) = 0;
  virtual QORUnicodeString GetFontNameFromNumber(int number) = 0;
  virtual QORUnicodeString GetFontNameFromYqName(const char* yqFontName) = 0;
  virtual int GetFontIndexFromNumber(int number) = 0;
  virtual int GetYqFontNumberFromYqName(char* yqFontName) = 0;
  virtual HRESULT IsUsable() = 0;
  virtual HRESULT Update(bool create) = 0;
  virtual bool IsUnlimited() = 0;
  virtual void SetUnlimited() = 0;
};

// Makes elements in the container that answers it, shaped by the parameters in force. Results come with one reference,
// null on failure. Positions in view coordinates, angles in RADIANS.
QOR_INTERFACE(QORIAnnotationFactory)
class QORIAnnotationFactory : public QORInterface<QORIAnnotationFactory> {
 public:
  virtual QORIYqText* CreateYqDatumFeature(double x, double y, double radians, QORUnicodeString& text) = 0;
  virtual QORIYqText* CreateYqDatumTarget(double x, double y, double radians, int withDiameter, QORUnicodeString& upper,
                                          QORUnicodeString& lower) = 0;
  virtual QORIYqText* CreateYqBalloon(double x, double y, double radians, QORUnicodeString& text) = 0;
  // From the pieces that the attribute holds. Kind 9, with leaders 15.
  virtual QORIYqText* CreateYqText(double x, double y, double radians, int count, QORISpecAttribute_var subTexts,
                                   int kind, int version) = 0;
  virtual QORIYqText* CreateYqTextGrid(int rows, double x, double y, double radians, int count,
                                       QORISpecAttribute_var subTexts, int version) = 0;
  virtual QORIYqText* CreateYqGeomTolerance(double x, double y, double radians) = 0;
  virtual QORIYqDimension* CreateYqDimension(QORAnnDescription& description) = 0;
  // Into runs of ordinary characters, kind 0, and single symbols, kind 1. Both arrays have room for 256.
  virtual void SplitTextAtSymbols(const QORUnicodeString& text, int* count, int* lengths, int* kinds) = 0;
  virtual QORIYqText* CreateYqRoughness(double x, double y, double radians, int withLeader, int type, int layDirection,
                                        QORISpecAttribute_var subTexts, int version) = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// Elements

// A text, a tolerance frame or a roughness symbol.
class QORIYqText : public QORInterface<QORIYqText> {
 public:
  virtual void Refresh() = 0;                 // does nothing
  virtual int GetElementNumber() = 0;         // 0: the element is gone
  virtual void Move(double x, double y) = 0;  // its anchor, to this point

  // Boxes of a tolerance frame, from left to right. A code pair is a flag and the modifier it is for.
  virtual int AddSymbolBox(int symbol, int row) = 0;
  virtual int AddValueBox(int row, int column, int textKind, QORUnicodeString& text, int firstCode, int secondCode) = 0;
  virtual int AddReferenceBox(int row, int textKind, QORUnicodeString& text, int firstCode, int secondCode) = 0;

  // Or draws that one anew; mode 1 to 4.
  virtual int AddLeader(QORBaseUnknown_var leader, int index, int mode, int isShown) = 0;
  // Appends new points, which the caller deletes.
  virtual void GetLeaderAnchorPoints(QORListPtrQORMathPoint2D& points, QORRawCollint& codes) = 0;
  virtual HRESULT ReplaceText(int line, int segment, QORUnicodeString text) = 0;
  virtual int GetTextValue(int first, int second) = 0;
  virtual HRESULT SetJustification(int value) = 0;
  virtual HRESULT SetAnchorPoint(int horizontal, int vertical) = 0;
  virtual HRESULT MakeCurrent() = 0;
  virtual void MarkModified() = 0;
  virtual void GetBox(QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight, QORMathPoint2D& upperLeft,
                      QORMathPoint2D& upperRight) = 0;
  // Of the view it is drawn in; the angle in radians.
  virtual void GetViewTransform(double& scale, double& radians) = 0;
  virtual void SetViewTransform(double scale, double radians) = 0;
};

// A dimension. Its value is placed along and across the dimension line.
class QORIYqDimension : public QORInterface<QORIYqDimension> {
 public:
  virtual void SetExtensionLineMode(int side) = 0;  // draws a funnel at this extension line
  virtual void ResetExtensionLineMode(int side) = 0;
  virtual int GetElementNumber() = 0;  // 0: the element is gone
  virtual void MarkModified() = 0;
  virtual void GetDimensionData(YqDimensionData& data) = 0;  // how the value is placed
  // Reads the five records that describe the element. It isolates nothing.
  virtual bool Isolate(YqDimHead& head, YqDimSel& selection, YqDimVal& value, YqDimGeo& geometry,
                       YqDimVisu& visualisation) = 0;

  // 0 = failed. The length, flag and side are those of the overrun.
  virtual int GetControlPoints(QORMathPoint2D& p1, QORMathPoint2D& p2, QORMathPoint2D& p3, double& length, bool& flag,
                               int& side) = 0;
  virtual void SetValueCodes(double length, int first, int second) = 0;  // of the overrun: mode and side
  virtual void SetCIValue(int value) = 0;                                // on which side the value stands
  virtual int GetCIValue() = 0;
  virtual void SetTextPosition(int version, double along, double across) = 0;
  // 0 as drawn, else where it stands by default.
  virtual void GetTextPosition(int version, QORMathPoint2D& position, int mode) = 0;
  virtual void ResetTextPosition(int version) = 0;

  virtual void ModifyFromDescription(QORAnnDescription& description) = 0;
  virtual void SetLineSetting(int line, int value) = 0;
  virtual void SetLineSettings(int first, int second, int version) = 0;
  virtual void SetLineValues(double a, double b, double c, double d) = 0;
  virtual void GetExtensionLineNumbers(int& first, int& second) = 0;
  virtual void GetExtensionLineGeometry(QORMathPoint2D& p1, int& flag1, int& line1, QORMathPoint2D& p2, int& flag2,
                                        int& line2, int& curveFlag, QORMathPoint2D& p3) = 0;
  // From a to b, for both lines, with type and state.
  virtual void GetExtensionLines(int& unused, int& curveFlag, QORMathPoint2D& a1, QORMathPoint2D& b1, int& type1,
                                 int& state1, QORMathPoint2D& a2, QORMathPoint2D& b2, int& type2, int& state2) = 0;
  virtual bool IsExtensionLineShown(int side) = 0;
  // Where the extension lines are interrupted.
  virtual void SetGaps(int count1, const double* list1, int count2, const double* list2) = 0;

  // 1 to 12: the places around the values. 13 and 14: their signs, 15 and 16: the second and the first text of their
  // tolerances, where they are too long for the standard.
  virtual HRESULT SetText(QORUnicodeString text, int position) = 0;
  virtual void GetBox(QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight, QORMathPoint2D& upperLeft,
                      QORMathPoint2D& upperRight) = 0;
  virtual HRESULT SetElementParameter(const QORDrwYqStdParam& parameter, const int values[4]) = 0;
  virtual HRESULT ResetSymbolChoice() = 0;
  virtual void GetViewTransform(double& scale, double& radians) = 0;  // as for texts
  virtual void SetViewTransform(double scale, double radians) = 0;
  // Of the point on the dimension line that is nearest. Result and tangent may be null.
  virtual HRESULT ProjectPoint(const QORMathPoint2D& point, double& abscissa, QORMathPoint2D* result,
                               QORMathVector2D* tangent) = 0;
  virtual HRESULT GetMiddlePoints(QORMathPoint2D& middle, QORMathVector2D& direction) = 0;  // of the dimension line

  virtual HRESULT GetValueCount(int& count) = 0;
  virtual HRESULT GetElementReal(int& which, double& value) = 0;  // the value it holds; 1 and 2: the two of a chamfer
  virtual HRESULT GetValueFormat(int item, int& format, int& factor) = 0;
  virtual HRESULT GetFontNumbers(QORRawCollint& numbers) = 0;
};

// Answered by elements that are dimension systems.
QOR_INTERFACE(QORIYqDimensionSystem, "{2B553FD3-8343-4F5C-A6C8-4EBEA6E97A1D}")
class QORIYqDimensionSystem : public QORInterface<QORIYqDimensionSystem> {};

QOR_INTERFACE(QORINewDuplicate)
class QORINewDuplicate : public QORInterface<QORINewDuplicate> {
 public:
  // A new list of the copies, empty on failure; the caller deletes it.
  virtual QORListValQORBaseUnknown_var* Duplicate(QORBaseUnknown_var targetContainer, int unused) = 0;
};

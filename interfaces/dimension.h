// Dimensions and their values. Points are in view coordinates; distances are measured in mm, angles in radians.
#pragma once

#include "interfaces/types.h"

QOR_INTERFACE(QORIDrwDimDressUp)
QOR_INTERFACE(QORIDrwDimFakeComponent)
QOR_INTERFACE(QORIDrwDimFrame)
QOR_INTERFACE(QORIDrwDimText)
QOR_INTERFACE(QORIDrwDimTolerance)
QOR_INTERFACE(QORIDrwDimValue)
QOR_INTERFACE(QORIDrwDimValueComponent)

// ---------------------------------------------------------------------------------------------------------------
// The dimension

// What is moved to a point.
enum QORDrwDimMovedPart : int {
  DimMovesValueFreely = -1,  // also across the line, where the standard allows it
  DimMovesLineAndValue = 0,
  DimMovesValue = 1,  // along the line
  DimMovesLine = 2,
  DimMovesOverrun = 3,
  DimMovesOverrunAndValue = 4,
  DimMovesLineAndOverrun = 5,
  DimMovesAll = 6,
  DimMovesLeaderAndValue = 7,
  DimMovesLeader = 77
};
// What an angle shows whose line is moved beyond the vertex: the opposite sector there, or the same as before.
enum QORDrwDimSectorMode : int { DimSectorFromPoint = 0, DimSectorKept = 1 };
// Which place of a value is asked for.
enum QORDrwDimValuePlace : int { DimValueAsDrawn = 0, DimValueByDefault = 1 };
// Whether the user chose the side of the extension lines that the value is on, or it follows from where it is put.
enum QORDrwDimAutoMode : int { DimPlacedByHand = 1, DimPlacedAutomatically = 2 };
enum QORDrwDimValueSide : int { DimValueInside = 1, DimValueOutside = 2 };  // of the extension lines
// The mark of a dimension that could not be updated, and whether the display is told of it.
enum QORDrwDimUpdateMark : int { DimUnmarked = 0, DimMarked = 1, DimLostCurve = 2 };
enum QORDrwDimMarkNotice : int { DimMarkQuietly = 0, DimTellDisplay = 1 };
enum QORDrwDimFakeMode : int { DimNotFake = 0, DimFakeNumber = 1, DimFakeText = 2 };  // what stands for the value

QOR_INTERFACE(QORIDrwDimDimension)
class QORIDrwDimDimension : public QORInterface<QORIDrwDimDimension> {
 public:
  virtual QORIView_var GetView() = 0;      // null outside one
  virtual int GetDimensionType() = 0;      // QORDrwDimType
  virtual QORIDimCst_var GetDimCst() = 0;  // the constraint that it measures; null = none
  virtual int GetViewMode() = 0;
  virtual QORIDrwDimExtensionLine_var GetExtensionLine() = 0;
  virtual QORIDrwDimDimensionLine_var GetDimensionLine() = 0;
  virtual QORIDrwDimValue_var GetValue() = 0;
  virtual unsigned char GetSymmetryMode() = 0;  // 1: half of a symmetric dimension; 0 for the types without halves
  virtual void SetSymmetryMode(unsigned char mode) = 0;
  virtual void SetDimCst(QORBaseUnknown_var& constraint) = 0;
  virtual void SetPosition(const double position[2]) = 0;
  virtual void SetViewMode(unsigned char mode) = 0;

  // So that it runs through the point. The sector mode (QORDrwDimSectorMode) only matters to angles.
  virtual void MoveDimensionLine(const QORMathPoint2D& point, int sectorMode) = 0;
  // Moves a part (QORDrwDimMovedPart) there. S_FALSE: the value is centred now.
  virtual int PositionFromPoint(const QORMathPoint2D& point, int movedPart, int sectorMode) = 0;
  virtual void SetOverrunFromPoint(const QORMathPoint2D& point) = 0;
  virtual HRESULT MoveValue(double dx, double dy) = 0;  // of an angle: DEGREES along its arc, and mm outwards
  // Only of one that a part offers, and only where the view can show it; others stay.
  virtual void MoveToView(QORIView_var view) = 0;
  virtual void Move(const double vector[2]) = 0;                       // the whole dimension
  virtual void GetYqValuePosition(double position[2], int place) = 0;  // QORDrwDimValuePlace
  virtual void RefreshYqPositioning() = 0;                             // puts the value back to its default place
  virtual void ShowDualValue() = 0;
  virtual void HideDualValue() = 0;
  virtual void SetAngleSector(int sector) = 0;  // QORDrwDimAngleSector; the next update shows it
  virtual void GetAngleSector(int& sector) = 0;
  // Two empty texts take away any tolerance, also one in numbers: deviations of 0 are written as such.
  virtual void SetAlphanumericTolerance(QORUnicodeString first, QORUnicodeString second, int mainMode,
                                        int dualMode) = 0;
  // In mm or radians. Mode 0 writes the deviations, 1 the limits.
  virtual void SetNumericalTolerance(double upper, double lower, int mainMode, int dualMode) = 0;
  virtual void UpdateValueComponents() = 0;
  virtual HRESULT Reserved28() { return E_NOTIMPL; }

  // The extension lines. The second operation has them from the measured point on, without the gap.
  virtual void GetYqGeometry(QORMathPoint2D& p1, int& flag1, int& line1, QORMathPoint2D& p2, int& flag2, int& line2,
                             int& curveFlag, QORMathPoint2D& p3) = 0;
  virtual void GetYqGeometryExtended(int& unused, int& curveFlag, QORMathPoint2D& a1, QORMathPoint2D& b1, int& type1,
                                     int& state1, QORMathPoint2D& a2, QORMathPoint2D& b2, int& type2, int& state2) = 0;

  // Between these two, updates wait. Radii, diameters and fillets don't wait.
  virtual void BeginMove() = 0;
  virtual void EndMove() = 0;

  // For these six: S_FALSE when it does not apply to the dimension.
  virtual HRESULT GetAutoMode(int* mode) = 0;  // QORDrwDimAutoMode
  virtual HRESULT SetAutoMode(int mode) = 0;
  virtual HRESULT IsAutoModeAvailable(unsigned char* available) = 0;
  virtual HRESULT GetValueSide(int* side) = 0;  // QORDrwDimValueSide
  virtual HRESULT SetValueSide(int side) = 0;
  virtual HRESULT IsValueSideAvailable(unsigned char* available) = 0;

  // What drives the dimension: a constraint, or the constraint or parameter that a generated dimension keeps. The
  // pointer must be null on entry.
  virtual HRESULT GetConstraint(QORBaseUnknown** object) = 0;
  virtual HRESULT GetAnalysisTypes(QORRawCollint& types) = 0;        // QORDrwDimAnalysisType
  virtual HRESULT SetClipping(const double point[2], int mode) = 0;  // as in QORIDrwDimClipping
  virtual HRESULT GetClipping(double point[2], int* mode) = 0;
  virtual HRESULT RemoveClipping() = 0;
  virtual HRESULT GetClippingMode(int* mode) = 0;
  virtual int HasDualTolerance() = 0;
};

// The model of a dimension: what it measures, how it is built. It also holds the state of a move, so a loaded dimension
// has exactly one.
QOR_INTERFACE(QORIDrwDimDimensionMdl)
class QORIDrwDimDimensionMdl : public QORInterface<QORIDrwDimDimensionMdl> {
 public:
  virtual int GetCreationType() = 0;  // QORDrwDimAnalysisType
  virtual void SetCreationType(int type) = 0;
  // Null: no motion. Else a vector, but for radii, diameters and fillets one angle in DEGREES.
  virtual void RelocateDimensionLine(const double* motion, int rebuild) = 0;
  virtual int Build() = 0;  // 0 = good; both may throw
  virtual int Build(QORDrwDimBuildOrigin origin) = 0;

  // QORDrwDimMarkNotice, QORDrwDimUpdateMark.
  virtual void SetImpossibleUpdateColor(int notice, int mark) = 0;
  virtual void ResetImpossibleUpdateColor() = 0;
  virtual unsigned char IsImpossibleUpdateColor(int* mark) = 0;    // which may be null
  virtual void RelinkConstraint(QORDrwDimBuildOrigin origin) = 0;  // and its subscriptions

  virtual unsigned char GetValueSide() = 0;  // as stored
  virtual void SetValueSide(unsigned char side) = 0;
  // 1 shown, 2 hidden: as it was built last. QORIDrwDimExtensionLine::SetExtLineHide hides them.
  virtual HRESULT SetExtLinesVisibility(unsigned char left, unsigned char right) = 0;
  // E_FAIL with the values of an older dimension.
  virtual HRESULT GetExtLinesVisibility(unsigned* left, unsigned* right) = 0;
  virtual HRESULT SetExtLine3DFlag(unsigned char flag) = 0;
  virtual unsigned char GetExtLine3DFlag() = 0;
  virtual int GetStyleVersion() = 0;                         // of the stored data
  virtual int SetDimensionNullFlag(unsigned char flag) = 0;  // a dimension that may measure 0
  virtual unsigned char GetDimensionNullFlag() = 0;
  virtual HRESULT SwapRadiusDiameter() = 0;

  // Puts other connectors in place of those at the given positions; without positions, in place of all, in their order.
  // Lines of the view are taken without positions only: one for each element, also for those that stay. Behind that of
  // a partial length its new limits may follow. So dimensions come to a part that was put in anew. Picks may be null.
  virtual HRESULT Reroot(const QORRawCollint& positions, const QORListValQORBaseUnknown_var& elements,
                         double** pickPoints) = 0;
  virtual HRESULT RerouteElementGeometry(int index, QORBaseUnknown* access) = 0;  // of element 1 to 3, to another cell
  virtual HRESULT ReservedOperation() { return S_OK; }
  virtual HRESULT GetTorusMeasuringModes(QORRawCollint& modes) = 0;
  virtual HRESULT SetTorusMeasuringMode(int mode) = 0;
  virtual HRESULT SetBuildInactiveFlag(int flag) = 0;  // 0 no move, 1 moving, 2 moving and out of date
  virtual HRESULT GetBuildInactiveFlag(int* flag) = 0;
  virtual int GetMultiTolStatus() = 0;
  virtual void SetMultiTolStatus(int status) = 0;

  // Of a partial dimension; S_FALSE: they can't be used.
  virtual HRESULT GetLimitingElements(QORListValQORBaseUnknown_var& elements) = 0;
  virtual HRESULT SetLimitingElements(const QORListValQORBaseUnknown_var& elements, unsigned char storeCount) = 0;
  virtual HRESULT SetStringValue(const QORUnicodeString& value) = 0;  // a text in place of the number
  virtual HRESULT GetStringValue(QORUnicodeString& value) = 0;
  // The QORIDftGenDimInfo of a generated dimension, with one reference.
  virtual HRESULT GetGenDimInfo(void** info) = 0;
  virtual HRESULT SetGenDimInfo(QORBaseUnknown* info) = 0;
  virtual HRESULT SetAngleSector(int sector) = 0;  // the next update shows it
  virtual HRESULT GetAngleSector(int& sector) = 0;
  virtual HRESULT GetAddBreakGap(int* value) = 0;  // 0 or 1
  virtual HRESULT SetAddBreakGap(int value) = 0;
  virtual HRESULT GetLegacyDimension(QORIYqDimension_var& element) = 0;  // what draws it; E_FAIL: nothing yet

  // How the dimension measures (QORDrwDimMeasuringMode) and how its line lies (QORDrwDimRepresentationMode). Angles in
  // DEGREES, relative to the element when there is one. S_FALSE: nothing changed.
  virtual HRESULT SetMeasuringRepresentationModes(int measuring, int representation) = 0;  // stores them, no more
  virtual HRESULT GetMeasuringRepresentationModes(int* measuring, int* representation) = 0;
  virtual HRESULT GetMeasuringModesAndOrientation(int* measuring, int* representation, QORBaseUnknown_var& element,
                                                  double* degrees) = 0;
  virtual HRESULT GetMeasuringModesAndDirection(int* measuring, int* representation, double direction[2]) = 0;
  virtual HRESULT SetModesAndOrientation(int measuring, int representation, QORBaseUnknown_var element,
                                         double degrees) = 0;
  virtual HRESULT SetModesAndRecompute(int measuring, int representation, const double* direction) = 0;  // null = none
};

QOR_INTERFACE(QORIDrwDimDimensionMdlLocal, "{D685F47B-5A84-41DE-A442-3194A1BD09B8}")
class QORIDrwDimDimensionMdlLocal : public QORInterface<QORIDrwDimDimensionMdlLocal> {
 public:
  virtual HRESULT RestoreConstraint() = 0;  // makes the constraint of a dimension that lost it; E_FAIL: it has one
  virtual HRESULT GetChamferValues(QORRawColldouble& values) = 0;  // the main value first
  virtual HRESULT StoreChamferValues() = 0;                        // to be called before the constraint is deleted
};

// Cuts a dimension off at a point. Mode 1 removes the symbol at its second end, 2 that at its first; 0 means none.
QOR_INTERFACE(QORIDrwDimClipping, "{EEA22B8C-3E45-47E6-9625-4326D64D58D9}")
class QORIDrwDimClipping : public QORInterface<QORIDrwDimClipping> {
 public:
  virtual HRESULT SetClipping(const double point[2], int mode) = 0;  // E_FAIL on a foreshortened line
  virtual HRESULT RemoveClipping() = 0;
  virtual HRESULT GetClipping(double point[2], int* mode) = 0;  // S_FALSE: none, or the line is foreshortened
  virtual HRESULT GetClippingMode(int* mode) = 0;  // a radius and the like always take 2, and keep their symbol
  virtual int GetStoredClippingMode() = 0;         // 0 to 4, as stored
};

// ---------------------------------------------------------------------------------------------------------------
// The value

// "Main" and "dual" are the value in the first and in the second unit.
class QORIDrwDimValue : public QORInterface<QORIDrwDimValue> {
 public:
  // Where the dimension was put, as a rule on its line. QORIDrwDimDimension::GetYqValuePosition tells where its value
  // is.
  virtual void GetPosition(double position[2]) = 0;
  virtual int GetOffset(double& dx, double& dy) = 0;
  virtual double GetValue() = 0;  // mm or radians, as its line is long: half of a symmetric dimension shows twice that
  virtual HRESULT GetStringValue(QORUnicodeString& value) = 0;  // S_OK only for the name of a thread, as "M12"
  virtual QORIDrwDimFakeComponent_var GetFakeComponent() = 0;
  virtual QORIDrwDimValueComponent_var GetMainValueComponent() = 0;
  // Null = none. There may be one while it isn't shown.
  virtual QORIDrwDimValueComponent_var GetDualValueComponent() = 0;
  virtual unsigned char GetDualValueDisplay() = 0;  // 0 none, 1 below, 2 fractional, 3 beside
  virtual double GetAngle() = 0;                    // in DEGREES, against the reference
  virtual unsigned char GetValueReference() = 0;    // 0 screen, 1 view, 2 dimension line
  virtual unsigned char GetValueOrientation() = 0;  // 0 along it, 1 square to it, 2 at the angle

  // Of lengths, distances and angles it is only stored: MoveDimensionLine and MoveValue move them.
  virtual void SetPosition(const double* position) = 0;
  virtual int SetOffset(double dx, double dy) = 0;
  virtual void SetValue(double value) = 0;
  virtual void SetAngle(double degrees) = 0;  // counts with orientation 2 only
  virtual void SetValueReference(unsigned char reference) = 0;
  virtual void SetValueOrientation(unsigned char orientation) = 0;
  virtual void SetDualValueDisplay(int display) = 0;                               // not 0 makes the dual component
  virtual void CreateMainValueComponent(QORIDrwDimValueComponent_var source) = 0;  // nothing: it is always there
  virtual void CreateDualValueComponent(QORIDrwDimValueComponent_var source) = 0;  // the source has no effect
};

// Something else than what was measured.
class QORIDrwDimFakeComponent : public QORInterface<QORIDrwDimFakeComponent> {
 public:
  virtual unsigned char GetFakeMode() = 0;  // QORDrwDimFakeMode
  virtual QORUnicodeString GetFakeMainValue() = 0;
  virtual QORUnicodeString GetFakeDualValue() = 0;
  virtual void SetFakeMode(unsigned char mode) = 0;  // clears both values
  virtual void SetFakeMainValue(QORUnicodeString value) = 0;
  virtual void SetFakeDualValue(QORUnicodeString value) = 0;
};

// One of the two values, with its texts, tolerance and formats. These objects are made for each request.
class QORIDrwDimValueComponent : public QORInterface<QORIDrwDimValueComponent> {
 public:
  virtual QORIDrwDimDressUp_var GetDressUp() = 0;
  virtual QORIDrwDimText_var GetText() = 0;
  virtual int Reserved3() { return 0; }
  virtual QORIDrwDimTolerance_var GetTolerance() = 0;
  // 1 of the value, 2 of the second value of a chamfer; null = none.
  virtual QORIDrwDimFormat_var GetFormat(int kind) = 0;
  virtual void Reserved6() {}
  virtual void Reserved7(QORBaseUnknown_var) {}
  virtual void Reserved8() {}  // told that the dimension's value components were updated
};

// The texts around a value. Of the prefix and the suffix one is drawn: the suffix only while there is no prefix.
class QORIDrwDimText : public QORInterface<QORIDrwDimText> {
 public:
  virtual QORIDrwDimDressUp_var GetDressUp() = 0;
  virtual void GetTexts(QORUnicodeString& before, QORUnicodeString& after, QORUnicodeString& upper,
                        QORUnicodeString& lower) = 0;
  // 1 prefix, 2 suffix; S_NOTAPPLIED: a text stands in place of the value.
  virtual HRESULT GetPSText(QORUnicodeString& text, int kind) = 0;
  virtual void GetPSTexts(QORUnicodeString& prefix, QORUnicodeString& suffix) = 0;
  virtual void SetTexts(QORUnicodeString before, QORUnicodeString after, QORUnicodeString upper,
                        QORUnicodeString lower) = 0;
  virtual HRESULT SetPSText(const QORUnicodeString& text, int kind) = 0;          // clears the other one
  virtual void SetPSTexts(QORUnicodeString prefix, QORUnicodeString suffix) = 0;  // "<DIAMETER>" only as all of one
};

// Limits alone show nothing: a name or a type tells how. SetNumericalTolerance of the dimension sets all of it.
class QORIDrwDimTolerance : public QORInterface<QORIDrwDimTolerance> {
 public:
  virtual int GetToleranceName(QORUnicodeString& name) = 0;  // 1 = it has one, padded with blanks to 16 characters
  virtual int GetToleranceType() = 0;                        // 1 numbers, 2 texts, also for want of numbers; 4 both
  // Both in millimetres, of an angle in radians. Where both values have them, those of the main one are drawn for both.
  virtual double GetUpperValue() = 0;
  virtual double GetLowerValue() = 0;
  virtual int GetDisplayMode() = 0;
  virtual QORIDrwDimFormat_var GetToleranceFormat() = 0;  // null
  // How the standard writes it: "TOL_RES2" shows the limits in place of the value, 99.8 over 100.1. A name that the
  // standard doesn't know changes nothing.
  virtual void SetToleranceName(QORUnicodeString name) = 0;
  virtual void SetToleranceType(int type) = 0;
  virtual void SetUpperValue(double value) = 0;
  virtual void SetLowerValue(double value) = 0;
  virtual void SetDisplayMode(int mode) = 0;
};
// Answered by tolerances with numbers; QORIDrwDimTolerance has them.
QOR_INTERFACE(QORIDrwDimToleranceNum)
class QORIDrwDimToleranceNum : public QORInterface<QORIDrwDimToleranceNum> {
 public:
  virtual int Reserved1() { return 0; }
  virtual void Reserved2() {}
  virtual void Reserved3() {}
  virtual void Reserved4() {}
  virtual void Reserved5() {}
  virtual void Reserved6() {}
};
// Tolerances in letters and figures, such as H7. Setting one brings the limits in line with it, but for typed ones.
QOR_INTERFACE(QORIDrwDimToleranceAlphaNum)
class QORIDrwDimToleranceAlphaNum : public QORInterface<QORIDrwDimToleranceAlphaNum> {
 public:
  virtual QORUnicodeString GetFirstAlphaTol() = 0;
  virtual QORUnicodeString GetSecondAlphaTol() = 0;
  virtual int GetConvertMode() = 0;
  virtual void SetFirstAlphaTol(QORUnicodeString text) = 0;
  virtual void SetSecondAlphaTol(QORUnicodeString text) = 0;
  virtual void SetConvertMode(int mode) = 0;
};

// The characters of a value and what is drawn around it.
class QORIDrwDimDressUp : public QORInterface<QORIDrwDimDressUp> {
 public:
  virtual unsigned char GetScoringDescription1() = 0;  // 0 none, 1 a line under, 2 through, 3 over the text
  // Which part of the main value has it: 0 none, 1 the value, 2 all.
  virtual unsigned char GetScoringDescription2() = 0;
  virtual unsigned char GetScoringDescription3() = 0;  // the same for the dual value
  virtual double GetAngle() = 0;
  virtual double GetSize() = 0;
  virtual double GetSpacing() = 0;
  virtual double GetRatio() = 0;  // 1: as wide as the font has it
  virtual int Reserved8() { return 0; }
  virtual QORIDrwDimFrame_var GetFrame() = 0;
  virtual void GetTextColor(int& color) = 0;  // red << 24 | green << 16 | blue << 8 | alpha
  virtual void Reserved11() {}
  virtual QORUnicodeString GetFontName() = 0;
  virtual unsigned char GetBold() = 0;
  virtual unsigned char GetItalic() = 0;
  virtual void SetScoringDescription1(unsigned char scoring) = 0;
  virtual void SetScoringDescription2(unsigned char part) = 0;
  virtual void SetScoringDescription3(unsigned char part) = 0;
  virtual void SetAngle(double degrees) = 0;
  virtual void SetSize(double size) = 0;
  virtual void SetSpacing(double spacing) = 0;
  virtual void SetRatio(double ratio) = 0;
  virtual void Reserved22() {}
  virtual void SetTextColor(int color) = 0;
  virtual void Reserved24() {}
  virtual void SetFontName(QORUnicodeString name) = 0;
  virtual void SetBold(unsigned char bold) = 0;
  virtual void SetItalic(unsigned char italic) = 0;
  virtual unsigned char GetBlankingMode() = 0;
  virtual void SetBlankingMode(unsigned char mode) = 0;
};

class QORIDrwDimFrame : public QORInterface<QORIDrwDimFrame> {
 public:
  virtual int Reserved1() { return 0; }
  virtual unsigned char GetFrameDescription1() = 0;  // the frame: 0 none, to 8
  virtual unsigned char GetFrameDescription2() = 0;  // which part of the value it surrounds: 0 to 2
  virtual unsigned char GetFrameDescription3() = 0;  // which of the values: 0 to 3
  virtual double Reserved5() { return 0.0; }
  virtual void SetFrameDescription1(unsigned char frame) = 0;
  virtual void SetFrameDescription2(unsigned char part) = 0;
  virtual void SetFrameDescription3(unsigned char group) = 0;
  virtual void Reserved9() {}
};

// Sets a false value, or takes it away; each change rebuilds the dimension.
QOR_INTERFACE(QORIAnnDimensionValueEditor, "{03F38452-F128-4284-A021-F17C00DF5BAE}")
class QORIAnnDimensionValueEditor : public QORInterface<QORIAnnDimensionValueEditor> {
 public:
  virtual HRESULT GetFakeMode(int& mode) = 0;  // QORDrwDimFakeMode
  virtual HRESULT SetFakeMode(int mode) = 0;
  virtual HRESULT SetFakeMainValue(const QORUnicodeString& text) = 0;  // of DimFakeText only
  virtual HRESULT SetFakeDualValue(const QORUnicodeString& text) = 0;
  // Of DimFakeNumber only, 1e-5 to 1e7: as it shall read, also in inches.
  virtual HRESULT SetFakeMainNumValue(double value) = 0;
  virtual HRESULT SetFakeDualNumValue(double value) = 0;
  virtual HRESULT GetFakeMainValue(QORUnicodeString& text) = 0;
  virtual HRESULT GetFakeDualValue(QORUnicodeString& text) = 0;
  virtual HRESULT GetFakeMainNumValue(double& value) = 0;
  virtual HRESULT GetFakeDualNumValue(double& value) = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// Kinds with data of their own, for other applications

QOR_INTERFACE(QORIDftDimChamfer)
class QORIDftDimChamfer : public QORInterface<QORIDftDimChamfer> {
 public:
  virtual HRESULT GetChamferRepType(int* type) = 0;  // QORDrwDimChfRepType
  virtual HRESULT SetChamferRepType(int type) = 0;
  virtual HRESULT GetChamferValFormat(int* format) = 0;  // QORDrwDimChfValFormat
  virtual HRESULT SetChamferValFormat(int format) = 0;
  virtual HRESULT GetChamferValues(double* first, double* second) = 0;
};

// Dimensions that count from a common origin.
QOR_INTERFACE(QORIDftDimCumulate)
class QORIDftDimCumulate : public QORInterface<QORIDftDimCumulate> {
 public:
  virtual HRESULT IsCumulate() = 0;                          // S_OK = yes
  virtual HRESULT GetZeroDisplay(unsigned char* value) = 0;  // how the zero of the origin is shown
  virtual HRESULT SetZeroDisplay(int value) = 0;
  virtual HRESULT SetZeroDisplay(unsigned char value) = 0;
  virtual HRESULT GetNegativeValue(int* value) = 0;
};

QOR_INTERFACE(QORIDftElementInSystem)
class QORIDftElementInSystem : public QORInterface<QORIDftElementInSystem> {
 public:
  virtual HRESULT GetSystem(QORBaseUnknown** system) = 0;  // S_FALSE: the dimension is in none
};

// ---------------------------------------------------------------------------------------------------------------
// Creation

QOR_INTERFACE(QORIDimWDimension)
class QORIDimWDimension : public QORInterface<QORIDimWDimension> {
 public:
  virtual void SetCst(QORICst_var& constraint) = 0;  // the dimension measures it from now on
  virtual void Reserved2() {}
  virtual void Reserved3() {}
  virtual void Reserved4() {}
};

// Computes where the points of a dimension lie on what it measures. To be used in this order, as often as needed:
// SetMeasuringParameter, SetAngleCreationMode, SetAngle, SetCreationData, SetPositioning, ComputeDescription,
// GetPositioning.
QOR_INTERFACE(QORIDrwDimRepresentation)
class QORIDrwDimRepresentation : public QORInterface<QORIDrwDimRepresentation> {
 public:
  // Position, direction and limits may be null, the direction only while it isn't measured along one.
  virtual HRESULT SetCreationData(const QORMathPoint2D* position, int measuring, int representation,
                                  const QORMathPoint2D* direction, QORAnnLimitingPoints* limits, double offset) = 0;
  // QORDimPositioningMode, QORDimPositioningDomain.
  virtual HRESULT SetPositioning(int mode, int domain, double offset) = 0;
  virtual HRESULT GetPositioning(int& mode, int& domain, double& offset) = 0;  // what the computation chose
  virtual HRESULT SetAngleCreationMode(int sector) = 0;
  virtual HRESULT SetAngle(double degrees) = 0;
  virtual HRESULT ComputeDescription(QORAnnDescription& description, QORDrwDimBuildOrigin origin) = 0;
  virtual HRESULT SetMeasuringParameter(double value) = 0;
  virtual HRESULT GetViewPlane(QORMathPlane& plane) = 0;
  virtual HRESULT GetSupport(QORISpecObject_var& support, QORISpecObject_var& second) = 0;
};

// Makes the constraint for up to three selected elements.
QOR_INTERFACE(QORIAnnSelectionSetFacade, "{729606F7-0DCD-4D89-B45E-6DE36E6B8EF2}")
class QORIAnnSelectionSetFacade : public QORInterface<QORIAnnSelectionSetFacade> {
 public:
  virtual HRESULT CreateDimConstraint(QORDrwDimType kind, QORAnnExpert* expert, const QORMathPoint2D* location,
                                      QORBaseUnknown_var* givenElements, QORAnnDescription* description,
                                      QORDrwDimMeasuringMode measuring, QORDrwDimRepresentationMode representation,
                                      double* direction, QORAnnLimitingPoints* limits, int chamferRepType,
                                      int* elementCode, QORIDimCst_var* constraint) = 0;
};

// Answered by views: makes a dimension from what the solver of a part found.
QOR_INTERFACE(QORIDrwAnnotationFactory)
class QORIDrwAnnotationFactory : public QORInterface<QORIDrwAnnotationFactory> {
 public:
  virtual QORIDrwDimDimension_var CreateDimension(QORDrwDimType kind, QORIDimRepresentation_var representation,
                                                  QORBaseUnknown_var first, QORBaseUnknown_var second,
                                                  QORIProduct* product, int unused, double* unusedValues, int index,
                                                  QORMathTransformation* unusedTransformation,
                                                  QORISpecObject* describedObject) = 0;
};

/*
 * Declares what annotations can ask of the legacy element that draws a dimension: its text and
 * text position, its lines and gaps, its view transform and its stored numbers. Results come back
 * mostly through reference parameters. Operations without a return value can't tell their caller
 * that the element is gone, so there the report is the one sign of it.
 */
#pragma once

#include "host/legacy/dimension.h"
#include "interfaces/legacy.h"

// What annotations do with the legacy element that draws a dimension. An element that is gone reports it, and the
// operation fails.
class Extension_YqDimension : public QORImplements<QORIYqDimension> {
  QOR_CLASS(Extension_YqDimension, QORIYqDimension, QORInterfaceExtension, "QOR_98_2")

 public:
  void SetExtensionLineMode(int side) override;
  void ResetExtensionLineMode(int side) override;
  int GetElementNumber() override;
  // Empty, so a caller can't rely on it to have the element redrawn.
  void MarkModified() override {}
  void GetDimensionData(YqDimensionData& data) override;
  bool Isolate(YqDimHead& head, YqDimSel& selection, YqDimVal& value, YqDimGeo& geometry,
               YqDimVisu& visualisation) override;

  int GetControlPoints(QORMathPoint2D& p1, QORMathPoint2D& p2, QORMathPoint2D& p3, double& length, bool& flag,
                       int& side) override;
  void SetValueCodes(double length, int first, int second) override;
  void SetCIValue(int value) override;
  int GetCIValue() override;
  void SetTextPosition(int version, double along, double across) override;
  void GetTextPosition(int version, QORMathPoint2D& position, int mode) override;
  void ResetTextPosition(int version) override;

  void ModifyFromDescription(QORAnnDescription& description) override;
  void SetLineSetting(int line, int value) override;
  void SetLineSettings(int first, int second, int version) override;
  void SetLineValues(double a, double b, double c, double d) override;
  void GetExtensionLineNumbers(int& first, int& second) override;
  void GetExtensionLineGeometry(QORMathPoint2D& p1, int& flag1, int& line1, QORMathPoint2D& p2, int& flag2, int& line2,
                                int& curveFlag, QORMathPoint2D& p3) override;
  // The first parameter is a reference, so callers must pass a variable for it even though it is
  // called unused.
  void GetExtensionLines(int& unused, int& curveFlag, QORMathPoint2D& a1, QORMathPoint2D& b1, int& type1, int& state1,
                         QORMathPoint2D& a2, QORMathPoint2D& b2, int& type2, int& state2) override;
  bool IsExtensionLineShown(int side) override;
  // The pointers carry no length, so each count must match its own list.
  void SetGaps(int count1, const double* list1, int count2, const double* list2) override;

  HRESULT SetText(QORUnicodeString text, int position) override;
  void GetBox(QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight, QORMathPoint2D& upperLeft,
              QORMathPoint2D& upperRight) override;
  // The language treats this array parameter as a plain pointer and doesn't check its size, so the
  // caller must see to it that four values are there.
  HRESULT SetElementParameter(const QORDrwYqStdParam& parameter, const int values[4]) override;
  HRESULT ResetSymbolChoice() override;
  void GetViewTransform(double& scale, double& radians) override;
  void SetViewTransform(double scale, double radians) override;
  HRESULT ProjectPoint(const QORMathPoint2D& point, double& abscissa, QORMathPoint2D* result,
                       QORMathVector2D* tangent) override;
  HRESULT GetMiddlePoints(QORMathPoint2D& middle, QORMathVector2D& direction) override;

  // From here on, a missing element shows in the result too, so check it before using the numbers.
  HRESULT GetValueCount(int& count) override;
  HRESULT GetElementReal(int& which, double& value) override;
  HRESULT GetValueFormat(int item, int& format, int& factor) override;
  HRESULT GetFontNumbers(QORRawCollint& numbers) override;

 private:
  // No field is declared for the element, so each operation has to ask for it again and check for
  // null.
  LegacyDimension* GetDimension();  // null once the element is gone
};

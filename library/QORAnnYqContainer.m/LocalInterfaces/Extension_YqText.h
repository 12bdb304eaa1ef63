/*
 * Declares what annotations can do to the legacy text that draws them: move it, add boxes and
 * leaders, replace its text, and set its justification, anchor and view transform. The element is
 * fetched through GetText, whose result must be checked before use. Refresh and MarkModified are
 * empty, so calling them has no effect.
 */
#pragma once

#include "host/legacy/text.h"
#include "interfaces/legacy.h"

// What annotations do with the legacy text that draws them. An element that is gone reports it, and nothing is done.
class Extension_YqText : public QORImplements<QORIYqText> {
  QOR_CLASS(Extension_YqText, QORIYqText, QORInterfaceExtension, "QOR_98_1")

 public:
  void Refresh() override {}
  int GetElementNumber() override;
  void Move(double x, double y) override;

  int AddSymbolBox(int symbol, int row) override;
  int AddValueBox(int row, int column, int textKind, QORUnicodeString& text, int firstCode, int secondCode) override;
  // Takes a row but no column, whereas AddValueBox needs both.
  int AddReferenceBox(int row, int textKind, QORUnicodeString& text, int firstCode, int secondCode) override;

  int AddLeader(QORBaseUnknown_var leader, int index, int mode, int isShown) override;
  void GetLeaderAnchorPoints(QORListPtrQORMathPoint2D& points, QORRawCollint& codes) override;
  // A piece of text is addressed by line and segment, as in GetTextValue.
  HRESULT ReplaceText(int line, int segment, QORUnicodeString text) override;
  int GetTextValue(int line, int segment) override;
  HRESULT SetJustification(int value) override;
  HRESULT SetAnchorPoint(int horizontal, int vertical) override;
  HRESULT MakeCurrent() override;
  void MarkModified() override {}
  void GetBox(QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight, QORMathPoint2D& upperLeft,
              QORMathPoint2D& upperRight) override;
  void GetViewTransform(double& scale, double& radians) override;
  void SetViewTransform(double scale, double radians) override;

 private:
  LegacyText* GetText();  // null once the element is gone
  void AddBox(int content, int row, int column, const QORUnicodeString& text, int firstCode, int secondCode);
};

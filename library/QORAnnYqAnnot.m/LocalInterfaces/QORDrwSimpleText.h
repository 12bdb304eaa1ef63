// A text of several pieces, one on each line, and the base of the kinds that show fewer of them in a shape of their
// own.
#pragma once

#include "interfaces/kinds.h"
#include "library/QORAnnYqAnnot.m/LocalInterfaces/DrawnAnnotation.h"

// What every kind of text answers beside its own interface; for QOR_TIE.
#define TEXT_INTERFACES                                                                               \
  QORIDrwSimpleText, QORIDrwAnnotationComponent, QORIDrwEltWithLeader, QORIDrwAnnotation, QORIMove2D, \
      QORIDftEquivMatrixForExplode, QORIAnnEltWith3DLeader, QORISpecObject, LifeCycleObject

class QORDrwSimpleText : public DrawnAnnotation, public QORImplements<QORIDrwSimpleText> {
  QOR_CLASS(QORDrwSimpleText, QORBaseUnknown, QORDataExtension, "DrwSimpleText")

 public:
  int Build() override { return DrawnAnnotation::Build(); }
  void remove(int mode) override;  // with the formulas of its pieces, unless the mode is 1
  using DrawnAnnotation::Move;
  void Move(double dx, double dy) override { DrawnAnnotation::Move(dx, dy); }
  void Rotate(double degrees) override;

  void GetAnchor(int& horizontal, int& vertical) override;
  void SetAnchor(int horizontal, int vertical) override { StoreAnchor(horizontal, vertical); }
  int GetJustification() override;
  void SetJustification(int justification) override;
  double GetLineSpacing() override;
  void SetLineSpacing(double spacing) override;
  QORISpecAttribute_var GetSubTextList() override { return GetAttribute("SubtextList"); }
  QORIDrwSubText_var GetSubText(int index) override;
  void AddSubText(int unused1, int unused2, QORIDrwSubText_var text) override;
  void SetSubText(int index, int unused, QORIDrwSubText_var text) override;
  void RemoveSubText(int index, int unused) override;
  int GetGlobalTextScoring() override;
  void SetGlobalTextScoring(int scoring) override;

 protected:
  HRESULT Draw(const LegacyPen& pen, QORIYqText_var& element) override;
  void FitLeadersToMove() override;

  // Of the piece at a place; "" and no change when it is not there.
  QORUnicodeString GetPiece(int index);
  void SetPiece(int index, const QORUnicodeString& text);

 private:
  int CountPieces();
};

// Texts in a frame of their kind, whose pieces are given.
class FramedText : public QORDrwSimpleText {
 public:
  void SetGlobalFrame(QORIDrwAnnFrame_var) override {}
  QORIDrwAnnFrame_var GetGlobalFrame() override;
  void AddSubText(int, int, QORIDrwSubText_var) override {}
  void SetSubText(int, int, QORIDrwSubText_var) override {}
  void RemoveSubText(int, int) override {}
};

// Symbols: their texts can't be scored either.
class SymbolText : public FramedText {
 public:
  int GetGlobalTextScoring() override { return 0; }
  void SetGlobalTextScoring(int) override {}
};

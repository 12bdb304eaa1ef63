// The symbols of datums: the datum itself, and the targets on a surface that it is made from.
#include "host/features/feature_types.h"
#include "library/QORAnnYqAnnot.m/LocalInterfaces/QORDrwSimpleText.h"

// Draws datum features and datum targets as legacy elements, from text pieces that the base class
// stores. The setters only change pieces or attributes; the look changes when the base class
// builds the annotation and calls Draw with a prepared pen. A feature has one text, a target has
// two and a diameter flag.
class QORDrwDatumFeature : public SymbolText, public QORImplements<QORIDrwDatumFeature> {
  QOR_CLASS(QORDrwDatumFeature, QORDrwSimpleText, QORDataExtension, "DrwDatumFeature")

 public:
  void SetFirstText(const QORUnicodeString& text) override { SetPiece(1, text); }

 private:
  HRESULT Draw(const LegacyPen& pen, QORIYqText_var& element) override;
  bool IsRedrawnByMove() override {
    // The conversion gives null for anything but a tolerance frame, so on other elements a move
    // can simply shift the symbol.
    const QORIDrwGDT_var toleranceFrame = GetElementBelow();  // where it finds its side anew
    return toleranceFrame;
  }
};
QOR_TIE(QORDrwDatumFeature, QORIDrwDatumFeature, TEXT_INTERFACES)

// Without its text it keeps what it looks like.
HRESULT QORDrwDatumFeature::Draw(const LegacyPen& pen, QORIYqText_var& element) {
  const QORIDrwSubText_var piece = GetSubText(1);
  const QORIDrwTextStyle_var style = piece ? piece->GetTextStyle() : QORIDrwTextStyle_var();
  // S_OK without an element makes Build keep the last one and still build the leaders.
  if (!style) return S_OK;
  pen.SetCharacters(style);
  QORUnicodeString text = piece->GetText(0);
  element = QORIYqText_var::Adopt(pen.factory->CreateYqDatumFeature(pen.x, pen.y, pen.radians, text));
  return S_OK;
}

class QORDrwDatumTarget : public SymbolText, public QORImplements<QORIDrwDatumTarget> {
  QOR_CLASS(QORDrwDatumTarget, QORBaseUnknown, QORDataExtension, "DrwDatumTarget")

 public:
  // FramedText makes this do nothing; a target lets its pieces be removed again.
  void RemoveSubText(int index, int unused) override { QORDrwSimpleText::RemoveSubText(index, unused); }
  void SetFirstText(const QORUnicodeString& text) override { SetPiece(1, text); }
  void SetSecondText(const QORUnicodeString& text) override { SetPiece(2, text); }
  QORUnicodeString GetFirstText() override { return GetPiece(1); }
  QORUnicodeString GetSecondText() override { return GetPiece(2); }
  void SetDiameterFlag(int flag) override { SetValue(QORKeySetDraftCatalog::GetKeyDrwDatumTargetHasDiameter(), flag); }
  int GetDiameterFlag() override { return GetValue(QORKeySetDraftCatalog::GetKeyDrwDatumTargetHasDiameter()); }

 private:
  HRESULT Draw(const LegacyPen& pen, QORIYqText_var& element) override;
};
QOR_TIE(QORDrwDatumTarget, QORIDrwDatumTarget, TEXT_INTERFACES)

HRESULT QORDrwDatumTarget::Draw(const LegacyPen& pen, QORIYqText_var& element) {
  // Without a style the target is still drawn, with the character parameters that are in force.
  if (const QORIDrwTextStyle_var style = GetGlobalTextStyle()) pen.SetCharacters(style);
  // The first piece is the size and the second the datum; a piece that is not there gives "" and
  // doesn't stop the drawing.
  QORUnicodeString size = GetFirstText(), datum = GetSecondText();
  element = QORIYqText_var::Adopt(
      pen.factory->CreateYqDatumTarget(pen.x, pen.y, pen.radians, GetDiameterFlag(), size, datum));
  return S_OK;
}

#include "host/drawing/view.h"
#include "host/knowledge/parameter.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqAnnot.m/LocalInterfaces/QORDrwSimpleText.h"

// One text in a circle. It may show the value of a parameter: the number of the part that it points at.
class QORDrwBalloon : public FramedText, public QORImplements<QORIDrwBalloon> {
  QOR_CLASS(QORDrwBalloon, QORBaseUnknown, QORDataExtension, "DrwBalloon")

 public:
  void SetText(const QORUnicodeString& text) override { SetPiece(1, text); }
  HRESULT SetPartNumber(QORINzkParm* parameter) override;
  HRESULT GetPartNumber(QORINzkParm** parameter) override;

 private:
  HRESULT Draw(const LegacyPen& pen, QORIYqText_var& element) override;
  void TakeOverPartNumber();
};
QOR_TIE(QORDrwBalloon, QORIDrwBalloon, TEXT_INTERFACES)

namespace {
constexpr const char* PartNumber = "PartNumber";
}

HRESULT QORDrwBalloon::SetPartNumber(QORINzkParm* parameter) {
  const QORISpecAttribute_var link = AddAttribute(PartNumber, tk_specobject, sp_IN);
  if (!link) return E_FAIL;
  if (!parameter) return link->Unset();
  const QORISpecObject_var feature = parameter;
  return feature ? link->SetSpecObject(feature) : E_FAIL;
}

HRESULT QORDrwBalloon::GetPartNumber(QORINzkParm** parameter) {
  if (!parameter) return E_INVALIDARG;
  *parameter = nullptr;
  const QORISpecAttribute_var link = GetAttribute(PartNumber);
  if (!link) return E_FAIL;
  const QORISpecObject_var feature = link->GetSpecObject();
  return feature ? feature->QueryInterface(IID_QORINzkParm, reinterpret_cast<void**>(parameter)) : S_OK;
}

// Only while its view takes part in updates.
void QORDrwBalloon::TakeOverPartNumber() {
  QORINzkParm_var number;
  if (FAILED(GetPartNumber(number.Receive())) || !number) return;
  const QORISpecObject_var view = QORViewOf(GetImpl());
  int isUpdated = 0;
  if (view && SUCCEEDED(QORSpecObjServices::GetUpdFlg(view, isUpdated)) && isUpdated == 1) SetText(number->GetText());
}

HRESULT QORDrwBalloon::Draw(const LegacyPen& pen, QORIYqText_var& element) {
  TakeOverPartNumber();
  const QORIDrwSubText_var piece = GetSubText(1);
  const QORIDrwTextStyle_var style = piece ? piece->GetTextStyle() : QORIDrwTextStyle_var();
  if (AnnMissing(style)) return E_FAIL;
  pen.Set("USCWHO", GetGlobalTextScoring() + 1);
  pen.SetCharacters(style);
  QORUnicodeString text = piece->GetText(0);
  element = QORIYqText_var::Adopt(pen.factory->CreateYqBalloon(pen.x, pen.y, pen.radians, text));
  return S_OK;
}

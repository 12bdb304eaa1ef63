/*
 * Draws a text in a circle and keeps that text in step with a linked parameter. The text is stored
 * as piece 1 and the parameter is linked through the PartNumber attribute; FindOtherNumber
 * compares the two. IsUpToDate and Draw act on a difference under the same condition, an updated
 * view, so a number that makes the balloon out of date is one that Draw takes over.
 */
#include "host/drawing/view.h"
#include "host/features/unmarked.h"
#include "host/knowledge/parameter.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqAnnot.m/LocalInterfaces/QORDrwSimpleText.h"

// One text in a circle. It may show the value of a parameter: the number of the part that it points at.
class QORDrwBalloon : public FramedText, public QORImplements<QORIDrwBalloon, QORIUnmarked> {
  QOR_CLASS(QORDrwBalloon, QORBaseUnknown, QORDataExtension, "DrwBalloon")

 public:
  void SetText(const QORUnicodeString& text) override { SetPiece(1, text); }
  HRESULT SetPartNumber(QORINzkParm* parameter) override;
  HRESULT GetPartNumber(QORINzkParm** parameter) override;
  unsigned char IsUpToDate(QORBaseUnknown_var domain) override;
  bool IsAskedAtEachUpdate() override;  // as long as it shows a former number: nothing tells when its view takes part

 private:
  HRESULT Draw(const LegacyPen& pen, QORIYqText_var& element) override;
  QORINzkParm_var FindOtherNumber();  // than it shows; null when there is none
  bool IsViewUpdated();
};
QOR_TIE(QORDrwBalloon, QORIDrwBalloon, QORIUnmarked, TEXT_INTERFACES)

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
  // E_FAIL means that the attribute isn't there. A link that holds no object gives S_OK with a
  // null parameter, so callers must test both, as FindOtherNumber does.
  if (!link) return E_FAIL;
  const QORISpecObject_var feature = link->GetSpecObject();
  return feature ? feature->QueryInterface(IID_QORINzkParm, reinterpret_cast<void**>(parameter)) : S_OK;
}

QORINzkParm_var QORDrwBalloon::FindOtherNumber() {
  QORINzkParm_var number;
  const bool isLinked = SUCCEEDED(GetPartNumber(number.Receive())) && number;
  return isLinked && !(number->GetText() == GetPiece(1)) ? number : nullptr;
}

// False as well when there is no view or its flag can't be read; the balloon then keeps the text
// it has.
bool QORDrwBalloon::IsViewUpdated() {
  const QORISpecObject_var view = QORViewOf(GetImpl());
  int isUpdated = 0;
  return view && SUCCEEDED(QORSpecObjServices::GetUpdFlg(view, isUpdated)) && isUpdated == 1;
}

bool QORDrwBalloon::IsAskedAtEachUpdate() { return static_cast<bool>(FindOtherNumber()); }

// With "5" shown and "7" in the parameter, the number makes the balloon out of date only once the
// view is updated.
unsigned char QORDrwBalloon::IsUpToDate(QORBaseUnknown_var domain) {
  return FramedText::IsUpToDate(domain) && !(FindOtherNumber() && IsViewUpdated());
}

HRESULT QORDrwBalloon::Draw(const LegacyPen& pen, QORIYqText_var& element) {
  const QORINzkParm_var number = IsViewUpdated() ? FindOtherNumber() : QORINzkParm_var();
  // Stored before the piece is read below, so that the new number is drawn and the next
  // FindOtherNumber finds no difference.
  if (number) SetText(number->GetText());
  const QORIDrwSubText_var piece = GetSubText(1);
  const QORIDrwTextStyle_var style = piece ? piece->GetTextStyle() : QORIDrwTextStyle_var();
  if (AnnMissing(style)) return E_FAIL;
  pen.Set("USCWHO", GetGlobalTextScoring() + 1);
  pen.SetCharacters(style);
  QORUnicodeString text = piece->GetText(0);
  element = QORIYqText_var::Adopt(pen.factory->CreateYqBalloon(pen.x, pen.y, pen.radians, text));
  return S_OK;
}

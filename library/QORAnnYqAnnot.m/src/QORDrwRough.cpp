#include "host/drawing/annotation_parts.h"
#include "host/features/feature_types.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqAnnot.m/LocalInterfaces/QORDrwSimpleText.h"

using Keys = QORKeySetDraftCatalog;

// The symbol for the roughness of a surface, with up to six texts around it.
class QORDrwRough : public SymbolText, public QORImplements<QORIDrwRough> {
  QOR_CLASS(QORDrwRough, QORDrwSimpleText, QORDataExtension, "DrwRough")

 public:
  void SetFirstText(const QORUnicodeString& text) override { SetPiece(1, text); }
  void SetRoughType(int type) override { SetValue(Keys::GetKeyDrwRoughRoughType(), type); }
  int GetRoughType() override { return GetValue(Keys::GetKeyDrwRoughRoughType()); }
  void SetRoughContactArea(int contact) override {
    SetValue(Keys::GetKeyDrwRoughRoughContactArea(), contact >= 1 && contact <= 4 ? contact : 1);
  }
  int GetRoughContactArea() override { return GetValue(Keys::GetKeyDrwRoughRoughContactArea()); }
  void SetRoughMode(int mode) override { SetValue(Keys::GetKeyDrwRoughRoughMode(), mode); }
  int GetRoughMode() override { return GetValue(Keys::GetKeyDrwRoughRoughMode()); }
  HRESULT InvertRough() override;
  HRESULT GetRoughInvert(int* inverted) override;

 private:
  HRESULT Draw(const LegacyPen& pen, QORIYqText_var& element) override;
  void DoGetAngleForOrientableImpact(int mode, double& radians) override;
  // It stands on a surface, which turns with the view.
  double GetRadiansInView() override { return QORDrwAnnotation::GetRadiansInView(); }
  void StayInImage(bool isImageReadBackwards) override {
    if (!isImageReadBackwards) Rotate(180);
  }
};
QOR_TIE(QORDrwRough, QORIDrwRough, TEXT_INTERFACES)

namespace {
constexpr const char* Inverted = "RoughInvert";
}  // namespace

HRESULT QORDrwRough::InvertRough() {
  const QORISpecAttribute_var inverted = AddAttribute(Inverted, tk_integer, sp_IN);
  return inverted ? inverted->SetInt(inverted->GetInt() == 0) : E_FAIL;
}

HRESULT QORDrwRough::GetRoughInvert(int* inverted) {
  if (!inverted) return E_INVALIDARG;
  const QORISpecAttribute_var stored = GetAttribute(Inverted);
  *inverted = stored ? stored->GetInt() : 0;
  return S_OK;
}

// It always reads from below or from the right, unless it stands on the other side of the surface. A symbol that turned
// round to be read would stand in the material as soon as its surface has turned past the vertical.
void QORDrwRough::DoGetAngleForOrientableImpact(int, double& radians) {
  const double surface = radians;
  constexpr int verticalStaysUpright = 4;
  QORDrwAnnotation::DoGetAngleForOrientableImpact(verticalStaysUpright, radians);
  if (FindChangedSides(surface, radians).above) InvertRough();
  int isInverted = 0;
  GetRoughInvert(&isInverted);
  if (isInverted) radians += QORPI;
}

HRESULT QORDrwRough::Draw(const LegacyPen& pen, QORIYqText_var& element) {
  const QORIDrwSubText_var piece = GetSubText(1);
  const QORIDrwTextStyle_var style = piece ? piece->GetTextStyle() : QORIDrwTextStyle_var();
  if (AnnMissing(style)) return E_FAIL;
  constexpr int textBoxIsShown = 1, withoutFrame = 1;
  pen.Set("UVISUA", textBoxIsShown);
  pen.Set("UNBWHO", withoutFrame);
  pen.SetCharacters(style);
  element = QORIYqText_var::Adopt(
      pen.factory->CreateYqRoughness(pen.x, pen.y, pen.radians, GetNbLeader() > 0 || GetNb3DLeader() > 0,
                                     GetRoughType(), GetRoughMode(), GetSubTextList(), pen.version));
  return S_OK;
}

#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/generated.h"
#include "host/features/feature_types.h"
#include "host/runtime/value.h"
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
  void KeepSide(double surface);
};
QOR_TIE(QORDrwRough, QORIDrwRough, TEXT_INTERFACES)

namespace {
constexpr int VerticalStaysUpright = 4;
constexpr const char* Inverted = "RoughInvert";

// What a symbol stands on, as its tie keeps it from when it was drawn last.
struct Surface {
  double direction = 0;  // in radians
  int outside = 0;       // as QORFindOutside tells it
  QORMathVector left;    // of the direction, in the axes of the part. Zero: it is drawn

  bool Read(const QORIProperty_var& tie) {
    CORBAAny stored;
    _SEQUENCE_CORBAAny fields;
    return SUCCEEDED(tie->GetProperty(Name, stored)) && stored.Get(fields) && fields.length() == 5 &&
           fields[0].Get(direction) && fields[1].Get(outside) && fields[2].Get(left.x) && fields[3].Get(left.y) &&
           fields[4].Get(left.z);
  }
  void Store(const QORIProperty_var& tie) const {
    _SEQUENCE_CORBAAny fields;
    fields.length(5);
    fields[0].Set(direction);
    fields[1].Set(outside);
    for (int i : {0, 1, 2}) fields[2 + i].Set((&left.x)[i]);
    CORBAAny stored;
    stored.Set(fields);
    tie->SetProperty(Name, stored);
  }
  // Whether what was on its left is on its right now.
  bool IsReversedSince(const Surface& before) const {
    return outside && before.outside ? outside != before.outside : left * before.left < 0;
  }
  bool operator==(const Surface&) const = default;

 private:
  static constexpr const char* Name = "SurfaceBelow";
};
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

// A symbol that turned round to be read would stand in the material as soon as its surface has turned past the
// vertical.
void QORDrwRough::KeepSide(double surface) {
  QORIDrwAssociativeOrientation_var tie;
  GetAssociativeOrientation(tie);
  const QORIProperty_var properties = tie;
  if (!properties) return;
  const auto isReadBackwards = [this](double direction) {
    double reading = direction;
    SymbolText::DoGetAngleForOrientableImpact(VerticalStaysUpright, reading);
    return std::cos(reading - direction) < 0;
  };
  QORBaseUnknown_var line, unused;
  tie->GetAssociatedElement(line, unused);
  QORMathPoint2D foot;
  GetPosition(foot.x, foot.y);
  const QORMathVector2D along(std::cos(surface), std::sin(surface));
  const Surface now = {surface, QORFindOutside(line, foot, along), QORCarryToPart(line, {-along.y, along.x})};
  Surface before;
  const bool isKnown = before.Read(properties);
  if (isKnown && now == before) return;
  if (isKnown && (isReadBackwards(surface) != now.IsReversedSince(before)) != isReadBackwards(before.direction))
    InvertRough();
  now.Store(properties);
}

// It always reads from below or from the right, unless it stands on the other side of the surface.
void QORDrwRough::DoGetAngleForOrientableImpact(int, double& radians) {
  KeepSide(radians);
  SymbolText::DoGetAngleForOrientableImpact(VerticalStaysUpright, radians);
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
  // It stands on a surface, which turns with the view.
  const double radians = GetOrientation() * QORDegreeToRadian;
  element = QORIYqText_var::Adopt(
      pen.factory->CreateYqRoughness(pen.x, pen.y, radians, GetNbLeader() > 0 || GetNb3DLeader() > 0, GetRoughType(),
                                     GetRoughMode(), GetSubTextList(), pen.version));
  return S_OK;
}

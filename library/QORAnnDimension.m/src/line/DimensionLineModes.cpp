// How a dimension measures and how its line lies, and how both are stored in one number.
#include "host/drawing/toolboxes.h"
#include "host/math/finite.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionLine.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

// The two are kept apart because the line of a true length can lie in other ways than it measures.
struct Modes {
  int measuring, representation;
};

// What the line modes of the line's interface stand for.
constexpr Modes LineModes[] = {{1, 1}, {1, 1}, {2, 2}, {3, 3}, {4, 4}, {5, 5}, {3, 6}, {3, 7}};
bool IsLineMode(int code) { return code >= 0 && code < std::ssize(LineModes); }

bool IsInViewOf3DAnnotations(const QORIDrwDimDimension_var& dimension) {
  const QORIView_var view = dimension->GetView();
  return view && QORDfsPrivateSpecToolbox::IsItAViewForKVB(view) == S_OK;
}

// The last digit tells how the line lies. True lengths whose line lies otherwise keep both modes in further digits.
constexpr int FirstComposite = 11;

int Encode(const Modes& modes, const QORIDrwDimDimension_var& dimension) {
  const bool measuresAlongAxisOrDirection =
      modes.measuring != DrwDimProjectedMeasure && modes.measuring != DrwDimTrueDimMeasure;
  // Along an axis or a direction the measuring mode decides and the given representation is
  // dropped. A projected or true length is told apart by how its line lies.
  const int lineCode = measuresAlongAxisOrDirection ? modes.measuring : modes.representation;
  // In a view of 3D annotations one digit is enough for a curved length, because Decode takes its
  // true measuring from the view itself.
  if (modes.measuring != DrwDimTrueDimMeasure || modes.representation == modes.measuring ||
      IsInViewOf3DAnnotations(dimension))
    return lineCode;
  // Measuring 3 with representation 6 gives 6 + 30 + 600 = 636. Decode gets 3 from the tens and 6
  // from the hundreds, and the last digit still serves ReadLineMode as a plain line mode.
  return lineCode + 10 * modes.measuring + 100 * modes.representation;
}

Modes Decode(int stored, const QORIDrwDimDimension_var& dimension) {
  if (stored >= FirstComposite) return {stored / 10 % 10, stored / 100};
  // One digit stands for both modes as far as the true length. A greater one tells just how the
  // line lies, and the length then counts as projected.
  Modes modes = {stored > DrwDimTrueDimRep ? DrwDimProjectedMeasure : stored, stored};
  if (!IsCurvedLength(dimension->GetDimensionType())) return modes;
  // A curved length has no measure along an axis or a direction: what isn't true is projected.
  if (modes.measuring != DrwDimTrueDimMeasure) modes.measuring = DrwDimProjectedMeasure;
  // Comes last, so the view outweighs the stored digit.
  if (IsInViewOf3DAnnotations(dimension)) modes.measuring = DrwDimTrueDimMeasure;
  return modes;
}

// A representation of 0 means that the line lies as it measures.
int RepresentationOr(int representation, int measuring) { return representation ? representation : measuring; }

}  // namespace

HRESULT QORDrwDimDimensionLine::ReadMeasuringRepresentationModes(int& measuring, int& representation) {
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  const Modes modes = Decode(GetDimensionSlots(this).Get(DimensionStyleBlock.RepMode), dimension);
  measuring = modes.measuring;
  representation = modes.representation;
  return S_OK;
}

// What is reported can differ from what is stored. A member that follows the leader of its system
// runs in the leader's direction, so a projected or unset mode reads as a direction. The stored
// number stays as it is.
HRESULT QORDrwDimDimensionLine::GetMeasuringRepresentationModes(int& measuring, int& representation) {
  const HRESULT result = ReadMeasuringRepresentationModes(measuring, representation);
  if (FAILED(result)) return result;
  if ((measuring == DrwDimNoMeasure || measuring == DrwDimProjectedMeasure) && GetLeaderInSystem(this)) {
    measuring = DrwDimDirectionMeasure;
    representation = DrwDimDirectionRep;
  }
  return result;
}

HRESULT QORDrwDimDimensionLine::GetMeasuringModesAndOrientation(int& measuring, int& representation,
                                                                QORBaseUnknown_var& element, double& degrees) {
  if (FAILED(GetMeasuringRepresentationModes(measuring, representation))) return E_FAIL;
  int lineMode;
  return GetLineOrientation(lineMode, element, degrees);
}
HRESULT QORDrwDimDimensionLine::GetMeasuringModesAndDirection(int& measuring, int& representation,
                                                              double direction[2]) {
  if (!direction) return E_UNEXPECTED;
  if (FAILED(GetMeasuringRepresentationModes(measuring, representation))) return E_FAIL;
  int lineMode;
  return GetLineOrientationDirection(lineMode, direction);
}

HRESULT QORDrwDimDimensionLine::SetMeasuringRepresentationModes(int measuring, int representation) {
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  const int type = dimension->GetDimensionType();
  // Replaced before the check below, so that the check judges the measuring mode that will be
  // stored.
  if (IsCurvedLength(type) && (measuring == DrwDimXMeasure || measuring == DrwDimYMeasure))
    measuring = DrwDimProjectedMeasure;
  if (AnnFails(AnnCanMeasure(static_cast<QORDrwDimType>(type), measuring, representation))) return E_UNEXPECTED;

  const int code = Encode({measuring, RepresentationOr(representation, measuring)}, dimension);
  const DimSlots slots = GetDimensionSlots(this);
  if (AnnMissing(slots)) return E_UNEXPECTED;
  // S_FALSE tells the callers that nothing changed. They hand the difference on as the changed
  // flag, and the clipping stays.
  if (slots.Get(DimensionStyleBlock.RepMode) == code) return S_FALSE;
  dimension->RemoveClipping();
  return slots.Set(DimensionStyleBlock.RepMode, code);
}

HRESULT QORDrwDimDimensionLine::SetModesAndRecompute(int measuring, int representation, const double* direction) {
  const QORMathVector2D given = direction ? QORMathVector2D(direction) : QORMathVector2D();
  // Checked before the modes are stored, so a refused call leaves the dimension as it was.
  if (!AreFinite(given)) return E_INVALIDARG;
  const HRESULT result = SetMeasuringRepresentationModes(measuring, representation);
  if (FAILED(result)) return result;
  // Applied even when the modes were the same already, because the direction can be new. The flag
  // then keeps the measured elements from being exchanged.
  ApplyLineMode(RepresentationOr(representation, measuring), direction ? &given : nullptr, result == S_OK);
  return result;
}
HRESULT QORDrwDimDimensionLine::SetModesAndOrientation(int measuring, int representation,
                                                       const QORBaseUnknown_var& element, double degrees) {
  if (!AreFinite(degrees)) return E_INVALIDARG;
  const int lineMode = RepresentationOr(representation, measuring);
  // Asked before the modes are stored, since ApplyOrientationReference puts the element into the
  // constraint without asking again.
  if (!CanLieAlong(element, lineMode)) return E_FAIL;
  const HRESULT result = SetMeasuringRepresentationModes(measuring, representation);
  return FAILED(result) ? result : ApplyOrientationReference(lineMode, element, degrees, result == S_OK);
}

void QORDrwDimDimensionLine::SetLineMode(int lineMode, const double* direction) {
  if (!IsLineMode(lineMode)) return;
  const auto [measuring, representation] = LineModes[lineMode];
  SetModesAndRecompute(measuring, representation, direction);
}
HRESULT QORDrwDimDimensionLine::SetLineModeAndOrientation(int lineMode, QORBaseUnknown_var element, double degrees) {
  if (!IsLineMode(lineMode)) return E_INVALIDARG;
  const auto [measuring, representation] = LineModes[lineMode];
  return SetModesAndOrientation(measuring, representation, element, degrees);
}

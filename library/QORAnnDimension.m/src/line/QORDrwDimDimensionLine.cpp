/*
 * Keeps the look, leader, symbols and place of a dimension's line in stored slots and answers
 * questions about its drawn geometry. Plain getters and setters go straight to the slots, while
 * leader values and the reach to the centre may fall back on the drafting standard. A change of
 * representation does more than store a value: it also has the dimension's value put back in the
 * middle and, for a line in two parts, may choose its side. The positioning shift and domain are
 * written twice, to the slots and to properties of the dimension, and the properties are read
 * last.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionLine.h"

#include "host/math/finite.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimDimensionGraphicServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

QOR_TIE(QORDrwDimDimensionLine, QORIDrwDimDimensionLine, QORIDrwDimDimensionLineLinear,
        QORIDrwDimDimensionLineForshortened, QORIAnnDimensionLineForeshortened)
QOR_TIE(QORDrwDimDimensionLineCircular, QORIDrwDimDimensionLine, QORIDrwDimDimensionLineCircular)
QOR_TIE(QORDrwDimDimensionLineCurvilinear, QORIDrwDimDimensionLine, QORIDrwDimDimensionLineCurvilinear)

namespace {

// Slots for the two ends and the centre, x before y. SetDimLinePoints and GetDimLinePoints share
// this table, so its order decides which coordinate lands where.
constinit DimPoints Points = {&DimMathBlock.DimLinePt1X, &DimMathBlock.DimLinePt1Y, &DimMathBlock.DimLinePt2X,
                              &DimMathBlock.DimLinePt2Y, &DimMathBlock.DimLinePtCX, &DimMathBlock.DimLinePtCY};

// The second part of a line with one end goes on where the value stands; while nothing is drawn, behind the end. Where
// the user has chosen a side, that holds, unless the value was moved since.
void KeepSideOfValue(const QORIDrwDimDimension_var& dimension, QORIDrwDimDimensionLine& line, bool isMoved) {
  int mode = DimPlacedByHand;
  if (dimension->GetAutoMode(&mode) != S_OK || (mode != DimPlacedAutomatically && !isMoved)) return;
  QORMathPoint2D start, end;
  line.GetDimLinePoints(&start.x, &end.x, nullptr);
  const QORMathVector2D outwards = end - start;
  // The start value lies one full length behind the end, so it counts as outside if no drawn
  // position replaces it. The sign of the dot product then decides. With start (0,0) and end
  // (10,0), a value at (4,0) gives -6 * 10 = -60 and goes inside, while one at (13,0) gives 30 and
  // goes outside.
  QORMathPoint2D value = end + outwards;
  dimension->GetYqValuePosition(&value.x, DimValueAsDrawn);
  dimension->SetValueSide((value - end) * outwards < 0 ? DimValueInside : DimValueOutside);
}

}  // namespace

// ------------------------------------------------------------------------------------------------------------- Look

void QORDrwDimDimensionLine::GetColorAndThickness(int& color, double& thickness) {
  color = Slots().Get(DimensionLineBlock.Color);
  thickness = Slots().Get(DimensionLineBlock.Thickness);
}
void QORDrwDimDimensionLine::SetColorAndThickness(int color, double thickness) {
  // A thickness that is not finite rejects the whole call, so the colour does not change without
  // its thickness.
  if (!AreFinite(thickness)) return;
  Slots().Set(DimensionLineBlock.Color, color);
  Slots().Set(DimensionLineBlock.Thickness, thickness);
}

void QORDrwDimDimensionLine::GetSymbolsColorAndThickness(int& color1, double& thickness1, int& color2,
                                                         double& thickness2) {
  color1 = Slots().Get(DimensionLineBlock.SymbColor1);
  color2 = Slots().Get(DimensionLineBlock.SymbColor2);
  thickness1 = Slots().Get(DimensionLineBlock.SymbThick1);
  thickness2 = Slots().Get(DimensionLineBlock.SymbThick2);
}
void QORDrwDimDimensionLine::SetSymbolsColorAndThickness(int color1, double thickness1, int color2, double thickness2) {
  if (!AreFinite(thickness1, thickness2)) return;
  Slots().Set(DimensionLineBlock.SymbColor1, color1);
  Slots().Set(DimensionLineBlock.SymbColor2, color2);
  Slots().Set(DimensionLineBlock.SymbThick1, thickness1);
  Slots().Set(DimensionLineBlock.SymbThick2, thickness2);
}

void QORDrwDimDimensionLine::GetSymbols(int& symbol1, int& symbol2) {
  if (IsCumulatedDim(GetDimensionOf(this)))  // it starts at a point of its own, which the standard marks
    ReadStandardParameter(this, "SCHOD2", symbol1);
  else
    symbol1 = Slots().Get(DimensionLineBlock.Symbol1);
  symbol2 = Slots().Get(DimensionLineBlock.Symbol2);
}
void QORDrwDimDimensionLine::SetSymbols(int symbol1, int symbol2) {
  // For a cumulated dimension the read replaces the caller's first symbol with the standard's, and
  // that is what gets stored. If the read reports false, the first slot keeps its old value. The
  // second symbol is stored in either case.
  if (!IsCumulatedDim(GetDimensionOf(this)) || ReadStandardParameter(this, "SCHOD2", symbol1))
    Slots().Set(DimensionLineBlock.Symbol1, symbol1);
  Slots().Set(DimensionLineBlock.Symbol2, symbol2);
}

unsigned char QORDrwDimDimensionLine::GetSymbolMode() { return Slots().Get(DimensionLineBlock.SymbolMode); }
void QORDrwDimDimensionLine::SetSymbolMode(int mode) {
  constexpr int LastForOneEnd = 2, Last = 4;
  // Modes run from 0 to 4, but a dimension with a single side takes only 0 to 2. Anything else is
  // dropped without a word to the caller, so read the mode back if it matters.
  if (mode < 0 || mode > Last || (mode > LastForOneEnd && IsASingleSidedDim(GetDimensionOf(this)))) return;
  Slots().Set(DimensionLineBlock.SymbolMode, static_cast<unsigned char>(mode));
}

unsigned char QORDrwDimDimensionLine::GetRepresentation() { return Slots().Get(DimensionLineBlock.Representation); }
void QORDrwDimDimensionLine::SetRepresentation(unsigned char representation) {
  if (representation == DimLineLeaderOnePart || representation == DimLineLeaderTwoParts) {
    const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
    if (AnnMissing(dimension)) return;
    // A chamfer in one part cannot take either leader form. This is checked before anything is
    // stored, so a refused call changes nothing.
    if (IsChamferInOnePart(dimension)) return;
  }
  const QORIDrwDimDimensionLineLinear_var linear = GetImpl();
  // A foreshortened line accepts the regular form alone. Going back to regular must stay possible,
  // hence the first condition.
  if (representation != DimLineRegular && linear && linear->IsForshortened()) return;
  // Setting the same form again must stop here. Otherwise the steps below would put the value back
  // in the middle although nothing had changed.
  if (representation == GetRepresentation()) return;
  Slots().Set(DimensionLineBlock.Representation, representation);
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  // The slot already holds the new form at this point, so whatever reads it from here on sees the
  // new one. The result is kept because a moved value loses the side the user chose, and
  // KeepSideOfValue needs to know that.
  const bool wasMoved = PutValueInMiddle(dimension);
  if (dimension && representation == DimLineTwoParts) KeepSideOfValue(dimension, *this, wasMoved);
}

unsigned char QORDrwDimDimensionLine::GetReference() { return Slots().Get(DimensionLineBlock.Reference); }
void QORDrwDimDimensionLine::SetReference(unsigned char reference) {
  Slots().Set(DimensionLineBlock.Reference, reference);
}
unsigned char QORDrwDimDimensionLine::GetOrientation() { return Slots().Get(DimensionLineBlock.Orientation); }
void QORDrwDimDimensionLine::SetOrientation(unsigned char orientation) {
  Slots().Set(DimensionLineBlock.Orientation, orientation);
}
double QORDrwDimDimensionLine::GetAngle() { return Slots().Get(DimensionLineBlock.Angle); }
void QORDrwDimDimensionLine::SetAngle(double degrees) { Slots().Set(DimensionLineBlock.Angle, degrees); }

void QORDrwDimDimensionLine::GetOverrun(double& length, int& side) {
  const DimSlots slots = Slots();
  // Length and side count as a pair. If either slot is absent, both defaults are returned and the
  // one that is stored is ignored: a stored side of 1 without a length still gives 15.0 and 2.
  // Nothing is written here.
  if (slots.Has(DimensionLineBlock.OverrunLength) && slots.Has(DimensionLineBlock.OverrunSide)) {
    length = slots.Get(DimensionLineBlock.OverrunLength);
    side = slots.Get(DimensionLineBlock.OverrunSide);
  } else {
    length = 15.0;
    side = 2;
  }
}
void QORDrwDimDimensionLine::SetOverrun(double length, int side) {
  if (!AreFinite(length)) return;
  Slots().Set(DimensionLineBlock.OverrunSide, side);
  Slots().Set(DimensionLineBlock.OverrunLength, length);
}
int QORDrwDimDimensionLine::GetOverrunSide() { return Slots().Get(DimensionLineBlock.OverrunSide); }
void QORDrwDimDimensionLine::SetOverrunSide(int side) { Slots().Set(DimensionLineBlock.OverrunSide, side); }

// ----------------------------------------------------------------------------------------------------------- Leader

HRESULT QORDrwDimDimensionLine::GetLeaderAngle(double& degrees) {
  constexpr double Default = 60.0;
  degrees = Default;
  const HRESULT result = ReadSlotOrStandard(this, Slots(), DimensionLineBlock.LeaderAngle, "SVALO3", degrees);
  // A failed read may still leave a number in the argument, which is kept if it is in range. After
  // a failure 45 stays 45, while 400 or NaN becomes 60. The failure code is returned all the same,
  // and a successful read is not checked.
  if (FAILED(result) && !(degrees >= -360.0 && degrees <= 360.0)) degrees = Default;
  return result;
}
HRESULT QORDrwDimDimensionLine::SetLeaderAngle(double degrees) {
  if (!(degrees >= -360.0 && degrees <= 360.0)) return E_INVALIDARG;
  return Slots().Set(DimensionLineBlock.LeaderAngle, degrees);
}

HRESULT QORDrwDimDimensionLine::GetLeaderLength(double& length) {
  constexpr double Default = 15.0;
  length = Default;
  const HRESULT result = ReadSlotOrStandard(this, Slots(), DimensionLineBlock.LeaderLength, "SLPPLD", length);
  if (FAILED(result) && !(length >= 0.0)) length = Default;
  return result;
}
HRESULT QORDrwDimDimensionLine::SetLeaderLength(double length) {
  // Written as a negated comparison so that NaN is refused along with zero and negative lengths.
  if (!(length > 0.0)) return E_INVALIDARG;
  return Slots().Set(DimensionLineBlock.LeaderLength, length);
}

HRESULT QORDrwDimDimensionLine::GetLeaderSymbolMode(int& mode) {
  constexpr int Default = 1;
  mode = Default;
  const HRESULT result = ReadSlotOrStandard(this, Slots(), DimensionLineBlock.LeaderSymbolMode, "SCHOE2", mode);
  // Zero is a valid mode, so after a failed read only a negative number gives way to the default.
  if (FAILED(result) && mode < 0) mode = Default;
  return result;
}
HRESULT QORDrwDimDimensionLine::SetLeaderSymbolMode(int mode) {
  if (mode < 0 || mode > 15) return E_INVALIDARG;
  return Slots().Set(DimensionLineBlock.LeaderSymbolMode, mode);
}

// ----------------------------------------------------------------------------------------------- Radii and diameters

HRESULT QORDrwDimDimensionLine::GetDiameterOneSymbol(int& mode) {
  mode = 0;
  if (GetDimensionTypeOf(this) != DrwDimDiameter) return E_NOTIMPL;
  unsigned char hasOne = 0;
  // This flag lives in the slots of the dimension, not in those of the line. It is a yes or no
  // there, while callers use 1 for one symbol and 2 otherwise. The mode is filled in even when
  // E_FAIL reports that nothing was set.
  const bool isSet = GetDimensionSlots(this).Read(DimensionInstanceBlock.DiameterOneSymbol, hasOne);
  mode = hasOne ? 1 : 2;
  return isSet ? S_OK : E_FAIL;
}
HRESULT QORDrwDimDimensionLine::SetDiameterOneSymbol(int mode) {
  if (mode != 1 && mode != 2) return E_INVALIDARG;
  if (GetDimensionTypeOf(this) != DrwDimDiameter) return E_NOTIMPL;
  return GetDimensionSlots(this).Set(DimensionInstanceBlock.DiameterOneSymbol, mode == 1);
}

HRESULT QORDrwDimDimensionLine::GetTillCenterMode(int& mode, bool fromStandard) {
  mode = 0;
  const int type = GetDimensionTypeOf(this);
  HRESULT result = E_NOTIMPL;
  if (IsOnCircle(type)) {
    result = Slots().Read(DimensionLineBlock.TillCenterMode, mode) ? S_OK : E_FAIL;
    // With nothing stored, the standard is asked even if the caller did not want it. A stored 0
    // leads there only on request, and a stored 1 or 2 is returned as it is.
    if (FAILED(result)) fromStandard = true;
  }
  if (mode != 0 || !fromStandard) return result;

  const QORIDrwDimDimensionMdl_var model = GetDimensionOf(this);
  const bool isInside = !model || model->GetValueSide() == DimValueInside;
  const bool isRadius = type == DrwDimRadius || type == DrwDimFillet;
  // The row is chosen by diameter or radius, the column by a value outside or inside. Fillets
  // count as radii, and a missing model counts as inside.
  const char* switches[2][2] = {{"DIMLDiameterExtReachCenter", "DIMLDiameterIntReachCenter"},
                                {"DIMLRadiusExtReachCenter", "DIMLRadiusIntReachCenter"}};
  const QORIDftStandard_var standard = GetStandardOf(this);
  int reaches = 0;
  // A stored 0 is resolved to 1 if the standard says 2, and to 2 for any other code. With nothing
  // stored, the same standard value 2 comes back as 2, together with E_FAIL. If the standard has
  // no answer, the mode stays as it was read.
  if (!standard || FAILED(standard->GetIntegerValue(switches[isRadius][isInside], 1, &reaches))) return result;
  // Where no mode was ever stored, callers get the standard's own code.
  mode = FAILED(result) ? reaches : reaches == 2 ? 1 : 2;
  return result;
}
HRESULT QORDrwDimDimensionLine::SetTillCenterMode(int mode) {
  if (mode < 0 || mode > 2) return E_INVALIDARG;
  if (!IsOnCircle(GetDimensionTypeOf(this))) return E_NOTIMPL;
  return Slots().Set(DimensionLineBlock.TillCenterMode, static_cast<unsigned char>(mode));
}

// ------------------------------------------------------------------------------------------------------------ Place

// What the last build made of the wish stands with the dimension, and counts.
int QORDrwDimDimensionLine::GetPositioning(double& shift, int& domain) {
  const DimSlots slots = Slots();
  shift = slots.Get(DimensionLineBlock.PositioningShift);
  domain = slots.Get(DimensionLineBlock.PositioningDomain);
  const QORIProperty_var properties = GetDimensionOf(this);
  if (AnnMissing(properties)) return DimPosNone;
  // Read after the slots, so that a property found on the dimension takes the place of the stored
  // wish.
  ReadProperty(properties, ShiftProperty, shift);
  ReadProperty(properties, DomainProperty, domain);
  return slots.Get(DimensionLineBlock.PositioningMode);
}
void QORDrwDimDimensionLine::SetPositioningMode(int mode) { Slots().Set(DimensionLineBlock.PositioningMode, mode); }
void QORDrwDimDimensionLine::SetPositioningShift(double shift) {
  Slots().Set(DimensionLineBlock.PositioningShift, shift);
  // The property has to follow the slot. GetPositioning reads it last, so a stale one would hide
  // the new shift.
  WriteProperty(GetDimensionOf(this), ShiftProperty, shift);
}
void QORDrwDimDimensionLine::SetPositioningDomain(int domain) {
  Slots().Set(DimensionLineBlock.PositioningDomain, domain);
  WriteProperty(GetDimensionOf(this), DomainProperty, domain);
}

void QORDrwDimDimensionLine::SetDimLinePoints(const double p1[2], const double p2[2], const double* centre) {
  WritePoints(Slots(), Points, p1, p2, centre);
}
void QORDrwDimDimensionLine::GetDimLinePoints(double p1[2], double p2[2], double* centre) {
  ReadPoints(Slots(), Points, p1, p2, centre);
}

// Common path for the questions about drawn points: it checks the pointer, finds the dimension and
// runs the given service. The caller's array is written on success alone, so a caller wanting
// zeros after a failure must clear it first, as GetEndPointOfValueComponent does.
HRESULT QORDrwDimDimensionLine::AskDrawn(PointOfDimension ask, double point[2]) {
  if (!point) return E_INVALIDARG;
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  QORMathPoint2D found;
  const HRESULT result = dimension ? ask(dimension, found) : E_FAIL;
  if (SUCCEEDED(result)) found.GetCoord(point);
  return result;
}

HRESULT QORDrwDimDimensionLine::GetDimLineMiddlePoint(double point[2]) {
  const auto ask = [](QORIDrwDimDimension* dimension, QORMathPoint2D& middle) {
    QORMathVector2D direction;
    return QORDrwDimDimensionGraphicServices::GetDimLineMiddlePoint(dimension, middle, direction);
  };
  return AskDrawn(ask, point);
}
HRESULT QORDrwDimDimensionLine::GetEndPointOfValueComponent(double point[2]) {
  if (point) point[0] = point[1] = 0.0;
  return AskDrawn(QORDrwDimDimensionGraphicServices::GetEndPointOfValueComponent, point);
}
HRESULT QORDrwDimDimensionLine::GetStartPointOfSecondaryPart(double point[2]) {
  // AskDrawn checks this too, but only after the test of the representation. Checking here gives a
  // null pointer E_INVALIDARG whatever the form.
  if (!point) return E_INVALIDARG;
  const int representation = GetRepresentation();
  if (representation != DimLineTwoParts && representation != DimLineLeaderTwoParts) return E_FAIL;
  return AskDrawn(QORDrwDimDimensionGraphicServices::GetStartPointOfSecondaryPart, point);
}

// ---------------------------------------------------------------------------------------------------- Foreshortening

QORIDrwDimDimensionLineForshortened_var QORDrwDimDimensionLine::GetForshortenedLine() {
  // The class implements the interface for its lines in general, so asking for it proves nothing.
  // The facet tells whether this line has foreshortening data.
  if (!Slots().HasFacet("FShortLine")) return nullptr;
  return GetImpl();
}
int QORDrwDimDimensionLine::IsForshortened() {
  unsigned char flag = 0;
  // Both a failed query and a flag other than 0 or 1 give -1. Compare with 1 where that matters,
  // because a plain truth test takes -1 for yes.
  return SUCCEEDED(IsForeshortened(flag)) && flag <= 1 ? flag : -1;
}
void QORDrwDimDimensionLine::SetForshortened(int flag) { SetForeshortened(flag != 0); }

/*
 * Holds the wishes for a dimension that is to be made: its kind, up to three picked elements,
 * where the line goes and how it is presented. Setters refuse values that are not finite or do not
 * suit the kind, and leave the old state in place when they do. The kind should therefore be set
 * first, since the half, cumulate and orientation setters are checked against it. Getters for
 * optional settings fill in the current value and tell by S_FALSE or E_FAIL that none was set.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"

#include "host/math/finite.h"
#include "host/runtime/system.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"

namespace {

// QueryInterface adds a reference, which the caller has to release.
HRESULT HandOut(const QORBaseUnknown_var& from, IUnknown*& to) {
  return from->QueryInterface(IID_IUnknown, reinterpret_cast<void**>(&to));
}

}  // namespace

// A kind that cannot be made is refused by the setter without a word from here, and kind_ keeps
// its initial value.
QORDimensionDefinition::QORDimensionDefinition(QORDrwDimType kind) {
  SetDimensionType(kind);
  // The environment gives the starting value; SetDimNullActivation can change it later.
  presentation_.mayBeNothing = QORGetEnv("QOR_ZERODIM");
}

// The members start with their defaults, so assigning onto them gives a full copy.
QORDimensionDefinition::QORDimensionDefinition(const QORDimensionDefinition& other) { *this = other; }

// Goes through the setters, with the kind first because the others test against it. Elements and
// the location are taken over where the other definition has them; where it has none, those of
// this one remain.
QORDimensionDefinition& QORDimensionDefinition::operator=(const QORDimensionDefinition& other) {
  if (this == &other) return *this;
  SetDimensionType(other.kind_);
  for (int i = 0; i < 3; ++i)
    if (other.elements_[i].element) elements_[i] = other.elements_[i];
  if (other.location_) location_ = other.location_;
  SetHalfDimMode(other.isHalf_);
  SetCumulateMode(other.isCumulated_);
  const Orientation& orientation = other.orientation_;
  SetDimLineOrientation(orientation.measuring, orientation.representation, orientation.element, orientation.degrees);
  // Copied as a whole, including the flags that tell which settings were made.
  presentation_ = other.presentation_;
  return *this;
}

HRESULT QORDimensionDefinition::GetDimensionType(QORDrwDimType& kind) const {
  kind = kind_;
  return S_OK;
}
HRESULT QORDimensionDefinition::SetDimensionType(QORDrwDimType kind) {
  if (!AnnDimKindHas(kind, AnnKindCanBeMade)) return E_INVALIDARG;
  kind_ = kind;
  return S_OK;
}

// Stores element, pick and info together under index 0 to 2, replacing what was there. An element
// cannot be cleared this way, since null is refused.
HRESULT QORDimensionDefinition::SetDimElement(int index, IUnknown* element, QORMathPoint2D pick, QORAnnInfo info) {
  if (!element || index < 0 || index > 2 || !AreFinite(pick)) return E_INVALIDARG;
  elements_[index] = {element, pick, info};
  return S_OK;
}
HRESULT QORDimensionDefinition::GetDimElement(int index, IUnknown*& element, QORMathPoint2D& pick,
                                              QORAnnInfo& info) const {
  // The element must come in null, or the reference it holds would be overwritten and lost.
  if (element || index < 0 || index > 2) return E_INVALIDARG;
  const Element& asked = elements_[index];
  if (!asked.element) return E_FAIL;
  pick = asked.pick;
  info = asked.info;
  return HandOut(asked.element, element);
}

HRESULT QORDimensionDefinition::SetLocationPoint(QORMathPoint2D point) {
  if (!AreFinite(point)) return E_INVALIDARG;
  location_ = point;
  return S_OK;
}
// Without a location the point becomes the default one and the result is E_FAIL, which
// CreateFeatureDimension takes to mean that no place is wanted.
HRESULT QORDimensionDefinition::GetLocationPoint(QORMathPoint2D& point) const {
  point = location_.value_or(QORMathPoint2D());
  return location_ ? S_OK : E_FAIL;
}
HRESULT QORDimensionDefinition::SetDimLineShift(double shift) {
  if (!AreFinite(shift)) return E_INVALIDARG;
  presentation_.shift = shift;
  return S_OK;
}
// A location outranks the shift: once there is one, this fails and leaves the argument untouched,
// even if a shift was set as well.
HRESULT QORDimensionDefinition::GetDimLineShift(double& shift) const {
  if (location_) return E_FAIL;
  shift = presentation_.shift;
  return S_OK;
}

// Switching off is accepted for any kind; switching on needs a kind that has a half form. Changing
// the kind later does not test this again.
HRESULT QORDimensionDefinition::SetHalfDimMode(unsigned char half) {
  if (half && !AnnDimKindHas(kind_, AnnKindHasHalf)) return E_INVALIDARG;
  isHalf_ = half;
  return S_OK;
}
HRESULT QORDimensionDefinition::GetHalfDimMode(unsigned char& half) const {
  half = isHalf_;
  return S_OK;
}
// Follows the same pattern: turning it off is accepted for every kind, turning it on needs a kind
// that accumulates.
HRESULT QORDimensionDefinition::SetCumulateMode(unsigned char cumulate) {
  if (cumulate && !AnnDimKindHas(kind_, AnnKindAccumulates)) return E_INVALIDARG;
  isCumulated_ = cumulate;
  return S_OK;
}
HRESULT QORDimensionDefinition::GetCumulateMode(unsigned char& cumulate) const {
  cumulate = isCumulated_;
  return S_OK;
}
HRESULT QORDimensionDefinition::SetAssociativityMode(unsigned char associative) {
  presentation_.isAssociative = associative;
  return S_OK;
}
HRESULT QORDimensionDefinition::GetAssociativityMode(unsigned char& associative) const {
  associative = presentation_.isAssociative;
  return S_OK;
}
HRESULT QORDimensionDefinition::SetDimNullActivation(bool active) {
  presentation_.mayBeNothing = active;
  return S_OK;
}
HRESULT QORDimensionDefinition::GetDimNullActivation(bool& active) const {
  active = presentation_.mayBeNothing;
  return S_OK;
}

// The kind decides which pairs of measuring and representation are allowed. The element is
// optional.
HRESULT QORDimensionDefinition::SetDimLineOrientation(QORDrwDimMeasuringMode measuring,
                                                      QORDrwDimRepresentationMode representation, IUnknown* element,
                                                      double degrees) {
  if (!AnnCanMeasure(kind_, measuring, representation) || !AreFinite(degrees)) return E_INVALIDARG;
  // Without a representation the line lies the way it measures. The cast relies on both
  // enumerations giving matching modes the same number.
  if (representation == DrwDimNoRep) representation = static_cast<QORDrwDimRepresentationMode>(measuring);
  orientation_ = {measuring, representation, element, degrees};
  return S_OK;
}
HRESULT QORDimensionDefinition::GetDimLineOrientation(QORDrwDimMeasuringMode& measuring,
                                                      QORDrwDimRepresentationMode& representation, IUnknown*& element,
                                                      double& degrees) const {
  // As in GetDimElement, a non-null argument would lose its reference.
  if (element) return E_INVALIDARG;
  GetMeasuringMode(measuring, representation);
  degrees = orientation_.degrees;
  // Having no element is a success here, and the argument simply stays null.
  return orientation_.element ? HandOut(orientation_.element, element) : S_OK;
}
HRESULT QORDimensionDefinition::GetMeasuringMode(QORDrwDimMeasuringMode& measuring,
                                                 QORDrwDimRepresentationMode& representation) const {
  measuring = orientation_.measuring;
  representation = orientation_.representation;
  return S_OK;
}

// Any mode is taken and just the angle is checked. The flag lets the getter tell a chosen
// orientation from the default one.
HRESULT QORDimensionDefinition::SetValueOrientation(QORDrwDimDimValueOrientationMode mode, double degrees) {
  if (!AreFinite(degrees)) return E_INVALIDARG;
  presentation_.valueMode = mode;
  presentation_.valueDegrees = degrees;
  presentation_.isValueSet = true;
  return S_OK;
}
// Both values are written even when S_FALSE is returned, so test for S_OK to learn whether they
// were chosen.
HRESULT QORDimensionDefinition::GetValueOrientation(QORDrwDimDimValueOrientationMode& mode, double& degrees) const {
  mode = presentation_.valueMode;
  degrees = presentation_.valueDegrees;
  return presentation_.isValueSet ? S_OK : S_FALSE;
}
HRESULT QORDimensionDefinition::SetDimLineRepresentation(int representation) {
  presentation_.line = representation;
  presentation_.isLineSet = true;
  return S_OK;
}
HRESULT QORDimensionDefinition::GetDimLineRepresentation(int& representation) const {
  representation = presentation_.line;
  return presentation_.isLineSet ? S_OK : S_FALSE;
}
HRESULT QORDimensionDefinition::SetChamferParameters(QORDrwDimChfRepType type, QORDrwDimChfValFormat format) {
  presentation_.chamferType = type;
  presentation_.chamferFormat = format;
  presentation_.isChamferSet = true;
  return S_OK;
}
// The format is written in either case; the result comes from GetChamferRepMode and tells whether
// the two were set, which happens together.
HRESULT QORDimensionDefinition::GetChamferParameters(QORDrwDimChfRepType& type, QORDrwDimChfValFormat& format) const {
  format = presentation_.chamferFormat;
  return GetChamferRepMode(type);
}
HRESULT QORDimensionDefinition::GetChamferRepMode(QORDrwDimChfRepType& type) const {
  type = presentation_.chamferType;
  return presentation_.isChamferSet ? S_OK : S_FALSE;
}
